// The steps of a frame: viewports, layers, and what happens between the layers.

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/ScatterParams.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using platform::GraphicsDevice;
using platform::Rectangle;

namespace {

constexpr float MinNear      = 0.05f;
constexpr float MinNearSlack = 0.001f;  ///< so that what stands exactly at the near distance is still drawn
constexpr float PlainFar     = 100;

Mat4x4 MakeProjection(float horizontal, float vertical, float near, float far)
{
    // Depth is scale * (z - near) / z: 0 at the near distance and 1 at the far one. With near 1
    // and far 101 the scale is 1.01, and z = 101 gives 1.01 * 100 / 101 = 1. Near and far have to
    // differ, and neither ratio may be zero.
    const float scale = far / (far - near);
    Mat4x4      projection;
    projection.m[0][0] = 1 / horizontal;
    projection.m[1][1] = 1 / vertical;
    projection.m[2][2] = scale;
    projection.m[2][3] = 1;
    projection.m[3][2] = -scale * near;
    projection.m[3][3] = 0;
    return projection;
}

Rectangle ToRectangle(const Vec4f& area)
{
    return { static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.z), static_cast<int>(area.w) };
}

bool Overlap(const Viewport_K& a, const Viewport_K& b)
{
    // Views that merely touch don't overlap: one from 0 to 640 and one that begins at 640 fail the
    // test 640 < 640.
    return a.X < b.X + b.Width && b.X < a.X + a.Width && a.Y < b.Y + b.Height && b.Y < a.Y + a.Height;
}

ScatterRegisters MakeScatterRegisters(const ScatterParams& air)
{
    // InverseSum divides by each channel of this, and Terms and Heights divide by Distance and
    // Height, so none of them may be zero. The factor log2(e) in Terms lets a shader calculate e^x
    // as 2^(x * log2(e)).
    const Vec3f sum = air.Rayleigh * air.RayleighFactor + air.Mie * air.MieFactor;
    const float g   = air.Asymmetry;
    return {
        .Terms      = { 1, std::numbers::log2e_v<float>, 0.5f, 1 / air.Distance },
        .Heights    = { 0, air.Density, air.BaseHeight, 1 / air.Height },
        .Factors    = { air.Extinction, air.Inscattering, 0, 0 },
        .Rayleigh1  = Vec4f::FromVec3(air.Rayleigh * air.RayleighFactor),
        .Rayleigh2  = Vec4f::FromVec3(air.AngularRayleigh * air.RayleighFactor),
        .Mie1       = Vec4f::FromVec3(air.Mie * air.MieFactor),
        .Mie2       = Vec4f::FromVec3(air.AngularMie * air.MieFactor),
        .Sum        = Vec4f::FromVec3(sum),
        .InverseSum = { 1 / sum.x, 1 / sum.y, 1 / sum.z, 0 },
        .Phase      = { 1 - g * g, 1 + g, 2 * g, 0 },
    };
}

