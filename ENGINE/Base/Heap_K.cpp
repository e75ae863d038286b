#include "Base/Heap_K.h"

#include "Base/Assert_K.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>
#include <cstring>
#include <vector>

namespace {

// Blocks are counted in units of 16 bytes from the region's start: block 1 is the first, 0 stands for none.
constexpr size_t Unit         = 16;
constexpr size_t MaxAlignment = 512;  // a header has three bits for it

// The user's bytes begin after the header, or, for an alignment above 16, after a pad whose last word holds its
// length. A header's last word is never below 1,024, which is more than any pad: one word before the user's bytes
// tells which of the two it is.
constexpr uint32_t LinkBias = 128;

struct HeapBlock_K {
    uint32_t PreviousWord;  ///< bit 0: free; bit 1: mark; above: link to the block before
    uint32_t NextWord;      ///< bits 0 to 2: alignment is 4 << code; above: link to the block after

    static constexpr uint32_t Free = 1;
    static constexpr uint32_t Mark = 2;

    uint32_t Previous() const { return (PreviousWord >> 2) - LinkBias; }
    uint32_t Next() const { return (NextWord >> 3) - LinkBias; }
    void     SetPrevious(uint32_t block) { PreviousWord = (PreviousWord & 3) | (block + LinkBias) << 2; }
    void     SetNext(uint32_t block) { NextWord = (NextWord & 7) | (block + LinkBias) << 3; }

    bool Has(uint32_t flag) const { return (PreviousWord & flag) != 0; }
    void Set(uint32_t flag, bool on) { PreviousWord = on ? PreviousWord | flag : PreviousWord & ~flag; }

    size_t Alignment() const { return size_t{ 4 } << (NextWord & 7); }
    void   SetAlignment(size_t alignment) { NextWord = (NextWord & ~7u) | static_cast<uint32_t>(std::countr_zero(alignment) - 2); }
};
static_assert(sizeof(HeapBlock_K) == 8);

/// A free block as its row lists it: size above, block below, so that rows sort by size, then by address.
using FreeEntry = uint64_t;
constexpr FreeEntry MakeEntry(uint32_t size, uint32_t block)
{
    return FreeEntry{ size } << 32 | block;
}
constexpr uint32_t SizeOf(FreeEntry entry)
{
    return static_cast<uint32_t>(entry >> 32);
}
constexpr uint32_t BlockOf(FreeEntry entry)
{
    return static_cast<uint32_t>(entry);
}

constexpr int ClassCount = 10;

struct Heap {
    std::byte*                                     Origin     = nullptr;  ///< where block 0 would be
    uint32_t                                       End        = 0;        ///< first block number past the region; 0: no heap
    uint32_t                                       UpperFifth = 0;
    uint32_t                                       FreeUnits  = 0;
    std::array<std::vector<FreeEntry>, ClassCount> Rows;  ///< not in the region: a full heap must still take blocks back
};

Heap TheHeap;

HeapBlock_K& At(uint32_t block)
{
    return *reinterpret_cast<HeapBlock_K*>(TheHeap.Origin + block * Unit);
}

uint32_t EndOf(uint32_t block)
{
    const uint32_t next = At(block).Next();
    return next ? next : TheHeap.End;
}

uint32_t SizeOfBlock(uint32_t block)
{
    return EndOf(block) - block;
}

std::byte* AddressOf(uint32_t block)
{
    return TheHeap.Origin + block * Unit;
}

/// First address for the user in a block, at the block's alignment.
std::byte* UserOf(uint32_t block)
{
    const auto   first     = reinterpret_cast<uintptr_t>(AddressOf(block) + sizeof(HeapBlock_K));
    const size_t alignment = At(block).Alignment();
    return reinterpret_cast<std::byte*>((first + alignment - 1) & ~(alignment - 1));
}

/// 0 for an address that no block can have.
uint32_t BlockOfUser(const void* user)
{
    const auto*      address = static_cast<const std::byte*>(user);
    const std::byte* first   = TheHeap.Origin + Unit + sizeof(HeapBlock_K);
    if (!TheHeap.End || address < first || address >= AddressOf(TheHeap.End) || (address - first) % Unit != 0)
        return 0;
    uint32_t word;
    std::memcpy(&word, address - sizeof word, sizeof word);
    const uint32_t  pad    = word < LinkBias << 3 ? word : 0;
    const ptrdiff_t offset = address - pad - sizeof(HeapBlock_K) - TheHeap.Origin;
    return offset > 0 ? static_cast<uint32_t>(offset / Unit) : 0;
}

/// Units of a block for so many bytes after the header.
uint32_t UnitsFor(size_t size)
{
    return static_cast<uint32_t>((size + sizeof(HeapBlock_K) + Unit - 1) / Unit);
}

/// Units that hold the bytes wherever the block lies: room for the largest pad is part of them.
uint32_t NeedOf(size_t size, size_t alignment)
{
    K_Assert(std::has_single_bit(alignment) && alignment >= Unit && alignment <= MaxAlignment, "alignment");
    return UnitsFor(size + alignment - Unit);
}

int ClassOf(uint32_t size)
{
    const uint32_t bytes = size * static_cast<uint32_t>(Unit) - sizeof(HeapBlock_K);
    return std::clamp(static_cast<int>(std::bit_width(bytes)) - 5, 0, ClassCount - 1);
}

bool s_QuickTestIntegrity(uint32_t block)
{
    if (block == 0 || block >= TheHeap.End)
        return false;
    const uint32_t previous = At(block).Previous();
    const uint32_t next     = At(block).Next();
    return previous < block && (next == 0 || (next > block && next < TheHeap.End)) && (previous == 0 || At(previous).Next() == block)
        && (next == 0 || At(next).Previous() == block);
}

void CheckBlock(uint32_t block, const char* comment)
{
    K_Assert(s_QuickTestIntegrity(block), "s_QuickTestIntegrity(block)", comment);
}

/// A place in one of the rows.
struct Place {
    int    Row;
    size_t Index;

