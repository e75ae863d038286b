// What lies right behind the walls, and is seen from their top: grass, trees, bushes and haystacks.

#include "Levels/Yard/YardMeadow.h"

#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Levels/FarInn.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Greenery.h"
#include "Pieces/Rocks.h"

namespace {

constexpr Vec3f DeepStraw{ 0.5f, 0.35f, 0.14f }, PaleStraw{ 0.93f, 0.78f, 0.46f };

// The noise changes much faster across u than along v, which draws the streaks out into stalks
// that run along v.
Vec3f StrawAt(float u, float v)
{
    return Mix(DeepStraw, PaleStraw, Smooth(0.2f, 0.8f, 0.6f * Noise(u, v, 130, 5, 361) + 0.4f * Noise(u, v, 44, 3, 362)));
}

/// In courses, with ragged ends that throw their shade on those below.
writer::Bitmap PaintThatch()
{
    // A whole number, so that the courses meet where the picture repeats in v.
    constexpr int courses = 4;

    return PaintPicture(512, [](float u, float v) {
        const float at = courses * v + 0.24f * Noise(u, 0, 18, 1, 363) + 0.16f * Noise(u, 0, 90, 1, 364), within = at - std::floor(at);
        // Each course starts at half brightness and reaches full at 0.28 of its depth. That dark
        // start is the shade of the course above, as v runs down the cap.
        return StrawAt(u, v) * (0.5f + 0.5f * Smooth(0, 0.28f, within));
    });
}

/// The ends of stalks that hang down, or stand up.
writer::Bitmap PaintStrawEnds()
{
    constexpr int width = 512, height = 64;

    writer::Bitmap ends(width, height);
    ends.Kind = Transparency::Masked;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const float u = (static_cast<float>(x) + 0.5f) / width, v = (static_cast<float>(y) + 0.5f) / height;
            // Takes only 0.3 of the straw's pattern in v, because this strip is much shorter than
            // it is wide.
            ends.At(x, y)   = Vec4f::FromVec3(StrawAt(u, 0.3f * v) * (0.9f - 0.3f * v));
            // The first quarter is solid, and beyond it each stalk ends at its own length: where
            // the noise is 0.4, the straw stops at v = 0.55.
            ends.At(x, y).w = v < 0.25f + 0.75f * Noise(u, 0, 150, 1, 365) ? 1.0f : 0.0f;
        }
    return ends;
}

/// With a thatched cap, held by ropes with stones at their ends.
Shape MakeHaystack()
{
    constexpr float eaves = 0.84f, top = 1.62f, over = 0.78f, waist = 0.68f, foot = -0.2f;
    constexpr int   sides = 40;

    const auto ring = [](float u, float radius, float height) {
        const float around = -2 * K_Pi * u;
        // Whole numbers of waves, 3 and 8, bring the ring back to its starting radius after a full
        // turn.
        return Around(around, radius * (1 + 0.025f * std::sin(3 * around + 1) + 0.015f * std::sin(8 * around)), height);
    };
    // From v = 0 at the tip, with radius 0, down to v = 1 at the eaves, with radius 0.78. The
    // ropes and the hanging fringe use it too, so they follow any change of the cap.
    const auto cap = [&](float u, float v) {
        return ring(u, over * std::pow(v, 0.8f), std::lerp(eaves, top, 1 - std::pow(v, 1.5f)) + 0.02f * std::sin(14 * u) * v);
    };
    Shape stack;
    stack.Use("THATCH").Sheet(sides, 10, { 5, 1 }, cap);
    stack.Sheet(sides, 6, { 5, 0.9f }, [&](float u, float v) {
        // The body is widest at about a third of the way down, where the sine reaches 1, and
        // narrows to 0.86 of the waist near the foot. The foot lies at -0.2, below the ground.
        return ring(u, waist * (0.86f + 0.14f * std::sin(K_Pi * std::min(1.25f * v + 0.1f, 1.0f))), std::lerp(eaves, foot, v));
    });
    // Has to run before the straw ends are added, or they would be darkened too. The cap escapes
    // the test: where it is narrower than the waist, it is already about 1.0 high. Light is 0.55
    // right under the eaves, 1 at a height of 0.54 and 0.62 at the ground.
    for (writer::MeshVertex& vertex : stack.Mesh.Vertices)  // dark below the eaves, and damp at its foot
        if (const Vec3f& at = vertex.Position; std::hypot(at.x, at.z) < waist && at.y < eaves + 0.01f) {
            const float light = (1 - 0.45f * Smooth(eaves - 0.3f, eaves, at.y)) * (0.62f + 0.38f * Smooth(0, 0.4f, at.y));
            vertex.Color      = { light, light, light, 1 };
        }
    stack.Use("STRAW_ENDS");
    // Starts 0.01 above the cap's edge to hide the join, then flares out slightly as it hangs.
    stack.Sheet(sides, 1, { 5, 1 }, [&](float u, float v) { return cap(u, 1) * (1 + 0.02f * v) - K_UpAxis * (0.1f * v - 0.01f); });
    // Here the solid edge sits against the body and the ragged ends lie outwards on the ground, a
    // little below 0.
    stack.Sheet(sides, 1, { 6, 1 }, [&](float u, float v) { return ring(u, std::lerp(0.6f, 0.92f, v), 0.12f * (1 - v) - 0.005f); });

    constexpr int ropes = 7, knots = 8;
    // The counters are floats so that rope / ropes and knot / knots don't become integer
    // divisions.
    for (float rope = 0; rope < ropes; ++rope) {
        // Lifted by the same 0.008 that Beam takes as its thickness, so the rope lies on the straw
        // and isn't buried in it.
        const auto at = [&](float knot) { return cap(rope / ropes, 0.06f + 0.94f * knot / knots) + K_UpAxis * 0.008f; };
        stack.Use("PAINT").Tint({ 0.42f, 0.3f, 0.17f }, 1);
        for (float knot = 0; knot < knots; ++knot)
            stack.Beam(at(knot), at(knot + 1), 0.008f);
        // Moves 3 percent away from the middle, so that the stone hangs clear of the eaves.
        const Vec3f end = at(knots), stone = end * 1.03f - K_UpAxis * 0.2f;
        stack.Beam(end, stone, 0.006f);
        AddRock(stack, stone, { 0.045f, 0.035f, 0.04f }, 0.4f, static_cast<uint32_t>(rope), 0);
    }
    return Unsolid(stack);
}

