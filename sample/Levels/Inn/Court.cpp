/*
 * Builds what lies outdoors at the inn: the court with its walls, plants and furniture, the tower
 * with ramp and lamp, the lane before the front door, the lamps along the ramp and the beacon's
 * fire. Helpers make a Shape or build at a given Spot, and BuildCourt calls those for court and
 * tower in turn. Lit and dark things are both built beforehand, and the story's state shows one
 * and hides the other. Stones are painted with candlelight by Candlelit, which takes its candles
 * from GetGardenLights, so a candle moved there takes its pool along.
 */
#include "Levels/Inn/InnParts.h"

#include "Cast/Gander/Gander.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Story.h"
#include "Pieces/Flocks.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Sounds.h"
#include "Writer/Zone.h"

using namespace Inn;

namespace {

constexpr Vec3f Moss{ 0.16f, 0.24f, 0.12f };
constexpr Vec3f LampPosts[] = { { 8.4f, 0, -0.4f }, { 13.25f, 0, 5.3f }, { 6.45f, 0, 7.6f } };

// ---- The court -------------------------------------------------------------------------------------------------------

/// Candles in jars line the way around the tower.
std::vector<Vec3f> GetGardenLights()
{
    std::vector<Vec3f> feet;
    for (const auto& [x, z] : { Vec2f{ 7.6f, 2.1f },
                                { 10.3f, 0.9f },
                                { 10.6f, 3.5f },
                                { 12.7f, 3.4f },
                                { 11.5f, 6.3f },
                                { 12.5f, 8 },
                                { 9.9f, 9.5f },
                                { 8.9f, 9.6f } })
        feet.push_back({ x, 0, z });
    return feet;
}

/// They are too many to be lamps: their pools of light are painted onto the stones, which stand at that place.
Shape Candlelit(Shape stones, const Vec3f& place = {})
{
    constexpr Vec3f inTheDark{ 0.46f, 0.47f, 0.48f }, inThePool{ 1, 0.72f, 0.34f };
    constexpr float reach = 1.35f;

    std::vector<Vec3f> candles = GetGardenLights();
    candles.insert(candles.end(), { Bonfire, Flight[1].front() });  // the back door lets light out
    // Light falls from 1 at a candle to 0 at 1.35 from it, and the pools of several candles add
    // up. The distance counts height too, so a pool fades up a wall. Only vertices are coloured,
    // so a large surface needs a fine sheet for its pools to show. Colours that the vertices had
    // before are lost. Where they are relative to a spot, that spot has to be given as place, or
    // the pools land elsewhere.
    for (writer::MeshVertex& vertex : stones.Mesh.Vertices) {
        float light = 0;
        for (const Vec3f& candle : candles)
            light += Smooth(reach, 0, Vec3f::Distance(candle, place + vertex.Position));
        vertex.Color = Vec4f::FromVec3(Mix(inTheDark, inThePool, light));
    }
    return stones;
}

/// A mesh for each quarter: three lamps at most light one.
void PaveCourt(Spot in)
{
    constexpr Vec3f half{ (Court.Max.x - Court.Min.x) / 2, 0, (Court.Max.z - Court.Min.z) / 2 };

    for (const float x : { 0.0f, half.x })
        for (const float z : { 0.0f, half.z }) {
            // u runs along z and v along x, each over half the court. Neighbouring quarters share
            // their edge and are coloured by the same candles, so the light goes on across the
            // seam.
            const Vec3f corner = Court.Min + Vec3f{ x, 0, z };
            BuildInPlace(in, Candlelit(Shape().Use("COBBLES").Sheet(24, 16, { 7, 5 }, [&](float u, float v) {
                             return corner + Vec3f{ v * half.x, 0, u * half.z };
                         })));
        }
}

Shape MakeCourtWalls()
{
    constexpr float thick = 0.25f, unclimbable = 9, gateHalf = 0.6f;

    const Vec3f low = Court.Min, high = Court.Max;
    Shape       walls;
    // Takes the corner of the footprint with the lower x and z first, then the higher. The box
    // reaches 0.3 below the ground, and a mossier coping lies on it, 0.06 high and 0.03 out over
    // each side.
    const auto  wall = [&](const Vec2f& from, const Vec2f& to, float height) {
        walls.Use("STONE", 0.7f).Tint(Moss, 0.15f).Box({ from.x, -0.3f, from.y }, { to.x, height, to.y });
        walls.Tint(Moss, 0.45f).Box({ from.x - 0.03f, height, from.y - 0.03f }, { to.x + 0.03f, height + 0.06f, to.y + 0.03f });
    };
    // The two pieces on the gate's side leave a gap of twice gateHalf. The last two, on the side
    // of the taproom, leave out the taproom and a Grid beyond each of its ends.
    wall({ low.x - thick, low.z - thick }, { GateX - gateHalf, low.z }, high.y);
    wall({ GateX + gateHalf, low.z - thick }, { high.x + thick, low.z }, high.y);
    wall({ high.x, low.z }, { high.x + thick, high.z }, high.y);
    wall({ low.x - thick, high.z }, { high.x + thick, high.z + thick }, high.y);
    wall({ low.x - thick, Taproom.Max.z + Grid }, { low.x, high.z }, high.y);
    wall({ low.x - thick, low.z }, { low.x, Taproom.Min.z - Grid }, high.y);
    // The pillars stand astride the gap's edges, from 0.45 to 0.75 off the gate's middle.
    // LayWallFeet keeps the same 0.75 free on each side, so both have to change with the gate's
    // width.
    for (const float x : { GateX - gateHalf, GateX + gateHalf })
        wall({ x - 0.15f, low.z - thick - 0.03f }, { x + 0.15f, low.z + 0.03f }, high.y + 0.3f);
    Attach(walls, MakeDoor(2 * gateHalf, high.y), { GateX, 0, low.z - 0.05f }, Quat::SetAxisAngle(K_Pi, K_UpAxis));

    // Who leaps from the tower stays in the court.
    const auto fence = [&](const Vec3f& from, const Vec3f& to) { walls.Mesh.Boxes.push_back({ { from, to }, SurfaceFlag::Solid }); };
    fence({ low.x - 1, 0, low.z - 1 }, { high.x + 1, unclimbable, low.z + 0.04f });
    fence({ low.x - 1, 0, high.z - 0.04f }, { high.x + 1, unclimbable, high.z + 1 });
    fence({ high.x - 0.04f, 0, low.z }, { high.x + 1, unclimbable, high.z });
    fence({ low.x - 1, 0, Taproom.Max.z }, { low.x + 0.04f, unclimbable, high.z });
    // Over the taproom the fence starts just above the ceiling, so that it doesn't block the room
    // below. It runs 0.5 past the taproom's end and so overlaps the fence before it.
    fence({ low.x - 1, Ceiling + 0.05f, low.z }, { low.x + 0.3f, unclimbable, Taproom.Max.z + 0.5f });
    return walls;
}

void PutLampPost(Spot in, const Vec3f& foot, float heading)
{
    constexpr float height = 1.3f, arm = 0.3f, chain = 0.22f;

    const Spot post = BuildWithShadow(
        in, Oak().Beam({}, { 0, height + 0.06f, 0 }, 0.035f).Beam({ 0, height, 0 }, { 0, height, arm + 0.05f }, 0.02f), foot, heading);
    // At heading 0 the arm points along z. The lantern's place is a chain's length below it, at
    // 1.3 - 0.22 = 1.08.
    PutLantern(post, { 0, height - chain, arm }, chain, 2);
}

/// As high as the hero's ears.
constexpr float JarHeight = 0.26f, JarBottom = 0.025f, JarTop = 0.033f, JarDepth = 0.06f;

Shape MakeJarStake()
{
    // Only stake and lid: between them, from 0.26 to 0.32, the jar's own room stays empty.
    // PutGardenLight fills it with lit glass, PutRampLamps with a dark pane and lit glass around
    // that.
    return Oak().Cylinder(0.007f, 0.005f, JarHeight, 6).At({ 0, JarHeight + JarDepth, 0 }).Cylinder(0.045f, 0, 0.03f, 8);
}

/// A candle in a jar.
void PutGardenLight(Spot in, const Vec3f& foot)
{
    Shape light = MakeJarStake();
    AddLampGlass(light.Use("CANDLELIGHT").At({ 0, JarHeight, 0 }), JarBottom, JarTop, JarDepth);
    in.Build(Unsolid(light), foot);
}

/// What leans and hangs there is within the slope at the walls' feet, where nobody gets.
void DressCourtWalls(Spot in)
{
    // At heading 0 a shape has its back to +z. The heading turns that back to the wall it hangs
    // on: 0 for the wall at Max.z, a quarter turn for Max.x, K_Pi for Min.z and minus a quarter
    // turn for Min.x.
    const auto hang = [&](const Shape& shape, const Vec3f& place, float heading) { in.Build(Unsolid(shape), place, heading); };

    hang(MakeCartWheel(0.27f), { 10, 0.03f, Court.Max.z - 0.04f }, 0);
    hang(MakeTools(), { 7, 0.68f, Court.Max.z }, 0);
    hang(MakeNiche(true), { Court.Max.x, 0.3f, 5 }, QuarterTurn);
    hang(MakeNiche(true), { 8.85f, 0.3f, Court.Min.z }, K_Pi);
    hang(MakeNiche(true), { Court.Min.x, 0.3f, 5.7f }, -QuarterTurn);
    hang(MakeBrickPatch(0.9f, 0.38f, 1), { Court.Max.x, 0.25f, 3.65f }, QuarterTurn);
    hang(MakeBrickPatch(0.8f, 0.45f, 2), { Court.Max.x, 0.2f, 8.3f }, QuarterTurn);
    hang(MakeBrickPatch(0.9f, 0.4f, 3), { 9.6f, 0.3f, Court.Max.z }, 0);
    hang(MakeBrickPatch(0.8f, 0.4f, 4), { 12.6f, 0.3f, Court.Max.z }, 0);
    hang(MakeBrickPatch(0.8f, 0.4f, 5), { 10.9f, 0.25f, Court.Min.z }, K_Pi);
}

/// Below the ramp's kerb, out of the way of the eye that follows who climbs it, or on the tower where the ramp doesn't pass above.
Vec3f GetHookTowards(const Vec3f& place)
{
    constexpr float belowKerb = 0.1f;

    const Vec3f way   = (place - Tower).Normalize();
    // The angle from the ramp's start on to the place, within one turn. fmod keeps the sign of
    // what it divides, so 4 * K_Pi is added first: a difference of -1 becomes 11.57, which leaves
    // 5.28, the same direction counted forwards. As a share of RampTurn, less than 1 means that
    // the ramp passes on that side.
    const float turn  = std::fmod(HeadingOf(way) - RampStart + 4 * K_Pi, 2 * K_Pi);
    const float share = turn / RampTurn;
    return share < 1 ? OnRamp(share, RampRadius + 0.01f) - K_UpAxis * belowKerb
                     : Tower + way * TowerRadius + K_UpAxis * (TowerHeight - 0.1f);
}

/// Of pleated paper, bright in its middle.
void HangPaperLantern(Shape& line, const Vec3f& hook)
{
    constexpr int   sides = 12, pleats = 6;
    constexpr float radius = 0.048f, height = 0.1f, mouth = 0.13f, cap = 0.02f, thin = 0.007f;
    constexpr Vec3f bright{ 1, 0.97f, 0.84f }, amber{ 0.82f, 0.44f, 0.15f };

    // Six waves over the height need the 2 * pleats = 12 rows of the sheet: row k lies at v = k /
    // 12, where the cosine is 1 and -1 in turn. With half the rows each would fall on a ridge, and
    // the folds would be gone.
    const auto   fold  = [](float v) { return std::cos(2 * K_Pi * pleats * v); };
    const size_t first = line.Mesh.Vertices.size();
    line.At(hook - K_UpAxis * (height + thin)).Use("CANDLELIGHT").Sheet(sides, 2 * pleats, { 1, 1 }, [&](float u, float v) {
        // The sine begins and ends short of zero, so the paper stays open at both ends. At v = 0
        // it is sin(0.13 * K_Pi), about 0.4, which makes a radius of 0.0196, just under the 0.02
        // of the cap that covers it.
        const float bulge = std::sin(K_Pi * std::lerp(mouth, 1 - mouth, v)) * (1 + 0.03f * fold(v));
        return Around(2 * K_Pi * u, radius * bulge, height * v);
    });
    // Colours only what was added from first on, so the line and the pennants before it keep their
    // tints. The picture is laid once over the sheet, so Uv.y is v again: bright at 0.5, amber
    // towards both mouths.
    for (writer::MeshVertex& vertex : std::span(line.Mesh.Vertices).subspan(first)) {
        const float v = vertex.Uv.y;
        vertex.Color  = Vec4f::FromVec3(Mix(bright, amber, Smooth(0.15f, 1, std::abs(2 * v - 1))) * (0.92f + 0.08f * fold(v)));
    }
    // The first cap still stands at the place set for the paper, at its bottom; the second goes
    // right under the hook. The last At sets the origin back, since the caller goes on in the
    // festoon's coordinates.
    line.Use("PAINT").Tint(Iron, 1).Cylinder(cap, cap, thin, 8).At(hook - K_UpAxis * thin).Cylinder(cap, cap, thin, 8).At({});
}

/// Pennants and paper lanterns on a line that sags.
Shape MakeFestoon(const Vec3f& from, const Vec3f& to)
{
    constexpr float apart = 0.2f, sag = 0.3f;
    constexpr Vec3f colors[] = { { 0.9f, 0.25f, 0.2f }, { 0.95f, 0.8f, 0.3f }, { 0.3f, 0.6f, 0.9f } };

    // Cut to a whole number, after which the knots are spread evenly: a length of 3.1 gives 15
    // knots, 0.207 apart. A line shorter than apart has none and yields an empty shape; nothing is
    // divided by zero, as the places are worked out only within the loop.
    const int  knots = static_cast<int>(Vec3f::Distance(from, to) / apart);
    const auto at    = [&](float knot) {
        const float share = knot / static_cast<float>(knots);
        // A parabola: nothing at both ends, and the full sag of 0.3 at share 0.5, where 4 * 0.5 *
        // 0.5 is 1.
        return Vec3f::Lerp(from, to, share) - K_UpAxis * (4 * sag * share * (1 - share));
    };
    Shape festoon;
    for (int i = 0; i < knots; ++i) {
        const auto  knot = static_cast<float>(i);
        const Vec3f a = at(knot + 0.15f), b = at(knot + 0.85f), tip = at(knot + 0.5f) - K_UpAxis * 0.15f;
        festoon.Use("PAINT").Tint(Iron, 1).Beam(at(knot), at(knot + 1), 0.004f).Tint(colors[i % 3], 1);
        // Knots 2, 6, 10 and so on bear a lantern, the others a pennant. A pennant is a triangle,
        // its tip given twice, in both windings so that it shows from either side.
        if (i % 4 == 2)
            HangPaperLantern(festoon, at(knot + 0.5f));
        else
            festoon.Quad(a, b, tip, tip).Quad(b, a, tip, tip);
    }
    return Unsolid(festoon);
}

Shape MakeWell()
{
    constexpr float radius = 0.36f, rim = 0.4f, eaves = 1, ridge = 1.25f;

    Shape well;
    // The dark inside is the top of a second cylinder, 0.08 narrower. It ends 0.003 above the
    // stone, because two tops in one plane would flicker.
    well.Use("STONE", 0.5f).Cylinder(radius, radius, rim, 14).Use("NIGHT_PANE").Cylinder(radius - 0.08f, radius - 0.08f, rim + 0.003f, 14);
    well.Use("TIMBER", 0.5f)
        .Tint(DarkOak, 0.4f)
        .Beam({ -radius, 0.8f, 0 }, { radius + 0.08f, 0.8f, 0 }, 0.035f)
        .Beam({ 0, 0.8f, 0 }, { 0, 0.62f, 0 }, 0.005f);
    for (const float side : { -1.0f, 1.0f }) {
        well.Beam({ side * (radius - 0.04f), rim, 0 }, { side * (radius - 0.04f), ridge - 0.05f, 0 }, 0.03f);
        // Ten laths on each side, from x = -0.36 to 0.36, lean from the eaves up to the ridge.
        for (float x = -radius; x < radius + 0.05f; x += 0.08f)
            well.Beam({ x, eaves, side * 0.36f }, { x, ridge, 0 }, 0.038f);
    }
    return Attach(well, MakeCask(0.14f), { 0, 0.5f, 0 });
}

void LightCourt(Spot in)
{
    for (const Vec3f& foot : GetGardenLights())
        PutGardenLight(in, foot);
    PutFirelight(in, Bonfire + K_UpAxis * 0.35f, { .Color = { 0.8f, 0.45f, 0.15f }, .FadeStart = 0.3f, .Range = 1.8f });

    constexpr float postTop = 1.33f;
    constexpr Vec3f gable{ Court.Min.x, 1.9f, 4.2f };
    // One line goes from the gable by the first post to the second, and from each post another
    // goes to the tower. They are tied at 1.33, just below the posts' tops at 1.36.
    in.Build(MakeFestoon(gable, LampPosts[0] + K_UpAxis * postTop));
    in.Build(MakeFestoon(LampPosts[0] + K_UpAxis * postTop, LampPosts[1] + K_UpAxis * postTop));
    for (const Vec3f& post : LampPosts)
        in.Build(MakeFestoon(post + K_UpAxis * postTop, GetHookTowards(post)));
}

void PlantCourt(Spot in)
{
    constexpr Vec3f jasmine{ 0.95f, 0.95f, 0.85f };

    const struct {
        Vec3f Foot;
        float Heading;
    } creepers[] = {
        { { 7.3f, 0, Court.Min.z }, K_Pi },         { { 11.4f, 0, Court.Min.z }, K_Pi }, { { Court.Max.x, 0, 2.4f }, QuarterTurn },
        { { Court.Max.x, 0, 6.2f }, QuarterTurn },  { { 11.4f, 0, Court.Max.z }, 0 },    { { 8.4f, 0, Court.Max.z }, 0 },
        { { Court.Min.x, 0, 8.5f }, -QuarterTurn },
    };
    // The seed is raised before its first use, so the creepers get 1 to 7, and the bush at the
    // foot of each takes the same number.
    for (uint32_t seed = 0; const auto& [foot, heading] : creepers) {
        Shape creeper = InBloom(MakeIvy(1.4f, Court.Max.y + 0.1f, ++seed), jasmine, 30);
        in.Build(Attach(creeper, MakeBush(0.22f, seed), { 0.6f, 0, -0.1f }), foot, heading);
    }

    // In the corners, where the view would have no room behind him. Each by itself: sorted as one, the farthest would be drawn over the
    // fire as soon as the nearest gives way before the eye.
    for (const auto& [x, z, radius] : { Vec3f{ 6.32f, -0.47f, 0.14f },
                                        { 6.35f, 4.14f, 0.16f },
                                        { 6.35f, 4.92f, 0.17f },
                                        { 7.78f, 4.95f, 0.18f },
                                        { 6.34f, 9.86f, 0.16f } })
        in.Build(Unsolid(MakeBush(radius, static_cast<uint32_t>(9 * z + 9))), { x, 0, z });
}

/// Along the walls, and where the ramp stands high on the tower.
void LayWallFeet(Spot in)
{
    constexpr float gate = 1.2f, gateHalf = gate / 2 + 0.15f, doorPost = 0.1f;
    constexpr float firstHigh = 0.125f, end = 1.125f, apart = 0.0625f;  // shares of the ramp

    const float        west = Court.Min.x, east = Court.Max.x, south = Court.Min.z, north = Court.Max.z;
    // The lines that the feet follow, broken where one walks through: at the back door and at the
    // gate. The third starts empty and is filled with the ramp's outer edge.
    std::vector<Vec3f> feet[] = {
        { { west, 0, BackDoor.Min.z - doorPost }, { west, 0, south }, { GateX - gateHalf, 0, south } },
        { { GateX + gateHalf, 0, south },
          { east, 0, south },
          { east, 0, north },
          { west, 0, north },
          { west, 0, BackDoor.Max.z + doorPost } },
        {},
    };
    // Steps of 0.0625 are exact in binary, so the loop does reach end: 17 points from 0.125 to
    // 1.125. That end is the ramp's own, (RampStretches + RampLanding) / RampStretches = 54 / 48,
    // and has to follow when those change. One more point then turns in to the tower.
    for (float share = firstHigh; share <= end; share += apart)
        feet[2].push_back(OnRamp(share, RampRadius));
    feet[2].push_back(OnRamp(end, TowerRadius));
    for (std::vector<Vec3f>& walls : feet) {
        // Points on the ramp come with its height, but these feet lie on the ground.
        for (Vec3f& corner : walls)
            corner.y = 0;
        BuildInPlace(in, MakeWallFoot(Shape().Use("STONE", 0.7f).Tint(Moss, 0.15f), walls));
        KeepOffWalls(in, walls);
    }
    PutDoorstep(in, { GateX, 0, south }, gate, K_Pi);
}

/// Its rim, before the lid: what reaches in there is lost in the dark, layer by layer.
void BuildMouth(Spot in, const Vec3f& place, const Quat& turn, float inner, float outer)
{
    constexpr float deep  = 0.13f;
    constexpr int   sides = 20, veils = 6;
    constexpr Vec3f shade{ 0.1f, 0.07f, 0.05f };

    writer::Material veil = Cutout();
    veil.Color = veil.SecondColor = {};
    veil.Opacity                  = 0.2f;  // the bottom's staves are still seen
    writer::AddMaterial(in.GetLevel().File, "CASK_DARKNESS", veil);
    const auto ring = [](float u, float radius, float up) { return Around(2 * K_Pi * u, radius, up); };

    // All of it is made around an upright axis, with the lid at 0 and the open edge at -deep; turn
    // then lays it down. Outer face, front edge and inner face follow in this order. The inner one
    // runs round with -u, which reverses its winding, so that it faces the axis.
    Shape rim;
    rim.Use("PLANKS", 0.4f).Tint(DarkOak, 0.4f).Sheet(sides, 1, { 4, 0.3f }, [&](float u, float v) {
        return ring(u, outer, -deep * (1 - v));
    });
    rim.Sheet(sides, 1, { 4, 0.1f }, [&](float u, float v) { return ring(u, std::lerp(inner, outer, v), -deep); });
    rim.Tint(shade, 1).Sheet(sides, 1, { 4, 0.3f }, [&](float u, float v) { return ring(-u, inner, -deep * (1 - v)); });
    Shape dark;
    dark.Use("CASK_DARKNESS");
    // Six discs at sevenths of the depth, so that none falls together with the lid or the open
    // edge. Each veils a fifth of what is behind it: of the lid 0.8 to the sixth power is left,
    // about a quarter, and of something that reaches in behind three of them about half.
    for (int layer = 1; layer <= veils; ++layer)
        dark.Sheet(sides, 1, { 1, 1 },
                   [&](float u, float v) { return ring(u, inner * v, -deep * static_cast<float>(layer) / (veils + 1)); });
    Shape whole;
    in.Build(Unsolid(Attach(whole, rim, {}, turn)), place);
    Shape veiled;
    in.Build(Unsolid(Attach(veiled, dark, {}, turn)), place);
}

/// Open on its side. After the flight the gander's head is in it.
void PutStrayCask(Spot in)
{
    constexpr float size = 0.55f, axis = 0.42f * size, mouth = 0.3f * size, brim = 0.345f * size;

    // The cask lies in line with the flight's end. Tipped by lying, its upright axis points along
    // +z and its bottom to -z, so that once the heading is added the open side looks back to where
    // the flight ends.
    const Vec3f way   = StrayCask - Flight[1].back();
    const Quat  lying = Quat::SetAxisAngle(QuarterTurn, { 1, 0, 0 });
    Shape       cask;
    Attach(cask, MakeCask(size), { 0, axis, 0 }, lying);
    Attach(cask, Shape().Use("PLANKS", 0.4f).Tint({ 0.25f, 0.16f, 0.09f }, 0.8f).Cylinder(mouth, mouth, 0.01f, 16), { 0, axis, -0.004f },
           lying);
    BuildWithShadow(in, cask, StrayCask, HeadingOf(way));
    // The same two turns as the cask gets, or the rim would not sit before its lid. The right one,
    // lying, acts first, then the heading.
    BuildMouth(in, StrayCask + K_UpAxis * axis, Quat::SetAxisAngle(HeadingOf(way), K_UpAxis) * lying, mouth, brim);

    constexpr Spray feathers{ .Looks    = Spray::Look::Leaf,
                              .Color    = { 0.97f, 0.96f, 0.92f },
                              .Count    = 8,
                              .Size     = 0.04f,
                              .Speed    = 1,
                              .Lifetime = 1.4f,
                              .Gravity  = 0.5f,
                              .EndSpeed = 0.3f };
    Spray           handful = feathers;
    handful.Count           = 30;
    handful.Speed           = 1.6f;

    Level& inn = in.GetLevel();
    OfferEffect(inn, "FX_PLUCKED", { feathers.Steady(inn) });
    OfferEffect(inn, "FX_PLUCKED_MORE", { handful.Burst(inn) });
    inn.AddFigure("STUCK_GANDER", MakeGander(GanderMood::Stuck),
                  { .Spheres = { { "BODY", { 0, 0.24f, -0.24f, 0.16f } } },
                    .Defines = "STIRRED_FX FX_PLUCKED_MORE",
                    .Sounds  = { { Sound::Cry, MakeHonk() } },
                    .Room    = { { -0.2f, 0, -0.5f }, { 0.2f, 0.45f, 0 } } });
    // Shown once the gander's part is over, yet not while the beacon's runs or after it is won.
    // The steady feathers are put at the gander's own spot, so they come and go with it.
    const Spot gander = ShowWhile(in.Put("STUCK_GANDER", StrayCask, HeadingOf(way)), Story::Gander.IsOver());
    for (const std::string& freed : { Story::Beacon.IsRunning(), Story::Beacon.IsWon() })
        HideWhile(gander, freed);
    gander.Put("FX_PLUCKED", { 0, 0.3f, -0.15f });
}

/// Asleep where the second lap of the flight begins. They burst up as soon as he is over the bench there, so that he sees what lies behind
/// them, and watch him from the wall.
void PutCovey(Spot in)
{
    constexpr Vec3f middle{ 7.65f, 0, 3.2f };
    constexpr float onWall = 0.86f, apart = 0.3f;
    constexpr Vec2f homes[] = { { -0.35f, 0.05f }, { 0.1f, 0.15f },  { -0.1f, -0.2f }, { 0.3f, -0.2f }, { -0.3f, -0.45f },
                                { 0.05f, -0.55f }, { 0.45f, -0.6f }, { 0.2f, -0.9f },  { 0.6f, -0.95f } };

    std::vector<Roost> birds;
    // Both places of a bird are relative to middle, hence the subtraction. birds.size() is still
    // the number of those before it, so on the wall they sit 0.3 apart, from x = 7.9 to 10.3,
    // about in the middle of its thickness of 0.25.
    for (const auto& [x, z] : homes)
        birds.push_back({ { x, 0, z }, Vec3f{ 7.9f + apart * static_cast<float>(birds.size()), onWall, Court.Min.z - 0.12f } - middle });
    PutGrouse(in, middle, { 1.8f, 0.8f, 2 }, birds);
}

void FurnishCourt(Spot in)
{
    PutStrayCask(in);
    PutCovey(in);
    BuildWithShadow(in, MakeWell(), { 12.6f, 0, 1.3f }, 0.8f);
    BuildWithShadow(in, MakeLogs(1.1f), { 12.98f, 0, 7.4f }, -QuarterTurn);
    PutCaskStairs(in, CourtCasks);
    // Up to the wall's foot: he would get stuck between them.
    constexpr float bench = 6.74f, foot = 6.36f;
    // The table is 0.38 deep and centred at x = 6.55, so that turned by a quarter it fills the
    // room from foot to bench exactly.
    BuildWithShadow(in, MakeTable(1.2f, bench - foot, 0.24f), { (bench + foot) / 2, 0, 3.2f }, K_Pi / 2);
    for (const Vec3f& place : { Vec3f{ 13.2f, 0, 9.82f }, { 12.84f, 0, 9.83f }, { 13.22f, 0, 9.46f } })
        PutSack(in, place, place.x * 9);
    PutLampPost(in, LampPosts[0], 0);
    PutLampPost(in, LampPosts[1], -QuarterTurn);
    PutLampPost(in, LampPosts[2], QuarterTurn);
}

// ---- The tower -------------------------------------------------------------------------------------------------------

/// A stretch of the ramp, from the ground up, with its kerb.
void AddStretch(Shape& tower, float from, float to)
{
    constexpr float kerb = 0.03f;

    const auto  grounded = [](const Vec3f& point) { return Vec3f{ point.x, 0, point.z }; };
    // The inner corners lie at nine tenths of the tower's radius, inside its wall, so that no gap
    // opens between wall and ramp.
    const Vec3f a = OnRamp(from, TowerRadius * 0.9f), b = OnRamp(from, RampRadius), c = OnRamp(to, RampRadius),
                d = OnRamp(to, TowerRadius * 0.9f);
    Attach(tower, Candlelit(Shape().Use("COBBLES", 0.7f).Quad(a, b, c, d)), {});
    // The outer face, and the one that closes the end at to. The end at from gets none, as the
    // stretch before has its closing face in the same plane.
    tower.Use("STONE", 0.8f).Tint(Moss, 0.1f).Quad(grounded(c), c, b, grounded(b)).Quad(grounded(c), grounded(d), d, c);
    tower.Use("TIMBER", 0.5f).Tint(DarkOak, 0.4f).Beam(b + K_UpAxis * kerb, c + K_UpAxis * kerb, kerb);
}

/// No lamp shines on it, only that light: lamps that come into view and leave it would turn all of it from cold to warm and back.
Spot PutTowerWall(Spot in, const std::string& light, float radius = TowerRadius)
{
    constexpr int   sides = 48, rows = 10;
    constexpr float around = 8, high = TowerHeight / 0.8f;  // pictures

    // So many sides and rows are there for the painted light, which has only vertices to live in.
    // PutBeaconFire calls this again with another light and a radius 0.004 larger, which lays a
    // lit wall over the dark one.
    const Shape wall = Shape().Use("STONE").Sheet(sides, rows, { around, -high },
                                                  [=](float u, float v) { return Around(2 * K_Pi * u, radius, TowerHeight * v); });
    const Spot  spot = in.Put(light, {}).Build(Candlelit(wall, Tower), Tower);
    spot->Flags |= static_cast<uint32_t>(NodeFlag::NoDynamicLights);
    return spot;
}

/// Round the tower's top, from the ramp's end to where its last steps are as high: nobody runs over the edge on his way to the lamp.
std::vector<Vec3f> SetPostsRoundTop(float end)
{
    // round is a full turn in shares of the ramp, so round + gate is the direction of share 0.97,
    // one turn farther on. The 15 steps between make 16 posts, both ends included.
    constexpr float gate = 0.97f, round = 2 * K_Pi / RampTurn, radius = TowerRadius - 0.03f;  // the first in shares of the ramp
    constexpr int   count = 15;

    std::vector<Vec3f> posts;
    for (int post = 0; post <= count; ++post) {
        const float share = std::lerp(end, round + gate, static_cast<float>(post) / count);
        posts.push_back(Lamp + Around(RampStart + share * RampTurn, radius));
    }
    return posts;
}

// RampLanding counts the stretches after share 1. The sum of both, 54, has to stay a multiple of
// postEvery in BuildTower, or the last post of the rails misses the ramp's end.
constexpr int RampStretches = 48, RampLanding = 6;

int ToStretch(float share)
{
    return static_cast<int>(std::round(share * RampStretches));
}

/// Above the ramp's last turn: bare, the top's edge would stand up there like a blade. It runs out into the stones where the ramp comes
/// level with the top, and covers what the wall would show below it there.
Shape MakeTopKerb()
{
    constexpr float from = 0.6f, kerb = 0.03f, before = 0.012f, deep = 0.12f;  // the first one in shares of the ramp
    constexpr int   stretches = 18;

    Shape      edge;
    // A place beside the tower's edge that follows the ramp, but is at least as high as the top
    // plus above. While the ramp is low the kerb thus runs level round the top, and where the ramp
    // comes higher it is carried up with it.
    const auto at = [](int stretch, float farther, float above) {
        Vec3f place = OnRamp(std::lerp(from, 1.0f, static_cast<float>(stretch) / stretches), TowerRadius + before + farther);
        place.y     = K_MaxFloat(place.y, TowerHeight + above);
        return place;
    };
    edge.Use("TIMBER", 0.5f).Tint(DarkOak, 0.4f);
    for (int stretch = 0; stretch < stretches; ++stretch) {
        const int   next = stretch + 1;
        // Only the far end of the last beam goes down, by 0.06, which is twice the kerb's own
        // measure and hides it in the stones.
        const Vec3f sunk = next < stretches ? Vec3f{} : K_UpAxis * (2 * kerb);
        edge.Beam(at(stretch, 0, kerb), at(next, 0, kerb) - sunk, kerb);
        edge.Quad(at(next, kerb, -deep), at(next, kerb, 0), at(stretch, kerb, 0), at(stretch, kerb, -deep));
    }
    return Unsolid(edge);
}

void BuildTower(Spot in)
{
    constexpr int   stretches = RampStretches, landing = RampLanding, postEvery = 3;
    constexpr float high = 0.3f, post = 0.345f, narrow = 0.011f, nearSide = 0.35f;

    PutTowerWall(in, "INN_CANDLES");
    Shape top;
    // The disc starts at a hundredth of its radius instead of the very middle, where its triangles
    // would shrink to nothing. Its 0.002 lifts it just clear of the top.
    top.Use("COBBLES").Sheet(24, 5, { 1, 1 }, [](float u, float v) {
        return Lamp + Around(-2 * K_Pi * u, (TowerRadius + 0.01f) * (0.01f + 0.99f * v), 0.002f);
    });
    // The picture is laid by place, once every 0.7, and not round the disc, where the cobbles
    // would narrow towards the middle.
    for (writer::MeshVertex& vertex : top.Mesh.Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x, -vertex.Position.z } / 0.7f;
    BuildInPlace(in, Candlelit(top));

    const auto share = [](int stretch) { return static_cast<float>(stretch) / stretches; };
    Shape      ramp;
    for (int stretch = 0; stretch < stretches + landing; ++stretch)
        AddStretch(ramp, share(stretch), share(stretch + 1));
    BuildInPlace(in, ramp);
    BuildInPlace(in, MakeTopKerb());

    // Who jumps over the rails lands in the court. The last ones run across the ramp's end, where nobody slips through below.
    const float        end = share(stretches + landing);
    std::vector<Vec3f> edge;
    // Posts at stretches 0, 3, 6 and on to 54. So edge.back() is the ramp's very end, and the
    // rails that follow go straight across from it to the tower.
    for (int stretch = 0; stretch <= stretches + landing; stretch += postEvery)
        edge.push_back(OnRamp(share(stretch), RampRadius));
    PutRails(in, edge, { { high }, post, narrow, DarkOak });
    PutRails(in, { edge.back(), OnRamp(end, TowerRadius) }, { { 0.05f, high / 2, high }, post, narrow, DarkOak });
    for (const Spot& span : PutRails(in, SetPostsRoundTop(end), { { high / 2, high }, post, narrow, DarkOak }))
        if (span->Position.z < Lamp.z + nearSide)
            HideWhile(span, "R_RUNNING BEACON");  // from there he is seen
}

constexpr int   LampSides  = 6;
constexpr float LampRadius = 0.3f, LampRoof = 0.7f;

/// From bar to bar around the lamp, but for the pane by which one reaches the wick.
Vec3f PlaceGlass(float u, float v)
{
    // Six panes of 60 degrees each. u = 0 lies 30 degrees to one side of OpenPane, u = 1 lies 330
    // degrees from it, which is 30 degrees to its other side: five panes are covered and the open
    // one stays free. The sheet that uses this needs LampSides - 1 columns, so that each becomes
    // one flat pane.
    constexpr float pane = 2 * K_Pi / LampSides;
    return Around(OpenPane - pane * (0.5f + (LampSides - 1) * u), LampRadius, std::lerp(LampBowl + 0.01f, LampRoof - 0.01f, v));
}

/// Copper, with wick, oil and glass in their places again.
Shape MakeLamp()
{
    constexpr float dish = 0.03f, wick = 0.03f;

    Shape lamp;
    lamp.Use("METAL", 0.4f).Tint(Copper, 0.8f).Cylinder(0.16f, LampRadius - 0.03f, LampBowl - dish, 18);
    lamp.At({ 0, LampBowl - dish, 0 }).Cylinder(LampRadius - 0.03f, LampRadius + 0.02f, dish, 18);
    for (int rivet = 0; rivet < LampSides; ++rivet)
        lamp.At({}, 2 * K_Pi * static_cast<float>(rivet) / LampSides)
            .Ball({ 0, LampBowl - dish / 2, LampRadius + 0.005f }, { 0.014f, 0.014f, 0.014f }, 6);
    lamp.At({ 0, LampRoof, 0 }).Cylinder(LampRadius + 0.07f, 0.04f, 0.2f, 18).Ball({ 0, 0.23f, 0 }, { 0.05f, 0.06f, 0.05f });
    for (int bar = 0; bar < LampSides; ++bar)
        lamp.At({}, 2 * K_Pi * static_cast<float>(bar) / LampSides).Beam({ 0, LampBowl, LampRadius }, { 0, LampRoof, LampRadius }, 0.006f);
    // The holder ends a wick's length below WickHeight and the wick adds the rest, so its tip is
    // right at WickHeight. PutBeaconFire counts on that, and starts the flame 0.04 below it.
    lamp.At({ 0, LampBowl, 0 }).Cylinder(0.09f, 0.045f, WickHeight - LampBowl - wick, 18);
    lamp.Use("PAINT").Tint({ 0.9f, 0.85f, 0.7f }, 1).At({ 0, WickHeight - wick, 0 }).Cylinder(0.022f, 0.018f, wick, 12);
    return Unsolid(lamp);
}

/// What holds him up and off stands there unseen: all that he has come for stays whole in the picture, and the eye that follows him round
/// it passes between its bars, rather than over his head.
void PutBodyOfLamp(Spot in)
{
    constexpr float bowl = LampRadius - 0.04f, inside = 0.1f, low = 0.01f;

    Shape body;
    // The tiny quad only gives the mesh something of the unseen material, and is not solid itself.
    // Two boxes are: one of 0.26 to each side up to LampBowl, and a core of 0.1 up to LampRoof.
    // The bars stand at 0.3, so above the bowl there is room between them and the core.
    body.Use(OfferUnseen(in.GetLevel())).Quad({ -low, 0, 0 }, { low, 0, 0 }, { low, low, 0 }, { -low, low, 0 });
    body.Mesh.IsSolid = false;
    body.Mesh.Boxes   = { { { { -bowl, 0, -bowl }, { bowl, LampBowl, bowl } }, SurfaceFlag::Solid },
                          { { { -inside, 0, -inside }, { inside, LampRoof, inside } }, SurfaceFlag::Solid } };
    in.Build(body, Lamp);
}

/// Cones in cones: brighter towards the middle, whichever way one looks at them or out of them.
Shape MakeRays()
{
    constexpr int   count = 3, shells = 2;
    constexpr float length = 16;

    Shape rays;
    rays.Use("BEACON_RAY");
    for (int ray = 0; ray < count; ++ray)
        for (int shell = 1; shell <= shells; ++shell)
            rays.At({}, 2 * K_Pi * static_cast<float>(ray) / count).Sheet(8, 24, { 1, 1 }, [&](float u, float v) {
                // Each ray widens from 0.17 to 1.27 over its length of 16, with a second cone of
                // half that radius inside. The three rays stand 120 degrees apart.
                const float radius = (0.17f + 1.1f * u) * static_cast<float>(shell) / shells;
                return Vec3f{ radius * std::cos(2 * K_Pi * v), radius * std::sin(2 * K_Pi * v), 0.2f + length * u };
            });
    return Unsolid(rays);
}

}  // namespace

