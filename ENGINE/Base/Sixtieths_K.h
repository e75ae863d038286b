#pragma once

#include <cmath>

// Steps that are told frame by frame hold for a sixtieth of a second. A frame that takes dt seconds makes as many of them,
// or as much of one.

inline constexpr float K_Sixtieth = 1.0f / 60;  ///< seconds

constexpr float K_Sixtieths(float dt)
{
    return dt * 60;
}

/// What closes of a gap in dt seconds when a sixtieth closes that share of it.
inline float K_ShareIn(float dt, float sharePerSixtieth)
{
    return 1 - std::pow(1 - sharePerSixtieth, K_Sixtieths(dt));
}
