#include "Pieces/Springs.h"

#include "Agents/Messages.h"
#include "Animation/KeyMessages.h"
#include "Craft/Bearings.h"
#include "Craft/Clay.h"
#include "Craft/Repertoire.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Waypoints.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Messages.h"
#include "Writer/Effects.h"

namespace {

constexpr float Seat      = 0.1f;   ///< height at which he stands on a spring
constexpr float SeatReach = 0.13f;  ///< half its width, unless told: who comes down on the rim is on it
constexpr Vec3f Wood{ 0.55f, 0.37f, 0.2f }, DarkWood{ 0.33f, 0.21f, 0.12f };

/// "LINK" is where he stands; "TREE" is what it turns about.
Figure MakeRig(const Vec3f& pivot, const Vec3f& seat)
{
    Figure figure;
    figure.Skeleton.Bones   = { { "SOL", "", {} }, { "TREE", "SOL", pivot }, { "LINK", "TREE", seat } };
    figure.Skeleton.Spheres = { { "ALL", "SOL", { 0, 0.1f, pivot.z / 2, 0.3f + pivot.z }, 0 } };
    return figure;
}

writer::Skin::Part Fire(const Clay& clay, const std::string& name, float size, const std::string& material)
{
    constexpr float repeat = 0.25f;

    writer::Skin::Part part = clay.Build(size);
    part.Name               = name;
    part.Material           = material;
    for (writer::SkinVertex& vertex : part.Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x + vertex.Position.y, vertex.Position.z } * (1 / repeat);  // its grain runs along z
    return part;
}

void Dress(Figure& figure, const Clay& clay, float size)
{
    figure.Skin.Parts = { Fire(clay, "BODY", size, "PAINT") };
}

/// How far the seat is from its rest, over time.
using Travel = writer::Curve<float>;
using Poser  = writer::Animation::Bone (*)(const Travel&);

/// It sinks, stays down for as long as anybody may hold it, and lets go on its way up.
void AddSpringMoves(Figure& figure, Poser pose, float loadTime, float depth, float overshoot)
{
    const auto move = [&](const Travel& travel, bool loops) {
        return writer::Animation{ .Duration = travel.back().Time, .TimeUnit = 0.2f, .Loops = loops, .Bones = { pose(travel) } };
    };
    AnimationSet& moves  = figure.Animations;
    moves[Anim::Default] = moves[Anim::BumperIdle] = move({ { 0, 0 }, { 1, depth * 0.04f }, { 2, 0 } }, true);
    moves[Anim::BumperStart]                       = move({ { 0, 0 }, { loadTime * 0.4f, depth * 0.75f }, { loadTime, depth } }, false);
    moves[Anim::BumperLaunch]                      = move(
                             { { 0, depth }, { 0.09f, overshoot }, { 0.2f, depth * 0.4f }, { 0.32f, overshoot * 0.2f }, { 0.45f, depth * 0.1f }, { 0.6f, 0 } },
                             false);
    AddKey(moves[Anim::BumperLaunch], { 0.06f, MsgActionMark }, "LINK");
}

/// A weight is only seen: it hides who stands behind it.
void AddSpring(Level& level, const std::string& name, Figure figure, const std::string& mode, writer::Sound sound,
               const std::optional<writer::Bounds>& weight = {}, float reach = SeatReach)
{
    const std::string soundName = name + "_SOUND0";
    AddKey(figure.Animations[Anim::BumperLaunch], SoundKey(0.01f, soundName), "LINK");

    const writer::Bounds          seat{ { -reach, 0, -reach }, { reach, Seat, reach } };
    std::vector<writer::Lod::Box> boxes{ { seat, SurfaceOf(FloorKind::Wood), "SEAT" } };
    if (weight)
        boxes.push_back({ *weight, 0, "WEIGHT" });
    level.AddFigure(name, figure, { .Boxes = boxes, .Defines = mode, .Sounds = { { 0, std::move(sound) } } });
}

writer::Animation::Bone Sink(const Travel& travel)
{
    writer::Animation::Bone cap{ .Name = "LINK" };
    for (const auto& key : travel)
        cap.Position.push_back({ key.Time, { 0, Seat + key.Value, 0 } });
    return cap;
}

Figure MakeToadstool(const Vec3f& colour, float loadTime)
{
    constexpr Vec3f cream{ 0.95f, 0.9f, 0.78f };
    constexpr int   spots = 7;

    Figure figure = MakeRig({}, { 0, Seat, 0 });
    Clay   clay(figure.Skeleton);
    clay.Tint(cream).On("SOL", "LINK").Limb({ 0, 0.005f, 0 }, 0.05f, { 0, 0.06f, 0 }, 0.036f);
    clay.Tint(colour).Blend(0.004f).On("LINK").Ball({ 0, Seat - 0.03f, 0 }, { 0.14f, 0.032f, 0.14f });
    for (int i = 0; i < spots; ++i) {
        const float share = static_cast<float>(i) / spots, out = i % 2 ? 0.06f : 0.1f;
        clay.Spot({ out * Wave(share), Seat - 0.005f, out * Swell(share) }, { 0.024f, 0.03f, 0.024f }, cream);
    }
    Dress(figure, clay, 0.011f);
    AddSpringMoves(figure, Sink, loadTime, -0.045f, 0.04f);
    return figure;
}

/// With an upright rim, and cut in on one side.
Figure MakeLilyPad()
{
    constexpr Vec3f top{ 0, Seat, 0 };
    constexpr float radius = LilyPadRadius, rim = 0.02f;
    constexpr Vec3f green{ 0.2f, 0.44f, 0.15f }, vein{ 0.46f, 0.7f, 0.27f }, dark{ 0.12f, 0.32f, 0.13f }, red{ 0.5f, 0.22f, 0.2f };
    constexpr int   veins = 9;

    Figure figure = MakeRig({}, top);
    Clay   clay(figure.Skeleton);
    clay.Tint(red).On("LINK").Ball(top - K_UpAxis * 0.004f, { radius, 0.024f, radius });
    clay.Tint(green).Hollow(top + K_UpAxis * rim, { radius - 0.012f, rim, radius - 0.012f });
    clay.Hollow(top + K_ForwardAxis * radius, { 0.022f, 0.1f, 0.09f });
    for (int i = 0; i < veins; ++i) {
        const float turn = 2 * K_Pi * (static_cast<float>(i) + 0.5f) / veins;
        for (const float out : { 0.2f, 0.35f, 0.5f, 0.65f, 0.8f })
            clay.Spot(top + Around(turn, out * radius), { 0.013f, 0.03f, 0.013f }, vein, 0.9f);
        clay.Spot(top + Around(turn + K_Pi / veins, 0.7f * radius), { 0.022f, 0.03f, 0.022f }, dark, 0.5f);
    }
    Dress(figure, clay, 0.014f);
    AddSpringMoves(figure, Sink, 0.12f, -0.02f, 0.03f);
    return figure;
}

/// A wooden spoon over a log, with a stone in its notch. It throws along z. Many have sat in its bowl.
Figure MakeCatapult()
{
    constexpr Vec3f pivot{ 0, Seat, 0.35f }, bowl{ 0, Seat, 0 };

    Figure figure = MakeRig(pivot, bowl);
    Clay   spoon(figure.Skeleton), stone(figure.Skeleton), log(figure.Skeleton);
    spoon.Tint({ 0.78f, 0.56f, 0.34f })
        .On("TREE")
        .Ball(bowl - K_UpAxis * 0.006f, { 0.11f, 0.028f, 0.125f })
        .Limb({ 0, Seat, 0.11f }, 0.016f, { 0, Seat + 0.01f, 0.55f }, 0.02f);
    spoon.Hollow(bowl + K_UpAxis * 0.028f, { 0.1f, 0.03f, 0.11f }).Spot(bowl, { 0.085f, 0.03f, 0.1f }, { 1, 0.86f, 0.64f }, 0.8f);
    spoon.Spot({ 0, Seat, pivot.z }, { 0.05f, 0.05f, 0.03f }, DarkWood);  // where it rubs on the log
    stone.Tint({ 0.62f, 0.62f, 0.64f }).On("TREE").Ball({ 0, Seat + 0.055f, 0.52f }, { 0.055f, 0.045f, 0.05f });
    log.Tint({ 0.6f, 0.45f, 0.32f }).On("SOL").Limb({ -0.1f, 0.038f, pivot.z }, 0.042f, { 0.1f, 0.038f, pivot.z }, 0.042f);
    figure.Skin.Parts = { Fire(spoon, "BODY", 0.011f, "TIMBER"), Fire(stone, "STONE", 0.013f, "GRIT"), Fire(log, "LOG", 0.013f, "TIMBER") };

    const Poser tip = [](const Travel& travel) {
        writer::Animation::Bone spoon{ .Name = "TREE" };
        for (const auto& key : travel)
            spoon.Rotation.push_back({ key.Time, Quat::SetAxisAngle(key.Value, { 1, 0, 0 }) });
        return spoon;
    };
    AddSpringMoves(figure, tip, 0.5f, -0.18f, 0.4f);
    return figure;
}

Figure MakeLever()
{
    constexpr Vec3f pivot{ 0, 0.02f, 0 }, knob{ 0, 0.14f, 0 }, brass{ 0.8f, 0.56f, 0.2f };
    constexpr float angles[] = { -0.7f, 0.7f, 0 };

    Figure figure = MakeRig(pivot, knob);
    Clay   clay(figure.Skeleton);
    clay.Tint({ 0.3f, 0.31f, 0.34f }).On("SOL").Ball({}, { 0.045f, 0.035f, 0.07f });
    clay.Tint(Wood).Blend(0.001f).On("TREE").Limb(pivot, 0.009f, knob, 0.008f);
    clay.Tint(brass).Ball(knob - K_UpAxis * 0.019f, { 0.015f, 0.006f, 0.015f });
    clay.Tint({ 0.85f, 0.15f, 0.1f }).Ball(knob, { 0.02f, 0.02f, 0.02f });
    Dress(figure, clay, 0.005f);
    for (uint32_t i = 0; i < std::size(angles); ++i) {
        const Quat turn                              = Quat::SetAxisAngle(angles[i], { 1, 0, 0 });
        figure.Animations[Anim::SwitchPosition0 + i] = { .TimeUnit = 2,
                                                         .Bones    = { { .Name = "TREE", .Rotation = { { 0, turn }, { 1, turn } } } } };
    }
    return figure;
}

/// Around a lily pad.
std::vector<writer::Particles::Emitter> MakeSplash(Level& level)
{
    constexpr Spray rings{ .Looks    = Spray::Look::Ring,
                           .Count    = 2,
                           .Size     = 1.1f * LilyPadRadius,
                           .Growth   = 2.4f,
                           .Speed    = 0.001f,
                           .Lifetime = 1.1f,
                           .Opacity  = 0.8f };
    constexpr Spray drops{ .Looks    = Spray::Look::Chip,
                           .Color    = { 0.75f, 0.9f, 1 },
                           .Count    = 30,
                           .Size     = 0.014f,
                           .Speed    = 0.8f,
                           .Spread   = 0.5f,
                           .Lifetime = 0.5f,
                           .Gravity  = 3,
                           .Radius   = 1.2f * LilyPadRadius };
    return { rings.Burst(level), drops.Burst(level) };
}

}  // namespace

