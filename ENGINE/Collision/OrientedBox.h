#pragma once

#include "Kernel/Maths_K.h"

struct ColBox_K;

/// A box at work: what the physics and the contact tests calculate with.
struct OrientedBox {
    Vec3f Axes[3] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } };  ///< unit
    Vec3f Centre;
    Vec3f HalfExtents;
    float Radius = 0;  ///< of the sphere around the box

    static OrientedBox FromColBox(const ColBox_K& box);
};
