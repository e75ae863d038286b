#pragma once

#include "Base/Memory_K.h"
#include "Kernel/Handle_K.h"

#include <cstddef>
#include <cstdint>
#include <span>

/// Memory beside the engine heap, for copies of data that objects can drop and fetch again.
/// This one has no room: nothing is ever stored, and objects keep their data.
class XRamManager_K : public EngineAllocated {
public:
    using Block                    = int16_t;
    static constexpr Block NoBlock = -1;

    virtual ~XRamManager_K() = default;

    virtual bool Init() { return true; }
    virtual void Shutdown() {}
    virtual void Update(float dt) {}

    virtual size_t GetUsedSize() const { return 0; }
    virtual Block  StoreBlock(size_t size, Handle_K owner) { return NoBlock; }
    virtual void   FreeBlock(Block block) {}
    // Into a block and out of it, from its beginning and no more than it holds.
    virtual void Write(Block block, std::span<const std::byte> data) {}
    virtual void Read(Block block, std::span<std::byte> data) const {}
    /// The block was used in that frame.
    virtual void TouchBlock(Block block, uint32_t frame) {}
    /// A copy of the block, to be given back with ReleaseBuffer; empty when there is none.
    virtual std::span<std::byte> FetchBlock(Block block, uint32_t frame) { return {}; }
    virtual void                 ReleaseBuffer(std::span<std::byte> buffer) { K_Free(buffer.data()); }
};
