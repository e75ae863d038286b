/*
 * Builds small models of foods and fruits and draws the pictures that go with them. Two tables,
 * Foods and Fruits, hold a function or the colours for each number, and the public functions look
 * up a row and build a new shape or sticker on each call. Most models begin with Painted, which
 * sets the surface and the first colour, and then add balls, beams and cylinders. Use, Tint and At
 * hold for the pieces that come after them, so the order of the calls in a chain decides which
 * piece gets which colour and place.
 */
#include "Pieces/Larder.h"

namespace {

// Models and pictures share these colours, so a change here shows in both. The fruits borrow
// Orange, Leaf, Cream and Brown as well.
constexpr Vec3f Orange{ 0.98f, 0.50f, 0.08f }, Leaf{ 0.25f, 0.60f, 0.16f }, Red{ 0.88f, 0.12f, 0.08f }, Cream{ 0.97f, 0.93f, 0.82f };
constexpr Vec3f Brown{ 0.48f, 0.28f, 0.14f }, PaleGreen{ 0.62f, 0.85f, 0.38f }, Purple{ 0.60f, 0.20f, 0.52f };
constexpr Vec3f Meat{ 0.66f, 0.22f, 0.15f }, Blue{ 0.38f, 0.60f, 0.80f }, Crust{ 0.80f, 0.54f, 0.24f }, Black{ 0.08f, 0.06f, 0.06f };
constexpr Vec3f Butter{ 0.98f, 0.80f, 0.42f }, Rind{ 0.70f, 0.40f, 0.16f }, Hole{ 0.78f, 0.50f, 0.16f };

constexpr int Round = 14;  // sides

// Plain function pointers: nothing is built before someone asks for it, and lambdas without
// captures fit in, so that the table can be constexpr.
struct Food {
    Shape (*Model)();
    Sticker (*Paint)();
};

/// Balls in a row make something long and soft. The function tells the place of each, and its radius in w.
Shape& Roll(Shape& shape, const std::function<Vec4f(float along)>& ball)
{
    // The balls must overlap, or the thing falls apart into beads. Eleven steps are enough for the
    // carrot: at its tip they are about 0.011 long, and the ball there is 0.014 across.
    constexpr int balls = 12;
    for (int i = 0; i < balls; ++i) {
        // Runs from -1 for the first ball to 1 for the last, so that 0 is the middle.
        const Vec4f at = ball(2 * static_cast<float>(i) / (balls - 1) - 1);
        shape.Ball(at.ToVec3(), { at.w, at.w, at.w }, 8);
    }
    return shape;
}

Shape Carrot()
{
    Shape carrot = Painted(Orange);
    // From the thick end at x -0.045, with radius 0.027, down to the tip at x 0.065, with radius
    // 0.007. The tint comes after the balls and colours only the leaves.
    Roll(carrot, [](float u) { return Vec4f{ 0.01f + 0.055f * u, 0.035f - 0.022f * u, 0, 0.017f - 0.01f * u }; }).Tint(Leaf, 1);
    for (const float fan : { -1.0f, 0.0f, 1.0f })
        carrot.Beam({ -0.06f, 0.062f, 0 }, { -0.085f + 0.014f * fan, 0.095f + 0.016f * fan, 0.01f * fan }, 0.006f);
    return carrot;
}

Shape Tomato()
{
    Shape tomato = Painted(Red);
    tomato.Ball({ 0, 0.042f, 0 }, { 0.052f, 0.044f, 0.052f }, Round).Tint(Leaf, 1).Beam({ 0, 0.08f, 0 }, { 0.004f, 0.102f, 0 }, 0.004f);
    for (int leaf = 0; leaf < 5; ++leaf)
        tomato.At({}, 2 * K_Pi * static_cast<float>(leaf) / 5).Ball({ 0, 0.084f, 0.014f }, { 0.007f, 0.004f, 0.018f }, 6);
    return tomato;
}

Shape Mushroom()
{
    // The cap reaches down to 0.044 and the stem up to 0.06, so no gap shows between them.
    return Painted(Cream).Cylinder(0.022f, 0.016f, 0.06f).Tint(Brown, 1).Ball({ 0, 0.072f, 0 }, { 0.056f, 0.028f, 0.056f }, Round);
}

Shape Cabbage()
{
    Shape cabbage = Painted(PaleGreen);
    // The heart ends 0.005 above the ground; the five leaves around it reach down to 0 and carry
    // it.
    cabbage.Ball({ 0, 0.055f, 0 }, { 0.05f, 0.05f, 0.05f }, Round).Tint(Leaf, 1);
    for (int leaf = 0; leaf < 5; ++leaf)
        cabbage.At({}, 2 * K_Pi * static_cast<float>(leaf) / 5).Ball({ 0, 0.036f, 0.034f }, { 0.038f, 0.036f, 0.024f });
    return cabbage;
}

Shape Onion()
{
    Shape onion = Painted(Purple * 0.55f);  // by the kitchen's light as purple as its picture
    onion.Ball({ 0, 0.042f, 0 }, { 0.048f, 0.042f, 0.048f }, Round).At({ 0, 0.072f, 0 }).Cylinder(0.03f, 0.006f, 0.028f);
    // Still at the height of 0.072 that was set for the neck, so the shoot grows out of the neck
    // and ends at 0.127.
    return onion.Tint(Leaf, 1).Cylinder(0.007f, 0.003f, 0.055f, 6);
}

Shape Egg()
{
    return Painted({ 0.8f, 0.76f, 0.68f }).Ball({ 0, 0.05f, 0 }, { 0.038f, 0.05f, 0.038f }, Round);
}

Shape Cheese()
{
    // The wedge has its tip at the origin and reaches to x 0.127. Moved back by 0.07, it lies from
    // -0.07 to 0.057, about its middle like the other foods.
    return Placed(MakeCheese(0.92f, 0.127f, 0.058f), { -0.07f, 0, 0 });
}

Shape Sausage()
{
    Shape sausage = Painted(Meat);
    // The square of u lifts both ends to 0.05, while the middle stays at 0.022, just above its
    // radius of 0.021.
    return Roll(sausage, [](float u) { return Vec4f{ 0.055f * u, 0.022f + 0.028f * u * u, 0, 0.021f }; });
}

Shape Fish()
{
    Shape fish = Painted(Blue);
    fish.Ball({ 0.012f, 0.035f, 0 }, { 0.06f, 0.032f, 0.018f }, Round).Ball({ -0.058f, 0.035f, 0 }, { 0.016f, 0.032f, 0.006f });
    // One ball makes both eyes: it goes right through the head and is a little wider there than
    // the body, 0.016 against about 0.014 to each side.
    return fish.Tint(Black, 1).Ball({ 0.048f, 0.043f, 0 }, { 0.006f, 0.006f, 0.016f }, 8);
}

Shape Loaf()
{
    Shape loaf = Painted(Crust * 0.6f);  // by the kitchen's light as brown as its picture
    // The cream tint is for the cuts, whose tops stand slightly out of the crust: 0.067 against
    // 0.066 in the middle.
    loaf.Ball({ 0, 0.03f, 0 }, { 0.072f, 0.036f, 0.04f }, Round).Tint(Cream, 1);
    for (const float x : { -0.028f, 0.0f, 0.028f })
        loaf.Ball({ x, 0.042f, 0 }, { 0.006f, 0.025f, 0.033f }, 8);
    return loaf;
}

// clang-format off
constexpr Food Foods[FoodCount] = {
    { Carrot, [] { return Sticker().Ink(Leaf).Stroke({ { 0.75f, 0.5f }, { 0.35f, 0.35f }, { 0.5f, 0.78f } }, 0.1f)
                                   .Ink(Orange).Polygon({ { 0.1f, 0.58f }, { 0.4f, 0.45f }, { 0.58f, 0.1f }, { -0.7f, -0.8f }, { -0.8f, -0.7f } }); } },
    { Tomato, [] { return Sticker().Ink(Red).Oval({ 0, -0.1f }, { 0.8f, 0.68f }).Ink(Leaf).Stroke({ { -0.35f, 0.45f }, { 0.35f, 0.45f } }, 0.08f)
                                   .Stroke({ { 0, 0.3f }, { 0.05f, 0.78f } }, 0.07f).Ink(Cream, false).Oval({ -0.42f, 0 }, { 0.08f, 0.16f }); } },
    { Mushroom, [] { return Sticker().Ink(Cream).Stroke({ { 0, 0 }, { 0, -0.58f } }, 0.26f).Ink(Brown).Oval({ 0, 0.3f }, { 0.85f, 0.45f }); } },
    { Cabbage, [] { return Sticker().Ink(PaleGreen).Disc({ 0, 0.15f }, 0.65f).Ink(Leaf).Oval({ -0.45f, -0.2f }, { 0.38f, 0.5f })
                                    .Oval({ 0.45f, -0.2f }, { 0.38f, 0.5f }).Oval({ 0, -0.48f }, { 0.48f, 0.35f }); } },
    { Onion, [] { return Sticker().Ink(Leaf).Stroke({ { 0, 0.4f }, { 0.05f, 0.83f } }, 0.07f).Ink(Purple).Polygon({ { -0.4f, 0.1f }, { 0, 0.6f }, { 0.4f, 0.1f } })
                                  .Oval({ 0, -0.27f }, { 0.7f, 0.58f }).Ink(Cream, false).Oval({ -0.35f, -0.2f }, { 0.06f, 0.22f }); } },
    { Egg, [] { return Sticker().Ink({ 1, 1, 1 }).Oval({}, { 0.6f, 0.8f }); } },
    { Cheese, [] { return Sticker().Ink(Rind).Polygon({ { 0.2f, 0.66f }, { 0.42f, 0.72f }, { 0.94f, 0.26f }, { 0.94f, -0.56f }, { 0.7f, -0.56f }, { 0.7f, 0.2f } })
                                   .Ink({ 1, 0.9f, 0.62f }).Polygon({ { -0.88f, 0.02f }, { 0.2f, 0.66f }, { 0.76f, 0.18f } })
                                   .Ink(Butter).Polygon({ { -0.88f, 0.02f }, { 0.76f, 0.18f }, { 0.76f, -0.56f }, { -0.88f, -0.5f } })
                                   .Ink(Hole, false).Disc({ -0.45f, -0.2f }, 0.13f).Disc({ 0.02f, -0.32f }, 0.1f).Disc({ 0.4f, -0.08f }, 0.16f)
                                   .Oval({ 0.1f, 0.32f }, { 0.14f, 0.07f }); } },
    { Sausage, [] { return Sticker().Ink(Meat).Stroke({ { -0.62f, 0.25f }, { -0.45f, -0.05f }, { -0.15f, -0.2f }, { 0.15f, -0.2f }, { 0.45f, -0.05f }, { 0.62f, 0.25f } }, 0.25f); } },
    { Fish, [] { return Sticker().Ink(Blue).Polygon({ { 0.3f, 0 }, { 0.88f, 0.42f }, { 0.88f, -0.42f } }).Oval({ -0.2f, 0 }, { 0.68f, 0.4f })
                                 .Ink(Black, false).Disc({ -0.55f, 0.1f }, 0.08f); } },
    { Loaf, [] { return Sticker().Ink(Crust).Oval({}, { 0.88f, 0.5f }).Ink(Cream, false).Stroke({ { -0.45f, -0.1f }, { -0.3f, 0.3f } }, 0.06f)
                                 .Stroke({ { -0.07f, -0.1f }, { 0.07f, 0.35f } }, 0.06f).Stroke({ { 0.3f, -0.1f }, { 0.45f, 0.28f } }, 0.06f); } },
};
// clang-format on

constexpr Vec3f Bilberries{ 0.16f, 0.3f, 0.85f }, Pears{ 0.5f, 0.78f, 0.15f }, Lemons{ 1, 0.88f, 0.15f }, Plums{ 0.5f, 0.12f, 0.5f };
constexpr Vec3f Cherries{ 0.8f, 0.03f, 0.1f }, Stalk{ 0.35f, 0.25f, 0.1f };

/// Round, with a stalk.
Shape Fruit(const Vec3f& color, const Vec3f& radii)
{
    // The stalk starts at 1.9 radii, inside the fruit, whose top is at 2, so that it does not
    // float above the curve.
    return Painted(color)
        .Use("PEEL")
        .Ball({ 0, radii.y, 0 }, radii, Round)
        .Use("PAINT")
        .Tint(Stalk, 1)
        .Beam({ 0, 1.9f * radii.y, 0 }, { 0.012f, 2.3f * radii.y, 0 }, 0.004f);
}

Shape Pear()
{
    // Fruit leaves the surface and colour of the stalk behind, so both must be set again before
    // the upper half is added.
    return Fruit(Pears, { 0.046f, 0.042f, 0.046f }).Use("PEEL").Tint(Pears, 1).Ball({ 0, 0.085f, 0 }, { 0.026f, 0.034f, 0.026f }, Round);
}

Shape Lemon()
{
    Shape lemon = Painted(Lemons).Use("PEEL");
    return Roll(lemon, [](float u) { return Vec4f{ 0.062f * u, 0.042f, 0, 0.042f - 0.03f * u * u }; });
}

Shape PairOfCherries()
{
    Shape cherries = Painted(Cherries);
    // Each round sets the red again, because the stalk before it has left the green. Both stalks
    // end in the same point, at 0.125.
    for (const float side : { -1.0f, 1.0f })
        cherries.Tint(Cherries, 1)
            .Ball({ 0.036f * side, 0.03f, 0 }, { 0.031f, 0.03f, 0.031f }, Round)
            .Tint(Leaf, 1)
            .Beam({ 0.036f * side, 0.058f, 0 }, { 0, 0.125f, 0 }, 0.003f);
    return cherries;
}

Shape Bilberry()
{
    Shape berries = Painted(Bilberries).Use("PEEL");
    // Three berries below and one on top. The first place names its type, from which the type of
    // the whole list is deduced.
    for (const Vec3f& place : { Vec3f{ -0.034f, 0.026f, 0.02f }, { 0.034f, 0.026f, 0.02f }, { 0, 0.026f, -0.036f }, { 0, 0.068f, 0 } })
        berries.Tint(Bilberries, 1)
            .Ball(place, { 0.033f, 0.031f, 0.033f }, Round)
            .Tint(Bilberries * 0.4f, 1)
            .Ball(place + K_UpAxis * 0.029f, { 0.012f, 0.005f, 0.012f }, 8);
    return berries.Use("PAINT").Tint(Leaf, 1).Ball({ 0.03f, 0.1f, 0 }, { 0.03f, 0.004f, 0.016f }, 8);
}

/// What it is like inside, too: nobody need tell it by the colour of its juice alone.
constexpr struct {
    Shape (*Model)();
    // Juice fills the glass and is also the rim of the slice; Flesh is the disc within that rim.
    Vec3f Juice, Flesh;
    // A radius in the picture's own units, not scaled with the glass. It has to stay below 0.248,
    // the radius of the flesh, to leave some of that visible.
    float Stone;  ///< as large as that; 0: it has segments
} Fruits[FruitCount] = {
    { Bilberry, Bilberries, { 0.4f, 0.55f, 1 }, 0.03f },
    { Pear, Pears, Cream, 0.07f },
    { Lemon, Lemons, { 1, 0.97f, 0.6f }, 0 },
    { [] {
         return Fruit(Plums, { 0.044f, 0.052f, 0.044f });
     },
      Plums,
      { 0.95f, 0.7f, 0.3f },
      0.17f },
    { PairOfCherries, Cherries, { 0.95f, 0.45f, 0.4f }, 0.12f },
    { [] {
         return Fruit(Orange, { 0.05f, 0.05f, 0.05f });
     },
      Orange,
      { 1, 0.75f, 0.35f },
      0 },
};

}  // namespace

