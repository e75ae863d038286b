#include "Levels/Yard/YardThings.h"

#include "Craft/Noise.h"
#include "Levels/Yard/YardPlan.h"

#include <array>
#include <cmath>
#include <utility>

namespace {

/// Always the same ones: 0 to 1.
class Dice {
public:
    float Roll()
    {
        State = State * 1664525 + 1013904223;
        return static_cast<float>(State >> 8) / 16777216;
    }
    float Roll(float from, float to) { return std::lerp(from, to, Roll()); }

private:
    uint32_t State = 7;
};

/// Mud around the pond, and worn grass along the path.
Vec4f GroundTint(float x, float z)
{
    const float path = (1 - Smooth(0.25f, 0.75f, std::abs(x - PathMiddle(z)))) * (1 - Smooth(2.2f, 2.8f, z));
    const float mud  = 1 - Smooth(PondRadius * 0.8f, PondRadius * 1.15f, DistanceToPond(x, z));
    return { 0.80f, 0.64f, 0.44f, K_Clamp(path * 0.5f + mud * 0.8f, 0, 0.8f) };
}

bool IsOnLawn(float x, float z)
{
    return std::abs(x) < HalfYard - 0.1f && std::abs(z) < HalfYard - 0.1f && std::abs(x - PathMiddle(z)) > 0.55f
        && DistanceToPond(x, z) > PondRadius * 1.2f && !(x > -1.6f && x < 4 && z > 1.5f)
        && std::hypot(x - PondSeat.x, z - PondSeat.y) > 0.4f;
}

}  // namespace

Shape MakeGround()
{
    return Shape().Use("MEADOW", 1.1f).Ground(16, 96, GroundHeight, GroundTint);
}

Shape MakeFarHills()
{
    constexpr float from = 15, to = 70;
    return Shape().Use("GRASS").Sheet(96, 14, { 60, 12 }, [=](float u, float v) {
        const float angle = -2 * K_Pi * u, away = std::lerp(from, to, v * v), x = away * std::sin(angle), z = away * std::cos(angle);
        const float swell = 1.2f + std::sin(angle * 3 + away * 0.11f) + 0.6f * std::sin(angle * 7 - away * 0.2f);
        const float near  = GroundHeight(K_Clamp(x, -16, 16), K_Clamp(z, -16, 16)) - 0.4f;
        return Vec3f{ x, std::lerp(near, swell * (1 + away * 0.045f), Smooth(0.02f, 0.35f, v)), z };
    });
}

Shape MakeWalls()
{
    constexpr float outer = HalfYard + 0.25f, gate = GateHalf;
    Shape           walls;
    const auto      wall = [&](const Vec3f& from, const Vec3f& to) {
        walls.Use("BRICKS", 1).Box({ from.x, -0.3f, from.z }, { to.x, WallHeight, to.z });
        walls.Use("STONE", 1).Box({ from.x - 0.05f, WallHeight, from.z - 0.05f }, { to.x + 0.05f, WallHeight + 0.08f, to.z + 0.05f });
    };
    for (const auto& [from, to, lane] : { Vec3f{ -outer, -HalfYard, MoorLane }, { HalfYard, outer, BarnLane } }) {
        wall({ from, 0, -HalfYard }, { to, 0, lane - LaneHalf });
        wall({ from, 0, lane + LaneHalf }, { to, 0, outer });
        const float near = from < 0 ? from - 1.1f : to;
        for (const float z : { lane - LaneHalf - 0.15f, lane + LaneHalf })
            walls.Use("WET_STONE", 0.5f).Box({ near, -0.3f, z }, { near + 1.1f, 0.4f, z + 0.15f });
    }
    wall({ -HalfYard, 0, HalfYard }, { HalfYard, 0, outer });
    wall({ -outer, 0, -outer }, { -gate, 0, -HalfYard });
    wall({ gate, 0, -outer }, { outer, 0, -HalfYard });
    for (const float side : { -1.0f, 1.0f }) {
        walls.Use("STONE", 1)
            .Box({ side * (gate + 0.1f) - 0.2f, -0.3f, -outer - 0.1f }, { side * (gate + 0.1f) + 0.2f, 1.0f, -HalfYard + 0.1f });
        walls.Ball({ side * (gate + 0.1f), 1.12f, -outer + 0.12f }, { 0.16f, 0.16f, 0.16f }, 12);
    }
    return walls;
}

