/*
 * Keeps two lists of material animations: those it knows, for searching by name, and those it
 * advances each update. An animation enters through RegisterMaterialAnim and leaves both lists in
 * Flush. A separate table maps material types to functions that make companion objects, and
 * Material_K asks it through CreateTypeObject.
 */
#include "Rendering/MaterialManager_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/WaterHeightMap_K.h"

#include <algorithm>

namespace {

using AnimList = DynArray_K<HandleTo<MaterialAnim_K>>;

// Moves the marked ones to the front in their old order, then cuts off the rest.
void KeepMarked(AnimList& list)
{
    const auto isUnmarked = [](HandleTo<MaterialAnim_K> anim) { return gData.ClassMgr->GetHandleState(anim) == HandleRec_K::Mark::None; };
    const auto end        = std::remove_if(list.begin(), list.end(), isUnmarked);
    list.SetSize(static_cast<int>(end - list.begin()), true);
}

}  // namespace

MaterialManager_K::MaterialManager_K()
{
    // These three types share one kind of companion; a later RegisterType for them changes
    // nothing.
    for (const int wavy : { 5, int{ MaterialType::Water }, int{ MaterialType::Heat } })
        RegisterType(wavy, []() -> MaterialUser_K* { return new WaterHeightMap_K; });
}

void MaterialManager_K::RegisterMaterialAnim(HandleTo<MaterialAnim_K> anim)
{
    // A null handle or a second registration is ignored, so no animation is advanced twice in one
    // update.
    if (!anim || std::find(Anims.begin(), Anims.end(), anim) != Anims.end())
        return;
    Anims.Add(anim);
    // The flag is read only here; changing it later doesn't move the animation in or out of
    // Running.
    if (!anim->Flags.Has(MaterialAnimFlag::NotUpdated))
        Running.Add(anim);
}

Handle_K MaterialManager_K::FindMaterial(Name_K name) const
{
    const auto found = std::find_if(Anims.begin(), Anims.end(), [name](HandleTo<MaterialAnim_K> handle) {
        const MaterialAnim_K* anim = handle.Get();
        // A handle whose object is gone is passed over.
        return anim && anim->GetNameId() == name;
    });
    return found != Anims.end() ? Handle_K(*found) : Handle_K();
}

void MaterialManager_K::UpdateMaterialAnims(float dt)
{
    if (Paused)
        return;
    for (HandleTo<MaterialAnim_K> handle : Running)
        if (MaterialAnim_K* anim = handle.Get())
            anim->Advance(dt);
}

void MaterialManager_K::ResetMaterialAnims()
{
    // Works while Paused too, and leaves animations outside Running as they are.
    for (HandleTo<MaterialAnim_K> handle : Running)
        if (MaterialAnim_K* anim = handle.Get())
            anim->Restart();
}

void MaterialManager_K::Flush()
{
    // Outside a mark pass the handles would carry no marks and the lists would be emptied.
    KeepMarked(Anims);
    KeepMarked(Running);
}

void MaterialManager_K::RegisterType(int materialType, CompanionMaker maker)
{
    const bool known = std::any_of(Types.begin(), Types.end(), [&](const TypeMaker& row) { return row.Type == materialType; });
    if (!known)
        Types.Add({ materialType, maker });
}

// The caller owns the new object; Material_K keeps it in a unique_ptr.
MaterialUser_K* MaterialManager_K::CreateTypeObject(int materialType) const
{
    const auto row = std::find_if(Types.begin(), Types.end(), [&](const TypeMaker& t) { return t.Type == materialType; });
    return row == Types.end() ? nullptr : row->Make();
}
