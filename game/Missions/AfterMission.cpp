/*
 * Leads the game from a won mission to whatever comes next. Begin starts a cheer or closes the
 * mission at once. Update carries the cheer on until EndCheer closes the missions won meanwhile.
 * Closing in the story plays the last movie and scene and saves or asks for a menu; then GoOn
 * queues one console line that continues the mission. Continue moves the player if need be,
 * settles postponed results, starts what follows and may remove the mission. Much of this is
 * handed to the console as lines, so their order matters, and the stage in Now tells how far
 * things have come.
 */
#include "Missions/AfterMission.h"

#include "Animation/AnimFrame_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Calm.h"
#include "Flow/GameInput.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_TimeCount.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Carrying.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/MissionRecord.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Progress/UnLock_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Names.h"

using Mission = MissionTemplate_G;

namespace {

// On a raft this is handed over as the length of the gesture. On the ground SetState takes no
// length, so IsCheeringOrSulking compares it with the state time.
constexpr float SulkTime = 2;  // seconds

MissionManager_G& Missions()
{
    return MissionManager_G::Get();
}

LevelAgent_G& LevelAgent()
{
    return *ScriptMgr().LevelAgent.Get();
}

std::string AskResultMenu(const MissionRecord* record, MenuMode menu)
{
    const char* const name = menu == MenuMode::LevelSuccess ? "MENU_LEVELSUCCESS" : menu == MenuMode::GameWon ? "MENU_GAMEWON" : "";
    return Lines::AskMenuSave(record, name);
}

void PlayClosingScene(const CutSceneCue& scene)
{
    const CutSceneEntry* const entry = ScriptMgr().GetCutSceneEntry({}, scene.Name);
    // Only a scene that runs inside the game gets the strip, and it must be asked for before the
    // scene. Without an entry the scene is still requested, just without a strip.
    if (entry && entry->Mode == CutSceneMode::InGame)
        gData.Cons->InterpretLine(Lines::StartStrip());
    PlayLevelScene(scene);
}

/// Somebody may stand in one of them.
void HideFlagsOf(const Mission* mission)
{
    // Used at the start of a cheer and again before a closing scene, because a mission can reach
    // its scene without any cheer. A null mission or one without a volume changes nothing.
    if (const MissionVolumeAgent_G* const volume = mission ? mission->GetVolume() : nullptr)
        MissionVolumeAgent_G::SetNodeGroupHidden(volume->GetSons().ShownByMission.Get(), true);
}

/// In a cup, hundredths of a second behind the best of the others.
int GetLag(const MissionRecord& turn)
{
    // Outside a cup the lag is 0 as well, and UpdateCheer takes 0 as a reason to cheer, not to
    // sulk.
    const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns();
    return championship ? championship->GetLag(turn.CurrentTime) : 0;
}

/// What moves when it is won, like the basket that fills; seen from above.
std::optional<Vec3f> FindWork(const Mission* mission)
{
    const MissionVolumeAgent_G* const volume = mission ? mission->GetVolume() : nullptr;
    const Node_K* const               node   = volume ? volume->GetSons().Win.Node.Get() : nullptr;
    const auto* const                 win    = node ? dynamic_cast<const CollisionVol_K*>(node->Object) : nullptr;
    if (!win)
        return {};
    // The first animation that has a node decides, and later ones are not looked at. With none the
    // result is empty, and ShowWork then leaves hero and camera alone.
    for (const LinkTo<AnimFrame_K>& anim : win->Anims)
        if (anim && anim->GetNode())
            return anim->GetNode()->GetWorldPosition();
    return {};
}

/// One who cheers beside his work turns so that both are seen.
void ShowWork(CreaturesMove_G& hero, CameraMove_G* camera, const std::optional<Vec3f>& work)
{
    constexpr float beside = 1;

    // The difference is flattened before it is measured, so work high above him can still count as
    // beside him. The camera moves first, since its answer is what he turns to.
    if (camera && work && Flat(*work - hero.GetPosition()).GetNorm() < beside)
        hero.FaceTowards(camera->GoWhereHeIsSeenWhole(work));
}

/// In place of a cheer, with his face to the camera. For as long as others cheer: who has beaten him waits.
bool TrySulk(const Player_G& player)
{
    CreaturesMove_G& hero = *player.GetCreatureMover();
    if (hero.GetState() == State::Raft) {
        hero.GestureOnRaft(Anim::CookStopped, SulkTime);
        return true;
    }
    // Refused before anything has been changed, so UpdateCheer can simply try again in the next
    // frame while its patience lasts.
    if (!hero.HasStateFlags(StateFlag::FollowsSlope) || hero.GetCarried())
        return false;
    if (CameraMove_G* const camera = player.GetCamera())
        hero.FaceTowards(camera->GoWhereHeIsSeenWhole());
    // This animation is also the mark by which IsCheeringOrSulking later tells a sulk from a
    // cheer, as both use the same state.
    hero.StaticActionAnim = Anim::CookStopped;
    hero.SetState(State::StaticAction);
    return true;
}

/// Until he presses something that was no longer meant for the game.
bool IsReading(const Player_G& player, int text)
{
    using enum InputAction;
    constexpr float       stillPlaying = 2.5f;  // seconds after the cheer
    constexpr InputAction goOn[]       = { Jump, Fight, Context, MenuValid, Up, Down, Left, Right };

    const bool isPressed = std::ranges::any_of(goOn, [&](InputAction action) { return player.GetInputAction(action).Pressed; });
    // An early press is not remembered: one at 1 second of the current state is ignored, and it
    // takes another after 2.5 seconds to end the reading. It also ends by itself once the text is
    // no longer told.
    return ScriptMgr().Hud->IsStillTold(text) && !(isPressed && player.GetCreatureMover()->GetStateTime() > stillPlaying);
}

// A cheer counts for as long as its state lasts, but a sulk only up to SulkTime, even if the state
// goes on. On a raft the state is a different one, so there the remaining gesture time decides.
bool IsCheeringOrSulking(const CreaturesMove_G& hero)
{
    if (hero.GetState() == State::StaticAction)
        return hero.StaticActionAnim != Anim::CookStopped || hero.GetStateTime() <= SulkTime;
    return hero.Raft.GestureTime > 0;
}

/// Where the volume puts the player once it is over; empty: nowhere.
std::string GetEndDummy(const Mission& mission)
{
    const MissionVolumeAgent_G* const volume = mission.GetVolume();
    return volume ? GetDefineText(volume->GetNode().Get(), "DUMMYEND") : std::string();
}

// GoOn asks this to hold the dark early, and ContinueAtVolume asks it again to decide about the
// picture, so both must get the same answer. The name of a next level counts only if the mission
// has a volume.
bool MovesPlayer(const Mission& mission)
{
    return mission.GetVolume() && (!mission.GetNextLevelName().empty() || !GetEndDummy(mission).empty());
}

/// With "SAVESBYITSELF <text>" the game is saved after a success, and that text tells of it: a job among others isn't worth a
/// question. Below 0 for others, and for who has no place for his game yet: he may be asked.
int GetTextWhenSaved(const MissionRecord& record)
{
    // One negative value stands for three cases: no volume, no current save slot, or a volume
    // without the rule. Callers must compare with 0, because 0 itself passes as a text.
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&record);
    return volume && ScriptMgr().GameMgr->GetCurrentSaveSlot()
             ? static_cast<int>(GetDefineNumber(volume->GetNode().Get(), Rule::SavesByItself, -1))
             : -1;
}

