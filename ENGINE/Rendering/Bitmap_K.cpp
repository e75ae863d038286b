#include "Rendering/Bitmap_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/ReadCursor_K.h"
#include "Rendering/Renderer_K.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int MaxSide = 16384;

/// 16-bit formats: how many bits of each colour, and where they begin.
struct PackedRow {
    PixelFormat Format;
    struct Field {
        int Bits, Shift;
    } Red, Green, Blue, Alpha;
};

constexpr PackedRow PackedFormats[] = {
    { PixelFormat::A1R5G5B5, { 5, 10 }, { 5, 5 }, { 5, 0 }, { 1, 15 } },
    { PixelFormat::R5G6B5, { 5, 11 }, { 6, 5 }, { 5, 0 }, { 0, 0 } },
    { PixelFormat::A4R4G4B4, { 4, 8 }, { 4, 4 }, { 4, 0 }, { 4, 12 } },
    { PixelFormat::R5G5B5A1, { 5, 11 }, { 5, 6 }, { 5, 1 }, { 1, 0 } },
};

uint32_t ToByte(float value)
{
    return static_cast<uint32_t>(K_Clamp(value, 0, 1) * 255);
}

constexpr size_t RoundUp(size_t size)
{
    return (size + 127) & ~size_t{ 127 };
}

/// Stored before the pixels.
struct BitmapHeader {
    uint32_t Width, Height, PackedSize;
    uint8_t  Format, SecondFormat, PaletteFormat, Transparency, MipCount, Spare;
    uint16_t Flags;
};
static_assert(sizeof(BitmapHeader) == 20);

} // namespace

float Bitmap_K::GetBytePerPixel(PixelFormat format)
{
    switch (format) {
    case PixelFormat::Index4: return 0.5f;
    case PixelFormat::Index8:
    case PixelFormat::Byte: return 1;
    case PixelFormat::A1R5G5B5:
    case PixelFormat::R5G6B5:
    case PixelFormat::A4R4G4B4:
    case PixelFormat::R5G5B5A1: return 2;
    case PixelFormat::BGR: return 3;
    case PixelFormat::BGRA: return 4;
    default: return 0;
    }
}

int Bitmap_K::GetPalSize(PixelFormat format)
{
    return format == PixelFormat::Index4 ? 16 : format == PixelFormat::Index8 ? 256 : 0;
}

/// Each level has a quarter of the bytes of the one before.
size_t Bitmap_K::GetLevelSize(int level) const
{
    const auto size = static_cast<size_t>(static_cast<double>(GetBytePerPixel(Format)) * Width * Height);
    return size >> (2 * level);
}

std::span<const std::byte> Bitmap_K::GetLevel(int level) const
{
    if (IsPacked)
        return level == 0 ? std::span<const std::byte>(Pixels) : std::span<const std::byte>();
    size_t start = 0;
    for (int i = 0; i < level; ++i)
        start += RoundUp(GetLevelSize(i));
    const std::span<const std::byte> all(Pixels);
    return start + GetLevelSize(level) <= all.size() ? all.subspan(start, GetLevelSize(level)) : std::span<const std::byte>();
}

void Bitmap_K::Load(ReadCursor_K& cursor)
{
    const auto header = cursor.Read<BitmapHeader>();
    const auto format = static_cast<PixelFormat>(header.Format);
    const bool isSized = header.Width <= MaxSide && header.Height <= MaxSide && header.MipCount < 16 &&
                         (header.PackedSize != 0 || GetBytePerPixel(format) > 0);

    Release();
    Format   = format;
    Width    = isSized ? static_cast<int>(header.Width) : 0;
    Height   = isSized ? static_cast<int>(header.Height) : 0;
    MipCount = isSized ? header.MipCount : 0;
    IsPacked = header.PackedSize != 0;
    Kind     = static_cast<Transparency>(header.Transparency);
    Flags    = FlagSet<BitmapFlag>::FromWord(header.Flags);

    size_t size = header.PackedSize;
    if (!IsPacked) {
        size = GetLevelSize(0);
        for (int level = 1; level <= MipCount; ++level)
            size += RoundUp(GetLevelSize(level));
    }
    const std::span<const std::byte> bytes = cursor.Take(size);
    Pixels.SetSize(static_cast<int>(bytes.size()));
    std::copy(bytes.begin(), bytes.end(), Pixels.begin());
    Palette.SetSize(GetPalSize(Format));
    cursor.ReadInto(std::span<uint32_t>(Palette));
    if (!isSized || cursor.Failed()) {
        Console_K::PrintError("Bitmap %s is damaged", GetName().c_str());
        Release();
    }
}

void Bitmap_K::Create(int width, int height, PixelFormat format)
{
    Release();
    Width  = width;
    Height = height;
    Format = format;
    Pixels.SetSize(static_cast<int>(GetLevelSize(0)));
    Palette.SetSize(GetPalSize(format));
}

void Bitmap_K::Release()
{
    ReleaseTexture();
    Width = Height = MipCount = 0;
    IsPacked = false;
    Pixels.Clear();
    Palette.Clear();
}

void Bitmap_K::ReleaseTexture()
{
    if (Texture >= 0 && gData.MainRdr)
        gData.MainRdr->ReleaseTexture(Texture);
    Texture = -1;
}

void Bitmap_K::WritePixel(std::byte* place, const Vec4f& color) const
{
    const uint32_t red = ToByte(color.x), green = ToByte(color.y), blue = ToByte(color.z), alpha = ToByte(color.w);
    if (Format == PixelFormat::BGRA || Format == PixelFormat::BGR) {
        const uint32_t word = blue | green << 8 | red << 16 | alpha << 24;
        std::memcpy(place, &word, Format == PixelFormat::BGR ? 3 : 4);
        return;
    }
    for (const PackedRow& row : PackedFormats) {
        if (row.Format != Format)
            continue;
        const auto field = [](uint32_t byte, PackedRow::Field f) { return byte >> (8 - f.Bits) << f.Shift; };
        const auto word  = static_cast<uint16_t>(field(red, row.Red) | field(green, row.Green) | field(blue, row.Blue) |
                                                 field(alpha, row.Alpha));
        std::memcpy(place, &word, 2);
    }
}

void Bitmap_K::Fill(const Vec4f& color)
{
    const auto step = static_cast<size_t>(GetBytePerPixel(Format));
    if (step < 2 || IsPacked)
        return;
    for (size_t i = 0; i + step <= GetLevelSize(0); i += step)
        WritePixel(&Pixels[i], color);
}

void Bitmap_K::SetPixel(int x, int y, const Vec4f& color)
{
    const auto step = static_cast<size_t>(GetBytePerPixel(Format));
    if (step >= 2 && !IsPacked && x >= 0 && x < Width && y >= 0 && y < Height)
        WritePixel(&Pixels[(static_cast<size_t>(y) * Width + x) * step], color);
}
