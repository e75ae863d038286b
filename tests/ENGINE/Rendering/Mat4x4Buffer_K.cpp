#include "Rendering/Mat4x4Buffer_K.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

#include <set>

TEST(Mat4x4Buffer_K, GivesEachSlotItsOwnPair)
{
    TestObjects objects;
    Mat4x4Buffer_K buffer;
    EXPECT_EQ(buffer.GetUsedCount(), 1);
    EXPECT_EQ(buffer.GetFreeSlotCount(), 4665);
    EXPECT_EQ(buffer.NewSlot(), 1);

    const uint16_t slot = buffer.NewSlot();
    buffer.WriteMatrix(slot).SetTranslation({ 1, 2, 3 });
    buffer.SwapFrames();
    EXPECT_TRUE(buffer.WriteMatrix(slot).GetTranslation().IsEqual({}));
    EXPECT_TRUE(buffer.GetMatrix(slot, 0).GetTranslation().IsEqual({ 1, 2, 3 }));
    EXPECT_EQ(buffer.CountMatrices(slot), 2);

    buffer.FreeSlot(slot);
    EXPECT_EQ(buffer.GetUsedCount(), 2);
    EXPECT_EQ(buffer.GetPeakCount(), 4);
}

TEST(Mat4x4Buffer_K, EndsTheProgramWhenTheStockIsUsedUp)
{
    TestObjects objects;
    Mat4x4Buffer_K buffer;
    std::set<const Mat4x4*> given;
    for (int i = 1; i < Mat4x4Buffer_K::Capacity; ++i)
        given.insert(&buffer.WriteMatrix(buffer.NewSlot()));
    EXPECT_EQ(given.size(), Mat4x4Buffer_K::Capacity - 1u);
    EXPECT_DEATH(buffer.NewSlot(), "Increase User_NbMatrix");
}
