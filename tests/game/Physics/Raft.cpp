/*
 * Plays the raft and its kin, the Book and V_RAFTM, on a small river, mostly through stick, pad
 * and keys as a player would. A test builds its river and adds rocks, whirlpools or bonuses first,
 * then starts a pilot on it, boards and paddles along the river's line. Places are given as a
 * distance along that line and an offset to one side. Several cases run at 30, 60 and 144 frames
 * per second, since steering and collisions must not depend on the rate. The last part rides whole
 * missions.
 */
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Physics/V_RaftMove.h"
#include "Pieces/Beck.h"
#include "Pieces/Bodies.h"
#include "Pieces/Rides.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Flow is the speed of the current, Jetty a distance along the line. LeftBank is a side: positive
// offsets lead to that bank and negative ones to the other.
constexpr float Flow = 0.45f, Jetty = 2, LeftBank = 1;

/// The hero begins on a jetty, beside the place of a raft.
struct River : Course {
    // Line has its initialiser in the class, so it is ready when this body runs.
    River()
    {
        PutBeck(*this, Line, Flow);
        PutJetty(*this, Line, Jetty, LeftBank);
        StartAt(Line.At(Jetty, 0.5f) + K_UpAxis * 0.15f, -K_Pi / 2);
    }

    // Runs straight along z for the first 8, where a test may read z as the distance along and x
    // as the offset. Beyond that it bends by 1.5 to one side and back.
    const BeckLine Line{ { { 0, 0, 0 }, { 0, 0, 4 }, { 0, 0, 8 }, { 1.5f, 0, 13 }, { 0, 0, 18 }, { 0, 0, 22 } } };
};

struct RaftRiver : River {
    RaftRiver() { PutRaft(*this, Line.At(Jetty)); }
};

// The name picks the craft; the Book and the raft for races are driven by the same kind of move.
const V_RaftMove& GetRaft(const Pilot& pilot, const std::string& name = "V_RAFT")
{
    return *GetAgent<V_RAFT>(pilot, name).GetRaftMove();
}

// Holds the stick for 3 s and answers the speed along z at the end, so it is negative when going
// upstream. It reads V_RAFT alone and means the river's way only where that runs along z.
float MeasureSpeed(Pilot& pilot, const Vec3f& stick)
{
    const float end = pilot.GetTime() + 3;
    pilot.Until(
        "go on", [&] { return pilot.GetTime() > end; }, 4, [&] { pilot.Steer(stick); });
    return GetRaft(pilot).Motion.Velocity.z;
}

TEST(Raft, CarriesHimFromJettyToJetty)
{
    RaftRiver river;
    PutJetty(river, river.Line, 16, -LeftBank).Named("LANDING");
    PutBoulder(river, river.Line.At(6, 0.6f));
    Pilot pilot(river);
    pilot.Wait(3);
    pilot.TakePicture("moored");
    // In 3 s the current would carry a loose raft about 1.35 away, so this shows that an empty one
    // stays moored.
    EXPECT_LT(Vec3f::Distance(pilot.Locate("V_RAFT"), river.Line.At(Jetty)), 0.06f);

    BoardRaft(pilot);
    PaddleTo(pilot, river.Line.At(5));
    pilot.TakePicture("paddling");
    EXPECT_TRUE(IsEffectOn(pilot.Find("V_RAFT"), "FX_RAFT")) << "its wake";
    EXPECT_NEAR(pilot.GetPosition().y, 0.02f, 0.02f);
    // The boulder at 6 lies beside the line, so the way down passes close to it before the landing
    // on the other bank.
    PaddleAlong(pilot, river.Line.GetWay(6, 16), [&] { return pilot.GetDistanceTo(river.Line.At(16)) < 0.4f; });
    LeaveRaftFor(pilot, "LANDING");

    EXPECT_NEAR(pilot.GetPosition().y, BeckLine::BankHeight, 0.03f);
    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Raft, State::RaftExitJump, State::Wait));
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    EXPECT_FALSE(GetRaft(pilot).HasRider());
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(Raft, DriftsWithTheCurrentAndIsPaddledWithItAndAgainstIt)
{
    RaftRiver river;
    Pilot     pilot(river);
    BoardRaft(pilot);
    // The result is dropped on purpose: these 3 s let the raft settle at the speed of the current
    // before drifting is measured.
    MeasureSpeed(pilot, {});
    const float drifting = MeasureSpeed(pilot, {});
    // Between 0.27 and 0.47: carried along, but not driven faster than the water.
    EXPECT_THAT(drifting, testing::AllOf(testing::Gt(0.6f * Flow), testing::Lt(1.05f * Flow)));
    EXPECT_GT(MeasureSpeed(pilot, K_ForwardAxis), drifting + 0.3f);
    // Also dropped, as the raft must first lose its way downstream and turn round.
    MeasureSpeed(pilot, { 0.1f, 0, -1 });
    EXPECT_LT(MeasureSpeed(pilot, -K_ForwardAxis), -0.3f);
}

