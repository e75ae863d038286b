#pragma once

#include "Agents/Agent_K.h"

/// What animated agents and cut-scenes have in common: a class of their own.
class AnimatedMsgAgent_K : public AgentClassOf<AnimatedMsgAgent_K, Agent_K> {
public:
};
