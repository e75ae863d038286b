/*
 * Builds the inn's shell twice over: BuildRooms makes the inner faces of the rooms, BuildHouse the
 * outer walls, roofs and timbers, and both hand finished meshes to a Spot. Both rest on GetWalls,
 * which walks round a box, and on AddFace, which lays a face in small squares and leaves out those
 * that IsInOpening finds in a hole. So a hole that IsInOpening knows is cut from whichever face
 * crosses it, and the rails and posts of MakeFraming stop there too. Aged and Damp recolour
 * vertices that are already laid, so a room's faces have to be complete before they are passed on.
 */
#include "Levels/Inn/InnParts.h"

#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Inn/InnSign.h"
#include "Pieces/Ground.h"

using namespace Inn;

namespace {

// Six grid squares, so a full tile is 6 by 6 squares in AddFace. Keep it a multiple of Grid, or
// the floor's squares no longer line up with the edge of the beck.
constexpr float FloorTile = 1.2f;
constexpr float Dado      = 0.6f;  ///< height of the walls' lower part

constexpr writer::Bounds Doorways[] = { CellarDoor, TaproomDoor, BackDoor };
// Reaches 0.05 above the cellar floor: IsInOpening then drops the floor squares over the beck,
// whose centres lie at -0.6, but keeps the lowest squares of the walls, whose centres lie at -0.5.
constexpr writer::Bounds BeckBed{ Beck.Min, { Beck.Max.x, CellarFloor + Grid / 4, Beck.Max.z } };

// Strength is the share of Tint in the colour, so the default of 0 shows the plain material.
struct Finish {
    const char* Material;
    float       Repeat;
    Vec3f       Tint{};
    float       Strength = 0;
};
constexpr Finish Boards{ "PLANKS", 0.7f }, Panels{ "PLANKS", 0.6f, DarkOak, 0.5f }, Flags{ "FLAGSTONES", 1.3f };
constexpr Finish Limewash{ "PLASTER", 1.5f }, Ochre{ "PLASTER", 1.5f, { 0.8f, 0.55f, 0.25f }, 0.3f }, Brick{ "BRICKS", 1.2f };
constexpr Finish Painted{ "PLANKS", 0.6f, { 0.42f, 0.6f, 0.45f }, 0.7f }, WarmFlags{ "FLAGSTONES", 1.3f, { 0.75f, 0.45f, 0.22f }, 0.3f };
constexpr Finish Rubble{ "STONE", 0.8f }, Mossy{ "STONE", 0.8f, { 0.15f, 0.25f, 0.12f }, 0.3f };

// LowerWall covers a wall up to Dado, UpperWall the rest. LayWallFeet unpacks this table by
// position, so another order would still compile and yet give rooms each other's skirting boards.
constexpr struct Room {
    writer::Bounds Inside;
    Finish         Floor, LowerWall, UpperWall;
    bool           IsStage     = false;  ///< nobody gets near its walls, which don't stop the camera either
    bool           IsCandlelit = false;
} Rooms[] = {
    { Cellar, Flags, Mossy, Rubble },
    { .Inside = Passage, .Floor = WarmFlags, .LowerWall = Painted, .UpperWall = Ochre, .IsCandlelit = true },
    { Kitchen, Flags, Brick, Limewash, true },
    { Taproom, Boards, Panels, Ochre },
};

// Callers pass the middle of a square or of a stretch of rail, so that each piece is kept or
// dropped as a whole.
bool IsInOpening(const Vec3f& point)
{
    // Widens the holes sideways, because a wall's face lies exactly on the side of a hole: the
    // passage's wall at z 0 is also the Max.z of CellarDoor. At the bottom it narrows them, so
    // that points at the hole's own floor height stay outside.
    constexpr float margin = 0.01f;

    // The top has no margin: a rail at 0.6 runs on over FrontHatch, which ends at 0.6, but breaks
    // off at the doorways, which are higher.
    const auto isIn = [&](const writer::Bounds& hole) {
        return point.x > hole.Min.x - margin && point.x < hole.Max.x + margin && point.z > hole.Min.z - margin
            && point.z < hole.Max.z + margin && point.y > hole.Min.y + margin && point.y < hole.Max.y;
    };
    return std::ranges::any_of(Doorways, isIn) || isIn(FrontHatch) || isIn(KitchenHearth) || isIn(BeckBed);
}

/// Square by square, but for the doorways. Its front is where `up` runs to the left of `along`.
void AddFace(Shape& shape, const Finish& finish, const Vec3f& corner, const Vec3f& along, const Vec3f& up)
{
    // Lengths that are no multiple of Grid are rounded to whole squares, which are then stretched
    // or squeezed to fit. A length under half of Grid would round to none and divide by zero.
    const auto  columns = std::lround(along.GetNorm() / Grid), rows = std::lround(up.GetNorm() / Grid);
    const Vec3f right = along / static_cast<float>(columns), rise = up / static_cast<float>(rows);
    shape.Use(finish.Material, finish.Repeat).Tint(finish.Tint, finish.Strength);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            // In the passage's wall at z 0, CellarDoor takes out the columns centred at x -3.1,
            // -2.9, -2.7 and -2.5, up to a height of 1.2: 24 squares, half from the lower wall and
            // half from the upper.
            const Vec3f at = corner + right * static_cast<float>(column) + rise * static_cast<float>(row);
            if (!IsInOpening(at + (right + rise) / 2))
                shape.Quad(at, at + right, at + right + rise, at + rise);
        }
}

