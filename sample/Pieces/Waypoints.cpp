#include "Pieces/Waypoints.h"

#include "Agents/Messages.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Rocks.h"
#include "Writer/Light.h"

namespace {

constexpr float VolumeHeight = 0.6f;
constexpr Vec3f Weathered{ 0.45f, 0.36f, 0.26f };

constexpr Vec3f BeforeSign{ 0.9f, VolumeHeight, 0.9f };  ///< from where he reads it

writer::CollisionVolume VolumeOf(const std::string& agentClass, const Vec3f& size)
{
    return { .Boxes = { { { 0, size.y / 2, 0 }, size / 2 } }, .Id = agentClass };
}

Shape Timber()
{
    return Shape().Use("TIMBER", 0.4f).Tint(Weathered, 0.3f);
}

Shape MakePennant()
{
    constexpr float length = 0.2f, halfHeight = 0.055f;

    const auto cloth = [](float u, float v) {
        return Vec3f{ length * u, halfHeight * (1 - 0.95f * u) * (2 * v - 1), 0.02f * u * std::sin(7 * u) };
    };
    Shape pennant;  // turned, as flags are: so deep, it gives way before the eye together with its post
    pennant.At({}, K_Pi / 5)
        .Use("PAINT")
        .Tint({ 0.85f, 0.12f, 0.1f }, 1)
        .Sheet(8, 1, { 1, 1 }, cloth)
        .Sheet(8, 1, { 1, 1 }, [&](float u, float v) { return cloth(u, 1 - v); });
    pennant.Mesh.IsSolid = false;
    return pennant;
}

/// No higher than he is: who goes on with a saved game sees over it.
Shape MakeLantern(const Vec3f& foot)
{
    constexpr float stand = 0.07f, half = 0.028f, height = 0.07f, plate = half + 0.005f;

    Shape lantern = Timber();
    lantern.At(foot).Cylinder(0.018f, 0.014f, stand, 8);
    AddLampGlass(lantern.At(foot + K_UpAxis * stand).Use("GLOW"), half, half, height);
    lantern.Use("METAL").Tint({}, 0.6f).Box({ -plate, -0.008f, -plate }, { plate, 0, plate });
    return lantern.At(foot + K_UpAxis * (stand + height)).Cylinder(half * 1.7f, 0, 0.045f, 8);
}

Shape MakeArch(float halfWidth)
{
    constexpr int   stones  = 9;
    constexpr float springs = 0.35f, half = 0.055f;

    const float radius = halfWidth + half;
    const auto  onBow  = [&](float stone) {
        return Vec3f{ radius * std::cos(K_Pi * stone / stones), springs + radius * 0.7f * std::sin(K_Pi * stone / stones), 0 };
    };
    Shape arch;
    arch.Use("STONE", 0.5f);
    for (const float x : { -radius, radius })
        arch.Box({ x - half * 1.25f, 0, -half * 1.25f }, { x + half * 1.25f, springs, half * 1.25f });
    for (int i = 0; i < stones; ++i)
        arch.Beam(onBow(static_cast<float>(i) - 0.15f), onBow(static_cast<float>(i) + 1.15f), half * (i % 2 == 0 ? 1.12f : 1));
    return arch;
}

/// Two planks, nailed to the post: also from behind, and from the side, one sees who made it.
void AddBoard(Shape& sign, float bottom, float top)
{
    constexpr float half = 0.1f, thick = 0.01f, joint = 0.0015f, odd = 0.006f;
    constexpr Vec3f pale{ 0.9f, 0.75f, 0.5f }, dark{ 0.16f, 0.13f, 0.12f };

    const float middle = (bottom + top) / 2, quarter = (top - bottom) / 4;
    sign.Use("PLASTER", 0.3f).Tint(pale * 0.86f, 0.8f).Box({ -half, bottom, -thick }, { half - odd, middle - joint, thick });
    sign.Tint(pale, 0.7f).Box({ odd - half, middle + joint, -thick }, { half, top, thick });
    sign.Use("PAINT").Tint(dark, 1).Box({ odd - half, middle - joint, -0.6f * thick }, { half - odd, middle + joint, 0.6f * thick });
    for (const float x : { -0.084f, 0.084f })
        for (const float y : { middle - quarter, middle + quarter })
            sign.Ball({ x, y, 0 }, { 0.0045f, 0.0045f, thick + 0.003f }, 6);
}

/// On both sides of a sign's board.
Shape PaintSign(Level& level, const std::string& icon, float middle)
{
    constexpr float thick = 0.0115f, half = 0.052f;

    Shape painted;
    if (icon.empty()) {
        painted.Use("PAINT").Tint({ 0.2f, 0.13f, 0.08f }, 1);
        for (const auto& [y, length] : { std::pair{ 0.025f, 0.075f }, { 0.0f, 0.06f }, { -0.025f, 0.07f } })
            painted.Box({ -length, middle + y - 0.003f, -thick }, { 0.075f, middle + y + 0.003f, thick });
        return Unsolid(painted);
    }
    const std::string paint = "SIGN_" + icon;
    if (level.IsFirst(paint)) {
        writer::Material picture = Cutout();
        picture.Flags &= ~static_cast<uint32_t>(MaterialFlag::TwoSided);
        picture.Diffuse = "ICON_" + icon + "_PICTURE";
        writer::AddMaterial(level.File, paint, picture);
    }
    painted.Use(paint);
    for (const float side : { -1.0f, 1.0f })
        painted.Sheet(1, 1, { 1, 1 }, [&](float u, float v) {
            return Vec3f{ side * half * (1 - 2 * u), middle + half * (1 - 2 * v), side * thick };
        });
    for (writer::MeshVertex& vertex : painted.Mesh.Vertices) {
        vertex.Uv.x   = 1 - vertex.Uv.x;
        vertex.Normal = K_ForwardAxis * (vertex.Position.z < 0 ? -1.0f : 1.0f);
    }
    return Unsolid(painted);
}

constexpr float GateHeight = 0.4f, Lath = 0.012f;

/// From one x to another.
Shape MakeGateLeaf(float from, float to)
{
    constexpr int bars = 5;

    Shape gate = Timber();
    for (const float x : { from, to })
        gate.Beam({ x, 0, 0 }, { x, GateHeight + 0.04f, 0 }, 2 * Lath);
    for (int i = 1; i <= bars; ++i)
        gate.Beam({ from, GateHeight * static_cast<float>(i) / bars, 0 }, { to, GateHeight * static_cast<float>(i) / bars, 0 }, Lath);
    gate.Beam({ from, GateHeight / bars, Lath }, { to, GateHeight, Lath }, Lath);
    gate.Mesh.IsSolid = false;
    return gate;
}

}  // namespace

