/*
 * Turns a head by a direction kept in the space of its parent bone. UpdateHeadLook finds the bones
 * and the target, Advance brings Direction a step nearer to it, and the answered turn goes between
 * the parent's turn and the rest pose to make the head's rotation. The head must hold the animated
 * pose before each call, because that is read as the way back and then overwritten.
 */
#include "Movement/HeadLook.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Games/Game_K.h"
#include "Movement/MoveMaths.h"
#include "Vocabulary/Names.h"

namespace {

/// How far a bone is turned from its rest pose, in the skeleton's space.
Quat GetBoneLocalRotation(const Skel_K& skeleton, const BoneNode_K* bone)
{
    const BoneNode_K* const atRest = bone ? skeleton.GetOriginalNode(skeleton.GetBoneIndex(bone)) : nullptr;
    // A missing bone counts as not turned.
    return atRest ? bone->WorldRotation.MulConjugate(atRest->WorldRotation) : Quat{};
}

Quat TurnWithinReach(const Vec3f& direction)
{
    constexpr float reach = 0.75f;  // radians

    Quat turn = Quat::FromTo(K_ForwardAxis, direction);
    turn.ClampAngle(reach);
    return turn;
}

}  // namespace

Quat HeadLook::GetBoneRelativeRotation(const Skel_K& skeleton, const BoneNode_K& bone)
{
    return (GetBoneLocalRotation(skeleton, bone.Parent).Conjugate() * GetBoneLocalRotation(skeleton, &bone)).Normalize();
}

Quat HeadLook::Advance(float dt, const Node_K& node, const Skel_K& skeleton, const BoneNode_K& bone, std::optional<Vec3f> target)
{
    constexpr float turnRate = 15;
    constexpr float damping  = 1.5f;

    const Vec3f rest     = GetBoneRelativeRotation(skeleton, bone).RotateVec3(K_ForwardAxis);
    const Quat  toParent = (node.WorldRot * GetBoneLocalRotation(skeleton, bone.Parent)).Conjugate();
    const Vec3f aim      = TurnWithinReach(target ? toParent.RotateVec3(*target) : rest).RotateVec3(K_ForwardAxis);
    // A restart takes the animated direction at once. Otherwise a step aims at most turnRate * dt
    // further, 0.25 radians at 60 frames a second, before the damping.
    if (std::exchange(Restarts, false))
        Direction = rest;
    else
        Direction = DampVec3Linear(Direction, TurnedTowards(Direction, aim, turnRate * dt), damping, dt);
    return TurnWithinReach(Direction);
}

void HeadLook::UpdateHeadLook(float dt, Node_K& node, bool toRest)
{
    const Agent_K* const      agent    = node.AgentHdl.Get();
    const Game_K* const       game     = agent ? agent->GetGame().Get() : nullptr;
    const ObjectMove_K* const player   = game ? game->GetPlayerMover(0) : nullptr;
    const Skel_K* const       skeleton = PlayAnim_K::FindSkeleton(node);
    BoneNode_K* const         head     = skeleton ? skeleton->GetBone(Bone::Head) : nullptr;
    const BoneNode_K* const   atRest   = head ? skeleton->GetOriginalNode(Bone::Head) : nullptr;
    // This comes before Advance, so a restart that was asked for still waits when a player
    // appears.
    if (!player || !atRest || head->IsRoot())
        return;

    const Vec3f eyes = node.GetWorldMatrix().TransformPoint(head->GetWorldMatrix().GetTranslation());
    const Quat  turn = Advance(dt, node, *skeleton, *head, toRest ? std::nullopt : std::optional(player->GetPosition() - eyes));
    head->SetWorldRotation(GetBoneLocalRotation(*skeleton, head->Parent) * turn * atRest->WorldRotation);
    head->UpdateSubtree(false);
    node.Invalidate(NodeFlag::NewBounds);
}
