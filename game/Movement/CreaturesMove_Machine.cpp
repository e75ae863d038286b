// How a creature gets from one state to the next, and the ways out that many states share.

#include "Movement/CreaturesMove_G.h"

#include "Agents/VolumeAgent_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Physics/V_RaftMove.h"

// ---- Asking for a state --------------------------------------------------------------------------------------------

void CreaturesMove_G::SetState(State state)
{
    CurrentState = ToKnownState(state);
    if (IsPlayer() && ScriptMgr().Debug.DebugCreatureState) {
        const std::string name(GetStateInfo(CurrentState).Name);
        Console_K::Print("State(%d) : %d %s", GetPlayerIndex(), static_cast<int>(gData.FrameCounter), name.c_str());
    }
}

void CreaturesMove_G::SetStateIfUnlocked(State state)
{
    if (!HasStateFlags(StateFlag::Locked))
        SetState(state);
}

void CreaturesMove_G::ChangeState(State state)
{
    if (state == CurrentState)
        ForgetRunState();
    SetState(state);
}

void CreaturesMove_G::ForceState(State state)
{
    LetGo(true);
    StateLeaving = false;
    PrevState    = State::InvalidState;
    RunState     = CurrentState;
    ChangeState(state);
}

void CreaturesMove_G::ResetStates()
{
    SetState(State::Init);
    PrevState    = State::InvalidState;
    RunState     = State::InvalidState;
    StateEntered = false;
    StateLeaving = false;
    StateTime    = 0;
    Clock        = 0;
    LastInState.fill(Never);
}

// ---- Letting go ----------------------------------------------------------------------------------------------------

void CreaturesMove_G::LetGo(bool tilt, bool dropOnly)
{
    ThrowCarriedObject(tilt, dropOnly);
    Carry.Target = {};
    ResetLinks();
}

void CreaturesMove_G::ThrowCarriedObject(bool tilt, bool dropOnly)
{
    if (IT_Carrying* const object = GetLoad())
        object->Throw(tilt, dropOnly, -1);
}

void CreaturesMove_G::ResetLinks()
{
    SetRopeObject(nullptr);
    MarkPerchUsed(false);
    Rope.Factor      = 1;
    Rope.RegrabDelay = -1;
    Rope.Left        = {};
    Perch            = {};
}

void CreaturesMove_G::TakeLeave()
{
    LetGo();
    if (IT_BallWalkMove_G* const ball = GetRiddenBall(); ball && ball->GetRider() == this)
        ball->Dismount();
    if (V_RaftMove* const raft = GetRiddenRaft(); raft && raft->IsRider(*this))
        raft->SetRider(nullptr);
    LoseSightOfHero();
    LeaveVolumes();
}

// ---- Running it ----------------------------------------------------------------------------------------------------

void CreaturesMove_G::AdvanceStateClock(float dt)
{
    Clock += dt;
    LastInState[static_cast<size_t>(CurrentState)] = Clock;
}

float CreaturesMove_G::GetTimeSinceState(State state) const
{
    const double last = LastInState[static_cast<size_t>(ToKnownState(state))];
    return static_cast<float>(last == Never ? Never : Clock - last);
}

void CreaturesMove_G::RunStates(float dt, const CreatureInput& input)
{
    constexpr int maxPasses = 9;  // states that keep handing over to each other go on in the next frame

    for (int pass = 0; pass < maxPasses; ++pass) {
        StateEntered = false;
        if (RunState != CurrentState) {
            StateLeaving = true;
            (this->*GetStateHandler(RunState))(dt, input);
            StateTime    = 0;
            StateEntered = true;
            PrevState    = RunState;
            RunState     = CurrentState;
        }
        StateLeaving = false;
        (this->*GetStateHandler(CurrentState))(dt, input);
        if (CurrentState == RunState)
            break;
    }
    StateTime += dt;
}

void CreaturesMove_G::ResetStateDefaults()
{
    SetFlag(MoverFlag::StepsDown);
    LandAnim = Anim::Default;
}

// ---- Ways out ------------------------------------------------------------------------------------------------------

bool CreaturesMove_G::LeaveIf(bool condition, State next)
{
    if (condition)
        ChangeState(next);
    return condition;
}

bool CreaturesMove_G::LeaveIfHit()
{
    return LeaveIf(IsHurtByContact(), State::Impact) || LeaveIf(MoveFlags.Has(MoveFlag::KnockedDown), State::ImpactHide)
        || LeaveIf(IsHitByPlayer(), State::ImpactEnemies);
}

bool CreaturesMove_G::LeaveIfFallingOrHit()
{
    return LeaveIf(ShouldFall(false), State::Fall) || LeaveIfHit();
}

bool CreaturesMove_G::LeaveIfPickingUp(const CreatureInput& input)
{
    return LeaveIf(CheckCarryAction(input) == CarryAction::PickUp, State::CarryStart);
}

bool CreaturesMove_G::LeaveIfSpecialGround()
{
    return LeaveIf(Contact && IsOnSlideGround(), State::GlisMove) || LeaveIf(IsOnSlideObject(), State::GlisMoveOnObject)
        || LeaveIf(CanSkid(), State::SkidWait) || LeaveIf(CanStick(), State::StickyWait);
}

bool CreaturesMove_G::LeaveIfNoticing(float dt)
{
    if (LeaveIf(ShouldNotice(dt), State::Notice))
        return true;
    EndEngagement();
    return false;
}

bool CreaturesMove_G::LeaveIfAttacking()
{
    return LeaveIf(CanNearAttack(), State::NearAttack) || LeaveIf(CanBounceAttack(), State::AttackBounce)
        || LeaveIf(CanThrowAttack(), State::AttackThrow) || LeaveIf(CanChargeAttack(), State::AttackCharge)
        || LeaveIf(CanThiefAttack(), State::AttackThief);
}

bool CreaturesMove_G::WantsJump(const CreatureInput& input) const
{
    return input[Button::Jump].Pressed && Creature->CanJump();
}

bool CreaturesMove_G::CanDash(const CreatureInput& input) const
{
    constexpr float fullStick = 0.9f;
    return input[Button::Dash].Down && IsPlayer() && !GetCarried() && Creature->CanDash() && input.Stick.GetNorm() >= fullStick;
}
