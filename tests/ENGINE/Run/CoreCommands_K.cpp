/*
 * Runs console lines against a small test engine and checks what they leave in gData, what they
 * print and whether they are refused. The fixture hangs a logging renderer and an input manager
 * into gData and registers the core commands before a test sends its first line. Tests then go
 * through Run for the effect, or through OutputOf for the printed text. Scripts started by a
 * command finish over later frames, so those tests run frames until the interpreter is idle before
 * they look at the result.
 */
#include "Run/CoreCommands_K.h"
#include "Kernel/Language_K.h"
#include "Kernel/Parameters_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"
#include "TestScripts.h"

#include <gtest/gtest.h>

namespace {

/// Writes down which picture settings and screen shots it is asked for.
class ListeningRenderer : public Renderer_K {
public:
    // Packs the three values into one number so that swapped arguments show: 1, 2 and 3 become 1 +
    // 20 + 300 = 321.
    void SetGammaRamp(float brightness, float contrast, float gamma) override
    {
        Log += std::to_string(brightness + contrast * 10 + gamma * 100);
    }
    void SetBrightness(float value) override { Log += "b" + std::to_string(value); }
    void SetContrast(float value) override { Log += "c" + std::to_string(value); }
    void SaveScreenshot(std::string_view fileName) override { Log += fileName; }

    std::string Log;
};

class Commands : public testing::Test {
protected:
    Commands()
    {
        gData.MainRdr  = &Renderer;
        gData.InputMgr = &Input;
        K_RegisterCoreCommands();
        Engine.Cons.TakeOutput();
    }
    // Runs before the members are destroyed, so the pointers are gone before Renderer and Input
    // are. Engine is declared first and therefore destroyed last, when gData no longer points at
    // either of them.
    ~Commands() override
    {
        gData.MainRdr  = nullptr;
        gData.InputMgr = nullptr;
    }

    bool Run(std::string_view line)
    {
        // Output of earlier lines is thrown away here, so OutputOf returns just what this line
        // prints.
        Engine.Cons.TakeOutput();
        return Engine.Cons.ExecuteLine(line, LineEcho::Silent);
    }
    /// What the line prints, '!' before it when it is refused.
    std::string OutputOf(std::string_view line)
    {
        const bool done = Run(line);
        return (done ? "" : "!") + Engine.Cons.TakeOutput();
    }

    TestScripts       Engine;
    ListeningRenderer Renderer;
    InputPlatForm_K   Input;
};

}  // namespace

TEST_F(Commands, Quit)
{
    EXPECT_TRUE(Run("x"));
    EXPECT_TRUE(gData.MustQuit);
    EXPECT_TRUE(gData.Cons->IsHeldBy(ConsoleHold::Quit));
    gData.MustQuit = false;
}

TEST_F(Commands, SetTheClock)
{
    EXPECT_EQ(OutputOf("SetFrame"), "Nb Frames ??|");
    EXPECT_EQ(OutputOf("SetFrame 1 2"), "Too much parameters|");
    Run("SetFrame 2");
    EXPECT_EQ(gData.FixedFrameCount, 2);
    // A negative count is ignored and the 2 from before stays.
    Run("SetFrame -1");
    EXPECT_EQ(gData.FixedFrameCount, 2);
    Run("SetFrame 0");

    EXPECT_EQ(OutputOf("SetTimeFactor abc"), "Time Factor ??|");
    // Just the first of the three is accepted: 0 and 5 are out of range and leave the factor at
    // 0.5.
    Run("SetTimeFactor 0.5; SetTimeFactor 0; SetTimeFactor 5");
    EXPECT_EQ(gData.TimeFactor, 0.5f);
    Run("SetTimeFactor On");
    EXPECT_EQ(gData.TimeFactor, 1);

    // A period of -3 still switches the blocking on, with 2 as the period; the call without a
    // number switches it off.
    Run("SetBlockFrame -3");
    EXPECT_TRUE(gData.BlockFrame);
    EXPECT_EQ(gData.BlockPeriod, 2);
    Run("SetBlockFrame");
    EXPECT_FALSE(gData.BlockFrame);
}

