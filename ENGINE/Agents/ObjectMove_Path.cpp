// Movers on a path: a curve that the node follows in a given time.

#include "Agents/ObjectMove_K.h"

#include "Agents/Agent_K.h"
#include "Scene/Node_K.h"

namespace {

// The numbers must agree with those in Messages.h, since receivers compare against them.
enum : int { MsgPathStarted = 51, MsgPathStep = 52, MsgPathEnded = 54, MsgThrowEnded = 66 };

constexpr float EndOfPath = 0.999999f;

Vec3f PointOf(const std::array<Vec3f, 4>& cubic, float t)
{
    // Highest power first, so cubic[3] is the point at t = 0.
    return ((cubic[0] * t + cubic[1]) * t + cubic[2]) * t + cubic[3];
}

/// From the beginning to t, as the sum of eight chords.
float LengthOf(const std::array<Vec3f, 4>& cubic, float t)
{
    // Chords cut corners: the sum is at most the true length, and a bent path is taken for
    // slightly shorter than it is.
    constexpr int chords = 8;
    float length = 0;
    Vec3f last = cubic[3];
    for (int i = 1; i <= chords; ++i) {
        const Vec3f next = PointOf(cubic, t * static_cast<float>(i) / chords);
        length += Vec3f::Distance(last, next);
        last = next;
    }
    return length;
}

} // namespace

// Builds a Hermite curve from the present position and returns its length. In one dimension, start
// 0, target 10 and both tangents 10 give the coefficients 0, 0, 10, 0, an even motion; at speed 5
// it lasts 2. The speed must be above 0.
float ObjectMove_K::StartCurvePath(const Vec3f& target, const Vec3f& startTangent, const Vec3f& endTangent, const Quat& endRotation, float speed)
{
    // Closes a running path first, so that its end is reported before the new start.
    EndPath();
    const Vec3f start = GetPosition();
    CurrentPath = {};
    CurrentPath.Cubic = { 2 * start - 2 * target + startTangent + endTangent,
                          3 * target - 3 * start - 2 * startTangent - endTangent, startTangent, start };
    const float length = LengthOf(CurrentPath.Cubic, 1);
    CurrentPath.Duration      = length / speed;
    CurrentPath.StartRotation = GetRotation();
    CurrentPath.EndRotation   = endRotation;
    SendToOwner(MsgPathStarted, length);
    SetFlag(MoverFlag::CurvePath);
    SetFlag(MoverFlag::PassedFirstPart, false);
    return length;
}

float ObjectMove_K::PathStep(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt)
{
    // The end point takes a step of its own, so that the owner hears of the end when the mover is there.
    const bool isLast = CurrentPath.IsAtEnd || !(CurrentPath.Duration > 0);
    // A duration of zero or NaN also counts as last, which avoids the division and ends the path
    // in this step.
    float t = isLast ? EndOfPath : CurrentPath.Time / CurrentPath.Duration;
    // With Duration 1 and dt 0.4 the calls use t = 0.001, 0.4, 0.8 and, at 1.2, EndOfPath; the
    // fifth stays there and ends the path.
    if (t >= 1) {
        t = EndOfPath;
        CurrentPath.IsAtEnd = true;
    }
    // At t = 0 the point would be the start itself, and a mover facing its path would have no
    // direction to normalize.
    t = K_MaxFloat(t, 0.001f);

    to = PointOf(CurrentPath.Cubic, t);
    if (HasFlag(MoverFlag::FacesPath)) {
        direction = to - position;
        direction.Normalize();
    } else {
        direction = Quat::Slerp(CurrentPath.StartRotation, CurrentPath.EndRotation, t).RotateVec3(K_ForwardAxis);
    }

    // Measured before EndPath, which wipes the curve.
    const float covered = LengthOf(CurrentPath.Cubic, t);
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
    if (body.Flags.Has(MoverFlag::AnyPath)) {
        SendToOwner(MsgPathEnded);
        // The agent of the target node hears of the end too, with the owner as sender.
        const Node_K* const target = CurrentPath.Target.Get();
        Agent_K* const listener    = target ? target->AgentHdl.Get() : nullptr;
        if (Agent_K* owner = GetOwner(); owner && listener)
            owner->SendMessage(MsgPathEnded, *listener);
    }
    if (body.Flags.Has(MoverFlag::Thrown))
        SendToOwner(MsgThrowEnded);
    body.Flags.Clear({ MoverFlag::AnyPath, MoverFlag::Thrown });
    body.Acceleration = body.Velocity = {};
    CurrentPath = {};
}
