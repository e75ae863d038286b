#pragma once

#include "Kernel/Maths_K.h"

/// Collision cylinder of an object or a mesh, closed at both ends.
struct ColCylinder_K {
    Vec3f    Base;            ///< centre of the bottom
    float    Length = 0;
    Vec3f    Axis;            ///< unit, from the bottom to the top
    float    Reserved = 0;    ///< stored, read by nothing
    float    Radius = 1;
    uint32_t Flags  = 0;      ///< what it is for queries: see CollisionMask
    uint32_t Id     = 0;      ///< name of the primitive

    Vec3f GetTop() const { return Base.AddScaled(Length, Axis); }
};
