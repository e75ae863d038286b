/*
 * Owns the spawn points and decides each frame which creatures come and go. Update runs every
 * point once: a waiting one that can be seen joins a queue with a priority, and a live one stays,
 * goes back to waiting or ends. The queue is then sorted and served from the lowest value up.
 * Points taken off the list move to Retired and are freed at the next Update, so code still
 * working with one doesn't lose it under its feet.
 */
#include "Creatures/EnemyGenerator_G.h"

#include "Agents/Agent_K.h"
#include "Creatures/Sight.h"
#include "Flow/Defines.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movement/MainPlayer.h"
#include "Movers/ObjectMove_K.h"
#include "Objects/SceneSearch.h"
#include "Progress/ThingMarks.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

// Depth is measured along the camera's direction and widened by the radius: with radius 1 and a
// far limit of 50, -1 to 51 passes. The footprint, where applied, brings its own far limit and
// tests only the centre, seen from above.
bool IsInView(const Camera_K& camera, const Vec3f& position, float depth, float radius)
{
    const OcclusionPolygon& footprint = camera.GetFootprint();
    if (depth < -radius || depth > radius + (footprint.IsApplied ? camera.GetOccludedFar() : camera.GetFar()))
        return false;
    return IsBallInView(camera, position, radius) && (!footprint.IsApplied || footprint.ContainsPoint({ position.x, position.z }));
}

/// Its priority when it can be seen, else none.
std::optional<float> LookAt(const DummyGen& spawnPoint, const Camera_K& camera)
{
    constexpr float behindPenalty = 5;

    // Comes before the test for forced ones, so even a forced point isn't seen while its node is
    // out of the world.
    if (const Node_K* const node = spawnPoint.GetNode().Get(); node && node->Flags.Has(NodeFlag::OutOfWorld))
        return {};
    // The dying count as seen wherever they are, so Update doesn't take them away before their
    // death is over.
    if (spawnPoint.IsForced() || spawnPoint.IsDying())
        return 0;

    const Vec3f offset   = spawnPoint.GetPosition() - camera.GetPosition();
    const float depth    = offset.DotProduct(camera.GetDirection());
    // Lower comes first. One 2 behind the camera counts as 10, and so comes after one 8 ahead.
    const float priority = depth > 0 ? depth : -behindPenalty * depth;
    // Close ones skip the view test, so a creature just behind the camera isn't taken away.
    if (offset.GetNorm2() < spawnPoint.GetAlwaysVisibleDistance2())
        return priority;
    if (offset.GetNorm2() > spawnPoint.GetAppearDistance2() || !IsInView(camera, spawnPoint.GetPosition(), depth, spawnPoint.GetRadius()))
        return {};
    // Big ones come earlier: radius 4 at depth 20 gives 5, ahead of radius 1 at depth 8.
    return priority / spawnPoint.GetRadius();
}

}  // namespace

// ---- The list ------------------------------------------------------------------------------------------------------

template <class Wanted>
int EnemyGenerator_G::FindIndex(Wanted isWanted) const
{
    const auto found = std::ranges::find_if(SpawnPoints, [&](const auto& each) { return isWanted(*each); });
    return found != SpawnPoints.end() ? static_cast<int>(found - SpawnPoints.begin()) : -1;
}

EnemyDummyGen* EnemyGenerator_G::GetGenerator(int index) const
{
    // Takes the -1 of a failed search and gives null, so the searches below can pass their index
    // straight on.
    return index >= 0 && index < GetGeneratorCount() ? SpawnPoints[static_cast<size_t>(index)].get() : nullptr;
}

EnemyDummyGen* EnemyGenerator_G::GetGenerator(HandleTo<Agent_K> agent) const
{
    // Without the test a null agent would match the first spawn point that has no creature.
    return agent ? GetGenerator(FindIndex([agent](const DummyGen& each) { return each.GetAgent() == agent; })) : nullptr;
}

EnemyDummyGen* EnemyGenerator_G::FindGeneratorById(HandleTo<Node_K> node) const
{
    return node ? GetGenerator(FindIndex([node](const DummyGen& each) { return each.GetNode() == node; })) : nullptr;
}

int EnemyGenerator_G::IndexOfGenerator(const DummyGen* spawnPoint) const
{
    return FindIndex([spawnPoint](const DummyGen& each) { return &each == spawnPoint; });
}

void EnemyGenerator_G::OnNodesAdded(Node_K& root)
{
    // A spawned creature's node shares the text of its spawn point.
    const bool isCreature = root.AgentHdl && root.AgentHdl->Kind.Has(AgentKind::Creature);
    // The right side of the assignment runs first, so MakeSaveKey sees the list without the new
    // point.
    if (const auto kind = root.UserDefine && !isCreature ? GetAgentDefine(&root, "GEN_NMY") : std::nullopt)
        AddSpawnPoint(root, kind->Name()).SaveKey = MakeSaveKey(root.GetWorldPosition(), SpawnPoints, &DummyGen::SaveKey);
    for (Node_K* son = root.FirstSon; son; son = son->NextBrother)
        OnNodesAdded(*son);
}

EnemyDummyGen& EnemyGenerator_G::AddSpawnPoint(Node_K& node, Name_K kind)
{
    // Each point has its own allocation, so references and queued pointers to it hold when the
    // list grows.
    EnemyDummyGen& spawnPoint = *SpawnPoints.emplace_back(std::make_unique<EnemyDummyGen>());
    spawnPoint.ReadParams(node, kind);
    return spawnPoint;
}

