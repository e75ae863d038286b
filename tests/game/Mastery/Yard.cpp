/*
 * Supplies two tasks of the yard, the race from flag to flag and bringing home the wick, and
 * checks how the stoat behaves that carries the wick off. The skills are closures that are called
 * once a frame and keep their progress between calls. The stoat's tests reuse WickHome's Begin to
 * come to the moment in which it has the wick, then drive the hero with BringWick or with steering
 * of their own. Who has the wick is read from the stoat's GetCarried and the hero's GetLoad.
 */
#include "game/Mastery/Tasks.h"

#include "Craft/Bearings.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Levels/Yard/YardPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "game/Movement/Pushing.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Menus.h"
#include "game/Pilot/Missions.h"
#include "game/Playthrough/Errands.h"

namespace {

constexpr char Yard[] = "PlayLevel YARD P_PAKO";

/// From flag to flag: the spoon between two of them takes him over the pond. Who dares jumps onto the last one, too.
Task::Skill RunRace(bool dashes)
{
    // The index of the flag he runs to lives in the closure, so each call of RunRace starts again
    // at flag 0 and one skill serves for one run.
    return [dashes, flags = GetRaceFlags(), next = size_t{ 0 }](Pilot& pilot) mutable {
        constexpr size_t beyondPond = 2;
        constexpr float  near = 0.25f, leap = 0.45f, beat = 0.3f;

        // On the spoon he lets go of the pad and is carried. The index is raised to 2, the first
        // flag beyond the pond; std::max keeps it from falling back if he is already further.
        if (pilot.GetMover().IsOnBumper()) {
            next = std::max(next, beyondPond);
            return pilot.GetPad().Rest();
        }
        // The condition is added as 0 or 1. Flag 1 is never left by coming near it, only by way of
        // the bumper above, and the last flag isn't left at all, which keeps the index within the
        // list.
        next += next + 1 != beyondPond && next + 1 < flags.size() && pilot.GetDistanceTo(flags[next]) < near;
        const bool  toSpoon = next + 1 == beyondPond || (dashes && next + 1 == flags.size());
        const Vec3f goal    = toSpoon && next + 1 == flags.size() ? OnGround(DaringSpoon.x, DaringSpoon.y) : flags[next];
        const bool  leaps   = toSpoon && pilot.GetDistanceTo(goal) < leap;
        pilot.SteerTo(goal);
        pilot.GetPad().Hold(Key::Dash, dashes);
        // Jump is down for the first 0.15 s of every 0.3 s, so a press that came too early is soon
        // followed by a fresh one.
        pilot.GetPad().Hold(Key::Jump, leaps && std::fmod(pilot.GetTime(), beat) < beat / 2);
    };
}

/// Where the radar leads: after the thief, until he is struck, and home with what he lets go of.
Task::Skill BringWick()
{
    return [isPressed = false](Pilot& pilot) mutable {
        constexpr float reach = 0.24f, slowly = 0.35f, beat = 0.2f, near = 0.8f;

        if (!pilot.HasHero())
            return pilot.GetPad().Rest();
        // Without a trail to follow he steers for his own place, which is to say nowhere.
        const Vec3f onward = ScriptMgr().Smells->FindNextBend().value_or(pilot.GetPosition());
        pilot.GetPad().Rest();
        // The cases are asked in the order of who has the wick: first himself, then the stoat, and
        // at last nobody, when it lies on the ground.
        if (pilot.GetMover().GetLoad())
            return pilot.SteerTo(onward);
        // Beyond 0.8 he follows the trail, which knows the way round obstacles that a straight
        // line to the stoat might meet; only close by does GoFor take over.
        if (const CreaturesMove_G* const stoat = FindCreature(pilot, "STOAT"); stoat && stoat->GetCarried())
            return pilot.GetDistanceTo(stoat->GetPosition()) < near ? GoFor(pilot, "STOAT", isPressed) : pilot.SteerTo(onward);
        const bool isThere = pilot.GetDistanceTo("IT_WICK") < reach;
        pilot.SteerTo("IT_WICK", isThere ? slowly : 1);
        // Within 0.24 he slows to 0.35 and taps the button, 0.1 s down and 0.1 s up, so that he
        // doesn't run past the wick between two presses.
        pilot.GetPad().Hold(Key::Context, isThere && std::fmod(pilot.GetTime(), beat) < beat / 2);
    };
}

}  // namespace

Task LapOfTheYard()
{
    // Static, so that the lambdas below can name it without a capture and still use it after this
    // function has returned.
    static constexpr char race[] = "MISSION_TIMECOUNT1";

    return { .Name    = "LapOfTheYard",
             .Mission = race,
             .Play    = Yard,
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1), { "MISSION_TUTORIAL1" });
                     BeginMission(pilot, race);
                 },
             .Learn = [] { return RunRace(false); },
             .Dare = [] { return RunRace(true); } };
}

