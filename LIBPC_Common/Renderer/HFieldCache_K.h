#pragma once

#include "LIBPC_Common/Renderer/BlockObjectCache.h"
#include "LIBPC_Common/Renderer/ObjConstant_K.h"
#include "LIBPC_Common/Renderer/RenderPrimitive.h"

#include <array>

struct FieldRegisters {
    Vec4f Values[2];
};
/// Of one cell. No shader reads it.
using HFieldConstant_K = ConstantBlock<FieldRegisters>;

/// An owner's entries in one of the caches, one for each of its cells.
struct HFieldEntries {
    std::vector<uint32_t> Entries;

    void ForgetRenderEntry(uint16_t cell) { Entries[cell] = ~0u; }
};

/// A cell's grid, coarse to fine: 1, 2, 4 and 8 quads along each side.
struct HFieldCacheItem {
    static constexpr int Levels = 4;

    HFieldCacheItem();
    HFieldCacheItem(const HFieldCacheItem&)            = delete;
    HFieldCacheItem& operator=(const HFieldCacheItem&) = delete;

    std::array<RenderPrimitive, Levels> Primitives;  ///< ready to draw once the constants are filled
    HFieldConstant_K                    Constants;
};

/// Four bytes for each point of a cell.
struct HFieldCachePoints {
    HFieldCachePoints();
    ~HFieldCachePoints();
    HFieldCachePoints(const HFieldCachePoints&)            = delete;
    HFieldCachePoints& operator=(const HFieldCachePoints&) = delete;

    VertexBuffer_K* Vertices;
};

/// Cells of height fields as the renderer would draw them, over one flat grid that all share. Height fields aren't drawn,
/// so that nobody asks for cells yet. Lookups need the cache in its place in gWin.
class HFieldCache_K : public EngineAllocated {
public:
    HFieldCache_K();

    void Update()
    {
        Cells.Update();
        Points.Update();
    }

    static constexpr int                                 CellsPerBlock = 32;
    BlockObjectCache<HFieldEntries, HFieldCacheItem>     Cells{ CellsPerBlock };
    BlockObjectCache<HFieldEntries, HFieldCachePoints>   Points{ CellsPerBlock };
    std::array<RenderPrimitive, HFieldCacheItem::Levels> Grid;  ///< without constants
};
