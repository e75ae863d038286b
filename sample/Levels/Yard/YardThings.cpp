/*
 * Builds the yard's scenery in code: the ground and what grows on it, house, barn, pond, and
 * smaller things such as lamp, raft and swing. Each public maker starts from an empty shape and
 * returns it finished, so they can be called in any order. What ties them together are the
 * measures of the yard and a few distance functions: these tell MakeGround where to mow, and
 * IsOnLawn and MakeMeadow where plants may stand. Within a maker the order of calls matters, since
 * a place set with At holds for the pieces after it, until it is set anew.
 */
#include "Levels/Yard/YardThings.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardCountry.h"
#include "Levels/Yard/YardLawn.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Greenery.h"
#include "Pieces/GroundCover.h"
#include "Pieces/Rocks.h"
#include "Pieces/Waypoints.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

/// Mud around the pond, worn grass along the path.
Vec4f GroundTint(float x, float z)
{
    constexpr Vec3f earth{ 0.80f, 0.64f, 0.44f };

    // The path counts fully up to 0.25 from its middle, not at all from 0.75, and fades out as z
    // goes from 2.2 to 2.8. On the path far from the pond the earth's share is 0.5; where path and
    // mud meet, 0.5 + 0.8 is held to 0.8, so a fifth of the lawn's own tint stays.
    const float path = (1 - Smooth(0.25f, 0.75f, std::abs(x - PathMiddle(z)))) * (1 - Smooth(2.2f, 2.8f, z));
    const float mud  = 1 - Smooth(PondRadius * 0.8f, PondRadius * 1.15f, DistanceToPond(x, z));
    return Vec4f::FromVec3(Mix(GetLawnTint(x, z).ToVec3(), earth, std::min(path * 0.5f + mud * 0.8f, 0.8f)));
}

// The grass-free patch and the stairs themselves are both measured with these, so they change
// together: nine treads of 0.08 reach 0.72 out from StepsEdge.
constexpr float StepTread = 0.08f, StepCount = 9;  // low enough to run up

/// To what grass would grow through: the slab where games are saved, the steps, the hives' bench, and what throws him.
float DistanceToBareGround(float x, float z)
{
    // Round each toadstool and spring, and round the line of the hives' bench, this much is bare.
    // Inside the slab and these caps the result is negative, but on the steps it is just 0, as the
    // clamped point is then the point itself. So ask whether it is above some margin, not whether
    // it is below 0.
    constexpr float cap = 0.14f;

    const float slab = std::hypot(x - Lantern.x, z - Lantern.y) - SaveSlabRadius;
    const float steps =
        std::hypot(x - K_Clamp(x, StepsWidth.x, StepsWidth.y), z - K_Clamp(z, StepsEdge - StepCount * StepTread, StepsEdge));
    const float bench   = std::hypot(x - K_Clamp(x, Hives.x - HivesBenchHalf, Hives.x + HivesBenchHalf), z - Hives.y) - cap;
    float       nearest = std::min({ slab, steps, bench });
    for (const Vec2f& spring : { Trampoline, SecondTrampoline, TreeToadstool, HensToadstool, Spoon, PondSpoon })
        nearest = std::min(nearest, std::hypot(x - spring.x, z - spring.y) - cap);
    return nearest;
}

/// To where scenes show a hero from nearby, where no tuft may hide him: by the pond, as the story begins, and where both stand at the end
/// of a hunt, with the camera on the side of the gate. Nor does any grow through the hens' door.
float DistanceToStage(float x, float z)
{
    // Each place is a disc, and the result is negative inside one. MakeMeadow drops plants there;
    // MakeGround hands the same distance to Mow, so that plants and ground agree.
    constexpr Vec2f ofHunt{ -0.3f, -3.2f };
    constexpr float radius = 0.55f, coop = 0.4f;

    return std::min({ std::hypot(x - ofHunt.x, z - ofHunt.y) - radius, std::hypot(x - PondSeat.x, z - PondSeat.y) - radius,
                      std::hypot(x - HenHouse.x, z - HenHouse.y) - coop });
}

/// Nothing grows in their loose soil.
bool IsInBurrow(float x, float z)
{
    constexpr float soil = 0.17f;

    const auto isThere = [&](const Vec2f& burrow) { return std::hypot(x - burrow.x, z - burrow.y) < soil; };
    return std::ranges::any_of(StoatsWay, isThere) || std::ranges::any_of(StoatsHoles, isThere)
        || std::ranges::any_of(StoatsFamily, isThere);
}

}  // namespace

