/*
 * Packs a save's sections into an image of fixed size, with zeros up to the marker, and tells
 * whether an image is blank or still as it was sealed.
 */
#include "Progress/SaveImage.h"

#include "Base/Name_K.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t    ChecksumAt = SaveImage::Size - sizeof(uint32_t);
constexpr size_t    MarkerAt   = ChecksumAt - 1;
constexpr std::byte Marker{ '\'' };

uint32_t ComputeChecksum(std::span<const std::byte> image)
{
    return K_BufferCrc(image.first(ChecksumAt));
}

}  // namespace

SaveImage::SaveImage(std::span<const std::byte> sections) : SaveImage()
{
    std::ranges::copy(sections, Bytes.begin());
    // The marker goes in before the checksum, which covers it: the marker lies at byte 67579, the
    // checksum from 67580 on.
    Bytes[MarkerAt]         = Marker;
    const uint32_t checksum = ComputeChecksum(Bytes);
    std::memcpy(&Bytes[ChecksumAt], &checksum, sizeof checksum);
}

bool SaveImage::IsBlank() const
{
    return std::all_of(Bytes.begin(), Bytes.begin() + MarkerAt, [](std::byte value) { return value == std::byte{}; });
}

bool SaveImage::IsSealed() const
{
    const uint32_t checksum = ComputeChecksum(Bytes);
    return Bytes[MarkerAt] == Marker && std::memcmp(&Bytes[ChecksumAt], &checksum, sizeof checksum) == 0;
}
