/*
 * Checks file access: File_K loaded whole or streamed, its scanner for words and numbers, and the
 * plainer FileHdl_K. Write puts a small file at Path, which the tests then open in the way they
 * check; the scanner test uses SetMemory instead and needs no file. The tests that open Path share
 * it, so they write their own content first.
 */
#include "Kernel/File_K.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

constexpr char Path[] = "C:\\TEMP\\File.txt";

void Write(std::string_view text)
{
    K_BuildDir("C:\\TEMP");
    File_K file;
    ASSERT_TRUE(file.Open(Path, FileWriteNew));
    EXPECT_EQ(file.Write(text.data(), text.size()), text.size());
    EXPECT_TRUE(file.Close());
}

}  // namespace

TEST(File, IsLoadedWholeOrStreamed)
{
    Write("0123456789");
    // Both ways have to give the same answers; they differ in GetMemory, which is empty for a
    // stream.
    for (const unsigned flags : { unsigned(FileRead), FileRead | FileStream }) {
        File_K file;
        ASSERT_TRUE(file.Open(Path, flags));
        EXPECT_EQ(file.GetMemory().empty(), (flags & FileStream) != 0);
        EXPECT_EQ(file.GetSize(), 10);

        char buffer[16] = {};
        EXPECT_TRUE(file.Read(buffer, 4));
        EXPECT_EQ(file.Seek(2, 1), 6);
        EXPECT_EQ(file.ReadChar(), '6');
        EXPECT_FALSE(file.Read(buffer, 8));  // three are left
        // Position 7 of 10 leaves 789 to read; the 3 behind it is still from 0123, the first read.
        EXPECT_STREQ(buffer, "7893");
        EXPECT_TRUE(file.IsEof());
        EXPECT_EQ(file.ReadChar(), 0);
        EXPECT_EQ(file.Seek(-4, 2), 6);
        // 7 is no origin, so the position stays at 6.
        EXPECT_EQ(file.Seek(1, 7), 6);
    }
}

TEST(File, ALoadedFileStaysAsItWas)
{
    Write("old");
    File_K file;
    ASSERT_TRUE(file.Open(Path, FileRead));
    Write("new");
    EXPECT_TRUE(file.Open(Path, FileRead));
    EXPECT_EQ(std::memcmp(file.GetMemory().data(), "old", 3), 0);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(file.GetMemory().data()) % 32, 0u);

    // Positions are kept between 0 and the size, here 3.
    EXPECT_EQ(file.Seek(-1, 0), 0);
    EXPECT_EQ(file.Seek(9, 0), 3);
    EXPECT_EQ(file.Write("x", 1), 0u);
}

TEST(File, EmptyAndMissingOnesAreRefused)
{
    Write("");
    File_K file;
    EXPECT_FALSE(file.Open(Path, FileRead));
    EXPECT_FALSE(file.Open("C:\\TEMP\\missing", FileRead));
    // An empty file can't be loaded, yet it can be streamed.
    EXPECT_TRUE(file.Open(Path, FileRead | FileStream));

    EXPECT_TRUE(K_FileExists(Path));
    EXPECT_EQ(K_GetFileSize(Path), 0);
    EXPECT_EQ(K_GetFileTime("C:\\TEMP\\missing"), -1);
    EXPECT_TRUE(K_SetFileTime(Path, 1000));
    EXPECT_EQ(K_GetFileTime(Path), 1000);
}

TEST(File, Scanner)
{
    File_K      file;
    std::string text;
    const auto  scan = [&](std::string_view content) -> File_K& {
        file.SetMemory(content.size(), content.data());
        return file;
    };

    scan("A\r\n\r\n  B");
    EXPECT_TRUE(file.ReadLine(text) && text == "A");
    EXPECT_TRUE(file.ReadLine(text) && text == "B");
    EXPECT_FALSE(file.ReadLine(text));

    scan("\t one  two");
    EXPECT_TRUE(file.ReadWord(text) && text == "one");
    EXPECT_TRUE(file.ReadWord(text) && text == "two");
    EXPECT_FALSE(file.ReadWord(text));

    EXPECT_TRUE(scan(" \"a b\" c").ReadString(text) && text == "a b");
    EXPECT_TRUE(file.ReadString(text) && text == "c");
    EXPECT_TRUE(scan("\"open").ReadString(text) && text == "open");

    float number = 0;
    // A small e ends the number and is left to read; a capital E starts an exponent, so -12.5E3 is
    // -12500.
    EXPECT_TRUE(scan("12.5e3").ReadFloat(number) && number == 12.5f);
    EXPECT_EQ(file.ReadChar(), 'e');
    EXPECT_TRUE(scan("-12.5E3").ReadFloat(number) && number == -12500);
    EXPECT_FALSE(scan("  ").ReadFloat(number));

    int32_t whole = 0;
    EXPECT_TRUE(scan("-17x").ReadInt(whole) && whole == -17);
    // ReadInt stops at the largest int32_t, while ReadShort below keeps the low 16 bits: 65537 -
    // 65536 = 1.
    EXPECT_TRUE(scan("99999999999").ReadInt(whole) && whole == INT32_MAX);
    EXPECT_TRUE(scan("x").ReadInt(whole) && whole == 0);
    EXPECT_TRUE(scan("40000").ReadLong(whole) && whole == 40000);
    int16_t half = 0;
    EXPECT_TRUE(scan("65537").ReadShort(half) && half == 1);
}

TEST(File, HandleRemembersErrors)
{
    Write("abc");
    FileHdl_K handle;
    char      buffer[8];
    ASSERT_TRUE(handle.Open(Path, FileRead));
    EXPECT_EQ(handle.Read(buffer, 3), 3u);
    EXPECT_FALSE(handle.HasError());
    // 3 is no origin: the seek fails, the position stays, and the error is kept until the file is
    // opened again.
    EXPECT_EQ(handle.Seek(0, 3), -1);
    EXPECT_TRUE(handle.HasError());
    EXPECT_EQ(handle.Tell(), 3);
    handle.Close();

    ASSERT_TRUE(handle.Open(Path, FileRead));
    EXPECT_FALSE(handle.HasError());
    EXPECT_EQ(handle.Write("x", 1), 0u);
    EXPECT_TRUE(handle.HasError());
}

TEST(ClosedFile, HasNothingToRead)
{
    File_K   file;
    uint32_t word = 0;
    // Of the 8 bytes 4 are still unread at Close, so the second Read fails because the file is
    // closed, not because it is at its end.
    file.SetMemory(8);
    ASSERT_TRUE(file.Read(&word, sizeof word));
    file.Close();
    EXPECT_FALSE(file.Read(&word, sizeof word));
}
