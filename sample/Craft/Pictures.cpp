/*
 * Paints the surfaces of the kit from formulas alone, so each run gives the same pictures. A
 * painter passes a function of u and v to PaintPicture, which asks it for the colour of each
 * pixel; the function builds that from Noise, Cloud and the patterns of bricks, stones or wood
 * found here. Some painters then draw spots or blades over the finished bitmap. Patterns and spots
 * wrap round at the edges, which is why the counts of rows, waves and threads are whole numbers.
 * RaiseRelief turns a finished picture into one of surface directions.
 */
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
    // Odd rows are shifted by half a brick, and what leaves at the right comes back as column 0.
    // The number of rows must be even, or two rows with the same shift would meet where the
    // picture repeats.
    float       x   = u * static_cast<float>(columns) + (row & 1 ? 0.5f : 0);
    if (x >= static_cast<float>(columns))
        x -= static_cast<float>(columns);
    const int   column = static_cast<int>(x);
    const float fx = x - static_cast<float>(column), fy = y - static_cast<float>(row);
    // Sideways distance is multiplied by the brick's width, so both are in heights. With 8
    // columns, 16 rows and width 2, the place 0.97, 0.1 is in row 1, column 0, at 0.26 and 0.6
    // within the brick: its joint is min(0.52, 0.4) = 0.4 away.
    return { std::min(std::min(fx, 1 - fx) * width, std::min(fy, 1 - fy)), Random(column, row, seed) };
}

/// Grain that runs down a board, and bends around its knots. The place on it is counted in its widths; it repeats after so many.
Vec3f WoodAt(float across, float along, int length, uint32_t seed)
{
    const int   square = static_cast<int>(along);
    // Each square of the board has one roll for its knot. A roll of 0.4 or less gives size 0,
    // which is no knot.
    const float size   = 0.09f * Smooth(0.4f, 1, Random(square, 2, seed));  // of its knot
    // The knot's middle lies between 0.3 and 0.7 across, and halfway along its square. Halving the
    // distance along makes it twice as long as it is wide.
    const float x = across - 0.3f - 0.4f * Random(square, 1, seed), y = (along - static_cast<float>(square) - 0.5f) * 0.5f;
    const float out  = std::hypot(x, y) + 0.001f;
    // Pulls the place towards the knot's middle, so that the grain spreads around it. At the rim
    // nearly all of the sideways distance is taken away, at twice that distance only a quarter.
    const float line = across - x * std::min(size * size / (out * out), 1.0f), down = along / static_cast<float>(length);
    // Many waves across and few along draw the noise out into fibres. The weights add up to 1.1,
    // and Mix clamps what is above 1.
    const float fibre = 0.35f * Noise(line, down, 9, length, seed) + 0.35f * Noise(line, down, 27, 2 * length, seed + 1)
                      + 0.4f * Noise(line, down, 60, 4 * length, seed + 2);
    const float knot = Smooth(1.1f, 0.7f, out / (size + 0.001f));
    return Mix({ 0.38f, 0.25f, 0.15f }, { 0.70f, 0.51f, 0.32f }, fibre) * (1 - 0.5f * knot);
}

}  // namespace

writer::Bitmap PaintPicture(int size, const std::function<Vec3f(float u, float v)>& color)
{
    // Pixels are sampled in their middles, so u and v stay above 0 and below 1. The patterns rely
    // on that: u times the number of columns never reaches a column that isn't there.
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
    // Each cell holds one point, kept 0.15 away from its sides. The nearest two are sought in the
    // cell and its eight neighbours; `roll` wraps the cell numbers, so stones continue over the
    // edge.
    for (int row = static_cast<int>(y) - 1; row <= static_cast<int>(y) + 1; ++row) {
        for (int column = static_cast<int>(x) - 1; column <= static_cast<int>(x) + 1; ++column) {
            const auto  roll = [&](uint32_t which) { return Random((column + columns) % columns, (row + rows) % rows, seed + which); };
            const float away =
                std::hypot(static_cast<float>(column) + 0.15f + 0.7f * roll(0) - x, static_cast<float>(row) + 0.15f + 0.7f * roll(1) - y);
            // Must come before `nearest` changes, as a new nearest point makes the old one second.
            // With 0.5 and 0.8 so far, a point at 0.3 leaves 0.3 and 0.5.
            second = std::min(second, std::max(away, nearest));
            if (away < nearest)
                std::tie(nearest, value) = std::pair{ away, roll(2) };
        }
    }
    // The difference is 0 where two stones are equally far, and grows towards the inside of a
    // stone.
    return { second - nearest, value };
}

