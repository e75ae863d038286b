// What the single types of mission count, show and refuse.

#include "Craft/Bearings.h"
#include "Craft/Synth.h"
#include "Creatures/EnemyDummyGen.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_Chase.h"
#include "Missions/Mission_CookingMorventi.h"
#include "Missions/Mission_MorventiMaking.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/KitchenMissions.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rides.h"
#include "Pieces/Slides.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Texts.h"
#include "game/Camera/Watching.h"
#include "game/Missions/Staging.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Mishaps.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"

namespace {

/// The usual difficulty adds twenty seconds and a fifth to every limit.
constexpr float ShortTime = -13, ShortLimit = ShortTime * 1.2f + 20;

// Being a Course itself, it goes as it is both to the functions that put pieces down and to Pilot.
// The ground is laid in the constructor, before a test adds its first piece.
struct Lawn : Course {
    Lawn() { PutLawn(*this, 16); }
};

// Dereferences the first player unchecked, so it needs one to exist; the tests ask it only once
// their Pilot is built. It hands out a reference, so text that must be compared with a later state
// has to be copied first.
InGamePlayer_G& GetHud()
{
    return *InGamePlayer_G::OfFirstPlayer();
}

/// Where the nose leads; the origin when nowhere.
Vec3f GetSmellTarget(const std::string& mission)
{
    // Needs a mission that FindMission finds, since the result is used unchecked. A target that
    // truly lies at the origin can't be told from having none, so the tests compare a coordinate
    // with that of the place they expect.
    Vec3f target;
    return FindMission(mission)->GetSmellTarget(target) ? target : Vec3f();
}

/// What missions ask only themselves.
struct Open : MissionTemplate_G {
    // Naming the members through a derived struct is what lets C++ take the address of protected
    // ones. The pointers still have the type of the class that declares the member, so they can be
    // applied to a mission that is no Open at all. Spelled with the base's name, they would fail
    // the access check.
    static constexpr auto Count = &Open::CountSonAgentsOfClass;
    static constexpr auto Find  = &Open::FindSonAgentOfClass;
    static constexpr auto Voice = &Open::CreateSoundAgentAtPlayer;
    static constexpr auto Play  = &Open::PlayMissionSound;
    static constexpr auto Stop  = &Open::StopMissionSound;
    static constexpr auto Plays = &Open::IsMissionSoundPlaying;
};

}  // namespace

TEST(Missions, FindWhatHangsBelowTheirVolumeAndAreHeard)
{
    constexpr Name_K finds = K_NameCrc("IT_COLLECT_G"), apple = K_NameCrc("IT_APPLE");
    Lawn             lawn;
    // Two finds below the mission, which is what the count of 2 and the valid indices 0 and 1
    // further down rest on.
    PutHarvest(lawn, Ring, Find::Apple, { First, Second }, Third);
    // The sound has the key 0, the same number that Play, Plays and Stop are asked with below.
    lawn.AddProp("SOUND_SOUP", Shape().Use("METAL").Ball({}, { 0.1f, 0.1f, 0.1f }),
                 { .Sounds = { { 0, Synth().Tone(1, 300, 300).Once() } } });
    lawn.Offer("SOUND_SOUP");
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TUTORIAL1");
    MissionTemplate_G& mission = *FindMission("MISSION_TUTORIAL1");

    EXPECT_EQ((mission.*Open::Count)(finds, true), 2);
    EXPECT_EQ((mission.*Open::Find)(finds, 1, true)->Object->GetNameId(), apple);
    // Indices start at 0, so with two finds 2 is the first that is out of range, and that gives
    // null rather than the last find.
    EXPECT_EQ((mission.*Open::Find)(finds, 2, true), nullptr);
    // Must come before the voice is made: with nothing to play the sound, Play answers false
    // instead of failing.
    EXPECT_FALSE((mission.*Open::Play)(0));

    (mission.*Open::Voice)("SOUND_SOUP");
    EXPECT_TRUE((mission.*Open::Play)(0));
    EXPECT_TRUE((mission.*Open::Plays)(0));
    (mission.*Open::Stop)(0);
    // The sound is asked for again only after a frame, since stopping need not show within the
    // same one.
    pilot.RunFrame();
    EXPECT_FALSE((mission.*Open::Plays)(0));
}

TEST(Mission_Tutorial, ShowsTheNextFindOnlyAndWantsThemAll)
{
    Lawn lawn;
    // With one find visible at a time, the second apple can't be taken before the first, though it
    // lies there from the start.
    PutHarvest(lawn, Ring, Find::Apple, { First, Second }, Third, { .Defines = "VISIBLECOLLECT 1" });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TUTORIAL1");

    // He goes around the first apple, over the place of the second and on to the basket. The count
    // stays at 0 of 2, so neither the hidden apple nor the basket alone does anything.
    Follow(pilot, { { 2, 0, 1 }, Second, Third });
    EXPECT_EQ(GetHud().Task.Text, "0/2");
    EXPECT_FALSE(GetRecord("MISSION_TUTORIAL1").IsWon());

    Follow(pilot, { First });
    EXPECT_EQ(GetHud().Task.Text, "1/2");
    // With the first apple in hand the second has become the visible one, and the scent moves on
    // to it.
    EXPECT_NEAR(GetSmellTarget("MISSION_TUTORIAL1").z, Second.z, 0.01f);
    WinMission(pilot, "MISSION_TUTORIAL1", { Second, Third });
}

TEST(Missions, CountWhatIsBroughtRightAtTheFlagFromEverySideAlike)
{
    for (const bool carries : { false, true }) {
        // Three directions from which he comes to the flag, as angles for Around. The widest
        // differs because the harvest has a basket in the way where the errand has none.
        for (const float side : { 0.3f, 2.0f, carries ? 4.0f : 2.8f }) {  // beyond that stands the basket
            // The sign tells the two kinds apart in a failure message: 2 is the carried wick, -2
            // the apple, both from the same side.
            SCOPED_TRACE(carries ? side : -side);
            // One unit from the flag is well outside both distances measured at the end, so he
            // can't win where he starts from.
            const Vec3f from = Third + Around(side, 1);
            Lawn        lawn;
            if (carries)
                PutCarriable(PutErrand(lawn, Ring, Errand::CarryOwn, Third).Mission, Carriable::Wick, from - Ring);
            else
                PutHarvest(lawn, Ring, Find::Apple, { from }, Third);
            Pilot pilot(lawn);
            BeginMission(pilot, carries ? "MISSION_SWITCH1" : "MISSION_TUTORIAL1");

            // Both branches end with him at the starting place and holding what is wanted. The
            // check that follows shows that this alone isn't a win.
            if (carries)
                PickUp(pilot, "IT_WICK");
            else
                pilot.WalkTo(from);
            const auto isWon = [&] { return GetRecord(carries ? "MISSION_SWITCH1" : "MISSION_TUTORIAL1").IsWon(); };
            EXPECT_FALSE(isWon());
            // He is steered frame by frame and the loop ends with the win, so the distance
            // measured next is the one at which the flag took effect. Walking all the way to the
            // flag would hide it.
            pilot.Until("bring it", isWon, 5, [&] { pilot.SteerTo(Third); });
            // With the tolerance of 0.08 that is 0.20 to 0.36 for something carried and 0.37 to
            // 0.53 for a find. Having one range for all three angles is what proves the sides
            // alike.
            EXPECT_NEAR(pilot.GetDistanceTo(Third), carries ? 0.28f : 0.45f, 0.08f);
        }
    }
}

TEST(Mission_Tutorial, SaysOnceThatAllIsFound)
{
    Lawn lawn;
    // With a single apple the first find is also the last, so the text is due at once.
    PutHarvest(lawn, Ring, Find::Apple, { First }, Third);
    PutStar(lawn, Second);
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TUTORIAL1");
    const auto isTold = [] { return ScriptMgr().Hud->GetInGameText().find("Now to the basket") != std::string::npos; };

    pilot.WalkTo(First);
    pilot.Until("be told", isTold, 2);
    // The text must be gone before he takes the star. Otherwise the last check couldn't tell a
    // repeated text from one that is still showing.
    pilot.Until(
        "have read it", [&] { return !isTold(); }, 20);
    pilot.WalkTo(Second);
    pilot.Wait(1);
    EXPECT_FALSE(isTold()) << "a star isn't part of it";
}

TEST(Mission_Tutorial, GivesAHintToWhoFindsNothingForLong)
{
    Lawn lawn;
    PutHarvest(lawn, Ring, Find::Apple, { First, Second }, Third);
    // Few frames a second keep the long wait short to run: 298 seconds are 4470 frames here.
    Pilot pilot(lawn, { .FramesPerSecond = 15 });
    BeginMission(pilot, "MISSION_TUTORIAL1");
    const auto hasHint = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    // Together with the three seconds allowed next, this pins the hint to between 298 and 301
    // seconds after the wait begins.
    pilot.Wait(298);
    EXPECT_FALSE(hasHint());
    pilot.Until("get a hint", hasHint, 3);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("Still 2 to find"));

    // The key is held from frame to frame until the search state is reached, then for one frame
    // more before it is let go.
    pilot.Until(
        "sniff", [&] { return pilot.GetState() == State::SmelloSearch; }, 1, [&] { pilot.Hold(Key::Search); });
    pilot.RunFrame();
    pilot.Release(Key::Search);
    // Puts a different text in the place of the hint. If the hint were only covered and not done
    // with, it would be back within the six seconds that follow.
    ScriptMgr().Hud->ShowInGameText(TextId::NoScent, 0);
    pilot.Wait(6);
    EXPECT_FALSE(hasHint()) << "another text doesn't bring it back";
}

