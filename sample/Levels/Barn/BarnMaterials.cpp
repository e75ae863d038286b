#include "Levels/Barn/BarnParts.h"

#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"

namespace barn {
namespace {

constexpr int   Size = 1024;
constexpr Vec3f PaleStraw{ 0.92f, 0.79f, 0.44f }, DeepStraw{ 0.78f, 0.56f, 0.22f };

/// Lays stalks of that length and thickness in pixels over a picture, turned up to `scatter` radians away from its rows.
void Strew(writer::Bitmap& picture, int stalks, float length, float scatter, int thick = 5)
{
    const float middle = static_cast<float>(thick - 2) / 2;
    for (int stalk = 0; stalk < stalks; ++stalk) {
        const float angle = scatter * (2 * Random(stalk, 0, 7) - 1), pixels = length * (0.4f + Random(stalk, 1, 7));
        const Vec3f color = Mix(DeepStraw, PaleStraw, Random(stalk, 2, 7)) * (0.62f + 0.48f * Random(stalk, 5, 7));
        for (float along = 0; along < pixels; ++along) {
            const int   x    = static_cast<int>(Size * (1 + Random(stalk, 3, 7)) + along * std::cos(angle));
            const int   y    = static_cast<int>(Size * (1 + Random(stalk, 4, 7)) + along * std::sin(angle));
            const float part = Size * (1 + Random(stalk, 4, 7)) + along * std::sin(angle) - static_cast<float>(y);
            for (int below = 0; below < thick; ++below) {  // with soft edges
                const float out = static_cast<float>(below) - part - middle, shade = 0.85f - 0.225f * out / middle;
                Vec4f&      pixel = picture.At(x % Size, (y + below) % Size);
                pixel             = Vec4f::FromVec3(Mix(pixel.ToVec3(), color * shade, middle + 0.5f - std::abs(out)));
            }
        }
    }
}

/// Slabs of several quarries; in the place of many others there are cobbles.
writer::Bitmap PaintFlagstones()
{
    constexpr Vec3f hues[]{
        { 0.45f, 0.42f, 0.38f }, { 0.54f, 0.49f, 0.41f }, { 0.41f, 0.38f, 0.34f }, { 0.51f, 0.44f, 0.36f }, { 0.48f, 0.46f, 0.41f }
    };
    constexpr int   slabs = 9, cobbles = 20;
    constexpr float whole = 0.6f;  // of them

    writer::Bitmap floor = PaintPicture(Size, [&](float u, float v) {
        auto [joint, value] = FindStone(u, v, slabs, slabs, 3);
        if (value > whole) {
            const auto [between, own] = FindStone(u, v, cobbles, cobbles, 8);
            joint                     = std::min(joint, 0.7f * between);
            value                     = own;
        } else {
            value /= whole;
        }
        const float grain = 0.66f + 0.4f * Cloud(u, v, 16, 4) + 0.3f * Noise(u, v, 256, 256, 5);
        const Vec3f face  = hues[static_cast<size_t>(value * 0.99f * std::size(hues))] * grain;
        return Mix({ 0.25f, 0.20f, 0.13f }, face * (0.78f + 0.22f * Smooth(0.05f, 0.25f, joint)), Smooth(0.03f, 0.08f, joint));
    });
    SpeckleStone(floor, 6);
    Strew(floor, 170, 68, K_Pi);
    return floor;
}

writer::Bitmap PaintLimewash()
{
    writer::Bitmap wall = PaintPicture(Size, [](float u, float v) {
        const auto [joint, value] = FindStone(u, v, 7, 13, 11);
        const float grain         = 0.72f + 0.3f * Cloud(u, v, 32, 13) + 0.26f * Noise(u, v, 256, 256, 14);
        const Vec3f stone         = Mix({ 0.50f, 0.42f, 0.33f }, { 0.68f, 0.58f, 0.44f }, value);
        const Vec3f washed        = Mix(stone, { 0.92f, 0.90f, 0.82f }, 0.2f + 0.7f * Smooth(0.3f, 0.6f, Cloud(u, v, 3, 12)));
        return Mix({ 0.46f, 0.40f, 0.32f }, washed * (0.8f + 0.2f * Smooth(0.03f, 0.2f, joint)), Smooth(0.035f, 0.055f, joint)) * grain;
    });
    SpeckleStone(wall, 5);
    return wall;
}

/// The grain runs downwards.
Vec3f WoodAt(float u, float v, const Vec3f& dark, const Vec3f& pale, float shift)
{
    return Mix(dark, pale, 0.45f * Noise(u, v, 48, 3, 21) + 0.3f * Noise(u, v, 128, 6, 22) + 0.3f * shift);
}

writer::Bitmap PaintBoards(const Vec3f& dark, const Vec3f& pale)
{
    writer::Bitmap wood = PaintPicture(Size, [&](float u, float v) {
        constexpr int boards = 5;
        const int     board  = static_cast<int>(u * boards);
        const float   across = u * boards - static_cast<float>(board), along = std::fmod(v + Random(board, 1, 23), 1.0f);
        const float   gap  = std::min(std::min(across, 1 - across), boards * std::min(along, 1 - along));
        const float   nail = std::hypot(std::abs(across - 0.5f) - 0.28f, boards * std::abs(along - 0.5f) - 2.36f);
        return WoodAt(u, v, dark, pale, Random(board, 0, 23)) * (0.35f + 0.65f * Smooth(0.01f, 0.03f, std::min(gap, nail - 0.015f)));
    });
    Speckle(wood, 5000, { 1.5f, 35 }, 0.65f, 100);
    return wood;
}

writer::Bitmap PaintBeams(const Vec3f& dark, const Vec3f& pale)
{
    writer::Bitmap wood = PaintPicture(Size / 2, [&](float u, float v) { return WoodAt(u, v, dark, pale, Cloud(u, v, 4, 25)); });
    Speckle(wood, 1200, { 1.2f, 26 }, 0.65f, 100);
    Speckle(wood, 12, { 3, 110 }, 0.4f, 200);  // cracks
    return wood;
}

writer::Bitmap PaintStraw()
{
    writer::Bitmap straw = PaintPicture(Size, [](float, float) { return DeepStraw; });
    Strew(straw, 6000, 220, 0.3f);
    Strew(straw, 200, 180, 1.2f);
    return straw;
}

/// Pressed together: coarse stalks, with dark gaps between them.
writer::Bitmap PaintBale()
{
    writer::Bitmap bale = PaintPicture(Size, [](float u, float v) { return DeepStraw * (0.32f + 0.3f * Cloud(u, v, 6, 33)); });
    Strew(bale, 2300, 190, 0.35f, 9);
    Strew(bale, 260, 120, 1.3f, 8);
    return bale;
}

/// Grain upon grain, each with its furrow, in the shade of those above it.
writer::Bitmap PaintBarley()
{
    constexpr int   size = Size / 2, grains = 5000, reach = 24;
    constexpr float halfLength = 17, halfWidth = 6.5f, shade = 1.3f;

    writer::Bitmap heap = PaintPicture(size, [](float, float) { return DeepStraw * 0.6f; });
    for (int grain = 0; grain < grains; ++grain) {
        const float angle = 2 * K_Pi * Random(grain, 0, 31), plump = 0.85f + 0.3f * Random(grain, 1, 31);
        const Vec3f color = Mix(DeepStraw, PaleStraw, 0.25f + 0.6f * Random(grain, 2, 31));
        const int   x = static_cast<int>(size * Random(grain, 3, 31)), y = static_cast<int>(size * Random(grain, 4, 31));
        for (int down = -reach; down <= reach; ++down) {
            for (int right = -reach; right <= reach; ++right) {
                const auto  dx = static_cast<float>(right), dy = static_cast<float>(down);
                const float along  = (dx * std::cos(angle) + dy * std::sin(angle)) / halfLength;
                const float across = (dy * std::cos(angle) - dx * std::sin(angle)) / (halfWidth * plump);
                const float out    = std::hypot(std::pow(std::abs(along), 1.3f), across);
                if (out > shade)
                    continue;
                Vec4f&      pixel  = heap.At((x + right + size) % size, (y + down + size) % size);
                const Vec3f ground = pixel.ToVec3() * (0.75f + 0.25f * Smooth(1, shade, out));
                const float round  = 1 - 0.35f * out * out - 0.12f * Smooth(0.2f, 0, std::abs(across)) * Smooth(1, 0.6f, std::abs(along));
                pixel              = Vec4f::FromVec3(Mix(color * round, ground, Smooth(0.9f, 1.05f, out)));
            }
        }
    }
    return heap;
}

writer::Bitmap PaintSacking()
{
    return PaintPicture(Size / 4, [](float u, float v) {
        constexpr float threads = 32 * K_Pi;
        return Vec3f{ 0.74f, 0.62f, 0.42f } * (0.78f + 0.1f * std::sin(u * threads) * std::sin(v * threads) + 0.25f * Cloud(u, v, 8, 41));
    });
}

}  // namespace

void AddMaterials(Level& level)
{
    constexpr Vec3f bright{ 0.95f, 0.95f, 0.95f };  // a tint can only darken, and full sunlight is among the tints

    const std::tuple<Stuff, writer::Bitmap, float> rows[] = {
        { Flagstones, PaintFlagstones(), 2 },
        { Limewash, PaintLimewash(), 2.5f },
        { Boards, PaintBoards({ 0.36f, 0.28f, 0.20f }, { 0.64f, 0.54f, 0.40f }), 1.5f },
        { ThreshedBoards, PaintBoards({ 0.20f, 0.16f, 0.14f }, { 0.42f, 0.35f, 0.30f }), 1.5f },
        { Oak, PaintBeams({ 0.28f, 0.20f, 0.13f }, { 0.56f, 0.43f, 0.29f }), 2 },
        { Ash, PaintBeams({ 0.50f, 0.38f, 0.23f }, { 0.88f, 0.73f, 0.49f }), 1 },
        { Barley, PaintBarley(), 1.5f },
        { Sacking, PaintSacking(), 1 },
    };
    for (const auto& [stuff, picture, relief] : rows)
        AddPainted(level, stuff.Material, picture, { .Color = bright }, relief);
    // Light shines through it: also in the shade it isn't green.
    AddPainted(level, Straw.Material, PaintStraw(), { .Color = { 1.2f, 1.08f, 0.9f } }, 1);
    AddPainted(level, Baled.Material, PaintBale(), { .Color = { 1.8f, 1.62f, 1.2f } }, 2);
    writer::AddMaterial(level.File, Brick.Material, { .Color = bright, .Diffuse = "BRICKS_PICTURE", .NormalMap = "BRICKS_RELIEF" });
    writer::AddMaterial(level.File, Iron.Material, { .Color = bright, .Diffuse = "METAL_PICTURE" });
}

}  // namespace barn
