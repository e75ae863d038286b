// The end of a creature's step: it turns and tilts, and takes its new place. A player also rolls into turns, leans with
// the slope and looks around.

#include "Movement/CreaturesMove_G.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/GuardAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/MoveMaths.h"
#include "Physics/PhysicWorld_G.h"
#include "Vocabulary/Names.h"

// ---- Turning -------------------------------------------------------------------------------------------------------

void CreaturesMove_G::MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    if (!ResolveOwner())
        return;
    if (const HeldPlace held = Placement; held.Position && held.Rotation) {
        TeleportOriented(*held.Position, *held.Rotation, true, false);
        return CancelFaceTowards();
    }
    if (IsOnPath())
        return FollowPath(to, facing);
    if (!IsPlayer() && !HasFlag(MoverFlag::SweepsWorld))
        RestoreSavedContact();

    const float turn = TurnAndPlace(to, dt);
    if (IsPlayer()) {
        RollIntoTurn(turn, dt);
        UpdateSlopePosture(dt);
        UpdateLookAndLean(dt);
    }
    if (CurrentState == State::Inactive)
        Creature->OnInactiveFrame();
    else
        Creature->OnActiveFrame();
    Creature->UpdateAttachments();
    HeightOverride = 0;

    if (!IsPlayer())
        return;
    CreatureNode->Invalidate(NodeFlag::NewBounds);  // his bones have moved
    PressOnBodies(dt);
    if (ObjectDatas_K* datas = CreatureNode->ObjectDatas)
        datas->Flags.Put(DataFlag::Hidden, ScriptMgr().Debug.PlayerInvisible);
}

void CreaturesMove_G::FollowPath(const Vec3f& position, const Vec3f& facing)
{
    TeleportOriented(position, Quat::FromTo(GetForward(), facing - position) * GetRotation());
    Posture.Up = GetRotation().RotateVec3(K_UpAxis);
    CancelFaceTowards();
}

/// Answers by how many radians it turned.
float CreaturesMove_G::TurnAndPlace(Vec3f position, float dt)
{
    constexpr float tiltDamping = 1.12f;

    const Quat  upright = Quat::FromTo(K_UpAxis, Posture.Up).Conjugate() * CreatureNode->WorldRot;
    const Vec3f current = FlatDirection(upright.RotateVec3(K_ForwardAxis));
    const Vec3f wanted  = GetWantedFacing(position, current);
    const float turn    = K_Clamp(YawBetween(current, wanted), -dt * TurnSpeed, dt * TurnSpeed);
    const Quat  yaw     = Quat::SetAxisAngle(std::atan2(current.x, current.z) + turn, K_UpAxis);

    const bool aligns   = AlignAlways || (AlignOnGround && IsLanded());
    Posture.Up          = DampVec3(Posture.Up, aligns ? AlignAxis : K_UpAxis, tiltDamping, dt);
    const Quat rotation = Quat::FromTo(K_UpAxis, Posture.Up) * yaw;

    if (const std::optional<Vec3f> held = Placement.Position) {
        TeleportOriented(*held, rotation, true, false);
        CancelFaceTowards();
        return turn;
    }
    if (HeightOverride != 0)
        position.y = HeightOverride;
    TeleportOriented(position, rotation, false, false);
    return turn;
}

Vec3f CreaturesMove_G::GetWantedFacing(const Vec3f& position, const Vec3f& current)
{
    constexpr float facesItSq = 0.0001f;

    if (!FaceTargetSet && HasFlag(MoverFlag::TurnedBySupport)) {
        const Vec3f turned = GetBody().SupportTurn.RotateVec3(Flat(SpinVector));
        SpinVector         = { turned.x, SpinVector.y, turned.z };
    }
    Vec3f wanted = FaceTargetSet ? FaceTarget - position : SpinVector;
    if (!wanted.SafeNormalizeXZ())
        wanted = current;
    if (Vec3f::DistanceSq(wanted, current) < facesItSq)
        CancelFaceTowards();
    return wanted;
}

/// A player weighs on what he stands on, and more so when he lands.
void CreaturesMove_G::PressOnBodies(float dt)
{
    constexpr float gravity  = 9.81f;
    constexpr float mass     = 1.5f;
    constexpr float radius   = 0.05f;
    constexpr float tooShort = 0.001f;

    PhysicWorld_G* const physics = ScriptMgr().PhysicWorld.Get();
    if (!physics)
        return;
    const float braking = dt > tooShort ? K_MaxFloat((Heading.y - Heading2.y) / dt, 0) : 0;
    physics->AddForceSource(CreatureNode, GetPosition(), -K_UpAxis, (braking + gravity) * mass, dt, radius,
                            { ForceFlag::OfTheGame, ForceFlag::SparesThrown });
}

// ---- A player's body -----------------------------------------------------------------------------------------------

