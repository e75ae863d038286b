/*
 * Builds a plant that bites, and moves it in two ways. Its leaves are wings in a BeastBuild and
 * follow a BeastPose like those of other beasts; its six stalks have bones of their own, for which
 * MoveStalks appends tracks to an animation that is already recorded. Clay, teeth, bones and
 * tracks take their places from the same Stalk, so that they fit together. It learns no enmity and
 * goes through FinishBeast, and so gets neither the signs nor the reactions of other enemies.
 */
#include "Cast/Beasts/Moor.h"

#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

// Its two leaves are a beast's wings. It is no wider than it reaches, so that whoever brushes past it is bitten.

namespace {

constexpr Vec3f Lime{ 0.48f, 0.62f, 0.2f }, Flesh{ 0.82f, 0.13f, 0.2f }, DarkFlesh{ 0.42f, 0.03f, 0.1f }, Dew{ 1, 0.72f, 0.8f };
constexpr float Open = 0.12f, Shut = 1.4f;  // radians from the ground

constexpr BeastBuild Build{
    .Body = { 0, 0.01f, 0 }, .Neck = { 0, 0.02f, 0 }, .Jaw = {}, .Mouth = { 0, 0.02f, 0.15f }, .Wing = { 0.015f, 0.012f, 0 }, .Height = 0.2f
};

writer::Skin::Part FireLeaf(const Clay& clay, const std::string& name)
{
    constexpr float detail = 0.0045f, grains = 9;

    writer::Skin::Part part = Fire(clay, name, detail);
    Cover(part, "HIDE", grains);
    return part;
}

/// A spoon of flesh, rimmed with green.
writer::Skin::Part MakeLeaf(const writer::Skeleton& skeleton, float side)
{
    // MakeHairs repeats these two: if they differ, the hairs no longer stand on the leaf.
    constexpr Vec3f middle{ 0.08f, 0.014f, 0 }, half{ 0.07f, 0.011f, 0.11f };

    Clay leaf(skeleton);
    leaf.Blend(0.004f).On(OnSide(side, "WING")).Tint(Lime).Ball(OnSide(side, middle), half);
    // The hollow is set higher than the leaf and is a little smaller, so that it leaves a floor
    // and a green rim: its bottom is 1.1 - 0.86 = 0.24 of the half height above the middle.
    leaf.Tint(Flesh).Hollow(OnSide(side, middle + K_UpAxis * (1.1f * half.y)), half * 0.86f);
    leaf.Spot(OnSide(side, middle + K_UpAxis * half.y), { 0.4f * half.x, half.y, 0.5f * half.z }, DarkFlesh);
    return FireLeaf(leaf, OnSide(side, "LEAF"));
}

/// On that leaf: each holds a drop, in which the sky is mirrored.
Shape MakeHairs(float side)
{
    constexpr Vec3f middle{ 0.08f, 0.014f, 0 }, half{ 0.07f, 0.011f, 0.11f };
    constexpr int   count = 36;

    Shape hairs;
    for (int i = 0; i < count; ++i) {
        // The root spreads hairs evenly over the area rather than crowding them in the middle: the
        // ninth of 36 gets 0.5 * 1.2 = 0.6 of the way out. From the 23rd on they are held at 0.95,
        // just inside the rim.
        const Vec3f way  = SeedOnEgg(i, 0, half) * std::min(std::sqrt(static_cast<float>(i + 1) / count) * 1.2f, 0.95f);
        const float size = 0.005f + 0.003f * static_cast<float>(i % 3) / 2;
        // The tips lean outwards by a fifth, and a bigger drop is held higher: 0.042 above its
        // root's level for a size of 0.005.
        const Vec3f tip  = OnSide(side, middle + way * 1.2f + K_UpAxis * (0.034f + 1.6f * size));
        hairs.Use("PAINT").Tint(Flesh, 1).Beam(OnSide(side, middle + way), tip, 0.0013f);
        hairs.Use("SLIME").Tint(Dew, 1).Ball(tip, { size, 1.25f * size, size }, 8);
    }
    return hairs;
}

/// Jaws that stand up from the rosette: they are seen over the grass, and from far away. Who stands below one is within reach.
struct Stalk {
    static constexpr int   Count = 6;
    static constexpr float Tall  = 0.05f;   ///< half of its head
    static constexpr float Gape  = 0.032f;  ///< from its middle to either lip

