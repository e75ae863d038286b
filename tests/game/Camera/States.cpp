// How the camera wants to see the hero in what he does.

#include "Creatures/Enemies_G.h"
#include "Missions/MissionTemplate_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Beck.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/Enemies.h"
#include "Pieces/Missions.h"
#include "Pieces/Slides.h"
#include "Pieces/Springs.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Riding.h"

namespace {

// Rows of this type drive the first test below. Build lays the pieces before the pilot exists,
// Begin then brings the hero into the state, and the remaining fields hold what the settled camera
// must show: distance within 0.03, slope within 0.05 radians, and the two others as lower bounds.
// The later tests build their own courses and mostly ask for a cosine between the view and a level
// direction, or whether a point is on the screen.
struct View {
    const char*                  Of;
    std::function<void(Course&)> Build;
    std::function<void(Pilot&)>  Begin;
    float                        Distance;         ///< of the eye, from what it looks at
    float                        Slope;            ///< radians; below 0 it looks down
    // Compared with half a degree of slack, so 95 passes from just above 94.5.
    float                        FovDeg     = 95;  ///< at least
    // A row that leaves out this field puts no real demand on the direction, as a cosine doesn't
    // go below -1. With 0.75 the view may be about 41 degrees off forward, with 0.9 about 26.
    float                        LooksAhead = -1;  ///< cosine, at least, though the player had turned it to the side
};

// For rows where being there is enough. The test calls Begin without asking whether it is set, and
// an empty std::function would throw.
void Stand(Pilot&) {}

// Works only on a course whose Build has named a piece "Hold"; a new row that uses it must do the
// same.
void TakeHold(Pilot& pilot)
{
    JumpOnto(pilot, "Hold");
}

// Jetty, raft and start share the place 2 along the line, so the raft is within reach when Begin
// boards it. The river runs along z, and the quarter turn of the start sets him facing across it.
void PutRiver(Course& course)
{
    const BeckLine line({ {}, { 0, 0, 30 } });
    PutBeck(course, line, 0.45f);
    PutJetty(course, line, 2, 1);
    PutRaft(course, line.At(2));
    course.StartAt(line.At(2, 0.5f) + K_UpAxis * 0.15f, -K_Pi / 2);
}

// Rows are filled by position, so a new field belongs at the end of View or each row shifts. The
// pieces to hold begin 0.4 ahead on z, which is why forward is the direction asked of those rows.
const View Views[] = {
    { "a lawn", [](Course& course) { PutLawn(course); }, Stand, 0.51f, -0.2f },
    { "a platform volume",
      [](Course& course) {
          PutLawn(course);
          // He needn't move for this one: the volume alone must change the view, to 0.52 radians
          // down, where the bare lawn has 0.2.
          course.PutVolume("PlatformCameraAgent_G", {}, { 1, 1, 1 });
      },
      Stand, 0.54f, -0.52f },
    { "a wall",
      [](Course& course) {
          PutLawn(course);
          PutIvyWall(course, { 0, 0, 0.4f }, { 2, 2, 1 }).Named("Hold");
      },
      TakeHold, 0.42f, -0.24f, 109, 0.75f },
    { "a pole",
      [](Course& course) {
          PutLawn(course);
          PutPole(course, { 0, 0.45f, 0.4f }, 0.45f).Named("Hold");
      },
      TakeHold, 0.7f, -0.14f, 95, 0.75f },
    { "a rope",
      [](Course& course) {
          PutLawn(course);
          PutRope(course, { 0, 0.1f, 0.4f }, { 0, 0.1f, 3 }).Named("Hold");
      },
      TakeHold, 0.51f, -0.23f, 95, 0.9f },
    { "a beam",
      [](Course& course) {
          PutLawn(course);
          PutBeam(course, { 0, 0.2f, 0.4f }, { 0, 0.2f, 3 }).Named("Hold");
      },
      TakeHold, 0.51f, -0.2f, 95, 0.9f },
    { "a post",
      [](Course& course) {
          PutLawn(course);
          PutPerchPost(course, { 0, 0, 0.4f }, 0.25f).Named("Hold");
      },
      TakeHold, 0.51f, -0.2f, 95, 0.9f },
    { "a raft", PutRiver, [](Pilot& pilot) { BoardRaft(pilot); }, 0.63f, -0.35f },
    { "a slide",
      [](Course& course) {
          // The block's top is at height 0 and ends at z = 0.5, just where the slide starts, so he
          // can go from one to the other without a step. The slide falls 3 over 9.5, about 0.31
          // radians, and the expected view looks down slightly more steeply.
          PutBlock(course, { -1, -1, -1 }, { 1, 0, 0.5f });
          PutSlide(course, { { 0, 0, 0.5f }, { 0, -3, 10 } });
      },
      [](Pilot& pilot) {
          // From 0.5 to 10 this is little more than a third of the way, so there is slide left
          // under him while the camera settles.
          GlideTo(pilot, { 0, 0, 4 });
      },
      0.42f, -0.34f, 100 },
};

}  // namespace

