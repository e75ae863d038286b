// The life of a mission.

#include "Missions/MissionTemplate_G.h"

#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_Condition.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Names.h"

namespace {

// As long as the fade, because OnSuccess() starts both together: the win is carried out when the
// picture has gone dark.
constexpr float SuccessWait         = Fade::UsualTime;
// Handed out by GetTimeAllowance() when there is no volume to ask.
constexpr float TimeWithoutVolume   = 60;
// The value of the leniency channel at which the time doubles: at 100, 60 become 60 * (1 + 100 /
// 200) = 90.
constexpr float AssistForDoubleTime = 200;

/// Pages for the motion pad don't count.
DefineLines ListTutorials(const Node_K* node)
{
    // Filters its own list. Counting and fetching both go through here, so page numbers always
    // refer to the same filtered order.
    DefineLines pages = GetNodeDefines(node);
    std::erase_if(pages, [](const DefineLine& line) { return !line.Is("ADDTUTORIAL") || line.Text(2) == "WII"; });
    return pages;
}

bool IsTypeWonAnywhere(MissionType type)
{
    // Goes through all levels, not just the current one: who has won this type elsewhere knows its
    // rules.
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels) {
        for (const MissionRecord& record : level->GetAdvancement().Missions) {
            if (record.Type == type && record.IsWon())
                return true;
        }
    }
    return false;
}

// The two groups are always switched in opposite ways. Start() calls this with true and Abandon()
// with false, which puts both back.
void SetGroupsForMission(const MissionVolumeAgent_G& volume, bool running)
{
    MissionVolumeAgent_G::SetNodeGroupHidden(volume.GetSons().ShownByMission.Get(), !running);
    MissionVolumeAgent_G::SetNodeGroupHidden(volume.GetSons().HiddenByMission.Get(), running);
}

void SetGroupForCutScene(const MissionVolumeAgent_G* volume, bool playing)
{
    if (!volume)
        return;
    MissionVolumeAgent_G::SetNodeGroupHidden(volume->GetSons().HiddenByCutScenes.Get(), playing);
    MissionVolumeAgent_G::RefreshAll();
}

}  // namespace

MissionVolumeAgent_G* MissionTemplate_G::GetVolume() const
{
    return Volume.Get();
}

PlayMode MissionTemplate_G::GetPlayMode()
{
    return MissionManager_G::Get().GetPlayMode();
}

bool MissionTemplate_G::IsUndecided() const
{
    // In the other modes a mission never counts as undecided. An armed delay counts as decided
    // although Won is still false, since the win is already on its way.
    const bool goesOnWithout = GetPlayMode() == PlayMode::Story || GetPlayMode() == PlayMode::Championship;
    return goesOnWithout && !Won && !Lost && !SuccessDelayArmed;
}

bool MissionTemplate_G::GoesOn() const
{
    // A mission without a record can't have been won, so outside replay it goes on.
    return !IsReplayMode() && !(Record && Record->IsWon());
}

bool MissionTemplate_G::WasDone(Name_K what) const
{
    // Earlier progress counts only while the mission is still to be won; in a replay, or once it
    // is won, everything has to be done again.
    return GoesOn() && LevelAdvancement_G::IsDone(what);
}

void MissionTemplate_G::SetTimersFrozen(bool frozen)
{
    // The flag belongs to the manager and stops the clocks of all missions, unlike Frozen, which
    // Update() checks beside it.
    MissionManager_G::Get().TimersFrozen = frozen;
}

bool MissionTemplate_G::BindVolume(MissionVolumeAgent_G* volume)
{
    // A volume brings its own record, while null keeps the present one, so a mission can run on
    // without a volume.
    MissionRecord* const record = volume ? volume->GetRecord() : Record;
    // On a mismatch it returns before either member is touched, and the old binding stays whole.
    // After success a set Volume always comes with a set Record; GetResultMenu() depends on that.
    if (volume && (!record || record->Type != volume->GetType())) {
        Console_K::PrintError("Type de missions incompatibles entre volume et originmission %s", record ? record->GetName().c_str() : "");
        return false;
    }
    Volume = volume;
    Record = record;
    return true;
}

