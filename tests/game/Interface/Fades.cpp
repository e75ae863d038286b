/*
 * Runs a small level and checks what the screen shows as time passes: how fades cover it, how
 * bands come and go, and which of several in-game texts has the word. The cases on the fixture
 * start a level of their own and wait for its opening fade, so they begin with a clear picture.
 * They ask the screen for something, let the game run and look again, so the sums of the waits
 * matter as much as the order of the calls. The last case formats times without a level.
 */
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Language_K.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Texts.h"
#include "game/Playing.h"

namespace {

/// A level, and somebody who listens for the ends of fades.
class Hud : public testing::Test {
protected:
    // Fills the course and hands the same one back, so that the lawn is laid inside the
    // initializer of the pilot, before he is built from it.
    static Course& WithLawn(Course& course) { return PutLawn(course), course; }

    Hud()
    {
        Player.Until("see the picture", [] { return !Fade::IsRunning(); });
    }

    /// Asks to quit to the front end, which the level agent does at once when it hears of it.
    static EndMessage Quit() { return { ScriptMgr().LevelAgent, MsgBackToMenu }; }
    // Lets the game run for 0.05 s, so that a message sent just now can arrive; a running fade
    // moves on by as much. That he is gone shows that the level was left.
    bool              HasQuit()
    {
        Player.Wait(0.05f);
        return !Player.HasHero();
    }

    // The order of these members counts: the pilot is built from the lawn, and the screen is
    // looked up only when he is there.
    Course               Lawn;
    Pilot                Player{ WithLawn(Lawn) };
    GlobalInGameDatas_G& Screen = *ScriptMgr().Hud.Get();
};

}  // namespace

TEST_F(Hud, AFadeLowersTheSoundHoldsTheBlackAndSendsItsMessageAtTheEnd)
{
    Screen.StartFadeOut(1, Quit());
    Player.Wait(0.5f);
    // Half of a one-second fade has passed: the cover has risen to 0.5 while the volume has sunk
    // from 1 to 0.5. The tolerance leaves room for a frame more or less.
    EXPECT_NEAR(Screen.GetFadeCover(), 0.5f, 0.03f);
    EXPECT_NEAR(ScriptMgr().GameMgr->GetFadeVolume(), 0.5f, 0.03f);
    EXPECT_TRUE(ScriptMgr().IsGameplayBlocked());
    EXPECT_FALSE(HasQuit());

    // With the 0.05 s of the check above, 0.55 s are gone, so the missing 0.45 s fit into this
    // limit.
    Player.Until(
        "see black", [&] { return Screen.GetFadeType() == FadeType::HeldBlack; }, 0.5f);
    EXPECT_TRUE(HasQuit());
}

TEST_F(Hud, AFadeThatIsReplacedStillSendsItsMessage)
{
    Screen.StartFadeOut(5, Quit());
    // Both fades take five seconds, far longer than the check below waits, so the message can only
    // come from the replacement and not from an end that was reached.
    Screen.StartFadeIn(5);
    EXPECT_TRUE(HasQuit());
}

TEST_F(Hud, ThePictureComesBackWithTheLastWhoLetsGo)
{
    // Half a second is enough for the fades of 0.1 s below to finish; whatever cover is left after
    // it is there to stay.
    const auto isDark = [&] {
        Player.Wait(0.5f);
        return Screen.GetFadeCover() > 0;
    };
    // A hold alone darkens nothing. It only keeps the picture from coming back once a fade out has
    // covered it.
    Fade::Hold(Dark::Journey);
    EXPECT_FALSE(isDark()) << "he is still to see something";
    Fade::Out(0);
    Fade::Hold(Dark::Death);
    // Asks for the picture while two still hold the dark, so it has to stay black.
    Fade::In(0.1f);
    EXPECT_TRUE(isDark());

    // A show lifts the dark although nobody has let go, and its end brings the dark back for those
    // same two.
    Fade::BeginShow(0.1f);
    EXPECT_FALSE(isDark());
    Fade::EndShow(0.1f);
    EXPECT_TRUE(isDark());

    Fade::LetGo(Dark::Journey);
    EXPECT_TRUE(isDark());
    // No further fade in is asked for: the last one to let go is enough.
    Fade::LetGo(Dark::Death);
    EXPECT_FALSE(isDark());
}

