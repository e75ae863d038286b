/*
 * Models a thief and teaches it to snatch, to gloat over what it carries, and to sulk when it is
 * beaten. MakeStoat begins with the moves that enemies share and then lays its own over them, so
 * TeachEnmity has to come first. Its snatch is complete, keys included, before it is reused for
 * the second kind of theft. The sound of its defeat is set last, because FinishEnemy fills in the
 * common one.
 */
#include "Cast/Beasts/Moor.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr Vec3f Chestnut{ 0.72f, 0.34f, 0.12f }, Cream{ 0.98f, 0.93f, 0.80f }, Soot{ 0.08f, 0.06f, 0.06f };

// Ear, shoulder, hip and feet are given for one side and mirrored for the other. Most of the clay
// below is placed by numbers of its own, so whoever moves a joint here has to move the flesh
// around it, too.
constexpr BeastBuild Build{ .Body     = { 0, 0.062f, -0.03f },
                            .Neck     = { 0, 0.075f, 0.04f },
                            .Jaw      = { 0, 0.122f, 0.075f },
                            .Mouth    = { 0, 0.085f, 0.135f },
                            .Tail     = { 0, 0.062f, -0.105f },
                            .Ear      = { 0.022f, 0.15f, 0.062f },
                            .Shoulder = { 0.02f, 0.055f, 0.035f },
                            .ForeFoot = { 0.024f, 0, 0.04f },
                            .Hip      = { 0.022f, 0.055f, -0.085f },
                            .HindFoot = { 0.028f, 0, -0.088f },
                            .Height   = 0.17f,
                            .Stride   = 0.16f };

Figure Model()
{
    const writer::Skeleton skeleton = MakeBeastSkeleton(Build);
    Clay                   clay(skeleton);
    clay.Tint(Chestnut).On("HIPS").Limb({ 0, 0.062f, -0.085f }, 0.031f, { 0, 0.078f, -0.03f }, 0.027f);
    clay.Limb({ 0, 0.078f, -0.03f }, 0.027f, { 0, 0.064f, 0.032f }, 0.027f);
    clay.On("SPINE", "HEAD").Limb({ 0, 0.068f, 0.038f }, 0.025f, { 0, 0.122f, 0.062f }, 0.021f);
    clay.On("HEAD")
        .Ball({ 0, 0.136f, 0.072f }, { 0.029f, 0.024f, 0.029f })
        .Limb({ 0, 0.133f, 0.085f }, 0.017f, { 0, 0.129f, 0.116f }, 0.009f);
    ModelLegs(clay, Build, BeastPose::Fore, 0.013f, 0.008f);
    ModelLegs(clay, Build, BeastPose::Hind, 0.018f, 0.008f, { 0, 0, 0.008f });
    clay.On("TAIL1").Limb(Build.Tail, 0.013f, { 0, 0.09f, -0.165f }, 0.013f);
    clay.Tint(Soot).Limb({ 0, 0.094f, -0.172f }, 0.015f, { 0, 0.125f, -0.205f }, 0.009f);
    clay.Blend(0.002f).On("HEAD").Ball({ 0, 0.132f, 0.124f }, { 0.008f, 0.007f, 0.007f });
    clay.Tint(Cream).On("JawDown").Limb({ 0, 0.119f, 0.082f }, 0.012f, { 0, 0.118f, 0.11f }, 0.006f);
    for (const float side : BothSides) {
        clay.Tint(Chestnut).On(OnSide(side, "EAR")).Ball(OnSide(side, { 0.026f, 0.158f, 0.062f }), { 0.013f, 0.014f, 0.007f });
        clay.Spot(OnSide(side, { 0.017f, 0.143f, 0.092f }), { 0.02f, 0.012f, 0.018f }, Soot);  // a thief's mask
    }
    clay.Spot({ 0, 0.082f, 0.074f }, { 0.026f, 0.044f, 0.024f }, Cream).Spot({ 0, 0.038f, 0 }, { 0.024f, 0.02f, 0.09f }, Cream);

    Figure figure = FireBeast(skeleton, clay, 0.005f);
    GrowFur(figure, 12);
    AddBeastEyes(figure, { 0.015f, 0.144f, 0.092f }, 0.0085f);
    return figure;
}

// The touch at 0.74 seconds falls just after the dart is fully out, at 0.73, and before it draws
// back from 0.8 on.
constexpr float Darts = 0.65f, Snatches = Darts + 0.09f;  ///< seconds: time to let go of what it is after, and to strike

