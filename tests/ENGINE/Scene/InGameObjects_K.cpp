/*
 * Checks a scene that is drawn over the game in a part of the screen: where its view lies, how its
 * nodes turn, and which lights and camera they get. The fixture makes one such scene in a test
 * game and keeps it among the roots. A test hands it a node tree with SetScene, gathers the nodes
 * with CollectNodes, shows it and renders with BeginRender and then Draw; Model notes down what
 * reaches it on the way.
 */
#include "Scene/InGameObjects_K.h"

#include "Rendering/DrawContext_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/InGameObjectsManipulator_K.h"
#include "Scene/Lights/LightData_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

class InterfaceScenes : public testing::Test {
protected:
    InterfaceScenes()
    {
        World.Renderer.SetSplitType(1);
        World.RegisterClass<InGameObjects_K>("InGameObjects_K", "Manipulator_K");
        Scene = World.New<InGameObjects_K>("InGameObjects_K").Get();
        World.Roots.push_back(Scene->GetHandle());
    }
    TestGame         World;
    InGameObjects_K* Scene;
};

TEST_F(InterfaceScenes, TakeAPartOfTheirViewport)
{
    Viewport_K viewport, view;
    viewport.SetRect(100, 50, 1280, 720);
    // Rect holds left, top, width and height as parts of the viewport: 100 + 0.1 * 1280 = 228 and
    // 50 + 0.1 * 720 = 122. In the second row 0.0001 * 1280 is less than a pixel and is raised to
    // 1. The third is refused because 0.8 + 0.3 passes the right border.
    const struct {
        Vec4f Rect;
        bool  Fits;
        int   X, Y, Width, Height;
    } cases[] = {
        { { 0.1f, 0.1f, 0.3f, 0.5f }, true, 228, 122, 384, 360 },
        { { 0.5f, 0, 0.0001f, 0.0001f }, true, 740, 50, 1, 1 },
        { { 0.8f, 0, 0.3f, 0.5f }, false, 0, 0, 0, 0 },
        { { -0.1f, 0, 0.3f, 0.5f }, false, 0, 0, 0, 0 },
    };
    for (const auto& row : cases) {
        Scene->SetRect(row.Rect);
        ASSERT_EQ(Scene->ComputeViewRect(viewport, view), row.Fits) << row.Rect.x;
        if (row.Fits) {
            EXPECT_EQ((std::array{ view.X, view.Y, view.Width, view.Height }), (std::array{ row.X, row.Y, row.Width, row.Height }));
            EXPECT_GT(view.GetHRatio(), 0);
        }
    }
    EXPECT_EQ(viewport.Width, 1280);

    Scene->SetNear(0.5f);
    Scene->SetFar(7);
    Scene->SetRect({ 0, 0, 1, 1 });
    ASSERT_TRUE(Scene->ComputeViewRect(viewport, view));
    EXPECT_EQ(view.GetCamera()->GetNear(), 0.5f);
    EXPECT_EQ(view.GetCamera()->GetFar(), 7);
}

TEST_F(InterfaceScenes, DrawTheirNodesAndTurn)
{
    Node_K* const root = World.NewNode();
    World.Roots.push_back(root->GetHandle());
    World.AddBall({ 0, 0, 5 }, root);
    Scene->SetScene(root);
    Scene->CollectNodes();
    Scene->ShowInViewport(0);
    auto& turner = *World.New<InGameObjectsManipulator_K>("InGameObjectsManipulator_K").Get();
    World.Roots.push_back(turner.GetHandle());
    turner.SetScene(Scene);
    // These 181 updates, a little over three seconds, bring the root half round, so its forward
    // axis points to -z. The tolerance of 1e-4 allows less than one degree.
    for (int i = 0; i <= 180; ++i)
        turner.Update(1 / 60.0f);
    EXPECT_TRUE(std::abs(root->LocalRot.RotateVec3(K_ForwardAxis).z + 1) < 1e-4f);

    World.Renderer.BeginRender();
    World.Renderer.Draw(1 / 60.0f);
    EXPECT_TRUE(Scene->IsActive());
    Scene->Hide();
    EXPECT_FALSE(Scene->IsActive());
}

