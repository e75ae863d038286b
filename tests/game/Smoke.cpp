#include "game/Pilot/Session.h"

#include <gtest/gtest.h>

TEST(Smoke, TheProgramStartsAndEnds)
{
    Session session({});
    session.Command("PrintFreeMem");
    EXPECT_TRUE(session.HasPrinted("Free :"));
}
