/*
 * Plays the hero through small courses and measures what the following camera shows of him, with
 * two tests at the end for the free camera and for effects tied to the view. A test puts its
 * pieces into a Course, or names a level, before it creates the Pilot that plays it. From there it
 * sets sticks and keys, lets simulated time pass and compares the eye, direction and target of the
 * lens. Sticks stay as they were set until they are changed or rested. Many tests repeat at
 * several frame rates, because the camera has to behave alike at all of them.
 */
#include "Agents/ParticlesAgent_K.h"
#include "Craft/Spray.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Climbing.h"
#include "Pieces/Daylight.h"
#include "Pieces/Hazards.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Vocabulary/Names.h"
#include "Writer/Zone.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Clutter.h"
#include "game/Pilot/Missions.h"

#include <SDL.h>

namespace {

// With z ahead, x is to his left. A stick held to the right therefore leads towards negative x.
constexpr Vec3f Left{ 1, 0, 0 };
constexpr Vec3f Chest{ 0, 0.1f, 0 };

/// How far the view turns, in radians to the left, while the camera stick is held for a while and let go.
float TurnWithStick(Pilot& pilot, float x, float seconds)
{
    // Only the level part of the view is compared, so that a change of pitch doesn't count as a
    // turn.
    const Vec3f before = FlatDirection(LensOf(pilot).GetDirection());
    pilot.GetPad().SetCameraStick(x, 0);
    pilot.Wait(seconds);
    pilot.GetPad().Rest();
    // The view eases out after the stick is let go, and the measured angle includes that.
    pilot.Wait(0.6f);
    const Vec3f after = FlatDirection(LensOf(pilot).GetDirection());
    // Signed by the vertical part of the cross product: from z to x gives y = 1 and a dot product
    // of 0, hence +90 degrees, to the left. More than half a turn would wrap round.
    return std::atan2(before.Cross(after).y, before.DotProduct(after));
}

}  // namespace

TEST(FollowCamera, SwingsBehindTheHeroAndShowsWhereHeGoes)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    pilot.TakePicture("camera_start");
    EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), 0.999f);
    EXPECT_NEAR(Flat(pilot.GetEye() - CameraOf(pilot).GetTarget()).GetNorm(), 0.5f, 0.02f);

    // The legs go left, back and left again, so that each begins with a quarter turn.
    for (const Vec3f& goal : { Vec3f{ 3, 0, 0 }, Vec3f{ 3, 0, -3 }, Vec3f{ 6, 0, -3 } }) {
        // Taken before he sets off, since it can't be had from his position once he has arrived.
        const Vec3f way = Unit(goal - pilot.GetPosition());
        pilot.Until(
            "arrive", [&] { return pilot.GetDistanceTo(goal) < 0.2f; }, 10,
            [&] {
                pilot.SteerTo(goal);
                // Checked in every frame of the run, as he may leave the picture only for a moment
                // in the turn.
                ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + Chest));
            });
        pilot.TakePicture("camera_run");
        EXPECT_GT(LooksAlong(pilot, way), 0.95f);
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + way * 3));
    }
}

TEST(FollowCamera, ComesRoundBehindWhoRunsAsideAndLeavesHimOnHisWay)
{
    constexpr float seconds = 1.5f;

    // One way of holding the left stick, and what the view and the hero should do in answer.
    struct Hold {
        float Right, Ahead;
        float Least, Most;  ///< radians by which the view turns meanwhile
        bool  Straight;     ///< he runs; ahead he steers by the view
    };
    for (const Hold& hold : { Hold{ 1, 0, 0.2f, 0.9f, true }, Hold{ -1, 0, 0.2f, 0.9f, true }, Hold{ 1, -1, 1.5f, 2.4f, true },
                              Hold{ 0, -1, 1.4f, 2, true }, Hold{ 1, 1, 0.4f, 1.4f, true }, Hold{ 0.4f, 1, 0.1f, 1.4f, false } }) {
        for (const float rate : { 30.0f, 60.0f, 144.0f }) {
            SCOPED_TRACE(testing::Message() << hold.Right << ", " << hold.Ahead << " at " << rate);
            Course course;
            PutLawn(course);
            Pilot pilot(course, { .FramesPerSecond = rate });
            pilot.GetPad().SetStick(hold.Right, hold.Ahead);
            pilot.Wait(seconds);
            const float turned = std::abs(YawBetween(K_ForwardAxis, LensOf(pilot).GetDirection()));
            EXPECT_GE(turned, hold.Least);
            EXPECT_LE(turned, hold.Most);
            // Where he should go if the first view decided for the whole run. The sign of Right
            // flips because x is to the left: right and back, (1, -1), becomes the direction of
            // (-1, 0, -1).
            const Vec3f way = Unit(Vec3f{ -hold.Right, 0, hold.Ahead });
            // He starts at the origin, so his position is also the way he went. The limit of 0.998
            // allows about 3.6 degrees. In the last case he has to miss it, because the view that
            // he steers by comes round meanwhile.
            EXPECT_EQ(FlatDirection(pilot.GetPosition()).DotProduct(way) > 0.998f, hold.Straight);
        }
    }
}

TEST(FollowCamera, TurnedByHandItTurnsTheWayOfWhoRunsAside)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    pilot.GetPad().SetStick(1, 0);
    pilot.Wait(0.5f);
    const Vec3f before = pilot.GetMover().GetRotation().RotateVec3(K_ForwardAxis), view = LensOf(pilot).GetDirection();
    pilot.GetPad().SetCameraStick(1, 0);
    pilot.Wait(0.5f);
    const Vec3f after = pilot.GetMover().GetRotation().RotateVec3(K_ForwardAxis);
    // He turns by as much as the view does, which means that the held stick is read anew against
    // the turned view.
    EXPECT_NEAR(YawBetween(before, after), YawBetween(view, LensOf(pilot).GetDirection()), 0.25f);
    // Without this the test would also pass if neither of them turned.
    EXPECT_GT(std::abs(YawBetween(before, after)), 0.5f);
}

