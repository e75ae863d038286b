/*
 * Fills the barn with bales, heaps, sheaves, barrels, sacks and tools, and hangs what moves in it:
 * the sacks on ropes and the scales. What stands still goes into a Joinery through FillStores;
 * what moves is built into the Level as Spots that carry animations. Variation comes from Roll,
 * which depends on the place alone, so no random state is kept and the order of the pieces doesn't
 * change their looks. HangScales returns its animations without starting them, which is left to
 * its caller. Several places and heights here are matched by numbers in BarnPlay.cpp, so both have
 * to change together.
 */
#include "Levels/Barn/BarnParts.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Pieces/Carriables.h"
#include "Pieces/Guidance.h"
#include "Pieces/Mice.h"

namespace barn {
namespace {

constexpr Vec3f Up{ 0, 1, 0 }, Twine{ 0.5f, 0.3f, 0.2f }, BaleTwine{ 1, 0.42f, 0.22f };

/// Always the same for a place.
float Roll(const Vec3f& place, int which)
{
    // The weighted sum is cut to a whole number, so {0.45, 0, 0} gives 16 (from 16.65). Places
    // whose sums fall on the same number get the same rolls. For one place, different values of
    // which keep the rolls apart, so a caller that needs several must give each its own index.
    return Random(static_cast<int>(37 * place.x + 101 * place.y + 531 * place.z), which, 9);
}

/// Loose stalks on the ground around a place.
void Litter(Joinery& joinery, const Vec3f& place, float radius, int stalks)
{
    Shape& litter = joinery.Trim(Straw);
    for (int i = 0; i < stalks; ++i) {
        // Half the length, as the quad runs from -length to length: a stalk is 0.08 to 0.18 long.
        // Four rolls belong to each stalk, hence the 4 * i.
        const float length = 0.04f + 0.05f * Roll(place, 4 * i), width = 0.002f;
        // The root spreads the stalks evenly over the disc: a roll of 0.25 lands at half the
        // radius, within which lies a quarter of the area. Without it they would crowd in the
        // middle. The small lift keeps them from lying in the same plane as the ground.
        litter.At(place + Around(2 * K_Pi * Roll(place, 4 * i + 1)) * (radius * std::sqrt(Roll(place, 4 * i + 2))) + Up * 0.006f,
                  2 * K_Pi * Roll(place, 4 * i + 3));
        litter.Quad({ -width, 0, -length }, { -width, 0.008f, length }, { width, 0.008f, length }, { width, 0, -length });
    }
}

void StackBales(Joinery& joinery, const Vec3f& foot, int count, float width = BaleSize.x)
{
    // The greatest half length that Litter makes, 0.04 + 0.05. Taken off the radius on top of a
    // stack, it keeps the stalks there from sticking out over the edge.
    constexpr float longestStalk = 0.09f;
    const Vec3f     size{ width, BaleSize.y, BaleSize.z }, half{ width / 2, 0, BaleSize.z / 2 };

    for (int i = 0; i < count; ++i)
        joinery.Apart([&] {  // each, so that the others stay in sight
            const Vec3f place = foot + Up * (BaleSize.y * static_cast<float>(i));
            LayBale(joinery, place, size);
            // A single bale up on a loft is left out, such as those at 1.85 and 7.9 in FillStores.
            // The comparison with 0 is exact, so a stack on the ground must be given a foot of
            // exactly 0.
            if (count > 1 || foot.y == 0)
                joinery.KeepEyeOut(place - half, place + half + Up * BaleSize.y);
            if (i + 1 == count)
                Litter(joinery, place + Up * (BaleSize.y - 0.004f), std::min(half.x, half.z) - longestStalk, 25);
        });
    if (foot.y == 0)
        Litter(joinery, foot, 0.7f, 90);
}

/// Low enough to be walked over.
void Heap(Joinery& joinery, const Stuff& what, const Vec3f& place, float radius)
{
    const float  height = 0.36f * radius;
    Shape&       heap   = joinery.Trim(what).At(place);
    // Other pieces of the same stuff may have left vertices in this mesh already. Remembering
    // where the new ones begin keeps the loop below from changing the mapping of those.
    const size_t first  = heap.Mesh.Vertices.size();
    // From the middle (v = 0) to the rim (v = 1), with five shallow bulges around it. The hypot
    // rounds the tip: the top is at 1.04 - 0.15 = 0.89 of the height, and the rim at about 0.03.
    // With a radius of 0.8 the top lies at 0.256, which is why the star on that heap in
    // BarnPlay.cpp floats at 0.26.
    heap.Sheet(24, 8, { 1, 1 }, [=](float u, float v) {
        return Around(-2 * K_Pi * u) * (radius * v * (1 + 0.05f * std::sin(10 * K_Pi * u)))
             + Up * (height * (1.04f - std::hypot(v, 0.15f)));
    });
    for (writer::MeshVertex& vertex : std::span(heap.Mesh.Vertices).subspan(first))  // from above: grains are alike all over it
        vertex.Uv = { vertex.Position.x / what.Repeat, -vertex.Position.z / what.Repeat };
    // Its 0.88 of the height ends just under the tip at 0.89, so the two shapes agree where
    // somebody stands on top.
    joinery.Hull(what).At(place).Cylinder(radius, 0.1f * radius, 0.88f * height);
}

/// Tied in the middle, with its ears up.
void StandSheaf(Joinery& joinery, const Vec3f& place, float height)
{
    constexpr float tie = 0.55f, foot = 0.22f, waist = 0.13f, head = 0.25f;  // shares of the height
    constexpr int   stalks = 12;

    // Below the tie the sheaf narrows from foot to waist, above it widens from waist to head, and
    // both halves meet at the waist. The crown shrinks to 0 at v = 1 and so closes the top; the
    // max keeps rounding from putting a negative number under the root.
    joinery.Trim(Straw).At(place).Sheet(24, 10, { 2, height / Straw.Repeat }, [=](float u, float v) {
        const float reach = v < tie ? std::lerp(foot, waist, Smooth(0, tie, v)) : std::lerp(waist, head, Smooth(tie, 0.9f, v));
        const float crown = std::sqrt(std::max(1 - std::pow(v, 14.0f), 0.0f));
        return Around(2 * K_Pi * u) * (height * reach * crown * (1 + 0.08f * std::sin(16 * K_Pi * u))) + Up * (height * v);
    });
    // The ridges of the straw reach 1.08 of the waist, so 1.17 keeps the twine outside them all
    // the way round.
    joinery.Trim(Sacking)
        .Tint(Twine, 1)
        .At(place + Up * (height * (tie - 0.02f)))
        .Cylinder(1.17f * height * waist, 1.17f * height * waist, 0.025f);
    Shape& ears = joinery.Trim(Straw).At(place);
    for (int i = 0; i < stalks; ++i) {
        const Vec3f out = Around(2 * K_Pi * Roll(place, 2 * i));
        ears.Beam(out * (height * waist) + Up * (height * 0.7f),
                  out * (height * (0.2f + 0.16f * Roll(place, 2 * i + 1))) + Up * (1.08f * height), 0.004f);
    }
}

/// They fill the corner of two walls, where the view would have no room behind him. Who looks along the heading has it behind him.
void StackSheaves(Joinery& joinery, const Vec3f& corner, float heading, float radius)
{
    // The middle sheaf stands nearer to the corner than its two neighbours, which makes a fan that
    // opens along the heading. The heading therefore has to point from the corner into the room.
    for (const float side : { -0.5f, 0.0f, 0.5f })
        joinery.Apart([&] {
            const Vec3f foot = corner + Around(heading + side, radius * (side == 0 ? 0.45f : 0.68f));
            // The sides -0.5, 0 and 0.5 become the roll indices 2, 3 and 4. The height is 1.5 to
            // 1.7 times the radius, and the solid cylinder below, at 2.6 times, stands well above
            // the ears.
            StandSheaf(joinery, foot, radius * (1.5f + 0.2f * Roll(corner, static_cast<int>(3 + 2 * side))));
            // The eye may go in among them.
            joinery.Trim(Straw).Mesh.Cylinders.push_back({ foot, foot + Up * (2.6f * radius), 0.33f * radius, SurfaceFlag::Solid });
        });
    Litter(joinery, corner, 1.5f * radius, 160);
}

void StandBarrel(Joinery& joinery, const Vec3f& place, float height)
{
    constexpr float repeat = 0.5f;

    // The share goes from 0 at the bottom to 1 at the top: 0.3 of the height at both ends, 0.38 in
    // the middle. The hoops ask the same function at their lower and upper edges, and so follow
    // the bulge.
    const auto  radiusAt = [=](float share) { return height * (0.3f + 0.08f * std::sin(K_Pi * share)); };
    // PutRims in BarnPlay.cpp gives each barrel a rim of 0.48 of its height, twice this half. If
    // one changes, the edge that can be caught no longer fits the block.
    const Vec3f half{ 0.24f * height, 0, 0.24f * height };
    joinery.Apart([&] {  // the eye may get into it
        Shape& barrel = joinery.Trim({ Boards.Material, repeat }).At(place).Barrel(height, radiusAt);
        barrel.Mesh.Cylinders.push_back({ place, place + Up * height, 0.36f * height, SurfaceFlag::Solid });
        for (const float hoop : { 0.06f, 0.28f, 0.66f, 0.88f })
            joinery.Trim(Iron)
                .Tint({}, 0.5f)
                .At(place + Up * (height * hoop))
                .Cylinder(radiusAt(hoop) + 0.005f, radiusAt(hoop + 0.06f) + 0.005f, 0.06f * height, 16);
        joinery.Obstacle(Boards, place - half, place + half + Up * height);
    });
}

void StandSack(Joinery& joinery, const Vec3f& place)
{
    constexpr Vec3f half{ 0.16f, 0, 0.15f };

    const float height = 0.36f + 0.08f * Roll(place, 0);
    // Sunk a little, so that the rounded lower edge leaves no gap above the floor.
    joinery.Block(Sacking, place - half - Up * 0.03f, place + half + Up * height, 0.12f);
    joinery.Trim(Sacking).At(place + Up * (height - 0.01f)).Cylinder(0.03f, 0.07f, 0.08f).Tint(Twine, 1).Cylinder(0.042f, 0.042f, 0.025f);
}

/// Lower than a double jump.
void SetHurdle(Joinery& joinery, const Vec3f& from, const Vec3f& to)
{
    constexpr float height = 0.4f, rail = 0.013f;
    constexpr Vec3f half{ 0.02f, 0, 0.02f };

    joinery.Apart([&] {
        for (const Vec3f& post : { from, (from + to) / 2, to })
            joinery.Trim(Oak).At(post).Cylinder(0.025f, 0.02f, height + 0.04f, 7);
        for (const float up : { 0.08f, 0.18f, 0.28f, height - rail })
            joinery.Trim(Boards).Beam(from + Up * up, to + Up * up, rail);
        // The box lies along the axes, so from must not be greater than to in x or z, and a
        // slanting hurdle would block the whole rectangle between its ends. The three in FencePen
        // all run from west to east. For a hurdle at an angle there is MakeHurdle, whose box is
        // turned with it.
        joinery.Trim(Oak).Mesh.Boxes.push_back({ { from - half, to + half + Up * height }, SurfaceFlag::Solid });  // the eye may pass
    });
}

void FencePen(Joinery& joinery)
{
    // Half the gap in the north side, which is 0.6 wide and centred on Pen.x, where PutHazards
    // sets the airlock. The wall at x = 0 closes the west, and no hurdle is set on the east side:
    // the way from Pen in PutWaysInAndOut leads out there.
    constexpr float east = Pen.x + PenHalf, hatch = 0.3f, trough = PenHalf - 0.03f;

    SetHurdle(joinery, { 0, 0, Pen.z - PenHalf }, { east, 0, Pen.z - PenHalf });
    SetHurdle(joinery, { 0, 0, Pen.z + PenHalf }, { Pen.x - hatch, 0, Pen.z + PenHalf });
    SetHurdle(joinery, { Pen.x + hatch, 0, Pen.z + PenHalf }, { east, 0, Pen.z + PenHalf });
    Litter(joinery, Pen, PenHalf, 900);
    joinery.Block(Oak, { 0.05f, 0, Pen.z - trough }, { 0.27f, 0.16f, Pen.z + trough });
    joinery.Trim(Barley).Box({ 0.08f, 0.16f, Pen.z - trough + 0.03f }, { 0.24f, 0.165f, Pen.z + trough - 0.03f });
}

/// It stops nobody, but beside the eye it is seen through: for that it reaches farther than what keeps him off the wall.
void LeanWheel(Joinery& joinery, const Vec3f& foot, float heading)
{
    constexpr int   spokes = 12;
    constexpr float radius = 0.42f, depth = 0.2f;

    // A point on the leaning wheel, by the number of the spoke, which may be a fraction, and the
    // distance from the hub. The lean comes from z falling with height: 0.14 at the floor, about
    // 0.03 at the top, 0.84 up.
    const auto onRim = [](float spoke, float reach) {
        const float angle = 2 * K_Pi * spoke / spokes, up = radius + reach * std::cos(angle);
        return Vec3f{ reach * std::sin(angle), up, 0.14f - 0.13f * up };
    };
    Shape& wheel = joinery.Trim(Oak).Tint({ 1, 0.5f, 0.4f }, 1).At(foot, heading).Ball(onRim(0, 0), { 0.07f, 0.07f, 0.06f });
    // Each piece of the rim spans 1.1 spokes instead of 1, so that neighbours overlap and no gap
    // shows at the corners.
    for (float spoke = 0; spoke < spokes; ++spoke)
        wheel.Beam(onRim(spoke, 0), onRim(spoke, radius), 0.012f).Beam(onRim(spoke - 0.55f, radius), onRim(spoke + 0.55f, radius), 0.022f);

    // The bounds lie along the axes, so they fit closely at quarter turns, as with both wheels in
    // FillStores. With heading 0 they cover 0.42 to either side, 0.84 upwards and 0.2 out from the
    // wall.
    const Vec3f    out{ std::sin(heading), 0, std::cos(heading) };
    writer::Bounds room;
    for (const float aside : { -radius, radius }) {
        room.Add(foot + Up.Cross(out) * aside);
        room.Add(foot + Up.Cross(out) * aside + out * depth + Up * (2 * radius));
    }
    wheel.Mesh.Boxes.push_back({ room, SurfaceFlag::Swings });
}

/// A fork and a malt shovel.
void LeanTools(Joinery& joinery, const Vec3f& foot, float heading)
{
    Shape& tools = joinery.Trim(Boards).At(foot, heading);
    tools.Beam({ 0, 0, 0.15f }, { 0, 0.85f, 0.05f }, 0.011f).Beam({ -0.07f, 0.85f, 0.05f }, { 0.07f, 0.85f, 0.05f }, 0.011f);
    for (const float x : { -0.065f, 0.0f, 0.065f })
        tools.Beam({ x, 0.85f, 0.05f }, { x, 1.07f, 0.05f }, 0.006f);
    tools.Box({ 0.2f, 0, 0.1f }, { 0.38f, 0.24f, 0.115f }).Beam({ 0.29f, 0.2f, 0.11f }, { 0.29f, 0.9f, 0.02f }, 0.011f);
}

/// From the press through the loft, to where the flask is filled.
void LayOilPipe(Joinery& joinery)
{
    constexpr Vec3f spout = OilTap + Up * 0.52f, bend = spout + Vec3f{ 0.6f, 0.1f, 0 };

    joinery.Trim(Iron).Tint({ 1, 0.55f, 0.3f }, 1).Beam(spout, bend, 0.016f).Beam(bend, { bend.x, LoftHeight + 0.2f, bend.z }, 0.016f);
    joinery.Trim(Iron)
        .Tint({ 1, 0.8f, 0.35f }, 1)
        .Ball(spout, { 0.03f, 0.03f, 0.03f })
        .At(spout - Up * 0.06f)
        .Cylinder(0.012f, 0.018f, 0.06f);
}

/// Bunches that dry along the edge of a loft.
void HangHops(Joinery& joinery, float west, float east, float front)
{
    // The east end is left out: from 0.2 to 1 there are bunches at 0.2, 0.53 and 0.86.
    for (float x = west; x < east; x += 0.33f) {
        const Vec3f nail{ x, LoftHeight - 0.16f, front + 0.06f };
        const float length = 0.16f + 0.1f * Roll(nail, 0);
        // Rounding picks one of two tints instead of a blend: a roll from 0.7 upwards gives the
        // second, anything below it the first.
        joinery.Trim({ Straw.Material, 0.2f })
            .Tint(Mix({ 0.55f, 0.85f, 0.5f }, { 0.85f, 0.6f, 1 }, std::round(Roll(nail, 1) - 0.2f)), 1)
            .At(nail - Up * length)
            .Cylinder(0.06f, 0.006f, length, 7)
            .Ball({}, { 0.06f, 0.04f, 0.06f }, 7);
    }
}

constexpr Vec3f OnWeight{ 0, 0.15f, 0 };  ///< from its pan
constexpr float WatchesFloor = -K_Pi / 2;

/// A mouse, when the other pan sinks: the first time high up, and head over heels; the second time he turns round to cheer. It lands where
/// it sat.
writer::AnimFrame FlyingUp(Level& level, const Vec3f& seat)
{
    // The first sack has the second from 0 to 1 on the timeline, the second sack that from 1 to 2,
    // as in HangScales. The mouse is in the air from 0.06 to 0.95 and then from 1.06 to 1.6, so it
    // is back on its seat before the pause at 1.
    constexpr float heights[] = { 0.7f, 0.25f }, leaves = 0.06f, lands[] = { 0.95f, 0.6f };  // seconds after each sack
    constexpr int   keys = 12;
    constexpr Vec3f side{ 1, 0, 0 };

    writer::AddSound(level.File, "MOUSE_FLIES", Synth().Tone(0.3f, 1500, 3600, 0.3f).At(0.3f).Tone(0.25f, 3600, 2000, 0.25f).Once());
    const Quat        looks = TurnedTo(WatchesFloor);
    writer::AnimFrame flight;
    for (int sack = 0; sack < 2; ++sack) {
        const float start = static_cast<float>(sack);
        flight.Messages.push_back(SoundKey(start + leaves, "MOUSE_FLIES"));
        for (int key = 0; key <= keys; ++key) {
            const float share = static_cast<float>(key) / keys, time = start + std::lerp(leaves, lands[sack], share);
            // 4 * share * (1 - share) is 0 at both ends and 1 halfway, so the heights above are
            // the peaks. In the rotation, 1 - start gives a full turn for the first sack and none
            // for the second.
            flight.Position.push_back({ time, seat + Up * (heights[sack] * 4 * share * (1 - share)) });
            flight.Rotation.push_back({ time, looks * Quat::SetAxisAngle(-2 * K_Pi * share * (1 - start), side) });
        }
    }
    return flight;
}

/// Below a hook.
Shape MakeHungSack(float rope)
{
    constexpr Vec3f inShade{ 0.6f, 0.55f, 0.5f }, middle = Up * -0.2f, half{ 0.15f, 0.22f, 0.15f };

    Shape sack;
    // The origin is the hook and everything hangs below it, so that turning the Spot swings the
    // sack about its hook.
    sack.Use(Sacking.Material, Sacking.Repeat).Tint(inShade, 1).Beam({}, Up * -rope, 0.008f);
    sack.At(Up * -rope).Cylinder(0.03f, 0.06f, 0.07f).Ball(middle, half, 14);
    sack.Mesh.IsSolid = false;
    sack.Mesh.Boxes   = { { { Up * -rope + middle - half, Up * -rope + middle + half }, SurfaceFlag::Swings } };  // fades before the eye
    return sack;
}

/// Of a mouse, when its sack has struck somebody.
writer::AnimFrame Cheering(Level& level, const Vec3f& seat)
{
    constexpr int   hops = 3;
    constexpr float hop = 0.22f, height = 0.07f;

    // Called once for each swinging sack, but the sound belongs to the file and is added a single
    // time.
    if (level.IsFirst("MOUSE_CHEERS"))
        writer::AddSound(level.File, "MOUSE_CHEERS", Synth().Tone(0.1f, 2200, 3400, 0.3f).At(0.2f).Tone(0.1f, 2400, 3700, 0.3f).Once());
    writer::AnimFrame cheer{ .Duration = hops * hop, .AutoStart = false, .PlaysOnce = true };
    cheer.Messages = { SoundKey(0.01f, "MOUSE_CHEERS") };
    // Even keys are on the seat and odd ones in the air. With three hops the last key is 6, at
    // 0.66 seconds, so it ends where it sat.
    for (int key = 0; key <= 2 * hops; ++key)
        cheer.Position.push_back({ hop * static_cast<float>(key) / 2, seat + Up * (key % 2 ? height : 0) });
    return cheer;
}

/// No bale is as golden as the next one, and all are bleached on top.
void Weather(std::span<writer::MeshVertex> bale, const Vec3f& place, const Vec3f& size)
{
    constexpr Vec3f fresh{ 0.9f, 0.86f, 0.8f }, old{ 0.78f, 0.74f, 0.72f }, bleached{ 1, 1, 1 };
    constexpr float dent = 0.009f;

    const Vec3f own = Mix(fresh, old, Roll(place, 90));
    for (writer::MeshVertex& vertex : bale) {
        const Vec3f at = vertex.Position - place;
        // The shift of 1.3 makes most dents go inwards: a patch of 0.5 gives 0.009 * (1 - 1.3),
        // about -0.003. The position from before the shift is used for the colour, which darkens
        // to 0.72 at the foot.
        vertex.Position += vertex.Normal * (dent * (2 * Patches(at.x + at.y + 5 * place.x, at.z + 7 * place.y, 0.12f, 91) - 1.3f));
        vertex.Color = Vec4f::FromVec3(Mix(own * (0.72f + 0.28f * at.y / size.y), bleached, Smooth(0.6f, 1, vertex.Normal.y)));
    }
}

/// Stalks that stand off its sides and hang over its edges.
void Bristle(Shape& bale, const Vec3f& place, const Vec3f& size)
{
    constexpr int   stalks = 70;
    constexpr float width = 0.0026f, off = 0.03f;

    for (int i = 0; i < stalks; ++i) {
        // Six rolls for each stalk, starting at 100 to stay clear of the 90 that Weather uses for
        // the same place.
        const auto  roll = [&](int which) { return Roll(place, 100 + 6 * i + which); };
        const Vec3f out = Around(QuarterTurn * static_cast<float>(i % 4)), along = out.Cross(Up);
        // Compared with 0.5 and not with 0, because a quarter turn leaves a tiny remainder in the
        // part that should vanish.
        const float deep = std::abs(out.x) > 0.5f ? size.x / 2 : size.z / 2, broad = std::abs(out.x) > 0.5f ? size.z : size.x;
        // One roll decides twice: below 0.4 the stalk hangs from the top edge, and the rest are
        // spread from 0.41 to 0.95 of the height.
        const float height = size.y * (roll(0) < 0.4f ? 0.97f : 0.05f + 0.9f * roll(0));
        const Vec3f root   = place + out * (deep - 0.004f) + along * (0.92f * broad * (roll(1) - 0.5f)) + Up * height;
        const Vec3f tip    = root + (along * (2 * roll(2) - 1) + Up * (0.8f * roll(3) - 0.6f)).Normalize() * (0.04f + 0.05f * roll(4))
                        + out * (off * (0.3f + roll(5)));
        const Vec3f side = out.Cross(tip - root).Normalize() * width;
        bale.Quad(root - side, tip - side, tip + side, root + side);
    }
}

/// Over the beam, from a hook beside that. Answers its parts.
std::vector<Spot> SwingSack(Level& level, const Vec3f& hook, float overBeam, const std::string& name, float late = 0)
{
    constexpr float rope = 1.12f, reach = 0.335f, bracket = 0.025f, truss = 6;
    constexpr float period = 4.8f;  // seconds: whoever sets out from the loft when it is farthest away gets past it
    constexpr Vec3f sack   = Up * -(rope + 0.24f), room{ 0.24f, 0.5f, 0.24f };
    constexpr Vec3f rider  = Up * (0.04f - rope) + Vec3f{ -0.06f, 0, 0 };

    Shape arm;
    arm.Use(Oak.Material, Oak.Repeat).Beam(hook, { truss, hook.y, hook.z }, bracket);
    level.Build(Unsolid(arm), {});

    writer::AnimFrame swing = Sway({ 1, 0, 0 }, reach, period, late);
    if (level.IsFirst("ROPE_CREAKS"))
        writer::AddSound(level.File, "ROPE_CREAKS", Synth().Tone(0.22f, 210, 260, 0.12f).Hiss(0.2f, 700, 500, 0.08f).Once());
    swing.Messages  = { SoundKey(0.25f * period, "ROPE_CREAKS"), SoundKey(0.75f * period, "ROPE_CREAKS") };
    // The mouse and the blow are built on this Spot, so they swing with it and their places count
    // from the hook. The arm is built separately into the level and isn't among the parts
    // returned.
    const Spot hung = level.Build(MakeHungSack(rope), hook);
    hung.Animate(swing);
    const Spot mouse = hung.Build(MakeMouse(), rider, WatchesFloor);
    const Spot blow  = hung.PutVolume(
         { .Boxes = { { {}, room / 2 } }, .Anims = { mouse.Animate(Cheering(level, rider)) }, .Id = "ImpactVolumeAgent_G" }, sack);
    blow.Named(name).Define("NRJLOST 0");
    // It swings with the sack: so it counts from where that is when it meets him.
    const Vec3f landing = FarSpoon - Vec3f{ 0.5f, 0, 0.35f };
    // The way from the hook to the landing is turned back by the angle at which the sack hangs
    // over the beam, then made relative to the volume. At that angle the mark lies on the landing;
    // at another it swings away from it. A new hook therefore needs a new overBeam.
    blow.Mark("LANDING", Quat::SetAxisAngle(-overBeam, { 1, 0, 0 }).RotateVec3(landing - hook) - sack);
    return { hung, mouse, blow };
}

}  // namespace

void LayBale(Joinery& joinery, const Vec3f& place, const Vec3f& size)
{
    constexpr float rounding = 0.04f, cord = 0.006f;
    // A quarter circle of radius r stands back from its corner by r * (1 - 1 / sqrt 2), about 0.29
    // r, at its middle.
    constexpr float bend = 0.3f * rounding;  // of the cord, in the middle of a rounded edge
    const Vec3f     half{ size.x / 2, 0, size.z / 2 };

    // Counted before the block is added, so that Weather touches this bale alone. Bristle comes
    // after it, so its stalks are neither dented nor coloured by Weather.
    const size_t first = joinery.Trim(Baled).Mesh.Vertices.size();
    joinery.Block(Baled, place - half, place + half + Up * size.y, rounding);
    Weather(std::span(joinery.Trim(Baled).Mesh.Vertices).subspan(first), place, size);
    Bristle(joinery.Trim(Baled), place, size);
    for (const float x : { -half.x / 2, half.x / 2 }) {
        const Vec3f loop[] = { { x, rounding / 2, -half.z },     { x, size.y - rounding, -half.z }, { x, size.y - bend, bend - half.z },
                               { x, size.y, rounding - half.z }, { x, size.y, half.z - rounding },  { x, size.y - bend, half.z - bend },
                               { x, size.y - rounding, half.z }, { x, rounding / 2, half.z } };
        for (size_t knot = 1; knot < std::size(loop); ++knot)
            joinery.Trim(Sacking).Tint(BaleTwine, 1).At(place).Beam(loop[knot - 1], loop[knot], cord);
    }
}

Shape MakeHurdle(float length)
{
    constexpr float height = 0.4f, rail = 0.013f;

    // Built around its own middle and along x, because PutWayUp sets it halfway between two points
    // and turns it to their direction.
    const Vec3f end{ length / 2, 0, 0 };
    Shape       hurdle;
    hurdle.Use("TIMBER", 0.4f).Tint({ 0.45f, 0.36f, 0.26f }, 0.3f);
    for (const Vec3f& post : { -end, {}, end })
        hurdle.At(post).Cylinder(0.025f, 0.02f, HurdlePost, 7);
    hurdle.At({});
    for (const float up : { 0.08f, 0.18f, 0.28f, height - rail })
        hurdle.Beam(K_UpAxis * up - end, K_UpAxis * up + end, rail);
    hurdle.Mesh.IsSolid = false;
    hurdle.Mesh.Boxes   = { { { -end - Vec3f{ 0, 0, 0.02f }, end + Vec3f{ 0, height, 0.02f } }, SurfaceFlag::Solid } };  // the eye may pass
    return hurdle;
}

void HangSack(Level& level, const Vec3f& hook)
{
    constexpr float rope = 1, period = 3.4f, reach = 0.09f;

    level.Build(MakeHungSack(rope), hook).Animate(Sway(K_ForwardAxis, reach, period));
}

void SwingSacksOverBeam(Level& level)
{
    // These don't steer the swing; they go into the landing mark alone.
    constexpr float nearSide = -0.3f, farSide = 0.3f;  // radians: where each hangs when it is over the beam
    constexpr float late = 0.22f;  // of its period: who has just run past the first one has the second one before him, and waits

    SwingSack(level, BeamHook, nearSide, "SWINGING_SACK");
    for (const Spot& part : SwingSack(level, SecondBeamHook, farSide, "SECOND_SACK", late))
        ShowWhile(part, Story::Sacks.IsWon());
}

ScalesMotions HangScales(Level& level)
{
    constexpr float arm = 0.55f, tilt = 0.23f, drop = 0.85f, radius = 0.17f;
    constexpr int   keys = 40;
    constexpr Vec3f brass{ 1, 0.72f, 0.3f };

    // It swings out at each sack's height, and rests there for the next one.
    const auto angleAt = [](float time) {
        // Starts at -tilt, settles near 0 by time 1 and near tilt by time 2. The cap at 1 makes
        // time 2 the end of the second swing and not the beginning of a third.
        const float sacks = std::min(std::floor(time), 1.0f), since = time - sacks;
        return tilt * (sacks - std::exp(-6 * since) * std::cos(3 * K_Pi * since));
    };
    const auto hookAt = [&](float side, float time) {
        return ScalesPivot + Vec3f{ 0, -std::sin(angleAt(time)), std::cos(angleAt(time)) } * (side * arm);
    };
    ScalesMotions motions;
    // Each call adds one animation to Steps and one to End, so equal indices belong to the same
    // part. Steps runs two seconds and pauses at 1 until the next sack. End leaps to the final
    // state at once, for which the pause and the sounds are dropped.
    const auto    move = [&](Spot part, writer::AnimFrame motion) {
        motion.AutoStart = false;
        motion.PlaysOnce = motion.NeverAgain = true;
        motion.Duration                      = 2;
        motion.Links                         = { { .Time = 1, .Does = writer::AnimFrame::Link::Pause } };
        motions.Steps.push_back(part.Animate(motion));

        motion.Links.clear();
        motion.Messages.clear();
        motion.Duration = 0.001f;
        const auto leap = [](auto& keys) {
            // A track that a part doesn't use stays empty; front and back of an empty one would be
            // undefined.
            if (!keys.empty())
                keys = { { 0, keys.front().Value }, { 0.001f, keys.back().Value } };
        };
        leap(motion.Position);
        leap(motion.Rotation);
        leap(motion.Scale);
        motions.End.push_back(part.Animate(motion));
    };

    Shape beam;
    beam.Use(Iron.Material, Iron.Repeat).Tint({}, 0.5f).Beam({ 0, 0, -arm }, { 0, 0, arm }, 0.018f).Ball({}, { 0.075f, 0.05f, 0.05f });
    writer::AnimFrame turn, rise[2];
    for (int i = 0; i <= keys; ++i) {
        const float time = 2 * static_cast<float>(i) / keys;
        turn.Rotation.push_back({ time, Quat::SetAxisAngle(angleAt(time), { 1, 0, 0 }) });
        rise[0].Position.push_back({ time, hookAt(1, time) });
        rise[1].Position.push_back({ time, hookAt(-1, time) });
    }
    const Spot bar = level.Build(Unsolid(beam), ScalesPivot);
    // The motions don't start by themselves, so the bar needs its slant beforehand to fit the
    // pans, which are built at their places for time 0.
    bar->Rotation  = turn.Rotation.front().Value;
    move(bar, turn);

    Shape pan;
    pan.Use(Iron.Material, Iron.Repeat).Tint(brass, 1).At(Up * -drop).Cylinder(0.9f * radius, radius, 0.012f, 24).At({}).Tint({}, 0.5f);
    for (const float angle : { 1.0f, 3.1f, 5.2f })
        pan.Beam({}, Up * -drop + Around(angle) * radius, 0.003f);
    const Spot forSacks = level.Build(Unsolid(pan), hookAt(1, 0));
    move(forSacks, rise[0]);
    // The same shape goes on to become the second pan. The weight has to be added after the first
    // one is built, or both would carry it.
    pan.Tint({}, 0.6f).At(Up * -drop).Cylinder(0.07f, 0.05f, 0.1f).Ball(Up * 0.12f, { 0.03f, 0.03f, 0.03f });
    const Spot weight = level.Build(Unsolid(pan), hookAt(-1, 0));
    move(weight, rise[1]);
    move(weight.Build(MakeMouse(), OnWeight - Up * drop, WatchesFloor), FlyingUp(level, OnWeight - Up * drop));

    // Nobody stands in the way of a pan, from the slab that it comes down on up to its hook. The eye may pass, and he sees the button over
    // it.
    constexpr float slab = 0.015f, reach = 0.12f, narrow = 0.075f;
    for (const float side : { -arm, arm }) {
        Shape rest;
        rest.Use("STONE", 0.5f).Tint({ 0.75f, 0.7f, 0.62f }, 0.5f).Cylinder(radius + 0.03f, radius + 0.02f, slab, 20);
        rest.Mesh.IsSolid = false;
        for (const auto& [x, z] : { Vec2f{ reach, narrow }, { narrow, reach } })
            rest.Mesh.Boxes.push_back({ { { -x, 0, -z }, { x, ScalesPivot.y, z } }, SurfaceFlag::Solid });
        // At both ends of the swing the hook is arm * cos(tilt) from the pivot, about 0.54, so the
        // slab lies right under the pan when that is down.
        level.Build(rest, { ScalesPivot.x, 0, ScalesPivot.z + side * std::cos(tilt) });
    }

    for (const float sack : { 0.0f, 1.0f }) {
        constexpr Vec3f unseen{ 0.01f, 0.01f, 0.01f }, whole{ 1, 1, 1 };
        constexpr float paused = 0.002f, atOnce = 0.01f;  // it lands there: no gap between the two
        const Spot      inPan = forSacks.Build(Unsolid(MakeSack()), { 0.1f * sack - 0.05f, 0.012f - drop, 0 });
        inPan->Scale          = unseen.x;
        // Each sack stays tiny until just after its step begins, at 0.002 or 1.002, and is whole
        // by 0.01 or 1.01. The second one is thus still hidden while the scales pause at 1.
        move(inPan, { .Scale = { { 0, unseen }, { sack + paused, unseen }, { sack + atOnce, whole }, { 2, whole } } });
    }
    return motions;
}

void FillStores(Joinery& joinery)
{
    for (int step = 1; step <= StairSteps; ++step)
        StackBales(joinery, { StairStep(step).x, 0, StairStep(step).z }, step);
    for (const auto& [x, count] : LaneBales)
        StackBales(joinery, { x, 0, LaneBalesZ }, count);
    StackBales(joinery, { LaneStep.x, 0, LaneStep.z }, 1, LaneStepWidth);
    StackBales(joinery, { Length - BaleSize.x / 2, LoftHeight, Press.z + 0.32f }, 2);  // nobody gets behind the press, which would hide him
    // The first three go down like stairs, 3, 2 and 1 bales high. PutHens seats two birds on the
    // lower ones and PutStarsAndStores puts a star on the highest, so a changed count leaves those
    // in the air or inside a bale.
    for (const auto& [x, count] : { std::pair{ 0.45f, 3 }, { 1.15f, 2 }, { 1.85f, 1 }, { 7.9f, 1 } })
        StackBales(joinery, { x, LoftHeight, Width - BaleSize.z / 2 }, count);
    joinery.Block(Boards, Shelf - Vec3f{ 0.5f, 0.05f, Shelf.z }, Shelf + Vec3f{ 0.5f, 0, Shelf.z });

    Heap(joinery, Barley, { 8.2f, 0, 7.1f }, 0.8f);
    Heap(joinery, Barley, { 11.3f, 0, 4.9f }, 0.65f);
    Heap(joinery, Barley, { 3.7f, LoftHeight, 7.45f }, 0.5f);
    Heap(joinery, Straw, Hay, HayRadius);
    Litter(joinery, Hay, 1.3f * HayRadius, 200);
    // Each row holds x, z, the heading into the room and the radius. From the corner at 0, 0 a
    // heading of a quarter of K_Pi points between the two walls.
    for (const auto& [x, z, heading, radius] : { Vec4f{ 0, 0, 0.25f * K_Pi, 0.42f },
                                                 { Length, 0, -0.25f * K_Pi, 0.28f },
                                                 { Length, Width, -0.75f * K_Pi, 0.45f },
                                                 { 0, Width, 0.75f * K_Pi, 0.42f },
                                                 { Kiln.x + 0.75f, Width, 0.75f * K_Pi, 0.36f } })
        StackSheaves(joinery, { x, 0, z }, heading, radius);
    for (const auto& [x, z, height] : Barrels)
        StandBarrel(joinery, { x, 0, z }, height);
    for (const Vec3f& place : Stores)
        joinery.Apart([&] { StandSack(joinery, place); });  // the eye may get beside it

    HangHops(joinery, 0.2f, 1, WestLoft.y);
    HangHops(joinery, EastLoft.x + 0.5f, EastLoft.x + 1.3f, EastLoft.y);
    HangHops(joinery, 10.8f, Length, EastLoft.y);
    FencePen(joinery);
    joinery.Apart([&] {  // the eye needn't climb over it
        joinery.Block(Oak, ScalesPivot - Vec3f{ 0.05f, ScalesPivot.y, 0.05f }, ScalesPivot + Vec3f{ 0.05f, 0.1f, 0.05f });
    });
    LayOilPipe(joinery);
    joinery.Apart([&] { LeanWheel(joinery, { 5, 0, 0 }, 0); });  // each fades before the eye
    joinery.Apart([&] { LeanWheel(joinery, { 0, 0, 1.2f }, K_Pi / 2); });
    LeanTools(joinery, { 6.6f, 0, 0 }, 0);
    LeanTools(joinery, { Length, 0, 5.7f }, -K_Pi / 2);
    Litter(joinery, ThreshingFloor, 1.4f, 350);
}

}  // namespace barn
