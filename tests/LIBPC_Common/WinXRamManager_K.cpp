/*
 * Checks where the allocator puts its blocks, and how long the manager above it waits before an
 * owner may drop its own copy of stored data.
 */
#include "LIBPC_Common/WinXRamManager_K.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

TEST(ARamXAllocator_K, TakesTheLowestGapThatFits)
{
    TestConsole      console;
    ARamXAllocator_K allocator(256);
    // Sizes are rounded up to 32: 33 takes 64 bytes at 0, and 1 takes 32 bytes at 64.
    const int        first = allocator.Allocate(33), second = allocator.Allocate(1);
    EXPECT_EQ(allocator.GetRange(second).Offset, 64u);

    allocator.Free(first);
    allocator.Free(ARamXAllocator_K::NoBlock);
    // 65 needs 96 bytes, too many for the gap of 64 at 0, so it goes behind the second block. 64
    // then fills that gap: 32 + 96 + 64 = 192 in use.
    EXPECT_EQ(allocator.GetRange(allocator.Allocate(65)).Offset, 96u);
    EXPECT_EQ(allocator.GetRange(allocator.Allocate(64)).Offset, 0u);
    EXPECT_EQ(allocator.GetUsedSize(), 192u);

    EXPECT_EQ(allocator.Allocate(0), ARamXAllocator_K::NoBlock);
    // 64 bytes are left, but 65 needs 96.
    EXPECT_EQ(allocator.Allocate(65), ARamXAllocator_K::NoBlock);
    EXPECT_EQ(console.TakeOutput(), "ARamXAllocator_K [MaxAlloc364 Align32 Size256] Increase AllocSize|");
}

TEST(WinXRamManager_K, KeepsDataThatTheirOwnerDropsWhenHeHasNoUseForThem)
{
    struct Owner : BaseObject_K {
        void ReleaseData() override { ++Releases; }
        int  Releases = 0;
    };
    TestObjects objects;
    objects.RegisterClass<Owner>("Owner", "");
    const HandleTo<Owner>      owner = objects.New<Owner>("Owner");
    WinXRamManager_K           memory;
    const XRamManager_K::Block block = memory.StoreBlock(5, owner);
    memory.Write(block, std::as_bytes(std::span("data")));

    const std::span<std::byte> copy = memory.FetchBlock(block, gData.FrameCounter);
    EXPECT_STREQ(reinterpret_cast<const char*>(copy.data()), "data");
    memory.ReleaseBuffer(copy);
    // The owner is told once, in the second round, and not again.
    for (const int releases : { 0, 1, 1 }) {
        gData.FrameCounter += WinXRamManager_K::KeptFrames;
        memory.Update(0);
        EXPECT_EQ(owner->Releases, releases);
    }

    // Begins at 1 because the block above already takes a place.
    for (int i = 1; i < ARamXAllocator_K::MaxBlocks; ++i)
        ASSERT_NE(memory.StoreBlock(1, {}), XRamManager_K::NoBlock);
    EXPECT_EQ(memory.StoreBlock(1, {}), XRamManager_K::NoBlock);
    EXPECT_NE(objects.Console.TakeOutput().find("Too many allocations"), std::string::npos);
}
