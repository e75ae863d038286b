#pragma once

#include "Agents/Agent_K.h"

/// What animated agents and cut-scenes have in common: a class of their own.
class AnimatedMsgAgent_K : public Agent_K {
public:
    static ClassBehaviors ClassTable;
    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }
};
