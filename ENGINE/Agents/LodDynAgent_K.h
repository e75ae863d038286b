#pragma once

#include "Agents/AnimatedAgent_K.h"

/// An animated thing whose animations begin at once: it keeps no queue.
class LodDynAgent_K final : public AgentClassOf<LodDynAgent_K, AnimatedAgent_K> {
public:
    LodDynAgent_K()
    {
        AgentFlags.Clear(AgentFlag::SequencePlayer);
        AgentFlags.Set(AgentFlag::Dynamic);
    }
};
