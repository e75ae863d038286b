/*
 * Makes his everyday movements: standing about, walking, running, leaping, landing, falling, small
 * gestures and sleep. Loops are functions of a phase that repeats after 1, while gestures are
 * functions of seconds or tracks of key poses; TeachOnFoot enters them in the repertoire with
 * their lengths. Many start from Standing, the first moment of the idle loop, and return to it, so
 * that they join up. DozeOff stays outside the repertoire and hands its caller a finished
 * animation.
 */
#include "Cast/Hero/Hero.h"

#include "Craft/Gait.h"
#include "Craft/Synth.h"
#include "Craft/Voice.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

#include <algorithm>
#include <cmath>

// The hero is a jumper: short arms, long feet, and a body that is never quite still. What carries the weight leads, and
// the head, the arms and the tail follow a little later. Ears and tail swing by themselves on top of that.

namespace {

// ---- On the ground -----------------------------------------------------------------------------------------

// The game plays his walk five times as fast for each unit a second, and he never goes slower than a third of one. So
// that is a trot, made in slow motion.
constexpr Gait Walk{ .Speed = 0.2f, .Round = 0.42f, .Standing = 0.62f, .Lift = 0.013f, .PushOff = 0.75f, .Ahead = -0.004f };
// Standing is the share of a round that one foot spends on the ground. The feet are half a round
// apart, so below 0.5 there are moments when neither touches it: here 1 - 2 * 0.36 = 0.28 of the
// round, and 0.66 in the run. At the walk's 0.62 they overlap instead.
constexpr Gait Trot{ .Speed = 0.2f, .Round = 0.8f, .Standing = 0.36f, .Lift = 0.02f, .PushOff = 0.85f, .Ahead = -0.006f };
constexpr Gait Run{ .Speed = 1, .Round = 0.36f, .Standing = 0.17f, .Lift = 0.034f, .PushOff = 0.95f, .Ahead = -0.008f };

/// Stands, breathes, shifts its weight, and looks whether anything is going on.
Pose IdleAt(float time)
{
    // Whatever swings throughout must fit a whole number of times into the round, or the loop
    // would jump at its seam: three breaths, and one and two swings of the tail.
    constexpr float round = 6, breath = 3;  // seconds; breaths in a round
    const float     phase = time / round;
    const float     air   = Wave(breath * phase);
    // A little behind the breath: 0.09 of two seconds, or 0.18 seconds. Head, arms and tail use it
    // to trail after the chest.
    const float     late  = Wave(breath * phase - 0.09f);
    // Goes from 0 to 1, stays there from 1.3 to 3.4 and is back at 0 by 4.4. The hips take 0.45
    // off, so he stands slightly to the left at 0 and slightly to the right at 1.
    const float     side  = Ease(0.4f, 1.3f, time) - Ease(3.4f, 4.4f, time);  // on the right foot for a while
    // The steps add up to nothing: 1 to the one side, 1 - 1.9 = -0.9 to the other, and -0.9 + 0.9
    // = 0 ahead again. If one is changed, another must make up for it, or his head jerks when the
    // loop starts over.
    const float     look  = Ease(1.5f, 1.75f, time) - 1.9f * Ease(2.6f, 2.9f, time) + 0.9f * Ease(3.7f, 4.0f, time);
    const float     sniff = (Bump(4.9f, 0.5f, time)) * Wave(time * 5);

    Pose pose;
    pose.Hips     = { 0.0052f * (side - 0.45f), -0.0030f + 0.0007f * air, 0 };
    pose.Pelvis   = { 0, 0.05f * side, 0.07f * (side - 0.45f) };
    pose.Chest    = { 0.04f - 0.055f * air, -0.04f * side + 0.10f * look, -0.08f * (side - 0.45f) };
    pose.Head     = { -0.03f + 0.035f * late + 0.05f * sniff - 0.10f * Bump(4.9f, 0.7f, time), 0.50f * look, 0.10f * look - 0.03f * side };
    pose.RightArm = { 0.10f + 0.05f * late, 0.06f + 0.05f * air, 0.35f + 0.06f * late };
    pose.LeftArm  = { 0.08f + 0.05f * late, 0.06f + 0.05f * air, 0.40f + 0.06f * late };
    pose.RightFoot.Ball = { 0.001f, 0, 0.002f };
    pose.LeftFoot.Ball  = { -0.001f, 0, -0.003f };
    pose.LeftFoot.Heel  = 0.12f * side;
    pose.LeftFoot.Toes  = 0.12f * side;
    pose.Ears           = 0.02f * air + 0.35f * Bump(2.2f, 0.09f, time) + 0.30f * Bump(2.42f, 0.09f, time) - 0.12f * Bump(4.9f, 0.6f, time);
    pose.Tail           = 0.05f * late;
    pose.TailSide       = 0.20f * Wave(phase) + 0.10f * Wave(2 * phase + 0.2f);
    // The first two blinks fall into the two big turns of the head, which begin at 1.5 and 2.6;
    // the third stands alone.
    pose.Blink          = Bump(1.55f, 0.09f, time) + Bump(2.75f, 0.08f, time) + Bump(5.5f, 0.09f, time);
    return pose;
}

/// Walking, in whichever length of step.
Pose StepAt(const Gait& gait, float phase)
{
    Pose pose;
    pose.RightFoot = gait.FootAt(phase);
    // Half a round behind the right foot, so the steps alternate evenly.
    pose.LeftFoot  = gait.FootAt(phase + 0.5f);

    const float step = 2 * phase;  // each foot sinks in once a round
    // What happens at every step, such as sinking and nodding, follows the step and comes twice a
    // round. What changes sides follows the phase and comes once.
    pose.Hips        = { 0.0032f * Wave(phase - 0.05f), -0.0035f - 0.0028f * Swell(step - 0.12f), 0.0010f * Wave(step) };
    pose.Body        = { 0.07f + 0.02f * Swell(step - 0.2f), 0, 0 };
    pose.Pelvis      = { 0, -0.16f * Swell(phase), 0.10f * Wave(phase - 0.05f) };
    // Turns against the pelvis, as shoulders do when walking. The amounts taken off the phase grow
    // from the pelvis to the chest to the head, 0, 0.04 and 0.07 for the turn, so the movement
    // travels up through him.
    pose.Chest       = { 0.05f + 0.03f * Swell(step - 0.25f), 0.26f * Swell(phase - 0.04f), -0.13f * Wave(phase - 0.09f) };
    pose.Head        = { -0.10f - 0.06f * Swell(step - 0.35f), -0.10f * Swell(phase - 0.07f), 0.04f * Wave(phase - 0.14f) };
    pose.RightArm    = { -0.45f * Swell(phase - 0.07f), 0.10f, 0.25f - 0.18f * Swell(phase - 0.14f) };
    pose.LeftArm     = { 0.45f * Swell(phase - 0.07f), 0.10f, 0.25f + 0.18f * Swell(phase - 0.14f) };
    pose.Ears        = 0.10f + 0.08f * Swell(step - 0.3f);
    pose.Tail        = 0.10f + 0.10f * Swell(step - 0.35f);
    pose.TailSide    = 0.22f * Wave(phase - 0.2f);
    return pose;
}

Pose TrotAt(float phase)
{
    // Changes are added to the shared step, so its swing is kept. The head gives back the 0.12
    // that the body leans further, and he still looks ahead.
    Pose pose = StepAt(Trot, phase);
    pose.Hips.y -= 0.002f;
    pose.Body.x += 0.12f;
    pose.Head.x -= 0.12f;
    pose.RightArm.Bend += 0.3f;
    pose.LeftArm.Bend += 0.3f;
    return pose;
}

// ---- In the air --------------------------------------------------------------------------------------------

PoseTrack Jump()
{
    Pose push;  // the ground has just been left: everything is long
    push.InAir    = 1;
    push.Hips     = { 0, 0.006f, 0 };
    push.Body     = { 0.30f, 0, 0 };
    push.Chest    = { -0.20f, 0, 0 };
    push.Head     = { -0.30f, 0, 0 };
    push.RightArm = push.LeftArm = { -0.5f, 0.25f, 0.1f };
    push.RightFoot               = { { 0, -0.016f, -0.024f }, 1.0f, -0.2f };
    push.LeftFoot                = { { 0, -0.014f, -0.030f }, 1.1f, -0.2f };
    push.Ears                    = 0.75f;
    push.Tail                    = -0.25f;

    // Between the two tucked legs and the reach for the ground: the body comes more upright and
    // the arms go up, while the legs stay as Tucked has them.
    Pose high     = Tucked();  // hangs in the air for a moment
    high.Body.x   = 0.05f;
    high.Head.x   = -0.10f;
    high.RightArm = high.LeftArm = { 0.9f, 0.8f, 0.35f };
    high.Ears                    = -0.05f;
    // The same pose at two times holds it: the push for 0.06 seconds, and the reach at the end for
    // 0.1, ready for Land or a fall.
    return PoseTrack().At(0, push).At(0.06f, push).At(0.20f, Tucked()).At(0.34f, high).At(0.52f, Reaching()).At(0.62f, Reaching());
}

/// The legs take up the fall; the chest and the head arrive later, and come up too far before they rest.
PoseTrack Land()
{
    // The upper body goes on from where Jump and Somersault end, but the feet are on the ground
    // from the first moment, so they don't slide or sink while he folds up.
    Pose touch      = Reaching();
    touch.InAir     = 0;
    touch.RightFoot = touch.LeftFoot = {};

    Pose deep;
    deep.Hips     = { 0, -0.021f, -0.004f };
    deep.Body     = { 0.30f, 0, 0 };
    deep.Chest    = { 0.30f, 0, 0 };
    deep.Head     = { -0.25f, 0, 0 };
    deep.RightArm = deep.LeftArm = { -0.1f, 0.75f, 0.2f };
    deep.Ears                    = -0.30f;
    deep.Tail                    = 0.45f;
    deep.Blink                   = 0.7f;

    // The hips are already on their way up, from -0.021 to -0.015, while the chest still sinks
    // from 0.30 to 0.42 and the ears swing over from -0.30 to 0.45.
    Pose deeper     = deep;  // the hips rise already
    deeper.Hips.y   = -0.015f;
    deeper.Chest.x  = 0.42f;
    deeper.Head.x   = 0.05f;
    deeper.RightArm = deeper.LeftArm = { -0.35f, 0.35f, 0.5f };
    deeper.Ears                      = 0.45f;
    deeper.Tail                      = -0.20f;
    deeper.Blink                     = 0;

    Pose up;
    // Higher than he stands: 0.003, where Standing has -0.003, with heels and toes raised. The
    // last key lets him settle.
    up.Hips     = { 0, 0.003f, 0.001f };
    up.Body     = { -0.04f, 0, 0 };
    up.Chest    = { -0.12f, 0, 0 };
    up.Head     = { -0.14f, 0, 0 };
    up.RightArm = up.LeftArm = { 0.35f, 0.20f, 0.55f };
    up.RightFoot.Heel = up.RightFoot.Toes = up.LeftFoot.Heel = up.LeftFoot.Toes = 0.15f;
    up.Ears                                                                     = 0.10f;
    up.Tail                                                                     = 0.15f;
    return PoseTrack().At(0, touch).At(0.07f, touch).At(0.15f, deep).At(0.24f, deeper).At(0.40f, up).At(0.58f, Standing());
}

/// A second leap out of the first one: over the head, once around.
PoseTrack Somersault()
{
    // Takes a copy of the pose and adds to its lean, so ball and Reaching keep their own tilt.
    const auto turned = [](Pose pose, float angle) {
        pose.Body.x += angle;
        return pose;
    };
    Pose ball     = Tucked();
    ball.Chest.x  = 0.75f;
    ball.Head.x   = 0.35f;
    ball.RightArm = ball.LeftArm = { 1.1f, 0.15f, 1.0f };
    ball.RightFoot.Ball.y = ball.LeftFoot.Ball.y = 0.034f;
    ball.Ears                                    = 0.6f;
    // The angles only grow, which makes him turn one way: a fifth of a turn by 0.10, three
    // quarters by 0.24, and a whole one by 0.36. The last keys must keep the full Tau, although it
    // looks like 0; with 0 he would spin back.
    return PoseTrack()
        .At(0, Tucked())
        .At(0.10f, turned(ball, Tau * 0.20f))
        .At(0.24f, turned(ball, Tau * 0.75f))
        .At(0.36f, turned(Reaching(), Tau))
        .At(0.60f, turned(Reaching(), Tau));
}

/// Digs its heels in and leans back, then the body comes after.
PoseTrack StopRunning()
{
    Pose brake;
    brake.Hips     = { 0, -0.016f, -0.010f };
    brake.Body     = { -0.30f, 0, 0 };
    brake.Chest    = { 0.25f, 0, 0 };
    brake.Head     = { 0.12f, 0, 0 };
    brake.RightArm = brake.LeftArm = { 0.7f, 0.5f, 0.3f };
    brake.RightFoot                = { { 0, 0, 0.016f }, -0.35f, 0 };
    brake.LeftFoot                 = { { 0, 0, 0.006f }, -0.25f, 0 };
    brake.Ears                     = -0.45f;
    brake.Tail                     = 0.30f;

    Pose forward;
    forward.Hips     = { 0, -0.006f, 0.003f };
    forward.Body     = { 0.14f, 0, 0 };
    forward.Chest    = { 0.14f, 0, 0 };
    forward.Head     = { -0.15f, 0, 0 };
    forward.RightArm = forward.LeftArm = { -0.3f, 0.2f, 0.3f };
    forward.RightFoot.Heel = forward.RightFoot.Toes = 0.2f;
    forward.Ears                                    = 0.30f;
    forward.Tail                                    = 0.10f;
    // Starts from the run's first pose, holds the brake from 0.07 to 0.12, and tips over forward
    // before he stands.
    return PoseTrack().At(0, RunAt(0)).At(0.07f, brake).At(0.12f, brake).At(0.22f, forward).At(0.32f, Standing());
}

/// Somebody who stands for long begins to scratch.
Pose ScratchAt(float time)
{
    // The same length as TeachOnFoot gives to WaitFidget0; change both together. If that one were
    // shorter, he would be cut off with his foot in the air.
    constexpr float end    = 2.4f;
    // How much of the gesture shows, from 0 to 1. Everything below is multiplied by it, so he
    // begins and ends in Standing. It is down again at 2.2, which leaves 0.2 seconds to spare.
    const float     held   = Ease(0.25f, 0.6f, time) - Ease(end - 0.6f, end - 0.2f, time);
    const float     stroke = held * Wave(time * 6);

    Pose pose = Standing();
    pose.Hips += Vec3f{ -0.009f, -0.004f, 0 } * held;  // the weight goes to the left
    pose.Pelvis.z -= 0.16f * held;
    pose.Chest += Vec3f{ 0.20f, 0.15f, -0.22f } * held;
    pose.Head += Vec3f{ 0.20f + 0.04f * stroke, 0.30f, -0.45f + 0.05f * stroke } * held;
    pose.RightFoot.Ball += Vec3f{ 0.010f, 0.052f + 0.007f * stroke, 0.012f } * held;
    pose.RightFoot.Heel += (-0.7f + 0.3f * stroke) * held;
    pose.LeftArm.Out += 0.6f * held;
    pose.Ears += 0.2f * held + 0.12f * stroke;
    pose.Blink += held;
    return pose;
}

/// At an edge: rows with his arms, and looks down.
Pose TeeterAt(float time)
{
    const float held = Ease(0, 0.15f, time) - Ease(0.7f, 0.95f, time);
    Pose        pose = Standing();
    pose.Body.x += (0.3f + 0.12f * Wave(time * 2.5f)) * held;
    pose.Head.x += 0.3f * held;
    // The arms turn in opposite rounds: the swing and the spread of the left one have their signs
    // reversed, so one is in front when the other is behind.
    pose.RightArm = { 0.9f * Wave(time * 4) * held, (1.1f + 0.4f * Swell(time * 4)) * held, 0.3f };
    pose.LeftArm  = { -0.9f * Wave(time * 4) * held, (1.1f - 0.4f * Swell(time * 4)) * held, 0.3f };
    pose.Tail += 0.7f * held;
    return pose;
}

/// Stands on his toes and takes the wind.
Pose StretchAt(float time)
{
    // Fully stretched from 0.6 to 1.5 and back on his soles at 2, just before the 2.1 seconds of
    // the animation are over.
    const float held = Ease(0.1f, 0.6f, time) - Ease(1.5f, 2, time);
    Pose        pose = Standing();
    pose.Hips.y += 0.012f * held;
    pose.Chest.x -= 0.3f * held;
    pose.Head.x -= (0.45f + 0.05f * Wave(time * 5)) * held;
    pose.RightFoot.Heel = pose.RightFoot.Toes = pose.LeftFoot.Heel = pose.LeftFoot.Toes = 0.6f * held;
    pose.Ears -= 0.3f * held;
    pose.Blink += held;
    return pose;
}

/// Two hops with his paws up, and in the second one he turns round.
Pose CheerAt(float time)
{
    const float held = Ease(0.05f, 0.25f, time) - Ease(0.95f, 1.2f, time);
    // The second hop is 1.4 times as high, 0.07 units instead of 0.05, and gives him room for the
    // turn.
    const float hop  = Bump(0.36f, 0.16f, time) + 1.4f * Bump(0.78f, 0.18f, time);
    Pose        pose = Standing();
    // He crouches by 0.012 before each hop and after the last, at 0.14, 0.56 and 1.
    pose.Hips.y += 0.05f * hop - 0.012f * (Bump(0.14f, 0.1f, time) + Bump(0.56f, 0.05f, time) + Bump(1, 0.1f, time));
    // Follows the height, so the feet leave the ground smoothly. It reaches 1 at a quarter of the
    // first hop, 0.0125 units up.
    pose.InAir = K_Clamp(4 * hop, 0, 1);
    // One whole turn around the peak of the second hop at 0.78. It ends at Tau, which looks just
    // like the 0 of Standing.
    pose.Body.y += Tau * Ease(0.6f, 0.96f, time);
    pose.Chest.x -= 0.1f * held;
    pose.Head.x -= 0.15f * held;
    for (Pose::Arm* const arm : { &pose.RightArm, &pose.LeftArm }) {
        arm->Forward += 2.1f * held;
        arm->Out += (0.6f + 0.2f * hop) * held;
        arm->Bend *= 1 - held;
    }
    pose.Ears += 0.3f * hop;
    pose.Tail += 0.4f * held;
    // Must come after the changes to hips and body, because it takes its place and its turn from
    // them: so the load hops and spins with him.
    pose.Load = { pose.Hips + Vec3f{ 0, 0.165f + 0.03f * held, 0.005f }, { 0, pose.Body.y, 0 }, 1 };  // what he has brought, held up
    return pose;
}

// Used for the length of the animation too, so the end of the gesture and the end of the animation
// can't drift apart.
constexpr float Sulking = 4.4f;

/// Hangs his head and his ears, shakes it, and kicks at the ground. It doesn't hang so low that his scarf vanishes below his chin.
Pose SulkAt(float time)
{
    const float held = Ease(0, 0.5f, time) - Ease(Sulking - 0.4f, Sulking, time);
    // Two kicks with the right foot, around 2.6 and 3.2, well after the shaking of the head, which
    // is strongest at 1.3.
    const float kick = Bump(2.6f, 0.2f, time) + Bump(3.2f, 0.2f, time);
    Pose        pose = Standing();
    pose.Hips.y -= 0.01f * held;
    pose.Chest.x += 0.2f * held;
    pose.Head += Vec3f{ 0.27f, 0.3f * Wave(time * 1.2f) * Bump(1.3f, 0.8f, time), 0 } * held;
    pose.RightFoot.Ball += Vec3f{ 0, 0.008f, 0.028f } * kick;
    pose.Ears += 0.9f * held;
    pose.Tail -= 0.4f * held;
    pose.Blink += 0.45f * held;
    return pose;
}

/// On his belly, his chin on the ground; he breathes once in a phase.
Pose Asleep(float phase)
{
    Pose pose;
    // The phase comes in only through waves, so it may run past 1: DozeOff simply counts the
    // breaths on.
    pose.Hips     = { 0, -0.03f + 0.001f * Wave(phase), -0.03f };
    pose.Body     = { 1.1f, 0, 0 };
    pose.Chest    = { 0.1f - 0.04f * Wave(phase), 0, 0 };
    pose.Head     = { -0.9f, 0.1f, 0.3f + 0.03f * Wave(phase) };
    pose.RightArm = pose.LeftArm = { 1.1f, 0.25f, 1.2f };
    pose.Ears                    = 0.9f;
    pose.Tail                    = -0.9f;
    pose.TailSide                = 1.1f;
    pose.Blink                   = 1;
    return pose;
}

}  // namespace

