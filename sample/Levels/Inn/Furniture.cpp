/*
 * Draws the inn's furnishings from boxes, beams, cylinders, balls and sheets, and sets some of
 * them into a level. A Shape works like a pen: Use, Tint and At stay in force for what is drawn
 * after them, so the order of calls decides material, colour and place. The Make functions return
 * a finished Shape and touch no level, and some take in the shapes of others through Attach, as
 * the fireplace does with tankards. The functions at the end take a Spot and build there, with
 * shadows, collision, lights or effects. Scatter comes from Random, fed with loop indices and a
 * number that differs from one use to the next.
 */
#include "Levels/Inn/Furniture.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Levels/Inn/InnPlan.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"

namespace {

constexpr Vec3f Crockery{ 0.9f, 0.88f, 0.8f }, Glaze{ 0.2f, 0.3f, 0.6f }, Soot{ 0.03f, 0.025f, 0.02f }, Hessian{ 0.7f, 0.55f, 0.32f };
constexpr float Sides[] = { -1, 1 };

/// Lays what stands upright along z.
Quat Toppled()
{
    // A quarter turn about x that carries +y to +z. A cask 0.7 high, put at z -0.72, then runs
    // from there to z -0.02, and its former underside faces the room.
    return Quat::SetAxisAngle(K_Pi / 2, { 1, 0, 0 });
}

// The same planks as Oak, with the dark tint at 0.2 instead of 0.6.
Shape Deal()
{
    return Shape().Use("PLANKS", 0.6f).Tint(DarkOak, 0.2f);
}

/// These hold the hero. The eye goes in, and the thing fades then.
Shape WithBoxes(Shape thing, const std::vector<writer::Bounds>& boxes)
{
    // The boxes are in the shape's own coordinates and join those it already has. They stand in
    // for the drawn mesh, which Unsolid takes out of collision, so they must cover whatever should
    // stop or carry the hero.
    for (const writer::Bounds& box : boxes)
        thing.Mesh.Boxes.push_back({ box, SurfaceFlag::Solid | ToSurfaceFlags(FloorKind::Wood) });
    return Unsolid(thing);
}

// Lays straight beams round a circle in the xy plane, at the z of the centre. Their middle line
// runs through the radius, so the ring reaches about half further out and in.
void AddRing(Shape& shape, const Vec3f& centre, float radius, float half)
{
    constexpr int corners = 16;

    const auto at = [&](int corner) {
        const float turn = 2 * K_Pi * static_cast<float>(corner) / corners;
        return centre + Vec3f{ std::cos(turn), std::sin(turn), 0 } * radius;
    };
    // The last beam ends at corner 16, a whole turn, which is corner 0 again. So the ring closes
    // without wrapping the index.
    for (int corner = 0; corner < corners; ++corner)
        shape.Beam(at(corner), at(corner + 1), half);
}

}  // namespace

Shape Oak()
{
    return Shape().Use("PLANKS", 0.7f).Tint(DarkOak, 0.6f);
}

// Works on its own copy. The caller's shape stays as it was unless the result is taken.
Shape InLamplight(Shape shape)
{
    shape.Mesh.TakesRoomLamps = true;
    return shape;
}

// ---- On the floor ----------------------------------------------------------------------------------------------------

Shape MakeTable(float length, float width, float height)
{
    constexpr float board = 0.045f, leg = 0.03f, heroWithEars = 0.3f;

    // Exactly 0.3 still makes a table. Below that the material, the tint and the solid body under
    // the board all change.
    const bool  isBench = height < heroWithEars;
    // Middles of the legs, measured from the centre: 1.2 by 0.6 gives 0.46 and 0.24. A length up
    // to 0.34 or a width up to 0.18 would make the legs run into each other.
    const float x = length / 2 - 0.14f, z = width / 2 - 0.06f;
    // Scrubbed, a table's board stands out from the panels behind it, also seen from its edge.
    Shape table = (isBench ? Oak() : Shape().Use("PLANKS", 0.6f).Tint({ 0.75f, 0.6f, 0.4f }, 0.4f))
                      .Box({ -length / 2, height - board, -width / 2 }, { length / 2, height, width / 2 });
    table.Tint(DarkOak, 0.8f);
    for (const float end : Sides)
        for (const float side : Sides)
            table.Box({ end * x - leg, 0, side * z - leg }, { end * x + leg, height - board, side * z + leg });
    // This body ends 0.02 inside the board's edge and swallows the legs, whose outer faces lie
    // 0.11 and 0.03 inside it.
    if (isBench)  // a bench is a chest: else he would stand below it, and his ears in it
        table.Tint(DarkOak, 0.5f)
            .Box({ 0.02f - length / 2, 0, 0.02f - width / 2 }, { length / 2 - 0.02f, height - board, width / 2 - 0.02f });
    return table;
}

Shape MakeStool()
{
    constexpr float height = 0.24f, seat = 0.04f;

    Shape stool = Deal().At({ 0, height - seat, 0 }).Cylinder(0.15f, 0.16f, seat, 14).Tint(DarkOak, 0.55f);
    // 2.1 is about a third of a turn. At starts from the origin again for each leg, so the
    // headings don't add up, and the legs lean inwards from 0.14 at the floor to 0.08 under the
    // seat.
    for (const float heading : { 0.0f, 2.1f, 4.2f })
        stool.At({}, heading).Beam({ 0, 0, 0.14f }, { 0, height - seat, 0.08f }, 0.017f);
    // Starts at 0.5 * 0.24 - 0.04 = 0.08 and is 0.12 high, so it ends at 0.2, right under the
    // seat.
    return stool.At({ 0, 0.5f * height - seat, 0 }).Cylinder(0.12f, 0.14f, 0.5f * height, 14);  // his ears would be in it, too
}

