/*
 * Plays the game through a Pilot and checks how its dialogs open, listen, wait for each other and
 * give the game back. Each test lays out a lawn, hands it to a Pilot, opens a dialog by a key, a
 * console command or the hero's own steps, and then lets time pass between presses. What comes of
 * it is read from global state: the dialog on the screen, the script manager's pause and the
 * console. Much depends on timing, since a dialog ignores presses that come too early or belong to
 * the playing before it.
 */
#include "Creatures/Player_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Canvas.h"
#include "Interface/Fade.h"
#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Missions.h"
#include "Pieces/Waypoints.h"
#include "Progress/LevelData_G.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"
#include "Vocabulary/Names.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

using testing::AllOf;
using testing::HasSubstr;

namespace {

// The grass is put down in the constructor, so a test can declare games, levels or exits on top of
// it. That has to happen before the Pilot is made from the course.
struct Lawn : Course {
    Lawn() { PutLawn(*this); }
};

// A dialog that has closed is not enough. The pause has to be lifted and the console let go as
// well, or the game would stand still with nothing on the screen.
bool GoesOn()
{
    return !GetDialog() && !ScriptMgr().Paused && !gData.Cons->IsHeld();
}

}  // namespace

// Pauses three times in the same level and leaves by another key each time. The jump is looked for
// once, after the loop, which covers the three presses together because WasIn asks about the past.
TEST(Pause, StopsTheGameAndThePressThatEndsItMakesNoJump)
{
    Lawn  lawn;
    Pilot pilot(lawn);

    for (const Key wayOut : { Key::A, Key::B, Key::Start }) {
        PauseGame(pilot, 0.5f);
        pilot.TakePicture("pause");
        EXPECT_TRUE(ScriptMgr().Paused);

        // The key is down for 0.3 seconds and then up for 0.3, so a jump would show whether it
        // came from the press or from the release.
        pilot.Press(wayOut, 0.3f);
        pilot.Wait(0.3f);
        EXPECT_TRUE(GoesOn());
    }
    EXPECT_FALSE(pilot.WasIn(State::Jump));
}

TEST(Pause, HeJumpsForWhoPressesThatRightAfterItAndNotByThePressThatEndsIt)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    PauseGame(pilot);
    pilot.Until("be heard", IsDialogListening);
    // States from before this point no longer count, so what WasIn finds below has happened since
    // the dialog began to listen.
    pilot.Forget();
    pilot.Hold(Key::A);
    pilot.Until("resume", [] { return !GetDialog(); });
    // A is still down here, as nothing has released it. The punch proves that a new key reaches
    // the hero at once, and the missing jump that the old press does not.
    pilot.Hold(Key::Context);
    pilot.Wait(0.2f);
    EXPECT_TRUE(pilot.WasIn(State::Punch));
    EXPECT_FALSE(pilot.WasIn(State::Jump));
}

TEST(Pause, HearsAKeyThatFollowsAtOnce)
{
    Lawn  lawn;
    // At 5 frames per second a frame lasts 0.2 seconds. Down is held for a single frame, right
    // after the one in which the pause appeared, and must still move the choice from 0 to 1.
    Pilot pilot(lawn, { .FramesPerSecond = 5 });
    WaitForControl(pilot);
    pilot.Hold(Key::Pause);
    pilot.Until("pause", GetDialog);
    pilot.Release(Key::Pause);
    pilot.Hold(Key::Down);
    pilot.RunFrame();
    pilot.Release(Key::Down);
    pilot.RunFrame();
    EXPECT_EQ(GetDialog()->GetSelected(), 1);
}

TEST(Pause, ComesAsSoonAsNoLineWaits)
{
    // The pause has to queue behind these lines. The press is over before they are through, so the
    // wish to pause must outlast the key.
    constexpr int lines = 20;

    Lawn  lawn;
    Pilot pilot(lawn);
    WaitForControl(pilot);
    for (int i = 0; i < lines; ++i)
        gData.Cons->InterpretLine(Lines::Void());
    pilot.Press(Key::Pause);
    EXPECT_FALSE(GetDialog());
    pilot.Wait(0.5f);
    EXPECT_EQ(GetDialogName(), "PAUSEMAIN");
}

