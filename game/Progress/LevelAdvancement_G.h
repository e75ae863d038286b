#pragma once

#include "Base/Maths_K.h"
#include "Kernel/BaseObject_K.h"
#include "Progress/MissionRecord.h"
#include "Progress/ThingMarks.h"

#include <deque>
#include <vector>

class Agent_K;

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
    bool           IsUntouched() const;  ///< no mission has ever begun here

    std::deque<MissionRecord> Missions;            ///< in the order of declaration; only AddMission adds
    int                       LevelIndex = 0;      ///< of its level
    bool                      Opened     = false;  ///< by an unlock, or by being played

    // ---- Objects -----------------------------------------------------------------------------------

    ThingMarks Collected;
    ThingMarks Broken;
    ThingMarks Kills;  ///< of the enemies of each spawn point
    ThingMarks Done;   ///< what has happened for good, and how far tasks have come

    /// For what has happened at a place; other things may have happened there, too.
    static Name_K GetKey(std::string_view what, const Vec3f& place) { return K_NameCrc(what, GetPlaceKey(place)); }
    /// What is worth a question before it is lost, and what isn't: to have read a sign, say. Saved.
    enum class Deed : uint32_t { Event = 1, Step = 2 };
    // Of the level that is played. Only the story is remembered.
    static void NoteDone(Name_K what, Deed deed = Deed::Event);
    static bool IsDone(Name_K what);

    MarksByOrder Older;  ///< from an older save, until the level is there to tell whose they are
    /// Here are all things of the level's main part, in its order.
    void NameOlderMarks(std::span<const Name_K> collectables, std::span<const Name_K> breakables, std::span<const Name_K> spawnPoints);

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
};
