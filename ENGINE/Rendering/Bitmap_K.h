#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Resources/ResourceObject_K.h"

#include <cstdint>
#include <span>
#include <string_view>

enum class PixelFormat : uint8_t {
    Index4   = 1,  ///< two palette indices a byte
    Index8   = 2,
    A1R5G5B5 = 7,  ///< 16 bits, from the highest to the lowest
    R5G6B5   = 8,
    A4R4G4B4 = 10,
    R5G5B5A1 = 11,
    BGRA     = 12,  ///< bytes
    BGR      = 13,
    File     = 14,  ///< the pixels are an image file
    Byte     = 15,
};

enum class BitmapFlag : uint16_t {
    Filtered = 0x4,   ///< sampled between its texels
    RunTime  = 0x8,   ///< made by the engine itself
    Default  = 0x10,  ///< the tools set it on every picture; only kept
};

/// What the pixels let through. Materials take their class from their first texture.
enum class Transparency : uint8_t { None = 0, Masked = 1, Blended = 2 };

/// A picture: a stored resource, or made at run time. The renderer makes its texture when it is first drawn.
class Bitmap_K : public ResourceObject_K {
public:
    static constexpr uint16_t NoTexture = 0xFFFF;

    ~Bitmap_K() override { ReleaseTexture(); }

    void Load(ReadCursor_K& cursor) override;
    void ReleaseData() override { Release(); }

    /// Empties the bitmap and gives it a size, with all its pixels 0.
    void Create(int width, int height, PixelFormat format);
    /// Without pixels and texture; the format stays.
    void Release();
    void ReleaseTexture();

    int         GetWidth() const { return Width; }
    int         GetHeight() const { return Height; }
    PixelFormat GetFormat() const { return Format; }

    static float GetBytePerPixel(PixelFormat format);  ///< 0 for what has no fixed size or isn't a format
    static int   GetPalSize(PixelFormat format);       ///< entries

    /// Bytes of all levels as they are stored.
    size_t GetDataSize() const;
    /// The pixels of a level, 0 being the picture itself: rows from the top, without gaps.
    std::span<const std::byte> GetLevel(int level) const;
    std::span<std::byte>       GetPixels() { return std::span(Pixels).first(GetLevelSize(0)); }

    /// R, G, B, A bytes of each colour.
    void SetPalette(std::span<const uint32_t> colors);
    /// Pixels in the bitmap's format. For Index8 they are R, G, B, A bytes: each takes the nearest colour of the palette.
    /// False, and nothing changes, when there are too few.
    bool SetPixels(std::span<const std::byte> pixels);

    // Drawing. Colours are R, G, B, A from 0 to 1. What lies outside the picture is left out.
    void Fill(const Vec4f& color);
    void SetPixel(int x, int y, const Vec4f& color);       ///< only with 16, 24 or 32 bits a pixel
    bool IsPixel(int x, int y, const Vec4f& color) const;  ///< has that colour, as far as the format tells colours apart
    void FillRect(const Vec2f& from, const Vec2f& to, const Vec4f& color);
    void DrawLine(const Vec2f& from, const Vec2f& to, const Vec4f& color);  ///< only with 16 bits a pixel

    // Reading and resizing. Only with 24 or 32 bits a pixel.
    /// The nearest pixel of the picture, false when the place lies outside.
    bool  GetPixel(int x, int y, Vec4f& color) const;
    Vec4f AverageArea(const Vec2f& from, const Vec2f& to) const;
    void  HalveSize();  ///< the smaller levels are lost

    /// Into the upper left corner of a bitmap of the same format.
    void CopyRect(int x0, int y0, int x1, int y1, Bitmap_K& target) const;
    /// The whole picture in the size of a bitmap of the same format.
    void CopyResized(Bitmap_K& target) const;
    /// The picture as R, G, B, A bytes, in the order of the format for 24 and 32 bits; empty when it can't be read here.
    DynArray_K<std::byte> ConvertTo32() const;
    void                  SaveTga(std::string_view path) const;

    FlagSet<BitmapFlag> Flags{ BitmapFlag::Filtered, BitmapFlag::Default };
    Transparency        Kind     = Transparency::None;
    int                 MipCount = 0;      ///< smaller levels after the first
    int16_t             Texture  = -1;     ///< the renderer's number of the texture; -1: none yet
    bool                IsPacked = false;  ///< the pixels are an image file, which the renderer reads

private:
    size_t   GetLevelSize(int level) const;
    size_t   GetPixelSize() const;  ///< bytes; 0 for pixels that can't be written one by one
    uint32_t ColorToPixel(const Vec4f& color) const;
    int      FindNearestColor(uint32_t rgba) const;

    int                   Width  = 0;
    int                   Height = 0;
    PixelFormat           Format = PixelFormat::BGRA;
    DynArray_K<std::byte> Pixels;   ///< each level begins at a multiple of 128
    DynArray_K<uint32_t>  Palette;  ///< R, G, B, A bytes
};

/// Writes an uncompressed picture: rows from the top, 16, 24 or 32 bits a pixel.
void K_WriteTga(std::string_view path, std::span<const std::byte> pixels, int width, int height, int bitsPerPixel);