void Speckle(writer::Bitmap& picture, int count, const Vec2f& radii, float light, uint32_t seed)
{
    for (int spot = 0; spot < count; ++spot) {
        // The product of two rolls makes small spots far more common than large ones; none is
        // below 0.3 of the radii.
        const float size = 0.3f + 0.7f * Random(spot, 0, seed) * Random(spot, 1, seed), x = Random(spot, 2, seed),
                    y     = Random(spot, 3, seed);
        // Each spot goes at least 0.4 of the way to `light`: for 0.7 the factors run from 0.88 to
        // 0.7.
        const float width = size * radii.x, height = size * radii.y, own = std::lerp(1.0f, light, 0.4f + 0.6f * Random(spot, 4, seed));
        const int   right = static_cast<int>(width) + 1, down = static_cast<int>(height) + 1;
        for (int dy = -down; dy <= down; ++dy)
            for (int dx = -right; dx <= right; ++dx) {
                const float out   = std::hypot(static_cast<float>(dx) / width, static_cast<float>(dy) / height);
                // Half covered on the rim and fading over about a pixel, so that small spots have
                // no jagged edges.
                const float cover = K_Clamp((1 - out) * std::min(width, height) + 0.5f, 0, 1);
                Vec4f&      pixel =
                    picture.At((static_cast<int>(x * static_cast<float>(picture.Width)) + dx + picture.Width) % picture.Width,
                               (static_cast<int>(y * static_cast<float>(picture.Height)) + dy + picture.Height) % picture.Height);
                // The multiplication below changes all four parts, so the opacity is kept and put
                // back.
                const float opacity = pixel.w;
                pixel *= std::lerp(1.0f, own, cover);
                pixel.w = opacity;
            }
    }
}

void SpeckleStone(writer::Bitmap& picture, float largest)
{
    // One for each 256 pixels: a picture of 1024 by 1024 gets 3072 dark spots and 4096 smaller
    // light ones.
    const int count = picture.Width * picture.Height / 256;
    Speckle(picture, 3 * count / 4, { largest, 0.7f * largest }, 0.7f, 100);
    Speckle(picture, count, { 0.45f * largest, 0.45f * largest }, 1.25f, 200);
}

Vec3f StoneAt(float u, float v, float value)
{
    constexpr Vec3f hues[]{ { 0.64f, 0.60f, 0.52f }, { 0.51f, 0.51f, 0.51f }, { 0.60f, 0.59f, 0.55f },
                            { 0.52f, 0.47f, 0.42f }, { 0.68f, 0.66f, 0.60f }, { 0.57f, 0.59f, 0.59f } };
    constexpr Vec3f lichen{ 0.65f, 0.64f, 0.50f };

    // The factor 0.99 keeps a value of 1 inside the table: 5.94 becomes index 5, the last.
    const Vec3f face = hues[static_cast<size_t>(value * 0.99f * std::size(hues))];
    // The narrow step from 0.6 to 0.63 gives the lichen clear outlines, and it covers the stone by
    // 35 percent at most.
    return Mix(face, lichen, 0.35f * Smooth(0.6f, 0.63f, Cloud(u, v, 16, 71)))
         * (0.58f + 0.42f * Cloud(u, v, 12, 31) + 0.16f * Noise(u, v, 300, 300, 37));
}

void GrowBlades(writer::Bitmap& turf, int blades, float length, const Vec3f& root, const Vec3f& tip, uint32_t seed)
{
    constexpr float halfWidth = 1.6f;

    const auto size = static_cast<float>(turf.Width);
    for (int blade = 0; blade < blades; ++blade) {
        const auto  roll  = [&](int which) { return Random(blade, which * blades, seed); };
        // The bend is an angle for each pixel of the way. Divided by the length, it turns a blade
        // of full length by 0.8 radians at most, whichever way.
        const float angle = 2 * K_Pi * roll(0), bend = 1.6f * (roll(1) - 0.5f) / length, pixels = length * (0.4f + 0.6f * roll(2));
        const Vec3f color = Mix(root, tip, 0.3f + 0.7f * roll(3)) * (0.8f + 0.4f * roll(4));
        // Starts one whole picture further on, so that a blade growing left or up doesn't reach
        // negative numbers, for which the remainder below would fail. Blades must therefore be
        // shorter than the picture.
        Vec2f       at{ size * (1 + roll(5)), size * (1 + roll(6)) };
        for (float along = 0; along < pixels; ++along) {
            const float share = along / pixels, width = halfWidth * (1.1f - share);
            // Dark at the root, and in its full colour from the middle of the blade on.
            const Vec3f own = Mix(root * 0.7f, color, 0.25f + 1.5f * share);
            for (int y = -1; y <= 2; ++y)
                for (int x = -1; x <= 2; ++x) {
                    const int   column = static_cast<int>(at.x) + x, row = static_cast<int>(at.y) + y;
                    const float out   = std::hypot(static_cast<float>(column) - at.x, static_cast<float>(row) - at.y);
                    Vec4f&      pixel = turf.At(column % turf.Width, row % turf.Height);
                    // Mix clamps the share, so pixels too far from the blade stay as they are.
                    // Later blades cover earlier ones.
                    pixel             = Vec4f::FromVec3(Mix(pixel.ToVec3(), own, width + 0.3f - out));
                }
            at += Vec2f{ std::cos(angle + bend * along), std::sin(angle + bend * along) };
        }
    }
}

