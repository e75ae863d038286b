/*
 * Feeds the renderer single packets, lights, materials, screen shapes and captures, and checks the
 * picture by a few of its pixels. The fixture holds a screen, its renderer and one wall that the
 * tests share. Inside the function given to DrawFrame a test first sets light, world, depth,
 * layer, flags and material and then adds a packet, which is drawn with them; pixels are read
 * after DrawFrame has returned. Colours come out doubled, so that 0.5 gives 0xFE, and many checks
 * only ask which colour prevails. The tests for screenshots and films read the written files back.
 */
#include "TestScreen.h"

#include "Kernel/File_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Node_K.h"

#include <gtest/gtest.h>

namespace {

// Pixels as 0xRRGGBB. They serve as masks too, and a masked channel stays in its place: half green
// is 0x8000 and not 0x80.
constexpr uint32_t Black = 0, Red = 0xFF0000, Green = 0xFF00, Blue = 0xFF;

/// A wall across the view, at a depth.
RenderPrimitive MakeWall(TestScreen& screen)
{
    // u and v run from 0 to 1 and give a square from -2 to 2, with v going down: (0.25, 0.5)
    // becomes (-1, 0, 0). It is flat at 0, so its depth comes from the world matrix, and its
    // normal points back at the camera.
    return screen.MakeSurface(1, [](float u, float v, Vec3f& normal) {
        normal = { 0, 0, -1 };
        return Vec3f{ 4 * u - 2, 2 - 4 * v, 0 };
    });
}

class RendererTest : public testing::Test {
protected:
    // Glow is switched off because it would add light to the colours that are compared.
    RendererTest() : Wall(MakeWall(Screen)) { Renderer.Flags.Clear(RenderFlag::Glow); }

    /// Queues the wall with a colour, lit by nothing but plain ambient light.
    void QueueWall(const Vec3f& color, float depth, int layer = OpaqueLayer, uint16_t flags = OpaqueState)
    {
        Renderer.SetObjectLight({ .Ambient = { 1, 1, 1 }, .Color = { color.x, color.y, color.z, 1 } });
        Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, depth }, Quat(), 1));
        // The depth for sorting is set apart from the world matrix. The wall is drawn where the
        // matrix puts it, whatever is given here.
        Renderer.SetPacketDepth(depth);
        Renderer.SetPacketLayer(layer);
        Renderer.SetRenderFlags(flags);
        Renderer.SetDefaultMaterial();
        // The state set above stays after the packet is added, and some tests build on it for
        // packets of their own.
        Renderer.AddPacket(Wall, 0);
    }
    uint32_t Middle() { return Screen.PixelAt(TestScreen::Width / 2, TestScreen::Height / 2); }

    // Must stay first: Renderer refers into it, and the constructor makes Wall with it.
    TestScreen      Screen;
    D3D_Renderer_K& Renderer = *Screen.Renderer;
    RenderPrimitive Wall;
};

// A channel that the colour has must reach 0x80, and one that it lacks may not pass 0x40. For
// Green, 0x20C030 is accepted and 0x20C050 is not, because its blue is 0x50.
bool IsMostly(uint32_t pixel, uint32_t color)
{
    for (int shift = 0; shift < 24; shift += 8)
        if ((color >> shift & 0xFF) ? (pixel >> shift & 0xFF) < 0x80 : (pixel >> shift & 0xFF) > 0x40)
            return false;
    return true;
}

}  // namespace

TEST_F(RendererTest, NearHidesFarWhateverTheOrder)
{
    // The near wall is queued first, so without a depth test the green one would be drawn over it.
    Screen.DrawFrame([&](DrawContext_K&) {
        QueueWall({ 1, 0, 0 }, 3);
        QueueWall({ 0, 1, 0 }, 5);
    });
    EXPECT_TRUE(IsMostly(Middle(), Red)) << std::hex << Middle();
    EXPECT_EQ(Screen.PixelAt(2, 2), Black);
}

