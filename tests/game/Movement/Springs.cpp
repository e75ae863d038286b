/*
 * Plays a hero on toadstools, catapults and levers, and checks whether, how high and where to they
 * throw him, or which position they switch to. Each test puts its pieces on a lawn, builds a Pilot
 * on the course and jumps, drops or teleports him to the spring. It then waits for the Bumpers
 * states, which tell that he sits on it or is being thrown. Some tests look instead at the action
 * hint, the camera's lens or the agent itself. Loops over frame rates, sides and delays are there
 * to catch throws that work only from a lucky place or moment.
 */
#include "Pieces/Springs.h"

#include "Agents/AnimatedAgent_K.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Bumper.h"
#include "Objects/IT_Switch.h"
#include "Pieces/Climbing.h"
#include "Scene/Geometry/LodData_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Names.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/SubLevels.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

// Where many of the tests put the spring he is to use.
constexpr Vec3f Ahead{ 0, 0, 0.4f };

// Gives the height of the throw's highest point in the world, so callers have to add the height of
// the seat to what they expect. It waits for the throw to begin, then for him to descend, and only
// then reads the apex. Call it before or during the throw that is meant, as a later call would
// wait for the next one.
float GetTopOfThrow(Pilot& pilot)
{
    pilot.WaitFor(State::BumpersJump, 2);
    pilot.Until(
        "reach the top", [&] { return pilot.GetMover().Descending; }, 2);
    return pilot.GetMover().JumpApexY;
}

}  // namespace

TEST(Toadstools, ThrowTheHeroOntoWhatNoJumpReaches)
{
    for (const Toadstool kind : { Toadstool::Red, Toadstool::Amber, Toadstool::Blue }) {
        Course course;
        PutLawn(course);
        PutToadstool(course, Ahead, kind);
        // Its top is at 0.8, and he has to be standing at that height in the end.
        PutBlock(course, { -1, 0, 0.8f }, { 1, 0.8f, 1.6f }).Named("Top");
        Pilot pilot(course);

        SpringTo(pilot, Ahead, "Top");
        pilot.WaitFor(State::Wait, 2);

        // Amber is the kind that throws without passing through BumpersEject.
        EXPECT_EQ(pilot.WasIn(State::BumpersEject), kind != Toadstool::Amber);
        EXPECT_NEAR(pilot.GetPosition().y, 0.8f, 0.01f);
    }
}

TEST(Toadstools, ThrowWhoSteersLateOrAtASlantOntoTheEdgeToo)
{
    // The block's edge is 0.35 beyond the toadstool and 0.85 high. The stick is let go before the
    // throw and comes back only after the delay, straight or at about 27 degrees (0.5 to 1), so he
    // has little time left to reach the edge.
    for (const float rate : { 30.0f, 144.0f })
        for (const float late : { 0.0f, 0.3f, 0.55f })
            for (const float aside : { 0.0f, 0.5f }) {
                Course course;
                PutLawn(course);
                PutToadstool(course, Ahead);
                PutBlock(course, { -1, 0, 0.75f }, { 1, 0.85f, 1.6f });
                Pilot pilot(course, { .FramesPerSecond = rate });

                pilot.JumpTo(Ahead);
                pilot.GetPad().Rest();
                // The delay counts from the beginning of the throw, not from his jump onto the
                // cap.
                pilot.WaitFor(State::BumpersJump, 2);
                pilot.Wait(late);
                pilot.Until(
                    "come down", [&] { return pilot.IsOnGround(); }, 2,
                    [&] {
                        pilot.Steer(FlatDirection({ aside, 0, 1 }));
                    });
                EXPECT_NEAR(pilot.GetPosition().y, 0.85f, 0.01f) << late << " s late, " << aside << " aside, at " << rate;
            }
}

TEST(Toadstools, ThrowWhoComesDownOnTheirRim)
{
    // He is let drop from 0.4 above the ground, 0.13 off the middle and without any key, so
    // landing on the rim alone must set off the throw.
    constexpr float rim = 0.13f, above = 0.4f;
    for (const Vec3f& side : { K_SideAxis, -K_SideAxis, K_ForwardAxis }) {
        Course course;
        PutLawn(course);
        PutToadstool(course, Ahead);
        Pilot pilot(course);
        pilot.GetMover().SetPosition(Ahead + side * rim + K_UpAxis * above);
        pilot.WaitFor(State::BumpersEject, 1);
    }
}

