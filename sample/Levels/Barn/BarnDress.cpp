// What has gathered in the barn over the years, and stops nobody.

#include "Levels/Barn/BarnParts.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"

namespace barn {
namespace {

constexpr Vec3f Up{ 0, 1, 0 };

/// For a corner: it hangs from the upper left one of the picture, and sags between its threads.
writer::Bitmap PaintCobweb()
{
    constexpr int   size = 512, threads = 7, rings = 9;
    constexpr Vec3f dusty{ 0.82f, 0.79f, 0.72f };

    writer::Bitmap web(size, size);
    web.Kind = Transparency::Blended;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // The centre of the pixel, so that neither is zero and even the corner has an angle.
            const float u = (static_cast<float>(x) + 0.5f) / size, v = (static_cast<float>(y) + 0.5f) / size;
            // Counts the threads: they lie at the whole numbers, from 0 along the upper edge to 7
            // down the left one.
            const float turn = std::atan2(v, u) / QuarterTurn * threads, beside = std::abs(turn - std::round(turn));
            const float away = std::hypot(u, v), sag = 1 - 0.09f * std::sin(K_Pi * (turn - std::floor(turn)));
            // Dividing by sag pulls a ring towards the corner between two threads: the third of
            // nine crosses a thread at 0.333 and the middle of a gap at 0.303.
            const float ring = away / sag * rings, off = std::abs(ring - std::round(ring)) / rings;
            // The angle becomes a length again here, which keeps a thread equally thin near the
            // corner and far from it.
            const float thread = Smooth(0.0045f, 0.002f, beside * away * QuarterTurn / threads);
            const float strand = Smooth(0.0035f, 0.0015f, off) * Smooth(0.35f, 0.5f, Noise(u, v, 7, 7, 71));
            const float torn   = Smooth(0.96f, 0.82f, away + 0.25f * (Cloud(u, v, 4, 72) - 0.5f));
            web.At(x, y)       = Vec4f::FromVec3(dusty);
            // Has to follow the colour, which sets all four parts. The greater of thread and
            // strand counts, so that crossings don't get denser, and a faint film of dust fills
            // the rest.
            web.At(x, y).w     = torn * (0.7f * std::max(thread, strand) + 0.06f * Cloud(u, v, 9, 73));
        }
    return web;
}

/// From a corner along two edges.
void SpinCobweb(Shape& webs, const Vec3f& corner, const Vec3f& across, const Vec3f& down)
{
    for (const bool isBack : { false, true }) {  // seen from both sides
        // Swapping the edges reverses the winding, which turns the face of the sheet round; the
        // picture's corner stays where it was.
        const auto at = [&](float u, float v) { return corner + (isBack ? down * u + across * v : across * u + down * v); };
        webs.Sheet(1, 1, { 1, 1 }, at);
    }
}

void SpinCobwebs(Level& level)
{
    AddPainted(level, "COBWEB", PaintCobweb(), { .CollisionWord = 0 });
    constexpr float big = 0.5f, small = 0.28f, in = 0.02f, eaves = Eaves - 0.05f, loft = LoftHeight - 0.13f;

    Shape webs;
    webs.Use("COBWEB");
    // The signs point from a corner into the room, so that one edge follows the one wall and the
    // other edge the other.
    for (const auto& [corner, x, z] : { std::tuple{ Vec3f{ in, eaves, in }, 1.0f, 1.0f },
                                        { { Length - in, eaves, in }, -1.0f, 1.0f },
                                        { { Length - in, eaves, Width - in }, -1.0f, -1.0f },
                                        { { in, eaves, Width - in }, 1.0f, -1.0f },
                                        { { in, loft, Width - in }, 1.0f, -1.0f },
                                        { { Length - in, loft, Width - in }, -1.0f, -1.0f } })
        SpinCobweb(webs, corner, Vec3f{ x * big, -0.05f, 0.3f * z * big }, Vec3f{ 0.3f * x * big, -0.8f * big, z * big });
    for (const float x : { 4, 8, 10 })  // between a post and its beam
        for (const float side : { -1.0f, 1.0f })
            SpinCobweb(webs, { x + 0.07f * side, eaves - 0.03f, 0.05f }, { small * side, 0, 0 }, Up * -small);
    BuildInPlace(level, Unsolid(webs));
}

/// Where there once was a window: bricks of another colour, below a lintel and on a sill.
void BrickUpWindow(Joinery& joinery, const Vec3f& middle, const Vec3f& along)
{
    constexpr float half = 0.27f, high = 0.46f, proud = 0.012f, stone = 0.05f;

    // along must be chosen so that its cross product with Up points into the room: X at the wall
    // where z is 0, -Z where x is 0.
    const Vec3f out = along.Cross(Up), side = along * half;
    const auto  slab = [&](const Stuff& stuff, float from, float to, float wide, float thick) {
        // side and out may point to lower x or z, so the box is sorted in those two; the heights
        // come in order already.
        const Vec3f a = middle - side * wide + Up * from, b = middle + side * wide + Up * to + out * thick;
        joinery.Trim(stuff).Box({ std::min(a.x, b.x), a.y, std::min(a.z, b.z) }, { std::max(a.x, b.x), b.y, std::max(a.z, b.z) });
    };
    slab(Brick, 0, high, 1, proud);
    slab(Oak, high, high + 1.3f * stone, 1.25f, 3 * proud);
    slab(Limewash, -stone, 0, 1.12f, 4 * proud);
}

/// Barley that sprouts in a low bed, raked in furrows, with the rake beside it.
void SpreadMalt(Joinery& joinery, const Vec3f& from, const Vec3f& to)
{
    constexpr float height = 0.03f, rim = 0.12f, furrow = 0.11f;
    constexpr int   columns = 40, rows = 40;

    const Vec3f  size  = to - from;
    Shape&       bed   = joinery.Trim(Barley);
    // The shape may already hold other barley, so the vertices of this bed are counted from here.
    const size_t first = bed.Mesh.Vertices.size();
    bed.Sheet(columns, rows, { 1, 1 }, [&](float u, float v) {
        const float x = from.x + size.x * u, z = to.z - size.z * v;
        // The distance to the nearest rim, made ragged by the patches: the bed thins out there
        // instead of ending in a step.
        const float inwards = std::min({ x - from.x, to.x - x, z - from.z, to.z - z }) + 0.05f * (Patches(x, z, 0.2f, 74) - 0.5f);
        // Between 0.4 and 1 of the height, with a furrow every 0.11 that wavers along x.
        const float raked   = 0.7f + 0.3f * std::sin(2 * K_Pi * (z + 0.03f * std::sin(3 * x)) / furrow);
        return Vec3f{ x, from.y + 0.002f + height * Smooth(0, rim, inwards) * raked, z };
    });
    // Laid out by place instead of by u and v, so that the grains have one size whatever the bed
    // measures.
    for (writer::MeshVertex& vertex : std::span(bed.Mesh.Vertices).subspan(first))
        vertex.Uv = { vertex.Position.x / Barley.Repeat, -vertex.Position.z / Barley.Repeat };

    const Vec3f head{ from.x + 0.5f, from.y + height + 0.02f, from.z + 0.2f }, end = head + Vec3f{ 0.8f, 0, 0.25f };
    const Vec3f across = (end - head).Cross(Up).Normalize() * 0.13f;
    Shape&      rake   = joinery.Trim(Ash).Beam(head, end, 0.009f).Beam(head - across, head + across, 0.011f);
    // Steps of a quarter are exact in floating point, so the ninth tooth, at 1, isn't lost.
    for (float tooth = -1; tooth <= 1; tooth += 0.25f)
        rake.Beam(head + across * tooth, head + across * tooth - Up * 0.035f, 0.005f);
}

/// Two rows of opened sheaves, ears to ears, as the flails have left them.
void SpreadSheaves(Joinery& joinery)
{
    constexpr float length = 0.42f, apart = 0.2f, gap = 0.04f, stalk = 0.0035f;
    constexpr int   stalks = 46;

    Shape& straw = joinery.Trim(Straw);
    for (float x = ThreshingFloor.x - 0.8f * ThreshingHalf.x; x < ThreshingFloor.x + 0.8f * ThreshingHalf.x; x += apart)
        for (const float side : { -1.0f, 1.0f }) {
            // Sheaves are 0.2 apart, which makes 10 here, so that adding side gives both rows
            // numbers of their own: 149 and 151 at x = 3.
            const int sheaf = static_cast<int>(50 * x + side);
            if (Random(sheaf, 0, 75) < 0.35f)
                continue;  // carried off
            const float lean = 1.1f * (Random(sheaf, 1, 75) - 0.5f), off = 0.35f * Random(sheaf, 2, 75) - 0.1f;
            for (int i = 0; i < stalks; ++i) {
                // A stalk takes four rolls, 0 to 3, so i counts by fours to keep stalks from
                // sharing them.
                const auto  roll  = [&](int which) { return Random(sheaf, 4 * i + which, 76); };
                const float angle = (side > 0 ? 0 : K_Pi) + lean + 0.9f * (roll(0) - 0.5f);
                // off can fall to -0.1 and take the ears 0.06 past the middle, where the two rows
                // mingle.
                const Vec3f ears  = ThreshingFloor + Vec3f{ x - ThreshingFloor.x + 0.16f * (roll(1) - 0.5f), 0.01f, side * (gap + off) };
                const Vec3f way = Around(angle, length * (0.7f + 0.4f * roll(2))), beside = Up.Cross(way).Normalize() * stalk;
                const Vec3f near = ears + Up * (0.02f * roll(3)), far = ears + way;
                straw.Quad(near - beside, far - beside, far + beside, near + beside);
            }
        }
}

/// From pegs: a coil of rope, a sieve and two horseshoes.
void HangThings(Joinery& joinery)
{
    constexpr int sides = 16;

    const auto ring = [&](const Stuff& stuff, const Vec3f& middle, float radius, float thick, float open = 0) {
        const auto at = [&](float share) {
            // The gap lies at the bottom and reaches open to both sides: 0.6 leaves out 1.2 of the
            // full turn's 6.28. With 0 the ring closes, as its last end meets the first.
            const float turn = -K_Pi / 2 + open + (2 * K_Pi - 2 * open) * share;
            return middle + Vec3f{ radius * std::cos(turn), radius * std::sin(turn), 0 };
        };
        Shape& shape = joinery.Trim(stuff);
        for (int i = 0; i < sides; ++i)
            shape.Beam(at(static_cast<float>(i) / sides), at(static_cast<float>(i + 1) / sides), thick);
    };
    constexpr float wall = 0.03f;
    for (const float coil : { 0.0f, 1.0f, 2.0f })
        ring(Sacking, { 4.85f + 0.012f * coil, 1.45f - 0.01f * coil, wall + 0.012f * coil }, 0.13f, 0.009f);
    ring(Ash, { 5.35f, 1.5f, wall }, 0.15f, 0.02f);
    for (const float x : { 5.62f, 5.72f })
        ring(Iron, { x, 1.62f, wall }, 0.04f, 0.008f, 0.6f);
}

}  // namespace

void DressBarn(Level& level, Joinery& joinery)
{
    constexpr Vec3f x{ 1, 0, 0 }, z{ 0, 0, 1 };

    BrickUpWindow(joinery, { 10.9f, 0.45f, 0 }, x);
    BrickUpWindow(joinery, { 4.1f, 0.42f, 0 }, x);
    BrickUpWindow(joinery, { 0, 0.5f, 5.6f }, -z);
    BrickUpWindow(joinery, { Length, 0.48f, 4.6f }, z);
    SpreadMalt(joinery, { 8.35f, LoftHeight, 6.95f }, { 9.9f, LoftHeight, 7.55f });
    SpreadSheaves(joinery);
    HangThings(joinery);
    // Goes to the level in a shape of its own, while the things above stay in the joinery until
    // that is finished.
    SpinCobwebs(level);
}

}  // namespace barn
