/*
 * Manages the bones of a skeleton and what depends on them: shapes, parts, materials and morphs.
 * The bones lie in Block, and Bones points to them by the index that the animation manager gives
 * their names, so it can have gaps. Whenever Block is replaced, IndexBones and then HangOnBones
 * must run, or pointers would lead into the old block. The bind pose comes from the original
 * skeleton behind SkelId. Parts are found by name and hidden through flags, and morph weights are
 * reached through a table of indices.
 */
#include "Animation/Skel_K.h"

#include "Animation/AnimationManager_K.h"
#include "Collision/Sphere.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Geometry/Points_K.h"

#include <algorithm>
#include <string>

namespace {

/// From the cursor on; the cursor goes on behind what is found.
template <class Shape, class Test>
const Shape* FindNext(const DynArray_K<Shape>& shapes, int& cursor, Test&& test)
{
    // The cursor ends up one behind the match: a find at 2 leaves 3, so calling again with the
    // same cursor walks through all matches until null. A negative cursor finds nothing.
    for (; cursor >= 0 && cursor < shapes.GetCount(); ++cursor) {
        if (test(shapes[cursor]))
            return &shapes[cursor++];
    }
    return nullptr;
}

template <class Shape>
const Shape* FindOnBone(const DynArray_K<Shape>& shapes, Name_K name, const BoneNode_K* bone)
{
    int cursor = 0;
    // Without the test of bone, a null bone would match shapes that hang on none.
    return FindNext(shapes, cursor, [&](const Shape& shape) { return shape.Id == name && bone && shape.Bone == bone; });
}

/// These mark places. They may lie far from the body.
constexpr Name_K PlaceNames[] = { K_NameCrc("LOD"), K_NameCrc("SHADOW"), K_NameCrc("KICK"), K_NameCrc("NFADE"), K_NameCrc("FADE") };

}  // namespace

Skel_K::~Skel_K()
{
    // Gives back the SkelId, of which CopyBones gets one for each copy. The manager can be gone
    // already when the last skeletons die.
    if (SkelId >= 0 && gData.AnimationMgr)
        gData.AnimationMgr->ReleaseSkel(SkelId);
}

bool Skel_K::MarkUsed()
{
    if (!ObjectDatas_K::MarkUsed())
        return false;
    if (GetRoot())
        GetRoot()->MarkUsedTree();
    Materials.MarkUsed();
    Parts.MarkUsed();
    return true;
}

// ---- Copies ------------------------------------------------------------------------------------------------

void Skel_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    // The copy gets the same name as its source. It must be in target before the base class is
    // called, since that gets the target to fill.
    const HandleTo<Skel_K> handle(gData.ClassMgr->NewObjectNamed(K_NameCrc("Skel_K"), gData.ClassMgr->GetNameId(GetHandle())));
    target = handle;
    ObjectDatas_K::CopyTo(target, object);
    Skel_K& copy = *handle.Get();

    copy.BSphere = BSphere;
    copy.CopyBones(*this);
    // The indices of bones can be copied as they are, because they follow from the names and are
    // the same in both skeletons.
    copy.PartBones = PartBones;
    copy.Parts.SetSize(Parts.GetCount());
    for (int i = 0; i < Parts.GetCount(); ++i) {
        HandleTo<ObjectDatas_K> part;
        // Each part is copied as well, so hiding one doesn't touch the source. A missing part
        // keeps its empty place, as PartBones counts by the same index.
        if (ObjectDatas_K* const source = Parts[i].Get())
            source->CopyTo(part, object);
        copy.Parts[i] = part;
    }
    copy.Materials.SetSize(Materials.GetCount());
    for (int i = 0; i < Materials.GetCount(); ++i) {
        if (Material_K* const source = Materials[i].Get())
            copy.Materials[i] = source->Clone();
    }
    copy.Morphs     = Morphs;
    copy.MorphIndex = MorphIndex;
}

