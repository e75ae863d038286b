/*
 * Describes the yard's grass as values over x and z, and builds the two thin layers that lie on
 * it. The wear around the lines in Trails is the base: grass length shrinks with it, the tint
 * blends length and wear, and clover is refused where wear passes 0.1. The strips of bare earth
 * follow the same lines, so moving a point in Trails moves all of these together.
 */
#include "Levels/Yard/YardLawn.h"

#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"

namespace {

/// Each from the middle of the path, where its own beginning isn't seen, to where one goes.
const std::vector<std::vector<Vec2f>> Trails{
    { { 0.3f, -1.3f }, { 1.6f, -1 }, { 2.8f, -1.1f }, SwingPlace, { 4.1f, 0.6f } },
    { { 0.1f, -2.7f }, { 1.8f, -2.45f }, { 3.6f, -2.75f }, { HalfYard + 1.2f, BarnLane } },
    { { 0.2f, -1.7f }, { -1.6f, -1.55f }, { -3.3f, -1.2f }, { -HalfYard - 1.2f, MoorLane } },
    { { -0.3f, 1.2f }, { -0.75f, 0.9f }, { -1.1f, -0.1f }, { -2.3f, -0.6f }, { -3.8f, -0.3f }, { -4.3f, 1.2f }, { -4.2f, 2.9f } },
    { { 0.3f, -3.6f }, { -1.3f, -3.35f }, { -3, -3.3f } },
    { { -0.35f, 0.9f }, { 1.5f, 0.9f }, { 2.6f, 1.35f }, { 3.8f, 1.5f } },
};

// Projects the point onto the line and clamps the share, so beyond an end the distance is to that
// end. For from (0, 0), to (2, 0) and at (3, 1), the share 1.5 becomes 1 and the result is about
// 1.41. The two ends must differ, or the share divides by zero.
float DistanceToLine(const Vec2f& at, const Vec2f& from, const Vec2f& to)
{
    const Vec2f way = to - from, off = at - from;
    const float share = K_Clamp((off.x * way.x + off.y * way.y) / (way.x * way.x + way.y * way.y), 0, 1);
    return std::hypot(off.x - way.x * share, off.y - way.y * share);
}

/// Leaves in threes, and round white heads among them.
writer::Bitmap PaintClover()
{
    constexpr int   size = 512, leaves = 560, heads = 26;
    constexpr Vec3f deep{ 0.16f, 0.3f, 0.1f }, fresh{ 0.34f, 0.5f, 0.2f }, band{ 0.5f, 0.62f, 0.38f };
    constexpr Vec3f white{ 0.9f, 0.88f, 0.8f }, rose{ 0.8f, 0.55f, 0.62f }, yolk{ 0.9f, 0.7f, 0.15f };

    writer::Bitmap picture(size, size);
    picture.Kind   = Transparency::Masked;
    // Later dots overwrite earlier ones. Callers must keep them inside the picture: while Noise
    // and Roll stay within 1, a leaf's middle is at most 0.92 * 256 = 235.5 from the centre and
    // its parts add 1.95 * 7 = 13.7, which is still below 256.
    const auto dot = [&](const Vec2f& middle, float radius, const std::function<Vec3f(float away)>& color) {
        for (int y = static_cast<int>(middle.y - radius); y <= static_cast<int>(middle.y + radius) + 1; ++y)
            for (int x = static_cast<int>(middle.x - radius); x <= static_cast<int>(middle.x + radius) + 1; ++x)
                if (const float away = std::hypot(static_cast<float>(x) - middle.x, static_cast<float>(y) - middle.y) / radius; away < 1)
                    picture.At(x, y) = Vec4f::FromVec3(color(away));
    };
    Dice       dice(3);
    const auto roll = [&](float reach) {  // thicker in the middle, and ragged
        const float heading = dice.Roll(0, 2 * K_Pi), edge = 0.62f + 0.38f * Noise(heading / (2 * K_Pi), 0, 7, 1, 330);
        // The roll is even along the radius and not over the area, so the wider outer rings are
        // filled more thinly.
        const float away = reach * edge * dice.Roll() * size / 2;
        return Vec2f{ size / 2 + away * std::sin(heading), size / 2 + away * std::cos(heading) };
    };
    for (int leaf = 0; leaf < leaves; ++leaf) {
        const Vec2f at   = roll(0.92f);
        const float turn = dice.Roll(0, 2 * K_Pi), part = dice.Roll(4.5f, 7), light = dice.Roll();
        const Vec3f green = Mix(deep, fresh, light);
        // The three parts lie a third of a turn apart, with their middles 0.95 of a radius out, so
        // they just overlap where they meet.
        for (const float third : { 0.0f, 1.0f, 2.0f }) {
            const float heading = turn + third * 2 * K_Pi / 3;
            dot(at + Vec2f{ std::sin(heading), std::cos(heading) } * (0.95f * part), part,
                [&](float away) { return away > 0.45f && away < 0.65f ? Mix(green, band, 0.5f) : green * (1.1f - 0.3f * away); });
        }
    }
    for (int head = 0; head < heads; ++head) {
        const Vec2f at     = roll(0.85f);
        const float radius = dice.Roll(7, 10);
        if (head % 3 == 0) {  // a daisy
            // Eleven steps of 0.571 make a full turn of 6.28. A petal is two dots, and the yolk is
            // drawn after them to cover their inner ends.
            for (float petal = 0; petal < 11; ++petal)
                for (const float out : { 0.55f, 0.85f })
                    dot(at + Vec2f{ std::sin(petal * 0.571f), std::cos(petal * 0.571f) } * (1.1f * out * radius), 0.3f * radius,
                        [&](float) { return white; });
            dot(at, 0.42f * radius, [&](float) { return yolk; });
            continue;
        }
        dot(at, radius, [&](float away) { return Mix(white, rose, away * away) * (1 - 0.25f * away); });
    }
    return picture;
}

}  // namespace

