#include "Pieces/Carriables.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr Vec3f Hessian{ 0.80f, 0.68f, 0.44f }, Twine{ 0.42f, 0.28f, 0.14f }, Cotton{ 0.97f, 0.95f, 0.88f }, Stalk{ 0.5f, 0.41f, 0.2f },
    Brass{ 0.85f, 0.6f, 0.2f };

/// A coil of twisted cord. One end stands up, frayed and black from its last fire.
Shape MakeWick()
{
    constexpr Vec3f dyed{ 0.95f, 0.42f, 0.08f }, soot{ 0.03f, 0.025f, 0.02f };  // among white flowers it must be seen
    constexpr int   pieces = 72, sides = 5, threads = 5;
    constexpr float turns = 3.2f, radius = 0.032f, rise = 0.0125f, thick = 0.0042f, twists = 14;
    constexpr float coiled = 0.9f, end = 0.035f;  // a share of its length, and how high the rest stands

    const auto middle = [](float along) {
        const float up = K_MaxFloat(along - coiled, 0) / (1 - coiled), turn = turns * K_MinFloat(along, coiled + 0.03f);
        return Around(2 * K_Pi * turn, radius, 2 * thick + rise * turns * K_MinFloat(along, coiled) + end * up);
    };
    Shape wick;
    wick.Use("PAINT");
    for (const float strand : { 0.0f, 1.0f, 2.0f })
        wick.Tint(strand == 0 ? dyed : Cotton, 1).Sheet(pieces, sides, { 1, 1 }, [&](float u, float v) {
            const Vec3f place = middle(u), ahead = (middle(u + 0.01f) - middle(u - 0.01f)).Normalize();
            const Vec3f across = Vec3f{ place.x, 0, place.z }.Cross(ahead).Normalize(), beside = ahead.Cross(across);
            const float twist = strand / 3 + twists * u;
            return place + (beside * (Swell(twist) + Swell(v)) + across * (Wave(twist) + Wave(v))) * thick;
        });
    wick.At(middle(1)).Tint(soot, 1).Ball({}, { 2 * thick, 0.01f, 2 * thick }, 8);
    for (int i = 0; i < threads; ++i)
        wick.Beam({}, Around(2 * K_Pi * static_cast<float>(i) / threads, 0.007f, 0.02f), 0.0012f);
    return wick;
}

/// Upside down.
Shape MakeCover(const char* material, const Vec3f& hoops)
{
    Shape cover;
    cover.Use(material, 0.25f).Cylinder(0.115f, 0.095f, 0.2f, 18).Use("PAINT").Tint(hoops, 1);
    for (const float y : { 0.02f, 0.16f })
        cover.At({ 0, y, 0 }).Cylinder(0.118f - y * 0.1f, 0.117f - y * 0.1f, 0.016f, 18);
    return cover.At({})
        .Tint({}, 1)
        .Ball({ 0.02f, 0.11f, 0.1f }, { 0.01f, 0.012f, 0.003f })
        .Ball({ -0.02f, 0.11f, 0.1f }, { 0.01f, 0.012f, 0.003f });  // knot-holes
}

Shape MakeFlail()
{
    Shape flail;
    flail.Use("TIMBER", 0.2f).Cylinder(0.007f, 0.006f, 0.16f, 8).At({ 0, 0.165f, 0 }).Cylinder(0.011f, 0.016f, 0.09f, 8);
    return flail.Use("PAINT").Tint(Twine, 1).At({ 0, 0.15f, 0 }).Cylinder(0.01f, 0.01f, 0.018f, 8);
}

Shape MakePuffball()
{
    return Shape()
        .Use("PAINT")
        .Tint({ 0.93f, 0.88f, 0.74f }, 1)
        .Cylinder(0.02f, 0.028f, 0.03f)
        .Ball({ 0, 0.048f, 0 }, { 0.046f, 0.04f, 0.046f }, 14);
}

/// They blink before it bursts.
Shape MakeWarts()
{
    Shape warts;
    warts.Use("PAINT").Tint({ 0.9f, 0.15f, 0.1f }, 1);
    for (int i = 0; i < 14; ++i) {
        const float up = 0.95f - 0.08f * static_cast<float>(i), out = 0.044f * std::sqrt(1 - up * up),
                    around = 0.382f * static_cast<float>(i);
        warts.Ball({ out * Wave(around), 0.048f + 0.038f * up, out * Swell(around) }, { 0.009f, 0.009f, 0.009f }, 6);
    }
    return warts;
}