Pose Standing()
{
    // The moment at which the idle loop starts over, so whatever ends here passes into it without
    // a jump. Changing the start of IdleAt moves every pose that is built on this one.
    return IdleAt(0);
}

Pose WalkAt(float phase)
{
    // The true walk, with a foot always on the ground. Anim::Walk gets TrotAt instead.
    return StepAt(Walk, phase);
}

/// Long leaps from one foot to the other. In between nothing touches the ground, and the body flies as a stone would.
Pose RunAt(float phase)
{
    Pose pose;
    pose.RightFoot = Run.FootAt(phase);
    pose.LeftFoot  = Run.FootAt(phase + 0.5f);

    // A leap is half a round: he stands for its first 2 * 0.17 = 0.34 and flies for the remaining
    // 0.66.
    constexpr float flight = 1 - 2 * Run.Standing, height = 0.015f;
    const float     leap = Fraction(2 * phase);
    // Runs from 0 to 1 during the flight and is negative while a foot stands, which chooses
    // between the two curves below.
    const float     u    = (leap - 2 * Run.Standing) / flight;
    // In flight a parabola, 0.015 high at its middle. On the ground half a sine wave downwards,
    // whose depth, about 0.0098, is worked out so that both curves have the same slope where they
    // meet. With any other depth the hips would jerk at each landing and take-off.
    const float     rise =
        u > 0 ? 4 * height * u * (1 - u) : -4 * height / flight * (2 * Run.Standing / K_Pi) * std::sin(K_Pi * leap / (2 * Run.Standing));
    // Only a foot that is off the ground is taken along with the body; the one that stands stays
    // where it is. The maximum keeps a swinging foot from being pushed down while the hips sink.
    for (Pose::Foot* foot : { &pose.RightFoot, &pose.LeftFoot })
        if (foot->Ball.y > 0)
            foot->Ball.y += std::max(rise, 0.0f) * 0.8f;

    const float press = Swell(leap - Run.Standing);  // highest in the middle of a stand
    pose.Hips         = { 0.0015f * Wave(phase), rise - 0.002f, 0.002f * press };
    pose.Body         = { 0.42f + 0.05f * Wave(leap - 0.1f), 0, 0 };
    pose.Pelvis       = { 0, -0.22f * Swell(phase - 0.04f), 0.07f * Wave(phase) };
    // The press reaches the chest 0.08 of a leap after the hips and the head after 0.14, so the
    // shock runs upwards. The head also leans back by as much as the body leans forward.
    pose.Chest        = { 0.02f + 0.16f * Swell(leap - Run.Standing - 0.08f), 0.36f * Swell(phase - 0.08f), -0.08f * Wave(phase - 0.05f) };
    pose.Head         = { -0.44f - 0.14f * Swell(leap - Run.Standing - 0.14f), -0.14f * Swell(phase - 0.1f), 0 };
    pose.RightArm     = { 0.25f - 0.80f * Swell(phase - 0.07f), 0.22f, 0.75f - 0.25f * Swell(phase - 0.12f) };
    pose.LeftArm      = { 0.25f + 0.80f * Swell(phase - 0.07f), 0.22f, 0.75f + 0.25f * Swell(phase - 0.12f) };
    pose.Ears         = 0.65f + 0.15f * Swell(leap - 0.45f);
    pose.Tail         = 0.30f + 0.28f * Swell(leap - 0.4f);
    pose.TailSide     = 0.15f * Wave(phase - 0.15f);
    return pose;
}