    // The half step puts the first at 30 degrees, and the others follow 60 degrees apart. The
    // remainder runs 0, 2, 1, so the heights go 0.17, 0.31, 0.24 and again: no stalk is as tall as
    // its neighbour.
    explicit Stalk(int number)
        : Name("STALK" + std::to_string(number)), Heading(2 * K_Pi * (static_cast<float>(number) + 0.5f) / Count),
          Height(0.17f + 0.07f * static_cast<float>(number * 2 % 3))
    {
    }
    Vec3f GetOut() const { return { std::sin(Heading), 0, std::cos(Heading) }; }
    // It goes up steeply and levels off as it bends outwards, from 0.08 to 0.11 away from the
    // middle. Share 0 is its foot, 1 its upper end.
    Vec3f At(float share) const { return GetOut() * (0.08f + 0.03f * share * share) + K_UpAxis * (Height * std::sin(K_Pi / 2 * share)); }
    Vec3f GetHead() const { return At(1) + K_UpAxis * (0.6f * Tall); }
    // Turned a little from where the stalk stands, so that the mouth doesn't face straight
    // outwards. Clay, teeth and hinge have to use the same turn.
    float GetHeadTurn() const { return Heading + 0.6f; }
    // The axis lies level and across the stalk's heading: positive angles bring the head towards
    // the middle, negative ones let it fall outwards.
    Quat  LeanIn(float angle) const { return Quat::SetAxisAngle(angle, GetOut().Cross(K_UpAxis)); }
    /// Its lips are hinged in its throat.
    Quat Bite(float side, float angle) const
    {
        return Quat::SetAxisAngle(side * angle, { std::sin(GetHeadTurn()), 0, std::cos(GetHeadTurn()) });
    }

