#pragma once

#include "Kernel/BaseObject_K.h"

#include <vector>

class LevelData_G;
struct MissionRecord;

enum class LogicMissionKind : int { None, Tutorial, PreHeist, Heist, Chase, Slide, Cooking, Wii, Dream };

struct LogicMission {
    LogicMissionKind Kind   = LogicMissionKind::None;
    MissionRecord*   Record = nullptr;
    int              Value  = -1;
};

/// A chapter of the story: some levels, and the missions of theirs that count.
class LogicLevel_G : public BaseObject_K {
public:
    LevelData_G* GetLevel(int index) const;
    int          FindLevel(const LevelData_G* level) const;  ///< -1: not of this chapter

    /// The player has reached the chapter.
    bool IsOpeningDone() const;

    int  CountMissions() const;  ///< but for those that need motion sensing
    void CollectMissions(LogicMissionKind kind, std::vector<LogicMission>& missions) const;

    Name_K                             Key            = 0;
    int                                Number         = 0;
    MissionRecord*                     EndMission     = nullptr;
    MissionRecord*                     OpeningMission = nullptr;
    std::vector<HandleTo<LevelData_G>> Levels;
    std::vector<LogicMission>          Missions;
};