void PutHaystacks(Level& yard)
{
    constexpr float height = 1.55f;

    // A barrel without ropes or fringe is enough for the shadow. It narrows from 0.66 at the
    // ground to about 0.02 at the top, where the max keeps the radius above 0.
    const auto slim = [](float share) { return 0.66f * std::sqrt(std::max(1 - std::pow(share, 3.0f), 0.001f)); };
    AddWithShadow(yard, "HAYSTACK", MakeHaystack(), Shape().Use("THATCH").Barrel(height, slim, 20));
    // The third number is the heading, which turns a different side of the uneven stack to the
    // yard. The ladder below leans on the first of these and repeats its place, so the two have to
    // move together.
    for (const auto& [x, z, heading] : { Vec3f{ 7, -0.2f, 0 }, { 9.2f, 0.6f, 2 }, { 6.3f, 4.3f, 4 } })
        PutWithShadow(yard, "HAYSTACK", OnGround(x, z), heading);

    // Somebody went for his lunch.
    const Vec3f stack = OnGround(7, -0.2f), toWall = Around(-QuarterTurn - 0.5f), across = toWall.Cross(K_UpAxis) * 0.11f;
    const Vec3f foot = stack + toWall * 1.15f, head = stack + toWall * 0.62f + K_UpAxis * 1.25f;
    Shape       ladder;
    ladder.Use("TIMBER", 0.4f);
    for (const float side : { -1.0f, 1.0f })
        ladder.Beam(foot + across * side, head + across * (0.8f * side), 0.014f);
    for (float rung = 1; rung < 9; ++rung) {
        // Eight rungs at ninths of the length narrow along with the sides. At the last one the
        // sides are at 0.82 of the full width and the rung reaches 0.84, so it still joins both.
        const Vec3f middle = Vec3f::Lerp(foot, head, rung / 9), half = across * (1 - 0.02f * rung);
        ladder.Beam(middle - half, middle + half, 0.009f);
    }
    BuildInPlace(yard, Unsolid(ladder));
}

constexpr float OutsideWall = HalfYard + 0.45f;

/// Side by side, so that what lies behind the eye isn't drawn.
void PutLongGrass(Level& yard)
{
    constexpr int   onEachSide = 230;
    constexpr float reach = 6, laneHalf = LaneHalf + 0.3f;

    Dice dice(31);
    for (int side = 0; side < 4; ++side) {
        const Vec3f out = Around(QuarterTurn * static_cast<float>(side)), along = out.Cross(K_UpAxis);
        Shape       grass;
        for (int tuft = 0; tuft < onEachSide; ++tuft) {
            // The power crowds the tufts towards the wall: a roll of 0.5 gives 1.85 of the 6, so
            // half of them stand nearer than that.
            const float away  = reach * std::pow(dice.Roll(), 1.7f);
            // The spread along the wall grows with the distance from it, so the four sides meet at
            // the diagonals and leave no bare corners.
            const Vec3f place = out * (OutsideWall + away) + along * ((OutsideWall + away) * dice.Roll(-1, 1));
            const float size = dice.Roll(0.1f, 0.17f) * (1 + 0.06f * away), heading = dice.Roll(0, K_Pi), kind = dice.Roll();
            // Side 1 keeps the barn's lane free, side 3 the moor's, and side 2 a strip around x =
            // 0, while side 0 has no path. A tuft that falls on a path is dropped and not rolled
            // again.
            const bool  isPath =
                side == 2 ? std::abs(place.x) < 2.4f : side != 0 && std::abs(place.z - (side == 1 ? BarnLane : MoorLane)) < laneHalf;
            if (isPath)
                continue;
            grass.At(OnGround(place.x, place.z), heading).Tint(Vec3f{ 1, 1, 0.9f } * dice.Roll(0.75f, 1), 1);
            if (kind < 0.2f)
                AddFlowers(grass, size);
            else
                AddTuft(grass.Use("TUFT"), 1.5f * size, size);
        }
        BuildInPlace(yard, Unsolid(grass));
    }
}

