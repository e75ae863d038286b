#include "Guidance/Smell_G.h"

#include "Creatures/GangAgent_G.h"
#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_CollectTrigger.h"
#include "Missions/Mission_Glissade.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_Condition.h"
#include "Objects/SceneSearch.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Volumes/ChangeLevelVolumeAgent_G.h"

#include <functional>

namespace {

constexpr float FullIntensity = 1.25f;
constexpr float ShortestSniff = 2.5f;  ///< seconds: so long a tap, too, shows where the trail leads
constexpr float NoseRiseTime  = 0.5f;
constexpr float TrailHeight   = 0.2f;  ///< of its beginning, above the player's feet
constexpr float Stride        = 0.3f;  ///< so far he goes before his way is searched anew

float GetStrength(float intensity)
{
    return intensity * intensity / (FullIntensity * FullIntensity);
}

/// A game that he has begun comes before the story, and what lies about comes last.
bool FindMissionTarget(Vec3f& position)
{
    const auto isGame  = [](const MissionTemplate_G& mission) { return mission.CanBeLeft(); };
    const auto isStory = [](const MissionTemplate_G& mission) { return !mission.IsCollectMission(); };
    const auto isHunt  = std::not_fn(isStory);
    const auto leads   = [&](const auto& isMeant) {
        const MissionManager_G& missions = MissionManager_G::Get();
        for (int i = 0; i < missions.GetMissionCount(); ++i) {
            const MissionTemplate_G& mission = missions.GetMission(i);
            if (isMeant(mission) && mission.WantsSmellTrail() && mission.GetSmellTarget(position))
                return true;
        }
        return false;
    };
    return leads(isGame) || leads(isStory) || leads(isHunt);
}

const Node_K* FindGang()
{
    for (const GangAgent_G* const gang : GangAgent_G::GetAll()) {
        if (const Node_K* const node = gang->GetNode().Get(); node && !node->Flags.Has(NodeFlag::OutOfWorld))
            return node;
    }
    return nullptr;
}

/// To the open level that comes last in the story.
const Node_K* FindExit()
{
    const ChangeLevelVolumeAgent_G* best = nullptr;
    for (const ChangeLevelVolumeAgent_G* const exit : ChangeLevelVolumeAgent_G::GetAll()) {
        LevelData_G* const level = ScriptMgr().GetLevel(exit->GetDestination());
        if (exit->IsSmellTarget() && level && level->GetAdvancement().Opened && (!best || exit->GetDestination() > best->GetDestination()))
            best = exit;
    }
    return best ? best->GetNode().Get() : nullptr;
}

/// It winds: its end may lie beside him, or behind. Where it forks and he has taken the other way, both meet again before him.
std::optional<Vec3f> FindWayDownSlide(const CreaturesMove_G& mover)
{
    constexpr float ahead = 2, stride = 0.5f, before = 0.6f;  // the last: the cosine of what is still ahead

    const auto* const                 mission = MissionManager_G::Get().FindRunning<Mission_Glissade>();
    const MissionVolumeAgent_G* const volume  = mission ? mission->GetVolume() : nullptr;
    if (!volume || !volume->GetSons().Path.IsUsable())
        return {};
    const MissionPath& path     = volume->GetSons().Path;
    const Vec3f        from     = mover.GetPosition(), slides{ mover.Velocity.x, 0, mover.Velocity.z };
    const auto         isBefore = [&](const Vec3f& point) {
        const Vec3f way = point - from;
        return way.DotProduct(slides) >= before * way.GetNormXZ() * slides.GetNorm();
    };
    const float next  = K_MinFloat(path.FindNearest(from) + ahead / path.GetLength(), 1);
    float       share = next;
    while (share < 1 && !isBefore(path.GetPointAt(share)))
        share += stride / path.GetLength();
    return path.GetPointAt(share < 1 ? share : next);  // in a sharp bend nothing is before him
}

/// A player whose way is searched. What he carries is solid, and would be in his way wherever he goes: it isn't, meanwhile.
class Wayfarer {
public:
    explicit Wayfarer(const Player_G* player) : Body(player ? player->GetNode().Get() : nullptr)
    {
        const CreaturesMove_G* const mover = player ? player->GetCreatureMover() : nullptr;
        const IT_Carrying* const     load  = mover ? mover->GetLoad() : nullptr;
        HasFullHands                       = load;
        StandsSomewhere = !mover || mover->IsLanded() || mover->IsOnBall() || mover->IsOnBeam() || mover->IsOnJumpPoint();
        if (Node_K* const node = load ? load->GetNode().Get() : nullptr; node && node->Flags.Has(NodeFlag::InQueries)) {
            Load = node;
            Load->Flags.Clear(NodeFlag::InQueries);
        }
    }
    ~Wayfarer()
    {
        if (Load)
            Load->Flags.Set(NodeFlag::InQueries);
    }
    Wayfarer(const Wayfarer&)            = delete;
    Wayfarer& operator=(const Wayfarer&) = delete;

