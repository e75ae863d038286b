/*
 * Types lines into the game's console and checks what they leave in the script manager, the
 * console and the mission records. The tests up to the talk of dialogs run on a Backstage, with no
 * level on, and read the declared data back straight after the line. The parameterized test at the
 * end plays a real course instead. It brings about one Moment, throws random words at the commands
 * of CommandNames in a shuffled order, and brings the moment about again whenever a command has
 * ended it. It passes if the hero's place stays a finite number and a level can still be played
 * afterwards.
 */
#include "Craft/Scene.h"
#include "Kernel/ClassManager_K.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Pieces/Missions.h"
#include "Progress/DialogGroup_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelData_G.h"
#include "Progress/LogicLevel_G.h"
#include "Services/Movie_K.h"
#include "game/Flow/Backstage.h"
#include "game/Pilot/Missions.h"
#include "game/Playing.h"

#include <iterator>
#include <sstream>

using testing::ElementsAre;

namespace {

/// The game's, but for the one that ends the program; and those of the engine that reach into a running game.
constexpr const char* CommandNames =
    "ADDLogicEndMission ADDLogicMission ADDLogicOpeningMission ActiveTeleport AddBriefingINFOS AddChampionShip AddCharacter "
    "AddComboChampionship AddInGameTextInfos AddIngameDiaLoG AddLangDefine AddLevel AddLevelDemoMenu AddLevelMPEG AddLevelMenu "
    "AddLevelRTC AddLogicLevel AddMISSION AddMUSIC AddMaterialLib AddMpegMenu AddMultiGame AddRTC AddTextInfos AskFailureMenu "
    "AskMenuSave BackToMenu BeRich BlindageFadeAfterRTC BlocFader BuyAll CAMDebug CLONEClassDone CameraMouseControl "
    "ChangeCurrentPerso ChangeStartBase CheatNoRtc CheckAutoStart CheckUnlock ChoosePlayMovie CompleteObjectif ContinueAfterMission "
    "ConvertToQuat CreatGlobalInGameDatas DPlayRtc DeBugCreatureState DeBugFIRE DebugItemMgr DebugLevelMusic DebugMC DebugMenuBox "
    "DebugNmyMgr DebugWeaponCamera DebugWhiteFade DisableDebugTools DisplayFollowSplines DisplayLegalText DisplaySurfaceBox "
    "EnableDebugTools EnableNightmareDifficulty EndOfMission EndSTRIP ForceUnLock FreezeTheCons GPlayerInvisible GetMemoryStats "
    "GotoDummyName GotoDummyTeleport INITPreLoadingRTC InfoMissions InitGameMgr InitLanguageMC InputDefAdd KeepPreLoadedRunningRTC "
    "KillFade KillHelicopter KillPlayer LAUNCHMission Load LoadINPUT LoadMissionData LoseCurrentMission MakeRTCBF "
    "MissionSoonToBeCleaned MovePlayerTo NOInterface NetConnect NoBackOmniInRtc NoFadeAndStrip PauseConsole PauseTheDynamics "
    "PersoSPEED PlayLevel PlayLevelMUSIC PlayLevelMulti PlayerInvincible PlayerPP PreLoadingRTC RESETTextAdd RemapTextAdd "
    "ReplacePLayer SEERunningMission SEEStartedMission SHUTPreLoadingRTC SHutPreLoadedRTC STARTMission SWitchEnemies Save "
    "SayStartingDiaLoG SeeEnemies SetAutoCompletion SetBOrderMargin SetBlackScreen SetDefaultMissionValues SetDefaultRatio "
    "SetGameLogicAgent SetLanguageAuto SetLightLevel SetLoadingDraw SetRtcFatherDummy SetRtcMusic SetRtcSBF Show3DArrow StackPlayRtc "
    "StartFadeFromBlack StartFadeToBlack StartMissionVolume StartPreLoadedRTC StartSTRIP StartTUTORIAL TeleportToMission UnMuteSounds "
    "UnPauseFade UnlockAll UnlockNeed UnlockPlayMission UnlockRTC UnlockTT UpdateInterfaceToBeDraw VOID WaitEndRtc WinCurrentMission "

