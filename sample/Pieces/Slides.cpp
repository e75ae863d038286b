/*
 * Builds slides as troughs swept along a smooth curve, and flat puddles with wavy outlines, and
 * paints the pictures for both. MakeSlide works round the slide's middle and returns it unbuilt,
 * so that GetHeightOfSlides can measure it; PutSlide makes one and builds it at once. The order of
 * its vertices matters: floor first, then banks, then tufts, since the floor is picked out by
 * number. Materials are added when a level first needs them, and shared from then on.
 */
#include "Pieces/Slides.h"

#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Pieces/Ground.h"
#include "Rendering/Material_K.h"

namespace {

// The rim stands 0.4 widths above the bottom. The fifth power keeps the middle nearly level:
// halfway out it has risen by 0.4 / 32 = 0.0125 widths.
constexpr float TroughSide = 0.4f, TroughSteepness = 5;

/// How far across a trough is that high, in widths; see GetTroughRise.
float GetTroughWidth(float rise)
{
    // Undoes GetTroughRise: 0.0125 gives 0.5 again. The clamp matters where OpenTo has pulled the
    // floor below the bottom, as a negative number has no such root here.
    return std::pow(K_Clamp(rise / TroughSide, 0, 1), 1 / TroughSteepness);
}

/// Through all points; the ends go on straight.
Vec3f FollowPoints(const std::vector<Vec3f>& points, float share)
{
    // Needs at least two points: with fewer, the upper bound of the clamp below is less than 0.
    const int   last  = static_cast<int>(points.size()) - 1;
    // Every piece between two points takes the same share, however long it is. With five points,
    // 0.6 gives 2.4: the third piece, 0.4 of the way in.
    const float way   = share * static_cast<float>(last);
    // Stays on the last piece for a share of 1 or a little more, which MakeSlide asks for when it
    // takes the heading at the far end.
    const int   from  = std::clamp(static_cast<int>(way), 0, last - 1);
    const auto  at    = [&](int i) { return points[static_cast<size_t>(std::clamp(i, 0, last))]; };
    const auto  slope = [&](int i) { return (at(i + 1) - at(i - 1)) / (i == 0 || i == last ? 1.0f : 2.0f); };

    const float u    = way - static_cast<float>(from);
    const Vec3f step = at(from + 1) - at(from), out = slope(from), in = slope(from + 1);
    // A cubic that leaves one point with slope out and reaches the next with slope in.
    // Neighbouring pieces share that slope, so the way has no kink at a point.
    return at(from) + (out + (3 * step - 2 * out - in + (out + in - 2 * step) * u) * u) * u;
}

/// Worn smooth by many bellies: fibres run from left to right in it, with crumbs that cast shadows, and it is wet in places.
writer::Bitmap PaintRuts(const Vec3f& dark, const Vec3f& pale)
{
    constexpr float aside = 0.0016f;  // from where the light comes

    const auto getHeight = [](float u, float v) {
        const float clods = Smooth(0.5f, 0.75f, Cloud(u, v, 70, 57, 2)) * Smooth(0.25f, 0.55f, Noise(u, v, 4, 7, 51));
        const float bent  = std::fmod(v + 0.02f * Noise(u, v, 4, 4, 59) + 1, 1.0f);
        return 0.35f * clods + 0.8f * Cloud(u, v, 24, 53, 6) + 0.3f * Noise(u, bent, 6, 70, 56) + 0.22f * Noise(u, bent, 24, 230, 58);
    };
    writer::Bitmap ruts = PaintPicture(1024, [&](float u, float v) {
        // Compares the height with that a little towards the light: where it is higher there, the
        // relief is negative and the place lies in shadow. The remainders wrap round at the
        // picture's edge.
        const float height = getHeight(u, v), relief = height - getHeight(std::fmod(u + aside, 1.0f), std::fmod(v + 2 * aside, 1.0f));
        const float wet  = Smooth(0.5f, 0.8f, Noise(u, v, 4, 26, 54)) * Smooth(0.45f, 0.65f, Cloud(u, v, 9, 55, 5));
        const Vec3f soil = Mix(dark, pale, 0.55f * Noise(u, v, 2, 14, 52) + 0.7f * height - 0.3f);
        return Mix(soil, { 0.5f, 0.5f, 0.5f }, 0.3f * wet) * (1 + K_Clamp(1.3f * relief, -0.4f, 0.4f));
    });
    Speckle(ruts, 3000, { 20, 1.3f }, 0.5f, 100);
    Speckle(ruts, 2000, { 16, 1.1f }, 1.5f, 200);
    Speckle(ruts, 1500, { 3.5f, 2.5f }, 0.6f, 300);
    Speckle(ruts, 900, { 3.5f, 2.5f }, 1.5f, 400);
    return ruts;
}

/// As spades have left it: its sides stand in courses, paler and drier towards the rims, with some roots. Its floor is dark, smooth and
/// wet; how wet each place is says the alpha. Its halves mirror each other: where two slides meet, the left one of the first lies beside
/// the right one of the second.
writer::Bitmap PaintPeat()
{
    constexpr Vec3f black{ 0.125f, 0.1f, 0.085f }, brown{ 0.205f, 0.155f, 0.12f }, dry{ 0.3f, 0.225f, 0.155f }, root{ 0.45f, 0.37f, 0.26f };
    constexpr float foot = 0.46f, courses = 5;
    constexpr int   turves = 24;

    writer::Bitmap peat = PaintPicture(1024, [&](float u, float v) {
        const float out = std::abs(2 * v - 1), side = Smooth(foot - 0.08f, foot + 0.08f, out), grain = Cloud(u, v, 20, 51, 4);
        // Counts courses from the foot of a side to its rim, and is 0 on the floor. Leaving the
        // waver aside, 0.73 gives 0.27 / 0.54 * 5 = 2.5: the third course, half its height up.
        const float up     = std::max((out + 0.025f * (Noise(u, out, 9, 3, 52) - 0.5f) - foot) / (1 - foot), 0.0f) * courses,
                    course = std::floor(up);
        // Each course is shifted by half a turf against the one below, as bricks are.
        const float along  = u * turves + 0.5f * course + 0.12f * (up - course) + 0.3f * Noise(u, out, 12, 6, 53);
        const float own    = Random(static_cast<int>(along) % turves, static_cast<int>(course), 54);
        const float ledge = up - course, joint = std::abs(along - std::floor(along) - 0.5f);
        const float edges = 0.34f * Smooth(0.2f, 0, ledge) + 0.24f * Smooth(0.44f, 0.5f, joint) * own;
        const float light = 1 + side * (0.22f * Smooth(0.7f, 0.95f, ledge) + 0.2f * (own - 0.5f) - edges);
        const float roots = Smooth(0.03f, 0, std::abs(Noise(u, v, 26, 9, 55) - 0.5f)) * Smooth(0.55f, 0.75f, Noise(u, v, 14, 10, 56));
        const Vec3f soil  = Mix(Mix(black, brown, Smooth(0.2f, 0.75f, out)), dry, Smooth(0.7f, 1, out));
        return Mix(soil, root, 0.5f * roots * Smooth(0.6f, 0.8f, out)) * (light * (0.7f + 0.35f * grain + 0.25f * Noise(u, v, 12, 70, 59)));
    });
    for (int y = 0; y < peat.Height; ++y)
        for (int x = 0; x < peat.Width; ++x) {
            const float u   = static_cast<float>(x) / static_cast<float>(peat.Width),
                        v   = static_cast<float>(y) / static_cast<float>(peat.Height);
            const float out = std::abs(2 * v - 1), runnels = Smooth(0.5f, 0.75f, Noise(u, out, 8, 7, 57));
            const float seeps = Smooth(0.6f, 0.8f, Noise(u, out, 22, 2, 58));
            peat.At(x, y).w   = std::lerp(0.25f + 0.6f * runnels, 0.08f + 0.22f * seeps, Smooth(0.3f, 0.6f, out)) * Smooth(1, 0.85f, out);
        }
    return peat;
}

/// It thins out towards a soft rim, where it is clearer, and catches the light.
writer::Bitmap ThinOut(writer::Bitmap liquid, const Vec3f& light)
{
    for (int y = 0; y < liquid.Height; ++y)
        for (int x = 0; x < liquid.Width; ++x) {
            const float u     = static_cast<float>(x) / static_cast<float>(liquid.Width),
                        v     = static_cast<float>(y) / static_cast<float>(liquid.Height);
            const float out   = 2 * std::hypot(u - 0.5f, v - 0.5f) + 0.08f * (Cloud(u, v, 6, 68, 4) - 0.5f);
            const Vec3f own   = liquid.At(x, y).ToVec3(),
                        edge  = Mix(own * 1.25f, light, 0.55f * Smooth(0.87f, 0.9f, out) * Smooth(0.95f, 0.91f, out));
            liquid.At(x, y)   = Vec4f::FromVec3(Mix(own, edge, Smooth(0.55f, 0.9f, out)));
            // AddPool lays its rim at about 1, where little or nothing is left of the alpha, so
            // the edges of its triangles don't show.
            liquid.At(x, y).w = std::lerp(0.93f, 0.68f, Smooth(0.4f, 0.9f, out)) * Smooth(0.97f, 0.9f, out);
        }
    liquid.Kind = Transparency::Blended;
    return liquid;
}

/// Thick, smooth and amber, with a few soft folds.
writer::Bitmap PaintTreacle()
{
    return ThinOut(
        PaintPicture(512,
                     [](float u, float v) {
                         const float deep = Smooth(0.25f, 0.75f, Noise(u, v, 4, 4, 61));
                         const float gleam =
                             Smooth(0.04f, 0.01f, std::abs(Noise(u, v, 4, 4, 62) - 0.5f)) * Smooth(0.6f, 0.8f, Noise(u, v, 6, 6, 63));
                         return Mix(Mix({ 0.38f, 0.14f, 0.008f }, { 0.24f, 0.07f, 0.005f }, deep), { 1, 0.85f, 0.5f }, 0.8f * gleam);
                     }),
        { 0.85f, 0.5f, 0.15f });
}

/// Clear gold, and so smooth that one sees only lamps and windows in it.
writer::Bitmap PaintOil()
{
    return ThinOut(PaintPicture(512,
                                [](float u, float v) {
                                    return Mix({ 0.46f, 0.27f, 0.02f }, { 0.55f, 0.34f, 0.03f }, Noise(u, v, 2, 2, 64));
                                }),
                   { 0.85f, 0.66f, 0.28f });
}

/// Lamps and windows in a dark room.
writer::Bitmap PaintSheen()
{
    return PaintPicture(128, [](float u, float v) {
        return Mix({ 0.06f, 0.05f, 0.04f }, { 1, 0.88f, 0.62f }, Smooth(0.58f, 0.72f, Noise(u, v, 9, 9, 67)));
    });
}

/// Where another slide lies lower, this one is cut away. Its floor ends a hair below that one, and its banks before it.
void OpenTo(const std::function<float(float, float)>& other, const std::string& banks, const Vec3f& middle, writer::Mesh& slide)
{
    constexpr float hair = 0.005f;

    std::vector<bool> isCovered;
    for (writer::MeshVertex& vertex : slide.Vertices) {
        const Vec3f at    = middle + vertex.Position;
        // Where there is no other slide, this has to be a height above this one, or the vertex
        // counts as covered. GetHeightOfSlides answers far below there, so its result can't be
        // handed over as it is.
        const float floor = other(at.x, at.z);
        isCovered.push_back(floor < at.y);
        if (isCovered.back())
            vertex.Position.y += floor - hair - at.y;
    }
    for (writer::Mesh::Part& part : slide.Parts) {
        // A bank's triangle goes as soon as one corner is covered. One of the floor stays until
        // all three are, so that it reaches under the other slide and no gap opens between them.
        const int             most = part.Material == banks ? 0 : 2;
        std::vector<uint32_t> left;
        for (size_t i = 0; i < part.Indices.size(); i += 3)
            if (const auto corners = std::span(part.Indices).subspan(i, 3);
                std::ranges::count_if(corners, [&](uint32_t corner) { return isCovered[corner]; }) <= most)
                left.insert(left.end(), corners.begin(), corners.end());
        part.Indices = std::move(left);
    }
}

/// Flat on the floor, with tongues where that is lower. Its picture reaches from its middle to its rim.
void AddPool(Shape& floor, const Vec3f& middle, float radius, float turn)
{
    constexpr int   around = 60, outwards = 4;
    constexpr float depth = 0.004f;

    const size_t first = floor.Mesh.Vertices.size();
    floor.Sheet(around, outwards, { 1, 1 }, [&](float u, float v) {
        // Whole numbers of waves go round, so the outline closes where u ends. Together they
        // change the radius by 0.31 of it at most.
        const float at    = u + turn,
                    reach = radius * v * (1 + 0.14f * Wave(2 * at) + 0.1f * Wave(3 * at + 0.2f) + 0.07f * Wave(7 * at + 0.3f));
        return middle + Vec3f{ -reach * Wave(u), depth, reach * Swell(u) };
    });
    // Until here Uv holds the turn and the share of the radius, which needs the sheet's scale of 1
    // by 1. It becomes a place on a disc in the picture, whose rim is 0.5 from the middle however
    // far the tongues reach.
    for (writer::MeshVertex& vertex : std::span(floor.Mesh.Vertices).subspan(first))
        vertex.Uv = Vec2f{ 0.5f, 0.5f } + Vec2f{ Wave(vertex.Uv.x), Swell(vertex.Uv.x) } * (vertex.Uv.y / 2);
}

/// With drops around it, in which nobody slips.
Spot PutPuddle(Spot in, const Vec3f& place, float radius, const std::string& material, float heading = 0, float stretch = 1)
{
    constexpr int drops = 9;

    Shape puddle, splashes;
    AddPool(puddle.Use(material), {}, radius, 0);
    splashes.Use(material);
    for (int drop = 0; drop < drops; ++drop) {
        const auto  roll = [&](int which) { return Random(drop, which, 69); };
        // Each drop keeps to its own ninth of the circle and rolls within 0.6 of it, which spaces
        // them out. They start at 1.3 radii, about as far as a tongue of the puddle could reach.
        const float turn = (static_cast<float>(drop) + 0.6f * roll(0)) / drops, away = radius * std::lerp(1.3f, 1.6f, roll(1));
        AddPool(splashes, { -away * Wave(turn), 0, away * Swell(turn) }, std::lerp(0.018f, 0.055f, roll(2) * roll(2)), roll(3));
    }
    for (writer::Mesh* const pools : { &puddle.Mesh, &splashes.Mesh })
        for (writer::MeshVertex& vertex : pools->Vertices)
            vertex.Position.z *= stretch;
    in.Build(Unsolid(splashes), place, heading);
    return in.Build(puddle, place, heading);
}

void AddLiquid(Level& level, const std::string& name, const writer::Bitmap& picture, GroundBehaviour behaviour)
{
    if (level.IsFirst("PUDDLE_SHEEN"))
        writer::AddBitmap(level.File, "PUDDLE_SHEEN", PaintSheen());
    if (level.IsFirst(name))
        AddPainted(level, name, picture, { .CollisionWord = SurfaceOf(FloorKind::Plain, behaviour), .EnvMap = "PUDDLE_SHEEN" });
}

}  // namespace

