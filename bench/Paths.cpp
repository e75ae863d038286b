// A search for a way against the plain method: the distance of every place from the start, then back from the goal.

#include "Bench.h"
#include "Scene/Navigation/AStar_K.h"

#include <chrono>
#include <cstdio>
#include <queue>
#include <random>

namespace {

// Places on each side of a square grid. Vertex i lies in row i / Side and column i % Side.
constexpr int Side = 100;

GraphLevel_K MakeLevel(std::mt19937& random)
{
    GraphLevel_K level;
    for (int i = 0; i < Side * Side; ++i)
        level.AddVertex({ static_cast<float>(i / Side), 0, static_cast<float>(i % Side) });
    const auto connect = [&](int a, int b) {
        // Leaves out about one connection in five, so ways have to bend around gaps, and a place
        // may even be cut off.
        if (random() % 5 == 0)
            return;  // a wall
        level.AddEdge(a, b, true);
        // From 10 to 19, drawn once and set for both directions, so a way costs the same there and
        // back.
        const auto cost = static_cast<float>(10 + random() % 10);
        level.SetCost(a, b, CostSet::Ordinary, cost);
        level.SetCost(b, a, CostSet::Ordinary, cost);
    };
    for (int i = 0; i < Side * Side; ++i) {
        // Each place connects only to the next in its row and the one in the next row, so no pair
        // comes up twice. The last in a row is skipped: 99 + 1 would be 100, which begins the next
        // row.
        if (i % Side + 1 < Side)
            connect(i, i + 1);
        if (i + Side < Side * Side)
            connect(i, i + Side);
    }
    return level;
}

// Dijkstra's method without a stop at the goal: it settles every place that can be reached, then
// follows before from the goal back to the start.
float PlainSearch(const GraphLevel_K& level, int start, int goal, std::vector<int>& path)
{
    std::vector<float> distances(static_cast<size_t>(level.GetVertexCount()), 1e10f);
    std::vector<int>   before(distances.size(), -1);
    // With std::greater the smallest distance is on top, which the method relies on: a place is
    // final when it is first taken out.
    std::priority_queue<std::pair<float, int>, std::vector<std::pair<float, int>>, std::greater<>> open;
    distances[start] = 0;
    open.push({ 0, start });
    while (!open.empty()) {
        const auto [distance, vertex] = open.top();
        open.pop();
        // The queue can't lower an entry, so a better distance is pushed as a second one. The
        // older, longer entry surfaces later and is skipped here.
        if (distance > distances[vertex])
            continue;
        for (const GraphLevel_K::Neighbour& neighbour : level.GetVertex(vertex).Neighbours) {
            const float next = distance + neighbour.Costs[0];
            if (next < distances[neighbour.Vertex]) {
                distances[neighbour.Vertex] = next;
                before[neighbour.Vertex]    = vertex;
                open.push({ next, neighbour.Vertex });
            }
        }
    }
    path.clear();
    // The path runs from goal to start, whose -1 ends it. A goal that wasn't reached also has -1
    // and gives a path of itself alone.
    for (int vertex = goal; vertex >= 0; vertex = before[vertex])
        path.push_back(vertex);
    return distances[goal];
}

}  // namespace

int main()
{
    // The fixed seed gives the same grid and the same ways in every run, so that runs can be
    // compared.
    std::mt19937                     random(2);
    GraphLevel_K                     level = MakeLevel(random);
    std::vector<std::pair<int, int>> ways(300);
    for (auto& [from, to] : ways) {
        from = static_cast<int>(random() % (Side * Side));
        to   = static_cast<int>(random() % (Side * Side));
    }

    // Each round goes through all the ways, and the quickest round counts, as the average for one
    // way in microseconds.
    const auto measure = [&](auto&& search) {
        double best = 1e9;
        for (int round = 0; round < 7; ++round) {
            const auto begin = std::chrono::steady_clock::now();
            for (const auto& [from, to] : ways)
                search(from, to);
            const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - begin;
            best                                                 = std::min(best, time.count() / static_cast<double>(ways.size()));
        }
        return best;
    };
    // The search object and the path are shared by all calls, so storage they keep needn't be
    // allocated for each way.
    AStar_K          search;
    std::vector<int> path;
    const double     ours  = measure([&](int from, int to) { search.Search(level, from, to); });
    const double     plain = measure([&](int from, int to) { PlainSearch(level, from, to, path); });
    std::fprintf(Results, "a way among %d places: %.0f us, the plain method: %.0f us, ratio %.2f (at most 1)\n", Side * Side, ours, plain,
                 ours / plain);
    return ours <= plain ? 0 : 1;
}
