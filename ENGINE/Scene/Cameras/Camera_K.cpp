/*
 * Places a camera from its node, holds its optics and works out what it sees. ComputeBounds turns
 * the node to the target and renews the view matrix; UpdateView then derives volumes, corners,
 * bounds and ground rectangle from the node's matrix; UpdateOccluders comes last, since it narrows
 * what UpdateView resets. SetNear and SetFar only store their value, which the volumes take up
 * with the next UpdateView, while SetOccludedFar moves the far planes at once.
 */
#include "Scene/Cameras/Camera_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/Node_K.h"
#include "Scene/Occluder_K.h"

#include <algorithm>

namespace {

constexpr float MaxFov = K_DegToRad(120);

Vec2f OnGround(const Vec3f& point)
{
    return { point.x, point.z };
}

}  // namespace

Camera_K::Camera_K() : Object_K(GeometryType::Camera)
{
    Flags.Set(FlagSet<ObjectFlag>::FromWord(0x4C));  // in no grid
    BSphere = { 0, 0, 0, 1 };
}

void Camera_K::Load(ReadCursor_K& cursor)
{
    Object_K::Load(cursor);
    // An angle from the file goes through LimitFov, not SetFov, so one out of range is limited and
    // trips no assertion.
    Fov  = LimitFov(cursor.Read<float>());
    Roll = cursor.Read<float>();
    TargetNode.Load(cursor);
}

void Camera_K::PostLoad1()
{
    Object_K::PostLoad1();
    TargetNode.Resolve(*this);
}

// ---- Placement -------------------------------------------------------------------------------------

void Camera_K::ComputeBounds(Node_K& node, ObjectDatas_K* datas)
{
    Position = node.GetWorldPosition();
    // A linked node overwrites Target here, so a point given to SetTarget lasts only while there
    // is no link.
    if (TargetNode)
        Target = TargetNode->GetWorldPosition();
    Direction = Target - Position;
    // With the target at the eye there is nothing to normalize, and the matrix below still needs a
    // direction.
    if (!Direction.SafeNormalize())
        Direction = K_ForwardAxis;

    const Vec2f turn = K_SinCos(Roll);
    Mat4x4      roll;
    roll.SetRow(0, { turn.y, turn.x, 0 });
    roll.SetRow(1, { -turn.x, turn.y, 0 });
    CameraMatrix = Mat4x4::FromDirUp(Direction, K_UpAxis);
    CameraMatrix.SetTranslation(Position);
    CameraMatrix.MultiplyInPlace(roll);

    ApplyToNode(node);
    Object_K::ComputeBounds(node, datas);
}

void Camera_K::ApplyToNode(Node_K& node)
{
    node.TakeWorldMatrix() = CameraMatrix;
    // View space is left-handed, so the matrix is a mirror image, which no quaternion can tell.
    Mat4x4 turn = CameraMatrix;
    // Flipping one axis makes a plain rotation of the mirror image. WorldRotMatrix gets the axes
    // unflipped, so it differs from WorldRot in that row's sign.
    turn.SetRow(0, -turn.GetRow(0));
    node.WorldRot = Quat::FromMatrix(turn);
    node.WorldRotMatrix.SetRotationPart(CameraMatrix);
    node.Flags.Set({ NodeFlag::InverseStale, NodeFlag::InverseRotStale });
    ViewMatrix = CameraMatrix.InvertAffine();
}

void Camera_K::PlaceFog() const
{
    Node_K* const node = Fog.Node.Get();
    if (!node || !node->Object || node->Object->Type != GeometryType::HeightFog)
        return;
    auto& fog    = static_cast<HFog_K&>(*node->Object);
    fog.Rotation = Fog.Rotation;
    fog.Position = Fog.Position;
    fog.Scale    = Fog.Scale;
    fog.Color    = Fog.Color;
    fog.ComputeBounds(*node, node->ObjectDatas);
}

void Camera_K::FrameRect(Node_K& node, const Vec2f& min, const Vec2f& max)
{
    SetFar(100);
    // The longer side has to fit both ways: 10 by 6 at 90 degrees gives 10 / (2 * 1) = 5 above y
    // 0.
    const float height = std::max(max.x - min.x, max.y - min.y) / (2 * std::tan(Fov * 0.5f));
    const Vec3f place{ (min.x + max.x) / 2, height, (min.y + max.y) / 2 };
    // The target takes the same step as the eye, which keeps the direction. LocalPos must be read
    // before SetPosition changes it.
    Target += place - node.LocalPos;
    node.SetPosition(place);
    node.InvalidateTransform();
}