Shape MakeCask(float height)
{
    constexpr float hoop = 0.05f;

    // The radius as a share of the height, with up running from 0 to 1: 0.34 at both ends and 0.42
    // at the belly. A cask 0.7 high is 0.238 at its ends and 0.294 at its middle.
    const auto radius = [=](float up) { return height * (0.34f + 0.08f * std::sin(K_Pi * up)); };
    Shape      cask   = Deal().Use("PLANKS", 0.4f).Barrel(height, radius);
    cask.Tint(Iron, 0.85f);
    // Lower edges of the hoops, as shares of the height. With a hoop of 0.05 they mirror each
    // other: 0.06 to 0.11 below, 0.89 to 0.94 above. Taking the radius at both edges lets a hoop
    // follow the bulge, and the extra 0.005 lifts it off the staves.
    for (const float up : { 0.06f, 0.28f, 0.67f, 0.89f })
        cask.At({ 0, up * height, 0 }).Cylinder(radius(up) + 0.005f, radius(up + hoop) + 0.005f, hoop * height, 16);
    return cask;
}

Shape MakeTappedCask()
{
    // The belly reaches down to 0.42 - 0.294 = 0.126 and the bearers go up to 0.18, so the cask
    // lies sunk into them and no gap shows. Another length or axis needs this sum again.
    constexpr float length = 0.7f, axis = 0.42f;

    Shape cask = Oak();
    for (const float z : { -0.2f, -0.55f })
        cask.Box({ -0.3f, 0, z - 0.04f }, { 0.3f, 0.18f, z + 0.04f });
    // The tap starts at z -0.7, a little inside the head at -0.72, so that it joins without a gap.
    cask.Use("METAL").Tint(Copper, 0.8f).Beam({ 0, 0.3f, -length }, { 0, 0.3f, -length - 0.11f }, 0.014f);
    cask.Beam({ 0, 0.35f, -length - 0.1f }, { 0, 0.25f, -length - 0.1f }, 0.011f);
    // The box ends at the cask's head. The tap goes on to z -0.81 and stops nobody.
    return WithBoxes(Attach(cask, MakeCask(length), { 0, axis, -length - 0.02f }, Toppled()),
                     { { { -0.3f, 0, -length - 0.02f }, { 0.3f, 0.7f, 0 } } });
}

Shape MakeTankard()
{
    Shape tankard;
    tankard.Use("METAL").Tint(Copper, 0.7f).Cylinder(0.045f, 0.04f, 0.11f);
    tankard.Beam({ 0.04f, 0.09f, 0 }, { 0.08f, 0.07f, 0 }, 0.007f).Beam({ 0.08f, 0.07f, 0 }, { 0.04f, 0.02f, 0 }, 0.007f);
    // Froth: a flat ball centred on the rim, so its upper half stands out. At 0.042 it is slightly
    // wider than the rim's 0.04 and hides the edge.
    return tankard.Use("PAINT").Tint(Crockery, 1).Ball({ 0, 0.11f, 0 }, { 0.042f, 0.02f, 0.042f });
}

Shape MakeEmptyPlate()
{
    constexpr Vec3f crumb{ 0.7f, 0.42f, 0.16f };
    constexpr float thickness = 0.014f;

    Shape plate;
    AddDish(plate, 0.15f, thickness, Crockery);
    plate.Tint(crumb, 1);
    // 2.4 is close to the golden angle, so crumbs that move outwards from 0.015 to 0.08 spread
    // round the plate instead of forming lines.
    for (int bit = 0; bit < 6; ++bit)
        plate.At({}, 2.4f * static_cast<float>(bit))
            .Ball({ 0, 0.5f * thickness, 0.015f + 0.013f * static_cast<float>(bit) }, { 0.008f, 0.005f, 0.006f }, 6);
    return plate;
}

Shape MakeNest()
{
    constexpr int   rows = 4, stalks = 34;
    constexpr Vec3f straw{ 0.86f, 0.68f, 0.32f }, twig{ 0.4f, 0.26f, 0.13f };

    Shape nest;
    nest.Use("PAINT").Tint(straw * 0.6f, 1).Cylinder(Inn::NestRadius - 0.05f, Inn::NestRadius - 0.03f, 0.05f, 24);
    // Loose straw on the bottom. The root spreads it evenly over the area; a plain random distance
    // would crowd it in the middle.
    for (int i = 0; i < 2 * stalks; ++i) {
        const Vec3f middle{ 0, 0.052f, (Inn::NestRadius - 0.07f) * std::sqrt(Random(i, 0, 27)) },
            half{ 0.06f, 0, 0.08f * Random(i, 0, 28) };
        nest.At({}, 2.4f * static_cast<float>(i))
            .Tint(straw * (0.7f + 0.3f * Random(i, 0, 29)), 1)
            .Beam(middle - half, middle + half, 0.006f);
    }
    // The rim. Each row lies 0.03 higher and 0.015 further out than the one below, so the nest
    // opens upwards like a bowl.
    for (int row = 0; row < rows; ++row)
        for (int i = 0; i < stalks; ++i) {  // each lies across those beside it
            // Centred on zero, so the scatter goes both ways. The number picks a separate draw for
            // the same stalk; using one twice would tie two directions together.
            const auto  roll = [&](int what) { return Random(i, row, what) - 0.5f; };
            const float up = 0.012f + 0.03f * static_cast<float>(row), out = Inn::NestRadius - 0.05f + 0.015f * static_cast<float>(row);
            const Vec3f middle{ 0, up + 0.015f * roll(21), out + 0.05f * roll(22) }, half{ 0.1f, 0.05f * roll(23), 0.07f * roll(24) };
            // The random part depends on the row alone: it turns a whole row, which keeps its even
            // spacing but doesn't line up with the next.
            nest.At({}, 2 * K_Pi * (static_cast<float>(i) + Random(row, 0, 25)) / stalks)
                .Tint(Vec3f::Lerp(twig, straw, Random(i, row, 26)), 1)
                .Beam(middle - half, middle + half, 0.009f);
        }
    return Unsolid(nest);
}

