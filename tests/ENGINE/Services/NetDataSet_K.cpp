/*
 * Checks that fields are packed in the order of the list but found by their number: field 5 takes
 * bytes 0 to 11, field 2 bytes 12 to 18.
 */
#include "Services/NetDataSet_K.h"

#include <gtest/gtest.h>

TEST(NetDataSet, PutsFieldsInTheOrderOfTheList)
{
    NetDataSet_K              sets;
    const NetDataSet_K::Field fields[] = { { 5, NetDataSet_K::Vector, 0 }, { 2, NetDataSet_K::Bytes, 7 } };
    sets.SetDescriptor(3, fields, 42, 0, 0);
    const NetDataSet_K::Descriptor& set = sets.GetDescriptor(3);
    // Slots reach up to the highest number, 5; unlisted ones have type 0.
    ASSERT_EQ(set.Slots.GetCount(), 6);
    EXPECT_EQ(set.Size, 19u);
    EXPECT_EQ(set.Slots[5].Offset, 0);
    EXPECT_EQ(set.Slots[2].Offset, 12);
    EXPECT_EQ(set.Slots[2].Size, 7);
    EXPECT_EQ(set.Slots[3].Type, 0);
    EXPECT_EXIT(sets.SetDescriptor(64, fields, 0, 0, 0), testing::ExitedWithCode(1), "NetDataSet: To few Descriptors");
}
