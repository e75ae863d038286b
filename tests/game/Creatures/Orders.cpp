// What each order makes a creature do. Those that attack are in Attacks.cpp, those that watch in Guards.cpp and Patrols.cpp.

#include "Creatures/Enemies_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/UnavailableMissions.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/OrderQueue.h"
#include "Pieces/Beck.h"
#include "Pieces/Enemies.h"
#include "Pieces/Ground.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Node_K.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Riding.h"
#include "game/Playing.h"

using testing::HasSubstr;

namespace {

// Ducks and beetles of a Meadow spawn here. Many places below are written out as numbers around
// it, so they have to change along with it.
constexpr Vec3f Home{ 0, 0, 4 };

const std::vector<Vec3f> Circuit{ Home, { 1, 0, 5 }, { 0, 0, 6 }, { -1, 0, 5 } };

// A lawn with a mark, EAST, 2 to the side of Home, and a spline, PATH, that begins at Home. The
// With functions return the course, so that a test can add its creature in the same expression
// that builds the Pilot.
struct Meadow : Course {
    Meadow()
    {
        PutLawn(*this);
        Mark("EAST", { 2, 0, 4 });
        PutSpline({ Home, { 1, 0, 4.5f }, { 2, 0, 5.5f } }).Named("PATH");
    }

    Course& WithDuck(const std::string& orders)
    {
        PutDuck(*this, Home, 0, "FORCED;" + orders);
        return *this;
    }
    Course& WithBeetle(const std::string& orders)
    {
        PutBeetle(*this, Home).Define("FORCED;" + orders);
        return *this;
    }
};

// Leaves height out, so a creature can arrive at a place that is given far above the ground.
float GetDistance(const CreaturesMove_G& creature, const Vec3f& place)
{
    return (creature.GetPosition() - place).GetNormXZ();
}

/// One after the other.
void AwaitVisits(Pilot& pilot, const CreaturesMove_G& creature, const std::vector<Vec3f>& places, float within)
{
    // Each wait begins when the one before has ended, so the order of the places counts, and a
    // place listed twice must be reached twice. A place where the creature already stands is
    // passed at once.
    for (size_t i = 0; i < places.size(); ++i)
        pilot.Until("see it at place " + std::to_string(i), [&] { return GetDistance(creature, places[i]) < within; });
}

}  // namespace

// ---- The queue -----------------------------------------------------------------------------------------------------

TEST(Orders, FollowEachOtherAndBeginAgain)
{
    Meadow           course;
    Pilot            pilot(course.WithDuck(""));
    CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    duck.Orders->PushWaitFor(true, 1);
    duck.Orders->PushOrder(false, {});  // holds no order
    // The answer is the length of the queue: the wait and the restart make 2, as the empty order
    // took no place.
    EXPECT_EQ(duck.Orders->PushRestart(false), 2);
    pilot.Wait(0.9f);
    EXPECT_NEAR(duck.Orders->Run.Time, 0.9f, 0.05f);
    // Now 1.2 have passed. The wait of 1 ran out, the restart began it again, and its time stands
    // at about 0.2.
    pilot.Wait(0.3f);
    EXPECT_EQ(duck.GetCurrentOrderType(), OrderType::WaitFor);
    EXPECT_NEAR(duck.Orders->Run.Time, 0.2f, 0.05f);

    // True empties the queue before adding, while false adds at the end. The restart is therefore
    // gone, and once the 0.1 are over no order is left.
    duck.Orders->PushWaitFor(true, 0.1f);
    pilot.Wait(0.2f);
    EXPECT_EQ(duck.GetCurrentOrderType(), OrderType::None);
    duck.Orders->PushGotoNodeHandle(false, pilot.Find("EAST"), 1, 0.3f);
    pilot.RunFrame();
    EXPECT_EQ(duck.Orders->Run.Node.Get(), pilot.Find("EAST"));
}