TEST_F(Hud, OnlyAForcedFadeRunsWhileFadesAreBlocked)
{
    Screen.BlockFade(true);
    Screen.StartFadeOut(0.1f, Quit());
    Player.Wait(0.3f);
    EXPECT_EQ(Screen.GetFadeCover(), 0);
    // Ends the fade that was kept from running, without its message: the last check finds that
    // nobody has quit.
    Screen.StopFade(false);

    Screen.StartFadeOut(0.1f, {}, { .Forced = true, .White = true });
    Player.Wait(0.3f);
    // While fades are blocked the release changes nothing and the white stays. The same call below
    // works once the block is gone.
    Screen.ReleaseHeldFade();
    EXPECT_EQ(Screen.GetFadeType(), FadeType::HeldWhite);

    Screen.BlockFade(false);
    Screen.ReleaseHeldFade();
    Player.Wait(0.4f);
    EXPECT_FALSE(Screen.IsFadeRunning());
    EXPECT_FALSE(HasQuit());
}

TEST_F(Hud, BandsThatNoCutSceneClosesGoByThemselves)
{
    Player.Command("StartSTRIP");
    Screen.CutScene.ShowSubtitle("A line that is long enough to be broken in two, so that both halves stand in the lower band.", 1);
    Player.Wait(1);
    Player.TakePicture("bands");
    // Nothing closes the bands. They still stand after 1 + 18 = 19 s and are gone 2 s later, and
    // the block on the gameplay goes with them.
    Player.Wait(18);
    EXPECT_EQ(Screen.GetBandState(), BandState::Shown);

    Player.Wait(2);
    EXPECT_EQ(Screen.GetBandState(), BandState::Off);
    EXPECT_FALSE(ScriptMgr().IsGameplayBlocked());
}

TEST_F(Hud, AnInGameTextIsShownPartByPartWithItsValues)
{
    // The star parts the text in two, the braces name a value that is filled in, and the STR_
    // words become signs for buttons, such as \1 for the jump.
    Language_K::AddText(900, "Only {apples} to go*Press STR_JUMP to jump, STR_DASH to dash, STR_MOVE to move");
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("apples"), "3");
    Player.Command("AddInGameTextInfos 900 1");
    EXPECT_EQ(Screen.GetInGameText(), "Only 3 to go");

    // A countdown from 3 runs for longer than three seconds: it is still there after 1.8 + 2 = 3.8
    // s and over 0.3 s later.
    Screen.Signal.Start(3);
    Player.Wait(1.8f);
    Player.TakePicture("text_and_countdown");
    EXPECT_THAT(std::string(Screen.GetInGameText()), testing::StartsWith("Press \1 to jump"));
    Player.Wait(2);
    EXPECT_TRUE(Screen.Signal.IsRunning());
    Player.Wait(0.3f);
    EXPECT_FALSE(Screen.Signal.IsRunning());

    EXPECT_THAT(std::string(Screen.GetInGameText()), testing::StartsWith("Press")) << "so much can't be read in a second";
    Player.Wait(3);
    EXPECT_EQ(Screen.GetInGameText(), "");
}

