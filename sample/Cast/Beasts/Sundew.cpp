#include "Cast/Beasts/Moor.h"

#include "Vocabulary/Anims.h"

// Its two leaves are a beast's wings. It is no wider than it reaches, so that whoever brushes past it is bitten.

namespace {

constexpr Vec3f Lime{ 0.48f, 0.66f, 0.16f }, Flesh{ 0.86f, 0.12f, 0.22f }, Dew{ 1, 0.82f, 0.88f };
constexpr float Open = 0.12f, Shut = 1.4f;  // radians from the ground

constexpr BeastBuild Build{
    .Body = { 0, 0.01f, 0 }, .Neck = { 0, 0.02f, 0 }, .Jaw = {}, .Mouth = { 0, 0.02f, 0.15f }, .Wing = { 0.015f, 0.012f, 0 }, .Height = 0.2f
};

Shape MakeLeaf(float side)
{
    constexpr Vec3f middle{ 0.08f, 0.014f, 0 }, half{ 0.07f, 0.011f, 0.11f };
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

/// Jaws that stand up from the rosette: they are seen over the grass, and from far away. Who stands below one is within reach.
struct Stalk {
    static constexpr int   Count = 6;
    static constexpr float Tall  = 0.05f;  ///< half of its head

    explicit Stalk(int number)
        : Name("STALK" + std::to_string(number)), Heading(2 * K_Pi * (static_cast<float>(number) + 0.5f) / Count),
          Height(0.17f + 0.07f * static_cast<float>(number * 2 % 3))
    {
    }
    Vec3f GetOut() const { return { std::sin(Heading), 0, std::cos(Heading) }; }
    Vec3f At(float share) const { return GetOut() * (0.08f + 0.03f * share * share) + K_UpAxis * (Height * std::sin(K_Pi / 2 * share)); }
    Vec3f GetHead() const { return At(1) + K_UpAxis * (0.6f * Tall); }
    float GetHeadTurn() const { return Heading + 0.6f; }
    Quat  LeanIn(float angle) const { return Quat::SetAxisAngle(angle, GetOut().Cross(K_UpAxis)); }
    /// Its lips are hinged in its throat.
    Quat Bite(float side, float angle) const
    {
        return Quat::SetAxisAngle(side * angle, { std::sin(GetHeadTurn()), 0, std::cos(GetHeadTurn()) });
    }

    std::string Name;
    float       Heading, Height;
};

void AddStalk(Figure& figure, const Stalk& stalk)
{
    constexpr int   joints = 4;
    constexpr float gape = 0.034f, tall = Stalk::Tall;
    constexpr Vec3f tooth{ 1, 0.97f, 0.85f }, throat{ 0.3f, 0.02f, 0.08f };

    figure.Skeleton.Bones.push_back({ stalk.Name, "SOL", stalk.At(0) });
    Shape stem;
    stem.Use("PAINT").Tint(Lime, 1);
    for (int joint = 0; joint < joints; ++joint)
        stem.Beam(stalk.At(static_cast<float>(joint) / joints), stalk.At(static_cast<float>(joint + 1) / joints), 0.007f);
    stem.At(stalk.GetHead(), stalk.GetHeadTurn()).Tint(throat, 1).Ball({ 0, -0.5f * tall, 0 }, { gape, 0.4f * tall, 0.8f * tall }, 8);
    figure.AddRigid(stem, stalk.Name);

    for (const float side : BothSides) {
        const std::string name = OnSide(side, stalk.Name.c_str());
        figure.Skeleton.Bones.push_back({ name, stalk.Name, stalk.GetHead() - K_UpAxis * tall });
        Shape lip;
        lip.Use("PAINT").At(stalk.GetHead(), stalk.GetHeadTurn());
        lip.Tint(Flesh, 1).Ball({ side * gape, 0, 0 }, { 0.016f, tall, 1.1f * tall }, 10).Tint(tooth, 1);
        for (const float along : { -0.8f, -0.4f, 0.0f, 0.4f, 0.8f }) {
            const float rim = tall * std::sqrt(1 - 0.8f * along * along);
            lip.Beam({ side * gape, 0.8f * rim, along * tall }, { side * 0.35f * gape, 0.8f * rim + 0.03f, 1.15f * along * tall }, 0.0035f);
        }
        figure.AddRigid(lip, name);
    }
}

/// Radians: how far they lean in, and their lips close.
struct StalkPose {
    float Lean = 0, Bite = 0;
};

void MoveStalks(writer::Animation& animation, StalkPose (*pose)(float time, float number))
{
    constexpr float step = 0.05f;

    for (int i = 0; i < Stalk::Count; ++i) {
        const Stalk             stalk(i);
        writer::Animation::Bone stem{ .Name = stalk.Name };
        writer::Animation::Bone lips[]{ { .Name = OnSide(1, stalk.Name.c_str()) }, { .Name = OnSide(-1, stalk.Name.c_str()) } };
        for (float time = 0; time < animation.Duration + step / 2; time += step) {
            const StalkPose now = pose(time, static_cast<float>(i));
            stem.Rotation.push_back({ time, stalk.LeanIn(now.Lean) });
            for (const size_t side : { 0, 1 })
                lips[side].Rotation.push_back({ time, stalk.Bite(BothSides[side], now.Bite) });
        }
        animation.Bones.insert(animation.Bones.end(), { stem, lips[0], lips[1] });
    }
}

Figure Model()
{
    Figure figure{ MakeBeastSkeleton(Build) };
    Shape  rosette;
    rosette.Use("PAINT").Tint(Lime * 0.6f, 1).Ball(Build.Body, { 0.025f, 0.016f, 0.13f });
    for (const Vec3f& place : { Vec3f{ 0.05f, 0.004f, 0.12f }, { 0.05f, 0.004f, -0.12f } })
        for (const float side : BothSides)
            rosette.Ball(OnSide(side, place), { 0.035f, 0.006f, 0.045f }, 8);
    figure.AddRigid(rosette, "SOL");
    for (int i = 0; i < Stalk::Count; ++i)
        AddStalk(figure, Stalk(i));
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

/// They dart at him one after the other, and go on chewing.
StalkPose LungeAt(float time, float number)
{
    const float start = 0.05f * number, held = Ease(start, start + 0.15f, time) - Ease(2.2f, 2.8f, time);
    const float chews = held * std::max(0.0f, Wave(2.5f * time + number / Stalk::Count));
    return { .Lean = held * (1 - 0.25f * chews), .Bite = 0.5f * held - 0.6f * chews };
}

StalkPose DroopAt(float time, float number)
{
    return { .Lean = -1.3f * Ease(0.1f, 0.6f + 0.05f * number, time) };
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
    writer::Animation& snap = moves.Once(Anim::NearAttack, 2.8f, SnapAt);
    AddWarning(snap, "E_SUNDEW");
    MoveStalks(snap, LungeAt);
    MoveStalks(moves.Once(Anim::EnemyDeath, 1, WiltAt), DroopAt);

    Beast sundew              = FinishBeast(Model(), moves, 0.02f, 260, "TAPETTE;NO_PUNCH_IMPACT;BOMB_IMPACT 1;DEATH_FX FX_VANQUISHED");
    sundew.Nature.CastsShadow = false;
    return sundew;
}
