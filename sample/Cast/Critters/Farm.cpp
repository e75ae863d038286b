// The collie and the sheep.

#include "Cast/Critters/Critter.h"

#include "Cast/Cries.h"
#include "Craft/Grip.h"
#include "Vocabulary/Anims.h"

namespace {

using Stance = Critter::Stance;

constexpr Vec3f Black{ 0.10f, 0.09f, 0.10f }, White{ 0.96f, 0.94f, 0.90f }, Wool{ 0.93f, 0.89f, 0.78f }, Red{ 0.80f, 0.14f, 0.10f };

constexpr float ShadowDetail = 0.03f;

// Tint, blend and bone hold until they are set again, so the order of the strokes matters: the
// white tip of the tail is still on TAIL1, and the paws take their white from the shanks.
void ModelCollieBody(Clay& clay)
{
    clay.Tint(Black).Blend(0.04f).On("SPINE").Limb({ 0, 0.30f, -0.16f }, 0.085f, { 0, 0.30f, 0.10f }, 0.105f);
    clay.Tint(White).Blend(0.02f).On("SPINE", "HEAD").Limb({ 0, 0.31f, 0.14f }, 0.098f, { 0, 0.42f, 0.22f }, 0.066f);
    clay.Tint(Red).Blend(0.003f).On("HEAD").Ring({ 0, 0.39f, 0.20f }, { 0, 1, 0.7f }, 0.074f, 0.014f);
    clay.Tint(Black).Blend(0.02f).On("TAIL1").Limb({ 0, 0.33f, -0.23f }, 0.028f, { 0, 0.36f, -0.37f }, 0.042f);
    clay.Tint(White).Limb({ 0, 0.37f, -0.39f }, 0.036f, { 0, 0.43f, -0.45f }, 0.016f);
    Critter::OnBothSides([&](auto at, const std::string& side) {
        for (const auto& [bone, z] : { std::pair{ side + "ARM", 0.11f }, { side + "UPLEG", -0.17f } }) {
            // Black reaches down to 0.102 and the white below it up to 0.136, so the two halves of
            // the leg overlap and leave no gap.
            clay.On(bone).Tint(Black).Blend(0.02f).Limb(at({ 0.06f, 0.27f, z }), 0.05f, at({ 0.065f, 0.13f, z - 0.015f }), 0.028f);
            clay.Tint(White).Blend(0.01f).Limb(at({ 0.065f, 0.11f, z - 0.015f }), 0.026f, at({ 0.065f, 0.03f, z }), 0.025f);
            clay.Ball(at({ 0.065f, 0.022f, z + 0.018f }), { 0.03f, 0.022f, 0.042f });
        }
    });
}

void ModelCollieHead(Clay& clay)
{
    clay.On("HEAD").Tint(Black).Blend(0.02f).Ball({ 0, 0.47f, 0.25f }, { 0.078f, 0.070f, 0.080f });
    clay.Tint(White).Limb({ 0, 0.455f, 0.30f }, 0.040f, { 0, 0.445f, 0.385f }, 0.027f);
    clay.Tint(Black).Blend(0.003f).Ball({ 0, 0.455f, 0.412f }, { 0.020f, 0.016f, 0.014f });
    // The ears keep the bone and the black of the nose. Each goes up to 0.58, then forward and
    // down to 0.56, which folds the tip.
    Critter::OnBothSides([&](auto at, const std::string&) {
        clay.Blend(0.012f).Limb(at({ 0.05f, 0.52f, 0.23f }), 0.026f, at({ 0.075f, 0.58f, 0.24f }), 0.014f);
        clay.Limb(at({ 0.075f, 0.58f, 0.24f }), 0.014f, at({ 0.088f, 0.56f, 0.275f }), 0.010f);
    });
    clay.Spot({ 0, 0.51f, 0.30f }, { 0.016f, 0.06f, 0.07f }, White);
    // Hardly blended, so that the jaw stays apart from the muzzle when it opens.
    clay.On("JawDown").Tint(White).Blend(0.002f).Limb({ 0, 0.412f, 0.28f }, 0.026f, { 0, 0.402f, 0.37f }, 0.015f);
}

/// And looks about, to one side and the other: it stares at nobody.
Stance PantAt(float phase)
{
    // Whole numbers of waves close the loop. In 6.4 seconds there are 16 pants of 0.4 each, and
    // the body heaves with the jaw.
    return { .Shift = { 0, 0.003f * Wave(16 * phase), 0 },
             .Head  = { 0, 0.9f * (Bump(0.25f, 0.2f, phase) - Bump(0.7f, 0.2f, phase)), 0 },
             .Tail  = { 0, 0.5f * Wave(8 * phase), 0 },
             .Jaw   = 0.25f + 0.08f * Wave(16 * phase) };
}

Stance TrotAt(float phase)
{
    return { .Shift  = { 0, -0.008f + 0.008f * Swell(2 * phase), 0 },
             .Head   = { 0.25f + 0.04f * Wave(2 * phase), 0, 0 },
             .Tail   = { 0.1f, 0.3f * Wave(phase), 0 },
             .Stride = 0.45f * Wave(phase) };
}

/// Down on its elbows, with its tail in the air.
Stance Crouching(float share, float jaw)
{
    // At 0 it stands, at 1 it is right down. The head turns back by as much as the body tips, and
    // so looks level; the hind legs hang from the spine and take back most of its tilt.
    return { .Shift = { 0, -0.045f * share, 0 },
             .Body  = { 0.35f * share, 0, 0 },
             .Head  = { -0.35f * share, 0, 0 },
             .Tail  = { 0.7f * share, 0, 0 },
             .Jaw   = jaw,
             .Fore  = -1.25f * share,
             .Hind  = -0.25f * share };
}

Stance SniffAt(float phase)
{
    const float down = Ease(0, 0.15f, phase) - Ease(0.85f, 1, phase);
    Stance      now  = Crouching(0.4f * down, 0);
    // Replaces the head of Crouching, whose turn back of up to 0.14 would keep the nose off the
    // ground.
    now.Head         = { down * (0.7f + 0.05f * Wave(8 * phase)), 0.6f * Wave(phase), 0 };
    return now;
}

Stance BarkAt(float phase)
{
    const float bark = Bump(0.3f, 0.3f, phase);
    // It barks upwards out of the crouch: at 0.3 the share is 0.75 and the jaw 0.7 open. From 0.6
    // on it is down again with its mouth shut, ready for the next round.
    return Crouching(1 - 0.25f * bark, 0.7f * bark);
}

Stance PounceAt(float phase)
{
    // Starts as deep as the bark does, but stays half up with its jaw open, so this doesn't close
    // as a loop.
    return Crouching(1 - 0.5f * Ease(0, 0.3f, phase), 0.8f * Ease(0, 0.25f, phase));
}

/// It shakes what it has in its mouth.
Stance WorryAt(float phase)
{
    return { .Head = { -0.1f, 0.25f * Wave(phase), 0 }, .Tail = { 0.5f, Wave(phase), 0 } };
}

Stance FlingAt(float phase)
{
    // The jaw is widest at once, so that it has let go before the head is highest at 0.3.
    return { .Head = { -0.7f * Bump(0.3f, 0.3f, phase), 0, 0 }, .Jaw = 0.7f * (1 - phase) };
}

Stance GrazeAt(float phase)
{
    // Of 7 seconds the head is down from 1.4 to 4.55, and up again at 5.6. The bleat at 5.8 comes
    // after that.
    const float down = Ease(0.05f, 0.2f, phase) - Ease(0.65f, 0.8f, phase);
    // The legs turn against the body by the same 0.12, and so stay upright. The tail wags in the
    // middle of the meal; the glance aside comes after it.
    return { .Body = { 0.12f * down, 0, 0 },
             .Head = { down * (1.0f + 0.06f * Wave(8 * phase)), 0.4f * Bump(0.9f, 0.1f, phase), 0 },
             .Tail = { 0, 0.5f * Wave(8 * phase) * Bump(0.5f, 0.15f, phase), 0 },
             .Fore = -0.12f * down,
             .Hind = -0.12f * down };
}

Stance AmbleAt(float phase)
{
    return { .Shift  = { 0, 0.005f * Swell(2 * phase), 0 },
             .Head   = { 0.3f + 0.06f * Wave(2 * phase), 0, 0 },
             .Stride = 0.45f * Wave(phase) };
}

/// In leaps, with all four feet off the ground.
Stance BoltAt(float phase)
{
    // The leap takes the first 0.8 of the cycle. Fore and hind legs swing in pairs, 0.4 of a cycle
    // apart, so there is no stride.
    return { .Shift = { 0, 0.07f * Bump(0.4f, 0.4f, phase), 0 },
             .Body  = { -0.3f * Wave(phase + 0.1f), 0, 0 },
             .Head  = { -0.4f, 0, 0 },
             .Tail  = { 0.8f, 0, 0 },
             .Jaw   = 0.6f,
             .Fore  = 0.7f * Swell(phase + 0.5f),
             .Hind  = 0.7f * Swell(phase + 0.1f) };
}

/// Somebody has run into it: down goes the head, and up again with a bleat and a shake.
Stance DuckAt(float phase)
{
    // The two overlap from 0.35 to 0.45, so it goes from low to high without a stop. Both are 0 at
    // the end, and the shaking is multiplied by the second, so it dies away with it.
    const float down = Ease(0, 0.12f, phase) - Ease(0.3f, 0.45f, phase), up = Bump(0.6f, 0.25f, phase);
    return { .Shift = { 0, 0.03f * up - 0.09f * down, 0 },
             .Body  = { 0.1f * down - 0.15f * up, 0, 0.12f * Wave(6 * phase) * up },
             .Head  = { 0.5f * down - 0.5f * up, 0.5f * Wave(6 * phase) * up, 0 },
             .Tail  = { 0.8f * up, 0.5f * Wave(8 * phase), 0 },
             .Jaw   = 0.8f * up };
}

}  // namespace

