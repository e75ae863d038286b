/*
 * Checks that Latin-1 text printed through the console reaches standard output as UTF-8, after the
 * opening lines, while category 0x8000000 prints nothing.
 */
#include "LIBPC_Common/WinConsole_K.h"
#include "Kernel/Globals_K.h"

#include <gtest/gtest.h>

TEST(WinConsole, PrintsToStandardOutput)
{
    WinConsole_K console;
    gData.Cons = &console;
    testing::internal::CaptureStdout();
    EXPECT_TRUE(console.Open());
    Console_K::Print("%s", "\xC9t\xE9 100%");
    Console_K::PrintCategory(0x8000000, 1, "a file name");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "> _MASTER Set\n> _BIGFILE Set\nÉté 100%\n");
    gData.Cons = nullptr;
}