TEST(Orders, ComeFromCodeAsWell)
{
    using enum OrderType;
    Meadow           course;
    Pilot            pilot(course.WithBeetle("DONOTHING"));
    CreaturesMove_G& beetle = AwaitCreature(pilot, "BEETLE");

    // One beetle serves for all the cases, since every push replaces the order before it. Moves
    // tells whether half a second must take it further than 0.05.
    const struct {
        OrderType Type;
        bool      Moves;
        void (*Push)(CreaturesMove_G& beetle, Node_K* east);
    } cases[] = {
        { DoNothing, false, [](CreaturesMove_G& beetle, Node_K*) { beetle.Orders->PushDoNothing(true); } },
        { DontMove, false, [](CreaturesMove_G& beetle, Node_K*) { beetle.Orders->PushDontMove(true); } },
        { GoRound, true, [](CreaturesMove_G& beetle, Node_K*) { beetle.Orders->PushGoRound(true, 1, 1); } },
        { GoSquare, true, [](CreaturesMove_G& beetle, Node_K*) { beetle.Orders->PushGoSquare(true, 1, 1); } },
        { AvoidNode, true, [](CreaturesMove_G& beetle, Node_K* east) { beetle.Orders->PushAvoidNodeHandle(true, east, 1, 4, 0); } },
    };
    for (const auto& [type, moves, push] : cases) {
        push(beetle, pilot.Find("EAST"));
        pilot.RunFrame();
        const Vec3f from = beetle.GetPosition();
        pilot.Wait(0.5f);
        EXPECT_EQ(beetle.GetCurrentOrderType(), type);
        EXPECT_EQ(GetDistance(beetle, from) > 0.05f, moves) << static_cast<int>(type);
    }
    // Looks at what the last case left behind, so AvoidNode, which is given a node, has to stay at
    // the end of the table.
    EXPECT_EQ(beetle.Orders->Run.Node.Get(), pilot.Find("EAST"));
}

TEST(Orders, ThatLeadNowhereAreToldOnceAndTheGameGoesOn)
{
    Meadow course;
    PutDuck(course, Home, 0, "RESTART");
    PutDuck(course, { 1, 0, 4 }, 0, "GOTONODE NOWHERE;AVOIDNODE NOBODY;RESTART");
    PutDuck(course, { 2, 0, 5 }, 0, "FOLLOWSPLINE EAST");
    PutDuck(course, { -1, 0, 4 }, 0, "GOTONODERAND ELSEWHERE");
    Pilot pilot(course);

    // That he arrives shows that the game still runs, and the walk gives the orders time to fail
    // again. The matcher wants exactly four messages, so a duck that complained anew at each
    // restart would fail the test.
    pilot.WalkTo({ 0, 0, 1 });
    EXPECT_THAT(pilot.GetErrors(), testing::UnorderedElementsAre(HasSubstr("only restart each other"), HasSubstr("a node that isn't there"),
                                                                 HasSubstr("a node that is no spline"), HasSubstr("no node ELSEWHERE")));
}

TEST(Orders, ThatMoveNobodyLast)
{
    Meadow           course;
    Pilot            pilot(course.WithBeetle("DONOTHING"));
    CreaturesMove_G& beetle = AwaitCreature(pilot, "BEETLE");

    using enum OrderType;
    for (const OrderType type : { Say, DoNothing, DontMove, StayAttack, RaceRaft }) {  // no race runs
        // The speed is given so that the beetle stands still because of the order and not for want
        // of speed.
        beetle.Orders->PushOrder(true, { .Type = type, .Speed = 1 });
        pilot.Wait(0.4f);
        EXPECT_EQ(beetle.GetCurrentOrderType(), type);
        EXPECT_LT(GetDistance(beetle, Home), 0.01f);
    }
}

