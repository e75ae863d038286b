/*
 * Follows its subject by working out a wanted eye and target and letting the shown ones catch up.
 * UpdateClassic gathers the frame's numbers in a ClassicStep, then places the shot by the camera
 * path of a running chase, or else by PlaceClassic, behind him or at a fixed fishing place. Both
 * ways end in MoveClassicEye, which writes Eye and Target of the CameraShot it was given. Curve
 * position, height bias, jump correction and the wall timer live on between frames. Reset must
 * come before the first update, because ChooseProfile builds the curve only when the profile
 * changes.
 */
#include "Camera/ChaseCamera.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Creatures/Creatures_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Chase.h"
#include "Movement/CreaturesMove_G.h"
#include "Rendering/Viewport_K.h"
#include "Scene/SeadZone_K.h"

namespace {

// Points of the curve: the distance of the eye, and its height for each unit of that.
using CurvePoints = std::array<Vec3f, 3>;  // near, at rest, far
// At rest the small curve puts the eye 0.41 behind the target and 0.41 * 0.1 = 0.041 above it; at
// its far end 1 behind and 1.1 above.
constexpr CurvePoints SmallCurve{ { { 0.25f, -0.5f, 0 }, { 0.41f, 0.1f, 0 }, { 1, 1.1f, 0 } } };
constexpr CurvePoints TallCurve{ { { 0.2f, -0.5f, 0 }, { 1, 0.2f, 0 }, { 1, 1.1f, 0 } } };
constexpr float       CurveMin = 0.18f, CurveMax = 1;

constexpr float TargetHeight   = 0.2f;  ///< above his feet
constexpr float TurnDamping    = 1.3f;
constexpr float Moving         = 0.1f;  ///< squared speed
constexpr float Shortest       = 0.1f;  ///< of a line of sight
constexpr float JumpForgetting = 1.7f;  ///< damping of the jump correction

/// Where the eye stands while he does something else than walk.
struct Stance {
    float Distance;
    float Height;  ///< for each unit of distance
    float Lift;    ///< of the target
};
constexpr Stance RaftStance{ 0.2f, 0.3f, 0.1f }, GlideStance{ 0.23f, 0.45f, 0 }, WallStance{ 0.6f, 0.15f, 0 },
    PoleStance{ 0.6f, 0.3f, 0.1f };

// Fields of view, in degrees.
constexpr float UsualFov = 95, TallFov = 80, GlideFov = 90, ChaseFov = 55;

/// A share of the way round, by the factor of DampQuat.
Vec3f TurnToward(const Vec3f& direction, const Vec3f& aim, float k, float dt)
{
    return DampQuat({}, Quat::FromTo(direction, aim), k, dt).RotateVec3(direction);
}

/// The point of the chase's camera path that lies a unit ahead of a position.
Vec3f GetChaseAnchor(Node_K& node, const Spline_K& spline, const Vec3f& position)
{
    constexpr int   steps = SplineSegment::StepCount;
    constexpr float chord = 0.8f;  // along which its direction is measured

    const auto  nearest = [&](const Vec3f& point) { return spline.ClosestPoint(point, 0, -1, steps, 0, 1).Fraction; };
    const Vec3f local   = node.GetInvWorldMatrix().TransformPoint(position);
    const float here    = nearest(local);
    const float share   = chord * K_InverseOrZero(spline.GetWorldLength(node));
    // The chord ends at him, but near the start of the path it begins at him instead, to stay on
    // the curve. On a path 8 units long the share is 0.1: at 0.5 it runs from 0.4 to 0.5, at 0.05
    // from 0.05 to 0.15.
    const float from    = share > here ? here : here - share;
    const Vec3f ahead   = Unit(spline.PositionAtDistance(from + share) - spline.PositionAtDistance(from));
    return spline.WorldPositionAtDistance(node, nearest(local + ahead));
}

}  // namespace

/// What the steps of one frame work with.
struct ChaseCamera::ClassicStep {
    SeadZone_K&          Zone;
    const Viewport_K&    Viewport;
    const CameraSubject& Subject;
    float                Dt;

