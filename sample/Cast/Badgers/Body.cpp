/*
 * Models a badger from soft shapes, one layer at a time, and puts the layers together into a
 * figure with a skeleton, a visible skin and a coarse Caster. The Model functions each add a group
 * of shapes to a Clay; Fire turns a Clay into a mesh, and Dressed does so too and lays a cloth or
 * fur picture over it. Shapes are made for a grown badger of size 1 and scaled at the very end, so
 * the places and radii here fit each other only at that size. With open paws, head and limbs are
 * made once and copied.
 */
#include "Cast/Badgers/Badger.h"

#include "Craft/Rig.h"

#include <cmath>
#include <map>

namespace {

constexpr Vec3f Grey{ 0.40f, 0.39f, 0.40f };
constexpr Vec3f Soot{ 0.09f, 0.08f, 0.09f };
constexpr Vec3f Ivory{ 0.95f, 0.93f, 0.87f };
constexpr Vec3f Leather{ 0.20f, 0.12f, 0.07f };
constexpr Vec3f Brass{ 0.85f, 0.65f, 0.20f };

constexpr Vec3f HipPlace{ 0, 0.40f, -0.02f };
constexpr Vec3f ArmPlace{ 0.20f, 0.78f, 0 }, ElbowPlace{ 0.30f, 0.61f, 0 }, WristPlace{ 0.32f, 0.46f, 0.07f };
constexpr Vec3f ThighPlace{ 0.11f, 0.38f, -0.02f }, KneePlace{ 0.13f, 0.22f, 0.04f }, HeelPlace{ 0.13f, 0.06f, -0.04f };
constexpr Vec3f ToePlace{ 0.135f, 0.03f, 0.09f };
constexpr Vec3f EyePlace{ 0.066f, 1.030f, 0.150f };
constexpr Vec3f NosePlace{ 0, 0.965f, 0.305f };
constexpr float EyeRadius = 0.027f;

/// Of upright pleats that lie on his chest and hang from his belt, with stripes along its hem, and a strap over each shoulder.
void ModelApron(Clay& clay, const Vec3f& trim, bool overSkirt)
{
    // Ten pleats to each side span 0.87 radians, about 50 degrees, and six span 0.52, about 30:
    // the lap is 21 pleats wide and the bib above it 13.
    constexpr float cloth = 0.024f, pleat = 0.087f;  // radians from one to the next
    constexpr int   bibPleats = 6, lapPleats = 10;   // to each side

    const auto around = [](float angle, float radius, float y) { return Vec3f{ radius * std::sin(angle), y, radius * std::cos(angle) }; };
    clay.Blend(0.006f);
    for (int i = -lapPleats; i <= lapPleats; ++i) {
        const float angle = pleat * static_cast<float>(i);
        // The skirt reaches 0.245 to the front, so over it the lower ends go out to 0.275 instead
        // of 0.215.
        clay.On("PELVIS").Limb(around(angle, 0.195f, 0.47f), cloth, around(angle, overSkirt ? 0.275f : 0.215f, 0.26f), cloth);
        if (std::abs(i) > bibPleats)
            continue;
        clay.On("SPINE", "SPINE1").Limb(around(angle, 0.185f, 0.5f), cloth, around(angle, 0.205f, 0.6f), cloth);
        clay.On("SPINE1", "SPINE3").Limb(around(angle, 0.205f, 0.6f), cloth, around(angle, 0.155f, 0.74f), cloth);
    }
    for (const float side : BothSides)
        clay.On("SPINE3").Limb(around(side * pleat * bibPleats, 0.15f, 0.76f), 0.02f, { side * 0.105f, 0.85f, 0.04f }, 0.02f);
    for (const float hem : { 0.0f, 0.03f })
        clay.Spot({ 0, 0.262f + hem, 0.2f }, { 0.4f, 0.011f, 0.4f }, trim);
}

void ModelTrunk(Clay& clay, const BadgerLook& look)
{
    // Clay goes on with the last tint, blend and bones until they are set anew. The skirt thus
    // takes over the trousers' colour and bone, and the calls here and below can't be reordered
    // freely.
    clay.Tint(look.Trousers).Blend(0.02f).On("PELVIS").Ball({ 0, 0.41f, -0.01f }, { 0.215f, 0.15f, 0.19f });
    if (look.WearsSkirt)
        clay.Ball({ 0, 0.28f, 0 }, { 0.275f, 0.17f, 0.245f });
    clay.Tint(look.Shirt).On("SPINE", "SPINE3").Limb({ 0, 0.58f, 0.01f }, 0.205f, { 0, 0.73f, -0.01f }, 0.16f);
}

/// Cuffs, a scarf, and a belt with an apron, or with buttons above it. On a body of their own: one that they shared with his clothes
/// would blur their edges.
void ModelTrimmings(Clay& clay, const BadgerLook& look)
{
    clay.Tint(look.Shirt * 0.75f).Blend(0.004f);
    // The cuff sits just past the end of the sleeve, 0.16 of the way from elbow to wrist: at y =
    // 0.61 - 0.16 * 0.15 = 0.586. Its ring faces along the forearm.
    for (const float side : BothSides)
        clay.On(OnSide(side, "FOREARM"))
            .Ring(OnSide(side, ElbowPlace + (WristPlace - ElbowPlace) * 0.16f), OnSide(side, WristPlace - ElbowPlace), 0.05f, 0.018f);
    if (look.Scarf) {
        clay.Tint(*look.Scarf).Blend(0.006f).On("NECK").Ring({ 0, 0.865f, 0.012f }, { 0, 1, 0.2f }, 0.108f, 0.034f);
        clay.On("SPINE3").Limb({ 0.04f, 0.83f, 0.135f }, 0.028f, { 0.07f, 0.70f, 0.185f }, 0.036f);
    }
    clay.Tint(look.Apron.value_or(Leather)).Blend(0.006f).On("SPINE").Ring({ 0, 0.485f, 0.003f }, K_UpAxis, 0.186f, 0.026f);
    // ModelApron sets no tint of its own: it relies on the one that the belt was given just
    // before.
    if (look.Apron)
        return ModelApron(clay, look.Shirt, look.WearsSkirt);
    clay.Tint(Brass).Blend(0.002f).On("SPINE1").Ball({ 0, 0.58f, 0.213f }, { 0.022f, 0.022f, 0.018f });
    clay.On("SPINE2").Ball({ 0, 0.67f, 0.190f }, { 0.022f, 0.022f, 0.018f });
}

/// Each paw has three, and a thumb. Claws are curved and pointed.
constexpr float Fingers[] = { -0.033f, 0.0f, 0.033f };

/// Of his right paw when it closes round a thing of that radius, which lies along z: from the knuckles on, its fingers bend round it, and
/// the thumb the other way.
struct Grasp {
    // The fingers are about 0.018 thick to each side of their middle line, so with this added they
    // lie on the thing and not in it.
    explicit Grasp(float radius) : Radius(radius + 0.018f) {}

