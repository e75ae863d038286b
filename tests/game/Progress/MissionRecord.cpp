/*
 * Checks mission records, level marks and story progress on small cases. Parsing, formatting, the
 * list of best times and the bounds of marks need only plain objects. The other tests first create
 * a Backstage, type console lines into it to declare missions and levels, then change records
 * directly and ask ScriptMgr() what follows from that.
 */
#include "Missions/MissionManager_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "game/Flow/Backstage.h"

using testing::ElementsAre;
using testing::FieldsAre;

TEST(MissionRecord, NamesTellTypeAndIndex)
{
    // Numbers in names start at 1 and indexes at 0, so 24 gives 23. Upper and lower case both
    // work. 24 is the last check there is: 25 is refused below, as are 0 and a missing number.
    EXPECT_EQ(ParseMissionName(K_NameCrc("mission_check24")), (MissionName{ MissionType::Check, 23 }));
    EXPECT_EQ(ParseMissionName(K_NameCrc("MISSION_COOKINGSOUPYESNO1")), (MissionName{ MissionType::CookingSoupYesNo, 0 }));
    for (const char* name : { "MISSION_CHECK25", "MISSION_CHECK0", "MISSION_CHECK", "CHECK1", "" })
        EXPECT_FALSE(ParseMissionName(K_NameCrc(name))) << name;
}

TEST(MissionRecord, ResultsAreWrittenOut)
{
    EXPECT_EQ(FormatBestTime(75.25f), "01:15.25");
    EXPECT_EQ(FormatBestTime(MissionResult::NoTime), "???");
    EXPECT_EQ(FormatBestScore(MissionResult::NoScore), "???");
    EXPECT_EQ(FormatBestName(""), "___");
}

TEST(MissionRecord, ATieGoesBelowTheOlderTime)
{
    MissionRecord record;
    EXPECT_EQ(record.InsertBestTime(20, "Ann"), 0);
    // The list holds three lines, shortest time first. Bo's 20 goes below Ann's equal 20, Cy's 10
    // pushes both down, and Di's 20 would be fourth, so it is dropped with -1.
    EXPECT_EQ(record.InsertBestTime(20, "Bo"), 1);
    EXPECT_EQ(record.InsertBestTime(10, "Cy"), 0);
    EXPECT_EQ(record.InsertBestTime(20, "Di"), -1);
    EXPECT_EQ(record.InsertBestTime(MissionResult::NoTime, "Ed"), -1);
    EXPECT_THAT(record.Best, ElementsAre(FieldsAre(-1, 10, "Cy"), FieldsAre(-1, 20, "Ann"), FieldsAre(-1, 20, "Bo")));
}

TEST(MissionRecord, AScoreKeepsItsTimeAndItsName)
{
    Backstage     stage;
    MissionRecord record;
    // With scores the highest goes first, whatever the time: 9 in 50 seconds beats 0 in 10. The
    // profile's name must be set before RecordResult, which puts it into the line.
    for (const MissionResult& run : { MissionResult{ 9, 50, "Ann" }, { 0, 10, "Bo" }, { 5, 30, "Cy" } }) {
        ScriptMgr().GameMgr->Play.ProfileName = run.Name;
        record.CurrentScore                   = run.Score;
        record.CurrentTime                    = run.Time;
        record.RecordResult();
    }
    EXPECT_THAT(record.Best, ElementsAre(FieldsAre(9, 50, "Ann"), FieldsAre(5, 30, "Cy"), FieldsAre(0, 10, "Bo")));
}

TEST(MissionRecord, AReplayLeavesTheStoryAlone)
{
    Backstage stage;
    stage.Type("AddMISSION COURSE MISSION_GOTO1");
    MissionRecord& record = stage.Mission("GOTO1");

    // SetWon and IsWon() go by the current mode, so the win made in Extra is gone once the mode is
    // Story again.
    ScriptMgr().MissionMgr->SetPlayMode(PlayMode::Extra);
    record.SetWon(true);
    EXPECT_TRUE(record.IsWon());
    EXPECT_FALSE(record.IsWon(true));
    ScriptMgr().MissionMgr->SetPlayMode(PlayMode::Story);
    EXPECT_FALSE(record.IsWon());
}

