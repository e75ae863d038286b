/*
 * Tests a sphere against the planes of a view, and a point against a cone.
 */
#include "Collision/Culling.h"

bool K_FrustumTestSphere(const Frustum& frustum, const Vec4f& sphere, uint32_t* flags)
{
    *flags = 0;
    for (const Frustum::Plane& plane : frustum.Planes) {
        const float inside = plane.Normal.Dot(sphere) - plane.Distance;
        if (inside < -sphere.w)
            return false;
        // Radius 2 and 1 inside: the plane cuts the sphere. After a false answer the flags cover
        // only the planes tested before.
        if (inside < sphere.w)
            *flags |= &plane == &frustum.Planes[Frustum::NearPlane] ? CullFlag::Near : CullFlag::Side;
    }
    return true;
}

bool Cone::ContainsPoint(const Vec3f& point) const
{
    const Vec3f offset = point - Apex;
    const float along  = Axis.DotProduct(offset);
    return Start != Off && along >= Start && along >= Cosine * offset.GetNorm();
}
