/*
 * Paints the inn's pictures by formula and adds them to the level as named materials. Most
 * painters hand PaintPicture a rule that gives the colour at u and v. The portraits begin as a
 * Sticker put together from simple shapes, which PaintPortrait then lays over a coloured ground.
 * AddInnMaterials calls them all, and WriteInn runs it before it builds anything.
 */
#include "Levels/Inn/InnParts.h"

#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Sticker.h"
#include "Pieces/Ground.h"

namespace {

// The pictures are multiples of it: 1024 for paving, 512 for the tartan and the night, 256 for the
// ray.
constexpr int Size = 256;

/// Stones of no order, so many along each side. The wider the rim, the rounder they look.
writer::Bitmap PaintPaving(int count, float rim, const Vec3f& tint)
{
    writer::Bitmap paving = PaintPicture(4 * Size, [=](float u, float v) {
        const auto [joint, value] = FindStone(u, v, count, count, 1);
        // Noise shifts the distance to the joint a little, so that the stones get ragged edges
        // instead of straight ones.
        const float edge          = joint + 0.03f * (Noise(u, v, 10 * count, 10 * count, 17) - 0.5f) - 0.03f;
        // A stone has half its brightness at the joint and all of it once `rim` away, so COBBLES,
        // with 0.25, look domed and FLAGSTONES, with 0.06, flat.
        const Vec3f face = StoneAt(u, v, value) * (0.5f + 0.5f * Smooth(-0.01f, rim, edge)), dirt = Vec3f{ 0.2f, 0.17f, 0.13f };
        const Vec3f color = Mix(dirt * (0.6f + 0.8f * Noise(u, v, 128, 128, 18)), face, Smooth(-0.006f, 0.01f, edge));
        return Vec3f{ color.x * tint.x, color.y * tint.y, color.z * tint.z };
    });
    SpeckleStone(paving, 6);
    return paving;
}

writer::Bitmap PaintTartan()
{
    // The first match wins, so the order matters: the wide band below 0.17 only gets what the
    // narrow one below 0.02 has left. Measuring from the middle makes the pattern symmetrical.
    const auto thread = [](float across) {
        const float out = std::abs(across - 0.5f);
        return out < 0.02f                ? Vec3f{ 0.85f, 0.7f, 0.3f }
             : out < 0.17f                ? Vec3f{ 0.1f, 0.22f, 0.17f }
             : out > 0.36f && out < 0.41f ? Vec3f{ 0.1f, 0.1f, 0.22f }
                                          : Vec3f{ 0.42f, 0.12f, 0.1f };
    };
    // With 64 waves on 512 pixels, each takes 8 of them.
    constexpr float weave = 2 * K_Pi * 64;  // one thread over, one under
    return PaintPicture(2 * Size, [=](float u, float v) {
        // The product of the sines changes its sign every half wave in either direction, like a
        // chessboard, so `over` swings between 0.15 and 0.85 and neither thread ever hides the
        // other.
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
        // With Random between 0 and 1, a star's middle keeps at least 0.2 from the sides of its
        // cell. Its glow ends at 0.07, so it is never cut off, and no neighbouring cell has to be
        // looked at.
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
            // Counts from x + 1, so that it is exactly 0 in the last column and the ray ends
            // without a visible edge.
            const float left = 1 - static_cast<float>(x + 1) / static_cast<float>(ray.Width);
            // Falls off faster than a straight line: close to 0.4 at the lamp, but halfway only
            // 0.4 * 0.25 / 3 = 0.03.
            ray.At(x, y).w   = 0.4f * left * left / (1 + 4 * (1 - left));
        }
    ray.Kind = Transparency::Blended;
    return ray;
}

/// The gander, with a rosette from some show.
Sticker PrizeGander()
{
    constexpr Vec3f white{ 0.97f, 0.96f, 0.92f }, orange{ 0.95f, 0.55f, 0.12f }, red{ 0.75f, 0.12f, 0.1f }, soot{ 0.1f, 0.09f, 0.1f };

    Sticker gander;
    // The beak comes before the head, whose disc then covers its base.
    gander.Ink(orange).Polygon({ { 0.2f, 0.62f }, { 0.8f, 0.42f }, { 0.22f, 0.3f } });
    gander.Ink(white).Oval({ -0.1f, -0.95f }, { 0.75f, 0.6f }).Stroke({ { -0.05f, 0.4f }, { -0.25f, -0.1f }, { -0.2f, -0.6f } }, 0.2f);
    gander.Disc({ 0, 0.45f }, 0.34f).Ink(white, false).Stroke({ { -0.1f, 0.3f }, { -0.25f, -0.1f }, { -0.2f, -0.7f } }, 0.2f);
    gander.Ink(soot, false).Disc({ 0.1f, 0.5f }, 0.07f);
    gander.Ink(red).Stroke({ { 0.25f, -0.6f }, { 0.15f, -0.95f } }, 0.07f).Stroke({ { 0.3f, -0.6f }, { 0.42f, -0.95f } }, 0.07f);
    return gander.Disc({ 0.28f, -0.55f }, 0.19f).Ink({ 1, 0.8f, 0.3f }, false).Disc({ 0.28f, -0.55f }, 0.09f);
}

/// Of the landlords, each in his coat, and with a hat unless that is as dark as his head.
Sticker Ancestor(const Vec3f& coat, const Vec3f& hat, bool isBroad)
{
    constexpr Vec3f soot{ 0.12f, 0.11f, 0.12f }, ivory{ 0.95f, 0.92f, 0.85f };

    Sticker badger;
    badger.Ink(coat).Oval({ 0, -1 }, { 0.85f, 0.5f }).Ink(ivory).Oval({ 0, -0.05f }, { 0.52f, 0.55f });
    // Stripe and eye are drawn once for each side, mirrored by the sign of x.
    for (const float x : { -1.0f, 1.0f })
        badger.Ink(soot, false)
            .Stroke({ { 0.14f * x, -0.25f }, { 0.3f * x, 0.3f } }, 0.11f)
            .Ink(ivory, false)
            .Disc({ 0.21f * x, 0.02f }, 0.06f);
    badger.Ink(soot).Oval({ 0, -0.42f }, { 0.14f, 0.1f }).Ink(hat);
    return isBroad ? badger.Oval({ 0, 0.5f }, { 0.85f, 0.13f }).Oval({ 0, 0.66f }, { 0.42f, 0.24f })
                   : badger.Oval({ 0, 0.5f }, { 0.58f, 0.2f }).Oval({ 0.12f, 0.6f }, { 0.5f, 0.2f });
}

/// In oils that have darkened towards the frame.
writer::Bitmap PaintPortrait(const Sticker& sitter, const Vec3f& ground)
{
    const writer::Bitmap& figure = sitter.GetPicture();
    // As wide as the figure, so that the painting keeps its resolution.
    return PaintPicture(figure.Width, [&](float u, float v) {
        const Vec4f ink =
            figure.At(static_cast<int>(u * static_cast<float>(figure.Width)), static_cast<int>(v * static_cast<float>(figure.Height)));
        // Goes by the larger of the two distances from the middle, so the shade follows the square
        // frame: 1.1 in the middle, 0.65 along the whole edge.
        const float aged = 1.1f - 0.9f * std::max(std::abs(u - 0.5f), std::abs(v - 0.5f));
        // The figure's w decides how much of the ground it covers, and `aged` darkens both
        // together.
        return Mix(ground * (0.7f + 0.6f * Noise(u, v, 12, 12, 5)), ink.ToVec3(), ink.w) * aged;
    });
}

}  // namespace

void AddInnMaterials(Level& inn)
{
    const std::pair<Sticker, Vec3f> sitters[] = { { Ancestor({ 0.5f, 0.16f, 0.12f }, { 0.25f, 0.2f, 0.14f }, true), { 0.32f, 0.4f, 0.3f } },
                                                  { PrizeGander(), { 0.25f, 0.38f, 0.5f } },
                                                  { Ancestor({ 0.2f, 0.3f, 0.45f }, { 0.85f, 0.8f, 0.7f }, false),
                                                    { 0.5f, 0.34f, 0.2f } } };
    // Numbers start at 1 and follow the table, so another order there would hang other sitters
    // under the same names.
    for (int number = 0; const auto& [sitter, ground] : sitters)
        AddPainted(inn, "PORTRAIT" + std::to_string(++number), PaintPortrait(sitter, ground), { .Flags = Cutout().Flags });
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
