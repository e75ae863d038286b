/*
 * Turns registered bones for a single frame: SetBoneRotation saves a bone's animated rotation
 * before it turns it, and the next Update puts that rotation back.
 */
#include "Creatures/CreaturesBoneManip.h"

#include "Animation/Skel_K.h"
#include "Creatures/Creatures_G.h"

void CreaturesBoneManip::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Bones);
}

BoneNode_K* CreaturesBoneManip::GetBoneNode(int bone) const
{
    const Skel_K* const skeleton = Owner ? Owner->GetSkeleton() : nullptr;
    return skeleton ? skeleton->GetBone(bone) : nullptr;
}

void CreaturesBoneManip::AddBone(int bone)
{
    if (GetBoneNode(bone))
        Bones.Add({ bone, false, {} });
}

void CreaturesBoneManip::SetBoneRotation(int bone, const Quat& rotation, float weight)
{
    TurnedBone* const record = std::ranges::find(Bones, bone, &TurnedBone::Index);
    BoneNode_K* const node   = record != Bones.end() ? GetBoneNode(bone) : nullptr;
    if (!node)
        return;
    // Only the first turn of a frame saves; a second one would save a rotation that is already
    // turned.
    if (!std::exchange(record->Overridden, true))
        record->Saved = node->Rotation;

    // The rotation counts in the axes that the object had when the bone was made.
    const BoneNode_K* const original = Owner->GetSkeleton()->GetOriginalNode(bone);
    const Quat              rest     = original ? original->WorldRotation : Quat{};
    // Taking out the rest pose lets the rotation act in the object's axes; multiplying by it again
    // below restores the bone's own pose, so an identity rotation changes nothing.
    const Quat              base     = node->WorldRotation.MulConjugate(rest);
    Quat                    turned   = (base * rotation).Normalize();
    if (weight < 1)
        turned = Quat::Slerp(base, turned, weight).Normalize();
    node->SetWorldRotation(turned * rest);
    node->UpdateSubtree(false);
}

void CreaturesBoneManip::Update(float)
{
    // The mark is cleared even if the bone can no longer be found.
    for (TurnedBone& record : Bones)
        if (BoneNode_K* node = std::exchange(record.Overridden, false) ? GetBoneNode(record.Index) : nullptr)
            node->Rotation = record.Saved;
}
