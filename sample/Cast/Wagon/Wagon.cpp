/*
 * Builds a pony and the painted van it draws as one figure with two animations, standing and
 * trotting. MakeWagon lays out the bones, hangs stiff shapes on them (van and bench on the root, a
 * pair of wheels on each axle) and moulds the pony over the skeleton. The measures and the tables
 * of axles and legs are shared by shapes, bones and Record, so a change there moves the geometry
 * together with its pivots. Shapes are modelled in the wagon's own space, with the ground at
 * height 0.
 */
#include "Cast/Wagon/Wagon.h"

#include "Craft/Attach.h"
#include "Craft/Repertoire.h"
#include "Craft/Rig.h"
#include "Craft/Scenery.h"

namespace {

constexpr Vec3f Red{ 0.7f, 0.1f, 0.08f }, Gold{ 0.95f, 0.72f, 0.2f }, Cream{ 0.92f, 0.88f, 0.75f }, Green{ 0.1f, 0.35f, 0.25f };
constexpr Vec3f Chestnut{ 0.55f, 0.3f, 0.14f }, Dark{ 0.1f, 0.07f, 0.05f }, Candlelight{ 1, 0.8f, 0.45f };
// Withers is both the pivot of the NECK bone and the root of the modelled neck, so the neck bends
// where it joins the body.
constexpr Vec3f Sideways{ 1, 0, 0 }, Withers{ 0, 0.8f, 2.3f };
constexpr float WheelRadius = 0.36f, HalfWidth = 0.48f, HalfLength = 0.85f, Floor = 0.5f, Eaves = 1.35f;

constexpr struct {
    const char* Bone;
    float       Z;
} Axles[] = { { "FRONT_AXLE", 0.55f }, { "REAR_AXLE", -0.55f } };

// Hip is the pivot of the leg's bone and the top of its limb. Legs 1 and 4 swing together and 2
// and 3 half a stride later, which gives the diagonal pairs of a trot.
constexpr struct {
    const char* Bone;
    Vec3f       Hip;
    float       Late;  ///< share of a stride
} Legs[] = { { "LEG1", { 0.11f, 0.58f, 2.28f }, 0 },
             { "LEG2", { -0.11f, 0.58f, 2.28f }, 0.5f },
             { "LEG3", { 0.11f, 0.58f, 1.72f }, 0.5f },
             { "LEG4", { -0.11f, 0.58f, 1.72f }, 0 } };

/// It hangs before the wall's corner, from an arm.
Shape MakeLantern()
{
    constexpr float out = 0.12f, height = 0.13f, roof = 0.05f;

    Shape lantern;
    AddLampGlass(lantern.Use("GLOW").At({ 0, 0, out }), 0.04f, 0.05f, height);
    lantern.Use("PAINT").Tint(Gold, 1).At({ 0, -0.015f, out }).Cylinder(0.03f, 0.055f, 0.015f, 8);
    lantern.At({ 0, height, out }).Cylinder(0.07f, 0.01f, roof, 8);
    const Vec3f hook{ 0, height + roof + 0.03f, out };
    // The origin goes back to the wall first, because `hook` already contains `out`; otherwise the
    // arm would stand out twice as far.
    return lantern.At({}).Beam({ 0, hook.y, 0 }, hook, 0.012f).Beam(hook, { 0, height + roof - 0.01f, out }, 0.008f);
}

/// A padded bench with a back, above a board for the feet.
Shape MakeBench()
{
    // Seat and front are derived from WagonSeat, so the bench follows when that point is moved.
    constexpr float half = 0.42f, seat = WagonSeat.y - 0.05f, front = WagonSeat.z + 0.12f, dash = 1.36f, plank = 0.03f;

    Shape      bench;
    const auto pad = [&](const Vec3f& centre, const Vec3f& radii) {
        // A root that keeps the sign pushes the points of a ball outwards, 0.25 to 0.5 and -0.25
        // to -0.5. That makes a cushion with full corners instead of an egg.
        const auto square = [](float x) { return std::copysign(std::sqrt(std::abs(x)), x); };
        bench.Sheet(32, 12, { 1, 1 }, [=](float u, float v) {
            const float around = Tau * u, up = K_Pi * (v - 0.5f);
            return centre
                 + Vec3f{ radii.x * square(std::sin(around) * std::cos(up)), radii.y * square(std::sin(up)),
                          radii.z * square(std::cos(around) * std::cos(up)) };
        });
    };
    bench.Use("PLANKS", 0.6f).Tint(Green, 0.6f).Box({ -half, Floor, HalfLength }, { half, Floor + plank, dash });
    bench.Box({ -half, Floor, HalfLength }, { half, seat, front - 0.08f }).Box({ -half, seat, HalfLength }, { half, seat + plank, front });
    bench.Use("PAINT").Tint(Red * 0.6f, 1);
    pad({ 0, WagonSeat.y - 0.02f, WagonSeat.z - 0.01f }, { half - 0.01f, 0.025f, 0.115f });
    pad({ 0, WagonSeat.y + 0.12f, HalfLength + 0.02f }, { half - 0.03f, 0.085f, 0.025f });
    bench.Tint(Gold, 1).Beam({ -half, seat + plank / 2, front }, { half, seat + plank / 2, front }, 0.014f);
    bench.Beam({ -half, WagonSeat.y + 0.21f, HalfLength + 0.02f }, { half, WagonSeat.y + 0.21f, HalfLength + 0.02f }, 0.013f);
    return bench;
}

Shape MakeVan()
{
    constexpr int   stripes = 9;
    // Nine stripes share a length of 1.68, about 0.187 each.
    constexpr float stripe  = 2 * (HalfLength - 0.01f) / stripes;  // the lower half of the tilt lies inside the van

    Shape van;
    van.Use("PLANKS", 0.6f).Tint(Red, 0.65f).Box({ -HalfWidth, Floor, -HalfLength }, { HalfWidth, Eaves, HalfLength });
    Attach(van, MakeBench(), {});
    van.Use("PAINT");
    for (int i = 0; i < stripes; ++i) {
        const Shape hoop =
            Shape().Use("PAINT").Tint(i % 2 == 0 ? Cream : Green, 1).Cylinder(HalfWidth - 0.005f, HalfWidth - 0.005f, stripe, 20);
        // The quarter turn lays the upright cylinder along z. Hoops start at -4.5 to 3.5 stripes,
        // so the last one ends at 4.5 and the tilt is centred; 2.0f matters, since whole-number
        // division would give 4.
        Attach(van, hoop, { 0, Eaves, (static_cast<float>(i) - stripes / 2.0f) * stripe }, Quat::SetAxisAngle(K_Pi / 2, Sideways));
    }
    for (const float side : BothSides) {
        const float x = side * HalfWidth;
        van.Use("PAINT").Tint(Gold, 1);
        for (const float y : { Floor, Eaves })
            van.Beam({ x, y, -HalfLength }, { x, y, HalfLength }, 0.03f);
        for (const float z : { -HalfLength, 0.0f, HalfLength })
            van.Beam({ x, Floor, z }, { x, Eaves, z }, 0.025f);
        // The glowing ball is narrower than the gold one but bulges further, 0.03 against 0.015,
        // so it shows in the middle and leaves a gold frame around it.
        for (const float z : { -0.42f, 0.42f })
            van.Use("PAINT")
                .Tint(Gold, 1)
                .Ball({ x, 1.02f, z }, { 0.015f, 0.2f, 0.2f }, 16)
                .Use("GLOW")
                .Tint(Candlelight, 1)
                .Ball({ x, 1.02f, z }, { 0.03f, 0.15f, 0.15f }, 16);
        Attach(van, MakeLantern(), { x, 1.12f, HalfLength });
        // The shafts run from the van's floor to the pony's shoulders and end 0.21 from the
        // middle, just outside its body, which is 0.2 thick there.
        van.Use("TIMBER", 0.6f).Tint(Dark, 0.4f).Beam({ side * 0.3f, Floor, HalfLength }, { side * 0.21f, 0.72f, 2.3f }, 0.02f);
    }
    return van;
}

Shape MakeWheels(float z)
{
    // Pieces must be a multiple of spokes, so that spoke * pieces / spokes is exact and each spoke
    // meets a joint of the rim, here every fourth.
    constexpr int spokes = 12, pieces = 4 * spokes;

    const auto rim = [](int piece) {
        const float turn = static_cast<float>(piece) / pieces;
        return Vec3f{ 0, Wave(turn), Swell(turn) } * (WheelRadius - 0.02f);
    };
    Shape wheels;
    wheels.Use("PAINT");
    for (const float side : BothSides) {
        wheels.At({ side * (HalfWidth + 0.07f), WheelRadius, z }).Tint(Red, 1).Ball({}, { 0.06f, 0.06f, 0.06f });
        wheels.Tint(Gold, 1);
        for (int spoke = 0; spoke < spokes; ++spoke)
            wheels.Beam({}, rim(spoke * pieces / spokes), 0.011f);
        wheels.Tint(Dark, 1);
        // The last beam runs to piece 48, a full turn, which is the same point as piece 0 and
        // closes the rim.
        for (int piece = 0; piece < pieces; ++piece)
            wheels.Beam(rim(piece), rim(piece + 1), 0.022f);
    }
    return wheels;
}

// Needs a skeleton that already has ROOT, NECK and the four legs, since the clay is put on these
// bones by name.
writer::Skin::Part MakePony(const writer::Skeleton& skeleton)
{
    constexpr Vec3f poll{ 0, 1.18f, 2.55f };

    Clay clay(skeleton);
    clay.Tint(Chestnut).Blend(0.05f).On("ROOT").Limb({ 0, 0.7f, 1.78f }, 0.21f, { 0, 0.7f, 2.22f }, 0.2f);
    clay.On("NECK").Limb(Withers, 0.14f, poll, 0.09f).Limb(poll, 0.1f, { 0, 1, 2.78f }, 0.065f);
    for (const auto& leg : Legs) {
        const Vec3f hoof{ leg.Hip.x, 0.05f, leg.Hip.z };
        clay.Tint(Chestnut).Blend(0.03f).On(leg.Bone).Limb(leg.Hip, 0.08f, hoof, 0.035f).Tint(Cream).Ball(hoof, { 0.06f, 0.06f, 0.07f });
    }
    // The tail falls in a bow, and the mane in locks to both sides.
    constexpr Vec3f dock{ 0, 0.84f, 1.6f }, bow{ 0, 0.74f, 1.47f }, end{ 0, 0.42f, 1.43f };
    clay.Tint(Cream)
        .Blend(0.03f)
        .On("ROOT")
        .Limb(dock, 0.035f, bow, 0.055f)
        .Limb(bow, 0.055f, end, 0.07f)
        .Limb(end, 0.07f, end - K_UpAxis * 0.16f, 0.015f);
    clay.Blend(0.01f).On("NECK");
    constexpr int locks = 6;
    for (int lock = 0; lock < locks; ++lock) {
        // Dividing by locks - 1 puts the first lock right at the withers and the last at the poll,
        // with steps of 0.2 between them.
        const Vec3f root =
            Vec3f::Lerp(Withers + Vec3f{ 0, 0.09f, -0.12f }, poll + Vec3f{ 0, 0.08f, -0.03f }, static_cast<float>(lock) / (locks - 1));
        for (const float side : BothSides)
            clay.Limb(root, 0.045f, root + Vec3f{ side * 0.12f, -0.12f, 0.03f }, 0.025f);
    }
    clay.Tint(Red).Ring(Withers + Vec3f{ 0, 0.05f, 0.04f }, { 0, 0.8f, 0.6f }, 0.155f, 0.035f);
    for (const float side : BothSides) {
        clay.Tint(Chestnut).Limb(poll + Vec3f{ side * 0.06f, 0.07f, 0 }, 0.03f, poll + Vec3f{ side * 0.08f, 0.18f, 0 }, 0.015f);
        clay.Tint(Dark).Ball(poll + Vec3f{ side * 0.085f, -0.01f, 0.07f }, { 0.022f, 0.022f, 0.022f });
    }
    return Fire(clay, "PONY", 0.025f);
}

/// From a peg on the driver's board over the back and through the collar, to a band around the nose.
void AddReins(Figure& wagon)
{
    constexpr int   knots = 10;
    constexpr float thin = 0.005f, wide = 0.082f, height = 0.06f;
    constexpr Vec3f peg = WagonSeat + Vec3f{ 0.2f, 0, 0.12f }, tip = peg + Vec3f{ 0, height, 0 }, nose{ 0, 1.05f, 2.716f };

    // Two shapes, because they hang on different bones: the reins stay with the van and the back,
    // the bridle nods with the neck.
    Shape reins, bridle;
    reins.Use("PAINT").Tint(Gold, 1).At(peg).Cylinder(0.009f, 0.009f, height, 8).At(tip).Ball({}, { 0.014f, 0.014f, 0.014f }, 8);
    reins.At({}).Tint(Dark, 1);
    bridle.Use("PAINT").Tint(Dark, 1);
    for (const float side : BothSides) {
        // The two shapes meet at the collar, about 0.17 from the neck's pivot. A nod of at most
        // 0.09 moves that joint by some 0.015, so the line doesn't visibly part.
        const Vec3f back{ side * 0.07f, 0.93f, 1.75f }, collar{ side * 0.16f, 0.95f, 2.22f };
        reins.Beam(tip, back, thin).Beam(back, collar, thin);
        bridle.Beam(collar, nose + Vec3f{ side * wide, 0, 0 }, thin);
    }
    const auto around = [&](int knot) {
        const float turn = static_cast<float>(knot) / knots;
        // 0.79 and 0.61 are the parts of a direction of length about 1, so this is a true circle
        // tilted to the slope of the nose. It passes through the two points at `wide` where the
        // bridle's straight pieces end.
        return nose + Vec3f{ Wave(turn), 0.79f * Swell(turn), 0.61f * Swell(turn) } * wide;
    };
    for (int knot = 0; knot < knots; ++knot)
        bridle.Beam(around(knot), around(knot + 1), 0.01f);
    wagon.AddRigid(reins, "ROOT");
    wagon.AddRigid(bridle, "NECK");
}

/// One turn of the wheels. Pace: 0 stands, 1 trots.
writer::Animation Record(float pace)
{
    constexpr int   samples = 36;
    // Has to be a whole number, or the legs would jump where the animation starts again.
    constexpr float strides = 3;

    // The length is the wheel's circumference divided by the pace, so one turn takes as long as
    // the wagon needs to cover that distance and the wheels don't slip.
    return BoneKeys::Record(Tau * WheelRadius / WagonPace, samples, [pace](BoneKeys& keys, float phase) {
        const auto swing = [&](const char* bone, float angle) { keys.Turn(bone, Quat::SetAxisAngle(angle, Sideways)); };
        for (const auto& axle : Axles)
            swing(axle.Bone, pace * Tau * phase);
        for (const auto& leg : Legs)
            swing(leg.Bone, pace * 0.4f * Wave(strides * phase + leg.Late));
        // The slow sway has no pace in it, so the pony moves its head even when standing. Trotting
        // adds two small nods for each stride.
        swing("NECK", 0.05f * Wave(phase) + pace * 0.04f * Wave(2 * strides * phase));
    });
}

}  // namespace