bool IsOnLawn(float x, float z)
{
    // The margin beyond bare ground that leaves need. It also rules out the steps, where the
    // distance is 0. Stages and burrows are not asked about here: MakeMeadow does that itself, and
    // another caller that minds them must do so too.
    constexpr float leaves = 0.12f;

    return std::abs(x) < HalfYard - 0.1f && std::abs(z) < HalfYard - 0.1f && std::abs(x - PathMiddle(z)) > 0.55f
        && DistanceToPond(x, z) > PondRadius * 1.2f && DistanceToBareGround(x, z) > leaves && !(x > -1.6f && x < 4 && z > 1.5f)
        && std::hypot(x - VegetableBed.x, z - VegetableBed.y) > 0.6f && std::hypot(x - PondSeat.x, z - PondSeat.y) > 0.4f;
}

Shape MakeGround()
{
    constexpr float half = 16, lawn = HalfYard + 0.4f, repeat = 1.1f;
    constexpr int   lawnCells = 70, outerCells = 22, cells = lawnCells + 2 * outerCells;

    // The lawn's mesh is finer: trails and stripes are seen there.
    const auto at = [](float share) {
        // Counts cells from the middle, -57 to 57. The first 35 to each side share the lawn
        // evenly, and the other 22 stretch from its edge to 16. At share 0 the cell is -57: 35 of
        // it give the lawn's half, 22 the rest, and copysign makes it -16. As both counts are
        // whole cells from the middle, a line of the mesh falls right on the lawn's edge.
        const float cell = share * cells - cells / 2.0f, inside = std::min(std::abs(cell), lawnCells / 2.0f);
        return std::copysign(inside * lawn / (lawnCells / 2.0f) + (std::abs(cell) - inside) * (half - lawn) / outerCells, cell);
    };
    Shape ground;
    // Here u runs along z and v along x, as in MakePath. Exchanged, the faces would turn over.
    ground.Use("MEADOW").Sheet(cells, cells, { 1, 1 }, [&](float u, float v) { return OnGround(at(v), at(u)); });
    for (writer::MeshVertex& vertex : ground.Mesh.Vertices) {
        // Laid out by place and not by cell, or the picture would be squeezed on the lawn's small
        // cells and stretched on the outer ones. The colour is replaced outright, so whatever else
        // is to colour the ground has to come after this loop.
        vertex.Uv    = Vec2f{ vertex.Position.x, -vertex.Position.z } / repeat;
        vertex.Color = GroundTint(vertex.Position.x, vertex.Position.z);
    }
    Mow(ground, [](float x, float z) { return std::min(DistanceToBareGround(x, z), DistanceToStage(x, z)); });
    ShowFields(ground);
    return ground;
}