writer::Bitmap PaintGrass()
{
    constexpr Vec3f deep{ 0.18f, 0.31f, 0.095f }, fresh{ 0.36f, 0.50f, 0.165f }, tip{ 0.58f, 0.68f, 0.27f };

    // Stretches the cloud's range, as its middle values are the most common; Mix clamps what falls
    // outside.
    writer::Bitmap turf = PaintPicture(1024, [&](float u, float v) { return Mix(deep, fresh, Cloud(u, v, 4, 1) * 1.3f - 0.2f); });
    GrowBlades(turf, 32000, 34, deep, tip, 7);
    return turf;
}

/// Each of its own clay: most are red, some pale, a few burnt dark.
writer::Bitmap PaintBricks()
{
    constexpr Vec3f clays[]{ { 0.64f, 0.38f, 0.26f }, { 0.55f, 0.31f, 0.22f }, { 0.72f, 0.47f, 0.32f },
                             { 0.60f, 0.35f, 0.25f }, { 0.76f, 0.56f, 0.42f }, { 0.40f, 0.26f, 0.22f } };
    constexpr Vec3f mortar{ 0.60f, 0.56f, 0.48f };
    constexpr float joint = 0.08f, worn = 0.07f;  // in bricks' heights

    writer::Bitmap wall = PaintPicture(1024, [&](float u, float v) {
        const float coarse = Cloud(u, v, 16, 11), fine = Noise(u, v, 256, 256, 13);
        const float waver = worn * (Noise(u, v, 64, 64, 12) - 0.5f);  // no edge is straight
        const Brick brick = FindBrick(u, v, 8, 16, 2, 3);
        const auto  kind  = static_cast<size_t>(brick.Value * std::size(clays) * 0.999f);
        // Negative in the mortar, positive on the brick. The waver of up to 0.035 lets the joint's
        // half width vary between 0.045 and 0.115.
        const float edge  = brick.Joint + waver - joint;
        const Vec3f face  = clays[kind] * (0.72f + 0.4f * coarse + 0.16f * fine) * (0.82f + 0.18f * Smooth(0, 0.12f, edge));
        // Mortar is darkest beside the brick and reaches full light in the middle of the joint,
        // which makes it look hollow.
        const Vec3f sand  = mortar * (0.7f + 0.25f * coarse + 0.2f * fine) * (0.75f + 0.25f * Smooth(0, -joint, edge));
        return Mix(sand, face, Smooth(-0.015f, 0.015f, edge));
    });
    SpeckleStone(wall, 4);
    return wall;
}

writer::Bitmap PaintPlanks()
{
    writer::Bitmap wood = PaintPicture(512, [](float u, float v) {
        constexpr int planks = 4;
        const float   x      = u * planks;
        const int     plank  = static_cast<int>(x);
        const float   across = x - static_cast<float>(plank), edge = std::min(across, 1 - across);
        // Each board has its own seed, so the two sides of a gap don't waver alike.
        const float   worn  = edge + 0.025f * (Noise(u, v, 1, 24, 25 + static_cast<uint32_t>(plank)) - 0.5f);
        // The gap keeps a fifth of the light. The second step darkens the board a little towards
        // its rounded edge.
        const float   shade = 0.2f + 0.8f * Smooth(0.022f, 0.04f, worn) * (0.86f + 0.14f * Smooth(0.04f, 0.12f, worn));
        // A board is a quarter of the picture wide, so the picture is 4 of its widths long, and
        // the grain repeats after that many.
        return WoodAt(across, v * planks, planks, 20 + static_cast<uint32_t>(plank)) * (0.94f + 0.3f * Random(plank, 0, 5)) * shade;
    });
    // Narrow and tall spots, which read as pores along the grain.
    Speckle(wood, 1500, { 0.9f, 16 }, 0.6f, 28);
    return wood;
}