/// False when the menu must ask: also to try again, after a save that has failed.
bool SaveByItself(const MissionRecord& record)
{
    constexpr float noticeTime = 3;  // seconds

    const int text = GetTextWhenSaved(record);
    // The text has to be tested first: it is 0 or more only when a current save slot exists, and
    // the second half dereferences that slot.
    if (text < 0
        || ScriptMgr().SaveSlots->SaveImageToSlot(*ScriptMgr().GameMgr->GetCurrentSaveSlot(), SavePart::Everything) != SaveResult::Done)
        return false;
    LevelAgent().SetTextValue(K_NameCrc("runtime"), FormatBestTime(record.CurrentTime));
    // What he is to do next matters more.
    GlobalInGameDatas_G& hud = *ScriptMgr().Hud.Get();
    hud.IsBeingTold() ? hud.ShowNews(text, noticeTime) : hud.ShowNotice(text, noticeTime);
    return true;
}

}  // namespace

AfterMission& AfterMission::Get()
{
    return Missions().After;
}

void AfterMission::Update(float dt, bool isBlocked)
{
    if (Now == Stage::Cheering)
        UpdateCheer(dt);
    // Both wait until he can act, and either one being due is enough to call the pair, since each
    // returns by itself when it has nothing to do. The block holds back only the late cards;
    // cheer, way and task go on regardless.
    if ((CheeredAt || IsTaskDue) && CanHeActNow()) {
        ShowWayOn();
        TellTask();
    }
    if (!isBlocked)
        ShowLateCards();
}

