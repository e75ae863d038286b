// Shots that cut-scenes, missions and states order: around one or two nodes, or at fixed points.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Scene/SeadZone_K.h"

#include <algorithm>

namespace {

/// How the placed modes stand at one range.
struct ShotRange {
    float FocusDistance;
    float TravellingDistance;  ///< from a single node
    // A dialogue is seen from beside the listener.
    float Behind, Aside, Above;
    float SlopeShare;  ///< of the line between the two that the eye follows
};
// GetRange uses the placement itself as index, so the rows must keep the order and values of
// CameraCommand::Near to Far.
constexpr ShotRange Ranges[] = {
    // focus travelling behind aside above  slope
    { 2, 3, -0.2f, 0.3f, 0.15f, 1 },  // near
    { 4, 5, 1.5f, 1, 0, 1 },          // medium
    { 6, 7, 3, 2, 0, 0.75f },         // far
};
constexpr ShotRange OtherRange{ 4, 5, 0, 0, 0, 1 };

// Hands out a reference, not a copy: PlaceTwoShot compares its address with OtherRange to learn
// whether a placement was given.
const ShotRange& GetRange(int placement)
{
    return placement >= CameraCommand::Near && placement <= CameraCommand::Far ? Ranges[placement] : OtherRange;
}

constexpr float RightAngle = K_Pi / 2;

float GetFovOr(const CameraCommand& command, float otherwise)
{
    constexpr float notGiven = 0.01f;
    return command.Fov > notGiven ? command.Fov : otherwise;
}

/// A factor below 1 would widen the gap: it means no damping.
Vec3f Approach(const Vec3f& current, const Vec3f& wanted, float k, float dt)
{
    return k < 1 ? wanted : DampVec3(current, wanted, k, dt);
}

}  // namespace

void CameraMove_G::ResetPlacedDefaults()
{
    ModeTime      = 0;
    Side          = 1;
    EyeDamping    = 1;
    TargetDamping = 1;
    SideAxis      = K_SideAxis;
}

// Without a node this is the origin, which is why GetPairCentre checks for the node first.
Vec3f CameraMove_G::GetLookNodePos() const
{
    return Command.LookNode ? GetAgentLookPoint(*Command.LookNode.Get()) : Vec3f{};
}

Vec3f CameraMove_G::GetEyeNodePos() const
{
    return Command.EyeNode ? GetAgentLookPoint(*Command.EyeNode.Get()) : Vec3f{};
}

Vec3f CameraMove_G::GetPairCentre() const
{
    if (!Command.LookNode)
        return WantedTarget;
    return Command.EyeNode ? (GetLookNodePos() + GetEyeNodePos()) / 2 : GetLookNodePos();
}

// ---- Entering ------------------------------------------------------------------------------------------------------

void CameraMove_G::EnterPlacedMode(World_K& world)
{
    ModeTime = 0;
    if (!IsPlaced())
        return;
    SeadZone_K zone(world);
    SetupPlacedMode(zone);
    // Without the cut, UpdatePlaced lets both glide from where they were.
    if (CutOnModeChange) {
        Eye    = WantedEye;
        Target = WantedTarget;
    }
}

void CameraMove_G::SetupPlacedMode(SeadZone_K& zone)
{
    switch (Mode) {
    case CameraOrder::Focus:
        Fov          = RightAngle;
        WantedTarget = GetLookNodePos();
        WantedEye    = FindFreeDirection(zone, WantedTarget, GetRange(Command.Placement).FocusDistance, ProbeLift);
        return;
    case CameraOrder::Dialog: return SetupDialog(zone);
    case CameraOrder::Travelling: return SetupTravelling(zone);
    case CameraOrder::Forced: Fov = RightAngle; return PlaceForced();
    // Only the field of view is set here: the wanted eye and target stay as they are.
    case CameraOrder::EyeAt: Fov = GetFovOr(Command, RightAngle); return;
    default: return;
    }
}

void CameraMove_G::SetupDialog(SeadZone_K& zone)
{
    constexpr float sameLine = 0.5f;  // cosine

    LastSubjectPos = GetLookNodePos();
    LastSecondPos  = GetEyeNodePos();
    Side           = -1;
    if (Vec3f line = Flat(LastSubjectPos - LastSecondPos); line.SafeNormalize()) {
        const float along = line.DotProduct(SideAxis);
        // Side flips with the line, so the eye stays on one side of the pair when speaker and
        // listener swap. With SideAxis (1,0,0), a line (1,0,0) gives Side 1 and (-1,0,0) gives -1:
        // PlaceTwoShot steps toward -z both times. Only a line more than 60 degrees off the axis
        // replaces it.
        if (std::abs(along) < sameLine)
            SideAxis = along > 0 ? line : -line;
        Side = line.DotProduct(SideAxis) > 0 ? 1 : -1;
    }
    PlaceTwoShot(zone);
}

