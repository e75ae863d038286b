// The hero stays in sight, whatever stands about, and the view neither shakes nor leaps.

#include "Collision/CollisionHit_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Flocks.h"
#include "Pieces/Hazards.h"
#include "Pieces/Springs.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "Scene/World_K.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Missions.h"

#include <SDL.h>

namespace {

constexpr float Ears = 0.24f;
// With y up and his look along +z, his left is +x. A block at positive x therefore stands at his
// left for as long as he faces Ahead.
constexpr Vec3f Ahead{ 0, 0, 1 }, Back{ 0, 0, -1 }, Left{ 1, 0, 0 }, Right{ -1, 0, 0 }, Still{};

/// What the hands do for a while. The way is one of the world.
struct Act {
    float Seconds;
    Vec3f Way;
    float LookAside = 0;
    Key   Held      = Key::Count;
};

struct Scene {
    const char*                  Name;
    std::function<void(Course&)> Build;
    std::vector<Act>             Acts;
    float                        MostHidden  = 0.1f;  ///< seconds at a time
    // Play then leaves a turn of more than 0.7 radians within one frame out of the count of
    // shakes, and the limit on the eye's speed is not applied, because a cut would break it.
    bool                         MayCut      = false;
    bool                         TurnsRound  = false;  ///< once to each side
    float                        MostOutside = 0.05f;  ///< seconds at a time
};

void PutTrailToTheLeft(Course& course)
{
    PutLawn(course);
    PutExit(course, Left * 4, 0, "COURSE");
    AddWays(course, { { {}, Left * 2, Left * 4 } });
}

// The eye starts behind him, at negative z, so running Back takes him toward it and toward things
// built near z = -1, which come between the two.
const std::vector<Act> RunAtTheCamera{ { 0.9f, Back }, { 2, Still } };
const std::vector<Act> LookAround{ { 1.5f, Ahead }, { 2, Still, -1 }, { 0.5f, Still }, { 2, Still, 1 }, { 0.5f, Still } };

const std::vector<Act> RunAboutInThere{ { 0.5f, Left },  { 0.5f, Ahead }, { 0.5f, Still }, { 0.7f, Right }, { 0.5f, Back },
                                        { 0.5f, Still }, { 0.7f, Left },  { 0.5f, Back },  { 0.5f, Ahead }, { 0.5f, Still } };

// The values after the acts fill the limits in the order in which Scene declares them, and those
// left out keep its defaults. The cliff sets 0.35 seconds hidden, cuts allowed, no turn round and
// 0.11 seconds outside the picture.
const Scene Scenes[] = {
    { "bale",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { -0.35f, 0, -1.6f }, { 0.35f, 0.24f, -1 }, "PLANKS");
      },
      RunAtTheCamera, 2.1f },  // it is seen through meanwhile
    { "stack",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { -1.5f, 0, -1.6f }, { 1.5f, 0.5f, -1 }, "PLANKS");
      },
      RunAtTheCamera },
    { "closed gate",
      [](Course& course) {
          PutLawn(course);
          PutGate(course, { 0, 0, -1 }, 0, "M_WON #YARD#MISSION_CONTAINER1", 3);
      },
      RunAtTheCamera },
    { "post",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { -0.05f, 0, -1.1f }, { 0.05f, 1, -1 }, "PLANKS");
      },
      RunAtTheCamera, 0.2f },
    { "sign",
      [](Course& course) {
          PutLawn(course);
          PutHint(course, { 0, 0, -1 }, 0, 0);
      },
      RunAtTheCamera, 2.1f },  // so is this
    { "wall",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { 0.1f, 0, -3 }, { 0.4f, 1.5f, 3 }, "BRICKS");
      },
      LookAround, 0.1f, true, true },
    { "corner",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { 0.1f, 0, -3 }, { 0.4f, 1.5f, 3 }, "BRICKS");
          PutBlock(course, { -3, 0, 1.5f }, { 0.4f, 1.5f, 1.8f }, "BRICKS");
      },
      LookAround, 0.1f, true, true },
    { "bench beside a wall",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { 0.1f, 0, -3 }, { 0.4f, 1.5f, 3 }, "BRICKS");
          // The plank covers x from -0.18 to 0.1 at a height of 0.25, just above Ears. His way
          // along x = 0 leads beneath it, so the eye has a lid as well as the wall to get around.
          PutBlock(course, { -0.18f, 0.25f, -3 }, { 0.1f, 0.3f, 3 }, "PLANKS");
      },
      LookAround, 0.1f, true, true },
    { "passage",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { -3, 0, -0.4f }, { 3, 1.5f, -0.1f }, "BRICKS");
          PutBlock(course, { -3, 0, 0.3f }, { 3, 1.5f, 0.6f }, "PLANKS");
      },
      RunAboutInThere },
    { "nook",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { -3, 0, -0.4f }, { 3, 1.5f, -0.1f }, "BRICKS");
          PutBlock(course, { 0.5f, 0, -0.1f }, { 0.8f, 0.8f, 1 }, "PLANKS");
          PutBlock(course, { -0.8f, 0, -0.1f }, { -0.5f, 0.8f, 1 }, "PLANKS");
      },
      RunAboutInThere },
    { "cliff",
      [](Course& course) {
          PutLawn(course, 8, { 0, -0.85f, 0 });
          // The block's top is at 0 and the lawn 0.85 below, so he falls by that much past z = 1.
          // The edge can then come between him and an eye that is still above, hence the looser
          // limits on this scene.
          PutBlock(course, { -1.5f, -0.85f, -2 }, { 1.5f, 0, 1 });
      },
      { { 1.1f, Ahead }, { 2, Still } },
      0.35f,
      true,
      false,
      0.11f },
    { "jump beside a wall",
      [](Course& course) {
          PutLawn(course);
          PutBlock(course, { -3, 0, -1.3f }, { 3, 1.5f, -1 }, "BRICKS");
      },
      { { 1, Back }, { 0.5f, Back, 0, Key::Jump }, { 1, Still } } },
    { "trunk beside the trail",
      [](Course& course) {
          PutTrailToTheLeft(course);
          // The trail leads to +x. An eye that looks along it stands at negative x, which is where
          // this trunk is. The wall in the next scene takes the same place but is 6 long, so that
          // a small step aside does not clear it.
          PutBlock(course, { -0.6f, 0, -0.2f }, { -0.3f, 1.5f, 0.2f }, "PLANKS");
      },
      { { 3, Still, 0, Key::Search } } },
    { "wall beside the trail",
      [](Course& course) {
          PutTrailToTheLeft(course);
          PutBlock(course, { -0.6f, 0, -3 }, { -0.3f, 1.5f, 3 }, "PLANKS");
      },
      { { 3, Still, 0, Key::Search } } },
};

/// Too narrow for the eye to follow him as usual.
const Scene Slot{ "slot",
                  [](Course& course) {
                      PutLawn(course);
                      // The slot is 0.18 wide, from z = -0.09 to 0.09, with one side 1.5 high and
                      // the other 0.8. It is kept out of Scenes since its own test grants the eye
                      // 16 units a second instead of 12.
                      PutBlock(course, { 0.5f, 0, -1 }, { 3, 1.5f, -0.09f }, "BRICKS");
                      PutBlock(course, { 0.5f, 0, 0.09f }, { 3, 0.8f, 1 }, "PLANKS");
                  },
                  { { 2, Left }, { 0.5f, Still }, { 0.5f, Right }, { 0.5f, Left }, { 1.8f, Right } } };

