// Where the eye of the follow camera wants to be. One vector, the offset from the centre to the eye, lives on from
// frame to frame and passes through a chain of steps. Most of them slide it along its sphere around the centre.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Globals_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/SeadZone_K.h"
#include "Services/InputPlatForm_K.h"
#include "Volumes/ZoneVolumeAgent_G.h"

#include <algorithm>
#include <array>

namespace {

constexpr float Noticeable       = 0.01f;  ///< a speed or a weight below it counts as none
constexpr float StickHold        = 1;      ///< seconds after the player turned the camera
constexpr float RecentreDuration = 3;

/// Too far, or so near that it would be in his way.
bool NeedsCut(const CameraTargetFrame& frame, const Vec3f& offset)
{
    constexpr float farthest = 1.5f;                    // wanted distances
    constexpr float nearest = 2.5f, nearestToTall = 6;  // least distances
    constexpr float moving = 0.1f;                      // sizes a second

    if (offset.GetNormXZ() > farthest * frame.GetDistance())
        return true;
    if (!frame.Tall)
        return offset.GetNorm() < nearest * frame.GetMinDistance();
    const bool comesNearer = frame.Velocity.DotProduct(offset) > 0 && frame.Velocity.GetNorm() > moving * frame.Size;
    return comesNearer && offset.GetNorm() < nearestToTall * frame.GetMinDistance();
}

constexpr size_t FanSize = 17;

/// Him, and places before him on both sides: a post that hides one of them from the eye would bar the picture. The last is at
/// his feet, on the eye's side: what hides it would fill the picture's lower part.
std::array<Vec3f, FanSize + 1> FanOut(const Vec3f& middle, const Vec3f& toEye)
{
    constexpr float apart = 0.13f, share = 0.85f;  // radians; of the way to him
    constexpr float before = 0.4f, lower = 0.07f;  // of the way to the eye

    std::array<Vec3f, FanSize + 1> points{ middle };
    points[FanSize] = middle + Flat(toEye) * before - K_UpAxis * lower;
    for (size_t i = 1; i < FanSize; ++i) {
        const float angle = apart * static_cast<float>((i + 1) / 2);
        points[i]         = middle + toEye - TurnedAboutUp(toEye * share, i % 2 ? angle : -angle);
    }
    return points;
}

/// Radians by which something beside him is too near to him in the picture, or to its edge, when the eye looks at him that way. What is
/// nearer to the eye than he is would fill the picture.
float MeasureCrowding(const Vec3f& toHim, const Vec3f& beside)
{
    constexpr float clear = 0.4f, most = 0.55f;  // radians

    const float aside  = std::abs(YawBetween(toHim, toHim + beside));
    const float nearer = K_MaxFloat(-FlatDirection(toHim).DotProduct(beside), 0) / toHim.GetNormXZ();
    return K_MaxFloat(K_MaxFloat(clear - aside, aside - most), 0) + nearer;
}

/// Radians from where he goes to where the way leads on that winds round something. 0: he isn't on such a way, or crosses it.
float MeasureBend(const CameraTargetFrame& frame, const Vec3f& heading, float ahead)
{
    constexpr float halfWidth = 0.25f, askance = 1;  // a share of the way's distance from there, and radians
    constexpr float back = 0.5f;                     // how steeply it leads back to its middle

    const auto* const volume = BehindCameraAgent_G::FindWinding(frame.Agent);
    if (!volume)
        return 0;
    const float distance = volume->GetDistanceOfWay();
    const Vec3f out      = Flat(frame.Position - volume->GetNode()->GetWorldPosition());
    const float off      = out.GetNorm() / distance - 1;
    const float side     = K_UpAxis.Cross(out).DotProduct(heading) < 0 ? -1.0f : 1.0f;
    const float turn     = YawBetween(heading, K_UpAxis.Cross(Unit(out)) * side - Unit(out) * (back * off));
    return std::abs(off) < halfWidth && std::abs(turn) < askance ? turn + side * ahead / distance : 0;
}

}  // namespace