TEST_F(RendererTest, BlendedLayersDrawFarToNear)
{
    // Without depth the last one drawn is seen: the nearer of the later layer.
    constexpr uint16_t noDepth = ColorWrite | AlphaWrite;
    // Queued in the reverse of the expected order: red from the earlier layer, then green at 9,
    // then blue at 2. Red is the nearest of the three, but its layer goes first.
    Screen.DrawFrame([&](DrawContext_K&) {
        QueueWall({ 0, 0, 1 }, 2, BlendedLayer2, noDepth);
        QueueWall({ 0, 1, 0 }, 9, BlendedLayer2, noDepth);
        QueueWall({ 1, 0, 0 }, 1, BlendedLayer1, noDepth);
    });
    EXPECT_TRUE(IsMostly(Middle(), Blue)) << std::hex << Middle();
}

TEST_F(RendererTest, OfATranslucentThingOnlyTheNearestPartShinesThrough)
{
    Screen.DrawFrame([&](DrawContext_K&) {
        for (const auto& [color, place] : { std::pair(Vec4f{ 0, 0, 1, 0.5f }, 5.0f), std::pair(Vec4f{ 1, 0, 0, 0.5f }, 3.0f) }) {
            Renderer.SetObjectLight({ .Ambient = { 1, 1, 1 }, .Color = color });
            Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, place }, Quat(), 1));
            // Both parts get the same sorting depth, though they stand at 5 and 3, so sorting by
            // depth can't tell them apart.
            Renderer.SetPacketDepth(5);
            Renderer.SetPacketLayer(BlendedLayer2);
            Renderer.SetDefaultMaterial();
            // The depth of both parts has to be laid down before either colour is drawn. Otherwise
            // blue, which is queued first, would pass the depth test and shine through the red in
            // front of it.
            Renderer.AddDepthPacket(Wall, CullCounterClockwise);
            Renderer.SetRenderFlags(DepthTest | ColorWrite | AlphaBlend);
            Renderer.AddPacket(Wall, 0);
        }
    });
    EXPECT_EQ(Middle() & Blue, 0u) << std::hex << Middle();
    EXPECT_GT(Middle() & Red, 0x400000u);
}

TEST_F(RendererTest, LightMovesOverTheSurface)
{
    Material_K&     clay = Screen.MakeMaterial({ 0.5f, 0.5f, 0.5f });
    RenderPrimitive ball = Screen.MakeSphere();
    Screen.DrawFrame([&](DrawContext_K&) {
        Renderer.SetObjectLight({ .Way = { 1, 0, 0 }, .Light = { 0.8f, 0.8f, 0.8f }, .Ambient = { 0.1f, 0.1f, 0.1f } });
        Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, 3 }, Quat(), 1));
        Renderer.SetRenderFlags(OpaqueState);
        Renderer.BindMaterial(&clay);
        Renderer.AddPacket(ball, 0);
    });
    const int      middle = TestScreen::Width / 2, row = TestScreen::Height / 2;
    // The clay and its light are grey, so the blue byte stands for the brightness.
    const uint32_t left = Screen.PixelAt(middle - 40, row) & 0xFF, right = Screen.PixelAt(middle + 40, row) & 0xFF;
    EXPECT_GT(left, right + 60);  // the light goes to the right
    // The side turned away still gets the ambient light.
    EXPECT_GT(right, 10u);
}

TEST_F(RendererTest, LampsShineAsFarAsTheyReach)
{
    Omni_K lamp;
    lamp.SetColor({ 0, 1, 0 });
    OmniLightRecord record;
    record.Omni = &lamp;
    ObjectLightRecord local;
    // The place is in the wall's own space, half a unit before it and to its left. The wall's
    // middle is already about 1.58 away, the root of 1.5 * 1.5 + 0.5 * 0.5, and so beyond the
    // lamp's reach of 1.5.
    local.Position    = { -1.5f, 0, -0.5f };
    local.Attenuation = 1 / (1.5f * 1.5f);
    local.Light       = &record;
    Screen.DrawFrame([&](DrawContext_K& context) {
        context.Selected[0]   = &local;
        context.SelectedCount = 1;
        Renderer.SetOmniLights(context);
        // An empty light, so that whatever is seen comes from the lamp.
        Renderer.SetObjectLight({});
        Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, 3 }, Quat(), 1));
        Renderer.SetRenderFlags(OpaqueState);
        Renderer.SetDefaultMaterial();
        Renderer.AddPacket(Wall, 0);
    });
    const int row = TestScreen::Height / 2;
    EXPECT_GT(Screen.PixelAt(TestScreen::Width / 4, row) & Green, 0x4000u);
    EXPECT_EQ(Screen.PixelAt(TestScreen::Width * 3 / 4, row), Black);
}

