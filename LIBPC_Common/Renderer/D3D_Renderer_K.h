#pragma once

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/AviWriter_K.h"
#include "LIBPC_Common/Renderer/Batch2D_K.h"
#include "LIBPC_Common/Renderer/ConstantSet_K.h"
#include "LIBPC_Common/Renderer/Primitive3D_K.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"
#include "LIBPC_Common/Renderer/ShaderTable_K.h"
#include "Rendering/Bitmap_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "platform/GraphicsDevice.h"

#include <array>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

class MirrorPair;
class Node_K;

/// How a packet is drawn: the word of SetRenderFlags.
enum RenderState : uint16_t {
    DepthTest            = 0x1,
    DepthWrite           = 0x2,
    ColorWrite           = 0x4,
    AlphaWrite           = 0x8,
    AlphaBlend           = 0x10,
    NoAlphaTest          = 0x20,  ///< else what is seen through leaves no depth
    HighAlphaReference   = 0x40,  ///< only what is at least half opaque stays
    CullCounterClockwise = 0x80,
    CullClockwise        = 0x100,
    ShadowVolume         = 0x200,  ///< marks the stencil between a volume's sides
    StencilTest          = 0x800,

    OpaqueState = DepthTest | DepthWrite | ColorWrite | AlphaWrite | CullCounterClockwise,
};

/// Packets are drawn layer by layer. Some layers end with something that needs all that came before.
enum PacketLayer : uint8_t {
    FirstLayer       = 1,
    OpaqueLayer      = 2,  ///< in the order of queueing; the others far to near
    ShadowLayer      = 9,  ///< shadow volumes; then the marked pixels are darkened
    MiddleLayer      = 10,
    BlendedLayer1    = 11,
    BlendedLayer2    = 12,
    FlareLayer       = 15,  ///< after it the screen is copied for what distorts it
    DistortionLayer1 = 16,  ///< after it the screen is copied again
    DistortionLayer2 = 17,  ///< after it come glow and the effects of the whole screen
    FrontLayer       = 19,
    LayerCount       = 20,
};

/// How an object is lit, but for lamps and fog.
struct ObjectLight {
    Vec3f Way{ 0, 0, 1 };  ///< of the directional light, in the object's space
    Vec3f Light{};
    Vec3f Ambient{};
    Vec4f Color{ 1, 1, 1, 1 };  ///< of the object
    float Ghostly  = 0;         ///< 1: as much as it ever is; then what is right before the lens can't be seen at all
    float Hides    = 0;  ///< 1: hides the view's subject, and so is seen through; 2: he may stand in it, too; 2.6: and it stays in sight
    bool  IsTrunk  = false;  ///< it gives way from farther before the eye
    bool  IsVeil   = false;  ///< what hides the subject of it is blended with him, not cut out
    bool  IsInMaps = false;  ///< surfaces with a radiosity map leave the directional light out
};

/// The renderer on the graphics device.
///
/// During a viewport's scene pass the drawable resources set the state of the next packets (material, layer, depth,
/// render flags, constants) and queue their primitives. FlushViewport sorts the packets and draws them.
class D3D_Renderer_K final : public Renderer_K {
public:
    static constexpr int StageBitmaps = 11;  ///< light maps are 1 and 2
    static constexpr int FirstSpotMap = 6;   ///< pictures that the three lamps project

    D3D_Renderer_K();
    ~D3D_Renderer_K() override;

    /// The program's renderer, for what draws itself; null in a program without a picture.
    static D3D_Renderer_K* Get()
    {
        // Every drawn thing asks: a tenth of what a dynamic_cast takes.
        Renderer_K* const renderer = gData.MainRdr;
        return renderer && typeid(*renderer) == typeid(D3D_Renderer_K) ? static_cast<D3D_Renderer_K*>(renderer) : nullptr;
    }

