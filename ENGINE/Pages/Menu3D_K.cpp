/*
 * Maps two fixed font names to indices 1 and 0, and finds the background as a game object whose
 * drawn object is linked to a material.
 */
#include "Pages/Menu3D_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

int Menu3D_K::FindFont(const std::string& name) const
{
    if (name == "FONT_BIG")
        return 1;
    // An unknown name prints an error but falls back to font 0, so the result is usable as an
    // index.
    if (name != "FONT_SMALL")
        Console_K::PrintError("Unable to find font %s", name.c_str());
    return 0;
}

Handle_K Menu3D_K::FindBackground(Name_K name) const
{
    return gData.SystemDatas->FindGameObj(name);
}

Material_K* Menu3D_K::GetBackgroundMaterial() const
{
    const auto* const node = dynamic_cast<const Node_K*>(Background.GetObject());
    if (!node || !node->Object)
        return nullptr;
    for (const Handle_K link : node->Object->Links)  // drawn objects are linked to their materials
        if (auto* material = dynamic_cast<Material_K*>(link.GetObject()))
            return material;
    return nullptr;
}