Shape MakeThistledown()
{
    constexpr Vec3f crown{ 0, 0.2f, 0 };
    Shape           down;
    down.Use("PAINT")
        .Tint(Twine, 1)
        .Ball({ 0, 0.018f, 0 }, { 0.01f, 0.02f, 0.01f })
        .Use("DOWN")
        .Tint(Cotton, 1)
        .Cylinder(0.003f, 0.002f, crown.y, 5);
    for (int i = 0; i < 55; ++i) {
        const float up = 0.9f - 0.016f * static_cast<float>(i), out = std::sqrt(1 - up * up), around = 0.382f * static_cast<float>(i);
        const Vec3f tip = crown + Vec3f{ out * Wave(around), up * 0.6f, out * Swell(around) } * 0.12f;
        down.Beam(crown, tip, 0.0009f);
        for (float hair = 0; hair < 5; ++hair)  // each seed has a down of its own
            down.Beam(tip, tip + Vec3f(tip - crown).Normalize() * 0.006f + Around(2 * K_Pi * hair / 5, 0.011f), 0.0006f);
    }
    return down;
}

constexpr struct {
    const char* Name;
    const char* Defines;
    float       Radius;
    Shape (*Make)();
} Things[] = {
    { "IT_SACK", "WALK;COEFRAYON 2.2", 0.045f, MakeSack },
    { "IT_WICK", "SMALL;VISION;COEFRAYON 1.6", 0.03f, MakeWick },
    { "IT_FLASK", "SMALL;VISION;COEFRAYON 1.6", 0.03f, MakeFlask },
    { "IT_RUSH", "BATON 0.2;LIGHT;VISION;COEFRAYON 3.6", 0.02f, MakeRush },  // also from above it, on a ramp
    { "IT_PAIL", "HIDE;TT 1250", 0.11f,
      [] {
          return MakeCover("PLANKS", { 0.2f, 0.2f, 0.22f });
      } },
    { "IT_CAULDRON", "HIDE;SHIELD;TT 1250", 0.11f,
      [] {
          return MakeCover("METAL", { 0.7f, 0.4f, 0.2f });
      } },
    { "IT_FLAIL", "BATON 0.3;TT 1251;COEFRAYON 1.8", 0.02f, MakeFlail },
    { "IT_PUFFBALL", "CHILI 0 0.6;TT 1252;COEFRAYON 1.6", 0.045f, MakePuffball },
    { "IT_THISTLEDOWN", "FLY;TT 1253;COEFRAYON 1.8", 0.02f, MakeThistledown },
};

void AddEffects(Level& level)
{
    const Spray dust{
        .Looks = Spray::Look::Puff, .Color = { 0.9f, 0.85f, 0.7f }, .Count = 8, .Size = 0.06f, .Growth = 2, .Speed = 0.25f, .Opacity = 0.6f
    };
    const Spray spores{ .Looks    = Spray::Look::Puff,
                        .Color    = { 0.75f, 0.62f, 0.3f },
                        .Count    = 40,
                        .Size     = 0.14f,
                        .Growth   = 2.5f,
                        .Speed    = 1,
                        .Lifetime = 0.7f };
    OfferEffect(level, "FX_DISPOBJECT", { dust.Burst(level) });
    OfferEffect(level, "FX_Respawn", { Spray{ .Color = { 1, 0.9f, 0.6f }, .Growth = 0.3f, .Speed = 0.3f }.Burst(level) });
    OfferEffect(level, "FX_BOMBE", { spores.Burst(level), Spray{ .Color = { 1, 0.6f, 0.2f }, .Count = 24, .Speed = 1.8f }.Burst(level) });
}

