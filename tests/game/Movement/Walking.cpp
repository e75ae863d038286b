// The hero on foot, as a player feels it: at any frame rate the same.

#include "Movement/CreaturesMove_G.h"
#include "Pieces/Enemies.h"
#include "Pieces/Greenery.h"
#include "game/Camera/Watching.h"
#include "game/Movement/Pushing.h"
#include "game/Pilot/Enemies.h"

#include <ranges>

using testing::Contains;
using testing::Not;

namespace {

// Half the body's width, so his position stops this far short of a wall: before a face at z 1.5 he
// rests at 1.42. Twice this, 0.16, is the least headroom that the tests reckon with.
constexpr float BodyRadius = 0.08f;

// Each test runs once for each of the four frame rates, with the same limits in seconds and
// lengths, so motion that depends on the frame length fails at some rates only. A new fixture is
// made for each run, so what one test builds never reaches the next.
class Walking : public testing::TestWithParam<int> {
protected:
    // The lawn lies there before a test body begins. The tests add blocks and the starting place
    // to it first and make the Pilot from the Course after that; keep this order.
    Walking() { PutLawn(Ground); }
    ::Setup AtThisRate() const { return { .FramesPerSecond = static_cast<float>(GetParam()) }; }

    Course Ground;
};
INSTANTIATE_TEST_SUITE_P(FramesPerSecond, Walking, testing::Values(30, 60, 144, 240), testing::PrintToStringParamName());

// Average speed over a further half second of pushing. It counts the straight way between both
// ends, so a curve reads as slower, and divides by the game time that really passed instead of the
// nominal 0.5.
float MeasureSpeed(Pilot& pilot, const Vec3f& direction)
{
    const Vec3f from  = pilot.GetPosition();
    const float start = pilot.GetTime();
    Push(pilot, direction, 0.5f);
    return Vec3f::Distance(from, pilot.GetPosition()) / (pilot.GetTime() - start);
}

}  // namespace

TEST_P(Walking, TheStickChoosesTheGait)
{
    Pilot      pilot(Ground, AtThisRate());
    // Only errors that come up during the walk count, not those already there when the level has
    // started.
    const auto errorsAtStart = pilot.GetErrors();
    // The order of the rows matters, as one pilot plays them all. The stick at 0.68 comes twice:
    // after a full run he keeps running, after a walk at 0.6 he keeps walking. So the gait depends
    // on the one before, while the speed follows the stick alone. At 0.25 the stick does not move
    // him yet.
    const struct {
        float Stick, Speed;
        State Gait;
    } rows[] = { { 0.25f, 0, State::Wait },   { 0.5f, 0.5f, State::Walk },   { 1, 1, State::Run }, { 0.68f, 0.68f, State::Run },
                 { 0.6f, 0.6f, State::Walk }, { 0.68f, 0.68f, State::Walk }, { 0, 0, State::Wait } };
    for (const auto& row : rows) {
        // This first push lets him reach the new speed, or come to rest, so that the measurement
        // below holds no change of pace.
        Push(pilot, K_ForwardAxis * row.Stick, 0.7f);
        EXPECT_NEAR(MeasureSpeed(pilot, K_ForwardAxis * row.Stick), row.Speed, 0.02f) << row.Stick;
        EXPECT_EQ(pilot.GetState(), row.Gait) << row.Stick;
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.002f);
    }
    EXPECT_EQ(pilot.GetErrors(), errorsAtStart);
}

