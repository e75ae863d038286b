// What moving nodes costs beside the matrix products that it can't do without.

#include "Bench.h"
#include "tests/TestScene.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace {

constexpr int NodeCount = 1000;

// Runs the work once and lowers best to its time in microseconds if that was quicker, so best must
// start above any real time. The minimum drops the rounds that something else on the machine
// slowed down.
template <class Work>
void KeepBest(double& best, Work&& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
    best                                                 = std::min(best, time.count());
}

}  // namespace

int main()
{
    TestScene            scene;
    std::vector<Node_K*> nodes;
    for (int i = 0; i < NodeCount; ++i)
        nodes.push_back(scene.AddBall({ static_cast<float>(i % 32) * 3.7f - 60, 0, static_cast<float>(i / 32) * 3.7f - 60 }));
    scene.World->Update(0);

    // In turns, so that both meet the same disturbances.
    std::vector<Mat4x4> results(NodeCount);
    // A copy taken once will do, as the loop moves only the balls and leaves the root where it is.
    const Mat4x4        father = scene.World->GetRoot()->GetWorldMatrix();
    double              moving = 1e9, products = 1e9;
    for (int round = 0; round < 1000; ++round) {
        KeepBest(moving, [&] {
            gData.MatrixBuffer->SwapFrames();
            for (Node_K* node : nodes) {
                // Fifty rounds forward make 5 units, the next fifty go back, so the balls stay
                // near their places however many rounds there are.
                node->LocalPos.x += round % 100 < 50 ? 0.1f : -0.1f;  // a brisk walk, now and then into another cell
                node->InvalidateTransform();
            }
            scene.World->GetRoot()->UpdateTransform();
        });
        KeepBest(products, [&] {
            // Reads the positions that the timed move just left, so both sides compute from the
            // same input.
            for (int i = 0; i < NodeCount; ++i)
                results[i] = Mat4x4::FromTRUniform(nodes[i]->LocalPos, nodes[i]->LocalRot, nodes[i]->LocalScale) * father;
        });
    }

    std::fprintf(Results, "moving %d nodes: %.0f us, their matrix products: %.0f us, ratio %.2f (at most 4)\n", NodeCount, moving, products,
                 moving / products);
    return moving / products <= 4 ? 0 : 1;
}