namespace {

constexpr float HouseBack = 4.9f, HouseEaves = 1.9f, HouseRidge = 2.7f, HouseMiddle = (HouseFront + HouseBack) / 2;
constexpr Vec3f TarredOak{ 0.25f, 0.17f, 0.11f }, DoorGreen{ 0.2f, 0.75f, 0.9f };

void AddTerrace(Shape& house)
{
    house.Use("STONE", 0.45f).Tint({ 0.8f, 0.66f, 0.45f }, 0.2f);
    house.Block({ HouseLeft - TerraceBeside, -0.2f, StepsEdge }, { HouseRight + TerraceBeside, TerraceHeight, HouseBack });
    // Of one course of stones each, which ends at its edges.
    constexpr int courses = 4;  // of the picture
    // The ground's height where the lowest step ends; the stairs are fitted between this and the
    // terrace.
    const float   foot    = OnGround(0.1f, StepsEdge - StepCount * StepTread).y;
    house.Use("STONE", courses * StepTread);
    for (float step = 0; step < StepCount; ++step) {
        // Nine steps make ten equal rises: the first lies a tenth of the way down, the last nine
        // tenths, and the tenth rise leads to the ground. So no step is level with the terrace or
        // with the grass.
        const Vec3f top{ 0, std::lerp(TerraceHeight, foot, (step + 1) / (StepCount + 1)), StepsEdge - StepTread * step };
        // Moves the origin forward and the block back by the same amount, so that each step still
        // reaches from its top's z to one tread before it. Only its local z changes, and with it
        // the row of stones in the picture: step 0 has a course of 0.08, step 3 one of 0.32, and
        // step 4 begins again at 0.08.
        const float course = StepTread * (1 + std::fmod(step, courses));
        house.At(top + K_ForwardAxis * (course - StepTread))
            .Block({ StepsWidth.x, -0.2f - top.y, -course }, { StepsWidth.y, 0, StepTread - course });
    }
    house.At({});
}

void AddRoof(Shape& house)
{
    constexpr float over = 0.25f, drop = 0.2f;
    constexpr Vec3f high{ HouseLeft - over, HouseRidge + 0.04f, HouseMiddle }, along{ HouseRight - HouseLeft + 2 * over, 0, 0 },
        thick{ 0, 0.06f, 0 };

    for (const float z : { HouseFront - over, HouseBack + over }) {
        // On the far slope the corners change places, or its tiles would face inwards. The planks
        // below take the same corners in reverse and so face down, with the roof's thickness
        // between the two.
        const Vec3f low{ high.x, HouseEaves - drop, z }, a = z < high.z ? low : high, b = z < high.z ? high : low;
        house.Use("TILES", 1.2f).Tint({}, 0.1f).Quad(a + thick, b + thick, b + along + thick, a + along + thick);
        house.Use("PLANKS", 0.5f).Tint(TarredOak, 0.5f).Quad(a + along, b + along, b, a);
        house.Beam(low, high, 0.05f).Beam(low + along, high + along, 0.05f).Beam(low, low + along, 0.04f);
    }
    house.Beam(high, high + along, 0.06f);
    // The origin is the chimney's top, so the stack hangs one unit down from there and its collar
    // is measured from the top as well. The At at the end puts the origin back for whoever builds
    // next.
    house.Use("BRICKS", 1.2f).Tint({}, 0).At(ChimneyTop).Box({ -0.175f, -1, -0.15f }, { 0.175f, 0, 0.15f });
    house.Use("STONE").Box({ -0.21f, -0.1f, -0.185f }, { 0.21f, -0.04f, 0.185f }).At({});
}

/// Its beams lie almost flush: nobody stands on them.
void AddFraming(Shape& house)
{
    // Centres lie 0.03 behind the wall and the uprights are 0.04 to each side, so they stand out
    // by 0.01. Rails at 0.9 of that stand out by 0.006 and braces at 0.85 by 0.004: where timbers
    // cross, no two faces share a plane and flicker.
    constexpr float half = 0.04f, sunk = 0.03f, face = HouseFront + sunk, rail = WindowSill - 0.1f, plate = HouseEaves - 0.24f;

    house.Use("TIMBER", 0.5f).Tint(TarredOak, 0.6f);
    for (const float x : { HouseLeft + sunk, -0.26f, 0.46f, 0.78f, 2.06f, HouseRight - sunk })
        house.Beam({ x, TerraceHeight, face }, { x, HouseEaves + 0.08f, face }, half);  // into the roof
    house.Beam({ HouseLeft, plate, face }, { HouseRight, plate, face }, 0.9f * half)
        .Beam({ 0.46f, rail, face }, { HouseRight, rail, face }, 0.9f * half);
    for (const auto& [foot, head] : { Vec2f{ 0.78f, 1.4f }, { 2.06f, 1.44f }, { 2.06f, 2.8f }, { HouseRight - 0.05f, 2.84f } })
        house.Beam({ foot, TerraceHeight, face }, { head, rail, face }, 0.85f * half);
    for (const float x : { HouseLeft + sunk, HouseRight - sunk }) {
        house.Beam({ x, plate, HouseFront }, { x, plate, HouseBack }, 0.9f * half)
            .Beam({ x, plate, HouseMiddle }, { x, HouseRidge, HouseMiddle }, half);
        house.Beam({ x, TerraceHeight, HouseBack - sunk }, { x, HouseEaves, HouseBack - sunk }, half);
    }
}

void AddWindow(Shape& house, float x)
{
    constexpr float half = 0.21f, height = 0.51f, shutter = 0.22f;

    house.At({ x, WindowSill, HouseFront })
        .Use("GLASS", 0.5f)
        .Tint({ 0.3f, 0.45f, 0.6f }, 0.3f)
        .Box({ -half, 0, -0.01f }, { half, height, 0 });
    house.Use("PAINT").Tint({ 0.85f, 0.83f, 0.76f }, 1);
    // One loop makes both frame and cross: shares 0 and 1 give the edges, 0.5 the bars in the
    // middle. Upright and level bars differ by 0.001 in depth, so that their faces don't coincide
    // where they cross.
    for (const float share : { 0.0f, 0.5f, 1.0f }) {
        house.Beam({ half * (2 * share - 1), 0, -0.006f }, { half * (2 * share - 1), height, -0.006f }, 0.012f);
        house.Beam({ -half, height * share, -0.005f }, { half, height * share, -0.005f }, 0.012f);
    }
    for (const float left : { -half - shutter - 0.03f, half + 0.03f })
        house.Use("PLANKS", 0.3f).Tint(DoorGreen, 0.75f).Box({ left, -0.02f, -0.03f }, { left + shutter, height + 0.02f, 0 });
    house.At({});
}

}  // namespace

