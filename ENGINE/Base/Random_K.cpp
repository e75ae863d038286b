/*
 * Draws pseudo-random numbers from two independent streams: a shuffled integer generator behind
 * K_Rand and K_RandRange, and a float recurrence whose state the caller may hold. Seeding the
 * first stream only stores a value at or below 0; the next draw then builds the table. The shared
 * states are changed without a lock.
 */
#include "Base/Random_K.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>

namespace {

/// Multiplicative generator of Park and Miller behind a shuffle table of Bays and Durham.
struct Generator {
    int32_t                 Seed       = 0;  ///< 0 or below: the first draw makes the table from its absolute value
    int32_t                 LastOutput = 0;
    std::array<int32_t, 32> Table{};

    int32_t Step() { return Seed = static_cast<int32_t>(int64_t{ Seed } * 16807 % 2147483647); }

    void FillTable()
    {
        Seed = std::max(-Seed, 1);
        for (int i = 0; i < 8; ++i)
            Step();
        for (int i = 31; i >= 0; --i)
            Table[i] = Step();
        LastOutput = Table[0];
    }

    int32_t Draw()
    {
        if (Seed <= 0 || LastOutput == 0)
            FillTable();
        const int32_t next  = Step();
        // Outputs stay below 2^31, so the shift leaves an index from 0 to 31. The previous output
        // picks the entry to hand out, and the fresh step takes its place.
        int32_t&      entry = Table[LastOutput >> 26];
        LastOutput          = entry;
        entry               = next;
        return LastOutput;
    }
};

Generator  gGenerator;
FastRandom gFastRandom;

}  // namespace

float K_Rand()
{
    constexpr float belowOne = 1.0f - 0x1p-23f;
    // A draw close to 2^31 rounds up to it as a float, which would give exactly 1.
    return std::min(static_cast<float>(gGenerator.Draw()) * 0x1p-31f, belowOne);
}

int32_t K_RandRange(int32_t a, int32_t b)
{
    // For 1 to 6 the width is about 5.9999, so truncation gives 0 to 5.
    const float width = static_cast<float>(static_cast<float>(b - a) + 0.9998999834060669);
    return a + static_cast<int32_t>(K_Rand() * width);
}

void K_InitRandomSeed(int32_t seed)
{
    // Seeds 5 and -5 both become -5. The lowest int32_t is raised by one, since FillTable negates
    // it.
    gGenerator.Seed = std::max(seed < 0 ? seed : -seed, -std::numeric_limits<int32_t>::max());
    K_Rand();
}

void K_ResetRandom()
{
    gGenerator  = {};
    gFastRandom = {};
}

void K_FastRandInit(FastRandom& state, float seed)
{
    state = { seed, 0.5f };
}

float K_FastRand(FastRandom& state)
{
    const auto mixed = static_cast<float>((state.Value * 8.214545249938965 + state.Seed) * 1.4154547452926636);
    // The mantissa alone, as a number from 1 to 2.
    state.Value = std::bit_cast<float>((std::bit_cast<uint32_t>(mixed) & 0x007FFFFFu) | 0x3F800000u) - 1.0f;
    return state.Value;
}

float K_FastRand()
{
    return K_FastRand(gFastRandom);
}

float K_FastRandRange(FastRandom& state, float a, float b)
{
    return a + K_FastRand(state) * (b - a);
}

int32_t K_FastRandInt(FastRandom& state, int32_t a, int32_t b)
{
    return a + static_cast<int32_t>(K_FastRand(state) * static_cast<float>(b - a + 1));
}
