/*
 * Parameters can be set and read by number, and blending mixes the first five while later ones are
 * taken whole from one side.
 */
#include "Rendering/ScatterParams.h"

#include <gtest/gtest.h>

TEST(ScatterParams, AreKnownByNumberAndMixOnlyTheFirstFive)
{
    ScatterParams clear, hazy;
    hazy *= 3;
    hazy.SetParam(5, 100);
    hazy.SetParam(9, 100);
    EXPECT_EQ(&hazy.GetParam(9), &hazy.RayleighFactor);
    EXPECT_EQ(hazy.Distance, 100);

    const ScatterParams between = ScatterParams::Blend(clear, hazy, 0.5f);
    // Halfway between 1 and 3 times is 2 times, so SetParam(9) left this value alone.
    EXPECT_FLOAT_EQ(between.RayleighFactor, 2 * clear.RayleighFactor);
    EXPECT_EQ(between.Extinction, hazy.Extinction);
    EXPECT_EQ(between.Distance, clear.Distance);
}