    // Moves with the radius so that a finger starts at the same knuckle round anything: x =
    // (Radius - 0.322) - Radius = -0.322 at length 0.
    Vec3f GetMiddle() const { return { Radius - 0.322f, 0.408f, 0.086f }; }
    /// So far along a finger; below 0 along the thumb.
    Vec3f At(float length, float along) const
    {
        // Length is measured along the bend, so length / Radius is the angle. For a thing of 0.02,
        // Radius is 0.038 and a length of 0.06 is 1.58 radians, a quarter turn: the point right
        // below the middle.
        return GetMiddle() + Vec3f{ -Radius * std::cos(length / Radius), -Radius * std::sin(length / Radius), along };
    }

    float Radius;  ///< of the bend, through the middle of his fingers
};

bool IsClosed(const BadgerLook& look, float side)
{
    // The right side is the negative one. As only that paw closes, what Grasp answers is already
    // in its place and isn't passed through OnSide.
    return look.Holds > 0 && side < 0;
}

void ModelClaws(Clay& clay, const BadgerLook& look)
{
    clay.Tint(Ivory * 0.8f).Blend(0.003f);
    for (const float side : BothSides) {
        clay.On(OnSide(side, "HAND"));
        for (const float along : Fingers) {
            if (IsClosed(look, side)) {
                const Grasp grasp(look.Holds);
                // ModelPaws ends its fingers at 0.06 along the same bend; the claw starts at
                // 0.058, a little inside the fingertip, and goes on to its point at 0.105.
                const Vec3f bend = grasp.At(0.082f, along);
                clay.Limb(grasp.At(0.058f, along), 0.012f, bend, 0.010f).Limb(bend, 0.010f, grasp.At(0.105f, along), 0.004f);
                continue;
            }
            const Vec3f root = OnSide(side, { 0.322f, 0.382f, 0.086f + along }), bend = OnSide(side, { 0.316f, 0.356f, 0.094f + along }),
                        tip = OnSide(side, { 0.300f, 0.334f, 0.098f + along });
            clay.Limb(root, 0.012f, bend, 0.010f).Limb(bend, 0.010f, tip, 0.004f);
        }
    }
}

void ModelPaws(Clay& clay, const BadgerLook& look)
{
    constexpr Vec3f fur{ 0.17f, 0.145f, 0.15f }, pad{ 0.42f, 0.32f, 0.30f };

    for (const float side : BothSides) {
        const auto at = [side](const Vec3f& place) { return OnSide(side, place); };
        clay.Tint(fur).Blend(0.012f).On(OnSide(side, "FOREARM"), OnSide(side, "HAND")).Limb(at(ElbowPlace), 0.050f, at(WristPlace), 0.040f);
        clay.On(OnSide(side, "HAND")).Ball(at({ 0.320f, 0.435f, 0.085f }), { 0.040f, 0.044f, 0.054f });
        clay.Blend(0.005f);
        if (IsClosed(look, side)) {
            const Grasp grasp(look.Holds);
            for (const float along : Fingers) {
                const Vec3f joint = grasp.At(0.03f, along);
                clay.Limb(at({ 0.324f, 0.425f, 0.085f + along }), 0.020f, joint, 0.018f)
                    .Limb(joint, 0.018f, grasp.At(0.06f, along), 0.016f);
            }
            clay.Limb(at({ 0.300f, 0.445f, 0.120f }), 0.017f, grasp.At(-0.07f, 0.03f), 0.014f);
        } else {
            for (const float along : Fingers)
                clay.Limb(at({ 0.324f, 0.425f, 0.085f + along }), 0.020f, at({ 0.322f, 0.388f, 0.085f + 1.1f * along }), 0.017f);
            clay.Limb(at({ 0.300f, 0.445f, 0.120f }), 0.017f, at({ 0.282f, 0.415f, 0.136f }), 0.014f);
        }
        clay.Tint(pad).Ball(at({ 0.290f, 0.425f, 0.085f }), { 0.016f, 0.024f, 0.030f });
    }
}

/// Bushy, with locks that stand off it, and a pale tip.
void ModelTail(Clay& clay)
{
    constexpr Vec3f root{ 0, 0.39f, -0.16f }, middle{ 0, 0.335f, -0.24f }, end{ 0, 0.275f, -0.32f }, way = end - root;

    clay.On("TAIL1", "TAIL3").Limb(root, 0.036f, middle, 0.05f).Limb(middle, 0.05f, end, 0.03f).Blend(0.006f);
    for (const float along : { 0.35f, 0.6f, 0.85f })
        for (int lock = 0; lock < 6; ++lock) {
            // Six locks stand a sixth of a turn apart, and each of the three rings along the tail
            // is turned by one radian against the last.
            const float turn = K_Pi / 3 * static_cast<float>(lock) + along * 4;
            const Vec3f from = root + way * along, out{ std::cos(turn), 0.8f * std::sin(turn), 0.55f * std::sin(turn) };
            clay.Limb(from + out * 0.03f, 0.02f, from + out * 0.062f + way * 0.28f, 0.003f);
        }
    clay.Tint(Ivory).Limb(end, 0.027f, end + way * 0.2f, 0.004f).Tint(Grey).Blend(0.02f);
}

/// And what else no cloth covers.
void ModelBoots(Clay& clay)
{
    clay.Blend(0.02f).Tint(Grey).On("NECK", "HEAD").Limb({ 0, 0.82f, 0.01f }, 0.10f, { 0, 0.93f, 0.02f }, 0.09f);
    ModelTail(clay);
    for (const float side : BothSides) {
        const auto  at  = [side](const Vec3f& place) { return OnSide(side, place); };
        const Vec3f top = at(Vec3f::Lerp(KneePlace, HeelPlace, 0.3f));  // below the knee, or it shows through his trousers when he crouches
        clay.Tint(Leather).Blend(0.008f).On(OnSide(side, "LEG"), OnSide(side, "FOOT")).Limb(top, 0.062f, at(HeelPlace), 0.060f);
        clay.Blend(0.02f)
            .On(OnSide(side, "FOOT"), OnSide(side, "TOEBASE"))
            .Limb(at(HeelPlace), 0.060f, at({ 0.135f, 0.055f, 0.11f }), 0.056f);
    }
}

void ModelSleeves(Clay& clay, const BadgerLook& look, float side)
{
    const std::string name = OnSide(side, "");
    const auto        at   = [side](const Vec3f& place) { return OnSide(side, place); };
    clay.Tint(look.Shirt).Blend(0.025f).On(name + "ARM", name + "FOREARM");
    clay.Limb(at(ArmPlace - Vec3f{ 0.03f, 0, 0 }), 0.075f, at(ElbowPlace), 0.062f);
    clay.Tint(look.Trousers).Blend(0.03f).On(name + "UPLEG", name + "LEG").Limb(at(ThighPlace), 0.105f, at(KneePlace), 0.082f);
}

/// White, with the two dark stripes from the nose over the eyes to the ears. A broad brim presses these down.
void ModelHead(Clay& clay, bool hasBrim)
{
    // The ears' tops fall from 1.155 to 1.10, just under the brims, whose undersides are at 1.113
    // and 1.105, and the ears move out by 0.3 * 0.055 = 0.0165.
    const float down = hasBrim ? 0.055f : 0;
    clay.Tint(Ivory).Blend(0.04f).On("HEAD").Ball({ 0, 1.0f, 0.03f }, { 0.150f, 0.125f, 0.145f });
    clay.Limb({ 0, 0.990f, 0.10f }, 0.088f, { 0, 0.958f, 0.265f }, 0.040f);
    for (const float side : BothSides) {
        clay.Blend(0.03f).On("HEAD").Tint(Ivory).Ball(OnSide(side, { 0.115f, 0.955f, 0.04f }), { 0.068f, 0.055f, 0.07f });
        clay.Blend(0.012f)
            .On(OnSide(side, "EAR"))
            .Ball(OnSide(side, { 0.130f + 0.3f * down, 1.105f - down, 0 }), { 0.050f, 0.050f, 0.022f });
        // The hollow reaches back to z = 0.006 and the ear to -0.022, so it dips into the front
        // without breaking through.
        clay.Tint(Soot).Blend(0.006f).Hollow(OnSide(side, { 0.130f + 0.3f * down, 1.105f - down, 0.024f }), { 0.036f, 0.036f, 0.018f });
    }
    clay.Tint(Soot * 2).Blend(0.008f).On("JawDown").Limb({ 0, 0.915f, 0.10f }, 0.052f, { 0, 0.918f, 0.225f }, 0.024f);
    clay.Tint(Soot * 0.5f).Blend(0.004f).On("HEAD").Ball(NosePlace, { 0.036f, 0.027f, 0.026f });

    // The third place has the eye's own x and y, so the stripe runs through it. The spots overlap
    // into one band, whose width grows from 0.030 at the nose to 0.060 behind the ear.
    constexpr Vec3f stripe[] = { { 0.040f, 0.978f, 0.240f }, { 0.052f, 1.000f, 0.200f }, { 0.066f, 1.030f, 0.158f },
                                 { 0.078f, 1.060f, 0.118f }, { 0.086f, 1.082f, 0.075f }, { 0.090f, 1.094f, 0.030f },
                                 { 0.092f, 1.080f, -0.030f } };
    float           width    = 0.030f;
    for (const Vec3f& place : stripe) {
        for (const float side : BothSides)
            clay.Spot(OnSide(side, place), { width, width * 1.2f, 0.05f }, Soot);
        width += 0.005f;
    }
    clay.Spot({ 0, 1.02f, -0.16f }, { 0.30f, 0.24f, 0.15f }, Grey);  // all of its back: stripes there would look like eyes
}

writer::Skin::Part MakeEyes(const writer::Skeleton& skeleton)
{
    Clay clay(skeleton);
    clay.On("HEAD").Blend(0);
    for (const float side : BothSides) {
        const Vec3f eye = OnSide(side, EyePlace);
        // Each ball shows as a disc on the one before because its front stands out a little
        // further: eyeball 0.027, iris 0.011 + 0.017 = 0.028, pupil 0.0305, light 0.031 before the
        // eye's middle. Changing one radius or offset can hide the next.
        clay.Tint({ 1, 0.95f, 0.80f }).Ball(eye, { EyeRadius, EyeRadius, EyeRadius });
        clay.Tint({ 0.45f, 0.22f, 0.07f }).Ball(eye + Vec3f{ side * 0.002f, 0.001f, 0.011f }, { 0.018f, 0.019f, 0.017f });
        clay.Tint(Soot * 0.3f).Ball(eye + Vec3f{ side * 0.003f, 0.001f, 0.018f }, { 0.012f, 0.014f, 0.0125f });
        clay.Tint({ 1, 1, 1 }).Ball(eye + Vec3f{ 0.006f, 0.008f, 0.026f }, { 0.005f, 0.005f, 0.005f });  // a light in it
    }
    writer::Skin::Part  part = Fire(clay, "EYES", 0.0035f);
    writer::Skin::Morph blink{ "BLINK", {} };
    // One offset for each vertex, in the same order, so it must follow Fire. Each goes nine tenths
    // of the way to the eye's middle height: a vertex 0.027 above it drops by 0.0243, and a slit
    // of a tenth is left.
    for (const writer::SkinVertex& vertex : part.Vertices)
        blink.Offsets.push_back({ 0, 0.9f * (EyePlace.y - vertex.Position.y), 0 });
    part.Morphs.push_back(blink);
    return part;
}

void ModelHat(Clay& clay, const BadgerLook& look)
{
    clay.On("HEAD").Tint(look.HatColor).Blend(0.012f);
    switch (look.Hat) {
    case BadgerLook::Headgear::None: break;
    case BadgerLook::Headgear::Bonnet:
        clay.Ball({ 0, 1.17f, 0 }, { 0.125f, 0.075f, 0.125f }).Ring({ 0, 1.115f, 0.01f }, { 0, 1, -0.1f }, 0.092f, 0.022f);
        break;
    case BadgerLook::Headgear::FlatCap:
        clay.Ball({ 0, 1.13f, 0.03f }, { 0.125f, 0.048f, 0.14f }).Ball({ 0, 1.112f, 0.15f }, { 0.09f, 0.018f, 0.08f });
        break;
    case BadgerLook::Headgear::BroadHat:
        clay.Ball({ 0, 1.135f, 0.02f }, { 0.25f, 0.022f, 0.25f }).Ball({ 0, 1.16f, 0.02f }, { 0.105f, 0.085f, 0.105f });
        clay.Ring({ 0, 1.135f, 0.02f }, K_UpAxis, 0.235f, 0.018f);  // else so thin an edge would be jagged
        break;
    case BadgerLook::Headgear::Nightcap:
        clay.Limb({ 0, 1.10f, 0.01f }, 0.092f, { 0.03f, 1.23f, -0.05f }, 0.045f);
        clay.Limb({ 0.03f, 1.23f, -0.05f }, 0.045f, { 0.12f, 1.19f, -0.14f }, 0.02f);
        clay.Tint(Ivory).Ball({ 0.14f, 1.16f, -0.16f }, { 0.036f, 0.036f, 0.036f });
        break;
    case BadgerLook::Headgear::TallHat:
        clay.Ball({ 0, 1.125f, 0.03f }, { 0.15f, 0.02f, 0.17f }).Limb({ 0, 1.14f, 0.02f }, 0.088f, { 0, 1.25f, 0.01f }, 0.078f);
        clay.Tint(Brass).Blend(0.002f).Ball({ 0, 1.20f, 0.098f }, { 0.03f, 0.036f, 0.016f });
        break;
    }
}

/// Soft, and right under its feet, wherever the light comes from: else it would seem to hover.
Shape MakeFootShade()
{
    constexpr float aside = 0.46f, ahead = 0.42f, above = 0.005f;

    // A single flat piece from -0.46 to 0.46 across and from -0.39 to 0.45 along z. It lies 0.005
    // above the ground, since at the same height the two would flicker through each other.
    return Shape().Use("FOOT_SHADE").Sheet(1, 1, { 1, 1 }, [](float u, float v) {
        return Vec3f{ aside * (2 * v - 1), above, 0.03f + ahead * (2 * u - 1) };
    });
}

/// Each triangle is cut from the cloth that hangs straight before it. Units that one picture covers.
writer::Skin::Part Dressed(const Clay& clay, const std::string& name, float detail, const std::string& material, float repeat)
{
    const writer::Skin::Part                     bare = Fire(clay, name, detail, material);
    writer::Skin::Part                           part{ bare.Name, bare.Material, {}, {} };
    // By bare vertex and side: a vertex whose triangles face different ways is copied once for
    // each side, as it needs other picture coordinates there, and shared within a side.
    std::map<std::pair<uint32_t, int>, uint32_t> cut;
    for (size_t corner = 0; corner < bare.Indices.size(); ++corner) {
        const size_t first  = corner - corner % 3;
        const auto   at     = [&](size_t i) -> const writer::SkinVertex& { return bare.Vertices[bare.Indices[first + i]]; };
        const Vec3f  normal = at(0).Normal + at(1).Normal + at(2).Normal;
        // Upright is favoured: a normal of 0.8 up and 0.6 ahead counts as 0.56 against 0.6 and
        // still takes its cloth from the front.
        const float  x = std::abs(normal.x), y = 0.7f * std::abs(normal.y), z = std::abs(normal.z);
        const int    side          = y > std::max(x, z) ? 1 : x > z ? 0 : 2;
        const auto [vertex, isNew] = cut.try_emplace({ bare.Indices[corner], side }, static_cast<uint32_t>(part.Vertices.size()));
        if (isNew) {
            part.Vertices.push_back(bare.Vertices[bare.Indices[corner]]);
            const Vec3f& place      = part.Vertices.back().Position;
            // Taken from the place in units: with a repeat of 0.12, 0.24 further along is two
            // pictures further. Resize leaves these alone, so a cub's pattern shrinks with him.
            part.Vertices.back().Uv = Vec2f{ side == 0 ? place.z : place.x, side == 1 ? place.z : -place.y } * (1 / repeat);
        }
        part.Indices.push_back(vertex->second);
    }
    return part;
}

void Resize(writer::Skin& skin, float size)
{
    for (writer::Skin::Part& part : skin.Parts) {
        for (writer::SkinVertex& vertex : part.Vertices)
            vertex.Position *= size;
        // Without this a cub's blink would push the lids far past the middle of the smaller eye.
        for (writer::Skin::Morph& morph : part.Morphs)
            for (Vec3f& offset : morph.Offsets)
                offset *= size;
    }
}

}  // namespace