Figure MakeCollie()
{
    Critter dog({ .Spine  = { 0, 0.3f, -0.02f },
                  .Head   = { 0, 0.40f, 0.20f },
                  .Jaw    = { 0, 0.42f, 0.27f },
                  .Mouth  = { 0, 0.41f, 0.40f },
                  .Tail   = { 0, 0.33f, -0.22f },
                  .Arm    = { 0.06f, 0.28f, 0.11f },
                  .Leg    = { 0.06f, 0.28f, -0.17f },
                  .Radius = 0.5f });
    // Two clays, because the head is fired more finely than the body.
    Clay    body = dog.NewClay(), head = dog.NewClay();
    ModelCollieBody(body);
    ModelCollieHead(head);
    dog.AddPart("BODY", body, 0.014f);
    dog.AddPart("HEAD", head, 0.006f);
    dog.AddEyes({ 0.036f, 0.495f, 0.305f }, 0.016f);
    dog.AddCaster(body, ShadowDetail);
    dog.AddCaster(head, ShadowDetail);

    dog.Loop(Anim::Wait, 6.4f, PantAt);
    dog.Reuse(Anim::Wait, { Anim::Default, Anim::StaticWait });
    // At ColliePace one cycle covers 0.8 * 0.55 = 0.44 units. Change one without the other and the
    // feet slide.
    dog.Loop(Anim::Walk, 0.55f, TrotAt);
    dog.Reuse(Anim::Walk, { Anim::Run, Anim::TurnToPlusX, Anim::TurnToMinusX });
    // Reuse copies the animation with its cry, so the cry has to be there first. At 0.4 seconds
    // the nose has been down since 0.3.
    AddCry(dog.Once(Anim::StaticAction0, 2, SniffAt), Cry::Sniff, 0.4f);
    dog.Reuse(Anim::StaticAction0, { Anim::GuardLook0 });
    AddCry(dog.Loop(Anim::GuardReact0, 0.45f, BarkAt), Cry::Bark, 0.05f);
    dog.Reuse(Anim::GuardReact0, { Anim::SurpriseTurnPlusX, Anim::SurpriseTurnMinusX });
    AddCry(dog.Once(Anim::GuardCatch, 1.3f, PounceAt), Cry::Growl);
    SteadyGrip(AddCry(dog.Loop(Anim::Hold, 0.7f, WorryAt), Cry::Growl), dog.Made.Skeleton);
    AddCry(dog.Once(Anim::GuardRelease, 0.9f, FlingAt), Cry::Yelp);
    return dog.Made;
}

