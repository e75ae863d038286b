/*
 * Draws flat shapes, points, labels and strips through the renderer and judges the finished
 * picture by its pixels. The first test gives each drawing call a frame to itself and compares the
 * bounding box of what is lit with an expected one. The strip test draws two overlapping strips
 * and reads which colour wins in the middle. The last test hands a user object its corners out of
 * order and reads the texture on both sides of the middle.
 */
#include "LIBPC_Common/Renderer/UserObject3DPc_K.h"
#include "TestStage.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

/// What isn't black. Without anything its right end lies left of its left one.
struct LitArea {
    int Left = TestScreen::Width, Top = TestScreen::Height, Right = -1, Bottom = -1;
};

LitArea FindLitArea(TestScreen& screen)
{
    Renderer_K::Picture picture;
    screen.Renderer->ReadBackBuffer(picture, false);
    LitArea lit;
    for (int i = 0; i < picture.Width * picture.Height; ++i) {
        uint32_t pixel = 0;
        std::memcpy(&pixel, &picture.Pixels[static_cast<size_t>(i) * 4], 4);
        // The mask drops the top byte, so a black pixel counts as dark whatever that byte holds.
        if ((pixel & 0xFFFFFF) == 0)
            continue;
        const int x = i % picture.Width, y = i / picture.Width;
        lit = { std::min(lit.Left, x), std::min(lit.Top, y), std::max(lit.Right, x), std::max(lit.Bottom, y) };
    }
    return lit;
}

/// A square in view space, at a depth.
std::array<Vertex3D, 4> MakeStrip(float depth, const Vec4f& color)
{
    std::array<Vertex3D, 4> strip;
    for (int i = 0; i < 4; ++i) {
        // The half width is a quarter of the depth, so strips at different depths fill the same
        // part of the picture: 2.5 at depth 10 and 0.5 at depth 2 both come to 1/4.
        strip[i].Position = { i % 2 ? -depth / 4 : depth / 4, i / 2 ? depth / 4 : -depth / 4, depth };
        strip[i].Color    = color;
    }
    return strip;
}

}  // namespace

TEST(Shapes, AreSeenWhereTheirPointsLie)
{
    constexpr Vec4f white{ 0.5f, 0.5f, 0.5f, 1 };
    constexpr Vec3f grey{ 0.5f, 0.5f, 0.5f };
    constexpr Vec3f ahead{ 0, 0, 10 }, behind{ 0, 0, -10 };

    TestStage       stage;
    D3D_Renderer_K& renderer = *stage.Renderer;
    renderer.GetViewport(0).SetRect(40, 20, 200, 160);  // its middle lies at 140, 100
    const struct {
        const char*           Name;
        std::function<void()> Draw;
        LitArea               Expected;
    } cases[] = {
        { "corners of the view",
          [&] {
              // These points count from the viewport's corner at 40, 20: x from 10 to 30 lands on
              // columns 50 to 69, as the right edge itself is not filled. The triangle below
              // counts from the corner of the screen instead.
              renderer.Draw2DPrimitiveA({ { { 10, 20 }, { 30, 20 }, { 10, 50 }, { 30, 50 } } }, { { grey, grey, grey, grey } }, {}, 1, 1);
          },
          { 50, 40, 69, 69 } },
        { "a triangle of the screen",
          [&] {
              renderer.DrawTriangle2D({ 60, 40 }, { 80, 40 }, { 60, 60 }, white, 1);
          },
          { 60, 40, 79, 59 } },
        { "a point", [&] { renderer.DrawPoint3D(ahead, white, 5); }, { 135, 95, 145, 105 } },
        { "a point behind the camera", [&] { renderer.DrawPoint3D(behind, white, 5); }, {} },
        { "a label", [&] { renderer.DrawLabel3D(ahead, "H"); }, { 140, 100, 147, 107 } },
        { "a label behind the camera", [&] { renderer.DrawLabel3D(behind, "H"); }, {} },
        { "a label beyond the view",
          [&] {
              renderer.DrawLabel3D({ 0, 0, 51 }, "H");
          },
          {} },
    };
    for (const auto& c : cases) {
        stage.DrawFrame([&](DrawContext_K&) { c.Draw(); });
        const LitArea lit = FindLitArea(stage);
        // Where nothing is expected, the left end must be near the screen's width and the right
        // one near -1. No lit pixel can satisfy both, so the tolerance of 2 lets no stray dot
        // through.
        EXPECT_NEAR(lit.Left, c.Expected.Left, 2) << c.Name;
        EXPECT_NEAR(lit.Top, c.Expected.Top, 2) << c.Name;
        EXPECT_NEAR(lit.Right, c.Expected.Right, 2) << c.Name;
        EXPECT_NEAR(lit.Bottom, c.Expected.Bottom, 2) << c.Name;
    }

    const Renderer_K::Projection projection = renderer.GetCurrentProjection();
    EXPECT_EQ(projection.HRatio, renderer.GetViewport(0).GetHRatio());
    EXPECT_EQ(projection.VRatio, -renderer.GetViewport(0).GetVRatio());
    EXPECT_EQ(projection.HCenter, renderer.GetViewport(0).GetHCenter());
}

