#include "Resources/UnPack_K.h"

#include "Base/ReadCursor_K.h"

#include <array>
#include <bit>
#include <cstring>

// Two things cost time here: branches that can't be foreseen, and reading bytes that were written a moment ago by more
// than one copy. So copies have fixed sizes, and whatever is copied too much is written over later.

namespace {

constexpr size_t TokensPerGroup = UnPack_K::TokensPerGroup;
constexpr size_t Step           = 16;  ///< bytes copied at once

constexpr size_t LongestMatch(int variant)
{
    return (size_t{ 4 } << variant) + 2;
}

// What one match writes, and what one group reads and writes at most, with the excess of their last copies.
constexpr size_t    MatchOutput = 4 * Step;
constexpr size_t    GroupOutput = LongestMatch(3) * TokensPerGroup + MatchOutput;
constexpr ptrdiff_t GroupInput  = 4 + 2 * TokensPerGroup + 2 * Step;

template <class T>
T Read(const std::byte* from)
{
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

constexpr uint32_t AllMatches = (1u << TokensPerGroup) - 1;

/// The word before a group.
struct Control {
    explicit Control(const std::byte* from) : Variant(static_cast<int>(from[3]) & 3), Matches(Read<uint32_t>(from))
    {
        // The bytes are in this order already; their bits change places, and those of the variant drop out.
        Matches = (Matches >> 4 & 0x0F0F0F0F) | (Matches & 0x0F0F0F0F) << 4;
        Matches = (Matches >> 2 & 0x33333333) | (Matches & 0x33333333) << 2;
        Matches = (Matches >> 1 & 0x15555555) | (Matches & 0x15555555) << 1;
    }

    int      Variant;
    uint32_t Matches;  ///< one bit for each token, the lowest for the first
};

struct Match {
    Match(const std::byte* from, int variant)
    {
        const size_t word = __builtin_bswap16(Read<uint16_t>(from));
        Length            = (static_cast<size_t>(from[0]) >> (6 - variant)) + 3;
        Distance          = (word & (0x3FFF >> variant)) + 1;
    }

    size_t Length, Distance;
};

/// Writes the last `distance` bytes again and again, up to MatchOutput bytes more than asked for.
inline void Repeat(std::byte* to, size_t distance, size_t length)
{
    if (distance == 4) {  // a run of pixels: nearly all that comes here
        std::array<uint32_t, Step / 4> pixels;
        pixels.fill(Read<uint32_t>(to - 4));
        for (size_t i = 0; i < length; i += LongestMatch(3) + 2) {  // a match in one turn
            std::memcpy(to + i, &pixels, Step);
            std::memcpy(to + i + Step, &pixels, Step);
            std::memcpy(to + i + Step + 4, &pixels, Step);  // its end in one piece: where the run goes on, it is read next
        }
    } else if (distance < Step) {
        const auto pattern = Read<std::array<std::byte, Step>>(to - distance);
        for (size_t i = 0; i < length; i += distance)
            std::memcpy(to + i, &pattern, Step);
    } else {
        for (size_t i = 0; i < length; i += Step)
            std::memcpy(to + i, to + i - distance, Step);
    }
}

/// Copies a match that doesn't reach into itself.
template <size_t Longest>
[[gnu::always_inline]] inline void Copy(std::byte* to, const Match& match)
{
    const std::byte* const from = to - match.Distance;
    std::memmove(to, from, Longest <= 8 ? 8 : Step);
    if constexpr (Longest > 2 * Step) {
        // What isn't needed is read where nothing was written just now. Nobody can foresee it, so it's no branch.
        const std::byte* const rest = __builtin_expect_with_probability(match.Length > Step, 1, 0.5) ? from : to + Step;
        std::memmove(to + Step, rest + Step, Step);
        std::memmove(to + Longest - Step, rest + Longest - Step, Step);
    } else if constexpr (Longest > Step) {
        std::memmove(to + Longest - Step, from + Longest - Step, Step);
    }
}

/// One block on its way. Each operation answers false when the block is damaged.
struct Unpacking {
    const std::byte* In;
    const std::byte* InEnd;
    std::byte*       Out;
    size_t           Size;
    size_t           Done = 0;

    bool IsFarFromTheEnds() const { return InEnd - In >= GroupInput && Size - Done >= GroupOutput; }

    /// Far from both ends: no test but that of the distance.
    template <int Variant>
    [[gnu::always_inline]] bool TakeGroup(uint32_t matches)
    {
        matches |= AllMatches + 1;  // the end
        while (true) {
            const size_t literals = static_cast<unsigned>(std::countr_zero(matches));
            std::memcpy(Out + Done, In, Step);
            std::memcpy(Out + Done + Step, In + Step, Step);
            Done += literals;
            In += literals;
            matches >>= literals + 1;
            if (matches == 0)
                return true;

            const Match match(In, Variant);
            if (match.Distance > Done) [[unlikely]]
                return false;
            if (match.Distance >= match.Length) [[likely]]
                Copy<LongestMatch(Variant)>(Out + Done, match);
            else
                Repeat(Out + Done, match.Distance, match.Length);
            Done += match.Length;
            In += 2;
        }
    }

    /// The same match fills the whole group: the background of a picture.
    bool IsPlain(const Control& control) const
    {
        return control.Matches == AllMatches && std::memcmp(In, In + 2, 2 * (TokensPerGroup - 1)) == 0;
    }

    bool TakePlainGroup()
    {
        const Match match(In, 3);
        if (match.Distance > Done)
            return false;
        Repeat(Out + Done, match.Distance, match.Length * TokensPerGroup);
        Done += match.Length * TokensPerGroup;
        In += 2 * TokensPerGroup;
        return true;
    }

    bool TakeGroupNearTheEnd(const Control& control)
    {
        for (size_t token = 0; token < TokensPerGroup && Done != Size; ++token) {
            const bool isMatch = control.Matches >> token & 1;
            if (InEnd - In < (isMatch ? 2 : 1))
                return false;
            if (!isMatch) {
                Out[Done++] = *In++;
                continue;
            }
            const Match match(In, control.Variant);
            if (match.Distance > Done || match.Length > Size - Done)
                return false;
            if (Size - Done >= MatchOutput && match.Distance >= match.Length)
                Copy<LongestMatch(3)>(Out + Done, match);
            else
                for (size_t i = Done; i < Done + match.Length; ++i)
                    Out[i] = Out[i - match.Distance];
            Done += match.Length;
            In += 2;
        }
        return true;
    }

    bool TakeAll()
    {
        bool isSound = true;
        while (isSound && IsFarFromTheEnds()) {
            const Control control(In);
            In += 4;
            isSound = control.Variant == 0 ? TakeGroup<0>(control.Matches)
                    : control.Variant == 1 ? TakeGroup<1>(control.Matches)
                    : control.Variant == 2 ? TakeGroup<2>(control.Matches)
                    : IsPlain(control)     ? TakePlainGroup()
                                           : TakeGroup<3>(control.Matches);
        }
        while (isSound && Done != Size && InEnd - In >= 4) {
            const Control control(In);
            In += 4;
            isSound = TakeGroupNearTheEnd(control);
        }
        return isSound && Done == Size;
    }
};

}  // namespace

UnPack_K::UnPack_K(std::span<const std::byte> packed)
{
    ReadCursor_K header(packed);
    const auto   size       = header.Read<uint32_t>();
    const auto   packedSize = header.Read<uint32_t>();
    if (packedSize < HeaderSize || packedSize > packed.size())
        return;
    Packed = packed.first(packedSize);
    if (size <= (packedSize - HeaderSize) * LongestMatch(3) / 2)
        Size = size;
}

bool UnPack_K::Unpack(std::span<std::byte> output) const
{
    return Size != 0 && output.size() >= Size
        && Unpacking{ Packed.data() + HeaderSize, Packed.data() + Packed.size(), output.data(), Size }.TakeAll();
}
