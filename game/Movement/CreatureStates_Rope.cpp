// On a tightrope. The creature has a place along it, and a balance that tips ever faster unless the stick corrects it.
//
//   LandRopeJump -> LandRopeJumpEnd -> WaitRope    caught out of a jump: a hop onto it
//   LandRope -> WaitRope                           fallen onto it
//   AggripRope -> UpAggripRope -> WaitRope         fallen past it: he hangs, and pulls himself up
//   WaitRope <-> WalkRope, UTurnRope
//   FallAggripRope -> WaitRope                     the balance was lost: he catches himself
//
// It ends with a jump, a hit, or a step off its end. Beams share the place, the facing and the walk.

#include "Movement/CreatureStates_G.h"

#include "Animation/PlayAnim_K.h"
#include "Base/Random_K.h"
#include "Collision/CollisionHit_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Objects/Rope_G.h"
#include "Vocabulary/Names.h"

namespace {

// Keeps a creature on a rope by two numbers, its place T as a fraction of the length and its lean
// Balance as a signed angle, and turns them into position, facing and up axis. Most handlers deal
// with leaving first, then with a rope that is gone, then with entry, and only then with the
// frame's work. BalanceOnRope lets the lean grow and may end the state, so its result has to be
// checked before anything else is done. LeaveRopeIf lets go of the rope, while plain LeaveIf
// changes the state and keeps it. After WalkOnRope the rope may be gone, and callers ask for it
// again.
constexpr float LeastSway     = 0.08f;  ///< radians: nobody stands quite straight
constexpr float CalmDamping   = 1.2f;   ///< of the balance, while he catches himself
// Lower than the 0.707 that starts a walk in LeaveIfSettingOff, so a stick that wavers around one
// value doesn't flip him between WaitRope and WalkRope.
constexpr float AheadStick    = 0.1f;   ///< what goes on walking
constexpr float UTurnStick    = -0.8f;
constexpr float DropSpeed     = 0.8f;  ///< off an end
constexpr float HangApproach  = 0.1f;  ///< seconds, at most
constexpr float CatchLoad     = 2;     ///< his weight, while the rope stops his fall ...
constexpr float CatchLoadTime = 0.5f;  ///< ... for so many seconds

// Looks through every layer, as the wobble may play beside the main animation. Without a player
// the loop never starts and the answer is false.
bool IsAnimPlayingOnAnyLayer(const CreaturesMove_G& mover, Anim::Id anim)
{
    const PlayAnim_K* const player = mover.GetCreature()->GetPlayAnim();
    const Handle_K          wanted = mover.GetCreature()->GetAnim(anim);
    for (int layer = 0; player && layer < PlayAnim_K::LayerCount; ++layer) {
        if (player->GetLayer(layer).Anim == wanted)
            return true;
    }
    return false;
}

}  // namespace

// ---- His place on it -------------------------------------------------------------------------------------------------

RopePoint CreatureStates_G::GetRopePoint() const
{
    // Starts from his own position, so a caller without a rope still gets a usable place.
    RopePoint point{ .Position = GetPosition() };
    if (const Rope_G* const rope = GetRopeObject())
        rope->GetPointAt(Rope.T, point, Rope.Weight);
    return point;
}

// Raised along the world's up axis, not along the leaning body, so the lean never shifts the place
// where he stands.
Vec3f CreatureStates_G::GetRopeStand() const
{
    const Rope_G* const rope = GetRopeObject();
    return GetRopePoint().Position + K_UpAxis * (rope ? rope->GetStandingHeight() : 0);
}

bool CreatureStates_G::LeaveRopeIf(bool condition, State next)
{
    // The node he leaves and the delay are noted before the rope object is cleared, and the rope
    // is cleared before the state changes, so the next state starts without it.
    if (condition) {
        Rope.Left        = Rope.Node;
        Rope.RegrabDelay = RegrabDelay;
        SetRopeObject(nullptr);
    }
    return LeaveIf(condition, next);
}

void CreatureStates_G::FaceAlong(const Vec3f& direction)
{
    SetHeading({});
    TurnToward(GetPosition() + direction);
}

