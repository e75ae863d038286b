#pragma once

#include "Collision/ColShapes.h"
#include "Resources/UserDefine_K.h"
#include "Scene/DistanceFade.h"
#include "Scene/Object_K.h"

#include <optional>

class LodData_K;

/// A character or a prop: one thing in several levels of detail, the first one for the nearest view, with simple
/// shapes of its own to collide with. The renderer's own class draws the level that was chosen.
class Lod_K : public Object_K, public ColShapes {
public:
    Lod_K() : Object_K(GeometryType::Lod) {}
    ~Lod_K() override;

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    /// Chooses the level and how much of the object is seen: written to the context.
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;

    /// Its levels are skins, moved by a skeleton.
    bool IsSkinned() const { return Flags.Has(ObjectFlag::Enabled); }

    // ---- Collision. Shapes first; a level of detail answers after them, or instead of them when bones are wanted. ----

    bool QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                  CollisionMask exclude) override;
    bool QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                     CollisionMask exclude) override;
    bool QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                         CollisionMask exclude) override;
    int  CollectBoxes(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<QueryBox>& boxes, CollisionMask include,
                      CollisionMask exclude) override;
    int  CollectSpheres(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<::QuerySphere>& spheres, CollisionMask include,
                        CollisionMask exclude) override;
    int  QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f& direction, float distance,
                          std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude) override;

    // ---- Shapes ------------------------------------------------------------------------------------------

    /// Which shapes are wanted: by name, or by their flags.
    struct ShapeFilter {
        Name_K   Id       = 0;  ///< 0: any
        uint32_t AnyOf    = ~0u;
        uint32_t Excluded = 0;
        bool     Takes(uint32_t flags, uint32_t id) const
        {
            return (Id == 0 || id == Id) && ((flags & AnyOf) || AnyOf == ~0u) && !(flags & Excluded);
        }
    };
    /// The first one from a place on; null when there is none. `at` goes on behind it.
    const ColSphere_K* NextSphere(int& at, const ShapeFilter& filter) const;
    const ColBox_K*    NextBox(int& at, const ShapeFilter& filter) const;
    int                CountSpheresByFlags(uint32_t anyOf, uint32_t excluded) const;
    int                CountBoxesByFlags(uint32_t anyOf, uint32_t excluded) const;

    /// A sphere that a bone carries.
    struct BoneSphere : ColSphere_K {
        int Bone = -1;  ///< -1: the object itself
    };
    /// In the world. False when the object has none.
    bool GetAttachedSphere(const Node_K& node, Vec4f& sphere) const;
    bool GetAttachedSphereLocal(const Node_K& node, Vec4f& sphere) const;  ///< in the node's space
    /// Matrix of the bone that carries it; null without one.
    const Mat4x4* GetAttachedBoneMatrix(const Node_K& node) const;

    /// From the skins in their pose, and the shapes.
    void UpdateBounds(ObjectDatas_K* datas) override;
    void InvalidateBounds(ObjectDatas_K* datas);  ///< the next UpdateBounds begins anew

    std::optional<BoneSphere> AttachedSphere;

    float NearFade      = 0;  ///< see FadeDistances
    float FarCut        = 0;
    float LevelDistance = 1;  ///< where the second level begins; each further one begins at twice the distance

    LinkArray<Object_K, 4> SubObjects;  ///< the levels
    LinkTo<Object_K>       Shadow;      ///< casts its shadow: a mesh or a skin of shadow volumes
    LinkTo<UserDefine_K>   UserDefine;  ///< what the agents of all its nodes are told

private:
    int ChooseLevel(const DrawContext_K& context, const ObjectDatas_K* datas) const;
    template <class Ask>
    bool AskFirstLevel(ObjectDatas_K* datas, Ask&& ask) const;
};
