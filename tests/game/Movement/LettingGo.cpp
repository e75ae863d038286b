// Whatever the hero holds or rides may be taken from him, and he from it. States may be set with nothing to hold at all.

#include "Craft/Scene.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Beck.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Missions.h"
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

// The bank is 0.1 before the water, which begins at z = -1 in the course below.
constexpr Vec3f Ahead{ 0, 0, 0.5f }, Bank{ 0, 0, -0.9f };
// Ties the sub-level that the fixture adds to the one that the tests load and remove.
constexpr int   PartId = 1;

/// Something named "Thing", and how he gets hold of it from the origin.
struct Hold {
    const char* Name;
    // Puts the thing into the sub-level and answers its spot, which the fixture then names
    // "Thing".
    Spot (*Put)(Spot in);
    // May end in the middle of getting hold, and may leave keys pressed. ExpectHimFree lets go of
    // them.
    void (*Take)(Pilot& pilot);
};

// GoogleTest finds this by the type of its argument, and the names of the tests are made from it.
// The names in the table therefore have to be unique and made of letters and digits only.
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

void HopOntoBall(Pilot& pilot)
{
    constexpr float runUp = 0.45f;
    // Passes the point 0.45 short of the ball without stopping, so that the jump has some speed.
    pilot.RunThrough("Thing", runUp);
    pilot.Press(Key::Jump);
    pilot.Until(
        "hop onto it", [&] { return pilot.GetState() == State::LandBall; }, 2, [&] { pilot.SteerTo("Thing"); });
    pilot.Steer({});
}

void BendDown(Pilot& pilot)
{
    constexpr float armsLength = 0.24f;
    pilot.WalkTo("Thing", armsLength);
    pilot.Press(Key::Context);
    // Ends as soon as he starts to reach for it, so that what comes next strikes in the middle of
    // the movement.
    pilot.WaitFor(State::CarryStart, 1);
}

/// With the context button held, and no longer than it takes to get into the state.
template <State Wanted>
void JumpInto(Pilot& pilot)
{
    // The jump comes first and the context button only once he is in the air, so that the button
    // is not used up by something on the ground.
    pilot.Hold(Key::Jump);
    pilot.WaitFor(State::Jump, 1);
    pilot.Hold(Key::Context);
    // The comparison becomes the strength of the stick, 1 or 0: within 0.05 of the thing he no
    // longer pushes and does not fly past it.
    pilot.Until(
        "get hold", [&] { return pilot.GetState() == Wanted; }, 3, [&] { pilot.SteerTo("Thing", pilot.GetDistanceTo("Thing") > 0.05f); });
    pilot.Steer({});
}

void ReachLedge(Pilot& pilot)
{
    // The ledge is 0.62 high, so a tap and a second press take him up with a double jump. The
    // stick is pushed only part of the way.
    pilot.Press(Key::Jump, 0.1f);
    pilot.Press(Key::Jump);
    pilot.Until(
        "catch the ledge", [&] { return pilot.GetState() == State::Grab; }, 2, [&] { pilot.SteerTo("Thing", 0.6f); });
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
    { "Ledge",    [](Spot in) { return PutLedge(in, { 0, 0, 0.1f }, { 1, 0.62f, 1 }); },     ReachLedge },
    { "Wall",     [](Spot in) { return PutIvyWall(in, { 0, 0, 0.4f }, { 1, 2, 1 }); },       Catch },
    { "Spring",   [](Spot in) { return PutToadstool(in, { 0, 0, 0.4f }, Toadstool::Blue); }, JumpInto<State::BumpersLink> },
    { "Slide",    [](Spot in) { return PutSlide(in, { { 0, 0.1f, 0.3f }, { 0, 0, 2 } }); },  JumpInto<State::GlisMove> },
    { "PoleGrab", [](Spot in) { return PutPole(in, { 0, 0.45f, 0.4f }, 0.45f); },            JumpInto<State::PoleGrab> },
    { "Sack",     Offer<Carriable::Sack>,                                                    Lift },
    { "SackBend", Offer<Carriable::Sack>,                                                    BendDown },
    { "Pail",     Offer<Carriable::Pail>,                                                    Lift },
    { "Flail",    Offer<Carriable::Flail>,                                                   Lift },
    { "Ball",     [](Spot in) { return PutFleeceBall(in, Ahead * 2); },                      [](Pilot& pilot) { MountBall(pilot, "Thing"); } },
    { "BallHop",  [](Spot in) { return PutFleeceBall(in, Ahead * 2); },                      HopOntoBall },
    { "Raft",     [](Spot in) { return PutRaft(in, Bank + Vec3f{ 0, -0.1f, -0.5f }); },      [](Pilot& pilot) { pilot.WalkTo(Bank); BoardRaft(pilot, "Thing"); } },
};
// clang-format on

