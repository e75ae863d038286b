/*
 * Answers questions about the scene: which nodes hang below a root, whether a node is one of them,
 * and whether solid scenery blocks a line.
 */
#include "Objects/SceneSearch.h"

#include "Collision/CollisionHit_K.h"
#include "Scene/World_K.h"

std::vector<Node_K*> GetTree(Node_K& root)
{
    // A root without sons puts a null here, at which the inner loop ends at once. The root's own
    // brothers aren't visited.
    std::vector<Node_K*> nodes{ &root }, rows{ root.FirstSon };
    while (!rows.empty()) {
        Node_K* const first = rows.back();
        rows.pop_back();
        for (Node_K* node = first; node; node = node->NextBrother) {
            nodes.push_back(node);
            if (node->FirstSon)
                rows.push_back(node->FirstSon);
        }
    }
    return nodes;
}

bool IsInTree(const Node_K* node, const Node_K& root)
{
    return node && (node == &root || node->HasAncestor(root));
}

bool IsSceneryBetween(World_K* world, const Vec3f& from, const Vec3f& to)
{
    Segment ray;
    ray.Set(from, to);
    CollisionHit_K hit;
    return world && world->QueryRay(ray, hit, { SurfaceFlag::Solid, HitKind::Scenery }, {});
}