// ---- Start -----------------------------------------------------------------------------------------------------------

void MissionTemplate_G::Setup(bool restart)
{
    PlacePlayerAtStart();
    ForgetResult();
    // ForgetResult() doesn't touch the delay. Left armed, it would make OnFailure() ignore a loss,
    // and Update() would win the new try when it ran out.
    SuccessDelay      = -1;
    SuccessDelayArmed = false;
    SetMissionCamera(0, 0, 0);
}

void MissionTemplate_G::ForgetResult()
{
    Won = Lost = GivenUp = SoonToBeCleaned = false;
    // Has to be cleared as well: OnSuccess() does nothing while a continuation is set.
    Next                                   = Continuation::None;
}

void MissionTemplate_G::PlacePlayerAtStart()
{
    const Node_K* const    start = Volume ? Volume->GetSons().StartPoint.Get() : nullptr;
    CreaturesMove_G* const hero  = GetHeroMover();
    if (!start || !hero)
        return;

    const Posture posture = Posture::Of(*start);
    const Vec3f   ring    = Volume->GetNode()->GetWorldPosition();
    // He counts as being at the ring when he is nearer to it than the start point is: with the
    // start 10 away, at 3 he is and at 40 he isn't.
    const bool    isAtIt  = Vec3f::Distance(hero->GetPosition(), ring) < Vec3f::Distance(posture.Position, ring);
    // Only a load he brought to the ring himself is put down. It goes to the far side of the ring,
    // the start point mirrored in its middle: ring at x = 10 and start at 14 give 6. The height is
    // that of the start point.
    if (IT_Carrying* const load = isAtIt ? hero->GetLoad() : nullptr) {
        // On the ground, out of the ring, and not where he runs.
        const Vec3f aside = ring * 2 - posture.Position;
        hero->LetGo();
        // The load would otherwise carry its old speed along to the new place.
        load->GetMover()->GetVelocity() = {};
        load->GetNode()->SetWorldPositionRotation({ aside.x, posture.Position.y, aside.z }, {});
        load->GetNode()->UpdateTransform();
    }
    hero->Reset();
    hero->TeleportOrientedAndHold(posture.Position, posture.Rotation);
    ResetHeroCamera();
    // The player needs no check here: the hero's mover was reached through him, so he exists.
    ScriptMgr().GetPlayer()->SetCheckpoint(posture.Position, posture.Rotation);
    if (HasDefine("CANTALK"))
        hero->TriggerIngameDialog(TalkEvent::AfterStart);
}

void MissionTemplate_G::Start()
{
    Started = true;
    Elapsed = 0;
    ForgetResult();

    // Outside the story each try begins with full life. The maximum is raised first, as the life
    // is then filled up from it.
    if (Type != MissionType::Global && !MissionManager_G::Get().IsToldAsStory()) {
        ScriptMgr().Life.SetMaxLife(PlayerLife::MostLife);
        ScriptMgr().Life.Life = ScriptMgr().Life.MaxLife;
    }
    if (Volume) {
        Volume->PlayStartAnims();
        SetGroupsForMission(*Volume.Get(), true);
        StartLinkedMissions();
        WakeSons();
    }
    // Comes last, so a kind of mission that overrides it finds its groups shown, the linked
    // missions pushed and its sons awake.
    OnStarted();
}

void MissionTemplate_G::StartLinkedMissions()
{
    for (const DefineLine& line : GetNodeDefines(GetVolumeNode())) {
        if (!line.Is("STARTMISSION"))
            continue;
        // A line whose mission has no volume is passed over; the others are pushed on the manager
        // beside this one.
        if (MissionVolumeAgent_G* const other = MissionVolumeAgent_G::FindByMission(ScriptMgr().IsMissionConditionMet({}, line.Text())))
            MissionManager_G::Get().PushMission(*other);
    }
}

