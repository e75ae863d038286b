/*
 * Keeps trees of bones and turns their local values into world matrices that live in slots of a
 * shared buffer. Setters such as SetWorldPosition change only local values, computed from the
 * parent's world values, so the parent must be up to date before and the bone updated after.
 * SetWorldMatrix and UpdateMatrix mark the inverse as stale, and GetInvWorldMatrix renews it on
 * demand. Tree walks go through Next, which needs no stack but relies on intact links.
 */
#include "Animation/BoneNode_K.h"

#include "Kernel/Globals_K.h"
#include "Rendering/Mat4x4Buffer_K.h"

namespace {

/// The bone that follows in a tree, each before its sons; null after the last one below `top`.
template <class Bone>
Bone* Next(Bone* bone, const BoneNode_K* top)
{
    if (bone->FirstSon)
        return bone->FirstSon;
    // Climbs until a bone has a sibling, but not past `top`, whose own siblings are out of bounds.
    // For a top with sons A and B, and C below A, the order is top, A, C, B: from C it climbs to A
    // and takes B, from B it climbs to top and ends.
    while (bone != top && !bone->NextSibling)
        bone = bone->Parent;
    return bone == top ? nullptr : bone->NextSibling;
}

float GetScaleOf(const Mat4x4& matrix)
{
    // Measures the first column, across the three axis rows, which is the scale only if all axes
    // share it.
    return Vec3f{ matrix.m[0][0], matrix.m[1][0], matrix.m[2][0] }.GetNorm();
}

}  // namespace

BoneNode_K::BoneNode_K() : MatrixSlot(gData.MatrixBuffer->NewSlot())
{
    WorldMatrix  = &gData.MatrixBuffer->WriteMatrix(MatrixSlot);
    *WorldMatrix = {};
}

BoneNode_K::~BoneNode_K()
{
    if (gData.MatrixBuffer)
        gData.MatrixBuffer->FreeSlot(MatrixSlot);
}

void BoneNode_K::Assign(const BoneNode_K& other)
{
    Rotation      = other.Rotation;
    Scale         = other.Scale;
    Position      = other.Position;
    // Flags go before SetWorldMatrix below, which adds InverseStale: the inverse isn't copied, so
    // it must be computed anew even if the other's was current.
    Flags         = other.Flags;
    Object        = other.Object;
    Name          = other.Name;
    WorldRotation = other.WorldRotation;
    Parent = FirstSon = PrevSibling = NextSibling = nullptr;
    SetWorldMatrix(other.GetWorldMatrix());
}

// ---- World values ----------------------------------------------------------------------------------------

const Mat4x4& BoneNode_K::GetInvWorldMatrix()
{
    if (Flags.Has(BoneFlag::InverseStale)) {
        InvWorldMatrix = WorldMatrix->InvertAffine();
        Flags.Clear(BoneFlag::InverseStale);
    }
    return InvWorldMatrix;
}

float BoneNode_K::GetWorldScale() const
{
    return GetScaleOf(*WorldMatrix);
}

// Local values and WorldRotation stay as they are, so the next UpdateMatrix replaces this matrix.
void BoneNode_K::SetWorldMatrix(const Mat4x4& matrix)
{
    const Mat4x4 value = matrix;  // it may be the one of another frame, in the same slot
    WorldMatrix        = &gData.MatrixBuffer->WriteMatrix(MatrixSlot);
    *WorldMatrix       = value;
    Flags.Set(BoneFlag::InverseStale);
}

void BoneNode_K::UpdateMatrix()
{
    // Reads the parent's world values, so the parent must have been updated first; UpdateSubtree's
    // order sees to that. Matrices put the local part first, quaternions the parent's.
    const Mat4x4 local = Mat4x4::FromTRS(Position, Rotation, Scale);
    WorldMatrix        = &gData.MatrixBuffer->WriteMatrix(MatrixSlot);
    *WorldMatrix       = Parent ? local * Parent->GetWorldMatrix() : local;
    WorldRotation      = Parent ? Parent->WorldRotation * Rotation : Rotation;
    Flags.Set(BoneFlag::InverseStale);
}

void BoneNode_K::UpdateSubtree(bool withSiblings)
{
    for (BoneNode_K* first = this; first; first = withSiblings ? first->NextSibling : nullptr) {
        for (BoneNode_K* bone = first; bone; bone = Next(bone, first))
            bone->UpdateMatrix();
    }
}

void BoneNode_K::SetWorldPosition(const Vec3f& position)
{
    Position = Parent->GetInvWorldMatrix().TransformPoint(position);
}

void BoneNode_K::SetWorldRotation(const Quat& rotation)
{
    Rotation = Parent->WorldRotation.Conjugate() * rotation;
}

void BoneNode_K::SetWorldScale(float scale)
{
    // The inverse's scale replaces a division: under a parent scale of 2 it is 0.5, and a world
    // scale of 3 becomes 1.5 locally.
    const float local = scale * GetScaleOf(Parent->GetInvWorldMatrix());
    Scale             = { local, local, local };
}

void BoneNode_K::SetWorldTransform(const Vec3f& position, const Quat& rotation)
{
    SetWorldPosition(position);
    SetWorldRotation(rotation);
}

void BoneNode_K::SetWorldPositionScale(const Vec3f& position, float scale)
{
    SetWorldPosition(position);
    SetWorldScale(scale);
}

void BoneNode_K::SetWorldTransformScale(const Vec3f& position, const Quat& rotation, float scale)
{
    SetWorldTransform(position, rotation);
    SetWorldScale(scale);
}

// ---- Tree --------------------------------------------------------------------------------------------------

