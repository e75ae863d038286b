/*
 * Reads a skeleton and makes it ready for use in two steps. Load takes the data in stored order
 * and gives up on the rest when the bones don't form one tree. PostLoad1 then resolves links and
 * replaces names by the indices that the animation manager keeps for all skeletons. The first
 * skeleton of a resource leaves its pose with the manager, and later ones find it there. Each
 * index table is sized only after the names it needs are registered.
 */
#include "Animation/AnimationManager_K.h"
#include "Animation/Skel_K.h"
#include "Base/ReadCursor_K.h"
#include "Collision/ColShapes.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Geometry/LodData_K.h"

#include <algorithm>
#include <vector>

/// A bone in a file, behind the link to its object. What can be computed isn't read.
struct Skel_K::StoredBone {
    Quat     Rotation;
    Vec3f    Scale;
    uint32_t Flags;
    Vec3f    Position;
    uint32_t Unused[29];
    Mat4x4   WorldMatrix;
    int32_t  FirstSon, Parent, NextSibling, PrevSibling;  ///< place in the file; -1: none
    Name_K   Name;
};

namespace {

constexpr int MaxBones = 1024;  ///< walks through the tree take room on the stack for each level

/// Every son names its parent, and every sibling the one before it: then the bones hang together as trees.
bool AreLinksMutual(const BoneNode_K& bone)
{
    const BoneNode_K* const son  = bone.FirstSon;
    const BoneNode_K* const next = bone.NextSibling;
    // A first son may have no sibling before it, and a next sibling must share the parent. With
    // sons B and C of A, A leads to B, B back to A and on to C, and C back to B and A.
    return (!son || (son->Parent == &bone && !son->PrevSibling)) && (!next || (next->PrevSibling == &bone && next->Parent == bone.Parent));
}

/// The stored form of spheres and points: the shape, and the name of the bone that carries it.
template <class Shape>
void LoadShapes(ReadCursor_K& cursor, DynArray_K<Shape>& shapes, size_t storedSize)
{
    shapes.LoadCount(cursor, storedSize);
    // Only the bone's name is stored. Bone stays null until the bone table exists, which is why
    // PostLoad1 calls HangOnBones after indexing.
    for (Shape& shape : shapes) {
        K_ReadShape(cursor, shape);
        shape.BoneName = cursor.Read<Name_K>();
    }
}

}  // namespace

void Skel_K::Load(ReadCursor_K& cursor)
{
    ObjectDatas_K::Load(cursor);
    BSphere = cursor.Read<Vec4f>();
    if (!LoadBones(cursor)) {
        cursor.Fail();
        return;
    }
    Materials.Load(cursor);
    Parts.Load(cursor);

    PartBones.LoadCount(cursor, sizeof(uint32_t));
    for (DynArray_K<int16_t>& bones : PartBones) {
        bones.LoadCount(cursor, sizeof(Name_K));
        // The indices don't depend on this skeleton's own bones, so they can be looked up before
        // its bone table is built.
        for (int16_t& bone : bones)
            bone = static_cast<int16_t>(gData.AnimationMgr->GetBoneNameIndex(cursor.Read<Name_K>()));
    }
    Morphs.LoadCount(cursor, sizeof(Name_K));
    for (SkelMorph& morph : Morphs)
        morph = { cursor.Read<Name_K>(), 0 };

    LoadShapes(cursor, Spheres, 28);
    LoadShapes(cursor, Points, 28);
    LoadShapes(cursor, Boxes, 76);
}

/// False when the bones aren't one tree with the first bone as its root.
bool Skel_K::LoadBones(ReadCursor_K& cursor)
{
    // The struct is read in one piece, so its layout must match the file: 16 + 12 + 4 + 12 + 116 +
    // 64 + 16 + 4 bytes, without padding.
    static_assert(sizeof(StoredBone) == 244);
    const auto count = static_cast<int>(cursor.ReadCount(sizeof(Name_K) + sizeof(StoredBone)));
    if (count == 0 || count > MaxBones)
        return false;

    // Bones are read into a local block, so a failed load leaves Block as it was. It has its full
    // size from the start, because links may point to bones that come later.
    BoneBlock  block(count);
    bool       isSound = true;
    // With 3 bones, -1 gives null and 0 to 2 give a bone; 3 or -2 marks the whole block as broken,
    // and later links become null.
    const auto boneAt  = [&](int32_t index) {
        isSound = isSound && index >= -1 && index < count;
        return isSound && index >= 0 ? &block[index] : nullptr;
    };
    for (int i = 0; i < count; ++i) {
        BoneNode_K& bone = block[i];
        bone.Object.Load(cursor);
        const auto stored = cursor.Read<StoredBone>();
        bone.Rotation     = stored.Rotation;
        bone.Scale        = stored.Scale;
        bone.Flags        = FlagSet<BoneFlag>::FromWord(stored.Flags);
        bone.Position     = stored.Position;
        bone.Name         = stored.Name;
        bone.FirstSon     = boneAt(stored.FirstSon);
        bone.Parent       = boneAt(stored.Parent);
        bone.NextSibling  = boneAt(stored.NextSibling);
        bone.PrevSibling  = boneAt(stored.PrevSibling);
    }
    const BoneNode_K& root = block[0];
    isSound                = isSound && !root.Parent && !root.NextSibling && !root.PrevSibling;
    // This must come before CountTree: with mutual links and a root that nothing leads to, the
    // walk can't run in circles. The count then finds bones apart from the root, such as two that
    // name each other as parent and first son.
    for (int i = 0; isSound && i < count; ++i)
        isSound = AreLinksMutual(block[i]);
    if (!isSound || root.CountTree() != count)
        return false;
    // The links point into the block, so moving it must leave the bones at their addresses.
    Block = std::move(block);
    return true;
}