Shape MakeHouse()
{
    constexpr float left = -1.2f, right = 3.6f, front = 3.2f, back = 4.9f, floor = TerraceHeight, eaves = 1.9f, ridge = 2.7f;
    constexpr float middle = (front + back) / 2;
    Shape           house;
    house.Use("STONE", 1).Box({ left - 0.15f, -0.2f, front - 0.7f }, { right + 0.15f, floor, back });  // terrace and base
    for (int step = 0; step < 4; ++step) {
        const float top = floor * static_cast<float>(4 - step) / 5;
        house.Box({ -0.5f, -0.2f, front - 0.88f - 0.18f * static_cast<float>(step) },
                  { 0.7f, top, front - 0.7f - 0.18f * static_cast<float>(step) });
    }
    house.Use("PLASTER", 2).Box({ left, floor, front }, { right, eaves, back });
    for (const float x : { left, right }) {  // gables
        const Vec3f a{ x, eaves, front }, b{ x, ridge, middle }, c{ x, eaves, back };
        x < 0 ? house.Quad(c, b, a, a) : house.Quad(a, b, c, c);
    }

    constexpr float over = 0.25f, drop = 0.2f;
    house.Use("TILES", 1.2f);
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

    house.Use("PLANKS", 0.5f);
    house.Box({ -0.2f, floor, front - 0.04f }, { 0.4f, floor + 0.95f, front + 0.02f });  // door
    for (const float x : { 1.2f, 2.5f }) {                                               // shutters
        house.Box({ x - 0.32f, 1.0f, front - 0.03f }, { x - 0.04f, 1.55f, front });
        house.Box({ x + 0.46f, 1.0f, front - 0.03f }, { x + 0.74f, 1.55f, front });
    }
    house.Use("GLASS", 0.5f);
    for (const float x : { 1.2f, 2.5f })
        house.Box({ x, 1.02f, front - 0.01f }, { x + 0.42f, 1.53f, front });
    const Vec3f chimney = ChimneyTop;
    house.Use("BRICKS", 1).Box({ chimney.x - 0.175f, 2.1f, chimney.z - 0.15f }, { chimney.x + 0.175f, chimney.y, chimney.z + 0.15f });
    return house;
}

Shape MakeBarn()
{
    constexpr float half = 1.3f, depth = 2.6f, eaves = 1.5f, ridge = 2.5f, over = 0.15f;
    Shape           barn;
    barn.Use("PLANKS", 0.9f).Tint({ 0.55f, 0.20f, 0.14f }, 0.6f).Box({ -half, -0.5f, 0 }, { half, eaves, depth });
    barn.Quad({ -half, eaves, 0 }, { 0, ridge, 0 }, { half, eaves, 0 }, { half, eaves, 0 });
    barn.Use("PLASTER", 1).Tint({ 0.80f, 0.66f, 0.30f }, 0.8f);  // thatch
    for (const float side : { -1.0f, 1.0f })
        for (float z = -over; z < depth; z += 0.18f)
            barn.Beam({ side * (half + over), eaves - 0.1f, z }, { 0, ridge + 0.03f, z }, 0.095f);
    return barn.Use("PAINT").Tint({ 0.05f, 0.04f, 0.03f }, 1).Box({ -LaneHalf, -0.1f, -0.01f }, { LaneHalf, 0.9f, 0 });
}

Shape MakeWoodPile()
{
    constexpr float half = WoodPileStep / 4, length = 0.3f;
    Shape           pile;
    Dice            dice;
    pile.Use("PLANKS", 0.4f);
    for (int layer = -1; layer < 4; ++layer)
        for (int log = -2; log < (layer < 2 ? 8 : 3); ++log) {
            const Vec3f middle{ static_cast<float>(log) * 2 * half, half * static_cast<float>(2 * layer + 1), dice.Roll(-0.03f, 0.03f) };
            pile.Tint(Mix({ 0.42f, 0.28f, 0.16f }, { 0.85f, 0.68f, 0.44f }, dice.Roll()), 0.5f);
            pile.Box(middle - Vec3f{ half - 0.003f, half - 0.003f, length }, middle + Vec3f{ half - 0.003f, half, length });
        }
    return pile;
}

