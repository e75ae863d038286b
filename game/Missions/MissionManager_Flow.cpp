// What surrounds a mission: its start, its result, and how the game goes on.

#include "Missions/MissionManager_G.h"

#include "Animation/AnimFrame_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/LevelAgent_G.h"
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
#include "Movement/MoveMaths.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_Condition.h"
#include "Objects/Smell_G.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/MissionRecord.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Progress/UnLock_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Services/InputPlatForm_K.h"
#include "Vocabulary/Names.h"

using Mission = MissionTemplate_G;

namespace {

// Serves twice: as the length of the gesture on a raft, and as the limit after which
// IsCheeringOrSulking no longer waits for one who stands.
constexpr float SulkTime = 2;  // seconds

int ReferenceOf(const Mission& mission)
{
    return MissionRecord::GetReference(mission.GetRecord());
}

LevelAgent_G& LevelAgent()
{
    return *ScriptMgr().LevelAgent.Get();
}

std::string AskResultMenu(const MissionRecord* record, MenuMode menu)
{
    // Any other result goes out with an empty name.
    const char* const name = menu == MenuMode::LevelSuccess ? "MENU_LEVELSUCCESS" : menu == MenuMode::GameWon ? "MENU_GAMEWON" : "";
    return Lines::AskMenuSave(record, name);
}

void PlayClosingScene(const CutSceneCue& scene)
{
    // The strip is queued ahead of the scene, and only for scenes played within the game. A scene
    // without an entry is still passed on, without a strip.
    const CutSceneEntry* const entry = ScriptMgr().GetCutSceneEntry({}, scene.Name);
    if (entry && entry->Mode == CutSceneMode::InGame)
        gData.Cons->InterpretLine(Lines::StartStrip());
    PlayLevelScene(scene);
}

/// Somebody may stand in one of them.
void HideFlagsOf(const Mission* mission)
{
    if (const MissionVolumeAgent_G* const volume = mission ? mission->GetVolume() : nullptr)
        MissionVolumeAgent_G::SetNodeGroupHidden(volume->GetSons().ShownByMission.Get(), true);
}

/// In a cup, hundredths of a second behind the best of the others.
int GetLag(const MissionRecord& turn)
{
    const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns();
    return championship ? championship->GetLag(turn.CurrentTime) : 0;
}

/// What moves when it is won, like the basket that fills; seen from above.
std::optional<Vec3f> FindWork(const Mission* mission)
{
    const MissionVolumeAgent_G* const volume = mission ? mission->GetVolume() : nullptr;
    // Goes from the volume's son for the win to its collision volume, and takes the first
    // animation there that has a node. Nothing is returned when one of these links is missing, and
    // then the hero just cheers without turning to his work.
    const Node_K* const               node   = volume ? volume->GetSons().Win.Node.Get() : nullptr;
    const auto* const                 win    = node ? dynamic_cast<const CollisionVol_K*>(node->Object) : nullptr;
    if (!win)
        return {};
    for (const LinkTo<AnimFrame_K>& anim : win->Anims)
        if (anim && anim->GetNode())
            return anim->GetNode()->GetWorldPosition();
    return {};
}

/// One who cheers beside his work turns so that both are seen.
void ShowWork(CreaturesMove_G& hero, CameraMove_G* camera, const std::optional<Vec3f>& work)
{
    constexpr float beside = 1;

    // The distance is measured on the ground, so something high above him still counts as beside
    // him.
    if (camera && work && Flat(*work - hero.GetPosition()).GetNorm() < beside)
        hero.FaceTowards(camera->GoWhereHeIsSeenWhole(work));
}

/// In place of a cheer, with his face to the camera. For as long as others cheer: who has beaten him waits.
bool TrySulk(CreaturesMove_G& hero)
{
    if (hero.GetState() == State::Raft) {
        hero.GestureOnRaft(Anim::CookStopped, SulkTime);
        return true;
    }
    // In the air or with something in his hands he can't sulk now. UpdateCheer then tries again in
    // the next frame, until its patience is used up.
    if (!hero.HasStateFlags(StateFlag::FollowsSlope) || hero.GetCarried())
        return false;
    if (CameraMove_G* const camera = ScriptMgr().GetPlayer()->GetCamera())
        hero.FaceTowards(camera->GoWhereHeIsSeenWhole());
    // This animation is also the mark by which IsCheeringOrSulking tells a sulk, which it limits
    // in time, from a cheer, which lasts as long as its state.
    hero.StaticActionAnim = Anim::CookStopped;
    hero.SetState(State::StaticAction);
    return true;
}

bool IsCheeringOrSulking(const CreaturesMove_G& hero)
{
    if (hero.GetState() == State::StaticAction)
        return hero.StaticActionAnim != Anim::CookStopped || hero.GetStateTime() <= SulkTime;
    return hero.Raft.GestureTime > 0;
}

/// An unknown one is printed: no line that names it would bring the picture back.
bool IsCharacter(const std::string& name)
{
    return !name.empty() && ScriptMgr().FindCharacterIndex(name) >= 0;
}

/// With "SAVESBYITSELF <text>" the game is saved after a success, and that text tells of it: a job among others isn't worth a
/// question. Below 0 for others, and for who has no place for his game yet: he may be asked.
int GetTextWhenSaved(const MissionRecord& record)
{
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&record);
    return volume && ScriptMgr().GameMgr->GetCurrentSaveSlot()
             ? static_cast<int>(GetDefineNumber(volume->GetNode().Get(), "SAVESBYITSELF", -1))
             : -1;
}

