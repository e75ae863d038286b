#include "Pieces/Rides.h"

#include "Cast/Critters/Wisp.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Writer/Rtc.h"

namespace {

constexpr float GoalWidth = 1.6f;
constexpr Vec3f WispHeight{ 0, 0.25f, 0 };
constexpr Vec3f WispColor{ 0.6f, 1, 0.8f }, Brass{ 1, 0.78f, 0.25f }, White{ 0.97f, 0.96f, 0.92f }, Orange{ 0.95f, 0.5f, 0.1f };

Places Moved(Places way, const Vec3f& by)
{
    for (Vec3f& point : way)
        point += by;
    return way;
}

Vec3f Direction(const Vec3f& from, const Vec3f& to)
{
    return (to - from).Normalize();
}

/// With a start point, and a goal between two flags. The way counts from the mission.
void PutEnds(Spot mission, const Places& way)
{
    PutStartPoint(mission, way[0], way[1]);
    const Spot  goal = PutGoal(mission, way.back() - K_UpAxis * (GoalWidth / 4), GoalWidth);
    const Vec3f side = K_UpAxis.Cross(Direction(way[way.size() - 2], way.back())) * (GoalWidth / 2);
    for (const Vec3f& post : { side, -side })
        PutFlag(goal, post + K_UpAxis * (GoalWidth / 4), GoalColor);
}

Spot PutWisp(Spot in, const Vec3f& place)
{
    Level&      level = in.GetLevel();
    const Spray sparks{ .Color = WispColor, .Count = 40, .Size = 0.06f, .Growth = 0.1f, .Speed = 0.08f, .Spread = K_Pi, .Lifetime = 0.9f };
    if (level.IsFirst("GUIDING_WISP")) {
        level.AddFigure("GUIDING_WISP", MakeWisp(), { .CastsShadow = false });
        OfferEffect(level, "FX_DORPIPE", { sparks.Steady(level) });
    }
    return in.Put("GUIDING_WISP", place);
}

void PutClock(Spot in, const Vec3f& place)
{
    if (Level& level = in.GetLevel(); level.IsFirst("IT_TIMER")) {
        Shape clock;
        clock.Use("PAINT").Tint(Brass, 1).Ball({}, { 0.06f, 0.06f, 0.014f }, 14).Ball({ 0, 0.068f, 0 }, { 0.012f, 0.012f, 0.012f }, 6);
        clock.Tint(White, 1).Ball({}, { 0.046f, 0.046f, 0.018f }, 14);
        clock.Tint({}, 1).Box({ -0.003f, 0, -0.019f }, { 0.003f, 0.035f, 0.019f }).Box({ 0, -0.003f, -0.019f }, { 0.025f, 0.003f, 0.019f });
        AddPickup(level, "IT_TIMER", clock, Brass,
                  Synth().Bell(0.15f, PitchOf(93)).At(0.15f).Bell(0.15f, PitchOf(88)).At(0.3f).Bell(0.6f, PitchOf(93)).Once());
    }
    in.Put("IT_TIMER", place + K_UpAxis * 0.12f);
}

// ---- The gander ------------------------------------------------------------------------------------------------------

constexpr float GanderSpeed = 0.75f;  // units a second, until the hero gets too far ahead
constexpr float HeadStart   = 1.3f;

Shape MakeGander()
{
    Shape gander;
    gander.Use("PAINT")
        .Tint(White, 1)
        .Ball({ 0, 0.3f, -0.42f }, { 0.17f, 0.16f, 0.26f }, 14)
        .Ball({ 0, 0.39f, -0.68f }, { 0.07f, 0.05f, 0.1f });
    for (int i = 0; i <= 8; ++i) {
        const float along = static_cast<float>(i) / 8;
        gander.Ball({ 0, 0.36f + 0.14f * std::sin(along * 2.4f), -0.3f + 0.24f * along }, Vec3f{ 1, 1, 1 } * (0.07f - 0.025f * along));
    }
    gander.Ball({ 0, 0.44f, -0.03f }, { 0.055f, 0.055f, 0.07f });
    gander.Tint(Orange, 1).Ball({ 0, 0.44f, 0.06f }, { 0.028f, 0.014f, 0.06f }).Ball({ 0, 0.405f, 0.045f }, { 0.024f, 0.009f, 0.05f });
    for (const float side : { -1.0f, 1.0f }) {
        gander.Tint(White * 0.88f, 1).Ball({ side * 0.3f, 0.4f, -0.44f }, { 0.22f, 0.025f, 0.13f });
        gander.Tint({}, 1).Ball({ side * 0.043f, 0.462f, 0.005f }, { 0.011f, 0.011f, 0.011f }, 6);
        gander.Tint(Orange, 1).Beam({ side * 0.07f, 0.2f, -0.42f }, { side * 0.08f, 0.01f, -0.4f }, 0.012f);
        gander.Ball({ side * 0.08f, 0.01f, -0.36f }, { 0.05f, 0.01f, 0.07f }, 6);
    }
    gander.Mesh.IsSolid = false;
    return gander;
}

void PutGander(Spot marker)
{
    constexpr float step = 0.2f, sway = 0.16f;

    marker.GetLevel().AddProp("CHASING_GANDER", MakeGander());
    const Quat left = Quat::SetAxisAngle(sway, K_ForwardAxis);
    marker.Put("CHASING_GANDER", {})
        .Animate({ .Duration = 2 * step, .Rotation = { { 0, left }, { step, left.Conjugate() }, { 2 * step, left } } });
}

Vec3f GetGanderStart(const Places& stage)
{
    return stage[0] - Direction(stage[0], stage[1]) * HeadStart;
}

/// The cut-scene that leads the marker, and the gander with it, through a stage. Answers its name.
std::string AddPursuit(Level& level, const Places& stage)
{
    constexpr float stride = 0.25f;

    writer::Rtc::Actor marker{ .Name = "KILL", .MapName = "KILL" };
    Vec3f              at   = GetGanderStart(stage);
    float              time = 0;
    for (const Vec3f& corner : stage) {
        for (; Vec3f::Distance(at, corner) > stride; time += stride / GanderSpeed) {
            marker.Position.push_back({ time, at });
            marker.Rotation.push_back({ time, Quat::SetAxisAngle(HeadingOf(corner - at), K_UpAxis) });
            at += Direction(at, corner) * stride;
        }
    }

    const std::string name = level.MakeName("GANDER");
    writer::AddRtc(level.AddFile("RTC/" + name + ".DPC").File, "DB:>RTC>" + name + "_RTC.TRTC", { .Duration = time, .Cast = { marker } })
        .SetObjectName(name);
    level.Declare("AddRTC % " + name + " INGAMEACTIVPLAYER NONE");
    return name;
}

/// The camera flies ahead of the hero, and so beyond the goal.
void PutCameraPath(Spot mission, Places way)
{
    constexpr float beyond = 2;

    way.push_back(way.back() + Direction(way[way.size() - 2], way.back()) * beyond);
    mission.PutSpline(Moved(way, K_UpAxis * 0.5f)).Named("CAMERA");
}

}  // namespace

