// The story, and how far the player has come in it.
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/LogicLevel_G.h"
#include "Progress/UnLock_G.h"
#include "Volumes/ConditionVolumeAgent_G.h"

#include <algorithm>

namespace {

/// How many of some missions are won.
class Tally {
public:
    // A null mission adds nothing to either number, so callers can pass what a lookup gave them
    // without a check.
    void Count(const MissionRecord* mission, bool inStory)
    {
        Total += mission != nullptr;
        Won += mission && mission->IsWon(inStory);
    }
    // Where nothing was counted the share is 1, which also avoids dividing by zero. Three won of
    // four give 0.75.
    float GetShare() const { return Total == 0 ? 1 : static_cast<float>(Won) / static_cast<float>(Total); }

private:
    int Total = 0;
    int Won   = 0;
};

// The first match in list order wins, and null means no match. The test gets each handle
// dereferenced, so the list must hold no empty handles.
template <class T, class Test>
T* FindFirst(const std::vector<HandleTo<T>>& list, Test test)
{
    const auto found = std::ranges::find_if(list, [&](HandleTo<T> one) { return test(*one.Get()); });
    return found == list.end() ? nullptr : found->Get();
}

// The result points into the list itself, so it holds only as long as the vector isn't changed.
template <class Definition>
const Definition* FindById(const std::vector<Definition>& list, Name_K id)
{
    const auto found = std::ranges::find(list, id, &Definition::Id);
    return found == list.end() ? nullptr : &*found;
}

// Classes that are already in the list are left alone. Calling it again therefore adds no
// duplicates and keeps the marks that were set.
void MarkClones(std::string_view className, std::vector<ClassMark>& marks)
{
    DynArray_K<Name_K> clones;
    gData.ClassMgr->CollectClones(K_NameCrc(className), clones);
    for (const Name_K clone : clones) {
        if (std::ranges::find(marks, clone, &ClassMark::Class) == marks.end())
            marks.push_back({ clone });
    }
}

}  // namespace

// ---- Missions and definitions ------------------------------------------------------------------------------

MissionRecord* ScriptManager_G::IsMissionConditionMet(std::string_view levelName, std::string_view mission) const
{
    // An empty level name stands for the current level. Without a level the answer is null, and
    // otherwise it is the record that the level finds, not a yes or no.
    const LevelData_G* level = levelName.empty() ? CurrentLevel.Get() : FindLevelByName(levelName);
    return level ? level->FindMission(mission) : nullptr;
}

LevelData_G* ScriptManager_G::FindLevelOfMission(const MissionRecord* mission) const
{
    return FindFirst(Levels, [&](const LevelData_G& level) { return level.GetAdvancement().Holds(mission); });
}

int ScriptManager_G::FindLevelIndexOfMission(const MissionRecord* mission) const
{
    // When no level holds the mission, null goes on to FindLevelIndex, which decides what index
    // that gives.
    return FindLevelIndex(FindLevelOfMission(mission));
}

const MultiGameDef* ScriptManager_G::FindMultiGame(Name_K id) const
{
    return FindById(Definitions->MultiGames, id);
}

const ChampionshipDef* ScriptManager_G::FindChampionship(Name_K id) const
{
    return FindById(Definitions->Championships, id);
}

// ---- Chapters ------------------------------------------------------------------------------------------------

LogicLevel_G* ScriptManager_G::GetStoryLevel(int index) const
{
    // The cast turns a negative index into a huge one, so a single comparison refuses both ends.
    // GetPreviousStoryLevel relies on this.
    return static_cast<size_t>(index) < Story.size() ? Story[static_cast<size_t>(index)].Get() : nullptr;
}

int ScriptManager_G::FindStoryIndex(const LogicLevel_G* chapter) const
{
    // Chapters are compared by address, not by key; one that isn't in the story gives -1.
    const auto found = std::ranges::find(Story, chapter, &HandleTo<LogicLevel_G>::Get);
    return found == Story.end() ? -1 : static_cast<int>(found - Story.begin());
}

LogicLevel_G* ScriptManager_G::GetNextStoryLevel(const LogicLevel_G* chapter) const
{
    const int index = FindStoryIndex(chapter);
    // Without the check, a chapter outside the story would have index -1, and index + 1 would
    // wrongly name the first chapter as its successor.
    return index < 0 ? nullptr : GetStoryLevel(index + 1);
}

LogicLevel_G* ScriptManager_G::GetPreviousStoryLevel(const LogicLevel_G* chapter) const
{
    // No check is needed here: the first chapter asks for -1 and an unknown one for -2, and
    // GetStoryLevel answers null to both.
    return GetStoryLevel(FindStoryIndex(chapter) - 1);
}