TEST(Orders, WaitWhileCreaturesAreFrozenAndThenBeginProperly)
{
    Meadow course;
    PutMole(course, Home);
    Pilot            pilot(course);
    CreaturesMove_G& mole = AwaitCreature(pilot, "MOLE");

    ScriptMgr().Debug.FreezeTheCons = true;
    mole.ForceState(State::Wait);
    // The restart falls into the freeze, and two things could go wrong: the order begins at once
    // despite it, or its beginning is lost and the mole stays in Wait afterwards. The checks
    // before and after the thaw tell these apart.
    mole.Orders->RestartOrders();
    pilot.Wait(0.3f);
    EXPECT_EQ(mole.GetState(), State::Wait);
    ScriptMgr().Debug.FreezeTheCons = false;
    pilot.Wait(0.1f);
    EXPECT_EQ(mole.GetState(), State::HideWait);
}

TEST(Orders, MoveOnlyTheTwelveNearest)
{
    // The beetles stand in a row away from the hero, 0.4 apart from z 2 on, so their number is
    // also their rank by distance. B11 at z 6.4 is the twelfth and must move; B12 at z 6.8 must
    // not.
    constexpr int count = 14;
    Meadow        course;
    for (int i = 0; i < count; ++i)
        PutBeetle(course, { 0, 0, 2 + 0.4f * static_cast<float>(i) }).Named("B" + std::to_string(i)).Define("FORCED;SEE_DIST 0;ROUND 0.01");
    Pilot pilot(course);
    pilot.Wait(0.5f);

    for (int i = 0; i < count; ++i)
        AwaitCreature(pilot, "B" + std::to_string(i)).Orders->PushGoLine(true, 1, 0.3f);
    pilot.Wait(1.6f);
    for (int i = 0; i < count; ++i)
        EXPECT_EQ(FindCreature(pilot, "B" + std::to_string(i))->Velocity.GetNormXZ() > 0.01f, i < 12) << i;
}

// ---- To places -----------------------------------------------------------------------------------------------------

TEST(Orders, LeadToANodeAPlaceAndAlongADirection)
{
    Meadow           course;
    Pilot            pilot(course.WithDuck("WAITFOR 3;GOTONODE EAST"));
    CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    // Still within the wait of 3. The next check comes at 7.5, which leaves 4.5 for the way of 2
    // to EAST.
    pilot.Wait(0.5f);
    EXPECT_LT(GetDistance(duck, Home), 0.01f);
    pilot.Wait(7);
    // It stops about 0.4 short of the node and doesn't stand on it.
    EXPECT_NEAR(GetDistance(duck, pilot.Locate("EAST")), 0.4f, 0.1f);
    EXPECT_EQ(duck.GetState(), State::Wait);

    // The height of 5 must not keep it from arriving: only x and z count for the order, as they do
    // for GetDistance.
    duck.Orders->PushGotoAbsPos(true, { 1, 5, 3 }, 0.4f, 0.2f);
    pilot.Wait(4);
    EXPECT_LT(GetDistance(duck, { 1, 0, 3 }), 0.2f);

    duck.Orders->PushGotoRelDir(true, { -2, 0, 0 }, 0, 0);
    pilot.Wait(1);
    EXPECT_NEAR(duck.Heading.x, -0.2f * duck.GetBaseSpeed(), 0.02f);
}

TEST(Orders, ScatterDucksAroundANode)
{
    Meadow course;
    for (const char* name : { "FIRST", "SECOND" })
        PutDuck(course, { -2, 0, name[0] == 'F' ? 3.0f : 5.0f }, 0, "FORCED;GOTONODERAND EAST 100 2").Named(name);
    Pilot pilot(course);

    pilot.Wait(6);
    for (const char* name : { "FIRST", "SECOND" }) {
        const CreaturesMove_G& duck = AwaitCreature(pilot, name);
        EXPECT_EQ(duck.GetState(), State::Wait);
        // Allows for a goal up to 1 away from EAST along both x and z, which is 1.41 at the
        // corner, and 0.5 more for stopping short of it.
        EXPECT_LT(GetDistance(duck, pilot.Locate("EAST")), std::sqrt(2.0f) + 0.5f);
    }
}

