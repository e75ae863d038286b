/*
 * Keeps, for the members of a swarm, lists of who stands closer than Room to whom. Start measures
 * each pair and orders the heap by due time, Advance measures again just the pairs that are due,
 * and GetPushOn reads the lists. Pairs and lists go by index, so positions must keep the order
 * given to Start.
 */
#include "Creatures/Groups/PairTable.h"

#include <algorithm>

void PairTable::Start(std::span<const Vec3f> positions)
{
    Clock = 0;
    Heap.clear();
    Close.assign(positions.size(), {});
    for (uint16_t second = 1; second < positions.size(); ++second) {
        for (uint16_t first = 0; first < second; ++first)
            Refresh(Heap.emplace_back(Pair{ 0, 0, first, second }), positions);
    }
    std::ranges::make_heap(Heap, IsLater);
}

void PairTable::Advance(std::span<const Vec3f> positions, float dt)
{
    Clock += dt;
    while (!Heap.empty() && Heap.front().Due <= Clock) {
        std::ranges::pop_heap(Heap, IsLater);
        // pop_heap has moved the due pair to the back, where its Due may change without upsetting
        // the order of the rest.
        Refresh(Heap.back(), positions);
        std::ranges::push_heap(Heap, IsLater);
    }
}

void PairTable::Refresh(Pair& pair, std::span<const Vec3f> positions)
{
    constexpr float shortestWait = 0.2f;

    // The old distance tells whether the pair is listed, so this must come before DistanceSq is
    // overwritten.
    if (pair.DistanceSq < Room * Room) {
        std::erase_if(Close[pair.First], [&](const Neighbour& close) { return close.Member == pair.Second; });
        std::erase_if(Close[pair.Second], [&](const Neighbour& close) { return close.Member == pair.First; });
    }
    const Vec3f offset     = positions[pair.First] - positions[pair.Second];
    const float distanceSq = offset.GetNorm2();
    // At a distance of 1.5 the wait is 2.25 seconds, or 4.5 when the pair has drifted apart.
    pair.Due               = Clock + K_MaxFloat(distanceSq > pair.DistanceSq ? 2 * distanceSq : distanceSq, shortestWait);
    pair.DistanceSq        = distanceSq;
    if (distanceSq < Room * Room) {
        const float distance = std::sqrt(distanceSq);
        const Vec3f away     = distance < K_Epsilon ? Vec3f() : offset / distance;
        Close[pair.First].push_back({ pair.Second, distance, away });
        Close[pair.Second].push_back({ pair.First, distance, -away });
    }
}

Vec3f PairTable::GetPushOn(int member, float most) const
{
    Vec3f push;
    if (member >= 0 && member < std::ssize(Close)) {
        for (const Neighbour& close : Close[static_cast<size_t>(member)])
            push += close.Away * K_MinFloat(Room - close.Distance, most);
    }
    return push;
}
