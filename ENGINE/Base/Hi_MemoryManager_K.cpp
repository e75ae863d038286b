/*
 * Routes the engine's allocation functions to the engine heap or to the system, and keeps
 * statistics on the way. While Current is set, between Init and Shutdown, K_Alloc and its siblings
 * work through that manager; otherwise they go straight to the system. Free and Realloc ask Owns
 * whether an address lies in the region, so a block from before Init still returns to where it
 * came from. A request that can't be met ends in FailForMemory, so callers get no null to check.
 * The s_ functions hold one heap for the whole program, hence one manager at a time.
 */
#include "Base/Hi_MemoryManager_K.h"

#include "Base/Assert_K.h"
#include "Base/Heap_K.h"
#include "Base/Memory_K.h"
#include "platform/Memory.h"

#include <malloc.h>

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

#ifdef KUVON_SYSTEM_HEAP
constexpr bool UseSystemHeap = true;
#else
constexpr bool UseSystemHeap = false;
#endif

constexpr float StatisticsPeriod = 2.0f;  // seconds

Hi_MemoryManager_K* Current = nullptr;

// The size is cut down to whole kilobytes, so a failed request for 1000 bytes reads as 0kb.
[[noreturn]] void FailForMemory(const char* request, size_t size, const char* tag, std::source_location where)
{
    char text[256];
    std::snprintf(text, sizeof text, "Not enough mem; %s: %dkb \"%s\"", request, static_cast<int>(size >> 10), tag);
    K_AssertFailed("mem", text, where);
}

// Asks malloc for at least one byte, because malloc(0) may answer null and the callers take null
// for a full memory. Larger alignments need posix_memalign, whose result counts only when it
// returns 0.
void* SystemAlloc(size_t size, size_t alignment)
{
    if (alignment <= K_MinAlignment)
        return std::malloc(std::max<size_t>(size, 1));
    void* block = nullptr;
    return posix_memalign(&block, alignment, size) == 0 ? block : nullptr;
}

// Derives the alignment from the trailing zero bits of the address, capped at 2^9: an address
// ending in 0x40 gives 64, one ending in 0x1000 gives 512. When no new block can be had, the old
// one stays untouched and null comes back.
void* SystemRealloc(void* block, size_t size)
{
    // Nobody keeps the alignment that was asked for, but the address has it.
    const size_t alignment = size_t{ 1 } << std::min(std::countr_zero(reinterpret_cast<uintptr_t>(block)), 9);
    void*        moved     = SystemAlloc(size, alignment);
    if (moved) {
        // The old size isn't recorded either, so the usable size bounds the read and the new size
        // bounds the write.
        std::memcpy(moved, block, std::min(size, malloc_usable_size(block)));
        std::free(block);
    }
    return moved;
}

double Megabytes(uint32_t bytes)
{
    return bytes / 1048576.0;
}

}  // namespace

// Only the running manager clears Current, so destroying an idle one doesn't cut off the one in
// use.
Hi_MemoryManager_K::~Hi_MemoryManager_K()
{
    if (Current == this)  // an end without Shutdown: whatever is left stays usable
        Current = nullptr;
}

Hi_MemoryManager_K* Hi_MemoryManager_K::GetCurrent()
{
    return Current;
}

bool Hi_MemoryManager_K::Init()
{
    K_Assert(!Current, "!Current", "Two memory managers");
    Region = platform::ReserveMemory(RegionSize);
    if (Region.empty())
        return false;
    s_InitHeap(Region);
    PeakUsedMem  = 0;
    NbAlloc      = 0;
    PeriodAllocs = 0;
    PeriodTimer  = 0;
    // Set last: until here the K_ functions still go to the system, and a failed Init leaves them
    // there.
    Current      = this;
    return true;
}

void Hi_MemoryManager_K::Shutdown()
{
    if (Current != this)
        return;
    if (s_GetAllocated() != 0) {
        // Marks have to go first, since the listing skips marked blocks and would hide a leak that
        // was marked earlier.
        MarkBlocks(false);
        ShowUnmarkedBlocks();
        PrintBlockUsage();
        K_AssertFailed("NbLeak==1", "Leaks Found");
    }
    // Cleared before the heap and its region go, so that later K_ calls turn to the system.
    Current = nullptr;
    s_InitHeap({});
    platform::ReleaseMemory(Region);
    Region = {};
}

void* Hi_MemoryManager_K::Alloc(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    alignment   = std::max(alignment, K_MinAlignment);
    void* block = UseSystemHeap ? SystemAlloc(size, alignment) : s_Malloc(size, alignment);
    if (!block)
        FailForMemory("alloc", size, tag, where);
    ++NbAlloc;
    ++PeriodAllocs;
    return block;
}

void* Hi_MemoryManager_K::AllocEnd(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    alignment   = std::max(alignment, K_MinAlignment);
    void* block = UseSystemHeap ? SystemAlloc(size, alignment) : s_MallocEnd(size, alignment);
    if (!block)
        FailForMemory("alloc-end", size, tag, where);
    ++NbAlloc;
    ++PeriodAllocs;
    return block;
}

// Unlike the C realloc, a null block is an error here and fails as if memory had run out. NbAlloc
// stays as it is, because one block replaces another. A block from before Init moves within the
// system, so Free still finds it outside the region.
void* Hi_MemoryManager_K::Realloc(void* block, size_t size, const char* tag, std::source_location where)
{
    void* moved = nullptr;
    if (block)
        moved = Owns(block) ? s_Realloc(block, size) : SystemRealloc(block, size);
    if (!moved)
        FailForMemory("re-alloc", size, tag, where);
    ++PeriodAllocs;
    return moved;
}