Shape MakeRails(const std::vector<Vec3f>& corners)
{
    constexpr float apart = 0.7f;
    Shape           rails;
    rails.Use("PLANKS", 0.5f).Tint({ 0.5f, 0.45f, 0.38f }, 0.5f);
    Vec3f last = corners.front();
    for (size_t i = 1; i < corners.size(); ++i) {
        const float posts = std::ceil(Vec3f::Distance(corners[i - 1], corners[i]) / apart);
        for (float post = 1; post <= posts; ++post) {
            const Vec3f place = Vec3f::Lerp(corners[i - 1], corners[i], post / posts), foot = OnGround(place.x, place.z);
            rails.Beam(foot - K_UpAxis * 0.1f, foot + K_UpAxis * 0.42f, 0.025f);
            for (const float height : { 0.16f, 0.34f })
                rails.Beam(last + K_UpAxis * height, foot + K_UpAxis * height, 0.014f);
            last = foot;
        }
    }
    rails.Mesh.IsSolid = false;
    return rails;
}

namespace {

constexpr std::pair<Vec3f, float> Crowns[] = {
    { { 0, 1.7f, 0 }, 0.62f },           { { 0.42f, 1.45f, 0.12f }, 0.42f }, { { -0.38f, 1.5f, 0.2f }, 0.44f },
    { { 0.05f, 1.42f, -0.42f }, 0.42f }, { { -0.1f, 2.15f, 0.05f }, 0.40f },
};

/// Trunk and crowns; their size as a share of the real one.
Shape MakeBareTree(float crowns)
{
    Shape tree;
    tree.Use("PLANKS", 0.5f).Tint({ 0.30f, 0.22f, 0.15f }, 0.6f).At({ 0, -0.1f, 0 }).Cylinder(0.13f, 0.08f, 1.4f, 10);
    tree.Use("LEAVES", 0.8f).At({});
    for (const auto& [place, radius] : Crowns) {
        tree.Tint(place.y > 1.6f ? Vec3f{ 0.62f, 0.72f, 0.34f } : Vec3f{ 0.26f, 0.38f, 0.16f }, 0.25f);
        tree.Ball(place, Vec3f{ 1, 0.85f, 1 } * (radius * crowns), 14);
    }
    return tree;
}

}  // namespace

Shape MakeTree()
{
    Shape tree = MakeBareTree(0.95f);
    Dice  dice;
    tree.Use("SPRIGS");
    for (const auto& [middle, radius] : Crowns) {
        const int sprigs = static_cast<int>(90 * radius);
        for (int i = 0; i < sprigs; ++i) {
            const float up = dice.Roll(-0.8f, 1), around = dice.Roll(0, 2 * K_Pi), flat = std::sqrt(1 - up * up),
                        size = dice.Roll(0.11f, 0.17f);
            const Vec3f out{ flat * std::sin(around), up * 0.85f, flat * std::cos(around) };
            const Quat  turn =
                Quat::FromTo(K_UpAxis, (out + Vec3f{ dice.Roll(-0.5f, 0.5f), dice.Roll(-0.3f, 0.6f), dice.Roll(-0.5f, 0.5f) }).Normalize());
            const Vec3f  place = middle + out * (radius * 0.93f);
            const size_t first = tree.Mesh.Vertices.size();
            tree.Sheet(1, 1, { 1, 1 }, [&](float u, float v) {
                return place + turn.RotateVec3(Vec3f{ u - 0.5f, 0.85f - v, 0 } * (size * 2));
            });
            for (size_t vertex = first; vertex < tree.Mesh.Vertices.size(); ++vertex)
                tree.Mesh.Vertices[vertex].Normal = out;  // lit like the crown
        }
    }
    return tree;
}

/// A little smaller than the tree, so that its own leaves don't lie in it.
Shape MakeTreeShadow()
{
    return MakeBareTree(0.88f);
}

Shape MakeLamp()
{
    Shape lamp;
    lamp.Use("STONE", 1).Tint({ 0.10f, 0.11f, 0.12f }, 0.9f).Cylinder(0.10f, 0.07f, 0.12f, 10);
    lamp.Cylinder(0.028f, 0.022f, 1.15f, 8);
    lamp.At({ 0, 1.15f, 0 }).Cylinder(0.05f, 0.09f, 0.03f, 8).At({ 0, 1.36f, 0 }).Cylinder(0.11f, 0.02f, 0.10f, 8);
    lamp.Use("GLOW", 1).Tint({}, 0).At({ 0, 1.18f, 0 }).Cylinder(0.06f, 0.08f, 0.18f, 8);
    return lamp;
}

