/*
 * Builds the night country around the inn: the ground with its painted picture, the road, plants
 * and stones, and the farms with their lights. GetMoorHeight is what holds it together: ground,
 * road, turf, tufts, rocks and houses all ask it how high they stand, so a change there moves them
 * alike. BuildMoor lays the land first, then dresses the waysides, then puts the farms. Houses and
 * their lights are made apart, from the same table, so that the lights can come on farm by farm.
 */
#include "Levels/Inn/InnParts.h"

#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Sheepwash/Moorland.h"
#include "Levels/Story.h"
#include "Pieces/Country.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Rocks.h"

using namespace Inn;

namespace {

constexpr float HalfSize = 62;
constexpr Vec3f MoonShade{ 0.5f, 0.56f, 0.78f };  // what is left of a colour at night

/// Clear of the inn, of its court, and of the ways that lead there.
bool IsOpenCountry(float x, float z, float room)
{
    // A rectangle, grown by the whole room on each side. The road and the lane grow by half of it:
    // with a room of 3 the road keeps 2.8 clear to either side.
    const bool isHouse = x > -10 - room && x < Court.Max.x + room && z > -5 - room && z < Court.Max.z + room;
    const bool isRoad  = std::abs(z - RoadZ) < 1.3f + room / 2;
    const bool isLane  = x < -6 && std::abs(z - FrontDoor.z - 3) < 4 + room / 2;
    return !isHouse && !isRoad && !isLane;
}

/// Heath on the hills, and where the wagon passes.
float GetWildness(float x, float z)
{
    // The far edge comes first, so both terms grow as one gets nearer: between 8 and 4 from the
    // road, and between 11 and 7 from the tower.
    const float byTheWay = Smooth(8, 4, std::abs(z - RoadZ)) + Smooth(7, 3, std::hypot(x - Tower.x, z - Tower.z) - 4);
    return (GetMoorHeight(x, z) + 5 * Patches(x, z, 11, 97) - 0.9f) / 5 + byTheWay;
}

const Country& GetCountry()
{
    // Made once, at the first call. The painted ground and what is put on it get the same country,
    // so they agree on where it is wild.
    static const Country country{ .Height    = GetMoorHeight,
                                  .Wildness  = GetWildness,
                                  .ToSun     = -MoonWay,
                                  .Haze      = Vec3f{ 0.2f, 0.22f, 0.4f },
                                  .Middle    = { Tower.x, Tower.z },
                                  .HazeReach = { 24, 90 },
                                  .FieldSize = 5,
                                  .HasWalls  = true,
                                  .Seed      = 5,
                                  .Light     = { 0.6f, 0.66f, 0.84f } };
    return country;
}

void PutLand(Spot in)
{
    constexpr int size = 2048;

    const writer::Bitmap picture = PaintCountry(GetCountry(), size, size, [](float u, float v) {
        return Vec2f{ std::lerp(-HalfSize, HalfSize, u), std::lerp(-HalfSize, HalfSize, v) };
    });
    AddPainted(in.GetLevel(), "NIGHT_MOOR", picture, { .CollisionWord = SurfaceOf(FloorKind::Grass) });

    Shape moor;
    moor.Use("NIGHT_MOOR").Ground(HalfSize, 110, GetMoorHeight, [](float, float) { return Vec4f{ 1, 1, 1, 0 }; });
    // The picture was painted over -62 to 62 both ways, and this is the way back: x = 0 gets 62 /
    // 124 = 0.5. It has to run before the road is added, whose own coordinates it would overwrite.
    for (writer::MeshVertex& vertex : moor.Mesh.Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x + HalfSize, vertex.Position.z + HalfSize } / (2 * HalfSize);
    moor.Use("EARTH").Tint({}, 0).Sheet(50, 2, { 25, 1 }, [](float u, float v) {
        const float x = std::lerp(50.0f, 0.0f, u), z = RoadZ + std::lerp(-1.1f, 1.1f, v);
        // Just above the ground, or the two would flicker.
        return Vec3f{ x, GetMoorHeight(x, z) + 0.02f, z };
    });
    in.Build(Unsolid(moor));
    AddCountryMaterials(in.GetLevel());
    PutOnCountry(in, GetCountry(), 48, [](float x, float z) {
        constexpr float edge = HalfSize - 3;
        return IsOpenCountry(x, z, 3) && std::abs(x) < edge && std::abs(z) < edge;
    });
}

/// Below the beasts, whose faces are seen from so near that the country's picture is only a colour.
void PutTurf(Spot in)
{
    constexpr int   sides = 24, rings = 6;
    constexpr float reach = 2.6f, above = 0.006f;
    constexpr Vec3f green{ 0.5f, 0.62f, 0.42f };

    Shape turf;
    turf.Use("GRASS", 1.1f).Tint(green, 1);
    for (const Vec3f& beasts : Lookouts)
        turf.Sheet(sides, rings, { 8, 2 }, [&](float u, float v) {
            // At v = 0 the whole row falls onto the beasts' spot, at v = 1 it is a circle of 2.6.
            // Each point then takes the height of the ground below it, so the turf follows the
            // slope.
            const Vec3f at = beasts + Around(-2 * K_Pi * u, reach * v);
            return Vec3f{ at.x, GetMoorHeight(at.x, at.z) + above, at.z };
        });
    BuildInPlace(in, Unsolid(turf));
}

/// Heather and stones, where the wagon passes and below the walls of the court.
void DressWaysides(Spot in)
{
    constexpr int   tufts = 900, stones = 46;
    constexpr Vec3f heather{ 0.42f, 0.3f, 0.52f }, bents{ 0.42f, 0.46f, 0.3f };

    AddMoorPlants(in.GetLevel());
    Shape plants, rocks;
    for (int i = 0; i < tufts; ++i) {
        const float x = std::lerp(-2.0f, 34.0f, Random(i, 0, 41)), out = Random(i, 1, 41), side = i % 2 ? 1.0f : -1.0f;
        // The square crowds them towards the road: a draw of 0.5 lands 2.4 from its middle, a draw
        // of 1 lands 5.75 from it.
        const float z = RoadZ + side * (1.25f + 4.5f * out * out);
        // What would stand in the court is left out, not moved, so fewer than 900 may grow.
        if (x < Court.Max.x + 0.6f && z > Court.Min.z - 0.45f)
            continue;
        const bool  isHeather = Patches(x, z, 1.6f, 42) > 0.45f;
        const float size      = (0.1f + 0.12f * Random(i, 2, 41)) * (isHeather ? 1 : 1.2f);
        plants.At({ x, GetMoorHeight(x, z), z }, 9 * Random(i, 3, 41)).Use(isHeather ? "HEATHER" : "BENTS");
        AddTuft(plants.Tint((isHeather ? heather : bents) * (0.7f + 0.3f * Random(i, 4, 41)), 1), 1.4f * size, size);
    }
    for (int i = 0; i < stones; ++i) {
        const float x = std::lerp(-4.0f, 36.0f, Random(i, 0, 43)), side = i % 3 ? -1.0f : 1.0f;
        // Two of three lie on the low side of the road. The cube keeps big ones rare: a draw of
        // 0.5 gives a size of 0.16, a draw of 1 gives 0.55.
        const float z = RoadZ + side * (1.5f + 6 * Random(i, 1, 43)), size = 0.1f + 0.45f * std::pow(Random(i, 2, 43), 3.0f);
        if (x < Court.Max.x + 1.5f && z > Court.Min.z - 1)
            continue;
        rocks.At({ x, GetMoorHeight(x, z) + 0.1f * size, z }, 6 * Random(i, 3, 43));
        AddRock(rocks, {}, Vec3f{ 1.2f, 0.6f, 0.9f } * size, 0.35f, static_cast<uint32_t>(i), 0.8f);
    }
    // Around the beasts; before the eye that sees their faces only short grass.
    for (const Vec3f& beasts : Lookouts)
        for (int i = 0; i < tufts / 5; ++i) {
            const Vec3f away = Around(2 * K_Pi * Random(i, 0, 44), 0.35f + 2.4f * Random(i, 1, 44)), at = beasts + away;
            const Vec3f way       = Vec3f{ Tower.x - beasts.x, 0, Tower.z - beasts.z }.Normalize();
            // A strip 1.4 wide that starts at the beasts and runs towards the tower. A tuft 1
            // ahead and 0.5 aside is in it, so it shrinks to 0.3 of its size and is never heather.
            const bool  isBefore  = away.DotProduct(way) > 0.05f && std::abs(away.DotProduct(K_UpAxis.Cross(way))) < 0.7f;
            const bool  isHeather = i % 3 == 0 && !isBefore;
            const float size      = (isBefore ? 0.3f : 1) * (0.08f + 0.1f * Random(i, 2, 44));
            plants.At({ at.x, GetMoorHeight(at.x, at.z), at.z }, 9 * Random(i, 3, 44)).Use(isHeather ? "HEATHER" : "BENTS");
            AddTuft(plants.Tint((isHeather ? heather : bents) * (0.7f + 0.3f * Random(i, 4, 44)), 1), 1.4f * size, size);
        }
    BuildInPlace(in, Unsolid(plants));
    BuildInPlace(in, Unsolid(rocks));
    PutTurf(in);
}

// ---- Farms -----------------------------------------------------------------------------------------------------------

/// Where they lie as seen from the tower, and which of the farms they belong to: those answer the beacon from the nearest outwards.
constexpr struct House {
    float Heading, Away;
    // From 0 up to below FarmCount, or PutFarms never builds it. The rows of a farm needn't stand
    // together. A row's place in the table is also its seed, so one put in between changes the
    // looks of all that follow.
    int   Farm;
} Houses[] = {
    { 0.95f, 12.5f, 0 }, { 2.15f, 19, 0 },    { 0.1f, 15.5f, 1 }, { 0.5f, 19.5f, 2 }, { 1.25f, 20, 3 },   { 1.1f, 23, 3 },
    { -0.14f, 23, 4 },   { 0.02f, 25.5f, 4 }, { 0.76f, 27, 5 },   { 0.3f, 28.5f, 6 }, { 0.4f, 31.5f, 6 }, { 1.02f, 33, 7 },
    { 0.93f, 36, 7 },    { 1.12f, 37.5f, 7 }, { 0.12f, 43, 8 },   { 0.2f, 46, 8 },    { 0.02f, 47, 8 },   { 0.56f, 43, 9 },
    { 0.64f, 46, 9 },    { 0.72f, 44.5f, 9 }, { 1.34f, 44, 10 },  { 0.9f, 49, 10 },   { 0.4f, 51, 10 },   { -0.12f, 51, 10 },
    { -0.38f, 29, 6 },   { -0.5f, 43, 8 },    { -0.3f, 49, 10 },  { -0.7f, 50, 10 },
};

constexpr float HalfHouse = 1, Eaves = 0.95f, HouseRidge = 1.75f, HouseDepth = 1.3f;

/// Their fronts look at the tower, though none quite like the next.
void ForEachHouse(int farm, const std::function<void(const Vec3f& place, float heading, uint32_t seed)>& build)
{
    // Counts the houses of other farms, too. So a house has the same seed, and with it the same
    // heading, for its walls and for its lights, and the seed can serve as an index into Houses.
    for (uint32_t seed = 0; const House& house : Houses) {
        const Vec3f at = Tower + Around(house.Heading, house.Away);
        if (house.Farm == farm)
            build({ at.x, GetMoorHeight(at.x, at.z), at.z }, house.Heading + 0.9f * (Random(0, 0, seed) - 0.5f), seed);
        ++seed;
    }
}

Shape MakeFarmhouses(int farm)
{
    constexpr Vec3f lime{ 0.36f, 0.38f, 0.5f }, slates{ 0.1f, 0.11f, 0.18f };

    Shape      houses;
    const auto wing = [&](const Vec3f& low, const Vec3f& high, float ridge) {
        constexpr float over   = 0.12f;
        const float     middle = (low.z + high.z) / 2;
        houses.Use("PLASTER", 1).Tint(lime, 0.7f).Box(low, high);
        // The last corner is given twice, which makes a triangle of it: the gable.
        houses.Quad({ low.x, high.y, high.z }, { low.x, ridge, middle }, { low.x, high.y, low.z }, { low.x, high.y, low.z });
        houses.Quad({ high.x, high.y, low.z }, { high.x, ridge, middle }, high, high);
        houses.Use("TILES", 0.8f).Tint(slates, 0.75f);
        for (const float z : { low.z - over, high.z + over }) {
            // From the eaves, outside and below the top of the wall, up to the ridge: for the main
            // house from 0.83 high to 1.75. Each slope is laid in both directions, so that it is
            // seen from below as well.
            const Vec3f a{ low.x - over, high.y - over, z }, b{ low.x - over, ridge, middle }, along{ high.x - low.x + 2 * over, 0, 0 };
            houses.Quad(a, b, b + along, a + along).Quad(a + along, b + along, b, a);
        }
    };
    ForEachHouse(farm, [&](const Vec3f& place, float heading, uint32_t seed) {
        const float barn = 0.9f + 1.2f * Random(1, 0, seed);
        houses.At(place, heading);
        // The walls go down to -1, so that no gap opens below them where the ground falls away.
        wing({ -HalfHouse, -1, 0 }, { HalfHouse, Eaves, HouseDepth }, HouseRidge);
        if (seed % 2 == 0)
            wing({ HalfHouse, -1, 0.2f }, { HalfHouse + barn, 0.6f, 1.1f }, 1.15f);
        else
            wing({ -HalfHouse - barn, -1, 0.2f }, { -HalfHouse, 0.6f, 1.1f }, 1.15f);
        houses.Use("STONE", 0.6f).Tint(slates, 0.5f).Box({ 0.55f, Eaves, 0.5f }, { 0.8f, HouseRidge + 0.35f, 0.8f });
    });
    return Unsolid(houses);
}

/// Windows, the light that they throw before the house, and a shine that is seen from afar.
Shape MakeFarmLights(int farm)
{
    constexpr float windows[] = { -0.62f, 0.08f, 0.6f };

    Shape lights;
    ForEachHouse(farm, [&](const Vec3f& place, float heading, uint32_t seed) {
        // Half the width of the shine. It grows with the distance, or far farms would hardly be
        // seen: 1.66 for the nearest at 12.5, 3.4 for those at 51.
        const float shine = 1.1f + 0.045f * Houses[seed].Away;
        lights.At(place, heading);
        for (const float window : windows)
            AddLitPane(lights.Use("CANDLELIGHT"), { window - 0.17f, 0.3f, -0.02f }, { window + 0.17f, 0.74f, 0 });
        lights.Use("FARM_SHINE").Tint({ 1, 1, 1 }, 1);
        lights.Sheet(1, 1, { 1, 1 }, [&](float u, float v) { return Vec3f{ shine * (1 - 2 * u), 0.52f + shine * (1 - 2 * v), -0.3f }; });
        lights.Sheet(4, 4, { 1, 1 }, [&](float u, float v) {
            // The sheet is in the house's own directions, but the height is asked for by place in
            // the level. So each point is turned and moved there first, and the height of the
            // house is taken off again.
            const Vec3f before{ 1.9f * (1 - 2 * u), 0, -0.05f - 2.6f * (1 - v) }, at = place + TurnedTo(heading).RotateVec3(before);
            return before + K_UpAxis * (GetMoorHeight(at.x, at.z) - place.y + 0.06f);
        });
    });
    return Unsolid(lights);
}

writer::Bitmap PaintShine()
{
    return PaintPicture(64, [](float u, float v) {
        // Held at 1, so that the corners of the square stay black and its edge isn't seen. Halfway
        // out the core is down to 1/64, and only the wide glow is left.
        const float out = std::min(std::hypot(2 * u - 1, 2 * v - 1), 1.0f), core = std::pow(1 - out, 6.0f);
        return Vec3f{ 0.95f, 0.55f, 0.2f } * (0.55f * (1 - out) * (1 - out)) + Vec3f{ 0.6f, 0.5f, 0.35f } * core;
    });
}

void PutFarms(Spot in)
{
    AddPainted(in.GetLevel(), "FARM_SHINE", PaintShine(), Shine({ 1, 1, 1 }));
    for (int farm = 0; farm < FarmCount; ++farm) {
        BuildInPlace(in, MakeFarmhouses(farm));
        // One piece for each farm, with its own name, so that each can be lit by itself. The
        // houses stand there from the start.
        ShowWhile(in.Build(MakeFarmLights(farm)).Named(GetFarmLight(farm)), Story::Beacon.IsOver());
    }
}

}  // namespace

float GetMoorHeight(float x, float z)
{
    const float away    = std::hypot(x - Tower.x + 4, z - Tower.z + 2);
    // Nothing swells within 2 of the road, and from 9 on the hills have their full height.
    const float offRoad = Smooth(2, 9, std::abs(z - RoadZ));
    const float swell   = 7 * Cloud(x / 120 + 0.5f, z / 120 + 0.5f, 6, 12, 3) - 1.5f;
    // Near the tower it is level at -0.04, but falls by 0.8 towards low x. Further out the land
    // sinks by 2 while the hills set in: at 45, off the road, a Cloud of 0.5 gives a swell of 2,
    // which just makes up for that.
    return -0.04f - 0.8f * Smooth(0.5f, -1.5f, x) - 2 * Smooth(10, 34, away) + swell * offRoad * Smooth(14, 45, away);
}

std::string GetFarmLight(int farm)
{
    // Farms count from 0, their names from 1: farm 0 has FARM_LIGHT1.
    return "FARM_LIGHT" + std::to_string(farm + 1);
}

void BuildMoor(Spot outdoors)
{
    PutLand(outdoors);
    DressWaysides(outdoors);
    PutFarms(outdoors);
}
