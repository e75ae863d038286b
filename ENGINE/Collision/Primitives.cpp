/*
 * Answers geometric questions about points, segments, triangles, boxes and lights, with no state
 * kept between calls. The capsule tests end in TouchesCapsule, the flat ones after dropping the
 * height. Ray tests first work out the distance along the ray and ask ShapeHit_K whether it is
 * wanted; only then do they check the edges and hand over the hit. Where a comparison is written
 * as !(a > b), NaN is turned away too, which the reversed comparison wouldn't do.
 */
#include "Collision/Primitives.h"

#include "Collision/ColBox_K.h"
#include "Collision/ShapeHit_K.h"

#include <algorithm>
#include <vector>

namespace {

/// Products of edges that come out a little below zero still count as inside.
constexpr float InsideTolerance = -0.0001f;

// Positive when b turns from a the way y lies from x: (1, 0) and (0, 1) give 1.
float Cross2D(const Vec2f& a, const Vec2f& b)
{
    return a.x * b.y - a.y * b.x;
}

/// The endless cylinder around the segment first, then its ends.
bool TouchesCapsule(const Vec3f& centre, const Vec3f& origin, const Vec3f& direction, float length, float reach)
{
    // A length along the segment only because the direction is unit; it is compared with `length`
    // below.
    const float along = direction.DotProduct(centre - origin);
    if (!(Vec3f::DistanceSq(origin.AddScaled(along, direction), centre) <= reach * reach))
        return false;
    if (along >= 0.0f && along <= length)
        return true;
    const Vec3f end = along < 0.0f ? origin : origin.AddScaled(length, direction);
    // Beyond the ends a mere touch doesn't count, whereas alongside the segment it does.
    return Vec3f::DistanceSq(end, centre) < reach * reach;
}

Vec3f Flat(const Vec3f& v)
{
    return { v.x, 0.0f, v.z };
}

}  // namespace

Vec3f K_ClosestPointOnTriangle(const Vec3f& point, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2)
{
    const Vec3f e0 = v1 - v0, e1 = v2 - v0;

    // Corners and edges first: each owns the points that lie beyond it.
    const Vec3f from0 = point - v0;
    // In these names the first digit is the corner measured from, the second the edge measured
    // along.
    const float d00 = e0.DotProduct(from0), d01 = e1.DotProduct(from0);
    if (d00 <= 0.0f && d01 <= 0.0f)
        return v0;
    const Vec3f from1 = point - v1;
    const float d10 = e0.DotProduct(from1), d11 = e1.DotProduct(from1);
    if (d10 >= 0.0f && d11 <= d10)
        return v1;
    const Vec3f from2 = point - v2;
    const float d20 = e0.DotProduct(from2), d21 = e1.DotProduct(from2);
    if (d21 >= 0.0f && d20 <= d21)
        return v2;

    // Weights of the three vertices, up to a common factor.
    const float w2 = d00 * d11 - d10 * d01, w1 = d20 * d01 - d00 * d21, w0 = d10 * d21 - d20 * d11;
    // A weight that isn't positive puts the point beyond the edge opposite that vertex. For
    // corners (0,0,0), (4,0,0), (0,0,4) and the point (1,0,-1), d00 is 4 and d10 is -12: the share
    // is 4 / 16 and the answer (1,0,0).
    if (w2 <= 0.0f && d00 >= 0.0f && d10 <= 0.0f)
        return v0 + e0 * (d00 / (d00 - d10));
    if (w1 <= 0.0f && d01 >= 0.0f && d21 <= 0.0f)
        return v0 + e1 * (d01 / (d01 - d21));
    // The differences measure along the edge from v1 to v2, since e1 - e0 is that edge.
    if (w0 <= 0.0f && d11 >= d10 && d20 >= d21)
        return v1 + (v2 - v1) * ((d11 - d10) / ((d11 - d10) + (d20 - d21)));
    // Inside, the weights only need scaling to a sum of 1. Above the same triangle, (1,5,1) has
    // 128, 64 and 64, so a quarter of each edge leads to (1,0,1).
    const float sum = w0 + w1 + w2;
    return v0 + e0 * (w1 / sum) + e1 * (w2 / sum);
}

float K_ClosestPointOnSegment(const Segment& segment, const Vec3f& point, Vec3f* closest)
{
    const Vec3f way     = segment.Direction * segment.Length;
    const float length2 = way.GetNorm2();
    // A share of the whole way, not a length. A segment without length answers with its origin
    // instead of dividing by zero.
    const float share   = length2 > 0.0f ? K_Clamp((point - segment.Origin).DotProduct(way) / length2, 0.0f, 1.0f) : 0.0f;
    const Vec3f nearest = segment.Origin.AddScaled(share, way);
    if (closest)
        *closest = nearest;
    return Vec3f::Distance(nearest, point);
}

