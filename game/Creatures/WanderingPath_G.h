#pragma once

#include "Creatures/WeightedChoice.h"
#include "Kernel/BaseObject_K.h"
#include "Vocabulary/SceneManager_G.h"

#include <vector>

struct MissionStatus;

/// One spline of the network that guards wander along.
struct WanderingStep {
    /// What happens at one of its ends.
    struct Section {
        int                         Action     = -1;  ///< which animation; -1: none
        float                       Wait       = 0;   ///< seconds
        const MissionStatus*        MustBeWon  = nullptr;
        const MissionStatus*        MustBeOpen = nullptr;
        std::vector<WeightedChoice> Next;
    };
    HandleTo<Node_K> Spline;
    Section          Start, End;
};

/// Collects that network from the texts of a world's splines:
///
///     WANDERING; START; WAIT 2; ANIM 0; SPLINE LANE; END; WAIT_M_WON MISSION_GOTO1; SPLINE YARD 0.7; SPLINE LANE
class WanderingPath_G : public BaseObject_K, public SceneManager_G {
public:
    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override { Steps = {}; }

    /// Guards know a step by its place here: one whose spline has gone stays, empty, until another takes its place.
    std::span<const WanderingStep> GetSteps() const { return Steps; }

private:
    void AddStep(Node_K& spline);

    std::vector<WanderingStep> Steps;
};