    std::vector<FreeEntry>& Entries() const { return TheHeap.Rows[Row]; }
    bool                    IsEnd() const { return Index == Entries().size(); }
    FreeEntry               Entry() const { return Entries()[Index]; }
};

/// First entry of a row that isn't below the wanted one. Halves without branches: which way it goes can't be
/// foreseen, and wrong guesses were a fifth of the heap's time.
Place Search(int row, FreeEntry wanted)
{
    const FreeEntry* const entries = TheHeap.Rows[row].data();
    const FreeEntry*       first   = entries;
    size_t                 count   = TheHeap.Rows[row].size();
    while (count > 0) {
        const size_t half = (count + 1) / 2;
        first += half & -size_t{ first[half - 1] < wanted };
        count -= half;
    }
    return { row, static_cast<size_t>(first - entries) };
}

void File(uint32_t block)
{
    const uint32_t  size  = SizeOfBlock(block);
    const FreeEntry entry = MakeEntry(size, block);
    const Place     place = Search(ClassOf(size), entry);
    place.Entries().insert(place.Entries().begin() + place.Index, entry);
    At(block).Set(HeapBlock_K::Free, true);
    TheHeap.FreeUnits += size;
}

void Unfile(Place place)
{
    const FreeEntry entry = place.Entry();
    place.Entries().erase(place.Entries().begin() + place.Index);
    At(BlockOf(entry)).Set(HeapBlock_K::Free, false);
    TheHeap.FreeUnits -= SizeOf(entry);
}

void Unfile(uint32_t block)
{
    const uint32_t  size  = SizeOfBlock(block);
    const FreeEntry entry = MakeEntry(size, block);
    const Place     place = Search(ClassOf(size), entry);
    K_Assert(!place.IsEnd() && place.Entry() == entry, "s_QuickTestIntegrity(block)", "Memory Integrity Error (free block not listed)");
    Unfile(place);
}

/// Puts a new header behind `before`, which ends there from now on.
void Insert(uint32_t block, uint32_t before)
{
    const uint32_t next = At(before).Next();
    At(block)           = {};
    At(block).SetAlignment(Unit);
    At(block).SetPrevious(before);
    At(block).SetNext(next);
    At(before).SetNext(block);
    if (next)
        At(next).SetPrevious(block);
}

/// Joins a block with the one behind it.
void MergeNext(uint32_t block)
{
    const uint32_t next = At(At(block).Next()).Next();
    At(block).SetNext(next);
    if (next)
        At(next).SetPrevious(block);
}

/// Leaves a block so many units and gives the rest back.
void Split(uint32_t block, uint32_t keep)
{
    const uint32_t size = SizeOfBlock(block);
    const uint32_t next = At(block).Next();
    if (next && At(next).Has(HeapBlock_K::Free) && keep < size) {
        Unfile(next);
        MergeNext(block);
        Insert(block + keep, block);
        File(block + keep);
    } else if (size - keep >= 2) {
        Insert(block + keep, block);
        File(block + keep);
    }
}

/// The smallest free block that fits, and the lowest of these, unless it lies in the upper fifth:
/// then the lowest one that fits at all. The end of the last row when there is none.
Place FindFree(uint32_t need)
{
    int   row  = ClassOf(need);
    Place best = Search(row, MakeEntry(need, 0));
    while (best.IsEnd() && ++row < ClassCount)
        best = { row, 0 };
    if (best.IsEnd() || BlockOf(best.Entry()) < TheHeap.UpperFifth)
        return best;

    for (; row < ClassCount; ++row)
        for (size_t index = 0; index < TheHeap.Rows[row].size(); ++index) {
            const Place place{ row, index };
            if (SizeOf(place.Entry()) >= need && BlockOf(place.Entry()) < BlockOf(best.Entry()))
                best = place;
        }
    return best;
}

/// The last entry of the highest row that has any; 0 when the heap is full.
FreeEntry LargestFree()
{
    for (int row = ClassCount - 1; row >= 0; --row)
        if (!TheHeap.Rows[row].empty())
            return TheHeap.Rows[row].back();
    return 0;
}

/// Calls `visit` for each allocated block, lowest first, until it answers false.
template <class Visit>
void ForEachAllocated(Visit&& visit)
{
    for (uint32_t block = TheHeap.End ? 1 : 0; block; block = At(block).Next())
        if (!At(block).Has(HeapBlock_K::Free) && !visit(block))
            return;
}

template <class Visit>
void ForEachInRange(const void* low, const void* high, Visit&& visit)
{
    ForEachAllocated([&](uint32_t block) {
        if (AddressOf(block) > high)
            return false;
        return AddressOf(EndOf(block)) < low || visit(block);
    });
}

void Describe(uint32_t block, std::span<char> text)
{
    const auto size = static_cast<int>(SizeOfBlock(block) * Unit);
    std::snprintf(text.data(), text.size(), "| Size : %d/%d |", static_cast<int>(size - (UserOf(block) - AddressOf(block))), size);
}

void PrintBlock(uint32_t block)
{
    char line[64];
    Describe(block, line);
    K_PrintLine("%s", line);
}

}  // namespace