Shape MakeHouse()
{
    Shape house;
    AddTerrace(house);
    house.Use("PLASTER", 2)
        .Tint({ 0.8f, 0.84f, 0.95f }, 0.6f)
        .Block({ HouseLeft, TerraceHeight, HouseFront }, { HouseRight, HouseEaves, HouseBack });
    for (const float x : { HouseLeft, HouseRight }) {  // gables
        const Vec3f a{ x, HouseEaves, HouseFront }, b{ x, HouseRidge, HouseMiddle }, c{ x, HouseEaves, HouseBack };
        // The last corner is given twice, which makes a triangle of the quad. The order is turned
        // round for the gable at negative x, so that both look outwards; this relies on the
        // house's left side lying below 0 and its right side not.
        x < 0 ? house.Quad(c, b, a, a) : house.Quad(a, b, c, c);
    }
    AddRoof(house);
    AddFraming(house);
    for (const float x : HouseWindows)
        AddWindow(house, x);
    house.At({ HouseDoor.x, TerraceHeight, HouseDoor.y })
        .Use("PLANKS", 0.5f)
        .Tint(DoorGreen, 0.75f)
        .Box({ -0.3f, 0, 0 }, { 0.3f, 1.1f, 0.06f });
    // Still measured from the door's place, which is why the knob needs only its height.
    return house.Use("METAL").Tint({ 1, 0.8f, 0.3f }, 0.8f).Ball({ 0, 0.85f, 0 }, { 0.04f, 0.04f, 0.02f });
}

namespace {

constexpr float BarnDoorHalf = 0.45f, BarnDoorHeight = 1, BarnDoorDepth = 1.3f;

/// What one sees through the open door: boards, straw and hay, and at the far end the daylight of a hatch, and the glow of a fire.
Shape MakeBarnPassage()
{
    // Keeps the passage's walls and ceiling a little inside the opening that MakeBarn leaves, as
    // they would otherwise lie in the same planes as its blocks.
    constexpr float hair = 0.01f, half = BarnDoorHalf - hair;
    constexpr Vec3f a{ -half, hair, 0 }, up{ 0, BarnDoorHeight - 2 * hair, 0 }, in{ 0, 0, BarnDoorDepth }, across{ 2 * half, 0, 0 };

    Shape passage;
    passage.Use("PLANKS", 0.6f).Tint({ 0.75f, 0.5f, 0.3f }, 0.5f);
    passage.Quad(a, a + up, a + up + in, a + in).Quad(a + across, a + across + in, a + across + in + up, a + across + up);
    passage.Quad(a + up, a + up + across, a + up + across + in, a + up + in)
        .Quad(a + in, a + in + up, a + in + up + across, a + in + across);
    // Has to run before the floor and the bales are added, for it recolours every vertex there is
    // beyond the doorway. The near ones keep their tint, so the boards darken gradually inwards.
    for (writer::MeshVertex& vertex : passage.Mesh.Vertices)
        if (vertex.Position.z > 0)  // the higher, the darker
            vertex.Color = vertex.Position.y > BarnDoorHeight / 2 ? Vec4f{ 0.2f, 0.1f, 0.05f, 0.75f } : Vec4f{ 0.8f, 0.42f, 0.16f, 0.6f };
    passage.Use("PLASTER", 0.5f).Tint({ 0.85f, 0.64f, 0.3f }, 0.8f).Quad(a, a + in, a + in + across, a + across);

    constexpr Vec3f bale{ 0.3f, 0.19f, 0.24f };
    // Stacked to both sides, with an aisle from -0.11 to 0.12 left open. The fire at x = -0.02
    // shows through it, so a bale moved inwards may hide the glow.
    for (const Vec3f& place : { Vec3f{ -0.43f, 0, 0.6f },
                                { -0.42f, 0, 0.92f },
                                { -0.41f, bale.y, 0.85f },
                                { 0.13f, 0, 0.75f },
                                { 0.12f, 0, 1.03f },
                                { 0.14f, bale.y, 0.98f },
                                { 0.13f, 2 * bale.y, 1.04f } }) {
        passage.Use("PLASTER", 0.12f).Tint({ 0.86f, 0.66f, 0.28f }, 0.85f).Box(place, place + bale);
        for (const float band : { 0.25f, 0.72f })
            passage.Use("PAINT")
                .Tint({ 0.5f, 0.34f, 0.14f }, 1)
                .Box(place + Vec3f{ band * bale.x, 0, -0.004f }, place + Vec3f{ band * bale.x + 0.012f, bale.y + 0.004f, bale.z });
    }
    // The hatch fills the last 0.02 before the end wall, and its bars lie another 0.01 nearer, so
    // that each is seen in front of the other.
    constexpr float end = BarnDoorDepth - 0.02f;
    passage.Use("GLOW").Tint({ 1, 0.9f, 0.62f }, 1).Box({ -0.2f, 0.6f, end }, { 0.06f, 0.86f, BarnDoorDepth });
    passage.Use("TIMBER")
        .Tint({}, 0)
        .Box({ -0.08f, 0.6f, end - 0.01f }, { -0.06f, 0.86f, end })
        .Box({ -0.2f, 0.72f, end - 0.01f }, { 0.06f, 0.74f, end });
    return passage.Use("GLOW").Tint({ 1, 0.5f, 0.12f }, 1).At({ -0.02f, 0, end - 0.08f }).Cylinder(0.055f, 0.004f, 0.17f, 9).At({});
}

}  // namespace

