/*
 * Checks how the engine's paths, with drive letters, backslashes, any case and Windows-1252
 * letters, find their real places, and how files open, lock, seek, get listed, renamed and
 * deleted. The fixture makes a data folder the current one, and its Write and Read go through
 * File, so paths without a drive start in that folder. MakeFolder returns false when it succeeds,
 * which is why the tests expect false from it.
 */
#include "platform/Files.h"

#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sys/stat.h>

using namespace platform;

namespace {

/// Starts in an empty data folder.
class Files : public testing::Test {
protected:
    Files()
    {
        std::filesystem::create_directories(TempFolder() + "/data");
        std::filesystem::current_path(TempFolder() + "/data");
        EXPECT_FALSE(MakeFolder("C:\\USER"));
    }
    // The current folder belongs to the whole process, so it must not stay inside this test's
    // data.
    ~Files() override { std::filesystem::current_path("/"); }

    static void Write(std::string_view path, std::string_view text)
    {
        File file;
        ASSERT_TRUE(file.Open(path, OpenWrite | OpenCreate | OpenTruncate)) << path;
        EXPECT_EQ(file.Write(text.data(), text.size()), text.size());
        EXPECT_TRUE(file.Close());
    }

    static std::string Read(std::string_view path)
    {
        File file;
        char buffer[64];
        // Takes at most 64 bytes; the text for a missing file keeps it apart from an empty one.
        return file.Open(path, OpenRead) ? std::string(buffer, file.Read(buffer, sizeof buffer)) : "(missing)";
    }
};

}  // namespace

TEST_F(Files, ArePlacedByTheEnginesPaths)
{
    std::filesystem::create_directories("Datas/Mine\xC3\xA9");  // UTF-8 on disk
    Write("DATAS\\MINE\xC9\\Stone.txt", "stone");               // Windows-1252 in the engine

    // C9 and E9 are the capital and the small letter in Windows-1252; both must find the folder
    // stored as C3 A9.
    EXPECT_EQ(Read("C:\\GAME\\DATAS\\MINE\xC9\\STONE.TXT"), "stone");
    EXPECT_EQ(Read("datas>mine\xE9>stone.txt"), "stone");
    // The folder x does not exist: "x\.." has to cancel out in the text, before the disk is asked.
    EXPECT_EQ(Read("..\\..\\Datas\\.\\x\\..\\Mine\xE9/stone.txt"), "stone");
    EXPECT_TRUE(std::filesystem::exists("Datas/Mine\xC3\xA9/Stone.txt"));

    Write("C:\\USER\\Save", "user");
    EXPECT_TRUE(std::filesystem::exists(UserFolder() + "/Save"));
    EXPECT_EQ(Read("c:\\user\\..\\..\\SAVE"), "user");  // ".." stops at the top
}

TEST_F(Files, NoPathLeavesTheKnownPlaces)
{
    for (const char* path : { "", "C:\\", "C:\\ETC\\passwd", "/etc/passwd", "D:\\GAME\\X", "\\\\host\\share\\x" })
        EXPECT_EQ(RealPath(path), "") << path;
    // Each ".." beyond the top is dropped, so the rest of the path still lands below the data
    // folder.
    for (const char* path : { "../../../../../../etc/passwd", "C:\\GAME\\..\\..\\..\\..\\..\\..\\etc\\passwd" })
        EXPECT_EQ(RealPath(path), "./etc/passwd") << path;
    EXPECT_EQ(RealPath("C:\\GAME\\..\\Libpc_common\\Shaders\\..\\x.vhl"), ProgramFolder() + "/LIBPC_Common/Shaders/x.vhl");
}

TEST_F(Files, SeekTellAndShortReads)
{
    Write("a", "0123456789");
    File file;
    ASSERT_TRUE(file.Open("a", OpenRead));
    char buffer[8];
    EXPECT_EQ(file.GetSize(), 10);
    EXPECT_EQ(file.Seek(-3, SeekFrom::End), 7);
    EXPECT_EQ(file.Read(buffer, 8), 3u);
    EXPECT_EQ(buffer[0], '7');
    // 10 - 11 lies before the start, so Seek fails with -1 and the position stays at 10.
    EXPECT_EQ(file.Seek(-11, SeekFrom::Current), -1);
    EXPECT_EQ(file.Tell(), 10);
    EXPECT_EQ(file.Write("x", 1), 0u);
}

TEST_F(Files, OpeningRefusesWhatIsNoFile)
{
    File file;
    EXPECT_FALSE(file.Open("missing", OpenRead));
    EXPECT_FALSE(file.Open("missing", OpenWrite));
    EXPECT_FALSE(file.Open("C:\\GAME", OpenRead));
    // A plain open of a pipe for reading waits for a writer, so without a check beforehand the
    // test would hang here.
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    EXPECT_FALSE(file.Open("pipe", OpenRead));
}

TEST_F(Files, AWriterKeepsOthersOutAndLosesNothing)
{
    Write("a", "text");
    File writer, other;
    ASSERT_TRUE(writer.Open("a", OpenWrite));
    EXPECT_FALSE(other.Open("a", OpenRead));
    // The refused open must not truncate either; the text is read again below to prove it.
    EXPECT_FALSE(other.Open("a", OpenWrite | OpenCreate | OpenTruncate));
    writer.Close();
    EXPECT_EQ(Read("a"), "text");
}

TEST_F(Files, ListsDeletesRenamesAndTimes)
{
    for (const char* name : { "KUVON_002.TGA", "kuvon_001.tga", "KUVON.TXT", "OTHER.TGA" })
        Write(std::string("C:\\TEMP\\data\\") + name, "12");
    // The pattern ignores case, and 001 comes before 002 although capitals sort first by bytes.
    const std::vector<FileEntry> found = ListFiles("C:\\TEMP\\DATA\\KUVON*.TGA");
    ASSERT_EQ(found.size(), 2u);
    EXPECT_EQ(found[0].Name, "kuvon_001.tga");
    EXPECT_EQ(found[1].Size, 2);
    EXPECT_TRUE(ListFiles("nowhere\\*").empty());

    // Renaming replaces the KUVON.TXT that is already there.
    EXPECT_TRUE(RenameFile("OTHER.TGA", "KUVON.TXT"));
    EXPECT_FALSE(FileExists("OTHER.TGA"));
    EXPECT_TRUE(SetFileTime("KUVON.TXT", 1'000'000'000));
    EXPECT_EQ(GetFileTime("KUVON.TXT"), 1'000'000'000);
    EXPECT_EQ(GetFileTime("missing"), std::nullopt);
    EXPECT_TRUE(DeleteFile("KUVON.TXT"));
    EXPECT_FALSE(DeleteFile("KUVON.TXT"));
    EXPECT_GT(FreeSpace("C:\\GAME"), 0u);
}

TEST_F(Files, FoldersComeWithTheirParents)
{
    EXPECT_FALSE(MakeFolder("C:\\USER\\one\\two\\three"));
    EXPECT_FALSE(MakeFolder("C:\\USER\\ONE\\TWO"));
    EXPECT_TRUE(PathExists("C:\\USER\\one\\two\\three\\"));
    EXPECT_FALSE(FileExists("C:\\USER\\one"));
    Write("file", "");
    // A plain file stands where the parent folder would have to be, so this fails.
    EXPECT_TRUE(MakeFolder("file\\below"));
}
