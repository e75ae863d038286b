/*
 * Builds the things the hero takes or breaks, and puts copies of them into a level. A Put function
 * asks the level whether its name is new; if so, it makes the shape, a sound and a burst effect
 * and registers them as a prop. After that it just places a copy by name, so the first call under
 * a name decides the look, sound and keys of the later ones. Pick-ups go through AddPickup and are
 * placed by Float; crates and pots go through AddBreakable. The bursting vat registers its own
 * props and is driven by an animation that a trigger volume starts.
 */
#include "Pieces/Pickups.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Larder.h"
#include "Pieces/MissionFrame.h"
#include "Vocabulary/Messages.h"
#include "Writer/Material.h"

namespace {

using Look = Spray::Look;

// Shared by pick-ups and breakables as their FadesFrom, so a change here alters both.
constexpr float SeenUpTo = 20;
constexpr Vec3f Gold{ 1, 0.8f, 0.2f }, Wood{ 0.72f, 0.52f, 0.3f }, DarkWood{ 0.36f, 0.24f, 0.13f }, Terracotta{ 1, 0.55f, 0.32f };

// ---- Pick-ups ----------------------------------------------------------------------------------------------

Shape MakeStar()
{
    constexpr int   points = 5;
    constexpr float tip = 0.065f, notch = 0.03f, thickness = 0.026f;

    // Corners lie 36 degrees apart. Even ones are tips and odd ones notches, and corner 0 points
    // straight up.
    const auto corner = [](int i) {
        const float angle = static_cast<float>(i) * K_Pi / points;
        return Vec3f{ std::sin(angle), std::cos(angle), 0 } * (i % 2 == 0 ? tip : notch);
    };
    Shape star;
    star.Use("GOLD");
    // The last round asks for corner 10, a full turn on and even, so it falls on corner 0 and
    // closes the outline.
    for (int i = 0; i < 2 * points; ++i) {
        const Vec3f front{ 0, 0, thickness };
        // Each quad repeats its last corner and so is a triangle. The back one takes the corners
        // the other way round, to face outwards too. The outline lies at z = 0 and the middles
        // stand out by the thickness, which gives the star its ridges.
        star.Quad(front, corner(i + 1), corner(i), corner(i)).Quad(-front, corner(i), corner(i + 1), corner(i + 1));
    }
    return star;
}

constexpr Vec3f AppleRed{ 0.95f, 0.15f, 0.1f }, PlumBlue{ 0.58f, 0.27f, 0.85f };

/// Notes that climb.
writer::Sound Chime(std::initializer_list<int> keys)
{
    Synth chime;
    // Three keys start at 0, 0.06 and 0.12: the notes overlap instead of waiting for each other.
    for (float time = 0; const int key : keys) {
        chime.At(time).Bell(0.5f, PitchOf(key), 0.25f);
        time += 0.06f;
    }
    return chime.Once();
}

Spot Float(Spot in, const std::string& name, const Vec3f& place)
{
    // AddPickup lays the touch sphere around the prop's origin, so this lifts the sphere along
    // with the picture.
    return in.Put(name, place + K_UpAxis * FloatHeight);
}

// Cuts the cheese by sixths of a turn: 1 gives a wedge of 60 degrees, 5 a round that lacks one
// such wedge. Each name must keep to one size and radius, for the shape is made once per name.
Spot PutCheese(Spot in, const Vec3f& place, const std::string& name, int sixths, float radius)
{
    constexpr float thickness = 0.05f, tilt = 1.15f;  // seen from the side a cheese is a bar: it stands on its rind

    // A wedge has its point at the origin, so it is shifted by 0.6 of its radius (0.066 for a
    // radius of 0.11) to turn about its own middle. From three sixths on, the origin will do. The
    // shift must come before the tilt.
    const Vec3f toMiddle{ sixths < 3 ? -radius * 0.6f : 0, -thickness / 2, 0 };
    const Shape cheese = Placed(Placed(MakeCheese(K_Pi / 3 * static_cast<float>(sixths), radius, thickness), toMiddle), {}, 1,
                                Quat::SetAxisAngle(tilt, { 1, 0, 0 }));
    if (in.GetLevel().IsFirst(name))
        AddPickup(in.GetLevel(), name, cheese, { 1, 0.5f, 0.4f }, Chime({ 67, 72, 76, 79 }), "FARCOLLECT 0.45");
    return Float(in, name, place);
}

// ---- Breakables ----------------------------------------------------------------------------------------------

constexpr float HalfCrate = 0.1f;

Shape MakeCrate()
{
    // The planks reach 0.093 from the middle and the laths 0.1, so the frame stands out by 0.007
    // and no two faces share a plane.
    constexpr float h = HalfCrate, lath = 0.012f, in = h - lath;

    Shape crate;
    crate.Use("PLANKS", 0.3f)
        .Box({ -in - 0.005f, 0, -in - 0.005f }, { in + 0.005f, 2 * h - 0.007f, in + 0.005f })
        .Use("PAINT")
        .Tint({ 1, 0.8f, 0.5f }, 1);
    // Each quarter turn adds one corner post, so four turns make all four. The rails run from
    // -0.076 to 0.076, just between the posts, and the upper one ends at 0.176 + 0.024 = 0.2, the
    // height of the crate.
    for (int side = 0; side < 4; ++side) {
        crate.At({}, static_cast<float>(side) * K_Pi / 2).Box({ in - lath, 0, in - lath }, { h, 2 * h, h });
        for (const float y : { 0.0f, 2 * in })
            crate.Box({ -in + lath, y, in - lath }, { in - lath, y + 2 * lath, h });
        crate.Beam({ -in + lath, 2 * lath, in }, { in - lath, 2 * in, in }, lath * 0.8f);
    }
    return crate;
}

/// Turned on a lathe: the radius at each share of its height.
Shape& Turn(Shape& shape, float height, const std::function<float(float)>& radius)
{
    constexpr int   rings = 8;
    constexpr float step  = 1.0f / rings;
    // Each ring ends with the radius at which the next begins, so the wall has no steps. The
    // function is asked for shares from 0 up to and including 1.
    for (int ring = 0; ring < rings; ++ring) {
        const float up = step * static_cast<float>(ring);
        shape.At({ 0, height * up, 0 }).Cylinder(radius(up), radius(up + step), height * step, 14);
    }
    // Puts the shape's place back to the origin, so that what the caller adds next doesn't land at
    // the top ring.
    return shape.At({});
}

Shape MakePot()
{
    constexpr float height = 0.16f;

    Shape pot;
    pot.Use("PAINT").Tint(Terracotta, 1);
    // The radius is 0.05 at the foot and at most 0.09, a little below half the height. Without the
    // limit of 1 the sine would turn negative near the top and draw the neck in to about 0.038.
    Turn(pot, height, [](float up) { return 0.05f + 0.04f * std::sin(K_Pi * std::min(up * 1.1f, 1.0f)); });
    pot.Tint({ 0.9f, 0.82f, 0.62f }, 1).At({ 0, height * 0.42f, 0 }).Cylinder(0.091f, 0.091f, 0.012f, 14);
    pot.Tint(Terracotta * 0.8f, 1).At({ 0, height - 0.013f, 0 }).Cylinder(0.056f, 0.064f, 0.015f, 14);
    // Its top lies at 0.1635, just above the lip's 0.162; any lower and the lip would cover it.
    return pot.Tint(Terracotta * 0.15f, 1).At({ 0, height, 0 }).Cylinder(0.05f, 0.05f, 0.0035f, 14);  // one looks into it
}

Shape MakeVat(float height)
{
    // Staves and hoops both ask this for their radius, so the hoops still fit when the belly
    // changes.
    const auto belly = [](float up) { return 0.17f + 0.035f * std::sin(K_Pi * up); };

    Shape vat;
    Turn(vat.Use("PLANKS", 0.3f).Tint(DarkWood, 0.3f), height, belly);
    vat.Use("METAL").Tint({}, 0.4f);
    for (const float up : { 0.2f, 0.75f })
        vat.At({ 0, height * up, 0 }).Cylinder(belly(up) + 0.004f, belly(up + 0.06f) + 0.004f, height * 0.06f, 14);
    return vat;
}

Shape MakeStaves()
{
    constexpr int count = 9;

    // The floor has the radius of the vat's foot, so that it fits where the vat stood. The
    // remainders of i vary how far the staves lean aside and how high they end, or the ring would
    // look too even.
    Shape staves;
    staves.Use("PLANKS", 0.3f).Tint(DarkWood, 0.3f).Cylinder(0.17f, 0.17f, 0.02f, 14);
    for (int i = 0; i < count; ++i)
        staves.At({}, 2 * K_Pi * static_cast<float>(i) / count)
            .Beam({ 0, 0.015f, 0.16f }, { 0.02f * static_cast<float>(i % 3), 0.02f + 0.03f * static_cast<float>(i % 2), 0.38f }, 0.016f);
    staves.Mesh.IsSolid = false;
    return staves;
}

/// Pieces tumble out of a cloud of dust, and splinters fly farther. Those of a crate are as long as its boards.
void OfferWreck(Level& level, const std::string& name, const Vec3f& color, float size, float pieceSize)
{
    // The piece size scales length and speed together: with 0.45, as for a pot, the longest pieces
    // measure 0.0585 instead of 0.13 and fly less far.
    const auto pieces = [&](int count, float length, float speed) {
        return Spray{ .Looks    = Look::Chip,
                      .Color    = color,
                      .Count    = count,
                      .Size     = length * pieceSize,
                      .Speed    = speed * pieceSize,
                      .Spread   = 1.1f,
                      .Lifetime = 0.65f,
                      .Gravity  = 4,
                      .IsWreck  = true }
            .Burst(level);
    };
    const Spray dust{ .Looks   = Look::Puff,
                      .Color   = { 0.85f, 0.78f, 0.65f },
                      .Count   = 9,
                      .Size    = 0.14f * size,
                      .Growth  = 2.2f,
                      .Speed   = 0.3f * size,
                      .Opacity = 0.35f,
                      .IsWreck = true };
    // The shorter the pieces, the more there are and the faster they go. The name must be the one
    // that the prop's keys refer to.
    OfferEffect(level, name, { dust.Burst(level), pieces(7, 0.13f, 0.7f), pieces(9, 0.08f, 1), pieces(10, 0.045f, 1.4f) });
}

void AddBreakable(Level& level, const std::string& name, const Shape& shape, const Vec3f& chips, float chipSize, const Synth& sound,
                  const std::string& keys)
{
    // Added to 1.4 times the shape's half width: a crate, 0.1 to each side, can be hit within 0.26
    // of its middle.
    constexpr float fist = 0.12f;  // it also hits what stands a little aside, or a step away

    // Just the upper bounds are used for the sphere, so a shape must stand on y = 0 and be centred
    // on its upright axis.
    const writer::Bounds room   = shape.Mesh.GetBounds();
    const std::string    effect = "FX_" + name;
    OfferWreck(level, effect, chips, 1, chipSize);
    level.AddProp(name, shape,
                  { .Spheres   = { { "ACTION", { 0, room.Max.y / 2, 0, room.Max.x * 1.4f + fist }, 0 } },
                    .Boxes     = { { room } },
                    .Defines   = "PUNCH;BATON;STONE;BOMB;CHARGE;NEEDSAVE;PLAYSOUND;PLAYFX " + effect + ";HIDE;" + keys,
                    .Sounds    = { { 0, sound.Once() } },
                    .FadesFrom = SeenUpTo });
}

// Answers the Synth and not yet a sound, so that the vat can lay more over it before it calls
// Once.
Synth Splintering()
{
    return Synth()
        .Hiss(0.12f, 1500, 500, 0.8f)
        .Tone(0.15f, 190, 90, 0.6f, 0.4f)
        .At(0.09f)
        .Hiss(0.08f, 2600, 1200, 0.4f)
        .At(0.22f)
        .Tone(0.06f, 420, 330, 0.3f, 0.6f)
        .At(0.33f)
        .Tone(0.06f, 520, 400, 0.2f, 0.6f);
}

}  // namespace