// The strongest wear of any stretch counts. Smooth gets its edges in falling order, so before the
// ragged shift wear is full within 0.1 of a line and gone beyond 0.34.
float GetWear(float x, float z)
{
    constexpr float half = 0.1f, soft = 0.34f;

    const float ragged = 0.16f * (Patches(x, z, 0.5f, 331) - 0.5f);
    float       wear   = 0;
    for (const std::vector<Vec2f>& trail : Trails)
        for (size_t i = 1; i < trail.size(); ++i)
            wear = std::max(wear, Smooth(soft, half, DistanceToLine({ x, z }, trail[i - 1], trail[i]) + ragged));
    return wear * (0.7f + 0.3f * Patches(x, z, 0.9f, 332));
}

float GetLength(float x, float z)
{
    const float toWall = HalfYard - std::max(std::abs(x), std::abs(z));
    const float tree   = std::min(std::hypot(x - 4.2f, z + 3.9f), std::hypot(x + 3.8f, z - 3.4f));
    const float left   = Smooth(1.3f, 0.4f, toWall) + Smooth(1.4f, 0.6f, tree) + 0.9f * Smooth(0.5f, 0.62f, Patches(x, z, 1.6f, 333));
    // The reasons for long grass add up, so they are capped at 1 before wear takes its share:
    // where wear is 0.4, at most 0.6 is left.
    return std::min(left, 1.0f) * (1 - GetWear(x, z));
}

Vec4f GetLawnTint(float x, float z)
{
    constexpr Vec3f plain{ 1, 1, 0.95f }, lush{ 0.76f, 0.9f, 0.74f }, dry{ 1, 0.9f, 0.56f }, earth{ 1, 0.84f, 0.62f };
    constexpr float swath = 1.1f, stripe = 0.09f;

    // It was mown to and fro, at a slant.
    const float mown  = std::sin(2 * K_Pi * (x + 0.35f * z) / swath);
    // Tripling and clamping the sine makes flat stripes with narrow seams, and brightness runs
    // from 0.82 to 1.
    Vec3f       color = plain * (1 - stripe + stripe * K_Clamp(3 * mown, -1, 1));
    // The order counts: long grass covers dry spots, and earth comes last so that trails show
    // through both.
    color             = Mix(color, dry, 0.7f * Smooth(0.5f, 0.68f, Patches(x, z, 2.2f, 334)));
    color             = Mix(color, lush, 0.8f * GetLength(x, z));
    return Vec4f::FromVec3(Mix(color, earth, GetWear(x, z)));
}