    "ACtivateGamePlayer ActivateGame AddGamePlayer AddMenuPlayer AsynchCheckHandles CheckHandles DeactivateGame DeactivateGamePlayer "
    "LoadRTC LoadSubLevel PlayDIalog PlayMUsic PlayRTC PlayerGotoCoord REsetGame ReMoveGamePlayer RemoveGame RemoveObjectLib "
    "RemoveSubLevel SHutRTC SetGame SetLanguage SetMonoGame SetPersoCamera SetRTC SetSplitType SetWorldToSplit StopMUsic "
    "SwitchCameraUser SwitchGameToMUlti SwitchGameToMono";

// Split parts these at blanks, so the last one is a word of two quote characters and the path
// stays in one piece. They mix numbers that don't fit an int (99999999999) or that overflow a
// float as soon as they are multiplied (1e38), names that are declared, names that aren't, and
// format signs, which do harm if a command prints its words as a format.
constexpr const char* AnyWords =
    "0 1 -1 2 1049 1050 99999999999 1e38 -1e38 nan TRUE OFF NONE ALL MISSION LEVEL ALWAYS COURSE MENU02 NOWHERE P_PAKO P_VESK_M INTRO WAVE "
    "GAMEOBJ\\P_PAKO MISSION_GOTO1 MISSION_CHECK1 Plot1 MENU_SAVE MENU_SPLASHSCREEN GameLogicAgent_G Node_K %s%n \"\"";

/// Half of the lines begin as most commands want it, so that they come further than their first check.
constexpr const char* LikelyStarts[] = { " COURSE", " COURSE 1", " 1049" };

// A state of the game in which the commands are tried. IsNow is a plain function pointer, so its
// lambda can't capture and has to read the global state.
struct Moment {
    const char* Name;
    const char* Line;  ///< brings it about
    bool (*IsNow)();
};

// IsNow is asked before each command, and Line is run only after StartAgain, so a Line may count
// on a hero in COURSE. DuringALoad and Playing share their line and differ in the check: the first
// needs lines that still wait in the console, the second a player.
constexpr Moment Moments[] = {
    { "Playing", "PlayLevel COURSE P_PAKO", [] { return ScriptMgr().GetPlayer() != nullptr; } },
    { "InAMission", "StartMissionVolume 1049", [] { return ScriptMgr().MissionMgr->IsMissionTypeRunning(MissionType::CollectTrigger); } },
    { "InThePause", "AskMenuSave 0 MENU_SAVE", [] { return GetDialog() != nullptr; } },
    { "DuringALoad", "PlayLevel COURSE P_PAKO", [] { return gData.Cons->GetPendingCommandCount() > 0; } },
    { "WithoutAPlayer", "RemoveGamePlayer COURSE 1", [] { return !ScriptMgr().GetPlayer(); } },
    { "AtTheTitle", "BackToMenu", [] { return GetDialogName() == "MAIN"; } },
    { "InAMovie", "ChoosePlayMovie INTRO", [] { return gData.MovieMgr->IsPlaying(); } },
    { "InACutScene", "StackPlayRtc COURSE WAVE", [] { return ScriptMgr().IsCutSceneRunning; } },
};

// Parts the text at any white space. The pieces of CommandNames are joined by the compiler with
// nothing between them, so a piece needs its blank at the end, or its last name and the next
// piece's first would become one word.
std::vector<std::string> Split(const char* text)
{
    std::istringstream words(text);
    return { std::istream_iterator<std::string>(words), {} };
}

}  // namespace

