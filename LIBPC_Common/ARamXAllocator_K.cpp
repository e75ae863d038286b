/*
 * Hands out numbered places in a fixed range of bytes, first fit. A number is an index into
 * Ranges, and Used lists the numbers in use by rising offset, so one walk over it meets every gap.
 * Allocate and Free keep both in step with UsedSize.
 */
#include "LIBPC_Common/ARamXAllocator_K.h"
#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"

#include <algorithm>

int ARamXAllocator_K::Allocate(size_t size)
{
    if (size == 0)
        return NoBlock;
    const auto free = std::ranges::find(Ranges, size_t{ 0 }, &Range::Size);
    if (free == Ranges.end())
        return Refuse("Too many allocations Increase NbAllocMax");

    // The capacity is a multiple of the alignment, and so is every gap.
    size_t offset = 0;
    auto   next   = Used.begin();
    // With blocks at 0 to 64 and 128 to 160, a request for 64 stops at the second one with offset
    // 64, as 128 - 64 is enough.
    for (; next != Used.end() && GetRange(*next).Offset - offset < size; ++next)
        offset = GetRange(*next).Offset + GetRange(*next).Size;
    if (Capacity - offset < size)
        return Used.empty() ? NoBlock : Refuse("Increase AllocSize");

    *free = { offset, (size + Alignment - 1) / Alignment * Alignment };
    UsedSize += free->Size;
    // Inserting before the block that ends the gap keeps Used sorted, which the walk above relies
    // on.
    return *Used.insert(next, static_cast<int>(free - Ranges.begin()));
}

void ARamXAllocator_K::Free(int block)
{
    if (block == NoBlock || Used.empty())
        return;
    UsedSize -= GetRange(block).Size;
    Ranges[static_cast<size_t>(block)] = {};
    std::erase(Used, block);
}

const ARamXAllocator_K::Range& ARamXAllocator_K::GetRange(int block) const
{
    const auto index = static_cast<size_t>(block);
    K_Assert(index < Ranges.size() && Ranges[index].Size != 0, "BlockHdl<NbAllocMax && _block[BlockHdl].flags&Block::BLOCK_USED");
    return Ranges[index];
}

int ARamXAllocator_K::Refuse(const char* advice) const
{
    Console_K::PrintError("ARamXAllocator_K [MaxAlloc%d Align%d Size%d] %s", MaxBlocks, static_cast<int>(Alignment),
                          static_cast<int>(Capacity), advice);
    return NoBlock;
}
