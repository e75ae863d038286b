/*
 * Places the camera once per step for a followed character. UpdateFollow builds a step that shares
 * the camera's parts, then either lets the classic chase place the shot or goes through TakeShot.
 * There FindGoal works out a wanted eye and target, DampEyeAndTarget eases the shot towards them,
 * and the picture and lens corrections come last. The orbit keeps the eye's offset from one step
 * to the next, so what a step settles is where the next one starts.
 */
#include "Camera/Follow/FollowCamera.h"

#include "Camera/CameraLens.h"
#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Creatures/Creatures_G.h"
#include "Movers/ObjectMove_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Volumes/ZoneVolumeAgent_G.h"

namespace {

/// Too far, or so near that it would be in his way.
bool NeedsCut(const CameraTargetFrame& frame, const Vec3f& offset)
{
    constexpr float farthest = 1.5f;                    // wanted distances
    constexpr float nearest = 2.5f, nearestToTall = 6;  // least distances
    constexpr float moving = 0.1f;                      // sizes a second

    // Only the level distance counts here, so an eye high above him isn't too far. With a wanted
    // distance of 4, it cuts beyond 6.
    if (offset.GetNormXZ() > farthest * frame.GetDistance())
        return true;
    if (!frame.Tall)
        return offset.GetNorm() < nearest * frame.GetMinDistance();
    // The offset points from him to the eye, so a positive product means he moves towards it. With
    // a least distance of 1, an eye 4 away from a tall one cuts only while he approaches.
    const bool comesNearer = frame.Velocity.DotProduct(offset) > 0 && frame.Velocity.GetNorm() > moving * frame.Size;
    return comesNearer && offset.GetNorm() < nearestToTall * frame.GetMinDistance();
}

}  // namespace

void FollowCamera::UpdateFollow(const CameraSubject& subject, const Viewport_K& viewport, const LodMove_K* him, float dt)
{
    if (!subject.Mover || !subject.Node)
        return;
    // The exchange stands first so that the new state is stored even when a snap alone would begin
    // the shot anew.
    if (const bool isLow = viewport.IsLow(); isLow != std::exchange(HadLowPicture, isLow) || Shot.Command.Snap)
        Shot.BeginsAnew = true;  // on a shared screen all begin with the same view

    World_K&   world = *viewport.World.Get();
    SeadZone_K zone(world);
    FollowStep step{ zone, viewport, dt, Shot.BeginsAnew, Shot, Hero, Orbit, Feelers, Arm, Picture };
    static_cast<CameraSubject&>(step.Frame) = subject;

    IsChase = !Hero.BuildTargetFrame(step);
    if (step.Frame.WasPutElsewhere)
        Feelers.AskCut();
    if (IsChase) {
        Chase.UpdateClassic(zone, viewport, subject, dt);
        // The chase has its own field of view; only the difference from the default one is added
        // to it.
        Shot.Fov += Lens.UpdateFov(step, step.Frame.FovDeg) - K_DegToRad(CameraTargetFrame().FovDeg);
        Lens.UpdateSpeedEffect(step);
        Lens.ApplyToCamera(Shot, Lens.UpdateClearDistance(QueryZoneClearDistance(world, step.Frame.Position), dt, false));
    } else {
        TakeShot(step);
    }
    See.ShowSubject(step, him);
    // Cleared only once the shot is made: a step that returned early for want of a mover or node
    // leaves the request standing.
    Shot.BeginsAnew = Shot.Command.Snap = false;
    Shot.ProbeLift                      = Chase.GetRestHeight();
}

