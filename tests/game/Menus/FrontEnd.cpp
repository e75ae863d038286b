/*
 * Drives the menus from the player's side: each test starts a Pilot on a course, either AtTheTitle
 * or a lawn, then chooses buttons by their text. It checks the result through the open dialog's
 * name, text and selection, and through game state reached by ScriptMgr() and gData. Steps build
 * on each other, so a test waits for a dialog or for control before the next input.
 */
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Progress/GameMgr_G.h"
#include "Services/Movie_K.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

#include <SDL.h>

using testing::HasSubstr;
using testing::Not;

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
    // The page has to be seen active first; otherwise the next wait, for it to be inactive, could
    // pass before loading had begun.
    pilot.Until("see the loading page", [] { return ScriptMgr().LoadingScreen->IsActive(); });
    pilot.Wait(0.1f);
    pilot.TakePicture("loading");
    pilot.Until(
        "see the yard", [] { return !ScriptMgr().LoadingScreen->IsActive(); }, 40);
    EXPECT_TRUE(pilot.HasHero());
    EXPECT_FALSE(ScriptMgr().Hud->IsCoveringPicture()) << "nobody waits before a black screen";
    WaitForControl(pilot, 40);

    // Goes back by console instead of through the pause menu, so the checks below show that no
    // fade, bands or pause from the level stay behind at the title.
    gData.Cons->Interpret("StartSTRIP;BackToMenu");
    WaitForDialog(pilot, "MAIN");
    pilot.Wait(0.5f);
    EXPECT_FALSE(Fade::IsRunning());
    EXPECT_FALSE(Fade::AreBandsOpen());
    EXPECT_FALSE(ScriptMgr().Paused);

    Choose(pilot, "Quit");
    Select(pilot, "Yes");
    // Select only moves to "Yes"; holding A is what confirms it.
    pilot.Hold(Key::A);
    pilot.Until("see the program end", [&] { return pilot.HasEnded(); });
}

TEST(FrontEnd, EscapeOpensAndClosesThePauseHoweverLongItIsHeld)
{
    Course lawn;
    PutLawn(lawn);
    Pilot pilot(lawn);
    pilot.GetPad().Pull();
    pilot.Wait(1);

    // Each press is held for 0.4 but may toggle only once. If a held key counted twice, the pause
    // would open and close again within one press and the expected names would no longer
    // alternate.
    for (const char* const dialog : { "PAUSEMAIN", "", "PAUSEMAIN", "" }) {
        PressKey(pilot, SDL_SCANCODE_ESCAPE, 0.4f);
        EXPECT_EQ(GetDialogName(), dialog);
    }
}

TEST(FrontEnd, ANameIsSpeltOnABoardAndMustHaveALetter)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "New game");
    Choose(pilot, "2");

    Choose(pilot, "Erase");
    Choose(pilot, "Done");
    EXPECT_THAT(ReadDialog(), HasSubstr("A name needs a letter")) << "the suggested name goes as a whole";
    for (const char* const letter : { "P", "I", "S", "S", "Done" })
        Choose(pilot, letter);
    EXPECT_THAT(ReadDialog(), HasSubstr(std::string(GetWords(TextId::NameForbidden))));
    // The refused name stays on the board, and typed letters go one at a time, so P, I, S, S needs
    // four erasures.
    for (int letter = 0; letter < 4; ++letter)
        Choose(pilot, "Erase");

    // The underscore key gives a space, and capitals are kept only at the start of a word: MO_J7
    // becomes "Mo J7".
    for (const char* const letter : { "M", "O", "_", "J", "7" })
        Choose(pilot, letter);
    pilot.TakePicture("name");
    Choose(pilot, "Done");
    EXPECT_EQ(ScriptMgr().GameMgr->Play.ProfileName, "Mo J7");
    // Slots count from 0, so the button "2" is slot 1.
    EXPECT_EQ(ScriptMgr().GameMgr->GetCurrentSaveSlot(), 1);
}

TEST(FrontEnd, ANameCanBeTypedAndEscapeGoesBackOneStep)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "New game", Device::Keyboard);
    Choose(pilot, "2", Device::Keyboard);

    // "sweep" less one letter is "swee"; with " ada" it is shown capitalised, an underscore after
    // it.
    TypeText(pilot, "sweep");
    PressKey(pilot, SDL_SCANCODE_BACKSPACE);
    TypeText(pilot, " ada");
    EXPECT_EQ(GetDialogName(), "PROFILE");
    EXPECT_THAT(ReadDialog(), HasSubstr("Swee Ada_"));
    // Moves the selection first, so that the check shows typing brings it back to "Done".
    PressKey(pilot, SDL_SCANCODE_UP);
    TypeText(pilot, "m");
    EXPECT_EQ(GetDialog()->GetButtons()[static_cast<size_t>(GetDialog()->GetSelected())].Text, "Done") << "and Return ends it";
    PressKey(pilot, SDL_SCANCODE_ESCAPE);
    EXPECT_EQ(GetDialogName(), "SLOTS");
    PressKey(pilot, SDL_SCANCODE_ESCAPE);
    EXPECT_EQ(GetDialogName(), "MAIN");
}