Shape MakeLogs(float length)
{
    constexpr float radius = 0.07f, depth = 0.4f;

    Shape     pile;
    // Whole logs in the lowest row: a length of 1 gives 7, with 6, 5 and 4 above. Below 0.56 the
    // upper rows run out, and their loop then does nothing.
    const int count = static_cast<int>(length / (2 * radius));
    for (int row = 0; row < 4; ++row)
        for (int i = 0; i < count - row; ++i) {
            // Each row starts one radius further along and 1.7 radii higher. Round logs in the
            // hollows would lie about 1.73 apart, so these just sink into each other. What is left
            // of the length stays free at the high x.
            const Vec3f place{ static_cast<float>(2 * i + row + 1) * radius - length / 2, radius * (1 + 1.7f * static_cast<float>(row)),
                               -depth - 0.04f * Random(i, row, 6) };
            Attach(pile, MakeLog(radius, depth, Random(i, row, 5)), place);
        }
    // One upright block over the full length, though the rows get shorter towards the top. Its 7
    // radii, 0.49, end just under the highest log at 7.1.
    return WithBoxes(pile, { { { -length / 2, 0, -depth }, { length / 2, 7 * radius, 0 } } });
}

Shape MakeRug(float length, float width)
{
    Shape rug        = Shape().Use("RUG", 0.4f).Box({ -length / 2, 0, -width / 2 }, { length / 2, 0.004f, width / 2 });
    // At 4 mm it needs no collision of its own, and the floor beneath goes on carrying whoever
    // crosses it.
    rug.Mesh.IsSolid = false;
    return rug;
}

// ---- At the walls ----------------------------------------------------------------------------------------------------

Shape MakeDoor(float width, float height, const Vec2f& hatch)
{
    const float half = width / 2;
    // The main panel begins above the hatch, and two pieces beside the opening fill the rest. A
    // width of 0.8 with a hatch 0.3 wide leaves them 0.25 each, so the hatch must be narrower than
    // the door. Without a hatch hatch.y is 0, and this panel is the whole door.
    Shape       door = Deal().Tint({ 0.12f, 0.25f, 0.18f }, 0.55f).Box({ -half, hatch.y, -0.03f }, { half, height, 0.01f });
    if (hatch.y > 0)
        door.Box({ -half, 0, -0.03f }, { -hatch.x / 2, hatch.y, 0.01f }).Box({ hatch.x / 2, 0, -0.03f }, { half, hatch.y, 0.01f });
    door.Tint(Iron, 0.9f);
    // A band whose middle isn't above the hatch is left out, as it would bar the opening. In a
    // door 1.2 high with a hatch of 0.3, the lower band at 0.24 goes.
    for (const float up : { 0.2f, 0.8f })
        if (up * height > hatch.y)
            door.Box({ -half, up * height - 0.025f, -0.04f }, { half * 0.7f, up * height + 0.025f, 0 });
    return door.Use("METAL").Tint(Copper, 0.8f).Ball({ half - 0.1f, height / 2, -0.05f }, { 0.035f, 0.035f, 0.035f });
}

Shape MakeWindow(const std::string& pane)
{
    constexpr float x = 0.33f, y = 0.33f;

    Shape window = Oak().Box({ -x - 0.08f, -y - 0.06f, -0.1f }, { x + 0.08f, -y, 0 });
    // Shares of the half size: the outer pair is the frame, the inner pair divides the window into
    // three by three panes. Comparing with 1 is exact here, because the ends are written as whole
    // numbers.
    for (const float at : { -1.0f, -0.33f, 0.33f, 1.0f }) {
        const float bar = std::abs(at) == 1 ? 0.03f : 0.01f;
        // The crossbars lie 0.001 nearer to the room than the uprights, so their faces don't share
        // a plane and flicker where they cross.
        window.Beam({ at * x, -y, -0.02f }, { at * x, y, -0.02f }, bar).Beam({ -x, at * y, -0.021f }, { x, at * y, -0.021f }, bar);
    }
    AddLitPane(window.Use(pane), { -x, -y, -0.015f }, { x, y, 0 });
    return window;
}

Shape MakePortrait(const std::string& sitter)
{
    constexpr float half = 0.15f, frame = 0.028f, thick = 0.025f;

    Shape portrait = Shape().Use("PAINT").Tint({ 0.72f, 0.5f, 0.18f }, 1);
    // The level bars are longer by the frame's own thickness at each end, which fills the corners.
    for (const float side : Sides)
        portrait.Beam({ side * half, -half, -thick }, { side * half, half, -thick }, frame)
            .Beam({ -half - frame, side * half, -thick }, { half + frame, side * half, -thick }, frame);
    // Tint at 0 takes the gilding off again before the picture is drawn. Picture coordinates start
    // at the high x and at the top; turning u round would mirror the sitter.
    return portrait.Use(sitter).Tint({}, 0).Sheet(1, 1, { 1, 1 }, [](float u, float v) {
        return Vec3f{ half * (1 - 2 * u), half * (1 - 2 * v), -thick };
    });
}

