#include "Pieces/Bodies.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Noise.h"
#include "Craft/Rig.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ground.h"
#include "Pieces/Pickups.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

using Look = Spray::Look;

constexpr Vec3f Oak{ 0.72f, 0.5f, 0.28f }, Iron{ 0.2f, 0.2f, 0.22f }, Wool{ 0.69f, 0.67f, 0.62f };

constexpr Vec3f Round(float radius)
{
    return { radius, radius, radius };
}

/// One of so many directions that are spread evenly all around.
Vec3f SpreadAround(int i, int count)
{
    constexpr float goldenAngle = 2.39996f;

    const float y = 1 - 2 * (static_cast<float>(i) + 0.5f) / static_cast<float>(count), ring = std::sqrt(1 - y * y);
    return { ring * std::sin(goldenAngle * static_cast<float>(i)), y, ring * std::cos(goldenAngle * static_cast<float>(i)) };
}

/// A knock at that pitch, and a rumble below it.
SoundSet MakeKnocks(float pitch)
{
    return { { Sound::BodyImpact, Synth().Tone(0.14f, pitch, pitch * 0.6f, 0.7f, 0.3f).Hiss(0.05f, 6 * pitch, 3 * pitch, 0.3f).Once() },
             { Sound::Rolling, Synth().Whoosh(0.8f, pitch, pitch, 0.2f).At(0.4f).Whoosh(0.8f, pitch, pitch, 0.2f).Loop(0.8f) } };
}

/// The sphere by which volumes notice a body. It is no part of its shape.
writer::Lod::Sphere Presence(float radius)
{
    return { "COLLECT", { 0, 0, 0, radius }, 0 };
}

/// Upright, around the origin.
Shape MakeBarrel(float radius, float halfHeight, const Vec3f& wood)
{
    constexpr int   sides = 14;
    constexpr float taper = 0.2f, hoop = 0.005f;

    const auto radiusAt = [&](float share) { return radius * (1 - taper * share * share); };
    Shape      barrel;
    barrel.Use("PLANKS", 0.25f).Tint(wood, 0.55f).At({ 0, -halfHeight, 0 });
    barrel.Barrel(
        2 * halfHeight, [&](float share) { return radiusAt(2 * share - 1); }, sides);
    barrel.Use("METAL").Tint(Iron, 0.7f);
    for (const float share : { -0.82f, -0.35f, 0.35f, 0.82f })
        barrel.At({ 0, share * halfHeight - hoop, 0 }).Cylinder(radiusAt(share) + 0.002f, radiusAt(share) + 0.002f, 2 * hoop, sides);
    barrel.Mesh.IsSolid = false;
    return barrel;
}

/// What stood upright now lies along x.
Shape LaidDown(Shape shape)
{
    const Quat turn = Quat::SetAxisAngle(K_Pi / 2, K_ForwardAxis);
    for (writer::MeshVertex& vertex : shape.Mesh.Vertices) {
        vertex.Position = turn.RotateVec3(vertex.Position);
        vertex.Normal   = turn.RotateVec3(vertex.Normal);
    }
    return shape;
}

Traits OfBarrel(float radius, float halfHeight, const std::string& defines)
{
    const Vec3f half{ 0.85f * radius, halfHeight, 0.85f * radius };
    return { .Spheres = { Presence(radius) },
             .Boxes   = { { { -half, half }, SurfaceOf(FloorKind::Wood) } },
             .Defines = defines,
             .Sounds  = MakeKnocks(170) };
}