void AddPickup(Level& level, const std::string& name, Shape shape, const Vec3f& sparkle, const writer::Sound& sound,
               const std::string& keys, float reach)
{
    constexpr float thickness = 0.01f;
    constexpr float rise      = 0.06f;  // above where it is taken: who runs straight at it sees it over his head

    // Only the shape is raised; the touch sphere stays at the prop's origin. An apple thus shows
    // 0.18 above its place and is taken around 0.12.
    if (shape.Mesh.GetBounds().Min.y < 0)  // what stands on the ground stays there
        shape = Placed(shape, K_UpAxis * rise);
    const std::string effect = "FX_" + name;
    OfferEffect(
        level, effect,
        { Spray{ .Color = sparkle, .Count = 16, .Size = 0.05f, .Growth = 0.3f, .Speed = 0.45f, .Spread = K_Pi, .Lifetime = 0.45f }.Burst(
            level) });
    // Otherwise he would bump into it on his way to the touch sphere.
    shape.Mesh.IsSolid = false;
    // Its shadow tells how high it floats. What casts it lies below: none falls on the bright thing itself.
    const writer::Bounds room = shape.Mesh.GetBounds();
    // A flat disc as wide as the shape, with its top at the lowest point. The bounds must be taken
    // after the shape has been raised, or the disc would sit too low.
    Shape                below;
    below.Use("PAINT").At({ 0, room.Min.y - thickness, 0 }).Cylinder(room.Max.x, room.Max.x, thickness, 10);
    // Handed over as the prop's Room just for a reach beyond TouchReach; with the usual 0.1 the
    // Room keeps its default.
    const writer::Bounds around{ { -reach, -reach, -reach }, { reach, reach, reach } };
    level.AddProp(name, shape,
                  { .Spheres   = { { "TOUCH", { 0, 0, 0, reach }, SurfaceFlag::Collectable } },
                    .Defines   = "PLAYSOUND;PLAYFX " + effect + ";" + keys,
                    .Sounds    = { { 0, sound } },
                    .Room      = reach > TouchReach ? around : writer::Bounds(),
                    .FadesFrom = SeenUpTo },
                  below);
}

