/*
 * Meets a sphere with one shape at a time, at rest or moving along a cast. The tests at rest find
 * the nearest point of the shape; the casts shrink the moving sphere to its centre and keep that
 * centre a radius away from the shape. Balls, lines and faces share one helper each, and most
 * public casts only prepare its input. Faces and edges are hit only within their own outline, so a
 * caller that wants the rim too must also cast against its edges and points. Conditions written as
 * !(...) also refuse a NaN.
 */
#include "Collision/SphereCasts.h"

#include "Collision/ColBox_K.h"
#include "Collision/ColCylinder_K.h"

#include <limits>
#include <span>

namespace {

// Held against a cross product that equals the edge's length times the distance from the edge. The
// slack in distance therefore shrinks as edges grow: 0.0001 for length 1, 0.00001 for length 10.
constexpr float InsideTolerance = -0.0001f;

/// For a centre right on a point or an axis any direction is as good as another.
Vec3f UnitOr(Vec3f v, const Vec3f& otherwise)
{
    const float length = v.GetNorm();
    return length > K_Epsilon ? v / length : otherwise;
}

Vec3f CentreAt(const Segment& cast, float travel)
{
    return cast.Origin.AddScaled(travel, cast.Direction);
}

/// A sphere at rest meets the nearest point of a shape.
bool TakeNearest(const Vec4f& sphere, const Vec3f& nearest, ShapeHit_K& hit)
{
    const Vec3f offset   = sphere.ToVec3() - nearest;
    const float distance = offset.GetNorm();
    return distance < sphere.w && distance <= hit.Distance && hit.Take(distance, nearest, UnitOr(offset, K_ForwardAxis));
}

/// A point grown by a radius: what the centre of a cast runs against.
bool CastAgainstBall(const Segment& cast, const Vec3f& centre, float radius, float length, ShapeHit_K& hit)
{
    const Vec3f offset = centre - cast.Origin;
    const float ahead  = cast.Direction.DotProduct(offset);
    const float gap2   = Vec3f::DistanceSq(CentreAt(cast, ahead), centre);
    // A ball whose centre lies behind the start is refused even when it overlaps the sphere,
    // because the cast is leaving it.
    if (!(ahead >= 0.0f && gap2 <= radius * radius))
        return false;
    if (offset.GetNorm2() < radius * radius)
        return hit.Take(0.0f, cast.Origin, UnitOr(-offset, K_UpAxis));
    // The centre enters the ball half a chord before the nearest point: 10 ahead, radius 2.5 and
    // gap 1.5 give 10 - 2 = 8.
    const float travel = ahead - std::sqrt(radius * radius - gap2);
    if (!hit.Accepts(travel, length))
        return false;
    const Vec3f touch = CentreAt(cast, travel);
    return hit.Take(travel, touch, UnitOr(touch - centre, K_UpAxis));
}

/// The part of an endless line that begins at `start` and is `length` long.
bool CastAgainstLine(const Segment& cast, const Vec3f& start, const Vec3f& direction, float length, ShapeHit_K& hit)
{
    const auto along   = [&](const Vec3f& p) { return direction.DotProduct(p - start); };
    const auto flatten = [&](const Vec3f& p) { return p.AddScaled(-along(p), direction); };

    // Seen along the line, the cast runs against a disc.
    Segment flat;
    flat.Set(flatten(cast.Origin), flatten(cast.GetEnd()));
    const float ahead = flat.Direction.DotProduct(start - flat.Origin);
    const float gap2  = Vec3f::DistanceSq(CentreAt(flat, ahead), start);
    if (!(ahead >= 0.0f && gap2 <= cast.Radius * cast.Radius))
        return false;
    const Vec3f fromLine = flat.Origin - start;
    if (fromLine.GetNorm2() < cast.Radius * cast.Radius) {
        // A start within the radius but beyond an end is no hit here; the point cast against that
        // end covers it.
        const float position = along(cast.Origin);
        return position >= 0.0f && position <= length && hit.Take(0.0f, cast.Origin, UnitOr(fromLine, -cast.Direction));
    }
    const float flatTravel = ahead - std::sqrt(cast.Radius * cast.Radius - gap2);
    // Turns travel across the line back into travel of the real cast: if a cast of length 10 is 6
    // long when flattened and touches at 3 there, it has gone 5.
    const float travel     = flatTravel * cast.Length / flat.Length;  // no number for a cast along the line
    if (!hit.Accepts(travel, cast.Length))
        return false;
    const Vec3f touch    = CentreAt(cast, travel);
    const float position = along(touch);
    return position >= 0.0f && position <= length && hit.Take(travel, touch, UnitOr(CentreAt(flat, flatTravel) - start, -cast.Direction));
}

bool CastAgainstFace(const Segment& cast, std::span<const Vec3f> corners, ShapeHit_K& hit)
{
    Vec3f       normal = (corners[1] - corners[0]).Cross(corners[2] - corners[0]);
    const float area   = normal.GetNorm();
    // Height lost per unit of travel. A face without area divides by zero here, and the area test
    // below refuses it.
    const float speed  = -normal.DotProduct(cast.Direction) / area;
    if (!(area > K_Epsilon && speed > 0.0f))
        return false;
    normal /= area;
    const float height = normal.DotProduct(cast.Origin - corners[0]);
    if (!(height > 0.0f))
        return false;

    // A sphere that already reaches the plane stays where it is, with travel 0 and no look at the
    // record. Otherwise height 5, radius 1 and speed 0.5 give a travel of 8.
    const bool  touching = height <= cast.Radius;
    const float travel   = touching ? 0.0f : (height - cast.Radius) / speed;
    if (!touching && !hit.Accepts(travel, cast.Length))
        return false;
    const Vec3f centre = CentreAt(cast, travel);
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vec3f& next = corners[i + 1 < corners.size() ? i + 1 : 0];
        // Tells on which side of an edge the centre lies. Height above the plane drops out of the
        // product with the normal, so this tests the centre's foot on the face. The corners must
        // form a convex outline.
        if (!((corners[i] - centre).Cross(next - centre).DotProduct(normal) >= InsideTolerance))
            return false;
    }
    return hit.Take(travel, centre, normal);
}

}  // namespace

