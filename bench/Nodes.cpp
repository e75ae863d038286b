// What moving nodes costs beside the matrix products that it can't do without.

#include "tests/TestScene.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

namespace {

constexpr int NodeCount = 1000;

template <class Work>
double BestOf(int rounds, Work&& work)
{
    double best = 1e9;
    for (int i = 0; i < rounds; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work(i);
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
        best = std::min(best, time.count());
    }
    return best;
}

} // namespace

int main()
{
    TestScene scene;
    std::vector<Node_K*> nodes;
    for (int i = 0; i < NodeCount; ++i)
        nodes.push_back(scene.AddBall({ static_cast<float>(i % 32) * 3.7f - 60, 0, static_cast<float>(i / 32) * 3.7f - 60 }));
    scene.World->Update(0);

    const double moving = BestOf(300, [&](int round) {
        gData.MatrixBuffer->SwapFrames();
        for (Node_K* node : nodes) {
            node->LocalPos.x += round % 100 < 50 ? 0.1f : -0.1f;  // a brisk walk, now and then into another cell
            node->InvalidateTransform();
        }
        scene.World->GetRoot()->UpdateTransform();
    });

    std::vector<Mat4x4> results(NodeCount);
    const Mat4x4 father = scene.World->GetRoot()->GetWorldMatrix();
    const double products = BestOf(300, [&](int) {
        for (int i = 0; i < NodeCount; ++i)
            results[i] = Mat4x4::FromTRUniform(nodes[i]->LocalPos, nodes[i]->LocalRot, nodes[i]->LocalScale) * father;
    });

    std::printf("moving %d nodes: %.0f us, their matrix products: %.0f us, ratio %.2f (at most 4)\n", NodeCount, moving, products,
                moving / products);
    return moving / products <= 4 ? 0 : 1;
}