Spot PutStar(Spot in, const Vec3f& place)
{
    if (Level& level = in.GetLevel(); level.IsFirst("IT_STAR")) {
        // MakeStar paints with this name, so the material is added together with the prop, and
        // once.
        writer::AddMaterial(level.File, "GOLD", { .Color = Gold * 0.36f, .SecondColor = { 0.6f, 0.57f, 0.5f } });
        AddPickup(level, "IT_STAR", MakeStar(), Gold, Chime({ 84, 88, 91 }), "NEEDSAVE;FARCOLLECT 0.4;VISION");
    }
    return Float(in, "IT_STAR", place);
}

/// Hollow where the stalk sits, green around it, and narrower and darker below. It gleams from all sides.
Shape MakeApple()
{
    constexpr Vec3f radii{ 0.044f, 0.04f, 0.044f }, green{ 0.75f, 0.72f, 0.15f };
    constexpr float hollow = 0.4f, taper = 0.2f, greenTo = 0.55f;  // shares of the radii
    constexpr float shade  = 0.55f;
    constexpr int   gleams = 3;
    // The hollow lowers the middle of the top from 0.04 to 0.024. The stalk starts at 0.022, a
    // little below that, so that no gap shows.
    constexpr Vec3f stalk{ 0, radii.y * 0.55f, 0 }, tip{ 0.007f, radii.y + 0.02f, 0 };

    Shape apple;
    apple.Use("PEEL").Tint(AppleRed, 1).Ball({}, radii, 16);
    // This must run while the mesh holds nothing but the ball: gleams, stalk and leaf come later
    // and keep their own shape and colour.
    for (writer::MeshVertex& vertex : apple.Mesh.Vertices) {
        Vec3f&      place = vertex.Position;
        // Both shares are taken from the untouched ball, before the lines below move the vertex.
        const float aside = std::hypot(place.x, place.z) / radii.x, up = place.y / radii.y;
        const float below = K_MaxFloat(-up, 0);
        const float ripe  = up > 0 ? K_MinFloat(aside / greenTo, 1) : 1;
        // Full colour at the top, 0.725 of it at the middle and 0.45 at the bottom. Squaring the
        // ripeness keeps the green close to the stalk; from 0.55 of the radius outwards it is all
        // red.
        const Vec3f color = Vec3f::Lerp(green, AppleRed, ripe * ripe) * (1 - shade * (1 - up) / 2);
        vertex.Color      = { color.x, color.y, color.z, 1 };
        // The top sinks by up to 0.4 of the radius, and the underside rises by up to half as much.
        // The square lets both fade to nothing at the rim, so the halves still meet.
        place.y -= (up > 0 ? hollow : -hollow / 2) * (1 - aside) * (1 - aside) * radii.y;
        place.x *= 1 - taper * below * below;
        place.z *= 1 - taper * below * below;
    }
    apple.Use("PAINT").Tint({ 1, 0.75f, 0.65f }, 1);
    // Their middles lie just under the skin, so a flat cap of each shows.
    for (int gleam = 0; gleam < gleams; ++gleam)
        apple.Ball(Around(2 * K_Pi * static_cast<float>(gleam) / gleams, radii.x * 0.8f) + K_UpAxis * (radii.y * 0.38f),
                   { 0.007f, 0.009f, 0.007f }, 8);
    apple.Tint(DarkWood, 1).Beam(stalk, tip, 0.0035f);
    return apple.Tint({ 0.25f, 0.6f, 0.15f }, 1).Ball(tip + Vec3f{ 0.02f, -0.004f, 0 }, { 0.022f, 0.004f, 0.012f }, 8);
}

