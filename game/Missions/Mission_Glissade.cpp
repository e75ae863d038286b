/*
 * Guides a slide along a spline: each unpaused frame moves the pursuer to a point just ahead of
 * the hero, notices when he leaves the start, advances or shows the time, and watches whether he
 * strays. Places on the way are shares of the path's length, from 0 at the top to 1 at the end,
 * and Setup has to find the path before they mean anything. A free run is timed from the mission's
 * elapsed seconds less SetOffAt, a run against the clock by Time. The end volume wins only for who
 * came down the path, or if there is no usable one.
 */
#include "Missions/Mission_Glissade.h"

#include "Base/String_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Missions/AfterMission.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Texts.h"

namespace {

// Units along the path.
constexpr float Lead          = 1.5f;
constexpr float KnockBackWay  = 16;
constexpr float CatchUpGrowth = 0.1f;  // of the rate, in a second

constexpr Name_K PursuerTrail = K_NameCrc("FX_DORPIPE");

// Texts that follow the time of a run. Each begins with a blank.
constexpr int BestRunYet = 1064, BestRunEarns = 1065, BestRunBefore = 1066, MastersLead = 1067, FirstRun = 7268;

void TellOfClock(int text)
{
    ScriptMgr().Hud->ShowNotice(text, 0);
}

}  // namespace

void Mission_Glissade::Setup(bool restart)
{
    // Read before the flag is cleared below: a restart of a try whose clock ran gets the clock
    // again at once, while in other cases it has to be picked up.
    const bool isSameTrial = restart && TimerStarted;
    MissionTemplate_G::Setup(restart);
    TimerStarted = false;
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->Timer.TimerMode = PageDrawTimer::Mode::Off;  // of the try before
    OfferTimerItem();

    PursuerShare = 0;
    KnockBack    = false;
    CatchUpRate  = FirstCatchUpRate;
    HasSlid      = false;
    TimeAway     = 0;
    SetOffAt     = 0;
    HasSetOff    = false;
    // Has to come before the next two steps, which ask for the path. Without a usable one nobody
    // could prove that he came down it, so CameDown starts as true.
    FindPursuer();
    CameDown = !Path.IsUsable();
    PlacePursuer();  // of another try, he awaits the signal at the start, too
    if (GetVolume())
        GetVolume()->SetSonVolumesHidden(false);
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("clock"), FormatBestTime(GetRunAllowance()));  // also for the page of rules
    // Comes last, as StartClock sets again the flag and the timer mode that were cleared above.
    if (isSameTrial) {
        if (IT_COLLECT_G* const clock = IT_COLLECT_G::FindByNode(FindWorldNode(TimerItem).Get()))
            clock->Collect(nullptr, true);  // he has it
        StartClock();
    }
}

// Both handles are emptied first, so nothing of an earlier search remains when a son is lacking. A
// son fits by its type and by its own name or that of its object; of several that fit, the last
// one is kept.
void Mission_Glissade::FindPursuer()
{
    Path    = {};
    Pursuer = {};
    for (Node_K* son = GetFirstSon(); son; son = son->NextBrother) {
        const auto is = [&](GeometryType type, Name_K name) {
            return son->Object && son->Object->Type == type && (son->GetNameId() == name || GetObjectName(son) == name);
        };
        if (is(GeometryType::Spline, K_NameCrc("S_DORPIPE"))) {
            Path.Node = son;
        } else if (is(GeometryType::Lod, K_NameCrc("F_DORPIPE"))) {
            Pursuer = son;
            // A win or an abandoned try took him out of the world.
            son->InsertInWorld(true);
        }
    }
}

void Mission_Glissade::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (paused)
        return;
    // NoticeStart goes before the time is shown, because it moves SetOffAt along while the hero is
    // still at the beginning.
    StepPursuer(dt);
    NoticeStart();
    TimerStarted ? RunTimer(dt) : ShowTimeTaken();
    WatchWay(dt);
}

