#pragma once

#include "Animation/BoneNode_K.h"
#include "Collision/ColBox_K.h"
#include "Collision/ColSphere_K.h"
#include "Collision/CollisionMask.h"
#include "Rendering/Material_K.h"
#include "Scene/ObjectDatas_K.h"

#include <array>
#include <string_view>

class ContactList_K;
class Points_K;

/// A sphere or a named place that a bone carries. Shapes lie in the bone's space.
struct SkelSphere : ColSphere_K {
    Name_K      BoneName = 0;
    BoneNode_K* Bone     = nullptr;  ///< null: the skeleton has no such bone
};
using SkelPoint = SkelSphere;

struct SkelBox : ColBox_K {
    Name_K      BoneName = 0;
    BoneNode_K* Bone     = nullptr;
};

struct SkelMorph {
    Name_K Name   = 0;
    float  Weight = 0;
};

/// The morph targets at work in one mesh. Those that aren't used have weight 0.
struct ActiveMorphs {
    std::array<Name_K, 4> Targets{};
    std::array<float, 4>  Weights{};
};

/// What moves a character: a tree of bones, and what hangs on them. It is the data of a skin; each node has its own.
///
/// Bones are known by index. The index belongs to the bone's name and is the same in all skeletons and animations
/// (AnimationManager_K::GetBoneNameIndex); a skeleton that lacks a bone has null there. All skeletons of one
/// resource share the pose in which they were made.
class Skel_K : public ObjectDatas_K {
public:
    Skel_K() = default;
    ~Skel_K() override;

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;

    // ---- Bones -----------------------------------------------------------------------------------

    int         GetBoneCount() const { return Bones.GetCount(); }  ///< indices, bones or not
    BoneNode_K* GetBone(int bone) const { return bone >= 0 && bone < Bones.GetCount() ? Bones[bone] : nullptr; }
    int         GetBoneIndex(const BoneNode_K* bone) const;
    BoneNode_K* FindBone(Name_K name) const { return GetBone(FindBoneIndex(name)); }
    int         FindBoneIndex(Name_K name) const;
    BoneNode_K* GetRoot() const { return Block.GetRoot(); }
    /// One more bone above all sons of another one. False when that isn't there or has no sons.
    /// Bones get new addresses: whoever keeps some asks again when the block has another number.
    bool InsertBone(Name_K name, Name_K parent);
    int  GetBlockNumber() const { return BlockNumber; }

    const Mat4x4* GetBoneMatrix(int bone) const override;
    bool          GetBoneWorldMatrix(int bone, Mat4x4* matrix) const override;
    bool          GetBoneWorldRotation(int bone, Quat* rotation) const override;

    // ---- Pose ------------------------------------------------------------------------------------

    /// World matrices of all bones below the root, after local values were changed.
    void UpdateBoneMatrices();
    /// The bone as it was made.
    BoneNode_K* GetOriginalNode(int bone) const;
    void        ResetBonesToBind();
    bool        ResetBoneToBind(int bone);
    /// Bones, morphs and forced parts. What was hidden stays hidden.
    void ResetPose();
    void ResetParts();
    /// From what the bones carry. False when that is nothing.
    bool ComputeBound();

    // ---- Places on bones. A search goes on behind what the last one found. ------------------------

    const SkelPoint* FindPoint(int& cursor, Name_K name) const;
    const SkelBox*   FindBox(int& cursor, Name_K name) const;
    const SkelPoint* FindPointByFlags(int& cursor, uint32_t anyOf, uint32_t noneOf) const;
    const SkelBox*   FindBoxByFlags(int& cursor, uint32_t anyOf, uint32_t noneOf) const;
    // The first one on that bone.
    const SkelPoint* GetPointInfo(Name_K name, int bone) const;
    const SkelBox*   GetBoxInfo(Name_K name, int bone) const;

    // ---- Materials, by the index of their name (AnimationManager_K::GetNodeNameIndex) --------------