void OfferBurst(Level& level, const std::string& name, const Vec3f& cloud, const Vec3f& bits, float size)
{
    const Spray puffs{ .Looks    = Look::Puff,
                       .Color    = cloud,
                       .Count    = 18,
                       .Size     = 0.12f * size,
                       .Growth   = 3,
                       .Speed    = 0.5f * size,
                       .Spread   = 1.6f,
                       .Lifetime = 0.9f,
                       .Opacity  = 0.7f };
    const Spray chips{ .Looks    = Look::Chip,
                       .Color    = bits,
                       .Count    = 24,
                       .Size     = 0.025f,
                       .Speed    = 1.5f * size,
                       .Spread   = 1.1f,
                       .Lifetime = 0.9f,
                       .Gravity  = 4 };
    OfferEffect(level, name, { puffs.Burst(level), chips.Burst(level) });
}

void AddFootball(Level& level, float radius)
{
    constexpr int patches = 12;

    Shape ball;
    ball.Use("PAINT").Tint({ 0.95f, 0.9f, 0.78f }, 1).Ball({}, Round(radius), 16).Tint({ 0.6f, 0.2f, 0.12f }, 1);
    for (int i = 0; i < patches; ++i)
        ball.Ball(SpreadAround(i, patches) * (0.4f * radius), Round(0.64f * radius), 12);
    ball.Mesh.IsSolid = false;
    level.AddProp("IT_FOOTBALL", ball, { .Spheres = { { "DURL", { 0, 0, 0, radius } }, Presence(radius) }, .Sounds = MakeKnocks(240) });
}

void AddFleece(Level& level)
{
    constexpr float radius = 0.1325f, curl = 0.027f;
    constexpr Vec3f centre{ 0, radius, 0 }, raddle{ 0.62f, 0.2f, 0.16f };
    constexpr int   curls = 130, dyedEvery = 13;

    Figure ball;
    ball.Skeleton.Bones   = { { "SOL", "", {} }, { "TREE", "SOL", centre } };
    ball.Skeleton.Spheres = { { "ALL", "SOL", { 0, radius, 0, radius }, 0 } };
    ball.AddRigid(Shape().Use("PAINT").Ball(centre, Round(radius - 0.012f), 12), "TREE");
    std::swap(ball.Caster, ball.Skin);

    Clay wool(ball.Skeleton);
    wool.On("TREE").Tint(Wool * 0.7f).Ball(centre, Round(radius - curl)).Blend(0.004f);
    for (int i = 0; i < curls; ++i)
        wool.Tint(i % dyedEvery == 0 ? raddle : Wool * (0.88f + 0.12f * Random(i, 0, 41)))
            .Ball(centre + SpreadAround(i, curls) * (radius - curl), Round(curl * (0.85f + 0.15f * Random(i, 1, 41))));
    ball.Skin.Parts = { Fire(wool, "WOOL", 0.0065f, "FUR") };
    for (writer::SkinVertex& vertex : ball.Skin.Parts[0].Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x + 0.7f * vertex.Position.z, vertex.Position.y + 0.4f * vertex.Position.z } * 9;
    ball.Animations[Anim::Default] = { .Duration = 1, .Loops = true, .Bones = { { .Name = "SOL", .Position = { { 0, {} }, { 1, {} } } } } };

    const SoundSet sounds = {
        { Sound::Cry, Synth().Tone(0.18f, 130, 70, 0.7f).Hiss(0.12f, 600, 300, 0.3f).Once() },
        { Sound::Break, Synth().Hiss(0.5f, 1200, 300, 0.7f).Tone(0.15f, 220, 90).Once() },
        { Sound::BallRoll, Synth().Whoosh(0.9f, 420, 420, 0.3f).At(0.45f).Whoosh(0.9f, 360, 360, 0.3f).Loop(0.9f) },
        { Sound::Respawn, Synth().Tone(0.25f, 300, 800, 0.35f).At(0.2f).Bell(0.4f, PitchOf(84), 0.25f).Once() },
    };
    level.AddFigure(
        "IT_FLEECE", ball,
        { .Spheres = { { "DURL", { 0, radius, 0, radius }, SurfaceFlag::Solid }, { "COLLECT", { 0, radius, 0, radius + 0.02f }, 0 } },
          .Sounds  = sounds });
    OfferBurst(level, "FX_BallExplode", Wool, Wool, 1.5f);
    OfferEffect(level, "FX_Respawn", { Spray{ .Color = { 1, 0.9f, 0.6f }, .Growth = 0.3f, .Speed = 0.3f }.Burst(level) });
}

