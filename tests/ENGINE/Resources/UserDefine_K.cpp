/*
 * Feeds semicolon-separated text to a UserDefine_K and checks which lines it keeps, how keys match
 * and which integers it draws from the lines of one key.
 */
#include "Resources/UserDefine_K.h"

#include "TestConsole.h"

#include <gtest/gtest.h>

TEST(UserDefine_K, ReadsKeysAndTheirValues)
{
    TestConsole  console;
    UserDefine_K define;
    define.SetText("[SOLID];speed12_5; ;Speed7;LIFT-3");

    // Five pieces go in, but the blank one between the semicolons is dropped, which leaves four.
    EXPECT_EQ(define.GetLines().size(), 4u);
    EXPECT_TRUE(define.HasKey("solid"));
    EXPECT_FALSE(define.HasKey("SPEED"));
    EXPECT_EQ(*define.GetLine("SPEED"), "speed12_5");

    int values[4] = {};
    EXPECT_EQ(define.GetKeyValues("SPEED", values), 3);
    EXPECT_EQ(values[0], 12);
    EXPECT_EQ(values[1], 5);
    EXPECT_EQ(values[2], 7);
    // A span of one stops the count at 1, although three values exist.
    EXPECT_EQ(define.GetKeyValues("SPEED", std::span(values, 1)), 1);

    EXPECT_EQ(define.GetKeyValues("LIFT", values), 0);

    define.SetText("SPEED+5_7;SPEED 9");
    EXPECT_EQ(define.GetKeyValues("SPEED", values), 3);
    EXPECT_EQ(values[0], 5);
    EXPECT_EQ(*define.GetLastLine("SPEED"), "SPEED 9");
    EXPECT_EQ(console.TakeOutput(), ">? Error During UserDefine Key Parsing [LIFT]|");
}