writer::Bitmap PaintTimber()
{
    writer::Bitmap wood = PaintPicture(512, [](float u, float v) { return WoodAt(u, v, 1, 31); });
    Speckle(wood, 1200, { 1.2f, 26 }, 0.65f, 34);
    Speckle(wood, 14, { 3, 110 }, 0.35f, 35);  // cracks
    return wood;
}

writer::Bitmap PaintStone()
{
    writer::Bitmap wall = PaintPicture(1024, [](float u, float v) {
        const Brick stone = FindBrick(u, v, 3, 4, 1.3f, 41);
        // A coarse and a fine waver together move the outline by up to 0.0275 of a stone's height.
        const float worn  = 0.035f * (Noise(u, v, 26, 26, 38) - 0.5f) + 0.02f * (Noise(u, v, 110, 110, 39) - 0.5f);
        const float edge  = stone.Joint + worn - 0.036f;
        const Vec3f earth = Vec3f{ 0.25f, 0.25f, 0.19f } * (0.7f + 0.6f * Noise(u, v, 120, 120, 40));
        return Mix(earth, StoneAt(u, v, stone.Value) * (0.78f + 0.22f * Smooth(0, 0.07f, edge)), Smooth(-0.005f, 0.009f, edge));
    });
    SpeckleStone(wall, 7);
    return wall;
}

writer::Bitmap PaintGrit()
{
    writer::Bitmap rock = PaintPicture(1024, [](float u, float v) {
        // Dark lines appear where the noise passes 0.62. With 2 waves across and 9 down they lie
        // flat, like layers, and the cloud makes them uneven.
        const float beds   = Smooth(0, 0.1f, std::abs(Noise(u, v, 2, 9, 64) + 0.25f * Cloud(u, v, 8, 65) - 0.62f));
        const float lichen = Smooth(0.62f, 0.65f, Cloud(u, v, 9, 66));
        const float grains = 0.1f * Noise(u, v, 128, 128, 68) + 0.14f * (Noise(u, v, 256, 256, 69) - 0.5f);
        const float face   = (0.42f + 0.3f * Cloud(u, v, 5, 67, 6) + grains) * (0.75f + 0.25f * beds);
        return Vec3f{ 1, 1, 1 } * std::min(face + 0.14f * lichen, 1.0f);
    });
    SpeckleStone(rock, 7);
    return rock;
}

writer::Bitmap PaintFur()
{
    // Locks of short hair that hang down, one row over the next.
    return Paint([](float u, float v) {
        float light = 0.8f + 0.1f * Noise(u, v, 128, 48, 7);
        for (const auto& [across, down, seed] : { std::tuple{ 26, 9, 8u }, std::tuple{ 40, 14, 9u } }) {
            // The noise varies only across, so a whole lock is shifted by the same amount, up to
            // two rows, and the rows' ends don't line up.
            const float lock = Noise(u, 0, across, 1, seed), row = v * static_cast<float>(down) + 2 * lock;
            // The light grows down each row and drops back at its end, where the next row begins.
            // `down` is whole, so this meets at the picture's edge.
            light += 0.1f * (row - std::floor(row)) * (0.5f + Noise(u, v, across, down, seed + 2));
        }
        return Vec3f{ 1, 1, 1 } * light;
    });
}

writer::Bitmap PaintPlumage()
{
    // Round tips, one row over the gaps of the next, each with a dark rim and a quill.
    return Paint([](float u, float v) {
        constexpr float across = 10, down = 12;

        const float row = v * down, shift = static_cast<int>(row) % 2 == 0 ? 0 : 0.5f;
        const float beside = u * across + shift, aside = 2 * std::abs(beside - std::floor(beside) - 0.5f);
        // `aside` is 0 at the quill and 1 at the sides. The value 1, where the rim is darkest, is
        // reached at the end of the row in the middle but at 0.55 of it at the sides, which rounds
        // the tip.
        const float tip = row - std::floor(row) + 0.45f * aside * aside;
        const float rim = Smooth(0.75f, 1, tip) * (1 - Smooth(1, 1.12f, tip)), quill = 1 - Smooth(0, 0.12f, aside);
        const float barb = Noise(u, v, 120, 60, 81);
        return Vec3f{ 1, 1, 1 } * (0.86f + 0.12f * barb - 0.22f * rim + 0.06f * quill);
    });
}

