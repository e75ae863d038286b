#include "Craft/Pictures.h"

#include "Craft/Noise.h"

#include <algorithm>
#include <cmath>

namespace {

writer::Bitmap Paint(const std::function<Vec3f(float u, float v)>& color)
{
    return PaintPicture(256, color);
}

/// Place in a wall of staggered bricks: distance to the nearest joint (in bricks' heights), and the brick's own random value.
struct Brick {
    float Joint;
    float Value;
};

Brick FindBrick(float u, float v, int columns, int rows, float width, uint32_t seed)
{
    const float y   = v * static_cast<float>(rows);
    const int   row = static_cast<int>(y);
    float       x   = u * static_cast<float>(columns) + (row & 1 ? 0.5f : 0);
    if (x >= static_cast<float>(columns))
        x -= static_cast<float>(columns);
    const int   column = static_cast<int>(x);
    const float fx = x - static_cast<float>(column), fy = y - static_cast<float>(row);
    return { std::min(std::min(fx, 1 - fx) * width, std::min(fy, 1 - fy)), Random(column, row, seed) };
}

}  // namespace

writer::Bitmap PaintPicture(int size, const std::function<Vec3f(float u, float v)>& color)
{
    const auto     middleOf = [=](int pixel) { return (static_cast<float>(pixel) + 0.5f) / static_cast<float>(size); };
    writer::Bitmap picture(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const Vec3f rgb  = color(middleOf(x), middleOf(y));
            picture.At(x, y) = { rgb.x, rgb.y, rgb.z, 1 };
        }
    }
    return picture;
}

std::pair<float, float> FindStone(float u, float v, int columns, int rows, uint32_t seed)
{
    const float x = u * static_cast<float>(columns), y = v * static_cast<float>(rows);
    float       nearest = 9, second = 9, value = 0;
    for (int row = static_cast<int>(y) - 1; row <= static_cast<int>(y) + 1; ++row) {
        for (int column = static_cast<int>(x) - 1; column <= static_cast<int>(x) + 1; ++column) {
            const auto  roll = [&](uint32_t which) { return Random((column + columns) % columns, (row + rows) % rows, seed + which); };
            const float away =
                std::hypot(static_cast<float>(column) + 0.15f + 0.7f * roll(0) - x, static_cast<float>(row) + 0.15f + 0.7f * roll(1) - y);
            second = std::min(second, std::max(away, nearest));
            if (away < nearest)
                std::tie(nearest, value) = std::pair{ away, roll(2) };
        }
    }
    return { second - nearest, value };
}

writer::Bitmap PaintGrass()
{
    constexpr int   size = 512, blades = 30000;
    constexpr Vec3f deep{ 0.20f, 0.32f, 0.10f }, fresh{ 0.38f, 0.49f, 0.17f }, tip{ 0.56f, 0.62f, 0.27f };

    writer::Bitmap turf = PaintPicture(size, [&](float u, float v) { return Mix(deep, fresh, Cloud(u, v, 4, 1) * 1.3f - 0.2f); });
    for (int blade = 0; blade < blades; ++blade) {
        const float angle = 2 * K_Pi * Random(blade, 0, 7), pixels = 4 + 7 * Random(blade, 1, 7), light = Random(blade, 2, 7);
        for (float along = 0; along < pixels; ++along) {
            Vec4f& pixel = turf.At(static_cast<int>(size * (1 + Random(blade, 3, 7)) + along * std::cos(angle)) % size,
                                   static_cast<int>(size * (1 + Random(blade, 4, 7)) + along * std::sin(angle)) % size);
            pixel        = Vec4f::FromVec3(Mix(pixel.ToVec3(), light < 0.3f ? deep * 0.8f : tip, 0.45f * along / pixels));
        }
    }
    return turf;
}

