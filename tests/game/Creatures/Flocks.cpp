/*
 * Sends a piloted hero among swarms of small creatures and checks what both sides do: bite, flee,
 * perch, fly off, block the way or get crushed. Pieces go into a course first, a Pilot then starts
 * a game from that course, and a Flock finds the zone named "Zone" in that running game, so the
 * three must be made in this order. Flock's counts go through the members anew at each call, which
 * lets the conditions handed to Until follow the game. The last test needs no game and feeds
 * places straight to a PairTable.
 */
#include "Pieces/Flocks.h"

#include "Animation/PlayAnim_K.h"
#include "Creatures/Groups/CreaturesGroupMove_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Progress/GameMgr_G.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

constexpr Vec3f Middle{ 0, 0, 1.5f }, Patch{ 1.2f, 0.8f, 1.2f }, AtItsEdge{ 0, 0, 1 }, Outside{ 0, 0, 0 };

class Flocks : public testing::Test {
protected:
    Flocks() { PutLawn(Moor, 15); }
    Course Moor;
};

/// Of the zone named "Zone".
struct Flock {
    // Holds references to the pilot and to the zone's agent, so it must not outlive the pilot.
    // Tests go on using the same Flock after ResetGame and so rely on the agent outlasting a
    // reset.
    explicit Flock(Pilot& pilot) : Watching(pilot), Zone(GetAgent<GroupTriggerZone_G>(pilot, "Zone")) {}

    // The index isn't checked: the zone must have that many members.
    CreaturesGroupMove_G& operator[](size_t member) const { return *Zone.GetMembers()[member]->GetGroupMover(); }
    int                   Count(const std::function<bool(CreaturesGroupMove_G&)>& test) const
    {
        return static_cast<int>(std::ranges::count_if(Zone.GetMembers(), [&](auto member) { return test(*member->GetGroupMover()); }));
    }
    int Count(GroupMode mode) const
    {
        return Count([mode](auto& member) { return member.GetMode() == mode; });
    }
    int CountShown() const
    {
        // Counts by the node's flag and not by mode, so members that were crushed and members
        // hidden for their distance both drop out.
        return Count([](auto& member) { return !member.GetNode()->Flags.Has(NodeFlag::OutOfWorld); });
    }
    int CountNear(const Vec3f& place, float distance) const
    {
        return Count([&](auto& member) { return Vec3f::Distance(member.GetPosition(), place) < distance; });
    }
    // More members than asked for will do as well, so a wait for 1 ends even if several change
    // mode in the same frame.
    void Await(GroupMode mode, int count, float patience = 15) const
    {
        Watching.Until(
            "see the flock in mode " + std::to_string(static_cast<int>(mode)), [&] { return Count(mode) >= count; }, patience);
    }

    Pilot&              Watching;
    GroupTriggerZone_G& Zone;
};

// The hero must be back before the pilot forgets what it has recorded. The biters' test expects
// exactly 1 life lost in both of its rounds, so nothing of the first may be carried over.
void ResetGame(Pilot& pilot)
{
    pilot.GetHero().GetGame()->Reset();
    pilot.WaitForHero();
    pilot.Forget();
}

struct Biter {
    const char* Name;
    Spot (*Put)(Spot, const Vec3f&, const Vec3f&, int);
};
class Biters : public Flocks, public testing::WithParamInterface<Biter> {};

}  // namespace

