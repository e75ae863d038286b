/*
 * Loads stored pictures, works out how their levels lie in memory, and gives up pixels and texture
 * together. Load takes the header, the pixels and the palette from the cursor in that order; for
 * unpacked pictures GetDataSize says how many bytes the pixels have. Load and Create both begin
 * with Release, so no texture of an earlier picture stays attached to new pixels.
 */
#include "Rendering/Bitmap_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"

#include <algorithm>
#include <cstring>

namespace {

// With 4 bytes a pixel the first level then has at most 2^30 bytes, and with all smaller levels
// the count still fits the int that SetSize is given.
constexpr int MaxSide = 16384;

constexpr size_t RoundUp(size_t size)
{
    // Up to a multiple of 128: 1 and 128 give 128, 130 gives 256.
    return (size + 127) & ~size_t{ 127 };
}

/// Stored before the pixels.
struct BitmapHeader {
    uint32_t Width, Height, PackedSize;
    uint8_t  Format, SecondFormat, PaletteFormat, Transparency, MipCount, Spare;
    uint16_t Flags;
};
// The header is read as raw bytes, so padding would shift its fields.
static_assert(sizeof(BitmapHeader) == 20);

/// A stored colour as R, G, B, A bytes.
uint32_t DecodePaletteColor(uint8_t kind, uint32_t stored, int index)
{
    // Moves a field to the top of a byte without filling the low bits: five bits of 31 become 248.
    const auto field = [stored](int shift, int bits) { return (stored >> shift & ((1u << bits) - 1)) << (8 - bits); };
    switch (kind) {
    case 1: return field(8, 4) | field(4, 4) << 8 | field(0, 4) << 16 | field(12, 3) << 24;
    // 0xF800 becomes 0xFF0000F8: red 248, and opaque as there is no alpha.
    case 2: return field(11, 5) | field(5, 6) << 8 | field(0, 5) << 16 | 0xFF000000u;
    case 3: return stored;
    // The stored value is ignored and a ramp takes its place: entry 5 is 0x05050505.
    default: return static_cast<uint32_t>(index) * 0x01010101u;
    }
}

}  // namespace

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
    // The product is a double because Index4 has half a byte a pixel. The fraction is cut off: 3 x
    // 3 pixels give 4 bytes.
    const auto size = static_cast<size_t>(static_cast<double>(GetBytePerPixel(Format)) * Width * Height);
    return size >> (2 * level);
}

size_t Bitmap_K::GetDataSize() const
{
    size_t size = GetLevelSize(0);
    for (int level = 1; level <= MipCount; ++level)
        size += RoundUp(GetLevelSize(level));
    return size;
}

std::span<const std::byte> Bitmap_K::GetLevel(int level) const
{
    // An image file is handed over whole and has no levels of its own here.
    if (IsPacked)
        return level == 0 ? std::span<const std::byte>(Pixels) : std::span<const std::byte>();
    size_t start = 0;
    for (int i = 0; i < level; ++i)
        start += RoundUp(GetLevelSize(i));
    const std::span<const std::byte> all(Pixels);
    // A level that would reach past the pixels comes back empty, not shortened.
    return start + GetLevelSize(level) <= all.size() ? all.subspan(start, GetLevelSize(level)) : std::span<const std::byte>();
}

void Bitmap_K::Load(ReadCursor_K& cursor)
{
    const auto header  = cursor.Read<BitmapHeader>();
    const auto format  = static_cast<PixelFormat>(header.Format);
    // Fewer than 16 levels keep the shift in GetLevelSize at 30 or less. Unpacked pixels also need
    // a format with a known size.
    const bool isSized = header.Width <= MaxSide && header.Height <= MaxSide && header.MipCount < 16
                      && (header.PackedSize != 0 || GetBytePerPixel(format) > 0);

    Release();
    Format   = format;
    // With sides of 0, an unpacked picture with a bad header takes no pixel bytes.
    Width    = isSized ? static_cast<int>(header.Width) : 0;
    Height   = isSized ? static_cast<int>(header.Height) : 0;
    MipCount = isSized ? header.MipCount : 0;
    IsPacked = header.PackedSize != 0;
    Kind     = static_cast<Transparency>(header.Transparency);
    Flags    = FlagSet<BitmapFlag>::FromWord(header.Flags);

    size_t size = header.PackedSize;
    if (!IsPacked)
        size = GetDataSize();
    const std::span<const std::byte> bytes = cursor.Take(size);
    Pixels.SetSize(static_cast<int>(bytes.size()));
    std::copy(bytes.begin(), bytes.end(), Pixels.begin());
    Palette.SetSize(GetPalSize(Format));
    cursor.ReadInto(std::span<uint32_t>(Palette));
    for (int i = 0; i < Palette.GetCount(); ++i)
        Palette[i] = DecodePaletteColor(header.PaletteFormat, Palette[i], i);
    // One check after all reading covers header, pixels and palette; what was read is then
    // dropped.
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
    IsPacked                  = false;
    Pixels.Clear();
    Palette.Clear();
}

void Bitmap_K::ReleaseTexture()
{
    // The destructor comes here as well, possibly when there is no renderer.
    if (Texture >= 0 && gData.MainRdr)
        gData.MainRdr->ReleaseTexture(Texture);
    // Makes a second call do nothing.
    Texture = -1;
}