    /// Opens the device over the program's window. False, after a message box, when there is none.
    bool Init(int width, int height);
    void Shutdown() override;
    /// What it draws with. Render flags and blend mode are the renderer's: leave them as they are.
    platform::GraphicsDevice& GetDevice() { return *Device; }
    void                      ReloadShaders() override;

    // ---- Frame -----------------------------------------------------------------------------------

    void BeginRender() override;
    void EndRender(float dt) override;
    void DrawViewport(int index, float dt) override;
    void EndViewport() override;
    void FlushViewport(DrawContext_K& context) override;
    void ClearDepthRect(int x, int y, int width, int height) override;
    void ClearColorRect(int x, int y, int width, int height) override;

    /// Until EndInset, packets belong to a scene of its own in a part of the screen, in front of everything there.
    void BeginInset(const Viewport_K& view);
    void EndInset();

    bool Compact() override;
    void Flush() override;

    // ---- Window ----------------------------------------------------------------------------------

    bool SetFullScreen();
    bool SetWindowed();
    bool ToggleFullScreen();

    void  SetGammaRamp(float brightness, float contrast, float gamma) override;
    void  SetBrightness(float value) override { SetGammaRamp(value, Contrast, Gamma); }
    void  SetContrast(float value) override { SetGammaRamp(Brightness, value, Gamma); }
    void  SetGamma(float value) override { SetGammaRamp(Brightness, Contrast, value); }
    float GetBrightness() const override { return Brightness; }
    float GetContrast() const override { return Contrast; }
    float GetGamma() const override { return Gamma; }

    // ---- State of the next packets -----------------------------------------------------------------

    void SetPacketDepth(float depth) override { PacketDepth = depth; }
    void SetPacketLayer(int layer) override { PacketLayerNow = static_cast<uint8_t>(layer); }
    int  SetPacketMode(int priority) override;
    void SetRenderFlags(uint16_t word) override
    {
        RequestedFlags = static_cast<uint16_t>((TurnCulling(word) | ForcedFlags) & AllowedFlags);
    }
    /// For everything until the next call: bits that are always on, and bits that may be.
    void  SetRenderFlagMasks(uint16_t forced, uint16_t allowed);
    float GetPacketDepth() const { return PacketDepth; }

    void SetWorld(const Mat4x4& world) override { SetWorld(world, nullptr); }
    /// With the inverse, surfaces know where the camera is: shine and water need it.
    void SetWorld(const Mat4x4& world, const Mat4x4* inverse);
    /// The place of the context's node. With a pair, and in a fog, that of its mirror image.
    void SetNodeWorld(const DrawContext_K& context, const MirrorPair* mirrored = nullptr);
    void SetView(const Mat4x4& view);
    void SetProjection(const Mat4x4& projection);

    /// Lamps, light, fog and radiosity maps of the context's node. True when the object is seen through.
    void SetLighting(DrawContext_K& context) override { SetLightingWithColour(context, { 1, 1, 1, 1 }); }
    bool SetLightingWithColour(DrawContext_K& context, const Vec4f& color);
    /// The first half of it: the lamps that were selected in the context.
    void SetOmniLights(const DrawContext_K& context);
    /// The second half.
    bool SetObjectLighting(DrawContext_K& context, const Vec4f& color);
    void SetObjectLight(const ObjectLight& object);
    /// Fog of what is drawn next: a plane in the object's space and a colour; null: none.
    void SetFog(const Vec4f* plane, const Vec3f& color = {});
    /// What a node that stands out is drawn with while lights are fixed; null for any other.
    Material_K* GetHighlight(const Node_K& node) const;

    void BindMaterial(Material_K* material) override;
    void SetTexture(Bitmap_K* bitmap, int stage) override;

    // ---- Constants (see ConstantSet_K) ---------------------------------------------------------------