void CreatureStates_G::FaceAlongRope(bool reverse)
{
    Vec3f direction = GetRopePoint().Direction;
    // Of the rope's two directions he takes the one nearer to his facing, so calling this each
    // frame keeps him the way he already looks. With the rope along (1, 0, 0) and a facing of
    // (-0.9, 0, 0.4) the product is -0.9, and he faces (-1, 0, 0).
    if (GetForwardXZ().DotProduct(direction) <= 0)
        direction = -direction;
    if (reverse) {
        // Balance is measured from his own facing, so it changes sign with it. A lean of 0.2
        // becomes -0.2, LeanOnRope reverses the sign once more for the new facing, and the body
        // stays tipped to the same side in the world.
        direction    = -direction;
        Rope.Balance = -Rope.Balance;
    }
    FaceAlong(direction);
}

/// Out of a jump: near an end he faces the way across, unless the stick leads him off there.
void CreatureStates_G::FaceAcrossRope()
{
    constexpr float nearEnd = 0.25f;  // of its length

    FaceAlongRope();
    // The share of the rope still ahead of him. At T = 0.9, facing along the rope's direction, 0.1
    // is left, so he turns to the long side unless the stick points on towards the near end. A
    // stick at rest gives zero and turns him too.
    const float left = GetRopePoint().Direction.DotProduct(GetForwardXZ()) > 0 ? 1 - Rope.T : Rope.T;
    if (left < nearEnd && MoveVector.DotProduct(GetForwardXZ()) <= 0)
        FaceAlongRope(true);
}

/// Zero for a rope that runs straight up.
Vec3f CreatureStates_G::GetUpFromRope(const Vec3f& direction)
{
    // The part of the world's up that stands square to the rope. For a direction of (0.8, 0.6, 0)
    // it comes to (-0.48, 0.64, 0), and to (-0.6, 0.8, 0) once normalized.
    Vec3f up = direction.Cross(K_UpAxis).Cross(direction);
    return up.SafeNormalize() ? up : K_ZeroVector;
}

// True means that the state has changed, and the caller must stop there. Reverse must be passed
// for one frame only, since each such call turns him round again.
bool CreatureStates_G::BalanceOnRope(float dt, bool reverse)
{
    FaceAlongRope(reverse);
    // The growth below multiplies, so a balance of zero would never tip. Anything under the least
    // sway is set to it, on a side drawn at random, also when the stick has just brought him
    // upright.
    if (std::abs(Rope.Balance) < LeastSway)
        Rope.Balance = K_Rand() > 0.5f ? LeastSway : -LeastSway;
    // Growth is in proportion to the lean: at a rate of 1 and a dt of 0.02, 0.1 becomes 0.102 and
    // 0.5 becomes 0.51. Blocked gameplay stops only this growth, not the stick or the fall.
    if (!ScriptMgr().IsGameplayBlocked())
        Rope.Balance *= dt * GetParam(Tuning::RopeSwayGrowth) + 1;

    if (std::abs(Rope.Balance) <= GetParam(Tuning::RopeWobbleAngle))
        StopOverlayAnim();
    else if (!IsAnimPlayingOnAnyLayer(*this, Anim::RopeWobble))
        PlayOverlayAnim(Anim::RopeWobble);

    if (IsStickPushedOnRope()) {
        // Only the sideways part of the stick counts. The 1 in the sum below lets it work even
        // near upright: with a correction of 2, a balance of -0.3, a full push of 1 and a dt of
        // 0.02 he gains 0.032 and stands at -0.268. The same push on a positive balance tips him
        // further.
        const float push = MoveVector.DotProduct(GetForwardXZ().Cross(K_UpAxis));
        Rope.Balance += dt * (GetParam(Tuning::RopeCorrection) * std::abs(Rope.Balance) + 1) * push;
    }
    // LeaveIf and not LeaveRopeIf, because FallAggripRope still needs the rope.
    if (LeaveIf(std::abs(Rope.Balance) > GetParam(Tuning::RopeFallAngle), State::FallAggripRope))
        return true;
    LeanOnRope();
    return false;
}

void CreatureStates_G::LeanOnRope()
{
    const Vec3f direction = GetRopePoint().Direction;
    const float angle     = direction.DotProduct(GetForwardXZ()) > 0 ? -Rope.Balance : Rope.Balance;
    // On a rope that runs straight up there is no such axis, and the up axis he has is left alone.
    if (const Vec3f up = GetUpFromRope(direction); up.IsNotEqual(K_ZeroVector))
        SetUpAxis(Quat::SetAxisAngle(angle, direction).RotateVec3(up));
}

