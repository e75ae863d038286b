// Being watched. While somebody sees the player his gauge fills, the faster the nearer they are; a full one gets him caught.

#include "Movement/PlayerMove_G.h"

#include "Creatures/Creatures_G.h"
#include "Creatures/Watcher.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/InGamePlayer_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Node_K.h"

namespace {

// Fills, holds and drains the gauge of being seen and feeds the two pages that show sight and
// danger. Watchers stand in four lists, guards and creatures for sight and again for danger, and
// the first guard goes before the first creature. UpdateSightGauge drops the watchers that are
// gone, follows the first one left, fills or drains SightLevel and then settles the danger page.
// SightLevel stays between 0 and 1, and IsSpottedByHuman needs it full.
constexpr float MostHoldTime    = 0.9f;  ///< seconds
// Seconds after losing sight in which the same watcher can pick him up again without the page
// starting from zero.
constexpr float LostTime        = 0.6f;
constexpr float GivesAwayStick2 = 0.2f;  ///< who moves more under what hides him is found
constexpr float FullLeniency    = 200;   ///< would stop the gauge ...
constexpr float LeastPace       = 0.5f;  ///< ... if it could be slower than this

Agent_K* GetFirstOf(const PlayerMove_G::WatcherList& guards, const PlayerMove_G::WatcherList& creatures)
{
    return !guards.IsEmpty() ? guards[0].Get() : !creatures.IsEmpty() ? creatures[0].Get() : nullptr;
}

Handle_K GetIconOf(const Agent_K* agent)
{
    const auto* const watcher = dynamic_cast<const Watcher*>(agent);
    return watcher ? watcher->GetWatchIcon() : Handle_K();
}

bool IsSightPageBusy()
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud && hud->Sight.IsBusy();
}

float GetGaugePace()
{
    const LevelManipulator_G* const level = ScriptMgr().GetLevelManipulator();
    // Leniency 50 gives 1 - 50 / 200 = 0.75; from 100 on the pace stays at 0.5. Without a level it
    // is 1.
    return level ? K_Clamp(1 - level->GetChannel(LeniencyChannel::Creatures) / FullLeniency, LeastPace, 1) : 1;
}

/// The share of the gauge that one frame fills, when all of it takes so many seconds.
float ShareOf(float dt, float seconds)
{
    // A time of zero or less fills or drains the whole gauge in one frame, and keeps the division
    // from zero.
    return seconds > 0 ? dt / seconds : 1;
}

}  // namespace

// ---- Who watches -------------------------------------------------------------------------------------------------------

void PlayerMove_G::PutWatcher(WatcherList& list, bool add, HandleTo<Agent_K> watcher)
{
    // Adding twice or removing what isn't there changes nothing, so a watcher stands in a list at
    // most once and one removal is enough.
    const auto place = std::ranges::find(list, watcher);
    if (add && place == list.end())
        list.Add(watcher);
    else if (!add && place != list.end())
        list.Remove(static_cast<int>(place - list.begin()));
}

bool PlayerMove_G::IsChasedBy(Handle_K creature) const
{
    return std::count(SightCreatures.begin(), SightCreatures.end(), creature) > 0;
}

bool PlayerMove_G::IsSeenBy(Handle_K creature) const
{
    return std::count(DangerCreatures.begin(), DangerCreatures.end(), creature) > 0;
}

int PlayerMove_G::GetSightWatchers(WatcherList& watchers) const
{
    // Appends without clearing, so the count returned includes whatever the caller's list already
    // held.
    for (const WatcherList* list : { &SightCreatures, &SightGuards }) {
        for (const HandleTo<Agent_K> watcher : *list)
            watchers.Add(watcher);
    }
    return watchers.GetCount();
}

/// One that went with its sub-level can't take itself off the lists.
void PlayerMove_G::ForgetGoneWatchers()
{
    for (WatcherList* list : { &SightGuards, &SightCreatures, &DangerGuards, &DangerCreatures }) {
        // Backwards, so that a removal doesn't make the loop skip an entry it has yet to check.
        for (int i = list->GetCount() - 1; i >= 0; --i) {
            if (!(*list)[i])
                list->Remove(i);
        }
    }
}

