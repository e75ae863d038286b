/*
 * Checks the pages of the HUD, first alone and stepped by hand, then in small levels where
 * counters, warnings, gauges and hints have to open and close with what happens to the hero. In
 * the level cases the course is furnished first and the pilot built from it afterwards; then he
 * plays, and the pages are read. The hints for actions are looked up through their owners, as they
 * outlast single frames and count how often something was used.
 */
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/InGameCreatures_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Pieces/Guards.h"
#include "Pieces/Missions.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

TEST(InterfacePage, OpensAndClosesInItsTimesAndWithoutThemAtOnce)
{
    InterfacePage page;
    page.OpenTime = 1;

    page.Shown = true;
    // The first update only turns the page to opening and its 0.1 s are not counted: the next 0.25
    // s give an opacity of 0.25, and 0.75 s more fill the one second.
    page.Update(0.1f);
    page.Update(0.25f);
    EXPECT_EQ(page.State, PageState::Opening);
    EXPECT_EQ(page.GetOpacity(), 0.25f);
    page.Update(0.75f);
    EXPECT_EQ(page.State, PageState::Shown);

    page.Shown = false;
    // No time was set for closing, so a single short update is enough.
    page.Update(0.1f);
    EXPECT_EQ(page.State, PageState::Closed);
}

TEST(InterfacePage, ItemsLieInTheirPage)
{
    InterfacePage page;
    page.Box = { 0.5f, 0.25f, 0.5f, 0.5f };
    page.AddItem(3);
    page.AddItem(7);
    page.FindItem(7)->SetBox(0.5f, 0.5f, 0.25f, 0.5f);

    // The item's box is a share of its page, and the page's a share of a screen of 640 by 480. X
    // is 320 + 0.5 * 320 = 480, Y is 120 + 0.5 * 240 = 240, the width 0.25 * 320 = 80 and the
    // height 0.5 * 240 = 120.
    const Rect2D box = page.FindItem(7)->GetRect();
    EXPECT_EQ((std::array{ box.X, box.Y, box.Width, box.Height }), (std::array{ 480.0f, 240.0f, 80.0f, 120.0f }));
    EXPECT_EQ(page.FindItem(4), nullptr);
}

TEST(InterfacePage, TheJudgesBarTakesItsFirstValueAtOnceAndMovesToLaterOnes)
{
    PageJaugeVandrok gauge;
    gauge.SetValue(0.2f);
    EXPECT_EQ(gauge.Value, 0.2f);

    // From 0.2 the bar moves by 0.2 in each quarter of a second and stops at 0.6 without running
    // past it. Setting the same value again neither makes it jump nor starts it afresh.
    for (const float shown : { 0.4f, 0.6f, 0.6f }) {
        gauge.SetValue(0.6f);
        gauge.Update(0.25f);
        EXPECT_FLOAT_EQ(gauge.Value, shown);
    }
}

