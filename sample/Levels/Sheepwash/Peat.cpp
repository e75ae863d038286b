#include "Levels/Sheepwash/Peat.h"

#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Levels/Sheepwash/Moorland.h"
#include "Pieces/Ground.h"
#include "Pieces/MissionFrame.h"
#include "Pieces/Slides.h"

namespace sheepwash {

namespace {

/// Wet and dark, in thin beds, with pale roots.
writer::Bitmap PaintCutPeat()
{
    constexpr Vec3f wet{ 0.17f, 0.11f, 0.075f }, dry{ 0.43f, 0.30f, 0.2f }, root{ 0.58f, 0.46f, 0.3f }, gleam{ 0.5f, 0.46f, 0.44f };

    return PaintPicture(512, [&](float u, float v) {
        const float bent  = std::fmod(v + 0.03f * Noise(u, v, 3, 3, 101) + 1, 1.0f);
        const float beds  = 0.55f * Noise(u, bent, 4, 34, 102) + 0.45f * Noise(u, bent, 14, 90, 103);
        const float grain = Cloud(u, v, 16, 104, 5);
        const float roots = Smooth(0.035f, 0, std::abs(Noise(u, bent, 9, 15, 105) - 0.5f)) * Smooth(0.5f, 0.7f, Noise(u, v, 12, 12, 106));
        const float shine = Smooth(0.66f, 0.78f, Noise(u, v, 7, 12, 107)) * Smooth(0.45f, 0.7f, grain);
        return Mix(Mix(Mix(wet, dry, 0.7f * beds + 0.6f * grain - 0.25f), root, 0.7f * roots), gleam, 0.35f * shine);
    });
}

/// Thick and dark, with a film that catches some light, and floats of moss.
writer::Bitmap PaintBog()
{
    constexpr Vec3f deep{ 0.085f, 0.06f, 0.035f }, film{ 0.2f, 0.15f, 0.085f }, gleam{ 0.62f, 0.55f, 0.5f }, moss{ 0.36f, 0.44f, 0.13f };

    return PaintPicture(512, [&](float u, float v) {
        const float fold = Noise(u, v, 3, 3, 111), swirl = 0.5f + 0.5f * Wave(3 * fold + 0.6f * Noise(u, v, 7, 7, 112));
        const float shine  = Smooth(0.9f, 0.99f, swirl) * Smooth(0.5f, 0.7f, Noise(u, v, 6, 6, 113));
        const float floats = Noise(u, v, 6, 6, 114) + 0.35f * (Cloud(u, v, 24, 115, 4) - 0.5f),
                    grain  = 0.6f + 0.7f * Cloud(u, v, 60, 116, 3);
        return Mix(Mix(Mix(deep, film, swirl), gleam, 0.4f * shine), moss * grain, Smooth(0.66f, 0.7f, floats));
    });
}

/// A brick whose edges are worn round, and no side of which is straight. It has no bottom. `shade` tells how light it is: at a place
/// on a side, from the middle (0) to its edge (1), and at a height from 0 to 1.
void AddWornBrick(Shape& shape, const Vec3f& middle, const Vec3f& half, float worn, uint32_t seed,
                  const std::function<Vec3f(float edge, float height)>& shade)
{
    constexpr int   columns = 6, rows = 4;
    constexpr float repeat  = 0.34f;
    constexpr Vec3f sides[] = { K_UpAxis, { 0, 0, -1 }, { 0, 0, 1 }, { 1, 0, 0 }, { -1, 0, 0 } };

    const Vec3f core = half - Vec3f{ worn, worn, worn };
    const auto  wear = [&](const Vec3f& corner) {
        const Vec3f inner = Vec3f::Max(-core, Vec3f::Min(core, corner));
        const Vec3f skin  = inner + Vec3f(corner - inner).Normalize() * worn;
        const auto  lump  = [&](float size, uint32_t which) {
            return Patches(skin.x + 0.9f * skin.y, skin.z - 1.1f * skin.y, size, seed + which) - 0.5f;
        };
        return skin + Vec3f{ lump(0.07f, 0), 0.6f * lump(0.07f, 1), lump(0.06f, 2) } * (1.5f * worn);
    };
    // Most of its lines are where it bends.
    const auto spread = [&](float share, float reach) {
        const float away = std::abs(2 * share - 1), flat = 0.62f;
        return std::copysign(away < flat ? away / flat * (reach - worn) : reach - worn * (1 - away) / (1 - flat), 2 * share - 1);
    };
    for (const Vec3f& out : sides) {
        const Vec3f  up = out.y > 0 ? K_ForwardAxis : K_UpAxis, across = up.Cross(out);  // across x up points outwards
        const auto   reach = [&](const Vec3f& way) { return std::abs(way.DotProduct(half)); };
        const size_t first = shape.Mesh.Vertices.size();
        const Vec2f  size{ 2 * reach(across) / repeat, 2 * reach(up) / repeat };
        shape.Sheet(columns, rows, size, [&](float u, float v) {
            return middle + wear(out * reach(out) + across * spread(u, reach(across)) + up * spread(v, reach(up)));
        });
        for (writer::MeshVertex& vertex : std::span(shape.Mesh.Vertices).subspan(first)) {
            const Vec2f share{ vertex.Uv.x / size.x, vertex.Uv.y / size.y };
            const float edge = std::max(std::abs(2 * share.x - 1), std::abs(2 * share.y - 1));
            vertex.Color     = Vec4f::FromVec3(shade(edge, out.y > 0 ? 1 : share.y));
            vertex.Uv        = { vertex.Uv.x + Random(0, 1, seed), Random(0, 2, seed) - vertex.Uv.y };
        }
    }
}

/// Peat that was carried out onto the grass, in tongues. It begins on the slide, whose end would lie under the grass in places.
Shape MakeSpill()
{
    constexpr float length = 1.2f, thickness = 0.008f, sunk = 0.03f, overlap = 0.6f;

    return Unsolid(Shape().Use("PEAT").Sheet(36, 24, { (overlap + length) / 1.5f, SlideWidth }, [](float u, float v) {
        const float across = 2 * v - 1, tongues = Noise(0, v, 1, 3, 61) + 0.5f * Noise(0, v, 1, 9, 62);
        const float end    = (0.25f + 0.5f * tongues) * (1 - 0.6f * across * across);
        const float out    = (overlap + length) * u - overlap;
        const Vec3f place  = OnSlide(SlideTo + std::min(out, 0.0f)) + Vec3f{ across * SlideWidth / 2, 0, std::max(out, 0.0f) };
        const float begins = Smooth(-overlap, -overlap / 2, out - 0.2f * tongues);  // without an edge
        return place + K_UpAxis * std::lerp(-sunk, thickness, begins * Smooth(1.2f * end, 0.8f * end, out / length));
    }));
}

/// Thin, and frayed on all sides.
Shape MakeFringe(float end, float outwards)
{
    constexpr float length = 1.9f, overlap = 0.55f, halfWidth = 0.95f, thickness = 0.014f, mouth = 1.5f;

    return Unsolid(Shape().Use("MUD_FRINGE").Sheet(16, 16, { 1, 1 }, [=](float u, float v) {
        const float out = (overlap + length) * u - overlap, z = end + outwards * out;
        const float across = outwards * (2 * v - 1) * std::lerp(SlideWidth / 2, halfWidth, Smooth(0, overlap, out));  // between its rims
        const float rise   = GetSlideRise(2 * across / SlideWidth) * Ease(0, mouth, std::max(-out, 0.0f));
        const Vec3f land = GetLand().On(across, z), slide = OnSlide(z) + Vec3f{ across, rise, 0 };
        return Vec3f{ across, std::max(land.y, slide.y) + thickness, z };
    }));
}

/// Rain stands on it and mirrors the sky, and some bents have come through.
Shape MakeWetGround()
{
    constexpr float above = 0.02f;
    constexpr int   tufts = 26;

    Shape ground;
    ground.Use("GLASS").Tint({ 1, 0.72f, 0.5f }, 1);  // brown, as all water here
    for (const auto& [x, z, radius] :
         { Vec3f{ 0.5f, SlideTo + 1.15f, 0.24f }, { -0.42f, SlideTo + 1.5f, 0.15f }, { 0.05f, SlideTo + 0.7f, 0.1f } })
        ground.Sheet(28, 1, { 1, 1 }, [&](float u, float v) {
            const float reach = radius * v * (1 + 0.16f * Wave(2 * u + x) + 0.09f * Wave(5 * u));
            return GetLand().On(x - 1.5f * reach * Wave(u), z + reach * Swell(u)) + K_UpAxis * above;
        });
    Dice dice(61);
    ground.Use("BENTS");
    for (int tuft = 0; tuft < tufts; ++tuft) {
        const float side = tuft % 2 ? 1.0f : -1.0f, size = dice.Roll(0.05f, 0.1f);
        ground.Tint(Mix(BentsColor, TurfColor, dice.Roll()) * dice.Roll(0.8f, 1.1f), 1);
        AddTuft(ground.At(GetLand().On(side * dice.Roll(0.25f, 1), SlideTo + dice.Roll(0.5f, 2)), dice.Roll(0, 6)), 1.3f * size, size);
    }
    return Unsolid(ground.At({}));
}

}  // namespace

void PutSlideStep(Level& level, const SlideStep& step)
{
    constexpr float sod = 0.13f, layer = 0.075f, sunk = 0.2f, ragged = 0.014f, worn = 0.014f;
    constexpr float lid = 0.02f, over = 0.012f, deep = 0.38f;  // who lies before it reaches no star above it
    constexpr float left = SlideWidth / 2, right = -left;

    if (level.IsFirst("CUT_PEAT"))
        AddPainted(level, "CUT_PEAT", PaintCutPeat(), { .SecondColor = Vec3f{ 1, 1, 1 } * 0.56f }, 2.5f);

    const uint32_t surface = SurfaceOf(FloorKind::Grass, GroundBehaviour::Slide);
    const auto     floorAt = [&](float x) { return GetSlideRise(x / SlideWidth); };
    Dice           dice(static_cast<uint32_t>(100 * step.Z));
    Shape          stack;
    for (float x = right; x < left - 0.03f; x += sod) {
        const float end = std::min(x + sod, left), floor = floorAt(x + end), top = floor + SlideStepHeight;
        stack.Mesh.Boxes.push_back({ { { x, floor - sunk, -deep / 2 }, { end, top, deep / 2 } }, surface });
    }
    // Each course lies across the joints of the one below it, but for the sides, where the ground rises. There are more of them there.
    constexpr int   most = 8;
    constexpr float flat = 0.02f;
    for (int course = 0; course < most; ++course) {
        const auto joint = [&](float x) { return K_Clamp(course % 2 && floorAt(2 * x + sod) < flat ? x + sod / 2 : x, right, left); };
        for (float x = right - sod; x < left - 0.02f; x += sod) {
            const float from = joint(x), to = joint(x + sod), middle = (from + to) / 2;
            const float top = floorAt(2 * middle) + SlideStepHeight - lid / 2 - layer * static_cast<float>(course);
            if (to - from < 0.03f || top < std::min(floorAt(2 * from), floorAt(2 * to)) - worn)
                continue;
            const float back = dice.Roll(0, ragged), side = dice.Roll(-0.4f, 0.4f) * ragged, light = dice.Roll(0.7f, 1.15f);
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
        stack.At({});
    }
    stack.Mesh.IsSolid = false;

    const Vec3f downhill = Vec3f(OnSlide(step.Z + 0.1f) - OnSlide(step.Z)).Normalize();
    const Spot  lying    = level.Build(stack, OnSlide(step.Z));
    lying->Rotation      = Quat::SetAxisAngle(HeadingOf(downhill), K_UpAxis) * Quat::SetAxisAngle(std::asin(-downhill.y), { 1, 0, 0 });
}

void PutTakeOff(Level& level, SlideWay way, float z)
{
    constexpr float width = 0.06f, above = 0.012f, half = 0.7f;

    Shape board;
    board.Use("PAINT").Tint({ 0.92f, 0.86f, 0.72f }, 1).Sheet(1, 14, { 1, 1 }, [&](float u, float v) {
        return Across(way, z + width * (u - 0.5f), half * (2 * v - 1)) + K_UpAxis * above;
    });
    BuildInPlace(level, Unsolid(board));
}

void PutSlideBog(Level& level, const SlideBog& bog, const Shape::Height& ground, int text)
{
    constexpr float deep = 0.2f, thick = 0.012f, swollen = 0.03f, moss = 0.92f, underRim = 0.03f, corners = 2.6f;
    constexpr float mud = 0.86f, body = 0.14f;  // he is in it, not on its green rim
    constexpr float repeat = 0.7f;
    constexpr int   tufts  = 130;

    if (level.IsFirst("BOG"))
        AddPainted(level, "BOG", PaintBog());

    const float middle = bog.GetMiddle(), half = (bog.To - bog.From) / 2;
    const float begins = GoDown(bog.Way, bog.Z, -bog.HalfLength), ends = GoDown(bog.Way, bog.Z, bog.HalfLength);
    const float shore = std::abs(bog.From) > std::abs(bog.To) ? bog.From : bog.To;  // there it reaches highest up a side
    // `filled` is 1 where mud stands, as level as water, and 0 on the bare ground.
    const auto at = [&](float round, float out, float filled, float above) {
        const float x = Wave(round), z = Swell(round),
                    square = std::pow(std::pow(std::abs(x), corners) + std::pow(std::abs(z), corners), -1 / corners);
        const float along  = bog.Z + (ends - begins) / 2 * out * square * z;
        const Vec3f place  = Across(bog.Way, along, middle + half * out * square * x);
        const float floor = std::max(ground(place.x, place.z), place.y - deep), surface = Across(bog.Way, along, shore).y;
        return Vec3f{ place.x, std::lerp(floor, std::max(floor, surface), filled) + above, place.z };
    };
    const auto rim  = [&](float round) { return moss + 0.025f * Wave(4 * round) + 0.015f * Wave(9 * round + 0.3f); };
    const auto edge = [](float round) { return 1.1f + 0.035f * Wave(3 * round + 0.1f) + 0.025f * Wave(7 * round); };
    // From the mud (0) to the ground on its other side (1).
    const auto onRim = [&](float round, float out, float above) {
        return at(round, std::lerp(rim(round), edge(round), out), Smooth(1, 0, out), above);
    };
    Shape mire;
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
    for (writer::MeshVertex& vertex : std::span(mire.Mesh.Vertices).subspan(firstOfRim))
        vertex.Normal = Vec3f::Lerp(vertex.Normal, K_UpAxis, 0.6f).Normalize();  // nearly as light as the turf around it
    Dice dice(71);
    mire.Use("BENTS");
    for (int tuft = 0; tuft < tufts; ++tuft) {
        const float size = dice.Roll(0.04f, 0.08f), round = dice.Roll();
        mire.Tint(Mix(BentsColor, TurfColor, dice.Roll()) * dice.Roll(0.8f, 1.1f), 1);
        AddTuft(mire.At(onRim(round, dice.Roll(0, 0.8f), thick), dice.Roll(0, 6)), 1.3f * size, size);
    }
    BuildInPlace(level, Unsolid(mire.At({})));

    const Vec3f downhill = Vec3f(bog.Way(ends) - bog.Way(begins)).Normalize();
    const Spot  hole     = level.PutVolume("FallVolumeAgent_G", Across(bog.Way, bog.Z, middle) + K_UpAxis * (bog.Reach - deep),
                                           { mud * half * SlideWidth - 2 * body, deep, 2 * (mud * bog.HalfLength - body) });
    hole.Define("RTC DROWN;ONLYWARNS " + std::to_string(text))->Rotation =
        Quat::SetAxisAngle(HeadingOf(downhill), K_UpAxis) * Quat::SetAxisAngle(std::asin(-downhill.y), { 1, 0, 0 });
}

void PutSpills(Level& level)
{
    writer::Material mud = Cutout();
    mud.SecondColor      = Vec3f{ 1, 1, 1 } * 0.56f;
    AddPainted(level, "MUD_FRINGE", PaintMud(), mud);
    level.Build(MakeSpill());
    level.Build(MakeFringe(SlideTo, 1));
    level.Build(MakeFringe(SlideFrom, -1));
    BuildInPlace(level, MakeWetGround());
}

}  // namespace sheepwash