// The number is the row in Fruits and is not checked: it must be from 0 to FruitCount - 1. A row
// that is left out at the end of the table would have a null Model.
Shape MakeFruit(int fruit)
{
    return Fruits[fruit].Model();
}

Vec3f GetJuiceColor(int fruit)
{
    return Fruits[fruit].Juice;
}

// Paints from back to front: the glass, the juice in it, then a slice of the fruit over its upper
// right corner.
Sticker PaintJuice(int fruit)
{
    constexpr Vec3f glass{ 0.88f, 0.95f, 1 }, pith{ 1, 0.98f, 0.9f };
    constexpr float size = 0.86f, radius = 0.36f * size;
    // The frame around it has its middle a little above this picture's, and to the right.
    const auto  at    = [](float x, float y) { return Vec2f{ 0.19f + size * x, 0.16f + size * y }; };
    // That is 0.55 to the right and 0.56 up. With a radius of 0.31 the slice ends near 0.87, still
    // within 1.
    const Vec2f slice = at(0.42f, 0.46f);

    const auto& [model, juice, flesh, stone] = Fruits[fruit];
    Sticker drink;
    drink.Ink(glass).Polygon({ at(-0.72f, 0.55f), at(0.52f, 0.55f), at(0.34f, -0.84f), at(-0.54f, -0.84f) });
    drink.Ink(juice, false).Polygon({ at(-0.64f, 0.32f), at(0.44f, 0.32f), at(0.28f, -0.75f), at(-0.48f, -0.75f) });
    drink.Ink(juice).Disc(slice, radius).Ink(flesh, false).Disc(slice, 0.8f * radius);
    if (stone > 0)
        return drink.Ink(Brown, false).Disc(slice, stone);
    // Three lines through the middle, 60 degrees apart, part the slice into six segments. They end
    // at 0.75 of the radius, short of the flesh's edge at 0.8.
    for (const Vec2f& way : { Vec2f{ 1, 0 }, { 0.5f, 0.87f }, { -0.5f, 0.87f } })
        drink.Ink(pith, false).Stroke({ slice - way * (0.75f * radius), slice + way * (0.75f * radius) }, 0.025f);
    return drink;
}

