/*
 * Builds, transforms and queries boxes turned any way. Set packs the axes and the centre into the
 * rows and derives the radius from the half extents. The point, segment and ray queries first
 * bring their input into the box's own axes, where the box is a plain range from minus to plus
 * half extent on each axis; this holds only while the axes are unit and at right angles. The
 * overlap tests between spheres use nothing but the centre and the stored radius, so they are a
 * coarse check. Casting a sphere works on the corners instead and relies on their order.
 */
#include "Collision/ColBox_K.h"

#include "Collision/Aabb.h"
#include "Collision/OrientedBox.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/Sphere.h"
#include "Collision/SphereCasts.h"

#include <algorithm>
#include <utility>

// Flags and Id are left as they were, so a transform can start from a copy of the box and keep
// them.
void ColBox_K::Set(const Vec3f& axis0, const Vec3f& axis1, const Vec3f& axis2, const Vec3f& centre, const Vec3f& halfExtents)
{
    Row0        = { axis0.x, axis0.y, axis0.z, centre.x };
    Row1        = { axis1.x, axis1.y, axis1.z, centre.y };
    Row2        = { axis2.x, axis2.y, axis2.z, centre.z };
    HalfExtents = halfExtents;
    UpdateRadius();
}

void ColBox_K::SetCentre(const Vec3f& centre)
{
    Row0.w = centre.x;
    Row1.w = centre.y;
    Row2.w = centre.z;
}

ColBox_K ColBox_K::FromOrientedBox(const OrientedBox& box)
{
    ColBox_K result;
    result.Set(box.Axes[0], box.Axes[1], box.Axes[2], box.Centre, box.HalfExtents);
    return result;
}

ColBox_K ColBox_K::FromQuat(const Quat& rotation, const Vec3f& position, const Vec3f& size)
{
    const Mat4x4 axes = rotation.ToMat4x4();
    ColBox_K     result;
    // The position is the middle of the bottom face, so the centre lies half the height up the
    // box's own second axis. With a size.y of 2 it is 1 away from the position.
    result.Set(axes.GetRow(0), axes.GetRow(1), axes.GetRow(2), position.AddScaled(size.y * 0.5f, axes.GetRow(1)), size * 0.5f);
    return result;
}

ColBox_K ColBox_K::FromSphere(const Vec4f& sphere)
{
    ColBox_K result;
    result.SetCentre(sphere.ToVec3());
    // The box encloses the sphere, so its radius reaches out to the corners: about 1.73 for a
    // sphere of radius 1.
    result.HalfExtents = { sphere.w, sphere.w, sphere.w };
    result.UpdateRadius();
    return result;
}

// Measures the points' span along each candidate set of axes and keeps the turn with the smallest
// area across the axis. The axis must be unit, because the spans are plain dot products. With no
// points all half extents end up as the thinnest value.
ColBox_K ColBox_K::FitAroundAxis(std::span<const Vec3f> points, const Vec3f& axis)
{
    constexpr float thinnest = 0.05f;
    // Level and at right angles to the axis. For a vertical axis both terms are zero and give no
    // direction, so the x axis steps in.
    Vec3f           u{ axis.z, 0.0f, -axis.x };
    if (!u.SafeNormalize())
        u = { 1.0f, 0.0f, 0.0f };
    Vec3f v = axis.Cross(u);

    ColBox_K best;
    float    smallest = 0.0f;
    // Nine turns cover 0 to 80 degrees; at 90 the two side axes would only swap roles and give the
    // same box again.
    for (int turn = 0; turn < 9; ++turn) {
        const Vec3f axes[3] = { axis, u, v };
        float       low[3], high[3];
        for (int i = 0; i < 3; ++i) {
            low[i]  = 1e11f;
            high[i] = -1e11f;
            for (const Vec3f& point : points) {
                const float along = axes[i].DotProduct(point);
                low[i]            = std::min(low[i], along);
                high[i]           = std::max(high[i], along);
            }
        }
        const float section = std::abs((high[1] - low[1]) * (high[2] - low[2]));
        // The first turn is taken whatever its area, so there is always a result; a later one must
        // be strictly smaller.
        if (turn == 0 || section < smallest) {
            smallest = section;
            Vec3f centre;
            float half[3];
            for (int i = 0; i < 3; ++i) {
                centre += axes[i] * ((low[i] + high[i]) * 0.5f);
                // Points in one plane still get a box with some thickness. The areas compared
                // above are the unclamped ones.
                half[i] = std::max((high[i] - low[i]) * 0.5f, thinnest);
            }
            best.Set(axes[0], axes[1], axes[2], centre, { half[0], half[1], half[2] });
        }
        K_RotateBasisPair(K_DegToRad(10.0f), &u, &v);
    }
    return best;
}

ColBox_K ColBox_K::MergeBoxes(const ColBox_K& other) const
{
    std::array<Vec3f, 16> corners;
    std::ranges::copy(GetCorners(), corners.begin());
    std::ranges::copy(other.GetCorners(), corners.begin() + 8);
    ColBox_K result = FitAroundAxis(corners, K_UpAxis);
    // A fitted box has no flags or id, so it gets those of this box; the other box's are dropped.
    result.Flags    = Flags;
    result.Id       = Id;
    return result;
}

