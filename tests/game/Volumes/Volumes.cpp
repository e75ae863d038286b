/*
 * Builds a small course around a trigger volume, lets a Pilot play the hero into, through or past
 * it, and checks what the game makes of that: printed commands, text on the screen, an open menu,
 * a vanished agent or the place where he ends up. The course is filled before the Pilot is made
 * from it. Texts, labels, life and progress are read from the running game through ScriptMgr, so
 * they carry over from one visit to the next within a test. Until takes a limit in seconds and can
 * run an action, such as steering, while it waits.
 */
#include "Craft/Scene.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Language_K.h"
#include "Movement/PlayerMove_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Services/Movie_K.h"
#include "Vocabulary/Texts.h"
#include "Volumes/DetectVolumeAgent_G.h"
#include "Volumes/FlyUpVolumeAgent_G.h"
#include "Writer/Movie.h"
#include "game/Pilot/Bodies.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Mishaps.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

#include <filesystem>

namespace {

constexpr Vec3f Ahead{ 0, 0, 1 };
// Two wide and only 0.1 deep, so he can't easily miss it and is soon through it.
constexpr Vec3f Doorway{ 2, 1.5f, 0.1f };

bool IsMenuOpen()
{
    return gData.Cons->IsHeldBy(ConsoleHold::Menu);
}

}  // namespace

TEST(EventVolume, FiresOnceShowsItsTextAndStartsItsAnimations)
{
    Course course;
    PutLawn(course);
    // The lid rises by 1 within a second, but waits to be started, which is left to the event that
    // gets its name.
    const std::string rises =
        course.Mark("LID", {}).Animate({ .Position = { { 0, {} }, { 1, K_UpAxis } }, .AutoStart = false, .PlaysOnce = true });
    PutEvent(course, { 0, 0, 0.7f }, Doorway, 1, { rises }).Define("INGAME_TEXT_NO_DORVAUX;PLAYRTC UNLISTED;SWITCH_MODE");
    PutHint(course, { 0.3f, 0, 1.5f }, 0, 2).Named("HINT");
    Pilot pilot(course);
    WaitForPlay(pilot);
    // If the lid had started by itself, its height at the end would prove nothing about the event.
    EXPECT_EQ(pilot.Locate("LID").y, 0);

    pilot.WalkTo({ 0, 0, 1.2f });
    pilot.Wait(1);
    pilot.TakePicture("hint");

    // He crosses the event before he arrives, so the second of waiting covers the whole rise, and
    // a lid that plays once stays at the top.
    EXPECT_NEAR(pilot.Locate("LID").y, 1, 0.01f);
    EXPECT_TRUE(pilot.HasPrinted("AddInGameTextInfos 1 1.0"));
    EXPECT_TRUE(pilot.HasPrinted("AddInGameTextInfos 2 1.0"));
    // An event that has fired takes itself out of the course. The sign stays, since it can be read
    // again.
    EXPECT_FALSE(IsThere(pilot, "EVENT"));
    EXPECT_TRUE(IsThere(pilot, "HINT"));
}

TEST(EventVolume, TeachesOneMoveAfterTheOtherWithTimeToPlayBetween)
{
    Course course;
    PutLawn(course);
    // Both events fill the same space, so he enters them in the same moment and they compete for
    // the screen.
    for (const int words : { 900, 901 })
        PutEvent(course, K_ForwardAxis, { 1, 1, 1 }, words, {}, State::Grab).Define(ToldOnce);
    Pilot pilot(course);
    WaitForPlay(pilot);
    Language_K::AddText(900, "Catch the edge");
    Language_K::AddText(901, "Let go of it");
    const auto isTold = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    // This is his one walk in the test: the second text has to come while he stands still.
    pilot.WalkTo(K_ForwardAxis);
    pilot.Until("read one", isTold, 2);
    pilot.Until("be done with it", std::not_fn(isTold), 10);
    // Three seconds after the first text has gone there is still none, and the second has two more
    // to appear. The pause between them is thus about three to five seconds.
    pilot.Wait(3);
    EXPECT_FALSE(isTold());
    pilot.Until("read the other", isTold, 2);
}

TEST(EventVolume, MayWaitForItsTurnAMissionOrTheButton)
{
    Course course;
    PutLawn(course);
    // Both events hang on one spot in this order, which makes FIRST the previous one of SECOND
    // although he comes to SECOND first.
    const Spot row = course.Mark("ROW", {});
    PutEvent(row, { 0, 0, 1.5f }, Doorway, 0).Named("FIRST");
    PutEvent(row, { 0, 0, 0.7f }, Doorway, 0).Named("SECOND").Define("ACTIVE_IF_PREVIOUS_DONE");
    PutEvent(course, { 0, 0, 1 }, Doorway, 0).Named("GATED").Define("ONLYWHENMISSION COURSE MISSION_CHECK1");
    PutEvent(course, { 0, 0, -1 }, { 2, 1, 1.2f }, 0).Named("ASKED").Define("ACTION_DANS_VOLUME");
    Pilot pilot(course);
    WaitForPlay(pilot);

    // On the way to 1.5 he crosses SECOND at 0.7 while FIRST is not done yet, so it must let him
    // pass. On the way back it fires. GATED at 1 is crossed both times and stays, because its
    // mission is not running.
    pilot.WalkTo("FIRST");
    EXPECT_FALSE(IsThere(pilot, "FIRST"));
    EXPECT_TRUE(IsThere(pilot, "SECOND"));
    pilot.WalkTo({ 0, 0, -1.3f });
    EXPECT_FALSE(IsThere(pilot, "SECOND"));
    EXPECT_TRUE(IsThere(pilot, "GATED"));

    // ASKED reaches from -1.6 to -0.4, so he is inside at -1.3. But he came walking towards -z,
    // which leaves its middle at -1 behind him.
    pilot.Press(Key::Context);
    pilot.WaitFor(State::Wait);
    EXPECT_TRUE(IsThere(pilot, "ASKED")) << "he has his back to it";
    // He leaves towards the edge and turns round there. At -0.8 he faces the middle at -1, and the
    // same button now works.
    pilot.WalkTo({ 0, 0, -0.5f });
    pilot.WalkTo({ 0, 0, -0.8f });
    EXPECT_TRUE(IsThere(pilot, "ASKED"));
    pilot.Press(Key::Context);
    EXPECT_FALSE(IsThere(pilot, "ASKED"));
}