/// With a furrow down two sides, a bloom above and dark below. It gleams on both cheeks, and has two leaves: so one sees it turn.
Shape MakePlum(const std::string& peel = "PLUM", const Vec3f& flesh = PlumBlue, const Vec3f& bloom = { 0.78f, 0.6f, 1 })
{
    constexpr Vec3f radii{ 0.052f, 0.06f, 0.052f }, top{ 0, radii.y, 0 };  // seen on half a screen
    constexpr float furrow = 0.16f, slim = 0.35f;                          // a share of the radius, and radians
    constexpr float shade = 0.6f;
    constexpr Vec3f tip{ 0.006f, radii.y + 0.024f, 0 };

    Shape plum;
    plum.Use(peel).Tint(flesh, 1).Ball({}, radii, 20);
    for (writer::MeshVertex& vertex : plum.Mesh.Vertices) {
        Vec3f&      place = vertex.Position;
        // The angle away from the z axis, in units of the furrow's width. Dropping the sign of z
        // makes a second furrow at the back.
        const float aside = std::atan2(place.x, std::abs(place.z)) / slim, up = place.y / radii.y;
        // 1 in the middle of a furrow, about 0.37 at 0.35 radians from it, and next to nothing on
        // the cheeks. It both draws the skin in, to 0.84 of the radius at the deepest, and darkens
        // it, to 0.7.
        const float inward = std::exp(-aside * aside);
        const Vec3f ripe   = Vec3f::Lerp(flesh, bloom, K_MaxFloat(up, 0) * K_MaxFloat(up, 0)) * (1 - shade * (1 - up) / 2);
        const Vec3f color  = ripe * (1 - inward * shade / 2);
        vertex.Color       = { color.x, color.y, color.z, 1 };
        place.x *= 1 - furrow * inward;
        place.z *= 1 - furrow * inward;
    }
    plum.Use("PAINT").Tint({ 0.95f, 0.85f, 1 }, 1);
    for (const float cheek : { 0.8f, 0.8f + K_Pi })
        plum.Ball(Around(cheek, radii.x * 0.8f) + K_UpAxis * (radii.y * 0.42f), { 0.009f, 0.012f, 0.009f }, 8);
    plum.Tint(DarkWood, 1).Beam(top * 0.8f, tip, 0.0035f);
    return plum.Tint({ 0.3f, 0.68f, 0.15f }, 1)
        .Ball(tip + Vec3f{ 0.026f, -0.006f, 0 }, { 0.027f, 0.004f, 0.014f }, 8)
        .Ball(tip + Vec3f{ -0.019f, -0.01f, 0.006f }, { 0.02f, 0.004f, 0.011f }, 8);
}

