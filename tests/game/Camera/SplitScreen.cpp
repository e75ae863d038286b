/*
 * Plays two-player courses on simulated pads and checks what each player's view shows and where
 * his stick leads him, along with a few contests over one post or one spoon. A Course gets its
 * lawn, blocks and marks first, and only then is a PilotOfTwo built over it and driven through
 * frames. One pilot serves both players: TakePad chooses whose pad, position, state and lens the
 * following calls concern, and that choice lasts until the next TakePad. Both views also share
 * gData.MainRdr, so a viewport is drawn right before its renderer state is read.
 */
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Climbing.h"
#include "Pieces/Springs.h"
#include "Pieces/Trails.h"
#include "Rendering/Renderer_K.h"
#include "Writer/Effects.h"
#include "game/Camera/Watching.h"

#include <SDL.h>

namespace {

/// He has both pads, and each player a view of his own.
class PilotOfTwo : public Pilot {
public:
    // The rate falls back to the one in Setup; a test that must hold at several frame rates passes
    // its own, such as 30 and 144.
    explicit PilotOfTwo(Course& course, float rate = ::Setup().FramesPerSecond)
        : Pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M", .FramesPerSecond = rate })
    {
        // Runs in the body, thus after the base Pilot has been built with the Play line for the
        // level.
        Command("SwitchGameToMUlti COURSE 2");
    }
};

}  // namespace

TEST(SplitScreen, EachViewShowsItsOwnDashAndItsOwnFog)
{
    constexpr float thickFrom = 12;

    Course course;
    // The assignment inside the call gives the course and AddFog the same name. Thickness is
    // expected to go from 0 at distance 0 to 1 at thickFrom, which the checks below probe at both
    // ends.
    writer::AddFog(course.File, course.Haze = "HAZE", { .Color = { 0.7f, 0.7f, 0.7f }, .Height = thickFrom });
    PutLawn(course);
    PilotOfTwo pilot(course);

    for (const int dashing : { 0, 1 }) {
        SCOPED_TRACE("player " + std::to_string(dashing) + " dashes");
        const float aside = dashing == 0 ? 1 : -1;  // away from each other
        pilot.TakePad(dashing);
        pilot.Hold(Key::Dash);
        // The target is relative to the dasher: player 0 heads for x + 1, player 1 for x - 1, both
        // 2.5 further along z. Dash stays held, so the blur below is read during the dash.
        pilot.RunThrough(pilot.GetPosition() + Vec3f{ aside, 0, 2.5f });
        pilot.TakePicture("split" + std::to_string(dashing));
        EXPECT_GT(LensOf(pilot).Blur, 0.5f);
        // 1 - dashing is the other player: 0 gives 1 and 1 gives 0.
        pilot.TakePad(1 - dashing);
        EXPECT_EQ(LensOf(pilot).Blur, 0);

        for (const int player : { 0, 1 }) {
            pilot.TakePad(player);
            // Both views go through one renderer, so the player's own viewport is drawn before its
            // fog is measured; otherwise the figures could stem from the view drawn last.
            gData.MainRdr->DrawViewport(player, 0);
            EXPECT_NEAR(GetThicknessAt(pilot, 0), 0, 0.01f);
            EXPECT_NEAR(GetThicknessAt(pilot, thickFrom), 1, 0.01f);
        }
        // The loop above leaves pad 1 taken. Without taking the dasher's pad again, the first
        // round would rest player 1 and leave player 0 holding Dash into the second round, where
        // his blur must be 0.
        pilot.TakePad(dashing);
        pilot.GetPad().Rest();
        pilot.Wait(1);
    }
}

TEST(SplitScreen, ADashLeavesTheHorizonWhereItIs)
{
    // Compared with a change in the y of the view direction, which near the horizon is almost the
    // angle itself: sin 0.05 is about 0.04998.
    constexpr float nod = 0.05f;  // radians

    Course course;
    PutLawn(course);
    PilotOfTwo pilot(course);
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(1);

    // Taken after a second of running, so the comparison is between running and dashing, not
    // between standing and dashing.
    const float before = LensOf(pilot).GetDirection().y;
    // Fifteen frames with Dash held, then fifteen after its release. Checking in each frame also
    // catches a nod that is over before the end.
    for (const bool isHeld : { true, false }) {
        pilot.GetPad().Hold(Key::Dash, isHeld);
        for (int frame = 0; frame < 15; ++frame) {
            pilot.RunFrame();
            ASSERT_NEAR(LensOf(pilot).GetDirection().y, before, nod);
        }
    }
}