// Holds the dark until End lets it go, so each journey begun here needs End to be called when it
// is over.
void AfterMission::Move()
{
    Now = Stage::Moving;
    Fade::Hold(Dark::Journey);
}

void AfterMission::End()
{
    // A cheer under way is not cut off by the end of a journey, but the dark is let go in either
    // case.
    if (Now != Stage::Cheering)
        Now = Stage::Playing;
    Fade::LetGo(Dark::Journey);
}

// ---- Cheering ----------------------------------------------------------------------------------------------------------

/// Without a cheer where a scene tells of the success, and after a part of a mission that still runs.
void AfterMission::Begin(Mission& won)
{
    constexpr float patience = 1;

    GlobalInGameDatas_G&             hud    = *ScriptMgr().Hud.Get();
    const MultiGameToBePlayed* const match  = MultiGameToBePlayed::GetMatch();
    // Without a match the winner is player 0. A negative winner, possible only in a match, leads
    // straight to Close below, as there is nobody to cheer.
    const int                        winner = match ? match->FindWinner() : 0;
    const bool                       isPart = Missions().IsPartOfRunningMission(won.Record);

    ScriptMgr().MusicMgr->PlayJingle(Jingle::Success);
    // A second success during a cheer gets no cheer of its own: it joins the list, and EndCheer
    // closes both. A part of a running mission doesn't wait; it is closed further down while the
    // cheer goes on.
    if (Now == Stage::Cheering && won.Record && !isPart)
        return Cheer.Missions.push_back(won.Record);
    hud.CloseInGameText();  // who cheers needs no more advice
    if (Now != Stage::Cheering)
        Now = Stage::Closing;
    if (isPart)
        return CloseInStory(won);

    const bool hasScene    = Missions().IsToldAsStory() && won.GetVolume() && WillBePlayed(won.GetVolume()->GetSettings().SceneBeforeClose);
    const bool isHeUnseen  = hud.IsCoveringPicture() || Fade::AreBandsOpen();  // or a scene has just ended
    const auto* const race = dynamic_cast<const Mission_TimeCount*>(&won);
    const bool        isTooSlow = Missions().IsToldAsStory() && race && race->IsTooSlow();
    // A mission without a record can't cheer, because the cheer keeps records and finds its
    // missions by them when it ends.
    if (!won.Record || hasScene || isHeUnseen || winner < 0 || isTooSlow)
        return Close(won);
    // Reached only when no cheer is running: during one, each path above has returned, so the list
    // of missions assigned here never overwrites one still waiting to be closed.
    Now   = Stage::Cheering;
    Cheer = { .Missions = { won.Record }, .Player = winner, .Patience = patience };
    if (Missions().GetPlayMode() == PlayMode::Championship || dynamic_cast<const MiniGame*>(&won))
        TellTimeOfTurn(won);
    else if (GetTextWhenSaved(*won.Record) >= 0 || won.GetResultMenu() == MenuMode::LevelSuccess)  // no dialog will praise him at once
        hud.ShowResult(TextId::MissionWon);
}

void AfterMission::SetTrophy(IT_Carrying& thing)
{
    thing.Deliver();
    Trophy = &thing;
}

