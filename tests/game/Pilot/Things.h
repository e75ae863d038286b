#pragma once

#include "Agents/Agent_K.h"
#include "Scene/Node_K.h"
#include "game/Pilot/Pilot.h"

/// The node of that name is in the world.
bool IsThere(const Pilot& pilot, const std::string& name);
/// An effect of that name runs on the node. Asking keeps it alive for a moment.
bool IsEffectOn(Node_K* node, const std::string& effect);

/// The hero or the camera is at the stage of deaths, far outside the level's own bounds.
bool IsOnDeathStage(const Pilot& pilot);

template <class T>
T& GetAgent(const Pilot& pilot, const std::string& name)
{
    T* const agent = pilot.Find(name) ? dynamic_cast<T*>(pilot.Find(name)->AgentHdl.Get()) : nullptr;
    if (!agent)
        pilot.GiveUp("find the agent of " + name);
    return *agent;
}

/// Until the level's picture is there and things happen.
void WaitForPlay(Pilot& pilot);
/// Runs that way until the hero is in the state, and lets go of the stick.
void RunInto(Pilot& pilot, const Vec3f& direction, State state);
/// Walks up to it, and strikes once.
void Punch(Pilot& pilot, const Goal& goal);
/// Into an exit, and waits in the level behind it.
void TakeExit(Pilot& pilot, const std::string& exit);
