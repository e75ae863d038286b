/*
 * Keeps the line from the character to the eye free, and the eye itself out of solid things.
 * ResolveOcclusion bends the wanted offset from step.Centre aside, over or under what its rays
 * hit, and leaps elsewhere when he stays hidden. PushEyeOutOfWalls takes such an offset as a goal,
 * sweeps a sphere towards it from ResolvedEye and returns where the walls left it. They share
 * state across steps: EyePushed tells the rays that the eye met a wall, and Cut, set when the
 * sweep finds no rest, makes ResolveOcclusion place the eye anew. Block tells the orbit which ways
 * the stick is barred.
 */
#include "Camera/Follow/EyeFeelers.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/Follow/EyeOrbit.h"
#include "Camera/Follow/FollowedHero.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Rendering/Viewport_K.h"
#include "Scene/SeadZone_K.h"

namespace {

// Seconds for which the stick is blocked.
constexpr float BlockedBySight = 0.5f;
constexpr float BlockedByPush  = 0.33f;

constexpr float WhiskerDamping = 2;

/// From beside the character's middle, if there is room, to beside the eye.
Segment GetWhisker(const FollowStep& step, const Vec3f& eye, const Vec3f& side)
{
    const Vec3f middle = step.Frame.Position + K_UpAxis * step.Frame.HalfSize, aside = side * step.Frame.GetRadius();
    // The start lies half a radius aside and the end a whole one, so a wall close beside him
    // doesn't count as being beside the eye.
    return SegmentBetween(TestSegment(step.Zone, middle, middle + aside / 2) ? middle : middle + aside / 2, eye + aside);
}

/// From the character to a place for the eye: looks to both sides of a first one in turn, ever farther around him.
/// With none free, the place lies in front of the farthest obstacle.
Vec3f FindClearOffset(SeadZone_K& zone, const CameraTargetFrame& frame, const Vec3f& first)
{
    constexpr int   tries = 8;
    // Eight turns to each side reach 8 * 0.39 = 3.12 radians, just short of half a circle, so the
    // two sides together cover nearly all directions around him.
    constexpr float turn  = 0.39f;  // radians

    Vec3f best     = first;
    float mostRoom = -1;
    for (int i = 1; i <= tries; ++i) {
        for (const float angle : { turn, -turn }) {
            const Vec3f    candidate = TurnedAboutUp(first, angle * static_cast<float>(i));
            CollisionHit_K hit;
            // The ray goes a radius beyond the place, so that the eye's sphere has room there too.
            // For the same reason a hit gives a place a radius short of it: with a radius of 0.2,
            // a hit at 3 gives 2.8.
            if (!TestSegment(zone, { frame.GetBasePoint(), candidate.GetNorm() + frame.GetRadius(), Unit(candidate) }, hit))
                return candidate;
            if (hit.Distance > mostRoom) {
                mostRoom = hit.Distance;
                best     = Unit(candidate) * (hit.Distance - frame.GetRadius());
            }
        }
    }
    return best;
}

// True when something bars the level line from that height above his base to the point straight
// above or below the eye.
bool ProbeLevelSight(const FollowStep& step, const Vec3f& toEye, float height)
{
    const Vec3f from = step.Frame.GetBasePoint() + K_UpAxis * height;
    return TestSegment(step.Zone, from, from + Flat(step.Centre + toEye - from));
}

/// The height above the character at which he could be seen from there; none under a low ceiling.
std::optional<float> ProbeCeiling(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float margin = 0.01f;

    const Vec3f    base   = step.Frame.GetBasePoint();
    const float    least  = 2 * step.Frame.Size;
    // With a size of 1 and the eye 3 above his base, it looks up 3. A ceiling at 2.5 gives 2.49;
    // one at 1.9 leaves less than two sizes, so there is no height to climb to.
    const float    wanted = K_MaxFloat(least, step.Centre.y + toEye.y - base.y);
    CollisionHit_K hit;
    if (!TestSegment(step.Zone, { base, wanted, K_UpAxis }, hit))
        return wanted;
    const float room = hit.Distance - margin;
    return room >= least ? std::optional(room) : std::nullopt;
}

}  // namespace

