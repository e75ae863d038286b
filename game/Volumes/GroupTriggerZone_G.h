// STAND-IN
#pragma once

#include "Agents/VolumeAgent_K.h"

// A volume agent with its own class, whose SetSuspended changes nothing.
class GroupTriggerZone_G : public AgentClassOf<GroupTriggerZone_G, VolumeAgent_K> {
public:
    void SetSuspended(bool suspended) {}
};