TEST(EventVolume, IsMeantByWhoTouchesItWhereverHeLooks)
{
    constexpr Vec3f touched{ 0, 0, 0.8f };

    Course course;
    PutLawn(course);
    PutEvent(course, touched, { 1, 1, 1 }, 0).Named("ASKED").Define("ACTION_DANS_VOLUME");
    Pilot pilot(course);
    WaitForPlay(pilot);

    // The middle lies behind him here too, but just 0.16 away: 0.05 to the side and 0.15 back. In
    // the test before it was 0.3, and there the direction counted.
    pilot.WalkTo(touched + Vec3f{ 0.05f, 0, 0.15f }, 0.03f);
    pilot.Press(Key::Context);
    EXPECT_FALSE(IsThere(pilot, "ASKED"));
}

TEST(EventVolume, MayKeepItsTextForWhoComesFromBehindAndFireEachTime)
{
    Course course;
    PutLawn(course);
    // Turned by half a circle, its front looks away from where he starts, so his first crossing
    // comes from behind.
    course.PutVolume({ .Boxes = { { {}, Doorway / 2 } }, .Parameters = { 1, 1 }, .Id = "EvenementVolAgent_G" }, { 0, 0, 0.6f }, K_Pi)
        .Named("EVENT")
        .Define("INGAME_TEXT_NO_DORVAUX;ALWAYS_ACTIVE;SWITCH_MODE");
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.WalkTo({ 0, 0, 1.2f });
    // The space after the number keeps texts such as 10 or 11 from matching.
    EXPECT_FALSE(pilot.HasPrinted("AddInGameTextInfos 1 "));
    pilot.WalkTo({ 0, 0, 0 });
    EXPECT_TRUE(pilot.HasPrinted("AddInGameTextInfos 1 "));
    // ALWAYS_ACTIVE keeps the event in place after it has fired, unlike the events that vanish
    // above.
    EXPECT_TRUE(IsThere(pilot, "EVENT"));
}

TEST(EventVolume, OfASignIsReadAgainByWhoComesBackStopsAnewOrStrikes)
{
    constexpr int words = 1;

    Course course;
    PutLawn(course);
    PutHint(course, { 0, 0, 1 }, 0, words);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isRead    = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };
    const auto hasButton = [] { return ScriptMgr().ActionHints->GetShownHint() != nullptr; };

    // The second visit repeats the whole sequence, which shows that walking away makes the sign
    // ready again.
    for (int visit = 0; visit < 2; ++visit) {
        pilot.WalkTo({ 0.2f, 0, 0.9f });
        pilot.Until("read it", isRead, 1);
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        // Standing on must not bring the text back. It takes a new stop.
        pilot.Wait(1);
        EXPECT_FALSE(isRead());
        // A small step away and back again counts as a new stop, though he has hardly left the
        // sign.
        pilot.WalkTo({ 0.2f, 0, 0.78f });
        pilot.WalkTo({ 0.1f, 0, 0.9f }, 0.03f);
        pilot.Until("read it before the next try", isRead, 1);
        // While the text is on the screen no button is offered. The label comes when the text has
        // gone, and then the button brings the text back.
        EXPECT_FALSE(hasButton());
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        pilot.Until("see the button", hasButton, 1);
        pilot.Press(Key::Context);
        pilot.Until("read it again", isRead, 1);
        pilot.WalkTo(Vec3f());
        pilot.Until("leave it", std::not_fn(isRead), 20);
        // The same button pressed away from the sign, at the start, must not bring its text up.
        pilot.Press(Key::Context);
        pilot.Wait(0.5f);
        EXPECT_FALSE(isRead());
    }
}

TEST(EventVolume, OfASignThatSaysNothingToDoSpeaksByItselfOnceAndThenByTheButton)
{
    Course course;
    PutLawn(course);
    // State::Wait stands for a sign that teaches no move, so there is nothing he could fail at and
    // need to be told again.
    PutHint(course, { 0, 0, 1 }, 0, 1, State::Wait);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isRead = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    for (int visit = 0; visit < 2; ++visit) {
        pilot.WalkTo({ 0.2f, 0, 0.9f });
        // The first visit reads by itself. From the second on the sign keeps silent until the
        // button is pressed, even though he has been away.
        if (visit > 0) {
            pilot.Wait(1);
            EXPECT_FALSE(isRead()) << "he knows it";
            pilot.Press(Key::Context);
        }
        pilot.Until("read it", isRead, 1);
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        // The same step back and forth that makes a sign with a move speak again leaves this one
        // silent.
        pilot.WalkTo({ 0.2f, 0, 0.78f });
        pilot.WalkTo({ 0.1f, 0, 0.9f }, 0.03f);
        pilot.Wait(1);
        EXPECT_FALSE(isRead()) << "he only looks around";
        pilot.WalkTo(Vec3f());
    }
}

TEST(EventVolume, OfASignIsReadOnlyByTheButtonByWhoHasDoneWhatItSays)
{
    constexpr Vec3f before{ 0.2f, 0, 0.9f };

    Course course;
    PutLawn(course);
    // The sign teaches the jump, so it counts as learnt once he has jumped.
    PutHint(course, { 0, 0, 1 }, 0, 1, State::Jump);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isRead = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    pilot.WalkTo(before);
    pilot.Until("read it", isRead, 1);
    // He does what the sign says and leaves it in one go.
    pilot.JumpTo(Vec3f());
    pilot.Until("be done with it", std::not_fn(isRead), 20);
    // The level is started again at the end of a pass. The first pass therefore asks right after
    // the jump and the second in a newly started level, where what he has learnt must still count.
    for (const char* when : { "soon after it", "back in the level" }) {
        pilot.WalkTo(before);
        pilot.Wait(1);
        EXPECT_FALSE(isRead()) << when;
        pilot.Press(Key::Context);
        pilot.Until("read it", isRead, 1);
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        pilot.Command("PlayLevel COURSE P_PAKO");
        pilot.WaitForHero();
        WaitForPlay(pilot);
    }
}

