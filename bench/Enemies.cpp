// What patrolling beetles add to a whole frame of the game: a thousand against 250, and far ones against near ones.

#include "Pieces/Enemies.h"
#include "Bench.h"
#include "Creatures/Creatures_G.h"
#include "Pieces/Ground.h"
#include "game/Pilot/Pilot.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr int   Many = 1000;
constexpr float Near = 2, Far = 20, LawnHalf = 31;

struct Cost {
    double Frame;  ///< milliseconds
    int    Spawned;
};

/// So many in a block ahead of the hero, from that distance on. The near ones are all there, wherever he looks.
Cost Measure(int count, float distance)
{
    constexpr int   columns = 40, frames = 120;
    constexpr float gap = 0.4f;

    Course course;
    PutLawn(course, LawnHalf);
    for (int i = 0; i < count; ++i) {
        const Vec3f place{ gap * static_cast<float>(i % columns - columns / 2), 0, distance + gap * static_cast<float>(i / columns) };
        PutBeetle(course, place).Define(distance == Near ? "SEE_DIST 0;FORCED" : "SEE_DIST 0");
    }
    Pilot pilot(course);
    pilot.Wait(2);

    std::vector<double> times;
    for (int frame = 0; frame < frames; ++frame) {
        const double start = platform::ApplicationTime();
        pilot.RunFrame();
        times.push_back((platform::ApplicationTime() - start) * 1000);
    }
    std::ranges::sort(times);
    return { times[frames / 2], Creatures_G::GetCreatureCount() - 1 };
}

}  // namespace

int main()
{
    const Cost none = Measure(0, Near), few = Measure(Many / 4, Near), many = Measure(Many, Near), far = Measure(Many, Far);

    const double growth = (many.Frame - none.Frame) / (few.Frame - none.Frame);
    const double relief = (far.Frame - none.Frame) / (many.Frame - none.Frame);
    std::fprintf(Results, "a frame without enemies: %.2f ms; with %d: %.2f ms; with %d: %.2f ms; with %d far ones: %.2f ms\n", none.Frame,
                 few.Spawned, few.Frame, many.Spawned, many.Frame, Many, far.Frame);
    std::fprintf(Results, "four times as many enemies: %.2f times as long (at most 5)\n", growth);
    std::fprintf(Results, "far ones cost %.2f of near ones (at most 0.2)\n", relief);
    return many.Spawned == Many && growth <= 5 && relief <= 0.2 ? 0 : 1;
}
