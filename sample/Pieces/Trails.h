#pragma once

#include "Craft/Level.h"

// What the hero's nose follows. It leads to a mission that is defined "MISSIONINSMELLO", else to the exit to the latest level.

/// The level's navigation graph, once: ways along the ground, from corner to corner. They are joined wherever they come
/// within a step of each other.
void AddWays(Level& level, const std::vector<std::vector<Vec3f>>& ways);

/// Overrules all that while a condition holds: "M_RUNNING MISSION_GOTO1".
Spot PutScent(Spot in, const Vec3f& place, const std::string& shownWhen);