TEST(EventVolume, OfASignIsReadByTheButtonThatItsLabelNamesAndNothingElseComesOfIt)
{
    const Vec3f sign{ 0, 0, 1 };

    Course course;
    PutLawn(course);
    PutHint(course, sign, 0, 1, State::Punch);
    // The sack lies 0.22 from the sign, so the same button could also pick it up, or strike.
    // Reading has to win over both.
    PutCarriable(course, Carriable::Sack, { 0.2f, 0, 0.9f });
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isRead   = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };
    // It isn't enough that some label is shown: it must be the one for reading, since another deed
    // would promise something else.
    const auto hasLabel = [] {
        const ActionHint* const label = ScriptMgr().ActionHints->GetShownHint();
        return label && label->Deed == TextId::ActionRead;
    };

    // One stop is straight before the sign, at 0.8. The other is beside it and a little past it,
    // at x -0.25 and z 1.05.
    for (const Vec3f& stop : { sign + Vec3f{ 0, 0, -0.2f }, sign + Vec3f{ -0.25f, 0, 0.05f } }) {
        SCOPED_TRACE(stop.z);
        // Going back to z 0 first takes him away from the sign and makes him come up to it in a
        // straight line.
        pilot.WalkTo({ stop.x, 0, 0 });
        pilot.WalkTo(stop, 0.03f);
        pilot.Until("read it", isRead, 1);
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        pilot.Until("see the label", hasLabel, 1);
        pilot.Press(Key::Context);
        // A tenth of a second leaves no time for another move before the text.
        pilot.Until("read it again", isRead, 0.1f);
        // His state is checked all the while, until he has been in it for more than half a second,
        // so a short strike or grab would show as well.
        pilot.Until(
            "do nothing else", [&] { return pilot.GetMover().GetStateTime() > 0.5f; }, 1,
            [&] { EXPECT_EQ(pilot.GetState(), State::Wait); });
    }
}

TEST(EventVolume, WithoutASignIsToldOnceHoweverOftenHeStopsThere)
{
    Course course;
    PutLawn(course);
    // The volume reaches from 0.7 to 1.3, so he is inside at 0.9 and well outside at the start.
    PutEvent(course, { 0, 0, 1 }, { 0.6f, 1, 0.6f }, 1).Define(ToldOnce);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isTold = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    pilot.WalkTo({ 0, 0, 0.9f });
    EXPECT_TRUE(isTold());
    pilot.WalkTo(Vec3f());
    // The first text must be gone before he returns, or the last check would find that one.
    pilot.Until("be done with it", std::not_fn(isTold), 20);
    pilot.WalkTo({ 0, 0, 0.9f });
    pilot.Wait(1);
    EXPECT_FALSE(isTold());
}

TEST(EventVolume, OfTheMomentWaitsForNoOtherWordsAndDoesNotComeBack)
{
    constexpr int tip = 900, warning = 901;

    Course course;
    PutLawn(course);
    PutEvent(course, { 0, 0, 1 }, { 0.6f, 1, 0.6f }, warning).Define(ToldOnce + ";TEXT_AT_ONCE");
    Pilot pilot(course);
    WaitForPlay(pilot);
    Language_K::AddText(tip, "The round map shows the way to the next one, wherever it may be");
    Language_K::AddText(warning, "A beetle comes");
    GlobalInGameDatas_G& screen = *ScriptMgr().Hud.Get();

    // The tip is on the screen before he comes to the volume, so the warning has to push it aside
    // instead of finding the place free.
    screen.ShowInGameText(tip, 1);
    pilot.RunThrough({ 0, 0, 0.8f });
    EXPECT_EQ(screen.GetInGameText(), "A beetle comes");
    // The notice now takes the place of the warning. Two seconds later the warning must not have
    // come back, since its moment is over.
    screen.ShowNotice(TextId::Saved, 0);
    pilot.Steer({});
    pilot.Wait(2);
    EXPECT_NE(screen.GetInGameText(), "A beetle comes");
}

TEST(EventVolume, OfASignIsReadByWhoHasRunAStepPastItOrStandsAStepBeforeIt)
{
    Course course;
    PutLawn(course);
    PutHint(course, { 0, 0, 1 }, 0, 1);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isRead = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    pilot.WalkTo({ 0.15f, 0, 2 });  // it tells him in passing, once
    for (const Vec3f& stop : { Vec3f{ 0.15f, 0, 0.88f }, { 0.15f, 0, 1.12f } }) {
        SCOPED_TRACE(stop.z);
        // He comes from the far side, so that he passes the sign before he stops. For 0.88 he
        // starts at 2 and for 1.12 at 0, and both times he ends 0.12 beyond it.
        pilot.WalkTo({ 0.15f, 0, stop.z > 1 ? 0.0f : 2.0f });
        // What the sign told him in passing has to be gone, or the check after the stop would see
        // that text.
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        pilot.WalkTo(stop, 0.03f);
        pilot.Wait(1);
        EXPECT_TRUE(isRead());
    }

    pilot.WalkTo(Vec3f());
    pilot.Until("be done with it", std::not_fn(isRead), 20);
    // Now he stops before he reaches the sign, 0.48 short of it.
    pilot.WalkTo({ 0.15f, 0, 0.52f }, 0.03f);
    pilot.Wait(1);
    EXPECT_TRUE(isRead());
}

TEST(EventVolume, OfASignWaitsForWhoStopsThereToReadSomethingElse)
{
    constexpr int sign = 901, task = 900;

    Course course;
    PutLawn(course);
    PutHint(course, { 0, 0, 1 }, 0, sign, State::Wait);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto getText = [] { return ScriptMgr().Hud->GetInGameText(); };

    Language_K::AddText(sign, "A short cut");
    Language_K::AddText(task, "All is found. Now to the basket!");
    pilot.RunThrough({ 0.15f, 0, 0.7f });
    // The task is on the screen before he stops at the sign, so the sign finds the place taken.
    ScriptMgr().Hud->ShowInGameText(task, 1);
    const std::string words = getText();
    pilot.WalkTo({ 0.15f, 0, 0.85f });
    // The sign must neither cut the task short nor give up. It appears within three more seconds,
    // without another step of his.
    pilot.Wait(1.5f);
    EXPECT_EQ(getText(), words);
    pilot.Until(
        "read the sign", [&] { return getText() == "A short cut"; }, 3);
}

