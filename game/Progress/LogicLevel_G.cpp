/*
 * Answers questions about a chapter: which levels belong to it, whether it has been reached, and
 * which missions count. It only reads its lists and the running missions.
 */
#include "Progress/LogicLevel_G.h"

#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"

#include <algorithm>

LevelData_G* LogicLevel_G::GetLevel(int index) const
{
    return static_cast<size_t>(index) < Levels.size() ? Levels[static_cast<size_t>(index)].Get() : nullptr;
}

int LogicLevel_G::FindLevel(const LevelData_G* level) const
{
    // A null level is ruled out below, as it would match an empty handle in the list.
    const auto found = std::ranges::find(Levels, level, &HandleTo<LevelData_G>::Get);
    return level && found != Levels.end() ? static_cast<int>(found - Levels.begin()) : -1;
}

bool LogicLevel_G::IsOpeningDone() const
{
    if (!OpeningMission)
        return true;
    const MissionTemplate_G* running = ScriptMgr().MissionMgr->FindMission(OpeningMission);
    // A started opening mission is enough; once it is over, only a win in the story counts.
    return (running && running->IsStarted()) || OpeningMission->Story.Won;
}

int LogicLevel_G::CountMissions() const
{
    return static_cast<int>(
        std::ranges::count_if(Missions, [](const LogicMission& mission) { return mission.Kind != LogicMissionKind::Wii; }));
}

void LogicLevel_G::CollectMissions(LogicMissionKind kind, std::vector<LogicMission>& missions) const
{
    // Adds to the caller's list without clearing it, so several kinds can be gathered.
    std::ranges::copy_if(Missions, std::back_inserter(missions), [&](const LogicMission& mission) { return mission.Kind == kind; });
}
