// Hanging by the hands.
//
//   Grab -> Climb -> Wait               a ledge, which the engine's step finds and holds on to
//   PoleGrab -> PoleLoop <-> PoleTurn   a pole: he swings around it ...
//   PoleLoop -> PoleJump                ... and lets go where the swing carries him forward

#include "Movement/CreatureStates_G.h"

#include "Animation/Animation_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/Grip.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/Ropes_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float FreshPressGap = 0.05f;  ///< seconds into the state: a press that was over by then was meant for something else
constexpr float TurnStick     = 0.5f;
// The cosine of 120 degrees: the stick must point at least that far away from his forward
// direction, not just to the side.
constexpr float TurnCosine    = -0.5f;
constexpr float NextPoleDelay = 0.2f;  ///< seconds: he is clear of the last one

Vec3f GetPlaceOfHands(const CreaturesMove_G& mover)
{
    // The midpoint between both hands. Poles are searched for from here, and the grip is projected
    // from here.
    return (mover.GetBoneWorldPosition(Bone::LeftHand) + mover.GetBoneWorldPosition(Bone::RightHand)) / 2;
}

Vec3f GetPlaceBelowPole(const CreaturesMove_G& mover, const RopePoint& grip)
{
    // His node belongs below the grip: with the grip at height 3 and a drop of 1.5, it is placed
    // at 1.5.
    return grip.Position - K_UpAxis * mover.GetParam(Tuning::PoleGripDrop);
}

bool HasStrikeWindow(const CreaturesMove_G& mover)
{
    // An animation that isn't there counts as one without a window, so StatePoleLoop doesn't wait
    // for a message that can't come.
    const Animation_K* const anim = mover.GetCreature()->GetAnim(mover.AnimId).Get();
    return anim && anim->FindMessageTime(MsgStrikeBegins, -1, 0) >= 0;
}

}  // namespace

// ---- Ledges --------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateGrab(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return SetFlag(MoverFlag::OnSupport, false);
    if (StateEntered) {
        ResetStateDefaults();
        SetFlag(MoverFlag::ClingsToSplines, false);
        AnimEnd = PlayAnimOnce(Anim::Grab);
        PlaySound(Sound::Grab);
        SetVelocity({});
    }
    const Node_K* const ledge = GetSupport();
    // A ledge that vanishes ends the hang as the end of the animation does, and the return keeps
    // the code below from using a null ledge. If the first LeaveSupport refuses, the second call
    // lets go and he waits instead of climbing.
    if (StateTime > AnimEnd || !ledge) {
        if (LeaveSupport(false))
            return ChangeState(State::Climb);
        LeaveSupport(true);
        return ChangeState(State::Wait);
    }
    if (LeaveIfCaughtByChaser())
        return;

    UpdateGroundEffects(dt);
    SetVelocity({});
    // The reference point is kept in the ledge's own space and transformed anew each frame, so he
    // goes on facing it while the ledge moves or turns.
    SetHeading((ledge->GetWorldMatrix().TransformPoint(GetBody().Support.Reference) - GetPosition()).Normalize());
}

/// He stands on the ledge already; the animation comes up from below.
void CreatureStates_G::StateClimb(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(Anim::Climb);
        ResetStateDefaults();
        PlaySound(Sound::Climb);
    }
    if (LeaveIf(StateTime > AnimEnd, State::Wait) || LeaveIfCaughtByChaser())
        return;
    SetVelocity({});
    UpdateGroundEffects(dt);
}

// ---- Poles ---------------------------------------------------------------------------------------------------------

bool CreatureStates_G::TryGrabPole(const CreatureInput& input, float limit)
{
    // A button held down counts once the state is 0.05 seconds old. A released one counts by its
    // last press: with a limit of 0.3 and 0.5 seconds into the state, a press 0.2 old is taken and
    // one 0.4 old isn't; at 0.2 seconds the bound shrinks to 0.15.
    const CreatureAction& context = input[Button::Context];
    const bool isAsked   = context.Down ? StateTime > FreshPressGap : context.TimeSincePressed < std::min(limit, StateTime - FreshPressGap);
    Ropes_G* const ropes = ScriptMgr().Ropes.Get();
    if (!isAsked || !ropes)
        return false;
    const Rope_G* const pole = ropes->FindRopeNear(GetPlaceOfHands(*this), { RopeKind::Pole, Grips[Reachable::Pole].Reach });
    if (!pole || IsLeavingBehind(*this, pole->Node->GetWorldPosition()))
        return false;
    // On success he already has the pole as his rope object, so the caller must go to PoleGrab at
    // once.
    SetRopeObject(pole);
    return true;
}

