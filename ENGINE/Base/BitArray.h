#pragma once

#include "Base/DynArray_K.h"

#include <cstdint>

/// A growing set of bits: mostly the map of used places in a table, walked with FindNext.
/// Searches and counts stop at the bit count. Places that are set or cleared aren't checked.
class BitArray {
public:
    BitArray() = default;
    explicit BitArray(int bitCount) { SetNbBits(bitCount); }  ///< all clear

    /// New bits are clear, except those that were set beyond the old count.
    void SetNbBits(int bitCount);
    int  GetNbBits() const { return BitCount; }

    bool IsSet(int bit) const { return Words[bit / 32] >> (bit % 32) & 1; }
    void Set(int bit) { Words[bit / 32] |= 1u << (bit % 32); }
    void Clear(int bit) { Words[bit / 32] &= ~(1u << (bit % 32)); }

    // Both ends included.
    void SetRange(int first, int last);
    void ClearRange(int first, int last);
    void ToggleRange(int first, int last);

    // Every bit that there is room for.
    void SetAll();
    void ClearAll();
    void InvertAll();

    /// The first bit with this value from a place on, or -1.
    int FindNext(bool value, int from) const;
    /// The last bit with this value up to a place, or -1.
    int FindPrev(bool value, int from) const;

    int CountSet() const { return CountSetInRange(0, BitCount - 1); }
    int CountSetInRange(int first, int last) const;  ///< both ends included

private:
    DynArray_K<uint32_t> Words;
    int                  BitCount = 0;
};
