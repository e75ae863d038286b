// What the drawable resources queue: its state, its constants, and how it is drawn.

#include "Base/Assert_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/DeviceBuffer_K.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

using platform::StencilAction;
using platform::StencilFace;

namespace {

// Holds the renderer's device state, its shader constants and its queue of draw packets. Flags,
// material, bitmaps and constants are set first; AddPacket then records them with a primitive, and
// DrawPacket later puts them back before drawing. Both queued and immediate drawing go through
// BeginShaderPass, which looks up a shader pair from the current material and lights, and
// ApplyShaderPass, which binds it with its textures. AppliedFlags, BlendMode and CurrentMaterial
// remember what was last set, so a repeated request costs little, but ResetShaderState must run
// when the material and blend mode can no longer be relied on.
platform::Topology TopologyOf(PrimitiveType type)
{
    switch (type) {
    case PrimitiveType::LineList: return platform::Topology::LineList;
    case PrimitiveType::TriangleList: return platform::Topology::TriangleList;
    default: return platform::Topology::TriangleStrip;
    }
}

}  // namespace

// ---- State -----------------------------------------------------------------------------------------

int D3D_Renderer_K::SetPacketMode(int priority)
{
    // Only the low eight bits are kept, while the returned successor is worked out from the full
    // argument.
    PacketPriority = static_cast<uint8_t>(priority);
    return priority + 1;
}

void D3D_Renderer_K::SetRenderFlagMasks(uint16_t forced, uint16_t allowed)
{
    ForcedFlags  = forced;
    AllowedFlags = allowed;
    // The present word goes through the new masks at once. A bit that an earlier mask removed
    // doesn't come back here, because AppliedFlags no longer holds it; a later word has to ask for
    // it again.
    ApplyRenderFlags(AppliedFlags);
    SetRenderFlags(AppliedFlags);
}

/// The word for the present world: in a mirror image faces run the other way round.
uint16_t D3D_Renderer_K::TurnCulling(uint16_t word) const
{
    constexpr int both   = CullCounterClockwise | CullClockwise;
    // Swapping both bits turns one direction into the other. A word without culling must stay as
    // it is, or the swap would switch both directions on.
    const int     culled = word & both;
    return static_cast<uint16_t>(IsMirrored && culled != 0 ? word ^ both : word);
}

void D3D_Renderer_K::ApplyRenderFlags(uint16_t word)
{
    // The allowed mask comes last, so it wins over the forced one. With word 2, forced 1 and
    // allowed 14, the result is (2 | 1) & 14 = 2.
    word               = static_cast<uint16_t>((word | ForcedFlags) & AllowedFlags);
    // The exclusive or leaves just the bits that differ from the last applied word, and only their
    // device states are touched below. Device state changed behind this method's back would
    // therefore not be noticed.
    const auto changed = static_cast<uint16_t>(word ^ AppliedFlags);
    if (changed == 0)
        return;
    AppliedFlags = word;

    if (changed & DepthTest)
        Device->SetDepthTest(word & DepthTest);
    if (changed & DepthWrite)
        Device->SetDepthWrite(word & DepthWrite);
    // The device takes both write switches in one call, so a change of either passes the two of
    // them.
    if (changed & (ColorWrite | AlphaWrite))
        Device->SetColourWrite(word & ColorWrite, word & AlphaWrite);
    if (changed & AlphaBlend)
        Device->SetBlend(word & AlphaBlend);
    if (changed & NoAlphaTest)
        Device->SetAlphaTest(!(word & NoAlphaTest));
    if (changed & HighAlphaReference)
        Device->SetAlphaReference(word & HighAlphaReference ? 128 : 0);
    // Counter-clockwise is tested first and so wins when both bits are set. SetBlendMode relies on
    // this when it adds that bit without clearing the other.
    if (changed & (CullCounterClockwise | CullClockwise))
        Device->SetCull(word & CullCounterClockwise ? platform::Cull::CounterClockwise
                        : word & CullClockwise      ? platform::Cull::Clockwise
                                                    : platform::Cull::None);
    if (changed & ShadowVolume)
        word& ShadowVolume ? BeginShadowVolumes() : EndShadowVolumes();
    if (changed & StencilTest)
        Device->SetStencilTest(word & StencilTest);
}