/// Each of its own clay: most are red, some pale, a few burnt dark.
writer::Bitmap PaintBricks()
{
    constexpr Vec3f clays[]{ { 0.64f, 0.38f, 0.26f }, { 0.55f, 0.31f, 0.22f }, { 0.72f, 0.47f, 0.32f },
                             { 0.60f, 0.35f, 0.25f }, { 0.76f, 0.56f, 0.42f }, { 0.40f, 0.26f, 0.22f } };
    constexpr Vec3f mortar{ 0.60f, 0.56f, 0.48f };
    constexpr float joint = 0.08f, worn = 0.07f;  // in bricks' heights

    return PaintPicture(1024, [&](float u, float v) {
        const float coarse = Cloud(u, v, 16, 11), fine = Noise(u, v, 256, 256, 13);
        const float waver = worn * (Noise(u, v, 64, 64, 12) - 0.5f);  // no edge is straight
        const Brick brick = FindBrick(u, v, 8, 16, 2, 3);
        const auto  kind  = static_cast<size_t>(brick.Value * std::size(clays) * 0.999f);
        const float edge  = brick.Joint + waver - joint;
        const Vec3f face  = clays[kind] * (0.72f + 0.4f * coarse + 0.16f * fine) * (0.82f + 0.18f * Smooth(0, 0.12f, edge));
        const Vec3f sand  = mortar * (0.7f + 0.25f * coarse + 0.2f * fine) * (0.75f + 0.25f * Smooth(0, -joint, edge));
        return Mix(sand, face, Smooth(-0.015f, 0.015f, edge));
    });
}

writer::Bitmap PaintPlanks()
{
    return Paint([](float u, float v) {
        constexpr int planks = 4;
        const float   x      = u * planks;
        const int     plank  = static_cast<int>(x);
        const float   edge   = std::min(x - static_cast<float>(plank), 1 - x + static_cast<float>(plank));
        const float   fibre  = Noise(u, v, 64, 4, 20) * 0.6f + Noise(u, v, 128, 8, 21) * 0.4f;
        const Vec3f   wood   = Mix({ 0.42f, 0.28f, 0.16f }, { 0.66f, 0.48f, 0.30f }, fibre * 0.8f + Random(plank, 0, 5) * 0.3f);
        return wood * K_Clamp(edge * 14, 0.25f, 1);
    });
}

writer::Bitmap PaintTimber()
{
    return Paint([](float u, float v) {
        const float fibre = Noise(u, v, 64, 4, 20) * 0.5f + Noise(u, v, 128, 8, 21) * 0.3f + Noise(u, v, 12, 2, 22) * 0.5f;
        const float crack = Smooth(0.74f, 0.8f, Noise(u, v, 48, 3, 23));
        return Mix({ 0.42f, 0.28f, 0.16f }, { 0.66f, 0.48f, 0.30f }, fibre) * (1 - 0.45f * crack);
    });
}

writer::Bitmap PaintStone()
{
    return PaintPicture(512, [](float u, float v) {
        const Brick stone = FindBrick(u, v, 3, 4, 1.3f, 41);
        const float chips = 0.16f * Smooth(0.62f, 0.72f, Noise(u, v, 34, 26, 36)), sand = 0.3f * (Noise(u, v, 170, 170, 37) - 0.5f);
        const float grain = Cloud(u, v, 8, 31, 6) + sand - chips;
        const float joint = stone.Joint + 0.05f * (Noise(u, v, 40, 40, 38) - 0.5f);  // its edges are worn
        const Vec3f face  = Mix({ 0.45f, 0.44f, 0.42f }, { 0.66f, 0.64f, 0.58f }, stone.Value) * (0.65f + 0.6f * grain);
        return Mix(Vec3f{ 0.30f, 0.30f, 0.24f } * (0.8f + 0.4f * grain), face, (joint - 0.045f) * 30);
    });
}