Vec3f GetPlaceInPaw(float radius)
{
    // The same Grasp that bends the fingers, so thing and paw agree: a radius of 0.02 gives x =
    // 0.038 - 0.322 = -0.284.
    return Grasp(radius).GetMiddle();
}

writer::Skeleton MakeBadgerSkeleton(float size)
{
    writer::Skeleton skeleton;
    // Places count from the ground, not from the parent: NECK is at 0.85 and HEAD on it at 0.93.
    // Parents are added before their children.
    const auto       add = [&](std::string name, std::string parent, const Vec3f& place) {
        skeleton.Bones.push_back({ std::move(name), std::move(parent), place * size });
    };
    add("SOL", "", {});
    add("TONCUL", "SOL", {});
    add("HIPS", "TONCUL", HipPlace);
    add("PELVIS", "HIPS", HipPlace);
    add("SPINE", "PELVIS", { 0, 0.48f, -0.02f });
    add("SPINE1", "SPINE", { 0, 0.57f, -0.02f });
    add("SPINE2", "SPINE1", { 0, 0.67f, -0.02f });
    add("SPINE3", "SPINE2", { 0, 0.76f, -0.01f });
    add("NECK", "SPINE3", { 0, 0.85f, 0.01f });
    add("HEAD", "NECK", { 0, 0.93f, 0.02f });
    add("NOSE2", "HEAD", NosePlace);
    add("JawDown", "HEAD", { 0, 0.93f, 0.08f });
    add("TAIL1", "PELVIS", { 0, 0.38f, -0.19f });
    add("TAIL2", "TAIL1", { 0, 0.35f, -0.23f });
    add("TAIL3", "TAIL2", { 0, 0.32f, -0.27f });
    for (const float side : BothSides) {
        const std::string name = OnSide(side, "");
        add(name + "SHOULDER", "SPINE3", OnSide(side, { 0.10f, 0.80f, 0 }));
        add(name + "ARM", name + "SHOULDER", OnSide(side, ArmPlace));
        add(name + "FOREARM", name + "ARM", OnSide(side, ElbowPlace));
        add(name + "HAND", name + "FOREARM", OnSide(side, WristPlace));
        add(name + "UPLEG", "PELVIS", OnSide(side, ThighPlace));
        add(name + "LEG", name + "UPLEG", OnSide(side, KneePlace));
        add(name + "FOOT", name + "LEG", OnSide(side, HeelPlace));
        add(name + "TOEBASE", name + "FOOT", OnSide(side, ToePlace));
        add(name + "EAR", "HEAD", OnSide(side, { 0.115f, 1.07f, 0 }));
    }
    add("LINK", "RIGHTHAND", { -0.31f, 0.38f, 0.10f });

    const auto ball  = [size](float y, float z, float radius) { return Vec4f{ 0, y * size, z * size, radius * size }; };
    skeleton.Spheres = { { "FEET", "SOL", ball(0.18f, 0, 0.22f) },
                         { "BODY", "SPINE1", ball(0.58f, 0, 0.28f) },
                         { "HEAD", "HEAD", ball(1.02f, 0.06f, 0.22f) } };
    skeleton.Points  = { MarkBone("YEUX", "HEAD", Vec3f{ 0, EyePlace.y, EyePlace.z } * size),
                         MarkBone("NUQUE", "HEAD", Vec3f{ 0, EyePlace.y, -0.1f } * size), MarkBone("SHADOW", "SOL", {}, 0.3f * size) };
    return skeleton;
}