float GetTroughRise(float across)
{
    return TroughSide * std::pow(std::abs(across), TroughSteepness);
}

float GetWayAcross(float across)
{
    // Adds up chords, as this curve has no simple formula for its length. Across 1 is only half a
    // width, hence the 2. From bottom to rim it is 0.5 out and 0.4 up, so the way lies between
    // 0.64 and 0.9.
    constexpr int steps = 24;

    float way = 0;
    for (int step = 0; step < steps; ++step) {
        const float from = across * static_cast<float>(step) / steps, to = across * static_cast<float>(step + 1) / steps;
        way += std::hypot((to - from) / 2, GetTroughRise(to) - GetTroughRise(from));
    }
    return std::copysign(way, across);
}

Slide MakeSlide(Level& level, const std::vector<Vec3f>& points, float width, Slope kind, const Turf& turf)
{
    constexpr float mouth       = 1.5f;  // how far from either end they have that height
    constexpr float piece       = 0.25f;
    constexpr float tuftSpacing = 0.06f;

    const bool        isPeat   = kind == Slope::Peat;
    const std::string material = isPeat ? "PEAT" : "MOSS";
    if (level.IsFirst(material))
        AddPainted(level, material, isPeat ? PaintPeat() : PaintRuts({ 0.15f, 0.3f, 0.1f }, { 0.4f, 0.55f, 0.2f }),
                   { .SecondColor   = Vec3f{ 1, 1, 1 } * (isPeat ? 0.6f : 0.5f),  // its sides aren't lost in the shade
                     .CollisionWord = SurfaceOf(FloorKind::Earth, isPeat ? GroundBehaviour::Slide : GroundBehaviour::SlowSlide),
                     .Type          = isPeat ? MaterialType::AlphaShine : MaterialType::Standard,
                     .EnvMap        = isPeat ? "SURROUNDINGS" : "" },
                   isPeat ? 1.5f : 3);

    float length = 0;
    for (size_t i = 1; i < points.size(); ++i)
        length += Vec3f::Distance(points[i - 1], points[i]);
    // The vertices are kept relative to this: whoever builds the slide must put it at
    // Slide::Middle, or it lands elsewhere.
    const Vec3f middle = FollowPoints(points, 0.5f);
    // Across runs from -1 at its right rim to 1 at its left one.
    const auto place = [&](float along, float across, float height) {
        const Vec3f bottom = FollowPoints(points, along);
        // Has no length where the way runs straight up or down, so it mustn't.
        const Vec3f left   = K_UpAxis.Cross(FollowPoints(points, along + 0.001f) - bottom).Normalize();
        const float share  = turf.Side ? turf.Side(bottom.z, across) : 1;
        // Height is a share of the rim's: with a width of 1.5, 1 means 0.4 * 1.5 = 0.6. Within the
        // mouth the sides sink to nothing, so that either end is flat across.
        const float rise   = share * height * GetTroughRise(1) * width * Ease(0, mouth, length * std::min(along, 1 - along));
        return bottom + left * (across * width / 2) + K_UpAxis * rise - middle;
    };
    const int columns = std::max(static_cast<int>(length / piece), 1);

    Shape slide;
    slide.Use(material).Sheet(columns, 12, { length / SlidePicture, 1 },
                              [&](float u, float v) { return place(u, 2 * v - 1, GetTroughRise(2 * v - 1) / GetTroughRise(1)); });
    // Turf rises to either rim, from where `out` is 1 or less.
    const auto   onBank = [&](float along, float side, float out) { return place(along, side * (1 + 0.6f * out), 1 - 2 * out * out); };
    const size_t firstOfBanks = slide.Mesh.Vertices.size();
    for (const float side : { -1.0f, 1.0f })
        slide.Use(turf.Material).Sheet(columns, 4, { length / turf.Repeat, 0.5f / turf.Repeat }, [&](float u, float v) {
            // Across grows with v on both sides, as on the floor, so the triangles face the same
            // way. At an out of 1 the bank has come down as far below the bottom as the rim is
            // above it.
            return onBank(u, side, side > 0 ? v : 1 - v);
        });
    if (turf.Color)
        for (writer::MeshVertex& vertex : std::span(slide.Mesh.Vertices).subspan(firstOfBanks))
            vertex.Color = Vec4f::FromVec3(turf.Color(middle.x + vertex.Position.x, middle.z + vertex.Position.z));
    for (writer::MeshVertex& vertex : slide.Mesh.Vertices)  // nearly as light as the land around it, and as another slide that it meets
        vertex.Normal = Vec3f::Lerp(vertex.Normal, K_UpAxis, 0.8f).Normalize();
    if (turf.Other)
        OpenTo(turf.Other, turf.Material, middle, slide.Mesh);
    // Its layers lie level, also where a side is low, or opens to another slide.
    for (writer::MeshVertex& vertex : std::span(slide.Mesh.Vertices).first(firstOfBanks)) {
        // Turns the repeats of the picture back into a share of the length: on a slide 9 long, a
        // Uv.x of 1.5 is halfway. The side is read before Uv.y is overwritten.
        const float bottom = FollowPoints(points, vertex.Uv.x * SlidePicture / length).y, side = vertex.Uv.y < 0.5f ? -1.0f : 1.0f;
        // Goes by the height that the vertex has now, not by where it was laid, so OpenTo has to
        // come first.
        const float across = GetTroughWidth((middle.y + vertex.Position.y - bottom) / width);
        // Uses the way along the ground, so that the steep part gets as much picture as it is long
        // and isn't smeared. The bottom gets 0.5, the rims 0 and 1.
        vertex.Uv.y        = (1 + side * GetWayAcross(across) / GetWayAcross(1)) / 2;
    }
    // After OpenTo, which would cut at them, and after the floor, whose count they mustn't change.
    // GetHeightOfSlides leaves this material out by name.
    slide.Use("TUFT").Tint(isPeat ? Vec3f{ 0.62f, 0.6f, 0.3f } : Vec3f{ 0.4f, 0.6f, 0.25f }, 0.6f);
    for (int tuft = 0; tuftSpacing * static_cast<float>(tuft) < length; ++tuft) {
        const auto  roll = [&](int which) { return Random(tuft, which, 57); };
        const float size = 0.07f + 0.08f * roll(0), side = tuft % 2 ? 1.0f : -1.0f;
        // Four in turn take the right rim, the left rim, the right foot and the left foot.
        const float out = tuft % 4 < 2 ? std::lerp(0.03f, 0.35f, roll(1)) : std::lerp(0.45f, 0.8f, roll(1));  // at the rim, and at its foot
        const Vec3f foot = onBank(tuftSpacing * static_cast<float>(tuft) / length, side, out), on = middle + foot;
        if (!turf.Other || turf.Other(on.x, on.z) > on.y + size)  // none grow on the other one
            AddPlant(slide.At(foot, 9 * roll(2)), 1.2f * size, size);
    }
    return { slide.At({}), middle, firstOfBanks };
}