// Leaves Dare empty, so it can't be played with PlayDaringly.
Task WickHome()
{
    return { .Name    = "WickHome",
             .Mission = "MISSION_CONTAINER1",
             .Play    = Yard,
             .Begin =
                 [](Pilot& pilot) {
                     // He comes to the same place twice, since each mission is awaited there in
                     // its turn: the wick's own first, and the second switch only after the first
                     // switch has been passed over. The spoon then takes him across the pond.
                     const Vec3f beforeSpoon = OnGround(Spoon.x, Spoon.y + 0.45f);
                     SkipTo(pilot, beforeSpoon, { "MISSION_TUTORIAL1" });
                     AwaitMission(pilot, "MISSION_CONTAINER1");
                     SkipTo(pilot, beforeSpoon, { "MISSION_SWITCH1" });
                     AwaitMission(pilot, "MISSION_SWITCH2");
                     SpringTo(pilot, "Spoon", OnGround(BeyondPond.x, BeyondPond.y));
                 },
             .Learn = BringWick };
}

TEST(Yard, HasAStoatThatIsOffWithTheWickAndIsCaughtByWhoRunsAfterIt)
{
    constexpr float soonest = 4, latest = 30, chase = 3;

    for (const bool dashes : { false, true }) {
        Pilot pilot({ .Play = Yard, .AwaitsHero = false });
        WickHome().Begin(pilot);
        const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
        EXPECT_TRUE(stoat.GetCarried()) << "before he could take it";
        const float begins = pilot.GetTime();
        const Vec3f from   = pilot.GetPosition();
        float       away   = 0;
        pilot.Until(
            "win it back", [&] { return !stoat.GetCarried(); }, latest,
            [&, isPressed = false]() mutable {
                GoFor(pilot, "STOAT", isPressed);
                pilot.GetPad().Hold(Key::Dash, dashes);
                // The greatest distance counts and not the last one, as a chase may lead back to
                // where it began.
                away = std::max(away, pilot.GetDistanceTo(from));
            });
        EXPECT_GT(pilot.GetTime() - begins, soonest);
        EXPECT_GT(away, chase) << "it was no chase";
        pilot.GetPad().Rest();
        PickUp(pilot, "IT_WICK");
    }
}

// Taps the button while he carries the wick, at three frame rates, because a tap of 0.15 s spans
// only three frames at 20 a second but nine at 60. He may lose the wick only to a blow or to the
// stoat.
TEST(Yard, LeavesTheWickToWhoHammersTheButtonAllTheWayHome)
{
    constexpr float beat = 0.3f;

    for (const float rate : { 20.0f, 30.0f, 60.0f }) {
        SCOPED_TRACE(rate);
        Pilot pilot({ .Play = Yard, .FramesPerSecond = rate, .AwaitsHero = false });
        WickHome().Begin(pilot);
        const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
        const Task::Skill      bring = BringWick();
        bool                   hadIt = false;
        pilot.Until(
            "bring it home", [] { return IsWon("MISSION_CONTAINER1"); }, 90,
            [&] {
                const bool has = pilot.GetMover().GetLoad();
                // std::exchange comes first so that hadIt is brought up to date in every frame;
                // the condition holds in the one frame in which the wick has just gone.
                if (std::exchange(hadIt, has) && !has && !IsWon("MISSION_CONTAINER1")) {
                    const bool isTaken = pilot.GetState() == State::Impact || (FindCreature(pilot, "STOAT") && stoat.GetCarried());
                    EXPECT_TRUE(isTaken) << "it left him in state " << static_cast<int>(pilot.GetState());
                }
                bring(pilot);
                // Comes after bring, which rests the pad at its start and would otherwise undo the
                // press.
                if (has)
                    pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), beat) < beat / 2);
            });
    }
}

TEST(Yard, LetsWhoCarriesTheWickSlideRoundThePond)
{
    constexpr float outside = 1.65f, aslant = 0.45f, pushing = 1.5f, slides = 0.3f;
    constexpr int   places = 12;

    Pilot pilot({ .Play = Yard, .AwaitsHero = false });
    WickHome().Begin(pilot);
    Beat(pilot, "STOAT");
    if (!pilot.GetMover().GetLoad())  // else his last blows were struck with it on his head
        PickUp(pilot, "IT_WICK");
    pilot.Command("FreezeTheCons");
    for (int i = 0; i < places; ++i)
        for (const float side : { -aslant, aslant }) {
            // Twelve places stand 30° apart round the pond. For i = 3 the heading is π/2, and he
            // is pushed at 3π/2 ± 0.45, some 26° beside the middle of the pond. He has to slide
            // along the edge by more than 0.3 and not stick to it.
            const float heading = 2 * K_Pi * static_cast<float>(i) / places;
            const Vec3f shore   = PondPlace + Around(heading, outside);
            if (shore.x > WickGoal.x - 1 || shore.z > LogFrom.z + 0.2f)  // he would be there, or meet the washing and the stoat
                continue;
            pilot.GetMover().TeleportAndHold(OnGround(shore.x, shore.z));
            Push(pilot, Around(heading + K_Pi + side, 1), pushing);
            EXPECT_GT(pilot.GetDistanceTo(shore), slides) << shore.x << ", " << shore.z << " to " << side;
        }
    EXPECT_TRUE(pilot.GetMover().GetLoad());
}

