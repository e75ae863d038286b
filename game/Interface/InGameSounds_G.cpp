#include "Interface/InGameSounds_G.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/Sound_K.h"

#include <algorithm>

namespace {

constexpr const char* Names[] = {
    "I_Me_change", "I_Me_valid", "I_Me_Invalid", "I_Me_Back", "I_Me_Shift", "I_Me_TurnPage",
    "I_It_3",      "I_It_2",     "I_It_1",       "I_It_GO",   "_ring",      "_timerheist",
};
static_assert(std::size(Names) == static_cast<size_t>(HudSound::Count));

}  // namespace

void InGameSounds_G::Load()
{
    for (size_t i = 0; i < Sounds.size(); ++i) {
        const Handle_K found = gData.ClassMgr->GetResourceHandle(std::string("DB:>SOUNDS>SFX>MENU>") + Names[i] + ".WAV");
        Sounds[i]            = dynamic_cast<Sound_K*>(found.GetObject());
    }
    if (std::ranges::none_of(Sounds, &Handle_K::IsValid))
        Console_K::PrintError("Aucun sons ingame -> BigFile vide");
}

void InGameSounds_G::MarkUsed() const
{
    for (const HandleTo<Sound_K> sound : Sounds)
        if (sound)
            sound->MarkUsed();
}
