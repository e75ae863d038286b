/*
 * Starts a level when its game comes on screen, stops it when it goes, and wraps every game menu
 * in a pause. OnActivation picks between StartLevel and StopLevel, and both clear the companion,
 * so a restart never leaves two of them. OpenGameMenu and CloseGameMenu mirror each other: HUD,
 * sound mask and engine pause set by the first are undone by the second. Quitting to the menu
 * closes the open menu first and then passes the message on to the level agent, which outlives
 * this one.
 */
#include "Flow/GameLogicAgent_G.h"

#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Kernel/Console_K.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/PersoLight_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/SavedGame.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/World_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/SoundManager_K.h"

#include <utility>

namespace {

constexpr Name_K CompanionObject = K_NameCrc("F_DORVAUX_RTC");
constexpr int    FramesAfterMenu = 2;  // in which the press that closed it doesn't count

// Slots that are empty or hold some other kind of character fail the cast and are skipped. A null
// game is caught by the loop condition, so callers needn't test it.
template <class Action>
void ForEachPlayer(const Game_K* game, Action action)
{
    for (int slot = 0; game && slot < game->GetPlayerSlotCount(); ++slot) {
        if (auto* player = dynamic_cast<Player_G*>(game->GetCharacter(slot)))
            action(*player);
    }
}

void ActivateWakefulCreatures()
{
    for (int index = 0; index < Creatures_G::GetCreatureCount(); ++index) {
        Creatures_G& creature = *Creatures_G::GetCreatureAt(index);
        if (creature.AgentFlags.Has(AgentFlag::KeepsRunning) && !creature.AgentFlags.Has(AgentFlag::StaysInactive))
            creature.Activate();
    }
}

/// Players whose start base isn't in the level would stand at its origin, wherever that is.
void CheckStartBase(Game_K& game)
{
    // An empty start point means that no base was asked for. With "North" the node looked for is
    // "Plot1North"; only the first player's plot is tested and stands for the whole base.
    if (gStartPoint.empty() || game.GetWorld()->FindNodeByName(K_NameCrc("Plot1" + gStartPoint)))
        return;
    // The name is emptied in the same step that prints it, so the placing below already runs
    // without a start point.
    Console_K::PrintError("No start base %s", std::exchange(gStartPoint, {}).c_str());
    for (int player = 0; player < game.GetPlayerSlotCount(); ++player)
        game.PlacePlayer(player, player + 1, -1);
}

// Effects and loops stop in every mode. The other bits are or-ed on top, so a splash screen during
// a scene may ask for the music twice without harm.
uint32_t GetPauseMask(MenuMode mode)
{
    const bool     isSilent = mode == MenuMode::SplashScreen;  // else the music goes on: in the pause its loudness can be chosen
    const uint32_t ofScene  = IsAnyRtcActorsHandedOver() ? SoundManager_K::PauseDialogue | SoundManager_K::PauseMusic : 0u;
    return SoundManager_K::PauseEffects | SoundManager_K::PauseLoops | (isSilent ? SoundManager_K::PauseMusic : 0u) | ofScene;
}

/// Whoever goes on tomorrow begins in the level that he has reached, and not before its door.
void SaveAtEntry()
{
    const ScriptManager_G&   script = ScriptMgr();
    const std::optional<int> slot   = script.GameMgr->GetCurrentSaveSlot();
    const SavedGame* const   kept   = script.GameMgr->GetKeptProgress();
    // Comparing level indices keeps a level that starts again from being written once more: with 3
    // kept and 4 entered it saves, with 4 kept and 4 entered it doesn't.
    if (slot && kept && script.MissionMgr->IsToldAsStory() && kept->Play.LevelIndex != script.FindLevelIndex(script.CurrentLevel.Get()))
        script.SaveSlots->SaveImageToSlot(*slot, SavePart::Everything);
}

}  // namespace

void GameLogicAgent_G::Init()
{
    LogicAgent_G::Init();
    Kind.Set(AgentKind::GameLogic);

    ScriptManager_G& script = ScriptMgr();
    script.Hud->LogicAgent  = GetHandle();
    // The flag lives in the script manager, not in this agent, so the agents of later levels find
    // it already cleared.
    if (std::exchange(script.IsFirstStart, false))
        script.PadChecker->ResetPadMapping();
}

// ---- Start and end of the level ------------------------------------------------------------------------

void GameLogicAgent_G::OnActivation()
{
    IsStarted = GetMessage(MsgShown);
    if (IsStarted)
        StartLevel();
    else
        StopLevel();
}