/// False when the menu must ask: also to try again, after a save that has failed.
bool SaveByItself(const MissionRecord& record)
{
    constexpr float noticeTime = 3;  // seconds

    const int text = GetTextWhenSaved(record);
    // Without a save slot the text is -1, so the slot is only dereferenced when there is one. The
    // order of the two tests must stay.
    if (text < 0
        || ScriptMgr().SaveSlots->SaveImageToSlot(*ScriptMgr().GameMgr->GetCurrentSaveSlot(), SavePart::Everything) != SaveResult::Done)
        return false;
    if (ScriptMgr().Hud) {
        LevelAgent().SetTextValue(K_NameCrc("runtime"), FormatBestTime(record.CurrentTime));
        ScriptMgr().Hud->ShowNotice(text, noticeTime);
    }
    return true;
}

}  // namespace

// ---- Start -----------------------------------------------------------------------------------------------------------

void MissionManager_G::SetPlayMode(PlayMode mode)
{
    ScriptManager_G& scripts   = ScriptMgr();
    // Must be read before Mode changes. Lives and opened levels are stored on the way into a
    // replay mode and put back on the way out; going from one replay mode to another leaves the
    // stored story alone.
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
        // Goes by index, and the shorter of the two lists sets the end, so the levels must keep
        // the order they had when the story was stored.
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

bool MissionManager_G::BeginNextTurn(MissionRecord& record, const std::string& hero)
{
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&record);
    Mission* const                    before = GetTopMission();
    // Nothing has been touched yet when this refuses: only in a cup, with a volume for the record
    // and a mission still on top, is there a turn to pass on.
    if (Mode != PlayMode::Championship || !volume || !before)
        return false;

    BeginReplay(Mode, record);
    Fade::Out(Fade::MenuTime);
    // The hero is replaced here only if the volume doesn't name a character itself and another one
    // is on stage now. A volume that does name one sees to it in ChangeCharacterForMission.
    Transition = volume->GetSettings().ChangeCharacter.empty() && GetObjectName(GetHeroNode()) != K_NameCrc(hero);
    if (Transition)
        ScriptMgr().ReplacePlayer(hero);
    // The same mission is just started again, with its introduction queued by hand. For another
    // one the old mission has to go first, and the new volume takes the whole way through its own
    // start line.
    if (before->Record == &record) {
        before->IssueStart();
        QueueIntroduction(*before);
    } else {
        RemoveMission(*before, false);
        gData.Cons->InterpretLine(Lines::StartMissionVolume(&record));
    }
    return true;
}

void MissionManager_G::PushMission(MissionVolumeAgent_G& volume)
{
    Mission* running = FindMissionOfVolume(&volume);
    // A volume entered again while its mission runs changes nothing, unless the type is one that
    // starts afresh.
    if (running && !GetMissionTypeEntry(volume.GetType()).RestartsOnRelaunch)
        return;
    // The same record may already run from another volume. That mission is then bound to this
    // volume, so that no second one with the same record is added.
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
    // If the volume can't be bound, only a mission added just now is taken out again; one that was
    // running before stays in the list.
    if (!mission.BindVolume(&volume)) {
        if (!relaunched)
            RemoveMission(mission, true);
        return;
    }
    const MissionSettings& settings = volume.GetSettings();
    if (CreaturesMove_G* const hero = settings.FreezesPlayer ? GetHeroMover() : nullptr)
        hero->SetState(State::Init);
    mission.Record->SetStarted(true);
    if (settings.CountsPlays)
        CountPlay(mission, relaunched);

    if (!CanStart(mission, settings)) {
        RemoveMission(mission, false);
        return;
    }
    // The first start brings films, scenes and changes of level or character with it. A mission
    // that has started before skips all that and only queues its start line.
    if (!mission.Started)
        return QueueFirstStart(mission, settings);

    const std::string line = Lines::StartMission(mission.GetRecord(), false);
    // Two launches before the console gets to the line would otherwise start the mission twice
    // over.
    if (gData.Cons->IsCommandPending(line))
        Console_K::Print("deja empilé");
    else
        gData.Cons->InterpretLine(line);
}

