#include "LIBPC_Common/Renderer/HFieldCache_K.h"

#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/VertexBuffer_K.h"

#include <cstring>
#include <vector>

namespace {

constexpr int Quads = 8, Side = Quads + 1, PointCount = Side * Side;

/// Adds the whole grid as one strip, with quads of `step` points. Its rows are joined by triangles without area.
void AddStrip(std::vector<uint16_t>& strip, int step)
{
    for (int row = 0; row < Quads; row += step) {
        const int first = row * Side, below = step * Side;
        if (row != 0) {
            strip.push_back(strip.back());
            strip.push_back(static_cast<uint16_t>(first));
        }
        for (int point = first; point < first + Side; point += step) {
            strip.push_back(static_cast<uint16_t>(point));
            strip.push_back(static_cast<uint16_t>(point + below));
        }
    }
}

}  // namespace

HFieldCacheItem::HFieldCacheItem() : Primitives(gWin.HFieldCache->Grid)
{
    for (RenderPrimitive& primitive : Primitives)
        primitive.Constants = &Constants;
}

HFieldCachePoints::HFieldCachePoints() : Vertices(gData.MainRdr->CreateVertexBuffer(PointCount * sizeof(uint32_t))) {}

HFieldCachePoints::~HFieldCachePoints()
{
    if (gData.MainRdr)
        gData.MainRdr->DeleteVertexBuffer(Vertices);
}

HFieldCache_K::HFieldCache_K()
{
    std::vector<uint16_t> strips;
    for (int level = 0; level < HFieldCacheItem::Levels; ++level) {
        RenderPrimitive& primitive = Grid[level];
        primitive.StartIndex       = static_cast<uint16_t>(strips.size());
        AddStrip(strips, Quads >> level);
        primitive.PrimitiveCount = static_cast<uint16_t>(strips.size() - primitive.StartIndex - 2);
    }
    std::array<Vec2f, PointCount> points;
    for (int i = 0; i < PointCount; ++i)
        points[i] = { static_cast<float>(i % Side) / Quads - 0.5f, static_cast<float>(i / Side) / Quads - 0.5f };

    VertexBuffer_K* const vertices = gData.MainRdr->CreateVertexBuffer(sizeof points);
    IndexBuffer_K* const  indices  = gData.MainRdr->CreateIndexBuffer(strips.size());
    if (std::byte* const target = vertices ? vertices->Lock() : nullptr) {
        std::memcpy(target, points.data(), sizeof points);
        vertices->Unlock();
    }
    if (std::byte* const target = indices ? indices->Lock() : nullptr) {
        std::memcpy(target, strips.data(), strips.size() * sizeof(uint16_t));
        indices->Unlock();
    }
    for (RenderPrimitive& primitive : Grid) {
        primitive.Vertices    = vertices;
        primitive.Indices     = indices;
        primitive.Type        = PrimitiveType::TriangleStrip;
        primitive.Kind        = NoKind;
        primitive.VertexCount = PointCount;
        primitive.Stride      = sizeof(Vec2f);
    }
}
