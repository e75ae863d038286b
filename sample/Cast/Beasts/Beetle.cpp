/*
 * Builds an enemy with crimson wing cases and two horns from one set of measurements, which its
 * model and its moves both read. Clay becomes the skin with legs and horns, while wing cases and
 * eyes are rigid shapes hung on bones, so a pose moves them without stretching them. MakeBeetle
 * takes the common moves of enemies, puts its own run and bite among them, marks when the bite
 * warns and strikes, and hands model and moves over together.
 */
#include "Cast/Beasts/Moor.h"

#include "Vocabulary/Anims.h"

namespace {

constexpr Vec3f Crimson{ 0.78f, 0.09f, 0.10f }, Pitch{ 0.11f, 0.08f, 0.14f }, Amber{ 0.95f, 0.68f, 0.22f };

constexpr BeastBuild Build{ .Body     = { 0, 0.055f, -0.015f },
                            .Neck     = { 0, 0.058f, 0.04f },
                            .Jaw      = { 0, 0.045f, 0.07f },
                            .Mouth    = { 0, 0.055f, 0.13f },
                            .Wing     = { 0.003f, 0.095f, 0 },
                            .Shoulder = { 0.03f, 0.042f, 0.025f },
                            .ForeFoot = { 0.085f, 0, 0.055f },
                            .Hip      = { 0.035f, 0.042f, -0.045f },
                            .HindFoot = { 0.09f, 0, -0.075f },
                            .Height   = 0.12f,
                            .Stride   = 0.12f };

Figure Model()
{
    const writer::Skeleton skeleton = MakeBeastSkeleton(Build);
    Clay                   clay(skeleton);
    clay.Tint(Pitch)
        .On("HIPS")
        .Ball({ 0, 0.05f, -0.02f }, { 0.046f, 0.028f, 0.062f })
        .Ball({ 0, 0.064f, 0.032f }, { 0.04f, 0.032f, 0.026f });
    clay.Blend(0.004f).On("HEAD").Ball({ 0, 0.06f, 0.068f }, { 0.03f, 0.025f, 0.025f });
    for (const BeastPose::Pair pair : BeastPose::Pairs)
        ModelLegs(clay, Build, pair, 0.009f, 0.006f, { 0.014f, 0.024f, 0 });

    clay.Tint(Amber).On("HEAD").Limb({ 0, 0.075f, 0.08f }, 0.012f, { 0, 0.098f, 0.118f }, 0.009f);
    clay.Limb({ 0, 0.098f, 0.118f }, 0.009f, { 0, 0.084f, 0.158f }, 0.005f);
    // The lower horn hangs on JawDown and the upper one on HEAD, so BiteAt spreads them by opening
    // the jaw.
    clay.On("JawDown").Limb({ 0, 0.042f, 0.085f }, 0.01f, { 0, 0.032f, 0.12f }, 0.008f);
    clay.Limb({ 0, 0.032f, 0.12f }, 0.008f, { 0, 0.052f, 0.148f }, 0.005f);

    Figure figure = FireBeast(skeleton, clay, 0.0055f);
    for (const float side : BothSides) {
        Shape wingCase;
        wingCase.Use("PAINT")
            .Tint(Crimson, 1)
            .Ball(OnSide(side, { 0.017f, 0.068f, -0.032f }), { 0.04f, 0.038f, 0.064f }, 16)
            .Tint(Pitch, 1);
        for (const Vec3f& dot : { Vec3f{ 0.03f, 0.094f, -0.014f }, { 0.045f, 0.078f, -0.04f }, { 0.022f, 0.089f, -0.066f } })
            wingCase.Ball(OnSide(side, dot), { 0.012f, 0.011f, 0.013f }, 8);
        figure.AddRigid(wingCase, OnSide(side, "WING"));
    }
    AddBeastEyes(figure, { 0.021f, 0.07f, 0.082f }, 0.012f);
    return figure;
}

/// It rears up with its horns wide apart, and comes down on him.
BeastPose BiteAt(float time)
{
    // The ease that ends rear also starts lunge, so one passes straight into the other. At 0.4
    // rear is 1 and lunge 0: Body.x is -0.6 and Hips.z -0.025. At 0.7 it is the other way round:
    // 0.12 and 0.1, with the jaw at -0.2, closed beyond its rest.
    const float rear = Ease(0, 0.3f, time) - Ease(0.55f, 0.64f, time), lunge = Ease(0.55f, 0.64f, time) - Ease(0.75f, 1.1f, time);

    BeastPose pose{ .Hips  = { 0, 0.028f * rear, 0.1f * lunge - 0.025f * rear },
                    .Body  = { 0.12f * lunge - 0.6f * rear, 0, 0.05f * rear * Wave(14 * time) },
                    .Head  = { -0.25f * rear, 0, 0 },
                    .Jaw   = 1.0f * rear - 0.2f * lunge,
                    .Wings = 0.8f * rear };
    pose.SetLegs(BeastPose::Fore, { 0.9f * rear, 0 });
    return pose;
}

}  // namespace

Beast MakeBeetle()
{
    BeastMoves moves(Build);
    moves.TeachEnmity();
    // The walk again, but with a round of 0.156 instead of 0.12.
    moves.Loop(Anim::Run, 1.3f * Build.Stride, [](float phase) { return BeastWalkAt(Build, phase); });
    // The strike at 0.6 lies within BiteAt's swing from 0.55 to 0.64. Shift one and the other must
    // follow, as must the span of AddStrike.
    writer::Animation& bite = moves.Threaten(Anim::NearAttack, 1.1f, 0.6f, BiteAt);
    AddWarning(bite, "E_BEETLE");
    AddStrike(bite, 0.6f, 0.72f);
    return FinishEnemy("E_BEETLE", Model(), moves, 0.07f, 620,
                       "SPEED 0.6;SEE_DIST 1;CHASE;NEAR_ATTACK 0.26;PUNCH_EJECT;STICK_EJECT;DAZED 2;DAZED_IMPACT;BALL_IMPACT;WRATH");
}
