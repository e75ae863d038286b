#include "Pieces/OilPress.h"

#include "Pieces/Larder.h"
#include "Pieces/MiniGameKit.h"
#include "Pieces/Springs.h"

namespace {

// From the ring.
constexpr Vec3f StandPlace{ 0, 0, 0.42f }, PressPlace{ -0.17f, 0, 0.9f }, BoardPlace{ 0.3f, 0.14f, 0.78f };
constexpr Vec3f Spout     = PressPlace + Vec3f{ 0, 0.13f, -0.23f };
constexpr float PairGap   = 0.3f;
constexpr float BoardTop  = 0.12f;  ///< above its place: what is told before the game leaves it in sight
constexpr float BoardHalf = 0.21f;  ///< two levers that lean towards one another don't touch

constexpr Vec3f Iron{ 0.25f, 0.26f, 0.3f }, Oil{ 1, 0.75f, 0.12f };
constexpr int   Patterns = 6, LightsInRow = 4, LightCount = 8;  ///< the last of a row goes out with the third pattern
constexpr float LightGap = 0.06f;

/// On the board.
Vec3f GetLightPlace(int light)
{
    constexpr Vec3f first{ 0.09f, 0.07f, 0 };
    return first - Vec3f{ static_cast<float>(light % LightsInRow), static_cast<float>(light / LightsInRow), 0 } * LightGap;
}

Shape MakePress()
{
    Shape press;
    press.Use("STONE", 0.5f).At(PressPlace).Cylinder(0.21f, 0.2f, 0.12f, 16);
    press.Use("TIMBER", 0.3f).Beam({ -0.26f, 0.58f, 0 }, { 0.26f, 0.58f, 0 }, 0.035f);
    for (const float x : { -0.22f, 0.22f })
        press.Beam({ x, 0, 0 }, { x, 0.62f, 0 }, 0.028f);
    press.At(PressPlace + K_UpAxis * 0.12f).Cylinder(0.15f, 0.15f, 0.18f, 16).Use("METAL").Tint(Iron, 0.8f);
    for (const float y : { 0.15f, 0.25f })
        press.At(PressPlace + K_UpAxis * y).Cylinder(0.154f, 0.154f, 0.018f, 16);
    press.At({}).Beam(Spout, Spout + Vec3f{ 0, 0.01f, 0.09f }, 0.012f);
    press.Use("PAINT").Tint({ 0.7f, 0.35f, 0.2f }, 1).At({ Spout.x, 0, Spout.z - 0.02f }).Cylinder(0.035f, 0.055f, 0.045f);

    press.Use("PLANKS", 0.3f).Tint({ 0.2f, 0.12f, 0.07f }, 0.6f).At(BoardPlace).Box({ -0.14f, -0.04f, 0 }, { 0.14f, BoardTop, 0.02f });
    press.Box({ -BoardHalf, BoardTop - 0.02f, -0.04f }, { BoardHalf, BoardTop, 0.06f });
    press.Beam({ 0, -BoardPlace.y, 0.03f }, { 0, 0.1f, 0.03f }, 0.02f).Use("METAL").Tint(Iron, 0.9f);
    for (int light = 0; light < LightCount; ++light)  // what is left of one that has gone out
        press.Ball(GetLightPlace(light), { 0.023f, 0.023f, 0.005f }, 10);
    return press;
}

/// With the screw and the ram.
Shape MakeWheel()
{
    constexpr float toRam = -0.28f;

    Shape wheel = Painted({ 0.7f, 0.15f, 0.1f });
    for (int spoke = 0; spoke < 6; ++spoke)
        wheel.At({}, static_cast<float>(spoke) * K_Pi / 3)
            .Beam({}, { 0, 0, 0.15f }, 0.009f)
            .Ball({ 0, 0, 0.15f }, { 0.018f, 0.018f, 0.018f }, 8);
    wheel.Tint(Iron, 1).At(K_UpAxis * -0.06f).Cylinder(0.025f, 0.025f, 0.08f);
    wheel.At(K_UpAxis * toRam).Tint({ 0.7f, 0.52f, 0.3f }, 1).Cylinder(0.14f, 0.14f, 0.04f, 16);
    wheel.Tint(Iron, 1).Cylinder(0.018f, 0.018f, 0.3f);
    for (int thread = 2; thread < 12; ++thread)
        wheel.At(K_UpAxis * (toRam + 0.024f * static_cast<float>(thread))).Cylinder(0.027f, 0.02f, 0.012f);
    return wheel;
}

Spot Moving(Spot part, writer::AnimFrame motion)
{
    motion.AutoStart = false;
    part.Animate(motion);
    return part;
}

/// One after the other: the wheel turns, and the ram sinks; the oil runs into its bowl.
std::vector<Spot> PutWorks(Spot mission)
{
    constexpr int   thirds = 6;
    constexpr float sinks  = 0.12f;
    constexpr Vec3f wheel  = PressPlace + K_UpAxis * 0.68f, hidden{ 0.01f, 0.01f, 0.01f }, whole{ 1, 1, 1 };

    writer::AnimFrame turning{ .Duration = thirds, .Position = { { 0, wheel }, { thirds, wheel - K_UpAxis * sinks } }, .PlaysOnce = true };
    for (int third = 0; third <= thirds; ++third)
        turning.Rotation.push_back({ static_cast<float>(third), Quat::SetAxisAngle(static_cast<float>(third) * 2 * K_Pi / 3, K_UpAxis) });

    Shape drops = Painted(Oil);
    drops.Beam({}, { 0, -0.09f, -0.01f }, 0.005f).At({ 0, 0.045f - Spout.y, -0.02f }).Ball({}, { 0.05f, 0.008f, 0.05f });
    const Spot oil = mission.Build(drops, Spout);
    oil->Scale     = hidden.x;
    return { Moving(mission.Build(MakeWheel(), wheel), turning),
             Moving(oil, { .Duration = 1, .Scale = { { 0, hidden }, { 1, whole } }, .PlaysOnce = true }) };
}

void PutLights(Spot mission)
{
    Shape light;
    light.Use("GLOW").Ball({}, { 0.018f, 0.018f, 0.012f }).Mesh.IsSolid = false;
    if (mission.GetLevel().IsFirst("PRESS_LIGHT"))
        writer::AddMesh(mission.GetLevel().File, "PRESS_LIGHT", light.Mesh);

    const Spot board = mission.Mark("DEFINITION_BOUTONS", BoardPlace);
    for (int i = 0; i < LightCount; ++i)
        board.Put("PRESS_LIGHT", GetLightPlace(i));
}

}  // namespace

