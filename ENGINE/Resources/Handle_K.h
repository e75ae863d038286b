#pragma once

#include <cstdint>
#include <type_traits>

class BaseObject_K;

/// Names an object without holding it: when the object goes, the handle gives null.
/// Bits 8 to 31 are the record's index, bits 0 to 7 its key. 0 is the null handle.
class Handle_K {
public:
    constexpr Handle_K() = default;
    constexpr explicit Handle_K(uint32_t word) : Word(word) {}
    constexpr Handle_K(uint32_t id, uint8_t key) : Word(id << 8 | key) {}

    constexpr uint32_t GetWord() const { return Word; }
    constexpr uint32_t GetId() const { return Word >> 8; }
    constexpr uint8_t  GetKey() const { return static_cast<uint8_t>(Word); }
    constexpr bool     IsNull() const { return Word == 0; }

    /// The object, or null when it has gone.
    BaseObject_K* GetObject() const;
    bool          IsValid() const { return GetObject() != nullptr; }

    friend constexpr bool operator==(Handle_K, Handle_K) = default;

private:
    uint32_t Word = 0;
};

/// A handle whose object's class is known. Whoever fills it answers for the class:
/// links from files are tested once, when they are resolved.
template <class T>
class HandleTo : public Handle_K {
public:
    constexpr HandleTo() = default;
    constexpr explicit HandleTo(Handle_K handle) : Handle_K(handle) {}
    HandleTo(const T* object) : Handle_K(object ? object->GetHandle() : Handle_K()) {}
    template <class Derived>
        requires std::is_convertible_v<Derived*, T*>
    HandleTo(HandleTo<Derived> other) : Handle_K(other)
    {
    }

    T*       Get() const { return static_cast<T*>(GetObject()); }
    T*       operator->() const { return Get(); }
    explicit operator bool() const { return IsValid(); }
};