// The level declared here gets index 2, behind MENU02 and COURSE. That also shows that the refused
// AddLevel, which lacks its last number, left no level behind.
TEST(Commands, DeclareLevels)
{
    Backstage stage;
    EXPECT_FALSE(stage.Type("AddLevel BARN MB 0"));
    // Fractions are rounded where a whole number is wanted: 2.6 becomes the Number 3, and 39.7 the
    // parameter 40. The unknown mode "silly" is taken as InGame, and ALL reaches MB but not the
    // menu level, as the last check on FALL shows.
    stage.Type("AddLevel BARN mb 1 2.6;AddRTC ALL FALL silly NONE;AddRTC MB CHASE IngameActivPlayer AsyncCheckHandles;"
               "AddMISSION BARN MISSION_RAFT1 PC_WII 39.7 2 COURSE");

    const LevelData_G& barn = *ScriptMgr().FindLevelByName("Mb");
    EXPECT_EQ(barn.GetIndex(), 2);
    EXPECT_EQ(barn.Code, "MB");
    EXPECT_EQ(barn.Number, 3);
    EXPECT_THAT(barn.CutScenes, ElementsAre(testing::FieldsAre(CutSceneMode::InGame, true, "FALL", false),
                                            testing::FieldsAre(CutSceneMode::ActivePlayer, false, "CHASE", true)));
    EXPECT_EQ(ScriptMgr().GetCutSceneEntry("MENU02", "FALL"), nullptr);

    // The word 17 is 16 + 1, so PC_WII sets two platform bits. LinkedLevel holds an index and not
    // a name: COURSE is 1.
    const MissionRecord& raft = stage.Mission("RAFT1", "MB");
    EXPECT_EQ(raft.Platforms.ToWord(), 17u);
    EXPECT_EQ(raft.FirstParameter, 40);
    EXPECT_EQ(raft.LinkedLevel, 1);
    EXPECT_FALSE(raft.IsOpen());
}

TEST(Commands, DeclareMenusAndGames)
{
    Backstage        stage;
    GameDefinitions& defined = *ScriptMgr().Definitions;
    // Empties what the set-up scripts have declared, so that the indices 0 and 1 below are the two
    // menus of this test.
    defined                  = {};
    // The combined championship C names no games of its own and is expected to gather those of A
    // and B, in the order of their declaration. The second line for EARLY ties that briefing to
    // CHECK1: it is the active one until the mission is won, and then LATE follows.
    stage.Type("AddLevelMenu Two COURSE P_PAKO P_VESK_M MISSION COURSE MISSION_CHECK2;AddLevelMenu One COURSE P_PAKO;"
               "AddChampionShip A 0 0 0 X Y;AddChampionShip B 0 0 0 Z;AddComboChampionship C 0 0 0;"
               "AddBriefingINFOS EARLY 5 PIC;AddBriefingINFOS EARLY OPEN COURSE MISSION_CHECK1;AddBriefingINFOS LATE 6 PIC");

    EXPECT_EQ(defined.LevelMenus[0].BuildPlayLine(), "PlayLevelMulti COURSE P_PAKO P_VESK_M");
    EXPECT_EQ(defined.LevelMenus[0].Mission, &stage.Mission("CHECK2"));
    EXPECT_EQ(defined.LevelMenus[1].BuildPlayLine(), "PlayLevel COURSE P_PAKO");
    EXPECT_THAT(ScriptMgr().FindChampionship(K_NameCrc("C"))->Games, ElementsAre(K_NameCrc("X"), K_NameCrc("Y"), K_NameCrc("Z")));
    EXPECT_EQ(BriefingInfo::FindActive(defined.Briefings)->TextId, 5);
    stage.Mission("CHECK1").SetWon(true);
    EXPECT_EQ(BriefingInfo::FindActive(defined.Briefings)->TextId, 6);
}

TEST(Commands, ATalkGroupSaysItsLinesInTurn)
{
    Backstage stage;
    // Five numbers come before the texts, and here nothing follows them, so the group is there but
    // has no text to give. In the line for OUCH the five are 0.5 2 1 30 4, and 11 and 12 are its
    // texts.
    stage.Type("AddIngameDiaLoG MUTE 1 2 0 3 4");
    EXPECT_EQ(ScriptMgr().DialogGroups.back()->Next(), DialogGroup_G::NoText);

    stage.Type("AddIngameDiaLoG OUCH 0.5 2 1 30 4 11 12");
    DialogGroup_G& group = *ScriptMgr().DialogGroups.back().Get();
    EXPECT_TRUE(group.IsForced && group.Chance == 0.5f && group.RepeatDelay == 30);
    // Two calls must give both texts, so neither may come twice before the other has had its turn.
    // Which one begins is left open.
    EXPECT_THAT((std::vector{ group.Next(), group.Next() }), testing::UnorderedElementsAre(11, 12));
}