/// It draws back like a snake, and darts.
BeastPose SnatchAt(float time)
{
    // Coil gives way to dart, as the same rise is taken from one and added to the other. At 0.5
    // seconds coil is 1 and the hips are 0.03 back; at 0.73 dart is 1 and they are 0.11 forward.
    // At 1.05, where the animation ends, both are zero.
    const float out = Ease(Darts, Darts + 0.08f, time), coil = Ease(0, 0.2f, time) - out,
                dart = out - Ease(Darts + 0.15f, Darts + 0.4f, time);

    BeastPose pose{ .Hips = { 0, 0.035f * coil + 0.03f * dart, 0.11f * dart - 0.03f * coil },
                    .Body = { -0.7f * coil, 0, 0 },
                    .Head = { 0.5f * coil + 0.4f * dart, 0, 0 },
                    .Jaw  = 0.7f * coil,
                    .Tail = 0.7f * coil };
    pose.SetLegs(BeastPose::Fore, { 0.6f * (coil + dart), coil });
    pose.SetLegs(BeastPose::Hind, { -0.7f * (coil + dart), 0 });
    return pose;
}

/// It hops on the spot with what it has got, tosses its head, and wags its tail.
BeastPose GloatAt(float phase)
{
    // The two hops end by half of the round, and the toss begins after that, at 0.55. The waves
    // below take whole numbers of turns, so that the loop closes.
    const float hop = Bump(0.15f, 0.1f, phase) + Bump(0.4f, 0.1f, phase), toss = Bump(0.75f, 0.2f, phase);

    BeastPose pose{ .Hips = { 0, 0.045f * hop, 0 },
                    .Body = { -0.35f * toss, 0, 0.2f * Wave(phase) },
                    .Head = { -0.4f * toss, 0.5f * Wave(2 * phase), 0 } };
    pose.Tail     = 0.6f;
    pose.TailSide = 0.9f * Wave(3 * phase);
    pose.SetLegs(BeastPose::Fore, { 0.5f * toss, 0.5f * (hop + toss) });
    return pose;
}

constexpr float Sulks = 2.2f;  ///< seconds

/// It turns away, sits down, hangs its head, and huffs.
BeastPose SulkAt(float time)
{
    // Seated after half a second, it huffs around 0.9 and 1.6. The cry in MakeStoat places its two
    // huffs at 0.85 and 1.55: change them together.
    const float sits = Ease(0.1f, 0.5f, time), huff = Bump(0.9f, 0.2f, time) + Bump(1.6f, 0.2f, time);

    // A huff outweighs the slump: 0.12 - 0.2 makes a squash of -0.08, and for that moment it
    // swells.
    BeastPose pose{ .Hips   = { 0, -0.02f * sits, 0 },
                    .Body   = { -0.95f * sits, 2.4f * sits, 0 },
                    .Head   = { 1.2f * sits - 0.5f * huff, 0.25f * std::sin(9 * time) * Ease(0.5f, 0.7f, time), 0 },
                    .Ears   = sits,
                    .Squash = 0.12f * sits - 0.2f * huff };
    pose.TailSide = 0.8f * std::sin(7 * time) * sits;
    pose.SetLegs(BeastPose::Fore, { 0.9f * sits, 1.3f * sits });
    pose.SetLegs(BeastPose::Hind, { 1.1f * sits, 0.9f * sits });
    return pose;
}

}  // namespace

Beast MakeStoat()
{
    BeastMoves moves(Build);
    moves.TeachEnmity();
    // Its sign is gone at 0.7 seconds, while it darts, and so before it takes hold.
    writer::Animation& snatch = moves.Threaten(Anim::Steal, Darts + 0.4f, Darts + 0.05f, SnatchAt);
    AddWarning(snatch, "E_STOAT");
    AddTouch(snatch, Snatches);
    // Warning and touch have been set above, so the copy has them, too.
    moves.Reuse(Anim::Steal, { Anim::StealBaton });
    moves.Loop(Anim::CarryPlainWait, 1.3f, GloatAt);
    moves.Reuse(Anim::CarryPlainWait, { Anim::CarryBatonWait });
    moves.Reuse(Anim::Run, { Anim::CarryPlainWalk, Anim::CarryBatonWalk });
    // This takes the place of the fall on its back that TeachEnmity has recorded.
    moves.Once(Anim::EnemyDeath, Sulks, SulkAt);
    Beast stoat =
        FinishEnemy("E_STOAT", Model(), moves, 0.06f, 900, "SPEED 1;SEE_VOL_OBJECT;THIEF;THIEF_ATTACK 0.3;DAZED 4;BALL_IMPACT;WRATH");
    // The times are those of the sulk: the whistle waits until Sulks, when that animation is over.
    stoat.Nature.Sounds[Sound::EnemyDeath] = Synth()  // a squeal, two huffs, and a whistle while it spins away
                                                 .Tone(0.3f, 1600, 700, 0.45f, 0.7f)
                                                 .At(0.85f)
                                                 .Tone(0.25f, 520, 300, 0.35f, 0.7f)
                                                 .Hiss(0.2f, 1600, 700, 0.3f)
                                                 .At(1.55f)
                                                 .Tone(0.25f, 480, 260, 0.35f, 0.7f)
                                                 .Hiss(0.2f, 1500, 600, 0.3f)
                                                 .At(Sulks)
                                                 .Tone(0.85f, 1100, 3100, 0.3f, 0.7f)
                                                 .Once();
    return stoat;
}