void Skel_K::PostLoad1()
{
    ObjectDatas_K::PostLoad1();
    for (LinkTo<ObjectDatas_K>& part : Parts) {
        part.Resolve(*this);
        // The slot is emptied but not removed, because part numbers also index PartBones.
        if (dynamic_cast<Skel_K*>(part.Get()) || dynamic_cast<LodData_K*>(part.Get()))
            part = {};  // a part has no parts, or there might be no end
    }
    for (int i = 0; i < Block.GetCount(); ++i)
        Block[i].Object.Resolve(*this);
    if (!GetRoot())
        return;

    GetRoot()->UpdateSubtree(false);
    AnimationManager_K& animations = *gData.AnimationMgr;
    SkelId                         = animations.AddSkel(gData.ClassMgr->GetNameId(GetHandle()));
    // Nodes are there already when another skeleton of this name was loaded before. Its count is
    // used again, even if more bone names are known by now, so that the tables of both agree in
    // size.
    if (const int known = animations.GetSkel(SkelId).SkelNodes.GetCount()) {
        IndexBones(known);
    } else {
        // The results aren't needed: the calls register the names, so that the count taken next
        // covers the highest index of this skeleton.
        for (int i = 0; i < Block.GetCount(); ++i)
            animations.GetBoneNameIndex(Block[i].Name);
        IndexBones(animations.GetBoneNameCount());
        BuildBindPose();
    }
    MarkSwingingBones();
    HangOnBones();
    IndexMaterials();
    IndexMorphs();
}

/// The pose in which the skeleton came, for all that share its name.
void Skel_K::BuildBindPose()
{
    const auto  originals = std::make_shared<BoneBlock>(Block.GetCount());
    BoneNode_K* cursor    = originals->GetRoot();
    GetRoot()->CloneTree(cursor, true);

    SkelEntry& entry = gData.AnimationMgr->GetSkel(SkelId);
    entry.SkelNodes.SetSize(Bones.GetCount());
    // Clones are entered by name, so their order in the block doesn't matter. The entry holds bare
    // pointers to them, which is why the block itself is handed over below.
    for (int i = 0; i < originals->GetCount(); ++i)
        entry.SkelNodes[gData.AnimationMgr->GetBoneNameIndex((*originals)[i].Name)] = &(*originals)[i];
    gData.AnimationMgr->SetSkelBones(SkelId, originals);
}

/// By their names, or by the text that is attached to them.
void Skel_K::MarkSwingingBones()
{
    for (int i = 0; i < Bones.GetCount(); ++i) {
        if (!Bones[i])
            continue;
        const bool        isNamed = i >= AnimationManager_K::FirstDynBone && i <= AnimationManager_K::LastDynBone;
        // Null when the bone carries no object or one of another type. Links must be resolved by
        // now.
        const auto* const text    = dynamic_cast<const UserDefine_K*>(Bones[i]->Object.Get());
        if (isNamed || (text && text->GetLine("DYNAMICON")))
            Bones[i]->Flags.Set({ BoneFlag::Swings, BoneFlag::SwingsNow });
    }
}

void Skel_K::IndexMaterials()
{
    AnimationManager_K&   names  = *gData.AnimationMgr;
    // The loaded list is set aside because Materials becomes a table by name index. A first pass
    // registers all names, and only then is the table's size known. Materials at indices 5 and 9
    // of 10 names fill two of 10 slots; links that don't resolve are dropped, and of two with the
    // same name the later one stays.
    LinkArray<Material_K> loaded = std::move(Materials);
    for (LinkTo<Material_K>& material : loaded) {
        material.Resolve(*this);
        if (material)
            names.GetNodeNameIndex(material->GetNameId());
    }
    Materials.Clear();
    Materials.SetSize(names.GetNodeNameCount());
    for (const LinkTo<Material_K>& material : loaded) {
        if (material)
            Materials[names.GetNodeNameIndex(material->GetNameId())] = material;
    }
}

void Skel_K::IndexMorphs()
{
    std::vector<int> indices;
    for (const SkelMorph& morph : Morphs)
        indices.push_back(gData.AnimationMgr->GetMorphNameIndex(morph.Name));
    MorphIndex.Clear();
    // Morphs with name indices 7 and 3 give a table of 8 entries: entry 7 holds 0, entry 3 holds
    // 1, the others -1. Without morphs there is no largest index to read, so the table stays
    // empty.
    MorphIndex.SetSize(indices.empty() ? 0 : *std::max_element(indices.begin(), indices.end()) + 1);
    std::fill(MorphIndex.begin(), MorphIndex.end(), int16_t{ -1 });
    for (size_t i = 0; i < indices.size(); ++i)
        MorphIndex[indices[i]] = static_cast<int16_t>(i);
}
