#pragma once

#include "Vocabulary/InstanceList.h"
#include "Volumes/VolumeDelayedStart_G.h"

/// Whoever passes it, a player or a ball, comes back to its node after a fall; a player faces as the node does.
class CheckpointVolAgent_G : public AgentClassOf<CheckpointVolAgent_G, VolumeDelayedStart_G> {
public:
    ~CheckpointVolAgent_G() override { All.Remove(*this); }

    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override;
    void OnStay(HandleTo<Agent_K> agent) override;

    static const InstanceList<CheckpointVolAgent_G>& GetAll() { return All; }
    static CheckpointVolAgent_G&                     GetCheckpoint(int index) { return All[index]; }

private:
    bool IsDue = false;  ///< somebody was put in here by a scene, or the like: he passes it when that is over

    static inline InstanceList<CheckpointVolAgent_G> All;
};
