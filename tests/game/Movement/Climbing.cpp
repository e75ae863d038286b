/*
 * Checks how the hero takes hold of ledges, poles, ivy walls and perches, and how he leaves them
 * again. A test builds a Course with the Put functions, makes a Pilot to play it, and moves him by
 * pad or by helpers such as JumpOnto and ClimbWallTo. Pieces that are looked up later get their
 * name while the course is built. The outcome is read from where he ends and which states he went
 * through. Several tests repeat at different frame rates, because presses and catches fall on
 * other moments when frames are longer or shorter.
 */
#include "Pieces/Climbing.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Vocabulary/Names.h"
#include "game/Pilot/Climbing.h"
#include "game/Playing.h"

namespace {

// Right and up are the raw stick, so where they lead depends on how he hangs and not on the axes
// of the level. The last frame runs with the pad at rest, so that what is read afterwards is not
// the middle of a push.
void Push(Pilot& pilot, float right, float up, float seconds)
{
    pilot.GetPad().SetStick(right, up);
    pilot.Wait(seconds);
    pilot.GetPad().Rest();
    pilot.RunFrame();
}

}  // namespace

// The order of the states shows that he got up by the second jump, the grab and the climb, which
// the height alone would not tell. A new course and pilot per rate keep the states of one run out
// of the next.
TEST(Ledge, IsCaughtAndClimbed)
{
    for (const float rate : { 30.0f, 60.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutLedge(course, { 0, 0, 1 }, { 1, 0.62f, 1 }).Named("Top");
        Pilot pilot(course, { .FramesPerSecond = rate });

        ClimbLedgeTo(pilot, "Top");

        EXPECT_THAT(pilot.GetStates(), PassesThrough(State::DoubleJump, State::Grab, State::Climb, State::Wait));
        EXPECT_NEAR(pilot.GetPosition().y, 0.62f, 0.01f);
    }
}

// Two rates, two headings, two slants and three moments for the second jump make 24 runs, each on
// a course of its own.
TEST(Ledge, IsCaughtWhereverThePawsReachIt)
{
    constexpr float height = 0.58f, pressed = 0.05f;
    for (const float rate : { 30.0f, 144.0f })
        for (const float heading : { 0.0f, K_Pi / 2 })  // its front, and a side
            for (const float slant : { 0.0f, 0.7f })
                for (const float secondJump : { 0.12f, 0.24f, 0.38f }) {
                    SCOPED_TRACE(testing::Message() << rate << " frames a second, heading " << heading << ", slant " << slant
                                                    << ", second jump after " << secondJump << " s");
                    Course course;
                    PutLawn(course);
                    const Spot place = course.Mark("PLACE", { 0, 0, 1 }, heading);
                    // The offset of -0.75 is half of the depth of 1.5. That centres the ledge on
                    // its mark, so a quarter turn puts a side where the front was, and the way to
                    // it stays as long.
                    PutLedge(place, { 0, 0, -0.75f }, { 1.5f, height, 1.5f });
                    Pilot      pilot(course, { .FramesPerSecond = rate });
                    const auto steer = [&] { pilot.Steer({ std::sin(slant), 0, std::cos(slant) }); };
                    pilot.Until(
                        "come to the wall", [&] { return pilot.GetMover().HasFlag(MoverFlag::TouchedWall); }, 3, steer);

                    // The clock starts at the touch of the wall and not at the start of the run,
                    // so the jumps come at the same moments whatever the slant and the frame rate.
                    const float start = pilot.GetTime();
                    // Both conditions are needed: he is on the ground from the beginning, and a
                    // jump alone may lift him past the height for a moment.
                    pilot.Until(
                        "stand on it", [&] { return pilot.IsOnGround() && pilot.GetPosition().y > height - 0.01f; }, 2.5f,
                        [&] {
                            const float time = pilot.GetTime() - start;
                            // Two taps of 0.05 s. With a second jump at 0.24 the key is down from
                            // 0 to 0.05, up until 0.24, and down again until 0.29. The gap makes
                            // the second one a new press.
                            pilot.GetPad().Hold(Key::Jump, time < pressed || (time >= secondJump && time < secondJump + pressed));
                            steer();
                        });
                }
}

TEST(Ledge, IsCaughtAtItsCornerByWhoDoesNotSteerAwayFromIt)
{
    // The corner lies 0.35 from the middle, so of the places tried, 0.3 and 0.34 are just inside
    // it, and 0.37 and 0.4 are 0.02 and 0.05 outside. A tap of 0.05 s is one whole frame at 20
    // frames a second; a shorter one could fall between two frames.
    constexpr float height = 0.5f, half = 0.35f, pressed = 0.05f, runUp = 0.35f;
    for (const float rate : { 20.0f, 30.0f, 60.0f }) {
        Course course;
        PutLawn(course);
        PutLedge(course, { 0, 0, 1 }, { 2 * half, height, 2 * half });
        Pilot pilot(course, { .FramesPerSecond = rate });
        for (const float side : { -1.0f, 1.0f })
            for (const float secondJump : { 0.24f, 0.38f })
                for (const float aside : { 0.3f, 0.34f, 0.37f, 0.4f })
                    for (const float slant : { -0.7f, -0.35f, 0.0f }) {
                        SCOPED_TRACE(testing::Message() << rate << " frames a second, " << side * aside << " beside its middle, slant "
                                                        << slant << ", second jump after " << secondJump << " s");
                        // Slants are negative or zero and side mirrors them, so he heads straight
                        // on or towards the middle. For side 1 and slant -0.7 the way is about
                        // (-0.64, 0, 0.76), for side -1 it is (0.64, 0, 0.76).
                        const Vec3f way{ side * std::sin(slant), 0, std::cos(slant) };
                        // One pilot does all runs of a rate, so the stick and keys of the last run
                        // have to be let go before he is put back.
                        pilot.GetPad().Rest();
                        // He starts 0.35 back along his way from the point he aims at on the
                        // front. Aside 0.4 with slant -0.7 on side 1 gives about x 0.63, z 0.73.
                        pilot.GetMover().TeleportAndHold(Vec3f{ side * aside, 0, 1 } - way * runUp);
                        pilot.Wait(0.3f);
                        // Here the clock starts with the run, so the first jump comes at once and
                        // not at the wall.
                        const float start = pilot.GetTime();
                        pilot.Until(
                            "stand on it", [&] { return pilot.IsOnGround() && pilot.GetPosition().y > height - 0.01f; }, 2.5f,
                            [&] {
                                const float time = pilot.GetTime() - start;
                                pilot.GetPad().Hold(Key::Jump, time < pressed || (time >= secondJump && time < secondJump + pressed));
                                pilot.Steer(way);
                            });
                    }
    }
}

TEST(Ledge, WithoutRoomAboveIsLetGo)
{
    Course course;
    PutLawn(course);
    PutLedge(course, { 0, 0, 1 }, { 1, 0.62f, 1 }).Named("Top");
    // This block stands on the ledge over its full width and begins 0.12 behind the edge. The edge
    // can still be reached, but there is no room to stand on it.
    PutBlock(course, { -0.5f, 0.62f, 1.12f }, { 0.5f, 1, 2 });
    Pilot pilot(course);

    ClimbLedgeTo(pilot, "Top");
    pilot.Until("land", [&] { return pilot.IsOnGround(); });

    EXPECT_FALSE(pilot.WasIn(State::Climb));
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
}

TEST(Poles, AreSwungFromOneToTheNextAndBack)
{
    Course course;
    PutLawn(course);
    PutPole(course, { 0, 0.45f, 0.4f }, 0.45f).Named("First");
    PutPole(course, { 0, 0.45f, 1.1f }, 0.45f).Named("Second");
    Pilot                  pilot(course);
    const CreaturesMove_G& hero = pilot.GetMover();

    JumpOnto(pilot, "First");
    SwingTo(pilot, "Second");
    // Five looks, 0.17 s apart, follow him for 0.85 s of his swing. The middle between both hands
    // has to stay within 0.015 of the pole, so a hand that slides off while the body turns is
    // noticed.
    for (int i = 0; i < 5; ++i) {
        pilot.Wait(0.17f);
        const Vec3f hands = (hero.GetBoneWorldPosition(Bone::LeftHand) + hero.GetBoneWorldPosition(Bone::RightHand)) / 2;
        EXPECT_LT(Vec3f::Distance(hands, pilot.Locate("Second")), 0.015f);
    }
    SwingTo(pilot, "First");
    EXPECT_LT(pilot.GetDistanceTo("First"), 0.02f);
    SwingTo(pilot, { 0, 0, -1 });

    // The turn stands before the second leap, since the way back lies behind him. The last leap
    // ends on the lawn, with the pole let go.
    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::PoleGrab, State::PoleLoop, State::PoleJump, State::PoleLoop, State::PoleTurn,
                                                 State::PoleJump, State::Wait));
    EXPECT_LT(pilot.GetPosition().z, -0.3f);
    EXPECT_EQ(hero.GetRopeObject(), nullptr);
}

