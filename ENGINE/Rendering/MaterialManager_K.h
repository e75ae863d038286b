#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

class MaterialAnim_K;
class MaterialUser_K;

/// Knows every material animation and advances those that run by themselves. It also makes the companion
/// objects that some types of material need, such as the waves of water.
class MaterialManager_K : public EngineAllocated {
public:
    using CompanionMaker = MaterialUser_K* (*)();

    MaterialManager_K();

    void RegisterMaterialAnim(HandleTo<MaterialAnim_K> anim);
    /// The first animation of that name, or the null handle.
    Handle_K FindMaterial(Name_K name) const;
    void     UpdateMaterialAnims(float dt);
    void     ResetMaterialAnims();
    /// In a handle check's mark pass: forgets the animations that nobody has marked.
    void Flush();

    /// The first maker of a type stays.
    void            RegisterType(int materialType, CompanionMaker maker);
    MaterialUser_K* CreateTypeObject(int materialType) const;  ///< null for a type that needs none

    bool Paused = false;

private:
    struct TypeMaker {
        int            Type;
        CompanionMaker Make;
    };

    DynArray_K<HandleTo<MaterialAnim_K>> Anims;
    DynArray_K<HandleTo<MaterialAnim_K>> Running;  ///< those that run by themselves
    DynArray_K<TypeMaker, 16>            Types;
};