void Skel_K::CopyBones(const Skel_K& source)
{
    if (source.SkelId >= 0)
        SkelId = gData.AnimationMgr->AddSkel(gData.AnimationMgr->GetSkel(source.SkelId).Key);
    if (source.GetRoot()) {
        // The new block has as many bones as the source, and CloneTree fills it from the root on.
        Block              = BoneBlock(source.Block.GetCount());
        BoneNode_K* cursor = Block.GetRoot();
        source.GetRoot()->CloneTree(cursor, true);
    }
    // Has to come before HangOnBones, which looks for bones by name. The count of the source keeps
    // both tables at least equally long.
    IndexBones(source.GetBoneCount());

    // After these lines the shapes still point to the bones of the source. HangOnBones has to
    // follow, or they would move with the wrong skeleton.
    Points  = source.Points;
    Spheres = source.Spheres;
    Boxes   = source.Boxes;
    HangOnBones();
}

/// Gives all shapes the bones of this skeleton instead of those of the same names in another one.
void Skel_K::HangOnBones()
{
    const auto hang = [this](auto& shapes) {
        // A shape whose BoneName is 0 ends up without a bone, and queries and ComputeBound then
        // pass over it.
        for (auto& shape : shapes)
            shape.Bone = shape.BoneName ? FindBone(shape.BoneName) : nullptr;
    };
    hang(Points);
    hang(Spheres);
    hang(Boxes);
}

// ---- Bones -------------------------------------------------------------------------------------------------

void Skel_K::IndexBones(int count)
{
    AnimationManager_K& names = *gData.AnimationMgr;
    // The table must reach up to the highest name index. With a count of 5 and bones of indices 3
    // and 7 it gets 8 places, of which 3 and 7 are filled.
    for (int i = 0; i < Block.GetCount(); ++i)
        count = std::max(count, names.GetBoneNameIndex(Block[i].Name) + 1);
    // Emptied first, so that no pointer into an earlier Block stays in a place that no bone takes
    // now.
    Bones.Clear();
    Bones.SetSize(count);
    for (int i = 0; i < Block.GetCount(); ++i)
        Bones[names.GetBoneNameIndex(Block[i].Name)] = &Block[i];
}

int Skel_K::GetBoneIndex(const BoneNode_K* bone) const
{
    const auto found = std::find(Bones.begin(), Bones.end(), bone);
    // Bones has gaps, so a search for null could find one; the test of bone turns that into -1.
    return bone && found != Bones.end() ? static_cast<int>(found - Bones.begin()) : -1;
}

int Skel_K::FindBoneIndex(Name_K name) const
{
    const auto found = std::find_if(Bones.begin(), Bones.end(), [name](const BoneNode_K* bone) { return bone && bone->Name == name; });
    return found != Bones.end() ? static_cast<int>(found - Bones.begin()) : -1;
}

bool Skel_K::InsertBone(Name_K name, Name_K parent)
{
    // The result is a whole new block, and an empty one means that the bone couldn't be inserted.
    // The skeleton is unchanged in that case.
    BoneBlock grown = Block.InsertParent(name, parent);
    if (grown.GetCount() == 0)
        return false;
    // From here on, pointers to the former bones are invalid. The table and the shapes are renewed
    // below, and BlockNumber changes with each such exchange.
    Block = std::move(grown);
    ++BlockNumber;
    IndexBones(Bones.GetCount());
    HangOnBones();
    return true;
}

const Mat4x4* Skel_K::GetBoneMatrix(int bone) const
{
    const BoneNode_K* const node = GetBone(bone);
    return node ? &node->GetWorldMatrix() : nullptr;
}

bool Skel_K::GetBoneWorldMatrix(int bone, Mat4x4* matrix) const
{
    // Without such a bone the matrix of the caller stays as it was, and the result is false.
    const BoneNode_K* const node = GetBone(bone);
    if (node)
        *matrix = node->GetWorldMatrix();
    return node != nullptr;
}

