#pragma once

#include "Scene/Object_K.h"

/// A character's body: meshes whose points follow the bones of a skeleton. The skeleton is the skin's data, so each
/// node has its own; collision queries meet what hangs on its bones.
class Skin_K : public Object_K {
public:
    Skin_K() : Object_K(GeometryType::Skin) { Flags.Set(ObjectFlag::Enabled); }
    ~Skin_K() override;

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void ReleaseData() override;
    void AfterReload() override;
    bool MarkUsed() override;

    /// Grows the bounding spheres of the skin and its meshes around them as the skeleton stands now.
    void UpdateBounds(ObjectDatas_K* datas) override;
    /// The next UpdateBounds begins anew.
    void FlagPartsForLod(ObjectDatas_K* datas);

    bool QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                  CollisionMask exclude) override;
    bool QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                     CollisionMask exclude) override;

    /// How much of a point of a mesh a bone moves.
    struct Influence {
        uint32_t Point  = 0;
        float    Weight = 0;
    };
    struct PartInfluences {
        int                   Part = 0;
        DynArray_K<Influence> Points;
    };
    struct BoneEntry {
        int                        Bone = 0;  ///< index of its name
        DynArray_K<PartInfluences> Parts;
    };

    LinkArray<Object_K>   Parts;  ///< the meshes
    DynArray_K<BoneEntry> BoneEntries;

private:
    void LoadBoneEntries(ReadCursor_K& cursor);
};
