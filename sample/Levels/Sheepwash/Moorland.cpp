#include "Levels/Sheepwash/Moorland.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Easel.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Pieces/Ground.h"
#include "Pieces/Rocks.h"

// ---- Pictures ----------------------------------------------------------------------------------------------------------

namespace {

writer::Bitmap PaintPale(float (*light)(float u, float v))
{
    writer::Bitmap stone = PaintPicture(1024, [=](float u, float v) { return Vec3f{ 1, 1, 1 } * std::min(light(u, v), 1.0f); });
    SpeckleStone(stone, 4);
    return stone;
}

/// Short blades that lie all ways. Nothing in it is large: that would show as a grid on the hills.
writer::Bitmap PaintTurf()
{
    constexpr Vec3f white{ 1, 1, 1 };

    writer::Bitmap turf = PaintPicture(512, [&](float u, float v) { return white * (0.6f + 0.12f * Noise(u, v, 64, 64, 61)); });
    GrowBlades(turf, 9000, 24, white * 0.45f, white, 62);
    return turf;
}

/// Each place belongs to the stone whose middle is nearest; large ones reach farther.
float DryStoneAt(float u, float v)
{
    constexpr int columns = 8, rows = 22;

    const float x = u * columns, y = v * rows;
    float       nearest = 9, second = 9, shade = 0;
    for (int row = static_cast<int>(y) - 2; row <= static_cast<int>(y) + 2; ++row) {
        for (int column = static_cast<int>(x) - 3; column <= static_cast<int>(x) + 2; ++column) {
            const auto  random = [&](uint32_t seed) { return Random((column + columns) % columns, (row + rows) % rows, seed); };
            const float across = x - static_cast<float>(column) - 0.7f * random(70) - (row % 2 ? 0.65f : 0.15f);
            const float up     = y - static_cast<float>(row) - 0.35f - 0.3f * random(71);
            const float away   = std::cbrt(std::abs(across * across * across) + std::abs(up * up * up)) - 0.35f * random(74);
            second             = std::min(second, std::max(away, nearest));
            shade              = away < nearest ? random(72) : shade;
            nearest            = std::min(nearest, away);
        }
    }
    return (0.38f + 0.32f * shade + 0.25f * Cloud(u, v, 32, 73))
         * (0.3f + 0.5f * Smooth(0.025f, 0.06f, second - nearest) + 0.2f * Smooth(0.06f, 0.2f, second - nearest));
}

/// Stalks that fan out from the middle of the lower edge, with so many bells on each.
writer::Bitmap PaintClump(int stalks, int bells)
{
    constexpr int   size = 128;
    constexpr Vec2f root{ size / 2, size };
    constexpr Vec4f leaf{ 0.42f, 0.62f, 0.26f, 1 };

    Easel easel(size, size, { 0.7f, 0.7f, 0.6f });
    for (int i = 0; i < stalks; ++i) {
        const float side = 2 * Random(i, 0, 74) - 1, light = 0.7f + 0.3f * Random(i, 2, 74);
        const Vec2f foot = root + Vec2f{ 34 * side, 0 }, way{ 26 * side, -(60 + 60 * Random(i, 1, 74)) * (1 - 0.35f * side * side) };
        const auto  at   = [&](float share) { return foot + Vec2f{ way.x * share * (0.5f + 0.5f * share), way.y * share }; };
        easel.Paint(Easel::Line({ at(0), at(0.35f), at(0.7f), at(1) }, bells > 0 ? 1.3f : 1.1f),
                    bells > 0 ? leaf : Vec4f{ light, light, light, 1 });
        for (int bell = 0; bell < bells; ++bell) {
            const float share = 1 - 0.6f * static_cast<float>(bell) / static_cast<float>(bells),
                        own   = light * (0.8f + 0.2f * Random(i, bell, 75));
            easel.Paint(Easel::Disc(at(share) + Vec2f{ bell % 2 ? 2.5f : -2.5f, 0 }, 2.8f), Vec4f{ own, own, own, 1 });
        }
    }
    easel.Picture.Kind = Transparency::Masked;
    return easel.Picture;
}

}  // namespace

void AddMoorMaterials(Level& level)
{
    AddPainted(level, "MOOR", PaintTurf(), { .CollisionWord = SurfaceOf(FloorKind::Grass) });
    AddPainted(level, "DRY_STONE", PaintPale(DryStoneAt), {}, 2);
    AddMoorPlants(level);
}

