#include "Pieces/OilPress.h"

#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Pieces/Larder.h"
#include "Pieces/MiniGameKit.h"
#include "Pieces/Springs.h"

namespace {

// From the ring.
constexpr Vec3f StandPlace{ 0, 0, 0.42f }, PressPlace{ -0.17f, 0, 0.9f }, BoardPlace{ 0.3f, 0.1f, 0.78f };
constexpr Vec3f Spout     = PressPlace + Vec3f{ 0, 0.13f, -0.23f };
constexpr float PairGap   = 0.3f;
constexpr float BoardTop  = 0.12f;  ///< above its place: what is told before the game leaves it in sight
constexpr float BoardHalf = 0.25f;  ///< the dials of two levers don't touch

constexpr Vec3f Iron{ 0.25f, 0.26f, 0.3f }, Oil{ 1, 0.75f, 0.12f };
constexpr int   Patterns        = 4;     ///< each lights a lamp, and turns the screw on
constexpr int   PatienceForPair = 5;     ///< seconds: time to look twice
constexpr float Hurry           = 0.5f;  ///< seconds of it that each lamp takes away, with one pair of levers
constexpr int   Lids            = 2;  ///< on each lamp, one inside the other: that many lights the game puts out when it sets a part going
constexpr float Sinks           = 0.09f;
constexpr float BeamUp = 0.58f, BeamHalf = 0.035f;
constexpr Vec3f Wheel = PressPlace + K_UpAxis * (BeamUp + BeamHalf + 0.03f + Sinks);  ///< it comes to rest above the beam

/// On the board.
Vec3f GetLampPlace(int lamp)
{
    constexpr float gap = 0.062f;
    return { gap * (static_cast<float>(Patterns - 1) / 2 - static_cast<float>(lamp)), 0.03f, 0 };
}

/// Over a lever, across x: a rim on two legs, with a stud of its own colour for each way in which it stands.
Shape MakeDial()
{
    constexpr float reach = 0.165f, lean = 0.7f, stud = 0.015f;
    constexpr int   parts = 8;
    constexpr Vec3f brass{ 0.8f, 0.56f, 0.2f };
    constexpr Vec3f colors[] = { { 0.15f, 0.45f, 1 }, { 1, 0.97f, 0.9f }, { 0.15f, 0.75f, 0.25f } };

    const auto onRim = [](float share) { return Vec3f{ reach * std::sin(lean * share), 0.02f + reach * std::cos(lean * share), 0 }; };
    Shape      dial  = Painted(Iron);
    for (int part = -parts; part < parts; ++part)
        dial.Beam(onRim(static_cast<float>(part) / parts), onRim(static_cast<float>(part + 1) / parts), 0.004f);
    for (const float end : { -1.0f, 1.0f })
        dial.Beam({ onRim(end).x, 0, 0 }, onRim(end), 0.005f);
    for (int way = 0; way < 3; ++way) {
        const Vec3f place = onRim(static_cast<float>(way - 1));
        dial.Tint(colors[way], 1).Ball(place, { stud, stud, stud }, 14);
        dial.Tint(brass, 1).Ball(place + K_ForwardAxis * (0.4f * stud), { 1.35f * stud, 1.35f * stud, 0.6f * stud }, 16);  // its cup
    }
    return Unsolid(dial);
}

Shape MakePress()
{
    Shape press;
    press.Use("STONE", 0.5f).At(PressPlace).Cylinder(0.21f, 0.2f, 0.12f, 16);
    press.Use("TIMBER", 0.3f).Beam({ -0.26f, BeamUp, 0 }, { 0.26f, BeamUp, 0 }, BeamHalf);
    for (const float x : { -0.22f, 0.22f })
        press.Beam({ x, 0, 0 }, { x, 0.62f, 0 }, 0.028f);
    press.At(PressPlace + K_UpAxis * 0.12f).Cylinder(0.15f, 0.15f, 0.18f, 16).Use("METAL").Tint(Iron, 0.8f);
    for (const float y : { 0.15f, 0.25f })
        press.At(PressPlace + K_UpAxis * y).Cylinder(0.154f, 0.154f, 0.018f, 16);
    press.At({}).Beam(Spout, Spout + Vec3f{ 0, 0.01f, 0.09f }, 0.012f);
    press.Use("PAINT").Tint({ 0.7f, 0.35f, 0.2f }, 1).At({ Spout.x, 0, Spout.z - 0.02f }).Cylinder(0.035f, 0.055f, 0.045f);

    press.Use("PLANKS", 0.3f).Tint({ 0.2f, 0.12f, 0.07f }, 0.6f).At(BoardPlace).Box({ -0.14f, -0.04f, 0 }, { 0.14f, BoardTop, 0.02f });
    press.Box({ -BoardHalf, BoardTop - 0.02f, -0.04f }, { BoardHalf, BoardTop, 0.06f });
    press.Beam({ 0, -BoardPlace.y, 0.03f }, { 0, 0.1f, 0.03f }, 0.02f).Use("GLOW").Tint({ 1, 0.8f, 0.2f }, 1);
    for (int lamp = 0; lamp < Patterns; ++lamp)
        press.Ball(GetLampPlace(lamp), { 0.025f, 0.025f, 0.014f }, 12);
    return press;
}

/// With the screw and the ram.
Shape MakeWheel()
{
    constexpr float toRam = -0.375f, screw = 0.4f, thread = 0.024f;

    Shape wheel = Painted({ 0.7f, 0.15f, 0.1f });
    for (int spoke = 0; spoke < 6; ++spoke)
        wheel.At({}, static_cast<float>(spoke) * K_Pi / 3)
            .Beam({}, { 0, 0, 0.15f }, 0.009f)
            .Ball({ 0, 0, 0.15f }, { 0.018f, 0.018f, 0.018f }, 8);
    wheel.Tint(Iron, 1).At(K_UpAxis * -0.06f).Cylinder(0.025f, 0.025f, 0.08f);
    wheel.At(K_UpAxis * toRam).Tint({ 0.7f, 0.52f, 0.3f }, 1).Cylinder(0.14f, 0.14f, 0.04f, 16);
    wheel.Tint(Iron, 1).Cylinder(0.018f, 0.018f, screw);
    for (float up = 2 * thread; up < screw - thread; up += thread)
        wheel.At(K_UpAxis * (toRam + up)).Cylinder(0.027f, 0.02f, 0.012f);
    return wheel;
}

// Its works. Seconds; the hero is never quicker with the next pattern than the short ones.
constexpr float TurnTime = 0.9f, DripTime = 0.25f, FillTime = 0.3f;
constexpr int   Drips = 3;

writer::AnimFrame::Link Then(float time, const std::string& motion)
{
    return { time, motion, writer::AnimFrame::Link::Start };
}

/// Some drops, one after the other. Answers the motion's name.
std::string PutDrops(Spot mission)
{
    constexpr Vec3f hidden{ 0.01f, 0, 0 }, whole{ 1, 0, 0 };
    constexpr Vec3f lip = Spout - K_UpAxis * 0.012f, pool{ lip.x, 0.05f, lip.z };

    writer::AnimFrame falling{ .Duration = Drips * DripTime, .AutoStart = false, .PlaysOnce = true };
    for (int drip = 0; drip < Drips; ++drip) {
        const float start = DripTime * static_cast<float>(drip), leaves = start + 0.1f, lands = start + DripTime - 0.03f;
        falling.Position.insert(falling.Position.end(), { { start, lip }, { leaves, lip }, { lands, pool } });
        falling.Scale.insert(falling.Scale.end(), { { start, hidden }, { leaves, whole }, { lands, whole }, { lands + 0.01f, hidden } });
    }
    const Spot drop = mission.Build(Painted(Oil).Ball({}, { 0.009f, 0.014f, 0.009f }, 8), lip);
    drop->Scale     = hidden.x;
    return drop.Animate(falling);
}

/// With each pattern the wheel screws the ram down a little, oil drips, and its bowl fills. With the last one it runs.
/// Answers what the game sets going, in that order, and what it only rewinds.
std::vector<Spot> PutWorks(Spot mission)
{
    constexpr Vec3f hidden{ 0.01f, 0, 0 }, whole{ 1, 0, 0 };
    constexpr float shallow = 0.35f, squeezed = TurnTime / 2;
    constexpr auto  pause = writer::AnimFrame::Link::Pause;

    Level& level = mission.GetLevel();
    if (level.IsFirst("PRESS_TURNS")) {
        Synth creak;
        for (const float time : { 0.0f, 0.16f, 0.3f, 0.42f, 0.6f })
            creak.At(time).Tone(0.16f, 150 + 90 * time, 105, 0.45f, 0.8f).Hiss(0.06f, 900, 500, 0.2f);
        for (int drip = 0; drip < Drips; ++drip)
            creak.At(squeezed + DripTime * static_cast<float>(drip + 1)).Tone(0.09f, 520, 1250, 0.4f);
        writer::AddSound(level.File, "PRESS_TURNS", creak.Once());
        writer::AddSound(level.File, "OIL_RUNS", Synth().Tone(0.5f, 300, 640, 0.25f).Whoosh(1.6f, 700, 1300, 0.4f).Once());
    }

    writer::AnimFrame filling{ .Duration = Patterns * FillTime, .AutoStart = false, .PlaysOnce = true };
    filling.Scale = { { 0, hidden }, { FillTime / 2, { shallow, 0, 0 } }, { filling.Duration, whole } };
    for (int pattern = 1; pattern < Patterns; ++pattern)
        filling.Links.push_back({ FillTime * static_cast<float>(pattern), "", pause });
    const Spot pool = mission.Build(Painted(Oil).Ball({}, { 0.05f, 0.008f, 0.05f }), { Spout.x, 0.045f, Spout.z - 0.02f });
    const Spot jet  = mission.Build(Painted(Oil).Beam({}, { 0, -0.09f, -0.01f }, 0.005f), Spout);
    pool->Scale = jet->Scale = hidden.x;

    const std::string drips = PutDrops(mission), fills = pool.Animate(filling);
    const std::string runs = jet.Animate({ .Duration  = 0.4f,
                                           .Scale     = { { 0, hidden }, { 0.4f, whole } },
                                           .Messages  = { SoundKey(0.02f, "OIL_RUNS") },
                                           .AutoStart = false,
                                           .PlaysOnce = true });

    // Each turn has a joint of its own, so that none is lost when the next one comes soon.
    std::vector<Spot> works;
    Spot              joint = mission.Mark("SCREW", Wheel);
    for (int pattern = 1; pattern <= Patterns; ++pattern) {
        joint = joint.Mark("TURN", {});
        writer::AnimFrame turning{ .Duration  = TurnTime,
                                   .Position  = { { 0, {} }, { TurnTime, K_UpAxis * (-Sinks / Patterns) } },
                                   .Messages  = { SoundKey(0.02f, "PRESS_TURNS") },
                                   .Links     = { Then(squeezed, pattern < Patterns ? drips : runs), Then(squeezed + DripTime, fills) },
                                   .AutoStart = false,
                                   .PlaysOnce = true };
        for (const float share : { 0.0f, 0.5f, 1.0f })
            turning.Rotation.push_back({ share * TurnTime, Quat::SetAxisAngle(share * 2 * K_Pi / 3, K_UpAxis) });
        joint.Animate(turning);
        works.push_back(joint);
    }
    joint.Build(MakeWheel());
    works.insert(works.end(), { pool, jet });
    return works;
}

void PutLids(Spot mission)
{
    Shape lid;
    lid.Use("METAL").Tint(Iron * 0.6f, 1).Ball({}, { 0.028f, 0.028f, 0.02f }).Mesh.IsSolid = false;
    if (mission.GetLevel().IsFirst("PRESS_LID"))
        writer::AddMesh(mission.GetLevel().File, "PRESS_LID", lid.Mesh);

    const Spot board = mission.Mark("DEFINITION_BOUTONS", BoardPlace);
    for (int i = 0; i < Lids * Patterns; ++i)
        board.Put("PRESS_LID", GetLampPlace(i / Lids));
}

}  // namespace