// Compares the turn in 0.75 s with both keys held to the turn with the side key alone, and asks
// for at least 67 % of it. Each measurement has a river of its own.
TEST(Raft, AKeyAheadAndOneAsideTurnItNearlyAsHardAsTheOneAlone)
{
    constexpr float nearly = 0.67f, straight = 1, turning = 0.75f;

    const auto measureTurn = [](bool goesAhead) {
        RaftRiver river;
        Pilot     pilot(river);
        BoardRaft(pilot);
        // Both runs go ahead for a second first, so they begin to turn at the same speed.
        HoldKey(SDL_SCANCODE_W, true);
        pilot.Wait(straight);
        const Vec3f before = pilot.GetMover().GetForwardXZ();
        HoldKey(SDL_SCANCODE_W, goesAhead);
        HoldKey(SDL_SCANCODE_A, true);
        pilot.Wait(turning);
        // The keys belong to no pilot, so they are let go, and a frame is run, before the next one
        // starts.
        HoldKey(SDL_SCANCODE_W, false);
        HoldKey(SDL_SCANCODE_A, false);
        pilot.RunFrame();
        return K_AngleBetween(before, pilot.GetMover().GetForwardXZ());
    };
    EXPECT_GT(measureTurn(true), nearly * measureTurn(false));
}

// Half a second or so of diagonal stick must already shift the raft by a quarter of a metre, at
// any of the three rates.
TEST(Raft, GoesAsideAsSoonAsHeSteersThere)
{
    constexpr float soon = 0.6f, aside = 0.25f;

    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        RaftRiver river;
        Pilot     pilot(river, { .FramesPerSecond = rate });
        BoardRaft(pilot);
        PaddleTo(pilot, river.Line.At(4));
        const float before = pilot.GetPosition().x;
        pilot.GetPad().SetStick(1, 1);
        pilot.Wait(soon);
        EXPECT_GT(std::abs(pilot.GetPosition().x - before), aside) << "at " << rate;
    }
}

