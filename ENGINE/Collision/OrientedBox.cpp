/*
 * Holds a box as axes, centre and half extents, and answers both overlap questions from the sphere
 * around it alone, so true means only that the boxes may meet.
 */
#include "Collision/OrientedBox.h"

#include "Collision/ColBox_K.h"
#include "Collision/Sphere.h"

// The radius is the half diagonal: half extents 1, 2, 2 give 3. Whoever changes HalfExtents later
// must renew it too.
void OrientedBox::Set(const Vec3f& axis0, const Vec3f& axis1, const Vec3f& axis2, const Vec3f& centre, const Vec3f& halfExtents)
{
    *this = { { axis0, axis1, axis2 }, centre, halfExtents, halfExtents.GetNorm() };
}

OrientedBox OrientedBox::FromColBox(const ColBox_K& box)
{
    return { { box.GetAxis(0), box.GetAxis(1), box.GetAxis(2) }, box.GetCentre(), box.HalfExtents, box.Radius };
}

std::array<Vec3f, 8> OrientedBox::GetCorners() const
{
    const Vec3f x = Axes[0] * HalfExtents.x, y = Axes[1] * HalfExtents.y, z = Axes[2] * HalfExtents.z;
    const Vec3f top = Centre + y, bottom = Centre - y;
    // Corner i + 4 lies straight below corner i along the box's own y axis.
    return { top + x + z, top + x - z, top - x - z, top - x + z, bottom + x + z, bottom + x - z, bottom - x - z, bottom - x + z };
}

bool OrientedBox::SphereOverlaps(const Vec4f& sphere) const
{
    return Sphere::Intersects({ Centre.x, Centre.y, Centre.z, Radius }, sphere);
}

bool OrientedBox::SpheresOverlap(const OrientedBox& other) const
{
    return SphereOverlaps({ other.Centre.x, other.Centre.y, other.Centre.z, other.Radius });
}