TEST_F(RendererTest, FogLiesOnTheGroundOfItsWorld)
{
    Screen.RegisterClass<Node_K>("Node_K", "Object_K");
    const HandleTo<Node_K> node = Screen.New<Node_K>("Node_K");
    Screen.Roots.push_back(node);
    // With the wall turned by a quarter, its own up isn't the world's. Fog measured in the wall's
    // space would change along a row and not down the column that is read here.
    node->SetWorldTransform({ 0, 0, 3 }, Quat::SetAxisAngle(K_Pi / 2, K_ForwardAxis), nullptr);  // the wall lies on its side
    node->UpdateTransform();
    HFogData_K fog;
    fog.Enabled     = true;
    fog.FogColor    = { 0, 0, 1 };
    fog.WorldMatrix = Mat4x4::FromTRUniform({ 0, -1, 0 }, Quat(), 1);  // from -1 up to 0

    const auto draw = [&](DrawContext_K& context) {
        context.Node   = node.Get();
        context.FogEnv = &fog;
        Renderer.SetLightingWithColour(context, { 1, 0, 0, 1 });
        Renderer.SetWorld(node->GetWorldMatrix(), &node->GetInvWorldMatrix());
        Renderer.SetRenderFlags(OpaqueState);
        Renderer.SetDefaultMaterial();
        Renderer.AddPacket(Wall, 0);
    };
    Screen.DrawFrame(draw);
    const int  middle = TestScreen::Width / 2;
    const auto blueAt = [&](int row) { return Screen.PixelAt(middle, row) & 0xFF; };
    // Well below the middle the fog is full, just above it there is none, and 20 rows below it
    // half of the blue is expected, about 128 of 255.
    EXPECT_GT(blueAt(TestScreen::Height * 3 / 4), 240u);
    EXPECT_LT(blueAt(TestScreen::Height / 2 - 10), 40u);
    EXPECT_NEAR(blueAt(TestScreen::Height / 2 + 20), 128, 5);

    fog.WorldMatrix = Mat4x4::FromTRUniform({ 0, -1, 0 }, Quat(), 100);  // a tall one is thin: the wall is near
    Screen.DrawFrame(draw);
    EXPECT_LT(blueAt(TestScreen::Height * 3 / 4), 20u);
    EXPECT_GT(blueAt(TestScreen::Height * 3 / 4), 2u);
}

TEST_F(RendererTest, ShadowVolumesDarkenWhatLiesBehindThem)
{
    RenderPrimitive volume = Screen.MakeBoxVolume({ 0.3f, 0.3f, 0.3f });
    Screen.DrawFrame([&](DrawContext_K&) {
        QueueWall({ 0.6f, 0.6f, 0.6f }, 5);
        Renderer.ClaimRegisters(VolumeCst);
        // The volume is drawn out along the depth axis. The box stands at 3, between camera and
        // wall, so its shadow falls on the middle of the wall at 5 and misses the point 50 pixels
        // to the right.
        Renderer.Acquire<VolumeConstant_K>(VolumeCst).Light = { 0, 0, 1, 0 };
        Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, 3 }, Quat(), 1));
        Renderer.SetPacketLayer(ShadowLayer);
        Renderer.SetRenderFlags(DepthTest | NoAlphaTest | ShadowVolume | StencilTest);
        Renderer.AddPacket(volume, 0);
    });
    const uint32_t shadow = Middle() & 0xFF, lit = Screen.PixelAt(TestScreen::Width / 2 + 50, TestScreen::Height / 2) & 0xFF;
    // A shadow leaves 0.7 of the light: where the lit wall has 100, 68 to 72 is accepted.
    EXPECT_NEAR(shadow, lit * 0.7, 2);
    EXPECT_GT(lit, 60u);
}