void MissionManager_G::CountPlay(Mission& mission, bool relaunched)
{
    // To launch a running mission again is no new play. For MorventiMaking it counts whether one
    // of that type is running, whatever the relaunch flag says.
    const bool goesOn = mission.Type == MissionType::MorventiMaking ? IsMissionTypeRunning(mission.Type) : relaunched;
    if (!goesOn)
        mission.Record->IncPlayCount();
}

bool MissionManager_G::CanStart(const Mission& mission, const MissionSettings& settings) const
{
    if (mission.RefusesStart())
        return false;
    // When the mission is played in another level, what it needs can't be looked for in this one.
    // It is enough then that the level exists; its things are not checked here.
    if (settings.ChangeLevel.empty())
        return mission.HasWhatItNeeds();
    if (ScriptMgr().FindLevelByName(settings.ChangeLevel))
        return true;  // its things are there
    Console_K::PrintError("Niveau non valid %s", settings.ChangeLevel.c_str());
    return false;
}

void MissionManager_G::QueueFirstStart(Mission& mission, const MissionSettings& settings)
{
    // The order in the console is the order on the screen: film, scene, change of character,
    // start, picture back, introduction.
    if (!settings.StartMovie.empty() && IsToldAsStory())
        gData.Cons->InterpretLine(Lines::ChoosePlayMovie(settings.StartMovie));
    PlayPreloadedRtc(settings.StartScene, true, settings.BeforeStartScene.Name);
    // With a change of level nothing more is queued here, not even the start. LevelChangeRecord
    // keeps the mission in mind across the loading.
    if (ChangeLevelForMission(mission, settings))
        return Fade::Out(0);

    const bool changesCharacter = ChangeCharacterForMission(mission, settings);
    gData.Cons->InterpretLine(Lines::StartMission(mission.GetRecord(), false));
    // The change of character has faded to black, so somebody must bring the picture back, unless
    // the mission says that it does so itself.
    if (changesCharacter && !mission.HandlesLevelFade())
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
    QueueIntroduction(mission);
}

void MissionManager_G::QueueIntroduction(Mission& mission)
{
    // Outside a cup this is only about the tutorials. In a cup the picture comes back first, then
    // come the rules if they are due, and the start menu last.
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
    // False means that nothing was queued, not even the strip. All tests therefore stand before
    // the first line that goes out.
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

    std::string character = settings.ChangeCharacter;
    // A missing or unknown name falls back to the character on stage, so that the line for the new
    // level still has somebody to play.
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
    // False for the hero who is there already and for an unknown name. The caller takes true as a
    // sign that the picture is dark and has to be brought back.
    if (GetObjectName(GetHeroNode()) == K_NameCrc(character) || !IsCharacter(character))
        return false;
    Transition = true;
    if (ScriptMgr().Hud)
        ScriptMgr().Hud->CloseInGameText();  // it was for who leaves now
    gData.Cons->InterpretLine(Lines::StartFadeToBlack(0));
    ScriptMgr().ReplacePlayer(character);
    return true;
}

void MissionManager_G::StartMissionCommand(const MissionRecord* record, bool restart)
{
    // The start may come by a queued line, and the mission can have been removed by then.
    Mission* const mission = FindMission(record);
    if (!mission)
        return;
    PutTrophyAway();
    // Conditions are applied before Setup, so the mission is set up among things that are already
    // in their state for it.
    if (ScriptMgr().Conditions)
        ScriptMgr().Conditions->ApplyAll(ConditionContext(ConditionKind::MissionStarts, record));
    if (ScriptMgr().Hud && dynamic_cast<const MiniGame*>(mission))
        ScriptMgr().Hud->CloseInGameText();  // it was for who ran about
    mission->Setup(restart);
    mission->Start();
    // Adds to a count-in that is still awaited and doesn't cancel it. A part of a running mission
    // asks for none, since the whole has had its own.
    AwaitsCountIn |= IsReplayMode() && !IsPartOfRunningMission(record);
    if (mission->CanBeLeft() && ScriptMgr().Hud)
        ScriptMgr().Hud->DropSeenHints();  // there is no time to read what was said before
    ScriptMgr().UpdateInterfacesToBeDrawn();
}

/// Who plays against others begins when they do, or when his clock does.
bool MissionManager_G::BeginsWithSignal() const
{
    return Mode == PlayMode::Championship || MultiGameToBePlayed::GetMatch();
}

void MissionManager_G::CountIn()
{
    constexpr int seconds = 3;

    // Asked again until the picture and the console are free, so the count doesn't run behind a
    // scene, a menu or a fade.
    if (!AwaitsCountIn || ScriptMgr().IsGameplayBlocked() || gData.Cons->GetPendingCommandCount() > 0)
        return;
    // Cleared even when nobody is counted in: a replay without opponents simply begins, and isn't
    // asked about again.
    AwaitsCountIn = false;
    if (ScriptMgr().Hud && BeginsWithSignal())
        ScriptMgr().Hud->StartCountdown(seconds, true);
}