void BuildCourt(Spot outdoors)
{
    PaveCourt(outdoors);
    outdoors.Build(MakeCourtWalls());
    LayWallFeet(outdoors);
    FurnishCourt(outdoors);
    PlantCourt(outdoors);
    DressCourtWalls(outdoors);
    LightCourt(outdoors);
    BuildTower(outdoors);
    BuildWithShadow(outdoors, MakeLamp(), Lamp);
    PutBodyOfLamp(outdoors);
    // Five columns for the five panes that PlaceGlass spans, each with one picture.
    outdoors.Build(Unsolid(Shape().Use("LAMP_GLASS").Sheet(LampSides - 1, 1, { LampSides - 1, 1 }, PlaceGlass)), Lamp);
}

void BuildFrontLane(Spot outdoors)
{
    constexpr float from = FrontHatch.Max.x, wings = -9, foot = -11.5f, end = -40, half = 0.75f, thick = 0.2f, high = 2.4f, sill = 0.01f;

    // The hatch is shut by a box whose material isn't drawn.
    writer::AddMaterial(outdoors.GetLevel().File, "SHUT_HATCH", { .Flags = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
    outdoors.Build(Shape().Use("SHUT_HATCH").Box(FrontHatch.Min, FrontHatch.Max));

    // From the door down to the moor, and away over it.
    Shape lane;
    lane.Use("COBBLES").Tint({ 0.46f, 0.47f, 0.48f }, 1).Sheet(60, 2, { 24, 1.1f }, [](float u, float v) {
        // Each value needs the one before it: x gives how far the lane has come away from the
        // walls, and that gives z. At x = -9 away is 0 and the lane is straight before the door;
        // at -40 it is 1, and the lane has swung 6 aside. The height is level at -0.01 as far as
        // the walls reach, and from there to -11.5 it goes over to 0.07 above the moor.
        const float x = std::lerp(end, from, u), away = Smooth(wings, end, x),
                    z = FrontDoor.z + 6 * away * away + std::lerp(half, -half, v);
        return Vec3f{ x, std::lerp(GetMoorHeight(x, z) + 0.07f, -sill, Smooth(foot, wings, x)), z };
    });
    for (const float side : { -1.0f, 1.0f }) {
        // For the side of -1 far is the smaller of the two, so min and max put the box's low
        // corner first again.
        const float near = FrontDoor.z + side * half, far = near + side * thick;
        lane.Use("STONE", 0.6f).Tint(Moss, 0.15f).Box({ wings, -1, std::min(near, far) }, { from - 0.05f, high, std::max(near, far) });
        for (const float x : { -7.4f, -8.6f })
            Attach(lane, MakeBush(0.13f, x < -8), { x, 0, near - side * 0.05f });
        for (const float x : { -6.7f, -8.0f, -9.1f })
            PutGardenLight(outdoors, { x, 0, near - side * 0.08f });
    }
    outdoors.Build(Unsolid(lane));
    PutLight(outdoors, { -7.6f, 0.5f, FrontDoor.z }, { .Color = { 0.5f, 0.32f, 0.14f }, .FadeStart = 0.5f, .Range = 2 });
}

std::vector<std::string> PutRampLamps(Level& inn)
{
    // One key for each lamp, in the order of RampLamps. A lamp added there without a key here
    // would get 0, the lowest pitch.
    constexpr int   keys[std::size(RampLamps)] = { 62, 65, 69, 74, 77, 81, 86 };
    constexpr float kindles = 0.5f, moment = 0.01f, reach = 0.8f, over = 0.008f, wide = 0.13f;  // the last a share of the ramp
    constexpr Vec3f away{ 0, -5, 0 }, inJar{ 0, JarHeight, 0 };

    std::vector<std::string> lighting;
    for (size_t lamp = 0; lamp < std::size(RampLamps); ++lamp) {
        const float share   = RampLamps[lamp];
        const bool  isOnTop = lamp + 1 == std::size(RampLamps);
        // The last lamp stands on the top, 0.2 in from its edge, the others on the ramp right
        // beside the wall.
        const Vec3f foot    = OnRamp(share, isOnTop ? TowerRadius - 0.2f : TowerRadius + 0.07f);  // the eye swings outwards

        Shape      dark = MakeJarStake();
        const Spot jar  = inn.Build(Unsolid(dark.Use("NIGHT_PANE").At({ 0, JarHeight, 0 }).Cylinder(JarBottom, JarTop, JarDepth, 8)), foot);

        Shape light;
        // The lit glass is 0.002 wider than the dark pane, which stays where it is, and so covers
        // it.
        AddLampGlass(light.Use("CANDLELIGHT"), JarBottom + 0.002f, JarTop + 0.002f, JarDepth);
        Shape     pool;  // on the stones, and bent where they are: else it would dip into them where the ramp ends
        // Begin and end are whole stretches, so that the pool bends at the same places as
        // AddStretch's stones and lies flat on them. For a share of 0.5 the end is 0.63 * 48 =
        // 30.24, so 30, and the beginning 24 - 6 = 18: twelve columns, one for each stretch.
        // Neither counts beyond the landing, where the stones end.
        const int end   = std::min(ToStretch(share + wide), RampStretches + RampLanding),
                  begin = std::min(ToStretch(share), RampStretches + RampLanding) - ToStretch(wide);
        pool.Use("FARM_SHINE").Sheet(end - begin, 6, { 1, 1 }, [&](float u, float v) {
            const float there = std::lerp(static_cast<float>(end), static_cast<float>(begin), u) / RampStretches;
            return OnRamp(there, std::lerp(TowerRadius, RampRadius, v)) + K_UpAxis * over - foot;
        });
        // A lamp this near the ramp's end shines on the tower's top as well, so a disc is added
        // there, at the same small height over the stones.
        if (share + wide > 1)
            pool.Sheet(24, 6, { 1, 1 },
                       [&](float u, float v) { return Lamp + Around(-2 * K_Pi * u, TowerRadius * (0.01f + 0.99f * v), over) - foot; });
        // The picture is thrown down from above, with its middle at the lamp's foot, and reaches
        // its edge 0.8 away. Thus the strip on the ramp and the disc on the top show parts of one
        // and the same pool.
        for (writer::MeshVertex& vertex : pool.Mesh.Vertices)
            vertex.Uv = Vec2f{ 0.5f, 0.5f } + Vec2f{ vertex.Position.x, vertex.Position.z } / (2 * reach);

        const std::string sound = "RAMP_LAMP" + std::to_string(lamp);
        writer::AddSound(inn.File, sound, Synth().Whoosh(0.4f, 500, 1500, 0.2f).Bell(2, PitchOf(keys[lamp]), 0.3f).Once());
        // The pool by itself: as one thing with it the glass would be too large to fade before the eye like its stake.
        for (const Spot& lit : { jar.Build(Unsolid(pool)), jar.Build(Unsolid(light), inJar) })
            ShowWhile(lit, Story::Beacon.IsOver());
        // A second lit lamp for the moment of lighting. It waits 5 below its place until its
        // animation fetches it, and is hidden once the beacon is over, when the set above is shown
        // instead. So the two don't stand in each other, and a lamp is lit then even if its
        // animation has not been played.
        const Spot kindled = jar.Build(Unsolid(pool), away).Named(sound);
        // It flares up inside its jar, about its own foot.
        const std::string flares =
            HideWhile(kindled.Build(Unsolid(light), inJar), Story::Beacon.IsOver())
                .Animate({ .Duration   = kindles,
                           .Scale      = { { 0, { 0.85f, 0, 0 } }, { 0.5f * kindles, { 1.07f, 0, 0 } }, { kindles, { 1, 0, 0 } } },
                           .AutoStart  = false,
                           .PlaysOnce  = true,
                           .NeverAgain = true });
        // The pool stays below until 0.01 and is in place at 0.02, when the sound starts; the keys
        // given twice hold it still before and after that leap. The link starts the glass at 0.01,
        // so it is already growing as it arrives. Nothing here starts by itself: the caller gets
        // the animations in the order of RampLamps and has to start them.
        lighting.push_back(
            HideWhile(kindled, Story::Beacon.IsOver())
                .Animate({ .Duration   = kindles,
                           .Position   = { { 0, away }, { moment, away }, { 2 * moment, {} }, { 3 * moment, {} }, { kindles, {} } },
                           .Messages   = { SoundKey(2 * moment, sound) },
                           .Links      = { { moment, flares } },
                           .AutoStart  = false,
                           .PlaysOnce  = true,
                           .NeverAgain = true }));
    }
    return lighting;
}

/// On the stones around the lamp, as seen from its flame.
Shape MakeBeaconPool()
{
    // Heights count from the flame, since PutBeaconFire puts the pool at FlameHeight; taking that
    // off leaves 0.012 over the lamp's foot. This is above the top's stones at 0.002 and the ramp
    // lamps' pools at 0.008, so the layers stay apart.
    constexpr float over = 0.012f - FlameHeight, reach = 1.25f;

    Shape pool;
    pool.Use("FARM_SHINE").Sheet(24, 6, { 1, 1 }, [&](float u, float v) { return Around(-2 * K_Pi * u, TowerRadius * v, over); });
    for (writer::MeshVertex& vertex : pool.Mesh.Vertices)
        vertex.Uv = Vec2f{ 0.5f, 0.5f } + Vec2f{ vertex.Position.x, vertex.Position.z } / (2 * reach);
    return pool.Tint({ 1, 0.72f, 0.42f }, 1);
}

void PutBeaconFire(Spot outdoors)
{
    constexpr float round = 14, overHisHead = 0.62f;  // of the rays: seconds, and their height

    // The halo is seen from afar, and hardly at all from near by.
    constexpr Spray halo{ .Color = { 1, 0.6f, 0.25f }, .Count = 3, .Size = 1.7f, .Speed = 0, .Lifetime = 1.6f, .Opacity = 0.08f };
    constexpr Spray flames{ .Color    = { 1, 0.4f, 0.09f },
                            .Count    = 55,
                            .Size     = 0.15f,
                            .Growth   = 0.2f,
                            .Speed    = 0.45f,
                            .Spread   = 0.04f,
                            .Lifetime = 0.75f,
                            .Opacity  = 0.45f,
                            .Radius   = 0.065f };
    constexpr Spray embers{ .Color = { 1, 0.7f, 0.3f }, .Count = 9, .Size = 0.018f, .Speed = 0.5f, .Spread = 0.35f, .Lifetime = 1.3f };
    constexpr Spray wisp{ .Color = { 0.6f, 1, 0.8f }, .Count = 8, .Size = 0.04f, .Speed = 0.5f, .Lifetime = 2.4f, .Gravity = -0.1f };

    Level& inn = outdoors.GetLevel();
    OfferEffect(inn, "BEACON_FLAME", { halo.Steady(inn), flames.Steady(inn), embers.Steady(inn), wisp.Steady(inn) });
    writer::AddOmni(inn.File, "BEACON_LIGHT", { .Color = { 0.6f, 0.43f, 0.23f }, .FadeStart = 1, .Range = 9, .OutshinesAll = true });
    writer::AddFlare(
        inn.File, "BEACON_GLARE",
        { .Spots = { { inn.AddSprite("BEACON_STAR", PaintGlare(), MaterialFlag::Additive), { 0.3f, 0.2f, 0.08f, 0.9f }, 0.4f, 0 } } });
    writer::AddMesh(inn.File, "BEACON_RAYS", MakeRays().Mesh);
    writer::AddMesh(inn.File, "BEACON_POOL", Unsolid(MakeBeaconPool()).Mesh);

    writer::AnimFrame turning{ .Duration = round };
    // Five keys, at 0, 3.5, 7, 10.5 and 14 seconds, a quarter turn apart. The first and the last
    // are the same direction, so with these two alone the rays would have no turn to make. It also
    // means that a new round goes on without a jump.
    for (int quarter = 0; quarter <= 4; ++quarter) {
        const float share = static_cast<float>(quarter) / 4;
        turning.Rotation.push_back({ round * share, Quat::SetAxisAngle(2 * K_Pi * share, K_UpAxis) });
    }
    writer::AddLight(inn.File, "BEACON_GLOW", { .Color = { 0.45f, 0.42f, 0.4f }, .Ambient = { 1.35f, 1.14f, 0.92f } });
    ShowWhile(PutTowerWall(outdoors, "BEACON_GLOW", TowerRadius + 0.004f), Story::Beacon.IsOver());  // right before the dark one
    for (const std::string_view part : BeaconFire) {
        const bool  areRays = part == "BEACON_RAYS";
        // Rays and flame have heights of their own; whatever else BeaconFire names is put at
        // FlameHeight, on which MakeBeaconPool relies. The parts are put by name, so a new one has
        // to be added under its name above before it can be listed.
        const float height  = areRays ? overHisHead : part == "BEACON_FLAME" ? WickHeight - 0.04f : FlameHeight;
        const Spot  node    = ShowWhile(outdoors.Put(std::string(part), Lamp + K_UpAxis * height), Story::Beacon.IsOver());
        if (areRays)
            node.Animate(turning);
    }
}