    ObjConstant_K* GetCurrentConstant(int kind) override { return Constants.Current.Blocks[kind]; }
    ObjConstant_K* AcquireConstant(int kind) override { return &Constants.AcquireConstant(kind); }
    void           SetShaderObject(ObjConstant_K* block, int kind) override;
    void           ClearCurrentConstant(int kind) { Constants.SetCurrentConstant(kind, nullptr); }
    void           ClaimRegisters(int kind) { Constants.ClaimRegisters(kind); }
    template <class T>
    T& Acquire(ConstantKind kind)
    {
        return Constants.Acquire<T>(kind);
    }

    /// Its vertical ratio is below 0: pixels count downwards.
    Projection GetCurrentProjection() const override
    {
        return { CurrentProjection.HRatio, -CurrentProjection.VRatio, CurrentProjection.HCenter, CurrentProjection.VCenter };
    }
    /// Where a point in view space is seen.
    Vec2f ProjectToPixel(const Vec3f& point) const;

    // ---- Drawing -------------------------------------------------------------------------------------

    int AddPacket(RenderPrimitive& primitive, int passKind) override;
    /// Before the colours of a translucent thing: only what is nearest of it shines through, whatever parts it has.
    void AddDepthPacket(RenderPrimitive& primitive, uint16_t culled);
    /// Drawn right after another packet, if that one drew anything. With previous -1 it stands alone.
    int AddChainedPacket(int previous, RenderPrimitive& primitive, int passKind);
    /// Looks how much of a light is seen: x, y in pixels, z its distance. What is chained behind it knows.
    int AddFlareQuery(const Vec3f& position, int passKind);

    /// At once, in the state that is applied now.
    bool DrawRenderPrimitive(RenderPrimitive& primitive, int passKind);
    void DrawUserPrimitive(PrimitiveType type, int count, const void* vertices, int stride, int shaderKind, int passKind);
    void ApplyRenderFlags(uint16_t word);

    /// A record for one view.
    RenderPrimitive& NewPrimitive() { return Primitives.Add(); }

    // Ready for drawing; to be copied, with constants of their own.
    const RenderPrimitive& GetHeatDisc() const { return HeatDisc; }
    const RenderPrimitive& GetShapeQuad() const { return ShapeQuad; }  ///< for rotating shapes

    VertexBuffer_K* CreateVertexBuffer(size_t bytes) override;
    IndexBuffer_K*  CreateIndexBuffer(size_t indices) override;

    void DrawTriangle3D(const Vertex3D& a, const Vertex3D& b, const Vertex3D& c) override;
    void DrawStrip3D(std::span<const Vertex3D> vertices) override;
    void DrawStrip3DFlat(std::span<const Vertex3D> vertices) override;
    void DrawLine3D(const Vec3f& from, const Vec3f& to, const Vec4f& color, bool depthTest, bool halfBright) override;
    void DrawPoint3D(const Vec3f& point, const Vec4f& color, float size) override;
    void DrawText3D(const Vec3f& point, std::string_view text, const Vec4f& color, bool centred) override;
    void DrawLabel3D(const Vec3f& point, std::string_view text) override { DrawText3D(point, text, { 1, 1, 1, 1 }, false); }
    /// Particles: four corners each, as strips; always blended, all at the current packet depth.
    void DrawQuads3D(std::span<const Vertex3D> corners);

