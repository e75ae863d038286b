#pragma once

#include "Base/DynArray_K.h"

#include <cstdint>

/// Names a lent block. Outlives it: the memory is asked for each time it is needed.
class VolatileId {
public:
    constexpr VolatileId() = default;
    constexpr VolatileId(uint16_t index, uint16_t check) : Index(index), Check(check) {}

private:
    friend class VolatileMgr_K;

    uint16_t Index = 0;
    uint16_t Check = 0;  ///< 0 names nothing
};

/// Lends memory that goes by itself when nobody has used it for a while. For what can be made again.
class VolatileMgr_K : public EngineAllocated {
public:
    VolatileMgr_K();
    ~VolatileMgr_K();
    VolatileMgr_K(const VolatileMgr_K&)            = delete;
    VolatileMgr_K& operator=(const VolatileMgr_K&) = delete;

    /// Lifetime: seconds without a use. The null id when the last index is taken.
    VolatileId Alloc(uint32_t size, float lifetime);
    /// Null when the block has gone. Counts as a use.
    void* Get(VolatileId id);
    void  Resize(VolatileId id, uint32_t size);
    void  FreeById(VolatileId id);
    /// A block of at least that size, under the same id when it is still there.
    /// `fresh`: its contents must be made again.
    void* GetOrAlloc(VolatileId& id, uint32_t size, float lifetime, bool& fresh);

    /// Once a frame. A long frame ages the blocks by 1/20 s only: a load doesn't empty everything.
    void UpdateVolatileBlocks(float dt);
    void Minimize() {}

private:
    struct Block {
        void*    Memory   = nullptr;  ///< null: free
        uint32_t Size     = 0;
        uint16_t Check    = 1;  ///< another after each release, never 0
        float    Lifetime = 0;
        float    Age      = 0;
    };

    Block* Find(VolatileId id);
    void   Free(int index);

    DynArray_K<Block, 8>     Blocks;
    DynArray_K<uint16_t, 64> FreeBlocks;  ///< the last one is taken next
    DynArray_K<uint16_t, 64> UsedBlocks;
};
