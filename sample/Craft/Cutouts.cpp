// Pictures that are partly clear: plants, and what effects are made of.

#include "Craft/Noise.h"
#include "Craft/Pictures.h"

#include <algorithm>
#include <cmath>

namespace {

using enum Transparency;

/// Asks for colour and opacity by place, from 0 to 1. Each pixel is the mean of four such points, so that rims are soft.
template <class Color>
writer::Bitmap Cut(int size, Transparency kind, Color color)
{
    writer::Bitmap picture(size, size);
    picture.Kind  = kind;
    // Pixel 10 of 64 is asked at 10.25 / 64 and 10.75 / 64, so the points lie evenly across the
    // whole picture.
    const auto at = [=](int pixel, float part) { return (static_cast<float>(pixel) + part) / static_cast<float>(size); };
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x)
            for (const float down : { 0.25f, 0.75f })
                for (const float across : { 0.25f, 0.75f }) {
                    const Vec4f point = color(at(x, across), at(y, down));
                    Vec4f&      pixel = picture.At(x, y);
                    const float sum   = pixel.w + point.w / 4;
                    // A running mean of the colours, weighted by opacity. After one opaque point,
                    // a second one has weight 0.25 / 0.5 and counts half, while a clear one has
                    // weight 0 and changes nothing. As long as all were clear, the sum is 0 and
                    // the inverse has to be 0, too.
                    pixel             = Vec4f::Lerp(pixel, point, point.w / 4 * K_InverseOrZero(sum));  // what is clear has no colour
                    // Set last, because the blend above has also mixed the opacities.
                    pixel.w           = sum;
                }
    return picture;
}

Vec4f WithOpacity(const Vec3f& color, float opacity)
{
    // The painters rely on this clamp: they pass steep ramps that run far below 0 and above 1 to
    // get a narrow soft rim.
    return { color.x, color.y, color.z, K_Clamp(opacity, 0, 1) };
}

float FromMiddle(float u, float v)  // 1 in the middle of each side
{
    // The corners are 1.41 away, so whatever fades out at 1 leaves them clear.
    return std::hypot(u - 0.5f, v - 0.5f) * 2;
}

/// A blade that leaves the ground at `root` and bends to `tip`: how far it is from here, in widths of the blade.
float DistanceToBlade(float u, float v, float root, float tip, float height, float width)
{
    const float up = (1 - v) / height;
    // Above the tip there is no blade. Callers test for less than 1, so 2 simply means a miss.
    if (up > 1)
        return 2;
    // Squaring the height lets the blade rise upright and bend mostly near its tip: halfway up it
    // has gone a quarter of the way over. Its width shrinks to a tenth at the top.
    return std::abs(u - std::lerp(root, tip, up * up)) / (width * (1 - up * 0.9f));
}

}  // namespace

writer::Bitmap PaintTuft()
{
    return Cut(256, Masked, [](float u, float v) {
        const float up    = 1 - v;
        const Vec3f green = Mix({ 0.20f, 0.33f, 0.10f }, { 0.58f, 0.66f, 0.28f }, up);
        // The first blade that covers the point wins, so lower numbers stand in front. This runs
        // anew for each point, so Random has to give a blade the same values each time, or it
        // would fall to dust.
        for (int blade = 0; blade < 13; ++blade) {
            const float root = 0.25f + 0.5f * Random(blade, 0, 3), tip = root + (Random(blade, 1, 3) - 0.5f) * 0.7f;
            if (DistanceToBlade(u, v, root, tip, 0.55f + 0.42f * Random(blade, 2, 3), 0.035f) < 1)
                return WithOpacity(green * (0.75f + 0.35f * Random(blade, 3, 3)), 1);
        }
        return WithOpacity(green, 0);
    });
}

