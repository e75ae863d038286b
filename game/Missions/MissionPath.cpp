/*
 * Turns a share of a spline's length into points, directions and rotations in the world, and a
 * point back into the nearest share. The spline is looked up through the node's handle on each
 * call, so nothing is kept that could outlive the node. Ask IsUsable first: the other queries use
 * spline and node without a check.
 */
#include "Missions/MissionPath.h"

#include "Flow/ScriptExternals_G.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Node_K.h"

#include <cmath>

Spline_K* MissionPath::GetSpline() const
{
    const Node_K* const node = Node.Get();
    return node && node->Object && node->Object->Type == GeometryType::Spline ? static_cast<Spline_K*>(node->Object) : nullptr;
}

bool MissionPath::IsUsable() const
{
    return GetSpline() && !GetSpline()->IsEmpty() && GetLength() > 0;
}

float MissionPath::GetLength() const
{
    return GetSpline()->GetWorldLength(*Node.Get());
}

Vec3f MissionPath::GetPointAt(float share) const
{
    return GetSpline()->WorldPositionAtDistance(*Node.Get(), share);
}

Vec3f MissionPath::GetDirectionAt(float share) const
{
    Vec3f direction;
    GetSplineDirection(*GetSpline(), *Node.Get(), share, direction);
    return direction;
}

float MissionPath::FindNearest(const Vec3f& point) const
{
    constexpr int stepsPerSegment = 8;
    // The search runs in the node's own space, hence the inverse matrix.
    return GetSpline()->ClosestPoint(Node->GetInvWorldMatrix().TransformPoint(point), 0, -1, stepsPerSegment, 0, 1).Fraction;
}

float MissionPath::GetBendAt(float share) const
{
    constexpr float lookAhead = 0.005f;

    Vec3f ahead = GetPointAt(share + lookAhead) - GetPointAt(share);
    Vec3f along = GetDirectionAt(share);
    ahead.y = along.y = 0;
    ahead.SafeNormalize();
    along.SafeNormalize();
    // With along (0, 0, 1) and ahead (0.5, 0, 0.87) this gives 0.5, the sine of 30 degrees towards
    // +x. Heights were dropped before, so a slope isn't taken for a bend.
    return ahead.x * along.z - ahead.z * along.x;
}

Quat MissionPath::GetRotationAt(float share, float bend) const
{
    constexpr float leanPerBend = -2;  // radians

    const Vec3f along = GetDirectionAt(share);
    return Quat::SetAxisAngle(std::atan2(along.x, along.z), K_UpAxis) * Quat::SetAxisAngle(leanPerBend * bend, K_ForwardAxis);
}
