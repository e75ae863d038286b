// A ray costs the same in a small world and in one a hundred times larger, when both are equally full.

#include "tests/TestScene.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <random>

namespace {

constexpr float UnitsPerNode = 8;  // across
constexpr float RayLength    = 20;

/// Nanoseconds a ray takes, the best of several rounds.
double Measure(int nodesAcross)
{
    const float size = UnitsPerNode * static_cast<float>(nodesAcross);
    TestScene scene(size, nodesAcross);
    std::mt19937 random(1);
    std::uniform_real_distribution<float> place(-size / 2, size / 2);
    for (int i = 0; i < nodesAcross * nodesAcross; ++i)
        scene.AddBall({ place(random), 0, place(random) });
    scene.World->Update(0);

    std::vector<Segment> rays(20000);
    std::uniform_real_distribution<float> inside(-size / 2 + RayLength, size / 2 - RayLength), angle(0, 2 * K_Pi);
    for (Segment& ray : rays) {
        const Vec2f way = K_SinCos(angle(random));
        ray = { { inside(random), 0.5f, inside(random) }, RayLength, { way.x, 0, way.y }, 0 };
    }

    double best = 1e9;
    for (int round = 0; round < 60; ++round) {
        const auto start = std::chrono::steady_clock::now();
        for (const Segment& ray : rays) {
            CollisionHit_K hit;
            scene.World->QueryRay(ray, hit, { ~0u, 0 }, {});
        }
        const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count() / static_cast<double>(rays.size()));
    }
    return best;
}

} // namespace

int main()
{
    const double small = Measure(10), large = Measure(100);
    std::printf("a ray among 100 nodes: %.0f ns, among 10,000: %.0f ns, ratio %.2f (at most 1.5)\n", small, large, large / small);
    return large / small <= 1.5 ? 0 : 1;
}