// He is seen at this height if a ray from there to the eye meets nothing solid. The ray knows
// nothing of fading, so a thing that is seen through still counts as hiding him; that is why the
// bale and the sign may do so for 2.1 seconds.
bool IsSeen(const Pilot& pilot, float height)
{
    CollisionHit_K hit;
    const Segment  sight = SegmentBetween(pilot.GetPosition() + K_UpAxis * height, pilot.GetEye());
    return !pilot.GetHero().GetNode()->GetWorld()->QueryRay(sight, hit, { SurfaceFlag::Solid, HitKind::Patch | HitKind::MeshShapes }, {});
}

/// What was seen of a whole scene.
struct Impression {
    float MostHidden = 0;  ///< seconds at a time
    float Nearest    = 9;  ///< the eye to his chest
    float Outside    = 0;  ///< seconds at a time, with his ears below the picture
    float Steepest   = 0;  ///< radians, at which it looks down
    float FastestEye = 0;  ///< units a second, as the hero sees it
    float Turned     = 0;  ///< radians, to and fro
    int   Shakes     = 0;  ///< quick turns that went back at once
};

// Builds the scene anew, then feeds each act to the pad frame by frame and measures after every
// frame. Stretches such as hidden and outside grow by a step or fall back to 0, and seen keeps
// their peaks; Turned and Shakes add up instead. The state of the frame before is carried from act
// to act, so a leap between two acts counts too.
Impression Play(const Scene& scene, float rate)
{
    constexpr float chest = 0.1f, head = 0.17f;
    constexpr float lowest = 0.95f;  // in the picture, whose edge is at 1
    constexpr float quick  = 0.5f;   // radians a second
    // Within a single frame. At 30 frames a second this is a turn at 21 radians a second, about
    // twice the quickest that the test of steady turning allows, which is 10.8.
    constexpr float cut    = 0.7f;   // radians

    Course course;
    scene.Build(course);
    Pilot      pilot(course, { .FramesPerSecond = rate });
    Impression seen;
    float      hidden = 0, outside = 0, lastTurn = 0;
    Vec3f      eye = pilot.GetEye() - pilot.GetPosition(), view = LensOf(pilot).GetDirection();
    int        frame = 0;
    for (const Act& act : scene.Acts) {
        for (const float end = pilot.GetTime() + act.Seconds; pilot.GetTime() < end; ++frame) {
            pilot.Steer(act.Way);
            pilot.GetPad().SetCameraStick(act.LookAside, 0);
            if (act.Held != Key::Count)
                pilot.Hold(act.Held);
            // A picture about four times a second: every 7th frame at 30 and every 36th at 144.
            // The rate must be at least 4, or the divisor would be 0. Numbers from 1000 on keep
            // the names in order when they are sorted.
            if (frame % static_cast<int>(rate / 4) == 0)
                pilot.TakePicture("sight " + std::string(scene.Name) + " " + std::to_string(1000 + frame));
            else
                pilot.RunFrame();

            // One visible point out of two is enough. At 144 frames a second the usual limit of
            // 0.1 seconds leaves him 14 hidden frames in a row.
            hidden          = IsSeen(pilot, chest) || IsSeen(pilot, head) ? 0 : hidden + pilot.GetStep();
            seen.MostHidden = std::max(seen.MostHidden, hidden);

            seen.Steepest = std::max(seen.Steepest, -std::asin(LensOf(pilot).GetDirection().y));
            seen.Nearest  = std::min(seen.Nearest, Vec3f::Distance(pilot.GetEye(), pilot.GetPosition() + K_UpAxis * chest));

            Vec2f place;
            float depth = 0;
            CameraOf(pilot).GetViewport()->ProjectPoint(pilot.GetPosition() + K_UpAxis * Ears, place, depth);
            // y grows toward the lower edge. With his ears below 0.95 the rest of him is lower
            // still, so the picture has all but lost him.
            outside      = place.y > lowest ? outside + pilot.GetStep() : 0;
            seen.Outside = std::max(seen.Outside, outside);

            const Vec3f nowEye = pilot.GetEye() - pilot.GetPosition(), nowView = LensOf(pilot).GetDirection();
            const float turn = YawBetween(view, nowView) / pilot.GetStep();
            seen.FastestEye  = std::max(seen.FastestEye, Vec3f::Distance(eye, nowEye) / pilot.GetStep());
            seen.Turned += std::abs(turn) * pilot.GetStep();
            // turn is a rate, so it is multiplied by the step to get back this frame's angle. A
            // cut leaves lastTurn as it was, so that the next turn is compared with the one before
            // the cut.
            const bool isCut = scene.MayCut && std::abs(turn) * pilot.GetStep() > cut;
            if (!isCut) {
                // A shake is two quick turns in neighbouring frames with opposite signs. 0.6 and
                // then -0.8 give a negative product and count as one; with 0.3 in between,
                // lastTurn falls to 0 and so does the product, and nothing is counted.
                seen.Shakes += std::abs(turn) > quick && turn * lastTurn < 0;
                lastTurn = std::abs(turn) > quick ? turn : 0;
            }
            eye  = nowEye;
            view = nowView;
        }
        pilot.GetPad().Rest();
    }
    return seen;
}

}  // namespace

TEST(FollowCamera, KeepsTheHeroInSightAndNeitherShakesNorLeaps)
{
    for (const Scene& scene : Scenes) {
        for (const float rate : { 30.0f, 144.0f }) {
            SCOPED_TRACE(std::string(scene.Name) + " at " + std::to_string(rate));
            const Impression seen = Play(scene, rate);
            EXPECT_LE(seen.MostHidden, scene.MostHidden);
            EXPECT_GT(seen.Nearest, 0.2f);
            EXPECT_LE(seen.Outside, scene.MostOutside);
            EXPECT_LE(seen.Steepest, 1.01f);
            EXPECT_LE(seen.Shakes, 0);
            EXPECT_TRUE(scene.MayCut || seen.FastestEye < 12) << seen.FastestEye;
            // 4 * pi is one whole turn to each side added up, because Turned sums the sizes of the
            // turns and ignores their direction.
            EXPECT_TRUE(!scene.TurnsRound || seen.Turned > 4 * K_Pi) << seen.Turned;
        }
    }
}

