// The steps of a mission, most of them queued by the mission manager, and the dialogs between them.
// A mission is named by its record's reference; a number that names nothing does nothing.
#include "Creatures/Player_G.h"
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/UnLock_G.h"

namespace {

// Menu names that AskMenuSave accepts as its second word. Where NeedsMission is true, the name
// counts only if the first word has led to a mission's record.
constexpr struct {
    const char* Name;
    MenuMode    Mode;
    bool        NeedsMission;
} NamedMenus[] = {
    { "MENU_LEVELSUCCESS", MenuMode::LevelSuccess, true },
    { "MENU_GAMEWON", MenuMode::GameWon, true },
    { "MENU_MINIGAMESUCCESS", MenuMode::MiniGameSuccess, true },
    { "MENU_CHAMPNEXTPLAYER", MenuMode::ChampNextPlayer, true },
    { "MENU_CHAMPRESULT", MenuMode::ChampResult, true },
    { "MENU_SAVE", MenuMode::Save, false },
    { "MENU_STARTCHAMPIONSHIP", MenuMode::StartChampionship, false },
    { "MENU_SPLASHSCREEN", MenuMode::SplashScreen, false },
};

// Dereferences the handle without a test, so the script manager must already have its mission
// manager when one of these commands runs.
MissionManager_G& Missions()
{
    return *ScriptMgr().MissionMgr.Get();
}

// ---- Start and end -------------------------------------------------------------------------------------

/// Mission, TRUE for a restart.
void StartMission(const CommandWords& words)
{
    // Anything but TRUE, or no second word, is a first start and not a restart.
    Missions().StartMissionCommand(words.Mission(1), words.Is(2, "TRUE"));
}

void StartMissionVolume(const CommandWords& words)
{
    const MissionRecord* record = words.Mission(1);
    // A record that wasn't found is kept away from FindByMission; a mission without a volume
    // starts nothing.
    if (MissionVolumeAgent_G* volume = record ? MissionVolumeAgent_G::FindByMission(record) : nullptr)
        volume->StartMission(false);
}

/// This one takes a volume's reference.
void LaunchMission(const CommandWords& words)
{
    if (MissionVolumeAgent_G* volume = MissionVolumeAgent_G::FindByReference(words.Int(1)))
        Missions().PushMission(*volume);
}

/// [A mission of the current level, by its name].
bool WinCurrentMission(const CommandWords& words)
{
    // Without a name, null goes on to WinMission and the choice is left to the mission manager. A
    // name that matches no mission is refused, so that a misspelt one can't win another mission
    // instead.
    const MissionRecord* named = words.Has(1) ? ScriptMgr().IsMissionConditionMet({}, words[1]) : nullptr;
    if (words.Has(1) && !named)
        return Refuse();
    Missions().WinMission(named);
    return true;
}

void LoseCurrentMission()
{
    Missions().LoseTopMission();
}

bool TeleportToMission(const CommandWords& words)
{
    ScriptManager_G&     script = ScriptMgr();
    MissionRecord* const record = words.Mission(1);
    if (!record)
        return false;
    // A closed mission is unlocked by force and the unlocks are brought up to date before the
    // player is moved, so he arrives at a mission that has been through the usual unlocking.
    if (!record->IsOpen()) {
        script.Unlocks->ForceUnlock(script.Unlocks->FindMissionItem(*record));
        script.UpdateUnlocks();
    }
    // The won mark is cleared even when no volume or no player is found; in that case nobody is
    // moved, but the command still returns true.
    record->SetWon(false);
    if (const MissionVolumeAgent_G* volume = MissionVolumeAgent_G::FindByMission(record); volume && script.GetPlayer())
        volume->TakePlayerHere(*script.GetPlayer());
    return true;
}

void ContinueAfterMission(const CommandWords& words)
{
    // The name is printed and the mission manager told only when the number leads to a record.
    if (MissionRecord* record = words.Mission(1)) {
        Console_K::Print("%s", record->GetName().c_str());
        Missions().ContinueAfterMission(record);
    }
}

void MissionSoonToBeCleaned(const CommandWords& words)
{
    // Only sets a mark on a mission that the manager currently finds for the record; nothing is
    // cleaned here.
    if (MissionTemplate_G* mission = Missions().FindMission(words.Mission(1)))
        mission->SoonToBeCleaned = true;
}

// ---- Dialogs. Queued lines wait until the player has closed them. ------------------------------------------

template <class Open>
void HoldConsoleFor(Open open)
{
    // The hold comes before the menu opens, so no queued line can slip in between. If open() shows
    // nothing, the last call lets the console go again; without it the queue would wait for a menu
    // that nobody can close.
    gData.Cons->Hold(ConsoleHold::Menu);
    open();
    MenuManager_G::ReleaseConsoleHoldUnlessOpen();
}

// Goes through all running games and opens the menu in those whose logic agent is of the Level
// kind. Games without an agent, or with one of another kind, are left alone. The record may be
// null, as callers pass on whatever words.Mission found.
void OpenMenuOfEveryLevel(MenuMode mode, const MissionRecord* record)
{
    for (int index = 0; index < gData.GameMgr->GetGameCount(); ++index) {
        LogicAgent_G* const logic = ScriptMgr().FindLogicAgentOfGame(gData.GameMgr->GetGame(index));
        if (logic && logic->GetKind() == LogicKind::Level)
            logic->OpenGameMenu(0, mode, MenuParams::Of(MissionRecord::GetReference(record)));
    }
}

/// Mission or 0 [, menu].
void AskMenuSave(const CommandWords& words)
{
    const MissionRecord* const     record  = words.Mission(1);
    const MissionTemplate_G* const mission = Missions().FindMission(record);

    // The default is the result menu of the mission itself, or MissionSuccess if the manager finds
    // none for the record.
    MenuMode mode = mission ? mission->GetResultMenu() : MenuMode::MissionSuccess;
    // A known name replaces the default, unless it needs a mission and there is no record. So 0
    // with MENU_SAVE opens the save menu, while 0 with MENU_GAMEWON keeps the default. Unknown
    // names keep it too.
    for (const auto& menu : NamedMenus) {
        if (words.Is(2, menu.Name) && (record || !menu.NeedsMission))
            mode = menu.Mode;
    }
    // The splash screen is opened without a hold, so queued lines go on running behind it; every
    // other menu stops them.
    if (mode == MenuMode::SplashScreen)
        OpenMenuOfEveryLevel(mode, record);
    else
        HoldConsoleFor([&] { OpenMenuOfEveryLevel(mode, record); });
}

void AskFailureMenu(const CommandWords& words)
{
    const MissionRecord* const     record  = words.Mission(1);
    const MissionTemplate_G* const mission = Missions().FindMission(record);
    // The lambda refers to locals of this function, which is sound because HoldConsoleFor calls it
    // before returning and doesn't keep it.
    HoldConsoleFor([&] { OpenMenuOfEveryLevel(mission ? mission->GetFailureMenu() : MenuMode::MissionFailed, record); });
}

void StartTutorial(const CommandWords& words)
{
    // The player is looked up first: without one the console is never held.
    if (Player_G* player = ScriptMgr().GetPlayer())
        HoldConsoleFor([&] { player->OpenGameMenu(MenuMode::Tutorial, MenuParams::Of(words.Int(1))); });
}

/// Any number, text. Behind an open menu it waits its turn: it may be the next task, which is told only once.
void AddTextInfos(const CommandWords& words)
{
    // The text is dropped when there is no player, or when the game is paused and no menu is open.
    if ((!ScriptMgr().Paused || MenuManager_G::FindOpen()) && ScriptMgr().GetPlayer())
        HoldConsoleFor([&] { ShowTextBox(words.Int(1), words.Int(2)); });
}

/// Text, seconds.
void AddInGameTextInfos(const CommandWords& words)
{
    // Unlike AddTextInfos this doesn't hold the console, so the lines after it run while the text
    // is still on screen.
    if (ScriptMgr().GetPlayer())
        ScriptMgr().Hud->ShowInGameText(words.Int(1), words.Float(2));
}

void UpdateInterfaces()
{
    ScriptMgr().UpdateInterfacesToBeDrawn();
}

// ---- Words of older scripts, which only look whether their world is played -----------------------------------

bool SayStartingDialog(const CommandWords& words)
{
    // The result only says whether the world was found; the second argument is the message for
    // when it wasn't.
    return words.Game(1, "Game does not exists...") != nullptr;
}

bool LoadMissionData(const CommandWords& words)
{
    // A second word must be there, though its content isn't looked at.
    return words.Has(2) ? words.Game(1) != nullptr : Refuse();
}

// The last two words are bound to DoNothing, so that lines using them are still known commands.
// CheckAutoStart goes straight to a static function of the volumes, with no wrapper here.
constexpr CommandRow Commands[] = {
    { "STARTMission", &Command<StartMission> },
    { "StartMissionVolume", &Command<StartMissionVolume> },
    { "LAUNCHMission", &Command<LaunchMission> },
    { "CheckAutoStart", &Command<MissionVolumeAgent_G::TryAutoStartAll> },
    { "WinCurrentMission", &Command<WinCurrentMission> },
    { "LoseCurrentMission", &Command<LoseCurrentMission> },
    { "TeleportToMission", &Command<TeleportToMission> },
    { "ContinueAfterMission", &Command<ContinueAfterMission> },
    { "MissionSoonToBeCleaned", &Command<MissionSoonToBeCleaned> },
    { "AskMenuSave", &Command<AskMenuSave> },
    { "AskFailureMenu", &Command<AskFailureMenu> },
    { "StartTUTORIAL", &Command<StartTutorial> },
    { "AddTextInfos", &Command<AddTextInfos> },
    { "AddInGameTextInfos", &Command<AddInGameTextInfos> },
    { "UpdateInterfaceToBeDraw", &Command<UpdateInterfaces> },
    { "SayStartingDiaLoG", &Command<SayStartingDialog> },
    { "LoadMissionData", &Command<LoadMissionData> },
    { "EndOfMission", &DoNothing },
    { "CompleteObjectif", &DoNothing },
};

}  // namespace

void RegisterMissionCommands()
{
    K_RegisterCommands(Commands);
}
