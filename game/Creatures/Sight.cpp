/*
 * Answers whom a watcher goes after and who can see whom. GetHeroOf picks a player by distance,
 * after the match rules above it have ruled some out; the other functions test view volumes, cones
 * and rays, look up detection volumes and read a gaze from the skeleton. GetMatch is null outside
 * a match, and the rules that depend on it then fall away. Apart from LeaveOthersAlone, which
 * clears marks on the movers, the functions here only read the scene.
 */
#include "Creatures/Sight.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/SceneSearch.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"
#include "Volumes/DetectVolumeAgent_G.h"

namespace {

bool IsRayFree(const Node_K& watched, const Vec3f& eye, const Vec3f& point)
{
    Segment ray;
    ray.Set(eye, point);
    CollisionHit_K hit;
    World_K* const world = watched.GetWorld();
    // The ray is also free if it hits the watched node itself, or if there is no world to ask.
    if (!world || !world->QueryRay(ray, hit, { SurfaceFlag::Solid, HitKind::Scenery | HitKind::LodSphere }, {}) || hit.Node == &watched)
        return true;
    // Something a player carries doesn't block the view, so nobody can hide behind his own load.
    const auto* const load = hit.Node ? dynamic_cast<const IT_Carrying*>(hit.Node->AgentHdl.Get()) : nullptr;
    return load && load->IsCarriedByPlayer();
}

std::optional<Vec3f> FindPoint(const Node_K& node, const Skel_K& skeleton, Name_K name)
{
    int                    cursor = 0;
    const SkelPoint* const point  = skeleton.FindPoint(cursor, name);
    if (!point || !point->Bone)
        return {};
    // The point is given in the space of its bone, so the bone's matrix comes first and the node's
    // second.
    return node.GetWorldMatrix().TransformPoint(point->Bone->GetWorldMatrix().TransformPoint(point->Sphere.ToVec3()));
}

/// Of several players, who has just been hurt is left alone as long as there is another.
float WeighWay(const PlayerMove_G& player, float way)
{
    constexpr float beyondAll = 1000;

    // A hurt player 2 away weighs 1002 and loses to one 30 away. If he is the only one, 1002 is
    // still the least and he is chosen.
    return way + (MultiGameToBePlayed::GetMatch() && player.EnemyGraceTime > 0 ? beyondAll : 0);
}

/// In a match enemies are after who leads. They spare who stands and sniffs, and for a while whom one of them has struck; and they leave
/// all in peace until enough has been found, and when it is won or has lasted long enough: who leads would drop his last find again and
/// again.
bool IsLeftInPeace(const PlayerMove_G& player)
{
    constexpr int atFirst = 3;  // finds, of all players

    const MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    const MissionTemplate_G* const   hunt  = match ? MissionManager_G::Get().FindCountedMission() : nullptr;
    // Outside a match this is false and nobody is spared; in a match without a counted mission
    // everybody is.
    if (!match || !hunt)
        return match != nullptr;  // it is over, and they cheer
    // One ground is enough. A lead of 0 spares him too, so with the players level nobody is
    // hunted. With 2 finds in all there is still peace; with 3 this ground falls away.
    return player.GetState() == State::SmelloSearch || player.PeaceTime > 0 || match->GetLead(player.GetPlayerIndex()) <= 0 || hunt->IsWon()
        || match->CountPoints() < atFirst || hunt->GetElapsed() > match->LongestFight;
}

/// In a match an enemy doesn't leave one player for another who is out of its sight: its charge wouldn't reach him.
float GetFarthest(const Agent_K& agent)
{
    const auto* const enemy = MultiGameToBePlayed::GetMatch() ? dynamic_cast<const Enemies_G*>(&agent) : nullptr;
    // Outside a match, and for an agent that isn't an enemy, no distance is too far.
    return enemy ? enemy->SeeDistance : std::numeric_limits<float>::max();
}

}  // namespace

