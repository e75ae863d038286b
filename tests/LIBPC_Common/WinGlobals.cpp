/*
 * Checks how settings text becomes registry-like keys, how a stored locale number selects a
 * language, and which user folders get created. The tests write Settings.txt first and open a key
 * afterwards, since the key is what the reading functions work on.
 */
#include "LIBPC_Common/WinGlobals.h"

#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

void WriteSettings(const std::string& text)
{
    std::filesystem::create_directories(platform::ConfigFolder());
    std::ofstream(platform::ConfigFolder() + "/Settings.txt") << text;
}

}  // namespace

TEST(WinGlobals, LanguageOfTheUser)
{
    // Must come before the loop below, which opens gWin.SettingsKey; with the key closed the
    // language is 1.
    EXPECT_EQ(WinGetUserLanguage(), 1);  // the settings aren't open

    // Locales are read as leading decimal digits: "1036fr" still gives 2, while "0x40C", which is
    // 1036 in hexadecimal, falls back to 1 like an unknown or empty value.
    const std::pair<const char*, int> cases[] = { { "1031", 4 }, { "1034", 3 },  { "1036", 2 }, { "1036fr", 2 }, { "1040", 5 },
                                                  { "1043", 6 }, { "0x40C", 1 }, { "1033", 1 }, { "", 1 } };
    for (const auto& [locale, language] : cases) {
        WriteSettings(std::string("[Brindlemoor]\nUserLanguageID = ") + locale);
        ASSERT_TRUE(gWin.SettingsKey.Open("Kelvo Studio\\Brindlemoor"));
        EXPECT_EQ(WinGetUserLanguage(), language) << locale;
    }
}

TEST(WinGlobals, KeysAreSections)
{
    WriteSettings("[Brindlemoor\\Controls03]\nNbContext = 3\n");
    RegistryKey_K key;
    uint32_t      value = 7;
    EXPECT_FALSE(key.Open("Kelvo Studio\\Other"));
    EXPECT_FALSE(key.ReadDword("NbContext", value));
    EXPECT_TRUE(key.Open("Kelvo Studio\\Brindlemoor\\Controls03\\"));
    EXPECT_FALSE(key.ReadDword("missing", value));
    // A failed read leaves the caller's value alone, so a default set beforehand survives.
    EXPECT_EQ(value, 7u);
    EXPECT_TRUE(key.ReadDword("NbContext", value));
    EXPECT_EQ(value, 3u);
}

TEST(WinGlobals, FoldersOfTheUser)
{
    WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor");
    EXPECT_EQ(WinGetProductName(), "Brindlemoor");

    gData.GameFlag.Set(GameFlagBit::Demo);
    WinInitPaths();
    EXPECT_EQ(gData.SavegamePath, "C:\\USER\\Kelvo Studio\\Brindlemoor");
    // In demo mode the savegame path is set but its folder isn't created; the second WinInitPaths,
    // without the flag, creates it.
    EXPECT_FALSE(K_PathExists(gData.SavegamePath));
    EXPECT_TRUE(K_PathExists(gData.UserApplPath));
    EXPECT_TRUE(K_PathExists("C:\\TEMP"));

    gData.GameFlag.Clear(GameFlagBit::Demo);
    WinInitPaths();
    EXPECT_TRUE(K_PathExists(gData.SavegamePath));
}