    World_K* GetWorld() const { return Body ? Body->GetWorld() : nullptr; }
    Vec3f    GetNose() const { return Body->GetWorldPosition() + K_UpAxis * TrailHeight; }
    bool     IsOnFoot() const { return StandsSomewhere; }  ///< else he goes on as he began
    bool     CanJump() const { return !HasFullHands; }

private:
    const Node_K* Body            = nullptr;
    Node_K*       Load            = nullptr;
    bool          HasFullHands    = false;
    bool          StandsSomewhere = true;
};

/// In a match nobody is led to what he has dropped, as long as it is barred to him; but the others are, from farther off. What lies in a
/// loft is for who has gone up there by himself, and he comes down only when nothing is left there.
float WeighInMatch(const Player_G& player, const Node_K& scent, float way)
{
    constexpr float outOfReach = 100, atHand = 0.4f;  // the second: a share of the way
    constexpr float loft = 1;

    const IT_COLLECT_G* const find = IT_COLLECT_G::FindByNode(scent.Father);
    const Vec3f               to = scent.GetWorldPosition(), from = player.GetNode()->GetWorldPosition();
    if ((find && find->IsBarredTo(player)) || std::abs(to.y - from.y) > loft)
        return way + outOfReach;
    const bool isForGrabs =
        find && std::ranges::any_of(Friends_G::GetPlayers(), [&](const Player_G* rival) { return find->IsBarredTo(*rival); });
    return isForGrabs ? atHand * Vec3f::Distance(from, to) : way;
}

}  // namespace

// ---- With the game -----------------------------------------------------------------------------------------------------

void Smell_G::Reset()
{
    for (Nose& nose : Noses) {
        nose.Time = nose.Intensity = nose.Tint = nose.Held = 0;
        nose.Position                                      = {};
        nose.Sniffing = nose.Rising = nose.TrailBuilt = false;
    }
    TintViews();
}

void Smell_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        if (node->Object && node->Object->Type == GeometryType::Spline
            && std::ranges::any_of(GetNodeDefines(node), [](const DefineLine& line) { return line.Is("SMELL"); }))
            SmellNodes.push_back(node);
    }
}

void Smell_G::OnNodesRemoved(Node_K& root)
{
    std::erase_if(SmellNodes, [&](HandleTo<Node_K> node) { return !node || IsInTree(node.Get(), root); });
}

void Smell_G::Clear()
{
    SmellNodes = {};
    for (Nose& nose : Noses) {
        nose.Trail.Clear();  // the next level may have no graph to replace it by
        nose.Guide = {};
    }
}

// ---- Sniffing ----------------------------------------------------------------------------------------------------------

void Smell_G::Start(int player)
{
    Nose& nose    = Noses[static_cast<size_t>(player)];
    nose.Sniffing = nose.Rising = true;
    nose.TrailBuilt = nose.Stopped = false;
}

void Smell_G::Point(int player)
{
    Start(player);
    Nose& nose    = Noses[static_cast<size_t>(player)];
    nose.Sniffing = false;
    nose.Stopped  = true;
}