/// Darker towards the corners, and stained by the years.
Shape Aged(Shape shape, const writer::Bounds& room)
{
    for (writer::MeshVertex& vertex : shape.Mesh.Vertices) {
        const Vec3f& at    = vertex.Position;
        // Along each axis, how far it is to the nearer of the room's two faces.
        const Vec3f  gap   = Vec3f::Min(at - room.Min, room.Max - at);
        float        light = 0.8f + 0.25f * Cloud((at.x + at.y + 8) / 16, (at.z + at.y + 8) / 16, 12, 3, 2);
        // The axis along which the vertex faces doesn't count: a wall is at distance 0 from its
        // own plane and would be dark all over.
        for (const auto& [distance, facing] : { Vec2f{ gap.x, vertex.Normal.x }, { gap.y, vertex.Normal.y }, { gap.z, vertex.Normal.z } })
            light *= std::abs(facing) > 0.5f ? 1 : 0.6f + 0.4f * Smooth(-0.2f, 0.6f, distance);
        // Keeps strength at 0.01 or more, since the tint is divided by it: an untinted vertex in
        // full light would give 0.
        light                = std::min(light, 0.99f);
        // Darkens material and tint alike, though only the tint can be changed. With a strength of
        // 0.5 and a light of 0.8, the material's share falls to 0.4, so the new strength is 0.6,
        // and the tint is scaled by 0.8 * 0.5 / 0.6 = 0.67 to keep a share of 0.4 too.
        const float strength = 1 - light * (1 - vertex.Color.w);
        vertex.Color         = vertex.Color * (light * vertex.Color.w / strength);
        vertex.Color.w       = strength;
    }
    return shape;
}

/// Moss climbs from a damp floor, and where water has run down the stones it has left dark streaks.
Shape Damp(Shape wall, float floor)
{
    constexpr Vec4f moss{ 0.13f, 0.24f, 0.07f, 0.75f }, streak{ 0.05f, 0.05f, 0.04f, 0.5f };
    constexpr float highest = 1.1f;

    for (writer::MeshVertex& vertex : wall.Mesh.Vertices) {
        const Vec3f& at    = vertex.Position;
        const float  along = (at.x + at.z + 16) / 32, up = (at.y - floor) / highest;
        const float  reach = Cloud(along, 0.5f, 40, 7, 2);
        // Dividing the height by 9 draws the pattern out upright, which makes streaks of its
        // blots. The second factor lets them fade towards the floor.
        vertex.Color       = Vec4f::Lerp(vertex.Color, streak, Smooth(0.52f, 0.7f, Cloud(along, up / 9, 70, 8)) * Smooth(0.1f, 0.8f, up));
        // Comes after the streaks, so that moss covers them. With a reach of 0.5 it begins at 0.65
        // of `highest`, about 0.72 above the floor, and is full from 0.1 of it downwards.
        vertex.Color       = Vec4f::Lerp(vertex.Color, moss, Smooth(1.3f * reach, 1.3f * reach - 0.55f, up));
    }
    return wall;
}

struct Wall {
    Vec3f Corner, Along;
};