void FollowCamera::TakeShot(FollowStep& step)
{
    CameraTargetFrame& frame = step.Frame;
    UpdateTrail(frame);
    // The step was built before the trail was checked, which may just have asked for a new
    // beginning.
    step.Reset = Shot.BeginsAnew;

    See.EnterSmallThings(step);
    // FindGoal also sets the step's centre, which the next line needs.
    DampEyeAndTarget(step, FindGoal(step));
    Shot.Eye = step.Centre + BehindCameraAgent_G::GoRoundBody(frame.Agent, step.Centre, Shot.Eye - step.Centre);

    Picture.KeepOutOfHim(step, Shot);
    Picture.Rise(step, Shot);
    Picture.KeepAboveWater(step, Shot);
    // Walls last: they don't fade, between one and a small thing there isn't always room, and a tilt turns the lens towards them.
    Picture.KeepLensOut(step, Shot, true);
    Picture.KeepInPicture(step, Shot);
    Picture.KeepLensOut(step, Shot, false);

    const float widest = step.HasLowPicture() ? 1 : Arm.Shows / 2;
    const float wide   = std::lerp(CameraTargetFrame::WideFov, CameraTargetFrame::WidestFov, widest);
    // The bend and the shift aside add up to a share of at most 1: 0.3 and -0.2 open the lens
    // halfway to the wide angle.
    const float fov    = std::lerp(frame.FovDeg, wide, K_MinFloat(Arm.GetBend(frame) + std::abs(Arm.Aside), 1));
    const float near   = Lens.UpdateNearPlane(step);
    const float far    = Lens.UpdateClearDistance(QueryZoneClearDistance(step.Zone.GetWorld(), Shot.Eye), step.Dt, step.Reset);
    Shot.Fov           = Lens.UpdateFov(step, fov);
    Lens.UpdateSpeedEffect(step);
    Lens.ApplyToCamera(Shot, far, near);
}

ShotGoal FollowCamera::FindGoal(FollowStep& step)
{
    const Unseen he(*step.Frame.Mover);
    const Vec3f  pivot = Hero.UpdatePivot(step);
    step.Centre        = pivot + K_UpAxis * (step.Frame.CentreHeightFactor * step.Frame.Size);

    ShotGoal goal = SolveEye(step);
    goal.Target   = Arm.GetArmTarget(step, pivot, goal.Eye);
    Picture.ShowMoreThanWalls(step, goal);
    const Vec3f room = Picture.GiveWay(step, goal.Target, goal.Eye);
    goal.Eye += room;
    // The target moves against the eye's height: a room of 0.2 upwards puts the eye 0.4 higher
    // above its target and tilts the view down.
    goal.Target.y -= room.y;
    return goal;
}

ShotGoal FollowCamera::SolveEye(const FollowStep& step)
{
    const CameraTargetFrame& frame = step.Frame;
    if (step.Reset) {
        // The first view is a look direction, and the eye stands opposite to it, hence the minus.
        // The exchange empties it, so that it serves one beginning only.
        Orbit.Begin(frame, -std::exchange(Shot.FirstView, {}).value_or(frame.Forward));
        Feelers.Forget();
    }

    Arm.UpdateArm(step, Feelers);
    Vec3f toEye = Orbit.Turn(step);
    if (Arm.IsOn) {
        // The orbit is kept up to date while the arm places the eye, so that it goes on from this
        // view afterwards.
        Orbit.Keep(frame, Hero.ClampPitch(Arm.KeepView(step, toEye)));
        const ShotGoal goal = Arm.StretchArm(step);
        Feelers.PutEye(goal.Eye);
        return goal;
    }

    ShotGoal goal;
    toEye = Feelers.ResolveOcclusion(step, toEye, goal);
    toEye = EyeOrbit::KeepMinimumLift(frame, toEye);
    if (NeedsCut(frame, toEye))
        Feelers.AskCut();
    toEye = Feelers.PushEyeOutOfWalls(step, Hero.ClampPitch(toEye), goal);
    Orbit.Keep(frame, toEye);

    goal.Eye = step.Centre + Orbit.ToEye;
    // A fixed eye replaces only the goal. The orbit keeps its own offset and turns on from there.
    goal.Eye = QueryZoneFixedEye(step.Zone.GetWorld(), goal.Eye).value_or(goal.Eye);
    return goal;
}

Vec3f FollowCamera::GoWhereHeIsSeenWhole(const CameraSubject& subject, const std::optional<Vec3f>& work)
{
    return subject.Node ? Orbit.GoWhereHeIsSeenWhole(subject, Shot.Eye, work) : Shot.Eye;
}

