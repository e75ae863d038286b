/*
 * Prepares a triangle for repeated tests and finds where a sphere touches it. Build derives the
 * plane, the edge planes and a bounding sphere from the corners, and must run again whenever a
 * corner changes. CollideSphereFace rejects by these, cheapest first, and leaves what remains to
 * K_SphereFaceContact, which looks for the nearest point.
 */
#include "Collision/CollisionFace.h"

#include "Collision/Primitives.h"

#include <algorithm>

namespace {

/// Spares most near misses the search for the nearest point.
bool IsBeyondAnEdge(const Vec4f& sphere, const CollisionFace& face)
{
    // The clip planes are relative to V0, so the centre must be too. The first plane is skipped,
    // as it bounds the face from below and not at an edge.
    const Vec3f fromCorner = sphere.ToVec3() - face.V0;
    return std::any_of(face.ClipPlanes + 1, std::end(face.ClipPlanes),
                       [&](const Vec4f& edge) { return edge.ToVec3().DotProduct(fromCorner) + edge.w < -sphere.w; });
}

}  // namespace

void CollisionFace::Set(const Vec3f& v0, const Vec3f& v1, const Vec3f& v2)
{
    V0     = v0;
    V1     = v1;
    V2     = v2;
    Motion = {};
    Build();
}

void CollisionFace::Build()
{
    E0         = V1 - V0;
    E1         = V2 - V0;
    E2         = E1 - E0;
    N          = E0.Cross(E1);
    NLength    = N.GetNorm();
    Plane      = N;
    Degenerate = false;
    if (NLength > K_Epsilon)
        Plane *= 1 / NLength;
    else
        Degenerate = !Plane.NormalizeByMax();  // slow, but exact for a sliver
    PlaneD = Plane.DotProduct(V0);

    A00 = E0.DotProduct(E0);
    A01 = E0.DotProduct(E1);
    A11 = E1.DotProduct(E1);
    // Equals NLength squared but for rounding: edges (2,0,0) and (0,2,0) give 4 * 4 - 0 = 16, and
    // NLength is 4.
    Det = std::abs(A00 * A11 - A01 * A01);

    // `point` is relative to V0. The normal of a very short edge stays unscaled, which avoids a
    // division by nearly zero.
    const auto plane = [](Vec3f normal, const Vec3f& point) {
        if (const float lengthSq = normal.GetNorm2(); lengthSq > K_Epsilon)
            normal *= 1 / std::sqrt(lengthSq);
        return Vec4f{ normal.x, normal.y, normal.z, -normal.DotProduct(point) };
    };
    ClipPlanes[0] = { -Plane.x, -Plane.y, -Plane.z, 0.0f };
    ClipPlanes[1] = plane(Plane.Cross(E0), {});
    ClipPlanes[2] = plane(Plane.Cross(E2), E0);
    ClipPlanes[3] = plane(E1.Cross(Plane), {});

    Centroid = (V0 + V1 + V2) * 0.33333334f;
    BoundRadius =
        std::sqrt(std::max({ Vec3f::DistanceSq(Centroid, V0), Vec3f::DistanceSq(Centroid, V1), Vec3f::DistanceSq(Centroid, V2) }));
}

bool CollideSphereFace(const Vec4f& sphere, const CollisionFace& face, ContactPoint* contact)
{
    const Vec3f centre        = sphere.ToVec3();
    // Negative behind the face. Only the front is limited here; how far behind still touches is
    // left to the tests that follow.
    const float planeDistance = face.Plane.DotProduct(centre) - face.PlaneD;
    const float reach         = sphere.w + face.BoundRadius;
    return !face.Degenerate && planeDistance < sphere.w && Vec3f::DistanceSq(centre, face.Centroid) < reach * reach
        && !IsBeyondAnEdge(sphere, face) && K_SphereFaceContact(sphere, face, planeDistance, contact);
}

bool K_SphereFaceContact(const Vec4f& sphere, const CollisionFace& face, float planeDistance, ContactPoint* contact)
{
    constexpr float thickness = 0.2f;
    const Vec3f     centre    = sphere.ToVec3();
    Vec3f           nearest   = K_ClosestPointOnTriangle(centre, face.V0, face.V1, face.V2);
    float           lift      = 0.0f;
    if (!(planeDistance > 0.0f)) {
        // With radius 1 and the centre 0.1 behind, the nearest point moves onto the centre and the
        // depth becomes 1.1 along the plane's normal. At 0.5 behind it moves only 0.2, so the
        // normal points backwards and the depth is 0.7.
        lift = K_Clamp(face.Plane.DotProduct(centre - nearest), -thickness, thickness);
        nearest += face.Plane * lift;
    }
    const Vec3f offset   = centre - nearest;
    const float distance = offset.GetNorm();
    // Written as a negation so that a distance that is not a number counts as no touch.
    if (!(distance <= sphere.w))
        return false;
    if (!contact)
        return true;

    const bool  sunkIn = distance < 0.0001f;
    const float depth  = sphere.w + (sunkIn ? std::abs(lift) : -distance);
    // A sphere that just touches has depth 0: the answer is true, yet a fresh contact stays
    // unwritten.
    if (depth > contact->Depth) {
        const Vec3f normal = sunkIn ? face.Plane : offset / distance;
        *contact           = { centre.AddScaled(-sphere.w, normal), normal, depth };
    }
    return true;
}