Shape MakeBarn()
{
    constexpr float half = 1.3f, depth = 2.6f, eaves = 1.5f, ridge = 2.5f, over = 0.15f, foot = -0.5f;
    Shape           barn;
    barn.Use("PLANKS", 0.9f).Tint({ 0.55f, 0.20f, 0.14f }, 0.6f);
    // Three blocks leave the doorway open, and the passage is set into the gap. They go down to
    // -0.5, below the sill at 0, so that no gap shows under them where the ground falls away.
    barn.Box({ -half, foot, 0 }, { -BarnDoorHalf, eaves, depth }).Box({ BarnDoorHalf, foot, 0 }, { half, eaves, depth });
    barn.Box({ -BarnDoorHalf, BarnDoorHeight, 0 }, { BarnDoorHalf, eaves, depth });
    Attach(barn, MakeBarnPassage(), {});
    barn.Quad({ -half, eaves, 0 }, { 0, ridge, 0 }, { half, eaves, 0 }, { half, eaves, 0 });
    // The drop is the height that the bundles fall from ridge to eaves: from 2.53 to 1.4, which is
    // 1.13. The sheet laid over them uses it too and so keeps their slope.
    constexpr float thick = 0.095f, reach = half + over, drop = ridge - eaves + 0.13f;
    barn.Use("THATCH", 1).Tint({ 0.8f, 0.75f, 0.7f }, 1);
    for (const float side : { -1.0f, 1.0f }) {
        for (float z = -over; z < depth; z += 0.18f)
            barn.Beam({ side * reach, eaves - 0.1f, z }, { 0, ridge + 0.03f, z }, thick);
        // Square to the slope, and a little more than a bundle's thickness, to lift the sheet off
        // the bundles' middle lines.
        const Vec3f out = Vec3f{ side * drop, reach, 0 }.Normalize() * (1.1f * thick);
        const auto  at  = [&](float u, float v) {
            // One side runs along z backwards, so that both sheets face outwards. The raggedness
            // is multiplied by v: none at the ridge, where the two sides meet, and most at the
            // eaves.
            const float z = std::lerp(-over - 0.11f, depth, side > 0 ? u : 1 - u), ragged = 0.02f * std::sin(19 * z) * v;
            return Vec3f{ side * reach * v * 1.03f, ridge + 0.03f - drop * (v * 1.03f + ragged), z } + out;
        };
        barn.Tint({}, 0).Sheet(12, 8, { 3, 1.4f }, at);
        // Hangs from the very edge of the sheet, v = 1, and so follows its ragged line. It starts
        // 0.01 above that edge to leave no slit, and ends 0.15 below.
        barn.Use("STRAW_ENDS").Sheet(12, 1, { 4, 1 }, [&](float u, float v) { return at(u, 1) - K_UpAxis * (0.16f * v - 0.01f); });
        // The sheets have changed material and tint; the other side's bundles need the thatch
        // again.
        barn.Use("THATCH", 1).Tint({ 0.8f, 0.75f, 0.7f }, 1);
    }
    barn.Tint({}, 0).Beam({ 0, ridge + 0.06f, -over - 0.12f }, { 0, ridge + 0.06f, depth }, 0.1f);
    barn.Use("PAINT").Tint({ 0.85f, 0.82f, 0.74f }, 1).Beam({ -half, eaves, 0 }, { half, eaves, 0 }, 0.03f);
    for (const float side : { -1.0f, 1.0f }) {  // the hay loft's hatch
        barn.Beam({ side * half, 0, 0 }, { side * half, eaves, 0 }, 0.035f)
            .Beam({ side * 0.25f, eaves, 0 }, { side * 0.25f, eaves + 0.5f, 0 }, 0.02f);
        barn.Beam({ side * 0.25f, eaves, 0 }, { -side * 0.25f, eaves + 0.5f, 0 }, 0.015f)
            .Beam({ 0, eaves + 0.5f, 0 }, { side * 0.27f, eaves + 0.5f, 0 }, 0.02f);
    }
    for (const float side : { -BarnDoorHalf, BarnDoorHalf })
        barn.Beam({ side, foot, 0 }, { side, BarnDoorHeight, 0 }, 0.03f);
    return barn.Beam({ -BarnDoorHalf, BarnDoorHeight, 0 }, { BarnDoorHalf, BarnDoorHeight, 0 }, 0.03f);
}

