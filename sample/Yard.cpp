/*
 * Builds a walled yard with its materials, meshes, sky and lights and saves it as one file.
 * WriteYard runs the whole: materials first, then the meshes and their shadows, the sky, the
 * lights, and last the tree of nodes that places them. The parts are tied together by strings, so
 * a name given to Use has to be added by AddMaterials, and an object placed with a shadow needs
 * the one AddShadow makes. GroundHeight shapes the terrain and also gives placed things their
 * height, so both move together when it changes.
 */
#include "Yard.h"

#include "Pictures.h"
#include "Shape.h"
#include "Writer/Light.h"
#include "Writer/Lod.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Places.h"
#include "Writer/World.h"

#include <cmath>

namespace {

constexpr float HalfYard   = 5;     // to the inside of the walls
constexpr float WallHeight = 0.7f;
constexpr Vec3f PondPlace{ -2.6f, 0, 1.2f };
constexpr float PondRadius = 1.3f;
// Waves take the ground no lower than -0.056, so this level lies under it outside the pond and
// above the basin, which is about 0.35 deep.
constexpr float WaterLevel = -0.06f;
// The way the light travels, not the way to the sun: the sky and the shadow lamp use it negated.
// It is about 1.03 long, so whoever needs a unit vector has to normalize it.
constexpr Vec3f SunWay{ 0.45f, -0.75f, 0.55f };  // late morning: it stands in front of the house, to the left

// Rises from 0 to 1, level at both ends so that no crease shows, and stays at 0 or 1 beyond them.
// The two limits must differ. Smooth(7, 14, 8.75) has t = 0.25 and gives 0.0625 * 2.5 = 0.156.
float Smooth(float from, float to, float value)
{
    const float t = K_Clamp((value - from) / (to - from), 0, 1);
    return t * t * (3 - 2 * t);
}

float DistanceToPond(float x, float z)
{
    return std::hypot(x - PondPlace.x, z - PondPlace.z);
}

float GroundHeight(float x, float z)
{
    const float outside = std::max(std::abs(x), std::abs(z));
    const float waves   = 0.035f * (std::sin(x * 1.7f + 1) * std::cos(z * 1.3f) + 0.6f * std::sin(x * 0.6f - z * 0.9f));
    // Nothing up to 7 from the middle, so the walls stand on ground without hills; full strength
    // from 14 on. The second factor runs from -0.4 to 3.6, so the land outside can also dip a
    // little.
    const float hills   = Smooth(HalfYard + 2, HalfYard + 9, outside) * (1.6f + std::sin(x * 0.5f) + std::cos(z * 0.4f));
    const float pond    = -0.35f * (1 - Smooth(PondRadius * 0.5f, PondRadius, DistanceToPond(x, z)));
    // 1 from z = 2.6 on, 0.5 at 2.2 and 0 from 1.8 down. It takes away the waves alone, so the
    // house stands level and they come back gradually under the steps.
    const float house   = 1 - Smooth(0, 0.8f, z < 2.6f ? 2.6f - z : 0);  // flat below the house
    return waves * (1 - house) + hills + pond;
}

/// A trodden path from the gate to the steps, and mud around the pond.
Vec4f GroundTint(float x, float z)
{
    // The path winds up to 0.35 to each side, is full within 0.25 of that line and gone at 0.75.
    // It has no end towards the gate, so it goes on outside.
    const float path = (1 - Smooth(0.25f, 0.75f, std::abs(x - 0.35f * std::sin(z * 0.8f)))) * (1 - Smooth(2.2f, 2.8f, z));
    const float mud  = 1 - Smooth(PondRadius * 0.8f, PondRadius * 1.15f, DistanceToPond(x, z));
    // Path and mud may overlap and add up to 1.6; the limit of 0.8 keeps such places no stronger
    // than either alone.
    return { 0.80f, 0.64f, 0.44f, K_Clamp(path * 0.8f + mud * 0.8f, 0, 0.8f) };
}

// ---- Things ------------------------------------------------------------------------------------------

Shape MakeGround()
{
    return Shape().Use("YARD_GRASS", 1.1f).Ground(16, 96, GroundHeight, GroundTint);
}

Shape MakeWalls()
{
    constexpr float outer = HalfYard + 0.25f, gate = 0.6f;
    Shape walls;
    // Only x and z of the corners count. The first has to be the smaller one, or the coping would
    // shrink instead of jutting out by 0.05. The bricks start at -0.3, well below the lowest wave,
    // so no gap opens under them.
    const auto wall = [&](const Vec3f& from, const Vec3f& to) {
        walls.Use("YARD_BRICKS", 1).Box({ from.x, -0.3f, from.z }, { to.x, WallHeight, to.z });
        walls.Use("YARD_STONE", 1).Box({ from.x - 0.05f, WallHeight, from.z - 0.05f }, { to.x + 0.05f, WallHeight + 0.08f, to.z + 0.05f });
    };
    wall({ -outer, 0, -HalfYard }, { -HalfYard, 0, outer });
    wall({ HalfYard, 0, -HalfYard }, { outer, 0, outer });
    wall({ -HalfYard, 0, HalfYard }, { HalfYard, 0, outer });
    wall({ -outer, 0, -outer }, { -gate, 0, -HalfYard });
    wall({ gate, 0, -outer }, { outer, 0, -HalfYard });
    for (const float side : { -1.0f, 1.0f }) {
        walls.Use("YARD_STONE", 1).Box({ side * (gate + 0.1f) - 0.2f, -0.3f, -outer - 0.1f }, { side * (gate + 0.1f) + 0.2f, 1.0f, -HalfYard + 0.1f });
        walls.Ball({ side * (gate + 0.1f), 1.12f, -outer + 0.12f }, { 0.16f, 0.16f, 0.16f }, 12);
    }
    return walls;
}

Shape MakeHouse()
{
    constexpr float left = -1.2f, right = 3.6f, front = 3.2f, back = 4.9f, floor = 0.32f, eaves = 1.9f, ridge = 2.7f;
    constexpr float middle = (front + back) / 2;
    Shape house;
    house.Use("YARD_STONE", 1).Box({ left - 0.15f, -0.2f, front - 0.7f }, { right + 0.15f, floor, back });  // terrace and base
    for (int step = 0; step < 4; ++step) {
        // Tops at 0.256, 0.192, 0.128 and 0.064: the terrace itself, at 0.32, is the fifth rise,
        // so all of them are equal.
        const float top = floor * static_cast<float>(4 - step) / 5;
        house.Box({ -0.5f, -0.2f, front - 0.88f - 0.18f * static_cast<float>(step) }, { 0.7f, top, front - 0.7f - 0.18f * static_cast<float>(step) });
    }
    house.Use("YARD_PLASTER", 2).Box({ left, floor, front }, { right, eaves, back });
    for (const float x : { left, right }) {  // gables
        const Vec3f a{ x, eaves, front }, b{ x, ridge, middle }, c{ x, eaves, back };
        // A triangle is a quad whose last corner is repeated. The order turns round on the left so
        // that both gables face outward, which works as long as left is negative and right isn't.
        x < 0 ? house.Quad(c, b, a, a) : house.Quad(a, b, c, c);
    }

    constexpr float over = 0.25f, drop = 0.2f;
    house.Use("YARD_TILES", 1.2f);
    // One slab of the roof, from its low edge at z up to the ridge, as an upper and a lower face.
    // The back slope mirrors the front one, which would turn its faces inside out, so direction
    // picks the opposite order of corners. At the front wall the slab is 1.94 high, just over the
    // eaves at 1.9.
    const auto slope = [&](float z, float direction) {
        const Vec3f low{ left - over, eaves - drop, z }, high{ left - over, ridge + 0.04f, middle };
        const Vec3f along{ right - left + 2 * over, 0, 0 }, thick{ 0, 0.06f, 0 };
        if (direction > 0) {
            house.Quad(low + thick, high + thick, high + along + thick, low + along + thick);
            house.Quad(low + along, high + along, high, low);
        } else {
            house.Quad(high + thick, low + thick, low + along + thick, high + along + thick);
            house.Quad(low, high, high + along, low + along);
        }
    };
    slope(front - over, 1);
    slope(back + over, -1);

    house.Use("YARD_PLANKS", 0.5f);
    house.Box({ -0.2f, floor, front - 0.04f }, { 0.4f, floor + 0.95f, front + 0.02f });  // door
    for (const float x : { 1.2f, 2.5f }) {                                                 // shutters around dark windows
        house.Box({ x - 0.32f, 1.0f, front - 0.03f }, { x - 0.04f, 1.55f, front });
        house.Box({ x + 0.46f, 1.0f, front - 0.03f }, { x + 0.74f, 1.55f, front });
        // A tint stays in force for what is added after it, so it is taken off again; otherwise
        // the next shutters and the chimney would be dark.
        house.Tint({ 0.10f, 0.13f, 0.17f }, 0.95f).Box({ x, 1.02f, front - 0.01f }, { x + 0.42f, 1.53f, front }).Tint({}, 0);
    }
    house.Use("YARD_BRICKS", 1).Box({ 2.6f, 2.1f, middle + 0.2f }, { 2.95f, 3.1f, middle + 0.5f });  // chimney
    return house;
}

// Stands on its origin and measures 0.34 in each direction, which is why the crate on top of the
// others is raised by just that.
Shape MakeCrate()
{
    constexpr float half = 0.17f, rim = 0.03f;
    Shape crate;
    crate.Use("YARD_PLANKS", 0.34f).Box({ -half + rim / 2, 0, -half + rim / 2 }, { half - rim / 2, 2 * half - rim / 2, half - rim / 2 });
    crate.Tint({ 0.36f, 0.24f, 0.14f }, 0.5f);
    for (const float x : { -half, half - rim })
        for (const float z : { -half, half - rim })
            crate.Box({ x, 0, z }, { x + rim, 2 * half, z + rim });
    for (const float y : { 0.0f, 2 * half - rim })
        for (const float side : { -half, half - rim }) {
            crate.Box({ -half, y, side }, { half, y + rim, side + rim });
            crate.Box({ side, y, -half }, { side + rim, y + rim, half });
        }
    return crate;
}

Shape MakeBarrel()
{
    Shape barrel;
    barrel.Use("YARD_PLANKS", 0.4f).Cylinder(0.13f, 0.16f, 0.18f, 16);
    barrel.At({ 0, 0.18f, 0 }).Cylinder(0.16f, 0.13f, 0.18f, 16);
    barrel.Tint({ 0.16f, 0.15f, 0.15f }, 0.9f);
    // The hoops are mirrored about the middle at 0.18. The wood has a radius of at most 0.143
    // where they lie, so 0.158 stands out from it.
    for (const float y : { 0.05f, 0.28f })
        barrel.At({ 0, y, 0 }).Cylinder(0.158f, 0.158f, 0.03f, 16);
    return barrel;
}

Shape MakeTree()
{
    Shape tree;
    tree.Use("YARD_PLANKS", 0.5f).Tint({ 0.30f, 0.22f, 0.15f }, 0.6f).At({ 0, -0.1f, 0 }).Cylinder(0.13f, 0.08f, 1.4f, 10);
    // The origin is put back, or the crowns would sit 0.1 lower, like the trunk.
    tree.Use("YARD_LEAVES", 0.8f).At({});
    const std::pair<Vec3f, float> crowns[] = {
        { { 0, 1.7f, 0 }, 0.62f }, { { 0.42f, 1.45f, 0.12f }, 0.42f }, { { -0.38f, 1.5f, 0.2f }, 0.44f },
        { { 0.05f, 1.42f, -0.42f }, 0.42f }, { { -0.1f, 2.15f, 0.05f }, 0.40f },
    };
    for (const auto& [place, radius] : crowns) {
        tree.Tint(place.y > 1.6f ? Vec3f{ 0.52f, 0.62f, 0.24f } : Vec3f{ 0.16f, 0.28f, 0.10f }, 0.25f);
        tree.Ball(place, { radius, radius * 0.85f, radius }, 14);
    }
    return tree;
}

Shape MakeLamp()
{
    Shape lamp;
    lamp.Use("YARD_STONE", 1).Tint({ 0.10f, 0.11f, 0.12f }, 0.9f).Cylinder(0.10f, 0.07f, 0.12f, 10);
    lamp.Cylinder(0.028f, 0.022f, 1.15f, 8);
    lamp.At({ 0, 1.15f, 0 }).Cylinder(0.05f, 0.09f, 0.03f, 8).At({ 0, 1.36f, 0 }).Cylinder(0.11f, 0.02f, 0.10f, 8);
    lamp.Use("YARD_GLOW", 1).Tint({}, 0).At({ 0, 1.18f, 0 }).Cylinder(0.06f, 0.08f, 0.18f, 8);
    return lamp;
}

// Flat and at height 0; the node of the pond lowers it to WaterLevel. What reaches past the basin
// is hidden by the ground, so it is the ground that draws the shore.
Shape MakeWater()
{
    constexpr int cells = 12;
    return Shape().Use("YARD_WATER", 1.5f).Ground(PondRadius, cells, [](float, float) { return 0.0f; }, [](float, float) { return Vec4f{ 1, 1, 1, 0 }; });
}

// ---- The file ----------------------------------------------------------------------------------------

void AddMaterials(writer::BigFile& file)
{
    struct Row {
        const char*    name;
        writer::Bitmap picture;
        float          relief;
    };
    const Row rows[] = {
        { "YARD_GRASS", PaintGrass(), 0 },    { "YARD_BRICKS", PaintBricks(), 2 },   { "YARD_PLANKS", PaintPlanks(), 1.5f },
        { "YARD_STONE", PaintStone(), 2 },    { "YARD_LEAVES", PaintLeaves(), 0 },   { "YARD_TILES", PaintTiles(), 2 },
        { "YARD_PLASTER", PaintPlaster(), 1 },
    };
    for (const Row& row : rows) {
        const std::string name = row.name;
        writer::AddBitmap(file, name + "_PICTURE", row.picture);
        writer::Material material;
        material.Diffuse = name + "_PICTURE";
        if (row.relief > 0) {
            material.NormalMap = name + "_RELIEF";
            writer::AddBitmap(file, material.NormalMap, RaiseRelief(row.picture, row.relief));
        }
        writer::AddMaterial(file, name, material);
    }

    writer::AddMaterial(file, "YARD_GLOW", { .Color = { 1, 0.9f, 0.6f }, .SecondColor = { 1, 0.85f, 0.5f } });

    writer::AddBitmap(file, "YARD_WATER_PICTURE", PaintWater());
    writer::AddMaterial(file, "YARD_WATER", { .Opacity = 0.7f, .CollisionWord = 8, .Diffuse = "YARD_WATER_PICTURE" });
}

// Each face goes through a chain of names: its picture, the material that shows it, the animation
// of that material, and the place in the warp that refers to the animation.
void AddSky(writer::BigFile& file)
{
    constexpr uint32_t clamped = 0x800000 | 0x300;
    writer::Warp sky;
    for (int face = 0; face < 6; ++face) {
        const std::string name = "YARD_SKY" + std::to_string(face);
        // The sun is painted where the light comes from, so sky and shadows agree; a change of
        // SunWay moves both.
        writer::AddBitmap(file, name + "_PICTURE", PaintSky(face, Vec3f(-SunWay).Normalize()));
        writer::AddMaterial(file, name, { .Flags = clamped, .Diffuse = name + "_PICTURE" });
        writer::AddMaterialAnim(file, name + "_ANIM", { .Material = name });
        sky.Faces[static_cast<size_t>(face)] = name + "_ANIM";
    }
    writer::AddWarp(file, "YARD_SKY", sky);
}

/// An object that is nothing but the shadow of a mesh.
void AddShadow(writer::BigFile& file, const std::string& name, const writer::Mesh& mesh)
{
    writer::AddShadowMesh(file, name + "_SHADOW_MESH", mesh);
    writer::AddLod(file, name + "_SHADOW", { .Shadow = name + "_SHADOW_MESH", .Room = mesh.GetBounds() });
}

writer::Node Place(std::string name, std::string object, const Vec3f& position, float heading = 0)
{
    writer::Node node;
    node.Name     = std::move(name);
    node.Object   = std::move(object);
    node.Position = position;
    node.Rotation = Quat::SetAxisAngle(heading, K_UpAxis);
    return node;
}

/// With the shadow that goes with the object.
writer::Node PlaceWithShadow(const std::string& name, const std::string& object, const Vec3f& position, float heading = 0)
{
    writer::Node node = Place(name, object, position, heading);
    // The son has no position or turn of its own, so the shadow follows the object. This is for
    // things marked CastsShadow; for others no such object is written.
    node.Sons = { Place(name + "_Shadow", object + "_SHADOW", {}) };
    return node;
}

Vec3f OnGround(float x, float z)
{
    return { x, GroundHeight(x, z), z };
}

} // namespace

