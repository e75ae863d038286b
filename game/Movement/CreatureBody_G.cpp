/*
 * Answers for the creature that owns a mover: whether it is a player, its tuning, its voice and
 * its bones. Questions about the creature go through GetCreature, which asks for the owner each
 * time, so without one they yield null, zero, false or -1. ResolveOwner stores the pointers for
 * the handlers that run after it.
 */
#include "Movement/CreatureBody_G.h"

#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "Kernel/Parameters_K.h"

void CreatureBody_G::ResetBody()
{
    // IsPlayer keeps its answer until this clears it.
    PlayerAnswer.reset();
    Playing = {};
}

Creatures_G* CreatureBody_G::GetCreature() const
{
    Agent_K* const owner = GetOwner();
    // The kind is checked first, since the cast itself checks nothing.
    return owner && owner->Kind.Has(AgentKind::Creature) ? static_cast<Creatures_G*>(owner) : nullptr;
}

bool CreatureBody_G::ResolveOwner()
{
    Creature     = GetCreature();
    CreatureNode = GetNode();
    return Creature && CreatureNode;
}

bool CreatureBody_G::IsPlayer() const
{
    // Without a creature nothing is kept, so the question is asked again next time.
    if (!PlayerAnswer)
        if (const Creatures_G* creature = GetCreature())
            PlayerAnswer = creature->IsPlayer();
    return PlayerAnswer.value_or(false);
}

Player_G* CreatureBody_G::GetPlayer() const
{
    return IsPlayer() ? static_cast<Player_G*>(GetCreature()) : nullptr;
}

int CreatureBody_G::GetPlayerIndex() const
{
    const Player_G* const player = GetPlayer();
    return player ? player->GetPlayerIndex() : -1;
}

float CreatureBody_G::GetParam(Tuning value) const
{
    const Creatures_G* const creature = GetCreature();
    // The remainder keeps the index below K_ParameterCount: if that were 100, base 90 and value 15
    // would read number 5.
    return creature ? K_GetParameter((creature->GetParameterBase() + static_cast<int>(value)) % K_ParameterCount) : 0;
}

float CreatureBody_G::GetBaseSpeed() const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetMotionScale() : 0;
}

float CreatureBody_G::GetHeight() const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetJumpHeight() : 0;
}

void CreatureBody_G::PlaySound(Sound::Id sound)
{
    if (Agent_K* owner = GetOwner())
        owner->PlaySound(sound, SoundInWorld);
}

void CreatureBody_G::StopSound(Sound::Id sound)
{
    if (Agent_K* owner = GetOwner())
        owner->StopSound(sound);
}

Skel_K* CreatureBody_G::GetSkeleton() const
{
    const Creatures_G* const creature = GetCreature();
    return creature ? creature->GetSkeleton() : nullptr;
}

BoneNode_K* CreatureBody_G::GetBone(int bone) const
{
    const Skel_K* const skeleton = GetSkeleton();
    return skeleton ? skeleton->GetBone(bone) : nullptr;
}

Vec3f CreatureBody_G::GetBoneOffset(int bone) const
{
    const BoneNode_K* const boneNode = GetBone(bone);
    // Turned but not moved, so the node's own travel doesn't show in it; ApplyAnchorBone relies on
    // that.
    return boneNode ? GetRotation().RotateVec3(boneNode->GetWorldMatrix().GetTranslation()) : Vec3f{};
}

Vec3f CreatureBody_G::GetBoneWorldPosition(int bone) const
{
    const BoneNode_K* const boneNode = GetBone(bone);
    const Node_K* const     node     = GetNode();
    return boneNode && node ? node->GetWorldMatrix().TransformPoint(boneNode->GetWorldMatrix().GetTranslation()) : Vec3f{};
}
