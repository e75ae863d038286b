/*
 * Checks which points a sector of a flat disc contains and what distance it reports, with the node
 * moved 10 along x so that points must be taken relative to it.
 */
#include "Scene/Particles/Emiter_K.h"

#include "TestScene.h"

#include <gtest/gtest.h>

TEST(Emiter_K, IsASectorOfADisc)
{
    TestScene     scene;
    Emiter_K&     volume = *scene.New<Emiter_K>("Emiter_K").Get();
    Node_K* const node   = scene.AddNode({ 10, 0, 0 });
    node->Object         = &volume;
    scene.World->GetRoot()->UpdateTransform();
    volume.Radius = 2;
    volume.Height = 2;

    constexpr float right = 1.5707964f;
    struct Case {
        float Angle, Width;
        Vec3f Point;
        bool  Inside;
    };
    // Angle is the whole opening, centred on +z: a right angle gives 45 degrees to either side, so
    // (-1, 1.1) is in and (1, 0.9) is out. Height 2 reaches 1 up.
    const Case cases[] = {
        { right, 0, { 0, 0, 2 }, true },         { right, 0, { 0, 1, 2 }, true },          { right, 0, { 0, 1.01f, 1 }, false },
        { right, 0, { 0, 0, 2.01f }, false },    { right, 0, { 1, 0, 0.9f }, false },      { right, 0, { -1, 0, 1.1f }, true },
        { right, 0, { 0, 0, -1 }, false },       { right, 2, { 0.9f, 0, 0.1f }, true },    { right, 2, { 0.9f, 0, -0.1f }, false },
        { 3 * right, 0, { 1, 0, -0.9f }, true }, { 3 * right, 0, { 0.5f, 0, -1 }, false },
    };
    for (const Case& c : cases) {
        volume.Angle = c.Angle;
        volume.Width = c.Width;
        float out    = -1;
        EXPECT_EQ(volume.ContainsPoint(*node, c.Point + Vec3f{ 10, 0, 0 }, &out), c.Inside) << c.Point.x << " " << c.Point.z;
        // The share of the radius is given for points outside too: 2.01 / 2 = 1.005.
        EXPECT_NEAR(out, c.Point.GetNormXZ() / 2, 1e-5f);
    }
}
