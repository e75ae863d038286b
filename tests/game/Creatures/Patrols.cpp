// Guards on their network of splines. What they see is in Guards.cpp.

#include "Creatures/EnemyDummyGen.h"
#include "Creatures/WanderingPath_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/OrderQueue.h"
#include "Pieces/Guards.h"
#include "Pieces/Missions.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

namespace {

// The name under which every dog test looks up the collie that PutDog places.
constexpr const char* Collie = "E_COLLIE_POST";

/// The collie's lane leads from the kennel to a fork, and two more from there.
constexpr Vec3f Kennel{ 0, 0.01f, 3 }, Fork{ 0, 0.01f, 4.5f }, East{ 1.5f, 0.01f, 5 }, West{ -1.5f, 0.01f, 5 };

// GoogleTest makes a new fixture for each test, so Barn starts with nothing but its lawn. A test
// lays its lanes and its dog in Barn first and then builds a Pilot from it.
class Patrols : public testing::Test {
protected:
    Patrols() { PutLawn(Barn, 15); }

    // The direction counts: a START block in the defines speaks of the end at from, an END block
    // of the end at to. With empty defines the lane can be walked but names no lane to follow.
    void PutLane(const std::string& name, const Vec3f& from, const Vec3f& to, const std::string& defines)
    {
        Barn.PutSpline({ from, to }).Named(name).Define("WANDERING;" + defines);
    }
    /// It minds ground on which the hero never comes.
    Spot PutDog() { return PutRovingCollie(Barn, Kennel, 0, { { 9, 0, 9 }, { 10, 1, 10 } }); }

    Course Barn;
};

bool IsAt(const CreaturesMove_G& guard, const Vec3f& place)
{
    // Height is left out. The stations Kennel, Fork, East and West lie at least 1.5 apart, so with
    // a limit of 0.2 the dog can't be at two of them at once.
    return (guard.GetPosition() - place).GetNormXZ() < 0.2f;
}

/// Until it has come to the end of a lane.
void AwaitStation(Pilot& pilot, const CreaturesMove_G& guard)
{
    // A dog that still stands at the last station would satisfy the second wait at once, so it
    // must first be seen to leave. If it is already walking, this wait ends immediately.
    pilot.Until("see it go on", [&] { return guard.GetState() != State::StaticAction; });
    pilot.Until("see it arrive", [&] { return guard.GetState() == State::StaticAction; });
}

}  // namespace

TEST_F(Patrols, SplinesTellWhereToWander)
{
    const std::vector<Vec3f> way = { { 0, 0, 2 }, { 1, 0, 2 } };
    // WAIT 9 comes before START or END and is refused with a message. The lower-case wait 2 counts
    // for END. PATH takes 0.5 of the chance, and the two splines without a weight share the rest,
    // 0.25 each. NOWHERE is reported but keeps its entry, hence three in Next.
    Barn.PutSpline(way).Named("LANE").Define("WAIT 9;WANDERING;START;ANIM 1;END;wait 2;SPLINE PATH 0.5;SPLINE LANE;SPLINE NOWHERE");
    // Without WANDERING this spline is no step of its own, so GetSteps holds LANE alone, yet LANE
    // can still name it as a follower.
    Barn.PutSpline(way).Named("PATH").Define("START;WAIT 1");
    Pilot            pilot(Barn);
    WanderingPath_G& paths = *ScriptMgr().WanderingPaths.Get();

    ASSERT_EQ(paths.GetSteps().size(), 1u);
    const WanderingStep& lane = paths.GetSteps()[0];
    EXPECT_EQ(std::tuple(lane.Start.Action, lane.Start.Wait, lane.End.Action, lane.End.Wait), std::tuple(1, 0.0f, -1, 2.0f));
    ASSERT_EQ(lane.End.Next.size(), 3u);
    EXPECT_EQ(lane.End.Next[0].Spline.Get(), pilot.Find("PATH"));
    EXPECT_EQ(lane.End.Next[1].Weight, 0.25f);
    EXPECT_TRUE(pilot.HasPrinted("Spline Wandering : Wait sans START ni END"));
    EXPECT_TRUE(pilot.HasPrinted("no node is named NOWHERE"));

    // Removing the node empties the step's Spline but leaves the step in the list. Adding the node
    // again must not make a second step.
    paths.OnNodesRemoved(*pilot.Find("LANE"));
    EXPECT_FALSE(paths.GetSteps()[0].Spline);
    paths.OnNodesAdded(*pilot.Find("LANE"));
    EXPECT_EQ(paths.GetSteps().size(), 1u);
}