// ---- Optics ------------------------------------------------------------------------------------------

float Camera_K::LimitFov(float angle)
{
    constexpr float smallest = K_DegToRad(1);
    // SetFov refuses the bound itself, hence the largest float below it: 130 degrees ends just
    // under 120, and 0 becomes 1 degree.
    return K_Clamp(angle, smallest, std::nextafter(MaxFov, 0.0f));
}

void Camera_K::SetNear(float distance)
{
    K_Assert(distance > 0, "_Near>0.f", "Invalid Near Value");
    Near = distance;
}

void Camera_K::SetFar(float distance)
{
    K_Assert(distance > 0, "_Far>0.f", "Invalid Far Value");
    Far = OccludedFar = distance;
}

// Far, the corners and the bounds stay as they were. Position comes from ComputeBounds and the
// planes' normals from UpdateView, so both must have run.
void Camera_K::SetOccludedFar(float distance)
{
    K_Assert(distance > 0, "_Far>0.f", "Invalid Occluded Far Value");
    OccludedFar = distance;
    Volume.SetDistances(Position, Near, distance);
    OccluderVolume.SetDistances(Position, Near, distance);
}

void Camera_K::SetFov(float angle)
{
    K_Assert(angle > 0, "_RadFov>0.f", "Invalid Fov Value");
    K_Assert(angle < MaxFov, "_RadFov<DegToRad(120)", "Overflow 120 Degree Fov Value");
    Fov = angle;
}

void Camera_K::SetAverageGrayLevel(float level)
{
    K_Assert(level > 0, "_AverageGrayLevel>0.f", "Invalid Average Gray Level Value");
    AverageGrayLevel = level;
}

void Camera_K::SetWhiteLevel(float level)
{
    K_Assert(level > 0, "_WhiteLevel>0.f", "Invalid White Level Value");
    WhiteLevel = level;
}

// ---- View --------------------------------------------------------------------------------------------

void Camera_K::UpdateView(const Node_K& node, const Vec2f& tangents, const Vec2f& occluderTangents)
{
    const Mat4x4& matrix = node.GetWorldMatrix();
    const Vec3f   eye    = matrix.GetTranslation();
    Volume.Build(matrix, eye, tangents.x, tangents.y, Near, Far);
    OccluderVolume.Build(matrix, eye, occluderTangents.x, occluderTangents.y, Near, Far);
    OccludedFar = Far;

    const std::array<Vec3f, 4> edges{ Vec3f{ -tangents.x, tangents.y, 1 }, Vec3f{ -tangents.x, -tangents.y, 1 },
                                      Vec3f{ tangents.x, -tangents.y, 1 }, Vec3f{ tangents.x, tangents.y, 1 } };
    for (int i = 0; i < 4; ++i) {
        // The edges have depth 1, so a distance scales them to that depth: tangents 1 and 0.5 with
        // Far 60 put the left top far corner at (-60, 30, 60) in view space.
        const Vec3f edge = matrix.TransformVector(edges[i]);
        Corners[i]       = eye + edge * Near;
        Corners[i + 4]   = eye + edge * Far;
    }

    BoxMin = BoxMax = Corners[0];
    for (const Vec3f& corner : Corners) {
        BoxMin = Vec3f::Min(BoxMin, corner);
        BoxMax = Vec3f::Max(BoxMax, corner);
    }
    BoundCentre  = (BoxMin + BoxMax) * 0.5f;
    BoundRadius2 = 0;
    for (const Vec3f& corner : Corners)
        BoundRadius2 = K_MaxFloat(BoundRadius2, Vec3f::DistanceSq(corner, BoundCentre));
    FootprintRect = { BoxMin.x, BoxMin.z, BoxMax.x, BoxMax.z };
}

// A point on a plane is inside; the negated comparison puts a NaN distance outside.
bool Camera_K::ContainsPoint(const Vec3f& point) const
{
    for (int i = 0; i < ViewVolume::PlaneCount; ++i)
        if (!(Volume.GetDistance(i, point) >= 0))
            return false;
    return true;
}