void CreaturesMove_G::TurnBone(int bone, const Quat& rotation, float weight)
{
    if (CreaturesBoneManip* bones = Creature->GetBoneManip())
        bones->SetBoneRotation(bone, rotation, weight);
}

void CreaturesMove_G::RollIntoTurn(float turn, float dt)
{
    constexpr float rollPerRate = -0.2f;  // radians for each radian a second
    constexpr float maxRoll     = 0.2f;
    constexpr float damping     = 1.25f;

    const float wanted = IsInStates(State::Walk, State::Run) ? K_Clamp(DivideOr(turn * rollPerRate, dt, 0), -maxRoll, maxRoll) : 0;
    Posture.Roll       = DampFloat(Posture.Roll, wanted, damping, dt);
    TurnBone(gData.AnimationMgr->GetBoneNameIndex(Names::RollBone), Quat::SetAxisAngle(Posture.Roll, K_ForwardAxis), 1);
}

void CreaturesMove_G::UpdateSlopePosture(float dt)
{
    constexpr float steepest = 0.82f;  // cosines
    constexpr float level    = 0.99f;
    constexpr float riseRate = 4;
    constexpr float fallRate = 2;

    Vec3f normal = LastContactNormal;
    if (normal.y < steepest)
        normal = FlatDirection(normal) * std::sqrt(1 - steepest * steepest) + K_UpAxis * steepest;
    if (PlayAnim_K* animPlayer = Creature->GetPlayAnim())
        animPlayer->ForwardSecondary(normal);

    if (normal.y < level && HasStateFlags(StateFlag::FollowsSlope))
        Posture.SlopeBlend = K_MinFloat(Posture.SlopeBlend + riseRate * dt, 1);
    else
        Posture.SlopeBlend = IsJumping() ? 0 : K_MaxFloat(Posture.SlopeBlend - fallRate * dt, 0);

    PutHipsBack();
    if (Posture.SlopeBlend == 0 || !GetBone(Bone::Pelvis))
        return;
    const Vec3f ownNormal = CreatureNode->GetInvRotation().RotateVec3(normal);
    TurnBone(Bone::Pelvis, Quat::FromTo(K_UpAxis, ownNormal), Posture.SlopeBlend);
    LiftFootOutOfSlope(Bone::LeftFoot, ownNormal);
    LiftFootOutOfSlope(Bone::RightFoot, ownNormal);
}

/// By the hips. The normal is in the creature's own space.
void CreaturesMove_G::LiftFootOutOfSlope(int foot, const Vec3f& normal)
{
    const BoneNode_K* const footNode = GetBone(foot);
    const BoneNode_K* const atRest   = footNode ? GetSkeleton()->GetOriginalNode(foot) : nullptr;
    BoneNode_K* const       hips     = GetBone(Bone::Hips);
    if (!atRest || !hips || hips->IsRoot())
        return;
    const float depth = atRest->GetWorldMatrix().GetTranslation().y - footNode->GetWorldMatrix().GetTranslation().DotProduct(normal);
    if (depth <= 0)
        return;
    const Vec3f posed = Posture.Hips ? Posture.Hips->Posed : hips->Position;
    hips->SetWorldPosition(hips->GetWorldMatrix().GetTranslation() + normal * (depth * Posture.SlopeBlend));
    hips->UpdateSubtree(false);
    Posture.Hips = { posed, hips->Position };
}

/// An animation without keys for the hips leaves them lifted, and lifts would add up.
void CreaturesMove_G::PutHipsBack()
{
    const auto        lift = std::exchange(Posture.Hips, std::nullopt);
    BoneNode_K* const hips = lift ? GetBone(Bone::Hips) : nullptr;
    if (!hips || !hips->Position.IsEqual(lift->Lifted))
        return;
    hips->Position = lift->Posed;
    hips->UpdateSubtree(false);
}

// ---- Looking around ------------------------------------------------------------------------------------------------

