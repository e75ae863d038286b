/*
 * Checks how a growing array manages its storage and its elements. Storage grows by a fixed step
 * given as a template argument, and Clear and SetSize give spare room back unless told to keep it.
 * Elements are copied, moved and removed as objects, and stored arrays are read through a bounded
 * cursor.
 */
#include "Base/DynArray_K.h"

#include <gtest/gtest.h>

#include <array>
#include <numeric>
#include <string>

TEST(DynArray, GrowsByItsStep)
{
    DynArray_K<int> list;
    EXPECT_EQ(list.Add(5), 0);
    EXPECT_EQ(list.GetSpare(), 31);
    for (int i = 1; i < 33; ++i)
        EXPECT_EQ(list.Add(i), i);
    // The 33rd element needs a second step of 32: 64 - 33 = 31 are spare.
    EXPECT_EQ(list.GetSpare(), 31);
    list.Compact();
    EXPECT_EQ(list.GetSpare(), 0);
    EXPECT_EQ(list.GetCount(), 33);
    EXPECT_EQ(list[32], 32);
}

TEST(DynArray, SizeAndSpare)
{
    DynArray_K<int> list;
    for (int i = 0; i < 10; ++i)
        list.Add(i + 1);

    list.Clear(true);
    EXPECT_EQ(list.GetSpare(), 32);
    const int* storage = list.Data();
    list.SetSize(20, true);
    EXPECT_EQ(list.Data(), storage);
    EXPECT_EQ(list.GetSpare(), 12);
    EXPECT_EQ(std::accumulate(list.begin(), list.end(), 0), 0);  // what was there before doesn't come back
    list.SetSize(15);
    EXPECT_EQ(list.GetSpare(), 0);
    list.Clear();
    EXPECT_EQ(list.Data(), nullptr);
}

TEST(DynArray, HoldsMoreThanEighteenBitsCount)
{
    DynArray_K<uint8_t, 16384> list;
    for (int i = 0; i < 262'145; ++i)
        list.Add(static_cast<uint8_t>(i));
    // This is 2^18 + 1, one more than sixteen steps of 16384 hold, so the storage has 17 * 16384 =
    // 278,528 places.
    EXPECT_EQ(list.GetCount(), 262'145);
    list.Clear(true);
    EXPECT_EQ(list.GetSpare(), 278'528);
}

TEST(DynArray, MovesElementsThatOwnSomething)
{
    struct alignas(32) Entry {
        std::string        Text;  // short texts point into themselves
        DynArray_K<int, 4> Numbers;
    };
    DynArray_K<Entry, 2> list;
    for (int i = 0; i < 9; ++i)
        list.Add({ std::to_string(i), { i, i } });
    // From 0 to 8 and another 0, removing the first and then the last but one, 8, leaves 12345670.
    list.Add(list[0]);
    list.Remove(0);
    list.Remove(list.GetCount() - 2);

    DynArray_K<Entry, 2> copy  = list;
    DynArray_K<Entry, 2> moved = std::move(list);
    // The copy must own its numbers, or this 100 would put a mark into the text below.
    copy[0].Numbers[0]         = 100;
    ASSERT_EQ(moved.GetCount(), 8);
    std::string texts;
    for (const Entry& entry : moved)
        texts += entry.Text + (entry.Numbers[0] == std::stoi(entry.Text) ? "" : "!");
    EXPECT_EQ(texts, "12345670");
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_EQ(reinterpret_cast<uintptr_t>(moved.Data()) % 32, 0u);
}

TEST(DynArray, LoadsStoredArraysWithinTheirData)
{
    const std::array<uint32_t, 4> stored{ 3, 10, 20, 30 };
    const auto                    bytes = std::as_bytes(std::span(stored));

    DynArray_K<uint32_t> list;
    ReadCursor_K         cursor(bytes);
    ASSERT_TRUE(list.Load(cursor));
    const std::span<const uint32_t> loaded = list;
    EXPECT_TRUE(std::equal(loaded.begin(), loaded.end(), stored.begin() + 1, stored.end()));

    // Fifteen bytes end inside the last value; the failed load also drops what the list held
    // before.
    ReadCursor_K tooShort(bytes.first(15));
    EXPECT_FALSE(list.Load(tooShort));
    EXPECT_TRUE(list.IsEmpty());
}
