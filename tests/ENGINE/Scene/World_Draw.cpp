/*
 * Draws small scenes through a viewport and counts which shapes get as far as Prepare. TestView
 * sets up the renderer, the camera and the world, and its Draw updates the world before the
 * projection and the viewport. TimesDrawn sets the count back to zero, so each check covers the
 * drawings since the last one. Tests that need another order, as with occluders, call the viewport
 * themselves.
 */
#include "Rendering/DrawContext_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Occluder_K.h"
#include "Scene/Warp_K.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

/// Notes when it is drawn, and by how many lights.
class TestShape : public Object_K {
public:
    TestShape() : Object_K(GeometryType::Mesh) { BSphere = { 0, 0, 0, 1 }; }
    // Renders nothing and only copies from the context. Lights and Depth keep their last values
    // while the shape isn't drawn; only Drawn tells whether it was.
    void Prepare(DrawContext_K& context, ObjectDatas_K*) override
    {
        ++Drawn;
        Lights = context.LightCount;
        Depth  = context.ViewSphere.z;
    }
    int   Drawn  = 0;
    int   Lights = 0;
    float Depth  = 0;
};

/// A camera at the origin that looks along z, as far as 50 units.
struct TestView : TestScene {
    TestView()
    {
        gData.MainRdr = &Renderer;
        RegisterClass<TestShape>("TestShape", "Object_K");
        RegisterClass<Warp_K>("Warp_K", "Object_K");
        CameraNode         = AddNode({});
        auto* const camera = New<Camera_K>("Camera_K").Get();
        camera->SetTarget({ 0, 0, 10 });
        camera->SetFar(50);
        CameraNode->Object = camera;

        Renderer.SetScreenSize(400, 300);
        Renderer.SetSplitType(1);
        Viewport_K& view = Renderer.GetViewport(0);
        view.SetWorld(HandleTo<World_K>(World));
        view.SetCamera(HandleTo<Node_K>(CameraNode));
    }
    // Renderer is a member and goes when this body has finished, so the global pointer is cleared
    // first.
    ~TestView() override { gData.MainRdr = nullptr; }

    Node_K* AddShape(const Vec3f& place, Node_K* father = nullptr)
    {
        Node_K* const node = AddNode(place, father);
        node->Object       = New<TestShape>("TestShape").Get();
        return node;
    }
    // The world is updated first, so that new or moved nodes are filed before the viewport looks
    // for them. UpdateProjection then brings the view up to date with the camera.
    void Draw()
    {
        World->Update(0);
        Renderer.GetViewport(0).UpdateProjection();
        DrawContext_K context;
        Renderer.GetViewport(0).Draw(context);
    }
    // The cast is unchecked, so the node has to carry a TestShape, as those from AddShape do.
    static TestShape& ShapeOf(Node_K* node) { return static_cast<TestShape&>(*node->Object); }
    static int        TimesDrawn(Node_K* node) { return std::exchange(ShapeOf(node).Drawn, 0); }

    Renderer_K Renderer;
    Node_K*    CameraNode;
};

}  // namespace

TEST(World_Draw, DrawsWhatTheCameraSees)
{
    TestView      scene;
    // Only the first is in view. The others lie behind the camera, beyond its 50 units, and about
    // 63 degrees above its line of sight.
    Node_K* const ahead  = scene.AddShape({ 0, 0, 20 });
    Node_K* const behind = scene.AddShape({ 0, 0, -20 });
    Node_K* const far    = scene.AddShape({ 0, 0, 60 });
    Node_K* const above  = scene.AddShape({ 0, 40, 20 });
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(ahead), 1);
    EXPECT_FLOAT_EQ(scene.ShapeOf(ahead).Depth, 20);
    EXPECT_EQ(scene.TimesDrawn(behind) + scene.TimesDrawn(far) + scene.TimesDrawn(above), 0);

    scene.World->ExcludeFromGrids(*behind, true);  // drawn wherever it is
    // Without its place in the display grid the shape is still drawn, and once only.
    scene.World->ExcludeFromDisplayGrid(*ahead, true);
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(ahead), 1);
    EXPECT_EQ(scene.TimesDrawn(behind), 1);

    ahead->Flags.Set(NodeFlag::OutOfWorld);
    scene.World->SceneHidden = false;
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(ahead), 0);
    // The flag is cleared before SceneHidden is set, so each of the two has to hide the shape on
    // its own.
    ahead->Flags.Clear(NodeFlag::OutOfWorld);
    scene.World->SceneHidden = true;
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(ahead), 0);
}

