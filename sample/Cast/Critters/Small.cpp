// What comes in flocks. Each is seen many times over, and is made of few triangles.

#include "Cast/Critters/Critter.h"

#include "Cast/Cries.h"
#include "Craft/Noise.h"
#include "Vocabulary/Anims.h"

namespace {

using Stance = Critter::Stance;

constexpr Vec3f Black{ 0.08f, 0.07f, 0.07f }, White{ 0.97f, 0.96f, 0.92f }, Red{ 0.85f, 0.12f, 0.08f }, Gold{ 1, 0.76f, 0.12f };

/// Three on each side, from a body at that height. Neighbours go with different bones, so that they step in turn.
void AddInsectLegs(Clay& clay, float height, float reach, float thickness)
{
    Critter::OnBothSides([&](auto at, const std::string& side) {
        for (const float row : { -1.0f, 0.0f, 1.0f }) {
            // A place on the left; the mirror comes in where it is used. For the ant, with a reach
            // of 0.038 and a height of 0.028, the knee is 0.025 out and 0.034 high, above the hip,
            // and the foot is out at the full 0.038.
            const Vec3f knee{ 0.65f * reach, 1.2f * height, 0.5f * row * reach };
            // Stride turns the ARM of one side with the UPLEG of the other, so the outer legs of a
            // side step with the middle one across: three legs at a time. The hip lies on the
            // middle plane and needs no mirror.
            clay.On(side + (row == 0 ? "UPLEG" : "ARM")).Limb({ 0, height, 0.15f * row * reach }, thickness, at(knee), thickness);
            clay.Limb(at(knee), thickness, at({ reach, thickness, 0.8f * row * reach }), thickness);
        }
    });
}

Stance ScuttleAt(float phase)
{
    return { .Body = { 0, 0.06f * Wave(phase), 0 }, .Head = { 0, -0.12f * Wave(phase), 0 }, .Stride = 0.3f * Wave(phase) };
}

Stance FlapAt(float phase)
{
    // The wings beat about 1.5, clear of the body, the legs are laid back, and the head takes back
    // most of the body's tilt.
    return { .Shift = { 0, 0.008f * Swell(phase), 0 },
             .Body  = { 0.35f, 0, 0 },
             .Head  = { -0.3f, 0, 0 },
             .Hind  = 1,
             .Wings = 1.5f + 0.8f * Wave(phase) };
}

constexpr Vec3f Rust{ 0.50f, 0.24f, 0.11f };

// Answers a critter rather than a figure, so that callers can go on to give it animations. What
// dress adds goes into the body's clay before that is fired; without it the bird stays a grouse.
Critter ModelGrouse(const Vec3f& plumage = Rust, void (*dress)(Clay& clay, const Vec3f& plumage) = nullptr)
{
    Critter bird({ .Spine  = { 0, 0.06f, 0 },
                   .Head   = { 0, 0.08f, 0.025f },
                   .Tail   = { 0, 0.065f, -0.04f },
                   .Arm    = { 0.034f, 0.085f, 0 },
                   .Leg    = { 0.016f, 0.035f, 0 },
                   .Radius = 0.12f });
    // The folded wings reach in to 0.033, inside the body's 0.038. In one clay they would melt
    // into it.
    Clay    clay = bird.NewClay(), wings = bird.NewClay();
    clay.Tint(plumage).Blend(0.015f).On("SPINE").Ball({ 0, 0.06f, 0 }, { 0.038f, 0.036f, 0.052f });
    clay.On("HEAD").Limb({ 0, 0.08f, 0.028f }, 0.02f, { 0, 0.118f, 0.042f }, 0.019f);
    clay.Tint(Gold).Blend(0.002f).Limb({ 0, 0.116f, 0.06f }, 0.007f, { 0, 0.112f, 0.073f }, 0.003f);
    clay.Tint(Black).Blend(0.006f).On("TAIL1").Ball({ 0, 0.078f, -0.064f }, { 0.026f, 0.007f, 0.03f }, Quat::FromEuler({ 0.6f, 0, 0 }));
    Critter::OnBothSides([&](auto at, const std::string& side) {
        clay.Tint(Red).Blend(0.002f).On("HEAD").Ball(at({ 0.011f, 0.135f, 0.046f }), { 0.005f, 0.006f, 0.01f });
        clay.Tint(White).On(side + "UPLEG").Limb(at({ 0.016f, 0.03f, 0 }), 0.008f, at({ 0.016f, 0.005f, 0.006f }), 0.005f);
        wings.Tint(plumage * 0.6f).On(side + "ARM").Ball(at({ 0.04f, 0.055f, -0.008f }), { 0.007f, 0.038f, 0.036f });
        wings.Spot(at({ 0.04f, 0.022f, -0.008f }), { 0.02f, 0.014f, 0.04f }, White);
    });
    if (dress)
        dress(clay, plumage);
    // The eyes go in first: the plumage below is put on the last two parts, which have to be the
    // body and the wings.
    bird.AddEyes({ 0.013f, 0.123f, 0.052f }, 0.006f);
    bird.AddPart("BODY", clay, 0.005f);
    bird.AddPart("WINGS", wings, 0.006f);
    for (writer::Skin::Part* const feathered : { &bird.Made.Skin.Parts.end()[-2], &bird.Made.Skin.Parts.back() })
        Cover(*feathered, "PLUMAGE", 7);

    bird.Loop(Anim::Wait, 2.5f, [](float phase) {
        // Two pecks, from 0.12 to 0.28 and from 0.30 to 0.46, so the head comes up between them.
        // The legs turn against the body, which keeps the feet in place.
        const float peck = Bump(0.2f, 0.08f, phase) + Bump(0.38f, 0.08f, phase);
        return Stance{ .Body = { 0.5f * peck, 0, 0 }, .Head = { peck, 0.8f * Bump(0.75f, 0.2f, phase), 0 }, .Hind = -0.5f * peck };
    });
    bird.Reuse(Anim::Wait, { Anim::Default });
    return bird;
}

/// Of one that flies up in a flock.
Figure LetFly(Critter bird)
{
    bird.Loop(Anim::Walk, 0.2f, FlapAt);
    // Two beats of 0.15 seconds, quicker than the 0.2 of flight. It ends on a whole beat, where
    // the loop of flight begins.
    AddCry(bird.Once(Anim::TakeOff, 0.3f, [](float phase) { return FlapAt(2 * phase); }), Cry::Whirr);
    bird.Once(Anim::Alight, 0.4f, [](float phase) {
        // The wings start at 2 and sink to 0, as does the tilt, so it ends in the rest from which
        // pecking starts.
        return Stance{ .Body = { -0.4f * (1 - phase), 0, 0 }, .Wings = (1 - phase) * (2 + Wave(2 * phase)) };
    });
    return bird.Made;
}

/// Rounder than a grouse, with a comb, wattles, a golden neck, and a tail that stands up.
void DressAsHen(Clay& clay, const Vec3f& plumage)
{
    constexpr Vec3f hackle{ 0.86f, 0.55f, 0.2f };

    clay.Tint(plumage).Blend(0.015f).On("SPINE").Ball({ 0, 0.056f, 0.022f }, { 0.036f, 0.036f, 0.036f });
    clay.Spot({ 0, 0.098f, 0.035f }, { 0.035f, 0.022f, 0.035f }, Mix(plumage, hackle, 0.8f));
    clay.Tint(Red).Blend(0.003f).On("HEAD");
    for (const auto& [back, high] : { Vec2f{ 0.058f, 0.138f }, { 0.047f, 0.146f }, { 0.035f, 0.142f } })
        clay.Ball({ 0, high, back }, { 0.0055f, 0.011f, 0.0075f });
    clay.Ball({ 0, 0.1f, 0.063f }, { 0.007f, 0.012f, 0.006f });
    clay.Tint(plumage * 0.5f).Blend(0.008f).On("TAIL1");
    // One number both moves a feather aside and leans it: 0.35 puts it 0.0105 out, tilted by 0.35.
    for (const float fan : { -0.35f, 0.0f, 0.35f })
        clay.Ball({ 0.03f * fan, 0.098f, -0.062f }, { 0.007f, 0.034f, 0.019f }, Quat::FromEuler({ -0.55f, 0, fan }));
}

Critter ModelHen(const Vec3f& plumage = Rust)
{
    Critter hen = ModelGrouse(plumage, DressAsHen);
    hen.Loop(Anim::Walk, 0.5f, [](float phase) {
        return Stance{ .Shift  = { 0, 0.004f * Swell(2 * phase), 0 },
                       .Head   = { 0.25f * Wave(2 * phase), 0, 0 },
                       .Stride = 0.5f * Wave(phase) };
    });
    // In a hurry she flaps rather than steps: these are the beats of flight, a little slower.
    hen.Loop(Anim::Run, 0.25f, FlapAt);
    hen.Reuse(Anim::Run, { Anim::Fall });
    return hen;
}

}  // namespace