TEST(Pause, TellsEachPlayerHisKeys)
{
    Lawn lawn;
    // The second half starts a game for two from the title, so one is declared before the Pilot
    // takes the course.
    lawn.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(lawn);
    PauseGame(pilot);
    // The character \1 stands where the keyboard's sheet says Space. Pressing a key on the
    // keyboard is enough to change the sheet while the dialog stays open.
    EXPECT_THAT(ReadDialog(), HasSubstr("Jump \1"));
    PressKey(pilot, SDL_SCANCODE_DOWN);
    EXPECT_THAT(ReadDialog(), AllOf(HasSubstr("Jump Space"), HasSubstr("What to do Tab"), HasSubstr("Stars so far H")));
    EXPECT_THAT(ReadDialog(), testing::ContainsRegex("Run .*W.*A.*S.*D"));
    Choose(pilot, "Resume");

    QuitToTitle(pilot);
    for (const char* const button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    WaitForControl(pilot);
    PauseGame(pilot);
    // With two players there is one sheet for each, and index 1 belongs to the second. The
    // assertion stops the test before that index could reach past the end.
    ASSERT_EQ(GetDialog()->GetKeySheets().size(), 2u);
    PressKey(pilot, SDL_SCANCODE_DOWN);
    EXPECT_EQ(GetDialog()->GetKeySheets()[1].Rows.front().Text, "Player 2: Numpad") << "here the arrows choose, and nothing else";
    EXPECT_THAT(ReadDialog(), testing::Not(HasSubstr("Press an arrow")));
}

TEST(Pause, MovesWrapAndAHeldDirectionComesAgain)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    PauseGame(pilot);

    pilot.Press(Key::Up);
    EXPECT_EQ(GetDialog()->GetSelected(), 2);
    pilot.Press(Key::Down, 0.3f);
    EXPECT_EQ(GetDialog()->GetSelected(), 0);
    pilot.Press(Key::Down, 0.46f);
    EXPECT_EQ(GetDialog()->GetSelected(), 2);
}

TEST(Pause, EndsWhenAnotherLevelIsPlayedUnderIt)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    PauseGame(pilot);

    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.WaitForHero();
    EXPECT_TRUE(GoesOn());
}

TEST(TextBox, HoldsTheConsoleUntilItIsReadAndASecondDialogWaitsItsTurn)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    Language_K::AddText(
        900, "The quick brown fox jumps over the lazy dog: \"Sphinx of black quartz, judge my vow!\" (0123456789 à é ñ ç ü ß?)|"
             "JACKDAWS LOVE MY BIG SPHINX OF QUARTZ & 50% STR_CROSSSTR_CIRCLESTR_SQUARESTR_TRIANGLESTR_UPSTR_LEFTRIGHTSTR_START");

    pilot.Command("AddTextInfos -1 900");
    // Interpret puts the line in the queue, where it shows whether the console is held. Execute
    // gets its dialog past that queue: SAVE opens below while PrintFreeMem is still pending.
    gData.Cons->Interpret("PrintFreeMem");
    gData.Cons->Execute("AskMenuSave 0 MENU_SAVE");
    pilot.Wait(0.3f);
    pilot.Press(Key::A);  // as it tells him to, or by accident
    WaitForDialog(pilot, "TEXTBOX");
    pilot.TakePicture("text_box");
    EXPECT_THAT(ReadDialog(), HasSubstr("quick brown fox"));

    pilot.Press(Key::A);
    WaitForDialog(pilot, "SAVE");
    // The hold passes from the first dialog to the second without a gap. Were the console let go
    // in between, this line would have run by now.
    EXPECT_TRUE(gData.Cons->IsCommandPending("PrintFreeMem"));

    Choose(pilot, "No");
    pilot.Wait(0.2f);
    EXPECT_TRUE(GoesOn());
    EXPECT_FALSE(gData.Cons->IsCommandPending("PrintFreeMem"));
}