/// It glows a little: also in the shade one sees what it is made of.
Shape MakeGoldenPlum(Level& level)
{
    constexpr char peel[] = "GOLDEN_PEEL";

    // Golden plum and prize plum both come here, and a level may hold the two. The check keeps the
    // second from adding the material again.
    if (level.IsFirst(peel))
        writer::AddMaterial(level.File, peel, { .SecondColor = { 0.8f, 0.72f, 0.55f }, .EnvMap = "SURROUNDINGS" });
    return MakePlum(peel, { 1, 0.74f, 0.07f }, { 1, 0.97f, 0.55f });
}

Shape MakeFruit(Fruit kind)
{
    return kind == Fruit::Apple ? MakeApple() : MakePlum();
}

Spot PutFruit(Spot in, const Vec3f& place, Fruit fruit)
{
    // The kinds need names of their own, or the second kind put into a level would look like the
    // first.
    const std::string name = fruit == Fruit::Apple ? "IT_APPLE" : "IT_PLUM";
    if (in.GetLevel().IsFirst(name))
        AddPickup(in.GetLevel(), name, MakeFruit(fruit), fruit == Fruit::Apple ? AppleRed : PlumBlue,
                  Synth().Hiss(0.06f, 2800, 1500, 0.4f).At(0.03f).Tone(0.14f, 500, 1100, 0.4f).Once(),
                  fruit == Fruit::Apple ? "VISION" : "VISION;FARCOLLECT 0.65");  // two snatch at a plum
    return Float(in, name, place);
}

