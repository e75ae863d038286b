#include "Missions/MissionSettings.h"

#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Progress/MissionRecord.h"

namespace {

using Settings = MissionSettings;

template <CutSceneCue Settings::*Cue>
void ReadScene(Settings& settings, const DefineLine& line)
{
    settings.*Cue = { line.Text(0), line.Text(1) };
    if (!ScriptMgr().GetCutSceneEntry({}, line.Text())) {
        Console_K::PrintError("RTC non définie %s dans %s", line.Text().c_str(), GetCurrentWorldName().c_str());
        settings.*Cue = {};
    }
}

template <MissionDestination Settings::*Destination>
void ReadDestination(Settings& settings, const DefineLine& line)
{
    settings.*Destination = { line.Text(0), line.Text(1), line.Has(2) ? "_" + line.Text(2) : std::string() };
}

template <MissionRecord* Settings::*Record>
void ReadMissionOfThisLevel(Settings& settings, const DefineLine& line)
{
    settings.*Record = ScriptMgr().IsMissionConditionMet({}, line.Text());
}

template <MissionRecord* Settings::*Record>
void ReadLevelAndMission(Settings& settings, const DefineLine& line)
{
    settings.*Record = ScriptMgr().IsMissionConditionMet(line.Text(0), line.Text(1));
}

void ReadPreventer(Settings& settings, const DefineLine& line)
{
    if (settings.Preventers.GetCount() == Settings::MaxPreventers)
        return;
    if (MissionRecord* const record = ScriptMgr().IsMissionConditionMet({}, line.Text()))
        settings.Preventers.Add(record);
    else
        Console_K::PrintError("Unknow %s in PREVENTSTART", line.Text().c_str());
}

void ReadOrigin(Settings& settings, const DefineLine& line)
{
    ReadLevelAndMission<&Settings::Origin>(settings, line);
    settings.IsOriginUnknown = !settings.Origin;
    if (settings.IsOriginUnknown)
        Console_K::PrintError("Unknown mission %s %s", line.Text(0).c_str(), line.Text(1).c_str());
}

void ReadPlaysAdded(Settings& settings, const DefineLine& line)
{
    settings.PlaysAdded   = static_cast<uint8_t>(line.Int(0));
    settings.PlaysAddedTo = ScriptMgr().IsMissionConditionMet(line.Text(1), line.Text(2));
}

void ReadAutoCompletionStart(Settings& settings, const DefineLine&)
{
    settings.AutoStart |= ScriptMgr().Hud && ScriptMgr().Hud->AutoCompletionMarker;
}

// clang-format off
constexpr DefineKey<Settings> Keys[] = {
    { "PREVENTSTART",               ReadPreventer },
    { "TTPREVENTED",                &Settings::PreventedText },
    { "ONLYSTART",                  ReadMissionOfThisLevel<&Settings::OnlyWhile> },
    { "CANSTARTIFWON",              ReadLevelAndMission<&Settings::OnlyAfter> },
    { "RESETMISSIONNOTWON",         ReadMissionOfThisLevel<&Settings::WonOnlyWith> },
    { "ORIGINMISSION",              ReadOrigin },
    { "STARTWHENNBTIME",            [](Settings& settings, const DefineLine& line) { settings.OnlyAtPlayCount = line.Int(); } },
    { "ASKBEFORELAUNCH",            [](Settings& settings, const DefineLine& line) { settings.QuestionText = line.Int(); } },
    { "AUTOSTART",                  &Settings::AutoStart },
    { "AUTOSTARTAUTOCOMPLETION",    ReadAutoCompletionStart },
    { "AUTOSTARTIFNOTWON",          &Settings::AutoStartIfNotWon },
    { "AUTOSTARTFORREPLAY",         [](Settings& settings, const DefineLine&) { settings.AutoStartForReplay |= IsReplayMode(); } },
    { "STARTEVENIFWON",             &Settings::StartEvenIfWon },
    { "EVENIFPERSOFROZEN",          &Settings::StartEvenIfBlocked },
    { "POINTJUMP",                  &Settings::StartsOnJumpPoint },
    { "ONLYGAMENOTFINISHED",        &Settings::OnlyGameNotFinished },
    { "ONLYINSTORYMODE",            &Settings::OnlyInStoryMode },
    { "NOTINREPLAYMODE",            &Settings::NotInReplayMode },

    { "MPEGSTART",                  &Settings::StartMovie },
    { "PRERTCSTART",                ReadScene<&Settings::BeforeStartScene> },
    { "RTCSTART",                   ReadScene<&Settings::StartScene> },
    { "CHANGELEVEL",                &Settings::ChangeLevel },
    { "CHANGEPERSO",                &Settings::ChangeCharacter },
    { "TTAFTERSTART",               &Settings::TextAfterStart },
    { "DONTINCREASENBTIMEPLAYED",   [](Settings& settings, const DefineLine&) { settings.CountsPlays = false; } },
    { "FREEZEPLAYERWHENSTART",      &Settings::FreezesPlayer },

    { "OBJTT",                      &Settings::ObjectiveText },
    { "OBJTEXTURE",                 &Settings::ObjectivePicture },
    { "ASIDETT",                    &Settings::AsideText },
    { "MISSIONINSMELLO",            &Settings::IsSmellTarget },

    { "MPEGBEFORECLOSE",            &Settings::MovieBeforeClose },
    { "RTCBEFORECLOSE",             ReadScene<&Settings::SceneBeforeClose> },
    { "DONTASKFORSAVE",             &Settings::DontAskForSave },
    { "ASKFORSAVE",                 &Settings::AskForSave },
    { "ASKFORSAVEAFTER",            &Settings::AskForSaveAfter },
    { "FAILUREAFTERCONTINUE",       &Settings::FailureAfterContinue },
    { "KILLENEMYIFWON",             &Settings::KillsEnemiesIfWon },

    { "MPEGAFTERCLOSE",             &Settings::MovieAfterClose },
    { "RTCAFTERCLOSE",              ReadScene<&Settings::SceneAfterClose> },
    { "MPEGAFTERRTCAFTERCLOSE",     &Settings::MovieAfterScene },
    { "MPEGBETWEENLEVELS",          &Settings::MovieBetweenLevels },
    { "MPEGNEXTLEVEL",              &Settings::MovieOfNextLevel },
    { "ORIGINLEVEL",                ReadDestination<&Settings::Next> },
    { "DESTINATIONLEVEL",           ReadDestination<&Settings::Next> },
    { "ORIGINSUCCESSLEVEL",         ReadDestination<&Settings::NextIfWon> },
    { "LOSELEVEL",                  ReadDestination<&Settings::NextIfLost> },
    { "IFWONSTARTMISSION",          ReadLevelAndMission<&Settings::Follower> },
    { "IFWONINCREASEMISSIONNBTIME", ReadPlaysAdded },
    { "BACKTOMENUREPLAY",           &Settings::ReplayEndsInMenu },
};
// clang-format on

}  // namespace

void MissionSettings::Read(const Node_K& node)
{
    Preventers.Clear();
    ReadDefines(GetNodeDefines(&node), Keys, *this);
}

bool MissionSettings::IsPrevented() const
{
    return std::ranges::any_of(Preventers, [](const MissionRecord* other) { return MissionManager_G::Get().IsBeingPlayed(*other); });
}
