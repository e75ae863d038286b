/*
 * Puts a camera on a node, shows it through a viewport of 800 by 600, and checks what is
 * projected, culled and framed. The node gives the place, the camera the target, the angle and the
 * far end, and the viewport turns these into ratios and screen positions. After a node or target
 * has moved, Refresh has to run before the view is asked anything; after a change of the screen or
 * rectangle, UpdateProjection is enough. Some tests set fields of gData and put them back before
 * they end.
 */
#include "Rendering/Viewport_K.h"

#include "Rendering/DrawContext_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/CameraUser_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Services/InputPlatForm_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

/// A viewport that looks along +Z from the origin.
class Viewports : public testing::Test {
protected:
    // The camera needs its node, and the viewport its rectangle, world and camera, before the
    // first Refresh can measure anything.
    Viewports()
    {
        Node         = Scene.AddNode({});
        Camera       = Scene.New<Camera_K>("Camera_K").Get();
        Node->Object = Camera;
        Viewport.SetRect(0, 0, 800, 600);
        Viewport.SetWorld(Scene.World);
        Viewport.SetCamera(Node);
        Refresh();
    }
    void Refresh()
    {
        // The order matters: the node is marked as out of date, the walk from the root then
        // computes its transform, and the projection is measured last.
        Node->InvalidateTransform();
        Scene.World->GetRoot()->UpdateTransform();
        Viewport.UpdateProjection();
    }

    TestScene  Scene;
    Node_K*    Node;
    Camera_K*  Camera;
    Viewport_K Viewport;
};

TEST_F(Viewports, ProjectThroughTheirCamera)
{
    EXPECT_FLOAT_EQ(Viewport.GetRatio(), 1);
    EXPECT_FLOAT_EQ(Viewport.GetHRatio(), Viewport.GetTang());
    // The ratios are half the width and half the height of the view at depth 1. The height follows
    // from the shape of the screen: 600 / 800 = 0.75.
    EXPECT_FLOAT_EQ(Viewport.GetVRatio(), 0.75f * Viewport.GetTang());

    Vec2f screen;
    float depth = 0;
    EXPECT_TRUE(Viewport.ProjectPoint({ 0, 0, 10 }, screen, depth));
    // Screen positions run from 0 to 1, so a point straight ahead is at one half both ways. The
    // depth is the distance along the view.
    EXPECT_TRUE(screen.IsEqual({ 0.5f, 0.5f }));
    EXPECT_FLOAT_EQ(depth, 10);
    // This point is too near to the camera to be projected.
    EXPECT_FALSE(Viewport.ProjectPoint({ 0, 0, 0.1f }, screen, depth));

    // A corner of the view is a corner of the screen.
    const Vec3f corner = Camera->GetCorners()[6];  // far, right, below
    EXPECT_TRUE(Viewport.ProjectPoint(corner, screen, depth));
    EXPECT_NEAR(std::abs(screen.x - 0.5f), 0.5f, 1e-4f);
    // Screen y grows downwards, so the lower edge is 1.
    EXPECT_NEAR(screen.y, 1, 1e-4f);
    EXPECT_NEAR(depth, Camera->GetFar(), 1e-3f);
}

TEST_F(Viewports, MeasureTheirViewAnew)
{
    const float ratio = Viewport.GetHRatio();
    Viewport.ResetProjection();
    Viewport.UpdateProjection();
    EXPECT_EQ(Viewport.GetHRatio(), ratio);
}

TEST_F(Viewports, ACameraRisesUntilItSeesARectangle)
{
    Node->SetPosition({ 1, 2, 3 });
    Camera->SetTarget({ 1, 0, 3 });
    // The camera looks straight down from 2 above its target. The rectangle's middle is (10, 4)
    // and its longer side is 40, so half of that, 20, has to fit into half the field of view. The
    // target moves along and stays 2 below the camera, which keeps the direction.
    Camera->FrameRect(*Node, { -10, 0 }, { 30, 8 });
    const float height = 20 / std::tan(Camera->GetFov() / 2);
    EXPECT_LT(Vec3f::Distance(Node->LocalPos, { 10, height, 4 }), 1e-3f);
    EXPECT_LT(Vec3f::Distance(Camera->GetTarget(), { 10, height - 2, 4 }), 1e-3f) << "it looks the same way";
    EXPECT_EQ(Camera->GetFar(), 100);
}

TEST_F(Viewports, ACamerasLevelsOfLightAreAboveNothing)
{
    Camera->SetAverageGrayLevel(0.5f);
    Camera->SetWhiteLevel(2);
    EXPECT_EQ(Camera->GetAverageGrayLevel(), 0.5f);
    EXPECT_EQ(Camera->GetWhiteLevel(), 2);
    // A death test runs the call in a process of its own, so the camera here keeps its levels.
    EXPECT_DEATH(Camera->SetAverageGrayLevel(0), "Invalid Average Gray Level Value");
    EXPECT_DEATH(Camera->SetWhiteLevel(0), "Invalid White Level Value");
}