/// However hard the mouse is pushed, and also while the view was just coming round behind him.
TEST(FollowCamera, TurnedByHandItTurnsTheWayOfWhoRunsAhead)
{
    for (const float rate : { 15.0f, 60.0f, 144.0f })
        for (const bool comesRound : { false, true })
            for (const int pixels : { 60, 800 }) {
                SCOPED_TRACE(testing::Message() << pixels << " at " << rate << (comesRound ? ", coming round" : ""));
                Course course;
                PutLawn(course);
                Pilot pilot(course, { .FramesPerSecond = rate });
                // A short run aside and the button set the view in motion behind him, so that the
                // mouse interrupts a turn under way.
                if (comesRound) {
                    pilot.GetPad().SetStick(1, 0);
                    pilot.Wait(0.4f);
                    pilot.GetPad().Rest();
                    pilot.Press(Key::RightStick);
                }
                pilot.GetPad().SetStick(0, 1);
                pilot.Wait(0.1f);
                SDL_Event event{ .motion = { .type = SDL_MOUSEMOTION, .xrel = pixels } };
                // The whole movement comes as a single event, so 800 pixels arrive in one frame.
                // That is the hardest push for a camera that turns him and itself together.
                SDL_PushEvent(&event);
                pilot.Wait(0.8f);
                EXPECT_GT(LooksAlong(pilot, pilot.GetMover().GetForwardXZ()), 0.97f);
            }
}

/// What he passes, or slides along, pushes the eye aside: he doesn't turn to it, and the view soon is behind him again.
TEST(FollowCamera, LeavesWhoHoldsOnlyForwardOnAStraightWayPastPilesAndWalls)
{
    constexpr float seconds  = 4;
    // The view may swing by up to half a radian as the eye is pushed aside, but the direction in
    // which he steers at the end must be nearly the one he began with.
    constexpr float straight = 0.02f, aside = 0.5f;  // radians

    struct Run {
        Vec3f From;
        float Heading;
    };
    const std::pair<const char*, std::vector<Run>> levels[] = {
        { "MB",
          { { { 3.2f, 0, 1.45f }, 1.57f }, { { 3.2f, 0, 1.3f }, 1.3f }, { { 6.25f, 0, 2.45f }, 1.63f }, { { 4.6f, 0, 5.57f }, -1.4f } } },
        { "YARD", { { { 0.3f, 0, 0.8f }, 0.96f }, { { -3, 0, 4.4f }, 3.15f } } },
        { "KN", { { { 2.3f, 0, 2.1f }, 1.17f } } },
    };
    for (const float rate : { 30.0f, 60.0f })
        for (const auto& [level, runs] : levels) {
            Pilot pilot(
                { .Play = Lines::PlayLevel(level, "P_PAKO"), .Lines = "CheatNoRtc ON", .FramesPerSecond = rate, .AwaitsHero = false });
            WaitForControl(pilot, 40);
            for (const Run& run : runs) {
                SCOPED_TRACE(testing::Message() << level << ", " << run.From.x << " " << run.From.z << " at " << rate);
                // The runs of a level share one pilot, so each first drops the stick of the last,
                // then moves him and resets the camera.
                pilot.GetPad().Rest();
                pilot.Wait(0.5f);
                pilot.GetMover().TeleportOriented(run.From, TurnAbout(K_UpAxis, run.Heading));
                pilot.GetHero().ResetCamera();
                pilot.Wait(0.3f);
                // Read after the camera has settled behind him, and before the stick is pushed.
                // Both limits are measured from here.
                const Vec3f way = LensOf(pilot).GetDirection();
                pilot.GetPad().SetStick(0, 1);
                for (const float end = pilot.GetTime() + seconds; pilot.GetTime() < end; pilot.RunFrame())
                    ASSERT_LT(std::abs(YawBetween(way, LensOf(pilot).GetDirection())), aside);
                EXPECT_LT(std::abs(YawBetween(way, pilot.GetMover().RawStick)), straight);
            }
        }
}

TEST(FollowCamera, GoesWithHimRoundACorner)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        // The wall stands across the view one unit ahead of him while he runs along it. The camera
        // must still come round as it does in the open.
        PutBlock(course, { -4, 0, 1 }, { 4, 1.5f, 1.3f }, "BRICKS");
        Pilot pilot(course, { .FramesPerSecond = rate });
        pilot.GetPad().SetStick(1, 0);
        pilot.Wait(1);
        EXPECT_GT(std::abs(YawBetween(K_ForwardAxis, LensOf(pilot).GetDirection())), 0.4f);
    }
}

TEST(FollowCamera, TheStickTurnsItAlikeAtAnyFrameRate)
{
    std::vector<float> turns;
    // The rate of 60 comes first because the others are compared with turns[0].
    for (const float rate : { 60.0f, 30.0f, 144.0f, 500.0f }) {
        Course course;
        PutLawn(course);
        Pilot pilot(course, { .FramesPerSecond = rate });
        turns.push_back(TurnWithStick(pilot, 1, 0.5f));
        // With the stick at rest this shows only what is left of the earlier turn.
        EXPECT_NEAR(TurnWithStick(pilot, 0, 0.1f), 0, 0.01f) << "goes on turning at " << rate;
    }
    EXPECT_LT(turns[0], -1) << "it looks where the stick points";
    // A turn to the right is negative, so the tolerance needs the minus sign: a turn of -2 allows
    // 0.3 either way.
    EXPECT_THAT(turns, testing::Each(testing::FloatNear(turns[0], -0.15f * turns[0])));
}