TEST_P(Walking, HeStartsTurnsAndStopsAtOnce)
{
    Pilot                  pilot(Ground, AtThisRate());
    const CreaturesMove_G& mover = pilot.GetMover();

    Push(pilot, K_ForwardAxis, 0.2f);
    EXPECT_EQ(pilot.GetState(), State::Run);
    Push(pilot, K_ForwardAxis, 0.5f);

    Push(pilot, { 1, 0, 0 }, 0.25f);
    // A share of 0.98 along x means he faces within about 11 degrees of the new direction, a
    // quarter turn in a quarter of a second.
    EXPECT_GT(mover.GetForwardXZ().x, 0.98f);
    EXPECT_NEAR(mover.Heading.GetNorm(), 1, 0.02f) << "a turn costs no speed";

    Push(pilot, { 1, 0, 0 }, 0.5f);
    const Vec3f letGo = pilot.GetPosition();
    // An empty direction is a released stick. He may still glide a little, but less than 0.15, and
    // must keep facing where he ran.
    Push(pilot, {}, 1);
    EXPECT_EQ(pilot.GetState(), State::Wait);
    EXPECT_LT(pilot.GetDistanceTo(letGo), 0.15f);
    EXPECT_GT(mover.GetForwardXZ().x, 0.98f);
}

TEST_P(Walking, PulledBackHeSkidsAndRunsTheOtherWay)
{
    Pilot pilot(Ground, AtThisRate());
    Push(pilot, K_ForwardAxis, 1);
    const Vec3f pulled = pilot.GetPosition();
    // The list of states must start with the pull, or the run before it would be part of what is
    // compared below.
    pilot.Forget();

    Push(pilot, -K_ForwardAxis, 0.8f);

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::RunUTurnStart, State::RunUTurnEnd, State::Run));
    EXPECT_LT(pilot.GetMover().GetForwardXZ().z, -0.98f);
    // Within the 0.8 seconds he must have skidded to a halt, come back and passed the place where
    // the stick was pulled. The check on x shows that he turns on the spot and not in an arc.
    EXPECT_LT(pilot.GetPosition().z, pulled.z - 0.1f);
    EXPECT_NEAR(pilot.GetPosition().x, pulled.x, 0.06f);
}

TEST_P(Walking, KerbsAreWalkedAndStepsAreJumped)
{
    constexpr float kerb = 0.045f;
    PutBlock(Ground, { -1, 0, 0.5f }, { 1, kerb, 3 });
    // It stands on the kerb, so from there the step is 0.275 - 0.045 = 0.23 high: too much to walk
    // up, but within a jump.
    PutBlock(Ground, { -1, 0, 1.5f }, { 1, 0.275f, 3 });
    Pilot pilot(Ground, AtThisRate());

    // Long enough to get well past z 1.5 if nothing stopped him, so the two checks show that he
    // climbed the kerb and was held by the step.
    Push(pilot, K_ForwardAxis, 2.5f);
    EXPECT_NEAR(pilot.GetPosition().y, kerb, 0.002f);
    EXPECT_NEAR(pilot.GetPosition().z, 1.5f - BodyRadius, 0.01f);

    pilot.JumpTo({ 0, 0.275f, 1.75f });
    pilot.WalkTo({ 0, 0.275f, 2.2f });
    EXPECT_NEAR(pilot.GetPosition().y, 0.275f, 0.002f);

    pilot.Forget();
    // The blocks end at z 3, so on the way to 4 he runs off the top and drops 0.275, which must
    // cost no life.
    pilot.RunThrough({ 0, 0, 4 });
    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Run, State::Fall, State::Run));
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.002f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST_P(Walking, ANarrowGapTakesOneJumpAndAWideOneTwo)
{
    constexpr float height = 0.7f;
    // Three blocks of the same height leave gaps of 0.5, from z 1 to 1.5, and of 0.9, from 2.5 to
    // 3.4.
    for (const auto& [from, to] : { std::pair{ -1.0f, 1.0f }, { 1.5f, 2.5f }, { 3.4f, 5.0f } })
        PutBlock(Ground, { -0.5f, 0, from }, { 0.5f, height, to });
    Ground.StartAt({ 0, height, 0 });
    Pilot pilot(Ground, AtThisRate());

    pilot.RunThrough({ 0, 0, 1 }, 0.04f);
    // The goals here carry y 0 although the tops are at 0.7, so the height is checked on its own:
    // had he dropped into the gap, he would be on the lawn.
    pilot.JumpTo({ 0, 0, 2 });
    EXPECT_NEAR(pilot.GetPosition().y, height, 0.002f);
    pilot.RunThrough({ 0, 0, 2.5f }, 0.04f);
    pilot.DoubleJumpTo({ 0, 0, 4 });
    pilot.WalkTo({ 0, 0, 4 });
    EXPECT_NEAR(pilot.GetPosition().y, height, 0.002f);
}

