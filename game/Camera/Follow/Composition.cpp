#include "Camera/Follow/Composition.h"

#include "Camera/CameraLens.h"
#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/CameraShot.h"
#include "Camera/Follow/EyeArm.h"
#include "Camera/Follow/EyeOrbit.h"
#include "Camera/Follow/FollowedHero.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Creatures_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Rendering/Viewport_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

#include <array>

namespace {

/// What is to be seen of him, and of the ground before him.
struct PictureLimits {
    float Edge;       ///< of the way to the picture's edge: no part of him is beyond
    float FromAbove;  ///< likewise, in a view down on him
    float Calm;       ///< likewise, if that shows more than the ground
    float Shown;      ///< sizes above the ground: from there on he is seen, when the view looks down for that
    float Steepest;   ///< radians: the view goes at least as far down
};
constexpr PictureLimits UsualPicture{ 0.85f, 0.8f, 0.6f, 0, -0.65f }, LowPicture{ 0.85f, 0.8f, 0.8f, 0.7f, -0.5f },
    CookPicture{ 0.77f, 0.77f, 0.77f, 0, -1 };

constexpr float Little = 0.3f, Much = 0.6f;  // of one half of the picture, filled by a wall

/// 0 to 1: how much of one half of the picture a wall fills, up to him and a little farther, or a bale, also while the eye may be in it.
float MeasureWall(const FollowStep& step, const ShotGoal& goal, const Vec3f& side)
{
    constexpr std::array parts{ 0.35f, 0.55f, 0.75f, 0.95f };  // of the way to the picture's edge
    constexpr float      farther = 1.5f;                       // ways to him

    const Vec3f ahead  = FlatDirection(goal.Target - goal.Eye);
    const float depth  = farther * (step.Frame.GetBasePoint() - goal.Eye).DotProduct(ahead);
    float       filled = 0;
    std::ranges::for_each(step.Entered, &Node_K::ShowToQueries);
    for (const float part : parts) {
        const Segment  sight = SegmentBetween(goal.Eye, goal.Eye + (ahead + side * (part * step.Viewport.HRatio)) * depth);
        CollisionHit_K hit;
        if (depth > 0 && TestSegment(step.Zone, sight, hit))
            filled += (1 - hit.Distance / sight.Length) / parts.size();
    }
    std::ranges::for_each(step.Entered, &Node_K::HideFromQueries);
    return filled;
}

/// 0 to 1, with the sign of a value: how far that is from one amount to another.
float GetShare(float value, float from, float to)
{
    return std::copysign(K_Clamp((std::abs(value) - from) / (to - from), 0, 1), value);
}

/// 0 to 1: how fast he runs.
float GetHaste(const CameraTargetFrame& frame)
{
    constexpr float slow = 2, fast = 4;  // sizes a second
    return GetShare(frame.Velocity.GetNorm() / frame.Size, slow, fast);
}

}  // namespace

/// Whoever has a wall beside him sees more of what is open than of that.
void Composition::ShowMoreThanWalls(const FollowStep& step, ShotGoal& goal)
{
    const Vec3f side  = SideOf(goal.Target - goal.Eye);
    const bool  looks = step.Frame.IsOnFoot() && !step.Frame.Gliding;  // between a slide's banks it looks down the way
    const float right = looks ? MeasureWall(step, goal, side) : 0;
    const float left  = looks ? MeasureWall(step, goal, -side) : 0;
    LookAwayFromWall(step, goal, right - left);
    StandOffWall(step, goal, right - left);
}

