// How a mission begins and ends, and the play modes.

#include "Missions/MissionManager_G.h"

#include "Flow/Calm.h"
#include "Flow/Defines.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Condition.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Node_K.h"
#include "Services/InputPlatForm_K.h"
#include "Vocabulary/MissionRules.h"

using Mission = MissionTemplate_G;

namespace {

/// He has been introduced to it before, and left it half done.
bool ComesBackTo(const MissionVolumeAgent_G& volume)
{
    if (!GetAgentDefine(volume.GetNode().Get(), Rule::IntroducedOnce))
        return false;
    // The key is made from the volume's place in the world, so the same volume finds its note
    // again on a later visit.
    const Name_K key     = LevelAdvancement_G::GetKey("INTRODUCED", volume.GetNode()->GetWorldPosition());
    // Asked before the deed is noted below: the other way round, even the first visit would count
    // as a return.
    const bool   isKnown = LevelAdvancement_G::IsDone(key);
    LevelAdvancement_G::NoteDone(key, LevelAdvancement_G::Deed::Step);
    return isKnown;
}

}  // namespace

// Life and the open levels are kept only when the game leaves the story, and given back only when
// it returns. From Story to Replay, then Championship, then Story, the copy is taken at the first
// step and restored at the last. A change between two modes outside the story leaves the copy
// alone, or it would be overwritten with borrowed values.
void MissionManager_G::SetPlayMode(PlayMode mode)
{
    ScriptManager_G& scripts   = ScriptMgr();
    const bool       wasReplay = IsReplayMode();
    Mode                       = mode;
    gData.InputMgr->Turn       = -1;
    if (wasReplay == IsReplayMode())
        return;

    if (IsReplayMode()) {
        Story = { scripts.Life, {} };
        for (const HandleTo<LevelData_G> level : scripts.Levels)
            Story.OpenLevels.push_back(level->GetAdvancement().Opened);
    } else {
        scripts.Life = Story.Life;
        // Flags and levels are matched by their index, so the order of the levels must not change
        // in between. The shorter list sets the end.
        for (size_t i = 0; i < std::min(Story.OpenLevels.size(), scripts.Levels.size()); ++i)
            scripts.Levels[i]->GetAdvancement().Opened = Story.OpenLevels[i];
    }
}

void MissionManager_G::BeginReplay(PlayMode mode, MissionRecord& mission)
{
    SetPlayMode(mode);
    mission.SetOpen(true);
    mission.SetWon(false);
}

// All three conditions are asked before anything is changed, so false leaves the present turn as
// it was and the caller can load the level instead.
bool MissionManager_G::BeginNextTurn(MissionRecord& record, const std::string& hero)
{
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&record);
    Mission* const                    before = GetTopMission();
    if (Mode != PlayMode::Championship || !volume || !before)
        return false;

    BeginReplay(Mode, record);
    Fade::Out(Fade::MenuTime);
    After.End();
    // A mission that names its own character keeps him, whatever hero the player has chosen. The
    // hero is also left alone when he is the right one already.
    if (volume->GetSettings().ChangeCharacter.empty() && GetObjectName(GetHeroNode()) != K_NameCrc(hero)) {
        After.Move();
        ScriptMgr().ReplacePlayer(hero);
    }
    // The same mission is started again where it stands. This way doesn't pass through
    // QueueFirstStart, so the introduction has to be queued here. Another mission takes the long
    // way: the old one is removed first, then a queued line launches the volume.
    if (before->Record == &record) {
        before->IssueStart();
        QueueIntroduction(*before);
    } else {
        RemoveMission(*before, false);
        gData.Cons->InterpretLine(Lines::StartMissionVolume(&record));
    }
    return true;
}

// Looks first for the mission that this volume has launched, then for one with the same record,
// which may belong to another volume. Only when both fail is a new one made, so a record doesn't
// get a second mission here.
void MissionManager_G::PushMission(MissionVolumeAgent_G& volume)
{
    Mission* running = FindMissionOfVolume(&volume);
    if (running && !GetMissionTypeEntry(volume.GetType()).RestartsOnRelaunch)
        return;
    if (!running)
        running = FindMission(volume.GetRecord());

    Mission* const mission = running ? running : AddMission(volume.GetType());
    if (!mission)
        return;
    StartMission(*mission, volume, running != nullptr);
    ScriptMgr().UpdateInterfacesToBeDrawn();
}

