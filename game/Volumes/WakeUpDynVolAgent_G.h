#pragma once

#include "Agents/VolumeAgent_K.h"

/// A player who enters wakes the resting bodies of its first five links: the pile begins to roll.
class WakeUpDynVolAgent_G : public AgentClassOf<WakeUpDynVolAgent_G, VolumeAgent_K> {
public:
    int ActivateVolume(HandleTo<Agent_K> agent) override;
};
