/*
 * Checks a hash table whose colliding keys move on to other slots. A removed entry must not cut
 * off those behind it, yet its place is to be used again. The last test compares a long run of
 * changes with std::map.
 */
#include "Base/HashTable_K.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <string>

TEST(HashTable, FindsPastWhatWasRemoved)
{
    HashTable_K table;
    ASSERT_EQ(table.GetCapacity(), 32);
    for (const uint32_t key : { 5u, 37u, 69u })  // one home slot
        EXPECT_TRUE(table.Insert(key, key * 2));
    EXPECT_FALSE(table.Insert(37, 1));

    EXPECT_TRUE(table.Remove(5));
    EXPECT_FALSE(table.Remove(5));
    EXPECT_EQ(table.Find(5), nullptr);
    ASSERT_NE(table.Find(69), nullptr);
    EXPECT_EQ(table.Find(69)->Value, 138u);
    EXPECT_TRUE(table.Insert(5, 0));
    EXPECT_EQ(table.Find(5)->Value, 0u);
}

TEST(HashTable, GrowsShrinksAndWalks)
{
    HashTable_K table;
    for (uint32_t key = 0; key < 25; ++key)
        table.Insert(key * 32, key);
    // Twenty-five entries are too many for 32 slots, so the table has doubled.
    EXPECT_EQ(table.GetCapacity(), 64);

    uint32_t sum = 0;
    for (const HashTable_K::Entry* entry = table.GetFirst(); entry; entry = table.GetNext())
        sum += entry->Value;
    EXPECT_EQ(sum, 300u);

    for (uint32_t key = 1; key < 25; ++key)
        table.Remove(key * 32);
    table.Compact();
    EXPECT_EQ(table.GetCapacity(), 2);
    EXPECT_NE(table.Find(0), nullptr);
    EXPECT_EQ(table.Find(1), nullptr);  // a full probe ends
}

TEST(HashTable, ReusesTheFirstRemovedPlace)
{
    HashTable_K table;
    table.Insert(5, 1);
    table.Insert(37, 2);
    table.Remove(5);
    // The search for 37 has to go on past the removed place; filling that at once would store the
    // key twice. A new key, 69, does take it and so comes before 37 in the walk.
    EXPECT_FALSE(table.Insert(37, 3));
    EXPECT_TRUE(table.Insert(69, 4));
    EXPECT_EQ(table.GetFirst()->Key, 69u);
}

TEST(HashTable, AgreesWithAMap)
{
    HashTableTo<std::string>        table;
    std::map<uint32_t, std::string> map;
    std::mt19937                    random(3);
    for (int step = 0; step < 20'000; ++step) {
        // Multiples of 64 share their low bits and so collide often; the fixed seed repeats the
        // same run.
        const uint32_t key = random() % 700 * 64;
        if (random() % 2)
            ASSERT_EQ(table.Insert(key, std::to_string(step)), map.emplace(key, std::to_string(step)).second);
        else
            ASSERT_EQ(table.Remove(key), map.erase(key) == 1);
    }
    size_t seen = 0;
    for (auto* entry = table.GetFirst(); entry; entry = table.GetNext(), ++seen)
        EXPECT_EQ(entry->Value, map.at(entry->Key));
    EXPECT_EQ(seen, map.size());
    EXPECT_EQ(table.GetCount(), static_cast<int>(seen));
}
