// What the hero stirs up, and the emitter of the level's sounds.

#include "Pieces/Kit.h"

#include "Craft/Pictures.h"
#include "Craft/Synth.h"
#include "Scene/Particles/Particles_K.h"
#include "Vocabulary/Sounds.h"
#include "Writer/Effects.h"

namespace {

using Emitter = writer::Particles::Emitter;

// A half leaves the colour of a picture as it is.
constexpr Vec4f Dust{ 0.46f, 0.42f, 0.34f, 0 };
constexpr Vec4f Soil{ 0.20f, 0.14f, 0.08f, 0 };
constexpr Vec4f Leaf{ 0.17f, 0.30f, 0.07f, 0 };
constexpr Vec4f Foam{ 0.42f, 0.47f, 0.50f, 0 };
constexpr Vec4f Smoke{ 0.17f, 0.17f, 0.18f, 0 };
constexpr Vec4f Gold{ 0.50f, 0.42f, 0.18f, 0 };
constexpr Vec4f Flame{ 0.50f, 0.22f, 0.05f, 0 };

// Radians from straight up.
constexpr float Upwards = 0.2f, Fanned = 0.7f, Sideways = 1.35f;

/// Particles of one look: how large they are, and how they fly.
struct Spray {
    Vec4f Color;
    float Size;
    float Speed;
    float Lifetime;
    float Tilt;
};

Emitter MakeEmitter(const std::string& picture, const Spray& spray)
{
    Emitter emitter;
    emitter.MaterialAnim = picture;
    emitter.Width = emitter.Height = spray.Size;
    emitter.Speed                  = spray.Speed;
    emitter.Lifetime               = spray.Lifetime;
    emitter.Form                   = { spray.Tilt, 0.2f, 0, K_Pi };
    emitter.Color                  = { { 0, spray.Color } };
    return emitter;
}

// Factors: width, spin, speed, opacity.

/// Swell, slow down and fade.
Emitter Clouds(const Spray& spray)
{
    Emitter clouds = MakeEmitter("FX_PUFF", spray);
    clouds.Spin    = 1.5f;
    clouds.Gravity = -0.08f;
    clouds.Factors = { { 0, { 0.6f, 1, 1, 0.6f } }, { 0.35f, { 1.4f, 1, 0.35f, 0.4f } }, { 1, { 2, 1, 0.05f, 0 } } };
    return clouds;
}

/// Are thrown, and fall.
Emitter Crumbs(const Spray& spray)
{
    Emitter crumbs = MakeEmitter("FX_CRUMB", spray);
    crumbs.Gravity = 3;
    crumbs.Factors = { { 0, { 1, 1, 1, 1 } }, { 0.7f, { 1, 1, 1, 1 } }, { 1, { 0.6f, 1, 1, 0 } } };
    return crumbs;
}

/// Shine, and shrink.
Emitter Sparks(const Spray& spray)
{
    Emitter sparks = MakeEmitter("FX_SPARK", spray);
    sparks.Factors = { { 0, { 1, 1, 1, 1 } }, { 0.5f, { 0.9f, 1, 0.5f, 0.9f } }, { 1, { 0.2f, 1, 0.2f, 0 } } };
    return sparks;
}

/// Lie flat, and widen to that size.
Emitter Rings(const Vec4f& color, float size, float lifetime)
{
    Emitter rings = MakeEmitter("FX_RING", { color, size, 0.01f, lifetime, 0 });
    rings.Factors = { { 0, { 0.2f, 1, 1, 0.8f } }, { 0.4f, { 0.7f, 1, 1, 0.5f } }, { 1, { 1, 1, 1, 0 } } };
    rings.Flags   = FlagSet(EmitterFlag::Horizontal).ToWord();
    return rings;
}

Emitter Emitting(Emitter emitter, int16_t rate, EmitterFlag how)
{
    FlagSet flags = FlagSet<EmitterFlag>::FromWord(emitter.Flags);
    flags.Clear(EmitterFlag::Loops);
    flags.Set({ how, EmitterFlag::StartsStopped });
    emitter.Flags = flags.ToWord();
    emitter.Rate  = rate;
    return emitter;
}

/// So many at once.
Emitter Burst(int16_t count, Emitter emitter)
{
    emitter.MaxParticles = static_cast<uint16_t>(2 * count);  // the last burst may still be in the air
    emitter.Duration     = 0.05f;
    return Emitting(std::move(emitter), count, EmitterFlag::Burst);
}

/// So many a second, for as long as the game asks for them.
Emitter Stream(int16_t rate, Emitter emitter)
{
    emitter.MaxParticles = static_cast<uint16_t>(rate * emitter.Lifetime + 2);
    emitter.Duration     = 0.2f;
    return Emitting(std::move(emitter), rate, EmitterFlag::Loops);
}

void AddSoundEmitter(Bundle& kit)
{
    const SoundSet sounds = {
        { Sound::Break, Synth().Hiss(0.25f, 2600, 700, 0.7f).Tone(0.1f, 190, 80).At(0.07f).Hiss(0.2f, 3400, 1200, 0.4f).Once() },
    };
    kit.AddProp("IT_SOUND", Shape().Use("SPRIGS").Ball({}, { 0.01f, 0.01f, 0.01f }, 4), { .Sounds = sounds, .CastsShadow = false });
    kit.Offer("IT_SOUND");
}

}  // namespace