TEST(World_Draw, LeavesOutWhatStandsInHiddenCells)
{
    TestView   scene;
    // A room 18 wide whose corners stand at height 5. The two rooms below end at 10 and begin at
    // 11, so a wall one unit thick lies between them.
    const auto room = [](float from, float to) {
        return writer::Zone::Room{ { { -9, 5, from }, { -9, 5, to }, { 9, 5, to }, { 9, 5, from } } };
    };
    writer::BigFile file;
    writer::AddOccluder(file, "WALLS", { .Rooms = { room(-5, 10), room(11, 30) } });
    ASSERT_EQ(LoadRecords(scene, file), "");
    auto& walls = dynamic_cast<Occluder_K&>(*scene.FindResource(K_NameCrc("WALLS")).GetObject());
    scene.World->Occluders.Add(&walls);

    Node_K* const behind            = scene.AddShape({ 0, 0, 13 });
    // At z 13 a radius of 6 reaches back to 7 and into the first room. The box with its half depth
    // of 1 covers only 12 to 14 and stays in the second.
    behind->Object->BSphere.w       = 6;  // reaches through the wall, although its box doesn't
    behind->Object->Box.HalfExtents = { 5, 1, 1 };
    behind->Object->Flags.Clear(ObjectFlag::CulledByBox);
    scene.World->Update(0);
    gData.EngineFlags.Set(EngineFlag::Occluders);
    // Doesn't use scene.Draw, because UpdateOccluders has to run after the projection is updated
    // and before the viewport draws. The world was updated once above.
    const auto timesDrawn = [&] {
        Viewport_K& view = scene.Renderer.GetViewport(0);
        view.UpdateProjection();
        view.GetCamera()->UpdateOccluders(walls);
        DrawContext_K context;
        view.Draw(context);
        return scene.TimesDrawn(behind);
    };
    // A node without cells is drawn even behind walls. BuildNodeCells makes it possible to leave
    // it out, and clearing the engine flag brings it back although its cells remain.
    EXPECT_EQ(timesDrawn(), 1);
    walls.BuildNodeCells(*behind);
    EXPECT_EQ(timesDrawn(), 0);
    gData.EngineFlags.Clear(EngineFlag::Occluders);
    EXPECT_EQ(timesDrawn(), 1);
}

TEST(World_Draw, ALockedViewStaysWhileTheCameraMoves)
{
    TestView      scene;
    Node_K* const ahead  = scene.AddShape({ 0, 0, 20 });
    Node_K* const behind = scene.AddShape({ 0, 0, -20 });
    gData.EngineFlags.Set(EngineFlag::LockView);
    scene.Draw();
    scene.Renderer.GetViewport(0).GetCamera()->SetTarget({ 0, 0, -10 });
    scene.CameraNode->InvalidateTransform();
    scene.Draw();
    // Nothing read the count after the first drawing, so 2 means once before the camera turned and
    // once after. Without the lock the second drawing would have shown the other shape.
    EXPECT_EQ(scene.TimesDrawn(ahead), 2);
    EXPECT_EQ(scene.TimesDrawn(behind), 0);

    gData.EngineFlags.Clear(EngineFlag::LockView);
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(ahead), 0);
    EXPECT_EQ(scene.TimesDrawn(behind), 1);
}