void Hi_MemoryManager_K::Free(void* block)
{
    if (!block)
        return;
    if (Owns(block)) {
        s_Free(block);
        --NbAlloc;
    } else {
        std::free(block);
        NbAlloc -= UseSystemHeap;  // else it's older than the heap, and wasn't counted
    }
}

// The end of the region is exclusive. With the system heap nothing is owned, which sends each Free
// and Realloc to the system.
bool Hi_MemoryManager_K::Owns(const void* block) const
{
    return !UseSystemHeap && block >= Region.data() && block < Region.data() + Region.size();
}

bool Hi_MemoryManager_K::Update(float dt)
{
    PeriodTimer += dt;
    // Ticks once more than two seconds have gathered, and drops the excess: with dt at 0.5 the
    // fifth call ticks, at 2.5. A peak between two ticks goes unnoticed.
    if (PeriodTimer <= StatisticsPeriod)
        return false;
    PeakUsedMem  = std::max(PeakUsedMem, GetUsedMem());
    PeriodAllocs = 0;
    PeriodTimer  = 0;
    return true;
}

void Hi_MemoryManager_K::PrintStatus()
{
    constexpr char Line[] = "-----------------------------------------------------";
    const uint32_t used   = GetUsedMem();
    const uint32_t free   = GetFreeMem();
    K_PrintLine("%s", Line);
    K_PrintLine("MEMORY STATUS:");
    K_PrintLine("Mem:  NbAlloc    = %d", NbAlloc);
    K_PrintLine("      Allocated  = %d (%0.1fMo)", static_cast<int>(used), Megabytes(used));
    K_PrintLine("      FreeMem    = %d (%0.1fMo)", static_cast<int>(free), Megabytes(free));
    K_PrintLine("TotalMem:        = %d (%0.1fMo)", static_cast<int>(GetTotalMem()), Megabytes(GetTotalMem()));
    K_PrintLine("%s", Line);
    K_PrintLine("BLOCK USAGE:");
    PrintBlockUsage();
    K_PrintLine("%s", Line);
}

uint32_t Hi_MemoryManager_K::GetFreeMem() const
{
    return K_GetFreeMem();
}

uint32_t Hi_MemoryManager_K::GetHeapAllocated() const
{
    return s_GetAllocated();
}
int Hi_MemoryManager_K::GetFreeBlockCount() const
{
    return s_GetFreeBlockCount();
}
uint32_t Hi_MemoryManager_K::GetLargestFreeBlock() const
{
    return K_GetLargestFreeBlock();
}
void Hi_MemoryManager_K::MarkBlocks(bool mark)
{
    s_MarkBlocks(mark);
}
int Hi_MemoryManager_K::ShowUnmarkedBlocks()
{
    return s_ShowUnmarked();
}
void Hi_MemoryManager_K::PrintBlockUsage()
{
    s_PrintBlockUsage();
}
bool Hi_MemoryManager_K::Verify() const
{
    return s_TestIntegrity();
}

int Hi_MemoryManager_K::CountBlocksInRange(const void* low, const void* high) const
{
    return s_CountBlocksInRange(low, high);
}

bool Hi_MemoryManager_K::DescribeBlockInRange(int index, std::span<char> text, const void* low, const void* high) const
{
    return s_DescribeBlockInRange(index, text, low, high);
}

void Hi_MemoryManager_K::PrintBlocksInRange(const void* low, const void* high)
{
    s_PrintBlocksInRange(low, high);
}

void* K_Alloc(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    // The qualified name calls this class's method directly, without virtual dispatch, so an
    // override in a derived manager isn't used on this path.
    if (Current) [[likely]]
        return Current->Hi_MemoryManager_K::Alloc(size, alignment, tag, where);
    void* block = SystemAlloc(size, alignment);
    if (!block)
        FailForMemory("alloc", size, tag, where);
    return block;
}

void* K_AllocEnd(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    // Without a manager there is no region with an end to take from, so it becomes an ordinary
    // allocation.
    return Current ? Current->Hi_MemoryManager_K::AllocEnd(size, alignment, tag, where) : K_Alloc(size, alignment, tag, where);
}

void* K_Realloc(void* block, size_t size, const char* tag, std::source_location where)
{
    if (Current) [[likely]]
        return Current->Hi_MemoryManager_K::Realloc(block, size, tag, where);
    void* moved = block ? SystemRealloc(block, size) : nullptr;
    if (!moved)
        FailForMemory("re-alloc", size, tag, where);
    return moved;
}

void K_Free(void* block)
{
    if (Current) [[likely]]
        Current->Hi_MemoryManager_K::Free(block);
    else
        std::free(block);
}

// Goes through the virtual methods, unlike K_Alloc, so a derived manager's override takes effect.
void* K_ManagerAlloc(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    return Current ? Current->Alloc(size, alignment, tag, where) : K_Alloc(size, alignment, tag, where);
}

void K_ManagerFree(void* block)
{
    if (Current)
        Current->Free(block);
    else
        std::free(block);
}

bool K_HasRoomFor(size_t size)
{
    // Keeps 32 MB spare: a request for 100 MB needs a free block of at least 132 MB. Without a
    // manager the answer is true.
    constexpr size_t reserve = size_t{ 32 } << 20;
    return !Current || size + reserve <= Current->GetLargestFreeBlock();
}

bool K_Verify()
{
    return !Current || Current->Verify();
}

void K_PrintFreeMem()
{
    if (Hi_MemoryManager_K* memory = Hi_MemoryManager_K::GetCurrent()) {
        constexpr float kilobyte = 1024;
        K_PrintLine("Free : %fKB\tLrg : %fKB", static_cast<float>(memory->GetFreeMem()) / kilobyte,
                    static_cast<float>(memory->GetLargestFreeBlock()) / kilobyte);
    }
}
