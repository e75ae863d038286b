/*
 * Loads zones of walled rooms and checks what a camera inside them no longer sees. A fixture sets
 * up the camera and viewport; each camera test then updates the occluders from a zone before it
 * asks about spheres, the footprint or hidden cells, since the answers come from that update. The
 * second fixture adds rooms through the writer, for cells, nodes and sound paths. The polygon is
 * tested without a scene.
 */
#include "Scene/Occluder_K.h"

#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "TestRecords.h"
#include "TestRooms.h"
#include "TestScene.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

/// A camera in the first of three rooms, at the height of one metre, that looks towards the others.
class Occluders : public testing::Test {
protected:
    Occluders()
    {
        Node         = Scene.AddNode({ 5, 1, 5 });
        Camera       = Scene.New<Camera_K>("Camera_K").Get();
        Node->Object = Camera;
        Camera->SetTarget({ 20, 1, 5 });
        Viewport.SetRect(0, 0, 800, 600);
        Viewport.SetCamera(Node);
        Scene.World->GetRoot()->UpdateTransform();
        Viewport.UpdateProjection();
        gData.EngineFlags.Set(EngineFlag::Occluders);
    }
    // The flag lives in global data and would otherwise stay set for the tests that follow.
    ~Occluders() override { gData.EngineFlags.Clear(EngineFlag::Occluders); }