/// The disc of the screen through which the view's subject is seen, and the distance in front of which things hide him.
SubjectRegisters MakeSubjectRegisters(const Viewport_K& view, const Vec2f& screenSize)
{
    constexpr float vanishWithin = 0.05f;
    constexpr float wider        = 0.8f;  // than he is: a wall beside him stays whole

    // Compares the view's two ratios: 1 to 0.4 is 2.5 times as wide as high and sets the last
    // value of Depth to 1, while 1 to 0.5625 is about 1.8 times and leaves it 0.
    constexpr float lowFrom = 2.2f, ofTrunks = 1;  // a trunk before the eye would bar a low and wide picture

    const Camera_K* const camera = view.GetCamera();
    const Vec4f           sphere = camera ? camera->Subject.Sphere : Vec4f{};
    const Vec3f           place  = camera ? camera->GetViewMatrix().TransformPoint(sphere.ToVec3()) : Vec3f{};
    // Without a camera the sphere is empty and its radius 0, so this also guards the uses of the
    // camera below. A subject behind the eye, or an eye within his sphere, gives empty registers,
    // and place.z is positive where it divides.
    if (sphere.w <= 0 || place.z <= sphere.w)
        return {};
    const float         radius = wider * sphere.w;
    const Node_K* const node   = camera->Subject.Node.Get();
    const Vec3f         feet   = (node ? node->GetWorldPosition() : sphere.ToVec3()) - camera->GetPosition();
    const Vec2f         half{ static_cast<float>(view.Width) / 2, static_cast<float>(view.Height) / 2 };
    // A half width of 640 pixels, a ratio of 1 and a distance of 10 make 64 pixels for a unit.
    const Vec2f         pixelsAcross{ half.x / (view.GetHRatio() * place.z), half.y / (view.GetVRatio() * place.z) };  // for a unit, there
    // Disc holds the centre in fractions of the screen, then the factors that make an offset from
    // it a multiple of the radius. At 64 pixels for a unit, a sphere of radius 1 is 0.8 * 64 =
    // 51.2 pixels wide from its centre; on a screen of 1280 the factor is 25, so an offset of 0.04
    // lies on the rim. The height is subtracted because rows count downwards.
    return {
        .Disc  = { (static_cast<float>(view.X) + half.x + place.x * pixelsAcross.x) / screenSize.x,
                   (static_cast<float>(view.Y) + half.y - place.y * pixelsAcross.y) / screenSize.y, screenSize.x / (pixelsAcross.x * radius),
                   screenSize.y / (pixelsAcross.y * radius) },
        .Depth = { camera->Subject.Hidden * (place.z - sphere.w), 1 / vanishWithin, place.z,
                   view.GetHRatio() > lowFrom * view.GetVRatio() ? ofTrunks : 0 },
        .Feet  = { feet.x, feet.y, feet.z, sphere.w },
    };
}

}  // namespace

void D3D_Renderer_K::BeginRender()
{
    FrameBegin = platform::ApplicationTime();
    // UnseenUntil comes from the last frame that was shown. An unseen frame leaves it as it is, so
    // the time runs out and a later frame is shown again.
    IsUnseen   = Flags.Has(RenderFlag::Hurried) && FrameBegin < UnseenUntil;
    FollowWindow();
    PacketDepth = 0;
    ResetShaderState();
    Bitmaps.fill(nullptr);
    Renderer_K::BeginRender();

    // Null stands for the screen itself. It has to be set before the clears below, which would
    // otherwise fall on the last target.
    Device->SetRenderTarget(nullptr);
    Device->SetWireframe(gData.EngineFlags.Has(EngineFlag::Wireframe));
    Device->SetViewport({ 0, 0, ScreenWidth, ScreenHeight });
    ClearDepthRect(0, 0, ScreenWidth, ScreenHeight);
    if (Flags.Has(RenderFlag::ClearColor))
        ClearColorRect(0, 0, ScreenWidth, ScreenHeight);
    if (gData.MatrixBuffer)
        gData.MatrixBuffer->SwapFrames();
}

void D3D_Renderer_K::EndRender(float dt)
{
    Renderer_K::EndRender(dt);
    if (IsUnseen)
        return;
    // Both read the back buffer and so come before Present. An unseen frame has returned by now,
    // and a requested screenshot waits for the next frame that is shown.
    CaptureFrame();
    WriteScreenshot();
    Device->SetVerticalSync(Flags.Has(RenderFlag::VSync) && !Flags.Has(RenderFlag::Covered));
    Device->Present(GetPixelAspect());
    const double now = platform::ApplicationTime();
    // A hurried game skips about as much time as the shown frame took: begun at 10.00 and
    // presented by 10.04, it leaves the frames that begin before 10.08 unseen.
    UnseenUntil      = now + (now - FrameBegin);
}

void D3D_Renderer_K::EndViewport()
{
    Batch2D.Flush();
}

void D3D_Renderer_K::ClearDepthRect(int x, int y, int width, int height)
{
    const Rectangle area{ x, y, width, height };
    Device->Clear(GraphicsDevice::ClearDepth | GraphicsDevice::ClearStencil, {}, &area);
}