/// Who races and has left the slide is soon back on it, where he was. In the story he may walk down beside it, but that wins nothing.
void Mission_Glissade::WatchWay(float dt)
{
    constexpr float aside = 1.1f, patience = 0.8f, halfWay = 0.5f, lastBit = 0.95f;

    const CreaturesMove_G* const hero = GetHeroMover();
    if (!hero || !Path.IsUsable() || IsWon())
        return;
    // The distance is measured level, so a jump high above the path doesn't count as leaving it.
    // CameDown stays set once gained: 0.6 units beside the path at share 0.7 is enough, but at
    // 0.97 it is not, as the end can also be reached from elsewhere.
    const float share   = Path.FindNearest(hero->GetPosition());
    const bool  isAside = (hero->GetPosition() - Path.GetPointAt(share)).GetNormXZ() > aside;
    CameDown |= !isAside && share > halfWay && share < lastBit;
    const bool slides = hero->GetGroundBehaviour() == GroundBehaviour::Slide;  // also down another branch of it
    HasSlid |= slides;
    // Back on the path or sliding, the wait begins anew. Otherwise it grows only in replay mode,
    // after a first slide and while he is on the ground; in the air it stands still. In the story
    // it stays at 0, so he isn't fetched from here.
    if (!isAside || slides)
        TimeAway = 0;
    else if (IsReplayMode() && HasSlid && hero->IsLanded())
        TimeAway += dt;
    if (TimeAway > patience)
        PutOnWay(share);
}

void Mission_Glissade::PutOnWay(float share)
{
    Player_G* const        player = ScriptMgr().GetPlayer();
    CreaturesMove_G* const hero   = GetHeroMover();
    if (!player || !hero)
        return;
    // The checkpoint is moved to the path before the state that brings him to it. The share is
    // where he left the way, or 0 for who reached the end without coming down.
    TimeAway = 0;
    player->SetCheckpoint(Path.GetPointAt(share), Path.GetRotationAt(share, 0));
    hero->SetState(State::Checkpoint);
}

void Mission_Glissade::StepPursuer(float dt)
{
    Node_K* const       pursuer = Pursuer.Get();
    const Node_K* const hero    = GetHeroNode();
    if (!pursuer || !hero || !Path.IsUsable() || IsWon())
        return;

    // The target lies 1.5 units ahead of the hero: on a path of 150 units that is 0.01, so with
    // the hero at 0.40 it is 0.41. After a fall the pursuer is put 16 units behind the target
    // once, here at about 0.303, which is 14.5 units behind the hero, and has to catch up from
    // there.
    const float target = Path.FindNearest(hero->GetWorldPosition()) + Lead / Path.GetLength();
    if (std::exchange(KnockBack, false))
        PursuerShare = std::max(target - KnockBackWay / Path.GetLength(), 0.0f);
    else
        PursuerShare = DampFloat(PursuerShare, target, CatchUpRate, dt);
    // Starting from 1.1 the rate is 2.1 after ten seconds without a fall, so he follows his target
    // ever more closely. The limit of 1 is needed near the end, where the lead takes the target
    // past the path.
    CatchUpRate += dt * CatchUpGrowth;
    PursuerShare = std::min(PursuerShare, 1.0f);
    PlacePursuer();
    const Vec3f point = pursuer->GetWorldPosition();
    if (ScriptMgr().Particles)
        ScriptMgr().Particles->PlayEffect(PursuerTrail, pursuer, false, &point);
}

void Mission_Glissade::PlacePursuer()
{
    if (!Pursuer || !Path.IsUsable())
        return;
    // From LastTurn on he keeps the heading he had, and just his position moves.
    if (PursuerShare < MissionPath::LastTurn)
        Pursuer->SetWorldRotation(Path.GetRotationAt(PursuerShare, Path.GetBendAt(PursuerShare)));
    Pursuer->SetWorldPosition(Path.GetPointAt(PursuerShare));
    Pursuer->UpdateTransform();
}

/// Easier games give more time, but never so much that nobody need steer.
float Mission_Glissade::GetRunAllowance() const
{
    // With 60 seconds allowed and a Param1 of 45 the result is 45; with a Param1 of 0 it stays 60.
    // An allowance of 0 stays 0, which RunTimer takes as no limit.
    const float allowance = GetTimeAllowance(), most = GetVolume() ? GetVolume()->GetParam1() : 0;
    return most > 0 ? std::min(allowance, most) : allowance;
}

