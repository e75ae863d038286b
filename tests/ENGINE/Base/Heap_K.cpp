/*
 * Puts the heap through random and chosen sequences of allocating, resizing and freeing, each test
 * on a region of its own. The tests look at where blocks land, whether their contents survive,
 * whether freed neighbours join, and how refusals and damage are reported. The heap is global
 * state behind free functions, so the fixture sets it up before a test and detaches it afterwards.
 */
#include "Base/Heap_K.h"

#include "platform/Memory.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <string>
#include <vector>

namespace {

bool IsAligned(const void* address, size_t alignment)
{
    return reinterpret_cast<uintptr_t>(address) % alignment == 0;
}

class Heap : public testing::Test {
protected:
    explicit Heap(size_t size = 1 << 20) : Region(platform::ReserveMemory(size)) { s_InitHeap(Region); }
    ~Heap() override
    {
        // The heap is given an empty region first, so it no longer refers to this memory when it
        // is released.
        s_InitHeap({});
        platform::ReleaseMemory(Region);
    }

    std::span<std::byte> Region;
};

using HeapDeathTest = Heap;

}  // namespace

TEST_F(Heap, SurvivesARandomLife)
{
    // The fill byte lets a later step see whether another block has written into this one.
    struct Block {
        unsigned char* Address;
        size_t         Size;
        unsigned char  Fill;
    };
    std::vector<Block> blocks;
    std::mt19937       random(7);
    const uint32_t     free = K_GetFreeMem();

    for (int step = 0; step < 40'000; ++step) {
        // Most sizes stay below 300, and about one in sixteen is drawn from up to 19,999; zero is
        // possible too.
        const size_t size      = random() % (random() % 16 ? 300 : 20'000);
        // The shift is 0 to 5, which gives alignments from 16 to 512.
        const size_t alignment = size_t{ 16 } << random() % 6;
        const auto   fill      = static_cast<unsigned char>(step);
        const auto   kind      = random() % 8;
        // Kinds 0 to 3 allocate, 4 resizes and 5 to 7 free. With no blocks left to choose from, a
        // step allocates whatever its kind. A full heap may answer null, and then nothing is
        // recorded.
        if (kind < 4 || blocks.empty()) {
            void* address = kind == 0 ? s_MallocEnd(size, alignment) : s_Malloc(size, alignment);
            if (address) {
                ASSERT_TRUE(IsAligned(address, alignment));
                std::memset(address, fill, size);
                blocks.push_back({ static_cast<unsigned char*>(address), size, fill });
            }
            continue;
        }
        Block&       block = blocks[random() % blocks.size()];
        // Resizing has to keep only what fits in both sizes: from 300 to 100 bytes the first 100
        // are compared.
        const size_t kept  = kind == 4 ? std::min(size, block.Size) : block.Size;
        if (kind == 4) {
            auto* moved = static_cast<unsigned char*>(s_Realloc(block.Address, size));
            // After a failed resize the old block is still valid, so its record stays unchanged.
            if (!moved)
                continue;
            block.Address = moved;
        }
        ASSERT_TRUE(std::all_of(block.Address, block.Address + kept, [&block](unsigned char byte) { return byte == block.Fill; }));
        if (kind == 4) {
            block.Size = size;
            std::memset(block.Address, block.Fill, size);
        } else {
            s_Free(block.Address);
            // The last record takes the place of the freed one, which saves moving the others.
            block = blocks.back();
            blocks.pop_back();
        }
        if (step % 500 == 0) {
            ASSERT_TRUE(s_TestIntegrity());
        }
    }

    for (const Block& block : blocks)
        s_Free(block.Address);
    EXPECT_TRUE(s_TestIntegrity());
    EXPECT_EQ(s_ShowUnmarked(), 0);
    // With everything freed the region must be one block again, with as much free memory as at the
    // start.
    EXPECT_EQ(s_GetFreeBlockCount(), 1);
    EXPECT_EQ(K_GetFreeMem(), free);
}

TEST_F(Heap, TakesTheSmallestBlockThatFits)
{
    // The walls stay allocated so that the three holes can't join. The large hole lies lowest and
    // is freed first, so neither address nor order of freeing explains why the small ones are
    // taken before it.
    void* large = s_Malloc(1000, 16);
    void* wall1 = s_Malloc(16, 16);
    void* small = s_Malloc(200, 16);
    void* wall2 = s_Malloc(16, 16);
    void* twin  = s_Malloc(200, 16);
    void* wall3 = s_Malloc(16, 16);
    s_Free(large);
    s_Free(twin);
    s_Free(small);

    EXPECT_EQ(s_Malloc(190, 16), small);  // of two equal ones the lower
    EXPECT_EQ(s_Malloc(190, 16), twin);
    EXPECT_EQ(s_Malloc(190, 16), large);
    for (void* wall : { wall1, wall2, wall3 })
        s_Free(wall);
}

TEST_F(Heap, JoinsFreedNeighboursInAnyOrder)
{
    const int orders[][3]{ { 0, 1, 2 }, { 0, 2, 1 }, { 1, 0, 2 }, { 1, 2, 0 }, { 2, 0, 1 }, { 2, 1, 0 } };
    for (const auto& order : orders) {
        // A block of size zero still has an address of its own and must join with its neighbours
        // like the others.
        void* blocks[]{ s_Malloc(100, 16), s_Malloc(0, 16), s_Malloc(100, 128) };
        EXPECT_NE(blocks[0], blocks[1]);
        for (int index : order)
            s_Free(blocks[index]);
        EXPECT_EQ(s_GetFreeBlockCount(), 1);
    }
}

TEST_F(Heap, KeepsItsTopForLargeBuffers)
{
    // The border lies at eight tenths of the region; an ordinary allocation is expected below it.
    const std::byte* top    = Region.data() + Region.size() / 10 * 8;
    auto*            buffer = static_cast<std::byte*>(s_MallocEnd(1000, 16));
    EXPECT_GT(buffer + 1000 + 24, Region.data() + Region.size());

    // A hole of the right size up there isn't used while anything lower fits.
    void* wall = s_MallocEnd(16, 16);
    s_Free(buffer);
    void* low = s_Malloc(1000, 16);
    EXPECT_LT(low, top);
    s_Free(wall);
    s_Free(low);
}

TEST_F(Heap, ResizesInPlaceOnlyWhenFull)
{
    void* block = s_Malloc(1000, 16);
    void* wall  = s_Malloc(16, 16);
    // Taking the largest free block whole leaves no free block at all, which is the state the next
    // calls need.
    void* rest  = s_MallocEnd(K_GetLargestFreeBlock() - 8, 16);
    ASSERT_NE(rest, nullptr);
    EXPECT_EQ(s_GetFreeBlockCount(), 0);
    EXPECT_EQ(s_Malloc(16, 16), nullptr);
    EXPECT_TRUE(s_TestIntegrity());

    // A refused resize leaves the block usable, as the next two calls show. Going back up to 900
    // works in place because the block was made for 1000.
    EXPECT_EQ(s_Realloc(block, 2000), nullptr);
    EXPECT_EQ(s_Realloc(block, 300), block);
    EXPECT_EQ(s_Realloc(block, 900), block);
    s_Free(rest);
    // Once there is free memory, even a smaller size moves the block.
    void* moved = s_Realloc(block, 300);
    EXPECT_NE(moved, block);
    s_Free(moved);
    s_Free(wall);
}

TEST_F(Heap, RefusesWhatCannotFit)
{
    EXPECT_EQ(s_Malloc(Region.size(), 16), nullptr);
    // Anything added to this size for alignment or bookkeeping could wrap around to a small
    // number. The next size has only zeros in its low 32 bits and would look like 0 if cut to
    // them.
    EXPECT_EQ(s_Malloc(SIZE_MAX - 4, 16), nullptr);
    EXPECT_EQ(s_MallocEnd(size_t{ 1 } << 36, 512), nullptr);
    EXPECT_EQ(s_Realloc(nullptr, 16), nullptr);
}

TEST_F(Heap, TellsOfBlocksInARange)
{
    auto* first  = static_cast<std::byte*>(s_Malloc(100, 16));
    auto* second = static_cast<std::byte*>(s_Malloc(40, 16));
    s_MarkBlocks(true);
    void* third = s_Malloc(10, 16);

    // Marking covers the blocks that exist at that moment, so only the third is unmarked.
    EXPECT_EQ(s_ShowUnmarked(), 1);
    // Both ends of the range count. Blocks in it are numbered from 0, so 1 is the second: 40 bytes
    // asked for, 48 taken.
    EXPECT_EQ(s_CountBlocksInRange(first, second), 2);
    char line[64];
    ASSERT_TRUE(s_DescribeBlockInRange(1, line, first, second));
    EXPECT_STREQ(line, "| Size : 40/48 |");
    EXPECT_FALSE(s_DescribeBlockInRange(2, line, first, second));
    for (void* block : { static_cast<void*>(first), static_cast<void*>(second), third })
        s_Free(block);
}

TEST_F(HeapDeathTest, EndsTheProgramWhenDamaged)
{
    auto* first  = static_cast<std::byte*>(s_Malloc(24, 16));
    auto* second = static_cast<std::byte*>(s_Malloc(24, 16));
    s_Free(second);
    // EXPECT_EXIT runs its statement in a child process, so the heap here outlives the failure and
    // the test can go on.
    EXPECT_EXIT(s_Free(second), testing::ExitedWithCode(1), "Free of an invalid block");

    std::memset(first, 0xFF, 32);  // eight bytes too many
    // The integrity test only reports the damage, whereas freeing or allocating ends the program.
    EXPECT_FALSE(s_TestIntegrity());
    EXPECT_EXIT(s_Free(first), testing::ExitedWithCode(1), "Free of an invalid block");
    EXPECT_EXIT(s_Malloc(24, 16), testing::ExitedWithCode(1), "Memory Integrity Error \\(Alloc\\)");
}
