#include "Scene/Occluder_K.h"

#include "Scene/Camera_K.h"
#include "Scene/Viewport_K.h"
#include "TestRooms.h"
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

/// A camera in the first of three rooms, at the height of one metre, that looks towards the others.
class Occluders : public testing::Test {
protected:
    Occluders()
    {
        Node   = Scene.AddNode({ 5, 1, 5 });
        Camera = Scene.New<Camera_K>("Camera_K").Get();
        Node->Object = Camera;
        Camera->SetTarget({ 20, 1, 5 });
        Viewport.SetRect(0, 0, 800, 600);
        Viewport.SetCamera(Node);
        Scene.World->GetRoot()->UpdateTransform();
        Viewport.UpdateProjection();
        gData.EngineFlags.Set(EngineFlag::Occluders);
    }
    ~Occluders() override { gData.EngineFlags.Clear(EngineFlag::Occluders); }

    void LookThrough(const Block& rooms)
    {
        Block block = rooms;
        block.Add(0u).Add(0u);
        auto& zone = *Scene.New<Occluder_K>("Occluder_K").Get();
        ReadCursor_K cursor(block.Bytes);
        zone.Load(cursor);
        EXPECT_FALSE(cursor.Failed());
        Camera->UpdateOccluders(zone);
    }
    bool Sees(const Vec3f& place) const { return !Camera->IsOccluded({ place.x, place.y, place.z, 0.5f }); }

    TestScene  Scene;
    Node_K*    Node;
    Camera_K*  Camera;
    Viewport_K Viewport;
};

constexpr uint16_t AllWalls = 0xAA;

TEST_F(Occluders, HideWhatStandsBehindHighWalls)
{
    LookThrough(MakeRooms(5, AllWalls));
    EXPECT_TRUE(Camera->GetFootprint().IsApplied);
    EXPECT_TRUE(Sees({ 8, 1, 5 }));
    EXPECT_FALSE(Sees({ 15, 1, 5 }));
    EXPECT_FALSE(Sees({ 25, 1, 5 }));
    EXPECT_FALSE(Sees({ -20, 1, 5 }));
    EXPECT_LT(Camera->GetOccludedFar(), 8);
    EXPECT_GT(Camera->GetOccludedFar(), 5);
    EXPECT_LT(Camera->GetFootprintRect().z, 10.1f);
}

TEST_F(Occluders, DontHideWhatIsBehindLowWallsOrWhenTheyAreOff)
{
    LookThrough(MakeRooms(1.2f, AllWalls));
    EXPECT_TRUE(Sees({ 25, 1, 5 }));
    EXPECT_FLOAT_EQ(Camera->GetFootprintRect().z, 65);

    gData.EngineFlags.Clear(EngineFlag::Occluders);
    LookThrough(MakeRooms(5, AllWalls));
    EXPECT_TRUE(Sees({ 25, 1, 5 }));
    EXPECT_FALSE(Camera->GetFootprint().IsApplied);
}

TEST_F(Occluders, OpenWaysLeadOn)
{
    // The side towards the next room is open (its code is the third of the four walked); the rest are walls.
    const std::vector<SplineZone_K::Link> links{ { 10, 5, 1, 0 } };
    LookThrough(MakeRooms(5, 0x9A, links));
    EXPECT_TRUE(Sees({ 15, 1, 5 }));
}

TEST(OcclusionPolygon, KnowsWhatItCovers)
{
    OcclusionPolygon view;
    const std::array<Vec2f, 4> points{ Vec2f{ 0, 0 }, Vec2f{ -10, 10 }, Vec2f{ 0, 5 }, Vec2f{ 10, 10 } };
    const std::array<Vec2f, 4> turned{ points[0], points[3], points[2], points[1] };
    ASSERT_NE(OcclusionPolygon().Set(points), OcclusionPolygon().Set(turned));  // one sense only
    if (!view.Set(points))
        view.Set(turned);
    EXPECT_TRUE(view.ContainsPoint({ 0, 4 }));
    EXPECT_FALSE(view.ContainsPoint({ 0, 6 }));
    EXPECT_TRUE(view.ContainsPoint({ -8, 8.5f }));
    EXPECT_FALSE(view.ContainsPoint({ 0, -1 }));
    EXPECT_TRUE(view.IsCircleHidden({ 0, 8 }, 1));
    EXPECT_FALSE(view.IsCircleHidden({ 0, 8 }, 3));
    EXPECT_TRUE(view.IsRectHidden({ -1, 8 }, { 1, 9 }));
    EXPECT_FALSE(view.IsRectHidden({ -1, -1 }, { 1, 1 }));
}

} // namespace
