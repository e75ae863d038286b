#pragma once

#include "Craft/Level.h"

// Small ones that leap.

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

/// It looks along z. In spring they are that blue; those that are green are no friends of his.
Shape MakeLittleFrog();
