/*
 * Builds a beck with its bed, banks, bridges and water, and the things that float or stand in it.
 * A BeckLine turns a few points into evenly spaced marks; the pieces then ask it for places and
 * headings by the distance along it and the distance to the left, with the water at height 0.
 * Surfaces are laid along it as strips. Props, effects and materials are entered into the level
 * under a name, for the most part behind IsFirst, and the Put functions then place them. Volumes
 * with class names mark where vessels are to be held, caught or hidden.
 */
#include "Pieces/Beck.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ground.h"
#include "Pieces/Pickups.h"
#include "Pieces/Rocks.h"
#include "Vocabulary/Sounds.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

namespace {

// The constructor and GetMiddle both count on this spacing, which turns a distance into an index:
// 1.1 along the line is 4.4 spacings, so it lies between marks 4 and 5.
constexpr float MarkSpacing = 0.25f;
constexpr float Depth       = 0.6f;
constexpr Vec3f Bark{ 0.55f, 0.38f, 0.22f }, Twine{ 0.85f, 0.78f, 0.55f }, Foam{ 0.85f, 0.93f, 0.97f };

/// Between b and c, on a curve through all four.
Vec3f CurveThrough(const Vec3f& a, const Vec3f& b, const Vec3f& c, const Vec3f& d, float t)
{
    // At t = 0 this gives b and at t = 1 it gives c. The slope at b is half of c - a, and the next
    // piece uses the same rule at c, so the pieces join without a kink.
    return b + ((c - a) + ((2 * a - 5 * b + 4 * c - d) + (3 * (b - c) + d - a) * t) * t) * (t / 2);
}

/// The same across all along the beck: from one point to another, each to the left of its middle and above its water.
Spot PutStrip(Spot in, const BeckLine& line, const Vec2f& from, const Vec2f& to, const std::string& material)
{
    // A patch is about one unit wide and at most one long. A length of 10.25 gives 11 rows of 0.93
    // each, and a narrow strip still gets one column.
    const int columns = std::max(static_cast<int>(std::round(to.x - from.x)), 1), rows = static_cast<int>(std::ceil(line.GetLength()));

    // Both functions refer to variables of this call, so the strip has to be written before it
    // returns.
    writer::Surface strip{ .Columns = columns, .Rows = rows, .Material = [&](int, int) { return material; } };
    strip.Place = [&](float column, float row) {
        const Vec2f across = from + (to - from) * (column / static_cast<float>(columns));
        return line.At(line.GetLength() * row / static_cast<float>(rows), across.x) + K_UpAxis * across.y;
    };
    const std::string name = in.GetLevel().MakeName("BECK");
    writer::AddSurface(in.GetLevel().File, name, strip);
    return in.Put(name, {});
}

// PutStrip is given names of material animations. A material that stays still therefore gets one
// without any movement, once in a level.
std::string UseOnPatches(Level& level, const std::string& material)
{
    const std::string name = "BECK_" + material;
    if (level.IsFirst(name))
        writer::AddMaterialAnim(level.File, name, { .Material = material });
    return name;
}

/// Soft streaks along the current, which grow thin towards both sides. No shadow falls on them, as on the water.
writer::Bitmap PaintFoam()
{
    constexpr int   size     = 512;
    constexpr float thickest = 0.7f;

    writer::Bitmap picture(size, size);
    picture.Kind = Transparency::Blended;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / size, v = (static_cast<float>(y) + 0.5f) / size;
            // Aside is 0 in the middle and 1 at both edges. Halfway out, 1 - 0.25 leaves three
            // quarters of the thickness, and at the edges nothing is left to show a border.
            const float aside = std::abs(2 * u - 1), streaks = 0.6f * Noise(u, v, 11, 2, 75) + 0.4f * Noise(u, v, 23, 5, 76);
            picture.At(x, y) = { Foam.x, Foam.y, Foam.z, thickest * (1 - aside * aside) * Smooth(0.35f, 0.8f, streaks) };
        }
    return picture;
}

/// It drifts along in soft puffs and streaks, and hides the hard edges of what is painted on the water.
void PutFroth(Spot in, const BeckLine& line, float from, float to, const std::function<float(float along)>& left, float flow)
{
    constexpr float apart = 0.45f, aside[] = { 0.16f, -0.05f, -0.17f, 0.06f }, aboveWaves = 0.01f;

    const Spray puffs{ .Looks    = Spray::Look::Puff,
                       .Color    = Foam,
                       .Count    = 18,
                       .Size     = 0.1f,
                       .Growth   = 2,
                       .Speed    = flow,
                       .Spread   = 0.1f,
                       .Lifetime = 0.9f,
                       .Opacity  = 0.7f,
                       .LiesFlat = true };
    const Spray streaks{ .Looks    = Spray::Look::Streak,
                         .Color    = Foam,
                         .Count    = 22,
                         .Size     = 0.03f,
                         .Speed    = flow,
                         .Spread   = 0.25f,
                         .Lifetime = 0.9f,
                         .Opacity  = 0.36f };
    OfferEffect(in.GetLevel(), "FX_WHITE_PUFFS", { puffs.Steady(in.GetLevel()) });
    OfferEffect(in.GetLevel(), "FX_WHITE_STREAKS", { streaks.Steady(in.GetLevel()) });
    int number = 0;
    // Stops one step short of the end, so that the last spray doesn't drift far beyond the strip.
    // The four offsets take turns, which keeps the row from looking like a line.
    for (float along = from; along < to - apart; along += apart, ++number) {
        const float within                        = Smooth(from, from + 1, along) * aside[number % std::size(aside)];  // it begins as a tip
        const Vec3f place                         = line.At(along, left(along) + within) + K_UpAxis * aboveWaves;
        const float heading                       = line.HeadingAt(along);
        // Put takes a heading alone. The puffs need a quarter turn about the x axis as well, so
        // their whole rotation is set by hand.
        in.Put("FX_WHITE_PUFFS", place)->Rotation = Quat::SetAxisAngle(heading, K_UpAxis) * Quat::SetAxisAngle(K_Pi / 2, { 1, 0, 0 });
        in.Put("FX_WHITE_STREAKS", place, heading + K_Pi);  // they fly backwards
    }
}