TEST(InGamePlayer, CountsWhatIsFoundAndLeadsToTheNextOpenMission)
{
    constexpr Vec3f apple{ 0, 0, 2 }, star{ 0, 0, 0.6f };

    Course course;
    PutLawn(course);
    // This one opens only when the first sweep is won, so the guide may not lead to it before
    // that.
    PutSweep(course, { -3, 0, 3 }, Find::Plum, { { -3, 0, 4 } }, { .Number = 2, .After = "MISSION_COLLECTTRIGGER1" });
    PutSweep(course, { 0, 0, 1.2f }, Find::Apple, { apple });
    PutStarHunt(course, { star, { 5, 0, 5 } });
    PutColony(course, { 2, 0, 3 }, { { 3, 0, 3 } });
    Pilot pilot(course);
    WaitForControl(pilot);
    const InGamePlayer_G& hud = *InGamePlayer_G::OfFirstPlayer();

    // The star is one of two, which gives the "1/2" below.
    pilot.WalkTo(star);
    pilot.TakePicture("counters");
    EXPECT_TRUE(hud.Energy.IsOpen() && hud.Collect.IsOpen() && hud.Colony.IsOpen() && hud.Radar.IsOpen());
    EXPECT_FALSE(hud.Container.IsOpen() || hud.Timer.IsOpen() || hud.Sight.IsOpen() || hud.MiniGameGauge.IsOpen());
    EXPECT_EQ(hud.Collect.Text, "1/2");
    pilot.Wait(6);
    EXPECT_FALSE(hud.Collect.IsOpen() || hud.Colony.IsOpen()) << "they are no news any more";
    // The counters have closed by themselves after six seconds; the button brings both back
    // without anything new being found.
    pilot.Press(Key::LB);
    EXPECT_TRUE(hud.Collect.IsOpen() && hud.Colony.IsOpen());
    EXPECT_EQ(hud.GetGuideRecord(), &GetRecord("MISSION_COLLECTTRIGGER1"));

    BeginMission(pilot, "MISSION_COLLECTTRIGGER1");
    WinMission(pilot, "MISSION_COLLECTTRIGGER1", { apple });
    WaitForControl(pilot);
    EXPECT_EQ(hud.GetGuideRecord(), &GetRecord("MISSION_COLLECTTRIGGER2"));
}

TEST(InGamePlayer, TheGameCanPlayItself)
{
    Course course;
    PutLawn(course);
    PutSweep(course, { 0, 0, 3 }, Find::Apple, { { 0, 0, 4 } }, { .Defines = "DONTASKFORSAVE", .Text = -1 });
    PutSweep(course, { 3, 0, 3 }, Find::Plum, { { 3, 0, 4 } }, { .Number = 2, .After = "MISSION_COLLECTTRIGGER1", .Text = -1 });
    Pilot pilot(course);

    pilot.Command("SetAutoCompletion");
    // He presses nothing. The second sweep waits for the first, so its record alone proves that
    // both were won.
    pilot.Until("see both won", [] { return GetRecord("MISSION_COLLECTTRIGGER2").IsWon(); });
}

TEST(InGamePlayer, ShowsWhoLooksWhoSeesAndHowToGetFree)
{
    Course course;
    PutLawn(course);
    PutMaltster(course, { 0, 0, 3 }, K_Pi, { { -2, -0.1f, 0.7f }, { 2, 1.5f, 4 } });
    PutBlock(course, { 0.4f, 0, 1.6f }, { 1.4f, 0.6f, 1.7f });
    Pilot                 pilot(course);
    const InGamePlayer_G& hud = *InGamePlayer_G::OfFirstPlayer();
    EXPECT_FALSE(hud.Danger.IsOpen() || hud.Sight.IsOpen());

    // Goes in two legs, first to the side and then straight on, and so ends at 1.4, close before
    // the wall that begins at 1.6.
    pilot.WalkTo({ 0.9f, 0, 0.5f });
    pilot.WalkTo({ 0.9f, 0, 1.4f });
    pilot.Until(
        "be in his gaze, behind the wall", [&] { return hud.Danger.IsOpen(); }, 20);
    pilot.TakePicture("danger");
    EXPECT_TRUE(hud.Danger.IsOpen() && hud.Danger.Icon.IsValid() && !hud.Sight.IsOpen());

    // The wall begins at x = 0.4; steering to -0.3 brings him out from behind it, into open sight.
    pilot.Until(
        "be seen", [&] { return hud.Sight.ShownLevel > 0.5f; }, 20,
        [&] {
            pilot.SteerTo({ -0.3f, 0, 1.2f }, 0.4f);
        });
    // The stick would otherwise stay where the steering left it and carry him on.
    pilot.GetPad().Rest();
    pilot.TakePicture("sight");
    EXPECT_TRUE(hud.Sight.IsOpen());

    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.5f);
    pilot.TakePicture("shake");
    EXPECT_TRUE(hud.ShakePad.IsOpen());
}