void AddMoorPlants(Level& level)
{
    AddPainted(level, "HEATHER", PaintClump(26, 9), Cutout());
    AddPainted(level, "BENTS", PaintClump(30, 0), Cutout());
}

// ---- Land --------------------------------------------------------------------------------------------------------------

float DistanceOutside(const Outline& outline, float x, float z)
{
    float least    = 1e9f;
    bool  isInside = false;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Vec3f &a = outline[i], &b = outline[(i + 1) % outline.size()];
        const Vec3f  side{ b.x - a.x, 0, b.z - a.z }, way{ x - a.x, 0, z - a.z };
        least = std::min(least, (way - side * K_Clamp(way.DotProduct(side) / side.GetNorm2(), 0, 1)).GetNorm());
        isInside ^= (a.z > z) != (b.z > z) && way.x < side.x * way.z / side.z;
    }
    return isInside ? -least : least;
}

namespace {

constexpr size_t TileCells = 20;

std::vector<float> GetLines(const std::vector<Land::Band>& bands)
{
    std::vector<float> lines{ bands[0].End };
    for (size_t i = 1; i < bands.size(); ++i) {
        const float from = bands[i - 1].End, steps = std::ceil((bands[i].End - from) / bands[i].Spacing);
        for (float step = 1; step <= steps; ++step)
            lines.push_back(std::lerp(from, bands[i].End, step / steps));
    }
    return lines;
}

writer::MeshVertex MakeTurf(const Land& land, float x, float z, float step = 0.15f)
{
    Vec3f normal{ land.Height(x - step, z) - land.Height(x + step, z), 2 * step, land.Height(x, z - step) - land.Height(x, z + step) };
    return { .Position = land.On(x, z),
             .Normal   = normal.Normalize(),
             .Uv       = Vec2f{ x, z } / TurfRepeat,
             .Color    = Vec4f::FromVec3(land.Color(x, z)) };
}

/// Answers false where the land isn't covered. Its folds are those that one sees from afar.
bool AddFarFacet(writer::Mesh& tile, const Land& land, const std::array<uint32_t, 3>& corners)
{
    constexpr float fold = 1.2f;

    const auto&  room = land.Far.Room;
    const size_t far  = tile.Parts.size() - 1;
    if (!std::ranges::all_of(corners, [&](uint32_t corner) {
            const Vec3f& place = tile.Vertices[corner].Position;
            return land.Far.Covers(place.x, place.z);
        }))
        return false;
    for (const uint32_t corner : corners) {
        const Vec3f        place  = tile.Vertices[corner].Position;
        writer::MeshVertex vertex = MakeTurf(land, place.x, place.z, fold);
        vertex.Uv    = { (place.x - room.Min.x) / (room.Max.x - room.Min.x), (place.z - room.Min.z) / (room.Max.z - room.Min.z) };
        vertex.Color = { 1, 1, 1, 0 };
        tile.Parts[far].Indices.push_back(static_cast<uint32_t>(tile.Vertices.size()));
        tile.Vertices.push_back(vertex);
    }
    return true;
}

/// Rock gets corners of its own, on which its picture stands upright.
void AddFacet(writer::Mesh& tile, const Land& land, std::array<uint32_t, 3> corners)
{
    constexpr float steep = 0.6f;

    if (AddFarFacet(tile, land, corners))
        return;

    const auto  at     = [&](size_t i) { return tile.Vertices[corners[i]].Position; };
    const Vec3f normal = (at(1) - at(0)).Cross(at(2) - at(0)).Normalize();
    for (uint32_t& corner : corners) {
        if (normal.y < steep) {
            writer::MeshVertex rock = tile.Vertices[corner];
            rock.Uv = Vec2f{ std::abs(normal.x) > std::abs(normal.z) ? rock.Position.z : rock.Position.x, rock.Position.y } / GritRepeat;
            corner  = static_cast<uint32_t>(tile.Vertices.size());
            tile.Vertices.push_back(rock);
        }
        tile.Parts[normal.y < steep].Indices.push_back(corner);
    }
}

void PutTile(Spot in, const Land& land, std::span<const float> xs, std::span<const float> zs)
{
    Shape tile;
    tile.Use("MOOR").Use("GRIT").Use(land.Far.Material);
    for (const float z : zs) {
        for (const float x : xs)
            tile.Mesh.Vertices.push_back(MakeTurf(land, x, z));
    }
    const auto width = static_cast<uint32_t>(xs.size());
    for (uint32_t row = 0; row + 1 < zs.size(); ++row) {
        for (uint32_t a = row * width; a + 1 < (row + 1) * width; ++a) {
            AddFacet(tile.Mesh, land, { a, a + width, a + width + 1 });
            AddFacet(tile.Mesh, land, { a, a + width + 1, a + 1 });
        }
    }
    std::erase_if(tile.Mesh.Parts, [](const writer::Mesh::Part& part) { return part.Indices.empty(); });
    BuildInPlace(in, std::move(tile));
}

}  // namespace