/// A lawn with a pond behind him. The thing comes with a sub-level.
struct LettingGo : testing::TestWithParam<Hold> {
    LettingGo()
    {
        PutBlock(Ground, { -3, -0.8f, -1 }, { 3, 0, 4 }, "GRASS");
        PutDeepWater(Ground, { -3, -0.7f, -4 }, { 3, -0.1f, -1 });
        Ground.PutVolume("RaftMoveJumpAgent_G", { 0, -0.5f, -2 }, { 6, 2, 4 });
        Level part("PART");
        // Each thing gets the same name, whatever it is, so the ways of taking it can be shared.
        GetParam().Put(part).Named("Thing");
        Ground.AddSubLevel(part, PartId);
    }

    static void Take(Pilot& pilot)
    {
        WaitForPlay(pilot);
        // The distances in the table are meant from the origin, so he has to start there each
        // time, wherever the last round left him.
        pilot.WalkTo({ 0, 0, 0 });
        GetParam().Take(pilot);
    }

    /// A wall holds him even when it has gone; a rope, a ball and a raft do through a cut-scene. He jumps off those.
    static void ExpectHimFree(Pilot& pilot)
    {
        pilot.GetPad().Rest();
        // Wait must have lasted a moment, so that merely passing through it on the way to another
        // state does not count.
        pilot.Until(
            "stand on his own feet", [&] { return pilot.GetState() == State::Wait && pilot.GetMover().GetStateTime() > 0.2f; }, 15,
            [&] {
                const CreaturesMove_G& hero = pilot.GetMover();
                // Pressed only after a second in the same state. When the state changes, its time
                // starts again and the key comes up, so the next press is a new one.
                pilot.GetPad().Hold(Key::Jump, hero.GetStateTime() > 1);
                // The condition becomes the strength of the stick. He heads for the origin from a
                // raft or in a leap; otherwise the stick is at rest, so that he can come to a
                // stand.
                pilot.SteerTo({ 0, 0, 0 }, hero.IsOnRaft() || hero.IsJumping());
            });
        pilot.GetPad().Rest();
        // Standing is not enough: nothing of the hold may be left on him.
        EXPECT_EQ(GetLeftovers(pilot), "");
    }

    Course Ground;
};
INSTANTIATE_TEST_SUITE_P(Of, LettingGo, testing::ValuesIn(Holds), testing::PrintToStringParamName());

/// By one of the same kind: the course has no other.
void ReplaceHim(Pilot& pilot)
{
    ScriptMgr().ReplacePlayer("P_PAKO");
    // The old hero has to be gone first, or the wait for a hero would be over at once with him.
    pilot.Until("be gone", [&] { return !pilot.HasHero(); });
    pilot.WaitForHero();
}

}  // namespace