/// The whole view goes off a wall on the right, or on the left below 0. He stays well within it; only past one that he has passed, like a
/// door post, it goes farther.
void Composition::StandOffWall(const FollowStep& step, ShotGoal& goal, float wall)
{
    constexpr float least = 0.25f, most = 0.45f;     // of one half of the picture: a post fills less
    constexpr float beside = 0.19f, passed = 0.35f;  // of the way to the picture's edge
    constexpr float pastHim = 0.22f;                 // likewise: where a scent leads lies beside him, and not behind his head
    constexpr float damping = 1.08f, margin = 0.5f;  // the second in sizes

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              his = frame.GetBasePoint(), toHim = his - goal.Eye, way = goal.Target - goal.Eye, side = SideOf(way);
    const float              off = toHim.DotProduct(side), half = step.Viewport.HRatio * toHim.DotProduct(FlatDirection(way));
    const bool               isBeside = TestSegment(step.Zone, his, his + side * std::copysign(half, wall));
    const float              inwards  = half * (isBeside ? beside : passed);

    float wanted = K_Clamp(-GetShare(wall, least, most) * inwards, K_MinFloat(off - inwards, 0), K_MaxFloat(off + inwards, 0));
    if (step.Hero.ShowsScent && frame.IsOnFoot())
        wanted = std::copysign(K_MaxFloat(std::abs(wanted), pastHim * half), wanted == 0 ? StandOff : wanted);
    StandOff = step.Reset ? wanted : DampFloat(StandOff, wanted, damping, step.Dt);
    const Segment aside{ goal.Eye, std::abs(StandOff), StandOff < 0 ? -side : side };
    StandOff = std::copysign(MeasureRoom(step.Zone, aside, margin * frame.Size), StandOff);
    goal.Eye += side * StandOff;
    goal.Target += side * StandOff;
}

/// Where a wall isn't so near that the view stands off it, it turns a little away from it, as he runs along. Half of that the eye goes
/// round him, so that he stays near the picture's middle.
void Composition::LookAwayFromWall(const FollowStep& step, ShotGoal& goal, float wall)
{
    constexpr float most = 0.29f, turning = 0.35f;  // radians, the second in a second
    constexpr float astray = 0.4f;                  // radians, from where he runs: so far the view never turns for that

    const CameraTargetFrame& frame  = step.Frame;
    const float              turned = std::abs(YawBetween(goal.Target - goal.Eye, frame.Velocity));
    const float              share  = GetShare(wall, 0, Little) * (1 - std::abs(GetShare(wall, Little, Much)));
    const bool               isLed  = frame.Gliding || frame.InBehindVolume || step.Hero.ShowsScent;
    const float              wanted = isLed ? 0 : most * share * GetHaste(frame) * K_MaxFloat(1 - turned / astray, 0);

    LooksAway   = step.Reset ? 0 : LooksAway + K_Clamp(wanted - LooksAway, -turning * step.Dt, turning * step.Dt);
    goal.Eye    = goal.Target + TurnedAboutUp(goal.Eye - goal.Target, LooksAway / 2);
    goal.Target = goal.Eye + TurnedAboutUp(goal.Target - goal.Eye, LooksAway / 2);
}

