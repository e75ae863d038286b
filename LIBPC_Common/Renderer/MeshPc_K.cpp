#include "LIBPC_Common/Renderer/MeshPc_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/MirrorPair.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

/// What lies in the file, before the device has it.
struct MeshPc_K::StoredBuffers {
    struct Vertices {
        uint16_t Count, Stride;
    };
    std::vector<Vertices>              VertexBuffers;
    std::vector<std::vector<uint16_t>> IndexBuffers;
};

namespace {

struct StoredPrimitive {
    uint32_t VertexBuffer, IndexBuffer, Constants;
    uint16_t Type, Kind, Spare, MinIndex, VertexCount, StartIndex, PrimitiveCount, IndexOffset, StartVertex, Stride;
    uint32_t Spare2;
};
static_assert(sizeof(StoredPrimitive) == 36);

int CountIndices(PrimitiveType type, int primitives)
{
    return type == PrimitiveType::LineList ? 2 * primitives : type == PrimitiveType::TriangleList ? 3 * primitives : primitives + 2;
}

/// Hands bytes to the device.
template <class Buffer>
Buffer* Fill(Buffer* buffer, std::span<const std::byte> bytes)
{
    std::byte* const target = buffer ? buffer->Lock() : nullptr;
    if (target) {
        std::memcpy(target, bytes.data(), bytes.size());
        buffer->Unlock();
    }
    return buffer;
}

}  // namespace

// ---- Loading -----------------------------------------------------------------------------------------

void MeshPc_K::Load(ReadCursor_K& cursor)
{
    constexpr size_t sizeOfIgnoredRecords = 16, smallestVertexBuffer = 4, smallestIndexBuffer = 2;

    Mesh_K::Load(cursor);
    ReleaseBuffers();
    cursor.Skip(cursor.ReadCount(sizeOfIgnoredRecords) * sizeOfIgnoredRecords);
    PrimitiveMaterials.Load(cursor);

    StoredBuffers stored;
    for (uint32_t left = cursor.ReadCount(smallestVertexBuffer); left > 0; --left) {
        const auto                       vertices = cursor.Read<StoredBuffers::Vertices>();
        const std::span<const std::byte> bytes    = cursor.Take(size_t{ vertices.Count } * vertices.Stride);
        stored.VertexBuffers.push_back(vertices);
        VertexBuffers.Add(gData.MainRdr && !bytes.empty() ? Fill(gData.MainRdr->CreateVertexBuffer(bytes.size()), bytes) : nullptr);
    }
    for (uint32_t left = cursor.ReadCount(smallestIndexBuffer); left > 0; --left) {
        std::vector<uint16_t> indices(cursor.Read<uint16_t>());
        cursor.ReadInto(std::span(indices));
        IndexBuffers.Add(gData.MainRdr && !indices.empty()
                             ? Fill(gData.MainRdr->CreateIndexBuffer(indices.size()), std::as_bytes(std::span(indices)))
                             : nullptr);
        stored.IndexBuffers.push_back(std::move(indices));
    }
    if (!LoadPrimitives(cursor, stored))
        cursor.Fail();
}

/// False when a primitive names something that isn't there.
bool MeshPc_K::LoadPrimitives(ReadCursor_K& cursor, const StoredBuffers& stored)
{
    Primitives.LoadCount(cursor, sizeof(StoredPrimitive));
    if (PrimitiveMaterials.GetCount() < Primitives.GetCount())
        return false;

    for (RenderPrimitive& primitive : Primitives) {
        const auto record = cursor.Read<StoredPrimitive>();
        const auto type   = static_cast<PrimitiveType>(record.Type);
        if (record.VertexBuffer >= stored.VertexBuffers.size() || record.IndexBuffer >= stored.IndexBuffers.size() || record.Kind >= NoKind
            || (type != PrimitiveType::LineList && type != PrimitiveType::TriangleList && type != PrimitiveType::TriangleStrip))
            return false;
        const StoredBuffers::Vertices& vertices = stored.VertexBuffers[record.VertexBuffer];
        const std::vector<uint16_t>&   indices  = stored.IndexBuffers[record.IndexBuffer];
        const size_t used = record.PrimitiveCount == 0 ? 0 : static_cast<size_t>(CountIndices(type, record.PrimitiveCount));
        if (record.Stride != vertices.Stride || record.Stride < ShaderTable_K::GetVertexSize(record.Kind)
            || record.StartIndex + used > indices.size()
            || std::ranges::any_of(std::span(indices).subspan(record.StartIndex, used),
                                   [&](uint16_t index) { return index >= vertices.Count; }))
            return false;

        primitive.Vertices       = VertexBuffers[record.VertexBuffer];
        primitive.Indices        = IndexBuffers[record.IndexBuffer];
        primitive.Type           = type;
        primitive.Kind           = static_cast<ShaderKind>(record.Kind);
        primitive.MinIndex       = record.MinIndex;
        primitive.VertexCount    = record.VertexCount;
        primitive.StartIndex     = record.StartIndex;
        primitive.PrimitiveCount = record.PrimitiveCount;
        primitive.Stride         = record.Stride;
    }
    return true;
}

