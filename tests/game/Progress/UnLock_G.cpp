/*
 * Checks how missions, levels and abilities open once what they need is met. The tests declare
 * needs by UnlockNeed lines, win or force missions and then look at what is open. Winning alone
 * opens nothing: a check has to follow, quietly through UpdateUnlocks(false) or by the CheckUnlock
 * command.
 */
#include "Progress/UnLock_G.h"

#include "game/Flow/Backstage.h"

namespace {

/// Three missions, GOTO1 to GOTO3, none of them open.
struct Unlocks : testing::Test, Backstage {
    Unlocks() { Type("AddMISSION COURSE MISSION_GOTO1;AddMISSION COURSE MISSION_GOTO2;AddMISSION COURSE MISSION_GOTO3"); }

    static std::string    Words(int number) { return " MISSION COURSE MISSION_GOTO" + std::to_string(number); }
    static MissionRecord& Goto(int number) { return Mission("GOTO" + std::to_string(number)); }
    static void Needs(int item, int requirement) { EXPECT_TRUE(Backstage::Type("UnlockNeed" + Words(item) + Words(requirement))); }
    static void Win(int number)
    {
        Goto(number).SetWon(true);
        // The quiet check leaves IsNew set on the record it opens, so a test can tell it from
        // CheckUnlock, which clears the flag.
        ScriptMgr().UpdateUnlocks(false);
    }
};

}  // namespace

TEST_F(Unlocks, AChainOpensLinkByLink)
{
    Needs(3, 2);
    Needs(2, 1);
    Win(1);
    EXPECT_TRUE(Goto(2).IsOpen());
    EXPECT_FALSE(Goto(3).IsOpen());
    EXPECT_TRUE(HasPrinted("********* M COURSE GOTO2 unlocked *********"));
}

TEST_F(Unlocks, AllRecordsOfAnItemMustBeMet)
{
    Needs(3, 1);
    Needs(3, 2);
    Win(2);
    EXPECT_FALSE(Goto(3).IsOpen());
    Win(1);
    EXPECT_TRUE(Goto(3).IsOpen());
}

TEST_F(Unlocks, OneCheckGoesOnUntilNothingOpens)
{
    // The needs are declared from the far end: mission 2 needs the level, the level the ability,
    // the ability mission 1. One pass in that order would open only the ability, so a single check
    // must repeat until nothing changes.
    Type("UnlockNeed" + Words(2) + " LEVEL COURSE;UnlockNeed LEVEL COURSE ABILITY LONGJUMP;UnlockNeed ability LongJump" + Words(1));
    Win(1);
    // 8 has only bit 3 set, so no other ability came along.
    EXPECT_EQ(ScriptMgr().Abilities.ToWord(), 8u);
    EXPECT_TRUE(Goto(2).IsOpen());
}

TEST_F(Unlocks, OnlyALoudCheckAnnounces)
{
    Needs(2, 1);
    Type("UnlockTT 77" + Words(2));
    Win(1);
    EXPECT_TRUE(ScriptMgr().Unlocks->Records[0].IsNew);
    Type("CheckUnlock");
    EXPECT_FALSE(ScriptMgr().Unlocks->Records[0].IsNew);
}

TEST_F(Unlocks, ForcingWinsWhatLiesBefore)
{
    Needs(3, 2);
    Needs(2, 1);
    Type("ForceUnLock" + Words(3) + ";CheckUnlock");
    EXPECT_TRUE(Goto(1).IsWon() && Goto(2).IsWon());
    EXPECT_TRUE(Goto(2).IsOpen() && Goto(3).IsOpen());
}

TEST_F(Unlocks, ARingIsPrintedAndOpensOnlyByForce)
{
    Needs(3, 2);
    Needs(2, 1);
    EXPECT_FALSE(HasPrinted("need each other"));
    // The third line closes the ring: 1 needs 3, 3 needs 2 and 2 needs 1. It is accepted all the
    // same, and the ring is printed.
    Needs(1, 3);
    EXPECT_TRUE(HasPrinted("Unlocks need each other: M COURSE GOTO1 and M COURSE GOTO3"));

    Type("CheckUnlock");
    EXPECT_FALSE(Goto(1).IsOpen() || Goto(2).IsOpen() || Goto(3).IsOpen());
    Type("ForceUnLock" + Words(3) + ";CheckUnlock");
    EXPECT_TRUE(Goto(2).IsOpen() && Goto(3).IsOpen());
}

TEST_F(Unlocks, LinesThatNameNothingAreRefused)
{
    for (const char* words :
         { "", "ALWAYS ALWAYS", "ABILITY FLY ALWAYS", "DIFFICULTY MODE_SILLY ALWAYS", "LEVEL NOWHERE ALWAYS", "LEVEL COURSE",
           "LEVEL COURSE SOMETIMES", "MISSION COURSE MISSION_NAP1 ALWAYS", "LEVEL COURSE MISSION NOWHERE MISSION_GOTO1" })
        EXPECT_FALSE(Type(std::string("UnlockNeed ") + words)) << words;
    EXPECT_TRUE(ScriptMgr().Unlocks->Records.empty());
}

TEST_F(Unlocks, AMissionThatIsNotDeclaredNeverOpensAndNeverHolds)
{
    Type("UnlockNeed" + Words(9) + " ALWAYS");
    Needs(1, 9);
    Type("CheckUnlock");
    EXPECT_FALSE(Goto(1).IsOpen());
    EXPECT_TRUE(HasPrinted("Mission inconnue COURSE GOTO_9"));
    EXPECT_FALSE(HasPrinted("unlocked"));
}
