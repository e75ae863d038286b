// STAND-IN
#pragma once

#include "Agents/AnimatedAgent_K.h"

#include <span>

/// A human who stands at a post and watches for the hero.
class GuardAgent_G : public AgentClassOf<GuardAgent_G, AnimatedAgent_K> {
public:
    static std::span<GuardAgent_G* const> GetAll() { return {}; }
};