// The order matters: bones are entered before the parts that name them, and MakePony gets the
// skeleton once the legs and axles are in it.
Figure MakeWagon()
{
    Figure wagon;
    wagon.Skeleton.Bones   = { { "ROOT", "", {} }, { "NECK", "ROOT", Withers } };
    wagon.Skeleton.Spheres = { { "BODY", "ROOT", { 0, 1, 1, 2.2f }, 0 } };
    for (const auto& leg : Legs)
        wagon.Skeleton.Bones.push_back({ leg.Bone, "ROOT", leg.Hip });
    for (const auto& axle : Axles) {
        // The pivot has the same height and z as the hubs in MakeWheels, so the wheels spin in
        // place instead of swinging around.
        wagon.Skeleton.Bones.push_back({ axle.Bone, "ROOT", { 0, WheelRadius, axle.Z } });
        wagon.AddRigid(MakeWheels(axle.Z), axle.Bone);
    }
    wagon.AddRigid(MakeVan(), "ROOT");
    wagon.Skin.Parts.push_back(MakePony(wagon.Skeleton));
    AddReins(wagon);
    // Animation 0 stands and 1 trots. Both have the same length, as pace scales the movements but
    // not the time.
    wagon.Animations = { { 0, Record(0) }, { 1, Record(1) } };
    return wagon;
}
