#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Rendering/DebugOverlay_K.h"
#include "Rendering/Viewport_K.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

class Bitmap_K;
class DrawContext_K;
class IndexBuffer_K;
class LightData_K;
class Material_K;
class ObjConstant_K;
class VertexBuffer_K;
struct RenderPrimitive;

/// Set and cleared by whoever wants the effect; the renderer only reads them.
enum class RenderFlag : uint32_t {
    ClearColor     = 0x2,  ///< at the beginning of each frame
    Blur           = 0x4,  ///< asked for by the game, as the two effects below; not drawn
    FrontEndEffect = 0x40,
    PageEffect     = 0x2000,
    DepthOfField   = 0x10,  ///< asked for by scenes, with an EffectValue; not drawn
    VSync          = 0x20,
    Covered        = 0x100,   ///< nothing of the scenes is seen: none is drawn, and no frame waits for the screen
    Hurried        = 0x4000,  ///< what comes next counts: after each picture, frames go by unseen for as long as it took
    Sonar          = 0x80,    ///< also lights with the fixed colours
    FixedLight     = 0x200,   ///< lights with the fixed colours
    HdrView1       = 0x400,
    Glow           = 0x800,
    HdrView2       = 0x1000,
    RadialBlur     = 0x8000,
    HdrView        = 0x20000000,
    Capturing      = 0x80000000,  ///< a film of the game is being written
};

/// A point of a loose triangle, in view space.
struct Vertex3D {
    Vec3f Position;
    float Fog = 0;
    Vec4f Color{ 1, 1, 1, 1 };
    Vec2f Texture;
};
static_assert(sizeof(Vertex3D) == 40);

/// What lighting uses instead of a light's own colours while a fixed-light effect is on.
struct FixedLightColors {
    Vec3f Ambient{ 0, 8 / 255.0f, 40 / 255.0f };
    Vec3f Diffuse{ 0, 0, 0 };
    Vec3f Marked1{ 1, 1, 0 };  ///< ambient and diffuse of objects that stand out
    Vec3f Marked2{ 1, 1, 0 };
};

/// The renderer as the whole system sees it: the viewports, the steps of a frame, the settings, and everything
/// that can be drawn. This class draws nothing: it serves an engine without a picture, and is the base of the
/// renderer on the graphics device.
///
/// Colours are RGBA from 0 to 1, 2-D positions pixels of the screen, 3-D positions in view space. Depths are
/// distances from the camera: what is nearer covers what is farther.
class Renderer_K : public EngineAllocated {
public:
    static constexpr int SplitViewports = 4;  ///< at most so many views side by side
    static constexpr int ScreenLayer    = 6;  ///< the whole screen, drawn last: HUD, menus, texts
    static constexpr int ViewportCount  = 7;

    Renderer_K();
    virtual ~Renderer_K();

    virtual bool SetScreenSize(int width, int height);
    int          GetScreenWidth() const { return ScreenWidth; }
    int          GetScreenHeight() const { return ScreenHeight; }
    float        GetScreenShape() const;  ///< width / height, in pixels
    /// How much wider than high a pixel is shown: a screen without the pixels of a wide picture is stretched to its shape.
    float GetPixelAspect() const;
    /// Before the destructor: everything that was made here goes.
    virtual void Shutdown();
    virtual void ReloadShaders() {}

    // ---- Frame, in this order ------------------------------------------------------------------

    virtual void BeginRender();
    virtual void Draw(float dt);
    virtual void EndRender(float dt);
    virtual void WaitForRetrace(float dt) {}

    // ---- Viewports -------------------------------------------------------------------------------

    /// Lays out 1 to 4 views. Their number; nothing changes for any other type.
    virtual int SetSplitType(int type);
    int         GetSplitCount() const { return SplitCount; }
    /// Things are seen that many times farther than their fade distances say.
    float       GetFadeFactor() const { return static_cast<float>(MinLod); }
    Viewport_K& GetViewport(int index) { return Viewports[index]; }
    int         GetCurrentViewport() const { return CurrentViewport; }

    virtual void DrawViewport(int index, float dt);
    /// The viewport must have a rectangle.
    virtual void SetCurrentViewport(int index);
    virtual void EndViewport() {}
    /// On while the world draws into the viewport.
    virtual void SetScenePass(bool on) {}
    /// Draws all that was queued for the viewport.
    virtual void FlushViewport(DrawContext_K& context) {}
    virtual void AfterFlushViewport(DrawContext_K& context) {}
    virtual void ClearDepthRect(int x, int y, int width, int height) {}
    virtual void ClearColorRect(int x, int y, int width, int height) {}