TEST_P(LettingGo, WhenItsSubLevelGoesAndTakingItWhenThatIsBack)
{
    Pilot pilot(Ground);
    // Two rounds with one pilot, so the second also shows that the thing can be taken again after
    // its sub-level has come back.
    for (const bool staysInMemory : { true, false }) {
        pilot.WalkTo(Vec3f());  // clear of what appears
        LoadSubLevel(pilot, PartId);
        Take(pilot);

        RemoveSubLevel(pilot, PartId);
        // In the second round the handles are checked right after the removal, while he has yet to
        // get over it. In the first that waits until he is free.
        if (!staysInMemory)
            pilot.Command("CheckHandles");
        pilot.GetPad().Rest();
        pilot.Wait(1);
        // With the pad at rest he has to have let go by himself within the second. The climbing
        // wall is the exception, where he stays until he jumps off.
        EXPECT_TRUE(pilot.GetState() == State::WallClimbWait || GetLeftovers(pilot).empty()) << GetLeftovers(pilot);
        ExpectHimFree(pilot);
        // On the lawn, not at the height of what he held.
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
        pilot.Command("CheckHandles");
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_P(LettingGo, WhenHeIsTakenFromIt)
{
    // Each takes him away by another road, and none of them tells the thing beforehand.
    const std::pair<const char*, void (*)(Pilot&)> interruptions[] = {
        { "a pit", [](Pilot& pilot) { pilot.GetMover().ForceState(State::TeleportFall); } },
        { "a mission's new start", [](Pilot& pilot) { pilot.GetHero().RespawnAt({}, {}); } },
        { "a mission that freezes him", [](Pilot& pilot) { pilot.GetMover().SetState(State::Init); } },
        { "a message that takes him back", [](Pilot& pilot) { pilot.GetHero().SendMessage(MsgToCheckpoint, pilot.GetHero()); } },
        { "a reset", [](Pilot& pilot) { pilot.GetHero().SendMessage(MsgResetAgent, pilot.GetHero()); } },
        { "a reset of the level", [](Pilot& pilot) { pilot.GetHero().GetGame()->Reset(); } },
        { "another character", ReplaceHim },
        { "a cut-scene",
          [](Pilot& pilot) {
              pilot.GetMover().EnterCutScene();
              // A single frame between the two, so that the game has seen him inside the scene
              // before he leaves it.
              pilot.RunFrame();
              pilot.GetMover().LeaveCutScene();
          } },
    };
    Pilot pilot(Ground);
    // Loaded once for all interruptions, so the thing has to be fit for use again after each of
    // them.
    LoadSubLevel(pilot, PartId);
    for (const auto& [name, interrupt] : interruptions) {
        SCOPED_TRACE(name);
        Take(pilot);
        pilot.TakePicture(std::string("hold-") + GetParam().Name);
        // Noted beforehand, because he has let go by the time it is needed. It is a perch if he is
        // on one, otherwise the rope, and may be neither.
        const HandleTo<Node_K> held = pilot.GetMover().Perch.Point ? pilot.GetMover().Perch.Point.Node : pilot.GetMover().Rope.Node;

        interrupt(pilot);
        ExpectHimFree(pilot);

        const ActionHint* const hint = held ? ScriptMgr().ActionHints->FindHint(held) : nullptr;
        // Things without a hint pass. Where there is one, he must no longer be entered as using
        // it.
        EXPECT_FALSE(hint && hint->Readers[0].Used) << "it shows its button again";
        pilot.GetMover().TeleportAndHold({});
        pilot.Wait(2);  // for a ball to come back
    }
}

// ---- Nothing to hold -------------------------------------------------------------------------------------------------

namespace {

using enum State;

/// Nothing leads into the first row, and it does nothing. The others wait for a mission, an order, a key of an animation or the pad.
// clang-format off
constexpr State EndedFromOutside[] = {
    InvalidState, JumpRope, JumpBeamRun, JumpPointJump, SkidRun,
    Inactive, AttackThrow, Raft, FishingWait, StaticWait, StaticAction, SemaphoreCore, PushLiftCurrent, ShootTargetInit,
    ControlPanelWait, ControlPanelStrafLeft, ControlPanelStrafRight, ControlPanelActionLeft, ControlPanelActionRight,
};
// clang-format on

/// Sets each state in turn, and answers those in which the creature stays. The others must end on the ground.
std::vector<State> FindLastingStates(Pilot& pilot, CreaturesMove_G& creature)
{
    constexpr float patience = 2.5f;

    const Vec3f        home = creature.GetPosition();
    std::vector<State> lasting;
    for (int number = 0; number < static_cast<int>(State::Count); ++number) {
        // The way through the name also makes sure that each state can be found by it, as the
        // result is used unchecked.
        const State state = *CreaturesMove_G::FindStateByName(GetStateInfo(static_cast<State>(number)).Name);
        SCOPED_TRACE(testing::PrintToString(state));
        // Some states cost hearts. Filled up each time, they cannot add up to a death that belongs
        // to none of them.
        ScriptMgr().Life.Life = ScriptMgr().Life.MaxLife;
        creature.SetState(state);
        const float end = pilot.GetTime() + patience;
        // At least one frame runs before the question, so that the state has had a chance to act.
        do
            pilot.RunFrame();
        while (!(creature.GetState() == State::Wait && creature.IsLanded()) && pilot.GetTime() < end);

        // Wait is where the others are meant to end, so staying in it is no finding.
        if (creature.GetState() == state && state != State::Wait)
            lasting.push_back(state);
        else
            EXPECT_NEAR(creature.GetPosition().y, home.y, 0.05f);
        // A single bad component makes the length infinite or not a number, and that spreads into
        // the sum, so one question covers both vectors.
        EXPECT_TRUE(std::isfinite(creature.GetPosition().GetNorm() + creature.GetForward().GetNorm()));
        // Back to the same start for the next state, whatever this one has done to the creature.
        creature.ForceState(State::Wait);
        creature.TeleportAndHold(home);
        pilot.Wait(0.07f);
        EXPECT_EQ(GetLeftovers(pilot), "");
    }
    return lasting;
}

}  // namespace

TEST(AnyState, LeavesTheHeroWhole)
{
    Course course;
    PutLawn(course, 12);
    Pilot pilot(course, { .FramesPerSecond = 30 });

    // A subset and not equality: a state on the list may well end by itself, but none outside it
    // may last.
    EXPECT_THAT(FindLastingStates(pilot, pilot.GetMover()), testing::IsSubsetOf(EndedFromOutside));
    pilot.WalkTo({ 0, 0, 1 });
}

TEST(AnyState, LeavesAnAllyWhole)
{
    Course course;
    PutLawn(course, 12);
    PutDuck(course, { 0, 0, 2 }, 0, "FORCED;DONOTHING");
    Pilot pilot(course, { .FramesPerSecond = 30 });

    // The same round as for the hero, but with the duck, which has no pad behind it. The pilot
    // only lets the time pass.
    std::vector<State> lasting = FindLastingStates(pilot, AwaitCreature(pilot, "DUCK"));
    std::erase(lasting, State::Dash);  // only a player's pad ends it
    EXPECT_THAT(lasting, testing::IsSubsetOf(EndedFromOutside));
    pilot.WalkTo({ 0, 0, 1 });
}

TEST(AnyState, OfAFishermanIgnoresThePad)
{
    Course course;
    PutLawn(course);
    Pilot        pilot(course);
    std::mt19937 dice(1);

    pilot.GetMover().SetState(FishingWait);
    pilot.Fumble(3, dice);

    // The record must hold exactly these two, so not even one frame of walking or jumping slipped
    // in.
    EXPECT_THAT(pilot.GetStates(), testing::ElementsAre(Wait, FishingWait));
    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.001f);
}

TEST(AnyState, OfWaitingForASceneIsWalkedInto)
{
    Course course;
    PutLawn(course);
    Scene scene(course, "GREETING");
    // The scene puts him at z = 0.5, which is short of the place at z = 1 where it is set off.
    scene.Shot({ { 0, 0.6f, -1 }, {} }, { { 0, 0.6f, -1 }, {} }, 1).Place(scene.CastHero(), Ahead).Wait(1).Finish();
    PutErrand(course, { 0, 0, 1 }, Errand::Reach, { 0, 0, 4 }, { .Defines = "RTCSTART GREETING", .Text = -1 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    RunInto(pilot, K_ForwardAxis, WaitRtc);
    // Pulling back for half a second must neither end the state nor keep him from his place in the
    // scene.
    pilot.Steer(-K_ForwardAxis);
    pilot.Wait(0.5f);
    EXPECT_EQ(pilot.GetState(), WaitRtc);
    EXPECT_LT(pilot.GetDistanceTo(Ahead), 0.02f);
    // The stick is still pulled back, so he runs off as soon as the scene lets him go, without
    // another touch of the pad.
    pilot.WaitFor(State::Run);
}