TEST(TextBox, ComesAfterThePauseInWhichItWasDue)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    Language_K::AddText(900, "Now for the lamp.");
    PauseGame(pilot);
    // Both lines are queued while the pause is open, so neither may run yet. After the pause the
    // text box comes first, and PrintFreeMem waits on until that is read too.
    gData.Cons->Interpret("AddTextInfos -1 900");
    gData.Cons->Interpret("PrintFreeMem");
    pilot.Wait(0.5f);
    EXPECT_EQ(GetDialogName(), "PAUSEMAIN");

    pilot.Press(Key::B);
    WaitForDialog(pilot, "TEXTBOX");
    EXPECT_TRUE(gData.Cons->IsCommandPending("PrintFreeMem"));
    pilot.Press(Key::B);
    pilot.Wait(0.2f);
    EXPECT_TRUE(GoesOn());
    EXPECT_FALSE(gData.Cons->IsCommandPending("PrintFreeMem"));
}

TEST(TextBox, StaysForWhoseHandsGoOnPlayingUntilTheyRest)
{
    // A press of 0.1 and a wait of 0.3 seconds make a beat of 0.4, about six presses in 2.4
    // seconds. None of them may close the box, but the one after 0.6 seconds of rest must.
    constexpr float slow = 0.4f, hasty = 2.4f, calm = 0.6f;

    Lawn  lawn;
    Pilot pilot(lawn);
    Language_K::AddText(900, "Whirlpools only let go of those who paddle hard.");

    pilot.Command("AddTextInfos -1 900");
    for (const float end = pilot.GetTime() + hasty; pilot.GetTime() < end; pilot.Wait(slow - 0.1f))
        pilot.Press(Key::B, 0.1f);
    EXPECT_EQ(GetDialogName(), "TEXTBOX");

    pilot.Wait(calm);
    pilot.Press(Key::B);
    pilot.Wait(0.2f);
    EXPECT_TRUE(GoesOn());
}

TEST(TextBox, CanSoonBeAnsweredThoughAKeyIsStillHeldAndPicturesAreSlow)
{
    constexpr float untilSeen = 1, slowTap = 0.3f;

    // At 60 frames per second the tap of 0.3 seconds spans about 18 frames, at 5 it spans one or
    // two. The steering from before is not let go, and must not keep the box from listening.
    for (const float rate : { 60.0f, 5.0f }) {
        SCOPED_TRACE(rate);
        Lawn  lawn;
        Pilot pilot(lawn, { .FramesPerSecond = rate });
        Language_K::AddText(900, "Take a deep breath.");
        pilot.Steer(K_ForwardAxis);
        pilot.Wait(0.5f);
        pilot.Command("AddTextInfos -1 900");
        pilot.Until("see it", GetDialog);
        pilot.Wait(untilSeen);
        EXPECT_TRUE(IsDialogListening());

        pilot.Press(Key::A, slowTap);
        pilot.Until("go on", GoesOn, 2);
    }
}

TEST(TextBox, LeavesTheHeroAndWhoSpeaksToHimInSight)
{
    constexpr float aboveAll = 0.25f;  // his ears, and the companion

    Lawn  lawn;
    Pilot pilot(lawn);
    Language_K::AddText(900, "One line~and another~and another~and another");

    pilot.Command("AddTextInfos -1 900");
    WaitForDialog(pilot, "TEXTBOX");
    const Canvas canvas = Canvas::Upright(gData.MainRdr->GetViewport(0));
    // Heights on the screen grow downwards, so the lowest button has to end above the point 0.25
    // over the hero's position. The text is made of four lines because a longer text needs a
    // taller box.
    EXPECT_LT(GetDialog()->GetButtons().back().Box.GetBottom(), canvas.Project(pilot.GetPosition() + K_UpAxis * aboveAll)->y);
}

