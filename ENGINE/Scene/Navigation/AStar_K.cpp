#include "Scene/Navigation/AStar_K.h"

namespace {

constexpr float StrayAhead = 2;  // a detour may lead so much farther from the start than where it leaves the way

}  // namespace

bool AStar_K::Search(GraphLevel_K& level, int start, int goal, float detour, CostSet set)
{
    Path.Clear(true);
    Path.Add(goal);
    const float distance = level.GetDistance(start, goal, set);
    const bool  reached  = distance < GraphLevel_K::Unreached;
    if (reached && start != goal) {
        float budget = detour * distance / 100;
        if (budget > 0)
            level.FloodUpTo(distance + budget + StrayAhead);

        Passed.assign(static_cast<size_t>(level.GetVertexCount()), false);
        Passed[goal] = true;
        int current  = goal;
        while (current != start && (current = FindStep(level, current, budget, set)) >= 0) {
            Passed[current] = true;
            if (current != start)
                Path.Add(current);
        }
        if (current < 0) {  // strayed into a corner: the plain way, then
            Path.SetSize(1, true);
            for (int before = level.GetVertexBefore(goal); before != start; before = level.GetVertexBefore(before))
                Path.Add(before);
        }
    }
    Path.Add(start);
    return reached;
}

/// The vertex before this one: on the cheapest way, or the first other one as long as there is something to waste.
int AStar_K::FindStep(const GraphLevel_K& level, int from, float& budget, CostSet set) const
{
    const float here     = level.GetKnownDistance(from);
    int         cheapest = -1;
    float       best     = GraphLevel_K::Unreached;
    for (const int vertex : level.GetVertex(from).Sources) {
        const float distance = level.GetKnownDistance(vertex);
        if (Passed[vertex] || distance >= GraphLevel_K::Unreached)
            continue;
        const float cost = level.GetCost(vertex, from, set);
        if (budget > 0 && distance < here + StrayAhead) {
            budget -= cost - (here - distance);
            return vertex;
        }
        if (distance + cost < best) {
            best     = distance + cost;
            cheapest = vertex;
        }
    }
    return cheapest;
}