TEST_F(InterfaceScenes, LieOverTheFirstViewAndLeaveTheirRootItsOwnPlace)
{
    Node_K* const root = World.NewNode({ 1, 2, 3 });
    // Makes the world y 2 first, so the 0 below must come from SetScene, which moves the root in
    // the world and leaves its local position alone.
    root->UpdateTransform();
    Scene->SetScene(root);
    EXPECT_EQ(root->GetWorldPosition().y, 0);
    EXPECT_EQ(root->LocalPos.y, 2);
    EXPECT_EQ(Scene->GetViewport(), 0);
}

/// Tells how it is drawn.
class Model : public TestBall {
public:
    // Runs during Draw and keeps the values for the test to look at afterwards.
    void Prepare(DrawContext_K& context, ObjectDatas_K*) override
    {
        Light  = context.LightEnv;
        Lamps  = context.LightCount;
        Middle = context.ViewSphere.x / (context.ViewSphere.z * context.HRatio);
    }
    ObjectDatas_K* Light  = nullptr;
    int            Lamps  = 0;
    float          Middle = 0;  ///< of the view: 0 to its border at 1
};

TEST_F(InterfaceScenes, HaveALightLampsAndACameraOfTheirOwn)
{
    World.RegisterClass<Model>("Model", "Object_K");
    Node_K* const root = World.NewNode();
    World.Roots.push_back(root->GetHandle());
    Model* models[2] = {};
    for (Model*& model : models) {
        model                                    = World.New<Model>("Model").Get();
        World.AddNode({ 1, 0, 5 }, root)->Object = model;
    }
    const auto addLight = [&](const char* shape) {
        Node_K* const node = World.NewNode();
        World.Roots.push_back(node->GetHandle());
        node->Object      = World.New<Object_K>(shape).Get();
        node->ObjectDatas = World.New<LightData_K>("LightData_K").Get();
        return node;
    };
    Node_K *const sun = addLight("Light_K"), *const lamp = addLight("Omni_K");
    LightData_K own;
    // Which model hangs at the first son depends on how sons are inserted, so the checks below ask
    // for exactly one of the two.
    root->FirstSon->LightEnv = &own;

    Scene->SetScene(root);
    Scene->CollectNodes();
    // The sun is listed among the lamps too, and the last entry is empty. Neither may count, which
    // leaves one lamp.
    Scene->SetObjects(sun, { lamp, sun, {} });
    Scene->Show();
    EXPECT_TRUE(Scene->IsActive());
    const auto draw = [&] {
        World.Renderer.BeginRender();
        World.Renderer.Draw(1 / 60.0f);
    };
    Scene->SetFov(K_Pi / 2);
    draw();
    const float middle = models[1]->Middle;
    EXPECT_TRUE((models[0]->Light == &own) != (models[1]->Light == &own));
    EXPECT_TRUE((models[0]->Light == sun->ObjectDatas) != (models[1]->Light == sun->ObjectDatas)) << "but for the one that has its own";
    EXPECT_EQ(models[0]->Lamps, 1) << "the sun is none";
    Scene->SetFov(K_Pi / 4);
    draw();
    // Half the angle goes from 45 to 22.5 degrees, and tan 45 / tan 22.5 = 1 / 0.414, so the model
    // appears about 2.41 times as far from the middle.
    EXPECT_NEAR(models[1]->Middle / middle, 1 / std::tan(K_Pi / 8), 1e-3f);
    // The light data is a local of this test, while the node lives on in World, so the pointer has
    // to go first.
    root->FirstSon->LightEnv = nullptr;
}

}  // namespace