TEST(FollowCamera, TurnsSmoothlyWhileItIsHeldUpOrDown)
{
    constexpr float steepest = 1.15f;  // radians

    for (const float ground : { 0.0f, -0.4f }) {  // around the block that he stands on
        for (const float upwards : { -1.0f, 1.0f }) {
            SCOPED_TRACE(testing::Message() << "ground at " << ground << ", stick at " << upwards);
            Course course;
            PutLawn(course, 8, { 0, ground, 0 });
            // The top of the block is at 0 in both cases. Around it the ground is either level
            // with his feet or 0.4 lower, which leaves the eye more room to sink.
            PutBlock(course, { -0.1f, ground - 0.1f, -0.1f }, { 0.1f, 0, 0.1f });
            Pilot pilot(course);

            pilot.GetPad().SetCameraStick(1, upwards);
            float turned = 0, lastTurn = 0, lowest = 0;
            int   reversals = 0;
            Vec3f view      = LensOf(pilot).GetDirection();
            for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end; view = LensOf(pilot).GetDirection()) {
                pilot.RunFrame();
                // The stick points right, which YawBetween counts as negative. Negated, a steady
                // turn adds up to a positive sum.
                const float turn = -YawBetween(view, LensOf(pilot).GetDirection());
                // Summed frame by frame, because a turn of 5 radians can't be read from the first
                // and last view alone.
                turned += turn;
                // The product is negative only when two successive turns go opposite ways. A frame
                // without any turn isn't a reversal.
                reversals += turn * lastTurn < 0;
                lastTurn = turn;
                lowest   = std::min(lowest, LensOf(pilot).GetDirection().y);
            }
            EXPECT_GT(turned, 5);
            EXPECT_EQ(reversals, 0);
            // The y of a unit direction is the sine of its pitch, so the lowest one tells how
            // steeply the camera ever looked down.
            EXPECT_GT(std::asin(lowest), -steepest);
        }
    }
}

TEST(FollowCamera, KeepsUpWithHimAlikeAtAnyFrameRate)
{
    constexpr float running = 1.2f, turning = 0.4f;  // seconds

    struct Look {
        float Behind;  ///< of the eye, as he runs
        float Turned;  ///< radians, after he has turned to the left
        float Above;   ///< of what it looks at, while he comes down from a step
    };
    // Plays the same course at a given rate and returns what was measured on the way, so that
    // other rates can be held against 60.
    const auto follow = [&](float rate) {
        Course course;
        PutLawn(course);
        // A step 0.3 high that ends at z = 0.5, one unit ahead of where he starts.
        PutBlock(course, { -1, 0, -1 }, { 1, 0.3f, 0.5f });
        course.StartAt({ 0, 0.3f, -0.5f });
        Pilot      pilot(course, { .FramesPerSecond = rate });
        const auto run = [&](const Vec3f& way, float seconds) {
            // Stops half a frame early, so that rounding in the summed time can't add a frame. At
            // 60 frames a second, 0.1 seconds are six frames even if the sixth ends just short of
            // the mark.
            for (const float end = pilot.GetTime() + seconds; pilot.GetTime() < end - pilot.GetStep() / 2; pilot.RunFrame())
                pilot.Steer(way);
        };
        Look look;
        // Begins the timing at a point of his fall, halfway down the step, and not at a moment of
        // the clock. Otherwise a small difference in when he leaves the edge would spoil the
        // comparison.
        pilot.Until(
            "fall", [&] { return pilot.GetPosition().y < 0.15f; }, 3, [&] { pilot.Steer(K_ForwardAxis); });
        run(K_ForwardAxis, 0.1f);
        look.Above = CameraOf(pilot).GetTarget().y - pilot.GetPosition().y;
        run(K_ForwardAxis, running);
        look.Behind = (pilot.GetPosition() - pilot.GetEye()).z;
        run(Left, turning);
        look.Turned = YawBetween(K_ForwardAxis, LensOf(pilot).GetDirection());
        return look;
    };
    const Look usual = follow(60);
    // Makes sure that there is a turn to compare.
    EXPECT_GT(usual.Turned, 0.1f);
    for (const float rate : { 30.0f, 144.0f, 240.0f }) {
        SCOPED_TRACE(rate);
        const Look look = follow(rate);
        EXPECT_NEAR(look.Behind, usual.Behind, 0.01f);
        EXPECT_NEAR(look.Turned, usual.Turned, 0.05f);
        EXPECT_NEAR(look.Above, usual.Above, 0.02f);
    }
}

TEST(FollowCamera, LeavesPostsThatStandBeforeItBesideWhoCheers)
{
    // Two thin posts, 0.22 apart and 0.3 behind him, with the camera looking between them.
    constexpr Vec3f post{ 0.11f, 0, -0.3f }, other{ -0.11f, 0, -0.3f }, thick{ 0.02f, 0, 0.02f }, middle{ 0, 0.25f, 0 };

    Course course;
    PutLawn(course);
    for (const Vec3f& place : { post, other })  // it would stand off a single one
        PutBlock(course, place - thick, place + thick + K_UpAxis);
    Pilot      pilot(course);
    // A post is in the way if its middle is on the screen and nearer to the eye than 0.7 of the
    // distance to his chest. A post about as far off as he is doesn't count.
    const auto isBarred = [&] {
        return std::ranges::any_of(std::array{ post, other }, [&](const Vec3f& place) {
            return IsOnScreen(pilot, place + middle)
                && Vec3f::Distance(pilot.GetEye(), place + middle) < 0.7f * Vec3f::Distance(pilot.GetEye(), pilot.GetPosition() + Chest);
        });
    };
    pilot.Wait(0.5f);
    // The posts have to be in the way first, or the check after the cheer would prove nothing.
    ASSERT_TRUE(isBarred());

    ASSERT_TRUE(pilot.GetMover().TryCheer());
    pilot.Wait(1);
    pilot.TakePicture("camera_cheer");
    EXPECT_FALSE(isBarred()) << pilot.GetEye().x << ", " << pilot.GetEye().z;
}

