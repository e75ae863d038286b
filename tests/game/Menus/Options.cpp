/*
 * Changes settings in the options menu, at the title or in the pause, and checks the values that
 * the game then works with. ChangeEveryOption and ExpectEveryOptionChanged belong together: the
 * first moves each setting by a number of steps, the second knows where those steps must end. The
 * tests of lasting options run one Pilot after another, so that a setting has to survive the end
 * of a game. The others look at one effect at a time, such as the voice, the camera, the sting or
 * the shape of the view.
 */
#include "Flow/ScriptManager_G.h"
#include "Kernel/Language_K.h"
#include "Pieces/Hazards.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Services/SoundManager_K.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

#include <numbers>

namespace {

constexpr Vec3f Nettles{ 0, 0, 2 };

// French is declared as a second language, because ChangeEveryOption moves the language on by one
// and expects to arrive there.
struct Garden : Course {
    Garden()
    {
        PutLawn(*this);
        PutNettles(*this, Nettles);
        Declare("AddLangDefine 2 2 1 0 FRENCH");
    }
};

void ChangeEveryOption(Pilot& pilot)
{
    // These steps and the values in ExpectEveryOptionChanged must be changed together. Effects
    // moved by -8 end at 0.25, Brightness by -4 at 0.8, Mouse by 4 at the square root of 2.
    constexpr std::pair<const char*, int> changes[] = { { "Music", 10 },      { "Effects", -8 }, { "Voices", -13 }, { "Brightness", -4 },
                                                        { "Subtitles", 1 },   { "Mouse", 4 },    { "Invert", 1 },   { "Screen", 1 },
                                                        { "Difficulty", -2 }, { "Language", 1 } };
    WaitForDialog(pilot, "MAIN");
    pilot.Wait(0.5f);  // effects are quiet until the fade has ended
    Choose(pilot, "Options");
    pilot.TakePicture("options");
    for (const auto& [setting, steps] : changes)
        Shift(pilot, setting, steps);
    pilot.Press(Key::B);
}

void ExpectEveryOptionChanged(const char* when)
{
    SCOPED_TRACE(when);
    const GameMgr_G& game = *ScriptMgr().GameMgr;
    EXPECT_EQ(gData.SoundMgr->GetMusicVolume(), 1);
    EXPECT_EQ(gData.SoundMgr->GetFxVolume(), 0.25f);
    EXPECT_EQ(gData.SoundMgr->GetDialogVolume(), 0);
    EXPECT_FLOAT_EQ(game.GetPictureBrightness(), 0.8f);
    EXPECT_FALSE(game.Options.Subtitles);
    EXPECT_TRUE(game.Options.InvertY);
    EXPECT_FLOAT_EQ(game.GetMouseSpeed(), std::numbers::sqrt2_v<float>);
    EXPECT_EQ(gData.ScreenAspect, 16.0f / 9);
    EXPECT_EQ(game.GetDifficulty(), Difficulty::Nightmare);
    EXPECT_EQ(Language_K::GetCurrent(), LANG_FRENCH);
}

// Comes back when the hero can be steered again, so a test can go on playing with the new setting
// in the same level.
void ChangeInThePause(Pilot& pilot, const char* setting, int steps)
{
    PauseGame(pilot);
    Choose(pilot, "Options");
    Shift(pilot, setting, steps);
    Choose(pilot, "Back");
    Choose(pilot, "Resume");
    WaitForControl(pilot);
}

}  // namespace

// Each block ends its Pilot before the next one begins, like quitting the game and starting it
// again. The options have to hold at the title, in a new game and in that game when it is loaded.
TEST(Options, ChosenBeforeAnyGameTheyOutlastARestartAndGoIntoANewOne)
{
    {
        Garden garden;
        Pilot  pilot(garden, AtTheTitle);
        ChangeEveryOption(pilot);
        ExpectEveryOptionChanged("at once");
    }
    {
        Garden garden;
        Pilot  pilot(garden, AtTheTitle);
        WaitForDialog(pilot, "MAIN");
        ExpectEveryOptionChanged("at the next title");
        BeginNewGame(pilot);
        ExpectEveryOptionChanged("in a new game");
    }
    Garden garden;
    Pilot  pilot(garden, AtTheTitle);
    LoadGame(pilot);
    WaitForControl(pilot);
    ExpectEveryOptionChanged("in that game, loaded");
}

