/*
 * Keeps the rules by which missions, levels, abilities and difficulties become available. Each
 * record pairs an item with one requirement, and records of the same item add up. Add reads them
 * from words; texts, cutscenes and missions can then be attached to items that are listed.
 * CheckUnlocks opens what is due, pass after pass until nothing changes, and marks what is worth
 * telling, which Announce then shows. Conditions don't store progress but look it up in the
 * levels, abilities and options. The ForceUnlock methods fulfil requirements without waiting for
 * play.
 */
#include "Progress/UnLock_G.h"

#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"

#include <algorithm>
#include <utility>

namespace {

template <class Value>
struct Word {
    const char* Text;
    Value       Means;
};

constexpr Word<UnlockKind> Kinds[] = {
    { "MISSION", UnlockKind::Mission },       { "LEVEL", UnlockKind::Level },   { "ABILITY", UnlockKind::Ability },
    { "DIFFICULTY", UnlockKind::Difficulty }, { "ALWAYS", UnlockKind::Always }, { "ALLMISSIONS", UnlockKind::AllMissions },
};
// No value in this table or the next may be 0: that is what LookUp gives for a word it doesn't
// know, and Parse refuses it.
constexpr Word<Ability> Abilities[] = {
    { "WALLJUMP", Ability::WallJump },
    { "POWERJUMP", Ability::PowerJump },
    { "SMASHJUMP", Ability::SmashJump },
    { "LONGJUMP", Ability::LongJump },
};
constexpr Word<Difficulty> Difficulties[] = {
    { "MODE_EASY", Difficulty::Easy },
    { "MODE_NORMAL", Difficulty::Normal },
    { "MODE_HARD", Difficulty::Hard },
    { "MODE_NIGHTMARE", Difficulty::Nightmare },
};

template <class Value, size_t Count>
Value LookUp(const Word<Value> (&words)[Count], std::string_view text, Value unknown = {})
{
    const auto found = std::ranges::find_if(words, [&](const Word<Value>& word) { return K_StrICmp(word.Text, text) == 0; });
    return found == std::end(words) ? unknown : found->Means;
}

// Hands isKnown back, so that a caller can report and return in one step.
bool Complain(bool isKnown, const char* what, std::string_view name)
{
    // A string_view needn't end in a zero, so %s gets a copy, which lives until the call is over.
    if (!isKnown)
        Console_K::PrintError("Unkown %s %s", what, std::string(name).c_str());
    return isKnown;
}

std::string Describe(char letter, std::string_view first, std::string_view second = {})
{
    constexpr std::string_view prefix = "MISSION_";

    std::string text = std::string{ letter, ' ' }.append(first);
    if (!second.empty())
        text.append(" ").append(second);
    // 'M', GARDEN and MISSION_DREAM_2 become "M GARDEN DREAM_2". Only the first MISSION_ is taken
    // out.
    if (const size_t place = text.find(prefix); place != std::string::npos)
        text.erase(place, prefix.size());
    return text;
}

// Doesn't stop at the first mission that isn't won, as force has to reach each of them, even those
// that don't count in progress. One that doesn't count never makes the answer false.
bool AreAllMissionsWon(bool force)
{
    bool won = true;
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels) {
        for (MissionRecord& record : level->GetAdvancement().Missions) {
            if (force)
                record.SetWon(true);
            won &= record.IsWon() || !GetMissionTypeEntry(record.Type).CountsInProgress;
        }
    }
    return won;
}

}  // namespace

// ---- Conditions ------------------------------------------------------------------------------------