void D3D_Renderer_K::ClearColorRect(int x, int y, int width, int height)
{
    const Rectangle area{ x, y, width, height };
    Device->Clear(GraphicsDevice::ClearColour, { ClearColor.x, ClearColor.y, ClearColor.z, 1 }, &area);
}

void D3D_Renderer_K::DrawViewport(int index, float dt)
{
    EndViewport();  // what waits belongs to the last one, and to its constants
    Viewport_K& view = Viewports[index];
    Device->SetViewport({ view.X, view.Y, view.Width, view.Height });
    // The depth of an earlier view would hide this one where they overlap. One overlap is enough,
    // since the clear covers the whole view. Views from SplitCount on are not looked at.
    for (int before = 0; before < index && before < SplitCount; ++before) {
        if (Overlap(view, Viewports[before])) {
            ClearDepthRect(view.X, view.Y, view.Width, view.Height);
            break;
        }
    }

    // Has to come after the flush above, whose quads still use the old blocks, and before
    // SetViewConstants, which acquires new ones.
    Constants.ResetViewConstants(dt);
    ResetShaderState();
    Primitives.Clear();
    // A ratio of zero or less means that the projection was not worked out yet, and MakeProjection
    // divides by it.
    if (view.GetCamera() && view.HRatio <= 0)
        view.UpdateProjection();  // the first frame
    SetViewConstants(view);
    Constants.Use<ScatterConstant_K>(ScatterCst, MakeScatterRegisters({}));
    CurrentLayer   = 0;
    PacketLayerNow = FirstLayer;
    SetRenderFlagMasks(0, 0xFFFF);
    SetDefaultMaterial();
    ApplyRenderFlags(OpaqueState);
    Renderer_K::DrawViewport(index, dt);
}

/// Camera, projection, and where on the screen the view lies.
void D3D_Renderer_K::SetViewConstants(const Viewport_K& view)
{
    const auto width = static_cast<float>(view.Width), height = static_cast<float>(view.Height);
    const auto screenWidth = static_cast<float>(ScreenWidth), screenHeight = static_cast<float>(ScreenHeight);
    auto&      block = Constants.Acquire<ViewportConstant_K>(ViewportCst);
    // From the range -1 to 1 to pixels: in a view 640 wide at X = 0, -1 lands at -320 + 320 = 0
    // and 1 at 640. The height is negative because rows count downwards. The last two values turn
    // pixels into fractions of the whole screen.
    block.Scale      = { width / 2, -height / 2, 1 / screenWidth, 1 / screenHeight };
    block.Centre     = { static_cast<float>(view.X) + width / 2, static_cast<float>(view.Y) + height / 2, 0.25f, 0 };

    float near = MinNear - MinNearSlack;
    if (const Camera_K* const camera = view.GetCamera()) {
        // The projection gets the near distance less the slack, and NearDistance gets the slack
        // back below: a camera with 0.01 is raised to 0.05, projects from 0.049 and leaves 0.05 in
        // NearDistance.
        near = std::max(camera->GetNear(), MinNear) - MinNearSlack;
        SetProjection(MakeProjection(view.GetHRatio(), view.GetVRatio(), near, camera->GetFar()));
        SetView(camera->GetViewMatrix());
        // Builds the directions from the line of sight and the up axis alone, so a roll of the
        // camera doesn't enter. With back (0, 0, -1) and an up axis of (0, 1, 0), right is (1, 0,
        // 0) and up is (0, 1, 0) again. The block wants left, hence the changed sign.
        const Vec3f back  = -camera->GetDirection();
        Vec3f       right = back.Cross(K_UpAxis);
        right.Normalize();
        Vec3f up = right.Cross(back);
        up.Normalize();
        block.Eye  = Vec4f::FromVec3(camera->GetPosition());
        block.Up   = Vec4f::FromVec3(up);
        block.Left = Vec4f::FromVec3(-right);
    } else {
        SetProjection(MakeProjection(1, 1, near, PlainFar));
        SetView(Mat4x4());
    }
    NearDistance      = near + MinNearSlack;
    Constants.Subject = MakeSubjectRegisters(view, { screenWidth, screenHeight });
}