TEST(Wall, IsClimbedOverItsTop)
{
    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutIvyWall(course, { 0, 0, 1 }, { 1, 1, 1 }).Named("Top");
        Pilot pilot(course, { .FramesPerSecond = rate });

        ClimbWallTo(pilot, "Top");
        pilot.WalkTo("Top");

        EXPECT_THAT(pilot.GetStates(),
                    PassesThrough(State::WallClimbLand, State::WallClimbWait, State::WallClimbMove, State::WallClimbGetUp));
        EXPECT_NEAR(pilot.GetPosition().y, 1, 0.01f);
    }
}

TEST(Wall, IsCaughtByWhoTapsTheButtonAMomentTooEarly)
{
    // He jumps 0.7 before the wall, at z 0.3, and taps the button once he is past z 0.7 in the
    // air.
    constexpr float front = 1, clear = 0.3f;  // of its reach

    Course course;
    PutLawn(course);
    PutIvyWall(course, { 0, 0, front }, { 1, 1, 1 }).Named("Top");
    Pilot      pilot(course);
    const auto steer = [&] { pilot.SteerTo("Top"); };
    pilot.Until(
        "run up", [&] { return pilot.GetPosition().z > front - 0.7f; }, 2, steer);
    pilot.Hold(Key::Jump);
    pilot.Until(
        "fly at it", [&] { return pilot.GetMover().IsJumping() && pilot.GetPosition().z > front - clear; }, 2, steer);
    pilot.Hold(Key::Context);
    // The button is down for this one frame. He then has a second to take hold with nothing but
    // the stick and the jump key, so the early tap has to count still when he gets there.
    pilot.RunFrame();
    pilot.Release(Key::Context);
    pilot.Until(
        "hold on", [&] { return pilot.GetState() == State::WallClimbWait; }, 1, steer);
}