// The view is first turned aside by hand, then the state begins. Only so does the check on
// LooksAhead show that the state brings the view round, and not that it had been forward from the
// start.
TEST(FollowCamera, SeesHimAsWhatHeIsOnWants)
{
    constexpr float aside = 0.3f, settling = 0.8f;  // seconds

    for (const View& view : Views) {
        SCOPED_TRACE(view.Of);
        Course course;
        view.Build(course);
        Pilot pilot(course);
        pilot.GetPad().SetCameraStick(-1, 0);
        pilot.Wait(aside);
        // Released before the state begins; a stick still held would go on turning the view and
        // spoil the comparison.
        pilot.GetPad().Rest();
        pilot.Wait(settling);

        view.Begin(pilot);
        pilot.Wait(settling);
        pilot.TakePicture(view.Of);

        EXPECT_NEAR(Vec3f::Distance(pilot.GetEye(), CameraOf(pilot).GetTarget()), view.Distance, 0.03f);
        // The direction has length 1, so the arcsine of its height is the angle from level: a y of
        // -0.199 gives -0.2.
        EXPECT_NEAR(std::asin(LensOf(pilot).GetDirection().y), view.Slope, 0.05f);
        EXPECT_GT(LensOf(pilot).GetFov(), K_DegToRad(view.FovDeg - 0.5f));
        EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), view.LooksAhead);
    }
}

TEST(FollowCamera, ShowsTheNextPostToWhoeverComesUpFromWhicheverSide)
{
    // Seen from above, this is a heading of about 1.19 radians. Of the headings below, 1.2
    // therefore comes up along the row and -1.9 almost against it.
    constexpr Vec3f row{ 0.5f, 0, 0.2f };
    constexpr float turning = 2.5f;  // seconds

    for (const float heading : { 0.0f, 0.8f, 1.2f, 2.4f, 3.1f, -1.9f, -1.4f, -0.9f }) {
        SCOPED_TRACE(heading);
        Course course;
        PutLawn(course);
        PutPerchPost(course, {}, 0.3f).Named("First");
        PutPerchPost(course, row, 0.44f).Named("Second");
        PutPerchPost(course, row * 2, 0.58f).Named("Last");
        // The start lies half a unit before the first post, whatever the heading, and he faces the
        // post. For 1.2 that is about (-0.47, 0, -0.18).
        course.StartAt(TurnedAboutUp(K_ForwardAxis * -0.5f, heading), heading);
        Pilot pilot(course);
        for (const char* const post : { "First", "Second", "Last" }) {
            JumpOnto(pilot, post);
            pilot.Wait(turning);
            // Also asked on the last post, where no other follows: the view must then keep to the
            // row and not turn back. 0.95 allows about 18 degrees.
            EXPECT_GT(LooksAlong(pilot, row), 0.95f) << post;
        }
    }
}

TEST(FollowCamera, LooksWhereHeLooksWhenWhoeverHasTurnedOnAPostAsksForTheViewAhead)
{
    Course course;
    PutLawn(course);
    PutPerchPost(course, { 0, 0, 0.4f }, 0.3f).Named("Post");
    Pilot pilot(course);
    JumpOnto(pilot, "Post");
    pilot.Wait(1);
    for (const float side : { -1.0f, 1.0f }) {
        // Back and to one side, so that he turns on the post. The second round starts from the
        // heading and view that the first one left.
        pilot.GetPad().SetStick(side, -1);
        pilot.Wait(0.6f);
        pilot.GetPad().SetStick(0, 0);
        pilot.Press(Key::RightStick);
        pilot.Wait(3);
        // Measured against his heading at this moment, so it doesn't matter how far he got round
        // in 0.6 seconds.
        EXPECT_GT(LooksAlong(pilot, pilot.GetMover().GetForwardXZ()), 0.95f);
    }
}