void s_InitHeap(std::span<std::byte> region)
{
    TheHeap = {};
    // The first header lies 8 bytes before a multiple of 16, and so do all that follow.
    const auto   start = reinterpret_cast<uintptr_t>(region.data());
    const size_t skip  = (Unit - start % Unit) % Unit + Unit - sizeof(HeapBlock_K);
    if (region.size() < skip + 4 * Unit)
        return;
    const auto units   = static_cast<uint32_t>((region.size() - skip) / Unit);
    TheHeap.Origin     = region.data() + skip - Unit;
    TheHeap.End        = units + 1;
    TheHeap.UpperFifth = 1 + static_cast<uint32_t>(region.size() / 10 * 8 / Unit);
    At(1)              = {};
    At(1).SetAlignment(Unit);
    At(1).SetPrevious(0);
    At(1).SetNext(0);
    File(1);
}

void* s_Malloc(size_t size, size_t alignment)
{
    if (size >= TheHeap.End * Unit)
        return nullptr;
    const Place place = FindFree(NeedOf(size, alignment));
    if (place.IsEnd())
        return nullptr;
    const uint32_t block = BlockOf(place.Entry());
    CheckBlock(block, "Memory Integrity Error (Alloc) !");
    Unfile(place);

    At(block).SetAlignment(alignment);
    std::byte* const user = UserOf(block);
    const auto       pad  = static_cast<uint32_t>(user - AddressOf(block) - sizeof(HeapBlock_K));
    if (pad != 0)
        std::memcpy(user - sizeof pad, &pad, sizeof pad);
    Split(block, UnitsFor(pad + size));
    At(block).Set(HeapBlock_K::Mark, false);
    return user;
}

void* s_MallocEnd(size_t size, size_t alignment)
{
    const FreeEntry largest = LargestFree();
    const uint32_t  need    = size < TheHeap.End * Unit ? NeedOf(size, alignment) : TheHeap.End;
    if (SizeOf(largest) < need || !TheHeap.End)
        return nullptr;
    if (SizeOf(largest) - need < 2)
        return s_Malloc(size, alignment);  // nothing would be left below: the whole block it is

    const uint32_t block = BlockOf(largest);
    CheckBlock(block, "Memory Integrity Error (Alloc End)!");
    Unfile(block);
    const auto  end    = reinterpret_cast<uintptr_t>(AddressOf(EndOf(block)));
    auto* const user   = reinterpret_cast<std::byte*>((end - size) & ~(alignment - 1));
    const auto  carved = static_cast<uint32_t>((user - sizeof(HeapBlock_K) - TheHeap.Origin) / Unit);
    Insert(carved, block);
    At(carved).SetAlignment(alignment);
    File(block);
    return user;
}

void s_Free(void* user)
{
    if (!user)
        return;
    uint32_t block = BlockOfUser(user);
    K_Assert(s_QuickTestIntegrity(block) && !At(block).Has(HeapBlock_K::Free), "s_QuickTestIntegrity(block)",
             "Memory error: Free of an invalid block !");
    const uint32_t previous = At(block).Previous();
    if (previous && At(previous).Has(HeapBlock_K::Free)) {
        Unfile(previous);
        MergeNext(previous);
        block = previous;
    }
    const uint32_t next = At(block).Next();
    if (next && At(next).Has(HeapBlock_K::Free)) {
        Unfile(next);
        MergeNext(block);
    }
    File(block);
}