void MissionManager_G::RestartResultMission()
{
    if (Mission* const mission = FindMission(ResultRecord))
        mission->IssueStart();
    ResultRecord = nullptr;
    Transition   = false;
}

void MissionManager_G::FinishLevelFade()
{
    if (!AnyHandlesLevelFade())
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());  // behind all that the start has queued
    Transition = false;
}

// ---- Result ----------------------------------------------------------------------------------------------------------

bool MissionManager_G::WinMission(const MissionRecord* record)
{
    // Without a record the mission on top is meant. With one that isn't in the list nothing is
    // won, and the answer is false.
    Mission* const mission = record ? FindMission(record) : GetTopMission();
    if (mission)
        mission->OnSuccess();
    return mission != nullptr;
}

void MissionManager_G::LoseTopMission()
{
    if (Mission* const mission = FindHighest(true))
        mission->OnFailure(true);
}

void MissionManager_G::OnMissionSuccess(Mission& mission)
{
    Console_K::Print("Mission Success");
    // Holds back CanGoOn, and with it new tasks and the turn of the camera, until
    // ContinueAfterMission or the end of the cheer lifts it.
    Transition = true;
    if (ScriptMgr().Hud)
        ScriptMgr().Hud->CloseInGameText();  // who cheers needs no more advice
    ScriptMgr().MusicMgr->PlayJingle(Jingle::Success);
    // A part goes on to its closing at once. The cheer is kept for the mission that it belongs to.
    if (IsPartOfRunningMission(mission.Record))
        return CloseInStory(mission);
    AwaitCheer(mission);
}

void MissionManager_G::SetTrophy(IT_Carrying& thing)
{
    thing.Deliver();
    Trophy = &thing;
}

void MissionManager_G::PutTrophyAway()
{
    // The member is emptied first, so a second call finds nothing. That matters because both the
    // start of a mission and its closing come through here.
    IT_Carrying* const trophy = std::exchange(Trophy, {}).Get();
    if (!trophy || !trophy->GetNode())
        return;
    trophy->Throw(false, false);
    trophy->GetNode()->RemoveFromWorld(true);
}

void MissionManager_G::Close(Mission& mission)
{
    PutTrophyAway();
    if (IsToldAsStory())
        return CloseInStory(mission);

    // Here the result goes to a menu of the mode, and CloseInStory with its scenes, saving and
    // continuation line is left out.
    gData.Cons->InterpretLine(Lines::MissionSoonToBeCleaned(mission.GetRecord()));
    if (Mode == PlayMode::Extra) {
        if (MultiGameToBePlayed::GetMatch() && ScriptMgr().CurrentLevel) {  // one view for all, which stays dark until they have met there
            Fade::Out(0);
            gData.Cons->InterpretLine(Lines::SwitchGameToMono(ScriptMgr().CurrentLevel->Code));
        }
        gData.Cons->InterpretLine(Lines::AskMenuSave(mission.GetRecord(), "MENU_MINIGAMESUCCESS"));
    } else if (Mode == PlayMode::Championship) {
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
        // The round is entered before the menu for the next player is queued, so that the menu
        // finds the result in place.
        if (ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetCurrent())
            championship->RecordRoundResult();
        gData.Cons->InterpretLine(Lines::AskMenuSave(mission.GetRecord(), "MENU_CHAMPNEXTPLAYER"));
    }
}

/// Unless a scene tells of the success.
void MissionManager_G::AwaitCheer(Mission& mission)
{
    constexpr float patience = 1;

    GlobalInGameDatas_G* const       hud    = ScriptMgr().Hud.Get();
    const MultiGameToBePlayed* const match  = MultiGameToBePlayed::GetMatch();
    const int                        winner = match ? match->FindWinner() : 0;

    const bool hasScene   = IsToldAsStory() && mission.GetVolume() && WillBePlayed(mission.GetVolume()->GetSettings().SceneBeforeClose);
    const bool isHeUnseen = hud && (hud->IsCoveringPicture() || hud->GetBandState() != BandState::Off);  // or a scene has just ended
    // Closes without a cheer when nobody would see it or a scene tells the story anyway, when
    // another cheer is still going on, or when a match has no winner, which FindWinner shows with
    // a number below 0. Without a match the first player, number 0, cheers.
    if (!mission.Record || Cheer.Record || hasScene || isHeUnseen || winner < 0)
        return Close(mission);
    Cheer = { mission.Record, winner, patience, false };
    if (Mode == PlayMode::Championship || dynamic_cast<const MiniGame*>(&mission))
        TellTimeOfTurn(mission);
    else if (hud && GetTextWhenSaved(*mission.Record) >= 0)  // no dialog will praise him
        hud->ShowResult(TextId::MissionWon);
}

