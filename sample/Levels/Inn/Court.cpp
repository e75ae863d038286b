#include "Levels/Inn/InnParts.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Spray.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Writer/Light.h"

using namespace Inn;

namespace {

constexpr Vec3f Moss{ 0.16f, 0.24f, 0.12f };

Vec3f Around(float heading, float radius, float y)
{
    return { radius * std::sin(heading), y, radius * std::cos(heading) };
}

// ---- The moor --------------------------------------------------------------------------------------------------------

Shape MakeMoor()
{
    Shape moor;
    moor.Use("GRASS", 2).Ground(60, 100, GetMoorHeight, [](float x, float z) {
        return Vec4f{ 0.26f, 0.16f, 0.28f, 0.3f + 0.6f * Smooth(0.35f, 0.65f, Cloud(x / 120 + 0.5f, z / 120 + 0.5f, 14, 6)) };
    });
    moor.Use("EARTH").Tint({}, 0).Sheet(50, 2, { 25, 1 }, [](float u, float v) {
        const float x = std::lerp(50.0f, 0.0f, u), z = RoadZ + std::lerp(-1.1f, 1.1f, v);
        return Vec3f{ x, GetMoorHeight(x, z) + 0.02f, z };
    });
    moor.Mesh.IsSolid = false;
    return moor;
}

Shape MakeBoulders()
{
    Shape boulders;
    for (int i = 0; i < 70; ++i) {
        const Vec3f at   = Tower + Around(2 * K_Pi * Random(i, 0, 3), 7.5f + 20 * Random(i, 1, 3), 0);
        const float size = 0.2f + 0.5f * Random(i, 2, 3);
        if (std::abs(at.z - RoadZ) < 3.5f || (at.x < Court.Min.x + 1 && at.x > -8 && at.z > -5 && at.z < 8))
            continue;
        boulders.Use(i % 3 == 0 ? "STONE" : "LEAVES").Tint(Moss, 0.4f).At({ at.x, GetMoorHeight(at.x, at.z), at.z }, at.x);
        boulders.Ball({}, { size * 1.3f, size * 0.8f, size }, 8);
    }
    boulders.Mesh.IsSolid = false;
    return boulders;
}

// ---- The court -------------------------------------------------------------------------------------------------------

/// A mesh for each quarter: three lamps at most light one.
void PaveCourt(Spot in)
{
    const Vec3f half{ (Court.Max.x - Court.Min.x) / 2, 0, (Court.Max.z - Court.Min.z) / 2 };
    for (const float x : { 0.0f, half.x })
        for (const float z : { 0.0f, half.z }) {
            const Vec3f corner = Court.Min + Vec3f{ x, 0, z };
            in.Build(Shape().Use("COBBLES", 0.9f).Box(corner - K_UpAxis * Grid, corner + half));
        }
}

Shape MakeCourtWalls()
{
    constexpr float thick = 0.25f, unclimbable = 9, gateHalf = 0.6f;

    const Vec3f low = Court.Min, high = Court.Max;
    Shape       walls;
    const auto  wall = [&](const Vec2f& from, const Vec2f& to, float height) {
        walls.Use("STONE", 0.7f).Tint(Moss, 0.15f).Box({ from.x, -0.3f, from.y }, { to.x, height, to.y });
        walls.Tint(Moss, 0.45f).Box({ from.x - 0.03f, height, from.y - 0.03f }, { to.x + 0.03f, height + 0.06f, to.y + 0.03f });
    };
    wall({ low.x - thick, low.z - thick }, { GateX - gateHalf, low.z }, high.y);
    wall({ GateX + gateHalf, low.z - thick }, { high.x + thick, low.z }, high.y);
    wall({ high.x, low.z }, { high.x + thick, high.z }, high.y);
    wall({ low.x - thick, high.z }, { high.x + thick, high.z + thick }, high.y);
    wall({ low.x - thick, Taproom.Max.z + Grid }, { low.x, high.z }, high.y);
    wall({ low.x - thick, low.z }, { low.x, Taproom.Min.z - Grid }, high.y);
    for (const float x : { GateX - gateHalf, GateX + gateHalf })
        wall({ x - 0.15f, low.z - thick - 0.03f }, { x + 0.15f, low.z + 0.03f }, high.y + 0.3f);
    Attach(walls, MakeDoor(2 * gateHalf, high.y), { GateX, 0, low.z - 0.05f }, Quat::SetAxisAngle(K_Pi, K_UpAxis));

    // Who leaps from the tower stays in the court.
    const auto fence = [&](const Vec3f& from, const Vec3f& to) { walls.Mesh.Boxes.push_back({ { from, to }, SurfaceFlag::Solid }); };
    fence({ low.x - 1, 0, low.z - 1 }, { high.x + 1, unclimbable, low.z + 0.04f });
    fence({ low.x - 1, 0, high.z - 0.04f }, { high.x + 1, unclimbable, high.z + 1 });
    fence({ high.x - 0.04f, 0, low.z }, { high.x + 1, unclimbable, high.z });
    fence({ low.x - 1, 0, Taproom.Max.z }, { low.x + 0.04f, unclimbable, high.z });
    fence({ low.x - 1, Ceiling + 0.05f, low.z }, { low.x + 0.3f, unclimbable, Taproom.Max.z + 0.5f });
    return walls;
}

void PutLampPost(Spot in, const Vec3f& foot, float heading)
{
    constexpr float height = 1.3f, arm = 0.3f, chain = 0.22f;

    const Spot post = PutFurniture(
        in, Oak().Beam({}, { 0, height + 0.06f, 0 }, 0.035f).Beam({ 0, height, 0 }, { 0, height, arm + 0.05f }, 0.02f), foot, heading);
    PutLantern(post, { 0, height - chain, arm }, chain, 2.8f);
}

void FurnishCourt(Spot in)
{
    PutFurniture(in, MakeLogs(2.2f), { 7.3f, 0, 4.75f });
    for (const auto& [x, height, z] : { Vec3f{ 12.3f, 0.24f, -0.25f }, { 12.65f, 0.46f, -0.25f }, { 13.05f, 0.68f, -0.2f } })
        PutFurniture(in, MakeCask(height), { x, 0, z });
    PutFurniture(in, MakeTable(1.2f, 0.28f, 0.24f), { 6.45f, 0, 3.2f }, K_Pi / 2);
    for (const Vec3f& place : { Vec3f{ 13.05f, 0, 9.65f }, { 12.65f, 0, 9.75f }, { 13.15f, 0, 9.25f } })
        PutFurniture(in, MakeSack(), place, place.x * 9);
    PutLampPost(in, { 8.4f, 0, -0.4f }, 0);
    PutLampPost(in, { 13.2f, 0, 4.4f }, -K_Pi / 2);
    PutLampPost(in, { 6.45f, 0, 7.6f }, K_Pi / 2);
}

// ---- The tower -------------------------------------------------------------------------------------------------------

/// A stretch of the ramp, from the ground up, with its kerb.
void AddStretch(Shape& tower, float from, float to)
{
    constexpr float kerb = 0.03f;

    const auto  grounded = [](const Vec3f& point) { return Vec3f{ point.x, 0, point.z }; };
    const Vec3f a = OnRamp(from, TowerRadius * 0.9f), b = OnRamp(from, RampRadius), c = OnRamp(to, RampRadius),
                d = OnRamp(to, TowerRadius * 0.9f);
    tower.Use("FLAGSTONES", 1).Tint({}, 0).Quad(a, b, c, d);
    tower.Use("STONE", 0.8f).Tint(Moss, 0.1f).Quad(grounded(c), c, b, grounded(b)).Quad(grounded(c), grounded(d), d, c);
    tower.Use("PLANKS", 0.5f).Tint(DarkOak, 0.4f).Beam(b + K_UpAxis * kerb, c + K_UpAxis * kerb, kerb);
}

Shape MakeTower()
{
    constexpr int   stretches = 48, landing = 6, postEvery = 3;
    constexpr Vec3f rail{ 0, 0.3f, 0 };

    const auto share = [](int stretch) { return static_cast<float>(stretch) / stretches; };
    Shape      tower;
    tower.Use("STONE", 0.8f).At(Tower).Cylinder(TowerRadius, TowerRadius, TowerHeight - 0.02f, 24);
    tower.Use("FLAGSTONES", 1).At(Lamp - K_UpAxis * 0.06f).Cylinder(TowerRadius + 0.01f, TowerRadius + 0.01f, 0.062f, 24).At({});
    for (int stretch = 0; stretch < stretches + landing; ++stretch) {
        AddStretch(tower, share(stretch), share(stretch + 1));
        if (stretch % postEvery != 0)
            continue;
        const Vec3f post = OnRamp(share(stretch), RampRadius), next = OnRamp(share(stretch + postEvery), RampRadius);
        tower.Beam(next, next + rail * 1.15f, 0.018f).Beam(stretch == 0 ? post : post + rail, next + rail, 0.012f);
    }
    const Vec3f inner = OnRamp(share(stretches + landing), TowerRadius), outer = OnRamp(share(stretches + landing), RampRadius);
    tower.Beam(inner, inner + rail * 1.15f, 0.018f);
    return tower.Beam(inner + rail, outer + rail, 0.012f).Beam(inner + rail * 0.1f, outer + rail * 0.1f, 0.03f);
}

/// Copper, with wick, oil and glass in their places again.
Shape MakeLamp()
{
    constexpr int   bars   = 6;
    constexpr float radius = 0.3f, bowl = 0.42f, roof = 1.05f;

    Shape lamp;
    lamp.Use("METAL").Tint(Copper, 0.75f).Cylinder(0.13f, 0.06f, 0.1f).Cylinder(0.05f, 0.05f, bowl);
    lamp.At({ 0, bowl - 0.12f, 0 }).Cylinder(0.06f, radius + 0.02f, 0.12f, 18);
    lamp.At({ 0, roof, 0 }).Cylinder(radius + 0.1f, 0.04f, 0.26f, 18).Ball({ 0, 0.3f, 0 }, { 0.05f, 0.06f, 0.05f });
    for (int bar = 0; bar < bars; ++bar)
        lamp.At({}, 2 * K_Pi * static_cast<float>(bar) / bars).Beam({ 0, bowl, radius }, { 0, roof, radius }, 0.012f);
    return lamp.Use("PAINT").Tint({ 0.9f, 0.85f, 0.7f }, 1).At({ 0, bowl, 0 }).Cylinder(0.04f, 0.03f, 0.12f, 8);
}

Shape MakeRays()
{
    constexpr int   count  = 3;
    constexpr float length = 16;

    Shape rays;
    rays.Use("BEACON_RAY");
    for (int i = 0; i < count; ++i)
        for (const Vec3f& across : { Vec3f{ 1, 0, 0 }, Vec3f{ 0, 1, 0 } })
            rays.At({}, 2 * K_Pi * static_cast<float>(i) / count).Sheet(12, 2, { 1, 1 }, [&](float u, float v) {
                return Vec3f{ 0, 0, 0.2f + length * u } + across * ((2 * v - 1) * (0.2f + 1.6f * u));
            });
    rays.Mesh.IsSolid = false;
    return rays;
}

}  // namespace

