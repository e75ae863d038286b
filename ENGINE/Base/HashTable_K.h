#pragma once

#include "Base/DynArray_K.h"

#include <cstdint>
#include <utility>

/// Values by 32-bit key, almost always a name id: ids are mixed well, so a key is its own hash.
/// A key that is taken looks for the next free slot. Entries move when the table grows: keep no pointers to them.
template <class T>
class HashTableTo {
public:
    struct Entry {
        uint32_t Key = 0;
        T        Value{};
    };

    HashTableTo() { Resize(16); }

    /// False when the key is there already; its value stays.
    bool Insert(uint32_t key, T value)
    {
        if (Slots.IsEmpty())
            Resize(16);
        Slot* reused = nullptr;
        Slot* slot   = &Slots[Home(key)];
        for (; slot->State != SlotState::NeverUsed; slot = Next(slot)) {
            if (slot->State == SlotState::Used && slot->Content.Key == key)
                return false;
            if (slot->State == SlotState::Deleted && !reused)
                reused = slot;
        }
        if (reused)
            slot = reused;
        else
            --NeverUsedCount;
        slot->Content = { key, std::move(value) };
        slot->State   = SlotState::Used;
        ++Count;
        if (NeverUsedCount == 0 || NeverUsedCount < GetCapacity() / 4)
            Resize(Count);
        return true;
    }

    /// Null when the key isn't there.
    Entry* Find(uint32_t key)
    {
        Slot* slot = FindSlot(key);
        return slot ? &slot->Content : nullptr;
    }
    const Entry* Find(uint32_t key) const { return const_cast<HashTableTo*>(this)->Find(key); }

    bool Remove(uint32_t key)
    {
        Slot* slot = FindSlot(key);
        if (!slot)
            return false;
        slot->Content = {};
        slot->State   = SlotState::Deleted;
        --Count;
        return true;
    }

    /// Makes room for so many entries at most half full, and forgets the traces of removed ones.
    void Resize(int entryCount)
    {
        int half = 1;
        while (half < entryCount)
            half *= 2;
        DynArray_K<Slot> old = std::move(Slots);
        Slots.SetSize(2 * half);
        NeverUsedCount = 2 * half;
        Count          = 0;
        for (Slot& slot : old)
            if (slot.State == SlotState::Used)
                Insert(slot.Content.Key, std::move(slot.Content.Value));
    }

    void Compact() { Resize(Count); }

    void Release()
    {
        Slots.Clear();
        Count          = 0;
        NeverUsedCount = 0;
        Cursor         = -1;
    }

    int GetCount() const { return Count; }
    int GetCapacity() const { return Slots.GetCount(); }

    // Walks all entries, in no order that means anything: for (Entry* e = t.GetFirst(); e; e = t.GetNext()).
    // One walk at a time. Removing the entry just answered is allowed, inserting isn't.
    Entry* GetFirst()
    {
        Cursor = 0;
        return GetNext();
    }
    Entry* GetNext()
    {
        while (Cursor >= 0 && Cursor < GetCapacity()) {
            Slot& slot = Slots[Cursor++];
            if (slot.State == SlotState::Used)
                return &slot.Content;
        }
        Cursor = -1;
        return nullptr;
    }

private:
    enum class SlotState : uint8_t { NeverUsed, Used, Deleted };
    struct Slot {
        Entry     Content;
        SlotState State = SlotState::NeverUsed;
    };

    int   Home(uint32_t key) const { return static_cast<int>(key & (GetCapacity() - 1)); }
    Slot* Next(Slot* slot) { return slot + 1 == Slots.end() ? Slots.begin() : slot + 1; }

    Slot* FindSlot(uint32_t key)
    {
        if (Slots.IsEmpty())
            return nullptr;
        for (Slot* slot = &Slots[Home(key)]; slot->State != SlotState::NeverUsed; slot = Next(slot))
            if (slot->State == SlotState::Used && slot->Content.Key == key)
                return slot;
        return nullptr;
    }

    DynArray_K<Slot> Slots;  ///< a power of two
    int              Count          = 0;
    int              NeverUsedCount = 0;  ///< slots that end a search
    int              Cursor         = -1;
};

/// The common case: an index, a handle or another id by name id.
using HashTable_K = HashTableTo<uint32_t>;