TEST(Options, ChosenAtTheTitleTheyBelongToTheGameThatWasSavedLast)
{
    {
        Garden garden;
        Pilot  pilot(garden, AtTheTitle);
        // The game is saved in place 3 before the options change. Loading it later must bring the
        // new options and not those it was saved with.
        BeginNewGame(pilot, 3);
    }
    {
        Garden garden;
        Pilot  pilot(garden, AtTheTitle);
        ChangeEveryOption(pilot);
    }
    Garden garden;
    Pilot  pilot(garden, AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    ExpectEveryOptionChanged("at the next title");
    LoadGame(pilot, 3);
    WaitForControl(pilot);
    ExpectEveryOptionChanged("in that game");
}

TEST(Options, AVoiceTellsHowLoudVoicesAre)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Options");
    EXPECT_FALSE(gData.SoundMgr->IsAnyDialogPlaying());
    Shift(pilot, "Voices", -1);
    EXPECT_TRUE(gData.SoundMgr->IsAnyDialogPlaying());
}

TEST(Options, AnInvertedCameraGoesTheOtherWay)
{
    Garden     garden;
    Pilot      pilot(garden);
    // Pushes the camera stick for 0.2 seconds, lets the view settle for 0.3 and tells how far the
    // eye has risen, or sunk if the result is negative.
    const auto getRise = [&] {
        const float before = pilot.GetEye().y;
        pilot.GetPad().SetCameraStick(0, 1);
        pilot.Wait(0.2f);
        pilot.GetPad().Rest();
        pilot.Wait(0.3f);
        return pilot.GetEye().y - before;
    };
    pilot.Wait(1);

    const float usual = getRise();
    ChangeInThePause(pilot, "Invert", 1);
    // The product is negative when the two movements have opposite signs. The small margin also
    // fails a camera that hardly moves: 0.05 times -0.05 gives -0.0025 and passes, 0.01 times
    // -0.01 does not.
    EXPECT_LT(usual * getRise(), -0.001f);
}

TEST(Options, OnAHarderDifficultyAStingCostsMore)
{
    for (const auto& [steps, loss] : { std::pair{ 0, 1 }, { 1, 2 } }) {
        Garden garden;
        Pilot  pilot(garden);
        ChangeInThePause(pilot, "Difficulty", steps);
        // Waiting ends with the first loss of life, so the comparison below is about a single
        // sting.
        pilot.Until(
            "be stung", [&] { return pilot.GetLifeLost() > 0; }, 10, [&] { pilot.SteerTo(Nettles); });
        EXPECT_EQ(pilot.GetLifeLost(), loss);
    }
}

TEST(Options, AWideScreenShowsMoreAndNeverSqueezesAWindowThatIsWideAlready)
{
    Garden     garden;
    Pilot      pilot(garden);
    const auto getShapeOfView = [&](int width, int height) {
        // The chosen aspect is kept and put back, so that setting the size and the split cannot
        // replace it. Naming Renderer_K calls that class's own function even if a derived one
        // overrides it.
        const float aspect = gData.ScreenAspect;
        gData.MainRdr->Renderer_K::SetScreenSize(width, height);
        gData.MainRdr->SetSplitType(1);
        gData.ScreenAspect = aspect;

        Viewport_K& view = gData.MainRdr->GetViewport(0);
        view.UpdateProjection();
        return view.GetHRatio() / view.GetVRatio();
    };
    EXPECT_FLOAT_EQ(getShapeOfView(800, 450), 16.0f / 9);
    EXPECT_FLOAT_EQ(getShapeOfView(800, 600), 4.0f / 3);

    // A window of 800 by 600 has the shape 4:3 and must now show a view of 16:9. One of 800 by 450
    // is 16:9 already and stays as it was.
    ChangeInThePause(pilot, "Screen", 1);
    EXPECT_FLOAT_EQ(getShapeOfView(800, 450), 16.0f / 9);
    EXPECT_FLOAT_EQ(getShapeOfView(800, 600), 16.0f / 9);
}
