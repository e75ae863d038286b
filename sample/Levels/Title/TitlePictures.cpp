/*
 * Paints still pictures in code and hands them back as bitmaps: two titles in the same lettering,
 * a moor at night, and a page made from a movie's picture. Shapes are functions of a place, and y
 * grows downwards. Each Paint goes over those before it, so the calls run from back to front. The
 * moor serves the thumbnail, and also stands in when the movie can't be opened.
 */
#include "Levels/Title/TitlePictures.h"

#include "Craft/Easel.h"
#include "Craft/Noise.h"
#include "platform/MovieFile.h"

#include <cstdio>

namespace {

constexpr Vec4f Ink{ 0.09f, 0.05f, 0.16f, 1 }, Flame{ 1, 0.78f, 0.35f, 1 };

Easel PaintMoor(int width, int height)
{
    const auto across = static_cast<float>(width), down = static_cast<float>(height);
    const auto ridge = [=](float level, float swell, uint32_t seed) {
        // Negative below the ridge, which is the side that gets painted. With noise of 0.5, a
        // level of 0.7 and 512 rows, the line lies at 358.4.
        return [=](const Vec2f& place) { return down * (level + swell * (Noise(place.x / across, 0, 4, 1, seed) - 0.5f)) - place.y; };
    };
    // At y = 0 the function gives the ridge's own height, so the beacon stands 0.05 of the picture
    // above it. Level, swell and seed must match the ridge painted below, or it floats or sinks.
    const Vec2f beacon{ 0.74f * across, ridge(0.7f, 0.2f, 5)({ 0.74f * across, 0 }) - 0.05f * down };

    Easel easel(width, height);
    easel.Paint(Easel::Everything(), Easel::Shading(0, { 0.04f, 0.04f, 0.14f, 1 }, 0.75f * down, { 0.33f, 0.22f, 0.42f, 1 }));
    easel.Paint(Easel::Disc(beacon, 0.03f * down), Vec4f{ 1, 0.6f, 0.2f, 0.6f }, 0.2f * down);
    // The post is a whole picture high, so its foot ends in the ground wherever the ridge runs.
    easel.Paint(Easel::Joined(ridge(0.7f, 0.2f, 5), Easel::Line({ beacon, beacon + Vec2f{ 0, down } }, 0.009f * down)),
                Vec4f{ 0.15f, 0.12f, 0.28f, 1 });
    easel.Paint(Easel::Disc(beacon, 0.011f * down), Flame, 2);
    easel.Paint(ridge(0.8f, 0.16f, 8), Vec4f{ 0.09f, 0.08f, 0.2f, 1 });
    easel.Paint(ridge(0.9f, 0.1f, 3), Vec4f{ 0.04f, 0.04f, 0.11f, 1 });
    easel.Picture.Kind          = Transparency::None;
    easel.Picture.SmallerLevels = 0;
    return easel;
}

void PaintBrass(Easel& easel, const Lettering& words, const Vec2f& centre, float height)
{
    const auto letters = Easel::Words(words, centre, height, 1.55f);

    // From back to front: shadow, dark outline, lower edge, face, gleam. The offsets are pixels
    // and don't grow with the letters' height.
    easel.Paint(Easel::Moved(Easel::Grown(letters, 9), { 0, 8 }), Vec4f{ 0.02f, 0.01f, 0.08f, 0.65f }, 16);
    easel.Paint(Easel::Moved(Easel::Grown(letters, 6), { 0, 3 }), Ink);
    easel.Paint(Easel::Moved(letters, { 0, 4 }), Vec4f{ 0.55f, 0.26f, 0.08f, 1 });
    easel.Paint(letters, Easel::Shading(centre.y - height / 2, { 1, 0.95f, 0.68f, 1 }, centre.y + height / 2, { 0.96f, 0.58f, 0.16f, 1 }));
    easel.Paint(Easel::Moved(Easel::Grown(letters, -9), { -2, -4 }), Vec4f{ 1, 1, 0.9f, 0.4f }, 4);
}

}  // namespace

writer::Bitmap PaintName()
{
    constexpr float height = 104, spacing = 3;
    constexpr Vec2f centre{ 512, 140 };
    constexpr float scale = height / Lettering::CapitalHeight;

    const Lettering name("Brındlemoor", spacing);
    // In the lettering's own units: up to the middle of the dotless letter. The spacing must be
    // the name's, or the wisp drifts off its stem.
    const float     toDot = Lettering("Br", spacing).GetWidth() + spacing + Lettering("ı").GetWidth() / 2;
    const Vec2f     wisp{ centre.x + (toDot - name.GetWidth() / 2) * scale, centre.y - 0.62f * height };

    Easel easel(1024, 256, Ink.ToVec3());
    PaintBrass(easel, name, centre, height);
    easel.Paint(Easel::Disc(wisp, 22), Vec4f{ 0.45f, 0.85f, 1, 0.65f }, 40);
    easel.Paint(Easel::Joined(Easel::Disc(wisp, 13), Easel::Line({ wisp, wisp + Vec2f{ 7, -17 }, wisp + Vec2f{ 3, -28 } }, 4)),
                Vec4f{ 0.9f, 1, 1, 1 }, 5);
    return easel.Picture;
}

writer::Bitmap PaintTheEnd()
{
    Easel easel(1024, 256, Ink.ToVec3());
    PaintBrass(easel, Lettering("The End", 4), { 512, 128 }, 116);
    return easel.Picture;
}

writer::Bitmap PaintLoadingPage(const std::string& view)
{
    std::string error;
    const auto  file = platform::MovieFile::Open(view, error);
    if (!file) {
        std::fprintf(stderr, "%s: %s\n", view.c_str(), error.c_str());
        return PaintMoor(1024, 512).Picture;
    }
    constexpr int          channels = 4;
    Easel                  easel(file->GetWidth(), file->GetHeight());
    std::vector<std::byte> pixels(easel.Picture.Pixels.size() * channels);
    file->Advance(0);
    file->CopyPicture(pixels.data(), file->GetWidth() * channels);
    for (size_t i = 0; i < easel.Picture.Pixels.size(); ++i) {
        // The rows have no padding, so pixel i begins at byte 4 * i. The fourth byte is ignored.
        const auto shade = [&](size_t channel) { return static_cast<float>(std::to_integer<int>(pixels[i * channels + channel])) / 255; };
        easel.Picture.Pixels[i] = Vec4f{ shade(0), shade(1), shade(2), 1 };
    }
    // The places are shares of the width, the radius is pixels: at 1000 wide the dots are 20 apart
    // and 8 across.
    for (const float x : { 0.92f, 0.94f, 0.96f })
        easel.Paint(Easel::Disc(Vec2f{ x * static_cast<float>(file->GetWidth()), 0.93f * static_cast<float>(file->GetHeight()) }, 4), Flame,
                    2);
    easel.Picture.Kind          = Transparency::None;
    easel.Picture.SmallerLevels = 0;
    return easel.Picture;
}

writer::Bitmap PaintThumbnail()
{
    return PaintMoor(256, 192).Paint(Easel::Words(Lettering("Brindlemoor"), { 128, 56 }, 26, 1.4f), Flame).Picture;
}