TEST(EventVolume, OfASignSpeaksByItselfOnceAlsoWhenTheGameIsLoaded)
{
    Course course;
    PutLawn(course);
    PutHint(course, { 0.25f, 0, 1 }, 0, 1);
    Pilot      pilot(course);
    // Tells whether a text came up at some time on his way past the sign. He starts at 0 and
    // counts as past it at 1.8.
    const auto speaksToWhoPasses = [&] {
        WaitForPlay(pilot);
        bool speaks = false;
        pilot.Until(
            "pass",
            [&] {
                // Gathered while he runs, because a text may have gone again by the time he
                // arrives.
                speaks |= !ScriptMgr().Hud->GetInGameText().empty();
                return pilot.GetPosition().z > 1.8f;
            },
            5,
            [&] {
                pilot.SteerTo({ 0, 0, 2 });
            });
        pilot.Steer({});
        return speaks;
    };
    EXPECT_TRUE(speaksToWhoPasses());

    const SaveImage image = ScriptMgr().GameMgr->BuildSaveImage().value();
    // Progress is wiped before the image is restored, so that what the sign remembers can come
    // from the image alone.
    ScriptMgr().ResetProgress();
    ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(image));
    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.WaitForHero();
    EXPECT_FALSE(speaksToWhoPasses());
}

TEST(EventVolume, OfASignWithAWaySpeaksToWhoHeadsThereAndNotToWhoPassesAcross)
{
    Course course;
    PutLawn(course);
    // The last angle gives the sign a way, here along x. A run along z crosses it.
    PutHint(course, { -0.3f, 0, 1 }, 0, 1, State::Init, K_Pi / 2);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isTold = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    pilot.RunThrough({ 0, 0, 2.2f });
    EXPECT_FALSE(isTold());
    pilot.RunThrough({ -1.4f, 0, 1.9f });
    // From -1.4 to 1.2 he goes 2.6 along x and just 0.7 along z, so he heads the way that the sign
    // means.
    pilot.Until("be told", isTold, 2, [&] { pilot.SteerTo({ 1.2f, 0, 1.2f }); });
}

TEST(EventVolume, OfASignIsReadByWhoStopsWithALoadEachTimeHeComes)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.5f });
    PutHint(course, { 0, 0, 2 }, 0, 1);
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto isRead = [] { return !ScriptMgr().Hud->GetInGameText().empty(); };

    PickUp(pilot, { 0, 0, 0.5f });
    // At 1.7 he stops 0.3 before the sign, and going back to 1 ends the visit. With the load in
    // his hands he gets the text again by stopping, without the button.
    for (int visit = 0; visit < 2; ++visit) {
        pilot.WalkTo({ 0, 0, 1.7f });
        pilot.Until("read it", isRead, 1.5f);
        pilot.Until("be done with it", std::not_fn(isRead), 20);
        pilot.Wait(1);
        EXPECT_FALSE(isRead()) << "he hasn't taken a step";
        pilot.WalkTo({ 0, 0, 1 });
    }
}

TEST(EventVolume, ThatHappensAgainInALoadedGameDoesNotTellItAgain)
{
    Course course;
    PutLawn(course);
    PutEvent(course, { 0, 0, 1 }, Doorway, 1).Define("INGAME_TEXT_NO_DORVAUX;TEXT_ONCE");
    Pilot      pilot(course);
    const auto isTold = [&] {
        WaitForPlay(pilot);
        pilot.WalkTo({ 0, 0, 1.5f });
        // The event must have fired in both runs. Otherwise the missing text after loading could
        // simply mean that nothing happened.
        EXPECT_FALSE(IsThere(pilot, "EVENT"));
        return !ScriptMgr().Hud->GetInGameText().empty();
    };
    EXPECT_TRUE(isTold());

    const SaveImage image = ScriptMgr().GameMgr->BuildSaveImage().value();
    // As with the sign, the image has to carry the memory of the text, since the running game has
    // just lost it.
    ScriptMgr().ResetProgress();
    ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(image));
    pilot.Command("PlayLevel COURSE P_PAKO");
    pilot.WaitForHero();
    EXPECT_FALSE(isTold());
}