TEST_F(Hud, ATextComesBackAfterThoseThatInterruptIt)
{
    // No time passes within the loop, so each text has to take the place of the one before at
    // once. Only 900 is not ended, which leaves it to come back when the two signs have had their
    // second.
    for (const auto& [number, words] : { std::pair{ 900, "Now to the basket" }, { 901, "A sign" }, { 902, "Another sign" } }) {
        Language_K::AddText(number, words);
        Screen.ShowInGameText(number, 1);
        EXPECT_EQ(Screen.GetInGameText(), words);
        if (number != 900)
            Screen.EndInGameText(number, 1);  // he has left it
    }
    Player.Wait(1.1f);
    EXPECT_EQ(Screen.GetInGameText(), "Now to the basket");
    Player.Wait(3);
    EXPECT_EQ(Screen.GetInGameText(), "");
}

TEST_F(Hud, ATextComesBackOnlyToWhoHadNoTimeToTakeItIn)
{
    constexpr const char* words = "Stars buy games, bonuses and films, under Extras in the title.";
    Language_K::AddText(900, words);
    Language_K::AddText(901, "A sign");
    // The sign is gone when the wait of 1.5 s is over. After 0.3 s the long text had hardly been
    // begun and returns; after 1.6 s it counts as taken in and the screen stays empty.
    for (const float shown : { 0.3f, 1.6f }) {
        Screen.ShowInGameText(900, 1);
        Player.Wait(shown);
        Screen.ShowInGameText(901, 1);
        Player.Wait(1.5f);
        EXPECT_EQ(Screen.GetInGameText(), shown < 1 ? words : "");
        Screen.CloseInGameText();
    }
}

TEST_F(Hud, ATextThatHeHasLeftIsStillBeingToldUntilMostOfItCanBeRead)
{
    Language_K::AddText(900, "The pool is deep, and nobody here has learnt to swim.");
    Screen.ShowInGameText(900, 1);
    Player.Wait(0.5f);
    // He leaves after half a second, but the text may stand for three more. Two seconds later it
    // is still on the screen and yet no longer counts as being told: the two are different
    // questions.
    Screen.EndInGameText(900, 3);
    EXPECT_TRUE(Screen.IsBeingTold());
    Player.Wait(2);
    EXPECT_NE(Screen.GetInGameText(), "");
    EXPECT_FALSE(Screen.IsBeingTold()) << "another one needn't wait until it is gone";
}

TEST_F(Hud, ATextThatCanWaitMakesRoomOnlyBetweenItsParts)
{
    Language_K::AddText(900, "The round map shows the way to the next one*And so does his nose");
    Screen.ShowNews(900, 1);
    Player.Wait(1.6f);
    EXPECT_TRUE(Screen.IsBeingTold());
    // As soon as the second part appears the text gives way, though that part has not been read;
    // in the middle of the first part it did not.
    Player.Until(
        "see the second part", [&] { return Screen.GetInGameText() == "And so does his nose"; }, 5);
    EXPECT_FALSE(Screen.IsBeingTold());
}

TEST_F(Hud, AHintThatWasPushedOutComesBackUnlessThereWasTimeToReadIt)
{
    Language_K::AddText(900, "A golden plum! It is worth a point, like a star");
    for (const float shown : { 0.6f, 3.0f }) {
        Screen.ShowNews(900, 1);
        Player.Wait(shown);
        Screen.ShowNotice(TextId::Saved, 1);
        Player.Wait(0.3f);
        // Closes the notice early, so that what comes up next is either the hint, after 0.6 s of
        // reading, or nothing, after 3 s.
        Screen.CloseInGameText();
        Player.Wait(0.1f);
        EXPECT_EQ(Screen.GetInGameText().empty(), shown > 1);
        // Takes away a hint that has come back, so that the second round starts with an empty
        // screen.
        Screen.EndInGameText(900, 0);
        Player.Wait(1);
    }
}

TEST_F(Hud, WhatHeHasReadOfAFindIsNotToldAgainWithTheNextOne)
{
    Language_K::AddText(900, "A star!*And so many more are left");
    Language_K::AddText(901, "A sign");
    // The answer is dropped: the call is made for what it does. The same question at the end has
    // to be answered with no, as the first part was read before the sign cut in.
    IsNewToPlayer(900);
    Screen.ShowNews(900, 1);
    Player.Until(
        "see the second part", [&] { return Screen.GetInGameText() == "And so many more are left"; }, 5);
    Screen.ShowInGameText(901, 7);
    Player.Wait(6);
    EXPECT_FALSE(IsNewToPlayer(900));
}