void MissionManager_G::StartMission(Mission& mission, MissionVolumeAgent_G& volume, bool relaunched)
{
    // Binding can fail. A mission made just for this launch is then taken off the list again,
    // quietly, as nothing has begun that Abandon would have to end. One that was listed before
    // stays.
    if (!mission.BindVolume(&volume)) {
        if (!relaunched)
            RemoveMission(mission, true);
        return;
    }
    const MissionSettings& settings = volume.GetSettings();
    if (CreaturesMove_G* const hero = settings.FreezesPlayer ? GetHeroMover() : nullptr)
        hero->SetState(State::Init);
    // Set before the checks in CanStart. When they fail, the removal below isn't quiet, so the
    // record doesn't stay started.
    mission.Record->SetStarted(true);
    // The count has to be raised before QueueFirstStart, which reads it to decide on the start
    // scene.
    if (settings.CountsPlays)
        CountPlay(mission, relaunched);

    if (!CanStart(mission, settings)) {
        RemoveMission(mission, false);
        return;
    }
    if (!mission.Started)
        return QueueFirstStart(mission, settings);

    // A mission that is already started gets just its start line, without movie, scene or
    // introduction. If the same line still waits in the queue, a second one would start it twice.
    const std::string line = Lines::StartMission(mission.GetRecord(), false);
    if (gData.Cons->IsCommandPending(line))
        Console_K::Print("deja empilé");
    else
        gData.Cons->InterpretLine(line);
}

void MissionManager_G::CountPlay(Mission& mission, bool relaunched)
{
    // A relaunch isn't a new play: a volume entered twice while its mission is listed raises the
    // count from 0 to 1 and leaves it there. For MorventiMaking it matters instead whether any
    // mission of that type has been started, even one of another volume.
    const bool goesOn = mission.Type == MissionType::MorventiMaking ? IsMissionTypeRunning(mission.Type) : relaunched;
    if (!goesOn)
        mission.Record->IncPlayCount();
}

// What a mission needs can only be looked for in the level where it is played. If it leads to
// another one, it is enough that a level of that name exists.
bool MissionManager_G::CanStart(const Mission& mission, const MissionSettings& settings) const
{
    if (mission.RefusesStart())
        return false;
    if (settings.ChangeLevel.empty())
        return mission.HasWhatItNeeds();
    if (ScriptMgr().FindLevelByName(settings.ChangeLevel))
        return true;  // its things are there
    Console_K::PrintError("Niveau non valid %s", settings.ChangeLevel.c_str());
    return false;
}

// The lines run in the order they are queued here: movie, start scene, change of level or
// character, start, fade from black, introduction. Who comes back to a mission in the story gets
// one text and the start, nothing else.
void MissionManager_G::QueueFirstStart(Mission& mission, const MissionSettings& settings)
{
    if (IsToldAsStory() && ComesBackTo(*mission.GetVolume())) {
        gData.Cons->InterpretLine(Lines::AddInGameTextInfos(settings.TextAfterStart, 0));
        gData.Cons->InterpretLine(Lines::StartMission(mission.GetRecord(), false));
        return;
    }
    if (!settings.StartMovie.empty() && IsToldAsStory())
        gData.Cons->InterpretLine(Lines::ChoosePlayMovie(settings.StartMovie));
    // With plays counted, the first run of a TimeCount mission arrives here with 1 and shows the
    // scene; the second has 2 and skips it. Other types show it each time.
    if (mission.Type != MissionType::TimeCount || mission.Record->PlayCount <= 1)  // he has seen the course
        PlayPreloadedRtc(settings.StartScene, true, settings.BeforeStartScene.Name);
    // No start line is queued on this way, since the mission is to be played in the level that
    // comes.
    if (ChangeLevelForMission(mission, settings))
        return Fade::Out(0);

    // Must come before the start line: the fade to black it queues has to run ahead of the start.
    const bool changesCharacter = ChangeCharacterForMission(mission, settings);
    gData.Cons->InterpretLine(Lines::StartMission(mission.GetRecord(), false));
    if (changesCharacter && !mission.HandlesLevelFade())
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
    QueueIntroduction(mission);
}

