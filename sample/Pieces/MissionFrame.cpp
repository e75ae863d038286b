#include "Pieces/MissionFrame.h"

#include "Craft/Pictures.h"
#include "Pieces/Guidance.h"
#include "Writer/Material.h"

#include <cassert>
#include <ranges>

namespace {

constexpr float VolumeHeight = 0.5f;

/// An exclamation mark. The game gives it its colour.
Shape MakeMarker()
{
    Shape marker;
    marker.Use("MARKER").At({ 0, 0.34f, 0 }).Cylinder(0.014f, 0.042f, 0.15f, 12).Ball({ 0, 0.15f, 0 }, { 0.042f, 0.03f, 0.042f }, 12);
    marker.At({}).Ball({ 0, 0.295f, 0 }, { 0.026f, 0.026f, 0.026f }, 12);
    marker.Mesh.IsSolid = false;
    return marker;
}

Shape MakeRing(float radius)
{
    constexpr float apart = 0.077f;

    const int pebbles = static_cast<int>(2 * K_Pi * radius / apart);
    Shape     ring;
    ring.Use("PAINT").Tint({ 0.95f, 0.93f, 0.85f }, 1);
    for (int i = 0; i < pebbles; ++i)
        ring.At({}, 2 * K_Pi * static_cast<float>(i) / static_cast<float>(pebbles))
            .Ball({ 0, 0.002f, radius }, { 0.02f, 0.008f, 0.012f }, 8);
    ring.Mesh.IsSolid = false;
    return ring;
}

bool HasAnyKey(Spot mission, std::initializer_list<const char*> wanted)
{
    const std::string keys = mission->UserDefine + ";";
    return std::ranges::any_of(wanted, [&](const char* key) { return keys.find(std::string(key) + ";") != std::string::npos; });
}

void PutMarker(Spot in, const Vec3f& place, Spot mission, const MissionKind& kind)
{
    if (Level& level = in.GetLevel(); level.IsFirst("IT_MARKER")) {
        // A reflection isn't coloured by the game: it gives a pale rim, which shows before a dark wall too.
        writer::AddBitmap(level.File, "MARKER_SHEEN", PaintPicture(8, [](float, float) { return Vec3f{ 1, 0.95f, 0.8f }; }));
        writer::AddMaterial(
            level.File, "MARKER",
            { .Color = { 1, 1, 1 }, .SecondColor = { 0.7f, 0.7f, 0.7f }, .Diffuse = "MARKER_SHEEN", .EnvMap = "MARKER_SHEEN" });
        writer::AddMesh(level.File, "IT_MARKER", MakeMarker().Mesh);
    }
    ShowWhileOffered(in.Build(MakeRing(kind.RingRadius), place).Named("MISSION_RING"), mission);
    mission.Put("IT_MARKER", -kind.Offset);
}

void Declare(Level& level, const std::string& name, const Terms& terms)
{
    level.Declare("AddMISSION % " + name + " ALL " + std::to_string(terms.Price) + " " + std::to_string(terms.Title));
    if (terms.IsPart)
        return;
    const std::string after       = terms.Task && terms.Task->After ? terms.Task->After->GetLine() : terms.After;
    const bool        inThisLevel = after.find(' ') == std::string::npos;
    level.Declare("UnlockNeed MISSION % " + name + (after.empty() ? " ALWAYS" : (inThisLevel ? " MISSION % " : " MISSION ") + after));
}

}  // namespace

std::vector<writer::CollisionVolume::Box> MakeRoundBoxes(float reach, const Vec3f& place)
{
    constexpr float girth = 0.12f;

    std::vector<writer::CollisionVolume::Box> boxes;
    for (const auto& [x, z] : { Vec2f{ 0.92f, 0.38f }, { 0.71f, 0.71f }, { 0.38f, 0.92f } })
        boxes.push_back({ place + K_UpAxis * (VolumeHeight / 2), { x * (reach - girth), VolumeHeight / 2, z * (reach - girth) } });
    return boxes;
}

Spot PutMission(Spot in, const Vec3f& place, const MissionKind& kind, const Terms& terms)
{
    assert(!terms.Task || terms.Task->Type == kind.Type);
    const float             half = kind.RingRadius + 0.03f;  // who stands on its pebbles stands in it
    writer::CollisionVolume volume{ .Boxes         = { { K_UpAxis * (VolumeHeight / 2) - kind.Offset, { half, VolumeHeight / 2, half } } },
                                    .Parameters    = kind.Parameters,
                                    .MaterialAnims = kind.Icons,
                                    .Id            = "MissionVolumeAgent_G" };
    volume.Parameters[0] = terms.Time.value_or(kind.Parameters[0]);
    const bool asks      = (kind.Defines + terms.Defines).find("ASKBEFORELAUNCH") != std::string::npos;
    if (asks)  // nobody who stands outside
        volume.Boxes = MakeRoundBoxes(half, -kind.Offset);
    for (const writer::CollisionVolume::Box& box : terms.AlsoAt)
        volume.Boxes.push_back({ box.Centre - kind.Offset, box.HalfSize });

    const std::string name    = "MISSION_" + std::string(GetMissionTypeEntry(kind.Type).Name) + std::to_string(terms.GetNumber());
    const Vec3f       node    = place + Quat::SetAxisAngle(kind.Heading, K_UpAxis).RotateVec3(kind.Offset);
    const Spot        mission = in.PutVolume(volume, node, kind.Heading).Named(name).Define(kind.Defines).Define(terms.Defines);
    Declare(in.GetLevel(), name, terms);
    if (terms.IsPart)
        mission.Define("DONTASKFORSAVE");

    if (const int text = terms.Text != 0 ? terms.Text : kind.Text; text > 0) {
        mission.Define("TTAFTERSTART " + std::to_string(text)).Define("OBJTT " + std::to_string(text));
        if (!kind.Icons.empty())
            mission.Define("OBJTEXTURE " + kind.Icons[0]);
    }
    if (!HasAnyKey(mission, { "AUTOSTART", "AUTOSTARTIFNOTWON", "AUTOSTARTFORREPLAY" })) {
        // Its words stop the game, and a question stops who only runs across, unless his way ends there.
        if (!HasAnyKey(mission, { Rule::OnceHeLands }))
            mission.Define(asks ? "INACTIVEWHILERUNNING" : Rule::OnceHeLands);
        PutMarker(in, place, mission, kind);
    }
    return mission;
}

