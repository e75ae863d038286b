/*
 * Packs bytes, unpacks them and compares, and also feeds the unpacker with blocks made by hand or
 * damaged. A block begins with its plain size and its whole size. Groups follow, each led by a
 * word whose high bits mark which tokens are repetitions and whose low two bits choose the
 * variant. A token is either a plain byte or two bytes of length and distance. Random numbers have
 * fixed seeds, so the runs repeat.
 */
#include "Resources/Pack_K.h"
#include "Resources/UnPack_K.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <random>
#include <string>
#include <vector>

namespace {

using Bytes = std::vector<std::byte>;

Bytes ToBytes(std::string_view text)
{
    const auto bytes = std::as_bytes(std::span(text));
    return { bytes.begin(), bytes.end() };
}

Bytes PackOne(const Bytes& input)
{
    Pack_K     packer;
    const auto packed = packer.Pack(input);
    // The bytes are copied because the packer goes when this function returns.
    return { packed.begin(), packed.end() };
}

/// Nothing around the block and the output may be touched: both end where their memory ends.
bool Unpack(const Bytes& packed, Bytes& output)
{
    // The output gets the size that the block itself claims, even if the block then turns out to
    // be damaged.
    const UnPack_K block(packed);
    output.assign(block.GetSize(), {});
    output.shrink_to_fit();
    return block.Unpack(output);
}

}  // namespace

TEST(Packing, StoredForm)
{
    // The sizes are 12 and 17, lowest byte first. The group word 0x10000003 marks token 3 as a
    // repetition and selects variant 3. After a, b and c comes 0x3002: 0x3002 >> 11 is 6, so the
    // length is 9, and the low bits are 2, so the distance is 3.
    const std::array<uint8_t, 17> expected{ 12, 0, 0, 0, 17, 0, 0, 0, 0x10, 0, 0, 3, 'a', 'b', 'c', 0x30, 2 };
    const Bytes                   packed = PackOne(ToBytes("abcabcabcabc"));
    ASSERT_EQ(packed.size(), expected.size());
    EXPECT_EQ(std::memcmp(packed.data(), expected.data(), packed.size()), 0);
}

TEST(Packing, TakesTheNearestRepetitionOrOneThatIsFasterToUnpack)
{
    const Bytes input = ToBytes("abcabcQabc");
    // The last "abc" also stands 4 and 7 bytes earlier. With 0 the nearest will do; with 5 the one
    // at 4 is too near; with 8 none is far enough and the farther one is taken. The block's last
    // byte is the distance less one.
    for (const auto& [farEnough, distance] : { std::pair{ 0u, 4 }, { 5u, 7 }, { 8u, 7 } }) {
        Pack_K packer(farEnough);
        EXPECT_EQ(static_cast<int>(packer.Pack(input).back()) + 1, distance) << farEnough;
    }
}