TEST_F(Hud, WhatIsOfTheMomentDoesNotComeBackOnceItWasSeen)
{
    Language_K::AddText(900, "Stand here");
    for (const bool isSeen : { false, true }) {
        Screen.ShowNotice(TextId::Saved, 2);
        // In the second round the notice is on the screen for 0.2 s before it is covered. Only 0.9
        // of its 2 s are over at the check, so it stays away for having been seen and not for want
        // of time.
        Player.Wait(isSeen ? 0.2f : 0);
        Screen.ShowInGameText(900, 1);
        Screen.EndInGameText(900, 0.5f);
        Player.Wait(0.7f);
        EXPECT_EQ(Screen.GetInGameText(), isSeen ? "" : "Saved");
        Screen.CloseInGameText();
    }
}

TEST_F(Hud, WhatWaitsBelowANoticeIsStillToldWhenThatIsKept)
{
    Language_K::AddText(900, "It lies on the ground");
    Screen.ShowNotice(TextId::Saved, 1);
    Player.Wait(0.1f);
    Screen.ShowNews(900, 1);
    // Renewing the notice may neither push out the news that waits below it nor let them go first.
    Screen.ShowNotice(TextId::Saved, 1);  // as every frame, while its reason lasts
    EXPECT_EQ(Screen.GetInGameText(), "Saved");
    Player.Until(
        "read on", [&] { return Screen.GetInGameText() == "It lies on the ground"; }, 3);
}

TEST_F(Hud, WhatWaitsBelowANoticeIsToldAfterTheFilmThatEndsIt)
{
    Language_K::AddText(900, "It lies on the ground");
    Screen.ShowNotice(TextId::Saved, 3);
    Player.Wait(0.1f);
    Screen.ShowNews(900, 1);
    // The film ends the notice early: only 1.1 of its 3 s have passed at the check, and the news
    // below it are already up.
    Fade::OpenBands(0);
    Player.Wait(0.5f);
    Fade::CloseBands(0);
    Player.Wait(0.5f);
    EXPECT_EQ(Screen.GetInGameText(), "It lies on the ground");
}

TEST_F(Hud, AfterAFallHeIsToldWhyAndNothingMoreAboutWhereHeWas)
{
    Language_K::AddText(900, "The way back is over there, behind the next hill but one");
    Language_K::AddText(901, "A sign");
    Screen.ShowInGameText(900, 1);
    Player.Wait(0.3f);
    Screen.ShowNotice(TextId::Saved, 1);
    Player.Wait(0.3f);
    Screen.ShowNews(901, 1);
    // Drops the first text, which he had begun to see and which would otherwise return. The notice
    // that is up now stays, and so does the sign, which has only waited.
    Screen.DropSeenHints();
    EXPECT_EQ(Screen.GetInGameText(), "Saved");
    Player.Wait(2);
    EXPECT_EQ(Screen.GetInGameText(), "A sign") << "he hasn't seen it yet";
    Player.Wait(2);
    EXPECT_EQ(Screen.GetInGameText(), "");
}

TEST_F(Hud, WhatIsToBeDoneNextIsToldAgainAfterAFall)
{
    Language_K::AddText(900, "The harvest is complete. Now to the basket!");
    Screen.ShowTask(900);
    Player.Wait(1.6f);
    Screen.ShowNotice(TextId::Saved, 1);
    Player.Wait(0.3f);
    // A task differs from a text here: it was on the screen for 1.6 s and is still kept, to follow
    // the notice.
    Screen.DropSeenHints();
    EXPECT_EQ(Screen.GetInGameText(), "Saved");
    Player.Wait(2);
    EXPECT_EQ(Screen.GetInGameText(), "The harvest is complete. Now to the basket!");
}