// Taking the handle out first makes a second call harmless. Close comes through here, but a part
// of a running mission goes directly to CloseInStory, so the trophy stays in place then.
void AfterMission::PutTrophyAway()
{
    IT_Carrying* const trophy = std::exchange(Trophy, {}).Get();
    if (!trophy || !trophy->GetNode())
        return;
    trophy->Throw(false, false);
    trophy->GetNode()->RemoveFromWorld(true);
}

void AfterMission::TellTimeOfTurn(const Mission& mission)
{
    // Elsewhere a dialog tells it, with the result.
    const bool isToldNow = mission.Record && (Missions().GetPlayMode() == PlayMode::Championship || GetTextWhenSaved(*mission.Record) >= 0);
    if (!isToldNow)
        return;
    const int lag = GetLag(*mission.Record);  // the best time is beside it
    char      behind[16]{};
    // The lag is in hundredths: 1234 becomes " (+12.34)" and 105 becomes " (+1.05)", the padding
    // keeping the zero. Without a lag the buffer stays empty and only the time is told.
    if (lag > 0)
        std::snprintf(behind, sizeof behind, " (+%d.%02d)", lag / 100, lag % 100);
    LevelAgent().SetTextValue(K_NameCrc("runtime"), FormatBestTime(mission.Record->CurrentTime) + behind);
    const ChampionshipToBePlayed* const cup   = ChampionshipToBePlayed::GetInTurns();
    const std::string                   rival = cup && lag == 0 ? cup->GetBestBefore() : "";
    // Written even when empty, so that a name from an earlier turn doesn't remain. The same
    // emptiness then selects the plain text instead of the one about a beaten rival.
    LevelAgent().SetTextValue(K_NameCrc("rival"), rival);
    ScriptMgr().Hud->ShowResult(rival.empty() ? TextId::TimeOfTurn : TextId::RivalBeaten);
}

// Runs each frame in stages: wait while he cheers or sulks, try to begin until patience runs out,
// let him read, perhaps cheer once more, then release him and close the missions. Without a hero
// it falls through to EndCheer at once.
void AfterMission::UpdateCheer(float dt)
{
    constexpr float inTheAir = 10;  // times as long it waits for him there

    const Player_G* const  winner = ScriptMgr().GetPlayer(Cheer.Player);
    CreaturesMove_G* const hero   = winner ? winner->GetCreatureMover() : nullptr;
    if (hero && IsCheeringOrSulking(*hero))
        return;
    // Begin grants 1 second. On the ground that lasts 1 second, but while he is coming down only a
    // tenth of each frame is taken off, so he has up to 10 seconds to land.
    Cheer.Patience -= hero && hero->IsComingToGround() ? dt / inTheAir : dt;
    // At her table the cook has cheered before. In a cup there is still her time to be read.
    const bool hasCheered = hero && hero->GetState() == State::StaticWait && Missions().GetPlayMode() != PlayMode::Championship;
    if (hero && !Cheer.HasBegun && !hasCheered && Cheer.Patience > 0) {
        const Mission* const won    = Missions().FindMission(Cheer.Missions.front());
        const bool           isCook = dynamic_cast<const MiniGame*>(won);
        HideFlagsOf(won);
        // The first mission of the list decides between cheer and sulk. A cook cheers whatever the
        // lag; anybody else sulks if the cup shows him behind. When the attempt is refused,
        // HasBegun stays false and the next frame tries again.
        Cheer.HasBegun = isCook || GetLag(*Cheer.Missions.front()) == 0 ? hero->TryCheer() : TrySulk(*winner);
        // Only in the story is the spot kept, for ShowWayOn to compare with where he stands once
        // he is free.
        if (Cheer.HasBegun && Missions().IsToldAsStory())
            CheeredAt = hero->GetPosition();
        if (Cheer.HasBegun)
            ShowWork(*hero, winner->GetCamera(), FindWork(won));
        // The others sulk only in the frame in which the winner's own gesture begins. Whether they
        // manage it is not looked at, so one who can't just then is not asked again.
        for (int other = 0; Cheer.HasBegun && MultiGameToBePlayed::GetMatch() && ScriptMgr().GetPlayer(other); ++other)
            if (other != Cheer.Player)
                TrySulk(*ScriptMgr().GetPlayer(other));
        return;
    }
    if (hero && Cheer.HasBegun && IsReading(*winner, Cheer.Praise))
        return;
    const Mission* const first     = Missions().FindMission(Cheer.Missions.front());
    const bool           winsLevel = first && first->GetResultMenu() == MenuMode::LevelSuccess;
    // The exchange stands last so that the encore is used up only when all other conditions hold.
    // After it has played, the same path is taken again, the flag is set, and the cheer can end.
    if (hero && Cheer.HasBegun && hero->GetState() == State::StaticWait && winsLevel && !std::exchange(Cheer.IsEncore, true)) {
        hero->StaticActionAnim = Anim::Won;
        return hero->SetState(State::StaticAction);
    }
    // Only the waiting state left by the cheer is undone; if he has got into some other state
    // meanwhile, that one is kept.
    if (hero && Cheer.HasBegun && hero->GetState() == State::StaticWait)
        hero->SetState(State::Wait);
    EndCheer();
}

