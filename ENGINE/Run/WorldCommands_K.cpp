/*
 * Lets console lines and scripts control games, players, cameras, cut-scenes, texts and
 * parameters. K_RegisterWorldCommands registers the table that ties a command name to its handler.
 * A handler takes its words from gData.Cons, where word 0 is the command itself, checks them and
 * passes the work on, often to GameManager_K or a Game_K. The handlers share a few lookups:
 * FindWorld and FindGame start from the world named in word 1, FindPlayersGame adds a player
 * number, and FindShownGame starts from a viewport.
 */
#include "Agents/CameraAgent_K.h"
#include "Agents/LodAgent_K.h"
#include "Animation/Rtc_K.h"
#include "Base/Hi_MemoryManager_K.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/CommandRow.h"
#include "Kernel/Language_K.h"
#include "Kernel/Parameters_K.h"
#include "Movers/ObjectMove_K.h"
#include "Rendering/Renderer_K.h"
#include "Run/CoreCommands_K.h"
#include "Scene/Cameras/CameraUser_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"

namespace {

// Limits the player numbers and also the views of SwitchGameToMulti, because GetPlayerNumber
// checks both.
constexpr int MaxPlayers = 4;

// ---- Games -----------------------------------------------------------------------------------------

/// The loaded world that the first argument names. One that was removed is none, though it lives until the next handle check.
HandleTo<World_K> FindWorld()
{
    // Goes from name to CRC, from CRC to the manager's index and from there to a handle. For an
    // unknown name the handle must come out empty, since that is what the callers test.
    return gData.WorldMgr->GetWorld(gData.WorldMgr->FindWorld(K_NameCrc(gData.Cons->GetText(1))));
}

/// The game of that world; below 0 without one.
int FindGame()
{
    const HandleTo<World_K> world = FindWorld();
    return world ? gData.GameMgr->FindGameOfWorld(world) : -1;
}

/// The argument, when it is a number from 1 to 4; else 0.
int GetPlayerNumber(int word)
{
    // 0 can stand for "not valid" because players count from 1: "3" gives 3, while "0", "5" and
    // "two" give 0.
    const int number = gData.Cons->GetInt(word);
    return gData.Cons->IsNumber(word) && number >= 1 && number <= MaxPlayers ? number : 0;
}

/// The game that shows the viewport; null for a viewport that no game has.
Game_K* FindShownGame(int viewport)
{
    // Besides guarding the lookup, this range check is what SwitchCameraUser relies on when it
    // uses the viewport as an index.
    if (viewport < 0 || viewport >= gData.MainRdr->GetSplitCount())
        return nullptr;
    return gData.GameMgr->GetGame(gData.GameMgr->FindGameOfViewport(viewport));
}

// The words are the world, the number of players and, if wanted, a camera class. "SetGame Arena 2"
// asks for a game with two players and CameraAgent_K; "SetMonoGame" does the same with SharedView
// true.
template <bool SharedView>
bool SetGame()
{
    const Console_K&        line    = *gData.Cons;
    const HandleTo<World_K> world   = FindWorld();
    const int               players = GetPlayerNumber(2);
    if (line.GetCount() < 3 || !world || players == 0)
        return false;
    const std::string name   = line.GetText(1);
    const Name_K      camera = K_NameCrc(line.GetCount() == 4 ? line.GetText(3) : "CameraAgent_K");
    return gData.GameMgr->AddGame(world, name, players, SharedView, camera) >= 0;
}

bool ActivateGame()
{
    const int game = FindGame();
    if (gData.Cons->GetCount() != 2 || game < 0)
        return false;
    // The -1 stands where SwitchGameToMono passes 1 and SwitchGameToMulti its number of views:
    // this command names no number.
    gData.GameMgr->ActivateGame(game, -1);
    return true;
}

bool DeactivateGame()
{
    const int game = FindGame();
    if (gData.Cons->GetCount() != 2 || game < 0)
        return false;
    gData.GameMgr->DeactivateGame(game);
    return true;
}

// Asks for the world and not for its game, so it answers true for a loaded world even if no game
// was there.
bool RemoveGame()
{
    const HandleTo<World_K> world = FindWorld();
    if (gData.Cons->GetCount() != 2 || !world)
        return false;
    gData.GameMgr->RemoveGameOfWorld(world, true);
    return true;
}

bool SwitchGameToMono()
{
    const int game = FindGame();
    if (gData.Cons->GetCount() != 2 || game < 0)
        return false;
    gData.GameMgr->ActivateGame(game, 1);
    return true;
}

bool SwitchGameToMulti()
{
    const int game  = FindGame();
    const int views = GetPlayerNumber(2);
    if (gData.Cons->GetCount() != 3 || game < 0 || views == 0)
        return false;
    gData.GameMgr->ActivateGame(game, views);
    return true;
}

bool ResetGame()
{
    // The argument is a viewport counted from 1, so "REsetGame 1" resets the game of viewport 0.
    // PlayerGotoCoord, SwitchCameraUser and SetPersoCamera count theirs from 0.
    const int game = gData.GameMgr->FindGameOfViewport(gData.Cons->GetInt(1) - 1);
    if (gData.Cons->GetCount() != 2 || !gData.Cons->IsNumber(1) || game < 0)
        return false;
    gData.GameMgr->ResetGame(game);
    return true;
}

// ---- Players ---------------------------------------------------------------------------------------

/// The game of the world that has a place for the player of the second argument.
Game_K* FindPlayersGame()
{
    const int number = GetPlayerNumber(2);
    int       game   = -1;
    // FindGameForPlayer writes the index into game, which is used only when it answers true. A
    // number out of range stops before the world is looked up.
    if (number == 0 || !gData.GameMgr->FindGameForPlayer(FindWorld(), number, game))
        return nullptr;
    return gData.GameMgr->GetGame(game);
}

// Add gets the player number as typed, from 1, whereas ChangePlayer hands on a number from 0.
// "AddGamePlayer Arena 2 Hero" calls it with 2, the CRC of "Hero" and 0; one more word takes the
// place of that 0.
template <bool (Game_K::*Add)(int, Name_K, int)>
bool AddPlayer()
{
    const Console_K& line = *gData.Cons;
    Game_K* const    game = FindPlayersGame();
    if (line.GetCount() < 4 || !game)
        return false;
    (game->*Add)(line.GetInt(2), K_NameCrc(line.GetText(3)), line.GetCount() == 5 ? line.GetInt(4) : 0);
    return true;
}

/// Lets the game do something with one of its players, counted from 0.
template <auto Change>
bool ChangePlayer()
{
    Game_K* const game = FindPlayersGame();
    if (gData.Cons->GetCount() != 3 || !game)
        return false;
    // Change is a lambda without captures, which is what allows it as a template argument and
    // gives each command its own plain function for the table.
    Change(*game, gData.Cons->GetInt(2) - 1);
    return true;
}

bool IsSeenIn(const Game_K& game, int player, int viewport)
{
    // The cast gives null for an empty slot and for a character that isn't a LodAgent_K; both
    // count as not seen.
    const auto* const character = dynamic_cast<LodAgent_K*>(game.GetCharacter(player));
    return character && character->GetPlayerWord() == viewport;
}

bool PlayerGotoCoord()
{
    const Console_K& line     = *gData.Cons;
    const int        count    = line.GetCount();
    const int        viewport = line.GetInt(4);
    Game_K* const    game     = FindShownGame(viewport);
    if (count < 4 || count > 5 || !(line.IsNumber(1) || line.IsNumber(2) || line.IsNumber(3)) || !game)
        return false;

    const Vec3f position{ line.GetValue(1), line.GetValue(2), line.GetValue(3) };
    // Moves the players that have a mover and are seen in this viewport; the others stay where
    // they are. The mover gets its own rotation back, so just the place changes.
    for (int player = 0; player < game->GetPlayerSlotCount(); ++player)
        if (ObjectMove_K* mover = game->GetPlayerMover(player); mover && IsSeenIn(*game, player, viewport))
            mover->PlaceAt(position, mover->GetRotation());
    return true;
}

/// Between the players' cameras and the free one of a user.
bool SwitchCameraUser()
{
    const int     viewport = gData.Cons->GetInt(1);
    Game_K* const game     = FindShownGame(viewport);
    if (gData.Cons->GetCount() < 2 || !gData.Cons->IsNumber(1) || !game)
        return false;

    // A reference into the manager, so the flip lasts and the next call switches back. It is taken
    // after the checks, when FindShownGame has bounded the index.
    bool& isOn = gData.GameMgr->UserCameraOn[viewport];
    isOn       = !isOn;
    // An empty slot acts on the camera of the viewport. A slot with a character is stopped or
    // started as a player when it has a mover or is seen in this viewport, so players with a mover
    // are included even if they are seen in another one.
    for (int player = 0; player < game->GetPlayerSlotCount(); ++player) {
        if (!game->GetCharacter(player)) {
            isOn ? game->DeactivateViewportCamera(viewport) : game->RestorePlayerCamera(viewport);
        } else if (game->GetPlayerMover(player) || IsSeenIn(*game, player, viewport)) {
            isOn ? game->DeactivatePlayer(player) : game->ActivatePlayer(player);
            // The camera is reset only on the way back to the players, after ActivatePlayer.
            if (CameraAgent_K* camera = game->GetCameraAgent(player); camera && !isOn)
                camera->Reset();
        }
    }
    if (CameraUser_K* camera = gData.GameMgr->GetCameraUser(viewport))
        isOn ? camera->Activate() : camera->Deactivate();
    return true;
}

bool SetPersoCamera()
{
    const int     viewport = gData.Cons->GetInt(1);
    Game_K* const game     = FindShownGame(viewport);
    if (gData.Cons->GetCount() != 2 || !game)
        return false;
    // The game wants the viewport counted from its own first one: if its views start at 2,
    // viewport 3 becomes 1.
    game->PutPlayerInFrontOfCamera(viewport - game->GetFirstViewport());
    return true;
}

// ---- Cut-scenes. Scripts count their slots from 1; 0 means all of them. -------------------------------

Game_K* FindRtcGame(int words)
{
    // The count is a minimum; a command that needs an exact one, such as SetRtc, checks that
    // itself. FindGame may give -1, so GetGame has to answer null for it.
    return gData.Cons->GetCount() >= words ? gData.GameMgr->GetGame(FindGame()) : nullptr;
}

bool SetRtc()
{
    constexpr int most  = 256;
    Game_K* const game  = FindRtcGame(3);
    const int     count = gData.Cons->GetInt(2);
    // 0 and 256 are both allowed; a count outside is refused and not clamped.
    if (!game || gData.Cons->GetCount() != 3 || !gData.Cons->IsNumber(2) || count < 0 || count > most)
        return false;
    game->SetRtcAgentCount(count);
    return true;
}

bool LoadRtc()
{
    Game_K* const game = FindRtcGame(4);
    if (!game)
        return false;
    // "INTRO" as the third argument becomes "DB:>INTRO_RTC.TRTC".
    const std::string     path = "DB:>" + gData.Cons->GetText(3) + "_RTC.TRTC";
    const HandleTo<Rtc_K> rtc  = dynamic_cast<Rtc_K*>(gData.ClassMgr->GetResourceHandle(path).GetObject());
    // Also reached when the resource is there but isn't an Rtc_K, since the cast gives null then.
    if (!rtc) {
        Console_K::PrintError("Rtc Not Loaded %s", path.c_str());
        return false;
    }
    const Name_K agent = K_NameCrc(gData.Cons->GetCount() == 5 ? gData.Cons->GetText(4) : "RtcAgent_K");
    game->SetRtcAgent(gData.Cons->GetInt(2) - 1, rtc, agent);
    return true;
}

bool PlayRtc()
{
    // While IsBigFileWrite is set no cut-scene plays, and the command answers false as it does for
    // a missing game.
    Game_K* const game = gData.ClassMgr->IsBigFileWrite ? nullptr : FindRtcGame(3);
    if (!game)
        return false;
    // Slot 1 of the script is index 0 here, and a 0 becomes -1, which stands for all slots. The
    // fourth word is passed on if there is one, else -1.
    game->PlayRtc(gData.Cons->GetInt(2) - 1, gData.Cons->GetCount() == 4 ? gData.Cons->GetInt(3) : -1);
    return true;
}

/// Also gives back the slots behind the last that is used. With its game a cut-scene has gone already.
bool ShutRtc()
{
    if (Game_K* const game = FindRtcGame(3)) {
        game->StopRtc(gData.Cons->GetInt(2) - 1);
        // Cuts empty slots off the end only, since taking one out of the middle would renumber
        // those behind it. With four slots of which just the second is used, count goes 4, 3, 2
        // and stops there. StopRtc comes first, so that a slot it empties can go as well.
        int count = game->GetRtcAgentCount();
        while (count > 0 && !game->GetRtcAgent(count - 1))
            --count;
        game->SetRtcAgentCount(count);
    }
    return gData.Cons->GetCount() >= 3;
}

// ---- Texts and tuning ------------------------------------------------------------------------------

bool TransText()
{
    if (gData.Cons->GetCount() < 3)
        return false;
    Language_K::AddText(gData.Cons->GetInt(1), gData.Cons->GetText(2));
    return true;
}

bool SetLanguage()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    Language_K::Set(gData.Cons->GetInt(1), LANG_NONE, 0, LANG_ENGLISH);
    return true;
}