/// Who runs towards the eye would see no ground before his paws: it goes back from him, and up, as far as it has room and sees his
/// feet, and he gets into the upper half of the picture. And whoever is thrown up sees where he comes down.
Vec3f Composition::GiveWay(const FollowStep& step, const Vec3f& target, const Vec3f& eye)
{
    constexpr float higher = 1, farther = 2, knees = 0.2f;  // sizes
    constexpr float coming = 1.1f, going = 1.3f;            // seconds
    constexpr float thrownUp = 0.4f;                        // likewise
    constexpr float slow = 2, running = 4;                  // sizes a second
    constexpr float across = 0.1f, straight = 0.65f;        // cosines, between his way and that to the eye
    constexpr float shrinking = 2, growing = 1.03f;

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              back = FlatDirection(eye - target), wish = frame.Agent ? frame.Agent->GetCreatureMover()->RawStick : Vec3f{};
    // Also who is stopped by the wall behind the eye runs at it.
    const bool  isStopped = !step.HasLowPicture() && step.Arm.GetBend(frame) > 0 && frame.Velocity.GetNorm() < slow * frame.Size;
    const Vec3f run       = Flat(isStopped ? wish * (running * frame.Size) : frame.Velocity);
    const float haste     = K_Clamp((run.GetNorm() / frame.Size - slow) / (running - slow), 0, 1);
    const float comes     = K_Clamp((Unit(run).DotProduct(back) - across) / (straight - across), 0, 1);
    const bool  isThrown  = frame.FallHeight > 0;
    // Where the view leads him the way is narrow, and the eye soon behind him: farther off it would swing out over the edge.
    const float wanted = !frame.IsOnFoot() || frame.Gliding ? 0 : isThrown ? 1 : frame.InBehindVolume ? 0 : haste * comes;
    const float rising = step.Dt / (isThrown ? thrownUp : coming);
    GivesWay           = step.Reset ? 0 : GivesWay + K_Clamp(wanted - GivesWay, -step.Dt / going, rising);

    const float share  = GivesWay * GivesWay * (3 - 2 * GivesWay);  // begins and ends softly
    const Vec3f whole  = (back * farther + K_UpAxis * higher) * (share * frame.Size);
    const float length = whole.GetNorm(), margin = frame.GetRadius();
    if (length <= 0) {
        RoomToGive = 1;
        return {};
    }
    const float room = K_MinFloat(MeasureRoom(step.Zone, { eye, length, Unit(whole) }, margin) / length, 1);
    const Vec3f feet = frame.Position + K_UpAxis * (knees * frame.Size - frame.FallHeight);
    float       seen = room;
    while (seen > 0 && TestSegment(step.Zone, feet, eye + whole * seen))
        seen = K_MaxFloat(seen - 0.2f, 0);
    RoomToGive = K_MinFloat(DampFloat(RoomToGive, seen, seen < RoomToGive ? shrinking : growing, step.Dt), room);
    return whole * RoomToGive;
}

/// Beside a wall he may jump, or be thrown, at the eye: it goes up before him, as far as there is room.
void Composition::KeepOutOfHim(const FollowStep& step, CameraShot& shot)
{
    constexpr float height = 0.65f, radius = 1.2f, margin = 0.3f;  // sizes

    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              middle = frame.Position + K_UpAxis * (height * frame.Size);
    const float              aside = (shot.Eye - middle).GetNormXZ(), reach = radius * frame.Size;
    const float              rise = aside < reach ? middle.y + std::sqrt(reach * reach - aside * aside) - shot.Eye.y : 0;
    if (frame.Tall || rise <= 0 || rise > 2 * reach)
        return;
    // Beside his feet it may be in what he stands on: the way up begins where he has room himself.
    if (const Vec3f beside{ shot.Eye.x, middle.y, shot.Eye.z }; shot.Eye.y < middle.y && !TestSegment(step.Zone, middle, beside))
        shot.Eye.y = middle.y;
    const float left = middle.y + std::sqrt(reach * reach - aside * aside) - shot.Eye.y;
    shot.Eye.y += MeasureRoom(step.Zone, { shot.Eye, left, K_UpAxis }, margin * frame.Size);
}