Spot PutGlide(Spot in, const Vec3f& place, const Places& way, const Terms& terms)
{
    constexpr float time = 20, clockAt = 0.4f;

    const Spot mission = PutMission(
        in, place, { MissionType::Glissade, "DONTASKFORSAVE;STARTEVENIFWON", MissionText::Glide, { "ICON_FLAG" }, { time } }, terms);
    const Places own = Moved(way, -place);
    PutEnds(mission, own);
    mission.PutSpline(Moved(own, WispHeight)).Named("S_DORPIPE");
    PutWisp(mission, own[0] + WispHeight).Named("F_DORPIPE");
    PutClock(mission, Vec3f::Lerp(own[0], own[1], clockAt));
    return mission;
}

Spot PutRaftRide(Spot in, const Vec3f& place, const Places& way, const Terms& terms)
{
    constexpr float time = 30, leftBehindAt = 5;

    const MissionKind kind{ MissionType::Raft, "DONTASKFORSAVE", MissionText::Raft, { "ICON_FLAG" }, { time, 0, 0, 0, leftBehindAt } };
    const Spot        mission = PutMission(in, place, kind, terms);
    const Places      own     = Moved(way, -place);
    PutEnds(mission, own);
    PutWisp(mission.PutSpline(Moved(own, WispHeight)), own[0] + WispHeight);
    return mission;
}

Spot PutDream(Spot in, const Places& way, const Terms& terms)
{
    const MissionKind kind{
        MissionType::Dream, "DONTASKFORSAVE;AUTOSTART;STARTEVENIFWON;FORCEONNEARESTRAFT", MissionText::Dream, { "ICON_FLAG" }
    };
    const Spot mission = PutMission(in, {}, kind, terms);
    PutEnds(mission, way);
    mission.PutSpline(way);
    return mission;
}

Spot PutChase(Spot in, const Vec3f& place, const std::vector<Places>& stages, const Terms& terms)
{
    const Spot mission = PutMission(in, place, { MissionType::Chase, "DONTASKFORSAVE", MissionText::Chase, { "ICON_FLAG" } }, terms);
    const Spot scenes  = mission.Mark("DEF_CheckPoint", {});

    Places way;
    for (const Places& stage : stages) {
        const Places      own   = Moved(stage, -place);
        const std::string scene = "RTC " + AddPursuit(in.GetLevel(), own);
        scenes.Mark("STAGE", {}).Define(scene);
        if (way.empty()) {
            mission.Define(scene);
            PutGander(mission.Mark("KILL", GetGanderStart(own), HeadingOf(own[1] - own[0])));
            way = own;
            continue;
        }
        const float heading = HeadingOf(own[1] - own[0]);
        mission.PutVolume("EndMissionVolumeAgent_G", own[0], { 2 * GoalWidth, GoalWidth, 0.4f }, heading).Named("INTER").Define(scene);
        PutCheckpoint(in, stage[0], heading);
        way.insert(way.end(), own.begin() + 1, own.end());
    }
    PutEnds(mission, way);
    PutCameraPath(mission, way);
    return mission;
}