TEST(Orders, LeadToTheHeroButNotOntoHim)
{
    Meadow                 course;
    Pilot                  pilot(course.WithDuck("GOTONODE PLAYER01"));
    const CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    pilot.Wait(8);
    // The hero is given more room than a mere node: 1 instead of the 0.4 at EAST.
    EXPECT_NEAR(GetDistance(duck, pilot.GetPosition()), 1, 0.12f);
}

TEST(Orders, DriveShyDucksAheadOfTheHeroAndTogether)
{
    Meadow course;
    PutShyDuck(course, Home + Vec3f{ 1.5f, 0, 0 }).Named("LEFT");
    PutShyDuck(course, Home - Vec3f{ 1.5f, 0, 0 }).Named("RIGHT");
    Pilot                  pilot(course);
    const CreaturesMove_G &left = AwaitCreature(pilot, "LEFT"), &right = AwaitCreature(pilot, "RIGHT");

    pilot.Wait(3);
    // They began 3 apart and must have come together to about half of that. Their z stays as it
    // was, since the hero is still 4 away and drives nobody.
    EXPECT_LT(GetDistance(left, right.GetPosition()), 1.55f);
    EXPECT_NEAR(left.GetPosition().z, Home.z, 0.2f);
    // Brings him within 1.5 of the row the ducks stood in, and they must give way in the direction
    // he walks.
    pilot.WalkTo({ 0, 0, 2.5f });
    EXPECT_GT(left.GetPosition().z, Home.z + 1);
}

TEST(Orders, LetNoShyDuckRunIntoWhoHasItBehindHim)
{
    Meadow course;
    PutShyDuck(course, Home).Named("DUCK");
    Pilot                  pilot(course);
    const CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    // Puts him half a unit beyond the duck, which is then at his back. If it fled in the direction
    // he looks, it would run straight into him.
    pilot.GetMover().TeleportOriented(Home + K_ForwardAxis / 2, {});
    pilot.Wait(1.5f);
    EXPECT_GT(GetDistance(duck, pilot.GetPosition()), 1);
}

TEST(Orders, LetNoShyDuckWalkOnTheSpotInACorner)
{
    constexpr float stride = 0.1f, patience = 1.5f;

    Meadow course;
    // The two blocks form a corner at Home. This one shuts the way ahead at z 4.4 and the next one
    // the side at x 0.3, while the hero comes from z 2. The way out is towards negative x.
    PutBlock(course, Home + Vec3f{ -1, -1, 0.4f }, Home + Vec3f{ 1, 1, 0.6f });
    PutBlock(course, Home + Vec3f{ 0.3f, -1, -1 }, Home + Vec3f{ 0.5f, 1, 0.4f });
    PutShyDuck(course, Home).Named("DUCK");
    Pilot                  pilot(course);
    const CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    pilot.WalkTo(Home - K_ForwardAxis * 2);
    Vec3f left  = duck.GetPosition();
    float since = pilot.GetTime(), longest = 0;
    // Left is the place and since the time at which the duck last rested or had gone more than a
    // stride. What has passed since then was spent walking on the spot: from 3.0 to 4.6 makes 1.6,
    // which is over the patience of 1.5.
    for (const float end = pilot.GetTime() + 10; pilot.GetTime() < end; pilot.RunFrame()) {
        if (duck.GetState() == State::Wait || GetDistance(duck, left) > stride) {
            left  = duck.GetPosition();
            since = pilot.GetTime();
        }
        longest = std::max(longest, pilot.GetTime() - since);
    }
    EXPECT_LT(longest, patience);
    // A duck that just waited in the corner would pass the check above, so it must also have got
    // away from there.
    EXPECT_GT(GetDistance(duck, Home), 0.5f);
}

// ---- Around the spawn point ----------------------------------------------------------------------------------------