void PutClover(Level& yard, const std::function<bool(float x, float z)>& isOnLawn)
{
    constexpr int   patches = 130;
    constexpr float above = 0.006f, apart = 0.00004f;  // the second: where patches overlap, one lies on top

    writer::Material flat = Cutout();  // seen from above only: it is ground, and no plant that gives way before him
    flat.Flags &= ~static_cast<uint32_t>(MaterialFlag::TwoSided);
    AddPainted(yard, "CLOVER", PaintClover(), flat);
    Dice  dice(21);
    Shape clover;
    clover.Use("CLOVER");
    // Only an accepted place counts down, so isOnLawn must accept enough of the yard for all 130
    // to be laid.
    for (int left = patches; left > 0;) {
        const float x = dice.Roll(-HalfYard, HalfYard), z = dice.Roll(-HalfYard, HalfYard), half = dice.Roll(0.16f, 0.34f);
        const float heading = dice.Roll(0, 2 * K_Pi), light = dice.Roll(0.8f, 1);
        if (!isOnLawn(x, z) || GetWear(x, z) > 0.1f || dice.Roll() > Patches(x, z, 1.8f, 335) * 1.6f)
            continue;
        --left;
        const Vec3f across = Around(heading, half), along = Around(heading + QuarterTurn, half);
        clover.Tint(Vec3f{ 1, 1, 1 } * light, 1).Sheet(3, 3, { 1, 1 }, [&](float u, float v) {
            const Vec3f off = across * (2 * u - 1) + along * (2 * v - 1);
            // Inside the loop left runs from 129 to 0, so the first patch lies highest, at about
            // 0.0112, and the last at 0.006. No two share a height, which keeps overlapping ones
            // from flickering.
            return OnGround(x + off.x, z + off.z) + K_UpAxis * (above + apart * static_cast<float>(left));
        });
    }
    BuildInPlace(yard, Unsolid(clover));
}

void TreadTrails(Level& yard)
{
    constexpr float step = 0.12f, half = 0.12f, rounding = 0.5f, ends = 0.17f, above = 0.005f, repeat = 0.45f;
    constexpr int   taps = 5;

    Shape earth;
    for (const std::vector<Vec2f>& trail : Trails) {
        std::vector<float> reached{ 0 };
        for (size_t i = 1; i < trail.size(); ++i)
            reached.push_back(reached.back() + std::hypot(trail[i].x - trail[i - 1].x, trail[i].y - trail[i - 1].y));
        const float length = reached.back();
        const auto  at     = [&](float along) {  // round its corners
            // Five taps between along - reach and along + reach are averaged: at 2 with reach 0.5
            // they are 1.5, 1.75, 2, 2.25 and 2.5. The reach shrinks to 0 at both ends, so the
            // strip still starts and stops on the trail's own points.
            const float reach = std::min({ rounding, along, length - along });
            Vec2f       sum;
            for (int tap = 0; tap < taps; ++tap) {
                     const float place = along + reach * (2 * static_cast<float>(tap) / (taps - 1) - 1);
                     // The search leaves out the first and last entries, so next is at least 1 and
                     // at most the last index, even when place is 0 or the full length.
                     const auto  next =
                         static_cast<size_t>(std::ranges::upper_bound(reached.begin() + 1, reached.end() - 1, place) - reached.begin());
                     sum +=
                         trail[next - 1] + (trail[next] - trail[next - 1]) * ((place - reached[next - 1]) / (reached[next] - reached[next - 1]));
            }
            return sum / taps;
        };
        // They end round: there the parts are short.
        const auto   part  = [length](float u) { return length * (1 - std::pow(std::max(1 - u, 0.0f), 1.6f)); };
        const size_t first = earth.Mesh.Vertices.size();
        earth.Use("EARTH").Sheet(static_cast<int>(length / step), 2, { 1, 1 }, [&](float u, float v) {
            const float along = part(u), from = std::max(along - step, 0.0f), to = std::min(along + step, length);
            const Vec2f middle = at(along), way = at(to) - at(from);
            const float wide =
                half * (0.6f + 0.7f * Patches(middle.x, middle.y, 0.8f, 336)) * std::sqrt(K_Clamp((length - along) / ends, 0, 1));
            const float aside = wide * (1 - 2 * v) / std::max(std::hypot(way.x, way.y), 0.001f);
            return OnGround(middle.x - way.y * aside, middle.y + way.x * aside) + K_UpAxis * above;
        });
        // Turns the uneven u into distance, so the picture repeats every 0.45 without stretching.
        // Starting at first spares the trails already converted.
        for (writer::MeshVertex& vertex : std::span(earth.Mesh.Vertices).subspan(first))
            vertex.Uv.x = part(vertex.Uv.x) / repeat;
    }
    BuildInPlace(yard, Unsolid(earth));
}