    std::string Name;
    float       Heading, Height;
};

/// Its cupped lips are green at their root.
writer::Skin::Part MakeStalk(const writer::Skeleton& skeleton, const Stalk& stalk)
{
    constexpr int   joints = 5;
    constexpr float gape = Stalk::Gape, tall = Stalk::Tall, foot = 0.011f, neck = 0.006f;

    const Quat turn = Quat::SetAxisAngle(stalk.GetHeadTurn(), K_UpAxis);
    // Takes a place as seen from the head, with the lips to either side along x, into that of the
    // figure.
    const auto at   = [&](const Vec3f& place) { return stalk.GetHead() + turn.RotateVec3(place); };

    Clay clay(skeleton);
    clay.Blend(0.008f).On(stalk.Name).Tint(Lime);
    for (int joint = 0; joint < joints; ++joint) {
        const float from = static_cast<float>(joint) / joints, to = static_cast<float>(joint + 1) / joints;
        clay.Limb(stalk.At(from), std::lerp(foot, neck, from), stalk.At(to), std::lerp(foot, neck, to));
    }
    clay.Ball(at({ 0, -0.7f * tall, 0 }), { 0.8f * gape, 0.35f * tall, 0.6f * tall }, turn);
    for (const float side : BothSides)
        clay.On(OnSide(side, stalk.Name.c_str())).Tint(Flesh).Ball(at({ side * gape, 0, 0 }), { 0.021f, tall, 1.1f * tall }, turn);
    // Carved after both lips have been added, so that it cups the two of them.
    clay.Blend(0.003f).Tint(DarkFlesh).Hollow(at({ 0, 0.2f * tall, 0 }), { 1.12f * gape, 0.95f * tall, 0.9f * tall }, turn);
    for (const float side : BothSides)
        clay.Spot(at({ 1.3f * side * gape, -0.9f * tall, 0 }), { 0.03f, 0.8f * tall, 1.2f * tall }, Lime, 0.8f);
    return FireLeaf(clay, stalk.Name);
}

/// Of one lip: curved, and pointed.
Shape MakeTeeth(const Stalk& stalk, float side)
{
    constexpr float thick = 0.0052f, gape = Stalk::Gape, tall = Stalk::Tall;
    constexpr Vec3f ivory{ 0.95f, 0.9f, 0.68f };

    Shape teeth;
    teeth.Use("PAINT").Tint(ivory, 1).At(stalk.GetHead(), stalk.GetHeadTurn());
    for (const float along : { -0.84f, -0.5f, -0.17f, 0.17f, 0.5f, 0.84f }) {
        // The rim is curved like the lip: teeth at its ends are rooted at 0.66 of the height that
        // the middle could have, those next to the middle at 0.99.
        const float rim = tall * std::sqrt(1 - 0.8f * along * along);
        // The tip is closer to the middle than the root, 0.0144 against 0.0384, so that the two
        // rows lean towards each other.
        const Vec3f root{ side * 1.2f * gape, 0.84f * rim, along * tall }, tip{ side * 0.45f * gape, root.y + 0.034f, 1.2f * root.z };
        teeth.Sheet(7, 4, { 1, 1 }, [&](float u, float v) {
            const Vec3f middle = Vec3f::Lerp(root, tip, v) + Vec3f{ side * 0.008f * std::sin(K_Pi * v), 0, 0 };
            // A ring that narrows along the tooth. At the tip 0.04 of the thickness is left, so
            // the sheet doesn't shrink to a point.
            return middle + Vec3f{ Wave(u), 0, Swell(u) } * (thick * (1.04f - v));
        });
    }
    return teeth;
}

void AddBones(writer::Skeleton& skeleton, const Stalk& stalk)
{
    // The stem goes in before the lips that name it as their parent; they lean with it. Their
    // hinges lie at the lower end of the head, half its height below the middle.
    skeleton.Bones.push_back({ stalk.Name, "SOL", stalk.At(0) });
    for (const float side : BothSides)
        skeleton.Bones.push_back({ OnSide(side, stalk.Name.c_str()), stalk.Name, stalk.GetHead() - K_UpAxis * Stalk::Tall });
}

/// Radians: how far they lean in, and their lips close.
struct StalkPose {
    float Lean = 0, Bite = 0;
};

// The tracks run as long as the animation, so that must have its duration by now.
void MoveStalks(writer::Animation& animation, StalkPose (*pose)(float time, float number))
{
    constexpr float step = 0.05f;

    for (int i = 0; i < Stalk::Count; ++i) {
        const Stalk             stalk(i);
        writer::Animation::Bone stem{ .Name = stalk.Name };
        // In the order of BothSides, since the same index picks the bone and the direction in
        // which it turns. Swapped, the jaws would open where they should bite.
        writer::Animation::Bone lips[]{ { .Name = OnSide(1, stalk.Name.c_str()) }, { .Name = OnSide(-1, stalk.Name.c_str()) } };
        // Half a step more than the duration, so that rounding in the sum doesn't cost the last
        // key: one second gets 21 keys, from 0 to 1.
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
    // Before any clay is laid, as stalks, lips and teeth are bound to these bones by name.
    for (int i = 0; i < Stalk::Count; ++i)
        AddBones(figure.Skeleton, Stalk(i));

    Clay rosette(figure.Skeleton);
    rosette.Blend(0.006f).On("SOL").Tint(Lime * 0.75f).Ball(Build.Body, { 0.025f, 0.016f, 0.13f });
    for (const Vec3f& place : { Vec3f{ 0.05f, 0.004f, 0.12f }, { 0.05f, 0.004f, -0.12f } })
        for (const float side : BothSides) {
            rosette.Ball(OnSide(side, place), { 0.035f, 0.007f, 0.045f });
            rosette.Spot(OnSide(side, 1.4f * place), { 0.03f, 0.02f, 0.03f }, Flesh, 0.7f);
        }
    figure.Skin.Parts.push_back(FireLeaf(rosette, "ROSETTE"));
    for (int i = 0; i < Stalk::Count; ++i) {
        const Stalk stalk(i);
        figure.Skin.Parts.push_back(MakeStalk(figure.Skeleton, stalk));
        for (const float side : BothSides)
            figure.AddRigid(MakeTeeth(stalk, side), OnSide(side, stalk.Name.c_str()));
    }
    for (const float side : BothSides) {
        figure.Skin.Parts.push_back(MakeLeaf(figure.Skeleton, side));
        figure.AddRigid(MakeHairs(side), OnSide(side, "WING"));
    }
    return figure;
}

/// Now and then it twitches, so that nobody takes it for a mere flower.
BeastPose GapeAt(float phase)
{
    // In a round of 3 seconds it twitches at 2.1 and, more weakly, at 2.4. The first brings the
    // leaves to about 0.6, far from shut.
    return { .Wings = Open + 0.04f * Wave(2 * phase) + 0.45f * Bump(0.7f, 0.05f, phase) + 0.25f * Bump(0.8f, 0.05f, phase) };
}

constexpr float Gulp = 0.5f;  ///< seconds after it has snapped

BeastPose SnapAt(float time)
{
    // Closed within 0.08 seconds, and open again at 2.8, where the animation ends. The struggle is
    // multiplied by the same share, so it rests while the leaves are open.
    const float shut = Ease(0, 0.08f, time) - Ease(2.2f, 2.8f, time);  // until it is dark
    return { .Body = { 0, 0, 0.12f * shut * Wave(4 * time) }, .Wings = Open + (Shut - Open) * shut };
}

/// They dart at him one after the other, push him down together, and go on chewing.
StalkPose LungeAt(float time, float number)
{
    // Each starts 0.05 seconds after the one before; the last has arrived at 0.4, just when the
    // common push begins, which is strongest at 0.65.
    const float start = 0.05f * number, held = Ease(start, start + 0.15f, time) - Ease(2.2f, 2.8f, time);
    // The stalks chew in turn, a sixth of a cycle apart, and a chew loosens the bite from 0.5 to
    // -0.1 and the lean from 0.26 to 0.16.
    const float chews = held * std::max(0.0f, Wave(2.5f * time + number / Stalk::Count));
    return { .Lean = held * (0.26f - 0.1f * chews) + 0.3f * Bump(Gulp + 0.15f, 0.25f, time), .Bite = 0.5f * held - 0.6f * chews };
}

StalkPose DroopAt(float time, float number)
{
    // They begin together but sink at different speeds: the first is down at 0.6 seconds, the last
    // at 0.85, within the one second of the animation.
    return { .Lean = -1.3f * Ease(0.1f, 0.6f + 0.05f * number, time) };
}

BeastPose WiltAt(float time)
{
    // The trembling dies away through 1 - time, which counts on an animation of one second. At its
    // end a fifth of the height is left.
    return { .Wings = Open + Shut * Bump(0.2f, 0.3f, time) + 0.2f * (1 - time) * Wave(8 * time), .Squash = 0.8f * Ease(0.4f, 1, time) };
}

}  // namespace

Beast MakeSundew()
{
    BeastMoves moves(Build);
    moves.Loop(Anim::Wait, 3, GapeAt);
    // The constructor has already copied the common idling to this number, so it has to be
    // overwritten as well.
    moves.Reuse(Anim::Wait, { Anim::Default });
    writer::Animation& snap = moves.Once(Anim::NearAttack, 2.8f, SnapAt);
    AddWarning(snap, "E_SUNDEW");
    AddKey(snap, SoundKey(Gulp, "E_SUNDEW_SOUND" + std::to_string(Sound::Cry)));
    // The stalks are added to the stored animation through the reference, before FinishBeast takes
    // its copy.
    MoveStalks(snap, LungeAt);
    MoveStalks(moves.Once(Anim::EnemyDeath, 1, WiltAt), DroopAt);

    Beast sundew              = FinishBeast(Model(), moves, 0.02f, 260, "TAPETTE;NO_PUNCH_IMPACT;BOMB_IMPACT 1;DEATH_FX FX_VANQUISHED");
    // Set on the finished beast, like the cry below, which replaces the one that MakeCries has
    // made from the pitch.
    sundew.Nature.CastsShadow = false;
    // Down he goes; and a little later it is content.
    sundew.Nature.Sounds[Sound::Cry] =
        Synth().Tone(0.1f, 420, 130, 0.8f).At(0.12f).Tone(0.14f, 300, 80, 0.8f).At(0.9f).Tone(0.35f, 95, 70, 0.6f, 0.8f).Once();
    return sundew;
}
