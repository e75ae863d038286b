#pragma once

#include "Kernel/Handle_K.h"

#include <span>

class Node_K;

/// One of the splines that may follow another, and how likely it is.
struct WeightedChoice {
    float            Weight = -1;  ///< below 0: none was given
    HandleTo<Node_K> Spline;
};

/// Those without a weight share what the others leave of 1.
void NormalizeWeights(std::span<WeightedChoice> choices);
/// The last one takes whatever the others leave. Null, and no number drawn, for an empty list.
HandleTo<Node_K> PickWeighted(std::span<const WeightedChoice> choices);
