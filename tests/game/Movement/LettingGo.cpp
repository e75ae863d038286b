// Whatever the hero holds or rides may be taken from him, and he from it. States may be set with nothing to hold at all.

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Beck.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Slides.h"
#include "Pieces/Springs.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/SubLevels.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

constexpr Vec3f Ahead{ 0, 0, 0.5f }, Bank{ 0, 0, -0.9f };
constexpr int   PartId = 1;

/// Something named "Thing", and how he gets hold of it from the origin.
struct Hold {
    const char* Name;
    Spot (*Put)(Spot in);
    void (*Take)(Pilot& pilot);
};

void PrintTo(const Hold& hold, std::ostream* stream)
{
    *stream << hold.Name;
}

template <Carriable Thing>
Spot Offer(Spot in)
{
    return PutCarriable(in, Thing, Ahead);
}

void Catch(Pilot& pilot)
{
    JumpOnto(pilot, "Thing");
}

void Lift(Pilot& pilot)
{
    PickUp(pilot, "Thing");
}

/// With the context button held, and no longer than it takes to get into the state.
template <State Wanted>
void JumpInto(Pilot& pilot)
{
    pilot.Hold(Key::Jump);
    pilot.WaitFor(State::Jump, 1);
    pilot.Hold(Key::Context);
    pilot.Until(
        "get hold", [&] { return pilot.GetState() == Wanted; }, 3, [&] { pilot.SteerTo("Thing", pilot.GetDistanceTo("Thing") > 0.05f); });
    pilot.Steer({});
}

// clang-format off
const Hold Holds[] = {
    { "Rope",     [](Spot in) { return PutRope(in, Ahead, Ahead * 4); },                     Catch },
    { "RopeHop",  [](Spot in) { return PutRope(in, Ahead, Ahead * 4); },                     JumpInto<State::LandRopeJump> },
    { "Beam",     [](Spot in) { return PutBeam(in, { 0, 0.1f, 0.5f }, { 0, 0.1f, 2 }); },    Catch },
    { "Pole",     [](Spot in) { return PutPole(in, { 0, 0.45f, 0.4f }, 0.45f); },            Catch },
    { "Perch",    [](Spot in) { return PutSunflower(in, Ahead); },                           JumpInto<State::WaitPointJump> },
    { "PerchHop", [](Spot in) { return PutPerchPost(in, Ahead, 0.3f); },                     JumpInto<State::LandPointJumpJump> },
    { "Ledge",    [](Spot in) { return PutLedge(in, { 0, 0, 0.3f }, { 1, 0.38f, 1 }); },     JumpInto<State::Grab> },
    { "Wall",     [](Spot in) { return PutIvyWall(in, { 0, 0, 0.4f }, { 1, 2, 1 }); },       Catch },
    { "Spring",   [](Spot in) { return PutToadstool(in, { 0, 0, 0.4f }, Toadstool::Blue); }, JumpInto<State::BumpersLink> },
    { "Slide",    [](Spot in) { return PutSlide(in, { { 0, 0.1f, 0.3f }, { 0, 0, 2 } }); },  JumpInto<State::GlisMove> },
    { "Sack",     Offer<Carriable::Sack>,                                                    Lift },
    { "Pail",     Offer<Carriable::Pail>,                                                    Lift },
    { "Flail",    Offer<Carriable::Flail>,                                                   Lift },
    { "Ball",     [](Spot in) { return PutFleeceBall(in, Ahead * 2); },                      [](Pilot& pilot) { MountBall(pilot, "Thing"); } },
    { "Raft",     [](Spot in) { return PutRaft(in, Bank + Vec3f{ 0, -0.1f, -0.5f }); },      [](Pilot& pilot) { pilot.WalkTo(Bank); BoardRaft(pilot, "Thing"); } },
};
// clang-format on

/// A lawn with a pond behind him. The thing comes with a sub-level.
struct LettingGo : testing::TestWithParam<Hold> {
    LettingGo()
    {
        PutBlock(Ground, { -3, -0.8f, -1 }, { 3, 0, 4 }, "GRASS");
        PutDeepWater(Ground, { -3, -0.7f, -4 }, { 3, -0.1f, -1 });
        Level part("PART");
        GetParam().Put(part).Named("Thing");
        Ground.AddSubLevel(part, PartId);
    }

    static void Take(Pilot& pilot)
    {
        WaitForPlay(pilot);
        pilot.WalkTo({ 0, 0, 0 });
        GetParam().Take(pilot);
    }

