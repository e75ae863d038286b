// On a beam: a rope that is too broad to fall from. The creature runs along it, its body square to it.
//
//   LandBeamRunJump -> LandBeamRunJumpEnd -> WaitBeamRun    caught out of a jump: a hop onto it
//   LandBeamRun -> WaitBeamRun                              fallen onto it, or run onto its wood
//   WaitBeamRun <-> WalkBeamRun, UTurnBeamRun
//
// It ends with a jump, a hit, or a step off its end.

#include "Movement/CreatureStates_G.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Movement/MoveMaths.h"
#include "Objects/Rope_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float UTurnStick = -0.5f;
constexpr float HurryStick = 0.9f;  ///< cuts a landing short

}  // namespace

void CreatureStates_G::UpdateBeamNormal()
{
    // A zero vector means that the rope gives no usable up, and the last axis is kept.
    if (const Vec3f up = GetUpFromRope(GetRopePoint().Direction); up.IsNotEqual(K_ZeroVector))
        SetUpAxis(up);
}

// Shared entry of the beam states that stand or walk. It turns body alignment on, so each state
// that calls it has to end through AlignBody(false) or EndOnRope when it is left.
void CreatureStates_G::BeginOnBeam(Anim::Id anim)
{
    ResetStateDefaults();
    PlayAnim(anim);
    SetVelocity({});
    AlignBody(true);
}

void CreatureStates_G::StandOnBeam()
{
    FaceAlongRope();
    SnapToRope();
    UpdateBeamNormal();
}

bool CreatureStates_G::LeaveIfJumpingOffBeam(const CreatureInput& input)
{
    // The flag is set only once the rope has really been left. Callers return on true, and so
    // don't reach PassThroughWorld in the same frame.
    if (!LeaveRopeIf(input[Button::Jump].Pressed, State::Jump))
        return false;
    SetFlag(MoverFlag::SweepsWorld);
    return true;
}

/// Whoever stands there and holds across it wants down: he hops to that side, if the ground there is dry, and no deep drop.
bool CreatureStates_G::LeaveIfHoppingOffBeam()
{
    constexpr float patience = 0.4f, across = 0.5f;   // seconds, and a cosine
    constexpr float nearest = 0.5f, farthest = 0.9f;  // where he may land
    constexpr float above = 0.3f, depth = 0.9f;

    const auto isDry = [&](float way) {
        // The ray starts 0.3 above his height and runs 0.9 down, so ground up to 0.6 below him
        // counts as a place to land.
        const Vec3f place  = GetPosition() + FlatDirection(MoveVector) * way + K_UpAxis * above;
        const auto  isOver = [&](uint32_t surface) {
            CollisionHit_K hit;
            return GetNode()->GetWorld()->QueryRay({ place, depth, -K_UpAxis, 0 }, hit, { surface, HitKind::Scenery }, {});
        };
        return isOver(SurfaceFlag::Solid) && !isOver(SurfaceFlag::Water);  // which is also below a lily pad
    };
    // Patience counts from the start of the waiting state, not from the push. Scaling the cosine
    // by the stick's length spares a division by zero: at length 0.8 the part along the beam must
    // stay below 0.4, which is more than 60 degrees off his facing.
    const bool isHeldAcross =
        StateTime > patience && IsStickPushedOnRope() && std::abs(MoveVector.DotProduct(GetForwardXZ())) < across * MoveVector.GetNorm();
    // The order matters: rays are cast only when the stick asks for it, and LeaveRopeIf comes last
    // because it changes the state. Both the near and the far spot must do, since he may land
    // anywhere between.
    if (!isHeldAcross || !isDry(nearest) || !isDry(farthest) || !LeaveRopeIf(true, State::Jump))
        return false;
    SetFlag(MoverFlag::SweepsWorld);
    return true;
}

void CreatureStates_G::StateLandBeamRunJump(float dt, const CreatureInput& input)
{
    // Leaving is handled before the check for the rope, here and in the other beam states, so that
    // the clean-up also runs when the rope has vanished.
    if (StateLeaving)
        return AlignBody(false);
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        Rope.Balance = 0;
        StartHop(Anim::BeamHop, GetRopeStand());
        FaceAcrossRope();
        AlignBody(true);
    }
    FaceAlongRope();
    UpdateBeamNormal();
    // The stand is read anew each frame, so the hop still ends on a beam that moves.
    StepRopeArc(GetRopeStand());
    LeaveIf(IsApproachOver(), State::LandBeamRunJumpEnd);
}

