/*
 * Gives graphics tests a window, a device, a vertex layout and a few compiled shaders, ready to
 * draw with. SetUp opens everything without multisampling, and a test may call Open again with
 * another sample count. Shapes go through DrawRectangle, and the result is checked by reading
 * pixels back from the back buffer. Open leaves the plain shader set, so a test that wants a
 * texture must set the textured one itself.
 */
#pragma once

#include "platform/GraphicsDevice.h"
#include "platform/Window.h"

#include <gtest/gtest.h>

#include <cstring>

namespace platform {

/// A device over a small window, with what is needed to draw coloured, textured shapes.
class ScreenTest : public testing::Test {
protected:
    static constexpr int Width = 64, Height = 48;

    // The field order and sizes must match the offsets given in Open: position at 0, colour at 12,
    // texture coordinates at 16, 24 bytes in all.
    struct Vertex {
        float    X, Y, Z;
        uint32_t Colour;  ///< 0xAARRGGBB
        float    U = 0, V = 0;
    };

    void SetUp() override { Open(0); }

    void Open(int samples)
    {
        // The old device draws into the old window, so it goes before that window is replaced.
        Device.reset();
        Shown = Window::Create("test");
        ASSERT_TRUE(Shown);
        Shown->SetSize({ Width, Height }, false);
        std::string error;
        Device = GraphicsDevice::Create(*Shown, Width, Height, samples, error);
        ASSERT_TRUE(Device) << error;

        constexpr VertexElement elements[] = { { 0, 0, ElementType::Float3, "POSITION0" },
                                               { 0, 12, ElementType::Colour, "COLOR0" },
                                               { 0, 16, ElementType::Float2, "TEXCOORD0" } };
        Layout                             = Device->CreateVertexLayout(elements);
        VertexStage                        = Compile(ShaderStage::Vertex, "vertex");
        Plain                              = Compile(ShaderStage::Pixel, "plain");
        Textured                           = Compile(ShaderStage::Pixel, "textured");
        Device->SetVertexLayout(Layout.get());
        Device->SetShader(ShaderStage::Vertex, VertexStage.get());
        Device->SetShader(ShaderStage::Pixel, Plain.get());
        constexpr float none[4] = {};
        // Register 4 is gMove, which the vertex shader adds to each position. Zero leaves shapes
        // where they are drawn.
        Device->SetConstants(ShaderStage::Vertex, 4, none, 1);
    }

    // What the device made is released first, then the device, then the window it draws into.
    void TearDown() override
    {
        Layout.reset();
        for (auto* shader : { &VertexStage, &Plain, &Textured })
            shader->reset();
        Device.reset();
        Shown.reset();
    }

    // Compiles one entry point of the shared source, with the given words defined. A failure is
    // recorded with its message but does not stop the test, and null is returned; a fatal
    // assertion could not be used in a function that returns a value.
    std::unique_ptr<Shader> Compile(ShaderStage stage, const char* entry, std::vector<std::string> words = {})
    {
        static const std::string source = R"(
            float4 gMove : register(c4);
            float4 gTint;
            sampler2D sDiffuse;
            samplerCUBE sSky;
            struct Point { float3 position : POSITION0; float4 colour : COLOR0; float2 uv : TEXCOORD0; };
            struct Pixel { float4 position : SV_POSITION; float4 colour : COLOR0; float2 uv : TEXCOORD0; };

            Pixel vertex(Point p)
            {
                Pixel o;
                o.position = float4(p.position + gMove.xyz, 1);
                o.colour   = p.colour;
                o.uv       = p.uv;
                return o;
            }
            float4 plain(Pixel p) : SV_TARGET0 { return p.colour; }
            float4 textured(Pixel p) : SV_TARGET0 { return tex2D(sDiffuse, p.uv); }
            float4 tinted(Pixel p) : SV_TARGET0 { return gTint; }
            float4 sky(Pixel p) : SV_TARGET0 { return texCUBE(sSky, float3(p.uv, 1)); }
        )";
        std::string              error;
        const auto               code = CompileShader(source, entry, words, stage, error);
        EXPECT_TRUE(code) << error;
        auto shader = code ? Device->CreateShader(*code, error) : nullptr;
        EXPECT_TRUE(shader) << error;
        return shader;
    }

    /// A rectangle in clip space, its texture upright; clockwise.
    void DrawRectangle(float left, float top, float right, float bottom, uint32_t colour, float z = 0)
    {
        // Clip space points upwards, so the whole target is (-1, 1, 1, -1). The strip runs left
        // top, right top, left bottom, right bottom, which makes the first triangle clockwise.
        const Vertex corners[] = { { left, top, z, colour, 0, 0 },
                                   { right, top, z, colour, 1, 0 },
                                   { left, bottom, z, colour, 0, 1 },
                                   { right, bottom, z, colour, 1, 1 } };
        // The 2 counts triangles; a strip needs four corners for them.
        Device->DrawFromMemory(Topology::TriangleStrip, 2, corners, sizeof(Vertex));
    }

    // Rows follow each other without gaps, four bytes to a pixel: in an image 64 wide, x = 2, y =
    // 1 begins at byte (64 + 2) * 4 = 264. The coordinates are not checked.
    static uint32_t PixelOf(const Image& image, int x, int y)
    {
        uint32_t pixel = 0;
        std::memcpy(&pixel, &image.Levels[0][(static_cast<size_t>(y) * image.Width + x) * 4], 4);
        return pixel;
    }
    // Each call reads the whole back buffer; for many pixels, read it once and use PixelOf.
    uint32_t PixelAt(int x, int y) { return PixelOf(Device->ReadBackBuffer(), x, y); }

    std::unique_ptr<Window>         Shown;
    std::unique_ptr<GraphicsDevice> Device;
    std::unique_ptr<VertexLayout>   Layout;
    std::unique_ptr<Shader>         VertexStage, Plain, Textured;
};

}  // namespace platform
