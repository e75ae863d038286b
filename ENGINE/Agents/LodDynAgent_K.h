#pragma once

#include "Agents/AnimatedAgent_K.h"

/// An animated thing whose animations begin at once: it keeps no queue.
class LodDynAgent_K final : public AnimatedAgent_K {
public:
    LodDynAgent_K()
    {
        AgentFlags.Clear(AgentFlag::SequencePlayer);
        AgentFlags.Set(AgentFlag::Dynamic);
    }

    static inline ClassBehaviors ClassTable{ &AnimatedAgent_K::ClassTable };
    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }
};
