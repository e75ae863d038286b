#pragma once

#include "Kernel/Maths_K.h"

#include <array>

/// What a camera sees of the world's ground plan (x, z), after the walls of the occluder zone have cut the view.
struct OcclusionPolygon {
    static constexpr int MaxPoints = 96;

    std::array<Vec2f, MaxPoints> Points;  ///< the camera, then the outer border from one side of the view to the other
    int  Count     = 0;
    bool IsApplied = false;               ///< false: nothing was cut
};