Figure MakeBadger(const BadgerLook& look)
{
    constexpr float finest = 0.006f, fine = 0.011f, plain = 0.019f, coarse = 0.045f;

    // Must name each hat whose brim ModelHat spreads over the ears, or they stick through it.
    const bool hasBrim = look.Hat == BadgerLook::Headgear::BroadHat || look.Hat == BadgerLook::Headgear::TallHat;

    // Shapes are modelled on grown bones whatever look.Size is; the figure gets a skeleton of its
    // own size.
    static const writer::Skeleton bones = MakeBadgerSkeleton();
    const auto                    model = [](bool belowBrim, const BadgerLook& paws) {
        Clay head(bones);
        ModelHead(head, belowBrim);
        Clay claws(bones);
        ModelClaws(claws, paws);
        Clay fur(bones);
        ModelPaws(fur, paws);
        Clay boots(bones);
        ModelBoots(boots);
        return writer::Skin{ { Fire(head, "HEAD", fine), MakeEyes(bones), Fire(claws, "CLAWS", finest),
                               Dressed(fur, "PAWS", fine, "FUR", 0.1f), Dressed(boots, "BOOTS", plain, "FUR", 0.1f) } };
    };
    // Of the look, these parts depend only on the brim and the grip. With open paws two sets thus
    // serve all badgers, made at the first call and indexed by hasBrim.
    static const writer::Skin openPawed[] = { model(false, {}), model(true, {}) };

    Clay body(bones);
    ModelTrunk(body, look);
    for (const float side : BothSides)
        ModelSleeves(body, look, side);
    ModelHat(body, look);

    Clay trimmings(bones);
    ModelTrimmings(trimmings, look);

    // The shared set is copied here, so that resizing this figure leaves it as it was.
    Figure figure{ MakeBadgerSkeleton(look.Size), look.Holds > 0 ? model(hasBrim, look) : openPawed[hasBrim] };
    figure.Skin.Parts.push_back(Dressed(body, "BODY", plain, "CLOTH", 0.12f));
    figure.Skin.Parts.push_back(Dressed(trimmings, "TRIMMINGS", fine, "FUR", 0.1f));
    // Only after BODY was fired: now fur, boots and head join the clothes in the same Clay, to
    // make one coarse shape for Caster.
    ModelPaws(body, look);
    ModelBoots(body);
    ModelHead(body, hasBrim);
    figure.Caster.Parts.push_back(Fire(body, "BODY", coarse));
    figure.AddRigid(MakeFootShade(), "SOL");
    // After the last part was added, or that one would stay at grown size. The skeleton already
    // has its size.
    Resize(figure.Skin, look.Size);
    Resize(figure.Caster, look.Size);
    return figure;
}
