/*
 * Every allocation here ends in K_Alloc, which reports a failure with the size, the tag and the
 * caller's place; blocks go back through free.
 */
#include "Kernel/Memory_K.h"

#include "Kernel/Assert_K.h"

#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

void* K_Alloc(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    alignment = std::max(alignment, K_MinAlignment);
    // aligned_alloc wants a multiple of the alignment: at 16, 20 bytes become 32, and 0 bytes
    // become 16.
    void* block = std::aligned_alloc(alignment, (std::max<size_t>(size, 1) + alignment - 1) / alignment * alignment);
    if (!block) {
        char text[256];
        std::snprintf(text, sizeof text, "Not enough mem; alloc: %dkb \"%s\"", static_cast<int>(size >> 10), tag);
        K_AssertFailed("mem", text, where);
    }
    return block;
}

void* K_New(size_t size, const char* tag, std::source_location where)
{
    return K_Alloc(size, K_MinAlignment, tag, where);
}

void* K_AllocEnd(size_t size, size_t alignment, const char* tag, std::source_location where)
{
    return K_Alloc(size, alignment, tag, where);
}

void* K_Realloc(void* block, size_t size, const char* tag, std::source_location where)
{
    void* moved = K_Alloc(size, K_MinAlignment, tag, where);
    // The old size isn't kept, so the heap is asked for it; the smaller of the two keeps the copy
    // inside both blocks.
    std::memcpy(moved, block, std::min(size, malloc_usable_size(block)));
    std::free(block);
    return moved;
}

void K_Free(void* block)
{
    std::free(block);
}
