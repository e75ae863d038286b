// What is done to pixels on the processor: drawing, reading, resizing, and pictures written to disk.

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"
#include "Rendering/Bitmap_K.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <utility>

namespace {

/// 16-bit formats: how many bits of each colour, and where they begin.
struct PackedRow {
    PixelFormat Format;
    struct Field {
        int Bits, Shift;
    } Red, Green, Blue, Alpha;
};

// A field of 0 bits needs no special case when packing: a byte shifted right by 8 leaves 0.
constexpr PackedRow PackedFormats[] = {
    { PixelFormat::A1R5G5B5, { 5, 10 }, { 5, 5 }, { 5, 0 }, { 1, 15 } },
    { PixelFormat::R5G6B5, { 5, 11 }, { 6, 5 }, { 5, 0 }, { 0, 0 } },
    { PixelFormat::A4R4G4B4, { 4, 8 }, { 4, 4 }, { 4, 0 }, { 4, 12 } },
    { PixelFormat::R5G5B5A1, { 5, 11 }, { 5, 6 }, { 5, 1 }, { 1, 0 } },
};

// Null also serves as the answer that a format isn't one of the 16-bit ones.
const PackedRow* FindPacked(PixelFormat format)
{
    const auto row =
        std::find_if(std::begin(PackedFormats), std::end(PackedFormats), [format](const PackedRow& r) { return r.Format == format; });
    return row == std::end(PackedFormats) ? nullptr : row;
}

uint32_t ToByte(float value)
{
    // The fraction is cut off, not rounded: 0.5 gives 127. Values outside 0 to 1 are clamped
    // first.
    return static_cast<uint32_t>(K_Clamp(value, 0, 1) * 255);
}

uint32_t ToRgba(const Vec4f& color)
{
    // Red is the lowest byte, so opaque red is 0xFF0000FF. GetByte counts the channels in the same
    // order.
    return ToByte(color.x) | ToByte(color.y) << 8 | ToByte(color.z) << 16 | ToByte(color.w) << 24;
}

uint32_t GetByte(uint32_t word, int index)
{
    return word >> (8 * index) & 0xFF;
}

bool IsTrueColor(PixelFormat format)
{
    return format == PixelFormat::BGRA || format == PixelFormat::BGR;
}

int Truncate(float value)
{
    // Converting a float that doesn't fit an int is undefined in C++, so huge coordinates are cut
    // down first.
    constexpr float limit = 1 << 20;  // far outside any picture
    return static_cast<int>(K_Clamp(value, -limit, limit));
}

/// Moves an end of a line to where the line comes in between 0 and the limit of one axis.
void ClipEnd(Vec2f& end, const Vec2f& other, float Vec2f::*axis, float Vec2f::*across, float limit)
{
    const float edge = K_Clamp(end.*axis, 0, limit);
    if (edge == end.*axis)
        return;
    // ClipLine has already refused lines that lie wholly on one side, so an end outside differs
    // from the other end and the divisor isn't 0. From (-10, 0) to (10, 20) the share is 10 / 20,
    // which moves the first end to (0, 10).
    const double share = (double(edge) - end.*axis) / (double(other.*axis) - end.*axis);
    end.*across        = static_cast<float>(end.*across + share * (double(other.*across) - end.*across));
    end.*axis          = edge;
}

/// The part of a line that lies in a picture; false when there is none.
bool ClipLine(Vec2f& from, Vec2f& to, const Vec2f& limit)
{
    // The second axis works on the ends that the first has already moved, so a line that misses a
    // corner is found out there.
    for (const auto& [axis, across] : { std::pair(&Vec2f::x, &Vec2f::y), std::pair(&Vec2f::y, &Vec2f::x) }) {
        const auto [low, high] = std::minmax(from.*axis, to.*axis);
        // Written as a negation so that a coordinate that is not a number fails too.
        if (!(high >= 0 && low <= limit.*axis))
            return false;
        ClipEnd(from, to, axis, across, limit.*axis);
        ClipEnd(to, from, axis, across, limit.*axis);
    }
    return true;
}

}  // namespace

// ---- Palette -----------------------------------------------------------------------------------

