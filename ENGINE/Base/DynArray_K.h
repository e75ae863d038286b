#pragma once

#include "Base/Memory_K.h"
#include "Base/ReadCursor_K.h"

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <type_traits>
#include <utility>

/// The engine's growing array. Takes any type that can be moved.
///
/// It grows by `Step` elements at a time, not by a share of its size: choose the step for how the array fills, or
/// give it its size at once. Adding may move the elements: keep indices, not references.
/// Indices aren't checked. A std::span can be made from it as it stands.
template <class T, int Step = 32>
class DynArray_K {
public:
    constexpr DynArray_K() = default;
    DynArray_K(std::initializer_list<T> elements) { Assign({ elements.begin(), elements.size() }); }
    DynArray_K(const DynArray_K& other) { Assign(other); }
    DynArray_K(DynArray_K&& other) noexcept { Swap(other); }
    ~DynArray_K()
    {
        std::destroy(begin(), end());
        K_Free(Elements);
    }

    DynArray_K& operator=(const DynArray_K& other)
    {
        if (this != &other)
            DynArray_K(other).Swap(*this);
        return *this;
    }
    DynArray_K& operator=(DynArray_K&& other) noexcept
    {
        DynArray_K(std::move(other)).Swap(*this);
        return *this;
    }

    int GetCount() const { return static_cast<int>(Count); }
    /// How many elements fit before the next growth.
    int  GetSpare() const { return static_cast<int>(Spare); }
    bool IsEmpty() const { return Count == 0; }

    T*       Data() { return Elements; }
    const T* Data() const { return Elements; }
    T&       operator[](size_t index) { return Elements[index]; }
    const T& operator[](size_t index) const { return Elements[index]; }
    T*       begin() { return Elements; }
    T*       end() { return Elements + Count; }
    const T* begin() const { return Elements; }
    const T* end() const { return Elements + Count; }

    /// Appends an element and answers its index.
    int Add(T value)
    {
        if (Spare == 0)
            Realloc(Count + Step);
        std::construct_at(Elements + Count, std::move(value));
        --Spare;
        return static_cast<int>(Count++);
    }

    /// Takes one element out; those behind it move down by one.
    void Remove(int index)
    {
        std::move(Elements + index + 1, end(), Elements + index);
        --Count;
        ++Spare;
        std::destroy_at(Elements + Count);
    }

    /// New elements are default values. With `keepSpare` the storage stays as long as it's large enough;
    /// without, it's made to fit exactly.
    void SetSize(int size, bool keepSpare = false)
    {
        const auto     count    = static_cast<uint32_t>(size);
        const uint32_t capacity = Count + Spare;
        if (count == Count)
            return;
        if (count < Count) {
            std::destroy(Elements + count, end());
            Count = count;
            Spare = capacity - count;
        }
        if (keepSpare ? count > capacity : count != capacity)
            Realloc(count);
        std::uninitialized_value_construct(Elements + Count, Elements + count);
        Spare -= count - Count;
        Count = count;
    }

    /// Gives back the spare storage.
    void Compact()
    {
        if (Spare != 0)
            Realloc(Count);
    }

    void Clear(bool keepSpare = false) { SetSize(0, keepSpare); }

    /// Takes its size from a stored 32-bit count of elements, each of which takes at least so many bytes of what follows.
    /// A count that the rest of the data or the heap can't hold fails the cursor and leaves the array empty.
    void LoadCount(ReadCursor_K& cursor, size_t storedBytes)
    {
        const uint32_t count = cursor.ReadCount(storedBytes);
        if (count != 0 && !K_HasRoomFor(count * sizeof(T)))
            cursor.Fail();
        SetSize(cursor.Failed() ? 0 : static_cast<int>(count));
    }

    /// Reads a stored array: a 32-bit count, then the elements as they are.
    /// False, and the array empty, when the rest of the data can't hold it.
    bool Load(ReadCursor_K& cursor)
    {
        static_assert(std::is_trivially_copyable_v<T>, "only plain values are stored as they are");
        LoadCount(cursor, sizeof(T));
        cursor.ReadInto(std::span<T>(*this));
        return !cursor.Failed();
    }

private:
    static constexpr size_t Alignment = std::max(alignof(T), K_MinAlignment);

    /// Storage for exactly so many elements, at least those that are there.
    void Realloc(uint32_t capacity)
    {
        if constexpr (std::is_trivially_copyable_v<T> && Alignment == K_MinAlignment) {
            if (Elements && capacity != 0) {
                Elements = static_cast<T*>(K_Realloc(Elements, capacity * sizeof(T)));
                Spare    = capacity - Count;
                return;
            }
        }
        T* const storage = capacity ? static_cast<T*>(K_Alloc(capacity * sizeof(T), Alignment)) : nullptr;
        if (storage && Elements) {
            std::uninitialized_move(begin(), end(), storage);
            std::destroy(begin(), end());
        }
        K_Free(Elements);
        Elements = storage;
        Spare    = capacity - Count;
    }

    void Assign(std::span<const T> elements)
    {
        if (elements.empty())
            return;
        Realloc(static_cast<uint32_t>(elements.size()));
        std::uninitialized_copy(elements.begin(), elements.end(), Elements);
        Count = static_cast<uint32_t>(elements.size());
        Spare = 0;
    }

    void Swap(DynArray_K& other) noexcept
    {
        std::swap(Elements, other.Elements);
        std::swap(Count, other.Count);
        std::swap(Spare, other.Spare);
    }

    T*       Elements = nullptr;
    uint32_t Count    = 0;
    uint32_t Spare    = 0;  ///< elements that fit into the storage beyond the count
};

template <class T, int Step = 32>
using DynPtrArray_K = DynArray_K<T*, Step>;