// A short tap must shift the raft by at least 0.1 and then leave it on a line parallel to the
// river's. This is tried with both keys, paddling and adrift.
TEST(Raft, ATapMovesItAsideAndThenItKeepsItsLineAlsoInABend)
{
    constexpr float tap = 0.2f, settles = 0.4f, goesOn = 3, halfItsWidth = 0.1f, drift = 0.1f;

    // Gives the offset from the river's line, positive towards the left bank, because x alone
    // would mislead in the bend. It walks along in steps of 0.01 while the place gets nearer and
    // stops at the first nearest point, then measures across the line.
    const auto getAside = [](const River& river, const Vec3f& place) {
        const auto distance = [&](float along) { return Vec3f::Distance(river.Line.At(along), place); };
        float      along    = 0;
        while (distance(along + 0.01f) < distance(along))
            along += 0.01f;
        return (place - river.Line.At(along)).DotProduct(river.Line.At(along, 1) - river.Line.At(along));
    };
    for (const bool goesAhead : { true, false }) {
        for (const SDL_Scancode key : { SDL_SCANCODE_A, SDL_SCANCODE_D }) {
            SCOPED_TRACE(testing::Message() << key << (goesAhead ? " ahead" : " adrift"));
            RaftRiver river;
            Pilot     pilot(river);
            BoardRaft(pilot);
            PaddleTo(pilot, river.Line.At(6));
            HoldKey(SDL_SCANCODE_W, goesAhead);
            pilot.Wait(settles);
            const float before = getAside(river, pilot.GetPosition());
            PressKey(pilot, key, tap);
            pilot.Wait(settles - tap);
            const float after = getAside(river, pilot.GetPosition());
            // The A key must lead to the positive side and D to the negative; the factor makes
            // both read as a gain.
            EXPECT_GT((after - before) * (key == SDL_SCANCODE_A ? 1 : -1), halfItsWidth);
            pilot.Wait(goesOn);
            // Three seconds later the offset may differ by 0.1 at most, so the tap neither goes on
            // pushing nor is undone.
            EXPECT_NEAR(getAside(river, pilot.GetPosition()), after, drift);
            HoldKey(SDL_SCANCODE_W, false);
            pilot.RunFrame();
        }
    }
}

// Demands a turn of 0.2 radians within 0.2 s, and after 1.6 s of turning a return to within 0.2 of
// the old heading in at most 1.2 s.
TEST(Raft, TurnsAsSoonAsHeSteersAndBackAsSoonAsHeSteersBack)
{
    constexpr float atOnce = 0.2f, seen = 0.2f, turning = 1.6f, back = 1.2f;

    for (const auto& [rate, raft] :
         { std::pair{ 30.0f, "V_Book" }, { 60, "V_Book" }, { 144, "V_Book" }, { 30, "V_RAFT" }, { 144, "V_RAFT" } }) {
        SCOPED_TRACE(std::string(raft) + " at " + std::to_string(rate));
        River river;
        (raft == std::string("V_Book") ? PutBook : PutRaft)(river, river.Line.At(Jetty), 0);
        Pilot pilot(river, { .FramesPerSecond = rate });
        BoardRaft(pilot, raft);
        PaddleTo(pilot, river.Line.At(4));
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1);
        // The heading is taken after a second of going straight ahead, so that an earlier turn
        // isn't counted.
        const Vec3f way     = pilot.GetMover().GetForwardXZ();
        const auto  getTurn = [&] { return K_AngleBetween(way, pilot.GetMover().GetForwardXZ()); };
        pilot.GetPad().SetStick(1, 0);
        pilot.Wait(atOnce);
        EXPECT_GT(getTurn(), seen);
        pilot.Wait(turning - atOnce);
        pilot.GetPad().SetStick(-1, 0);
        pilot.Until(
            "be back on his way", [&] { return getTurn() < seen; }, back);
    }
}

TEST(Raft, IsFasterInWhiteWaterAndAGreenArrowFliesToWhoPassesBesideIt)
{
    constexpr float beside = 0.4f, faster = 0.3f;

    RaftRiver river;
    PutWhiteWater(river, river.Line, 5, 9, [](float) { return 0.0f; });
    // Lies 0.4 off the line that he follows afterwards, so it can only be gone if it came to him.
    PutRaftBonus(river, river.Line.At(12, beside), RaftBonus::Speed);
    Pilot      pilot(river);
    // Measures while still under way, directly on arrival, so the speed is that at the place asked
    // for.
    const auto getSpeedAt = [&](float along) {
        PaddleTo(pilot, river.Line.At(along));
        return GetRaft(pilot).Motion.Velocity.GetNormXZ();
    };
    BoardRaft(pilot);
    const float usual = getSpeedAt(4.5f);
    EXPECT_GT(getSpeedAt(7.5f), usual + faster);
    PaddleTo(pilot, river.Line.At(13));
    EXPECT_FALSE(IsThere(pilot, "IT_SPEEDRAFT"));
}

