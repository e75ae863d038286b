#pragma once

#include "Agents/AnimatedAgent_K.h"
#include "Agents/Messages.h"

/// Stands for something that only idles until it is touched: then it reacts once, and idles again.
class SkinAgent_K : public AgentClassOf<SkinAgent_K, AnimatedAgent_K> {
public:
    SkinAgent_K();

    virtual int                   RunSkin(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&SkinAgent_K::RunSkin> };
};
