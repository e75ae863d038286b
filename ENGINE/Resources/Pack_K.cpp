/*
 * Compresses a block greedily into groups of up to 30 tokens, each a raw byte or a reference to
 * earlier input. Pack first lets Index chain the positions that may begin alike. Then, group by
 * group, ChooseParse tries ways to split a match's 16 bits between length and distance, and Write
 * stores the one chosen. Older and Output are filled anew by each call to Pack.
 */
#include "Resources/Pack_K.h"

#include "Resources/UnPack_K.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

constexpr uint32_t ShortestMatch = 3;
constexpr int      Patience = 16;  ///< for each match it looks at so many places: more would save 2 % of the size, and take twice as long

}  // namespace

std::span<const std::byte> Pack_K::Pack(std::span<const std::byte> input)
{
    Index(input);
    Output.assign(UnPack_K::HeaderSize, {});
    for (uint32_t position = 0; position < input.size();) {
        const Parse parse = ChooseParse(input, position);
        Write(input, position, parse);
        position += parse.Covered;
    }
    // The packed size is known only now, so the header goes into the space reserved before the
    // groups. The second size counts the header too.
    const uint32_t header[2]{ static_cast<uint32_t>(input.size()), static_cast<uint32_t>(Output.size()) };
    std::memcpy(Output.data(), header, sizeof header);
    // 1000 bytes packed into 333 give 100 - 33 = 67; packed into 1100 they give -10.
    Gain = input.empty() ? 0 : 100 - static_cast<int>(Output.size() * 100 / input.size());
    return Output;
}

void Pack_K::Index(std::span<const std::byte> input)
{
    std::vector<uint32_t> newest(0x10000);
    Older.assign(input.size(), 0);
    for (uint32_t position = 0; position + ShortestMatch <= input.size(); ++position) {
        const std::byte* const here = input.data() + position;
        const uint32_t prefix = static_cast<uint32_t>(here[0]) << 16 | static_cast<uint32_t>(here[1]) << 8 | static_cast<uint32_t>(here[2]);
        // Different prefixes can share a slot, so a chain only proposes places and ParseGroup
        // compares the bytes. Positions are stored plus 1 because 0 ends a chain.
        uint32_t&      last   = newest[prefix * 0x9e3779b1u >> 16];
        Older[position]       = std::exchange(last, position + 1);
    }
}

Pack_K::Parse Pack_K::ParseGroup(std::span<const std::byte> input, uint32_t start, int variant) const
{
    // Variant 3 reaches length 34 within 2048 bytes, variant 0 only length 6 but within 16384.
    const uint32_t longest = (4u << variant) + ShortestMatch - 1;
    const uint32_t window  = 0x4000u >> variant;
    Parse          parse;
    parse.Variant     = variant;
    uint32_t position = start;
    while (parse.TokenCount < UnPack_K::TokensPerGroup && position < input.size()) {
        Parse::Token   best{ 0, 0 };
        const uint32_t most = std::min(longest, static_cast<uint32_t>(input.size()) - position);
        if (most >= ShortestMatch) {
            const std::byte* const here = input.data() + position;
            int                    left = Patience;
            for (uint32_t link = Older[position]; link && left-- && (best.Length < most || best.Distance < FarEnough);
                 link          = Older[link - 1]) {
                const uint32_t distance = position - (link - 1);
                // Chains run from near to far, so the rest is out of reach too.
                if (distance > window)
                    break;
                const std::byte* const there  = here - distance;
                // Once the best is far enough, only a longer match may replace it; before that an
                // equally long one, being farther, may too.
                const uint32_t         enough = std::max(best.Length + (best.Distance >= FarEnough), ShortestMatch);
                if (there[enough - 1] != here[enough - 1])
                    continue;
                const auto length = static_cast<uint32_t>(std::mismatch(here, here + most, there).first - here);
                if (length >= enough)
                    best = { length, distance };
            }
        }
        parse.Tokens[parse.TokenCount++] = best;
        position += std::max(best.Length, 1u);
    }
    parse.Covered = position - start;
    parse.AtEnd   = position == input.size();
    return parse;
}

/// The way that covers the most, tried from long matches to far ones as long as a better one is likely.
Pack_K::Parse Pack_K::ChooseParse(std::span<const std::byte> input, uint32_t start) const
{
    Parse best = ParseGroup(input, start, 3);
    // Thirty tokens of variant 2 cover at most 30 * 18 = 540 bytes, so no later variant could do
    // better. 300 and 180 are the same bound for variants 1 and 0, with lengths up to 10 and 6.
    if (best.AtEnd || best.Covered > 540)
        return best;
    Parse next = ParseGroup(input, start, 2);
    if (next.AtEnd)
        return next;
    if (next.Covered > best.Covered)
        best = next;
    if (best.Covered > 300)
        return best;
    next = ParseGroup(input, start, 1);
    if (next.AtEnd)
        return next;
    if (next.Covered > best.Covered)
        best = next;
    if (best.Covered > 180)
        return best;
    next = ParseGroup(input, start, 0);
    return next.Covered >= best.Covered ? next : best;
}

void Pack_K::Write(std::span<const std::byte> input, uint32_t start, const Parse& parse)
{
    auto write = [this](uint32_t value, int bytes) {
        while (bytes-- > 0)
            Output.push_back(static_cast<std::byte>(value >> (8 * bytes)));
    };
    // The low two bits hold the variant, and the match flags go from bit 31 down to bit 2.
    uint32_t control = parse.Variant;
    for (int token = 0; token < parse.TokenCount; ++token)
        control |= parse.Tokens[token].Length ? 1u << (31 - token) : 0;
    write(control, 4);
    for (int i = 0; i < parse.TokenCount; ++i) {
        const Parse::Token& token = parse.Tokens[i];
        // Length 5 at distance 100 in variant 3 becomes (2 << 11) + 99 = 0x1063, written high byte
        // first.
        if (token.Length)
            write(((token.Length - ShortestMatch) << (14 - parse.Variant)) + token.Distance - 1, 2);
        else
            Output.push_back(input[start]);
        start += std::max(token.Length, 1u);
    }
}
