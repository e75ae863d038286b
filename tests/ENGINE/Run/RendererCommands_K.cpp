/*
 * Sends the renderer's console commands to a painter that records instead of drawing, then checks
 * its settings, the printed answers and the developer displays. The fixture builds a scene, a
 * sound manager and a painter with two views; OutputOf runs a line on the scene's console and
 * marks a refused one with '!'. The displays are tested by calling Draw directly with a chosen
 * time step and reading the texts and rectangles it left.
 */
#include "Services/SoundManager_K.h"
#include "TestFont.h"
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

class ShowingPainter : public TestPainter {
public:
    void ShowImage(Bitmap_K&) override { ++Shown; }
    // Both numbers share one field: 30 buffers at 30 frames per second are kept as 30 * 1000 + 30
    // = 30030.
    void StartAviCapture(int frameBuffers, int framesPerSecond) override { Avi = frameBuffers * 1000 + framesPerSecond; }

    int Shown = 0;
    int Avi   = 0;
};

class RendererCommands : public testing::Test {
protected:
    RendererCommands()
    {
        gData.SoundMgr = &Sound;
        Painter.SetScreenSize(800, 600);
        // Split type 2 gives views 0 and 1, which is why the tests below expect split 2 not to
        // exist.
        Painter.SetSplitType(2);
    }
    ~RendererCommands() override { gData.SoundMgr = nullptr; }

    std::string OutputOf(std::string_view line)
    {
        Scene.Console.TakeOutput();
        const bool done = Scene.Console.ExecuteLine(line, LineEcho::Silent);
        return (done ? "" : "!") + Scene.Console.TakeOutput();
    }

    TestScene      Scene;
    SoundManager_K Sound;
    ShowingPainter Painter;
};

}  // namespace

TEST_F(RendererCommands, ChangeSettingsOrSayWhyNot)
{
    // A message without '!' comes from a line that counts as done although it changed nothing. The
    // rows share one painter and run in order, and the values checked after the loop are what they
    // leave behind.
    const struct {
        const char* Line;
        const char* Output;
    } cases[] = {
        { "SetSplitType", "Invalid Parameter|" },
        { "SetSplitType x", "Parameter 1 Invalid|" },
        { "SetLodRender 9", "Invalid Lod (1,8)|" },
        { "SetLodRender 0", "Invalid Lod (1,8)|" },
        { "SetLodRender 5", "" },
        { "SetLIghtingType", "!Invalid Parameter|? Command SetLIghtingType|" },
        { "SetLIghtingType -1", "" },
        { "SetTExtureFiltering 7", "" },
        { "SetWorldToSplit nowhere 0", "World nowhere does not exists...|" },
        { "SetWorldToSplit a b", "Parameter 2 is Invalid|" },
        { "FitOnObject", "!Invalid Parameter|? Command FitOnObject|" },
        { "FitOnObject it 2", "!Split 2 does not exists...|? Command FitOnObject|" },
        { "FitOnObject it -1", "!Split -1 does not exists...|? Command FitOnObject|" },
        { "FitOnObject it", "" },
        { "DisplayImage", "!Invalid Parameter|? Command DisplayImage|" },
        { "DisplayImage nothing", "!? Command DisplayImage|" },
        { "MakeAVI", "" },
    };
    for (const auto& c : cases)
        EXPECT_EQ(OutputOf(c.Line), c.Output) << c.Line;
    EXPECT_EQ(Painter.MaxLod, 5);
    // Numbers out of range are accepted and brought into it: -1 ends as lighting type 4, and 7 as
    // texture filter 3.
    EXPECT_EQ(Painter.LightingType, 4);
    EXPECT_EQ(Painter.TextureFilter, 3);
    // MakeAVI without arguments uses 30 for both numbers.
    EXPECT_EQ(Painter.Avi, 30030);
}

TEST_F(RendererCommands, BindWorldsOnly)
{
    Scene.World->SetName(K_NameCrc("LEVEL"), true);
    EXPECT_EQ(OutputOf("SetWorldToSplit level 2"), "Split 2 does not exists...|");
    EXPECT_EQ(OutputOf("SetWorldToSplit level 1"), "");
    EXPECT_EQ(Painter.GetViewport(1).World.Get(), Scene.World);

    // The ball can be found by its name but is no world, so it gets the same answer as an unknown
    // name.
    Node_K* const node = Scene.AddBall({ 0, 0, 0 });
    node->SetName(K_NameCrc("BALL"), true);
    EXPECT_EQ(OutputOf("SetWorldToSplit ball 0"), "World ball does not exists...|");
}

TEST_F(RendererCommands, ShowImages)
{
    Scene.RegisterClass<Bitmap_K>("Bitmap_K", "Object_K");
    Scene.NewResourceObject(K_NameCrc("Bitmap_K"), K_NameCrc("DB:>TITLE.TGA"));
    // The short name is enough: "title" finds DB:>TITLE.TGA, without prefix, ending or capitals.
    EXPECT_EQ(OutputOf("DisplayImage title"), "");
    EXPECT_EQ(Painter.Shown, 1);
}

TEST_F(RendererCommands, DeveloperDisplays)
{
    Painter.Draw(1.0f / 60);
    EXPECT_EQ(Painter.Texts, "");
    EXPECT_EQ(Painter.Rectangles, 0);

    // 3725 seconds are 3600 + 2 * 60 + 5, shown as 1h02m05s.
    gData.TotalTime = 3725;
    gData.EngineFlags.Set(EngineFlag::DisplayFps);
    Painter.Draw(1.0f / 60);
    EXPECT_NE(Painter.Texts.find("590,576 Time:  1h02m05s|"), std::string::npos) << Painter.Texts;
    EXPECT_NE(Painter.Texts.find("440,576 Mat: "), std::string::npos);
    EXPECT_EQ(Painter.Rectangles, 4 + 2) << "too slow still";
    // The measured rate approaches the real one gradually. After 600 frames, ten seconds, it is
    // close to 60 and the four extra rectangles are gone.
    for (int frame = 0; frame < 600; ++frame)
        Painter.Draw(1.0f / 60);
    EXPECT_NEAR(Painter.GetFrameRate(), 60, 0.1f);
    Painter.Rectangles = 0;
    Painter.Draw(1.0f / 60);
    EXPECT_EQ(Painter.Rectangles, 2);

    gData.EngineFlags = EngineFlag::InGameConsoleOff;
    Console_K::Print("the one before");
    Console_K::Print("%s", "");
    Console_K::Print("%s", std::string(100, 'x').c_str());
    Painter.Texts.clear();
    Painter.Draw(1.0f / 60);
    // The newest line stands at height 300 and the one before it ten higher, at 290. The empty
    // line takes up no row, and the 100 letters are cut to 63.
    EXPECT_TRUE(Painter.Texts.starts_with("10,300 " + std::string(63, 'x') + "|10,290 the one before|")) << Painter.Texts;
    // gData outlives the fixture, so the flag is taken back for the tests that follow.
    gData.EngineFlags = {};
}
