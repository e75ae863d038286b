#pragma once

#include "LIBPC_Common/Renderer/BlockObjectCache.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"

#include <array>

class SurfacePc_K;

/// How finely patches are drawn: quads along each side.
enum class PatchDetail { Plain, Water, Count };
constexpr int K_PatchQuads(PatchDetail detail)
{
    return detail == PatchDetail::Water ? 8 : 3;
}

/// What is drawn of one patch. The vertex buffers go on to the next patch.
class SurfacePatchCacheItem {
public:
    SurfacePatchCacheItem()                                        = default;
    SurfacePatchCacheItem(const SurfacePatchCacheItem&)            = delete;
    SurfacePatchCacheItem& operator=(const SurfacePatchCacheItem&) = delete;
    ~SurfacePatchCacheItem();

    std::array<RenderPrimitive, static_cast<size_t>(PatchDetail::Count)> Primitives;
    PatchDetail                                                          Filled = PatchDetail::Count;  ///< the one that shows the patch
};

/// The patches that are being drawn, cut into triangles, and the indices that all of them share.
class SurfaceCache_K : public EngineAllocated, public BlockObjectCache<SurfacePc_K, SurfacePatchCacheItem> {
public:
    SurfaceCache_K();

    /// Without vertices yet.
    RenderPrimitive MakePrimitive(PatchDetail detail) const;

private:
    std::array<RenderPrimitive, static_cast<size_t>(PatchDetail::Count)> Strips;
};
