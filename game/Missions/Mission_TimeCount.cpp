/*
 * Runs a course against the clock through a set of end volumes, the gates, and judges the time
 * once the last one is passed. Setup fixes the time to beat and clears the run; Update advances
 * the clock, measures the hero's speed and tells him when he strays or is late. Passed holds one
 * flag for each gate, in the order of the son volumes, and the next gate, its mark, the tally and
 * the smell trail are read from it. OnVolumeEntered sets the flags, also for gates that PassSpoon
 * finds.
 */
#include "Missions/Mission_TimeCount.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Bumper.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Texts.h"

#include <algorithm>

namespace {

constexpr float SplitShownFor      = 1.5f;  // seconds
constexpr float ToKilometresAnHour = 3.6f;
constexpr float SpeedDamping       = 2;
constexpr float NotNear            = 1e6f;

constexpr int   HasMissedGate = 1053, IsTimeOver = 1054, JumpOntoSpoon = 1059;  // texts
constexpr float ToldFor = 4;                                                    // seconds

/// Beside it, in that step: between its flags he touches it before.
bool HasRunPast(const Node_K& gate, const Vec3f& before, const Vec3f& now)
{
    constexpr float beside = 2;

    const Vec3f place = gate.GetWorldPosition(), ahead = gate.GetWorldMatrix().TransformVector(K_ForwardAxis);
    // The gate's forward axis tells before from behind: going from -0.3 to 0.2 along it within one
    // step crosses the gate, and this counts if he ends less than 2 units from it on the ground.
    return (before - place).DotProduct(ahead) < 0 && (now - place).DotProduct(ahead) >= 0 && (now - place).GetNormXZ() < beside;
}

/// It throws him on to the next one: nobody passes beside it.
bool HasSpoon(const Node_K& gate)
{
    constexpr float near = 0.1f;

    const IT_Bumper* const bumper = IT_Bumper::FindNearest(gate.GetWorldPosition());
    return bumper && bumper->GetMode() == BumperMode::Catapult
        && (bumper->GetNode()->GetWorldPosition() - gate.GetWorldPosition()).GetNormXZ() < near;
}

}  // namespace

void Mission_TimeCount::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    // Kept for the whole run, so that the notice, the rival and GetLead measure against the same
    // time. Without a record it is 0, and the checks on ToBeat > 0 then also keep the record from
    // being read.
    ToBeat     = GetRecord() ? ::GetTimeToBeat(*GetRecord()) : 0;
    CourseTime = 0;
    HasEarned  = false;
    HoldTime   = -1;
    Speed      = 0;
    Nearest    = NotNear;
    IsAstray   = false;
    // Update takes the speed from the last place; one left from an earlier run would count as a
    // huge step in the first frame.
    if (const CreaturesMove_G* const hero = GetHeroMover())
        Place = hero->GetPosition();
    Passed.Clear();
    Passed.SetSize(CountSonVolumesOfClass(EndVolumeClass));
    if (GetVolume())
        GetVolume()->SetSonVolumesHidden(false);

    // For its opening words.
    const auto words = ToBeat > 0 && AwaitsFirstFastRun(*GetRecord()) ? TextId::BeatForPoints : TextId::TimeToBeat;
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("tobeat"),
                                         ToBeat <= 0 ? std::string() : " " + std::string(GetWords(words)) + ": " + FormatBestTime(ToBeat));
}

void Mission_TimeCount::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (IsWon())
        return;  // he reads the same time there as on the card
    if (!paused) {
        CourseTime += dt;
        HastenRival(dt);
    }

    CreaturesMove_G* const hero = GetHeroMover();
    InGamePlayer_G* const  hud  = hero ? InGamePlayer_G::OfFirstPlayer() : nullptr;
    if (!hud)
        return;
    // By his way: on a log, or on a spoon's flight, his mover has no velocity.
    const Vec3f before              = std::exchange(Place, hero->GetPosition());
    // A step of 0.1 units in 0.02 seconds is 5 units a second, shown as 18 once the damping has
    // caught up.
    Speed                           = DampFloat(Speed, DivideOr(Vec3f::Distance(before, Place), dt, 0), SpeedDamping, dt);
    const VolumeAgent_K* const gate = FindNextGate();
    // A throw carries him away from gates, so he can't lose his way during one, and Nearest starts
    // anew after it. The notice that time is over fits only the frame that crosses ToBeat: for 30
    // seconds, the step from 29.99 to 30.01, not the one after it.
    if (hero->GetThrowTarget()) {
        PassSpoon();
        Nearest = NotNear;
    } else if (gate && HasLostHisWay(*gate->GetNode().Get(), before))
        ScriptMgr().Hud->ShowNotice(HasSpoon(*gate->GetNode().Get()) ? JumpOntoSpoon : HasMissedGate, ToldFor);
    else if (!paused && CourseTime > ToBeat && CourseTime - dt <= ToBeat && ToBeat > 0)
        ScriptMgr().Hud->ShowNotice(IsTimeOver, ToldFor);
    hud->TimeCount.SetValues(CourseTime, Speed * ToKilometresAnHour);
    hud->TimeCount.WayBack = IsAstray && gate ? std::optional(gate->GetNode()->GetWorldPosition()) : std::nullopt;
    // An intermediate gate sets this to 1.5; the split stays until it has run below 0.
    if (HoldTime >= 0)
        HoldTime -= dt;
    else
        hud->TimeCount.Split.clear();
}