TEST(Mission_Tutorial, OnARaftKeepsItsFindsAndItsOwnCheckpoint)
{
    // The pit lies off the line of the finds, so he falls only when the route sends him there.
    constexpr Vec3f pit{ -2, 0, 4 };
    Lawn            lawn;
    PutHarvest(lawn, Ring, Find::Apple, { First, Last }, { 0, 0, 6 }, { .Defines = "MISSIONRAFT" });
    // A checkpoint of the level in the middle of the mission. The mission must let it count, or he
    // would be set down somewhere else after the fall.
    PutCheckpoint(lawn, Third);
    PutPit(lawn, pit, { 0.5f, 0.5f, 0.5f });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TUTORIAL1");

    // The order matters: a find first, then the checkpoint, then the fall, so that there is both
    // something to lose and a place to come back to.
    Follow(pilot, { First, Third, pit }, [&] { return pilot.GetState() == State::TeleportFall; });
    WaitForControl(pilot);

    EXPECT_LT(pilot.GetDistanceTo(Third), 0.7f);
    EXPECT_EQ(GetHud().Task.Text, "1/2");
    // The first apple isn't on this route. The win therefore also proves that the one found before
    // the fall still counts.
    WinMission(pilot, "MISSION_TUTORIAL1", { Last, { 0, 0, 6 } });
}

TEST(Mission_Collect, RemembersItsStarsFromOneVisitToTheNext)
{
    Lawn lawn;
    PutStarHunt(lawn, { First, Last });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_COLLECT1");
    Follow(pilot, { First });

    // Loads the course again, so what is known about the first star afterwards can't come from the
    // mission object of the first visit.
    pilot.Command("PlayLevel COURSE P_PAKO");
    BeginMission(pilot, "MISSION_COLLECT1");

    // Read right after the start, before he has moved to any star.
    EXPECT_EQ(GetHud().Collect.Text, "1/2");
    WinMission(pilot, "MISSION_COLLECT1", { Last });
}

TEST(Mission_Collect, TellsOnceInAGameWhatAStarIsGoodFor)
{
    // Each hunt has a second star here, out of his way, so that taking one never completes a hunt.
    constexpr Vec3f away{ -4, 0, -4 };
    const auto      getText = [] { return ScriptMgr().Hud->GetInGameText(); };

    Lawn lawn;
    PutStarHunt(lawn, { First, away });
    // A hunt of its own number: the text is to come once in a game, not once for each mission.
    PutStarHunt(lawn, { Last, away }, { .Number = 2 });
    Pilot pilot(lawn);
    WaitForControl(pilot);

    Follow(pilot, { First });
    EXPECT_THAT(getText(), testing::HasSubstr("A star!"));
    // Closed by hand, since the text about the first star would otherwise still be there when the
    // second is checked.
    ScriptMgr().Hud->CloseInGameText();
    Follow(pilot, { Last });
    EXPECT_EQ(getText(), "");
}

TEST(Mission_Collect, LetsHimReadASignBeforeItTellsWhatAStarIsGoodFor)
{
    constexpr const char* words   = "The hen has lost her chicks.";
    const auto            getText = [] { return ScriptMgr().Hud->GetInGameText(); };

    Lawn lawn;
    PutStarHunt(lawn, { First, { -4, 0, -4 } });
    Pilot pilot(lawn);
    WaitForControl(pilot);
    Language_K::AddText(900, words);
    // He stops just short of the star, so that the sign's text is still fresh when he takes it a
    // moment later. Shown any earlier, it could run out on the way.
    pilot.Until(
        "be near the star", [&] { return pilot.GetDistanceTo(First) < 0.3f; }, 10, [&] { pilot.SteerTo(First); });
    ScriptMgr().Hud->ShowInGameText(900, 1);
    // Ends the text with a delay, so it stays up although he has left the sign. The star's text
    // has to wait behind it.
    ScriptMgr().Hud->EndInGameText(900, 3);  // he runs past it

    pilot.Until(
        "take the star", [] { return GetHud().Collect.Text == "1/2"; }, 1, [&] { pilot.SteerTo(First); });
    EXPECT_EQ(getText(), words);
    // One second and then two more make up the 3 given to the sign's text. It must still be there
    // after the first wait and have given way after the second.
    pilot.Wait(1);
    EXPECT_EQ(getText(), words);
    pilot.Wait(2);
    EXPECT_THAT(getText(), testing::HasSubstr("A star!"));
}

TEST(Mission_Collect, TellsWhatAStarIsGoodForSoonOrOnlyAtTheNextOne)
{
    const auto getText = [] { return ScriptMgr().Hud->GetInGameText(); };

    Lawn lawn;
    // Three stars, so that the hunt is still open after the second and no success dialog gets in
    // the way of the text.
    PutStarHunt(lawn, { First, Last, { -4, 0, -4 } });
    Pilot pilot(lawn);
    WaitForControl(pilot);
    Language_K::AddText(900, "The hen has lost her chicks.");
    // Long enough to be showing still when he has taken the first star and well after that.
    ScriptMgr().Hud->ShowInGameText(900, 12);
    Follow(pilot, { First });
    pilot.Until(
        "have read it", [&] { return getText().empty(); }, 15);
    // An empty text right after the sign's would prove little, as the next might just be due. A
    // second of silence shows that it was dropped and not merely put off.
    pilot.Wait(1);
    EXPECT_EQ(getText(), "") << "that was long ago";
    // Dropping the text didn't use it up: it comes with the next star he takes.
    Follow(pilot, { Last });
    EXPECT_THAT(getText(), testing::HasSubstr("A star!"));
}

TEST(Mission_Goto, CountsACairnOnce)
{
    Lawn lawn;
    // Two cairns are wanted. Were a second visit to the first one counted, that would make two and
    // win the mission.
    PutCairnTour(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_GOTO1");

    // A little beside the cairn but within its reach. The point between the visits takes him out
    // of it, so that he enters twice.
    const Vec3f beside = First + Vec3f{ 0.2f, 0, -0.1f };
    Follow(pilot, { beside, { 1, 0, 1 }, beside, { 1, 0, 1 } });

    EXPECT_FALSE(GetRecord("MISSION_GOTO1").IsWon());
}

TEST(Mission_Switch, MayBeWonAtOnceOrNever)
{
    // The first row spells out std::pair to fix the type of the elements, so the second can be a
    // bare pair of braces.
    for (const auto& [defines, isWon] : { std::pair("SWITCH_ENTER;switch_now", true), { "SWITCH_NEVER", false } }) {
        Lawn lawn;
        // Each goal argues against the result. The mission that is won at once has its goal at
        // Ring + Last, which isn't a point of his route, while the one that is never won has it
        // right at First, where he walks into it.
        PutGoal(PutMission(lawn, Ring, { MissionType::Switch, defines }, {}), isWon ? Last : First - Ring);
        Pilot pilot(lawn);

        Follow(pilot, { Ring, First }, [] { return GetDialog(); });

        EXPECT_EQ(GetRecord("MISSION_SWITCH1").IsWon(), isWon) << defines;
        EXPECT_TRUE(HasControl(pilot));
    }
}

TEST(Mission_Switch, IsWonOnlyByTheNamedEnemyInItsGoalAndOnlyIfItIsDodged)
{
    // One row meets both conditions, and each of the others breaks one: the right enemy hits him,
    // or he dodges an enemy that the mission didn't name.
    for (const auto& [wanted, dodges] : { std::pair<std::string, bool>("E_TUP", true), { "E_TUP", false }, { "E_STOAT", true } }) {
        Lawn lawn;
        // The goal at 2.5 lies between the tup at 4 and the place at 2.1 where he waits, so the
        // charge carries the animal through it.
        PutErrand(lawn, Ring, Errand::LureNamed, { 0, 0, 2.5f }, { .Defines = "DONTASKFORSAVE" }, wanted);
        PutTup(lawn, { 0, 0, 4 }).Define("DONTMOVE;FORCED");
        Pilot pilot(lawn);
        BeginMission(pilot, "MISSION_SWITCH1");

        pilot.WalkTo({ 0, 0, 2.1f });
        if (dodges)
            DodgeCharge(pilot, "TUP");
        else
            pilot.Until("be butted", [&] { return pilot.GetLifeLost() > 0; });
        // Time for a win to be noted in every row, without which a missing win would prove
        // nothing.
        pilot.Wait(2);

        EXPECT_EQ(GetRecord("MISSION_SWITCH1").IsWon(), wanted == "E_TUP" && dodges);
    }
}

TEST(Mission_Switch, WaitsForTheButtonInItsGoalAndShowsItOnlyThere)
{
    const auto isShown = [] { return ScriptMgr().ActionHints->GetShownHint() != nullptr; };

    Lawn lawn;
    PutErrand(lawn, Ring, Errand::Press, First);
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_SWITCH1");

    // Crossing the goal without the button must leave the mission open, as the later check of the
    // record confirms.
    pilot.RunThrough(First);
    pilot.WalkTo(Second);
    // This press happens outside the goal. It must neither win now nor be remembered when he steps
    // in.
    pilot.Press(Key::Context);
    EXPECT_FALSE(isShown()) << "he is near, but it does nothing";
    pilot.WalkTo(First);
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsWon());

    // The hint may take up to a second to appear once he stands in the goal, and the press that
    // counts comes after it.
    pilot.Until("read the button", isShown, 1);
    pilot.Press(Key::Context);
    EXPECT_TRUE(GetRecord("MISSION_SWITCH1").IsWon());
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue, 2);
    pilot.Wait(0.5f);
    EXPECT_FALSE(isShown()) << "it is done";
}