TEST_P(Biters, HurtHimAndAreCrushedAndDoSoAgainAfterAReset)
{
    constexpr int count = 6;
    GetParam().Put(Moor, Middle, Patch, count).Named("Zone");
    Pilot       pilot(Moor);
    const Flock flock(pilot);
    // A reference into the running game's bonuses, so that setting it takes effect in the middle
    // of play. It has to be false again before the next round, which begins with being bitten.
    bool&       wrath = ScriptMgr().GameMgr->Bonuses.EnemyContact;

    for (int round = 0; round < 2; ++round) {
        // Asks where the first member is at every call, since it moves while he walks.
        const auto approach = [&] { pilot.SteerTo(flock[0].GetPosition(), 0.6f); };
        EXPECT_EQ(flock.Count(GroupMode::Roam), count);
        EXPECT_EQ(flock.CountNear(Middle, 0.9f), count);
        EXPECT_EQ(flock.CountShown(), count);
        pilot.Until(
            "rouse them", [&] { return flock.Count(GroupMode::Attack) > 0; }, 10, approach);
        pilot.TakePicture(GetParam().Name);
        pilot.Until(
            "be bitten", [&] { return pilot.GetLifeLost() > 0; }, 10, approach);
        // Both sides are truth values: the hint must be in the text in round 0 and missing from it
        // in round 1.
        EXPECT_EQ(ScriptMgr().Hud->GetInGameText().find("can't be struck") != std::string::npos, round == 0) << "once is enough";
        // The end is worked out once, as the lambda is made. The patience of 6 exceeds the 5
        // seconds to be spent, or the wait itself would fail.
        pilot.Until(
            "stay among them", [&, end = pilot.GetTime() + 5] { return pilot.GetTime() > end; }, 6, approach);
        // Five more seconds among them must not add to the one life lost by the first bite.
        EXPECT_EQ(pilot.GetLifeLost(), 1);
        pilot.WalkTo({ 0, 0, -0.5f });
        pilot.Steer({ 0, 0, 0.5f });
        flock.Await(GroupMode::Roam, count);

        wrath = true;
        pilot.Until(
            "crush one", [&] { return flock.CountShown() < count; }, 10, approach);
        wrath = false;
        pilot.WalkTo(Outside);
        ResetGame(pilot);
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_P(Biters, AreCrushedByTheBallAndDoNotHurtItsRider)
{
    constexpr int count = 12;
    GetParam().Put(Moor, { 0, 0, 2.5f }, Patch, count).Named("Zone");
    PutFleeceBall(Moor, { 0, 0, 0.8f });
    Pilot       pilot(Moor);
    const Flock flock(pilot);
    MountBall(pilot);

    pilot.Until(
        "crush one", [&] { return flock.CountShown() < count; }, 20, [&] { pilot.SteerTo(flock[0].GetPosition()); });
    // The hidden ones must be exactly those in mode Gone: with 11 of 12 still shown, 1 is gone.
    // This also rules out that one was hidden for its distance.
    EXPECT_EQ(flock.Count(GroupMode::Gone), count - flock.CountShown());
    EXPECT_TRUE(pilot.GetMover().IsOnBall());
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST_P(Biters, KnockHimTowardsTheirPushPoint)
{
    // The mark lies far off along x while he comes along z, so a push towards it can be told from
    // a plain recoil.
    GetParam().Put(Moor, Middle, Patch, 3).Named("Zone").Mark("PUSH", { 9, 0, 0 });
    Pilot       pilot(Moor);
    const Flock flock(pilot);

    pilot.Until(
        "be bitten", [&] { return pilot.GetState() == State::Impact; }, 10, [&] { pilot.SteerTo(flock[0].GetPosition(), 0.6f); });
    // Lets go of the stick, so that what he covers from here on comes from the blow and not from
    // his own steps.
    pilot.Steer({});
    const Vec3f bitten = pilot.GetPosition();
    pilot.Wait(0.4f);
    EXPECT_GT(pilot.GetPosition().x - bitten.x, 0.2f);
    EXPECT_NEAR(pilot.GetPosition().z, bitten.z, 0.08f);
}

// Names the cases after the creature, which also names their pictures. The test library takes just
// letters, digits and underscores here.
INSTANTIATE_TEST_SUITE_P(Flocks, Biters,
                         testing::Values(Biter{ "mussels", PutMussels }, Biter{ "ants", PutAnts }, Biter{ "ticks", PutTicks }),
                         [](const auto& each) { return each.param.Name; });

TEST_F(Flocks, AJumpClearsAMussel)
{
    PutMussels(Moor, Middle, { 0.05f, 0.3f, 0.05f }, 1);
    Pilot pilot(Moor);

    // He takes off at z 1.17 and aims for 1.9, with the mussel at 1.5 held in place by its tiny
    // patch. Ending beyond 1.5 unhurt means that he went over it.
    pilot.RunThrough(Middle - K_ForwardAxis * 0.33f, 0.05f);
    pilot.JumpTo(Middle + K_ForwardAxis * 0.4f);
    EXPECT_GT(pilot.GetPosition().z, Middle.z);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST_F(Flocks, TicksGatherAtHimButFleeFromALight)
{
    PutTicks(Moor, Middle, Patch, 8).Named("Zone");
    PutCarriable(Moor, Carriable::Rush, { 0, 0, 0.3f });
    Pilot       pilot(Moor);
    const Flock ticks(pilot);
    PickUp(pilot, "IT_RUSH");

    pilot.WalkTo(AtItsEdge);
    pilot.Wait(3);
    pilot.TakePicture("ticks-flee");
    EXPECT_EQ(ticks.Count(GroupMode::Flee), 8);
    EXPECT_EQ(ticks.CountNear(pilot.GetPosition(), 0.5f), 0);
    EXPECT_EQ(pilot.GetLifeLost(), 0);

    CarryTo(pilot, { 0, 0, -0.3f });
    ScriptMgr().GameMgr->Bonuses.AttackProtection = true;
    pilot.WalkTo(AtItsEdge);
    // Six of the eight are enough, so that two stragglers don't fail the test.
    pilot.Until(
        "be surrounded", [&] { return ticks.CountNear(pilot.GetPosition(), 0.3f) >= 6; }, 20);
}

TEST_F(Flocks, FleeingTicksAreHeldUpByABoxInTheirWay)
{
    constexpr float wall = 0.7f;  // beyond the middle
    const Spot      zone = PutTicks(Moor, Middle, Patch, 8).Named("Zone");
    // The box is centred 0.8 beyond the middle and reaches 0.1 to either side, so its near face is
    // at 0.7, or z 2.2 in the world.
    zone.PutVolume({ .Boxes = { { { 0, 0, wall + 0.1f }, { 2, 0.5f, 0.1f } } } }, {});
    PutCarriable(Moor, Carriable::Rush, { 0, 0, 0.3f });
    Pilot       pilot(Moor);
    const Flock ticks(pilot);
    PickUp(pilot, "IT_RUSH");

    pilot.WalkTo(AtItsEdge);
    pilot.Wait(6);
    // At least two ticks must have come within 0.05 of the face, or the next check would pass
    // merely because none had fled that far.
    EXPECT_GT(ticks.Count([](auto& tick) { return tick.GetPosition().z > Middle.z + wall - 0.05f; }), 1);
    EXPECT_EQ(ticks.Count([](auto& tick) { return tick.GetPosition().z > Middle.z + wall; }), 0);
}

TEST_F(Flocks, AntsAndTicksLeaveAloneWhoHasBoughtStealthUnlessHeTreadsOnThem)
{
    for (const auto put : { PutAnts, PutTicks }) {
        Course moor;
        PutLawn(moor);
        put(moor, Middle, Patch, 2).Named("Zone");
        Pilot       pilot(moor);
        const Flock flock(pilot);
        ScriptMgr().GameMgr->Bonuses.HumanMode = true;

        pilot.Until(
            "be bitten", [&] { return pilot.GetLifeLost() > 0; }, 10,
            [&] {
                pilot.SteerTo(flock[0].GetPosition(), 0.6f);
                // A failed ASSERT leaves just this lambda, not the test. The bite awaited must
                // come about with no member in mode Attack.
                ASSERT_EQ(flock.Count(GroupMode::Attack), 0);
            });
    }
}

TEST_F(Flocks, ABeeIsAsQuickAfterItsRestAsBefore)
{
    PutBees(Moor, Middle, Patch, { { 0.3f, 0.2f, 0.2f } }, 1).Named("Zone");
    Pilot       pilot(Moor);
    const Flock bees(pilot);
    const float speed = bees[0].GetVelocity().GetNorm();

    // Perching is awaited first, as a wait for Wander alone could be met before the bee has rested
    // at all.
    bees.Await(GroupMode::Perched, 1, 60);
    bees.Await(GroupMode::Wander, 1);
    pilot.RunFrame();
    EXPECT_NEAR(bees[0].GetVelocity().GetNorm(), speed, 0.01f);
}

TEST_F(Flocks, BeesVisitHimAndRest)
{
    constexpr Vec3f perch{ 0.3f, 0.2f, 0.2f };
    PutBees(Moor, Middle, Patch, { perch }).Named("Zone");
    Pilot       pilot(Moor);
    const Flock bees(pilot);

    pilot.WalkTo(AtItsEdge);
    bees.Await(GroupMode::Visit, 2, 30);
    pilot.Wait(1.5f);
    pilot.TakePicture("bees");
    EXPECT_GE(bees.CountNear(pilot.GetPosition(), 0.7f), 1);
    bees.Await(GroupMode::Perched, 1, 60);
    // A perch is given relative to the middle of the zone, so this one is at { 0.3, 0.2, 1.7 } in
    // the world.
    EXPECT_GE(bees.CountNear(Middle + perch, 0.04f), 1);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST_F(Flocks, GrouseFlyOffAndComeHome)
{
    // Pairs of home and refuge, both relative to the middle. The first bird lives at { 0.3, 0, 1.5
    // } and flees to { 0.8, 0.5, 3.5 }.
    const Roost roosts[] = { { { 0.3f, 0, 0 }, { 0.8f, 0.5f, 2 } }, { { -0.3f, 0, -0.2f }, { -0.8f, 0.5f, 2 } } };
    PutGrouse(Moor, Middle, Patch, { roosts[0], roosts[1] }).Named("Zone");
    Pilot       pilot(Moor, { .FramesPerSecond = 15 });
    const Flock grouse(pilot);

    for (int round = 0; round < 2; ++round) {
        pilot.WalkTo({ 0, 0, 0.7f }, 0.1f);
        pilot.TakePicture("grouse-at-home");
        EXPECT_EQ(grouse.CountNear(Middle + roosts[0].Home, 0.06f), 1);
        // From z 0.7 the first home was about 0.85 away and its bird stayed; from here it is about
        // 0.54.
        pilot.WalkTo({ 0, 0, 1.05f }, 0.1f);
        pilot.TakePicture("grouse-flushed");
        grouse.Await(GroupMode::Away, 2);
        EXPECT_EQ(grouse.CountNear(Middle + roosts[1].Refuge, 0.06f), 1);

        pilot.WalkTo(Outside, 0.1f);
        pilot.WalkTo({ 0, 0, 0.4f }, 0.1f);
        pilot.Press(Key::RightStick, 0.2f);
        grouse.Await(GroupMode::AtHome, 2);
        ResetGame(pilot);
    }
}

TEST_F(Flocks, SheepStopHimAndPushHimRoundThemselves)
{
    constexpr float nearest = 0.12f;

    for (const float heading : { 0.0f, 0.8f, 1.57f, 2.2f }) {
        SCOPED_TRACE(heading);
        Course moor;
        PutLawn(moor);
        PutSheep(moor, { 0.01f, 0, 1 }, heading);
        Pilot pilot(moor);
        pilot.TakePicture("sheep");
        // He steers straight ahead throughout, so he can get past only if the sheep itself pushes
        // him aside. The sheep stands 0.01 off his line.
        pilot.Until(
            "get past it", [&] { return pilot.GetPosition().z > 1.5f; }, 6,
            [&] {
                pilot.Steer(K_ForwardAxis);
                ASSERT_GT(pilot.GetDistanceTo("F_SHEEP"), nearest);
            });
    }
}

TEST_F(Flocks, FarOnesFreezeAndFartherOnesAreHidden)
{
    const Spot zone  = PutAnts(Moor, { 0, 0, 7 }, Patch, 4).Named("Zone");
    zone->UserDefine = "";
    Pilot       pilot(Moor);
    const Flock ants(pilot);
    // Waits 1.1 seconds before the first look, so that the flock has had time to respond to his
    // new distance, then tells whether member 0 has moved within half a second.
    const auto  movesFrom = [&](float z) {
        pilot.WalkTo({ 0, 0, z });
        pilot.Wait(1.1f);
        const Vec3f before = ants[0].GetPosition();
        pilot.Wait(0.5f);
        return before.IsNotEqual(ants[0].GetPosition());
    };

    // The zone is at z 7. From 0 he is 7 away and they are hidden, from 3 he is 4 away and they
    // are shown but still, from 5 he is 2 away and they move.
    EXPECT_FALSE(movesFrom(0));
    EXPECT_EQ(ants.CountShown(), 0);
    EXPECT_FALSE(movesFrom(3));
    EXPECT_EQ(ants.CountShown(), 4);
    EXPECT_TRUE(movesFrom(5));
    EXPECT_TRUE(ants.Zone.GetMembers()[0]->GetPlayAnim()->IsActive()) << "its legs, too";

    // He still stands at z 5, near enough for them to move, so it is the suspension that hides
    // them.
    ants.Zone.SetSuspended(true);
    pilot.Wait(1.1f);
    EXPECT_EQ(ants.CountShown(), 0);
    ants.Zone.SetSuspended(false);
    EXPECT_TRUE(movesFrom(5));
}

TEST_F(Flocks, BadZonesAreReportedAndTheGameGoesOn)
{
    PutBees(Moor, Middle, Patch, {}).Named("Zone");
    PutGrouse(Moor, Middle, Patch, {});
    PutMussels(Moor, { 1, 0, 2 }, Patch, 0);
    PutTicks(Moor, { -1, 0, 2 }, { 1e-7f, 0.5f, 1e-7f }, 3).Named("Heap");
    // A count of 1e20 is beyond any int and has to be refused before it is converted or used as a
    // size.
    Moor.PutVolume({ .Boxes = { { {}, Patch } }, .Parameters = { 1e20f }, .Id = "AntSwarmGroupTriggerZone_G" }, Middle);
    Moor.PutVolume({ .Boxes = { { {}, Patch } }, .Parameters = { 3 }, .Id = "SwarmClamsGroupTriggerZone_G" }, Outside);
    Moor.PutVolume({ .Parameters = { 3 }, .Id = "SwarmMeanGroupTriggerZone_G" }, Middle);
    Pilot pilot(Moor);

    pilot.Wait(8);
    ResetGame(pilot);
    pilot.Wait(1);

    for (const char* fault :
         { "has no perch", "asks for too many members", "has no members", "links to no member of a group", "has no box" })
        EXPECT_TRUE(pilot.HasPrinted(fault)) << fault;
    EXPECT_EQ(Flock(pilot).Count(GroupMode::Wander), 5);
    // The patch of these ticks has almost no width, so a division by it could fling them far off.
    // A place that isn't a number fails here too, as no comparison with it holds.
    for (const auto tick : GetAgent<GroupTriggerZone_G>(pilot, "Heap").GetMembers())
        EXPECT_LT(Vec3f::Distance(tick->GetNode()->GetWorldPosition(), { -1, 0, 2 }), 1);
}

TEST(PairTable, PushesCloseOnesApartAsOfItsLastLook)
{
    std::vector<Vec3f> places = { {}, { 0.1f, 0, 0 }, { 0, 0, 2 }, {} };
    PairTable          pairs;
    pairs.Start(places);
    EXPECT_NEAR(pairs.GetPushOn(0, 1).x, -0.1f, 1e-5f);  // and none from the one at the same place
    // Members 0 and 3 both stand 0.1 away, and each one's push is capped at 0.03, which makes
    // 0.06.
    EXPECT_NEAR(pairs.GetPushOn(1, 0.03f).x, 0.06f, 1e-5f);

    places = { {}, { 0.3f, 0, 0 }, { 0, 0, 0.1f }, { 9, 0, 0 } };
    // The time adds up to 0.15, 7.65 and 8.15. Members 0 and 2 were first seen 2 apart, so their
    // next look is due at 2 * 4 = 8: their new nearness goes unnoticed at 7.65 and counts at 8.15.
    pairs.Advance(places, 0.15f);
    EXPECT_LT(pairs.GetPushOn(0, 1).x, 0);
    pairs.Advance(places, 7.5f);
    EXPECT_EQ(pairs.GetPushOn(0, 1).GetNorm(), 0);
    pairs.Advance(places, 0.5f);  // twice the squared distance at which it was first seen
    EXPECT_NEAR(pairs.GetPushOn(0, 1).z, -0.1f, 1e-5f);
}