// False means that the stick no longer asks for a walk. A wall in the way and a step off the end
// both count as walking. The rope must exist, as it is dereferenced unchecked.
bool CreatureStates_G::WalkOnRope(float dt, float speed)
{
    const Vec3f forward = GetForwardXZ();
    if (!IsStickPushedOnRope() || MoveVector.DotProduct(forward) <= AheadStick)
        return false;

    const Rope_G& rope   = *GetRopeObject();
    const float   before = Rope.T;
    // From units to a fraction of the rope: at speed 2 and a dt of 0.02 a rope of length 5 gives
    // 0.008. A rope of almost no length gives no step instead of a division by nearly zero.
    const float   step   = rope.Length > K_Epsilon ? dt * speed / rope.Length : 0;
    Rope.T               = rope.KeepOnRope(before + (GetRopePoint().Direction.DotProduct(forward) > 0 ? step : -step));
    if (Rope.T < 0 || Rope.T > 1) {
        SetVelocity(-K_UpAxis * DropSpeed);
        return LeaveRopeIf(true, State::Fall);
    }

    const Vec3f    target = GetRopeStand();
    CollisionHit_K hit;
    // Only a surface that faces against the step stops him, so one he is moving away from can't
    // hold him. T then goes back too, or it would run ahead of the body.
    if (!rope.NoCollide && CastShape(target, hit) && (target - GetPosition()).DotProduct(hit.Normal.ToVec3()) < 0)
        Rope.T = before;
    else
        Teleport(target);
    return true;
}

// ---- The states ------------------------------------------------------------------------------------------------------

void CreatureStates_G::BeginOnRope(Anim::Id anim)
{
    // EndOnRope undoes this and the alignment, so a state that begins here has to end there.
    Rope.KeepsNormal = true;
    ResetStateDefaults();
    PlayAnim(anim);
    AlignBody(true);
}

/// Out of a fall.
void CreatureStates_G::ReachForRope(Anim::Id anim)
{
    BeginOnRope(anim);
    Rope.Balance = 0;
    StartApproach(GetRopeStand(), true);
}

void CreatureStates_G::EndOnRope(bool keepSupport)
{
    // WalkRope and UTurnRope keep SuspendedNode when they end, the other states clear it.
    Rope.KeepsNormal = false;
    AlignBody(false);
    if (!keepSupport)
        SuspendedNode = {};
}

void CreatureStates_G::StartHop(Anim::Id anim, const Vec3f& target)
{
    PlaySound(Sound::Hop);
    LeaveGround();
    SetVelocity({});
    PlayAnim(anim);
    StartRopeArc(target);
}

void CreatureStates_G::StateLandRopeJump(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        Rope.Balance = 0;
        StartHop(Anim::RopeHop, GetRopeStand());
        FaceAcrossRope();
    }
    FaceAlongRope();
    // The target is asked for anew each frame, since the place to stand may move during the hop.
    StepRopeArc(GetRopeStand());
    LeaveIf(IsApproachOver(), State::LandRopeJumpEnd);
}

void CreatureStates_G::StateLandRopeJumpEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving || LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        Rope.Balance = 0;
        SetVelocity({});
        PlayAnim(Anim::RopeHopEnd);
        PlaySound(Sound::RopeLand);
        TriggerIngameDialog(TalkEvent::ContextMove);
    }
    if (BalanceOnRope(dt))
        return;
    SnapToRope();
    // A new jump is tried first. Otherwise a push of the stick cuts the landing animation short.
    if (!LeaveRopeIf(IsJumpPressedAnew(input), State::Jump))
        LeaveIf(IsStickPushedOnRope() || HasAnimPlayedOut(Anim::RopeHopEnd), State::WaitRope);
}

void CreatureStates_G::StateLandRope(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndOnRope();
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered)
        ReachForRope(Anim::RopeLand);
    if (LeaveRopeIfHurt() || BalanceOnRope(dt))
        return;
    Approach.To = GetRopeStand();
    StepApproach(GetAnimDuration(Anim::RopeLand));
    LeaveIf(HasAnimPlayedOut(Anim::RopeLand), State::WaitRope);
}

