#include "Resources/UnPack_K.h"

#include "Base/ReadCursor_K.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

// Three things cost time here: branches that can't be foreseen, the number of instructions for a match, and reading bytes
// that were written a moment ago by more than one copy (Pack_K can avoid such matches). So copies have fixed sizes, and
// whatever is copied too much is written over later.

namespace {

constexpr ptrdiff_t TokensPerGroup  = UnPack_K::TokensPerGroup;
constexpr ptrdiff_t Step            = 16;  ///< bytes copied at once
constexpr ptrdiff_t LongestDistance = 0x4000;

constexpr ptrdiff_t LongestMatch(int variant)
{
    return (4 << variant) + 2;
}

// What one match writes, and what one group reads and writes at most, with the excess of their last copies.
constexpr ptrdiff_t MatchOutput = 4 * Step;
constexpr ptrdiff_t GroupOutput = LongestMatch(3) * TokensPerGroup + MatchOutput;
constexpr ptrdiff_t GroupInput  = 4 + 2 * TokensPerGroup + 2 * Step;

/// The word before a group.
struct Control {
    explicit Control(const std::byte* from) : Variant(static_cast<int>(from[3]) & 3)
    {
        // The bytes are in this order already; their bits change places, and those of the variant drop out.
        std::memcpy(&Matches, from, sizeof Matches);
        Matches = (Matches >> 4 & 0x0F0F0F0F) | (Matches & 0x0F0F0F0F) << 4;
        Matches = (Matches >> 2 & 0x33333333) | (Matches & 0x33333333) << 2;
        Matches = (Matches >> 1 & 0x15555555) | (Matches & 0x15555555) << 1;
    }

    /// More than Step literals between two matches. So many reach over the middle of the group.
    bool HasLongGap() const
    {
        const uint32_t early = Matches & 0x1FFFF, late = Matches >> 17;
        return early != 0 && early < (late & -late);
    }

    int      Variant;
    uint32_t Matches;  ///< one bit for each token, the lowest for the first
};

/// What the first byte of a match says in each variant.
struct FirstByte {
    int32_t More, Back;
};
constexpr auto FirstBytes = [] {
    std::array<std::array<FirstByte, 256>, 4> all{};
    for (int variant = 0; variant < 4; ++variant)
        for (int byte = 0; byte < 256; ++byte)
            all[variant][byte] = { (byte >> (6 - variant)) + 2, -((byte & (0x3F >> variant)) << 8) - 1 };
    return all;
}();

struct Match {
    Match(const std::byte* from, int variant)
    {
        const FirstByte& first = FirstBytes[variant][static_cast<uint8_t>(from[0])];
        More                   = first.More;
        Back                   = first.Back - static_cast<ptrdiff_t>(from[1]);
    }

    ptrdiff_t More;  ///< its length, less 1
    ptrdiff_t Back;  ///< where it is copied from, seen from where it is written: below 0
};

/// Copies a match that reaches into itself.
inline void Repeat(std::byte* to, const Match& match)
{
    if (match.Back == -4) {  // a run of pixels: nearly all that comes here
        uint32_t pixel;
        std::memcpy(&pixel, to - 4, sizeof pixel);
        std::array<uint32_t, Step / 4> pixels;
        pixels.fill(pixel);
        for (const ptrdiff_t i : { ptrdiff_t{ 0 }, Step, Step + 4 })
            std::memcpy(to + i, &pixels, Step);
        return;
    }
    const ptrdiff_t step = std::min(-match.Back, Step);
    for (ptrdiff_t i = 0; i <= match.More; i += step)
        std::memmove(to + i, to + i + match.Back, Step);
}

/// Copies one that doesn't.
template <ptrdiff_t Longest>
[[gnu::always_inline]] inline void Copy(std::byte* to, const Match& match)
{
    const std::byte* const from = to + match.Back;
    std::memmove(to, from, Longest <= 8 ? 8 : Step);
    if constexpr (Longest > 2 * Step) {
        // What isn't needed is read where nothing was written just now. Nobody can foresee it, so it's no branch.
        const std::byte* const rest = __builtin_expect_with_probability(match.More >= Step, 1, 0.5) ? from : to + Step;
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
    ptrdiff_t        Size;
    ptrdiff_t        Done = 0;

    bool IsFarFromTheEnds() const { return InEnd - In >= GroupInput && Size - Done >= GroupOutput; }

    /// Far from both ends, and without a long gap. Only near the beginning can a match lie before it.
    template <int Variant, bool IsNearBeginning>
    [[gnu::always_inline]] bool TakeGroup(uint64_t matches)
    {
        // Token n is read at in + n and written at to + n: each match moves both on by what it has more than a literal.
        const std::byte* in   = In;
        std::byte*       to   = Out + Done;
        uint64_t         last = 0;
        std::memcpy(to, in, Step);
        std::memcpy(to + Step, in + Step, Step);
        for (; matches; matches &= matches - 1) {
            const uint64_t token = __builtin_ctzll(matches);
            const Match    match(in + token, Variant);
            if (IsNearBeginning && to + token - Out < -match.Back)
                return false;
            if (match.Back < (Variant == 0 ? 1 - LongestMatch(0) : -match.More)) [[likely]]
                Copy<LongestMatch(Variant)>(to + token, match);
            else
                Repeat(to + token, match);
            to += match.More;
            in += 1;
            std::memcpy(to + token + 1, in + token + 1, Step);
            last = token;
        }
        std::memcpy(to + last + 1 + Step, in + last + 1 + Step, Step);
        Done = to + TokensPerGroup - Out;
        In   = in + TokensPerGroup;
        return true;
    }

    /// Token by token.
    bool TakeAnyGroup(const Control& control)
    {
        for (int token = 0; token < TokensPerGroup && Done != Size; ++token) {
            const bool isMatch = control.Matches >> token & 1;
            if (InEnd - In < (isMatch ? 2 : 1))
                return false;
            if (!isMatch) {
                Out[Done++] = *In++;
                continue;
            }
            const Match match(In, control.Variant);
            if (Done < -match.Back || match.More >= Size - Done)
                return false;
            for (const ptrdiff_t end = Done + match.More; Done <= end; ++Done)
                Out[Done] = Out[Done + match.Back];
            In += 2;
        }
        return true;
    }

    template <bool IsNearBeginning>
    bool TakeGroupsFarFromTheEnds()
    {
        bool isSound = true;
        while (isSound && IsFarFromTheEnds() && (!IsNearBeginning || Done < LongestDistance)) {
            const Control control(In);
            In += 4;
            isSound = control.HasLongGap() ? TakeAnyGroup(control)
                    : control.Variant == 0 ? TakeGroup<0, IsNearBeginning>(control.Matches)
                    : control.Variant == 1 ? TakeGroup<1, IsNearBeginning>(control.Matches)
                    : control.Variant == 2 ? TakeGroup<2, IsNearBeginning>(control.Matches)
                                           : TakeGroup<3, IsNearBeginning>(control.Matches);
        }
        return isSound;
    }

    bool TakeAll()
    {
        bool isSound = TakeGroupsFarFromTheEnds<true>() && TakeGroupsFarFromTheEnds<false>();
        while (isSound && Done != Size && InEnd - In >= 4) {
            const Control control(In);
            In += 4;
            isSound = TakeAnyGroup(control);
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