bool UnlockCondition::Parse(std::string_view kindWord, std::string_view first, std::string_view second)
{
    const auto findLevel = [&] {
        Value = ScriptMgr().FindLevelIndex(ScriptMgr().FindLevelQuietly(first));
        return Complain(Value >= 0, "Level", first);
    };

    *this = {};
    // Kind stays set when the rest fails, so that Add can tell an unknown kind from a bad name.
    Kind  = LookUp(Kinds, kindWord, UnlockKind::None);
    switch (Kind) {
    case UnlockKind::Mission:
        Description = Describe('M', first, second);
        Mission     = ParseMissionName(K_NameCrc(second));
        // An unknown level is reported here, a bad mission name only by Add, and only when Value
        // shows that the level was found. So a bad line gives one message, not two.
        return findLevel() && Mission;
    case UnlockKind::Level: Description = Describe('L', first); return findLevel();
    case UnlockKind::Ability:
        Description = Describe('A', first);
        Value       = static_cast<int>(LookUp(Abilities, first));
        return Complain(Value != 0, "Ability", first);
    case UnlockKind::Difficulty:
        Description = Describe('D', first);
        Value       = static_cast<int>(LookUp(Difficulties, first));
        return Complain(Value != 0, "Difficulty", first);
    case UnlockKind::Always: Description = "ALWAYS"; return true;
    case UnlockKind::AllMissions: Description = "ALLMISSIONS"; return true;
    default: return false;
    }
}

// Looked up anew at each call. Null for a condition of another kind, and when the level or its
// mission isn't found.
MissionRecord* UnlockCondition::GetMissionStatus() const
{
    const LevelData_G* level = Kind == UnlockKind::Mission ? ScriptMgr().GetLevel(Value) : nullptr;
    return level ? level->FindMission(Mission.Type, Mission.Index) : nullptr;
}

MissionRecord* UnlockCondition::FindDeclaredMission() const
{
    MissionRecord* const     record = GetMissionStatus();
    const LevelData_G* const level  = ScriptMgr().GetLevel(Value);
    // The exchange stands last, so the flag is used up only when the message is really printed.
    // The condition is asked again and again, and one message is enough. Index counts from 0, the
    // message from 1: index 1 is shown as _2.
    if (!record && level && !std::exchange(IsMissingReported, true))
        Console_K::PrintError("Mission inconnue %s %s_%d", level->WorldName.c_str(), GetMissionTypeEntry(Mission.Type).Name,
                              Mission.Index + 1);
    return record;
}

bool UnlockCondition::IsUnlocked() const
{
    switch (Kind) {
    case UnlockKind::Mission: {
        const MissionRecord* record = FindDeclaredMission();
        return record && record->IsOpen();
    }
    case UnlockKind::Level: {
        const LevelData_G* level = ScriptMgr().GetLevel(Value);
        return level && level->GetAdvancement().Opened;
    }
    case UnlockKind::Ability: return ScriptMgr().Abilities.Has(static_cast<Ability>(Value));
    case UnlockKind::Difficulty: return ScriptMgr().GameMgr->Options.OpenedDifficulties[static_cast<size_t>(Value)];
    // Add refuses these two as items. The answer true lets RunPass skip them as done.
    case UnlockKind::Always:
    case UnlockKind::AllMissions: Console_K::PrintError("Mission pas debloquable !"); return true;
    default: return false;
    }
}

// Changes the levels, abilities or options, not the condition itself, hence const. When the
// mission or level isn't found it does nothing and doesn't say so; ask IsUnlocked afterwards, as
// RunPass does.
void UnlockCondition::Unlock() const
{
    switch (Kind) {
    case UnlockKind::Mission:
        if (MissionRecord* record = GetMissionStatus())
            record->SetOpen(true);
        break;
    case UnlockKind::Level:
        if (const LevelData_G* level = ScriptMgr().GetLevel(Value))
            level->GetAdvancement().Opened = true;
        break;
    case UnlockKind::Ability: ScriptMgr().Abilities.Set(static_cast<Ability>(Value)); break;
    case UnlockKind::Difficulty: ScriptMgr().GameMgr->Options.OpenedDifficulties[static_cast<size_t>(Value)] = true; break;
    default: break;
    }
}

// A required mission has to be won, while the same mission as an item is merely opened. Levels,
// abilities and difficulties are met once they are unlocked. With force the condition is first
// made true and then tested as usual, so a mission that isn't found still gives false.
bool UnlockCondition::IsMet(bool force) const
{
    switch (Kind) {
    case UnlockKind::Mission: {
        MissionRecord* record = FindDeclaredMission();
        if (record && force)
            record->SetWon(true);
        return record && record->IsWon();
    }
    case UnlockKind::AllMissions: return AreAllMissionsWon(force);
    case UnlockKind::Always: return true;
    default:
        if (force)
            Unlock();
        return IsUnlocked();
    }
}