/// At the height of the floor, with their fronts inwards.
std::array<Wall, 4> GetWalls(const writer::Bounds& room)
{
    // Each wall begins where the one before ends. MakeFraming relies on it: it sets a post at a
    // wall's start but none at its end.
    const Vec3f x{ room.Max.x - room.Min.x, 0, 0 }, z{ 0, 0, room.Max.z - room.Min.z };
    return { { { room.Min, x }, { room.Min + x, z }, { room.Min + x + z, -x }, { room.Min + z, -z } } };
}

/// A rail over the wall's lower part, a plate under the ceiling, and posts between them.
Shape MakeFraming(const Wall& wall, float height)
{
    constexpr float bay = 1.7f;

    const Vec3f rail = K_UpAxis * Dado, plate = K_UpAxis * (height - 0.05f), step = Vec3f(wall.Along).Normalize() * Grid;
    Shape       framing = Oak().Beam(wall.Corner + plate, wall.Corner + wall.Along + plate, 0.06f);
    for (int i = 0; i < std::lround(wall.Along.GetNorm() / Grid); ++i)
        if (const Vec3f from = wall.Corner + rail + step * static_cast<float>(i); !IsInOpening(from + step / 2))
            framing.Beam(from, from + step, 0.018f);
    // Whole bays, as near to 1.7 as the length allows. The passage's 5 / 1.7 rounds to 3, which
    // puts posts at x -6, -4.33 and -2.67 along z 0; the last would stand in CellarDoor and is
    // left out with its braces.
    const float bays = std::round(wall.Along.GetNorm() / bay);
    for (float post = 0; post < bays; ++post) {
        const Vec3f foot = wall.Corner + wall.Along * (post / bays);
        if (IsInOpening(foot + rail))
            continue;
        framing.Beam(foot + rail, foot + plate, 0.028f);
        for (const float side : { -2.0f, 2.0f })
            if (post > 0 || side > 0)  // else it would reach through the corner, into the next room
                framing.Beam(foot + plate * 0.8f, foot + plate + step * side, 0.022f);
    }
    framing.Mesh.IsSolid = false;
    return framing;
}

/// In many meshes: three lamps at most light each.
void BuildRoom(Spot in, const Room& room)
{
    constexpr float joistGap = 0.85f;

    const auto build = [&](const Shape& shape) { in.Build(room.IsCandlelit ? InLamplight(shape) : shape); };

    const Vec3f low = room.Inside.Min, size = room.Inside.Max - low, x{ size.x, 0, 0 }, z{ 0, 0, size.z };
    // Half a square short of the end, so that rounding can't start a sliver there: the kitchen is
    // 7.2 wide, exactly six tiles, and a seventh would have no columns to divide by.
    for (float left = 0; left < size.x - Grid / 2; left += FloorTile)
        for (float front = 0; front < size.z - Grid / 2; front += FloorTile) {
            Shape floor;
            // Here `along` runs in z and `up` in x, for the ceiling the other way round: that
            // turns the front of the floor upwards and that of the ceiling down.
            AddFace(floor, room.Floor, low + Vec3f{ left, 0, front }, { 0, 0, std::min(FloorTile, size.z - front) },
                    { std::min(FloorTile, size.x - left), 0, 0 });
            build(Aged(floor, room.Inside));
        }

    Shape ceiling;
    AddFace(ceiling, Boards, low + K_UpAxis * size.y, x, z);
    // AddFace sets the tint of its own finish, so the one for the joists has to follow it.
    ceiling.Tint(DarkOak, 0.6f);
    for (float along = joistGap / 2; along < size.x; along += joistGap)
        ceiling.Beam(low + Vec3f{ along, size.y - 0.05f, 0 }, low + Vec3f{ along, size.y - 0.05f, size.z }, 0.06f);
    // Of a stage, only the ceiling and the walls give way; the floor's meshes keep their setting.
    ceiling.Mesh.IsSolid = !room.IsStage;
    build(Aged(ceiling, room.Inside));

    for (const Wall& wall : GetWalls(room.Inside)) {
        Shape side;
        AddFace(side, room.LowerWall, wall.Corner, wall.Along, K_UpAxis * Dado);
        AddFace(side, room.UpperWall, wall.Corner + K_UpAxis * Dado, wall.Along, K_UpAxis * (size.y - Dado));
        side.Mesh.IsSolid = !room.IsStage;
        // Damp goes first, so that Aged darkens the moss and streaks in the corners together with
        // the stones.
        build(Aged(low.y < 0 ? Damp(side, low.y) : side, room.Inside));
        if (low.y == 0)
            build(MakeFraming(wall, size.y));
    }
}