void Bitmap_K::SetPalette(std::span<const uint32_t> colors)
{
    // Surplus colours are ignored; with too few, the remaining entries keep their values.
    std::copy_n(colors.begin(), std::min<size_t>(colors.size(), Palette.GetCount()), Palette.begin());
}

// Compares squared distances over all four channels, so alpha weighs as much as a colour.
int Bitmap_K::FindNearestColor(uint32_t rgba) const
{
    int best         = 255;
    int bestDistance = std::numeric_limits<int>::max();
    for (int i = 0; i < Palette.GetCount(); ++i) {
        int distance = 0;
        for (int channel = 0; channel < 4; ++channel) {
            // Both bytes are made signed first, as the difference may be negative.
            const int difference = static_cast<int>(GetByte(Palette[i], channel)) - static_cast<int>(GetByte(rgba, channel));
            distance += difference * difference;
        }
        // Among equally near colours the lowest index wins.
        if (distance < bestDistance) {
            best         = i;
            bestDistance = distance;
        }
    }
    return best;
}

// ---- Writing -----------------------------------------------------------------------------------

size_t Bitmap_K::GetPixelSize() const
{
    // Palette formats, Byte and image files give 0, which the callers take as a sign to leave the
    // pixels alone or go another way.
    return IsPacked || !(IsTrueColor(Format) || FindPacked(Format)) ? 0 : static_cast<size_t>(GetBytePerPixel(Format));
}

uint32_t Bitmap_K::ColorToPixel(const Vec4f& color) const
{
    const uint32_t rgba = ToRgba(color);
    // Red and blue change places, since these formats store blue first. The alpha on top is lost
    // for BGR, where callers copy just 3 bytes.
    if (IsTrueColor(Format))
        return GetByte(rgba, 2) | GetByte(rgba, 1) << 8 | GetByte(rgba, 0) << 16 | GetByte(rgba, 3) << 24;
    if (const PackedRow* row = FindPacked(Format)) {
        // Keeps the top bits of a channel and moves them to their place: red 255 in R5G6B5 becomes
        // 31 << 11, or 0xF800.
        const auto pack = [rgba](int channel, PackedRow::Field f) { return GetByte(rgba, channel) >> (8 - f.Bits) << f.Shift; };
        return pack(0, row->Red) | pack(1, row->Green) | pack(2, row->Blue) | pack(3, row->Alpha);
    }
    return static_cast<uint32_t>(FindNearestColor(rgba));
}

bool Bitmap_K::SetPixels(std::span<const std::byte> pixels)
{
    const std::span<std::byte> target = Pixels;
    // Outside Index8 the source must cover all stored bytes, smaller levels included.
    if (Format != PixelFormat::Index8) {
        if (pixels.size() < target.size())
            return false;
        std::copy_n(pixels.begin(), target.size(), target.begin());
        return true;
    }

    // One byte a pixel in the bitmap, four in the source. Just the first level is written.
    const size_t count = GetLevelSize(0);
    if (pixels.size() < count * 4)
        return false;
    for (size_t i = 0; i < count; ++i) {
        uint32_t rgba;
        // Copied through memcpy because the bytes needn't be aligned for a uint32_t.
        std::memcpy(&rgba, &pixels[i * 4], 4);
        target[i] = static_cast<std::byte>(FindNearestColor(rgba));
    }
    return true;
}

void Bitmap_K::Fill(const Vec4f& color)
{
    if (IsPacked)
        return;
    const uint32_t pixel = ColorToPixel(color);
    if (const size_t step = GetPixelSize()) {
        // Stops at the end of the first level; smaller levels keep their old pixels.
        for (size_t i = 0; i + step <= GetLevelSize(0); i += step)
            std::memcpy(&Pixels[i], &pixel, step);
    } else if (GetPalSize(Format) != 0) {
        // Index4 needs the index in both halves of the byte: 5 becomes 0x55.
        const uint32_t both = Format == PixelFormat::Index4 ? pixel << 4 | pixel : pixel;
        std::ranges::fill(GetPixels(), static_cast<std::byte>(both));
    }
}