TEST(Wall, HoldsHimWithinItsIvyUntilHeJumpsOrStepsDown)
{
    Course course;
    PutLawn(course);
    PutIvyWall(course, { 0, 0, 0.4f }, { 1, 2, 1 }).Named("Top");
    PutBlock(course, { 0.3f, 0, 0 }, { 0.5f, 2, 0.4f });
    Pilot pilot(course);

    JumpOnto(pilot, "Top");
    // He faces along +z, so his right is -x. The ivy is 1 wide and ends at x -0.5; he stops 0.06
    // before that.
    Push(pilot, 1, 0, 1.5f);
    EXPECT_NEAR(pilot.GetPosition().x, -0.44f, 0.02f) << "the ivy ends";
    // Now up and to his left, towards +x. The pillar begins at x 0.3 and stands out in front of
    // the ivy, so he is held 0.2 before it, while the upward half of the push goes on.
    Push(pilot, -0.7f, 0.7f, 1.5f);
    EXPECT_NEAR(pilot.GetPosition().x, 0.1f, 0.02f) << "the pillar is in the way";
    EXPECT_GT(pilot.GetPosition().y, 0.8f);

    // Two seconds downwards are enough to reach the lawn and step off. After that he climbs on
    // once more to try the other way out, a jump backwards.
    Push(pilot, 0, -1, 2);
    EXPECT_TRUE(pilot.WasIn(State::WallClimbGetDown));
    pilot.WalkTo({ 0, 0, 0 });
    JumpOnto(pilot, "Top");
    pilot.JumpTo({ 0, 0, -0.5f });
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
}