writer::Bitmap PaintHide()
{
    return Paint([](float u, float v) {
        const auto [joint, value] = FindStone(u, v, 34, 34, 71);
        const float patches       = Smooth(0.42f, 0.62f, Noise(u, v, 9, 9, 72));
        // The weights add up to 1, so no pixel gets too bright. Skin is darker in the creases,
        // where `joint` is near 0.
        return Vec3f{ 1, 1, 1 } * (0.7f + 0.12f * Smooth(0, 0.25f, joint) + 0.06f * value + 0.12f * patches);
    });
}

writer::Bitmap PaintCloth()
{
    return Paint([](float u, float v) {
        constexpr float threads = 40, squares = 2;
        const auto      band  = [](float at) { return Smooth(0.2f, 0.26f, std::abs(at * squares - std::floor(at * squares) - 0.5f)); };
        // A thin line in the middle of each gap between the bands, where `band` is 0.
        const auto      line  = [](float at) { return Smooth(0.035f, 0.02f, std::abs(at * squares - std::floor(at * squares) - 0.5f)); };
        const float     twill = std::sin(2 * K_Pi * threads * (u + v)) * std::sin(2 * K_Pi * threads * v);
        // A line that crosses a band comes to 1.04, hence the limit of 1 below.
        const float     check = 0.8f + 0.1f * (band(u) + band(v)) + 0.14f * std::max(line(u), line(v));
        return Vec3f{ 1, 1, 1 } * std::min(check * (0.93f + 0.07f * twill), 1.0f);
    });
}

writer::Bitmap PaintLeaves()
{
    return Paint([](float u, float v) {
        const float leaf = Noise(u, v, 28, 28, 50) * 0.7f + Noise(u, v, 56, 56, 51) * 0.3f;
        // Leaf values below about 0.18 are all darkest and those above 0.89 all lightest, for more
        // contrast between them.
        return Mix({ 0.10f, 0.22f, 0.06f }, { 0.45f, 0.60f, 0.20f }, leaf * 1.4f - 0.25f);
    });
}

writer::Bitmap PaintTiles()
{
    return Paint([](float u, float v) {
        const Brick tile  = FindBrick(u, v, 8, 8, 1, 61);
        const float below = v * 8 - std::floor(v * 8);  // each row lies on the next one
        const Vec3f clay  = Mix({ 0.55f, 0.24f, 0.16f }, { 0.74f, 0.38f, 0.24f }, tile.Value * 0.7f + Cloud(u, v, 16, 62) * 0.4f);
        // Each row runs from 0.55 at its start to 1.05 at its end, as if shaded by the row before.
        // Within 1/16 of a tile's height from a joint it darkens further, down to half.
        return clay * (0.55f + 0.5f * below) * K_Clamp(tile.Joint * 16, 0.5f, 1);
    });
}

writer::Bitmap PaintWater()
{
    return Paint([](float u, float v) { return Mix({ 0.10f, 0.26f, 0.30f }, { 0.22f, 0.44f, 0.46f }, Cloud(u, v, 4, 71)); });
}

writer::Bitmap PaintPlaster()
{
    writer::Bitmap wall = PaintPicture(512, [](float u, float v) {
        return Vec3f{ 0.86f, 0.79f, 0.66f } * (0.86f + 0.12f * Cloud(u, v, 4, 81, 3) + 0.07f * Noise(u, v, 170, 170, 84));
    });
    // As many darker strokes as lighter ones, so the wall's tone hardly shifts. Other seeds put
    // them in other places.
    Speckle(wall, 900, { 11, 5 }, 0.94f, 100);  // strokes of the trowel
    Speckle(wall, 900, { 11, 5 }, 1.05f, 200);
    Speckle(wall, 500, { 2.5f, 2 }, 0.75f, 300);
    return wall;
}

writer::Bitmap PaintMetal()
{
    return Paint([](float u, float v) {
        // 8 waves across and 128 down give long level streaks, as on brushed metal.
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
        // Wraps round, so the relief of a picture that repeats does so as well.
        const Vec4f& pixel = picture.At((x + picture.Width) % picture.Width, (y + picture.Height) % picture.Height);
        return (pixel.x + pixel.y + pixel.z) / 3;
    };
    // A bitmap of its own, since the heights of neighbours are still read from the picture.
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