Shape MakeFireplace(bool isInWall)
{
    constexpr float half = 0.75f, mouth = 0.48f, height = 0.85f, depth = 0.5f;

    Shape fireplace = Oak().Box({ -half - 0.08f, height, -depth - 0.1f }, { half + 0.08f, height + 0.12f, 0 });
    fireplace.Use("STONE", 0.7f).Tint({ 0.4f, 0.28f, 0.18f }, 0.25f);
    fireplace.Box({ -half, 0, -depth }, { -mouth, height, 0 }).Box({ mouth, 0, -depth }, { half, height, 0 });
    // The chimney breast goes up to Inn::Ceiling, so the origin has to be on the floor of a room
    // of that height.
    if (!isInWall)
        fireplace.Box({ -half + 0.1f, height, -depth + 0.08f }, { half - 0.1f, Inn::Ceiling, 0 });
    fireplace.Box({ -half - 0.1f, 0, -depth - 0.3f }, { half + 0.1f, 0.02f, 0 });
    fireplace.Use("BRICKS", 1.2f).Tint(Soot, 0.7f).Box({ -mouth, 0, -0.06f }, { mouth, height, 0 });
    fireplace.Use("PLANKS", 0.3f).Tint(Soot, 0.7f);
    // Two logs, which cross because each starts on one side in front and ends on the other at the
    // back.
    for (const float side : Sides)
        fireplace.Beam({ side * 0.28f, 0.05f, -0.36f }, { -side * 0.15f, 0.13f, -0.16f }, 0.035f);
    // The kettle's hanger ends at 0.6, inside the ball, whose top is at 0.52 + 0.12 = 0.64.
    fireplace.Use("METAL").Tint(Iron, 0.9f).Beam({ 0, 0.6f, -0.27f }, { 0, height, -0.27f }, 0.008f);
    fireplace.Tint(Copper, 0.7f).Ball({ 0, 0.52f, -0.27f }, { 0.16f, 0.12f, 0.16f }, 14);
    for (const float x : { -0.55f, -0.35f, 0.5f })
        Attach(fireplace, MakeTankard(), { x, height + 0.12f, -depth - 0.02f });
    return fireplace;
}

Shape MakeDresser()
{
    constexpr float half = 0.6f, top = 0.5f, height = 1.55f;

    // The glazed disc sticks out 0.002 below the plate. Toppled turns that underside to the room,
    // so the ring of colour is seen from the front.
    const Shape plate = Shape()
                            .Use("PAINT")
                            .Tint(Crockery, 1)
                            .Cylinder(0.11f, 0.11f, 0.015f, 14)
                            .Tint(Glaze, 1)
                            .At({ 0, -0.002f, 0 })
                            .Cylinder(0.06f, 0.06f, 0.01f, 14);
    Shape dresser = Oak().Box({ -half, 0, -0.34f }, { half, top, 0 }).Box({ -half, top, -0.04f }, { half, height, 0 });
    dresser.Tint(DarkOak, 0.25f).Box({ -half - 0.03f, top, -0.38f }, { half + 0.03f, top + 0.03f, 0 });
    for (const float side : Sides) {
        dresser.Box({ side * half - 0.02f, top, -0.18f }, { side * half + 0.02f, height, 0 });
        dresser.Box({ side * 0.29f - 0.24f, 0.07f, -0.355f }, { side * 0.29f + 0.24f, top - 0.06f, 0 });
    }
    // The heights are the tops of the shelves. A plate's middle is one plate radius, 0.11, above
    // them, so it stands on its edge. The last row stands on top of the dresser.
    for (const float y : { 0.88f, 1.2f, height }) {
        dresser.Box({ -half, y - 0.025f, -0.18f }, { half, y, 0 });
        for (const float x : { -0.41f, -0.14f, 0.14f, 0.41f })
            Attach(dresser, plate, { x, y + 0.11f, -0.08f }, Toppled());
    }
    // Two boxes, as the cupboard below is deeper than the shelves above: its top can be stood on
    // in front of them.
    return WithBoxes(dresser, { { { -half, 0, -0.38f }, { half, top + 0.03f, 0 } }, { { -half, top, -0.18f }, { half, height, 0 } } });
}

Shape MakePanRail()
{
    constexpr Vec3f inside{ 0.95f, 0.62f, 0.4f };

    Shape rail = Oak().Box({ -0.62f, -0.03f, -0.05f }, { 0.62f, 0.03f, 0 });
    for (const auto& [x, radius] : { Vec2f{ -0.45f, 0.14f }, { -0.13f, 0.12f }, { 0.16f, 0.1f }, { 0.42f, 0.08f } }) {
        rail.Use("METAL").Tint(Iron, 0.8f).Beam({ x, 0, -0.06f }, { x, -0.2f, -0.06f }, 0.012f);
        // The pan's upper edge is at -0.18 whatever its radius, so the handle, which ends at -0.2,
        // always overlaps it.
        const Vec3f middle{ x, -0.18f - radius, -0.06f };
        rail.Tint(Copper, 1).Ball(middle, { radius, radius, 0.03f }, 18);
        // Smaller, but moved towards the room: its front is at -0.097, before the pan's own at
        // -0.09. So the bright middle shows inside a darker rim.
        rail.Tint(inside, 1).Ball(middle - K_ForwardAxis * 0.012f, { 0.8f * radius, 0.8f * radius, 0.025f }, 18);
    }
    return rail;
}

Shape MakeHams()
{
    Shape hams;
    hams.Use("PAINT").Tint({ 0.6f, 0.5f, 0.3f }, 1);
    for (const float x : { -0.3f, 0.0f, 0.3f })
        hams.Beam({ x, 0, 0 }, { x, -0.3f, 0 }, 0.005f);
    hams.Tint({ 0.5f, 0.2f, 0.12f }, 1);
    for (const float x : { -0.3f, 0.3f })
        hams.Ball({ x, -0.48f, 0 }, { 0.1f, 0.14f, 0.08f }).Ball({ x, -0.34f, 0 }, { 0.04f, 0.1f, 0.04f });
    hams.Tint({ 0.8f, 0.55f, 0.22f }, 1);
    // Nine onions, from 0.2 down to 0.52. Each is turned 0.04 * 55 = 2.2 further than the last, so
    // they wind round the string. The limit lies well between two steps, and rounding can't add or
    // drop one.
    for (float down = 0.2f; down < 0.55f; down += 0.04f)
        hams.At({}, down * 55).Ball({ 0, -down, 0.03f }, { 0.04f, 0.036f, 0.04f }, 8);
    return hams;
}

