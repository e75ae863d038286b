#pragma once

#include "Agents/AnimatedAgent_K.h"

/// A rotten board: shakes when a player steps on it, gives way a second later, and is back after five.
class IT_TIMED_PLATFORM_G : public AgentClassOf<IT_TIMED_PLATFORM_G, AnimatedAgent_K> {
public:
    IT_TIMED_PLATFORM_G() { Kind.Set(AgentKind::TimedPlatform); }

    void Reset() override;

    int CycleBehavior(int code, BehaviorEntry& entry);
    /// Waits until it has come back.
    int RearmBehavior(int code, BehaviorEntry& entry);

    static constexpr BehaviorList OwnBehaviors{
        &K_Behavior<&IT_TIMED_PLATFORM_G::CycleBehavior>,
        &K_Behavior<&IT_TIMED_PLATFORM_G::RearmBehavior>,
    };

private:
    void SetSolid(bool solid);
};