// ---- The list --------------------------------------------------------------------------------------

bool UnlockList::Add(std::span<const std::string> words)
{
    const auto parseAt = [&](UnlockCondition& condition, size_t first) {
        // Words past the end read as empty, since ALWAYS and ALLMISSIONS need none after them and
        // may end the line.
        const auto word = [&](size_t n) { return first + n < words.size() ? words[first + n] : std::string(); };
        if (condition.Parse(word(0), word(1), word(2)))
            return true;
        if (condition.Kind == UnlockKind::None)
            Console_K::PrintError("Unknown unlock %s", word(0).c_str());
        else if (condition.Kind == UnlockKind::Mission)
            Complain(condition.Value < 0, "Mission", word(2));
        return false;
    };

    UnlockRecord record;
    if (!parseAt(record.Item, 0))
        return false;
    // Relies on the order of UnlockKind: what comes after Difficulty can be required, but not
    // unlocked.
    if (record.Item.Kind > UnlockKind::Difficulty) {
        Console_K::PrintError("Unknown unlock %s", words[0].c_str());
        return false;
    }
    // A mission takes three words, any other item two. In ABILITY LONGJUMP ALWAYS the requirement
    // starts at word 2, in MISSION GARDEN MISSION_DREAM_2 ALWAYS at word 3.
    if (!parseAt(record.Requirement, record.Item.Kind == UnlockKind::Mission ? 3 : 2))
        return false;
    // Asks, before the record is in the list, whether its requirement leads back to its item. If A
    // needs B is listed and B needs A is added, the walk goes from A to B and the ring is
    // reported. The record is entered all the same.
    if (std::vector<bool> visited(Records.size()); DependsOn(record.Requirement, record.Item, visited))
        Console_K::PrintError("Unlocks need each other: %s and %s", record.Item.Description.c_str(),
                              record.Requirement.Description.c_str());
    Records.push_back(std::move(record));
    return true;
}

// Follows the requirements of item from record to record, depth first. visited needs one place for
// each record; as none is entered twice, the walk ends even in a ring.
bool UnlockList::DependsOn(const UnlockCondition& item, const UnlockCondition& other, std::vector<bool>& visited) const
{
    for (size_t i = 0; i < Records.size(); ++i) {
        if (visited[i] || Records[i].Item != item)
            continue;
        visited[i] = true;
        if (DependsOn(Records[i].Requirement, other, visited))
            return true;
    }
    return item == other;
}

// An item may have several records: this is the first, so SetText and SetCutScene change that one
// alone.
int UnlockList::FindItem(const UnlockCondition& item) const
{
    const auto found = std::ranges::find(Records, item, &UnlockRecord::Item);
    return found == Records.end() ? -1 : static_cast<int>(found - Records.begin());
}

// Compares addresses, not names. Items of other kinds give null, which is never the address of
// mission.
int UnlockList::FindMissionItem(const MissionRecord& mission) const
{
    const auto found = std::ranges::find_if(Records, [&](const UnlockRecord& r) { return r.Item.GetMissionStatus() == &mission; });
    return found == Records.end() ? -1 : static_cast<int>(found - Records.begin());
}

void UnlockList::SetText(int textId, const UnlockCondition& item)
{
    if (const int record = FindItem(item); record >= 0)
        Records[static_cast<size_t>(record)].TextId = textId;
}

void UnlockList::SetCutScene(std::string_view cutScene, const UnlockCondition& item)
{
    if (const int record = FindItem(item); record >= 0)
        Records[static_cast<size_t>(record)].CutScene = cutScene;
}

// Changes each record of the item, not just the first. When the mission isn't found, nothing
// changes and the result is null.
MissionRecord* UnlockList::SetPlayMission(const UnlockCondition& mission, const UnlockCondition& item)
{
    MissionRecord* const played = mission.GetMissionStatus();
    for (UnlockRecord& record : Records) {
        if (played && record.Item == item) {
            record.LinkedLevel   = mission.Value;
            record.LinkedMission = played;
        }
    }
    return played;
}

