#pragma once

#include "Agents/AnimatedAgent_K.h"

/// Stands for something that only idles until it is touched: then it reacts once, and idles again.
class SkinAgent_K : public AnimatedAgent_K {
public:
    SkinAgent_K();

    static ClassBehaviors ClassTable;
    static void RegisterBehaviors();
    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }

    virtual int RunSkin(int code, BehaviorEntry& entry);

    static const BehaviorHandler SkinBehavior;

    // Its messages.
    static constexpr int MsgReact = 75;
    static constexpr int MsgCalm  = 76;  ///< to itself, when the reaction has been played
};