TEST_F(Commands, SwitchFlags)
{
    // Each row gives the flag's state before and after the line. EnableDebugMOuse works on an
    // inverted flag, so ON clears it and 0 sets it. Unknown words differ by command: "abc" leaves
    // DisplayFPS on, while "anything" turns DisableConsole off.
    const struct {
        const char* Line;
        EngineFlag  Flag;
        bool        Before, After;
    } cases[] = {
        { "DisplayFPS", EngineFlag::DisplayFps, false, true },
        { "DisplayFPS 1", EngineFlag::DisplayFps, true, true },
        { "DisplayFPS abc", EngineFlag::DisplayFps, true, true },
        { "DisplayFPS 0", EngineFlag::DisplayFps, true, false },
        { "DoSkelDynamic off", EngineFlag::SkeletonDynamics, true, false },
        { "DoSkelDynamic", EngineFlag::SkeletonDynamics, false, true },
        { "DisableConsole on", EngineFlag::ConsoleOff, false, true },
        { "DisableConsole anything", EngineFlag::ConsoleOff, true, false },
        { "EnableDebugMOuse ON", EngineFlag::DebugMouseOff, true, false },
        { "EnableDebugMOuse 0", EngineFlag::DebugMouseOff, false, true },
        { "PosPersoDebug 1", EngineFlag::PlayerPosition, false, true },
        { "SkipMOvie 0", EngineFlag::SkipMovies, true, false },
        { "EnablePopupMenu", EngineFlag::PopupMenu, false, true },
    };
    for (const auto& c : cases) {
        gData.EngineFlags = {};
        gData.EngineFlags.Put(c.Flag, c.Before);
        EXPECT_TRUE(Run(c.Line)) << c.Line;
        EXPECT_EQ(gData.EngineFlags.Has(c.Flag), c.After) << c.Line;
        // With the tested flag taken out nothing may remain, which catches a command that touches
        // a second flag.
        gData.EngineFlags.Clear(c.Flag);
        EXPECT_TRUE(gData.EngineFlags.IsEmpty()) << c.Line;
    }
    // A missing argument and a surplus one are refused with the same message.
    EXPECT_EQ(OutputOf("PosPersoDebug"), "!Too much parameters|? Command PosPersoDebug|");
    EXPECT_EQ(OutputOf("EnablePopupMenu 1 2"), "!Too much parameters|? Command EnablePopupMenu|");

    Run("EnableVSYnc off; EnableBloomEffect");
    EXPECT_FALSE(Renderer.Flags.Has({ RenderFlag::VSync, RenderFlag::Glow }));
    Run("SwitchScreenMode 1");
    EXPECT_EQ(gData.ScreenAspect, 16.0f / 9);
}

TEST_F(Commands, ReachTheRenderer)
{
    // Without arguments the ramp gets neutral values: brightness 0, contrast 1 and gamma 1 add up
    // to 0 + 10 + 100 = 110.
    Run("SetGammaRamp 1 2 3;SetGammaRamp");
    EXPECT_EQ(Renderer.Log, "321.000000110.000000");
    Renderer.Log.clear();
    Run("SetBrightness 0.5;SetContrast");
    EXPECT_EQ(Renderer.Log, "b0.500000c1.000000");
    EXPECT_EQ(OutputOf("SetBrightness abc"), "!Too much or invalid parameters|? Command SetBrightness|");
    Renderer.Log.clear();
    // A shot without a name takes the next free number, and a named one uses none up, so SS after
    // "Mine" gets 002.
    Run("ScreenShot;ScreenShot Mine;SS");
    EXPECT_EQ(Renderer.Log, "C:\\TEMP\\KUVON_001.TGAC:\\TEMP\\MineC:\\TEMP\\KUVON_002.TGA");

    Engine.Write("KUVON_001.TGA", "x");
    Engine.Write("Other.TGA", "x");
    // The .TGA ending alone does not get a picture deleted: Other.TGA has it too and must survive.
    Run("CleanTempPic");
    EXPECT_FALSE(platform::FileExists("C:\\TEMP\\KUVON_001.TGA"));
    EXPECT_TRUE(platform::FileExists("C:\\TEMP\\Other.TGA"));
}

TEST_F(Commands, RefuseWhatCantBe)
{
    // SwapStartButton 0 belongs in this list just as long as there is no joystick; the same line
    // succeeds below, after AddJoyStick.
    for (const char* line : { "SRC", "BSRC", "SwapStartButton 0", "SwapStartButton -1", "InitRandomSeed", "InitRandomSeed x", "TransText 5",
                              "SetLanguage", "PutParameter", "ReadParameters", "MemoryGraphColor" })
        EXPECT_FALSE(Run(line)) << line;
    EXPECT_EQ(OutputOf("Help"), "? No Help Console in MASTER Mode|");

    EXPECT_TRUE(Run("AddJoyStick"));
    EXPECT_TRUE(Run("SwapStartButton 0"));
    EXPECT_FALSE(Run("SwapStartButton 1"));
    // Numbers too large for 32 bits are accepted here and in SetLanguage, not refused.
    EXPECT_TRUE(Run("InitRandomSeed -99999999999"));
    EXPECT_TRUE(Run("SetLanguage 99999999999"));
}

