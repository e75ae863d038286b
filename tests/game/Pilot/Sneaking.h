#pragma once

#include "game/Pilot/Pilot.h"

/// A guard's paw comes for him, or holds him.
bool IsCaught(const Pilot& pilot);
/// Swings the stick until he is let go, and waits for his feet.
void ShakeFree(Pilot& pilot);
/// Until that guard turns away from the hero and from the goal, so that all the time of its looking away is left.
void WaitUntilUnwatched(Pilot& pilot, const std::string& guard, const Goal& goal);
/// Walks there in a straight line. If he is caught he shakes himself free and goes on.
void SneakTo(Pilot& pilot, const Goal& goal, float within = 0.1f);