/// A footbridge on a low arch. The vault grows dark within. Either nobody sees what lies behind it, or it is a tunnel that takes rafts in,
/// to a quay with a lantern, where they lie still.
void PutBridge(Spot in, const BeckLine& line, float along, bool isTunnel)
{
    constexpr int   stones = 13, courses = 4;
    constexpr float halfDepth = 0.17f, halfWidth = BeckLine::HalfWidth + 0.35f, top = 0.58f, span = 0.78f, rise = 0.44f, ring = 0.045f,
                    joint = 2.1f * ring;
    constexpr float quay = QuayFrom, quayHeight = QuayHeight, wall = quay + 0.4f, tunnel = BeckLine::BehindArch + 0.75f;
    constexpr Vec3f dark{ 0.015f, 0.025f, 0.035f }, wet{ 0.6f, 0.6f, 0.5f }, lit{ 0.34f, 0.23f, 0.13f }, mortar{ 0.2f, 0.2f, 0.21f };

    // The bridge lies along z, with its mouth at -halfDepth. A footbridge ends at +halfDepth and
    // has two mouths; a tunnel has one and runs on to its far end.
    const float          end       = isTunnel ? tunnel : halfDepth;
    const float          narrowing = isTunnel ? 0 : 0.25f;  // towards where it is dark: it looks longer
    const writer::Bounds room{ { -halfWidth, -Depth, -halfDepth }, { halfWidth, top, end } };
    // A point on the half ellipse of the opening: stone goes from 0 on one side to 13 on the
    // other, wider pushes it outwards, and share goes from the face (0) to the inner end (1). For
    // the footbridge, that end is the middle and three quarters of the size.
    const auto           onBow = [&](int stone, float wider, float share) {
        const float turn = K_Pi * static_cast<float>(stone) / stones, size = 1 - narrowing * share;
        return Vec3f{ (span + wider) * size * std::cos(turn), (rise + wider) * size * std::sin(turn),
                      std::lerp(halfDepth, isTunnel ? -end : 0, share) };
    };
    Shape bridge;
    bridge.Use("STONE", 0.6f).Box(room.Min, { -span, top, end }).Box({ span, -Depth, -halfDepth }, room.Max);
    for (const float heading : { 0.0f, K_Pi }) {
        bridge.At({}, heading);
        // Turned by K_Pi, the face at +halfDepth comes to lie at -halfDepth, and a depth of -end
        // at +end. That is the tunnel's one mouth, so its other heading is left out.
        for (int i = 0; i < stones && !(isTunnel && heading == 0); ++i) {
            const Vec3f a = onBow(i, 0, 0), b = onBow(i + 1, 0, 0);
            bridge.Use("STONE", 0.6f).Tint({}, 0).Quad(b, a, { a.x, top, a.z }, { b.x, top, b.z });
            bridge.Use("STONE", 0.35f);
            for (int course = 0; course < courses; ++course) {
                // Each course takes its colour from where it begins: 0, 0.25, 0.5 and 0.75 of the
                // way from wet to dark or lit.
                const float from = static_cast<float>(course) / courses, to = from + 1.0f / courses;
                bridge.Tint(Mix(wet, isTunnel ? lit : dark, from) * (0.7f + 0.6f * Random(i, course, 47)), 1)
                    .Quad(onBow(i, 0, from), onBow(i + 1, 0, from), onBow(i + 1, 0, to), onBow(i, 0, to));
            }
            // The mortar stands this little in front of the wall. In the same plane, the two would
            // flicker through each other.
            const Vec3f proud{ 0, 0, 0.004f };
            bridge.Tint(mortar, 1).Quad(onBow(i, joint, 0) + proud, a + proud, b + proud, onBow(i + 1, joint, 0) + proud);
            const float shade = 0.6f + 0.25f * Random(i, 0, 46);
            // Each stone leaves out 4 percent at either end, and the mortar shows in these joints.
            // Its band reaches out to 2.1 * ring, while the stones' middles lie at 1 * ring.
            bridge.Tint({ shade, shade, shade }, 0.5f)
                .Beam(Vec3f::Lerp(onBow(i, ring, 0), onBow(i + 1, ring, 0), 0.04f),
                      Vec3f::Lerp(onBow(i, ring, 0), onBow(i + 1, ring, 0), 0.96f), ring);
        }
    }
    bridge.At({}).Use("STONE", 0.35f).Tint(Vec3f{ 0.5f, 0.5f, 0.5f }, 0.3f);
    bridge.Box({ -halfWidth - 0.04f, top, -halfDepth - 0.04f }, { halfWidth + 0.04f, top + 0.05f, end + 0.04f });
    // One box closes the whole bridge, which will do where nobody passes. The tunnel replaces it
    // further down.
    bridge.Mesh.Boxes = { { room } };
    if (isTunnel) {
        const writer::Bounds landing{ { -span, -Depth, quay }, { span, quayHeight, end } };
        bridge.Tint(lit, 0.8f).Box(landing.Min, landing.Max);
        // Seen from the water only: a film looks back through it.
        bridge.Tint(lit * 0.5f, 1).Quad({ span, 0, wall }, { -span, 0, wall }, { -span, top, wall }, { span, top, wall });
        bridge.Use("TIMBER", 0.4f)
            .Tint({ 0.3f, 0.2f, 0.1f }, 0.7f)
            .At({ 0.5f, quayHeight, quay + 0.15f })
            .Cylinder(0.016f, 0.014f, 0.1f, 6);
        AddLampGlass(bridge.Use("GLOW").At({ 0.5f, quayHeight + 0.1f, quay + 0.15f }), 0.03f, 0.04f, 0.08f);
        bridge.At({});
        // Walls, ceiling and quay as boxes of their own, which leave the way free between -span
        // and span and up to the height of the bow. A change to the opening must be made in these
        // as well as in onBow.
        bridge.Mesh.Boxes = { { { room.Min, { -span, top, end } } },
                              { { { span, -Depth, -halfDepth }, room.Max } },
                              { { { -span, rise, -halfDepth }, { span, top, end } } },
                              { landing } };
    } else {
        constexpr Vec3f land{ span - 0.05f, 0.15f, halfDepth - 0.04f };  // it rises behind the water's end
        // A flat disc that closes the vault in the middle. Its size is that of the narrowed bow at
        // share 1, 0.585 by 0.33, so no gap is left around it.
        bridge.Use("PAINT").Tint(dark, 1).Ball({}, { span * (1 - narrowing), rise * (1 - narrowing), 0.008f }, 28);
        bridge.Box({ -land.x, 0, -land.z }, land);
    }
    in.Build(bridge, line.At(along), line.HeadingAt(along));
}