Figure MakeGrouse()
{
    return LetFly(ModelGrouse());
}

Figure MakeFlyingHen()
{
    // This goes past ModelHen, so its Walk is flight and it has no Run.
    return LetFly(ModelGrouse(Rust * 1.25f, DressAsHen));
}

Figure MakeHen()
{
    return ModelHen().Made;
}

Figure MakeAngryHen()
{
    constexpr float peck = 0.9f;

    Critter hen = ModelHen(White);
    hen.Once(Anim::Notice, 0.7f, [](float phase) {
        const float start = Bump(0.3f, 0.25f, phase);
        return Stance{ .Shift = { 0, 0.05f * start, 0 },
                       .Body  = { -0.4f * start, 0, 0 },
                       .Tail  = { 0.5f, 0, 0 },
                       .Wings = start * (1.5f + Wave(4 * phase)) };
    });
    hen.Once(Anim::NearAttack, peck, [](float phase) {  // she spreads her wings, and pecks
        // Worked out in seconds, as PeckFrom and PeckTo are, so that the lunge keeps to them: out
        // from 0.44 to 0.52, held until 0.62, back by 0.9.
        const float time = peck * phase, out = Ease(PeckFrom - 0.06f, PeckFrom + 0.02f, time), back = Ease(PeckTo, peck, time);
        // One gives way to the other: at 0.3 seconds threat is 1 and lunge 0, at 0.55 it is the
        // reverse. Both are 0 at the start and at the end.
        const float threat = Ease(0, 0.2f, time) - out, lunge = out - back;
        // The trembling of the wings is multiplied by the threat, and so stops when she strikes.
        return Stance{ .Shift = { 0, 0.01f * threat, 0.09f * lunge - 0.02f * threat },
                       .Body  = { 0.6f * lunge - 0.5f * threat, 0, 0 },
                       .Head  = { 0.7f * lunge - 0.3f * threat, 0, 0 },
                       .Tail  = { 0.5f * threat, 0, 0 },
                       .Wings = 1.6f * threat + 0.4f * threat * Wave(10 * time) + 0.5f * lunge };
    });
    hen.Loop(Anim::Taunt, 0.6f, [](float phase) {
        return Stance{ .Body  = { -0.3f, 0, 0 },
                       .Head  = { 0.2f * Wave(2 * phase), 0.4f * Wave(phase), 0 },
                       .Wings = 0.5f + 0.3f * Wave(2 * phase) };
    });
    hen.Once(Anim::ImpactEnemy, 0.5f, [](float phase) {
        const float jolt = Bump(0.25f, 0.25f, phase);
        return Stance{ .Shift = { 0, 0.05f * jolt, -0.05f * jolt },
                       .Body  = { -0.6f * jolt, 0, 0 },
                       .Wings = jolt * (1.5f + Wave(5 * phase)) };
    });
    hen.Reuse(Anim::ImpactEnemy, { Anim::EnemyDeath, Anim::Eject, Anim::EjectLand, Anim::Dazed });
    return hen.Made;
}