Spot PutMissionWithRules(Spot in, const Vec3f& place, const MissionKind& kind, Terms terms, const std::string& picture)
{
    const int text     = terms.Text != 0 ? terms.Text : kind.Text;
    terms.Text         = -1;
    const Spot mission = PutMission(in, place, kind, terms).Define("OBJTEXTURE " + picture);
    if (text > 0)
        mission.Define("ADDTUTORIAL " + std::to_string(text) + " " + picture).Define("OBJTT " + std::to_string(text));
    return mission;
}

Spot ShowWhileOffered(Spot thing, Spot mission)
{
    constexpr std::string_view onlyWithin = "ONLYSTART ", hiddenWhile = "HIDE_";

    const std::string& name    = mission->OwnName;
    std::string        isShown = "M_OPEN " + name, isHidden = "HIDE_M_NOTOPEN " + name;
    for (const auto& part : std::views::split(mission->UserDefine, ';')) {
        const std::string key(part.begin(), part.end());
        if (key.starts_with(onlyWithin))
            isShown = "M_RUNNING " + key.substr(onlyWithin.size());
        else if (key.starts_with(hiddenWhile))
            isHidden += ";" + key;
    }
    ShowWhile(thing, isShown).Define("HIDEBYRTC;" + isHidden);
    if (!HasAnyKey(mission, { "STARTEVENIFWON" }))
        HideWhile(thing, "M_WON " + name);
    if (HasAnyKey(mission, { "ONLYINSTORYMODE" }))
        HideWhile(thing, "LAUNCHED_FROM_MENU");
    return HideWhile(thing, "M_RUNNING " + name);  // the last rule that holds counts
}

Spot PutStartPoint(Spot mission, const Vec3f& place, const Vec3f& towards)
{
    return mission.Mark("START", place, HeadingOf(towards - place));
}

Spot PutGoal(Spot mission, const Vec3f& place, float width)
{
    return mission.PutVolume("EndMissionVolumeAgent_G", place, { width, std::max(width, VolumeHeight), width }).Named("GOAL");
}

Spot PutGoalAtFlag(Spot mission, const Vec3f& place, float reach, const Terms& terms)
{
    writer::CollisionVolume goal{ .Boxes = MakeRoundBoxes(reach), .Id = "EndMissionVolumeAgent_G" };
    goal.Boxes.insert(goal.Boxes.end(), terms.Beyond.begin(), terms.Beyond.end());
    return mission.PutVolume(goal, place).Named("GOAL");
}

Spot PutLinks(Spot mission, const std::string& name, const std::vector<Spot>& nodes)
{
    constexpr float speck = 0.001f;

    writer::CollisionVolume volume{ .Boxes = { { {}, { speck, speck, speck } } } };
    for (size_t i = 0; i < nodes.size(); ++i)
        volume.Links.at(i) = nodes[i]->Name;
    return mission.PutVolume(volume, {}).Named(name);
}

Shape MakeFlag(const Vec3f& color, float below)
{
    constexpr float height = 0.5f, length = 0.2f, drop = 0.12f;

    const auto cloth = [](float u, float v) {
        return Vec3f{ length * u, height - drop * v * (1 - 0.25f * u), 0.025f * u * std::sin(7 * u) };
    };
    Shape flag;
    flag.Use("TIMBER", 0.3f).At({ 0, -below, 0 }).Cylinder(0.009f, 0.006f, below + height + 0.02f, 6).At({});
    flag.Use("PAINT").Tint(color, 1).Ball({ 0, height + 0.025f, 0 }, { 0.014f, 0.014f, 0.014f }, 6);
    const size_t pole = flag.Mesh.Vertices.size();
    flag.At({}, K_Pi / 5).Sheet(12, 4, { 1, 1 }, cloth).Sheet(12, 4, { 1, 1 }, [&](float u, float v) { return cloth(u, 1 - v); });
    // Its folds lie in the shade, and a hem runs along its end.
    for (writer::MeshVertex& vertex : std::span(flag.Mesh.Vertices).subspan(pole)) {
        const float along = vertex.Position.GetNormXZ() / length, light = along > 0.93f ? 0.6f : 0.86f + 0.14f * std::cos(14 * along);
        vertex.Color = { light * color.x, light * color.y, light * color.z, 1 };
    }
    flag.Mesh.IsSolid = false;
    return flag;
}

Spot PutFlag(Spot in, const Vec3f& place, const Vec3f& color, float below)
{
    return in.Build(MakeFlag(color, below), place).Named("GOAL_FLAG");
}
