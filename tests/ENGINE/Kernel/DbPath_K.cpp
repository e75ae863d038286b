/*
 * Checks how names such as DB:>MENU>X.T turn into paths and back, how paths are joined and split,
 * and how a file of the data folder is mirrored into the user's. The fixture sets the global paths
 * that these functions resolve against and hooks its own console into gData.Cons for the path
 * commands. The files it works on lie under C:\TEMP.
 */
#include "Kernel/DbPath_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"

#include <gtest/gtest.h>

namespace {

class DbPath : public testing::Test {
protected:
    DbPath()
    {
        gData.Cons = &Console;
        Console.Init();
        K_RegisterPathCommands();
        K_BuildDir("C:\\TEMP\\Data");
        gData.AliasPath = "C:\\TEMP\\";
        gData.DbPath    = "C:\\TEMP\\DATA";
    }
    // Console goes with the fixture, so the global pointer to it has to go too.
    ~DbPath() override { gData.Cons = nullptr; }

    static void Write(const char* path, std::string_view text)
    {
        File_K file;
        ASSERT_TRUE(file.Open(path, FileWriteNew));
        file.Write(text.data(), text.size());
    }

    static std::string Read(const std::string& path)
    {
        File_K file;
        file.Open(path, FileRead);
        return { reinterpret_cast<const char*>(file.GetMemory().data()), file.GetMemory().size() };
    }

    Console_K Console;
};

}  // namespace

TEST_F(DbPath, NamesAndPathsOfOneFile)
{
    EXPECT_EQ(K_ResolveDbPath("DB:>MENU>FONT.TFONT"), "C:\\TEMP\\DATA\\MENU\\FONT.TFONT");
    EXPECT_EQ(K_ResolveDbPath("TRTEXT>TT01.PC"), "TRTEXT\\TT01.PC");
    EXPECT_EQ(K_PathToDbName("C:\\TEMP\\DATA\\MENU\\FONT.TFONT"), "DB:>MENU>FONT.TFONT");
    // DATA2 merely begins like the data folder, so it gets no DB: in front.
    EXPECT_EQ(K_PathToDbName("C:\\TEMP\\DATA2\\X"), "C:>TEMP>DATA2>X");
    EXPECT_EQ(K_PathToDbName(""), "");

    for (const char* spelling : { "DB:>MENU>X.T", "db:\\menu\\x.t", "C:\\TEMP\\DATA\\MENU\\X.T", "c:\\temp\\data\\Menu\\x.t" })
        EXPECT_EQ(ClassManager_K::GetNameId(spelling), K_NameCrc("DB:>MENU>X.T")) << spelling;
    EXPECT_EQ(ClassManager_K::GetNameId("MENU\\X.T"), K_NameCrc("MENU>X.T"));
}

TEST_F(DbPath, RelativeNames)
{
    // What stands behind the last backslash of the folder is not taken as a folder: C:\GAME\A\B
    // counts as C:\GAME\A\, and two steps up lead to C:\X. Where there are too few folders to
    // climb, the name comes back unchanged.
    const char* const cases[][3] = {
        // name           folder            path
        { "DATA", "C:\\GAME\\", "C:\\GAME\\DATA" },
        { ".\\DATA", "C:\\GAME\\", "C:\\GAME\\DATA" },
        { "..\\X", "C:\\GAME\\A\\", "C:\\GAME\\X" },
        { "..\\..\\X", "C:\\GAME\\A\\B", "C:\\X" },
        { "..\\..\\X", "C:\\GAME\\", "..\\..\\X" },
        { "D:\\X", "C:\\GAME\\", "D:\\X" },
        { "\\\\HOST\\X", "C:\\GAME\\", "\\\\HOST\\X" },
        { "AB;CD", "C:\\GAME\\", "AB;CD" },
        { ".\\", "C:\\GAME\\", ".\\" },
    };
    for (const auto& [name, folder, path] : cases)
        EXPECT_EQ(K_MakeDbPath(name, folder), path) << name << " in " << folder;
}

TEST_F(DbPath, SplitsPaths)
{
    // The extension starts at the last dot of the name, but a dot at the front of the name or in
    // the folder starts none.
    const char* const cases[][4] = {
        { "C:", "\\GAME\\DATA\\", "X", ".BIK" },
        { "", "", "X", ".BIK" },
        { "", "", ".PROFILE", "" },
        { "", "A.B\\", "C", "" },
        { "C:", "", "X.Y", ".Z" },
    };
    for (const auto& [drive, folder, name, extension] : cases) {
        const std::string path  = std::string(drive) + folder + name + extension;
        const PathParts   parts = K_SplitPath(path);
        EXPECT_EQ(parts.Drive, drive) << path;
        EXPECT_EQ(parts.Folder, folder) << path;
        EXPECT_EQ(parts.Name, name) << path;
        EXPECT_EQ(parts.Extension, extension) << path;
    }
}

TEST_F(DbPath, MirrorsFollowTheirFile)
{
    K_BuildDir("C:\\TEMP\\User");
    gData.UserApplPath = "C:\\TEMP\\User\\Vyr";
    Write("C:\\TEMP\\Data\\X.BIK", "first");

    std::string path;
    EXPECT_TRUE(K_MirrorFile("DB:>X.BIK", path));
    // UserApplPath is the start of a file name: the full path follows without its drive, with #
    // for each backslash.
    EXPECT_EQ(path, "C:\\TEMP\\User\\Vyr#TEMP#DATA#X.BIK");
    EXPECT_EQ(Read(path), "first");

    Write("C:\\TEMP\\Data\\X.BIK", "second");
    // A time set by hand is sure to differ from the first one; two writes in quick succession
    // might share theirs.
    K_SetFileTime("C:\\TEMP\\Data\\X.BIK", 1000);
    EXPECT_TRUE(K_MirrorFile("DB:>X.BIK", path));
    EXPECT_EQ(Read(path), "second");

    EXPECT_FALSE(K_MirrorFile("DB:>MISSING.BIK", path));
    // Without a mirror, path still gets the resolved name of the original.
    EXPECT_EQ(path, "C:\\TEMP\\DATA\\MISSING.BIK");
    gData.GameFlag.Set(GameFlagBit::Release);
    EXPECT_FALSE(K_MirrorFile("DB:>X.BIK", path));
    gData.GameFlag.Clear(GameFlagBit::Release);
}

TEST_F(DbPath, AMirrorThatCannotBeMadeLeavesNothing)
{
    gData.UserApplPath = "C:\\TEMP\\missing\\Vyr";
    Write("C:\\TEMP\\Data\\X.BIK", "text");
    std::string path;
    EXPECT_FALSE(K_MirrorFile("DB:>X.BIK", path));
    EXPECT_EQ(path, "C:\\TEMP\\DATA\\X.BIK");
}

TEST_F(DbPath, Commands)
{
    gData.DbPath.clear();
    EXPECT_TRUE(Console.Execute("SetDBPath data\\"));
    EXPECT_EQ(gData.DbPath, "C:\\TEMP\\DATA");
    // A folder that doesn't exist is refused, and the path set before stays.
    EXPECT_FALSE(Console.Execute("SetDBPath nowhere"));
    EXPECT_FALSE(Console.Execute("SetDBPath"));
    EXPECT_EQ(gData.DbPath, "C:\\TEMP\\DATA");
    EXPECT_TRUE(Console.Execute("SetDFPath Definitions"));
    EXPECT_EQ(gData.DefinitionPath, "DEFINITIONS");
}
