/*
 * Draws whole frames of a small stage and reads pixels back, for effects that depend on more than
 * one packet: skipped frames, glow, the opening around the camera's subject, split screens, radial
 * blur and wireframe. A test puts up coloured walls, changes flags, materials or the camera, calls
 * Draw and then looks at the picture. Many checks compare two pixels or two frames with each other
 * instead of with a fixed colour. The clock and the engine flags are global, so the tests that
 * change them put them back.
 */
#include "TestStage.h"

#include "Animation/Skel_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "platform/HeldClock.h"

#include <gtest/gtest.h>

namespace {

constexpr int Middle = TestScreen::Width / 2, Row = TestScreen::Height / 2;

// A pixel is 0xRRGGBB with nothing above it, so the shift leaves red as 0 to 255: 0x800000 gives
// 128.
int RedAt(TestStage& stage, int x, int y)
{
    return static_cast<int>(stage.PixelAt(x, y) >> 16);
}

}  // namespace

TEST(Frame, WhenHurriedGoesByUnseenUntilThePictureBeforeHasHadItsTimeAgain)
{
    // The frame before lasts 0.2 seconds. A hurried one that starts 0.1 after its end isn't shown,
    // one that starts 0.3 after it is; without hurry both are shown.
    constexpr double begin = 1, end = 1.2;

    TestStage stage;
    stage.AddWall({ 0, 0, 10 }, 3, { 0.5f, 0, 0 });
    for (const bool isHurried : { false, true })
        for (const auto& [after, isSeen] : { std::pair{ 0.1, !isHurried }, { 0.3, true } }) {
            platform::HoldClock(begin);
            // An empty frame of known length. It draws no wall, so red in the middle can only come
            // from the Draw that follows.
            stage.Renderer->BeginRender();
            platform::HoldClock(end);
            stage.Renderer->EndRender(0);
            stage.Renderer->Flags.Put(RenderFlag::Hurried, isHurried);
            platform::HoldClock(end + after);
            stage.Draw();
            EXPECT_EQ(RedAt(stage, Middle, Row) > 0, isSeen) << after;
            // The next pass begins with an empty frame of its own, which must not be a hurried
            // one.
            stage.Renderer->Flags.Clear(RenderFlag::Hurried);
        }
    platform::ReleaseClock();
}

TEST(Glow, IsAsStrongAsItsMaterialIsOpaque)
{
    TestStage stage;
    stage.AddWall({ 0, 0, 10 }, 3, { 0.25f, 0, 0 });
    stage.Draw();
    const int plain = RedAt(stage, Middle, Row);

    stage.Renderer->Flags.Set(RenderFlag::Glow);
    for (const float strength : { 0.0f, 0.5f, 1.0f }) {
        // The strength is the colour's alpha. For a plain red of 127, a strength of 0.5 expects
        // 190.5 and a strength of 1 expects 254; brighter results are cut off at 255.
        stage.Datas->BloomMaterial->Color = { 0, 0, 0, strength };  // everything glows
        stage.Draw();
        EXPECT_NEAR(RedAt(stage, Middle, Row), std::min(static_cast<float>(plain) * (1 + strength), 255.0f), 4) << strength;
    }
}

