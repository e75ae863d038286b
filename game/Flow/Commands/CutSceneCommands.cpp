// Cut-scenes by name. One that must start without a wait is loaded ahead:
// INITPreLoadingRTC, PreLoadingRTC for each, StartPreLoadedRTC, SHutPreLoadedRTC, SHUTPreLoadingRTC.
#include "Base/String_K.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Progress/LevelData_G.h"
#include "Services/SoundManager_K.h"

namespace {

/// World, cut-scene.
void StackPlayRtc(const CommandWords& words)
{
    // With any other number of arguments nothing happens. The line names the world first,
    // PlayRtcByName takes it second.
    if (words.GetCount() == 2)
        PlayRtcByName(words[2], words[1]);
}

/// World, slot [, viewport]. Takes the place of the engine's command: what waits for the end of a cut-scene that couldn't
/// be loaded goes on at once.
bool PlayRtc(const CommandWords& words)
{
    // Nothing is played while a bigfile is being written, or when the slot is missing.
    Game_K* const game = gData.ClassMgr->IsBigFileWrite || !words.Has(2) ? nullptr : FindGameByWorldName(words[1]);
    if (!game)
        return false;
    // Slots count from 1 on the line and from 0 in the game, so "3" plays number 2. Without a
    // viewport -1 is passed. The clean-up below is for a failed start only while no other
    // cut-scene runs; otherwise it would end the bands and the father dummy of the one that is
    // running.
    if (!game->PlayRtc(gData.Cons->GetInt(2) - 1, words.Has(3) ? gData.Cons->GetInt(3) : -1) && !ScriptMgr().IsCutSceneRunning) {
        ScriptMgr().RtcFatherDummy.clear();
        Fade::CloseBands(Fade::UsualTime);
        ScriptMgr().LevelAgent->AfterCutScene();
    }
    return true;
}

/// One of the current level.
bool PlayRtcOfLevel(const CommandWords& words)
{
    // The name has to have an entry before it is played; the world is then that of the current
    // level, so the line needs no world.
    if (!ScriptMgr().GetCutSceneEntry({}, words[1]))
        return Refuse("Unknown RTC");
    PlayRtcByName(words[1], ScriptMgr().CurrentLevel->WorldName);
    return false;
}

void SetRtcFatherDummy(const CommandWords& words)
{
    // The dummy stays set for later use until NONE, in any letter case, or a failed PlayRtc clears
    // it.
    ScriptMgr().RtcFatherDummy = words.Is(1, "NONE") ? std::string() : words[1];
}

// Holds the scripts until the cut-scene is over. With cut-scenes switched off there is nothing to
// wait for, so that test comes before the arguments are even looked at. For a world that isn't
// found, Game prints the error, and its result decides the answer.
bool WaitEndRtc(const CommandWords& words)
{
    if (ScriptMgr().Debug.CheatNoRtc)
        return true;
    if (words.GetCount() != 1)
        return Refuse();
    if (!FindWorldByName(words[1]).IsValid())
        return words.Game(1) != nullptr;
    // Scripts are paused only if a cut-scene is running now; otherwise they go straight on.
    if (ScriptMgr().IsCutSceneRunning)
        gData.Cons->Flags.Set(ConsoleFlag::PauseScripts);
    return true;
}

/// [ON or OFF]. What it prints is the state of the cut-scenes.
void CheatNoRtc(const CommandWords& words)
{
    bool& skips = ScriptMgr().Debug.CheatNoRtc;
    // ON and OFF must be in capitals. No argument, or any other word, flips the present state.
    skips       = words[1] == "ON" || (words[1] != "OFF" && !skips);
    // The console's define is kept in step with the flag, so both have to change together.
    if (skips)
        gData.Cons->SetDefine("CHEAT_NO_RTC");
    else
        gData.Cons->UnDefine("CHEAT_NO_RTC");
    Console_K::Print("CHEAT NO RTC %s", skips ? "OFF" : "ON");
}

// ---- Loaded ahead. Each takes a cut-scene and a world. ---------------------------------------------------

const Game_K* FindGameOfListedRtc(const CommandWords& words)
{
    // The world is argument 2 here, whereas PlayRtc and StackPlayRtc take it first. Null covers a
    // missing name, an unlisted cut-scene and a world without a game.
    return words.Has(1) && CheckRtcIsListed(words[1], words[2]) ? FindGameByWorldName(words[2]) : nullptr;
}

/// 0: not loaded.
int FindLoadedSlot(const CommandWords& words)
{
    const Game_K* game = FindGameOfListedRtc(words);
    // Slots found here count from 1, which leaves 0 free to mean none.
    return game ? FindRtcSlot(*game, words[1]) : 0;
}

void InitPreloading()
{
    // With 0, the next Preload takes its first slot from the game's agent count instead of going
    // on from the last one.
    ScriptMgr().PreloadSlot = 0;
}

void Preload(const CommandWords& words)
{
    const Game_K* game = FindGameOfListedRtc(words);
    // A cut-scene that already has a slot is left there, so repeating the line uses up no further
    // slot.
    if (!game || FindRtcSlot(*game, words[1]) != 0)
        return;
    int& slot = ScriptMgr().PreloadSlot;
    // The first of a batch goes behind the game's existing agents: with 5 of them it gets slot 6.
    // The next ones get 7 and 8 by counting on from PreloadSlot, without asking the game again, as
    // the loads are only queued here.
    slot      = (slot == 0 ? game->GetRtcAgentCount() : slot) + 1;
    QueueRtcLoad(words[1], words[2], slot);
}

/// ... [, father dummy].
void StartPreloaded(const CommandWords& words)
{
    // A cut-scene that isn't loaded is passed over without a message. The father dummy is empty
    // when the line has none.
    if (const int slot = FindLoadedSlot(words))
        QueueRtcPlay(words[2], slot, words[3]);
}

void KeepPreloaded(const CommandWords& words)
{
    const int slot = FindLoadedSlot(words);
    gData.Cons->Execute(Lines::PrintFreeMem());
    // A slot above 0 means that FindLoadedSlot has already found this world's game, so the second
    // lookup needs no test. The cast gives null for an agent of another type, which is then left
    // alone.
    if (auto* const agent = slot > 0 ? dynamic_cast<RtcScriptAgent_G*>(FindGameByWorldName(words[2])->GetRtcAgent(slot - 1)) : nullptr)
        agent->ShutsAtEnd = false;
}

void ShutPreloaded(const CommandWords& words)
{
    // The slot must be looked up before the line below is built, because the shutting is addressed
    // by slot and not by name.
    const int slot = FindLoadedSlot(words);
    if (slot == 0)
        return;
    // In one frame: after a flight there are many of them, and it is dark.
    gData.Cons->InterpretLine(Lines::PrintFreeMem() + ";" + Lines::ShutRtc(words[2], slot) + ";" + Lines::PrintFreeMem());
    // The mission manager hears of the end only after the line that shuts the slot, and hears
    // nothing if there was no loaded slot.
    ScriptMgr().MissionMgr->NotifyCutsceneEnded(words.Name(1));
}

void EndPreloading()
{
    // Resetting the counter here as well keeps a later batch from counting on from this one, even
    // if it isn't opened with InitPreloading.
    InitPreloading();
    gData.Cons->InterpretLine(Lines::PrintFreeMem());
}

// ---- Their sound -----------------------------------------------------------------------------------------

bool SetRtcMusic(const CommandWords& words)
{
    if (!words.Has(1))
        return Refuse("No music filename");
    ScriptMgr().MusicMgr->PlayRtcMusic(words.Capitals(1));
    return true;
}

bool SetRtcSoundBank(const CommandWords& words)
{
    if (!words.Has(1))
        return Refuse("No bigfile name");
    String_K<> folder;
    // The language fills two digits: 3 gives \SOUNDS\DIALOG\03\EPI\, and the bank's name is
    // appended in capitals.
    folder.Sprintf("\\SOUNDS\\DIALOG\\%02d\\EPI\\", Language_K::GetCurrent());
    gData.SoundMgr->OpenSoundBank(folder.Get() + words.Capitals(1));
    return true;
}

// The names are what the scripts write. DoNothing keeps a command known to the console and
// successful although it has no effect.
constexpr CommandRow Commands[] = {
    { "PlayRTC", &Command<PlayRtc> },
    { "StackPlayRtc", &Command<StackPlayRtc> },
    { "DPlayRtc", &Command<PlayRtcOfLevel> },
    { "BlindageFadeAfterRTC", &DoNothing },
    { "SetRtcFatherDummy", &Command<SetRtcFatherDummy> },
    { "WaitEndRtc", &Command<WaitEndRtc> },
    { "CheatNoRtc", &Command<CheatNoRtc> },
    { "NoBackOmniInRtc", &Flip<&DebugFlags::NoBackOmniInRtc> },
    { "INITPreLoadingRTC", &Command<InitPreloading> },
    { "PreLoadingRTC", &Command<Preload> },
    { "StartPreLoadedRTC", &Command<StartPreloaded> },
    { "KeepPreLoadedRunningRTC", &Command<KeepPreloaded> },
    { "SHutPreLoadedRTC", &Command<ShutPreloaded> },
    { "SHUTPreLoadingRTC", &Command<EndPreloading> },
    { "SetRtcMusic", &Command<SetRtcMusic> },
    { "SetRtcSBF", &Command<SetRtcSoundBank> },
};

}  // namespace

void RegisterCutSceneCommands()
{
    K_RegisterCommands(Commands);
}
