#pragma once

#include "Scene/Navigation/GraphLevel_K.h"

/// Finds the way between two places of a navigation graph: the cheapest one, or one that strays from it.
class AStar_K {
public:
    /// The detour is what the way may cost beyond the cheapest one, in percent of it.
    /// False when no way leads there: then the path is the goal and the start.
    bool Search(GraphLevel_K& level, int start, int goal, float detour = 0, CostSet set = CostSet::Ordinary);

    /// From the goal back to the start, both included; twice the same vertex when they are one.
    const DynArray_K<int>& GetPath() const { return Path; }

private:
    int FindStep(const GraphLevel_K& level, int from, float& budget, CostSet set) const;

    DynArray_K<int>   Path;
    std::vector<bool> Passed;  ///< vertices of the path
};
