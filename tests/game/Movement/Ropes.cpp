/*
 * Plays a hero over ropes and beams and checks the states he went through, where he stands and
 * which rope he is on; a last test asks the rope search directly. A course gets its pieces first,
 * then a Pilot is built on it, and from then on steering, key presses and waits run the game on.
 * The crossings share the Gap course, whose crags have their tops at height 0 over ground at -1,
 * so a final height near 0 proves that he did not fall in. JumpOnto and BalanceTo do the ordinary
 * moves, while DropOnto catches a rope out of a fall.
 */
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/Ropes_G.h"
#include "Pieces/Climbing.h"
#include "game/Movement/Pushing.h"
#include "game/Pilot/Climbing.h"
#include "game/Playing.h"

namespace {

/// He starts on one crag; another lies two units on. The ground is far enough below to tell.
struct Gap : Course {
    // The near crag ends at z = 0.7 and the far one begins at 2.5, both with their tops at y = 0.
    // The lawn lies at -1, so one look at his height tells a crossing from a fall.
    Gap()
    {
        PutLawn(*this, 8, { 0, -1, 0 });
        PutBlock(*this, { -1, -1, -1 }, { 1, 0, 0.7f });
        PutBlock(*this, { -1, -1, 2.5f }, { 1, 0, 4 }).Named("Far");
    }
};
// Each end lies 0.25 inside its crag's edge (0.7 - 0.45 and 2.75 - 2.5), so he can step on and off
// over firm ground. Middle is halfway: (0.45 + 2.75) / 2 = 1.6.
constexpr Vec3f NearEnd{ 0, 0, 0.45f }, FarEnd{ 0, 0, 2.75f }, Middle{ 0, 0, 1.6f };

/// From above and beside it, he lets himself drop, and reaches for it when he is that low.
void DropOnto(Pilot& pilot, const Vec3f& place, float catchBelow)
{
    // Steering has to go on in each frame until he falls, as the place lies out beyond the edge of
    // his crag.
    pilot.Until(
        "step off", [&] { return pilot.GetState() == State::Fall; }, 5, [&] { pilot.SteerTo(place); });
    pilot.Until(
        "catch it", [&] { return pilot.GetMover().GetRopeObject(); }, 2,
        [&] {
            // The stick eases off within 0.1 of the place, so that he doesn't shoot past it in the
            // air: 0.05 away gives half the stick, 0.1 and more the whole.
            pilot.SteerTo(place, std::min(pilot.GetDistanceTo(place) / 0.1f, 1.0f));
            // The button goes down only once he is lower than catchBelow, which decides whether he
            // meets the rope with his feet or his hands.
            pilot.GetPad().Hold(Key::Context, pilot.GetPosition().y < catchBelow);
        });
    // The last frame leaves the button held and maybe the stick pushed, and neither may carry over
    // into what the caller does next.
    pilot.GetPad().Rest();
}

}  // namespace

TEST(Rope, CarriesTheHeroOverTheGap)
{
    // A slow and a fast frame rate, each with a fresh course, as the swaying and the balance must
    // not depend on the length of a frame.
    for (const float rate : { 30.0f, 144.0f }) {
        Gap course;
        PutRope(course, NearEnd, FarEnd).Named("Rope");
        Pilot pilot(course, { .FramesPerSecond = rate });

        JumpOnto(pilot, "Rope");
        BalanceTo(pilot, Middle);
        pilot.Wait(0.4f);
        // The bound comes to 0.14 - 0.0805 - 0.03 = 0.0295, so at mid-rope he has to be almost
        // down to the level of the crags.
        EXPECT_LT(pilot.GetPosition().y, 0.14f - 0.035f * 2.3f - 0.03f) << "it gives under him";
        pilot.TakePicture("rope");
        BalanceTo(pilot, "Far");
        pilot.WalkTo("Far");

        // The closing Fall is how he leaves the rope at the far side. FallAggripRope must not turn
        // up, since the wait in the middle was too short for him to lose his balance.
        EXPECT_THAT(pilot.GetStates(),
                    PassesThrough(State::LandRopeJump, State::LandRopeJumpEnd, State::WaitRope, State::WalkRope, State::Fall));
        EXPECT_FALSE(pilot.WasIn(State::FallAggripRope));
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
    }
}