Vec3f CameraMove_G::SolveEye(const FollowStep& step)
{
    if (step.Reset) {
        Offset      = InitialOffset(step.Frame, -std::exchange(FirstView, {}).value_or(step.Frame.Forward));
        SwingFactor = LookDirWeight = SideFactorSmooth = 1;
        SwingEnable = SideEnable = true;
    }

    UpdateArm(step);
    Vec3f offset = ApplyStickOrbit(step, Offset);
    offset       = ApplyLookDirPull(step, offset);
    offset       = ApplySwing(step, offset);
    offset       = LevelOut(step, offset);
    offset       = KeepDistance(step, offset);
    if (OnArm) {
        Offset = LimitOffsetLength(step.Frame, ClampPitch(offset));
        return StretchArm(step);
    }
    offset = ResolveOcclusion(step, offset);
    offset = KeepMinimumLift(step.Frame, offset);
    if (NeedsCut(step.Frame, offset))
        Cut = true;
    offset = ClampPitch(offset);
    offset = PushEyeOutOfWalls(step, offset);
    Offset = LimitOffsetLength(step.Frame, offset);

    const Vec3f eye = step.Centre + Offset;
    return QueryZoneFixedEye(step.Zone.GetWorld(), eye).value_or(eye);
}

Vec3f CameraMove_G::InitialOffset(const CameraTargetFrame& frame, const Vec3f& direction)
{
    return TurnAbout(-SideOf(direction), frame.PitchAngle).RotateVec3(Unit(direction) * frame.GetDistance());
}

// ---- The player turns it -------------------------------------------------------------------------------------------

Vec3f CameraMove_G::ApplyStickOrbit(const FollowStep& step, Vec3f offset)
{
    constexpr float steepest = 0.9f;  // sine

    if (step.Reset) {
        TooFar          = false;
        YawSpeed        = 0;
        PitchSpeed      = 0;
        StickHoldTimer  = 0;
        StickHoldTimer2 = 0;
        PushNormal      = {};
        Block           = {};
    } else {
        ReadStick(step);
    }
    AddMouseAndSensitivity(step);

    const CameraTargetFrame& frame   = step.Frame;
    const Vec3f              outward = Unit(offset);
    const float              way     = offset.GetNorm() / frame.GetDistance() * (frame.OrbitSpeed * frame.Size * step.Dt);
    Vec3f                    move    = SideOf(outward) * -(std::cos(outward.y) * YawSpeed * way);
    if ((PitchSpeed > 0 && outward.y > -steepest) || (PitchSpeed < 0 && outward.y < steepest))
        move += Unit(outward.Cross(SideOf(outward))) * (PitchSpeed * way);
    offset += move.ClipAgainstPlane(PushNormal).ProjectOnPlane(offset);

    UpdateStickHold(step);
    return KeepAboveArc(frame, offset);
}

bool CameraMove_G::IsTurnedByHand() const
{
    return std::abs(YawSpeed) > Noticeable;
}

void CameraMove_G::ReadStick(const FollowStep& step)
{
    constexpr float endsRecentring = 0.05f;  // squared

    float x = step.Frame.Stick.X, y = step.Frame.Stick.Y;
    if (x * x + y * y > endsRecentring)
        RecentreTime = 0;
    if ((y < 0 && Block.Raise > 0) || (y > 0 && Block.Lower > 0))
        y = 0;
    if ((x < 0 && Block.YawMinus > 0) || (x > 0 && Block.YawPlus > 0))
        x = 0;
    for (float* timer : { &Block.Raise, &Block.Lower, &Block.YawMinus, &Block.YawPlus })
        *timer -= step.Dt;

    YawSpeed   = TooFar ? 0 : DampFloat(YawSpeed, x, step.Frame.OrbitDamping, step.Dt);
    PitchSpeed = TooFar ? 0 : DampFloat(PitchSpeed, y, step.Frame.OrbitDamping, step.Dt);
}