TEST(TextBox, LetsTheHeroBreatheThoughTheGameStandsStill)
{
    constexpr float lively = 0.001f;

    Lawn  lawn;
    Pilot pilot(lawn);
    Language_K::AddText(900, "Take a deep breath.");
    pilot.Command("AddTextInfos -1 900");
    WaitForDialog(pilot, "TEXTBOX");

    // The head's place is taken once and compared with its place in later frames. The pause is
    // checked at the end, so that the movement cannot come from a game that has simply gone on.
    const Vec3f head  = pilot.GetMover().GetBoneOffset(Bone::Head);
    float       moved = 0;
    pilot.Until(
        "see him breathe", [&] { return moved > lively; }, 3,
        [&] { moved = Vec3f::Distance(head, pilot.GetMover().GetBoneOffset(Bone::Head)); });
    EXPECT_TRUE(ScriptMgr().Paused);
}

TEST(TextBox, NamesTheButtonOfTheDeviceThatIsInUseAndForEachPlayerHisOwn)
{
    Lawn lawn;
    lawn.Declare("AddMultiGame PLUMS 0 0 0 %");
    Pilot pilot(lawn);
    Language_K::AddText(900, "STR_JUMP jumps, STR_MOVE steers.");

    pilot.Command("AddTextInfos -1 900");
    WaitForDialog(pilot, "TEXTBOX");
    EXPECT_THAT(ReadDialog(), HasSubstr("\1 jumps, \14 steers."));
    PressKey(pilot, SDL_SCANCODE_DOWN);
    // The names are put in when the box is shown, so the same open box changes with the device.
    // The sign ² holds the parts of one name together where a space would let the line end.
    EXPECT_THAT(ReadDialog(), HasSubstr("Space jumps, \16²\20²\17²\21 steers."));
    pilot.Press(Key::Down);
    EXPECT_THAT(ReadDialog(), HasSubstr("\1 jumps"));
    pilot.Press(Key::A);
    WaitForControl(pilot);

    QuitToTitle(pilot);
    for (const char* const button : { "Multiplayer", "Play together", "Start" })
        Choose(pilot, button);
    pilot.WaitForHero();
    WaitForControl(pilot);
    pilot.Command("AddTextInfos -1 900");
    WaitForDialog(pilot, "TEXTBOX");
    pilot.TakePicture("both_players_buttons");
    EXPECT_THAT(ReadDialog(), HasSubstr("Player 2: Numpad²0 jumps, Numpad²8²4²2²6 steers.")) << "no line ends within a name";
}

TEST(Mouse, TurnsTheViewWhilePlayingAndPointsInMenus)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    EXPECT_TRUE(gData.InputMgr->HoldsMouse);
    PauseGame(pilot);
    EXPECT_FALSE(gData.InputMgr->HoldsMouse);
    EXPECT_FALSE(gData.InputMgr->ShowsPointer) << "to who has no hand on it";
    // Pausing lets go of the mouse but shows no pointer until the mouse is used. Select points at
    // the entry without opening it, which is why Resume can still be chosen next.
    Select(pilot, "Options", Device::Mouse);
    EXPECT_TRUE(gData.InputMgr->ShowsPointer);
    Choose(pilot, "Resume");
    pilot.Wait(0.1f);
    EXPECT_TRUE(gData.InputMgr->HoldsMouse);
    QuitToTitle(pilot);
    EXPECT_FALSE(gData.InputMgr->HoldsMouse);
}

TEST(Dialogs, NoneLeavesTheGameStandingWhateverItIsAbout)
{
    Lawn  lawn;
    Pilot pilot(lawn);

    for (const char* const line : { "AskMenuSave 0", "AskMenuSave 987654 MENU_LEVELSUCCESS", "AskFailureMenu 0", "AskFailureMenu 1025",
                                    "AskMenuSave 1025 MENU_CHAMPNEXTPLAYER", "AskMenuSave 1025 MENU_CHAMPRESULT", "StartTUTORIAL 7",
                                    "AskMenuSave 0 MENU_STARTCHAMPIONSHIP", "AskMenuSave 0 MENU_SPLASHSCREEN", "AddTextInfos 0 -5" }) {
        SCOPED_TRACE(line);
        pilot.Command(line);
        // A dialog takes no answer right after it has opened, so B has to come later. Where a line
        // opens nothing, the same B must do no harm.
        pilot.Wait(1.6f);
        pilot.Press(Key::B);
        pilot.Wait(0.3f);
        EXPECT_TRUE(GoesOn()) << ReadDialog();
    }
}