void Bitmap_K::SetPixel(int x, int y, const Vec4f& color)
{
    const size_t step = GetPixelSize();
    // FillRect and DrawLine rely on this check, as they call SetPixel for each pixel.
    if (step == 0 || x < 0 || x >= Width || y < 0 || y >= Height)
        return;
    const uint32_t pixel = ColorToPixel(color);
    // Copies the low bytes of the word on a little-endian machine. The row is widened before the
    // multiplication, so the offset is worked out in size_t.
    std::memcpy(&Pixels[(static_cast<size_t>(y) * Width + x) * step], &pixel, step);
}

bool Bitmap_K::IsPixel(int x, int y, const Vec4f& color) const
{
    const size_t step = GetPixelSize();
    if (step == 0 || x < 0 || x >= Width || y < 0 || y >= Height)
        return false;
    const uint32_t pixel = ColorToPixel(color);
    // The colour is converted before comparing, so near ones can match: in R5G6B5 red 1.0 and red
    // 0.98 are both stored as 31.
    return std::memcmp(&Pixels[(static_cast<size_t>(y) * Width + x) * step], &pixel, step) == 0;
}

void Bitmap_K::FillRect(const Vec2f& from, const Vec2f& to, const Vec4f& color)
{
    // Right and bottom are left out: from 0 to 2 covers columns 0 and 1. A reversed rectangle
    // fills nothing.
    const int left = std::max(Truncate(from.x), 0), right = std::min(Truncate(to.x), Width);
    const int top = std::max(Truncate(from.y), 0), bottom = std::min(Truncate(to.y), Height);
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x)
            SetPixel(x, y, color);
}

void Bitmap_K::DrawLine(const Vec2f& from, const Vec2f& to, const Vec4f& color)
{
    Vec2f start = from, end = to;
    // The limits are the last column and row, not the size, because both ends of the line are
    // drawn.
    if (!FindPacked(Format) || !ClipLine(start, end, { static_cast<float>(Width - 1), static_cast<float>(Height - 1) }))
        return;

    int       x = Truncate(start.x), y = Truncate(start.y);
    const int lastX = Truncate(end.x), lastY = Truncate(end.y);
    // The way in y is kept negative, so one error value can weigh both axes against each other.
    const int wayX = std::abs(lastX - x), wayY = -std::abs(lastY - y);
    const int stepX = x < lastX ? 1 : -1, stepY = y < lastY ? 1 : -1;
    // Bresenham's line. From (0, 0) to (3, 1) the error starts at 3 - 1 = 2, and the pixels are
    // (0, 0), (1, 0), (2, 1) and (3, 1).
    for (int error = wayX + wayY;;) {
        SetPixel(x, y, color);
        // Tested after drawing, so a line whose ends are the same pixel still shows one.
        if (x == lastX && y == lastY)
            return;
        // Taken before either step, so that the step in x doesn't influence the choice for y. Both
        // may happen in one pass, which gives a diagonal step.
        const int doubled = 2 * error;
        if (doubled >= wayY) {
            error += wayY;
            x += stepX;
        }
        if (doubled <= wayX) {
            error += wayX;
            y += stepY;
        }
    }
}

// ---- Reading and resizing ------------------------------------------------------------------------

bool Bitmap_K::GetPixel(int x, int y, Vec4f& color) const
{
    // Here color is left as it was. For a place outside the picture, the result is false too, but
    // color gets the nearest pixel.
    if (!IsTrueColor(Format) || IsPacked || Width <= 0 || Height <= 0)
        return false;

    const int              column = std::clamp(x, 0, Width - 1), row = std::clamp(y, 0, Height - 1);
    const size_t           step = GetPixelSize();
    // BGR fills just three bytes, so alpha stays at 255.
    std::array<uint8_t, 4> bytes{ 0, 0, 0, 255 };
    std::memcpy(bytes.data(), &Pixels[(static_cast<size_t>(row) * Width + column) * step], step);
    color = { bytes[2] / 255.0f, bytes[1] / 255.0f, bytes[0] / 255.0f, bytes[3] / 255.0f };
    return x == column && y == row;
}