TEST(EventVolume, StopsTheGameForItsTextOnlyWhenHeHasLanded)
{
    Course course;
    PutLawn(course);
    PutEvent(course, { 0, 0, 0.7f }, { 2, 1, 0.8f }, 1).Define("TEXT_ONCE;ALWAYS_ACTIVE");
    // One unit of run-up before the jump at the origin carries him into the volume, which begins
    // at 0.3.
    course.StartAt({ 0, 0, -1 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.RunThrough({ 0, 0, 0 }, 0.03f);
    pilot.Hold(Key::Jump);
    pilot.Until("be in it", [&] { return pilot.GetPosition().z > 0.4f; });
    // He is in the volume and still in the air. Without this the check on landing would prove
    // nothing.
    EXPECT_GT(pilot.GetPosition().y, 0.05f);
    pilot.Until(
        "read it", [&] { return pilot.HasPrinted("AddTextInfos"); }, 2);
    // Checked at the moment when the text has come, so it did not stop him in flight.
    EXPECT_TRUE(pilot.IsOnGround());
}

TEST(DelayedVolume, WaitsForALandingAndLetsAJumpPass)
{
    Course course;
    PutLawn(course);
    // Two slabs of the same size lie in the same place, from 0.27 to 0.29, where he is in the air.
    // AT_ONCE has no condition and fires, which proves that he did touch JUMPED_OVER.
    PutEvent(course, { 0, 0, 0.28f }, { 2, 1, 0.02f }, 0).Named("JUMPED_OVER").Define("INACTIVEWHILEJUMPING");
    PutEvent(course, { 0, 0, 0.28f }, { 2, 1, 0.02f }, 0).Named("AT_ONCE");
    PutEvent(course, { 0, 0, 0.7f }, { 2, 1, 0.6f }, 0).Named("LANDED_IN").Define("INACTIVEWHILEJUMPING");
    course.StartAt({ 0, 0, -1 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.RunThrough({ 0, 0, 0 }, 0.03f);
    pilot.Hold(Key::Jump);
    pilot.Until("be in it", [&] { return pilot.GetPosition().z > 0.38f; });
    // He has come to the edge of LANDED_IN, which reaches from 0.4 to 1, but is still jumping, so
    // it holds back.
    EXPECT_TRUE(IsThere(pilot, "LANDED_IN"));
    pilot.Until(
        "fire it", [&] { return !IsThere(pilot, "LANDED_IN"); }, 1);

    // LANDED_IN went off when he was down again. The slab behind him had no landing in it and
    // stays.
    EXPECT_LT(pilot.GetPosition().y, 0.1f);
    EXPECT_TRUE(IsThere(pilot, "JUMPED_OVER"));
    EXPECT_FALSE(IsThere(pilot, "AT_ONCE"));
}

TEST(SaveVolume, AsksWhoStaysInItButNotWhoRunsThroughOrHalts)
{
    constexpr Vec3f slab{ 0, 0, 0.9f }, beyond{ 0, 0, 1.8f };

    Course course;
    PutLawn(course);
    PutSavePoint(course, slab);
    Pilot pilot(course);
    pilot.Wait(2);
    pilot.TakePicture("save");

    const auto hasLabel = [] {
        const ActionHint* const label = ScriptMgr().ActionHints->GetShownHint();
        return label && label->IsWorthTelling(0);
    };

    // Running through and stopping beyond must not ask, not even a second later.
    pilot.RunThrough(slab);
    pilot.RunThrough(beyond);
    pilot.WalkTo(beyond);
    pilot.Wait(1);
    EXPECT_FALSE(pilot.HasPrinted("AskMenuSave"));

    // The second halt is 0.04 outside the slab. In the middle he will be asked if he stays, so no
    // label is shown. On the edge he must press the button, so there the label has to be.
    for (const Vec3f& halt : { slab, slab + K_ForwardAxis * (SaveSlabRadius + 0.04f) }) {
        pilot.WalkTo(halt);
        pilot.Wait(0.2f);
        EXPECT_FALSE(IsMenuOpen());
        EXPECT_NE(hasLabel(), halt.IsEqual(slab)) << "no label names a button that he doesn't need";
    }
    pilot.Wait(1);
    EXPECT_FALSE(IsMenuOpen()) << "he is only on its edge";
    pilot.Press(Key::Context);
    pilot.Until("be asked since he wants to be", IsMenuOpen, 0.1f);
    Choose(pilot, "No");

    // He stands 0.1 off the middle, which still counts as on the slab. The question comes within
    // 0.6 seconds, while a halt of 0.2 above was too short for it.
    pilot.WalkTo(slab + Vec3f{ 0.07f, 0, 0.07f });
    pilot.Until("be asked", IsMenuOpen, 0.6f);
    EXPECT_TRUE(pilot.HasPrinted("AskMenuSave 0 MENU_SAVE"));

    // A refusal lasts while he stays: no new question comes by itself, but the label now offers
    // the button, and that asks at once.
    Choose(pilot, "No");
    pilot.Wait(1);
    EXPECT_FALSE(IsMenuOpen());
    EXPECT_TRUE(hasLabel());
    pilot.Press(Key::Context);
    pilot.Until("be asked since he wants to be", IsMenuOpen, 0.1f);
}

TEST(SaveVolume, AsksNobodyWhoStrikesAtAnEnemyThere)
{
    constexpr Vec3f slab{ 0, 0, 0.9f };

    Course course;
    PutLawn(course);
    PutSavePoint(course, slab);
    PutBeetle(course, slab + K_ForwardAxis * 0.6f);
    Pilot pilot(course);
    WaitForPlay(pilot);
    pilot.WalkTo(slab);
    const Creatures_G& beetle = *AwaitCreature(pilot, "BEETLE").GetCreature();
    // He waits for the attack so that there is something to strike at when the button is pressed.
    pilot.Until("be attacked", [&] { return static_cast<const Enemies_G&>(beetle).IsAttacking(); });
    // On the slab this button can also open the question. With an enemy attacking it has to mean
    // the blow.
    pilot.Press(Key::Context);
    pilot.Wait(0.3f);
    EXPECT_FALSE(IsMenuOpen());
    // The menu could also have stayed closed because the press did nothing, so the blow itself is
    // checked too.
    EXPECT_TRUE(pilot.WasIn(State::Punch));
}

TEST(SaveVolume, AsksNobodyWhoTakesSomethingUpThere)
{
    constexpr Vec3f slab{ 0, 0, 0.9f };

    Course course;
    PutLawn(course);
    PutSavePoint(course, slab);
    PutCarriable(course, Carriable::Sack, slab + Vec3f{ 0, 0, 0.15f });
    Pilot pilot(course);
    pilot.WalkTo(slab);
    // The question that comes by itself is answered first. What happens after the button is then
    // due to the button alone.
    pilot.Until("be asked", IsMenuOpen);
    Choose(pilot, "No");

    pilot.Press(Key::Context);
    pilot.Wait(0.5f);
    EXPECT_TRUE(pilot.GetMover().GetCarried());
    EXPECT_FALSE(IsMenuOpen());
}

TEST(SaveVolume, AsksWhoHasJustSavedOnItsEdgeOnlyOnce)
{
    constexpr Vec3f slab{ 0, 0, 0.9f }, edge{ 0, 0, 0.6f };

    Course course;
    PutLawn(course);
    PutSavePoint(course, slab);
    Pilot pilot(course, AtTheTitle);
    BeginNewGame(pilot);
    // At 0.6 he is on the edge, where it takes the button to be asked.
    pilot.WalkTo(edge);
    pilot.Press(Key::Context);
    WaitForDialog(pilot, "SAVE");
    Choose(pilot, "Yes");
    WaitForControl(pilot);
    pilot.WalkTo(slab);
    // 1.5 seconds are well over the 0.6 within which a stay on the slab brings the question, so
    // none is still on its way.
    pilot.Wait(1.5f);
    EXPECT_FALSE(IsMenuOpen());
}

TEST(SaveVolume, AsksWhoWakesInItIfThereIsSomethingNewToSave)
{
    constexpr Vec3f slab{ 0, 0, 0.9f };

    Course course;
    PutLawn(course);
    PutSavePoint(course, slab);
    Pilot pilot(course, AtTheTitle);
    BeginNewGame(pilot);
    SaveAt(pilot, slab);
    QuitToTitle(pilot);
    LoadGame(pilot);

    // Has him die and wake again, and tells whether he is then asked to save. It begins by waiting
    // for control, which also gets a question left open by the call before out of the way.
    const auto isAsked = [&] {
        WaitForControl(pilot);
        pilot.Wait(1);
        StrikeDead(pilot);
        pilot.WaitFor(State::Checkpoint);
        pilot.Until(
            "wake", [&] { return pilot.GetState() != State::Checkpoint; }, 5, [&] { pilot.Steer(K_ForwardAxis); });
        pilot.Wait(0.3f);
        pilot.Steer({});
        return GetDialogName() == "SAVE";
    };
    // Nothing has changed since he saved, so there is nothing to ask.
    EXPECT_FALSE(isAsked());
    pilot.WalkTo(slab + K_ForwardAxis);
    // A single point makes the game differ from what was saved, and the next waking asks.
    ScriptMgr().GameMgr->Shop.AddPoints(1);
    EXPECT_TRUE(isAsked());
    EXPECT_FALSE(isAsked()) << "he has said no";
}

TEST(ExitVolume, LeadsToItsLevelAtItsArrivalWithItsCharacter)
{
    Course course;
    PutLawn(course);
    // This exit lies on his way to the other one. With no level of that name it must let him
    // through.
    PutExit(course, { 0, 0, 0.6f }, 0, "NO_SUCH_LEVEL");
    // The exit leads back into the same course, to the start named BACK, so one level is enough to
    // see where he arrives and as whom.
    PutBlock(PutExit(course, { 0, 0, 1.8f }, 0, "COURSE", "BACK").Define("CHARACTER P_VESK_M"), { 1, 0, 0 }, { 2, 1, 1 }).Named("BARRIER");
    PutBlock(PutExit(course, { -3, 0, 0 }, 0, "CLOSED"), {}, { 1, 1, 1 }).Named("LOCKED_BARRIER");
    course.StartAt({ 3, 0, -2 }, 0, "BACK");
    Pilot pilot(course, { .Lines = "AddLevel CLOSED CLOSED 0 2" });
    pilot.Wait(2);
    pilot.TakePicture("exit");
    // A barrier stays before a level that is closed and goes away where the level can be entered.
    EXPECT_TRUE(IsThere(pilot, "LOCKED_BARRIER"));
    EXPECT_FALSE(IsThere(pilot, "BARRIER"));

    TakeExit(pilot, "COURSE");

    EXPECT_LT(pilot.GetDistanceTo({ 3, 0, -2 }), 0.05f);
    EXPECT_EQ(pilot.GetHero().GetNode()->Object->GetNameId(), K_NameCrc("P_VESK_M"));
    // After the change he must also obey the sticks again.
    pilot.WalkTo({ 3, 0, -1 });
}

TEST(ExitVolume, ShowsTheFilmOrTheSceneOfItsLevelOnTheWay)
{
    for (const std::string entry : { "AddLevelMPEG COURSE FLAG", "AddLevelRTC COURSE WAVE" }) {
        const bool isFilm = entry.find("MPEG") != std::string::npos;
        // Skipping is tried with the film alone. The scene runs to its end.
        for (const bool isSkipped : { false, isFilm }) {
            SCOPED_TRACE(entry + (isSkipped ? ", skipped" : ""));
            Course course;
            PutLawn(course);
            PutExit(course, { 0, 0, 0.6f }, 0, "COURSE", "BACK");
            course.StartAt({ 3, 0, -2 }, 0, "BACK");
            Scene(course, "WAVE").Wait(3).Finish();
            Pilot pilot(course, { .Lines = entry });
            // The film is put into both folders, so it is found whichever of them the game looks
            // into.
            for (const char* const folder : { "VIDEOS/PAL", "VIDEOS/NTSC" }) {
                std::filesystem::create_directories(folder);
                ASSERT_TRUE(writer::SaveMovie(std::string(folder) + "/FLAG.BIK", { 64, 36, 3, [](float, writer::Bitmap&) {} }));
            }
            WaitForPlay(pilot);

            const auto isShown = [&] { return isFilm ? gData.MovieMgr->IsPlaying() : GetScene() != nullptr; };
            // He is steered only while he exists, since there is no hero to steer between two
            // levels.
            pilot.Until("see it", isShown, 20, [&] { pilot.Steer(pilot.HasHero() ? Ahead : Vec3f{}); });
            pilot.Steer({});
            const float start = pilot.GetTime();
            // The button is held from half a second after the start, so that the film is surely
            // running when it is skipped.
            pilot.Until(
                "see its end", [&] { return !isShown(); }, 20,
                [&] { pilot.GetPad().Hold(Key::A, isSkipped && pilot.GetTime() > start + 0.5f); });
            pilot.GetPad().Rest();
            // The scene waits three seconds, so being done in less than 2.5 means that it was cut
            // short. This must be so exactly when it was skipped.
            EXPECT_EQ(pilot.GetTime() - start < 2.5f, isSkipped);
            pilot.Until(
                "arrive",
                [&] {
                    return pilot.HasHero() && pilot.GetDistanceTo({ 3, 0, -2 }) < 0.05f && !ScriptMgr().IsGameplayBlocked();
                },
                20);
            pilot.WalkTo({ 3, 0, -1 });
        }
    }
}

TEST(ExitVolume, MayAskFirst)
{
    Course course;
    PutLawn(course);
    PutExit(course, { 0, 0, 0.8f }, 0, "COURSE", "BACK").Define("WITHMENU");
    course.StartAt({ 3, 0, -2 }, 0, "BACK");
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.Until(
        "be asked", [] { return ScriptMgr().IsGameplayBlocked(); }, 3, [&] { pilot.Steer(Ahead); });
    pilot.Steer({});
    // Long enough for the level to change by itself if the question were not waited for. He must
    // still stand at the exit.
    pilot.Wait(1.5f);
    EXPECT_LT(pilot.GetDistanceTo("COURSE"), 0.3f);
    pilot.Press(Key::A);

    pilot.Until("arrive", [&] { return pilot.HasHero() && pilot.GetDistanceTo({ 3, 0, -2 }) < 0.05f; });
}

TEST(FallVolume, NamesHisDeathByItsWordAsItIsWritten)
{
    // Capital letters count: the word drown in small ones is not known and leaves him with another
    // death. A second word after a semicolon does not disturb the first.
    const std::pair<const char*, Death> cases[] = {
        { "RTC DROWN", Death::Drowned },
        { "RTC drown", Death::TooLong },
        { "RTC DOG;PIPE", Death::Dog },
        { "RTC HEALTH", Death::Hurt },
    };
    // Turns the way ahead by a quarter circle per case, so that the four volumes lie around him
    // and he runs into one at a time.
    const auto wayTo = [](size_t i) { return Quat::SetAxisAngle(K_Pi / 2 * static_cast<float>(i), K_UpAxis).RotateVec3(Ahead); };
    Course     course;
    PutLawn(course);
    for (size_t i = 0; i < std::size(cases); ++i)
        course.PutVolume("FallVolumeAgent_G", wayTo(i) * 0.6f, { 0.2f, 1, 0.2f }).Define(cases[i].first);
    Pilot pilot(course);

    for (size_t i = 0; i < std::size(cases); ++i) {
        WaitForPlay(pilot);
        // Full life before each run keeps what he lost in the case before from deciding how he
        // dies in this one.
        ScriptMgr().Life.Life = ScriptMgr().Life.MaxLife;
        RunInto(pilot, wayTo(i), State::TeleportFall);
        // Read while he falls, before the next hero appears at the start.
        EXPECT_EQ(pilot.GetMover().DeathCause, cases[i].second) << cases[i].first;
        pilot.WaitForHero();
        EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.1f);
    }
}

TEST(DetectVolume, KnowsWhatHeBroughtUntilItIsCarriedOut)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.5f });
    course.PutVolume("DetectVolumeAgent_G", { 0, 0, 2 }, { 1, 1, 1 }).Named("WATCHED");
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto& watched = GetAgent<DetectVolumeAgent_G>(pilot, "WATCHED");
    Vec3f       place;

    PickUp(pilot, "IT_SACK");
    // He holds the sack but has not been to the volume with it yet.
    EXPECT_FALSE(watched.GetBroughtObjectPosition(place));
    CarryTo(pilot, "WATCHED");
    // The volume reaches from 1.5 to 2.5, so he is outside at 1 while the sack remains. The two
    // are told apart.
    pilot.WalkTo({ 0, 0, 1 });
    EXPECT_FALSE(watched.IsAnimalInside());
    EXPECT_TRUE(watched.GetBroughtObjectPosition(place));
    EXPECT_TRUE(place.IsEqual(pilot.Locate("IT_SACK")));

    PickUp(pilot, "IT_SACK");
    // At 3.2 the sack lies beyond the volume again and is forgotten.
    CarryTo(pilot, { 0, 0, 3.2f });
    EXPECT_FALSE(watched.GetBroughtObjectPosition(place));
}

