#pragma once

#include "Base/Maths_K.h"

#include <array>

struct ColBox_K;

/// A box at work: what the physics and the contact tests calculate with.
struct OrientedBox {
    Vec3f Axes[3] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } };  ///< unit
    Vec3f Centre;
    Vec3f HalfExtents;
    float Radius = 0;  ///< of the sphere around the box

    void               Set(const Vec3f& axis0, const Vec3f& axis1, const Vec3f& axis2, const Vec3f& centre, const Vec3f& halfExtents);
    static OrientedBox FromColBox(const ColBox_K& box);

    std::array<Vec3f, 8> GetCorners() const;                              ///< in the order of ColBox_K::GetCorners
    bool                 SphereOverlaps(const Vec4f& sphere) const;       ///< of the sphere around the box
    bool                 SpheresOverlap(const OrientedBox& other) const;  ///< of the spheres around both
};