Vec4f Bitmap_K::AverageArea(const Vec2f& from, const Vec2f& to) const
{
    Vec4f     sum{ 0, 0, 0, 0 };
    float     total = 0;
    const int right = std::min(Truncate(std::ceil(to.x)), Width), bottom = Truncate(std::ceil(to.y));
    for (int y = std::max(Truncate(from.y), 0); y < bottom; ++y) {
        // The part of the row that lies in the area: from 0.5 to 2, row 0 counts 0.5 and row 1
        // counts 1.
        const float height = std::min(static_cast<float>(y + 1), to.y) - std::max(static_cast<float>(y), from.y);
        for (int x = std::max(Truncate(from.x), 0); x < right; ++x) {
            // The covered share of the pixel. When 3 columns shrink to 2, the first new one takes
            // column 0 with weight 1 and column 1 with weight 0.5.
            const float weight = height * (std::min(static_cast<float>(x + 1), to.x) - std::max(static_cast<float>(x), from.x));
            Vec4f       pixel;
            GetPixel(x, std::min(y, Height - 1), pixel);
            sum = { sum.x + pixel.x * weight, sum.y + pixel.y * weight, sum.z + pixel.z * weight, sum.w + pixel.w * weight };
            total += weight;
        }
    }
    // Rounded to a whole 255th because ToByte cuts off: a mean of 127.6 is stored as 128. An area
    // without pixels gives 0 in all channels.
    const auto average = [total](float channel) { return total > 0 ? std::round(channel * 255 / total) / 255 : 0.0f; };
    return { average(sum.x), average(sum.y), average(sum.z), average(sum.w) };
}

void Bitmap_K::HalveSize()
{
    // With a side of 1, half would be 0, so such a picture stays as it is.
    if (!IsTrueColor(Format) || IsPacked || Width < 2 || Height < 2)
        return;
    // The average needs the old pixels until the end, so the result is built in a second bitmap
    // and moved over afterwards.
    Bitmap_K half;
    half.Create(Width / 2, Height / 2, Format);
    CopyResized(half);
    Width    = half.Width;
    Height   = half.Height;
    MipCount = 0;
    Pixels   = std::move(half.Pixels);
    // The texture still has the old size; without a number, the bitmap counts as having none yet.
    ReleaseTexture();
}

void Bitmap_K::CopyRect(int x0, int y0, int x1, int y1, Bitmap_K& target) const
{
    K_Assert(Format == target.Format, "GetFormat()==dBitmap->GetFormat()");
    // Counted in bits because an Index4 pixel has 4, which is no whole number of bytes.
    const size_t bits = static_cast<size_t>(GetBytePerPixel(Format) * 8);
    if (IsPacked || target.IsPacked || bits == 0)
        return;

    x0               = std::max(x0, 0);
    y0               = std::max(y0, 0);
    // Cut to both pictures. It can come out negative when the rectangle lies outside, hence the
    // test before memcpy; a negative height simply ends the loop.
    const int width  = std::min({ x1, Width, x0 + target.Width }) - x0;
    const int height = std::min({ y1, Height, y0 + target.Height }) - y0;
    for (int y = 0; y < height; ++y) {
        const size_t source = (static_cast<size_t>(y0 + y) * Width + x0) * bits;
        const size_t place  = static_cast<size_t>(y) * target.Width * bits;
        if (bits >= 8) {
            if (width > 0)
                std::memcpy(&target.Pixels[place / 8], &Pixels[source / 8], width * bits / 8);
            continue;
        }
        for (int x = 0; x < width; ++x) {  // two pixels a byte, the first in the high half
            // At 4 bits a pixel, a bit offset divided by 4 is a pixel number, and half of that is
            // its byte.
            const size_t from = source / 4 + x, to = place / 4 + x;
            if (from / 2 >= GetLevelSize(0) || to / 2 >= target.GetLevelSize(0))
                break;  // the last pixel of an odd number has no byte
            const auto half = from % 2 ? Pixels[from / 2] & std::byte{ 0xF } : Pixels[from / 2] >> 4;
            std::byte& byte = target.Pixels[to / 2];
            byte            = to % 2 ? (byte & std::byte{ 0xF0 }) | half : (byte & std::byte{ 0xF }) | half << 4;
        }
    }
}