float K_SegmentSegmentDistance(const Segment& a, const Segment& b, Vec3f* closestOnB)
{
    const Vec3f wayA = a.Direction * a.Length, wayB = b.Direction * b.Length, between = a.Origin - b.Origin;
    const float a2 = wayA.GetNorm2(), b2 = wayB.GetNorm2(), mixed = wayA.DotProduct(wayB);
    const float towardsA = wayA.DotProduct(between), towardsB = wayB.DotProduct(between);

    // Nearest point of line a to line b; parallel lines start anywhere. Then each end answers the other.
    const float denominator = a2 * b2 - mixed * mixed;
    // The denominator is a2 * b2 times the squared sine of the angle between the two, so the bound
    // treats a sine below about 0.001 as parallel. A segment without length ends up here with 0 as
    // well.
    const float start       = denominator > 1e-6f * a2 * b2 ? K_Clamp((mixed * towardsB - towardsA * b2) / denominator, 0.0f, 1.0f) : 0.0f;
    const float shareB      = b2 > 0.0f ? K_Clamp((mixed * start + towardsB) / b2, 0.0f, 1.0f) : 0.0f;
    // Worked out again from shareB: clamping that one may have moved the point on b, and the first
    // guess on a would no longer be nearest.
    const float shareA      = a2 > 0.0f ? K_Clamp((mixed * shareB - towardsA) / a2, 0.0f, 1.0f) : 0.0f;

    const Vec3f onB = b.Origin.AddScaled(shareB, wayB);
    if (closestOnB)
        *closestOnB = onB;
    return Vec3f::Distance(a.Origin.AddScaled(shareA, wayA), onB);
}

// Both lines are endless, so Length isn't read. For lines at an angle the result carries a sign
// that tells the side: a along x and b along z give 2 if b lies 2 above, and -2 if below. Parallel
// lines have no common perpendicular to project on, so there the part of `between` across a is
// measured, without a sign.
float K_LineLineDistance(const Segment& a, const Segment& b)
{
    const Vec3f between = b.Origin - a.Origin;
    const Vec3f across  = b.Direction.Cross(a.Direction);
    const float length  = across.GetNorm();
    if (length < K_Epsilon)
        return between.AddScaled(-a.Direction.DotProduct(between), a.Direction).GetNorm();
    return between.DotProduct(across) / length;
}

bool K_PointInPolygon2D(const Vec2f& point, std::span<const Vec2f> polygon)
{
    // Counts the edges that pass to the left of the point at its height.
    bool inside = false;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vec2f& from = polygon[i];
        const Vec2f& to   = polygon[i + 1 < polygon.size() ? i + 1 : 0];
        // An end at exactly the point's height counts as above it. With the point at 1, the edge
        // from 0 to 1 counts and the one from 1 to 2 doesn't, so a corner passed on the way isn't
        // counted twice. Level edges drop out here.
        if ((point.y > from.y) == (point.y > to.y))
            continue;
        // Sorting the ends by height gives the sign below the same meaning whichever way round the
        // polygon runs.
        const Vec2f& low  = to.y < from.y ? to : from;
        const Vec2f& high = to.y < from.y ? from : to;
        if (Cross2D(high - low, point - low) < 0.0f)
            inside = !inside;
    }
    return inside;
}

bool K_SegmentsCross2D(const Vec2f& a, const Vec2f& b, const Vec2f& c, const Vec2f& d)
{
    const Vec2f ab = b - a, cd = d - c, ac = c - a;
    const float across = Cross2D(ab, cd);
    // Parallel segments answer false, even if they lie on top of each other.
    if (std::abs(across) < 1e-9f)
        return false;
    // Shares along ab and cd of the crossing. (0,0)-(2,2) and (0,2)-(2,0) have across = -8 and
    // both shares 0.5. Ends that just touch count.
    const float s = Cross2D(ac, cd) / across;
    const float t = Cross2D(ac, ab) / across;
    return s >= 0 && s <= 1 && t >= 0 && t <= 1;
}

bool K_RectOutlineTouchesRect(const Vec4f& rect, const Vec4f& other)
{
    // One bit for each side of `rect` that a corner lies beyond; x and y hold the lower bounds, z
    // and w the upper ones.
    const auto outcode = [&](float x, float z) {
        return (x < rect.x ? 1 : 0) | (x > rect.z ? 2 : 0) | (z < rect.y ? 4 : 0) | (z > rect.w ? 8 : 0);
    };
    const int corners[4] = { outcode(other.x, other.y), outcode(other.z, other.y), outcode(other.z, other.w), outcode(other.x, other.w) };
    for (int i = 0; i < 4; ++i)
        if ((corners[i] & corners[(i + 1) % 4]) == 0)
            return true;
    return false;
}