TEST(DetectVolume, ForgetsWhoIsReplacedInIt)
{
    Course course;
    PutLawn(course);
    course.PutVolume("DetectVolumeAgent_G", { 0, 0, 2 }, { 1, 1, 1 }).Named("WATCHED");
    Pilot pilot(course);
    WaitForPlay(pilot);
    const auto& watched = GetAgent<DetectVolumeAgent_G>(pilot, "WATCHED");
    pilot.WalkTo("WATCHED");
    ASSERT_TRUE(watched.IsAnimalInside());

    ScriptMgr().ReplacePlayer("P_PAKO");
    // He vanishes without walking out, so the volume has to notice by itself that he is gone. The
    // new hero must not be taken for him either.
    pilot.Until("be gone", [&] { return !pilot.HasHero(); });
    EXPECT_FALSE(watched.IsAnimalInside());
    pilot.WaitForHero();
    EXPECT_FALSE(watched.IsAnimalInside());
}

TEST(DetectVolume, KnowsOfTheOneWhoStays)
{
    Course course;
    PutLawn(course);
    course.PutVolume("DetectVolumeAgent_G", { 0, 0, 0 }, { 3, 1, 3 }).Named("WATCHED");
    Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    WaitForPlay(pilot);
    const auto& watched = GetAgent<DetectVolumeAgent_G>(pilot, "WATCHED");
    // One player after the other is set down at 2.5, outside the volume, which ends at 1.5. After
    // the first has gone the other still keeps it occupied, and it is empty when both are out.
    for (const int leaving : { 0, 1 }) {
        pilot.Wait(0.2f);
        EXPECT_TRUE(watched.IsAnimalInside());
        pilot.TakePad(leaving);
        pilot.GetMover().TeleportAndHold({ 2.5f, 0, 0 });
    }
    pilot.Wait(0.2f);
    EXPECT_FALSE(watched.IsAnimalInside());
}