Spot PutOilPress(Spot in, const Vec3f& place, float heading, const Terms& terms, int pairs)
{
    const int         text = pairs > 1 ? MiniGameText::LongPanel : MiniGameText::OilPress;
    const MissionKind kind{
        .Type = MissionType::ControlPanel, .Defines = "CAM_FOCAL 75;PATTERNS " + std::to_string(Patterns), .Text = text, .Heading = heading
    };
    const Spot mission = PutMission(in, place, kind, terms);
    OfferMiniGameSounds(in.GetLevel());

    mission.Mark("CAMERA_POS", { 0, 0.42f, -0.15f });
    mission.Mark("CAMERA_TARGET", PressPlace + Vec3f{ -PressPlace.x, 0.25f, 0 });
    in.Build(MakePress(), place, heading);
    PutLinks(mission, "DEFINITION_ANIMNODE", PutWorks(mission));
    PutLights(mission);

    // They lean to the left, to the right or not at all. Those on the board show how the press wants those before him.
    const auto putLever = [&](const Vec3f& at) { return PutLever(in, place + mission->Rotation.RotateVec3(at), heading + QuarterTurn, 3); };
    const float       aside = pairs > 1 ? 0.11f : 0.185f;  // a lone pair has room: he hides none of its knobs
    std::vector<Spot> stands, levers, asked;
    for (int pair = 0; pair < pairs; ++pair) {
        const Vec3f stand = StandPlace + Vec3f{ PairGap * (static_cast<float>(pairs - 1) / 2 - static_cast<float>(pair)), 0, 0 };
        stands.push_back(mission.Mark("STAND", stand));
        for (const float left : { aside, -aside })
            levers.push_back(putLever(stand + Vec3f{ left, 0, 0.11f }));
    }
    const float gap = 2 * BoardHalf / static_cast<float>(levers.size());
    for (float lever = 0; lever < static_cast<float>(levers.size()); ++lever)
        asked.push_back(putLever(BoardPlace + Vec3f{ BoardHalf - gap * (lever + 0.5f), BoardTop, 0.01f }));
    PutLinks(mission, "DEFINITION_DUMMYPOS", stands);
    PutLinks(mission, "DEFINITION_SWITCH", levers);
    PutLinks(mission, "DEFINITION_ASKED", asked);
    return mission;
}
