/*
 * Turns 4-bit codes into 16-bit samples. Each block starts with a header per channel that sets
 * Value and Step afresh, so no block depends on the one before. Decode then picks the codes out of
 * their groups and passes them to Next, which moves the channel's state on by one sample.
 */
#include "LIBPC_Common/Adpcm.h"

#include <algorithm>

namespace {

constexpr int Steps[] = {
    7,    8,    9,    10,   11,    12,    13,    14,    16,    17,    19,    21,    23,    25,    28,    31,    34,    37,
    41,   45,   50,   55,   60,    66,    73,    80,    88,    97,    107,   118,   130,   143,   157,   173,   190,   209,
    230,  253,  279,  307,  337,   371,   408,   449,   494,   544,   598,   658,   724,   796,   876,   963,   1060,  1166,
    1282, 1411, 1552, 1707, 1878,  2066,  2272,  2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,
    7132, 7845, 8630, 9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767,
};
constexpr int LastStep = static_cast<int>(std::size(Steps)) - 1;
static_assert(LastStep == 88);

constexpr int StepChanges[] = { -1, -1, -1, -1, 2, 4, 6, 8 };

}  // namespace

int16_t Adpcm::Channel::Next(int code)
{
    const int step   = Steps[Step];
    // At Step 0 the step is 7, so code 7 adds 0 + 7 + 3 + 1 = 11, and code 15 takes 11 away. Step
    // then rises by 8, to a step of 16.
    const int change = step / 8 + (code & 4 ? step : 0) + (code & 2 ? step / 2 : 0) + (code & 1 ? step / 4 : 0);
    Value            = std::clamp(code & 8 ? Value - change : Value + change, -32768, 32767);
    // Step is an index into Steps, so it has to stay within the table.
    Step             = std::clamp(Step + StepChanges[code & 7], 0, LastStep);
    return static_cast<int16_t>(Value);
}

std::vector<int16_t> Adpcm::Decode(std::span<const std::byte> blocks, int channels)
{
    constexpr size_t headerSize = 4, groupSize = 4;
    const auto       count = static_cast<size_t>(channels);
    const auto       byte  = [&](size_t i) { return std::to_integer<int>(blocks[i]); };

    std::vector<int16_t> samples;
    // The channel count must be 1 or 2: state has two entries, and 0 would make the block size a
    // zero divisor.
    samples.reserve(blocks.size() / BlockSize(channels) * SamplesPerBlock * count);
    for (; blocks.size() >= BlockSize(channels); blocks = blocks.subspan(BlockSize(channels))) {
        Channel state[2];
        for (size_t c = 0; c < count; ++c) {
            state[c].Value = static_cast<int16_t>(byte(headerSize * c) | byte(headerSize * c + 1) << 8);
            state[c].Step  = byte(headerSize * c + 2);
            // The byte can't be negative, so the upper bound is the only check needed before Next
            // uses it as an index. Samples of earlier blocks are still returned.
            if (state[c].Step > LastStep)
                return samples;
            samples.push_back(static_cast<int16_t>(state[c].Value));
        }
        // Four bytes of codes of the left channel, four of the right one, and so on; the last code isn't used.
        for (size_t i = 0; i + 1 < SamplesPerBlock; ++i) {
            for (size_t c = 0; c < count; ++c) {
                // For two channels, i = 9 and c = 1: group 1, within 0, so byte 8 + 3 * 4 = 20.
                // The low half of a byte comes first, and 9 is odd, so the high half is taken.
                const size_t group = i / (2 * groupSize), within = i % (2 * groupSize) / 2;
                const int    codes = byte(headerSize * count + (group * count + c) * groupSize + within);
                samples.push_back(state[c].Next(i & 1 ? codes >> 4 : codes & 0xF));
            }
        }
    }
    return samples;
}