// Two presses of the jump key a quarter of a second apart make a double jump, and the raft must be
// under him again when he comes down. The strike afterwards shows that he is fully back in control
// of it.
TEST(Raft, TakesHimBackAfterAJumpOnOpenWater)
{
    RaftRiver river;
    Pilot     pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, river.Line.At(5));
    pilot.Forget();

    pilot.Press(Key::Jump);
    pilot.Wait(0.25f);
    pilot.Press(Key::Jump);
    pilot.WaitFor(State::Raft);
    pilot.Wait(0.3f);
    pilot.Press(Key::Fight);
    pilot.Wait(0.1f);
    pilot.TakePicture("strike");
    pilot.Wait(1);
    EXPECT_THAT(pilot.GetStates(),
                PassesThrough(State::RaftExitJump, State::RaftExitDoubleJump, State::Raft, State::RaftFrappe, State::Raft));
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

// He is set 0.6 before the rock and in the middle of the stream, the worst place to get round it.
// Drifting the remaining 0.8 takes 1.8 s at the speed of the current, so 4 s leave room for
// sliding along the rock but not for being stuck.
TEST(Raft, TheCurrentCarriesItRoundARockThatItMeetsHeadOn)
{
    constexpr float rock = 7, patience = 4;

    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        for (const Vec3f& stick : { Vec3f{}, K_ForwardAxis }) {
            SCOPED_TRACE(testing::Message() << stick.z << " at " << rate);
            RaftRiver river;
            PutBoulder(river, river.Line.At(rock));
            Pilot pilot(river, { .FramesPerSecond = rate });
            BoardRaft(pilot);
            PaddleTo(pilot, river.Line.At(rock - 0.6f), false, 0.1f);
            pilot.Until(
                "pass the rock", [&] { return pilot.GetPosition().z > rock + 0.2f; }, patience, [&] { pilot.Steer(stick); });
        }
    }
}

TEST(Raft, ARockThatItRunsIntoMakesHimStagger)
{
    constexpr float rock = 7, atOnce = 0.6f;

    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        RaftRiver river;
        PutBoulder(river, river.Line.At(rock));
        Pilot pilot(river, { .FramesPerSecond = rate });
        BoardRaft(pilot);
        // Relies on the enumerators from RaftPushBehind to RaftPushFront standing next to each
        // other, with the other pushes between them.
        const auto staggers = [&] {
            return pilot.GetMover().AnimId >= Anim::RaftPushBehind && pilot.GetMover().AnimId <= Anim::RaftPushFront;
        };
        // The target lies beyond the rock, so he paddles straight into it.
        PaddleAlong(pilot, { river.Line.At(rock + 1) }, staggers);
        pilot.Until(
            "sit still again", [&] { return !staggers(); }, atOnce);
    }
}

// The raft begins 0.06 off the middle on the side away from where he steers, so it touches the
// rock on the wrong half. The steering must win over the push of the contact.
TEST(Raft, PassesARockOnTheSideToWhichHeSteersAlsoIfItMeetsTheOther)
{
    constexpr float rock = 7, patience = 4;

    for (const float side : { -1.0f, 1.0f }) {
        RaftRiver river;
        PutBoulder(river, river.Line.At(rock));
        Pilot pilot(river);
        BoardRaft(pilot);
        PaddleTo(pilot, river.Line.At(rock - 0.7f, -0.06f * side), false, 0.1f);
        pilot.Until(
            "pass the rock", [&] { return pilot.GetPosition().z > rock + 0.2f; }, patience,
            [&] {
                pilot.Steer(FlatDirection({ side, 0, 1 }));
            });
        EXPECT_GT(pilot.GetPosition().x * side, 0);
    }
}

