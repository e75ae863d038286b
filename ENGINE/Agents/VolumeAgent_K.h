#pragma once

#include "Agents/Agent_K.h"

class CollisionVol_K;

/// A trigger volume: hears of every mover that enters, stays and leaves. Movers test their own volumes; see
/// ObjectMove_K::UpdateVolumeContacts for who tells whom.
class VolumeAgent_K : public AgentClassOf<VolumeAgent_K, Agent_K> {
public:
    /// Null while the agent has no volume.
    CollisionVol_K* GetVolume() const;

    /// Starts the volume's animations.
    virtual void Trigger();
    virtual void RewindVolume();

    // With the agent of the mover.
    virtual int  ActivateVolume(HandleTo<Agent_K> agent);  ///< it enters
    virtual void OnEnter(HandleTo<Agent_K> agent) {}       ///< it is in here when its game begins or is shown again
    virtual void OnStay(HandleTo<Agent_K> agent) {}
    virtual void OnLeave(HandleTo<Agent_K> agent) {}

    /// Rewinds the volume when it is told to.
    virtual int                   RunVolume(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&VolumeAgent_K::RunVolume> };
};
