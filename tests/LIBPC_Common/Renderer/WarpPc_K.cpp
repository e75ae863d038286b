/*
 * Checks the sky around the camera, its faces, its flags and the strips queued on it, by the
 * colour in the middle of the picture. The fixture gives the six faces colours that differ in
 * which channels are lit; FaceTowards turns the camera, draws a frame and translates the pixel
 * back into a face number. Other things are told apart the same way, by painting them in the
 * colour of a face.
 */
#include "LIBPC_Common/Renderer/WarpPc_K.h"

#include "TestStage.h"

#include <gtest/gtest.h>

namespace {

constexpr int Middle = TestScreen::Width / 2, Row = TestScreen::Height / 2;

/// A sky whose faces have one colour each.
class SkyTest : public testing::Test {
protected:
    SkyTest()
    {
        Sky = Stage.Keep<WarpPc_K>("Warp_K");
        // Corners 0 to 3 go (-50, 50), (50, 50), (50, -50), (-50, -50) at z 50, and 4 to 7 repeat
        // this at z -50. They are set before PostLoad1 runs.
        for (int i = 0; i < 8; ++i)  // two squares, each walked around
            Sky->Corners[i] = Vec3f{ (i & 3) == 1 || (i & 3) == 2 ? 50.0f : -50.0f, (i & 3) < 2 ? 50.0f : -50.0f, i < 4 ? 50.0f : -50.0f };
        Sky->PostLoad1();
        for (int face = 0; face < 6; ++face) {
            Sky->FaceAnims[face]                        = Stage.MakePaint(Colors[face] * 0.5f);
            Sky->FaceAnims[face]->Material->SecondColor = Colors[face] * 0.5f;
        }
        Stage.World->Warp = Sky;
    }
    /// Number of the face in the middle of the picture, -1 for none.
    int FaceTowards(const Vec3f& way)
    {
        // The target is a point and not a direction, so it has to move along with the camera.
        Stage.Camera->SetTarget(Stage.CameraNode->LocalPos + way);
        Stage.CameraNode->InvalidateTransform();
        Stage.Draw();
        const uint32_t pixel = Stage.PixelAt(Middle + 3, Row + 3);
        for (int face = 0; face < 6; ++face) {
            const Vec3f& c = Colors[face];
            // A channel counts as lit above 0x60 and all three must agree: 0x808000 is face 3.
            // Black fits no face and gives -1.
            if (((pixel >> 16 & 0xFF) > 0x60) == (c.x > 0) && ((pixel >> 8 & 0xFF) > 0x60) == (c.y > 0)
                && ((pixel & 0xFF) > 0x60) == (c.z > 0))
                return face;
        }
        return -1;
    }

    static constexpr Vec3f Colors[] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 }, { 1, 1, 0 }, { 0, 1, 1 }, { 1, 0, 1 } };
    TestStage              Stage;
    WarpPc_K*              Sky = nullptr;
};

}  // namespace

TEST_F(SkyTest, StandsAroundTheCameraWhereverItIs)
{
    // The second place lies outside a box of 50 around the origin, so the test fails if the sky
    // does not follow the camera.
    for (const Vec3f& place : { Vec3f{ 0, 0, 0 }, Vec3f{ 100, 5, -70 } }) {
        Stage.CameraNode->SetPosition(place);
        EXPECT_EQ(FaceTowards({ 0, 0, 1 }), 0);
        EXPECT_EQ(FaceTowards({ 0, 0, -1 }), 1);
        EXPECT_EQ(FaceTowards({ 1, 0, 0 }), 2);
        EXPECT_EQ(FaceTowards({ -1, 0, 0 }), 5);
        // A little z keeps the view from running parallel to the up axis, where no sideways
        // direction could be found.
        EXPECT_EQ(FaceTowards({ 0, 1, 0.001f }), 3);
        EXPECT_EQ(FaceTowards({ 0, -1, 0.001f }), 4);
    }
    Stage.Show("sky");
}

TEST_F(SkyTest, LiesBehindEverythingAndMayBeHidden)
{
    // At z 49 the wall stands just before the sky's 50 and within the camera's reach of 50.
    Stage.AddWall({ 0, 0, 49 }, 20, { 0, 0, 0.5f });
    EXPECT_EQ(FaceTowards({ 0, 0, 1 }), 2);  // the wall's colour
    Sky->Flags.Set(WarpFlag::HideFace0);
    EXPECT_EQ(FaceTowards({ 0, 0, -1 }), 1);
    Sky->Flags.Set(WarpFlag::HideFaces);
    EXPECT_EQ(FaceTowards({ 0, 0, -1 }), -1);
}

TEST_F(SkyTest, DrawsStripsOfAFrameBehindTheWorld)
{
    const auto draw = [&](int strips) {
        UserObject3D_K& queue = *Sky->GetUserObject(0);
        queue.Init(nullptr);
        for (int strip = 0; strip < strips; ++strip) {
            // 300 triangles in a strip take 302 vertices, which zigzag between x 3 and -3 while y
            // climbs from -3 to 3, across the middle of the view.
            ASSERT_TRUE(queue.Begin(300, 0, 20));  // two of them need two buffers
            for (int i = 0; i < 302; ++i) {
                queue.SetPosition(i & 1 ? -3.0f : 3.0f, static_cast<float>(i / 2) * 0.04f - 3, 20);
                queue.SetColor(0, 1, 0, 1);
                queue.NextVertex();
            }
        }
    };
    Sky->Flags.Set(WarpFlag::HideFaces);
    for (int frame = 0; frame < 3; ++frame) {
        draw(2);
        EXPECT_EQ(FaceTowards({ 0, 0, 1 }), 1) << "green, in frame " << frame;
    }
    EXPECT_EQ(FaceTowards({ 0, 0, 1 }), -1);  // each frame anew
}
