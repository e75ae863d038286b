#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

/// Unpacks one block of the engine's LZ format: the data of bigfile records. Pack_K makes such blocks.
///
///   size, packed size (little-endian), then groups of up to 30 tokens behind a control word (big-endian):
///     bits 31 to 2   one for each token: 0 = a byte as it is, 1 = a match of two bytes
///     bits 1 and 0   how many of a match's 14 free bits go from the distance to the length
///
/// Works on any thread and allocates nothing.
class UnPack_K {
public:
    static constexpr size_t HeaderSize     = 8;
    static constexpr int    TokensPerGroup = 30;

    explicit UnPack_K(std::span<const std::byte> packed);

    /// 0 when the block is damaged: a size that so few packed bytes can't give is never answered.
    uint32_t GetSize() const { return Size; }

    /// Fills the first GetSize() bytes of the output. False, and their content worthless, when the block is damaged
    /// or the output too small.
    bool Unpack(std::span<std::byte> output) const;

private:
    std::span<const std::byte> Packed;  ///< header included
    uint32_t                   Size = 0;
};