// ResolvedEye, the probe timers and the damped whisker lengths stay, so the next sweep still
// starts from where the eye was.
void EyeFeelers::Forget()
{
    Cut          = false;
    Touched      = false;
    OccludedTime = 0;
    SidePush     = 0;
    Block        = {};
    PushNormal   = {};
    PushDir      = {};
}

// The next sweep starts from here. EyePushed is cleared since nothing pushed the eye to this
// place; otherwise the whiskers could bar the stick for it.
void EyeFeelers::PutEye(const Vec3f& eye)
{
    ResolvedEye = eye;
    EyePushed   = false;
}

// ---- Keeping him in sight ------------------------------------------------------------------------------------------

Vec3f EyeFeelers::ResolveOcclusion(const FollowStep& step, Vec3f toEye, ShotGoal& goal)
{
    constexpr float usualPatience = 1.5f, climbingPatience = 4;  // seconds without seeing him
    constexpr float sideFadesIn = 1.05f, sideFadesOut = 1.5f;

    Touched = false;
    // They may run below zero, since whoever reads them only asks whether they are above it.
    for (float* const seconds : { &Block.Raise, &Block.Lower, &Block.YawMinus, &Block.YawPlus })
        *seconds -= step.Dt;
    if (step.Reset)
        toEye = ResetOcclusion(step, toEye);

    // While he comes it goes round what is beside it; when he stops there, the view stays, unless he is hidden or the player turns it.
    KeepsSide              = !step.Reset && step.Orbit.WhiskersHaveStrength && (KeepsSide || step.Hero.SinceSteered <= 0);
    // He has let go of the controls, is in sight, and the player hasn't turned the view since: the
    // push to the side fades out, so the view doesn't creep while he stands.
    const bool  isAtRest   = KeepsSide && step.Hero.SinceSteered > 0 && OccludedTime <= 0;
    const float sideFactor = step.Orbit.WhiskersHaveStrength && !isAtRest ? step.Frame.SideFactor : 0;
    SideFactorSmooth       = DampFloat(SideFactorSmooth, sideFactor, sideFactor > SideFactorSmooth ? sideFadesIn : sideFadesOut, step.Dt);

    float       patience = usualPatience;
    // The probes don't run in each step, so the time since the last one counts. A timer set to
    // ProbeAtOnce holds no such time, and one step is taken instead. This must be read before
    // IsDue, which changes the timer.
    const float elapsed  = SideProbeTimer >= ProbeAtOnce ? step.Dt : SideProbeTimer + step.Dt;
    if (IsDue(SideProbeTimer, step.Dt)) {
        if (ProbeSight(step, toEye, elapsed))
            patience = climbingPatience;
        ProbeWhiskers(step, toEye);
    }
    // PushAside runs in each step, on the Blocked flags that the last probe left, so the eye moves
    // evenly between probes.
    toEye = DuckUnderCeiling(step, PushAside(step, toEye));
    return Cut || OccludedTime >= patience ? ReplaceEye(step, toEye, goal) : toEye;
}

// Starts with nothing remembered of the old place: all whiskers are as long as the offset, and
// both probes are due at once. If something is in the way, the eye starts a radius before it,
// without waiting to be hidden for a while.
Vec3f EyeFeelers::ResetOcclusion(const FollowStep& step, const Vec3f& toEye)
{
    SideProbeTimer   = ProbeAtOnce;
    LowProbeTimer    = ProbeAtOnce;
    SidePlus.Clear   = toEye.GetNorm();
    SideMinus.Clear  = toEye.GetNorm();
    SideFactorSmooth = 1;

    const float    radius = step.Frame.GetRadius();
    const Segment  way{ step.Centre, toEye.GetNorm() + radius, Unit(toEye) };
    CollisionHit_K hit;
    return TestSegment(step.Zone, way, hit) ? way.Direction * (hit.Distance - radius) : toEye;
}

