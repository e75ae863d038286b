/*
 * Checks picture files in memory: what WriteImage makes must come back from ReadImage, damaged
 * data must be refused, and packed TGA and compressed DDS must unfold to known bytes. The small
 * builders at file level make the pixels and headers the tests start from. Expected pixels are
 * listed as blue, green, red, alpha.
 */
#include "platform/Image.h"

#include <gtest/gtest.h>

#include <cstring>

namespace platform {

static std::vector<std::byte> Bytes(std::initializer_list<int> values)
{
    std::vector<std::byte> out;
    for (int value : values)
        out.push_back(static_cast<std::byte>(value));
    return out;
}

static Image Checkers(int width, int height)
{
    Image image{ TextureFormat::A8R8G8B8, width, height, {} };
    image.Levels.emplace_back(LevelBytes(image.Format, width, height));
    // Steps of 7, cut to a byte, repeat only after 256 bytes, so in the 5 by 3 image each byte is
    // different and a swapped row or channel shows.
    for (size_t i = 0; i < image.Levels[0].size(); ++i)
        image.Levels[0][i] = static_cast<std::byte>(i * 7);
    return image;
}

TEST(Image, WhatIsWrittenIsRead)
{
    const Image image = Checkers(5, 3);
    for (const char* name : { "a.png", "a.TGA", "a.bmp" }) {
        const auto read = ReadImage(WriteImage(image, name));
        ASSERT_TRUE(read) << name;
        EXPECT_EQ(read->Width, 5);
        EXPECT_EQ(read->Height, 3);
        const bool hasAlpha = std::strcmp(name, "a.bmp") != 0;
        for (size_t i = 0; i < image.Levels[0].size(); ++i) {
            // Each fourth byte is alpha, which comes back from a BMP as 255.
            const std::byte wanted = i % 4 == 3 && !hasAlpha ? std::byte{ 255 } : image.Levels[0][i];
            ASSERT_EQ(read->Levels[0][i], wanted) << name << i;
        }
    }
}

TEST(Image, DamagedFilesAreRefused)
{
    const Image image = Checkers(16, 16);
    for (const char* name : { "a.png", "a.tga", "a.bmp" }) {
        std::vector<std::byte> file = WriteImage(image, name);
        // The header survives the cut and only the later data is gone, so the reader has to notice
        // the missing pixels.
        file.resize(file.size() / 2);
        EXPECT_FALSE(ReadImage(file)) << name;
    }
    EXPECT_FALSE(ReadImage({}));
    EXPECT_FALSE(ReadImage(std::vector<std::byte>(200)));
}

TEST(Image, PackedTgaRunsAreWrittenOut)
{
    // After the 18 bytes of header, 0x81 repeats the next pixel 2 times and 0x00 takes 1 pixel as
    // it is; alpha is filled with 255.
    auto       file  = Bytes({ 0, 0, 10, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 1, 0, 24, 0x20, 0x81, 1, 2, 3, 0x00, 4, 5, 6 });
    const auto image = ReadImage(file);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->Levels[0], Bytes({ 1, 2, 3, 255, 1, 2, 3, 255, 4, 5, 6, 255 }));
}

static std::vector<std::byte> DdsHeader(int width, int height, int levels, uint32_t flags, uint32_t fourCc)
{
    std::vector<std::byte> file(128);
    // Offsets count from the start of the file, signature included.
    const auto             put = [&](size_t offset, uint32_t value) { std::memcpy(&file[offset], &value, 4); };
    put(0, 0x20534444);
    put(12, height);
    put(16, width);
    put(28, levels);
    put(80, flags);
    put(84, fourCc);
    return file;
}

TEST(Image, DdsBlocksExpandAndShrink)
{
    std::vector<std::byte> file = DdsHeader(4, 4, 1, 4, 0x35545844);
    // Alpha 255 everywhere but the first texel, which takes the second value; colours red, then blue.
    const auto block = Bytes({ 255, 0, 1, 0, 0, 0, 0, 0, 0x00, 0xF8, 0x1F, 0x00, 0x01, 0, 0, 0 });
    file.insert(file.end(), block.begin(), block.end());
    const auto image = ReadImage(file);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->Format, TextureFormat::Dxt5);

    const Image plain = image->Expanded();
    EXPECT_EQ(std::vector(plain.Levels[0].begin(), plain.Levels[0].begin() + 8), Bytes({ 255, 0, 0, 0, 0, 0, 255, 255 }));

    const Image levels = image->WithLevels(9);
    // 4, 2 and 1 make three levels; asking for 9 adds no more.
    ASSERT_EQ(levels.Levels.size(), 3u);
    EXPECT_EQ(levels.Levels[1].size(), 16u);
    // Byte 2 is red: 3 * 255 / 4 = 191. The clear blue texel counts as much as the others, so
    // alpha does not weigh in.
    EXPECT_EQ(std::to_integer<int>(levels.Levels[1][2]), 191);  // three reds of four

    const Image small = image->Reduced(1);
    EXPECT_EQ(small.Width, 2);
    EXPECT_EQ(small.Levels[0], levels.Levels[1]);
    // Halving stops at a width of 1, however many steps are asked for.
    EXPECT_EQ(image->Reduced(7).Width, 1);
}

}  // namespace platform
