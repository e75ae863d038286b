/*
 * Lends a fixed number of entries to the parts of surfaces and checks who loses one when none is
 * free. A surface remembers its entry numbers, and the cache calls it back when it takes one away.
 */
#include "Kernel/ObjectCache_K.h"

#include <gtest/gtest.h>

#include <array>
#include <memory>

namespace {

constexpr uint16_t NoEntry = 0xFFFF;

struct Surface {
    std::array<uint16_t, 4> Entries{ NoEntry, NoEntry, NoEntry, NoEntry };

    void ForgetCacheEntry(int part) { Entries[part] = NoEntry; }

    uint16_t Use(ObjectCache_K<Surface, int>& cache, uint16_t part)
    {
        if (Entries[part] == NoEntry)
            Entries[part] = cache.TakeLeastRecent(*this, part);
        // Touching at each use, not just when taking, is what makes the order one of last use.
        cache.Touch(Entries[part]);
        return Entries[part];
    }
};

} // namespace

TEST(ObjectCache, GivesTheEntryThatWasUnusedForLongest)
{
    ObjectCache_K<Surface, int> cache;
    cache.Init(3, 5);
    Surface a, b;
    EXPECT_EQ(a.Use(cache, 0), 2);
    EXPECT_EQ(a.Use(cache, 1), 1);
    EXPECT_EQ(b.Use(cache, 3), 0);
    EXPECT_EQ(a.Use(cache, 0), 2);

    // Entries were used in the order 2, 1, 0, 2, so 1 is the oldest.
    EXPECT_EQ(b.Use(cache, 0), 1);
    EXPECT_EQ(a.Entries[1], NoEntry);
    EXPECT_EQ(a.Entries[0], 2);
    EXPECT_EQ(cache.GetItems(1).size(), 5u);
    EXPECT_EQ(cache.GetItems(1).data() + 5, cache.GetItems(2).data());

    cache.DropAll();
    EXPECT_EQ(a.Entries[0], NoEntry);
    EXPECT_EQ(b.Entries[3], NoEntry);
}

TEST(ObjectCache, NeverSpeaksToAnOwnerThatLeft)
{
    ObjectCache_K<Surface, int> cache;
    cache.Init(2, 1);
    Surface stays;
    auto leaves = std::make_unique<Surface>();
    leaves->Use(cache, 0);
    leaves->Use(cache, 1);
    // Must come before the owner dies, or the next take would call into freed memory.
    cache.Leave(*leaves);
    leaves.reset();
    stays.Use(cache, 0);
    stays.Use(cache, 1);
    EXPECT_NE(stays.Entries[0], stays.Entries[1]);
}
