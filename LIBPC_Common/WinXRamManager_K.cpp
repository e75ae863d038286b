/*
 * Hands out blocks of one fixed pool and remembers for each its owner and the frame it was last
 * touched. Data goes in by StoreBlock, then Write. FetchBlock copies it to fresh memory and starts
 * the frame count, TouchBlock renews that, and Update tells the owner to release its data once the
 * count has run out.
 */
#include "LIBPC_Common/WinXRamManager_K.h"
#include "Kernel/BaseObject_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>

void WinXRamManager_K::Update(float dt)
{
    // A copy: who drops its data may free its block.
    for (const int block : std::vector(Allocator.GetUsedBlocks())) {
        Use&                use   = Uses[static_cast<size_t>(block)];
        BaseObject_K* const owner = use.Owner.GetObject();
        // Touched in frame 100, the data stays through frame 110 and goes in 111.
        if (owner && use.Frame && gData.FrameCounter - *use.Frame > KeptFrames) {
            // Cleared first, so that one fetch leads to one release.
            use.Frame.reset();
            owner->ReleaseData();
        }
    }
}

XRamManager_K::Block WinXRamManager_K::StoreBlock(size_t size, Handle_K owner)
{
    const int block = Allocator.Allocate(size);
    if (block == ARamXAllocator_K::NoBlock)
        return NoBlock;
    // FreeBlock leaves the old entry standing; without this a reused block would inherit its
    // frame.
    Uses[static_cast<size_t>(block)] = { owner, std::nullopt };
    return static_cast<Block>(block);
}

std::span<std::byte> WinXRamManager_K::GetBytes(Block block) const
{
    // The empty span makes Write, Read and TouchBlock do nothing and FetchBlock fail.
    if (block < 0)
        return {};
    const ARamXAllocator_K::Range& range = Allocator.GetRange(block);
    return { Pool.get() + range.Offset, range.Size };
}

void WinXRamManager_K::Write(Block block, std::span<const std::byte> data)
{
    const std::span<std::byte> bytes = GetBytes(block);
    std::copy_n(data.begin(), std::min(data.size(), bytes.size()), bytes.begin());
}

void WinXRamManager_K::Read(Block block, std::span<std::byte> data) const
{
    const std::span<const std::byte> bytes = GetBytes(block);
    std::copy_n(bytes.begin(), std::min(data.size(), bytes.size()), data.begin());
}

void WinXRamManager_K::TouchBlock(Block block, uint32_t frame)
{
    if (!GetBytes(block).empty())
        Uses[static_cast<size_t>(block)].Frame = frame;
}

std::span<std::byte> WinXRamManager_K::FetchBlock(Block block, uint32_t frame)
{
    const size_t size = GetBytes(block).size();
    if (size == 0 || !K_HasRoomFor(size)) {
        Console_K::PrintError("** Failed WinXRamManager_K::Get(S16 BlockId), Object not transfered **");
        return {};
    }
    const std::span<std::byte> copy(static_cast<std::byte*>(K_Alloc(size, ARamXAllocator_K::Alignment)), size);
    Read(block, copy);
    TouchBlock(block, frame);
    return copy;
}
