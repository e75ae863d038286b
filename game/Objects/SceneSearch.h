#pragma once

#include "Base/Maths_K.h"

#include <vector>

class Node_K;
class World_K;

// What the managers of a level's things ask of its scene.

/// The root and all nodes below it: each row of brothers first, then the sons of the last of them.
std::vector<Node_K*> GetTree(Node_K& root);
/// False for null.
bool IsInTree(const Node_K* node, const Node_K& root);

/// False without a world.
bool IsSceneryBetween(World_K* world, const Vec3f& from, const Vec3f& to);