void MissionManager_G::QueueIntroduction(Mission& mission)
{
    if (Mode != PlayMode::Championship) {
        if (!mission.SkipsStartTutorials())
            mission.ShowStartTutorials();
        return;
    }

    gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
    if (!ChampionshipToBePlayed::GetCurrent())
        gData.Cons->InterpretLine(Lines::StartTutorial(mission.GetRecord()));  // else each player's card has the rules
    gData.Cons->InterpretLine(Lines::AskMenuSave(nullptr, "MENU_STARTCHAMPIONSHIP"));
}

bool MissionManager_G::PlayPreloadedRtc(const CutSceneCue& scene, bool strips, const std::string& before)
{
    // Checked before anything is queued, so a scene that can't be played doesn't leave the strips
    // on the screen.
    if (!WillBePlayed(scene) || !ScriptMgr().CurrentLevel || !ScriptMgr().GetCutSceneEntry({}, scene.Name))
        return false;
    if (strips)
        gData.Cons->InterpretLine(Lines::StartStrip());
    PlayLevelScene({ before, {} });
    PlayLevelScene(scene);
    return true;
}

bool MissionManager_G::ChangeLevelForMission(Mission& mission, const MissionSettings& settings)
{
    if (settings.ChangeLevel.empty())
        return false;

    // A name that is no character, the empty one included, means that the present hero goes along.
    // His name is found by way of his node.
    std::string character = settings.ChangeCharacter;
    if (!IsCharacter(character))
        character = ScriptMgr().GetCharacterName(ScriptMgr().FindCharacterIndexById(GetObjectName(GetHeroNode())));
    LevelChangeRecord = mission.Record;
    gData.Cons->InterpretLine(Lines::PlayLevel(settings.ChangeLevel, character));
    return true;
}

bool MissionManager_G::ChangeCharacterForMission(Mission& mission, const MissionSettings& settings)
{
    const std::string& character = settings.ChangeCharacter;
    if (character.empty())
        return false;

    Console_K::Print("Mission %s Asking Perso %s", mission.Record->GetName().c_str(), character.c_str());
    // False also tells QueueFirstStart that no fade to black was queued, so it adds no fade back.
    if (GetObjectName(GetHeroNode()) == K_NameCrc(character) || !IsCharacter(character))
        return false;
    After.Move();
    ScriptMgr().Hud->CloseInGameText();           // it was for who leaves now
    if (gData.Cons->IsHeldBy(ConsoleHold::Load))  // he was here sooner than who is loaded ahead
        Fade::Out(0);
    gData.Cons->InterpretLine(Lines::StartFadeToBlack(0));
    ScriptMgr().ReplacePlayer(character);
    return true;
}

void MissionManager_G::StartMissionCommand(const MissionRecord* record, bool restart)
{
    // The line may have waited long in the queue and the mission may be gone by now, so it is
    // looked up afresh by its record.
    Mission* const mission = FindMission(record);
    if (!mission)
        return;
    After.PutTrophyAway();
    if (ScriptMgr().Conditions)
        ScriptMgr().Conditions->ApplyAll(ConditionContext(ConditionKind::MissionStarts, record));
    if (dynamic_cast<const MiniGame*>(mission))
        ScriptMgr().Hud->CloseInGameText();  // it was for who ran about
    mission->Setup(restart);
    mission->Start();
    if (mission->GetVolume() && mission->GetVolume()->GetSettings().ObjectiveText >= 0)
        for (const BriefingInfo& before : ScriptMgr().Definitions->Briefings)
            ScriptMgr().Hud->EndInGameText(before.TextId, 0);  // what led him here
    // A wait that is already on is kept. Outside the story, a part of a running mission asks for
    // no new count-in; a TimeCount mission asks for one in any mode.
    AwaitsCountIn |= (IsReplayMode() && !IsPartOfRunningMission(record)) || record->Type == MissionType::TimeCount;
    if (mission->CanBeLeft())
        ScriptMgr().Hud->DropSeenHints();  // there is no time to read what was said before
    ScriptMgr().UpdateInterfacesToBeDrawn();
}