TEST(WakeUpVolume, WakesItsFirstFiveLinks)
{
    Course course;
    PutLawn(course);
    std::vector<Spot> barrels;
    // Six barrels are linked, one more than are woken, so that the limit shows.
    for (int i = 0; i < 6; ++i)
        barrels.push_back(PutBarrel(course, { static_cast<float>(i), 0, 2 }).Named("BARREL" + std::to_string(i)));
    PutTripwire(course, { 0, 0, 0.6f }, Doorway, barrels);
    Pilot pilot(course);

    pilot.WalkTo("TRIPWIRE");

    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(GetBody(pilot, "BARREL" + std::to_string(i)).IsResting(), i == 5) << i;
}

TEST(FlyUpVolume, LiftsMostAtTheBottom)
{
    Course course;
    PutLawn(course);
    PutUpdraft(course, { 0, 0, 1.5f }, { 1, 2, 1 }, 3);
    // A strength of -1 is not taken as it is: the table below expects a lift of 2 at its bottom.
    PutUpdraft(course, { 4, 0, 0 }, { 1, 2, 1 }, -1);
    // This one has no strength and no height, and must give no lift instead of dividing by zero.
    course.PutVolume("FlyUpVolumeAgent_G", { -4, 0, 0 }, { 1, 0, 1 });
    Pilot pilot(course);
    pilot.Wait(2);
    pilot.TakePicture("updraft");

    // The lift falls evenly with height. With strength 3 and height 2 it is 3 at the bottom, 1.5
    // at 1 and 0 at 2. The volume reaches 0.5 to each side, so 0.4 is inside and 0.6 outside.
    const std::pair<Vec3f, float> cases[] = {
        { { 0, 0, 1.5f }, 3 },    { { 0.4f, 1, 1.5f }, 1.5f }, { { 0, 2, 1.5f }, 0 },
        { { 0.6f, 1, 1.5f }, 0 }, { { 4, 0, 0 }, 2 },          { { -4, 0, 0 }, 0 },
    };
    for (const auto& [point, lift] : cases)
        EXPECT_NEAR(GetFlyUpForce(point), lift, 0.001f) << point.x << " " << point.y;
}