Shape MakeWoodPile()
{
    // A quarter, because two layers of logs make one step: layer 1 has its middle at 3 radii and
    // its top at 4, which is WoodPileStep. Layer -1 lies below 0, as a footing. Logs are drawn
    // 1.08 times as thick as their spacing, which closes the gaps between them.
    constexpr float radius = WoodPileStep / 4, length = 0.3f;

    Shape pile;
    Dice  dice;
    for (int layer = -1; layer < 4; ++layer)
        for (int log = -2; log < (layer < 2 ? 8 : 3); ++log) {
            const Vec3f end{ static_cast<float>(log) * 2 * radius, radius * static_cast<float>(2 * layer + 1),
                             dice.Roll(-0.03f, 0.03f) - length };
            Attach(pile, MakeLog(1.08f * radius, 2 * length, dice.Roll()), end);
        }
    // Flat boxes that match the two heights of the pile. Logs -2 to 7 reach from -5 to 15 radii,
    // and in the upper layers -2 to 2 reach from -5 to 5. Whoever changes the loops must change
    // these numbers with them. The assignment replaces any boxes the logs brought along.
    pile.Mesh.Boxes = { { { { -5 * radius, -0.2f, -length }, { 15 * radius, WoodPileStep, length } }, SurfaceFlag::Solid },
                        { { { -5 * radius, 0, -length }, { 5 * radius, 2 * WoodPileStep, length } }, SurfaceFlag::Solid } };
    return Unsolid(pile);
}

Shape MakeRails(const Vec3f& from, const Vec3f& to)
{
    Shape rails;
    rails.Use("TIMBER", 0.5f).Tint({ 0.5f, 0.45f, 0.38f }, 0.5f);
    for (const Vec3f& post : { from, to })
        rails.Beam(post - K_UpAxis * 0.1f, post + K_UpAxis * 0.25f, 0.022f);
    for (const float height : { 0.1f, 0.2f })  // the view looks over it
        rails.Beam(from + K_UpAxis * height, to + K_UpAxis * height, 0.014f);
    return Unsolid(rails);
}

Shape MakeLamp()
{
    Shape lamp;
    lamp.Use("METAL", 0.4f).Tint({ 0.15f, 0.17f, 0.19f }, 0.9f).Cylinder(0.10f, 0.07f, 0.12f, 10);
    lamp.Cylinder(0.028f, 0.022f, 1.15f, 8);
    // The heights build on each other: the collar ends at 1.18, where the glass begins, and 0.18
    // of glass reaches to 1.36, where the cap sits. Change one and the others must follow.
    lamp.At({ 0, 1.15f, 0 }).Cylinder(0.05f, 0.09f, 0.03f, 8).At({ 0, 1.36f, 0 }).Cylinder(0.11f, 0.02f, 0.10f, 8);
    AddLampGlass(lamp.Use("GLOW").At({ 0, 1.18f, 0 }), 0.06f, 0.08f, 0.18f);
    return lamp;
}

Shape MakeRaft()
{
    Shape raft;
    raft.Use("TIMBER", 0.3f);
    // Set 0.1 apart and 0.092 wide, the logs leave narrow gaps. Their tops at 0.035 are where the
    // two crossbars lie.
    for (const float x : { -0.3f, -0.2f, -0.1f, 0.0f, 0.1f, 0.2f, 0.3f })  // wide enough for who jumps a little amiss
        raft.Box({ x - 0.046f, -0.01f, -0.3f }, { x + 0.046f, 0.035f, 0.3f });
    raft.Tint({ 0.45f, 0.36f, 0.26f }, 0.5f);
    for (const float z : { -0.2f, 0.2f })
        raft.Box({ -0.35f, 0.035f, z - 0.03f }, { 0.35f, 0.055f, z + 0.03f });
    return raft;
}

