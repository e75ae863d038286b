#pragma once

#include "Agents/VolumeAgent_K.h"

/// A volume that only tells which player has come.
class SubLevelVolumeAgent_K : public AgentClassOf<SubLevelVolumeAgent_K, VolumeAgent_K> {
public:
    /// The player's index, -1 for anybody else.
    int ActivateVolume(HandleTo<Agent_K> agent) override;
};