Spot PutToadstool(Spot in, const Vec3f& place, Toadstool kind)
{
    constexpr struct {
        const char *Name, *Mode;
        Vec3f       Colour;
        float       LoadTime;
    } kinds[] = {
        { "IT_TOADSTOOL", "BUMPER_IMMEDIAT", { 0.82f, 0.12f, 0.08f }, 0.12f },
        { "IT_JELLYCAP", "BUMPER_IMMEDIAT_NOLINK", { 0.95f, 0.6f, 0.1f }, 0.12f },
        { "IT_BELLOWSCAP", "BUMPER_COMPRESSION", { 0.2f, 0.35f, 0.85f }, 0.7f },
    };
    const auto& row = kinds[static_cast<size_t>(kind)];
    if (in.GetLevel().IsFirst(row.Name)) {
        const writer::Sound boing = Synth().Tone(0.35f, 160, 620, 0.5f, 0.35f).At(0.1f).Tone(0.3f, 520, 420, 0.15f).Once();
        AddSpring(in.GetLevel(), row.Name, MakeToadstool(row.Colour, row.LoadTime), row.Mode, boing);
    }
    return in.Put(row.Name, place);
}

Spot PutLilyPad(Spot in, const Vec3f& onWater, float heading, std::vector<std::string> stirs)
{
    constexpr float aboveWater = 0.03f, reach = 0.94f * LilyPadRadius;

    Level& level = in.GetLevel();
    if (level.IsFirst("IT_LILYPAD")) {
        const writer::Sound boing =
            Synth().Hiss(0.22f, 1500, 500, 0.3f).At(0.06f).Tone(0.4f, 130, 520, 0.5f, 0.35f).At(0.2f).Tone(0.3f, 430, 340, 0.15f).Once();
        AddSpring(level, "IT_LILYPAD", MakeLilyPad(), "BUMPER_IMMEDIAT", boing, {}, reach);
        writer::AddParticles(level.File, "PAD_SPLASH", { .Emitters = MakeSplash(level) });
    }
    stirs.push_back(in.Put("PAD_SPLASH", onWater)
                        .Animate({ .Duration  = 0.1f,
                                   .Position  = { { 0, onWater } },
                                   .Messages  = { { 0, MsgRestartEmitter } },
                                   .AutoStart = false,
                                   .PlaysOnce = true }));
    PutEvent(in, onWater, { 2 * LilyPadRadius, 0.12f, 2 * LilyPadRadius }, 0, stirs).Define("ALWAYS_ACTIVE");
    return in.Put("IT_LILYPAD", onWater + K_UpAxis * (aboveWater - Seat), heading);
}

