#include "Interface/Pages/PageDrawRadar.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_Chase.h"
#include "Missions/Mission_Switch.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/MissionRecord.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/MissionType.h"

namespace {

constexpr Vec2f Centre{ 0.9f * VirtualScreen.Width, 0.87f * VirtualScreen.Height };
constexpr float Radius = 0.07f * VirtualScreen.Width;
constexpr float Range = 16, ChaseRange = 3;  // units of the world, at the rim
constexpr float There = 0.3f;

constexpr float DotSize = 7, GoalSize = 16, FloorGoalSize = 21, PlayerSize = 7, FoeSize = 13;
constexpr float Leap              = 0.28f;  // for what is so much higher he has to jump; it may hover a little above its ground
constexpr float LeastGoalDistance = 0.36f;  // of the radius: what is near still shows on which side of him it lies ...
constexpr float LeastFoeDistance  = 0.5f;   // ... and who is after him from which he comes

/// Of those that turn where a mission begins. Null while none is to be seen there, and for types that the radar leaves out.
const Node_K* FindMarker(const MissionVolumeAgent_G& volume)
{
    const Node_K* const marker = GetMissionTypeEntry(volume.GetType()).ShownOnRadar ? volume.GetSons().Marker.Get() : nullptr;
    return marker && !marker->Flags.Has(NodeFlag::OutOfWorld) ? marker : nullptr;
}

/// The story is over, and no game runs: whoever wants what is left to find asks his nose.
bool IsAllDone()
{
    const MissionManager_G& missions = MissionManager_G::Get();
    for (int i = 0; i < missions.GetMissionCount(); ++i)
        if (missions.GetMission(i).CanBeLeft())
            return false;
    const BriefingInfo* const next = BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings);
    return next && !next->IfNotWon;
}

bool IsGliding(const Creatures_G& creature)
{
    const CreaturesMove_G* const mover = creature.GetCreatureMover();
    return mover && mover->IsGliding();
}

/// The ground around the player as the radar shows it.
struct RadarView {
    /// On a disc of radius 1. What is near gets more room than its share, or a small level would shrink to a dot.
    Vec2f Place(const Vec3f& place, float range = Range) const
    {
        Vec3f       way      = place - Origin;
        const float distance = way.GetNormXZ();
        if (!way.SafeNormalizeXZ())
            return {};
        const Vec2f direction{ View.TransformVector(way).x, -way.DotProduct(Ahead) };
        return direction * std::sqrt(K_MinFloat(distance / range, 1));
    }
    /// Never under the player's own dot, but always the nearer to it, the nearer it is.
    Vec2f PlaceBeside(const Vec3f& place, float least) const { return PlaceOnWay(place, place, least); }
    /// The same for what lies at the end of a way that begins there.
    Vec2f PlaceOnWay(const Vec3f& next, const Vec3f& end, float least) const
    {
        const Vec2f first = Place(next), last = Place(end);
        const float away = std::hypot(first.x, first.y);
        return away > 0 ? first * (std::lerp(least, 1.0f, std::hypot(last.x, last.y)) / away) : first;
    }
    bool Reaches(const Vec3f& place) const { return (place - Origin).GetNormXZ() <= Range; }
    bool IsAt(const Vec3f& place) const { return (place - Origin).GetNormXZ() < There; }

    Vec3f  Origin, Ahead;
    Mat4x4 View;
};

}  // namespace

bool PageDrawRadar::IsToBeDrawn() const
{
    const bool hasRoom  = !FindMiniGame() && !Owner->Orders.Shown;  // the third order stands there
    const bool hasMarks = std::ranges::any_of(MissionVolumeAgent_G::GetAll(), [](const auto* volume) { return FindMarker(*volume); });
    return IsOnePlayerGame() && !IsReplayMode() && hasRoom && (hasMarks || (!IsAllDone() && Smell_G::FindTarget()));
}

Rect2D PageDrawRadar::GetDisc(const Canvas& canvas)
{
    return canvas.KeepShape(Rect2D::Around(Centre, 2 * Radius, 2 * Radius));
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
    const Rect2D disc    = GetDisc(canvas);
    const auto   drawDot = [&](const Vec2f& place, float size, const Color4f& color, HudPicture picture = HudPicture::Dot) {
        const Vec2f centre = Centre + Vec2f{ place.x * disc.Width, place.y * disc.Height } * (insideRim / 2);
        canvas.DrawPicture(Owner->GetPicture(picture), canvas.KeepShape(Rect2D::Around(centre, size, size)), color);
    };

    const std::optional<Vec3f> goal = IsAllDone() ? std::nullopt : ScriptMgr().Smells->FindNextBend();
    const std::optional<Vec3f> end  = Smell_G::FindTarget();

    canvas.DrawPicture(Owner->GetPicture(HudPicture::Radar), disc);
    for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll()) {
        const Node_K* const marker = FindMarker(*volume);
        if (!marker || !view.Reaches(marker->GetWorldPosition()))
            continue;
        const bool isGoal = goal && end && (marker->GetWorldPosition() - *end).GetNormXZ() < There;
        if (!isGoal)  // the large dot leads there, round walls and up ramps: this one would lead against them
            drawDot(view.Place(marker->GetWorldPosition()), DotSize, Colors::Gold);
    }
    if (goal) {
        const float rise = ScriptMgr().Smells->GetRise();
        // A bend that he has reached still leads on.
        const Vec2f place = end && view.IsAt(*end) ? Vec2f{} : view.PlaceOnWay(*goal, *(end ? end : goal), LeastGoalDistance);
        if (std::abs(rise) < Leap)
            drawDot(place, GoalSize, Colors::Gold);
        else if (rise < 0 || !IsGliding(*Owner->Owner.Get()))  // he can't turn back on a slide
            drawDot(place, FloorGoalSize, Colors::Gold, rise > 0 ? HudPicture::DotAbove : HudPicture::DotBelow);
    }
    drawDot({}, PlayerSize, Colors::White);  // within the goal when he is there
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        if (!creature->IsEnemy() || !static_cast<const Enemies_G*>(creature)->IsAttacking())
            continue;
        const Vec3f place = creature->GetNode()->GetWorldPosition();
        drawDot(view.PlaceBeside(place, LeastFoeDistance), FoeSize, Colors::Red);
        if (ComesUnseen(*creature, view.Origin, *camera))
            DrawArrowTo(place, viewport, Colors::Red);
    }
    const Mission_Chase* const chase = MissionManager_G::Get().FindRunning<Mission_Chase>();
    if (const Node_K* const pursuer = chase ? chase->GetPursuer() : nullptr)
        drawDot(view.Place(pursuer->GetWorldPosition(), ChaseRange), FoeSize, Colors::Red);
    const auto* const errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    if (const Node_K* const foe = errand ? errand->FindFoe() : nullptr)
        drawDot(view.PlaceBeside(foe->GetWorldPosition(), LeastFoeDistance), FoeSize, Colors::Red);
}
