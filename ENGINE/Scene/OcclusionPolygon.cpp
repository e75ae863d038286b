/*
 * Keeps a view as a fan of border points sorted by bearing, and tests points, lines, rectangles
 * and circles against it. Set must accept the points first, since it works out the side rays and
 * bearings that the tests use. With Count 0 no test finds anything, and shapes pass as hidden. A
 * bearing is a share of the chord between the two unit side rays, not of the angle.
 */
#include "Scene/OcclusionPolygon.h"

#include "Collision/Primitives.h"

#include <algorithm>
#include <limits>

namespace {

float Cross(const Vec2f& a, const Vec2f& b)
{
    return a.y * b.x - a.x * b.y;
}

float Dot(const Vec2f& a, const Vec2f& b)
{
    return a.x * b.x + a.y * b.y;
}

}  // namespace

bool OcclusionPolygon::Set(std::span<const Vec2f> points)
{
    *this = {};
    if (points.size() < 3 || points.size() > MaxPoints)
        return false;
    Vec2f first = points[1] - points[0];
    Vec2f last  = points.back() - points[0];
    // Side rays (1, 0) and (0, 1) give -1 and are accepted; swapped, they give 1 and are refused.
    if (Cross(first, last) >= 0)
        return false;
    LineStart  = first.Normalize();
    LineVector = last.Normalize() - LineStart;
    std::copy(points.begin(), points.end(), Points.begin());
    Count = static_cast<int>(points.size());
    // GetBearing needs the two lines set above. The ends get exactly 0 and 1, so that rounding
    // can't push them out of the range.
    for (int i = 1; i < Count; ++i)
        Bearings[static_cast<size_t>(i)] = i == 1 ? 0 : i == Count - 1 ? 1 : GetBearing(points[static_cast<size_t>(i)]);
    return true;
}

float OcclusionPolygon::GetBearing(const Vec2f& point) const
{
    const Vec2f way     = point - Points[0];
    const float across  = Cross(way, LineVector);
    // Solves Cross(way, GetRay(bearing)) = 0. For side rays (1, 0) and (0, 1), the way (2, 2)
    // gives -2 / -4 = 0.5. The line also runs backwards, which the Dot test rules out; the
    // viewer's own place gives NaN.
    const float bearing = -Cross(way, LineStart) / across;
    return std::abs(across) > 1e-9f && Dot(GetRay(bearing), way) > 0 ? bearing : std::numeric_limits<float>::quiet_NaN();
}

bool OcclusionPolygon::ContainsPoint(const Vec2f& point) const
{
    const float bearing = Count >= 3 ? GetBearing(point) : -1;
    if (!(bearing >= 0 && bearing <= 1))
        return false;
    // The border lies in the order of its bearings.
    const auto  after = std::upper_bound(Bearings.begin() + 2, Bearings.begin() + Count - 1, bearing);
    // With bearings 0, 0.3, 0.7, 1 at points 1 to 4, a bearing of 0.5 finds edge 3, the piece from
    // point 2 to 3. The point is inside when it lies on the viewer's side of that piece, or on it.
    const auto  edge  = static_cast<size_t>(after - Bearings.begin());
    const Vec2f side  = Points[edge] - Points[edge - 1];
    return Cross(side, point - Points[edge - 1]) * Cross(side, Points[0] - Points[edge - 1]) >= 0;
}

bool OcclusionPolygon::CrossesBorder(const Vec2f& a, const Vec2f& b) const
{
    for (int i = 0; i < Count; ++i)
        if (K_SegmentsCross2D(a, b, Points[static_cast<size_t>(i)], Points[static_cast<size_t>(i + 1 < Count ? i + 1 : 0)]))
            return true;
    return false;
}

bool OcclusionPolygon::IsRectHidden(const Vec2f& min, const Vec2f& max) const
{
    const Vec2f& eye = Points[0];
    // A rectangle round the whole view has no corner in it and crosses no border, so this must be
    // asked first.
    if (eye.x >= min.x && eye.x <= max.x && eye.y >= min.y && eye.y <= max.y)
        return false;
    const std::array<Vec2f, 4> corners{ min, Vec2f{ max.x, min.y }, max, Vec2f{ min.x, max.y } };
    for (size_t i = 0; i < 4; ++i)
        if (ContainsPoint(corners[i]) || CrossesBorder(corners[i], corners[(i + 1) % 4]))
            return false;
    return true;
}

bool OcclusionPolygon::IsCircleHidden(const Vec2f& centre, float radius) const
{
    if (ContainsPoint(centre))
        return false;
    const float reach = radius * radius;
    for (int i = 0; i < Count; ++i) {
        const Vec2f& a    = Points[static_cast<size_t>(i)];
        const Vec2f  side = Points[static_cast<size_t>(i + 1 < Count ? i + 1 : 0)] - a;
        // The nearest place on the edge, held between its ends; an edge without length gives t = 0
        // and is tested as a point.
        const float  t    = K_Clamp(Dot(centre - a, side) * K_InverseOrZero(Dot(side, side)), 0, 1);
        const Vec2f  gap  = centre - a - side * t;
        if (Dot(gap, gap) <= reach)
            return false;
    }
    return true;
}