TEST(FollowCamera, TurnsSteadilyWhileItIsHeldHoweverLittleRoomItHas)
{
    // A whole turn in the open takes 2 * pi / 3.6, about 1.75 seconds, and that is how long each
    // room is watched. The turn has to stay between 0.9 and 10.8 radians a second all that time.
    constexpr float fromRest = 0.3f, inTheOpen = 3.6f, most = 3 * inTheOpen;  // seconds; radians a second

    struct Room {
        const char*                          Name;
        std::vector<std::pair<Vec3f, Vec3f>> Blocks;
    };
    const std::pair<Vec3f, Vec3f> wall{ { 0.1f, 0, -3 }, { 0.4f, 1.5f, 3 } };
    const Room                    rooms[]{
                           { "wall", { wall } },
                           { "corner", { wall, { { -3, 0, 0.1f }, { 0.4f, 1.5f, 0.4f } } } },
                           { "slot", { wall, { { -0.4f, 0, -3 }, { -0.1f, 1.5f, 3 } } } },
                           { "post", { { { 0.1f, 0, -0.05f }, { 0.2f, 1, 0.05f } } } },
                           { "crates", { { { 0.15f, 0, -0.1f }, { 0.45f, 0.3f, 0.2f } }, { { -0.2f, 0, -0.6f }, { 0.1f, 0.5f, -0.25f } } } },
    };
    for (const Room& room : rooms) {
        for (const float rate : { 30.0f, 144.0f }) {
            for (const float side : { -1.0f, 1.0f }) {
                SCOPED_TRACE(testing::Message() << room.Name << " at " << rate << ", stick at " << side);
                Course course;
                PutLawn(course);
                for (const auto& [from, to] : room.Blocks)
                    PutBlock(course, from, to, "BRICKS");
                Pilot pilot(course, { .FramesPerSecond = rate });
                pilot.GetPad().SetCameraStick(side, 0);
                pilot.Wait(fromRest);
                Vec3f view    = LensOf(pilot).GetDirection();
                float slowest = most, fastest = 0;
                for (const float end = pilot.GetTime() + 2 * K_Pi / inTheOpen; pilot.GetTime() < end; view = LensOf(pilot).GetDirection()) {
                    pilot.RunFrame();
                    // The factor -side makes a turn that follows the stick positive to both sides.
                    // A step back thus gives a negative value, which becomes slowest and fails the
                    // test.
                    const float turn = -side * YawBetween(view, LensOf(pilot).GetDirection()) * rate;
                    slowest          = std::min(slowest, turn);
                    fastest          = std::max(fastest, turn);
                }
                EXPECT_GT(slowest, inTheOpen / 4);
                EXPECT_LT(fastest, most);
            }
        }
    }
}

TEST(FollowCamera, LooksDownOnWhoHasAWallAtHisBackOnlyWhileTheViewPassesHim)
{
    constexpr float steep = 0.5f, round = 2;  // the sine of its look down; seconds

    Course course;
    PutLawn(course);
    PutBlock(course, { -3, 0, -0.4f }, { 3, 1.5f, -0.1f }, "BRICKS");
    Pilot pilot(course);
    pilot.GetPad().SetCameraStick(1, 0);
    pilot.Wait(0.3f);
    int frames = 0, down = 0;
    for (const float end = pilot.GetTime() + round; pilot.GetTime() < end; ++frames) {
        pilot.RunFrame();
        down += LensOf(pilot).GetDirection().y < -steep;
        ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));
    }
    // Integer arithmetic: of 120 frames, 47 at most may look down by more than 30 degrees. The
    // rest of the turn has to be watched from a lower height.
    EXPECT_LT(down, frames * 2 / 5);
}

TEST(FollowCamera, DoesNotLeapRoundHimWhereItFindsNoRest)
{
    for (const float rate : { 30.0f, 144.0f }) {
        const Impression seen = Play(Slot, rate);
        EXPECT_LT(seen.FastestEye, 16) << "at " << rate;
        EXPECT_EQ(seen.Shakes, 0) << "at " << rate;
    }
}

TEST(FollowCamera, BeginsToTurnSoftlyWhereTheEyeMeetsALedge)
{
    constexpr float ledge = 0.3f, quickest = 1;  // radians a second, by which the turn may quicken from one frame to the next

    Course course;
    PutLawn(course, 8, { 0, -ledge, 0 });
    PutBlock(course, { -1.5f, -ledge, -2 }, { 1.5f, 0, 0.4f });
    Pilot pilot(course, { .FramesPerSecond = 144 });
    pilot.GetPad().SetStick(0.7f, 1);
    Vec3f view     = LensOf(pilot).GetDirection();
    float lastTurn = 0, leap = 0;
    for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end; view = LensOf(pilot).GetDirection()) {
        pilot.RunFrame();
        const float turn = YawBetween(view, LensOf(pilot).GetDirection()) / pilot.GetStep();
        // std::exchange hands back the turn of the frame before and stores the present one, so
        // leap is the greatest change between neighbouring frames. lastTurn starts at 0, which
        // means that the very first turn is measured from rest.
        leap             = std::max(leap, std::abs(turn - std::exchange(lastTurn, turn)));
    }
    EXPECT_LT(pilot.GetPosition().y, -ledge / 2);
    EXPECT_LT(leap, quickest);
}

TEST(FollowCamera, KeepsAChosenViewWhereverAWallIsBehindTheEyeAndShowsHimToo)
{
    Course course;
    PutLawn(course);
    PutBlock(course, { 0.1f, 0, -3 }, { 0.4f, 1.5f, 3 }, "BRICKS");
    PutBlock(course, { -3, 0, 0.1f }, { 0.4f, 1.5f, 0.4f }, "BRICKS");
    Pilot pilot(course);
    // The list runs against the way the stick turns the view, so each view after the first is
    // about seven eighths of a turn away: 5.5 radians, or some 1.5 seconds at the 3.6 radians a
    // second of the open, which fits into the 2 seconds allowed.
    for (const Vec3f& view : { Back, Back + Right, Right, Right + Ahead, Ahead, Ahead + Left, Left, Left + Back }) {
        SCOPED_TRACE(std::to_string(view.x) + ", " + std::to_string(view.z));
        pilot.GetPad().SetCameraStick(1, 0);
        // The two seconds may run out before the view is reached. That alone is no failure: what
        // counts is the direction found after the pause, which has to last from then on.
        for (const float end = pilot.GetTime() + 2; pilot.GetTime() < end && LooksAlong(pilot, view) < 0.97f;)
            pilot.RunFrame();
        pilot.GetPad().Rest();
        pilot.Wait(1);  // it turns a little farther, or goes to his other side
        const Vec3f chosen = FlatDirection(LensOf(pilot).GetDirection());

        pilot.Wait(1.5f);
        EXPECT_GT(LooksAlong(pilot, chosen), 0.98f);
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * Ears));
        EXPECT_GT(LensOf(pilot).GetDirection().y, -0.85f);
    }
}

TEST(FollowCamera, StaysWhileHePushesAgainstACornerAndWhenHeRestsThere)
{
    constexpr float wall = 0.4f, bed = 0.2f;

    for (const int players : { 1, 2 }) {
        for (const float rate : { 30.0f, 144.0f }) {
            SCOPED_TRACE(testing::Message() << players << " at " << rate);
            Course course;
            PutLawn(course);
            PutBlock(course, { wall, 0, -3 }, { wall + 0.3f, 1.5f, wall }, "BRICKS");
            PutBlock(course, { -3, 0, wall }, { wall + 0.3f, 1.5f, wall + 0.3f }, "BRICKS");
            PutBlock(course, { wall - bed, 0, -3 }, { wall, 0.12f, wall }, "PLANKS");
            PutBlock(course, { -3, 0, wall - bed }, { wall, 0.12f, wall }, "PLANKS");
            Pilot pilot(course, { .Play = players > 1 ? "PlayLevelMulti COURSE P_PAKO P_VESK_M" : "", .FramesPerSecond = rate });
            if (players > 1)
                pilot.Command("SwitchGameToMUlti COURSE 2");
            // Turned by 45 degrees he faces { 1, 0, 1 }, which leads along the diagonal straight
            // into the inner corner at { 0.4, 0, 0.4 }.
            pilot.GetMover().TeleportOriented({ -1.5f, 0, -1.5f }, Quat::SetAxisAngle(K_Pi / 4, K_UpAxis));
            pilot.Wait(0.3f);

            // The stick is read against the view. If the view slid aside in these six seconds, it
            // would steer him out of the corner, and the distance below would show it.
            pilot.GetPad().SetStick(0, 1);
            pilot.Wait(6);
            EXPECT_LT(pilot.GetDistanceTo({ wall, 0, wall }), 0.6f);
            EXPECT_GT(LooksAlong(pilot, Left + Ahead), 0.9f);
            pilot.GetPad().Rest();
            pilot.Wait(3);
            EXPECT_GT(LooksAlong(pilot, Left + Ahead), 0.9f);
        }
    }
}

