/*
 * Lends blocks from a table under an index and a check number, and frees those left unused too
 * long. An index is either in FreeBlocks, taken from its end, or in UsedBlocks, which the ageing
 * walks. Get, Resize and FreeById go through Find, which rejects outdated ids and sets the age
 * back to 0. Free changes the check number, so old ids stop matching before the index is lent
 * again.
 */
#include "Kernel/VolatileMgr_K.h"

#include "Kernel/Console_K.h"

#include <algorithm>

namespace {

constexpr int   InitialBlocks = 1280;
constexpr int   MostBlocks    = 0x10000;  // the index has 16 bits
constexpr float LongestStep   = 0.05f;    // seconds

}  // namespace

VolatileMgr_K::VolatileMgr_K()
{
    Blocks.SetSize(InitialBlocks);
    FreeBlocks.SetSize(InitialBlocks);
    // Filled backwards, so index 0 lies last and is lent first.
    for (int i = 0; i < InitialBlocks; ++i)
        FreeBlocks[i] = static_cast<uint16_t>(InitialBlocks - 1 - i);
}

VolatileMgr_K::~VolatileMgr_K()
{
    for (const uint16_t index : UsedBlocks)
        K_Free(Blocks[index].Memory);
}

VolatileId VolatileMgr_K::Alloc(uint32_t size, float lifetime)
{
    if (FreeBlocks.IsEmpty()) {
        if (Blocks.GetCount() == MostBlocks)
            return {};
        const int added = Blocks.Add({});
        FreeBlocks.Add(static_cast<uint16_t>(added));
        Console_K::Print("VOLATILEMEM Increase initial reserve to: %d", added);
    }

    const uint16_t index = FreeBlocks[FreeBlocks.GetCount() - 1];
    FreeBlocks.Remove(FreeBlocks.GetCount() - 1);
    UsedBlocks.Add(index);

    Block& block   = Blocks[index];
    block.Memory   = K_Alloc(size);
    block.Size     = size;
    block.Lifetime = lifetime;
    block.Age      = 0;
    return { index, block.Check };
}

VolatileMgr_K::Block* VolatileMgr_K::Find(VolatileId id)
{
    // The null id fails on its check of 0; the memory test stops an index that was never lent,
    // whose check is still 1.
    if (id.Index >= Blocks.GetCount() || Blocks[id.Index].Check != id.Check || !Blocks[id.Index].Memory)
        return nullptr;
    Blocks[id.Index].Age = 0;
    return &Blocks[id.Index];
}

void* VolatileMgr_K::Get(VolatileId id)
{
    const Block* block = Find(id);
    return block ? block->Memory : nullptr;
}

void VolatileMgr_K::Resize(VolatileId id, uint32_t size)
{
    if (Block* block = Find(id)) {
        block->Memory = K_Realloc(block->Memory, size);
        block->Size   = size;
    }
}

void VolatileMgr_K::FreeById(VolatileId id)
{
    if (Find(id))
        Free(static_cast<int>(std::find(UsedBlocks.begin(), UsedBlocks.end(), id.Index) - UsedBlocks.begin()));
}

void VolatileMgr_K::Free(int used)
{
    const uint16_t index = UsedBlocks[used];
    Block&         block = Blocks[index];
    K_Free(block.Memory);
    block.Memory = nullptr;
    if (++block.Check == 0) {
        block.Check = 1;
        Console_K::Print("A volatileblock checkid just looped");
    }
    UsedBlocks.Remove(used);
    FreeBlocks.Add(index);
}

void* VolatileMgr_K::GetOrAlloc(VolatileId& id, uint32_t size, float lifetime, bool& fresh)
{
    // 100 becomes 150. The product needs 64 bits: 3,000,000,000 would give 4,500,000,000 and is
    // held at UINT32_MAX.
    const uint32_t roomy = static_cast<uint32_t>(std::min<uint64_t>(uint64_t{ size } * 3 / 2, UINT32_MAX));

    const Block* block = Find(id);
    // A block of 150 serves a request for 120 as it is; a request for 151 makes it grow to 226.
    fresh              = !block || block->Size < size;
    if (!block)
        id = Alloc(roomy, lifetime);
    else if (fresh)
        Resize(id, roomy);
    return Get(id);
}

void VolatileMgr_K::UpdateVolatileBlocks(float dt)
{
    const float step = std::min(dt, LongestStep);
    // Backwards, because Free(i) takes entry i out: what closes the gap has been aged already.
    for (int i = UsedBlocks.GetCount() - 1; i >= 0; --i) {
        Block& block = Blocks[UsedBlocks[i]];
        block.Age += step;
        if (block.Age > block.Lifetime)
            Free(i);
    }
}
