#pragma once

#include <cstddef>
#include <span>

namespace platform {

/// One range of zeroed memory of our own. Pages take room only once they are written. Empty when it can't be had.
std::span<std::byte> ReserveMemory(size_t size);

void ReleaseMemory(std::span<std::byte> region);

}  // namespace platform