ColBox_K ColBox_K::TransformTo(const Mat4x4& matrix, float extentScale, float axisScale) const
{
    ColBox_K result = *this;
    result.Set(matrix.TransformVector(GetAxis(0)) * axisScale, matrix.TransformVector(GetAxis(1)) * axisScale,
               matrix.TransformVector(GetAxis(2)) * axisScale, matrix.TransformPoint(GetCentre()), HalfExtents * extentScale);
    // Replaces the radius that Set has just derived, so a stored radius that differs from the
    // length of the half extents survives the transform.
    result.Radius = Radius * extentScale;
    return result;
}

ColBox_K ColBox_K::Transform(const Mat4x4& matrix) const
{
    // The first row's length stands for the scale of the whole matrix. At a scale of 2 the half
    // extents double, while the axes, doubled by the matrix, are halved back to unit. A zero scale
    // gives zero axes and extents instead of a division by zero.
    const float scale = matrix.GetRow(0).GetNorm();
    return TransformTo(matrix, scale, K_InverseOrZero(scale));
}

ColBox_K ColBox_K::TransformScaled(const Mat4x4& matrix) const
{
    Mat4x4 turn;
    // Rows without their lengths keep the turned axes unit; the lengths go into the half extents
    // instead, each row's into the extent of the same index.
    for (int row = 0; row < 3; ++row)
        turn.SetRow(row, matrix.GetRow(row).Normalize());
    ColBox_K result = *this;
    result.Set(turn.TransformVector(GetAxis(0)), turn.TransformVector(GetAxis(1)), turn.TransformVector(GetAxis(2)),
               matrix.TransformPoint(GetCentre()),
               { HalfExtents.x * matrix.GetRow(0).GetNorm(), HalfExtents.y * matrix.GetRow(1).GetNorm(),
                 HalfExtents.z * matrix.GetRow(2).GetNorm() });
    return result;
}

std::array<Vec3f, 8> ColBox_K::GetCorners() const
{
    return OrientedBox::FromColBox(*this).GetCorners();
}

Vec3f ColBox_K::AxisAlignedExtents() const
{
    // The farthest corner adds up the reach of all three axes. Halves of 2 and 1 turned by 45
    // degrees in their plane reach 1.41 + 0.71 = 2.12. The centre in w is scaled along, but
    // dropped by ToVec3.
    const Vec4f size = Row0.Abs() * HalfExtents.x + Row1.Abs() * HalfExtents.y + Row2.Abs() * HalfExtents.z;
    return size.ToVec3();
}

void ColBox_K::ExtentsIn(const ColBox_K& other, Vec3f* min, Vec3f* max) const
{
    ColBox_K local = other;
    // Rewrites the other box in this box's axes with this centre as the origin, so that its
    // axis-aligned extents become its reach along these axes.
    local.Set(RotateToBox(other.GetAxis(0)), RotateToBox(other.GetAxis(1)), RotateToBox(other.GetAxis(2)),
              RotateToBox(other.GetCentre() - GetCentre()), other.HalfExtents);
    const auto share = [this](const Vec3f& p) {
        // With a half of 2, position 3 becomes 3 / 4 + 0.5 = 1.25, a quarter of the box past the
        // far face. An axis without thickness answers 0.5.
        const auto along = [](float position, float half) { return position * K_InverseOrZero(2.0f * half) + 0.5f; };
        return Vec3f{ along(p.x, HalfExtents.x), along(p.y, HalfExtents.y), along(p.z, HalfExtents.z) };
    };
    *min = share(local.GetCentre() - local.AxisAlignedExtents());
    *max = share(local.GetCentre() + local.AxisAlignedExtents());
}

bool ColBox_K::MeetsSegment(const Segment& segment) const
{
    const Segment inBox{ RotateToBox(segment.Origin - GetCentre()), segment.Length, RotateToBox(segment.Direction), 0 };
    return Aabb{ -HalfExtents, HalfExtents }.IntersectsSegment(inBox);
}

bool ColBox_K::ContainsPoint(const Vec3f& point) const
{
    const Vec3f local = RotateToBox(point - GetCentre());
    return std::abs(local.x) <= HalfExtents.x && std::abs(local.y) <= HalfExtents.y && std::abs(local.z) <= HalfExtents.z;
}

Vec3f ColBox_K::GetOutsideOffset(const Vec3f& point) const
{
    // With a half of 2, position 3 gives 1, -3 gives -1 and 1.5 gives 0. The length of the whole
    // offset is therefore the distance to the box.
    const auto beyond = [](float position, float half) {
        return position < -half ? position + half : position > half ? position - half : 0.0f;
    };
    const Vec3f local = RotateToBox(point - GetCentre());
    return { beyond(local.x, HalfExtents.x), beyond(local.y, HalfExtents.y), beyond(local.z, HalfExtents.z) };
}