void MissionManager_G::TellTimeOfTurn(const Mission& mission) const
{
    // Elsewhere a dialog tells it, with the result.
    const bool isToldNow = mission.Record && (Mode == PlayMode::Championship || GetTextWhenSaved(*mission.Record) >= 0);
    if (!isToldNow || !ScriptMgr().Hud)
        return;
    // The lag is in hundredths: 1234 is shown as (+12.34) and 105 as (+1.05). Who is level or
    // ahead gets no addition.
    const int lag = GetLag(*mission.Record);  // the best time is beside it
    char      behind[16]{};
    if (lag > 0)
        std::snprintf(behind, sizeof behind, " (+%d.%02d)", lag / 100, lag % 100);
    LevelAgent().SetTextValue(K_NameCrc("runtime"), FormatBestTime(mission.Record->CurrentTime) + behind);
    ScriptMgr().Hud->ShowResult(TextId::TimeOfTurn);
}

void MissionManager_G::UpdateCheer(float dt)
{
    constexpr float inTheAir = 10;  // times as long it waits for him there

    const Player_G* const  winner = ScriptMgr().GetPlayer(Cheer.Player);
    CreaturesMove_G* const hero   = winner ? winner->GetCreatureMover() : nullptr;
    // Also leaves while he is still cheering or sulking, so patience runs out only while he does
    // neither.
    if (!Cheer.Record || (hero && IsCheeringOrSulking(*hero)))
        return;
    // While he is coming down, time counts for a tenth: the patience of 1 second then lasts up to
    // 10.
    Cheer.Patience -= hero && hero->IsComingToGround() ? dt / inTheAir : dt;
    // At her table the cook has cheered before. In a cup there is still her time to be read.
    const bool hasCheered = hero && hero->GetState() == State::StaticWait && Mode != PlayMode::Championship;
    if (hero && !Cheer.HasBegun && !hasCheered && Cheer.Patience > 0) {
        const bool isCook = dynamic_cast<const MiniGame*>(FindMission(Cheer.Record));
        HideFlagsOf(FindMission(Cheer.Record));
        // A cook cheers in any case, others only when no one is ahead of them in the cup. If he
        // can't begin yet, the next frame tries again, as long as patience is left.
        Cheer.HasBegun = isCook || GetLag(*Cheer.Record) == 0 ? hero->TryCheer() : TrySulk(*hero);
        if (Cheer.HasBegun && IsToldAsStory())
            CheeredAt = hero->GetPosition();
        if (Cheer.HasBegun)
            ShowWork(*hero, winner->GetCamera(), FindWork(FindMission(Cheer.Record)));
        return;
    }
    // A cheer can end in a waiting state that holds him still; this gives him back to the player.
    if (hero && Cheer.HasBegun && hero->GetState() == State::StaticWait)
        hero->SetState(State::Wait);
    // The record is taken out before Close is called, for a set Cheer.Record means that somebody
    // is still cheering: it blocks CanGoOn and a second cheer.
    Mission* const mission = FindMission(std::exchange(Cheer.Record, nullptr));
    if (!mission || !mission->Won) {
        // The mission has gone or lost its win during the cheer. Close, which leads to the usual
        // lifting of Transition, isn't reached, so it is lifted here.
        Transition = false;
        return;
    }
    if (ScriptMgr().Hud)
        ScriptMgr().Hud->CloseInGameText();  // what he was told while he cheered doesn't come back after the scene that follows
    Close(*mission);
}

bool MissionManager_G::CanGoOn() const
{
    const CreaturesMove_G* const hero = GetHeroMover();
    // Everything has to be over at once: no cheer, no transition, no blocked play, and a console
    // that is neither held nor has lines waiting. Both a new task and the view of the way on wait
    // for this.
    return hero && !hero->HasStateFlags(StateFlag::NoControl) && !Cheer.Record && !Transition && !ScriptMgr().IsGameplayBlocked()
        && !gData.Cons->IsHeld() && gData.Cons->GetPendingCommandCount() == 0;
}

void MissionManager_G::TellTask()
{
    if (!IsTaskDue || !CanGoOn())
        return;
    // Cleared before it is known whether there is anything to say, so a due task is looked up once
    // and not in each frame.
    IsTaskDue                      = false;
    const BriefingInfo* const next = BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings);
    if (next && IsToldAsStory() && !FindObjectiveTextMission() && !IsBackToSearch() && ScriptMgr().Hud)
        ScriptMgr().Hud->ShowInGameText(next->TextId, 0);
}