TEST(Commands, SwitchesTellTheirState)
{
    Backstage         stage;
    // A reference to the live flags, so the checks after the second Type see the new state without
    // asking again.
    const DebugFlags& debug = ScriptMgr().Debug;

    // The line for UD comes second and must leave the State flag off. "pi" is a short name for the
    // command that makes the player invincible, and "b" picks the second of the three music
    // levels.
    stage.Type("DeBugCreatureState;DeBugCreatureUD;pi;CheatNoRtc ON;DebugLevelMusic b");
    EXPECT_TRUE(debug.DebugCreatureUD && !debug.DebugCreatureState);
    EXPECT_TRUE(debug.PlayerInvincible && stage.HasPrinted("Player invincible !!!"));
    EXPECT_TRUE(gData.Cons->IsDefined("CHEAT_NO_RTC") && stage.HasPrinted("CHEAT NO RTC OFF"));
    EXPECT_THAT(debug.MusicLevels, ElementsAre(false, true, false));

    stage.Type("CheatNoRtc on;DebugLevelMusic Off");
    EXPECT_FALSE(debug.CheatNoRtc);
    EXPECT_THAT(debug.MusicLevels, ElementsAre(false, false, false));
    EXPECT_FALSE(stage.HasPrinted("Debug Music Level Off"));
    // Compares the whole word, so one flag too many fails the test as surely as one too few.
    EXPECT_EQ(gData.GameFlag.ToWord(), 0x66800u);
}

TEST(Commands, MakeAllBFQueuesTheCharactersAndTheLevelsThatAreBuilt)
{
    // Looks at lines that still wait. No frame is run between typing and asking, so what MakeAllBF
    // has queued is still there to be found.
    const auto isQueued = [](const char* line) { return gData.Cons->IsCommandPending(line); };

    Backstage stage;
    stage.Type("AddLevel BARN MB 1 2;AddMaterialLib MB LOADING LEVELS\\ LOADING;AddLevel INN KN 1 3");
    // Global, so it is put back by hand at the end of the test. The checks in between are EXPECTs,
    // which don't return early and so can't skip that.
    gData.ClassMgr->IsBigFileWrite = true;

    // The columns tell whether the lines for the characters, for BARN and for INN are expected in
    // the queue. A level's code after NOPERSO narrows the choice to that level: KN leaves BARN
    // out, and NOWHERE leaves nothing.
    const struct {
        const char* Line;
        bool        Characters, Barn, Inn;
    } cases[] = { { "MakeAllBF", true, true, true },
                  { "MakeAllBF ONLYPERSO", true, false, false },
                  { "MakeAllBF NOPERSO KN", false, false, true },
                  { "MakeAllBF NOPERSO NOWHERE", false, false, false } };
    for (const auto& [line, characters, barn, inn] : cases) {
        SCOPED_TRACE(line);
        // The answer tells whether anything was queued. Barn needs no mention, since in these
        // cases it comes only together with the characters. The closing "exit" follows the same
        // rule: with nothing to build, the program must not end.
        EXPECT_EQ(stage.Type(line), characters || inn);
        EXPECT_EQ(isQueued("ForceBF DATAS\\P_PAKO"), characters);
        EXPECT_EQ(isQueued("MakeRTCBF BARN"), barn);
        EXPECT_EQ(isQueued("LoadMaterialLib LEVELS\\LOADING"), barn);
        EXPECT_EQ(isQueued("RemoveGame KN"), inn);
        EXPECT_EQ(isQueued("exit"), characters || inn);
        EXPECT_FALSE(isQueued("MakeRTCBF COURSE") || isQueued("ActivateGame KN"));
        // Throws the queued lines away, so that the next case finds only its own and "exit"
        // doesn't run.
        gData.Cons->StopScripts();
    }
    gData.ClassMgr->IsBigFileWrite = false;
}

