/*
 * Checks that a failed assertion or fatal error ends the process with code 1.
 */
#include "Base/Assert_K.h"

#include <gtest/gtest.h>

TEST(AssertDeathTest, EndsWithTextAndCode1)
{
    K_Assert(true, "holds");
    // The message is printed as it stands, so its %s stays, whereas K_FatalError fills it in.
    EXPECT_EXIT(K_Assert(false, "a==b", "100%s sure"), testing::ExitedWithCode(1),
                "a==b in file .*tests/ENGINE/Base/Assert_K.cpp \\(line [0-9]+\\)\n\n100%s sure");
    EXPECT_EXIT(K_FatalError("%s not found", "X"), testing::ExitedWithCode(1), "X not found");
}

TEST(AssertDeathTest, EndsAlsoWhenNobodyIsShownTheText)
{
    const FatalTextHook before = K_SetFatalTextHook(nullptr);
    EXPECT_EXIT(K_AssertFailed("unseen"), testing::ExitedWithCode(1), "^$");
    K_SetFatalTextHook(before);
}