Shape MakeSwingFrame()
{
    constexpr float half = SwingHalf + 0.12f, foot = 0.45f;  // wide enough for the view that follows him through
    Shape           frame;
    frame.Use("TIMBER", 0.5f).Tint({ 0.40f, 0.28f, 0.18f }, 0.5f);
    // Each leg leans past the middle, from 0.45 at its foot to -0.045 at its head, so that the two
    // of a pair cross just below their tops and hold the bar.
    for (const float x : { -half, half })
        for (const float z : { -foot, foot })
            frame.Beam({ x, -0.15f, z }, { x, SwingHeight + 0.05f, -z * 0.1f }, 0.02f);
    return frame.Beam({ -half - 0.1f, SwingHeight, 0 }, { half + 0.1f, SwingHeight, 0 }, 0.036f);
}

Shape MakeSwing()
{
    // The origin is where the ropes hang, so turning the shape about it makes it swing. Hung at
    // SwingHeight, the seat is 0.55 above the frame's foot.
    constexpr float seat = -SwingHeight + 0.55f;  // for people: the view passes below it
    Shape           swing;
    swing.Use("PLANKS", 0.4f).Box({ -SwingHalf - 0.03f, seat, -0.08f }, { SwingHalf + 0.03f, seat + 0.03f, 0.08f });
    swing.Tint({ 0.75f, 0.68f, 0.52f }, 0.8f);
    for (const float x : { -SwingHalf, SwingHalf })
        swing.Beam({ x, seat, 0 }, { x, 0, 0 }, 0.009f);
    return swing;
}

Shape MakeGateWing()
{
    constexpr float wide = GateHalf - 0.115f, low = 0.05f;
    Shape           wing;
    wing.Use("TIMBER", 0.4f);
    for (int i = 0; i < 5; ++i) {
        // The origin is at the wing's edge, x = 0, for it to turn about. Boards grow taller away
        // from there, from about 0.685 to 0.74, along a quarter of a sine.
        const float from = wide * static_cast<float>(i) / 5, high = 0.66f + 0.08f * std::sin(K_Pi / 2 * static_cast<float>(i + 1) / 5);
        wing.Box({ from, low, -0.015f }, { from + wide / 5 - 0.006f, high, 0.015f });
    }
    wing.Tint({ 0.20f, 0.17f, 0.15f }, 0.8f);
    for (const float y : { 0.14f, 0.52f })
        wing.Box({ 0, y, -0.025f }, { wide - 0.01f, y + 0.045f, 0.025f });
    return wing;
}

writer::Surface MakeWater()
{
    constexpr int   patches = 4;      // a wave runs along each
    constexpr float bent    = 0.48f;  // at 0.5 it would be a circle, and its corners would lie flat
    writer::Surface water{ .Columns = patches, .Rows = patches };
    // Uses nothing but constants and captures nothing, so it may be called long after this
    // function has returned. At a corner, x = z = 1, each side shrinks to the root of 0.52, about
    // 0.72, which puts the corner 1.02 from the middle, against 1 halfway along an edge. The rim
    // is thus nearly round, at 0.92 to 0.94 of the pond's radius.
    water.Place = [](float column, float row) {  // a square bent round: its rim is below the stones
        const float x = column / patches * 2 - 1, z = row / patches * 2 - 1;
        return Vec3f{ x * std::sqrt(1 - bent * z * z), 0, z * std::sqrt(1 - bent * x * x) } * (0.92f * PondRadius);
    };
    water.Material = [](int, int) { return "DEEP_WATER_ANIM"; };
    return water;
}

Shape MakePath()
{
    constexpr float from = -HalfYard - 2.5f, to = 2.4f, half = 0.42f, aboveGround = 0.008f;
    return Shape().Use("EARTH").Sheet(60, 4, { 10, 1 }, [=](float u, float v) {
        const float z = std::lerp(from, to, u), x = PathMiddle(z) + std::lerp(-half, half, v);
        // Each point takes the ground's height at its own place, as the strip would otherwise sink
        // in or float where the ground slopes sideways. The small lift keeps it from flickering
        // against the grass.
        return Vec3f{ x, GroundHeight(x, z) + aboveGround, z };
    });
}