Shape::Height GetHeightOfMesh(const Land& land)
{
    return [&land, xs = GetLines(land.AlongX), zs = GetLines(land.AlongZ)](float x, float z) {
        const auto find = [](const std::vector<float>& lines, float at) {
            const auto next = std::ranges::upper_bound(lines.begin() + 1, lines.end() - 1, at);
            return std::array{ *(next - 1), *next, (at - *(next - 1)) / (*next - *(next - 1)) };
        };
        const auto [left, right, u] = find(xs, x);
        const auto [near, far, v]   = find(zs, z);
        const float first = land.Height(left, near), last = land.Height(right, far);
        // Each cell is cut from its first corner to its last.
        return u > v ? first + (u - v) * (land.Height(right, near) - first) + v * (last - first)
                     : first + (v - u) * (land.Height(left, far) - first) + u * (last - first);
    };
}

void PutLand(Spot in, const Land& land)
{
    const std::vector<float> xs = GetLines(land.AlongX), zs = GetLines(land.AlongZ);
    const auto               from = [](std::span<const float> lines, size_t first) {
        return lines.subspan(first, std::min(TileCells + 1, lines.size() - first));
    };
    for (size_t row = 0; row + 1 < zs.size(); row += TileCells) {
        for (size_t column = 0; column + 1 < xs.size(); column += TileCells)
            PutTile(in, land, from(xs, column), from(zs, row));
    }
}

void Sow(Spot in, const Land& land, const Sowing& sowing)
{
    constexpr float bedSize = 4, seenUpTo = 22;

    uint32_t seed = K_NameCrc(sowing.Material) % 1000;
    for (float left = sowing.Field.Min.x; left < sowing.Field.Max.x; left += bedSize) {
        for (float front = sowing.Field.Min.z; front < sowing.Field.Max.z; front += bedSize, seed += 17) {
            Shape bed;
            bed.Use(sowing.Material);
            for (int i = 0; static_cast<float>(i) < sowing.PerSquare * bedSize * bedSize; ++i) {
                const auto  random = [&](int which) { return Random(5 * i + which, 0, seed); };
                const float x = left + bedSize * random(0), z = front + bedSize * random(1);
                const float size = sowing.Size * (0.6f + 0.6f * random(4));
                if (random(2) < sowing.Thickness(x, z))
                    AddTuft(bed.At(land.On(x, z), 9 * random(3)).Tint(sowing.Color * (0.75f + 0.25f * random(3)), 1), 1.3f * size, size);
            }
            bed.Mesh.IsSolid = false;
            bed.Mesh.FarCut  = seenUpTo;
            BuildInPlace(in, std::move(bed));
        }
    }
}

// ---- Stone -------------------------------------------------------------------------------------------------------------

Spot PutTor(Spot in, const Vec3f& foot, const Vec3f& size)
{
    constexpr float slab = 0.26f, sunk = 0.1f;
    constexpr Vec3f eyesRoom{ 0.05f, 0, 0.05f };  // slabs stand out, and would be cut open; he himself never gets in there

    const int   slabs     = static_cast<int>(std::ceil(size.y / slab));
    const float thickness = (size.y + sunk) / static_cast<float>(slabs);
    const auto  seed      = static_cast<uint32_t>(std::abs(37 * foot.x + 101 * foot.z));

    Shape tor;
    for (int i = 0; i < slabs; ++i) {
        const float wider = i == 0 ? 0.03f : 0.05f * Random(i, 0, seed) - 0.035f, half = thickness * 0.58f;  // no ears stick in it
        AddRock(tor, K_UpAxis * (-half - thickness * static_cast<float>(i)), { size.x / 2 + wider, half, size.z / 2 + wider }, 1,
                seed + static_cast<uint32_t>(i));
    }
    tor.Mesh.IsSolid = false;
    const Vec3f min{ -size.x / 2, -size.y - sunk, -size.z / 2 }, max{ size.x / 2, 0, size.z / 2 };
    tor.Mesh.Boxes = { { { min, max } }, { { min - eyesRoom, max + eyesRoom }, SurfaceFlag::StopsCamera } };
    return in.Build(tor, foot + K_UpAxis * size.y);
}

