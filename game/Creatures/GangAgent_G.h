#pragma once

#include "Creatures/LightVolAnimatedAgent_K.h"
#include "Vocabulary/InstanceList.h"

// STAND-IN: it has its list, but not yet its idling.
class GangAgent_G : public AgentClassOf<GangAgent_G, LightVolAnimatedAgent_K> {
public:
    static const InstanceList<GangAgent_G>& GetAll() { return All; }

private:
    static inline InstanceList<GangAgent_G> All;
};