TEST(SplitScreen, WhoHasAWallBehindHimIsSeenWithTheWayAhead)
{
    constexpr float wall = -1, bed = 0.15f, ahead = 2.5f, chest = 0.1f, ears = 0.24f;

    Course course;
    PutLawn(course);
    // The wall fills z from -1.3 to -1, the low bed in front of it -1 to -0.85, and the start at
    // -0.7 is 0.15 clear of the bed.
    PutBlock(course, { -3, 0, wall - 0.3f }, { 3, 1.5f, wall }, "BRICKS");
    PutBlock(course, { -3, 0, wall }, { 3, 0.12f, wall + bed }, "PLANKS");
    course.StartAt({ 0, 0, wall + 2 * bed });
    PilotOfTwo pilot(course);
    // The first round looks at him where he starts, the second after a short step forward. The
    // second of rest lets the view settle, and the bound z < -0.5 makes sure he is still close to
    // the wall.
    for (const float seconds : { 0.0f, 0.1f }) {
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(seconds);
        pilot.GetPad().Rest();
        pilot.Wait(1);
        EXPECT_LT(pilot.GetPosition().z, wall + 0.5f);
        // The first element must be spelled Vec3f, since the element type of the list is deduced
        // from it; the bare braces after it then convert. The last point lies on the ground 2.5
        // ahead.
        for (const Vec3f& place : { Vec3f{ 0, chest, 0 }, { 0, ears, 0 }, { 0, 0, ahead } })
            EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + place)) << place.y << ", " << place.z;
    }
}

TEST(SplitScreen, WhoSniffsInACornerStaysInThePicture)
{
    constexpr float soon = 0.6f, chest = 0.1f, ears = 0.24f;

    Course course;
    PutLawn(course);
    // The two walls meet in an inner corner at x = 0.2, z = 0.2. Standing at 0.04, 0.04, he has
    // 0.16 to either face.
    PutBlock(course, { -3, 0, 0.2f }, { 1, 1.5f, 0.5f }, "BRICKS");
    PutBlock(course, { 0.2f, 0, -3 }, { 0.5f, 1.5f, 0.2f }, "BRICKS");
    course.Mark("SMELLO", { -2.5f, 0, -2 }).Define("CONDITION_OBJECT");
    AddWays(course, { { {}, { -2.5f, 0, -2 } } });
    PilotOfTwo pilot(course);
    for (int heading = 0; heading < 8; ++heading) {
        SCOPED_TRACE(heading);
        // Eight steps of 45 degrees make the full circle; heading 3, for instance, is 135 degrees.
        pilot.GetMover().TeleportOriented({ 0.04f, 0, 0.04f }, TurnAbout(K_UpAxis, static_cast<float>(heading) * K_Pi / 4));
        // Resetting after the teleport lets each heading start afresh rather than from the view
        // the last round ended with.
        pilot.GetHero().ResetCamera();
        pilot.Wait(1);
        pilot.Press(Key::Search, 0.1f);
        // The 0.1 of the press is taken off, so that the watching begins 0.6 seconds after the key
        // went down.
        pilot.Wait(soon - 0.1f);
        // From here on he is checked in every frame, so a view that loses him only for a moment
        // fails too.
        for (const float end = pilot.GetTime() + 2.4f; pilot.GetTime() < end; pilot.RunFrame())
            for (const float height : { chest, ears })
                ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + K_UpAxis * height)) << height;
        pilot.TakePicture("corner");
    }
}

