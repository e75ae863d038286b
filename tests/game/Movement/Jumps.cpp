/*
 * Measures the hero's leaps and dashes, driven by key presses, and compares them with the tuning
 * values read from the hero himself, so a new tuning needs no change here. Measure waits for a
 * leap to begin and follows it down again; Dash holds the key and leaves it held, so its callers
 * decide when it ends. The tests on the Jumps fixture run at several frame rates, since its
 * parameter is the number of frames a second. Where an action could be mistaken for an earlier one
 * of the same kind, the time spent in the state tells them apart.
 */
#include "Movement/CreaturesMove_G.h"
#include "game/Movement/Pushing.h"

namespace {

struct Flight {
    float Height = 0, Length = 0;
};

/// From the frame in which the state begins until he is back at the height of that moment.
Flight Measure(Pilot& pilot, State jump)
{
    // Stands if the leap is already on. Otherwise the wait below moves it along with him until the
    // state begins.
    Vec3f start = pilot.GetPosition();
    pilot.Until(
        "jump", [&] { return pilot.GetState() == jump; }, 2, [&] { start = pilot.GetPosition(); });
    Flight flight;
    // The height has to be above 0 first. On the first frames he is still level with the start,
    // and the leap would count as over before it has begun.
    pilot.Until(
        "come down", [&] { return flight.Height > 0 && pilot.GetPosition().y < start.y + 0.002f; }, 2,
        [&] { flight.Height = std::max(flight.Height, pilot.GetPosition().y - start.y); });
    flight.Length = pilot.GetDistanceTo(start);
    return flight;
}

void Dash(Pilot& pilot, const Vec3f& way, float seconds)
{
    // The key stays down after this returns, so that a jump can follow straight out of the dash.
    pilot.Hold(Key::Dash);
    Push(pilot, way, seconds);
}

class Jumps : public testing::TestWithParam<float> {};

}  // namespace

TEST_P(Jumps, AreAsHighAndAsLongAsTheirTuningSays)
{
    Course course;
    PutLawn(course, 12);
    Pilot      pilot(course, { .FramesPerSecond = GetParam() });
    const auto expect = [&](State jump, Tuning height, Tuning length, Tuning speed) {
        SCOPED_TRACE(testing::PrintToString(jump));
        const Flight           flight = Measure(pilot, jump);
        const CreaturesMove_G& hero   = pilot.GetMover();
        // The height does not depend much on the frame, so the margin is narrow. The length may be
        // off by the way he makes in one frame: at a speed of 3 and 30 frames a second that is 0.1
        // on top of the 0.01.
        EXPECT_NEAR(flight.Height, hero.GetParam(height), 0.004f);
        EXPECT_NEAR(flight.Length, hero.GetParam(length), 0.01f + hero.GetParam(speed) * pilot.GetStep());  // he lands within a frame
        pilot.Release(Key::Jump);
        // Time to land and to be at a full run again, as the next leap needs it.
        pilot.Wait(0.8f);
    };
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(0.8f);

    pilot.Hold(Key::Jump);
    expect(State::Jump, Tuning::JumpHeight, Tuning::JumpLength, Tuning::JumpSpeed);
    // A tap, a release and a second press make the double jump. It begins in mid-air, and Measure
    // follows it back to that height, not down to the ground.
    pilot.Press(Key::Jump, 0.1f);
    pilot.Hold(Key::Jump);
    expect(State::DoubleJump, Tuning::DoubleJumpHeight, Tuning::DoubleJumpLength, Tuning::DoubleJumpSpeed);
    Dash(pilot, K_ForwardAxis, 0.8f);
    pilot.Hold(Key::Jump);
    expect(State::DashJump, Tuning::DashJumpHeight, Tuning::DashJumpLength, Tuning::DashJumpSpeed);
}

INSTANTIATE_TEST_SUITE_P(AtFramesASecond, Jumps, testing::Values(30.0f, 60.0f, 144.0f, 240.0f));

TEST(Jump, HasNoThirdLeapAndStopsAtACeiling)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { -1, 0.35f, 1 }, { 1, 0.5f, 3 });
    Pilot pilot(course);

    // Five presses, but the record must show just one jump and one double jump before he is back
    // at rest.
    for (int presses = 0; presses < 5; ++presses)
        pilot.Press(Key::Jump, 0.12f);
    pilot.WaitFor(State::Wait);
    EXPECT_THAT(pilot.GetStates(), testing::ElementsAre(State::Wait, State::Jump, State::DoubleJump, State::Wait));

    pilot.WalkTo({ 0, 0, 2 });
    pilot.Hold(Key::Jump);
    // His feet are measured but his head meets the ceiling, so the rise has to end well below
    // 0.35: the bound is 0.19.
    EXPECT_LT(Measure(pilot, State::Jump).Height, 0.35f - 0.16f);
}