TEST(FollowCamera, NeverLooksBackFromThePostThatHeCameTo)
{
    constexpr Vec3f row{ 0.5f, 0, 0 };
    constexpr float turning = 2.5f;

    struct Case {
        const char* From;
        Vec3f       Start;
        float       Heading;
        const char* Post;
        Vec3f       Shown;
    };
    // The headings point from the start to the post: in the first case the way is (0.25, 0, 0.45),
    // whose angle is about 0.5. On the high post he is to go on looking the way he came, as the
    // low one lies behind him; on the low post he is to look along the row to the high one.
    const Case cases[] = {
        { "the lower post's side", row / 2 + Vec3f{ 0, 0, -0.45f }, 0.5f, "High", Vec3f{ 0.25f, 0, 0.45f } },
        { "the higher post's side", { 0.3f, 0, -0.4f }, -0.64f, "Low", row },
        { "far from the higher post", -row, K_Pi / 2, "Low", row },
    };
    for (const Case& which : cases) {
        SCOPED_TRACE(which.From);
        Course course;
        PutLawn(course);
        PutPerchPost(course, {}, 0.25f).Named("Low");
        PutPerchPost(course, row, 0.33f).Named("High");
        course.StartAt(which.Start, which.Heading);
        Pilot pilot(course);
        JumpOnto(pilot, which.Post);
        pilot.Wait(turning);
        EXPECT_GT(LooksAlong(pilot, which.Shown), 0.95f);
        EXPECT_GT(pilot.GetMover().GetForwardXZ().DotProduct(Unit(which.Shown)), 0.9f) << "he looks there himself";

        pilot.GetPad().SetCameraStick(1, 0);
        pilot.Wait(0.5f);
        pilot.GetPad().Rest();
        pilot.Wait(turning);
        // The player's own turn must outlast the same time that the view had for settling before.
        // Below 0.8 means still more than about 37 degrees away.
        EXPECT_LT(LooksAlong(pilot, which.Shown), 0.8f) << "he looks round";
    }
}

TEST(FollowCamera, LooksWhereASpoonThrowsHim)
{
    // He runs forward to the spoon and is thrown the opposite way, so the view has to come about
    // by half a turn.
    constexpr Vec3f spoon{ 0, 0, 0.6f }, goal{ 0, 0, -6 };  // over his head, backwards

    for (const bool onToadstool : { false, true })
        for (const float hand : { 0.0f, 0.6f }) {
            SCOPED_TRACE(testing::Message() << (onToadstool ? "onto a toadstool" : "onto the lawn") << ", turned by " << hand);
            Course course;
            PutLawn(course, 9);
            PutCatapult(course, spoon, goal, 1.8f);
            if (onToadstool)
                PutToadstool(course, goal);
            course.Mark("SMELLO", { 6, 0, 0 }).Define("CONDITION_OBJECT");
            Pilot pilot(course);

            pilot.Hold(Key::Jump);
            pilot.Until(
                "take off", [&] { return pilot.GetMover().IsJumping(); }, 1, [&] { pilot.SteerTo(spoon); });
            pilot.Hold(Key::Context);
            // Turned by hand while he is on his way to the spoon, or not at all when it is 0; the
            // checks after the throw are the same for both.
            pilot.GetPad().SetCameraStick(hand, 0);
            pilot.Until(
                "get onto the spoon", [&] { return pilot.GetMover().IsOnBumper(); }, 2, [&] { pilot.SteerTo(spoon); });
            pilot.GetPad().Rest();
            // The goal has a negative z, so "less than" means farther: past -4.2, which is 70
            // percent of the way from the origin.
            pilot.Until("fly", [&] { return pilot.GetPosition().z < 0.7f * goal.z; });
            EXPECT_GT(LooksAlong(pilot, goal), 0.9f);
            pilot.Until("land", [&] { return pilot.GetPosition().y < 0.3f; });
            // A toadstool throws up whoever lands on it, so the view has to hold for longer there
            // than on the lawn.
            pilot.Wait(onToadstool ? 3 : 0.2f);
            EXPECT_GT(LooksAlong(pilot, goal), 0.97f);
        }
}