void Mission_Glissade::RunTimer(float dt)
{
    Time += dt;
    const float allowance = GetRunAllowance();
    // The shown time stops at 0, though Time itself may run past the allowance by part of a frame.
    // Reaching the allowance exactly already loses.
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->Timer.TimeLeft = std::max(allowance - Time, 0.0f);
    if (allowance > 0 && Time >= allowance)
        OnFailure(true);
}

void Mission_Glissade::ShowTimeTaken() const
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    if (!hud || IsWon())
        return;
    // Before he sets off the timer is hidden. If he left at second 5 and the mission is at 14, it
    // shows 9. After a win the last value is left standing.
    hud->Timer.TimerMode = HasSetOff ? PageDrawTimer::Mode::CountsUp : PageDrawTimer::Mode::Off;
    hud->Timer.TimeLeft  = GetElapsed() - SetOffAt;
}

void Mission_Glissade::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    if (GetObjectName(item.GetNode().Get()) != TimerItem)
        return;
    Needs(GetTimeAllowance() > 0, "time limit");
    StartClock();
}

void Mission_Glissade::StartClock()
{
    // Time counts from here and not from the start of the mission, both for a clock just picked up
    // and for one given back on a restart.
    TimerStarted = true;
    Time         = 0;
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer()) {
        hud->Timer.TimerMode = PageDrawTimer::Mode::Running;
        hud->Timer.RefreshShown();
    }
    TellOfClock(TextId::BeatTheClock);
}

void Mission_Glissade::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsOwnEndVolume(volume) || IsWon())
        return;
    // Who came round the slide gets the volume's text, if it has one, and begins again at the top.
    // CameDown stays false, so he has to take the path this time.
    if (!CameDown) {
        if (const std::optional<DefineLine> words = GetAgentDefine(GetVolumeNode(), Rule::MissedText))
            ScriptMgr().Hud->ShowNotice(words->Int(), 0);
        return PutOnWay(0);
    }
    OnSuccess();
    // Asked again after OnSuccess: the pursuer goes and the run is told only once the mission
    // really counts as won.
    if (!IsWon())
        return;
    DismissPursuer();
    if (!MissionManager_G::Get().IsToldAsStory())  // there a card has his time
        return;
    TellRun(TimerStarted ? Time : GetElapsed() - SetOffAt);
}

void Mission_Glissade::NoticeStart()
{
    constexpr float atStart = 1;

    const CreaturesMove_G* const hero = GetHeroMover();
    if (!hero || !Path.IsUsable())
        return;
    // Within one unit of the first point he is held as not yet set off, so going back there starts
    // the time anew. The exchange stands before the tests of mode and clock, so that HasSetOff is
    // set in each of them, while the text appears once for each departure.
    if (Vec3f::Distance(hero->GetPosition(), Path.GetPointAt(0)) < atStart)
        HasSetOff = false;
    else if (hero->IsGliding() && !std::exchange(HasSetOff, true) && GetPlayMode() == PlayMode::Story && !TimerStarted)
        TellOfClock(TextId::RunInTime);
    // Walking off without gliding doesn't start the time either; SetOffAt keeps following until he
    // glides.
    if (!HasSetOff)
        SetOffAt = GetElapsed();
}