TEST(Rope, ThrowsWhoDoesNotBalanceAndLetsHimTurnAndJumpOff)
{
    // The three parts build on each other: he is thrown while he stands in the middle, gets back
    // up, then turns round and jumps off to the crag he came from.
    Gap course;
    PutRope(course, NearEnd, FarEnd).Named("Rope");
    Pilot pilot(course);
    JumpOnto(pilot, "Rope");
    BalanceTo(pilot, Middle);

    // Nothing steers him here, so standing still on a rope must be enough to throw him. He also
    // has to get from hanging back to WaitRope without a key.
    pilot.WaitFor(State::FallAggripRope);
    pilot.Wait(0.8f);
    pilot.TakePicture("rope-hanging");
    pilot.WaitFor(State::WaitRope, 2);
    // He was heading for the far side, so going from 1.6 back to 0.9 forces the turn. The jump
    // then aims at z = 0.3, well on the near crag.
    BalanceTo(pilot, { 0, 0, 0.9f });
    EXPECT_LT(pilot.GetMover().GetForwardXZ().z, -0.99f);
    pilot.JumpTo({ 0, 0, 0.3f });

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::UTurnRope, State::WalkRope, State::Jump));
    EXPECT_EQ(pilot.GetMover().GetRopeObject(), nullptr);
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
}

TEST(Rope, IsCaughtInAFallFromAboveAndFromBelow)
{
    // Each row holds what to put, the height below which he reaches for it, and the states that
    // must follow. The rope lies at -0.5: reaching from 0 on lands him on top, while waiting until
    // -0.47, just 0.03 above it, makes him grip it and pull himself up.
    const struct {
        Spot (*Put)(Spot, const Vec3f&, const Vec3f&);
        float              CatchBelow;
        std::vector<State> States;
    } falls[] = {
        { PutRope, 0, { State::LandRope, State::WaitRope } },
        { PutRope, -0.47f, { State::AggripRope, State::UpAggripRope, State::WaitRope } },
        { PutBeam, 0, { State::LandBeamRun, State::WaitBeamRun } },
    };
    for (const auto& fall : falls) {
        Gap course;
        // It runs across his way, 0.25 beyond the crag's edge at z = 0.7.
        fall.Put(course, { -1, -0.5f, 0.95f }, { 1, -0.5f, 0.95f });
        Pilot pilot(course);

        DropOnto(pilot, { 0, 0, 0.95f }, fall.CatchBelow);
        // The last state of the row has to come before the list is compared, or the list would
        // still be short.
        pilot.WaitFor(fall.States.back(), 2);

        EXPECT_THAT(pilot.GetStates(), HoldsInOrder(fall.States));
        EXPECT_NEAR(pilot.GetPosition().z, 0.95f, 0.001f);
    }
}

TEST(Rope, LetsGoOfWhoJumpsOffOrRunsOffItsEndWithTheButtonHeld)
{
    // The sideways axis stands for jumping off, the forward one for running off the end; way.x
    // tells them apart below.
    for (const auto put : { PutRope, PutBeam })
        for (const Vec3f& way : { K_SideAxis, K_ForwardAxis }) {
            Course course;
            PutLawn(course);
            put(course, { 0, 0, 0.4f }, { 0, 0, 1.2f }).Named("Rope");
            Pilot pilot(course);
            JumpOnto(pilot, { 0, 0, 0.6f });

            // The same button catches ropes in a fall, so holding it throughout checks that he
            // isn't caught again by the one he is leaving.
            pilot.Hold(Key::Context);
            if (way.x != 0)
                pilot.Press(Key::Jump);
            pilot.Until(
                "get away from it", [&] { return pilot.IsOnGround() && !pilot.GetMover().GetRopeObject(); }, 5, [&] { pilot.Steer(way); });
            EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
        }
}

TEST(Rope, EndsAtABlockOrAWall)
{
    Gap course;
    // BLOCKATSTART has to stop him at the near end, where there is no wall. The far side gets a
    // real block, whose face is at z = 2.
    PutRope(course, NearEnd, FarEnd).Named("Rope").Define("BLOCKATSTART");
    PutBlock(course, { -1, -1, 2 }, { 1, 1, 2.1f });
    Pilot pilot(course);
    JumpOnto(pilot, "Rope");

    // Forwards he must halt at 2 - 0.08 = 1.92 before the block, backwards at 0.45 + 0.1 = 0.55.
    // Seven seconds of pushing end by the condition, before the limit of 8 can fail the test, and
    // he must still be on the rope.
    for (const auto& [way, stop] : { std::pair{ 1.0f, 2 - 0.08f }, { -1.0f, NearEnd.z + 0.1f } }) {
        const float end = pilot.GetTime() + 7;
        pilot.Until(
            "push on", [&] { return pilot.GetTime() > end; }, 8, [&, way = way] { pilot.Steer(K_ForwardAxis * way); });
        EXPECT_NE(pilot.GetMover().GetRopeObject(), nullptr);
        EXPECT_NEAR(pilot.GetPosition().z, stop, 0.03f);
    }
}

