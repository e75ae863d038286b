// The frame of the follow camera: describe the character, find the eye, damp, hand over.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Kernel/Globals_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Chase.h"
#include "Movement/PlayerMove_G.h"
#include "Movers/LodMove_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/SeadZone_K.h"
#include "Volumes/ImpactVolumeAgent_G.h"

void CameraMove_G::UpdateFollow(World_K& world, float dt)
{
    const CameraSubject subject = GetFollowed();
    if (!subject.Mover || !subject.Node)
        return;
    if (const bool isLow = HasLowPicture(); isLow != std::exchange(HadLowPicture, isLow) || Shot.Command.Snap)
        Shot.BeginsAnew = true;  // on a shared screen all begin with the same view

    SeadZone_K         zone(world);
    FollowStep         step{ .Zone = zone, .Viewport = *GetViewport(), .Shot = Shot, .Dt = dt, .Reset = Shot.BeginsAnew };
    CameraTargetFrame& frame           = step.Frame;
    static_cast<CameraSubject&>(frame) = subject;
    if (!BuildTargetFrame(zone, frame, dt, step.Reset)) {
        Chase.UpdateClassic(zone, step.Viewport, subject, dt);
        Lens.ApplyToCamera(Shot, Lens.UpdateClearDistance(QueryZoneClearDistance(world, frame.Position), dt, false));
        See.ShowSubject(step, Follow.Get());
        Shot.ProbeLift = Chase.GetRestHeight();
        return;
    }
    UpdateTrail(frame);
    step.Reset = Shot.BeginsAnew;

    See.EnterSmallThings(step, SentAgo > 0);
    frame.Mover->HideFromQueries();
    const Vec3f pivot = UpdatePivot(frame, dt, step.Reset);
    step.Centre       = pivot + K_UpAxis * (frame.CentreHeightFactor * frame.Size);
    const Vec3f eye = SolveEye(step), target = GetArmTarget(step, pivot, eye);
    const Vec3f aside = StandOffWalls(step, target, eye);
    const Vec3f room  = GiveWay(step, target + aside, eye + aside);
    frame.Mover->ShowToQueries();

    DampEyeAndTarget(step, target + aside - K_UpAxis * room.y, eye + aside + room);
    KeepOutOfHim(step);
    Rise(step);
    KeepAboveWater(step);
    KeepInPicture(step);
    KeepLensOutOfWalls(step);

    const float near = Lens.UpdateNearPlane(step);
    const float wide = HasLowPicture() ? CameraTargetFrame::WidestFov : CameraTargetFrame::WideFov;
    Shot.Fov         = Lens.UpdateFov(step, std::lerp(frame.FovDeg, wide, K_MinFloat(GetArmBend(frame) + std::abs(ArmAside), 1)));
    Lens.UpdateSpeedEffect(step);
    Lens.ApplyToCamera(Shot, Lens.UpdateClearDistance(QueryZoneClearDistance(world, Shot.Eye), dt, step.Reset), near);
    See.ShowSubject(step, Follow.Get());
    Shot.BeginsAnew = Shot.Command.Snap = false;
    Shot.ProbeLift                      = Chase.GetRestHeight();
}

/// A character who is suddenly far from his trail was put elsewhere: the camera begins anew.
void CameraMove_G::UpdateTrail(const CameraTargetFrame& frame)
{
    constexpr float markEvery = 0.5f, leap = 10;  // sizes

    const Vec3f centre = frame.GetBasePoint();
    const float way    = Trail ? Vec3f::Distance(*Trail, centre) : 0;
    if (!Trail || way > markEvery * frame.Size)
        Trail = centre;
    if (way > leap * frame.Size)
        Shot.BeginsAnew = true;
}