// Picks the axis with the least room between point and face; ties go to the lower axis. Halves 2,
// 1, 1 and a local point 1.5, 0, 0 leave rooms of 0.5, 1 and 1, so the first axis wins. For a
// point outside, the depth is negative.
float ColBox_K::GetNearestFace(const Vec3f& point, Vec3f* normal) const
{
    const Vec3f local        = RotateToBox(point - GetCentre());
    const float positions[3] = { local.x, local.y, local.z }, halves[3] = { HalfExtents.x, HalfExtents.y, HalfExtents.z };
    int         nearest = 0;
    for (int i = 1; i < 3; ++i)
        if (halves[i] - std::abs(positions[i]) < halves[nearest] - std::abs(positions[nearest]))
            nearest = i;
    *normal = positions[nearest] < 0.0f ? -GetAxis(nearest) : GetAxis(nearest);
    return halves[nearest] - std::abs(positions[nearest]);
}

bool ColBox_K::SphereOverlaps(const Vec4f& sphere) const
{
    return Sphere::Intersects({ Row0.w, Row1.w, Row2.w, Radius }, sphere);
}

bool ColBox_K::SpheresOverlap(const ColBox_K& other) const
{
    return SphereOverlaps({ other.Row0.w, other.Row1.w, other.Row2.w, other.Radius });
}

bool ColBox_K::IntersectRay(const Segment& ray, ShapeHit_K& hit) const
{
    const Vec3f start = RotateToBox(ray.Origin - GetCentre()), way = RotateToBox(ray.Direction);
    const float starts[3] = { start.x, start.y, start.z }, ways[3] = { way.x, way.y, way.z };
    const float halves[3] = { HalfExtents.x, HalfExtents.y, HalfExtents.z };

    // The ray is inside the box while it's between both faces of each axis.
    float enter = -1e10f, leave = 1e10f;
    int   enterAxis = 0, leaveAxis = 0;
    for (int i = 0; i < 3; ++i) {
        // Mirrors the axis so that the ray moves up it: the near face is then at -half and the far
        // one at +half. With a half of 1, a start at 3 and speed -1 become -3 and 1, entering at 2
        // and leaving at 4.
        const float position = ways[i] < 0.0f ? -starts[i] : starts[i];
        const float speed    = std::abs(ways[i]);
        // Past the far face the ray can't come back, and short of the near face without speed it
        // never arrives.
        if (position > halves[i] || (position < -halves[i] && speed <= 0.0f))
            return false;
        // A ray parallel to these faces and between them is not limited by this axis, and there is
        // no speed to divide by.
        if (speed == 0.0f)
            continue;
        if (const float t = (-halves[i] - position) / speed; t > enter) {
            enter     = t;
            enterAxis = i;
        }
        if (const float t = (halves[i] - position) / speed; t < leave) {
            leave     = t;
            leaveAxis = i;
        }
    }
    // The entry is the last near face crossed and the exit the first far face. A negative entry
    // lies behind the start, so the exit counts.
    const float travel = enter >= 0.0f ? enter : leave;
    // Entering after leaving means a miss. A hit at exactly the distance already held is refused,
    // so the earlier one stays.
    if (enter > leave || travel == hit.Distance || !hit.Accepts(travel, ray.Length))
        return false;
    const int axis = enter >= 0.0f ? enterAxis : leaveAxis;
    return hit.Take(travel, ray.Origin.AddScaled(travel, ray.Direction), ways[axis] < 0.0f ? GetAxis(axis) : -GetAxis(axis));
}

bool ColBox_K::CastSphere(const Segment& cast, ShapeHit_K& hit) const
{
    // Corners 0 to 3 go round the face at the positive end of the second axis, 4 to 7 round the
    // opposite one, and i + 4 lies across from i. Both tables break if GetCorners changes its
    // order.
    static constexpr std::pair<int, int> edges[] = {
        { 0, 1 }, { 1, 2 }, { 2, 3 }, { 3, 0 }, { 4, 5 }, { 5, 6 }, { 6, 7 }, { 7, 4 }, { 0, 4 }, { 1, 5 }, { 2, 6 }, { 3, 7 },
    };
    static constexpr int faces[][4] = {
        // counter-clockwise from outside
        { 0, 1, 2, 3 }, { 0, 4, 5, 1 }, { 0, 3, 7, 4 }, { 6, 5, 4, 7 }, { 6, 7, 3, 2 }, { 6, 2, 1, 5 },
    };
    // All 8 corners, 12 edges and 6 faces are tested against the same hit, as |= doesn't stop at
    // the first success.
    const std::array<Vec3f, 8> corners = GetCorners();
    bool                       found   = false;
    for (const Vec3f& corner : corners)
        found |= K_CastSpherePoint(cast, corner, hit);
    for (const auto& [from, to] : edges)
        found |= K_CastSphereSegment(cast, corners[from], corners[to], hit);
    for (const auto& face : faces)
        found |= K_CastSphereQuad(cast, corners[face[0]], corners[face[1]], corners[face[2]], corners[face[3]], hit);
    return found;
}
