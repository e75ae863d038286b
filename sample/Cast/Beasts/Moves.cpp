/*
 * Describes how beasts move as functions that give a BeastPose for a moment, and records them as
 * bone animations. The constructor gives each beast its idling, walk and run; TeachEnmity adds
 * what fighters need, and makers add their own through Loop, Once and Threaten. These end in
 * Record, which samples the pose and has Apply lay it over the build's resting places. A move is
 * stored by its number, so a later recording replaces an earlier one.
 */
#include "Cast/Beasts/Beast.h"

#include "Vocabulary/Anims.h"

namespace {

using Pair = BeastPose::Pair;

constexpr float BoundShare = 2;  // a leap covers so many strides

// The sign comes out of the body and grows with its share. It has reached its place over the head
// at a quarter, while its size still follows the share.
void ShowSign(BoneKeys& keys, const char* bone, const BeastBuild& build, const BeastPose& pose, float share)
{
    constexpr float speck = 0.01f, gap = 0.04f;

    const Vec3f above{ 0, build.Height + gap + std::max(pose.Hips.y, 0.0f), build.Neck.z };
    // A hop lifts the sign along with the body, but a crouch draws it down less the more it shows:
    // at a share of 1 it stays at its full height.
    keys.Place(bone, Vec3f::Lerp(build.Body, above, std::min(4 * share, 1.0f)) + K_UpAxis * std::min(pose.Hips.y, 0.0f) * (1 - share));
    // Hidden, it is a speck at the body's centre; its scale doesn't reach zero.
    keys.Scale(bone, Vec3f{ 1, 1, 1 } * std::max(share, speck));
}

void Apply(const BeastPose& pose, const BeastBuild& build, BoneKeys& keys)
{
    // What is pressed flat grows wider: a squash of 0.2 leaves 0.8 of the height and gives 1.1 of
    // the width. A negative one stretches it.
    const float wide = 1 + pose.Squash / 2, throat = 1 + pose.Throat;
    // Scaling works around the hips, so they have to sink by the same share, or the feet would
    // leave the ground. Hips 0.062 up with a squash of 0.5 go down to 0.031.
    keys.Place("HIPS", build.Body + pose.Hips - K_UpAxis * (build.Body.y * pose.Squash));
    keys.Tilt("HIPS", pose.Body);
    keys.Scale("HIPS", { wide, 1 - pose.Squash, wide });
    keys.Tilt("HEAD", pose.Head);
    keys.Tilt("JawDown", { pose.Jaw, 0, 0 });
    keys.Scale("THROAT", { throat, throat, throat });
    keys.Tilt("TAIL1", { pose.Tail, pose.TailSide, 0 });
    for (const float side : BothSides) {
        keys.Tilt(OnSide(side, "EAR"), { -pose.Ears, 0, 0 });
        keys.Tilt(OnSide(side, "WING"), { 0, 0, side * pose.Wings });
        for (const Pair pair : BeastPose::Pairs) {
            const BeastPose::Leg& leg = (side > 0 ? pose.Left : pose.Right)[pair];
            // Half of the bend goes backwards into the upper leg and the whole of it into the
            // shin, so that the knee gives way and the foot stays about below the hip.
            keys.Tilt(OnSide(side, BeastPose::PairNames[pair]) + "LEG", { -leg.Forward - leg.Bend / 2, 0, 0 });
            keys.Tilt(OnSide(side, BeastPose::PairNames[pair]) + "SHIN", { leg.Bend, 0, 0 });
        }
    }
    ShowSign(keys, "ALERT", build, pose, pose.Alert);
    ShowSign(keys, "DIZZY", build, pose, pose.Dizzy);
    keys.Tilt("DIZZY", { 0, pose.Whirl, 0 });
}

/// It is foremost at phase 0, goes back on the ground, and is drawn up on its way forward.
BeastPose::Leg StepAt(float phase, float swing)
{
    // The bend is cut off at zero for the half cycle on the ground. A swing of 0.55 draws the leg
    // up by 0.88 at most.
    return { swing * Swell(phase), 1.6f * swing * std::max(-Wave(phase), 0.0f) };
}

void Kick(BeastPose& pose, float phase, float swing)
{
    for (const Pair pair : BeastPose::Pairs) {
        pose.Left[pair]  = StepAt(phase + 0.3f * static_cast<float>(pair), swing);
        pose.Right[pair] = StepAt(phase + 0.3f * static_cast<float>(pair) + 0.5f, swing);
    }
}

/// Over on its back, by that share.
BeastPose Overturned(const BeastBuild& build, float share)
{
    // It stops a little short of half a turn. The last term sets the height at which it comes to
    // rest: for a ram 0.33 high, with its body at 0.185, it is 0.2475 - 0.37 = -0.1225, which
    // leaves the hips 0.0625 above the ground.
    BeastPose pose;
    pose.Body.z = 0.92f * K_Pi * share;
    pose.Hips.y = build.Height * 0.7f * Bump(0.5f, 0.5f, share) + share * (0.75f * build.Height - 2 * build.Body.y);
    pose.Head.x = 0.9f * share;  // it lies on its back, and not on its head
    pose.Jaw    = 0.5f * share;
    return pose;
}

}  // namespace

