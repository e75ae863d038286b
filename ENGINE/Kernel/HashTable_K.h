#pragma once

#include "Kernel/DynArray_K.h"

#include <cstdint>

/// Numbers by name id. Ids are well mixed already, so the key itself is the hash.
/// An entry's address holds until the next Insert or Remove.
class HashTable_K {
public:
    struct Entry {
        uint32_t Key   = 0;
        uint32_t Value = 0;
    };

    HashTable_K() { Resize(16); }

    /// False when the key is there already: its value stays.
    bool Insert(uint32_t key, uint32_t value);
    Entry* Find(uint32_t key);
    const Entry* Find(uint32_t key) const { return const_cast<HashTable_K*>(this)->Find(key); }
    bool Remove(uint32_t key);

    /// Makes room for n entries in a table that is at most half full.
    void Resize(int n);
    void Compact() { Resize(Count); }
    void Release();

    int GetCount() const { return Count; }
    int GetCapacity() const { return Slots.GetCount(); }

    // One walk at a time over all entries, in no order that means anything. Null after the last one.
    Entry* GetFirst();
    Entry* GetNext();

private:
    enum class State : uint8_t { NeverUsed, Used, Removed };
    struct Slot {
        Entry Content;
        State Is = State::NeverUsed;
    };

    Slot* FindSlot(uint32_t key);

    DynArray_K<Slot, 1> Slots;          ///< a power of two
    int                 Count     = 0;
    int                 NeverUsed = 0;  ///< since the last rebuilding; at least a quarter, so that every probe ends
    int                 Cursor    = -1;
};
