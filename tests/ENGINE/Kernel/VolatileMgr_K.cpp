/*
 * Checks how long blocks live without being asked for, and that their ids and the fresh flag tell
 * a caller when the contents are gone.
 */
#include "Kernel/VolatileMgr_K.h"

#include <gtest/gtest.h>

TEST(VolatileMgr, WhatNobodyUsesGoes)
{
    VolatileMgr_K    manager;
    const VolatileId used = manager.Alloc(100, 1.0f);
    const VolatileId left = manager.Alloc(100, 1.0f);

    // 70 frames are about 1.17 seconds, longer than the lifetime of one second; asking in each
    // frame renews the used block.
    for (int frame = 0; frame < 70; ++frame) {
        manager.UpdateVolatileBlocks(1.0f / 60);
        EXPECT_TRUE(manager.Get(used));
    }

    EXPECT_FALSE(manager.Get(left));
}

TEST(VolatileMgr, ALongFrameExpiresNothing)
{
    VolatileMgr_K    manager;
    const VolatileId block = manager.Alloc(100, 1.0f);
    // Thirty times the lifetime, but in a single step.
    manager.UpdateVolatileBlocks(30);
    EXPECT_TRUE(manager.Get(block));
}

TEST(VolatileMgr, AnOldIdNeverNamesTheNextBlock)
{
    VolatileMgr_K    manager;
    const VolatileId first = manager.Alloc(8, 1);
    manager.FreeById(first);
    const VolatileId second = manager.Alloc(8, 1);

    EXPECT_FALSE(manager.Get(first));
    EXPECT_TRUE(manager.Get(second));
    EXPECT_FALSE(manager.Get({}));
}

TEST(VolatileMgr, GrownAndLostBlocksMustBeFilledAgain)
{
    VolatileMgr_K manager;
    VolatileId    id;
    bool          fresh = false;

    manager.GetOrAlloc(id, 100, 1, fresh);
    EXPECT_TRUE(fresh);
    manager.GetOrAlloc(id, 150, 1, fresh);  // half as much again was given at once
    EXPECT_FALSE(fresh);
    // 100 and its half make 150, so this is the first size that doesn't fit.
    manager.GetOrAlloc(id, 151, 1, fresh);
    EXPECT_TRUE(fresh);
}