Figure MakeBee()
{
    Critter bee({ .Spine = { 0, 0.02f, 0 }, .Head = { 0, 0.02f, 0.02f }, .Arm = { 0.006f, 0.036f, 0.004f }, .Radius = 0.06f });
    Clay    clay = bee.NewClay();
    clay.Tint(Gold).Blend(0.003f).On("SPINE").Ball({ 0, 0.02f, -0.004f }, { 0.02f, 0.02f, 0.028f });
    // Much wider than the body's 0.02 and only 0.006 thick to each side, so each spot becomes a
    // band all round: from -0.004 to 0.008, and from -0.022 to -0.010.
    for (const float z : { 0.002f, -0.016f })
        clay.Spot({ 0, 0.02f, z }, { 0.06f, 0.06f, 0.006f }, Black);
    clay.Tint(Black).On("HEAD").Ball({ 0, 0.022f, 0.028f }, { 0.014f, 0.014f, 0.012f });
    bee.AddEyes({ 0.007f, 0.027f, 0.035f }, 0.006f);
    Clay wings = bee.NewClay();
    Critter::OnBothSides([&](auto at, const std::string& side) {
        wings.Tint({ 0.85f, 0.94f, 1 }).Blend(0).On(side + "ARM").Ball(at({ 0.026f, 0.04f, 0 }), { 0.02f, 0.004f, 0.011f });
    });
    bee.AddPart("BODY", clay, 0.004f);
    bee.AddPart("WINGS", wings, 0.004f);

    bee.Loop(Anim::Walk, 0.11f, [](float phase) { return Stance{ .Body = { -0.2f, 0, 0 }, .Wings = 0.6f + 0.6f * Wave(phase) }; });
    bee.Reuse(Anim::Walk, { Anim::Default });
    bee.Loop(Anim::React, 1.2f, [](float phase) { return Stance{ .Body = { 0.2f, 0.2f * Wave(phase), 0 }, .Wings = 0.9f }; });
    return bee.Made;
}