TEST_F(RendererTest, WhatIsChainedBehindAQueryNeedsVisiblePixels)
{
    const auto drawBehindQuery = [&](float queryDepth) {
        Screen.DrawFrame([&](DrawContext_K&) {
            QueueWall({ 1, 0, 0 }, 5);
            Renderer.SetPacketLayer(FlareLayer);
            // Without ColorWrite the query is only tested against depth and leaves no mark of its
            // own.
            Renderer.SetRenderFlags(DepthTest);
            const int query = Renderer.AddFlareQuery({ TestScreen::Width / 2, TestScreen::Height / 2, queryDepth }, 1);
            Renderer.SetObjectLight({ .Ambient = { 1, 1, 1 }, .Color = { 0, 1, 0, 1 } });
            // Drawn without a depth test, so whether the green wall appears depends on the query
            // alone.
            Renderer.SetRenderFlags(ColorWrite);
            Renderer.AddChainedPacket(query, Wall, 0);
        });
        return Middle();
    };
    // At 8 the query lies behind the wall at 5 and has no visible pixels, so the chained wall is
    // left out. At 2 it lies before it.
    EXPECT_TRUE(IsMostly(drawBehindQuery(8), Red));
    EXPECT_TRUE(IsMostly(drawBehindQuery(2), Green));
}

TEST_F(RendererTest, TexturesFollowTheirBitmaps)
{
    Bitmap_K& bitmap = Screen.MakeBitmap(4);
    bitmap.Fill({ 0, 0, 1, 1 });
    Material_K& paint = Screen.MakeMaterial({ 0.5f, 0.5f, 0.5f });
    paint.SetTexture(Material_K::Diffuse, &bitmap);
    const auto draw = [&] {
        Screen.DrawFrame([&](DrawContext_K&) {
            Renderer.BindMaterial(&paint);
            Renderer.Draw2DPrimitiveB({ 0, 0 }, { 100, 100 }, {}, { 1, 1 }, { 0.5f, 0.5f, 0.5f }, 1);
        });
        return Screen.PixelAt(50, 50);
    };
    EXPECT_EQ(draw(), 0x0000FEu);
    const int number = bitmap.Texture;
    EXPECT_GE(number, 0);

    // Creating the bitmap anew drops its texture at once: the number goes to -1, and the next draw
    // makes a texture from the new pixels.
    bitmap.Create(4, 4, PixelFormat::R5G6B5);
    EXPECT_EQ(bitmap.Texture, -1);
    bitmap.Fill({ 1, 0, 0, 1 });
    EXPECT_EQ(draw(), 0xFE0000u);
    EXPECT_EQ(bitmap.Texture, number);  // the lowest free one
}

TEST_F(RendererTest, InsetHasAViewOfItsOwn)
{
    Screen.DrawFrame([&](DrawContext_K& context) {
        QueueWall({ 1, 0, 0 }, 1.5f);
        // What is queued for the main view has to be drawn before the inset begins, or it would be
        // left to the inset's flush.
        Renderer.FlushViewport(context);
        Viewport_K inset = Renderer.GetViewport(0);
        inset.SetRect(20, 20, 40, 30);
        Renderer.BeginInset(inset);
        // It can only be seen if the inset starts with an empty depth of its own, since the red
        // wall at 1.5 is nearer.
        QueueWall({ 0, 1, 0 }, 1.9f);  // farther than what is there
        Renderer.FlushViewport(context);
        Renderer.EndInset();
        Renderer.DrawRect2D({ 100, 100 }, { 110, 110 }, { 0, 0, 0.5f, 1 }, 0.1f);
    });
    EXPECT_TRUE(IsMostly(Screen.PixelAt(21, 21), Green));
    // The inset covers 20 to 59 across and 20 to 49 down. So (59, 49) is its last pixel and (60,
    // 49) already belongs to the main view.
    EXPECT_TRUE(IsMostly(Screen.PixelAt(59, 49), Green));
    EXPECT_TRUE(IsMostly(Screen.PixelAt(60, 49), Red));
    EXPECT_TRUE(IsMostly(Screen.PixelAt(105, 105), Blue));
}

TEST_F(RendererTest, EveryFrameShowsWhatIsOnTheScreenLayer)
{
    for (int frame = 0; frame < 300; ++frame) {
        // Neighbouring frames differ in colour, so a picture left over from the frame before is
        // noticed.
        const bool isRed = frame % 2;
        Screen.DrawFrame([&](DrawContext_K&) {
            Renderer.DrawRect2D({ 0, 0 }, { 100, 100 }, isRed ? Vec4f{ 0.5f, 0, 0, 1 } : Vec4f{ 0, 0.5f, 0, 1 }, 1);
        });
        ASSERT_EQ(Screen.PixelAt(50, 50), isRed ? 0xFE0000u : 0xFE00u) << frame;
    }
}