PlayerMove_G* GetHeroOf(const Agent_K& agent)
{
    const Node_K* const node    = agent.GetNode().Get();
    PlayerMove_G*       nearest = nullptr;
    float               range   = std::numeric_limits<float>::max();
    // Slot 0 is looked at even if the number of players is 0. Without a game the loop doesn't run,
    // and the answer is null.
    for (int player = 0; agent.GetGame() && player < std::max(ScriptMgr().GetNbPlayers(), 1); ++player) {
        auto* const mover = dynamic_cast<PlayerMove_G*>(agent.GetGame()->GetPlayerMover(player));
        if (!mover || !mover->GetCreature() || !mover->GetNode() || IsLeftInPeace(*mover))
            continue;
        // An agent without a node has no place to measure from, so the way is 0 for everybody and
        // the weight alone decides.
        const float way = node ? Vec3f::Distance(node->GetWorldPosition(), mover->GetPosition()) : 0;
        // Sight is compared with the real way, before the weight is added. Otherwise the 1000 for
        // a hurt player would put him out of sight even right beside the enemy.
        if (way > GetFarthest(agent))
            continue;
        const float distance = WeighWay(*mover, way);
        // At equal distance the lower slot stays chosen, because only a smaller value replaces it.
        if (!nearest || distance < range) {
            nearest = mover;
            range   = distance;
        }
    }
    return nearest;
}

void LeaveOthersAlone(const PlayerMove_G* watched, HandleTo<Agent_K> watcher)
{
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        PlayerMove_G* const mover = player->GetPlayerMover();
        // With null for the watched player nobody is skipped, and this watcher's marks are cleared
        // on all players that have a mover.
        if (!mover || mover == watched)
            continue;
        mover->SetChasedByGuard(false, watcher);
        mover->SetSeenByGuard(false, watcher);
        mover->SetChasedBy(false, watcher);
        mover->SetSeenBy(false, watcher);
    }
}

bool MayBeStruckByOthers(const PlayerMove_G& player)
{
    // Outside a match this is false, whatever the grace time.
    return MultiGameToBePlayed::GetMatch() && player.EnemyGraceTime <= 0;
}

bool IsAfterRival(const Player_G& player)
{
    constexpr float near     = 2;
    constexpr float straight = 0.85f;  // cosine

    const MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch();
    return match && std::ranges::any_of(Friends_G::GetPlayers(), [&](const Player_G* rival) {
               const Vec3f way = Flat(rival->GetNode()->GetWorldPosition() - player.GetNode()->GetWorldPosition());
               // The player himself is ruled out first. A rival counts if he has something in this
               // round, may be struck, is less than 2 away on the flat and lies within about 32
               // degrees of where the player faces, the angle whose cosine is 0.85.
               return rival != &player && match->GetRoundEntry(rival->GetPlayerIndex()) > 0 && MayBeStruckByOthers(*rival->GetPlayerMover())
                   && way.GetNorm() < near && player.GetCreatureMover()->GetForwardXZ().DotProduct(FlatDirection(way)) > straight;
           });
}

bool IsBallInView(const Camera_K& camera, const Vec3f& centre, float radius)
{
    // The view volume is tested in the camera's space, so the centre is transformed first. A
    // radius of 0 tests a mere point.
    const Vec3f       seen = camera.GetViewMatrix().TransformPoint(centre);
    FlagSet<ClipFlag> clip;
    return camera.GetViewVolume().TestSphere({ seen.x, seen.y, seen.z, radius }, clip);
}

bool IsInPictureOf(const Player_G& player, const Vec3f& place)
{
    // A player without a viewport, with an index below 0, is judged by the picture of viewport 0.
    const Camera_K* const camera = gData.MainRdr->GetViewport(std::max(player.GetViewportIndex(), 0)).GetCamera();
    return camera && IsBallInView(*camera, place, 0) && !IsSceneryBetween(player.GetNode()->GetWorld(), camera->GetPosition(), place);
}

bool ComesUnseen(const Creatures_G& creature, const Vec3f& him, const Camera_K& camera)
{
    constexpr float size       = 0.2f;
    constexpr float comesAtHim = 0.9f, behind = -0.6f;  // cosines

    // The kind is checked before the cast, which relies on it. Only an enemy in the middle of an
    // attack can come unseen.
    if (!creature.IsEnemy() || !static_cast<const Enemies_G&>(creature).IsAttacking())
        return false;
    const Vec3f place = creature.GetNode()->GetWorldPosition(), way = FlatDirection(him - place);
    // Being in the picture isn't enough. An enemy that comes from the camera's side runs along its
    // direction, which gives -1 here, and counts as unseen although it is in the view volume.
    const bool  isSeen = IsBallInView(camera, place + K_UpAxis * size, 0) && -way.DotProduct(FlatDirection(camera.GetDirection())) > behind;
    // It must also face him, within about 26 degrees for a cosine of 0.9.
    return !isSeen && creature.GetCreatureMover()->GetForwardXZ().DotProduct(way) > comesAtHim;
}