// As with the fruits, the number is an unchecked row, here of Foods, and the same number gives the
// matching picture in PaintFood.
Shape MakeFood(int food)
{
    return Foods[food].Model();
}

Sticker PaintFood(int food)
{
    return Foods[food].Paint();
}

// A wedge with its tip on the origin, opening evenly to both sides of the x axis. The angle is in
// radians.
Shape MakeCheese(float angle, float radius, float height)
{
    constexpr float rindWidth = 0.08f, rindEdge = 0.002f, holeDepth = 0.0015f;

    const float half    = angle / 2;
    // No column spans more than 0.15 radians: an angle of 0.92 gives 7 columns of about 0.13 each.
    const int   columns = static_cast<int>(angle / 0.15f) + 1;
    const auto  at      = [=](float turn, float out, float up) { return Vec3f{ out * std::cos(turn), up, out * std::sin(turn) }; };

    Shape      cheese = Painted(Butter);
    // Adds the lid, the bottom, the outer curve and the two cut sides, but no wall at the inner
    // radius. The bottom runs its turn backwards and the last side swaps u and v, so that on all
    // five sheets the direction of u crossed with that of v points outwards. Keep that when
    // changing one, or its face turns inwards.
    const auto slice  = [&](float from, float to, float low, float high) {
        const auto turn = [=](float share) { return half * (2 * share - 1); };
        cheese.Sheet(columns, 1, { 1, 1 }, [=](float u, float v) { return at(turn(u), std::lerp(from, to, v), high); });
        cheese.Sheet(columns, 1, { 1, 1 }, [=](float u, float v) { return at(-turn(u), std::lerp(from, to, v), low); });
        cheese.Sheet(1, columns, { 1, 1 }, [=](float u, float v) { return at(turn(v), to, std::lerp(low, high, u)); });
        cheese.Sheet(1, 1, { 1, 1 }, [=](float u, float v) { return at(half, std::lerp(from, to, u), std::lerp(low, high, v)); });
        cheese.Sheet(1, 1, { 1, 1 }, [=](float u, float v) { return at(-half, std::lerp(from, to, v), std::lerp(low, high, u)); });
    };
    const float inside = radius * (1 - rindWidth);
    slice(0, inside, 0, height);
    cheese.Tint(Rind, 1);
    // The rind is the outer 8 percent and stands out by 0.002 above and below, so the cheese rests
    // on it, slightly below 0.
    slice(inside, radius, -rindEdge, height + rindEdge);

    // On all sides but the rind. Shares of the radius, and of the height.
    constexpr struct {
        // The outermost hole ends at 0.88 of the radius, before the rind at 0.92. Size goes by the
        // radius even upwards: in a cheese lower than about 0.3 of its radius, the second hole
        // would reach over the top edge.
        float Out, Up, Size;
    } holes[] = { { 0.42f, 0.35f, 0.07f }, { 0.62f, 0.68f, 0.095f }, { 0.8f, 0.3f, 0.08f } };
    cheese.Tint(Hole, 1);
    for (const auto& [out, up, size] : holes) {
        // A hole is a flat dark ball, sunk halfway into the face. The two turns bring one onto
        // each cut side.
        for (const float side : { -1.0f, 1.0f })
            cheese.At({}, side > 0 ? -half : K_Pi + half)
                .Ball({ side * out * radius, up * height, 0 }, { size * radius, size * radius, holeDepth });
    }
    // Two holes for each begun radian, on the lid and again on the bottom. An angle of 0.92 gives
    // 2, at a quarter and three quarters of the width, which is 0.23 to either side of the middle.
    const int across = 2 * (static_cast<int>(angle) + 1);
    for (int hole = 0; hole < across; ++hole) {
        const auto& [out, up, size] = holes[hole % std::size(holes)];
        const float turn            = half * ((2 * static_cast<float>(hole) + 1) / static_cast<float>(across) - 1);
        for (const float lid : { 0.0f, height })
            cheese.At({}).Ball(at(turn, out * radius, lid), { size * radius, holeDepth, size * radius });
    }
    // Back to the origin, so that pieces added later do not start from the place of a hole.
    return cheese.At({});
}

Shape Painted(const Vec3f& color)
{
    Shape shape;
    shape.Use("PAINT").Tint(color, 1).Mesh.IsSolid = false;
    return shape;
}

// Scales about the origin, then turns, then moves. The normals are only turned, since an even
// scale leaves their direction as it is; that holds for scales above 0. Mesh.Boxes stay where they
// were.
Shape Placed(Shape shape, const Vec3f& place, float scale, const Quat& turn)
{
    for (writer::MeshVertex& vertex : shape.Mesh.Vertices) {
        vertex.Position = place + turn.RotateVec3(vertex.Position * scale);
        vertex.Normal   = turn.RotateVec3(vertex.Normal);
    }
    return shape;
}

void AddPart(Figure& figure, const std::string& name, const Shape& shape, const std::string& bone)
{
    figure.AddRigid(shape, bone);
    // Names the part that was added last, so this must follow AddRigid directly.
    figure.Skin.Parts.back().Name = name;
}