TEST_F(RendererTest, ScreenShapesKeepTheirOrderAndPlace)
{
    Screen.DrawFrame([&](DrawContext_K&) {
        Renderer.DrawRect2D({ 10, 10 }, { 20, 20 }, { 0.5f, 0, 0, 1 }, 1);
        Renderer.DrawRect2D({ 15, 10 }, { 25, 20 }, { 0, 0.5f, 0, 1 }, 1);
        Renderer.DrawRect2D({ 40, 10 }, { 50, 20 }, { 0, 0.5f, 0, 1 }, 2);
        // A fan around its first point, (100, 50). Five points give three triangles, to the upper
        // right, lower right and lower left; the upper left stays open because the last point
        // isn't joined to the second.
        const Vec2f fan[] = { { 100, 50 }, { 100, 40 }, { 110, 50 }, { 100, 60 }, { 90, 50 } };
        Renderer.DrawPolygonList2D(fan, { 0, 0, 0.5f, 1 }, 1);
    });
    // Ignores the low four bits of each channel: 0xF80000 passes for 0xFE0000, 0xEF0000 doesn't.
    const auto near = [](uint32_t pixel, uint32_t color) { return ((pixel ^ color) & 0xF0F0F0) == 0; };
    EXPECT_TRUE(near(Screen.PixelAt(10, 10), 0xFE0000));
    // The left and top edges belong to a rectangle, the right and bottom ones don't: 10 is red
    // here, 9 is black, and so is 25 below.
    EXPECT_EQ(Screen.PixelAt(9, 10), Black);
    EXPECT_TRUE(near(Screen.PixelAt(19, 19), 0x00FE00));
    EXPECT_EQ(Screen.PixelAt(25, 19), Black);
    EXPECT_TRUE(near(Screen.PixelAt(103, 47), 0x0000FE));
    EXPECT_TRUE(near(Screen.PixelAt(96, 53), 0x0000FE));
    EXPECT_EQ(Screen.PixelAt(96, 47), Black);  // three triangles of four
}

TEST_F(RendererTest, NothingThatTheCameraSeesCoversTheNearestScreenShapes)
{
    constexpr float nearest = 0.05f;
    Screen.DrawFrame([&](DrawContext_K& context) {
        // The wall is at 0.0495, a little nearer than the rectangle's 0.05. It is flushed first,
        // so its depth is already there when the rectangle is drawn.
        QueueWall({ 1, 0, 0 }, nearest - 0.0005f);
        Renderer.FlushViewport(context);
        Renderer.DrawRect2D({ 0, 0 }, { 100, 100 }, { 0, 0, 0.5f, 1 }, nearest);
    });
    EXPECT_TRUE(IsMostly(Screen.PixelAt(99, 99), Blue));
    // Just outside the rectangle the wall is seen, which shows that it was drawn at all.
    EXPECT_TRUE(IsMostly(Screen.PixelAt(100, 100), Red));
}

TEST_F(RendererTest, ScreenshotShowsTheFinishedFrame)
{
    // Only asks for the picture; the file is expected once the next frame has been drawn.
    Renderer.SaveScreenshot("C:\\TEMP\\SHOTS\\FRAME.TGA");
    Screen.DrawFrame([&](DrawContext_K&) { QueueWall({ 1, 0, 0 }, 3); });
    File_K file;
    ASSERT_TRUE(file.Open("C:\\TEMP\\SHOTS\\FRAME.TGA", FileRead));
    const auto image = platform::ReadImage(file.GetMemory());
    ASSERT_TRUE(image);
    EXPECT_EQ(image->Width, TestScreen::Width);
    // Four bytes a pixel, with red as the third. In a picture of 4 by 4 the middle pixel would
    // begin at (2 * 4 + 2) * 4 = 40 and have its red at 42.
    const size_t middle = (static_cast<size_t>(image->Height) / 2 * image->Width + image->Width / 2) * 4;
    EXPECT_GT(std::to_integer<int>(image->Levels[0][middle + 2]), 128);
}

