// The engine heap against the system allocator, on one recorded mix of allocations and frees as a game makes them.

#include "Base/Hi_MemoryManager_K.h"
#include "Base/Memory_K.h"
#include "Bench.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <random>
#include <vector>

namespace {

/// Allocates into a slot, or frees it when the size is 0.
struct Step {
    // Index into the blocks of Replay; a slot is used again once it has been freed.
    int      Slot;
    uint32_t Size;
};

/// A level loads, then lives: many small objects, some arrays, now and then a mesh or a texture.
std::vector<Step> Record(size_t stepCount)
{
    // The fixed seed gives the same steps in every run.
    std::mt19937 random(1);
    auto         below    = [&random](uint32_t limit) { return static_cast<uint32_t>(random() % limit); };
    auto         pickSize = [&] {
        // Of 1000 blocks about 700 have 16 to 255 bytes, 250 have 256 to 4095, 45 have 4096 to
        // 64095 and 5 have 65536 or more. None has 0, which would mean a free.
        const uint32_t kind = below(1000);
        if (kind < 700)
            return 16 + below(240);
        if (kind < 950)
            return 256 + below(3840);
        if (kind < 995)
            return 4096 + below(60'000);
        return 65'536 + below(1'000'000);
    };

    std::vector<Step> steps;
    std::vector<int>  live, unused;
    int               slots = 0;
    while (steps.size() < stepCount) {
        // The first 12000 of every 50000 steps allocate three times in four; in the rest frees
        // have a slight majority, so the number of live blocks sinks slowly.
        const bool loading = steps.size() % 50'000 < 12'000;
        if (live.empty() || below(100) < (loading ? 75u : 46u)) {
            if (unused.empty())
                unused.push_back(slots++);
            live.push_back(unused.back());
            unused.pop_back();
            steps.push_back({ live.back(), pickSize() });
        } else {
            // What came last often goes first.
            const size_t count = live.size();
            // Half the time any block, otherwise one of the last 32: with 100 live blocks, index
            // 68 to 99.
            const size_t index = below(2) ? below(count) : count - 1 - below(std::min<size_t>(count, 32));
            unused.push_back(live[index]);
            steps.push_back({ live[index], 0 });
            live[index] = live.back();
            live.pop_back();
        }
    }
    // Frees what is left, so a replay leaves nothing behind for the next one.
    for (int slot : live)
        steps.push_back({ slot, 0 });
    return steps;
}

template <class Alloc, class Free>
double Replay(const std::vector<Step>& steps, Alloc alloc, Free free)
{
    // There are never more slots than steps, so this is large enough, and it is made before the
    // clock starts.
    std::vector<void*> blocks(steps.size());
    const auto         start = std::chrono::steady_clock::now();
    for (const Step& step : steps) {
        void*& block = blocks[step.Slot];
        if (step.Size == 0) {
            free(block);
        } else {
            block = alloc(step.Size);
            // Touches the block, but at most 64 bytes, so that filling large ones doesn't hide the
            // allocator's time.
            std::memset(block, 1, std::min(step.Size, 64u));
        }
    }
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

int main()
{
    const std::vector<Step> steps = Record(100'000);
    Hi_MemoryManager_K      manager;
    if (!manager.Init())
        return 1;

    double engine = 1e9;
    double system = 1e9;
    for (int run = 0; run < 30; ++run) {
        engine = std::min(engine, Replay(
                                      steps, [](size_t size) { return K_Alloc(size); }, K_Free));
        system = std::min(system, Replay(steps, std::malloc, std::free));
    }
    std::fprintf(Results, "engine heap %.2f ms, system %.2f ms, ratio %.2f (at most 2)\n", engine, system, engine / system);
    return engine <= 2 * system ? 0 : 1;
}
