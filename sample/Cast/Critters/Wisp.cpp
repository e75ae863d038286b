#include "Cast/Critters/Wisp.h"

#include "Cast/Critters/Critter.h"
#include "Vocabulary/Anims.h"

Figure MakeWisp(const Vec3f& aloof)
{
    constexpr Vec3f blue{ 0.35f, 0.75f, 1 }, pale{ 0.85f, 1, 1 };

    const bool isCompanion = aloof.GetNorm() > 0;

    Critter wisp({ .Tail = { 0, 0.025f, 0 }, .Arm = { 0.03f, -0.005f, 0 }, .Radius = 0.11f + aloof.GetNorm() });
    Clay    flame = wisp.NewClay(), face = wisp.NewClay();
    flame.Tint(pale).Blend(0.015f).On("SPINE").Ball({}, { 0.036f, 0.034f, 0.034f });
    flame.Tint(blue).On("SPINE", "TAIL1").Limb({ 0, 0.02f, -0.002f }, 0.024f, { 0, 0.06f, -0.014f }, 0.009f);
    flame.Blend(0.004f).On("TAIL1").Limb({ 0, 0.06f, -0.014f }, 0.009f, { 0, 0.09f, -0.008f }, 0.003f);
    Critter::OnBothSides([&](auto at, const std::string& side) {
        flame.On(side + "ARM").Limb(at({ 0.032f, -0.005f, 0 }), 0.008f, at({ 0.055f, 0.004f, 0 }), 0.004f);
        face.Tint(blue * 0.15f).Blend(0).On("SPINE").Ball(at({ 0.013f, 0.006f, 0.031f }), { 0.0055f, 0.009f, 0.004f });
        face.Limb({ 0, -0.013f, 0.0325f }, 0.0022f, at({ 0.008f, -0.009f, 0.0325f }), 0.0018f);
        if (isCompanion) {  // looks at him, and at who plays
            face.Ball(at({ 0.013f, 0.006f, -0.031f }), { 0.0055f, 0.009f, 0.004f });
            face.Limb({ 0, -0.013f, -0.0325f }, 0.0022f, at({ 0.008f, -0.009f, -0.0325f }), 0.0018f);
        }
    });
    wisp.AddPart("FLAME", flame, 0.004f, isCompanion ? "PALE_FLAME" : "WISP_FLAME");
    wisp.AddPart("FACE", face, 0.002f);
    wisp.Loop(Anim::Default, 1.2f, [&](float phase) {
        return Critter::Stance{ .Shift = aloof + K_UpAxis * (0.004f * Wave(phase)),
                                .Tail  = { 0.2f * Wave(3 * phase), 0, 0.35f * Wave(2 * phase) },
                                .Wings = 0.4f * Wave(2 * phase + 0.2f) };
    });
    return wisp.Made;
}

void OfferCompanion(Bundle& kit)
{
    // It circles him so closely that it would drift through his tail and ears.
    kit.AddFigure("F_DORVAUX_RTC", MakeWisp({ 0, 0.05f, -0.11f }), { .CastsShadow = false });
    kit.Offer("F_DORVAUX_RTC");
}
