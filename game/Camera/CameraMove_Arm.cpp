// Where something solid is in the way, the eye of the follow camera goes on an arm: it looks from the direction that is
// wanted, and from as near as it must. The nearer it is, the lower: else it would see little of him.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"

namespace {

constexpr float Margin       = 0.5f;   ///< sizes, between the eye and a wall: the picture's corners need it
constexpr float MarginBehind = 0.25f;  ///< sizes, when the wall is behind the eye

/// States with a view of their own, or with nothing solid near.
bool MayUseArm(const CameraTargetFrame& frame)
{
    return !frame.Tall && !frame.OnRope && !frame.OnBeam && !frame.OnPole && !frame.OnWall;
}

}  // namespace

void CameraMove_G::UpdateArm(const FollowStep& step)
{
    constexpr float patience = 0.3f;  // seconds without seeing him
    constexpr float squeezed = 0.6f;  // of the wanted distance
    constexpr float walking  = 1;     // sizes a second
    constexpr float holding  = 1;     // seconds of walking

    const CameraTargetFrame& frame = step.Frame;
    if (step.Reset || !MayUseArm(frame)) {
        OnArm      = false;
        HiddenTime = 0;
        return;
    }
    const bool isSteered = frame.Stick.IsActive() || std::abs(YawSpeed) + std::abs(PitchSpeed) > 0.05f || RecentreTime > 0
                        || (SwingEnable && !frame.LookDir.IsEqual({}));
    if (OnArm) {
        if (isSteered)
            HoldTime = holding;
        else if (frame.Velocity.GetNorm() > walking * frame.Size)
            HoldTime -= step.Dt;
        const Vec3f free = step.Centre + Offset;
        if (ArmLength < 0.98f * Offset.GetNorm() || std::abs(ArmAside) > 0.02f || TestSegment(step.Zone, ResolvedEye, free)
            || ProbeEyeSphere(step, Offset))
            return;
        OnArm       = false;
        ResolvedEye = free;
        return;
    }

    HiddenTime = ProbeSightFromCentre(step, Offset) ? HiddenTime + step.Dt : 0;
    const bool isTouched =
        EyePushed || PushNormal.GetNorm() > 0 || Block.Raise > 0 || Block.Lower > 0 || Block.YawMinus > 0 || Block.YawPlus > 0;
    const bool isSqueezed = EyePushed && Offset.GetNormXZ() < squeezed * frame.GetDistance();
    if (!(isSteered && isTouched) && !isSqueezed && HiddenTime < patience && !Cut)
        return;
    OnArm        = true;
    Cut          = false;  // here it needn't leap to where there is room
    HoldTime     = isSteered ? holding : 0;
    ArmLength    = Offset.GetNorm();
    ArmRoom      = ArmLength;
    ArmTurn      = 0;
    ArmAside     = 0;
    HiddenTime   = 0;
    OccludedTime = 0;
    SidePush     = 0;
}

/// The eye turns to the side on which room is nearer. A view that the player chose stays, unless it doesn't show him at all.
Vec3f CameraMove_G::TurnToRoom(const FollowStep& step, const Vec3f& offset)
{
    constexpr float enough   = 0.7f;  // of the wanted distance
    constexpr float patience = 0.4f;  // seconds
    constexpr float fastest = 3, damping = 1.3f, stopping = 3;

    Block        = {};
    PushNormal   = {};
    PushDir      = {};
    HoldDistance = true;

    const float room    = enough * step.Frame.GetDistance();
    const bool  stays   = HoldTime > 0 && UnseenTime < patience;
    const float missing = stays ? 0 : K_MaxFloat(1 - ArmRoom / room, 0);
    const float wanted  = missing > 0 ? FindRoomySide(step, offset, room) * fastest * K_MinFloat(2 * missing, 1) : 0;
    ArmTurn             = DampFloat(ArmTurn, wanted, missing > 0 ? damping : stopping, step.Dt);
    return TurnedAboutUp(offset, ArmTurn * step.Dt);
}

/// 1 or -1, as the eye turns about the up axis. Of two sides alike it is the one to which it turns already, or else the one
/// behind him.
float CameraMove_G::FindRoomySide(const FollowStep& step, const Vec3f& offset, float room) const
{
    constexpr float between = 0.4f, slow = 0.1f;  // radians; radians a second

    const float behind = offset.Cross(step.Frame.Velocity).y > 0 ? -1.0f : 1.0f;
    const float first  = std::abs(ArmTurn) > slow ? std::copysign(1.0f, ArmTurn) : behind;
    for (float turn = between; turn < K_Pi; turn += between)
        for (const float side : { first, -first })
            if (MeasureRoom(step, step.Centre, TurnedAboutUp(offset, side * turn)) >= room)
                return side;
    return first;
}