TEST(FollowCamera, LooksOverTheEdgeThatHeHasDroppedFrom)
{
    constexpr float edge = 0.32f, front = -2.2f, shins = 0.05f;

    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PutBlock(course, { -2, 0, front - 2 }, { 2, edge, front }, "BRICKS");
        Pilot pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M", .FramesPerSecond = rate });
        pilot.Command("SwitchGameToMUlti COURSE 2");
        pilot.GetMover().TeleportOriented({ 0, edge, front - 0.3f }, {});
        pilot.Wait(0.4f);
        pilot.RunThrough({ 0, 0, front + 0.6f });
        // He has run out to z = -1.6 and now comes back until z < -1.75, 0.45 from the face of the
        // block. To see his shins at 0.05 over an edge 0.32 high from there, the eye has to look
        // down a slope of at least 0.27 / 0.45 = 0.6.
        pilot.Until(
            "come back to the edge", [&] { return pilot.GetPosition().z < front + 0.45f; }, 2, [&] { pilot.Steer(Back); });
        pilot.GetPad().Rest();
        pilot.Wait(1);
        pilot.TakePicture("edge");
        EXPECT_LT(pilot.GetPosition().y, edge / 2);
        EXPECT_LT(pilot.GetEye().z, front) << "it is still above the edge";
        EXPECT_TRUE(IsSeen(pilot, shins));
    }
}

TEST(FollowCamera, ShowsAllOfHimWhileTheViewIsTurnedInACorner)
{
    // x goes aside as the eye sees him, and y upward. The side is worked out anew from eye to hero
    // in every frame, so the points at 0.03 to his left and right stay across the line of sight
    // while the view turns.
    constexpr Vec2f parts[]{ { 0, 0.03f }, { 0, 0.12f }, { -0.03f, 0.12f }, { 0.03f, 0.12f }, { 0, 0.22f } };
    constexpr float mostCut = 0.03f;  // of the time

    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutBlock(course, { 0.2f, 0, -3 }, { 0.4f, 1.5f, 3 }, "BRICKS");
        PutBlock(course, { -3, 0, 0.17f }, { 0.4f, 1.5f, 0.4f }, "BRICKS");
        Pilot      pilot(course, { .FramesPerSecond = rate });
        const auto isCut = [&] {
            const Vec3f side = SideOf(pilot.GetPosition() - pilot.GetEye());
            return !std::ranges::all_of(
                parts, [&](const Vec2f& part) { return IsOnScreen(pilot, pilot.GetPosition() + side * part.x + K_UpAxis * part.y); });
        };
        int frames = 0, cut = 0;
        for (const float speed : { 0.45f, 1.0f, -0.45f, -1.0f }) {
            for (const float end = pilot.GetTime() + 4; pilot.GetTime() < end; ++frames) {
                pilot.GetPad().SetCameraStick(speed, 0);
                pilot.RunFrame();
                cut += isCut();
            }
        }
        EXPECT_LT(static_cast<float>(cut), mostCut * static_cast<float>(frames)) << "at " << rate;
    }
}

TEST(FollowCamera, ShowsHimFromFeetToEarsWhereverTheMouseGoesInTheYardsCornersAndBelowItsTerrace)
{
    constexpr float feet = 0.01f, ears = 0.22f;
    constexpr float mostCut = 0.15f;  // seconds at a time: the hand may be quicker

    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    for (const Vec3f& place : { Vec3f{ 4.85f, 0.05f, -4.85f }, { 4.85f, 0.05f, 4.85f }, { 4.88f, 0.05f, -3.5f }, { 2, 0.05f, 2.38f } }) {
        SCOPED_TRACE(testing::Message() << place.x << ", " << place.z);
        pilot.GetMover().TeleportOriented(place, {});
        pilot.Wait(1);
        // A fixed seed, sown anew for each place, gives the same mouse path everywhere and in
        // every run. The modulo keeps it so with other standard libraries too, whose distributions
        // may differ: draw(10) takes one of 21 values, and 25 becomes 25 % 21 - 10 = -6.
        std::mt19937 dice(1);
        const auto   draw = [&](int most) { return static_cast<int>(dice() % (2 * static_cast<unsigned>(most) + 1)) - most; };
        SDL_Event    event{ .motion = { .type = SDL_MOUSEMOTION } };
        float        cut = 0, longest = 0;
        for (int frame = 0; frame < 720; ++frame) {
            if (frame % 30 == 0) {
                event.motion.xrel = draw(10);
                event.motion.yrel = draw(3);
            }
            // SDL copies the event into its queue, so this one can be sent again each frame and is
            // changed only every 30th. The hand thus moves evenly for 30 frames and then in a new
            // way.
            SDL_PushEvent(&event);
            pilot.RunFrame();
            const bool isWhole =
                IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * feet) && IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * ears);
            cut     = isWhole ? 0 : cut + pilot.GetStep();
            longest = std::max(longest, cut);
        }
        EXPECT_LT(longest, mostCut);
    }
}

TEST(FollowCamera, LooksPastTheEarsOfWhoIsPressedAgainstAWallAlsoWhenTheViewWasLowered)
{
    constexpr float steepest = 1;  // radians: while it passes over him

    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutBlock(course, { -3, 0, 0.2f }, { 3, 1.5f, 0.5f }, "BRICKS");
        Pilot pilot(course, { .FramesPerSecond = rate });
        pilot.GetPad().SetCameraStick(0, 0.6f);
        pilot.Wait(0.5f);
        int   frames = 0, cut = 0;
        float pitch = 0;
        for (const float end = pilot.GetTime() + 3.5f; pilot.GetTime() < end; ++frames) {
            // Steer takes a way of the world, so he goes on pressing against the wall while the
            // stick turns the view round him. With SetStick his way would turn along with the
            // view.
            pilot.Steer(Ahead);
            pilot.GetPad().SetCameraStick(1, 0);
            pilot.RunFrame();
            cut += !IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * Ears);
            pitch = std::max(pitch, -std::asin(LensOf(pilot).GetDirection().y));
        }
        EXPECT_EQ(cut, 0) << "of " << frames << " at " << rate;
        EXPECT_LT(pitch, steepest) << "at " << rate;
    }
}

TEST(FollowCamera, SeesNothingBehindAWallFromBetweenItAndACask)
{
    constexpr float wall = 0.25f;

    Course course;
    PutLawn(course);
    PutBlock(course, { wall, 0, -3 }, { 0.55f, 1.5f, 3 }, "BRICKS");
    PutBlock(course, { -0.2f, 0, -0.8f }, { 0.1f, 0.6f, -0.3f }, "PLANKS");
    Pilot pilot(course, { .FramesPerSecond = 30 });
    float farthest = 0;
    for (const float speed : { 1.0f, -1.0f, 0.5f, -0.5f }) {
        for (const float end = pilot.GetTime() + 4; pilot.GetTime() < end;) {
            pilot.GetPad().SetCameraStick(speed, 0);
            pilot.RunFrame();
            const Viewport_K& viewport = *CameraOf(pilot).GetViewport();
            const Vec3f       ahead = LensOf(pilot).GetDirection(), side = SideOf(ahead), up = side.Cross(ahead);
            // How far the near plane reaches toward the wall, at distance 1 from the eye: the part
            // along the view plus half its width and half its height, each by its share along x.
            // Looking along +x gives 1, looking along +z gives HRatio. Times the near distance and
            // added to the eye's x it is the foremost corner, which must not get into the wall.
            const float       reach = ahead.x + std::abs(side.x) * viewport.HRatio + std::abs(up.x) * viewport.VRatio;
            farthest                = std::max(farthest, pilot.GetEye().x + reach * LensOf(pilot).GetNear());
        }
    }
    EXPECT_LT(farthest, wall);
}

