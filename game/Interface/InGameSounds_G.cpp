/*
 * Finds the menu sound for each HudSound and keeps it in a slot indexed by the enum's value, which
 * Get and MarkUsed then read; Load has to come first.
 */
#include "Interface/InGameSounds_G.h"

#include "Base/EnumTable.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/Sound_K.h"

#include <algorithm>

namespace {

constexpr EnumTable<HudSound, const char*> Names{
    { HudSound::Move, "I_Me_change" }, { HudSound::Choose, "I_Me_valid" }, { HudSound::Refuse, "I_Me_Invalid" },
    { HudSound::Back, "I_Me_Back" },   { HudSound::Shift, "I_Me_Shift" },  { HudSound::TurnPage, "I_Me_TurnPage" },
    { HudSound::Three, "I_It_3" },     { HudSound::Two, "I_It_2" },        { HudSound::One, "I_It_1" },
    { HudSound::Go, "I_It_GO" },       { HudSound::Ring, "_ring" },        { HudSound::Tick, "_timerheist" },
};

}  // namespace

void InGameSounds_G::Load()
{
    for (const auto& [sound, name] : Names) {
        const Handle_K found               = gData.ClassMgr->GetResourceHandle(std::string("DB:>SOUNDS>SFX>MENU>") + name + ".WAV");
        // HudSound::Go, for instance, is looked up as "DB:>SOUNDS>SFX>MENU>I_It_GO.WAV". An object
        // that isn't a Sound_K becomes null here.
        Sounds[static_cast<size_t>(sound)] = dynamic_cast<Sound_K*>(found.GetObject());
    }
    // Complains only when no slot at all is filled; a single missing sound passes silently.
    if (std::ranges::none_of(Sounds, &Handle_K::IsValid))
        Console_K::PrintError("Aucun sons ingame -> BigFile vide");
}

void InGameSounds_G::MarkUsed() const
{
    for (const HandleTo<Sound_K> sound : Sounds)
        if (sound)
            sound->MarkUsed();
}