bool EyeFeelers::ProbeSight(const FollowStep& step, Vec3f& toEye, float elapsed)
{
    if (!step.ProbeSightFromCentre(toEye)) {
        OccludedTime = 0;
        return false;
    }
    OccludedTime += elapsed;
    // On a rope or a beam the side whiskers don't feel, so the stick is barred from here.
    if ((step.Frame.OnRope || step.Frame.OnBeam) && EyePushed)
        Block.YawPlus = Block.YawMinus = BlockedBySight;

    // An eye above the centre is tried one size higher, so that it begins to climb only if there
    // is something to gain by it.
    const Vec3f                higher = toEye.y > 0 ? toEye + K_UpAxis * step.Frame.Size : toEye;
    const std::optional<float> height = ProbeCeiling(step, higher);
    if (!height || ProbeLevelSight(step, higher, *height))
        return false;
    // Turned by the time since the last probe, not by the step, so the climb is as fast however
    // seldom the probe runs. Lowering is barred meanwhile, or the stick would work against it.
    toEye       = TurnAbout(SideOf(toEye), elapsed).RotateVec3(toEye);  // a radian a second
    Block.Lower = BlockedBySight;
    return true;
}

void EyeFeelers::ProbeWhiskers(const FollowStep& step, Vec3f& toEye)
{
    const CameraTargetFrame& frame = step.Frame;

    SidePlus.Blocked  = false;
    SideMinus.Blocked = false;

    // Stays right for all three whiskers: ProbeSide may shorten the offset, but keeps its
    // direction.
    const Vec3f side = SideOf(toEye);
    if (!frame.OnRope && !frame.OnBeam && !frame.Gliding && !frame.OnPole) {
        ProbeSide(step, toEye, side, SidePlus, Block.YawPlus);
        ProbeSide(step, toEye, -side, SideMinus, Block.YawMinus);
    }

    CollisionHit_K hit;
    // The third whisker runs above the line of sight; what it meets bars the stick from raising
    // the eye. While it touches something, it is due again in the next step.
    if (TestSegment(step.Zone, GetWhisker(step, step.Centre + toEye, Unit(side.Cross(toEye))), hit)) {
        Touched        = true;
        SideProbeTimer = ProbeAtOnce;
        Block.Raise    = BlockedBySight;
    }
}

void EyeFeelers::ProbeSide(const FollowStep& step, Vec3f& toEye, const Vec3f& side, Whisker& whisker, float& yawBlock)
{
    constexpr float margin       = 1.5f;  // radii
    constexpr float nearestShare = 0.2f;  // of the wanted distance

    const CameraTargetFrame& frame = step.Frame;

    Segment feeler = GetWhisker(step, step.Centre + toEye, side);
    feeler.Length += 2 * frame.GetRadius();
    CollisionHit_K hit;
    if (!TestSegment(step.Zone, feeler, hit))
        return;
    Touched        = true;
    SideProbeTimer = ProbeAtOnce;

    const Vec3f outward = Unit(toEye);
    const float room    = outward.DotProduct(hit.Point.ToVec3() - side * (margin * frame.GetRadius()) - step.Centre);
    // Never less than the minimum distance: a hit 0.5 out, with a minimum of 1, draws the length
    // towards 1. Damping keeps the eye from jumping when the whisker slips off an edge.
    whisker.Clear       = DampFloat(whisker.Clear, K_MaxFloat(room, frame.GetMinDistance()), WhiskerDamping, step.Dt);

    // Here the wall only marks its side, and PushAside moves the eye away from it. The stick is
    // barred only if the sphere has met a wall as well.
    if (step.Orbit.WhiskersPushAside) {
        whisker.Blocked = true;
        if (EyePushed)
            yawBlock = BlockedBySight;
        return;
    }
    // Somebody turns the eye against the wall: it gives way towards the character.
    const bool mayComeNearer =
        EyePushed && !frame.Tall && toEye.GetNorm() > whisker.Clear && whisker.Clear > nearestShare * frame.GetDistance();
    // With a wanted distance of 5 it comes no nearer than 1, and only to where its sphere is free.
    if (mayComeNearer && !step.ProbeEyeSphere(outward * whisker.Clear))
        toEye = outward * whisker.Clear;
}

