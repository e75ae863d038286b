/*
 * Lets a trigger volume start its animations when a mover enters and rewind them on MsgRewind.
 * Each action first asks GetVolume, and does nothing when the node shows no collision volume.
 */
#include "Agents/VolumeAgent_K.h"

#include "Agents/Messages.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"

CollisionVol_K* VolumeAgent_K::GetVolume() const
{
    Object_K* const object = Node ? Node->Object : nullptr;
    // The type is tested before the cast because a node can show other geometry as well.
    return object && object->Type == GeometryType::CollisionVol ? static_cast<CollisionVol_K*>(object) : nullptr;
}

void VolumeAgent_K::Trigger()
{
    if (CollisionVol_K* volume = GetVolume()) {
        volume->StartAnims();
        volume->PlayMaterialAnims();
    }
}

void VolumeAgent_K::RewindVolume()
{
    if (CollisionVol_K* volume = GetVolume())
        volume->RewindAnims();
}

int VolumeAgent_K::ActivateVolume(HandleTo<Agent_K> agent)
{
    // Whoever enters starts the animations; the agent only matters to children that override this.
    Trigger();
    return 0;
}

int VolumeAgent_K::RunVolume(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Test: return GetMessage(MsgRewind);
    case BehaviorCode::Action: RewindVolume(); return 1;
    default: return NotHandled;
    }
}