TEST(Yard, HasAStoatThatRobsOnlyWhoWaitsForItAndGivesUpWhenItIsStruckTwice)
{
    Pilot pilot({ .Play = Yard, .AwaitsHero = false });
    WickHome().Begin(pilot);
    const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
    const Task::Skill      bring = BringWick();
    const auto             winIt = [&] {
        pilot.Until(
                        "win it back", [&] { return pilot.GetMover().GetLoad() != nullptr; }, 30, [&] { bring(pilot); });
        pilot.GetPad().Rest();
    };
    winIt();
    bool isThreatened = false;
    pilot.Until(
        "be robbed again", [&] { return stoat.GetCarried() != nullptr; }, 20,
        [&] {
            // Once the stoat has given notice, he stands still until he is robbed; before that he
            // runs on home. The flag stays set, so a later change of the stoat's state doesn't set
            // him running again.
            isThreatened |= stoat.GetState() == State::Notice;
            isThreatened ? pilot.GetPad().Rest() : bring(pilot);
        });
    EXPECT_TRUE(isThreatened) << "he didn't see it come";
    winIt();
    pilot.Until(
        "be rid of it", [&] { return !FindCreature(pilot, "STOAT"); }, 6);
    EXPECT_TRUE(pilot.GetMover().GetLoad());
}

TEST(Yard, HasAStoatThatSlipsDownItsBurrowFromWhoGivesUpTheChase)
{
    Pilot pilot({ .Play = Yard, .AwaitsHero = false });
    WickHome().Begin(pilot);
    const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
    pilot.Until(
        "set it running", [&] { return pilot.GetDistanceTo(stoat.GetPosition()) < 1; }, 20, [&] { pilot.SteerTo(stoat.GetPosition()); });
    pilot.GetPad().Rest();
    // He stands still here, so the distance can only grow by what the stoat does.
    pilot.Until(
        "see it at the other end", [&] { return pilot.GetDistanceTo(stoat.GetPosition()) > HalfYard; }, 12);
    EXPECT_TRUE(stoat.GetCarried());
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("burrow"));

    const Vec3f there = stoat.GetPosition();
    pilot.Wait(8);
    EXPECT_LT(Vec3f::Distance(stoat.GetPosition(), there), 0.5f) << "it lets him come";
}

TEST(Yard, HasAStoatThatLetsARacePass)
{
    constexpr float patience = 8;  // it would slip down its burrow from who is elsewhere

    Pilot pilot({ .Play = Yard, .AwaitsHero = false });
    WickHome().Begin(pilot);
    const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
    pilot.Until(
        "set it running", [&] { return pilot.GetDistanceTo(stoat.GetPosition()) < 1; }, 20, [&] { pilot.SteerTo(stoat.GetPosition()); });
    pilot.GetPad().Rest();
    SkipTo(pilot, OnGround(RaceRing.x, RaceRing.y + 1));
    BeginMission(pilot, "MISSION_TIMECOUNT1");
    const Vec3f there = stoat.GetPosition();
    // Long enough for it to have gone, if it took the racer for somebody who has given up; it must
    // neither move by 0.2 nor have the burrow mentioned.
    pilot.Wait(patience);
    EXPECT_LT(Vec3f::Distance(stoat.GetPosition(), there), 0.2f);
    EXPECT_TRUE(stoat.GetCarried());
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::Not(testing::HasSubstr("burrow")));
}

TEST(Yard, HasAStoatThatBurstsOutOfTheGroundBeforeWhoRunsHomeAndMissesWhoRunsPastIt)
{
    Pilot pilot({ .Play = Yard, .AwaitsHero = false });
    WickHome().Begin(pilot);
    const Task::Skill bring = BringWick();
    pilot.Until(
        "win it back", [&] { return pilot.GetMover().GetLoad() != nullptr; }, 30, [&] { bring(pilot); });
    const CreaturesMove_G& stoat  = AwaitCreature(pilot, "STOAT");
    int                    bursts = 0;
    // Starts as true so that a threat already under way isn't counted; only a change from no
    // threat to a threat makes a burst.
    bool                   isOut  = true;
    pilot.Until(
        "bring it home", [] { return IsWon("MISSION_CONTAINER1"); }, 20,
        [&] {
            ASSERT_TRUE(pilot.GetMover().GetLoad());
            bring(pilot);
            const bool threatens = FindCreature(pilot, "STOAT") && stoat.GetState() == State::Notice;
            if (threatens && !std::exchange(isOut, true)) {
                ++bursts;
                // A product above 0.5 puts the stoat within 60° of the direction in which he
                // faces.
                EXPECT_GT(FlatDirection(stoat.GetPosition() - pilot.GetPosition()).DotProduct(pilot.GetMover().GetForwardXZ()), 0.5f);
            }
            isOut = threatens;
        });
    EXPECT_GE(bursts, 1);
}
