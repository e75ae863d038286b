/*
 * Checks a cache with a fixed number of slots that are handed to parts of an owner. Taking a slot
 * from another part calls that part's ForgetCacheEntry, so that no part keeps an entry it has
 * lost.
 */
#include "Base/ObjectCache_K.h"

#include <gtest/gtest.h>

#include <array>

namespace {

/// Keeps the entry of each of its parts, as surfaces and height fields do.
struct Owner {
    void                    ForgetCacheEntry(uint16_t part) { Entries[part] = ObjectCache_K<Owner, int>::NoEntry; }
    std::array<uint16_t, 4> Entries{ 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF };
};

}  // namespace

TEST(ObjectCache_K, TakesWhatNobodyUsedForTheLongestTime)
{
    constexpr uint16_t        none = ObjectCache_K<Owner, int>::NoEntry;
    ObjectCache_K<Owner, int> cache;
    cache.Init(3, 2);
    Owner      owner;
    const auto take = [&](uint16_t part) {
        owner.Entries[part] = cache.TakeLeastRecent(owner, part);
        cache.Touch(owner.Entries[part]);
        return owner.Entries[part];
    };
    EXPECT_EQ(take(0), 2);
    EXPECT_EQ(take(1), 1);
    EXPECT_EQ(take(2), 0);
    // A slot has two items of its own; writing to one slot must not show in its neighbour.
    cache.GetItems(2)[1] = 5;
    EXPECT_EQ(cache.GetItems(1)[1], 0);

    cache.Touch(2);
    EXPECT_EQ(cache.GetSlotCount(), 3);
    EXPECT_EQ(cache.GetLruSlot(), 1);
    EXPECT_EQ(take(3), 1);
    // Touching slot 2 made slot 1 the oldest, so part 3 got it and part 1 lost its entry.
    EXPECT_EQ(owner.Entries, (std::array<uint16_t, 4>{ 2, none, 0, 1 }));

    cache.Leave(owner);
    EXPECT_EQ(owner.Entries, (std::array<uint16_t, 4>{ none, none, none, none }));
}
