// What a player sees of the hero's body: the sample's animations, as the states play them.

#include "Animation/Skel_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Names.h"
#include "game/Camera/Watching.h"
#include "game/Movement/Pushing.h"

namespace {

class HerosBody : public testing::Test {
protected:
    // A type of its own, because the lawn has to be there before the pilot is built on it.
    struct Lawn : Course {
        Lawn() { PutLawn(*this, 12); }
    };

    /// An axis of a bone, in the world.
    Vec3f GetAxis(int bone, const Vec3f& axis) const { return (Mover.GetRotation() * Mover.GetBone(bone)->WorldRotation).RotateVec3(axis); }

    // These three are built in this order and need it: the pilot plays on the ground, and the
    // mover is taken from the pilot.
    Lawn             Ground;
    Pilot            Hands{ Ground, { .FramesPerSecond = 144 } };
    CreaturesMove_G& Mover = Hands.GetMover();
};

}  // namespace

TEST_F(HerosBody, AFootOnTheGroundDoesNotSlide)
{
    constexpr float planted = 0.008f;  // height of the ball of the foot
    // The sticks 0.69 and 0.75 lie on either side of the change from walking to running, where a
    // stride fits its speed least easily.
    const struct {
        float Stick;
        State Gait;
    } gaits[] = { { 0.36f, State::Walk }, { 0.69f, State::Walk }, { 0.75f, State::Run }, { 1, State::Run }, { 1, State::Dash } };

    for (const auto& gait : gaits) {
        Hands.GetPad().Hold(Key::Dash, gait.Gait == State::Dash);
        Push(Hands, K_ForwardAxis * gait.Stick, 0.6f);
        ASSERT_EQ(Hands.GetState(), gait.Gait);

        // Starts at height 1, far above planted, so the first frame has no earlier one to be
        // measured against and doesn't count.
        Vec3f last = K_UpAxis;
        float slid = 0, stood = 0;
        Push(Hands, K_ForwardAxis * gait.Stick, 1, [&] {
            const Vec3f foot = Mover.GetBoneWorldPosition(Bone::RightToeBase);
            if (foot.y < planted && last.y < planted) {
                slid += (foot - last).GetNormXZ();
                stood += Hands.GetStep();
            }
            last = foot;
        });
        // At 144 frames per second this takes at least eight planted frames, so the next check
        // doesn't rest on a chance touch.
        EXPECT_GT(stood, 0.05f) << gait.Stick;
        // The foot may slip a tenth of the way his speed would carry him in the time it stood: at
        // speed 1 and 0.3 seconds, 0.03.
        EXPECT_LT(slid, 0.1f * stood * Mover.Heading.GetNorm()) << gait.Stick;
    }
}

TEST_F(HerosBody, TurnsAboutWithoutAJerk)
{
    for (const State turn : { State::RunUTurnEnd, State::DashUTurnEnd }) {
        Hands.GetPad().Hold(Key::Dash, turn == State::DashUTurnEnd);
        Push(Hands, K_ForwardAxis, 1.5f);

        // Taken in the world, with the mover's rotation included. If the body is turned round in
        // one frame and the animation doesn't make up for it, the hips show it.
        Vec3f last     = GetAxis(Bone::Hips, K_SideAxis);
        float sharpest = 0;
        Push(Hands, -K_ForwardAxis, 0.7f, [&] {
            const Vec3f side = GetAxis(Bone::Hips, K_SideAxis);
            sharpest         = std::max(sharpest, K_AngleBetween(std::exchange(last, side), side));
        });
        EXPECT_TRUE(Hands.WasIn(turn));
        // In radians per frame, about 23 degrees.
        EXPECT_LT(sharpest, 0.4f);
    }
}

TEST_F(HerosBody, GoesOnceOverHisHeadInADoubleJumpAndStaysInThePicture)
{
    Hands.Press(Key::Jump, 0.1f);
    Hands.Press(Key::Jump);
    Hands.WaitFor(State::DoubleJump);

    Vec3f last    = GetAxis(Bone::Hips, K_UpAxis);
    float forward = 0;
    int   unseen  = 0;
    Hands.Until(
        "land", [&] { return Hands.GetState() == State::Wait; }, 3,
        [&] {
            const Vec3f up = GetAxis(Bone::Hips, K_UpAxis);
            // The cross product of two unit vectors has the sine of the angle between them as its
            // length, and its x part is positive when he tips forward. The small steps add up to 2
            // pi for one somersault; tipping back would subtract.
            forward += std::asin(std::exchange(last, up).Cross(up).x);
            for (const int bone : { Bone::Head, Bone::Hips, Bone::LeftToeBase })
                unseen += !IsOnScreen(Hands, Mover.GetBoneWorldPosition(bone));
        });
    EXPECT_NEAR(forward, 2 * K_Pi, 0.3f);
    EXPECT_EQ(unseen, 0);
}

TEST_F(HerosBody, LeansIntoATurnAndLooksWhereItLeads)
{
    // Leaves out the mover's rotation, unlike GetAxis, so it tells where the head points relative
    // to the body.
    const auto getOwnAxis = [&](int bone, const Vec3f& axis) { return Mover.GetBone(bone)->WorldRotation.RotateVec3(axis); };
    for (const float side : { 1.0f, -1.0f }) {
        Hands.Steer(K_ForwardAxis);
        Hands.Wait(0.6f);
        const float end = Hands.GetTime() + 0.3f;
        // The stick is set anew each frame, 0.8 radians aside of where he now faces, so he never
        // catches up with it and goes on turning.
        Hands.Until(
            "run in a circle", [&] { return Hands.GetTime() > end; }, 1,
            [&] { Hands.Steer(Quat::SetAxisAngle(side * 0.8f, K_UpAxis).RotateVec3(Mover.GetForwardXZ())); });
        Hands.TakePicture(side > 0 ? "turn_left" : "turn_right");

        // Multiplied by the side, both turns have to give a positive value: the head shifts
        // towards the inside, which is +x on the left.
        EXPECT_GT(side * Mover.GetBone(Bone::Head)->GetWorldMatrix().GetTranslation().x, 0.01f);
        EXPECT_GT(side * getOwnAxis(Bone::Head, K_ForwardAxis).x, 0.3f);
    }
}