/// Held where its handle crosses the origin; its bowl hangs down.
void OfferPaddle(Level& level)
{
    // Each kind of vessel asks for the paddle, and the first one in a level adds it.
    if (!level.IsFirst("IT_SPOON"))
        return;
    Shape spoon;
    spoon.Use("PAINT").Tint({ 0.85f, 0.68f, 0.42f }, 1).Beam({ 0, 0.045f, 0 }, { 0, -0.17f, 0 }, 0.0035f);
    spoon.Ball({ 0, -0.195f, 0 }, { 0.023f, 0.036f, 0.006f }).Ball({ 0, 0.047f, 0 }, { 0.006f, 0.006f, 0.006f }, 6);
    spoon.Mesh.IsSolid = false;
    level.AddProp("IT_SPOON", spoon, { .CastsShadow = false });
    level.Offer("IT_SPOON");
}

void AddVessel(Level& level, const std::string& name, Shape shape, const writer::Bounds& hull, float knockPitch)
{
    // The hull box takes the place of the mesh in collisions: a vessel touches as a plain wooden
    // block, however finely its shape is made. The shape comes by value, so the caller's stays as
    // it was.
    shape.Mesh.IsSolid = false;
    level.AddProp(
        name, shape,
        { .Spheres     = { { "COLLECT", { 0, 0, 0, 0.15f }, 0 } },
          .Boxes       = { { hull, SurfaceOf(FloorKind::Wood) } },
          .Defines     = "MASSEVOLUMIQUE 450",
          .Sounds      = { { Sound::BodyImpact, Synth().Tone(0.15f, knockPitch, knockPitch / 2, 0.6f).Hiss(0.3f, 1500, 700, 0.3f).Once() },
                           { Sound::Rolling, Synth().Whoosh(0.6f, 900, 600, 0.3f).At(0.3f).Whoosh(0.6f, 700, 900, 0.3f).Loop(0.6f) } },
          .CastsShadow = false });
    OfferPaddle(level);
}

constexpr int   Logs      = 5;
// Half of five logs of 0.06 each is 0.15. Their middles then lie at -0.12, -0.06, 0, 0.06 and
// 0.12.
constexpr float LogRadius = 0.03f, RaftHalfWidth = Logs * LogRadius;

// The origin lies on top of the logs, so the hull goes down from 0 by one log's thickness, as
// MakeLogRaft builds it.
void AddRaft(Level& level)
{
    AddVessel(level, "V_RAFT", MakeLogRaft(), { { -RaftHalfWidth, -2 * LogRadius, -RaftHalfLength }, { RaftHalfWidth, 0, RaftHalfLength } },
              150);
}