void CameraMove_G::DampEyeAndTarget(const FollowStep& step, const Vec3f& target, const Vec3f& eye)
{
    constexpr float offsetDamping = 2, hurriedDamping = 30, hurrying = 0.15f;  // the last in seconds
    constexpr float quickeningDelay = 1, quickening = 1.05f;
    constexpr float fastest = 2.4f;  // radians a second

    const bool cuts       = std::exchange(ArmCuts, false) || step.Reset;
    const bool snapOffset = std::exchange(SnapOffset, false) || cuts;
    OffsetHaste           = K_Clamp(OffsetHaste + (std::exchange(HurryOffset, false) ? step.Dt : -step.Dt) / hurrying, 0, 1);
    const float damping   = std::lerp(offsetDamping, hurriedDamping, OffsetHaste * OffsetHaste);
    const Vec3f before =
        std::exchange(EyeTargetOffset, snapOffset ? eye - target : DampVec3(EyeTargetOffset, eye - target, damping, step.Dt));

    // Where he runs round a corner, that pushes the eye after him all at once: the view comes round as calmly as it can.
    const float turn = YawBetween(before, EyeTargetOffset), most = fastest * step.Dt;
    if (!snapOffset && step.Frame.IsOnFoot() && !IsSteered(step.Frame) && std::abs(turn) > most)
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
        return Vec3f{ damped.x, wanted.y, damped.z };
    };
    Shot.Target = dampLevel(Shot.Target, target);
    Shot.Eye    = dampLevel(Shot.Eye, target + EyeTargetOffset);

    // Only the room around the wanted eye is known to be free: the damped one must not lag through a wall.
    const Vec3f    lag    = Shot.Eye - eye;
    const float    length = lag.GetNorm();
    CollisionHit_K hit;
    if (length > (OnArm ? K_Epsilon : step.Frame.GetRadius() / 2)
        && TestSegment(step.Zone, { eye, length + CameraLens::LeastNear, Unit(lag) }, hit)) {
        const float share = K_Clamp((hit.Distance - CameraLens::LeastNear) / length, 0, 1);
        Shot.Eye          = Vec3f::Lerp(eye, Shot.Eye, share);
        Shot.Target       = OnArm ? Shot.Eye - EyeTargetOffset : Vec3f::Lerp(target, Shot.Target, share);
        EyeTargetOffset   = Shot.Eye - Shot.Target;
    }
}

/// Who runs towards the eye would see no ground before his paws: it goes back from him, and up, as far as it has room and sees him, and
/// he gets into the upper half of the picture. Right beside a wall it does so, too: that fills less of the picture then.
Vec3f CameraMove_G::GiveWay(const FollowStep& step, const Vec3f& target, const Vec3f& eye)
{
    constexpr float higher = 1, farther = 1.5f;      // sizes
    constexpr float coming = 1.5f, going = 2;        // seconds
    constexpr float slow = 2, running = 4;           // sizes a second
    constexpr float across = 0.3f, straight = 0.8f;  // cosines, between his way and that to the eye
    constexpr float shrinking = 2, growing = 1.03f;
    constexpr float besideWall = 0.9f, onArm = 4;  // the second: for how little the eye must be bent in

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              back = FlatDirection(eye - target), run = Flat(frame.Velocity);
    const float              haste  = K_Clamp((run.GetNorm() / frame.Size - slow) / (running - slow), 0, 1);
    const float              comes  = K_Clamp((Unit(run).DotProduct(back) - across) / (straight - across), 0, 1);
    const float              wanted = frame.IsOnFoot() && !frame.Gliding ? haste * comes : 0;
    GivesWay                        = step.Reset ? 0 : GivesWay + K_Clamp(wanted - GivesWay, -step.Dt / going, step.Dt / coming);

    const float gives =
        K_MaxFloat(GivesWay, HasLowPicture() || ShowsWay ? 0 : besideWall * BesideWall * K_MaxFloat(1 - onArm * GetArmBend(frame), 0));
    const float share  = gives * gives * (3 - 2 * gives);  // begins and ends softly
    const Vec3f whole  = (back * farther + K_UpAxis * higher) * (share * frame.Size);
    const float length = whole.GetNorm(), margin = frame.GetRadius();
    if (length <= 0) {
        RoomToGive = 1;
        return {};
    }
    CollisionHit_K hit;
    const bool     isBarred = TestSegment(step.Zone, { eye, length + margin, Unit(whole) }, hit);
    const float    room     = isBarred ? K_Clamp((hit.Distance - margin) / length, 0, 1) : 1;
    float          seen     = room;
    while (seen > 0 && TestSegment(step.Zone, frame.GetBasePoint(), eye + whole * seen))
        seen = K_MaxFloat(seen - 0.2f, 0);
    RoomToGive = K_MinFloat(DampFloat(RoomToGive, seen, seen < RoomToGive ? shrinking : growing, step.Dt), room);
    return whole * RoomToGive;
}

/// Beside a wall he may jump, or be thrown, at the eye: it goes up before him, as far as there is room.
void CameraMove_G::KeepOutOfHim(const FollowStep& step)
{
    constexpr float height = 0.65f, radius = 1.2f, overHead = 1, margin = 0.3f;  // sizes

    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              middle = frame.Position + K_UpAxis * (height * frame.Size);
    const float              aside = (Shot.Eye - middle).GetNormXZ(), reach = std::lerp(radius, overHead, ArmLift) * frame.Size;
    const float              rise = aside < reach ? middle.y + std::sqrt(reach * reach - aside * aside) - Shot.Eye.y : 0;
    if (frame.Tall || rise <= 0 || rise > 2 * reach)
        return;
    CollisionHit_K hit;
    const float    wanted = rise + margin * frame.Size;
    Shot.Eye.y += TestSegment(step.Zone, { Shot.Eye, wanted, K_UpAxis }, hit) ? K_MaxFloat(hit.Distance - margin * frame.Size, 0) : rise;
}