void CameraMove_G::AddMouseAndSensitivity(const FollowStep& step)
{
    constexpr float endsNoSooner = 0.4f;  // seconds after its button: the hand may still be moving then
    constexpr float fastest      = 2;
    constexpr float leastGain = 0.05f, gainPerStep = 0.0625f, gainsInASecond = 60;

    const Vec2f mouse = GetMouseTurn(step.Frame.Agent);
    if (mouse.x != 0 && RecentreTime < RecentreDuration - endsNoSooner)
        RecentreTime = 0;
    // The damping takes a share of the speed in each frame: so much of it turns the eye by a radian until it is gone.
    const CameraTargetFrame& frame     = step.Frame;
    const float              share     = DampFloat(0, 1, frame.OrbitDamping, step.Dt);
    const float              perRadian = share * K_InverseOrZero(step.Dt) * frame.DistanceFactor / frame.OrbitSpeed;
    YawSpeed += mouse.x * perRadian;
    PitchSpeed += mouse.y * perRadian;

    // The speeds keep what they gain, so the gain counts for a sixtieth of a second: with many short frames it would
    // outrun the damping, and the camera would never stop.
    const float gain =
        std::pow(static_cast<float>(ScriptMgr().GameMgr->CameraSensitivity) * gainPerStep + leastGain, step.Dt * gainsInASecond);
    YawSpeed   = K_Clamp(YawSpeed * gain, -fastest, fastest);
    PitchSpeed = K_Clamp(PitchSpeed * gain, -fastest, fastest);
}

void CameraMove_G::UpdateStickHold(const FollowStep& step)
{
    if (std::abs(YawSpeed) > Noticeable || std::abs(PitchSpeed) > Noticeable) {
        SideEnable     = false;
        StickHoldTimer = StickHoldTimer2 = StickHold;
    }
    if (!step.Frame.InBehindVolume && step.Frame.JumpHeight > CameraTargetFrame::Airborne)
        StickHoldTimer = step.Dt;  // until he lands, and no frame longer

    SwingEnable = StickHoldTimer <= 0;
    SideEnable2 = StickHoldTimer2 <= 0;
    if (SwingEnable)
        SideEnable = true;
    StickHoldTimer  = K_MaxFloat(StickHoldTimer - step.Dt, 0);
    StickHoldTimer2 = K_MaxFloat(StickHoldTimer2 - step.Dt, 0);
}

// ---- The character turns it ----------------------------------------------------------------------------------------

Vec3f CameraMove_G::ApplyLookDirPull(const FollowStep& step, const Vec3f& offset)
{
    constexpr float fadesIn = 1.1f;

    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              wanted = frame.LookDir * offset.GetNorm();
    Vec3f                    pull   = (wanted - offset).ProjectOnPlane(offset);
    pull.ClampNormMax(frame.Size);
    if (wanted.DotProduct(offset) < 0) {
        // To the far side it goes around him, not over him.
        const Vec3f around = SideOf(wanted) * frame.Size;
        pull               = (around.DotProduct(offset) > 0 ? pull + around : pull - around).ProjectOnPlane(offset);
        pull.ClampNormMin(frame.Size);
    }

    const float weight  = SwingEnable ? frame.LookDirFactor : 0;
    LookDirWeight       = weight > LookDirWeight ? DampFloat(LookDirWeight, weight, fadesIn, step.Dt) : weight;
    const bool isPulled = frame.LookDir.GetNorm() * LookDirWeight > Noticeable;
    // What he has been shown stays in sight until he goes, or asks for the view ahead, also beside a wall that would push the eye aside.
    const bool isSent = frame.Stick.Recentre || RecentreTime > 0;
    WasShown          = !step.Reset && (isPulled || (WasShown && !isSent && frame.Velocity.GetNorm() < frame.Size));
    ShowsWay          = WasShown && (isPulled || (ShowsWay && StickHoldTimer2 <= 0));
    WasSent           = !step.Reset && (isSent || (WasSent && frame.Velocity.GetNorm() < frame.Size && StickHoldTimer2 <= 0));
    if (isPulled || WasShown || WasSent)
        SideEnable = false;
    return offset + pull * (frame.LookDirSpeed * step.Dt * LookDirWeight);
}