// Draws a view within the current one; EndInset has to follow. There is room for one outer view,
// so insets must not nest.
void D3D_Renderer_K::BeginInset(const Viewport_K& view)
{
    // Quads that wait were meant for the outer view and have to be drawn before its constants and
    // viewport change.
    Batch2D.Flush();
    const auto& blocks = Constants.Current.Blocks;
    // Copies the pointers before SetViewConstants replaces the current ones. The blocks themselves
    // stay in their pools until the next ResetViewConstants.
    OuterView          = { blocks[ViewportCst], blocks[ViewCst], blocks[ProjectionCst] };
    OuterNear          = NearDistance;
    IsInset            = true;
    Device->SetViewport({ view.X, view.Y, view.Width, view.Height });
    ClearDepthRect(view.X, view.Y, view.Width, view.Height);
    SetViewConstants(view);
    ApplyRenderFlags(OpaqueState);
}

void D3D_Renderer_K::EndInset()
{
    // Makes the outer blocks current again without filling new ones. As their addresses differ
    // from those of the inset, the next upload sends them.
    SetShaderObject(OuterView[0], ViewportCst);
    SetShaderObject(OuterView[1], ViewCst);
    SetShaderObject(OuterView[2], ProjectionCst);
    NearDistance           = OuterNear;
    IsInset                = false;
    const Viewport_K& view = Viewports[CurrentViewport];
    Device->SetViewport({ view.X, view.Y, view.Width, view.Height });
}

// Draws the packets collected so far in the order of their layers, does what belongs between the
// layers, and leaves the list empty. IsInset keeps the layers that need the whole screen out of an
// inset.
void D3D_Renderer_K::FlushViewport(DrawContext_K& context)
{
    Stream3D.Close();

    // An unseen frame drops the packets of all viewports, a covered one just those below
    // ScreenLayer. The rest still runs on the empty list, so states and streams end up as after a
    // normal flush.
    const bool isCovered = IsUnseen || (context.ViewportIndex < ScreenLayer && Flags.Has(RenderFlag::Covered));
    const bool isScene   = context.Pass.Has(DrawPass::Scene) && context.ViewportIndex < ScreenLayer && !IsInset && !isCovered;
    if (isCovered)
        Packets.clear();
    LayerEnabled.fill(true);
    // These layers depend on the finished scene, so they are off for other passes, for insets and
    // for covered views.
    for (const int layer : { int{ ShadowLayer }, 13, 14, int{ DistortionLayer1 }, int{ DistortionLayer2 } })
        LayerEnabled[layer] = isScene;
    HasPackets.fill(false);
    // EndLayer asks this about the layer after the one that ends, so it has to be complete before
    // the first packet is drawn.
    for (const RenderPacket& packet : Packets)
        HasPackets[packet.Layer] = true;
    LayerEnabled[FrontLayer] = context.Pass.Has(DrawPass::Scene);
    CurrentLayer             = FirstLayer;
    ResetShaderState();

    DrawOrder.clear();
    for (size_t i = 0; i < Packets.size(); ++i) {
        const RenderPacket& packet = Packets[i];
        // Layer, priority, depth and index fill one number from the top down: layer 3, priority 1,
        // depth 2 and index 5 make 0x0301000200000005. The index makes the keys unique, so packets
        // that are otherwise equal keep their order although std::sort is not stable. A field
        // wider than its bits would spill into the one above.
        DrawOrder.push_back(uint64_t{ packet.Layer } << 56 | uint64_t{ packet.Priority } << 48 | uint64_t{ packet.DepthKey } << 32 | i);
    }
    if (!std::is_sorted(DrawOrder.begin(), DrawOrder.end()))  // without anything transparent it is
        std::sort(DrawOrder.begin(), DrawOrder.end());
    for (const uint64_t entry : DrawOrder) {
        const int head = static_cast<int>(entry & 0xFFFFFFFF);
        // Chained packets have entries of their own but are drawn from the head of their chain, so
        // they are passed over here.
        if (Packets[head].IsChained || !LayerEnabled[Packets[head].Layer])
            continue;
        DrawLayer(context, Packets[head].Layer);
        // A chain is drawn in the head's place, whatever the keys of its other members. It ends
        // early at a disabled layer or at a packet that couldn't be drawn.
        for (int next = head; next >= 0 && LayerEnabled[Packets[next].Layer]; next = Packets[next].ChainedNext)
            if (!DrawPacket(Packets[next]))
                break;
    }
    // Ends the layers that are left. Without this a view with no packets in the last layers would
    // get no PostProcess.
    DrawLayer(context, LayerCount);

    ApplyRenderFlags(OpaqueState);
    Batch2D.Flush();
    Stream3D.Restart();
    Packets.clear();
}

