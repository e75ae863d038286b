#pragma once

#include "Base/Maths_K.h"
#include "Kernel/BaseObject_K.h"
#include "Progress/MissionRecord.h"

#include <deque>
#include <vector>

class Agent_K;

/// One bit for each object of a kind, by its place in the level's list of them. Objects beyond the last bit aren't saved.
struct ObjectMarks {
    static constexpr int Count = 500;

    void Set(int index);
    bool IsSet(int index) const;

    std::array<uint32_t, (Count + 31) / 32> Words{};  ///< bit i lies in word i / 32
    bool                                    IsOverflowReported = false;
};

/// The player's progress in one level: missions, what was collected, broken, killed and moved.
class LevelAdvancement_G : public BaseObject_K {
public:
    /// For a new game.
    void Reset();

    // ---- Missions ----------------------------------------------------------------------------------

    /// Null when the level has no room for another.
    MissionRecord* AddMission(MissionType type, int index, bool open);
    MissionRecord* FindMission(MissionType type, int index);
    bool           Holds(const MissionRecord* record) const;

    std::deque<MissionRecord> Missions;            ///< in the order of declaration; only AddMission adds
    int                       LevelIndex = 0;      ///< of its level
    bool                      Opened     = false;  ///< by an unlock, or by being played

    // ---- Objects -----------------------------------------------------------------------------------

    static constexpr int GeneratorCount = 100;
    /// One more enemy of that spawn point is defeated.
    void CountKill(int generator);
    int  GetKills(int generator) const;

    ObjectMarks                         Collected;
    ObjectMarks                         Broken;
    std::array<uint8_t, GeneratorCount> Kills{};

    // Where things were left, by the names of their nodes.
    struct SavedTransform {
        Name_K Node = 0;
        Vec3f  Position;
        Quat   Rotation;
    };
    void SaveTransform(const Agent_K& agent);
    bool RestoreTransform(const Agent_K& agent) const;  ///< false when none was saved
    void ForgetTransform(const Agent_K& agent);
    int  FindTransform(const Agent_K& agent) const;  ///< -1: none

    std::vector<SavedTransform> Transforms;

private:
    bool IsKillOverflowReported = false;
};
