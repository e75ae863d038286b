/*
 * Builds the meshes of trees, logs, bushes, ivy and flowers from simple solids and small flat leaf
 * cards. A Shape keeps its material, tint and place from one call to the next, so the order of
 * calls decides how a piece looks. Leaves go through AddSprig, which lights a whole card from one
 * direction, and AddSprigs, which spreads cards over a ball. InBloom takes a finished plant and
 * finds its cards again at the end of the vertices, so a plant meant for it must end with them.
 */
#include "Pieces/Greenery.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"

namespace {

constexpr Vec3f SunnyGreen{ 0.62f, 0.72f, 0.34f }, ShadyGreen{ 0.26f, 0.38f, 0.16f }, Stalk{ 0.28f, 0.45f, 0.18f };
constexpr Vec3f Squat{ 1, 0.85f, 1 };

constexpr std::pair<Vec3f, float> Crowns[] = {
    { { 0, 1.7f, 0 }, 0.62f },           { { 0.42f, 1.45f, 0.12f }, 0.42f }, { { -0.38f, 1.5f, 0.2f }, 0.44f },
    { { 0.05f, 1.42f, -0.42f }, 0.42f }, { { -0.1f, 2.15f, 0.05f }, 0.40f },
};

/// Trunk and crowns; their size as a share of the real one.
Shape MakeBareTree(float crowns)
{
    // The two barrels meet 0.14 above the ground, where both have a radius of 0.122; change one
    // and a step shows. The upper ends at 1.3, inside the middle crown, which reaches down to 1.25
    // even in the shadow's smaller size.
    constexpr float sunk = 0.1f, trunk = 1.4f, foot = 0.24f;
    constexpr int   sides = 20;

    Shape tree;
    tree.Use("PLANKS", 0.12f).Tint({ 0.42f, 0.36f, 0.28f }, 0.6f).At({ 0, -sunk, 0 });
    tree.Barrel(
        foot, [](float up) { return std::lerp(0.122f, 0.22f, (1 - up) * (1 - up)); }, sides);  // it spreads into its roots
    tree.At({ 0, foot - sunk, 0 })
        .Barrel(
            trunk - foot, [](float up) { return 0.122f - 0.042f * up; }, sides);
    tree.Use("LEAVES", 0.8f).At({});
    for (const auto& [place, radius] : Crowns)
        tree.Tint(place.y > 1.6f ? SunnyGreen : ShadyGreen, 0.25f).Ball(place, Squat * (radius * crowns), 14);
    return tree;
}

/// Lit as if it faced that way, however it is turned.
void AddSprig(Shape& plant, const Vec3f& place, const Quat& turn, float size, const Vec3f& facing)
{
    // Sheet appends, so the vertices from here on are this sprig's own. With v running down, a
    // card reaches 0.7 of its size above its place and 0.3 below.
    const size_t first = plant.Mesh.Vertices.size();
    plant.Use("SPRIGS").Sheet(1, 1, { 1, 1 }, [&](float u, float v) {
        return place + turn.RotateVec3(Vec3f{ u - 0.5f, 0.7f - v, 0 } * size);
    });
    for (writer::MeshVertex& vertex : std::span(plant.Mesh.Vertices).subspan(first))
        vertex.Normal = facing;
}

/// They lie all over a crown, and their tips stand out: from nowhere is it bare.
void AddSprigs(Shape& plant, const Vec3f& middle, float radius, int count, float size, Dice& dice)
{
    constexpr float goldenTurn = 2.4f, lowest = -0.8f;

    const float start = dice.Roll(0, 2 * K_Pi);
    for (float i = 0; i < static_cast<float>(count); ++i) {
        // Each sprig has a band of height to itself, so chance can't leave a wide gap: of 10, the
        // first lies between -0.8 and -0.62, the last between 0.82 and 1.
        const float up   = std::lerp(lowest, 1.0f, (i + dice.Roll()) / static_cast<float>(count));
        const Vec3f out  = Around(start + goldenTurn * i, std::sqrt(1 - up * up), up * Squat.y);
        const Quat  spin = Quat::SetAxisAngle(dice.Roll(0, 2 * K_Pi), K_ForwardAxis);
        const Quat  tilt = Quat::SetAxisAngle(dice.Roll(0.3f, 0.9f), { 1, 0, 0 });
        // Read the turns from the right: the card leans, is spun about the forward axis, then
        // turned outwards. Without the lean it would lie flat on the ball.
        AddSprig(plant, middle + out * radius, Quat::FromTo(K_ForwardAxis, Vec3f(out).Normalize()) * spin * tilt,
                 size * dice.Roll(0.8f, 1.2f), out);
    }
}

}  // namespace

