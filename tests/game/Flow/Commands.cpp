#include "Games/GameManager_K.h"
#include "Progress/DialogGroup_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelData_G.h"
#include "game/Flow/Backstage.h"
#include "game/Playing.h"

#include <iterator>
#include <sstream>

using testing::ElementsAre;

namespace {

/// All but the one that ends the program.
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
    "UnPauseFade UnlockAll UnlockNeed UnlockPlayMission UnlockRTC UnlockTT UpdateInterfaceToBeDraw VOID WaitEndRtc WinCurrentMission ";

constexpr const char* AnyWords =
    "0 1 -1 2 1049 99999999999 1e38 -1e38 nan TRUE OFF NONE ALL MISSION LEVEL ALWAYS COURSE MENU02 NOWHERE P_PAKO "
    "MISSION_GOTO1 MISSION_CHECK1 Plot1 MENU_SAVE MENU_SPLASHSCREEN GameLogicAgent_G Node_K %s%n \"\"";

std::vector<std::string> Split(const char* text)
{
    std::istringstream words(text);
    return { std::istream_iterator<std::string>(words), {} };
}

}  // namespace

TEST(Commands, DeclareLevels)
{
    Backstage stage;
    EXPECT_FALSE(stage.Type("AddLevel BARN MB 0"));
    stage.Type("AddLevel BARN mb 1 2.6;AddRTC ALL FALL silly NONE;AddRTC MB CHASE IngameActivPlayer AsyncCheckHandles;"
               "AddMISSION BARN MISSION_RAFT1 PC_WII 39.7 2 COURSE");

    const LevelData_G& barn = *ScriptMgr().FindLevelByName("Mb");
    EXPECT_EQ(barn.GetIndex(), 2);
    EXPECT_EQ(barn.Code, "MB");
    EXPECT_EQ(barn.Number, 3);
    EXPECT_THAT(barn.CutScenes, ElementsAre(testing::FieldsAre(CutSceneMode::InGame, true, "FALL", false),
                                            testing::FieldsAre(CutSceneMode::ActivePlayer, false, "CHASE", true)));
    EXPECT_EQ(ScriptMgr().GetCutSceneEntry("MENU02", "FALL"), nullptr);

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
    defined                  = {};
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
    stage.Type("AddIngameDiaLoG MUTE 1 2 0 3 4");
    EXPECT_EQ(ScriptMgr().DialogGroups.back()->Next(), DialogGroup_G::NoText);

    stage.Type("AddIngameDiaLoG OUCH 0.5 2 1 30 4 11 12");
    DialogGroup_G& group = *ScriptMgr().DialogGroups.back().Get();
    EXPECT_TRUE(group.IsForced && group.Chance == 0.5f && group.RepeatDelay == 30);
    EXPECT_THAT((std::vector{ group.Next(), group.Next() }), testing::UnorderedElementsAre(11, 12));
}

TEST(Commands, SwitchesTellTheirState)
{
    Backstage         stage;
    const DebugFlags& debug = ScriptMgr().Debug;

    stage.Type("DeBugCreatureState;DeBugCreatureUD;pi;CheatNoRtc ON;DebugLevelMusic b");
    EXPECT_TRUE(debug.DebugCreatureUD && !debug.DebugCreatureState);
    EXPECT_TRUE(debug.PlayerInvincible && stage.HasPrinted("Player invincible !!!"));
    EXPECT_TRUE(gData.Cons->IsDefined("CHEAT_NO_RTC") && stage.HasPrinted("CHEAT NO RTC OFF"));
    EXPECT_THAT(debug.MusicLevels, ElementsAre(false, true, false));

    stage.Type("CheatNoRtc on;DebugLevelMusic Off");
    EXPECT_FALSE(debug.CheatNoRtc);
    EXPECT_THAT(debug.MusicLevels, ElementsAre(false, false, false));
    EXPECT_FALSE(stage.HasPrinted("Debug Music Level Off"));
    EXPECT_EQ(gData.GameFlag.ToWord(), 0x66800u);
}

TEST(Commands, ADialogThatDoesNotOpenDoesNotHoldTheConsole)
{
    Backstage stage;
    stage.Type("AskMenuSave 0 MENU_SAVE;AskFailureMenu 1025;StartTUTORIAL 1;AddTextInfos -1 5");
    EXPECT_FALSE(gData.Cons->IsHeld());
}

TEST(Commands, TakeAnyWordsAtAnyMoment)
{
    const std::vector<std::string> commands = Split(CommandNames), words = Split(AnyWords);
    std::mt19937                   dice(1);

    Course course;
    PutLawn(course);
    course.Declare("AddMISSION % MISSION_GOTO1");
    Pilot pilot(course);

    // Playing, in the pause, during a load, and without a player.
    for (const char* moment : { "VOID", "AskMenuSave 0 MENU_SAVE", "PlayLevel COURSE P_PAKO", "RemoveGamePlayer COURSE 1" }) {
        for (const std::string& command : commands) {
            gData.Cons->Execute(moment);
            for (int count = 0; count < 6; ++count) {
                std::string line = command;
                for (int word = 0; word < count; ++word)
                    line += " " + words[dice() % words.size()];
                gData.Cons->Execute(line);
            }
            pilot.RunFrame();
        }
        // What is still queued is dropped, but not in the middle of a load.
        pilot.Until(
            "see a game", [] { return gData.GameMgr->GetGameCount() > 0; }, 60, [] { gData.Cons->Execute("PauseConsole OFF"); });
        gData.Cons->StopScripts();
        gData.Cons->ExecuteLine("PauseConsole OFF;ReadParameters 1;PlayLevel COURSE P_PAKO");
        pilot.WaitForHero();
    }
}
