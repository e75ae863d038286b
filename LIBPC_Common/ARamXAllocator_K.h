#pragma once

#include <array>
#include <cstddef>
#include <vector>

/// Shares out a fixed range of bytes in numbered blocks: each gets the lowest gap that is large enough.
/// It knows places only; the memory is somebody else's.
class ARamXAllocator_K {
public:
    static constexpr int    MaxBlocks = 364;
    static constexpr size_t Alignment = 32;
    static constexpr int    NoBlock   = -1;

    struct Range {
        size_t Offset = 0;
        size_t Size   = 0;  ///< 0: the number is free
    };

    explicit ARamXAllocator_K(size_t size) : Capacity(size) {}

    /// NoBlock for no bytes at all, and with a printed line when there is no number or no room left.
    int  Allocate(size_t size);
    void Free(int block);

    /// The block must be in use.
    const Range& GetRange(int block) const;
    /// In the order of their places.
    const std::vector<int>& GetUsedBlocks() const { return Used; }
    size_t                  GetUsedSize() const { return UsedSize; }

private:
    int Refuse(const char* advice) const;

    size_t                       Capacity;
    size_t                       UsedSize = 0;
    std::array<Range, MaxBlocks> Ranges;
    std::vector<int>             Used;
};