TEST(Mission_Switch, StartsOnOnePerchAndEndsOnAnother)
{
    // Both posts have the same height, so one offset serves to put the ring and the goal on their
    // tops.
    constexpr Vec3f firstPost{ 0, 0, 0.6f }, secondPost{ 0, 0, 1.3f }, top{ 0, 0.3f, 0 };
    Lawn            lawn;
    PutPerchPost(lawn, firstPost, top.y).Named("First");
    PutPerchPost(lawn, secondPost, top.y).Named("Second");
    // The ring and the goal are at 0.3 above the ground, where he gets by jumping and not by
    // walking past.
    PutErrand(lawn, firstPost + top, Errand::Perch, secondPost + top, { .Defines = "POINTJUMP", .Text = -1 });
    Pilot pilot(lawn);

    JumpOnto(pilot, "First");
    // Nothing but the jump starts the mission, so the test waits for it to turn up. FindMission
    // gives a pointer, which serves as the condition.
    pilot.Until(
        "start it", [] { return FindMission("MISSION_SWITCH1"); }, 2);
    // He has to have settled on the first perch before the next jump. Being there mustn't count as
    // the end either.
    pilot.WaitFor(State::WaitPointJump);
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsWon());

    JumpOnto(pilot, "Second");
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue, 2);
}

TEST(Mission_Switch, WantsTheRightThingCarriedToItsGoal)
{
    const struct {
        Errand      What;
        const char* Defines;
        // What is left after the win: whether he still holds something, and whether the rush is
        // still in the world. A thing that is hidden is neither, one that is put down is only the
        // second.
        bool        IsStillCarried, IsStillThere;
    } cases[] = {
        { Errand::CarryOwn, "", false, true },
        { Errand::CarryOwn, "DONTSTOPCARRYINGWHENSUCCESS", true, true },
        { Errand::CarryNamed, "HIDECARRYINGWHENSUCCESS", false, false },
        { Errand::UseNamed, "", true, true },
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(std::to_string(static_cast<int>(row.What)) + row.Defines);
        Lawn       lawn;
        // The name at the end is for the errands that want a named thing. In the rows with
        // CarryOwn it is the rush's place below the mission that makes it the right one.
        const Spot errand = PutErrand(lawn, Ring, row.What, Third, { .Defines = row.Defines }, "IT_RUSH").Mission;
        PutCarriable(errand, Carriable::Rush, First - Ring);
        // The wrong thing: it hangs below the lawn and not below the mission, and its name isn't
        // the wanted one.
        PutCarriable(lawn, Carriable::Sack, Second);
        Pilot pilot(lawn);
        BeginMission(pilot, "MISSION_SWITCH1");

        PickUp(pilot, "IT_SACK");
        // He carries the sack right through the goal and drops it beyond. The scent and the record
        // checked next show that this changed nothing.
        Follow(pilot, { Third, Last });
        PutDown(pilot);
        EXPECT_NEAR(GetSmellTarget("MISSION_SWITCH1").z, First.z, 0.1f);
        PickUp(pilot, "IT_RUSH");
        // With the right thing in his hands the scent turns from the thing to the goal.
        EXPECT_EQ(GetSmellTarget("MISSION_SWITCH1").z, Third.z);
        EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsWon());

        Follow(pilot, { Third }, [] { return GetRecord("MISSION_SWITCH1").IsWon(); });
        // Carrying it there is enough in three of the rows. UseNamed also wants the button, so it
        // must still be open here.
        EXPECT_EQ(GetRecord("MISSION_SWITCH1").IsWon(), row.What != Errand::UseNamed);
        if (row.What == Errand::UseNamed) {
            // Beyond the goal and still looking forward, he has it at his back when he presses the
            // button.
            pilot.WalkTo(Third + K_ForwardAxis * 0.6f);
            pilot.Press(Key::Context);
            pilot.Wait(0.3f);
            // Forward is +z, so a z below -0.9 means that he has turned almost fully round to the
            // goal.
            EXPECT_LT(pilot.GetMover().GetForwardXZ().z, -0.9f) << "he strikes at it, though it lay behind him";
        }
        AnswerDialog(pilot, TextId::MissionWon, TextId::Continue, 2);

        EXPECT_TRUE(HasControl(pilot));
        EXPECT_EQ(pilot.GetMover().GetCarried() != nullptr, row.IsStillCarried);
        EXPECT_EQ(IsThere(pilot, "IT_RUSH"), row.IsStillThere);
    }
}

TEST(Mission_Switch, WantsEverySackToLieInItsGoal)
{
    Lawn       lawn;
    // The sacks are hung below the goal, which makes them the ones it waits for. Their places are
    // given relative to it, hence First - Third.
    const Spot goal = PutErrand(lawn, Ring, Errand::Deliver, Third).Goal;
    PutCarriable(goal, Carriable::Sack, First - Third).Named("One");
    PutCarriable(goal, Carriable::Sack, Last - Third).Named("Other");
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_SWITCH1");

    EXPECT_NEAR(GetSmellTarget("MISSION_SWITCH1").z, First.z, 0.1f);
    PickUp(pilot, "One");
    EXPECT_EQ(GetSmellTarget("MISSION_SWITCH1").z, Third.z);
    // Here, at the place where he found it and far from the goal, the button mustn't make him let
    // go.
    pilot.Press(Key::Context);
    pilot.Wait(0.5f);
    EXPECT_NE(pilot.GetMover().GetCarried(), nullptr) << "whoever was striking until then keeps it";
    CarryTo(pilot, Third + Vec3f{ 0.1f, 0, -0.1f });
    EXPECT_EQ(GetHud().Task.Text, "1/2");
    EXPECT_NEAR(GetSmellTarget("MISSION_SWITCH1").z, Last.z, 0.1f);
    pilot.Wait(0.5f);
    // A sack that lies in the goal is no longer marked, so its colour has to stand at the full
    // value. Half a second is allowed for the count to take effect.
    EXPECT_EQ(pilot.Find("One")->ObjectDatas->Color.x, 1) << "it doesn't pulse as if it were wanted";
    pilot.SteerTo("One");
    pilot.Wait(0.5f);
    // The stick is let go before the button is pressed, so that he stands at the sack as he would
    // to pick it up.
    pilot.Steer({});
    pilot.Press(Key::Context);
    pilot.Wait(1);
    EXPECT_EQ(pilot.GetMover().GetCarried(), nullptr) << "what is delivered stays so";
    PickUp(pilot, "Other");
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsWon());

    // Put down beside the first sack, not on top of it, but still within the goal. Each of the two
    // spots has to count.
    Follow(pilot, { Third + Vec3f{ -0.2f, 0, 0.2f } });
    // He still carries the second sack into the goal; it's the button that lays it down and
    // completes the delivery.
    pilot.Press(Key::Context);
    AnswerDialog(pilot, TextId::MissionWon, TextId::Continue, 4);
}

TEST(Mission_Switch, ScalesSinkWithEachSackThatTheyKeep)
{
    // The three heights of the pan: 1 at the start, 0.5 after one sack and 0 after both. The last
    // is the default vector.
    constexpr Vec3f   high{ 0, 1, 0 }, half{ 0, 0.5f, 0 }, low;
    Lawn              lawn;
    const Spot        mission = PutErrand(lawn, Ring, Errand::Deliver, Third, { .Defines = "HIDECARRYINGWHENSUCCESS" }).Mission;
    const Spot        pan     = PutFlag(lawn, high, GoalColor).Named("Pan");
    // The pause at one second splits the descent into two legs of a second each. It doesn't start
    // by itself: the goal plays it with each sack, first from 1 to 0.5 and then on to 0.
    const std::string sinks   = pan.Animate({ .Duration  = 2,
                                              .Position  = { { 0, high }, { 1, half }, { 2, low } },
                                              .Links     = { { .Time = 1, .Does = writer::AnimFrame::Link::Pause } },
                                              .AutoStart = false,
                                              .PlaysOnce = true });
    const Spot        goal =
        mission.PutVolume({ .Boxes = { { {}, { 0.5f, 0.5f, 0.5f } } }, .Anims = { sinks }, .Id = "EndMissionVolumeAgent_G" }, Third - Ring);
    PutCarriable(goal, Carriable::Sack, First - Third).Named("One");
    PutCarriable(goal, Carriable::Sack, Last - Third).Named("Other");
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_SWITCH1");

    PickUp(pilot, "One");
    CarryTo(pilot, Third);
    // Twice as long as a leg takes. Without the pause the pan would be at the bottom by now, not
    // halfway.
    pilot.Wait(2);
    EXPECT_FALSE(IsThere(pilot, "One"));
    EXPECT_EQ(GetHud().Task.Text, "1/2");
    EXPECT_NEAR(pilot.Locate("Pan").y, half.y, 0.01f);

    PickUp(pilot, "Other");
    CarryTo(pilot, Third);
    // Enough for the second leg, which goes on from where the first one stopped. Started from the
    // top again, the pan would have halted at half its way once more.
    pilot.Wait(1.5f);
    EXPECT_TRUE(GetRecord("MISSION_SWITCH1").IsWon());
    EXPECT_NEAR(pilot.Locate("Pan").y, low.y, 0.01f);
}