TEST(Subject, IsSeenThroughWhatStandsBeforeHim)
{
    TestStage stage;
    stage.AddWall({ 0, 0, 8 }, 6, { 0.5f, 0, 0 });
    auto&      green      = static_cast<TestWall&>(*stage.AddWall({ 0, 0, 4 }, 3, { 0, 0.5f, 0 })->Object);
    // The share of pixels redder than 100 in a block of 10 by 10 that starts at x: i % 10 goes
    // across, i / 10 down. A share lets an opening count that doesn't show the red wall in every
    // pixel.
    const auto shareOfRed = [&](int x) {
        int red = 0;
        for (int i = 0; i < 100; ++i)
            red += RedAt(stage, x + i % 10, Row + i / 10) > 100;
        return static_cast<float>(red) / 100;
    };

    struct Case {
        float Hides, Place;
        bool  IsOpen;
    };
    stage.Camera->Subject.Hidden = 1;
    // Nobody; behind the green wall; before it; so close behind it that only a soft one opens.
    for (const auto& [hides, place, isOpen] :
         { Case{ 1, 0, false }, { 1, 8, true }, { 1, 3, false }, { 1, 4.6f, false }, { 2, 4.6f, true } }) {
        // The green wall stands at 4 and the subject's radius is 0.7. At 4.6 his centre is only
        // 0.6 behind the wall, so it cuts through his sphere: it stays closed with Hides at 1 and
        // opens at 2.
        green.Hides                  = hides;
        stage.Camera->Subject.Sphere = { 0, 0, place, place > 0 ? 0.7f : 0.0f };
        stage.Draw();
        stage.Show("subject");
        EXPECT_EQ(shareOfRed(Middle / 4), 0);
        if (isOpen)
            EXPECT_GT(shareOfRed(Middle - 5), 0.6f);
        else
            EXPECT_EQ(shareOfRed(Middle - 5), 0);
    }
}

TEST(Subject, WhatHeStandsOnIsDarkerAtHisFeetOnly)
{
    TestStage stage;
    auto&     ground = static_cast<TestWall&>(*stage.AddWall({ 0, 0, 8 }, 6, { 0.5f, 0, 0 })->Object);
    ground.Hides     = 1;
    // Divides the red in the middle by that of the same wall farther to the side, so the wall's
    // own brightness cancels out and 1 means no darkening. At 6.5 the subject is 1.5 from the
    // wall, beyond his radius of 0.7.
    const auto look  = [&](float place) {
        stage.Camera->Subject.Sphere = { 0, 0, place, 0.7f };
        stage.Draw();
        return static_cast<float>(RedAt(stage, Middle, Row)) / static_cast<float>(RedAt(stage, Middle / 4, Row));
    };
    EXPECT_LT(look(8), 0.6f);
    EXPECT_EQ(look(6.5f), 1) << "he jumps";
}

TEST(Subject, WhereThereIsNoneACreatureStaysWhole)
{
    constexpr Vec3f eye{ 0, 0, -10 };  // it looks towards the origin

    TestStage stage;
    stage.CameraNode->SetPosition(eye);
    stage.AddWall({ 0, 0, 2 }, 6, { 0.5f, 0, 0 });
    // The creature is black and stands between the eye and the red wall, so any red in the block
    // would be a hole in it.
    Node_K& creature = *stage.AddWall({ 0, 0, -4 }, 3, {});
    auto&   shape    = static_cast<TestWall&>(*creature.Object);
    auto*   datas    = stage.Keep<LodData_K>("LodData_K");

    shape.TakesLight      = true;
    shape.Box.HalfExtents = { 3, 3, 0.1f };
    datas->Skeleton       = stage.Keep<Skel_K>("Skel_K");
    creature.ObjectDatas  = datas;
    stage.Draw();
    for (int i = 0; i < 100; ++i)
        ASSERT_EQ(RedAt(stage, Middle + i % 10, Row + i / 10), 0);
}

