/*
 * Raises the barn's shell through the joinery: floor, walls, trusses, lofts and the kiln.
 * RaiseBuilding calls the steps, which share the measures at the top and one list of wall corners.
 * That list has to run with the room on its left, since the walls, the straw drifts and
 * KeepOffWalls take the inner side from its order. The two vectors of a panel are ordered so that
 * their cross product points to where it is seen from.
 */
#include "Levels/Barn/BarnParts.h"

#include "Craft/Noise.h"
#include "Pieces/Ground.h"

namespace barn {
namespace {

constexpr float Thick = 0.3f, Plinth = 1.1f, Bay = 2;
constexpr float Middle = Width / 2;
constexpr Vec3f X{ 1, 0, 0 }, Y{ 0, 1, 0 }, Z{ 0, 0, 1 };

void LayFloor(Joinery& joinery)
{
    // The threshing boards lie 0.004 above the flagstones, for two faces in one plane would
    // flicker.
    constexpr float fine = 0.08f, boardsTop = 0.004f;

    for (float x = 0; x < Length; x += 2 * Bay)
        joinery.Panel(Flagstones, { x, 0, Width }, X * (2 * Bay), Z * -Width, fine);
    joinery.Panel(Flagstones, { DoorX - DoorHalf, 0, 0 }, X * (2 * DoorHalf), Z * -PorchDepth, fine);
    joinery.Obstacle(Flagstones, { -Thick, -Thick, -PorchDepth - Thick }, { Length + Thick, 0, Width + Thick });

    const Vec3f corner = ThreshingFloor - ThreshingHalf + Y * boardsTop, length = X * (2 * ThreshingHalf.x),
                width = Z * (2 * ThreshingHalf.z);
    // Here the width comes first, because Z cross X points up, just as X cross -Z does for the
    // flagstones.
    joinery.Panel(ThreshedBoards, corner, width, length, fine);
    // The long beams reach over the ends of the short ones.
    constexpr float half = 0.04f, sunk = 0.032f;
    // A positive half lengthens the long pair at both ends; the negative one shortens the other
    // pair by as much, so that they don't overlap in the corners. Sunk by 0.032, a beam of
    // half-thickness 0.04 stands 0.008 above the boards.
    for (const auto& [from, way, more] : { std::tuple{ corner, length, X * half },
                                           { corner + width, length, X * half },
                                           { corner, width, Z * -half },
                                           { corner + length, width, Z * -half } })
        joinery.Trim(Oak).Beam(from - more - Y * sunk, from + way + more - Y * sunk, half);
}

/// The room lies to the left of who goes along them.
constexpr Vec3f WallCorners[] = {
    { DoorX - DoorHalf, 0, -PorchDepth }, { DoorX - DoorHalf, 0, 0 },          {}, { 0, 0, Width }, { Length, 0, Width }, { Length, 0, 0 },
    { DoorX + DoorHalf, 0, 0 },           { DoorX + DoorHalf, 0, -PorchDepth }
};

/// Calls for those of the hall, not of the porch.
void ForHallWalls(const std::function<void(const Vec3f& from, const Vec3f& to)>& call)
{
    // With eight corners i runs from 2 to 6, which gives five walls. The first and the last pair
    // are the sides of the porch.
    for (size_t i = 2; i < std::size(WallCorners) - 1; ++i)
        call(WallCorners[i - 1], WallCorners[i]);
}

/// Swept there from the floor, deeper in some places than in others.
void DriftStraw(Joinery& joinery, const Vec3f& from, const Vec3f& to)
{
    constexpr float cell = 0.06f, stalksInAUnit = 90, stalk = 0.09f, width = 0.002f, loose = 0.004f;

    // Y cross way points into the room, and its length makes 1 down equal to ViewsRoom before the
    // patches stretch it.
    const Vec3f way = to - from, out = Y.Cross(way).Normalize() * ViewsRoom;
    const float length = way.GetNorm();
    const auto  at     = [&](float along, float down) {  // its edge is 1 down
        const Vec3f foot = from + way * (along / length);
        // Sinks within 0.2 of both ends, so that the drifts of two walls don't pile up in a
        // corner.
        const float high = Smooth(0, 0.2f, std::min(along, length - along)) * (0.02f + 0.32f * Patches(foot.x, foot.z, 0.6f, 51));
        // Stalks lie up to 1.6 down, past the edge; without the max, pow would get a negative base
        // and give NaN.
        return foot + out * (down * (0.4f + 1.3f * Patches(foot.x, foot.z, 0.3f, 52)))
             + Y * (high * std::pow(std::max(1 - down, 0.0f), 1.3f));
    };
    Shape& drift = joinery.Trim(Straw);
    drift.Sheet(static_cast<int>(length / cell), 5, { length / Straw.Repeat, 0.5f }, [&](float u, float v) { return at(u * length, v); });
    for (int i = 0; i < static_cast<int>(length * stalksInAUnit); ++i) {
        // The wall's start serves as the seed, so that the walls get different straw. A sum of -1
        // or less has no defined cast to uint32_t.
        const auto  roll  = [&](int which) { return Random(i, which, static_cast<uint32_t>(from.x + from.z)); };
        const float along = length * roll(0), down = 1.6f * roll(1), angle = 2 * K_Pi * roll(2);
        // Both ends follow the drift, one 0.004 above it and the other 0.012. Dividing by
        // ViewsRoom turns a length into a share of down, and the max keeps the tip out of the
        // wall.
        const Vec3f end = at(along, down) + Y * loose,
                    tip = at(along + stalk * std::cos(angle), std::max(down + stalk / ViewsRoom * std::sin(angle), 0.0f)) + Y * (3 * loose);
        const Vec3f side = Y.Cross(tip - end).Normalize() * width;
        drift.Quad(end - side, tip - side, tip + side, end + side);
    }
}

/// Rubble below, boards above. The room lies to the left of who goes along it.
void RaiseWall(Joinery& joinery, const Vec3f& from, const Vec3f& to)
{
    const Vec3f way = to - from, out = way.Cross(Y).Normalize() * Thick, far = to + out;
    joinery.Panel(Limewash, from + Y * Plinth, way, Y * -Plinth);
    joinery.Panel(Boards, from + Y * Eaves, way, Y * (Plinth - Eaves));
    for (const float height : { Plinth, Eaves })
        joinery.Trim(Oak).Beam(from + Y * height, to + Y * height, 0.045f);
    // The walls run in four directions, so the corners of the box must be sorted. It goes up to
    // the ridge, and thus stands behind the gables as well.
    joinery.Obstacle(Limewash, { std::min(from.x, far.x), 0, std::min(from.z, far.z) },
                     { std::max(from.x, far.x), Ridge, std::max(from.z, far.z) });
}

void RaiseWalls(Joinery& joinery)
{
    constexpr float left = DoorX - DoorHalf, right = DoorX + DoorHalf;
    for (size_t i = 1; i < std::size(WallCorners); ++i)
        RaiseWall(joinery, WallCorners[i - 1], WallCorners[i]);
    ForHallWalls([&](const Vec3f& from, const Vec3f& to) { DriftStraw(joinery, from, to); });

    // The list of corners leaves the south end of the porch open; this closes it.
    joinery.Obstacle(Limewash, { left, 0, -PorchDepth - Thick }, { right, Ridge, -PorchDepth });
    joinery.Block(Boards, { left, DoorHeight, -PorchDepth }, { right, Eaves, 0 });
    joinery.Trim(Oak).Beam({ left - 0.15f, DoorHeight, 0 }, { right + 0.15f, DoorHeight, 0 }, 0.07f);
    for (const float x : { left, right })
        joinery.Trim(Oak).Beam({ x, 0, 0 }, { x, DoorHeight, 0 }, 0.05f);

    // Around the arch of the way out.
    constexpr float arch = 0.38f, crown = 0.54f, back = WayOut.z - 0.06f, front = WayOut.z - 0.01f;
    // Marks where the blocks of the arch begin, so that the new texture coordinates below leave
    // the walls raised before as they are.
    const size_t    first = joinery.Trim(Limewash).Mesh.Vertices.size();
    joinery.Block(Limewash, { DoorX - arch, crown, back }, { DoorX + arch, DoorHeight, front });
    joinery.Block(Limewash, { left, 0, back }, { DoorX - arch, DoorHeight, front });
    joinery.Block(Limewash, { DoorX + arch, 0, back }, { right, DoorHeight, front });
    // Two steps narrow the opening: it is 0.38 to each side up to 0.44, then 0.3 up to 0.49, then
    // 0.255 up to the crown at 0.54.
    for (const auto& [half, from, to] : { Vec3f{ 0.3f, 0.44f, 0.49f }, { 0.255f, 0.49f, crown } }) {  // behind its bend
        joinery.Block(Limewash, { DoorX - arch, from, back }, { DoorX - half, to, front });
        joinery.Block(Limewash, { DoorX + half, from, back }, { DoorX + arch, to, front });
    }
    for (writer::MeshVertex& vertex : std::span(joinery.Trim(Limewash).Mesh.Vertices).subspan(first))  // one wall, without seams
        vertex.Uv = { -vertex.Position.x / Limewash.Repeat, -vertex.Position.y / Limewash.Repeat };

    for (const auto& [x, side] : { Vec2f{ 0, 1 }, { Length, -1 } }) {  // gables
        const Vec3f apex{ x, Ridge, Middle };
        // The apex counts twice, which makes a triangle of the quad; side swaps the lower corners,
        // so that both gables face the room.
        joinery.Trim(Boards).Quad({ x, Eaves, Middle + side * Middle }, { x, Eaves, Middle - side * Middle }, apex, apex);
    }
}

void RaiseTruss(Joinery& joinery, float x)
{
    constexpr float post = 0.07f, brace = 0.7f;

    const Vec3f apex{ x, Ridge - post, Middle };
    joinery.Trim(Oak).Beam({ x, Eaves, 0 }, { x, Eaves, Width }, post).Beam({ x, Eaves, Middle }, apex, post);
    for (const auto& [z, inwards] : { Vec2f{ 0, 1 }, { Width, -1 } }) {
        joinery.Block(Oak, { x - post, 0, z - post }, { x + post, Eaves, z + post });
        // The strut meets the rafter at its middle: the rafter climbs from Eaves - post to Ridge -
        // post, and half way that is (Eaves + Ridge) / 2 - post.
        joinery.Trim(Oak)
            .Beam({ x, Eaves - post, z }, apex, post)
            .Beam({ x, Eaves - brace, z }, { x, Eaves, z + inwards * brace }, 0.7f * post)
            .Beam({ x, Eaves, Middle }, { x, (Eaves + Ridge) / 2 - post, z + inwards * Middle / 2 }, 0.7f * post);
    }
}

void RaiseRoof(Joinery& joinery)
{
    constexpr float rise = Ridge - Eaves, coarse = 0.5f;

    joinery.Panel(Straw, { 0, Ridge, Middle }, X * Length, { 0, -rise, Middle }, coarse);
    joinery.Panel(Straw, { Length, Ridge, Middle }, X * -Length, { 0, -rise, -Middle }, coarse);
    joinery.Hull(Oak).Box({ 0, Ridge, 0 }, { Length, Ridge + Thick, Width });
    for (float x = 0; x <= Length; x += Bay)
        RaiseTruss(joinery, x);
    for (float z = 1; z < Width; ++z) {  // purlins
        // Follows the slope and stays 0.04, its half-thickness, below it: half way down the roof
        // that is Ridge - rise / 2 - 0.04.
        const float height = Ridge - rise * std::abs(z - Middle) / Middle - 0.04f;
        joinery.Trim(Oak).Beam({ 0, height, z }, { Length, height, z }, 0.04f);
    }
}

constexpr float EdgeWidth = 0.06f;

/// A pale beam along the edge to the right of who goes there, and its shade on the boards: from above he sees where they end.
void EdgeLoft(Joinery& joinery, const Vec3f& from, const Vec3f& to)
{
    constexpr float height = 0.075f, over = 0.008f, lip = 0.009f, shade = 0.02f, clear = 0.002f;

    // Points onto the loft, provided that the edge is passed with the boards on its right, as
    // RaiseLoft does for all three sides.
    const Vec3f way = to - from, inwards = way.Cross(Y).Normalize();
    // The beam juts out 0.008 over the edge, and the shade floats 0.002 above the boards, so that
    // they don't share a plane.
    const Vec3f outside = from - inwards * over, behind = from + inwards * EdgeWidth + Y * clear;
    joinery.Panel(Ash, outside + Y * lip, inwards * (EdgeWidth + over), way);
    joinery.Panel(Ash, outside - Y * height, Y * (height + lip), way);
    joinery.Trim(Oak).Tint({}, 0.75f).Quad(behind, behind + inwards * shade, behind + inwards * shade + way, behind + way);
}

/// From its front edge to the north wall, on posts at these places along that edge.
void RaiseLoft(Joinery& joinery, float west, float east, float front, std::initializer_list<float> posts)
{
    // The line of the joists: their tops, 0.035 higher, touch the underside of the deck.
    constexpr float deck = 0.05f, joist = 0.035f, post = 0.06f, under = LoftHeight - deck - joist;

    joinery.Block(Boards, { west, LoftHeight - deck, front }, { east, LoftHeight, Width });
    joinery.Trim(Oak).Beam({ west, under - joist, front + post }, { east, under - joist, front + post }, 1.4f * joist);
    // Ten steps lead to east - 2 * joist, so the eleventh joist stays a little inside the edge.
    for (float x = west + joist; x < east; x += (east - west - 3 * joist) / 10)
        joinery.Trim(Oak).Beam({ x, under, front - joist }, { x, under, Width }, joist);
    EdgeLoft(joinery, { west, LoftHeight, front }, { east, LoftHeight, front });
    const Vec3f corner{ 0, LoftHeight, front + EdgeWidth }, wall{ 0, LoftHeight, Width };
    // A side gets an edge where the loft stops short of the wall. It starts EdgeWidth behind the
    // front, where the front beam ends.
    if (west > 0)
        EdgeLoft(joinery, wall + X * west, corner + X * west);
    if (east < Length)
        EdgeLoft(joinery, corner + X * east, wall + X * east);
    for (const float x : posts)
        joinery.Apart([&] {  // the eye needn't go round it
            joinery.Block(Oak, { x - post, 0, front }, { x + post, under, front + 2 * post });
            // A brace that would reach past the loft is left out: the post 0.1 from an open side
            // gets just the one that points away from it.
            for (const float side : { -0.3f, 0.3f })
                if (x + side > west && x + side < east)
                    joinery.Trim(Oak).Beam({ x, under - 0.35f, front + post }, { x + side, under - joist, front + post }, 0.025f);
        });
}

/// Shoulders of brick where it narrows, courses that stand out, and onions in its warmth.
void DressChimney(Joinery& joinery, float foot)
{
    constexpr Stuff onion{ "PAINT", 1 };
    constexpr float half = 0.35f, front = Kiln.z, thick = 0.05f;

    const auto around = [&](const Stuff& stuff, float from, float to, float proud) {
        joinery.Trim(stuff).Box({ Kiln.x - half - proud, from, front - proud }, { Kiln.x + half + proud, to, Width });
    };
    around(Brick, foot, foot + 0.2f, 0.16f);
    around(Brick, foot + 0.2f, foot + 0.36f, 0.08f);
    for (const float height : { foot + 0.36f, 2.05f, 2.5f })
        around(Brick, height, height + thick, 0.04f);

    constexpr Vec3f string{ Kiln.x - 0.17f, 1.98f, front - 0.02f };
    joinery.Trim(Iron).Beam(string, string - Y * 0.5f, 0.004f);
    for (int i = 0; i < 9; ++i) {
        const float down = 0.06f + 0.05f * static_cast<float>(i), side = i % 2 ? 0.022f : -0.022f;
        joinery.Trim(onion)
            .Tint(i % 3 ? Vec3f{ 0.78f, 0.42f, 0.16f } : Vec3f{ 0.62f, 0.2f, 0.25f }, 1)
            .Ball(string + Vec3f{ side, -down, -0.02f }, { 0.034f, 0.031f, 0.034f }, 8);
    }
}

/// Its mouth opens to the south.
void RaiseKiln(Joinery& joinery)
{
    constexpr float half = 0.75f, mouth = 0.28f, lintel = 0.5f, top = 0.85f, front = Kiln.z - 0.3f;

    joinery.Block(Brick, { Kiln.x - half, 0, front }, { Kiln.x - mouth, lintel, Width });
    joinery.Block(Brick, { Kiln.x + mouth, 0, front }, { Kiln.x + half, lintel, Width });
    joinery.Block(Brick, { Kiln.x - mouth, 0, Kiln.z + 0.1f }, { Kiln.x + mouth, lintel, Width });
    joinery.Block(Brick, { Kiln.x - half, lintel, front }, { Kiln.x + half, top, Width });
    // Reaches 0.35 to each side and starts at Kiln.z, the same measures as half and front in
    // DressChimney: they have to change together, or the courses come off the flue.
    joinery.Block(Limewash, { Kiln.x - 0.35f, top, Kiln.z }, { Kiln.x + 0.35f, Eaves + 0.3f, Width });
    DressChimney(joinery, top);
    joinery.Trim(Iron).Tint({}, 0.6f).Box({ Kiln.x - mouth - 0.06f, lintel - 0.02f, front - 0.02f },
                                          { Kiln.x + mouth + 0.06f, lintel + 0.05f, front });
    joinery.Trim(Limewash).Box({ Kiln.x - half - 0.04f, top - 0.05f, front - 0.04f }, { Kiln.x + half + 0.04f, top + 0.003f, Width });
}

}  // namespace

void RaiseBuilding(Joinery& joinery)
{
    LayFloor(joinery);
    RaiseWalls(joinery);
    RaiseRoof(joinery);
    RaiseLoft(joinery, 0, WestLoft.x, WestLoft.y, { 1.2f, WestLoft.x - 0.1f });
    RaiseLoft(joinery, EastLoft.x, Length, EastLoft.y, { EastLoft.x + 0.1f, 8.7f, 10.3f });
    joinery.Block(Ash, PlankEnd - Vec3f{ PlankHalf, 0.035f, 0 }, PlankEnd + Vec3f{ PlankHalf, 0.012f, 0.9f });
    RaiseKiln(joinery);
}

void KeepOffWalls(Level& level)
{
    constexpr float belowLofts = LoftHeight - 0.1f;
    // The ends change places: KeepOffWall is given the walls with the room on their right.
    ForHallWalls([&](const Vec3f& from, const Vec3f& to) { KeepOffWall(level, to, from, belowLofts); });
}

}  // namespace barn
