/*
 * Saves a small bigfile, loads it again and again, and compares the counts of handles and memory
 * blocks with those from before the rounds. Opening a file doesn't keep its resources; a library
 * command does, until it is taken back.
 */
#include "Base/Hi_MemoryManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "TestEngine.h"
#include "Writer/World.h"
#include "platform/Clock.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

TEST(Levels, LeaveNothingBehindWhenTheyGo)
{
    constexpr int   resources = 4;  // the library and three nodes
    writer::BigFile file;
    writer::AddNodes(file, { .Name = "CRATE", .Sons = { { .Name = "LID" }, { .Name = "LOCK" } } });
    writer::AddLibrary(file, "DB:>TEST.TGAMEOBJ", { "CRATE" });
    ASSERT_TRUE(file.Save(platform::TempFolder() + "/TEST.DPC"));

    TestEngine engine;
    engine.Execute("SetDBPath C:\\TEMP;EnableBF Read;SetBFPath C:\\TEMP\\ C:\\TEMP\\");
    const auto load = [&] {
        engine.Execute("OpenBF TEST");
        // The file is read by another thread while frames run. The limit ends the wait if the file
        // never closes, and the check below then fails.
        for (int frame = 0; frame < 10'000 && gData.ClassMgr->IsBigFileOpened(); ++frame) {
            engine.RunFrames(1);
            platform::SleepMilliseconds(1);  // frames are faster than the thread that reads
        }
        EXPECT_FALSE(gData.ClassMgr->IsBigFileOpened());
        engine.Execute("CloseBF");
    };
    const auto countObjects = [&] {
        // Objects that nobody holds have to go before they are counted.
        engine.Execute("CheckHandles");
        return gData.ClassMgr->GetHandleCount();
    };

    // One load comes before the first count, so that what the engine makes once and keeps isn't
    // taken for a leak.
    load();
    const int objects = countObjects(), blocks = Hi_MemoryManager_K::GetCurrent()->GetNbAlloc();
    for (int round = 0; round < 3; ++round) {
        load();
        EXPECT_TRUE(engine.Execute("LoadObjectLib TEST"));
        EXPECT_EQ(countObjects(), objects + resources) << "a library is held";
        load();
        EXPECT_EQ(countObjects(), objects + resources) << "what is there isn't made twice";
        EXPECT_TRUE(engine.Execute("RemoveObjectLib TEST"));
        EXPECT_EQ(countObjects(), objects);
        EXPECT_EQ(Hi_MemoryManager_K::GetCurrent()->GetNbAlloc(), blocks) << "round " << round;
    }
}