void Smell_G::Stop(int player)
{
    Noses[static_cast<size_t>(player)].Sniffing = false;
}

void Smell_G::Cancel()
{
    for (Nose& nose : Noses) {
        nose.Intensity = nose.Tint = nose.Held = 0;
        nose.Rising                            = false;
    }
    TintViews();
}

void Smell_G::ChooseAnew()
{
    for (Nose& nose : Noses)
        nose.Scent = {};
}

void Smell_G::Update(float dt)
{
    for (int i = 0; i < std::ssize(Noses); ++i) {
        Nose&                        nose   = Noses[static_cast<size_t>(i)];
        Player_G* const              player = ScriptMgr().GetPlayer(i);
        const CreaturesMove_G* const mover  = player ? player->GetCreatureMover() : nullptr;
        nose.Sniffing &= mover
                      && (mover->GetState() == State::SmelloSearch || mover->IsOnJumpPoint() || mover->IsOnBeam() || mover->IsOnBall()
                          || mover->IsOnBumper());
        if (!nose.Sniffing && player)
            nose.PointOn(*player, mover && nose.TurnsView(*player));
        nose.Update(dt);
    }
    TintViews();
}

void Smell_G::Nose::Update(float dt)
{
    Rising &= Intensity < FullIntensity || Time < ShortestSniff;
    Intensity += Rising || Sniffing ? dt : -dt;
    if (Intensity <= 0)
        Time = 0;
    Time += dt;
    Intensity = K_Clamp(Intensity, 0, FullIntensity);
    Tint      = Stopped ? 0 : GetStrength(Intensity);
    Held      = K_Clamp(Held + (Sniffing ? dt : -dt), 0, FullIntensity);
}

/// However short he sniffs, his view turns all the way; or until he goes another than the trail's, or arrives.
bool Smell_G::Nose::TurnsView(const Player_G& player) const
{
    constexpr float there = 0.99f, ahead = 0.85f;  // cosines
    constexpr float still = 0.05f, near = 0.5f;    // units, the first in a second

    const std::optional<Vec3f>& way    = player.GetSmellDirection();
    const Camera_K* const       camera = way ? gData.MainRdr->GetViewport(std::max(player.GetViewportIndex(), 0)).GetCamera() : nullptr;
    if (!camera || !(Rising || Intensity > 0))
        return false;
    const Vec3f  view     = FlatDirection(camera->GetDirection());
    const Vec3f& velocity = player.GetCreatureMover()->GetVelocity();
    const bool   arrives  = Vec3f::Distance(Trail.GetPoint(1), player.GetNode()->GetWorldPosition()) < near;
    const Vec3f  trail = FlatDirection(*way), gone = FlatDirection(velocity);
    const bool   follows = !arrives && gone.DotProduct(trail) > ahead;
    return (velocity.GetNormXZ() < still || follows) && trail.DotProduct(view) < there;
}

/// A view shows what those smell who look through it.
void Smell_G::TintViews() const
{
    for (int view = 0; view < gData.MainRdr->GetSplitCount(); ++view) {
        Camera_K* const camera = gData.MainRdr->GetViewport(view).GetCamera();
        if (!camera)
            continue;
        camera->Sonar = 0;
        for (int i = 0; i < std::ssize(Noses); ++i)
            if (const Player_G* const player = ScriptMgr().GetPlayer(i); player && player->GetViewportIndex() == view)
                camera->Sonar = std::max(camera->Sonar, GetStrength(Noses[static_cast<size_t>(i)].Held));
    }
}

// ---- The trail ---------------------------------------------------------------------------------------------------------