TEST(Toadstools, ThrowWhoTapsTheButtonRightBesideThemAndRunsOn)
{
    for (const float rate : { 30.0f, 144.0f })
        for (const float away : { 0.2f, 0.3f, 0.4f })
            for (const float aside : { 0.0f, 0.08f }) {
                SCOPED_TRACE(testing::Message() << away << ", " << aside << " at " << rate);
                Course course;
                PutLawn(course);
                PutToadstool(course, Ahead);
                Pilot pilot(course, { .FramesPerSecond = rate });
                // He starts 0.2 to 0.4 before it, and up to 0.08 off the line. The stick stays
                // forward during and after the short tap, so a jump that starts this close must
                // still end on the cap and not beyond it.
                pilot.GetMover().TeleportAndHold(Ahead + Vec3f{ aside, 0, -away });
                pilot.Wait(0.3f);
                pilot.GetPad().SetStick(0, 1);
                pilot.Press(Key::Jump, 0.1f);
                pilot.Until(
                    "be thrown", [&] { return pilot.GetMover().IsOnBumper(); }, 1);
            }
}

TEST(Toadstools, TellHowFarTheyAreBeyondTheMarkOfTheirThrow)
{
    Course course;
    PutLawn(course);
    PutToadstool(course, Ahead);
    Pilot       pilot(course);
    const auto& cap      = GetAgent<AnimatedAgent_K>(pilot, "IT_TOADSTOOL");
    // A function rather than a value, as the progress has to be read anew after each frame. It
    // gives -1 while the mark isn't passed or nothing plays, and counts up from there once it is.
    const auto  progress = [&] { return GetAnimationProgressAfterMarker(cap, Anim::BumperLaunch, Bone::Link); };
    EXPECT_EQ(progress(), -1);

    pilot.JumpTo(Ahead);
    pilot.Until(
        "pass the mark", [&] { return progress() >= 0; }, 2);
    const float begin = progress();
    pilot.RunFrame();
    EXPECT_GT(progress(), begin);
    pilot.Wait(1);
    EXPECT_EQ(progress(), -1) << "it is at rest again";
}

TEST(Toadstools, BounceHimAgainAndAgain)
{
    Course course;
    PutLawn(course);
    PutToadstool(course, Ahead);
    Pilot pilot(course);

    pilot.JumpTo(Ahead);
    // No key is pressed between the bounces: he falls back onto the cap and is thrown again.
    for (int bounce = 0; bounce < 3; ++bounce) {
        pilot.WaitFor(State::BumpersEject, 2);
        // The cap is 0.1 high, and the tuned height of the throw counts from there. Measuring each
        // bounce shows that they neither build up nor die away.
        EXPECT_NEAR(GetTopOfThrow(pilot), 0.1f + pilot.GetMover().GetParam(Tuning::BumperJumpHeight), 0.05f);
    }
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Toadstools, TheBlueOneThrowsAsHardAsItWasHeld)
{
    Course course;
    PutLawn(course);
    PutToadstool(course, Ahead, Toadstool::Blue);
    Pilot pilot(course);
    pilot.JumpTo(Ahead);
    const float full = pilot.GetMover().GetParam(Tuning::BumperJumpHeight);

    // Each pair is how long the button is held and the share of the full height it must give.
    // Holding it for 0.35 seconds gives half, so the top is at 0.1 + 0.5 * full; even a tap gives
    // a tenth.
    for (const auto& [seconds, share] : { std::pair{ 0.02f, 0.1f }, { 0.35f, 0.5f }, { 2.0f, 1.0f } }) {
        // He has to be at rest on the cap again, or the press would fall into the throw before.
        pilot.WaitFor(State::Wait, 3);
        pilot.Press(Key::Context, seconds);
        EXPECT_NEAR(GetTopOfThrow(pilot), 0.1f + share * full, 0.05f) << seconds;
    }
}

