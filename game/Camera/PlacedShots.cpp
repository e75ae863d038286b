/*
 * Works out where the eye and the target of an ordered shot should be, and moves the current ones
 * towards them. Entering a mode runs its setup, which writes the wanted places into the shared
 * CameraShot; for dialogues, travellings and forced shots UpdatePlaced then renews them each frame
 * before it damps eye and target. EnterPlacedMode has to come before the updates, because it
 * restarts the mode's clock and its setups store the speakers' places and the orbit offset that
 * later frames build on.
 */
#include "Camera/PlacedShots.h"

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
// GetRange uses the placement itself as the index, so the rows must stay in the order of those
// values.
constexpr ShotRange Ranges[] = {
    // focus travelling behind aside above  slope
    { 2, 3, -0.2f, 0.3f, 0.15f, 1 },  // near
    { 4, 5, 1.5f, 1, 0, 1 },          // medium
    { 6, 7, 3, 2, 0, 0.75f },         // far
};
constexpr ShotRange OtherRange{ 4, 5, 0, 0, 0, 1 };

const ShotRange& GetRange(int placement)
{
    return placement >= CameraCommand::Near && placement <= CameraCommand::Far ? Ranges[placement] : OtherRange;
}

constexpr float RightAngle = K_Pi / 2;

float GetFovOr(const CameraCommand& command, float otherwise)
{
    // A field of view of 0.01 or less counts as not ordered.
    constexpr float notGiven = 0.01f;
    return command.Fov > notGiven ? command.Fov : otherwise;
}

/// A factor below 1 would widen the gap: it means no damping.
Vec3f Approach(const Vec3f& current, const Vec3f& wanted, float k, float dt)
{
    return k < 1 ? wanted : DampVec3(current, wanted, k, dt);
}

}  // namespace

void PlacedShots::ResetPlacedDefaults()
{
    ModeTime      = 0;
    Side          = 1;
    EyeDamping    = 1;
    TargetDamping = 1;
    SideAxis      = K_SideAxis;
}

void PlacedShots::SetDamping(float ofEye, float ofTarget)
{
    EyeDamping    = ofEye;
    TargetDamping = ofTarget;
}

Vec3f PlacedShots::GetLookNodePos() const
{
    // Without a node this is the origin, which is why GetPairCentre tests the node before it asks.
    return Shot.Command.LookNode ? GetAgentLookPoint(*Shot.Command.LookNode.Get()) : Vec3f{};
}

Vec3f PlacedShots::GetEyeNodePos() const
{
    return Shot.Command.EyeNode ? GetAgentLookPoint(*Shot.Command.EyeNode.Get()) : Vec3f{};
}

Vec3f PlacedShots::GetPairCentre() const
{
    // Without a node to look at the target stays where it is, so a travelling shot adds a zero
    // step to it.
    if (!Shot.Command.LookNode)
        return Shot.WantedTarget;
    return Shot.Command.EyeNode ? (GetLookNodePos() + GetEyeNodePos()) / 2 : GetLookNodePos();
}

// ---- Entering ------------------------------------------------------------------------------------------------------

void PlacedShots::EnterPlacedMode(World_K& world)
{
    ModeTime = 0;
    if (!Shot.IsPlaced())
        return;
    SeadZone_K zone(world);
    SetupPlacedMode(zone);
    // Without a cut, eye and target keep their old places here and UpdatePlaced lets them glide to
    // the new ones.
    if (Shot.CutOnModeChange) {
        Shot.Eye    = Shot.WantedEye;
        Shot.Target = Shot.WantedTarget;
    }
}

void PlacedShots::SetupPlacedMode(SeadZone_K& zone)
{
    switch (Shot.Mode) {
    case CameraOrder::Focus:
        Shot.Fov          = RightAngle;
        Shot.WantedTarget = GetLookNodePos();
        // UpdatePlaced has no branch for this mode, so the shot keeps the place that the node had
        // on entry.
        Shot.WantedEye    = FindFreeDirection(zone, Shot.WantedTarget, GetRange(Shot.Command.Placement).FocusDistance, Shot.ProbeLift);
        return;
    case CameraOrder::Dialog: return SetupDialog(zone);
    case CameraOrder::Travelling: return SetupTravelling(zone);
    case CameraOrder::Forced: Shot.Fov = RightAngle; return PlaceForced();
    case CameraOrder::EyeAt: Shot.Fov = GetFovOr(Shot.Command, RightAngle); return;
    default: return;
    }
}

void PlacedShots::SetupDialog(SeadZone_K& zone)
{
    constexpr float sameLine = 0.5f;  // cosine

    LastSubjectPos = GetLookNodePos();
    LastSecondPos  = GetEyeNodePos();
    Side           = -1;
    // This fails when one node stands right above the other; then the axis stays as it was and the
    // side is -1.
    if (Vec3f line = Flat(LastSubjectPos - LastSecondPos); line.SafeNormalize()) {
        const float along = line.DotProduct(SideAxis);
        // The axis holds while the line is within 60 degrees of it, either way round. At a cosine
        // of -0.3 it becomes the reversed line, and Side becomes -1. When the speakers swap, line
        // and Side both change sign, so the eye's sideways shift in PlaceTwoShot stays on the same
        // side of the pair.
        if (std::abs(along) < sameLine)
            SideAxis = along > 0 ? line : -line;
        Side = line.DotProduct(SideAxis) > 0 ? 1 : -1;
    }
    PlaceTwoShot(zone);
}