TEST(MissionRecord, StaysWhereItIsAndIsFoundByItsReference)
{
    Backstage stage;
    stage.Type("AddMISSION COURSE MISSION_GOTO2");
    const MissionRecord& first = stage.Mission("GOTO2");
    // The reference taken above is held through more declarations than the manager takes, so
    // records must not move when others are added.
    for (int more = 0; more < 1100; ++more)
        stage.Type("AddMISSION COURSE MISSION_SWITCH1");

    EXPECT_EQ(MissionRecord::FromReference(first.GetReference()), &first);
    EXPECT_EQ(first.GetName(), "COURSE GOTO_2");
    EXPECT_TRUE(stage.HasPrinted("Too many missions"));
    for (const int nothing : { 0, -1, 500, 1024, 2049, std::numeric_limits<int>::max() })
        EXPECT_EQ(MissionRecord::FromReference(nothing), nullptr) << nothing;
}

TEST(LevelAdvancement, MarksAndCountsStayInTheirBounds)
{
    constexpr Name_K  notOfTheLevel = 0;
    const std::vector things{ 1u, 2u, 3u };

    // Old marks are plain bits, named by their place in the lists given. All bits of Collected are
    // set, but only three things have names, so three marks remain. Bit 2 of Broken belongs to the
    // third name, which is 3. Counts stop at 254, so the old 255 is cut.
    LevelAdvancement_G level;
    level.Older.Collected.fill(~0u);
    level.Older.Broken[0] = 0b100;
    level.Older.Kills.fill(255);
    level.NameOlderMarks(things, things, std::vector<Name_K>(200, 1u));
    EXPECT_EQ(level.Collected.Marks.size(), 3u);
    EXPECT_TRUE(!level.Broken.Has(2) && level.Broken.Has(3));
    EXPECT_EQ(level.Kills.Count(1), 254u);
    EXPECT_EQ(level.Older.Collected[0], 0u);

    for (int kill = 0; kill < 300; ++kill)
        level.Kills.Add(7), level.Kills.Add(notOfTheLevel);
    EXPECT_EQ(level.Kills.Count(7), 254u);
    EXPECT_EQ(level.Kills.Count(notOfTheLevel), 0u);
}

TEST(LevelAdvancement, ANewGameKeepsOnlyWhatIsOpenFromTheStart)
{
    Backstage stage;
    stage.Type("AddMISSION COURSE MISSION_GOTO1;UnlockAll");
    stage.Mission("GOTO1").SetWon(true);
    ScriptMgr().Life.Life = 1;

    ScriptMgr().ResetProgress();

    EXPECT_FALSE(stage.Mission("GOTO1").IsOpen() || stage.Mission("GOTO1").IsWon());
    EXPECT_TRUE(stage.Mission("CHECK24").IsOpen());
    EXPECT_FALSE(ScriptMgr().FindLevelByName("COURSE")->GetAdvancement().Opened);
    EXPECT_EQ(ScriptMgr().Life.Life, 3);
}

TEST(Story, ProgressCountsChaptersStarsAndColonies)
{
    Backstage stage;
    EXPECT_EQ(ScriptMgr().GetGameProgress(), 1);
    stage.Type("AddMISSION COURSE MISSION_GOTO1;AddMISSION COURSE MISSION_WII_FISH1;AddMISSION COURSE MISSION_COLLECT1;"
               "AddLogicLevel ONE 1 COURSE NOWHERE;AddLogicLevel TWO 2;ADDLogicOpeningMission TWO COURSE MISSION_GOTO1;"
               "ADDLogicMission ONE CHASE COURSE MISSION_GOTO1 0;ADDLogicMission ONE WII COURSE MISSION_WII_FISH1 0");
    const ScriptManager_G& script = ScriptMgr();
    EXPECT_EQ(script.GetGameProgress(), 0);
    EXPECT_EQ(script.GetLastCompletedLevel(), script.FindStoryLevelByName("ONE"));

    // GOTO1 is the chase of ONE and also opens TWO, so its win makes TWO the last completed level.
    // It brings half of the progress and COLLECT1 the other half; the fish mission is never won
    // here and holds nothing back.
    stage.Mission("GOTO1").SetWon(true);
    EXPECT_EQ(script.GetGameProgress(), 0.5f);
    EXPECT_EQ(script.GetLastCompletedLevel(), script.GetStoryLevel(1));
    EXPECT_EQ(script.GetNextStoryLevel(script.GetStoryLevel(1)), nullptr);
    EXPECT_EQ(script.GetStoryLevelOfMission(&stage.Mission("GOTO1")), script.GetStoryLevel(0));

    stage.Mission("COLLECT1").SetWon(true);
    EXPECT_EQ(script.GetGameProgress(), 1);
}