// Uses Volume unchecked and is called by Start() only where there is one. An agent gets the
// message before its group is released; sons without an agent are just released.
void MissionTemplate_G::WakeSons()
{
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother) {
        if (son->AgentHdl)
            Volume->SendMessage(MsgMissionStarts, *son->AgentHdl.Get());
        MissionVolumeAgent_G::SuspendGroupOf(*son, false);
    }
}

void MissionTemplate_G::IssueStart()
{
    // Goes through the console and not straight to Start(), so it takes its turn among the other
    // lines there.
    gData.Cons->InterpretLine(Lines::StartMission(Record, true));
}

int MissionTemplate_G::CountTutorials() const
{
    return static_cast<int>(ListTutorials(GetVolumeNode()).size());
}

bool MissionTemplate_G::GetTutorial(int page, int& text, Name_K& picture) const
{
    const DefineLines pages = ListTutorials(GetVolumeNode());
    // The cast also refuses negative pages, as -1 turns into a huge number. Text and picture stay
    // untouched then.
    if (static_cast<size_t>(page) >= pages.size())
        return false;
    text    = pages[static_cast<size_t>(page)].Int(0);
    picture = pages[static_cast<size_t>(page)].Name(1);
    return true;
}

void MissionTemplate_G::ShowStartTutorials()
{
    if (!IsTypeWonAnywhere(Type) && CountTutorials() > 0) {
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
        gData.Cons->InterpretLine(Lines::StartTutorial(Record));
    }
    const MultiGameToBePlayed* const match     = MultiGameToBePlayed::GetCurrent();
    const bool                       isRematch = match && match->Rounds > 0;  // all know the rules
    // 0 is a valid text id; only negative ones mean none.
    if (Volume && Volume->GetSettings().TextAfterStart >= 0 && !isRematch) {
        const MissionSettings& settings = Volume->GetSettings();
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
        if (settings.AutoStartForReplay)  // several players get their views first
            ScriptMgr().LevelAgent->QueueAtLevelStart(Lines::AddTextInfos(-1, settings.TextAfterStart));
        else
            QueueTextBox(settings.TextAfterStart);
    }
}

// ---- While it runs ---------------------------------------------------------------------------------------------------

void MissionTemplate_G::Update(float dt, bool paused)
{
    // Counts down before the checks for pause and freezing, so a win that has been announced comes
    // even while the clocks stand. OnSuccess() is then entered a second time, with the delay still
    // armed, and goes through.
    if (SuccessDelay > 0) {
        SuccessDelay -= dt;
        if (SuccessDelay <= 0)
            return OnSuccess();
    }
    if (paused || Frozen || MissionManager_G::Get().TimersFrozen)
        return;

    Elapsed += dt;
    const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns();
    // Players who take turns in a championship get their time from its clock, which builds on the
    // record's time so far. Otherwise it is simply the time since Start().
    if (Record)
        Record->CurrentTime = championship ? championship->RunClock(Record->CurrentTime, dt) : Elapsed;
}

float MissionTemplate_G::GetTimeAllowance() const
{
    const float time = Volume ? Volume->GetTimeByDifficulty() : TimeWithoutVolume;
    // Written as a negation so that a time that is not a number gives 0 too, like 0 and negative
    // ones.
    if (!(time > 0))
        return 0;
    return time * (1 + ScriptMgr().GetLevelManipulator()->GetChannel(LeniencyChannel::Missions) / AssistForDoubleTime);
}

bool MissionTemplate_G::WantsSmellTrail() const
{
    return Volume && Volume->GetSettings().IsSmellTarget;
}

bool MissionTemplate_G::GetSmellTarget(Vec3f& position) const
{
    // Missions without a target still clear the position, so the caller never works with an old
    // one.
    position = {};
    return false;
}

void MissionTemplate_G::OnCutsceneStarted(Name_K cutScene)
{
    SetGroupForCutScene(Volume.Get(), true);
}

void MissionTemplate_G::OnCutsceneEnded(Name_K cutScene)
{
    SetGroupForCutScene(Volume.Get(), false);
}

