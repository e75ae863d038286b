#pragma once

#include "Base/FlagSet.h"
#include "Base/Name_K.h"

#include <cstdint>
#include <type_traits>

class BaseObject_K;

enum class HandleFlag : uint8_t {
    Resource     = 0x08,  ///< registered under its name id
    DataLoaded   = 0x10,
    DataAsked    = 0x20,  ///< queued in the on-demand loader
    DataDeferred = 0x40,  ///< the object exists, its data wasn't read
};

struct HandleRec_K {
    BaseObject_K*       ObjPtr     = nullptr;
    Name_K              Name       = 0;
    int16_t             ClassIndex = -1;
    uint8_t             Key        = 1;  ///< 1 to 255, another after each deletion
    FlagSet<HandleFlag> Flag;
    enum class Mark : uint8_t { None, Used, New } State = Mark::None;
};

/// The records of the handle manager, where every handle finds them at once. Empty while there is no manager.
struct HandleTable {
    const HandleRec_K* Records = nullptr;
    uint32_t           Count   = 0;
};
extern HandleTable gHandles;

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
    BaseObject_K* GetObject() const
    {
        if (GetId() >= gHandles.Count)
            return nullptr;
        const HandleRec_K& record = gHandles.Records[GetId()];
        return record.Key == GetKey() ? record.ObjPtr : nullptr;
    }
    bool IsValid() const { return GetObject() != nullptr; }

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
    requires std::is_convertible_v<Derived*, T*> HandleTo(HandleTo<Derived> other) : Handle_K(other) {}

    T*       Get() const { return static_cast<T*>(GetObject()); }
    T*       operator->() const { return Get(); }
    explicit operator bool() const { return IsValid(); }
};