TEST(Dialogs, WhatToDoOpensAlsoForATaskWithoutWords)
{
    Lawn lawn;
    // Neither task has words of its own. The text 900, which the second one names as its aside,
    // must be enough to open the dialog.
    PutErrand(lawn, { 0, 0, 1 }, Errand::Reach, { 3, 0, 3 }, { .Defines = "AUTOSTART;OBJTT 6999", .Text = -1 });
    PutErrand(lawn, { 0, 0, 2 }, Errand::Reach, { 3, 0, 3 }, { .Number = 2, .Defines = "AUTOSTART;ASIDETT 900", .Text = -1 });
    Pilot pilot(lawn);
    Language_K::AddText(900, "Find the chicks, too.");
    WaitForControl(pilot);
    pilot.GetHero().OpenGameMenu(MenuMode::Infos);
    WaitForDialog(pilot, "INFOS");
    EXPECT_THAT(ReadDialog(), HasSubstr("chicks"));
}

TEST(Dialogs, OneThatOpensOnABlackScreenBringsThePictureBack)
{
    Lawn  lawn;
    Pilot pilot(lawn);

    pilot.Command("StartFadeToBlack 0");
    // The fader is blocked while the screen is black, so nothing but the dialog that follows can
    // end the fade.
    pilot.Command("BlocFader");
    pilot.Command("AskMenuSave 0");
    pilot.Wait(0.3f);
    EXPECT_FALSE(Fade::IsRunning());
}

TEST(YesNo, AnExitLeadsOnOnlyAfterYes)
{
    Lawn lawn;
    lawn.Declare("AddLevel YARD YARD 0 2");
    lawn.Declare("SouRCe WORLD\\YARD.TSC");
    PutExit(lawn, { 0, 0, 1.5f }, 0, "YARD").Define("WITHMENU");
    Pilot      pilot(lawn);
    // Steers for a point 1.5 beyond the exit, so he is sure to pass through it, and stops as soon
    // as a dialog is there.
    const auto walkIn = [&] {
        pilot.Until(
            "be asked", [] { return GetDialog(); }, 5,
            [&] {
                pilot.SteerTo({ 0, 0, 3 });
            });
    };

    walkIn();
    WaitForDialog(pilot, "YESNO");
    pilot.TakePicture("yes_no");
    Choose(pilot, "No");
    // He has to leave the exit before he can walk into it again and be asked a second time.
    pilot.WalkTo({ 0, 0, 0 });
    EXPECT_EQ(ScriptMgr().CurrentLevel.Get(), ScriptMgr().GetLevel(1));

    walkIn();
    WaitForDialog(pilot, "YESNO");
    Choose(pilot, "Yes");
    // The level can have changed before its hero is there, so both are awaited.
    pilot.Until("be in the yard", [&] { return ScriptMgr().CurrentLevel.Get() == ScriptMgr().GetLevel(2) && pilot.HasHero(); });
    WaitForControl(pilot, 40);
}

TEST(YesNo, WhoLeapsIntoAnExitIsAskedWhenHeStands)
{
    constexpr Vec3f exit{ 0, 0, 1.5f };

    Lawn lawn;
    lawn.Declare("AddLevel YARD YARD 0 2");
    lawn.Declare("SouRCe WORLD\\YARD.TSC");
    PutExit(lawn, exit, 0, "YARD").Define("WITHMENU");
    Pilot pilot(lawn);

    // This is 0.6 short of the exit, so the second press of the double jump falls while he flies
    // towards it. Were the question open by then, that press would answer it.
    pilot.WalkTo({ 0, 0, 0.9f });
    pilot.DoubleJumpTo(exit);
    EXPECT_TRUE(pilot.WasIn(State::DoubleJump)) << "the second press is his, and no answer";
    WaitForDialog(pilot, "YESNO");
}
