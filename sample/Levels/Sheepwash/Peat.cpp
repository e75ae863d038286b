/*
 * Paints the pictures for a slide cut through peat and builds what belongs to it: steps of turf,
 * bogs, low branches, a painted board, planks, plants and the mud at its ends. A way such as
 * OnSlide or OnLeap, together with Across and GoDown, turns a length along the slide and a share
 * of its half width into a place; shapes are filled there and handed to the level. Materials are
 * shared by name: PutSpills adds CUT_PEAT, with which PutSlideStep and the turves of DressSlide
 * are drawn. What stops or catches him is kept apart from what is drawn, as boxes, volumes or an
 * undrawn lid. The dice start from fixed seeds or from a step's place, so that the same calls give
 * the same look.
 */
#include "Levels/Sheepwash/Peat.h"

#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/Moorland.h"
#include "Pieces/Ground.h"
#include "Pieces/MissionFrame.h"
#include "Pieces/Slides.h"
#include "Rendering/Material_K.h"

namespace sheepwash {

namespace {

/// Wet and dark, in thin beds, with pale roots.
writer::Bitmap PaintCutPeat()
{
    constexpr Vec3f wet{ 0.17f, 0.11f, 0.075f }, dry{ 0.43f, 0.30f, 0.2f }, root{ 0.58f, 0.46f, 0.3f }, gleam{ 0.5f, 0.46f, 0.44f };

    return PaintPicture(512, [&](float u, float v) {
        // The beds waver because v is pushed about by slow noise before they are drawn. The 1 is
        // added so that fmod never gets a number below 0, and v wraps round at the edge of the
        // picture.
        const float bent  = std::fmod(v + 0.03f * Noise(u, v, 3, 3, 101) + 1, 1.0f);
        const float beds  = 0.55f * Noise(u, bent, 4, 34, 102) + 0.45f * Noise(u, bent, 14, 90, 103);
        const float grain = Cloud(u, v, 16, 104, 5);
        // Roots are thin lines where a noise passes through 0.5: they fade out 0.035 to either
        // side of it. The second noise breaks them into pieces.
        const float roots = Smooth(0.035f, 0, std::abs(Noise(u, bent, 9, 15, 105) - 0.5f)) * Smooth(0.5f, 0.7f, Noise(u, v, 12, 12, 106));
        const float shine = Smooth(0.66f, 0.78f, Noise(u, v, 7, 12, 107)) * Smooth(0.45f, 0.7f, grain);
        return Mix(Mix(Mix(wet, dry, 0.7f * beds + 0.6f * grain - 0.25f), root, 0.7f * roots), gleam, 0.35f * shine);
    });
}

/// Thick and dark, with floats of moss. All but those mirrors the sky, as the alpha says.
writer::Bitmap PaintBog()
{
    constexpr Vec3f deep{ 0.085f, 0.06f, 0.035f }, film{ 0.17f, 0.125f, 0.075f }, moss{ 0.36f, 0.44f, 0.13f };
    constexpr float wet = 0.65f;

    // Colour and alpha both ask this, so that the mirror ends just where the moss begins. The fine
    // cloud frays the edges of the floats.
    const auto getMoss = [](float u, float v) {
        return Smooth(0.66f, 0.7f, Noise(u, v, 6, 6, 114) + 0.35f * (Cloud(u, v, 24, 115, 4) - 0.5f));
    };
    writer::Bitmap bog = PaintPicture(512, [&](float u, float v) {
        const float swirl = 0.5f + 0.5f * Wave(3 * Noise(u, v, 3, 3, 111) + 0.6f * Noise(u, v, 7, 7, 112));
        return Mix(Mix(deep, film, swirl), moss * (0.6f + 0.7f * Cloud(u, v, 60, 116, 3)), getMoss(u, v));
    });
    // Alpha can be set only once the picture is there. It is 0.65 on open water and falls to 0
    // under full moss.
    for (int y = 0; y < bog.Height; ++y)
        for (int x = 0; x < bog.Width; ++x)
            bog.At(x, y).w = wet
                           * (1
                              - getMoss(static_cast<float>(x) / static_cast<float>(bog.Width),
                                        static_cast<float>(y) / static_cast<float>(bog.Height)));
    return bog;
}

/// Its edges soak away into the mud.
writer::Bitmap PaintPuddle()
{
    constexpr Vec3f brown{ 0.15f, 0.125f, 0.11f };

    writer::Bitmap puddle = PaintPicture(256, [&](float, float) { return brown; });
    for (int y = 0; y < puddle.Height; ++y)
        for (int x = 0; x < puddle.Width; ++x) {
            const float u     = static_cast<float>(x) / static_cast<float>(puddle.Width),
                        v     = static_cast<float>(y) / static_cast<float>(puddle.Height);
            // It is 0 in the middle and 1 halfway along each edge of the picture, give or take
            // 0.15. The alpha is full below 0.6 and gone from 0.86 on, so that the water has all
            // but faded out before the picture ends.
            const float out   = 2 * std::hypot(u - 0.5f, v - 0.5f) + 0.3f * (Cloud(u, v, 5, 73, 4) - 0.5f);
            puddle.At(x, y).w = 0.88f * Smooth(0.86f, 0.6f, out);
        }
    puddle.Kind = Transparency::Blended;
    return puddle;
}

/// A brick whose edges are worn round, and no side of which is straight. It has no bottom. `shade` tells how light it is: at a place
/// on a side, from the middle (0) to its edge (1), and at a height from 0 to 1.
void AddWornBrick(Shape& shape, const Vec3f& middle, const Vec3f& half, float worn, uint32_t seed,
                  const std::function<Vec3f(float edge, float height)>& shade)
{
    constexpr int   columns = 6, rows = 4;
    constexpr float repeat  = 0.34f;
    constexpr Vec3f sides[] = { K_UpAxis, { 0, 0, -1 }, { 0, 0, 1 }, { 1, 0, 0 }, { -1, 0, 0 } };

    // The brick is a smaller box with a skin of thickness `worn` around it, which is what rounds
    // its edges. Each half must therefore be larger than `worn`, and `worn` larger than 0.
    const Vec3f core = half - Vec3f{ worn, worn, worn };
    const auto  wear = [&](const Vec3f& corner) {
        // The nearest place in the core, and from there `worn` outwards. A place on a side lies
        // beyond the core by `worn`, so there is always a direction to normalize.
        const Vec3f inner = Vec3f::Max(-core, Vec3f::Min(core, corner));
        const Vec3f skin  = inner + Vec3f(corner - inner).Normalize() * worn;
        // Lumps depend on nothing but the place and the seed. Two sides that meet at an edge move
        // it alike, and no crack opens between them.
        const auto  lump  = [&](float size, uint32_t which) {
            return Patches(skin.x + 0.9f * skin.y, skin.z - 1.1f * skin.y, size, seed + which) - 0.5f;
        };
        return skin + Vec3f{ lump(0.07f, 0), 0.6f * lump(0.07f, 1), lump(0.06f, 2) } * (1.5f * worn);
    };
    // Most of its lines are where it bends.
    const auto spread = [&](float share, float reach) {
        // Turns a share from 0 to 1 into a way from -reach to reach. The inner 62 percent cover
        // the flat part, the rest the bend. With 6 columns, a reach of 0.11 and 0.01 worn, the
        // lines on one half lie at 0, 0.054, 0.101 and 0.11.
        const float away = std::abs(2 * share - 1), flat = 0.62f;
        return std::copysign(away < flat ? away / flat * (reach - worn) : reach - worn * (1 - away) / (1 - flat), 2 * share - 1);
    };
    for (const Vec3f& out : sides) {
        const Vec3f  up = out.y > 0 ? K_ForwardAxis : K_UpAxis, across = up.Cross(out);  // across x up points outwards
        const auto   reach = [&](const Vec3f& way) { return std::abs(way.DotProduct(half)); };
        // Kept as an index, not as a pointer: Sheet adds vertices, and the vector may move.
        const size_t first = shape.Mesh.Vertices.size();
        // In repeats of the picture, not in units, so that it has the same scale on long sides and
        // short ones. The loop below divides by it to get shares from 0 to 1 back.
        const Vec2f  size{ 2 * reach(across) / repeat, 2 * reach(up) / repeat };
        shape.Sheet(columns, rows, size, [&](float u, float v) {
            return middle + wear(out * reach(out) + across * spread(u, reach(across)) + up * spread(v, reach(up)));
        });
        for (writer::MeshVertex& vertex : std::span(shape.Mesh.Vertices).subspan(first)) {
            const Vec2f share{ vertex.Uv.x / size.x, vertex.Uv.y / size.y };
            const float edge = std::max(std::abs(2 * share.x - 1), std::abs(2 * share.y - 1));
            // The top counts as height 1 all over. On the other sides share.y climbs from the foot
            // to the top.
            vertex.Color     = Vec4f::FromVec3(shade(edge, out.y > 0 ? 1 : share.y));
            // The same shift for all sides of a brick, taken from its seed, so that neighbours
            // show other parts of the picture.
            vertex.Uv        = { vertex.Uv.x + Random(0, 1, seed), Random(0, 2, seed) - vertex.Uv.y };
        }
    }
}

void AddTurf(Shape& shape, const Vec3f& middle, const Vec3f& half, Dice& dice)
{
    // One roll for the whole turf. Its edges get half of that light, from 72 percent of the way
    // out to the rim, which makes single turves stand out in a heap.
    const float light = dice.Roll(0.8f, 1.25f);
    AddWornBrick(shape.Use("CUT_PEAT"), middle, half, 0.01f, static_cast<uint32_t>(dice.Roll(0, 5000)), [&](float edge, float) {
        return Vec3f{ 1, 1, 1 } * (light * (1 - 0.5f * Smooth(0.72f, 1, edge)));
    });
}

/// Set up crosswise, for the wind to dry them.
void AddTurves(Shape& shape, Dice& dice)
{
    constexpr Vec3f half{ 0.11f, 0.026f, 0.034f }, turned{ half.z, half.y, half.x };

    for (int course = 0; course < 5; ++course)
        for (const float side : { -1.0f, 1.0f }) {
            // The lowest course is sunk by 0.4 of its half height, about 0.01, and each further
            // one lies 0.052 higher. The two turves of a course keep a gap of 0.042 to 0.072
            // between them. Odd courses are turned by a quarter, so that they bridge the gap
            // below.
            const float up = half.y * (2 * static_cast<float>(course) + 0.6f), out = side * dice.Roll(0.055f, 0.07f);
            course % 2 ? AddTurf(shape, { out, up, 0 }, turned, dice) : AddTurf(shape, { 0, up, out }, half, dice);
        }
}

// The dice are not needed here, but the table in DressSlide calls all its things in the same way.
// The blade reaches 0.05 below the ground, so that the spade stands in it, and the shaft begins
// inside the blade.
void AddSpade(Shape& shape, Dice&)
{
    constexpr Vec3f neck{ 0.01f, 0.09f, 0 }, top{ 0.07f, 0.36f, 0.02f }, grip{ 0.015f, 0, 0.04f };

    shape.Use("METAL").Tint({ 0.45f, 0.43f, 0.42f }, 1).Box({ -0.035f, -0.05f, -0.005f }, { 0.045f, 0.1f, 0.005f });
    shape.Use("TIMBER", 0.4f).Tint({ 0.75f, 0.55f, 0.35f }, 0.8f).Beam(neck, top, 0.009f).Beam(top - grip, top + grip, 0.009f);
}

/// Forgotten, with some turves on it.
void AddBarrow(Shape& shape, Dice& dice)
{
    constexpr float half = 0.08f, wheel = 0.065f, bed = 0.1f;

    shape.Use("PLANKS", 0.4f).Tint({ 0.3f, 0.5f, 0.55f }, 0.8f);
    shape.Box({ -half, bed, -0.14f }, { half, bed + 0.015f, 0.13f }).Box({ -half, bed, 0.115f }, { half, bed + 0.12f, 0.13f });
    // The wheel is a ball flattened along x. Its centre is as high as its radius, so that it
    // touches the ground at 0 as the two legs do.
    shape.Use("TIMBER", 0.4f).Tint({ 0.6f, 0.45f, 0.3f }, 0.8f).Ball({ 0, wheel, 0.19f }, { 0.014f, wheel, wheel }, 12);
    for (const float side : { -half, half })
        shape.Beam({ side, bed, 0.13f }, { 1.2f * side, bed + 0.05f, -0.3f }, 0.009f)
            .Beam({ side, bed, 0.13f }, { 0.2f * side, wheel, 0.19f }, 0.008f)
            .Beam({ side, 0, -0.1f }, { side, bed, -0.1f }, 0.009f);
    for (const float z : { -0.08f, 0.0f, 0.08f })
        AddTurf(shape, { 0, bed + 0.04f, z }, { 0.07f, 0.026f, 0.034f }, dice);
    // It lies on the three others: their tops are at 0.166 and its underside is at 0.164, so no
    // light shows between them.
    AddTurf(shape, { 0.01f, bed + 0.09f, 0.03f }, { 0.07f, 0.026f, 0.034f }, dice);
}

/// A branch of an oak that stood here before there was peat.
void AddLimb(Shape& shape, const Vec3f& from, const Vec3f& over, const Vec3f& to, float thick)
{
    // A tube around a curve that leaves `from` towards `over` and reaches `to`. `over` only pulls
    // at it and is not touched. The limb tapers to 15 percent of `thick` and stays open at its
    // ends, so these should lie in something or be too thin to notice. Material and tint are the
    // caller's.
    shape.Sheet(8, 8, { 1, 3 }, [&](float u, float v) {
        const Vec3f middle = Vec3f::Lerp(Vec3f::Lerp(from, over, v), Vec3f::Lerp(over, to, v), v);
        const Vec3f way    = Vec3f(Vec3f::Lerp(over - from, to - over, v)).Normalize();
        // The fixed slanting axis gives the tube its frame. A limb must not run along it, or the
        // cross product has no direction.
        const Vec3f right = Vec3f(way.Cross({ 0.3f, 0.1f, 1 })).Normalize(), up = way.Cross(right);
        const float radius = thick * (1 - 0.85f * v) * (0.85f + 0.3f * Noise(u, v, 3, 4, 72));
        return middle + (right * Swell(u) + up * Wave(u)) * radius;
    });
}

void AddBogOak(Shape& shape, Dice&)
{
    shape.Use("TIMBER", 0.4f).Tint({ 0.24f, 0.19f, 0.17f }, 0.9f);
    AddLimb(shape, { 0, -0.1f, 0 }, { 0.05f, 0.35f, -0.1f }, { -0.2f, 0.62f, 0.12f }, 0.06f);
    // This one and the next begin inside the trunk, which passes close to both places, so their
    // open ends are hidden. The last is a root: it starts below the ground, arches about 0.05
    // above it and goes down again.
    AddLimb(shape, { 0.01f, 0.16f, -0.03f }, { 0.2f, 0.3f, 0.05f }, { 0.24f, 0.52f, 0.2f }, 0.035f);
    AddLimb(shape, { -0.02f, 0.32f, -0.02f }, { -0.05f, 0.5f, -0.15f }, { 0.04f, 0.6f, -0.26f }, 0.028f);
    AddLimb(shape, { 0.03f, -0.05f, 0 }, { 0.12f, 0.16f, 0.2f }, { 0.05f, -0.06f, 0.42f }, 0.04f);
}

/// Mud that was carried over the edge between peat and path: it runs out on all sides, and is so thin on the land that it hides nobody's
/// feet.
Shape MakeFringe(float end, float outwards)
{
    constexpr float length = 1.5f, overlap = 0.9f, halfWidth = 1, onSlide = 0.014f, onLand = 0.004f, mouth = 1.5f, widens = 0.3f;

    Shape fringe;
    fringe.Use("MUD_FRINGE").Sheet(16, 16, { 1, 1 }, [=](float u, float v) {
        // `out` is how far it is past the end of the slide: -0.9 on the slide, 1.5 on the land.
        // The seventh line of the mesh, at u = 0.375, lies just on the end.
        const float out = (overlap + length) * u - overlap, z = end + outwards * out;
        // `outwards` turns the width round together with the length. With only one of them turned,
        // the fringe at the upper end would face down.
        const float across = outwards * (2 * v - 1) * std::lerp(SlideWidth / 2, halfWidth, Smooth(-widens, 0, out));  // between its rims
        // The trough flattens towards the end: of the rise at its sides nothing is left where
        // `out` reaches 0, so that the mud runs level into the land.
        const float rise   = GetSlideRise(2 * across / SlideWidth) * Ease(0, mouth, std::max(-out, 0.0f));
        const Vec3f land = GetLand().On(across, z), slide = OnSlide(z) + Vec3f{ across, rise, 0 };
        // It rests on whichever is higher, land or slide, and the gap above that shrinks from
        // 0.014 to 0.004 on the way out.
        return Vec3f{ across, std::max(land.y, slide.y) + std::lerp(onSlide, onLand, Smooth(-overlap, 0, out)), z };
    });
    for (writer::MeshVertex& vertex : fringe.Mesh.Vertices)
        vertex.Normal = K_UpAxis;  // as light as the land: its scraps would be black at the rims
    return Unsolid(fringe);
}

/// Rain stands on it and mirrors the sky, and some bents have come through.
Shape MakeWetGround(Level& level)
{
    constexpr float above = 0.012f, rim = 1.4f;
    constexpr int   tufts = 26;

    AddPainted(level, "PUDDLE", PaintPuddle(), { .CollisionWord = 0, .EnvMap = "SURROUNDINGS" });
    Shape ground;
    ground.Use("PUDDLE");
    for (const auto& [x, z, radius] :
         { Vec3f{ 0.5f, SlideTo + 1.15f, 0.24f }, { -0.42f, SlideTo + 1.5f, 0.15f }, { 0.05f, SlideTo + 0.7f, 0.1f } })
        ground.Sheet(8, 8, { 1, 1 }, [&](float u, float v) {
            // The picture fades out at about 0.73 of its half size. Made 1.4 times as large, the
            // water ends near `radius`, and 1.5 times as far across the path. Every vertex asks
            // the land for its height, so that the puddle follows it.
            return GetLand().On(x + 1.5f * rim * radius * (1 - 2 * u), z + rim * radius * (2 * v - 1)) + K_UpAxis * above;
        });
    Dice dice(61);
    ground.Use("BENTS");
    for (int tuft = 0; tuft < tufts; ++tuft) {
        const float side = tuft % 2 ? 1.0f : -1.0f, size = dice.Roll(0.05f, 0.1f);
        ground.Tint(Mix(BentsColor, TurfColor, dice.Roll()) * dice.Roll(0.8f, 1.1f), 1);
        // They alternate between left and right, and stay at least 0.25 away from the middle of
        // the path.
        AddTuft(ground.At(GetLand().On(side * dice.Roll(0.25f, 1), SlideTo + dice.Roll(0.5f, 2)), dice.Roll(0, 6)), 1.3f * size, size);
    }
    // At() still holds the place of the last tuft; it is set back before the shape is handed on.
    return Unsolid(ground.At({}));
}

/// Pale ones, which hang out of a side of the slide.
void AddRoot(Shape& roots, float z, float side, Dice& dice)
{
    const float deep = dice.Roll(0.8f, 0.93f), along = dice.Roll(-0.25f, 0.25f);
    const Vec3f from = Across(OnSlide, z, side), to = Across(OnSlide, z + along, side * deep);
    // Level, and towards the middle of the slide. The root starts half of this behind the side, so
    // that its open end is in the peat, then bulges into the slide and ends a little off its side.
    const Vec3f inwards = Vec3f(OnSlide(z) - from).ProjectOnPlane(K_UpAxis).Normalize() * dice.Roll(0.05f, 0.12f);
    roots.Tint(Vec3f{ 0.62f, 0.56f, 0.46f } * dice.Roll(0.7f, 1.1f), 0.9f);
    AddLimb(roots, from - inwards / 2, Vec3f::Lerp(from, to, 0.4f) + inwards, to + inwards / 3, dice.Roll(0.01f, 0.022f));
}

/// Three planks on trestles, so high above the slide that whoever leaps below it has room.
Shape MakePlankBridge(float z)
{
    constexpr float reach = 1.3f, above = 0.42f, plank = 0.055f, apart = 0.12f, thick = 0.014f;

    // From rim to rim is 1 and the bridge is 1.3 times as long, so it goes 0.15 of the width
    // beyond either rim.
    const Vec3f left = Across(OnSlide, z, 1), right = Across(OnSlide, z, -1), out = (left - right) * (reach / 2 - 0.5f);
    const Vec3f along = Vec3f(OnSlide(z + 0.1f) - OnSlide(z)).ProjectOnPlane(K_UpAxis).Normalize();
    // Measured from the higher rim, and both ends get this height: the planks are level even where
    // the rims are not.
    const float top   = std::max(left.y, right.y) + above;
    const Vec3f from{ right.x - out.x, top, right.z - out.z }, to{ left.x + out.x, top, left.z + out.z };

    Shape bridge;
    Dice  dice(74);
    bridge.Use("PLANKS", 0.4f);
    for (const float beside : { -apart, 0.0f, apart }) {
        const Vec3f aside = along * beside, edge = along * plank, down{ 0, thick, 0 };
        bridge.Tint(Vec3f{ 1.15f, 1, 0.8f } * dice.Roll(0.8f, 1.15f), 0.9f);
        const Vec3f a = from + aside - edge, b = to + aside - edge, c = to + aside + edge, d = from + aside + edge;
        bridge.Quad(a, d, c, b).Quad(a - down, b - down, c - down, d - down);
        bridge.Quad(a - down, a, b, b - down).Quad(d, d - down, c - down, c);
    }
    bridge.Use("TIMBER", 0.4f).Tint({ 0.95f, 0.8f, 0.62f }, 0.9f);
    for (const Vec3f& end : { from, to })
        for (const float beside : { -apart, apart }) {
            const Vec3f head = end + along * beside;
            // The posts stand under the two outer planks and go 0.1 into the land, wherever that
            // is below them.
            bridge.Beam(head, { head.x, GetLand().Height(head.x, head.z) - 0.1f, head.z }, 0.018f);
        }
    return Unsolid(bridge);
}

}  // namespace

Vec3f GetPeatColor(float x, float z)
{
    struct Layer {
        float Z;
        Vec3f Color;
    };
    static constexpr Layer layers[] = { { SlideFrom + 0.8f, { 1, 1, 1 } }, { 3.5f, { 1.75f, 1.45f, 1.05f } }, { 8, { 1.2f, 1.05f, 0.95f } },
                                        { 11.5f, { 1.85f, 1.1f, 0.8f } },  { 15, { 1.6f, 1, 0.8f } },         { 18.5f, { 0.8f, 0.92f, 1 } },
                                        { SlideTo - 0.8f, { 1, 1, 1 } } };

    // The first and the last layer are left out of the search, so `next` always has one before it,
    // even for a z beyond either end. The layers must stay sorted by Z. At z = 5.75, halfway from
    // 3.5 to 8, the colour is the mean of these two: 1.475, 1.25, 1.0.
    const auto  next = std::ranges::upper_bound(std::begin(layers) + 1, std::end(layers) - 1, z, {}, &Layer::Z), last = next - 1;
    // Despite its name it is 0 at the ends and 1 from 2 units inwards. Patches change the colour
    // by up to a quarter in between, and not at all at the ends, where it is plain white.
    const float atEnd = Smooth(SlideFrom, SlideFrom + 2, z) * Smooth(SlideTo, SlideTo - 2, z);
    return Mix(last->Color, next->Color, Smooth(last->Z, next->Z, z)) * (1 + atEnd * 0.5f * (Patches(x, z, 2.2f, 76) - 0.5f));
}

void PutSlideStep(Level& level, const SlideStep& step)
{
    constexpr float sod = 0.13f, layer = 0.075f, sunk = 0.2f, ragged = 0.014f, worn = 0.014f;
    constexpr float lid = 0.02f, over = 0.012f, deep = 0.38f;  // who lies before it reaches no star above it
    constexpr float left = SlideWidth / 2, right = -left;

    const uint32_t surface = SurfaceOf(FloorKind::Grass, GroundBehaviour::Slide);
    // It takes twice the distance from the middle, as GetSlideRise wants 1 at the rim. That is why
    // the sum of both ends of a piece can be passed for its middle.
    const auto     floorAt = [&](float x) { return GetSlideRise(x / SlideWidth); };
    Dice           dice(static_cast<uint32_t>(100 * step.Z));
    Shape          stack;
    for (float x = right; x < left - 0.03f; x += sod) {
        const float end = std::min(x + sod, left), floor = floorAt(x + end), top = floor + SlideStepHeight;
        // These boxes are all that one bumps into, and each follows the rise of the ground below
        // its sod. They go 0.2 into the ground, so that nothing opens below them where it curves.
        stack.Mesh.Boxes.push_back({ { { x, floor - sunk, -deep / 2 }, { end, top, deep / 2 } }, surface });
    }
    // Each course lies across the joints of the one below it, but for the sides, where the ground rises. There are more of them there.
    constexpr int   most = 8;
    constexpr float flat = 0.02f;
    for (int course = 0; course < most; ++course) {
        // Odd courses move by half a sod where the ground is flat. At the border between both
        // kinds a brick becomes 0.195 or 0.065 wide instead of 0.13. The clamp cuts off what would
        // reach beyond the rims, and the loop begins one sod early for the half brick at the
        // start.
        const auto joint = [&](float x) { return K_Clamp(course % 2 && floorAt(2 * x + sod) < flat ? x + sod / 2 : x, right, left); };
        for (float x = right - sod; x < left - 0.02f; x += sod) {
            const float from = joint(x), to = joint(x + sod), middle = (from + to) / 2;
            const float top = floorAt(2 * middle) + SlideStepHeight - lid / 2 - layer * static_cast<float>(course);
            // Slivers are left out, and so are bricks that are wholly below the ground. In the
            // middle, this ends the pile before all 8 courses are laid.
            if (to - from < 0.03f || top < std::min(floorAt(2 * from), floorAt(2 * to)) - worn)
                continue;
            const float back = dice.Roll(0, ragged), side = dice.Roll(-0.4f, 0.4f) * ragged, light = dice.Roll(0.7f, 1.15f);
            // A hair wider than its place, so that neighbours overlap. `back` draws both faces in
            // by up to 0.014, for a ragged front.
            const Vec3f half{ (to - from) / 2 + 0.001f, layer / 2, deep / 2 - back };
            stack.Use("CUT_PEAT");
            AddWornBrick(stack, { middle, top - layer / 2, side }, half, worn, static_cast<uint32_t>(dice.Roll(0, 5000)),
                         [&](float edge, float height) {
                             return Vec3f{ 1, 1, 1 } * (light * (1 - 0.62f * Smooth(0.72f, 1, edge)) * (0.8f + 0.2f * height));
                         });
        }
    }
    // Within it is dark: through no gap between worn bricks one looks out behind it.
    constexpr float inset = 0.03f;
    const auto      fill  = [&](float from, float to, float top) {
        const float foot = std::min(floorAt(2 * from), floorAt(2 * to)) - worn, deepest = deep / 2 - inset;
        stack.Box({ from, foot, -deepest }, { to, top, deepest });
    };
    stack.Use("CUT_PEAT").Tint(Vec3f{ 1, 1, 1 } * 0.22f, 1);
    for (float x = right; x < left - 0.03f; x += sod) {
        const float end = std::min(x + sod, left), next = std::min(end + sod, left);
        const float top = floorAt(x + end) + SlideStepHeight - lid;
        // Its top ends within the turf, which is 0.04 thick. One box fills each sod and another
        // closes the joint to the next; that one takes the lower top of the two, or it would stick
        // out where the sods rise in steps.
        fill(x + inset, end - inset, top);
        if (next > end + 0.03f)
            fill(end - inset, end + inset, std::min(top, floorAt(end + next) + SlideStepHeight - lid));
    }
    // Its turf hangs over a little.
    for (float x = right; x < left - 0.03f; x += sod) {
        const float end = std::min(x + sod, left), top                                        = floorAt(x + end) + SlideStepHeight;
        const Vec3f half{ (end - x) / 2 + 0.008f, lid, deep / 2 + dice.Roll(0, over) }, green = TurfColor * dice.Roll(0.85f, 1.1f);
        stack.Use("MOOR");
        AddWornBrick(stack, { (x + end) / 2, top - lid, 0 }, half, 0.5f * lid, static_cast<uint32_t>(dice.Roll(0, 5000)),
                     [&](float, float height) { return green * (0.55f + 0.45f * height); });
        for (int tuft = 0; tuft < 10; ++tuft) {
            const float size = dice.Roll(0.03f, 0.06f), across = dice.Roll(x, end), edge = tuft % 2 ? 1.0f : -1.0f;
            stack.Use("BENTS").Tint(Mix(BentsColor, TurfColor, dice.Roll()) * dice.Roll(0.8f, 1.1f), 1);
            AddTuft(stack.At({ across, top - 0.004f, edge * deep / 2 * dice.Roll(0.55f, 1) }, dice.Roll(0, 6)), 1.3f * size, size);
        }
        // Back to the middle of the step: the next sod is given in its coordinates, not in those
        // of the last tuft.
        stack.At({});
    }
    // The bricks are only for the eye. The boxes from above stay.
    stack.Mesh.IsSolid = false;

    const Vec3f downhill = Vec3f(OnSlide(step.Z + 0.1f) - OnSlide(step.Z)).Normalize();
    const Spot  lying    = level.Build(stack, OnSlide(step.Z));
    // Turned to where the slide goes, then tilted to its slope about the x axis of the step: if
    // downhill.y is -0.5, by 30 degrees.
    lying->Rotation      = Quat::SetAxisAngle(HeadingOf(downhill), K_UpAxis) * Quat::SetAxisAngle(std::asin(-downhill.y), { 1, 0, 0 });
}

void PutTakeOff(Level& level, SlideWay way, float z)
{
    constexpr float width = 0.06f, above = 0.012f, half = 0.7f;

    Shape board;
    // Fourteen pieces across, so that it bends with the trough, and a single one along its 0.06.
    board.Use("PAINT").Tint({ 0.92f, 0.86f, 0.72f }, 1).Sheet(1, 14, { 1, 1 }, [&](float u, float v) {
        return Across(way, z + width * (u - 0.5f), half * (2 * v - 1)) + K_UpAxis * above;
    });
    BuildInPlace(level, Unsolid(board));
}

void PutSlideBog(Level& level, const SlideBog& bog, const Shape::Height& ground, int text)
{
    constexpr float deep = 0.2f, thick = 0.012f, swollen = 0.03f, moss = 0.92f, underRim = 0.03f, corners = 2.6f;
    constexpr float mud = 0.86f, body = 0.14f;  // he is in it, not on its green rim
    constexpr float repeat = 0.7f, drop = 0.12f;
    constexpr int   tufts = 130;

    if (level.IsFirst("BOG"))
        AddPainted(level, "BOG", PaintBog(), { .Type = MaterialType::AlphaShine, .EnvMap = "SURROUNDINGS" });

    const float middle = bog.GetMiddle(), half = (bog.To - bog.From) / 2;
    const float begins = GoDown(bog.Way, bog.Z, -bog.HalfLength), ends = GoDown(bog.Way, bog.Z, bog.HalfLength);
    const float shore = std::abs(bog.From) > std::abs(bog.To) ? bog.From : bog.To;  // there it reaches highest up a side
    // `filled` is 1 where mud stands, as level as water, and 0 on the bare ground.
    const auto at = [&](float round, float out, float filled, float above) {
        // A rounded rectangle rather than an ellipse: with an exponent of 2.6 the diagonals reach
        // about 8 percent further than those of an ellipse, while the four ends stay at 1.
        const float x = Wave(round), z = Swell(round),
                    square = std::pow(std::pow(std::abs(x), corners) + std::pow(std::abs(z), corners), -1 / corners);
        const float along  = bog.Z + (ends - begins) / 2 * out * square * z;
        const Vec3f place  = Across(bog.Way, along, middle + half * out * square * x);
        // Mud stands as high as the way at its higher shore, so it is level from side to side but
        // still falls along the slide. The floor is held at most `deep` below the way, and the mud
        // never goes under the floor.
        const float floor = std::max(ground(place.x, place.z), place.y - deep), surface = Across(bog.Way, along, shore).y;
        return Vec3f{ place.x, std::lerp(floor, std::max(floor, surface), filled) + above, place.z };
    };
    // Whole numbers of waves, or the outline would not close where round 1 meets round 0. The rim
    // stays below 0.96 and the edge above 1.04, so they never cross.
    const auto rim  = [&](float round) { return moss + 0.025f * Wave(4 * round) + 0.015f * Wave(9 * round + 0.3f); };
    const auto edge = [](float round) { return 1.1f + 0.035f * Wave(3 * round + 0.1f) + 0.025f * Wave(7 * round); };
    // From the mud (0) to the ground on its other side (1).
    const auto onRim = [&](float round, float out, float above) {
        return at(round, std::lerp(rim(round), edge(round), out), Smooth(1, 0, out), above);
    };
    // Where the ground drops to it, green would stand between the eye and who sinks in.
    const auto isOnDrop = [&](const Vec3f& place) { return bog.Way(FindNearest(bog.Way, place.x, place.z).y).y > bog.Way(bog.Z).y + drop; };
    Shape      mire;
    // The mud goes on a little under the moss, which leaves no slit between them. Counting round
    // backwards makes the sheet face upwards.
    mire.Use("BOG").Sheet(64, 12, { 1, 1 }, [&](float u, float v) { return at(-u, v * (rim(-u) + underRim), 1, thick); });
    for (writer::MeshVertex& vertex : mire.Mesh.Vertices) {
        vertex.Uv     = { vertex.Position.x / repeat, -vertex.Position.z / repeat };
        vertex.Normal = K_UpAxis;
    }
    const size_t firstOfRim = mire.Mesh.Vertices.size();
    mire.Use("MOOR").Tint(TurfColor * 1.1f, 1);
    mire.Sheet(96, 6, { 6, 1 }, [&](float u, float v) {  // swollen, and it runs into the ground on either side
        return onRim(-u, v, swollen * std::sqrt(std::max(1 - (2 * v - 1) * (2 * v - 1), 0.0f)));
    });
    for (writer::MeshVertex& vertex : std::span(mire.Mesh.Vertices).subspan(firstOfRim)) {
        vertex.Normal = Vec3f::Lerp(vertex.Normal, K_UpAxis, 0.6f).Normalize();  // nearly as light as the turf around it
        // Such parts of the rim are not cut out but sunk by 0.2. The tufts below are left out at
        // the same places.
        vertex.Position.y -= isOnDrop(vertex.Position) ? deep : 0;
    }
    Dice dice(71);
    mire.Use("BENTS");
    for (int tuft = 0; tuft < tufts; ++tuft) {
        const float size = dice.Roll(0.04f, 0.08f), round = dice.Roll();
        mire.Tint(Mix(BentsColor, TurfColor, dice.Roll()) * dice.Roll(0.8f, 1.1f), 1);
        if (const Vec3f place = onRim(round, dice.Roll(0, 0.8f), thick); !isOnDrop(place))
            AddTuft(mire.At(place, dice.Roll(0, 6)), 1.3f * size, size);
    }
    BuildInPlace(level, Unsolid(mire.At({})));

    const Vec3f downhill = Vec3f(bog.Way(ends) - bog.Way(begins)).Normalize();
    // The volume is the mud made smaller by `body` on all four sides: a HalfLength of 0.5 gives 2
    // * (0.43 - 0.14) = 0.58. A bog must be more than 0.33 long and wide, or nothing remains of
    // it.
    const Spot  hole     = level.PutVolume("FallVolumeAgent_G", Across(bog.Way, bog.Z, middle) + K_UpAxis * (bog.Reach - deep),
                                           { mud * half * SlideWidth - 2 * body, deep, 2 * (mud * bog.HalfLength - body) });
    hole.Define("RTC DROWN;ONLYWARNS " + std::to_string(text))->Rotation =
        Quat::SetAxisAngle(HeadingOf(downhill), K_UpAxis) * Quat::SetAxisAngle(std::asin(-downhill.y), { 1, 0, 0 });
}

void PutLowBranches(Level& level, int text)
{
    constexpr float apart = 0.34f, thick = 0.03f, low = 0.3f;
    constexpr float shakes = 0.7f, lift = 0.03f;
    constexpr float head = 0.18f, jump = 0.1f, room = 0.35f;  // he is so high, jumps higher than that, and nobody comes over them
    constexpr float rim = 0.9f, slot = 0.2f, stretch = 0.3f;

    const Vec3f middle = OnSlide((LowFrom + LowTo) / 2);
    Shape       branches;
    branches.Use("TIMBER", 0.4f).Tint({ 0.62f, 0.5f, 0.4f }, 0.9f);
    // Branches come from either side in turn. Each starts just outside its rim and hangs 0.3 above
    // the slide from there to beyond the middle. Their places are relative to `middle`, where the
    // node is.
    for (float z = LowFrom, side = 1; z < LowTo; z = GoDown(OnSlide, z, apart), side = -side) {
        const auto at = [&](float across, float above) { return Across(OnSlide, z, across) + K_UpAxis * above - middle; };
        AddLimb(branches, at(1.02f * side, 0), at(0.3f * side, low), at(-0.7f * side, low), thick);
        AddLimb(branches, at(0.35f * side, 1.2f * low), at(0.2f * side, 1.1f * low), at(0.1f * side, low), thick / 3);
    }
    writer::AddSound(level.File, "BONK", Synth().Tone(0.12f, 330, 210, 0.6f, 0.2f).Hiss(0.3f, 1200, 500, 0.3f).Once());
    writer::AnimFrame shake{ .Duration = shakes, .Messages = { SoundKey(0, "BONK") }, .AutoStart = false, .PlaysOnce = true };
    for (int key = 0; key <= 12; ++key) {
        const float share = static_cast<float>(key) / 12;
        // Three swings that die out. The 13 keys fall on each quarter of a swing, so the peaks are
        // hit: the first lifts them by 0.0275. First and last key are at rest. `middle` is added
        // because the keys set the whole position of the node.
        shake.Position.push_back({ shakes * share, middle + K_UpAxis * (lift * (1 - share) * Wave(3 * share)) });
    }

    // As far above the ground everywhere, also up its sides.
    writer::CollisionVolume volume{ .Anims = { level.Build(Unsolid(branches), middle).Animate(shake) }, .Id = "FallVolumeAgent_G" };
    for (float z = LowFrom, next; z < LowTo; z = next) {
        next             = GoDown(OnSlide, z, stretch);
        const Vec3f step = OnSlide(next) - OnSlide(z);
        // Nine boxes across. Half a slot is taken off the limit, so that rounding adds no tenth.
        for (float across = -rim; across < rim - slot / 2; across += slot) {
            const Vec3f right = Across(OnSlide, z, across), left = Across(OnSlide, z, across + slot);
            Vec3f       centre = (right + left + step) / 2;
            // The underside is 0.28 above the higher corner: who is 0.18 high passes below with
            // 0.1 to spare. The volume ends 0.63 above that corner.
            centre.y           = std::max(right.y, left.y) + head + jump + room / 2;
            // Half sizes. `slot` is a share of half the width, hence the 4.
            volume.Boxes.push_back({ centre - middle, { slot * SlideWidth / 4, room / 2, stretch / 2 }, TurnedTo(HeadingOf(step)) });
        }
    }
    level.PutVolume(volume, middle).Define("RTC FALL;ONLYWARNS " + std::to_string(text));
}

void DressSlide(Level& level, const Shape::Height& ground)
{
    constexpr float stretch = 3.2f, apart = 0.07f, bed = 4;
    constexpr Vec3f white{ 1.25f, 1.22f, 1.1f }, red{ 0.72f, 0.2f, 0.17f };

    const auto getWayOut = [](SlideWay way, float z, float side) {
        const Vec3f out = Across(way, z, side) - way(z);
        return Vec3f{ out.x, 0, out.z }.Normalize();
    };
    // Nothing stands where the other way runs.
    const auto findBank = [&, land = GetHeightOfMesh(GetLand())](SlideWay way, float z, float side, float out) {
        // The height is the higher one of slide and drawn land, so that nothing sinks into a mesh
        // whose lines lie far apart. The land is looked up once, when the lambda is made.
        Vec3f place = Across(way, z, side) + getWayOut(way, z, side) * out;
        place.y     = std::max(ground(place.x, place.z), land(place.x, place.z));
        // The distance is to the nearest way, whichever it is. With `out` at 0.2, a place must be
        // 0.1 beyond the rim of both; if not, there is none, and callers skip it.
        return GetWayToSlide(place.x, place.z) > SlideWidth / 2 + out / 2 ? std::optional(place) : std::nullopt;
    };
    Dice       dice(72);
    const auto grow = [&](Shape& plants, const Vec3f& place) {
        // Heather, white and red take turns, each for 3.2 units, and the roll mixes them at the
        // borders. At z = 7 it lies between 2 and 2.38, so all is red; at z = 3, between 0.75 and
        // 1.13, both heather and white grow.
        const float size = dice.Roll(0.1f, 0.17f), kind = std::fmod((place.z + dice.Roll(-0.6f, 0.6f)) / stretch, 3.0f);
        plants.At(place, dice.Roll(0, 6));
        if (kind < 1) {
            AddTuft(plants.Use("HEATHER").Tint(HeatherColor * dice.Roll(0.9f, 1.3f), 1), 1.4f * size, size);
        } else if (kind < 2) {
            AddTuft(plants.Use("HEATHER").Tint(white * dice.Roll(0.9f, 1.1f), 1), size, size);
        } else {
            AddTuft(plants.Use("HEATHER").Tint(red * dice.Roll(0.8f, 1.1f), 1), 0.9f * size, 0.6f * size);
        }
    };
    for (const auto& [way, from, to] : { std::tuple{ SlideWay(OnSlide), SlideFrom + 0.6f, SlideTo - 0.6f }, { OnLeap, LeapFrom, LeapTo } })
        for (float z = from; z < to;) {
            // A new shape for every 4 units of the way. The inner loop moves z on, and the outer
            // one goes on from there.
            Shape plants;
            for (float length = 0; length < bed && z < to; length += apart, z = GoDown(way, z, apart))
                for (const float side : { -1.0f, 1.0f })
                    if (const auto place = findBank(way, z, side, dice.Roll(-0.03f, 0.2f)))  // the first ones hang in
                        grow(plants, *place);
            BuildInPlace(level, Unsolid(plants.At({})));
        }

    for (float z = SlideFrom + 1.5f; z < SlideTo - 1;) {
        Shape roots;
        roots.Use("TIMBER", 0.4f);
        for (float length = 0; length < bed && z < SlideTo - 1; length += 0.35f, z = GoDown(OnSlide, z, 0.35f))
            if (const float side = dice.Roll() < 0.5f ? -1.0f : 1.0f; findBank(OnSlide, z, side, 0.05f))
                AddRoot(roots, z, side, dice);
        BuildInPlace(level, Unsolid(roots));
    }
    for (const float z : { 3.2f, 19.2f })
        BuildInPlace(level, MakePlankBridge(z));

    const struct {
        void (*Add)(Shape&, Dice&);
        // Heading is added to the direction away from the slide, so the same number looks alike on
        // both sides.
        float    Z, Side, Out = 0.16f, Heading = 0;  ///< away from the slide: what is long reaches over no rim
        SlideWay Way = OnSlide;
    } things[] = {
        { AddTurves, 2.4f, 1 },
        { AddTurves, 2.9f, 1, 0.2f, 0.7f },
        { AddSpade, 3.2f, 1, 0.08f, 1.2f },
        { AddBogOak, 5, -1, 0.12f },
        { AddBarrow, 7, 1, 0.22f, 2.4f },
        { AddTurves, 9.9f, -1, 0.2f, 0.4f },
        { AddBogOak, 13.3f, 1 },
        { AddSpade, 15, -1, 0.08f, 2 },
        { AddTurves, 15.4f, -1, 0.18f, 0.3f },
        { AddBogOak, 18.3f, 1, 0.1f, 0.6f },
        { AddTurves, 20.3f, -1 },
        { AddBarrow, 21, -1, 0.24f, 3.6f },
        { AddTurves, 14, -1, 0.2f, 1, OnLeap },
    };
    // All of them draw from the same dice as the plants. A thing added or left out changes the
    // look of those after it.
    for (const auto& thing : things)
        if (const auto place = findBank(thing.Way, thing.Z, thing.Side, thing.Out)) {
            Shape shape;
            thing.Add(shape, dice);
            level.Build(Unsolid(shape), *place, HeadingOf(getWayOut(thing.Way, thing.Z, thing.Side)) + thing.Heading);
        }
}

void CloseGaps(Level& level, const Shape::Height& slides)
{
    constexpr float cell = 0.1f, beside = 1.5f, least = 0.02f;
    constexpr int   reach   = 3;  // cells: gaps up to twice as wide are closed
    constexpr int   columns = static_cast<int>(2 * HillHalf / cell), rows = static_cast<int>((SlideTo - SlideFrom) / cell);

    using Heights       = std::vector<float>;
    const auto getPlace = [](int column, int row) {
        return Vec2f{ cell * static_cast<float>(column) - HillHalf, SlideFrom + cell * static_cast<float>(row) };
    };
    // Row by row, which is also the order in which `ground` is filled below. Both must be changed
    // together.
    const auto getIndex = [](int column, int row) { return static_cast<size_t>(row * columns + column); };
    // Each place gets the highest of those around it, or the lowest.
    const auto spread = [&](const Heights& from, auto choose) {
        // It writes to a copy and reads only `from`. Done in place, a high spot would creep on
        // from cell to cell.
        Heights result = from;
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                for (int z = std::max(row - reach, 0); z <= std::min(row + reach, rows - 1); ++z)
                    for (int x = std::max(column - reach, 0); x <= std::min(column + reach, columns - 1); ++x)
                        if ((x - column) * (x - column) + (z - row) * (z - row) <= reach * reach)
                            result[getIndex(column, row)] = choose(result[getIndex(column, row)], from[getIndex(x, z)]);
        return result;
    };
    const Shape::Height land = GetHeightOfMesh(GetLand());
    Heights             ground;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const auto [x, z] = getPlace(column, row);
            ground.push_back(std::max(slides(x, z), land(x, z)));
        }
    // First the highest, then the lowest: a narrow gap is filled up and stays so, while wide
    // hollows and outer edges come back as they were. A ditch 6 cells wide is closed, one of 7
    // keeps its depth. The result is never below the ground.
    const Heights closed =
        spread(spread(ground, [](float a, float b) { return std::max(a, b); }), [](float a, float b) { return std::min(a, b); });