/// His motion drags the eye around him, as if it hung on a rod, until it is behind him.
Vec3f CameraMove_G::ApplySwing(const FollowStep& step, const Vec3f& offset)
{
    constexpr float tiltSpeed = 2, slow = 0.1f, damping = 1.05f;
    constexpr float aside = 0.2f, beforeWall = 0.45f;  // of the drag that he has when he runs away from the eye
    constexpr float cornering = 1.1f;

    const CameraTargetFrame& frame      = step.Frame;
    const bool               isOnGround = frame.JumpHeight < CameraTargetFrame::Airborne;
    const Quat               tilt       = TurnAbout(-SideOf(offset), frame.PitchAngle);

    SwingFactor = DampFloat(SwingFactor, SwingEnable ? frame.SwingFactor : 0, damping, step.Dt);
    if (step.Reset)
        RecentreTime = 0;
    if (step.Reset || frame.PitchAngle == 0)
        PitchSwingOn = true;
    else if (!SwingEnable && isOnGround)
        PitchSwingOn = false;  // the player chose a pitch of his own

    const float                bend   = FollowBend(step, offset);
    const std::optional<Vec3f> sent   = Recentre(step, offset, tilt);
    const Vec3f                push   = Flat(sent.value_or(TurnedAboutUp(frame.Velocity, bend)));
    const float                toward = push.DotProduct(offset);
    // Who holds a key to the side, or towards the camera, runs nearly straight on: there the eye only drifts, and it follows gently
    // who holds two keys. But before a wall he runs round a corner, and wants to see what is there.
    const float away   = K_MaxFloat(-Unit(Flat(sent.value_or(frame.Velocity))).DotProduct(FlatDirection(offset)), 0);
    Cornered           = step.Reset ? 0 : DampFloat(Cornered, MeasureWallAhead(step, offset), cornering, step.Dt);
    const float gently = frame.InBehindVolume ? 1 : away;
    const float share  = sent ? 1 : std::lerp(std::lerp(aside, beforeWall, Cornered), 1.0f, away * away * gently);
    Vec3f       drag   = push * (step.Dt * SwingFactor * share);
    if (toward < 0 && frame.PitchAngle != 0 && PitchSwingOn && isOnGround && drag.GetNorm() < slow)
        drag -= FlatDirection(offset) * (tiltSpeed * step.Dt * SwingFactor);
    return offset - (toward > 0 ? Flat(drag.ProjectOnPlane(offset)) : tilt.RotateVec3(drag).ProjectOnPlane(offset));
}

/// An eye that he drags along a bend looks out of it, and he runs where it looks. So it is dragged as far on as the way turns.
float CameraMove_G::FollowBend(const FollowStep& step, const Vec3f& offset)
{
    constexpr float most = 1.2f, damping = 1.2f;

    const Vec3f& run  = step.Frame.Velocity;
    const float  bend = run.GetNorm() < step.Frame.Size ? 0 : K_Clamp(MeasureBend(step.Frame, run, offset.GetNormXZ()), -most, most);
    return Bend       = step.Reset ? 0 : DampFloat(Bend, bend, damping, step.Dt);
}