Pose Tucked()
{
    Pose pose;
    pose.InAir    = 1;
    pose.Body     = { 0.20f, 0, 0 };
    pose.Chest    = { 0.25f, 0, 0 };
    pose.Head     = { -0.35f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.7f, 0.45f, 0.6f };
    pose.RightFoot               = { { 0.004f, 0.024f, 0.004f }, 0.45f, 0.1f };
    pose.LeftFoot                = { { -0.004f, 0.021f, -0.002f }, 0.55f, 0.1f };
    pose.Ears                    = 0.2f;
    pose.Tail                    = 0.25f;
    return pose;
}

Pose Reaching()
{
    Pose pose;
    pose.InAir    = 1;
    pose.Body     = { -0.10f, 0, 0 };
    pose.Chest    = { 0.10f, 0, 0 };
    pose.Head     = { 0.18f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.5f, 1.0f, 0.25f };
    pose.RightFoot               = { { 0.003f, -0.009f, 0.012f }, -0.30f, 0.1f };
    pose.LeftFoot                = { { -0.003f, -0.007f, 0.008f }, -0.25f, 0.1f };
    pose.Ears                    = -0.25f;
    pose.Tail                    = 0.55f;
    return pose;
}

Pose FallAt(float phase)
{
    // The lift off the ground and the hips are Reaching's; the other parts are set again below.
    Pose pose  = Reaching();
    pose.Body  = { -0.05f + 0.05f * Wave(phase), 0.05f * Swell(phase), 0.07f * Wave(phase + 0.1f) };
    pose.Chest = { 0.12f, 0, -0.08f * Wave(phase) };
    pose.Head  = { 0.22f, 0.08f * Wave(phase + 0.2f), 0 };
    // It rows with its arms and looks for the ground with its feet.
    pose.RightArm  = { 0.6f + 0.55f * Wave(2 * phase), 1.35f + 0.30f * Swell(2 * phase), 0.35f };
    // Not quite half a round behind the right arm, 0.45, so the rowing looks less regular. Both
    // arms go round twice in a phase, and the loop still closes.
    pose.LeftArm   = { 0.6f + 0.55f * Wave(2 * phase + 0.45f), 1.35f + 0.30f * Swell(2 * phase + 0.45f), 0.35f };
    pose.RightFoot = { { 0.006f, 0.003f + 0.008f * Wave(phase), 0.004f + 0.014f * Swell(phase) }, 0.25f + 0.25f * Wave(phase), 0 };
    pose.LeftFoot  = { { -0.006f, 0.003f - 0.008f * Wave(phase), 0.004f - 0.014f * Swell(phase) }, 0.25f - 0.25f * Wave(phase), 0 };
    pose.Ears      = -0.35f + 0.05f * Wave(2 * phase);
    pose.Tail      = 0.65f + 0.10f * Wave(phase);
    pose.TailSide  = 0.25f * Swell(phase);
    return pose;
}

