// What a creature holds on to, rides and carries, and how it lets go of it.

#include "Movement/CreaturesMove_G.h"

#include "Agents/VolumeAgent_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_BallWalk_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/Ropes_G.h"
#include "Physics/V_RaftMove.h"

#include <algorithm>

// ---- Ropes, jump points, balls, rafts ------------------------------------------------------------------------------

void CreaturesMove_G::SetRopeObject(const Rope_G* rope)
{
    // A null rope means letting go, so the node to report is the one still held. It has to be read
    // before Rope.Node is overwritten below.
    const HandleTo<Node_K> node = rope ? rope->Node : Rope.Node;
    // The hint counts as used while the rope is held and is given back on release, for this
    // player's index.
    if (ActionHelper_G* hints = ScriptMgr().ActionHints.Get(); hints && node)
        hints->SetHintUsed(node, {}, rope != nullptr, GetPlayerIndex());
    Rope.Node = rope ? node : HandleTo<Node_K>();
}

// Just the node is kept, and the rope is looked up from it at each call. Null when no rope is held
// or there is no rope manager.
Rope_G* CreaturesMove_G::GetRopeObject() const
{
    Ropes_G* const ropes = Rope.Node ? ScriptMgr().Ropes.Get() : nullptr;
    return ropes ? ropes->FindRope(Rope.Node) : nullptr;
}

// Nothing changes when no walkable rope lies within reach.
void CreaturesMove_G::GrabNearestRope()
{
    constexpr float reach = 10;

    Ropes_G* const      ropes = ScriptMgr().Ropes.Get();
    const Rope_G* const rope  = ropes ? ropes->FindRopeNear(GetPosition(), { RopeKind::Walk, reach }) : nullptr;
    if (!rope)
        return;
    RopePoint point;
    rope->ProjectPoint(GetPosition(), point);
    SetRopeObject(rope);
    Rope.T      = point.Parameter;
    Rope.Weight = Rope.Balance = 0;
    // SetState alone doesn't begin a state anew when he is already in it, since RunStates goes by
    // the difference between RunState and CurrentState.
    ForgetRunState();
    SetState(rope->IsBeam() ? State::WaitBeamRun : State::WaitRope);
}

// Does nothing without a perch, so it must be called while Perch still holds the old one.
void CreaturesMove_G::MarkPerchUsed(bool used)
{
    if (ActionHelper_G* const hints = ScriptMgr().ActionHints.Get(); hints && Perch.Point)
        hints->SetHintUsed(Perch.Point.Node, {}, used, GetPlayerIndex());
}

// Works for player movers alone; others get null. A ball that any player holds is passed over, his
// own included, so a second call moves him to another ball or does nothing.
IT_BallWalk_G* CreaturesMove_G::PlaceOnNearestBall()
{
    PlayerMove_G* const rider = AsPlayerMove();
    if (!rider)
        return nullptr;
    const auto isRidden = [](const IT_BallWalk_G& ball) {
        return std::ranges::any_of(Friends_G::GetPlayers(), [&](const Player_G* player) {
            const PlayerMove_G* const mover = player->GetPlayerMover();
            return mover && mover->BallHandle == ball.GetMover();
        });
    };
    const auto distanceTo = [&](const IT_BallWalk_G& ball) { return Vec3f::DistanceSq(ball.GetNode()->GetWorldPosition(), GetPosition()); };

    IT_BallWalk_G* nearest = nullptr;
    for (IT_BallWalk_G* ball : IT_BallWalk_G::GetAll())
        if (ball->GetNode() && !isRidden(*ball) && (!nearest || distanceTo(*ball) < distanceTo(*nearest)))
            nearest = ball;
    if (!nearest)
        return nullptr;
    // This handle is the claim on the ball: isRidden reads it for the other players and
    // GetRiddenBall for himself.
    rider->BallHandle = nearest->GetMover();
    SetPosition(nearest->GetNode()->GetWorldPosition() + K_UpAxis);
    ForgetRunState();
    SetState(State::BallWalking);
    return nearest;
}

// Null also when the ball has lost its owner or the owner its node, so callers may use both
// without asking again.
IT_BallWalkMove_G* CreaturesMove_G::GetRiddenBall() const
{
    const PlayerMove_G* const player = AsPlayerMove();
    IT_BallWalkMove_G* const  ball   = player ? HandleTo<IT_BallWalkMove_G>(player->BallHandle).Get() : nullptr;
    return ball && ball->GetOwner() && ball->GetOwner()->GetNode() ? ball : nullptr;
}

// False when he already sits on a raft or none is free; in both cases nothing has moved. All rafts
// are asked, not just the one in Raft.Move.
bool CreaturesMove_G::BoardNearestRaft(bool bringRaft)
{
    if (std::ranges::any_of(V_RAFT::GetAll(), [&](const V_RAFT* each) { return each->GetRaftMove()->IsRider(*this); }))
        return false;
    V_RaftMove* const raft = V_RAFT::FindNearestFree(GetPosition());
    if (!raft)
        return false;
    if (raft->IsDisabled())
        raft->Reset();  // a volume has hidden it: he would wait for ever for it to move
    // With the raft's origin at height 5 and its seat at 4.6, the body goes 0.4 above the
    // creature, which brings the seat to his own height. Without bringRaft he goes to the raft
    // instead.
    if (bringRaft)      // with its seat there: else it would begin below the water
        raft->PlaceBody(GetPosition() + K_UpAxis * (raft->GetPosition().y - raft->GetSeatPosition().y));
    else
        Teleport(raft->GetPosition());
    raft->Board(*this);
    return true;
}

void CreaturesMove_G::GestureOnRaft(Anim::Id gesture, float seconds)
{
    Raft.Gesture     = gesture;
    Raft.GestureTime = seconds;
}

/// Null when there is none, or when it has left the game.
V_RaftMove* CreaturesMove_G::GetRiddenRaft() const
{
    V_RaftMove* const raft = Raft.Move.Get();
    return raft && raft->World ? raft : nullptr;
}

// ---- Loads, and letting go -----------------------------------------------------------------------------------------

IT_Carrying* CreaturesMove_G::GetLoad() const
{
    // Null with empty hands, and also when what he carries belongs to something other than an
    // IT_Carrying.
    return GetCarried() ? dynamic_cast<IT_Carrying*>(GetCarried()->GetOwner()) : nullptr;
}

void CreaturesMove_G::ThrowCarriedObject(bool tilt, bool dropOnly)
{
    if (IT_Carrying* const object = GetLoad())
        object->Throw(tilt, dropOnly, -1);
}

// Covers load, rope and perch. A ball or a raft stays with him; TakeLeave gives those up.
void CreaturesMove_G::LetGo(bool tilt, bool dropOnly)
{
    ThrowCarriedObject(tilt, dropOnly);
    ReachedFor = {};
    ResetLinks();
}

void CreaturesMove_G::ResetLinks()
{
    // Both calls need the old rope and perch to give back their hints, so they come before the
    // fields are cleared.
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
    // The ball itself must name him as its rider, as his handle alone doesn't prove that he is
    // still the one on it. The raft is asked in the same way.
    if (IT_BallWalkMove_G* const ball = GetRiddenBall(); ball && ball->GetRider() == this)
        ball->Dismount();
    if (V_RaftMove* const raft = GetRiddenRaft(); raft && raft->IsRider(*this))
        raft->SetRider(nullptr);
    LoseSightOfHero();
    LeaveVolumes();
}