void GameLogicAgent_G::StartLevel()
{
    ScriptManager_G& script = ScriptMgr();
    Game_K&          game   = *script.GetFirstGame();

    gData.Cons->InterpretLine(Lines::SetTimeFactor(script.GameMgr->Bonuses.FastGame));
    // The check compares with the character in slot 0 alone, so a second player would be taken for
    // scenery.
    if (game.GetPlayerSlotCount() < 2)
        ReportPlacedCharacters();
    // This has to come before the checkpoints are captured, which copy wherever the players stand
    // by then, and before the start point is cleared.
    CheckStartBase(game);
    script.LoadingScreen->StopLoadingScreen();
    MissionVolumeAgent_G::ReadAllDefines();
    script.CharacterLights->OnGameStart(&game);
    script.LevelAgent->OnLevelStart();
    script.MissionMgr->OnLevelStarted();
    script.MusicMgr->PlayLevelMusic();
    SetUpBloom();
    script.Hud->CloseInGameText();

    // Kept for the way out: the level agent hands this name to the next level when it changes.
    script.LevelAgent->Character = script.GetCharacterName(0);
    gStartPoint.clear();
    // Stays true after a start that found no player, so the next start tries again.
    if (IsFirstStart)
        CaptureStartStates();
    gData.InputMgr->HoldsMouse = true;
    ActivateWakefulCreatures();
    RemoveCompanion();  // of a level that starts again without having stopped
    // Without its object in memory there is no companion, and the handle stays empty.
    if (gData.SystemDatas->FindGameObj(CompanionObject))
        Companion = game.AddObject(CompanionObject, K_NameCrc("DorvauxAgent"), nullptr, NodeFlag::InQueries, {});
    script.MissionMgr->FinishLevelFade();
    SaveAtEntry();
    gData.Cons->InterpretLine(Lines::UnMuteSounds());
}

/// A character that stands in the level as scenery would keep its library from ever being unloaded.
void GameLogicAgent_G::ReportPlacedCharacters() const
{
    const Agent_K* const player = Game->GetCharacter(0);
    DynArray_K<Handle_K> nodes;
    Game->GetWorld()->CollectNodesOfType(nodes, GeometryType::Lod);
    for (const Handle_K handle : nodes) {
        const HandleTo<Node_K> node(handle);
        const int              character = ScriptMgr().FindCharacterIndexById(node->Object->GetNameId());
        if (character >= 0 && player && player->GetNode() != node)
            Console_K::PrintError("Perso posé dans la map comme d'hab -> %s", ScriptMgr().GetCharacterName(character).c_str());
    }
}

void GameLogicAgent_G::CaptureStartStates()
{
    ForEachPlayer(ScriptMgr().GetFirstGame(), [&](Player_G& player) {
        IsFirstStart = false;
        player.SetCheckpoint(player.GetNode()->GetWorldPosition(), player.GetNode()->WorldRot);
    });
}

void GameLogicAgent_G::StopLevel()
{
    Reset();
    RemoveCompanion();
}

void GameLogicAgent_G::RemoveCompanion()
{
    if (Game_K* game = ScriptMgr().GetFirstGame(); game && Companion)
        game->RemoveAgent(Companion);
    // An emptied handle makes a second call harmless, as when a stop is followed by a start.
    Companion = {};
}

void GameLogicAgent_G::RestartBehavior()
{
    // The objects go back first, so that the missions are told about a level that is already
    // restored.
    ScriptMgr().RestoreLevelObjects();
    ScriptMgr().MissionMgr->NotifyGameLogicStarted();
}

// ---- Menus ---------------------------------------------------------------------------------------------

void GameLogicAgent_G::FreezePlayers(bool frozen)
{
    // Only displays change here, the shared HUD and each player's own. The pause itself is begun
    // and ended by the menu methods.
    ScriptMgr().Hud->SetHudHidden(frozen);
    ForEachPlayer(Game.Get(), [&](Player_G& player) { frozen ? player.HideHud() : player.ShowHud(); });
}

bool GameLogicAgent_G::OpenGameMenu(int player, MenuMode mode, const MenuParams& params)
{
    gData.MainRdr->Flags.Clear(RenderFlag::HdrView1);
    MenuPlayer = player;
    FreezePlayers(true);
    gData.SoundMgr->SetPauseMask(GetPauseMask(mode));
    if (!IsAnyRtcActorsHandedOver())  // a scene waits for its lines
        gData.SoundMgr->StopDialog();
    K_BeginPause();
    MenuManager->Start(mode, params);
    return true;
}

bool GameLogicAgent_G::CloseGameMenu()
{
    // Set while the pause still holds, so that the first frames after it already find the lock.
    ForEachPlayer(Game.Get(), [](Player_G& player) { player.InputLock = FramesAfterMenu; });
    // While a scene has the actors the HUD stays hidden, even though the menu is gone.
    if (!IsAnyRtcActorsHandedOver())
        FreezePlayers(false);
    MenuManager->CloseAllDialogs();
    gData.SoundMgr->SetPauseMask(0);
    ScriptMgr().MusicMgr->PlayLevelMusic();
    K_EndPause();
    return true;
}

void GameLogicAgent_G::QuitToMenuBehavior()
{
    // Closing first ends the pause and lifts the sound mask, which would otherwise reach into the
    // menu level.
    CloseGameMenu();
    SendMessage(MsgBackToMenu, *ScriptMgr().LevelAgent.Get(), static_cast<float>(gData.GameMgr->FindGame(Game)));
    CancelBehavior(Quit);
}
