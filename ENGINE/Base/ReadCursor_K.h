#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>

/// Reads stored data front to back and knows where it ends.
/// The first read past the end fails the cursor for good; from then on every read gives zeros and every count is 0,
/// so a loader reads its whole record and asks once, before it uses anything.
class ReadCursor_K {
public:
    ReadCursor_K() = default;
    explicit ReadCursor_K(std::span<const std::byte> bytes) : Rest(bytes) {}

    /// The next value, wherever it lies: stored data isn't aligned.
    template <class T>
    T Read()
    {
        if constexpr (std::is_same_v<T, bool>) {
            return Read<uint8_t>() != 0;
        } else {
            T value{};
            ReadInto(std::span<T>(&value, 1));
            return value;
        }
    }

    /// Fills all of `target`, or clears it when the rest is too short.
    template <class T, size_t Extent>
    void ReadInto(std::span<T, Extent> target)
    {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>, "only plain values are stored");
        if (target.empty())
            return;
        const std::span<const std::byte> bytes = Take(target.size_bytes());
        if (bytes.empty())
            std::memset(static_cast<void*>(target.data()), 0, target.size_bytes());
        else
            std::memcpy(static_cast<void*>(target.data()), bytes.data(), bytes.size());
    }

    /// A stored 32-bit count of elements, each of which takes at least so many bytes of what follows.
    /// A count that the rest can't hold fails the cursor: nothing is ever allocated for it.
    uint32_t ReadCount(size_t bytesPerElement)
    {
        const auto count = Read<uint32_t>();
        if (bytesPerElement != 0 && count > Rest.size() / bytesPerElement) {
            Fail();
            return 0;
        }
        return count;
    }

    /// The next bytes as they lie; none when the rest is shorter.
    std::span<const std::byte> Take(size_t size)
    {
        if (size > Rest.size()) {
            Fail();
            return {};
        }
        const std::span<const std::byte> taken = Rest.first(size);
        Rest                                   = Rest.subspan(size);
        return taken;
    }

    void Skip(size_t size) { Take(size); }

    /// For a loader that met a value that can't be.
    void Fail()
    {
        Rest = {};
        Bad  = true;
    }

    size_t Left() const { return Rest.size(); }
    bool   Failed() const { return Bad; }

private:
    static_assert(std::endian::native == std::endian::little, "stored data is little-endian");

    std::span<const std::byte> Rest;
    bool                       Bad = false;
};
