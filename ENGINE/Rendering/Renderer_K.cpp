/*
 * Keeps the viewports, buffers and frame state of a renderer. Draw takes the split views in order
 * and then the screen layer; for each, DrawViewport makes the viewport current, fills a fresh
 * context and passes it on. EndRender closes the last viewport and empties the draw lists of the
 * worlds. SplitCount starts at 0, so until SetSplitType is called only the screen layer is drawn.
 */
#include "Rendering/Renderer_K.h"

#include "Base/Assert_K.h"
#include "Games/GameManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Scene/World_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>

namespace {

/// Removes a buffer from its list and deletes it.
template <class Buffer>
void DeleteBuffer(DynArray_K<Buffer*, 8>& buffers, Buffer* buffer, const char* condition, const char* comment)
{
    if (!buffer)
        return;
    const auto place = std::find(buffers.begin(), buffers.end(), buffer);
    // The buffer must come from this list, as its place is what Remove is given. It leaves the
    // list before it is deleted, so no dangling pointer stays behind for DeleteAll.
    K_Assert(place != buffers.end(), condition, comment);
    buffers.Remove(static_cast<int>(place - buffers.begin()));
    delete buffer;
}

template <class Buffer>
void DeleteAll(DynArray_K<Buffer*, 8>& buffers)
{
    for (Buffer* buffer : buffers)
        delete buffer;
    // Without this, a second Shutdown would delete the same buffers again.
    buffers.Clear();
}

}  // namespace

Renderer_K::Renderer_K()
{
    Renderer_K::SetScreenSize(100, 100);
    RegisterCommands();
}

Renderer_K::~Renderer_K() = default;

void Renderer_K::Shutdown()
{
    DeleteAll(VertexBuffers);
    DeleteAll(IndexBuffers);
}

// ---- Viewports -------------------------------------------------------------------------------------

bool Renderer_K::SetScreenSize(int width, int height)
{
    ScreenWidth  = width;
    ScreenHeight = height;
    // Only the screen layer follows the new size. The split views keep their rectangles until
    // SetSplitType is called again.
    Viewports[ScreenLayer].SetRect(0, 0, width, height);
    Viewports[ScreenLayer].Renderer = this;
    // Each change of size puts the aspect back to 4:3, so a wide setting has to be made
    // afterwards.
    gData.ScreenAspect              = 4.0f / 3;
    return true;
}

float Renderer_K::GetScreenShape() const
{
    return ScreenHeight > 0 ? static_cast<float>(ScreenWidth) / static_cast<float>(ScreenHeight) : 0;
}

float Renderer_K::GetPixelAspect() const
{
    constexpr float baseAspect = 4.0f / 3;

    // A 16:9 setting on 640 x 480 gives 1.78 / 1.33 = 1.33; on 1920 x 1080 it gives 1. The inner
    // maximum also prevents a division by zero when the screen has no height.
    return std::max(gData.ScreenAspect / std::max(GetScreenShape(), baseAspect), 1.0f);
}

/// By its own shape, or because the player says so.
bool Renderer_K::IsWide() const
{
    constexpr float wide = 16.0f / 9, wideFrom = 1.5f;
    // The setting is compared exactly, so a slightly different 16:9 value does not count. By
    // shape, 1280 x 720 (1.78) is wide and 1024 x 768 (1.33) is not.
    return gData.ScreenAspect == wide || GetScreenShape() > wideFrom;
}

int Renderer_K::SetSplitType(int type)
{
    if (type < 1 || type > SplitViewports)
        return SplitCount;

    // Neighbours stand two pixels apart.
    const int width      = ScreenWidth;
    const int height     = ScreenHeight;
    // With a height of 480, the upper view covers rows 0 to 238 and the lower one 241 to 479.
    const int halfWidth  = width / 2;
    const int halfHeight = height / 2;

    if (type == 1) {
        Viewports[0].SetRect(0, 0, width, height);
    } else if (type == 2 && IsWide()) {
        Viewports[0].SetRect(0, 0, halfWidth - 1, height);
        Viewports[1].SetRect(halfWidth + 1, 0, halfWidth - 1, height);
    } else if (type == 2) {
        Viewports[0].SetRect(0, 0, width, halfHeight - 1);
        Viewports[1].SetRect(0, halfHeight + 1, width, halfHeight - 1);
    } else {
        // The remainder picks the column and the quotient the row: top left, top right, bottom
        // left, bottom right. With three views the last quarter stays empty.
        for (int i = 0; i < type; ++i)
            Viewports[i].SetRect(i % 2 ? halfWidth + 1 : 0, i / 2 ? halfHeight + 1 : 0, halfWidth - 1, halfHeight - 1);
    }

    SplitCount = type;
    for (int i = 0; i < SplitCount; ++i)
        Viewports[i].Renderer = this;
    return SplitCount;
}

