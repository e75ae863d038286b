/*
 * Checks that the memory manager ends the program with code 20 and a message when it can't get its
 * memory.
 */
#include "LIBPC_Common/MemoryManager_K.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#ifndef __SANITIZE_ADDRESS__  // which needs its own address space
TEST(PcMemoryManagerDeathTest, EndsTheProgramWithoutMemory)
{
    auto startWithoutMemory = [] {
        // The limit equals the region alone, and the running program already takes some of it.
        // EXPECT_EXIT runs this in a child process, so the limit doesn't stay.
        const rlimit limit{ Hi_MemoryManager_K::RegionSize, Hi_MemoryManager_K::RegionSize };
        setrlimit(RLIMIT_AS, &limit);
        MemoryManager_K manager;
        manager.Init();
    };
    EXPECT_EXIT(startWithoutMemory(), testing::ExitedWithCode(20), "Not enough memory");
}
#endif