TEST(Mission_Switch, ASackIsSeenToFlyOntoTheScales)
{
    constexpr Vec3f pan = Third + Vec3f{ 0, 0.4f, 0 };

    Lawn       lawn;
    const Spot mission = PutErrand(lawn, Ring, Errand::Deliver, Third, { .Defines = "HIDECARRYINGWHENSUCCESS" }).Mission;
    // The marker hangs below the mission, so the place of the pan is given relative to Ring. It is
    // where the sack is expected to fly.
    mission.Mark("ACTIONHELPER", pan - Ring);
    const Spot goal = mission.PutVolume({ .Boxes = { { {}, { 0.5f, 0.5f, 0.5f } } }, .Id = "EndMissionVolumeAgent_G" }, Third - Ring);
    PutCarriable(goal, Carriable::Sack, First - Third).Named("Sack");
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_SWITCH1");

    PickUp(pilot, "Sack");
    pilot.WalkTo(Third + Vec3f{ 0, 0, -0.35f });
    pilot.Press(Key::Context);
    // The sack is gone when the loop ends and can't be located then, so its smallest distance is
    // gathered on the way. Any start above the limit of 0.1 will do.
    float nearest = 1;
    pilot.Until(
        "see it taken in", [&] { return !IsThere(pilot, "Sack"); }, 3,
        [&] { nearest = std::min(nearest, Vec3f::Distance(pilot.Locate("Sack"), pan)); });
    EXPECT_LT(nearest, 0.1f);
    EXPECT_TRUE(GetRecord("MISSION_SWITCH1").IsWon());
}

TEST(Mission_Switch, LeadsToWhoeverKeepsASackByWayOfWhatHeGivesItBackFor)
{
    // It lies 1.2 to the side of the mole, so the x of the scent alone tells which of the two it
    // leads to.
    constexpr Vec3f puffball = Second + Vec3f{ 1.2f, 0, 0 };

    Lawn       lawn;
    const Spot goal = PutErrand(lawn, Ring, Errand::Deliver, Third).Goal;
    PutCarriable(goal, Carriable::Sack, First - Third).Named("Sack");
    PutCarriable(lawn, Carriable::Puffball, puffball);
    PutMole(lawn, Second);
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_SWITCH1");

    PickUp(pilot, "Sack");
    // Steered at the mole until his hands are empty, since it's up to the mole when it takes the
    // sack.
    pilot.Until(
        "lose it to the mole", [&] { return !pilot.GetMover().GetCarried(); }, 20, [&] { pilot.SteerTo(Second); });
    WaitForControl(pilot);
    EXPECT_TRUE(IsThere(pilot, "Sack"));
    // The sack is still in the world at this point, yet the scent must not lead to it: he can't
    // just pick it up.
    EXPECT_NEAR(GetSmellTarget("MISSION_SWITCH1").x, puffball.x, 0.01f) << "he still has it in his paws";
    pilot.Until("see the last of it", [&] { return !IsThere(pilot, "Sack"); });
    EXPECT_NEAR(GetSmellTarget("MISSION_SWITCH1").x, puffball.x, 0.01f);
    // With the thing to give in hand, the scent goes to the mole itself. Until now it led to the
    // puffball first.
    PickUp(pilot, "IT_PUFFBALL");
    EXPECT_EQ(GetSmellTarget("MISSION_SWITCH1").x, Second.x);

    // Ends the mole for good while it still has the sack. The mission could never be won if the
    // sack went with it, so it must lie at its first place again.
    GetSpawnPoint(pilot, "MOLE").End(SpawnState::Finished);
    EXPECT_TRUE(IsThere(pilot, "Sack"));
    EXPECT_LT(Vec3f::Distance(pilot.Locate("Sack"), First), 0.05f) << "what the mole can't give back";
}

TEST(Mission_MiniGame, StartsItsMatchOutsideTheStory)
{
    Lawn lawn;
    PutMatch(lawn, Ring, { First, Second });
    Pilot pilot(lawn);
    EXPECT_EQ(FindMission("MISSION_MINIGAME1"), nullptr);

    // The mode and the open record are both set before the course is loaded again, so that the
    // match is there when the level starts.
    MissionManager_G::Get().SetPlayMode(PlayMode::Extra);
    GetRecord("MISSION_MINIGAME1").SetOpen(true);
    pilot.Command("PlayLevel COURSE P_PAKO");
    WaitForControl(pilot);

    // The match runs as a collecting mission of its own, and it's that one which he wins and which
    // ends in the dialog.
    WinMission(pilot, "MISSION_COLLECTTRIGGER2", { First, Second });
    AnswerDialog(pilot, TextId::MissionWon, TextId::TryAgain);
    // Both are called alike with the pilot. The match has to outlast a pause as well as a death
    // and still be there to win.
    for (const auto mishap : { Pause, StrikeDead }) {
        mishap(pilot);
        WaitForControl(pilot);
    }
    WinMission(pilot, "MISSION_COLLECTTRIGGER2", { Ring, First, Second });
    AnswerDialog(pilot, TextId::MissionWon, TextId::TryAgain);
    // After leaving, no mission may be left on top, or he would come back to a match that nobody
    // plays.
    QuitAndComeBack(pilot);
    EXPECT_TRUE(HasControl(pilot));
    EXPECT_EQ(MissionManager_G::Get().GetTopMission(), nullptr);
}

