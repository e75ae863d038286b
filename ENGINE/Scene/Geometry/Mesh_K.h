#pragma once

#include "Collision/ColShapes.h"
#include "Collision/MeshCollisionTree.h"
#include "Rendering/Material_K.h"
#include "Scene/Geometry/Points_K.h"

/// Geometry made of triangles: ground, walls and things. Queries meet its simple shapes and its collision triangles,
/// unless its nodes are animated. What is drawn belongs to the renderer's own class.
class Mesh_K : public Points_K, public ColShapes {
public:
    /// A part of the mesh by its points.
    struct MeshIndexList {
        DynArray_K<uint16_t> Indices;
        uint32_t             NodeWord  = 0;  ///< of a mesh with animated nodes: number of the node's name
        uint32_t             ExtraWord = 0;  ///< stored, read by nothing
    };

    Mesh_K() : Points_K(GeometryType::Mesh) { Flags.Set({ ObjectFlag::Enabled, ObjectFlag::DefaultAgent }); }

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    void AfterReload() override;
    void ReleaseData() override;
    bool MarkUsed() override;

    /// How much of the mesh is seen from so far away: written to the context.
    void Prepare(DrawContext_K& context, ObjectDatas_K* datas) override;

    int GetNormalCount() const override { return Normals.GetCount(); }

    // ---- Collision. Nothing is met, not even a triangle, unless one of the mesh kinds is asked for. ----

    /// True as well when the record holds a hit from before.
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

    using Pair = std::array<uint32_t, 2>;

    DynArray_K<Vec3f>            Normals;
    DynArray_K<Vec2f>            TexCoords;
    DynArray_K<MeshIndexList>    IndexLists;
    DynArray_K<DynArray_K<Pair>> PairLists;  ///< stored, read by nothing
    LinkArray<Material_K>        Materials;
    MeshCollisionTree            CollisionTree;

    float  NearFade = 0;  ///< see FadeDistances
    float  FarCut   = 0;
    Record Reserved{};

private:
    bool IsIntangible(const ObjectDatas_K* datas, CollisionMask include) const;
};
