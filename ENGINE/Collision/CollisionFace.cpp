#include "Collision/CollisionFace.h"

#include <algorithm>

void CollisionFace::Set(const Vec3f& v0, const Vec3f& v1, const Vec3f& v2)
{
    V0 = v0;
    V1 = v1;
    V2 = v2;
    Motion = {};
    Build();
}

void CollisionFace::Build()
{
    E0 = V1 - V0;
    E1 = V2 - V0;
    E2 = E1 - E0;
    N  = E0.Cross(E1);
    NLength = N.GetNorm();
    Plane  = N;
    Degenerate = !Plane.NormalizeByMax();
    PlaneD = Plane.DotProduct(V0);

    A00 = E0.DotProduct(E0);
    A01 = E0.DotProduct(E1);
    A11 = E1.DotProduct(E1);
    Det = std::abs(A00 * A11 - A01 * A01);

    const auto plane = [](Vec3f normal, const Vec3f& point) {
        normal.SafeNormalize();
        return Vec4f{ normal.x, normal.y, normal.z, -normal.DotProduct(point) };
    };
    ClipPlanes[0] = { -Plane.x, -Plane.y, -Plane.z, 0.0f };
    ClipPlanes[1] = plane(Plane.Cross(E0), {});
    ClipPlanes[2] = plane(Plane.Cross(E2), E0);
    ClipPlanes[3] = plane(E1.Cross(Plane), {});

    Centroid    = (V0 + V1 + V2) * 0.33333334f;
    BoundRadius = std::max({ Vec3f::Distance(Centroid, V0), Vec3f::Distance(Centroid, V1), Vec3f::Distance(Centroid, V2) });
}