void* s_Realloc(void* user, size_t size)
{
    if (!user)
        return nullptr;
    const uint32_t block = BlockOfUser(user);
    K_Assert(s_QuickTestIntegrity(block) && !At(block).Has(HeapBlock_K::Free), "s_QuickTestIntegrity(block)",
             "Memory Integrity Error (Realloc) !");
    const auto room = static_cast<size_t>(AddressOf(EndOf(block)) - static_cast<std::byte*>(user));
    if (void* moved = s_Malloc(size, At(block).Alignment())) {
        std::memcpy(moved, user, std::min(size, room));
        s_Free(user);
        return moved;
    }

    const size_t pad = static_cast<std::byte*>(user) - AddressOf(block) - sizeof(HeapBlock_K);
    if (size >= TheHeap.End * Unit)
        return nullptr;
    const uint32_t need = UnitsFor(pad + size);
    if (SizeOfBlock(block) < need) {
        const uint32_t next = At(block).Next();
        if (!next || !At(next).Has(HeapBlock_K::Free) || EndOf(next) - block < need)
            return nullptr;
        Unfile(next);
        MergeNext(block);
    }
    Split(block, need);
    At(block).Set(HeapBlock_K::Mark, false);
    return user;
}

bool s_TestIntegrity()
{
    if (!TheHeap.End)
        return true;
    int freeBlocks = 0;
    for (uint32_t block = 1; block; block = At(block).Next()) {
        if (!s_QuickTestIntegrity(block))
            return false;
        if (!At(block).Has(HeapBlock_K::Free))
            continue;
        const std::vector<FreeEntry>& row = TheHeap.Rows[ClassOf(SizeOfBlock(block))];
        if (!std::binary_search(row.begin(), row.end(), MakeEntry(SizeOfBlock(block), block)))
            return false;
        ++freeBlocks;
    }
    return freeBlocks == s_GetFreeBlockCount();
}

uint32_t K_GetFreeMem()
{
    return TheHeap.FreeUnits * static_cast<uint32_t>(Unit);
}

uint32_t s_GetAllocated()
{
    return TheHeap.End ? (TheHeap.End - 1 - TheHeap.FreeUnits) * static_cast<uint32_t>(Unit) : 0;
}

uint32_t K_GetLargestFreeBlock()
{
    return SizeOf(LargestFree()) * static_cast<uint32_t>(Unit);
}

int s_GetFreeBlockCount()
{
    size_t count = 0;
    for (const std::vector<FreeEntry>& row : TheHeap.Rows)
        count += row.size();
    return static_cast<int>(count);
}

void s_MarkBlocks(bool mark)
{
    ForEachAllocated([&](uint32_t block) {
        At(block).Set(HeapBlock_K::Mark, mark);
        return true;
    });
}

int s_ShowUnmarked()
{
    int count = 0;
    ForEachAllocated([&](uint32_t block) {
        if (!At(block).Has(HeapBlock_K::Mark)) {
            PrintBlock(block);
            ++count;
        }
        return true;
    });
    K_PrintLine("Total mem: | %d", static_cast<int>((TheHeap.End ? TheHeap.End - 1 : 0) * Unit));
    K_PrintLine("%s", "");
    return count;
}

void s_PrintBlockUsage()
{
    int lines = 0;
    for (auto row = TheHeap.Rows.rbegin(); row != TheHeap.Rows.rend(); ++row)
        for (auto entry = row->rbegin(); entry != row->rend() && lines < 50; ++lines) {
            const uint32_t size  = SizeOf(*entry);
            const auto     other = std::find_if(entry, row->rend(), [size](FreeEntry e) { return SizeOf(e) != size; });
            K_PrintLine("%d free blocks: %db", static_cast<int>(other - entry), static_cast<int>(size * Unit - sizeof(HeapBlock_K)));
            entry = other;
        }
}

void s_PrintBlocksInRange(const void* low, const void* high)
{
    ForEachInRange(low, high, [](uint32_t block) {
        PrintBlock(block);
        return true;
    });
}

int s_CountBlocksInRange(const void* low, const void* high)
{
    int count = 0;
    ForEachInRange(low, high, [&](uint32_t) {
        ++count;
        return true;
    });
    return count;
}

bool s_DescribeBlockInRange(int index, std::span<char> text, const void* low, const void* high)
{
    bool found = false;
    ForEachInRange(low, high, [&](uint32_t block) {
        found = index-- == 0;
        if (found)
            Describe(block, text);
        return !found;
    });
    return found;
}
