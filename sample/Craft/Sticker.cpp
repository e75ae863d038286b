#include "Craft/Sticker.h"

namespace {

constexpr int   Size = 96;
constexpr float Half = Size / 2.0f;
constexpr float Edge = 3;  // pixels
constexpr Vec3f EdgeColor{ 0.16f, 0.1f, 0.07f };

Vec2f ToPixels(const Vec2f& place)
{
    return { Half + place.x * Half, Half - place.y * Half };
}

std::vector<Vec2f> ToPixels(std::vector<Vec2f> places)
{
    for (Vec2f& place : places)
        place = ToPixels(place);
    return places;
}

bool Encloses(const std::vector<Vec2f>& corners, const Vec2f& point)
{
    bool isInside = false;
    for (Vec2f from = corners.back(); const Vec2f& to : corners) {
        if ((from.y > point.y) != (to.y > point.y))
            isInside ^= point.x < std::lerp(from.x, to.x, (point.y - from.y) / (to.y - from.y));
        from = to;
    }
    return isInside;
}

}  // namespace

Sticker::Sticker() : Sheet(Size, Size, EdgeColor) {}

Sticker& Sticker::Ink(const Vec3f& color, bool edged)
{
    Color = color;
    Edged = edged;
    return *this;
}

Sticker& Sticker::Oval(const Vec2f& centre, const Vec2f& radii)
{
    return Fill([middle = ToPixels(centre), size = radii * Half](const Vec2f& point) {
        return (std::hypot((point.x - middle.x) / size.x, (point.y - middle.y) / size.y) - 1) * std::min(size.x, size.y);
    });
}

Sticker& Sticker::Stroke(const std::vector<Vec2f>& points, float halfWidth)
{
    return Fill(Easel::Line(ToPixels(points), halfWidth * Half));
}

Sticker& Sticker::Polygon(const std::vector<Vec2f>& corners)
{
    std::vector<Vec2f> round = ToPixels(corners);
    round.push_back(round.front());
    return Fill(
        [&, outline = Easel::Line(round, 0)](const Vec2f& point) { return Encloses(round, point) ? -outline(point) : outline(point); });
}

Sticker& Sticker::Fill(const Easel::Form& form)
{
    constexpr float shadeBelow = 0.8f;

    if (Edged)
        Sheet.Paint(Easel::Grown(form, Edge), Vec4f::FromVec3(EdgeColor));
    Sheet.Paint(form, Easel::Shading(0, Vec4f::FromVec3(Color), Size, Vec4f::FromVec3(Color * shadeBelow)));
    return *this;
}