TEST(Catapult, ThrowsWhoeverComesDownOnItAlsoOutOfAJumpUponIt)
{
    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutCatapult(course, Ahead, { 0, 0, 4 });
        Pilot pilot(course, { .FramesPerSecond = rate });
        // He is set down on the seat from just above, a little off its middle. That must not set
        // it off, which the check on Wait shows; the jump that follows and comes down on the seat
        // must.
        pilot.GetMover().TeleportAndHold(Ahead + Vec3f{ 0.05f, 0.12f, 0.05f });
        pilot.Wait(0.5f);
        EXPECT_EQ(pilot.GetState(), State::Wait) << "who only stands there isn't";
        pilot.Press(Key::Jump);
        pilot.WaitFor(State::BumpersJump, 3);
    }
}

TEST(Catapult, ThrowsHimToItsOwnDestination)
{
    constexpr Vec3f target{ 3, 1.5f, 5 };
    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        // The neighbours on both sides aim elsewhere, so landing on the block proves that the
        // middle one used its own destination and not that of another.
        PutCatapult(course, { -2, 0, 0 }, { -5, 0, 0 });
        PutCatapult(course, Ahead, target);
        PutCatapult(course, { 2, 0, 0 }, { 5, 0, 0 });
        PutBlock(course, { 2.5f, 0, 4.5f }, { 3.5f, 1.5f, 5.5f });
        Pilot pilot(course, { .FramesPerSecond = rate });

        SpringTo(pilot, Ahead, target);

        EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), target), 0.15f);
    }
}

/// He reads its sign while he runs at it, and is round its seat before he has pressed.
TEST(Catapult, TakesUpWhoJumpsAMomentAfterHeWasTold)
{
    constexpr int sides = 8;

    for (int side = 0; side < sides; ++side)
        for (const float late : { 0.15f, 0.3f }) {
            // The sides are 45 degrees apart. He starts 0.6 from the seat and runs at it along
            // way, so each round comes from another side.
            const Vec3f way = TurnedAboutUp(K_ForwardAxis, 2 * K_Pi * static_cast<float>(side) / sides);
            Course      course;
            PutLawn(course);
            PutCatapult(course, Ahead, { 0, 0, 4 });
            Pilot pilot(course);
            pilot.GetMover().TeleportAndHold(Ahead - way * 0.6f);
            const auto isTold = [&] { return ScriptMgr().ActionHints->GetShownHint() != nullptr; };
            pilot.Until("be told", isTold, 2, [&] { pilot.Steer(way); });
            // He keeps running during the delay, as the stick stays where the last steering left
            // it. The press therefore comes when he is closer to the seat or already past it.
            pilot.Wait(late);
            pilot.Press(Key::Jump, 0.1f);
            pilot.Until(
                "be taken up " + std::to_string(late) + " s later, on side " + std::to_string(side),
                [&] { return pilot.GetMover().IsOnBumper(); }, 1);
        }
}

TEST(Catapult, TellsWhoeverStandsNextToItAndLooksThere)
{
    constexpr int sides = 16;

    Course course;
    PutLawn(course);
    PutCatapult(course, {}, { 0, 0, 4 });
    Pilot pilot(course);
    for (int side = 0; side < sides; ++side)
        for (const float away : { 0.35f, 0.42f, 0.46f, 0.5f, 0.6f }) {
            // The sides are 22.5 degrees apart, and he is turned to look straight at the seat from
            // each.
            const Vec3f way  = TurnedAboutUp(K_ForwardAxis, 2 * K_Pi * static_cast<float>(side) / sides);
            const Vec3f from = -way * away;
            // This leaves out the side straight beyond the seat and, close up, its neighbours. At
            // 22.5 degrees off, x is 0.38 of the distance: 0.134 at 0.35, which is skipped, but
            // 0.161 at 0.42, which is tested.
            if (std::abs(from.x) < 0.15f && from.z > 0)
                continue;  // the handle lies there, with its stone
            pilot.GetMover().TeleportOriented(from, Quat::FromTo(K_ForwardAxis, way));
            // The hint follows his place only as frames go by, and this pilot has just been moved
            // from another spot.
            pilot.Wait(0.2f);
            EXPECT_TRUE(ScriptMgr().ActionHints->GetShownHint()) << "at " << from.x << ", " << from.z;
        }
}

TEST(Catapult, StaysWholeBeforeTheEyeWhileHeSitsOnIt)
{
    Course course;
    PutLawn(course);
    PutCatapult(course, Ahead, { 0, 0, 5 }).Named("SPOON");
    Pilot pilot(course);
    pilot.JumpTo(Ahead);
    pilot.Press(Key::Context);
    for (const State state : { State::BumpersLink, State::BumpersEject }) {
        pilot.WaitFor(state, 2);
        // One more frame lets the lens take up the new state before it is read.
        pilot.RunFrame();
        EXPECT_EQ(LensOf(pilot).Subject.Carried.Get(), pilot.Find("SPOON"));
    }
}

