#pragma once

#include "Base/DynArray_K.h"
#include "Collision/Aabb.h"
#include "Collision/CollisionMask.h"
#include "Collision/Vec3s.h"
#include "Resources/LinkTo.h"

#include <span>

class ContactList_K;
class Material_K;
struct CollisionHit_K;
struct ShapeHit_K;

/// The triangles of a mesh that things collide with, in a tree of boxes.
///
/// The boxes lie in the order in which a query visits them, each followed by those within it: a box that is missed
/// jumps over its own.
class MeshCollisionTree {
public:
    struct MeshCollisionTriangle {
        uint16_t Vertices[3];  ///< seen from the front they run clockwise on the screen
        uint16_t Material;     ///< of the mesh
    };

    /// What the triangles take their surface flags from.
    using Materials = std::span<const LinkTo<Material_K>>;

    /// Indices that lead nowhere, and boxes that lie within themselves, fail the cursor.
    void Load(ReadCursor_K& cursor, int materialCount);
    void Release();

    // In the mesh's space. The first two answer true when they found something nearer than `nearest`; `found` has
    // the surface flags then.
    bool QueryRay(const Segment& ray, Materials materials, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                  CollisionHit_K& found) const;
    bool QuerySphereCast(const Segment& cast, Materials materials, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                         CollisionHit_K& found) const;
    void QuerySphere(const Vec4f& sphere, Materials materials, CollisionMask include, CollisionMask exclude, ContactList_K& contacts) const;

    DynArray_K<MeshCollisionTriangle> Triangles;
    DynArray_K<Vec3s>                 Vertices;

private:
    struct MeshCollisionNode;

    struct Node {
        Vec3f    Min;
        int32_t  Next;  ///< behind all boxes within this one
        Vec3f    Max;
        uint16_t First;  ///< triangles; only the smallest boxes have some
        uint16_t Count;
    };

    bool AreTrianglesSound(int materialCount) const;
    bool Arrange(std::span<const MeshCollisionNode> stored);
    template <class MeetsBox, class Test>
    void Walk(Materials materials, CollisionMask include, CollisionMask exclude, MeetsBox&& meetsBox, Test&& test) const;

    DynArray_K<Node> Nodes;
};
