#pragma once

#include "Kernel/Maths_K.h"

/// Collision box of an object, a mesh or a bone, turned any way.
/// Each row holds a unit axis of the box, and in w one coordinate of its centre.
struct ColBox_K {
    Vec4f    Row0{ 1, 0, 0, 0 };
    Vec4f    Row1{ 0, 1, 0, 0 };
    Vec4f    Row2{ 0, 0, 1, 0 };
    Vec3f    HalfExtents;
    float    Radius = 0;  ///< of the sphere around the box
    uint32_t Flags  = 0;  ///< what it is for queries: see CollisionMask
    uint32_t Id     = 0;  ///< name of the primitive

    Vec3f GetCentre() const { return { Row0.w, Row1.w, Row2.w }; }
    void  SetCentre(const Vec3f& centre)
    {
        Row0.w = centre.x;
        Row1.w = centre.y;
        Row2.w = centre.z;
    }

    /// A direction of the surrounding space in the box's own axes, and back.
    Vec3f RotateToBox(const Vec3f& v) const { return { Row0.ToVec3().DotProduct(v), Row1.ToVec3().DotProduct(v), Row2.ToVec3().DotProduct(v) }; }
    Vec3f RotateToWorld(const Vec3f& v) const { return v.x * Row0.ToVec3() + v.y * Row1.ToVec3() + v.z * Row2.ToVec3(); }
};
