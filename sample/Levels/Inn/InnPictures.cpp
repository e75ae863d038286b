#include "Levels/Inn/InnParts.h"

#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Pieces/Ground.h"

namespace {

constexpr int Size = 256;

/// Stones of no order, so many along each side. The wider the rim, the rounder they look.
writer::Bitmap PaintPaving(int count, float rim, const Vec3f& tint)
{
    writer::Bitmap paving = PaintPicture(4 * Size, [=](float u, float v) {
        const auto [joint, value] = FindStone(u, v, count, count, 1);
        const float edge          = joint + 0.03f * (Noise(u, v, 10 * count, 10 * count, 17) - 0.5f) - 0.03f;
        const Vec3f face = StoneAt(u, v, value) * (0.5f + 0.5f * Smooth(-0.01f, rim, edge)), dirt = Vec3f{ 0.2f, 0.17f, 0.13f };
        const Vec3f color = Mix(dirt * (0.6f + 0.8f * Noise(u, v, 128, 128, 18)), face, Smooth(-0.006f, 0.01f, edge));
        return Vec3f{ color.x * tint.x, color.y * tint.y, color.z * tint.z };
    });
    SpeckleStone(paving, 6);
    return paving;
}

writer::Bitmap PaintTartan()
{
    const auto thread = [](float across) {
        const float out = std::abs(across - 0.5f);
        return out < 0.02f                ? Vec3f{ 0.85f, 0.7f, 0.3f }
             : out < 0.17f                ? Vec3f{ 0.1f, 0.22f, 0.17f }
             : out > 0.36f && out < 0.41f ? Vec3f{ 0.1f, 0.1f, 0.22f }
                                          : Vec3f{ 0.42f, 0.12f, 0.1f };
    };
    constexpr float weave = 2 * K_Pi * 64;  // one thread over, one under
    return PaintPicture(2 * Size, [=](float u, float v) {
        const float over = 0.5f + 0.35f * std::sin(u * weave) * std::sin(v * weave);
        return Mix(thread(u), thread(v), over) * (0.85f + 0.3f * Noise(u, v, 48, 48, 4));
    });
}

/// Thin clouds and stars, behind panes and gratings.
writer::Bitmap PaintNight()
{
    constexpr int   cells = 9;
    constexpr Vec3f deep{ 0.05f, 0.07f, 0.15f }, hazy{ 0.15f, 0.19f, 0.32f };

    return PaintPicture(2 * Size, [=](float u, float v) {
        // One star in each cell, a little off its middle.
        const int   column = static_cast<int>(u * cells), row = static_cast<int>(v * cells);
        const float x    = u * cells - static_cast<float>(column) - 0.2f - 0.6f * Random(column, row, 31),
                    y    = v * cells - static_cast<float>(row) - 0.2f - 0.6f * Random(column, row, 32);
        const float star = Random(column, row, 33) * (1 - Smooth(0.02f, 0.07f, std::hypot(x, y)));
        return Mix(Mix(deep, hazy, Smooth(0.35f, 0.75f, Cloud(u, v, 2, 30))), { 1, 1, 0.9f }, star);
    });
}

/// From the lamp at the left out into the night, where it spreads.
writer::Bitmap PaintRay()
{
    writer::Bitmap ray = PaintPicture(Size, [](float, float) { return Vec3f{ 1, 0.8f, 0.45f }; });
    for (int y = 0; y < ray.Height; ++y)
        for (int x = 0; x < ray.Width; ++x) {
            const float left = 1 - static_cast<float>(x + 1) / static_cast<float>(ray.Width);
            ray.At(x, y).w   = 0.4f * left * left / (1 + 4 * (1 - left));
        }
    ray.Kind = Transparency::Blended;
    return ray;
}

}  // namespace

void AddInnMaterials(Level& inn)
{
    AddPainted(inn, "FLAGSTONES", PaintPaving(4, 0.06f, { 0.84f, 0.9f, 1.0f }), {}, 3);
    AddPainted(inn, "COBBLES", PaintPaving(8, 0.25f, { 1, 1, 1 }), { .Color = { 1, 1, 1 } },
               5);  // tints dim it
    AddPainted(inn, "RUG", PaintTartan(), { .CollisionWord = SurfaceOf(FloorKind::Earth) });
    writer::AddMaterial(inn.File, "LAMP_GLASS",
                        { .Color = { 0.6f, 0.8f, 0.9f }, .Opacity = 0.1f, .CollisionWord = 0, .Flags = Cutout().Flags });
    writer::AddMaterial(inn.File, "CANDLELIGHT", { .Color = { 0.2f, 0.15f, 0.08f }, .SecondColor = { 1, 0.92f, 0.76f } });
    AddPainted(inn, "NIGHT_PANE", PaintNight(), { .Color = {}, .SecondColor = { 0.8f, 0.82f, 0.9f } });
    writer::Material ray = Shine({ 1, 0.9f, 0.75f });
    ray.EffectScalar     = 1;
    AddPainted(inn, "BEACON_RAY", PaintRay(), ray);
}
