// The console commands that load and unload libraries.

#include "Kernel/ClassManager_K.h"
#include "Kernel/CommandRow.h"
#include "Rendering/Fonts_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/MaterialObj_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/GameObj_K.h"

#include <algorithm>
#include <string>

// What tells one kind of library from another, so that a single Load and a single Remove serve
// them all. List is a member pointer because the descriptions are constants, while the list itself
// is reached through gData.SystemDatas when a command runs.
struct SystemDatas_K::LibraryKind {
    Library SystemDatas_K::*List;
    const char*             Ending;  ///< of the library's path
    bool (*IsOfClass)(const BaseObject_K&);
    const char* LoadedTwice;  ///< what is printed; null: nothing
    bool        MayLoadTwice;
    const char* NotFound;

    /// The path of the library that the line names; empty, and a printed line, when it doesn't name one.
    std::string GetPath() const
    {
        // Text 1 is the library's name: "HERO" becomes "DB:>HERO.TGAMEOBJ" for an object library.
        if (gData.Cons->GetCount() == 2)
            return "DB:>" + gData.Cons->GetText(1) + Ending;
        Console_K::PrintError("Invalid Parameter");
        return {};
    }

    bool Load() const
    {
        const std::string path = GetPath();
        // GetPath has already printed the error, so the command ends here without a second message
        // and without touching a list.
        if (path.empty())
            return true;
        const Handle_K      handle  = gData.ClassMgr->FindResource(ClassManager_K::GetNameId(path));
        const BaseObject_K* library = handle.GetObject();
        // The class is checked before the handle is stored, because the searches in SystemDatas_K
        // later use static_cast on the entries.
        if (!library || !IsOfClass(*library))
            return false;

        Library& list = gData.SystemDatas->*List;
        if (std::find(list.begin(), list.end(), handle) == list.end()) {
            list.Add(handle);
            return true;
        }
        if (LoadedTwice)
            Console_K::PrintError("%s : %s", LoadedTwice, path.c_str());
        // A repeated load adds no second entry. Only the result differs: cut-scenes give false
        // here, the other kinds true.
        return MayLoadTwice;
    }

    bool Remove() const
    {
        const std::string path = GetPath();
        if (path.empty())
            return true;
        Library&     list  = gData.SystemDatas->*List;
        const Name_K name  = ClassManager_K::GetNameId(path);
        // Unlike Load, this doesn't look the resource up. It compares the name of each stored
        // handle with the name made from the path.
        const auto   found = std::find_if(list.begin(), list.end(), [name](Handle_K h) { return gData.ClassMgr->GetNameId(h) == name; });
        if (found == list.end()) {
            Console_K::PrintError("%s not found : %s", NotFound, path.c_str());
            return false;
        }
        list.Remove(static_cast<int>(found - list.begin()));
        return true;
    }
};

namespace {

template <class T>
bool Is(const BaseObject_K& object)
{
    return dynamic_cast<const T*>(&object) != nullptr;
}

}  // namespace

void SystemDatas_K::RegisterCommands()
{
    // Static storage lets the lambdas below use these descriptions without a capture; an ordinary
    // local would have to be captured to call Load on it.
    static constexpr LibraryKind objects{ &SystemDatas_K::ObjectLibs, ".TGAMEOBJ", &Is<GameObj_K>,
                                          "LoadObjects already done", true,        "RemoveObjects" };
    static constexpr LibraryKind materials{
        &SystemDatas_K::MaterialLibs, ".TBITMAP", &Is<MaterialObj_K>, nullptr, true, "RemoveMaterialLib"
    };
    static constexpr LibraryKind fonts{ &SystemDatas_K::Fonts, ".TFONT", &Is<Fonts_K>, "LoadFont already done", true, "RemoveFont" };
    static constexpr LibraryKind cutScenes{ &SystemDatas_K::SysRtcs,   "_RTC.TRTC", &Is<ResourceObject_K>,
                                            "LoadSysRtc already done", false,       "RemoveSysRtc" };

    // LoadMaterialLib goes on to FindShadow whenever Load gives true, since a new library may
    // bring the animation that holds the shadow material.
    constexpr CommandRow commands[] = {
        { "LoadObjectLib", [] { return objects.Load(); } },
        { "RemoveObjectLib", [] { return objects.Remove(); } },
        { "LoadMaterialLib", [] { return materials.Load() && gData.SystemDatas->FindShadow(); } },
        { "RemoveMaterialLib", [] { return materials.Remove(); } },
        { "LoadFOnt", [] { return fonts.Load(); } },
        { "RemoveFOnt", [] { return fonts.Remove(); } },
        { "LoadSysRtc", [] { return cutScenes.Load(); } },
        { "RemoveSysRtc", [] { return cutScenes.Remove(); } },
    };
    K_RegisterCommands(commands);
}

/// The shadows of characters are drawn with the material of this animation.
bool SystemDatas_K::FindShadow()
{
    // FindMaterial may also give a plain material or nothing; the cast turns both into null.
    // ShadowMaterial then keeps what it had, and the command still succeeds.
    if (const auto* shadow = dynamic_cast<const MaterialAnim_K*>(FindMaterial(K_NameCrc("SHADOW")).GetObject()))
        ShadowMaterial = shadow->Material.GetHandle();
    return true;
}
