/*
 * Resolves fonts and backgrounds by hashed name in the system data, then unwraps an animated
 * material to the one it holds.
 */
#include "Pages/Menu2D_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/SystemDatas_K.h"

int Menu2D_K::FindFont(const std::string& name) const
{
    const int index = gData.SystemDatas->GetFontIndex(K_NameCrc(name));
    // The negative index is still returned, so callers must accept it as "no font".
    if (index < 0)
        Console_K::PrintError("Making font %s", name.c_str());
    return index;
}

Handle_K Menu2D_K::FindBackground(Name_K name) const
{
    return gData.SystemDatas->FindMaterial(name);
}

Material_K* Menu2D_K::GetBackgroundMaterial() const
{
    BaseObject_K* const object = Background.GetObject();
    if (const auto* anim = dynamic_cast<const MaterialAnim_K*>(object))
        return anim->Material.Get();
    return dynamic_cast<Material_K*>(object);
}