void CreatureStates_G::StateLandBeamRunJumpEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndOnRope();
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered)
        BeginOnBeam(Anim::BeamHopEnd);

    StandOnBeam();
    // Any push along the rope ends the landing early; WaitBeamRun then decides whether he walks or
    // turns.
    if (LeaveIfJumpingOffBeam(input) || LeaveIf(IsStickPushedOnRope(), State::WaitBeamRun))
        return;
    PassThroughWorld();
    LeaveIf(HasAnimPlayedOut(Anim::BeamHopEnd), State::WaitBeamRun);
}

void CreatureStates_G::StateLandBeamRun(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        EndOnRope();
        return TriggerIngameDialog(TalkEvent::ContextMove);
    }
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        StartApproach(GetRopeStand(), true);
        BeginOnBeam(Anim::BeamLand);
        Rope.Balance = 0;
    }
    // Only the goal is renewed; the approach itself was begun on entry, and is spread over the
    // length of the landing animation.
    Approach.To = GetRopeStand();
    FaceAlongRope();
    StepApproach(GetAnimDuration(Anim::BeamLand));
    UpdateBeamNormal();
    // Nothing cuts the landing short until he has reached the beam. After that a stick at 0.95
    // does, while one at 0.7 lets the animation play out.
    if (HasApproached() && (LeaveIf(MoveVector.GetNorm() > HurryStick, State::WaitBeamRun) || LeaveIfJumpingOffBeam(input)))
        return;
    if (!LeaveIf(HasAnimPlayedOut(Anim::BeamLand), State::WaitBeamRun))
        PassThroughWorld();
}

void CreatureStates_G::StateWaitBeamRun(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        SniffOnPerch(false);
        return EndOnRope();
    }
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnBeam(Anim::BeamWait);
        SniffsOnPerch = false;
    }

    TalkWhenBored();
    if (LeaveRopeIfHurt())
        return;
    StandOnBeam();
    const bool sniffs = StartsSmellSearch(input);
    SniffOnPerch(sniffs);
    // A jump goes before everything. While he sniffs, neither setting off nor hopping down is
    // tested, so the stick can't pull him away; only when no exit is taken does he pass through
    // the world.
    if (!LeaveIfJumpingOffBeam(input)
        && (sniffs || !(LeaveIfSettingOff(State::WalkBeamRun, State::UTurnBeamRun, UTurnStick) || LeaveIfHoppingOffBeam())))
        PassThroughWorld();
}

void CreatureStates_G::StateWalkBeamRun(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return AlignBody(false);
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered)
        BeginOnBeam(Anim::BeamWalk);

    if (LeaveRopeIfHurt() || LeaveIfJumpingOffBeam(input))
        return;
    FaceAlongRope();
    UpdateBeamNormal();
    // A sniff is tested first and skips the step for this frame. Otherwise WalkOnRope moves him,
    // and its false result sends him back to waiting.
    LeaveIf(StartsSmellSearch(input) || !WalkOnRope(dt, GetParam(Tuning::BeamSpeed)), State::WaitBeamRun);
    // Asked again because the step above may have taken him off the rope since the check at the
    // top.
    if (GetRopeObject())
        PassThroughWorld();
}

void CreatureStates_G::StateUTurnBeamRun(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return AlignBody(false);
    if (LeaveIfRopeIsGone())
        return;
    if (StateEntered) {
        BeginOnBeam(Anim::BeamUTurn);
        // Done once, on entry, whereas the other beam states realign him each frame.
        FaceAlongRope(true);
    }
    if (LeaveRopeIfHurt())
        return;
    SnapToRope();
    UpdateBeamNormal();
    // The result is ignored: it is the end of the animation that finishes the turn, not the stick.
    WalkOnRope(dt, GetParam(Tuning::BeamSpeed));
    if (GetRopeObject() && !LeaveIf(HasAnimPlayedOut(Anim::BeamUTurn), State::WaitBeamRun))
        PassThroughWorld();
}

void CreatureStates_G::StateJumpBeamRun(float dt, const CreatureInput& input) {}