void TeachOnFoot(Repertoire& hero)
{
    // Must equal the round in IdleAt: it turns the phase back into seconds, and a different value
    // would cut the loop off or run beyond it.
    constexpr float idle = 6;
    hero.Loop(Anim::Wait, idle, [](float phase) { return IdleAt(phase * idle); });
    hero.Reuse(Anim::Wait, { Anim::Default });
    hero.Once(Anim::WaitFidget0, 2.4f, ScratchAt);
    hero.Once(Anim::WaitFidget1, 2.1f, StretchAt);
    hero.Once(Anim::Won, 1.25f, CheerAt);
    hero.Once(Anim::CookStopped, Sulking, SulkAt);  // the other one has won
    // Loop, Briskly and AddFootfalls work on the same animation, one after the other. WriteHeroes
    // doesn't make loops brisk, so it has to be asked for here. The length is the round of the
    // gait, and the two belong together.
    AddFootfalls(Briskly(hero.Loop(Anim::Walk, Trot.Round, TrotAt)));
    AddFootfalls(Briskly(hero.Loop(Anim::Run, Run.Round, RunAt)));
    hero.Reuse(Anim::Run, { Anim::RunStepUp, Anim::RunVariant0, Anim::RunVariant1, Anim::RunVariant2, Anim::RunVariant3 });
    hero.Once(Anim::RunEnd, StopRunning());
    hero.Once(Anim::Teeter, 1, TeeterAt);

    hero.Loop(Anim::Fall, 0.7f, FallAt);
    // The same movement in half the time: he rows twice as fast.
    hero.Loop(Anim::FallCry, 0.35f, FallAt);
    hero.Once(Anim::Jump, Jump());
    hero.Once(Anim::JumpLand, Land());
    hero.Reuse(Anim::JumpLand, { Anim::DoubleJumpLand });
    writer::Animation& flip = hero.Once(Anim::DoubleJump, Somersault());
    // Messages at set times of the somersault: the first just after it begins, the second at 0.2,
    // while he is still turning.
    AddKey(flip, { 0.01f, MsgDoubleJumpBegins });
    AddKey(flip, { 0.2f, MsgDoubleJumpEnds });

    hero.Sounds[Sound::Jump]       = Synth().Tone(0.16f, 380, 760, 0.3f, 0.2f).Hiss(0.08f, 1500, 2500, 0.12f).Once();
    hero.Sounds[Sound::DoubleJump] = Synth().Tone(0.22f, 560, 1250, 0.3f, 0.2f).Whoosh(0.25f, 900, 2200, 0.12f).Once();
    hero.Sounds[Sound::JumpBonus]  = Synth().Tone(0.3f, 180, 900, 0.4f, 0.8f).Once();
    hero.Sounds[Sound::Land]       = Synth().Tone(0.09f, 170, 80, 0.4f).Hiss(0.08f, 900, 400, 0.25f).Once();
    hero.Sounds[Sound::GameWon]    = MakeSqueak();
    // The second tone starts at 0.16, just after the first has ended at 0.14.
    hero.Sounds[Sound::Teeter]     = Synth().Tone(0.14f, 900, 1200, 0.2f).At(0.16f).Tone(0.2f, 1200, 800, 0.2f).Once();
}

