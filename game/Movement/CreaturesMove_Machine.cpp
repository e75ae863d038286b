// How a creature gets from one state to the next.

#include "Movement/CreaturesMove_G.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Carrying.h"
#include "Vocabulary/Names.h"

// ---- Asking for a state --------------------------------------------------------------------------------------------

void CreaturesMove_G::SetState(State state)
{
    // Just the wish is noted here. RunStates sees that CurrentState differs from RunState, then
    // runs the leaving call of the old state and the entering call of the new one.
    CurrentState = ToKnownState(state);
    if (IsPlayer() && ScriptMgr().Debug.DebugCreatureState) {
        const std::string name(GetStateInfo(CurrentState).Name);
        Console_K::Print("State(%d) : %d %s", GetPlayerIndex(), static_cast<int>(gData.FrameCounter), name.c_str());
    }
}

// A locked state refuses the change without telling the caller.
void CreaturesMove_G::SetStateIfUnlocked(State state)
{
    if (!HasStateFlags(StateFlag::Locked))
        SetState(state);
}

// Asking for the state he is already in starts it again, which SetState by itself wouldn't do.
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
    // Drops a change that was still pending. With RunState A and CurrentState B, forcing C makes
    // the next pass leave B, not A.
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
    // Clock and stamps have to be reset together; stamps from the old clock would lie ahead of the
    // new one and give negative times.
    LastInState.fill(Never);
}

bool CreaturesMove_G::TryCheer()
{
    // Carrying something forbids the cheer unless it is a load that has been delivered.
    const bool isRiding = CurrentState == State::Raft, hasTrophy = GetLoad() && GetLoad()->IsDelivered();
    if ((!isRiding && !HasStateFlags(StateFlag::FollowsSlope)) || (GetCarried() && !hasTrophy))
        return false;
    PlaySound(Sound::GameWon);
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(Fx::Cheer, CreatureNode, true, nullptr, Bone::Head, GetSkeleton());
    // On a raft the gesture is laid over the ride, as a change to StaticAction would end the Raft
    // state.
    if (isRiding) {
        GestureOnRaft(Anim::Won, GetAnimDuration(Anim::Won));
        return true;
    }
    StaticActionAnim                     = Anim::Won;
    // A player whose index is not below the viewport count has no picture of his own. With two
    // viewports, player 2 turns to the camera of the script manager's player. A creature without a
    // player doesn't turn at all.
    const bool            isInOthersView = GetPlayer() && GetPlayer()->GetPlayerIndex() >= GetPlayer()->GetGame()->GetViewportCount();
    const Player_G* const seenBy         = isInOthersView ? ScriptMgr().GetPlayer() : GetPlayer();
    if (CameraMove_G* const camera = seenBy ? seenBy->GetCamera() : nullptr)
        FaceTowards(camera->GoWhereHeIsSeenWhole());
    SetState(State::StaticAction);
    return true;
}

bool CreaturesMove_G::IsComingToGround() const
{
    const bool isFalling = IsInStates(State::Fall, State::NearFall) || IsInStates(State::FlyLand, State::Fly)
                        || CurrentState == State::DashFall || CurrentState == State::BumpersEject;
    return isFalling || GetStateInfo(CurrentState).Flags.Has({ StateFlag::Jumping, StateFlag::BeingHit, StateFlag::Locked });
}

std::optional<State> CreaturesMove_G::FindStateByName(std::string_view name)
{
    // Relies on the states being numbered without gaps from Init up to Count.
    for (State state = State::Init; state < State::Count; state = static_cast<State>(static_cast<int>(state) + 1)) {
        if (GetStateInfo(state).Name == name)
            return state;
    }
    return {};
}

// ---- Running it ----------------------------------------------------------------------------------------------------

void CreaturesMove_G::AdvanceStateClock(float dt)
{
    Clock += dt;
    // The current state is stamped at each step, so its stamp stops moving once it is left, and
    // the time since then is simply the difference.
    LastInState[static_cast<size_t>(CurrentState)] = Clock;
}

float CreaturesMove_G::GetTimeSinceState(State state) const
{
    const double last = LastInState[static_cast<size_t>(ToKnownState(state))];
    // Never is passed on as it is, since a difference from it would mean nothing. A state last
    // stamped at 12.5 gives 1.5 when the clock stands at 14.
    return static_cast<float>(last == Never ? Never : Clock - last);
}

// When A's handler asks for B, the next pass calls A once more with StateLeaving set, then B with
// StateEntered set and StateTime 0. The passes end as soon as a handler leaves CurrentState alone.
void CreaturesMove_G::RunStates(float dt, const CreatureInput& input)
{
    constexpr int maxPasses = 9;  // states that keep handing over to each other go on in the next frame

    for (int pass = 0; pass < maxPasses; ++pass) {
        StateEntered = false;
        if (RunState != CurrentState) {
            StateLeaving = true;
            RunHandler(RunState, dt, input);
            StateTime    = 0;
            StateEntered = true;
            PrevState    = RunState;
            // Read again rather than remembered, because the leaving call may itself have asked
            // for another state.
            RunState     = CurrentState;
        }
        StateLeaving = false;
        RunHandler(CurrentState, dt, input);
        if (CurrentState == RunState)
            break;
    }
    // Added after the handlers, so that the entering call sees 0.
    StateTime += dt;
}

void CreaturesMove_G::ResetStateDefaults()
{
    SetFlag(MoverFlag::StepsDown);
    LandAnim = Anim::Default;
}
