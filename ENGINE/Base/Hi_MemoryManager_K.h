#pragma once

#include <cstddef>
#include <cstdint>
#include <source_location>
#include <span>

/// Owns the region of the engine heap, counts what is allocated in it, and looks for leaks at the end.
///
/// The functions of Memory_K.h work through the manager between its Init and its Shutdown. What is allocated before
/// or after comes from the system, and may be freed at any time. What is allocated in between must be freed in between.
/// A program may go through Init and Shutdown as often as it likes, with one manager at a time.
class Hi_MemoryManager_K {
public:
    static constexpr size_t RegionSize = size_t{ 512 } << 20;  ///< address space; pages take room when first used

    Hi_MemoryManager_K()                                     = default;
    Hi_MemoryManager_K(const Hi_MemoryManager_K&)            = delete;
    Hi_MemoryManager_K& operator=(const Hi_MemoryManager_K&) = delete;
    virtual ~Hi_MemoryManager_K();

    /// The one that runs; null before Init and after Shutdown.
    static Hi_MemoryManager_K* GetCurrent();

    /// False when the region can't be had.
    virtual bool Init();
    /// Ends the program when anything is still allocated.
    virtual void Shutdown();

    virtual void* Alloc(size_t size, size_t alignment, const char* tag, std::source_location where);
    virtual void* AllocEnd(size_t size, size_t alignment, const char* tag, std::source_location where);
    virtual void* Realloc(void* block, size_t size, const char* tag, std::source_location where);
    virtual void  Free(void* block);

    /// Statistics tick every two seconds: true when it happened.
    bool Update(float dt);
    void PrintStatus();

    uint32_t         GetTotalMem() const { return static_cast<uint32_t>(Region.size()); }
    const std::byte* GetBase() const { return Region.data(); }
    int              GetNbAlloc() const { return NbAlloc; }
    uint32_t         GetHeapAllocated() const;
    uint32_t         GetFreeMem() const;
    int              GetFreeBlockCount() const;
    uint32_t         GetLargestFreeBlock() const;
    int              GetAllocPerPeriod() const { return PeriodAllocs; }
    uint32_t         GetUsedMem() const { return GetTotalMem() - GetFreeMem(); }
    uint32_t         GetPeakUsedMem() const { return PeakUsedMem; }  ///< as seen by the statistics ticks

    /// To find what a level leaves behind: mark all, play, show what came since.
    void MarkBlocks(bool mark);
    int  ShowUnmarkedBlocks();
    void PrintBlockUsage();

    /// Allocated blocks that overlap the addresses from `low` to `high`.
    void PrintBlocksInRange(const void* low, const void* high);
    int  CountBlocksInRange(const void* low, const void* high) const;
    bool DescribeBlockInRange(int index, std::span<char> text, const void* low, const void* high) const;

    /// False when the heap is damaged.
    bool Verify() const;

private:
    bool Owns(const void* block) const;

    std::span<std::byte> Region;
    uint32_t             PeakUsedMem  = 0;
    int                  NbAlloc      = 0;
    int                  PeriodAllocs = 0;  ///< since the last statistics tick
    float                PeriodTimer  = 0;  ///< seconds
};

/// Free memory and its largest block. Also behind "PrintFreeMem".
void K_PrintFreeMem();