void Mission_Glissade::TellRun(float time)
{
    LevelAgent_G&  level  = *ScriptMgr().LevelAgent.Get();
    MissionRecord& record = *GetRecord();
    // Kept before RecordResult can replace it, as the texts below compare with the old best. A
    // negative time means there was none. Times are compared in hundredths, so a gain too small to
    // be shown isn't a new best.
    const float    before = record.Best[0].Time;
    const bool     isBest = GetPlayMode() == PlayMode::Story && time > 0 && (before < 0 || GetHundredths(time) < GetHundredths(before));
    if (isBest) {
        record.CurrentTime = time;
        record.RecordResult();
        if (TimerStarted)
            ScriptMgr().GameMgr->Shop.AddPoints(PurchaseCatalogue::PointsForBestRun);
    }
    // Where nothing says what a master needs, he would beat the clock.
    const float  masters  = GetDefineNumber(GetVolumeNode(), Rule::TimeToBeat, TimerStarted ? 0 : GetRunAllowance());
    const bool   isMaster = time < masters;
    String_K<16> lead;
    // A master's time must be beaten, not just equalled, hence the one added: 21.50 against 20.00
    // gives 2150 - 2000 + 1 = 151, shown as 1.51.
    lead.Sprintf("%.2f", (GetHundredths(time) - GetHundredths(masters) + 1) / 100.0f);
    level.SetTextValue(K_NameCrc("runtime"), FormatBestTime(time));
    level.SetTextValue(K_NameCrc("masters"), FormatBestTime(masters));
    level.SetTextValue(K_NameCrc("before"), FormatBestTime(before));
    level.SetTextValue(K_NameCrc("lead"), lead.Get());
    // A first free run has no earlier best to name, so this stays empty and the master's time is
    // told in the words of FirstRun. If something stands here already, MastersLead follows it.
    std::string compared;
    if (before >= 0 || (isBest && TimerStarted))
        compared += level.ExpandText(GetWords(!isBest ? BestRunBefore : TimerStarted ? BestRunEarns : BestRunYet));
    if (masters > 0 && !isMaster)
        compared += level.ExpandText(GetWords(compared.empty() ? FirstRun : MastersLead));
    level.SetTextValue(K_NameCrc("compared"), compared);
    const int praise = isMaster ? TextId::TimeOfFastRun : TimerStarted ? TextId::InTime : TextId::TimeOfRun;
    TellOfClock(praise);
    AfterMission::Get().AwaitReader(praise);
}

/// The mission's time stands while he is away: without a price, a fall would be the fastest way past a bog.
void Mission_Glissade::OnReturnedToCheckpoint(Creatures_G& creature)
{
    constexpr float price = 3;     // seconds
    constexpr float fair  = 0.9f;  // so much of the clock may be gone for the way behind him: who has less left would slide in vain

    // StepPursuer takes this up in the next frame. A fall before he has set off costs no time.
    KnockBack   = true;
    CatchUpRate = FirstCatchUpRate;
    if (!HasSetOff)
        return;
    // The template's update is called directly, as the own one would also move the pursuer and the
    // clock by these seconds.
    MissionTemplate_G::Update(price, false);
    // With 60 seconds allowed and half of the way done, the cap is 0.9 * 0.5 * 60 = 27. A Time of
    // 20 becomes 23, one of 26 becomes 27, and one of 30 even goes back to 27.
    if (const CreaturesMove_G* const hero = GetHeroMover(); hero && Path.IsUsable() && GetPlayMode() == PlayMode::Story)
        Time = K_MinFloat(Time + price, fair * Path.FindNearest(hero->GetPosition()) * GetRunAllowance());
}

void Mission_Glissade::OnPlayerRespawn()
{
    if (GetPlayMode() != PlayMode::Story || !GetVolume())
        return;
    const std::string& level = GetVolume()->GetSettings().NextIfLost.Level;
    // Goes on only if the place for losers lies in the level he is in; then he is moved there
    // without loading another.
    if (level.empty() || ScriptMgr().FindLevelByName(level) != ScriptMgr().CurrentLevel.Get())
        return;

    // The picture is dark before the game is reset and the hero moved, and fades in last, so the
    // jump isn't seen.
    Fade::Out(0);
    gData.Cons->InterpretLine(Lines::ResetGame(1));
    gData.Cons->InterpretLine(Lines::GotoDummyName("Plot1" + GetVolume()->GetSettings().NextIfLost.StartPoint));
    gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
}

MissionDestination Mission_Glissade::GetDestination() const
{
    if (!IsWon() && GetVolume() && !GetVolume()->GetSettings().NextIfLost.Level.empty())
        return GetVolume()->GetSettings().NextIfLost;
    return MissionTemplate_G::GetDestination();
}

void Mission_Glissade::ShowWon()
{
    // The search also puts the pursuer into the world, so he is removed after it and not before.
    FindPursuer();
    if (Pursuer)
        Pursuer->RemoveFromWorld(true);
}

void Mission_Glissade::Abandon()
{
    MissionTemplate_G::Abandon();
    ScriptMgr().Hud->EndInGameText(TextId::RunInTime, 0);
    DismissPursuer();
}

void Mission_Glissade::DismissPursuer()
{
    if (!Pursuer)
        return;
    Pursuer->RemoveFromWorld(true);
    if (ScriptMgr().Particles)
        ScriptMgr().Particles->KillEffect(PursuerTrail, Pursuer.Get());
}
