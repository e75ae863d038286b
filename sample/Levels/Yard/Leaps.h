#pragma once

#include "Craft/Level.h"

inline constexpr Vec3f Gone{ 0, -3, 0 };  ///< below everything

struct Leap {
    Vec3f       To;
    float       Height, Time;  ///< above the straight way there; seconds
    int         Somersaults = 0;
    float       Rest        = 0;  ///< seconds before it
    std::string Sound{};          ///< at its begin
    std::string Landing{};
};

/// One after the other, when something starts it.
writer::AnimFrame Hop(Vec3f from, const std::vector<Leap>& leaps);
