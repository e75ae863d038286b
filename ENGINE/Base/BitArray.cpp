/*
 * Keeps bit n in word n / 32 at place n % 32. Range operations share ForWords, which pairs each
 * word with a mask, while SetAll, ClearAll and InvertAll work on whole words, even past the bit
 * count.
 */
#include "Base/BitArray.h"

#include <algorithm>
#include <bit>

namespace {

/// Calls for each word of a range of bits, with the mask of the bits that belong to it.
template <class Words, class Call>
void ForWords(Words& words, int first, int last, Call call)
{
    for (int word = first / 32; word <= last / 32; ++word) {
        // For bits 5 to 40, word 0 gets 0xFFFFFFE0 and word 1 gets 0x1FF. When both ends lie in
        // one word, both cuts apply.
        uint32_t mask = ~0u;
        if (word == first / 32)
            mask &= ~0u << (first % 32);
        if (word == last / 32)
            mask &= ~0u >> (31 - last % 32);
        call(words[word], mask);
    }
}

}  // namespace

void BitArray::SetNbBits(int bitCount)
{
    BitCount         = bitCount;
    const int needed = bitCount / 32 + 1;
    // Words never shrink here, so bits past a lowered count remain.
    if (bitCount != 0 && needed > Words.GetCount())
        Words.SetSize(needed, true);
}

void BitArray::SetRange(int first, int last)
{
    ForWords(Words, first, last, [](uint32_t& word, uint32_t mask) { word |= mask; });
}

void BitArray::ClearRange(int first, int last)
{
    ForWords(Words, first, last, [](uint32_t& word, uint32_t mask) { word &= ~mask; });
}

void BitArray::ToggleRange(int first, int last)
{
    ForWords(Words, first, last, [](uint32_t& word, uint32_t mask) { word ^= mask; });
}

void BitArray::SetAll()
{
    std::fill(Words.begin(), Words.end(), ~0u);
}

void BitArray::ClearAll()
{
    std::fill(Words.begin(), Words.end(), 0u);
}

void BitArray::InvertAll()
{
    for (uint32_t& word : Words)
        word = ~word;
}

int BitArray::FindNext(bool value, int from) const
{
    if (from >= BitCount)
        return -1;
    // Flipping turns a search for clear bits into one for set bits. From 3 in a word 0x0F, looking
    // for a clear bit leaves 0xFFFFFFF0, so 4 is found.
    const uint32_t flip   = value ? 0u : ~0u;
    uint32_t       wanted = (Words[from / 32] ^ flip) & ~0u << (from % 32);
    int            word   = from / 32;
    while (wanted == 0) {
        if (++word >= Words.GetCount())
            return -1;
        wanted = Words[word] ^ flip;
    }
    const int found = word * 32 + std::countr_zero(wanted);
    // The last word can have places past the count, and a hit there is none.
    return found < BitCount ? found : -1;
}

int BitArray::FindPrev(bool value, int from) const
{
    int bit = std::min(from, Words.GetCount() * 32 - 1);
    while (bit >= 0 && IsSet(bit) != value)
        --bit;
    return std::max(bit, -1);
}

int BitArray::CountSetInRange(int first, int last) const
{
    int count = 0;
    // CountSet on an empty set passes -1 as the last bit. Since -1 / 32 is 0, ForWords would still
    // visit word 0.
    if (first <= last)
        ForWords(Words, first, last, [&](uint32_t word, uint32_t mask) { count += std::popcount(word & mask); });
    return count;
}