writer::Bitmap PaintFlower()
{
    return Cut(256, Masked, [](float u, float v) {
        const Vec3f     green{ 0.30f, 0.45f, 0.15f };
        constexpr Vec3f colors[] = { { 0.98f, 0.96f, 0.90f }, { 0.98f, 0.82f, 0.25f }, { 0.80f, 0.45f, 0.75f } };
        constexpr Vec2f heads[]  = { { 0.28f, 0.22f }, { 0.62f, 0.14f }, { 0.80f, 0.42f } };
        for (int i = 0; i < 3; ++i) {
            const float x = u - heads[i].x, y = v - heads[i].y, away = std::hypot(x, y);
            // Six waves around the head make six petals, which reach between 0.065 and 0.135 from
            // its middle.
            const float petals = 0.10f + 0.035f * std::cos(std::atan2(y, x) * 6);
            // Has to be asked before the petals, which would cover the yellow heart.
            if (away < 0.035f)
                return WithOpacity({ 0.95f, 0.70f, 0.15f }, 1);
            if (away < petals)
                return WithOpacity(colors[i] * (0.8f + 2 * away), 1);
        }
        // A loop of its own, after all heads, so that no stem crosses a flower. Each starts at the
        // middle of the ground and is just high enough to end at the centre of its head.
        for (const Vec2f& head : heads)
            if (DistanceToBlade(u, v, 0.5f, head.x, 1 - head.y, 0.02f) < 1)
                return WithOpacity(green, 1);
        return WithOpacity(green, 0);
    });
}

writer::Bitmap PaintSprig()
{
    return Cut(256, Masked, [](float u, float v) {
        const Vec3f green{ 0.24f, 0.36f, 0.12f };
        for (int leaf = 0; leaf < 16; ++leaf) {
            const float angle = 6.28f * Random(leaf, 0, 9), away = 0.12f + 0.22f * Random(leaf, 1, 9);
            const float x = u - 0.5f - away * std::cos(angle), y = v - 0.5f - away * std::sin(angle);
            // Turns the offset into the leaf's own directions: `along` points away from the middle
            // of the picture, `across` to the side.
            const float along = x * std::cos(angle) + y * std::sin(angle), across = y * std::cos(angle) - x * std::sin(angle);
            // Below 1 inside the leaf. The width shrinks outwards, by a factor of 1.39 at the
            // inner end and 0.61 at the outer one, so the leaf is broad at its foot and pointed at
            // its tip.
            const float shape = std::hypot(along / 0.13f, across / (0.055f * (1 - along * 3)));
            if (shape < 1)
                return WithOpacity(
                    Mix(green, { 0.50f, 0.64f, 0.24f }, 0.3f + 0.7f * Random(leaf, 2, 9)) * (std::abs(across) < 0.004f ? 0.8f : 1), 1);
        }
        return WithOpacity(green, 0);
    });
}

/// Petals in a whorl, each from a shaded root to a bright rim.
writer::Bitmap PaintRose()
{
    return Cut(128, Masked, [](float u, float v) {
        constexpr struct {
            float Reach, Petals, Turn;
        } rings[] = { { 0.15f, 2, 0.3f }, { 0.34f, 3, 0.1f }, { 0.62f, 5, 0.45f }, { 0.97f, 5, 0.95f } };
        constexpr Vec3f heart{ 1, 0.78f, 0.5f };

        const float x = 2 * u - 1, y = 2 * v - 1, away = std::hypot(x, y), around = std::atan2(y, x) / (2 * K_Pi) + 0.5f;
        float       base = 0;
        for (const auto& [reach, petals, turn] : rings) {  // the inner ones hide the feet of the outer ones
            // The whole part tells the petals of a ring apart; the fraction runs from 0 to 1
            // across one of them. The turn shifts each ring, so that its gaps don't line up with
            // those of the next.
            const float petal = petals * around + turn, across = petal - std::floor(petal);
            // The edge dips to 0.8 of the reach between petals and is full in their middle; the
            // root makes them broad and round.
            const float edge = reach * (0.8f + 0.2f * std::sqrt(std::sin(K_Pi * across)));
            if (away < edge) {
                // From 0 where the ring inside ends to 1 at this ring's own rim. Even at its dips
                // a ring reaches beyond the one inside, as 0.8 * 0.34 = 0.272 beyond 0.15, so the
                // divisor stays above 0. New rings have to keep to that.
                const float up    = (away - base) / (edge - base);
                // Dark at the root and along one side of each petal, which makes it seem to slip
                // under its neighbour.
                const float light = (0.45f + 0.55f * Smooth(0, 0.7f, up)) * (0.72f + 0.28f * Smooth(0, 0.3f, across));
                return WithOpacity(Mix(heart, { 1, 1, 1 }, Smooth(0.1f, 0.6f, away)) * light, 1);
            }
            base = edge;
        }
        return WithOpacity({ 0.5f, 0.5f, 0.5f }, 0);
    });
}