Shape MakeTree()
{
    constexpr float roots = 6, reach = 0.19f;
    constexpr Vec3f root{ 0.034f, 0.045f, 0.13f };

    Shape tree = MakeBareTree(0.92f);
    Dice  dice;
    tree.Use("PLANKS", 0.12f).Tint({ 0.42f, 0.36f, 0.28f }, 0.6f);
    for (float i = 0; i < roots; ++i)
        tree.At({}, 2 * K_Pi * (i + dice.Roll(-0.25f, 0.25f)) / roots).Ball({ 0, -0.01f, reach }, root * dice.Roll(0.8f, 1.15f), 10);
    // The roots left the shape turned. The sprigs start at the crowns' full radius, outside the
    // balls of 0.92: 93 on the largest crown, 60 on the smallest.
    tree.At({});
    for (const auto& [middle, radius] : Crowns)
        AddSprigs(tree, middle, radius, static_cast<int>(150 * radius), 0.3f, dice);
    return tree;
}

/// A little smaller than the tree, so that its own leaves don't lie in it.
Shape MakeTreeShadow()
{
    return MakeBareTree(0.85f);
}

Shape MakeLog(float radius, float length, float shade)
{
    constexpr float proud = 0.002f;

    Shape upright, log;
    upright.Use("PLANKS", 0.12f).Tint(Mix({ 0.6f, 0.5f, 0.38f }, { 0.3f, 0.22f, 0.15f }, shade), 0.6f).Cylinder(radius, radius, length, 10);
    // The core is thinner than the bark but sticks out 0.002 at either end, so the sawn faces show
    // it.
    upright.Use("PLASTER", 0.2f)
        .Tint({ 0.8f, 0.6f, 0.34f }, 0.7f)
        .At({ 0, -proud, 0 })
        .Cylinder(0.82f * radius, 0.82f * radius, length + 2 * proud, 10);
    return Attach(log, upright, {}, Quat::SetAxisAngle(QuarterTurn, { 1, 0, 0 }));
}

Shape MakeBush(float radius, uint32_t seed)
{
    constexpr float leavesReach = 1.3f;                          // radii
    constexpr float steep = 2, tapers = 0.75f, thinnest = 0.1f;  // what is felt ends in a tip: who comes down on it slips off

    const Vec3f middle = K_UpAxis * (radius / 2);
    Shape       bush;
    Dice        dice(seed);
    bush.Use("LEAVES", 0.25f).Tint(ShadyGreen, 0.35f).Ball(middle, Squat * (0.85f * radius), 10).Tint(SunnyGreen, dice.Roll(0, 0.3f));
    AddSprigs(bush, middle, 0.9f * radius, 110, 0.65f * radius, dice);
    // Nine spheres make a cone. With a radius of 1 the first reaches 1.3 around a height of 0.5,
    // the second 0.975 around 1.15, the last 0.13 around 2.84. These stop him, not the drawn
    // leaves, which end up unsolid.
    for (float share = 1; share > thinnest; share *= tapers) {
        const float reach = share * leavesReach * radius, height = middle.y + (1 - share) * steep * leavesReach * radius;
        bush.Mesh.Spheres.push_back({ { middle.x, height, middle.z, reach }, SurfaceFlag::Solid });
    }
    return Unsolid(bush);
}

Shape MakeIvy(float width, float height, uint32_t seed, bool coversAll)
{
    constexpr float perSquare = 420, size = 0.15f;

    Shape ivy;
    Dice  dice(seed);
    for (int left = static_cast<int>(perSquare * width * height); left > 0; --left) {
        const Vec3f place{ dice.Roll(-0.5f, 0.5f), dice.Roll(), dice.Roll(-0.045f, -0.012f) };
        const Vec3f tilt{ dice.Roll(-0.4f, 0.4f), dice.Roll(-0.4f, 0.4f), dice.Roll(0, 2 * K_Pi) };
        // `place` is still a share of the wall here. The limit is an arch, made ragged by the
        // noise: with a noise of 0.5 it is 0.9 in the middle, 0.675 at x = 0.25, and 0 at the
        // edges, where nothing is left.
        if (!coversAll && place.y > (1 - 4 * place.x * place.x) * (0.55f + 0.7f * Noise(place.x + 0.5f, 0, 5, 1, seed)))
            continue;
        ivy.Tint(Mix(ShadyGreen, SunnyGreen, dice.Roll()), 0.3f);
        AddSprig(ivy, { place.x * width, place.y * height, place.z },
                 TurnedTo(tilt.x) * Quat::SetAxisAngle(tilt.y, { 1, 0, 0 }) * Quat::SetAxisAngle(tilt.z, K_ForwardAxis), size,
                 Vec3f{ tilt.x, 0.7f, -0.7f }.Normalize());
    }
    return Unsolid(ivy);
}

