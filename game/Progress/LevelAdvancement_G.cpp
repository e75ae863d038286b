/*
 * Keeps what the player has achieved in one level: its mission records, marks for things
 * collected, broken, killed and done, and the places where objects were left. Missions are added
 * once and then stay, so a new game clears their results but not the records. Marks go by name.
 * Those of an older save go by order and wait in Older until NameOlderMarks is given the level's
 * lists. Saved places are found by the name of an agent's node.
 */
#include "Progress/LevelAdvancement_G.h"

#include "Agents/Agent_K.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <utility>

namespace {

// Turns bits by order into marks by name. With 32 bits to a word, thing 35 is bit 3 of word 1.
// Things beyond the last word get no mark.
void NameBits(std::span<const uint32_t> words, std::span<const Name_K> things, ThingMarks& marks)
{
    for (size_t i = 0; i < things.size() && i / MarksByOrder::BitsPerWord < words.size(); ++i)
        marks.Add(things[i], words[i / MarksByOrder::BitsPerWord] >> i % MarksByOrder::BitsPerWord & 1);
}

}  // namespace

void LevelAdvancement_G::Reset()
{
    Opened = false;
    // The records stay where they are, because pointers to them are held elsewhere. Only missions
    // of type Check begin open.
    for (MissionRecord& record : Missions) {
        record.ResetResults();
        record.Story.Open = record.Type == MissionType::Check;
    }
    Collected = Broken = Kills = Done = {};
    Older                             = {};
    Transforms.clear();
}

MissionRecord* LevelAdvancement_G::AddMission(MissionType type, int index, bool open)
{
    // Numbers count from 1 and stay below ReferencesPerLevel, so the references of two levels
    // can't meet. LevelIndex must be set before the first call.
    const int number = static_cast<int>(Missions.size()) + 1;
    if (number >= MissionRecord::ReferencesPerLevel) {
        Console_K::PrintError("Too many missions in one level");
        return nullptr;
    }
    MissionRecord& record = Missions.emplace_back();
    record.Type           = type;
    record.Index          = index;
    record.Reference      = LevelIndex * MissionRecord::ReferencesPerLevel + number;
    record.SetOpen(open);
    return &record;
}

MissionRecord* LevelAdvancement_G::FindMission(MissionType type, int index)
{
    const auto found = std::ranges::find_if(Missions, [&](const MissionRecord& r) { return r.Type == type && r.Index == index; });
    return found == Missions.end() ? nullptr : &*found;
}

bool LevelAdvancement_G::Holds(const MissionRecord* record) const
{
    // Compares addresses, not contents. This works because a deque doesn't move its elements when
    // one is added at the end.
    return std::ranges::any_of(Missions, [&](const MissionRecord& own) { return &own == record; });
}

bool LevelAdvancement_G::IsUntouched() const
{
    return std::ranges::none_of(Missions, [](const MissionRecord& own) { return own.PlayCount > 0; });
}

void LevelAdvancement_G::NoteDone(Name_K what, Deed deed)
{
    LevelAdvancement_G* const played = ScriptMgr().GetCurrentLevelData();
    // The first deed noted under a name stays; a later one doesn't change its value. In a replay
    // nothing is noted.
    if (played && !IsReplayMode() && !played->Done.Has(what))
        played->Done.Add(what, static_cast<uint32_t>(deed));
}

bool LevelAdvancement_G::IsDone(Name_K what)
{
    const LevelAdvancement_G* const played = ScriptMgr().GetCurrentLevelData();
    // In a replay this is false even for what the story has done.
    return played && !IsReplayMode() && played->Done.Has(what);
}

void LevelAdvancement_G::NameOlderMarks(std::span<const Name_K> collectables, std::span<const Name_K> breakables,
                                        std::span<const Name_K> spawnPoints)
{
    // Taking the marks out leaves Older empty, so a second call adds nothing.
    const MarksByOrder older = std::exchange(Older, {});
    NameBits(older.Collected, collectables, Collected);
    NameBits(older.Broken, breakables, Broken);
    for (size_t i = 0; i < std::min(spawnPoints.size(), older.Kills.size()); ++i)
        Kills.Add(spawnPoints[i], older.Kills[i]);
}

void LevelAdvancement_G::SaveTransform(const Agent_K& agent)
{
    const Node_K* node = agent.GetNode().Get();
    if (!node)
        return;
    const int       index = FindTransform(agent);
    // A node that was saved before is overwritten, so each name has one entry at most.
    SavedTransform& saved = index < 0 ? Transforms.emplace_back() : Transforms[static_cast<size_t>(index)];
    saved                 = { node->GetNameId(), node->GetWorldPosition(), node->WorldRot };
}

bool LevelAdvancement_G::RestoreTransform(const Agent_K& agent) const
{
    const int index = FindTransform(agent);
    if (index < 0)
        return false;
    const SavedTransform& saved = Transforms[static_cast<size_t>(index)];
    // The node needs no test here: without one, FindTransform would have given -1.
    agent.GetNode()->SetWorldPositionRotation(saved.Position, saved.Rotation);
    agent.GetNode()->UpdateTransform();
    return true;
}

void LevelAdvancement_G::ForgetTransform(const Agent_K& agent)
{
    if (const int index = FindTransform(agent); index >= 0)
        Transforms.erase(Transforms.begin() + index);
}

int LevelAdvancement_G::FindTransform(const Agent_K& agent) const
{
    const Node_K* node = agent.GetNode().Get();
    if (!node)
        return -1;
    const auto found = std::ranges::find(Transforms, node->GetNameId(), &SavedTransform::Node);
    return found == Transforms.end() ? -1 : static_cast<int>(found - Transforms.begin());
}