void CreatureStates_G::StateAggripRope(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndOnRope();
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered)
        ReachForRope(Anim::RopeHang);
    if (LeaveRopeIfHurt())
        return;
    FaceAlongRope();
    Approach.To = GetRopeStand();
    // Far shorter than in LandRope, where the approach is spread over the whole landing animation.
    StepApproach(HangApproach);
    LeaveIf(HasAnimPlayedOut(Anim::RopeHang), State::UpAggripRope);
}

void CreatureStates_G::StateUpAggripRope(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndOnRope();
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnRope(Anim::RopeGetUp);
        Rope.Balance = 0;
    }
    if (LeaveRopeIfHurt())
        return;
    FaceAlongRope();
    LeaveIf(HasAnimPlayedOut(Anim::RopeGetUp), State::WaitRope);
}

void CreatureStates_G::StateWaitRope(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        StopOverlayAnim();
        return EndOnRope();
    }
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnRope(Anim::RopeWait);
        SetVelocity({});
    }
    if (BalanceOnRope(dt))
        return;
    TalkWhenBored();
    SnapToRope();
    if (LeaveRopeIfHurt() || LeaveRopeIf(IsJumpPressedAnew(input), State::Jump))
        return;
    if (!LeaveIfSettingOff(State::WalkRope, State::UTurnRope, UTurnStick))
        PassThroughWorld();
}

bool CreatureStates_G::LeaveIfSettingOff(State walk, State uTurn, float uTurnStick)
{
    constexpr float walkStick = 0.707f;

    const float ahead = MoveVector.DotProduct(GetForwardXZ());
    // A forward share between the two limits starts nothing, which leaves the sideways stick free
    // for balancing.
    return IsStickPushedOnRope() && (LeaveIf(ahead > walkStick, walk) || LeaveIf(ahead < uTurnStick, uTurn));
}

void CreatureStates_G::StateUTurnRope(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndOnRope(true);
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnRope(Anim::RopeUTurn);
        SetVelocity({});
        AlignAlways = false;
        // Called on entry only: a second reverse would turn him back. For the rest of the turn his
        // balance neither grows nor can throw him off.
        if (BalanceOnRope(dt, true))
            return;
    }
    if (LeaveRopeIfHurt())
        return;
    SnapToRope();
    WalkOnRope(dt, GetParam(Tuning::RopeSpeed));
    // The step before may have taken him off the end, and then Fall is already chosen and must not
    // be replaced by WaitRope.
    if (GetRopeObject() && !LeaveIf(HasAnimPlayedOut(Anim::RopeUTurn), State::WaitRope))
        PassThroughWorld();
}

void CreatureStates_G::StateWalkRope(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        StopOverlayAnim();
        return EndOnRope(true);
    }
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnRope(Anim::RopeWalk);
        SetVelocity({});
    }
    if (LeaveRopeIf(IsJumpPressedAnew(input), State::Jump) || LeaveRopeIfHurt() || BalanceOnRope(dt))
        return;
    LeaveIf(!WalkOnRope(dt, GetParam(Tuning::RopeSpeed)), State::WaitRope);
    if (GetRopeObject())
        PassThroughWorld();
}

void CreatureStates_G::StateFallAggripRope(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        // Repeated here because a hit can end the state before the catch time has passed.
        Rope.Factor = 1;
        return EndOnRope();
    }
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnRope(Rope.Balance > 0 ? Anim::RopeFallPlus : Anim::RopeFallMinus);
        Rope.Factor = CatchLoad;
        SetVelocity({});
    }
    FaceAlongRope();
    // The lean has to shrink before WaitRope takes over, or the fall angle would still be exceeded
    // there and he would drop straight back into this state.
    Rope.Balance = DampFloat(Rope.Balance, 0, CalmDamping, dt);
    LeanOnRope();
    SnapToRope();
    if (LeaveRopeIfHurt())
        return;
    if (GetAnimTime() > CatchLoadTime)
        Rope.Factor = 1;
    if (!LeaveIf(HasAnimPlayedOut(AnimId), State::WaitRope))
        PassThroughWorld();
}

void CreatureStates_G::StateJumpRope(float dt, const CreatureInput& input) {}
