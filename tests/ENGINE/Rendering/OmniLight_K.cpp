/*
 * Checks how lamps are chosen for an object, summed into one direction and shaped into spots.
 * Lamps builds a small scene: Add places a lamp on a node, and Gather updates the world, turns the
 * lamps into records and lets K_GatherObjectLights pick from them. The choice stays in Context,
 * where K_SumLightDirections and the tests read it.
 */
#include "Rendering/OmniLight_K.h"

#include "Collision/ColBox_K.h"
#include "Collision/Primitives.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Lights/Omni_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

struct Lamps : TestScene {
    Omni_K& Add(const Vec3f& place, float range, uint32_t flags = 0)
    {
        Node_K* const node = AddNode(place);
        Omni_K&       omni = *New<Omni_K>("Omni_K").Get();
        omni.SetRange(range);
        omni.Flags.Set(FlagSet<ObjectFlag>::FromWord(flags));
        node->Object = &omni;
        Nodes.push_back(node);
        return omni;
    }
    int Gather(Node_K* node, const ColBox_K& box)
    {
        // Brings places and bounding spheres up to date; the records below are filled from them.
        World->Update(0);
        Records.clear();
        for (Node_K* lamp : Nodes)
            Records.push_back(K_FillOmniLightRecord(nullptr, lamp->BSphere, *lamp, 0));
        Context.Node       = node;
        Context.LightCount = 0;
        // Pointers are taken only once Records is complete, because a growing vector would move
        // the records. They hold until the next Gather clears them.
        for (const OmniLightRecord& record : Records)
            Context.Lights[Context.LightCount++] = &record;
        return K_GatherObjectLights(box, Context, false, { ~0u, 0 });
    }
    std::vector<Node_K*>         Nodes;
    std::vector<OmniLightRecord> Records;
    DrawContext_K                Context;
};

// Flag words that rank a lamp: First goes before Second, and Second before a lamp with neither.
constexpr uint32_t First = 0x10000000, Second = 0x2000000;

}  // namespace

TEST(OmniLight_K, ChoosesThreeByRankAmongThoseThatReach)
{
    Lamps          lamps;
    Node_K* const  node = lamps.AddBall({ 10, 0, 0 });
    const ColBox_K box  = ColBox_K::FromSphere({ 0, 0, 0, 1 });
    lamps.Add({ 11, 0, 0 }, 5);
    lamps.Add({ 90, 0, 0 }, 5, First);
    lamps.Add({ 12, 0, 0 }, 5);
    EXPECT_EQ(lamps.Gather(node, box), 3);  // as many as there is room for: nobody asks whether they reach

    lamps.Add({ 13, 0, 0 }, 5, Second);
    lamps.Add({ 14, 0, 0 }, 5, First);
    // Now there are five lamps for three places, so the one at 90 with range 5 drops out although
    // it is ranked First.
    ASSERT_EQ(lamps.Gather(node, box), 3);
    // Positions are relative to the object at 10: the lamp at 14 comes first with 4, then 13 with
    // 3, and of the two without rank the one at 11 with 1.
    EXPECT_NEAR(lamps.Context.Selected[0]->Position.x, 4, 1e-5f);
    EXPECT_NEAR(lamps.Context.Selected[1]->Position.x, 3, 1e-5f);
    EXPECT_NEAR(lamps.Context.Selected[2]->Position.x, 1, 1e-5f);
}

TEST(OmniLight_K, SumsDirectionsInTheObjectsSpace)
{
    Lamps         lamps;
    Node_K* const node = lamps.AddBall({ 10, 0, 0 });
    node->SetRotation(Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    lamps.Gather(node, {});
    // Without any lamp the direction is straight down. The turn about the up axis doesn't alter
    // it.
    EXPECT_TRUE(K_SumLightDirections(lamps.Context).ToVec3().IsEqual({ 0, -1, 0 }));

    // This lamp has no direction to the object; it must add nothing rather than spoil the sum with
    // a division by zero.
    lamps.Add({ 10, 0, 0 }, 5);  // in its very middle
    lamps.Add({ 10, 0, 2 }, 5);
    lamps.Gather(node, {});
    const Vec3f direction = K_SumLightDirections(lamps.Context).ToVec3();
    // The sum is in the object's space, so it is turned back to the world before comparing: from
    // the lamp at z = 2 to the object is -z.
    EXPECT_TRUE((node->WorldRot.RotateVec3(direction) - Vec3f{ 0, 0, -1 }).GetNorm() < 1e-4f);
}

TEST(OmniLight_K, ASpotIsBrightInsideItsCone)
{
    Lamps   lamps;
    Omni_K& spot = lamps.Add({ 0, 0, 0 }, 20);
    spot.SetSpot(0, 30);
    spot.SetSpot(20, 190);
    // An inner angle of 0 and an outer one of 190 are both refused, and the lamp stays an ordinary
    // one.
    EXPECT_FALSE(spot.IsSpot());
    spot.SetSpot(20, 30);
    ASSERT_TRUE(spot.IsSpot());
    // Scale and offset map the cosine to 1 at the inner angle and 0 at the outer. At 10 degrees
    // this gives about 1.6, so the value still needs a limit at 1.
    const auto light = [&](float degrees) { return std::cos(K_DegToRad(degrees)) * spot.SpotScale + spot.SpotOffset; };
    EXPECT_GE(light(10), 1);
    EXPECT_NEAR(light(20), 1, 1e-4f);
    EXPECT_NEAR(light(30), 0, 1e-4f);

    lamps.World->Update(0);
    const LightReach reach = K_FillOmniLightRecord(nullptr, lamps.Nodes[0]->BSphere, *lamps.Nodes[0], 0).GetReach();
    EXPECT_TRUE(K_SphereReachesLight({ 0, 0, -10, 1 }, reach));  // it shines backwards
    EXPECT_FALSE(K_SphereReachesLight({ 0, 0, 10, 1 }, reach));
    // Within the range of 20, but about 79 degrees off the axis and so well outside the cone.
    EXPECT_FALSE(K_SphereReachesLight({ 10, 0, -2, 1 }, reach));
}
