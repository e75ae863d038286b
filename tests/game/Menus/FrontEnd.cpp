#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/LoadingDraw_C.h"
#include "Kernel/Language_K.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Services/Movie_K.h"
#include "Services/SoundManager_K.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

#include <SDL.h>

using testing::HasSubstr;

namespace {

/// At so much of a button's width.
void Click(Pilot& pilot, const std::string& text, float across = 0.5f)
{
    const Rect2D box    = std::ranges::find(GetDialog()->GetButtons(), text, &Button_G::Text)->Box;
    const Rect2D screen = Canvas::Upright(gData.MainRdr->GetViewport(Renderer_K::ScreenLayer)).GetViewportBox();
    const float  pixels = static_cast<float>(gData.MainRdr->GetScreenWidth()) / screen.Width;

    SDL_WarpMouseInWindow(SDL_GL_GetCurrentWindow(), static_cast<int>((box.X + box.Width * across - screen.X) * pixels),
                          static_cast<int>((box.GetCentre().y - screen.Y) * pixels));
    for (const SDL_EventType type : { SDL_MOUSEBUTTONDOWN, SDL_MOUSEBUTTONUP }) {
        SDL_Event event{ .button = { .type = type, .button = SDL_BUTTON_LEFT } };
        SDL_PushEvent(&event);
        pilot.Wait(0.05f);
    }
}

}  // namespace

TEST(FrontEnd, LeadsIntoTheFirstLevelAndBack)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    pilot.TakePicture("title");
    pilot.Press(Key::B);
    EXPECT_EQ(GetDialogName(), "MAIN");

    Choose(pilot, "Levels");
    pilot.TakePicture("levels");
    Choose(pilot, "The Yard");
    pilot.Until("see the loading page", [] { return ScriptMgr().LoadingScreen->IsActive(); });
    pilot.Wait(0.1f);
    pilot.TakePicture("loading");
    pilot.Until("see the hero", [&] { return pilot.HasHero(); });
    WaitForControl(pilot, 40);
    EXPECT_FALSE(ScriptMgr().LoadingScreen->IsActive());

    QuitToTitle(pilot);
    pilot.Wait(0.5f);
    EXPECT_FALSE(Fade::IsRunning());
    EXPECT_FALSE(ScriptMgr().Paused);

    Select(pilot, "Quit");
    pilot.Hold(Key::A);
    pilot.Until("see the program end", [&] { return pilot.HasEnded(); });
}

TEST(FrontEnd, AnswersToKeyboardAndMouse)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    pilot.GetPad().Pull();
    pilot.Wait(0.1f);

    for (const SDL_Scancode key : { SDL_SCANCODE_UP, SDL_SCANCODE_UP, SDL_SCANCODE_RETURN, SDL_SCANCODE_RIGHT })
        PressKey(pilot, key);
    ASSERT_EQ(GetDialogName(), "OPTIONS");
    const GameOptions& options = ScriptMgr().GameMgr->Options;
    EXPECT_EQ(options.MusicVolume, 9);
    PressKey(pilot, SDL_SCANCODE_ESCAPE);
    ASSERT_EQ(GetDialogName(), "MAIN");

    Click(pilot, "Options");
    ASSERT_EQ(GetDialogName(), "OPTIONS");
    Click(pilot, "Effects", 0.6f);
    Click(pilot, "Voices", 0.93f);
    EXPECT_EQ(options.EffectsVolume, 7);
    EXPECT_EQ(options.DialogueVolume, 9);
    Click(pilot, "Back");
    EXPECT_EQ(GetDialogName(), "MAIN");
}

TEST(FrontEnd, EscapeOpensAndClosesThePauseHoweverLongItIsHeld)
{
    Course lawn;
    PutLawn(lawn);
    Pilot pilot(lawn);
    pilot.GetPad().Pull();
    pilot.Wait(1);

    for (const char* const dialog : { "PAUSEMAIN", "", "PAUSEMAIN", "" }) {
        PressKey(pilot, SDL_SCANCODE_ESCAPE, 0.4f);
        EXPECT_EQ(GetDialogName(), dialog);
    }
}

