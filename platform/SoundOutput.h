#pragma once

#include "platform/SoundMixer.h"

#include <cstdint>
#include <memory>

namespace platform {

/// The machine's loudspeakers.
class SoundOutput {
public:
    static std::unique_ptr<SoundOutput> Open();  ///< null when there is nothing to hear with
    ~SoundOutput();
    SoundOutput(const SoundOutput&)            = delete;
    SoundOutput& operator=(const SoundOutput&) = delete;

    void SetPaused(bool paused);  ///< silence, and every voice stands still

    SoundMixer Mixer;

private:
    SoundOutput() = default;

    uint32_t Device = 0;
};

}  // namespace platform