// The waves run a whole number of times in a round, so that the end meets the beginning. In
// between it looks to one side and then to the other, and flicks its ears once.
BeastPose BeastIdleAt(const BeastBuild& build, float phase)
{
    BeastPose pose;
    pose.Squash   = 0.025f * Wave(2 * phase);
    pose.Throat   = 0.12f * Bump(0.5f, 0.5f, Fraction(4 * phase));
    pose.Head     = { 0.05f * Wave(2 * phase - 0.15f), 0.3f * (Bump(0.25f, 0.2f, phase) - Bump(0.7f, 0.2f, phase)), 0 };
    pose.Ears     = 0.5f * Bump(0.5f, 0.04f, phase);
    pose.TailSide = 0.25f * Wave(2 * phase);
    return pose;
}

BeastPose BeastWalkAt(const BeastBuild& build, float phase)
{
    constexpr float swing = 0.55f;

    BeastPose pose;
    // Either side is half a cycle apart from the other, and hind legs half a cycle from fore legs.
    // So the left fore leg and the right hind leg step together, as in a trot.
    for (const Pair pair : BeastPose::Pairs) {
        const float offset = pair == BeastPose::Mid ? 0.25f : pair == BeastPose::Hind ? 0.5f : 0;
        pose.Left[pair]    = StepAt(phase + offset, swing);
        pose.Right[pair]   = StepAt(phase + offset + 0.5f, swing);
    }
    // The body is lowest when the legs are spread, at phases 0 and 0.5, and back at its own height
    // when they pass each other.
    pose.Hips.y   = -0.04f * build.Shoulder.y * (1 + Swell(2 * phase));
    pose.Body     = { 0, 0.05f * Swell(phase), 0.04f * Wave(phase) };
    pose.Head     = { 0.06f * Wave(2 * phase), -0.06f * Swell(phase), 0 };
    pose.TailSide = 0.3f * Wave(phase - 0.15f);
    return pose;
}

// Both legs of a pair move together here. The fore legs reach furthest at phase 0.45 and the hind
// legs at 0.85, while the body is off the ground from 0 to 0.8.
BeastPose BeastBoundAt(const BeastBuild& build, float phase)
{
    constexpr float swing = 0.8f;

    BeastPose pose;
    pose.SetLegs(BeastPose::Fore, StepAt(phase + 0.55f, swing));
    pose.SetLegs(BeastPose::Mid, StepAt(phase + 0.35f, swing));
    pose.SetLegs(BeastPose::Hind, StepAt(phase + 0.15f, swing));
    pose.Hips.y = 0.12f * build.Stride * BoundShare * Bump(0.4f, 0.4f, phase);
    pose.Body.x = -0.2f * Wave(phase + 0.1f);
    pose.Head.x = -pose.Body.x / 2;
    pose.Squash = 0.08f * Swell(phase + 0.1f);
    pose.Ears   = 0.5f;
    pose.Tail   = 0.2f + 0.3f * Wave(phase - 0.2f);
    return pose;
}

BeastMoves::BeastMoves(const BeastBuild& build) : Build(build)
{
    constexpr float idleRound = 3.2f;

    Loop(Anim::Wait, idleRound, [&](float phase) { return BeastIdleAt(build, phase); });
    // Walk and run take their duration from the length of the stride: 0.16 gives 0.16 for the walk
    // and 0.32 for the run.
    Loop(Anim::Walk, build.Stride, [&](float phase) { return BeastWalkAt(build, phase); });
    Loop(Anim::Run, build.Stride * BoundShare, [&](float phase) { return BeastBoundAt(build, phase); });
    Reuse(Anim::Wait, { Anim::Default, Anim::Fall });
}