writer::Animation DozeOff(int breaths, bool isOnRaft)
{
    // When each part is over, in seconds from the start of the yawn; the last is the length of one
    // breath.
    constexpr float gapes = 0.4f, droops = 1.1f, nods = 1.6f, sleeps = 2.2f, breath = 1.6f;

    Pose yawning          = Standing();
    yawning.Chest         = { -0.3f, 0, 0 };
    yawning.Head          = { -0.45f, 0, 0.1f };
    yawning.LeftArm       = { 2.4f, 0.5f, 0.5f };
    yawning.RightArm      = { 1.9f, 0.2f, 1.6f };
    yawning.Ears          = 0.7f;
    yawning.Blink         = 1;
    Pose drowsy           = Squatting();
    drowsy.Head           = { 0.1f, 0.2f, 0.2f };
    drowsy.Ears           = 0.7f;
    drowsy.Blink          = 0.7f;
    // The yawn is held from 0.4 to 1.1. The track ends with Asleep(0), the pose with which the
    // breathing starts, so the change at 2.2 doesn't show.
    const PoseTrack track = PoseTrack().At(0, Standing()).At(gapes, yawning).At(droops, yawning).At(nods, drowsy).At(sleeps, Asleep(0));
    const float     from  = isOnRaft ? droops : 0;
    // Three breaths make 2.2 + 3 * 1.6 = 7 seconds, or 5.9 on a raft, where the first 1.1 are left
    // out. As the breaths are whole, he ends in the pose in which he fell asleep.
    return Puppet(MakeHeroSkeleton()).Record(sleeps + breath * static_cast<float>(breaths) - from, false, [&](float sinceThen) {
        const float time = from + sinceThen;
        return time < sleeps ? track.Evaluate(time) : Asleep((time - sleeps) / breath);
    });
}
