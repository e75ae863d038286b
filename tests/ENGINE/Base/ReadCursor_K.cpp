/*
 * Checks a reader that takes values from a run of bytes in order. The first read that asks for too
 * much marks it as failed, and later reads give 0, so a caller can read a whole record and ask
 * once at the end.
 */
#include "Base/ReadCursor_K.h"

#include <gtest/gtest.h>

#include <array>

namespace {

template <size_t N>
ReadCursor_K Over(const std::array<uint8_t, N>& bytes)
{
    return ReadCursor_K(std::as_bytes(std::span(bytes)));
}

}  // namespace

TEST(ReadCursor, ReadsUnalignedValuesInOrder)
{
    // The leading 7 puts the 32-bit value at an odd place; its lowest byte comes first.
    const std::array<uint8_t, 9> bytes{ 7, 0x78, 0x56, 0x34, 0x12, 2, 9, 1, 2 };
    ReadCursor_K                 cursor = Over(bytes);

    EXPECT_EQ(cursor.Read<uint8_t>(), 7);
    EXPECT_EQ(cursor.Read<uint32_t>(), 0x12345678u);
    EXPECT_TRUE(cursor.Read<bool>());  // any value but 0
    cursor.Skip(1);
    std::array<uint8_t, 2> rest;
    cursor.ReadInto(std::span(rest));
    EXPECT_EQ(rest, (std::array<uint8_t, 2>{ 1, 2 }));
    EXPECT_EQ(cursor.Left(), 0u);
    EXPECT_FALSE(cursor.Failed());
}

TEST(ReadCursor, StaysFailedAfterTheFirstReadPastTheEnd)
{
    const std::array<uint8_t, 3> bytes{ 1, 2, 3 };
    ReadCursor_K                 cursor = Over(bytes);

    std::array<uint16_t, 2> target{ 5, 5 };
    cursor.ReadInto(std::span(target));
    // Four bytes were wanted and three were there: the target is zeroed, not partly filled.
    EXPECT_EQ(target, (std::array<uint16_t, 2>{}));
    EXPECT_EQ(cursor.Read<uint8_t>(), 0);  // although three bytes were left
    EXPECT_TRUE(cursor.Failed());
}

TEST(ReadCursor, RefusesCountsThatTheRestCannotHold)
{
    const std::array<uint8_t, 12> bytes{ 2, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1 };
    // Two elements of 4 bytes fill the remaining 8 exactly; at 5 bytes they would need 10.
    EXPECT_EQ(Over(bytes).ReadCount(4), 2u);

    ReadCursor_K cursor = Over(bytes);
    EXPECT_EQ(cursor.ReadCount(5), 0u);
    EXPECT_TRUE(cursor.Failed());
}