/// Counts, for each pixel, the volumes that end behind it less those that begin behind it.
void D3D_Renderer_K::BeginShadowVolumes()
{
    // Counting starts from an empty stencil each time the ShadowVolume flag goes on, so the counts
    // of an earlier group of volumes don't carry over.
    Device->Clear(platform::GraphicsDevice::ClearStencil);
    const StencilFace front{ platform::Compare::Always, StencilAction::Keep, StencilAction::Decrement, StencilAction::Keep };
    const StencilFace back{ platform::Compare::Always, StencilAction::Keep, StencilAction::Increment, StencilAction::Keep };
    Device->SetStencil(front, back);
    Device->SetDepthFunction(platform::Compare::Less);
}

void D3D_Renderer_K::EndShadowVolumes()
{
    const StencilFace marked{ platform::Compare::LessEqual };
    // Both faces get the same comparison, since the volumes' separate front and back rules no
    // longer apply. The depth function returns to LessEqual, which lets a surface be drawn again
    // at its own depth.
    Device->SetStencil(marked, marked);
    Device->SetDepthFunction(platform::Compare::LessEqual);
}

void D3D_Renderer_K::SetBlendMode(FlagSet<MaterialFlag> flags)
{
    // The whole flag set is compared, not just the blending flags. When it is equal the culling at
    // the end is skipped as well, so a caller that needs other culling must apply its own flags
    // afterwards, as DrawPacket does.
    if (HasBlendMode && flags == BlendMode)
        return;
    HasBlendMode = true;
    BlendMode    = flags;

    using platform::BlendFactor;
    using platform::BlendOperation;
    // The order decides when several flags are set: Additive beats DestinationAlpha, which beats
    // Subtractive. With none of them the usual mix by source alpha applies.
    if (flags.Has(MaterialFlag::Additive))
        Device->SetBlendMode(BlendOperation::Add, BlendFactor::SourceAlpha, BlendFactor::One);
    else if (flags.Has(MaterialFlag::DestinationAlpha))
        Device->SetBlendMode(BlendOperation::Add, BlendFactor::DestinationAlpha, BlendFactor::One);
    else if (flags.Has(MaterialFlag::Subtractive))
        Device->SetBlendMode(BlendOperation::ReverseSubtract, BlendFactor::SourceAlpha, BlendFactor::One);
    else
        Device->SetBlendMode(BlendOperation::Add, BlendFactor::SourceAlpha, BlendFactor::InverseSourceAlpha);

    const uint16_t culled = CullCounterClockwise | CullClockwise;
    // Culling belongs to the material but lives in the flag word, so it is merged into the applied
    // flags and the other bits keep their values.
    ApplyRenderFlags(
        static_cast<uint16_t>(flags.Has(MaterialFlag::TwoSided) ? AppliedFlags & ~culled : AppliedFlags | CullCounterClockwise));
}

void D3D_Renderer_K::BindMaterial(Material_K* material)
{
    // A null material falls back to the system's default, and before the system data is there, or
    // if it has none, to the built-in plain one. Past this point the pointer is never null.
    if (!material && gData.SystemDatas)
        material = gData.SystemDatas->DefaultMaterial.Get();
    if (!material)
        material = &PlainMaterial;

    if (material != CurrentMaterial) {
        CurrentMaterial = material;
        Constants.UseMaterial(*material);
        SetBlendMode(material->Flags);
    }
    // This stays outside the test above because SetFog writes the fog with its switch on. An
    // additive material that is still current must be able to turn it off again.
    SwitchFog(!material->Flags.Has(MaterialFlag::Additive));
}