namespace {

/// A slab set on edge across a wall, with its upper corners knocked off. Four numbers from 0 to 1 make it one of its kind.
/// It follows the wall up its slope, or one would see through below it.
void AddCopingStone(Shape& wall, float halfWidth, float depth, const Vec4f& own, float slope = 0)
{
    const float                height = 0.075f + 0.05f * own.x, lean = 0.5f * own.y - 0.1f, left = halfWidth + 0.015f * own.z;
    const std::array<Vec2f, 6> outline{ { { left, -0.02f },
                                          { left, height * (0.45f + 0.25f * own.w) },
                                          { left * (0.35f + 0.3f * own.z), height },
                                          { -halfWidth * (0.35f + 0.3f * own.w), height * (0.9f + 0.1f * own.y) },
                                          { -halfWidth, height * (0.45f + 0.25f * own.x) },
                                          { -halfWidth, -0.02f } } };

    const auto at = [&](size_t corner, float side) {
        const float along = side * depth / 2 + lean * outline[corner].y;
        return Vec3f{ outline[corner].x, outline[corner].y + slope * along, along };
    };
    for (size_t i = 0; i + 1 < outline.size(); ++i)
        wall.Quad(at(i, 1), at(i, -1), at(i + 1, -1), at(i + 1, 1));
    wall.Quad(at(0, 1), at(1, 1), at(4, 1), at(5, 1)).Quad(at(1, 1), at(2, 1), at(3, 1), at(4, 1));
    wall.Quad(at(5, -1), at(4, -1), at(1, -1), at(0, -1)).Quad(at(4, -1), at(3, -1), at(2, -1), at(1, -1));
}

constexpr float Coping = 0.09f, WallHeight = DryStoneWall::Top - Coping, WallHalfTop = 0.06f, WallRepeat = 0.9f;
constexpr float WallHalfFoot = DryStoneWall::HalfFoot;

/// Where a wall ends, or others begin at it: as thick as they are. Its edges lie in the walls: across them no side of it is seen, which the
/// sun would make a bright line.
void AddPier(Shape& corner, const Vec3f& foot, float heading)
{
    constexpr float hair = 0.002f, bevel = 0.02f;

    corner.Use("DRY_STONE", WallRepeat).Tint(GritColor, 1);
    for (int side = 0; side < 4; ++side) {
        corner.At(foot, heading + static_cast<float>(side) * QuarterTurn);
        const auto panel = [&](const Vec2f& from, const Vec2f& to) {  // as if the half were 0
            const auto at = [](const Vec2f& edge, float y, float half) { return Vec3f{ half + edge.x, y, half + edge.y }; };
            corner.Quad(at(from, -0.1f, WallHalfFoot), at(from, WallHeight, WallHalfTop), at(to, WallHeight, WallHalfTop),
                        at(to, -0.1f, WallHalfFoot));
        };
        panel({ -hair / 4, -hair / 4 }, { -bevel, hair });
        panel({ hair, -bevel }, { -hair / 4, -hair / 4 });
        const auto at = [](float x, float y, float half) { return Vec3f{ x * (half - bevel), y, half + hair }; };
        corner.Quad(at(1, -0.1f, WallHalfFoot), at(1, WallHeight, WallHalfTop), at(-1, WallHeight, WallHalfTop),
                    at(-1, -0.1f, WallHalfFoot));
    }
}

/// Damp and mossy near the ground in some places, bleached or stained in others: no stretch looks like the last one.
Vec3f GetWallColor(const Vec3f& place, float up)
{
    constexpr Vec3f stained{ 0.62f, 0.5f, 0.4f }, lichen{ 0.95f, 0.9f, 0.72f };

    const auto  patch = [&](float size, uint32_t seed) { return Patches(place.x + 0.6f * up, place.z - 0.6f * up, size, seed); };
    const float moss  = Smooth(0.45f, 0.75f, patch(1.3f, 97)) * Smooth(0.85f, 0.1f, up);
    const Vec3f dry   = Mix(Mix(GritColor, stained, Smooth(0.5f, 0.8f, patch(2.2f, 98))), lichen, Smooth(0.6f, 0.8f, patch(0.7f, 99)));
    return Mix(dry, MossColor, 0.7f * moss) * (0.75f + 0.45f * patch(3.5f, 96));
}

/// Ferns and stonecrop in its joints, in clumps: more of them near the ground.
Shape GrowInJoints(float length, uint32_t seed, const std::function<Vec3f(float along, float side, float up)>& at)
{
    constexpr float apart = 0.035f, clump = 0.9f;
    constexpr Vec3f fern{ 0.42f, 0.62f, 0.2f }, stonecrop{ 0.95f, 0.86f, 0.35f };

    Shape plants;
    Dice  dice(seed);
    plants.Use("BENTS");
    for (const float side : { -1.0f, 1.0f })
        for (float along = apart; along < length; along += apart) {
            const Vec3f place   = at(along, side, 0.95f * dice.Roll() * dice.Roll() + 0.1f);
            const float size    = dice.Roll(0.03f, 0.08f);
            const bool  isSmall = size < 0.045f;
            if (Patches(place.x, place.z, clump, 93) < dice.Roll(0.5f, 0.75f))
                continue;
            plants.Tint((isSmall ? stonecrop : fern) * dice.Roll(0.7f, 1), 1);
            AddTuft(plants.At(place, dice.Roll(0, 6)), 1.5f * size, size);
        }
    return plants.At({});
}

/// One stone on top for all the walls that meet there.
Shape MakeCorner(const Vec3f& foot, float heading, bool hasPier)
{
    constexpr float lid = 0.1f;

    Shape corner;
    if (hasPier)
        AddPier(corner, foot, heading);
    corner.Use("GRIT", GritRepeat).Tint(GritColor, 1).At(foot + K_UpAxis * WallHeight, heading);
    AddCopingStone(corner, lid, 2 * lid, { 0.7f, 0.2f, 0, 0.8f });
    return corner;
}

/// To the left side of a wall that is as thick as 2, at one of its corners: there both its parts end in one line.
Vec3f GetMitre(const Outline& wall, size_t corner)
{
    const auto  leftOf = [&](size_t to) { return K_UpAxis.Cross(wall[to] - wall[to - 1]).Normalize(); };
    const Vec3f before = leftOf(std::max(corner, size_t{ 1 })), after = leftOf(std::min(corner + 1, wall.size() - 1));
    return (before + after) / (1 + before.DotProduct(after));
}

/// Nothing else stops the eye at a wall's coping, whose stones would be cut open. Hulls reach over their ends, and into each other.
void AddEyeStop(Shape& wall, Level& level, float length, const std::function<Vec3f(float along, float aside, float up)>& at)
{
    constexpr float over = 0.12f, half = 0.13f, top = DryStoneWall::Top + 0.06f, bottom = -0.1f;

    if (level.IsFirst("EYE_STOP"))
        writer::AddMaterial(level.File, "EYE_STOP",
                            { .CollisionWord = SurfaceFlag::StopsCamera, .Flags = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
    const int  parts = static_cast<int>(length) + 1;
    const auto along = [&](float share) { return std::lerp(-over, length + over, share); };
    wall.At({}).Use("EYE_STOP");
    for (const float side : { -1.0f, 1.0f })
        wall.Sheet(parts, 1, { 1, 1 },
                   [&](float u, float v) { return at(along(side < 0 ? u : 1 - u), side * half, std::lerp(bottom, top, v)); });
    wall.Sheet(parts, 1, { 1, 1 }, [&](float u, float v) { return at(along(u), std::lerp(-half, half, v), top); });
}

}  // namespace

void PutDryStoneWall(Spot in, const Land& land, const Outline& corners)
{
    constexpr float height = WallHeight, halfFoot = WallHalfFoot, halfTop = WallHalfTop, cope = 0.14f, seenUpTo = 22;
    constexpr float ridge = 0.065f;                                     // as high as the lowest stones
    constexpr float edge = halfTop + 0.04f, stand = DryStoneWall::Top;  // he stands on the stones as if they were level

    for (size_t i = 1; i < corners.size(); ++i) {
        const Vec3f way{ corners[i].x - corners[i - 1].x, 0, corners[i].z - corners[i - 1].z };
        const Vec3f mitres[]{ GetMitre(corners, i - 1), GetMitre(corners, i) }, across = K_UpAxis.Cross(way).Normalize();
        const float length = way.GetNorm();
        const auto  seed   = static_cast<uint32_t>(7 * i + 100 * length);
        const float repeat = WallRepeat * (0.75f + 0.7f * Random(0, 0, seed));  // each stretch was built with stones of another size
        const auto  left   = [&](float share) { return Vec3f::Lerp(mitres[0], mitres[1], share); };
        const auto  foot   = [&](float share) { return land.On(corners[i - 1].x + way.x * share, corners[i - 1].z + way.z * share); };

        Shape wall;
        wall.Use("DRY_STONE", repeat).Tint(GritColor, 1);
        for (const float side : { -1.0f, 1.0f }) {
            const size_t first = wall.Mesh.Vertices.size();
            wall.Sheet(static_cast<int>(4 * length) + 1, 3, { length / repeat, (height + 0.1f) / repeat }, [&](float u, float v) {
                const float share = side < 0 ? u : 1 - u;
                return foot(share) + left(share) * (side * std::lerp(halfFoot, halfTop, v)) + K_UpAxis * std::lerp(-0.1f, height, v);
            });
            for (writer::MeshVertex& vertex : std::span(wall.Mesh.Vertices).subspan(first)) {
                const float up = (vertex.Position.y - land.Height(vertex.Position.x, vertex.Position.z)) / height;
                vertex.Color   = Vec4f::FromVec3(GetWallColor(vertex.Position, up));
            }
        }
        // What is seen between the stones lies in their shade, and hides the sky behind them.
        wall.At({}).Tint(GritColor * 0.3f, 1).Sheet(static_cast<int>(3 * length) + 1, 2, { length / repeat, 0.1f }, [&](float u, float v) {
            return foot(u) + left(u) * std::lerp(-halfTop, halfTop, v) + K_UpAxis * (height + ridge * (1 - std::abs(2 * v - 1)));
        });
        wall.Use(OfferUnseen(in.GetLevel())).Sheet(static_cast<int>(3 * length) + 1, 1, { 1, 1 }, [&](float u, float v) {
            return foot(u) + left(u) * std::lerp(-edge, edge, v) + K_UpAxis * stand;
        });
        AddEyeStop(wall, in.GetLevel(), length,
                   [&](float along, float aside, float up) { return foot(along / length) + across * aside + K_UpAxis * up; });
        BuildInPlace(in, std::move(wall));

        Shape coping;
        coping.Use("GRIT", GritRepeat);
        const float stones = std::max(std::round((length - 2 * halfFoot) / cope), 1.0f);
        for (int stone = 0; static_cast<float>(stone) < stones; ++stone) {
            const auto  own   = [&](uint32_t which) { return Random(stone, static_cast<int>(i), 76 + which); };
            const float moss  = own(0) > 0.75f ? 0.7f * own(1) : 0;
            const float along = std::lerp(halfFoot, length - halfFoot, (static_cast<float>(stone) + 0.5f) / stones);
            if (const Vec3f place = foot(along / length); Patches(place.x, place.z, 0.8f, 92) > 0.8f)
                continue;  // they lie at its foot
            const float slope = (foot((along + cope / 2) / length).y - foot((along - cope / 2) / length).y) / cope;
            coping.At(foot(along / length) + K_UpAxis * height, HeadingOf(way) + 0.3f * own(2) - 0.15f)
                .Tint(Mix(GritColor, MossColor, moss) * (0.8f + 0.4f * own(3)), 1);
            AddCopingStone(coping, halfTop + 0.03f, cope * (0.84f + 0.12f * own(4)), { own(5), own(6), own(7), own(8) }, slope);
        }
        BuildInPlace(in, Unsolid(coping.At({})));
        Shape plants       = GrowInJoints(length, seed, [&](float along, float side, float up) {
            return foot(along / length) + across * (side * std::lerp(halfFoot, halfTop, up)) + K_UpAxis * (height * up);
        });
        plants.Mesh.FarCut = seenUpTo;
        BuildInPlace(in, Unsolid(std::move(plants)));
        BuildInPlace(in, Unsolid(MakeCorner(foot(0), HeadingOf(way), i == 1)));
        if (i + 1 == corners.size())
            BuildInPlace(in, Unsolid(MakeCorner(foot(1), HeadingOf(way), true)));
    }
}

namespace {

/// From a wall's middle to the toe, and so far along. An end where no other foot goes on runs out into the turf: else one would see
/// below it.
void PutWallFoot(Spot in, const Land& land, const std::array<Vec3f, 2>& wall, const std::array<Vec3f, 2>& toes,
                 const std::array<bool, 2>& runsOut)
{
    constexpr float piece = 4, sunk = 0.3f, seenUpTo = 22, apart = 0.07f, runOut = 0.35f;
    constexpr float edge = 0.05f, dense = 0.045f, shrub = 0.08f;  // he stops before the edge, and must see a hedge there

    const Vec3f way{ wall[1].x - wall[0].x, 0, wall[1].z - wall[0].z }, room = Vec3f(way).Normalize().Cross(K_UpAxis) * ViewsRoom;
    const float pieces = std::ceil(way.GetNorm() / piece), length = way.GetNorm() / pieces;
    const auto  heightAt = [&](float along) {
        const auto from = [&](bool end, float share) { return end ? Smooth(0, runOut, share * way.GetNorm()) : 1; };
        return from(runsOut[0], along) * from(runsOut[1], 1 - along);
    };
    const auto at = [&](float along, float up) {
        const Vec3f place = Vec3f::Lerp(Vec3f::Lerp(toes[0], toes[1], along), Vec3f::Lerp(wall[0], wall[1], along), up);
        const float rise  = 0.07f + 0.12f * Patches(place.x, place.z, 0.4f, 94);
        return land.On(place.x, place.z) + K_UpAxis * (heightAt(along) * (edge * Smooth(0, 0.1f, up) + rise * Smooth(0, 0.7f, up)) - 0.01f);
    };
    for (float first = 0; first < pieces; ++first) {
        const auto seed  = static_cast<uint32_t>(std::abs(37 * wall[0].x + 101 * wall[0].z) + 7 * first);
        const auto share = [&](float along) { return (first + along / length) / pieces; };

        Shape bank;
        bank.Use("MOOR").Sheet(static_cast<int>(std::ceil(length / 0.15f)), 5, { length / TurfRepeat, 0.5f },
                               [&](float u, float v) { return at(share(length * u), v * (0.5f + 0.5f * v)); });
        for (writer::MeshVertex& vertex : bank.Mesh.Vertices) {
            vertex.Normal = K_UpAxis;  // as light as the land: its steep edge would be black beside the last plants
            vertex.Color  = Vec4f::FromVec3(land.Color(vertex.Position.x, vertex.Position.z) * 0.85f);
        }
        Shape plants;  // by themselves: before the eye they give way, and the bank doesn't
        Dice  dice(seed);
        for (float along = apart / 2; along < length; along += apart) {
            const Vec3f place     = at(share(along), dice.Roll(0.15f, 0.6f));
            const bool  isHeather = Patches(place.x, place.z, 0.9f, 95) > 0.45f;
            const float size      = dice.Roll(0.09f, 0.17f);
            plants.Use(isHeather ? "HEATHER" : "BENTS").Tint((isHeather ? HeatherColor : BentsColor) * dice.Roll(0.75f, 1), 1);
            AddTuft(plants.At(place, dice.Roll(0, 6)), size, size);
        }
        for (float along = dense / 2; along < length; along += dense) {
            const float size = dice.Roll(0.1f, 0.15f);
            plants.Use("HEATHER").Tint(HeatherColor * dice.Roll(0.7f, 1), 1);
            AddTuft(plants.At(at(share(along), dice.Roll(0.02f, 0.2f)), dice.Roll(0, 6)), size, size);
        }
        // As tall as he is, against the wall: nobody thinks that there is ground behind it.
        for (float along = shrub / 2; along < length; along += shrub) {
            const Vec3f place   = at(share(along), dice.Roll(0.45f, 0.6f));
            const float size    = dice.Roll(0.25f, 0.36f) * heightAt(share(along));
            const bool  isGorse = Patches(place.x, place.z, 0.8f, 91) > 0.55f;
            plants.Use("HEATHER").Tint((isGorse ? GorseColor : HeatherColor) * dice.Roll(0.7f, 1), 1);
            AddTuft(plants.At(place, dice.Roll(0, 6)), 0.8f * size, size);
        }
        // Fallen off the wall.
        for (float along = dice.Roll(0, 0.4f); along < length; along += dice.Roll(0.3f, 1)) {
            const Vec3f half{ dice.Roll(0.055f, 0.085f), dice.Roll(0.045f, 0.07f), dice.Roll(0.04f, 0.06f) };
            AddRock(bank, at(share(along), dice.Roll(0, 0.08f)), half, dice.Roll(0.2f, 0.5f), seed + static_cast<uint32_t>(20 * along));
        }
        for (Shape* const part : { &bank, &plants }) {
            part->At({}).Mesh.FarCut = seenUpTo;
            BuildInPlace(in, Unsolid(*part));
        }

        const auto end = [&](float along) {
            const Vec3f toe = Vec3f::Lerp(toes[0], toes[1], share(along));
            return land.On(toe.x, toe.z) - room - K_UpAxis * sunk;
        };
        KeepOffWall(in, end(0), end(length), sunk + DryStoneWall::Top);
    }
}

}  // namespace

void PutWallFeet(Spot in, const Land& land, const Outline& corners, const std::function<bool(const Vec3f& from, const Vec3f& to)>& isBare)
{
    const auto at       = [&](size_t corner) { return corners[corner % corners.size()]; };
    const auto outwards = [&](size_t side) {
        const Vec3f way = at(side + 1) - at(side);
        return Vec3f{ way.x, 0, way.z }.Normalize().Cross(K_UpAxis);
    };
    const auto reachOf = [&](size_t side) { return isBare(at(side), at(side + 1)) ? 0 : DryStoneWall::HalfFoot + ViewsRoom; };
    // Where the feet of two walls meet.
    const auto toeAt = [&](size_t corner) {
        const size_t last = corner + corners.size() - 1;
        const Vec3f  a = outwards(last), b = outwards(corner);
        const float  reachA = reachOf(last), reachB = reachOf(corner), dot = a.DotProduct(b), bend = 1 - dot * dot;
        if (bend < 0.001f)
            return at(corner) + b * std::max(reachA, reachB);
        return at(corner) + a * ((reachA - reachB * dot) / bend) + b * ((reachB - reachA * dot) / bend);
    };
    for (size_t side = 0; side < corners.size(); ++side)
        if (!isBare(at(side), at(side + 1)))
            PutWallFoot(in, land, { at(side), at(side + 1) }, { toeAt(side), toeAt(side + 1) },
                        { reachOf(side + corners.size() - 1) == 0, reachOf(side + 1) == 0 });
}

void PutFeetAround(Spot in, const Land& land, const Vec3f& middle, const Vec2f& size, bool isBareBefore, bool isBareBehind)
{
    const float   x = size.x / 2 - DryStoneWall::HalfFoot, z = size.y / 2 - DryStoneWall::HalfFoot;
    const Outline corners{ middle + Vec3f{ -x, 0, z }, middle + Vec3f{ x, 0, z }, middle + Vec3f{ x, 0, -z }, middle + Vec3f{ -x, 0, -z } };
    PutWallFeet(in, land, corners,
                [&](const Vec3f& from, const Vec3f& to) { return from.z == to.z && (from.z < middle.z ? isBareBefore : isBareBehind); });
}

void PutMist(Spot in, const Vec3f& place, float radius, const Vec3f& color, float size)
{
    constexpr float thickness = 3.4f;

    const Spray       wisps{ .Looks    = Spray::Look::Puff,
                             .Color    = color,
                             .Count    = static_cast<int>(thickness / (size * size)),
                             .Size     = size,
                             .Growth   = 1.7f,
                             .Speed    = 0.05f,
                             .Spread   = 1.2f,
                             .Lifetime = 6,
                             .Opacity  = 0.16f,
                             .Radius   = radius };
    Level&            level  = in.GetLevel();
    const std::string effect = level.MakeName("MIST");
    writer::AddParticles(level.File, effect, { .Emitters = { wisps.Steady(level) } });
    in.Put(effect, place);
}

Shape MakeFleece()
{
    constexpr int curls = 14;

    Shape fleece;
    fleece.Use("PAINT").Tint({ 1, 1, 1 }, 1).Ball({}, { 0.15f, 0.14f, 0.2f });
    for (int i = 0; i < curls; ++i) {
        const float angle = 2.4f * static_cast<float>(i), along = 2 * static_cast<float>(i) / (curls - 1) - 1,
                    out = 0.13f - 0.06f * along * along;
        fleece.Ball({ out * std::cos(angle), out * std::sin(angle), 0.16f * along }, { 0.075f, 0.075f, 0.075f }, 14);
    }
    fleece.Mesh.IsSolid = false;
    return fleece;
}