bool Mission_TimeCount::HasLostHisWay(const Node_K& gate, const Vec3f& before)
{
    constexpr float turnsAway = 0.85f;

    const float away = (Place - gate.GetWorldPosition()).GetNormXZ();
    Nearest          = K_MinFloat(Nearest, away);
    // Turning away is told once, since IsAstray then holds until a gate is passed, but running
    // past is told each time. If he came within 3 units, he is astray at 3.9 but not at 3.8. After
    // a reset to NotNear, the first frame sets Nearest to his present distance, so it can't count
    // as turning away.
    if (!HasRunPast(gate, before, Place) && (IsAstray || away < Nearest + turnsAway))
        return false;
    return IsAstray = true;
}

/// Whoever runs against him takes the first time that is asked; and once that was beaten, the next one.
void Mission_TimeCount::HastenRival(float dt) const
{
    const float asked = GetVolume() ? GetDefineNumber(GetVolumeNode(), Rule::TimeToBeat, 0) : 0;
    // Gives only the time to add to the frame: with 60 asked and 50 to beat it is a fifth of dt.
    // Without a volume asked is 0, so the condition fails before the volume is used.
    if (ToBeat > 0 && ToBeat < asked)
        GetVolume()->HastenStartAnims(dt * (asked / ToBeat - 1));
}

void Mission_TimeCount::PassSpoon()
{
    constexpr float onIt = 0.5f;  // another one throws him through no gate

    // Looks at all gates not yet passed, not just the next, as they may be taken in any order. His
    // throw target is set here, which lets OnVolumeEntered accept a gate with a spoon.
    for (int i = 0; i < Passed.GetCount(); ++i)
        if (VolumeAgent_K* const gate = FindSonVolumeOfClass(i, EndVolumeClass);
            !Passed[i] && HasSpoon(*gate->GetNode().Get()) && (Place - gate->GetNode()->GetWorldPosition()).GetNormXZ() < onIt) {
            ScriptMgr().Hud->EndInGameText(JumpOntoSpoon, 0);
            OnVolumeEntered(*gate, {});
        }
}

void Mission_TimeCount::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    const int stage = IndexOfSonVolume(volume, EndVolumeClass);
    if (stage < 0 || stage >= Passed.GetCount() || Passed[stage])
        return;
    const bool isEnd = volume.GetNode()->GetNameId() != StageEnd;
    // The gate being entered isn't in the tally yet, hence the 1: of 4 gates, the end is refused
    // after 2 and accepted after 3.
    if (isEnd && GetTally()->Done + 1 < Passed.GetCount())
        return ScriptMgr().Hud->ShowNotice(HasMissedGate, ToldFor);
    // Walking into a gate with a spoon doesn't pass it; it counts when he is thrown from there.
    if (const CreaturesMove_G* const hero = GetHeroMover(); hero && !hero->GetThrowTarget() && HasSpoon(*volume.GetNode().Get()))
        return ScriptMgr().Hud->ShowNotice(JumpOntoSpoon, ToldFor);
    // Has to be set before ShowNextGate, which would otherwise find this same gate again.
    Passed[stage] = true;
    Nearest       = NotNear;
    IsAstray      = false;
    volume.RewindVolume();
    volume.Trigger();
    ShowNextGate();
    if (!isEnd) {
        HoldTime = SplitShownFor;
        if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
            hud->TimeCount.ShowSplit(CourseTime);
    } else {
        OnSuccess();
        if (IsWon() && GetRecord() && !IsReplayMode()) {  // else it is entered with the game's result
            ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("runtime"), FormatBestTime(GetRecord()->CurrentTime));
            HasEarned = EarnPointsForTime(*GetRecord());
            GetRecord()->RecordResult();
        }
    }
}

int Mission_TimeCount::GetRival() const
{
    return static_cast<int>(GetDefineNumber(GetVolumeNode(), Rule::Rival, TextId::TimeToBeat));
}

int Mission_TimeCount::GetLead() const
{
    // A time of 29.50 against 30.00 gives 50; a negative lead is what IsTooSlow reports. With no
    // time asked the lead is 0, so nobody is too slow.
    return ToBeat > 0 ? GetHundredths(ToBeat) - GetHundredths(GetRecord()->CurrentTime) : 0;
}

const VolumeAgent_K* Mission_TimeCount::FindNextGate() const
{
    // When all are passed, the index is one beyond the last gate; callers check the result for
    // null.
    return FindSonVolumeOfClass(static_cast<int>(std::ranges::find(Passed, false) - Passed.begin()), EndVolumeClass);
}

void Mission_TimeCount::ShowNextGate() const
{
    const VolumeAgent_K* const next = FindNextGate();
    for (int i = 0; i < Passed.GetCount(); ++i) {
        const VolumeAgent_K* const gate = FindSonVolumeOfClass(i, EndVolumeClass);
        Node_K* const              sons = gate->GetNode()->FirstSon;
        // A gate may have no sons or no mark; the empty handle then skips it.
        if (const HandleTo<Node_K> mark = sons ? sons->FindByName("NEXT_GATE") : HandleTo<Node_K>())
            gate == next ? mark->InsertInWorld(true) : mark->RemoveFromWorld(true);
    }
}

bool Mission_TimeCount::GetSmellTarget(Vec3f& position) const
{
    const VolumeAgent_K* const flag = FindNextGate();
    // Without a next gate, position is left as it was.
    if (flag)
        position = flag->GetNode()->GetWorldPosition();
    return flag != nullptr;
}

std::optional<MissionTally> Mission_TimeCount::GetTally() const
{
    return { { static_cast<int>(std::ranges::count(Passed, true)), Passed.GetCount() } };
}