TEST(Orders, LeadRoundAlongALineAndAroundASquare)
{
    // The places follow from Home at z 4 and a size of 1: the round has radius 1, the line runs
    // from z 5 to z 3, and the square has its corners 1 away along both axes. SETMOVEREF puts EAST
    // in the place of Home, so the last line runs at x 2.
    const struct {
        const char*        Order;
        std::vector<Vec3f> Places;
    } patrols[] = {
        { "ROUND 1", { { 1, 0, 4 }, { 0, 0, 5 }, { -1, 0, 4 }, { 0, 0, 3 } } },
        { "LINE 1", { { 0, 0, 5 }, { 0, 0, 3 }, { 0, 0, 5 } } },
        { "SQUARE 1", { { 0, 0, 5 }, { 1, 0, 5 }, { 1, 0, 3 }, { -1, 0, 3 }, { -1, 0, 5 } } },
        { "LINE 1;SETMOVEREF EAST", { { 2, 0, 5 }, { 2, 0, 3 } } },
    };
    for (const auto& [order, places] : patrols) {
        SCOPED_TRACE(order);
        // The order is part of the spawn point, so each patrol needs a course and a pilot of its
        // own.
        Meadow course;
        Pilot  pilot(course.WithBeetle(std::string("SPEED 1;") + order));
        AwaitVisits(pilot, AwaitCreature(pilot, "BEETLE"), places, 0.35f);
    }
}

// ---- Along splines -------------------------------------------------------------------------------------------------

TEST(Orders, FollowASplineToItsEnd)
{
    Meadow                 course;
    Pilot                  pilot(course.WithDuck("FOLLOWSPLINE PATH"));
    const CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    pilot.Wait(7);
    EXPECT_LT(GetDistance(duck, { 2, 0, 5.5f }), 0.2f);
    EXPECT_EQ(duck.GetState(), State::Wait);
}

TEST(Orders, LetADuckStrayFromItsSplineAndGoOnWhenThatHasGone)
{
    Meadow course;
    // The spline runs along x 0, so the duck's x is just how far it has strayed.
    course.PutSpline({ Home, { 0, 0, 7.5f } }).Named("STRAIGHT");
    Pilot            pilot(course.WithDuck("FOLLOWSPLINE STRAIGHT 0 0.5;GOTONODE EAST"));
    CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    pilot.Until(
        "see it stray", [&] { return std::abs(duck.GetPosition().x) > 0.1f; }, 20,
        [&] { ASSERT_LT(std::abs(duck.GetPosition().x), 0.5f); });
    duck.Orders->Run.Node = {};  // as when its part of the level is unloaded
    pilot.RunFrame();
    // An order whose node has gone gives way to the next in the queue and doesn't hold the duck
    // up.
    EXPECT_EQ(duck.GetCurrentOrderType(), OrderType::GotoNode);
}

TEST(Orders, LeadDucksRoundAndRound)
{
    Meadow course;
    PutDucks(course, Circuit).Named("FIRST");
    Pilot                  pilot(course);
    const CreaturesMove_G& duck = AwaitCreature(pilot, "FIRST");

    pilot.WalkTo({ 0, 0, 3.2f });
    // Neighbouring corners are 1.41 apart, so circles of 0.6 around them don't overlap and the
    // duck has to go to each in turn. The second lap shows that the circuit closes.
    for (int lap = 0; lap < 2; ++lap)
        AwaitVisits(pilot, duck, Circuit, 0.6f);  // it cuts the corners
    pilot.Wait(2.5f);
    pilot.TakePicture("ducks");
}

TEST(Orders, LeadDucksPastWhoStandsInTheirMidst)
{
    constexpr float tooNear = 0.4f;

    Meadow course;
    PutDucks(course, Circuit);
    Pilot pilot(course);
    pilot.WalkTo({ 0, 0, 5 });
    // The condition only lets 15 pass. The test itself is the check that runs meanwhile, and the
    // limit of 20 is there to be out of the way.
    pilot.Until(
        "watch them", [&, end = pilot.GetTime() + 15] { return pilot.GetTime() > end; }, 20,
        [&] {
            // Counts the allies closer than 0.4 that are no players. One may brush past him, but
            // two at once would mean that they crowd him.
            int near = 0;
            for (const Friends_G* const ally : Friends_G::GetAllies())
                near += !ally->IsPlayer() && Vec3f::Distance(ally->GetNode()->GetWorldPosition(), pilot.GetPosition()) < tooNear;
            ASSERT_LE(near, 1);
        });
}

