#pragma once

#include "Base/Name_K.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

namespace writer {

/// Bytes as they lie in a file: values one behind the other, without gaps.
class Block {
public:
    template <class T>
    Block& Add(const T& value)
    {
        static_assert(std::is_arithmetic_v<T>, "a record's size is told with AddRecord");
        return AddBytes(std::as_bytes(std::span(&value, 1)));
    }
    /// A plain record of as many bytes as the format says.
    template <size_t Size, class T>
    Block& AddRecord(const T& record)
    {
        static_assert(std::is_trivially_copyable_v<T> && sizeof(T) == Size);
        return AddBytes(std::as_bytes(std::span(&record, 1)));
    }
    Block& AddName(std::string_view name) { return Add(K_NameCrc(name)); }
    Block& AddBytes(std::span<const std::byte> bytes)
    {
        Bytes.insert(Bytes.end(), bytes.begin(), bytes.end());
        return *this;
    }
    /// A 32-bit count, then the elements.
    template <class T>
    Block& AddArray(std::span<const T> elements)
    {
        Add(static_cast<uint32_t>(elements.size()));
        return AddBytes(std::as_bytes(elements));
    }
    Block& AddText(std::string_view text) { return AddArray(std::span<const char>(text)); }
    /// Zeros up to the next multiple.
    Block& PadTo(size_t multiple)
    {
        Bytes.resize((Bytes.size() + multiple - 1) / multiple * multiple);
        return *this;
    }

    size_t GetSize() const { return Bytes.size(); }

    std::vector<std::byte> Bytes;
};

}  // namespace writer