Figure MakeSheep()
{
    constexpr int   curls = 36;
    constexpr Vec3f middle{ 0, 0.27f, 0 }, fleece{ 0.13f, 0.115f, 0.19f };

    Critter sheep({ .Spine  = { 0, 0.16f, 0 },  // low, where it meets the hero
                    .Head   = { 0, 0.29f, 0.16f },
                    .Tail   = { 0, 0.30f, -0.21f },
                    .Arm    = { 0.07f, 0.2f, 0.11f },
                    .Leg    = { 0.07f, 0.2f, -0.11f },
                    .Radius = 0.42f });
    Clay    body = sheep.NewClay(), head = sheep.NewClay();
    body.Tint(Wool).Blend(0.008f).On("SPINE").Ball(middle, fleece);
    // Heights go in even steps from 0.97 to -0.97, so the curls spread evenly and none sits on a
    // pole. Their middles are sunk to 0.85 of the fleece: at the side 0.1105 + 0.055 = 0.1655,
    // which stands out 0.0355 beyond the 0.13 beneath.
    for (int i = 0; i < curls; ++i)
        body.Ball(middle + SeedOnEgg(i, 1 - 2 * (static_cast<float>(i) + 0.5f) / curls, fleece * 0.85f), { 0.055f, 0.055f, 0.055f });
    body.On("TAIL1").Ball({ 0, 0.27f, -0.24f }, { 0.03f, 0.05f, 0.03f });
    body.Spot({ 0.06f, 0.41f, -0.09f }, { 0.06f, 0.06f, 0.06f }, Red, 0.7f);  // the farmer's mark
    head.Tint(Black).Blend(0.012f).On("HEAD").Limb({ 0, 0.34f, 0.24f }, 0.055f, { 0, 0.30f, 0.32f }, 0.034f);
    Critter::OnBothSides([&](auto at, const std::string& side) {
        body.Tint(Black).On(side + "ARM").Limb(at({ 0.07f, 0.17f, 0.11f }), 0.024f, at({ 0.07f, 0.02f, 0.11f }), 0.02f);
        body.On(side + "UPLEG").Limb(at({ 0.07f, 0.17f, -0.11f }), 0.024f, at({ 0.07f, 0.02f, -0.11f }), 0.02f);
        head.Ball(at({ 0.08f, 0.355f, 0.225f }), { 0.04f, 0.014f, 0.02f });
    });
    head.Tint(Wool).Blend(0.004f).Ball({ 0, 0.39f, 0.23f }, { 0.046f, 0.03f, 0.046f });
    sheep.AddEyes({ 0.034f, 0.355f, 0.276f }, 0.014f);
    sheep.AddPart("BODY", body, 0.015f);
    sheep.AddPart("HEAD", head, 0.006f);
    sheep.AddCaster(body, ShadowDetail);
    sheep.AddCaster(head, ShadowDetail);
    AddCry(sheep.Loop(Anim::Default, 7, GrazeAt), Cry::Bleat, 5.8f);
    sheep.Reuse(Anim::Default, { Anim::Wait });
    // At 0.5 seconds the phase is 0.38, when the head is on its way up.
    AddCry(sheep.Once(Anim::GangAgitated0, 1.3f, DuckAt), Cry::Bleat, 0.5f);
    sheep.Loop(Anim::Walk, 0.32f, AmbleAt);
    sheep.Loop(Anim::Run, 0.45f, BoltAt);
    sheep.Reuse(Anim::Run, { Anim::Fall });
    return sheep.Made;
}