// ---- Being caught --------------------------------------------------------------------------------------------------------

bool PlayerMove_G::CanBeCaught() const
{
    const Creatures_G* const creature = GetCreature();
    if (!creature || ScriptMgr().GameMgr->Bonuses.HumanMode || ScriptMgr().IsCutSceneRunning || creature->IsHumanCook()
        || GetState() == State::SeenByHuman || GetState() == State::CaughtByHuman || HumanImmunityTime > 0)
        return false;

    const IT_Carrying* const carried = GetLoad();
    if (!carried || GetState() == State::CarryWalk || !carried->GetUses().Has(CarryKind::Hide))
        return true;
    // With something to hide under he is caught only when the stick is pushed far enough, compared
    // as a squared length: (0.4, 0.1) gives 0.17 and keeps him hidden, (0.4, 0.3) gives 0.25 and
    // doesn't.
    return GetState() != State::SmelloSearch && RawStick.GetNorm2() >= GivesAwayStick2;
}

bool PlayerMove_G::IsBeingWatched() const
{
    return SightLevel > 0 || IsSightPageBusy();
}

bool PlayerMove_G::IsSpottedByHuman() const
{
    if (!IsPlayer() || SightLevel < 1)
        return false;
    const auto patrols = [](HandleTo<Agent_K> watcher) {
        const auto* const            creature = dynamic_cast<const Creatures_G*>(watcher.Get());
        const CreaturesMove_G* const mover    = creature ? creature->GetCreatureMover() : nullptr;
        return mover && mover->GetCurrentOrderType() == OrderType::WanderingSpline;
    };
    // One guard is enough, but creatures count only if all of them are wandering along a spline.
    // The test for an empty list is needed because all_of is true for one.
    return !SightGuards.IsEmpty() || (!SightCreatures.IsEmpty() && std::ranges::all_of(SightCreatures, patrols));
}

void PlayerMove_G::LetHimselfBeCaught()
{
    // A stick that has struck is spent.
    if (Node_K* const stick = GetCarried() ? GetCarried()->GetNode() : nullptr;
        stick && GetState() == State::CarryUseStick && Carry.IsStickSpent) {
        // The stick's node was fetched before the throw, so removing it doesn't depend on his
        // still carrying it.
        ThrowCarriedObject(false);
        stick->RemoveFromWorld(true);
    }
    ForceState(State::SeenByHuman);
}

void PlayerMove_G::ClearSightGauge()
{
    SightLevel    = 0;
    SightHoldTime = 0;
    InSight       = false;
}

void PlayerMove_G::ClearDetection()
{
    ClearSightGauge();
    WasInSight = InDanger = false;
    SightGuards.Clear(true);
    // Those who keep him in mind would not enter themselves again.
    for (const HandleTo<Agent_K> watcher : std::exchange(SightCreatures, {})) {
        // The loop runs over a list already moved out of the member, so a mover that takes itself
        // off SightCreatures meanwhile can't disturb it.
        const auto* const creature = dynamic_cast<const Creatures_G*>(watcher.Get());
        if (CreaturesMove_G* const mover = creature ? creature->GetCreatureMover() : nullptr)
            mover->LoseSightOfHero();
    }
}

void PlayerMove_G::TakeLeave()
{
    FriendsMove_G::TakeLeave();
    Fade::LetGo(Dark::Death);
    ClearDetection();
}

// ---- The gauge -------------------------------------------------------------------------------------------------------------

void PlayerMove_G::UpdateSightGauge(float dt)
{
    if (SightLostTime > 0)
        SightLostTime -= dt;
    // Must come before the first watcher is dereferenced below.
    ForgetGoneWatchers();

    InSight = HasSightWatchers() && !ScriptMgr().IsGameplayBlocked();
    if (InSight) {
        const Agent_K& watcher = *GetFirstOf(SightGuards, SightCreatures);
        // Goes before the filling, since a change of watcher empties the gauge.
        FollowWatcher(watcher);
        // While the page is busy the gauge stands still for a watcher who goes on seeing him.
        if (!IsSightPageBusy() && watcher.GetNode())
            FillSightGauge(watcher, dt);
    }
    if (!InSight && SightLevel > 0)
        DrainSightGauge(dt);
    if (!InSight && WasInSight)
        SightLostTime = LostTime;
    // Set only now, because FollowWatcher and the test above need the value of the last frame.
    WasInSight = InSight;
    UpdateDangerPage();
}