/// What adds light doesn't add the fog's light as well.
void D3D_Renderer_K::SwitchFog(bool on)
{
    const auto* const fog = Constants.Get<FogConstant_K>(FogCst);
    K_Assert(fog, "CurrentCst.Cst[FOG_CST]");
    const float wanted = on ? 1 : 0;
    // The switch lives in the w of the fog colour as exactly 0 or 1, so comparing floats for
    // equality works and an unchanged switch takes no new block.
    if (fog->Color.w == wanted)
        return;
    auto& block = Constants.Acquire<FogConstant_K>(FogCst);
    // Plane and colour are both carried over from the former block; only the switch differs.
    block.Plane = fog->Plane;
    block.Color = { fog->Color.x, fog->Color.y, fog->Color.z, wanted };
}

void D3D_Renderer_K::SetFog(const Vec4f* plane, const Vec3f& color)
{
    // Without a plane the normal is zero and the last coordinate 1, so the plane equation gives 1
    // at every point.
    Constants.Use<FogConstant_K>(FogCst, { plane ? *plane : Vec4f{ 0, 0, 0, 1 }, { color.x, color.y, color.z, 1 } });
}

void D3D_Renderer_K::SetWorld(const Mat4x4& world, const Mat4x4* inverse)
{
    auto& block = Constants.Acquire<WorldConstant_K>(WorldCst);
    block.Set(world);
    const auto* const view = Constants.Get<ViewportConstant_K>(ViewportCst);
    // The eye is brought into the object's own space with the inverse matrix. The viewport
    // constant must be set before the world for this; without it or the inverse, Eye isn't written
    // here.
    if (inverse && view)
        block.Eye = Vec4f::FromVec3(inverse->TransformPoint(view->Eye.ToVec3()));
    IsMirrored = false;
}

void D3D_Renderer_K::SetView(const Mat4x4& view)
{
    Constants.Acquire<MatConstant_K>(ViewCst).Set(view);
}

void D3D_Renderer_K::SetProjection(const Mat4x4& projection)
{
    Constants.Acquire<MatConstant_K>(ProjectionCst).Set(projection);
    // These two give a view distance its depth before the division: DepthScale * z - DepthOffset.
    // With m[2][2] = 1.25 and m[3][2] = -1.25, distance 1 gives 0 and distance 5 gives 5, which is
    // 1 after dividing by 5.
    DepthScale  = projection.m[2][2];
    DepthOffset = -projection.m[3][2];
}

void D3D_Renderer_K::SetShaderObject(ObjConstant_K* block, int kind)
{
    Constants.SetCurrentConstant(kind, block);
    // A projection can also arrive as a ready block, and the two depth numbers must follow it, or
    // shapes placed by distance would no longer agree with the scene. The third column holds the
    // same two matrix elements that SetProjection reads.
    if (kind == ProjectionCst && block) {
        const Vec4f& depth = static_cast<MatConstant_K*>(block)->Columns[2];
        DepthScale         = depth.z;
        DepthOffset        = -depth.w;
    }
}

// ---- Queueing --------------------------------------------------------------------------------------

int D3D_Renderer_K::AddPacket(RenderPrimitive& primitive, int passKind)
{
    const float    away     = std::max(0.0f, PacketDepth);  // NaN counts as 0
    // The key falls with distance: depth 0 gives 65535, 1 gives 32767 and 9 gives 6553. Adding 1
    // keeps the divisor above zero. Opaque packets share key 0, so distance doesn't tell them
    // apart.
    const uint32_t depthKey = PacketLayerNow == OpaqueLayer ? 0 : static_cast<uint32_t>(65535.0 / (double{ away } + 1));
    // The layer is limited to the last valid one. The packet starts unchained, with -1 for no
    // successor, and takes the present material, bitmaps and constants, so these must be set
    // before queueing.
    Packets.emplace_back(primitive, passKind, depthKey, std::min<uint8_t>(PacketLayerNow, LayerCount - 1), PacketPriority, RequestedFlags,
                         -1, false, CurrentMaterial, Bitmaps, Constants.Current);
    return static_cast<int>(Packets.size()) - 1;
}

