#include "Scenery/NearbyPart_G.h"

#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Geometry/CollisionVol_K.h"

void NearbyPart_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    VolumeAgent_K::OnRegisterInGame(game);
    WakeUp();
}

int NearbyPart_G::RunWatch(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Action:
        if (Game && Game->IsOnScreen() && GetVolume())  // else it has no cameras
            BringOrTake();
        WakeUp();  // again in the next frame
        return 1;
    default: return NotHandled;
    }
}

bool NearbyPart_G::IsWatchedFrom(float distance) const
{
    for (int i = 0; i < Game->GetViewportCount(); ++i) {
        const Node_K* const camera = gData.MainRdr->GetViewport(Game->GetFirstViewport() + i).Camera.Get();
        if (!camera)
            continue;
        const Vec3f eye = camera->GetWorldPosition(), way = Node->GetWorldPosition() - eye;
        const float share = K_MinFloat(distance * K_InverseOrZero(way.GetNorm()), 1);
        if (GetVolume()->ContainsPoint(*Node.Get(), eye + way * share))
            return true;
    }
    return false;
}

void NearbyPart_G::BringOrTake()
{
    constexpr float wellAway = 2;  // or it would come and go with each step at the border

    const int id = static_cast<int>(GetVolume()->Params[0]);
    // Both say no while the part is still on its way in or out.
    if (!IsWanted && IsWatchedFrom(0))
        IsWanted = Game->RequestSubData(id);
    else if (IsWanted && !IsWatchedFrom(wellAway))
        IsWanted = !Game->QueueRemoveSubData(id, true);
}