TEST(SplitScreen, WhoRunsOnTowardsTheEyeIsSoonSeenFromBehindAndKeepsHisWay)
{
    for (const float rate : { 30.0f, 144.0f }) {
        SCOPED_TRACE(rate);
        Course course;
        PutLawn(course);
        PilotOfTwo pilot(course, rate);
        // Pulling the stick back sends him along -K_ForwardAxis, towards the eye. For the first
        // 0.4 seconds the view must not follow yet.
        pilot.GetPad().SetStick(0, -1);
        pilot.Wait(0.4f);
        EXPECT_GT(LooksAlong(pilot, K_ForwardAxis), 0.99f) << "he may only want to step back";
        // Taken before the view turns, so that the limits on x below measure how far the turning
        // view bends his straight run.
        const Vec3f from = pilot.GetPosition();
        pilot.Wait(1.5f);
        EXPECT_GT(LooksAlong(pilot, -K_ForwardAxis), 0.9f);
        EXPECT_LT(std::abs(pilot.GetPosition().x - from.x), 0.2f);
        // With the view now behind him, forward on the stick means the same way over the ground as
        // back did before. Hence view and x must both stay as they are.
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(0.6f);
        EXPECT_GT(LooksAlong(pilot, -K_ForwardAxis), 0.9f);
        EXPECT_LT(std::abs(pilot.GetPosition().x - from.x), 0.2f) << "forward leads on";
    }
}

TEST(SplitScreen, WhoRunsAtTheEyeWithAWallBehindItIsNotTurnedToThatWall)
{
    Course course;
    PutLawn(course);
    // The near face is at z = -1.2, in the way of his run towards -z, so a view turned fully
    // behind him would show little but bricks.
    PutBlock(course, { -4, 0, -1.5f }, { 4, 1.5f, -1.2f }, "BRICKS");
    PilotOfTwo pilot(course);
    pilot.GetPad().SetStick(0, -1);
    pilot.Wait(2.5f);
    EXPECT_LT(LooksAlong(pilot, -K_ForwardAxis), 0.7f);
}

TEST(SplitScreen, WhoTurnsBackWhileTheViewStillComesRoundRunsWhereHeSeesAndItStays)
{
    constexpr float toAndFro = 0.2f;  // radians

    Course course;
    PutLawn(course);
    PilotOfTwo pilot(course);
    pilot.GetPad().SetStick(0, -1);
    // Stops as soon as the turn has passed the 0.7 mark, while the view is still under way; the
    // direction kept next is therefore one between the two ends.
    pilot.Until("see the view come round", [&] { return LooksAlong(pilot, K_ForwardAxis) < 0.7f; });
    const Vec3f seen = LensOf(pilot).GetDirection();
    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(1);
    // The bounds here are cosines: cos 0.2 is about 0.98. View and runner are tested apart, since
    // he could run the right way while the view swings on.
    EXPECT_GT(LooksAlong(pilot, Flat(seen)), std::cos(toAndFro));
    EXPECT_GT(pilot.GetMover().GetForward().DotProduct(FlatDirection(seen)), std::cos(toAndFro));
}

TEST(SplitScreen, TheViewComesRoundBehindWhoRunsAside)
{
    Course course;
    PutLawn(course);
    PilotOfTwo pilot(course);
    // A stick x of -1 leads towards +x, which is why K_SideAxis is expected without a minus.
    pilot.GetPad().SetStick(-1, 0);  // away from the other one
    pilot.Wait(1.5f);
    EXPECT_GT(LooksAlong(pilot, K_SideAxis), 0.7f);
}

TEST(SplitScreen, AKeyToTheSideLeadsAsideAnewFromWhatItHasLedAgainst)
{
    constexpr float wall = 2;

    Course course;
    PutLawn(course);
    PutBlock(course, { wall, 0, -3 }, { wall + 0.3f, 1.5f, 3 }, "BRICKS");
    PilotOfTwo pilot(course);
    pilot.GetPad().SetStick(-1, 0);
    pilot.Wait(2.5f);
    const Vec3f there = pilot.GetPosition();
    EXPECT_GT(there.x, wall - 0.2f);
    // The stick is not touched in between: the same held key that has brought him to the wall must
    // now lead him on along a new way.
    pilot.Wait(1.5f);
    EXPECT_GT(Vec3f::Distance(pilot.GetPosition(), there), 0.5f);
}

TEST(SplitScreen, BothPlayersBeginWithTheSameView)
{
    Course course;
    PutLawn(course);
    PilotOfTwo pilot(course);
    pilot.Wait(0.1f);

    // Takes the pad itself, so the two calls below give the right figures in whichever order the
    // arguments are evaluated.
    const auto getWayToEye = [&](int player) {
        pilot.TakePad(player);
        return Vec3f::Distance(pilot.GetEye(), pilot.GetPosition());
    };
    EXPECT_NEAR(getWayToEye(0), getWayToEye(1), 0.02f);
}