/// Ends the layers before the one that is about to be drawn.
void D3D_Renderer_K::DrawLayer(const DrawContext_K& context, int layer)
{
    // With CurrentLayer at 2 and a packet of layer 5, the layers 2, 3 and 4 end in turn; another
    // packet of layer 5 ends none. The counter only goes up here, which is why the packets have to
    // be sorted.
    while (CurrentLayer < layer) {
        ResetShaderState();
        Bitmaps.fill(nullptr);
        EndLayer(context, CurrentLayer++);
    }
}

void D3D_Renderer_K::EndLayer(const DrawContext_K& context, int layer)
{
    // Packets of the shadow layer have to be drawn by now, since the quad depends on the stencil.
    if (layer == ShadowLayer && HasPackets[ShadowLayer] && LayerEnabled[ShadowLayer])
        DarkenShadows(context);
    // A copy of the screen is for the packets of the next layer.
    if ((layer == FlareLayer || layer == DistortionLayer1) && HasPackets[layer + 1] && LayerEnabled[layer + 1])
        Device->Copy(nullptr, nullptr, *Surface.ScreenCopy);
    // Unlike the steps above this needs no packets in the layer, because the effects apply to the
    // picture as a whole.
    if (layer == DistortionLayer2 && LayerEnabled[DistortionLayer2])
        PostProcess(context);
}

// ---- The whole screen ------------------------------------------------------------------------------

void D3D_Renderer_K::DrawScreenQuad(const Area& source, const Area& target, const Vec2f& textureSize, const Vec4f& color)
{
    // Source areas are given in texels and become fractions: 320 of 640 is 0.5. Target areas stay
    // in pixels, which the current viewport block has to match, so SetQuadTarget comes first when
    // the target changes.
    const Vec2f    from{ source.From.x / textureSize.x, source.From.y / textureSize.y };
    const Vec2f    to{ source.To.x / textureSize.x, source.To.y / textureSize.y };
    const uint32_t packed    = PackColor(color);
    // The corners run left, right, left, right, as a strip needs them: its two triangles share the
    // diagonal between the second and the third.
    const Vertex2D corners[] = { { target.From.x, target.From.y, 0, 1, packed, from.x, from.y },
                                 { target.To.x, target.From.y, 0, 1, packed, to.x, from.y },
                                 { target.From.x, target.To.y, 0, 1, packed, from.x, to.y },
                                 { target.To.x, target.To.y, 0, 1, packed, to.x, to.y } };
    DrawUserPrimitive(PrimitiveType::TriangleStrip, 2, corners, sizeof(Vertex2D), Primitive2DKind, 0);
}

/// The next quads show this texture and have no material.
void D3D_Renderer_K::BindScreenTexture(const platform::Texture* texture)
{
    CurrentMaterial = nullptr;
    Device->SetTexture(0, texture);
    // Clamping matters to Mix, whose shifted parts reach past the edge: they repeat the border
    // there and don't bring in the opposite side.
    Device->SetSampler(0, platform::Filter::Linear, platform::Address::Clamp, platform::Address::Clamp);
}