Spot PutOilPress(Spot in, const Vec3f& place, float heading, const Terms& terms, int pairs)
{
    const int         text = pairs > 1 ? MiniGameText::LongPanel : MiniGameText::OilPress;
    const MissionKind kind{ .Type    = MissionType::ControlPanel,
                            .Defines = "CAM_FOCAL 75;PATTERNS " + std::to_string(Patterns) + ";LIGHTS_IN_ROW " + std::to_string(Lids)
                                     + ";PATIENCE " + std::to_string(PatienceForPair * pairs)
                                     + (pairs == 1 ? " " + std::to_string(Hurry) : ""),
                            .Text    = text,
                            .Heading = heading };
    const Spot        mission = PutMission(in, place, kind, terms);
    OfferMiniGameSounds(in.GetLevel());

    mission.Mark("CAMERA_POS", { 0, 0.42f, -0.15f });
    mission.Mark("CAMERA_TARGET", PressPlace + Vec3f{ -PressPlace.x, 0.27f, 0 });
    const Spot press = in.Build(MakePress(), place, heading);
    PutLinks(mission, "DEFINITION_ANIMNODE", PutWorks(mission));
    PutLids(mission);

    // They lean to the left, to the right or not at all. Those on the board show how the press wants those before him.
    const float       aside = pairs > 1 ? 0.11f : 0.185f;  // a lone pair has room: he hides none of its knobs
    std::vector<Spot> stands, levers, asked;
    for (int pair = 0; pair < pairs; ++pair) {
        const Vec3f stand = StandPlace + Vec3f{ PairGap * (static_cast<float>(pairs - 1) / 2 - static_cast<float>(pair)), 0, 0 };
        stands.push_back(mission.Mark("STAND", stand));
        for (const float left : { aside, -aside })
            levers.push_back(PutLever(in, place + mission->Rotation.RotateVec3(stand + Vec3f{ left, 0, 0.11f }), heading + QuarterTurn, 3));
    }
    const float gap = 2 * BoardHalf / static_cast<float>(levers.size());
    for (float lever = 0; lever < static_cast<float>(levers.size()); ++lever)
        asked.push_back(PutLever(press, BoardPlace + Vec3f{ BoardHalf - gap * (lever + 0.5f), BoardTop, 0.01f }, QuarterTurn, 3));
    if (pairs == 1) {  // in a long row they would run into one another
        constexpr Vec3f behind{ 0, 0, 0.02f };
        for (const Spot& lever : levers)
            in.Build(MakeDial(), lever->Position + mission->Rotation.RotateVec3(behind), heading);
        for (const Spot& lever : asked)
            press.Build(MakeDial(), lever->Position + behind);
    }
    PutLinks(mission, "DEFINITION_DUMMYPOS", stands);
    PutLinks(mission, "DEFINITION_SWITCH", levers);
    PutLinks(mission, "DEFINITION_ASKED", asked);
    return mission;
}