TEST(Wall, IsTakenByWhoRunsAlongItOrLeapsAtASlant)
{
    // Against 1 along the wall these are angles of about 45, 27 and 9 degrees to it, the last one
    // hardly more than brushing past.
    for (const float into : { 1.0f, 0.5f, 0.15f }) {
        for (const bool leaps : { false, true }) {
            SCOPED_TRACE(testing::Message() << into << (leaps ? " in the air" : " on foot"));
            Course course;
            PutLawn(course);
            PutIvyWall(course, { 0, 0, 0.15f }, { 5, 1, 1 });
            Pilot pilot(course);

            const auto run = [&] { pilot.Steer({ 1, 0, into }); };
            pilot.Until(
                "brush along it", [&] { return pilot.GetPosition().x > 0.6f; }, 3, run);
            pilot.GetPad().Hold(Key::Jump, leaps);
            pilot.Hold(Key::Context);
            pilot.Until(
                "take hold", [&] { return pilot.GetState() == State::WallClimbWait; }, 1, run);
            // Without stick and keys he must still hang there half a second later: taking hold is
            // not bound to the button staying down.
            pilot.GetPad().Rest();
            pilot.Wait(0.5f);
            EXPECT_EQ(pilot.GetState(), State::WallClimbWait);
        }
    }
}

TEST(Wall, IsTakenFromTheGroundByTheButtonAloneSoThatOneSeesIt)
{
    constexpr float front = 0.5f;

    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutIvyWall(course, { 0, 0, front }, { 1, 1, 1 });
        Pilot pilot(course, { .FramesPerSecond = rate });
        pilot.Until(
            "stand before it", [&] { return pilot.GetPosition().z > front - 0.1f; }, 2, [&] { pilot.Steer(K_ForwardAxis); });
        // He has to stand still first, so that neither a run nor the stick helps him on to the
        // wall.
        pilot.GetPad().Rest();
        pilot.WaitFor(State::Wait);

        pilot.Press(Key::Context);
        pilot.WaitFor(State::WallClimbWait);
        pilot.Wait(0.3f);
        EXPECT_GT(pilot.GetPosition().y, 0.08f) << "his feet are off the ground";
    }
}

TEST(Wall, OfPlainStoneGivesNoHold)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { -1, 0, 0.15f }, { 1, 1, 1 });
    Pilot pilot(course);

    // The button is held through the whole jump, and the goal lies at the far side of the block,
    // so he is driven against the stone with every wish to hold on.
    pilot.Hold(Key::Context);
    pilot.JumpTo({ 0, 0, 1 });

    EXPECT_FALSE(pilot.WasIn(State::WallClimbLand));
}

TEST(Perches, LeadFromOneToTheNext)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, { 0, 0, 0.6f }, 0.3f).Named("Post");
    PutSunflower(course, { 0, 0, 1.4f }).Named("Flower");
    Pilot pilot(course);

    JumpOnto(pilot, "Post");
    pilot.WaitFor(State::WaitPointJump, 1);
    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), { 0, 0.3f, 0.6f }), 0.001f);

    JumpOnto(pilot, "Flower");
    float farthest = 0;
    // The distance is gathered while he is still landing. This relies on JumpOnto coming back
    // before he has settled; afterwards there would be no bowing left to measure.
    pilot.Until(
        "settle", [&] { return pilot.GetState() == State::WaitPointJump; }, 1,
        [&] { farthest = std::max(farthest, pilot.GetDistanceTo("Flower")); });
    EXPECT_GT(farthest, 0.04f) << "it bows, and takes him along";
    EXPECT_NEAR(pilot.GetPosition().y, SunflowerHeight, 0.03f);
    pilot.JumpTo({ 0, 0, 2 });

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::LandPointJumpJump, State::LandPointJumpJumpEnd, State::WaitPointJump, State::Jump,
                                                 State::WaitPointJump, State::Jump));
    EXPECT_FALSE(pilot.GetMover().Perch.Point);
}

