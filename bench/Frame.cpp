// A frame over empty managers, as a share of a frame at 60 Hz. Wanted: under a thousandth.

#include "Bench.h"
#include "TestEngine.h"
#include "platform/Clock.h"

#include <cstdio>

int main()
{
    constexpr int frames = 100'000;

    TestEngine   engine;
    const double start = platform::ApplicationTime();
    engine.RunFrames(frames);
    const double frame = (platform::ApplicationTime() - start) / frames;
    std::fprintf(Results, "empty frame / frame at 60 Hz: %.6f (%.2f us)\n", frame * 60, frame * 1e6);
}
