// Ground that holds too little, and ground that holds too well.
//
//   SkidWait <-> SkidJump -> SkidDoubleJump      he keeps his velocity, and the stick only pushes at it
//   StickyWait <-> StickyRun, StickyJumpTry      he wades, and a jump comes to nothing

#include "Movement/CreatureStates_G.h"

#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"

namespace {

// Moves a creature by the grip of the ground under it. On skid ground Slide.Velocity carries the
// motion: StepSkid adds push, gravity and friction to it and hands it to the body, and the jumps
// change that same vector, so speed lasts from the ground into the air. On sticky ground nothing
// is carried over, and the velocity is set from the stick each frame. The states on the ground
// test CanSkid or CanStick and fall back to Wait when the surface no longer fits.
constexpr float SkidDamping    = 1.2f;   ///< of its velocity, towards the real one
constexpr float DoubleJumpKick = 0.5f;   ///< units a second
constexpr float LeastAirTime   = 0.25f;  ///< seconds
constexpr float StickAtRest    = 0.1f;
// StickyRun starts above this and ends below StickAtRest, so a stick at 0.15 leaves him in
// whichever of the two states he is in.
constexpr float WadeStick      = 0.2f;

}  // namespace

// ---- Slippery ----------------------------------------------------------------------------------------------------

bool CreatureStates_G::CanSkid() const
{
    return IsPlayer() && !Creature->IsHumanCook() && Contact && GetGroundBehaviour() == GroundBehaviour::Skid;
}

void CreatureStates_G::StepSkid(float dt, const Vec3f& push)
{
    // Friction grows with speed, so a steady push leads to a top speed of push divided by
    // friction: 6 against 2 settles at 3. Without a push, a speed of 4 falls to 3.84 in a step of
    // 0.02.
    Slide.Velocity += (push - K_UpAxis * GetParam(Tuning::SkidGravity) - Slide.Velocity * GetParam(Tuning::SkidFriction)) * dt;
    SetVelocity(Slide.Velocity);
}

void CreatureStates_G::StepSkidInAir(float dt)
{
    StepSkid(dt, MoveVector * GetParam(Tuning::SkidAirPush));
    // In the air he faces the way he flies; on the ground StateSkidWait turns him to the stick
    // instead.
    SetHeading(Slide.Velocity);
}

bool CreatureStates_G::LeaveIfSkidJumping(const CreatureInput& input)
{
    // Replaces the vertical speed and has to come before the change of state, since SkidJump flies
    // on with the velocity it finds.
    if (input[Button::Jump].Pressed)
        Slide.Velocity.y = GetParam(Tuning::SkidJumpSpeed);
    return LeaveIf(input[Button::Jump].Pressed, State::SkidJump);
}

void CreatureStates_G::StateSkidWait(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        // The height part is dropped, so the speed of a fall doesn't go on into the skid.
        Slide.Velocity = { SmoothedVelocity.x, 0, SmoothedVelocity.z };
        PlayAnim(Anim::SkidWait);
    }
    Slide.Velocity = DampVec3(Slide.Velocity, Heading, SkidDamping, dt);
    if (LeaveIf(!CanSkid(), State::Wait))
        return;

    // A sniff takes away the push but not the slide: he goes on drifting in this frame, and the
    // state changes further down.
    const bool sniffs = WantsSmellSearch(input);
    StepSkid(dt, sniffs ? K_ZeroVector : MoveVector * GetParam(Tuning::SkidPush));
    if (MoveVector.GetNorm() > StickAtRest) {  // against the skid his feet scrabble
        PlayAnimIfNew(Anim::SkidMove);
        // Only a stick against the motion speeds the feet up. With a velocity of 3 along x, a
        // stick of -1 and a gain of 0.2 the rate is 1.6; with the stick along the motion the
        // minimum is zero and the rate stays 1.
        SetAnimSpeed(1 - K_MinFloat(Slide.Velocity.DotProduct(MoveVector), 0) * GetParam(Tuning::SkidAnimGain));
        SetHeading(MoveVector);
    } else {
        PlayAnimIfNew(Anim::SkidWait);
    }
    TalkWhenBored();
    if (LeaveIf(sniffs, State::SmelloSearch) || LeaveIfPickingUp(input) || LeaveIf(IsHurtByContact(), State::Impact))
        return;
    LeaveIfSkidJumping(input);
}

void CreatureStates_G::StateSkidRun(float dt, const CreatureInput& input) {}

// Flight and landing share this state and are told apart by the animation: until SkidJumpLand
// plays, AwaitSkidLanding looks for the ground.
void CreatureStates_G::StateSkidJump(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        StopOverlayAnim();
        return SetFlag(MoverFlag::StepsDown);
    }
    if (StateEntered) {
        LeaveGround();
        PlayAnim(Anim::SkidJump);
        BeginJump();
        PlayJumpSounds();
    }
    FollowApex();
    CryIfFallingFar();
    StepSkidInAir(dt);
    if (IsJumpPressedAnew(input) && HasRoomForDoubleJump(GroundHeightKept)) {
        // Added to the speed he has, not put in its place: a fall of -2 becomes -1.5, so a late
        // press only slows it.
        Slide.Velocity.y += DoubleJumpKick;
        return ChangeState(State::SkidDoubleJump);
    }
    if (LeaveIf(IsHurtByContact(), State::Impact))
        return;

    if (AnimId != Anim::SkidJumpLand)
        return AwaitSkidLanding();
    if (!LeaveIf(!CanSkid(), State::Wait) && !LeaveIfSkidJumping(input))
        LeaveIf(HasAnimPlayedOut(Anim::SkidJumpLand), State::SkidWait);
}