/// The nearer it has to be, the higher: then he is seen from above, with what is around him, and never large. In a low picture an edge
/// that he has dropped from would hide him, too, and its stones fill the lower half, while the eye is still right above them.
void CameraMove_G::Rise(const FollowStep& step)
{
    constexpr float chest = 0.65f, nearest = 0.56f;                       // sizes, and of the wanted distance
    constexpr float room = 1.5f, low = 0.5f, high = 1.5f, margin = 0.5f;  // sizes; low and high: the edge, above his feet
    constexpr float level = 0.7f;                                         // height of a normal
    constexpr float knees = 0.2f, steepestLow = 1.2f;                     // sizes, and a slope down to them: he fits a low picture
    constexpr float head = 0.8f, steepestShown = 1.5f;                    // likewise, while it shows a way
    constexpr float damping = 1.3f;

    const CameraTargetFrame& frame = step.Frame;
    if (frame.Tall)
        return;
    const Vec3f    middle = frame.Position + K_UpAxis * (chest * frame.Size);
    const float    reach = nearest * frame.GetDistance(), aside = K_MinFloat((Shot.Eye - middle).GetNormXZ(), reach);
    float          wanted = K_MaxFloat(middle.y + std::sqrt(reach * reach - aside * aside) - Shot.Eye.y, 0);
    const Segment  down{ Shot.Eye, room * frame.Size, -K_UpAxis };
    CollisionHit_K hit;
    if (HasLowPicture())
        wanted = K_Clamp(frame.Position.y + knees * frame.Size + steepestLow * aside - Shot.Eye.y, 0, wanted);
    if (ShowsWay) {  // to a scent it looks over his head, and sees that
        const float most = frame.Position.y + head * frame.Size + steepestShown * aside - Shot.Eye.y;
        wanted           = HasLowPicture() || !OnArm || ArmShows < 1 ? 0 : K_Clamp(most, 0, wanted);
    }
    if (TestSegment(step.Zone, middle, Shot.Eye + K_UpAxis * wanted))
        wanted = 0;
    if (HasLowPicture() && TestSegment(step.Zone, down, hit) && hit.Normal.y > level) {
        const float height = (hit.Point.y - frame.Position.y) / frame.Size;
        wanted             = K_MaxFloat(wanted, (down.Length - hit.Distance) * K_Clamp((height - low) / (high - low), 0, 1));
    }
    Risen = step.Reset ? wanted : DampFloat(Risen, wanted, damping, step.Dt);
    if (Risen < K_Epsilon)
        return;
    CollisionHit_K ceiling;
    if (TestSegment(step.Zone, { Shot.Eye, Risen + margin * frame.Size, K_UpAxis }, ceiling))
        Risen = K_MaxFloat(ceiling.Distance - margin * frame.Size, 0);
    Shot.Eye.y += Risen;
}

/// Water stops no eye, but its surface would cut the picture.
void CameraMove_G::KeepAboveWater(const FollowStep& step)
{
    constexpr float deepest = 1, room = 0.14f;

    const Segment  down{ Shot.Eye + K_UpAxis * deepest, deepest + room, -K_UpAxis };
    CollisionHit_K hit;
    if (step.Zone.GetWorld().QueryRayInZone(step.Zone, down, hit, { SurfaceFlag::Water, HitKind::Patch }, {}))
        Shot.Eye.y = hit.Point.y + room;
}

