#pragma once

#include "Volumes/VolumeDelayedStart_G.h"

/// Offers the save menu to a player who enters.
class SaveVolumeAgent_G : public AgentClassOf<SaveVolumeAgent_G, VolumeDelayedStart_G> {
public:
    void DelayedStart(HandleTo<Agent_K> agent) override;
};