/// Few leaves with coarse teeth, so that they are leaves from afar, too. Each reddens towards its tip and its stinging teeth, and
/// the stalks are red all over: that warns of it among other green.
writer::Bitmap PaintNettle()
{
    return Cut(256, Masked, [](float u, float v) {
        constexpr Vec3f deep{ 0.11f, 0.25f, 0.12f }, fresh{ 0.34f, 0.50f, 0.20f }, vein{ 0.56f, 0.66f, 0.36f };
        constexpr Vec3f rust{ 0.60f, 0.17f, 0.13f }, stalk{ 0.44f, 0.15f, 0.17f }, sting{ 0.80f, 0.74f, 0.52f };
        constexpr struct {
            float Root, Reach, HalfWidth, Droop;
        } pairs[]           = { { 0.12f, 0.27f, 0.09f, 0.06f }, { 0.34f, 0.40f, 0.13f, 0.12f }, { 0.62f, 0.48f, 0.15f, 0.20f } };
        constexpr int teeth = 6;

        // Both halves share one outline by the distance from the stalk, but the right one hangs
        // 0.05 lower, so that the leaves don't look mirrored.
        const float out = std::abs(u - 0.5f), side = u < 0.5f ? 0.0f : 0.05f;
        for (const auto& [root, reach, halfWidth, droop] : pairs) {  // the upper ones hang over the lower ones
            const float along = out / reach;
            if (along >= 1)
                continue;
            // A sawtooth: it climbs from 0 to 1 along each tooth and then drops. At a quarter of
            // the leaf it is 1.5 teeth along, which gives 0.5.
            const float bite = along * teeth - std::floor(along * teeth);
            // The root times the rest is greatest a third of the way out, at 0.385; the factor 2.6
            // brings that to 1, so HalfWidth is really the widest place. At the stalk and at the
            // tip the width is 0, and the test below leaves before anything is divided by it.
            const float half = halfWidth * 2.6f * std::sqrt(along) * (1 - along) * (0.74f + 0.26f * bite);
            const float from = v - root - side - droop * along * along, off = std::abs(from);
            if (off >= half)
                continue;
            // Side veins run out to the teeth, and the leaf bulges between them.
            const float rib = along * teeth - 0.9f * off / halfWidth, bulge = std::abs(rib - std::floor(rib) - 0.5f) * 2;
            const float light  = (0.78f + 0.3f * (1 - bulge) - 0.16f * Smooth(0, 0.1f, from)) * (0.9f + 0.2f * Noise(u, v, 40, 40, 78));
            const Vec3f green  = Mix(fresh, deep, Smooth(0.05f, 0.75f, root)) * light;
            // Whichever is nearer to its end, the rim or the tip, decides how red it gets, and the
            // points of the teeth get more than the notches.
            const float redden = 0.9f * Smooth(0.4f, 1, std::max(off / half, along)) * (0.6f + 0.4f * bite);
            const Vec3f leaf   = Mix(green, rust, redden);
            return WithOpacity(off < 0.007f ? Mix(leaf, vein, 0.8f) : Mix(leaf, sting, 0.6f * Smooth(0.9f, 1, off / half) * bite), 1);
        }
        // Asked last, so that the leaves cover the stalk.
        return WithOpacity(stalk, out < 0.016f && v > 0.08f ? 1.0f : 0.0f);
    });
}