/// It stands aside of the way back along the posts.
TEST(Catapult, TakesUpWhoeverSteersThereFromAPostAndNobodyElse)
{
    // Seen from the top post, the spoon lies about 16 degrees to the side of straight ahead and
    // the other post about 69 degrees.
    constexpr Vec3f top{ 0, 0.72f, 0 }, post{ -0.52f, 0.58f, 0.2f }, spoon{ -0.21f, 0, 0.73f };

    Course course;
    PutLawn(course);
    for (const Vec3f& perch : { top, post })
        PutPerchPost(course, Flat(perch), perch.y);
    PutCatapult(course, spoon, { -5, 0, 2 });
    // The top post stands at x = z = 0, so each place is also the direction to steer. The second
    // one is about 16 degrees off the spoon and must still lead there. Steering at the post must
    // take him to the post, and steering backwards to neither, so that he ends on the ground.
    for (const auto& [ahead, isThrown, isOnPost] : { std::tuple{ spoon, true, false },
                                                     { Vec3f{ -0.5f, 0, 0.8f }, true, false },
                                                     { post, false, true },
                                                     { Vec3f{ 0.4f, 0, -1 }, false, false } }) {
        // A new pilot for each row, so that nothing of the last jump is carried along.
        Pilot pilot(course);
        pilot.GetMover().TeleportAndHold(top + K_UpAxis * 0.2f);
        pilot.WaitFor(State::WaitPointJump, 2);
        pilot.Wait(0.2f);
        pilot.Steer(FlatDirection(ahead));
        pilot.Press(Key::Jump, 0.1f);
        // Any of the three ends the jump. The checks below then tell which one it was.
        pilot.Until(
            "come down", [&] { return pilot.GetMover().IsOnBumper() || pilot.GetMover().IsOnJumpPoint() || pilot.IsOnGround(); }, 3);
        EXPECT_EQ(pilot.GetMover().IsOnBumper(), isThrown) << ahead.x << ", " << ahead.z;
        EXPECT_EQ(pilot.GetMover().IsOnJumpPoint(), isOnPost) << ahead.x << ", " << ahead.z;
    }
}

TEST(Catapult, PutsHimOffAgainWhenAScriptCancels)
{
    Course course;
    PutLawn(course);
    PutCatapult(course, Ahead, { 0, 0, 5 });
    Pilot pilot(course);
    pilot.JumpTo(Ahead);
    pilot.Press(Key::Context);

    // The state is set by hand, as a script would do it, while he is on the seat. He must then be
    // put down at the catapult's CANCEL node.
    pilot.GetMover().SetState(State::BumpersCancel);
    pilot.WaitFor(State::Wait, 2);

    EXPECT_LT(pilot.GetDistanceTo("CANCEL"), 0.08f);
}

TEST(Catapult, WithoutItsNodesIsOnlySomethingToStandOn)
{
    Course course;
    PutLawn(course);
    // A toadstool that claims to be a catapult but has none of its nodes, with an absurd height
    // and a setting that lacks its value. Holding the button on it must do nothing: he stays on
    // the cap at 0.1.
    PutToadstool(course, Ahead).Define("BUMPER_CATAPULTE;HEIGHT_EJECTION -1e30;COEF_SPEED_EJECTION");
    PutCatapult(course, { 2, 0, 0 }, { 5, 0, 0 });
    Pilot pilot(course);

    pilot.JumpTo(Ahead);
    pilot.Press(Key::Context, 1);

    EXPECT_FALSE(pilot.WasIn(State::BumpersLink));
    EXPECT_NEAR(pilot.GetPosition().y, 0.1f, 0.01f);
}