    Material_K* GetMaterial(int node) const { return node >= 0 && node < Materials.GetCount() ? Materials[node].Get() : nullptr; }
    Material_K* FindObject(Name_K name) const { return GetMaterial(FindObjectIndex(name)); }
    Material_K* FindObjectByText(std::string_view name) const { return FindObject(K_NameCrc(name)); }
    int         FindObjectIndex(Name_K name) const;

    // ---- Parts: the data of the skin's meshes, each with the bones that it uses. A part can be hidden; one that is
    // hidden by force stays so until the pose is reset. ----

    int                        GetPartCount() const { return Parts.GetCount(); }
    ObjectDatas_K*             GetPart(int part) const { return part >= 0 && part < Parts.GetCount() ? Parts[part].Get() : nullptr; }
    int                        FindPart(Name_K name) const;
    const DynArray_K<int16_t>& GetPartBones(int part) const { return PartBones[part]; }
    int                        FindPartOfBone(int bone) const;  ///< -1: none
    void                       AddPartBone(int bone, int part);
    void                       RefreshPartBones(int part);  ///< queries find them again
    // False when there is no such part.
    bool HidePart(Name_K name, bool forced);
    bool ShowPart(Name_K name, bool forced);
    bool SetPartFlag(Name_K name, int viewport) { return PutPartFlag(name, viewport, true); }  ///< hides it in one viewport, 0 to 3
    bool ClearPartFlag(Name_K name, int viewport) { return PutPartFlag(name, viewport, false); }
    bool IsPartHidden(Name_K name) const;
    // The part of that name, and NAME01, NAME02 ... as far as they go. How many there are.
    int HideParts(std::string_view name, bool forced);
    int ShowParts(std::string_view name, bool forced);

    // ---- Morphs, by the index of their name (AnimationManager_K::GetMorphNameIndex) ------------------

    bool      SetMorphWeight(int morph, float weight);
    bool      SetMorphWeightByName(Name_K name, float weight);
    SkelMorph GetMorphEntry(int morph) const;  ///< an empty one when the skeleton lacks it
    void      ClearMorphWeights();
    /// The first four of a mesh's targets that are driven. False when the mesh has no targets.
    bool GetMorphWeights(const Points_K& mesh, ActiveMorphs& active) const;

    // ---- Collision, for the skin of a node. Kinds: HitKind::BoneBox, BonePoint, BoneSphere. -----------

    bool RayQuery(Node_K& node, const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    bool ContactQuery(Node_K& node, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask exclude);

    Vec4f BSphere{ 0, 0, 0, 1 };  ///< of the posed skeleton, in object space
    int   SkelId = -1;            ///< of the shared pose, in the animation manager

    DynArray_K<SkelSphere> Spheres;
    DynArray_K<SkelPoint>  Points;
    DynArray_K<SkelBox>    Boxes;
    LinkArray<Material_K>  Materials;

private:
    struct StoredBone;

    bool LoadBones(ReadCursor_K& cursor);
    void BuildBindPose();
    void IndexBones(int count);
    void MarkSwingingBones();
    void IndexMaterials();
    void IndexMorphs();
    void CopyBones(const Skel_K& source);
    void HangOnBones();
    bool PutPartFlag(Name_K name, int viewport, bool on);
    template <class Change>
    static int ChangeParts(std::string_view name, Change&& change);
    template <class Visitor>
    void VisitShapes(CollisionMask include, CollisionMask exclude, Visitor&& visit) const;

    BoneBlock                       Block;
    int                             BlockNumber = 0;
    DynArray_K<BoneNode_K*>         Bones;  ///< by bone-name index
    LinkArray<ObjectDatas_K>        Parts;
    DynArray_K<DynArray_K<int16_t>> PartBones;
    DynArray_K<SkelMorph>           Morphs;
    DynArray_K<int16_t>             MorphIndex;  ///< by morph-name index; -1: not in this skeleton
};