/// Fills a texture with the mean of these parts of another one of its size.
void D3D_Renderer_K::Mix(const DrawContext_K& context, const platform::Texture& from, platform::Texture& to,
                         std::initializer_list<Area> parts)
{
    // The two textures must differ, since one is read while the other is filled. The target stays
    // set afterwards, and the caller has to return to the viewport.
    SetQuadTarget(context, &to);
    BindScreenTexture(&from);
    const Vec2f size{ static_cast<float>(to.GetWidth()), static_cast<float>(to.GetHeight()) };
    float       share = 1;
    // The alphas 1, 1/2 and 1/3 keep a running mean: a, then (a + b) / 2, then two thirds of that
    // plus c / 3, which is (a + b + c) / 3. This needs plain alpha blending, which the callers set
    // beforehand.
    for (const Area& part : parts)
        DrawScreenQuad(part, { {}, size }, size, { 0.5f, 0.5f, 0.5f, 1 / share++ });
}

void D3D_Renderer_K::DarkenShadows(const DrawContext_K& context)
{
    SetDefaultMaterial();
    ApplyRenderFlags(ColorWrite | AlphaBlend | NoAlphaTest | StencilTest);
    const Area whole{ { context.Rect.x, context.Rect.y }, { context.Rect.x + context.Rect.z, context.Rect.y + context.Rect.w } };
    // One quad darkens all shadows together, so places where several of them overlap get no darker
    // than the others. Black with an alpha of 0.3 leaves 70 percent: 200 becomes 140.
    DrawScreenQuad(whole, whole, { static_cast<float>(ScreenWidth), static_cast<float>(ScreenHeight) }, { 0, 0, 0, 0.3f });
}

void D3D_Renderer_K::PostProcess(const DrawContext_K& context)
{
    if (!gData.SystemDatas)
        return;
    // Sonar, blur and glow each start from a copy of the view as the step before left it, so their
    // order shows in the picture.
    const Material_K* const sonar = gData.SystemDatas->SonarMaterial.Get();
    if (sonar && Flags.Has(RenderFlag::Sonar) && sonar->EffectScalar > 0)
        DrawRadialEffect(context, *sonar, sonar->EffectScalar, true);
    if (const Material_K* const blur = gData.SystemDatas->RadialMBlurMaterial.Get()) {
        const float everywhere = Flags.Has(RenderFlag::RadialBlur) ? blur->EffectScalar : 0;
        // The stronger of the two counts, not their sum: 0.3 from the material and 0.5 from the
        // camera give 0.5.
        const float strength   = std::max(everywhere, context.Camera ? context.Camera->Blur : 0);
        if (strength > 0)
            DrawRadialEffect(context, *blur, strength, false);
    }
    const Material_K* const bloom = gData.SystemDatas->BloomMaterial.Get();
    if (bloom && Flags.Has(RenderFlag::Glow))
        DrawGlow(context, *bloom);
}

/// The next quads fill a texture, null the viewport again. Their positions are pixels of what they fill.
void D3D_Renderer_K::SetQuadTarget(const DrawContext_K& context, platform::Texture* texture)
{
    const Vec4f area =
        texture ? Vec4f{ 0, 0, static_cast<float>(texture->GetWidth()), static_cast<float>(texture->GetHeight()) } : context.Rect;
    Device->SetRenderTarget(texture);
    Device->SetViewport(ToRectangle(area));
    // A copy by value, because Acquire makes another block current. A new block is needed since
    // uploads compare addresses, and a change in place would go unnoticed. Eye, directions and
    // screen fractions carry over; just the mapping to pixels is replaced.
    const ViewportConstant_K view  = *Constants.Get<ViewportConstant_K>(ViewportCst);
    auto&                    block = Constants.Acquire<ViewportConstant_K>(ViewportCst);
    block                          = view;
    block.Scale                    = { area.z / 2, -area.w / 2, view.Scale.z, view.Scale.w };
    block.Centre                   = { area.x + area.z / 2, area.y + area.w / 2, 0.25f, 0 };
}