Shape MakeStrings()
{
    constexpr Vec3f onion{ 0.85f, 0.55f, 0.2f }, garlic{ 0.95f, 0.92f, 0.85f }, pepper{ 0.85f, 0.1f, 0.06f }, herb{ 0.35f, 0.5f, 0.2f };
    constexpr float apart = 0.24f, low = 0.62f;

    // Places the strings 0 to 3 evenly about the origin, at -0.36, -0.12, 0.12 and 0.36.
    const auto at = [](float number) { return apart * (number - 1.5f); };
    Shape      strings;
    strings.Use("PAINT").Tint({ 0.6f, 0.5f, 0.3f }, 1);
    for (const float number : { 0.0f, 1.0f, 2.0f, 3.0f })
        strings.Beam({ at(number), 0, 0 }, { at(number), -low, 0 }, 0.005f);
    // Counted from the lowest, at 0.62, up to 0.22, and swung to either side by turns.
    for (int knot = 0; knot < 9; ++knot) {
        const float down = low - 0.05f * static_cast<float>(knot), side = knot % 2 ? 0.025f : -0.025f;
        strings.Tint(onion, 1).Ball({ at(0) + side, -down, -0.02f }, { 0.045f, 0.04f, 0.045f }, 8);
        strings.Tint(pepper, 1).Ball({ at(1) + 1.4f * side, -down, -0.01f }, { 0.018f, 0.045f, 0.018f }, 6);
        strings.Tint(garlic, 1).Ball({ at(2) + side, -down, -0.02f }, { 0.036f, 0.034f, 0.036f }, 8);
    }
    for (int stalk = 0; stalk < 9; ++stalk) {  // tied by their ends
        const float out = 0.03f * static_cast<float>(stalk - 4);
        // The bunch fans out from one point at -0.25. The ends rise by 0.02 for each stalk away
        // from the middle one, so the outermost stop at -0.54.
        strings.Tint(herb * (0.8f + 0.4f * Random(stalk, 0, 41)), 1)
            .Beam({ at(3), -0.25f, 0 }, { at(3) + out, -low + 0.02f * std::abs(out) / 0.03f, -0.02f }, 0.012f);
    }
    return strings;
}

Shape MakeJarShelf(float length, int seed)
{
    constexpr float board = 0.035f, depth = 0.19f, widest = 0.17f;
    constexpr Vec3f fillings[] = { { 0.8f, 0.12f, 0.1f },   { 0.95f, 0.65f, 0.15f }, { 0.35f, 0.5f, 0.15f },
                                   { 0.45f, 0.15f, 0.35f }, { 0.9f, 0.85f, 0.7f },   { 0.25f, 0.35f, 0.6f } };

    Shape shelf = Oak().Box({ -length / 2, -board, -depth }, { length / 2, 0, 0 });
    for (const float side : Sides)
        shelf.Beam({ side * (length / 2 - 0.15f), -0.16f, -0.02f }, { side * (length / 2 - 0.15f), -board, -0.8f * depth }, 0.016f);
    // As many jars as get 0.17 each. The broadest lid is 2 * 1.1 * 0.072 = 0.158 wide, so
    // neighbours can't touch. A shorter shelf stays empty.
    const int count = static_cast<int>(length / widest);
    for (int jar = 0; jar < count; ++jar) {
        // Centres the row: five jars stand from -0.34 to 0.34.
        const float x      = widest * (static_cast<float>(jar) - 0.5f * static_cast<float>(count - 1)),
                    height = 0.12f + 0.1f * Random(jar, seed, 42), radius = 0.05f + 0.022f * Random(jar, seed, 43);
        // The remainder keeps the index inside the table even if Random yields exactly 1.
        const Vec3f color = fillings[static_cast<size_t>(Random(jar, seed, 44) * std::size(fillings)) % std::size(fillings)];
        shelf.Use("PAINT").At({ x, 0, -0.1f }).Tint(color, 1).Cylinder(radius, radius, height, 14);
        shelf.At({ x, height, -0.1f }).Tint(jar % 2 ? Crockery : Hessian, 1).Cylinder(1.1f * radius, 0.9f * radius, 0.025f, 14);
    }
    return shelf;
}

// Draws onto the wall it is given and returns the same shape for chaining. It leaves the pen on
// bricks, so a caller has to choose material and tint again.
Shape& AddBrickArch(Shape& wall, float half, float height)
{
    // From the wall over their face to the inside, in one piece each: stones of their own would gape along a bow.
    constexpr Vec2f profile[] = { { 0.09f, 0 }, { 0.09f, -0.05f }, { -0.01f, -0.05f }, { -0.01f, 0 } };
    wall.Use("BRICKS", 2).Tint({}, 0.2f);
    for (size_t side = 0; side + 1 < std::size(profile); ++side) {
        // In the profile x is the distance outwards from the opening's edge and y is the depth.
        // The three strips share their corners, which keeps them joined all along the bow.
        const Vec2f from = profile[side], way = profile[side + 1] - from;
        wall.Sheet(1, 20, { (std::abs(way.x) + std::abs(way.y)) / 0.4f, 4 }, [&](float u, float v) {
            const Vec2f edge = from + way * u;
            // Half an ellipse, from the high x over the top to the low x. The edge offset goes
            // onto both half axes.
            return Vec3f{ (half + edge.x) * std::cos(K_Pi * v), (height + edge.x) * std::sin(K_Pi * v), edge.y };
        });
    }
    return wall;
}