void MeshPc_K::ReleaseData()
{
    Mesh_K::ReleaseData();
    ReleaseBuffers();
}

void MeshPc_K::ReleaseBuffers()
{
    if (gData.MainRdr) {  // else they went with it
        for (VertexBuffer_K* const buffer : VertexBuffers)
            gData.MainRdr->DeleteVertexBuffer(buffer);
        for (IndexBuffer_K* const buffer : IndexBuffers)
            gData.MainRdr->DeleteIndexBuffer(buffer);
    }
    VertexBuffers.Clear();
    IndexBuffers.Clear();
    Primitives.Clear();
    PrimitiveMaterials.Clear();
}

VertexBuffer_K* MeshPc_K::GetVertexBuffer(uint32_t index) const
{
    return index < static_cast<uint32_t>(VertexBuffers.GetCount()) ? VertexBuffers[index] : nullptr;
}

// ---- Drawing -----------------------------------------------------------------------------------------

float K_GetPacketDepth(const DrawContext_K& context, bool isTranslucent)
{
    constexpr float larger = 0.05f;

    if (!isTranslucent)
        return context.ViewSphere.z + context.ViewSphere.w;
    Node_K&     node = *context.Node;
    const Vec3f eye  = node.GetInvWorldMatrix().TransformPoint(context.CameraPosition.ToVec3());
    const Vec3f gap  = node.GetWorldMatrix().TransformVector(node.Object->Box.GetOutsideOffset(eye));
    return gap.GetNorm() + larger * context.ViewSphere.w;
}

void MeshPc_K::Prepare(DrawContext_K& context, ObjectDatas_K* datas)
{
    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    if (!renderer || !gData.ClassMgr->GetLoadedObject(GetHandle(), K_GetPacketDepth(context, false)))
        return;
    Node_K& node = *context.Node;
    if (node.Object == this)
        Mesh_K::Prepare(context, datas);
    if (context.Alpha < DrawContext_K::LeastAlpha)
        return;

    const bool isTranslucent = renderer->SetObjectLighting(context, datas ? datas->Color : Vec4f{ 1, 1, 1, 1 });
    K_GatherObjectLights(Box, context, false, LightMask::Objects);
    renderer->SetOmniLights(context);
    renderer->SetNodeWorld(context, context.Pass.Has(DrawPass::Mirror) ? dynamic_cast<const MirrorPair*>(datas) : nullptr);
    renderer->SetPacketDepth(K_GetPacketDepth(context, isTranslucent));

    Material_K* const highlight = renderer->GetHighlight(node);
    Material_K*       material  = nullptr;
    uint32_t          current   = 0;
    for (int i = 0; i < Primitives.GetCount(); ++i) {
        if (i == 0 || PrimitiveMaterials[i] != current) {
            current           = PrimitiveMaterials[i];
            const bool hasOwn = current < static_cast<uint32_t>(Materials.GetCount());
            material          = highlight ? highlight : hasOwn ? Materials[current].Get() : nullptr;
            if (!material || !material->Flags.Has(MaterialFlag::NotDrawn))
                renderer->BindMaterial(material);
        }
        if (!material || !material->Flags.Has(MaterialFlag::NotDrawn))
            K_QueueMeshPrimitive(*renderer, context, renderer->GetCurrentMaterial(), Primitives[i], isTranslucent);
    }
    renderer->ClearCurrentConstant(WaterCst);
}

