/*
 * Sets up three particle effects: smoke, pollen across the yard and a small cloud of midges. Each
 * fills an emitter, gets its picture from AddSprite and is written to the file under its own name.
 * In all three the opacity starts and ends at 0, so that particles neither pop up nor vanish
 * suddenly.
 */
#include "Levels/Yard/YardParts.h"

#include "Craft/Pictures.h"
#include "Levels/Yard/YardPlan.h"
#include "Writer/Effects.h"

namespace {

using Emitter = writer::Particles::Emitter;

}  // namespace

// A value of 0.5 leaves the colour of a particle's picture as it is. Factors: width, spin, speed, opacity.

void AddYardParticles(Level& yard)
{
    Emitter smoke;
    smoke.MaterialAnim = yard.AddSprite("YARD_PUFF", PaintPuff());
    // Keep this above Rate * Lifetime, the number alive at once: 9 * 7 = 63 here, 14 * 11 = 154 of
    // 160 for the pollen and 5 * 7 = 35 of 40 for the midges.
    smoke.MaxParticles = 90;
    smoke.Rate         = 9;
    smoke.Speed        = 0.42f;
    smoke.Spin         = 0.5f;
    smoke.Lifetime     = 7;
    smoke.Width = smoke.Height = 0.24f;
    smoke.Gravity              = -0.012f;
    smoke.Form                 = { 0, 0.16f, 0, K_Pi };
    smoke.WobbleAmplitude      = 0.10f;
    smoke.WobblePeriod         = 5;
    smoke.WobbleVariation      = 60;
    smoke.Color                = { { 0, { 0.34f, 0.35f, 0.37f } } };
    // The first number is the share of the lifetime. A puff grows from 0.7 to 4.5 times its width,
    // from 0.17 to 1.08, while it slows down and thins out.
    smoke.Factors              = {
                     { 0, { 0.7f, 1, 1, 0 } }, { 0.06f, { 1, 1, 1, 0.55f } }, { 0.4f, { 2.4f, 0.6f, 0.8f, 0.34f } }, { 1, { 4.5f, 0.3f, 0.7f, 0 } }
    };
    writer::AddParticles(yard.File, "YARD_SMOKE", { .Emitters = { smoke } });

    const std::string spark = yard.AddSprite("YARD_SPARK", PaintSpark(), MaterialFlag::Additive);
    Emitter           pollen;
    pollen.MaterialAnim = spark;
    pollen.MaxParticles = 160;
    pollen.Rate         = 14;
    pollen.Speed        = 0.05f;
    pollen.Lifetime     = 11;
    pollen.Width = pollen.Height = 0.022f;
    pollen.From                  = writer::Particles::Shape::Rectangle;
    // Reaches to 0.5 short of HalfYard in x and z, so the pollen starts inside the walls.
    pollen.Form                  = { HalfYard - 0.5f, 0, HalfYard - 0.5f, 0 };
    pollen.WobbleAmplitude       = 0.25f;
    pollen.WobblePeriod          = 9;
    pollen.WobbleVariation       = 70;
    pollen.Color                 = { { 0, { 0.50f, 0.46f, 0.32f } } };
    pollen.Factors = { { 0, { 1, 1, 1, 0 } }, { 0.2f, { 1, 1, 1, 0.8f } }, { 0.8f, { 1, 1, 1, 0.8f } }, { 1, { 1, 1, 1, 0 } } };
    writer::AddParticles(yard.File, "YARD_POLLEN", { .Emitters = { pollen } });

    Emitter midges;
    // The same painted spark as for the pollen, but not additive: added light can only brighten,
    // and midges have to show dark.
    midges.MaterialAnim = yard.AddSprite("YARD_MIDGE", PaintSpark());
    midges.MaxParticles = 40;
    midges.Rate         = 5;
    midges.Speed        = 0.03f;
    midges.Lifetime     = 7;
    midges.Width = midges.Height = 0.007f;
    midges.From                  = writer::Particles::Shape::Disc;
    midges.Form                  = { 0.5f, 1, 0.5f, 0 };
    midges.WobbleAmplitude       = 0.12f;
    midges.WobblePeriod          = 1.3f;
    midges.WobbleVariation       = 60;
    midges.Color                 = { { 0, { 0.07f, 0.06f, 0.05f } } };
    midges.Factors               = { { 0, { 1, 1, 1, 0 } }, { 0.1f, { 1, 1, 1, 1 } }, { 0.9f, { 1, 1, 1, 1 } }, { 1, { 1, 1, 1, 0 } } };
    writer::AddParticles(yard.File, "YARD_MIDGES",
                         { .Emitters = { midges }, .NearFade = 0.3f });  // right before the eye they would be blots
}