// Goes down the river and runs against the left and right bank in turn, five times, then steers
// straight back.
TEST(Raft, WhoSteersAwayFromABankIsClearOfItAtOnce)
{
    constexpr float against = 1.5f, clear = 0.25f, atOnce = 1;

    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        RaftRiver river;
        Pilot     pilot(river, { .FramesPerSecond = rate });
        BoardRaft(pilot);
        for (const auto& [along, side] : { Vec2f{ 5, 1 }, { 8, -1 }, { 11, 1 }, { 14, -1 }, { 17, 1 } }) {
            SCOPED_TRACE(testing::Message() << "at " << along << ", " << rate);
            // The direction to the bank at this very place, since in the bend it is not simply x.
            const Vec3f way = FlatDirection(river.Line.At(along, side) - river.Line.At(along));
            PaddleTo(pilot, river.Line.At(along - 0.5f, 0.6f * side));
            // The end is worked out once, when the lambda is made; inside its body it would move
            // on with the clock and never be reached.
            pilot.Until(
                "run against the bank", [&, end = pilot.GetTime() + against] { return pilot.GetTime() > end; }, 2 * against,
                [&] { pilot.Steer(way); });
            // Likewise remembers where he was at the bank. Only the way straight off it counts, so
            // being carried along by the current doesn't pass for coming clear.
            pilot.Until(
                "come off it", [&, bank = pilot.GetPosition()] { return (bank - pilot.GetPosition()).DotProduct(way) > clear; }, atOnce,
                [&] { pilot.Steer(-way); });
        }
    }
}

// Ordinary steering ahead for 3 s must leave him within 0.7 of the middle; only hard paddling gets
// him out. The hint on the screen must show while he is held and go when he is free.
TEST(Raft, AWhirlpoolKeepsItUntilHePaddlesHard)
{
    RaftRiver river;
    PutWhirlpool(river, river.Line.At(5));
    Pilot pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, "WHIRLPOOL", false, 0.9f);
    pilot.TakePicture("whirlpool");
    pilot.Wait(4);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("to paddle out"));
    MeasureSpeed(pilot, K_ForwardAxis);
    EXPECT_LT(pilot.GetDistanceTo("WHIRLPOOL"), 0.7f);

    PaddleTo(pilot, river.Line.At(8), true);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "") << "nothing holds him here";
}

// He passes on the far side and then crosses over to the whirlpool's own side, half a metre past
// it. That near it could still seize him if it didn't heed which way he has gone.
TEST(Raft, AWhirlpoolDoesNotPullBackWhoIsPastIt)
{
    constexpr float whirl = 5, beside = 0.5f;

    RaftRiver river;
    PutWhirlpool(river, river.Line.At(whirl, beside));
    Pilot pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, river.Line.At(whirl + 0.4f, -beside), false, 0.1f);
    PaddleTo(pilot, river.Line.At(whirl + 0.5f, beside), false, 0.2f);
    EXPECT_FALSE(GetRaft(pilot).IsInWhirlpool());
}

// No stick is used here: the key is down for 0.12 s of each quarter of a second, which makes four
// strokes a second.
TEST(Raft, ThePaddleAloneDrivesItOutOfAWhirlpool)
{
    RaftRiver river;
    PutWhirlpool(river, river.Line.At(5));
    Pilot pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, "WHIRLPOOL", false, 0.9f);
    pilot.Wait(2);

    pilot.Until(
        "get free", [&] { return pilot.GetDistanceTo("WHIRLPOOL") > 1.8f; }, 10,
        [&] { pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), 0.25f) < 0.12f); });
}