TEST(Mission_TimeCount, ShowsASplitTimeOnceWhileItsClockRunsOnAndBeginsAgainAtItsRing)
{
    Lawn lawn;
    PutLap(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    // Asked before the start as well, so that the record found afterwards is known to come from
    // this run.
    EXPECT_EQ(MissionManager_G::Get().GetScoredMissionRecord(), nullptr);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    EXPECT_EQ(MissionManager_G::Get().GetScoredMissionRecord(), &GetRecord("MISSION_TIMECOUNT1"));

    // He passes the first flag at a distance, touches the last and returns. With the first still
    // missing, that must not end the run.
    Follow(pilot, { { 1.2f, 0, 1.2f }, Third, Last, Third, Second });
    EXPECT_TRUE(HasControl(pilot)) << "the last flag doesn't count before the first";
    EXPECT_EQ(GetHud().TimeCount.Split, "");
    Follow(pilot, { First });
    // Both are copies, because the texts on the display change while he waits.
    const std::string time = GetHud().TimeCount.Text, split = GetHud().TimeCount.Split;
    pilot.Wait(0.8f);
    EXPECT_NE(GetHud().TimeCount.Text, time);
    EXPECT_EQ(GetHud().TimeCount.Split, split);
    EXPECT_THAT(split, testing::StartsWith("00:"));
    // After 0.8 seconds the split time was still there, after 1.6 it has to be gone, while the
    // clock has gone on in between.
    pilot.Wait(0.8f);
    EXPECT_EQ(GetHud().TimeCount.Split, "");
    Follow(pilot, { Second, First });
    EXPECT_EQ(GetHud().TimeCount.Split, "") << "he has passed that one";

    // The walk ends as soon as the clock has been set back, so that it's still below a tenth of a
    // second when it is checked.
    Follow(pilot, { Ring }, [] { return FindMission("MISSION_TIMECOUNT1")->GetElapsed() < 0.1f; });
    EXPECT_LT(FindMission("MISSION_TIMECOUNT1")->GetElapsed(), 0.1f);
    // Starting over at the ring belongs to the same play and isn't counted as another.
    EXPECT_EQ(GetRecord("MISSION_TIMECOUNT1").PlayCount, 1);
}

TEST(Mission_TimeCount, TellsOneTimeForARunAndLaterTheOneToBeat)
{
    Lawn lawn;
    PutLap(lawn, Ring, { First, Last });
    // It lies right behind the ring on his way. He brings it into the ring, and the start has to
    // take it from him.
    PutCarriable(lawn, Carriable::Wick, Ring + K_ForwardAxis);
    Pilot pilot(lawn);
    PickUp(pilot, "IT_WICK");
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    pilot.Wait(1);
    EXPECT_GT(pilot.GetDistanceTo("IT_WICK"), 0.5f) << "out of his way";
    EXPECT_GT(Vec3f::Distance(pilot.Locate("IT_WICK"), Ring), 0.4f) << "nor in the ring";

    WinMission(pilot, "MISSION_TIMECOUNT1", { First, Last });
    WaitForDialog(pilot, "MISSIONSUCCESS");
    // Eight characters, as in 00:00.50, are minutes, seconds and hundredths. The dialog must tell
    // the very time at which the clock stopped.
    const std::string time = GetHud().TimeCount.Text.substr(0, 8);
    EXPECT_THAT(ReadDialog(), testing::AllOf(testing::HasSubstr("Time " + time), testing::HasSubstr("new best time")));

    BeginMission(pilot, "MISSION_TIMECOUNT1");
    // The text is expanded while the second run is on, and the time to beat is now that of the
    // first.
    EXPECT_THAT(ScriptMgr().LevelAgent->ExpandText("{tobeat}"), testing::HasSubstr(time));
}

TEST(Mission_TimeCount, TellsWhoWasTooSlowByHowMuchAndWhereToTryAgain)
{
    Lawn lawn;
    // Half a second can't be enough for the lap, so he finishes but misses the time.
    PutLap(lawn, Ring, { First, Last }, { .Defines = Rules{ { Rule::TimeToBeat, 0.5f } } });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    WinMission(pilot, "MISSION_TIMECOUNT1", { First, Last });
    WaitForDialog(pilot, "MISSIONSUCCESS");
    // Taken from whole hundredths, since the dialog shows those. The raw time could differ from
    // what can be read by a part of one.
    const float late = static_cast<float>(GetHundredths(GetRecord("MISSION_TIMECOUNT1").CurrentTime)) / 100 - 0.5f;
    EXPECT_THAT(ReadDialog(), testing::AllOf(testing::StartsWith("A good run!"), testing::ContainsRegex("To beat 00:00.50")));
    // Half a hundredth puts the value in the middle of its step. A difference of 2.77 that comes
    // out a hair too small would otherwise be cut to 2.76.
    EXPECT_THAT(ReadDialog(), testing::HasSubstr("Too slow by " + FormatBestTime(late + 0.005f)));
    EXPECT_NE(pilot.GetMover().StaticActionAnim, Anim::Won) << "he has nothing to cheer at";
    EXPECT_EQ(GetDialog()->GetButtons()[static_cast<size_t>(GetDialog()->GetSelected())].Text, "Try again");

    Choose(pilot, "Continue");
    WaitForControl(pilot);
    // Looked up through the record, as it's the ring that stays in the level and must be there to
    // start from again. It gets a moment to come back into the world.
    const Node_K* const marker = MissionVolumeAgent_G::FindByMission(&GetRecord("MISSION_TIMECOUNT1"))->GetSons().Marker.Get();
    pilot.Wait(0.2f);
    EXPECT_FALSE(marker->Flags.Has(NodeFlag::OutOfWorld));
    pilot.GetHero().OpenGameMenu(MenuMode::Infos);
    WaitForDialog(pilot, "INFOS");
    EXPECT_THAT(ReadDialog(), testing::HasSubstr("Against the clock To beat 00:00.50"));
}

TEST(Mission_TimeCount, TellsWhoRunsPastAGateAndLetsHimPassItLate)
{
    const auto isToldOfGate = [] { return ScriptMgr().Hud->GetInGameText().find("run past two flags") != std::string::npos; };

    Lawn lawn;
    // The time to beat is short on purpose: whoever passes a gate late may still finish.
    PutLap(lawn, Ring, { First, Last }, { .Defines = Rules{ { Rule::TimeToBeat, 1 } } });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    // Beside the first gate but not yet clearly past it, so nothing is said. The next point, at
    // the same distance aside but further on, is.
    pilot.WalkTo({ 1.1f, 0, 1.3f });
    EXPECT_FALSE(isToldOfGate());
    pilot.WalkTo({ 1.1f, 0, 2.6f });
    EXPECT_TRUE(isToldOfGate());
    // The last gate, reached with the first still open, doesn't end the run, so there is no
    // dialog.
    pilot.WalkTo(Last);
    EXPECT_FALSE(GetDialog());
    pilot.WalkTo(First);
    const auto isLedBack = [] { return InGamePlayer_G::OfFirstPlayer()->TimeCount.WayBack.has_value(); };
    EXPECT_FALSE(isLedBack());
    // With the first gate passed the last one is next, and this leads away from it. Only then is
    // he shown the way back.
    pilot.WalkTo(First - Vec3f{ 1, 0, 0.8f });
    EXPECT_TRUE(isLedBack()) << "he turned his back on it";
    pilot.Until(
        "win it", [] { return GetRecord("MISSION_TIMECOUNT1").IsWon(); }, 9, [&] { pilot.SteerTo(Last); });
}

TEST(Mission_TimeCount, LetsNobodyRunBeforeItsSignal)
{
    Lawn lawn;
    PutLap(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    // He has to leave the ring first: it's coming back to it that starts the run anew, with the
    // signal.
    Follow(pilot, { First });
    pilot.Until(
        "be counted in at the ring", [] { return ScriptMgr().Hud->Signal.IsHoldingGame(); }, 9, [&] { pilot.SteerTo(Ring); });
    const Vec3f start = pilot.GetPosition();
    // The stick stays pushed for the rest of the test. While the signal holds the game he mustn't
    // move nor the clock run, and afterwards the same push takes him off.
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(1);
    EXPECT_LT(pilot.GetDistanceTo(start), 0.1f);
    EXPECT_EQ(FindMission("MISSION_TIMECOUNT1")->GetElapsed(), 0);
    // One second and three more cover the rest of the signal and leave him time to get half a unit
    // away.
    pilot.Wait(3);
    EXPECT_GT(pilot.GetDistanceTo(start), 0.5f);
}

TEST(Mission_TimeCount, BeginsAtItsRingForWhoWantsToTryAgainAtOnce)
{
    Lawn lawn;
    PutLap(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    // The order matters. The second round has no start of its own and can be won only because "Try
    // again" began a new run at the end of the first.
    for (const char* const then : { "Try again", "Continue" }) {
        SCOPED_TRACE(then);
        WinMission(pilot, "MISSION_TIMECOUNT1", { First, Last });
        WaitForDialog(pilot, "MISSIONSUCCESS");
        Choose(pilot, then);
        WaitForControl(pilot);
        // Made a string, since comparing two plain character pointers would compare addresses and
        // not words.
        EXPECT_EQ(MissionManager_G::Get().IsMissionTypeRunning(MissionType::TimeCount), then == std::string("Try again"));
    }
}

TEST(Mission_TimeCount, PaysWhoBeatsTheTimeThatItAsksForOnce)
{
    Lawn lawn;
    // A minute is ample for this lap, so both rounds beat the time and only the first may pay.
    PutLap(lawn, Ring, { First, Last }, { .Defines = Rules{ { Rule::TimeToBeat, 60 } } });
    Pilot pilot(lawn);
    for (const bool isFirst : { true, false }) {
        SCOPED_TRACE(isFirst);
        BeginMission(pilot, "MISSION_TIMECOUNT1");
        EXPECT_EQ(ScriptMgr().LevelAgent->ExpandText("{tobeat}").find("5 Extras points") != std::string::npos, isFirst);
        // Read before the win, so that the difference afterwards is what this round alone has
        // brought.
        const int points = ScriptMgr().GameMgr->Shop.GetBalance();
        WinMission(pilot, "MISSION_TIMECOUNT1", { First, Last });
        WaitForDialog(pilot, "MISSIONSUCCESS");
        EXPECT_EQ(ReadDialog().find("earns 5 points") != std::string::npos, isFirst);
        // The first win pays twice over: once for the mission and once for the time that it asks
        // for. The second brings 0, though the time is beaten again.
        constexpr int both = PurchaseCatalogue::PointsForMission + PurchaseCatalogue::PointsForBestRun;
        EXPECT_EQ(ScriptMgr().GameMgr->Shop.GetBalance() - points, isFirst ? both : 0);
        Choose(pilot, "Continue");
        WaitForControl(pilot);
    }
}

TEST(Mission_TimeCount, BeginsAnewForWhoFaintsOnTheWay)
{
    Lawn lawn;
    PutLap(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    // With the first gate passed there is progress to lose, and the later count of 0 means
    // something.
    Follow(pilot, { First, Third });
    StrikeDead(pilot);
    pilot.Until("begin anew", [&] { return FindMission("MISSION_TIMECOUNT1")->GetElapsed() < 0.1f; });
    EXPECT_LT(pilot.GetDistanceTo(Ring), 0.7f);
    EXPECT_EQ(FindMission("MISSION_TIMECOUNT1")->GetTally()->Done, 0);
}

TEST(Mission_TimeCount, LetsHintsWaitUntilTheRaceIsOver)
{
    const auto isTold = [] { return ScriptMgr().Hud->GetInGameText().find("chicks") != std::string::npos; };

    Lawn lawn;
    PutLap(lawn, Ring, { First, Last });
    // Told once in all. If the race used it up unseen, it would never be told.
    PutEvent(lawn, Third, { 3, 1, 1 }, MissionText::Colony).Define(ToldOnce);
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    Follow(pilot, { First, Third });
    pilot.Wait(0.2f);
    // He has stood in the event for a moment and nothing has shown, as the run is still on.
    EXPECT_FALSE(isTold());

    WinMission(pilot, "MISSION_TIMECOUNT1", { Last });
    WaitForControl(pilot);
    // He walks into the same event after the race. That it's told now proves that it was kept.
    Follow(pilot, { Third }, isTold);
    EXPECT_TRUE(isTold());
}

TEST(Mission_Container, OpensOnePartAfterTheOtherAndEndsInItsGoal)
{
    Lawn       lawn;
    const Spot both = PutMission(lawn, Ring, { MissionType::Container, "SUCCESSIVEOPEN;AUTOSTARTSUBMISSIONS", -1, { "ICON_FLAG" } }, {});
    // The rings of the parts are off to the side and he never goes there: the container starts its
    // parts itself.
    PutErrand(both, { 3, 0, 0 }, Errand::Reach, Third - Ring, { .Number = 1, .IsPart = true });
    PutErrand(both, { 4, 0, 0 }, Errand::Reach, First - Ring, { .Number = 2, .IsPart = true });
    PutGoal(both, Second - Ring);
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_CONTAINER1");

    // On his way to the end of the first part he passes the end of the second and that of the
    // container. Neither may count yet.
    WinMission(pilot, "MISSION_SWITCH1", { First, Second, Third });
    EXPECT_FALSE(GetRecord("MISSION_SWITCH2").IsWon());
    // He goes away first and then back to First, so that he enters this goal anew now that its
    // part is open.
    WinMission(pilot, "MISSION_SWITCH2", { { 0, 0, 4 }, First });
    WaitForControl(pilot);
    EXPECT_EQ(GetHud().Container.Text, "2/2");
    // Both parts are done and counted, but the container waits for its own goal.
    EXPECT_FALSE(GetRecord("MISSION_CONTAINER1").IsWon());

    WinMission(pilot, "MISSION_CONTAINER1", { Second });
}

TEST(Mission_Container, MayLeaveItToTheGuideToOpenItsParts)
{
    Lawn       lawn;
    const Spot both = PutErrands(lawn, Ring, { .Defines = "DONTOPENSUB" });
    for (const int number : { 1, 2 })
        PutErrand(both, { 3, 0, 0 }, Errand::Reach, Last, { .Number = number, .IsPart = true });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_CONTAINER1");
    const auto countOpen = [] { return GetRecord("MISSION_SWITCH1").IsOpen() + GetRecord("MISSION_SWITCH2").IsOpen(); };

    // Each round first counts the open parts and then asks the guide's question, which opens one
    // more: 0, 1, 2. The answer remains the first part, since that one isn't won yet.
    for (const int open : { 0, 1, 2 }) {
        EXPECT_EQ(countOpen(), open);
        EXPECT_EQ(MissionManager_G::Get().GetAutoCompletionRecord(), &GetRecord("MISSION_SWITCH1"));
    }
}

TEST(Mission_Glissade, ItsRulesLeadToThePauseAndOutOfThem)
{
    Lawn lawn;
    PutGlide(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    Follow(pilot, { Ring }, [] { return GetDialog() != nullptr; });
    WaitForDialog(pilot, "TUTORIAL");

    // The button that goes back doesn't close the rules and start the slide; it leads to the
    // pause, from which he can leave.
    pilot.Press(Key::B);
    EXPECT_EQ(GetDialogName(), "PAUSEMAIN");
    AnswerDialog(pilot, TextId::Pause, TextId::LeaveGame);
    Choose(pilot, "Yes");
    WaitForControl(pilot);
    EXPECT_FALSE(FindMission("MISSION_GLISSADE1"));
}

TEST(Mission_Glissade, PutsTheWispBackAfterAFallAndTheLevelAfterADeath)
{
    constexpr Vec3f pit{ 2, 0, 4 };
    Lawn            lawn;
    PutGlide(lawn, Ring, { First, Last }, { .Defines = "LOSELEVEL COURSE P_PAKO" });
    PutPit(lawn, pit, { 0.5f, 0.5f, 0.5f });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_GLISSADE1");

    // The list holds how often the game has been reset by the end of each round: the first fall
    // costs him only part of his life, the second kills him.
    for (const int resets : { 0, 1 }) {  // he outlives the first fall
        Follow(pilot, { pit }, [&] { return pilot.GetState() == State::TeleportFall; });
        pilot.WaitFor(State::Wait);
        // Checked only after the fall that he outlives, as soon as he stands again and before the
        // wisp can move on. After a death the whole level starts anew.
        EXPECT_TRUE(resets > 0 || pilot.GetDistanceTo("F_DORPIPE") < 0.2f);
        WaitForControl(pilot);
        EXPECT_EQ(CountPrinted("ResetGame 1"), resets);
    }

    // The reset has ended the mission, so it has to be begun again before it can be won.
    BeginMission(pilot, "MISSION_GLISSADE1");
    WinMission(pilot, "MISSION_GLISSADE1", { Last });
}

TEST(Mission_Glissade, IsLostOnlyAgainstTheClockOfASecondRun)
{
    Lawn lawn;
    PutGlide(lawn, Ring, { First, Last }, { .Time = ShortTime });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_GLISSADE1");
    EXPECT_FALSE(IsThere(pilot, "IT_TIMER"));
    // ShortLimit is -13 * 1.2 + 20 = 4.4 seconds, so this waits 5.4. A clock that ran in the first
    // run would have ended it by then.
    pilot.Wait(ShortLimit + 1);
    // He hasn't moved, and the wisp has stopped a little ahead of him instead of going on without
    // him.
    EXPECT_NEAR(pilot.GetDistanceTo("F_DORPIPE"), 1.5f, 0.1f);
    WinMission(pilot, "MISSION_GLISSADE1", { Last });
    pilot.Wait(4);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("Down in 00:")) << "he cheers for as long as he reads";
    WaitForControl(pilot);
    EXPECT_FALSE(IsThere(pilot, "IT_TIMER")) << "no clock without a run";

    BeginMission(pilot, "MISSION_GLISSADE1");
    // The watch is offered only now that the slide has been won once.
    pilot.Until("be told of the clock", [] { return ScriptMgr().Hud->GetInGameText().find("Take the watch") != std::string::npos; });
    pilot.TakePicture("glide_offer");
    Follow(pilot, { "IT_TIMER" });
    pilot.Wait(1);
    EXPECT_FALSE(IsThere(pilot, "IT_TIMER")) << "he has it";
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("Reach the yellow arch in time"));
    pilot.TakePicture("glide_clock");
    // He stands still with the watch, so the clock must run out within those 4.4 seconds.
    AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain, ShortLimit);
    WaitForControl(pilot);
    EXPECT_LT(pilot.GetDistanceTo(First), 0.1f);
    EXPECT_TRUE(GetHud().Timer.Shown) << "it is the same trial";
    // More than 2.9 of the 4.4 seconds are left, so the clock began anew with the second try. He
    // needn't take the watch again for that.
    EXPECT_GT(GetHud().Timer.TimeLeft, ShortLimit - 1.5f);
    EXPECT_FALSE(IsThere(pilot, "IT_TIMER")) << "he still has it";
    const PurchaseCatalogue& shop   = ScriptMgr().GameMgr->Shop;
    const int                before = shop.GetBalance();
    WinMission(pilot, "MISSION_GLISSADE1", { Last });
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("In time! 00:0"));
    // Only the points for the time are paid here, since the mission itself was won in the run
    // before.
    EXPECT_EQ(shop.GetBalance() - before, PurchaseCatalogue::PointsForBestRun);
    pilot.TakePicture("glide_in_time");
    EXPECT_EQ(CountPrinted("Mission Failure"), 1);
    EXPECT_TRUE(HasControl(pilot));
}

TEST(Mission_Glissade, GivesEasierGamesNoTimeToSlideWithoutSteering)
{
    constexpr float enough = 23;

    Lawn lawn;
    PutGlide(lawn, Ring, { First, Last });
    Pilot pilot(lawn);
    // Marking it as won stands in for a first run, so that the watch is there right away.
    GetRecord("MISSION_GLISSADE1").SetWon(true);
    BeginMission(pilot, "MISSION_GLISSADE1");
    Follow(pilot, { "IT_TIMER" });
    pilot.Wait(0.5f);
    // Half a second after he took the watch, between 21 and 23 seconds are left.
    EXPECT_GT(GetHud().Timer.TimeLeft, enough - 2);
    EXPECT_LT(GetHud().Timer.TimeLeft, enough);
}

TEST(Mission_Glissade, LeadsDownASlideWithTheWispAhead)
{
    constexpr Vec3f top{ 0, 0, 2 }, bend{ 1, -1.5f, 7 }, foot{ 0, -3, 12 }, start{ 0, 0, 1.6f };
    // A bare course and not a Lawn, whose level ground would lie under the slide from the start.
    // This one gets its lawn at the foot, three units further down.
    Course          hill;
    PutBlock(hill, { -1, -0.2f, -1 }, { 1, 0, top.z });
    PutSlide(hill, { top, bend, foot });
    PutLawn(hill, 14, foot);
    PutGlide(hill, Ring, { start, bend, foot });
    Pilot pilot(hill);
    BeginMission(pilot, "MISSION_GLISSADE1");

    GlideTo(pilot, bend);
    pilot.TakePicture("glide");
    // Halfway down the wisp has to be further along than he is, as it shows the way.
    EXPECT_GT(pilot.Locate("F_DORPIPE").z, pilot.GetPosition().z);
    WinMission(pilot, "MISSION_GLISSADE1", { foot });

    // Walking down would win as well. This makes sure that he really slid.
    EXPECT_TRUE(pilot.WasIn(State::GlisMove));
}

TEST(Mission_Chase, CatchesWhoTurnsBackAndLetsHimTryAgain)
{
    constexpr Vec3f stageEnd{ 0, 0, 4 }, goal{ 0, 0, 8 };
    Lawn            lawn;
    // The second stage begins where the first ends, and that shared point is where he is to be set
    // down once he has got there.
    PutChase(lawn, Ring, { { First, stageEnd }, { stageEnd, goal } });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_CHASE1");
    const auto turnBack = [&] {
        // What he went through before is wiped out first. Otherwise the fall of the first round
        // would satisfy the wait of the second at once.
        pilot.Forget();
        Follow(pilot, { { 0, 0, -3 } }, [&] { return pilot.WasIn(State::TeleportFall); });
        pilot.WaitFor(State::Wait, 15);
        WaitForControl(pilot);
    };

    turnBack();
    EXPECT_LT(pilot.GetDistanceTo(First), 0.1f);

    // Last is far enough for the second stage to have begun, so being caught now leads to its
    // beginning and no longer to First.
    Follow(pilot, { Last });
    turnBack();
    EXPECT_LT(pilot.GetDistanceTo(stageEnd), 0.1f);

    WinMission(pilot, "MISSION_CHASE1", { goal });
    EXPECT_TRUE(HasControl(pilot));
}

TEST(Mission_Chase, LeadsBackToTheStageThatHeCameToHoweverFarAside)
{
    constexpr Vec3f stageEnd{ 0, 0, 4 }, aside{ 2.8f, 0, 0 }, offCourse{ 2.5f, 0, 3.1f };

    Lawn lawn;
    PutChase(lawn, Ring, { { First, stageEnd }, { stageEnd, { 0, 0, 8 } } });
    // A checkpoint close to his way. After the catch it's the stage of the chase that must decide
    // and not this one.
    PutCheckpoint(lawn, offCourse);
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_CHASE1");
    Follow(pilot, { Last + aside });
    // He does nothing here and lets the pursuer come, which may take up to 15 seconds.
    pilot.Until(
        "be caught", [&] { return pilot.WasIn(State::TeleportFall); }, 15);
    pilot.WaitFor(State::Wait, 15);
    WaitForControl(pilot);
    EXPECT_LT(pilot.GetDistanceTo(stageEnd), 0.1f);
}

TEST(Mission_Chase, WhoIsCaughtSeesByWhomHoweverFarAsideHeWas)
{
    constexpr float near = 0.3f, breast = 0.4f, tail = 0.8f;

    // Straight ahead, a little to the right and far to the left: the picture has to work out from
    // wherever he was running.
    for (const float aside : { 0.0f, 1.0f, -2.5f }) {
        SCOPED_TRACE(aside);
        Lawn lawn;
        PutChase(lawn, Ring, { { First, { 0, 0, 9 } } });
        Pilot pilot(lawn);
        BeginMission(pilot, "MISSION_CHASE1");
        const auto isCaught = [&] { return pilot.WasIn(State::TeleportFall); };
        // He may be caught on the way already, so the walk ends with that too, and the wait after
        // it is then over at once.
        Follow(pilot, { First + Vec3f{ aside, 0, 1.5f } }, isCaught);

        pilot.Until("be caught", isCaught, 15);
        pilot.Wait(0.5f);
        pilot.TakePicture("chase-caught");
        EXPECT_FALSE(ScriptMgr().Hud->IsCoveringPicture());
        const Vec3f hero = pilot.GetPosition(), gander = pilot.Locate("CHASING_GANDER");
        EXPECT_LT(Vec3f::Distance(hero, gander), near);
        // The direction to the tail, found by turning the backward axis with the gander, since it
        // may face any way when it has caught him.
        const Vec3f back = pilot.Find("CHASING_GANDER")->WorldRot.RotateVec3(-K_ForwardAxis);
        // Four points must be in the picture: his feet, a spot 0.2 above them, the breast of the
        // gander and its tail, 0.8 behind that at the same height.
        for (const Vec3f& point : { hero, hero + K_UpAxis * 0.2f, gander + K_UpAxis * breast, gander + K_UpAxis * breast + back * tail })
            EXPECT_TRUE(IsOnScreen(pilot, point));
        WaitForControl(pilot);
        EXPECT_EQ(CameraOf(pilot).GetMode(), CameraOrder::FollowPlayer);
    }
}

TEST(Mission_Chase, IsTriedAgainFromItsBeginning)
{
    constexpr Vec3f stageEnd{ 0, 0, 4 }, goal{ 0, 0, 7 };
    for (const PlayMode mode : { PlayMode::Story, PlayMode::Extra }) {
        SCOPED_TRACE(static_cast<int>(mode));
        Lawn lawn;
        PutChase(lawn, Ring, { { First, stageEnd }, { stageEnd, goal } });
        Pilot pilot(lawn);
        // The mode is set and the record opened before the mission begins, as both decide how it
        // may be started and tried again.
        MissionManager_G::Get().SetPlayMode(mode);
        GetRecord("MISSION_CHASE1").SetOpen(true);
        BeginMission(pilot, "MISSION_CHASE1");
        // Where the pursuer stands at the beginning. The second try is measured against this
        // place.
        const Vec3f gander = pilot.Locate("KILL");

        // Two ways to the same question: in the story he loses halfway through, in the other mode
        // he wins first. Either way he then asks to try again.
        if (mode == PlayMode::Story) {
            Follow(pilot, { Last });
            pilot.Command("LoseCurrentMission");
            AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain);
        } else {  // the scenes are shut by then
            WinMission(pilot, "MISSION_CHASE1", { goal });
            AnswerDialog(pilot, TextId::MissionWon, TextId::TryAgain);
        }
        pilot.Until("see the pursuer set out again", GetScene);
        // Back near its first place, not where the last try left it. The tolerance allows for the
        // steps it has already made.
        EXPECT_LT(Vec3f::Distance(pilot.Locate("KILL"), gander), 0.7f);
        WaitForControl(pilot);
        pilot.Forget();
        WinMission(pilot, "MISSION_CHASE1", { goal });
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Mission_Chase, BeginsAgainForWhoDiesAsThePursuerSetsOut)
{
    Lawn lawn;
    PutChase(lawn, Ring, { { First, Last } }, { .Text = -1 });
    Pilot pilot(lawn);
    Follow(pilot, { Ring }, [] { return FindMission("MISSION_CHASE1"); });
    pilot.Until("see the pursuer set out", GetScene);

    // No frame runs between seeing the scene and this call, so the restart meets a scene that has
    // only just begun. With a frame in between, the case would be missed.
    MissionManager_G::Get().FindRunning<Mission_Chase>()->RestartFromCheckpoint();  // in this very frame, as a death does
    StrikeDead(pilot);
    WaitForControl(pilot);

    WinMission(pilot, "MISSION_CHASE1", { Last });
}

TEST(Mission_Chase, HurriesAfterWhoIsFarAheadAndStandsStillInAPause)
{
    constexpr float closer = 0.9f;  // to who dashes

    Lawn lawn;
    PutChase(lawn, Ring, { { First, { 0, 0, 15 } } });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_CHASE1");

    pilot.Hold(Key::Dash);
    Follow(pilot, { { 0, 0, 14 } }, [] { return GetScene()->GetSpeed() > 1.2f; });
    // How much further ahead he is than the distance the pursuer should keep, which is 0.9 less
    // for someone who dashes.
    const float tooFar = pilot.GetDistanceTo("KILL") - pilot.GetMover().GetParam(Tuning::ChaserDistance) + closer;
    // Each unit too far adds three quarters of its usual speed: 0.4 too far gives 1.3. The walk
    // ended above 1.2, so he is at least about 0.27 too far here.
    EXPECT_NEAR(GetScene()->GetSpeed(), 1 + 0.75f * tooFar, 0.05f);
    EXPECT_GT(GetScene()->GetSpeed(), 1.2f);

    Pause(pilot);
    // Without the pause the rest would compare a pursuer that is still running, so the test ends
    // here if it isn't open.
    ASSERT_TRUE(GetDialog());
    const Vec3f gander = pilot.Locate("KILL");
    pilot.Wait(3);
    EXPECT_TRUE(pilot.Locate("KILL").IsEqual(gander));
    WaitForControl(pilot);
    pilot.Until(
        "see the pursuer go on", [&] { return pilot.Locate("KILL").z > gander.z; }, 4);
    EXPECT_FALSE(ScriptMgr().Hud->IsHudHidden());
}

TEST(Mission_Raft, IsLostWhenTheGuideGetsAwayAndCanBeBegunAgain)
{
    constexpr Vec3f far{ 0, 0, 12 };
    Lawn            lawn;
    // By the rule for all limits, -5 * 1.2 + 20 gives 14 seconds, which is within the 15 that the
    // test waits for the failure.
    const Spot      ride = PutRaftRide(lawn, Ring, { First, Last, far }, { .Time = -5 });
    ride.Mark("STARTACTION", Last - Ring)
        .Animate({ .Position = { { 0, Last - Ring }, { 1, Last - Ring + K_UpAxis } }, .AutoStart = false, .PlaysOnce = true });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_RAFT1");

    AnswerDialog(pilot, TextId::MissionFailed, TextId::LeaveForNow, 15);
    // The marker was set one unit higher by its animation. That doesn't start by itself, so its
    // height shows that the mission has played it.
    EXPECT_NEAR(pilot.Locate("STARTACTION").y, 1, 0.01f);
    EXPECT_NEAR(pilot.GetDistanceTo(RaftGuide), 6, 0.2f);

    BeginMission(pilot, "MISSION_RAFT1");
    WinMission(pilot, "MISSION_RAFT1", { far });
    EXPECT_TRUE(HasControl(pilot));
    // Counted over both runs: the second one adds no failure to that of the first.
    EXPECT_EQ(CountPrinted("Mission Failure"), 1);
}

TEST(Mission_Dream, WarnsWhoFacesTheWrongWayForLong)
{
    Lawn lawn;
    PutDream(lawn, { First, Last });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_DREAM1");

    pilot.WalkTo({ 0, 0, 1.8f });
    // Still nothing after three seconds, but a warning after 4.2: a short look back isn't held
    // against him.
    pilot.Wait(3);
    EXPECT_FALSE(GetHud().WrongWay.Shown);
    pilot.Wait(1.2f);
    EXPECT_TRUE(GetHud().WrongWay.Shown);
    pilot.TakePicture("wrong_way");
    // Going the right way again takes the warning away without any further wait.
    pilot.WalkTo(First);
    EXPECT_FALSE(GetHud().WrongWay.Shown);
}

TEST(Mission_Dream, IsLostByADeathAndBeginsAgainInItsLevel)
{
    constexpr Vec3f pit{ 2, 0, 2.2f };
    Lawn            lawn;
    PutDream(lawn, { First, Last });
    PutPit(lawn, pit, { 0.5f, 0.5f, 0.5f });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_DREAM1");

    // Each round is one fall, and the list holds the failures so far: he survives the first, while
    // the second kills him and loses the dream.
    for (const int failures : { 0, 1 }) {  // he outlives the first fall
        Follow(pilot, { pit }, [&] { return pilot.GetState() == State::TeleportFall; });
        WaitForControl(pilot);
        EXPECT_EQ(CountPrinted("Mission Failure"), failures);
    }

    // One play for the start and one for the new beginning after the death. The fall that he
    // outlived adds none.
    EXPECT_EQ(GetRecord("MISSION_DREAM1").PlayCount, 2);
    WinMission(pilot, "MISSION_DREAM1", { Last });
    EXPECT_TRUE(HasControl(pilot));
    EXPECT_EQ(CountPrinted("Mission Success"), 1);
}

TEST(Mission_CookingMorventi, IsLostByAnOrderThatWaitsAndWonByFiveServed)
{
    Lawn       lawn;
    const Spot rush = PutKitchenRush(lawn, Ring, { "ICON_SOUP", "ICON_CAKE" });
    PutErrand(rush, First - Ring, Errand::Reach, Second - Ring, { .Number = 1, .Text = -1, .IsPart = true });
    PutErrand(rush, Third - Ring, Errand::Reach, Last - Ring, { .Number = 2, .Text = -1, .IsPart = true });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_COOKINGMORVENTI1");
    // Nobody is served, and ten seconds later the orders can be seen waiting. The failure may then
    // take another 26.
    pilot.Wait(10);
    pilot.TakePicture("rush");
    AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain, 26);
    WaitForControl(pilot);

    for (int served = 0; served < Mission_CookingMorventi::OrdersToWin; ++served) {
        EXPECT_EQ(GetHud().Orders.Text, std::to_string(served) + " / 5");
        // The two dishes take turns: the first for 0, 2 and 4 served, the second for 1 and 3.
        const std::string order = served % 2 == 0 ? "MISSION_SWITCH1" : "MISSION_SWITCH2";
        // An order can be begun only once somebody has asked for it, and that comes after a pause.
        pilot.Until("get an order", [&] { return GetRecord(order).IsOpen(); });
        BeginMission(pilot, order);
        EXPECT_FALSE(GetHud().Orders.Shown);
        Follow(pilot, { served % 2 == 0 ? Second : Last });
        WaitForControl(pilot);
        // A served order closes again. Without that, the next wait for the same dish would be over
        // before anybody had ordered it.
        EXPECT_FALSE(GetRecord(order).IsOpen());
    }
    EXPECT_TRUE(GetRecord("MISSION_COOKINGMORVENTI1").IsWon());
    EXPECT_EQ(CountPrinted("Mission Failure"), 1);
    // The fifth dish was the first kind, so the other one might still be waiting. Winning has to
    // close it.
    EXPECT_FALSE(GetRecord("MISSION_SWITCH2").IsOpen()) << "nobody waits any more";
}