/// He has cheered with his face to the player. When he can go on from there, he is seen from behind, and what he does next lies ahead.
void MissionManager_G::ShowWayOn()
{
    constexpr float samePlace = 0.1f;

    if (!CheeredAt || !CanGoOn())
        return;
    const Player_G* const      player  = ScriptMgr().GetPlayer();
    CreaturesMove_G* const     hero    = player->GetCreatureMover();
    // The place is forgotten by the exchange, whatever comes of it. If he is now 0.1 or more away
    // from it, a scene or a walk has come between, and the view is left as it is.
    const bool                 isThere = Vec3f::Distance(*std::exchange(CheeredAt, std::nullopt), hero->GetPosition()) < samePlace;
    const std::optional<Vec3f> next    = isThere ? ScriptMgr().Smells->FindNextBend() : std::nullopt;
    CameraMove_G* const        camera  = player->GetCamera();
    if (!next || !camera)
        return;
    // His own height replaces that of the bend, so he turns on the spot and doesn't look up or
    // down a slope.
    hero->TurnToward({ next->x, hero->GetPosition().y, next->z });
    CameraCommand behind;
    behind.Snap = true;
    camera->SendCommand(CameraOrder::FollowPlayer, behind);
}

void MissionManager_G::CloseInStory(Mission& mission)
{
    MissionVolumeAgent_G* const volume   = mission.GetVolume();
    const MissionSettings       settings = volume ? volume->GetSettings() : MissionSettings();

    if (!settings.MovieBeforeClose.empty())
        gData.Cons->Execute(Lines::ChoosePlayMovie(settings.MovieBeforeClose));
    if (WillBePlayed(settings.SceneBeforeClose)) {
        Fade::Out(Fade::UsualTime);  // while it is loaded: it puts everybody in his place, and brings the picture back
        HideFlagsOf(&mission);
        PlayClosingScene(settings.SceneBeforeClose);
    }
    gData.Cons->InterpretLine(Lines::MissionSoonToBeCleaned(mission.GetRecord()));

    // SaveByItself really saves, so these lines have to stay in this order and run once. With
    // AskForSaveAfter nothing is saved here; that comes later, through PostponeResultMenu.
    const bool isSavedNow = IsToldAsStory() && !settings.AskForSaveAfter && mission.Record;
    const bool isSaved    = isSavedNow && SaveByItself(*mission.Record);
    const bool hasFailed  = isSavedNow && !isSaved && GetTextWhenSaved(*mission.Record) >= 0;
    const bool asks       = (GetMissionTypeEntry(mission.Type).AsksSave || settings.AskForSave) && !settings.DontAskForSave;
    // DontAskForSave beats both wishes for a question, but not a save that has failed: then the
    // menu comes all the same, so that the player can try again.
    const bool showsMenu  = !isSaved && IsToldAsStory() && !settings.AskForSaveAfter && (asks || hasFailed);
    if (showsMenu) {
        const MenuMode menu = mission.GetResultMenu();
        gData.Cons->InterpretLine(AskResultMenu(mission.Record, menu));
        if (menu != MenuMode::LevelSuccess && menu != MenuMode::GameWon)
            OfferHeroTalk(TalkEvent::AfterReward);
    }
    // Comes after the scene lines have been sent, and before the line that continues.
    if (volume) {
        volume->ResetAbandonAnims();
        volume->PlayWinAnims(false);
    }
    if (!showsMenu)  // else the menu sends this line when it closes
        gData.Cons->InterpretLine(Lines::ContinueAfterMission(mission.GetRecord()));
}

void MissionManager_G::FailMission(Mission* mission, bool ask)
{
    if (!mission)
        return;
    ScriptMgr().MusicMgr->PlayJingle(Jingle::Failed);
    GameLogicAgent_G* const logic = ScriptMgr().GetGameLogicAgent();
    if (!logic)
        return;

    const MissionVolumeAgent_G* const volume = mission->GetVolume();
    ResultRecord                             = nullptr;  // the menu enters it
    // One of three ways: the menu, the end of the turn for one who gave up in a cup, or straight
    // on. A volume with FailureAfterContinue gets no menu here even when one is asked for.
    if (ask && !(volume && volume->GetSettings().FailureAfterContinue))
        logic->OpenGameMenu(0, mission->GetFailureMenu(), MenuParams::Of(ReferenceOf(*mission)));
    else if (mission->GivenUp && Mode == PlayMode::Championship)
        EndLostTurn(mission->Record);
    else
        gData.Cons->InterpretLine(Lines::ContinueAfterMission(mission->GetRecord()));
}

void MissionManager_G::EndLostTurn(const MissionRecord* record)
{
    // Without a championship under way there is nothing to enter, but the menu still comes.
    if (ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetCurrent())
        championship->RecordLostRound();
    gData.Cons->InterpretLine(Lines::AskMenuSave(record, "MENU_CHAMPNEXTPLAYER"));
}