TEST(Orders, LetAFrogKeepUpWithTheHeroAlongItsSpline)
{
    Meadow course;
    PutPacingFrog(course, { { 0, 0, -4 }, { 0, 0, 0 }, { 0, 0, 4 }, { 5, 0, 0 } }).Define("FORCED");
    Pilot                  pilot(course);
    const CreaturesMove_G& frog = AwaitCreature(pilot, "FROG");

    pilot.Wait(1);
    // The frog starts behind the hero and runs at his full speed, although he stands still.
    EXPECT_NEAR(frog.Velocity.GetNormXZ(), pilot.GetMover().GetBaseSpeed(), 0.1f);
    pilot.Until("be passed", [&] { return frog.GetPosition().z > 0.3f; });
    // Now it is ahead of him, past z 0.3 while he is at z 0, and has to stop until he follows.
    pilot.Wait(1);
    EXPECT_LT(frog.Velocity.GetNormXZ(), 0.1f);
}

TEST(Orders, BringAnEnemyInAlongASplineBeforeItsUsualOne)
{
    Meadow                 course;
    Pilot                  pilot(course.WithBeetle("DONTMOVE;RESPAWNONSPLINE PATH"));
    const CreaturesMove_G& beetle = AwaitCreature(pilot, "BEETLE");

    // RESPAWNONSPLINE stands second in the definition, yet it must run first. DONTMOVE gets its
    // turn when the end of PATH is reached.
    EXPECT_EQ(beetle.GetCurrentOrderType(), OrderType::RespawnOnSpline);
    AwaitVisits(pilot, beetle, { { 1, 0, 4.5f }, { 2, 0, 5.5f } }, 0.25f);
    pilot.Wait(1);
    EXPECT_EQ(beetle.GetCurrentOrderType(), OrderType::DontMove);
}

TEST(Orders, ToChaseAlongASplineThatIsNotThereLeaveItOnTheGround)
{
    Meadow                 course;
    Pilot                  pilot(course.WithBeetle("CHASEONSPLINE NOWHERE"));
    const CreaturesMove_G& beetle = AwaitCreature(pilot, "BEETLE");

    pilot.Wait(2);
    EXPECT_NEAR(beetle.GetPosition().y, 0, 0.05f);
}

// No level can start a race, so the test lists one.
TEST(Orders, PaddleARaftAlongTheCourseOfARace)
{
    constexpr float jetty = 2;
    const BeckLine  beck({ { 0, 0, 0 }, { 0, 0, 4 }, { 0, 0, 8 }, { 1.5f, 0, 13 }, { 0, 0, 18 } });
    Course          river;
    PutBeck(river, beck, 0);
    PutJetty(river, beck, jetty, 1);
    PutRaft(river, beck.At(jetty));
    // He starts half a unit to the side of the raft, a little above the water and turned by a
    // quarter, ready to board.
    river.StartAt(beck.At(jetty, 0.5f) + K_UpAxis * 0.15f, -K_Pi / 2);
    river.PutSpline(beck.GetWay(0, beck.GetLength())).Named("RACE");
    Pilot pilot(river);
    BoardRaft(pilot);
    CreaturesMove_G& racer = pilot.GetMover();

    // Given before there is a race, the order must leave the raft at the jetty. The mission may
    // therefore be added only after the check below.
    racer.Orders->PushRaceRaft(true);
    pilot.Wait(1);
    EXPECT_LT(pilot.GetDistanceTo(beck.At(jetty)), 0.2f);

    // The cast isn't checked at run time, so the mission type asked for and the class must belong
    // together. The spline has to be set before Start.
    auto& race      = static_cast<Mission_Multi_Race&>(*MissionManager_G::Get().AddMission(MissionType::MultiRace));
    race.RaceSpline = pilot.Find("RACE");
    race.Start();
    const float start   = pilot.GetTime();
    int         strokes = 0;
    for (const float along : { 6.0f, 10.0f, 14.0f })
        pilot.Until(
            "be paddled on", [&] { return pilot.GetDistanceTo(beck.At(along)) < 0.35f; }, 20,
            [&] { strokes += racer.Input[Button::Context].Pressed; });
    // One stroke is due about every 0.5: 40 strokes in 20 would be exact. Without a single stroke
    // the quotient is infinite and the check fails too.
    EXPECT_NEAR((pilot.GetTime() - start) / static_cast<float>(strokes), 0.5f, 0.12f);
}

