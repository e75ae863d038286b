/*
 * Gathers the boxes, spheres and triangles of scene nodes that touch a sphere. Each Collect
 * appends one node's primitives to the three lists, so they mix the nodes of several calls until
 * Clear empties them.
 */
#include "Physics/WorldPrimitives.h"

#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

namespace {

constexpr uint32_t LetsBodiesPass = 0x800;  ///< a surface flag: these faces are there for creatures only

}  // namespace

void WorldPrimitives::Clear()
{
    Boxes.Clear(true);
    Spheres.Clear(true);
    Faces.Clear(true);
}

void WorldPrimitives::Collect(Node_K& node, const Vec4f& sphere, bool marked)
{
    constexpr CollisionMask boxes{ SurfaceFlag::Solid, HitKind::MeshBox | HitKind::LodBox };
    constexpr CollisionMask spheres{ SurfaceFlag::Solid, HitKind::MeshSphere | HitKind::LodSphere };
    constexpr CollisionMask water{ SurfaceFlag::Water, 0 };
    constexpr CollisionMask waterOrOpen{ SurfaceFlag::Water | LetsBodiesPass, 0 };

    // The collector returns how many entries it has appended, so only that tail is stamped and
    // earlier nodes keep theirs. Flags is overwritten, not merged: afterwards it holds Marked or
    // 0.
    const auto claim = [&](auto& list, int added) {
        for (auto& primitive : std::span(list).last(static_cast<size_t>(added))) {
            primitive.Node  = &node;
            primitive.Flags = marked ? Marked : 0;
        }
    };
    claim(Boxes, node.Object->CollectBoxes(node, node.ObjectDatas, sphere, Boxes, boxes, water));
    claim(Spheres, node.Object->CollectSpheres(node, node.ObjectDatas, sphere, Spheres, spheres, water));
    claim(Faces, node.Object->CollectTriangles(node, node.ObjectDatas, sphere, Faces, spheres, waterOrOpen));
}