TEST(Toadstools, WithoutBonesAndAnimationsStillThrow)
{
    Course               course;
    const writer::Bounds seat{ { -0.1f, 0, -0.1f }, { 0.1f, 0.1f, 0.1f } };
    PutLawn(course);
    // This prop takes the name of the toadstool but is a bare box with its top at 0.1. The throw
    // must still reach the same height, so it can't hang on an animation's mark or on a bone.
    course.AddProp("IT_TOADSTOOL", Shape().Use("STONE").Box(seat.Min, seat.Max),
                   { .Boxes = { { seat, SurfaceOf(FloorKind::Wood) } }, .Defines = "BUMPER_IMMEDIAT" });
    course.Put("IT_TOADSTOOL", Ahead);
    Pilot pilot(course);

    pilot.JumpTo(Ahead);

    EXPECT_NEAR(GetTopOfThrow(pilot), 0.1f + pilot.GetMover().GetParam(Tuning::BumperJumpHeight), 0.05f);
}

TEST(Lever, GoesRoundItsPositionsWithEachLanding)
{
    Course course;
    PutLawn(course);
    PutLever(course, Ahead, 0, 3).Named("Three");
    PutLever(course, { 1, 0, 0 }).Named("Beyond").Define("SETACTPOS 7");
    // It stands on the same spot as the first, so each landing works both. With no positions to go
    // round it must stay at 0.
    PutLever(course, Ahead, 0, 0).Named("None");
    Pilot      pilot(course);
    const auto positionOf = [&](const char* name) { return dynamic_cast<IT_Switch&>(*pilot.Find(name)->AgentHdl.Get()).GetPosition(); };

    // Three positions from 0 on give 1, 2 and then 0 again. Beyond is never landed on and keeps
    // the 1 that it makes of the 7 it was given.
    for (const int position : { 1, 2, 0 }) {
        pilot.JumpTo(Ahead);
        pilot.WaitFor(State::Wait);
        EXPECT_EQ(positionOf("Three"), position);
        EXPECT_EQ(positionOf("Beyond"), 1);
        EXPECT_EQ(positionOf("None"), 0);
    }
}

TEST(Lever, StillWorksWhenAnEarlierOneHasGoneWithItsSubLevel)
{
    Course course;
    Level  first("FIRST"), second("SECOND");
    PutLawn(course);
    PutLever(first, { 1, 0, 0 });
    PutLever(second, Ahead).Named("Later");
    course.AddSubLevel(first, 1);
    course.AddSubLevel(second, 2);
    Pilot pilot(course);
    LoadSubLevel(pilot, 1);
    LoadSubLevel(pilot, 2);
    // The lever loaded first goes, and the one loaded after it must still be found when he lands
    // on it.
    RemoveSubLevel(pilot, 1);

    pilot.JumpTo(Ahead);
    pilot.WaitFor(State::Wait);

    EXPECT_EQ(GetAgent<IT_Switch>(pilot, "Later").GetPosition(), 1);
}

/// A skeleton that has every bone, at one place.
class Bones : public ObjectDatas_K {
public:
    // Any index from 0 on gives the same matrix, so whichever bone is asked for exists. A negative
    // index, for a bone not found, gives null.
    const Mat4x4* GetBoneMatrix(int bone) const override { return bone >= 0 ? &Place : nullptr; }
    Mat4x4        Place;
};

TEST(Toadstools, PullAtTheirMagnet)
{
    Course course;
    PutLawn(course);
    PutToadstool(course, Ahead);
    Pilot pilot(course);
    auto& cap = GetAgent<IT_Bumper>(pilot, "IT_TOADSTOOL");
    // Without a magnet the point is the origin, which is also how a caller can tell.
    EXPECT_EQ(cap.GetMagnetWorldPoint().GetNorm(), 0) << "it has none";

    // The class has to be registered under its base before the class manager can make one.
    gData.ClassMgr->RegisterClass<Bones>("Bones", "ObjectData_K");
    const HandleTo<Bones> bones = gData.ClassMgr->New<Bones>("Bones");
    bones->Place.SetTranslation({ 0, 0.5f, 0 });
    // The toadstool's data come in levels of detail, and the first level is swapped for the
    // skeleton that has every bone.
    dynamic_cast<LodData_K&>(*cap.GetNode()->ObjectDatas).SubDatas[0] = HandleTo<ObjectDatas_K>(bones);
    // Registering again makes the bumper look up its bones anew, as it did so before the skeleton
    // was swapped. Its magnet is then 0.5 above its place, at (0, 0.5, 0.4).
    cap.OnRegisterInGame(cap.GetGame());
    EXPECT_TRUE(cap.GetMagnetWorldPoint().IsEqual(Ahead + 0.5f * K_UpAxis));
}
