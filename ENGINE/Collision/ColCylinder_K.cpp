/*
 * Finds where a ray or a moving sphere first meets a closed cylinder. The way is first flattened
 * along the axis; if it misses the disc there, nothing can be hit. Next comes the cap that faces
 * the way, then the side, and for a sphere also the two rims, each stage running only when those
 * before it took nothing. Results go into the caller's hit, whose distance also limits what a
 * sphere cast may still take.
 */
#include "Collision/ColCylinder_K.h"

#include "Collision/Polynomial.h"
#include "Collision/ShapeHit_K.h"

#include <array>

namespace {

/// A way seen along the cylinder's axis: it runs against a disc.
struct FlatWay {
    Segment Flat;
    float   Ahead;  ///< along the flat way, to where it's nearest to the axis
    float   Gap2;   ///< there, squared

    FlatWay(const Segment& way, const ColCylinder_K& cylinder)
    {
        // Removes the part along the axis, which moves the point into the plane of the base.
        const auto flatten = [&](const Vec3f& p) { return p.AddScaled(-cylinder.Axis.DotProduct(p - cylinder.Base), cylinder.Axis); };
        Flat.Set(flatten(way.Origin), flatten(way.GetEnd()));
        Ahead = Flat.Direction.DotProduct(cylinder.Base - Flat.Origin);
        Gap2  = Vec3f::DistanceSq(Flat.Origin.AddScaled(Ahead, Flat.Direction), cylinder.Base);
    }

    /// Flat travel to the disc of this radius.
    float GetTravel(float radius) const { return Ahead - std::sqrt(radius * radius - Gap2); }
};

}  // namespace

bool ColCylinder_K::IntersectRay(const Segment& ray, ShapeHit_K& hit) const
{
    const FlatWay way(ray, *this);
    // Written as a negation so that a gap that is no number is refused too.
    if (!(way.Gap2 <= Radius * Radius))
        return false;

    const float climb  = Axis.DotProduct(ray.Direction);
    const bool  rising = climb > 0.0f;
    const Vec3f cap    = rising ? Base : GetTop();
    const float above  = Axis.DotProduct(ray.Origin - cap);
    if (rising ? above < 0.0f : above > 0.0f) {
        const float travel = -above / climb;
        // From beyond the cap, the side can only be reached after the cap's plane, so a refusal
        // here ends the whole test.
        if (!hit.Accepts(travel, ray.Length))
            return false;
        const Vec3f point = ray.Origin.AddScaled(travel, ray.Direction);
        if (Vec3f::DistanceSq(point, cap) < Radius * Radius)
            return hit.Take(travel, point, rising ? -Axis : Axis);
    }

    // The gap test above keeps the root real. With Ahead 5, Gap2 9 and a radius of 5, the way
    // enters the disc at 5 - 4 = 1. A start inside the disc gives a negative travel.
    const float flatTravel = way.GetTravel(Radius);
    // Turns flat travel into travel along the ray: 3 on a flat length of 6 is 5 on a ray of length
    // 10.
    const float travel     = flatTravel * ray.Length / way.Flat.Length;  // no number for a ray along the axis
    const Vec3f point      = ray.Origin.AddScaled(travel, ray.Direction);
    // If travel is no number, neither is the level, and it fails both comparisons below.
    const float level      = Axis.DotProduct(point - Base);
    if (!(hit.Accepts(travel, ray.Length) && level >= 0.0f && level <= Length))
        return false;
    return hit.Take(travel, point, (way.Flat.Origin.AddScaled(flatTravel, way.Flat.Direction) - Base).Normalize());
}

bool ColCylinder_K::CastSphere(const Segment& cast, ShapeHit_K& hit) const
{
    const FlatWay way(cast, *this);
    const float   reach = Radius + cast.Radius;
    if (!(way.Gap2 <= reach * reach))
        return false;
    // Must be strictly nearer, so a tie leaves the earlier hit in place.
    const auto accepts = [&](float travel) { return hit.Accepts(travel, cast.Length) && travel < hit.Distance; };

    // The cylinder grown by the sphere's radius has flat caps, a straight side, and a round rim between them.
    const float climb  = Axis.DotProduct(cast.Direction);
    const bool  rising = climb > 0.0f;
    const Vec3f cap    = rising ? Base.AddScaled(-cast.Radius, Axis) : GetTop().AddScaled(cast.Radius, Axis);
    const float above  = Axis.DotProduct(cast.Origin - cap);
    if (rising ? above < 0.0f : above > 0.0f) {
        const float travel = -above / climb;
        const Vec3f centre = cast.Origin.AddScaled(travel, cast.Direction);
        // The grown cap is flat only within the cylinder's own radius; from there out to reach it
        // curves and belongs to the rim. The point stored is the sphere's centre, not where it
        // touches.
        if (accepts(travel) && Vec3f::DistanceSq(centre, cap) < Radius * Radius)
            return hit.Take(travel, centre, rising ? -Axis : Axis);
    }

    const float flatTravel = way.GetTravel(reach);
    const float travel     = flatTravel * cast.Length / way.Flat.Length;  // no number for a cast along the axis
    const Vec3f centre     = cast.Origin.AddScaled(travel, cast.Direction);
    const float level      = Axis.DotProduct(centre - Base);
    // The side counts only while the sphere's centre is level with the cylinder; at or past either
    // end the rim decides.
    if (accepts(travel) && level > 0.0f && level < Length)
        return hit.Take(travel, centre, (way.Flat.Origin.AddScaled(flatTravel, way.Flat.Direction) - Base).Normalize());

    // Kept apart from the return so that both rims are tested, as the top one may be nearer.
    const bool bottom = CastAgainstRim(cast, Base, hit);
    return CastAgainstRim(cast, GetTop(), hit) || bottom;
}

bool ColCylinder_K::CastAgainstRim(const Segment& cast, const Vec3f& centre, ShapeHit_K& hit) const
{
    Vec3f u, v;
    Axis.MakeBasis(&u, &v);
    // In these axes y runs along the cylinder and the rim circle lies in the xz plane around zero.
    const auto  toRim  = [&](const Vec3f& p) { return Vec3f{ u.DotProduct(p), Axis.DotProduct(p), v.DotProduct(p) }; };
    const Vec3f origin = toRim(cast.Origin - centre), direction = toRim(cast.Direction);

    std::array<float, 4> times;
    const int            count = K_SphereTorusTimes(origin, direction, Radius, cast.Radius, times);
    bool                 found = false;
    for (int i = 0; i < count; ++i) {
        const float travel = times[i];
        // Comparing with the held distance gives the nearest touch without relying on the order of
        // the times.
        if (!(travel > 0.0f && travel < cast.Length && travel < hit.Distance))
            continue;
        const Vec3f touch  = origin.AddScaled(travel, direction);
        // Points from the nearest spot on the rim circle to the sphere's centre. With a Radius of
        // 3 and a centre at 4, 1, 0, that spot is 3, 0, 0 and the normal 1, 1, 0 before it is made
        // unit.
        const Vec3f normal = touch - Vec3f{ touch.x, 0.0f, touch.z } * (Radius * K_InverseOrZero(touch.GetNormXZ()));
        if (normal.DotProduct(direction) < 0.0f)  // else it leaves the rim here
            found = hit.Take(travel, cast.Origin.AddScaled(travel, cast.Direction),
                             (normal.x * u + normal.y * Axis + normal.z * v).Normalize());
    }
    return found;
}