TEST_F(Viewports, ADisplayThatIsWiderShowsMore)
{
    const float height = Viewport.GetVRatio();
    gData.ScreenAspect = 16.0f / 9;
    Viewport.UpdateProjection();
    // The aspect is put back before the checks, so that no other test meets it. The viewport keeps
    // its measured ratios until the next UpdateProjection.
    gData.ScreenAspect = 4.0f / 3;
    // The display is (16 / 9) / (4 / 3) = 4 / 3 times as wide as before, and the view gains that
    // much at its sides while its height stays.
    EXPECT_FLOAT_EQ(Viewport.GetHRatio(), Viewport.GetTang() * 4 / 3);
    EXPECT_FLOAT_EQ(Viewport.GetVRatio(), height);
}

TEST_F(Viewports, NeitherSqueezeNorStretchWhateverTheirShape)
{
    // In each row Across / Upwards equals Width / Height, so nothing is distorted: 1.333 / 0.375
    // is 1280 / 360. The narrow view gives up some width and gains height: 0.816 / 0.919 is 640 /
    // 720, and 0.816 * 0.919 is 0.75, the same product as for a full screen of 800 by 600.
    const struct {
        int   ScreenWidth, ScreenHeight;
        int   Width, Height;
        float Across, Upwards;  ///< tangents of half the view, with a field of view whose tangent is 1
    } views[] = {
        { 800, 600, 800, 600, 1, 0.75f },        { 800, 600, 800, 300, 1, 0.375f },  // two, one above the other, see no more at their sides
        { 1280, 720, 1280, 720, 1.333f, 0.75f }, { 1280, 720, 1280, 360, 1.333f, 0.375f },
        { 1280, 720, 640, 720, 0.816f, 0.919f },  // two side by side
    };
    Renderer_K renderer;
    Viewport.Renderer = &renderer;
    for (const auto& view : views) {
        SCOPED_TRACE(view.Width);
        // The viewport learns the screen's size through its renderer, so both sizes have to be set
        // before the projection is measured.
        renderer.SetScreenSize(view.ScreenWidth, view.ScreenHeight);
        Viewport.SetRect(0, 0, view.Width, view.Height);
        Viewport.UpdateProjection();
        EXPECT_NEAR(Viewport.GetHRatio() / Viewport.GetTang(), view.Across, 0.001f);
        EXPECT_NEAR(Viewport.GetVRatio() / Viewport.GetTang(), view.Upwards, 0.001f);

        Vec2f screen;
        float depth = 0;
        // For a camera that looks along +Z, right is -X and down is -Y. This point at depth 1 is
        // therefore the lower right corner, (1, 1) on the screen.
        EXPECT_TRUE(Viewport.ProjectPoint({ -Viewport.GetHRatio(), -Viewport.GetVRatio(), 1 }, screen, depth));
        EXPECT_NEAR(screen.x, 1, 1e-4f);
        EXPECT_NEAR(screen.y, 1, 1e-4f);
    }
}

TEST_F(Viewports, ACameraLooksAtItsTarget)
{
    Camera->SetTarget({ 10, 0, 0 });
    Refresh();
    EXPECT_TRUE(Camera->GetDirection().IsEqual({ 1, 0, 0 }));
    EXPECT_TRUE(Node->WorldRot.RotateVec3(K_ForwardAxis).IsEqual({ 1, 0, 0 }));
    EXPECT_TRUE(Camera->ContainsPoint({ 5, 0, 0 }));
    EXPECT_FALSE(Camera->ContainsPoint({ -5, 0, 0 }));
    // This point is ahead but past the far end.
    EXPECT_FALSE(Camera->ContainsPoint({ 61, 0, 0 }));

    // With the target at the camera's own position there is no direction to compute, so it falls
    // back to the forward axis.
    Camera->SetTarget({});
    Refresh();
    EXPECT_TRUE(Camera->GetDirection().IsEqual(K_ForwardAxis));  // it stands on its target
}

TEST_F(Viewports, TheViewIsCutAtAHeight)
{
    // From a height of 10 towards a point 10 ahead on the ground, the camera looks down at 45
    // degrees.
    Node->SetPosition({ 0, 10, 0 });
    Camera->SetTarget({ 0, 0, 10 });
    Refresh();
    DynArray_K<Vec3f> polygon;
    EXPECT_TRUE(Camera->SectionAtHeight(0, polygon));
    ASSERT_EQ(polygon.GetCount(), 4);
    for (const Vec3f& corner : polygon)
        EXPECT_NEAR(corner.y, 0, 1e-3f);
    std::array<Vec2f, Camera_K::MaxOutline> outline;
    EXPECT_EQ(Camera->GetFootprintOutline(outline), 6);
}