void MissionManager_G::AskPendingMenus()
{
    // The record is taken out first, so one result is handled once. The menu is asked for only
    // when the mission couldn't be saved by itself.
    if (const MissionRecord* const record = std::exchange(PendingSaveRecord, nullptr); record && !SaveByItself(*record))
        gData.Cons->InterpretLine(AskResultMenu(record, PendingMenu));
    if (const MissionRecord* const record = std::exchange(PendingFailureRecord, nullptr))
        gData.Cons->InterpretLine(Lines::AskFailureMenu(record));
    // Lines that ContinueAtVolume held back behind the menus. The list is emptied by the exchange
    // before they are sent, so a line that is added meanwhile waits for the next call.
    for (const std::string& line : std::exchange(AfterPendingMenus, {}))
        gData.Cons->InterpretLine(line);
}

// ---- Continuation ----------------------------------------------------------------------------------------------------

void MissionManager_G::ContinueAfterMission(MissionRecord* record)
{
    Mission* const mission = FindMission(record);
    if (!mission)
        return;
    // Lifted first, since the steps below may set it again when they send the player somewhere.
    Transition                  = false;
    mission->AwaitsContinuation = false;
    ScriptMgr().Unlocks->Announce();

    const MissionVolumeAgent_G* const volume   = mission->GetVolume();
    const MissionSettings             settings = volume ? volume->GetSettings() : MissionSettings();
    // With its last part a mission ends in the dark, and sends somebody on: nobody else is loaded for that moment.
    const bool endsAnother = mission->Won && IsPartOfRunningMission(record) && AnyHandlesLevelFade()
                          && ScriptMgr().FindLevelByName(mission->GetNextLevelName()) == ScriptMgr().CurrentLevel.Get();
    // Four ways on: without a volume only automatic starts are looked for; a replay may go back to
    // the menu; the last part of a larger mission stays in the dark and moves nobody; all others
    // take what their volume says.
    if (!volume) {
        gData.Cons->InterpretLine(Lines::CheckAutoStart());
    } else if (settings.ReplayEndsInMenu && Mode == PlayMode::Replay) {
        gData.Cons->InterpretLine(Lines::BackToMenu());
        RemoveMission(*mission, false);
        return;
    } else if (endsAnother) {
        Fade::Out(0);
    } else {
        ContinueAtVolume(*mission, settings, GetDefineText(volume->GetNode().Get(), "DUMMYEND"));
    }

    if (IsReplayMode() && mission->Won) {
        // In a replay the win goes into the results, and only that part of the game is saved, not
        // the place in the story.
        record->RecordResult();
        ScriptMgr().SaveSlots->SavePartOfGame(SavePart::Results);
    }
    if (mission->Won && settings.PlaysAddedTo)
        settings.PlaysAddedTo->PlayCount += settings.PlaysAdded;
    // After a win the mission itself decides whether it leaves the list. After a failure it stays,
    // so that it can be tried again, unless the player gave up or the volume wants no question.
    if (mission->Won ? mission->RemoveAfterWin() : mission->GivenUp || settings.DontAskForSave)
        RemoveMission(*mission, false);
    // The mission may be gone by now. This relies on endsAnother, which was worked out while it
    // was still there.
    if (Player_G* const player = ScriptMgr().GetPlayer(); endsAnother && player)
        NotifyPlayerAdded(*player);  // who stays counts as back
}

void MissionManager_G::ContinueAtVolume(Mission& mission, const MissionSettings& settings, const std::string& endDummy)
{
    // A destination comes before the DUMMYEND: the dummy is used only when no next level is named.
    // Either one makes movesPlayer true, and then the films are put behind a fade to black, so
    // that the old place isn't seen again before he is moved.
    const bool hasDestination = !mission.GetNextLevelName().empty();
    const bool movesPlayer    = hasDestination || !endDummy.empty();

    if (!settings.MovieAfterClose.empty()) {
        if (movesPlayer)
            gData.Cons->Execute(Lines::StartFadeToBlack());
        gData.Cons->Execute(Lines::ChoosePlayMovie(settings.MovieAfterClose));
    }
    // The scene follows a win only, while the films around it are also shown after a failure, if
    // the volume names them.
    if (WillBePlayed(settings.SceneAfterClose) && mission.Won)
        PlayClosingScene(settings.SceneAfterClose);
    if (!settings.MovieAfterScene.empty()) {
        if (movesPlayer)
            gData.Cons->InterpretLine(Lines::StartFadeToBlack(0));
        gData.Cons->InterpretLine(Lines::ChoosePlayMovie(settings.MovieAfterScene));
    }
    if (!settings.MovieOfNextLevel.empty())
        LevelAgent().Movie = settings.MovieOfNextLevel;

    const bool leavesLevel = hasDestination && GoToDestination(mission, settings);
    if (!hasDestination && !endDummy.empty()) {
        Transition = true;
        gData.Cons->Execute(Lines::StartFadeToBlack(0));
        gData.Cons->InterpretLine(Lines::GotoDummyName(endDummy));
    }

    if (!movesPlayer)
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());  // the mission may have ended on black

    // Has to come before the first use of begin, which looks at the pending records to learn
    // whether a menu comes first.
    if (settings.AskForSaveAfter)
        PostponeResultMenu(mission, leavesLevel);
    const auto begin = [&](const std::string& next) {  // its first words come after the result
        // In another level the line waits for its start, behind a pending menu it waits for
        // AskPendingMenus, and otherwise it is sent now. Sent at once in the first two cases, the
        // next mission would begin before the level or the result.
        if (leavesLevel)
            LevelAgent().QueueAtLevelStart(next);
        else if (PendingSaveRecord || PendingFailureRecord)
            AfterPendingMenus.push_back(next);
        else
            gData.Cons->InterpretLine(next);
    };
    if (settings.Follower && mission.Won)
        begin(Lines::StartMissionVolume(settings.Follower));
    if (!leavesLevel)
        begin(Lines::CheckAutoStart());
}