TEST(FollowCamera, LeavesAChimneyThatItLooksAcrossAtWhoCheers)
{
    // The block reaches from z = -0.5 to -0.25 and is 0.22 wide, so it stands between the usual
    // place of the eye and his back.
    constexpr Vec3f corner{ -0.11f, 0, -0.5f };
    constexpr Vec3f size{ 0.22f, 0.2f, 0.25f };
    constexpr float aside = 0.2f;

    Course course;
    PutLawn(course);
    PutBlock(course, corner, corner + size);
    Pilot      pilot(course);
    // The eye is across the chimney if it isn't yet past the front face, at z = -0.25, and is less
    // than 0.2 off the middle line.
    const auto isAcross = [&] { return pilot.GetEye().z < corner.z + size.z && std::abs(pilot.GetEye().x) < aside; };
    pilot.Wait(0.5f);
    ASSERT_TRUE(isAcross());

    ASSERT_TRUE(pilot.GetMover().TryCheer());
    pilot.Wait(1);
    EXPECT_FALSE(isAcross()) << pilot.GetEye().x << ", " << pilot.GetEye().z;
}

TEST(FollowCamera, GoesWhereTheLightFallsOnTheFaceOfWhoCheers)
{
    Course course;
    PutLawn(course);
    // The light travels towards negative z. The camera, which starts out looking along z, thus
    // looks against it and would see his face in the shade.
    LightLevel(course, { .SunWay = { 0.3f, -0.5f, -1 } });
    Pilot pilot(course);
    pilot.Wait(0.5f);
    ASSERT_GT(LooksAlong(pilot, K_ForwardAxis), 0.9f) << "towards the sun";

    ASSERT_TRUE(pilot.GetMover().TryCheer());
    pilot.Wait(1.5f);
    EXPECT_LT(LooksAlong(pilot, K_ForwardAxis), 0.1f);
    // Looking against the way he faces means that the camera sees him from the front.
    EXPECT_LT(LooksAlong(pilot, pilot.GetMover().GetForwardXZ()), -0.9f) << "he looks at it";
}

TEST(FollowCamera, ShowsWhatHeHasMadeBesideWhoCheers)
{
    constexpr Vec2f apart{ 0.12f, 0.35f };  // of the picture's width, from and to
    // The place of a point across the screen. ProjectPoint also fills in the height and the depth,
    // which aren't needed here.
    const auto      getSide = [](const Pilot& pilot, const Vec3f& point) {
        Vec2f screen;
        float depth;
        CameraOf(pilot).GetViewport()->ProjectPoint(point, screen, depth);
        return screen.x;
    };
    for (const float heading : { 0.0f, 1.5f, 3.0f, -1.5f }) {
        SCOPED_TRACE(heading);
        const Vec3f work = TurnedAboutUp(K_ForwardAxis * 0.35f, heading);
        Course      course;
        PutLawn(course);
        Pilot pilot(course);
        ASSERT_TRUE(pilot.GetMover().TryCheer());
        // The camera is told where the work lies and answers with a direction, and he is turned
        // towards that. It is asked after the cheer has begun.
        pilot.GetMover().FaceTowards(CameraOf(pilot).GoWhereHeIsSeenWhole(pilot.GetPosition() + work));
        pilot.Wait(2);
        ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + work));
        // Too small a distance would mean that he hides his work, too large a one that the two
        // stand far apart in the picture.
        const float between = std::abs(getSide(pilot, pilot.GetPosition() + work) - getSide(pilot, pilot.GetPosition()));
        EXPECT_GT(between, apart.x);
        EXPECT_LT(between, apart.y);
    }
}

TEST(FollowCamera, ObeysItsButtonItsOptionAndOrdersToIgnoreThePad)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    ASSERT_LT(TurnWithStick(pilot, 1, 0.6f), -1);
    pilot.Press(Key::RightStick);
    pilot.Wait(1.5f);
    EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), 0.99f);

    // A short push turns him round but is too brief for the camera to follow. He then faces the
    // lens, and the button has to take it half round.
    pilot.Steer(-K_ForwardAxis);
    pilot.Wait(0.15f);
    pilot.GetPad().Rest();
    pilot.Wait(0.5f);
    EXPECT_LT(LooksAlong(pilot, -K_ForwardAxis), -0.9f) << "he looks into it";
    pilot.Press(Key::RightStick);
    pilot.Wait(2);
    EXPECT_GT(LooksAlong(pilot, -K_ForwardAxis), 0.99f);

    const float level = pilot.GetEye().y;
    pilot.GetPad().SetCameraStick(0, 1);
    pilot.Wait(0.5f);
    pilot.GetPad().Rest();
    EXPECT_GT(std::abs(pilot.GetEye().y - level), 0.1f);
    // The button also undoes a raised or lowered view, not only a turn to the side.
    pilot.Press(Key::RightStick);
    pilot.Wait(4);
    EXPECT_NEAR(pilot.GetEye().y, level, 0.05f) << "it stays level";

    // How far the eye rises when the stick is pulled down for a moment, with time for the easing.
    // It is negative if the eye sinks.
    const auto riseWithStickDown = [&] {
        const float before = pilot.GetEye().y;
        pilot.GetPad().SetCameraStick(0, -1);
        pilot.Wait(0.15f);
        pilot.GetPad().Rest();
        pilot.Wait(0.5f);
        return pilot.GetEye().y - before;
    };
    EXPECT_GT(riseWithStickDown(), 0.1f);
    // Stays set for the rest of the test. The checks further down use only the sideways axis, so
    // they don't notice.
    ScriptMgr().GameMgr->Options.InvertY = true;
    EXPECT_LT(riseWithStickDown(), -0.1f);

    CameraOf(pilot).SendCommand(CameraOrder::IgnorePad);
    EXPECT_NEAR(TurnWithStick(pilot, 1, 0.3f), 0, 0.01f);
    CameraOf(pilot).SendCommand(CameraOrder::ObeyPad);
    // The turn to the left, positive this time, shows that the pad works again before the strips
    // switch it off once more.
    EXPECT_GT(TurnWithStick(pilot, -1, 0.3f), 0.5f);

    ScriptMgr().Hud->StartStrips(0, 0.1f, {});
    EXPECT_NEAR(TurnWithStick(pilot, 1, 0.3f), 0, 0.01f) << "the bands of a scene are shown";
}