TEST(SplitScreen, TheMouseTurnsOnlyTheFirstPlayersView)
{
    Course course;
    PutLawn(course);
    PilotOfTwo pilot(course);

    const auto getView = [&](int player) {
        pilot.TakePad(player);
        return LensOf(pilot).GetDirection();
    };
    // Both directions are stored before the event is pushed, since getView reads the view as it is
    // at the time of the call.
    const std::array before{ getView(0), getView(1) };
    // SDL_Event is a union whose members all begin with the type, so setting it through motion
    // also marks the whole event as mouse motion. SDL_PushEvent copies the event into the queue,
    // and the wait gives the game frames to take it out.
    SDL_Event        event{ .motion = { .type = SDL_MOUSEMOTION, .xrel = 300 } };
    SDL_PushEvent(&event);
    pilot.Wait(0.6f);
    EXPECT_GT(std::abs(YawBetween(before[0], getView(0))), 0.5f);
    EXPECT_NEAR(YawBetween(before[1], getView(1)), 0, 0.01f);
}

TEST(SplitScreen, WhoAsksForTheWayAheadSeesWhereHisArrowLeads)
{
    constexpr Vec3f plum{ -1, 0, -5 };

    // Once he stands when he asks, once he is already running away from the plum.
    for (const float runs : { 0.0f, 1.0f }) {
        SCOPED_TRACE(runs);
        Course course;
        PutLawn(course);
        course.Mark("SMELLO", plum).Define("CONDITION_OBJECT");
        PilotOfTwo pilot(course);
        pilot.GetPad().SetStick(0, runs);
        pilot.Wait(0.5f);
        pilot.Press(Key::RightStick);
        pilot.Wait(0.8f);
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(0.3f);
        // Worked out only now, because he has moved. From the origin it would be about (-0.2, 0,
        // -0.98), almost straight behind.
        const Vec3f way = FlatDirection(plum - pilot.GetPosition());
        EXPECT_GT(LooksAlong(pilot, way), 0.9f);
        EXPECT_GT(pilot.GetMover().GetForward().DotProduct(way), 0.9f) << "forward leads there";
    }
}

TEST(SplitScreen, WhoAsksForTheWayToHisArrowIsLedPastWhatStandsBeforeIt)
{
    constexpr Vec3f plum{ 0, 0, 4 };

    for (const float away : { 0.4f, 0.7f, 1.0f }) {
        SCOPED_TRACE(away);
        Course course;
        PutLawn(course);
        // The block lies across the straight line to the plum. Its far side is at away + 0.4, so
        // passing that z, 0.8 in the first round, means he got beyond it.
        PutBlock(course, { -0.25f, 0, away }, { 0.3f, 0.35f, away + 0.4f }, "BRICKS");
        course.Mark("SMELLO", plum).Define("CONDITION_OBJECT");
        PilotOfTwo pilot(course);
        pilot.Press(Key::RightStick);
        pilot.Wait(0.5f);
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1.8f);
        EXPECT_GT(pilot.GetPosition().z, away + 0.4f);
    }
}

TEST(SplitScreen, WhoAsksForTheWayToHisArrowSeesWhereItStandsAlsoBehindAPost)
{
    constexpr Vec3f plum{ 0, 0, 4 };
    constexpr float half = 0.05f;

    for (const float away : { 0.2f, 0.35f, 0.7f }) {
        SCOPED_TRACE(away);
        Course course;
        PutLawn(course);
        // The post is 0.1 thick and stands right on the line to the plum; at 0.2 away it fills z
        // from 0.15 to 0.25.
        PutBlock(course, { -half, 0, away - half }, { half, 1.2f, away + half }, "TIMBER");
        course.Mark("SMELLO", plum).Define("CONDITION_OBJECT");
        PilotOfTwo pilot(course);
        pilot.Press(Key::RightStick);
        pilot.Wait(0.5f);
        EXPECT_GT(LooksAlong(pilot, Flat(plum - pilot.GetPosition())), 0.98f);
        pilot.GetPad().SetStick(0, 1);
        pilot.Wait(1.8f);
        EXPECT_GT(pilot.GetPosition().z, away + 0.4f);
    }
}