/// Open, with its spine along the way. The rider sits below its origin, and ahead of it. Behind him one reads of a sheep under the moon.
void AddBook(Level& level)
{
    // Heights count from the origin, which lies above the pages. A leaf is highest about a third
    // of the way out, where riseAt gives -0.075 - 0.004 + 0.022 = -0.057.
    constexpr float pages = -0.075f, cover = pages - 0.045f, halfWidth = 0.18f, halfLength = 0.27f, curve = 0.022f;
    constexpr int   lines = 13, leaves = 4;
    constexpr Vec3f paper{ 0.78f, 0.64f, 0.42f }, ink{ 0.16f, 0.12f, 0.2f }, night{ 0.12f, 0.2f, 0.5f }, cream{ 1, 0.95f, 0.75f };

    // From the spine to the outer edge: a leaf rises out of the fold, and bends down.
    const auto riseAt = [=](float out) { return pages - 0.004f + curve * std::sin(K_Pi * std::pow(out, 0.6f)); };

    Shape book;
    book.Use("PAINT").Tint({ 0.55f, 0.1f, 0.16f }, 1);
    book.Box({ -halfWidth - 0.012f, cover - 0.005f, -halfLength - 0.012f }, { halfWidth + 0.012f, cover + 0.022f, halfLength + 0.012f });
    for (const float side : { -1.0f, 1.0f }) {
        // On the topmost leaf, from so far out to there and from so far ahead to there.
        const auto print = [&](const Vec3f& color, const Vec2f& out, const Vec2f& ahead, float above) {
            // One side is the mirror image of the other, which would turn its faces over. Running
            // u the other way there makes x fall with u on both, so both pages face the same way.
            book.Tint(color, 1).Sheet(8, 1, { 1, 1 }, [&](float u, float v) {
                const float at = std::lerp(out.x, out.y, side < 0 ? u : 1 - u);
                return Vec3f{ side * halfWidth * at, riseAt(at) + above, std::lerp(ahead.x, ahead.y, v) };
            });
        };
        // Box gets its smaller corner first, and on the left side the product with side swaps the
        // two.
        const auto [left, right] = std::minmax({ side * 0.004f, side * halfWidth });
        book.Tint(paper, 1).Box({ left, cover, -halfLength }, { right, pages - 0.012f, halfLength });
        // The lowest leaf comes first and is the widest. Each next one lies 0.003 higher and ends
        // 0.012 of the width earlier, so the edges show as steps, light and dark in turn.
        for (int leaf = 0; leaf < leaves; ++leaf)  // their edges are seen
            print(paper * (1 - 0.16f * static_cast<float>(leaf % 2)), { 0, 1 - 0.012f * static_cast<float>(leaf) },
                  { -halfLength + 0.004f * static_cast<float>(leaf), halfLength }, -0.003f * static_cast<float>(leaves - 1 - leaf));
        const bool hasPicture = side > 0;
        for (int i = 0; i < lines; ++i) {
            const float z = halfLength * 0.86f * (2 * static_cast<float>(i) / (lines - 1) - 1);
            // The page with the picture has lines in one half only: z is 0 for number 6, so
            // numbers 7 to 12 are printed, and the picture fills the other half.
            if (!hasPicture || z > 0)
                print(ink, { 0.16f, 0.9f - 0.25f * Random(i, static_cast<int>(side), 44) }, { z - 0.0045f, z + 0.0045f }, 0.0015f);
        }
        if (!hasPicture)
            continue;
        // Flat discs a little above the page. At 0.004 they clear the night sky, which is printed
        // at 0.0015.
        const auto draw = [&](const Vec3f& color, float out, float z, const Vec2f& size) {
            book.Tint(color, 1).Ball({ side * halfWidth * out, riseAt(out) + 0.004f, z }, { size.x, 0.002f, size.y }, 12);
        };
        print(night, { 0.14f, 0.9f }, { -0.24f, -0.03f }, 0.0015f);
        draw(cream, 0.72f, -0.07f, { 0.02f, 0.02f });
        for (const float curl : { -1.0f, 0.0f, 1.0f })
            draw({ 1, 1, 1 }, 0.5f + 0.1f * curl, -0.15f + 0.006f * std::abs(curl), { 0.022f, 0.026f });
        draw(ink, 0.29f, -0.14f, { 0.013f, 0.013f });
        for (const float leg : { -1.0f, 1.0f })
            draw(ink, 0.5f + 0.09f * leg, -0.192f, { 0.004f, 0.016f });
    }
    book.Tint({ 0.95f, 0.75f, 0.2f }, 1).Box({ -0.008f, pages - 0.004f, -halfLength - 0.06f }, { 0.008f, pages + 0.001f, halfLength });
    AddVessel(level, "V_Book", book, { { -halfWidth, cover - 0.005f, -halfLength }, { halfWidth, pages, halfLength } }, 95);
}

