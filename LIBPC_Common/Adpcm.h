#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// Sound in 4 bits a sample, in blocks that can be read one by one.
namespace Adpcm {

constexpr size_t SamplesPerBlock = 64;  ///< of each channel

constexpr size_t BlockSize(int channels)
{
    return 36 * static_cast<size_t>(channels);
}  ///< bytes, packed
constexpr size_t DecodedBlockSize(int channels)
{
    return 128 * static_cast<size_t>(channels);
}  ///< bytes of 16-bit samples

/// What a code means depends on those before it.
struct Channel {
    int Value = 0;  ///< the last sample
    int Step  = 0;  ///< how far the next ones reach: 0 to 88

    int16_t Next(int code);
};

/// Unpacks whole blocks, left and right in turn for two channels. Stops at the first damaged one.
std::vector<int16_t> Decode(std::span<const std::byte> blocks, int channels);

}  // namespace Adpcm