void Bitmap_K::CopyResized(Bitmap_K& target) const
{
    K_Assert(Format == target.Format, "GetFormat()==dBitmap->GetFormat()");
    // Equal sizes are copied unchanged, which also serves the formats that can't be averaged.
    if (Width == target.Width && Height == target.Height) {
        CopyRect(0, 0, Width, Height, target);
        return;
    }
    if (!IsTrueColor(Format) || IsPacked)
        return;
    // How many source pixels one target pixel spans. From 4 columns to 2 the step is 2, and target
    // column 1 averages source columns 2 and 3.
    const float stepX = static_cast<float>(Width) / static_cast<float>(target.Width);
    const float stepY = static_cast<float>(Height) / static_cast<float>(target.Height);
    for (int y = 0; y < target.Height; ++y)
        for (int x = 0; x < target.Width; ++x)
            target.SetPixel(x, y, AverageArea({ x * stepX, y * stepY }, { (x + 1) * stepX, (y + 1) * stepY }));
}

DynArray_K<std::byte> Bitmap_K::ConvertTo32() const
{
    DynArray_K<std::byte>  result;
    const PackedRow* const packed = FindPacked(Format);
    if (IsPacked || !(packed || IsTrueColor(Format) || GetPalSize(Format) != 0))
        return result;

    const size_t count = static_cast<size_t>(Width) * Height;
    result.SetSize(static_cast<int>(count * 4));
    for (size_t i = 0; i < count; ++i) {
        // Opaque from the start: a BGR pixel overwrites the lower three bytes and leaves alpha at
        // 255.
        uint32_t word = 0xFF000000u;
        if (Format == PixelFormat::Index4) {
            if (i / 2 >= GetLevelSize(0))
                break;  // the last pixel of an odd number has no byte
            word = Palette[static_cast<int>(Pixels[i / 2] >> (i % 2 ? 4 : 0) & std::byte{ 0xF })];
        } else if (Format == PixelFormat::Index8) {
            word = Palette[static_cast<int>(Pixels[i])];
        } else if (IsTrueColor(Format)) {
            std::memcpy(&word, &Pixels[i * GetPixelSize()], GetPixelSize());
        } else {
            uint16_t pixel;
            std::memcpy(&pixel, &Pixels[i * 2], 2);
            const auto     unpack = [pixel](PackedRow::Field f) { return (pixel >> f.Shift & ((1u << f.Bits) - 1)) << (8 - f.Bits); };
            // Without alpha bits a pixel is opaque. A single set bit has to become 255, as unpack
            // would give just 128; a clear one stays 0.
            const uint32_t alpha  = packed->Alpha.Bits == 0                          ? 255
                                  : packed->Alpha.Bits == 1 && unpack(packed->Alpha) ? 255
                                                                                     : unpack(packed->Alpha);
            word                  = unpack(packed->Red) | unpack(packed->Green) << 8 | unpack(packed->Blue) << 16 | alpha << 24;
        }
        std::memcpy(&result[i * 4], &word, 4);
    }
    return result;
}

// ---- Files ---------------------------------------------------------------------------------------

void Bitmap_K::SaveTga(std::string_view path) const
{
    // Formats without a whole pixel size write no file. Just the first level is saved.
    if (const size_t size = GetPixelSize())
        K_WriteTga(path, GetLevel(0), Width, Height, static_cast<int>(size * 8));
}

void K_WriteTga(std::string_view path, std::span<const std::byte> pixels, int width, int height, int bitsPerPixel)
{
    constexpr uint8_t             trueColor = 2, fromTopLeft = 32;
    const auto                    low    = [](int value) { return static_cast<uint8_t>(value); };
    const auto                    high   = [](int value) { return static_cast<uint8_t>(value >> 8); };
    // Sizes are stored with the low byte first: a width of 300 becomes 44 and 1.
    const std::array<uint8_t, 18> header = {
        0, 0, trueColor, 0, 0, 0, 0, 0, 0, 0, 0, 0, low(width), high(width), low(height), high(height), low(bitsPerPixel), fromTopLeft,
    };

    // Never more than the span holds. The width is widened first, so the product is worked out in
    // size_t.
    const size_t size = std::min(pixels.size(), static_cast<size_t>(width) * height * bitsPerPixel / 8);
    File_K       file;
    // The first step that fails ends the chain, and a failed Close counts as well, so all failures
    // share one message.
    if (!file.Open(path, FileWriteNew) || file.Write(header.data(), header.size()) != header.size()
        || file.Write(pixels.data(), size) != size || !file.Close())
        Console_K::Print("Unable to create file %s", std::string(path).c_str());
}
