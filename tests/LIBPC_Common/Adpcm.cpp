/*
 * Decodes hand-made blocks of 36 bytes for each channel, which give 64 samples each, and checks
 * where decoding stops.
 */
#include "LIBPC_Common/Adpcm.h"

#include <gtest/gtest.h>

#include <array>

TEST(Adpcm, UnpacksMonoAndStereo)
{
    std::array<std::byte, 72> block{};
    block[0]                        = std::byte{ 100 };
    block[4]                        = std::byte{ 0x87 };  // 7, then -0 of a larger step
    const std::vector<int16_t> mono = Adpcm::Decode(std::span(block).first(36), 1);
    ASSERT_EQ(mono.size(), 64u);
    EXPECT_EQ(mono[0], 100);
    EXPECT_EQ(mono[1], 100 + 11);  // 7/8 + 7 + 7/2 + 7/4
    EXPECT_EQ(mono[2], 111 - 2);   // 16/8

    block                             = {};
    // Both channel headers come first, 4 bytes each, then 4 bytes of codes for each in turn.
    // Samples come out left, right, left, right. Code 4 at the smallest step adds 7/8 + 7 = 7, so
    // 50 becomes 57.
    block[4]                          = std::byte{ 50 };    // right: first sample
    block[12]                         = std::byte{ 0x04 };  // right: the first code
    const std::vector<int16_t> stereo = Adpcm::Decode(block, 2);
    ASSERT_EQ(stereo.size(), 128u);
    EXPECT_EQ(stereo[1], 50);
    EXPECT_EQ(stereo[2], 0);
    EXPECT_EQ(stereo[3], 57);
}

TEST(Adpcm, ADamagedBlockEndsIt)
{
    std::array<std::byte, 72> blocks{};
    // Byte 2 of a header is the index into the 89 steps, so 88 is the highest valid one. The block
    // before it is kept.
    blocks[36 + 2] = std::byte{ 89 };
    EXPECT_EQ(Adpcm::Decode(blocks, 1).size(), 64u);
    EXPECT_EQ(Adpcm::Decode(std::span(blocks).first(35), 1).size(), 0u);
}
