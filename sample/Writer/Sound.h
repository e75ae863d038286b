#pragma once

#include "Writer/BigFile.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace writer {

/// What is heard: samples from -1 to 1. With two channels left and right take turns.
struct Sound {
    uint32_t           Rate     = 22050;  ///< samples a second, of each channel
    int                Channels = 1;
    bool               Loops    = false;
    std::vector<float> Samples{};
};

/// An effect, to be kept in memory.
Record& AddSound(BigFile& file, std::string_view name, const Sound& sound);

// Files by themselves, to real paths. False when they can't be written.
bool SaveMusic(const std::string& path, const Sound& music);  ///< ".WAV"

/// A spoken line, with the number that the game asks for it by.
struct Dialogue {
    int   Id = 0;
    Sound Voice{};  ///< one channel
};
bool SaveDialogues(const std::string& path, const std::vector<Dialogue>& lines);  ///< ".SDX": all of one language

}  // namespace writer