float CameraMove_G::MeasureRoom(const FollowStep& step, const Vec3f& root, const Vec3f& way)
{
    constexpr float flattest = 0.2f;  // cosine

    const float    length    = way.GetNorm();
    const Vec3f    direction = Unit(way);
    CollisionHit_K hit;
    if (!TestSegment(step.Zone, { root, length + Margin * step.Frame.Size, direction }, hit))
        return length;
    const float facing = std::abs(direction.DotProduct(hit.Normal.ToVec3()));
    const float margin = std::lerp(Margin, MarginBehind, facing) * step.Frame.Size;
    return K_Clamp(hit.Distance - margin / K_MaxFloat(facing, flattest), 0, length);
}

/// What blocks a direction beside it counts as well, the less the farther it lies: the eye comes nearer before an edge does.
float CameraMove_G::MeasureRoomAround(const FollowStep& step, const Vec3f& root, const Vec3f& way)
{
    constexpr float between = 0.15f;  // radians
    constexpr float slope   = 1.2f;   // wanted distances for a radian

    float room = way.GetNorm();
    for (const int i : { -3, -2, -1, 1, 2, 3 }) {
        const float turn = static_cast<float>(i) * between;
        room = K_MinFloat(room, MeasureRoom(step, root, TurnedAboutUp(way, turn)) + std::abs(turn) * slope * step.Frame.GetDistance());
    }
    return room;
}

Vec3f CameraMove_G::StretchArm(const FollowStep& step)
{
    constexpr float stretching = 1.15f, bending = 1.6f;
    constexpr float lowering = 0.4f;  // sizes, of an eye that is right before him

    // The arm begins above his head, however low the ceiling is.
    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              base   = frame.GetBasePoint();
    const float              rise   = step.Centre.y - GetArmBend(frame) * lowering * frame.Size - base.y;
    const float              margin = Margin * frame.Size;
    CollisionHit_K           hit;
    const bool               isLow = TestSegment(step.Zone, { base, rise + margin, K_UpAxis }, hit);
    Vec3f                    root  = base + K_UpAxis * (isLow ? K_MaxFloat(hit.Distance - margin, 0) : rise);
    for (int round = 0; round < 3; ++round) {
        root += Flat(GetPushOut(step.Zone, root, margin)).ProjectOnPlane(FlatDirection(Offset));
        root += Flat(GetPushOut(step.Zone, root, MarginBehind * frame.Size));
    }

    Vec3f way = step.Centre + Offset - root;
    if (isLow)
        way.y = K_MinFloat(way.y, 0);  // it looks along below the ceiling
    way                = StepAside(step, root, way);
    const float room   = MeasureRoom(step, root, way);
    const float wanted = K_MinFloat(room, MeasureRoomAround(step, root, way));
    ArmRoom            = wanted;
    ArmLength          = K_MinFloat(DampFloat(ArmLength, wanted, wanted < ArmLength ? bending : stretching, step.Dt), room);
    EyePushed          = false;
    return ResolvedEye = root + Unit(way) * ArmLength;
}

float CameraMove_G::GetArmBend(const CameraTargetFrame& frame) const
{
    return OnArm ? K_Clamp(1 - ArmLength / frame.GetDistance(), 0, 1) : 0;
}

/// Towards the side with more room. The view stays as it is, and shows him beside its middle.
Vec3f CameraMove_G::StepAside(const FollowStep& step, const Vec3f& root, const Vec3f& way)
{
    constexpr float farthest = 0.7f;  // radians
    constexpr float damping  = 2;

    float wanted = 0;
    if (HoldTime > 0) {
        const auto  share   = [&](float turn) { return MeasureRoom(step, root, TurnedAboutUp(way, turn)) / way.GetNorm(); };
        const float missing = 1 - share(0);
        wanted              = K_Clamp(2 * (share(farthest) - share(-farthest)), -1, 1) * K_MinFloat(2 * missing, 1) * farthest;
    }
    ArmAside = DampFloat(ArmAside, wanted, damping, step.Dt);
    return TurnedAboutUp(way, ArmAside);
}

Vec3f CameraMove_G::GetArmTarget(const FollowStep& step, const Vec3f& pivot, const Vec3f& eye) const
{
    constexpr float share = 0.7f;
    if (!OnArm)
        return pivot;
    const Vec3f way   = pivot - eye;
    const float ahead = way.GetNormXZ() + share * GetArmBend(step.Frame) * step.Frame.GetDistance();
    return eye - FlatDirection(Offset) * ahead + K_UpAxis * way.y;
}
