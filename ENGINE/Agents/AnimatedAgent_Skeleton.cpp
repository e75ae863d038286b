/*
 * Reads and changes the bones and materials of the skeleton that the agent's animation player
 * holds. GetBone and FindMaterial go from the player to its skeleton and yield null when either is
 * missing, which the bool methods built on them answer with false. Bone matrices are in the
 * object's space, so directions pass through the node's matrix to reach the world. Until SetNode
 * has made a player there is no skeleton to work on.
 */
#include "Agents/AnimatedAgent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"

// ---- Bones -------------------------------------------------------------------------------------------------

BoneNode_K* AnimatedAgent_K::GetBone(int bone) const
{
    const Skel_K* const skeleton = AnimPlayerHdl ? AnimPlayerHdl->GetSkel() : nullptr;
    return skeleton ? skeleton->GetBone(bone) : nullptr;
}

void AnimatedAgent_K::SetBonePositionOffset(int bone, const Vec3f& offset)
{
    if (AnimPlayerHdl)
        AnimPlayerHdl->SetBonePositionOffset(bone, offset);
}

void AnimatedAgent_K::SetBoneScaleOffset(int bone, const Vec3f& offset)
{
    if (AnimPlayerHdl)
        AnimPlayerHdl->SetBoneScaleOffset(bone, offset);
}

void AnimatedAgent_K::RemoveBoneOverride(int index)
{
    if (AnimPlayerHdl)
        AnimPlayerHdl->RemoveBoneOverride(index);
}

bool AnimatedAgent_K::GetBoneWorldRotation(int index, Quat& rotation) const
{
    const BoneNode_K* const bone = GetBone(index);
    if (bone)
        rotation = bone->WorldRotation;
    return bone != nullptr;
}

bool AnimatedAgent_K::SetBoneRotationAngles(int index, const Quat& base, float a, float b)
{
    BoneNode_K* const bone = GetBone(index);
    if (!bone || !bone->Parent)
        return false;
    // Replaces the bone's rotation instead of adding to it, so repeated calls with the same angles
    // give the same pose. The product works from right to left: base, then b, then a.
    bone->Rotation = Quat::SetAxisAngle(a, K_UpAxis) * Quat::SetAxisAngle(b, K_SideAxis) * base;
    return true;
}

namespace {

/// In the space of the object that the skeleton moves; zero when both bones lie at the same place.
Vec3f DirectionBetween(const BoneNode_K& from, const BoneNode_K& to)
{
    return (to.GetWorldMatrix().GetTranslation() - from.GetWorldMatrix().GetTranslation()).Normalize();
}

}  // namespace

bool AnimatedAgent_K::AimBone(int index, int otherIndex, const Vec3f& direction)
{
    BoneNode_K* const       bone  = GetBone(index);
    const BoneNode_K* const other = GetBone(otherIndex);
    if (!bone || !other || !bone->Parent)
        return false;
    // Rotation is relative to the parent, so both directions are first brought into the parent's
    // space. With the parent turned by 90 degrees about Z, a bone lying along X that should point
    // along Y gives -Y and X there, and the turn between those is again 90 degrees about Z.
    const Quat toParent = bone->Parent->WorldRotation.Conjugate();
    const Quat turn     = Quat::FromTo(toParent.RotateVec3(DirectionBetween(*bone, *other)), toParent.RotateVec3(direction));
    // Multiplied from the left, the turn comes after the present rotation. Only Rotation is
    // written here, not WorldRotation.
    bone->Rotation      = turn * bone->Rotation;
    return true;
}

bool AnimatedAgent_K::GetBoneDirection(int index, int otherIndex, Vec3f& direction) const
{
    const BoneNode_K* const bone  = GetBone(index);
    const BoneNode_K* const other = GetBone(otherIndex);
    const Node_K* const     node  = AnimPlayerHdl ? AnimPlayerHdl->GetNode().Get() : nullptr;
    if (!bone || !other || !node)
        return false;
    direction = node->GetWorldMatrix().TransformVector(DirectionBetween(*bone, *other));
    // The node's matrix may scale, so the length is brought back to 1. Two bones at the same place
    // have no direction, yet the answer is still true.
    direction.Normalize();
    return true;
}

bool AnimatedAgent_K::GetBoneDirectionLocal(int index, int otherIndex, Vec3f& direction) const
{
    if (!Node || !GetBoneDirection(index, otherIndex, direction))
        return false;
    // Only the rotation is undone, so the direction keeps its length.
    direction = Node->GetInvRotationMatrix().TransformVector(direction);
    return true;
}

// ---- Materials -----------------------------------------------------------------------------------------------

int AnimatedAgent_K::GetNodeNameIndex(Name_K name)
{
    return gData.AnimationMgr->GetNodeNameIndex(name);
}

Material_K* AnimatedAgent_K::FindMaterial(int material) const
{
    const Skel_K* const skeleton = AnimPlayerHdl ? AnimPlayerHdl->GetSkel() : nullptr;
    return skeleton ? skeleton->GetMaterial(material) : nullptr;
}

HandleTo<Material_K> AnimatedAgent_K::GetMaterial(int material) const
{
    return FindMaterial(material);
}

void AnimatedAgent_K::SetMaterial(int material, HandleTo<Material_K> replacement)
{
    Skel_K* const skeleton = AnimPlayerHdl ? AnimPlayerHdl->GetSkel() : nullptr;
    K_Assert(replacement.IsValid(), "MatHdl.IsValid()");
    K_Assert(material >= 0 && skeleton, "MaterialId>=0 && GetPlayAnim().IsValid()");
    K_Assert(material < skeleton->Materials.GetCount(), "MaterialId<GetPlayAnim()->GetSkel()->GetNbMaterials()");
    // Swaps the skeleton's entry and leaves the old material itself unchanged. Valid numbers run
    // from 0 to GetCount() - 1.
    skeleton->Materials[material] = replacement;
}

bool AnimatedAgent_K::GetMaterialVectorA(int index, Vec3f& color) const
{
    const Material_K* const material = FindMaterial(index);
    if (material)
        color = material->Color.ToVec3();
    return material != nullptr;
}

bool AnimatedAgent_K::GetMaterialVectorB(int index, Vec3f& color) const
{
    const Material_K* const material = FindMaterial(index);
    if (material)
        color = material->SecondColor;
    return material != nullptr;
}

bool AnimatedAgent_K::SetMaterialVectorA(const Vec3f& color, int index)
{
    Material_K* const material = FindMaterial(index);
    // The fourth component is kept, as color brings only three. The material itself changes, so
    // the new colour shows wherever else that material is used.
    if (material)
        material->Color = { color.x, color.y, color.z, material->Color.w };
    return material != nullptr;
}

bool AnimatedAgent_K::SetMaterialVectorB(const Vec3f& color, int index)
{
    Material_K* const material = FindMaterial(index);
    if (material)
        material->SecondColor = color;
    return material != nullptr;
}