Spot PutCatapult(Spot in, const Vec3f& place, const Vec3f& target, float height, const std::string& condition)
{
    constexpr float fastestFall = 3.8f;

    if (in.GetLevel().IsFirst("IT_CATAPULT")) {
        const writer::Sound thwack = Synth().Tone(0.12f, 190, 90, 0.5f, 0.5f).Whoosh(0.5f, 500, 1800, 0.3f).Once();
        AddSpring(in.GetLevel(), "IT_CATAPULT", MakeCatapult(), "BUMPER_CATAPULTE", thwack,
                  writer::Bounds{ { -0.08f, Seat, 0.44f }, { 0.08f, Seat + 0.14f, 0.6f } });
    }
    const Vec3f way        = target - place;
    const float flightTime = (4 * height + std::abs(way.y)) / fastestFall;
    const float heading    = std::atan2(way.x, way.z);
    const Spot  catapult   = in.Put("IT_CATAPULT", place, heading);
    // Its handle is none of its seat.
    const Spot handle =
        in.Build(Shape().Use(OfferUnseen(in.GetLevel())).Box({ -0.05f, 0, 1.2f * SeatReach }, { 0.05f, Seat, 0.6f }), place, heading);
    if (!condition.empty())
        for (const Spot part : { catapult, handle })
            ShowWhile(part, condition);
    catapult.Mark("DESTINATION", { 0, way.y, way.GetNormXZ() });
    catapult.Mark("CANCEL", { 0, 0, -0.4f });
    return catapult.Define("HEIGHT_EJECTION " + std::to_string(height) + ";COEF_SPEED_EJECTION "
                           + std::to_string(way.GetNormXZ() / flightTime));
}

Spot PutLever(Spot in, const Vec3f& place, float heading, int positions)
{
    if (in.GetLevel().IsFirst("IT_LEVER")) {
        const writer::Sound clunk =
            Synth().Tone(0.1f, 300, 420, 0.25f, 0.6f).At(0.09f).Tone(0.12f, 210, 120, 0.35f).Bell(0.15f, 900, 0.1f).Once();
        in.GetLevel().AddFigure("IT_LEVER", MakeLever(),
                                { .Spheres = { { "ACTION", { 0, 0, 0, 0.16f }, 0 } }, .Sounds = { { 0, clunk } } });
    }
    return in.Put("IT_LEVER", place, heading).Define("SETMAXPOS " + std::to_string(positions));
}
