#include "Run/Main_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "TestLoading.h"
#include "Writer/Places.h"

#include <gtest/gtest.h>

TEST(Engine, StartsAndEndsAgainAndAgain)
{
    for (int i = 0; i < 20; ++i) {
        TestEngine engine;
        engine.RunFrames(3);
        EXPECT_EQ(gData.FrameCounter, 3u);
    }
}

/// Whoever quits while a level loads must not see a crash or a leak.
TEST(Engine, EndsInTheMiddleOfALoad)
{
    writer::BigFile file;
    for (const char* const name : { "DB:>ONE.TXT", "DB:>TWO.TXT", "DB:>THREE.TXT" })
        writer::AddText(file, name, std::string(3000, 'x'));
    platform::MakeFolder("C:\\TEMP");
    ASSERT_TRUE(writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC"), file.Build()));
    ASSERT_TRUE(writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC.STR"), file.BuildIndexed()));

    for (const char* const line : { "OpenBF TEST", "OpenBFS TEST" })
        for (int frames = 0; frames < 10; ++frames) {
            TestEngine engine;
            gData.ClassMgr->IsBigFileRead = true;
            gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
            ASSERT_TRUE(engine.Execute(line));
            gData.Cons->InterpretLine("CheckHandles");
            for (int i = 0; i < frames; ++i) {
                engine.RunFrames(1);
                platform::SleepMilliseconds(1);
            }
        }
}

TEST(Engine, ReportsWhatEachManagerTook)
{
    TestEngine engine;
    EXPECT_TRUE(engine.Printed(">? 0B Missing Memory After ClassManager_K Manager ("));
    EXPECT_TRUE(engine.Printed(">? 0B Missing Memory After XRamManager_K Manager ("));
}

TEST(FrameClock, StepsStayWithinTheirLimits)
{
    struct Case {
        const char* line;
        float       step;
    };
    const Case cases[] = {
        { "SetFrame 2", 2.0f / 60 },
        { "SetFrame 10", 1.0f / 15 },  // as after a long stall
        { "SetFrame 0.05", 1.0f / 600 },
    };
    TestEngine engine;
    for (const Case& c : cases) {
        engine.Execute(c.line);
        engine.RunFrames(1);
        EXPECT_FLOAT_EQ(gData.FrameStep, c.step) << c.line;
    }
}

TEST(FrameClock, TheFrameAfterAHandleCheckDoesNotPayForIt)
{
    TestEngine engine;
    engine.Execute("CheckHandles");
    engine.RunFrames(1);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 30);
    engine.RunFrames(1);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 60);
}

TEST(FrameClock, ALimitedFrameRateSkipsFrames)
{
    TestEngine engine;
    engine.Execute("SetBlockFrame 1000");
    const uint32_t before = gData.FrameCounter;
    engine.RunFrames(5);
    EXPECT_EQ(gData.FrameCounter, before);
    engine.Execute("SetBlockFrame");
    engine.RunFrames(5);
    EXPECT_EQ(gData.FrameCounter, before + 5);
}

TEST(Pause, EndsWithATimeStep)
{
    TestEngine engine;
    EXPECT_FALSE(K_BeginPause());
    EXPECT_TRUE(K_BeginPause());  // somebody paused before

    K_EndPause();
    EXPECT_TRUE(gData.ManipulatorMgr->Paused);
    engine.RunFrames(1);
    EXPECT_FALSE(gData.ManipulatorMgr->Paused);
    EXPECT_FLOAT_EQ(gData.FrameStep, 1.0f / 30);
}

TEST(CommandLine, SplitsIntoArguments)
{
    struct Case {
        std::string              text;
        std::vector<std::string> arguments;
    };
    const Case cases[] = {
        { R"(a "b c"  d)", { "a", "b c", "d" } },
        { "1 2 3 4 5 6 7 8 9 10", { "1", "2", "3", "4", "5", "6", "7", "8" } },
        { std::string(300, 'x') + " y", { "y" } },
        { "a \"never closed", { "a", "never closed" } },
        { "a \"", { "a" } },
        { "", {} },
    };
    for (const Case& c : cases) {
        Globals globals;
        globals.K_ParseCommandLine(c.text);
        std::vector<std::string> found;
        for (const std::string& argument : globals.Arguments) {
            if (!argument.empty())
                found.push_back(argument);
        }
        EXPECT_EQ(found, c.arguments) << c.text;
    }
}