void CreatureStates_G::HoldOnPole()
{
    // The grip is read anew each frame, so that he stays with the pole.
    const RopePoint grip = GetRopePoint();
    Pole.Place           = GetPlaceBelowPole(*this, grip);
    WallNormal           = grip.Direction;

    // A level direction square to the pole, on the side that he faces already. For a pole along x
    // it is (0, 0, 1); if he faces (0, 0, -1) the dot product is negative and he gets (0, 0, -1),
    // so holding on doesn't turn him round.
    const Vec3f across  = grip.Direction.Cross(K_UpAxis);
    const bool  isAhead = across.DotProduct(GetForward()) >= 0;
    TeleportAndHold(Pole.Place);
    FaceAlong(isAhead ? across : -across);
}

void CreatureStates_G::StatePoleGrab(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        PlaySound(Sound::PoleCatch);
        RopePoint grip;
        // Without a point on the pole for his hands there is nothing to move to, so he lets go
        // before Rope.T is set.
        if (LeaveRopeIf(!GetRopeObject()->ProjectPoint(GetPlaceOfHands(*this), grip), State::Wait))
            return;
        Rope.T      = grip.Parameter;
        Rope.Weight = 0;
        Pole.Place  = GetPlaceBelowPole(*this, grip);
        StartLinearMove(Pole.Place);
    }
    // Pole.Place was set on entry and stays fixed during the approach; HoldOnPole takes over in
    // PoleLoop.
    StepLinearMove(Pole.Place);
    if (IsApproachOver()) {
        PlaySound(Sound::Grab);
        return ChangeState(State::PoleLoop);
    }
    SetVelocity({});
    UpdateGroundEffects(dt);
}

void CreatureStates_G::StatePoleLoop(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        AnimEnd        = PlayAnimOnce(Anim::PoleLoop);
        Pole.WantsJump = false;
    }
    // A press at any time in the swing is remembered until the window opens, so he needn't hit the
    // moment himself.
    Pole.WantsJump = Pole.WantsJump || IsJumpPressedAnew(input);

    // Without a swing that tells him when, he would hang here for ever.
    if (IsInStrikeWindow() || (Pole.WantsJump && !HasStrikeWindow(*this))) {
        // The length is tested before normalising, which would hide it. Facing (0, 0, 1), a stick
        // of (0.3, 0, -0.8) has length 0.85 and a cosine of -0.94, so he turns; (0.9, 0, -0.3)
        // gives -0.32 and he doesn't.
        Vec3f      wanted    = input.Move;
        const bool wantsBack = wanted.GetNormXZ() > TurnStick && wanted.SafeNormalizeXZ() && wanted.DotProduct(GetForwardXZ()) < TurnCosine;
        // A wanted jump goes before a turn.
        if (LeaveIf(Pole.WantsJump, State::PoleJump) || LeaveIf(wantsBack, State::PoleTurn))
            return;
    }
    SetVelocity({});
    HoldOnPole();
    UpdateGroundEffects(dt);
    SetHeading(GetForward());
}

/// The animation turns him; his node follows when it is over.
void CreatureStates_G::StatePoleTurn(float dt, const CreatureInput& input)
{
    // HoldOnPole chooses its side by his forward direction, so this flip on leaving is what makes
    // the next PoleLoop swing the other way.
    if (StateLeaving)
        return FaceAlong(-GetForward());
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered)
        AnimEnd = PlayAnimOnce(Anim::PoleTurn);
    if (StateTime > AnimEnd)
        return ChangeState(State::PoleLoop);
    HoldOnPole();
    SetVelocity({});
    UpdateGroundEffects(dt);
}

void CreatureStates_G::StatePoleJump(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        AnimEnd    = PlayAnimOnce(Anim::PoleJump);
        Descending = false;
        SetRopeObject(nullptr);
        PlaySound(Sound::PoleJump);
        LeaveGround();
        // The steps below fly along Jump.Dir, without brake or steering, so the way he faces on
        // letting go sets the line of the jump.
        Jump.Dir = GetForward();
        LaunchJump(Tuning::PoleJumpHeight, Tuning::PoleJumpLength, Tuning::PoleJumpSpeed);
        JumpApexY = Position.y;
        if (PlayerMove_G* const player = AsPlayerMove())
            player->AimJumpAtSign();
    }
    FollowApex();
    if (HasTakenOff()) {
        NoticeDescent();
        if (IsLanded()) {
            if (LeaveIf(IsHardLanding(), State::ImpactFall))
                return;
            PlayLandingSounds();
            return ChangeState(State::Wait);
        }
    }
    // With StateTime as the limit, any press since 0.05 seconds into the jump counts: at 0.6
    // seconds, one less than 0.55 old. He can ask for the next pole long before he reaches it.
    if (LeaveIf(StateTime > NextPoleDelay && TryGrabPole(input, StateTime), State::PoleGrab))
        return;
    StepJumpSteered(dt, true, true, 0, 0);
    UpdateGroundEffects(dt);
}