void D3D_Renderer_K::AddDepthPacket(RenderPrimitive& primitive, uint16_t culled)
{
    SetRenderFlags(DepthTest | DepthWrite | culled);
    // The reference points into a growing vector and is good only until the next packet is added.
    RenderPacket& packet = Packets[AddPacket(primitive, ShaderTable_K::NormalPass)];
    // The comparison yields 1 or 0, so a key of 0 stays 0 instead of wrapping round to the largest
    // unsigned value.
    packet.DepthKey -= packet.DepthKey > 0;  // all parts have the same one
}

int D3D_Renderer_K::AddChainedPacket(int previous, RenderPrimitive& primitive, int passKind)
{
    const int index = AddPacket(primitive, passKind);
    if (previous >= 0) {
        // Links are positions in Packets, which survive the vector's growth where pointers would
        // not. A packet has room for one successor, so chaining twice to the same one replaces the
        // first link.
        Packets[previous].ChainedNext = index;
        Packets[index].IsChained      = true;
    }
    return index;
}

int D3D_Renderer_K::AddFlareQuery(const Vec3f& position, int passKind)
{
    constexpr float  side  = 32;
    RenderPrimitive& query = NewPrimitive();
    // The shared query shape is copied, so that this flare's constants can be attached without
    // touching the template.
    query                  = FlareQuery;
    Constants.ClaimRegisters(VizQueryCst);
    auto& block     = Constants.Acquire<VizQueryConstant_K>(VizQueryCst);
    block.Point     = { position.x, position.y, position.z, side };
    query.Constants = &block;
    const int index = AddPacket(query, passKind);
    // The block is cleared only after AddPacket has taken the current constants; packets queued
    // later then don't carry this flare's query.
    ClearCurrentConstant(VizQueryCst);
    return index;
}

// ---- Drawing ---------------------------------------------------------------------------------------

bool D3D_Renderer_K::DrawPacket(RenderPacket& packet)
{
    if (!packet.Material) {
        // The material comes first because setting it can change blending, culling and constants.
        // The packet's own flags and constants are put in place afterwards and so have the last
        // word.
        SetDefaultMaterial();
    } else if (packet.Material != CurrentMaterial) {  // its constants are among the packet's
        CurrentMaterial = packet.Material;
        SetBlendMode(packet.Material->Flags);
    }
    Bitmaps = packet.Bitmaps;
    ApplyRenderFlags(packet.Flags);
    Constants.Current = packet.Constants;
    if (packet.Primitive.Kind == VizQueryKind)
        return DrawQuery(packet);
    DrawRenderPrimitive(packet.Primitive, packet.PassKind);
    return true;
}

/// What is chained behind a query finds in its constants how much was seen; nothing seen ends the chain.
bool D3D_Renderer_K::DrawQuery(RenderPacket& packet)
{
    constexpr float plentyOfPixels = 1024;
    SetDefaultMaterial();
    Device->BeginPixelCount();
    DrawRenderPrimitive(packet.Primitive, packet.PassKind);
    Device->EndPixelCount();
    const int pixels = Device->GetPixelCount();
    if (pixels == 0)
        return false;
    auto& seen     = Constants.Acquire<VizQueryConstant_K>(VizQueryCst);
    // 1024 pixels or more count as fully seen; 256 give 0.25.
    seen.Visible.x = K_Clamp(static_cast<float>(pixels) / plentyOfPixels, 0, 1);
    // The packets behind the query were queued before the count was known, so the result is put
    // into each one's constants now, before they are drawn.
    for (int next = packet.ChainedNext; next >= 0; next = Packets[next].ChainedNext)
        Packets[next].Constants.Blocks[VizQueryCst] = &seen;
    return true;
}

bool D3D_Renderer_K::DrawRenderPrimitive(RenderPrimitive& primitive, int passKind)
{
    platform::DeviceBuffer* const vertices = DeviceBuffer_K<VertexBuffer_K>::Of(primitive.Vertices);
    if (!vertices || primitive.PrimitiveCount == 0)
        return false;
    if (passKind == ShaderTable_K::DepthPass)  // of old devices: nothing is drawn
        return false;
    // The primitive's own constants go to the device directly, beside the current set.
    if (primitive.Constants)
        Constants.UploadOwn(*Device, *primitive.Constants);
    if (!BeginShaderPass(primitive.Kind, passKind))
        return true;

    Device->SetStream(0, vertices, 0, primitive.Stride);
    const platform::Topology topology = TopologyOf(primitive.Type);
    if (platform::DeviceBuffer* const indices = DeviceBuffer_K<IndexBuffer_K>::Of(primitive.Indices)) {
        Device->SetIndices(indices);
        Device->DrawIndexed(topology, primitive.StartIndex, primitive.PrimitiveCount);
    } else {
        Device->Draw(topology, primitive.StartVertex, primitive.PrimitiveCount);
    }
    return true;
}