// If A needs B and A needs C are both listed, A waits until both are met.
bool UnlockList::AreRequirementsMet(const UnlockCondition& item) const
{
    return std::ranges::all_of(Records, [&](const UnlockRecord& record) { return record.Item != item || record.Requirement.IsMet(); });
}

bool UnlockList::RunPass()
{
    bool hasUnlocked = false;
    for (UnlockRecord& record : Records) {
        if (record.Item.IsUnlocked() || !AreRequirementsMet(record.Item))
            continue;
        record.Item.Unlock();
        // Without this test such an item would count as unlocked in every pass, and CheckUnlocks
        // would never end.
        if (!record.Item.IsUnlocked())
            continue;  // a mission that its level doesn't have
        // What is open from the start is no news, and without a text or cutscene there is nothing
        // to show.
        if (record.Requirement.Kind != UnlockKind::Always && (record.TextId >= 0 || !record.CutScene.empty()))
            record.IsNew = true;
        Console_K::PrintError("********* %s unlocked *********", record.Item.Description.c_str());
        hasUnlocked = true;
    }
    return hasUnlocked;
}

void UnlockList::CheckUnlocks(bool silent)
{
    // One pass isn't enough when an item stands before the one it needs. If C needs B and is
    // listed first, the first pass opens B, the second opens C, and the third finds nothing and
    // ends the loop.
    while (RunPass()) {}
    // This also drops what earlier checks have marked and Announce hasn't shown yet.
    if (silent) {
        for (UnlockRecord& record : Records)
            record.IsNew = false;
    }
}

void UnlockList::Announce()
{
    for (UnlockRecord& record : Records) {
        // Asking clears the mark, so a second call doesn't show the same thing again.
        if (!std::exchange(record.IsNew, false))
            continue;
        if (record.TextId >= 0)
            gData.Cons->InterpretLine(Lines::AddTextInfos(-1, record.TextId));
        if (!record.CutScene.empty() && ScriptMgr().CurrentLevel)
            gData.Cons->InterpretLine(Lines::StackPlayRtc(ScriptMgr().CurrentLevel->Code, record.CutScene));
    }
}

void UnlockList::ForceUnlock(int record)
{
    std::vector<bool> visited(Records.size());
    ForceUnlock(record, visited);
}

// Meets the requirements of the item, but doesn't open the item itself: that is left to the next
// CheckUnlocks. visited is shared by the whole recursion, so that a ring of records comes to an
// end.
void UnlockList::ForceUnlock(int index, std::vector<bool>& visited)
{
    const auto forced = static_cast<size_t>(index);
    // The -1 of FindItem has become the largest size_t and is turned away by the first test.
    if (forced >= Records.size() || visited[forced] || Records[forced].Item.IsUnlocked())
        return;
    visited[forced] = true;
    for (const UnlockRecord& record : Records) {
        if (record.Item == Records[forced].Item && !record.Requirement.IsMet()) {
            // First what the requirement itself needs, then the requirement: a mission is marked
            // as won, a level is opened. For a requirement without a record this call does
            // nothing, and the next line does it alone.
            ForceUnlock(FindItem(record.Requirement), visited);
            record.Requirement.IsMet(true);
        }
    }
}

void UnlockList::ForceUnlockLevel(int levelIndex)
{
    // Built by hand and without the Description that Parse gives to listed items, so a comparison
    // that looked at it would find no level.
    UnlockCondition level;
    level.Kind  = UnlockKind::Level;
    level.Value = levelIndex;
    ForceUnlock(FindItem(level));
}

void UnlockList::ForceUnlockMission(MissionRecord& mission)
{
    // A mission without a record has no requirements that could be met, and no pass would open it,
    // so it is opened directly.
    if (const int record = FindMissionItem(mission); record >= 0)
        ForceUnlock(record);
    else
        mission.SetOpen(true);
}