TEST_P(Walking, HisFeetStayOnASlopeUpAndDown)
{
    constexpr float height = 0.8f;
    PutRamp(Ground, { 0, 0, 0.5f }, { 0, height, 2 }, 1);
    PutBlock(Ground, { -0.5f, 0, 2 }, { 0.5f, height, 2.5f });
    PutRamp(Ground, { 0, 0, 4 }, { 0, height, 2.5f }, 1);
    Pilot pilot(Ground, AtThisRate());

    float worst = 0;
    Push(pilot, K_ForwardAxis, 5.3f, [&] {
        const Vec3f at = pilot.GetPosition();
        // The expected height comes from the distance to the nearer foot of the two ramps, which
        // both rise over a length of 1.5. At z 1.25 that is 0.75 / 1.5 = 0.5, so 0.4 high; on the
        // flat top the quotient exceeds 1 and is clamped to the full 0.8; beyond z 4 it is
        // negative and gives the lawn.
        worst          = std::max(worst, std::abs(at.y - K_Clamp(std::min(at.z - 0.5f, 4 - at.z) / 1.5f, 0, 1) * height));
    });

    // Past the foot of the second ramp at z 4. Without this, a hero stuck on the lawn would pass
    // the other checks as well.
    EXPECT_GT(pilot.GetPosition().z, 4.2f);
    EXPECT_LT(worst, 0.015f);
    EXPECT_THAT(pilot.GetStates(), Not(Contains(State::Fall)));
}

TEST_P(Walking, ASteepSlopeLetsHimUpSlowlyAndDownWhenHeStands)
{
    constexpr float length = 2, height = 1.8f;  // 42 degrees
    PutRamp(Ground, { 0, 0, 0.5f }, { 0, height, 0.5f + length }, 1);
    Pilot pilot(Ground, AtThisRate());
    // Brings him onto the ramp, which begins at z 0.5, so that the next second measures climbing
    // only.
    Push(pilot, K_ForwardAxis, 1.5f);
    const float start = pilot.GetPosition().z;
    Push(pilot, K_ForwardAxis, 1);
    const float top = pilot.GetPosition().z;
    Push(pilot, {}, 1);
    // Both numbers are lengths along z, not along the slope: 0.325 forward in a second is about
    // 0.29 upward, and a third of his pace on the flat. Standing, he slips back 0.19 in the same
    // time.
    EXPECT_NEAR(top - start, 0.325f, 0.01f);
    EXPECT_NEAR(top - pilot.GetPosition().z, 0.19f, 0.01f);
}

TEST_P(Walking, ALowCeilingLetsHimPassAndCutsHisJump)
{
    constexpr float ceiling = 0.3f;
    PutBlock(Ground, { -1, ceiling, 0.5f }, { 1, 0.5f, 2 });
    // The second ceiling hangs at 0.12, lower than the 0.16 that his body needs, so it acts as a
    // wall.
    PutBlock(Ground, { -1, 0.12f, 3 }, { 1, 0.5f, 4 });
    Pilot pilot(Ground, AtThisRate());

    pilot.WalkTo({ 0, 0, 1.2f });
    pilot.Hold(Key::Jump);
    float highest = 0;
    Push(pilot, {}, 1, [&] { highest = std::max(highest, pilot.GetPosition().y); });
    // Shows that he left the ground at all; the next check then says that his head stayed below
    // the ceiling, with his feet under 0.3 - 0.16 = 0.14.
    EXPECT_GT(highest, 0.03f);
    EXPECT_LT(highest, ceiling - 2 * BodyRadius);
    EXPECT_TRUE(pilot.IsOnGround());

    Push(pilot, K_ForwardAxis, 3);
    EXPECT_NEAR(pilot.GetPosition().z, 3 - BodyRadius, 0.02f) << "too low to pass";
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.002f);
}