TEST(Packing, GivesBackWhatWasPacked)
{
    std::mt19937 random(5);
    auto         repeated = [](std::string_view part, int times) {
        std::string text;
        while (times-- > 0)
            text += part;
        return ToBytes(text);
    };
    std::vector<Bytes> inputs{ ToBytes("a"), ToBytes("ab"), ToBytes(std::string(40, 'x')), Bytes(100'000) };
    for (size_t period = 1; period <= 40; ++period)
        inputs.push_back(repeated(std::string_view("0123456789abcdefghijklmnopqrstuvwxyzABCD").substr(0, period), 2000));
    for (int kinds : { 2, 4, 16, 256 }) {  // from much alike to noise
        Bytes noise(70'000);
        for (std::byte& byte : noise)
            byte = static_cast<std::byte>(random() % kinds);
        inputs.push_back(noise);
        for (int copy = 0; copy < 500; ++copy) {  // and near and far repetitions
            // At most 59,999 + 99 bytes are reached, which stays within the 70,000. The two places
            // may overlap, hence memmove.
            const size_t from = random() % 60'000, to = random() % 60'000;
            std::memmove(noise.data() + to, noise.data() + from, random() % 100);
        }
        inputs.push_back(noise);
    }

    for (const Bytes& input : inputs) {
        Bytes output;
        ASSERT_TRUE(Unpack(PackOne(input), output)) << input.size();
        ASSERT_EQ(output, input);
    }
}

/// Also those that the packer would never choose.
TEST(Packing, UnpacksEveryShortDistanceAndLengthInEachVariant)
{
    std::mt19937 random(7);
    // Room for the header is left at the start, as the sizes are known only at the end.
    Bytes        packed(UnPack_K::HeaderSize), plain;
    for (int group = 0; group < 2000; ++group) {
        const uint32_t variant = random() % 4;
        // The first two groups are plain bytes, so that a distance of up to 40 never reaches
        // before the beginning. The low two bits stay free for the variant.
        uint32_t       matches = group < 2 ? 0 : static_cast<uint32_t>(random()) & ~3u;
        if (group % 2)  // many literals between few matches
            matches &= static_cast<uint32_t>(random() & random() & random());
        // The group word is stored highest byte first, unlike the sizes in the header.
        for (const int shift : { 24, 16, 8, 0 })
            packed.push_back(static_cast<std::byte>((matches | variant) >> shift));
        for (int token = 0; token < UnPack_K::TokensPerGroup; ++token) {
            if (!(matches >> (31 - token) & 1)) {
                packed.push_back(plain.emplace_back(static_cast<std::byte>(random())));
                continue;
            }
            // Variant 0 has 2 bits for the length and 14 for the distance, variant 3 has 5 and 11.
            // Lengths thus run from 3 to 6 or from 3 to 34.
            const size_t length = 3 + random() % (4 << variant), distance = 1 + random() % 40;
            const size_t word = (length - 3) << (14 - variant) | (distance - 1);
            packed.insert(packed.end(), { static_cast<std::byte>(word >> 8), static_cast<std::byte>(word) });
            // Copied byte by byte, because a distance shorter than the length repeats bytes that
            // this same match has just written.
            for (size_t i = 0; i < length; ++i)
                plain.push_back(plain[plain.size() - distance]);
        }
    }
    const uint32_t sizes[] = { static_cast<uint32_t>(plain.size()), static_cast<uint32_t>(packed.size()) };
    std::memcpy(packed.data(), sizes, sizeof sizes);

    Bytes output;
    ASSERT_TRUE(Unpack(packed, output));
    EXPECT_TRUE(output == plain);
}

TEST(Packing, TellsTheGain)
{
    Pack_K packer;
    packer.Pack(Bytes(1000));
    EXPECT_GT(packer.GetGain(), 80);
    packer.Pack(ToBytes("a"));
    // One byte becomes 8 of header, 4 of group word and 1 plain: 13 in place of 1, a loss of 1200
    // percent.
    EXPECT_EQ(packer.GetGain(), -1200);
    EXPECT_EQ(packer.Pack({}).size(), UnPack_K::HeaderSize);
    // Empty input has no size to compare with, and its gain is 0.
    EXPECT_EQ(packer.GetGain(), 0);
}

TEST(Packing, RefusesDamagedBlocks)
{
    Bytes       output;
    const Bytes packed = PackOne(ToBytes("abcabcabcabc"));
    // Every shorter piece is refused, even one that ends within the header.
    for (size_t size = 0; size < packed.size(); ++size)
        EXPECT_FALSE(Unpack(Bytes(packed.begin(), packed.begin() + size), output));
    EXPECT_FALSE(UnPack_K(packed).Unpack(std::span(output).first(0)));

    struct Case {
        size_t  Position;
        uint8_t Value;
    };
    // With 3 in byte 16 the distance is 4, but just three bytes are written by then. With 0xF0 in
    // byte 15 the length is 33, though the output has room for 12. A whole size of 16 is one less
    // than the block needs.
    for (const Case& c : { Case{ 3, 0x7F },    // a size that these bytes can't give
                           Case{ 16, 3 },      // a distance before the beginning
                           Case{ 15, 0xF0 },   // a match past the end
                           Case{ 4, 16 } }) {  // too few bytes
        Bytes damaged       = packed;
        damaged[c.Position] = static_cast<std::byte>(c.Value);
        EXPECT_FALSE(Unpack(damaged, output)) << c.Position;
    }
}

TEST(Packing, RefusesRepetitionsOfNothing)
{
    constexpr int groups = 10;
    Bytes         packed(UnPack_K::HeaderSize);
    for (int group = 0; group < groups; ++group) {
        packed.insert(packed.end(), 4, std::byte{ 0xFF });
        // 0xF803 in variant 3 is a length of 34 at a distance of 4, while nothing has been written
        // yet.
        for (int token = 0; token < UnPack_K::TokensPerGroup; ++token)
            packed.insert(packed.end(), { std::byte{ 0xF8 }, std::byte{ 3 } });
    }
    const uint32_t sizes[] = { groups * UnPack_K::TokensPerGroup * 34, static_cast<uint32_t>(packed.size()) };
    std::memcpy(packed.data(), sizes, sizeof sizes);

    Bytes output;
    EXPECT_FALSE(Unpack(packed, output));
    // The claimed size fits the tokens and is accepted, so the refusal comes from the distance.
    EXPECT_EQ(output.size(), sizes[0]);
}

TEST(Packing, SurvivesAnyBytes)
{
    std::mt19937 random(11);
    // The longest distance is 16,384, from the 14 bits of variant 0.
    Bytes        input(40'000);  // more than the longest distance
    for (std::byte& byte : input)
        byte = static_cast<std::byte>(random() % 5);
    const Bytes packed = PackOne(input);
    Bytes       output;
    for (int run = 0; run < 3000; ++run) {
        Bytes damaged = packed;
        // The first 8 bytes keep their right sizes, so that the damage reaches the tokens instead
        // of being refused at the header.
        for (int change = 0; change < 3; ++change)
            damaged[8 + random() % (packed.size() - 8)] = static_cast<std::byte>(random());
        Unpack(damaged, output);  // the address checker sees what can't be seen here
    }
}