/// Arms of foam wind down into a dark eye. They run out softly on all sides.
writer::Bitmap PaintSwirl()
{
    constexpr int   size = 512, arms = 5;
    constexpr float winding = 1.1f;  // turns, from the eye to the rim
    constexpr Vec3f depths{ 0.01f, 0.05f, 0.08f };

    writer::Bitmap picture(size, size);
    picture.Kind = Transparency::Blended;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / size, v = (static_cast<float>(y) + 0.5f) / size;
            const float away = 2 * std::hypot(u - 0.5f, v - 0.5f), angle = std::atan2(v - 0.5f, u - 0.5f) / (2 * K_Pi);
            // The number of arms must be whole. Where the angle jumps from 0.5 to -0.5 the sum
            // changes by five full turns, and the streaks meet without a seam.
            const float ragged = Cloud(u, v, 12, 73, 4), streak = Wave(arms * (angle + winding * std::sqrt(away)) + 0.35f * ragged);
            const float inRing = Smooth(0.16f, 0.42f, away) * Smooth(0.98f, 0.8f, away);
            const float foam   = inRing * Smooth(0.1f, 0.95f, streak) * (0.45f + 0.55f * Smooth(0.3f, 0.6f, ragged));
            // Foam laid over the dark, as one layer. With foam 0.5 and dark 0.4 the alpha is 1 -
            // 0.5 * 0.6 = 0.7, and the foam's share of the colour is 0.5 / 0.7 = 0.71. Where both
            // are 0 there is nothing to divide by, hence the test.
            const float dark = 0.85f * Smooth(0.75f, 0.1f, away), alpha = 1 - (1 - foam) * (1 - dark);
            const Vec3f color = Mix(depths, Foam, alpha > 0 ? foam / alpha : 0);
            picture.At(x, y)  = { color.x, color.y, color.z, alpha };
        }
    return picture;
}

/// All of it lies lower than the logs of a raft.
Shape MakeSwirl(Level& level, float radius)
{
    constexpr int   around = 40, rings = 6;
    constexpr float rim = 0.006f;

    if (level.IsFirst("SWIRL"))
        AddPainted(level, "SWIRL", PaintSwirl(), Cutout());
    Shape swirl;
    // U goes around and v from the middle to the rim, so the first row falls together in one
    // point.
    swirl.Use("SWIRL").Sheet(around, rings, { 1, 1 }, [&](float u, float v) {
        return Vec3f{ -Wave(u), 0, Swell(u) } * (radius * v) + K_UpAxis * rim;
    });
    // The picture is a view from above, not one wound around the sheet. The texture therefore
    // follows the position: -radius becomes 0, the middle 0.5 and +radius 1.
    for (writer::MeshVertex& vertex : swirl.Mesh.Vertices)
        vertex.Uv = { 0.5f + 0.5f * vertex.Position.x / radius, 0.5f + 0.5f * vertex.Position.z / radius };
    return Unsolid(swirl);
}

/// A volume around its node.
Spot PutZone(Spot in, const std::string& agentClass, const Vec3f& place, const Vec3f& halfSize, float heading = 0)
{
    // The box is given by its middle and half its size, unlike the bounds of the shapes, which
    // have two corners.
    return in.PutVolume({ .Boxes = { { {}, halfSize } }, .Id = agentClass }, place, heading);
}

}  // namespace

// ---- The line ------------------------------------------------------------------------------------------------------

BeckLine::BeckLine(const std::vector<Vec3f>& points) : Marks{ points.front() }
{
    // A step sets one mark at most, so the steps must stay shorter than the spacing. With 400 of
    // them, a leg between two points can be nearly 100 long before the marks fall behind.
    constexpr int steps = 400;

    const size_t last = points.size() - 1;
    for (size_t i = 0; i < last; ++i) {
        // The curve needs a neighbour on each side, so the ends get one by mirroring: with points
        // at 0 and 4, the one before lies at -4. At least two points are needed.
        const Vec3f before = i > 0 ? points[i - 1] : 2 * points[0] - points[1];
        const Vec3f after  = i + 1 < last ? points[i + 2] : 2 * points[last] - points[i];
        for (int step = 1; step <= steps; ++step) {
            const Vec3f point = CurveThrough(before, points[i], points[i + 1], after, static_cast<float>(step) / steps);
            // A mark is set once the curve is more than one spacing away from the last, and at
            // exactly that distance. What remains at the end is shorter than a spacing and is
            // dropped, so the line may stop just before its last point.
            if (Vec3f way = point - Marks.back(); way.ClampNormMax(MarkSpacing))
                Marks.push_back(Marks.back() + way);
        }
    }
    Length = MarkSpacing * static_cast<float>(Marks.size() - 1);
}

/// Straight on beyond its ends.
Vec3f BeckLine::GetMiddle(float along) const
{
    // The index is held so that a next mark exists, but the share is not. With 41 marks, 10.5
    // along gives mark 39 and a share of 3, which goes on in the direction of the last two.
    const float mark = K_Clamp(std::floor(along / MarkSpacing), 0, static_cast<float>(Marks.size() - 2));
    const auto  i    = static_cast<size_t>(mark);
    return Vec3f::Lerp(Marks[i], Marks[i + 1], along / MarkSpacing - mark);
}

// Taken from one spacing before to one behind, so that it turns gradually and doesn't jump at a
// mark. Heading 0 looks along +z.
float BeckLine::HeadingAt(float along) const
{
    const Vec3f way = GetMiddle(along + MarkSpacing) - GetMiddle(along - MarkSpacing);
    return std::atan2(way.x, way.z);
}

