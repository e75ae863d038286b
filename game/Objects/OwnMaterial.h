#pragma once

#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

class BaseObject_K;
class Material_K;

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
