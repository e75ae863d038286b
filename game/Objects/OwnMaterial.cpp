/*
 * Looks one name up twice, for whatever object carries it and for the material to draw with, which
 * is made two-sided; only the first is marked as used.
 */
#include "Objects/OwnMaterial.h"

#include "Kernel/Globals_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/SystemDatas_K.h"

Material_K* MakeTwoSided(Material_K* material)
{
    if (material) {
        material->Flags.Set(MaterialFlag::TwoSided);
        material->UpdateRenderFlags();
    }
    return material;
}

OwnMaterial::OwnMaterial(Name_K name)
    : Found(gData.SystemDatas->FindMaterial(name)), Material(MakeTwoSided(gData.SystemDatas->GetMaterial(name)))
{
}

Material_K* OwnMaterial::Get() const
{
    return Material.Get();
}

void OwnMaterial::MarkUsed() const
{
    if (BaseObject_K* const found = Found.Get())
        found->MarkUsed();
}