void AddEffects(Bundle& kit)
{
    kit.AddSprite("FX_PUFF", PaintPuff());
    kit.AddSprite("FX_CRUMB", PaintSpark());
    kit.AddSprite("FX_SPARK", PaintSpark(), MaterialFlag::Additive);
    kit.AddSprite("FX_RING", PaintRing(), MaterialFlag::TwoSided);

    const std::pair<const char*, std::vector<Emitter>> effects[] = {
        //                                               colour size  speed life  tilt
        { "FX_Jump", { Burst(6, Clouds({ Dust, 0.045f, 0.30f, 0.40f, Sideways })) } },
        { "FX_DoubleJump", { Burst(10, Sparks({ Gold, 0.025f, 0.55f, 0.35f, 1.9f })), Burst(1, Rings(Foam, 0.3f, 0.3f)) } },
        { "FX_Land", { Burst(8, Clouds({ Dust, 0.045f, 0.45f, 0.40f, Sideways })) } },
        { "FX_LandDust", { Burst(14, Clouds({ Dust, 0.070f, 0.55f, 0.80f, Sideways })) } },
        { "FX_Dash", { Stream(30, Clouds({ Dust, 0.040f, 0.12f, 0.35f, Fanned })) } },
        { "FX_RunGrass", { Stream(14, Crumbs({ Leaf, 0.014f, 0.55f, 0.35f, Fanned })) } },
        { "FX_RunEarth", { Stream(12, Clouds({ Dust, 0.060f, 0.15f, 0.60f, Fanned })) } },
        { "FX_RunEarthMouse",
          { Stream(12, Clouds({ Dust, 0.030f, 0.10f, 0.45f, Fanned })), Stream(10, Crumbs({ Soil, 0.01f, 0.5f, 0.3f, Fanned })) } },
        { "FX_Slide", { Stream(40, Crumbs({ Foam, 0.016f, 0.70f, 0.40f, Fanned })) } },
        { "FX_Footprint", { Burst(3, Crumbs({ Foam, 0.008f, 0.35f, 0.22f, Fanned })) } },
        { "FX_Plonge", { Burst(28, Crumbs({ Foam, 0.022f, 1.10f, 0.65f, 0.35f })), Burst(1, Rings(Foam, 0.7f, 0.9f)) } },
        { "FX_PWATER01", { Stream(20, Crumbs({ Foam, 0.014f, 0.60f, 0.35f, Fanned })) } },
        { "FX_RWATER01", { Stream(3, Rings(Foam, 0.35f, 1)) } },
        { "FX_Impact", { Burst(12, Sparks({ Gold, 0.040f, 0.90f, 0.40f, Fanned })) } },
        { "FX_Burn",
          { Stream(40, Sparks({ Flame, 0.080f, 0.50f, 0.40f, Upwards })), Stream(8, Clouds({ Smoke, 0.06f, 0.6f, 0.9f, Upwards })) } },
        { "FX_Burn_Stop", { Burst(8, Clouds({ Smoke, 0.060f, 0.45f, 0.90f, Upwards })) } },
        { "FX_ONFIRE", { Burst(5, Sparks({ Flame, 0.035f, 0.20f, 0.45f, Upwards })) } },
        { "FX_Break_Hide",
          { Burst(16, Crumbs({ Soil, 0.025f, 0.90f, 0.55f, Fanned })), Burst(8, Clouds({ Dust, 0.08f, 0.4f, 0.6f, Sideways })) } },
    };
    for (const auto& [name, emitters] : effects) {
        writer::AddParticles(kit.File, name, { .Emitters = emitters });
        kit.Offer(name);
    }
    AddSoundEmitter(kit);
}
