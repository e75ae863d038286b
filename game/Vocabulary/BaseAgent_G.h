#pragma once

#include "Agents/LodAgent_K.h"
#include "Vocabulary/Messages.h"

/// Root of the game's own agents: creatures, items, bodies, groups.
class BaseAgent_G : public AgentClassOf<BaseAgent_G, LodAgent_K> {
public:
    BaseAgent_G() { Kind.Set(AgentKind::GameAgent); }

    virtual bool IsCreature() const { return false; }

    /// Out of play without leaving the game, and back as new: for whatever waits in a pool.
    virtual void Disable() {}
    virtual void Enable() {}

    void ResetWithMover();

    static constexpr BehaviorList OwnBehaviors{ &K_OnMessage<MsgResetAgent, &BaseAgent_G::ResetWithMover> };
};
