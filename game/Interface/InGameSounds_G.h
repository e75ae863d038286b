#pragma once

#include "Kernel/Handle_K.h"
#include "Vocabulary/HudSounds.h"

#include <array>

class Sound_K;

/// The sounds of menus and pages. They must be loaded before the HUD is made, and stay as long as it does.
class InGameSounds_G {
public:
    void Load();
    void MarkUsed() const;

    HandleTo<Sound_K> Get(HudSound sound) const { return Sounds[static_cast<size_t>(sound)]; }

private:
    std::array<HandleTo<Sound_K>, static_cast<size_t>(HudSound::Count)> Sounds;
};