LogicLevel_G* ScriptManager_G::FindStoryLevelByName(std::string_view name) const
{
    return FindFirst(Story, [&](const LogicLevel_G& chapter) { return chapter.Key == K_NameCrc(name); });
}

LogicLevel_G* ScriptManager_G::GetLastCompletedLevel() const
{
    // Looks for the first chapter whose opening is done while the next one's isn't. If it is done
    // in chapters 0, 1 and 3, the answer is 1. The last chapter has no next one, so its own
    // opening is enough; null means that none fits.
    return FindFirst(Story, [&](const LogicLevel_G& chapter) {
        const LogicLevel_G* next = GetNextStoryLevel(&chapter);
        return chapter.IsOpeningDone() && !(next && next->IsOpeningDone());
    });
}

LogicLevel_G* ScriptManager_G::GetStoryLevelOfLevel(const LevelData_G* level) const
{
    // FindLevel gives a position, so 0 is a hit as well and only a negative number is a miss.
    return FindFirst(Story, [&](const LogicLevel_G& chapter) { return chapter.FindLevel(level) >= 0; });
}

LogicLevel_G* ScriptManager_G::GetStoryLevelOfCurrentLevel() const
{
    return GetStoryLevelOfLevel(CurrentLevel.Get());
}

LogicLevel_G* ScriptManager_G::GetStoryLevelOfMission(const MissionRecord* mission) const
{
    return GetStoryLevelOfLevel(FindLevelOfMission(mission));
}

// ---- Progress --------------------------------------------------------------------------------------------------

float ScriptManager_G::GetGameProgress() const
{
    Tally tally;
    for (const HandleTo<LogicLevel_G> chapter : Story) {
        for (const LogicMission& mission : chapter->Missions) {
            // Missions of this kind count neither as won nor towards the total, so they can't hold
            // the share below 1.
            if (mission.Kind != LogicMissionKind::Wii)
                tally.Count(mission.Record, true);
        }
        for (const HandleTo<LevelData_G> level : chapter->Levels) {
            // A chapter's list may have empty entries, which are passed over. A level without a
            // collect or colony mission needs no check, because Count ignores null.
            if (level) {
                tally.Count(level->GetCollectMission(), true);
                tally.Count(level->GetColonyMission(), true);
            }
        }
    }
    return tally.GetShare();
}

float ScriptManager_G::GetRecordedMissionsProgress() const
{
    Tally tally;
    for (const HandleTo<LevelData_G> level : Levels) {
        for (const MissionRecord& mission : level->GetAdvancement().Missions) {
            // Goes through the levels of the game rather than the chapters, and leaves out mission
            // types that keep no results. Wins are asked for with inStory false, so this share can
            // differ from GetGameProgress for the same missions.
            if (GetMissionTypeEntry(mission.Type).KeepsResults)
                tally.Count(&mission, false);
        }
    }
    return tally.GetShare();
}

void ScriptManager_G::UpdateUnlocks(bool silent)
{
    // The unlocks come first: the volumes and the interface are brought up to date afterwards, so
    // they see what has just been unlocked.
    Unlocks->CheckUnlocks(silent);
    MissionVolumeAgent_G::RefreshAll();
    ConditionVolumeAgent_G::ApplyAll();
    UpdateInterfacesToBeDrawn();
}

void ScriptManager_G::OpenEverything()
{
    Abilities = Ability::All;
    for (const HandleTo<LevelData_G> level : Levels) {
        level->GetAdvancement().Opened = true;
        // Missions become open but not won, and their play counts go back to 0. Wins that the
        // player already had are lost, so this is no way to add to a running game.
        for (MissionRecord& mission : level->GetAdvancement().Missions) {
            mission.SetOpen(true);
            mission.SetWon(false);
            mission.PlayCount = 0;
        }
    }
    UpdateInterfacesToBeDrawn();
}

void ScriptManager_G::ResetProgress()
{
    Abilities = {};
    Life      = {};
    for (const HandleTo<LevelData_G> level : Levels)
        level->ResetProgress();
    for (std::vector<ClassMark>* marks : { &CollectableMarks, &CarriableMarks }) {
        // Only the flags are cleared. The classes stay in both lists, so InitCollectFlags needn't
        // run again after a reset.
        for (ClassMark& mark : *marks)
            mark.Shown = false;
    }
    TextsTold.clear();
    // Progress can be reset while there is no HUD; then no waiting texts have to be dropped.
    if (Hud)
        Hud->ForgetWaitingTexts();
    // Has to come last, so that the unlocks are worked out from the cleared abilities, levels and
    // marks and not from the old ones.
    UpdateUnlocks();
}

void ScriptManager_G::InitCollectFlags()
{
    MarkClones("IT_COLLECT_G", CollectableMarks);
    MarkClones("IT_Carrying", CarriableMarks);
}
