#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <vector>

class BaseObject_K;
class Material_K;
class Node_K;
class World_K;

// What the managers of a level's things ask of its scene.

/// The root and all nodes below it: each row of brothers first, then the sons of the last of them.
std::vector<Node_K*> GetTree(Node_K& root);
/// False for null.
bool IsInTree(const Node_K* node, const Node_K& root);

/// False without a world.
bool IsSceneryBetween(World_K* world, const Vec3f& from, const Vec3f& to);

/// For what is drawn as loose strips. Answers the material, which may be null.
Material_K* MakeTwoSided(Material_K* material);

/// What a thing of the level is drawn with: a material, or an animation that changes one. The thing finds it by its name,
/// and as nothing else may keep it, the thing must.
class OwnMaterial {
public:
    OwnMaterial() = default;
    explicit OwnMaterial(Name_K name);

    Material_K* Get() const;  ///< null: there is none of that name
    void        MarkUsed() const;

private:
    HandleTo<BaseObject_K> Found;
    HandleTo<Material_K>   Material;
};
