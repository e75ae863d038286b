/*
 * Runs the sniffing view and the trail that goes with it. Start raises the flags, Update turns the
 * time sniffed into Intensity and Tint and dims the light, and DrawScene draws the trail while the
 * renderer's Sonar flag is on. The target is looked up at each such draw with a player in the
 * scene, but the path to it is laid once for each Start, with TrailBuilt as the latch. Stop lets
 * the view fade through later updates, so Update has to go on running after it.
 */
#include "Objects/Smell_G.h"

#include "Creatures/GangAgent_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Condition.h"
#include "Objects/SceneSearch.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Volumes/ChangeLevelVolumeAgent_G.h"

namespace {

// In seconds, as Intensity grows by the time that passes: a sniff takes 1.25 seconds to come up
// fully and as long to fade.
constexpr float FullIntensity = 1.25f;
constexpr float NoseRiseTime  = 0.5f;
constexpr float TrailHeight   = 0.2f;  ///< of its beginning, above the player's feet

void ShowSmellView(bool on)
{
    gData.MainRdr->Flags.Put(RenderFlag::Sonar, on);
}

void DimLight(float tint)
{
    // Both scales go from 1 without tint down to a half at full tint.
    gData.MainRdr->SetLightScales(1 - tint / 2, 1 - tint / 2);
}

const Node_K* FindShown(std::string_view name)
{
    const Player_G* const        player = ScriptMgr().GetPlayer();
    // Without a player in the scene the search is made from the origin.
    const Vec3f                  place  = player && player->GetNode() ? player->GetNode()->GetWorldPosition() : K_ZeroVector;
    const ConditionObject* const object = ScriptMgr().Conditions->FindShownByName(K_NameCrc(name), place);
    return object ? object->Node.Get() : nullptr;
}

bool FindMissionTarget(Vec3f& position)
{
    const MissionManager_G& missions = MissionManager_G::Get();
    for (int i = 0; i < missions.GetMissionCount(); ++i) {
        // The first mission in the list that both wants a trail and can name a place wins; the
        // later ones aren't asked.
        if (missions.GetMission(i).WantsSmellTrail() && missions.GetMission(i).GetSmellTarget(position))
            return true;
    }
    return false;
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
        // Destinations are compared by their order, so the greatest open one wins. Between two
        // exits to the same level the first found stays.
        if (exit->IsSmellTarget() && level && level->GetAdvancement().Opened && (!best || exit->GetDestination() > best->GetDestination()))
            best = exit;
    }
    return best ? best->GetNode().Get() : nullptr;
}

}  // namespace

// ---- With the game -----------------------------------------------------------------------------------------------------

void Smell_G::Reset()
{
    Time = Intensity = Tint = 0;
    NosePosition            = {};
    Sniffing = Rising = TrailBuilt = false;
    ShowSmellView(false);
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
    // Handles that have become null are dropped along with those in the tree, and the test for
    // null must come first as the node is used after it.
    std::erase_if(SmellNodes, [&](HandleTo<Node_K> node) { return !node || IsInTree(node.Get(), root); });
}

void Smell_G::Clear()
{
    SmellNodes = {};
    Trail.Clear();  // the next level may have no graph to replace it by
}

// ---- Sniffing ----------------------------------------------------------------------------------------------------------

void Smell_G::Start()
{
    ShowSmellView(true);
    Sniffing = Rising = true;
    // Makes the next draw that has a target lay a new trail, even if the view of the last sniff
    // hasn't faded yet.
    TrailBuilt        = false;
}

void Smell_G::Cancel()
{
    DimLight(0);
    ShowSmellView(false);
    Intensity = 0;
    Rising    = false;
}

