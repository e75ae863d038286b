/*
 * Keeps a mission's results and turns its name, number, times and scores into text or back. The
 * score and time of a run go through RecordResult into the sorted rows of Best, and the Format
 * functions write such a row out, with marks where it is empty. A record is found again by a
 * number made of level and place, while a hashed mission name is matched against hashes built from
 * the type table.
 */
#include "Progress/MissionRecord.h"

#include "Base/String_K.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Vocabulary/Texts.h"

#include <algorithm>

namespace {

constexpr const char* NoResultText = "???";

/// Puts the result above the first row that it beats; the last row drops out. The row taken, or -1.
template <class Beats>
int InsertResult(std::span<MissionResult> rows, MissionResult result, Beats beats)
{
    // The rows are sorted with the best first, so the first one beaten is the place that keeps
    // them sorted.
    const auto row = std::ranges::find_if(rows, beats);
    if (row == rows.end())
        return -1;
    // With scores 90, 50, 20 and a new 60, the rows become 90, 60, 50. If the last row is the one
    // beaten, nothing shifts and it is simply overwritten.
    std::shift_right(row, rows.end(), 1);
    *row = std::move(result);
    return static_cast<int>(row - rows.begin());
}

bool IsFaster(float time, const MissionResult& row)
{
    // NoTime is -1 and would pass for the quickest time, so it is tested by itself: an empty row
    // loses to a real time, and a run without a time gets no row.
    return time >= 0 && (row.Time == MissionResult::NoTime || time < row.Time);
}

}  // namespace

bool IsReplayMode()
{
    const MissionManager_G* missions = ScriptMgr().MissionMgr.Get();
    return missions && missions->IsReplayMode();
}

void MissionRecord::ResetResults()
{
    // Written to Story directly, because the setters would choose the half by the play mode.
    Story.Won = Story.Started = false;
    PlayCount = LevelSuccess = 0;

    CurrentScore = MissionResult::NoScore;
    CurrentTime  = MissionResult::NoTime;
    CurrentTally.clear();
    Found = Hidden = 0;
    Best           = {};
}

void MissionRecord::RecordResult()
{
    std::string name = ScriptMgr().GameMgr->Play.ProfileName;
    if (name.empty())  // nobody was asked for one: the game isn't saved
        name = Language_K::GetText(TextId::FirstPlayer);
    // Empty rows hold the score -1, so even a run with 0 points beats them.
    if (CurrentScore < 0)
        InsertBestTime(CurrentTime, name);
    else
        InsertResult(Best, { CurrentScore, CurrentTime, name }, [&](const MissionResult& row) { return row.Score < CurrentScore; });
}

int MissionRecord::InsertBestTime(float time, std::string_view name)
{
    return InsertResult(Best, { CurrentScore, time, std::string(name) }, [&](const MissionResult& row) { return IsFaster(time, row); });
}

std::string MissionRecord::GetName() const
{
    const std::string  name  = GetMissionTypeEntry(Type).Name + ("_" + std::to_string(Index + 1));
    const LevelData_G* level = ScriptMgr().FindLevelOfMission(this);
    return level ? level->WorldName + " " + name : name;
}

MissionRecord* MissionRecord::FromReference(int reference)
{
    // A reference is level * 1024 + index + 1: 2051 gives level 2 and index 2. A remainder of 0
    // gives -1, which becomes a huge size_t and fails the bounds test below.
    const LevelData_G* level = reference > 0 ? ScriptMgr().GetLevel(reference / ReferencesPerLevel) : nullptr;
    if (!level)
        return nullptr;
    std::deque<MissionRecord>& records = level->GetAdvancement().Missions;
    const auto                 index   = static_cast<size_t>(reference % ReferencesPerLevel - 1);
    return index < records.size() ? &records[index] : nullptr;
}

MissionName ParseMissionName(Name_K name)
{
    for (const auto& [type, entry] : MissionTypeTable) {
        // The hash of the prefix is the start value for the type's name, and that hash in turn for
        // the number, so the common beginning is hashed once for each type.
        const Name_K stem = K_NameCrc(entry.Name, K_NameCrc("MISSION_"));
        for (int number = 1; number <= MaxMissionsPerType; ++number) {
            if (K_NameCrc(std::to_string(number), stem) == name)
                return { type, number - 1 };
        }
    }
    return {};
}

int GetHundredths(float seconds)
{
    // Cuts off instead of rounding: 75.25 gives 7500 + 25, and 1.999 gives 199.
    const int whole = static_cast<int>(seconds);
    return 100 * whole + static_cast<int>((seconds - static_cast<float>(whole)) * 100);
}

std::string FormatBestTime(float seconds)
{
    constexpr float longest = 1e6f;
    // Written as a negation so that NaN fails it too. The upper limit keeps the hundredths well
    // within an int.
    if (!(seconds >= 0 && seconds < longest))
        return NoResultText;
    const int    hundredths = GetHundredths(seconds);
    String_K<32> text;
    // 7525 hundredths give 1, 15 and 25. Minutes don't roll over into hours: 3600 seconds read
    // "60:00.00".
    text.Sprintf("%02d:%02d.%02d", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
    return text.Get();
}

std::string FormatBestName(std::string_view name)
{
    return std::string(name.empty() ? "___" : name);
}

std::string FormatBestScore(int score)
{
    return score == MissionResult::NoScore ? NoResultText : std::to_string(score);
}
