#pragma once

#include "Base/FlagSet.h"
#include "Resources/ResourceObject_K.h"

#include <memory>

namespace platform {
struct SoundSamples;
}

enum class SoundFormat : uint8_t {
    Bits16 = 0x1,  ///< else 8 bits, unsigned
    Loops  = 0x2,
    Stereo = 0x4,
};

/// A sound effect: its samples, as the bigfile brought them.
class Sound_K final : public ResourceObject_K {
public:
    ~Sound_K() override;
    void Load(ReadCursor_K& cursor) override;

    uint32_t              Rate = 0;  ///< samples a second
    FlagSet<SoundFormat>  Format;
    uint8_t               Attribute = 0;  ///< stored with the sound; nothing reads it
    DynArray_K<std::byte> Data;

    /// What the sound manager plays; made at the first start.
    std::shared_ptr<platform::SoundSamples> Buffer;
};
