// STAND-IN
#pragma once

#include "Creatures/WeightedChoice.h"
#include "Kernel/BaseObject_K.h"

#include <span>
#include <vector>

class Game_K;
class Node_K;
struct MissionStatus;

/// One spline of the network that guards wander along.
struct WanderingStep {
    /// What happens at one of its ends.
    struct Section {
        int                         Action     = -1;
        float                       Wait       = 0;
        const MissionStatus*        MustBeWon  = nullptr;
        const MissionStatus*        MustBeOpen = nullptr;
        std::vector<WeightedChoice> Next;
    };
    HandleTo<Node_K> Spline;
    Section          Start, End;
};

class WanderingPath_G : public BaseObject_K {
public:
    void                           OnGameStart(HandleTo<Game_K> game) {}
    void                           Clear() {}
    std::span<const WanderingStep> GetSteps() const { return {}; }
};