Shape::Height GetHeightOfSlides(const std::vector<Slide>& slides)
{
    // Holds copies of the corners as they lie in the level, so the height can be asked for after
    // the slides are gone.
    std::vector<std::array<Vec3f, 3>> triangles;
    for (const Slide& slide : slides)
        for (const writer::Mesh::Part& part : slide.Looks.Mesh.Parts)
            for (size_t i = 0; part.Material != "TUFT" && i < part.Indices.size(); i += 3) {
                const auto corner = [&](size_t which) {
                    return slide.Middle + slide.Looks.Mesh.Vertices[part.Indices[i + which]].Position;
                };
                triangles.push_back({ corner(0), corner(1), corner(2) });
            }
    return [triangles = std::move(triangles)](float x, float z) {
        float highest = std::numeric_limits<float>::lowest();
        for (const auto& [a, b, c] : triangles) {
            if (std::min({ a.z, b.z, c.z }) > z || std::max({ a.z, b.z, c.z }) < z)
                continue;
            const auto twist = [](const Vec3f& from, const Vec3f& to, float atX, float atZ) {
                return (to.x - from.x) * (atZ - from.z) - (to.z - from.z) * (atX - from.x);
            };
            // Twist is twice the signed area, so these are the shares by which each corner counts;
            // dividing by the whole cancels the winding. In the middle of the triangle each is a
            // third, and the height is the mean of the three.
            const float all = twist(a, b, c.x, c.z), toA = twist(b, c, x, z) / all, toB = twist(c, a, x, z) / all, toC = 1 - toA - toB;
            // The small margin keeps a point on a shared edge from falling between both triangles.
            // Where several lie above each other, the highest counts.
            if (std::min({ toA, toB, toC }) >= -K_Epsilon)
                highest = std::max(highest, toA * a.y + toB * b.y + toC * c.y);
        }
        return highest;
    };
}