bool MissionManager_G::IsAboutToLeave() const
{
    // Looks for a mission whose volume moves the player and whose continuation is still waiting in
    // the console. Once that line has been taken from there, it no longer counts.
    return std::ranges::any_of(Missions, [](const auto& mission) {
        const MissionVolumeAgent_G* const volume = mission->GetVolume();
        const bool                        movesPlayer =
            volume && (!mission->GetNextLevelName().empty() || !GetDefineText(volume->GetNode().Get(), "DUMMYEND").empty());
        return movesPlayer && gData.Cons->IsCommandPending(Lines::ContinueAfterMission(mission->GetRecord()));
    });
}

/// True when it lies in another level.
bool MissionManager_G::GoToDestination(Mission& mission, const MissionSettings& settings)
{
    const MissionDestination destination  = mission.GetDestination();
    const LevelData_G* const level        = ScriptMgr().FindLevelByName(destination.Level);
    const bool               hasCharacter = IsCharacter(destination.Character);
    Transition                            = true;

    // A name that no level has is handled like the current level: the player is moved within it,
    // and the answer is false.
    if (level && level != ScriptMgr().CurrentLevel.Get()) {
        if (!settings.MovieBetweenLevels.empty())
            ScriptMgr().NextLevelMovie = settings.MovieBetweenLevels;
        gData.Cons->InterpretLine(Lines::StartFadeToBlack(0));
        gData.Cons->InterpretLine(hasCharacter ? Lines::PlayLevel(destination.Level, destination.Character, destination.StartPoint)
                                               : Lines::PlayLevel(destination.Level));
        LevelChangeRecord = mission.Record;
        return true;
    }

    gData.Cons->Execute(Lines::StartFadeToBlack(0));
    // If nobody new has to come, the hero is only set down at the dummy of the start point.
    // Otherwise the new character is brought in there, and the picture has to be brought back for
    // him.
    if (!hasCharacter || ScriptMgr().IsCharacterLoaded(destination.Character)) {
        gData.Cons->InterpretLine(Lines::GotoDummyName("Plot1" + destination.StartPoint));
    } else {
        ScriptMgr().ReplacePlayer(destination.Character, destination.StartPoint);
        if (!mission.Won || !IsPartOfRunningMission(mission.Record) || !AnyHandlesLevelFade())  // else a scene follows in the dark
            gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
    }
    return false;
}

void MissionManager_G::PostponeResultMenu(Mission& mission, bool leavesLevel)
{
    if (mission.Won) {
        PendingMenu = mission.GetResultMenu();
        // The end of the whole game is kept apart from the other results, with its own flag and
        // record, and isn't put with the menus that AskPendingMenus sends.
        if (PendingMenu == MenuMode::GameWon) {
            GameWonPending = true;
            GameWonRecord  = mission.Record;
        } else if (leavesLevel) {
            LevelAgent().QueueAtLevelStart(AskResultMenu(mission.Record, PendingMenu));  // before the scene of his arrival
        } else {
            // Only noted here. AskPendingMenus first tries to save without a question, and
            // ContinueAtVolume holds its next lines back as long as this is set.
            PendingSaveRecord = mission.Record;
        }
    } else if (!mission.GivenUp && !mission.SkipsFailureMenu() && mission.Record != ResultRecord) {  // once is enough
        PendingFailureRecord = mission.Record;
    } else {
        // Nothing has been put off, so there is no need to have the interfaces looked at again.
        return;
    }
    gData.Cons->InterpretLine(Lines::UpdateInterfaceToBeDraw());
}
