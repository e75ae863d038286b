/*
 * Types option, save and menu lines into the console and checks the state they leave in GameMgr,
 * Language_K and ScriptMgr(). A Pilot runs the game on a small lawn and is created before Execute
 * is called, which uses the console of gData. The load tests change the progress after saving, so
 * that what they find later can only come from the save.
 */
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Pieces/Pickups.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

struct Lawn : Course {
    Lawn() { PutLawn(*this); }
};

bool Execute(const char* line)
{
    return gData.Cons->Execute(line);
}

}  // namespace

TEST(OptionCommands, DeclareLanguagesAndSetOptions)
{
    Lawn                      lawn;
    Pilot                     pilot(lawn);
    GameMgr_G&                game      = *ScriptMgr().GameMgr;
    std::vector<LanguageDef>& languages = ScriptMgr().Definitions->Languages;

    languages.clear();
    EXPECT_FALSE(Execute("AddLangDefine 3 2 2 0"));
    EXPECT_TRUE(Execute("AddLangDefine 3 2 4 1 FRENCH") && Execute("AddLangDefine 4 1 1 0 english") && Execute("SetLanguageAuto"));
    EXPECT_EQ(languages.back().ErrorLanguage, LANG_NONE);
    // Of 3 2 4 1 the last three come back as text language, voice language and movie track. A
    // language without a definition is refused below and changes nothing.
    EXPECT_EQ((std::array{ Language_K::GetCurrent(), Language_K::GetVoiceLanguage(), Language_K::GetMovieTrack() }),
              (std::array{ 2, 4, 1 }));
    EXPECT_FALSE(game.SetLanguage(LANG_DUTCH));
    EXPECT_EQ(Language_K::GetCurrent(), LANG_FRENCH);

    EXPECT_TRUE(Execute("SetDefaultRatio 16/9") && Execute("SetDefaultRatio 4:3") && Execute("EnableNightmareDifficulty"));
    EXPECT_EQ(game.Options.Format, ScreenFormat::Wide);
    EXPECT_FLOAT_EQ(game.GetAspect(), 16.0f / 9);
    game.SetScreenPosX(3);
    game.SetScreenPosY(-4);
    EXPECT_EQ((std::array{ game.Options.ScreenPosX, game.Options.ScreenPosY }), (std::array{ 3, -4 }));
    EXPECT_EQ(game.GetDifficulty(), Difficulty::Nightmare);

    game.Play = { .Seconds = 3599 };
    // 3599 + 11 seconds are 3610, which carries over into 1 hour and 10 seconds.
    game.UpdatePlayTime(11);
    EXPECT_EQ(std::pair(game.Play.Hours, game.Play.Seconds), std::pair(1.0f, 10.0f));
}

TEST(OptionCommands, LoadBringsBackWhatSaveHasWritten)
{
    Lawn  lawn;
    Pilot pilot(lawn);
    EXPECT_FALSE(Execute("Load"));
    pilot.WaitForHero();

    ScriptMgr().GetCurrentLevelData()->Kills.Add(5, 1);
    ScriptMgr().GameMgr->RestoreKeptProgress();
    EXPECT_EQ(ScriptMgr().GetCurrentLevelData()->Kills.Count(5), 0u) << "nothing was saved yet";
    EXPECT_TRUE(ScriptMgr().GameMgr->CheckSaveImage(SavePart::Everything));
    ScriptMgr().GetCurrentLevelData()->Kills.Add(5, 2);
    EXPECT_TRUE(Execute("BeRich") && Execute("Save"));
    ScriptMgr().GetCurrentLevelData()->Kills.Add(5, 3);
    // RestoreKeptProgress brings back the level's data as last saved, 2 kills, but leaves the shop
    // alone, so the 7 points stay. Load below returns the million points too.
    ScriptMgr().GameMgr->Shop.SetPoints(7);
    ScriptMgr().GameMgr->RestoreKeptProgress();
    EXPECT_EQ(ScriptMgr().GetCurrentLevelData()->Kills.Count(5), 2u);
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 7u);

    // Progress and shop are wiped and the mode is switched, so the checks below see what Load
    // brought and nothing older.
    EXPECT_TRUE(Execute("InitGameMgr"));
    ScriptMgr().ResetProgress();
    ScriptMgr().GameMgr->Shop.Reset();
    MissionManager_G::Get().SetPlayMode(PlayMode::Extra);

    EXPECT_TRUE(Execute("Load"));
    pilot.WaitForHero();
    EXPECT_EQ(MissionManager_G::Get().GetPlayMode(), PlayMode::Story);
    EXPECT_EQ(ScriptMgr().GetCurrentLevelData()->Kills.Count(5), 2u);
    EXPECT_EQ(ScriptMgr().GameMgr->Shop.Points, 1'000'000u);
}

TEST(OptionCommands, LoadBringsTheLevelBackToWhatWasSavedWithOneCompanion)
{
    Lawn lawn;
    PutStar(lawn, { 0, 0, 0.6f }).Named("SAVED");
    PutStar(lawn, { 0, 0, 2 }).Named("LOST");
    Pilot pilot(lawn);
    WaitForPlay(pilot);
    pilot.WalkTo("SAVED");
    EXPECT_TRUE(Execute("Save"));
    pilot.WalkTo("LOST");
    ASSERT_FALSE(IsThere(pilot, "LOST"));

    int objects = 0;
    for (int load = 0; load < 3; ++load) {
        EXPECT_TRUE(Execute("Load"));
        pilot.Wait(1);
        pilot.WaitForHero();
        pilot.Command("CheckHandles");
        EXPECT_TRUE(IsThere(pilot, "LOST") && !IsThere(pilot, "SAVED"));
        // The first load only sets the count to compare with. Were a companion or a level object
        // left behind by a load, the count would differ from the second one on.
        EXPECT_TRUE(load == 0 || gData.ClassMgr->GetHandleCount() == objects);
        objects = gData.ClassMgr->GetHandleCount();
    }
}

TEST(MenuCommands, AcceptAnyWordsAndKeepTheirScript)
{
    Lawn  lawn;
    Pilot pilot(lawn, { .Lines = "StartMENUDefinition\nMENUDialog MAIN 1 2\nMENUGhostButton\nEndMENURessourceParsing" });

    // Words inside a menu definition must not be reported as unknown commands; the text itself is
    // kept for later.
    EXPECT_FALSE(pilot.HasPrinted("? Command"));
    EXPECT_FALSE(ScriptMgr().PackedMenuScript.empty());
}