/// Not where he goes through, nor where they would leave too narrow a way.
void LayWallFeet(Spot in)
{
    constexpr float doorstep = 0.8f, culvert = 0.8f;

    // Bound by position, so it must follow the order of Rooms.
    const auto& [cellar, passage, kitchen, taproom] = Rooms;

    // Corners are x and z, in the same direction round the room as in GetWalls. Gaps are ways
    // through: in the taproom one line starts at z 0.3 and another ends at 1.7, which leaves 0.1
    // free on either side of TaproomDoor, and the hearth has the space from x 4.1 to 6. The
    // kitchen has none, being a stage.
    const struct {
        const Room&        In;
        std::vector<Vec2f> Corners;
    } feet[] = {
        { cellar, { { -5.2f, -3.8f }, { -2, -3.8f }, { -2, -2.5f } } },
        { cellar, { { -3.2f, -0.2f }, { -5.2f, -0.2f } } },
        { cellar, { { -6, -0.2f }, { -6, -3.8f } } },
        { passage, { { -6, 0 }, { -3.2f, 0 } } },
        { passage, { { -2.4f, 0 }, { -1, 0 } } },
        { passage, { { -2, 2.2f }, { -6, 2.2f } } },
        { taproom, { { -0.8f, 0.3f }, { -0.8f, 0 }, { 6, 0 }, { 6, 0.5f } } },
        { taproom, { { 6, 1.9f }, { 6, 4.4f } } },
        { taproom, { { 4.1f, 4.4f }, { -0.8f, 4.4f }, { -0.8f, 1.7f } } },
    };
    for (const auto& [room, corners] : feet) {
        std::vector<Vec3f> walls;
        for (const Vec2f& corner : corners)
            walls.push_back({ corner.x, room.Inside.Min.y, corner.y });
        const Shape finish = room.Inside.Min.y < 0 ? Shape().Use("STONE", 0.6f).Tint({ 0.2f, 0.22f, 0.16f }, 0.35f) : Oak();
        in.Build(Aged(MakeSkirtingBoard(finish, walls), room.Inside));
        // Takes the same corners as the boards, so that both leave the same gaps.
        KeepOffWalls(in, walls);
    }
    PutDoorstep(in, { KitchenDoor.x, 0, Passage.Max.z }, doorstep);
    // Where the beck meets the two end walls. It is as wide as `culvert`, so half of that from the
    // cellar's side, at x -5.6, is its middle.
    for (const auto& [z, heading] : { Vec2f{ Cellar.Min.z, K_Pi }, { Cellar.Max.z, 0 } })
        PutDoorstep(in, { Cellar.Min.x + culvert / 2, CellarFloor, z }, culvert, heading);
}

Shape MakeDoorFrame(const writer::Bounds& door)
{
    constexpr float post = 0.06f, proud = 0.035f;

    // A hole is as thin as its wall, and the way leads through the thin side: TaproomDoor is 0.2
    // by 1.2, so it leads along x.
    const bool  leadsAlongX = door.Max.x - door.Min.x < door.Max.z - door.Min.z;
    const Vec3f across      = leadsAlongX ? Vec3f{ 0, 0, post } : Vec3f{ post, 0, 0 };
    const Vec3f out         = leadsAlongX ? Vec3f{ proud, 0, 0 } : Vec3f{ 0, 0, proud };
    // Each post is twice `post` wide, half over the wall and half in the hole. For TaproomDoor,
    // from z 0.4 to 1.6, they stand at 0.34 to 0.46 and at 1.54 to 1.66.
    const Vec3f low = door.Min - out - across, high = door.Max + out + across;

    // A sill fills the floor within the thickness of the wall, where neither room lays any.
    Shape frame = Oak().Box({ door.Min.x, -0.1f, door.Min.z }, { door.Max.x, 0, door.Max.z });
    frame.Box({ low.x, high.y - post, low.z }, high + K_UpAxis * (2 * post));
    frame.Box(low, leadsAlongX ? Vec3f{ high.x, high.y - post, low.z + 2 * post } : Vec3f{ low.x + 2 * post, high.y - post, high.z });
    return frame.Box(leadsAlongX ? Vec3f{ low.x, 0, high.z - 2 * post } : Vec3f{ high.x - 2 * post, 0, low.z }, high - K_UpAxis * post);
}

