/*
 * Checks flat pictures that turn to the camera, by loading them from records written on the spot
 * and reading back pixels. The constructor writes a red and a green material; Load adds the
 * shapes, loads everything into the stage and gives back a node that shows them. The tests then
 * turn the node, hide shapes, set flags or move the node to another scene, and draw again after
 * each change.
 */
#include "LIBPC_Common/Renderer/RotShapePc_K.h"

#include "LIBPC_Common/Renderer/RotShapePcData_K.h"
#include "Scene/InGameObjects_K.h"
#include "TestRecords.h"
#include "TestStage.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/RotShape.h"

#include <gtest/gtest.h>

namespace {

class RotShapePcTest : public testing::Test {
protected:
    RotShapePcTest()
    {
        // Full ambient light in the default light lets the materials show their colour without a
        // lamp in the scene.
        LightData_K::GetDefault()->Ambient = { 1, 1, 1 };
        // Red is opaque and green lets a little through, so the tests draw both kinds.
        for (const auto& [name, color, opacity] :
             { std::tuple("RED", Vec3f{ 0.5f, 0, 0 }, 1.0f), std::tuple("GREEN", Vec3f{ 0, 0.5f, 0 }, 0.9f) }) {
            writer::Material material;
            material.Color       = color;
            material.SecondColor = {};
            material.Opacity     = opacity;
            // The shapes name the animation, plain RED or GREEN, and the animation names the
            // material, so the material needs a name of its own.
            writer::AddMaterial(File, std::string(name) + "_MATERIAL", material);
            writer::MaterialAnim anim;
            anim.Material = std::string(name) + "_MATERIAL";
            writer::AddMaterialAnim(File, name, anim);
        }
    }

    // Meant to be called once in a test, since it loads the whole of File under the fixed name
    // LEAVES. It checks with EXPECT because ASSERT cannot be used in a function that returns a
    // value.
    Node_K& Load(const writer::RotShape& shapes, const Vec3f& place)
    {
        writer::AddRotShape(File, "LEAVES", shapes);
        EXPECT_EQ(LoadRecords(Stage, File), "");
        Node_K& node = *Stage.AddNode(place, dynamic_cast<Object_K*>(Stage.FindResource(K_NameCrc("LEAVES")).GetObject()));
        node.InstanceDatas(false, false);
        return node;
    }
    /// Red and green where the view lies at those shares of its width and height.
    bool     IsRed(float x, float y) { return (PixelAt(x, y) >> 16) > 60; }
    bool     IsGreen(float x, float y) { return (PixelAt(x, y) >> 8 & 0xFF) > 60; }
    // Shares run from 0 to just below 1; a share of 1 would give the column or row one past the
    // last.
    uint32_t PixelAt(float x, float y)
    {
        return Stage.PixelAt(static_cast<int>(TestScreen::Width * x), static_cast<int>(TestScreen::Height * y));
    }

    TestStage       Stage;
    writer::BigFile File;
};

}  // namespace

TEST_F(RotShapePcTest, TurnsToTheCameraWhereverTheNodeLooks)
{
    // x lies to the left: red on that side, green on the other
    Node_K& node = Load({ { { { 2, -1, 0 }, 2, 2, "RED" }, { { -2, -1, 0 }, 2, 2, "GREEN" } } }, { 0, 0, 10 });
    auto&   data = *static_cast<RotShapePcData_K*>(node.ObjectDatas);
    for (const float turn : { 0.0f, 1.0f, K_Pi }) {
        node.SetRotation(Quat::SetAxisAngle(turn, K_UpAxis));
        node.InvalidateTransform();
        Stage.Draw();
        Stage.Show("shapes" + std::to_string(static_cast<int>(turn)));
        // The shapes circle with the node while their faces stay towards the camera. Red is
        // expected at 0.3 for no turn, at about 0.39 for a turn of 1 and at 0.7 for half a turn;
        // green lies at the mirrored share.
        const float side = 0.5f - 0.2f * std::cos(turn);
        EXPECT_TRUE(IsRed(side, 0.5f)) << turn;
        EXPECT_TRUE(IsGreen(1 - side, 0.5f)) << turn;
        EXPECT_EQ(PixelAt(side, 0.2f), 0u);
    }
    const auto& leaves = static_cast<const RotShape_K&>(*node.Object);
    // The result is the index in Anims, or -1 for a material that the shapes do not use.
    EXPECT_EQ(leaves.FindMaterial(*leaves.Anims[1].Get()), 1);
    EXPECT_EQ(leaves.FindMaterial(*Stage.MakePaint({})), -1);
    // The loop left the node turned by K_Pi, so red, shape 0, is now at 0.7 and green at 0.3.
    data.HideShape(0);
    Stage.Draw();
    EXPECT_FALSE(IsRed(0.7f, 0.5f));
    EXPECT_TRUE(IsGreen(0.3f, 0.5f));
    // An index of -1 hides all shapes; ShowShape below then brings back only the one it names.
    data.HideShape(-1);
    Stage.Draw();
    EXPECT_FALSE(IsGreen(0.3f, 0.5f));
    data.ShowShape(1);
    Stage.Draw();
    EXPECT_TRUE(IsGreen(0.3f, 0.5f));
    EXPECT_FALSE(IsRed(0.7f, 0.5f));
}

TEST_F(RotShapePcTest, SpotsLieOnTheGroundThatIsKnown)
{
    Node_K& node                = Load({ { { { 0, 0, 0 }, 0.2f, 0.2f, "RED", 2 } } }, { 0, -2, 8 });
    Stage.Datas->ShadowMaterial = HandleTo<Material_K>(&Stage.MakeMaterial({ 0.2f, 0.2f, 0.2f }));
    Stage.Draw();
    // This place lies beside the tiny picture itself, so a colour here can only come from the
    // spot. The first draw shows that it is black until the node has its flag.
    EXPECT_EQ(PixelAt(0.6f, 0.86f), 0u);
    node.Flags.Set(NodeFlag::LitByGround);
    Stage.Draw();
    Stage.Show("spot");
    EXPECT_NE(PixelAt(0.6f, 0.86f), 0u);
}

TEST_F(RotShapePcTest, AHaloShinesInASceneOfTheScreenLayer)
{
    Node_K& node = Load({ { { { 0, -1, 0 }, 2, 2, "GREEN" } } }, { 0, 0, 10 });
    static_cast<RotShape_K*>(node.Object)->GetShapeMaterial(0)->SetType(MaterialType::Halo);
    Node_K& root = *Stage.Keep<Node_K>("Node_K");
    // The node leaves the stage's world first, so that afterwards it is reached through the scene
    // alone.
    node.Remove(true, true);
    node.SetPosition({ 0, 0, 10 });
    root.AddSon(node, false, true);
    auto& scene = *Stage.Keep<InGameObjects_K>("InGameObjects_K");
    scene.SetScene(&root);
    // The nodes are collected after the son was added, so that the scene finds it under the root.
    scene.CollectNodes();
    scene.SetRect({ 0, 0, 1, 1 });
    scene.ShowInViewport(Renderer_K::ScreenLayer);

    Stage.Draw();  // that layer has no camera to ask
    EXPECT_TRUE(IsGreen(0.5f, 0.5f));
    scene.Hide();
}