void AfterMission::EndCheer()
{
    Now = Stage::Playing;
    ScriptMgr().Hud->CloseInGameText();  // what he was told while he cheered doesn't come back after the scene that follows
    // The list is emptied before any mission is closed. Records are looked up afresh, so a mission
    // that has gone or is no longer won since its cheer is passed over. Closing is set only if at
    // least one remains.
    for (const MissionRecord* const record : std::exchange(Cheer.Missions, {}))
        if (Mission* const won = Missions().FindMission(record); won && won->Won) {
            Now = Stage::Closing;
            Close(*won);
        }
}

// ---- Closing -----------------------------------------------------------------------------------------------------------

void AfterMission::Close(Mission& mission)
{
    PutTrophyAway();
    if (Missions().IsToldAsStory())
        return CloseInStory(mission);

    const PlayMode mode = Missions().GetPlayMode();
    // For a play mode other than Extra and Championship this line is all that happens here outside
    // the story.
    gData.Cons->InterpretLine(Lines::MissionSoonToBeCleaned(mission.GetRecord()));
    if (mode == PlayMode::Extra) {
        if (MultiGameToBePlayed::GetMatch() && ScriptMgr().CurrentLevel) {  // one view for all, which stays dark until they have met there
            Fade::Out(0);
            gData.Cons->InterpretLine(Lines::SwitchGameToMono(ScriptMgr().CurrentLevel->Code));
        }
        gData.Cons->InterpretLine(Lines::AskMenuSave(mission.GetRecord(), "MENU_MINIGAMESUCCESS"));
    } else if (mode == PlayMode::Championship) {
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
        // The round is recorded before the menu is asked for, so the menu meets a cup that already
        // contains this result.
        if (ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetCurrent())
            championship->RecordRoundResult();
        gData.Cons->InterpretLine(Lines::AskMenuSave(mission.GetRecord(), "MENU_CHAMPNEXTPLAYER"));
    }
}

void AfterMission::CloseInStory(Mission& mission)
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

    // The story is tested again because Begin sends parts of a running mission here in whatever
    // mode is played. With AskForSaveAfter nothing is saved or asked now; PostponeCard takes care
    // of it later.
    const bool isSavedNow = Missions().IsToldAsStory() && !settings.AskForSaveAfter && mission.Record;
    const bool isSaved    = isSavedNow && SaveByItself(*mission.Record);
    // Tells a save that was tried and failed from a mission that never saves by itself. A failure
    // brings up the menu even with DontAskForSave, which only suppresses the ordinary question.
    const bool hasFailed  = isSavedNow && !isSaved && GetTextWhenSaved(*mission.Record) >= 0;
    const bool asks       = (GetMissionTypeEntry(mission.Type).AsksSave || settings.AskForSave) && !settings.DontAskForSave;
    const bool showsMenu  = !isSaved && Missions().IsToldAsStory() && !settings.AskForSaveAfter && (asks || hasFailed);
    if (showsMenu) {
        const MenuMode menu = mission.GetResultMenu();
        gData.Cons->InterpretLine(AskResultMenu(mission.Record, menu));
        if (menu != MenuMode::LevelSuccess && menu != MenuMode::GameWon)
            OfferHeroTalk(TalkEvent::AfterReward);
    }
    if (volume) {
        volume->ResetAbandonAnims();
        volume->PlayWinAnims(false);
    }
    if (!showsMenu)  // else the menu does so when it closes
        GoOn(mission.Record);
}