bool FreeLanguage()
{
    Language_K::Release();
    return true;
}

bool PutParameter()
{
    const int          index = gData.Cons->GetInt(1);
    const std::string& value = gData.Cons->GetText(2);
    // Two words show a parameter and three set it; any other count is refused.
    switch (gData.Cons->GetCount()) {
    case 2: {
        // The mask wraps the index into the table, which takes K_ParameterCount to be a power of
        // two. The message still shows the index as typed.
        const int shown = index & (K_ParameterCount - 1);
        Console_K::Print("Param %d : %f", index, K_GetParameter(shown));
        return true;
    }
    case 3:
        // Compares the text with "A" by character code: "0.5" and "-2" come before it and are
        // stored as numbers, while "Walk" is stored as the CRC of a name.
        if (value < "A")  // a digit, a sign or a point
            K_SetParameter(index, gData.Cons->GetValue(2));
        else
            K_SetParameterName(index, K_NameCrc(value));
        return true;
    default: return false;
    }
}

bool ReadParameters()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    K_ReadParameterSet(gData.Cons->GetInt(1));
    return true;
}

// ---- Memory ----------------------------------------------------------------------------------------

bool MarkMemory()
{
    // Without a current memory manager the command does nothing and still answers true.
    if (Hi_MemoryManager_K* memory = Hi_MemoryManager_K::GetCurrent())
        memory->MarkBlocks(true);
    return true;
}

