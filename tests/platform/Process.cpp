/*
 * Checks the small process services (instance locks, command line, free memory, messages) and the
 * conversion between Western single-byte text and UTF-8.
 */
#include "platform/Process.h"

#include "platform/MessageBox.h"
#include "platform/Text.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(Process, OneInstanceHoldsTheName)
{
    {
        const InstanceLock first("Game"), other("Other");
        EXPECT_FALSE(first.IsHeldByOther());
        EXPECT_FALSE(other.IsHeldByOther());
        // The lock counts even within one process.
        EXPECT_TRUE(InstanceLock("Game").IsHeldByOther());
    }
    // Both locks ended with the block, so the name is free again.
    EXPECT_FALSE(InstanceLock("Game").IsHeldByOther());
}

TEST(Process, CommandLineKeepsWordsApart)
{
    const char* const arguments[] = { "/bin/game", "-I", "my file", "" };
    // The program's own path is dropped; words that hold a space or nothing get quotes.
    EXPECT_EQ(CommandLine(4, arguments), "-I \"my file\" \"\"");
    EXPECT_EQ(CommandLine(1, arguments), "");
}

TEST(Process, MemoryIsKnown)
{
    EXPECT_GT(AvailableMemory(), 1'000'000u);
}

TEST(Process, MessagesNeverWaitWhileNobodyWatches)
{
    testing::internal::CaptureStderr();
    // The percent sign must come through untouched, and the Western bytes must arrive as UTF-8.
    ShowMessage("Fatal error", "100 % of \xE9t\xE9", MessageIcon::Error);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Fatal error: 100 % of \xC3\xA9t\xC3\xA9\n");
}

TEST(Text, ConvertsBothWays)
{
    const std::string western = "A\x80\xE9\xFF";  // A, euro sign, e acute, y diaeresis
    const std::string utf8    = "A\xE2\x82\xAC\xC3\xA9\xC3\xBF";
    EXPECT_EQ(Utf8FromWestern(western), utf8);
    EXPECT_EQ(WesternFromUtf8(utf8), western);
    EXPECT_EQ(AsUtf8(utf8), utf8);
    EXPECT_EQ(AsUtf8(western), utf8);
    // A character without a Western counterpart and a cut-off sequence each become one question
    // mark.
    EXPECT_EQ(WesternFromUtf8("\xE6\xBC\xA2|\xC3"), "?|?");
}