void D3D_Renderer_K::DrawUserPrimitive(PrimitiveType type, int count, const void* vertices, int stride, int shaderKind, int passKind)
{
    // The count is of primitives, not vertices: one line takes count 1 and two vertices. Nothing
    // is queued; the drawing happens at once with the state now applied.
    if (BeginShaderPass(shaderKind, passKind))
        Device->DrawFromMemory(TopologyOf(type), count, vertices, stride);
}

// ---- Shaders ---------------------------------------------------------------------------------------

void D3D_Renderer_K::ResetShaderState()
{
    // With no current material and no known blend mode, the next BindMaterial and SetBlendMode
    // can't take their short cuts and set everything anew.
    CurrentMaterial = nullptr;
    HasBlendMode    = false;
}

bool D3D_Renderer_K::BeginShaderPass(int shaderKind, int passKind)
{
    // Any light among the current constants turns a normal pass into the omni pass; other passes
    // are kept as asked.
    if (passKind == ShaderTable_K::NormalPass && Constants.Current.LightCount != 0)
        passKind = ShaderTable_K::OmniPass;
    const int type = CurrentMaterial ? CurrentMaterial->GetType() : 0;
    // Just the low four texture bits count, and only for stages that are switched on globally:
    // bits 7 with stages 5 give mask 5.
    const int mask = CurrentMaterial ? CurrentMaterial->TextureBits & 0xF & static_cast<int>(gData.MaterialStages.ToWord()) : 0;

    // Radiosity needs lighting type 0 or 3 and a bitmap in slot 1 or 2; otherwise the plain vertex
    // light variant is looked up.
    const bool                    hasRadiosity = (LightingType == 0 || LightingType == 3) && (Bitmaps[1] || Bitmaps[2]);
    const auto                    variant      = hasRadiosity ? LightVariant::RadiosityAndVertexLight : LightVariant::VertexLight;
    const ShaderComboEntry* const entry        = Table->Find(shaderKind, passKind, type, mask, variant);
    return entry && ApplyShaderPass(*entry);
}

bool D3D_Renderer_K::ApplyShaderPass(const ShaderComboEntry& entry)
{
    PShaderDecl_K& pixel = entry.Projecting && HasProjectedPictures() ? *entry.Projecting : *entry.Pixel;
    // Both shaders must be ready before the layout or either shader is set, so a failure here
    // leaves the former pair bound.
    if (!Library->EnsureShader(*entry.Vertex, platform::ShaderStage::Vertex) || !Library->EnsureShader(pixel, platform::ShaderStage::Pixel))
        return false;
    Device->SetVertexLayout(entry.Layout);
    Device->SetShader(platform::ShaderStage::Vertex, entry.Vertex->Shader.get());
    Device->SetShader(platform::ShaderStage::Pixel, pixel.Shader.get());
    Constants.UploadPixelConstants(*Device, pixel);
    if (CurrentMaterial)
        BindMaterialTextures(pixel);
    BindSpecialTextures(pixel, CurrentMaterial && CurrentMaterial->TextureBits & 4);
    ++entry.Vertex->UseCount;
    ++pixel.UseCount;
    return true;
}