/// Who plays against others begins when they do, or when his clock does.
bool MissionManager_G::BeginsWithSignal() const
{
    return Mode == PlayMode::Championship || MultiGameToBePlayed::GetMatch() || IsMissionTypeRunning(MissionType::TimeCount);
}

void MissionManager_G::CountIn()
{
    constexpr int seconds = 3;

    if (!AwaitsCountIn || !CanHeActNow())
        return;
    // Cleared before the question below, so a game that begins without a signal is done with
    // waiting too. Until he can act, the flag stays and the next call tries again.
    AwaitsCountIn = false;
    if (!BeginsWithSignal())
        return;
    ScriptMgr().Hud->Signal.Start(seconds, true);
    if (Mission* const game = GetTopMission(); game && game->GetVolume())
        game->GetVolume()->PlayStartAnims();  // whoever runs against him heeds the same signal
}

void MissionManager_G::FinishLevelFade()
{
    if (!AnyHandlesLevelFade())
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());  // behind all that the start has queued
    After.End();
}

// ---- Its end. What follows is told by AfterMission. --------------------------------------------------------------------

bool MissionManager_G::WinMission(const MissionRecord* record)
{
    Mission* const mission = record ? FindMission(record) : GetTopMission();
    if (mission)
        mission->OnSuccess();
    return mission != nullptr;
}

void MissionManager_G::LoseTopMission()
{
    // The global mission can be lost this way, while WinMission without a record passes it over.
    if (Mission* const mission = FindHighest(true))
        mission->OnFailure(true);
}

void MissionManager_G::OnMissionSuccess(Mission& mission)
{
    Console_K::Print("Mission Success");
    After.Begin(mission);
}

void MissionManager_G::FailMission(Mission* mission, bool ask)
{
    if (!mission)
        return;
    // A count-in still awaited would otherwise begin after the mission has failed.
    AwaitsCountIn = false;
    ScriptMgr().Hud->Signal.Stop();  // or its "GO" would stand over what comes next
    ScriptMgr().MusicMgr->PlayJingle(Jingle::Failed);
    GameLogicAgent_G* const logic = ScriptMgr().GetGameLogicAgent();
    if (!logic)
        return;

    const MissionVolumeAgent_G* const volume = mission->GetVolume();
    ResultRecord                             = nullptr;  // the menu enters it
    // Written before the menu opens, as the menu is given this record.
    if (ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns(); championship && mission->Record && ask)
        mission->Record->CurrentTime = championship->LoseTry();
    // Three ways on: a menu asks the player, unless the volume wants its failure to follow later;
    // a mission given up in a championship costs the turn; everything else goes straight on.
    if (ask && !(volume && volume->GetSettings().FailureAfterContinue))
        logic->OpenGameMenu(0, mission->GetFailureMenu(), MenuParams::Of(MissionRecord::GetReference(mission->Record)));
    else if (mission->GivenUp && Mode == PlayMode::Championship)
        EndLostTurn(mission->Record);
    else
        After.GoOn(mission->Record);
}

void MissionManager_G::EndLostTurn(const MissionRecord* record)
{
    if (ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetCurrent())
        championship->RecordLostRound();
    gData.Cons->InterpretLine(Lines::AskMenuSave(record, "MENU_CHAMPNEXTPLAYER"));
}

void MissionManager_G::RestartResultMission()
{
    // The mission may have been removed while the dialog was open. Then nothing is started, but
    // the record is still forgotten and what follows the result still ended.
    if (Mission* const mission = FindMission(ResultRecord))
        mission->IssueStart();
    ResultRecord = nullptr;
    After.End();
}