TEST(ImpactVolume, ThrowsHimToThePlaceOfItsSon)
{
    Course course;
    PutLawn(course);
    // The landing is placed relative to the volume, so it lies at 1.2 to the side and 0.7 - 0.4 =
    // 0.3 ahead of the start.
    course.PutVolume("ImpactVolumeAgent_G", { 0, 0, 0.7f }, { 1, 0.5f, 0.2f }).Mark("LANDING", { 1.2f, 0, -0.4f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    // Losing one life point tells that the volume has hit him. Then he is let go, so that his own
    // steps don't spoil the landing.
    pilot.Until(
        "be thrown", [&] { return pilot.GetLifeLost() == 1; }, 3, [&] { pilot.Steer(Ahead); });
    pilot.Steer({});
    pilot.WaitFor(State::Wait);
    EXPECT_LT(pilot.GetDistanceTo("LANDING"), 0.3f);
}

TEST(EffectVolume, FollowsHimOnlyWhileHeIsFast)
{
    Course course;
    PutLawn(course);
    PutReeds(course, { 0, 0, 1.5f }, 0.6f);
    Pilot      pilot(course);
    const auto sheds = [&] { return IsEffectOn(pilot.GetHero().GetNode().Get(), "FX_REEDS"); };

    pilot.RunThrough("REEDS");
    pilot.TakePicture("reeds");
    // Checked while he is still running, before the stick is let go.
    EXPECT_TRUE(sheds());
    pilot.Steer({});
    pilot.Wait(0.5f);
    EXPECT_FALSE(sheds());

    pilot.WalkTo({ 0, 0, 0 });
    // With the stick less than half way he is slow. At 1.3 he is well inside the reeds, which
    // begin at 0.9, so it is his speed that keeps the effect away.
    pilot.Until(
        "creep in", [&] { return pilot.GetPosition().z > 1.3f; }, 10, [&] { pilot.Steer(Ahead * 0.45f); });
    EXPECT_FALSE(sheds());
}

TEST(Volumes, TellHisMoverAndTheWatchersWhileHeIsInside)
{
    Course course;
    PutLawn(course);
    for (const char* kind : { "PlatformCameraAgent_G", "BehindCameraAgent_G", "RaftMoveJumpAgent_G", "HumanSeenVolumeAgent_G" })
        course.PutVolume(kind, {}, { 1, 1, 1 }).Named(kind);
    Pilot      pilot(course);
    const auto requests = [&] {
        const CreaturesMove_G& mover = pilot.GetMover();
        // Three of these are kept by his mover and the fourth by the volume itself, so both ways
        // of telling are covered.
        return std::array{ mover.InPlatformCameraVolume, mover.InBehindCameraVolume, mover.Raft.InJumpZone,
                           GetAgent<DetectVolumeAgent_G>(pilot, "HumanSeenVolumeAgent_G").IsAnimalInside() };
    };

    // He has crossed no edge yet, so being inside must be noticed without his having walked in.
    EXPECT_THAT(requests(), testing::Each(true)) << "he begins inside";
    pilot.WalkTo({ 0, 0, 1 });
    EXPECT_THAT(requests(), testing::Each(false));
    pilot.WalkTo({ 0, 0, 0 });
    EXPECT_THAT(requests(), testing::Each(true));
}

TEST(Volumes, SurviveBadDataAndAFumblingPlayer)
{
    // Words without values, values without sense, numbers beyond their range and NaN, joined so
    // that one string reaches many readers. ALWAYS_ACTIVE is among them, which keeps an event
    // firing.
    constexpr const char* nonsense = "NRJLOST -2147483648;MINSPEED 1e99;FX;RTC;ONLYWHENMISSION;OK;NOTOK WHAT;SWITCH_MODE;PLAYRTC;NUMBER -5;"
                                     "DELAY nan;OBJECT;STARTANIM;COEFRAYON -1e30;FARCOLLECT x;ALWAYS_ACTIVE";
    Course                course;
    PutLawn(course, 1.5f);
    PutDeepWater(course, { -3, -0.7f, 1.5f }, { 3, -0.1f, 5 });
    // The lawn is small, so the pit reaches far beyond it to catch him when he falls off.
    PutPit(course, { 0, -4, 0 }, { 30, 2, 30 });
    for (const char* kind : { "CheckpointVolAgent_G", "EndMissionVolumeAgent_G", "EvenementVolAgent_G", "ChangeLevelVolumeAgent_G",
                              "ConditionVolumeAgent_G", "DetectVolumeAgent_G", "LightVolumeAgent_G", "FlyUpVolumeAgent_G",
                              "FXVolumeAgent_G", "ImpactVolumeAgent_G", "SASVolumeAgent_G", "WakeUpDynVolAgent_G", "RaftImmobileAgent_G",
                              "RaftTourbillonAgent_G", "RaftHideAgent_G", "CameraFxVolumeAgent_G", "NodeVolumeAgent_G" }) {
        // Each kind comes three times: without a box, with a box of no size, and with a real box
        // whose parameters are huge or NaN.
        course.PutVolume({ .Id = kind }, {}).Define(nonsense);
        course.PutVolume(kind, { 0.3f, 0, 0 }, {}).Define(nonsense);
        // The ImpactVolumeAgent_G, the one kind here that begins with an I, stands 0.7 further
        // ahead than the others.
        course
            .PutVolume({ .Boxes = { { {}, { 0.2f, 0.2f, 0.2f } } }, .Parameters = { -1e30f, 1e30f, NAN }, .Id = kind },
                       { -0.6f, 0, kind[0] == 'I' ? 0.7f : 0 })
            .Define(nonsense);
    }
    PutStar(PutCrate(course, { 0.6f, 0, 0.5f }).Define(nonsense), {}).Define(nonsense);
    PutBurstingVat(course, { -1, 0, 1 })->UserDefine = std::string(nonsense) + ";REPLACE NOTHING;DAMAGE -1;EXPLOFX";
    PutFire(course, { 0.8f, 0, -0.6f });
    PutNettles(course, { -0.5f, 0, -0.9f });
    PutRottenBoard(course, { 0, 0, -1.7f });
    Pilot pilot(course);

    // A fixed seed repeats the same fumbling, so a failure can be seen again.
    std::mt19937 dice(3);
    // Checked during the fumbling: his place stays finite, his life stays within its limit, and no
    // state without control holds him for ten seconds. An ASSERT that fails here leaves this
    // function, not the whole test.
    pilot.Fumble(40, dice, [&] {
        ASSERT_TRUE(std::isfinite(pilot.GetPosition().GetNorm()));
        ASSERT_LE(ScriptMgr().Life.Life, ScriptMgr().Life.MaxLife);
        ASSERT_TRUE(pilot.GetMover().GetStateTime() < 10 || !pilot.GetMover().HasStateFlags(StateFlag::NoControl));
    });
    // He may have just died when the fumbling ends, but a hero must still come back.
    pilot.WaitForHero();
}
