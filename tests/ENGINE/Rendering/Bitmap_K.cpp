/*
 * Checks bitmaps from loading to saving: stored data good and damaged, palette lookup, drawing
 * with clipping, reading, copying, halving and TGA output. Stored builds the byte image that the
 * loading test reads through a cursor; the other tests create their bitmaps directly and look at
 * single pixels or raw bytes. Expected failures show as a width of 0, a false result or a line on
 * the console.
 */
#include "Rendering/Bitmap_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/File_K.h"
#include "TestConsole.h"

#include <gtest/gtest.h>

#include <cstring>
#include <limits>
#include <vector>

namespace {

/// A stored bitmap of the given bytes.
std::vector<std::byte> Stored(uint32_t width, uint32_t height, uint32_t packedSize, int format, int mips, size_t dataSize)
{
    // The header takes 20 bytes: three 32-bit sizes, then eight single bytes, with the format in
    // bytes 12 and 13 and the mip count in byte 16.
    std::vector<std::byte> bytes(20 + dataSize);
    const uint32_t         sizes[] = { width, height, packedSize };
    std::memcpy(bytes.data(), sizes, 12);
    const int rest[] = { format, format, 3, 1, mips, 4, 20, 0 };
    for (int i = 0; i < 8; ++i)
        bytes[12 + i] = static_cast<std::byte>(rest[i]);
    // Each data byte holds its own offset modulo 256, so a test can tell from a value where a
    // level was read.
    for (size_t i = 0; i < dataSize; ++i)
        bytes[20 + i] = static_cast<std::byte>(i);
    return bytes;
}

constexpr Vec4f White{ 1, 1, 1, 1 };

}  // namespace

TEST(Bitmap, LoadsWhatIsStored)
{
    TestConsole console;
    // The refused cases are one byte short, have sizes whose 32-bit product wraps (0x80000000 * 2
    // gives 0, 0xFFFFFFFF squared gives 1), claim far more packed data than the 64 bytes present,
    // or name a format that isn't accepted.
    const struct {
        uint32_t Width, Height, PackedSize;
        int      Format, Mips;
        size_t   DataSize;
        bool     IsGood;
    } cases[] = {
        { 2, 2, 0, 12, 1, 16 + 128, true },      { 4, 4, 0, 2, 0, 16 + 1024, true },
        { 64, 64, 5000, 14, 5, 5000, true },     { 64, 64, 5000, 14, 5, 4999, false },
        { 0x80000000u, 2, 0, 12, 0, 64, false }, { 0xFFFFFFFFu, 0xFFFFFFFFu, 0, 12, 255, 64, false },
        { 2, 2, 0xFFFFFFFFu, 14, 0, 64, false }, { 2, 2, 0, 9, 0, 64, false },
        { 2, 2, 0, 255, 0, 64, false },
    };
    for (const auto& c : cases) {
        const auto   bytes = Stored(c.Width, c.Height, c.PackedSize, c.Format, c.Mips, c.DataSize);
        ReadCursor_K cursor(bytes);
        Bitmap_K     bitmap;
        bitmap.Load(cursor);
        EXPECT_EQ(bitmap.GetWidth() > 0, c.IsGood) << c.Width << " " << c.Format;
        // Good data loads silently; refused data must leave a message.
        EXPECT_EQ(console.TakeOutput().empty(), c.IsGood);
        if (c.IsGood) {
            EXPECT_EQ(cursor.Left(), 0u);
        }
    }

    const auto   bytes = Stored(2, 2, 0, 12, 1, 144);
    ReadCursor_K cursor(bytes);
    Bitmap_K     bitmap;
    bitmap.Load(cursor);
    ASSERT_EQ(bitmap.GetLevel(1).size(), 4u);
    // Level 0 needs 16 bytes, but level 1 begins at offset 128, and the byte there is 128.
    EXPECT_EQ(bitmap.GetLevel(1)[0], std::byte{ 128 });
}

TEST(Bitmap, FindsPaletteColors)
{
    Bitmap_K bitmap;
    bitmap.Create(3, 3, PixelFormat::Index4);
    // Red is in the lowest byte, so entries 3 and 4 are both red; the entries not listed are 0.
    const uint32_t colors[16] = { 0xFF000000, 0xFFFF0000, 0xFF00FF00, 0xFF0000FF, 0xFF0000FF };
    bitmap.SetPalette(colors);
    bitmap.Fill({ 0.9f, 0.1f, 0, 1 });
    // Two pixels share a byte in this format, hence index 3 in both halves.
    EXPECT_EQ(bitmap.GetPixels()[0], std::byte{ 0x33 }) << "the first of two equal colours";
    EXPECT_EQ(bitmap.ConvertTo32()[0], std::byte{ 0xFF });

    Bitmap_K other;
    other.Create(2, 1, PixelFormat::Index8);
    other.SetPalette(colors);
    const uint32_t pixels[] = { 0xFF10F010, 0xFFF01010 };
    EXPECT_TRUE(other.SetPixels(std::as_bytes(std::span(pixels))));
    // 0xFF10F010 lies nearest to 0xFF00FF00, which is entry 2; the other pixel lies nearest to
    // entry 1.
    EXPECT_EQ(other.GetPixels()[0], std::byte{ 2 });
    EXPECT_EQ(other.GetPixels()[1], std::byte{ 1 });
    // Four bytes can't fill two pixels, so the call is refused.
    EXPECT_FALSE(other.SetPixels(std::as_bytes(std::span(pixels, 1))));
}