Vec3f BeckLine::At(float along, float left) const
{
    const float heading = HeadingAt(along);
    // The direction to the left is level and at right angles to the way: at heading 0 it is +x.
    // The height is that of the middle.
    return GetMiddle(along) + Vec3f{ std::cos(heading), 0, -std::sin(heading) } * left;
}

std::vector<Vec3f> BeckLine::GetWay(float from, float to) const
{
    constexpr float stride = 2;

    // Rounded down, so the legs are 2 long or more: from 0 to 7 there are three of 2.33. There is
    // at least one, and both ends are always in the list.
    const int          legs = std::max(static_cast<int>((to - from) / stride), 1);
    std::vector<Vec3f> way;
    for (int i = 0; i <= legs; ++i)
        way.push_back(At(std::lerp(from, to, static_cast<float>(i) / static_cast<float>(legs))));
    return way;
}

// ---- The pieces ----------------------------------------------------------------------------------------------------

Spot PutBeck(Spot in, const BeckLine& line, float flow, const std::string& banks)
{
    // The bed is narrower than the upper edge by 0.05 on each side, so the walls lean outwards a
    // little.
    constexpr float bed = BeckLine::HalfWidth - 0.04f, edge = BeckLine::HalfWidth + 0.01f, outer = edge + BeckLine::BankWidth;
    constexpr float top = BeckLine::BankHeight, kerb = edge + 0.13f;

    Level& level = in.GetLevel();
    if (level.IsFirst("BANK_STONE"))  // seen between the stones that lie along it: as dark as a gap
        writer::AddMaterial(level.File, "BANK_STONE", { .Color = 0.3f * GritColor, .Diffuse = "GRIT_PICTURE" });
    const std::string stone = UseOnPatches(level, "WET_STONE"), side = UseOnPatches(level, "BANK_STONE"),
                      grass = UseOnPatches(level, banks), water = level.MakeName("CURRENT");
    // The flow is in patches a second and must be above 0: at 0.5, a round takes two seconds. The
    // picture has then moved by its whole height and can start over unseen.
    const float round = 1 / flow;  // the water runs as its picture does, a patch in each round
    writer::AddMaterialAnim(level.File, water,
                            { .Material = "BECK", .Length = round, .Offset = { { 0, {} }, { round, { 0, -1, 0, 0 } } } });

    // From bank to bank, each strip begins at the very point where the one before ends. Whoever
    // moves one edge must move it in both strips, or a gap opens.
    PutStrip(in, line, { -outer, top }, { -kerb, top }, grass);
    PutStrip(in, line, { -kerb, top }, { -edge, top }, side);
    PutStrip(in, line, { -edge, top }, { -bed, -Depth }, side);
    PutStrip(in, line, { -bed, -Depth }, { bed, -Depth }, stone);
    PutStrip(in, line, { bed, -Depth }, { edge, top }, side);
    PutStrip(in, line, { edge, top }, { kerb, top }, side);
    PutStrip(in, line, { kerb, top }, { outer, top }, grass);
    PutBridge(in, line, 0, false);
    PutBridge(in, line, line.GetLength() - BeckLine::BehindArch, true);
    // The water reaches 0.1 into the walls on both sides, so its border can't be seen. This strip
    // is the one the caller gets.
    return PutStrip(in, line, { -edge - 0.1f, 0 }, { edge + 0.1f, 0 }, water).Named("BECK");
}

Spot PutWhiteWater(Spot in, const BeckLine& line, float from, float to, const std::function<float(float along)>& left, float flow)
{
    constexpr float halfWidth = 0.3f, tapers = 1, aboveWaves = 0.004f;

    Level& level = in.GetLevel();
    if (level.IsFirst("WHITE_WATER")) {
        writer::Material foam = Cutout();
        // The foam lies above the water and would be touched first, so it carries the marks of
        // deep, flowing water itself. Across the current the picture is clamped and not repeated.
        foam.Flags            = FlagSet{ MaterialFlag::Default, MaterialFlag::ClampU }.ToWord();
        foam.CollisionWord =
            SurfaceFlag::Water | SurfaceFlag::Flows | ToSurfaceFlags(FloorKind::Water) | ToSurfaceFlags(GroundBehaviour::DeepWater);
        AddPainted(level, "WHITE_WATER", PaintFoam(), foam);
    }
    const std::string name = level.MakeName("WHITE_WATER"), anim = name + "_ANIM";
    // A patch is not quite one unit long, and the time makes up for it: 7.4 in 7 rows is 1.06
    // each, which at a flow of 0.5 takes 2.11 seconds. The stretch must be at least half a unit
    // long to have a row.
    const float       rows = std::round(to - from), round = (to - from) / rows / flow;
    writer::AddMaterialAnim(level.File, anim,
                            { .Material = "WHITE_WATER", .Length = round, .Offset = { { 0, {} }, { round, { 0, -1, 0, 0 } } } });
    writer::Surface strip{ .Rows = static_cast<int>(rows), .Material = [&](int, int) { return anim; } };
    strip.Place = [&](float column, float row) {
        // Over the first and the last unit the strip narrows down to nothing. PutFroth starts as a
        // tip in the same way.
        const float along = std::lerp(from, to, row / rows), half = halfWidth * Smooth(0, tapers, std::min(along - from, to - along));
        return line.At(along, left(along) + half * (2 * column - 1)) + K_UpAxis * aboveWaves;
    };
    writer::AddSurface(level.File, name, strip);
    PutFroth(in, line, from, to, left, flow);
    return in.Put(name, {});
}