/// 0 to 1: how near a wall is that one looks at past him.
float CameraMove_G::MeasureWallAhead(const FollowStep& step, const Vec3f& offset)
{
    constexpr float near = 3, far = 9;  // sizes

    const float    size = step.Frame.Size;
    CollisionHit_K hit;
    const bool isWall = !step.Frame.Tall && TestSegment(step.Zone, { step.Frame.GetBasePoint(), far * size, -FlatDirection(offset) }, hit)
                     && (!hit.Node || !step.Frame.IsSmall(*hit.Node));
    return isWall ? K_Clamp((far - hit.Distance / size) / (far - near), 0, 1) : 0;
}

/// Where he looks. Before a wall or a rail it leads along that, to the side that is nearer to the present view; and round the bend of
/// a way that winds. But it never shows his face: in a nook it leads nowhere.
Vec3f CameraMove_G::FindViewAhead(const FollowStep& step, const Vec3f& offset)
{
    constexpr float room = 3, before = 1, overHead = 1;  // sizes; the second: something small
    constexpr float turn = K_Pi / 12, mostBend = 0.6f;
    constexpr int   mostTurns = 6;
    constexpr float floor     = 0.7f;  // height of a normal: a way that rises bars none

    const CameraTargetFrame& frame    = step.Frame;
    const Vec3f              ground   = frame.Agent ? frame.Agent->GetCreatureMover()->GroundNormal : K_UpAxis;
    const auto               isBarred = [&](const Vec3f& from, const Vec3f& way, uint32_t bars, CollisionHit_K& hit) {
        const Segment ahead{ from, room * frame.Size, Unit(way.ProjectOnPlane(ground)) };
        return step.Zone.GetWorld().QueryRayInZone(step.Zone, ahead, hit, { bars, HitKind::Scenery }, {}) && hit.Normal.y < floor;
    };
    const auto isOpen = [&](const Vec3f& way) {
        // A rail stops no eye; and a wall may be behind some small thing that doesn't, either. Small things piled up are like a wall.
        return std::ranges::none_of(std::array{ SurfaceFlag::Solid, SurfaceFlag::StopsCamera }, [&](uint32_t bars) {
            CollisionHit_K hit, above;
            return isBarred(frame.GetBasePoint(), way, bars, hit)
                && (hit.Distance < before * frame.Size || !hit.Node || !frame.IsSmall(*hit.Node)
                    || isBarred(frame.GetBasePoint() + K_UpAxis * (overHead * frame.Size), way, bars, above));
        });
    };
    const Vec3f ahead  = FlatDirection(frame.Forward);
    const float nearer = YawBetween(ahead, -offset) < 0 ? -turn : turn;
    for (int times = 0; times <= mostTurns; ++times)
        for (const float side : { nearer, -nearer })
            if (const Vec3f way = TurnedAboutUp(ahead, side * static_cast<float>(times)); isOpen(way))
                return TurnedAboutUp(way, K_Clamp(MeasureBend(frame, way, offset.GetNormXZ()), -mostBend, mostBend));
    return ahead;
}

std::optional<Vec3f> CameraMove_G::Recentre(const FollowStep& step, const Vec3f& offset, const Quat& tilt)
{
    constexpr float pace = 10, tolerance = 0.05f;  // in sizes
    constexpr float blindly = 0.6f;                // of the time after which it has given way to him
    const float     speed = pace * step.Frame.Size, nearEnough = tolerance * step.Frame.Size;

    // In a match both hands are busy: there who runs at the eye on and on is sent it, too.
    const bool runsBlindly = GivesWay > blindly && RecentreTime <= 0 && gData.MainRdr->GetSplitCount() > 1;
    if (step.Frame.Stick.Recentre || runsBlindly) {
        RecentreTime = RecentreDuration;
        std::ranges::for_each(step.Entered, &Node_K::ShowToQueries);
        RecentreFwd = FindViewAhead(step, offset);
        std::ranges::for_each(step.Entered, &Node_K::HideFromQueries);
        RestPitch = PitchSpeed = 0;
        SentLevel              = true;
    }
    if (ShowsScent || step.Frame.OnPointJump)
        RecentreTime = 0;  // it is pulled there
    if (RecentreTime <= 0)
        return {};

    Vec3f push = RecentreFwd * speed;
    if (push.DotProduct(offset) > 0) {
        // He looks towards the eye, which goes round him by the nearer side; by any, when he looks straight at it.
        const Vec3f side = SideOf(offset);
        push             = side * (push.DotProduct(side) < 0 ? -speed : speed);
    }
    SwingFactor = 1;
    RecentreTime -= step.Dt;
    if ((tilt.Conjugate().RotateVec3(Unit(offset)) + RecentreFwd).GetNorm() < nearEnough)
        RecentreTime = 0;
    return push;
}

