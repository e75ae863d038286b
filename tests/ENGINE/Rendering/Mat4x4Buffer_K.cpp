/*
 * Checks a store of matrices handed out by slot number, where each slot has a pair: one is written
 * in the current frame while the other keeps what was written before the last SwapFrames.
 */
#include "Rendering/Mat4x4Buffer_K.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

#include <set>

TEST(Mat4x4Buffer_K, GivesEachSlotItsOwnPair)
{
    TestObjects    objects;
    Mat4x4Buffer_K buffer;
    EXPECT_EQ(buffer.GetUsedCount(), 1);
    EXPECT_EQ(buffer.GetFreeSlotCount(), 4665);
    // Slot 0 is in use from the start, which is why the used count began at 1.
    EXPECT_EQ(buffer.NewSlot(), 1u);

    const uint32_t slot = buffer.NewSlot();
    buffer.WriteMatrix(slot).SetTranslation({ 1, 2, 3 });
    buffer.SwapFrames();
    // After the swap this is the other matrix of the pair, not yet written.
    EXPECT_TRUE(buffer.WriteMatrix(slot).GetTranslation().IsEqual({}));
    EXPECT_TRUE(buffer.GetMatrix(slot, 0).GetTranslation().IsEqual({ 1, 2, 3 }));
    EXPECT_EQ(buffer.CountMatrices(slot), 2);

    buffer.FreeSlot(slot);
    EXPECT_EQ(buffer.GetUsedCount(), 2);
    EXPECT_EQ(buffer.GetPeakCount(), 4);
}

TEST(Mat4x4Buffer_K, GrowsWhenTheStockIsUsedUpAndSaysSoOnce)
{
    // Far above the stock of 4665, and also more than 16 bits can number.
    constexpr size_t    slots = 70'000;
    TestObjects         objects;
    Mat4x4Buffer_K      buffer;
    const uint32_t      first = buffer.NewSlot();
    const Mat4x4* const place = &buffer.WriteMatrix(first);
    objects.Console.TakeOutput();

    std::set<const Mat4x4*> given;
    for (size_t i = 0; i < slots; ++i)
        given.insert(&buffer.WriteMatrix(buffer.NewSlot()));
    EXPECT_EQ(given.size(), slots);
    // Growing must not move matrices already given out, since callers may hold their addresses.
    EXPECT_EQ(&buffer.WriteMatrix(first), place);
    EXPECT_EQ(objects.Console.TakeOutput(), "Increase User_NbMatrix in your Config_K.cpp|");
}
