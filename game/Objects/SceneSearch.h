#pragma once

#include "Base/Maths_K.h"

#include <vector>

class Material_K;
class Node_K;
class World_K;

// What the managers of a level's things ask of its scene.

/// All nodes below the root: each row of brothers first, then the sons of the last of them.
std::vector<Node_K*> GetNodesBelow(const Node_K* root);

/// False without a world.
bool IsSceneryBetween(World_K* world, const Vec3f& from, const Vec3f& to);

/// For what is drawn as loose strips. Answers the material, which may be null.
Material_K* MakeTwoSided(Material_K* material);