TEST(FrontEnd, EachOptionActsAtOnceAndIsThereAfterARestart)
{
    auto twoLanguages  = AtTheTitle;
    twoLanguages.Lines = "AddLangDefine 2 2 1 0 FRENCH";

    const auto check = [] {
        const GameMgr_G& game = *ScriptMgr().GameMgr;
        EXPECT_EQ(gData.SoundMgr->GetMusicVolume(), 1);
        EXPECT_EQ(gData.SoundMgr->GetFxVolume(), 0.25f);
        EXPECT_EQ(gData.SoundMgr->GetDialogVolume(), 0);
        EXPECT_FLOAT_EQ(game.GetPictureBrightness(), 0.8f);
        EXPECT_FALSE(game.Options.Subtitles);
        EXPECT_TRUE(game.Options.InvertY);
        EXPECT_EQ(gData.ScreenAspect, 16.0f / 9);
        EXPECT_EQ(game.GetDifficulty(), Difficulty::Nightmare);
        EXPECT_EQ(Language_K::GetCurrent(), LANG_FRENCH);
    };
    {
        Pilot pilot(twoLanguages);
        BeginNewGame(pilot);
        pilot.WaitForHero();
        QuitToTitle(pilot);
        pilot.Wait(0.5f);
        Choose(pilot, "Options");
        pilot.TakePicture("options");
        for (const auto& [setting, steps] : { std::pair{ "Music", 10 },
                                              { "Effects", -4 },
                                              { "Voices", -9 },
                                              { "Brightness", -4 },
                                              { "Subtitles", 1 },
                                              { "Invert", 1 },
                                              { "Screen", 1 },
                                              { "Difficulty", -2 },
                                              { "Language", 1 } })
            Shift(pilot, setting, steps);
        check();
        pilot.Press(Key::B);
    }
    Pilot pilot(twoLanguages);
    LoadGame(pilot);
    WaitForControl(pilot, 40);
    check();
}

TEST(FrontEnd, ANameIsSpeltOnABoardAndMustHaveALetter)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "New game");
    Choose(pilot, "2");

    Choose(pilot, "X");
    Choose(pilot, "Erase");
    Choose(pilot, "Done");
    EXPECT_THAT(ReadDialog(), HasSubstr("A name needs a letter"));

    for (const char* const letter : { "M", "O", "_", "J", "7" })
        Choose(pilot, letter);
    pilot.TakePicture("name");
    Choose(pilot, "Done");
    EXPECT_EQ(ScriptMgr().GameMgr->Play.ProfileName, "Mo J7");
    EXPECT_EQ(ScriptMgr().GameMgr->GetCurrentSaveSlot(), 1);
}

TEST(FrontEnd, ALongListScrollsToWhatIsSelected)
{
    auto crowded = AtTheTitle;
    for (int entry = 0; entry < 30; ++entry)
        crowded.Lines += "AddLevelMenu Place" + std::to_string(entry) + " YARD P_PAKO\n";
    Pilot pilot(crowded);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Levels");

    Select(pilot, "Place20");
    pilot.TakePicture("long_list");
    const std::vector<Button_G>& buttons = GetDialog()->GetButtons();
    EXPECT_TRUE(buttons[static_cast<size_t>(GetDialog()->GetSelected())].InView);
    EXPECT_FALSE(buttons.front().InView || buttons.back().InView);
    for (const Button_G& button : buttons)
        EXPECT_TRUE(!button.InView || (button.Box.Y > 0 && button.Box.GetBottom() < VirtualScreen.Height)) << button.Text;
}

TEST(FrontEnd, ComesBackAfterAMovieAndStaysForOneThatIsMissing)
{
    auto withMissing  = AtTheTitle;
    withMissing.Lines = "AddMpegMenu LOST";
    Pilot pilot(withMissing);
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Extras", "Movies", "LOST" })
        Choose(pilot, button);
    pilot.Wait(0.5f);
    EXPECT_EQ(GetDialogName(), "MOVIES");

    Choose(pilot, "INTRO");
    pilot.Until("see the movie", [] { return gData.MovieMgr->IsPlaying(); });
    EXPECT_FALSE(GetDialog());
    pilot.Until(
        "skip it", [] { return GetDialog(); }, 10, [&] { pilot.Press(Key::A); });
    EXPECT_EQ(GetDialogName(), "MAIN");
    pilot.Wait(0.2f);
    EXPECT_FALSE(ScriptMgr().Paused);
}
