#pragma once

#include "Progress/MissionRecord.h"

#include <span>
#include <vector>

/// What the hero can learn.
enum class Ability : uint32_t { WallJump = 1, PowerJump = 2, SmashJump = 4, LongJump = 8, All = 15 };

enum class UnlockKind : int { Mission, Level, Ability, Difficulty, Always, AllMissions, None };

/// Something that can be unlocked, or that must hold for an unlock.
struct UnlockCondition {
    /// From words such as MISSION YARD MISSION_GOTO1, LEVEL MB, ABILITY LONGJUMP, DIFFICULTY MODE_HARD, ALWAYS, ALLMISSIONS.
    /// False when they name nothing that there is; such a condition never holds.
    bool Parse(std::string_view kindWord, std::string_view first = {}, std::string_view second = {});

    /// Null for other kinds, and when the level has no such mission.
    MissionRecord* GetMissionStatus() const;

    // As an item.
    bool IsUnlocked() const;
    void Unlock() const;
    /// As a requirement: a mission must be won. With `force` it is first made to hold.
    bool IsMet(bool force = false) const;

    bool operator==(const UnlockCondition& other) const { return Kind == other.Kind && Value == other.Value && Mission == other.Mission; }

    std::string Description;
    UnlockKind  Kind  = UnlockKind::None;
    int         Value = 0;  ///< level index (-1: no such level), ability bits or difficulty
    MissionName Mission;

private:
    MissionRecord* FindDeclaredMission() const;

    mutable bool IsMissingReported = false;
};

/// An "UnlockNeed" line. Several records of one item must all be met.
struct UnlockRecord {
    bool           IsNew  = false;  ///< unlocked, and not announced yet
    int            TextId = -1;     ///< of the announcement
    std::string    CutScene;
    int            LinkedLevel   = -1;
    MissionRecord* LinkedMission = nullptr;  ///< to be played for this unlock

    UnlockCondition Item;
    UnlockCondition Requirement;
};

/// What opens what. The states themselves are kept by missions, levels, the options and the script manager.
class UnlockList {
public:
    /// The words of an item, then those of its requirement. False, and nothing added, when either names nothing.
    /// One that closes a ring is printed and kept: only force opens those.
    bool Add(std::span<const std::string> words);

    void           SetText(int textId, const UnlockCondition& item);
    void           SetCutScene(std::string_view cutScene, const UnlockCondition& item);
    MissionRecord* SetPlayMission(const UnlockCondition& mission, const UnlockCondition& item);

    /// Unlocks all whose requirements are met. A silent check leaves nothing to announce.
    void CheckUnlocks(bool silent);
    /// Queues the text and the cut-scene of each item that a check has left to announce.
    void Announce();

    // These make the whole chain of requirements hold; the next check unlocks the item.
    void ForceUnlock(int record);
    void ForceUnlockLevel(int levelIndex);
    void ForceUnlockMission(MissionRecord& mission);  ///< opens it at once when nothing unlocks it

    int FindMissionItem(const MissionRecord& mission) const;  ///< the first record that unlocks it; -1: none

    std::vector<UnlockRecord> Records;

private:
    int  FindItem(const UnlockCondition& item) const;
    bool AreRequirementsMet(const UnlockCondition& item) const;
    bool DependsOn(const UnlockCondition& item, const UnlockCondition& other, std::vector<bool>& visited) const;
    bool RunPass();
    void ForceUnlock(int record, std::vector<bool>& visited);
};

/// The script manager's unlocks.
class UnLock_G : public UnlockList {};