TEST(Perches, LeadOnWithTheButtonHeldAndNeverBack)
{
    constexpr float between = 0.65f;
    for (const bool holdsIt : { true, false }) {
        Course course;
        PutLawn(course);
        for (int i = 1; i <= 4; ++i)
            PutPerchPost(course, { 0, 0, between * static_cast<float>(i) }, 0.3f).Named("Post" + std::to_string(i));
        Pilot pilot(course);

        for (int i = 1; i <= 4; ++i) {
            const std::string post    = "Post" + std::to_string(i);
            // Without holdsIt the button goes down from the second post on only within 0.65 *
            // 0.55, about 0.36, of the goal, which is past the middle of the leap.
            const auto        mayHold = [&] { return i == 1 || holdsIt || pilot.GetDistanceTo(post) < between * 0.55f; };
            pilot.Hold(Key::Jump);
            // He must have left the old post before the next wait begins, or that one would end at
            // once with him still standing there.
            pilot.Until(
                "take off", [&] { return pilot.GetMover().IsJumping(); }, 1, [&] { pilot.SteerTo(post); });
            pilot.Until(
                "stand on " + post, [&] { return pilot.GetState() == State::WaitPointJump; }, 3,
                [&] {
                    // The stick eases off over the last 0.12, to half at 0.06, so that he does not
                    // shoot past the post.
                    pilot.SteerTo(post, std::min(pilot.GetDistanceTo(post) / 0.12f, 1.0f));
                    pilot.GetPad().Hold(Key::Context, mayHold());
                });
            EXPECT_LT(pilot.GetDistanceTo(post), 0.01f) << post;
            // One frame with the key up makes the next Hold a new press, without which he would
            // not take off again.
            pilot.Release(Key::Jump);
            pilot.RunFrame();
        }
    }
}

TEST(Perches, LeadOnToWhoSteersThereAndOnlyJumps)
{
    Course course;
    PutLawn(course);
    for (const int post : { 1, 2, 3 })
        PutPerchPost(course, K_ForwardAxis * (0.55f * static_cast<float>(post)), 0.2f + 0.14f * static_cast<float>(post))
            .Named("Post" + std::to_string(post));
    Pilot pilot(course);
    JumpOnto(pilot, "Post1");

    // The stick stays ahead for both leaps, and the context button isn't touched in between. The
    // posts rise by 0.14, from 0.34 to 0.62.
    pilot.Steer(K_ForwardAxis);
    for (const char* const post : { "Post2", "Post3" }) {
        pilot.Wait(0.5f);
        pilot.Press(Key::Jump, 0.2f);
        pilot.WaitFor(State::WaitPointJump, 2);
        EXPECT_LT(pilot.GetDistanceTo(post), 0.01f) << post;
    }
}

TEST(Perches, LeadOnToWhoPushesAMomentAfterTheButtonAndLetNobodyFall)
{
    Course course;
    PutLawn(course);
    for (const int post : { 1, 2, 3, 4 })
        PutPerchPost(course, Vec3f{ 0.52f, 0, -0.2f } * static_cast<float>(post), 0.16f + 0.14f * static_cast<float>(post))
            .Named("Post" + std::to_string(post));
    for (const float late : { 0.05f, 0.15f, 0.25f, 0.35f, 0.45f }) {
        SCOPED_TRACE(late);
        Pilot pilot(course);
        for (const char* const post : { "Post1", "Post2" })
            JumpOnto(pilot, post);
        pilot.Wait(1.3f);
        // Press keeps the key down for this long, so late is also the time from the button to the
        // push. The push goes along x, about 21 degrees off the row of posts, and lasts 0.12 s.
        pilot.Press(Key::Jump, late);
        pilot.Steer(Vec3f{ 0.52f, 0, 0 }.Normalize());
        pilot.Wait(0.12f);
        pilot.Steer({});
        pilot.WaitFor(State::WaitPointJump, 2);
        // Up to 0.15 s the push must still bring him to Post3. Later ones may end on either post;
        // 0.5 lies between their heights of 0.44 and 0.58 and tells which one he has to be
        // standing on.
        EXPECT_LT(pilot.GetDistanceTo(late < 0.2f ? "Post3" : pilot.GetPosition().y > 0.5f ? "Post3" : "Post2"), 0.05f);
    }
}