TEST_F(RendererTest, FilmHasTheFramesAfterTheCountdown)
{
    // A count of 0 starts no capture.
    Renderer.StartAviCapture(0, 30);
    EXPECT_FALSE(Renderer.Flags.Has(RenderFlag::Capturing));

    Renderer.StartAviCapture(2, 30);
    // Three of the thirteen frames are expected in the film, so the countdown takes ten.
    for (int frame = 0; frame < 13; ++frame)
        Screen.DrawFrame([](DrawContext_K&) {});
    EXPECT_EQ(gData.FixedFrameCount, 2);
    // The film has to be closed before it is read, and stopping also sets the fixed frame count
    // back to 0.
    Renderer.StopAviCapture();
    File_K file;
    ASSERT_TRUE(file.Open("C:\\TEMP\\ZOB.AVI", FileRead));
    uint32_t whole = 0, frames = 0;
    // In an AVI file the number at byte 4 is the size of what follows it, which leaves out the
    // first 8 bytes. The one at byte 48 is the main header's count of frames.
    std::memcpy(&whole, &file.GetMemory()[4], 4);
    std::memcpy(&frames, &file.GetMemory()[48], 4);
    EXPECT_EQ(whole + 8, file.GetMemory().size());
    EXPECT_EQ(frames, 3u);
    EXPECT_EQ(gData.FixedFrameCount, 0);
}

TEST_F(RendererTest, ALightMapTintsAndKeepsOffTheLampsThatItHolds)
{
    Bitmap_K& map = Screen.MakeBitmap(4);
    map.Fill({ 0.5f, 0, 0, 1 });
    Omni_K lamp;
    lamp.SetColor({ 0, 1, 0 });
    OmniLightRecord record;
    record.Omni = &lamp;
    ObjectLightRecord local;
    local.Position = { 0, 0, -1 };
    local.Light    = &record;

    for (const bool addsToMaps : { false, true }) {
        // Without this flag the lamp counts as already held by the map and adds nothing, so only
        // the map's red is left. With it the lamp's green is added.
        lamp.Flags.Put(ObjectFlag::LightsB, addsToMaps);
        Screen.DrawFrame([&](DrawContext_K& context) {
            context.Selected[0]   = &local;
            context.SelectedCount = 1;
            Renderer.SetOmniLights(context);
            // Set before QueueWall, whose default material must leave the texture of stage 1
            // alone.
            Renderer.SetTexture(&map, 1);
            QueueWall({ 1, 1, 1 }, 3);
        });
        EXPECT_TRUE(IsMostly(Middle(), addsToMaps ? Red | Green : Red)) << std::hex << Middle();
    }
}

TEST_F(RendererTest, ALightMapKeepsOffTheSunThatItHolds)
{
    Bitmap_K& map = Screen.MakeBitmap(4);
    map.Fill({ 0.5f, 0, 0, 1 });
    LightData_K sun;
    sun.Direction  = { 0, 0, 1 };
    sun.LightColor = { 0, 1, 0 };
    sun.Ambient    = { 1, 1, 1 };

    for (const bool hasMap : { false, true }) {
        for (const bool addsToMaps : { false, true }) {
            sun.LightFlags.Put(ObjectFlag::LightsB, addsToMaps);
            Screen.DrawFrame([&](DrawContext_K& context) {
                // This wall is there for its state; the one added below stands at 3 and hides it.
                QueueWall({ 1, 1, 1 }, 5);  // what it sets stays, but for the light
                context.LightEnv = &sun;
                Renderer.SetObjectLighting(context, { 1, 1, 1, 1 });
                Renderer.SetTexture(hasMap ? &map : nullptr, 1);
                Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, 3 }, Quat(), 1));
                Renderer.AddPacket(Wall, 0);
            });
            // Green is missing in one case of the four, with a map and a sun that it already
            // holds. Without a map the white ambient light brings green too.
            EXPECT_EQ((Middle() & Green) > 0x8000, !hasMap || addsToMaps) << std::hex << Middle();
        }
    }
}

