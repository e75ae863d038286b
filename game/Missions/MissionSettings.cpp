/*
 * Turns the define text of a mission volume into the fields of a MissionSettings. One table pairs
 * each rule word with either a plain member to fill or a small reader function, and Read() hands
 * that table to ReadDefines() together with the node's lines. The readers resolve cut-scenes and
 * missions through ScriptMgr() at the moment of reading, so the results are record pointers and
 * checked names instead of raw text. IsPrevented() is the one part that works later: it asks the
 * mission manager about the collected records each time it is called.
 */
#include "Missions/MissionSettings.h"

#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/MissionRules.h"

namespace {

using Settings = MissionSettings;

// The member is a template argument, so one body serves the four cues and each instance is still a
// plain function that fits into the table.
template <CutSceneCue Settings::*Cue>
void ReadScene(Settings& settings, const DefineLine& line)
{
    settings.*Cue = { line.Text(0), line.Text(1) };
    // A cue that can't be found is emptied again, name and father both. IsSet() then says no, and
    // nobody prepares or waits for a scene that isn't there.
    if (!ScriptMgr().GetCutSceneEntry({}, line.Text())) {
        Console_K::PrintError("RTC non définie %s dans %s", line.Text().c_str(), GetCurrentWorldName().c_str());
        settings.*Cue = {};
    }
}

// The values are level, character and start point, in that order. Two keys of the table fill Next,
// and each assigns the whole destination: the one read last leaves nothing of the other.
template <MissionDestination Settings::*Destination>
void ReadDestination(Settings& settings, const DefineLine& line)
{
    // A third value "DOCK" is stored as "_DOCK". Without a third value the text stays empty
    // instead of becoming a lone "_".
    settings.*Destination = { line.Text(0), line.Text(1), line.Has(2) ? "_" + line.Text(2) : std::string() };
}

// For lines that give only a mission: the level name is passed empty. Despite its name,
// IsMissionConditionMet() hands back a record and not a yes or no.
template <MissionRecord* Settings::*Record>
void ReadMissionOfThisLevel(Settings& settings, const DefineLine& line)
{
    settings.*Record = ScriptMgr().IsMissionConditionMet({}, line.Text());
}

// For lines that give the level first and the mission second.
template <MissionRecord* Settings::*Record>
void ReadLevelAndMission(Settings& settings, const DefineLine& line)
{
    settings.*Record = ScriptMgr().IsMissionConditionMet(line.Text(0), line.Text(1));
}

void ReadPreventer(Settings& settings, const DefineLine& line)
{
    // Past 16 entries further lines are dropped before they are even looked up, and without a
    // message.
    if (settings.Preventers.GetCount() == Settings::MaxPreventers)
        return;
    // Null never gets into the list. IsPrevented() relies on that, as it dereferences each entry
    // unchecked.
    if (MissionRecord* const record = ScriptMgr().IsMissionConditionMet({}, line.Text()))
        settings.Preventers.Add(record);
    else
        Console_K::PrintError("Unknow %s in PREVENTSTART", line.Text().c_str());
}

void ReadOrigin(Settings& settings, const DefineLine& line)
{
    ReadLevelAndMission<&Settings::Origin>(settings, line);
    // Origin is null both when no origin was asked for and when the one asked for wasn't found.
    // This flag tells the two apart.
    settings.IsOriginUnknown = !settings.Origin;
    if (settings.IsOriginUnknown)
        Console_K::PrintError("Unknown mission %s %s", line.Text(0).c_str(), line.Text(1).c_str());
}

// The number comes first here, then level and mission, so the shared reader for level and mission
// can't be used.
void ReadPlaysAdded(Settings& settings, const DefineLine& line)
{
    // Only the low eight bits are kept: 5 stays 5, but 256 becomes 0 and -1 becomes 255.
    settings.PlaysAdded   = static_cast<uint8_t>(line.Int(0));
    settings.PlaysAddedTo = ScriptMgr().IsMissionConditionMet(line.Text(1), line.Text(2));
}

void ReadAutoCompletionStart(Settings& settings, const DefineLine&)
{
    // Or-ed in, so that a marker that is off doesn't take back what another line has switched on.
    // The marker counts as it is during the reading; a later change needs a new Read().
    settings.AutoStart |= ScriptMgr().Hud->AutoCompletionMarker;
}

// clang-format off
constexpr DefineKey<Settings> Keys[] = {
    { Rule::PreventedBy,             ReadPreventer },
    { Rule::PreventedText,           &Settings::PreventedText },
    { Rule::OnlyWhile,               ReadMissionOfThisLevel<&Settings::OnlyWhile> },
    { Rule::OnlyAfter,               ReadLevelAndMission<&Settings::OnlyAfter> },
    { Rule::WonOnlyWith,             ReadMissionOfThisLevel<&Settings::WonOnlyWith> },
    { Rule::Origin,                  ReadOrigin },
    { Rule::OnlyAtPlayCount,         [](Settings& settings, const DefineLine& line) { settings.OnlyAtPlayCount = line.Int(); } },
    { Rule::AskBeforeLaunch,         [](Settings& settings, const DefineLine& line) { settings.QuestionText = line.Int(); } },
    { Rule::AutoStart,               &Settings::AutoStart },
    { Rule::AutoStartForCompletion,  ReadAutoCompletionStart },
    { Rule::AutoStartIfNotWon,       &Settings::AutoStartIfNotWon },
    { Rule::AutoStartForReplay,      [](Settings& settings, const DefineLine&) { settings.AutoStartForReplay |= IsReplayMode(); } },
    { Rule::StartEvenIfWon,          &Settings::StartEvenIfWon },
    { Rule::StartEvenIfBlocked,      &Settings::StartEvenIfBlocked },
    { Rule::StartsOnJumpPoint,       &Settings::StartsOnJumpPoint },
    { Rule::OnlyGameNotFinished,     &Settings::OnlyGameNotFinished },
    { Rule::OnlyInStoryMode,         &Settings::OnlyInStoryMode },
    { Rule::NotInReplayMode,         &Settings::NotInReplayMode },

    { Rule::StartMovie,              &Settings::StartMovie },
    { Rule::BeforeStartScene,        ReadScene<&Settings::BeforeStartScene> },
    { Rule::StartScene,              ReadScene<&Settings::StartScene> },
    { Rule::ChangeLevel,             &Settings::ChangeLevel },
    { Rule::ChangeCharacter,         &Settings::ChangeCharacter },
    { Rule::TextAfterStart,          &Settings::TextAfterStart },
    { Rule::CountsNoPlays,           [](Settings& settings, const DefineLine&) { settings.CountsPlays = false; } },
    { Rule::FreezesPlayer,           &Settings::FreezesPlayer },

    { Rule::ObjectiveText,           &Settings::ObjectiveText },
    { Rule::ObjectivePicture,        &Settings::ObjectivePicture },
    { Rule::AsideText,               &Settings::AsideText },
    { Rule::InSmell,                 &Settings::IsSmellTarget },

    { Rule::MovieBeforeClose,        &Settings::MovieBeforeClose },
    { Rule::SceneBeforeClose,        ReadScene<&Settings::SceneBeforeClose> },
    { Rule::DontAskForSave,          &Settings::DontAskForSave },
    { Rule::AskForSave,              &Settings::AskForSave },
    { Rule::AskForSaveAfter,         &Settings::AskForSaveAfter },
    { Rule::FailureAfterContinue,    &Settings::FailureAfterContinue },
    { Rule::KillsEnemiesIfWon,       &Settings::KillsEnemiesIfWon },

    { Rule::MovieAfterClose,         &Settings::MovieAfterClose },
    { Rule::SceneAfterClose,         ReadScene<&Settings::SceneAfterClose> },
    { Rule::MovieAfterScene,         &Settings::MovieAfterScene },
    { Rule::MovieBetweenLevels,      &Settings::MovieBetweenLevels },
    { Rule::MovieOfNextLevel,        &Settings::MovieOfNextLevel },
    { Rule::OriginLevel,             ReadDestination<&Settings::Next> },
    { Rule::DestinationLevel,        ReadDestination<&Settings::Next> },
    { Rule::LevelIfWon,              ReadDestination<&Settings::NextIfWon> },
    { Rule::LevelIfLost,             ReadDestination<&Settings::NextIfLost> },
    { Rule::FollowerIfWon,           ReadLevelAndMission<&Settings::Follower> },
    { Rule::PlaysAddedIfWon,         ReadPlaysAdded },
    { Rule::ReplayEndsInMenu,        &Settings::ReplayEndsInMenu },
};
// clang-format on

}  // namespace

void MissionSettings::Read(const Node_K& node)
{
    // The reader for preventers appends, so a second reading would list them twice. The other
    // fields aren't reset: one whose line is gone keeps its value from the reading before.
    Preventers.Clear();
    ReadDefines(GetNodeDefines(&node), Keys, *this);
}

bool MissionSettings::IsPrevented() const
{
    // An empty list prevents nothing. One running mission among the records is enough.
    return std::ranges::any_of(Preventers, [](const MissionRecord* other) { return MissionManager_G::Get().IsBeingPlayed(*other); });
}
