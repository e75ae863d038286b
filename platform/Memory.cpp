#include "platform/Memory.h"

#include <sys/mman.h>

namespace platform {

std::span<std::byte> ReserveMemory(size_t size)
{
    void* start = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (start == MAP_FAILED)
        return {};
    madvise(start, size, MADV_HUGEPAGE);  // else its first use, page by page, is much of a level's load
    return { static_cast<std::byte*>(start), size };
}

void ReleaseMemory(std::span<std::byte> region)
{
    if (!region.empty())
        munmap(region.data(), region.size());
}

}  // namespace platform