/// Bulrushes: brown heads, among blades that bend over. Their stalks are as thick below the heads as at their roots, or those would
/// hang in the air from afar.
writer::Bitmap PaintReed()
{
    return Cut(256, Masked, [](float u, float v) {
        constexpr Vec2f heads[]   = { { 0.36f, 0.16f }, { 0.60f, 0.09f }, { 0.76f, 0.27f } };
        constexpr float halfStalk = 0.014f;

        const Vec3f green = Mix({ 0.20f, 0.30f, 0.12f }, { 0.60f, 0.64f, 0.30f }, 1 - v);
        for (const Vec2f& head : heads) {
            const float x = (u - head.x) / 0.022f, y = (v - head.y) / 0.075f;
            // Powers above 2 give a blunt, sausage-like head instead of an ellipse, more so at the
            // ends than at the sides.
            if (std::pow(std::abs(x), 2.5f) + std::pow(std::abs(y), 4.0f) < 1)
                return WithOpacity(Vec3f{ 0.42f, 0.25f, 0.12f } * (1 - 0.35f * x), 1);
            const float up = (1 - v) / (1 - head.y);
            // Bends as DistanceToBlade does but keeps its width, where that one would thin it to a
            // tenth.
            if (up < 1 && std::abs(u - std::lerp(0.5f, head.x, up * up)) < halfStalk)
                return WithOpacity(Mix({ 0.24f, 0.30f, 0.12f }, { 0.55f, 0.50f, 0.26f }, up), 1);
        }
        // After the heads and stalks, so the blades stay behind them.
        for (int blade = 0; blade < 8; ++blade) {
            const float root = 0.42f + 0.16f * Random(blade, 0, 77), tip = root + (Random(blade, 1, 77) - 0.5f) * 0.85f;
            if (DistanceToBlade(u, v, root, tip, 0.45f + 0.45f * Random(blade, 2, 77), 0.02f) < 1)
                return WithOpacity(green * (0.75f + 0.4f * Random(blade, 3, 77)), 1);
        }
        return WithOpacity(green, 0);
    });
}

/// Masked, with a frayed edge: no shadow falls on what is blended.
writer::Bitmap PaintEarth()
{
    constexpr Vec3f grown{ 0.27f, 0.39f, 0.13f };  // grass creeps in from both sides

    writer::Bitmap path = Cut(1024, Masked, [&](float u, float v) {
        const auto [joint, value] = FindStone(u, v, 44, 36, 66);
        // Stones with a value of 0.8 or less remain plain soil. For the others the rim rises up to
        // 0.2 from the joint, where the pebble begins to show, so a darker ring of soil surrounds
        // it.
        const float pebble = value > 0.8f ? Smooth(0.2f, 0.27f, joint) : 0, rim = value > 0.8f ? Smooth(0, 0.2f, joint) : 0;
        const Vec3f soil = Mix({ 0.42f, 0.33f, 0.22f }, { 0.60f, 0.50f, 0.36f }, Cloud(u, v, 8, 61, 6) * 1.4f - 0.2f);
        const Vec3f earth =
            Mix(soil * (0.9f + 0.2f * Noise(u, v, 200, 200, 67) - 0.2f * rim), Vec3f{ 0.70f, 0.66f, 0.58f } * value, pebble);
        // Depends on v alone, so the path runs along u: 0 at both sides, 1.6 in the middle.
        const float edge   = std::min(v, 1 - v) * 3.2f;  // clear along both sides
        const float inside = (edge - 0.45f * Cloud(u, v, 8, 68) - 0.3f * (Noise(u, v, 64, 64, 69) - 0.5f)) * 2;
        // Bare earth sets in further inside than the opacity, which is full at 1. What lies
        // between is the fringe of grass.
        const float bare   = Smooth(0.5f, 1.3f, inside + 0.9f * (Noise(u, v, 180, 180, 70) - 0.5f));
        return WithOpacity(Mix(grown, earth, bare), inside);
    });
    Speckle(path, 6000, { 5, 4 }, 0.72f, 100);
    Speckle(path, 9000, { 2.5f, 2.5f }, 1.3f, 200);
    return path;
}

writer::Bitmap PaintMud()
{
    constexpr Vec3f wet{ 0.19f, 0.165f, 0.14f }, dry{ 0.5f, 0.41f, 0.29f };

    return Cut(512, Blended, [&](float u, float v) {
        const float crumbs = Noise(u, v, 150, 150, 82) - 0.5f, patches = Cloud(u, v, 6, 83, 6) - 0.5f, across = std::abs(2 * v - 1);
        const Vec3f soil  = Mix(wet, dry, Smooth(0.15f, 0.75f, u + 0.3f * patches) + 0.12f * crumbs);
        // The ramps with the larger border first fall instead of rising. Together they cover fully
        // from 0.34 to 0.5 along u, and across it up to 0.65 of the way to the sides.
        const float cover = Smooth(0, 0.34f, u) * Smooth(1, 0.5f, u) * Smooth(1, 0.65f, across);
        // The patches count only where the cover is partial, as the product is 0 at both 0 and 1.
        // At 0.5 the opacity is 0.8 plus half of the patches' value, so the rim frays while the
        // middle stays whole.
        return WithOpacity(soil, 1.6f * cover + 2 * cover * (1 - cover) * patches);
    });
}