    // ---- Object lifetimes ------------------------------------------------------------------------

    virtual void OnGameRemoved() {}
    virtual void PrepareRelease() {}  ///< objects are about to be deleted
    virtual bool Compact() { return false; }
    virtual void Flush() {}  ///< the handle manager's mark pass

    // ---- Statistics ------------------------------------------------------------------------------

    /// How full a cache is, as two figures that the debug display shows in turn.
    struct CacheUse {
        int Capacity = 0;
        int First    = 0;
        int Second   = 0;
    };
    CacheUse LightCache1, LightCache2, PatchCache;
    float    GetFrameRate() const { return Overlay.GetFrameRate(); }  ///< frames a second, smoothed

    // ---- Settings --------------------------------------------------------------------------------

    FlagSet<RenderFlag> Flags{ RenderFlag::ClearColor, RenderFlag::VSync, RenderFlag::Glow };

    float FarDistance    = -1;  ///< above 0: instead of the camera's
    int   MinLod         = 1;
    int   MaxLod         = 8;
    int   LightingType   = 0;  ///< 0 to 4
    int   LodTextureBias = 0;
    int   TextureQuality = 0;  ///< top levels left out of loaded textures
    int   TextureFilter  = 0;  ///< 0 and 3 bilinear, 1 trilinear, 2 anisotropic
    int   MaxAnisotropy  = 1;
    float EffectValue    = 34;

    virtual void  SetGammaRamp(float brightness, float contrast, float gamma) {}
    virtual void  SetBrightness(float value) {}
    virtual void  SetContrast(float value) {}
    virtual void  SetGamma(float value) {}
    virtual float GetBrightness() const { return 0; }
    virtual float GetContrast() const { return 1; }
    virtual float GetGamma() const { return 1; }

    void         SetClearColor(const Vec4f& rgba) { ClearColor = rgba; }
    const Vec4f& GetClearColor() const { return ClearColor; }
    /// Dims the lights and the ambient light of every object.
    void                    SetLightScales(float light, float ambient) { LightScale = light, AmbientScale = ambient; }
    float                   GetLightScale() const { return LightScale; }
    void                    SetLightColours(const FixedLightColors& colors) { FixedColors = colors; }
    const FixedLightColors& GetLightColours() const { return FixedColors; }
    /// Of the fog around what is drawn next.
    void SetFogColour(const Vec3f& rgb) { FogColour = rgb; }

    // ---- Render packets: what the drawable resources queue for their viewport ----------------------

    // The state that the next packets carry.
    virtual void SetPacketDepth(float depth) {}
    virtual void SetPacketLayer(int layer) {}
    virtual int  SetPacketMode(int priority) { return 0; }  ///< the next priority
    virtual void SetRenderFlags(uint16_t word) {}
    virtual void SetWorld(const Mat4x4& world) {}
    virtual void SetLighting(DrawContext_K& context) {}
    /// The packet's index, -1 when nothing is drawn.
    virtual int AddPacket(RenderPrimitive& primitive, int passKind) { return -1; }

    virtual ObjConstant_K* GetCurrentConstant(int kind) { return nullptr; }
    virtual ObjConstant_K* AcquireConstant(int kind) { return nullptr; }
    virtual void           SetShaderObject(ObjConstant_K* block, int kind) {}

    /// Null binds the default material.
    virtual void BindMaterial(Material_K* material) { CurrentMaterial = material; }
    void         SetDefaultMaterial() { BindMaterial(nullptr); }
    Material_K*  GetCurrentMaterial() const { return CurrentMaterial; }
    virtual void SetTexture(Bitmap_K* bitmap, int stage) {}
    virtual void ReleaseTexture(int texture) {}

    // ---- Buffers -----------------------------------------------------------------------------------

    // Null when the device has no room: the caller then draws nothing.
    virtual VertexBuffer_K* CreateVertexBuffer(size_t bytes);
    virtual IndexBuffer_K*  CreateIndexBuffer(size_t indices);
    // Only buffers made here; null is ignored.
    void DeleteVertexBuffer(VertexBuffer_K* buffer);
    void DeleteIndexBuffer(IndexBuffer_K* buffer);

    // ---- Lighting and fog on the processor -------------------------------------------------------------

    /// Opacity of a point behind a fog plane: 1 on the plane, 0 at 255 units and beyond.
    static float ApplyDistanceFade(const Vec3f& point, const Vec4f& plane);

    // ---- Drawing in view space ---------------------------------------------------------------------

