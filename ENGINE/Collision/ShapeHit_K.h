#pragma once

#include "Kernel/Maths_K.h"

/// Nearest hit among the shapes of one object, in their own space.
/// Every test writes it only when its hit is nearer, and answers whether it did.
struct ShapeHit_K {
    Vec4f Point;
    Vec4f Normal;             ///< unit
    float Distance = 1e10f;   ///< travel of the ray or sphere; for a sphere at rest, from its centre to the surface
};