bool Skel_K::GetBoneWorldRotation(int bone, Quat* rotation) const
{
    const BoneNode_K* const node = GetBone(bone);
    if (node)
        *rotation = node->WorldRotation;
    return node != nullptr;
}

// ---- Pose --------------------------------------------------------------------------------------------------

void Skel_K::UpdateBoneMatrices()
{
    // Begins below the root, whose own matrices aren't renewed by this call.
    if (GetRoot() && GetRoot()->FirstSon)
        GetRoot()->FirstSon->UpdateSubtree(true);
}

BoneNode_K* Skel_K::GetOriginalNode(int bone) const
{
    if (SkelId < 0)
        return nullptr;
    // The originals are looked up by the same index as Bones. An index outside the list gives
    // null, as does a skeleton without a SkelId.
    const auto& originals = gData.AnimationMgr->GetSkel(SkelId).SkelNodes;
    return bone >= 0 && bone < originals.GetCount() ? originals[bone] : nullptr;
}

void Skel_K::ResetBonesToBind()
{
    for (int i = 0; i < Bones.GetCount(); ++i) {
        // Marked goes just from bones that were reset; one without an original keeps both its pose
        // and its mark.
        if (ResetBoneToBind(i))
            Bones[i]->Flags.Clear(BoneFlag::Marked);
    }
}

bool Skel_K::ResetBoneToBind(int bone)
{
    BoneNode_K* const       node     = GetBone(bone);
    const BoneNode_K* const original = GetOriginalNode(bone);
    if (!node || !original)
        return false;
    // These are the values relative to the parent. The matrices still show the old pose until they
    // are updated.
    node->Position = original->Position;
    node->Rotation = original->Rotation;
    node->Scale    = original->Scale;
    return true;
}

void Skel_K::ResetPose()
{
    ResetBonesToBind();
    ClearMorphWeights();
    ResetParts();
}

void Skel_K::ResetParts()
{
    // Hidden isn't among the flags cleared, so a hidden part stays hidden. With HiddenToo gone,
    // though, ShowPart can show it again without force.
    for (int i = 0; i < Parts.GetCount(); ++i) {
        RefreshPartBones(i);
        if (ObjectDatas_K* const part = Parts[i].Get())
            part->Flags.Clear(
                { DataFlag::HiddenToo, K_HiddenInViewport(0), K_HiddenInViewport(1), K_HiddenInViewport(2), K_HiddenInViewport(3) });
    }
}

// Encloses the spheres and points on bones, using the current bone matrices. False means that none
// was found; BSphere and NewBounds are then unchanged.
bool Skel_K::ComputeBound()
{
    bool       isAny = false;
    const auto add   = [&](const SkelSphere& shape) {
        if (!shape.Bone)
            return;
        const Vec4f sphere = Sphere::Transform(shape.Bone->GetWorldMatrix(), shape.Sphere);
        // With NewBounds set, the first sphere replaces the old bound and the others are merged
        // into it. Without it the old bound is kept and can just grow.
        BSphere            = Flags.Has(DataFlag::NewBounds) ? sphere : Sphere::Merge(BSphere, sphere);
        Flags.Clear(DataFlag::NewBounds);
        isAny = true;
    };
    for (const SkelSphere& sphere : Spheres)
        add(sphere);
    for (const SkelPoint& point : Points) {
        if (std::find(std::begin(PlaceNames), std::end(PlaceNames), point.Id) == std::end(PlaceNames))
            add(point);
    }
    return isAny;
}

// ---- Places on bones ---------------------------------------------------------------------------------------

const SkelPoint* Skel_K::FindPoint(int& cursor, Name_K name) const
{
    return FindNext(Points, cursor, [name](const SkelPoint& point) { return point.Id == name; });
}

const SkelBox* Skel_K::FindBox(int& cursor, Name_K name) const
{
    return FindNext(Boxes, cursor, [name](const SkelBox& box) { return box.Id == name; });
}