TEST(InGameCreatures, ShowsItsBarsOnlyWhileBothAreSet)
{
    // Only opens the protected member to the test. No Gauged is ever made: the pointer to the
    // member belongs to Creatures_G, so it fits the hero as he is.
    struct Gauged : Creatures_G {
        using Creatures_G::Gauges;
    };
    Course course;
    PutLawn(course);
    Pilot                              pilot(course);
    // Refers to the hero's own handle and is no copy, so it shows what the messages below put into
    // it. Until then it may be empty, which the check allows for.
    const HandleTo<InGameCreatures_G>& gauges = pilot.GetHero().*&Gauged::Gauges;

    const auto isOnAfter = [&](int message) {
        gData.ScriptMgr->SendMessage(message, pilot.GetHero());
        pilot.Wait(0.1f);
        return gauges && gauges->IsOn();
    };
    EXPECT_FALSE(isOnAfter(MsgSetFirstGauge));
    // Has to hold before going on, since the next line reaches through the handle.
    ASSERT_TRUE(isOnAfter(MsgSetSecondGauge));
    gauges->SetGauge(InGameCreatures_G::First, 3, 4);
    pilot.TakePicture("creature_gauges");
    EXPECT_FALSE(isOnAfter(MsgClearFirstGauge));
}

TEST(ActionHelper, WhoWasThrownAFewTimesKnowsHow)
{
    Course            course;
    const std::string things[] = { "A", "B", "C", "D" };
    for (const std::string& thing : things)
        course.Mark(thing, K_ForwardAxis);
    PutLawn(course);
    Pilot pilot(course);
    WaitForControl(pilot);

    ActionHelper_G& hints = *ScriptMgr().ActionHints.Get();
    for (const std::string& thing : things)
        hints.AddHint({ .Owner = pilot.Find(thing), .Gives = Reachable::Bumper });
    // Each of the three is got onto and left again, which makes one use. The fourth is never
    // touched, yet its hint loses its worth after the third use: what counts is the kind of thing
    // and not the single one.
    for (const std::string& thing : std::span(things).first(3)) {
        EXPECT_TRUE(hints.FindHint(pilot.Find("D"))->IsWorthTelling(0));
        for (const bool isOnIt : { true, false })
            hints.SetHintUsed(pilot.Find(thing), {}, isOnIt, 0);
    }
    EXPECT_FALSE(hints.FindHint(pilot.Find("D"))->IsWorthTelling(0));
}

TEST(ActionHelper, AHintIsDueWhileTheHeroIsNearAndDoesNotUseIt)
{
    Course course;
    PutLawn(course);
    course.Mark("Lever", { 0, 0, 3 }, K_Pi);
    Pilot pilot(course);
    WaitForControl(pilot);

    ActionHelper_G&        hints = *ScriptMgr().ActionHints.Get();
    const HandleTo<Node_K> lever = pilot.Find("Lever");
    const auto             isDue = [&] { return hints.GetShownHint() && hints.GetShownHint()->Owner == lever; };
    // The same owner is given twice. The later hint takes the place of the earlier, so the state
    // found is 2.
    for (const int state : { 1, 2 })
        hints.AddHint({ .Owner = lever, .Position = Vec3f{ 0, 0.3f, 1 }, .State = state });
    EXPECT_EQ(hints.FindHint(lever)->State, 2);

    pilot.Wait(0.3f);
    EXPECT_FALSE(isDue());
    pilot.WalkTo({ 0.2f, 0, 1 });
    pilot.TakePicture("hint");
    EXPECT_TRUE(isDue());

    hints.SetHintUsed(lever, {}, true, 0);
    pilot.RunFrame();
    EXPECT_FALSE(isDue());

    // Tells of the removal of the father only. The hint of the lever below him has to go too, or
    // it would outlive its owner.
    hints.OnNodesRemoved(*lever->Father);
    EXPECT_EQ(hints.FindHint(lever), nullptr);
}