/// What is brighter than the bloom material's colour shines on what is around it.
void D3D_Renderer_K::DrawGlow(const DrawContext_K& context, const Material_K& bloom)
{
    platform::Texture* const first  = Surface.Bloom[0].get();
    platform::Texture* const second = Surface.Bloom[1].get();
    const Vec2f              shrunk{ static_cast<float>(first->GetWidth()), static_cast<float>(first->GetHeight()) };
    const Area         view{ { context.Rect.x, context.Rect.y }, { context.Rect.x + context.Rect.z, context.Rect.y + context.Rect.w } };
    const Area         whole{ {}, shrunk };
    constexpr uint16_t blend = ColorWrite | NoAlphaTest | AlphaBlend;

    const Rectangle seen = ToRectangle(context.Rect);
    // Shrinks the view into the small texture, which makes the blur below both cheaper and wider
    // on the screen.
    Device->Copy(nullptr, &seen, *first);
    SetQuadTarget(context, first);
    // Subtracting the material's colour leaves what exceeds it: at a threshold of 0.75, a value of
    // 0.9 leaves 0.15 and one of 0.5 leaves nothing. No texture is bound, so the quad is a flat
    // colour.
    SetBlendMode(MaterialFlag::Subtractive);
    ApplyRenderFlags(blend);
    BindScreenTexture(nullptr);
    DrawScreenQuad(whole, whole, shrunk, { 0.5f * bloom.Color.x, 0.5f * bloom.Color.y, 0.5f * bloom.Color.z, 1 });
    // Mix counts on plain blending; with the subtractive mode still on, the blur would not give a
    // mean.
    SetBlendMode({});
    ApplyRenderFlags(blend);

    constexpr float distance = 2.5f;
    const auto      blur     = [&](const platform::Texture& from, platform::Texture& to, const Vec2f& way) {
        Mix(context, from, to, { whole, { whole.From - way, whole.To - way }, { whole.From + way, whole.To + way } });
    };
    // Three samples across and then three down act like nine, for six quads. The second pass ends
    // in the first texture, which is the one drawn over the view below.
    blur(*first, *second, { distance, 0 });
    blur(*second, *first, { 0, distance });

    SetQuadTarget(context, nullptr);
    SetBlendMode(MaterialFlag::Additive);
    ApplyRenderFlags(blend);
    BindScreenTexture(first);

    // Stretches the small picture over the whole view and adds it, with the material's alpha as
    // its strength.
    DrawScreenQuad(whole, view, shrunk, { 0.5f, 0.5f, 0.5f, bloom.Color.w });
    SetBlendMode({});
}

