#include "Pieces/KitchenMissions.h"

namespace {

Shape MakeBell()
{
    constexpr float top = 0.36f, arm = 0.12f;

    Shape bell;
    bell.Use("PLANKS", 0.3f).Beam({ arm, 0, 0 }, { arm, top + 0.02f, 0 }, 0.012f).Beam({ arm, top, 0 }, { -0.02f, top, 0 }, 0.008f);
    bell.Use("METAL")
        .Tint({ 1, 0.75f, 0.25f }, 0.8f)
        .At({ 0, top - 0.1f, 0 })
        .Cylinder(0.052f, 0.036f, 0.02f)
        .Cylinder(0.04f, 0.028f, 0.065f);
    bell.Ball({ 0, 0.065f, 0 }, { 0.028f, 0.026f, 0.028f }).Ball({ 0, -0.006f, 0 }, { 0.01f, 0.01f, 0.01f }, 6);
    bell.Use("PAINT").Tint({ 0.8f, 0.15f, 0.1f }, 1).Beam({}, { 0, -0.14f, 0 }, 0.003f);
    bell.Mesh.IsSolid = false;
    return bell;
}

}  // namespace

Spot PutKitchenLessons(Spot in, const Vec3f& place, const Vec3f& bell, const std::vector<Spot>& steps, const Terms& terms)
{
    const Spot mission = PutMission(in, place, { MissionType::PreMorventiMaking, "", MissionText::Lessons, { "ICON_SOUP" } }, terms);
    PutLinks(mission, "DEF_MORVENTIMAKING", steps);
    PutGoal(mission, bell - place).Named("BELL").Build(MakeBell());
    return mission;
}

Spot PutKitchenRush(Spot in, const Vec3f& place, const std::vector<std::string>& icons, const Terms& terms)
{
    MissionKind kind{ MissionType::CookingMorventi, "DONTASKFORSAVE", MissionText::Rush, { "ICON_CLOCK", "ICON_PLATE" } };
    kind.Icons.insert(kind.Icons.end(), icons.begin(), icons.end());
    return PutMission(in, place, kind, terms);
}

Spot PutKitchenTrial(Spot in, const Vec3f& place, const std::vector<Spot>& dishes, const Terms& terms)
{
    constexpr float time = 200;

    MissionKind kind{ MissionType::MorventiMaking, "DONTASKFORSAVE", MissionText::Trial, {}, { time } };
    for (const std::string dish : { "ICON_SOUP", "ICON_POTATOES", "ICON_CAKE", "ICON_PLATE" })
        kind.Icons.insert(kind.Icons.end(), { dish, dish + "_DONE" });
    const Spot mission = PutMission(in, place, kind, terms);
    PutLinks(mission, "DEFINITION_COOKING", dishes);
    return mission;
}