TEST(SplitScreen, WhoAsksForTheWayToHisArrowFromAPostSeesWhereItStandsAndJumpsThere)
{
    // Seen from the post, the next one lies along +z and the plum along (-2, 0, -2), backwards and
    // aside. A jump to the neighbour would thus lead away from the plum.
    constexpr Vec3f post{ 0, 0, 1 }, next{ 0, 0, 1.5f }, plum{ -2, 0, -1 };
    constexpr float height = 0.3f;

    Course course;
    PutLawn(course);
    for (const Vec3f& foot : { post, next })
        PutPerchPost(course, foot, height);
    course.Mark("SMELLO", plum).Define("CONDITION_OBJECT");
    PilotOfTwo pilot(course);
    pilot.GetMover().TeleportOriented(post + K_UpAxis * height, {});
    // He must be perched before he asks, or the test would try the way from the ground instead.
    pilot.WaitFor(State::WaitPointJump, 2);
    pilot.Wait(1);
    pilot.Press(Key::RightStick);
    pilot.Wait(0.8f);
    EXPECT_GT(LooksAlong(pilot, Flat(plum - post)), 0.95f);
    pilot.GetPad().SetStick(0, 1);
    pilot.Press(Key::Jump);
    pilot.Until(
        "come to the plum", [&] { return pilot.GetDistanceTo(plum) < 0.2f; }, 5);
}

TEST(SplitScreen, WhoAsksForTheWayToHisArrowIsSentStraightToWhatHeMustJumpOn)
{
    constexpr Vec3f plum{ 0, 0.26f, 1.2f };

    Course course;
    PutLawn(course);
    // The top of the block is at plum.y, so the plum rests on it, in the middle of its depth from
    // 0.9 to 1.5.
    PutBlock(course, { -1, 0, 0.9f }, { 1, plum.y, 1.5f }, "PLANKS");
    course.Mark("SMELLO", plum).Define("CONDITION_OBJECT");
    PilotOfTwo pilot(course);
    // Half a turn puts his back to the plum, so the view has to come round to pass.
    pilot.GetMover().TeleportOriented({ 0.5f, 0, 0 }, TurnAbout(K_UpAxis, K_Pi));
    pilot.Press(Key::RightStick);
    pilot.Wait(0.8f);
    EXPECT_GT(LooksAlong(pilot, Flat(plum - pilot.GetPosition())), 0.95f);
}

TEST(SplitScreen, WhoAsksForTheWayToHisArrowAndRunsAtOnceRunsThereAlsoWhenTheViewGoesTheLongWayRound)
{
    constexpr Vec3f plum{ -3, 0, -0.7f };

    Course course;
    PutLawn(course);
    PutBlock(course, { 0.2f, 0, -0.5f }, { 4, 1.5f, -0.3f }, "BRICKS");  // where the eye would come by on the nearer way
    course.Mark("SMELLO", plum).Define("CONDITION_OBJECT");
    PilotOfTwo pilot(course);
    // No wait follows the press: he already runs while the view is still turning, and must reach
    // the plum all the same.
    pilot.Press(Key::RightStick);
    pilot.GetPad().SetStick(0, 1);
    pilot.Until(
        "come to the plum", [&] { return pilot.GetDistanceTo(plum) < 0.3f; }, 4);
}

TEST(SplitScreen, WhoLandsOnAPostPushesTheOtherOff)
{
    constexpr Vec3f post{ 0, 0, 1 };
    constexpr float height = 0.3f;

    Course course;
    PutLawn(course);
    PutPerchPost(course, post, height);
    PilotOfTwo pilot(course);
    // Player 1 is on the post first; player 0 then starts half a unit before it and jumps up.
    pilot.TakePad(1);
    pilot.GetMover().TeleportOriented(post + K_UpAxis * height, {});
    pilot.WaitFor(State::WaitPointJump, 2);
    pilot.TakePad(0);
    pilot.GetMover().TeleportOriented(post - K_ForwardAxis * 0.5f, {});
    pilot.GetPad().SetStick(0, 1);
    pilot.Press(Key::Jump);
    pilot.Press(Key::Context);
    pilot.GetPad().Rest();
    pilot.WaitFor(State::WaitPointJump, 3);
    // Another second, after which the state is checked again, shows that he keeps the post and did
    // not merely touch it.
    pilot.Wait(1);
    EXPECT_EQ(pilot.GetState(), State::WaitPointJump);
    pilot.TakePad(1);
    EXPECT_LT(pilot.GetPosition().y, height / 2) << "he is down";
    EXPECT_GT(pilot.GetDistanceTo(post), 0.2f);
}

