#pragma once

#include "Craft/Level.h"

#include <functional>
#include <optional>

// What the hero's nose follows. It leads to a mission that is defined "MISSIONINSMELLO", else to the exit to the latest level.

/// Ground that can be crossed in any direction.
struct OpenField {
    Vec2f From, To;  ///< its corners: x and z
    /// None where something stands in the way.
    std::function<std::optional<Vec3f>(float x, float z)> FindGround;
};

/// The level's navigation graph, once: ways along the ground, from corner to corner. They are joined wherever they come
/// within a step of each other, and to the fields that they touch. Leaps lead only onward: where he jumps down, or is thrown.
/// Sheltered ways are worth a detour.
void AddWays(Level& level, const std::vector<std::vector<Vec3f>>& ways, const std::vector<OpenField>& fields = {},
             const std::vector<std::vector<Vec3f>>& leaps = {}, const std::vector<std::vector<Vec3f>>& sheltered = {});

/// Overrules all that while a condition holds: "M_RUNNING MISSION_GOTO1".
Spot PutScent(Spot in, const Vec3f& place, const std::string& shownWhen);