Shape MakeRaft()
{
    Shape raft;
    raft.Use("PLANKS", 0.3f);
    for (const float x : { -0.2f, -0.1f, 0.0f, 0.1f, 0.2f })
        raft.Box({ x - 0.046f, -0.01f, -0.3f }, { x + 0.046f, 0.035f, 0.3f });
    raft.Tint({ 0.45f, 0.36f, 0.26f }, 0.5f);
    for (const float z : { -0.2f, 0.2f })
        raft.Box({ -0.25f, 0.035f, z - 0.03f }, { 0.25f, 0.055f, z + 0.03f });
    return raft;
}

Shape MakeSwingFrame()
{
    constexpr float half = SwingHalf + 0.12f, foot = 0.32f;
    Shape           frame;
    frame.Use("PLANKS", 0.5f).Tint({ 0.40f, 0.28f, 0.18f }, 0.5f);
    for (const float x : { -half, half })
        for (const float z : { -foot, foot })
            frame.Beam({ x, -0.15f, z }, { x, SwingHeight + 0.05f, -z * 0.1f }, 0.032f);
    return frame.Beam({ -half - 0.1f, SwingHeight, 0 }, { half + 0.1f, SwingHeight, 0 }, 0.036f);
}

Shape MakeSwing()
{
    constexpr float seat = -SwingHeight + 0.32f;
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
    wing.Use("PLANKS", 0.4f);
    for (int i = 0; i < 5; ++i) {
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
    constexpr int   patches = 4;  // a wave runs along each
    writer::Surface water{ .Columns = patches, .Rows = patches };
    water.Place    = [](float column, float row) { return Vec3f{ column / patches * 2 - 1, 0, row / patches * 2 - 1 } * PondRadius; };
    water.Material = [](int, int) { return "DEEP_WATER_ANIM"; };
    return water;
}

Shape MakePath()
{
    constexpr float from = -HalfYard - 2.5f, to = 2.4f, half = 0.42f, aboveGround = 0.008f;
    return Shape().Use("EARTH").Sheet(60, 4, { 10, 1 }, [=](float u, float v) {
        const float z = std::lerp(from, to, u), x = PathMiddle(z) + std::lerp(-half, half, v);
        return Vec3f{ x, GroundHeight(x, z) + aboveGround, z };
    });
}

Shape MakeShore()
{
    Shape shore;
    Dice  dice;
    shore.Use("WET_STONE", 0.4f);
    constexpr int stones = 34;
    for (int i = 0; i < stones; ++i) {
        const float angle = 2 * K_Pi * (static_cast<float>(i) + dice.Roll(-0.3f, 0.3f)) / stones;
        const float away = PondRadius * dice.Roll(0.93f, 1.05f), size = dice.Roll(0.07f, 0.15f);
        const Vec3f place = OnGround(PondPlace.x + away * std::sin(angle), PondPlace.z + away * std::cos(angle));
        shore.At(place, dice.Roll(0, K_Pi)).Ball({}, { size, size * dice.Roll(0.4f, 0.65f), size * dice.Roll(0.7f, 1) }, 10);
    }
    shore.At(OnGround(PondStone.x, PondStone.y)).Ball({}, { 0.13f, PondStoneHeight, 0.17f }, 20);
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
    Shape         meadow;
    Dice          dice;
    constexpr int plants = 520;
    for (int left = plants; left > 0;) {
        const float x = dice.Roll(-HalfYard, HalfYard), z = dice.Roll(-HalfYard, HalfYard);
        if (!IsOnLawn(x, z))
            continue;
        --left;
        const bool  blooms = dice.Roll() < 0.16f;
        const float size = blooms ? dice.Roll(0.07f, 0.11f) : dice.Roll(0.08f, 0.17f), heading = dice.Roll(0, K_Pi);
        meadow.Use(blooms ? "FLOWERS" : "TUFT");
        for (const float turn : { 0.0f, K_Pi / 2 })
            meadow.At(OnGround(x, z), heading + turn).Sheet(1, 1, { 1, 1 }, [=](float u, float v) {
                return Vec3f{ (u - 0.5f) * 1.3f * size, (1 - v) * size - 0.01f, 0 };
            });
    }
    for (writer::MeshVertex& vertex : meadow.Mesh.Vertices)
        vertex.Normal = K_UpAxis;  // lit like the ground it grows on
    return meadow;
}