TEST_F(Hud, ATaskStandsUntilItIsReadAfterTheNewsThatCameWithIt)
{
    Language_K::AddText(900, "Four full plates and a cake: make both before the bar runs out!");
    Screen.ShowNotice(TextId::Saved, 1);
    Screen.ShowTask(900);
    Player.Wait(0.5f);
    EXPECT_EQ(Screen.GetInGameText(), "Saved");
    // A task that waits below a notice counts as still told, although other words are on the
    // screen.
    EXPECT_TRUE(Screen.IsStillTold(900));
    // Looks 2 s and 5 s after the start; with the 2 s that follow, the task is gone after 7.
    for (const float time : { 1.5f, 3.0f }) {
        Player.Wait(time);
        EXPECT_TRUE(Screen.GetInGameText().starts_with("Four")) << time;
    }
    Player.Wait(2);
    EXPECT_EQ(Screen.GetInGameText(), "");
}

TEST_F(Hud, WhatTheGameWaitsForIsToldBeforeNews)
{
    Language_K::AddText(900, "Two full plates!");
    Screen.ShowNotice(TextId::Saved, 1);
    // With this flag the task goes before the notice that was there first, and the notice gets its
    // turn when the task is read.
    Screen.ShowTask(900, true);
    Player.Wait(0.5f);
    EXPECT_EQ(Screen.GetInGameText(), "Two full plates!");
    Player.Until(
        "read it", [&] { return !Screen.IsStillTold(900); }, 5);
    EXPECT_EQ(Screen.GetInGameText(), "Saved");
}

TEST_F(Hud, AFilmHidesThePagesAndKeepsATextForLater)
{
    const InGamePlayer_G& pages = *InGamePlayer_G::OfFirstPlayer();
    Language_K::AddText(900, "Still here");
    Player.Command("AddInGameTextInfos 900 1");

    Fade::OpenBands(1);
    EXPECT_TRUE(pages.IsHudHidden());
    // Four seconds are more than the text was given, so its time has to stand still while the
    // bands are open. It runs out only after they have closed.
    Player.Wait(4);
    EXPECT_EQ(Screen.GetInGameText(), "Still here");

    Fade::CloseBands(0);
    EXPECT_FALSE(pages.IsHudHidden());
    Player.Wait(2);
    EXPECT_EQ(Screen.GetInGameText(), "");
}

TEST_F(Hud, LinesBreakAtMarksAndAtTheLastBlankThatFits)
{
    const Canvas canvas = Screen.GetCanvas();
    // Just wide enough for two short words, with one unit to spare against rounding.
    const float  width  = canvas.GetTextWidth("one two") + 1;

    EXPECT_THAT(canvas.BreakLines("one two one|two~one\ntwo", width), testing::ElementsAre("one two", "one", "two", "one", "two"));
    EXPECT_THAT(canvas.BreakLines("immeasurable one", width), testing::ElementsAre("immeasurable", "one"));
    // Three words on the first line would leave "two" alone on the second, so the break comes one
    // word earlier.
    EXPECT_THAT(canvas.BreakLines("one two one two", 1.6f * width), testing::ElementsAre("one two", "one two")) << "no lonely last word";
    EXPECT_THAT(canvas.BreakLines("one E two", width), testing::ElementsAre("one", "E two")) << "a key stays with what it does";
}

TEST(FormatTime, ShowsMinutesOrFromAnHourOnHours)
{
    EXPECT_EQ(FormatTime(75.25f), "01:15");
    EXPECT_EQ(FormatTime(75.25f, true), "01:15.25");
    // 3725 s are 1 h, 2 min and 5 s. From an hour on the fraction is left out, even when it is
    // asked for; a time below zero is shown as zero.
    EXPECT_EQ(FormatTime(3725, true), "01:02:05");
    EXPECT_EQ(FormatTime(-3), "00:00");
}
