// His body: it rolls into turns, leans with the slope, and looks around.

#include "Movement/PlayerMove_G.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/GuardAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Vocabulary/Names.h"

namespace {

/// The direction to a tall creature or a guard that is near and in front.
std::optional<Vec3f> FindSomebodyToLookAt(const CreaturesMove_G& mover)
{
    constexpr float taller = 0.2f;
    constexpr float range  = 3;

    const Vec3f          position = mover.GetPosition();
    const Vec3f          forward  = mover.GetForwardXZ();
    std::optional<Vec3f> found;
    const auto           consider = [&](const Agent_K& agent) {
        // The last one that passes wins, not the nearest; guards are asked after the creatures, so
        // a guard takes precedence. Who has no node gets a zero way, and the strict test for what
        // lies in front turns it down.
        const Node_K* const node = agent.GetNode().Get();
        const Vec3f         way  = node ? Flat(node->GetWorldPosition() - position) : Vec3f{};
        if (way.GetNorm2() < range * range && way.DotProduct(forward) > 0)
            found = FlatDirection(way);
    };
    const float tall = mover.GetHeight() + taller;
    for (const Creatures_G* other : Creatures_G::GetCreatures())
        if (other->GetJumpHeight() > tall)
            consider(*other);
    for (const GuardAgent_G* guard : GuardAgent_G::GetAll())
        consider(*guard);
    return found;
}

}  // namespace

// The turn is this frame's angle in radians, not a rate: the roll divides it by dt.
void PlayerMove_G::PoseBody(float turn, float dt)
{
    RollIntoTurn(turn, dt);
    UpdateSlopePosture(dt);
    UpdateLookAndLean(dt);
}

void PlayerMove_G::TurnBone(int bone, const Quat& rotation, float weight)
{
    if (CreaturesBoneManip* bones = Creature->GetBoneManip())
        bones->SetBoneRotation(bone, rotation, weight);
}

void PlayerMove_G::RollIntoTurn(float turn, float dt)
{
    constexpr float rollPerRate = -0.2f;  // radians for each radian a second
    constexpr float maxRoll     = 0.2f;
    constexpr float damping     = 1.25f;

    // A turn of 0.01 in 0.02 seconds is 0.5 radians a second and asks for a roll of -0.1; from 1
    // radian a second on, the limit holds. In other states the wanted roll is 0, and damping lets
    // the old one fade instead of snapping upright.
    const float wanted = IsInStates(State::Walk, State::Run) ? K_Clamp(DivideOr(turn * rollPerRate, dt, 0), -maxRoll, maxRoll) : 0;
    Posture.Roll       = DampFloat(Posture.Roll, wanted, damping, dt);
    TurnBone(gData.AnimationMgr->GetBoneNameIndex(Names::RollBone), Quat::SetAxisAngle(Posture.Roll, K_ForwardAxis), 1);
}

void PlayerMove_G::UpdateSlopePosture(float dt)
{
    constexpr float steepest = 0.82f;  // cosines
    constexpr float level    = 0.99f;
    constexpr float riseRate = 4;
    constexpr float fallRate = 2;

    Vec3f normal = LastContactNormal;
    // Steeper ground, even a wall, counts as a slope of about 35 degrees that faces the same way.
    // The two parts are the sine and cosine of one angle, so the normal keeps its unit length.
    if (normal.y < steepest)
        normal = FlatDirection(normal) * std::sqrt(1 - steepest * steepest) + K_UpAxis * steepest;
    if (PlayAnim_K* animPlayer = Creature->GetPlayAnim())
        animPlayer->ForwardSecondary(normal);

    // Full posture takes a quarter of a second to come and half a second to go, but a jump drops
    // it at once. Ground within about 8 degrees of level counts as flat.
    if (normal.y < level && HasStateFlags(StateFlag::FollowsSlope))
        Posture.SlopeBlend = K_MinFloat(Posture.SlopeBlend + riseRate * dt, 1);
    else
        Posture.SlopeBlend = IsJumping() ? 0 : K_MaxFloat(Posture.SlopeBlend - fallRate * dt, 0);

    // Before the early return, so that the last lift is undone even when the slope has just ended,
    // and before the feet are measured again.
    PutHipsBack();
    if (Posture.SlopeBlend == 0 || !GetBone(Bone::Pelvis))
        return;
    const Vec3f ownNormal = CreatureNode->GetInvRotation().RotateVec3(normal);
    TurnBone(Bone::Pelvis, Quat::FromTo(K_UpAxis, ownNormal), Posture.SlopeBlend);
    // One foot after the other: the second is measured with the hips already lifted for the first,
    // and adds only what it still lacks.
    LiftFootOutOfSlope(Bone::LeftFoot, ownNormal);
    LiftFootOutOfSlope(Bone::RightFoot, ownNormal);
}