TEST_P(Walking, HeSlidesAlongAWallAndRestsInTheCorner)
{
    PutBlock(Ground, { -2, 0, 1 }, { 2, 1, 1.2f });
    PutBlock(Ground, { 1.2f, 0, -2 }, { 1.4f, 1, 1.2f });
    Pilot       pilot(Ground, AtThisRate());
    const Vec3f slanting{ 0.6f, 0, 0.8f }, corner{ 1.2f - BodyRadius, 0, 1 - BodyRadius };

    // Going from the origin he meets the wall at z 1 first, with x at about 0.7, and has to slide
    // along it to reach the second wall. Three seconds leave time for that.
    Push(pilot, slanting, 3);
    float jitter = 0;
    // The stick still pushes into the corner, and the greatest distance from it counts, so a
    // single jolt is enough to fail.
    Push(pilot, slanting, 1, [&] { jitter = std::max(jitter, Vec3f::Distance(pilot.GetPosition(), corner)); });

    EXPECT_LT(jitter, 0.01f);
    // He must also get out again, not stick between the two walls.
    pilot.WalkTo({ 0, 0, 0 });
}

TEST_P(Walking, AMovingTurningPlatformCarriesHim)
{
    constexpr float   top = 0.025f, round = 12;
    writer::AnimFrame motion{ .Duration = round };
    // Five keys for four quarters: x goes 0, 0.5, 1, 0.5, 0 while the platform turns once, so the
    // last key meets the first. The steps between are needed, since rotations by nothing and by a
    // full turn are the same, and two such keys alone would not turn it.
    for (const int quarter : std::views::iota(0, 5)) {
        const float time = round * static_cast<float>(quarter) / 4;
        motion.Position.push_back({ time, { static_cast<float>(2 - std::abs(quarter - 2)) * 0.5f, top, 1.5f } });
        motion.Rotation.push_back({ time, Quat::SetAxisAngle(2 * K_Pi * time / round, K_UpAxis) });
    }
    PutBlock(Ground, { -0.7f, 0, 0.8f }, { 0.7f, top, 2.2f }).Named("Platform").Animate(motion);
    Pilot      pilot(Ground, AtThisRate());
    // His place in the platform's own coordinates. It stays the same only if he is carried by the
    // turning as well as by the shift.
    const auto getPlaceOnIt = [&] { return pilot.Find("Platform")->GetInvWorldMatrix().TransformPoint(pilot.GetPosition()); };

    pilot.WalkTo("Platform", 0.45f);
    pilot.Wait(0.5f);
    const Vec3f inWorld = pilot.GetPosition(), onIt = getPlaceOnIt();
    pilot.Wait(4);

    // Rules out that the platform stood still, in which case the next check would prove nothing.
    EXPECT_GT(pilot.GetDistanceTo(inWorld), 0.2f);
    EXPECT_LT(Vec3f::Distance(getPlaceOnIt(), onIt), 0.02f);
    EXPECT_EQ(pilot.GetState(), State::Wait);
    pilot.RunThrough({ 0, 0, 4 });
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.002f);
}

TEST_P(Walking, AnimalsStandStillOnASlope)
{
    PutRamp(Ground, { 0, 0, 1 }, { 0, 1, 3 }, 1);
    // The ramp rises 1 over a length of 2, so halfway, at z 2, its surface is at 0.5.
    PutDuck(Ground, { 0, 0.5f, 2 }, 0, "FORCED;DONOTHING");
    Pilot                  pilot(Ground, AtThisRate());
    const CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");

    pilot.Wait(1);
    const Vec3f place = duck.GetPosition();
    pilot.Wait(3);
    // The place is taken after a second of settling; this makes sure that the duck had not slid
    // off before then.
    EXPECT_NEAR(place.y, 0.5f, 0.05f);
    EXPECT_LT(Vec3f::Distance(duck.GetPosition(), place), 0.005f);
}