const SkelPoint* Skel_K::FindPointByFlags(int& cursor, uint32_t anyOf, uint32_t noneOf) const
{
    // One flag of anyOf is enough, and one of noneOf rules a point out. With 6 and 8, flags 2
    // match and flags 10 don't. An anyOf of 0 finds nothing.
    return FindNext(Points, cursor, [=](const SkelPoint& point) { return (point.Flags & anyOf) && !(point.Flags & noneOf); });
}

const SkelBox* Skel_K::FindBoxByFlags(int& cursor, uint32_t anyOf, uint32_t noneOf) const
{
    return FindNext(Boxes, cursor, [=](const SkelBox& box) { return (box.Flags & anyOf) && !(box.Flags & noneOf); });
}

const SkelPoint* Skel_K::GetPointInfo(Name_K name, int bone) const
{
    return FindOnBone(Points, name, GetBone(bone));
}

const SkelBox* Skel_K::GetBoxInfo(Name_K name, int bone) const
{
    return FindOnBone(Boxes, name, GetBone(bone));
}

int Skel_K::FindObjectIndex(Name_K name) const
{
    // The index is one into Materials, and the name is compared with that of the material. Empty
    // links are passed over.
    const auto found = std::find_if(Materials.begin(), Materials.end(),
                                    [name](const LinkTo<Material_K>& material) { return material && material->GetNameId() == name; });
    return found != Materials.end() ? static_cast<int>(found - Materials.begin()) : -1;
}

// ---- Parts -------------------------------------------------------------------------------------------------

int Skel_K::FindPart(Name_K name) const
{
    const auto found =
        std::find_if(Parts.begin(), Parts.end(), [name](const LinkTo<ObjectDatas_K>& part) { return part && part->GetNameId() == name; });
    return found != Parts.end() ? static_cast<int>(found - Parts.begin()) : -1;
}

int Skel_K::FindPartOfBone(int bone) const
{
    // If several parts list the bone, the first of them is the answer.
    const auto found = std::find_if(PartBones.begin(), PartBones.end(), [bone](const DynArray_K<int16_t>& bones) {
        return std::find(bones.begin(), bones.end(), bone) != bones.end();
    });
    return found != PartBones.end() ? static_cast<int>(found - PartBones.begin()) : -1;
}

void Skel_K::AddPartBone(int bone, int part)
{
    // The part must be a valid index into PartBones. A negative bone, or one that is listed
    // already, changes nothing.
    DynArray_K<int16_t>& bones = PartBones[part];
    if (bone >= 0 && std::find(bones.begin(), bones.end(), bone) == bones.end())
        bones.Add(static_cast<int16_t>(bone));
}

void Skel_K::RefreshPartBones(int part)
{
    // There can be more parts than lists of bones; a part without a list has nothing to refresh.
    if (part >= PartBones.GetCount())
        return;
    for (const int16_t index : PartBones[part]) {
        // With NoQueries gone, the shapes on these bones answer rays and contacts again. Indices
        // without a bone are skipped.
        if (BoneNode_K* const bone = GetBone(index))
            bone->Flags.Clear(BoneFlag::NoQueries);
    }
}

bool Skel_K::HidePart(Name_K name, bool forced)
{
    const int index = FindPart(name);
    if (index < 0)
        return false;
    ObjectDatas_K&          part = *GetPart(index);
    const FlagSet<DataFlag> both{ DataFlag::Hidden, DataFlag::HiddenToo };
    // With force it ends here just when both flags are set, so a part that is merely Hidden still
    // gets HiddenToo. The result tells that the part exists, not that something changed.
    if (forced ? part.Flags.HasAll(both) : part.Flags.Has(both))
        return true;
    part.Flags.Set(forced ? both : DataFlag::Hidden);
    RefreshPartBones(index);
    return true;
}

bool Skel_K::ShowPart(Name_K name, bool forced)
{
    const int index = FindPart(name);
    if (index < 0)
        return false;
    ObjectDatas_K& part = *GetPart(index);
    // HiddenToo holds a part hidden against calls without force. A forced call clears Hidden but
    // leaves HiddenToo, which ResetParts takes away.
    if (part.Flags.Has(DataFlag::Hidden) && (forced || !part.Flags.Has(DataFlag::HiddenToo))) {
        part.Flags.Clear(DataFlag::Hidden);
        RefreshPartBones(index);
    }
    return true;
}

