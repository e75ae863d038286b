/*
 * Open addressing with linear probing over a power-of-two array. Probes start at the key's low
 * bits and step on, wrapping round, until the key or a never-used slot turns up. Removed slots
 * stay as markers that Insert may fill again; once too few never-used slots are left, Insert has
 * Resize rebuild the table without the markers.
 */
#include "Kernel/HashTable_K.h"

#include <bit>

bool HashTable_K::Insert(uint32_t key, uint32_t value)
{
    if (Slots.IsEmpty())
        Resize(16);

    const uint32_t mask    = static_cast<uint32_t>(Slots.GetCount()) - 1;
    Slot*          removed = nullptr;
    Slot*          slot    = nullptr;
    for (uint32_t at = key & mask;; at = (at + 1) & mask) {
        slot = &Slots[at];
        if (slot->Is == State::NeverUsed)
            break;
        if (slot->Is == State::Removed && !removed)
            removed = slot;  // the key may still lie further on
        if (slot->Is == State::Used && slot->Content.Key == key)
            return false;
    }

    // Filling a marker uses up no fresh slot, so NeverUsed falls only in the other case.
    if (removed)
        slot = removed;
    else
        --NeverUsed;
    *slot = { { key, value }, State::Used };
    ++Count;

    // With the constructor's 32 slots and no removals, the 25th insert leaves 7, below 8, and the
    // table grows to 64.
    if (NeverUsed == 0 || NeverUsed < Slots.GetCount() / 4)
        Resize(Count);
    return true;
}

HashTable_K::Slot* HashTable_K::FindSlot(uint32_t key)
{
    // Also covers a released table, whose slot count of 0 would give a useless mask.
    if (Count == 0)
        return nullptr;

    const uint32_t mask = static_cast<uint32_t>(Slots.GetCount()) - 1;
    for (uint32_t at = key & mask; Slots[at].Is != State::NeverUsed; at = (at + 1) & mask)
        if (Slots[at].Is == State::Used && Slots[at].Content.Key == key)
            return &Slots[at];
    return nullptr;
}

HashTable_K::Entry* HashTable_K::Find(uint32_t key)
{
    Slot* const slot = FindSlot(key);
    return slot ? &slot->Content : nullptr;
}

bool HashTable_K::Remove(uint32_t key)
{
    Slot* const slot = FindSlot(key);
    if (!slot)
        return false;
    // Not NeverUsed: with 32 slots, keys 5 and 37 both start at slot 5, and a probe for 37 would
    // stop there once 5 was gone.
    slot->Is = State::Removed;
    --Count;
    return true;
}

void HashTable_K::Resize(int n)
{
    const auto needed = static_cast<uint32_t>(n < 1 ? 1 : n < Count ? Count : n);

    DynArray_K<Slot, 1> old = std::move(Slots);
    Slots     = {};
    Slots.SetSize(static_cast<int>(2 * std::bit_ceil(needed)));
    // Insert counts the entries again from 0.
    Count     = 0;
    NeverUsed = Slots.GetCount();
    for (const Slot& slot : old)
        if (slot.Is == State::Used)
            Insert(slot.Content.Key, slot.Content.Value);
}

void HashTable_K::Release()
{
    Slots.Clear();
    Count     = 0;
    NeverUsed = 0;
    Cursor    = -1;
}

HashTable_K::Entry* HashTable_K::GetFirst()
{
    Cursor = Count == 0 ? -1 : 0;
    return GetNext();
}

HashTable_K::Entry* HashTable_K::GetNext()
{
    while (Cursor >= 0 && Cursor < Slots.GetCount()) {
        Slot& slot = Slots[Cursor++];
        if (slot.Is == State::Used)
            return &slot.Content;
    }
    Cursor = -1;
    return nullptr;
}