Spot PutCheckpoint(Spot in, const Vec3f& place, float heading, float width, float postAhead)
{
    constexpr float postHeight = 0.55f, hoisting = 0.5f;
    const Vec3f     foot{ postAhead > 0 ? 0.5f : 0.35f, 0, postAhead }, low = foot + Vec3f{ 0, 0.12f, 0 },
                                                                    high = foot + Vec3f{ 0, postHeight - 0.075f, 0 };

    Level& level = in.GetLevel();
    if (level.IsFirst("PENNANT_RISES"))
        writer::AddSound(
            level.File, "PENNANT_RISES",
            Synth().Whoosh(hoisting, 600, 1800, 0.2f).At(0.3f).Bell(0.7f, PitchOf(79)).At(0.45f).Bell(0.9f, PitchOf(86)).Once());

    const Spot site = in.Mark("CHECKPOINT_SITE", place, heading);
    Shape      post = Timber().Cylinder(0.014f, 0.009f, postHeight, 8);
    AddRock(post, {}, { 0.06f, 0.04f, 0.06f }, 0.2f, 7, 0.3f);
    post.Mesh.IsSolid = postAhead == 0;
    site.Build(post, foot);

    writer::CollisionVolume volume = VolumeOf("CheckpointVolAgent_G", { width, VolumeHeight, 0.3f });
    volume.Anims                   = { site.Build(MakePennant(), low)
                                           .Named("PENNANT")
                                           .Animate({ .Duration   = hoisting,
                                                      .Position   = { { 0, low }, { hoisting, high } },
                                                      .Scale      = { { 0, { 0.45f, 0, 0 } }, { hoisting, { 1, 0, 0 } } },
                                                      .Messages   = { SoundKey(0.05f, "PENNANT_RISES") },
                                                      .AutoStart  = false,
                                                      .PlaysOnce  = true,
                                                      .NeverAgain = true }) };
    return site.PutVolume(volume, {}).Named("CHECKPOINT");
}