TEST(SplitScreen, EachViewShowsItsOwnCameraAndBlursAroundItsOwnMiddle)
{
    TestStage stage;
    stage.AddWall({ 0, 0, 10 }, 1, { 0.5f, 0, 0 });
    stage.AddWall({ 40, 0, 10 }, 1, { 0, 0.5f, 0 });
    stage.Renderer->SetSplitType(4);
    for (int i = 1; i < 4; ++i) {
        auto* const camera = stage.New<Camera_K>("Camera_K").Get();
        // Views 1 and 3 look at the green wall at 40, view 2 at the red one, like view 0 with the
        // stage's own camera.
        const float x      = i % 2 ? 40.0f : 0;
        camera->SetTarget({ x, 0, 10 });
        stage.Renderer->GetViewport(i).SetWorld(stage.World);
        stage.Renderer->GetViewport(i).SetCamera(stage.AddNode({ x, 0, 0 }, camera));
    }
    Material_K& blur  = *stage.Datas->RadialMBlurMaterial.Get();
    blur.EffectScalar = 1;
    blur.EffectParams = { 127, 127, 127, 127 };

    for (const bool blurs : { false, true }) {
        stage.Renderer->Flags.Put(RenderFlag::RadialBlur, blurs);
        stage.Draw();
        stage.Draw();
        for (int i = 0; i < 4; ++i) {
            const Viewport_K& view   = stage.Renderer->GetViewport(i);
            const uint32_t    middle = stage.PixelAt(view.X + view.Width / 2, view.Y + view.Height / 2);
            EXPECT_GT(middle >> (i % 2 ? 8 : 16) & 0xFF, 200u) << i;
            // Four pixels inside the corners each view has to be black; a blur around another
            // middle, or one that reaches into a neighbour, would leave colour there.
            for (const int x : { view.X + 4, view.X + view.Width - 4 })
                for (const int y : { view.Y + 4, view.Y + view.Height - 4 })
                    EXPECT_EQ(stage.PixelAt(x, y), 0u) << "no ghost in view " << i;
        }
    }
    // Takes the stage's nodes out of the viewports while the stage still exists.
    for (int i = 1; i < 4; ++i)
        stage.Renderer->GetViewport(i).SetCamera({});
}

TEST(RadialBlur, SmearsWhatIsAtTheSideAndDoesNotRepeatIt)
{
    constexpr int width = 640, height = 480, outside = 610;

    TestStage stage(width, height);
    stage.AddWall({ -4, 0, 10 }, 0.2f, { 0.5f, 0, 0 });
    Material_K& blur  = *stage.Datas->RadialMBlurMaterial.Get();
    blur.EffectScalar = 0.75f;
    blur.EffectParams = { 64, 64, 64, 64 };
    stage.Renderer->Flags.Put(RenderFlag::RadialBlur, true);
    stage.Draw();
    // A smear fades slowly, while a repeated picture has an edge: neighbours may differ by 12 at
    // most. The last pair is 638 and 639.
    for (int x = outside; x + 1 < width; ++x)
        EXPECT_NEAR(RedAt(stage, x, height / 2), RedAt(stage, x + 1, height / 2), 12) << "a ghost's edge at " << x;
}

TEST(Wireframe, LeavesTheInsideOfTrianglesEmpty)
{
    TestStage stage;
    stage.AddWall({ 0, 0, 10 }, 3, { 0.5f, 0, 0 });
    // Ends with false, so the global flag is left cleared.
    for (const bool on : { true, false }) {
        gData.EngineFlags.Put(EngineFlag::Wireframe, on);
        stage.Draw();
        EXPECT_EQ(RedAt(stage, Middle + 20, Row) == 0, on);
    }
}

TEST(Textures, HaveOnlyTheLevelsThatTheirDataFillAndFailOnce)
{
    TestScreen screen;
    Bitmap_K&  damaged = screen.MakeBitmap(4);
    damaged.IsPacked   = true;
    // Asked twice, but the message is expected once: a bitmap that failed isn't reported again.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(screen.Renderer->GetBitmapTexture(damaged), nullptr);
    EXPECT_EQ(screen.Console.TakeOutput(), "D3DRenderer : unable to create a new packed texture.|");

    Bitmap_K& bare = screen.MakeBitmap(16);
    // Claims four levels while the data hold only the first, so the texture must get one.
    bare.MipCount  = 4;
    EXPECT_EQ(screen.Renderer->GetBitmapTexture(bare)->GetLevelCount(), 1);
}