TEST(FollowCamera, StaysWhereItIsWhileWhoASpringHasThrownUpSteersBack)
{
    constexpr Vec3f ahead{ 0, 0, 1 };
    constexpr float thrown = 0.9f;

    Course course;
    PutLawn(course);
    PutToadstool(course, ahead * 0.7f);
    Pilot pilot(course);

    pilot.Hold(Key::Jump);
    // Steers to the toadstool until it has him, then pulls back. The wait for his landing gives no
    // steering of its own, so the stick stays as it was last left here.
    pilot.Until(
        "be thrown up", [&] { return pilot.GetPosition().y > thrown; }, 3,
        [&] { pilot.GetMover().IsOnBumper() ? pilot.GetPad().SetStick(0, -1) : pilot.SteerTo(ahead * 0.7f); });
    pilot.Until("come down", [&] { return pilot.IsOnGround(); });
    EXPECT_GT(LooksAlong(pilot, ahead), 0.9f);
}

// Both rounds are the same fight; only the short push on the camera stick differs, and it must be
// enough to keep the camera from looking down by itself.
TEST(FollowCamera, LooksDownOnAFightUnlessThePlayerHasChosenAHeight)
{
    for (const bool chooses : { false, true }) {
        Course course;
        PutLawn(course);
        PutBeetle(course, { 0, 0, 2 });
        Pilot pilot(course);
        if (chooses) {
            pilot.GetPad().SetCameraStick(0, 1);
            pilot.Wait(0.1f);
            pilot.GetPad().Rest();
            pilot.Wait(1);
        }

        // Starts at level and keeps the steepest look of the whole 2.5 seconds, so a dip that
        // passes before the end counts too.
        float lowest = 0;
        pilot.GetPad().SetStick(0, 1);
        for (const float end = pilot.GetTime() + 2.5f; pilot.GetTime() < end; pilot.RunFrame())
            lowest = std::min(lowest, std::asin(LensOf(pilot).GetDirection().y));
        // Demands both ways at once: below -0.33 radians without a choice, and at no time below it
        // after one.
        EXPECT_EQ(lowest < -0.33f, !chooses);
    }
}

TEST(FollowCamera, TurnsUntilAStruckEnemyIsSeenWhereverItFlew)
{
    const CameraCommand anew{ .Snap = true };
    for (const float turn : { 0.0f, K_Pi / 2, K_Pi }) {
        SCOPED_TRACE(turn);
        Course course;
        PutLawn(course);
        PutBeetle(course, { 0, 0, 0.9f });
        Pilot pilot(course);
        AwaitState(pilot, "BEETLE", State::NearAttack);
        const CreaturesMove_G& beetle = *FindCreature(pilot, "BEETLE");
        // With 0 the view points at the beetle, with a quarter turn it has it to the side, and
        // with half a turn behind the eye. It is taken only once the beetle attacks, as its place
        // changes until then.
        const Vec3f            view   = TurnedAboutUp(FlatDirection(beetle.GetPosition() - pilot.GetPosition()), turn);
        CameraOf(pilot).BeginFrom(view);
        CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, &anew);

        pilot.Press(Key::Context);
        AwaitState(pilot, "BEETLE", State::Dazed);
        pilot.Wait(1.5f);
        EXPECT_EQ(beetle.GetState(), State::Dazed);
        EXPECT_TRUE(IsOnScreen(pilot, beetle.GetPosition()));
        // For 0 and a quarter turn the view must stay within about 41 degrees of where it began;
        // for half a turn it must leave that range, or the beetle couldn't be seen.
        EXPECT_EQ(LooksAlong(pilot, view) > 0.75f, turn < K_Pi) << "only a little aside, when it was in the picture, or beside it";
    }
}

TEST(FollowCamera, TurnsToWhoAttacksHimFromBehindTheEyeAlsoFromAfar)
{
    for (const float away : { 0.9f, 1.8f }) {
        SCOPED_TRACE(away);
        Course course;
        PutLawn(course);
        // On the lawn the eye is about half a unit behind him, so even the nearer toad, at 0.9, is
        // behind the eye.
        PutToad(course, { 0.2f, 0, -away }).Define("FORCED");  // also unseen
        Pilot pilot(course);
        AwaitState(pilot, "TOAD", State::AttackThrow);
        pilot.Wait(1);
        EXPECT_TRUE(IsOnScreen(pilot, FindCreature(pilot, "TOAD")->GetPosition()));
    }
}