TEST(Shapes, FlatStripsLieInFrontOfTheSortedOnes)
{
    TestStage stage;
    for (const bool isFlat : { false, true }) {
        stage.DrawFrame([&](DrawContext_K&) {
            // With the red strip on top, its alpha of 0.9 leaves little of the green, so more
            // green than red means that the farther strip won.
            const auto far = MakeStrip(10, { 0, 1, 0, 1 }), near = MakeStrip(2, { 1, 0, 0, 0.9f });
            isFlat ? stage.Renderer->DrawStrip3DFlat(far) : stage.Renderer->DrawStrip3D(far);
            stage.Renderer->DrawStrip3D(near);
        });
        const uint32_t pixel = stage.PixelAt(TestScreen::Width / 2, TestScreen::Height / 2);
        EXPECT_EQ((pixel >> 8 & 0xFF) > (pixel >> 16), isFlat) << std::hex << pixel;
    }
}

TEST(UserObjects, TakeTheirVerticesInAnyOrder)
{
    TestStage stage;
    Bitmap_K& halves = stage.MakeBitmap(2);
    halves.Fill({ 1, 1, 1, 1 });
    for (int y = 0; y < 2; ++y)
        halves.SetPixel(1, y, { 0, 0, 1, 1 });
    Material_K& paper = stage.MakeMaterial({ 1, 1, 1 });
    paper.SetTexture(Material_K::Diffuse, &halves);
    paper.Flags.Set(MaterialFlag::TwoSided);

    UserObject3DPc_K queue;
    queue.Init(&paper);
    stage.DrawFrame([&](DrawContext_K&) {
        ASSERT_TRUE(queue.Begin(2, 0, 3));
        for (const int i : { 3, 1, 0, 2 }) {
            // The low bit of the number picks x and u, the high bit picks y: corner 3 lies at -1,
            // -1 with u at 1, although it is given first.
            queue.SetVertex(i);
            queue.SetPosition(i % 2 ? -1.0f : 1.0f, i / 2 ? -1.0f : 1.0f, 3);
            queue.SetUV(i % 2 ? 1.0f : 0.0f, 0.5f);
            queue.SetFog(0);
            queue.SetColor(1, 1, 1, 1);
        }
        queue.Flush();
    });
    const auto redAt = [&](int x) { return stage.PixelAt(TestScreen::Width / 2 + x, TestScreen::Height / 2) >> 16; };
    // The blue column holds no red, and u = 1 puts it at negative x, so little red is expected on
    // this side.
    EXPECT_LT(redAt(-57), 60u);
    EXPECT_GT(redAt(57), 200u);
}