/// Walls around rooms, from below the ground up, under a roof whose ridge runs along x.
Shape MakeWing(const writer::Bounds& rooms, float rise)
{
    constexpr float  footing = -1, eaves = 0.25f;
    constexpr Finish slates{ "TILES", 1.2f, { 0.2f, 0.22f, 0.28f }, 0.55f };

    const Vec3f low{ rooms.Min.x - Grid, footing, rooms.Min.z - Grid }, high = rooms.Max + Vec3f{ Grid, Grid, Grid };
    Shape       wing;
    for (const Wall& wall : GetWalls({ low, high })) {
        // Starting from the far end and running back turns the fronts outwards.
        const Vec3f corner = wall.Corner + wall.Along;
        AddFace(wing, Rubble, corner, -wall.Along, K_UpAxis * (Dado - footing));
        AddFace(wing, Limewash, corner + K_UpAxis * (Dado - footing), -wall.Along, K_UpAxis * (high.y - Dado));
    }
    // The eaves carry the slope on past the wall: over the taproom 1.3 * 0.25 / 2.4 puts their
    // edge about 0.14 below its top.
    const float middle = (low.z + high.z) / 2, ridge = high.y + rise, drop = rise * eaves / (middle - low.z);
    // The repeated corner makes a triangle of each quad. Both gables take the limewash that the
    // last AddFace left in use.
    wing.Quad({ low.x, high.y, high.z }, { low.x, ridge, middle }, { low.x, high.y, low.z }, { low.x, high.y, low.z });
    wing.Quad({ high.x, high.y, low.z }, { high.x, ridge, middle }, high, high);
    for (const float z : { low.z - eaves, high.z + eaves }) {
        const Vec3f a{ low.x - eaves, high.y - drop, z }, b{ low.x - eaves, ridge, middle }, along{ high.x - low.x + 2 * eaves, 0, 0 };
        wing.Use(slates.Material, slates.Repeat).Tint(slates.Tint, slates.Strength);
        // Laid in both orders, so that the slates show from beneath the eaves too, and one loop
        // serves both slopes.
        wing.Quad(a, b, b + along, a + along).Quad(a + along, b + along, b, a);
        wing.Use("TIMBER").Tint(DarkOak, 0.7f).Beam(a, b, 0.05f).Beam(a + along, b + along, 0.05f);
    }
    return wing;
}

/// Oak on the gable towards the court, around its windows and its door.
Shape MakeGableFraming()
{
    constexpr float half = 0.03f, x = Taproom.Max.x + Grid, eaves = Ceiling + Grid, loft = 3.1f;
    // Tied to the windows that BuildHouse puts on this gable: the one at z 3.2 lies between `door`
    // at 2.0 and `window` at 3.75, and the loft's posts at 1.65 and 2.75 stand evenly about the
    // one at 2.2. Move them together.
    constexpr float low = Taproom.Min.z - Grid + half, high = Taproom.Max.z + Grid - half, door = BackDoor.Max.z + 0.2f, window = 3.75f;

    Shape      framing = Oak();
    // Points are z and height, in the plane of the gable.
    const auto beam    = [&](const Vec2f& from, const Vec2f& to) { framing.Beam({ x, from.y, from.x }, { x, to.y, to.x }, half); };
    for (const float z : { low, door, window, high })
        beam({ z, Dado }, { z, eaves });
    beam({ door, Dado }, { high, Dado });
    beam({ low, eaves }, { high, eaves });
    beam({ door, 1.65f }, { window, 1.65f });
    beam({ window, Dado }, { high, 1.65f });
    beam({ window, eaves }, { high, 1.65f });
    for (const float z : { 1.65f, 2.75f })
        beam({ z, eaves }, { z, loft });
    framing.Mesh.IsSolid = false;
    return framing;
}