void Smell_G::DrawScene(DrawContext_K& context)
{
    if (IsAnyRtcActorsHandedOver())
        return;  // nobody smells it there
    for (int i = 0; i < std::ssize(Noses); ++i) {
        Nose&           nose   = Noses[static_cast<size_t>(i)];
        Player_G* const player = ScriptMgr().GetPlayer(i);
        if (nose.Intensity <= 0)
            nose.Position = {};
        if (nose.Intensity <= 0 || !player || !player->GetNode() || player->GetViewportIndex() != context.ViewportIndex)
            continue;
        nose.Follow(*player);
        const std::optional<Vec3f> target = FindTarget(i);
        if (!target)
            continue;
        const bool isGone = nose.TrailBuilt && nose.LeadsToNothing();
        if (isGone && !nose.Sniffing) {
            nose.Intensity = 0;
            nose.Rising    = false;
            continue;
        }
        if (!nose.TrailBuilt || isGone || nose.HasRunOn(*target))
            nose.LayTrail(*player, *target);
        nose.Trail.Draw({ context.ViewMatrix, player->GetNode()->GetWorldPosition(), nose.Tint, nose.Time });
    }
}

void Smell_G::Nose::Follow(const Player_G& player)
{
    const Skel_K* const          skeleton = player.GetSkeleton();
    const CreaturesMove_G* const mover    = player.GetCreatureMover();
    if (skeleton && mover && (Time < NoseRiseTime || Position.IsEqual({})))
        Position = mover->GetBoneWorldPosition(ScriptMgr().FindBoneIndex(K_NameCrc("NOSE2"), *skeleton));
}

std::optional<Vec3f> Smell_G::FindTarget(int player)
{
    if (!ScriptMgr().Conditions->ListShownByName(K_NameCrc("NOSMELLO")).empty())
        return {};
    if (const auto* const hunt = dynamic_cast<const Mission_CollectTrigger*>(MissionManager_G::Get().FindCountedMission()))
        if (const IT_COLLECT_G* const prize = hunt->GetPrize())
            return prize->GetHomePosition();                               // whatever lies nearer
    const bool isBackToSearch = MissionManager_G::Get().IsBackToSearch();  // scents lead on in the story
    if (Vec3f position; isBackToSearch && FindMissionTarget(position))
        return position;
    if (const Node_K* const scent = ScriptMgr().Smells->FindScent(player))
        return scent->GetWorldPosition();
    if (Vec3f position; FindMissionTarget(position))
        return position;
    if (const Node_K* const gang = FindGang())
        return gang->GetWorldPosition();
    if (Vec3f position; MissionVolumeAgent_G::FindSmellTarget(position))
        return position;
    if (const Node_K* const exit = FindExit())
        return exit->GetWorldPosition();
    return {};
}

/// Who follows one is never led to another: all ways are compared, and not how near the places are. Nor is who wanders about
/// between two, until he really turns his back on the one. Who has fallen off the way to it hasn't done so.
const Node_K* Smell_G::FindScent(int player)
{
    constexpr float usual = 0.5f, inMatch = 0.6f;                   // another one must be nearer by so much of the way,
    constexpr float turnsBack = 1.5f, little = 0.5f, share = 0.2f;  // or by little, once he has gone so far back from it
    constexpr float overHead = 0.1f, outOfReach = 100;              // for who can't jump
    constexpr float fall = 0.4f;                                    // deeper than anybody walks down between two searches

    Nose&          nose = Noses[static_cast<size_t>(player)];
    const Wayfarer hero(ScriptMgr().GetPlayer(player));
    const Vec3f    place = hero.GetWorld() ? hero.GetNose() : K_ZeroVector;
    if (nose.Scent && !nose.Scent->Flags.Has(NodeFlag::OutOfWorld) && (!hero.IsOnFoot() || Vec3f::Distance(nose.ScentFrom, place) < Stride))
        return nose.Scent.Get();

    if (nose.ScentFrom.y - place.y > fall)
        nose.ScentWay = HUGE_VALF;

    const float                      habit  = MultiGameToBePlayed::GetMatch() ? inMatch : usual;
    const std::vector<const Node_K*> scents = ScriptMgr().Conditions->ListShownByName(K_NameCrc("SMELLO"));
    std::vector<Vec3f>               places;
    for (const Node_K* const scent : scents)
        places.push_back(scent->GetWorldPosition());
    std::vector<float> ways = hero.GetWorld() ? MeasureHunt(*hero.GetWorld(), place, player, places) : std::vector<float>(scents.size());
    if (MultiGameToBePlayed::GetMatch() && hero.GetWorld())
        for (size_t i = 0; i < places.size(); ++i)
            ways[i] = WeighInMatch(*ScriptMgr().GetPlayer(player), *scents[i], ways[i])
                    + (!hero.CanJump() && places[i].y > place.y + overHead ? outOfReach : 0);

    const Node_K* nearest = nullptr;
    float         least = 0, leastWay = 0;
    for (size_t i = 0; i < scents.size(); ++i) {
        const float way  = ways[i];
        const float gain = scents[i] != nose.Scent.Get()   ? 0
                         : way > nose.ScentWay + turnsBack ? K_MinFloat(little, share * way)
                                                           : habit * way;
        if (nearest && way - gain >= least)
            continue;
        nearest  = scents[i];
        least    = way - gain;
        leastWay = way;
    }
    nose.ScentWay  = nearest && nearest == nose.Scent.Get() ? K_MinFloat(nose.ScentWay, leastWay) : leastWay;
    nose.Scent     = nearest;
    nose.ScentFrom = place;
    return nose.Scent.Get();
}