void K_QueueMeshPrimitive(D3D_Renderer_K& renderer, const DrawContext_K& context, const Material_K* material, RenderPrimitive& primitive,
                          bool isTranslucent)
{
    const uint16_t culled = material->Flags.Has(MaterialFlag::TwoSided) ? 0 : CullCounterClockwise;
    const int      type   = material->GetType();
    if (type == MaterialType::Water)
        renderer.Acquire<WaterHeightMapConstant_K>(WaterCst).Waves = nullptr;  // waves are made for the grid of a patch: it lies still
    if (type == MaterialType::AlphaShine && !isTranslucent) {
        renderer.SetPacketLayer(OpaqueLayer);
        renderer.SetRenderFlags(culled | DepthTest | DepthWrite | ColorWrite | AlphaWrite | NoAlphaTest);
        renderer.AddPacket(primitive, ShaderTable_K::NormalPass);
    } else if (type == MaterialType::Distorting) {
        // The far side first, so that the near one distorts it as well
        constexpr uint16_t state = DepthTest | ColorWrite | AlphaWrite | AlphaBlend;
        renderer.SetPacketLayer(DistortionLayer1);
        renderer.SetRenderFlags(state | CullClockwise);
        renderer.AddPacket(primitive, ShaderTable_K::DistortPass);
        renderer.SetPacketLayer(DistortionLayer2);
        renderer.SetRenderFlags(state | CullCounterClockwise);
        renderer.AddPacket(primitive, ShaderTable_K::DistortPass);
    } else if (material->Flags.Has(MaterialFlag::Blended) || isTranslucent) {
        renderer.SetPacketLayer(material->Flags.Has(MaterialFlag::FirstBlendLayer) ? BlendedLayer1 : BlendedLayer2);
        const bool isGlass = material->Flags.Has({ MaterialFlag::Blended, MaterialFlag::Additive, MaterialFlag::Subtractive });
        if (isTranslucent && !isGlass)
            renderer.AddDepthPacket(primitive, culled);
        // An eye inside of what fades sees nothing of it.
        renderer.SetRenderFlags((material->Flags.Has(MaterialFlag::Blended) ? 0 : culled) | DepthTest | ColorWrite | AlphaWrite
                                | AlphaBlend);
        renderer.AddPacket(primitive, ShaderTable_K::NormalPass);
    } else if (context.Pass.Has({ DrawPass::Opaque, DrawPass::OwnColour })) {
        renderer.DrawRenderPrimitive(primitive, ShaderTable_K::NormalPass);
    } else {
        renderer.SetPacketLayer(OpaqueLayer);
        renderer.SetRenderFlags(culled | DepthTest | DepthWrite | ColorWrite | AlphaWrite | HighAlphaReference);
        renderer.AddPacket(primitive, ShaderTable_K::NormalPass);
    }
}

// ---- Shadows -----------------------------------------------------------------------------------------

namespace {

/// A little below the ground that a thing stands on, or lies above: farther down its shadow would come out of a cliff.
float FindEndOfShadow(const Node_K& node, const ColBox_K& box)
{
    constexpr float below = 0.05f, onSlope = 0.25f;  // the second of its height

    float lowest = HUGE_VALF, highest = -HUGE_VALF;
    for (const Vec3f& corner : box.TransformScaled(node.GetWorldMatrix()).GetCorners()) {
        lowest  = std::min(lowest, corner.y);
        highest = std::max(highest, corner.y);
    }
    const float       height = highest - lowest;
    const auto* const datas  = dynamic_cast<const LodData_K*>(node.ObjectDatas);
    if (datas && datas->Ground && node.Flags.Has(NodeFlag::LitByGround))
        lowest = std::min(lowest, datas->Ground->WorldPoint.y);
    return lowest - below - onSlope * height;
}

}  // namespace

void K_BeginShadowVolume(D3D_Renderer_K& renderer, DrawContext_K& context, const ColBox_K& box, float end)
{
    constexpr float behindAll = 200000;
    renderer.BindMaterial(nullptr);
    renderer.SetPacketLayer(ShadowLayer);
    renderer.SetRenderFlags(DepthTest | NoAlphaTest | ShadowVolume | StencilTest);
    renderer.SetPacketDepth(behindAll);
    renderer.ClaimRegisters(VolumeCst);
    K_GatherObjectLights(box, context, false, LightMask::Shadows);

    const Vec4f light  = K_SumLightDirections(context);
    auto&       volume = renderer.Acquire<VolumeConstant_K>(VolumeCst);
    volume.Up          = { 0, 1, 0, 0 };
    volume.Light       = { light.x, light.y, light.z, 0 };
    volume.Plane       = { 0, 1, 0, end };
}

void MeshPc_K::Hook12(DrawContext_K& context, ObjectDatas_K*)
{
    D3D_Renderer_K* const renderer = D3D_Renderer_K::Get();
    if (!renderer)
        return;
    renderer->SetWorld(context.Node->GetWorldMatrix(), &context.Node->GetInvWorldMatrix());
    K_BeginShadowVolume(*renderer, context, Box, FindEndOfShadow(*context.Node, Box));
    int previous = -1;
    for (RenderPrimitive& primitive : Primitives)
        previous = renderer->AddChainedPacket(previous, primitive, ShaderTable_K::NormalPass);
}