Spot PutGoldenPlum(Spot in, const Vec3f& place)
{
    if (in.GetLevel().IsFirst("IT_GOLDENPLUM"))
        AddPickup(in.GetLevel(), "IT_GOLDENPLUM", MakeGoldenPlum(in.GetLevel()), { 1, 0.85f, 0.3f }, Chime({ 72, 79, 84, 91 }),
                  "VISION;NEEDSAVE;FIRSTFIND " + std::to_string(MissionText::FirstGoldenPlum));
    return Float(in, "IT_GOLDENPLUM", place);
}

Spot PutPrizePlum(Spot in, const Vec3f& place)
{
    // Enlarges the picture alone: the reach stays at the usual 0.1.
    constexpr float size = 1.8f;

    if (in.GetLevel().IsFirst("IT_PRIZEPLUM"))
        AddPickup(in.GetLevel(), "IT_PRIZEPLUM", Placed(MakeGoldenPlum(in.GetLevel()), {}, size), { 1, 0.85f, 0.3f },
                  Chime({ 72, 79, 84, 91, 96 }), "VISION;FARCOLLECT 0.65");
    return Float(in, "IT_PRIZEPLUM", place);
}

Spot PutLife(Spot in, const Vec3f& place)
{
    return PutCheese(in, place, "IT_LIFE", 1, 0.11f);
}

Spot PutFullLife(Spot in, const Vec3f& place)
{
    return PutCheese(in, place, "IT_LIFEFULL", 5, 0.08f);
}

Spot PutCrate(Spot in, const Vec3f& place, float heading)
{
    if (in.GetLevel().IsFirst("IT_CRATE"))
        AddBreakable(in.GetLevel(), "IT_CRATE", MakeCrate(), Wood, 1, Splintering(), "");
    return in.Put("IT_CRATE", place, heading);
}