/// Who only taps the button stays on the last one. It takes the stick to come back.
TEST(Perches, LeadBackOnlyToWhoPointsThere)
{
    Course course;
    PutLawn(course);
    const Vec3f first = K_ForwardAxis * 0.6f, last = first * 2;
    PutSunflower(course, first);
    PutSunflower(course, last);
    Pilot pilot(course);
    JumpOnto(pilot, first);

    const auto tap = [&] {
        pilot.Wait(1.3f);
        pilot.Press(Key::Jump, 0.12f);
        pilot.WaitFor(State::WaitPointJump, 3);
    };
    // The first tap takes him to the last flower. The other three have nowhere further to lead and
    // must set him down where he was.
    for (int taps = 1; taps <= 4; ++taps) {
        tap();
        EXPECT_LT(pilot.GetDistanceTo(last), 0.1f) << "after tap " << taps;
    }
    // The stick stays back through the wait inside tap, so it already points there when the button
    // comes.
    pilot.Steer(-K_ForwardAxis);
    tap();
    EXPECT_LT(pilot.GetDistanceTo(first), 0.1f);
}

/// Who has steered somewhere on a post, and lets go, means the next one at once, though its sign isn't there yet.
TEST(Perches, LeadOnToWhoHasJustLetGoOfTheStick)
{
    Course course;
    PutLawn(course);
    for (const int post : { 1, 2 })
        PutPerchPost(course, K_ForwardAxis * (0.55f * static_cast<float>(post)), 0.2f + 0.14f * static_cast<float>(post))
            .Named("Post" + std::to_string(post));
    for (const float after : { 0.0f, 0.15f, 0.3f }) {
        Pilot pilot(course);
        JumpOnto(pilot, "Post1");
        pilot.WaitFor(State::WaitPointJump, 1);

        // Half a second towards the side, where no post stands. What he then does without the
        // stick must not be spoiled by it, whether he jumps at once or 0.3 s later.
        pilot.Steer(Vec3f{ 1, 0, 0 });
        pilot.Wait(0.5f);
        pilot.Steer({});
        pilot.Wait(after);
        pilot.Press(Key::Jump, 0.2f);
        pilot.WaitFor(State::WaitPointJump, 2);
        EXPECT_LT(pilot.GetDistanceTo("Post2"), 0.01f) << after;
    }
}

TEST(Perches, LeadOnWithoutTheStick)
{
    Course course;
    PutLawn(course);
    for (const int post : { 1, 2, 3 })
        PutPerchPost(course, K_ForwardAxis * (0.55f * static_cast<float>(post)), 0.2f + 0.14f * static_cast<float>(post))
            .Named("Post" + std::to_string(post));
    for (const float rests : { 0.1f, 1.5f }) {
        Pilot pilot(course);
        JumpOnto(pilot, "Post1");
        pilot.WaitFor(State::WaitPointJump, 2);
        // Post3 comes twice because the row ends there: the third jump has to land on the post it
        // began from.
        for (const char* const post : { "Post2", "Post3", "Post3" }) {
            pilot.Wait(rests);
            pilot.Press(Key::Jump, 0.2f);
            pilot.WaitFor(State::WaitPointJump, 2);
            EXPECT_LT(pilot.GetDistanceTo(post), 0.01f) << rests;
        }
    }
}