// ---- Sensing the hero ----------------------------------------------------------------------------------------------

TEST(Orders, EngageWhomTheEnemysSensesReach)
{
    Meadow course;
    // The hero stays at the origin, so each place is also the beetle's position relative to him.
    // The beetles look along z: from z 1 they have him at their back, from z -1 in front, both
    // 1.41 away and so within reach. The volume is 7 long in x but only 1 in z, which covers him
    // from x -3 and misses him from z 4.
    const struct {
        const char* Senses;
        Vec3f       Place;
        bool        Notices;
    } cases[] = {
        { "SEE_DIST 2", { 0, 0, 1.9f }, true },
        { "SEE_DIST 2.9", { 0, 0, 2.3f }, false },  // whole units
        { "SEE_DIST 2;SEE_FRONT", { 1, 0, 1 }, false },
        { "SEE_DIST 2;SEE_FRONT", { 1, 0, -1 }, true },
        { "SEE_VOL", { -3, 0, 0 }, true },
        { "SEE_VOL", { -1, 0, 4 }, false },
        { "SEE_DIST 2;DONOTHING", { -1, 0, 1 }, false },
    };
    // The names count up with the table, so that B3 can be compared with cases[3] at the end.
    int count = 0;
    for (const auto& [senses, place, notices] : cases) {
        const Spot beetle = PutBeetle(course, place).Named("B" + std::to_string(count++));
        beetle.Define(std::string("FORCED;DONTMOVE;STAY_ATTACK;") + senses).PutVolume("DetectVolumeAgent_G", {}, { 7, 1, 1 });
    }
    Pilot pilot(course);

    pilot.Wait(4);
    for (int i = 0; i < count; ++i)
        EXPECT_EQ(AwaitCreature(pilot, "B" + std::to_string(i)).MoveFlags.Has(MoveFlag::Noticed), cases[i].Notices) << i;
}

TEST(Orders, EngageOnlyChargersAndHidersWithWhoHasBoughtStealth)
{
    Meadow course;
    PutBeetle(course, { 1, 0, 2 }).Define("DONTMOVE;SEE_DIST 2");
    PutTup(course, { 0, 0, 3 }).Define("DONTMOVE");
    PutMole(course, { -0.6f, 0, 2 });
    Pilot pilot(course);
    // Set while he is still 2.24 from the beetle, just out of its reach of 2, so that it can't
    // have noticed him earlier.
    ScriptMgr().GameMgr->Bonuses.HumanMode = true;

    // From here the beetle is only 1.12 away. If it still takes no notice, that is due to the
    // stealth and not to the distance.
    pilot.WalkTo({ 0, 0, 1.5f });
    AwaitState(pilot, "MOLE", State::HideRattle);
    AwaitState(pilot, "TUP", State::AttackCharge);
    // Comes last because nothing happening can't be waited for. By now the mole and the tup have
    // both reacted, so the beetle has had its time as well.
    EXPECT_FALSE(AwaitCreature(pilot, "BEETLE").MoveFlags.Has({ MoveFlag::Engaged, MoveFlag::Noticed }));
}