/// The nearer it has to be, the higher: then he is seen from above, with what is around him, and never large. It looks over what
/// is before his knees, like the steps that he has come down. In a low picture an edge that he has dropped from would hide him, too, and
/// its stones fill the lower half, while the eye is still right above them.
void Composition::Rise(const FollowStep& step, CameraShot& shot)
{
    constexpr float chest = 0.65f, running = 0.56f, resting = 0.75f, showing = 0.8f;  // sizes, and of the wanted distance
    constexpr float most = 1.5f, between = 0.05f;                                     // sizes
    constexpr float room = 1.5f, low = 0.5f, high = 1.5f, margin = 0.5f;              // sizes; low and high: the edge, above his feet
    constexpr float level = 0.7f;                                                     // height of a normal
    constexpr float knees = 0.2f, steepestLow = 1.2f;  // sizes, and a slope down to them: he fits a low picture
    constexpr float damping = 1.3f;

    const CameraTargetFrame& frame = step.Frame;
    if (frame.Tall)
        return;
    const Vec3f middle  = frame.Position + K_UpAxis * (chest * frame.Size);
    const float nearest = step.Orbit.ShowsWay && step.Arm.IsOn ? showing : step.Hero.SinceSteered > 0 ? resting : running;
    const float reach   = nearest * frame.GetDistance();
    const auto  hides   = [&](float part, float rise) {
        return TestSegment(step.Zone, frame.Position + K_UpAxis * (part * frame.Size), shot.Eye + K_UpAxis * rise);
    };
    const float    aside  = K_MinFloat((shot.Eye - middle).GetNormXZ(), reach);
    float          wanted = K_MaxFloat(middle.y + std::sqrt(reach * reach - aside * aside) - shot.Eye.y, 0);
    const Segment  down{ shot.Eye, room * frame.Size, -K_UpAxis };
    CollisionHit_K hit;
    float          over = wanted;
    while (!step.HasLowPicture() && over < most * frame.Size && hides(knees, over))
        over += between * frame.Size;
    if (step.HasLowPicture())
        wanted = K_Clamp(frame.Position.y + knees * frame.Size + steepestLow * aside - shot.Eye.y, 0, wanted);
    else if (over < most * frame.Size)
        wanted = over;
    if (hides(chest, wanted))
        wanted = 0;
    if (step.HasLowPicture() && TestSegment(step.Zone, down, hit) && hit.Normal.y > level) {
        const float height = (hit.Point.y - frame.Position.y) / frame.Size;
        wanted             = K_MaxFloat(wanted, (down.Length - hit.Distance) * K_Clamp((height - low) / (high - low), 0, 1));
    }
    Risen = step.Reset ? wanted : DampFloat(Risen, wanted, damping, step.Dt);
    if (Risen < K_Epsilon)
        return;
    Risen = MeasureRoom(step.Zone, { shot.Eye, Risen, K_UpAxis }, margin * frame.Size);
    shot.Eye.y += Risen;
}

/// Water stops no eye, but its surface would cut the picture.
void Composition::KeepAboveWater(const FollowStep& step, CameraShot& shot)
{
    constexpr float deepest = 1, room = 0.14f;

    const Segment  down{ shot.Eye + K_UpAxis * deepest, deepest + room, -K_UpAxis };
    CollisionHit_K hit;
    if (step.Zone.GetWorld().QueryRayInZone(step.Zone, down, hit, { SurfaceFlag::Water, HitKind::Patch }, {}))
        shot.Eye.y = hit.Point.y + room;
}