void AfterMission::GoOn(const MissionRecord* record)
{
    Mission* const mission = Missions().FindMission(record);
    // Due turns into Queued just once, so a second call for the same mission, from here or from a
    // closing menu, can't queue its continuation twice.
    if (!mission || mission->Next != Mission::Continuation::Due)
        return;
    mission->Next = Mission::Continuation::Queued;
    gData.Cons->InterpretLine(Lines::ContinueAfterMission(record));
    // The dark is held already now, not only when the queued line gets its turn, so the journey is
    // prepared before Continue runs.
    if (MovesPlayer(*mission))
        Get().Move();
}

// A won mission counts as closing while it is Due and also while it is Queued; only Continue,
// which sets None, takes it out.
bool AfterMission::IsAnyClosing()
{
    return Missions().FindFirst([](const Mission& mission) { return mission.Won && mission.Next != Mission::Continuation::None; });
}

// ---- Moving, or playing on ---------------------------------------------------------------------------------------------

void AfterMission::Continue(MissionRecord* record)
{
    Mission* const mission = Missions().FindMission(record);
    // The line has waited in the console, and the mission may have been removed by then.
    if (!mission)
        return;
    mission->Next = Mission::Continuation::None;
    // Must follow the reset above, or this mission would count as still closing itself. Moving is
    // left alone, since GoOn may have set it and End is to finish it.
    if (Now == Stage::Closing && !IsAnyClosing())
        Now = Stage::Playing;
    ScriptMgr().Unlocks->Announce();

    const MissionVolumeAgent_G* const volume   = mission->GetVolume();
    const MissionSettings             settings = volume ? volume->GetSettings() : MissionSettings();
    // With its last part a mission ends in the dark, and sends somebody on: nobody else is loaded for that moment.
    const bool endsAnother = mission->Won && Missions().IsPartOfRunningMission(record) && Missions().AnyHandlesLevelFade()
                          && ScriptMgr().FindLevelByName(mission->GetNextLevelName()) == ScriptMgr().CurrentLevel.Get();
    if (!volume) {
        gData.Cons->InterpretLine(Lines::CheckAutoStart());
    } else if (settings.ReplayEndsInMenu && Missions().GetPlayMode() == PlayMode::Replay) {
        if (mission->Won && settings.AskForSaveAfter) {  // what was put off comes now: his time, and another try
            // The mission is not removed on this path, as the menu still refers to its record; on
            // the other path it goes at once. Both leave before anything below is recorded or
            // counted.
            gData.Cons->InterpretLine(Lines::AskMenuSave(record, "MENU_MINIGAMESUCCESS"));
        } else {
            gData.Cons->InterpretLine(Lines::BackToMenu());
            Missions().RemoveMission(*mission, false);
        }
        return;
    } else if (endsAnother) {
        Fade::Out(0);
    } else {
        ContinueAtVolume(*mission, settings);
    }

    if (Missions().IsReplayMode() && mission->Won) {
        // The result has to be in the record before that part of the game is saved, or the slot
        // would get the old one.
        record->RecordResult();
        ScriptMgr().SaveSlots->SavePartOfGame(SavePart::Results);
    }
    if (mission->Won && settings.PlaysAddedTo)
        settings.PlaysAddedTo->PlayCount += settings.PlaysAdded;
    // The condition after the colon is taken as a whole: a won mission goes by RemoveAfterWin
    // alone, while an unwon one is removed if it was given up or has DontAskForSave. Nothing below
    // touches the mission any more; endsAnother was worked out before.
    if (mission->Won ? mission->RemoveAfterWin() : mission->GivenUp || settings.DontAskForSave)
        Missions().RemoveMission(*mission, false);
    if (Player_G* const player = ScriptMgr().GetPlayer(); endsAnother && player)
        Missions().NotifyPlayerAdded(*player);  // who stays counts as back
}

