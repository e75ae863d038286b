/*
 * Builds one index strip for each level of detail when the cache is constructed, and hands out
 * copies of the matching primitive, to which the user adds vertices. Patches share these indices,
 * while each cached item releases its own vertex buffers.
 */
#include "LIBPC_Common/Renderer/SurfaceCache_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/SurfacePc_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/VertexBuffer_K.h"

#include <cstring>
#include <vector>

namespace {

constexpr int PatchesPerBlock = 1000;

/// Rows of quads as one strip, joined by triangles without area.
std::vector<uint16_t> MakeStrip(int quads)
{
    std::vector<uint16_t> strip;
    const int             stride = quads + 1;
    for (int row = 0; row < quads; ++row) {
        // Repeating the last index and the first of the next row makes the join. With 3 quads, row
        // 0 is 4 0 5 1 6 2 7 3, the join 3 8, and row 1 starts 8 4. Each row and join has an even
        // length, so the winding stays the same.
        if (row != 0) {
            strip.push_back(strip.back());
            strip.push_back(static_cast<uint16_t>((row + 1) * stride));
        }
        for (int column = 0; column < stride; ++column) {
            strip.push_back(static_cast<uint16_t>((row + 1) * stride + column));
            strip.push_back(static_cast<uint16_t>(row * stride + column));
        }
    }
    return strip;
}

}  // namespace

SurfacePatchCacheItem::~SurfacePatchCacheItem()
{
    if (gData.MainRdr)
        for (const RenderPrimitive& primitive : Primitives)
            gData.MainRdr->DeleteVertexBuffer(primitive.Vertices);
}

SurfaceCache_K::SurfaceCache_K() : BlockObjectCache(PatchesPerBlock)
{
    for (int i = 0; i < static_cast<int>(PatchDetail::Count); ++i) {
        const int                   quads   = K_PatchQuads(static_cast<PatchDetail>(i));
        const std::vector<uint16_t> strip   = MakeStrip(quads);
        IndexBuffer_K* const        indices = gData.MainRdr->CreateIndexBuffer(strip.size());
        if (std::byte* const target = indices ? indices->Lock() : nullptr) {
            std::memcpy(target, strip.data(), strip.size() * sizeof(uint16_t));
            indices->Unlock();
        }
        RenderPrimitive& primitive = Strips[i];
        primitive.Indices          = indices;
        primitive.Type             = PrimitiveType::TriangleStrip;
        primitive.Kind             = MeshKind;
        primitive.VertexCount      = static_cast<uint16_t>((quads + 1) * (quads + 1));
        // A strip of n indices has n - 2 triangles: 28 give 26 for 3 quads. Without an index
        // buffer the count is 0.
        primitive.PrimitiveCount   = static_cast<uint16_t>(indices ? strip.size() - 2 : 0);
    }
}

RenderPrimitive SurfaceCache_K::MakePrimitive(PatchDetail detail) const
{
    return Strips[static_cast<size_t>(detail)];
}