TEST_P(Walking, ASlowPlatformCarriesAnAnimalWithoutJerks)
{
    constexpr float   top = 0.1f, round = 16;
    writer::AnimFrame motion{ .Duration = round };
    motion.Position = { { 0, { 0, top, 2 } }, { round / 2, { 0, top, 2.5f } }, { round, { 0, top, 2 } } };
    PutBlock(Ground, { -0.5f, 0, 1.5f }, { 0.5f, top, 2.5f }).Named("Platform").Animate(motion);
    PutDuck(Ground, { 0, top, 2 }, 0, "FORCED;DONOTHING");
    Pilot                  pilot(Ground, AtThisRate());
    const CreaturesMove_G& duck         = AwaitCreature(pilot, "DUCK");
    // This platform shifts without turning, so a plain difference of positions is enough.
    const auto             getPlaceOnIt = [&] { return duck.GetPosition() - pilot.Locate("Platform"); };

    pilot.Wait(1);
    const Vec3f place = getPlaceOnIt();
    float       worst = 0;
    // The platform covers 0.5 in 8 seconds, about 0.06 in each, so an animal that is not carried
    // soon exceeds the limit of 0.01. Taking the worst moment finds short jerks too.
    Push(pilot, {}, 4, [&] { worst = std::max(worst, Vec3f::Distance(getPlaceOnIt(), place)); });
    EXPECT_LT(worst, 0.01f);
}

TEST_P(Walking, AtASlantHeStaysBeforeAShortThingThatHeCanJumpOntoAndSlidesAlongTheRest)
{
    constexpr float rail = 0.02f, wide = 3, soonOver = 0.75f, crate = 0.42f;
    const Vec3f     slant{ 0.6f, 0, 0.8f };
    // The width is the x at which the block ends. On the slant he meets it near x 0.24, so the way
    // left along its face is about 0.18 for the crate, 0.5 for the next and far more for the wide
    // ones. Only the first is short enough to hold him.
    for (const auto& [height, width, depth] : { std::tuple{ 0.3f, crate, 1.0f },
                                                { 0.3f, soonOver, 1.0f },
                                                { 0.3f, wide, 1.0f },
                                                { 0.55f, wide, 1.0f },
                                                { 1.0f, wide, 1.0f },
                                                { 0.3f, wide, rail } }) {
        // A Course for each row, because the fixture's own would keep the blocks of the rows
        // before.
        Course ground;
        PutLawn(ground);
        PutBlock(ground, { -0.1f, 0, 0.4f }, { width, height, 0.4f + depth });
        Pilot      pilot(ground, { .FramesPerSecond = static_cast<float>(GetParam()) });
        const auto run = [&] { pilot.Steer(slant); };
        // The clock for the next step starts at the touch itself, so the approach does not count
        // in what he slides.
        pilot.Until(
            "meet it", [&] { return pilot.GetMover().HasFlag(MoverFlag::TouchedWall); }, 2, run);
        const float met   = pilot.GetPosition().x;
        const float start = pilot.GetTime();
        pilot.Until(
            "push on", [&] { return pilot.GetTime() > start + 0.7f; }, 1, run);
        if (width == crate)
            EXPECT_LT(pilot.GetPosition().x, met + 0.08f) << height;
        else
            EXPECT_GT(pilot.GetPosition().x, met + 0.3f) << height << ", " << depth;
        // Only the wide block that is 0.3 high and 1 deep goes on to the jump: the others are too
        // short, too high or too thin to stand on. Comparing floats for equality works here, as
        // the rows hold the very same constants.
        if (width < wide || height > 0.3f || depth == rail)
            continue;
        pilot.Press(Key::Jump, 0.2f);
        Push(pilot, slant, 0.6f);
        EXPECT_NEAR(pilot.GetPosition().y, height, 0.01f) << "a jump takes him up anywhere";
    }
}

