// At a station a mission, not the stick, says what the creature does.
//
//     PUSHLIFTSTART -> PUSHLIFTCURRENT -> PUSHLIFTEND -> PUSHLIFTSTART
//     CONTROLPANEL_STRAF_*, CONTROLPANEL_ACTION_* -> CONTROLPANEL_WAIT
//     STATIC_ACTION -> STATIC_WAIT

#include "Movement/CreaturesMove_G.h"

#include "Animation/KeyMessages.h"
#include "Creatures/Creatures_G.h"
#include "Missions/MiniGames/Mission_ControlPanel.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/UnavailableMissions.h"
#include "Scene/Node_K.h"

namespace {

// The sides are also steps: StepAlongPanel adds one to the stand's number, so from stand 2 Left
// leads to 1 and Right to 3.
constexpr int Left = -1, Right = 1;

// Null when no control panel mission is running, so callers check it. They ask again on each call
// instead of keeping the pointer.
Mission_ControlPanel* FindPanel()
{
    return MissionManager_G::Get().FindRunning<Mission_ControlPanel>();
}

}  // namespace

// ---- Standing still --------------------------------------------------------------------------------------------------

void CreaturesMove_G::StateSemaphoreInit(float dt, const CreatureInput& input)
{
    SetVelocity({});
    PlayAnim(Anim::Run);
    SetState(State::SemaphoreCore);
}

void CreaturesMove_G::StateSemaphoreCore(float dt, const CreatureInput& input)
{
    SetVelocity({});
}

// The leaving call doesn't touch the velocity, so one already set for the next state is kept.
void CreaturesMove_G::StateShootTargetInit(float dt, const CreatureInput& input)
{
    if (!StateLeaving)
        SetVelocity({});
}

// ---- Pushing and lifting ---------------------------------------------------------------------------------------------

void CreaturesMove_G::PlayAnimByProgress(Anim::Id first, Anim::Id last, float progress)
{
    constexpr float blend = 0.1f;

    // The ids from first to last must be consecutive. With a span of 7, progress 0.5 gives 3.5,
    // cut to step 3; the last pose appears only at progress 1.
    const int step = static_cast<int>(static_cast<float>(last - first) * K_Clamp(progress, 0, 1));
    PlayAnimBlendIfNew(static_cast<Anim::Id>(first + step), blend);
}

void CreaturesMove_G::StatePushLiftStart(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(Anim::PushLiftStart);
        ShowPart(K_NameCrc("Object"));
    }
    if (!LeaveIf(AnimEnd < StateTime, State::PushLiftCurrent))
        StopOnGround(dt);
}

// Follows the mission through pushing, a bridging animation and lifting. Without a running mission
// the creature stays in its first pose and is only brought to a stop.
void CreaturesMove_G::StatePushLiftCurrent(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return MoveFlags.Set(MoveFlag::Noticed);
    if (StateEntered) {
        PlayAnim(Anim::Push0);
        AnimMark = 0;
    }

    if (const auto* const lift = MissionManager_G::Get().FindRunning<Mission_PushLift>()) {
        // The order matters, as LiftDone must win over Lifting. The bridge starts only from Push7:
        // begun at a StateTime of 4 and lasting 0.5, it sets AnimMark to 4.5, and Lift0 follows
        // once that has passed.
        if (!lift->LiftStarted)
            PlayAnimByProgress(Anim::Push0, Anim::Push7, lift->Progress);
        else if (lift->LiftDone)
            ChangeState(State::PushLiftEnd);
        else if (lift->Lifting)
            PlayAnimByProgress(Anim::Lift0, Anim::Lift8, lift->Progress);
        else if (AnimId == Anim::Push7)
            AnimMark = StateTime + PlayAnimOnce(Anim::PushToLift);
        else if (AnimId == Anim::PushToLift && AnimMark < StateTime)
            PlayAnim(Anim::Lift0);
    }
    StopOnGround(dt);
}

void CreaturesMove_G::StatePushLiftEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return MoveFlags.Set(MoveFlag::Noticed);
    if (StateEntered)
        AnimEnd = PlayAnimOnce(Anim::PushLiftEnd);
    if (!LeaveIf(AnimEnd < StateTime, State::PushLiftStart))
        StopOnGround(dt);
}

// ---- The control panel -----------------------------------------------------------------------------------------------

void CreaturesMove_G::StateControlPanelWait(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        PlayAnim(Anim::PanelWait);
        PassThroughWorld();
    }
    SetVelocity({});
}