bool K_SphereSphereHit(const Vec4f& sphere, const Vec4f& other, ShapeHit_K& hit)
{
    const Vec3f offset   = sphere.ToVec3() - other.ToVec3();
    const float distance = offset.GetNorm() - other.w;
    if (!(distance < sphere.w && distance <= hit.Distance))
        return false;
    const Vec3f normal = UnitOr(offset, K_ForwardAxis);
    return hit.Take(distance, other.ToVec3().AddScaled(other.w, normal), normal);
}

bool K_SphereBoxHit(const Vec4f& sphere, const ColBox_K& box, ShapeHit_K& hit)
{
    const Vec3f centre  = sphere.ToVec3();
    const Vec3f outside = box.GetOutsideOffset(centre);
    const float gap2    = outside.GetNorm2();
    if (!(gap2 <= sphere.w * sphere.w))
        return false;
    if (gap2 > ColBox_K::NearlyInside2) {
        const float gap = std::sqrt(gap2);
        if (gap > hit.Distance)
            return false;
        const Vec3f normal = box.RotateToWorld(outside) / gap;
        return hit.Take(gap, centre.AddScaled(-gap, normal), normal);
    }

    Vec3f       normal;
    // How far the sphere must go until all of it is out: a depth of 0.5 and a radius of 1 give
    // 1.5.
    const float distance = box.GetNearestFace(centre, &normal) + sphere.w;
    return distance <= hit.Distance && hit.Take(distance, centre.AddScaled(-(distance + sphere.w) * 0.5f, normal), normal);
}

bool K_SphereCylinderHit(const Vec4f& sphere, const ColCylinder_K& cylinder, ShapeHit_K& hit)
{
    const Vec3f centre   = sphere.ToVec3();
    const float height   = cylinder.Axis.DotProduct(centre - cylinder.Base);
    const float level    = K_Clamp(height, 0.0f, cylinder.Length);
    const Vec3f onAxis   = cylinder.Base.AddScaled(level, cylinder.Axis);
    const Vec3f sideways = centre.AddScaled(-height, cylinder.Axis) - cylinder.Base;
    const float distance = sideways.GetNorm();

    if (level != height) {  // beyond an end: the nearest point of its disc
        // Beyond the rim the offset is cut to the radius: 4 sideways with radius 1 keeps a
        // quarter. Over the disc itself it stays whole.
        const float share = distance > cylinder.Radius ? cylinder.Radius / distance : 1.0f;
        return TakeNearest(sphere, onAxis.AddScaled(share, sideways), hit);
    }
    // Negative inside the cylinder, where the way out is through the side even when an end is
    // nearer.
    const float gap = distance - cylinder.Radius;
    if (!(gap < sphere.w && gap <= hit.Distance))
        return false;
    const Vec3f normal = UnitOr(sideways, K_ForwardAxis);
    return hit.Take(gap, onAxis.AddScaled(cylinder.Radius, normal), normal);
}

