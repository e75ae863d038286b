/*
 * Answers questions about the first player, his camera and the streamed areas by looking
 * everything up afresh on each call. The player leads to his node, and through his game to the
 * camera's node; the areas come from the world in viewport 0 of the main renderer. Each link may
 * be missing, and then the answer is an empty one or a fixed default. The only state kept between
 * calls is the list that the caller of UpdateSubLevelMembership owns.
 */
#include "Movement/MainPlayer.h"

#include "Agents/CameraAgent_K.h"
#include "Creatures/Player_G.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/CameraEngine_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

const Node_K* GetMainPlayerNode()
{
    const Player_G* const player = Friends_G::GetPlayer(0);
    return player ? player->GetNode().Get() : nullptr;
}

Node_K* GetCameraNode(int playerIndex)
{
    const Player_G* const       player = Friends_G::GetPlayer(playerIndex);
    const Game_K* const         game   = player ? player->GetGame().Get() : nullptr;
    const CameraAgent_K* const  agent  = game ? game->GetCameraAgent(player->GetPlayerIndex()) : nullptr;
    // A negative viewport means that the camera agent shows nothing here, so its camera isn't
    // used.
    const CameraEngine_K* const camera = agent && agent->GetViewport() >= 0 ? agent->GetCamera() : nullptr;
    return camera ? camera->GetViewportCamera() : nullptr;
}

/// Of the world on screen.
std::span<const SubLevelRecord> GetSubLevels()
{
    // Without a renderer or a world the table is empty: no area is pending, a point counts as
    // loaded, and membership doesn't change.
    const World_K* const world = gData.MainRdr ? gData.MainRdr->GetViewport(0).World.Get() : nullptr;
    return world ? std::span(world->SubLevels.begin(), world->SubLevels.end()) : std::span<const SubLevelRecord>();
}

bool IsArea(const SubLevelRecord& record)
{
    return record.Kind == SubLevelRecord::Type::SubLevel;
}

}  // namespace

std::optional<Vec3f> GetMainPlayerPosition()
{
    const Node_K* const node = GetMainPlayerNode();
    return node ? std::optional(node->GetWorldPosition()) : std::nullopt;
}

Camera_K* GetMainPlayerCamera()
{
    const Node_K* const node = GetCameraNode(0);
    return node ? dynamic_cast<Camera_K*>(node->Object) : nullptr;
}

std::optional<Vec3f> GetMainCameraPosition()
{
    const Node_K* const node = GetCameraNode(0);
    return node ? std::optional(node->GetWorldPosition()) : std::nullopt;
}

float GetDistanceToMainPlayer(const Vec3f& point)
{
    // A finite distance, so that callers can compare it without asking whether there is a player.
    constexpr float veryFar = 10000;

    const auto position = GetMainPlayerPosition();
    return position ? Vec3f::Distance(*position, point) : veryFar;
}

bool IsSubLevelPending()
{
    return std::ranges::any_of(GetSubLevels(),
                               [](const SubLevelRecord& record) { return IsArea(record) && record.State.Has(SubLevelState::Requested); });
}

bool IsPointInLoadedArea(const Vec3f& point)
{
    // The first outline that holds the point decides, even if a later one overlaps it and is in
    // another state. Height plays no part.
    for (const SubLevelRecord& record : GetSubLevels())
        if (IsArea(record) && record.Outline.Contains(point.x, point.z))
            return record.State.Has(SubLevelState::Loaded);
    return true;
}

bool UpdateSubLevelMembership(const Vec3f& point, DynArray_K<uint16_t>& areas)
{
    const std::span<const SubLevelRecord> records = GetSubLevels();

    bool hasChanged = false;
    for (uint16_t i = 0; i < records.size(); ++i) {
        const SubLevelRecord& record   = records[i];
        const bool            isInside = record.State.Has(SubLevelState::Loaded) && record.Outline.Contains(point.x, point.z);
        const auto            place    = std::find(areas.begin(), areas.end(), i);
        // Only a difference between the list and the world goes on from here. A point that moves
        // from area 2 to area 5 takes out 2 and adds 5. An area that is unloaded around the point
        // is taken out too.
        if (!IsArea(record) || isInside == (place != areas.end()))
            continue;
        if (isInside)
            areas.Add(i);
        else
            areas.Remove(static_cast<int>(place - areas.begin()));
        hasChanged = true;
    }
    return hasChanged;
}
