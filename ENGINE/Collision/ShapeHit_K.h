#pragma once

#include "Base/Maths_K.h"

/// Nearest hit among the shapes of one object, in their own space.
/// Every test writes it only when its hit is nearer, and answers whether it did.
struct ShapeHit_K {
    Vec4f Point;             ///< on the shape; for a moving sphere its centre at the first touch
    Vec4f Normal;            ///< unit
    float Distance = 1e10f;  ///< travel of the ray or sphere; for a sphere at rest, from its centre to the surface

    /// Is a hit after this travel on the way, and not farther than the one held? Never for a NaN.
    bool Accepts(float travel, float length) const { return travel >= 0.0f && travel <= length && travel <= Distance; }

    /// Writes a hit. Always true, so that a test can end with it.
    bool Take(float distance, const Vec3f& point, const Vec3f& normal)
    {
        *this = { Vec4f::FromVec3(point), Vec4f::FromVec3(normal), distance };
        return true;
    }
};
