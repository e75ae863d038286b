#include "Kernel/Language_K.h"
#include "Kernel/Parameters_K.h"
#include "TestEngine.h"
#include "platform/Clock.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

/// A script as players' machines run it: read by the worker thread, then run frame by frame. Its end, with another
/// script half done and lines that wait, leaves nothing behind.
TEST(ConsoleInEngine, RunsScriptsUntilTheEngineEnds)
{
    const auto write = [](const char* path, std::string_view text) {
        platform::MakeFolder("C:\\TEMP");
        platform::File file;
        ASSERT_TRUE(file.Open(path, platform::OpenWrite | platform::OpenCreate | platform::OpenTruncate));
        file.Write(text.data(), text.size());
    };
    write("C:\\TEMP\\Start.tsc", "#IFDEF _BIGFILE\nSetTimeFactor 0.5\n#ELSE\nSetTimeFactor 0.25\n#ENDIF\nCheckHandles\n"
                                 "SRC C:\\TEMP\\Slow.tsc one\nNbHandle\n");
    write("C:\\TEMP\\Slow.tsc", "SetBrightness 0.%1\nSetTimeFactor 2\nPause\nSetTimeFactor 3\n");

    for (int run = 0; run < 2; ++run) {
        TestEngine engine;
        EXPECT_TRUE(engine.Execute("BSource C:\\TEMP\\Start.tsc"));
        for (int frame = 0; frame < 5000 && !gData.Cons->IsHeld(); ++frame) {
            engine.RunFrames(1);
            platform::SleepMilliseconds(1);
        }
        EXPECT_TRUE(gData.Cons->IsHeldBy(ConsoleHold::Pause));
        EXPECT_EQ(gData.TimeFactor, 2);
        gData.Cons->Interpret("SetTimeFactor 4");
        engine.Execute("SRC C:\\TEMP\\Start.tsc");
        engine.RunFrames(1);
        EXPECT_EQ(gData.TimeFactor, 2);
    }
}
