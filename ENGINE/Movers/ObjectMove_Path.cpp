// Movers on a path: a curve or a spline that the node follows in a given time.

#include "Movers/ObjectMove_K.h"

#include "Agents/Agent_K.h"
#include "Agents/Messages.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Node_K.h"

namespace {

// Reaching or passing 1 is cut back to this, and the last step uses it too.
constexpr float EndOfPath = 0.999999f;

// Hermite form, highest power first: t = 0 gives start with slope startTangent, and at t = 1 the
// four terms add up to end, with slope endTangent.
CubicCurve CurveBetween(const Vec3f& start, const Vec3f& end, const Vec3f& startTangent, const Vec3f& endTangent)
{
    return { 2 * start - 2 * end + startTangent + endTangent, 3 * end - 3 * start - 2 * startTangent - endTangent, startTangent, start };
}

/// The node itself when it has no such bone.
Mat4x4 PlaceOfBone(const Node_K& node, int bone)
{
    const auto matrix = ObjectMove_K::GetBoneOf(node, bone);
    return matrix ? *matrix * node.GetWorldMatrix() : node.GetWorldMatrix();
}

}  // namespace

float ObjectMove_K::StartCurvePath(const Vec3f& target, const Vec3f& startTangent, const Vec3f& endTangent, const Quat& endRotation,
                                   float speed)
{
    // Comes first because it reports the end of a path under way, then clears the flags and
    // CurrentPath that are filled below.
    EndPath();
    CurrentPath       = {};
    CurrentPath.Curve = CurveBetween(GetPosition(), target, startTangent, endTangent);
    SetFlag(MoverFlag::CurvePath);
    return BeginPath(K_CubicArcLength(CurrentPath.Curve, 1), endRotation, speed);
}

// The bone's place is read once, at the start, so the curve doesn't follow a target that moves
// later. With no node it returns 0 and leaves a present path running.
float ObjectMove_K::CurveToBone(HandleTo<Node_K> node, int bone, const Vec3f& startTangent, const Vec3f& endTangent, float speed)
{
    if (!node)
        return 0;
    const Mat4x4 place    = PlaceOfBone(*node.Get(), bone);
    const Quat   rotation = node->WorldRot * GetBoneRotationOf(*node.Get(), bone);
    const float  length   = StartCurvePath(place.GetTranslation(), startTangent, endTangent, rotation, speed);
    // Set only now, as StartCurvePath empties CurrentPath. EndPath needs it to tell the target's
    // agent.
    CurrentPath.Target    = node;
    return length;
}

float ObjectMove_K::CurveToBoneLength(const Node_K& node, int bone, const Vec3f& startTangent, const Vec3f& endTangent) const
{
    return K_CubicArcLength(CurveBetween(GetPosition(), PlaceOfBone(node, bone).GetTranslation(), startTangent, endTangent), 1);
}

float ObjectMove_K::StartSplinePath(HandleTo<Node_K> spline, float speed)
{
    // The old path ends even when the spline turns out to be unusable and 0 is returned.
    EndPath();
    const Node_K* const node = spline.Get();
    Vec3f               start, end;
    if (!node || !node->Object || node->Object->Type != GeometryType::Spline
        || !static_cast<Spline_K&>(*node->Object).GetWorldEnds(*node, &start, &end))
        return 0;
    CurrentPath        = {};
    CurrentPath.Spline = spline;
    // PathStep can subtract this: start - (start - position) is the mover's own place, so it
    // needn't jump to the spline.
    CurrentPath.Offset = start - GetPosition();
    const Vec3f way    = end - start;
    SetFlag(MoverFlag::SplinePath);
    return BeginPath(static_cast<Spline_K&>(*node->Object).GetWorldLength(*node), Quat::SetAxisAngle(std::atan2(way.x, way.z), K_UpAxis),
                     speed);
}

float ObjectMove_K::BeginPath(float length, const Quat& endRotation, float speed)
{
    CurrentPath.Length        = length;
    // A length of 6 at speed 3 takes 2 seconds. A length of 0 gives no duration above 0, and
    // PathStep then makes its first step the last.
    CurrentPath.Duration      = length / speed;
    CurrentPath.StartRotation = GetRotation();
    CurrentPath.EndRotation   = endRotation;
    SendToOwner(MsgPathStarted, length);
    return length;
}

float ObjectMove_K::PathStep(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt)
{
    // The end point takes a step of its own, so that the owner hears of the end when the mover is there.
    const bool isLast = CurrentPath.IsAtEnd || !(CurrentPath.Duration > 0);
    float      t      = isLast ? EndOfPath : CurrentPath.Time / CurrentPath.Duration;
    if (t >= 1) {
        t                   = EndOfPath;
        CurrentPath.IsAtEnd = true;
    }
    // Time is 0 on the first step, and t = 0 on a curve is its start point, which would leave
    // FacesPath no way to face.
    t = K_MaxFloat(t, 0.001f);

    float covered = 0;
    if (HasFlag(MoverFlag::SplinePath)) {
        const Node_K* const node = CurrentPath.Spline.Get();
        if (!node || !node->Object) {  // the spline has left the level
            to        = position;
            direction = GetRotation().RotateVec3(K_ForwardAxis);
            EndPath();
            return 0;
        }
        const auto& spline = static_cast<const Spline_K&>(*node->Object);
        to                 = spline.WorldPositionAtDistance(*node, t);
        covered            = t * CurrentPath.Length;
        // JoinsPath fades the offset out over the first second, so 0.75 of it is left at Time
        // 0.25, and drops it at the end of a shorter path. ShiftedPath keeps it whole.
        if (HasFlag(MoverFlag::JoinsPath))
            to -= CurrentPath.Offset * (CurrentPath.IsAtEnd ? 0 : 1 - K_MinFloat(CurrentPath.Time, 1));
        else if (HasFlag(MoverFlag::ShiftedPath))
            to -= CurrentPath.Offset;
        if (!HasFlag(MoverFlag::PassedFirstPart) && spline.SegmentAtDistance(t) > 0) {
            SetFlag(MoverFlag::PassedFirstPart);
            SendToOwner(MsgFirstPartDone);
        }
    } else {
        to      = CurrentPath.Curve.PositionAt(t);
        // t runs evenly with time but not with distance along a cubic, so the length is measured,
        // not taken as t * Length.
        covered = K_CubicArcLength(CurrentPath.Curve, t);
    }
    if (HasFlag(MoverFlag::FacesPath)) {
        direction = to - position;
        direction.Normalize();
    } else {
        direction = Quat::Slerp(CurrentPath.StartRotation, CurrentPath.EndRotation, t).RotateVec3(K_ForwardAxis);
    }

    CurrentPath.Time += dt;
    if (isLast)
        EndPath();
    else
        SendToOwner(MsgPathStep, covered);
    return covered;
}

void ObjectMove_K::EndPath()
{
    MovingBody& body = GetBody();
    // The messages come before the clearing below, since Target is lost with CurrentPath.
    if (body.Flags.Has(MoverFlag::AnyPath)) {
        SendToOwner(MsgPathEnded);
        const Node_K* const target   = CurrentPath.Target.Get();
        Agent_K* const      listener = target ? target->AgentHdl.Get() : nullptr;
        if (Agent_K* owner = GetOwner(); owner && listener)
            owner->SendMessage(MsgPathEnded, *listener);
    }
    if (body.Flags.Has(MoverFlag::Thrown))
        SendToOwner(MsgThrowEnded);
    body.Flags.Clear({ MoverFlag::AnyPath, MoverFlag::Thrown });
    body.Acceleration = body.Velocity = {};
    CurrentPath                       = {};
}