TEST(Mission_CookingMorventi, BringsNoOrderAgainWhenThoseThatWaitAreAll)
{
    constexpr float longestPause = 6;

    Lawn       lawn;
    // Two orders win here. With one served and one waiting, no further one is needed.
    const Spot rush = PutKitchenRush(lawn, Ring, { "ICON_SOUP", "ICON_CAKE" }, { .Defines = "GOAL 2" });
    PutErrand(rush, First - Ring, Errand::Reach, Second - Ring, { .Number = 1, .Text = -1, .IsPart = true });
    PutErrand(rush, Third - Ring, Errand::Reach, Last - Ring, { .Number = 2, .Text = -1, .IsPart = true });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_COOKINGMORVENTI1");
    BeginMission(pilot, "MISSION_SWITCH1");
    Follow(pilot, { Second });
    WaitForControl(pilot);

    // Looks every 0.2 seconds for one second more than the longest pause. A new order would have
    // come within that time.
    for (const float end = pilot.GetTime() + longestPause + 1; pilot.GetTime() < end; pilot.Wait(0.2f))
        EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsOpen());
    pilot.TakePicture("rush-halfway");

    // Nobody serves the second order, so the mission is lost. The order that was served before
    // must still count afterwards.
    AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain, 40);
    WaitForControl(pilot);
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsOpen());
    EXPECT_EQ(GetHud().Orders.Text, "1 / 2") << "what was served stays so";

    // The course is loaded again, so the count of 1 has to come from what is kept about the
    // mission and not from the mission itself.
    pilot.Command("PlayLevel COURSE P_PAKO");  // whoever gives up, or quits, and comes back later
    WaitForControl(pilot);
    BeginMission(pilot, "MISSION_COOKINGMORVENTI1");
    pilot.Wait(0.1f);
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsOpen());
    EXPECT_EQ(GetHud().Orders.Text, "1 / 2");
    // The one order that is left is enough to win, which shows that the count from before the
    // visit was truly used.
    BeginMission(pilot, "MISSION_SWITCH2");
    Follow(pilot, { Last });
    pilot.Until("win", [] { return GetRecord("MISSION_COOKINGMORVENTI1").IsWon(); });
    pilot.TakePicture("rush-won");
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsOpen() || GetRecord("MISSION_SWITCH2").IsOpen());
}

