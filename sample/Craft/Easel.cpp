/*
 * Turns distance functions into smooth coats of paint on a bitmap. The form builders wrap one
 * function in another and copy what they are given, so a form outlives its arguments and nothing
 * is worked out until Paint asks for a pixel. Paint makes cover out of the distance, asks the ink
 * for a colour and lays it over what is there, so later calls hide earlier ones.
 */
#include "Craft/Easel.h"

#include "Craft/Noise.h"

#include <algorithm>

namespace {

float Length(const Vec2f& way)
{
    return std::sqrt(way.x * way.x + way.y * way.y);
}

}  // namespace

Easel::Easel(int width, int height, const Vec3f& ground) : Picture(width, height)
{
    std::ranges::fill(Picture.Pixels, Vec4f{ ground.x, ground.y, ground.z, 0 });
    Picture.Kind          = Transparency::Blended;
    Picture.SmallerLevels = 2;
}

Easel& Easel::Paint(const Form& form, const Ink& ink, float softness)
{
    for (int y = 0; y < Picture.Height; ++y) {
        for (int x = 0; x < Picture.Width; ++x) {
            const Vec2f place{ static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f };
            // Negated, the distance grows inwards. The edge takes 0.75 pixels times the softness
            // on either side of the outline: with softness 4 it runs from 3 pixels outside to 3
            // inside.
            const float cover = Smooth(-0.75f, 0.75f, -form(place) / softness);
            if (cover <= 0)
                continue;
            const Vec4f coat  = ink(place);
            Vec4f&      pixel = Picture.At(x, y);
            const float over = coat.w * cover, opacity = over + pixel.w * (1 - over);
            // Colours aren't multiplied by their opacity, so the coat's share is over / opacity.
            // At half cover a solid coat on a clear pixel gets 0.5 / 0.5 = 1, and no ground shows
            // through; on an opaque pixel it gets 0.5 / 1. The mix touches w as well, which is why
            // that is set afterwards.
            pixel   = Vec4f::Lerp(pixel, coat, over * K_InverseOrZero(opacity));
            pixel.w = opacity;
        }
    }
    return *this;
}

Easel& Easel::Paint(const Form& form, const Vec4f& color, float softness)
{
    return Paint(
        form, [color](const Vec2f&) { return color; }, softness);
}

Easel::Form Easel::Everything()
{
    return [](const Vec2f&) { return -1e6f; };
}

Easel::Form Easel::Disc(const Vec2f& centre, float radius)
{
    return [=](const Vec2f& place) { return Length(place - centre) - radius; };
}

Easel::Form Easel::RoundBox(const Vec2f& centre, const Vec2f& halfSize, float radius)
{
    return [=](const Vec2f& place) {
        // Measured from the box shrunk by the radius. With half size 10,6 and radius 2, a place 12
        // to the right of the centre has beyond 4,-4, which gives 4 + 0 - 2 = 2 outside; the
        // centre has -8,-4, which gives 0 - 4 - 2 = -6.
        const Vec2f beyond{ std::abs(place.x - centre.x) - halfSize.x + radius, std::abs(place.y - centre.y) - halfSize.y + radius };
        return Length(Vec2f::Max(beyond, {})) + std::min(std::max(beyond.x, beyond.y), 0.0f) - radius;
    };
}

Easel::Form Easel::Line(std::vector<Vec2f> points, float halfWidth)
{
    return [=](const Vec2f& place) {
        float nearest = Length(place - points.front());
        for (size_t i = 1; i < points.size(); ++i) {
            const Vec2f way = points[i] - points[i - 1], offset = place - points[i - 1];
            const float share = K_Clamp((offset.x * way.x + offset.y * way.y) / (way.x * way.x + way.y * way.y), 0, 1);
            nearest           = std::min(nearest, Length(offset - way * share));
        }
        return nearest - halfWidth;
    };
}

Easel::Form Easel::Words(const Lettering& words, const Vec2f& centre, float capitalHeight, float boldness)
{
    // Distances count up to here, in the letters' own units. At scale 0.5 that is 15 pixels, less
    // the pen, which bounds how wide a glow can fade out.
    constexpr float reach = 30;

    const float scale = capitalHeight / Lettering::CapitalHeight;
    return [=](const Vec2f& place) {
        const Vec2f point{ (place.x - centre.x) / scale + words.GetWidth() / 2,
                           (centre.y - place.y) / scale + Lettering::CapitalHeight / 2 };
        return (words.GetDistance(point, reach) - Lettering::Pen * boldness) * scale;
    };
}

Easel::Form Easel::Grown(Form form, float by)
{
    return [=](const Vec2f& place) { return form(place) - by; };
}

Easel::Form Easel::Moved(Form form, const Vec2f& by)
{
    return [=](const Vec2f& place) { return form(place - by); };
}

Easel::Form Easel::Outline(Form form, float halfWidth)
{
    return [=](const Vec2f& place) { return std::abs(form(place)) - halfWidth; };
}

Easel::Form Easel::Joined(Form a, Form b)
{
    return [=](const Vec2f& place) { return std::min(a(place), b(place)); };
}

Easel::Ink Easel::Shading(float top, const Vec4f& above, float bottom, const Vec4f& below)
{
    return [=](const Vec2f& place) { return Vec4f::Lerp(above, below, K_Clamp((place.y - top) / (bottom - top), 0, 1)); };
}