template <class Change>
int Skel_K::ChangeParts(std::string_view name, Change&& change)
{
    // Tries the plain name, then the same name with 01, 02 and so on; from 10 on no zero is added.
    // The first missing number ends the search: with ARM, ARM01, ARM02 and ARM04 the result is 3,
    // and ARM04 isn't reached. The change must return false for an unknown name, or the loop
    // wouldn't end.
    int count = change(K_NameCrc(name)) ? 1 : 0;
    for (int number = 1;; ++number, ++count) {
        const std::string numbered = std::string(name) + (number < 10 ? "0" : "") + std::to_string(number);
        if (!change(K_NameCrc(numbered)))
            return count;
    }
}

int Skel_K::HideParts(std::string_view name, bool forced)
{
    return ChangeParts(name, [&](Name_K part) { return HidePart(part, forced); });
}

int Skel_K::ShowParts(std::string_view name, bool forced)
{
    return ChangeParts(name, [&](Name_K part) { return ShowPart(part, forced); });
}

bool Skel_K::PutPartFlag(Name_K name, int viewport, bool on)
{
    ObjectDatas_K* const part = GetPart(FindPart(name));
    // FindPart gives -1 for an unknown name, so the part can be null here. The result tells
    // whether it exists.
    if (part)
        part->Flags.Put(K_HiddenInViewport(viewport), on);
    return part != nullptr;
}

bool Skel_K::IsPartHidden(Name_K name) const
{
    const ObjectDatas_K* const part = GetPart(FindPart(name));
    // Asks for the general flag alone: a part hidden in single viewports doesn't count, nor does
    // an unknown one.
    return part && part->Flags.Has(DataFlag::Hidden);
}

// ---- Morphs ------------------------------------------------------------------------------------------------

bool Skel_K::SetMorphWeight(int morph, float weight)
{
    // MorphIndex leads from the manager's number of a morph to its place in Morphs: if
    // MorphIndex[5] is 2, morph 5 has its weight in Morphs[2]. A negative entry means that this
    // skeleton doesn't have the morph.
    if (morph < 0 || morph >= MorphIndex.GetCount() || MorphIndex[morph] < 0)
        return false;
    Morphs[MorphIndex[morph]].Weight = weight;
    return true;
}

bool Skel_K::SetMorphWeightByName(Name_K name, float weight)
{
    return SetMorphWeight(gData.AnimationMgr->GetMorphNameIndex(name), weight);
}

SkelMorph Skel_K::GetMorphEntry(int morph) const
{
    // A morph that the skeleton lacks gives a default entry, so callers needn't check the index.
    return morph >= 0 && morph < MorphIndex.GetCount() && MorphIndex[morph] >= 0 ? Morphs[MorphIndex[morph]] : SkelMorph{};
}

void Skel_K::ClearMorphWeights()
{
    for (SkelMorph& morph : Morphs)
        morph.Weight = 0;
}

bool Skel_K::GetMorphWeights(const Points_K& mesh, ActiveMorphs& active) const
{
    active      = {};
    size_t used = 0;
    for (const Points_K::PointGroup& group : mesh.Groups) {
        const float weight = GetMorphEntry(group.ChannelIndex).Weight;
        // Groups without weight take no place in the list, which leaves more room for those that
        // have an effect.
        if (weight == 0.0f)
            continue;
        active.Targets[used] = group.NameId;
        active.Weights[used] = weight;
        // The list has a fixed size. Once it is full, the remaining groups of the mesh are left
        // out, whatever their weights.
        if (++used == active.Targets.size())
            break;
    }
    // True means that the mesh has morph groups, even if all weights are 0 and the list is empty.
    return !mesh.Groups.IsEmpty();
}