TEST(Commands, DeclareAStoryThatKnowsItsProgress)
{
    Backstage        stage;
    ScriptManager_G& scripts = ScriptMgr();
    EXPECT_EQ(scripts.GetGameProgress(), 1) << "no story";

    // Five missions are recorded, but the two story levels list only three of them. COLLECT1 and
    // COLONY1 of MB stay outside the story, which the two ways to count progress tell apart.
    stage.Type("AddLevel BARN MB 0 2;AddMISSION COURSE MISSION_GOTO1;AddMISSION COURSE MISSION_GOTO2;AddMISSION MB MISSION_GOTO1;"
               "AddMISSION MB MISSION_COLLECT1;AddMISSION MB MISSION_COLONY1;AddLogicLevel FIRST 1 COURSE;AddLogicLevel LAST 2 MB;"
               "ADDLogicMission FIRST TUTORIAL COURSE MISSION_GOTO1 0;ADDLogicMission FIRST WII COURSE MISSION_GOTO2 0;"
               "ADDLogicMission LAST CHASE MB MISSION_GOTO1 0;ADDLogicOpeningMission LAST MB MISSION_GOTO1");
    const LogicLevel_G *first = scripts.FindStoryLevelByName("FIRST"), *last = scripts.FindStoryLevelByName("LAST");
    EXPECT_EQ(first->GetLevel(0), scripts.FindLevelByName("COURSE"));
    EXPECT_TRUE(!first->GetLevel(-1) && !first->GetLevel(1));
    EXPECT_EQ(scripts.GetNextStoryLevel(first), last);
    EXPECT_EQ(scripts.GetNextStoryLevel(last), nullptr);
    EXPECT_EQ(scripts.GetPreviousStoryLevel(last), first);
    EXPECT_EQ(scripts.GetPreviousStoryLevel(first), nullptr);
    // COLONY1 is in no story level's list, so it has to be found through its level: MB belongs to
    // LAST.
    EXPECT_EQ(scripts.GetStoryLevelOfMission(&stage.Mission("COLONY1", "MB")), last);
    EXPECT_EQ(scripts.FindLevelIndexOfMission(&stage.Mission("COLONY1", "MB")), 2);
    EXPECT_EQ(scripts.GetFrontEndLevel(0), scripts.FindLevelByName("MENU02"));
    EXPECT_EQ(scripts.GetFrontEndLevel(1), nullptr);
    EXPECT_EQ(scripts.GetStoryLevelOfCurrentLevel(), nullptr);
    // Set by hand, as no level is on, and cleared again so that the later checks run without a
    // current level.
    scripts.CurrentLevel = scripts.FindLevelByName("MB");
    EXPECT_EQ(scripts.GetStoryLevelOfCurrentLevel(), last);
    scripts.CurrentLevel = nullptr;

    std::vector<LogicMission> wii;
    first->CollectMissions(LogicMissionKind::Wii, wii);
    ASSERT_EQ(wii.size(), 1u);
    EXPECT_EQ(wii[0].Record, &stage.Mission("GOTO2"));
    // FIRST lists two missions, but the one of the kind WII isn't counted. This is also why
    // winning GOTO2 leaves the progress at 0.
    EXPECT_EQ(first->CountMissions(), 1);
    // Nothing has been won yet, so the first story level is the answer to fall back on.
    EXPECT_EQ(scripts.GetLastCompletedLevel(), first);

    stage.Mission("GOTO2").SetWon(true);
    EXPECT_EQ(scripts.GetGameProgress(), 0) << "it needs motion sensing, and doesn't count";
    // The story counts two missions, GOTO1 of COURSE and GOTO1 of MB, so this one makes it 1 / 2 =
    // 0.5. COLLECT1 adds nothing there, but it is the third win among the five records: 3 / 5 =
    // 0.6.
    stage.Mission("GOTO1", "MB").SetWon(true);
    stage.Mission("COLLECT1", "MB").SetWon(true);
    EXPECT_EQ(scripts.GetGameProgress(), 0.5f);
    EXPECT_EQ(scripts.GetRecordedMissionsProgress(), 0.6f) << "three of five";
    EXPECT_EQ(scripts.GetLastCompletedLevel(), last);
}

// With a menu open the console is held and its waiting lines stand still. Here no dialog comes up
// that could be closed to let go of it, so the commands must not leave a hold behind.
TEST(Commands, ADialogThatDoesNotOpenDoesNotHoldTheConsole)
{
    Backstage stage;
    stage.Type("AskMenuSave 0 MENU_SAVE;AskFailureMenu 1025;StartTUTORIAL 1;AddTextInfos -1 5");
    EXPECT_FALSE(gData.Cons->IsHeld());
}