TEST(FrontEnd, WhatIsNotSavedIsOnlyLostAfterAQuestionAndTheSavedGameGoesOnFromTheTitle)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    EXPECT_THAT(ReadDialog(), Not(HasSubstr("Continue")));
    BeginNewGame(pilot);
    PauseGame(pilot);
    Choose(pilot, "Quit");
    WaitForDialog(pilot, "MAIN");
    EXPECT_EQ(GetDialog()->GetSelected(), 0);
    Choose(pilot, "Continue");
    pilot.Until(
        "see the saved level", [&] { return pilot.HasHero(); }, 30);
    WaitForControl(pilot, 40);

    // The extra point is progress not yet saved, which makes Quit ask this time, where the earlier
    // Quit went straight to the title.
    ScriptMgr().GameMgr->Shop.AddPoints(1);  // a star
    const int points = ScriptMgr().GameMgr->Shop.GetBalance();
    PauseGame(pilot);
    Choose(pilot, "Quit");
    EXPECT_EQ(GetDialogName(), "QUESTION");
    Choose(pilot, "No");
    Choose(pilot, "Resume");
    pilot.Wait(0.3f);

    // Half a unit from where he stood is well beyond the 0.1 allowed below, so a return to the old
    // place would fail the check.
    pilot.WalkTo(pilot.GetPosition() + K_ForwardAxis * 0.5f);
    const Vec3f place = pilot.GetPosition();
    PauseGame(pilot);
    Choose(pilot, "Quit");
    Choose(pilot, "Save, and quit");
    WaitForDialog(pilot, "MAIN", 20);
    Choose(pilot, "Continue");
    pilot.Until(
        "see where he was", [&] { return pilot.HasHero(); }, 30);
    WaitForControl(pilot, 40);
    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), place), 0.1f);
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.GetBalance(), points);

    ScriptMgr().GameMgr->Shop.AddPoints(1);
    gData.Cons->Execute("PlayLevel YARD P_PAKO");
    CloseWindow();
    // The counter repeats the close request on every 60th step of the wait, so the test doesn't
    // hang on the first one, made as the level starts, being answered.
    pilot.Until(
        "be asked", [] { return GetDialogName() == "QUESTION"; }, 40, [n = 0]() mutable { ++n % 60 == 0 ? CloseWindow() : void(); });
    CloseWindow();
    pilot.Until("see the program end", [&] { return pilot.HasEnded(); });
}

TEST(FrontEnd, ALongListScrollsToWhatIsSelected)
{
    // A copy, so the entries added here don't reach other tests that use AtTheTitle.
    auto crowded = AtTheTitle;
    for (int entry = 0; entry < 30; ++entry)
        crowded.Lines += "AddLevelMenu Place" + std::to_string(entry) + " YARD P_PAKO\n";
    Pilot pilot(crowded);
    WaitForDialog(pilot, "MAIN");
    Choose(pilot, "Levels");

    Select(pilot, "Place20", Device::Mouse);
    pilot.TakePicture("long_list");
    const std::vector<Button_G>& buttons = GetDialog()->GetButtons();
    EXPECT_TRUE(buttons[static_cast<size_t>(GetDialog()->GetSelected())].InView);
    // With Place20 of 0 to 29 selected, the view must have left the top without running to the
    // end.
    EXPECT_FALSE(buttons.front().InView || buttons.back().InView);
    for (const Button_G& button : buttons)
        EXPECT_TRUE(!button.InView || (button.Box.Y > 0 && button.Box.GetBottom() < VirtualScreen.Height)) << button.Text;
}

TEST(FrontEnd, ComesBackAfterAMovieAndStaysForOneThatIsMissing)
{
    auto withMissing  = AtTheTitle;
    // Replaces the course's lines rather than adding to them; "Intro", chosen later, doesn't
    // depend on them.
    withMissing.Lines = "AddMpegMenu LOST";
    Pilot pilot(withMissing);
    WaitForDialog(pilot, "MAIN");
    for (const char* const button : { "Extras", "Movies", "LOST" })
        Choose(pilot, button);
    // Leaves time for the failed start to close or change the menu, if it were going to.
    pilot.Wait(0.5f);
    EXPECT_EQ(GetDialogName(), "MOVIES");

    Choose(pilot, "Intro");
    pilot.Until("see the movie", [] { return gData.MovieMgr->IsPlaying(); });
    EXPECT_FALSE(GetDialog());
    // A is pressed during the wait to skip the movie, and the same dialog must return.
    pilot.Until(
        "skip it", [] { return GetDialog(); }, 10, [&] { pilot.Press(Key::A); });
    EXPECT_EQ(GetDialogName(), "MOVIES");
    pilot.Wait(0.2f);
    EXPECT_FALSE(ScriptMgr().Paused);
}
