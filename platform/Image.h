#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace platform {

/// Texel layouts, named from the highest bits to the lowest of a little-endian word: A8R8G8B8 lies in memory as B, G, R, A.
enum class TextureFormat : uint8_t {
    A8R8G8B8,
    X8R8G8B8,  ///< alpha reads as 1
    A1R5G5B5,
    R5G6B5,
    A4R4G4B4,
    V8U8,  ///< two signed bytes, U first: -1 to 1 in red and green
    Dxt1,  ///< blocks of 4 x 4 texels, 8 bytes
    Dxt3,  ///< 16 bytes
    Dxt5,  ///< 16 bytes
};

bool IsBlockFormat(TextureFormat format);

/// Bytes of a row of texels; of a row of blocks for the Dxt formats.
int RowBytes(TextureFormat format, int width);

/// Bytes of one level.
size_t LevelBytes(TextureFormat format, int width, int height);

/// A picture in memory, rows from the top, with the smaller levels that belong to it.
struct Image {
    TextureFormat                       Format = TextureFormat::A8R8G8B8;
    int                                 Width  = 0;
    int                                 Height = 0;
    std::vector<std::vector<std::byte>> Levels;  ///< each half as wide and high as the one before, at least 1

    /// As A8R8G8B8, whatever it was.
    Image Expanded() const;

    /// With exactly `count` levels (no more than fit): missing ones are made with a box filter.
    Image WithLevels(int count) const;

    /// Without its `count` largest levels.
    Image Reduced(int count) const;
};

/// Reads a DDS, TGA, BMP or PNG file. Empty when it is none of them, or damaged.
std::optional<Image> ReadImage(std::span<const std::byte> file);

/// The file of a picture. The kind follows the name's extension: .png, .bmp, else TGA.
std::vector<std::byte> WriteImage(const Image& image, std::string_view fileName);

}  // namespace platform