Shape MakeNiche(bool isLit)
{
    constexpr float half = 0.19f, height = 0.34f, sill = 0.04f, candle = 0.09f;
    constexpr Vec3f depth{ 0.07f, 0.06f, 0.05f }, lit{ 1, 0.62f, 0.26f }, clay{ 0.5f, 0.27f, 0.15f };

    Shape niche = Shape().Use("STONE").Sheet(16, 5, { 1, 1 }, [](float u, float v) {
        return Vec3f{ half * v * std::cos(K_Pi * u), height * v * std::sin(K_Pi * u), -0.004f };
    });
    // Recolours every vertex the shape has so far, so this must come before the arch, the sill and
    // what stands on it. The glow is strongest at the flame, at 0.12, and is gone 0.3 away. Uv
    // comes from the position, as the sheet's own would pinch the stone towards the centre.
    for (writer::MeshVertex& vertex : niche.Mesh.Vertices) {
        const float light = isLit ? Smooth(0.3f, 0, Vec3f::Distance(vertex.Position, { 0, candle + 0.03f, 0 })) : 0;
        vertex.Uv         = Vec2f{ vertex.Position.x, -vertex.Position.y } / 0.5f;
        vertex.Color      = Vec4f::FromVec3(Mix(depth, lit, light));
        vertex.Color.w    = 0.9f;
    }
    AddBrickArch(niche, half, height);
    niche.Use("STONE", 0.5f).Tint({}, 0.1f).Box({ -half - 0.12f, -sill, -0.1f }, { half + 0.12f, 0, 0 });
    if (isLit) {
        niche.Use("PAINT").Tint(Crockery, 1).At({ 0, 0, -0.05f }).Cylinder(0.04f, 0.045f, 0.012f).Cylinder(0.018f, 0.016f, candle, 10);
        // The flame is still drawn in the candle's frame and starts at 0.115 - 0.026 = 0.089, just
        // inside the candle's top at 0.09. The last At puts the pen back at the origin.
        return niche.Use("CANDLELIGHT").Tint({}, 0).Ball({ 0, candle + 0.025f, 0 }, { 0.01f, 0.026f, 0.01f }, 8).At({});
    }
    // Widest, 0.05, at about a third of the height. From about 0.77 on, min holds the sine at zero
    // and the neck stays straight at 0.025; without it the sine would turn negative and pinch the
    // neck to about 0.007.
    niche.Use("PAINT").Tint(clay, 1).At({ -0.03f, 0, -0.05f }).Barrel(0.15f, [](float up) {
        return 0.025f + 0.025f * std::sin(K_Pi * std::min(1.0f, 0.15f + 1.1f * up));
    });
    return niche.At({ 0.09f, 0, -0.05f }).Tint(Crockery, 1).Cylinder(0.022f, 0.028f, 0.05f, 12).At({});
}

Shape MakeCoats()
{
    constexpr struct {
        float Place, Length, Width;
        Vec3f Color;
    } coats[]              = { { -0.39f, 0.62f, 0.11f, { 0.2f, 0.27f, 0.2f } }, { -0.1f, 0.52f, 0.09f, { 0.42f, 0.14f, 0.1f } } };
    constexpr float collar = 0.03f, peg = 0.07f;

    Shape pegs = Oak().Box({ -0.56f, -0.035f, -0.025f }, { 0.56f, 0.035f, 0 }).Tint(DarkOak, 0.3f);
    for (const float x : { -0.39f, -0.1f, 0.16f, 0.42f })
        pegs.Beam({ x, 0, -0.02f }, { x, 0.025f, -peg }, 0.011f);
    for (const auto& [place, length, width, color] : coats)
        pegs.Use("PLASTER", 0.2f).Tint(color, 0.85f).Sheet(20, 8, { 2, 3 }, [=](float u, float v) {
            // From the collar to the shoulders within the first 16% of the length, then slowly
            // wider to 1.15 of the width at the hem.
            const float out  = std::lerp(collar, width * (0.8f + 0.35f * v), Smooth(0, 0.16f, v));
            // Four folds round the front, which are flat at the collar and grow to 18% at the hem.
            const float fold = 1 + 0.18f * v * std::cos(8 * K_Pi * u);
            return Vec3f{ place - out * std::cos(K_Pi * u), 0.02f - length * v, -0.02f - 0.6f * out * std::sin(K_Pi * u) * fold };
        });
    const Shape hat =
        Shape().Use("PLASTER", 0.2f).Tint({ 0.3f, 0.2f, 0.12f }, 0.85f).Cylinder(0.12f, 0.12f, 0.008f, 18).Barrel(0.07f, [](float up) {
            // 1.02 keeps the root above zero at the very top, where the crown closes to about
            // 0.01.
            return 0.07f * std::sqrt(1.02f - up * up * up);
        });
    // Turned the other way from Toppled: the brim lies towards the wall and the crown points into
    // the room.
    Attach(pegs, hat, { 0.16f, -0.06f, -0.03f }, Quat::SetAxisAngle(-QuarterTurn, { 1, 0, 0 }));
    return pegs;
}

Shape MakeTools()
{
    Shape tools = Oak().Box({ -0.56f, -0.03f, -0.03f }, { 0.56f, 0.03f, 0 });
    tools.Use("METAL").Tint(Iron, 0.85f);
    for (const float x : { -0.36f, 0.0f, 0.25f, 0.44f })
        tools.Beam({ x, 0, -0.02f }, { x, 0.02f, -0.07f }, 0.007f);
    // A hoop's middle is its own radius below 0.01, so both hang from the same peg by their tops.
    // The smaller one lies 0.002 further out.
    for (const float radius : { 0.17f, 0.15f })
        AddRing(tools, { -0.36f, 0.01f - radius, -0.03f - 0.1f * (0.17f - radius) }, radius, 0.008f);
    tools.Use("PLASTER", 0.1f).Tint(Hessian, 0.9f);
    // A coil of four loops, each a bit aside and 0.011 nearer to the room, with two radii by turns
    // so that they don't look like one tube.
    for (int turn = 0; turn < 4; ++turn) {
        const float radius = 0.1f + 0.006f * static_cast<float>(turn % 2);
        AddRing(tools, { 0.004f * static_cast<float>(turn), -radius, -0.025f - 0.011f * static_cast<float>(turn) }, radius, 0.008f);
    }
    tools.Use("PLANKS", 0.4f).Tint(DarkOak, 0.1f).Beam({ 0.25f, 0.02f, -0.045f }, { 0.25f, -0.26f, -0.045f }, 0.011f);
    tools.Box({ 0.18f, -0.34f, -0.08f }, { 0.32f, -0.25f, -0.01f }).Box({ 0.41f, -0.08f, -0.055f }, { 0.47f, 0.02f, -0.035f });
    return tools.Use("METAL").Tint({ 0.5f, 0.5f, 0.52f }, 0.6f).Box({ 0.415f, -0.38f, -0.048f }, { 0.465f, -0.08f, -0.042f });
}

