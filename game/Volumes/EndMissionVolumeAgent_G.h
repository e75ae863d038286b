#pragma once

#include "Volumes/VolumeDelayedStart_G.h"

/// A goal: tells the running missions who reaches it, and when a player leaves it.
class EndMissionVolumeAgent_G : public AgentClassOf<EndMissionVolumeAgent_G, VolumeDelayedStart_G> {
public:
    void DelayedStart(HandleTo<Agent_K> agent) override;
    void OnLeave(HandleTo<Agent_K> agent) override;
};