void PlacedShots::SetupTravelling(SeadZone_K& zone)
{
    constexpr float searchRadius = 7, beyondPair = 3;

    const float distance = Shot.Command.LookNode && Shot.Command.EyeNode ? Vec3f::Distance(GetLookNodePos(), GetEyeNodePos()) + beyondPair
                                                                         : GetRange(Shot.Command.Placement).TravellingDistance;
    Shot.Fov             = RightAngle;
    Shot.WantedTarget    = GetPairCentre();
    // The search uses a fixed radius, and the offset is scaled afterwards: two nodes 11 apart want
    // a distance of 14, so it is doubled.
    OrbitOffset =
        (FindFreeDirection(zone, Shot.WantedTarget, searchRadius, Shot.ProbeLift) - Shot.WantedTarget) * (distance / searchRadius);
    Sway();
}

// ---- Each frame ----------------------------------------------------------------------------------------------------

void PlacedShots::UpdatePlaced(World_K& world, float dt)
{
    constexpr float slowestEye = 1.02f, slowestTarget = 1.03f, travellingDamping = 1.5f;

    ModeTime += dt;
    // The default factor 1 becomes 1.02 and 1.03, which damps. A factor of 0 stays 0, and Approach
    // jumps.
    float eyeDamping = EyeDamping * slowestEye, targetDamping = TargetDamping * slowestTarget;
    if (Shot.Mode == CameraOrder::Dialog) {
        UpdateDialog(world);
    } else if (Shot.Mode == CameraOrder::Travelling) {
        // Only the flat part of the pair's movement counts, so the target keeps its height when
        // the nodes climb or jump.
        Shot.WantedTarget += Flat(GetPairCentre() - Shot.WantedTarget);
        Sway();
        eyeDamping = targetDamping = travellingDamping;
    } else if (Shot.Mode == CameraOrder::Forced) {
        PlaceForced();
    }
    Shot.Eye    = Approach(Shot.Eye, Shot.WantedEye, eyeDamping, dt);
    Shot.Target = Approach(Shot.Target, Shot.WantedTarget, targetDamping, dt);
}

void PlacedShots::UpdateDialog(World_K& world)
{
    constexpr float tolerance = 0.5f;

    SeadZone_K zone(world);
    const auto follow = [&](Vec3f& last, const Vec3f& now) {
        // The comparison is with the place last used, not with the last frame, so slow drift adds
        // up until it passes 0.5 and the shot is placed anew.
        if (Vec3f::Distance(last, now) <= tolerance)
            return;
        last = now;
        PlaceTwoShot(zone);
    };
    follow(LastSecondPos, GetEyeNodePos());
    follow(LastSubjectPos, GetLookNodePos());
}

void PlacedShots::PlaceTwoShot(SeadZone_K& zone)
{
    constexpr float lastResortRadius = 5;

    const ShotRange& range = GetRange(Shot.Command.Placement);
    // The address tells whether a range was ordered; if not, the shot keeps its field of view.
    if (&range != &OtherRange)
        Shot.Fov = RightAngle;

    const Vec3f line     = LastSubjectPos - LastSecondPos;
    const float distance = line.GetNorm();
    Shot.WantedEye       = LastSecondPos;
    Shot.WantedTarget    = LastSubjectPos;
    // Two nodes in one place give no direction, and the division below would be by zero.
    if (distance <= K_Epsilon)
        return;

    const Vec3f ahead  = Vec3f{ line.x, line.y * range.SlopeShare, line.z } / distance;
    const Vec3f behind = LastSecondPos - ahead * range.Behind;
    const Vec3f aside  = Vec3f{ ahead.z, 0, -ahead.x } * (Side * range.Aside);
    // Behind a listener who is 4.5 from the speaker, a medium shot aims at 1.5 / 6, a quarter of
    // the way to the speaker. The near range is negative, and its target stays on the speaker.
    if (range.Behind >= 0)
        Shot.WantedTarget = LastSecondPos + line * (range.Behind / (range.Behind + distance));

    const Vec3f subject = GetLookNodePos();
    Shot.WantedEye      = behind + aside + K_UpAxis * range.Above;
    // The remembered side is tried first, then the other one, and only when both are blocked any
    // free direction around the subject.
    if (!TestSegment(zone, subject, Shot.WantedEye))
        return;
    Shot.WantedEye = behind - aside;
    if (TestSegment(zone, subject, Shot.WantedEye))
        Shot.WantedEye = FindFreeDirection(zone, subject, lastResortRadius, Shot.ProbeLift);
}

void PlacedShots::Sway()
{
    constexpr float widest = 0.5f, pace = 0.2f;  // radians, and radians a second

    // The cosine starts the eye at one end of the swing, 0.5 radians from the middle; it reaches
    // the other end after about 15.7 seconds.
    Shot.WantedEye = Shot.WantedTarget + TurnedAboutUp(OrbitOffset, -widest * std::cos(pace * ModeTime));
}

void PlacedShots::PlaceForced()
{
    // If the command gives none, the shot keeps its own, which SetupPlacedMode has just set to a
    // right angle on entry.
    Shot.Fov          = GetFovOr(Shot.Command, Shot.Fov);
    Shot.WantedEye    = Shot.Command.EyeNode ? GetEyeNodePos() : Shot.Command.Pos;
    Shot.WantedTarget = GetLookNodePos();
}