TEST(FollowCamera, LooksWhereTheMouseGoesAndAsFarAtAnyFrameRate)
{
    for (const float rate : { 30.0f, 60.0f, 144.0f, 240.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        Pilot      pilot(course, { .FramesPerSecond = rate });
        const auto moveMouse = [&](int right, int down) {  // in a tenth of a second
            const Vec3f before = LensOf(pilot).GetDirection();
            // A tenth of a second in frames: 3 at a rate of 30, 14 at 144 and 24 at 240.
            const int   frames = static_cast<int>(rate / 10);
            for (int frame = 0; frame < frames; ++frame, pilot.RunFrame()) {
                // Shares the pixels out in whole numbers without losing any: 100 over 3 frames
                // gives 33, 33 and 34.
                const auto part = [&](int way) { return way * (frame + 1) / frames - way * frame / frames; };
                SDL_Event  event{ .motion = { .type = SDL_MOUSEMOTION, .xrel = part(right), .yrel = part(down) } };
                SDL_PushEvent(&event);
            }
            pilot.Wait(0.6f);
            const Vec3f after = LensOf(pilot).GetDirection();
            // Both parts are positive in the direction of the mouse: x for a turn to the right, y
            // for a look further down.
            return Vec2f{ -YawBetween(before, after), std::asin(before.y) - std::asin(after.y) };
        };
        EXPECT_NEAR(moveMouse(100, 0).x, K_DegToRad(27), 0.04f);
        // At the rate of the small movement, 27 degrees for 100 pixels, this would be 135 degrees.
        // A fast one is held to 90.
        EXPECT_NEAR(moveMouse(-500, 0).x, K_DegToRad(-90), 0.15f);
        EXPECT_NEAR(moveMouse(0, 100).y, K_DegToRad(18), 0.04f);
        pilot.Press(Key::RightStick);
        pilot.Wait(0.5f);
        EXPECT_NEAR(moveMouse(500, 0).x, K_DegToRad(90), 0.2f) << "and stays there";
    }
}

TEST(FollowCamera, StaysDownWhileHeJumpsAndComesUpWhenHeLandsHigher)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { -1, 0, 1 }, { 1, 0.2f, 3 });
    Pilot       pilot(course);
    const float height = pilot.GetEye().y;

    // The eye is allowed to rise by as much as the animation lifts the Ground bone, so that share
    // is recorded apart from the jump itself.
    float highestEye = height, highestHero = 0, ledBy = 0;  // his animation may lead it upwards
    pilot.Hold(Key::Jump);
    pilot.WaitFor(State::Jump);
    pilot.Until(
        "land", [&] { return pilot.GetState() == State::Wait; }, 3,
        [&] {
            highestEye  = std::max(highestEye, pilot.GetEye().y);
            highestHero = std::max(highestHero, pilot.GetPosition().y);
            ledBy       = std::max(ledBy, pilot.GetMover().GetBoneOffset(Bone::Ground).y);
        });
    pilot.Release(Key::Jump);
    EXPECT_GT(highestHero, 0.2f);
    // He rises by more than 0.2 while the eye gains no more than ledBy and a small margin.
    EXPECT_NEAR(highestEye, height + ledBy, 0.04f);

    pilot.RunThrough({ 0, 0, 0.8f });
    pilot.JumpTo({ 0, 0.2f, 1.4f });
    pilot.Wait(1);
    // The target is 0.2 above his feet, which now stand on a block 0.2 high.
    EXPECT_NEAR(CameraOf(pilot).GetTarget().y, 0.4f, 0.04f);
}

/// On small ground another leap follows, and the keys mean what they meant.
TEST(FollowCamera, KeepsTheViewOfWhoLeapsFromStoneToStone)
{
    constexpr float little = 0.1f;  // radians

    Course course;
    PutLawn(course);
    Pilot pilot(course);
    // The ways to the side and back, on which the camera would come round behind him if he were
    // running.
    for (const Vec2f& key : { Vec2f{ 1, 0 }, { 1, 1 }, { 1, -1 }, { 0, -1 } }) {
        // One pilot serves for all the keys, so each leap begins again from the origin with a
        // fresh view.
        pilot.GetMover().TeleportOriented({}, {});
        pilot.GetHero().ResetCamera();
        pilot.Wait(0.5f);
        pilot.GetPad().SetStick(key.x, key.y);
        pilot.Press(Key::Jump, 0.1f);
        pilot.Until("land", [&] { return pilot.IsOnGround(); });
        // Let go on landing, since going on would be a run, and the view may follow that.
        pilot.GetPad().Rest();
        pilot.Wait(1);
        EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), std::cos(little)) << key.x << ", " << key.y;
    }
}

TEST(FollowCamera, SeesWhereHeGetsToBeforeHeHasClimbedALedge)
{
    constexpr float top = 0.62f;

    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PutLedge(course, { 0, 0, 1 }, { 1, top, 1 });
        Pilot      pilot(course, { .FramesPerSecond = rate });
        const auto steer = [&] { pilot.Steer(K_ForwardAxis * 0.6f); };
        pilot.Until(
            "come to the wall", [&] { return pilot.GetMover().HasFlag(MoverFlag::TouchedWall); }, 5, steer);
        // The first press takes him off the ground and the second comes while he is in the air,
        // which gets him up to the edge.
        pilot.Press(Key::Jump, 0.1f);
        pilot.Press(Key::Jump);
        pilot.Until(
            "catch the ledge", [&] { return pilot.GetState() == State::Grab; }, 2, steer);
        pilot.GetPad().Rest();
        pilot.WaitFor(State::Climb, 1);
        pilot.TakePicture("camera_ledge");
        // Measured as the climb begins: the eye is above the edge before he is, so the player sees
        // what lies on top.
        EXPECT_GT(pilot.GetEye().y, top);
    }
}

