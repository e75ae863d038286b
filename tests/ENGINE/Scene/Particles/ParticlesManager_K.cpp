/*
 * Checks the pool from which particle blocks draw their elements. A block is at first just an
 * index; GetBlock gives it elements and reports whether it had to fill it anew, while TouchBlock
 * marks it as used but returns null if it has none. Update moves the clock by which unused blocks
 * lose their elements to others, so whoever holds an index must expect to find the block empty
 * again.
 */
#include "Scene/Particles/ParticlesManager_K.h"

#include <gtest/gtest.h>

#include <random>
#include <set>
#include <vector>

namespace {

// Follows the live list from its first element to the negative index that ends it.
std::vector<int> Walk(const ParticleBlock_K& block)
{
    std::vector<int> live;
    for (int i = block.GetFirst(); i >= 0; i = block.Get(i).Next)
        live.push_back(i);
    return live;
}

}  // namespace

TEST(ParticlesManager, GrowsInSteps)
{
    ParticlesManager_K pool;
    bool               refilled = false;
    EXPECT_EQ(pool.GetElementCount(), 2);
    EXPECT_EQ(pool.NewBlock(0), ParticlesManager_K::NoBlock);
    EXPECT_EQ(pool.GetBlock(ParticlesManager_K::NoBlock, refilled), nullptr);

    const int block = pool.NewBlock(3);
    EXPECT_EQ(pool.TouchBlock(block), nullptr);
    ASSERT_NE(pool.GetBlock(block, refilled), nullptr);
    EXPECT_TRUE(refilled);
    EXPECT_EQ(pool.GetElementCount(), 21);
    EXPECT_NE(pool.TouchBlock(block), nullptr);
    pool.GetBlock(block, refilled);
    EXPECT_FALSE(refilled);

    const int large = pool.NewBlock(28'000);
    ASSERT_NE(pool.GetBlock(large, refilled), nullptr);
    // The pool has a ceiling for everything together: with 28,000 taken, even 3000 more are
    // refused, and a block that can't be filled comes back as null.
    for (int size : { 3000, 40'000, 65'535 })
        EXPECT_EQ(pool.GetBlock(pool.NewBlock(size), refilled), nullptr) << size;
}

TEST(ParticlesManager, ParticlesLiveInTheOrderOfTheirBirth)
{
    ParticlesManager_K pool;
    bool               refilled = false;
    ParticleBlock_K&   block    = *pool.GetBlock(pool.NewBlock(4), refilled);
    int                born[4];
    for (int& element : born)
        element = block.Spawn();
    EXPECT_EQ(block.Spawn(), -1);

    block.Kill(born[1]);
    block.Kill(born[3]);
    EXPECT_EQ(Walk(block), (std::vector<int>{ born[0], born[2] }));
    // The element killed last is the first to be used again, and it joins the end of the live
    // list, so the list keeps the order of birth whatever the indices are.
    EXPECT_EQ(block.Spawn(), born[3]);
    EXPECT_EQ(Walk(block), (std::vector<int>{ born[0], born[2], born[3] }));
    for (int element : { born[0], born[3], born[2] })
        block.Kill(element);
    EXPECT_EQ(block.GetLiveCount(), 0);
    EXPECT_EQ(block.GetSpareCount(), 4);
    // Killing a dead element must change nothing, or it would be counted as spare twice.
    block.Kill(born[0]);
    EXPECT_EQ(block.GetSpareCount(), 4);
}

TEST(ParticlesManager, TakesFromBlocksThatNobodyUses)
{
    ParticlesManager_K pool;
    bool               refilled = false;
    const int          idle = pool.NewBlock(10), alsoIdle = pool.NewBlock(10), used = pool.NewBlock(10);
    for (int block : { idle, alsoIdle, used })
        pool.GetBlock(block, refilled)->Spawn();
    for (int frame = 0; frame < 25 * 60; ++frame) {  // past the clock's period
        pool.Update(1.0f / 60);
        pool.TouchBlock(used);
    }

    const int count = pool.GetElementCount();
    // The 40 elements are found without growth because the two idle blocks give up theirs, live
    // particles included; the block touched in each frame keeps its own.
    pool.GetBlock(pool.NewBlock(40), refilled);
    EXPECT_EQ(pool.GetElementCount(), count);
    EXPECT_EQ(pool.TouchBlock(idle), nullptr);
    EXPECT_EQ(pool.TouchBlock(alsoIdle), nullptr);
    EXPECT_EQ(pool.TouchBlock(used)->GetLiveCount(), 1);

    // The index outlives its elements: asking again fills the block anew, with no particle left
    // from before.
    ParticleBlock_K* block = pool.GetBlock(idle, refilled);
    EXPECT_TRUE(refilled);
    EXPECT_EQ(block->GetLiveCount(), 0);
    EXPECT_EQ(block->GetSpareCount(), 10);
}

TEST(ParticlesManager, NeverLosesOrSharesAnElement)
{
    ParticlesManager_K pool;
    // The fixed seed makes each run take the same steps.
    std::mt19937       random(2);
    std::vector<int>   blocks;
    for (int step = 0; step < 5000; ++step) {
        bool refilled = false;
        if (blocks.empty() || random() % 12 == 0)
            blocks.push_back(pool.NewBlock(1 + random() % 60));
        const size_t pick = random() % blocks.size();
        if (random() % 20 == 0) {
            pool.ReleaseBlock(blocks[pick]);
            blocks.erase(blocks.begin() + pick);
        } else if (ParticleBlock_K* block = pool.GetBlock(blocks[pick], refilled)) {
            // Up to 19 births may be more than the block holds; the surplus calls just return -1.
            for (int i = random() % 20; i > 0; --i)
                block->Spawn();
            const std::vector<int> live = Walk(*block);
            if (!live.empty())
                block->Kill(live[random() % live.size()]);
        }
        pool.Update(0.1f);
        if (random() % 50 == 0)
            pool.Shrink();

        std::set<int> seen;
        for (int index : blocks) {
            // Touching counts as use, so about one block in eight is looked at and the rest can
            // grow old enough to be taken.
            const ParticleBlock_K* block = random() % 8 ? nullptr : pool.TouchBlock(index);
            for (int element : block ? Walk(*block) : std::vector<int>()) {
                ASSERT_LT(element, pool.GetElementCount());
                ASSERT_TRUE(seen.insert(element).second);
            }
        }
    }
    for (int block : blocks)
        pool.ReleaseBlock(block);
    pool.Shrink();
    // Shrinking may go below the 2 elements of a new pool, down to none, and the pool must still
    // grow from there.
    EXPECT_EQ(pool.GetElementCount(), 0);
    bool refilled = false;
    EXPECT_NE(pool.GetBlock(pool.NewBlock(5), refilled), nullptr);
}