TEST_F(Commands, CheckHandlesOnlyOnceAtATime)
{
    EXPECT_TRUE(Run("CheckHandles"));
    EXPECT_TRUE(Run("AsynchCheckHandles"));
    // The first asynchronous check is still under way, as no frame has run since, so a second one
    // is refused. CheckHandles above is done when it returns and blocks nothing.
    EXPECT_FALSE(Run("AsynchCheckHandles"));
    gData.ClassMgr->StopAsynchCheck();
}

TEST_F(Commands, TuneTheGame)
{
    Run("PutParameter 5 2.5");
    EXPECT_EQ(K_GetParameter(5), 0) << "no set is open";

    platform::MakeFolder("PARAM");
    platform::File file;
    file.Open("PARAM\\PP003.TSC", platform::OpenWrite | platform::OpenCreate | platform::OpenTruncate);
    file.Write("PP 5 2.5\nPP 6 -1\nPP 7 BIG\n", 27);
    file.Close();
    // The number is padded to three digits to make the file name, so 3 reads PP003.TSC. The script
    // runs over several frames, hence the loop.
    Run("ReadParameters 3");
    while (gData.Cons->Interp->IsActive())
        Engine.RunFrame();
    EXPECT_EQ(K_GetParameter(5), 2.5f);
    EXPECT_EQ(K_GetParameter(6), -1);
    // A word as value is kept as the checksum of its name, and case does not count: BIG in the
    // file equals "big" here.
    EXPECT_EQ(K_GetParameterName(7), K_NameCrc("big"));

    // Numbers out of range are no error for the console, but they must not disturb the stored
    // parameters, as the reads below show.
    for (const char* line : { "PP 16384 1", "PP -1 1", "PP 99999999999 1" })
        EXPECT_TRUE(Run(line)) << line;
    // Reading wraps around at 16384: 16389 - 16384 = 5, so the line shows the 2.5 of parameter 5.
    EXPECT_EQ(OutputOf("PP 16389"), "Param 16389 : 2.500000|");
    EXPECT_EQ(OutputOf("PP -1"), "Param -1 : 0.000000|");
    EXPECT_EQ(K_GetParameter(-1), 0);

    // After -1 the 7 is not stored and parameter 5 keeps its 2.5, just as PutParameter had no
    // effect before a set was read.
    Run("ReadParameters -1");
    Run("PP 5 7");
    EXPECT_EQ(K_GetParameter(5), 2.5f);
    platform::DeleteFile("PARAM\\PP003.TSC");
}

TEST_F(Commands, RegisterTexts)
{
    platform::MakeFolder("TRTEXT");
    platform::File file;
    file.Open("TRTEXT\\TT02.PC", platform::OpenWrite | platform::OpenCreate | platform::OpenTruncate);
    const std::string_view text = "TransText 12 \"Bonjour le monde\"\nTransText 13 100%%\n";
    file.Write(text.data(), text.size());
    file.Close();

    // Language 2 is read from TT02.PC, which must exist by now; its lines are run as commands in
    // the frames that follow.
    Run("SetLanguage 2");
    std::string output;
    while (gData.Cons->Interp->IsActive())
        output += Engine.RunFrame();
    EXPECT_STREQ(Language_K::GetText(12), "Bonjour le monde");
    // Both percent signs survive, so the text is stored as written and not run through a
    // formatter.
    EXPECT_STREQ(Language_K::GetText(13), "100%%");
    // DisableConsole ON is the one line echoed; the TransText lines after it stay unseen. The flag
    // is clear again once the script has ended.
    EXPECT_EQ(output, "+ DisableConsole ON|");
    EXPECT_FALSE(gData.EngineFlags.Has(EngineFlag::ConsoleOff));

    Run("FreeLanguage");
    // A freed text reads as an empty string, not as null.
    EXPECT_STREQ(Language_K::GetText(12), "");
    Language_K::FreeAll();
    platform::DeleteFile("TRTEXT\\TT02.PC");
}