Shape MakeBonusSign(BallBonus bonus, const Vec3f& color)
{
    constexpr float size = 0.05f, stroke = 0.009f;

    Shape sign;
    sign.Use("GLOW").Tint(color, 1);
    switch (bonus) {
    case BallBonus::Boost:
        for (const float y : { -0.02f, 0.02f })
            sign.Beam({ -size, y - 0.02f, 0 }, { 0, y + 0.02f, 0 }, stroke).Beam({ size, y - 0.02f, 0 }, { 0, y + 0.02f, 0 }, stroke);
        break;
    case BallBonus::Brake:  // a burr
        sign.Ball({}, Round(size / 2));
        for (int i = 0; i < 20; ++i)
            sign.Beam({}, SpreadAround(i, 20) * size, stroke / 3);
        break;
    case BallBonus::Slide: sign.Ball({}, Round(0.7f * size)).At({ 0, 0.3f * size, 0 }).Cylinder(0.62f * size, 0, size); break;  // a drop
    }
    return sign;
}

}  // namespace

Spot PutFootball(Spot in, const Vec3f& place)
{
    constexpr float radius = 0.055f;

    if (in.GetLevel().IsFirst("IT_FOOTBALL"))
        AddFootball(in.GetLevel(), radius);
    return in.Put("IT_FOOTBALL", place + K_UpAxis * radius);
}

Spot PutBarrel(Spot in, const Vec3f& place)
{
    constexpr float radius = 0.11f, halfHeight = 0.1f;

    if (Level& level = in.GetLevel(); level.IsFirst("IT_BARREL"))
        level.AddProp("IT_BARREL", MakeBarrel(radius, halfHeight, Oak), OfBarrel(radius, halfHeight, "MASSEVOLUMIQUE 700"));
    return in.Put("IT_BARREL", place + K_UpAxis * halfHeight);
}

Spot PutCask(Spot in, const Vec3f& place, float heading)
{
    constexpr float radius = 0.09f, halfLength = 0.125f, end = 0.075f, apart = halfLength - end;

    if (Level& level = in.GetLevel(); level.IsFirst("IT_CASK"))
        level.AddProp("IT_CASK", LaidDown(MakeBarrel(radius + 0.002f, halfLength, Oak * 0.7f)),
                      { .Spheres = { Presence(radius),
                                     { "BELLY", { 0, 0, 0, radius } },
                                     { "LEFT", { apart, 0, 0, end } },
                                     { "RIGHT", { -apart, 0, 0, end } } },
                        .Defines = "MASSEVOLUMIQUE 2500",
                        .Sounds  = MakeKnocks(120) });
    return in.Put("IT_CASK", place + K_UpAxis * radius, heading);
}

Spot PutTripwire(Spot in, const Vec3f& place, const Vec3f& size, const std::vector<Spot>& bodies)
{
    writer::CollisionVolume volume{ .Boxes = { { { 0, size.y / 2, 0 }, size / 2 } }, .Id = "WakeUpDynVolAgent_G" };
    for (size_t i = 0; i < bodies.size(); ++i)
        volume.Links.at(i) = bodies[i]->Name;
    return in.PutVolume(volume, place).Named("TRIPWIRE");
}