void BoneNode_K::AddSon(BoneNode_K& son, bool keepWorld)
{
    if (keepWorld) {
        // Row lengths of the relative matrix give the scale per axis. The rotation comes from the
        // quaternions, so WorldRotation of both must be as current as the matrices.
        const Mat4x4 relative = son.GetWorldMatrix() * GetInvWorldMatrix();
        son.Scale             = { relative.GetRow(0).GetNorm(), relative.GetRow(1).GetNorm(), relative.GetRow(2).GetNorm() };
        son.Rotation          = WorldRotation.Conjugate() * son.WorldRotation;
        son.Position          = relative.GetTranslation();
    }
    // Old links of the son are overwritten, not undone: one that has a parent must go through
    // Unlink first.
    son.Parent      = this;
    son.PrevSibling = nullptr;
    son.NextSibling = FirstSon;
    if (FirstSon)
        FirstSon->PrevSibling = &son;
    FirstSon = &son;
}

void BoneNode_K::Unlink()
{
    if (!Parent)
        return;
    (PrevSibling ? PrevSibling->NextSibling : Parent->FirstSon) = NextSibling;
    if (NextSibling)
        NextSibling->PrevSibling = PrevSibling;
    Parent = PrevSibling = NextSibling = nullptr;
}

BoneNode_K* BoneNode_K::GetRoot()
{
    BoneNode_K* root = this;
    while (root->Parent)
        root = root->Parent;
    return root;
}

int BoneNode_K::CountTree(int count) const
{
    for (const BoneNode_K* bone = this; bone; bone = Next(bone, this))
        ++count;
    return count;
}

int BoneNode_K::CountMatrices(int count) const
{
    for (const BoneNode_K* bone = this; bone; bone = Next(bone, this))
        count += gData.MatrixBuffer->CountMatrices(bone->MatrixSlot);
    return count;
}

void BoneNode_K::SetFlagsTree(FlagSet<BoneFlag> flags, bool recurse)
{
    for (BoneNode_K* bone = this; bone; bone = recurse ? Next(bone, this) : nullptr)
        bone->Flags.Set(flags);
}

void BoneNode_K::ClearFlagsTree(FlagSet<BoneFlag> flags, bool recurse)
{
    for (BoneNode_K* bone = this; bone; bone = recurse ? Next(bone, this) : nullptr)
        bone->Flags.Clear(flags);
}

void BoneNode_K::CollectTree(List& list, bool withSiblings)
{
    for (BoneNode_K* first = this; first; first = withSiblings ? first->NextSibling : nullptr) {
        for (BoneNode_K* bone = first; bone; bone = Next(bone, first))
            list.Add(bone);
    }
}

BoneNode_K* BoneNode_K::FindInList(const List& list, Name_K name)
{
    for (BoneNode_K* const bone : list) {
        if (bone->Name == name)
            return bone;
    }
    return nullptr;
}

BoneNode_K* BoneNode_K::FindInTree(Name_K name)
{
    BoneNode_K* const root = GetRoot();
    for (BoneNode_K* bone = root; bone; bone = Next(bone, root)) {
        if (bone->Name == name)
            return bone;
    }
    return nullptr;
}

void BoneNode_K::MarkUsedTree() const
{
    for (const BoneNode_K* bone = this; bone; bone = Next(bone, this))
        bone->Object.MarkUsed();
}

BoneNode_K* BoneNode_K::CloneTree(BoneNode_K*& cursor, bool recurse) const
{
    // The whole recursion shares the cursor, so records fill up without gaps, each bone before its
    // sons, and a full copy needs room for CountTree() of them. AddSon puts each clone in front:
    // sons A, B, C become C, B, A.
    BoneNode_K* const clone = cursor++;
    clone->Assign(*this);
    for (const BoneNode_K* son = recurse ? FirstSon : nullptr; son; son = son->NextSibling)
        clone->AddSon(*son->CloneTree(cursor, true), false);
    return clone;
}

// ---- Blocks --------------------------------------------------------------------------------------------------

BoneBlock BoneBlock::InsertParent(Name_K name, Name_K parent) const
{
    const BoneNode_K* const father = Count > 0 ? GetRoot()->FindInTree(parent) : nullptr;
    if (!father || !father->FirstSon)
        return {};

    BoneBlock  grown(Count + 1);
    // Old bones keep their index, so a link is carried over as a distance from the root: the
    // fourth bone's twin is grown[3]. The new bone takes the extra place at the end.
    const auto twinOf = [&](const BoneNode_K* bone) { return bone ? &grown[static_cast<int>(bone - GetRoot())] : nullptr; };
    for (int i = 0; i < Count; ++i) {
        const BoneNode_K& bone = (*this)[i];
        BoneNode_K&       twin = grown[i];
        twin.Assign(bone);
        twin.Parent      = twinOf(bone.Parent);
        twin.FirstSon    = twinOf(bone.FirstSon);
        twin.PrevSibling = twinOf(bone.PrevSibling);
        twin.NextSibling = twinOf(bone.NextSibling);
    }

    BoneNode_K& inserted  = grown[Count];
    inserted.Name         = name;
    // This drops InverseStale too; UpdateSubtree at the end sets it again.
    inserted.Flags        = BoneFlag::Marked;
    BoneNode_K& newFather = *twinOf(father);
    // Unlink advances FirstSon, which ends the loop, and must run before AddSon overwrites the
    // sibling links it reads. The sons end up in reverse order, their local values unchanged.
    while (BoneNode_K* const son = newFather.FirstSon) {
        son->Unlink();
        inserted.AddSon(*son, false);
    }
    newFather.AddSon(inserted, false);
    grown.GetRoot()->UpdateSubtree(false);
    return grown;
}
