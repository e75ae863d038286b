// On a perch, which may move. Only the jump button leads off it.
//
//   LandPointJumpJump -> LandPointJumpJumpEnd -> WaitPointJump    caught out of a jump: a hop onto it
//   LandPointJump -> WaitPointJump                                straight there, when a script says so

#include "Movement/CreatureStates_G.h"

#include "Creatures/Creatures_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/PointJump_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

namespace {

/// With its sub-level a node leaves the tree at once, but memory only with the next handle check.
bool IsGone(const JumpPoint& point)
{
    return !point || !point.Node->GetWorld();
}

}  // namespace

Vec3f CreatureStates_G::GetPerchPosition() const
{
    return PointJump_G::GetPointPosition(Perch.Point);
}

bool CreatureStates_G::LeavePerchIf(bool condition, State next)
{
    if (condition) {
        MarkPerchUsed(false);
        Perch.Left        = std::exchange(Perch.Point, {});
        Perch.RegrabDelay = RegrabDelay;
    }
    return LeaveIf(condition, next);
}

/// False when the state has nothing more to do: it is left, or the perch has gone.
bool CreatureStates_G::StayWithPerch()
{
    if (StateLeaving) {
        SuspendedNode = {};
        return false;
    }
    if (LeavePerchIf(IsGone(Perch.Point), State::Wait))
        return false;
    if (Contact)
        SuspendedNode = Contact;  // what carries the perch mustn't push him off it
    return true;
}

/// At once, so that he sees where he would jump.
void CreatureStates_G::TurnOnPerch()
{
    constexpr float pushed = 0.5f;

    if (IsPlayer() && RawStick.GetNormXZ() > pushed)
        SetHeading(RawStick);
}

void CreatureStates_G::StateLandPointJumpJump(float dt, const CreatureInput& input)
{
    if (!StayWithPerch())
        return;
    if (StateEntered) {
        MarkPerchUsed(true);
        StartHop(Anim::PointHop, GetPerchPosition());
    }
    StepRopeArc(GetPerchPosition());
    LeaveIf(IsApproachOver(), State::LandPointJumpJumpEnd);
}

void CreatureStates_G::StateLandPointJumpJumpEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeavePerchIf(IsGone(Perch.Point), State::Wait))
        return;
    if (StateEntered) {
        SetVelocity({});
        PlayAnim(Anim::PointHopEnd);
        MissionVolumeAgent_G::StartOnJumpPointAll(Creature);  // a pad gets him onto a perch in no other way
        PointJump_G::PlayOwnerAnim57(Perch.Point);
        TriggerIngameDialog(TalkEvent::ContextMove);
        PlayLandingSounds();
    }
    TeleportAndHold(GetPerchPosition());
    if (PlayerMove_G* const player = StateEntered ? AsPlayerMove() : nullptr) {
        SetHeading(player->GetWayOnFromPerch());
        player->TakePerchAlone();
    }
    if (!LeavePerchIf(IsJumpPressedAnew(input), State::Jump))
        LeaveIf(HasAnimPlayedOut(Anim::PointHopEnd), State::WaitPointJump);
}

void CreatureStates_G::StateWaitPointJump(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        SniffOnPerch(false);
        MarkPerchUsed(false);
        Perch.Point = {};
    }
    if (!StayWithPerch())
        return;
    if (StateEntered) {
        ResetStateDefaults();
        SniffsOnPerch = false;
        PlayAnim(Anim::PointWait);
        SetVelocity({});
        MarkPerchUsed(true);
    }
    TalkWhenBored();
    SniffOnPerch(StartsSmellSearch(input));
    TeleportAndHold(GetPerchPosition());
    TurnOnPerch();
    if (IsJumpPressedAnew(input)) {
        PointJump_G::PlayOwnerAnim1(Perch.Point);
        LeavePerchIf(true, State::Jump);
    }
}

void CreatureStates_G::StateLandPointJump(float dt, const CreatureInput& input)
{
    if (!StayWithPerch())
        return;
    if (StateEntered) {
        LeaveGround();
        PlayAnim(Anim::PointLand);
        StartApproach(GetPerchPosition(), true);
    }
    StepApproach(GetAnimDuration(Anim::PointLand));
    if (LeavePerchIf(HasApproached() && IsJumpPressedAnew(input), State::Jump) || !HasAnimPlayedOut(Anim::PointLand))
        return;

    TeleportAndHold(GetPerchPosition());
    MissionVolumeAgent_G::StartOnJumpPointAll(Creature);
    PointJump_G::PlayOwnerAnim57(Perch.Point);
    ChangeState(State::WaitPointJump);
}

void CreatureStates_G::StateJumpPointJump(float dt, const CreatureInput& input) {}