Shape MakeLogRaft()
{
    Shape raft;
    for (int i = 0; i < Logs; ++i) {
        // The outer logs are shorter: at 0.12 from the middle, each end lies 0.03 further in,
        // apart from the random part. The number of the log feeds the random, so the raft looks
        // the same each time.
        const float x   = LogRadius * static_cast<float>(2 * i + 1) - RaftHalfWidth,
                    end = RaftHalfLength + 0.02f * Random(i, 0, 43) - 0.25f * std::abs(x) + 0.01f;
        const auto bark = [&](float around, float along) {
            return Vec3f{ x - LogRadius * std::cos(2 * K_Pi * around), LogRadius * (std::sin(2 * K_Pi * around) - 1),
                          end * (2 * along - 1) };
        };
        raft.Use("PLANKS").Tint(Bark * (0.8f + 0.4f * Random(i, 1, 43)), 0.6f).Sheet(10, 1, { 0.4f, 1 }, [&](float u, float v) {
            return bark(1 - u, 1 - v);
        });
        raft.Sheet(10, 1, { 0.4f, 1 }, [&](float u, float v) { return bark(u, 1 - v); });
        raft.Use("PAINT").Tint({ 0.9f, 0.76f, 0.52f }, 1);
        for (const float z : { -end, end })
            raft.Ball({ x, -LogRadius, z }, { LogRadius, LogRadius, 0.004f });
        raft.Tint(Twine, 1);
        // Flat discs that stand out 0.004 from the bark. Two close together on each half look like
        // twine wound around the log.
        for (const float z : { -0.14f, -0.128f, 0.128f, 0.14f })
            raft.Ball({ x, -LogRadius, z }, { LogRadius + 0.004f, LogRadius + 0.004f, 0.008f });
    }
    return raft;
}

Spot PutRaft(Spot in, const Vec3f& place, float heading)
{
    if (in.GetLevel().IsFirst("V_RAFT"))
        AddRaft(in.GetLevel());
    // The prop's origin is the top of its logs, so it is put at the height of the deck and not on
    // the water.
    return in.Put("V_RAFT", place + K_UpAxis * DeckHeight, heading);
}

Spot PutBook(Spot in, const Vec3f& place, float heading)
{
    if (in.GetLevel().IsFirst("V_Book"))
        AddBook(in.GetLevel());
    // With the origin 0.1 up, the flat of the pages is 0.025 above the given place and the
    // underside of the cover 0.025 below it.
    return in.Put("V_Book", place + K_UpAxis * 0.1f, heading);
}

Spot PutMooring(Spot in, const Vec3f& place)
{
    // Centred at the height where a raft has its origin.
    return PutZone(in, "RaftImmobileAgent_G", place + K_UpAxis * DeckHeight, { 0.4f, 0.4f, 0.4f }).Named("MOORING");
}

Spot PutJetty(Spot in, const BeckLine& line, float along, float side)
{
    constexpr float halfWidth = 0.2f, halfLength = 0.36f, plank = 0.08f, thickness = 0.02f, middle = BeckLine::HalfWidth - 0.28f;
    constexpr float height = BeckLine::BankHeight + 0.015f;

    Shape jetty;
    jetty.Use("TIMBER", 0.4f);
    // Nine planks of 0.08 make 0.72, the full length. The small addition keeps the last one from
    // being lost to rounding.
    for (int i = 0; plank * static_cast<float>(i + 1) <= 2 * halfLength + 0.001f; ++i) {
        const float x = plank * static_cast<float>(i) - halfLength;
        jetty.Tint(Bark, 0.2f + 0.3f * Random(i, 0, 45)).Box({ x, -thickness, -halfWidth }, { x + plank, 0, halfWidth });
    }
    // Posts at the end towards the middle of the beck, whichever side the jetty is on. The origin
    // lies on the planks, so they start at the bed, Depth + height below, and end 0.07 above the
    // planks.
    for (const float z : { -halfWidth, halfWidth })
        jetty.Tint(Bark * 0.6f, 0.7f)
            .At({ -side * (halfLength - 0.03f), -Depth - height, z })
            .Cylinder(0.022f, 0.02f, Depth + height + 0.07f, 8);
    // Fills the space below the planks, so that a vessel bumps against the jetty and doesn't slip
    // under it.
    jetty.Mesh.Boxes = { { { { -halfLength, -Depth, -halfWidth }, { halfLength, -thickness, halfWidth } }, SurfaceFlag::Solid } };

    PutMooring(in, line.At(along));
    // Shifted towards the jetty's side, while the mooring stays in the middle of the beck. A side
    // of 1 is left and -1 is right.
    PutZone(in, "RaftMoveJumpAgent_G", line.At(along, side * 0.3f), { 1.2f, 1, 1 }, line.HeadingAt(along));
    return in.Build(jetty, line.At(along, side * middle) + K_UpAxis * height, line.HeadingAt(along)).Named("JETTY");
}

