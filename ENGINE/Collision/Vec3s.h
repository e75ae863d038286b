#pragma once

#include "Base/Maths_K.h"

/// Vertex of a mesh's collision triangles, as it's stored and kept: each coordinate counts 1 / 1024.
struct Vec3s {
    int16_t x = 0, y = 0, z = 0;

    constexpr Vec3f ToVec3() const { return { x / 1024.0f, y / 1024.0f, z / 1024.0f }; }
};
