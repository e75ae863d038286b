#pragma once

#include "Base/Maths_K.h"
#include "Writer/BigFile.h"

#include <string>
#include <vector>

namespace writer {

/// A value that holds at a time, in seconds. How many of the four numbers count depends on what changes.
struct TimedValue {
    float Time = 0;
    Vec4f Value;
};
using Keys = std::vector<TimedValue>;

// Tracks as they lie in files: fixed numbers from -8 to 8, one, two or four; or two to four floats.
void AddFixedTrack(Block& block, const Keys& keys, int numbers);
void AddFloatTrack(Block& block, const Keys& keys, int numbers);

/// Changes a material over time. What has no keys stays as it is.
struct MaterialAnim {
    struct Picture {
        float       Time = 0;
        std::string Bitmap{};
    };
    struct Word {
        float    Time  = 0;
        uint32_t Value = 0;
    };
    std::string Material{};
    float       Length = 1;     ///< seconds; then it begins again
    uint8_t     Flags  = 0x11;  ///< see MaterialAnimFlag: plays, and does so after each start of the level

    std::vector<Picture> Pictures{};
    Keys                 Offset{}, Scale{}, Rotation{};  ///< of the texture
    Keys                 Color{}, SecondColor{}, Opacity{};
    Keys                 Effect{}, EffectParams{};
    std::vector<Word>    CollisionWords{}, MaterialFlags{}, WordsB{};
};

Record& AddMaterialAnim(BigFile& file, std::string_view name, const MaterialAnim& anim);

}  // namespace writer