Spot PutSavePoint(Spot in, const Vec3f& place)
{
    constexpr float slab = SaveSlabRadius, radius = slab - 0.05f;
    constexpr float middle = slab - 0.17f;  // which nobody touches who only rests on its edge

    Level& level = in.GetLevel();
    OfferEffect(
        level, "FX_SAVE_POINT",
        { Spray{
            .Color = { 1, 0.8f, 0.4f }, .Count = 9, .Size = 0.025f, .Speed = 0.14f, .Spread = 0.1f, .Lifetime = 2.2f, .Radius = radius }
              .Steady(level) });
    in.Build(Shape().Use("STONE", 0.3f).Cylinder(slab, radius, 0.012f, 16), place);
    BuildWithShadow(in, MakeLantern({ radius + 0.1f, 0, 0 }), place);
    in.Put("FX_SAVE_POINT", place);
    writer::CollisionVolume volume{ .Id = "SaveVolumeAgent_G" };
    for (const auto& [x, z] : { Vec2f{ 0.9f, 0.4f }, { 0.67f, 0.67f }, { 0.4f, 0.9f } })  // as round as the slab
        volume.Boxes.push_back({ K_UpAxis * (VolumeHeight / 4), { x * middle, VolumeHeight / 4, z * middle } });
    return in.PutVolume(volume, place).Named("SAVE_POINT").Define("INACTIVEWHILERUNNING");
}

namespace {

constexpr float ExitHalfWidth = 0.3f;

}  // namespace

Spot PutDoorOut(Spot in, const Vec3f& place, float heading, const std::string& level)
{
    return in.PutVolume("ChangeLevelVolumeAgent_G", place, { 2 * ExitHalfWidth, VolumeHeight, 0.05f }, heading).Named(level);
}

Spot PutExit(Spot in, const Vec3f& place, float heading, const std::string& level, const std::string& arrival)
{
    OfferEffect(in.GetLevel(), "FX_EXIT",
                { Spray{ .Looks    = Spray::Look::Puff,
                         .Color    = { 1, 0.92f, 0.76f },
                         .Count    = 7,
                         .Size     = 0.3f,
                         .Growth   = 1.5f,
                         .Speed    = 0.08f,
                         .Spread   = 0.1f,
                         .Lifetime = 3,
                         .Opacity  = 0.05f,  // more would smear what is seen through the arch
                         .Radius   = 0.25f }
                      .Steady(in.GetLevel()) });
    in.Build(MakeArch(ExitHalfWidth), place, heading);
    in.Put("FX_EXIT", place);
    const Spot exit = PutDoorOut(in, place, heading, level);
    return arrival.empty() ? exit : exit.Define("START_BASE " + arrival);
}

Spot PutEvent(Spot in, const Vec3f& place, const Vec3f& size, int text, const std::vector<std::string>& anims, State knownFrom)
{
    writer::CollisionVolume volume = VolumeOf("EvenementVolAgent_G", size);
    volume.Parameters              = { static_cast<float>(text), 0, 0, static_cast<float>(knownFrom) };
    volume.Anims                   = anims;
    return in.PutVolume(volume, place).Named("EVENT");
}

