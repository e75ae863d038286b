/*
 * Checks two random generators: a shared one behind K_Rand, which must give known numbers and
 * repeat them for the same seed, and a fast one whose state the caller holds.
 */
#include "Base/Random_K.h"

#include <gtest/gtest.h>

#include <array>
#include <limits>

namespace {

std::array<float, 100> Draws()
{
    std::array<float, 100> draws;
    for (float& draw : draws)
        draw = K_Rand();
    return draws;
}

}  // namespace

TEST(Random, KnownSequence)
{
    K_ResetRandom();
    // First outputs of the published generator for seed 1.
    EXPECT_FLOAT_EQ(K_Rand(), 0.41599935f);
    EXPECT_FLOAT_EQ(K_Rand(), 0.091964912f);
    EXPECT_FLOAT_EQ(K_Rand(), 0.75641048f);
}

TEST(Random, SeedsRepeatTheirSequence)
{
    K_ResetRandom();
    const auto fresh = Draws();
    K_InitRandomSeed(5);
    const auto five = Draws();
    // The sign of a seed is ignored, and 0 counts as 1.
    K_InitRandomSeed(-5);
    EXPECT_EQ(Draws(), five);
    K_InitRandomSeed(1);
    const auto one = Draws();
    K_InitRandomSeed(0);
    EXPECT_EQ(Draws(), one);
    EXPECT_NE(one, five);
    K_ResetRandom();
    EXPECT_EQ(Draws(), fresh);
    // This seed has no positive counterpart in 32 bits, yet the sequence must not get stuck.
    K_InitRandomSeed(std::numeric_limits<int32_t>::min());
    EXPECT_NE(K_Rand(), K_Rand());
}

TEST(Random, EveryValueOfARange)
{
    std::array<int, 6> seen{};
    for (int i = 0; i < 60000; ++i)
        ++seen.at(K_RandRange(-2, 3) + 2);
    for (int count : seen)
        EXPECT_NEAR(count, 10000, 500);
    EXPECT_EQ(K_RandRange(3, 3), 3);
}

TEST(Random, FastGeneratorCoversItsRange)
{
    FastRandom         state;
    std::array<int, 4> seen{};
    for (int i = 0; i < 40000; ++i)
        ++seen.at(K_FastRandInt(state, 0, 3));
    for (int count : seen)
        EXPECT_GT(count, 5000);

    K_FastRandInit(state, 0.3f);
    const float first = K_FastRand(state);
    EXPECT_NE(K_FastRand(state), first);
    K_FastRandInit(state, 0.3f);
    EXPECT_EQ(K_FastRand(state), first);
}