/// A bale lets the eye come close, but the lens must not cut it open. It would fill half of the picture, too. So does a block, but that is
/// too large to vanish.
TEST(FollowCamera, SeesThroughASmallThingRightBesideTheEyeAndNeverCutsItOpen)
{
    constexpr Vec3f bale{ 0.6f, 0.48f, 0.7f }, block{ 0.8f, 0.58f, 0.95f };
    struct Scene {
        float Gap;
        Vec3f Size;
        bool  Fades;
    };
    for (const auto& [gap, size, fades] : { Scene{ 0.11f, bale, true }, { 0.14f, bale, true }, { 0.11f, block, false } }) {
        SCOPED_TRACE(testing::Message() << size.x << " at " << gap);
        const Vec3f from{ 0, 0, -size.z / 2 }, to{ size.x, size.y, size.z / 2 };
        Course      course;
        PutLawn(course);
        Shape thing;
        thing.Mesh.IsSolid = false;
        thing.Mesh.Boxes   = { { { from, to }, SurfaceFlag::Solid } };
        thing.Use("PLANKS").Block(from, to);
        course.Build(thing, { gap, 0, -0.4f });
        Pilot pilot(course);
        pilot.Wait(1);
        const Viewport_K& view   = *CameraOf(pilot).GetViewport();
        const float       corner = Vec3f{ view.HRatio, view.VRatio, 1 }.GetNorm() * LensOf(pilot).GetNear();
        // corner is the distance from the eye to a corner of the near plane. As long as it is less
        // than what is left to the face at x = gap, the near plane cannot reach the thing,
        // whichever way the eye turns.
        EXPECT_LT(corner, gap - pilot.GetEye().x);
        EXPECT_EQ(LensOf(pilot).Subject.Faded[0].Share, fades ? 1 : 0);
        EXPECT_EQ(LensOf(pilot).Subject.Hidden, 0) << "he is in sight";
    }
}

TEST(FollowCamera, ComesRoundToWhoRunsAtItAndIsStoppedByTheWallBehindIt)
{
    constexpr float nearest = 0.23f, chest = 0.13f;
    constexpr float steep = 0.5f, fromAbove = 1;  // radians
    constexpr float soon = 0.9f;                  // seconds

    const struct {
        float Away;
        bool  IsCorner;
    } walls[]{ { 1.3f, false }, { 0.7f, false }, { 0.7f, true } };
    for (const auto& [away, isCorner] : walls) {
        for (const float rate : { 30.0f, 144.0f }) {
            SCOPED_TRACE(testing::Message() << away << (isCorner ? ", corner" : "") << " at " << rate);
            Course course;
            PutLawn(course);
            PutBlock(course, { -3, 0, -away - 0.3f }, { 3, 1.5f, -away }, "BRICKS");
            if (isCorner)
                PutBlock(course, { 0.2f, 0, -away }, { 0.5f, 1.5f, 0.3f }, "BRICKS");
            Pilot pilot(course, { .FramesPerSecond = rate });
            float space = 9, above = 0, longest = 0;
            pilot.GetPad().SetStick(0, -1);
            for (const float end = pilot.GetTime() + 3; pilot.GetTime() < end;) {
                pilot.RunFrame();
                const Vec3f toEye = pilot.GetEye() - pilot.GetPosition() - K_UpAxis * chest;
                space             = std::min(space, toEye.GetNorm());
                // Counts how long the eye stays more than 1 radian, 57 degrees, above his chest.
                // It may pass over him, but within 0.9 seconds it has to be down again.
                above             = std::atan2(toEye.y, toEye.GetNormXZ()) > fromAbove ? above + pilot.GetStep() : 0;
                longest           = std::max(longest, above);
            }
            EXPECT_LT(pilot.GetPosition().z, 0.3f - away);
            EXPECT_GT(LensOf(pilot).GetDirection().y, -steep);
            EXPECT_GT(space, nearest);
            EXPECT_LT(longest, soon);
            EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * Ears));
        }
    }
}

TEST(FollowCamera, LeavesWhoStepsBackItsViewAndSoonComesRoundBehindWhoRunsBack)
{
    constexpr float soon = 1.5f, calm = 0.04f, fastest = 2;  // seconds, units, and radians a second

    for (const float rate : { 20.0f, 60.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        Pilot pilot(course, { .FramesPerSecond = rate });
        pilot.Wait(0.5f);
        const auto  getHeight = [&] { return pilot.GetEye().y - pilot.GetPosition().y; };
        const float usual     = getHeight();
        // Four times in a row, so that a turn which starts a little with each step and does not go
        // back would add up and show.
        for (int i = 0; i < 4; ++i) {
            pilot.GetPad().SetStick(0, -1);
            pilot.Wait(0.3f);
            pilot.GetPad().Rest();
            pilot.Wait(0.4f);
            EXPECT_NEAR(getHeight(), usual, calm) << "after a short step";
            EXPECT_GT(LooksAlong(pilot, Ahead), 0.99f);
        }

        pilot.GetPad().SetStick(0, -1);
        const float side = pilot.GetPosition().x;
        for (const float end = pilot.GetTime() + soon; pilot.GetTime() < end;) {
            const Vec3f before = LensOf(pilot).GetDirection();
            pilot.RunFrame();
            ASSERT_LT(std::abs(YawBetween(before, LensOf(pilot).GetDirection())), fastest * pilot.GetStep());
        }
        // At less than 2 radians a second a half turn takes over 1.57 seconds, so after 1.5 it
        // cannot be complete. Here it is enough that the way ahead of him has come into the
        // picture; the view straight along it is asked for a second later.
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + Back));
        pilot.Wait(1);
        EXPECT_GT(LooksAlong(pilot, Back), 0.95f);
        EXPECT_NEAR(pilot.GetPosition().x, side, 0.1f) << "the same key leads on the same way";

        pilot.GetPad().Rest();
        pilot.Wait(3);
        EXPECT_NEAR(getHeight(), usual, calm);
    }
}

TEST(FollowCamera, LeadsWhoRunsBackToTheSideThatHeSeesOnceItHasComeRound)
{
    for (const float right : { 1.0f, -1.0f }) {
        Course course;
        PutLawn(course);
        Pilot pilot(course);
        pilot.GetPad().SetStick(0, -1);
        pilot.Wait(2.5f);
        pilot.GetPad().SetStick(right, -1);
        pilot.Wait(0.2f);
        // RawStick is a direction in the world. Once the view looks Back, the right of the picture
        // is +x, his Left at the start, so the stick at right = 1 has to lead along Back + Left.
        // The stick is still held back, and that goes on meaning Back even though the view has
        // turned.
        EXPECT_GT(pilot.GetMover().RawStick.DotProduct(Unit(Back + Left * right)), 0.9f) << right;
        pilot.GetPad().SetStick(0, -1);
        pilot.Wait(0.2f);
        EXPECT_GT(LooksAlong(pilot, pilot.GetMover().RawStick), 0.9f);
    }
}

