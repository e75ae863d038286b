/*
 * Checks how settings text is parsed and how the user's file is laid over the defaults.
 */
#include "platform/Settings.h"

#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using platform::Settings;

TEST(Settings, ReadsSectionsAndNumbers)
{
    Settings settings;
    // A semicolon after a space begins a remark, but the one inside "a;b" belongs to the value.
    settings.AddText("[Game]\r\n"
                     "; remark = 1\r\n"
                     " Size = 1280x1024 ; wide\r\n"
                     "Key=0x10\n"
                     "Name = a;b \n"
                     "Empty =\n"
                     "Huge = 99999999999\n"
                     "[Game\\Controls00]\n"
                     "Key = 7\n");

    // A size is packed into one number, width in the low 16 bits and height above: 1280 + 1024 *
    // 65536 = 67110144.
    EXPECT_EQ(settings.GetNumber("game", "SIZE"), 1280u | 1024u << 16);
    EXPECT_EQ(settings.GetNumber("Game", "Key"), 16u);
    EXPECT_EQ(settings.GetNumber("Game\\Controls00", "Key"), 7u);
    EXPECT_EQ(settings.GetText("Game", "Name"), "a;b");
    EXPECT_EQ(settings.GetText("Game", "Empty"), "");
    // Words, empty values, numbers beyond 32 bits and names inside remarks all give no number.
    for (const char* name : { "Name", "Empty", "Huge", "remark", "missing" })
        EXPECT_EQ(settings.GetNumber("Game", name), std::nullopt) << name;
    EXPECT_FALSE(settings.HasSection("Other"));
}

TEST(Settings, TheUsersFileHidesTheDefaults)
{
    // This must come before the file is written, to see the bare default.
    EXPECT_EQ(Settings::Load().GetNumber("Brindlemoor", "VideoResolution"), 1280u | 720u << 16);

    std::filesystem::create_directories(platform::ConfigFolder());
    std::ofstream(platform::ConfigFolder() + "/Settings.txt") << "[Brindlemoor]\nVideoResolution = 640x480\n";
    EXPECT_EQ(Settings::Load().GetNumber("Brindlemoor", "VideoResolution"), 640u | 480u << 16);
    // The file does not name this setting, so the default still shows through.
    EXPECT_EQ(Settings::Load().GetNumber("Brindlemoor", "NbPlayer"), 2u);
}