bool IsHuntedUnseen(const Player_G& player)
{
    const Camera_K* const camera = gData.MainRdr->GetViewport(std::max(player.GetViewportIndex(), 0)).GetCamera();
    // A single such creature is enough. Without a camera the answer is false.
    return camera && std::ranges::any_of(Creatures_G::GetCreatures(), [&](const Creatures_G* creature) {
               return ComesUnseen(*creature, player.GetNode()->GetWorldPosition(), *camera);
           });
}

float GuardViewCosine(const Vec3f& target, const Vec3f& origin, const Vec3f& direction, float range)
{
    const Vec3f way       = Flat(target - origin);
    const float distance2 = way.GetNorm2();
    // On the spot or out of range gives 0, the same as beside or behind. The first test also keeps
    // the division below from dividing by zero.
    if (distance2 <= K_Epsilon || distance2 >= range * range)
        return 0;
    // Only the way is brought to length 1, so the direction must already have it. A way of 3
    // across and 4 ahead is 5 long and gives 4 / 5 = 0.8; anything behind is raised to 0.
    return K_MaxFloat(way.DotProduct(direction) / std::sqrt(distance2), 0);
}

bool HasLineOfSight(const Vec3f& eye, const CreaturesMove_G& watched)
{
    constexpr float head = 0.8f, hips = 0.3f;  // shares of its height

    const Node_K* const node = watched.GetNode();
    const Vec3f         up   = K_UpAxis * watched.GetHeight();
    // Both rays must be free, so cover for the hips alone hides him. At a height of 2 they end 1.6
    // and 0.6 above his position.
    return node && IsRayFree(*node, eye, watched.GetPosition() + up * head) && IsRayFree(*node, eye, watched.GetPosition() + up * hips);
}

DetectVolumeAgent_G* FindDetectVolume(const Node_K* node)
{
    // Only the first son is looked at, so a detection volume has to be the first child of its
    // node.
    Agent_K* const agent = node && node->FirstSon ? node->FirstSon->AgentHdl.Get() : nullptr;
    return agent && agent->Kind.Has(AgentKind::DetectVolume) ? static_cast<DetectVolumeAgent_G*>(agent) : nullptr;
}

bool IsDetectVolumeOn(const Node_K* node)
{
    const DetectVolumeAgent_G* const volume = FindDetectVolume(node);
    // A node without a volume counts as on, so that what has no volume isn't held back by it.
    return !volume || volume->IsAnimalInside();
}

Handle_K GetDetectIcon(const Node_K* node, int index)
{
    const DetectVolumeAgent_G* const agent  = FindDetectVolume(node);
    const CollisionVol_K* const      volume = agent ? agent->GetVolume() : nullptr;
    // An index out of range or an empty slot gives an empty handle, so callers may ask for an icon
    // that isn't there.
    const bool isThere = volume && index >= 0 && index < volume->MaterialAnims.GetCount() && volume->MaterialAnims[index];
    return isThere ? volume->MaterialAnims[index]->GetHandle() : Handle_K();
}

std::optional<Gaze> FindGaze(const Node_K& node)
{
    const Skel_K* const skeleton = PlayAnim_K::FindSkeleton(node);
    if (!skeleton)
        return {};
    // Both points are needed, as one alone gives no direction. The gaze starts at the eyes and
    // runs from the nape through them, flattened, so a nod of the head doesn't tilt it.
    const std::optional<Vec3f> eyes = FindPoint(node, *skeleton, Names::EyesPoint), nape = FindPoint(node, *skeleton, Names::NapePoint);
    if (!eyes || !nape)
        return {};
    return Gaze{ *eyes, FlatDirection(*eyes - *nape) };
}