/// Its head is the upper shell, hinged at the back.
Figure MakeMussel()
{
    constexpr Vec3f shell{ 0.11f, 0.14f, 0.36f }, paleShell{ 0.3f, 0.38f, 0.62f }, flesh{ 1, 0.50f, 0.18f };

    Critter mussel({ .Spine = { 0, 0.02f, 0 }, .Head = { 0, 0.028f, -0.05f }, .Radius = 0.11f });
    Clay    lower = mussel.NewClay(), upper = mussel.NewClay();
    lower.Tint(shell).Blend(0.002f).On("SPINE").Ball({ 0, 0.016f, 0 }, { 0.042f, 0.016f, 0.062f });
    lower.Tint(flesh).Ball({ 0, 0.028f, 0.006f }, { 0.032f, 0.01f, 0.048f });
    upper.Tint(shell).Blend(0.002f).On("HEAD").Ball({ 0, 0.044f, 0 }, { 0.042f, 0.018f, 0.062f });
    // It has grown ring by ring, from its hinge on.
    constexpr float ring  = 0.013f;
    constexpr int   rings = 9;
    // From the largest to the smallest, as each spot paints over the one before and leaves it a
    // ring 0.013 wide. The other way round the last, 0.117 in reach, would cover all the others.
    for (int i = rings; i > 0; --i) {
        const float reach = ring * static_cast<float>(i);
        for (Clay* const half : { &lower, &upper })
            half->Spot({ 0, half == &upper ? 0.056f : 0.006f, -0.06f }, { reach, 0.03f, reach }, i % 2 ? shell : paleShell);
    }
    // The rings reach up to 0.036, into the flesh, so it has to be painted again after them.
    lower.Spot({ 0, 0.032f, 0.006f }, { 0.036f, 0.012f, 0.054f }, flesh);
    upper.Spot({ 0, 0.024f, 0.004f }, { 0.036f, 0.014f, 0.056f }, White);
    // Before the shells, so that those are the last two parts when they are covered.
    mussel.AddEyes({ 0.015f, 0.06f, 0.036f }, 0.01f);
    mussel.AddPart("LOWER", lower, 0.005f);
    mussel.AddPart("UPPER", upper, 0.004f);
    for (writer::Skin::Part* const half : { &mussel.Made.Skin.Parts.end()[-2], &mussel.Made.Skin.Parts.back() })
        Cover(*half, "HIDE", 12);

    mussel.Loop(Anim::Walk, 1, [](float phase) {
        return Stance{ .Body = { 0, 0, 0.1f * Wave(phase) }, .Head = { -0.04f + 0.04f * Swell(phase), 0, 0 } };
    });
    mussel.Reuse(Anim::Walk, { Anim::Default });
    mussel.Loop(Anim::React, 0.55f, [](float phase) {
        // It opens slowly, for 0.33 seconds, waits until 0.45 and is shut by 0.52.
        const float gape = Ease(0, 0.6f, phase) - Ease(0.82f, 0.95f, phase);
        return Stance{ .Shift = { 0, 0.015f * Bump(0.85f, 0.15f, phase), 0 },
                       .Body  = { -0.15f * gape, 0, 0 },
                       .Head  = { -0.9f * gape, 0, 0 } };
    });
    // Only after the loop is recorded, which would replace it. The clack at 0.5 seconds comes as
    // the halves meet.
    AddCry(mussel.Made.Animations[Anim::React], Cry::Clack, 0.5f);
    // It has bitten, and would like to again: as long as he stays it leaps and snaps.
    mussel.Loop(Anim::NearAttack, 0.5f, [](float phase) {
        const float gape = Bump(0.45f, 0.35f, phase);
        return Stance{ .Shift = { 0, 0.12f * Bump(0.5f, 0.45f, phase), 0 },
                       .Body  = { -0.5f * gape, 0, 0 },
                       .Head  = { -1.2f * gape, 0, 0 } };
    });
    // The second clack falls just where the shell has shut, at phase 0.8. The inner call answers
    // the animation, which lets the two be nested.
    AddCry(AddCry(mussel.Made.Animations[Anim::NearAttack], Cry::Clack, 0.1f), Cry::Clack, 0.4f);
    return mussel.Made;
}