/// Four pictures of the view over itself, each a little smaller than the last, and clear in the middle.
void D3D_Renderer_K::DrawRadialEffect(const DrawContext_K& context, const Material_K& material, float strength, bool wobbles)
{
    const int    parts = wobbles ? 30 : 10;
    const float  turn  = 2 * K_Pi / static_cast<float>(parts);
    const float  clear = wobbles ? 0 : 0.5f;  // of the way to the rim: who is fast sees what he runs to
    const float  width = context.Rect.z, height = context.Rect.w;
    const Vec2f  hub{ context.Rect.x + width / 2, context.Rect.y + height / 2 };
    // Half the diagonal, the distance from the hub to a corner: about 734 for a view of 1280 by
    // 720.
    const float  radius = 0.5f * std::sqrt(width * width + height * height);
    // The wrap at a full turn doesn't show in the sine. It is done in double, so the later cast to
    // float loses little however long the game has run.
    const double time   = std::fmod(platform::ApplicationTime() * 2, 2 * double{ K_Pi });
    const auto   wobble = [&](int point) {
        // Four waves run around the rim. The remainder gives the point after the last one the same
        // wobble as the first, so the ring closes without a gap.
        return wobbles ? 0.005f * std::sin(static_cast<float>(point % parts) * 4 * turn + static_cast<float>(time)) : 0;
    };

    constexpr std::array<float, 4> sizes{ 0.975f, 0.95f, 0.925f, 0.9f };

    const Rectangle          area    = ToRectangle(context.Rect);
    platform::Texture* const picture = Surface.Bloom[0].get();
    Device->Copy(nullptr, &area, *picture);
    SetBlendMode({});
    ApplyRenderFlags(ColorWrite | AlphaBlend | NoAlphaTest);
    // The two passes shrink the part that is read by 1.25 and 0.625 percent. Together they average
    // copies at about 1, 0.994, 0.9875 and 0.981 of the size, even steps towards the first picture
    // at 0.975. The second pass writes back into the first texture, so both kinds of effect go on
    // with the same one.
    if (!wobbles) {  // what is fast is smeared over the way to the next picture, and not seen four times
        const Vec2f size{ static_cast<float>(picture->GetWidth()), static_cast<float>(picture->GetHeight()) };
        const auto  smear = [&](const platform::Texture& from, platform::Texture& to, float way) {
            Mix(context, from, to, { { {}, size }, { size * (way / 2), size * (1 - way / 2) } });
        };
        smear(*picture, *Surface.Bloom[1], (1 - sizes[0]) / 2);
        smear(*Surface.Bloom[1], *picture, (1 - sizes[0]) / 4);
        // Mix left the picture as the target, and it can't be filled while the fans read from it.
        SetQuadTarget(context, nullptr);
    }
    BindScreenTexture(picture);

    for (int fan = 0; fan < 4; ++fan) {
        // The position lies on the full radius but the texture coordinate a little inside it, so
        // the picture appears enlarged. Neighbouring fans wobble in opposite directions. The alpha
        // follows from the parameter and the strength: 51 at a strength of 0.5 gives 2 * 51 / 255
        // * 0.5 = 0.2.
        const auto rim = [&](int point) {
            const float  angle = static_cast<float>(point) * turn, x = std::cos(angle), y = std::sin(angle);
            const float  sign  = fan % 2 ? -1.0f : 1.0f;
            const float  size  = (sizes[fan] + sign * wobble(point + 6 * (fan + 1))) * radius;
            const Vec3f& c     = material.SecondColor;
            const float  alpha = 2 * material.EffectParams[fan] / 255 * strength;
            return Vertex2D{ hub.x + radius * x,      hub.y + radius * y,      0, 1, PackColor({ c.x / 2, c.y / 2, c.z / 2, alpha }),
                             0.5f + size * x / width, 0.5f + size * y / height };
        };
        // The inner edge has an alpha of 0, so the effect grows from nothing towards the rim.
        // Position and texture coordinate move by the same share, which keeps the enlargement even
        // along the way.
        const auto inner = [&](int point) {
            const Vec4f&   middle = material.Color;
            const Vertex2D outer  = rim(point);
            return Vertex2D{ std::lerp(hub.x, outer.X, clear),
                             std::lerp(hub.y, outer.Y, clear),
                             0,
                             1,
                             PackColor({ middle.x / 2, middle.y / 2, middle.z / 2, 0 }),
                             std::lerp(0.5f, outer.U, clear),
                             std::lerp(0.5f, outer.V, clear) };
        };
        std::vector<Vertex2D> triangles;
        // Two triangles fill a sector between the inner edge and the rim, so 10 sectors make 60
        // corners and 20 triangles. With the wobble the inner points all lie on the hub, and the
        // second triangle of a sector has no area.
        for (int point = 0; point < parts; ++point)
            triangles.insert(triangles.end(), { inner(point), rim(point), rim(point + 1), inner(point), rim(point + 1), inner(point + 1) });
        DrawUserPrimitive(PrimitiveType::TriangleList, 2 * parts, triangles.data(), sizeof(Vertex2D), Primitive2DKind, 0);
    }
}