Spot PutHint(Spot in, const Vec3f& place, float heading, const Sign& sign, State knownFrom, std::optional<float> way)
{
    constexpr float foot = 0.1f, top = 0.21f;  // at the height of his eyes: the view looks over it

    Shape post = Timber().Beam({}, { 0, foot + 0.01f, 0 }, 0.012f);
    AddBoard(post, foot, top);
    post.Mesh.IsSolid       = false;
    post.Mesh.Boxes         = { { { { -0.1f, 0, -0.01f }, { 0.1f, top, 0.01f } } } };  // nobody is caught below the board
    Level&            level = in.GetLevel();
    const std::string name  = level.MakeName("SIGN");
    Shape             whole = post;  // by itself its picture would give way before him
    AddWithShadow(level, name, Attach(whole, PaintSign(level, sign.Icon, (foot + top) / 2), {}), post);
    PutWithShadow(in, name, place, heading);
    writer::CollisionVolume volume = VolumeOf("EvenementVolAgent_G", BeforeSign);
    volume.Parameters              = { static_cast<float>(sign.Text), way ? 1.0f : 0.0f, 0, static_cast<float>(knownFrom) };
    const Spot event               = in.PutVolume(volume, place).Named("EVENT").Define(ToldOnSign);
    event->Rotation                = Quat::SetAxisAngle(way.value_or(0), K_UpAxis);
    return event;
}

Spot PutGateHint(Spot in, const Vec3f& place, float heading, const Sign& shut, int openText, const std::string& opensWhen)
{
    writer::CollisionVolume open = VolumeOf("EvenementVolAgent_G", BeforeSign);
    open.Parameters              = { static_cast<float>(openText), 0, 0, static_cast<float>(State::Wait) };  // nobody is stopped by it
    ShowWhile(in.PutVolume(open, place).Named("EVENT").Define(ToldOnSign), opensWhen);
    return HideWhile(PutHint(in, place, heading, shut), opensWhen);
}

Spot PutGate(Spot in, const Vec3f& place, float heading, const std::string& goneWhen, float width)
{
    constexpr float unclimbable = 1.5f;

    const float half = width / 2;
    Shape       gate = MakeGateLeaf(-half, half);
    gate.Mesh.Boxes  = { { { { -half, 0, -2 * Lath }, { half, unclimbable, 2 * Lath } } } };  // which keeps the eye out too
    return in.Build(gate, place, heading).Named("GATE").Define("CONDITION_OBJECT;HIDE_" + goneWhen);
}

Spot PutOpeningLeaf(Spot in, const Vec3f& place, float heading, const std::string& opensWhen, float width, const std::string& scene,
                    float swing)
{
    constexpr float creaks = 0.9f, open = 2.6f;  // seconds

    if (in.GetLevel().IsFirst("GATE_CREAKS"))
        writer::AddSound(in.GetLevel().File, "GATE_CREAKS",
                         Synth().Tone(0.12f, 240, 150, 0.4f, 0.5f).At(0.1f).Tone(1.3f, 170, 330, 0.2f, 0.8f).Once());
    const Spot  site  = in.Mark("GATE_SITE", place, heading);
    const Vec3f hinge = { -width / 2, 0, 0 };
    const Quat  wide  = Quat::SetAxisAngle(swing, K_UpAxis);
    const Spot  opens = site.Build(MakeGateLeaf(0, width), hinge);
    opens.Animate({ .Duration   = open,
                    .Rotation   = { { 0, {} }, { creaks, {} }, { open, wide } },
                    .Messages   = { SoundKey(creaks, "GATE_CREAKS") },
                    .AutoStart  = false,
                    .PlaysOnce  = true,
                    .NeverAgain = true });
    ShowWhile(opens, "R_RUNNING " + scene).Define("STARTANIM_R_RUNNING " + scene);
    const Spot stands = site.Build(MakeGateLeaf(0, width), hinge);
    stands->Rotation  = wide;
    return ShowWhile(stands, opensWhen).Define("HIDE_R_RUNNING " + scene);
}

