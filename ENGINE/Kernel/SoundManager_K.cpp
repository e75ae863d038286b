/*
 * Keeps the effect, dialogue and music volumes within 0 to 1: 1.5 is stored as 1.
 */
#include "Kernel/SoundManager_K.h"

#include "Kernel/Maths_K.h"

void SoundManager_K::SetFxVolume(float volume)
{
    FxVolume = K_Clamp(volume, 0, 1);
}

void SoundManager_K::SetDialogVolume(float volume)
{
    DialogVolume = K_Clamp(volume, 0, 1);
}

void SoundManager_K::SetMusicVolume(float volume)
{
    MusicVolume = K_Clamp(volume, 0, 1);
}