writer::Bitmap PaintFootShade()
{
    constexpr float darkest = 0.75f;

    // Black throughout; only the opacity varies, from its darkest within 0.2 of the middle to
    // nothing at 1.
    return Cut(64, Blended, [](float u, float v) { return WithOpacity({}, darkest * Smooth(1, 0.2f, FromMiddle(u, v))); });
}

writer::Bitmap PaintBirdShade()
{
    constexpr float darkest = 0.6f, soft = 0.05f;

    struct Limb {
        Vec2f From, To;    // the second coordinate from the middle of the picture
        float Begin, End;  // half its width
    };
    constexpr Limb limbs[] = {
        { { 0.06f, 0 }, { 0.2f, 0 }, 0.1f, 0.07f },           // tail
        { { 0.2f, 0 }, { 0.42f, 0 }, 0.13f, 0.1f },           // body
        { { 0.42f, 0 }, { 0.8f, 0 }, 0.055f, 0.035f },        // neck
        { { 0.8f, 0 }, { 0.86f, 0 }, 0.055f, 0.045f },        // head
        { { 0.86f, 0 }, { 0.95f, 0 }, 0.03f, 0.01f },         // bill
        { { 0.36f, 0.05f }, { 0.44f, 0.25f }, 0.1f, 0.09f },  // wing
        { { 0.44f, 0.25f }, { 0.3f, 0.43f }, 0.09f, 0.025f },
    };
    return Cut(128, Blended, [&](float u, float v) {
        // Folds the picture along its middle line, so that the limbs of one wing draw both.
        const Vec2f point{ u, std::abs(v - 0.5f) };
        float       inside = -1;
        for (const Limb& limb : limbs) {
            const Vec2f way = limb.To - limb.From, to = point - limb.From;
            const float along = K_Clamp((way.x * to.x + way.y * to.y) / (way.x * way.x + way.y * way.y), 0, 1);
            const Vec2f off   = to - way * along;
            // The depth below the outline of the limb that holds the point deepest, negative
            // outside. Taking the greatest joins the limbs without darker spots where they
            // overlap.
            inside            = std::max(inside, std::lerp(limb.Begin, limb.End, along) - std::hypot(off.x, off.y));
        }
        // The shade begins 0.025 outside the outline and is full 0.05 inside it.
        return WithOpacity({}, darkest * Smooth(-soft / 2, soft, inside));
    });
}

writer::Bitmap PaintPuff()
{
    return Cut(64, Blended, [](float u, float v) {
        const float away = FromMiddle(u, v);
        // The corners lie beyond 1, and a negative number to a broken power is not a number; hence
        // the 0.
        return WithOpacity({ 1, 1, 1 }, std::pow(std::max(0.0f, 1 - away), 1.4f) * (0.5f + 0.8f * Cloud(u, v, 4, 70)));
    });
}

writer::Bitmap PaintSpark()
{
    return Cut(32, Blended, [](float u, float v) {
        // The factor pushes the middle above 1, where it is clamped: a solid core up to about 0.16
        // from the centre, with a soft glow around it.
        return WithOpacity({ 1, 1, 1 }, std::pow(std::max(0.0f, 1 - FromMiddle(u, v)), 1.5f) * 1.3f);
    });
}

writer::Bitmap PaintGlare()
{
    return Cut(128, Blended, [](float u, float v) {
        const float away = FromMiddle(u, v), angle = std::atan2(v - 0.5f, u - 0.5f);
        // Without its sign, the cosine peaks six times in a turn, and the high power narrows the
        // peaks to thin rays. Between them 0.6 of the glow remains.
        const float rays = 0.6f + 0.4f * std::pow(std::abs(std::cos(angle * 3)), 8.0f);
        return WithOpacity({ 1, 1, 1 }, std::pow(std::max(0.0f, 1 - away), 3.0f) * rays);
    });
}

