/*
 * Runs the whole program through WinMain with a small game class and checks its exit code, its
 * window and what it leaves behind. The fixture puts a script in the working folder whose exit
 * command ends the run, so no test has to stop the loop itself. The game class notes the state of
 * the engine during a frame, because the window and the console are gone once WinMain returns.
 */
#include "LIBPC_Common/WinMain.h"

#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Rendering/Renderer_K.h"
#include "platform/Paths.h"
#include "platform/Process.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

/// A game without anything of its own, that only looks at what the PC gives it.
class TestProgram : public WinProgram_K {
public:
    void SetProductInfo() override { WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor"); }
    // Takes its notes before the base class handles messages, so even a run that ends in its first
    // frame has been looked at. The flags hold what the last frame saw.
    bool PumpMessages() override
    {
        ++Frames;
        HadPicture    = gData.MainRdr->GetScreenWidth() == 1280 && gWin.MainWindow->GetSize().Width == 1280;
        WasFullScreen = gData.EngineFlags.Has(EngineFlag::FullScreen) && gWin.MainWindow->IsFullScreen();
        FirstArgument = gData.Arguments[0];
        return WinProgram_K::PumpMessages();
    }

    int         Frames        = 0;
    bool        HadPicture    = false;
    bool        WasFullScreen = false;
    std::string FirstArgument;
};

class WinMainTest : public testing::Test {
protected:
    WinMainTest()
    {
        std::filesystem::create_directories(platform::TempFolder() + "/data");
        std::filesystem::current_path(platform::TempFolder() + "/data");
        // The odd case of the command shows that scripts are read without regard to case. Without
        // this line the runs would not end.
        std::ofstream("user.tsc") << "eXit\r\n";
    }
    // Leaves the folder again, so that the working folder doesn't carry over to later tests.
    ~WinMainTest() override { std::filesystem::current_path("/"); }
};

}  // namespace

TEST_F(WinMainTest, RunsUntilTheScriptEndsIt)
{
    // The second run fails if the first leaves globals such as the console or the window set.
    for (int run = 0; run < 2; ++run) {  // the engine starts again in one process
        TestProgram program;
        EXPECT_EQ(WinMain(program, "\"my file\" x"), 0);
        EXPECT_GE(program.Frames, 1);
        EXPECT_TRUE(program.HadPicture);
        EXPECT_FALSE(program.WasFullScreen);
        // The quotes group the words and are dropped, so "my file" is one argument.
        EXPECT_EQ(program.FirstArgument, "my file");
        EXPECT_EQ(gData.Cons, nullptr);
        EXPECT_EQ(gWin.MainWindow, nullptr);
    }
}

TEST_F(WinMainTest, ASettingFillsTheScreen)
{
    std::ofstream("Settings.txt") << "[Brindlemoor]\nVideoFullScreen = 1\n";
    TestProgram program;
    EXPECT_EQ(WinMain(program, ""), 0);
    EXPECT_TRUE(program.WasFullScreen);
}

TEST_F(WinMainTest, WithoutPcManagersThereIsNoPicture)
{
    TestProgram program;
    EXPECT_EQ(WinMain(program, "-I"), 0);
    // With -I the run still reaches its frames and ends with 0, only without a renderer picture.
    EXPECT_FALSE(program.HadPicture);
}

TEST_F(WinMainTest, ASecondOneIsRefused)
{
    // Holds the name that the program takes for itself, and must live until WinMain has returned.
    const platform::InstanceLock first("Brindlemoor");
    TestProgram                  program;
    testing::internal::CaptureStderr();
    EXPECT_EQ(WinMain(program, ""), 1);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("already running"), std::string::npos);
    // The refusal comes before the first frame.
    EXPECT_EQ(program.Frames, 0);
}