    void Draw2DPrimitiveA(const std::array<Vec2f, 4>& corners, const std::array<Vec3f, 4>& colors, const std::array<Vec2f, 4>& texture,
                          float depth, float alpha) override;
    void Draw2DPrimitiveB(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft, const Vec2f& textureBottomRight,
                          const Vec3f& color, float depth) override;
    void DrawTexturedQuad2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec2f& textureTopLeft, const Vec2f& textureBottomRight,
                            const Vec4f& topColor, const Vec4f& bottomColor, float depth) override;
    void DrawGradientRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f& topColor, const Vec4f& bottomColor,
                            float depth) override;
    void DrawPolygon2D(std::span<const Vec2f> strip, const Vec4f& color, float depth) override;
    void DrawPolygonList2D(std::span<const Vec2f> fan, const Vec4f& color, float depth) override;
    void DrawTriangle2D(const Vec2f& a, const Vec2f& b, const Vec2f& c, const Vec4f& color, float depth) override;
    void DrawRect2D(const Vec2f& topLeft, const Vec2f& bottomRight, const Vec4f& color, float depth) override;
    void DrawLine2DDepth(const Vec2f& from, const Vec2f& to, const Vec4f& color, float depth) override;
    void DrawText2D(const Vec2f& position, std::string_view text, const Vec4f& color, float depth) override;

    // ---- Textures ------------------------------------------------------------------------------------

    /// The texture of a loaded bitmap, made when it is first asked for; null when it can't be had.
    platform::Texture* GetBitmapTexture(Bitmap_K& bitmap);
    void               ReleaseTexture(int texture) override;
    /// For bitmaps whose pixels come from elsewhere, such as the frames of a movie: rows of R, G, B, A.
    void WriteTexture(Bitmap_K& bitmap, const std::byte* pixels);
    /// Sky for reflections: +Y, -Y, +X, -X, +Z, -Z. What isn't loaded keeps the plain sky.
    void FillCubeMap(const std::array<Bitmap_K*, 6>& faces);
    bool IsCubeMapPending = true;  ///< nobody has filled it yet

    // ---- Pictures of the game --------------------------------------------------------------------------

    bool ReadBackBuffer(Picture& picture, bool flip) override;
    /// Writes the frame that is being drawn, when it is complete. .TGA, .PNG or .BMP.
    void SaveScreenshot(std::string_view fileName) override { ScreenshotName = fileName; }
    void StartAviCapture(int frameBuffers, int framesPerSecond) override;
    void StopAviCapture() override;