Shape MakeCartWheel(float radius)
{
    constexpr int spokes = 8;

    Shape wheel = Deal();
    AddRing(wheel, { 0, radius, -0.04f }, radius - 0.03f, 0.026f);
    for (int spoke = 0; spoke < spokes; ++spoke) {
        // The 0.3 turns the wheel by 13.5 degrees, so that no spoke stands upright or level. The
        // spokes end inside the rim.
        const float turn = 2 * K_Pi * (static_cast<float>(spoke) + 0.3f) / spokes;
        wheel.Beam({ 0, radius, -0.04f }, Vec3f{ 0, radius, -0.04f } + Vec3f{ std::cos(turn), std::sin(turn), 0 } * (radius - 0.04f),
                   0.013f);
    }
    wheel.Tint(DarkOak, 0.5f).Ball({ 0, radius, -0.04f }, { 0.055f, 0.055f, 0.045f }, 12);
    wheel.Use("METAL").Tint(Iron, 0.85f);
    // The tyre reaches 0.004 beyond the radius and the wooden rim stops 0.004 short of it, so the
    // iron shows all round.
    AddRing(wheel, { 0, radius, -0.04f }, radius - 0.006f, 0.01f);
    return wheel;
}

Shape MakeBrickPatch(float width, float height, int seed)
{
    constexpr float course = 0.075f, proud = 0.008f, ragged = 0.35f;

    Shape     patch = Shape().Use("BRICKS", 0.9f).Tint({ 0.3f, 0.27f, 0.24f }, 0.3f);
    // Whole courses only: a height of 0.5 gives 6 and ends at 0.45.
    const int rows  = static_cast<int>(height / course);
    for (int row = 0; row < rows; ++row) {
        // Narrow at the bottom and top and broad between. With 6 rows the first and the last both
        // get about 0.34.
        const float low   = course * static_cast<float>(row),
                    bulge = std::sin(K_Pi * (static_cast<float>(row) + 0.7f) / (static_cast<float>(rows) + 0.4f));
        // Each side has a draw of its own, so the patch is uneven. The two shares add up to 1, and
        // no course goes beyond half the width.
        const auto end    = [&](int side) { return width / 2 * (bulge * (1 - ragged) + ragged * Random(row, seed, 50 + side)); };
        patch.Box({ -end(0), low, -proud }, { end(1), low + course, 0 });
    }
    return patch;
}

Shape MakeRagRug(float radius)
{
    constexpr Vec3f rags[] = { { 0.42f, 0.13f, 0.1f }, { 0.8f, 0.7f, 0.5f }, { 0.16f, 0.26f, 0.36f }, { 0.7f, 0.42f, 0.16f } };
    constexpr float plait = 0.055f, low = 0.003f, rise = 0.0006f;

    Shape rug = Shape().Use("PLASTER", 0.12f);
    // Discs stacked from the widest to the smallest. Each is 0.0006 higher than the one before, or
    // the larger would hide it, and leaves a ring of 0.055 in view. A radius of 0.3 gives six;
    // zero or less gives none.
    for (int ring = 0; radius - plait * static_cast<float>(ring) > 0; ++ring) {
        const float out = radius - plait * static_cast<float>(ring), height = low + rise * static_cast<float>(ring);
        rug.Tint(rags[static_cast<size_t>(ring) % std::size(rags)], 0.9f).Cylinder(out, out, height, 32);
    }
    return Unsolid(rug);
}

Shape MakePumpkins()
{
    constexpr Vec3f rind{ 0.9f, 0.42f, 0.08f }, stalk{ 0.35f, 0.4f, 0.15f };
    constexpr int   ribs = 8;

    Shape pile;
    pile.Use("PAINT");
    // Each vector holds x, z and the radius, not a place.
    for (const auto& [x, z, radius] : { Vec3f{ -0.2f, -0.2f, 0.17f }, { 0.13f, -0.17f, 0.13f }, { 0, -0.42f, 0.1f } }) {
        for (int rib = 0; rib < ribs; ++rib) {
            const float turn = 2 * K_Pi * static_cast<float>(rib) / ribs;
            // Ribs are tall balls set round the middle. They reach 0.45 + 0.55 = 1 radius
            // outwards, and being 0.75 both in half height and in lift, they rest on the floor.
            pile.At({ x, 0.75f * radius, z }, turn)
                .Tint(rind * (rib % 2 ? 1 : 0.9f), 1)
                .Ball({ 0, 0, 0.45f * radius }, { 0.42f * radius, 0.75f * radius, 0.55f * radius }, 10);
        }
        pile.At({ x, 0, z }).Tint(stalk, 1).Beam({ 0, 1.3f * radius, 0 }, { 0.15f * radius, 1.75f * radius, 0 }, 0.1f * radius);
    }
    return pile;
}

// ---- Putting them ----------------------------------------------------------------------------------------------------

void KeepOffWalls(Spot in, const std::vector<Vec3f>& walls)
{
    constexpr float unclimbable = 1.2f;

    // Walls run between neighbouring points in the order given, and the last isn't joined to the
    // first. Fewer than two points do nothing.
    for (size_t i = 1; i < walls.size(); ++i)
        KeepOffWall(in, walls[i - 1], walls[i], unclimbable);
}

void PutDoorstep(Spot in, const Vec3f& place, float width, float heading)
{
    constexpr float height = 0.035f;

    const Vec3f left{ -width / 2, 0, 0 }, right{ width / 2, 0, 0 };
    Shape       step;
    step.Use("STONE", 0.9f).Tint({ 0.4f, 0.36f, 0.3f }, 0.3f).Box(left - Vec3f{ 0, 0, ViewsRoom }, right + K_UpAxis * height);
    // The wall is given in the step's own coordinates, so it turns with the heading. It runs along
    // z 0, the door's side, while the step reaches out from there by ViewsRoom.
    KeepOffWalls(in.Build(Unsolid(step), place, heading), { right, left });
}

