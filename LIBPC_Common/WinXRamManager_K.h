#pragma once

#include "LIBPC_Common/ARamXAllocator_K.h"
#include "Services/XRamManager_K.h"

#include <memory>
#include <optional>

/// Extra memory on the PC: a pool of ordinary memory. An object that fetched its data from here drops them again when
/// it hasn't touched its block for some frames.
class WinXRamManager_K final : public XRamManager_K {
public:
    static constexpr size_t   PoolSize   = 8 << 20;
    static constexpr uint32_t KeptFrames = 10;

    void   Update(float dt) override;
    size_t GetUsedSize() const override { return Allocator.GetUsedSize(); }

    Block StoreBlock(size_t size, Handle_K owner) override;
    void  FreeBlock(Block block) override { Allocator.Free(block); }
    void  Write(Block block, std::span<const std::byte> data) override;
    void  Read(Block block, std::span<std::byte> data) const override;

    void                 TouchBlock(Block block, uint32_t frame) override;
    std::span<std::byte> FetchBlock(Block block, uint32_t frame) override;

private:
    struct Use {
        Handle_K                Owner;
        std::optional<uint32_t> Frame;  ///< none: the owner has no copy
    };

    std::span<std::byte> GetBytes(Block block) const;

    std::unique_ptr<std::byte[]>                 Pool = std::make_unique_for_overwrite<std::byte[]>(PoolSize);
    ARamXAllocator_K                             Allocator{ PoolSize };
    std::array<Use, ARamXAllocator_K::MaxBlocks> Uses;
};