Vec3f CameraMove_G::GoWhereHeIsSeenWhole(const std::optional<Vec3f>& work)
{
    constexpr int   toEachSide = 12;
    constexpr float chest = 0.12f, elsewhere = 0.01f;
    constexpr float aslant = -0.3f;  // cosine

    const CameraSubject subject = GetFollowed();
    if (!IsFollowing() || !subject.Node)
        return Shot.Eye;

    std::array<float, 2 * toEachSide> turns;  // the nearest first
    for (int i = 0; i < 2 * toEachSide; ++i)
        turns[static_cast<size_t>(i)] = static_cast<float>(i % 2 ? -(i + 1) / 2 : i / 2) * K_Pi / toEachSide;

    const Vec3f middle = subject.Mover->GetPosition() + K_UpAxis * chest, way = Shot.Eye - middle;
    // He looks at the eye: with the sun behind him his face would be black.
    const auto* const sun = static_cast<const LightData_K*>(subject.Node->GetWorld()->GetRoot()->FindFirstLight());
    if (sun)
        std::ranges::stable_partition(
            turns, [&](float turn) { return FlatDirection(TurnedAboutUp(way, turn)).DotProduct(FlatDirection(sun->Direction)) < aslant; });
    if (work)
        std::ranges::stable_sort(turns, {}, [&](float turn) { return MeasureCrowding(-TurnedAboutUp(way, turn), *work - middle); });
    std::optional<Vec3f> eye;
    for (const size_t seen : { FanSize + 1, FanSize, size_t{ 1 } })  // as much as can be
        for (size_t i = 0; i < turns.size() && !eye; ++i) {
            const auto points = FanOut(middle, TurnedAboutUp(way, turns[i]));
            eye               = FindClearView(*subject.Mover, std::span(points).first(seen), middle, way, { &turns[i], 1 });
        }
    RecentreTime = eye && Vec3f::Distance(*eye, Shot.Eye) > elsewhere ? RecentreDuration : 0;
    if (RecentreTime > 0)
        RecentreFwd = FlatDirection(middle - *eye);
    return eye.value_or(Shot.Eye);
}

/// What he did may have tilted the view, or something was in the way. The eye returns to where the player left it: up at
/// once, and down when it has room there, and he has seen what he was shown. Who runs on wants to see the way, and not for long
/// his feet or the sky.
Vec3f CameraMove_G::LevelOut(const FollowStep& step, const Vec3f& offset)
{
    constexpr float damping = 1.1f, fastest = 1, room = 0.3f;  // radians, the last two
    constexpr float steep = 0.25f, easing = 0.5f;              // radians, the second in a second
    constexpr float fromAbove = 0.5f;                          // radians

    const CameraTargetFrame& frame   = step.Frame;
    const float              pitch   = std::atan2(offset.y, offset.GetNormXZ());
    const float              perched = std::exchange(PerchedTime, 0);
    if (step.Reset || std::abs(PitchSpeed) > Noticeable) {
        RestPitch = step.Reset ? 0 : pitch;
        SentLevel = false;
        return offset;
    }
    if (frame.PitchAngle != 0 || !frame.LookDir.IsEqual({}) || frame.JumpHeight > CameraTargetFrame::Airborne)
        return offset;

    if (SwingEnable && frame.Velocity.GetNorm() > frame.Size)
        RestPitch -= K_Clamp(RestPitch - K_Clamp(RestPitch, -steep, steep), -easing * step.Dt, easing * step.Dt);

    const auto lifted = [&](float angle) { return TurnAbout(SideOf(offset), angle).RotateVec3(offset); };
    if (pitch > RestPitch && !OnArm && !SentLevel) {
        const Vec3f lower = lifted(-room);
        if (WasShown)
            return offset;
        if (ProbeSightFromCentre(step, lower) || ProbeEyeSphere(step, lower)) {
            PerchedTime = pitch > RestPitch + fromAbove ? perched + step.Dt : 0;
            return offset;
        }
    }
    return lifted(DampFloatCapped(pitch, RestPitch, damping, step.Dt, fastest) - pitch);
}

