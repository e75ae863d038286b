#include "Cast/Gander/Gander.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Rig.h"
#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"

namespace {

constexpr Vec3f White{ 0.97f, 0.96f, 0.92f }, Grey{ 0.62f, 0.6f, 0.58f }, Orange{ 0.98f, 0.5f, 0.08f }, Black{ 0.04f, 0.03f, 0.03f },
    Knob{ 0.75f, 0.3f, 0.05f };
constexpr Vec3f Trunk{ 0, 0.25f, 0 }, Breast{ 0, 0.3f, 0.13f }, Throat{ 0, 0.43f, 0.2f }, Head{ 0, 0.56f, 0.2f };
constexpr Vec3f Sideways{ 1, 0, 0 };

writer::Skeleton MakeSkeleton()
{
    writer::Skeleton skeleton;
    skeleton.Bones = { { "ROOT", "", {} },
                       { "TRUNK", "ROOT", Trunk },
                       { "BREAST", "TRUNK", Breast },
                       { "THROAT", "BREAST", Throat },
                       { "HEAD", "THROAT", Head },
                       { "JAW", "HEAD", Head + Vec3f{ 0, -0.02f, 0.04f } } };
    for (const float side : BothSides) {
        skeleton.Bones.push_back({ OnSide(side, "WING"), "TRUNK", OnSide(side, { 0.11f, 0.33f, 0.05f }) });
        skeleton.Bones.push_back({ OnSide(side, "LEG"), "TRUNK", OnSide(side, { 0.06f, 0.17f, 0 }) });
    }
    skeleton.Spheres = { { "BODY", "TRUNK", { 0, 0.3f, 0, 0.55f }, 0 } };
    return skeleton;
}

/// Flat, and a little on edge, so that each lies over the next one. From where it grows to its tip.
void AddQuill(Clay& clay, const Vec3f& root, const Vec3f& tip, float width, float onEdge)
{
    constexpr float thick = 0.011f;

    const Vec3f way = root - tip;
    clay.Ball(Vec3f::Lerp(root, tip, 0.5f), { width, thick, way.GetNorm() / 2 },
              Quat::FromTo(K_ForwardAxis, Vec3f(way).Normalize()) * Quat::SetAxisAngle(onEdge, K_ForwardAxis));
}

/// They lie on each other like tiles, from his breast to his tail, grey on his back and white below.
void ModelPlumage(Clay& clay)
{
    constexpr Vec3f body{ 0.14f, 0.13f, 0.2f }, feather{ 0.044f, 0.011f, 0.066f };
    constexpr float first = 0.09f, last = -0.15f, apart = 0.046f, beside = 0.4f, down = 2.2f, ruffled = 0.17f;

    clay.On("TRUNK").Blend(0.014f);
    float shift = 0;
    for (float z = first; z > last; z -= apart, shift = beside / 2 - shift) {
        const float girth = std::sqrt(1 - z * z / (body.z * body.z));
        for (float turn = shift - down; turn < down; turn += beside) {
            const Vec3f at{ girth * body.x * std::sin(turn), girth * body.y * std::cos(turn), z };
            const Vec3f out  = Vec3f{ at.x / (body.x * body.x), at.y / (body.y * body.y), at.z / (body.z * body.z) }.Normalize();
            const float grey = K_Clamp(std::cos(turn), 0, 1) * Smooth(first, 0, z);
            clay.Tint(Vec3f::Lerp(White, Grey, 0.55f * grey));
            clay.Ball(Trunk + at, feather, Quat::FromTo(K_UpAxis, Vec3f(out + K_ForwardAxis * ruffled).Normalize()));
        }
    }
    constexpr int half = 2;
    for (int quill = -half; quill <= half; ++quill) {
        const auto aside = static_cast<float>(quill);
        clay.Tint(Vec3f::Lerp(White, Grey, 0.25f * std::abs(aside)));
        AddQuill(clay, { 0.014f * aside, 0.33f, -0.13f }, { 0.045f * aside, 0.39f - 0.008f * aside * aside, -0.33f }, 0.03f, -0.2f * aside);
    }
}

void ModelSide(Clay& clay, float side)
{
    clay.Tint(White)
        .Blend(0.015f)
        .On(OnSide(side, "WING"))
        .Limb(OnSide(side, { 0.12f, 0.33f, 0.06f }), 0.032f, OnSide(side, { 0.32f, 0.35f, 0.07f }), 0.016f);
    // They lie on each other, the longest ones outside; and short ones over where they grow.
    constexpr int   quills = 12, coverts = 9;
    constexpr float onEdge = 0.3f;
    clay.Blend(0.004f);
    for (int quill = 0; quill < quills; ++quill) {
        const float fan = static_cast<float>(quill) / (quills - 1);
        const Vec3f root{ 0.12f + 0.2f * fan, 0.335f + 0.012f * fan, 0.06f },
            tip{ 0.13f + 0.41f * fan, 0.325f, -0.19f + 0.14f * fan * fan };
        clay.Tint(Vec3f::Lerp(White, Grey, fan * fan));
        AddQuill(clay, OnSide(side, root), OnSide(side, tip), 0.031f, side * onEdge);
    }
    for (int covert = 0; covert < coverts; ++covert) {
        const float fan = static_cast<float>(covert) / (coverts - 1);
        const Vec3f root{ 0.12f + 0.19f * fan, 0.35f + 0.012f * fan, 0.08f }, tip{ 0.13f + 0.26f * fan, 0.347f, -0.06f + 0.05f * fan };
        clay.Tint(White);
        AddQuill(clay, OnSide(side, root), OnSide(side, tip), 0.027f, side * onEdge);
    }
    clay.Blend(0.015f);
    clay.Tint(Orange).On(OnSide(side, "LEG")).Limb(OnSide(side, { 0.06f, 0.15f, 0 }), 0.018f, OnSide(side, { 0.07f, 0.02f, 0 }), 0.014f);
    for (const float toe : { -0.04f, 0.0f, 0.04f })
        clay.Blend(0.02f).Limb(OnSide(side, { 0.07f, 0.014f, 0 }), 0.014f, OnSide(side, { 0.075f + toe, 0.012f, 0.08f }), 0.012f);
}

Clay ModelBody(const writer::Skeleton& skeleton)
{
    Clay clay(skeleton);
    clay.Tint(White)
        .Blend(0.04f)
        .On("TRUNK")
        .Ball(Trunk, { 0.14f, 0.13f, 0.2f })
        .Limb({ 0, 0.27f, -0.12f }, 0.08f, { 0, 0.37f, -0.27f }, 0.018f);
    ModelPlumage(clay);
    clay.Tint(White).Blend(0.04f);
    clay.On("BREAST", "THROAT").Limb(Breast, 0.07f, Throat, 0.04f).Blend(0.01f).On("THROAT", "HEAD").Limb(Throat, 0.04f, Head, 0.036f);
    clay.Blend(0.02f).On("HEAD").Ball(Head + Vec3f{ 0, 0.005f, 0.01f }, { 0.052f, 0.052f, 0.062f });
    clay.Tint(Orange).Blend(0.006f).Limb(Head + Vec3f{ 0, 0.005f, 0.06f }, 0.028f, Head + Vec3f{ 0, -0.008f, 0.14f }, 0.014f);
    clay.Tint(Knob).Ball(Head + Vec3f{ 0, 0.03f, 0.066f }, { 0.018f, 0.017f, 0.02f });
    clay.Spot(Head + Vec3f{ 0, -0.006f, 0.153f }, { 0.02f, 0.012f, 0.012f }, Knob);
    for (const float side : BothSides)
        clay.Spot(Head + OnSide(side, { 0.018f, 0.008f, 0.1f }), { 0.006f, 0.005f, 0.01f }, Black, 0.8f);
    clay.Tint(Orange).On("JAW").Limb(Head + Vec3f{ 0, -0.035f, 0.055f }, 0.014f, Head + Vec3f{ 0, -0.042f, 0.125f }, 0.01f);
    return clay;
}

Clay ModelLimbs(const writer::Skeleton& skeleton)
{
    Clay clay(skeleton);
    for (const float side : BothSides)
        ModelSide(clay, side);
    return clay;
}

Shape MakeEyes(GanderMood mood)
{
    const float open = mood == GanderMood::Asleep ? 0.003f : 0.012f;
    Shape       eyes = Shape().Use("PAINT").At(Head);
    for (const float side : BothSides) {
        eyes.Tint(Orange, 1).Ball(OnSide(side, { 0.034f, 0.02f, 0.043f }), { 0.014f, open + 0.003f, 0.014f }, 10);
        eyes.Tint(White, 1).Ball(OnSide(side, { 0.0435f, 0.0255f, 0.0515f }), { 0.003f, open / 4, 0.003f }, 6);
        eyes.Tint(Black, 1).Ball(OnSide(side, { 0.037f, 0.02f, 0.0455f }), { 0.012f, open, 0.012f }, 10);
        if (mood == GanderMood::Furious)
            eyes.Beam(OnSide(side, { 0.016f, 0.032f, 0.062f }), OnSide(side, { 0.048f, 0.048f, 0.034f }), 0.004f);
    }
    return eyes;
}

/// He is on duty: a red collar with a brass bell.
Shape MakeCollar()
{
    constexpr Vec3f red{ 0.55f, 0.08f, 0.06f }, brass{ 0.95f, 0.7f, 0.25f };
    constexpr float girth = 0.043f, thick = 0.007f;
    constexpr int   links = 16;

    Shape      collar;
    const auto at = [](int link) { return Around(2 * K_Pi * static_cast<float>(link) / links, girth); };
    collar.Use("PAINT").Tint(red, 1).At(Throat + K_UpAxis * 0.035f);
    for (int link = 0; link < links; ++link)
        collar.Beam(at(link), at(link + 1), thick);
    return collar.Tint(brass, 1).Ball({ 0, -0.016f, girth + 0.012f }, { 0.016f, 0.016f, 0.016f }, 12);
}

/// How he holds himself. Angles are radians; those of the neck lead forwards and down.
struct Bearing {
    Vec3f Place;
    float Roll = 0, Lean = 0, Neck = 0, Bow = 0, Nod = 0, Gape = 0;
    float WingsUp = 0, WingsBack = 0, Stride = 0;
};

Bearing RunningAt(float phase)
{
    constexpr float reach = 0.52f;  // of the bill

    return { .Place     = { 0, 0.015f * Swell(4 * phase), -reach },
             .Roll      = 0.14f * Wave(2 * phase),
             .Lean      = 0.15f,
             .Neck      = 0.85f + 0.15f * Wave(phase),
             .Bow       = 0.2f,
             .Nod       = -1.1f,
             .Gape      = 0.35f + 0.3f * Wave(phase),
             .WingsUp   = 0.3f + 0.6f * Wave(2 * phase),
             .WingsBack = 0.15f * Swell(2 * phase),
             .Stride    = 0.8f * Wave(2 * phase) };
}

/// He pulls with all his might, and gets his breath back.
Bearing StuckAt(float phase)
{
    const float pull = Smooth(0.05f, 0.15f, phase) * Smooth(0.75f, 0.6f, phase);

    return { .Place     = { 0, 0.02f + 0.015f * pull * Wave(8 * phase), -0.22f - 0.03f * pull },
             .Roll      = 0.12f * pull * Wave(4 * phase),
             .Lean      = 0.25f + 0.06f * pull * Wave(8 * phase),  // any more, and his tail looks like a neck
             .Neck      = 0.5f,
             .Bow       = 0.3f,
             .Nod       = -0.6f,
             .WingsUp   = -0.2f + pull * (0.5f + 0.6f * Wave(8 * phase)),
             .WingsBack = 0.5f - 0.4f * pull,
             .Stride    = 0.9f * pull * Wave(6 * phase) };
}

/// Struck from behind, he tugs and flaps with all that he has.
Bearing StartledAt(float phase)
{
    const float fright = Smooth(0, 0.08f, phase) * Smooth(1, 0.6f, phase);

    Bearing now = StuckAt(0);
    now.Place += Vec3f{ 0.02f * Wave(9 * phase), 0.05f * Swell(6 * phase) * Swell(6 * phase), -0.05f } * fright;
    now.Roll += 0.35f * Wave(7 * phase) * fright;
    now.Lean += 0.12f * fright;
    now.WingsUp += (0.9f + 0.8f * Wave(9 * phase)) * fright;
    now.WingsBack -= 0.5f * fright;
    now.Stride = 1.2f * Wave(8 * phase) * fright;
    return now;
}

Bearing SleepingAt(float phase)
{
    return { .Place     = { 0, -0.125f + 0.005f * Wave(phase), 0 },
             .Neck      = -0.7f,
             .Bow       = 1.3f + 0.06f * Wave(phase),
             .Nod       = 0.2f,
             .WingsUp   = 1.1f,
             .WingsBack = 1.4f };
}

/// He lifts his head, gapes at whoever disturbs him, and sleeps on.
Bearing StirringAt(float phase)
{
    const float awake = Smooth(0, 0.2f, phase) * Smooth(1, 0.65f, phase);

    Bearing now = SleepingAt(0);
    now.Neck += 0.7f * awake;
    now.Bow -= 1.1f * awake;
    now.Nod += (0.25f * Wave(3 * phase) - 0.1f) * awake;
    now.Gape = 0.5f * awake;
    now.WingsUp += 0.25f * awake;
    return now;
}

Bearing WaddlingAt(float phase)
{
    return { .Place     = { 0.012f * Wave(phase), 0.012f * Swell(2 * phase), 0 },
             .Roll      = 0.13f * Wave(phase),
             .Neck      = 0.12f + 0.1f * Wave(2 * phase),
             .Bow       = 0.1f,
             .Nod       = -0.15f - 0.1f * Wave(2 * phase),
             .WingsUp   = 1.1f,
             .WingsBack = 1.4f,
             .Stride    = 0.5f * Wave(phase) };
}

/// He shifts from one foot to the other on his way down, and sinks into his feathers.
Bearing SittingDownAt(float phase)
{
    const float down = Smooth(0.12f, 0.45f, phase), moves = Smooth(0.08f, 0.16f, phase) * Smooth(0.55f, 0.4f, phase);

    return { .Place     = { 0, -0.125f * down, 0 },
             .Roll      = 0.12f * moves * Wave(7 * phase),
             .Neck      = 0.1f - 0.35f * down,
             .Bow       = 0.1f + 0.55f * down,
             .Nod       = -0.15f - 0.1f * down,
             .WingsUp   = 1.1f + 0.4f * moves * Wave(9 * phase),
             .WingsBack = 1.4f };
}

writer::Animation Record(float duration, Bearing (*bearingAt)(float phase))
{
    constexpr int samples = 48;

    return BoneKeys::Record(duration, samples, [&](BoneKeys& keys, float phase) {
        const Bearing now = bearingAt(phase);
        keys.Place("TRUNK", Trunk + now.Place);
        keys.Turn("TRUNK", Quat::SetAxisAngle(now.Roll, K_ForwardAxis) * Quat::SetAxisAngle(now.Lean, Sideways));
        for (const auto& [bone, angle] :
             { std::pair{ "BREAST", now.Neck }, { "THROAT", now.Bow }, { "HEAD", now.Nod }, { "JAW", now.Gape } })
            keys.Tilt(bone, { angle, 0, 0 });
        for (const float side : BothSides) {
            keys.Turn(OnSide(side, "WING"),
                      Quat::SetAxisAngle(side * now.WingsUp, K_ForwardAxis) * Quat::SetAxisAngle(side * now.WingsBack, K_UpAxis));
            keys.Tilt(OnSide(side, "LEG"), { side * now.Stride, 0, 0 });
        }
    });
}

}  // namespace