/// He stands meanwhile: a view that began to come round then would lead him aside when he pressed the key anew.
TEST(FollowCamera, StaysWhereItIsWhileWhoHoldsTheKeyBackTakesSomething)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Sack, Back * 0.5f);
    Pilot pilot(course);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(0.2f);
    pilot.Hold(Key::Context);
    // The wait ends when the sack is in his hands and he can walk with it, with the stick held
    // back all the time. That is when the view must still be the old one; after it he moves again
    // and the view has to come round.
    pilot.Until("take it", [&] { return pilot.GetMover().GetCarried() && pilot.GetState() == State::CarryWalk; });
    EXPECT_GT(LooksAlong(pilot, Ahead), 0.99f);
    pilot.Release(Key::Context);
    pilot.Wait(2.5f);
    EXPECT_GT(LooksAlong(pilot, Back), 0.9f);
    EXPECT_GT(pilot.GetMover().RawStick.DotProduct(Back), 0.9f);
}

TEST(FollowCamera, LeadsOnWhoSendsItBehindHimAndRunsAheadAtOnce)
{
    constexpr float aside = 0.15f;

    Course course;
    PutLawn(course);
    Pilot pilot(course);
    pilot.Wait(0.5f);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(0.8f);
    const Vec3f there = pilot.GetPosition();
    pilot.Press(Key::RightStick);
    // Forward has to mean Back from now on, though the view is still on its way round. If it were
    // read against the turning view, he would run in a curve and leave his line by more than 0.15.
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(1.5f);
    EXPECT_GT((pilot.GetPosition() - there).DotProduct(Back), 0.8f);
    EXPECT_NEAR(pilot.GetPosition().x, there.x, aside);
    EXPECT_GT(LooksAlong(pilot, Back), 0.95f);
}

TEST(FollowCamera, ComesBehindWhoStillTurnsWhenItsButtonIsPressed)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    for (const Vec2f& stick : { Vec2f{ 0, -1 }, { 1, 0 }, { -1, 0 }, { -1, -1 } })
        for (const float held : { 0.05f, 0.1f, 0.15f, 0.25f })
            for (const float after : { -0.05f, 0.0f, 0.05f, 0.1f }) {
                // One pilot serves all 64 cases, so place and view are put back before each;
                // otherwise a case would start from where the last one had ended.
                pilot.GetMover().TeleportOriented({}, {});
                pilot.GetHero().ResetCamera();
                pilot.Wait(0.5f);
                pilot.GetPad().SetStick(stick.x, stick.y);
                // A negative after means that the button goes down before the stick is let go:
                // with held = 0.25 and after = -0.05 it comes after 0.2 seconds, and the stick
                // stays pushed through the 0.05 that follow. From 0 on, the stick is let go first
                // and the button follows that much later.
                pilot.Wait(held + std::min(after, 0.0f));
                if (after >= 0) {
                    pilot.GetPad().SetStick(0, 0);
                    pilot.Wait(after);
                }
                pilot.Hold(Key::RightStick);
                pilot.Wait(0.05f);
                pilot.GetPad().Rest();
                pilot.Wait(2.5f);
                EXPECT_GT(LooksAlong(pilot, pilot.GetMover().GetForwardXZ()), 0.9f)
                    << stick.x << ", " << stick.y << " for " << held << ", " << after << " later";
            }
}

TEST(FollowCamera, StandsOffAWallBesideHimAndSoShowsTheWay)
{
    constexpr float wall = 0.12f, away = 0.12f;  // from him; and farther, the eye
    constexpr float highest = 0.31f;             // as in the open: from above he would be small

    for (const float side : { -1.0f, 1.0f }) {
        SCOPED_TRACE(side);
        Course course;
        PutLawn(course);
        // The wall is 0.3 thick and its near face 0.12 from him: x from 0.12 to 0.42 for side 1,
        // and from -0.42 to -0.12 for side -1. Taking and adding 0.15 about the middle keeps the
        // smaller corner first for both.
        PutBlock(course, { side * (wall + 0.15f) - 0.15f, 0, -3 }, { side * (wall + 0.15f) + 0.15f, 1.5f, 6 }, "BRICKS");
        Pilot pilot(course);
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1.5f);
        EXPECT_GT(side * (pilot.GetPosition().x - pilot.GetEye().x), away);
        EXPECT_LT(pilot.GetEye().y, highest);
        EXPECT_GT(LooksAlong(pilot, Ahead), 0.99f);
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * Ears));
    }
}

TEST(FollowCamera, LooksALittleAwayFromAWallThatHeRunsAlongAndKeepsHimNearTheMiddle)
{
    constexpr float wall = 0.26f, away = 0.2f;  // the second in radians
    constexpr float most = 0.09f;               // of the picture's width

    Course course;
    PutLawn(course);
    PutBlock(course, { wall, 0, -3 }, { wall + 0.3f, 1.5f, 6 }, "BRICKS");
    Pilot pilot(course);
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(1.5f);
    // YawBetween carries a sign. The wall is at his left, so a view turned to the right gives a
    // positive angle to Ahead, and one turned toward the wall fails.
    EXPECT_GT(YawBetween(LensOf(pilot).GetDirection(), Ahead), away);
    EXPECT_NEAR(pilot.GetPosition().x, 0, 0.05f) << "he runs straight on";
    Vec2f place;
    float depth = 0;
    ASSERT_TRUE(CameraOf(pilot).GetViewport()->ProjectPoint(pilot.GetPosition() + K_UpAxis * Ears / 2, place, depth));
    EXPECT_NEAR(place.x, 0.5f, most);
}

TEST(FollowCamera, ShowsWhoRestsBesideAWallNearThePicturesMiddle)
{
    constexpr float wall = 0.12f, most = 0.1f;  // the second: of the picture's width

    Course course;
    PutLawn(course);
    PutBlock(course, { wall, 0, -3 }, { wall + 0.3f, 1.5f, 6 }, "BRICKS");
    Pilot pilot(course);
    for (const float turn : { 0.0f, 0.3f, 0.3f, 0.3f, 0.3f, 0.3f, 0.3f, 0.3f }) {
        pilot.GetPad().SetCameraStick(1, 0);
        pilot.Wait(turn);
        pilot.GetPad().Rest();
        pilot.Wait(1.5f);
        Vec2f place;
        float depth = 0;
        ASSERT_TRUE(CameraOf(pilot).GetViewport()->ProjectPoint(pilot.GetPosition() + K_UpAxis * Ears / 2, place, depth));
        EXPECT_NEAR(place.x, 0.5f, most);
    }
}

