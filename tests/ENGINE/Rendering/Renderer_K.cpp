/*
 * Checks the parts of the renderer that work without a graphics device: the layout of split views,
 * ownership of buffers, the debug overlay, distance fading, stored settings and the turning of map
 * points. Each test makes its own renderer where it needs one. Screen size and gData.ScreenAspect
 * feed the layout, which is worked out in SetSplitType, so they have to be set before it.
 */
#include "Rendering/Renderer_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Rendering/DebugOverlay_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "TestConsole.h"

#include <gtest/gtest.h>

TEST(Renderer_K, LaysOutTheViews)
{
    TestConsole console;
    Renderer_K  renderer;
    renderer.SetScreenSize(800, 600);
    const auto rect = [&](int i) {
        const Viewport_K& view = renderer.GetViewport(i);
        return std::array{ view.X, view.Y, view.Width, view.Height };
    };
    EXPECT_EQ(renderer.SetSplitType(1), 1);
    EXPECT_EQ(rect(0), (std::array{ 0, 0, 800, 600 }));
    EXPECT_EQ(renderer.SetSplitType(2), 2);
    // Two views lie 2 pixels apart: (600 - 2) / 2 = 299, and the second starts at 299 + 2 = 301.
    EXPECT_EQ(rect(0), (std::array{ 0, 0, 800, 299 }));
    EXPECT_EQ(rect(1), (std::array{ 0, 301, 800, 299 }));
    gData.ScreenAspect = 16.0f / 9;
    renderer.SetSplitType(2);
    // On a wide screen the two views stand side by side instead of one above the other.
    EXPECT_EQ(rect(0), (std::array{ 0, 0, 399, 600 }));
    EXPECT_EQ(rect(1), (std::array{ 401, 0, 399, 600 }));
    gData.ScreenAspect = 4.0f / 3;
    renderer.SetScreenSize(1280, 720);
    renderer.SetSplitType(2);
    // 1280 / 720 is about 1.78, so the views stand side by side although ScreenAspect says 4:3.
    EXPECT_EQ(rect(1), (std::array{ 641, 0, 639, 720 })) << "a screen that is wide by itself";
    renderer.SetScreenSize(800, 600);
    EXPECT_EQ(renderer.SetSplitType(4), 4);
    EXPECT_EQ(rect(3), (std::array{ 401, 301, 399, 299 }));
    // A split that isn't offered returns the current one and leaves the views as they were.
    EXPECT_EQ(renderer.SetSplitType(5), 4);
    EXPECT_EQ(rect(3), (std::array{ 401, 301, 399, 299 }));
    // The middle of the view on the screen: 401 + 399 / 2.
    EXPECT_FLOAT_EQ(renderer.GetViewport(3).GetHCenter(), 600.5f);
}

TEST(Renderer_K, OwnsItsBuffers)
{
    TestConsole           console;
    Renderer_K            renderer;
    VertexBuffer_K* const first   = renderer.CreateVertexBuffer(64);
    VertexBuffer_K* const second  = renderer.CreateVertexBuffer(64);
    IndexBuffer_K* const  indices = renderer.CreateIndexBuffer(3);
    EXPECT_EQ(first->Lock(16), first->Lock() + 16);
    // The count is in 16-bit indices, so the third is the last that fits.
    reinterpret_cast<uint16_t*>(indices->Lock())[2] = 7;

    renderer.DeleteVertexBuffer(nullptr);
    renderer.DeleteIndexBuffer(nullptr);
    renderer.DeleteVertexBuffer(first);
    // The statement runs in a child process, so this renderer is unharmed and the test goes on.
    EXPECT_DEATH(renderer.DeleteVertexBuffer(first), "Unknown DeleteVertexBuffer");
    renderer.Shutdown();
    // Shutdown has already released the second buffer, and the renderer no longer knows it.
    EXPECT_DEATH(renderer.DeleteVertexBuffer(second), "Unknown DeleteVertexBuffer");
}

TEST(DebugOverlay_K, ShowsWhatTheGameHasToSay)
{
    struct Game : ABC_ScriptManager {
        void AppendDebugText(std::string& text) override { text += "3 enemies"; }
    };
    // Collects the drawn lines in place of drawing them.
    struct Screen : Renderer_K {
        void                     DrawText2D(const Vec2f&, std::string_view text, const Vec4f&, float) override { Lines.emplace_back(text); }
        std::vector<std::string> Lines;
    };
    TestConsole    console;
    Game           game;
    Screen         screen;
    DebugOverlay_K overlay;
    gData.ScriptMgr = &game;
    gData.EngineFlags.Set(EngineFlag::DisplayFps);
    overlay.Draw(screen, 0.02f);
    gData.EngineFlags.Clear(EngineFlag::DisplayFps);
    // game is a local, so the global pointer must not outlast it.
    gData.ScriptMgr = nullptr;

    EXPECT_EQ(std::ranges::count(screen.Lines, "3 enemies"), 1);
}

TEST(Renderer_K, FadesBehindThePlane)
{
    const Vec4f ground{ 0, 1, 0, 0 };
    EXPECT_FLOAT_EQ(Renderer_K::ApplyDistanceFade({ 0, -3, 0 }, ground), 1);
    // The fade runs over 255 units in front of the plane: 1 - 127.5 / 255 = 0.5. It is held
    // between 0 and 1 at both ends.
    EXPECT_FLOAT_EQ(Renderer_K::ApplyDistanceFade({ 0, 127.5f, 0 }, ground), 0.5f);
    EXPECT_FLOAT_EQ(Renderer_K::ApplyDistanceFade({ 0, 510, 0 }, ground), 0);
}

TEST(Renderer_K, KeepsItsSettingsAndDrawsNothing)
{
    TestConsole console;
    Renderer_K  renderer;
    renderer.SetGammaRamp(0.5f, 2, 3);
    // The base renderer takes the call but keeps brightness 0, contrast 1 and gamma 1.
    EXPECT_EQ((std::array{ renderer.GetBrightness(), renderer.GetContrast(), renderer.GetGamma() }), (std::array{ 0.0f, 1.0f, 1.0f }));
    EXPECT_EQ(renderer.GetClearColor().w, 1);
    renderer.SetClearColor({ 0.1f, 0.2f, 0.3f, 0.4f });
    EXPECT_EQ(renderer.GetClearColor().z, 0.3f);
    EXPECT_FLOAT_EQ(renderer.GetLightColours().Ambient.z, 40 / 255.0f);
    // Replaces the whole set; members not named here get their defaults.
    renderer.SetLightColours({ .Diffuse = { 0, 0.5f, 0 } });
    EXPECT_EQ(renderer.GetLightColours().Diffuse.y, 0.5f);
    EXPECT_EQ(renderer.SetPacketMode(3), 0);
}

TEST(Renderer_K, TurnsPointsOfAMap)
{
    // A quarter turn: what lies ahead comes to the right.
    const Vec2f turned = K_RotatePoint2D({ 3, 7 }, { 3, 5 }, { 100, 50 }, { 0, 1 }, 10);
    EXPECT_TRUE(turned.IsEqual({ 120, 50 }));
    // The point is (1, 0) from the centre {3, 5}, which lands on {100, 50}. Turned by (0.6, 0.8)
    // it becomes (0.6, -0.8), and times 10 that gives (106, 42).
    const Vec2f slanted = K_RotatePoint2D({ 4, 5 }, { 3, 5 }, { 100, 50 }, { 0.6f, 0.8f }, 10);
    EXPECT_TRUE(slanted.IsEqual({ 106, 42 }));
}