Shape MakeSpire(const Vec3f& color, float height, uint32_t seed)
{
    constexpr int   flowers    = 13;
    constexpr float goldenTurn = 2.4f, firstFlower = 0.4f;

    Dice        dice(seed);
    const Vec3f tip{ dice.Roll(-0.04f, 0.04f), height, dice.Roll(-0.04f, 0.04f) };
    Shape       spire;
    AddPlant(spire.Use("SPRIGS").Tint(SunnyGreen, 0.15f), 0.45f * height, 0.45f * height);
    spire.Use("PAINT").Tint(Stalk, 1).Beam({}, tip, 0.003f);
    for (float flower = 0; flower < flowers; ++flower) {
        const float share = flower / (flowers - 1), size = std::lerp(0.021f, 0.008f, share);
        spire.Tint(Mix(color, { 0.85f, 0.85f, 0.7f }, 0.4f * share * dice.Roll()), 1);
        // Each ball sits 0.7 of its radius off the stalk, so it still touches it, and is turned on
        // from the one below, so that no rows form.
        spire.Ball(tip * std::lerp(firstFlower, 1.0f, share) + Around(goldenTurn * flower, 0.7f * size), Squat * size, 6);
    }
    return Unsolid(spire);
}

Shape& AddFlowers(Shape& bed, float height)
{
    // Of the picture: the heads in it, the square around one, and a piece of a stalk.
    constexpr Vec2f heads[]{ { 0.62f, 0.14f }, { 0.28f, 0.22f }, { 0.8f, 0.42f } }, stalk{ 0.5f, 0.97f };
    constexpr float square = 0.27f, green = 0.01f;

    constexpr int   count      = 4;
    constexpr float goldenTurn = 2.4f, apart = 0.35f, shortest = 0.6f, radius = 0.2f, cup = 0.5f, thickness = 0.06f;

    // Sheet's 0 to 1 is shrunk to a square around `middle`: for the first head, 0.485 to 0.755
    // across and 0.005 to 0.275 down. All normals point up, so a head is lit alike from whichever
    // side it is seen.
    const auto use = [&](const Vec2f& middle, float size, int cells, const Shape::Place2& place) {
        const size_t first = bed.Mesh.Vertices.size();
        bed.Sheet(cells, cells, { 1, 1 }, place);
        for (writer::MeshVertex& vertex : std::span(bed.Mesh.Vertices).subspan(first)) {
            vertex.Uv     = middle + (vertex.Uv - Vec2f{ 0.5f, 0.5f }) * size;
            vertex.Normal = K_UpAxis;
        }
    };
    bed.Use("FLOWERS");
    for (int flower = 0; flower < count; ++flower) {
        const float heading = goldenTurn * static_cast<float>(flower),
                    up      = std::lerp(1.0f, shortest, static_cast<float>(flower) / (count - 1));
        const Vec3f out = Around(heading), side = Around(heading + QuarterTurn), top = (out * apart + K_UpAxis * up) * height;
        const Vec3f facing = Vec3f(K_UpAxis + out * 0.6f).Normalize(), across = facing.Cross(side);
        // Twisted, so that it is no line from anywhere.
        use(stalk, green, 1, [&](float u, float v) { return top * v + Vec3f::Lerp(side, out, v) * ((u - 0.5f) * thickness * height); });
        // Two cells give a vertex in the middle, which stays at `top`, while the rim rises by a
        // tenth of `height`; one cell would have no middle to form a cup. The fourth flower takes
        // the first head again.
        use(heads[flower % 3], square, 2, [&](float u, float v) {
            const float x = 2 * u - 1, y = 2 * v - 1;
            return top + (side * x + across * y + facing * (cup * std::max(std::abs(x), std::abs(y)))) * (radius * height);
        });
    }
    return bed;
}

Shape InBloom(Shape plant, const Vec3f& color, int flowers)
{
    constexpr size_t corners = 4;
    constexpr float  radius = 0.024f, dome = 0.45f;

    // The sprigs came last.
    const std::vector<writer::MeshVertex> leaves = plant.Mesh.Vertices;
    Dice                                  dice;
    plant.Use("ROSE");
    // Sprig 1 is the last four vertices, sprig 2 the four before, as AddSprig made them. They are
    // read from the copy, since each flower appends to the plant. If there are fewer sprigs than
    // flowers, it stops at the last sprig.
    for (size_t sprig = 1; sprig <= static_cast<size_t>(flowers) && sprig * corners <= leaves.size(); ++sprig) {
        const std::span<const writer::MeshVertex> leaf = std::span(leaves).last(sprig * corners);
        const Vec3f out = Vec3f(leaf[0].Normal).Normalize(), middle = (leaf[0].Position + leaf[3].Position) / 2 + out * radius;
        const Quat  turn = Quat::FromTo(K_ForwardAxis, out) * Quat::SetAxisAngle(dice.Roll(0, 2 * K_Pi), K_ForwardAxis);
        // The bulge is 0.45 in the middle, 0 halfway along an edge and -0.45 at the corners, which
        // so bend back to the leaf.
        plant.Tint(color * dice.Roll(0.75f, 1), 1).Sheet(4, 4, { 1, 1 }, [&](float u, float v) {
            const float x = 2 * u - 1, y = 2 * v - 1;
            return middle + turn.RotateVec3({ x, y, dome * (1 - x * x - y * y) }) * radius;
        });
    }
    return plant;
}