TEST_F(Patrols, LeadFromLaneToLaneWithAPauseAtEachEnd)
{
    // Weight 0 means that TO_WEST is never chosen, so the dog's way is certain: Fork, East, Kennel
    // and round again.
    PutLane("LANE", Kennel, Fork, "END;ANIM 0;WAIT 4;SPLINE TO_WEST 0;SPLINE FROM_EAST");
    PutLane("TO_WEST", Fork, West, "");
    PutLane("FROM_EAST", East, Fork, "START;SPLINE HOME");  // walked against its direction
    PutLane("HOME", East, Kennel, "END;SPLINE LANE");
    PutDog();
    Pilot                  pilot(Barn);
    const CreaturesMove_G& dog = AwaitCreature(pilot, Collie);

    // The second round shows that HOME really leads back into LANE.
    for (int round = 0; round < 2; ++round) {
        AwaitStation(pilot, dog);
        EXPECT_TRUE(IsAt(dog, Fork));
        // Just short of the 4 seconds of WAIT 4, so the dog must still be standing there.
        pilot.Wait(3.8f);
        EXPECT_TRUE(IsAt(dog, Fork));
        for (const Vec3f& next : { East, Kennel }) {
            AwaitStation(pilot, dog);
            EXPECT_TRUE(IsAt(dog, next));
        }
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_F(Patrols, TakeEitherWayAtAFork)
{
    PutLane("LANE", Kennel, Fork, "END;SPLINE TO_WEST;SPLINE TO_EAST");
    // Coming back from West the dog reaches the START of this lane, where both lanes are open to
    // it again. Without these entries the fork would offer the choice only on the first arrival
    // from the kennel.
    PutLane("TO_WEST", Fork, West, "START;SPLINE TO_WEST;SPLINE TO_EAST");
    PutLane("TO_EAST", Fork, East, "START;SPLINE TO_WEST;SPLINE TO_EAST");
    PutDog();
    Pilot                  pilot(Barn, { .FramesPerSecond = 20 });
    const CreaturesMove_G& dog = AwaitCreature(pilot, Collie);

    // The same lane may be drawn several times running, so each end gets a long limit of 90.
    for (const Vec3f& end : { West, East, West })
        pilot.Until(
            "see it at each end", [&] { return IsAt(dog, end); }, 90);
}

TEST_F(Patrols, WaitAtAGateUntilItsMissionIsOpenOrWon)
{
    PutErrand(Barn, { 0, 0, 1 }, Errand::Reach, { 0, 0, 1.8f }, { .Defines = "DONTASKFORSAVE" });
    // This errand opens only after the first is won. Winning the first therefore opens the gate at
    // Fork, and winning this one the gate at East. Its goal gets a name of its own so that
    // WinMission can tell the two apart.
    PutErrand(Barn, { 1, 0, 1 }, Errand::Reach, { 1, 0, 1.8f }, { .Number = 2, .After = "MISSION_SWITCH1", .Defines = "DONTASKFORSAVE" })
        .Goal.Named("SECOND_GOAL");
    PutLane("LANE", Kennel, Fork, "END;WAIT_M_OPEN MISSION_SWITCH2;SPLINE TO_EAST");
    PutLane("TO_EAST", Fork, East, "END;WAIT_M_WON #COURSE#MISSION_SWITCH2");
    PutDog().Define("FORCED");
    Pilot                  pilot(Barn);
    const CreaturesMove_G& dog = AwaitCreature(pilot, Collie);

    for (const auto& [gate, mission, goal] :
         { std::tuple{ Fork, "MISSION_SWITCH1", "GOAL" }, { East, "MISSION_SWITCH2", "SECOND_GOAL" } }) {
        pilot.Until("see it at the gate", [&] { return dog.Orders->Wander.AtStation && IsAt(dog, gate); });
        BeginMission(pilot, mission);
        // A mission that has merely begun must open neither gate.
        pilot.Wait(4);
        EXPECT_TRUE(IsAt(dog, gate)) << mission;
        WinMission(pilot, mission, { goal });
        WaitForControl(pilot);
    }
    pilot.Until("see it come back", [&] { return IsAt(dog, Fork); });
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_F(Patrols, GoOnWhereTheyWereWhenNobodyLooked)
{
    PutLane("LANE", Kennel, Fork, "END;SPLINE TO_EAST");
    PutLane("TO_EAST", Fork, East + Vec3f{ 2, 0, 0 }, "");
    PutDog();
    Pilot pilot(Barn);
    // The first lane runs along x 0, so any x above 0.7 is on the second.
    pilot.Until("see it on the second lane", [&] { return AwaitCreature(pilot, Collie).GetPosition().x > 0.7f; });

    // The command is a switch: sent once it takes the creatures away, sent again it lets them
    // return.
    pilot.Command("SWitchEnemies");
    pilot.Wait(1);
    ASSERT_EQ(FindCreature(pilot, Collie), nullptr);
    pilot.Command("SWitchEnemies");
    const CreaturesMove_G& dog = AwaitCreature(pilot, Collie);
    pilot.Wait(0.1f);
    // It left at about 0.7 and must be back near there, neither at the kennel at x 0 nor further
    // on by the second it was gone.
    EXPECT_NEAR(dog.GetPosition().x, 0.8f, 0.2f);
    AwaitStation(pilot, dog);
    // The lane ends at x 3.5, so the dog kept its direction too.
    EXPECT_GT(dog.GetPosition().x, 3);
}

TEST_F(Patrols, WithoutALaneAreToldOnceAndStand)
{
    PutDog();
    Pilot pilot(Barn);
    pilot.Wait(2);

    EXPECT_TRUE(IsAt(AwaitCreature(pilot, Collie), Kennel));
    // ElementsAre allows exactly one error, though the dog has stood without a lane for two
    // seconds.
    EXPECT_THAT(pilot.GetErrors(), testing::ElementsAre(testing::HasSubstr("find no spline to wander along")));
}