void AfterMission::ContinueAtVolume(Mission& mission, const MissionSettings& settings)
{
    const std::string endDummy       = GetEndDummy(mission);
    const bool        hasDestination = !mission.GetNextLevelName().empty();
    const bool        movesPlayer    = MovesPlayer(mission);

    if (!settings.MovieAfterClose.empty()) {
        if (movesPlayer)
            gData.Cons->Execute(Lines::StartFadeToBlack());
        gData.Cons->Execute(Lines::ChoosePlayMovie(settings.MovieAfterClose));
    }
    // The scene belongs to a success only, whereas the movies before and after it also follow a
    // mission that was not won.
    if (WillBePlayed(settings.SceneAfterClose) && mission.Won)
        PlayClosingScene(settings.SceneAfterClose);
    if (!settings.MovieAfterScene.empty()) {
        if (movesPlayer)
            gData.Cons->InterpretLine(Lines::StartFadeToBlack(0));
        gData.Cons->InterpretLine(Lines::ChoosePlayMovie(settings.MovieAfterScene));
    }
    if (!settings.MovieOfNextLevel.empty())
        LevelAgent().Movie = settings.MovieOfNextLevel;

    // Stays false for a destination in the current level. A destination takes precedence over the
    // volume's end dummy, which is used only when no next level is named.
    const bool leavesLevel = hasDestination && GoToDestination(mission, settings);
    if (!hasDestination && !endDummy.empty()) {
        Move();
        gData.Cons->Execute(Lines::StartFadeToBlack(0));
        gData.Cons->InterpretLine(Lines::GotoDummyName(endDummy));
    }

    // When he is moved the picture is not brought back here, but left to the journey.
    if (!movesPlayer)
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());  // the mission may have ended on black

    // Has to come before the lines below, because they look for the card that may be added here.
    if (settings.AskForSaveAfter)
        PostponeCard(mission, leavesLevel);
    // A line goes to the start of the next level, onto the last waiting card, or straight to the
    // console. Leaving is tested first, since a card may be waiting even then, and the line would
    // otherwise be given in the wrong level.
    const auto begin = [&](const std::string& next) {  // its first words come after the result
        if (leavesLevel)
            LevelAgent().QueueAtLevelStart(next);
        else if (IsCardDue())
            LateCards.back().Lines.push_back(next);
        else
            gData.Cons->InterpretLine(next);
    };
    if (settings.Follower && mission.Won)
        begin(Lines::StartMissionVolume(settings.Follower));
    if (!leavesLevel)
        begin(Lines::CheckAutoStart());
}

/// True when it lies in another level.
bool AfterMission::GoToDestination(Mission& mission, const MissionSettings& settings)
{
    const MissionDestination destination  = mission.GetDestination();
    const LevelData_G* const level        = ScriptMgr().FindLevelByName(destination.Level);
    const bool               hasCharacter = IsCharacter(destination.Character);
    Move();

    // A name that matches no level is treated like the current one: he stays and is put at a start
    // point there.
    if (level && level != ScriptMgr().CurrentLevel.Get()) {
        if (!settings.MovieBetweenLevels.empty())
            ScriptMgr().NextLevelMovie = settings.MovieBetweenLevels;
        gData.Cons->InterpretLine(Lines::StartFadeToBlack(0));
        gData.Cons->InterpretLine(hasCharacter ? Lines::PlayLevel(destination.Level, destination.Character, destination.StartPoint)
                                               : Lines::PlayLevel(destination.Level));
        Missions().SetLevelChangeRecord(mission.Record);
        return true;
    }

    gData.Cons->Execute(Lines::StartFadeToBlack(0));
    // If no character is named, or he is that character already, he is only put elsewhere: a start
    // point "A" leads to the dummy "Plot1A". Otherwise he is replaced at the start point.
    if (!hasCharacter || GetObjectName(GetHeroNode()) == K_NameCrc(destination.Character)) {
        gData.Cons->InterpretLine(Lines::GotoDummyName("Plot1" + destination.StartPoint));
    } else {
        ScriptMgr().ReplacePlayer(destination.Character, destination.StartPoint);
        const bool isSceneNext = mission.Won && Missions().IsPartOfRunningMission(mission.Record) && Missions().AnyHandlesLevelFade();
        if (!isSceneNext)  // it begins in the dark
            gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
    }
    return false;
}