/// Only its foot casts a shadow: that of the whole would fall on its own side, too, with a jagged edge.
void PutSack(Spot in, const Vec3f& place, float heading)
{
    constexpr float foot = 0.19f, low = 0.008f;

    // The sack is made once for the level and then put by its name, so changes to the shape belong
    // in here, and place and heading outside.
    if (in.GetLevel().IsFirst("SACK")) {
        Shape sack;
        sack.Use("CLOTH", 0.12f).Tint({ 0.5f, 0.38f, 0.22f }, 0.65f).Ball({ 0, 0.12f, 0 }, { 0.18f, 0.23f, 0.16f }, 18);
        sack.At({ 0, 0.33f, 0 }).Cylinder(0.035f, 0.075f, 0.07f, 12);
        sack.Mesh.Cylinders = { { {}, K_UpAxis * 0.36f, 0.11f, SurfaceFlag::Solid } };  // whoever leaps onto it has a hold there
        AddWithShadow(in.GetLevel(), "SACK", sack, Shape().Use("PLASTER").Cylinder(foot, foot, low, 18));
    }
    PutWithShadow(in, "SACK", place, heading);
}

void PutCaskStairs(Spot in, const Vec3f& corner)
{
    constexpr struct {
        Vec3f Place;
        float Height, End;
    } stairs[] = { { { -1.28f, 0, 0.4f }, 0.24f, -1.165f },
                   { { -1.05f, 0, 0.4f }, 0.24f, -0.9f },
                   { { -0.7f, 0, 0.3f }, 0.46f, -0.55f },
                   { { -0.3f, 0, 0.35f }, 0.68f, 0 } };

    constexpr float belly = 0.41f;  // of the height

    // Boards that reach to the casks' bellies are seen behind them. The gaps around these are filled, too.
    Shape                       steps = Oak();
    std::vector<writer::Bounds> filling;
    // start carries the end of one step over as the beginning of the next, so the steps join
    // without gaps: -1.4 to -1.165, then on to -0.9. The entries must therefore stay in order of
    // rising x.
    for (float start = -1.4f; const auto& [place, height, end] : stairs) {
        Shape cask          = Unsolid(MakeCask(height));  // the eye may get into it
        cask.Mesh.Cylinders = { { {}, K_UpAxis * height, belly * height, SurfaceFlag::Solid | ToSurfaceFlags(FloorKind::Wood) } };
        BuildRoundWithShadow(in, cask, corner + place);
        const Vec3f from{ std::exchange(start, end), 0, 0 }, to{ end, height - 0.02f, place.z };
        // The visible boards stop behind the cask, 0.42 of its height short of its middle. The
        // collision below goes on to the middle and closes the gaps beside it.
        steps.Box(from, to - K_ForwardAxis * (0.42f * height));
        filling.push_back({ from, to });
        // A lid as wide as the step: nobody has to hit a round top.
        const writer::Bounds lid{ { from.x, height - 0.005f, 0 }, { end, height + 0.015f, place.z + belly * height } };
        steps.Box(lid.Min, lid.Max);
        filling.push_back(lid);
    }
    // Built last, as one piece with the boxes of all steps. The casks are already in place and
    // bring their own cylinders.
    in.Build(WithBoxes(steps, filling), corner);
}

void PutLantern(Spot in, const Vec3f& flame, float chain, float range)
{
    constexpr float half = 0.05f, height = 0.07f;

    Shape lantern;
    AddLampGlass(lantern.Use("CANDLELIGHT").At({ 0, -height, 0 }), 1.2f * half, 1.2f * half, 2 * height);
    // Back to the flame as origin: the chain and the posts are measured from it, and would
    // otherwise hang 0.07 too low.
    lantern.At({});
    lantern.Use("METAL").Tint(Iron, 0.9f).Beam({ 0, height, 0 }, { 0, chain, 0 }, 0.006f);
    for (const float x : Sides)
        for (const float z : Sides)
            lantern.Beam({ x * half, -height, z * half }, { x * half, height, z * half }, 0.007f);
    // The roof covers the chain's lower end, which starts at 0.07. The chain therefore has to be
    // longer than the roof's tip at 0.14 to be seen.
    lantern.At({ 0, height, 0 }).Cylinder(0.095f, 0, 0.07f, 8).At({ 0, -height - 0.015f, 0 }).Cylinder(0.06f, 0.08f, 0.015f, 8);
    lantern.Mesh.IsSolid = false;
    in.Build(lantern, flame);

    PutLight(in, flame, { .Color = { 0.44f, 0.33f, 0.18f }, .FadeStart = 0.3f, .Range = range });
}

void PutHearthFire(Spot in, const Vec3f& place, const Vec3f& lightPlace)
{
    constexpr Vec3f firelight{ 0.8f, 0.42f, 0.14f };
    constexpr Spray flames{ .Color    = { 1, 0.42f, 0.1f },
                            .Count    = 70,
                            .Size     = 0.24f,
                            .Growth   = 0.25f,
                            .Speed    = 0.5f,
                            .Spread   = 0.05f,
                            .Lifetime = 0.7f,
                            .Radius   = 0.17f };
    constexpr Spray embers{ .Color = { 1, 0.7f, 0.3f }, .Count = 8, .Size = 0.02f, .Speed = 0.5f, .Spread = 0.4f, .Lifetime = 1.3f };

    Level& level = in.GetLevel();
    // The effect is offered under its name before it is put by that name. Flames and embers are
    // one effect, but the light has a place of its own, so it can stand clear of the masonry.
    OfferEffect(level, "FX_HEARTH", { flames.Steady(level), embers.Steady(level) });
    in.Put("FX_HEARTH", place);
    PutFirelight(in, lightPlace, { .Color = firelight, .FadeStart = 0.3f, .Range = 3.4f });
}
