/*
 * Paints the name into a picture and lays it as one flat sheet before an oak board. Picture and
 * board are tied only by the material's name, so the picture is painted just for the first sign of
 * a level.
 */
#include "Levels/Inn/InnSign.h"

#include "Craft/Easel.h"
#include "Craft/Scenery.h"
#include "Levels/Inn/Furniture.h"

namespace {

writer::Bitmap PaintSign()
{
    constexpr Vec4f gold{ 1, 0.8f, 0.35f, 1 };
    constexpr float room = 424;  // within the frame

    const Lettering name("The Knowe Inn");
    Easel           easel(512, 128);
    easel.Paint(Easel::Everything(), Vec4f{ 0.08f, 0.17f, 0.13f, 1 });
    easel.Paint(Easel::Outline(Easel::RoundBox({ 256, 64 }, { 244, 52 }, 14), 3), gold);
    // The size is scaled until the name fills the room: one 848 wide would get half of
    // CapitalHeight.
    easel.Paint(Easel::Words(name, { 256, 64 }, room / name.GetWidth() * Lettering::CapitalHeight, 1.3f), gold);
    easel.Picture.Kind = Transparency::None;
    return easel.Picture;
}

}  // namespace

Shape MakeInnSign(Level& level, bool glows)
{
    constexpr float half = 0.7f, height = 0.35f;

    if (level.IsFirst("INN_SIGN"))
        AddPainted(level, "INN_SIGN", PaintSign(),
                   { .Color       = Vec3f{ 1, 1, 1 } * (glows ? 0.5f : 0.34f),
                     .SecondColor = Vec3f{ 1, 1, 1 } * (glows ? 0.7f : 0.5f),
                     .Flags       = Cutout().Flags });
    return Oak()
        .Box({ -half - 0.03f, -0.03f, -0.03f }, { half + 0.03f, height + 0.03f, 0 })
        .Use("INN_SIGN")
        .Tint({}, 0)
        .Sheet(1, 1, { 1, 1 }, [](float u, float v) {
            // u runs from +x to -x, since it is read from -z. The sheet lies 0.005 before the
            // board, so that the two don't flicker.
            return Vec3f{ half * (1 - 2 * u), height * (1 - v), -0.035f };
        });
}
