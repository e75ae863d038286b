/*
 * Completes a list of weights and draws one spline from it by adding them up.
 */
#include "Creatures/WeightedChoice.h"

#include "Base/Random_K.h"

void NormalizeWeights(std::span<WeightedChoice> choices)
{
    float given   = 0;
    int   sharers = 0;
    for (const WeightedChoice& choice : choices) {
        if (choice.Weight > 0)
            given += choice.Weight;
        else
            ++sharers;
    }
    // Weights of 0.7, -1 and -1 become 0.7, 0.15 and 0.15. No division by 0: whoever gets here was
    // counted as a sharer.
    for (WeightedChoice& choice : choices)
        if (choice.Weight < 0)
            choice.Weight = (1 - given) / static_cast<float>(sharers);
}

HandleTo<Node_K> PickWeighted(std::span<const WeightedChoice> choices)
{
    if (choices.empty())
        return {};
    // With 0.7 and 0.3, a draw of 0.75 passes the first and takes the second.
    const float draw = K_Rand();
    float       sum  = 0;
    for (const WeightedChoice& choice : choices.first(choices.size() - 1))
        if (draw < (sum += choice.Weight))
            return choice.Spline;
    return choices.back().Spline;
}
