/*
 * Tests spheres and oriented boxes against each other, and fills in a contact where the caller
 * needs one. Box tests bring the sphere's centre into the box's axes, where the nearest point is a
 * plain clamp, and turn the normal back into world axes. The Overlap functions answer only yes or
 * no.
 */
#include "Physics/PhysicContact.h"

#include "Collision/OrientedBox.h"
#include "Physics/PhysicState.h"

namespace {

Vec3f ToBox(const OrientedBox& box, const Vec3f& point)
{
    const Vec3f offset = point - box.Centre;
    return { box.Axes[0].DotProduct(offset), box.Axes[1].DotProduct(offset), box.Axes[2].DotProduct(offset) };
}

/// From the box to a point in its own axes; zero inside.
Vec3f GetOutsideOffset(const OrientedBox& box, const Vec3f& point)
{
    return point - Vec3f::Max(-box.HalfExtents, Vec3f::Min(point, box.HalfExtents));
}

ContactPoint MakeContact(const Vec4f& sphere, const Vec3f& normal, float depth)
{
    // Halfway between the two surfaces: radius 1 and depth 0.2 put the point 0.9 from the centre,
    // between 1 and 0.8.
    return { sphere.ToVec3() - normal * (sphere.w - depth / 2), normal, depth };
}

/// A centre inside leaves through the nearest face.
ContactPoint PushOutOfBox(const Vec4f& sphere, const OrientedBox& box, const Vec3f& centre)
{
    const float along[] = { centre.x, centre.y, centre.z };
    const float below[] = { box.HalfExtents.x - std::abs(centre.x), box.HalfExtents.y - std::abs(centre.y),
                            box.HalfExtents.z - std::abs(centre.z) };
    const auto  axis    = std::ranges::min_element(below) - below;
    // The radius is added so that the whole sphere gets out: half extent 1, centre at 0.7 and
    // radius 0.5 give a depth of 0.8.
    return MakeContact(sphere, along[axis] < 0 ? -box.Axes[axis] : box.Axes[axis], below[axis] + sphere.w);
}

}  // namespace

bool CollideSphereSphere(const Vec4f& a, const Vec4f& b, ContactPoint& contact)
{
    const Vec3f between = a.ToVec3() - b.ToVec3();
    const float reach = a.w + b.w, distanceSq = between.GetNorm2();
    // Equal centres give no direction for the normal, and would divide by zero below.
    if (!(distanceSq < reach * reach && distanceSq > 0))
        return false;
    const float distance = std::sqrt(distanceSq);
    contact              = MakeContact(a, between / distance, reach - distance);
    return true;
}

bool CollideSphereBox(const Vec4f& sphere, const OrientedBox& box, ContactPoint& contact)
{
    constexpr float nearlyInsideSq = 0.0001f;

    const Vec3f centre = ToBox(box, sphere.ToVec3()), offset = GetOutsideOffset(box, centre);
    const float distanceSq = offset.GetNorm2();
    if (!(distanceSq <= sphere.w * sphere.w))
        return false;
    // Within 0.01 of the box the offset is too short to give a steady direction, so the nearest
    // face decides instead.
    if (distanceSq <= nearlyInsideSq) {
        contact = PushOutOfBox(sphere, box, centre);
        return true;
    }
    const float distance = std::sqrt(distanceSq);
    const Vec3f away     = box.Axes[0] * offset.x + box.Axes[1] * offset.y + box.Axes[2] * offset.z;
    contact              = MakeContact(sphere, away / distance, sphere.w - distance);
    return true;
}

bool OverlapSphereBox(const Vec4f& sphere, const OrientedBox& box)
{
    return box.SphereOverlaps(sphere) && GetOutsideOffset(box, ToBox(box, sphere.ToVec3())).GetNorm2() <= sphere.w * sphere.w;
}

bool OverlapBoxBox(const OrientedBox& a, const OrientedBox& b)
{
    // Each box in turn is taken as a sphere around its centre; one miss is enough to rule out a
    // touch.
    return OverlapSphereBox(SphereAt(a.Centre, a.Radius), b) && OverlapSphereBox(SphereAt(b.Centre, b.Radius), a);
}
