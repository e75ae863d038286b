// STAND-IN
#pragma once

#include "Creatures/BaseAgent_G.h"

#include <span>

/// A ball to walk on.
class IT_BallWalk_G : public AgentClassOf<IT_BallWalk_G, BaseAgent_G> {
public:
    static std::span<IT_BallWalk_G* const> GetAll() { return {}; }
};
