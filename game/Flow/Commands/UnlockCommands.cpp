// What opens what: declared by the start-up scripts, and forced by testers.
#include "Flow/Commands/CommandWords.h"
#include "Flow/Commands/GameCommands.h"
#include "Flow/Lines.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/UnLock_G.h"

namespace {

// A condition always takes three words in a row, beginning at the given argument. Callers with
// more than one must therefore place them three apart.
UnlockCondition ParseCondition(const CommandWords& words, int argument)
{
    UnlockCondition condition;
    condition.Parse(words[argument], words[argument + 1], words[argument + 2]);
    return condition;
}

bool UnlockNeed(const CommandWords& words)
{
    // Hands over all arguments, from the first on, and returns the verdict of Add as the command's
    // own result.
    return ScriptMgr().Unlocks->Add(words.From(1));
}

void UnlockText(const CommandWords& words)
{
    // Word 1 is the text's number, words 2 to 4 are its condition.
    ScriptMgr().Unlocks->SetText(words.Int(1), ParseCondition(words, 2));
}

void UnlockRtc(const CommandWords& words)
{
    ScriptMgr().Unlocks->SetCutScene(words[1], ParseCondition(words, 2));
}

void UnlockPlayMission(const CommandWords& words)
{
    // Two conditions of three words each: words 1 to 3 make the first, words 4 to 6 the second.
    ScriptMgr().Unlocks->SetPlayMission(ParseCondition(words, 1), ParseCondition(words, 4));
}

void CheckUnlock()
{
    ScriptMgr().UpdateUnlocks();
}

/// Any word, level, mission.
void ForceUnlock(const CommandWords& words)
{
    // If level and mission lead to no record, nothing happens. Otherwise both sides are set: the
    // unlock manager's item and the open state of the record itself.
    if (MissionRecord* mission = ScriptMgr().IsMissionConditionMet(words[2], words[3])) {
        ScriptMgr().Unlocks->ForceUnlockMission(*mission);
        mission->SetOpen(true);
    }
}

void UnlockAll()
{
    // The order matters: everything is opened first, then the volumes are refreshed to match, and
    // only then may missions start by themselves.
    ScriptMgr().OpenEverything();
    MissionVolumeAgent_G::RefreshAll();
    MissionVolumeAgent_G::TryAutoStartAll();
}

void SetDefaultMissionValues()
{
    // Copies the present open state of each mission into its default, so missions that earlier
    // lines have opened count as open by default, and later changes to Story.Open don't.
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels) {
        for (MissionRecord& mission : level->GetAdvancement().Missions)
            mission.DefaultStatus = mission.Story.Open;
    }
}

/// [Level [, ONLY]]: the game plays itself, from the beginning of that level.
void SetAutoCompletion(const CommandWords& words)
{
    ScriptManager_G& script = ScriptMgr();
    gData.Cons->InterpretLine(Lines::SetFrame(4));
    // Without a level, or with an unknown one, progress is kept and only the settings after this
    // block apply. With one, progress is reset before the level is unlocked, so that the reset
    // can't undo the unlocking.
    if (const LevelData_G* level = words.Has(1) ? script.FindLevelByName(words[1]) : nullptr) {
        script.ResetProgress();
        script.Unlocks->ForceUnlockLevel(level->GetIndex());
        // ONLY also notes the level's index in the HUD; without that word OnlyLevel isn't touched
        // here.
        if (words.Is(2, "ONLY"))
            script.Hud->OnlyLevel = level->GetIndex();
    }
    gData.EngineFlags.Set(EngineFlag::SkipMovies);
    script.PadChecker->ResetPadMapping();
    script.Hud->SetCompletionDisplay(true);
}

void CloneClassDone()
{
    ScriptMgr().InitCollectFlags();
}

// The first four words declare conditions; the others act on the state of levels and missions at
// once.
constexpr CommandRow Commands[] = {
    { "UnlockNeed", &Command<UnlockNeed> },
    { "UnlockTT", &Command<UnlockText> },
    { "UnlockRTC", &Command<UnlockRtc> },
    { "UnlockPlayMission", &Command<UnlockPlayMission> },
    { "CheckUnlock", &Command<CheckUnlock> },
    { "ForceUnLock", &Command<ForceUnlock> },
    { "UnlockAll", &Command<UnlockAll> },
    { "SetDefaultMissionValues", &Command<SetDefaultMissionValues> },
    { "SetAutoCompletion", &Command<SetAutoCompletion> },
    { "CLONEClassDone", &Command<CloneClassDone> },
};

}  // namespace

void RegisterUnlockCommands()
{
    K_RegisterCommands(Commands);
}