TEST(FollowCamera, WidensAndBlursInADash)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    EXPECT_NEAR(LensOf(pilot).GetFov(), K_DegToRad(95), 0.01f);

    pilot.Hold(Key::Dash);
    pilot.RunThrough({ 0, 0, 4 });
    pilot.TakePicture("camera_dash");
    EXPECT_NEAR(LensOf(pilot).GetFov(), K_DegToRad(110), 0.03f);
    EXPECT_GT(LensOf(pilot).Blur, 0.7f);

    // Rest lets go of the dash as well, and after two seconds the angle, blur and height have to
    // be back where they began.
    pilot.GetPad().Rest();
    pilot.Wait(2);
    EXPECT_NEAR(LensOf(pilot).GetFov(), K_DegToRad(95), 0.01f);
    EXPECT_EQ(LensOf(pilot).Blur, 0);
    EXPECT_NEAR(pilot.GetEye().y, 0.3f, 0.03f) << "it was lower meanwhile";
}

TEST(FollowCamera, BeginsAnewBehindAHeroWhoWasPutElsewhere)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);

    pilot.GetMover().TeleportOrientedAndHold({ 4, 0, 4 }, Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    // A single frame is enough only if the camera jumps. It would have to glide more than five
    // units from where it was.
    pilot.RunFrame();

    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 0.7f);
    EXPECT_GT(LooksAlong(pilot, Left), 0.99f);
}

TEST(FollowCamera, LooksAlongASmell)
{
    Course course;
    PutLawn(course);
    // The smell needs somewhere to lead: an exit four units to his left and a way that goes there.
    // Both are put down before the pilot is made.
    PutExit(course, Left * 4, 0, "COURSE");
    AddWays(course, { { {}, Left * 2, Left * 4 } });
    Pilot pilot(course);
    pilot.Wait(1);

    pilot.Hold(Key::Y);
    pilot.Wait(3);
    EXPECT_GT(LooksAlong(pilot, Left), 0.99f);
    const auto across = [&](const Vec3f& point) {
        Vec2f place;
        float depth = 0;
        CameraOf(pilot).GetViewport()->ProjectPoint(point, place, depth);
        return place.x;
    };
    // If the eye were straight behind him, a point on the way and he himself would fall on the
    // same place across the screen.
    EXPECT_GT(std::abs(across(Left * 3) - across(pilot.GetPosition())), 0.06f) << "it isn't behind his head";

    pilot.Release(Key::Y);
    pilot.Press(Key::RightStick);
    pilot.Wait(1);
    EXPECT_GT(LooksAlong(pilot, Left), 0.99f) << "he faces it";
}

TEST(FollowCamera, StaysOnASmellUntilHeMoves)
{
    struct Place {
        const char*                  Name;
        std::function<void(Course&)> Put;  ///< at which he looks ahead
    };
    const Place places[] = {
        { "a beam",
          [](Course& course) {
              PutBeam(course, { 0, 0.2f, 0.4f }, { 0, 0.2f, 3 }).Named("Hold");
          } },
        { "a post",
          [](Course& course) {
              PutPerchPost(course, { 0, 0, 0.4f }, 0.25f).Named("Hold");
              PutPerchPost(course, { 0, 0, 0.9f }, 0.39f);
          } },
        { "the ground, just when the view turns to his face", nullptr },
    };
    for (const Place& place : places) {
        SCOPED_TRACE(place.Name);
        Course course;
        PutLawn(course);
        PutExit(course, Left * 4, 0, "COURSE");
        AddWays(course, { { {}, Left * 2, Left * 4 } });
        // The last place has no function, and an empty std::function tests as false. He then stays
        // on the lawn.
        if (place.Put)
            place.Put(course);
        Pilot pilot(course);
        if (place.Put) {
            JumpOnto(pilot, "Hold");
            pilot.Wait(1);
        } else {
            // Turns him to the right, away from the smell, and starts the camera on its way behind
            // him, so that the key below comes during that turn.
            pilot.Steer(-Left);
            pilot.Wait(0.15f);
            pilot.Steer({});
            pilot.Wait(0.3f);
            pilot.Press(Key::RightStick);
        }
        pilot.Press(Key::Y, 0.1f);
        pilot.Wait(3);
        EXPECT_GT(LooksAlong(pilot, Left), 0.9f);
        // The second look, three seconds later, tells a view that stays from one that only passes
        // by.
        pilot.Wait(3);
        EXPECT_GT(LooksAlong(pilot, Left), 0.9f);
        if (place.Put) {
            // On the beam and on the post the button gives him back the view ahead, without his
            // having to move.
            pilot.Press(Key::RightStick);
            pilot.Wait(3);
            EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), 0.9f);
        }
    }
}

TEST(FollowCamera, EasesBackFromASteepViewWhileHeRuns)
{
    constexpr float steep = 0.25f, share = 0.6f;

    for (const float way : { 1.0f, -1.0f }) {
        SCOPED_TRACE(way);
        Course course;
        PutLawn(course);
        Pilot       pilot(course);
        // The upright part of the view's direction, which is the sine of its pitch.
        const auto  getHeight = [&] { return LensOf(pilot).GetDirection().y; };
        const float level     = getHeight();
        pilot.GetPad().SetCameraStick(0, way);
        pilot.Wait(0.6f);
        pilot.GetPad().Rest();
        pilot.Wait(2);
        // What the player chose, measured after two idle seconds. The easing must not start before
        // he runs.
        const float chosen = std::abs(getHeight() - level);
        EXPECT_GT(chosen, steep) << "while he stands it stays";

        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(3);
        EXPECT_LT(std::abs(getHeight() - level), share * chosen);
    }
}

TEST(FollowCamera, FindsHimAgainAroundACornerAndDucksUnderACeiling)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { 0.2f, 0, -1 }, { 3, 1.5f, 1 }, "BRICKS");
    PutBlock(course, { 1.5f, 0.3f, 1 }, { 4, 0.4f, 2.5f }, "PLANKS");
    Pilot pilot(course);

    // Goes past the end of the wall at z = 1 before turning in behind it, so that the corner comes
    // between him and the eye.
    pilot.RunThrough({ 0, 0, 1.2f });
    pilot.WalkTo({ 0.8f, 0, 1.2f });
    pilot.Wait(1);
    pilot.TakePicture("camera_corner");
    EXPECT_TRUE(IsInSight(pilot));

    // This spot is under the planks, whose lower side is at 0.3. The eye has to come below that to
    // keep him in sight.
    pilot.WalkTo({ 3, 0, 1.6f });
    pilot.Wait(0.5f);
    pilot.TakePicture("camera_ceiling");
    EXPECT_TRUE(IsInSight(pilot));
    EXPECT_LT(pilot.GetEye().y, 0.3f);
}

