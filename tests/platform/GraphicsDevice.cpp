/*
 * Draws coloured rectangles and triangles with the graphics device and reads pixels back to check
 * its viewport, culling, depth, blending, stencil, smoothing, textures, shaders and buffers.
 * ScreenTest supplies the device and the drawing and reading helpers. What is set on Device stays
 * in force for the draws that follow, so the order of calls inside a test matters. Tests that need
 * smoothed edges close the screen with TearDown and open it again with a sample count.
 */
#include "Screen.h"

#include <epoxy/gl.h>

namespace platform {

// Written as alpha, red, green, blue from the top byte down, while Clear takes red, green, blue,
// alpha as fractions: { 0, 0, 1, 1 } is Blue.
constexpr uint32_t Red = 0xFFFF0000, Green = 0xFF00FF00, Blue = 0xFF0000FF, Black = 0xFF000000, White = 0xFFFFFFFF;

using GraphicsDeviceTest = ScreenTest;

TEST_F(GraphicsDeviceTest, PixelsCountFromTheTopLeft)
{
    // Corners are given from -1 to 1 with y upwards. In a picture of 64 by 48, x 0 falls on column
    // 32 and y 0 on row 24, so this fills columns 0 to 31 and rows 0 to 23.
    DrawRectangle(-1, 1, 0, 0, Red);
    const Image picture = Device->ReadBackBuffer();
    EXPECT_EQ(PixelOf(picture, 0, 0), Red);
    EXPECT_EQ(PixelOf(picture, 31, 23), Red);
    EXPECT_EQ(PixelOf(picture, 32, 23), Black);
    EXPECT_EQ(PixelOf(picture, 31, 24), Black);

    // Ten pixels from 8 and 4 reach column 17 and row 13; column 18 keeps the red of the first
    // rectangle.
    Device->SetViewport({ 8, 4, 10, 10 });
    DrawRectangle(-1, 1, 1, -1, Green);
    EXPECT_EQ(PixelAt(8, 4), Green);
    EXPECT_EQ(PixelAt(17, 13), Green);
    EXPECT_EQ(PixelAt(18, 13), Red);

    const Rectangle corner{ 60, 0, 4, 2 };
    // The viewport still covers only columns 8 to 17, so this also shows that Clear is bound by
    // its own rectangle and not by the viewport.
    Device->Clear(GraphicsDevice::ClearColour, { 0, 0, 1, 1 }, &corner);
    EXPECT_EQ(PixelAt(60, 1), Blue);
    EXPECT_EQ(PixelAt(60, 2), Black);
}

TEST_F(GraphicsDeviceTest, WindowShowsThePictureUprightThroughTheRamp)
{
    DrawRectangle(-1, 1, 1, 0, White);  // the upper half
    std::array<uint16_t, 256> half;
    // The ramp halves the light: white takes entry 255, which is 32640 of 65535, and arrives in
    // the window as 127.
    for (int i = 0; i < 256; ++i)
        half[i] = static_cast<uint16_t>(i * 128);
    Device->SetGammaRamp(half);
    Device->Present();

    uint8_t top[4] = {}, bottom[4] = {};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    const auto [width, height] = Shown->GetSize();  // larger than the picture
    // OpenGL counts rows from the bottom, so three quarters of the height lies in the upper half
    // of the window.
    glReadPixels(width / 2, height * 3 / 4, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, top);
    glReadPixels(width / 2, height / 4, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, bottom);
    EXPECT_NEAR(top[0], 127, 1);
    EXPECT_EQ(bottom[0], 0);
    // The ramp acts only on the way to the window; the picture itself keeps its full white.
    EXPECT_EQ(PixelAt(10, 5), White);
}

TEST_F(GraphicsDeviceTest, CullsByWhatIsSeen)
{
    Device->SetCull(Cull::CounterClockwise);
    DrawRectangle(-1, 1, 0, -1, Red);   // clockwise: stays
    DrawRectangle(1, 1, 0, -1, Green);  // mirrored: goes
    EXPECT_EQ(PixelAt(5, 5), Red);
    EXPECT_EQ(PixelAt(60, 5), Black);

    Device->SetCull(Cull::Clockwise);
    DrawRectangle(1, 1, 0, -1, Green);
    EXPECT_EQ(PixelAt(60, 5), Green);
}

TEST_F(GraphicsDeviceTest, NearHidesFar)
{
    Device->SetDepthTest(true);
    DrawRectangle(-1, 1, 1, -1, Red, 0.5f);
    DrawRectangle(-1, 1, 0, -1, Green, 0.25f);
    // Drawn last but farthest away, blue must lose to both: 0.25 stays on the left and 0.5 on the
    // right.
    DrawRectangle(-1, 1, 1, -1, Blue, 0.75f);
    EXPECT_EQ(PixelAt(5, 5), Green);
    EXPECT_EQ(PixelAt(60, 5), Red);

    // The bias counts in the same units as depth: 0.75 - 0.5 gives 0.25, which lies before the red
    // at 0.5. On the left it would only tie with green, so that side is not checked.
    Device->SetDepthBias(-0.5f, 0);
    DrawRectangle(-1, 1, 1, -1, Blue, 0.75f);
    EXPECT_EQ(PixelAt(60, 5), Blue);

    Device->SetDepthWrite(false);  // clearing doesn't care
    Device->Clear(GraphicsDevice::ClearDepth);
    Device->SetDepthBias(0, 0);
    // At 0.99 white shows only if the depth was really cleared; otherwise the 0.25 on the left
    // would hide it.
    DrawRectangle(-1, 1, 1, -1, White, 0.99f);
    EXPECT_EQ(PixelAt(5, 5), White);
}

TEST_F(GraphicsDeviceTest, BlendsByMode)
{
    struct Case {
        BlendOperation Operation;
        BlendFactor    Source, Destination;
        uint32_t       Result;
    };
    // The source is red with alpha 0x80, about a half, over green at a half. The first mode halves
    // both, to 80 and 40; the second keeps all the green; the third takes red from a red of 0,
    // which stops at 0.
    constexpr Case cases[] = {
        { BlendOperation::Add, BlendFactor::SourceAlpha, BlendFactor::InverseSourceAlpha, 0xFF804000 },
        { BlendOperation::Add, BlendFactor::SourceAlpha, BlendFactor::One, 0xFF808000 },
        { BlendOperation::ReverseSubtract, BlendFactor::SourceAlpha, BlendFactor::One, 0xFF008000 },
    };
    Device->SetBlend(true);
    // Alpha is not written, so it stays at FF in each result whatever the blend makes of it.
    Device->SetColourWrite(true, false);
    for (const Case& c : cases) {
        Device->Clear(GraphicsDevice::ClearColour, { 0, 0.5f, 0, 1 });
        Device->SetBlendMode(c.Operation, c.Source, c.Destination);
        DrawRectangle(-1, 1, 1, -1, 0x80FF0000);
        const uint32_t pixel = PixelAt(5, 5);
        // Channels are compared one by one, since rounding may move each by 1, and a step of 1 in
        // red is 65536 in the whole number.
        for (int shift = 0; shift < 32; shift += 8)
            EXPECT_NEAR(pixel >> shift & 0xFF, c.Result >> shift & 0xFF, 1) << std::hex << pixel;
    }
}

TEST_F(GraphicsDeviceTest, AlphaTestNeedsMoreThanTheReference)
{
    Device->SetAlphaTest(true);
    Device->SetAlphaReference(128);
    // Alpha 0x80 equals the reference of 128 and is dropped; 0x81 is the first that passes.
    DrawRectangle(-1, 1, 0, -1, 0x80FF0000);
    DrawRectangle(0, 1, 1, -1, 0x81FF0000);
    EXPECT_EQ(PixelAt(5, 5), Black);
    EXPECT_EQ(PixelAt(60, 5), 0x81FF0000);

    Device->SetAlphaTest(false);
    DrawRectangle(-1, 1, 0, -1, 0);
    EXPECT_EQ(PixelAt(5, 5), 0u);
}

TEST_F(GraphicsDeviceTest, WhatIsCutOutHasSmoothEdgesWhereShapesHave)
{
    // Opens the screen anew with this many samples, draws a shape cut by alpha and counts the
    // pixels that are neither black nor white.
    const auto countBetween = [&](int samples) {
        TearDown();
        Open(samples);
        Device->SetAlphaTest(true);
        Device->SetAlphaReference(128);
        // All corners are white and only alpha changes, so grey can come from smoothing alone.
        // Alpha passes 128 near column 32 at the top and column 28 at the bottom, which makes the
        // cut a slanted line.
        const Vertex slope[] = { { -1, 1, 0, 0x00FFFFFF }, { 1, 1, 0, White }, { -1, -1, 0, 0x20FFFFFF }, { 1, -1, 0, White } };
        Device->DrawFromMemory(Topology::TriangleStrip, 2, slope, sizeof(Vertex));
        const Image picture = Device->ReadBackBuffer();
        EXPECT_EQ(PixelOf(picture, 5, 5) & 0xFF, 0u);
        EXPECT_EQ(PixelOf(picture, 60, 5) & 0xFF, 0xFFu);
        // The remainder by 0xFF is 0 for both 0 and 255, so just the values from 1 to 254 are
        // counted.
        int between = 0;
        for (int y = 0; y < Height; ++y)
            for (int x = 0; x < Width; ++x)
                between += (PixelOf(picture, x, y) & 0xFF) % 0xFF != 0;
        return between;
    };
    EXPECT_EQ(countBetween(0), 0);
    EXPECT_GT(countBetween(4), Height / 3);
}

TEST_F(GraphicsDeviceTest, StencilMarksEachSideOfTheFaces)
{
    const StencilFace mark{ Compare::Always, StencilAction::Keep, StencilAction::Keep, StencilAction::Increment };
    Device->SetStencilTest(true);
    Device->SetStencilReference(1);
    // Only one side of the faces gets the mark. The second rectangle is mirrored and shows its
    // other side, so its stencil stays 0.
    Device->SetStencil(mark, {});
    DrawRectangle(-1, 1, 0, -1, Red);
    DrawRectangle(1, 1, 0, -1, Red);
    // The reference stands on the left of the comparison: 1 <= 1 lets green through on the left, 1
    // <= 0 keeps it out on the right.
    Device->SetStencil({ Compare::LessEqual }, { Compare::LessEqual });
    DrawRectangle(-1, 1, 1, -1, Green);
    EXPECT_EQ(PixelAt(5, 5), Green);
    EXPECT_EQ(PixelAt(60, 5), Red);
}

TEST_F(GraphicsDeviceTest, DrawsIntoTexturesAndOutOfThem)
{
    auto target = Device->CreateTexture(32, 32, 1, TextureFormat::A8R8G8B8);
    Device->SetRenderTarget(target.get());
    Device->SetViewport({ 0, 0, 32, 32 });
    Device->Clear(GraphicsDevice::ClearColour, { 0, 0, 1, 1 });
    // If drawing into a texture turned the corners' order round, culling would now remove the red
    // rectangle.
    Device->SetCull(Cull::CounterClockwise);
    DrawRectangle(-1, 1, 1, 0, Red);
    Device->SetRenderTarget(nullptr);
    Device->SetViewport({ 0, 0, Width, Height });

    Device->SetTexture(0, target.get());
    Device->SetShader(ShaderStage::Pixel, Textured.get());
    DrawRectangle(-1, 1, 1, -1, White);
    EXPECT_EQ(PixelAt(5, 5), Red);
    EXPECT_EQ(PixelAt(5, Height - 5), Blue);

    // Only the red upper half is copied, stretched over all 32 rows: row 28 comes from about row
    // 21 of the picture. A copy of the whole would be blue there.
    const Rectangle half{ 0, 0, Width, Height / 2 };
    Device->Copy(nullptr, &half, *target);
    const Image copy = target->Read();
    EXPECT_EQ(PixelOf(copy, 3, 28), Red);
}

TEST_F(GraphicsDeviceTest, SmoothedEdgesAreResolvedForReadersAndCopies)
{
    TearDown();
    Open(4);
    const Vertex corners[] = { { -1, 1, 0, White }, { 1, 1, 0, White }, { -1, -1, 0, White } };
    Device->DrawFromMemory(Topology::TriangleList, 1, corners, sizeof(Vertex));
    const Image picture = Device->ReadBackBuffer();
    int         between = 0;
    // The slanted edge crosses row 20, and with samples at least one pixel there is covered in
    // part.
    for (int x = 0; x < Width; ++x)
        between += PixelOf(picture, x, 20) != White && PixelOf(picture, x, 20) != Black;
    EXPECT_GE(between, 1);

    auto target = Device->CreateTexture(Width / 2, Height / 2, 1, TextureFormat::A8R8G8B8);
    Device->Copy(nullptr, nullptr, *target);
    EXPECT_EQ(PixelOf(target->Read(), 1, 1), White);
}

TEST_F(GraphicsDeviceTest, ConstantsReachEveryShaderThatReadsThem)
{
    auto        tinted  = Compile(ShaderStage::Pixel, "tinted");
    const float move[4] = { 1, 0, 0, 0 }, tint[4] = { 0, 1, 0, 1 };
    // Moves what is drawn by 1 in x, so the left rectangle lands in the right half.
    Device->SetConstants(ShaderStage::Vertex, 4, move, 1);
    Device->SetConstants(ShaderStage::Pixel, 5, tint, 1);  // gTint follows the constant with a register
    DrawRectangle(-1, 1, 0, -1, Red);
    EXPECT_EQ(PixelAt(5, 5), Black);
    EXPECT_EQ(PixelAt(60, 5), Red);

    // The tint was set while another shader was bound, and must still reach this one.
    Device->SetShader(ShaderStage::Pixel, tinted.get());
    DrawRectangle(-1, 1, 0, -1, Red);
    EXPECT_EQ(PixelAt(60, 5), Green);
}

TEST_F(GraphicsDeviceTest, BuffersKeepWhatALockDoesNotTouch)
{
    auto         vertices  = Device->CreateBuffer(4 * sizeof(Vertex));
    auto         indices   = Device->CreateBuffer(6 * 2);
    const Vertex corners[] = { { -1, 1, 0, Red }, { 1, 1, 0, Red }, { -1, -1, 0, Red }, { 1, -1, 0, Red } };
    std::memcpy(vertices->Lock(), corners, sizeof corners);
    vertices->Unlock();
    const uint16_t order[] = { 0, 1, 2, 2, 1, 3 };
    std::memcpy(indices->Lock(), order, sizeof order);
    indices->Unlock();

    Device->SetStream(0, vertices.get(), 0, sizeof(Vertex));
    Device->SetIndices(indices.get());
    Device->DrawIndexed(Topology::TriangleList, 0, 2);
    EXPECT_EQ(PixelAt(5, 5), Red);

    // Locks the last vertex alone; its colour follows three floats, at byte 12. The other vertices
    // must keep their values, as the draws below use them again.
    std::byte* last = vertices->Lock(3 * sizeof(Vertex), sizeof(Vertex));
    std::memcpy(last + 12, &Blue, 4);
    vertices->Unlock();
    // Starts at index 3, so only the triangle 2, 1, 3 is drawn and the upper left corner stays
    // red.
    Device->DrawIndexed(Topology::TriangleList, 3, 1);
    EXPECT_EQ(PixelAt(1, 1), Red);
    EXPECT_GT(PixelAt(Width - 1, Height - 1) & 0xFF, 0xF0u);

    // Taking the layout away and putting it back must not lose the stream that was set before.
    Device->SetVertexLayout(nullptr);
    Device->SetVertexLayout(Layout.get());
    Device->Draw(Topology::TriangleStrip, 0, 1);
    EXPECT_EQ(PixelAt(5, 5), Red);
}

TEST_F(GraphicsDeviceTest, CountsVisiblePixels)
{
    Device->SetDepthTest(true);
    DrawRectangle(-1, 1, 0, -1, Red, 0.25f);
    Device->BeginPixelCount();
    DrawRectangle(-1, 1, 1, -1, Blue, 0.5f);
    Device->EndPixelCount();
    // The left half is hidden behind the red at 0.25, which leaves 32 * 48 = 1536 pixels.
    EXPECT_EQ(Device->GetPixelCount(), Width / 2 * Height);
}

TEST_F(GraphicsDeviceTest, TexelsOfEachFormatComeBack)
{
    struct Case {
        TextureFormat        Format;
        std::vector<uint8_t> Texel;
        uint32_t             Seen;
    };
    // Texels are given as bytes, lowest first: 0x0F, 0x80 is 0x800F, so alpha 8 widens to 88 and
    // blue F to FF. Formats without alpha read as FF.
    const Case cases[] = {
        { TextureFormat::A8R8G8B8, { 0x10, 0x20, 0x30, 0x40 }, 0x40302010 },
        { TextureFormat::X8R8G8B8, { 0x10, 0x20, 0x30, 0x40 }, 0xFF302010 },
        { TextureFormat::A1R5G5B5, { 0x00, 0x7C }, 0x00FF0000 },
        { TextureFormat::R5G6B5, { 0xE0, 0x07 }, 0xFF00FF00 },
        { TextureFormat::A4R4G4B4, { 0x0F, 0x80 }, 0x880000FF },
        { TextureFormat::V8U8, { 127, 0 }, 0xFFFF00FF },
        { TextureFormat::Dxt1, { 0x1F, 0, 0, 0, 0, 0, 0, 0 }, 0xFF0000FF },
    };
    Device->SetShader(ShaderStage::Pixel, Textured.get());
    for (const Case& c : cases) {
        auto texture = Device->CreateTexture(1, 1, 1, c.Format);
        texture->Write(0, reinterpret_cast<const std::byte*>(c.Texel.data()));
        Device->SetTexture(0, texture.get());
        DrawRectangle(-1, 1, 1, -1, White);
        EXPECT_EQ(PixelAt(5, 5), c.Seen) << static_cast<int>(c.Format);
    }
}

TEST_F(GraphicsDeviceTest, CubesAreReadByDirection)
{
    auto cube = Device->CreateCube(8, TextureFormat::X8R8G8B8);
    for (int face = 0; face < 6; ++face) {
        // Just one face is green, so reading any other shows as red.
        const std::vector<uint32_t> texels(64, face == 4 ? Green : Red);
        cube->WriteFace(face, reinterpret_cast<const std::byte*>(texels.data()));
    }
    auto sky = Compile(ShaderStage::Pixel, "sky");
    Device->SetShader(ShaderStage::Pixel, sky.get());
    Device->SetTexture(0, cube.get());
    DrawRectangle(-1, 1, 1, -1, White);
    EXPECT_EQ(PixelAt(5, 5), Green);
}

}  // namespace platform