/// He may jump or fall faster than the point that it looks at: the view tilts after him. Thrown up, he is seen with what he will come
/// down on.
void Composition::KeepInPicture(const FollowStep& step, CameraShot& shot)
{
    constexpr float tallest = 1.2f, knees = 0.2f;  // sizes
    constexpr float underDown = 3;                 // likewise, with the thistledown that carries him
    constexpr float steepest  = -1.35f;            // radians: one sees where he runs
    constexpr float downward  = -0.85f;            // likewise: from there on one sees little else
    constexpr float heel      = 0.3f;              // a low picture, one from above, or whoever slides needs room below his heels
    constexpr float atEdge    = 0.95f;             // like share: no slow tilt leaves his toes below it

    const CameraTargetFrame& frame  = step.Frame;
    const bool               isLow  = step.HasLowPicture();
    const PictureLimits&     limits = frame.Tall ? CookPicture : isLow ? LowPicture : UsualPicture;

    // On a short arm the eye looks down on him: then he is seen whole only well within the picture.
    const float bent = step.Arm.GetBend(frame), above = K_MinFloat(Risen / frame.Size, 1);
    const float half = std::lerp(limits.Edge, limits.FromAbove, bent) * std::atan(step.Viewport.VRatio);
    const Vec3f way  = shot.Target - shot.Eye;
    if (half <= 0 || way.GetNormXZ() < K_Epsilon)
        return;
    const Vec3f ahead   = FlatDirection(way);
    const auto  pitchTo = [&](const Vec3f& point) { return std::atan2(point.y - shot.Eye.y, (point - shot.Eye).DotProduct(ahead)); };
    const Vec3f lowest  = !frame.Tall && (isLow || frame.Gliding) ? ahead * -heel
                        : step.Arm.IsOn                           ? Vec3f::Lerp(K_UpAxis * knees, ahead * -heel, above)
                                                                  : Vec3f{};
    const Vec3f ground  = frame.Position - K_UpAxis * frame.FallHeight;
    const bool  flies   = frame.Agent && frame.Agent->GetCreatureMover()->GetState() == State::Fly;
    const Vec3f crown   = frame.Position + K_UpAxis * ((flies ? underDown : tallest) * frame.Size);
    const float feet = pitchTo(ground + lowest * frame.Size), head = pitchTo(crown);
    const float bottom = K_MinFloat(feet, head), top = K_MaxFloat(feet, head);  // the eye may be past him
    const float pitch   = std::atan2(way.y, way.GetNormXZ());
    const Vec3f shown   = ground + K_UpAxis * (limits.Shown * frame.Size);
    const float least   = K_Clamp(K_MinFloat(pitchTo(shown), head) + half, steepest, limits.Steepest);
    const float cramped = frame.Tall ? feet + half : (head + feet) / 2;  // a cook steps on marks
    const float wanted  = K_MaxFloat(top - half > bottom + half ? cramped : K_Clamp(pitch, top - half, bottom + half), least);
    const float calm    = std::lerp(limits.Edge, limits.Calm, bent) * std::atan(step.Viewport.VRatio);
    Tilt                = StepTilt(step, K_MinFloat(wanted, K_MaxFloat(bottom + calm, downward)) - pitch);
    if (step.Arm.IsOn) {
        const float toes = pitchTo(frame.Position - ahead * (heel * frame.Size));
        Tilt             = K_MinFloat(Tilt, K_MaxFloat(toes + atEdge * std::atan(step.Viewport.VRatio), least) - pitch);
    }
    if (Tilt != 0)
        shot.Target.y = shot.Eye.y + std::tan(pitch + Tilt) * way.GetNormXZ();
}

/// An eye that is near tilts smoothly, and slower while the player turns it: a quick turn leaves the view nearly level.
float Composition::StepTilt(const FollowStep& step, float wanted) const
{
    constexpr float whileTurned = 3, otherwise = 12;  // radians a second
    constexpr float turning = 0.05f;

    if (step.Reset || !step.Arm.IsOn || step.Frame.GroundHeight > CameraTargetFrame::Airborne)
        return wanted;
    const float most = (std::abs(step.Orbit.YawSpeed) > turning ? whileTurned : otherwise) * step.Dt;
    return K_Clamp(wanted, Tilt - most, Tilt + most);
}

/// Right beside a wall the corners of the near plane would reach through it, and show what is behind.
void Composition::KeepLensOut(const FollowStep& step, CameraShot& shot, bool ofSmall)
{
    constexpr float margin = 1.1f;

    if (!step.Arm.IsOn)
        return;
    const Viewport_K& viewport = step.Viewport;
    const Vec3f       ahead = Unit(shot.Target - shot.Eye), side = SideOf(ahead), up = side.Cross(ahead);
    const float       wide = viewport.HRatio, high = viewport.VRatio;
    for (const Vec2f corner : { Vec2f{ -wide, -high }, Vec2f{ wide, -high }, Vec2f{ -wide, high }, Vec2f{ wide, high } }) {
        const Vec3f    way = (ahead + side * corner.x + up * corner.y) * (margin * CameraLens::LeastNear);
        CollisionHit_K hit;
        if (!TestSegment(step.Zone, SegmentBetween(shot.Eye, shot.Eye + way), hit)
            || (hit.Node && step.Frame.IsSmall(*hit.Node)) != ofSmall)
            continue;
        const Vec3f normal = hit.Normal.ToVec3();
        const Vec3f push   = normal * (std::abs(way.DotProduct(normal)) * (1 - hit.Distance / way.GetNorm()));
        if (ofSmall && TestSegment(step.Zone, shot.Eye, shot.Eye + push))
            continue;
        shot.Eye += push;
        shot.Target += push;
    }
}