void CreatureStates_G::AwaitSkidLanding()
{
    if (!HasTakenOff())
        return;
    NoticeDescent();
    // A hard landing counts at any time. Otherwise the first 0.25 seconds are passed over, so a
    // touch right after take-off doesn't end the jump. A wall hit may count as landing too, but
    // only where CanSkid holds.
    if (LeaveIf(IsLanded() && IsHardLanding(), State::ImpactFall) || StateTime <= LeastAirTime
        || !HasFlag({ MoverFlag::Landed, MoverFlag::HitWall }) || LeaveIf(!CanSkid(), State::Wait))
        return;
    PlayAnim(Anim::SkidJumpLand);
    PlayLandingSounds();
}

void CreatureStates_G::StateSkidDoubleJump(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        ShowDoubleJumpTrail(false);
        return EndJump();
    }
    if (StateEntered) {
        PlaySound(Sound::DoubleJump);
        BeginJump();
        SetFlag(MoverFlag::StepsDown, false);
        PlayAnim(Anim::SkidDoubleJump);
        return ShowDoubleJumpTrail(true);
    }
    if (LeaveIfSomersaultEnds(input, Anim::SkidDoubleJumpLand))
        return;

    // Landing is looked for only once the window for a double jump has closed.
    if (HasTakenOff() && !IsInDoubleJumpWindow()) {
        NoticeDescent();
        if (AwaitLanding(Anim::SkidDoubleJumpLand) || (IsLanded() && LeaveIfLandingBadly()))
            return;
        // The exchange lets the landing sounds through once, though he stays landed for many
        // frames.
        if (IsLanded() && !std::exchange(Jump.LandDone, true))
            return PlayLandingSounds();
    }
    if (LeaveIf(FindBallToLand(), State::LandBall) || LeaveIf(TryGrabPole(input), State::PoleGrab))
        return;
    // Out of this landing he goes on to the ordinary Jump, Walk or Wait, not back to a skid state.
    if (AnimId == Anim::SkidDoubleJumpLand
        && (LeaveIf(WantsJump(input), State::Jump) || LeaveIf(WalksOutOfLanding(), State::Walk) || LeaveIf(IsLandingOver(), State::Wait)))
        return;
    StepSkidInAir(dt);
}

// ---- Sticky ------------------------------------------------------------------------------------------------------

bool CreatureStates_G::CanStick() const
{
    // Not limited to the player, unlike CanSkid.
    return IsLanded() && Creature->CanStickToSurfaces() && GetGroundBehaviour() == GroundBehaviour::Sticky;
}

void CreatureStates_G::StateStickyWait(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(Anim::StickyWait);
        // Standing on the surface explains itself only to a player who hasn't seen the notice; a
        // jump that fails in StickyJumpTry shows it every time.
        if (IsNewToPlayer(TextId::HeldFast))
            ScriptMgr().Hud->ShowNotice(TextId::HeldFast, 0, GetPlayerIndex());
        SetVelocity({});
    }
    TalkWhenBored();
    if (LeaveIfHit() || LeaveIf(MoveVector.GetNorm() > WadeStick, State::StickyRun) || LeaveIf(!CanStick(), State::Wait)
        || LeaveIfPickingUp(input) || LeaveIf(StartsSmellSearch(input), State::SmelloSearch))
        return;
    LeaveIf(input[Button::Jump].Pressed, State::StickyJumpTry);
}

void CreatureStates_G::StateStickyRun(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(Anim::StickyRun);
        SetVelocity({});
    }
    if (LeaveIf(!CanStick(), State::Wait) || LeaveIfHit() || LeaveIf(MoveVector.GetNorm() < StickAtRest, State::StickyWait)
        || LeaveIfPickingUp(input) || LeaveIf(StartsSmellSearch(input), State::SmelloSearch))
        return;

    const Vec3f velocity = MoveVector * GetParam(Tuning::StickySpeed);
    SetVelocity(velocity);
    SetHeading(velocity);
    // Feet keep pace with the ground covered: a speed of 2 at a rate of 0.5 plays at 1.
    SetAnimSpeed(velocity.GetNorm() * GetParam(Tuning::StickyAnimRate));
    LeaveIf(input[Button::Jump].Pressed, State::StickyJumpTry);
}

void CreatureStates_G::StateStickyJumpTry(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        // PlayAnimOnce gives the length in seconds, which can be held against StateTime because
        // that counts from the start of the state.
        AnimEnd = PlayAnimOnce(Anim::StickyJumpTry);
        ScriptMgr().Hud->ShowNotice(TextId::HeldFast, 0, GetPlayerIndex());
        return SetVelocity({});
    }
    if (LeaveIfHit() || LeaveIf(StateTime > AnimEnd, State::StickyWait))
        return;
    UpdateGroundEffects(dt);
}