void AfterMission::PostponeCard(Mission& mission, bool leavesLevel)
{
    // A won game is kept for OnLevelStarted, whether or not the level is left. Another success
    // goes to the start of the next level or becomes a late card. A failure becomes a card only if
    // it was not given up, doesn't skip its menu and has not been shown yet.
    const MenuMode menu = mission.Won ? mission.GetResultMenu() : MenuMode::MissionFailed;
    if (menu == MenuMode::GameWon)
        GameWon = { mission.Record, true };
    else if (mission.Won && leavesLevel)
        LevelAgent().QueueAtLevelStart(AskResultMenu(mission.Record, menu));  // before the scene of his arrival
    else if (mission.Won || !(mission.GivenUp || mission.SkipsFailureMenu() || Missions().WasResultShown(mission.Record)))
        LateCards.push_back({ mission.Record, menu, {} });
    else
        return;
    gData.Cons->InterpretLine(Lines::UpdateInterfaceToBeDraw());
}

void AfterMission::OnLevelStarted()
{
    if (GameWon.Record)
        gData.Cons->InterpretLine(AskResultMenu(GameWon.Record, MenuMode::GameWon));
    // Only the record is used up here; the flag for the loading screen is cleared separately by
    // HidesLoadingScreen, so neither depends on the other having been called.
    GameWon.Record = nullptr;
}

bool AfterMission::HidesLoadingScreen()
{
    // Answers true once for each won game, and asking is what clears it, so it must not be called
    // just to look.
    return std::exchange(GameWon.HidesLoading, false);
}

// ---- Playing, once he is free ------------------------------------------------------------------------------------------

void AfterMission::ShowLateCards()
{
    // The list is taken out before the loop, so a card added while these lines are handled waits
    // for a later call and doesn't disturb the iteration.
    for (const LateCard& card : std::exchange(LateCards, {})) {
        // A failure is never saved by itself. A success first tries to save, and gets a menu only
        // when that is not possible; the lines attached to the card come after either.
        if (card.Menu == MenuMode::MissionFailed)
            gData.Cons->InterpretLine(Lines::AskFailureMenu(card.Record));
        else if (!SaveByItself(*card.Record))
            gData.Cons->InterpretLine(AskResultMenu(card.Record, card.Menu));
        for (const std::string& line : card.Lines)
            gData.Cons->InterpretLine(line);
    }
}

/// He has cheered with his face to the player. When he can go on from there, he is seen from behind, and what he does next lies ahead.
void AfterMission::ShowWayOn()
{
    constexpr float samePlace = 0.1f;

    if (!CheeredAt)
        return;
    // The spot is given up whatever the comparison says, so there is one chance: if he has moved
    // 0.1 or more by now, the camera is left as it is for good.
    if (Vec3f::Distance(*std::exchange(CheeredAt, std::nullopt), GetHeroMover()->GetPosition()) < samePlace)
        ShowHeroHisWay();
}

void AfterMission::TellTask()
{
    // The task stops being due even if no briefing is active or the checks below refuse it, so a
    // request is told at most once and never made up for later.
    const BriefingInfo* const next =
        std::exchange(IsTaskDue, false) ? BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings) : nullptr;
    if (!next || !Missions().IsToldAsStory() || Missions().FindObjectiveTextMission() || Missions().IsBackToSearch())
        return;
    // Called for what it notes, not for its answer, which is ignored.
    IsNewToPlayer(next->TextId);  // no reminder on the way says it once more
    ScriptMgr().Hud->ShowTask(next->TextId);
}
