#pragma once

#include "game/Pilot/Pilot.h"

class EnemyDummyGen;

// Enemies and allies go by the name of their spawn point.

EnemyDummyGen& GetSpawnPoint(const Pilot& pilot, const std::string& name);
/// Null while it isn't there.
CreaturesMove_G* FindCreature(const Pilot& pilot, const std::string& name);
CreaturesMove_G& AwaitCreature(Pilot& pilot, const std::string& name);
/// `doing` is called before each frame.
void AwaitState(Pilot& pilot, const std::string& name, State state, const std::function<void()>& doing = {});

/// Goes for it in a straight line, and strikes with his fist or with the stick that he holds, until it is hit.
void Strike(Pilot& pilot, const std::string& name);
/// The hands for the next frame of that. A press is down for a frame, and up for the next.
void GoFor(Pilot& pilot, const std::string& name, bool& isPressed);
/// Strikes it again and again, until it is gone.
void Beat(Pilot& pilot, const std::string& name);
/// Waits until the tup is off, and gets out of its way.
void DodgeCharge(Pilot& pilot, const std::string& name);
