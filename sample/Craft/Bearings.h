#pragma once

#include "Base/Maths_K.h"

#include <cmath>

// Headings are radians: 0 looks along z, a quarter turn along x.

inline constexpr float QuarterTurn = K_Pi / 2;

inline float HeadingOf(const Vec3f& way)
{
    return std::atan2(way.x, way.z);
}

inline Quat TurnedTo(float heading)
{
    return Quat::SetAxisAngle(heading, K_UpAxis);
}

/// So far from the upright axis along a heading, and so high.
inline Vec3f Around(float heading, float radius = 1, float height = 0)
{
    return { radius * std::sin(heading), height, radius * std::cos(heading) };
}