SoundSet MakeSounds()
{
    return { { Sound::DropOnSoft, Synth().Hiss(0.1f, 600, 300, 0.3f).Once() },
             { Sound::DropOnHard, Synth().Tone(0.08f, 320, 200, 0.3f).Hiss(0.05f, 1600, 900, 0.2f).Once() },
             { Sound::Splash, Synth().Hiss(0.3f, 1900, 600, 0.45f).At(0.06f).Tone(0.12f, 260, 620, 0.3f).Once() },
             { Sound::Break, Synth().Tone(0.35f, 140, 45, 0.8f).Hiss(0.45f, 1800, 300, 0.7f).Once() },
             { Sound::Vanish, Synth().Whoosh(0.25f, 1800, 500, 0.25f).Once() },
             { Sound::Respawn, Synth().Bell(0.4f, 1320, 0.15f).At(0.07f).Bell(0.4f, 1760, 0.15f).Once() } };
}

}  // namespace

Shape MakeFlask()
{
    Shape flask;
    flask.Use("PAINT")
        .Tint({ 0.95f, 0.66f, 0.12f }, 1)
        .Ball({ 0, 0.028f, 0 }, { 0.03f, 0.029f, 0.03f }, 14)
        .At({ 0, 0.05f, 0 })
        .Cylinder(0.011f, 0.009f, 0.022f);
    return flask.Tint(Twine, 1).At({ 0, 0.07f, 0 }).Cylinder(0.008f, 0.01f, 0.012f);
}

Shape MakeFlame()
{
    constexpr float height = 0.085f, widest = 0.021f;
    constexpr Vec3f heart{ 1, 0.37f, 0.1f }, ember{ 0.95f, 0.15f, 0.015f };

    // A drop whose tip licks aside, bright at its foot.
    Shape flame = Shape().Use("GLOW").Sheet(14, 12, { 1, 1 }, [](float u, float v) {
        const float radius = widest * std::sin(K_Pi * std::pow(v, 0.55f)) * (1 - 0.35f * v);
        return Around(-2 * K_Pi * u, radius, height * v) + Vec3f{ 0.018f * v * v * std::sin(2.5f * v), 0, 0.008f * std::sin(5 * v) * v };
    });
    for (writer::MeshVertex& vertex : flame.Mesh.Vertices)
        vertex.Color = Vec4f::FromVec3(Vec3f::Lerp(heart, ember, Smooth(0.15f, 0.85f, vertex.Position.y / height)));
    return flame;
}

Shape MakeRush()
{
    Shape rush;
    rush.Use("PAINT").Tint(Stalk, 1).Cylinder(0.006f, 0.004f, 0.13f, 6);
    return Attach(rush, MakeFlame(), { 0, 0.129f, 0 });
}

Shape MakeSack()
{
    Shape sack;
    sack.Use("CLOTH", 0.05f)
        .Tint(Hessian, 0.8f)
        .Ball({ 0, 0.04f, 0 }, { 0.046f, 0.042f, 0.04f }, 14)
        .At({ 0, 0.074f, 0 })
        .Cylinder(0.01f, 0.024f, 0.026f);
    return sack.Tint(Twine, 1).Cylinder(0.016f, 0.016f, 0.011f);
}

Spot PutCarriable(Spot in, Carriable thing, const Vec3f& place, float heading)
{
    const auto& [name, defines, radius, make] = Things[static_cast<int>(thing)];
    Level& level                              = in.GetLevel();
    if (level.IsFirst("Carriables"))
        AddEffects(level);
    if (level.IsFirst(name)) {
        const Vec4f  body{ 0, radius, 0, radius }, grip{ 0, 0.07f, 0, std::max(radius, 0.07f) };
        const Traits traits{ .Spheres = { { "DURL", body, SurfaceFlag::Solid }, { "COLLECT", body, 0 }, { "ACTION", grip, 0 } },
                             .Defines = defines,
                             .Sounds  = MakeSounds() };
        if (thing == Carriable::Puffball) {
            Figure figure{ .Skeleton = { .Bones = { { "SOL" } }, .Spheres = { { "BODY", "SOL", { 0, radius, 0, 2 * radius }, 0 } } } };
            figure.AddRigid(make(), "SOL");
            figure.AddRigid(MakeWarts(), "SOL");
            figure.Skin.Parts.back().Name    = "BOMBE";
            figure.Animations[Anim::Default] = { .Bones = { { .Name = "SOL" } } };
            level.AddFigure(name, figure, traits);
        } else {
            level.AddProp(name, make(), traits);
        }
    }
    return in.Put(name, place, heading);
}
