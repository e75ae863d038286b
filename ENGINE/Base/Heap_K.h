#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

// The engine heap: blocks that tile one region, best fit first. Only the memory manager uses it (Memory_K.h).
//
//   | block | block | ...            | block |
//     each: header of 8 bytes, then the user's bytes at a multiple of 16
//
// - Links between blocks are offsets, so that a header stays small.
// - Free blocks are listed in ten rows by size class, each sorted by size and address.
// - The top fifth of the region is used only when nothing lower fits: that keeps it whole for `s_MallocEnd`.
// - Damage met on the way ends the program; `s_TestIntegrity` looks for it everywhere.
//
// Alignments are powers of two from 16 to 512. No locks: main thread only.

/// Starts an empty heap over the region; an empty region means no heap. Whatever was in the last one is forgotten.
void s_InitHeap(std::span<std::byte> region);

/// Null when no free block fits.
void* s_Malloc(size_t size, size_t alignment);

/// From the top end of the largest free block; null when that is too small.
void* s_MallocEnd(size_t size, size_t alignment);

void s_Free(void* user);

/// Moves to a new block whenever there is one, also to shrink; stays in place only when the heap is full.
/// Null, and the old block untouched, when neither works.
void* s_Realloc(void* user, size_t size);

/// True for a heap without damage, or none.
bool s_TestIntegrity();

/// Sum of all free blocks, headers included.
uint32_t K_GetFreeMem();
uint32_t K_GetLargestFreeBlock();
int      s_GetFreeBlockCount();
/// Allocated bytes, headers included.
uint32_t s_GetAllocated();

/// Marks or unmarks every allocated block; new and moved blocks are unmarked.
void s_MarkBlocks(bool mark);
/// Lists the allocated blocks without a mark and answers their number.
int s_ShowUnmarked();
/// Free blocks by size, the 50 largest sizes.
void s_PrintBlockUsage();

/// Allocated blocks that overlap the addresses from `low` to `high`, one line each.
void s_PrintBlocksInRange(const void* low, const void* high);
int  s_CountBlocksInRange(const void* low, const void* high);
/// The line of the index-th of them; false when there are fewer.
bool s_DescribeBlockInRange(int index, std::span<char> text, const void* low, const void* high);