// Spawns at once, without asking whether the place is in view. The index returned holds only until
// a point before it is removed.
int EnemyGenerator_G::CreateGenerator(int id, HandleTo<Node_K> node, Name_K kind)
{
    if (!node)
        return -1;
    EnemyDummyGen& spawnPoint = AddSpawnPoint(*node.Get(), kind);
    spawnPoint.Id             = id;
    spawnPoint.Spawn();
    return IndexOfGenerator(&spawnPoint);
}

void EnemyGenerator_G::RemoveGenerator(int id)
{
    DummyGen* const spawnPoint = GetGenerator(FindIndex([id](const DummyGen& each) { return each.Id == id; }));
    if (!spawnPoint)
        return;
    spawnPoint->End(SpawnState::Finished);
    // Looked up afresh, since End may inform the mission manager, which can remove points itself.
    if (const int index = IndexOfGenerator(spawnPoint); index >= 0)
        Retire(index);
}

void EnemyGenerator_G::RemoveAll()
{
    // From the back, so that no other point has to move up. The creatures aren't ended here.
    while (!SpawnPoints.empty())
        Retire(GetGeneratorCount() - 1);
}

void EnemyGenerator_G::Retire(int index)
{
    const auto place = SpawnPoints.begin() + index;
    // The queue holds bare pointers, so the point has to leave it before it is retired.
    std::erase_if(SpawnQueue, [&](const Candidate& candidate) { return candidate.SpawnPoint == place->get(); });
    Retired.push_back(std::move(*place));
    SpawnPoints.erase(place);
}

void EnemyGenerator_G::OnNodesRemoved(Node_K& root)
{
    // The points stay in the list without their node; UpdateSpawnPoint passes over them once they
    // have no creature either.
    for (const auto& spawnPoint : SpawnPoints)
        if (IsInTree(spawnPoint->GetNode().Get(), root))
            spawnPoint->ForgetNode();
}

std::vector<Name_K> EnemyGenerator_G::GetSaveKeys() const
{
    std::vector<Name_K> keys;
    for (const auto& spawnPoint : SpawnPoints)
        keys.push_back(spawnPoint->SaveKey);
    return keys;
}

void EnemyGenerator_G::RestoreKills(const ThingMarks& kills, const Node_K* root)
{
    // Points without a mark are left alone instead of being set to zero. A null root means the
    // whole list.
    for (const auto& spawnPoint : SpawnPoints)
        if (const uint32_t times = kills.Count(spawnPoint->SaveKey); times > 0 && (!root || IsInTree(spawnPoint->GetNode().Get(), *root)))
            spawnPoint->RestoreKills(static_cast<int>(times));
}

void EnemyGenerator_G::ReturnToPosts(const PlayerMove_G& hero)
{
    for (const auto& spawnPoint : SpawnPoints)
        spawnPoint->ReturnToPost(hero);
}

void EnemyGenerator_G::OnAgentRemoved(HandleTo<Agent_K> agent)
{
    if (DummyGen* const spawnPoint = GetGenerator(agent))
        spawnPoint->Release();
}

// ---- The frame -----------------------------------------------------------------------------------------------------

/// Null while nothing may come or go.
const Camera_K* EnemyGenerator_G::FindCamera() const
{
    const ObjectMove_K* const player = Game ? Game->GetPlayerMover(0) : nullptr;
    if (!player || !IsPointInLoadedArea(player->GetPosition()) || gData.ClassMgr->IsAsynchCheckRunning())
        return nullptr;
    return GetMainPlayerCamera();
}

void EnemyGenerator_G::Update(float dt)
{
    // Before the test for a camera, so that retired points are freed even while nothing may come
    // or go.
    Retired.clear();
    const Camera_K* const camera = FindCamera();
    if (!camera)
        return;

    int visible = 0;
    // By index, with the size asked each time: the end of a creature can win a mission, which may
    // remove points during this loop.
    for (size_t i = 0; i < SpawnPoints.size(); ++i)
        visible += UpdateSpawnPoint(*SpawnPoints[i], *camera, dt);

    // Stable, so that equals, such as several forced points at 0, keep the order of the list.
    std::ranges::stable_sort(SpawnQueue, {}, &Candidate::Priority);
    // Also by index, as Retire erases from this queue. The state is asked again because it may
    // have changed since the point was queued.
    for (size_t i = 0; i < SpawnQueue.size(); ++i)
        if (DummyGen& next = *SpawnQueue[i].SpawnPoint; visible < next.GetMaxVisible() && next.GetState() == SpawnState::Waiting)
            next.Spawn();
    SpawnQueue.clear();
}

/// True when its creature is there and seen.
bool EnemyGenerator_G::UpdateSpawnPoint(DummyGen& spawnPoint, const Camera_K& camera, float dt)
{
    // Before the early return below, as otherwise the pause after a death would never run down.
    spawnPoint.Update(dt);
    if (spawnPoint.IsRespawnPending() || spawnPoint.IsFinished() || (!spawnPoint.GetNode() && !spawnPoint.GetAgent()))
        return false;

    if (spawnPoint.GetState() == SpawnState::Waiting) {
        if (const std::optional<float> priority = LookAt(spawnPoint, camera); priority && !IsSuspended)
            SpawnQueue.push_back({ &spawnPoint, *priority });
        return false;
    }
    // Before each End below, while the creature is still there to be asked for its place.
    spawnPoint.CapturePose();
    // No state is given here, so End itself chooses between finished and waiting; a creature that
    // is merely suspended goes back to waiting without a kill.
    if (spawnPoint.IsDead() || IsSuspended || !spawnPoint.GetAgent())
        spawnPoint.End();
    else if (LookAt(spawnPoint, camera))
        return true;
    else if (spawnPoint.CanDespawn())
        spawnPoint.End(SpawnState::Waiting);
    // Also reached by a creature out of view that may not go yet: it stays, but isn't counted as
    // visible.
    return false;
}