writer::Bitmap PaintRing()
{
    return Cut(64, Blended, [](float u, float v) {
        const float away = FromMiddle(u, v);
        // A bright band that peaks near 0.9, on a faint disc of 0.15 that fills the inside.
        return WithOpacity({ 1, 1, 1 },
                           Smooth(0.6f, 0.9f, away) * (1 - Smooth(0.9f, 1, away)) * 0.8f + 0.15f * (1 - Smooth(0.85f, 1, away)));
    });
}

writer::Bitmap PaintChip()
{
    return Cut(32, Blended, [](float u, float v) {
        // Widest at v = 0.35 with 0.2, it narrows to 0.095 at the top and 0.005 at the bottom,
        // before the noise roughens it.
        const float halfWidth = 0.2f * (1 - std::abs(v - 0.35f) * 1.5f) + 0.05f * Noise(u, v, 1, 6, 71);
        // Two halves of different brightness look like two faces of a splinter. The factor 30 lets
        // the rim fade over a thirtieth of the picture, about one pixel of 32.
        return WithOpacity(Vec3f{ 1, 1, 1 } * (u < 0.5f ? 1 : 0.7f), (halfWidth - std::abs(u - 0.5f)) * 30);
    });
}

writer::Bitmap PaintLeaf()
{
    return Cut(32, Blended, [](float u, float v) {
        const float fromRib = std::abs(u - 0.5f);
        // The sine closes the leaf to a point at both ends and makes it 0.22 wide to each side in
        // the middle. The rib is darkest, and the colour brightens from there to the rim.
        return WithOpacity(Vec3f{ 1, 1, 1 } * (0.75f + fromRib), (0.22f * std::sin(K_Pi * v) - fromRib) * 30);
    });
}

writer::Bitmap PaintStar()
{
    constexpr int   points = 5;
    constexpr float tip = 0.95f, notch = 0.45f;  // from the middle

    return Cut(64, Blended, [](float u, float v) {
        // Folds all five points into one, from 0 at a tip to 36 degrees at a notch. The order of
        // the arguments puts angle 0 at the top, so one tip points up.
        const float turn   = std::abs(std::remainder(std::atan2(u - 0.5f, 0.5f - v), 2 * K_Pi / points));  // from the nearest tip
        const Vec2f corner = Vec2f{ std::cos(K_Pi / points), std::sin(K_Pi / points) } * notch;
        // The straight line from tip to notch, as a distance from the middle for this angle: at 0
        // it gives 0.95, at 36 degrees 0.45.
        const float edge   = tip * corner.y / (corner.y * std::cos(turn) + (tip - corner.x) * std::sin(turn));
        return WithOpacity({ 1, 1, 1 }, (edge - FromMiddle(u, v)) * 15);
    });
}

writer::Bitmap PaintSnore()
{
    constexpr float half = 0.3f, thick = 0.085f;  // of its width, and of its strokes

    return Cut(64, Blended, [](float u, float v) {
        const float x = 0.5f - v, y = u - 0.5f;  // particles lie on their sides
        // Near the two bars of a Z, at 0.3 to either side; the greater of both terms also ends
        // them at their sides.
        const float bars  = std::max(std::abs(std::abs(y) - half), std::abs(x) - half);
        // The diagonal stroke. Dividing by 1.4, about the root of 2, turns the sum into a true
        // distance, so it is as thick as the bars.
        const float slant = std::max(std::abs(x + y) / 1.4f, std::abs(y) - half);
        return WithOpacity({ 1, 1, 1 }, (thick - std::min(bars, slant)) * 25);
    });
}

writer::Bitmap PaintFootprint()
{
    return Cut(32, Blended, [](float u, float v) {
        float nearest = std::hypot((u - 0.5f) / 0.22f, (v - 0.66f) / 0.32f);
        // Sole and toes are each measured in their own size, so below 1 means inside, and the
        // smallest value joins them into one print.
        for (const Vec2f& toe : { Vec2f{ 0.24f, 0.26f }, Vec2f{ 0.5f, 0.15f }, Vec2f{ 0.76f, 0.26f } })
            nearest = std::min(nearest, std::hypot(u - toe.x, v - toe.y) / 0.13f);
        // Fades in over the outer 0.3 of each pad, so that the print has no hard rim.
        return WithOpacity({ 0.13f, 0.09f, 0.06f }, 0.85f * Smooth(0, 0.3f, 1 - nearest));
    });
}