/// By the hips. The normal is in the creature's own space.
void PlayerMove_G::LiftFootOutOfSlope(int foot, const Vec3f& normal)
{
    const BoneNode_K* const footNode = GetBone(foot);
    const BoneNode_K* const atRest   = footNode ? GetSkeleton()->GetOriginalNode(foot) : nullptr;
    BoneNode_K* const       hips     = GetBone(Bone::Hips);
    if (!atRest || !hips || hips->IsRoot())
        return;
    // How much lower the foot is along the normal than at rest above level ground. With 0.05 at
    // rest and 0.02 now it is 0.03, and half a blend lifts the hips by 0.015.
    const float depth = atRest->GetWorldMatrix().GetTranslation().y - footNode->GetWorldMatrix().GetTranslation().DotProduct(normal);
    if (depth <= 0)
        return;
    // For the second foot the hips are already lifted, so the pose from before the first lift is
    // kept; otherwise only the second lift would be undone.
    const Vec3f posed = Posture.Hips ? Posture.Hips->Posed : hips->Position;
    hips->SetWorldPosition(hips->GetWorldMatrix().GetTranslation() + normal * (depth * Posture.SlopeBlend));
    hips->UpdateSubtree(false);
    Posture.Hips = { posed, hips->Position };
}

/// An animation without keys for the hips leaves them lifted, and lifts would add up.
void PlayerMove_G::PutHipsBack()
{
    const auto        lift = std::exchange(Posture.Hips, std::nullopt);
    BoneNode_K* const hips = lift ? GetBone(Bone::Hips) : nullptr;
    // If the hips are no longer where the lift left them, something has posed them anew, and the
    // old pose must not overwrite that.
    if (!hips || !hips->Position.IsEqual(lift->Lifted))
        return;
    hips->Position = lift->Posed;
    hips->UpdateSubtree(false);
}

// ---- Looking around ------------------------------------------------------------------------------------------------

void PlayerMove_G::UpdateLookAndLean(float dt)
{
    constexpr float fadeRate = 5;

    const bool mayLook = !HasStateFlags(StateFlag::NoLookAround);
    // Looking and leaning both turn the neck, so only one of them runs in a frame.
    if (const auto target = mayLook ? FindSomebodyToLookAt(*this) : std::nullopt) {
        Posture.LookWeight = 1;
        UpdatePlayerHeadLook(dt, target, Look.Restarts ? 0.0f : 1.0f);
    } else if (Posture.LookWeight > 0) {
        // Without a target the look fades in a fifth of a second. Its last step passes weight 0,
        // and leaning starts in the frame after.
        Posture.LookWeight = K_MaxFloat(Posture.LookWeight - fadeRate * dt, 0);
        UpdatePlayerHeadLook(dt, std::nullopt, Posture.LookWeight);
    } else {
        // Set only once the fade is over: somebody who turns up during it is looked at with full
        // weight again.
        Look.Restarts = true;
        LeanToStick(dt, mayLook);
    }
}

void PlayerMove_G::UpdatePlayerHeadLook(float dt, std::optional<Vec3f> direction, float weight)
{
    const BoneNode_K* const neck = GetBone(Bone::Neck);
    if (!neck)
        return;
    const Skel_K& skeleton = *GetSkeleton();
    const Quat    turn     = Look.Advance(dt, *CreatureNode, skeleton, *neck, direction);
    TurnBone(Bone::Neck, HeadLook::GetBoneRelativeRotation(skeleton, *neck).Conjugate() * turn, weight);
}

/// The head goes into a turn ahead of the body.
void PlayerMove_G::LeanToStick(float dt, bool followsStick)
{
    constexpr float pushed   = 0.5f;
    constexpr float straight = 0.99f;  // cosine
    constexpr float gain     = 1.5f;
    constexpr float maxLean  = K_Pi / 4;
    constexpr float damping  = 1.7f;

    const float angle  = followsStick && RawStick.GetNormXZ() > pushed ? YawBetween(GetForwardXZ(), RawStick) : 0;
    // Within about 8 degrees of straight ahead he doesn't lean. An angle of 0.4 radians asks for
    // 0.6; from 30 degrees on, the limit of 45 holds.
    const float wanted = std::cos(angle) < straight ? K_Clamp(gain * angle, -maxLean, maxLean) : 0;
    Posture.Lean       = DampFloat(Posture.Lean, wanted, damping, dt);
    TurnBone(Bone::Neck, Quat::SetAxisAngle(Posture.Lean, K_UpAxis), 1);
}
