#pragma once

#include <cstddef>
#include <new>
#include <source_location>

// The engine heap, for the main thread only. Whoever works on another thread, or isn't part of the engine,
// uses the global `new`, which stays the system's. Allocating needs no manager: until Hi_MemoryManager_K runs,
// and in a build with KUVON_SYSTEM_HEAP, blocks come from the system.
//
// No function here answers null: a heap that is full ends the program and names the request.
// Sizes and alignments are in bytes; an alignment is a power of two up to 512, and 16 is the least that is given.

constexpr size_t K_MinAlignment = 16;

/// A raw block: buffers of containers, pixels, samples.
void* K_Alloc(size_t size, size_t alignment = K_MinAlignment, const char* tag = "Anonymous Alloc",
              std::source_location where = std::source_location::current());

/// A raw block from the top end of the heap, for large buffers that live long.
void* K_AllocEnd(size_t size, size_t alignment = K_MinAlignment, const char* tag = "Anonymous Alloc",
                 std::source_location where = std::source_location::current());

/// Memory for an object. Classes get it by deriving from EngineAllocated.
inline void* K_New(size_t size, const char* tag = "Anonymous New", std::source_location where = std::source_location::current())
{
    return K_Alloc(size, K_MinAlignment, tag, where);
}

/// Moves a block's bytes into a block of another size with the same alignment. The block must exist.
void* K_Realloc(void* block, size_t size, const char* tag = "Anonymous Alloc",
                std::source_location where = std::source_location::current());

/// Gives back what K_Alloc, K_AllocEnd, K_Realloc or K_New answered. Null is ignored.
void        K_Free(void* block);
inline void K_Delete(void* object)
{
    K_Free(object);
}

/// Pixels of bitmaps: a platform's memory manager may keep them elsewhere. Freed by K_ManagerFree only.
void* K_ManagerAlloc(size_t size, size_t alignment = K_MinAlignment, const char* tag = "Anonymous Alloc",
                     std::source_location where = std::source_location::current());
void  K_ManagerFree(void* block);

/// Ask before allocating what a file says: true when such a block fits, and enough is left for the game to go on.
bool K_HasRoomFor(size_t size);

/// Looks at every block of the heap: false when something wrote over its links.
bool K_Verify();

/// Puts the objects of a class, and of all its children, on the engine heap.
/// Derive from it once, at the root of a family of classes.
class EngineAllocated {
public:
    static void* operator new(size_t size) { return K_New(size); }
    static void* operator new[](size_t size) { return K_New(size); }
    static void* operator new(size_t size, std::align_val_t alignment)
    {
        return K_Alloc(size, static_cast<size_t>(alignment), "Anonymous New");
    }
    static void* operator new(size_t, void* place) noexcept { return place; }

    static void operator delete(void* object) { K_Delete(object); }
    static void operator delete[](void* objects) { K_Delete(objects); }
    static void operator delete(void* object, std::align_val_t) { K_Delete(object); }
    static void operator delete(void*, void*) noexcept {}
};