std::optional<Vec3f> Smell_G::FindNextBend(int player)
{
    const std::optional<Vec3f>   target  = FindTarget(player);
    const Player_G* const        rider   = ScriptMgr().GetPlayer(player);
    const CreaturesMove_G* const mover   = rider ? rider->GetCreatureMover() : nullptr;
    const std::optional<Vec3f>   onSlide = mover && mover->IsGliding() ? FindWayDownSlide(*mover) : std::nullopt;
    if (onSlide || (mover && mover->HasStateFlags(StateFlag::OnRaft))) {
        Noses[static_cast<size_t>(player)].Guide = {};  // the water leads him, or the slide, and nobody climbs out of either
        return onSlide ? onSlide : target;
    }
    const Wayfarer hero(rider);
    return target && hero.GetWorld()
             ? Noses[static_cast<size_t>(player)].Guide.Lead(*hero.GetWorld(), hero.GetNose(), *target, hero.IsOnFoot())
             : target;
}

/// What he smells runs about. Another goal is for the next sniff.
bool Smell_G::Nose::HasRunOn(const Vec3f& target) const
{
    constexpr float another = 1;

    const float away = Trail.GetLength() > 0 ? Vec3f::Distance(Trail.GetPoint(1), target) : 0;
    return away > Stride && away < another;
}

/// Among several players, another one may have taken it.
bool Smell_G::Nose::LeadsToNothing() const
{
    if (Trail.GetLength() <= 0 || !MultiGameToBePlayed::GetMatch())
        return false;
    const std::vector<const Node_K*> scents = ScriptMgr().Conditions->ListShownByName(K_NameCrc("SMELLO"));
    return !scents.empty() && std::ranges::none_of(scents, [&](const Node_K* scent) {
        return Vec3f::Distance(scent->GetWorldPosition(), Trail.GetPoint(1)) <= Stride;
    });
}

void Smell_G::Nose::LayTrail(Player_G& player, const Vec3f& target)
{
    TrailBuilt = true;
    Guide      = {};  // the radar shows the same way from now on
    if (const Wayfarer hero(&player); hero.GetWorld())
        Trail.BuildPath(*hero.GetWorld(), hero.GetNose(), target);
    PointOn(player, true);
    // He turns to it, as his view does: so the view ahead is the one along the trail.
    PlayerMove_G* const mover = player.GetPlayerMover();
    if (mover && (mover->GetState() == State::SmelloSearch || mover->GetState() == State::Wait))
        mover->FaceTowards(Trail.PointAhead(mover->GetPosition()));
}

void Smell_G::Nose::PointOn(Player_G& player, bool turnsView) const
{
    constexpr float leastWay = 0.001f;

    const Vec3f position = player.GetNode() ? player.GetNode()->GetWorldPosition() : K_ZeroVector;
    const Vec3f way      = turnsView ? Trail.PointAhead(position) - position : K_ZeroVector;
    player.SetSmellDirection(way.GetNorm() > leastWay, way);
}