TEST_F(Viewports, ObjectsAreCulledByTheView)
{
    const ViewVolume& view = Camera->GetViewVolume();
    // The flags name the planes that an object crosses. They are empty for one that lies wholly
    // inside, and a sphere around the camera itself crosses the near plane.
    FlagSet<ClipFlag> clip;
    EXPECT_TRUE(view.TestSphere({ 0, 0, 10, 1 }, clip));
    EXPECT_TRUE(clip.IsEmpty());
    EXPECT_TRUE(view.TestSphere({ 0, 0, 0, 1 }, clip));
    EXPECT_TRUE(clip.Has(ClipFlag::Near));
    EXPECT_FALSE(view.TestSphere({ 0, 0, -2, 1 }, clip));
    EXPECT_FALSE(view.TestSphere({ 30, 0, 10, 1 }, clip));

    const struct {
        const char*       What;
        Vec3f             Centre, HalfExtents;
        bool              IsSeen;
        FlagSet<ClipFlag> Clip;
    } boxes[] = {
        { "inside", { 0, 0, 20 }, { 1, 1, 1 }, true, {} },
        { "across the side", { 20 * Viewport.GetHRatio(), 0, 20 }, { 1, 1, 1 }, true, ClipFlag::Sides },
        { "behind", { 0, 0, -5 }, { 1, 1, 1 }, false, {} },
        { "too far", { 0, 0, 70 }, { 1, 1, 1 }, false, {} },
    };
    for (const auto& row : boxes) {
        ColBox_K box;
        box.SetCentre(row.Centre);
        box.HalfExtents = row.HalfExtents;
        EXPECT_EQ(view.TestBox({}, box, 1, clip), row.IsSeen) << row.What;
        // For a box that isn't seen, the flags are not looked at.
        if (row.IsSeen) {
            EXPECT_EQ(clip, row.Clip) << row.What;
        }
    }
}

TEST(Camera, RefusesWhatCantBe)
{
    TestScene scene;
    Camera_K& camera = *scene.New<Camera_K>("Camera_K").Get();
    camera.SetFov(K_DegToRad(119.9f));
    // The limit itself is already refused. The call ends the process, so it runs in a separate
    // one.
    EXPECT_EXIT(camera.SetFov(K_DegToRad(120)), testing::ExitedWithCode(1), "Overflow 120 Degree Fov Value");
    EXPECT_EXIT(camera.SetFar(0), testing::ExitedWithCode(1), "Invalid Far Value");
    // SetFov would end the test on a bad angle, so getting through the loop is the check: LimitFov
    // makes a usable angle even of a negative one, zero, one too wide and NaN.
    for (const float angle : { -1.0f, 0.0f, 10.0f, std::nanf("") })
        camera.SetFov(Camera_K::LimitFov(angle));
}

TEST_F(Viewports, AUserBringsTheEndOfTheViewNearer)
{
    Renderer_K      renderer;
    InputPlatForm_K input;
    gData.MainRdr  = &renderer;
    gData.InputMgr = &input;
    renderer.SetScreenSize(800, 600);
    renderer.SetSplitType(1);
    renderer.GetViewport(0).SetCamera(Node);
    CameraUser_K user;
    // The far end is set anew for each call, so the cases don't depend on each other.
    const auto   pull = [&](float from, float amount) {
        Camera->SetFar(from);
        user.PullFar(amount);
        return Camera->GetFar();
    };
    EXPECT_EQ(pull(60, 50), 60) << "nobody is there";
    input.AddDevice();
    // An amount of 50 brings the end 5 nearer. From 14 that would leave 9, so the next pull
    // changes nothing.
    EXPECT_EQ(pull(60, 50), 55);
    EXPECT_EQ(pull(14, 50), 14) << "less than ten would remain";
    user.ViewportIndex = 1;
    EXPECT_EQ(pull(60, 50), 60);
    // The renderer and the input live in this function, so the node is released and the globals
    // are cleared before they go.
    renderer.GetViewport(0).SetCamera({});
    gData.MainRdr  = nullptr;
    gData.InputMgr = nullptr;
}

TEST_F(Viewports, AContextForgetsItsNodeButNotItsView)
{
    DrawContext_K context;
    Viewport.FillContext(context);
    context.Node       = Node;
    context.Alpha      = 0.5f;
    // The counts start at 2 so that the sum below can become 0 only if Clear resets them.
    context.LightCount = context.SelectedCount = context.ObjectLightCount = 2;
    context.Clear();
    EXPECT_EQ(context.Node, nullptr);
    EXPECT_EQ(context.Alpha, 1);
    EXPECT_EQ(context.LightCount + context.SelectedCount + context.ObjectLightCount, 0);
    EXPECT_EQ(context.Camera, Camera);
    EXPECT_EQ(context.HRatio, Viewport.GetHRatio());
}

}  // namespace
