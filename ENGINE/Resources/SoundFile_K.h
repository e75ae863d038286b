#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"

#include <cstdint>
#include <string_view>

/// A named place in a piece of music.
struct SoundMarker {
    static constexpr uint32_t Nowhere = 0xFFFFFFFF;

    Name_K   Name     = 0;
    uint32_t Position = Nowhere;  ///< byte of the file
};

/// What a file of streamed sound holds, and where.
struct SoundFileInfo {
    static constexpr uint16_t Pcm = 1, Adpcm = 105;

    uint16_t                FormatTag      = 0;
    uint16_t                Channels       = 0;
    uint32_t                Rate           = 0;  ///< samples a second
    uint32_t                BytesPerSecond = 0;
    uint16_t                BlockSize      = 0;
    uint16_t                BitsPerSample  = 0;
    uint32_t                DataSize       = 0;
    uint32_t                DataPosition   = 0;
    DynArray_K<SoundMarker> Markers;  ///< by position
};

// Both take a disk path, and answer false when the file isn't what they read.

/// Compressed sound behind a header of 20 bytes (".AIF").
bool ReadRawSoundHeader(std::string_view path, SoundFileInfo& info);
/// A WAVE file; its labelled cue points become the markers.
bool ReadWavFile(std::string_view path, SoundFileInfo& info);
