// On a raft the hero stands with bent knees and paddles with a wooden spoon; on a ball he treads with his arms out.

#include "Cast/Hero/Hero.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

namespace {

// WithSpoon multiplies by these signs to mirror the stance, and TeachPaddling also passes them as
// the x of a shove.
constexpr float Left = 1, Right = -1;

/// The spoon is swept forward by `ahead`, and lifted from the water by `lift`. Side 0 has it hanging straight down.
Pose WithSpoon(float side, float ahead, float lift)
{
    Pose pose;
    pose.Hips      = { 0.004f * side, -0.012f, -0.003f };
    pose.Body      = { 0.16f + 0.16f * ahead, 0, 0 };
    pose.Chest     = { 0.08f, side * (0.5f * ahead - 0.25f), 0 };
    pose.Head      = { -0.25f - 0.16f * ahead, side * (0.2f - 0.4f * ahead), 0 };
    // At side 1 and ahead 0 the left arm is at 0.6 and the right at 1.1; side -1 swaps them, so
    // one formula serves both sides.
    pose.LeftArm   = { 0.85f - 0.25f * side + 0.2f * ahead, 0.05f, 0.55f };
    pose.RightArm  = { 0.85f + 0.25f * side + 0.2f * ahead, 0.05f, 0.55f };
    pose.LeftFoot  = { { 0.004f, 0, 0.008f } };
    pose.RightFoot = { { -0.004f, 0, -0.008f } };
    pose.Ears      = 0.25f - 0.15f * ahead;
    pose.TailSide  = -0.4f * side;
    // The roll is 1.05 + lift, signed by the side: a lift of 0.4 on the right gives -1.45. Side 0
    // cancels the sideways offset, the yaw and the roll alike.
    pose.Load      = { { 0.008f * side, 0.072f, 0.046f + 0.01f * ahead }, { 0, -side * ahead, side * (1.05f + lift) }, 1 };
    return pose;
}

// Phase 0 is also the closing key of the jolts and the strike, so a change here moves their ends
// too.
Pose RestingAt(float phase)
{
    Pose pose = WithSpoon(Right, 0.15f, 0.4f + 0.03f * Wave(phase));
    // Added to the -0.012 from WithSpoon, so the hips hover around -0.008.
    pose.Hips.y += 0.004f + 0.0015f * Wave(phase);
    pose.Head.y += 0.3f * Wave(phase) + 0.15f;
    pose.Blink = Bump(0.7f, 0.04f, phase);
    return pose;
}

/// Pulls through the water in the first half, and comes back over it.
Pose StrokeAt(float side, float reach, float phase)
{
    // With reach 0.5 `ahead` swings between 0.6 and -0.4, with 0.75 between 0.85 and -0.65.
    return WithSpoon(side, 0.1f + reach * Swell(phase), 0.2f - 0.2f * Wave(phase));
}

/// Thrown that way, in his own space, and back.
PoseTrack Jolted(const Vec3f& way)
{
    // For a way of z = 1 the body tips to -0.4, swings over to 0.4 and then settles at rest, while
    // the hips first shift against the way.
    Pose thrown = WithSpoon(Right, 0, 0.9f);
    thrown.Hips += way * -0.012f;
    thrown.Body  = { 0.15f - 0.55f * way.z, 0, 0.45f * way.x };
    thrown.Ears  = -0.6f;
    thrown.Blink = 1;
    Pose swung   = RestingAt(0);
    swung.Body   = { 0.2f + 0.2f * way.z, 0, -0.2f * way.x };
    return PoseTrack().At(0, RestingAt(0)).At(0.15f, thrown).At(0.6f, swung).At(1.1f, RestingAt(0));
}

// Its phase 0 ends RaftBoard and begins the RaftBlast loop, so the two join without a jump.
Pose Cowering(float phase)
{
    Pose pose = WithSpoon(Right, 0, 0.8f);
    pose.Hips.y -= 0.012f;
    pose.Body  = { 0.55f, 0, 0.15f * Wave(phase) };
    pose.Head  = { 0.1f, 0.4f * Swell(phase), 0.25f * Wave(phase) };
    pose.Ears  = 1;
    pose.Blink = 1;
    return pose;
}

void TeachPaddling(Repertoire& hero)
{
    const auto stroke = [&](uint32_t number, float side, float reach) {
        // The pose function copies side and reach, as they are parameters that end with this call.
        // The footstep falls a tenth into the round, while the spoon pulls.
        AddKey(hero.Loop(number, 0.6f, [=](float phase) { return StrokeAt(side, reach, phase); }), { 0.06f, MsgFootstep }, "LEFTFOOT");
    };
    hero.Loop(Anim::RaftIdle, 3, RestingAt);
    stroke(Anim::RaftStrokeA, Left, 0.5f);
    stroke(Anim::RaftStrokeB, Right, 0.5f);
    stroke(Anim::RaftFastStrokeA, Left, 0.75f);
    stroke(Anim::RaftFastStrokeB, Right, 0.75f);
    // The yaw of the spoon follows `ahead`: it passes a quarter turn at 0.1 and gets to 2.1 at
    // 0.22, far beyond a stroke.
    hero.Once(Anim::RaftStrike, PoseTrack()
                                    .At(0, WithSpoon(Right, 0.3f, 0.6f))
                                    .At(0.1f, WithSpoon(Right, K_Pi / 2, 0.5f))
                                    .At(0.22f, WithSpoon(Right, 2.1f, 0.4f))
                                    .At(0.5f, RestingAt(0)));
    hero.Once(Anim::RaftPushBehind, Jolted(-K_ForwardAxis));
    hero.Once(Anim::RaftPushFront, Jolted(K_ForwardAxis));
    hero.Once(Anim::RaftPushMinusX, Jolted({ Right, 0, 0 }));
    hero.Once(Anim::RaftPushPlusX, Jolted({ Left, 0, 0 }));
    hero.Once(Anim::RaftBoard, PoseTrack().At(0, Reaching()).At(0.2f, Cowering(0)));
    hero.Loop(Anim::RaftBlast, 0.5f, Cowering);
    // The target is found by offset: RaftIdle goes to BookIdle, RaftIdle + 3 to BookIdle + 3. Both
    // runs of ids must therefore keep the same order without gaps.
    for (uint32_t anim = Anim::RaftIdle; anim <= Anim::RaftBlast; ++anim)
        hero.Reuse(anim, { anim - Anim::RaftIdle + Anim::BookIdle });

    hero.Sounds[Sound::Paddle] =
        Synth().Hiss(0.12f, 1800, 900, 0.3f).Tone(0.08f, 500, 260, 0.15f).At(0.08f).Whoosh(0.3f, 700, 400, 0.25f).Once();
}

// Arms and tail are replaced, while roll and head tilt are added to the given pose. At wobble 1
// the arms are out by 1.45 and 0.85, at 0 both by 1.15.
Pose Balanced(Pose pose, float wobble)
{
    pose.LeftArm  = { 0.2f, 1.15f + 0.3f * wobble, 0.25f };
    pose.RightArm = { 0.2f, 1.15f - 0.3f * wobble, 0.25f };
    pose.Body.z += 0.06f * wobble;
    pose.Head.x += 0.2f;
    pose.TailSide = 0.5f * wobble;
    return pose;
}

/// The top of a ball runs to where the ball rolls, and takes his feet along: he walks against it.
Pose TreadingAt(float heading, float phase)
{
    const Quat turn = Quat::SetAxisAngle(heading, K_UpAxis);
    Pose       pose = WalkAt(1 - phase);
    for (Pose::Foot* const foot : { &pose.LeftFoot, &pose.RightFoot }) {
        foot->Ball = turn.RotateVec3(foot->Ball);
        // This has to follow the turn: x is then his sideways direction whatever the heading, and
        // a sideways stride is shortened too.
        foot->Ball.x *= 0.4f;  // they mustn't cross
    }
    return Balanced(pose, Wave(phase));
}

void TeachTreading(Repertoire& hero)
{
    constexpr uint32_t sectors = 8;
    constexpr float    round   = 0.3f;

    const Pose still = Balanced(Standing(), 0);
    hero.Loop(Anim::BallWait, 1.4f, [](float phase) { return Balanced(Standing(), Wave(phase)); });
    for (uint32_t sector = 0; sector < sectors; ++sector) {
        // Sector 2 of 8 gives minus a quarter turn. The ids from BallWalk0 on must be consecutive,
        // one for each sector.
        const float heading = -Tau * static_cast<float>(sector) / sectors;
        AddKey(hero.Loop(Anim::BallWalk0 + sector, round, [=](float phase) { return TreadingAt(heading, phase); }), { 0.02f, MsgFootstep },
               "LEFTFOOT");
    }
    hero.Once(Anim::BallHop, PoseTrack().At(0, Tucked()).At(0.2f, Reaching()));
    // Ends on wobble 0, the balance around which BallWait sways.
    hero.Once(Anim::BallLand, PoseTrack().At(0, Balanced(Reaching(), 0)).At(0.08f, Balanced(Squatting(), 1)).At(0.25f, still));

    // Three consecutive ids get hisses that start at 700, 820 and 940.
    for (uint32_t i = 0; i < 3; ++i)
        hero.Sounds[Sound::StepOnBall + i] = Synth().Hiss(0.07f, 700 + 120 * static_cast<float>(i), 350, 0.32f).Once();
}

}  // namespace

void TeachRiding(Repertoire& hero)
{
    TeachPaddling(hero);
    TeachTreading(hero);
}