// The bonus comes first and the bladder after it, and at the end he must still be riding and
// steering as usual.
TEST(Raft, IsSpunByABladderAndSteeredAmissByABonus)
{
    RaftRiver river;
    PutRaftBonus(river, river.Line.At(4), RaftBonus::WrongWay);
    PutBladder(river, river.Line.At(8));
    Pilot pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, "IT_INVERTRAFT", false, 0.12f);
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(1);
    // The stick points ahead while the raft is steered backwards.
    EXPECT_LT(GetRaft(pilot).GetSteer().z, -0.5f);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::HasSubstr("press the other way"));
    pilot.Steer({});
    pilot.Wait(2);

    PaddleTo(pilot, "IT_BLADDER", false, 0.7f);
    pilot.TakePicture("bladder");
    // Waits for the animation of the blast, which shows that the bladder went off and wasn't
    // merely passed.
    PaddleAlong(
        pilot, { pilot.Locate("IT_BLADDER") }, [&] { return pilot.GetMover().AnimId == Anim::RaftBlast; }, false);
    EXPECT_FALSE(IsThere(pilot, "IT_BLADDER"));
    pilot.Wait(2);
    PaddleTo(pilot, river.Line.At(11));
    EXPECT_EQ(pilot.GetState(), State::Raft);
}

// The raft's end lies at 5 and the target at 7, so he can't get there on it. Losing life is the
// sign that he has fallen in.
TEST(Raft, WhenItIsGoneHeFallsIntoTheWater)
{
    RaftRiver river;
    PutRaftEnd(river, river.Line, 5);
    Pilot pilot(river);
    BoardRaft(pilot);
    PaddleAlong(pilot, { river.Line.At(7) }, [&] { return !IsThere(pilot, "V_RAFT"); });
    pilot.Until("get wet", [&] { return pilot.GetLifeLost() > 0; });
}

// Removes the agent directly while he sits on it, so the rider must cope with a raft that goes
// without any warning.
TEST(Raft, MayLeaveTheGameUnderHim)
{
    RaftRiver river;
    Pilot     pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, river.Line.At(4));

    V_RAFT& raft = GetAgent<V_RAFT>(pilot, "V_RAFT");
    raft.GetGame()->RemoveAgent(&raft);  // as its sub-level does when it goes
    pilot.Command("CheckHandles");
    pilot.Until("get wet", [&] { return pilot.GetLifeLost() > 0; });
    // The list of rafts must have dropped it too.
    EXPECT_TRUE(V_RAFT::GetAll().IsEmpty());
}

// Random input for a good while among a rock and a whirlpool, with the raft's height checked as it
// goes. The seed is fixed, so a failure can be played again.
TEST(Raft, RandomHandsNeitherSinkItNorRunItAground)
{
    RaftRiver river;
    PutBoulder(river, river.Line.At(5, 0.3f));
    PutWhirlpool(river, river.Line.At(8));
    Pilot        pilot(river);
    std::mt19937 dice(3);
    BoardRaft(pilot);
    pilot.Fumble(40, dice, [&] { ASSERT_NEAR(pilot.Locate("V_RAFT").y, 0, 0.15f); });
}

TEST(Raft, OneForRacesWaitsDriftsAndIsPaddledAsTheOthersAre)
{
    constexpr Vec3f min{ -0.15f, -0.06f, -0.23f }, max{ 0.15f, 0, 0.23f };

    River river;
    // The box has its top at 0, so the place of the raft is its deck. At a density of 450 a little
    // under half of its 0.06 floats below the water.
    river.AddProp("V_RAFTM", Shape().Use("PLANKS").Box(min, max),
                  { .Spheres = { { "COLLECT", { 0, 0, 0, 0.1f }, 0 } }, .Boxes = { { { min, max } } }, .Defines = "MASSEVOLUMIQUE 450" });
    river.Put("V_RAFTM", river.Line.At(Jetty) + K_UpAxis * 0.02f);
    Pilot pilot(river);
    pilot.Wait(2);
    EXPECT_LT(pilot.GetDistanceTo("V_RAFTM"), 0.6f);

    BoardRaft(pilot, "V_RAFTM");
    pilot.Wait(3);
    // Nothing steers in these 3 s, so he must have got this far by the current alone, which could
    // carry him some 1.35.
    EXPECT_GT(pilot.GetPosition().z, Jetty + Flow);
    PaddleTo(pilot, river.Line.At(7), true);
    EXPECT_NEAR(pilot.GetPosition().y, 0.02f, 0.02f);
}