/// A character who is suddenly far from his trail was put elsewhere: the camera begins anew.
void FollowCamera::UpdateTrail(const CameraTargetFrame& frame)
{
    constexpr float markEvery = 0.5f, leap = 10;  // sizes

    const Vec3f centre = frame.GetBasePoint();
    const float way    = Trail ? Vec3f::Distance(*Trail, centre) : 0;
    // The mark moves up after the distance was measured. For a size of 2 it follows beyond 1, and
    // a distance beyond 20 to the old mark begins the shot anew. Without a mark the distance is 0,
    // so the first step is no leap.
    if (!Trail || way > markEvery * frame.Size)
        Trail = centre;
    if (way > leap * frame.Size)
        Shot.BeginsAnew = true;
}

void FollowCamera::DampEyeAndTarget(const FollowStep& step, const ShotGoal& goal)
{
    constexpr float offsetDamping = 2, hurriedDamping = 30, hurrying = 0.15f;  // the last in seconds
    constexpr float quickeningDelay = 1, quickening = 1.05f;
    constexpr float fastest = 2.4f;  // radians a second

    const Vec3f &eye = goal.Eye, &target = goal.Target;
    const bool   cuts       = goal.Cuts || step.Reset;
    const bool   snapOffset = goal.Leaps || cuts;
    // Haste builds up and fades over 0.15 seconds. After 0.075 it is 0.5, squared 0.25, which
    // gives a damping of 2 + 28 * 0.25 = 9.
    OffsetHaste             = K_Clamp(OffsetHaste + (goal.Hurries ? step.Dt : -step.Dt) / hurrying, 0, 1);
    const float damping     = std::lerp(offsetDamping, hurriedDamping, OffsetHaste * OffsetHaste);
    const Vec3f before =
        std::exchange(EyeTargetOffset, snapOffset ? eye - target : DampVec3(EyeTargetOffset, eye - target, damping, step.Dt));

    // Where he runs round a corner, that pushes the eye after him all at once: the view comes round as calmly as it can.
    const float turn = YawBetween(before, EyeTargetOffset), most = fastest * step.Dt;
    if (!snapOffset && step.Frame.IsOnFoot() && !Orbit.IsSteered(step.Frame) && std::abs(turn) > most)
        EyeTargetOffset = TurnedAboutUp(EyeTargetOffset, std::copysign(most, turn) - turn);

    // It slows down at once, and takes its time to get quick again.
    if (step.Reset || step.Frame.EyeDamping <= Damping) {
        Damping      = step.Frame.EyeDamping;
        DampingTimer = 0;
    } else if ((DampingTimer += step.Dt) > quickeningDelay) {
        Damping = DampFloat(Damping, step.Frame.EyeDamping, quickening, step.Dt);
    }

    const auto dampLevel = [&](const Vec3f& current, const Vec3f& wanted) {
        const Vec3f damped = cuts ? wanted : DampVec3(current, wanted, Damping, step.Dt);
        // The height isn't damped here; the eye's is eased only through its offset from the
        // target.
        return Vec3f{ damped.x, wanted.y, damped.z };
    };
    Shot.Target = dampLevel(Shot.Target, target);
    Shot.Eye    = dampLevel(Shot.Eye, target + EyeTargetOffset);

    // Only the room around the wanted eye is known to be free: the damped one must not lag through a wall.
    const Vec3f    lag    = Shot.Eye - eye;
    const float    length = lag.GetNorm();
    CollisionHit_K hit;
    // The probe reaches further than the eye by the least near distance, so that a wall just
    // behind it counts too.
    if (length > (Arm.IsOn ? K_Epsilon : step.Frame.GetRadius() / 2)
        && TestSegment(step.Zone, { eye, length + CameraLens::LeastNear, Unit(lag) }, hit)) {
        // If the least near distance were 0.1, a hit at 0.6 on a lag of 1 would leave half the
        // lag. A hit nearer than that distance puts the eye on its goal.
        const float share = K_Clamp((hit.Distance - CameraLens::LeastNear) / length, 0, 1);
        const Vec3f view  = Shot.Target - Shot.Eye;
        Shot.Eye          = Vec3f::Lerp(eye, Shot.Eye, share);
        // On the arm the look direction stays as it was; otherwise the target gives up the same
        // share of its lag as the eye.
        Shot.Target       = Arm.IsOn ? Shot.Eye + view : Vec3f::Lerp(target, Shot.Target, share);
        // The next step damps from this offset, so it must match the shot as corrected, or the eye
        // would be drawn back towards the wall.
        EyeTargetOffset   = Shot.Eye - Shot.Target;
    }
}