TEST(FollowCamera, TurnsALittleToWhoIsAboutToChargeAndElseLeavesThePlayerHisView)
{
    constexpr float little = 0.7f;  // radians

    struct Tup {
        Vec3f Place;
        bool  IsShown;
    };
    // Only the first place, ahead and to the side, is worth a turn. The other two lie behind him,
    // and there the view may move by no more than 0.1 radians.
    for (const auto& [place, isShown] : { Tup{ { 1.35f, 0, 0.8f }, true }, { { 1.5f, 0, -0.2f }, false }, { { 0, 0, -1.5f }, false } }) {
        SCOPED_TRACE(place.x);
        Course course;
        PutLawn(course);
        PutTup(course, place);
        Pilot pilot(course);
        AwaitState(pilot, "TUP", State::AttackCharge);
        const CreaturesMove_G& tup = *FindCreature(pilot, "TUP");
        // The state begins before the charge itself does. The time between is what the camera has
        // for its turn, so the checks wait for the animation.
        pilot.Until("see it set off", [&] { return tup.AnimId == Anim::Charge; });
        EXPECT_EQ(IsOnScreen(pilot, tup.GetPosition()), isShown);
        EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), std::cos(isShown ? little : 0.1f)) << "his keys mean what they meant";
    }
}

TEST(FollowCamera, LeavesWhoHoldsOneKeyOnAStraightWayPastHisEnemiesAndStaysWhenHeStops)
{
    constexpr float little = 0.2f;  // radians

    for (const float rate : { 12.0f, 60.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PutToad(course, { 0.9f, 0, 0.8f });
        PutBeetle(course, { -0.9f, 0, 1.2f });
        PutTup(course, { 1.6f, 0, -1 });
        Pilot pilot(course, { .FramesPerSecond = rate });
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1.6f);
        // The stick works relative to the view, so a camera drawn to one of the enemies would bend
        // his way, and x would leave 0.
        EXPECT_NEAR(pilot.GetPosition().x, 0, 0.05f);
        EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), std::cos(little));

        pilot.GetPad().Rest();
        // Looked at in each frame, as a view that swings away and returns would pass a single
        // check at the end. The message counts from the release: with end one second after it, a
        // quarter of a second in gives 0.25.
        for (const float end = pilot.GetTime() + 1; pilot.GetTime() < end; pilot.RunFrame())
            ASSERT_GT(LooksAlong(pilot, K_ForwardAxis), std::cos(little)) << "after " << 1 - end + pilot.GetTime() << " s";
    }
}

TEST(FollowCamera, LooksOverHisHeadAtWhoFightsHimFromBehindIt)
{
    const auto getHeight = [](const Pilot& pilot, const Vec3f& point) {
        Vec2f screen;
        float depth;
        CameraOf(pilot).GetViewport()->ProjectPoint(point, screen, depth);
        // The screen's y grows downwards; turned over, a greater value is higher in the picture.
        return 1 - screen.y;
    };
    Course course;
    PutLawn(course);
    PutToad(course, { 0, 0, 0.6f });
    Pilot pilot(course);
    AwaitState(pilot, "TOAD", State::AttackThrow);
    pilot.Wait(1);
    const CreaturesMove_G& toad = *FindCreature(pilot, "TOAD");
    // The toad's middle must appear above a point 1.2 times his height over his feet, by a
    // twentieth of the picture, so that his head doesn't cover it.
    EXPECT_GT(getHeight(pilot, toad.GetPosition() + K_UpAxis * (toad.GetHeight() / 2)),
              getHeight(pilot, pilot.GetPosition() + K_UpAxis * (1.2f * pilot.GetMover().GetHeight())) + 0.05f);
}

TEST(FollowCamera, KeepsAThiefInThePictureOfWhoeverRunsAfterHim)
{
    constexpr float comesRound = 1, longest = 3;  // seconds

    for (const float rate : { 15.0f, 60.0f })
        for (const float aside : { -1.0f, 1.0f }) {
            SCOPED_TRACE(testing::Message() << aside << " at " << rate);
            Course course;
            PutLawn(course);
            PutStoat(course, { 0, 0, 2.6f });
            PutCarriable(course, Carriable::Sack, { 0, 0, 0.4f });
            Pilot                  pilot(course, { .FramesPerSecond = rate });
            const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
            PickUp(pilot, "IT_SACK");
            pilot.WalkTo({ 0.3f * aside, 0, 1.7f });
            pilot.Until("see it taken", [&] { return stoat.GetLoad() != nullptr; });
            pilot.GetPad().SetStick(aside, 0);
            float hidden = 0;
            for (const float from = pilot.GetTime(); pilot.GetTime() < from + longest; pilot.RunFrame())
                hidden += pilot.GetTime() > from + comesRound && !IsOnScreen(pilot, stoat.GetPosition()) ? pilot.GetStep() : 0;
            EXPECT_LT(hidden, 0.3f);
        }
}

