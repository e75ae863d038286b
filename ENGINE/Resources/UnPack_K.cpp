#include "Resources/UnPack_K.h"

#include "Kernel/ReadCursor_K.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace {

constexpr size_t LongestMatch = 34;
constexpr size_t Step = 16;  // bytes copied at once; whatever is copied too much is written over later

// What one group reads and writes at most, plus the excess of its last copies.
constexpr ptrdiff_t GroupInput  = 4 + 2 * UnPack_K::TokensPerGroup + 2 * Step;
constexpr ptrdiff_t GroupOutput = LongestMatch * UnPack_K::TokensPerGroup + 4 * Step;

template <class T>
T ReadBigEndian(const std::byte* from)
{
    T value;
    std::memcpy(&value, from, sizeof value);
    if constexpr (sizeof value == 2)
        return __builtin_bswap16(value);
    else
        return __builtin_bswap32(value);
}

/// How the two bytes of a match are read in one group.
struct Variant {
    explicit Variant(uint32_t control) : Shift(14 - (control & 3)), Mask(0x3FFFu >> (control & 3)) {}

    uint32_t Shift;
    uint32_t Mask;

    size_t Length(uint32_t match) const { return (match >> Shift) + 3; }
    ptrdiff_t Distance(uint32_t match) const { return static_cast<ptrdiff_t>(match & Mask) + 1; }
};

void CopyStep(std::byte* to, const std::byte* from)
{
    std::memcpy(to, from, Step);
}

/// Repeats the last `distance` bytes, fewer than 16, for the longest match: a fixed number of steps is faster than
/// finding out how many are needed.
void Repeat(std::byte* to, ptrdiff_t distance)
{
    if (distance >= 8) {
        for (size_t i = 0; i < LongestMatch; i += 8)
            std::memcpy(to + i, to + i - distance, 8);
        return;
    }
    // Multiplying by a number with a 1 in every distance-th byte writes the pattern side by side.
    constexpr uint64_t Copies[8]{ 0, 0x0101010101010101, 0x0001000100010001, 0x0001000001000001,
                                  0x0000000100000001, 0x0000010000000001, 0x0001000000000001, 0x0100000000000001 };
    constexpr uint8_t Whole[8]{ 0, 8, 8, 6, 8, 5, 6, 7 };  // as many bytes as whole patterns fill
    uint64_t pattern;
    std::memcpy(&pattern, to - distance, sizeof pattern);
    pattern = (pattern & ((uint64_t{ 1 } << (8 * distance)) - 1)) * Copies[distance];
    for (size_t i = 0; i < LongestMatch; i += 5, to += Whole[distance])
        std::memcpy(to, &pattern, sizeof pattern);
}

} // namespace

UnPack_K::UnPack_K(std::span<const std::byte> packed)
{
    ReadCursor_K header(packed);
    const auto size = header.Read<uint32_t>();
    const auto packedSize = header.Read<uint32_t>();
    if (packedSize < HeaderSize || packedSize > packed.size())
        return;
    Packed = packed.first(packedSize);
    if (size <= (packedSize - HeaderSize) * LongestMatch / 2)
        Size = size;
}

bool UnPack_K::Unpack(std::span<std::byte> output) const
{
    if (Size == 0 || output.size() < Size)
        return false;
    const std::byte* in = Packed.data() + HeaderSize;
    const std::byte* const inEnd = Packed.data() + Packed.size();
    std::byte* out = output.data();
    std::byte* const start = out;
    std::byte* const outEnd = out + Size;

    // Far from both ends: no test but that of the distance.
    while (inEnd - in >= GroupInput && outEnd - out >= GroupOutput) {
        const auto control = ReadBigEndian<uint32_t>(in);
        in += sizeof control;
        const Variant variant(control);
        uint32_t tokens = (control & ~3u) | 2;  // the last 1 tells the end of the group
        for (;;) {
            const int literals = std::countl_zero(tokens);
            CopyStep(out, in);
            CopyStep(out + Step, in + Step);
            out += literals;
            in += literals;
            tokens <<= literals + 1;
            if (tokens == 0)
                break;

            const uint32_t match = ReadBigEndian<uint16_t>(in);
            in += 2;
            const size_t length = variant.Length(match);
            const ptrdiff_t distance = variant.Distance(match);
            if (distance > out - start)
                return false;
            if (distance >= static_cast<ptrdiff_t>(std::min(length, Step))) {
                const std::byte* const from = out - distance;
                // A second step that isn't needed reads the input: it would wait for the bytes just written. A table,
                // since a branch here can't be foreseen (a quarter of the speed).
                const std::byte* const second[2]{ in, from + Step };
                CopyStep(out, from);
                CopyStep(out + Step, second[length > Step]);
                if (length > 2 * Step)
                    CopyStep(out + 2 * Step, from + 2 * Step);
            } else {
                Repeat(out, distance);
            }
            out += length;
        }
    }

    while (out != outEnd) {
        if (inEnd - in < 4)
            return false;
        auto control = ReadBigEndian<uint32_t>(in);
        in += sizeof control;
        const Variant variant(control);
        for (int token = 0; token < TokensPerGroup && out != outEnd; ++token, control <<= 1) {
            const bool isMatch = control >> 31;
            if (inEnd - in < (isMatch ? 2 : 1))
                return false;
            if (!isMatch) {
                *out++ = *in++;
                continue;
            }
            const uint32_t match = ReadBigEndian<uint16_t>(in);
            in += 2;
            const size_t length = variant.Length(match);
            const ptrdiff_t distance = variant.Distance(match);
            if (distance > out - start || length > static_cast<size_t>(outEnd - out))
                return false;
            for (size_t i = 0; i < length; ++i, ++out)
                *out = *(out - distance);
        }
    }
    return true;
}