TEST(Beam, IsRunAlongBothWaysWithoutSwaying)
{
    Gap course;
    PutBeam(course, NearEnd, FarEnd).Named("Beam");
    Pilot pilot(course);

    JumpOnto(pilot, "Beam");
    BalanceTo(pilot, { 0, 0, 2 });
    pilot.TakePicture("beam");
    // Standing still throws him off a rope. Six seconds of it on a beam must not, which the check
    // on FallAggripRope below confirms.
    pilot.Wait(6);
    BalanceTo(pilot, Middle);
    pilot.Press(Key::Jump);
    // Held during the jump, the button lets him come down on the beam again instead of into the
    // gap.
    pilot.Hold(Key::Context);
    pilot.WaitFor(State::WaitBeamRun, 2);
    pilot.Release(Key::Context);
    BalanceTo(pilot, "Far");
    pilot.WalkTo("Far");

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::LandBeamRunJump, State::LandBeamRunJumpEnd, State::WaitBeamRun, State::WalkBeamRun,
                                                 State::UTurnBeamRun, State::Jump, State::WalkBeamRun, State::Walk));
    EXPECT_FALSE(pilot.WasIn(State::FallAggripRope));
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.01f);
}

TEST(Beam, TakesWhoHopsOntoItNearAnEndFacingTheWayAcross)
{
    for (const float end : { 0.0f, 1.0f }) {
        Course course;
        PutLawn(course);
        PutBeam(course, { 0, 0.1f, 0 }, { 0, 0.1f, 3 }).Named("Beam");
        Pilot pilot(course);
        // He stands 0.4 beside the beam, half a unit from one end and looking towards that end: at
        // z = 0.5 he is turned by half a circle, at 2.5 not at all.
        pilot.GetMover().TeleportOriented({ 0.4f, 0, 0.5f + 2 * end }, Quat::SetAxisAngle(end == 0 ? K_Pi : 0, K_UpAxis));
        pilot.Wait(0.3f);
        pilot.Press(Key::Jump);
        pilot.Until(
            "stand on it", [&] { return pilot.GetState() == State::WaitBeamRun; }, 3);
        // Once on it he must face the longer stretch, so he has been turned about: towards
        // positive z from the first end, towards negative z from the other.
        EXPECT_GT(pilot.GetMover().GetForwardXZ().z * (end == 0 ? 1 : -1), 0.99f);
    }
}

TEST(Beam, LeadsWhoRunsAlongItWithoutHavingCaughtIt)
{
    for (const float aslant : { -0.4f, 0.0f, 0.4f }) {
        Gap course;
        PutBeam(course, NearEnd, FarEnd);
        Pilot pilot(course);
        // z = 0.85 is already past the crag's edge, so only the beam carries him. He never presses
        // the button, and a slant of 0.4 to 0.9, about 24 degrees, must not lead him off it.
        pilot.GetMover().Teleport(NearEnd + Vec3f{ 0, 0.01f, 0.4f });
        pilot.Until(
            "run to the other side", [&] { return pilot.GetPosition().z > FarEnd.z; }, 8,
            [&] {
                pilot.Steer({ aslant, 0, 0.9f });
            });
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.02f);
    }
}

TEST(Beam, LeadsWhoRunsOnRightBesideItsEnd)
{
    for (const float aside : { -0.18f, -0.1f, 0.1f, 0.18f }) {
        Gap course;
        // The beam begins at z = 0.3, and he starts at -0.05, up to 0.18 to its side. With the
        // stick straight ahead he would run into the gap there unless he is led over to the beam.
        PutBeam(course, NearEnd - Vec3f{ 0, 0, 0.15f }, FarEnd).Named("Beam");
        Pilot pilot(course);
        pilot.GetMover().Teleport(NearEnd + Vec3f{ aside, 0.01f, -0.5f });
        pilot.Until(
            "run to the other side", [&] { return pilot.GetPosition().z > FarEnd.z; }, 8, [&] { pilot.Steer(K_ForwardAxis); });
        EXPECT_NEAR(pilot.GetPosition().y, 0, 0.02f) << aside;
    }
}

TEST(Beam, IsRunAlongWithAnyKeyThatIsNotRightAcrossIt)
{
    constexpr float slants[] = { 0.2f, 0.5f, 0.8f, 1, 1.2f };  // radians

    Gap course;
    PutBeam(course, NearEnd, FarEnd).Named("Beam");
    Pilot pilot(course);
    JumpOnto(pilot, "Beam");
    BalanceTo(pilot, Middle);
    for (const float slant : slants)
        for (const float way : { 1.0f, -1.0f }) {
            // Progress counts from where each push begins, as one pilot does them all. Taking both
            // ways in turn keeps him from running off an end, and the empty push afterwards lets
            // him come to rest.
            const float from = pilot.GetPosition().z;
            Push(pilot, { std::sin(slant), 0, way * std::cos(slant) }, 0.6f);
            EXPECT_GT(way * (pilot.GetPosition().z - from), 0.1f) << way << ", " << slant;
            Push(pilot, {}, 0.3f);
        }
}

