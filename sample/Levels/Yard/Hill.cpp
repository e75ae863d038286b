/*
 * Lays a strip of earth that winds up behind the yard, sets pairs of trees along its sides and
 * puts a bench near its far end. PathAt gives the middle of the path for a given z, and path,
 * trees and bench take their x from it, so a change to that curve moves them together.
 */
#include "Levels/Yard/Hill.h"

#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"

#include <cmath>

namespace {

constexpr float Foot = -HalfYard - 2.4f, Top = -14.2f;

/// Middle of the path that goes on behind the gate and winds up.
float PathAt(float z)
{
    // At Foot the cosine is 1 and its slope 0, so the path leaves the yard's middle without a
    // kink; further up it swings out by as much as 2.6.
    return PathMiddle(Foot) + 1.3f * (1 - std::cos((Foot - z) * 0.62f));
}

Shape MakeHillPath()
{
    constexpr float half = 0.36f, aboveGround = 0.012f;
    return Shape().Use("EARTH").Sheet(80, 4, { 9, 1 }, [](float u, float v) {
        const float z = std::lerp(Top, Foot, u), x = PathAt(z) + std::lerp(-half, half, v);
        // The small lift keeps the strip from flickering against the ground it follows.
        return Vec3f{ x, GroundHeight(x, z) + aboveGround, z };
    });
}

Shape MakeBench()
{
    Shape bench;
    bench.Use("TIMBER", 0.5f).Box({ -0.4f, 0.18f, -0.1f }, { 0.4f, 0.215f, 0.1f });
    bench.Beam({ -0.4f, 0.36f, 0.16f }, { 0.4f, 0.36f, 0.16f }, 0.04f);
    for (const float x : { -0.33f, 0.33f })
        bench.Beam({ x, 0.18f, 0.08f }, { x, 0.42f, 0.18f }, 0.018f)
            .Use("STONE", 0.6f)
            .Box({ x - 0.05f, -0.1f, -0.09f }, { x + 0.05f, 0.18f, 0.09f })
            .Use("TIMBER", 0.5f);
    return bench;
}

}  // namespace

Vec3f GetHillBench()
{
    return OnGround(PathAt(Top) + 0.2f, Top - 0.2f);
}

void AddHill(Level& yard)
{
    yard.Build(Unsolid(MakeHillPath()));
    yard.Build(MakeBench(), GetHillBench(), K_Pi);
    float turn = 0;
    for (float z = Foot - 0.8f; z > Top; z -= 1.3f)  // an avenue
        for (const float side : { -1.0f, 1.0f }) {
            // No random numbers: the running angle varies place, facing and size, and gives the
            // same avenue at each build.
            turn += 1.7f;
            const Vec3f place = OnGround(PathAt(z) + side * (1.15f + 0.25f * std::sin(turn)), z + 0.3f * std::cos(turn));
            PutWithShadow(yard, "TREE", place, turn)->Scale = 0.62f + 0.12f * std::sin(turn * 3);
        }
}