Spot PutPowderKeg(Spot in, const Vec3f& place)
{
    constexpr float radius = 0.07f, halfHeight = 0.075f;

    if (Level& level = in.GetLevel(); level.IsFirst("IT_KEG")) {
        Shape keg = MakeBarrel(radius, halfHeight, { 0.8f, 0.12f, 0.08f });
        keg.Use("PAINT").Tint(Wool, 1).At({}).Beam({ 0, halfHeight, 0 }, { 0.012f, halfHeight + 0.035f, 0 }, 0.003f);
        level.AddProp("IT_KEG", keg, OfBarrel(radius, halfHeight, "MASSEVOLUMIQUE 3000;MINPOWER 1;DELAY 500;EXPLOFX FX_KEG;DAMAGE 0.018"));
        OfferBurst(level, "FX_KEG", { 1, 0.6f, 0.25f }, Oak, 1.6f);
    }
    return in.Put("IT_KEG", place + K_UpAxis * halfHeight);
}

Spot PutBladder(Spot in, const Vec3f& place)
{
    constexpr float radius = 0.08f;
    constexpr int   warts  = 16;
    constexpr Vec3f green{ 0.55f, 0.62f, 0.2f };

    if (Level& level = in.GetLevel(); level.IsFirst("IT_BLADDER")) {
        Shape bladder;
        bladder.Use("PAINT").Tint(green, 1).Ball({}, Round(radius), 12).Tint({ 0.75f, 0.25f, 0.15f }, 1);
        for (int i = 0; i < warts; ++i)
            bladder.Ball(SpreadAround(i, warts) * radius, Round(0.014f), 5);
        bladder.Mesh.IsSolid = false;
        level.AddProp("IT_BLADDER", bladder,
                      { .Spheres = { { "DURL", { 0, 0, 0, radius } } },
                        .Defines = "MASSEVOLUMIQUE 400;HIMMOBILE;EXPLOTOUCH;EXPLOFX FX_BLADDER;DAMAGE 0.0007" });
        OfferBurst(level, "FX_BLADDER", { 0.8f, 0.9f, 0.7f }, green, 0.9f);
    }
    return in.Put("IT_BLADDER", place + K_UpAxis * 0.02f);
}

void OfferClod(Level& level)
{
    constexpr float radius = 0.035f, size = 2.8f;  // as wide as the ball around his chest that it hits

    if (!level.IsFirst("IT_PROJECTILE01"))
        return;
    Shape clod;
    AddSlime(clod, {}, size * radius);
    clod.Mesh.IsSolid = false;
    level.AddProp("IT_PROJECTILE01", clod, { .Spheres = { { "DURL", { 0, 0, 0, radius } } }, .Sounds = MakeKnocks(110) },
                  Shape().Use("SLIME").Ball({}, Round(0.85f * size * radius)));
    level.Offer("IT_PROJECTILE01");
}

Spot PutFleeceBall(Spot in, const Vec3f& place)
{
    if (in.GetLevel().IsFirst("IT_FLEECE"))
        AddFleece(in.GetLevel());
    return in.Put("IT_FLEECE", place);
}

Spot PutBallBonus(Spot in, const Vec3f& place, BallBonus bonus)
{
    constexpr int   aboutThem = 7299;
    constexpr float height    = 0.14f;
    constexpr struct {
        const char* Name;
        Vec3f       Color;
        float       FromPitch, ToPitch;
    } kinds[] = {
        { "BALL_BOOST", { 0.3f, 1, 0.3f }, 300, 1200 },
        { "BALL_FREINE", { 0.8f, 0.3f, 0.7f }, 600, 120 },
        { "BALL_GLISSE", { 0.4f, 0.7f, 1 }, 1400, 700 },
    };

    const auto& kind = kinds[static_cast<size_t>(bonus)];
    if (Level& level = in.GetLevel(); level.IsFirst(kind.Name))
        AddPickup(level, kind.Name, MakeBonusSign(bonus, kind.Color), kind.Color,
                  Synth().Tone(0.4f, kind.FromPitch, kind.ToPitch, 0.4f, 0.4f).Once(), "ONLYONBALL " + std::to_string(aboutThem));
    return in.Put(kind.Name, place + K_UpAxis * height);
}
