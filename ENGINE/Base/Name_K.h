#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

/// Id of a name: everything the engine looks up by name is looked up by this number.
/// Stored in every bigfile. 0 stands for "no name".
using Name_K = uint32_t;

namespace NameHash {

/// 'A' to 'Z' become small letters; every other byte, accented letters included, stays.
constexpr uint8_t Fold(char c)
{
    const auto byte = static_cast<uint8_t>(c);
    return byte >= 'A' && byte <= 'Z' ? static_cast<uint8_t>(byte + 32) : byte;
}

/// CRC table of the polynomial 0x04C11DB7, most significant bit first.
constexpr std::array<uint32_t, 256> Table = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t i = 0; i < 256; ++i) {
        uint32_t word = i << 24;
        for (int bit = 0; bit < 8; ++bit)
            word = (word << 1) ^ (word & 0x80000000u ? 0x04C11DB7u : 0u);
        table[i] = word;
    }
    return table;
}();

}  // namespace NameHash

/// Name id of a text, letter case ignored. Name ids are always computed with start 0.
constexpr Name_K K_NameCrc(std::string_view text, uint32_t start = 0)
{
    uint32_t crc = start;
    for (char c : text)  // shifts right over a table made for shifting left: stored ids depend on it
        crc = (crc >> 8) ^ NameHash::Table[(NameHash::Fold(c) ^ crc) & 0xFF];
    return crc;
}

/// Checksum of a buffer (save images, shader cache). Folds letter case like a name.
constexpr uint32_t K_BufferCrc(std::span<const std::byte> bytes, uint32_t start = 0)
{
    uint32_t crc = start;
    for (std::byte b : bytes)
        crc = (crc << 8) ^ NameHash::Table[NameHash::Fold(static_cast<char>(b)) ^ (crc >> 24)];
    return crc;
}