Spot PutSwingingGate(Spot in, const Vec3f& place, float heading, const std::string& opensWhen, float width)
{
    constexpr float creaks = 0.8f, open = 2.6f, wide = 3.1f;  // along the wall: nobody gets behind it
    constexpr float unclimbable = 1.5f;

    PutGate(in, place, heading, opensWhen, width);
    const writer::Bounds before{ { -width / 2, 0, -ViewsRoom }, { width / 2, unclimbable, ViewsRoom } };  // for the view, as at a wall
    Shape                room = Unsolid(Shape().Use(OfferUnseen(in.GetLevel())).Box(before.Min, before.Max));
    room.Mesh.Boxes           = { { before, SurfaceFlag::Solid | ToSurfaceFlags(GroundBehaviour::Smooth) } };
    HideWhile(in.Build(room, place, heading), opensWhen);

    Shape swung      = MakeGateLeaf(0, width);
    swung.Mesh.Boxes = { { { { 0, 0, -2 * Lath }, { width, GateHeight, 2 * Lath } }, SurfaceFlag::Swings } };  // in nobody's way
    const Spot leaf  = in.Mark("GATE_SITE", place, heading).Build(swung, { -width / 2, 0, 0 }).Named("OPEN_GATE");
    leaf.Animate({ .Duration   = open,
                   .Rotation   = { { 0, {} }, { creaks, {} }, { open, Quat::SetAxisAngle(wide, K_UpAxis) } },
                   .AutoStart  = false,
                   .PlaysOnce  = true,
                   .NeverAgain = true });
    return ShowWhile(leaf, opensWhen).Define("STARTANIM_" + opensWhen);
}

void ShowWhenUnlocked(Spot thing, const std::string& unlock)
{
    constexpr Vec3f speck{ 0.01f, 0.01f, 0.01f };

    const Spot              condition = thing.GetLevel().PutVolume("ConditionVolumeAgent_G", {}, speck).Define("OK " + unlock);
    writer::CollisionVolume effect    = VolumeOf("", speck);
    effect.Links[0]                   = thing->Name;
    for (const char* name : { "OK_UNHIDE", "NOTOK_HIDE" })
        condition.PutVolume(effect, {}).Named(name);
}

Spot PutAirlock(Spot in, const Vec3f& place, float heading)
{
    constexpr float half = 0.25f, height = 0.45f, post = 0.03f;

    const Spot site  = in.Mark("AIRLOCK_SITE", place, heading);
    Shape      frame = Timber().Beam({ -half - post, 2 * height, 0 }, { half + post, 2 * height, 0 }, post);
    for (const float x : { -half - post, half + post })
        frame.Beam({ x, 0, 0 }, { x, 2 * height + post, 0 }, post);
    site.Build(frame);

    // It is left open half-way through its animation, until the volume turns that round.
    constexpr float opening = 0.4f;
    const Spot door = site.Build(Shape().Use("PLANKS", 0.4f).Block({ -half, 0, -0.015f }, { half, height, 0.015f })).Named("AIRLOCK_DOOR");
    writer::CollisionVolume volume = VolumeOf("SASVolumeAgent_G", { 2 * half, height, 1.2f });
    volume.Anims                   = { door.Animate({ .Duration  = 2 * opening,
                                                      .Position  = { { 0, {} }, { opening, { 0, height - post, 0 } }, { 2 * opening, {} } },
                                                      .Links     = { { opening, "", writer::AnimFrame::Link::Pause } },
                                                      .AutoStart = false,
                                                      .PlaysOnce = true }) };
    site.PutVolume(volume, {}).Named("AIRLOCK");
    return door;
}

Spot PutLightVolume(Spot in, const Vec3f& place, const Vec3f& size, const Vec3f& color)
{
    const std::string light = in.GetLevel().MakeName("LIGHT");
    writer::AddLight(in.GetLevel().File, light, { Quat::FromTo(K_ForwardAxis, { 0.3f, -0.9f, 0.3f }), color * 0.7f, 1, color * 0.45f });
    return in.Put(light, place).PutVolume("LightVolumeAgent_G", {}, size);
}