Spot PutSlide(Spot in, const std::vector<Vec3f>& points, float width, Slope kind, const Turf& turf)
{
    const Slide slide = MakeSlide(in.GetLevel(), points, width, kind, turf);
    return in.Build(slide.Looks, slide.Middle);
}

namespace {

/// They have risen in it, and stay for years.
Shape MakeTreacleBubbles(float radius, float stretch)
{
    // For a round puddle; a stretch of 2 gives 32, so they lie no thinner.
    constexpr float bubbles = 16;
    constexpr Vec3f amber{ 0.62f, 0.25f, 0.03f }, gleam{ 1, 0.9f, 0.66f }, towardsLight{ 0.3f, 0.85f, -0.4f };

    Shape foam;
    for (int bubble = 0; static_cast<float>(bubble) < bubbles * stretch; ++bubble) {
        const auto  roll = [&](int which) { return Random(bubble, which, 70); };
        // The root spreads them evenly over the disc, where a plain roll would crowd them in the
        // middle. The squared roll makes small ones more frequent.
        const float size = std::lerp(0.008f, 0.032f, roll(0) * roll(0)), away = 0.85f * radius * std::sqrt(roll(1));
        const Vec3f middle{ away * Wave(roll(2)), 0.002f, away * Swell(roll(2)) * stretch };
        foam.Use("PAINT").Tint(amber, 1).Ball(middle, { size, 0.8f * size, size }, 12);
        foam.Tint(gleam, 1).Ball(middle + towardsLight * (0.72f * size), Vec3f{ 0.28f, 0.2f, 0.28f } * size, 6);
    }
    return Unsolid(foam);
}

}  // namespace

Spot PutOil(Spot in, const Vec3f& place, float radius)
{
    AddLiquid(in.GetLevel(), "OIL", PaintOil(), GroundBehaviour::Skid);
    return PutPuddle(in, place, radius, "OIL");
}

Spot PutTreacle(Spot in, const Vec3f& place, float radius, float heading, float stretch)
{
    AddLiquid(in.GetLevel(), "TREACLE", PaintTreacle(), GroundBehaviour::Sticky);
    // Takes the same heading and stretch as the puddle, so that the bubbles stay in it. The caller
    // gets the puddle's spot, not theirs.
    in.Build(MakeTreacleBubbles(radius, stretch), place, heading);
    return PutPuddle(in, place, radius, "TREACLE", heading, stretch);
}