/// Gorse, dog roses and boulders, on the slopes where the fields begin.
void PutBushes(Level& yard)
{
    constexpr Vec3f gorse{ 1, 0.82f, 0.12f }, rose{ 0.95f, 0.62f, 0.7f };

    for (uint32_t kind = 0; kind < 2; ++kind) {
        const std::string name = "WILD_BUSH" + std::to_string(kind);
        // Kind 0 becomes WILD_BUSH0 with gorse and kind 1 WILD_BUSH1 with roses. The places below
        // pick them by these names.
        const Shape       bush = InBloom(MakeBush(0.3f, 50 + kind), kind == 0 ? gorse : rose, kind == 0 ? 90 : 40);
        AddWithShadow(yard, name, Unsolid(bush), Shape().Use("LEAVES").Ball(K_UpAxis * 0.15f, Vec3f{ 0.28f, 0.24f, 0.28f }, 8));
    }
    Dice dice(77);
    for (const auto& [x, z] : { Vec2f{ 6.2f, 1.7f },
                                { 8.1f, 2.9f },
                                { 8.4f, 5.9f },
                                { 6.9f, 7.9f },
                                { 3.9f, 6.3f },
                                { 2.6f, 8.3f },
                                { 0.4f, 7.1f },
                                { -1.3f, 8.8f },
                                { -5.1f, 6.6f },
                                { -7.6f, 6.2f },
                                { -8.5f, 3.4f },
                                { -6.5f, 0.9f },
                                { -8.9f, 0 },
                                { -8.2f, -3.7f },
                                { -6.3f, -6.6f },
                                { -3.2f, -8.9f },
                                { 6.1f, -8.2f },
                                { 8.6f, -4.6f } }) {
        // Every place takes four rolls from one seed, so a place inserted in the middle changes
        // size, kind and boulder of all that follow.
        const float heading = dice.Roll(0, 6), scale = dice.Roll(0.7f, 1.3f);
        PutWithShadow(yard, dice.Roll() < 0.6f ? "WILD_BUSH0" : "WILD_BUSH1", OnGround(x, z), heading)->Scale = scale;
        if (dice.Roll() < 0.5f)
            PutRock(yard, OnGround(x + 0.6f * std::sin(heading), z + 0.6f * std::cos(heading)), 0.25f * scale);
    }
}

}  // namespace

void AddThatch(Level& yard)
{
    AddPainted(yard, "THATCH", PaintThatch(), {}, 2);
    writer::Material ends = Cutout();
    // The strip is repeated five or six times around a stack, so it has to wrap in u.
    ends.Flags &= ~static_cast<uint32_t>(MaterialFlag::ClampU);
    AddPainted(yard, "STRAW_ENDS", PaintStrawEnds(), ends);
}

void PutMeadow(Level& yard)
{
    constexpr float overMoorGate = -1.62f;  // a heading, as one comes to it from the house

    // The third number is the scale. The product x * z serves as a heading, which turns each tree
    // differently without dice.
    for (const auto& [x, z, scale] : { Vec3f{ -6.6f, 4.2f, 0.9f },
                                       { -7.2f, -5, 1.1f },
                                       { -9.5f, 2, 0.8f },
                                       { -3.4f, 7.4f, 1 },
                                       { -5.6f, 8.6f, 0.8f },
                                       { 5.6f, 7, 1.15f },
                                       { 9.4f, 5.2f, 0.8f },
                                       { 7.2f, -6.4f, 0.9f },
                                       { -4.4f, -7.6f, 0.95f },
                                       { -6.8f, -9, 0.75f } })
        PutWithShadow(yard, "TREE", OnGround(x, z), x * z)->Scale = scale;
    PutHaystacks(yard);
    PutLongGrass(yard);
    PutBushes(yard);
    // The same heading places the inn and turns it, so both uses have to change together.
    PutFarInn(yard, OnFarHills(overMoorGate, 58), overMoorGate, 9, { 0.62f, 0.72f, 0.8f });
}