bool K_BuildFootprintHull(std::span<const ColBox_K> boxes, DynArray_K<Vec2f>* outline)
{
    constexpr float    samePoint = 0.01f;
    std::vector<Vec2f> points;
    for (const ColBox_K& box : boxes)
        for (const Vec3f& corner : box.GetCorners())
            points.push_back({ corner.x, corner.z });
    // Both passes of addSide need this order. The second key settles points above one another, as
    // upright boxes have them.
    std::ranges::sort(points, [](const Vec2f& a, const Vec2f& b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });

    // Once from left to right for the lower side, and back for the upper one.
    std::vector<Vec2f> hull;
    const auto         addSide = [&](auto first, auto last) {
        // The second side may only take back its own points, so `start` protects the finished
        // first one.
        const size_t start = hull.size();
        for (; first != last; ++first) {
            // Drops the last point unless the way turns left there, which also removes points on a
            // straight line and duplicates.
            while (hull.size() >= start + 2 && Cross2D(hull.back() - hull[hull.size() - 2], *first - hull.back()) <= 0.0f)
                hull.pop_back();
            hull.push_back(*first);
        }
        if (!hull.empty())
            hull.pop_back();  // the other side begins with it
    };
    addSide(points.begin(), points.end());
    addSide(points.rbegin(), points.rend());

    float area2 = 0.0f, around = 0.0f;
    for (size_t i = 0; i < hull.size(); ++i) {
        const Vec2f& next = hull[(i + 1) % hull.size()];
        // Twice the area, measured from the first point so that the products stay small far from
        // the origin.
        area2 += Cross2D(hull[i] - hull[0], next - hull[0]);
        around += std::hypot(next.x - hull[i].x, next.y - hull[i].y);
    }
    // Weighs the area against the outline to turn away slivers: a strip of 10 x 0.005 has 0.1
    // against about 0.2. No boxes give 0 on both sides and fail too. `outline` is untouched until
    // here.
    if (!(area2 > samePoint * around))
        return false;
    outline->Clear(true);
    for (const Vec2f& point : hull)
        outline->Add(point);
    return true;
}

bool K_BoxOverlapsUprightBox(const ColBox_K& box, const ColBox_K& upright)
{
    const Vec3f between   = box.GetCentre() - upright.GetCentre();
    // Only the diagonal is read, so the axes of `upright` must lie along the world's; the absolute
    // values below let them point either way.
    const float scale[3]  = { upright.Row0.x, upright.Row1.y, upright.Row2.z };
    const float offset[3] = { between.x, between.y, between.z };
    const float halves[3] = { upright.HalfExtents.x, upright.HalfExtents.y, upright.HalfExtents.z };
    const Vec3f extents   = box.AxisAlignedExtents();
    const float sizes[3]  = { extents.x, extents.y, extents.z };
    // Looks for a gap along the three axes of `upright`, then along those of `box`. Extents of 2
    // and 1 with centres 4 apart leave one, as 2 < 4 - 1. Directions across two edges aren't
    // tried, so true can also come for boxes that narrowly miss each other.
    for (int i = 0; i < 3; ++i)
        if (std::abs(scale[i]) * sizes[i] < std::abs(scale[i] * offset[i]) - halves[i])
            return false;

    const Vec3f scaled{ std::abs(scale[0]) * halves[0], std::abs(scale[1]) * halves[1], std::abs(scale[2]) * halves[2] };
    const float own[3] = { box.HalfExtents.x, box.HalfExtents.y, box.HalfExtents.z };
    for (int i = 0; i < 3; ++i)
        if (K_AbsDot(scaled, Vec4f::FromVec3(box.GetAxis(i))) < std::abs(box.GetAxis(i).DotProduct(between)) - own[i])
            return false;
    return true;
}

bool K_SphereTouchesCapsule(const Vec4f& sphere, const Segment& segment)
{
    // Growing the capsule by the sphere's radius leaves just a point to test.
    return TouchesCapsule(sphere.ToVec3(), segment.Origin, segment.Direction, segment.Length, sphere.w + segment.Radius);
}

bool K_SphereTouchesCapsule2D(const Vec4f& sphere, const Segment& segment)
{
    // Seen from above a steep segment is a short one.
    Segment flat;
    // Built anew from the flattened ends, because direction and length change together: a segment
    // 5 long that drops by 4 is 3 long from above.
    flat.Set(Flat(segment.Origin), Flat(segment.GetEnd()));
    return TouchesCapsule(Flat(sphere.ToVec3()), flat.Origin, flat.Direction, flat.Length, sphere.w + segment.Radius);
}