TEST(FollowCamera, ItsButtonShowsWhatIsAheadAndNotTheGroundWhateverIsAtHisBack)
{
    constexpr float steep = 0.5f;

    const std::pair<Vec3f, Vec3f> wall{ { -0.8f, 0, -3 }, { -0.5f, 1.5f, 3 } }, cairn{ { 0, 0, -0.27f }, { 0.2f, 0.4f, -0.05f } };
    const std::pair<Vec3f, Vec3f> bench{ { -3, 0.4f, -0.3f }, { 3, 0.45f, 0.2f } }, back{ { -3, 0, -0.4f }, { 3, 1.5f, -0.1f } };
    struct Scene {
        std::vector<std::pair<Vec3f, Vec3f>> Blocks;
        float                                Heading, View;
    };
    for (const Scene& scene : { Scene{ { wall, cairn }, -0.5f, -2.3f }, Scene{ { back }, 0, 2 }, Scene{ { back, bench }, 0, -2 } }) {
        SCOPED_TRACE(scene.View);
        Course course;
        PutLawn(course);
        for (const auto& [from, to] : scene.Blocks)
            PutBlock(course, from, to, "BRICKS");
        Pilot               pilot(course);
        const CameraCommand anew{ .Snap = true };
        const Vec3f         ahead = TurnedAboutUp(Ahead, scene.Heading);
        pilot.GetMover().TeleportOriented({}, TurnAbout(K_UpAxis, scene.Heading));
        pilot.Wait(0.2f);
        CameraOf(pilot).BeginFrom(TurnedAboutUp(Ahead, scene.View));
        // Snap puts the camera into the chosen view at once, rather than letting it glide there.
        // The check that follows makes sure that the button has something to do: view and heading
        // are 2 radians apart, or 1.8 in the first scene, with cosines of -0.42 and -0.23.
        CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, &anew);
        pilot.Wait(0.3f);
        EXPECT_LT(LooksAlong(pilot, ahead), 0.3f);
        pilot.Press(Key::RightStick);
        for (int i = 0; i < 2; ++i) {
            pilot.Wait(2);
            EXPECT_GT(LooksAlong(pilot, ahead), 0.25f);
            EXPECT_GT(LensOf(pilot).GetDirection().y, -steep);
        }
    }
}

TEST(FollowCamera, LooksPastTheDoorPostThatHeHasJustPassed)
{
    constexpr float post = 0.09f, share = 0.55f;  // beside him; and of the way to the picture's edge

    for (const float side : { -1.0f, 1.0f }) {
        SCOPED_TRACE(side);
        Course course;
        PutLawn(course);
        PutBlock(course, { side * (post + 1) - 1, 0, -0.35f }, { side * (post + 1) + 1, 1.5f, -0.15f }, "BRICKS");
        Pilot pilot(course);
        pilot.Wait(2);
        Vec2f place;
        float depth = 0;
        CameraOf(pilot).GetViewport()->ProjectPoint({ side * post, pilot.GetEye().y, -0.15f }, place, depth);
        // Turns a place from 0 to 1 into the share of the way from the middle to the edge: 0.8
        // becomes 0.6, which passes, and 0.7 becomes 0.4, which does not.
        EXPECT_GT(std::abs(2 * place.x - 1), share);
        EXPECT_GT(LooksAlong(pilot, Ahead), 0.99f);
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * Ears));
    }
}

TEST(FollowCamera, ItsButtonShowsTheWayAlongAWallOrARailBeforeHim)
{
    constexpr float barrier = 0.5f;

    for (const float height : { 1.5f, 0.25f }) {
        SCOPED_TRACE(height);
        Course course;
        PutLawn(course);
        for (float x = -3; x < 3; ++x)
            PutBlock(course, { x, 0, barrier }, { x + 1, height, barrier + 0.03f }, "PLANKS");
        Pilot pilot(course);
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1);
        pilot.GetPad().Rest();
        pilot.Press(Key::RightStick);
        pilot.Wait(3);
        EXPECT_GT(std::abs(LooksAlong(pilot, Left)), 0.8f);
        EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * Ears));
    }
}

TEST(FollowCamera, ItsButtonLooksOverAStepThatHeCanClimb)
{
    constexpr float before = 0.2f, step = 0.26f;

    Course course;
    PutLawn(course);
    // Hardly higher than the rail in the test before, 0.26 to 0.25, but its top is 1.8 deep where
    // the rail has 0.03. He can stand on it, so the view has to go over it rather than along it.
    PutBlock(course, { -1, 0, before }, { 1, step, 2 }, "PLANKS");
    Pilot pilot(course);
    pilot.Press(Key::RightStick);
    pilot.Wait(2);
    EXPECT_GT(LooksAlong(pilot, Ahead), 0.9f);
}

TEST(FollowCamera, ItsButtonSendsItRoundHisFreeSideAndNoHandThatRestsOnTheMouseStopsIt)
{
    constexpr float wall = 0.2f, askew = 0.3f, halfway = 0.45f, soon = 0.6f;

    for (const float side : { -1.0f, 1.0f })
        for (const float view : { -askew, askew }) {
            SCOPED_TRACE(testing::Message() << side << " " << view);
            Course course;
            PutLawn(course);
            PutBlock(course, { side * (wall + 0.1f) - 0.1f, 0, -3 }, { side * (wall + 0.1f) + 0.1f, 1.5f, 3 }, "BRICKS");
            Pilot               pilot(course);
            const CameraCommand anew{ .Snap = true };
            pilot.GetMover().TeleportOriented({}, TurnAbout(K_UpAxis, K_Pi));
            pilot.Wait(0.2f);
            // He faces Back and the view Ahead, but for 0.3 radians to one side. The shorter way
            // round is then 2.84 radians and the longer 3.44. In two of the four cases the wall is
            // on the side of the shorter one, so the nearest way is not always the free one.
            CameraOf(pilot).BeginFrom(TurnedAboutUp(Ahead, view));
            CameraOf(pilot).SendCommand(CameraOrder::FollowPlayer, &anew);
            pilot.Wait(0.3f);
            pilot.Press(Key::RightStick, halfway);
            SDL_Event event{ .motion = { .type = SDL_MOUSEMOTION, .xrel = 2 } };
            SDL_PushEvent(&event);
            pilot.Wait(soon);
            EXPECT_LT(LooksAlong(pilot, Ahead), -0.9f);
        }
}

TEST(FollowCamera, ItsButtonShowsTheWayAlongBalesThatArePiledUpBeforeHim)
{
    constexpr Vec3f bale{ 0.7f, 0.26f, 0.6f };

    Course course;
    PutLawn(course);
    for (float x = -2.5f; x < 2; ++x)
        for (const float y : { 0.0f, bale.y }) {
            // Five columns of two bales, from x = -1.75 to 1.75. One bale is 0.26 high, like the
            // step that the view goes over in an earlier test; the pile is 0.52, so it has to be
            // judged as a whole and not bale by bale.
            const Vec3f foot{ x * bale.x, y, 0.3f };
            PutBlock(course, foot, foot + bale, "PLANKS");
        }
    Pilot pilot(course);
    pilot.Press(Key::RightStick);
    pilot.Wait(3);
    EXPECT_GT(std::abs(LooksAlong(pilot, Left)), 0.8f);
}

TEST(FollowCamera, ComesCalmlyRoundTheCornerOfATerraceThatHeRunsAlong)
{
    constexpr float window = 0.1f, most = 0.36f;  // seconds, and radians

    Course course;
    PutLawn(course);
    PutBlock(course, { 0.25f, 0, -2 }, { 3, 0.32f, 0.5f }, "BRICKS");
    Pilot pilot(course);
    for (float time = 0; time < 2; time += window) {
        const Vec3f before = FlatDirection(LensOf(pilot).GetDirection());
        // He runs along the terrace until 0.12 past its end at z = 0.5, then round to the left.
        // The second condition keeps him from turning again: his new way leads slightly Back, and
        // below z = 0.62 he would otherwise go Ahead once more.
        pilot.Steer(pilot.GetPosition().z < 0.62f && pilot.GetPosition().x < 0.25f ? Ahead : Unit(Left + Back * 0.2f));
        pilot.Wait(window);
        EXPECT_LT(std::abs(YawBetween(before, LensOf(pilot).GetDirection())), most) << time;
    }
    EXPECT_GT(LooksAlong(pilot, Left), 0.8f);
}