void CameraMove_G::SetupTravelling(SeadZone_K& zone)
{
    constexpr float searchRadius = 7, beyondPair = 3;

    const float distance = Command.LookNode && Command.EyeNode ? Vec3f::Distance(GetLookNodePos(), GetEyeNodePos()) + beyondPair
                                                               : GetRange(Command.Placement).TravellingDistance;
    Fov                  = RightAngle;
    WantedTarget         = GetPairCentre();
    // The search has a fixed radius, and its result is scaled afterwards: a pair 11 apart wants
    // 14, so the offset is doubled.
    OrbitOffset          = (FindFreeDirection(zone, WantedTarget, searchRadius, ProbeLift) - WantedTarget) * (distance / searchRadius);
    Sway();
}

// ---- Each frame ----------------------------------------------------------------------------------------------------

void CameraMove_G::UpdatePlaced(World_K& world, float dt)
{
    constexpr float slowestEye = 1.02f, slowestTarget = 1.03f, travellingDamping = 1.5f;

    ModeTime += dt;
    float eyeDamping = EyeDamping * slowestEye, targetDamping = TargetDamping * slowestTarget;
    if (Mode == CameraOrder::Dialog) {
        UpdateDialog(world);
    } else if (Mode == CameraOrder::Travelling) {
        // Only the horizontal part is followed, so the target keeps the height it had on entering.
        // With the look node gone the difference is zero and the shot stays put.
        WantedTarget += Flat(GetPairCentre() - WantedTarget);
        Sway();
        eyeDamping = targetDamping = travellingDamping;
    } else if (Mode == CameraOrder::Forced) {
        PlaceForced();
    }
    Eye    = Approach(Eye, WantedEye, eyeDamping, dt);
    Target = Approach(Target, WantedTarget, targetDamping, dt);
    ApplyToCamera(Fov, QueryZoneClearDistance(world, Eye), UsualNear);
}

void CameraMove_G::UpdateDialog(World_K& world)
{
    // The last positions change only when this is exceeded, so small gestures leave the shot alone
    // while a slow drift adds up until it is placed anew.
    constexpr float tolerance = 0.5f;

    SeadZone_K zone(world);
    const auto follow = [&](Vec3f& last, const Vec3f& now) {
        if (Vec3f::Distance(last, now) <= tolerance)
            return;
        last = now;
        PlaceTwoShot(zone);
    };
    follow(LastSecondPos, GetEyeNodePos());
    follow(LastSubjectPos, GetLookNodePos());
}

void CameraMove_G::PlaceTwoShot(SeadZone_K& zone)
{
    constexpr float lastResortRadius = 5;

    const ShotRange& range = GetRange(Command.Placement);
    if (&range != &OtherRange)
        Fov = RightAngle;

    const Vec3f line     = LastSubjectPos - LastSecondPos;
    const float distance = line.GetNorm();
    WantedEye            = LastSecondPos;
    WantedTarget         = LastSubjectPos;
    // Both stand at one point: there is no direction to build on, and the division below would be
    // by zero.
    if (distance <= K_Epsilon)
        return;

    const Vec3f ahead  = Vec3f{ line.x, line.y * range.SlopeShare, line.z } / distance;
    const Vec3f behind = LastSecondPos - ahead * range.Behind;
    const Vec3f aside  = Vec3f{ ahead.z, 0, -ahead.x } * (Side * range.Aside);
    // The farther back the eye, the nearer the target is to the middle of the pair: 3 apart,
    // medium looks at 1.5 / 4.5, a third of the way to the subject, and far at half. Near, with
    // its negative value, has the eye before the listener and keeps looking at the subject.
    if (range.Behind >= 0)
        WantedTarget = LastSecondPos + line * (range.Behind / (range.Behind + distance));

    const Vec3f subject = GetLookNodePos();
    WantedEye           = behind + aside + K_UpAxis * range.Above;
    // A free line from subject to eye settles it. Otherwise the other shoulder is tried, and then
    // a search around the subject.
    if (!TestSegment(zone, subject, WantedEye))
        return;
    WantedEye = behind - aside;
    if (TestSegment(zone, subject, WantedEye))
        WantedEye = FindFreeDirection(zone, subject, lastResortRadius, ProbeLift);
}

void CameraMove_G::Sway()
{
    constexpr float widest = 0.5f, pace = 0.2f;  // radians, and radians a second

    // The cosine starts the swing at one end, where it is slowest: -0.5 radians at time 0, 0 after
    // about 8 seconds, 0.5 after about 16. ModeTime must therefore be reset before the shot is set
    // up.
    WantedEye = WantedTarget + TurnedAboutUp(OrbitOffset, -widest * std::cos(pace * ModeTime));
}

void CameraMove_G::PlaceForced()
{
    // This runs each frame, so a command without a field of view keeps the current one, at first
    // the right angle from SetupPlacedMode.
    Fov          = GetFovOr(Command, Fov);
    WantedEye    = Command.EyeNode ? GetEyeNodePos() : Command.Pos;
    WantedTarget = GetLookNodePos();
}