    writer::AddMaterial(
        level.File, "UNSEEN_PEAT",
        { .CollisionWord = SurfaceOf(FloorKind::Earth, GroundBehaviour::Slide), .Flags = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
    Shape lid;
    lid.Use("UNSEEN_PEAT");
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            // In this order the quad faces upwards.
            const std::array<std::pair<int, int>, 4> corners{
                { { column, row }, { column, row + 1 }, { column + 1, row + 1 }, { column + 1, row } }
            };
            const auto isGap = [&](const auto& corner) {
                const size_t index = getIndex(corner.first, corner.second);
                return closed[index] > ground[index] + least;
            };
            const auto [x, z] = getPlace(column, row);
            // The trough itself and land further than 1.5 away get no lid. Only the first corner
            // is measured, so one cell of slack lets the lid reach the rim. One corner over a gap
            // is enough: the others lie on the ground or just above it, and so the lid joins it.
            if (const float away = GetWayToSlide(x, z);
                away > beside || away < SlideWidth / 2 - cell || std::ranges::none_of(corners, isGap))
                continue;
            const auto at = [&](size_t corner) {
                const Vec2f place = getPlace(corners[corner].first, corners[corner].second);
                return Vec3f{ place.x, closed[getIndex(corners[corner].first, corners[corner].second)], place.y };
            };
            lid.Quad(at(0), at(1), at(2), at(3));
        }
    // Unlike the dressing it stays solid, for it is there to be touched and not seen.
    BuildInPlace(level, lid);
}

void PutSpills(Level& level)
{
    // Peat and mud get the same second colour, so that the fringe does not stand out from the
    // slide it comes from.
    AddPainted(level, "CUT_PEAT", PaintCutPeat(), { .SecondColor = Vec3f{ 1, 1, 1 } * 0.56f }, 2.5f);
    writer::Material mud = Cutout();
    mud.SecondColor      = Vec3f{ 1, 1, 1 } * 0.56f;
    mud.Flags &= ~FlagSet(MaterialFlag::TwoSided).ToWord();  // what can be seen from below gives way before the eye, as leaves do
    AddPainted(level, "MUD_FRINGE", PaintMud(), mud);
    level.Build(MakeFringe(SlideTo, 1));
    // The upper end, so it spreads towards lower z.
    level.Build(MakeFringe(SlideFrom, -1));
    BuildInPlace(level, MakeWetGround(level));
}

}  // namespace sheepwash