TEST_P(Walking, AtAnEdgeHeTeetersUnlessHeRunsAndMayStillJumpBehindIt)
{
    constexpr float edge = 1, height = 1;
    PutBlock(Ground, { -1, 0, -1 }, { 1, height, edge });
    Ground.StartAt({ 0, height, 0 });
    Pilot pilot(Ground, AtThisRate());

    pilot.Until(
        "come to the edge", [&] { return pilot.GetState() == State::NearFall; }, 4, [&] { pilot.Steer(K_ForwardAxis * 0.5f); });
    // With the stick released he must stay up there, close to the edge, instead of tipping over
    // it.
    Push(pilot, {}, 1.5f);
    EXPECT_NEAR(pilot.GetPosition().y, height, 0.002f);
    EXPECT_NEAR(pilot.GetPosition().z, edge, 0.05f);

    pilot.WalkTo({ 0, height, 0 });
    // The teetering from the first half has to leave the list, or the check below for no NearFall
    // would find it.
    pilot.Forget();
    pilot.Until(
        "run over the edge", [&] { return pilot.GetState() == State::Fall; }, 4, [&] { pilot.Steer(K_ForwardAxis); });
    // He has already been falling for 0.12 seconds, about 4 frames at 30 and 29 at 240, and the
    // jump must still be granted.
    pilot.Wait(0.12f);
    pilot.Press(Key::Jump);
    EXPECT_THAT(pilot.GetStates(), Not(Contains(State::NearFall)));
    EXPECT_EQ(pilot.GetState(), State::Jump);
}

TEST_P(Walking, HeIsLedRoundSlimThingsThatHeMeetsHeadOn)
{
    constexpr float apart = 1.25f, meets = 1, seconds = 2.2f, mostLost = 0.35f;
    const auto      pillar = [](float radius) { return Shape().Use("STONE").Cylinder(radius, radius, 1, 10); };
    const auto      block  = [](const Vec3f& half) { return Shape().Use("STONE").Block({ -half.x, 0, -half.z }, { half.x, 1, half.z }); };
    // The last thing leaves a gap from x 0.13 to 0.285, which is 0.155 wide against a body of
    // 0.16.
    const Shape     things[]{ pillar(0.012f),
                              pillar(0.13f),
                              MakeBush(0.2f, 1),
                              block({ 0.1f, 0, 0.01f }),
                              block({ 0.15f, 0, 0.15f }),
                              Shape().Use("STONE").Cylinder(0.15f, 0.11f, 0.075f, 9),                       // low, but no kerb
                              block({ 0.13f, 0, 0.13f }).Block({ 0.285f, 0, 0.1f }, { 0.5f, 1, 0.12f }) };  // a gap that is a hair too narrow
    // Each thing stands at its index times apart, and the teleport below finds it by the same
    // product.
    for (float x = 0; const Shape& thing : things)
        Ground.Build(thing, { apart * x++, 0, meets });
    Pilot pilot(Ground, AtThisRate());

    for (size_t thing = 0; thing < std::size(things); ++thing)
        for (const float beside : { 0.0f, -0.03f, 0.05f }) {
            // Once dead centre and once a little to either side, so that being led round does not
            // hang on one exact line.
            pilot.GetMover().Teleport({ apart * static_cast<float>(thing) + beside, 0, 0 });
            // Lets the motion of the round before die away, so that every run starts from rest.
            Push(pilot, {}, 0.3f);
            Push(pilot, K_ForwardAxis, seconds);
            // Running freely he would get to about 2.2 in this time; the way round may cost him
            // 0.35 at most, so he must be past 1.85.
            EXPECT_GT(pilot.GetPosition().z, seconds - mostLost) << thing << ", " << beside;
        }
}

TEST_P(Walking, HeIsSoonPastASignThatHeDashesInto)
{
    constexpr float meets = 1, seconds = 2.2f;
    Ground.Build(Shape().Use("STONE").Block({ -0.1f, 0, -0.01f }, { 0.1f, 0.21f, 0.01f }), { 0, 0, meets });
    Pilot pilot(Ground, AtThisRate());

    for (const float beside : { 0.0f, -0.04f, 0.08f }) {
        pilot.GetMover().Teleport({ beside, 0, 0 });
        Push(pilot, {}, 0.3f);
        pilot.Hold(Key::Dash);
        Push(pilot, K_ForwardAxis, seconds);
        // Lets go of Dash before the next round, which has to begin at rest.
        pilot.GetPad().Rest();
        EXPECT_GT(pilot.GetPosition().z, meets + 0.5f) << beside;
    }
}