// The target is twice as far aside as the bank, so the Book can't help hitting it. A second later
// it must be at least 0.1 back towards the middle.
TEST(Raft, TheBookBouncesOffTheBank)
{
    River river;
    PutBook(river, river.Line.At(Jetty));
    Pilot pilot(river);
    BoardRaft(pilot, "V_Book");
    PaddleTo(pilot, river.Line.At(4));
    pilot.TakePicture("book");

    const auto isJolted = [&] { return pilot.GetMover().AnimId >= Anim::BookPushBehind && pilot.GetMover().AnimId <= Anim::BookPushFront; };
    PaddleAlong(pilot, { river.Line.At(6, -2) }, isJolted, false);
    const float atBank = pilot.GetPosition().x;
    pilot.Wait(1);
    EXPECT_GT(pilot.GetPosition().x, atBank + 0.1f);
}

// Unlike the raft, the Book isn't turned upstream by the bonus: steering ahead it goes on facing
// down the river, and only left and right are exchanged.
TEST(Raft, TheBookKeepsToTheCurrentWhenItIsSteeredAmissAndItsSidesAreReversed)
{
    constexpr float smallTurn = 0.5f;

    River river;
    PutBook(river, river.Line.At(Jetty));
    PutRaftBonus(river, river.Line.At(4), RaftBonus::WrongWay);
    Pilot pilot(river);
    BoardRaft(pilot, "V_Book");
    PaddleTo(pilot, "IT_INVERTRAFT", false, 0.12f);
    const float caught = pilot.GetPosition().z;
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(2);
    EXPECT_LT(K_AngleBetween(pilot.GetMover().GetForwardXZ(), K_ForwardAxis), smallTurn);
    // Being driven along at half the current's speed for the 2 s is already enough.
    EXPECT_GT(pilot.GetPosition().z, caught + Flow);
    pilot.Steer(K_SideAxis);
    pilot.Wait(0.7f);
    EXPECT_LT(GetRaft(pilot, "V_Book").GetSteer().x, -0.3f);
}

// Holds the stick ahead while the view swings round. The view must turn by more than half a radian
// and the steering by less than 0.2, so the stick can't be read relative to the camera here.
TEST(Raft, WhoTurnsTheViewOnItOnlyLooksRound)
{
    constexpr float aside = 0.5f, straight = 0.2f;  // radians

    RaftRiver river;
    Pilot     pilot(river);
    BoardRaft(pilot);
    PaddleTo(pilot, river.Line.At(4));
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(0.5f);
    pilot.GetPad().SetCameraStick(1, 0);
    pilot.Wait(0.7f);
    pilot.GetPad().SetCameraStick(0, 0);
    EXPECT_GT(K_AngleBetween(FlatDirection(pilot.GetPosition() - pilot.GetEye()), K_ForwardAxis), aside);
    EXPECT_LT(K_AngleBetween(GetRaft(pilot).GetSteer(), K_ForwardAxis), straight);
}

// ---- Missions ------------------------------------------------------------------------------------------------------

struct RideRiver : RaftRiver {
    RideRiver() { PutRaftRide(*this, Line.OnBank(Jetty, LeftBank), Way, { .Time = -5 }); }

    // Initialised after the base, whose Line it needs, and before the constructor's body, which
    // hands it to the ride.
    const std::vector<Vec3f> Way = Line.GetWay(Jetty, 20);
};

