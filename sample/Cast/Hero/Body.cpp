#include "Cast/Hero/Hero.h"

#include "Craft/Clay.h"

#include <cmath>

namespace {

constexpr Vec3f Sand{ 0.80f, 0.55f, 0.32f };
constexpr Vec3f DarkSand{ 0.55f, 0.34f, 0.19f };
constexpr Vec3f Cream{ 0.98f, 0.92f, 0.80f };
constexpr Vec3f Pink{ 0.93f, 0.58f, 0.54f };
constexpr Vec3f Black{ 0.035f, 0.025f, 0.03f };
constexpr Vec3f White{ 1, 1, 1 };

constexpr Vec3f EyePlace{ 0.0180f, 0.1405f, 0.0335f };
constexpr float EyeRadius = 0.0100f;
constexpr Vec3f CheekPlace{ 0.020f, 0.1235f, 0.0240f };

constexpr Vec3f TailPlaces[] = {
    { 0, 0.050f, -0.024f }, { 0, 0.038f, -0.050f }, { 0, 0.044f, -0.078f }, { 0, 0.070f, -0.096f }, { 0, 0.100f, -0.100f }
};

/// The same place on the other side, for side -1.
Vec3f On(float side, const Vec3f& place)
{
    return { side * place.x, place.y, place.z };
}

// ---- Body ------------------------------------------------------------------------------------------------

void ModelTrunk(Clay& clay)
{
    clay.Tint(Sand).Blend(0.016f);
    clay.On("PELVIS").Ball({ 0, 0.052f, -0.005f }, { 0.030f, 0.028f, 0.028f });
    clay.On("PELVIS", "SPINE3").Limb({ 0, 0.060f, -0.003f }, 0.026f, { 0, 0.094f, 0.001f }, 0.017f);
    clay.Blend(0.010f).On("NECK", "HEAD").Limb({ 0, 0.100f, 0.002f }, 0.014f, { 0, 0.122f, 0.006f }, 0.014f);
}

void ModelHead(Clay& clay)
{
    clay.Tint(Sand).Blend(0.012f).On("HEAD");
    clay.Ball({ 0, 0.138f, 0.008f }, { 0.0345f, 0.0300f, 0.0325f });
    for (const float side : { 1.0f, -1.0f })
        clay.Ball(On(side, CheekPlace), { 0.0145f, 0.0125f, 0.0140f });
    clay.Blend(0.014f).Limb({ 0, 0.1290f, 0.030f }, 0.0150f, { 0, 0.1265f, 0.0475f }, 0.0075f);
    clay.On("JawDown").Blend(0.006f).Tint(Cream).Ball({ 0, 0.1185f, 0.0400f }, { 0.0075f, 0.0050f, 0.0070f });  // chin
    clay.On("HEAD");
    for (const float side : { 1.0f, -1.0f }) {
        // Sockets, so that the eyes lie in the head
        clay.Blend(0.004f).Tint(DarkSand).Hollow(On(side, EyePlace + Vec3f{ 0.001f, 0, 0.004f }), { 0.0098f, 0.0105f, 0.0090f });
    }
}

void ModelEars(Clay& clay)
{
    for (const float side : { 1.0f, -1.0f }) {
        const std::string name   = side > 0 ? "LEFTEAR" : "RIGHTEAR";
        const Quat        turn   = Quat::SetAxisAngle(side * 0.45f, K_UpAxis) * Quat::SetAxisAngle(side * -0.52f, K_ForwardAxis);
        const Vec3f       centre = On(side, { 0.0385f, 0.1790f, 0.000f });
        clay.Tint(Sand)
            .Blend(0.007f)
            .On("HEAD", name)
            .Limb(On(side, { 0.014f, 0.150f, 0.002f }), 0.0085f, On(side, { 0.026f, 0.163f, 0.001f }), 0.0075f);
        clay.On(name).Ball(centre, { 0.0250f, 0.0325f, 0.0082f }, turn);
        clay.Tint(Pink).Blend(0.0035f).Hollow(centre + turn.RotateVec3({ 0, 0.0005f, 0.0086f }), { 0.0196f, 0.0268f, 0.0068f }, turn);
    }
}

void ModelLimbs(Clay& clay)
{
    for (const float side : { 1.0f, -1.0f }) {
        const std::string name = side > 0 ? "LEFT" : "RIGHT";
        const auto        at   = [side](float x, float y, float z) { return On(side, { x, y, z }); };
        clay.Tint(Sand).Blend(0.008f);
        clay.On(name + "ARM", name + "FOREARM").Limb(at(0.016f, 0.094f, 0.002f), 0.0085f, at(0.034f, 0.079f, 0.006f), 0.0062f);
        clay.Blend(0.005f)
            .On(name + "FOREARM", name + "HAND")
            .Limb(at(0.034f, 0.079f, 0.006f), 0.0062f, at(0.031f, 0.067f, 0.022f), 0.0055f);
        clay.Tint(Pink).Blend(0.003f).On(name + "HAND").Ball(at(0.0308f, 0.0655f, 0.0255f), { 0.0068f, 0.0062f, 0.0068f });
        for (const float finger : { -1.0f, 0.0f, 1.0f })
            clay.Blend(0.002f).Limb(at(0.0308f + finger * 0.004f, 0.0640f, 0.0285f), 0.0028f,
                                    at(0.0308f + finger * 0.0055f, 0.0610f, 0.0335f), 0.0022f);

        clay.Tint(Sand).Blend(0.012f);
        clay.On(name + "UPLEG", name + "LEG").Limb(at(0.017f, 0.050f, -0.004f), 0.0185f, at(0.026f, 0.034f, 0.014f), 0.0105f);
        clay.Blend(0.006f).On(name + "LEG", name + "FOOT").Limb(at(0.026f, 0.034f, 0.014f), 0.0100f, at(0.024f, 0.013f, -0.012f), 0.0062f);
        clay.Tint(Pink)
            .Blend(0.004f)
            .On(name + "FOOT", name + "TOEBASE")
            .Limb(at(0.024f, 0.0085f, -0.014f), 0.0068f, at(0.025f, 0.0080f, 0.018f), 0.0078f);
        clay.Blend(0.002f).On(name + "TOEBASE");
        for (const float toe : { -1.0f, 0.0f, 1.0f })
            clay.Limb(at(0.025f + toe * 0.0055f, 0.0070f, 0.021f), 0.0048f,
                      at(0.025f + toe * 0.0080f, 0.0052f, 0.0335f - std::abs(toe) * 0.003f), 0.0042f);
    }
}

/// A point of the curve through all places of the tail: 0 is its root, 4 its tip.
Vec3f OnTail(float at)
{
    const int   from = std::min(static_cast<int>(at), 3);
    const float t    = at - static_cast<float>(from);
    const Vec3f a = TailPlaces[std::max(from - 1, 0)], b = TailPlaces[from], c = TailPlaces[from + 1],
                d = TailPlaces[std::min(from + 2, 4)];
    return b + ((c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

void ModelTail(Clay& clay)
{
    constexpr int steps = 4;  // for each bone
    clay.Tint(Sand).Blend(0.010f);
    clay.On("PELVIS", "TAIL1").Limb({ 0, 0.052f, -0.014f }, 0.0110f, TailPlaces[0], 0.0085f);
    clay.Blend(0.0008f);
    for (int i = 0; i < 4 * steps; ++i) {
        const float from = static_cast<float>(i) / steps, to = from + 1.0f / steps;
        const auto  boneAt = [](float at) {
            return "TAIL" + std::to_string(K_Clamp(at + 0.5f, 1, 4) < 4 ? static_cast<int>(K_Clamp(at + 0.5f, 1, 4)) : 4);
        };
        const auto radiusAt = [](float at) { return 0.0078f - 0.0011f * at; };
        clay.On(boneAt(from + 0.5f), boneAt(to + 0.5f)).Limb(OnTail(from), radiusAt(from), OnTail(to), radiusAt(to));
    }
    clay.Blend(0.007f)
        .On("TAIL4")
        .Tint(DarkSand * 0.45f)
        .Ball({ 0, 0.104f, -0.0995f }, { 0.0105f, 0.0165f, 0.0105f }, Quat::SetAxisAngle(-0.1f, { 1, 0, 0 }));
    clay.Blend(0.005f).Tint(Cream).Ball({ 0, 0.1165f, -0.0985f }, { 0.0070f, 0.0110f, 0.0070f });
}

void PaintFur(Clay& clay)
{
    clay.Spot({ 0, 0.066f, 0.026f }, { 0.023f, 0.034f, 0.020f }, Cream);             // belly
    clay.Spot({ 0, 0.121f, 0.044f }, { 0.021f, 0.011f, 0.022f }, Cream);             // muzzle
    clay.Spot({ 0, 0.165f, 0.014f }, { 0.012f, 0.022f, 0.036f }, DarkSand, 0.85f);   // along the forehead
    clay.Spot({ 0, 0.146f, -0.026f }, { 0.011f, 0.024f, 0.014f }, DarkSand, 0.85f);  // down the nape
    clay.Spot({ 0, 0.080f, -0.032f }, { 0.015f, 0.052f, 0.020f }, DarkSand * 0.8f);  // and the back
    for (const float side : { 1.0f, -1.0f }) {
        clay.Spot(On(side, { 0.030f, 0.044f, -0.018f }), { 0.011f, 0.018f, 0.016f }, Cream, 0.6f);            // hips
        clay.Spot(On(side, { 0.052f, 0.206f, -0.006f }), { 0.024f, 0.024f, 0.014f }, DarkSand * 0.8f, 0.9f);  // tips of the ears
        clay.Spot(On(side, { 0.015f, 0.1575f, 0.032f }), { 0.0080f, 0.0050f, 0.0090f }, Cream, 0.9f);         // brows
        clay.Spot(On(side, CheekPlace + Vec3f{ 0.007f, 0.001f, 0.009f }), { 0.0095f, 0.0075f, 0.0100f }, Pink, 0.45f);
    }
}

// ---- Morphs ------------------------------------------------------------------------------------------------

/// Moves each vertex as far as `move` says.
template <class Move>
void AddMorph(writer::Skin::Part& part, const char* name, Move&& move)
{
    writer::Skin::Morph morph{ name, {} };
    for (const writer::SkinVertex& vertex : part.Vertices)
        morph.Offsets.push_back(move(vertex));
    part.Morphs.push_back(std::move(morph));
}

float Near(const Vec3f& place, const Vec3f& centre, float radius)
{
    const float t = K_Clamp(1 - Vec3f::Distance(place, centre) / radius, 0, 1);
    return t * t * (3 - 2 * t);
}

void GrowHairs(writer::Skin::Part& part)
{
    part.Material = "FUR";
    for (writer::SkinVertex& vertex : part.Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x + 0.7f * vertex.Position.z, vertex.Position.y + 0.4f * vertex.Position.z } * 12;
}

writer::Skin::Part MakeFur(const writer::Skeleton& skeleton, float detail)
{
    Clay clay(skeleton);
    ModelTrunk(clay);
    ModelHead(clay);
    ModelEars(clay);
    ModelLimbs(clay);
    ModelTail(clay);
    PaintFur(clay);
    writer::Skin::Part part = clay.Build(detail);
    part.Name               = "FUR";
    GrowHairs(part);
    AddMorph(part, "CHEEKS", [](const writer::SkinVertex& vertex) {  // full of food
        const Vec3f place{ std::abs(vertex.Position.x), vertex.Position.y, vertex.Position.z };
        return vertex.Normal * (0.011f * Near(place, CheekPlace + Vec3f{ 0.006f, -0.002f, 0.002f }, 0.026f));
    });
    AddMorph(part, "BELLY", [](const writer::SkinVertex& vertex) {
        return vertex.Normal * (0.012f * Near(vertex.Position, { 0, 0.064f, 0.022f }, 0.036f));
    });
    return part;
}

/// Eyes, nose and mouth: small things in fine triangles. An eye closes to a dark line, and its lights to nothing.
writer::Skin::Part MakeFace(const writer::Skeleton& skeleton)
{
    Clay clay(skeleton);
    clay.On("HEAD").Blend(0);
    for (const float side : { 1.0f, -1.0f }) {
        const Vec3f eye = On(side, EyePlace);
        clay.Tint(Black).Ball(eye, { EyeRadius * 0.93f, EyeRadius, EyeRadius * 0.93f });
        clay.Tint(White).Ball(eye + Vec3f{ -0.0028f, 0.0042f, 0.0074f }, { 0.0027f, 0.0029f, 0.0020f });
        clay.Ball(eye + Vec3f{ 0.0030f, -0.0035f, 0.0077f }, { 0.0013f, 0.0013f, 0.0011f });
        const Vec3f mouth[] = {
            { 0, 0.1232f, 0.0532f }, { 0.0022f, 0.1203f, 0.0518f }, { 0.0052f, 0.1198f, 0.0494f }, { 0.0088f, 0.1222f, 0.0452f }
        };
        clay.Tint(DarkSand * 0.3f);
        for (int i = 0; i < 3; ++i)
            clay.Limb(On(side, mouth[i]), 0.0013f, On(side, mouth[i + 1]), 0.0013f);
    }
    clay.Tint(Pink * 0.8f).Blend(0.002f).Ball({ 0, 0.1290f, 0.0545f }, { 0.0055f, 0.0042f, 0.0040f });
    writer::Skin::Part part = clay.Build(0.0010f);
    part.Name               = "FACE";
    part.Material           = "PAINT";
    AddMorph(part, "BLINK", [](const writer::SkinVertex& vertex) {
        const Vec3f place = vertex.Position - On(vertex.Position.x < 0 ? -1.0f : 1.0f, EyePlace);
        if (place.GetNorm() > 1.2f * EyeRadius)
            return Vec3f{};
        const float aside = place.x / EyeRadius, line = (0.35f * aside * aside - 0.3f) * EyeRadius;
        return Vec3f{ 0, (vertex.Color.x > 0.5f ? 1 : 0.88f) * (line - place.y), 0 };
    });
    return part;
}

/// They lie just inside the eyes, and are seen where these close.
writer::Skin::Part MakeLids(const writer::Skeleton& skeleton)
{
    constexpr float size = 0.93f;

    Clay clay(skeleton);
    clay.On("HEAD").Tint((Sand + DarkSand) / 2).Blend(0);
    for (const float side : { 1.0f, -1.0f })
        clay.Ball(On(side, EyePlace), Vec3f{ 0.93f, 1, 0.93f } * (EyeRadius * size));
    writer::Skin::Part part = clay.Build(0.0015f);
    part.Name               = "LIDS";
    GrowHairs(part);
    return part;
}

writer::Skin::Part MakeScarf(const writer::Skeleton& skeleton, const Vec3f& color)
{
    Clay clay(skeleton);
    clay.Tint(color).Blend(0.004f).On("NECK").Ring({ 0, 0.1035f, 0.0025f }, { 0, 1, -0.12f }, 0.0165f, 0.0052f);
    clay.On("SPINE3").Ball({ 0.002f, 0.1000f, 0.0215f }, { 0.0052f, 0.0045f, 0.0042f });
    clay.Blend(0.002f).Limb({ 0.001f, 0.0985f, 0.0225f }, 0.0026f, { -0.0065f, 0.0845f, 0.0275f }, 0.0046f);
    clay.Limb({ 0.004f, 0.0985f, 0.0225f }, 0.0026f, { 0.0095f, 0.0865f, 0.0265f }, 0.0042f);
    writer::Skin::Part part = clay.Build(0.0024f);
    part.Name               = "CLOTHE";
    part.Material           = "PAINT";
    return part;
}

/// All that is yellow in it, to a silver that stands out before stone. Paws, ears and nose stay pink.
void TurnGrey(writer::Skin::Part& part)
{
    constexpr float lessRed = 0.95f, moreGreen = 0.25f, moreBlue = 1.75f;

    for (writer::SkinVertex& vertex : part.Vertices) {
        const float yellow = vertex.Color.y - vertex.Color.z;
        vertex.Color.x -= lessRed * yellow;
        vertex.Color.y += moreGreen * yellow;
        vertex.Color.z += moreBlue * yellow;
    }
}

}  // namespace

/// Names and places that movement, cameras and effects look for.
writer::Skeleton MakeHeroSkeleton()
{
    writer::Skeleton skeleton;
    const auto       add = [&](std::string name, std::string parent, const Vec3f& place, std::string text = "") {
        skeleton.Bones.push_back({ std::move(name), std::move(parent), place, std::move(text) });
    };
    const std::string tail = "DYNAMICON;DYN_TENSION120;DYN_VISCOSITY100;DYN_MVRATIO100;DYN_VCOL10";
    const std::string ears = "DYNAMICON;DYN_TENSION200;DYN_VISCOSITY100;DYN_MVRATIO100";

    add("ROOT", "", {});
    add("SOL", "ROOT", {});     // the camera follows it
    add("TONCUL", "ROOT", {});  // leans him into turns
    add("HIPS", "TONCUL", { 0, 0.055f, -0.004f });
    add("PELVIS", "HIPS", { 0, 0.055f, -0.004f });
    add("SPINE", "PELVIS", { 0, 0.066f, -0.004f });
    add("SPINE1", "SPINE", { 0, 0.076f, -0.003f });
    add("SPINE2", "SPINE1", { 0, 0.086f, -0.001f });
    add("SPINE3", "SPINE2", { 0, 0.095f, 0.001f });
    add("NECK", "SPINE3", { 0, 0.105f, 0.003f });
    add("HEAD", "NECK", { 0, 0.118f, 0.006f });
    add("NOSE2", "HEAD", { 0, 0.129f, 0.054f });
    add("JawDown", "HEAD", { 0, 0.122f, 0.025f });
    add("TAIL1", "PELVIS", TailPlaces[0], tail);
    add("TAIL2", "TAIL1", TailPlaces[1], tail);
    add("TAIL3", "TAIL2", TailPlaces[2], tail);
    add("TAIL4", "TAIL3", TailPlaces[3], tail);
    add("TAIL5", "TAIL4", TailPlaces[4]);
    for (const float side : { 1.0f, -1.0f }) {
        // The animal looks along Z: its left is at X.
        const std::string name = side > 0 ? "LEFT" : "RIGHT";
        add(name + "SHOULDER", "SPINE3", On(side, { 0.010f, 0.097f, 0.001f }));
        add(name + "ARM", name + "SHOULDER", On(side, { 0.021f, 0.094f, 0.002f }));
        add(name + "FOREARM", name + "ARM", On(side, { 0.034f, 0.079f, 0.006f }));
        add(name + "HAND", name + "FOREARM", On(side, { 0.031f, 0.067f, 0.022f }));
        add(name + "UPLEG", "PELVIS", On(side, { 0.018f, 0.050f, -0.004f }));
        add(name + "LEG", name + "UPLEG", On(side, { 0.026f, 0.034f, 0.014f }));
        add(name + "FOOT", name + "LEG", On(side, { 0.024f, 0.013f, -0.012f }));
        add(name + "TOEBASE", name + "FOOT", On(side, { 0.025f, 0.007f, 0.016f }));
        add(name + "EAR", "HEAD", On(side, { 0.020f, 0.156f, 0.002f }), ears);
        add(name + "EARTIP", name + "EAR", On(side, { 0.040f, 0.190f, -0.004f }));
    }
    add("LINK", "RIGHTHAND", { -0.031f, 0.063f, 0.028f });    // holds things
    add("EPADRO", "RIGHTHAND", { -0.031f, 0.067f, 0.026f });  // grip ledges
    add("EPAGAU", "LEFTHAND", { 0.031f, 0.067f, 0.026f });

    skeleton.Spheres = { { "BODY", "SPINE1", { 0, 0.070f, -0.002f, 0.036f } },
                         { "HEAD", "HEAD", { 0, 0.135f, 0.010f, 0.040f } },
                         { "EARS", "HEAD", { 0, 0.178f, -0.002f, 0.052f } },
                         { "TAIL", "TAIL4", { 0, 0.090f, -0.098f, 0.028f } },
                         { "FEET", "ROOT", { 0, 0.020f, 0.006f, 0.040f } } };
    skeleton.Points  = { { "YEUX", "HEAD", { 0, 0.1405f, 0.042f, 0.005f } },
                         { "NUQUE", "HEAD", { 0, 0.1405f, -0.020f, 0.005f } },
                         { "SHADOW", "ROOT", { 0, 0, 0, 0.05f } } };
    return skeleton;
}

Figure MakeHeroBody(const Vec3f& neckerchief, bool isGrey)
{
    constexpr float     fine = 0.0036f, coarse = 0.0085f;
    static const Figure bare = [] {
        const writer::Skeleton bones = MakeHeroSkeleton();
        return Figure{ bones, { { MakeFur(bones, fine), MakeFace(bones), MakeLids(bones) } }, { { MakeFur(bones, coarse) } } };
    }();
    Figure figure = bare;
    if (isGrey)
        std::ranges::for_each(figure.Skin.Parts, TurnGrey);
    figure.Skin.Parts.push_back(MakeScarf(figure.Skeleton, neckerchief));
    return figure;
}