// ---- Limits --------------------------------------------------------------------------------------------------------

/// An eye that walls have pushed in stays there until he moves or the player turns it.
Vec3f CameraMove_G::KeepDistance(const FollowStep& step, Vec3f offset)
{
    constexpr float damping = 1.15f;

    if (step.Reset)
        HoldDistance = false;

    const float length = offset.GetNorm(), wanted = step.Frame.GetDistance();
    if (length > 0 && (HoldDistance || length > wanted))
        offset += (offset * (DampFloat(length, wanted, damping, step.Dt) / length - 1)).ClipAgainstPlane(PushNormal);

    if (step.Frame.Velocity.GetNorm() > step.Frame.Size || std::abs(YawSpeed) + std::abs(PitchSpeed) > Noticeable)
        HoldDistance = true;
    return offset;
}

Vec3f CameraMove_G::KeepMinimumLift(const CameraTargetFrame& frame, Vec3f offset)
{
    const Vec3f axis = frame.Tall ? K_UpAxis : FlatDirection(offset);
    offset           = KeepAbovePlane(frame, offset, axis);
    return offset + axis * K_MaxFloat(frame.GetMinDistance() - offset.DotProduct(axis), 0);
}

/// A cone stands over the character, and the eye is moved out of it along the axis: the nearer, the higher it must be.
Vec3f CameraMove_G::KeepAbovePlane(const CameraTargetFrame& frame, const Vec3f& offset, const Vec3f& axis)
{
    constexpr float leastCosine = 0.707f;

    const Vec3f tip    = K_UpAxis * (frame.FloorHeightFactor * frame.GetDistance());
    const Vec3f normal = Unit(FlatDirection(offset) + K_UpAxis);
    const float height = normal.DotProduct(offset - tip);
    return height < 0 ? offset - axis * (height / K_MaxFloat(normal.DotProduct(axis), leastCosine)) : offset;
}

Vec3f CameraMove_G::KeepAboveArc(const CameraTargetFrame& frame, const Vec3f& offset)
{
    return KeepAbovePlane(frame, offset, -Unit(offset.Cross(offset.Cross(K_UpAxis))));
}

Vec3f CameraMove_G::ClampPitch(const Vec3f& offset) const
{
    constexpr float maxPitch = 0.95f;

    const float pitch = std::atan2(offset.y, offset.GetNormXZ());
    if (pitch >= MinPitch && pitch <= maxPitch)
        return offset;
    const float allowed = pitch > maxPitch ? maxPitch : MinPitch;
    return (FlatDirection(offset) * std::cos(allowed) + K_UpAxis * std::sin(allowed)) * offset.GetNorm();
}

Vec3f CameraMove_G::LimitOffsetLength(const CameraTargetFrame& frame, const Vec3f& offset)
{
    constexpr float tooFar = 1.25f, lost = 2;  // wanted distances

    const float length = offset.GetNorm(), wanted = frame.GetDistance();
    TooFar = length > tooFar * wanted;
    return length > lost * wanted ? offset * (wanted / length) : offset;
}