namespace {

/// How far a bone is turned from its rest pose, in the skeleton's space.
Quat GetBoneLocalRotation(const Skel_K& skeleton, const BoneNode_K* bone)
{
    const BoneNode_K* const atRest = bone ? skeleton.GetOriginalNode(skeleton.GetBoneIndex(bone)) : nullptr;
    return atRest ? bone->WorldRotation.MulConjugate(atRest->WorldRotation) : Quat{};
}

/// ... and how much of that isn't its parent's doing.
Quat GetBoneRelativeRotation(const Skel_K& skeleton, const BoneNode_K& bone)
{
    return (GetBoneLocalRotation(skeleton, bone.Parent).Conjugate() * GetBoneLocalRotation(skeleton, &bone)).Normalize();
}

Quat TurnWithinReach(const Vec3f& direction)
{
    constexpr float reach = 0.75f;  // radians

    Quat turn = Quat::FromTo(K_ForwardAxis, direction);
    turn.ClampAngle(reach);
    return turn;
}

/// Moves a look on towards a direction of the world, or without one to where the animation looks.
/// Answers the bone's turn against its parent.
Quat AdvanceLook(float dt, HeadLook& look, const Node_K& node, const Skel_K& skeleton, const BoneNode_K& bone, std::optional<Vec3f> target)
{
    constexpr float turnRate = 15;
    constexpr float damping  = 1.5f;

    const Vec3f rest     = GetBoneRelativeRotation(skeleton, bone).RotateVec3(K_ForwardAxis);
    const Quat  toParent = (node.WorldRot * GetBoneLocalRotation(skeleton, bone.Parent)).Conjugate();
    const Vec3f aim      = TurnWithinReach(target ? toParent.RotateVec3(*target) : rest).RotateVec3(K_ForwardAxis);
    if (std::exchange(look.Restarts, false))
        look.Direction = rest;
    else
        look.Direction = DampVec3Linear(look.Direction, TurnedTowards(look.Direction, aim, turnRate * dt), damping, dt);
    return TurnWithinReach(look.Direction);
}

/// The direction to a tall creature or a guard that is near and in front.
std::optional<Vec3f> FindSomebodyToLookAt(const CreaturesMove_G& mover)
{
    constexpr float taller = 0.2f;
    constexpr float range  = 3;

    const Vec3f          position = mover.GetPosition();
    const Vec3f          forward  = mover.GetForwardXZ();
    std::optional<Vec3f> found;
    const auto           consider = [&](const Agent_K& agent) {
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

void CreaturesMove_G::UpdateLookAndLean(float dt)
{
    constexpr float fadeRate = 5;

    const bool mayLook = !HasStateFlags(StateFlag::NoLookAround);
    if (const auto target = mayLook ? FindSomebodyToLookAt(*this) : std::nullopt) {
        Posture.LookWeight = 1;
        UpdatePlayerHeadLook(dt, target, Look.Restarts ? 0.0f : 1.0f);
    } else if (Posture.LookWeight > 0) {
        Posture.LookWeight = K_MaxFloat(Posture.LookWeight - fadeRate * dt, 0);
        UpdatePlayerHeadLook(dt, std::nullopt, Posture.LookWeight);
    } else {
        Look.Restarts = true;
        LeanToStick(dt, mayLook);
    }
}

void CreaturesMove_G::UpdatePlayerHeadLook(float dt, std::optional<Vec3f> direction, float weight)
{
    const BoneNode_K* const neck = GetBone(Bone::Neck);
    if (!neck)
        return;
    const Skel_K& skeleton = *GetSkeleton();
    const Quat    turn     = AdvanceLook(dt, Look, *CreatureNode, skeleton, *neck, direction);
    TurnBone(Bone::Neck, GetBoneRelativeRotation(skeleton, *neck).Conjugate() * turn, weight);
}

void CreaturesMove_G::UpdateHeadLook(float dt, HeadLook& look, Node_K& node, bool toRest)
{
    const Agent_K* const      agent    = node.AgentHdl.Get();
    const Game_K* const       game     = agent ? agent->GetGame().Get() : nullptr;
    const ObjectMove_K* const player   = game ? game->GetPlayerMover(0) : nullptr;
    const Skel_K* const       skeleton = PlayAnim_K::FindSkeleton(node);
    BoneNode_K* const         head     = skeleton ? skeleton->GetBone(Bone::Head) : nullptr;
    const BoneNode_K* const   atRest   = head ? skeleton->GetOriginalNode(Bone::Head) : nullptr;
    if (!player || !atRest || head->IsRoot())
        return;

    const Vec3f eyes = node.GetWorldMatrix().TransformPoint(head->GetWorldMatrix().GetTranslation());
    const Quat  turn = AdvanceLook(dt, look, node, *skeleton, *head, toRest ? std::nullopt : std::optional(player->GetPosition() - eyes));
    head->SetWorldRotation(GetBoneLocalRotation(*skeleton, head->Parent) * turn * atRest->WorldRotation);
    head->UpdateSubtree(false);
    node.Invalidate(NodeFlag::NewBounds);
}

/// The head goes into a turn ahead of the body.
void CreaturesMove_G::LeanToStick(float dt, bool followsStick)
{
    constexpr float pushed   = 0.5f;
    constexpr float straight = 0.99f;  // cosine
    constexpr float gain     = 1.5f;
    constexpr float maxLean  = K_Pi / 4;
    constexpr float damping  = 1.7f;

    const float angle  = followsStick && RawStick.GetNormXZ() > pushed ? YawBetween(GetForwardXZ(), RawStick) : 0;
    const float wanted = std::cos(angle) < straight ? K_Clamp(gain * angle, -maxLean, maxLean) : 0;
    Posture.Lean       = DampFloat(Posture.Lean, wanted, damping, dt);
    TurnBone(Bone::Neck, Quat::SetAxisAngle(Posture.Lean, K_UpAxis), 1);
}