void BeastMoves::TeachEnmity()
{
    const float height = Build.Height;

    Once(Anim::Notice, 0.7f, [=](float time) {
        // One bump drives the whole start, so that hop, jaw, ears and wings peak together at 0.2.
        // The squash is negative then, which stretches it, and turns positive as it lands at about
        // 0.47.
        const float start = Bump(0.2f, 0.2f, time);
        return BeastPose{ .Hips   = { 0, 0.3f * height * start, 0 },
                          .Head   = { -0.3f * Bump(0.35f, 0.35f, time), 0, 0 },
                          .Jaw    = 0.4f * start,
                          .Ears   = -0.4f * start,
                          .Wings  = 0.6f * start,
                          .Tail   = 0.7f * Bump(0.35f, 0.35f, time),
                          .Squash = 0.18f * (Bump(0.47f, 0.1f, time) - start),
                          .Alert  = Ease(0, 0.12f, time) * (1 + 0.3f * start) };
    });
    // Its feet stay on the ground: in a film one would take hops for floating.
    Loop(Anim::Taunt, 0.9f, [](float phase) {
        // Without its sign, a wave and a half makes three laughs, and is at zero at both ends of
        // the loop.
        const float laugh = std::abs(Wave(1.5f * phase));
        return BeastPose{ .Body     = { -0.06f * laugh, 0, 0.06f * Wave(phase) },
                          .Head     = { -0.3f * laugh, 0, 0 },
                          .Jaw      = 0.5f * laugh,
                          .Wings    = 0.3f * laugh,
                          .TailSide = 0.6f * Wave(2 * phase),
                          .Squash   = -0.12f * laugh };
    });
    Reuse(Anim::Taunt, { Anim::Alarm });
    Once(Anim::ImpactEnemy, 0.45f, [=](float time) {
        // Full from 0.06 to 0.12 seconds, and gone at 0.45, where the animation ends: it closes in
        // the resting pose.
        const float jolt = Ease(0, 0.06f, time) - Ease(0.12f, 0.45f, time);
        return BeastPose{ .Hips   = { 0, 0, -0.25f * height * jolt },
                          .Body   = { -0.35f * jolt, 0, 0 },
                          .Jaw    = 0.6f * jolt,
                          .Ears   = jolt,
                          .Squash = 0.3f * jolt };
    });
    Loop(Anim::Dazed, 1, [](float phase) {
        return BeastPose{ .Body   = { 0.05f * Swell(phase), 0, 0.14f * Wave(phase) },
                          .Head   = { 0.2f + 0.15f * Swell(phase - 0.1f), 0, 0.3f * Wave(phase - 0.1f) },
                          .Jaw    = 0.25f,
                          .Ears   = 0.8f,
                          .Squash = 0.12f,
                          .Dizzy  = 1,
                          .Whirl  = Tau * phase };
    });
    Loop(Anim::Eject, 0.3f, [](float phase) {  // head over heels
        BeastPose pose{ .Body = { -Tau * phase, 0, 0 }, .Jaw = 0.6f, .Wings = 0.8f };
        Kick(pose, phase, 0.7f);
        return pose;
    });
    // Short, and without stars: a blow counts again only once it is dazed.
    Once(Anim::EjectLand, 0.12f, [](float time) { return BeastPose{ .Squash = 0.5f * Bump(0.05f, 0.1f, time) }; });
    // Up, and down on its back. The game spins it away, and with it the stars around it.
    Once(Anim::EnemyDeath, 0.5f, [this](float time) {
        // Turned over by 0.4 seconds, pressed flat at 0.43 as it hits the ground. The hop is added
        // to the height that Overturned has set, so it must not be assigned.
        BeastPose pose = Overturned(Build, Ease(0.05f, 0.4f, time));
        pose.Hips.y += 0.8f * Build.Height * Bump(0.22f, 0.2f, time);
        pose.Squash = 0.35f * Bump(0.43f, 0.07f, time);
        pose.Dizzy  = 1 + Ease(0.2f, 0.5f, time);
        pose.Whirl  = Tau * time;
        Kick(pose, 5 * time, 0.6f);
        return pose;
    });
}

// The pose gets a phase from 0 to 1 here, but seconds in Once: a function written for one doesn't
// fit the other.
writer::Animation& BeastMoves::Loop(uint32_t number, float duration, const std::function<BeastPose(float)>& pose)
{
    return Animations[number] = Record(duration, true, [&](float time) { return pose(time / duration); });
}

writer::Animation& BeastMoves::Once(uint32_t number, float duration, const std::function<BeastPose(float)>& pose)
{
    return Animations[number] = Record(duration, false, pose);
}

writer::Animation& BeastMoves::Threaten(uint32_t number, float duration, float strikes, const std::function<BeastPose(float)>& pose)
{
    constexpr float coming = 0.12f, going = 0.08f;

    return Once(number, duration, [&](float time) {
        BeastPose threat = pose(time);
        threat.Alert     = Ease(0, coming, time) - Ease(strikes - going, strikes, time);
        return threat;
    });
}

// They become copies, so whatever is keyed into the first move afterwards doesn't reach them.
// Record it and add its keys before this.
void BeastMoves::Reuse(uint32_t number, std::initializer_list<uint32_t> others)
{
    for (const uint32_t other : others)
        Animations[other] = Animations.at(number);
}

writer::Animation BeastMoves::Record(float duration, bool loops, const std::function<BeastPose(float)>& pose) const
{
    constexpr float samplesASecond = 30;
    constexpr int   leastSamples   = 12;

    // Short moves would get too few samples: 0.3 seconds make 9, which are raised to 12.
    const int         samples   = std::max(static_cast<int>(duration * samplesASecond), leastSamples);
    // In a loop the last sample, at phase 1, is wrapped to 0, so that it equals the first and the
    // seam doesn't show.
    writer::Animation animation = BoneKeys::Record(
        duration, samples, [&](BoneKeys& keys, float phase) { Apply(pose(duration * (loops ? Fraction(phase) : phase)), Build, keys); });
    animation.Loops = loops;
    return animation;
}
