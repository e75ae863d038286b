#include "Interface/Pages/PageDrawRadar.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/MissionRecord.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Volumes/ChangeLevelVolumeAgent_G.h"

namespace {

constexpr Vec2f Centre{ 0.9f * VirtualScreen.Width, 0.87f * VirtualScreen.Height };
constexpr float Radius = 0.07f * VirtualScreen.Width;
constexpr float Range  = 30;  // units of the world, at the rim

constexpr float DotSize = 9, GuideSize = 15, PlayerSize = 7;

bool IsOnRadar(const MissionRecord* mission)
{
    if (!mission || !mission->IsOpen())
        return false;
    const MissionTypeEntry& type = GetMissionTypeEntry(mission->Type);
    return type.ShownOnRadar && !(type.HiddenOnRadarIfWon && mission->IsWon());
}

/// Where the mission begins, or the exit to its level.
const Node_K* FindWayTo(const MissionRecord* mission)
{
    if (const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(mission))
        return volume->GetNode().Get();
    const int level = ScriptMgr().FindLevelIndexOfMission(mission);
    for (const ChangeLevelVolumeAgent_G* const exit : ChangeLevelVolumeAgent_G::GetAll())
        if (level >= 0 && exit->GetDestination() == level)
            return exit->GetNode().Get();
    return nullptr;
}

/// The ground around the player as the radar shows it.
struct RadarView {
    /// On a disc of radius 1. What is near gets more room than its share, or a small level would shrink to a dot.
    Vec2f Place(const Node_K& node) const
    {
        Vec3f       way      = node.GetWorldPosition() - Origin;
        const float distance = way.GetNormXZ();
        if (!way.SafeNormalizeXZ())
            return {};
        const Vec2f direction{ View.TransformVector(way).x, -way.DotProduct(Ahead) };
        return direction * std::sqrt(K_MinFloat(distance / Range, 1));
    }
    bool Reaches(const Node_K& node) const { return (node.GetWorldPosition() - Origin).GetNormXZ() <= Range; }

    Vec3f  Origin, Ahead;
    Mat4x4 View;
};

}  // namespace

bool PageDrawRadar::IsToBeDrawn() const
{
    const bool hasWayToGo = Owner->GetGuideRecord() && !IsMiniGamePlayed();
    return IsOnePlayerGame() && !IsReplayMode() && hasWayToGo && !Owner->Orders.Shown;  // the third order stands there
}

void PageDrawRadar::Draw(Viewport_K& viewport)
{
    constexpr float insideRim = 0.82f;

    const Camera_K* const camera = viewport.GetCamera();
    const Node_K* const   player = Owner->Owner ? Owner->Owner->GetNode().Get() : nullptr;
    if (!camera || !player)
        return;
    RadarView view{ player->GetWorldPosition(), camera->GetDirection(), camera->GetViewMatrix() };
    view.Ahead.SafeNormalizeXZ();

    const Canvas canvas  = Owner->GetCanvas();
    const Rect2D disc    = canvas.KeepShape(Rect2D::Around(Centre, 2 * Radius, 2 * Radius));
    const auto   drawDot = [&](const Vec2f& place, float size, const Color4f& color) {
        const Vec2f centre = Centre + Vec2f{ place.x * disc.Width, place.y * disc.Height } * (insideRim / 2);
        canvas.DrawPicture(Owner->GetPicture(HudPicture::Dot), canvas.KeepShape(Rect2D::Around(centre, size, size)), color);
    };

    canvas.DrawPicture(Owner->GetPicture(HudPicture::Radar), disc);
    for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll())
        if (const Node_K* const node = volume->GetNode().Get(); node && IsOnRadar(volume->GetRecord()) && view.Reaches(*node))
            drawDot(view.Place(*node), DotSize, Colors::Green);
    if (const Node_K* const guide = FindWayTo(Owner->GetGuideRecord()))
        drawDot(view.Place(*guide), GuideSize, Colors::Gold);
    drawDot({}, PlayerSize, Colors::White);
}