/// Stone beside stone: who doesn't jump stays dry. More of them lie in the water, where the ground would show below those.
std::vector<Shape> MakeShore()
{
    constexpr int   stones = 44, together = 2;
    constexpr float moss = 0.5f, raised = 0.03f, core = 0.085f;
    constexpr float footAway = 0.945f * PondRadius, sunk = 0.09f, footMoss = 0.2f;
    constexpr float between = 0.05f;  // the height to which two stones are one
    constexpr Vec3f foot{ 0.13f, 0.09f, 0.1f };

    std::vector<Shape> shore;
    Dice               dice;
    for (int i = 0; i < stones; ++i) {
        // An even stone begins a new shape and the odd one after it joins in, which makes 22 of
        // them. The reference is fetched anew each time, since emplace_back may move the shapes
        // already there.
        Shape&      piece = i % together == 0 ? shore.emplace_back() : shore.back();
        const float angle = 2 * K_Pi * (static_cast<float>(i) + dice.Roll(-0.15f, 0.15f)) / stones;
        const float away = PondRadius * dice.Roll(0.94f, 0.98f), size = dice.Roll(0.13f, 0.17f);
        // The ground's height is taken right at the pond's radius and not where the stone was
        // rolled to, further in: so the roll shifts a stone sideways but doesn't lower it.
        const Vec3f rim   = PondPlace + Around(angle, PondRadius);
        const Vec3f place = PondPlace + Around(angle, away) + K_UpAxis * (GroundHeight(rim.x, rim.z) + raised);
        const Vec3f half{ size, dice.Roll(0.07f, 0.085f), size * dice.Roll(0.65f, 0.8f) };
        const auto  seed = static_cast<uint32_t>(i);
        AddRock(piece.At(place, angle), {}, half, 0.4f, seed, moss);
        piece.Core({ -core, -half.y, -core }, { core, 0.9f * half.y, core });

        // Half a step on, so that each of these closes the gap between two stones of the rim. Its
        // core ends at sunk + between above a middle that is itself sunk, which is 0.05 above
        // PondPlace.
        const float below = 2 * K_Pi * (static_cast<float>(i) + 0.5f) / stones;
        AddRock(piece.At(PondPlace + Around(below, footAway) - K_UpAxis * sunk, below), {}, foot, 0.4f, seed, footMoss);
        piece.Core({ -core, -foot.y, -core }, { core, sunk + between, core });
    }
    // The stone in the pond comes last, as a shape of its own and without a core.
    AddRock(shore.emplace_back(), OnGround(PondStone.x, PondStone.y), { 0.13f, PondStoneHeight, 0.17f }, 0.4f, 77, moss);
    return shore;
}

Shape MakeBucket()
{
    Shape bucket;
    bucket.Use("METAL", 0.5f).Cylinder(0.065f, 0.09f, 0.15f, 20);
    for (const float y : { 0.03f, 0.14f })
        bucket.At({ 0, y, 0 }).Cylinder(0.07f + y * 0.17f, 0.07f + y * 0.17f, 0.012f, 20);
    bucket.Use("GLASS", 0.5f).At({ 0, 0.142f, 0 }).Cylinder(0.085f, 0.085f, 0.012f, 20);  // full of water
    return bucket;
}

Shape MakeMeadow()
{
    Shape           meadow;
    Dice            dice;
    constexpr int   plants = 520;
    constexpr float mown   = 0.2f;  // so much of it grows there
    // Tries places until enough have been accepted, so it ends only if some of the lawn passes
    // both tests below. A plant is likelier where the grass is long: at a length of 0.3, a roll of
    // up to 0.5 will do.
    for (int left = plants; left > 0;) {
        const float x = dice.Roll(-HalfYard, HalfYard), z = dice.Roll(-HalfYard, HalfYard);
        if (!IsOnLawn(x, z))
            continue;
        const float length = GetLength(x, z);
        if (dice.Roll() > mown + length || GetWear(x, z) > mown)
            continue;
        --left;
        const bool  blooms = dice.Roll() < 0.16f;
        const float size = blooms ? dice.Roll(0.07f, 0.11f) : dice.Roll(0.07f, 0.12f) * (1 + 0.5f * length), heading = dice.Roll(0, K_Pi);
        // Tested only after the plant is counted and its size and heading are rolled. Plants on a
        // stage or a burrow are left out and not replaced, so fewer than 520 may grow, but moving
        // such a place leaves all the others where they stand.
        if (DistanceToStage(x, z) < 0 || IsInBurrow(x, z))
            continue;
        meadow.At(OnGround(x, z), heading);
        if (blooms)
            AddFlowers(meadow, size);
        else
            AddTuft(meadow.Use("TUFT"), 1.3f * size, size);
    }
    return meadow;
}