// ---- Result ----------------------------------------------------------------------------------------------------------

void MissionTemplate_G::OnSuccess()
{
    // A lost mission has its continuation due, so it can't be won afterwards, and a repeated win
    // changes nothing.
    if (Won || Next != Continuation::None)
        return;
    MissionManager_G& missions = MissionManager_G::Get();
    // In the story the first call only arms the delay and starts the fade; Won stays false until
    // the second call. Elsewhere the win is carried out at once.
    if (WaitBeforeSuccess() && !SuccessDelayArmed && missions.IsToldAsStory()) {
        SuccessDelayArmed = true;
        SuccessDelay      = SuccessWait;
        return Fade::Out(SuccessWait);
    }

    // Set before anyone is told: a call that comes back in from the notices below is stopped at
    // the top, although Won isn't true yet.
    Next = Continuation::Due;
    if (Record) {
        // Has to stand before SetWon(), after which the record always counts as won and no points
        // would be given.
        if (!Record->IsWon() && !missions.IsReplayMode())
            ScriptMgr().GameMgr->Shop.AddPoints(PurchaseCatalogue::PointsForMission);
        Record->SetWon(true);
        missions.NotifyMissionWon(*this);
        ScriptMgr().UpdateUnlocks(false);
    }
    if (HasDefine(Rule::GameWon))
        ScriptMgr().Life.AddLife(PlayerLife::MostLife);  // what is left to find he begins hale
    Won = true;
    missions.OnMissionSuccess(*this);
}

void MissionTemplate_G::OnFailure(bool ask)
{
    // An armed win can no longer be lost while the picture fades.
    if (Won || Lost || SuccessDelayArmed)
        return;
    Lost = Record != nullptr;  // without a record nothing would ever set it up again
    Next = Lost ? Continuation::Due : Continuation::None;

    Console_K::Print("Mission Failure");
    MissionManager_G::Get().FailMission(this, ask);
    // The pulse goes into the channel that GetTimeAllowance() reads, so a positive one gives more
    // time to tries made while it lasts.
    ScriptMgr().GetLevelManipulator()->AddChannelPulse(LeniencyChannel::Missions, GetFailureAssistValue(), GetFailureAssistDuration());
}

void MissionTemplate_G::Leave()
{
    // Set first, so that it can be seen already while the failure is handled. It stays until
    // ForgetResult().
    GivenUp = true;
    OnFailure(false);
}

void MissionTemplate_G::Abandon()
{
    if (ScriptMgr().Conditions)
        ScriptMgr().Conditions->ApplyAll(ConditionContext(ConditionKind::MissionEnds, Record));
    // The freeze is the manager's: left on, it would hold the clock of the next mission as well.
    SetTimersFrozen(false);
    if (Volume) {
        Volume->PlayWinAnims(false);
        SetGroupsForMission(*Volume.Get(), false);
    }
}

MenuMode MissionTemplate_G::GetResultMenu() const
{
    if (!Volume)
        return MenuMode::MissionSuccess;

    // Record is safe to use unchecked here, since a volume is only bound together with one.
    const bool firstTime = Record->LevelSuccess == 0;
    // On the first time this rule goes before Rule::GameWon. On later ones both fall through to
    // the ordinary menu.
    if (HasDefine(Rule::LevelSuccess)) {
        Console_K::Print("Level Success %d", Record->LevelSuccess);
        if (firstTime)
            return MenuMode::LevelSuccess;
    }
    return HasDefine(Rule::GameWon) && firstTime ? MenuMode::GameWon : MenuMode::MissionSuccess;
}

MissionDestination MissionTemplate_G::GetDestination() const
{
    if (!Volume)
        return {};
    const MissionSettings& settings = Volume->GetSettings();
    // The destination for a win counts only if it names a level; otherwise, and without a win, the
    // general one is used. NextIfLost isn't considered here.
    return Won && !settings.NextIfWon.Level.empty() ? settings.NextIfWon : settings.Next;
}