private:
    struct RenderPacket {
        RenderPrimitive&                    Primitive;
        int                                 PassKind;
        uint32_t                            DepthKey;
        uint8_t                             Layer;
        uint8_t                             Priority;
        uint16_t                            Flags;
        int                                 ChainedNext;
        bool                                IsChained;
        Material_K*                         Material;
        std::array<Bitmap_K*, StageBitmaps> Bitmaps;
        CurrentBlocks                       Constants;
    };

    struct TextureEntry {
        HandleTo<Bitmap_K>                 Owner;
        std::unique_ptr<platform::Texture> Texture;
    };

    struct Surfaces {
        std::unique_ptr<platform::Texture> ScreenCopy;  ///< for what distorts the picture behind it
        std::unique_ptr<platform::Texture> Bloom[2];    ///< half as wide and high
        std::unique_ptr<platform::Texture> SkyCube, NormalizeCube, WaterBump;
    };

    // Set-up
    void ReportDevice() const;
    void InitRenderStates();
    bool InitRenderSurface();
    bool MakeScreenTextures();
    void InitData();
    void InitExtPrimitive();
    void InitWindowPos();
    void FollowWindow();
    void WritePlainSky(int face);

    void SetViewConstants(const Viewport_K& view);

    // Layers
    void DrawLayer(const DrawContext_K& context, int layer);
    void EndLayer(const DrawContext_K& context, int layer);
    bool DrawPacket(RenderPacket& packet);
    bool DrawQuery(RenderPacket& packet);
    void DarkenShadows(const DrawContext_K& context);
    void PostProcess(const DrawContext_K& context);
    void DrawGlow(const DrawContext_K& context, const Material_K& bloom);
    void DrawRadialEffect(const DrawContext_K& context, const Material_K& material, float strength, bool wobbles);

    // Shaders
    bool     BeginShaderPass(int shaderKind, int passKind);
    bool     ApplyShaderPass(const ShaderComboEntry& entry);
    bool     HasProjectedPictures() const { return Bitmaps[FirstSpotMap] || Bitmaps[FirstSpotMap + 1] || Bitmaps[FirstSpotMap + 2]; }
    void     BindMaterialTextures(const PShaderDecl_K& shader);
    void     BindSpecialTextures(const PShaderDecl_K& shader, bool hasNormalMap);
    void     ResetShaderState();
    void     BeginShadowVolumes();
    void     EndShadowVolumes();
    void     SetBlendMode(FlagSet<MaterialFlag> flags);
    uint16_t TurnCulling(uint16_t word) const;
    void     SwitchFog(bool on);

    // Screen quads: pixels of the source on pixels of the target.
    struct Area {
        Vec2f From, To;
    };
    void DrawScreenQuad(const Area& source, const Area& target, const Vec2f& textureSize, const Vec4f& color);
    void BindScreenTexture(const platform::Texture* texture);
    void SetQuadTarget(const DrawContext_K& context, platform::Texture* texture);
    void Mix(const DrawContext_K& context, const platform::Texture& from, platform::Texture& to, std::initializer_list<Area> parts);

    Vec2f       PlaceInDepth(float depth) const;
    void        AddQuad2D(const Area& area, const Area& texture, const Vec4f& top, const Vec4f& bottom, float depth, Material_K* material,
                          bool isBlended);
    void        QueueStrip3D(std::span<const Vertex3D> vertices, bool isBlended, int opaqueLayer, float depth);
    Material_K* MakeDebugFont();
    void        CaptureFrame();
    void        WriteScreenshot();

    friend class Batch2D_K;

    std::unique_ptr<platform::GraphicsDevice> Device;
    std::unique_ptr<ShaderLibrary_K>          Library;
    std::unique_ptr<ShaderTable_K>            Table;
    ConstantSet_K                             Constants;
    Surfaces                                  Surface;
    std::vector<TextureEntry>                 Textures;  ///< a texture's number is its index
    Batch2D_K                                 Batch2D;
    Primitive3D_K                             Stream3D;
    std::unique_ptr<AviWriter_K>              Avi;
    std::string                               ScreenshotName;

    // Hurried
    double FrameBegin = 0, UnseenUntil = 0;  ///< seconds
    bool   IsUnseen = false;

    // Packets of the viewport that is being drawn
    std::vector<RenderPacket>      Packets;
    std::vector<uint64_t>          DrawOrder;  ///< from the highest bits: layer, priority, depth key, index of the packet
    BnkDynArray_K<RenderPrimitive> Primitives;
    RenderPrimitive                HeatDisc, FlareQuery, ShapeQuad;
    uint8_t                        CurrentLayer = 0;
    std::array<ObjConstant_K*, 3>  OuterView{};  ///< constants of the view around an inset
    float                          OuterNear = 0;
    bool                           IsInset   = false;
    std::array<bool, LayerCount>   LayerEnabled{}, HasPackets{};

    // State of the next packet
    float                               PacketDepth    = 0;
    uint8_t                             PacketLayerNow = FirstLayer;
    uint8_t                             PacketPriority = 0;
    uint16_t                            RequestedFlags = 0;
    bool                                IsMirrored     = false;  ///< the world was set to that of a mirror image
    uint16_t                            ForcedFlags    = 0;
    uint16_t                            AllowedFlags   = 0xFFFF;
    std::array<Bitmap_K*, StageBitmaps> Bitmaps{};

    // What is applied
    uint16_t              AppliedFlags = 0;
    bool                  HasBlendMode = false;
    FlagSet<MaterialFlag> BlendMode;

    // Projection of the current viewport: depth in the buffer = DepthScale - DepthOffset / distance
    float DepthScale   = 1;
    float DepthOffset  = 0;
    float NearDistance = 0.05f;

    Material_K           PlainMaterial;  ///< until the system's own exist
    HandleTo<Material_K> DebugFont;      ///< made with the first text

    float Brightness = 0;
    float Contrast   = 1;
    float Gamma      = 1;
};
