#pragma once

#include "Flow/ScriptManager_G.h"
#include "Vocabulary/SceneManager_G.h"

/// One of the script manager's handles to what looks after the scene.
struct SceneManagerRow {
    const char* Class;  ///< null: each game makes its own
    Handle_K& (*GetHandle)(ScriptManager_G& scripts);

    /// Null while there is none, or when it isn't of that class.
    template <class T = SceneManager_G>
    T* Get() const
    {
        return dynamic_cast<T*>(GetHandle(ScriptMgr()).GetObject());
    }
};

template <auto Field>
Handle_K& GetHandleOf(ScriptManager_G& scripts)
{
    return scripts.*Field;
}

/// In the order in which they are told. One more is one row.
inline constexpr SceneManagerRow SceneManagerList[] = {
    { "TextGameDraw_G", GetHandleOf<&ScriptManager_G::SceneTexts> },
    { "ActionHelper_G", GetHandleOf<&ScriptManager_G::ActionHints> },
    { "FootPrints_G", GetHandleOf<&ScriptManager_G::FootPrints> },
    { "Ropes_G", GetHandleOf<&ScriptManager_G::Ropes> },
    { "Smell_G", GetHandleOf<&ScriptManager_G::Smells> },
    { "PointJump_G", GetHandleOf<&ScriptManager_G::JumpPoints> },
    { "IT_Condition", GetHandleOf<&ScriptManager_G::Conditions> },
    { "LiquidFlow_G", GetHandleOf<&ScriptManager_G::Liquids> },
    { "InGameFX_G", GetHandleOf<&ScriptManager_G::Effects> },
    { "WanderingPath_G", GetHandleOf<&ScriptManager_G::WanderingPaths> },
    { nullptr, GetHandleOf<&ScriptManager_G::Enemies> },
};