// Adds to what the array already holds. False can mean fewer than three cuts, with nothing added,
// or a polygon without exactly four corners, so the answer alone doesn't tell whether the plane
// meets the view.
bool Camera_K::SectionAtHeight(float height, DynArray_K<Vec3f>& polygon) const
{
    constexpr int         edges[12][2] = { { 1, 0 }, { 0, 3 }, { 3, 2 }, { 2, 1 }, { 5, 4 }, { 4, 7 },
                                           { 7, 6 }, { 6, 5 }, { 1, 5 }, { 0, 4 }, { 3, 7 }, { 2, 6 } };
    std::array<Vec3f, 12> cuts;
    int                   count = 0;
    for (const auto& [from, to] : edges) {
        const float a = Corners[from].y - height;
        const float b = Corners[to].y - height;
        // An end exactly at the height still counts, so one corner may be cut several times.
        // Nearly level edges would divide by almost zero below.
        if ((a > 0 && b > 0) || (a < 0 && b < 0) || std::abs(a - b) < K_Epsilon)
            continue;
        // From 3 above to 1 below, the cut lies at 3 / (3 + 1) = 0.75 of the edge.
        cuts[count++] = Vec3f::Lerp(Corners[from], Corners[to], a / (a - b));
    }
    if (count < 3)
        return false;

    // The cuts come in no order: each further point is put between the two corners whose edge it lies outside of.
    DynArray_K<Vec3f> hull{ cuts[0], cuts[1], cuts[2] };
    const Vec3f       normal    = (cuts[1] - cuts[0]).Cross(cuts[2] - cuts[0]);
    // The first three cuts set the winding that decides what is outside. A point on the edge's
    // line gives 0 and isn't.
    const auto        isOutside = [&](const Vec3f& a, const Vec3f& b, const Vec3f& point) {
        return normal.DotProduct((b - a).Cross(point - a)) < 0;
    };
    for (int i = 3; i < count; ++i) {
        const int corners = hull.GetCount();
        int       edge    = 0;
        while (edge < corners && !isOutside(hull[edge], hull[(edge + 1) % corners], cuts[i]))
            ++edge;
        if (edge == corners)
            continue;  // inside
        hull.Add(cuts[i]);
        std::rotate(hull.begin() + edge + 1, hull.end() - 1, hull.end());
        for (;;) {  // corners that now lie inside
            const int size = hull.GetCount();
            const int next = (edge + 2) % size;
            if (size <= 3 || !isOutside(hull[next], hull[(edge + 3) % size], cuts[i]))
                break;
            hull.Remove(next);
            // The search has wrapped to the front, so the removal moved the corner at edge down by
            // one.
            if (next <= edge)
                --edge;
        }
    }
    for (const Vec3f& corner : hull)
        polygon.Add(corner);
    return hull.GetCount() == 4;
}

int Camera_K::GetFootprintOutline(std::array<Vec2f, MaxOutline>& outline) const
{
    // From the eye along the edges of the far rectangle that lie outermost when seen from above.
    const float slope = Target.y - Position.y;
    int         count = 0;
    outline[count++]  = OnGround(Position);
    const auto add    = [&](std::initializer_list<int> farCorners) {
        for (const int corner : farCorners)
            outline[count++] = OnGround(Corners[4 + corner]);
    };
    // In a level view the top and bottom corners fall together on the ground, so two do. Looking
    // up, the bottom ones reach farther out; looking down, the top ones. With the eye at both ends
    // that makes 4 or 6 points.
    if (std::abs(slope) < K_Epsilon)
        add({ 2, 1 });
    else if (slope > 0)
        add({ 3, 2, 1, 0 });
    else
        add({ 2, 3, 0, 1 });
    outline[count++] = outline[0];
    return count;
}

// ---- Occlusion -----------------------------------------------------------------------------------------

void Camera_K::ClearOccluders()
{
    Footprint.IsApplied = false;
    HiddenCells.SetNbBits(0);
}

void Camera_K::UpdateOccluders(const Occluder_K& zone)
{
    ClearOccluders();
    // Occlusion switched off gives 0 and so takes the same path as a zone that answers 0.
    const float distance = gData.EngineFlags.Has(EngineFlag::Occluders) ? zone.ComputeVisibility(*this, Footprint, HiddenCells) : 0;
    if (!(distance > 0)) {  // all is seen but what never is
        HiddenCells.SetNbBits(Occluder_K::FirstCellBit);
        HiddenCells.Clear(Occluder_K::AlwaysSeenBit);
        HiddenCells.Set(Occluder_K::NeverSeenBit);
        return;
    }
    if (distance <= Far)
        SetOccludedFar(distance);

    // The rectangle shrinks to the polygon that the zone filled in; after the early return above,
    // UpdateView's rectangle stays.
    Vec2f min = Footprint.Points[0], max = min;
    for (int i = 1; i < Footprint.Count; ++i) {
        min = Vec2f::Min(min, Footprint.Points[static_cast<size_t>(i)]);
        max = Vec2f::Max(max, Footprint.Points[static_cast<size_t>(i)]);
    }
    FootprintRect = { min.x, min.y, max.x, max.y };
}
