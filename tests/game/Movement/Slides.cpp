/*
 * Plays a hero down slides and over slippery and sticky ground, and checks his speed, his states
 * and whether he gets past what stands in the way. The slide tests share the Hillside course and
 * first call GlideTo, so that he is already gliding when keys or obstacles come into play. Keys
 * are then held, pulsed or left alone while the game runs on, and a wait that outlasts its limit
 * fails the test. The oil and treacle tests run him over a lawn instead.
 */
#include "Pieces/Slides.h"

#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Carriables.h"
#include "game/Pilot/Climbing.h"
#include "game/Playing.h"

namespace {

constexpr Vec3f Foot{ 0, -3, 10 };

/// He starts at the top of a straight slide.
struct Hillside : Course {
    explicit Hillside(Slope kind = Slope::Peat)
    {
        // The starting block ends where the slide begins, at z = 0.5 and height 0. From there it
        // falls 3 over 9.5 units, so it is at about -1.1 when z = 4, where the tests put their
        // obstacles.
        PutBlock(*this, { -1, -1, -1 }, { 1, 0, 0.5f });
        PutSlide(*this, { { 0, 0, 0.5f }, Foot }, 1.5f, kind);
        PutLawn(*this, 8, Foot);
    }
};

/// Units a second, after that long on the slide with the stick and the dash button held so.
float GetSpeedAfter(float seconds, float stick, bool dashes)
{
    // He is brought to z = 1.5 first, so that the time counts from when he already glides and not
    // from the walk to the edge.
    Hillside course;
    Pilot    pilot(course);
    GlideTo(pilot, { 0, 0, 1.5f });
    pilot.GetPad().SetStick(0, stick);
    pilot.GetPad().Hold(Key::Dash, dashes);
    pilot.Wait(seconds);
    return pilot.GetMover().Heading.GetNorm();
}

}  // namespace

TEST(Slide, CarriesHimDownAndSetsHimOnHisFeet)
{
    for (const float rate : { 30.0f, 144.0f }) {
        Hillside course;
        Pilot    pilot(course, { .FramesPerSecond = rate });

        GlideTo(pilot, Foot + K_ForwardAxis * 3);
        pilot.WaitFor(State::Wait, 2);

        EXPECT_THAT(pilot.GetStates(), PassesThrough(State::GlisMove, State::Wait));
        // Coming to rest must happen at the foot, not somewhere on the slope, and the way down
        // must not hurt him.
        EXPECT_GT(pilot.GetPosition().z, Foot.z - 0.1f);
        EXPECT_EQ(pilot.GetLifeLost(), 0);
    }
}

TEST(Slide, IsFasterWithTheDashAndSlowerWithTheBrake)
{
    // The other two are measured against this one, so retuning the slide doesn't break the test.
    // The floor of 1.5 keeps the ratios from comparing next to nothing.
    const float plain = GetSpeedAfter(2, 0, false);
    EXPECT_GT(plain, 1.5f);
    EXPECT_GT(GetSpeedAfter(2, 0, true), plain * 1.15f);
    EXPECT_LT(GetSpeedAfter(2, -1, false), plain * 0.7f);
}

TEST(Slide, IsSteeredAndJumpedOnUnlessItIsMoss)
{
    for (const Slope kind : { Slope::Peat, Slope::Moss }) {
        Hillside course(kind);
        Pilot    pilot(course);
        GlideTo(pilot, { 0, 0, 3 });

        // The stick is set on the pad itself, not as a direction of the world, and pushing it this
        // way takes him towards negative x.
        pilot.GetPad().SetStick(1, 0);
        pilot.Wait(0.5f);
        EXPECT_LT(pilot.GetPosition().x, -0.02f);
        pilot.Press(Key::Jump);
        // Moss leaves the jump unanswered and he glides on. Both kinds can be steered.
        EXPECT_EQ(pilot.GetState(), kind == Slope::Peat ? State::GlisJump : State::GlisMove);
        pilot.Steer({});
        pilot.WaitFor(State::GlisMove, 2);
    }
}

TEST(Slide, LetsWhomASceneTakesOutOfAJumpComeDown)
{
    Hillside course;
    Pilot    pilot(course);
    GlideTo(pilot, { 0, 0, 3 });
    pilot.Press(Key::Jump);
    // The scene begins while he is in the air, and no key follows. He still has to come down
    // within 2 seconds.
    ScriptMgr().IsCutSceneRunning = true;
    pilot.GetMover().EnterCutScene();
    pilot.Until(
        "land", [&] { return pilot.IsOnGround(); }, 2);
    ScriptMgr().IsCutSceneRunning = false;
}

TEST(Slide, BumpsHimIntoWhatStandsInTheWay)
{
    Hillside course;
    // It stands about 1.1 above the slide but is only 0.3 wide, so the way on leads round it.
    PutBlock(course, { -0.15f, -2, 4 }, { 0.15f, 0, 4.2f });
    Pilot pilot(course);

    GlideTo(pilot, { 0, 0, 2 });
    pilot.WaitFor(State::GlisMoveImpact, 3);
    pilot.WaitFor(State::GlisMove, 1.5f);
    pilot.Until(
        "get past it", [&] { return pilot.GetPosition().z > 5; }, 10,
        [&] {
            // He steers mostly sideways until he is 0.35 from the middle, then straight on. Until
            // then jump is held for the first half of each second, which gives a fresh press each
            // time.
            const bool isBeside = std::abs(pilot.GetPosition().x) > 0.35f;
            pilot.Steer(isBeside ? K_ForwardAxis : Vec3f{ 1, 0, 0.3f });
            pilot.GetPad().Hold(Key::Jump, !isBeside && std::fmod(pilot.GetTime(), 1.0f) < 0.5f);
        });
}