bool K_SphereTouchesSegment2D(const Vec4f& sphere, const Segment& segment)
{
    Segment line = segment;
    line.Radius  = 0.0f;
    return K_SphereTouchesCapsule2D(sphere, line);
}

bool K_SphereReachesLight(const Vec4f& sphere, const LightReach& light)
{
    const Vec3f offset    = sphere.ToVec3() - light.Sphere.ToVec3();
    const float distance2 = offset.GetNorm2(), reach = light.Sphere.w + sphere.w;
    if (distance2 > reach * reach)
        return false;
    // An InvSine of 0 stands for a light without a cone, so the distance alone decides.
    if (light.InvSine == 0.0f)
        return true;

    // The cone grown by the sphere's radius has its tip behind the light.
    const Vec3f fromTip = offset.AddScaled(-sphere.w * light.InvSine, light.Direction);
    // light.Direction points against the beam, hence the minus. With a half angle of 30 degrees
    // InvSine is 2, and a sphere of radius 1 moves the tip 2 behind the light.
    const float ahead   = -light.Direction.DotProduct(fromTip);
    // Compares squares to save a root. Squaring loses the sign, so `ahead` must be tested by
    // itself.
    if (!(ahead > 0.0f && fromTip.GetNorm2() * light.Cosine2 <= ahead * ahead))
        return false;
    // Behind the light only what touches the tip itself is lit.
    const float behind = light.Direction.DotProduct(offset);
    // The grown cone reaches further back than the sphere really can. Where the tip is the nearest
    // point of the cone, the sphere must contain the light's position.
    return !(behind > 0.0f && behind * behind >= distance2 * light.Sine2 && distance2 > sphere.w * sphere.w);
}

bool K_RayTriangle(const Segment& ray, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, ShapeHit_K& hit)
{
    const Vec3f normal = (v1 - v0).Cross(v2 - v0);
    const float length = normal.GetNorm();
    // Triangles without area stop at the first condition, before the division by their length.
    return length > K_Epsilon && K_RayTriangle(ray, v0, v1, v2, normal / length, hit);
}

bool K_RayTriangle(const Segment& ray, const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, const Vec3f& normal, ShapeHit_K& hit)
{
    // Only rays that start in front can hit. From a height of 3, a direction that sinks by 0.5 for
    // each unit travels 6.
    const float height = normal.DotProduct(ray.Origin - v0);
    const float travel = -height / normal.DotProduct(ray.Direction);
    if (!(height > 0.0f) || travel == hit.Distance || !hit.Accepts(travel, ray.Length))  // on a seam the first one counts
        return false;

    const Vec3f point = ray.Origin.AddScaled(travel, ray.Direction);
    const Vec3f to0 = v0 - point, to1 = v1 - point, to2 = v2 - point;
    // Each product is twice the area between the point and an edge, negative if the point lies
    // outside that edge. The tolerance keeps a ray from slipping through between neighbours.
    if (!(to0.Cross(to1).DotProduct(normal) >= InsideTolerance && to1.Cross(to2).DotProduct(normal) >= InsideTolerance
          && to2.Cross(to0).DotProduct(normal) >= InsideTolerance))
        return false;
    return hit.Take(travel, point, normal);
}

bool K_RayWall(const Segment& ray, const Vec3f& a, const Vec3f& b, ShapeHit_K& hit)
{
    const Vec3f foot   = b - a;
    // Not unit, but its length cancels out in `travel`.
    const Vec3f normal = foot.Cross(K_UpAxis);
    const float side   = normal.DotProduct(ray.Origin - a);
    const float travel = -side / normal.DotProduct(ray.Direction);  // no number for a ray in the wall's plane
    if (!hit.Accepts(travel, ray.Length))
        return false;

    const Vec3f point = ray.Origin.AddScaled(travel, ray.Direction);
    // Above the foot, past a and before b, in this order. Nothing limits the height, so the wall
    // rises without end.
    if (!(foot.Cross(point - a).DotProduct(normal) >= InsideTolerance && (point - a).Cross(K_UpAxis).DotProduct(normal) >= InsideTolerance
          && K_UpAxis.Cross(point - b).DotProduct(normal) >= InsideTolerance))
        return false;
    // Walls are hit from both sides, and the normal is turned to the one where the ray starts.
    return hit.Take(travel, point, (normal * (side < 0.0f ? -1.0f : 1.0f)).Normalize());
}