/// He may jump or fall faster than the point that it looks at: the view tilts after him.
void CameraMove_G::KeepInPicture(const FollowStep& step)
{
    constexpr float tallest = 1.2f, knees = 0.2f;                     // sizes
    constexpr float share = 0.85f, fromAbove = 0.8f, ofCook = 0.77f;  // of the way to the picture's edge
    constexpr float steepest = -1, steepestShown = -0.45f;            // radians: one sees where he runs; the second: to a scent
    constexpr float steepestLow = -0.5f, chest = 0.7f;                // likewise, in a low picture that shows so much of him, in sizes
    constexpr float steepestUsual = -0.65f, ears = 1.1f;              // likewise, in others
    constexpr float heel   = 0.3f;                                    // a low picture, or one from above, needs room below his heels
    constexpr float atEdge = 0.95f;                                   // like share: no slow tilt leaves his toes below it

    const CameraTargetFrame& frame = step.Frame;

    // On a short arm the eye looks down on him: then he is seen whole only well within the picture.
    const float bent = GetArmBend(frame), above = K_MaxFloat(ArmLift, K_MinFloat(Risen / frame.Size, 1));
    const float half = (frame.Tall ? ofCook : std::lerp(share, fromAbove, bent)) * std::atan(GetViewport()->VRatio);
    const Vec3f way  = Shot.Target - Shot.Eye;
    if (half <= 0 || way.GetNormXZ() < K_Epsilon)
        return;
    const Vec3f ahead   = FlatDirection(way);
    const auto  pitchTo = [&](const Vec3f& point) { return std::atan2(point.y - Shot.Eye.y, (point - Shot.Eye).DotProduct(ahead)); };
    const Vec3f lowest  = !frame.Tall && HasLowPicture() ? ahead * -heel
                        : OnArm                          ? Vec3f::Lerp(K_UpAxis * knees, ahead * -heel, above)
                                                         : Vec3f{};
    const float feet = pitchTo(frame.Position + lowest * frame.Size), head = pitchTo(frame.Position + K_UpAxis * (tallest * frame.Size));
    const float pitch   = std::atan2(way.y, way.GetNormXZ());
    const bool  isLow   = HasLowPicture();
    const Vec3f shown   = frame.Position + K_UpAxis * ((isLow ? chest : ears) * frame.Size);
    const float usual   = frame.Tall ? steepest : K_Clamp(pitchTo(shown) + half, steepest, isLow ? steepestLow : steepestUsual);
    const float least   = std::lerp(usual, steepestShown, isLow ? ArmLift : K_MaxFloat(ArmLift, ArmShows));
    const float cramped = frame.Tall ? feet + half : (head + feet) / 2;  // a cook steps on marks
    const float wanted  = K_MaxFloat(head - half > feet + half ? cramped : K_Clamp(pitch, head - half, feet + half), least);
    Tilt                = StepTilt(step, wanted - pitch);
    if (OnArm) {
        const float toes = pitchTo(frame.Position - ahead * (heel * frame.Size));
        Tilt             = K_MinFloat(Tilt, K_MaxFloat(toes + atEdge * std::atan(GetViewport()->VRatio), least) - pitch);
    }
    if (Tilt != 0)
        Shot.Target.y = Shot.Eye.y + std::tan(pitch + Tilt) * way.GetNormXZ();
}

/// An eye that is near tilts smoothly, and slower while the player turns it: a quick turn leaves the view nearly level.
float CameraMove_G::StepTilt(const FollowStep& step, float wanted) const
{
    constexpr float whileTurned = 3, otherwise = 12;  // radians a second
    constexpr float turning = 0.05f;

    if (step.Reset || !OnArm || step.Frame.GroundHeight > CameraTargetFrame::Airborne)
        return wanted;
    const float most = (std::abs(YawSpeed) > turning ? whileTurned : otherwise) * step.Dt;
    return K_Clamp(wanted, Tilt - most, Tilt + most);
}

/// Right beside a wall the corners of the near plane would reach through it, and show what is behind.
void CameraMove_G::KeepLensOutOfWalls(const FollowStep& step)
{
    constexpr float margin = 1.1f;

    if (!OnArm)
        return;
    const Viewport_K& viewport = *GetViewport();
    const Vec3f       ahead = Unit(Shot.Target - Shot.Eye), side = SideOf(ahead), up = side.Cross(ahead);
    const float       wide = viewport.HRatio, high = viewport.VRatio;
    // Small things first: between one and a wall there isn't always room, and the wall doesn't fade.
    for (const bool small : { true, false }) {
        for (const Vec2f corner : { Vec2f{ -wide, -high }, Vec2f{ wide, -high }, Vec2f{ -wide, high }, Vec2f{ wide, high } }) {
            const Vec3f    way = (ahead + side * corner.x + up * corner.y) * (margin * CameraLens::LeastNear);
            CollisionHit_K hit;
            if (!TestSegment(step.Zone, SegmentBetween(Shot.Eye, Shot.Eye + way), hit)
                || (hit.Node && step.Frame.IsSmall(*hit.Node)) != small)
                continue;
            const Vec3f normal = hit.Normal.ToVec3();
            const Vec3f push   = normal * (std::abs(way.DotProduct(normal)) * (1 - hit.Distance / way.GetNorm()));
            if (small && TestSegment(step.Zone, Shot.Eye, Shot.Eye + push))
                continue;
            Shot.Eye += push;
            Shot.Target += push;
        }
    }
}