TEST(Rope, SurvivesAnySettingsAndNoLength)
{
    for (const char* settings : { "ACCELERATION 1e30;FROTTEMENTS -1e30", "RIGIDITE -1e30;ALLONGEMENT 1e30",
                                  "RADIUS -5;TEXTURE NONE;GOURAUD;WHAT 1;ADDHELPER 7" }) {
        Gap course;
        // Absurd values and unknown words must neither crash nor fling him away. The second rope
        // has both ends at one point, so its length is zero.
        PutRope(course, NearEnd, FarEnd).Named("Rope").Define(settings);
        PutRope(course, { 0.3f, 0, 0 }, { 0.3f, 0, 0 });
        Pilot pilot(course);

        // The fixed seed gives the same fumbling in each run.
        std::mt19937 dice(3);
        JumpOnto(pilot, { 0.3f, 0, 0 });
        pilot.Fumble(1, dice);
        pilot.GetMover().Teleport(Middle);
        pilot.GetMover().GrabNearestRope();
        // The comparison also fails if his position has become NaN. ASSERT leaves just this
        // lambda, so the fumbling itself goes on.
        pilot.Fumble(4, dice, [&] { ASSERT_LT(pilot.GetPosition().GetNorm(), 30) << settings; });
    }
}

TEST(Ropes, AreFoundByKindOrderAndFacing)
{
    Course course;
    PutLawn(course);
    PutBeam(course, { -1, 1, -0.2f }, { 1, 1, -0.2f }).Named("Behind");
    PutBeam(course, { -1, 1, 0.4f }, { 1, 1, 0.4f }).Named("Ahead");
    PutPole(course, { 0, 1, 0.1f }, 1).Named("Pole");
    course.PutSpline({ { 3, 1, 0 }, { 4, 1, 1 }, { 5, 1, 0 }, { 4, 1, -1 }, { 3, 1, 0 } }).Named("Ring").Define("EQUILIBRE");
    Pilot    pilot(course);
    Ropes_G& ropes = *ScriptMgr().Ropes.Get();

    const auto nearest = [&](const Vec3f* facing, float distance, RopeKind kind) {
        const Rope_G* const rope =
            ropes.FindRopeNear({ 0, 1, 0 }, { .Kind = kind, .Distance = distance, .Nearest = true, .Facing = facing });
        return rope ? rope->Node.Get() : nullptr;
    };
    // From z = 0, Behind is 0.2 away and Ahead 0.4. Facing forward favours Ahead, but within 0.3
    // there is only Behind, which is then still found: facing is a preference, not a filter.
    // Within 0.1 there is nothing to walk on, hence null.
    EXPECT_EQ(nearest(nullptr, 1, RopeKind::Walk), pilot.Find("Behind"));
    EXPECT_EQ(nearest(&K_ForwardAxis, 1, RopeKind::Walk), pilot.Find("Ahead"));
    EXPECT_EQ(nearest(&K_ForwardAxis, 0.3f, RopeKind::Walk), pilot.Find("Behind"));
    EXPECT_EQ(nearest(nullptr, 1, RopeKind::Pole), pilot.Find("Pole"));
    EXPECT_EQ(nearest(nullptr, 0.1f, RopeKind::Walk), nullptr);

    const Rope_G &beam = *ropes.FindRope(pilot.Find("Ahead")), &ring = *ropes.FindRope(pilot.Find("Ring"));
    RopePoint     point, other;
    // An open rope ends at 1, so even 1.0001 gives no point.
    EXPECT_FALSE(beam.GetPointAt(1.0001f, point, 0));
    // With 0.5 as the last argument, position 0 gives x = -0.75 instead of the beam's end at -1.
    EXPECT_TRUE(beam.GetPointAt(0, point, 0.5f));
    EXPECT_NEAR(point.Position.x, -0.75f, 1e-4f);
    // The ring's spline ends on its first point, so 0 and 1 must agree in place and direction, and
    // 1.1 wraps round to 0.1.
    EXPECT_TRUE(ring.GetPointAt(0, point, 0.5f) && ring.GetPointAt(1, other, 0.5f));
    EXPECT_LT(Vec3f::Distance(point.Position, other.Position) + Vec3f::Distance(point.Direction, other.Direction), 1e-4f);
    EXPECT_NEAR(ring.KeepOnRope(1.1f), 0.1f, 1e-5f);
}
