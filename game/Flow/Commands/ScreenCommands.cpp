// What covers the picture: fades, bands, the loading screen and movies; and the sound that goes with them.
#include "Creatures/Player_G.h"
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/Lines.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LoadingDraw_C.h"
#include "Kernel/Language_K.h"
#include "Menus/MenuManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/World_K.h"
#include "Services/Movie_K.h"
#include "Services/SoundManager_K.h"

namespace {

// Makes a plain function without parameters out of a method of the HUD and arguments fixed at
// compile time. That is the form a command row takes, so such rows below need no Command<> around
// them. The HUD must exist when the command runs.
template <auto Operation, auto... Arguments>
bool TellHud()
{
    (ScriptMgr().Hud.Get()->*Operation)(Arguments...);
    return true;
}

/// [Seconds].
void StartFadeToBlack(const CommandWords& words)
{
    Fade::Out(words.Has(1) ? words.Value(1) : Fade::UsualTime);
}

void StartFadeFromBlack()
{
    Fade::In(Fade::UsualTime);
}

void StartStrip()
{
    Fade::OpenBands(Fade::UsualTime);
}

void EndStrip()
{
    Fade::CloseBands(0);
}

/// [World]: until that world's logic agent is told to release it.
bool BlockFader(const CommandWords& words)
{
    // One world at most; a second word is refused before anything changes.
    if (words.Has(2))
        return Refuse();
    // The world is checked before the fade is blocked, so a wrong name leaves the fade as it was.
    // The request to release it goes to the world's logic agent, if it has one; without a world
    // named, no release is requested here.
    if (words.Has(1)) {
        const Game_K* const game = words.Game(1);
        if (!game)
            return false;
        if (LogicAgent_G* logic = ScriptMgr().FindLogicAgentOfGame(game))
            logic->RequestBehavior(LogicAgent_G::FadeRelease);
    }
    return TellHud<&BaseInGameDatas_G::BlockFade, true>();
}

bool DebugWhiteFade()
{
    return FlipAndTell(&DebugFlags::WhiteFade, "DEBUG WHITE FADE ON", "DEBUG WHITE FADE OFF");
}

void SetLoadingDraw(const CommandWords& words)
{
    // Only the word OFF stops the loading screen; any other word, or none, starts it.
    if (words[1] == "OFF")
        ScriptMgr().LoadingScreen->StopLoadingScreen();
    else
        ScriptMgr().LoadingScreen->StartLoadingScreen();
}

void DisplayLegalText()
{
    // Each of them goes before the one above it.
    const std::string library = "LEG_" + std::to_string(Language_K::GetCurrent()) + "_L";
    // As each line goes in front of the last, they run from the bottom up: the big file is opened,
    // the material library loaded from it, the file closed and the handles checked. For language 2
    // both paths end in LEG_2_L. A new step must be put in by this reversed order.
    gData.Cons->InterpretLine(Lines::CheckHandles(), true);
    gData.Cons->InterpretLine(Lines::CloseBF(), true);
    gData.Cons->InterpretLine(Lines::LoadMaterialLib("LEVELS\\LOADING\\" + library), true);
    gData.Cons->InterpretLine(Lines::OpenBF("DATAS\\" + library), true);
}

/// Movie [, FALSE: the game goes on under it].
bool ChoosePlayMovie(const CommandWords& words)
{
    if (!words.Has(1))
        return false;
    if (gData.EngineFlags.Has(EngineFlag::MoviesOff))
        return Refuse("Movie disabled, skipping...");

    ScriptManager_G& script = ScriptMgr();
    // Before the movie starts, time is set back to its normal speed, the player is forced into his
    // initial state and the music zone is silenced.
    gData.TimeFactor        = 1;
    if (const Player_G* player = script.GetPlayer())
        player->GetCreatureMover()->ForceState(player->GetInitialState());
    script.MusicMgr->SetMusicZone(MusicManager_G::Silence);
    gData.Cons->InterpretLine(Lines::CheckHandles(), true);

    const char* const folder = gData.GameFlag.Has(GameFlagBit::Pal) ? "VIDEOS\\PAL\\" : "VIDEOS\\NTSC\\";
    // Play stands first in the condition, so the movie is started even with FALSE. The game pauses
    // only if Play succeeds and the second word isn't FALSE.
    const bool        pauses = gData.MovieMgr->Play(folder + words[1]) && !words.Is(2, "FALSE");
    if (pauses)
        K_BeginPause();
    if (const Game_K* game = script.GetFirstGame()) {
        // The |= can hide the scene but never show it again: a movie that doesn't pause the game
        // leaves the flag as it was.
        game->GetWorld()->SceneHidden |= pauses;
        // Open dialogs are closed only when a movie is really playing, so a failed start leaves
        // them on screen.
        if (const LogicAgent_G* logic = script.FindLogicAgentOfGame(game); logic && gData.MovieMgr->IsPlaying())
            logic->MenuManager->CloseAllDialogs();
    }
    script.GetLevelManipulator()->MovieWasPlaying = true;
    // As above, a request to restart the music that was made earlier is kept, even if this movie
    // doesn't pause the game.
    script.GetLevelManipulator()->RestartsMusic |= pauses;
    return true;
}

void PlayLevelMusic()
{
    ScriptMgr().MusicMgr->PlayLevelMusic();
}

void UnMuteSounds()
{
    // Clears the whole mask, and with it every reason for which sounds were paused.
    gData.SoundMgr->SetPauseMask(0);
}

// Rows with Command<> wrap functions that take words or return nothing; the others are already
// functions without parameters that return bool.
constexpr CommandRow Commands[] = {
    { "StartFadeToBlack", &Command<StartFadeToBlack> },
    { "StartFadeFromBlack", &Command<StartFadeFromBlack> },
    { "KillFade", &TellHud<&BaseInGameDatas_G::KillFade> },
    { "SetBlackScreen", &TellHud<&BaseInGameDatas_G::CompleteFade> },
    { "UnPauseFade", &TellHud<&BaseInGameDatas_G::ReleaseHeldFade> },
    { "BlocFader", &Command<BlockFader> },
    { "StartSTRIP", &Command<StartStrip> },
    { "EndSTRIP", &Command<EndStrip> },
    { "DebugWhiteFade", &DebugWhiteFade },
    { "NoFadeAndStrip", &Flip<&DebugFlags::NoFadeAndStrip> },
    { "SetLoadingDraw", &Command<SetLoadingDraw> },
    { "DisplayLegalText", &Command<DisplayLegalText> },
    { "ChoosePlayMovie", &Command<ChoosePlayMovie> },
    { "PlayLevelMUSIC", &Command<PlayLevelMusic> },
    { "UnMuteSounds", &Command<UnMuteSounds> },
};

}  // namespace

void RegisterScreenCommands()
{
    K_RegisterCommands(Commands);
}
