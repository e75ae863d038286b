// At a station a mission, not the stick, says what the creature does.
//
//     PUSHLIFTSTART -> PUSHLIFTCURRENT -> PUSHLIFTEND -> PUSHLIFTSTART
//     CONTROLPANEL_STRAF_*, CONTROLPANEL_ACTION_* -> CONTROLPANEL_WAIT
//     STATIC_ACTION -> STATIC_WAIT

#include "Movement/CreatureStates_G.h"

#include "Animation/KeyMessages.h"
#include "Creatures/Creatures_G.h"
#include "Missions/MiniGames/Mission_ControlPanel.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/UnavailableMissions.h"
#include "Scene/Node_K.h"

namespace {

// Runs routines whose pace is set by a mission or by the length of an animation, with the stick
// ignored throughout. The push and lift states follow the progress and flags of the running
// mission. The panel states look their mission up each frame, do nothing without it, and go back
// to ControlPanelWait when their animation is over. The static states play whichever animations
// have been set for them and report the end of an action to the mission manager. Left and Right
// are added to the number of a stand, so their values matter as well as their signs.
constexpr int Left = -1, Right = 1;

Mission_ControlPanel* FindPanel()
{
    // Null while no panel mission is running, and both callers check for that.
    return MissionManager_G::Get().FindRunning<Mission_ControlPanel>();
}

}  // namespace

// ---- Standing still --------------------------------------------------------------------------------------------------

void CreatureStates_G::StateSemaphoreInit(float dt, const CreatureInput& input)
{
    SetVelocity({});
    PlayAnim(Anim::Run);
    // Nothing is waited for, so this state passes on to SemaphoreCore the first time it runs.
    SetState(State::SemaphoreCore);
}

void CreatureStates_G::StateSemaphoreCore(float dt, const CreatureInput& input)
{
    SetVelocity({});
}

void CreatureStates_G::StateShootTargetInit(float dt, const CreatureInput& input)
{
    if (!StateLeaving)
        SetVelocity({});
}

// ---- Pushing and lifting ---------------------------------------------------------------------------------------------

void CreatureStates_G::StatePushLiftStart(float dt, const CreatureInput& input)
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

void CreatureStates_G::StatePushLiftCurrent(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return MoveFlags.Set(MoveFlag::Noticed);
    if (StateEntered) {
        PlayAnim(Anim::Push0);
        PushToLiftEnd = 0;
    }

    // The order of the tests matters. Before the lift starts, progress drives the push poses; once
    // it is done he leaves; while it runs, progress drives the lift poses. Between push and lift,
    // Push7 leads to PushToLift and that to Lift0. A PushToLift of 0.5 seconds begun at 3 gives
    // way once StateTime passes 3.5. Without a mission he just stands.
    if (const auto* const lift = MissionManager_G::Get().FindRunning<Mission_PushLift>()) {
        if (!lift->LiftStarted)
            PlayAnimByProgress(Anim::Push0, Anim::Push7, lift->Progress);
        else if (lift->LiftDone)
            ChangeState(State::PushLiftEnd);
        else if (lift->Lifting)
            PlayAnimByProgress(Anim::Lift0, Anim::Lift8, lift->Progress);
        else if (AnimId == Anim::Push7)
            PushToLiftEnd = StateTime + PlayAnimOnce(Anim::PushToLift);
        else if (AnimId == Anim::PushToLift && PushToLiftEnd < StateTime)
            PlayAnim(Anim::Lift0);
    }
    StopOnGround(dt);
}

void CreatureStates_G::StatePushLiftEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return MoveFlags.Set(MoveFlag::Noticed);
    if (StateEntered)
        AnimEnd = PlayAnimOnce(Anim::PushLiftEnd);
    if (!LeaveIf(AnimEnd < StateTime, State::PushLiftStart))
        StopOnGround(dt);
}

// ---- The control panel -----------------------------------------------------------------------------------------------

void CreatureStates_G::StateControlPanelWait(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        PlayAnim(Anim::PanelWait);
        PassThroughWorld();
    }
    SetVelocity({});
}

void CreatureStates_G::StateControlPanelStrafLeft(float dt, const CreatureInput& input)
{
    StepAlongPanel(dt, Left, Anim::PanelStepLeft);
}

void CreatureStates_G::StateControlPanelStrafRight(float dt, const CreatureInput& input)
{
    StepAlongPanel(dt, Right, Anim::PanelStepRight);
}

void CreatureStates_G::StepAlongPanel(float dt, int side, Anim::Id anim)
{
    if (StateEntered)
        PlayAnim(anim);
    Mission_ControlPanel* const panel = FindPanel();
    if (!panel)
        return;

    // The panel's stand changes only when the state is left, so this stays the same goal for the
    // whole step. Where no such stand exists he plays the step on the spot.
    const int           next  = panel->GetStand() + side;
    const Node_K* const stand = panel->GetStandNode(next);
    // This comes after the lookups because leaving is what completes the step: the new stand is
    // recorded and the hero put exactly on it, which removes whatever distance the frames left
    // over.
    if (StateLeaving) {
        if (Node_K* const hero = stand ? GetHeroNode() : nullptr) {
            panel->SetStand(next);
            hero->SetWorldPosition(stand->GetWorldPosition());
        }
        return;
    }

    // A frame of no length would divide by zero below.
    if (stand && dt > 0) {
        const Vec3f even     = panel->GetStepVelocity(next, GetAnimDuration(anim));
        const Vec3f arriving = (stand->GetWorldPosition() - CreatureNode->GetWorldPosition()) / dt;
        // The slower of two speeds: an even one for the whole animation, and the one that covers
        // the rest in this frame. With 0.01 left and a dt of 0.02 the second is 0.5, so an even
        // speed of 1.2 is cut to that and he doesn't overshoot.
        SetVelocity(even.GetNorm() > arriving.GetNorm() ? arriving : even);
    }
    LeaveIf(HasAnimPlayedOut(anim), State::ControlPanelWait);
}

void CreatureStates_G::StateControlPanelActionLeft(float dt, const CreatureInput& input)
{
    WorkPanelSwitch(Left, Anim::PanelLeftFlip);
}

void CreatureStates_G::StateControlPanelActionRight(float dt, const CreatureInput& input)
{
    WorkPanelSwitch(Right, Anim::PanelRightFlip);
}

void CreatureStates_G::WorkPanelSwitch(int side, Anim::Id anim)
{
    Mission_ControlPanel* const panel = FindPanel();
    if (!panel || StateLeaving)
        return;
    if (StateEntered)
        PlayAnim(anim);

    // The switch waits for the moment of touch in the animation instead of flipping on entry. The
    // panel is told true for the right side and false for the left.
    if (MoveFlags.Has(MoveFlag::ActionTouches))
        panel->FlipSwitch(side == Right);
    SetVelocity({});
    LeaveIf(HasAnimPlayedOut(anim), State::ControlPanelWait);
}

// ---- Whatever the mission asks for -----------------------------------------------------------------------------------

void CreatureStates_G::StateStaticWait(float dt, const CreatureInput& input)
{
    // Everything is set up on entry; afterwards the animation runs on until another state is asked
    // for.
    if (!StateEntered)
        return;
    ResetStateDefaults();
    PlayAnim(StaticWaitAnim);
    SetVelocity({});
}

// The mission hears of the end only when the action runs out by itself. If another state takes its
// place, no notice goes out from here.
void CreatureStates_G::StateStaticAction(float dt, const CreatureInput& input)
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
