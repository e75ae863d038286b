#pragma once

#include "Base/DynArray_K.h"

#include <array>
#include <cstdint>
#include <utility>

/// A pool of records addressed by 16-bit indices; 0 stands for none.
/// Records have the members `uint16_t Next, Previous`, which belong to the pool. The used ones are walked newest first:
///
///     for (uint16_t i = pool.GetFirst(); i; i = pool[i].Next)
///
/// The first record lies inside the pool itself: a pool with one record costs no allocation.
/// Taking a record may move the others.
template <class T>
class Memlist_K {
public:
    static constexpr int MaxCapacity = 65'530;

    /// A record with its default values, or 0 when all indices are in use.
    uint16_t Alloc()
    {
        uint16_t index = FreeHead;
        if (index) {
            FreeHead = (*this)[index].Next;
        } else {
            if (NeverUsed == GetCapacity() && !Grow())
                return 0;
            index = static_cast<uint16_t>(NeverUsed++);
        }
        T& record       = (*this)[index];
        record          = T();
        record.Next     = UsedHead;
        record.Previous = 0;
        if (UsedHead)
            (*this)[UsedHead].Previous = index;
        UsedHead = index;
        ++Count;
        return index;
    }

    void Free(uint16_t index)
    {
        T& record = (*this)[index];
        if (record.Next)
            (*this)[record.Next].Previous = record.Previous;
        (record.Previous ? (*this)[record.Previous].Next : UsedHead) = record.Next;
        record                                                       = T();  // lets go of what it owned
        record.Next                                                  = FreeHead;
        FreeHead                                                     = index;
        --Count;
    }

    void Clear(bool releaseStorage = false)
    {
        while (UsedHead)
            Free(UsedHead);
        FreeHead  = 0;
        NeverUsed = 1;
        if (releaseStorage)
            Moved.Clear();
    }

    uint16_t GetFirst() const { return UsedHead; }
    int      GetCount() const { return Count; }
    int      GetCapacity() const { return Moved.IsEmpty() ? static_cast<int>(Inline.size()) : Moved.GetCount(); }

    T&       operator[](uint16_t index) { return Moved.IsEmpty() ? Inline[index] : Moved[index]; }
    const T& operator[](uint16_t index) const { return Moved.IsEmpty() ? Inline[index] : Moved[index]; }

private:
    bool Grow()
    {
        const int capacity = GetCapacity();
        if (capacity >= MaxCapacity)
            return false;
        const bool first = Moved.IsEmpty();
        Moved.SetSize(capacity >= 52'422 ? MaxCapacity : capacity * 5 / 4 + 4);
        if (first)
            std::move(Inline.begin(), Inline.end(), Moved.begin());
        return true;
    }

    uint16_t         FreeHead  = 0;
    uint16_t         UsedHead  = 0;
    int              NeverUsed = 1;
    int              Count     = 0;
    std::array<T, 2> Inline{};
    DynArray_K<T>    Moved;  ///< all records, as soon as there is more than one
};