TEST_P(Walking, HeStopsBeforeALongWallAndWhereNoWayLeadsRound)
{
    constexpr float height = 1, edge = 0.1f, meets = 1;
    PutBlock(Ground, { -0.5f, 0, meets }, { 0.5f, 1.5f, 1.2f });
    PutBlock(Ground, { 3 - edge, 0, -1 }, { 3 + edge, height, 2 });  // a walk as wide as the post on it
    // The post alone would be slim enough to pass, but it fills the whole width of the walk, with
    // a drop of 1 on both sides.
    PutBlock(Ground, { 3 - edge, height, meets }, { 3 + edge, 2 * height, 1.2f });
    Pilot pilot(Ground, AtThisRate());

    for (const Vec3f& start : { Vec3f{ 0, 0, 0 }, { 0.05f, 0, 0 }, { 3, height, 0 } }) {
        pilot.GetMover().Teleport(start);
        Push(pilot, {}, 0.3f);
        Push(pilot, K_ForwardAxis, 2);
        // All three coordinates are compared: he must stand at 0.92 before the face, without
        // having slipped sideways or dropped from the walk.
        EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), start + K_ForwardAxis * (meets - BodyRadius)), 0.02f) << start.x;
    }
}

TEST_P(Walking, HeWaitsBeforeACrateToJumpOntoItAndThenGoesRound)
{
    constexpr float half = 0.2f, meets = 0.7f;
    PutBlock(Ground, { -half, 0, meets }, { half, 0.3f, meets + 2 * half });
    Pilot pilot(Ground, AtThisRate());

    // He arrives after some 0.6 seconds and then pushes against the crate for about half a second,
    // during which he must stay in front of it.
    Push(pilot, K_ForwardAxis, 1.1f);
    EXPECT_NEAR(pilot.GetPosition().z, meets - BodyRadius, 0.01f);
    EXPECT_NEAR(pilot.GetPosition().x, 0, 0.03f);
    // As the stick stays pressed the waiting ends: the crate reaches to z 1.1, and he must be
    // beyond 1.3.
    Push(pilot, K_ForwardAxis, 2);
    EXPECT_GT(pilot.GetPosition().z, meets + 3 * half);
}

TEST_P(Walking, HeStepsBackOutOfTheCornerBetweenASignAndAWall)
{
    constexpr float wall = 0.3f, half = 0.1f, meets = 1;
    const Vec3f     slant{ 0.6f, 0, 0.8f };
    PutBlock(Ground, { wall, 0, -1 }, { wall + 0.2f, 1, 5 });
    // The sign spans x 0 to 0.2, which leaves a gap of 0.1 to the wall, too narrow for him. He can
    // only get past on the far side, away from the wall.
    PutBlock(Ground, { wall - 0.1f - 2 * half, 0, meets }, { wall - 0.1f, 0.21f + 0.6f, meets + 0.02f });
    Pilot pilot(Ground, AtThisRate());

    for (const Vec3f& way : { slant, K_ForwardAxis }) {
        pilot.GetMover().Teleport({ wall - BodyRadius - 0.01f, 0, 0.2f });
        Push(pilot, {}, 0.3f);
        Push(pilot, way, 3, [&] {  // also while he steps back
            // The stick is relative to the camera, so the way is split anew into its parts across
            // and along the view. He keeps being pushed in the same direction of the world even
            // when the camera turns.
            const Vec3f ahead = FlatDirection(LensOf(pilot).GetDirection());
            pilot.GetPad().SetStick(way.DotProduct(ahead.Cross(K_UpAxis)), way.DotProduct(ahead));
        });
        EXPECT_GT(pilot.GetPosition().z, meets + 0.5f) << way.x;
    }
}