    virtual void DrawTriangle3D(const Vertex3D& a, const Vertex3D& b, const Vertex3D& c) {}
    virtual void DrawStrip3D(std::span<const Vertex3D> vertices) {}      ///< sorted by its mean depth
    virtual void DrawStrip3DFlat(std::span<const Vertex3D> vertices) {}  ///< in front of the sorted ones
    virtual void DrawLine3D(const Vec3f& from, const Vec3f& to, const Vec4f& color, bool depthTest = true, bool halfBright = false) {}
    virtual void DrawPoint3D(const Vec3f& point, const Vec4f& color, float size) {}
    virtual void DrawText3D(const Vec3f& point, std::string_view text, const Vec4f& color, bool centred = false) {}
    virtual void DrawLabel3D(const Vec3f& point, std::string_view text) {}

    // ---- Drawing on the screen ---------------------------------------------------------------------

    // With the current material and texture; texture positions run from 0 to 1.
    virtual void Draw2DPrimitiveA(const std::array<Vec2f, 4>& corners, const std::array<Vec3f, 4>& colors,
                                  const std::array<Vec2f, 4>& texture, float depth, float alpha)
    {
    }
    virtual void Draw2DPrimitiveB(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft,
                                  const Vec2f& textureBottomRight, const Vec3f& color, float depth)
    {
    }
    virtual void DrawTexturedQuad2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft,
                                    const Vec2f& textureBottomRight, const Vec4f& topColor, const Vec4f& bottomColor, float depth)
    {
    }
    virtual void DrawGradientRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f& topColor, const Vec4f& bottomColor,
                                    float depth)
    {
    }
    virtual void DrawPolygon2D(std::span<const Vec2f> strip, const Vec4f& color, float depth) {}
    virtual void DrawPolygonList2D(std::span<const Vec2f> fan, const Vec4f& color, float depth) {}  ///< the centre first
    virtual void DrawTriangle2D(const Vec2f& a, const Vec2f& b, const Vec2f& c, const Vec4f& color, float depth) {}

    // Without any material. As everywhere in two dimensions, a colour of 0.5 is the brightest.
    virtual void DrawRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f& color, float depth) {}
    virtual void DrawLine2DDepth(const Vec2f& from, const Vec2f& to, const Vec4f& color, float depth) {}
    /// In the debug font. '\n' and '~' begin a new line.
    virtual void DrawText2D(const Vec2f& position, std::string_view text, const Vec4f& color, float depth = 0.1f) {}
    virtual void ShowImage(Bitmap_K& image) {}

    // ---- Pictures of the game ------------------------------------------------------------------------

    struct Picture {
        DynArray_K<std::byte> Pixels;
        int                   Width        = 0;
        int                   Height       = 0;
        int                   BitsPerPixel = 0;
    };
    virtual bool ReadBackBuffer(Picture& picture, bool flip = false) { return false; }
    virtual void SaveScreenshot(std::string_view fileName) {}
    virtual void StartAviCapture(int frameBuffers, int framesPerSecond);
    virtual void StopAviCapture() { Flags.Clear(RenderFlag::Capturing); }

    // ---- Projection of the current viewport --------------------------------------------------------

    struct Projection {
        float HRatio  = 0;
        float VRatio  = 0;
        float HCenter = 0;
        float VCenter = 0;
    };
    virtual Projection GetCurrentProjection() const { return CurrentProjection; }

protected:
    static void RegisterCommands();
    bool        IsWide() const;

    DebugOverlay_K                        Overlay;
    std::array<Viewport_K, ViewportCount> Viewports;
    int                                   SplitCount      = 0;
    int                                   CurrentViewport = 0;
    int                                   ScreenWidth     = 0;
    int                                   ScreenHeight    = 0;
    Projection                            CurrentProjection;
    Material_K*                           CurrentMaterial = nullptr;

    Vec4f            ClearColor{ 0, 0, 0, 1 };
    float            LightScale   = 1;
    float            AmbientScale = 1;
    FixedLightColors FixedColors;
    Vec3f            FogColour;

    // Owned; in the order of their creation.
    DynArray_K<VertexBuffer_K*, 8> VertexBuffers;
    DynArray_K<IndexBuffer_K*, 8>  IndexBuffers;
};

/// A point turned about an origin, scaled and moved to a centre: places on the debug maps.
/// The rotation is a cosine and a sine.
Vec2f K_RotatePoint2D(const Vec2f& point, const Vec2f& origin, const Vec2f& centre, const Vec2f& rotation, float scale);

/// Switches on again what the debug menu may have switched off: occluders, swinging bones, all stages of materials.
void K_SetDefaultRenderFlags();
