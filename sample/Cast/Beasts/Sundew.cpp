#include "Cast/Beasts/Moor.h"

#include "Vocabulary/Anims.h"

// Its two leaves are a beast's wings.

namespace {

constexpr Vec3f Lime{ 0.48f, 0.66f, 0.16f }, Flesh{ 0.86f, 0.12f, 0.22f }, Dew{ 1, 0.82f, 0.88f };
constexpr float Open = 0.12f, Shut = 1.4f;  // radians from the ground

constexpr BeastBuild Build{
    .Body = { 0, 0.01f, 0 }, .Neck = { 0, 0.02f, 0 }, .Jaw = {}, .Mouth = { 0, 0.02f, 0.15f }, .Wing = { 0.015f, 0.012f, 0 }, .Height = 0.2f
};

Shape MakeLeaf(float side)
{
    constexpr Vec3f middle{ 0.1f, 0.014f, 0 }, half{ 0.09f, 0.011f, 0.14f };
    constexpr int   hairs = 36;

    Shape leaf;
    leaf.Use("PAINT").Tint(Lime, 1).Ball(OnSide(side, middle), half, 16);
    leaf.Tint(Flesh, 1).Ball(OnSide(side, middle + K_UpAxis * 0.006f), half * 0.82f, 16);
    for (int i = 0; i < hairs; ++i) {
        const Vec3f way = SeedOnEgg(i, 0, half) * std::min(std::sqrt(static_cast<float>(i + 1) / hairs) * 1.2f, 0.95f);
        const Vec3f tip = OnSide(side, middle + way * 1.2f + K_UpAxis * 0.042f);
        leaf.Tint(Flesh, 1).Beam(OnSide(side, middle + way), tip, 0.0016f).Tint(Dew, 1).Ball(tip, { 0.0065f, 0.0065f, 0.0065f }, 5);
    }
    return leaf;
}

/// Jaws that stand up from the rosette: they are seen over the grass, and from far away.
void AddStalks(Shape& plant)
{
    constexpr int   stalks = 6, joints = 4;
    constexpr float turn = 2 * K_Pi / stalks, gape = 0.034f, tall = 0.05f;
    constexpr Vec3f tooth{ 1, 0.97f, 0.85f }, throat{ 0.3f, 0.02f, 0.08f };

    for (int i = 0; i < stalks; ++i) {
        const float heading = turn * (static_cast<float>(i) + 0.5f), height = 0.17f + 0.07f * static_cast<float>(i * 2 % 3);
        const Vec3f out{ std::sin(heading), 0, std::cos(heading) };
        const auto  at = [&](int joint) {
            const float share = static_cast<float>(joint) / joints;
            return out * (0.14f + 0.1f * share * share) + K_UpAxis * (height * std::sin(K_Pi / 2 * share));
        };
        plant.At({}).Tint(Lime, 1);
        for (int joint = 0; joint < joints; ++joint)
            plant.Beam(at(joint), at(joint + 1), 0.007f);

        plant.At(at(joints) + K_UpAxis * (0.6f * tall), heading + 0.6f);
        plant.Tint(throat, 1).Ball({ 0, -0.5f * tall, 0 }, { gape, 0.4f * tall, 0.8f * tall }, 8);
        for (const float side : BothSides) {
            plant.Tint(Flesh, 1).Ball({ side * gape, 0, 0 }, { 0.016f, tall, 1.1f * tall }, 10).Tint(tooth, 1);
            for (const float along : { -0.8f, -0.4f, 0.0f, 0.4f, 0.8f }) {
                const float rim = tall * std::sqrt(1 - 0.8f * along * along);
                plant.Beam({ side * gape, 0.8f * rim, along * tall }, { side * 0.35f * gape, 0.8f * rim + 0.03f, 1.15f * along * tall },
                           0.0035f);
            }
        }
    }
    plant.At({});
}

Figure Model()
{
    Figure figure{ MakeBeastSkeleton(Build) };
    Shape  rosette;
    rosette.Use("PAINT").Tint(Lime * 0.6f, 1).Ball(Build.Body, { 0.025f, 0.016f, 0.17f });
    for (const Vec3f& place : { Vec3f{ 0.05f, 0.004f, 0.16f }, { 0.05f, 0.004f, -0.16f } })
        for (const float side : BothSides)
            rosette.Ball(OnSide(side, place), { 0.035f, 0.006f, 0.045f }, 8);
    AddStalks(rosette);
    figure.AddRigid(rosette, "SOL");
    for (const float side : BothSides)
        figure.AddRigid(MakeLeaf(side), OnSide(side, "WING"));
    return figure;
}

/// Now and then it twitches, so that nobody takes it for a mere flower.
BeastPose GapeAt(float phase)
{
    return { .Wings = Open + 0.04f * Wave(2 * phase) + 0.45f * Bump(0.7f, 0.05f, phase) + 0.25f * Bump(0.8f, 0.05f, phase) };
}

BeastPose SnapAt(float time)
{
    const float shut = Ease(0, 0.08f, time) - Ease(2.2f, 2.8f, time);  // until it is dark
    return { .Body = { 0, 0, 0.12f * shut * Wave(4 * time) }, .Wings = Open + (Shut - Open) * shut };
}

BeastPose WiltAt(float time)
{
    return { .Wings = Open + Shut * Bump(0.2f, 0.3f, time) + 0.2f * (1 - time) * Wave(8 * time), .Squash = 0.8f * Ease(0.4f, 1, time) };
}

}  // namespace

Beast MakeSundew()
{
    BeastMoves moves(Build);
    moves.Loop(Anim::Wait, 3, GapeAt);
    moves.Reuse(Anim::Wait, { Anim::Default });
    AddWarning(moves.Once(Anim::NearAttack, 2.8f, SnapAt), "E_SUNDEW");
    moves.Once(Anim::EnemyDeath, 1, WiltAt);

    Beast sundew              = FinishBeast(Model(), moves, 0.02f, 260, "TAPETTE;NO_PUNCH_IMPACT;BOMB_IMPACT 1;DEATH_FX FX_VANQUISHED");
    sundew.Nature.CastsShadow = false;
    return sundew;
}