Figure MakeAnt()
{
    constexpr Vec3f chitin{ 0.72f, 0.20f, 0.07f };
    constexpr float height = 0.028f;

    // The joints of the legs are far above the body. A foot hangs 0.076 below them, not 0.024 as
    // from a hip, and so swings three times as far for the same turn.
    Critter ant(
        { .Spine = { 0, height, 0 }, .Head = { 0, height, 0.018f }, .Arm = { 0, 0.08f, 0 }, .Leg = { 0, 0.08f, 0 }, .Radius = 0.09f });
    // The loads are parts of their own. They take up the same place on the back: the bacon, from
    // 0.048 to 0.064 in height, lies within the bread's 0.046 to 0.086.
    Clay clay = ant.NewClay(), bread = ant.NewClay(), bacon = ant.NewClay();
    clay.Tint(chitin).Blend(0.002f).On("SPINE").Ball({ 0, height, 0 }, { 0.011f, 0.011f, 0.017f });
    clay.Ball({ 0, 0.032f, -0.036f }, { 0.018f, 0.017f, 0.024f }).On("HEAD").Ball({ 0, 0.036f, 0.03f }, { 0.016f, 0.014f, 0.016f });
    Critter::OnBothSides([&](auto at, const std::string&) {
        // The feelers keep HEAD from the stroke above. AddInsectLegs sets its own bones but no
        // tint, so the legs take this black.
        clay.Tint(Black).Limb(at({ 0.006f, 0.048f, 0.032f }), 0.003f, at({ 0.018f, 0.064f, 0.05f }), 0.003f);
    });
    AddInsectLegs(clay, height, 0.038f, 0.0038f);
    ant.AddEyes({ 0.009f, 0.041f, 0.039f }, 0.006f);
    bread.Tint({ 0.92f, 0.76f, 0.45f }).On("SPINE").Ball({ 0, 0.066f, -0.012f }, { 0.028f, 0.02f, 0.026f });
    bacon.Tint({ 0.85f, 0.35f, 0.35f }).On("SPINE").Ball({ 0, 0.056f, -0.012f }, { 0.045f, 0.008f, 0.02f });
    bacon.Spot({ 0, 0.056f, -0.012f }, { 0.08f, 0.04f, 0.007f }, White);
    ant.AddPart("BODY", clay, 0.0042f);
    ant.AddPart("BREAD", bread, 0.01f);
    ant.AddPart("BACON", bacon, 0.006f);

    ant.Loop(Anim::Walk, 0.3f, ScuttleAt);
    ant.Reuse(Anim::Walk, { Anim::Default });
    return ant.Made;
}

Figure MakeTick()
{
    constexpr Vec3f bloated{ 0.46f, 0.36f, 0.55f };
    constexpr float height = 0.018f;

    // As with the ant, high joints lengthen the step.
    Critter tick(
        { .Spine = { 0, height, 0 }, .Head = { 0, height, 0.025f }, .Arm = { 0, 0.07f, 0 }, .Leg = { 0, 0.07f, 0 }, .Radius = 0.07f });
    Clay clay = tick.NewClay();
    clay.Tint(bloated).Blend(0.002f).On("SPINE").Ball({ 0, 0.028f, -0.006f }, { 0.029f, 0.022f, 0.033f });
    clay.Spot({ 0, 0.048f, 0.004f }, { 0.014f, 0.012f, 0.018f }, White, 0.8f);
    clay.Tint(Black).On("HEAD").Limb({ 0, 0.022f, 0.028f }, 0.012f, { 0, 0.014f, 0.05f }, 0.003f);
    AddInsectLegs(clay, height, 0.05f, 0.0045f);
    tick.AddEyes({ 0.008f, 0.031f, 0.034f }, 0.0065f, Red);
    tick.AddPart("BODY", clay, 0.005f);

    tick.Loop(Anim::Walk, 0.22f, ScuttleAt);
    tick.Reuse(Anim::Walk, { Anim::Default, Anim::React });
    return tick.Made;
}