/// Another --gtest_random_seed gives other lines.
class AnyCommand : public testing::TestWithParam<Moment> {
protected:
    // Gives the command and wordCount random words. A likely start counts as one word even when it
    // holds two, so a count of 5 can give six: " COURSE 1" and four more. With 0 the command
    // stands alone.
    std::string MakeLine(std::string line, int wordCount)
    {
        if (wordCount > 0 && Dice() % 2)
            line += LikelyStarts[Dice() % std::size(LikelyStarts)], --wordCount;
        for (int word = 0; word < wordCount; ++word)
            line += " " + Words[Dice() % Words.size()];
        return line;
    }

    /// Whatever the commands have done, a tester can get back into a level.
    static void StartAgain(Pilot& pilot)
    {
        // Lines may wait for good once a game is there, so an empty queue is asked for only while
        // there is none. An open big file means that a load is still under way.
        const auto isBetweenLoads = [] {
            return !gData.ClassMgr->IsBigFileOpened() && (ScriptMgr().GetFirstGame() || gData.Cons->GetPendingCommandCount() == 0);
        };
        // A movie that plays or a console that was paused by a random line could keep the load
        // from ending, so this is handed to the wait as well.
        const auto unblock = [] {
            gData.MovieMgr->Close();
            gData.Cons->Execute("PauseConsole OFF");
        };
        pilot.Until("see the load end", isBetweenLoads, 30, unblock);
        unblock();
        // Must come after the wait: dropping the waiting lines in the middle of a load would leave
        // it half done.
        gData.Cons->StopScripts();
        ScriptMgr().Debug = {};
        ScriptMgr().ResetProgress();
        // Sets back what random lines may have changed, such as the language and the input.
        // PlayLevel stands last, so that the level starts with these in place.
        gData.Cons->ExecuteLine("CheckHandles;SetLanguage 1;ReadParameters 1;LoadINPUT;PlayLevel COURSE P_PAKO");
        pilot.Until(
            "see the hero", [&] { return pilot.HasHero(); }, 30);
        WaitForControl(pilot, 40);
    }

    // Every test gets a fixture of its own and so a fresh generator with the same seed. All
    // moments therefore see the same order of commands, and a failure comes again with the same
    // seed.
    std::mt19937                   Dice{ static_cast<uint32_t>(GTEST_FLAG_GET(random_seed)) };
    const std::vector<std::string> Words = Split(AnyWords);
};

TEST_P(AnyCommand, TakesAnyWords)
{
    constexpr int mostWords = 5;

    Course course;
    PutLawn(course);
    // Together with the mission and the scene below, this gives the random words and the moments
    // something real to hit, such as MISSION_GOTO1 and WAVE.
    PutSweep(course, { 0, 0, 3 }, Find::Apple, { { 0, 0, 5 } });
    course.Declare("AddMISSION % MISSION_GOTO1");
    Scene(course, "WAVE").Wait(5).Finish();
    Pilot pilot(course);

    std::vector<std::string> commands = Split(CommandNames);
    std::ranges::shuffle(commands, Dice);
    const Moment& moment = GetParam();
    for (const std::string& command : commands) {
        // Asked once for a command and not for each of its six lines. If the first line ends the
        // moment, the other five run in whatever state it left.
        if (!moment.IsNow()) {
            StartAgain(pilot);
            gData.Cons->Execute(moment.Line);
            pilot.Until(std::string("be ") + moment.Name, moment.IsNow);
        }
        for (int words = 0; words <= mostWords; ++words)
            gData.Cons->Execute(MakeLine(command, words));
        pilot.RunFrame();
        if (pilot.HasHero()) {
            // One sum tests three numbers, since a nan or an infinity in any of them makes the sum
            // not finite. ASSERT leaves the test at once, with the command's name in the message.
            ASSERT_TRUE(std::isfinite(pilot.GetPosition().x + pilot.GetPosition().y + pilot.GetEye().y)) << command;
        }
    }
    // The last command may have left anything behind, so the way back into a level is tried once
    // more.
    StartAgain(pilot);
    EXPECT_TRUE(HasControl(pilot));
}

// The moment's Name becomes the end of the test's name. It must therefore be unique and hold only
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Commands, AnyCommand, testing::ValuesIn(Moments), [](const auto& moment) { return moment.param.Name; });
