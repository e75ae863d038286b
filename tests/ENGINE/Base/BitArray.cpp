/*
 * Checks a bit array's searches, counts and range changes, above all at the borders: an empty
 * array, a start at the count, and spare bits behind the last one. The range test repeats its
 * changes bit by bit on a vector and compares the two.
 */
#include "Base/BitArray.h"

#include <gtest/gtest.h>

#include <vector>

TEST(BitArray, SearchesStopAtTheCount)
{
    BitArray bits(32);
    bits.SetAll();
    EXPECT_EQ(bits.FindNext(false, 0), -1);
    EXPECT_EQ(bits.FindNext(true, 31), 31);
    EXPECT_EQ(bits.FindNext(true, 32), -1);
    bits.ClearRange(0, 31);
    EXPECT_EQ(bits.FindNext(true, 0), -1);  // the spare bits behind the count are still set
    EXPECT_EQ(BitArray().FindNext(true, 0), -1);
    // With no bits at all, a backward search may start beyond the end and still gives -1.
    EXPECT_EQ(BitArray().FindPrev(false, 5), -1);
    EXPECT_EQ(BitArray().CountSet(), 0);
}

TEST(BitArray, AllAtOnce)
{
    BitArray bits(40);
    bits.SetRange(3, 5);
    // Both ends of a range belong to it, so 3 to 5 are three bits and 40 - 3 = 37 are set after
    // inverting.
    bits.InvertAll();
    EXPECT_EQ(bits.CountSet(), 37);
    EXPECT_FALSE(bits.IsSet(4));
    bits.ClearAll();
    EXPECT_EQ(bits.CountSet(), 0);
}

TEST(BitArray, RangesAgreeWithSingleBits)
{
    // A hundred bits don't fill whole words, so the last word has spare bits.
    constexpr int size = 100;
    for (int first = 0; first < size; first += 7) {
        for (int last = first; last < size; last += 5) {
            BitArray          bits(size);
            std::vector<bool> wanted(size);
            // The callback gets the old bit, so one loop can set, toggle and clear.
            const auto        change = [&](int from, int to, auto value) {
                for (int i = from; i <= to; ++i)
                    wanted[i] = value(wanted[i]);
            };
            bits.SetRange(first, last);
            change(first, last, [](bool) { return true; });
            bits.ToggleRange(first / 2, last);
            change(first / 2, last, [](bool old) { return !old; });
            bits.ClearRange(first / 2, first);
            change(first / 2, first, [](bool) { return false; });

            int count = 0, next = bits.FindNext(true, 0), previous = -1;
            for (int i = 0; i < size; ++i) {
                ASSERT_EQ(bits.IsSet(i), wanted[i]) << i << " of " << first << " to " << last;
                if (!wanted[i])
                    continue;
                ASSERT_EQ(next, i);
                ASSERT_EQ(i == 0 ? -1 : bits.FindPrev(true, i - 1), previous);
                next     = bits.FindNext(true, i + 1);
                previous = i;
                ++count;
            }
            ASSERT_EQ(next, -1);
            ASSERT_EQ(bits.CountSet(), count);
        }
    }
}