bool K_SphereWallHit(const Vec4f& sphere, const Vec3f& a, const Vec3f& b, ShapeHit_K& hit)
{
    const Vec3f centre = sphere.ToVec3(), foot = b - a;
    const float foot2 = foot.GetNorm2XZ();
    if (!(foot2 > 0.0f))
        return false;
    // The share of the way from a to b, seen from above. With a at the origin, b at (4, 2, 0) and
    // the centre at (2, 3, 1) it is 8 / 16 = 0.5, the height over the foot line is 3 - 1 = 2, and
    // the nearest point is (2, 3, 0).
    const float along  = (foot.x * (centre.x - a.x) + foot.z * (centre.z - a.z)) / foot2;
    const float height = centre.y - a.y - foot.y * along;

    const Vec3f nearest  = a.AddScaled(K_Clamp(along, 0.0f, 1.0f), foot).AddScaled(K_MaxFloat(height, 0.0f), K_UpAxis);
    const float distance = Vec3f::Distance(centre, nearest);
    if (!(distance <= sphere.w))
        return false;
    // Takes the share and height before clamping, so the normal is level and square to the wall
    // even when the nearest point is on its end or foot.
    Vec3f normal = centre - a.AddScaled(along, foot).AddScaled(height, K_UpAxis);
    normal.SafeNormalize();
    return hit.Take(distance, nearest, normal);
}

bool K_CastSphereSphere(const Segment& cast, const Vec4f& sphere, ShapeHit_K& hit)
{
    // A touch at the very end is left to the next cast.
    return CastAgainstBall(cast, sphere.ToVec3(), cast.Radius + sphere.w, std::nextafter(cast.Length, -1.0f), hit);
}

bool K_CastSpherePoint(const Segment& cast, const Vec3f& point, ShapeHit_K& hit)
{
    return CastAgainstBall(cast, point, cast.Radius, cast.Length, hit);
}

bool K_CastSphereSegment(const Segment& cast, const Vec3f& a, const Vec3f& b, ShapeHit_K& hit)
{
    Segment edge;
    edge.Set(a, b);
    return CastAgainstLine(cast, a, edge.Direction, edge.Length, hit);
}

bool K_CastSphereEdge(const Segment& cast, const Segment& edge, ShapeHit_K& hit)
{
    // No point of the edge can be touched from farther away: radius 1, a cast of 5 and an edge of
    // 4 reach 10.
    const float reach = cast.Radius + cast.Length + edge.Length;
    return Vec3f::DistanceSq(cast.Origin, edge.Origin) <= reach * reach
        && CastAgainstLine(cast, edge.Origin, edge.Direction, edge.Length, hit);
}

bool K_CastSphereHalfLine(const Segment& cast, const Segment& edge, ShapeHit_K& hit)
{
    const float reach = cast.Radius + cast.Length + edge.Length;
    return Vec3f::GetDist2XZ(cast.Origin, edge.Origin) <= reach * reach
        && CastAgainstLine(cast, edge.Origin, edge.Direction, std::numeric_limits<float>::infinity(), hit);
}

bool K_CastSphereTriangle(const Segment& cast, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, ShapeHit_K& hit)
{
    const Vec3f corners[] = { v0, v1, v2 };
    return CastAgainstFace(cast, corners, hit);
}

bool K_CastSphereQuad(const Segment& cast, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, const Vec3f& v3, ShapeHit_K& hit)
{
    const Vec3f corners[] = { v0, v1, v2, v3 };
    return CastAgainstFace(cast, corners, hit);
}

bool K_CastSphereWall(const Segment& cast, const Vec3f& a, const Vec3f& b, const Vec3f& up, ShapeHit_K& hit)
{
    const Vec3f foot   = b - a;
    Vec3f       normal = foot.Cross(up);
    const float area   = normal.GetNorm();
    if (!(area > K_Epsilon))
        return false;
    normal /= area;
    const float side     = normal.DotProduct(cast.Origin - a) < 0.0f ? -1.0f : 1.0f;
    const float distance = side * normal.DotProduct(cast.Origin - a);
    const float speed    = -side * normal.DotProduct(cast.Direction);
    // Zero passes, so that a sphere sliding along the wall still hits what it touches. If it
    // doesn't touch, the division below gives an infinite travel, which Accepts refuses.
    if (!(speed >= 0.0f))
        return false;

    const bool  touching = distance <= cast.Radius;
    const float travel   = touching ? 0.0f : (distance - cast.Radius) / speed;
    if (!touching && !hit.Accepts(travel, cast.Length))
        return false;
    const Vec3f centre = CentreAt(cast, travel);
    // Above the foot line, past a and before b, in that order. The normal isn't yet turned to the
    // sphere's side here, which lets the same three tests serve both sides.
    if (!(foot.Cross(centre - a).DotProduct(normal) >= 0.0f && (centre - a).Cross(up).DotProduct(normal) >= 0.0f
          && up.Cross(centre - b).DotProduct(normal) >= 0.0f))
        return false;
    return hit.Take(travel, centre, normal * side);
}
