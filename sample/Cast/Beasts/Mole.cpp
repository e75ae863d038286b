/*
 * Builds a mole in a hill of soil and the movements by which it lurks, sniffs, grabs and bursts.
 * The model stands fully out of the ground, and the poses sink its hips by Buried or Peeking. The
 * hill hangs on SOL, so it stays where it is while the mole rises and sinks through it. The mole
 * learns no enmity, so the signs for its end are added by hand.
 */
#include "Cast/Beasts/Moor.h"

#include "Vocabulary/Anims.h"

// It stands upright in its hill, and is made as it looks when it has come out.

namespace {

constexpr Vec3f Velvet{ 0.17f, 0.16f, 0.22f }, Pink{ 0.98f, 0.58f, 0.58f }, Soil{ 0.36f, 0.23f, 0.13f };

// Below where it is made.
constexpr float Buried = 0.125f, Peeking = 0.06f;

constexpr BeastBuild Build{ .Body     = { 0, 0.1f, 0 },
                            .Neck     = { 0, 0.15f, 0 },
                            .Jaw      = { 0, 0.16f, 0.02f },
                            .Mouth    = { 0, 0.09f, 0.085f },
                            .Shoulder = { 0.04f, 0.135f, 0.015f },
                            .ForeFoot = { 0.062f, 0.1f, 0.055f },
                            .Height   = 0.16f };

/// Flat at its rim, which is below the ground: else it would seem to hover over the mole's shadow.
Shape MakeHill()
{
    constexpr int   clods  = 26;
    constexpr float radius = 0.15f, height = 0.06f, sunk = 0.012f;

    // A smooth slope, level at the top and at the rim: 0.06 at the middle, 0.024 halfway and
    // -0.012 at the edge.
    const auto rise = [](float share) { return std::lerp(height, -sunk, share * share * (3 - 2 * share)); };
    Shape      hill;
    hill.Use("PAINT").Tint(Soil, 1).Sheet(28, 7, { 1, 1 }, [&](float u, float v) {
        // The waves run 5 and 9 times round, whole numbers, so that the uneven rim meets itself
        // where the sheet closes.
        const float reach = radius * v * (1 + 0.07f * Wave(5 * u) + 0.05f * Wave(9 * u + 0.3f));
        return Vec3f{ -reach * Wave(u), rise(v), reach * Swell(u) };
    });
    for (int i = 0; i < clods; ++i) {
        // The share runs from 0.35 to 1.07, so the last clods lie just outside the rim, and clods
        // shrink outwards from 0.017 to 0.011. Beyond the rim the height is taken at the rim, and
        // what is below ground is raised to 0.
        const float share = 0.35f + 0.75f * static_cast<float>(i) / clods, size = 0.02f - 0.008f * share;
        Vec3f       place = SeedDirection(i);
        // Made level first, so that the share alone decides how far out the clod lies.
        place.SafeNormalizeXZ();
        hill.Tint(Soil * (1 + 0.25f * SeedDirection(3 * i).x), 1);
        hill.Ball(place * (radius * share) + K_UpAxis * std::max(rise(std::min(share, 1.0f)), 0.0f), { size, 0.7f * size, size }, 6);
    }
    return hill;
}

Figure Model()
{
    const writer::Skeleton skeleton = MakeBeastSkeleton(Build);
    Clay                   clay(skeleton);
    clay.Tint(Velvet).Blend(0.015f).On("HIPS").Limb({ 0, 0.02f, 0 }, 0.042f, { 0, 0.12f, 0 }, 0.046f);
    clay.On("HEAD")
        .Ball({ 0, 0.17f, 0.006f }, { 0.038f, 0.036f, 0.04f })
        .Limb({ 0, 0.175f, 0.025f }, 0.024f, { 0, 0.192f, 0.062f }, 0.012f);
    clay.Tint(Pink).Blend(0.003f).Ball({ 0, 0.198f, 0.074f }, { 0.015f, 0.013f, 0.014f });
    clay.On("JawDown").Limb({ 0, 0.158f, 0.03f }, 0.011f, { 0, 0.17f, 0.056f }, 0.007f);
    ModelLegs(clay, Build, BeastPose::Fore, 0.012f, 0.015f);
    clay.Tint({ 1, 0.96f, 0.88f });
    for (const float side : BothSides)
        for (const float claw : { -0.014f, 0.0f, 0.014f })
            clay.On(OnSide(side, "FORESHIN"))
                .Limb(OnSide(side, { 0.062f + claw, 0.115f, 0.08f }), 0.006f, OnSide(side, { 0.062f + 1.4f * claw, 0.108f, 0.102f }),
                      0.005f);

    Figure figure = FireBeast(skeleton, clay, 0.0055f);
    AddBeastEyes(figure, { 0.018f, 0.192f, 0.032f }, 0.007f);
    figure.AddRigid(MakeHill(), "SOL");
    return figure;
}

/// Only its nose is out.
BeastPose LurkAt(float phase)
{
    // Even at the top of its bob the hips stay 0.113 below where they were made.
    return { .Hips = { 0, 0.012f * Bump(0.5f, 0.3f, phase) - Buried, -0.03f }, .Head = { -0.6f, 0.5f * Wave(phase), 0 } };
}

/// Without a "!": it is after what he carries, not after him.
BeastPose SniffAt(float phase)
{
    BeastPose pose{ .Hips = { 0, 0.008f * Wave(2 * phase) - Peeking, 0 }, .Head = { 0.1f * Wave(6 * phase), 0.6f * Wave(phase), 0 } };
    // The arms take turns between 0 and 1: when one is fully forward, the other is at rest. The
    // waves in this pose run a whole number of times in a round, so the loop closes without a
    // jerk.
    pose.Left[BeastPose::Fore].Forward  = 0.5f + 0.5f * Wave(3 * phase);
    pose.Right[BeastPose::Fore].Forward = 0.5f - 0.5f * Wave(3 * phase);
    return pose;
}

/// Out with its arms wide, at him, and down with what it has.
BeastPose GrabAt(float time)
{
    // It starts at -Peeking, the middle height of SniffAt, so it goes on from there without a
    // jump. It is out by 0.15, reaches farthest at 0.3, when MakeMole sets the touch, and ends at
    // -0.2, deeper than it lurks.
    const float out = Ease(0, 0.15f, time), reach = Bump(0.3f, 0.2f, time), down = Ease(0.6f, 1, time);

    BeastPose pose{ .Hips = { 0, Peeking * (out - 1) + 0.03f * reach - 0.2f * down, 0.07f * reach },
                    .Body = { 0.7f * reach, 0, 0 },
                    .Jaw  = 0.6f * out };
    // The arms spread with its coming out and close between 0.25 and 0.4, around the touch.
    pose.SetLegs(BeastPose::Fore, { 1.4f * out * (1 - Ease(0.25f, 0.4f, time)), 0 });
    return pose;
}

/// It swells until it bursts.
BeastPose BloatAt(float time)
{
    // Time runs to 0.8 here, not to 1, so the squash ends at 0.4 and the stars make four fifths of
    // a turn.
    return { .Hips   = { 0.006f * Wave(12 * time), 0.03f * time, 0 },
             .Head   = { -0.4f, 0, 0.3f * Wave(5 * time) },
             .Jaw    = 0.8f,
             .Squash = 0.5f * time,
             .Dizzy  = 1,
             .Whirl  = Tau * time };
}

}  // namespace

Beast MakeMole()
{
    BeastMoves moves(Build);
    moves.Loop(Anim::Wait, 2.4f, LurkAt);
    moves.Reuse(Anim::Wait, { Anim::Default });
    moves.Loop(Anim::Notice, 1, SniffAt);
    // Once, not Threaten, which would put a sign over its head.
    writer::Animation& grab = moves.Once(Anim::HideAttack, 1, GrabAt);
    AddWarning(grab, "E_MOLE");
    AddTouch(grab, 0.3f);  // he runs by
    moves.Once(Anim::EnemyDeath, 0.8f, BloatAt);

    Figure figure = Model();
    // BloatAt shows the stars, so the figure needs them before it is completed.
    AddBeastSigns(figure, Build);
    return FinishBeast(figure, moves, 0.07f, 480, "HIDE 1 0.16;IMPACT_FX FX_Break_Hide;TT 1254");
}
