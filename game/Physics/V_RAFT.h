// STAND-IN
#pragma once

#include "Creatures/BaseAgent_G.h"
#include "Vocabulary/InstanceList.h"

class V_RAFT : public AgentClassOf<V_RAFT, BaseAgent_G> {
public:
    static const InstanceList<V_RAFT>& GetAll() { return All; }

private:
    static inline InstanceList<V_RAFT> All;
};
