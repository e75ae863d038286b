#include "platform/SoundOutput.h"

#include "platform/Process.h"

#include <SDL.h>

namespace platform {

namespace {

constexpr Uint16 BlockSize = 512;  // samples: what is mixed is heard some 12 ms later

void FillBlock(void* mixer, Uint8* bytes, int size)
{
    static_cast<SoundMixer*>(mixer)->Mix({ reinterpret_cast<float*>(bytes), static_cast<size_t>(size) / sizeof(float) });
}

}  // namespace

std::unique_ptr<SoundOutput> SoundOutput::Open()
{
    if (IsUnattended())  // nobody listens, but what waits for the end of a sound must go on
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_DEFAULT);
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return nullptr;
    std::unique_ptr<SoundOutput> output(new SoundOutput);
    SDL_AudioSpec                wanted{};
    wanted.freq     = SoundMixer::Rate;
    wanted.format   = AUDIO_F32SYS;
    wanted.channels = 2;
    wanted.samples  = BlockSize;
    wanted.callback = &FillBlock;
    wanted.userdata = &output->Mixer;
    output->Device  = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (output->Device == 0)
        return nullptr;
    output->SetPaused(false);
    return output;
}

SoundOutput::~SoundOutput()
{
    if (Device != 0)
        SDL_CloseAudioDevice(Device);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SoundOutput::SetPaused(bool paused)
{
    SDL_PauseAudioDevice(Device, paused);
}

}  // namespace platform