    /// A wall holds him even when it has gone, a rope and a ball through a cut-scene: a jump ends all of these.
    static void ExpectHimFree(Pilot& pilot)
    {
        pilot.GetPad().Rest();
        pilot.Until(
            "stand on his own feet", [&] { return pilot.GetState() == State::Wait && pilot.GetMover().GetStateTime() > 0.2f; }, 15,
            [&] { pilot.GetPad().Hold(Key::Jump, pilot.GetMover().GetStateTime() > 1); });
        EXPECT_EQ(GetLeftovers(pilot), "");
    }

    Course Ground;
};
INSTANTIATE_TEST_SUITE_P(Of, LettingGo, testing::ValuesIn(Holds), testing::PrintToStringParamName());

}  // namespace

TEST_P(LettingGo, WhenItsSubLevelGoesAndTakingItWhenThatIsBack)
{
    Pilot pilot(Ground);
    for (const bool staysInMemory : { true, false }) {
        LoadSubLevel(pilot, PartId);
        Take(pilot);

        RemoveSubLevel(pilot, PartId);
        if (!staysInMemory)
            pilot.Command("CheckHandles");
        pilot.GetPad().Rest();
        pilot.Wait(1);
        EXPECT_TRUE(pilot.GetState() == State::WallClimbWait || GetLeftovers(pilot).empty()) << GetLeftovers(pilot);
        ExpectHimFree(pilot);
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
        pilot.Command("CheckHandles");
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_P(LettingGo, WhenHeIsSentBackToHisCheckpoint)
{
    Pilot pilot(Ground);
    LoadSubLevel(pilot, PartId);
    Take(pilot);

    pilot.GetHero().RespawnAt({}, {});
    ExpectHimFree(pilot);

    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.02f);
}

TEST_P(LettingGo, WhenHeFallsOutOfPlay)
{
    Pilot pilot(Ground);
    LoadSubLevel(pilot, PartId);
    Take(pilot);
    const HandleTo<Node_K> held = pilot.GetMover().Perch.Point ? pilot.GetMover().Perch.Point.Node : pilot.GetMover().Rope.Node;

    pilot.GetMover().ForceState(State::TeleportFall);  // as a pit does
    ExpectHimFree(pilot);

    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.02f);
    EXPECT_FALSE(held && ScriptMgr().ActionHints->FindHint(held)->Used) << "it shows its button again";
}

// ---- Nothing to hold -------------------------------------------------------------------------------------------------

namespace {

/// Sets each state in turn, and answers those in which the creature stays. It must neither run off nor keep anything of them.
std::vector<State> FindLastingStates(Pilot& pilot, CreaturesMove_G& creature)
{
    constexpr float patience = 2.5f, farthest = 2;

    const Vec3f        home = creature.GetPosition();
    std::vector<State> lasting;
    for (int number = 0; number < MovementStateCount; ++number) {
        const State state = *CreaturesMove_G::FindStateByName(GetStateInfo(static_cast<State>(number)).Name);
        SCOPED_TRACE(testing::PrintToString(state));
        ScriptMgr().Life.Life = ScriptMgr().Life.MaxLife;
        creature.SetState(state);
        const float end = pilot.GetTime() + patience;
        do
            pilot.RunFrame();
        while (!(creature.GetState() == State::Wait && creature.IsLanded()) && pilot.GetTime() < end);

        if (creature.GetState() == state && state != State::Wait)
            lasting.push_back(state);
        EXPECT_LT(Vec3f::Distance(creature.GetPosition(), home), farthest);
        creature.ForceState(State::Wait);
        creature.TeleportAndHold(home);
        pilot.RunFrame();
        EXPECT_EQ(GetLeftovers(pilot), "");
    }
    return lasting;
}

}  // namespace

TEST(AnyState, LeavesTheHeroWhole)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course, { .FramesPerSecond = 30 });

    using enum State;
    EXPECT_THAT(FindLastingStates(pilot, pilot.GetMover()), IsEmpty());
    pilot.WalkTo({ 0, 0, 1 });
}

TEST(AnyState, LeavesAnAllyWhole)
{
    Course course;
    PutLawn(course);
    PutDuck(course, { 0, 0, 2 }, 0, "FORCED;DONOTHING");
    Pilot pilot(course, { .FramesPerSecond = 30 });

    using enum State;
    EXPECT_THAT(FindLastingStates(pilot, AwaitCreature(pilot, "DUCK")), IsEmpty());
    pilot.WalkTo({ 0, 0, 1 });
}