TEST(Slide, IsJumpedOnRightAfterABump)
{
    for (const float rate : { 30.0f, 144.0f }) {
        // Wherever in the bump the press comes, a jump of either kind must follow.
        for (const float pause : { 0.0f, 0.15f, 0.35f }) {
            Hillside course;
            PutBlock(course, { -0.75f, -2, 4 }, { 0.75f, -0.9f, 4.2f });
            Pilot pilot(course, { .FramesPerSecond = rate });
            GlideTo(pilot, { 0, 0, 2 });
            pilot.WaitFor(State::GlisMoveImpact, 3);
            pilot.Wait(pause);
            pilot.Press(Key::Jump, 0.1f);
            EXPECT_TRUE(pilot.WasIn(State::Jump) || pilot.WasIn(State::GlisJump)) << pause << " s after it, at " << rate;
        }
    }
}

TEST(Slide, CarriesHimOverALowStepAlsoWhenHeJumpsTooLate)
{
    // The slide is at about -1.105 where the step begins, so the step rises some 0.075 above it.
    // Even a jump 1.5 seconds late must leave him past 4.5 within another 1.5 seconds.
    constexpr float top = -1.03f, beyond = 4.5f, patience = 1.5f;

    for (const float rate : { 30.0f, 144.0f }) {
        for (const float late : { 0.0f, 0.3f, 0.8f, 1.5f }) {
            Hillside course;
            PutBlock(course, { -0.75f, -2, 4 }, { 0.75f, top, 4.1f });
            Pilot pilot(course, { .FramesPerSecond = rate });
            GlideTo(pilot, { 0, 0, 2 });
            pilot.GetPad().Rest();
            pilot.Until(
                "come to it", [&] { return pilot.GetPosition().z > 3.8f; }, 3);
            pilot.Wait(late);
            pilot.Press(Key::Jump, 0.1f);
            pilot.Until(
                "get over it", [&] { return pilot.GetPosition().z > beyond; }, patience);
        }
    }
}

TEST(Slide, IsSteeredAlsoByWhoLiesBeforeAWall)
{
    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        Hillside course;
        PutBlock(course, { -0.25f, -2, 4 }, { 0.25f, 0, 4.2f });
        Pilot pilot(course, { .FramesPerSecond = rate });

        GlideTo(pilot, { 0, 0, 2 });
        // Four seconds without a key leave him stuck before the block. After that the stick alone,
        // held sideways, has to bring him round it without a jump.
        pilot.Wait(4);
        EXPECT_LT(pilot.GetPosition().z, 4);
        pilot.Until(
            "get past it", [&] { return pilot.GetPosition().z > 5; }, 4,
            [&] {
                pilot.Steer({ 1, 0, 0 });
            });
    }
}

TEST(Oil, KeepsHimGoingThroughHisJumps)
{
    Course course;
    PutLawn(course);
    PutOil(course, { 0, 0, 3 }, 2);
    Pilot pilot(course);

    pilot.RunThrough({ 0, 0, 1.5f });
    // With the stick let go he must keep sliding, hence the check on his speed after 0.4 seconds.
    pilot.Steer({});
    pilot.Wait(0.4f);
    EXPECT_EQ(pilot.GetState(), State::SkidWait);
    EXPECT_GT(pilot.GetMover().Heading.z, 0.3f);

    pilot.Press(Key::Jump);
    pilot.WaitFor(State::SkidWait, 2);
    // The second press comes while he is still in the air from the first and makes it a double
    // jump. The press before these was a plain one, so both kinds are covered.
    pilot.Press(Key::Jump, 0.2f);
    pilot.Press(Key::Jump);
    pilot.WaitFor(State::SkidWait, 2);
    pilot.WalkTo({ 0, 0, 6 });

    EXPECT_THAT(pilot.GetStates(),
                PassesThrough(State::SkidJump, State::SkidWait, State::SkidJump, State::SkidDoubleJump, State::SkidWait, State::Run));
}

TEST(Treacle, SlowsHimAndHoldsHisFeet)
{
    Course course;
    PutLawn(course);
    PutTreacle(course, { 0, 0, 1 }, 0.5f);
    Pilot pilot(course);

    pilot.RunThrough({ 0, 0, 1 });
    // The speed is compared with the tuning value itself, so the test holds when that is changed.
    EXPECT_NEAR(pilot.GetMover().Heading.z, pilot.GetMover().GetParam(Tuning::StickySpeed), 0.01f);
    pilot.Steer({});
    pilot.WaitFor(State::StickyWait, 1);
    // The press must lead to StickyJumpTry while his feet stay on the ground.
    pilot.Press(Key::Jump, 0.3f);
    EXPECT_LT(pilot.GetPosition().y, 0.01f);
    pilot.WalkTo({ 0, 0, 2.2f });

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::StickyRun, State::StickyWait, State::StickyJumpTry, State::StickyRun, State::Run));
}

TEST(Treacle, GivesWhatLiesInItAlsoToWhoWadesOn)
{
    Course course;
    PutLawn(course);
    PutTreacle(course, { 0, 0, 1 }, 0.5f);
    PutCarriable(course, Carriable::Sack, { 0, 0, 1.2f });
    Pilot pilot(course);

    pilot.Until(
        "take it up", [&] { return pilot.GetMover().GetCarried(); }, 8,
        [&] {
            pilot.Steer(K_ForwardAxis);
            // The button is down for 0.1 of each 0.4 seconds and only while he wades, so that he
            // gets fresh presses without ever stopping to pick the sack up.
            pilot.GetPad().Hold(Key::Context, pilot.GetState() == State::StickyRun && std::fmod(pilot.GetTime(), 0.4f) < 0.1f);
        });
}