/// The view turns to the next one as he lands: ahead means there at once. Whoever holds another key goes where that leads.
TEST(Perches, LeadOnToWhoHoldsAheadAsSoonAsHeHasLandedAndToNobodyElse)
{
    // From the first post the second lies about 69 degrees off the way he came. Ahead can mean it
    // only if the view has turned.
    constexpr Vec3f first{ 0, 0, 0.55f }, second{ 0.52f, 0, 0.75f };  // aside of who comes to the first

    Course course;
    PutLawn(course);
    PutPerchPost(course, first, 0.34f).Named("Post1");
    PutPerchPost(course, second, 0.48f).Named("Post2");
    for (const auto& [right, up, leadsOn] :
         { std::tuple{ 0.0f, 1.0f, true }, { 1.0f, 0.0f, false }, { 0.7f, 0.7f, false }, { 0.0f, -1.0f, false } }) {
        Pilot pilot(course);
        JumpOnto(pilot, "Post1");
        pilot.GetPad().SetStick(right, up);
        pilot.Wait(0.1f);
        // Read before the jump, while the stick is held, as a direction in the level. It is
        // compared below with the way he has gone.
        const Vec3f held = pilot.GetMover().RawStick;
        pilot.Press(Key::Jump, 0.2f);
        // Whoever isn't led on may come down on the lawn, so either ending will do.
        pilot.Until(
            "come down", [&] { return pilot.GetState() == State::WaitPointJump || pilot.IsOnGround(); }, 2);
        EXPECT_EQ(pilot.GetDistanceTo("Post2") < 0.01f, leadsOn) << right << ", " << up;
        // Not reaching Post2 isn't enough for the other three: they must have come more than 0.2
        // along the direction they held.
        EXPECT_TRUE(leadsOn || (pilot.GetPosition() - first).DotProduct(held) > 0.2f) << right << ", " << up;
    }
}

TEST(Perches, TurnWhoHoldsADirectionAtOnceAndLeaveTheJumpToHim)
{
    constexpr Vec3f aside{ -1, 0, 0 };

    Course course;
    PutLawn(course);
    for (const int post : { 1, 2 })
        PutPerchPost(course, K_ForwardAxis * (0.55f * static_cast<float>(post)), 0.3f).Named("Post" + std::to_string(post));
    Pilot pilot(course);
    JumpOnto(pilot, "Post1");
    pilot.WaitFor(State::WaitPointJump, 1);

    pilot.Steer(aside);
    pilot.Wait(0.3f);
    // A product of 0.9 allows him about 26 degrees beside the direction held.
    EXPECT_GT(pilot.GetMover().GetForwardXZ().DotProduct(aside), 0.9f);
    pilot.GetPad().Hold(Key::Dash, true);
    // Stick and dash key stay down for three seconds, and still he may not leave the post without
    // the jump key.
    pilot.Wait(3);
    EXPECT_EQ(pilot.GetState(), State::WaitPointJump);
}

TEST(Perches, HoldWhoComesToRestOnThemWithoutReaching)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, K_ForwardAxis * 0.6f, 0.3f).Named("Post");
    Pilot pilot(course);

    // Dropped from 0.5 above the post, with neither stick nor button, he has to be caught by
    // falling on to it.
    pilot.GetMover().TeleportAndHold(pilot.Locate("Post") + K_UpAxis * 0.5f);
    pilot.WaitFor(State::WaitPointJump, 2);
    EXPECT_LT(pilot.GetDistanceTo("Post"), 0.01f);
    EXPECT_FALSE(pilot.WasIn(State::LandPointJumpJump)) << "a card that stops the game would leave him above it";
}

TEST(Perches, AreCaughtOutOfASomersaultAboveThem)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, { 0, 0, 0.5f }, 0.3f).Named("Post");
    Pilot pilot(course);

    pilot.Press(Key::Jump, 0.1f);
    pilot.Press(Key::Jump);
    pilot.Until(
        "be above it", [&] { return pilot.GetState() == State::DoubleJump && pilot.GetDistanceTo("Post") < 0.1f; }, 2,
        [&] { pilot.Steer(K_ForwardAxis); });
    // The post is 0.3 high, so being above 0.5 and yet less than 0.1 away fits together only
    // because GetDistanceTo leaves out the height.
    EXPECT_GT(pilot.GetPosition().y, 0.5f);
    pilot.Press(Key::Context);
    pilot.Steer({});
    pilot.WaitFor(State::WaitPointJump, 1);
}

TEST(Perches, AreReachedStraightFromTheOnlyGroundWhenAScriptSaysSo)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, { 0, 0, 0.6f }, 0.3f);
    Pilot pilot(course);

    // The point is set before the state, as a script would do it; no key tells him where to go.
    // The post has no name here and is found as the one POINT_JUMP of the course.
    pilot.GetMover().Perch.Point = { pilot.Find("POINT_JUMP") };
    pilot.GetMover().SetState(State::LandPointJump);
    pilot.WaitFor(State::WaitPointJump, 1);

    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), { 0, 0.3f, 0.6f }), 0.001f);
}