TEST(FollowCamera, NeverEntersAnythingSolidWhateverTheSticksDo)
{
    constexpr float seconds = 60;

    for (const float rate : { 30.0f, 60.0f }) {
        Course        course;
        const Clutter room(course);
        Pilot         pilot(course, { .FramesPerSecond = rate });
        // The seed comes from the rate, so each rate has its own course of fumbling, the same in
        // every run.
        std::mt19937  dice(static_cast<unsigned>(rate));

        float inside = 0, hidden = 0, longestHidden = 0;
        pilot.Fumble(seconds, dice, [&] {
            // A component that isn't finite makes the sum so too, and one check covers both place
            // and direction.
            ASSERT_TRUE(std::isfinite(pilot.GetEye().GetNorm() + LensOf(pilot).GetDirection().GetNorm()));
            // Adds up the seconds that the eye spends within something solid. Not a single frame
            // is allowed.
            inside += room.Contains(pilot.GetEye()) ? pilot.GetStep() : 0;
            // Time out of sight starts from zero whenever he is seen again, so the limit holds for
            // one stretch and not for the total.
            hidden        = IsInSight(pilot) ? 0 : hidden + pilot.GetStep();
            longestHidden = std::max(longestHidden, hidden);
        });
        EXPECT_EQ(inside, 0) << "at " << rate;
        EXPECT_LT(longestHidden, 4.2f) << "at " << rate;
    }
}

TEST(FollowCamera, StaysAboveWaterHoweverLowItIsHeld)
{
    constexpr float surface = -0.02f, lens = 0.1f;

    Course pond;
    // An islet just large enough to stand on, so that the eye hangs over the water on every side.
    PutBlock(pond, { -0.2f, -1, -0.2f }, { 0.2f, 0, 0.2f }, "GRIT");
    PutDeepWater(pond, { -4, -1, -4 }, { 4, surface, 4 });
    Pilot pilot(pond);
    pilot.GetPad().SetCameraStick(0.5f, 1);
    pilot.Wait(1);
    // The condition is only a clock: it lets the checks run in each frame for three seconds,
    // within the limit of five.
    const float end = pilot.GetTime() + 3;
    pilot.Until(
        "see it all", [&] { return pilot.GetTime() > end; }, 5,
        [&] {
            // With the surface at -0.02 the eye has to stay between 0.08 and 0.18: clear of the
            // water, but still held low.
            EXPECT_GT(pilot.GetEye().y, surface + lens);
            EXPECT_LT(pilot.GetEye().y, surface + 2 * lens);
        });
}

TEST(FollowCamera, LooksForWhoPlungesAtTheWatersSurfaceAndNotThroughTheShore)
{
    constexpr float surface = -0.1f, stir = 0.05f;

    Course pond;
    PutBlock(pond, { -1, -1, -1 }, { 1, 0, 0.2f }, "GRIT");
    PutDeepWater(pond, { -4, -1, -4 }, { 4, surface, 4 });
    // The coarse frames make him fall far in each step, which is when the eye would most easily be
    // dragged along.
    Pilot       pilot(pond, { .FramesPerSecond = 15 });
    float       deepest = 0;
    const float height  = pilot.GetEye().y;
    pilot.Press(Key::Jump, 0.2f);
    for (const float end = pilot.GetTime() + 1.5f; pilot.GetTime() < end; pilot.RunFrame()) {
        EXPECT_GT(pilot.GetEye().y, height - stir) << "it plunges with him";
        // Steers him forward off the shore until he is below the surface, and then lets go.
        pilot.Steer(deepest < surface ? Vec3f() : K_ForwardAxis);
        deepest = std::min(deepest, pilot.GetPosition().y);
        // The sphere that the lens looks for has to stay above the water even while he is beneath
        // it.
        EXPECT_GT(LensOf(pilot).Subject.Sphere.y, surface);
    }
    EXPECT_LT(deepest, 2 * surface) << "he was in it";
}

TEST(FollowCamera, LooksForWhoSinksIntoABogAboveItAndNotThroughIt)
{
    constexpr float bog = 1, sunk = 0.1f;

    Course moor;
    PutLawn(moor);
    PutPit(moor, K_ForwardAxis * bog, { bog, 0.2f, bog }, "DROWN");
    Pilot pilot(moor);
    pilot.Until(
        "sink", [&] { return pilot.GetPosition().y < -sunk; }, 5, [&] { pilot.Steer(K_ForwardAxis); });
    const Vec4f sought = LensOf(pilot).Subject.Sphere;
    // Even the lowest point of the sphere is above the ground, though he has sunk by more than
    // 0.1.
    EXPECT_GT(sought.y - sought.w, 0);
}

