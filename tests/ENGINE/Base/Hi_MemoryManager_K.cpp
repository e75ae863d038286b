/*
 * Exercises the engine heap through the global K_ functions and through the manager object that
 * counts what they do. In the tests a manager is initialised first, blocks are then taken and
 * given back, and Shutdown comes last, because it ends the program when counted blocks remain. The
 * K_ functions take no manager as argument, yet the counters of the one just initialised follow
 * them. The tests that depend on the layout of the engine's own heap, or on the program's end, are
 * left out when KUVON_SYSTEM_HEAP is defined.
 */
#include "Base/Hi_MemoryManager_K.h"

#include "Base/DynArray_K.h"
#include "Base/Memory_K.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

TEST(MemoryManager, RunsManyTimesAndTakesWhatIsOlder)
{
    // Takes its memory before a manager exists and keeps it after the last one has gone, so its
    // block crosses Init and Shutdown three times.
    DynArray_K<int> older;
    older.Add(1);
    for (int run = 0; run < 3; ++run) {
        Hi_MemoryManager_K manager;
        ASSERT_TRUE(manager.Init());
        older.SetSize(older.GetCount() + 100);
        // Growing the array under this manager leaves the count of live blocks at 0; otherwise
        // Shutdown would take the array for a leak.
        EXPECT_EQ(manager.GetNbAlloc(), 0);

        void* block = K_Alloc(10);
        block       = K_Realloc(block, 100'000);
        K_Free(nullptr);
        EXPECT_EQ(manager.GetNbAlloc(), 1);
        // Requests add up here even when no new block results: the total is 3 while a single block
        // is live.
        EXPECT_EQ(manager.GetAllocPerPeriod(), 3);
        EXPECT_TRUE(K_Verify());
        K_Free(block);
        older.Compact();
        manager.Shutdown();
    }
    EXPECT_EQ(older[0], 1);
}

TEST(MemoryManager, CountsByPeriodsOfTwoSeconds)
{
    Hi_MemoryManager_K manager;
    ASSERT_TRUE(manager.Init());
    void* block = K_Alloc(1000);
    // A period ends when more than 2 seconds have gathered: exactly 2.0 is not enough, 2.01 is.
    // The peak stays 0 until that moment, and the count of requests then starts again from 0.
    EXPECT_FALSE(manager.Update(2.0f));
    EXPECT_EQ(manager.GetPeakUsedMem(), 0u);
    EXPECT_TRUE(manager.Update(0.01f));
    EXPECT_EQ(manager.GetAllocPerPeriod(), 0);
    EXPECT_EQ(manager.GetPeakUsedMem(), manager.GetUsedMem());
    K_Free(block);
    manager.Shutdown();
}

TEST(MemoryManager, GivesClassesTheEngineHeap)
{
    struct Base : EngineAllocated {
        virtual ~Base() = default;
    };
    struct alignas(64) Child : Base {
        std::byte Bytes[100];
    };
    Hi_MemoryManager_K manager;
    ASSERT_TRUE(manager.Init());
    {
        std::unique_ptr<Base> object = std::make_unique<Child>();
        EXPECT_EQ(reinterpret_cast<uintptr_t>(object.get()) % 64, 0u);
        // An array is one block whatever its length, so three elements and the single object make
        // 2.
        const auto several = std::make_unique<Base[]>(3);
        EXPECT_EQ(manager.GetNbAlloc(), 2);
    }
    manager.Shutdown();
}

TEST(MemoryManager, AChildMayTakeWhatIsAskedOfTheManager)
{
    struct Child : Hi_MemoryManager_K {
        void* Alloc(size_t size, size_t alignment, const char* tag, std::source_location where) override
        {
            Tags += tag;
            return Hi_MemoryManager_K::Alloc(size, alignment, tag, where);
        }
        std::string Tags;
    } manager;
    ASSERT_TRUE(manager.Init());
    // The tag "plain" never reaches the override, as the final value of Tags shows; K_ManagerAlloc
    // does go through it.
    K_Free(K_Alloc(10, 16, "plain"));
    void* const pixels = K_ManagerAlloc(10, 128, "PIXELS");
    EXPECT_EQ(reinterpret_cast<uintptr_t>(pixels) % 128, 0u);
    K_ManagerFree(pixels);
    EXPECT_EQ(manager.Tags, "PIXELS");
    manager.Shutdown();
}

#ifndef KUVON_SYSTEM_HEAP
TEST(MemoryManager, KnowsTheBlocksOfARange)
{
    Hi_MemoryManager_K manager;
    ASSERT_TRUE(manager.Init());
    const uint32_t   before = manager.GetHeapAllocated();
    std::byte* const first  = static_cast<std::byte*>(K_Alloc(1000));
    std::byte* const second = static_cast<std::byte*>(K_Alloc(2000));
    EXPECT_GE(manager.GetHeapAllocated(), before + 3000);
    EXPECT_GE(manager.GetFreeBlockCount(), 1);
    EXPECT_TRUE(manager.GetBase() <= first && first < manager.GetBase() + manager.GetTotalMem());

    // Both ends belong to the range, since the block that starts at its upper end is counted too.
    EXPECT_EQ(manager.CountBlocksInRange(first, second), 2);
    char text[200];
    EXPECT_TRUE(manager.DescribeBlockInRange(0, text, second, second));
    // Matching the first digit alone leaves room for a recorded size somewhat above the 2000 bytes
    // asked for.
    EXPECT_NE(std::string_view(text).find("Size : 2"), std::string_view::npos) << text;
    EXPECT_FALSE(manager.DescribeBlockInRange(1, text, second, second));
    testing::internal::CaptureStderr();
    manager.PrintBlocksInRange(first, first);
    const std::string printed = testing::internal::GetCapturedStderr();
    EXPECT_TRUE(printed.find("Size : 1") != std::string::npos && printed.find("Size : 2") == std::string::npos) << printed;

    std::byte* const last = static_cast<std::byte*>(K_AllocEnd(1000));
    EXPECT_GT(last, manager.GetBase() + manager.GetTotalMem() / 2) << "far from the others";
    K_Free(last);

    K_ManagerFree(first);
    K_ManagerFree(second);
    K_ManagerFree(nullptr);
    EXPECT_EQ(manager.GetNbAlloc(), 0);
    manager.Shutdown();
}

TEST(MemoryManagerDeathTest, EndsTheProgram)
{
    Hi_MemoryManager_K manager;
    ASSERT_TRUE(manager.Init());
    // EXPECT_EXIT runs its statement in a child process, so the heap of this process stays usable.
    // 2^30 bytes are 1048576 kb.
    EXPECT_EXIT(K_Alloc(size_t{ 1 } << 30, 16, "PIXELS"), testing::ExitedWithCode(1),
                "mem in file .*Not enough mem; alloc: 1048576kb \"PIXELS\"");
    void* forgotten = K_Alloc(10);
    EXPECT_EXIT(manager.Shutdown(), testing::ExitedWithCode(1), "NbLeak==1 in file .*Leaks Found");
    // The Shutdown above ended the child alone; here the block is still live and must be freed
    // before the real Shutdown.
    K_Free(forgotten);
    manager.Shutdown();
}
#endif