Spot PutPot(Spot in, const Vec3f& place)
{
    return PutPot(in, place, "IT_POT", MakePot());
}

Spot PutPot(Spot in, const Vec3f& place, const std::string& name, const Shape& shape)
{
    // With a name the level already has, the shape passed in is ignored. Another shape needs
    // another name.
    if (in.GetLevel().IsFirst(name)) {
        const Synth shards =
            Synth().Hiss(0.1f, 3500, 1800, 0.6f).Bell(0.2f, 1450).At(0.08f).Bell(0.15f, 2130, 0.3f).At(0.19f).Bell(0.15f, 1780, 0.2f);
        AddBreakable(in.GetLevel(), name, shape, Terracotta, 0.45f, shards, "JUMP;STARTANIM");
    }
    return in.Put(name, place);
}

Spot PutSecret(Spot in, const Vec3f& foot)
{
    constexpr float speck = 0.001f, fist = 0.25f, reach = 0.28f;

    const std::string name = "IT_SECRET";
    // The prop hangs at SecretHeight, but its sphere is set back down by as much: its middle is
    // 0.25 above the foot, whatever that height is. With a reach of 0.28 it goes down to the
    // ground.
    if (in.GetLevel().IsFirst(name))
        in.GetLevel().AddProp(name, Unsolid(Shape().Use("PAINT").Ball({}, { speck, speck, speck }, 3)),
                              { .Spheres     = { { "ACTION", { 0, fist - SecretHeight, 0, reach }, 0 } },
                                .Defines     = "PUNCH;BATON;NEEDSAVE;HIDE",
                                .CastsShadow = false });
    return in.Put(name, foot + K_UpAxis * SecretHeight);
}

Spot PutBurstingVat(Spot in, const Vec3f& place, float nearby)
{
    constexpr float height = 0.4f, shudder = 0.8f;

    Level& level = in.GetLevel();
    // One check covers both props, the effect and the sound, since they are of use only together.
    if (level.IsFirst("IT_VAT")) {
        const Shape shape = MakeVat(height);
        level.AddProp("IT_VAT", shape, { .Boxes = { { shape.Mesh.GetBounds() } } });
        level.AddProp("IT_STAVES", MakeStaves(), { .CastsShadow = false });
        // The staves are not put anywhere here, merely named in the vat's REPLACE key, so the
        // level has to be told of them.
        level.Offer("IT_STAVES");
        OfferWreck(level, "FX_IT_VAT", DarkWood, 1.8f, 1.8f);
        // Splintering leaves off at 0.33; going back to 0 lets the deep boom start along with the
        // first crack.
        writer::AddSound(level.File, "VAT_BURSTS", Splintering().At(0).Tone(0.5f, 110, 40, 0.8f).Hiss(0.9f, 1800, 500, 0.5f).Once());
    }
    const Spot vat = in.Put("IT_VAT", place).Define("EXPLOFX FX_IT_VAT;REPLACE IT_STAVES;DAMAGE 0.01");

    // It lasts 0.1 longer than the shudder, so that the messages at its end still fall within it.
    writer::AnimFrame swelling{ .Duration = shudder + 0.1f, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    // Nine keys, 0.1 apart. Even ones return to the true size and odd ones swell more each time:
    // 1.015, 1.045, 1.075, 1.105. So it throbs harder until it bursts.
    for (int i = 0; i <= 8; ++i)
        swelling.Scale.push_back({ shudder * static_cast<float>(i) / 8, Vec3f{ 1, 1, 1 } * (1 + 0.015f * static_cast<float>(i % 2 * i)) });
    swelling.Messages = { SoundKey(shudder, "VAT_BURSTS"), { shudder, MsgExplode } };
    // The swelling doesn't start by itself: this volume around the vat names it as its animation
    // and sets it going.
    in.PutVolume({ .Boxes = { { { 0, height / 2, 0 }, { nearby, height / 2, nearby } } }, .Anims = { vat.Animate(swelling) } }, place);
    return vat;
}
