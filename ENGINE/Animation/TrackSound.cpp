/*
 * Carries out the sound messages of animations through the sound manager. K_StartTrackSound first
 * lets K_StartTrackVoice decide whether the message counts this time, and sets the volume only on
 * a voice that was asked for.
 */
#include "Animation/TrackSound.h"

#include "Base/Random_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/Sound_K.h"

bool K_StartTrackVoice(const TrackMessage& message, const Node_K* source, SoundBone bone)
{
    constexpr uint32_t everySecondTime = 0x80;
    // This is a random draw, not a strict alternation. The bit is no start flag, so it is masked
    // out below.
    if ((message.Param2 & everySecondTime) && K_Rand() > 0.5f)
        return false;
    if (const HandleTo<Sound_K> sound(message.GetResource()); sound)
        gData.SoundMgr->StartVoice(source, FlagSet<StartFlag>::FromWord(message.Param2 & ~everySecondTime), sound, bone);
    // True even when the resource gave no sound: false only means that the draw skipped the
    // message.
    return true;
}

bool K_StartTrackSound(const TrackMessage& message, const Node_K* source, SoundBone bone)
{
    if (!K_StartTrackVoice(message, source, bone))
        return false;
    if (const HandleTo<Sound_K> sound(message.GetResource()); sound) {
        if (message.GetFloat() == 0)
            Console_K::PrintError("Sound %s is started without a volume", sound->GetName().c_str());
        gData.SoundMgr->SetVoiceVolume(message.GetFloat(), sound, source, bone);
    }
    return true;
}

void K_StopTrackSound(const TrackMessage& message, const Node_K* source, bool onlyLoops)
{
    const HandleTo<Sound_K> sound(message.GetResource());
    if (!sound)
        return;
    const bool loops = sound->Format.Has(SoundFormat::Loops);
    if (loops || !onlyLoops)
        gData.SoundMgr->Stop(sound, source, loops ? 1.0f : -1.0f);
}