TEST(FollowCamera, ZonesSayHowFarItSeesAndMayHoldItsEye)
{
    // A room four units wide and two deep, beginning at z. The three in use join up from z = -1 to
    // 5.
    const auto roomFrom = [](float z) {
        return writer::Zone::Room{ .Corners = { { -2, 1, z }, { -2, 1, z + 2 }, { 2, 1, z + 2 }, { 2, 1, z } } };
    };
    Course course;
    PutLawn(course);
    writer::AddCameraZone(
        course.File, course.World.CameraZones.emplace_back("VIEWS"),
        { .Map          = { .Rooms = { roomFrom(-1), roomFrom(1), roomFrom(3) } },
          .Views        = { { .Room = 0, .Far = 20 }, { .Room = 1, .Far = 30 }, { .Room = 2, .Far = 30, .Flags = CameraZone_K::Point } },
          .ViewsOfRooms = { { 0 }, { 1 }, { 2 } } });
    Pilot pilot(course);
    EXPECT_FLOAT_EQ(LensOf(pilot).GetFar(), 20);

    // Waits for the eye and not for the hero, who is already ahead of it by then. It is the eye's
    // room that decides.
    pilot.Until(
        "bring the eye into the next room", [&] { return pilot.GetEye().z > 1; }, 5, [&] { pilot.Steer(K_ForwardAxis); });
    pilot.Wait(0.3f);
    // The range grows from 20 at ten a second, so 0.3 seconds bring it to 23 on its way to 30.
    EXPECT_NEAR(LensOf(pilot).GetFar(), 23, 0.5f) << "ten units a second";

    pilot.WalkTo({ 0, 0, 2.9f });
    pilot.Wait(1.5f);
    EXPECT_NEAR(LensOf(pilot).GetFar(), 30, 0.2f);

    pilot.WalkTo({ 0, 0, 4.5f });
    pilot.Wait(1);
    // In the room marked with Point the eye no longer keeps its usual half unit behind him.
    EXPECT_GT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 2) << "it stands at the corner of the room";
    EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + Chest));
}

TEST(FollowCamera, LeavesWhoHoldsTheStickOnHisWayWhenItCuts)
{
    Course course;
    PutLawn(course);
    Pilot      pilot(course);
    // Leaves the stick as it was set, so that he still runs when the camera cuts.
    const auto runFor = [&](float seconds, float x, float y) {
        pilot.GetPad().SetStick(x, y);
        const Vec3f from = pilot.GetPosition();
        pilot.Wait(seconds);
        return FlatDirection(pilot.GetPosition() - from);
    };
    const Vec3f   way = runFor(0.4f, 1, 0), view = LensOf(pilot).GetDirection();
    CameraCommand behind;
    behind.Snap = true;
    CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, behind);
    pilot.RunFrame();
    // The view has to have jumped well away from the old one, or keeping his way would be no feat.
    ASSERT_LT(LooksAlong(pilot, view), 0.6f);

    // The same stick, never let go, still leads the same way in the world, although the view is
    // another.
    EXPECT_GT(runFor(0.3f, 1, 0).DotProduct(way), 0.9f);
    // Once it has been let go, the stick is read by the new view.
    pilot.GetPad().Rest();
    pilot.Wait(0.5f);
    const Vec3f ahead = LensOf(pilot).GetDirection();
    EXPECT_GT(runFor(0.3f, 0, 1).DotProduct(FlatDirection(ahead)), 0.9f);
}

TEST(FollowCamera, LeavesWhoHoldsTheStickOnHisWayOverAPoleAndBackOverARope)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PutPole(course, { 0, 0.45f, 0.4f }, 0.45f).Named("Pole");
        PutBeam(course, { 4, 0.1f, 0.4f }, { 4, 0.1f, 3 }).Named("Beam");
        Pilot pilot(course, { .FramesPerSecond = rate });
        JumpOnto(pilot, "Pole");
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(3);
        // As cosines these limits say that the view is between about 6 and 14 degrees off from
        // straight ahead.
        EXPECT_THAT(LooksAlong(pilot, K_ForwardAxis), testing::AllOf(testing::Gt(0.97f), testing::Lt(0.995f)))
            << "what he flies to stays ahead";
        pilot.Press(Key::Jump);
        pilot.Until(
            "run on", [&] { return pilot.GetPosition().z > 2.5f; }, 5);
        EXPECT_NEAR(pilot.GetPosition().x, 0, 0.05f);

        pilot.WalkTo({ 4, 0, 0 });
        JumpOnto(pilot, "Beam");
        BalanceTo(pilot, { 4, 0, 2 });
        // Pulled back and held, the stick must keep leading him to the near end, even if the view
        // comes round meanwhile.
        pilot.GetPad().SetStick(0, -1);
        pilot.Until(
            "come back to its end", [&] { return !pilot.GetMover().GetRopeObject(); }, 5);
        EXPECT_LT(pilot.GetPosition().z, 0.6f);
    }
}

TEST(UserCamera, FliesByThePadAndTakesTheHeroAlong)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    pilot.Command("SwitchCameraUser 0");
    const Vec3f start = pilot.GetEye(), view = LensOf(pilot).GetDirection();

    // A push this slight is within the stick's dead zone and moves nothing.
    pilot.GetPad().SetStick(0, -0.3f);
    pilot.Wait(0.5f);
    EXPECT_THAT(pilot.GetEye(), IsAt(start, 0.001f));

    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(0.5f);
    // Half a second at 7.95 units a second takes the eye almost four units back along the view.
    EXPECT_THAT(pilot.GetEye(), IsAt(start - view * (0.5f * 7.95f), 0.3f));
    // The hero is carried along one unit in front of the eye.
    EXPECT_THAT(pilot.GetPosition(), IsAt(pilot.GetEye() + view, 0.2f));
}

TEST(CameraEffects, PauseWhileTheViewLeadsIntoTheirVolume)
{
    Course course;
    PutLawn(course);
    OfferEffect(course, "FX_VP_0", { Spray().Steady(course) });
    course.PutVolume("CameraFxVolumeAgent_G", { 0, -1, 6 }, { 2, 3, 2 });
    Pilot      pilot(course);
    // Casts to a reference, so an agent of another class throws instead of being read as a null
    // pointer.
    const auto rains = [&] { return !dynamic_cast<ParticlesAgent_K&>(*pilot.Find("FX_VP_0")->AgentHdl.Get()).IsStopped(); };

    EXPECT_TRUE(rains());
    // From here the view along z leads into the volume, though he is still outside it himself. On
    // the next walk he turns to the side, and the volume is no longer ahead.
    pilot.WalkTo({ 0, 0, 3 });
    EXPECT_FALSE(rains());
    pilot.WalkTo({ 3, 0, 3 });
    EXPECT_TRUE(rains());
}
