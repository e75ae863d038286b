#include "Craft/Noise.h"
#include "Craft/Pictures.h"

#include <algorithm>
#include <cmath>

namespace {

Vec3f SkyColor(const Vec3f& way, const Vec3f& towardsSun, const Sky& sky = {})
{
    const float height = std::max(way.y, 0.0f);
    Vec3f       color  = Mix(sky.Horizon, sky.Zenith, std::pow(height, 0.55f) * 1.15f);

    // Clouds lie on a plane above; their far ends drown in haze.
    const float reach = 0.35f / (height + 0.12f);
    const float u = way.x * reach * 0.16f + 0.5f, v = way.z * reach * 0.16f + 0.5f;
    const auto  depthAt = [](float x, float y) { return Cloud(K_Clamp(x, 0, 0.999f), K_Clamp(y, 0, 0.999f), 24, 90, 6); };
    const float depth   = depthAt(u, v);
    const float cloud   = Smooth(0.49f, 0.62f, depth) * K_Clamp(height * 5, 0, 1);
    // Thinner towards the sun: lit. The rest has the colour of the sky in it.
    const float lit = K_Clamp(0.55f + 7 * (depth - depthAt(u + 0.012f * towardsSun.x, v + 0.012f * towardsSun.z)), 0, 1);
    color           = Mix(color, Mix(Mix(sky.Clouds, sky.Zenith, 0.42f), sky.Clouds, lit), cloud * 0.9f);

    const float sun = std::max(way.DotProduct(towardsSun), 0.0f);
    color += sky.Glow * (0.35f * std::pow(sun, 12.0f) + 2 * std::pow(sun, 900.0f));
    return way.y < 0 ? Mix(color, sky.Ground, -way.y * 6) : color;
}

}  // namespace

writer::Bitmap PaintSky(int face, const Vec3f& towardsSun, const Sky& sky)
{
    constexpr int   size       = 1024;
    constexpr Vec3f topLeft[]  = { { 1, -1, 1 }, { -1, 1, 1 }, { -1, 1, -1 }, { 1, 1, -1 }, { -1, 1, 1 }, { 1, 1, 1 } };
    constexpr Vec3f topRight[] = { { 1, -1, -1 }, { -1, 1, -1 }, { -1, 1, 1 }, { -1, 1, -1 }, { 1, 1, 1 }, { 1, 1, -1 } };
    constexpr Vec3f lowLeft[]  = { { -1, -1, 1 }, { 1, 1, 1 }, { -1, -1, -1 }, { 1, -1, -1 }, { -1, -1, 1 }, { 1, -1, 1 } };

    writer::Bitmap picture(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / size, v = (static_cast<float>(y) + 0.5f) / size;
            const Vec3f way   = topLeft[face] + (topRight[face] - topLeft[face]) * u + (lowLeft[face] - topLeft[face]) * v;
            const Vec3f color = SkyColor(Vec3f(way).Normalize(), towardsSun, sky);
            picture.At(x, y)  = { color.x, color.y, color.z, 1 };
        }
    }
    return picture;
}

writer::Bitmap PaintSurroundings(const Vec3f& towardsSun)
{
    constexpr int  size = 128;
    writer::Bitmap picture(size, size);
    for (int row = 0; row < size; ++row) {
        for (int column = 0; column < size; ++column) {
            const float x = (static_cast<float>(column) + 0.5f) / size * 2 - 1, y = (static_cast<float>(row) + 0.5f) / size * 2 - 1;
            const Vec3f way         = Vec3f{ x, y, -std::sqrt(std::max(0.0f, 1 - x * x - y * y)) }.Normalize();
            const Vec3f color       = y > 0 ? SkyColor(way, towardsSun) : Mix({ 0.62f, 0.64f, 0.50f }, { 0.16f, 0.22f, 0.08f }, -y * 2.5f);
            picture.At(column, row) = { color.x, color.y, color.z, 1 };
        }
    }
    return picture;
}