TEST(Bitmap, DrawsOnlyInside)
{
    constexpr float nan = std::numeric_limits<float>::quiet_NaN();
    Bitmap_K        bitmap;
    bitmap.Create(4, 4, PixelFormat::R5G6B5);
    // Counts the pixels by their low byte, which is nonzero for white, and clears the bitmap so
    // that the next case starts empty.
    const auto count = [&] {
        int set = 0;
        for (size_t i = 0; i < bitmap.GetPixels().size(); i += 2)
            set += bitmap.GetPixels()[i] != std::byte{ 0 };
        bitmap.Fill({ 0, 0, 0, 0 });
        return set;
    };
    // Both ends of a line belong to it, so 0 to 3 gives 4 pixels. The huge coordinates must be
    // clipped before they become integers, as converting a float that is out of range is
    // undefined; a NaN draws nothing.
    const struct {
        Vec2f From, To;
        int   Pixels;
    } lines[] = {
        { { 0, 0 }, { 3, 3 }, 4 },           { { 1, 1 }, { 1, 1 }, 1 }, { { 0, 2 }, { 3, 2 }, 4 },   { { -1e30f, 1 }, { 1e30f, 1 }, 4 },
        { { -100, -100 }, { 100, 100 }, 4 }, { { 5, 5 }, { 9, 9 }, 0 }, { { nan, 0 }, { 3, 3 }, 0 }, { { 0, -1e9f }, { 0, 1e9f }, 4 },
    };
    for (const auto& line : lines) {
        bitmap.DrawLine(line.From, line.To, White);
        EXPECT_EQ(count(), line.Pixels) << line.From.x << " " << line.To.x;
    }
    // Unlike a line, a rectangle leaves out its far edge: rows 1 and 2 of 4 pixels each make 8.
    bitmap.FillRect({ -5, 1 }, { 1e9f, 3 }, White);
    EXPECT_EQ(count(), 8);
    bitmap.SetPixel(4, 0, White);
    bitmap.SetPixel(0, -1, White);
    EXPECT_EQ(count(), 0);
}

TEST(Bitmap, ReadsAndResizes)
{
    Bitmap_K bitmap;
    bitmap.Create(4, 2, PixelFormat::BGRA);
    bitmap.FillRect({ 0, 0 }, { 2, 1 }, { 1, 0, 0, 1 });
    Vec4f color;
    // A position outside reports false but still gives the nearest pixel, here the red one at (0,
    // 0).
    EXPECT_FALSE(bitmap.GetPixel(-1, 0, color));
    EXPECT_EQ(color.x, 1);
    EXPECT_TRUE(bitmap.GetPixel(3, 1, color));
    EXPECT_EQ(color.w, 0);

    Bitmap_K corner;
    corner.Create(2, 2, PixelFormat::BGRA);
    // The rectangle is cut to the bitmap first, so its corner (0, 0) lands on (0, 0) of the
    // target.
    bitmap.CopyRect(-3, -3, 1000, 1000, corner);
    EXPECT_TRUE(corner.GetPixel(1, 0, color));
    EXPECT_EQ(color.x, 1);
    bitmap.CopyRect(2, 0, 1, 5, corner);

    bitmap.HalveSize();
    EXPECT_EQ(bitmap.GetWidth(), 2);
    EXPECT_EQ(bitmap.GetHeight(), 1);
    EXPECT_TRUE(bitmap.GetPixel(0, 0, color));
    // Two red and two empty pixels average to 510 / 4 = 127.5, which is rounded up to 128.
    EXPECT_FLOAT_EQ(color.x, 128 / 255.0f);
    bitmap.HalveSize();
    EXPECT_EQ(bitmap.GetWidth(), 2) << "one row can't be halved";
}

TEST(Bitmap, WritesPictures)
{
    TestConsole console;
    K_BuildDir("C:\\TEMP");
    Bitmap_K bitmap;
    bitmap.Create(3, 2, PixelFormat::BGR);
    bitmap.Fill({ 0, 0, 1, 1 });
    bitmap.SaveTga("C:\\TEMP\\Picture.TGA");

    File_K file;
    ASSERT_TRUE(file.Open("C:\\TEMP\\Picture.TGA", FileRead));
    // An 18-byte header and 3 * 2 pixels of 3 bytes: the rows of 9 bytes are not padded.
    ASSERT_EQ(file.GetSize(), 18 + 18);
    EXPECT_EQ(file.GetMemory()[12], std::byte{ 3 });
    EXPECT_EQ(file.GetMemory()[16], std::byte{ 24 });
    // In a TGA header this bit says that the top row comes first.
    EXPECT_EQ(file.GetMemory()[17], std::byte{ 32 });
    EXPECT_EQ(file.GetMemory()[18], std::byte{ 255 });

    // The directory doesn't exist, so creating the file fails. The percent signs must come out
    // unchanged, which means the name may not serve as a format string.
    bitmap.SaveTga("C:\\NOWHERE\\%s%n.TGA");
    EXPECT_EQ(console.TakeOutput(), "Unable to create file C:\\NOWHERE\\%s%n.TGA|");
}