TEST(World_Draw, LightsWhatALampReaches)
{
    TestView      scene;
    Node_K* const lit  = scene.AddShape({ 0, 0, 20 });
    Node_K* const dark = scene.AddShape({ 0, 0, 30 });
    // More lamps than a shape can take. Each is 3 away from the first shape, within its range of
    // 5, but about 10.4 from the second, more than range and radius together.
    for (int i = 0; i < 70; ++i) {
        Node_K* const lamp = scene.AddNode({ 0, 3, 20 });
        auto* const   omni = scene.New<Omni_K>("Omni_K").Get();
        omni->SetRange(5);
        lamp->Object = omni;
    }
    scene.Draw();
    EXPECT_EQ(scene.ShapeOf(lit).Lights, DrawContext_K::MaxLights);
    EXPECT_EQ(scene.ShapeOf(dark).Lights, 0);
    DynArray_K<OmniLightRecord, 64> lamps;
    for (Node_K* const node : { lit, dark }) {
        // The same list serves both shapes. For the dark one it has to come back empty, so
        // CollectLights must drop what it held before.
        scene.World->CollectLights(node->BSphere, lamps);
        EXPECT_EQ(lamps.GetCount(), scene.ShapeOf(node).Lights);
    }
    lit->Flags.Set(NodeFlag::NoDynamicLights);
    scene.Draw();
    EXPECT_EQ(scene.ShapeOf(lit).Lights, 0);
}

TEST(World_Draw, DrawsTheBackgroundWithDistancesOfItsOwn)
{
    TestView      scene;
    Warp_K* const warp = scene.New<Warp_K>("Warp_K").Get();
    // Made with NewNode, so it hangs only on the warp and not in the world. At 200 it is far
    // beyond the camera's 50 and can be drawn only with the background's own distance.
    Node_K* const sun  = scene.NewNode({ 0, 0, 200 });
    sun->Object        = scene.New<TestShape>("TestShape").Get();
    warp->Root         = sun;
    scene.World->Warp  = warp;
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(sun), 1);
    EXPECT_EQ(scene.Renderer.GetViewport(0).GetCamera()->GetFar(), 50);
    Camera_K& camera = *scene.Renderer.GetViewport(0).GetCamera();
    // Drawn directly this time, because scene.Draw would update the projection first. The narrowed
    // rectangle must not hide the sun, and it has to be unchanged afterwards.
    camera.SetFootprintRect({ -1, 0, 1, 5 });  // as walls narrow it
    DrawContext_K context;
    scene.Renderer.GetViewport(0).Draw(context);
    EXPECT_EQ(scene.TimesDrawn(sun), 1);
    EXPECT_EQ(camera.GetFootprintRect().w, 5);

    warp->Flags.Set(WarpFlag::HideNodes);
    scene.Draw();
    EXPECT_EQ(scene.TimesDrawn(sun), 0);
}

TEST(World_Draw, ALampBehindWallsLightsNothing)
{
    TestView   scene;
    const auto room = [](float from, float to) {
        return writer::Zone::Room{ { { -9, 9, from }, { -9, 9, to }, { 9, 9, to }, { 9, 9, from } }, 9 };
    };
    writer::BigFile file;
    writer::AddOccluder(file, "WALLS", { .Rooms = { room(-5, 10), room(11, 20) } });
    ASSERT_EQ(LoadRecords(scene, file), "");
    auto& walls = *dynamic_cast<Occluder_K*>(scene.FindResource(K_NameCrc("WALLS")).GetObject());
    scene.World->Occluders.Add(LinkTo<Occluder_K>(&walls));
    Node_K* const shape = scene.AddShape({ 0, 0, 8 });
    // The lamp is 4 away from the shape and reaches 6, so without occluders it shines through the
    // wall between 10 and 11. That is checked first.
    Node_K* const lamp  = scene.AddNode({ 0, 0, 12 });
    auto* const   omni  = scene.New<Omni_K>("Omni_K").Get();
    omni->SetRange(6);
    lamp->Object = omni;
    scene.Draw();
    ASSERT_EQ(scene.ShapeOf(shape).Lights, 1);

    // Written by hand in place of BuildNodeCells: index 1 leads past the leading 0 to the entry
    // for cell 1, the second room, where the lamp stands.
    walls.NodeCells       = { 0, 1, Occluder_K::FirstCellBit + 1 };
    lamp->VisibilityIndex = 1;
    gData.EngineFlags.Set(EngineFlag::Occluders);
    scene.Renderer.GetViewport(0).GetCamera()->UpdateOccluders(walls);
    DrawContext_K context;
    scene.Renderer.GetViewport(0).Draw(context);
    gData.EngineFlags.Clear(EngineFlag::Occluders);
    // Lights changes only in Prepare and was 1 before, so a 0 also shows that the shape itself was
    // drawn again.
    EXPECT_EQ(scene.ShapeOf(shape).Lights, 0);
}