Spot PutWhirlpool(Spot in, const Vec3f& place, float radius, float heading)
{
    constexpr float round = 1.8f, past = 0.1f;  // seconds, and metres behind its middle
    constexpr int   keys = 4;

    writer::AnimFrame turning{ .Duration = round };
    // A full turn in one go would have the same rotation at both keys, and nothing would move.
    // Quarter turns leave no doubt about the way, and the last key matches the first for the next
    // round.
    for (int key = 0; key <= keys; ++key)
        turning.Rotation.push_back(
            { round * static_cast<float>(key) / keys, Quat::SetAxisAngle(2 * K_Pi * static_cast<float>(key) / keys, K_UpAxis) });
    in.Build(MakeSwirl(in.GetLevel(), radius), place + K_UpAxis * 0.002f).Animate(turning);
    PutRipples(in, place, 0.75f * radius);  // its froth, too, stays off the banks
    // From the rim on the near side to just past the middle: with a radius of 0.5, the middle at
    // -0.2 and the half size of 0.3 give -0.5 to 0.1 along the heading.
    const writer::CollisionVolume grasp{ .Boxes = { { { 0, 0, (past - radius) / 2 }, { radius, 0.4f, (past + radius) / 2 } } },
                                         .Id    = "RaftTourbillonAgent_G" };
    return in.PutVolume(grasp, place, heading).Named("WHIRLPOOL");
}

Spot PutRaftEnd(Spot in, const BeckLine& line, float along)
{
    // A thin gate across the full width, which a vessel on the water can't go around.
    return PutZone(in, "RaftHideAgent_G", line.At(along), { BeckLine::HalfWidth, 0.5f, 0.2f }, line.HeadingAt(along)).Named("RAFT_END");
}

void PutRipples(Spot in, const Vec3f& place, float girth)
{
    constexpr float aboveWaves = 0.005f;

    Level&            level = in.GetLevel();
    // The size in hundredths is part of the name, so that stones of different girth get effects of
    // their own: 0.5 gives 50. Girths that agree to the hundredth share one.
    const std::string name  = "FX_RIPPLES_" + std::to_string(static_cast<int>(100 * girth));
    const Spray       rings{ .Looks    = Spray::Look::Ring,
                             .Color    = Foam,
                             .Count    = 1,
                             .Size     = 2.2f * girth,
                             .Growth   = 1.8f,
                             .Speed    = 0,
                             .Lifetime = 2.2f,
                             .Opacity  = 0.7f };
    const Spray       froth{ .Looks    = Spray::Look::Puff,
                             .Color    = Foam,
                             .Count    = 40,
                             .Size     = 0.08f,
                             .Growth   = 1.4f,
                             .Speed    = 0.01f,
                             .Lifetime = 1,
                             .Opacity  = 0.7f,
                             .Radius   = 1.15f * girth,
                             .LiesFlat = true };
    OfferEffect(level, name, { rings.Steady(level), froth.Steady(level) });
    in.Put(name, place + K_UpAxis * aboveWaves);
}

Spot PutBoulder(Spot in, const Vec3f& place, float radius)
{
    Shape boulder;
    // The place gives the seed, so boulders at different x tend to differ in shape. A negative x
    // has to lose its sign first, as such a float has no defined value as an unsigned number.
    AddRock(boulder, {}, { radius, 0.9f * radius, radius }, 0.1f, static_cast<uint32_t>(std::abs(53 * place.x)), 0.6f);
    boulder.Mesh.Spheres = { { { 0, 0, 0, 0.95f * radius }, SurfaceFlag::Solid } };
    PutRipples(in, place, radius);
    return in.Build(boulder, place + K_UpAxis * DeckHeight).Named("BOULDER");
}

Spot PutRaftBonus(Spot in, const Vec3f& place, RaftBonus bonus)
{
    constexpr float size = 0.055f, stroke = 0.014f;

    const bool        isGood = bonus == RaftBonus::Speed;
    const std::string name   = isGood ? "IT_SPEEDRAFT" : "IT_INVERTRAFT";
    if (Level& level = in.GetLevel(); level.IsFirst(name)) {
        const Vec3f color = isGood ? Vec3f{ 0.3f, 1, 0.3f } : Vec3f{ 1, 0.25f, 0.2f };
        Shape       arrow;  // round: it turns, and is one from all sides
        // The good one has its stem below and a head that narrows upwards; for the other, both are
        // swapped and it points down. The tone goes the same way, from 600 up to 1400 or down to
        // 200.
        arrow.Use("GLOW").Tint(color * 0.7f, 1).At({ 0, isGood ? -size : 0, 0 }).Cylinder(stroke, stroke, size, 8);
        arrow.Tint(color, 1).At({ 0, isGood ? 0 : -size, 0 }).Cylinder(isGood ? size : 0, isGood ? 0 : size, size, 12);
        AddPickup(level, name, arrow, color, Synth().Tone(0.4f, 600, isGood ? 1400 : 200, 0.4f, 0.4f).Once(),
                  isGood ? "FARCOLLECT 0.6" : "");  // who nearly has it gets it
    }
    return in.Put(name, place + K_UpAxis * 0.14f);
}