TEST(SplitScreen, ASpoonHoldsOnlyOneAtATime)
{
    constexpr Vec3f spoon{ 0, 0, 1 };

    Course course;
    PutLawn(course);
    PutCatapult(course, spoon, { 0, 0, 6 });
    PilotOfTwo          pilot(course);
    std::array<bool, 2> hasFlown{};
    for (const int player : { 0, 1 }) {
        pilot.TakePad(player);
        // Both are put at the same place above the spoon and keep Context held, so they compete
        // for it throughout.
        pilot.GetMover().TeleportOriented(spoon + K_UpAxis * 0.2f, {});
        pilot.Hold(Key::Context);
    }
    for (const float end = pilot.GetTime() + 4; pilot.GetTime() < end; pilot.RunFrame()) {
        int sitting = 0;
        for (const int player : { 0, 1 }) {
            pilot.TakePad(player);
            // Each true counts as 1, so the sum over both players in one frame tells how many are
            // on the spoon.
            sitting += pilot.GetMover().IsInStates(State::BumpersLink, State::BumpersEject);
            // Gathered with |= because the jump may be over long before the four seconds are.
            hasFlown[static_cast<size_t>(player)] |= pilot.GetState() == State::BumpersJump;
        }
        ASSERT_LE(sitting, 1);
    }
    // Without this, the test would also pass if nobody ever got onto the spoon.
    EXPECT_THAT(hasFlown, testing::Contains(true));
}

TEST(SplitScreen, EachNoseWorksInItsOwnViewAndLeadsToWhatIsNearest)
{
    Course course;
    PutLawn(course);
    for (const float side : { -3.0f, 3.0f })
        course.Mark("SMELLO", { side, 0, 0 }).Define("CONDITION_OBJECT");
    AddWays(course, { { { -3, 0, 0 }, { 3, 0, 0 } } });
    PilotOfTwo pilot(course);
    for (const int player : { 0, 1 }) {
        pilot.TakePad(player);
        // Player 0 at x = -1 has 2 to the mark at -3 and 4 to the one at 3; for player 1 it is the
        // other way round.
        pilot.GetMover().TeleportOriented({ player == 0 ? -1.0f : 1.0f, 0, 0 }, {});
    }

    for (const int sniffing : { 0, 1 }) {
        SCOPED_TRACE("player " + std::to_string(sniffing) + " sniffs");
        pilot.TakePad(sniffing);
        pilot.Hold(Key::Search);
        pilot.WaitFor(State::SmelloSearch, 1);
        pilot.Wait(2);
        pilot.TakePicture("nose" + std::to_string(sniffing));
        // The product is positive when the smell leads to the player's own side: -1 times -1 for
        // player 0, 1 times 1 for player 1. value_or lets a missing direction fail the check
        // instead of reading an empty optional.
        EXPECT_GT(pilot.GetHero().GetSmellDirection().value_or(Vec3f()).x * pilot.GetPosition().x, 0.5f);

        for (const int player : { 0, 1 }) {
            pilot.TakePad(player);
            gData.MainRdr->DrawViewport(player, 0);
            EXPECT_EQ(gData.MainRdr->Flags.Has(RenderFlag::Sonar), player == sniffing);
            // Only the sniffer's view is dimmed, and by the next check to no less than 0.8.
            EXPECT_EQ(gData.MainRdr->GetLightScale() < 1, player == sniffing);
            EXPECT_GT(gData.MainRdr->GetLightScale(), 0.8f) << "one still sees where one runs";
            EXPECT_EQ(pilot.GetHero().GetSmellDirection().has_value(), player == sniffing);
        }
        // The loop ended on player 1, so the sniffer's pad is taken again; otherwise player 0
        // would go on sniffing in the second round. The wait lets his smelling end before the
        // other begins.
        pilot.TakePad(sniffing);
        pilot.Release(Key::Search);
        pilot.Wait(2);
    }
}