TEST(Mission_MorventiMaking, EndsTheDishWhenTimeIsOverAndCanBeTriedAgain)
{
    Lawn       lawn;
    const Spot dish  = PutErrand(lawn, First, Errand::Reach, Second, { .Text = -1, .IsPart = true }).Mission;
    const Spot other = PutErrand(lawn, Third, Errand::Reach, Last, { .Number = 2, .Text = -1, .IsPart = true }).Mission;
    // A limit of -12 * 1.2 + 20 = 5.6 seconds. The ten added next make it 15.6, time for one dish
    // but soon enough over for the 20 seconds of waiting.
    PutKitchenTrial(lawn, Ring, { dish, other }, { .Time = ShortTime + 1 });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_MORVENTIMAKING1");
    MissionManager_G::Get().FindRunning<Mission_MorventiMaking>()->AddTime(10);
    BeginMission(pilot, "MISSION_SWITCH2");
    Follow(pilot, { Last });
    // This dish is begun and left undone, so there is one running when the time is over. The trial
    // must end it as well.
    BeginMission(pilot, "MISSION_SWITCH1");
    pilot.TakePicture("trial");

    AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain, 20);
    EXPECT_EQ(FindMission("MISSION_SWITCH1"), nullptr);
    EXPECT_TRUE(GetRecord("MISSION_SWITCH2").IsWon()) << "what is done stays so";

    WaitForControl(pilot);
    // The trial begins again at its ring, and only the dish that was left undone has to be made.
    WinMission(pilot, "MISSION_MORVENTIMAKING1", { Ring, First, Second });
    EXPECT_TRUE(HasControl(pilot));
    EXPECT_EQ(CountPrinted("Mission Failure"), 2) << "of the dish, and of the trial";
    // Both dishes and the trial, each once. The dish that was done before the failure isn't made a
    // second time.
    EXPECT_EQ(CountPrinted("Mission Success"), 3);
}