bool ShowUnmarkedMemory()
{
    // Meant to follow MarkMemory: it shows the blocks that don't bear the mark.
    if (Hi_MemoryManager_K* memory = Hi_MemoryManager_K::GetCurrent())
        memory->ShowUnmarkedBlocks();
    return true;
}

constexpr CommandRow Commands[] = {
    { "SetGame", &SetGame<false> },
    { "ActivateGame", &ActivateGame },
    { "DeactivateGame", &DeactivateGame },
    { "RemoveGame", &RemoveGame },
    { "SetMonoGame", &SetGame<true> },
    { "SwitchGameToMono", &SwitchGameToMono },
    { "SwitchGameToMUlti", &SwitchGameToMulti },
    { "AddGamePlayer", &AddPlayer<&Game_K::AddPlayer> },
    { "AddMenuPlayer", &AddPlayer<&Game_K::AddMenuPlayer> },
    { "ReMoveGamePlayer", &ChangePlayer<[](Game_K& game, int player) { game.RemovePlayer(player, true); }> },
    { "REsetGame", &ResetGame },
    { "DeactivateGamePlayer", &ChangePlayer<[](Game_K& game, int player) { game.DeactivatePlayer(player); }> },
    { "ACtivateGamePlayer", &ChangePlayer<[](Game_K& game, int player) { game.ActivatePlayer(player); }> },
    { "PlayerGotoCoord", &PlayerGotoCoord },
    { "SwitchCameraUser", &SwitchCameraUser },
    { "SetPersoCamera", &SetPersoCamera },
    { "SetRTC", &SetRtc },
    { "LoadRTC", &LoadRtc },
    { "PlayRTC", &PlayRtc },
    { "SHutRTC", &ShutRtc },
    { "TransText", &TransText },
    { "SetLanguage", &SetLanguage },
    { "FreeLanguage", &FreeLanguage },
    { "PutParameter", &PutParameter },
    { "ReadParameters", &ReadParameters },
    { "MarkMEMory", &MarkMemory },
    { "ShowUnmarkedMEMory", &ShowUnmarkedMemory },
};

}  // namespace

// The parameters are reset before the commands that can set them are registered, so a reset can't
// wipe what a script has put in.
void K_RegisterWorldCommands()
{
    K_ResetParameters();  // each start of the engine begins without a set
    K_RegisterCommands(Commands);
    K_RegisterSubLevelCommands();
}