TEST(Jump, WithoutTuningGoesNowhereAndEnds)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    // The values stay in force from round to round. By the third all three are zero, and the last
    // makes one of them negative.
    for (const char* value : { "10003 0", "10002 0", "10001 0", "10001 -1" }) {
        pilot.Command(std::string("PutParameter ") + value);
        // Even so the leap must come to an end. A height or a speed of nothing must not leave him
        // hanging in the state.
        pilot.Press(Key::Jump);
        pilot.WaitFor(State::Wait, 3);
        EXPECT_LT(pilot.GetPosition().GetNorm(), 0.01f) << value;
    }
}

TEST_P(Jumps, FreeWhoIsWedged)
{
    // The far side of the crack is once as high as the near one and once a wall far above him.
    for (const float beyond : { 0.28f, 1.5f }) {
        SCOPED_TRACE(beyond);
        Course course;
        PutLawn(course);
        PutBlock(course, { -1, 0, 0.5f }, { 1, 0.28f, 1 });
        // The first block ends at z = 1, so the crack is 0.12 wide, with its middle at 1.06, where
        // he is sent below.
        PutBlock(course, { -1, 0, 1.12f }, { 1, beyond, 1.6f });  // the crack is narrower than he is
        Pilot pilot(course, { .FramesPerSecond = GetParam() });

        pilot.WalkTo({ 0, 0, 0.3f });
        pilot.JumpTo({ 0, 0, 0.8f });
        pilot.WalkTo({ 0, 0, 1.06f }, 0.02f);
        pilot.WaitFor(State::DegagJump, 3);
        pilot.Until(
            "stand", [&] { return pilot.GetState() == State::Wait && pilot.IsOnGround(); }, 10);
        // He has to end on top of a block and not at the bottom of the crack. Beside the tall wall
        // only the near block has this height.
        EXPECT_NEAR(pilot.GetPosition().y, 0.28f, 0.01f);
    }
}

TEST(Dash, IsFasterTurnsAboutAndEndsWithItsButton)
{
    Course course;
    PutLawn(course);
    Pilot                  pilot(course);
    const CreaturesMove_G& hero = pilot.GetMover();

    Dash(pilot, K_ForwardAxis, 1);
    // The length of the heading tells how fast he wants to go, and a dash raises it to DashFactor.
    EXPECT_NEAR(hero.Heading.z, hero.GetParam(Tuning::DashFactor), 0.02f);
    // The key is held throughout, so the about-turn is part of the dash. It takes time, hence the
    // longer push and the wider margin below.
    Dash(pilot, -K_ForwardAxis, 1.2f);
    EXPECT_NEAR(hero.Heading.z, -hero.GetParam(Tuning::DashFactor), 0.1f);
    pilot.Release(Key::Dash);
    pilot.Wait(0.15f);

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Dash, State::DashUTurnStart, State::DashUTurnEnd, State::Dash));
    EXPECT_FALSE(hero.IsDashing());
}

TEST_P(Jumps, AndBlowsThatAreAskedForAMomentTooEarlyComeAsSoonAsHeCan)
{
    const auto dash   = [](Pilot& pilot) { Dash(pilot, K_ForwardAxis, 0.5f); };
    const auto strike = [](Pilot& pilot) {
        pilot.Press(Key::Context);
        pilot.Wait(0.15f);
    };
    const auto jump = [](Pilot& pilot) {
        pilot.Press(Key::Jump);
        // Falling and less than 0.05 above the ground: a press here is meant for the next jump
        // from the ground, not for a double jump.
        pilot.Until("come down", [&] { return pilot.GetMover().Velocity.y < 0 && pilot.GetPosition().y < 0.05f; });
    };
    const auto land = [](Pilot& pilot) {
        pilot.Press(Key::Jump);
        // Already on the ground while the state is still Jump, which is another moment in which a
        // press could get lost.
        pilot.Until("land", [&] { return pilot.GetMover().GetStateTime() > 0.1f && pilot.IsOnGround(); });
    };
    // Begin brings him into the state While. Then Pressed is tapped too early, and Answer has to
    // follow.
    const struct {
        std::function<void(Pilot&)> Begin;
        State                       While;
        Key                         Pressed;
        State                       Answer;
    } rows[] = {
        { dash, State::Dash, Key::Context, State::Punch },    { strike, State::Punch, Key::Jump, State::Jump },
        { strike, State::Punch, Key::Context, State::Punch }, { jump, State::Jump, Key::Jump, State::Jump },
        { land, State::Jump, Key::Context, State::Punch },
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(testing::PrintToString(row.While) + " to " + testing::PrintToString(row.Answer));
        Course course;
        PutLawn(course);
        Pilot pilot(course, { .FramesPerSecond = GetParam() });
        row.Begin(pilot);
        ASSERT_EQ(pilot.GetState(), row.While);
        // Two rows expect the state that he is in already. A state time shorter than this one
        // shows that it has begun afresh and is not the old one going on.
        const float begun = pilot.GetMover().GetStateTime();
        pilot.Press(row.Pressed);
        pilot.Until(
            "obey", [&] { return pilot.GetState() == row.Answer && pilot.GetMover().GetStateTime() < begun; }, 0.35f);
        pilot.GetPad().Rest();
        pilot.WaitFor(State::Wait, 2);
        // From here on nothing but waiting may be recorded, so a press that was remembered must
        // have been used up by its answer.
        pilot.Forget();
        pilot.Wait(1);
        EXPECT_THAT(pilot.GetStates(), testing::Each(State::Wait)) << "and only once";
    }
}