/// The wing behind the taproom: framed on all sides, with posts up to the rafters on its gables.
void FrameWing(Spot outdoors, const writer::Bounds& wing, float rise)
{
    constexpr float half = 0.03f, sill = 1.35f;

    for (const Wall& wall : GetWalls(wing))
        outdoors.Build(MakeFraming(wall, wing.Max.y));
    const float middle = (wing.Min.z + wing.Max.z) / 2, halfWidth = middle - wing.Min.z;
    Shape       gables = Oak();
    // At a share of 0.55 a post rises 1.2 * 0.45 = 0.54 above the walls, just to the slope that
    // MakeWing lays. Both therefore need the same rise and the same outline.
    for (const float x : { wing.Min.x, wing.Max.x })
        for (const float share : { -0.8f, -0.55f, -0.28f, 0.0f, 0.28f, 0.55f, 0.8f })
            gables.Beam({ x, wing.Max.y - 0.05f, middle + share * halfWidth },
                        { x, wing.Max.y + rise * (1 - std::abs(share)), middle + share * halfWidth }, half);
    outdoors.Build(Unsolid(gables));

    for (const auto& [x, pane] :
         { std::pair{ -1.75f, "CANDLELIGHT" }, { -3.4f, "NIGHT_PANE" }, { -5.1f, "CANDLELIGHT" }, { -7.6f, "NIGHT_PANE" } })
        outdoors.Build(MakeWindow(pane), { x, sill, wing.Min.z });
    // The taproom's wing adjoins this side from z -0.2 to 4.6; these two lie clear of it.
    for (const float z : { -2.1f, 6.4f })
        outdoors.Build(MakeWindow("CANDLELIGHT"), { wing.Max.x, sill, z }, -K_Pi / 2);
}

}  // namespace

void BuildRooms(Spot indoors)
{
    for (const Room& room : Rooms)
        BuildRoom(indoors, room);
    for (const writer::Bounds& door : Doorways)
        indoors.Build(MakeDoorFrame(door));
    LayWallFeet(indoors);
}

void BuildHouse(Spot outdoors)
{
    constexpr float kitchensRise = 1.2f, windowHeight = 1.15f, overCourt = 1.6f;
    constexpr float gable = Taproom.Max.x + Grid, front = Taproom.Min.z - Grid, back = Taproom.Max.z + Grid;

    // The wings meet within the wall between them.
    outdoors.Build(MakeWing({ Taproom.Min + Vec3f{ Grid / 2, 0, 0 }, Taproom.Max }, 1.3f));
    // MakeWing adds Grid all round, so this wing ends at x -1.1 + 0.2 = -0.9, just where the
    // taproom's begins, at -0.7 - 0.2.
    const writer::Bounds kitchens{ Vec3f::Min(Cellar.Min, Kitchen.Min), { Passage.Max.x - Grid / 2, Kitchen.Max.y, Kitchen.Max.z } };
    constexpr Vec3f      thickness{ Grid, 0, Grid };
    outdoors.Build(MakeWing(kitchens, kitchensRise));
    // The outline that MakeWing arrives at, but from height 0, so that the rails lie at Dado,
    // where rubble gives way to limewash.
    FrameWing(outdoors, { Vec3f{ kitchens.Min.x, 0, kitchens.Min.z } - thickness, kitchens.Max + thickness + K_UpAxis * Grid },
              kitchensRise);
    // The chimney starts level with the top of the walls, hidden under the slope, and at 4 it ends
    // 0.3 above the ridge.
    outdoors.Build(Shape().Use("STONE", 0.8f).Box({ Hearth.x - 0.4f, Ceiling + Grid, 3.7f }, { Hearth.x + 0.4f, 4, 4.3f }));
    outdoors.Build(MakeGableFraming());
    constexpr Vec3f along{ gable - Taproom.Min.x, 0, 0 };
    outdoors.Build(MakeFraming({ { Taproom.Min.x, 0, front }, along }, Taproom.Max.y + Grid));
    outdoors.Build(MakeFraming({ { gable, 0, back }, -along }, Taproom.Max.y + Grid));
    outdoors.Build(MakeInnSign(outdoors.GetLevel()), { gable, 1.65f, (BackDoor.Min.z + BackDoor.Max.z) / 2 }, -K_Pi / 2);
    outdoors.Build(MakeWindow("CANDLELIGHT"), { gable, windowHeight, 3.2f }, -K_Pi / 2);
    outdoors.Build(MakeWindow("CANDLELIGHT"), { gable, 2.75f, 2.2f }, -K_Pi / 2);
    for (const float x : { 0.3f, 2.6f, 4.9f })
        outdoors.Build(MakeWindow("CANDLELIGHT"), { x, windowHeight, front });
    for (const float x : { 2.3f, 5.2f })
        outdoors.Build(MakeWindow("CANDLELIGHT"), { x, overCourt, back }, K_Pi);
}