bool WriteYard(const std::string& folder)
{
    writer::BigFile file;
    file.Packed = true;
    AddMaterials(file);

    struct Thing {
        const char* Name;
        Shape       Form;
        bool        CastsShadow;
    };
    const Thing things[] = {
        { "YARD_GROUND", MakeGround(), false }, { "YARD_WALLS", MakeWalls(), false },  { "YARD_HOUSE", MakeHouse(), false },
        { "YARD_CRATE", MakeCrate(), true },    { "YARD_BARREL", MakeBarrel(), true }, { "YARD_TREE", MakeTree(), true },
        { "YARD_LAMP", MakeLamp(), true },
    };
    for (const Thing& thing : things) {
        writer::AddMesh(file, thing.Name, thing.Form.Mesh);
        if (thing.CastsShadow)
            AddShadow(file, thing.Name, thing.Form.Mesh);
    }
    writer::Mesh water = MakeWater().Mesh;
    writer::AddMesh(file, "YARD_POND", water);

    AddSky(file);
    writer::Light sun;
    sun.Orientation = Quat::FromTo(K_ForwardAxis, SunWay);
    sun.Color       = { 0.80f, 0.73f, 0.60f };
    sun.Ambient     = { 0.30f, 0.34f, 0.42f };
    writer::AddLight(file, "YARD_SUN", sun);
    // Gives no light, having no colour, but casts the shadows of the sun. It stands about 20.7
    // away against SunWay, and even the far corner of the yard is nearer than 50, where it would
    // begin to fade.
    writer::AddOmni(file, "YARD_SHADOWS", { .Color = {}, .FadeStart = 50, .Range = 60, .CastsShadows = true });
    writer::AddOmni(file, "YARD_LAMPLIGHT", { .Color = { 0.5f, 0.36f, 0.18f }, .FadeStart = 0.3f, .Range = 2.2f });

    writer::Node lit = Place("SUB_ROOT", "YARD_SUN", {});
    // All that is to be lit hangs below the node of the sun. Crate3 stands on the other two, one
    // crate height above the ground, and LampLight at 1.25 sits inside the glass of the lamp,
    // which reaches from 1.18 to 1.36.
    lit.Sons = {
        Place("Ground", "YARD_GROUND", {}),
        Place("Walls", "YARD_WALLS", {}),
        Place("House", "YARD_HOUSE", {}),
        Place("Pond", "YARD_POND", { PondPlace.x, WaterLevel, PondPlace.z }),
        PlaceWithShadow("Crate1", "YARD_CRATE", OnGround(2.4f, 0.6f), 0.3f),
        PlaceWithShadow("Crate2", "YARD_CRATE", OnGround(2.85f, 0.75f), -0.2f),
        PlaceWithShadow("Crate3", "YARD_CRATE", OnGround(2.6f, 0.65f) + Vec3f{ 0, 0.34f, 0 }, 0.7f),
        PlaceWithShadow("Barrel1", "YARD_BARREL", OnGround(-0.9f, 2.2f)),
        PlaceWithShadow("Barrel2", "YARD_BARREL", OnGround(-1.25f, 2.15f)),
        PlaceWithShadow("Tree1", "YARD_TREE", OnGround(-3.8f, 3.4f)),
        PlaceWithShadow("Tree2", "YARD_TREE", OnGround(3.9f, -3.2f), 2),
        PlaceWithShadow("Tree3", "YARD_TREE", OnGround(-8, -1), 1),
        PlaceWithShadow("Tree4", "YARD_TREE", OnGround(7.5f, 2), 4),
        PlaceWithShadow("Lamp", "YARD_LAMP", OnGround(1.3f, 1.6f)),
        Place("SunShadows", "YARD_SHADOWS", Vec3f(-SunWay) * 20),
        Place("LampLight", "YARD_LAMPLIGHT", OnGround(1.3f, 1.6f) + Vec3f{ 0, 1.25f, 0 }),
    };

    writer::World world;
    world.Nodes = { lit, Place("Start_Base", "", { 0.2f, 1.1f, -4.7f }), Place("Plot1", "", OnGround(0.3f, -3)) };
    // As wide as the ground, and high enough for its hills, which end below 3.7.
    world.Room  = { { -16, -2, -16 }, { 16, 8, 16 } };
    world.Warp  = "YARD_SKY";
    writer::AddWorld(file, "YARD", world);
    return file.Save(folder + "/WORLD/YARD.DPC");
}