TEST(Dash, TiltsHimWithTheGroundAndNotWithHisLastSlide)
{
    constexpr Vec3f climb{ 0, 0.8f, 4 };

    Course course;
    PutLawn(course, 12);
    PutRamp(course, { 0, 0, 3 }, Vec3f{ 0, 0, 3 } + climb, 2);
    Pilot      pilot(course);
    // Runs on until he is past z, and answers which way his own up axis then points in the world.
    const auto getUpAt = [&](float z) {
        pilot.Until(
            "dash on", [&] { return pilot.GetPosition().z > z; }, 4, [&] { pilot.Steer(K_ForwardAxis); });
        return pilot.GetMover().GetRotation().RotateVec3(K_UpAxis);
    };
    // A leaning axis of length 1, as a slide might leave it behind. The dash must not take it
    // over.
    pilot.GetMover().AlignAxis = { 0.6f, 0.8f, 0 };
    pilot.Hold(Key::Dash);

    EXPECT_NEAR(getUpAt(2.5f).y, 1, 0.001f);
    // The ramp rises 0.8 over 4, so its normal leans back by 0.8 / 4.08, about 0.196.
    EXPECT_NEAR(getUpAt(6).z, -climb.y / climb.GetNorm(), 0.03f);
    EXPECT_THAT(pilot.GetStates(), testing::Not(testing::Contains(State::Fall)));
    EXPECT_EQ(pilot.GetState(), State::Dash);
}

TEST(Dash, BumpsIntoAWallAndStumblesUpASteepRamp)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { -1, 0, 2 }, { 1, 1, 2.5f });
    // A rise of 1.2 over 2, about 31 degrees, three times as steep as the ramp that he dashes up
    // in the test before.
    PutRamp(course, { 0, 0, -1 }, { 0, 1.2f, -3 }, 2);
    Pilot pilot(course);

    // First forward into the wall, then back up the ramp. Each has a state of its own that ends
    // the dash.
    for (const auto& [way, end] : { std::pair{ 1.0f, State::DashBump }, { -1.0f, State::DashFall } }) {
        pilot.Hold(Key::Dash);
        pilot.Until(
            "be stopped", [&, end = end] { return pilot.GetState() == end; }, 4, [&, way = way] { pilot.Steer(K_ForwardAxis * way); });
        pilot.GetPad().Rest();
        pilot.WaitFor(State::Wait, 2);
    }
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Dash, WhoOnlyGrazesAPostSlipsRoundIt)
{
    constexpr float half = 0.05f, behind = 2.8f;

    // At 30 frames a second he makes long steps and at 144 short ones, and both have to find the
    // way round.
    for (const float rate : { 30.0f, 144.0f })
        for (const float aside : { 0.0f, 0.07f, -0.07f, 0.11f, -0.11f }) {
            // With the post at 0.07 its near side is 0.02 from his middle line, at 0.11 it is
            // 0.06. Only the post at 0 stands across that line.
            SCOPED_TRACE(testing::Message() << aside << " at " << rate);
            Course course;
            PutLawn(course);
            PutBlock(course, { aside - half, 0, 2 }, { aside + half, 1, 2 + 2 * half });
            Pilot pilot(course, { .FramesPerSecond = rate });
            pilot.Hold(Key::Dash);
            pilot.Until(
                "be past it, or stopped", [&] { return pilot.GetPosition().z > behind || pilot.GetState() == State::DashBump; }, 4,
                [&] { pilot.Steer(K_ForwardAxis); });
            EXPECT_EQ(pilot.WasIn(State::DashBump), aside == 0);
            // Slipping past must not cost him the dash: he is still in it when he is beyond the
            // post.
            EXPECT_TRUE(aside == 0 || pilot.GetState() == State::Dash);
        }
}

TEST(Dash, WhoBumpsIntoSomethingLowJumpsItAtOnce)
{
    constexpr float early = 0.1f, soon = 1;

    Course course;
    PutLawn(course);
    PutBlock(course, { -1, 0, 2 }, { 1, 0.2f, 2.5f });
    Pilot      pilot(course);
    const auto runOn = [&] { pilot.Steer(K_ForwardAxis); };

    pilot.Hold(Key::Dash);
    pilot.Until(
        "bump into it", [&] { return pilot.GetState() == State::DashBump; }, 4, runOn);
    // A moment into the bump, so the jump is asked for while he is still recoiling.
    pilot.Wait(early);
    pilot.Press(Key::Jump);
    // Being past z = 2 is not enough: he must also stand, which within the block's depth means on
    // top of it.
    pilot.Until(
        "be on it", [&] { return pilot.GetPosition().z > 2 && pilot.IsOnGround(); }, soon, runOn);
}