Vec3f EyeFeelers::PushAside(const FollowStep& step, const Vec3f& toEye)
{
    constexpr float speed = 3, fadesIn = 1.1f, fadesOut = 2;

    for (Whisker* whisker : { &SidePlus, &SideMinus })
        if (!whisker->Blocked)
            whisker->Clear = DampFloat(whisker->Clear, toEye.GetNorm(), WhiskerDamping, step.Dt);

    // Only one blocked side gives a direction to go. With both or neither blocked the push dies
    // away, so the eye doesn't swing to and fro in a narrow passage. At full strength, a sixtieth
    // of a second moves it by 3 / 60 = 0.05 units.
    if (SidePlus.Blocked != SideMinus.Blocked)
        SidePush = DampFloat(SidePush, SidePlus.Blocked ? -speed : speed, fadesIn, step.Dt);
    else
        SidePush = DampFloat(SidePush, 0, fadesOut, step.Dt);
    return toEye + SideOf(toEye) * (SidePush * step.Dt * SideFactorSmooth);
}

Vec3f EyeFeelers::DuckUnderCeiling(const FollowStep& step, Vec3f toEye)
{
    constexpr float turnSpeed = 3;                        // radians a second
    constexpr float headBelow = 0.33f, eyeBelow = 0.75f;  // sizes below the centre

    const CameraTargetFrame& frame = step.Frame;
    if (!IsDue(LowProbeTimer, step.Dt))
        return toEye;
    if (frame.JumpHeight >= CameraTargetFrame::Airborne || frame.OnBumpers || frame.OnPole || frame.OnWall || frame.Tall)
        return toEye;

    // From a third of a size below the centre, one size up: a ceiling within about 0.67 sizes
    // above the centre makes the eye duck.
    const Vec3f overHead{ frame.Position.x, step.Centre.y - headBelow * frame.Size, frame.Position.z };
    const float lowest = -eyeBelow * frame.Size;
    if (!TestSegment(step.Zone, overHead, overHead + K_UpAxis * frame.Size) || toEye.y <= lowest)
        return toEye;
    toEye         = TurnAbout(SideOf(toEye), -turnSpeed * step.Dt).RotateVec3(toEye);
    toEye.y       = K_MaxFloat(toEye.y, lowest);
    // Due again in the next step, so the eye sinks smoothly by 3 radians a second until it is low
    // enough or the ceiling ends.
    LowProbeTimer = ProbeAtOnce;
    return toEye;
}

Vec3f EyeFeelers::ReplaceEye(const FollowStep& step, const Vec3f& toEye, ShotGoal& goal)
{
    // Both reasons for a leap are cleared, or it would leap again in the next step.
    Cut          = false;
    OccludedTime = 0;
    goal.Leaps   = true;

    // It leaps to where the ray has found room; whatever moves it on from there is swept as ever.
    const Vec3f first = EyeOrbit::InitialOffset(step.Frame, toEye.GetNormXZ() > 0 ? Flat(toEye) : -step.Frame.Forward);
    ResolvedEye       = step.Frame.GetBasePoint() + FindClearOffset(step.Zone, step.Frame, first);
    // The place was sought from his base, but offsets count from the centre.
    return ResolvedEye - step.Centre;
}

// ---- Keeping the eye out of walls ----------------------------------------------------------------------------------