TEST(FollowCamera, ShowsTheEnemyThatHeRunsBackTo)
{
    constexpr float comesRound = 1.5f;  // seconds

    for (const float rate : { 20.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        constexpr Vec3f place{ 0.2f, 0, 0.9f };
        Course          course;
        PutLawn(course);
        PutToad(course, place);
        Pilot pilot(course, { .FramesPerSecond = rate });
        // Sets him 2.3 beyond the toad and facing away from it. The camera is reset next, so that
        // it starts behind him there and not from its view of the old place.
        pilot.GetMover().TeleportOriented({ 0, 0, 3.2f }, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.5f);
        pilot.GetPad().SetStick(0, -1);
        pilot.Wait(comesRound);
        EXPECT_TRUE(IsOnScreen(pilot, place));
    }
}

/// He holds one key, and looks for the next flag.
TEST(FollowCamera, ShowsTheNextFlagOfARaceToWhoeverRunsOn)
{
    constexpr float comesRound = 1.2f;  // seconds

    for (const float rate : { 20.0f, 144.0f })
        for (const Vec2f& key : { Vec2f{ 0, 1 }, { 1, 0 } }) {
            SCOPED_TRACE(testing::Message() << key.x << ", " << key.y << " at " << rate);
            // From the first flag the next one lies at (3, 0, -3), to the right and back, while
            // the keys held lead ahead or to the right. So neither key points at it, and the
            // camera has to find it.
            constexpr Vec3f ring{ 0, 0, 1 }, first{ 0, 0, 3 }, next{ 3, 0, 0 };
            Course          course;
            PutLawn(course);
            PutLap(course, ring, { first, next });
            Pilot pilot(course, { .FramesPerSecond = rate });
            BeginMission(pilot, "MISSION_TIMECOUNT1");
            pilot.Until(
                "pass the first flag", [&] { return FindMission("MISSION_TIMECOUNT1")->GetTally()->Done == 1; }, 10,
                [&] { pilot.SteerTo(first); });
            // From here on the key stays fixed, whereas until the first flag he was steered anew
            // towards it.
            pilot.GetPad().SetStick(key.x, key.y);
            pilot.Wait(comesRound);
            EXPECT_TRUE(IsOnScreen(pilot, next));
        }
}

TEST(FollowCamera, ShowsWhomHeFightsBesideHisBack)
{
    const auto getSide = [](const Pilot& pilot, const Vec3f& point) {
        Vec2f screen;
        float depth;
        CameraOf(pilot).GetViewport()->ProjectPoint(point, screen, depth);
        return screen.x;
    };
    constexpr float                                            halfOfBoth = 0.07f;  // of the picture's width
    // Lambdas without captures turn into plain function pointers, which gives the three ways of
    // placing a foe one type for the table.
    const std::pair<const char*, Spot (*)(Spot, const Vec3f&)> foes[]     = {
            { "BEETLE", [](Spot in, const Vec3f& place) { return PutBeetle(in, place); } },
        { "TOAD", [](Spot in, const Vec3f& place) { return PutToad(in, place); } },
        { "STOAT", [](Spot in, const Vec3f& place) { return PutStoat(in, place); } },
    };
    for (const auto& [name, put] : foes) {
        SCOPED_TRACE(name);
        Course course;
        PutLawn(course);
        put(course, { 0, 0, 1 });
        Pilot pilot(course);
        AwaitCreature(pilot, name);
        Strike(pilot, name);
        pilot.Wait(0.6f);
        // A copy, so that both checks below use the same place.
        const Vec3f foe = FindCreature(pilot, name)->GetPosition();
        EXPECT_TRUE(IsOnScreen(pilot, foe));
        // Either side will do. With him at 0.5 of the width, the foe must be left of 0.43 or right
        // of 0.57.
        EXPECT_GT(std::abs(getSide(pilot, foe) - getSide(pilot, pilot.GetPosition())), halfOfBoth);
    }
}
