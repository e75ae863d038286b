/*
 * Finds the triangles of a mesh that a ray, a moving sphere or a sphere at rest meets, through a
 * tree of boxes. Load checks the stored indices and lets Arrange lay the boxes out in the order of
 * a depth-first walk, so that Walk needs neither a stack nor checks of its own. The three queries
 * share Walk and differ in the box test and the triangle test that they hand to it.
 */
#include "Collision/MeshCollisionTree.h"

#include "Collision/ColShapes.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/HitKind.h"
#include "Collision/Primitives.h"
#include "Collision/SphereCasts.h"
#include "Collision/SphereContacts.h"
#include "Rendering/Material_K.h"

#include <algorithm>
#include <vector>

// A box as it is stored. The order and size of the fields are fixed by the data: 12 + 2 + 2 + 12 +
// 2 + 2 = 32 bytes.
struct MeshCollisionTree::MeshCollisionNode {
    Vec3f    Min;
    uint16_t Right, Left;  ///< boxes within, counted from 1; both 0: the box has triangles
    Vec3f    Max;
    uint16_t First, Count;
};

void MeshCollisionTree::Load(ReadCursor_K& cursor, int materialCount)
{
    static_assert(sizeof(MeshCollisionTriangle) == 8 && sizeof(MeshCollisionNode) == 32 && sizeof(Vec3s) == 6);
    DynArray_K<MeshCollisionNode> stored;
    Triangles.Load(cursor);
    stored.Load(cursor);
    Vertices.Load(cursor);
    // Needs all three arrays: triangles are checked against the vertices, and boxes against the
    // triangles.
    if (!AreTrianglesSound(materialCount) || !Arrange(stored))
        cursor.Fail();
}

void MeshCollisionTree::Release()
{
    Triangles.Clear();
    Vertices.Clear();
    Nodes.Clear();
}

// Walk uses these indices unchecked, so the materials given to a query must be at least
// `materialCount` in number.
bool MeshCollisionTree::AreTrianglesSound(int materialCount) const
{
    return std::all_of(Triangles.begin(), Triangles.end(), [&](const MeshCollisionTriangle& triangle) {
        return triangle.Material < materialCount
            && std::ranges::all_of(triangle.Vertices, [&](int vertex) { return vertex < Vertices.GetCount(); });
    });
}

// Places each box before those within it, and sets Next to the place after its whole subtree. A
// root with Left 2 and Right 3 goes to place 0, its right box to 1 and its left to 2; their Next
// values are 3, 2 and 3.
bool MeshCollisionTree::Arrange(std::span<const MeshCollisionNode> stored)
{
    Nodes.Clear();
    if (stored.empty())
        return true;
    Nodes.SetSize(static_cast<int>(stored.size()));
    int count = 0;

    std::vector<bool> isPlaced(stored.size());
    std::vector<int>  open{ 0 };  // stored boxes still to be placed, and ~place of those that end here
    while (!open.empty()) {
        const int next = open.back();
        open.pop_back();
        if (next < 0) {
            // Everything within the box is placed by now, so `count` is the first place after it.
            Nodes[~next].Next = count;
            continue;
        }
        // A box reached twice means a loop or a shared branch. Refusing it ends the loop and keeps
        // `count` within Nodes.
        if (next >= static_cast<int>(stored.size()) || isPlaced[next])
            return false;
        isPlaced[next] = true;

        const MeshCollisionNode& node   = stored[next];
        const bool               isLeaf = node.Left == 0 && node.Right == 0;
        // An inner box needs both children: a 0 would be pushed as -1, which is ~0 and would be
        // taken for the end of place 0. The sum is made in int, so two 16-bit values can't wrap.
        if (isLeaf ? node.First + node.Count > Triangles.GetCount() : node.Left == 0 || node.Right == 0)
            return false;
        // A count of 0 lets Walk treat inner boxes like leaves, whatever First holds.
        Nodes[count] = { node.Min, 0, node.Max, node.First, isLeaf ? node.Count : uint16_t{ 0 } };
        open.push_back(~count++);
        if (!isLeaf) {
            open.push_back(node.Left - 1);
            open.push_back(node.Right - 1);
        }
    }
    // Boxes that the root doesn't lead to are dropped.
    Nodes.SetSize(count);
    return true;
}

// A missed box is left through Next with all that it contains; a met one is entered by going one
// place on. Next is always greater than the box's own place, so the walk ends.
template <class MeetsBox, class Test>
void MeshCollisionTree::Walk(Materials materials, CollisionMask include, CollisionMask exclude, MeetsBox&& meetsBox, Test&& test) const
{
    int      material = -1;
    uint32_t flags    = 0;
    for (int i = 0; i < Nodes.GetCount();) {
        const Node& node = Nodes[i];
        if (!meetsBox(Aabb{ node.Min, node.Max })) {
            i = node.Next;
            continue;
        }
        ++i;
        for (int t = node.First; t < node.First + node.Count; ++t) {
            const MeshCollisionTriangle& triangle = Triangles[t];
            // The flags are looked up again only when the material changes; -1 at the start forces
            // the first lookup.
            if (triangle.Material != material) {
                material = triangle.Material;
                flags    = Material_K::GetCollisionWord(materials[material].Get());
            }
            if (K_TakesSurface(flags, include, exclude))
                test(Vertices[triangle.Vertices[0]].ToVec3(), Vertices[triangle.Vertices[1]].ToVec3(),
                     Vertices[triangle.Vertices[2]].ToVec3(), flags);
        }
    }
}

bool MeshCollisionTree::QueryRay(const Segment& ray, Materials materials, CollisionMask include, CollisionMask exclude, ShapeHit_K& nearest,
                                 CollisionHit_K& found) const
{
    bool answer = false;
    Walk(
        materials, include, exclude, [&](const Aabb& box) { return box.IntersectsSegment(ray); },
        [&](const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, uint32_t flags) {
            if (!K_RayTriangle(ray, v0, v1, v2, nearest))
                return;
            // Runs again for each later triangle that is accepted, so the last one stays.
            // Triangles get no index, and the point, normal and distance in `found` are not set
            // here.
            found.TakePrimitive(-1, flags, HitKind::Triangle);
            answer = true;
        });
    return answer;
}

bool MeshCollisionTree::QuerySphereCast(const Segment& cast, Materials materials, CollisionMask include, CollisionMask exclude,
                                        ShapeHit_K& nearest, CollisionHit_K& found) const
{
    bool answer = false;
    Walk(
        materials, include, exclude, [&](const Aabb& box) { return box.IntersectsFatSegment(cast); },
        [&](const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, uint32_t flags) {
            if (!K_CastSphereTriangle(cast, v0, v1, v2, nearest))
                return;
            found.TakePrimitive(-1, flags, HitKind::Triangle);
            answer = true;
        });
    return answer;
}

void MeshCollisionTree::QuerySphere(const Vec4f& sphere, Materials materials, CollisionMask include, CollisionMask exclude,
                                    ContactList_K& contacts) const
{
    // Unlike the other two, this keeps no nearest hit: each triangle is tested for itself. The
    // contacts are in the mesh's space until ContactList_K::ToWorld converts them, for which the
    // caller needs the count from before.
    Walk(
        materials, include, exclude, [&](const Aabb& box) { return box.IntersectsSphere(sphere); },
        [&](const Vec3f& v0, const Vec3f& v1, const Vec3f& v2, uint32_t flags) {
            K_SphereTriangleContact(sphere, v0, v1, v2, contacts, flags, HitKind::Triangle);
        });
}
