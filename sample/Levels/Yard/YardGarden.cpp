// What makes the yard somebody's home: borders, beds, hives and washing.

#include "Levels/Yard/YardParts.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"
#include "Levels/Yard/YardThings.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/Rocks.h"
#include "Pieces/Struck.h"

namespace {

constexpr Vec3f Rose{ 0.92f, 0.3f, 0.42f }, Cream{ 0.95f, 0.92f, 0.8f }, Wheat{ 0.85f, 0.68f, 0.3f };
constexpr Vec3f Blossoms[] = { Rose, { 0.5f, 0.38f, 0.9f }, Cream, { 0.9f, 0.5f, 0.75f }, { 0.3f, 0.5f, 0.95f } };

// ---- Along the walls -------------------------------------------------------------------------------------------------

struct Border {
    // World x and z, the latter held in y. Their order counts: the side to plant on is derived
    // from the direction.
    Vec2f              From, To;
    std::vector<Vec3f> Nooks{};              ///< x, z and radius of bushes that fill the corners: no room for the view there
    // Compared exactly with WallHeight and TerraceHeight, so it also chooses what is built: ivy
    // only for the one, a slope before the bed only for the other.
    float              Height = WallHeight;  ///< of what is behind it
};

/// Stones on end, and a fence as high as his chest behind them.
void AddEdging(Shape& bed, const Vec3f& from, const Vec3f& to, const Vec3f& inwards)
{
    constexpr float apart = 0.055f;

    const Vec3f way = to - from;
    const auto  at  = [&](float along, float within) {
        const Vec3f place = from + way * along + inwards * within;
        return OnGround(place.x, place.z);
    };
    // Whole stones only: an edge of 0.35 gives 6, spread evenly over its length. An edge shorter
    // than 0.055 gives none, and the division by stones isn't reached.
    const float stones = std::floor(way.GetNorm() / apart);
    for (float stone = 0; stone < stones; ++stone) {
        // The seed comes from the edge's start and the stone's number, so an edge gets the same
        // seeds at every build. abs keeps the sum from going negative, which must not be converted
        // to an unsigned number.
        const auto  seed = static_cast<uint32_t>(stone + 31 * std::abs(from.x) + 7 * std::abs(from.z));
        Dice        dice(seed);
        const Vec3f half{ dice.Roll(0.022f, 0.03f), dice.Roll(0.028f, 0.04f), dice.Roll(0.022f, 0.03f) };
        AddRock(bed, at((stone + dice.Roll(0.4f, 0.6f)) / stones, dice.Roll(0, 0.012f)), half, dice.Roll(0.3f, 0.8f), seed, 0.4f);
    }
    constexpr float palesApart = 0.05f, halfPale = 0.014f, thin = 0.004f, behindStones = 0.03f;
    const float     pales = std::floor(way.GetNorm() / palesApart), rail = 0.09f;
    bed.Use("PLANKS", 0.3f).Tint(Cream, 0.7f);
    for (float pale = 0; pale < pales; ++pale) {
        // The tops form a wave that repeats after eight pales, between 0.142 and 0.118.
        const float height = 0.13f + 0.012f * std::cos(pale * K_Pi / 4);
        bed.At(at((pale + 0.5f) / pales, behindStones), HeadingOf(-inwards)).Box({ -halfPale, 0, -thin }, { halfPale, height, thin });
    }
    // The rail's ends are already given where they belong, so the last pale's place and turn have
    // to be dropped first.
    bed.At({});
    // Pieces of at most 0.5, so the rail bends with the ground: an edge of 1.2 gets three of 0.4.
    const float rails = std::ceil(way.GetNorm() / 0.5f);
    for (float part = 0; part < rails; ++part)
        bed.Beam(at(part / rails, behindStones + thin) + K_UpAxis * rail, at((part + 1) / rails, behindStones + thin) + K_UpAxis * rail,
                 2 * thin);
}

/// One sees that nobody gets in there.
void EdgeBorder(Level& yard, const Vec3f& from, const Vec3f& to, const Vec3f& out)
{
    constexpr float soil = 0.006f;

    const Vec3f way = to - from, along = Vec3f(way).Normalize(), room = out * ViewsRoom;
    Shape       bed;
    // u runs from the end back to the start while v runs away from the wall. Turning just one of
    // them round would turn the sheet's face to the other side.
    bed.Use("MUD", 0.7f).Sheet(static_cast<int>(std::ceil(way.GetNorm() / 0.3f)), 1, { way.GetNorm(), 0.3f }, [&](float u, float v) {
        const Vec3f place = to - way * u + room * v;
        return OnGround(place.x, place.z) + K_UpAxis * soil;
    });
    // The front and both ends get stones and fence; the fourth side is the wall. The last argument
    // says on which side of the line the soil lies.
    AddEdging(bed, from + room, to + room, -out);
    AddEdging(bed, from, from + room, along);
    AddEdging(bed, to + room, to, -along);
    BuildInPlace(yard, Unsolid(bed));
}

/// Who jumps down from a terrace would stand behind the fence of the bed below it: he slides over that, and so does the eye.
void SlopeOffTerrace(Level& yard, const Vec3f& from, const Vec3f& to, const Vec3f& out)
{
    constexpr float aboveRim = 0.02f;  // so steep that nobody stands on it; who comes from behind it doesn't meet it

    const Vec3f way = to - from, toe = out * ViewsRoom, top = K_UpAxis * (TerraceHeight + aboveRim);
    yard.Build(Shape().Use(OfferUnseen(yard, true)).Quad(toe, way + toe, way + top, top), from);
}

/// Ivy, bushes and tall flowers by turns. The wall lies to the left of who goes along it.
void PlantBorder(Level& yard, const Border& bed, Dice& dice)
{
    constexpr float apart = 0.62f, shortOfHim = 0.14f;  // the second: in a bush the eye wouldn't find him

    const auto& [from, to, nooks, height] = bed;
    // For a wall from x = -1.3 to -0.95 along is +x and out is +z, into the yard. With the ends
    // swapped, out would point into the wall.
    const Vec3f way{ to.x - from.x, 0, to.y - from.y }, along = Vec3f(way).Normalize(), out = along.Cross(K_UpAxis);
    // 0.95 of wall gives round(1.53) = 2 clumps, 0.35 gives 1. The lower limit keeps a very short
    // bed from staying empty.
    const float clumps = std::max(std::round(way.GetNorm() / apart), 1.0f);
    Shape       border, spires;  // apart: bushes give way before the eye, unless there is more paint in them than leaves
    for (float clump = 0; clump < clumps; ++clump) {
        // One roll settles much of the clump's look: 12, for example, gives Blossoms[2], ivy on a
        // full wall because 3 divides it, and 40 blossoms if it is a bush, because it is even.
        const auto  seed = static_cast<uint32_t>(dice.Roll(0, 1000));
        const Vec3f wall = Vec3f{ from.x, 0, from.y } + way * ((clump + 0.5f) / clumps), color = Blossoms[seed % std::size(Blossoms)];
        const auto  at = [&](float beside, float before) {
            const Vec3f place = wall + along * beside + out * before;
            return OnGround(place.x, place.z);
        };
        if (seed % 3 == 0 && height == WallHeight)
            Attach(border, MakeIvy(0.95f, WallHeight + 0.1f, seed), at(0, 0), TurnedTo(HeadingOf(-out)));
        if (static_cast<int>(clump) % 2 == 0) {
            Shape bush = MakeBush(dice.Roll(0.15f, 0.22f), seed);
            // Only the spheres are limited to 0.14; the leaves keep their rolled size of up to
            // 0.22.
            for (writer::Mesh::Sphere& ball : bush.Mesh.Spheres) {
                ball.Place.w = std::min(ball.Place.w, shortOfHim);
                if (height != WallHeight)
                    ball.Flags &= ~SurfaceFlag::Solid;  // the fence before it stops him, and he slides along that
            }
            Attach(border, InBloom(bush, color, seed % 2 == 0 ? 40 : 0), at(0, 0.08f));
            continue;
        }
        // stand is no point: x is the offset along the wall, y the spire's height and z the
        // distance from the wall.
        for (uint32_t spire = 0; spire < 5; ++spire) {
            const Vec3f stand{ dice.Roll(-0.26f, 0.26f), dice.Roll(0.2f, 0.34f), dice.Roll(0.03f, 0.11f) };
            Attach(spires, MakeSpire(color, stand.y, seed + spire), at(stand.x, stand.z));
        }
    }
    // The seed indexes Blossoms without wrapping, so a border may have at most five nooks.
    for (uint32_t seed = 0; const auto& [x, z, radius] : nooks) {
        Attach(border, InBloom(MakeBush(radius, seed), Blossoms[seed], seed % 2 == 0 ? 40 : 0), OnGround(x, z));
        ++seed;
    }
    BuildInPlace(yard, Unsolid(border));
    BuildInPlace(yard, Unsolid(spires));
    EdgeBorder(yard, { from.x, 0, from.y }, { to.x, 0, to.y }, out);
    KeepOffWall(yard, { from.x, 0, from.y }, { to.x, 0, to.y }, height);
    if (height == TerraceHeight)
        SlopeOffTerrace(yard, { from.x, 0, from.y }, { to.x, 0, to.y }, out);
}

/// A corner of the yard is a bed, behind a fence that rounds it: whoever looked there for a secret would leave the eye no room. The fence
/// leads from wall to wall, with the corner to its left.
struct CornerBed {
    Vec2f              Corner;
    std::vector<Vec2f> Fence;
    std::vector<Vec3f> Bushes;  ///< x, z and radius
};

void PlantCorner(Level& yard, const CornerBed& corner)
{
    constexpr float soil = 0.02f;  // over the lawn's uneven mesh

    Shape       bed, plants;
    const Vec3f middle{ corner.Corner.x, 0, corner.Corner.y };
    // Four points give three stretches, each with its own wedge of soil; a fence of fewer than two
    // points gives nothing.
    for (size_t i = 1; i < corner.Fence.size(); ++i) {
        const Vec3f from{ corner.Fence[i - 1].x, 0, corner.Fence[i - 1].y }, to{ corner.Fence[i].x, 0, corner.Fence[i].y };
        const Vec3f out = Vec3f(to - from).Normalize().Cross(K_UpAxis);
        // At v = 0 the whole row falls on the corner, at v = 1 it lies on the fence, so the sheet
        // is a fan. Every vertex is put on the ground by itself, and the fan follows the lawn.
        bed.Use("MUD", 0.7f).Sheet(4, 4, { 1, 1 }, [&](float u, float v) {
            const Vec3f place = Vec3f::Lerp(middle, Vec3f::Lerp(to, from, u), v);
            return OnGround(place.x, place.z) + K_UpAxis * soil;
        });
        AddEdging(bed, from, to, -out);
        PutFender(yard, { from, to }, WallHeight);
        // This surface stands upright: the first share climbs from the fence's foot to WallHeight,
        // the second runs along the fence.
        PutBodyFloor(yard, 1, 1, [&](float up, float along) { return Vec3f::Lerp(from, to, along) + K_UpAxis * (WallHeight * up); });
    }
    for (uint32_t seed = 2; const auto& [x, z, radius] : corner.Bushes) {
        Shape bush = MakeBush(radius, seed);
        bush.Mesh.Spheres.clear();  // between them, whoever leaps over the fence would be caught
        Attach(plants, InBloom(bush, Blossoms[seed % std::size(Blossoms)], 40), OnGround(x, z));
        ++seed;
    }
    BuildInPlace(yard, Unsolid(bed));
    BuildInPlace(yard, Unsolid(plants));
}

void PlantBorders(Level& yard)
{
    // A border that ends at bed has its front edge at toe, just where a corner's fence begins.
    // These two values tie the tables together: an end moved in one has to be moved in the other.
    constexpr float bed = HalfYard - 1.15f, toe = HalfYard - ViewsRoom;  // where the corners' begin
    constexpr float wall = HalfYard, terrace = StepsEdge, left = HouseLeft - TerraceBeside, right = HouseRight + TerraceBeside;

    // clang-format off
    const Border borders[] = {
        { { -1.3f, -wall }, { -0.95f, -wall } }, { { 3.2f, -wall }, { bed, -wall } }, { { 0.95f, -wall }, { 1.9f, -wall } },
        { { wall, -bed }, { wall, -3.1f } },     { { wall, -1.7f }, { wall, bed }, { { 4.63f, 1.63f, 0.17f } } },  // behind the hens' sign
        { { -1.4f, wall }, { -bed, wall }, { { -1.52f, 4.8f, 0.25f } } },
        { { -wall, bed }, { -wall, -0.9f } },
        { { -wall, -2.3f }, { -wall, -bed }, { { -3.45f, -4.92f, 0.16f }, { -2.67f, -4.92f, 0.15f } } },
        { { right, terrace }, { StepsWidth.y, terrace }, {}, TerraceHeight },
        { { left, 3.2f }, { left, wall }, {}, TerraceHeight },
        { { right, wall }, { right, terrace }, {}, TerraceHeight },
        { { wall, -2.1f }, { wall, -1.7f } },  // behind the sign by the lane
    };
    const CornerBed corners[] = {
        { { wall, -wall }, { { bed, -toe }, { 4.34f, -4.66f }, { 4.66f, -4.34f }, { toe, -bed } },
          { { 4.7f, -4.7f, 0.26f }, { 4.25f, -4.87f, 0.14f }, { 4.87f, -4.25f, 0.14f } } },
        { { wall, wall }, { { toe, bed }, { 4.66f, 4.34f }, { 4.36f, 4.5f }, { 3.9f, 4.3f } },  // up to the house
          { { 4.7f, 4.72f, 0.24f }, { 4.15f, 4.78f, 0.2f } } },
        { { -wall, wall }, { { -bed, toe }, { -4.34f, 4.66f }, { -4.66f, 4.34f }, { -toe, bed } },
          { { -4.72f, 4.72f, 0.24f }, { -4.25f, 4.87f, 0.14f }, { -4.87f, 4.25f, 0.14f } } },
        { { -wall, -wall }, { { -toe, -bed }, { -4.6f, -4.05f }, { -4.2f, -4.13f } },  // up to the block that he climbs, and to its hedge
          { { -4.85f, -4.12f, 0.13f } } },
    };
    // clang-format on
    Dice dice;
    // The borders draw from the same dice one after the other, so a border added or removed
    // changes the plants of those that follow.
    for (const Border& border : borders)
        PlantBorder(yard, border, dice);
    for (const CornerBed& corner : corners)
        PlantCorner(yard, corner);
}

/// Roses by the door and on the gable, and a box of geraniums under each window.
void DressHouse(Level& yard)
{
    constexpr Vec3f geranium{ 0.9f, 0.15f, 0.12f };

    Shape plants;
    Attach(plants, InBloom(MakeIvy(0.85f, 1.45f, 3), Rose, 70), { -0.8f, TerraceHeight, HouseFront - 0.03f });
    Attach(plants, InBloom(MakeIvy(1.5f, 1.7f, 5), Cream, 80), { HouseLeft - 0.03f, TerraceHeight, 4.1f }, TurnedTo(QuarterTurn));
    Attach(plants, MakeIvy(1.5f, 1.9f, 8), { HouseRight + 0.03f, TerraceHeight, 4 }, TurnedTo(-QuarterTurn));
    for (const float x : { HouseLeft - TerraceBeside / 2, HouseRight + TerraceBeside / 2 })
        Attach(plants, InBloom(MakeBush(0.1f, 2), Cream, 16), { x, TerraceHeight, HouseFront + 0.05f });
    Shape trim;  // of one piece: a low foot alone would fade whenever the eye passes it
    for (const float window : HouseWindows) {
        const Vec3f box{ window, WindowSill - 0.1f, HouseFront - 0.07f };
        trim.Use("PLANKS", 0.4f).Box(box - Vec3f{ 0.28f, 0, 0.06f }, box + Vec3f{ 0.28f, 0.08f, 0.06f });
        // The four stand at -0.21, -0.07, 0.07 and 0.21 from the window's middle, within a box
        // that reaches 0.28 to each side.
        for (uint32_t i = 0; i < 4; ++i)
            Attach(plants, InBloom(MakeBush(0.07f, i), geranium, 12), box + Vec3f{ 0.14f * static_cast<float>(i) - 0.21f, 0.07f, 0 });
    }
    // A tub fills the space behind the sign by the door: nobody is caught there.
    const Vec3f     tub{ HouseDoor.x - 0.75f, TerraceHeight, HouseFront };
    constexpr float height = 0.2f, depth = 0.32f, half = 0.1f;
    const Vec3f     corners[]{ tub - Vec3f{ half, 0, depth }, tub + Vec3f{ half, height, 0 } };
    Shape           flowers = Shape().Use("PLANKS", 0.4f).Box(corners[0], corners[1]);  // they give way before the eye together
    for (const float x : { -0.05f, 0.05f })
        Attach(flowers, InBloom(MakeBush(0.08f, 3), geranium, 14), tub + Vec3f{ x, height - 0.02f, -depth / 2 });
    // Assigned after the bushes are attached, so the tub's one box is all that remains, whatever
    // boxes came with them.
    flowers.Mesh.Boxes = { { { corners[0], corners[1] } } };
    BuildInPlace(yard, Unsolid(flowers));
    BuildInPlace(yard, Unsolid(plants));
    for (const Vec2f& part : HousePlinths) {
        const Vec3f from{ part.y, TerraceHeight, HouseFront }, to{ part.x, TerraceHeight, HouseFront };
        Attach(trim, MakeWallFoot(Shape().Use("STONE", 0.45f).Tint({ 0.8f, 0.66f, 0.45f }, 0.2f), { from, to }), {});
        KeepOffWall(yard, from, to, 1);
    }
    // Built only now, since the plinths join the same piece as the window boxes.
    BuildInPlace(yard, Unsolid(trim));

    // The terrace's rim beside the house is the ivy's: whoever ran on there would be stuck between it and the wall.
    constexpr float unclimbable = 2, left = HouseLeft - TerraceBeside, right = HouseRight + TerraceBeside;
    // Both chains keep the house on their left: the first leaves its front corner and goes round
    // outwards, the second comes back and ends at the other front corner. The middle point is the
    // terrace's outer corner, which the railing passes diagonally.
    constexpr Vec3f around[][3] = { { { HouseLeft, 0, HouseFront }, { left, 0, HouseFront }, { left, 0, HalfYard } },
                                    { { right, 0, HalfYard }, { right, 0, HouseFront }, { HouseRight, 0, HouseFront } } };
    for (const auto& [from, corner, to] : around) {
        KeepOffWall(yard, from, corner, unclimbable);
        KeepOffWall(yard, corner, to, unclimbable);
        // Whoever runs along the terrace slides round the bed behind it.
        PutRailing(yard, { corner - K_ForwardAxis * ViewsRoom, corner + Vec3f{ corner.x < 0 ? -ViewsRoom : ViewsRoom, 0, 0 } },
                   unclimbable);
    }
}

// ---- The kitchen garden ----------------------------------------------------------------------------------------------

/// Rows of cabbages and pumpkins on ridges of soil, which keeps the prints of feet.
Shape MakeVegetableBed()
{
    constexpr float halfLength = 0.52f, halfWidth = 0.4f;

    // Offsets from the bed's middle become world places here, so the finished shape is built in
    // place and not at a position.
    const auto on     = [](float x, float z, float height) { return OnGround(VegetableBed.x + x, VegetableBed.y + z) + K_UpAxis * height; };
    // Crests of 0.046 lie at z = -0.25, 0 and 0.25, furrows of 0.006 halfway between. The rows of
    // plants use the same three values and must move with them.
    const auto ridges = [](float z) { return 0.026f - 0.02f * std::cos(8 * K_Pi * (z - 0.125f)); };
    Shape      bed;
    // 36 rows over a width of 0.8 leave about eleven for each ridge; with far fewer the wave would
    // be lost.
    bed.Use("MUD").Tint({ 0.42f, 0.3f, 0.2f }, 0.35f).Sheet(20, 36, { 3, 3 }, [&](float u, float v) {
        const float x = 1 - 2 * u, z = 2 * v - 1, ragged = 1 + 0.05f * std::sin(9 * x + 2) * std::cos(7 * z);
        // Rises from 0 at the edge to 1 at 0.12 inside it, so the edge ends 0.004 below the ground
        // and leaves no gap.
        const float rim = Smooth(0, 0.12f, std::min({ u, v, 1 - u, 1 - v }));
        // The roots draw in the corners: at z = 1 the length shrinks to about 0.91 of itself.
        const Vec2f place{ halfLength * x * std::sqrt(1 - 0.18f * z * z) * ragged, halfWidth * z * std::sqrt(1 - 0.18f * x * x) * ragged };
        return on(place.x, place.y, rim * ridges(place.y) - 0.004f);
    });
    Dice dice(5);
    for (int clod = 0; clod < 90; ++clod) {
        const float x = dice.Roll(-0.47f, 0.47f), z = dice.Roll(-0.36f, 0.36f), size = dice.Roll(0.006f, 0.014f);
        bed.At(on(x, z, 0.9f * ridges(z)), dice.Roll(0, 6)).Ball({}, { size, 0.7f * size, 0.8f * size }, 5);
    }
    for (const float x : { -0.36f, -0.12f, 0.12f, 0.36f }) {
        // Two of the three crests; the one at 0.25 is left to the pumpkins. The turn of 9 * x + z
        // differs from plant to plant, so the rows don't look stamped.
        for (const float z : { -0.25f, 0.0f }) {
            bed.At(on(x, z, 0.04f), 9 * x + z).Use("TUFT").Tint({ 0.4f, 0.62f, 0.5f }, 0.4f);
            AddTuft(bed, 0.16f, 0.09f);
            bed.Use("SPRIGS").Tint({}, 0);
            AddTuft(bed, 0.15f, 0.11f);
        }
    }
    // The pumpkins' vine.
    constexpr float row = 0.25f;
    bed.At({}).Use("PAINT").Tint({ 0.28f, 0.45f, 0.14f }, 1);
    const auto vine = [&](float x) { return on(x, row + 0.05f * std::sin(11 * x), 0.052f); };
    // Both ends come from vine, and each piece ends where the next begins, so the stalk has no
    // breaks.
    for (float x = -0.42f; x < 0.42f; x += 0.06f)
        bed.Beam(vine(x), vine(x + 0.06f), 0.004f);
    // Leaves beside the pumpkins, which PlantGarden sets at -0.33, 0.02 and 0.34.
    for (const float x : { -0.22f, -0.12f, 0.13f, 0.23f, 0.44f }) {
        bed.At(vine(x), 20 * x).Use("SPRIGS").Tint({}, 0);
        AddTuft(bed, 0.1f, 0.07f);
    }
    return bed.At({});
}

Shape MakePumpkin(float radius)
{
    Shape pumpkin;
    pumpkin.Use("PAINT")
        .Tint({ 0.3f, 0.35f, 0.12f }, 1)
        .Cylinder(0.2f * radius, 0.08f * radius, 1.75f * radius, 6)
        .Tint({ 0.9f, 0.45f, 0.1f }, 1);
    // The ribs' centres lie 0.45 of the radius out and reach 0.55 further, which makes the fruit
    // as wide as radius says.
    for (float rib = 0; rib < 7; ++rib)
        pumpkin.Ball(Around(2 * K_Pi * rib / 7, 0.45f * radius, 0.7f * radius), Vec3f{ 0.55f, 0.75f, 0.55f } * radius, 8);
    // The round mesh itself isn't solid; one box stands in for it. For a radius of 0.08 it reaches
    // 0.068 to each side and 0.112 up.
    pumpkin.Mesh.IsSolid = false;
    pumpkin.Mesh.Boxes   = { { { { -0.85f * radius, 0, -0.85f * radius }, { 0.85f * radius, 1.4f * radius, 0.85f * radius } },
                               SurfaceFlag::Solid } };
    return pumpkin;
}

/// It looks along z.
Shape MakeScarecrow()
{
    // Heights above the ground that the other parts hang on. The coat runs from 0.3 to 0.61, just
    // over the shoulders, and so covers where the arms begin.
    constexpr float shoulders = 0.58f, head = 0.69f;

    Shape crow;
    crow.Use("TIMBER", 0.3f).Beam({}, { 0, head, 0 }, 0.012f);
    crow.Use("PLASTER", 0.2f).Tint({ 0.2f, 0.35f, 0.6f }, 0.8f).At({ 0, 0.3f, 0 }).Cylinder(0.11f, 0.06f, shoulders - 0.27f, 7).At({});
    for (const float side : { -1.0f, 1.0f }) {
        crow.Tint({ 0.2f, 0.35f, 0.6f }, 0.8f).Beam({ 0, shoulders, 0 }, { side * 0.24f, shoulders - 0.02f, 0 }, 0.028f).Tint(Wheat, 0.8f);
        for (const float spread : { -0.04f, -0.01f, 0.025f })
            crow.Beam({ side * 0.23f, shoulders - 0.02f, 0 }, { side * 0.31f, shoulders - 0.03f + spread, spread }, 0.005f);
    }
    crow.Tint(Wheat, 0.3f).Ball({ 0, head, 0 }, { 0.065f, 0.075f, 0.065f });
    crow.Use("PAINT").Tint({ 0.16f, 0.12f, 0.1f }, 1);
    for (const float side : { -1.0f, 1.0f })
        crow.Ball({ side * 0.024f, head + 0.01f, 0.058f }, { 0.009f, 0.009f, 0.006f }, 6);
    crow.At({ 0, head + 0.045f, 0 }).Cylinder(0.13f, 0.06f, 0.02f).Cylinder(0.06f, 0.045f, 0.09f).At({});
    crow.Tint({ 0.75f, 0.15f, 0.1f }, 1).Ball({ 0, shoulders + 0.035f, 0 }, { 0.062f, 0.022f, 0.062f });
    constexpr float pole = 0.02f, brim = 0.1f, top = head + 0.155f;
    // A thin box for the pole up to the head and a wider one for head and hat; arms and coat get
    // none.
    crow.Mesh.Boxes = { { { { -pole, 0, -pole }, { pole, head, pole } } }, { { { -brim, head, -brim }, { brim, top, brim } } } };
    return crow;
}

/// Of coiled straw. Its hole looks along z.
Shape MakeHive()
{
    constexpr int   coils = 7;
    constexpr float coil  = 0.03f;

    Shape hive;
    hive.Use("PLASTER", 0.1f).Tint(Wheat, 0.75f);
    // ring is a float, so ring / coils isn't cut to 0. The radius goes from 0.115 in the first
    // coil to about 0.066 in the last; as ring stays below coils, the root doesn't meet a negative
    // number.
    for (float ring = 0; ring < coils; ++ring) {
        const float radius = 0.115f * std::sqrt(1 - std::pow(ring / coils, 2.6f));
        // Half a height of 0.027 at a spacing of 0.03 makes neighbouring coils overlap, with a
        // groove between them.
        hive.Ball({ 0, coil * (ring + 0.5f), 0 }, { radius, 0.9f * coil, radius }, 16);
    }
    return hive.Use("PAINT").Tint({ 0.08f, 0.05f, 0.03f }, 1).Ball({ 0, 0.012f, 0.105f }, { 0.025f, 0.022f, 0.015f }, 8);
}

void PutHives(Level& yard)
{
    const Vec3f place = OnGround(Hives.x, Hives.y);
    Shape       bench;
    bench.Use("PLANKS", 0.5f).Block({ -HivesBenchHalf, HiveBench - 0.03f, -0.14f }, { HivesBenchHalf, HiveBench, 0.17f });
    // The stones reach 0.1 below the bench's origin, so uneven ground shows no gap under them.
    for (const float x : { -0.38f, 0.38f })
        bench.Use("STONE", 0.4f).Block({ x - 0.05f, -0.1f, -0.11f }, { x + 0.05f, HiveBench - 0.03f, 0.13f });
    bench.Mesh.Boxes.push_back({ { { -0.65f, 0, -0.3f }, { 0.65f, 0.42f, 0.2f } }, SurfaceFlag::StopsCamera });  // between two hives
    BuildWithShadow(yard, bench, place);
    const Answer angrily{
        .Sound = Synth().Tone(0.07f, 150, 100, 0.4f).At(0.1f).Tone(1.1f, 205, 265, 0.25f, 1).Tone(1.1f, 222, 248, 0.25f, 1),
        .Loses = { .Looks = Spray::Look::Chip, .Color = { 1, 0.7f, 0.1f }, .Count = 9, .Size = 0.02f, .Speed = 0.7f, .Lifetime = 1.4f }
    };
    for (const float x : { -HivesApart, 0.0f, HivesApart })
        PutStruck(yard, "HIVE", MakeHive(), place + Vec3f{ x, HiveBench, 0 }, 0, angrily);
}

void HangWashing(Level& yard)
{
    constexpr Vec3f from{ HouseLeft, 1.15f, 3.5f }, to{ -3.75f, 1.1f, 3.4f };
    constexpr struct {
        float At, Width, Length;
        Vec3f Color;
    } washing[] = { { 0.18f, 0.5f, 0.52f, Cream },
                    { 0.36f, 0.2f, 0.32f, { 0.8f, 0.25f, 0.2f } },
                    { 0.52f, 0.42f, 0.46f, { 0.55f, 0.7f, 0.9f } },
                    { 0.68f, 0.22f, 0.3f, { 0.95f, 0.8f, 0.35f } } };

    yard.Build(Unsolid(Shape().Use("PAINT").Tint(Cream, 1).Beam(from, to, 0.004f)));
    for (const auto& piece : washing) {
        Shape cloth;
        // Two sheets with x mirrored face opposite ways, so the cloth can be seen from both sides.
        // The wave depends on x and not on u, so they coincide; it grows from nothing at the line
        // to 0.02 at the hem.
        for (const float side : { -1.0f, 1.0f })
            cloth.Use("PLASTER").Tint(piece.Color, 0.8f).Sheet(10, 4, { 1, 1 }, [&](float u, float v) {
                const float x = side * (u - 0.5f) * piece.Width;
                return Vec3f{ x, -piece.Length * v, 0.02f * v * std::sin(30 * x) };
            });
        // The cloth's origin is on the line, so it turns about its upper edge. The last value is
        // 3.04 for a length of 0.52 and 2.6 for 0.3, so these pieces don't swing in step.
        yard.Build(Unsolid(cloth), Vec3f::Lerp(from, to, piece.At)).Animate(Sway({ 1, 0, 0 }, 0.16f, 2 + 2 * piece.Length));
    }
}

/// Between the large ones by the log, where the raft never comes.
Shape MakeLilies()
{
    // x and z are measured from where PlantGarden builds the shape: the pond's middle in x, the
    // first of LilyPads in z.
    constexpr Vec2f buds[]{ { 0.95f, -0.18f }, { 0.71f, -0.2f },   { 0.24f, 0.13f },  { 0, -0.2f },
                            { -0.24f, 0.13f }, { -0.48f, -0.21f }, { -0.95f, -0.16f } };

    Shape lilies;
    Dice  dice(11);
    for (int bud = 0; const auto& [x, z] : buds) {
        const float size = dice.Roll(0.035f, 0.05f);
        lilies.At({ x, 0, z }).Use("PAINT").Tint({ 0.25f, 0.42f + size, 0.18f }, 1).Cylinder(size, size, 0.003f, 10);
        // Every second pad, from the first on, bears a flower: four of the seven.
        if (bud++ % 2 == 0)
            lilies.Tint({ 0.95f, 0.75f, 0.85f }, 1).Cylinder(0.01f, 0.032f, 0.03f, 7).Tint(Wheat, 1).Cylinder(0.01f, 0.01f, 0.034f, 6);
    }
    return Unsolid(lilies);
}

}  // namespace