// Plays the same mission twice. First he paddles back to 1, upstream of the jetty, until it is
// lost; then he returns, boards again by way of the mission and follows its way to the end.
TEST(RaftRide, IsLostByLingeringAndWonByPaddling)
{
    RideRiver river;
    Pilot     pilot(river);
    BeginMission(pilot, "MISSION_RAFT1");
    EXPECT_EQ(pilot.GetState(), State::Raft);
    PaddleAlong(
        pilot, { river.Line.At(1) }, [] { return CountPrinted("Mission Failure") > 0; }, false);
    AnswerDialog(pilot, TextId::MissionFailed, TextId::LeaveForNow);
    WaitForControl(pilot);
    EXPECT_FALSE(GetRecord("MISSION_RAFT1").IsWon());

    PaddleTo(pilot, river.Line.At(Jetty), true);
    LeaveRaftFor(pilot, "JETTY");
    BeginMission(pilot, "MISSION_RAFT1");
    PaddleAlong(pilot, river.Way, [&] { return GetRecord("MISSION_RAFT1").IsWon(); });
    // Still the one failure of the first attempt, so the second was won without another.
    EXPECT_EQ(CountPrinted("Mission Failure"), 1);
}

TEST(RaftRide, TheDreamBeginsOnTheBookAndIsWonAtItsEnd)
{
    River                    river;
    const std::vector<Vec3f> way = river.Line.GetWay(Jetty, 12);
    PutBook(river, way[0]);
    const Spot      dream = PutDream(river, way);
    constexpr Vec3f aside{ 1.2f, 0, 0 };
    // One sheep stands 1.2 beside the way and the other right on it, so just one of the two can be
    // counted.
    for (const Vec3f& leap : { way[way.size() / 3] + aside, way[way.size() / 2] })
        dream.Mark("SHEEP", leap);
    Pilot pilot(river);
    BeginMission(pilot, "MISSION_DREAM1");
    EXPECT_TRUE(GetRaft(pilot, "V_Book").HasRider());

    std::string counted;
    PaddleAlong(pilot, way, [&] {
        // The tally can be read only while such a mission runs, so its text is copied in each
        // frame and the last one outlives the win.
        if (const MissionTemplate_G* const mission = MissionManager_G::Get().FindCountedMission())
            counted = mission->GetTally()->GetText();
        return GetRecord("MISSION_DREAM1").IsWon();
    });
    EXPECT_EQ(counted, "1/2") << "sheep that he has passed right below";
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(RaftRide, TheDreamKnowsWhereItLeads)
{
    River                    river;
    const std::vector<Vec3f> way = river.Line.GetWay(Jetty, 12);
    PutBook(river, way[0]);
    PutDream(river, way).Define("DESTINATIONLEVEL NO P_PAKO DOCK");
    Pilot pilot(river);
    BeginMission(pilot, "MISSION_DREAM1");
    MissionDestination next;
    ASSERT_TRUE(MissionManager_G::Get().GetChangeLevel(next));
    // The start point comes back with an underscore in front: DOCK is defined and _DOCK is read.
    EXPECT_EQ(next.Level + " " + next.Character + " " + next.StartPoint, "NO P_PAKO _DOCK");
}

// The Book ends at 6, before the goal at 12, so the first attempt must fail in the water. The
// second count of plays shows that the dream began again by itself.
TEST(RaftRide, TheDreamIsLostInTheWaterAndBeginsOnTheBookAgain)
{
    River river;
    PutBook(river, river.Line.At(Jetty));
    PutRaftEnd(river, river.Line, 6);
    PutDream(river, river.Line.GetWay(Jetty, 12));
    Pilot pilot(river);
    BeginMission(pilot, "MISSION_DREAM1");

    PaddleAlong(pilot, { river.Line.At(8) }, [&] { return !IsThere(pilot, "V_Book"); });
    pilot.Until(
        "begin again", [&] { return GetRecord("MISSION_DREAM1").PlayCount == 2; }, 20);
    WaitForControl(pilot);
    // Stays short of the place where the Book would vanish once more, and shows that the new one
    // can be ridden.
    PaddleTo(pilot, river.Line.At(4));
    EXPECT_EQ(pilot.GetState(), State::Raft);
    EXPECT_FALSE(GetRecord("MISSION_DREAM1").IsWon());
    EXPECT_TRUE(IsThere(pilot, "V_Book"));
}

}  // namespace