TEST(FollowCamera, SeesHimThroughAGateThatStandsOpenBeforeHim)
{
    Course course;
    PutLawn(course);
    Shape leaf;
    leaf.Mesh.IsSolid = false;
    // Marked as swinging and not solid: he can run through the leaf, which the last check shows,
    // yet it is between him and the eye and has to fade.
    leaf.Mesh.Boxes   = { { { { -0.4f, 0, -0.01f }, { 0.4f, 0.4f, 0.01f } }, SurfaceFlag::Swings } };
    course.Build(leaf.Use("PLANKS").Box({ -0.4f, 0, -0.01f }, { 0.4f, 0.4f, 0.01f }), Back * 0.25f);
    Pilot pilot(course);
    pilot.Wait(1);
    EXPECT_EQ(LensOf(pilot).Subject.Faded[0].Share, 1);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(1);
    EXPECT_LT(pilot.GetPosition().z, -0.5f) << "it is in nobody's way";
}

TEST(FollowCamera, SeesWhatHeCouldUseThroughAPostBesideHim)
{
    constexpr Vec3f post{ 0.1f, 0, 0.05f }, spoon{ 0, 0, 0.6f };

    // The second round leaves the catapult out. The post stands in the same place and does not
    // fade then, so it is what lies beyond it that makes the difference and not the post.
    for (const bool isThere : { true, false }) {
        Course course;
        PutLawn(course);
        course.Build(Shape().Use("PLANKS").Cylinder(0.05f, 0.05f, 0.5f, 8), post);
        if (isThere)
            PutCatapult(course, spoon, spoon + Ahead * 4);
        Pilot pilot(course);
        pilot.Wait(1);
        EXPECT_EQ(LensOf(pilot).Subject.Faded[0].Share, isThere ? 1 : 0);
    }
}

TEST(FollowCamera, SeesThroughNothingThatOnlyStandsBesideHimOrTheEye)
{
    struct Thing {
        const char* Name;
        Vec3f       From, To;
        float       Share;
    };
    // The two posts are alike but for x: the first crosses his middle, the second starts 0.035
    // beside it. The chest reaches nearer to the eye than both, but it lies beside the line from
    // there to him.
    constexpr Thing things[]{
        { "post before him", { -0.03f, 0, -0.23f }, { 0.03f, 0.5f, -0.17f }, 1 },
        { "post beside his arm", { 0.035f, 0, -0.23f }, { 0.095f, 0.5f, -0.17f }, 0 },
        { "chest that the eye looks down on", { 0.1f, 0, -0.6f }, { 0.5f, 0.2f, 0 }, 0 },
    };
    for (const Thing& thing : things) {
        SCOPED_TRACE(thing.Name);
        Course course;
        PutLawn(course);
        PutBlock(course, thing.From, thing.To, "PLANKS");
        Pilot pilot(course);
        pilot.Wait(1);
        EXPECT_EQ(LensOf(pilot).Subject.Faded[0].Share, thing.Share);
    }
}

TEST(FollowCamera, KnowsTheNettlesThatItStandsIn)
{
    Course course;
    PutLawn(course);
    PutNettles(course, Back * 0.45f);
    PutNettles(course, Ahead * 5);
    Pilot pilot(course);
    ASSERT_EQ(LensOf(pilot).Subject.Hurting.size(), 1);
    EXPECT_LT(Vec3f::Distance(LensOf(pilot).Subject.Hurting[0].ToVec3(), Back * 0.45f), 0.2f);
}

TEST(FollowCamera, KnowsWhatBitesOrStealsAlsoBeforeItHasNoticedHim)
{
    constexpr Vec3f sundew{ -0.7f, 0, -0.5f }, hill{ 0.1f, 0, -1.2f }, bed{ 0.8f, 0, -0.4f }, size{ 0.4f, 0.3f, 0.4f };

    Course course;
    PutLawn(course);
    PutSundew(course, sundew);
    PutMole(course, hill);
    PutMussels(course, bed, size, 3);
    Pilot pilot(course);
    pilot.Wait(0.5f);
    const auto countNear = [&](const Vec3f& place) {
        // Counts what lies within 0.4 of the place. The three places are more than 1 unit apart,
        // so no entry is counted for two of them.
        return std::ranges::count_if(LensOf(pilot).Subject.Hurting,
                                     [&](const Vec4f& hurts) { return Flat(hurts.ToVec3() - place).GetNorm() < size.x; });
    };
    EXPECT_EQ(countNear(sundew), 1);
    EXPECT_EQ(countNear(hill), 1);
    EXPECT_EQ(countNear(bed), 3);
}

TEST(FollowCamera, KeepsTheChosenViewWhenHeRunsAwayFromAWall)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PutBlock(course, { 0.1f, 0, -3 }, { 0.4f, 1.5f, 3 }, "BRICKS");
        Pilot pilot(course, { .FramesPerSecond = rate });
        // A view toward Right puts the eye at his left, close to him, as the wall begins at x =
        // 0.1. Once he runs off there is room again, and the last check wants the eye back at more
        // than 0.45 from him.
        pilot.Until(
            "turn the view away from the wall", [&] { return LooksAlong(pilot, Right) > 0.6f; }, 3,
            [&] { pilot.GetPad().SetCameraStick(1, 0); });
        pilot.GetPad().Rest();
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(0.2f);  // it turns a little farther
        const Vec3f chosen = FlatDirection(LensOf(pilot).GetDirection());
        pilot.Wait(1.5f);
        EXPECT_GT(pilot.GetDistanceTo({ 0, 0, 0 }), 1);
        EXPECT_GT(LooksAlong(pilot, chosen), 0.9f);
        EXPECT_GT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 0.45f);
    }
}

TEST(FollowCamera, SeesHimThroughAPostForAsLongAsItPassesBeforeHim)
{
    constexpr float slowly = 0.6f, clearly = 0.6f;
    constexpr int   rounds = 3;

    Course course;
    PutLawn(course);
    course.Build(Shape().Use("PLANKS").Cylinder(0.014f, 0.014f, 0.5f, 8), Left * 0.2f);
    Pilot pilot(course);

    pilot.GetPad().SetCameraStick(slowly, 0);
    float share = 0, least = 0, turned = 0;
    int   fadings = 0;
    while (turned < rounds * 2 * K_Pi) {
        const Vec3f view = LensOf(pilot).GetDirection();
        pilot.RunFrame();
        turned += std::abs(YawBetween(view, LensOf(pilot).GetDirection()));
        const float before = std::exchange(share, LensOf(pilot).Subject.Faded[0].Share);
        // A fading begins when the share rises after having been below 0.6. After 1, 0.7, 1 least
        // is 0.7 and nothing is counted; after 1, 0.3, 1 it is 0.3 and one is. While the share
        // rises least is put to 1, so a rise over several frames counts once. Both start at 0, so
        // the first fading counts too.
        fadings += share > before && least < clearly;
        least = share > before ? 1 : K_MinFloat(least, share);
    }
    EXPECT_EQ(fadings, rounds);
}