TEST(Mission_MorventiMaking, ShowsItsDishesAndAClockThatGrowsUrgent)
{
    constexpr float   timeForTwenty = 0.001f;
    Lawn              lawn;
    std::vector<Spot> dishes;
    // The number of dishes so far sets the place of the next: they stand at -1.5, -0.5, 0.5 and
    // 1.5 beside Third.
    for (const MissionType type :
         { MissionType::CookingSoup, MissionType::CookingCake, MissionType::CuttingPotatoes, MissionType::CookingPlate })
        dishes.push_back(PutMission(lawn, Third + Vec3f{ static_cast<float>(dishes.size()) - 1.5f, 0, 0 }, { type }, { .IsPart = true }));
    PutKitchenTrial(lawn, Ring, dishes, { .Time = timeForTwenty });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_MORVENTIMAKING1");
    const auto* const trial = MissionManager_G::Get().FindRunning<Mission_MorventiMaking>();

    // Kept from before the win, as the picture of a dish that is done has to be another one.
    const Handle_K toBeMade = trial->GetDishIcon(MissionType::CookingCake);
    GetRecord("MISSION_COOKINGCAKE1").SetWon(true);
    EXPECT_NE(trial->GetDishIcon(MissionType::CookingCake), toBeMade);

    // Pairs just before and just after each change: the clock grows from 1.2 to 1.6 at 15 seconds
    // and to 2.0 at 5. They must go downwards, since the time left can only shrink.
    for (const auto& [left, scale] : { std::pair(15.2f, 1.2f), { 14.8f, 1.6f }, { 5.2f, 1.6f }, { 4.8f, 2.0f } }) {
        // Worked out anew in each round from the time that has passed, so that small errors of the
        // waits don't add up.
        pilot.Wait(trial->GetTimeAllowance() - trial->GetElapsed() - left);
        EXPECT_EQ(GetHud().Trial.Scale, scale) << left;
    }
    pilot.TakePicture("dishes");
}

TEST(Mission_PreMorventiMaking, OpensTheNextStepAtEachBell)
{
    constexpr Vec3f bell{ -1, 0, 2 };
    Lawn            lawn;
    const Spot      one = PutErrand(lawn, First, Errand::Reach, Second, { .Number = 1, .IsPart = true }).Mission;
    const Spot      two = PutErrand(lawn, Third, Errand::Reach, Last, { .Number = 2, .IsPart = true }).Mission;
    PutKitchenLessons(lawn, Ring, bell, { one, two });
    Pilot pilot(lawn);
    BeginMission(pilot, "MISSION_PREMORVENTIMAKING1");
    pilot.TakePicture("lessons");
    EXPECT_FALSE(GetRecord("MISSION_SWITCH1").IsOpen());

    // The bell comes first, since it's what opens the step. After that he starts it at First and
    // ends it at Second.
    WinMission(pilot, "MISSION_SWITCH1", { bell, First, Second });
    WaitForControl(pilot);
    // Finishing a step doesn't open the next one. It stays shut until he has been to the bell
    // again.
    EXPECT_FALSE(GetRecord("MISSION_SWITCH2").IsOpen());

    WinMission(pilot, "MISSION_SWITCH2", { bell, Third, Last });
}