Vec3f EyeFeelers::PushEyeOutOfWalls(const FollowStep& step, const Vec3f& toEye, ShotGoal& goal)
{
    constexpr float mostSteps   = 5;
    constexpr float longestStep = 0.8f, leapFrom = 10;   // radii
    constexpr float upright = 0.707f, outwards = 0.33f;  // cosines
    constexpr float noPush = 0.1f, damping = 1.5f;

    if (step.Reset) {
        // The old place means nothing after a reset, so the sweep starts at the last free point on
        // the way from him.
        ResolvedEye    = ClipSegment(step.Zone, step.Frame.GetBasePoint(), step.Centre + toEye);
        WideProbeTimer = ProbeAtOnce;
    }

    // In steps too short to pass through a wall, unless the eye has been left far behind. What they don't cover is dropped.
    Vec3f       move  = step.Centre + toEye - ResolvedEye;
    const float radii = move.GetNorm() / step.Frame.GetRadius();
    const bool  leaps = radii >= leapFrom;
    // A move of 1.2 radii takes 3 steps of 0.4. One of 6 is cut to 4 radii, in 5 steps of 0.8,
    // still less than a radius each. From 10 radii on it goes there in one.
    const int   steps = leaps ? 1 : static_cast<int>(K_MinFloat(2 * radii + 1, mostSteps));
    if (!leaps)
        move.ClampNormMax(mostSteps * longestStep * step.Frame.GetRadius());
    EyePushed = false;

    ContactList_K contacts;
    for (int i = 0; i < steps; ++i) {
        ResolvedEye += move / static_cast<float>(steps);
        if (!SettleEye(step, contacts)) {
            // The rest of the move is dropped, and the next ResolveOcclusion finds another place.
            Cut = true;
            break;
        }
    }
    if (IsDue(WideProbeTimer, step.Dt))
        FeelForWalls(step, contacts);

    // The stick doesn't work against a floor or a ceiling, and little damping holds the eye back in one.
    PushNormal = PushDir.GetNorm() > noPush ? DampVec3(PushNormal, PushDir, damping, step.Dt) : PushDir;
    // A push within 45 degrees of straight down comes from a ceiling, one as near to straight up
    // from a floor.
    if (PushDir.y < -upright)
        Block.Raise = BlockedByPush;
    if (PushDir.y > upright)
        Block.Lower = BlockedByPush;
    goal.Hurries = PushDir.DotProduct(Unit(toEye)) > outwards || PushDir.y > upright;
    return ResolvedEye - step.Centre;
}

// Each push starts from where the one before left the eye, and the contacts are sought anew in
// each round, since leaving one wall may lead into another. Pushes that add up to 0.02 or less
// count as rest; after ten rounds it gives up.
bool EyeFeelers::SettleEye(const FollowStep& step, ContactList_K& contacts)
{
    constexpr int   mostRounds = 10;
    constexpr float settled    = 0.02f;

    const float radius = step.Frame.GetRadius();
    for (int round = 0; round < mostRounds; ++round) {
        if (!TestSphere(step.Zone, ResolvedEye, radius, contacts))
            return true;
        Vec3f sum;
        for (const Contact_K& contact : contacts) {
            if (const std::optional<Vec3f> push = GetPush(contact, ResolvedEye, radius)) {
                ResolvedEye += *push;
                sum += *push;
                EyePushed = true;
            }
        }
        PushDir = Unit(sum);
        if (sum.GetNorm() <= settled)
            return true;
    }
    return false;
}

/// A slightly larger sphere tells of walls that the eye only leans on.
void EyeFeelers::FeelForWalls(const FollowStep& step, ContactList_K& contacts)
{
    constexpr float wider = 1.1f;

    const float radius = wider * step.Frame.GetRadius();
    if (!TestSphere(step.Zone, ResolvedEye, radius, contacts)) {
        // SettleEye leaves the last direction standing when it touches nothing, so it is cleared
        // here, once the eye has really left the wall.
        PushDir = {};
        return;
    }
    // The orbit then doesn't let the eye drift back out against the wall until he moves or the
    // player turns it. The eye itself isn't moved here; only the direction is taken.
    Touched = true;
    Vec3f sum;
    for (const Contact_K& contact : contacts)
        sum += GetPush(contact, ResolvedEye, radius).value_or(Vec3f{});
    PushDir = Unit(sum);
}
