/*
 * Builds small sound files byte by byte and checks what the two header readers make of them. The
 * helpers nest: values become bytes, bytes become chunks, and the fixture writes the chunks to one
 * path, which is then read into the shared Info. Sound files must give format, data position and
 * markers; damaged ones are refused or cut to what is there.
 */
#include "Resources/SoundFile_K.h"

#include "Kernel/File_K.h"
#include "TestConsole.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

constexpr char Path[] = "C:\\TEMP\\Sound";

template <class T>
std::string Bytes(T value)
{
    return { reinterpret_cast<const char*>(&value), sizeof value };
}

// The pad byte that keeps chunks at even offsets isn't counted in the size: "x" is stored with
// size 1 but takes two bytes.
std::string Chunk(const char* id, std::string body)
{
    const auto size = static_cast<uint32_t>(body.size());
    return id + Bytes(size) + body + std::string(size & 1, '\0');
}

// The body has 18 bytes, so the chunk has 26. The block size stays 4 whatever the arguments are,
// which fits the defaults: two channels of 16 bits.
std::string Format(uint16_t channels = 2, uint16_t bits = 16)
{
    return Chunk("fmt ", Bytes<uint16_t>(1) + Bytes(channels) + Bytes(44100u) + Bytes(176400u) + Bytes<uint16_t>(4) + Bytes(bits)
                             + Bytes<uint16_t>(0));
}

std::string Cue(std::initializer_list<std::pair<uint32_t, uint32_t>> points)
{
    std::string body = Bytes(static_cast<uint32_t>(points.size()));
    for (const auto& [id, offset] : points)
        body += Bytes(id) + Bytes(0u) + "data" + Bytes(0u) + Bytes(0u) + Bytes(offset);
    return Chunk("cue ", body);
}

std::string Label(uint32_t cue, const char* text)
{
    return Chunk("labl", Bytes(cue) + text + '\0');
}

class SoundFile : public testing::Test {
protected:
    SoundFile() { K_BuildDir("C:\\TEMP"); }

    // A failed ASSERT leaves only this function; the calling test goes on.
    void Write(const std::string& text)
    {
        File_K file;
        ASSERT_TRUE(file.Open(Path, FileWriteNew));
        file.Write(text.data(), text.size());
    }
    void WriteWave(const std::string& chunks) { Write("RIFF" + Bytes(static_cast<uint32_t>(chunks.size() + 4)) + "WAVE" + chunks); }

    TestConsole   Console;
    SoundFileInfo Info;
};

}  // namespace

TEST_F(SoundFile, MarkersOfAWave)
{
    WriteWave(Format() + Chunk("odd ", "x") + Chunk("data", std::string(64, 's')) + Cue({ { 2, 10 }, { 1, 3 }, { 3, 1 } })
              + Chunk("LIST", "adtl" + Label(1, "BEGIN") + Label(2, "END") + Label(1, "LATE")));
    ASSERT_TRUE(ReadWavFile(Path, Info));
    EXPECT_EQ(Info.Channels, 2);
    EXPECT_EQ(Info.DataSize, 64u);
    // 12 bytes of RIFF header, 26 of format, 10 of the padded odd chunk and 8 of the data chunk's
    // own header: 56.
    EXPECT_EQ(Info.DataPosition, 12 + 26 + 10 + 8u);
    ASSERT_EQ(Info.Markers.GetCount(), 3);
    EXPECT_EQ(Info.Markers[0].Name, K_NameCrc("BEGIN"));
    // Cue offsets count blocks of four bytes: 3 * 4 = 12 for cue 1 and 10 * 4 = 40 for cue 2. Of
    // the two labels of cue 1 the first one gives the name.
    EXPECT_EQ(Info.Markers[0].Position, Info.DataPosition + 12);
    EXPECT_EQ(Info.Markers[1].Position, Info.DataPosition + 40);
    EXPECT_EQ(Info.Markers[2].Position, SoundMarker::Nowhere);
}

TEST_F(SoundFile, DamagedOnesAreRefusedOrCut)
{
    EXPECT_FALSE(ReadWavFile("C:\\TEMP\\missing", Info));
    Write("RIFX");
    EXPECT_FALSE(ReadWavFile(Path, Info));
    WriteWave(Format());
    EXPECT_FALSE(ReadWavFile(Path, Info));
    WriteWave(Chunk("data", "ss"));
    EXPECT_FALSE(ReadWavFile(Path, Info));

    // Sizes and counts beyond the end of what holds them.
    WriteWave(Format() + Chunk("cue ", Bytes(0x10000000u)) + Chunk("LIST", "adtl" + std::string("labl") + Bytes(0xFFFFFFF0u) + "xx")
              + "data" + Bytes(0xFFFFFFFFu) + "ssss");
    // The cue chunk has no bytes for the points it claims and the label is longer than its list,
    // so no marker comes of them. The data size is cut to the four bytes left in the file.
    EXPECT_TRUE(ReadWavFile(Path, Info));
    EXPECT_EQ(Info.DataSize, 4u);
    EXPECT_TRUE(Info.Markers.IsEmpty());
}

TEST_F(SoundFile, RawHeader)
{
    // These are 16 bytes; the four dashes written after them bring the data to offset 20, where 72
    // bytes make two blocks of 36.
    const std::string header =
        Bytes<uint16_t>(105) + Bytes<uint16_t>(1) + Bytes(22050u) + Bytes(0u) + Bytes<uint16_t>(36) + Bytes<uint16_t>(4);
    Write(header + "----" + std::string(72, 'c'));
    ASSERT_TRUE(ReadRawSoundHeader(Path, Info));
    EXPECT_EQ(Info.Rate, 22050u);
    EXPECT_EQ(Info.BlockSize, 36);
    EXPECT_EQ(Info.DataPosition, 20u);
    EXPECT_EQ(Info.DataSize, 72u);
    // Ends at 16 bytes, before the data could begin.
    Write(header);
    EXPECT_FALSE(ReadRawSoundHeader(Path, Info));
    // Everything moves by one byte, so the first word no longer reads 105.
    Write("j" + header + "----");
    EXPECT_FALSE(ReadRawSoundHeader(Path, Info));
}