    // Appends two zeros to the room bytes, loads a fresh zone from them and gives it to the
    // camera, so a second call in one test replaces the first view.
    void LookThrough(const Block& rooms)
    {
        Block block = rooms;
        block.Add(0u).Add(0u);
        auto&        zone = *Scene.New<Occluder_K>("Occluder_K").Get();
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

// Two bits for each of four sides, lowest pair first: 0xAA is 10 10 10 10, a wall on every side.
constexpr uint16_t AllWalls = 0xAA;

TEST_F(Occluders, HideWhatStandsBehindHighWalls)
{
    LookThrough(MakeRooms(5, AllWalls));
    EXPECT_TRUE(Camera->GetFootprint().IsApplied);
    EXPECT_TRUE(Sees({ 8, 1, 5 }));
    EXPECT_FALSE(Sees({ 15, 1, 5 }));
    EXPECT_FALSE(Sees({ 25, 1, 5 }));
    EXPECT_FALSE(Sees({ -20, 1, 5 }));
    // The wall ahead is 5 away and the corners at its ends hypot(5, 5) = 7.07, so the limit falls
    // between 5 and 8.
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
    // From the lowest pair up, 0x9A reads 2, 2, 1, 2. The 1 is the opening, through which the
    // place at x = 15 comes into view.
    LookThrough(MakeRooms(5, 0x9A, links));
    EXPECT_TRUE(Sees({ 15, 1, 5 }));
}

/// The camera's room, a solid block and a room behind that, in a row along x; and a loft over the first two.
class OccluderCells : public Occluders {
protected:
    OccluderCells()
    {
        const auto room = [](float from, float to, float top, bool isSolid) {
            return writer::Zone::Room{ { { from, top, 0 }, { from, top, 10 }, { to, top, 10 }, { to, top, 0 } }, top, isSolid };
        };
        writer::BigFile file;
        writer::AddOccluder(file, "WALLS",
                            { .Rooms = { room(0, 10, 5, false), room(10, 20, 5, true), room(20, 30, 5, false), room(0, 15, 9, false) } });
        EXPECT_EQ(LoadRecords(Scene, file), "");
        Zone = dynamic_cast<Occluder_K*>(Scene.FindResource(K_NameCrc("WALLS")).GetObject());
    }

    /// Two units deep, across the middle of the rooms.
    Node_K& AddBeam(float from, float to, float z = 5)
    {
        Node_K& node                 = *Scene.AddBall({ (from + to) / 2, 1, z });
        node.Object->Box.HalfExtents = { (to - from) / 2, 1, 1 };
        Scene.World->GetRoot()->UpdateTransform();
        return node;
    }

    Occluder_K* Zone;
};

// An empty list means that the beam isn't wholly inside: 28 to 32 runs past the end at x = 30, and
// the one at z = 9.5 reaches 10.5, past the edge at 10.
TEST_F(OccluderCells, EncloseWhatLiesWhollyInThem)
{
    const struct {
        float                 From, To, Z;
        std::vector<uint16_t> Cells;
    } cases[] = {
        { 2, 4, 5, { 0 } },        { 8, 12, 5, { 0, 1 } },  // the loft doesn't hang together with them
        { 8, 22, 5, { 0, 1, 2 } },                          // no corner of it lies in the second
        { 28, 32, 5, {} },         { 22, 24, 9.5f, {} },   { 50, 52, 5, {} },
    };
    for (const auto& c : cases) {
        const Node_K& beam = AddBeam(c.From, c.To, c.Z);
        EXPECT_EQ(Zone->FindEnclosingCells(beam.Object->Box.Transform(beam.GetWorldMatrix())), c.Cells) << c.From << " to " << c.To;
    }
}

TEST_F(OccluderCells, HideANodeWhenAllOfItsOwnAreHidden)
{
    const auto isHidden = [&](Node_K& node) {
        // The answer compares the node's recorded cells with the camera's hidden ones, so both are
        // renewed first. One visible cell is enough to show a node: 18 to 22 reaches into the
        // hidden room, but also lies in the block that is seen.
        Zone->BuildNodeCells(node);
        Camera->UpdateOccluders(*Zone);
        return Zone->IsNodeHidden(node, Camera->GetHiddenCells());
    };
    Node_K& behind = AddBeam(22, 24);
    EXPECT_FALSE(isHidden(AddBeam(6, 8)));
    EXPECT_FALSE(isHidden(AddBeam(12, 14))) << "the block itself is seen";
    EXPECT_FALSE(isHidden(AddBeam(18, 22)));
    EXPECT_FALSE(isHidden(AddBeam(28, 32))) << "nothing is known of it";
    EXPECT_TRUE(isHidden(behind));

    // An index that isn't this zone's has to count as visible.
    behind.VisibilityIndex = 0x7FFFFFFF;  // of another level
    EXPECT_FALSE(Zone->IsNodeHidden(behind, Camera->GetHiddenCells()));

    // Scaled by 20 around x = 15, the box spans x from 5 to 25. The count is 1 because one room
    // there is solid; once that is open, the beam behind it is seen.
    ASSERT_EQ(Zone->OpenCellsInBox(AddBeam(0, 1).Object->Box.Transform(Mat4x4::FromTRS({ 15, 0, 5 }, {}, { 20, 20, 20 }))), 1);
    EXPECT_FALSE(isHidden(behind));
}

TEST_F(OccluderCells, MakeASoundAsFarAsItsWayIsLongFromAboveToo)
{
    const Vec3f listener{ 9.5f, 4, 1 }, source{ 10.5f, 0, 1 };
    // Both points are 0.5 from the side at x = 10 and 4 along z from its middle, which makes two
    // legs of 4.03. The result is a factor on the straight distance, here sqrt(17) = 4.12 with the
    // height in it, so the product must give 8.06 again.
    const float throughTheDoor = 2 * std::hypot(0.5f, 4.0f);
    EXPECT_NEAR(Zone->FindSoundPath(listener, source) * Vec3f::Distance(listener, source), throughTheDoor, 0.01f);
}

TEST_F(Occluders, ALongWallThatRunsPastTheCameraHidesNothingBeyondItsEnd)
{
    constexpr float          top = 5;
    const writer::Zone::Room corridor{ { { -2, top, -20 }, { -2, top, 20 }, { 2, top, 20 }, { 2, top, -20 } }, top };
    // The corridor's end corners are listed in the hall's outline too, so that the mouth is a side
    // both rooms share.
    const writer::Zone::Room hall{
        { { -30, top, 20 }, { -30, top, 55 }, { 30, top, 55 }, { 30, top, 20 }, { 2, top, 20 }, { -2, top, 20 } }, top
    };
    writer::BigFile file;
    writer::AddOccluder(file, "WALLS", { .Rooms = { corridor, hall } });
    ASSERT_EQ(LoadRecords(Scene, file), "");
    const auto& zone = *dynamic_cast<Occluder_K*>(Scene.FindResource(K_NameCrc("WALLS")).GetObject());

    Node->SetWorldPosition({ 0, 1, 0 });
    for (const float degrees : { -15.0f, -10.0f, -7.0f, 0.0f, 7.0f, 10.0f, 15.0f }) {
        Camera->SetTarget({ 10 * std::tan(degrees * K_Pi / 180), 1, 10 });
        Node->InvalidateTransform();
        Node->UpdateTransform();
        Viewport.UpdateProjection();
        Camera->UpdateOccluders(zone);
        // The mouth at z = 20 reaches 2 to either side, so the view widens by 0.1 per unit: to 5
        // at z = 50, which takes in 3.6, and to 4 at z = 40, which leaves out a sphere that begins
        // at 5.5.
        for (const float side : { -1.0f, 1.0f }) {
            EXPECT_TRUE(Sees({ side * 3.6f, 1, 50 })) << degrees;
            EXPECT_FALSE(Sees({ side * 6, 1, 40 })) << degrees;
        }
    }
}

TEST(OcclusionPolygon, KnowsWhatItCovers)
{
    OcclusionPolygon           view;
    const std::array<Vec2f, 4> points{ Vec2f{ 0, 0 }, Vec2f{ -10, 10 }, Vec2f{ 0, 5 }, Vec2f{ 10, 10 } };
    const std::array<Vec2f, 4> turned{ points[0], points[3], points[2], points[1] };
    ASSERT_NE(OcclusionPolygon().Set(points), OcclusionPolygon().Set(turned));  // one sense only
    if (!view.Set(points))
        view.Set(turned);
    // The shape is an arrowhead with a notch down to (0, 5), and what lies in the notch is
    // outside. The circle at (0, 8) is 2.68 from the nearest edge, so radius 1 is hidden and
    // radius 3 is not. A test against the convex hull would get these wrong.
    EXPECT_TRUE(view.ContainsPoint({ 0, 4 }));
    EXPECT_FALSE(view.ContainsPoint({ 0, 6 }));
    EXPECT_TRUE(view.ContainsPoint({ -8, 8.5f }));
    EXPECT_FALSE(view.ContainsPoint({ 0, -1 }));
    EXPECT_TRUE(view.IsCircleHidden({ 0, 8 }, 1));
    EXPECT_FALSE(view.IsCircleHidden({ 0, 8 }, 3));
    EXPECT_TRUE(view.IsRectHidden({ -1, 8 }, { 1, 9 }));
    EXPECT_FALSE(view.IsRectHidden({ -1, -1 }, { 1, 1 }));
}

}  // namespace