    float Distance  = 0;
    float Height    = 0;  ///< for each unit of distance
    float Lift      = 0;  ///< of the target
    float EyeFactor = 1;  ///< how tightly it follows

    bool OnRaft = false, OnRope = false, RopeTurn = false, OnBall = false, Gliding = false, OnWall = false, OnPole = false;

    void TakeCurvePoint(const Vec3f& point)
    {
        Distance = point.x;
        Height   = point.y;
    }
    void Want(const Stance& stance)
    {
        Distance = stance.Distance;
        Height   = stance.Height;
        Lift     = stance.Lift;
    }
};

void ChaseCamera::Reset()
{
    NoAutoSwing   = false;
    HeightBias    = 0;
    RiseSpeed     = 0;
    StateCamTimer = -1;
    Up = WantedUp = K_UpAxis;
    Profile       = CurveProfile::Small;
    BuildCurve();
}

void ChaseCamera::BuildCurve()
{
    // Fishing builds no curve: the last one and its rest point stay, and the eye's place on it
    // goes back to rest.
    if (Profile != CurveProfile::Fish) {
        const CurvePoints& points = Profile == CurveProfile::Tall ? TallCurve : SmallCurve;
        Curve.Build(points);
        CurveRestPoint = points[1];
    }
    CurvePos = CurveRest = Curve.ClosestPoint(CurveRestPoint, 0, -1, SplineSegment::StepCount, 0, 1).Fraction;
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void ChaseCamera::UpdateClassic(SeadZone_K& zone, const Viewport_K& viewport, const CameraSubject& subject, float dt)
{
    ClassicStep  step{ zone, viewport, subject, dt };
    const Unseen he(*subject.Mover);

    // First, since a new profile rebuilds the curve and moves CurvePos, from which the distance
    // and height are read next.
    ChooseProfile(subject.Agent);
    step.TakeCurvePoint(Curve.PositionAtDistance(CurvePos));
    FollowedPos = subject.Mover->GetPosition();
    FollowedFwd = FlatDirection(subject.Mover->GetRotation().RotateVec3(K_ForwardAxis));
    // Runs down before the state is read, so a wall or pole held this frame renews the full time.
    StateCamTimer -= dt;
    if (subject.Agent)
        ReadClassicState(step);

    const Mission_Chase* const chase = MissionManager_G::Get().FindRunning<Mission_Chase>();
    if (chase && chase->GetCameraPath().GetSpline())
        PlaceChase(step, *chase->GetCameraPath().Node.Get(), *chase->GetCameraPath().GetSpline());
    else
        PlaceClassic(step);

    // These orders count for one frame only and are cleared after everything that reads them has
    // run.
    Shot.Command.LookDir = {};
    Shot.UseLookDir = Shot.BeginsAnew = Shot.Command.Snap = false;
}

void ChaseCamera::ChooseProfile(const Creatures_G* agent)
{
    CurveProfile profile = CurveProfile::Small;
    if (agent && !agent->IsFreeRoamingHero())
        profile = agent->IsHumanCook() ? CurveProfile::Tall : agent->IsFishing() ? CurveProfile::Fish : CurveProfile::Small;
    // Rebuilding puts the eye back at rest, so doing it each frame would undo what the stick has
    // moved.
    if (std::exchange(Profile, profile) != profile)
        BuildCurve();
}

void ChaseCamera::ReadClassicState(ClassicStep& step)
{
    constexpr float keptFor = 2;  // seconds

    const CreaturesMove_G& mover = *step.Subject.Agent->GetCreatureMover();
    step.OnRaft                  = mover.IsOnRaft();
    step.OnRope                  = mover.IsHangingOnRope();
    step.RopeTurn                = mover.IsTurningOnRope();
    step.OnBall                  = mover.IsOnBall();
    step.Gliding                 = mover.IsGliding();

    if (mover.IsWallClimbing())
        JumpCorrection = DampFloat(JumpCorrection, 0, JumpForgetting, step.Dt);
    // Once he is off the wall or pole the timer is left to run, and TuneClassic asks for a
    // distance of 0.6 for up to two seconds more; landing while still in that state ends it at
    // once.
    if (!mover.IsWallClimbing() && !mover.IsOnPole())
        return;
    const bool climbs = !mover.IsLanded();
    StateCamTimer     = climbs ? keptFor : -1;
    step.OnWall       = climbs && mover.IsWallClimbing();
    step.OnPole       = climbs && mover.IsOnPole();
}

void ChaseCamera::PlaceChase(const ClassicStep& step, Node_K& splineNode, const Spline_K& spline)
{
    constexpr float distance = 1.5625f, eyeLift = 0.3f, targetLift = 0.15f;

    const Vec3f anchor = GetChaseAnchor(splineNode, spline, FollowedPos);
    if (Shot.BeginsAnew)
        ResetClassicCamera(step);

    Shot.WantedTarget = GetLookTarget(step, true);
    // The path gives only the direction of the eye, toward an anchor farther along it; the
    // distance from the target is fixed.
    Shot.WantedEye    = Shot.WantedTarget + Unit(anchor - Shot.WantedTarget) * distance;
    // With 0.3 added to the eye here and 0.15 to the target below, the eye ends at least 0.15
    // above what it looks at.
    Shot.WantedEye.y  = K_MaxFloat(Shot.WantedEye.y, Shot.WantedTarget.y) + eyeLift;
    Shot.WantedTarget.y += targetLift;

    MoveClassicEye(step.Dt, 1, false);
    Shot.Fov        = K_DegToRad(ChaseFov);
    PrevFollowedPos = FollowedPos;
}

void ChaseCamera::PlaceClassic(ClassicStep& step)
{
    constexpr float lostBeyond = 4, fastestFall = 6;

    TuneClassic(step);
    if (Shot.BeginsAnew || Vec3f::Distance(FollowedPos, Shot.Eye) > lostBeyond)
        ResetClassicCamera(step);
    AimClassic(step);

    // Velocity and last position are renewed only after AimClassic, because EvenOutJump still
    // needs the last frame's position to see how far he rose. A frame of no length gives no
    // velocity instead of a division by zero.
    FollowedVel     = (FollowedPos - PrevFollowedPos) * K_InverseOrZero(step.Dt);
    FollowedVel.y   = K_MaxFloat(FollowedVel.y, -fastestFall);
    PrevFollowedPos = FollowedPos;

    const bool isFishing = Profile == CurveProfile::Fish;
    if (isFishing)
        PlaceFishing();
    else
        PlaceBehind(step);
    const bool glides = step.Gliding && !isFishing;
    MoveClassicEye(step.Dt, step.EyeFactor, glides);
    Shot.Fov = K_DegToRad(Profile == CurveProfile::Tall ? TallFov : glides ? GlideFov : UsualFov);
}

/// Later rules win.
void ChaseCamera::TuneClassic(ClassicStep& step)
{
    constexpr float tight    = 3;
    constexpr float nearer   = 0.6f;  // on a ball or a rope
    constexpr float ballLift = 0.25f, ballBias = 0.65f;
    constexpr float ropeLift = 0.1f, ropeBias = 0.8f;

    if (step.OnRaft || step.Gliding) {
        step.EyeFactor = tight;
        HeightBias     = 0;
    }
    if (step.OnRaft)
        step.Want(RaftStance);
    if (step.Gliding)
        step.Want(GlideStance);
    // Ball and rope scale the distance asked for so far instead of replacing it: at rest on a ball
    // 0.41 becomes 0.246, with a height of 0.1 + 0.65 = 0.75 for each unit.
    if (step.OnBall) {
        step.Want({ step.Distance * nearer, step.Height, ballLift });
        HeightBias = ballBias;
    }
    if (step.OnRope) {
        step.Want({ step.Distance * nearer, step.Height, ropeLift });
        HeightBias = ropeBias;
    }
    if (StateCamTimer >= 0) {
        step.Want(step.OnWall ? WallStance : PoleStance);
        HeightBias = 0;
    }
}

void ChaseCamera::ResetClassicCamera(const ClassicStep& step)
{
    NoAutoSwing       = false;
    WayBack           = {};
    CurvePos          = CurveRest;
    HeightBias        = 0;
    JumpCorrection    = 0;
    StateCamTimer     = -1;
    Up                = K_UpAxis;
    WantedUp          = K_UpAxis;
    // Set before the target is looked up: EvenOutJump then finds no rise and leaves the cleared
    // correction at zero.
    PrevFollowedPos   = FollowedPos;
    FollowedVel       = {};
    Shot.WantedTarget = GetLookTarget(step, false);

    const Vec3f rest   = Curve.PositionAtDistance(CurvePos);
    const auto  behind = [&](const Vec3f& ahead) { return Shot.WantedTarget + (K_UpAxis * rest.y - ahead) * rest.x; };
    // With a node to look at, the eye goes to the far side of him, so that he stands between it
    // and the node.
    if (Shot.Command.EyeNode)
        Shot.WantedEye =
            ClipSegment(step.Zone, Shot.WantedTarget, behind(FlatDirection(Shot.Command.EyeNode->GetWorldPosition() - Shot.WantedTarget)));
    else if (Shot.WantedEye = behind(FollowedFwd); !TestSegmentFan(step.Zone, Shot.WantedTarget, Shot.WantedEye))
        Shot.WantedEye = FindFreeDirection(step.Zone, Shot.WantedTarget, rest.x, CurveRestPoint.y);
    Shot.Target = Shot.WantedTarget;
    Shot.Eye    = Shot.WantedEye;
}

void ChaseCamera::MoveClassicEye(float dt, float eyeFactor, bool gliding)
{
    constexpr float lostBeyond = 20, fastest = 20;
    constexpr float ofEye = 1.45f, ofTarget = 1.4f;  // dampings

    const float targetDamping = ofTarget * eyeFactor;
    if ((Shot.BeginsAnew && Shot.CutOnModeChange) || Vec3f::Distance(Shot.Eye, Shot.WantedEye) > lostBeyond) {
        Shot.Eye    = Shot.WantedEye;
        Shot.Target = Shot.WantedTarget;
    } else if (gliding) {
        // In a glide only the direction is damped: the target is taken over at once and the eye
        // set at the full wanted distance, so speed can't stretch the gap between them.
        const Vec3f wanted = Shot.WantedTarget - Shot.WantedEye;
        const Vec3f view   = TurnToward(Unit(Shot.Target - Shot.Eye), wanted, targetDamping, dt);
        Shot.Target        = Shot.WantedTarget;
        Shot.Eye           = Shot.Target - view * wanted.GetNorm();
    } else {
        Shot.Eye    = DampVec3Capped(Shot.Eye, Shot.WantedEye, ofEye * eyeFactor, dt, fastest);
        Shot.Target = DampVec3(Shot.Target, Shot.WantedTarget, targetDamping, dt);
    }
}

// ---- The target ----------------------------------------------------------------------------------------------------

void ChaseCamera::AimClassic(const ClassicStep& step)
{
    constexpr float glideDamping = 4, tallLift = 1;

    if (step.Gliding) {
        Shot.WantedTarget =
            Flat(FollowedPos) + K_UpAxis * DampFloat(Shot.WantedTarget.y, FollowedPos.y + step.Lift + TargetHeight, glideDamping, step.Dt);
    } else if (step.OnPole) {
        Shot.WantedTarget = FollowedPos;
    } else {
        // KeepOnScreen helps only while the eye rests on the small curve, so it doesn't work
        // against the stick. The plain comparison holds because SteerClassicView clamps onto
        // CurveRest itself once that is within one step.
        const bool exact  = Profile == CurveProfile::Small && !step.OnRaft && CurvePos == CurveRest && !Shot.BeginsAnew && !step.OnBall;
        Shot.WantedTarget = GetLookTarget(step, exact) + K_UpAxis * (step.Lift + TargetHeight);
    }
    if (Profile == CurveProfile::Tall)
        Shot.WantedTarget.y += tallLift;

    // Not above a ceiling that he is under.
    const Vec3f head  = FollowedPos + K_UpAxis * TargetHeight;
    Vec3f       above = Shot.WantedTarget + K_UpAxis * TargetHeight;
    if (Vec3f::Distance(head, above) < Shortest)
        above.y += Shortest / 2;
    if (Shot.WantedTarget.y > head.y && TestSegment(step.Zone, head, above))
        Shot.WantedTarget.y = head.y;
}

// More than a getter: it carries the jump correction on by the frame's time, and when exact shifts
// it first to bring him into the picture. The flat target skips both and follows him rigidly.
Vec3f ChaseCamera::GetLookTarget(const ClassicStep& step, bool exact)
{
    if (Shot.FlatTarget && Shot.Mode == CameraOrder::FollowPlayer)
        return FollowedPos + K_UpAxis * TargetHeight;
    if (!step.Subject.Agent)
        return FollowedPos;
    if (exact)
        KeepOnScreen(step.Viewport);
    EvenOutJump(step.Subject.Agent->GetCreatureMover()->GroundHeightKept, step.Dt);
    return FollowedPos - K_UpAxis * JumpCorrection;
}

// Feels up or down from his position in small steps until the point lands between 0.2 and 1 of the
// screen's height, counted downwards. At 0.1 it is 0.1 outside, so the next step goes down 0.1 *
// 0.1 + 0.05 = 0.06. A point that can't be projected ends the search with the shift found so far.
void ChaseCamera::KeepOnScreen(const Viewport_K& viewport)
{
    constexpr int   tries = 50;
    constexpr float top = 0.2f, bottom = 1;  // of the screen
    constexpr float mostShift = 2, leastStep = 0.05f, stepPerScreen = 0.1f;

    const auto stepFor = [](float outside) { return outside * stepPerScreen + leastStep; };
    float      shift   = 0;
    for (int i = 0; i < tries; ++i) {
        Vec2f screen;
        float depth;
        if (!viewport.ProjectPoint(FollowedPos + K_UpAxis * shift, screen, depth) || (screen.y >= top && screen.y <= bottom))
            break;
        shift += screen.y < top ? -stepFor(top - screen.y) : stepFor(screen.y - bottom);
    }
    if (shift != 0) {
        JumpCorrection += K_Clamp(shift, -mostShift, mostShift);
        RiseSpeed = 0;
    }
}

/// The target stays down while he jumps, and comes after him when he is high or has landed higher.
void ChaseCamera::EvenOutJump(float groundHeight, float dt)
{
    constexpr float still = 0.01f, highJump = 0.2f, quickRise = 1.5f, overtaking = 0.5f;
    constexpr float catchUp = 6;  // units a second, each second

    if (std::abs(groundHeight) < still && JumpCorrection == 0)
        return;
    const float rise  = FollowedPos.y - PrevFollowedPos.y;
    const float speed = rise * K_InverseOrZero(dt);
    if (speed < -still) {
        // Falling uses up the correction first, so the target stands still until he is back at its
        // height and only then sinks with him. After a rise of 0.3 a fall of 0.1 leaves 0.2.
        JumpCorrection = K_MaxFloat(JumpCorrection + rise, 0);
        return;
    }
    if (speed <= still) {
        RiseSpeed      = 0;
        JumpCorrection = DampFloat(JumpCorrection, 0, JumpForgetting, dt);
        return;
    }

    // The whole rise goes into the correction, which holds the target where it was; RiseSpeed then
    // takes some of that back.
    JumpCorrection += rise;
    if (groundHeight < JumpCorrection)
        RiseSpeed += catchUp * dt;
    else if (JumpCorrection > highJump)
        RiseSpeed = speed > quickRise ? speed + overtaking : K_MinFloat(RiseSpeed + catchUp * dt, speed);
    else
        RiseSpeed = K_MinFloat(RiseSpeed, speed);
    JumpCorrection -= RiseSpeed * dt;
}

// ---- The eye -------------------------------------------------------------------------------------------------------

/// Stays where the fishing began.
void ChaseCamera::PlaceFishing()
{
    // Both offsets lie along the world's axes, so the view doesn't depend on which way he faces.
    constexpr Vec3f eye{ 0, 0.95f, 0 }, target{ 0, 0.55f, 0.6f };

    if (Shot.BeginsAnew)
        Shot.Command.Pos = FollowedPos;
    Shot.WantedEye    = Shot.Command.Pos + eye;
    Shot.WantedTarget = Shot.Command.Pos + target;
}

void ChaseCamera::PlaceBehind(ClassicStep& step)
{
    constexpr float sightAbove = 0.15f, sightBehind = 0.05f;  // where the line of sight begins

    Vec3f view = TurnClassicView(step);  // from the target to the eye
    if (!step.OnRaft && !IsAnyRtcActorsHandedOver())
        view = SteerClassicView(step, view);
    view = FlatDirection(SwingClassicView(step, view));

    // The lambda holds view by reference and reads HeightBias at each call, so the last call below
    // sees the limited turn and the lowered bias.
    const auto  eyeAt    = [&](float distance) { return Shot.WantedTarget + (view + K_UpAxis * (HeightBias + step.Height)) * distance; };
    const float distance = step.Gliding ? step.Distance : K_MinFloat(step.Distance, CurveRestPoint.x);
    ClassicEye           = eyeAt(distance);
    if (!Shot.PadLook.Recentre && !Shot.UseLookDir)
        view = LimitClassicTurn(step, view);
    LowerUnderObstacle(step, distance);

    Vec3f start = FollowedPos + K_UpAxis * sightAbove;
    start += Unit(ClassicEye - start) * sightBehind;
    const Segment sight = SegmentBetween(start, ClassicEye);
    // SwingClassicView reads this in the next frame, so on a slope or in a glide the eye doesn't
    // swing by itself. The eye then stays on the line of sight unclipped, except on a raft.
    NoAutoSwing         = FollowSlope(step, sight);
    Shot.WantedEye      = NoAutoSwing && !step.OnRaft ? Shot.WantedTarget + sight.Direction * K_MaxFloat(sight.Length, Shortest)
                                                      : ClipSegment(step.Zone, Shot.WantedTarget, eyeAt(K_MaxFloat(step.Distance, Shortest)));
}

/// By what the level and his state ask for.
Vec3f ChaseCamera::TurnClassicView(const ClassicStep& step)
{
    constexpr float poleAhead = 0.2f, poleAbove = 0.1f, poleAskew = K_Pi / 10;
    constexpr float comesRound = 2, fastest = 5;  // radians a second, the first for each squared one that is left

    // Last frame's eye and this frame's target: his own walking turns the view, as if he dragged
    // the eye along.
    Vec3f      view   = Shot.WantedEye - Shot.WantedTarget;
    const auto turnTo = [&](const Vec3f& aim) {
        view                 = TurnToward(view, aim, TurnDamping, step.Dt);
        Shot.Command.LookDir = Unit(view);
        Shot.UseLookDir      = true;
    };

    const std::optional<Vec3f> shown = FindPointShown(step.Zone.GetWorld());
    // Held still while he runs back with no point shown, since the eye is turning then and the way
    // on would turn with it.
    if (shown || !WayBack)
        WayOn = FlatDirection(shown ? *shown - FollowedPos : -view);
    if (RunsBack(step.Subject.Agent)) {
        const float left     = YawBetween(view, -*WayBack);
        // Slows as it arrives: with 1 radian left it turns at 2 radians a second, with 0.5 at 0.5,
        // and from about 1.58 on at the cap of 5.
        const float turn     = K_MinFloat(comesRound * left * left, fastest) * step.Dt;
        Shot.Command.LookDir = TurnedAboutUp(Unit(view), K_Clamp(left, -turn, turn));
        Shot.UseLookDir      = true;
    } else if (shown) {
        turnTo(Shot.WantedEye - *shown);
    }

    if (StateCamTimer >= 0 && step.OnWall) {
        turnTo(step.Subject.Agent->GetCreatureMover()->WallNormal);
    } else if (StateCamTimer >= 0 && step.OnPole) {
        const Vec3f forward = step.Subject.Node->WorldRot.RotateVec3(K_ForwardAxis);
        const Vec3f pole    = step.Subject.Agent->GetCreatureMover()->WallNormal;
        Shot.WantedTarget += forward * poleAhead + K_UpAxis * poleAbove;
        // The target has just moved, so the view is taken anew before it is turned.
        view = Shot.WantedEye - Shot.WantedTarget;
        turnTo(TurnAbout(Unit(forward.Cross(pole)), poleAskew).RotateVec3(pole));
    }

    if (step.OnRope && Shot.PadLook.X == 0 && (FollowedVel.GetNorm2XZ() > Moving || step.RopeTurn))
        view = DampVec3(view, -FollowedFwd, TurnDamping, step.Dt);

    // A given direction goes before all else; a request without one, or a recentring, puts the eye
    // straight behind him.
    if (Shot.UseLookDir && Shot.Command.LookDir.GetNorm2() > 0)
        return Shot.Command.LookDir;
    return Shot.UseLookDir || Shot.PadLook.Recentre ? -FollowedFwd : view;
}

/// To where the flight, or the level, leads him.
std::optional<Vec3f> ChaseCamera::FindPointShown(const World_K& world) const
{
    const Mission_Chase* const chase = MissionManager_G::Get().FindRunning<Mission_Chase>();
    if (const std::optional<Vec3f> past = chase ? chase->GetWayPast() : std::nullopt)
        return past;
    const std::optional<ZoneCamera> zone = QueryZoneCamera(world, FollowedPos);
    return zone ? zone->Point : std::nullopt;
}

/// He wants to see where, until he turns again.
bool ChaseCamera::RunsBack(const Creatures_G* agent)
{
    constexpr float turns = -0.3f;  // cosine

    // He has to turn more than about 107 degrees off the way on to count as running back, but
    // return to within 90 to stop, so a stick near the limit doesn't flip the view. A released
    // stick leaves the state as it is.
    if (const Vec3f way = agent ? FlatDirection(agent->GetCreatureMover()->RawStick) : K_ZeroVector; way.IsNotEqual({}))
        WayBack = way.DotProduct(WayOn) < (WayBack ? 0 : turns) ? std::optional(way) : std::nullopt;
    return WayBack.has_value();
}

std::optional<Vec3f> ChaseCamera::GetComingView() const
{
    return !WayBack || (Shot.Target - Shot.Eye).DotProduct(*WayBack - WayOn) > 0 ? WayBack : WayOn;
}

Vec3f ChaseCamera::SteerClassicView(ClassicStep& step, const Vec3f& view)
{
    constexpr float turnSpeed = 4, curveSpeed = 2;

    // Without the stick the eye goes back to rest, in 0.02 seconds by at most 0.04 of the curve.
    // Reading the curve again replaces the distance and height of a stance, but not its lift.
    if (Shot.PadLook.Y != 0 || CurvePos != CurveRest) {
        const float most  = curveSpeed * step.Dt;
        const float moved = Shot.PadLook.Y != 0 ? CurvePos - Shot.PadLook.Y * most : K_Clamp(CurveRest, CurvePos - most, CurvePos + most);
        CurvePos          = K_Clamp(moved, CurveMin, CurveMax);
        step.TakeCurvePoint(Curve.PositionAtDistance(CurvePos));
    }
    return Shot.UseLookDir ? view : TurnedAboutUp(view, Shot.PadLook.X * turnSpeed * step.Dt + GetMouseTurn(step.Subject.Agent).x);
}

/// Out of his way when he comes towards it, and slowly behind him when he runs away.
Vec3f ChaseCamera::SwingClassicView(const ClassicStep& step, const Vec3f& view) const
{
    constexpr float coming = 0.5f, leaving = -0.2f;  // cosines
    constexpr float giveWay = 4, trail = 0.6f;       // radians a second

    if (Shot.PadLook.IsActive() || NoAutoSwing || FollowedVel.GetNorm2() <= Moving)
        return view;
    const Vec3f toEye  = FlatDirection(view);
    const float toward = FlatDirection(FollowedVel).DotProduct(toEye);
    // Straight at the eye gives 4 * (1 - 0.5) = 2 radians a second. Running off gives nearly 0.48
    // just past a cosine of -0.2 and nothing once he runs straight away; between the two cosines
    // the eye stays.
    const float speed  = toward >= coming ? giveWay * (toward - coming) : toward < leaving ? trail * (toward + 1) : 0;
    // Turning away from the side he heads for clears his path when he comes and ends behind him
    // when he leaves, so one sign does for both.
    return TurnedAboutUp(view, (toEye.Cross(FollowedVel).y <= 0 ? speed : -speed) * step.Dt);
}

/// A target that passes close by the eye doesn't whirl the view round.
Vec3f ChaseCamera::LimitClassicTurn(const ClassicStep& step, const Vec3f& view)
{
    constexpr float freeRate   = 6;                             // radians a second
    constexpr float leastShare = 0.3f, fadingShare = 2.0f / 3;  // of a faster turn

    const Vec3f now = FlatDirection(Shot.Eye - Shot.Target), wanted = FlatDirection(Shot.Eye - Shot.WantedTarget);
    const float angle  = K_AngleBetween(now, wanted);
    const float excess = angle - freeRate * step.Dt;
    if (excess <= 0)
        return view;

    // In 0.02 seconds a turn of 0.12 is free. One of 1.12 has an excess of 1 and keeps 0.3 + 0.667
    // / 2 = 0.633 of itself, about 0.71.
    const float reduced = angle * (leastShare + fadingShare / (excess + 1));
    const Vec3f limited = TurnedAboutUp(now, now.Cross(wanted).y >= 0 ? reduced : -reduced);
    ClassicEye          = Flat(Shot.WantedTarget) + limited * K_MaxFloat(step.Distance, CurveRestPoint.x) + K_UpAxis * ClassicEye.y;
    return limited;
}

void ChaseCamera::LowerUnderObstacle(const ClassicStep& step, float distance)
{
    constexpr float headRoom = 0.5f, rising = 0.01f;
    constexpr float lowering = 1.1f, relaxing = 1.2f;  // dampings

    const Segment  overEye = SegmentBetween(Shot.WantedTarget, ClassicEye + K_UpAxis * headRoom);
    CollisionHit_K hit;
    if (overEye.Length < Shortest || step.OnRaft || step.Gliding || !TestSegment(step.Zone, overEye, hit)) {
        HeightBias = DampFloat(HeightBias, 0, relaxing, step.Dt);
        return;
    }
    const float tooHigh = ClassicEye.y - hit.Point.y;
    // A hit above the eye leaves the bias as it is, neither lowered nor relaxed.
    if (tooHigh <= 0)
        return;
    const bool rises = FollowedVel.y > rising;
    // The bias counts for each unit of distance: 0.1 too high at a distance of 0.41 lowers the eye
    // by 0.041 if he rises, and later frames go on from there. Otherwise the step is damped.
    HeightBias       = rises ? HeightBias - tooHigh : DampFloat(HeightBias, HeightBias - tooHigh, lowering, step.Dt);
    ClassicEye.y     = Shot.WantedTarget.y + distance * (HeightBias + step.Height);
}

bool ChaseCamera::FollowSlope(const ClassicStep& step, const Segment& sight)
{
    constexpr float steepest = 0.2f, level = 0.99f;  // heights of a normal
    constexpr float margin  = 0.1f;
    constexpr float toSlide = 1.03f, toLevel = 1.2f, toSlope = 2;  // dampings

    const auto     leanTo = [&](const Vec3f& normal, float k) { Up = Unit(DampVec3(Up, normal, k, step.Dt)); };
    CollisionHit_K hit;
    if (step.Gliding) {
        // With no fitting ground within a unit below the eye the last slope is kept.
        if (TestSegment(step.Zone, { ClassicEye, 1, -K_UpAxis }, hit) && hit.Normal.y > steepest)
            WantedUp = hit.Normal.ToVec3();
        leanTo(WantedUp, toSlide);
        return true;
    }

    Segment low = SegmentBetween(sight.Origin - K_UpAxis * margin, ClassicEye);
    low.Length -= 2 * margin;
    if (step.OnRaft || low.Length <= 0 || !TestSegment(step.Zone, low, hit)) {
        leanTo(K_UpAxis, toLevel);
        // Stays true until the lean is within about 8 degrees of upright, so the eye doesn't leave
        // the slope's line at once.
        return Up.y < level;
    }
    // Neither a wall nor level ground counts: the normal must lean between about 8 and 78 degrees,
    // and the hit must lie within the line of sight.
    const bool isSlope = sight.Length > hit.Distance - margin && hit.Normal.y > steepest && hit.Normal.y < level;
    if (isSlope)
        leanTo(hit.Normal.ToVec3(), toSlope);
    return isSlope;
}