void Renderer_K::SetCurrentViewport(int index)
{
    // Fog set for one viewport must not carry over into the next.
    SetFogColour({});
    EndViewport();  // still of the viewport before

    CurrentViewport   = index;
    Viewport_K& view  = Viewports[index];
    // This is a copy: later changes to the viewport's ratios do not reach it until the viewport is
    // made current again.
    CurrentProjection = { view.HRatio, view.VRatio, view.GetHCenter(), view.GetVCenter() };
}

// ---- Frame -----------------------------------------------------------------------------------------

void Renderer_K::BeginRender()
{
    CurrentMaterial = nullptr;
}

void Renderer_K::Draw(float dt)
{
    for (int i = 0; i < SplitCount; ++i)
        DrawViewport(i, dt);
    DrawViewport(ScreenLayer, dt);
}

void Renderer_K::DrawViewport(int index, float dt)
{
    SetCurrentViewport(index);

    DrawContext_K context;
    context.FrameStep     = dt;
    context.FarDistance   = FarDistance;
    context.FadeFactor    = GetFadeFactor();
    context.LodFactor     = static_cast<float>(MaxLod);
    context.ViewportIndex = index;
    Viewports[index].Draw(context);

    if (index == ScreenLayer) {
        // The debug displays and the console come once a frame, over everything else. They must
        // not inherit the material that the viewport bound last.
        SetDefaultMaterial();
        if (gData.EngineFlags.Has(EngineFlag::PlayerPosition))
            gData.GameMgr->DrawDebugOverlay();
        gData.SoundMgr->DrawDebug();
        if (dt != 0 && gData.EngineFlags.Has(EngineFlag::DisplayStream))
            gData.ClassMgr->DrawStreamDisplay();
        Overlay.Draw(*this, dt);
        gData.Cons->Draw();
    }
}

void Renderer_K::EndRender(float dt)
{
    // SetCurrentViewport ends only the viewport before it, so the last one of the frame is ended
    // here.
    EndViewport();
    // The lists go only after all views are drawn, since several viewports may show the same
    // world. With a step of 0 they are kept.
    if (dt != 0)
        for (int i = 0; i < SplitCount; ++i)
            if (World_K* const world = Viewports[i].World.Get())
                world->ClearDrawLists();
}

void K_SetDefaultRenderFlags()
{
    gData.EngineFlags.Set({ EngineFlag::SkeletonDynamics, EngineFlag::Occluders, EngineFlag::DebugMouseOff });
    // The assignment replaces the whole set, so any stage not named here is switched off.
    gData.MaterialStages = { MaterialStage::Diffuse, MaterialStage::EnvMap, MaterialStage::NormalMap, MaterialStage::SpecularMap };
}

void Renderer_K::StartAviCapture(int frameBuffers, int framesPerSecond)
{
    K_SetDefaultRenderFlags();
    Flags.Set(RenderFlag::Capturing);
    // StopAviCapture does not switch this display on again.
    gData.EngineFlags.Clear(EngineFlag::DisplayFps);
}

// ---- Buffers ---------------------------------------------------------------------------------------

VertexBuffer_K* Renderer_K::CreateVertexBuffer(size_t bytes)
{
    return VertexBuffers[VertexBuffers.Add(new BaseVertexBuffer_K(bytes))];
}

IndexBuffer_K* Renderer_K::CreateIndexBuffer(size_t indices)
{
    // The size is given in indices of 16 bits, not in bytes: 300 indices take 600 bytes.
    return IndexBuffers[IndexBuffers.Add(new BaseIndexBuffer_K(indices * sizeof(uint16_t)))];
}

void Renderer_K::DeleteVertexBuffer(VertexBuffer_K* buffer)
{
    DeleteBuffer(VertexBuffers, buffer, "vb==NULL", "Unknown DeleteVertexBuffer");
}

void Renderer_K::DeleteIndexBuffer(IndexBuffer_K* buffer)
{
    DeleteBuffer(IndexBuffers, buffer, "ib==NULL", "Unknown DeleteIndexBuffer");
}

// ---- Lighting and fog ------------------------------------------------------------------------------

float Renderer_K::ApplyDistanceFade(const Vec3f& point, const Vec4f& plane)
{
    const float distance = plane.Dot(Vec4f::FromVec3(point)) + plane.w;
    // Points in front of the plane have a negative distance and are clamped to 1; a distance of 51
    // gives 0.8. The plane's normal must have unit length for this to hold in units.
    return 1 - K_Clamp(distance, 0, 255) / 255;
}

Vec2f K_RotatePoint2D(const Vec2f& point, const Vec2f& origin, const Vec2f& centre, const Vec2f& rotation, float scale)
{
    const Vec2f scaled = (point - origin) * scale;
    // The centre is added last and is not scaled. Point (3, 2) about origin (1, 2) at scale 10
    // gives (20, 0); rotation (0, 1) turns that to (0, -20), and centre (100, 100) moves it to
    // (100, 80).
    return Vec2f{ rotation.x * scaled.x + rotation.y * scaled.y, rotation.x * scaled.y - rotation.y * scaled.x } + centre;
}