void PlayerMove_G::FollowWatcher(const Agent_K& watcher)
{
    const bool isAnother = watcher.GetNode() != SightWatcherNode;
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer()) {
        PageHumanSight& page = hud->Sight;
        page.RefreshShown();
        page.Icon = GetIconOf(&watcher);
        // The same watcher goes on from the level shown, unless sight was lost for longer than
        // LostTime.
        if (isAnother || (!WasInSight && SightLostTime <= 0))
            page.ShownLevel = 0;
        if (isAnother)
            page.SecondValue = 0;
    }
    if (isAnother) {
        ClearSightGauge();
        SightWatcherNode = watcher.GetNode();
    }
    SeenByHuman = SightGuards.IsEmpty() ? nullptr : &watcher;
    SeenByDog   = SightGuards.IsEmpty() ? &watcher : nullptr;
}

void PlayerMove_G::FillSightGauge(const Agent_K& agent, float dt)
{
    const auto* const watcher = dynamic_cast<const Watcher*>(&agent);
    float             share;
    // A kill time replaces distance, tuning and leniency altogether.
    if (const std::optional<float> killTime = watcher ? watcher->GetKillTime() : std::nullopt) {
        share = ShareOf(dt, *killTime);
    } else {
        const GaugeTimes own     = watcher ? watcher->GetGaugeOverrides() : GaugeTimes();
        // The watcher's own value counts only above zero; otherwise the tuning stands in.
        const auto       valueOf = [this](float itsOwn, Tuning usual) { return itsOwn > 0 ? itsOwn : GetParam(usual); };
        const float      near = valueOf(own.Near, Tuning::SightNear), far = valueOf(own.Far, Tuning::SightFar);
        const float      distance = (agent.GetNode()->GetWorldPosition() - Position).GetNormXZ();
        // Near is tested first, so the division runs only with far beyond near. With near 2, far
        // 10 and distance 4 it gives 0.25; times of 1 and 5 seconds then make a fill time of 2.
        const float      farness  = distance <= near ? 0 : distance >= far ? 1 : (distance - near) / (far - near);
        const float fillTime = std::lerp(valueOf(own.NearTime, Tuning::SightNearTime), valueOf(own.FarTime, Tuning::SightFarTime), farness);
        share                = fillTime > 0 ? dt / fillTime * GetGaugePace() : 1;
    }
    SightLevel    = K_MinFloat(SightLevel + share, 1);
    // Renewed with each filling, so the wait before draining counts from the last one.
    SightHoldTime = GetParam(Tuning::SightHoldTime);
}

void PlayerMove_G::DrainSightGauge(float dt)
{
    // A longer tuned hold is cut to MostHoldTime here, in the first frame of draining.
    SightHoldTime = K_Clamp(SightHoldTime - dt, 0, MostHoldTime);
    if (SightHoldTime > 0)
        return;
    SightLevel -= ShareOf(dt, GetParam(Tuning::SightDecayTime));
    if (SightLevel > 0)
        return;
    SightLevel       = 0;
    SightLostTime    = 0;
    // With the node forgotten, even the same watcher counts as another next time and starts
    // afresh.
    SightWatcherNode = {};
}

void PlayerMove_G::UpdateDangerPage()
{
    // The danger page waits until the gauge is empty, so this has to follow the filling and
    // draining.
    InDanger = SightLevel <= 0 && HasDangerWatchers() && !ScriptMgr().IsGameplayBlocked();
    if (InGamePlayer_G* const hud = InDanger ? InGamePlayer_G::OfFirstPlayer() : nullptr) {
        hud->Danger.RefreshShown();
        hud->Danger.Icon = GetIconOf(GetFirstOf(DangerGuards, DangerCreatures));
    }
}

float GetSightGaugeLevel()
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    // The level the page shows, which can differ from SightLevel; 0 without a page.
    return hud ? hud->Sight.ShownLevel : 0;
}

bool GetSightGaugeShown()
{
    const float level = GetSightGaugeLevel();
    return level > 0 && level <= 1;
}
