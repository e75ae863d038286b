#pragma once

#include "Kernel/Maths_K.h"

#include <cstdint>

/// How a sphere that is in view crosses the limits of the view.
namespace CullFlag {
inline constexpr uint32_t Near = 1;
inline constexpr uint32_t Side = 2;
inline constexpr uint32_t Far  = 4;
} // namespace CullFlag

/// The six planes of a view in world space; inside is where the normal points to.
struct Frustum {
    static constexpr int NearPlane = 4;
    struct Plane {
        Vec4f Normal;  ///< unit
        float Distance = 0;
    };
    Plane Planes[6];
};

/// False when the sphere lies outside. The flags are Near for the near plane and Side for every other.
bool K_FrustumTestSphere(const Frustum& frustum, const Vec4f& sphere, uint32_t* flags);

struct Cone {
    static constexpr float Off = 10001.0f;

    Vec3f Apex;
    float Start = Off;   ///< nothing nearer is inside, measured along the axis; Off: the cone holds nothing
    Vec3f Axis;          ///< unit
    float Cosine = 0;    ///< of half the angle

    bool ContainsPoint(const Vec3f& point) const;
};