void Smell_G::Update(float dt)
{
    Player_G* const              player = ScriptMgr().GetPlayer();
    const CreaturesMove_G* const mover  = player ? player->GetCreatureMover() : nullptr;
    // The sniff lasts as long as the creature stays in this state. Losing the player or his mover
    // ends it as well.
    if (Sniffing && !(mover && mover->GetState() == State::SmelloSearch))
        Stop();
    if (!Sniffing && player)
        player->SetSmellDirection(false, {});

    // Rising keeps the view growing after a stop until it is full. A sniff of 0.1 seconds thus
    // still climbs to 1.25 and fades from there.
    Rising &= Intensity < FullIntensity;
    Intensity += Rising || Sniffing ? dt : -dt;
    // While the view is off this holds Time down to the length of one frame, so that the next view
    // counts from its own beginning.
    if (Intensity <= 0)
        Time = 0;
    ShowSmellView(Intensity > 0);
    Time += dt;
    // The upper limit keeps a long sniff from storing up time: the fade takes 1.25 seconds at
    // most.
    Intensity = K_Clamp(Intensity, 0, FullIntensity);
    // Squared, so that the view comes in gently: at 0.625 seconds, half of the full time, the tint
    // is 0.25.
    Tint      = Intensity * Intensity / (FullIntensity * FullIntensity);
    DimLight(Tint);
}

// ---- The trail ---------------------------------------------------------------------------------------------------------

void Smell_G::DrawScene(DrawContext_K& context)
{
    if (!gData.MainRdr->Flags.Has(RenderFlag::Sonar)) {
        // Zero stands for "not taken yet", so FollowNose reads the bone afresh when the view comes
        // back.
        NosePosition = {};
        return;
    }
    gData.SystemDatas->SonarMaterial->EffectScalar = Tint;

    Player_G* const player = ScriptMgr().GetPlayer();
    if (!player || !player->GetNode())
        return;
    FollowNose(*player);
    const std::optional<Vec3f> target = FindTarget();
    // TrailBuilt stays false here, so a target that turns up later in the same sniff still gets
    // its trail.
    if (!target)
        return;
    if (!TrailBuilt)
        LayTrail(*player, *target);
    Trail.Draw({ context.ViewMatrix, player->GetNode()->GetWorldPosition(), Tint, Time });
}

void Smell_G::FollowNose(const Player_G& player)
{
    const Skel_K* const          skeleton = player.GetSkeleton();
    const CreaturesMove_G* const mover    = player.GetCreatureMover();
    // Follows the bone for the first half second and then holds still, so the animation no longer
    // moves it. If it is still zero after that, it is taken late.
    if (skeleton && mover && (Time < NoseRiseTime || NosePosition.IsEqual({})))
        NosePosition = mover->GetBoneWorldPosition(ScriptMgr().FindBoneIndex(K_NameCrc("NOSE2"), *skeleton));
}

std::optional<Vec3f> Smell_G::FindTarget()
{
    // The order is the priority, and the first answer ends the search. This marker comes before
    // all others because it silences the nose, whatever else could be smelled.
    if (FindShown("NOSMELLO"))
        return {};
    if (const Node_K* const marked = FindShown("SMELLO"))
        return marked->GetWorldPosition();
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

void Smell_G::LayTrail(Player_G& player, const Vec3f& target)
{
    constexpr float leastWay = 0.001f;

    // Set before the search, so a path that can't be built isn't tried again at every draw; the
    // next Start allows another try.
    TrailBuilt           = true;
    const Vec3f position = player.GetNode()->GetWorldPosition();
    BuildPath(position + K_UpAxis * TrailHeight, target);
    // Has to come after BuildPath, since it asks the new trail. It is measured from the feet, not
    // from the raised beginning of the trail.
    const Vec3f way = PointAhead(position) - position;
    // A way of almost no length has no usable direction, so the player is told that there is none.
    player.SetSmellDirection(way.GetNorm() > leastWay, way);
}

void Smell_G::BuildPath(const Vec3f& from, const Vec3f& to)
{
    const Player_G* const player = ScriptMgr().GetPlayer();
    // Without a world the trail is left as it was.
    if (World_K* const world = player && player->GetNode() ? player->GetNode()->GetWorld() : nullptr)
        Trail.Build(*world, from, to);
}