// Shapes made with OnGround coordinates go through BuildInPlace, while those made around their own
// origin are given a position. Mixing the two up would shift a shape twice or leave it at the
// yard's middle.
void PlantGarden(Level& yard)
{
    PlantBorders(yard);
    DressHouse(yard);
    HangWashing(yard);
    // Raised 0.014 over the water, so that the pads don't lie in its plane.
    yard.Build(MakeLilies(), { PondPlace.x, WaterLevel + 0.014f, LilyPads[0].y });
    PutHives(yard);

    BuildInPlace(yard, MakeVegetableBed());
    const Spray straw{
        .Looks = Spray::Look::Chip, .Color = Wheat, .Count = 14, .Size = 0.02f, .Speed = 0.8f, .Lifetime = 0.9f, .Gravity = 2
    };
    PutStruck(yard, "SCARECROW", MakeScarecrow(), OnGround(Scarecrow.x, Scarecrow.y), 0.9f,
              { Synth().Hiss(0.25f, 3000, 1600, 0.35f).At(0.05f).Tone(0.35f, 420, 610, 0.2f, 0.7f), straw, 0.35f });
    // Each pumpkin has its own radius and hence its own name, where the three hives are alike and
    // share one. They stand on the crest at 0.25, raised by only 0.03 where the soil is up to
    // 0.046 high, so they sit in it a little. The smallest sounds highest: its tone starts at 14 /
    // 0.05 = 280, against 175 for a radius of 0.08.
    for (int number = 0; const auto& [x, radius] : { Vec2f{ -0.33f, 0.07f }, { 0.02f, 0.05f }, { 0.34f, 0.08f } })
        PutStruck(yard, "PUMPKIN" + std::to_string(++number), MakePumpkin(radius),
                  OnGround(VegetableBed.x + x, VegetableBed.y + 0.25f) + K_UpAxis * 0.03f, 0,
                  { Synth().Tone(0.2f, 14 / radius, 9 / radius, 0.5f), {}, 0.25f });
}
