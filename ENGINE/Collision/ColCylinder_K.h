#pragma once

#include "Base/Maths_K.h"

struct ShapeHit_K;

/// Collision cylinder of an object or a mesh, closed at both ends.
struct ColCylinder_K {
    Vec3f    Base;  ///< centre of the bottom
    float    Length = 0;
    Vec3f    Axis;          ///< unit, from the bottom to the top
    float    Reserved = 0;  ///< stored, read by nothing
    float    Radius   = 1;
    uint32_t Flags    = 0;  ///< what it is for queries: see CollisionMask
    uint32_t Id       = 0;  ///< name of the primitive

    Vec3f GetTop() const { return Base.AddScaled(Length, Axis); }

    /// Where a ray enters. One that starts inside hits nothing.
    bool IntersectRay(const Segment& ray, ShapeHit_K& hit) const;
    bool CastSphere(const Segment& cast, ShapeHit_K& hit) const;

private:
    bool CastAgainstRim(const Segment& cast, const Vec3f& centre, ShapeHit_K& hit) const;
};
