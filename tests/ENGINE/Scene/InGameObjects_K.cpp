#include "Scene/InGameObjects_K.h"

#include "Scene/InGameObjectsManipulator_K.h"
#include "TestGame.h"

#include <gtest/gtest.h>

namespace {

class InterfaceScenes : public testing::Test {
protected:
    InterfaceScenes()
    {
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
    root->UpdateTransform();
    Scene->SetScene(root);
    EXPECT_EQ(root->GetWorldPosition().y, 0);
    EXPECT_EQ(root->LocalPos.y, 2);
    EXPECT_EQ(Scene->GetViewport(), 0);
}

}  // namespace