void D3D_Renderer_K::BindMaterialTextures(const PShaderDecl_K& shader)
{
    using platform::Address;
    const FlagSet<MaterialFlag> flags    = CurrentMaterial->Flags;
    const Bitmap_K* const       first    = CurrentMaterial->Textures[Material_K::Diffuse].Get();
    constexpr platform::Filter  smooth[] = { platform::Filter::Linear, platform::Filter::Trilinear, platform::Filter::Anisotropic,
                                             platform::Filter::Linear };
    // The diffuse texture decides the filter for all material stages. A material without one is
    // filtered smoothly, and a setting outside 0 to 3 is clamped before it picks from the table.
    const platform::Filter      filter =
        !first || first->Flags.Has(BitmapFlag::Filtered) ? smooth[std::clamp(TextureFilter, 0, 3)] : platform::Filter::Point;
    const auto address = [&](MaterialFlag border, MaterialFlag clamp) {
        // Border wins over clamp, and wrapping is what remains when neither flag is set.
        return flags.Has(border) ? Address::Border : flags.Has(clamp) ? Address::Clamp : Address::Wrap;
    };
    const Address u = address(MaterialFlag::BorderU, MaterialFlag::ClampU);
    const Address v = address(MaterialFlag::BorderV, MaterialFlag::ClampV);

    for (int stage = 0; stage < shader.MaterialStageCount; ++stage) {
        // The shader names the material texture each stage wants; a negative slot means none, and
        // that stage is left alone. A wanted but empty slot unbinds the stage's texture instead of
        // keeping an old one.
        const int slot = shader.MaterialTexture[stage];
        if (slot < 0)
            continue;
        Bitmap_K* const bitmap = CurrentMaterial->Textures[slot].Get();
        Device->SetTexture(stage, bitmap ? GetBitmapTexture(*bitmap) : nullptr);
        Device->SetSampler(stage, filter, u, v);
    }
}

void D3D_Renderer_K::BindSpecialTextures(const PShaderDecl_K& shader, bool hasNormalMap)
{
    if (!shader.HasSpecialTextures)
        return;
    const auto bind = [&](SpecialTexture name, const platform::Texture* texture, platform::Address address = platform::Address::Clamp) {
        const int stage = shader.GetStage(name);
        if (stage < 0)
            return;
        Device->SetTexture(stage, texture);
        Device->SetSampler(stage, platform::Filter::Linear, address, address);
    };
    const auto stageTexture = [&](int stage) { return Bitmaps[stage] ? GetBitmapTexture(*Bitmaps[stage]) : nullptr; };

    bind(SpecialTexture::ScreenCopy, Surface.ScreenCopy.get());
    bind(SpecialTexture::Bloom, Surface.Bloom[0].get());
    bind(SpecialTexture::WaterBump, Surface.WaterBump.get(), platform::Address::Wrap);
    bind(SpecialTexture::SkyCubeMap, Surface.SkyCube.get());
    bind(SpecialTexture::NormalizeCubeMap, Surface.NormalizeCube.get());
    // The stage is checked here as well as in bind because the argument is evaluated first, and
    // the bitmap's texture would be fetched for a shader that doesn't use it.
    if (shader.GetStage(SpecialTexture::RadiosityMap) >= 0)
        bind(SpecialTexture::RadiosityMap, stageTexture(hasNormalMap && Bitmaps[2] ? 2 : Bitmaps[1] ? 1 : 2));
    const auto spotMap = [&](int lamp) {
        // A lamp without a picture gets plain white, so a shader that multiplies by the picture
        // leaves its light unchanged.
        return Bitmaps[FirstSpotMap + lamp] ? stageTexture(FirstSpotMap + lamp) : GetBitmapTexture(*gData.SystemDatas->WhiteTexture.Get());
    };
    for (int i = 0; i < 3; ++i) {
        // This counts on the three names of each group following one another in the enumeration.
        const auto nth = [i](SpecialTexture first) { return static_cast<SpecialTexture>(static_cast<int>(first) + i); };
        if (shader.GetStage(nth(SpecialTexture::ProjSpotMap0)) >= 0)
            bind(nth(SpecialTexture::ProjSpotMap0), spotMap(i));
        if (shader.GetStage(nth(SpecialTexture::BumpMap0)) >= 0)
            bind(nth(SpecialTexture::BumpMap0), stageTexture(3 + i), platform::Address::Wrap);
    }
}