float GetMoorHeight(float x, float z)
{
    const float away    = std::hypot(x - Tower.x + 4, z - Tower.z + 2);
    const float offRoad = Smooth(2, 9, std::abs(z - RoadZ));
    const float swell   = 7 * Cloud(x / 120 + 0.5f, z / 120 + 0.5f, 6, 12, 3) - 1.5f;
    return -0.04f - 0.8f * Smooth(0.5f, -1.5f, x) - 2 * Smooth(10, 34, away) + swell * offRoad * Smooth(14, 45, away);
}

void BuildCourt(Spot outdoors)
{
    outdoors.Build(MakeMoor());
    outdoors.Build(MakeBoulders());
    PaveCourt(outdoors);
    outdoors.Build(MakeCourtWalls());
    FurnishCourt(outdoors);
    outdoors.Build(MakeTower());
    PutFurniture(outdoors, MakeLamp(), Lamp);
}

void PutBeaconFire(Spot outdoors)
{
    constexpr float round = 14;  // seconds for the rays
    constexpr Spray flames{ .Color    = { 1, 0.6f, 0.2f },
                            .Count    = 70,
                            .Size     = 0.36f,
                            .Growth   = 0.2f,
                            .Speed    = 0.55f,
                            .Spread   = 0.05f,
                            .Lifetime = 0.75f,
                            .Radius   = 0.08f };
    constexpr Spray sparks{ .Color = { 0.6f, 1, 0.8f }, .Count = 22, .Size = 0.05f, .Speed = 0.6f, .Lifetime = 2.4f, .Gravity = -0.1f };

    Level& inn = outdoors.GetLevel();
    OfferEffect(inn, "BEACON_FLAME", { flames.Steady(inn), sparks.Steady(inn) });
    writer::AddOmni(inn.File, "BEACON_LIGHT", { .Color = { 1, 0.68f, 0.3f }, .FadeStart = 1, .Range = 9 });
    writer::AddFlare(
        inn.File, "BEACON_GLARE",
        { .Spots = { { inn.AddSprite("BEACON_STAR", PaintGlare(), MaterialFlag::Additive), { 0.5f, 0.38f, 0.18f, 0.9f }, 0.45f, 0 } } });
    writer::AddMesh(inn.File, "BEACON_RAYS", MakeRays().Mesh);

    writer::AnimFrame turning{ .Duration = round };
    for (int quarter = 0; quarter <= 4; ++quarter) {
        const float share = static_cast<float>(quarter) / 4;
        turning.Rotation.push_back({ round * share, Quat::SetAxisAngle(2 * K_Pi * share, K_UpAxis) });
    }
    for (const std::string_view part : BeaconFire) {
        const Spot node = outdoors.Put(std::string(part), Lamp + K_UpAxis * FlameHeight);
        node.Define("CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_M_WONCLOSED #KN#MISSION_SWITCH1");
        if (part == "BEACON_RAYS")
            node.Animate(turning);
    }
}