void CreaturesMove_G::StateControlPanelStrafLeft(float dt, const CreatureInput& input)
{
    StepAlongPanel(dt, Left, Anim::PanelStepLeft);
}

void CreaturesMove_G::StateControlPanelStrafRight(float dt, const CreatureInput& input)
{
    StepAlongPanel(dt, Right, Anim::PanelStepRight);
}

// Moves one stand sideways in the time the animation takes. Without a stand on that side the
// animation still plays to its end, but no velocity is set and the stand number stays.
void CreaturesMove_G::StepAlongPanel(float dt, int side, Anim::Id anim)
{
    if (StateEntered)
        PlayAnim(anim);
    Mission_ControlPanel* const panel = FindPanel();
    if (!panel)
        return;

    // Worked out anew on each call, so SetStand has to wait for the leaving call. Made earlier, it
    // would shift the goal one stand further in mid-step.
    const int           next  = panel->GetStand() + side;
    const Node_K* const stand = panel->GetStandNode(next);
    if (StateLeaving) {
        if (Node_K* const hero = stand ? GetHeroNode() : nullptr) {
            panel->SetStand(next);
            // Puts the hero exactly on the stand, so small errors don't add up over many steps.
            hero->SetWorldPosition(stand->GetWorldPosition());
        }
        return;
    }

    if (stand && dt > 0) {
        const Vec3f even     = panel->GetStepVelocity(next, GetAnimDuration(anim));
        // This speed would cover the rest of the way in one frame, and the slower of the two is
        // used so as not to overshoot. With 0.03 left and a dt of 0.02 it is 1.5, which replaces
        // an even speed of 2.
        const Vec3f arriving = (stand->GetWorldPosition() - CreatureNode->GetWorldPosition()) / dt;
        SetVelocity(even.GetNorm() > arriving.GetNorm() ? arriving : even);
    }
    LeaveIf(HasAnimPlayedOut(anim), State::ControlPanelWait);
}

void CreaturesMove_G::StateControlPanelActionLeft(float dt, const CreatureInput& input)
{
    WorkPanelSwitch(Left, Anim::PanelLeftFlip);
}

void CreaturesMove_G::StateControlPanelActionRight(float dt, const CreatureInput& input)
{
    WorkPanelSwitch(Right, Anim::PanelRightFlip);
}

void CreaturesMove_G::WorkPanelSwitch(int side, Anim::Id anim)
{
    Mission_ControlPanel* const panel = FindPanel();
    if (!panel || StateLeaving)
        return;
    if (StateEntered)
        PlayAnim(anim);

    // The switch is flipped when the animation's touch is flagged, not on entry. The flag passed
    // is true for the right side and false for the left.
    if (MoveFlags.Has(MoveFlag::ActionTouches))
        panel->FlipSwitch(side == Right);
    SetVelocity({});
    LeaveIf(HasAnimPlayedOut(anim), State::ControlPanelWait);
}

// ---- Whatever the mission asks for -----------------------------------------------------------------------------------

bool CreaturesMove_G::TryCheer()
{
    // Cheering is allowed only from states flagged FollowsSlope, such as WAIT or RUN, and with
    // nothing carried; CARRYWAIT has the flag too, hence the second test.
    if (!HasStateFlags(StateFlag::FollowsSlope) || GetCarried())
        return false;
    // Must be set before the state changes, because StateStaticAction plays whatever is stored
    // here when it is entered.
    StaticActionAnim = Anim::Won;
    PlaySound(Sound::GameWon);
    SetState(State::StaticAction);
    return true;
}

// All the work is done on entry, so a later change of StaticWaitAnim isn't picked up by this
// handler until the state is entered again.
void CreaturesMove_G::StateStaticWait(float dt, const CreatureInput& input)
{
    if (!StateEntered)
        return;
    ResetStateDefaults();
    PlayAnim(StaticWaitAnim);
    SetVelocity({});
}

// The mission manager is told only when LeaveIf really leaves for STATIC_WAIT, so an action cut
// short by another state sends no such notice from here.
void CreaturesMove_G::StateStaticAction(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(StaticActionAnim);
        SetVelocity({});
    }
    // An action with a repeated part lasts until another one is asked for.
    if (LeaveIf(GetAnimDuration(StaticActionAnim) <= StateTime && !IsAnimEventPassed(MsgLoopStart), State::StaticWait))
        MissionManager_G::Get().NotifyCreatureEvent(*Creature);
}
