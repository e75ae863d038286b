#pragma once

#include "Volumes/VolumeDelayedStart_G.h"

/// Offers the save menu to a player who enters, but not to one whose game begins there: he has just saved. Whoever presses the
/// context button in it gets it at once.
class SaveVolumeAgent_G : public AgentClassOf<SaveVolumeAgent_G, VolumeDelayedStart_G> {
public:
    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnStay(HandleTo<Agent_K> agent) override;
    void DelayedStart(HandleTo<Agent_K> agent) override;
};