Figure MakeGander(GanderMood mood)
{
    static constexpr float fine = 0.013f, coarse = 0.02f;

    static const Figure body = [] {
        Figure     figure{ MakeSkeleton() };
        const Clay body = ModelBody(figure.Skeleton), limbs = ModelLimbs(figure.Skeleton);
        figure.Skin.Parts   = { Fire(body, "BODY", fine), Fire(limbs, "LIMBS", fine) };
        figure.Caster.Parts = { Fire(body, "BODY", coarse), Fire(limbs, "LIMBS", coarse) };
        return figure;
    }();

    Figure gander = body;
    gander.AddRigid(MakeEyes(mood), "HEAD");
    gander.AddRigid(MakeCollar(), "THROAT");
    switch (mood) {
    case GanderMood::Asleep: gander.Animations[0] = Record(3.5f, SleepingAt); break;
    case GanderMood::Furious: gander.Animations[0] = Record(0.8f, RunningAt); break;
    case GanderMood::Stuck: gander.Animations[0] = Record(2.4f, StuckAt); break;
    case GanderMood::Peaceful: gander.Animations[0] = Record(0.7f, WaddlingAt); break;
    }
    if (mood == GanderMood::Asleep)
        (gander.Animations[Anim::GangAgitated0] = Record(1.8f, StirringAt)).Loops = false;
    if (mood == GanderMood::Stuck)
        (gander.Animations[Anim::GangAgitated0] = Record(1.5f, StartledAt)).Loops = false;
    return gander;
}

writer::Animation MakeGanderSitDown(float seconds)
{
    return Record(seconds, SittingDownAt);
}

writer::Sound MakeHonk()
{
    return Synth().Tone(0.14f, 330, 470, 0.4f, 1).At(0.11f).Tone(0.26f, 520, 400, 0.5f, 1).Hiss(0.2f, 1500, 1100, 0.12f).Once();
}

writer::Sound MakeGanderHiss()
{
    return Synth().At(0.15f).Hiss(0.9f, 4200, 2600, 0.3f).At(0.2f).Whoosh(0.7f, 2500, 3500, 0.2f).Once();
}

writer::Sound MakeWingbeat()
{
    return Synth()
        .Whoosh(0.16f, 350, 900, 0.4f)
        .At(0.1f)
        .Tone(0.05f, 190, 90, 0.35f)
        .Hiss(0.04f, 1400, 700, 0.2f)
        .Bell(0.25f, 2350, 0.07f)
        .Once();
}