writer::Bitmap PaintGrit()
{
    return PaintPicture(512, [](float u, float v) {
        const float beds   = Smooth(0, 0.1f, std::abs(Noise(u, v, 2, 9, 64) + 0.25f * Cloud(u, v, 8, 65) - 0.62f));
        const float lichen = Smooth(0.62f, 0.68f, Cloud(u, v, 9, 66));
        const float grains = 0.1f * Noise(u, v, 128, 128, 68) + 0.14f * (Noise(u, v, 256, 256, 69) - 0.5f);
        const float face   = (0.42f + 0.3f * Cloud(u, v, 5, 67, 6) + grains) * (0.75f + 0.25f * beds);
        return Vec3f{ 1, 1, 1 } * std::min(face + 0.14f * lichen, 1.0f);
    });
}

writer::Bitmap PaintFur()
{
    // Locks of short hair that hang down, one row over the next.
    return Paint([](float u, float v) {
        float light = 0.8f + 0.1f * Noise(u, v, 128, 48, 7);
        for (const auto& [across, down, seed] : { std::tuple{ 26, 9, 8u }, std::tuple{ 40, 14, 9u } }) {
            const float lock = Noise(u, 0, across, 1, seed), row = v * static_cast<float>(down) + 2 * lock;
            light += 0.1f * (row - std::floor(row)) * (0.5f + Noise(u, v, across, down, seed + 2));
        }
        return Vec3f{ 1, 1, 1 } * light;
    });
}

writer::Bitmap PaintLeaves()
{
    return Paint([](float u, float v) {
        const float leaf = Noise(u, v, 28, 28, 50) * 0.7f + Noise(u, v, 56, 56, 51) * 0.3f;
        return Mix({ 0.10f, 0.22f, 0.06f }, { 0.45f, 0.60f, 0.20f }, leaf * 1.4f - 0.25f);
    });
}

writer::Bitmap PaintTiles()
{
    return Paint([](float u, float v) {
        const Brick tile  = FindBrick(u, v, 8, 8, 1, 61);
        const float below = v * 8 - std::floor(v * 8);  // each row lies on the next one
        const Vec3f clay  = Mix({ 0.55f, 0.24f, 0.16f }, { 0.74f, 0.38f, 0.24f }, tile.Value * 0.7f + Cloud(u, v, 16, 62) * 0.4f);
        return clay * (0.55f + 0.5f * below) * K_Clamp(tile.Joint * 16, 0.5f, 1);
    });
}

writer::Bitmap PaintWater()
{
    return Paint([](float u, float v) { return Mix({ 0.10f, 0.26f, 0.30f }, { 0.22f, 0.44f, 0.46f }, Cloud(u, v, 4, 71)); });
}

writer::Bitmap PaintPlaster()
{
    return Paint([](float u, float v) { return Vec3f{ 0.86f, 0.79f, 0.66f } * (0.82f + 0.22f * Cloud(u, v, 4, 81, 6)); });
}

writer::Bitmap PaintMetal()
{
    return Paint([](float u, float v) {
        return Vec3f{ 0.42f, 0.44f, 0.46f } * (0.75f + 0.3f * Noise(u, v, 8, 128, 91) + 0.2f * Cloud(u, v, 4, 92));
    });
}

writer::Bitmap PaintDark()
{
    return Paint([](float u, float v) { return Vec3f{ 0.07f, 0.09f, 0.11f } * (0.8f + 0.4f * Cloud(u, v, 2, 95)); });
}

writer::Bitmap RaiseRelief(const writer::Bitmap& picture, float depth)
{
    const auto height = [&](int x, int y) {
        const Vec4f& pixel = picture.At((x + picture.Width) % picture.Width, (y + picture.Height) % picture.Height);
        return (pixel.x + pixel.y + pixel.z) / 3;
    };
    writer::Bitmap relief(picture.Width, picture.Height);
    for (int y = 0; y < picture.Height; ++y) {
        for (int x = 0; x < picture.Width; ++x) {
            const Vec3f normal =
                Vec3f{ (height(x - 1, y) - height(x + 1, y)) * depth, (height(x, y - 1) - height(x, y + 1)) * depth, 1 }.Normalize();
            relief.At(x, y) = { normal.x * 0.5f + 0.5f, normal.y * 0.5f + 0.5f, normal.z * 0.5f + 0.5f, 1 };
        }
    }
    return relief;
}