TEST_F(RendererTest, EveryKindOfMaterialIsDrawnWithEverySetOfMaps)
{
    using namespace MaterialType;
    Bitmap_K& picture = Screen.MakeBitmap(4);
    // Read as a normal, 0.5 stands for 0 and 1 for 1, which gives (0, 0, 1), straight out of the
    // surface.
    picture.Fill({ 0.5f, 0.5f, 1, 1 });  // as a normal map: flat
    for (const int type : { Standard, AlphaShine, Halo, Water, Heat, Distorting }) {
        Material_K& material = Screen.MakeMaterial({ 0.5f, 0.5f, 0.5f }, type);
        for (const auto slot : { Material_K::Diffuse, Material_K::EnvMap, Material_K::NormalMap }) {
            // The textures add up, as none is taken away: first the diffuse one, then with the
            // environment map, then with the normal map too.
            material.SetTexture(slot, &picture);
            Screen.DrawFrame([&](DrawContext_K&) {
                Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, 3 }, Quat(), 1));
                Renderer.SetRenderFlags(OpaqueState);
                Renderer.BindMaterial(&material);
                Renderer.AddPacket(Wall, ShaderTable_K::NormalPass);
            });
            EXPECT_GT(Middle() & Blue, 0x20u) << type << ' ' << slot;
        }
    }
    // Leaves out the first letter, so that both "Error" and "error" are found.
    EXPECT_EQ(Screen.Console.TakeOutput().find("rror"), std::string::npos);
}

TEST_F(RendererTest, AFilmIsMadeWithEverythingSwitchedOn)
{
    // Cleared first, so the stage found below must have been switched on by the start of the film.
    gData.MaterialStages = {};
    Renderer.StartAviCapture(1, 25);
    EXPECT_TRUE(gData.MaterialStages.Has(MaterialStage::NormalMap));
    Renderer.StopAviCapture();
}

TEST_F(RendererTest, APacketsPriorityGoesBeforeItsDepth)
{
    constexpr uint16_t noDepth = ColorWrite | AlphaWrite;
    Screen.DrawFrame([&](DrawContext_K&) {
        EXPECT_EQ(Renderer.SetPacketMode(1), 2);
        // By depth alone red at 2 would be drawn last and be seen. Green wins from 9 because mode
        // 1 is drawn after mode 0.
        QueueWall({ 0, 1, 0 }, 9, BlendedLayer2, noDepth);
        Renderer.SetPacketMode(0);
        QueueWall({ 1, 0, 0 }, 2, BlendedLayer2, noDepth);
    });
    EXPECT_TRUE(IsMostly(Middle(), Green)) << std::hex << Middle();
}

TEST_F(RendererTest, AFrameBeginsWithTheClearColour)
{
    Renderer.SetClearColor({ 0, 0, 1, 0 });
    Screen.DrawFrame([](DrawContext_K&) {});
    // The clear colour isn't doubled or changed on its way: 1 gives exactly 0xFF.
    EXPECT_EQ(Middle(), Blue);
}

TEST_F(RendererTest, KeepsItsGammaRamp)
{
    Renderer.SetBrightness(0.25f);
    Renderer.SetContrast(2);
    Renderer.SetGamma(10);
    // Compared exactly: the setters have to keep the values as given, without limiting or rounding
    // them.
    EXPECT_EQ((std::array{ Renderer.GetBrightness(), Renderer.GetContrast(), Renderer.GetGamma() }), (std::array{ 0.25f, 2.0f, 10.0f }));
}

TEST_F(RendererTest, LightsAnObjectThatHasNoColourOfItsOwn)
{
    LightData_K sun;
    sun.Ambient = { 0, 1, 0 };
    Screen.DrawFrame([&](DrawContext_K& context) {
        context.LightEnv = &sun;
        // Takes no colour, unlike SetObjectLighting, so the green seen can only come from the
        // ambient light of LightEnv, which must be set before.
        Renderer.SetLighting(context);
        Renderer.SetWorld(Mat4x4::FromTRUniform({ 0, 0, 3 }, Quat(), 1));
        Renderer.SetRenderFlags(OpaqueState);
        Renderer.SetDefaultMaterial();
        Renderer.AddPacket(Wall, 0);
    });
    EXPECT_TRUE(IsMostly(Middle(), Green)) << std::hex << Middle();
}
