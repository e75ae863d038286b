// Jumps, each along its JumpCurve.
//
//   Jump, DashJump -> DoubleJump    once they come down
//   DegagJump                       throws a creature that is stuck to anywhere
//
// A jump rises, comes down (Descending), and has landed when its landing animation runs. On the way it may catch a
// ledge, a pole, a wall or a ball; ropes and jump points are caught by the player's own step.

#include "Movement/CreatureStates_G.h"

#include "Base/Random_K.h"
#include "Base/Sixtieths_K.h"
#include "Collision/CollisionHit_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_Switch.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float SinkSpeed      = -0.1f;  ///< after a ceiling, and while he lands
constexpr float WallCatchDelay = 0.3f;   ///< seconds: he gets away from the wall that he jumped off
constexpr float SecondPressGap = 0.05f;  ///< seconds: the press that began the jump is no second one
constexpr float LandingBlend   = 0.1f;

}  // namespace

// ---- The flight ----------------------------------------------------------------------------------------------------

void CreatureStates_G::LaunchJump(float height, float length, float speed, float loss, float rise)
{
    // The curve yields just the upward speed. His speed along the ground stays what it was until
    // the first StepJump or StepJumpSteered replaces it with the curve's own.
    const float upwards = Jump.Curve.Launch(height, length, speed, loss, rise);
    SetVelocity({ Velocity.x, upwards, Velocity.z });
    SetHeading(Velocity);
    // Comes after SetHeading, so that the heading carries the upward speed too; StateDegagJump
    // reads Heading.y to tell whether he falls.
    SetHeadings({ Heading.x, upwards, Heading.z });
}

void CreatureStates_G::LaunchJump(Tuning height, Tuning length, Tuning speed)
{
    // The speed is a multiple of his base speed: a tuning of 1.5 at a base speed of 4 launches
    // with 6.
    LaunchJump(GetParam(height), GetParam(length), GetParam(speed) * GetBaseSpeed());
}

void CreatureStates_G::LaunchJumpTo(const Vec3f& target, float height, float speed, float loss)
{
    // While way still has its height, its level part gives the length and way.y the rise; only
    // then is it flattened for Jump.Dir. A target 3 along x, 4 along z and 1 up makes a length of
    // 5, a rise of 1 and the direction (0.6, 0, 0.8).
    Vec3f way = target - GetPosition();
    LaunchJump(height, way.GetNormXZ(), speed, loss, way.y);
    way.y = 0;
    way.SafeNormalizeXZ();
    Jump.Dir = way;

    // Velocity.y is the upward speed that LaunchJump has just set, so this must follow it. The
    // ground speed is set here at once, not left to the first step.
    const Vec3f velocity{ way.x * Jump.Curve.GetStartSpeed(), Velocity.y, way.z * Jump.Curve.GetStartSpeed() };
    SetVelocity(velocity);
    SetHeading(velocity);
    SetHeadings(velocity);
}

void CreatureStates_G::StepJump(float dt, bool alongJumpDir, bool faceBackwards, bool capFall)
{
    // By the stick, a MoveVector of half length flies at half the curve's speed, and a released
    // stick stops him in the air. Along Jump.Dir the stick has no say.
    Vec3f velocity = (alongJumpDir ? Jump.Dir : MoveVector) * Jump.Curve.Advance(dt);
    velocity.y     = Jump.Curve.PullDown(Velocity.y, dt);
    // Limits the fall alone: -4 becomes -0.1, while a rise passes unchanged.
    if (capFall)
        velocity.y = K_MaxFloat(velocity.y, SinkSpeed);
    velocity = WithoutCreeping(velocity);

    SetVelocity(velocity);
    SetHeading(faceBackwards ? -velocity : velocity);
    StopAtCeiling(dt);
}

void CreatureStates_G::StepJumpSteered(float dt, bool faceMotion, bool alongJumpDir, float brake, float steer)
{
    // Taken from the velocity, steering adds up, since each step starts with the direction of the
    // last. Taken from Jump.Dir it starts afresh each frame, so the stick merely leans him off a
    // fixed line.
    Vec3f direction = alongJumpDir ? Jump.Dir : Flat(Velocity);
    float speed     = Jump.Curve.Advance(dt);
    // The stick slows him as far as it points against the flight: fully back the factor is 1 - 1 =
    // 0, sideways or forward it stays 1. A copy is normalised for this, because direction must
    // keep its length for the steering below.
    if (brake > 0)
        speed *= 1 + K_MinFloat(MoveVector.DotProduct(Vec3f(direction).Normalize()), 0);
    // With the velocity as direction, a faster flight turns more slowly: at 6 forward, a full
    // sideways stick with steer 10 and dt 0.02 adds 0.2 to the side. Normalising afterwards makes
    // this a turn and not a gain in speed.
    if (steer > 0)
        direction += MoveVector * (steer * dt);
    direction.SafeNormalize();

    SetVelocity(WithoutCreeping({ direction.x * speed, Jump.Curve.PullDown(Velocity.y, dt), direction.z * speed }));
    if (faceMotion)
        SetHeading(Velocity);
    StopAtCeiling(dt);
}

/// A player who rises. The way of a slow frame is looked at sixtieth by sixtieth: it could end within a ceiling.
void CreatureStates_G::StopAtCeiling(float dt)
{
    constexpr float aboveFeet = 0.05f;

    if (!IsPlayer() || Velocity.y <= 0)
        return;
    // A frame of 0.05 seconds makes 3 looks; a very short one still gets its one.
    const float steps = K_MaxFloat(std::round(K_Sixtieths(dt)), 1);
    for (float step = 0; step < steps; ++step) {
        const Vec3f    feet = GetPosition() + Velocity * (step * K_Sixtieth);
        CollisionHit_K ceiling;
        // A ceiling met by the first look leaves him SinkSpeed. One met later leaves a share of
        // the rise, for the part of the frame before he reaches it: with 3 steps, a rise of 6 and
        // a hit at step 1, -0.1 + 6.1 / 3, about 1.93.
        if (QueryRay({ feet + K_UpAxis * aboveFeet, GetHeight(), K_UpAxis }, ceiling, { SurfaceFlag::Solid, HitKind::SceneryAndFences }))
            return SetVelocity({ Velocity.x, std::lerp(SinkSpeed, Velocity.y, step / steps), Velocity.z });
    }
}

/// Its reach along the ground isn't scaled by the time of the flight: a short jump catches farther than it flies.
void CreatureStates_G::PredictJumpArc(std::span<Vec3f> positions, const Vec3f& stick, float startTime, float timeStep) const
{
    const Vec3f start = GetPosition();
    float       time  = startTime;
    for (Vec3f& position : positions) {
        // The curve is asked about a given time and not advanced, so a prediction leaves the jump
        // as it is. Velocity.y serves as the launch speed: the height is that speed times the
        // time, less the curve's drop.
        const float way = Jump.Curve.GetWay(time);
        position        = start + Vec3f{ stick.x * way, Velocity.y * time - Jump.Curve.GetDrop(time), stick.z * way };
        time += timeStep;
    }
}

// ---- What the states of all jumps share ----------------------------------------------------------------------------

void CreatureStates_G::LeaveGround()
{
    // The reset comes first: whatever it does to StepsDown, the flag is off for the flight.
    ResetStateDefaults();
    SetFlag(MoverFlag::StepsDown, false);
}

void CreatureStates_G::BeginJump()
{
    // Clears what an earlier jump or fall has left. LandDone and DustRaised stay set after a
    // landing, so without this the next one would neither stamp nor start its dust afresh. The
    // apex begins at his present height.
    MoveFlags.Clear(MoveFlag::HardLandingAhead);
    JumpApexY       = Position.y;
    Descending      = false;
    Drop.HasCried   = false;
    Jump.LandDone   = false;
    Jump.DustRaised = false;
}

void CreatureStates_G::EndJump()
{
    // Takes back what ReachForLedges may have set, so that his arms don't go on clinging in the
    // next state.
    SetFlag(MoverFlag::ClingsToSplines, false);
    Descending = false;
    StopOverlayAnim();
}

void CreatureStates_G::PlayJumpSounds()
{
    constexpr float lowestPitch = 0.7f, pitchRange = 0.5f;

    PlaySound(Sound::Jump);
    if (IsPlayer() && ScriptMgr().GameMgr->Bonuses.JumpSound) {
        PlaySound(Sound::JumpBonus);
        // The pitch varies with each jump: a K_Rand of 0, 0.5 or 1 gives 0.7, 0.95 or 1.2.
        Creature->SetSoundPitch(Sound::JumpBonus, lowestPitch + pitchRange * K_Rand());
    }
}

void CreatureStates_G::RaiseJumpDust()
{
    // Turns the effect from upright to the ground's normal, so that the dust fits a slope.
    const Quat tilt = Quat::FromTo(K_UpAxis, GroundNormal);
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffectOriented(Fx::Jump, CreatureNode, true, &Position, &tilt);
}

/// It begins once for each jump; later calls move it along.
void CreatureStates_G::RaiseLandingDust()
{
    const bool isFirst = !std::exchange(Jump.DustRaised, true);
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(GetFloorKind() == FloorKind::Dust ? Fx::LandDust : Fx::Land, CreatureNode, isFirst, &Position);
}

void CreatureStates_G::ShowDoubleJumpTrail(bool show)
{
    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (!particles)
        return;
    // A stop may come twice: StateDoubleJump stops the trail when he lands and again when the
    // state is left.
    if (!show)
        particles->StopEffect(Fx::DoubleJump, CreatureNode);
    else if (GetBoneMatrix(Bone::Spine))
        particles->PlayEffect(Fx::DoubleJump, CreatureNode, true, nullptr, Bone::Spine, GetSkeleton());
}

void CreatureStates_G::StampOnGround()
{
    // Callers see to it that this runs once for each landing, StateJump and StateDoubleJump by
    // LandDone, StateDashJump by its landing animation. Otherwise he would strike what is under
    // him in each frame that he stands there.
    IT_Break::BreakAround(ActionKind::Jump, -K_UpAxis, *this);
    IT_Switch::ActivateAround(IT_Switch::Mode::Automatic, -K_UpAxis, *this);
    PlayLandingSounds();
}

/// On the way down a player's arms look for a ledge.
void CreatureStates_G::ReachForLedges(Anim::Id landing)
{
    const bool reaches = IsPlayer() && AnimId != landing && Descending;
    SetFlag(MoverFlag::ClingsToSplines, reaches);
    if (reaches) {
        ClingBoneA = Bone::RightArm;
        ClingBoneB = Bone::LeftArm;
    }
}

/// The landing animation begins with the next touch of ground. True when it begins now.
bool CreatureStates_G::AwaitLanding(Anim::Id landing)
{
    // False again once the animation runs. StateDoubleJump ends its frame on true; StateJump
    // ignores the result and carries on.
    if (AnimId == landing)
        return false;
    LandAnim = landing;
    return IsLanded() && PlayAnimAtTimeIfNew(landing, LandingBlend);
}

bool CreatureStates_G::HasRoomForDoubleJump(float heightAboveGround) const
{
    constexpr float leastHeight = 0.3f;  // of the body
    // A body 2 high must be more than 0.6 above the ground. This also keeps a second jump from
    // starting once he stands.
    return Creature->CanDoubleJump() && !IsHardLanding() && heightAboveGround > leastHeight * GetHeight();
}

/// A second press counts whenever it came, but the second jump waits for the top of the first.
bool CreatureStates_G::WantsDoubleJump(const CreatureInput& input, float heightAboveGround) const
{
    // At 0.6 seconds into the jump, a press 0.4 seconds old counts, as 0.4 <= 0.55. The press that
    // began the jump is 0.6 old by then and doesn't.
    return Descending && input[Button::Jump].TimeSincePressed <= StateTime - SecondPressGap && HasRoomForDoubleJump(heightAboveGround);
}

bool CreatureStates_G::LeaveIfProbingSpecialGround()
{
    // The first that fits wins, so the order decides where several kinds of ground apply at once.
    return LeaveIf(FindSlideGround(), State::GlisMove) || LeaveIf(IsOnSlideObject(), State::GlisMoveOnObject)
        || LeaveIf(CanSkid(), State::SkidWait) || LeaveIf(CanStick(), State::StickyWait);
}

bool CreatureStates_G::LeaveIfLandingBadly()
{
    // A hard landing outranks the ground: too deep a fall onto a slide ends in ImpactFall, not in
    // GlisMove.
    return LeaveIf(IsHardLanding(), State::ImpactFall) || LeaveIfProbingSpecialGround();
}

bool CreatureStates_G::LeaveLandingIfAsked(const CreatureInput& input)
{
    return LeaveIfRepulsedOrJumping(input) || LeaveIfPickingUp(input) || LeaveIf(WantsPunch(input), State::Punch);
}

bool CreatureStates_G::LeaveIfCatchingPoleOrWall(const CreatureInput& input)
{
    // The pole is tried first and from the start of the state; until the delay is over the wall
    // isn't tried at all.
    return LeaveIf(TryGrabPole(input), State::PoleGrab) || LeaveIf(StateTime > WallCatchDelay && TryWallClimb(input), State::WallClimbLand);
}

void CreatureStates_G::FlyByStick(float dt, Anim::Id landing)
{
    // Once the landing animation runs, his fall is capped and he no longer follows a sign.
    StepJump(dt, false, false, AnimId == landing);
    if (PlayerMove_G* const player = AnimId != landing ? AsPlayerMove() : nullptr)
        player->FollowSign(dt);
    UpdateGroundEffects(dt);
    if (Descending)
        AttractToTargets();
}

// ---- The states ----------------------------------------------------------------------------------------------------

void CreatureStates_G::StateJump(float dt, const CreatureInput& input)
{
    // A state is called with StateLeaving to clean up; none of the flight below may run then.
    if (StateLeaving) {
        LandAnim = Anim::Default;
        return EndJump();
    }
    // The entry goes on into the flight below, so the latches, the curve and the launch speed must
    // be ready before this same frame takes its first step in FlyByStick.
    if (StateEntered) {
        DownVector = -K_UpAxis;
        PlayJumpSounds();
        BeginJump();
        LeaveGround();
        LaunchJump(Tuning::JumpHeight, Tuning::JumpLength, Tuning::JumpSpeed);
        if (PlayerMove_G* const player = AsPlayerMove())
            player->AimJumpAtSign();
        PlayAnim(Anim::Jump);
        RaiseJumpDust();
    }
    FollowApex();
    CryIfFallingFar();
    ReachForLedges(Anim::JumpLand);
    if (LeaveIf(IsGrabRequested(), State::Grab) || LeaveIf(FindBallToLand(), State::LandBall))
        return;

    // Before he has taken off, the ground that he jumps from would pass for his landing.
    if (HasTakenOff()) {
        NoticeDescent();
        // At the first touch this comes before the animation and the stamp, so a landing that is
        // bad at once gets neither.
        if (IsLanded() && LeaveIfLandingBadly())
            return;
        AwaitLanding(Anim::JumpLand);
        // He stays landed for many frames; the exchange lets just the first one stamp.
        if (IsLanded() && !std::exchange(Jump.LandDone, true))
            return StampOnGround();
    }
    // Harm goes before anything his hands could catch, and the double jump comes last, so a pole
    // or a wall within reach wins over a second press.
    if (LeaveIf(IsHurtByContact() || MoveFlags.Has(MoveFlag::KnockedDown), State::Impact) || LeaveIf(IsHitByPlayer(), State::ImpactEnemies)
        || LeaveIfCatchingPoleOrWall(input) || LeaveIf(WantsDoubleJump(input, GroundHeight), State::DoubleJump))
        return;

    if (AnimId == Anim::JumpLand) {
        RaiseLandingDust();
        if (LeaveIf(WalksOutOfLanding(), State::Walk) || LeaveLandingIfAsked(input) || LeaveIf(IsLandingOver(), State::Wait))
            return;
    }
    FlyByStick(dt, Anim::JumpLand);
}

void CreatureStates_G::StateDoubleJump(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        ShowDoubleJumpTrail(false);
        return EndJump();
    }
    if (StateEntered) {
        PlaySound(Sound::DoubleJump);
        DownVector = -K_UpAxis;
        BeginJump();
        LeaveGround();
        LaunchJump(Tuning::DoubleJumpHeight, Tuning::DoubleJumpLength, Tuning::DoubleJumpSpeed);
        PlayAnim(Anim::DoubleJump);
        ShowDoubleJumpTrail(true);
        // The entry frame ends here without StepJump, so this frame's pull on his upward speed is
        // applied by hand.
        return SetVelocity({ Velocity.x, Jump.Curve.PullDown(Velocity.y, dt), Velocity.z });
    }
    if (LeaveIfSomersaultEnds(input, Anim::DoubleJumpLand) || LeaveIf(FindBallToLand(), State::LandBall))
        return;

    // While he is rolled up, a touch of ground isn't taken for a landing.
    if (HasTakenOff() && !IsInDoubleJumpWindow()) {
        NoticeDescent();
        // The frame that starts the landing animation ends here; bad ground and the stamp have
        // their turn from the next frame on.
        if (AwaitLanding(Anim::DoubleJumpLand) || (IsLanded() && LeaveIfLandingBadly()))
            return;
        if (IsLanded() && !std::exchange(Jump.LandDone, true)) {
            RaiseLandingDust();
            ShowDoubleJumpTrail(false);
            return StampOnGround();
        }
    }
    if (LeaveIf(TryGrabPole(input), State::PoleGrab))
        return;
    // A button wins over walking on here, whereas StateJump asks for the walk first.
    if (AnimId == Anim::DoubleJumpLand
        && (LeaveLandingIfAsked(input) || LeaveIf(WalksOutOfLanding(), State::Walk) || LeaveIf(IsLandingOver(), State::Wait)))
        return;
    FlyByStick(dt, Anim::DoubleJumpLand);
}

/// While he is rolled up, his hands catch nothing.
bool CreatureStates_G::LeaveIfSomersaultEnds(const CreatureInput& input, Anim::Id landing)
{
    FollowApex();
    CryIfFallingFar();
    // The cling flag needs no clearing within the window: the first jump's EndJump has already
    // done so.
    if (!IsInDoubleJumpWindow()) {
        ReachForLedges(landing);
        if (LeaveIf(TryWallClimb(input), State::WallClimbLand))
            return true;
    }
    return LeaveIf(IsGrabRequested(), State::Grab) || LeaveIfHit();
}

void CreatureStates_G::StateDashJump(float dt, const CreatureInput& input)
{
    constexpr float steeringGrowth = 5, mostSteering = 10;

    if (StateLeaving)
        return EndJump();
    if (StateEntered) {
        PlayJumpSounds();
        BeginJump();
        LeaveGround();
        LaunchJump(Tuning::DashJumpHeight, Tuning::DashJumpLength, Tuning::DashJumpSpeed);
        PlayAnim(Anim::DashJump);
        RaiseJumpDust();
    }
    FollowApex();
    CryIfFallingFar();
    ReachForLedges(Anim::DashJumpLand);
    if (LeaveIf(IsGrabRequested(), State::Grab) || LeaveIf(FindBallToLand(), State::LandBall))
        return;

    if (HasTakenOff()) {
        NoticeDescent();
        // The landing animation takes the place of LandDone as the latch: bad ground and the stamp
        // are dealt with in the frame that starts it, and not again.
        if (IsLanded() && AnimId != Anim::DashJumpLand) {
            if (LeaveIfLandingBadly())
                return;
            PlayAnim(Anim::DashJumpLand);
            return StampOnGround();
        }
    }
    if (LeaveIf(WantsDoubleJump(input, GroundHeightKept), State::DoubleJump) || LeaveIfHit() || LeaveIfCatchingPoleOrWall(input))
        return;
    if (AnimId == Anim::DashJumpLand && LeaveIfDashJumpHasLanded(input))
        return;
    // He leaves the ground nearly straight and gains control as he flies: steering is 2.5 after
    // half a second and reaches its limit of 10 after two.
    StepJumpSteered(dt, true, false, 0, K_MinFloat(steeringGrowth * StateTime, mostSteering));
    UpdateGroundEffects(dt);
}

bool CreatureStates_G::LeaveIfDashJumpHasLanded(const CreatureInput& input)
{
    constexpr float stickAtRest = 0.1f;

    RaiseLandingDust();
    // StepJumpSteered takes its direction from the velocity, so without this the landing would
    // carry him on along the old one.
    if (MoveVector.GetNorm() < stickAtRest && IsLanded())
        SetVelocity({});
    return LeaveIf(WalksOutOfLanding(), State::Walk) || LeaveLandingIfAsked(input)
        || LeaveIf(IsLandingOver(), CanDash(input) ? State::Dash : State::Wait);
}

void CreatureStates_G::StateDegagJump(float dt, const CreatureInput& input)
{
    constexpr float brake = 0.5f, steer = 0.1f;
    constexpr float hoverTime = 0.5f, hoverSpeed = -0.5f;  // body heights a second: what falls slower by then is caught again

    // No EndJump is needed: this jump doesn't reach for ledges, so it has no cling flag to take
    // back.
    if (StateLeaving) {
        Descending = false;
        return;
    }
    if (StateEntered)
        return LeapFree(dt);

    // He is thrown along Jump.Dir without being turned to face it. The step comes before the
    // landing tests here, not after them as in the other jumps.
    StepJumpSteered(dt, false, true, brake, steer);
    UpdateGroundEffects(dt);
    if (HasTakenOff()) {
        NoticeDescent();
        if (IsLanded() && AnimId != Anim::JumpLand) {
            if (LeaveIf(IsHardLanding(), State::ImpactFall))
                return;
            PlayAnimAtTimeIfNew(Anim::JumpLand, LandingBlend);
            return PlayLandingSounds();
        }
    }
    // A press leads into a proper jump from the air as well as from the landing, without the wait
    // for the top that a double jump has.
    if (LeaveIf(input[Button::Jump].Pressed, State::Jump))
        return;

    const bool hasLanded = AnimId == Anim::JumpLand;
    // Undoes the step above, so that he stays put while the landing animation runs.
    if (hasLanded)
        SetVelocity({});
    const float falling = K_MaxFloat(Velocity.y, Heading.y);  // his velocity grows also where he can't fall
    // For a body 2 high the limit is -1: at 0.6 seconds a fall of -0.8 counts as caught and ends
    // in Wait, and so does a rise. After a landing, the end of the animation decides instead.
    if (!LeaveIf(hasLanded ? IsLandingOver() : falling > hoverSpeed * GetHeight() && StateTime > hoverTime, State::Wait))
        LeaveIfCaughtByChaser();
}

void CreatureStates_G::LeapFree(float dt)
{
    const float x = K_Rand();
    const float z = K_Rand();
    Jump.Dir      = { 2 * x - 1, 0, 2 * z - 1 };  // to any side: there may be a wall on one of them
    // Gives each throw the same strength: draws of 0.75 and 0.5 make (0.5, 0, 0), which becomes
    // (1, 0, 0).
    Jump.Dir.SafeNormalize();
    DownVector = -K_UpAxis;
    Descending = false;
    LeaveGround();
    LaunchJump(Tuning::ReleaseJumpHeight, Tuning::ReleaseJumpLength, Tuning::ReleaseJumpSpeed);
    SetVelocity({ Velocity.x, Jump.Curve.PullDown(Velocity.y, dt), Velocity.z });
    PlayAnim(Anim::Jump);
    // BeginJump isn't called here, so the apex of an earlier jump has to be replaced by hand.
    JumpApexY = Position.y;
    // Comes last, so that the leap is fully launched before a dead player passes on to DeathBlur.
    LeaveIf(IsPlayer() && ScriptMgr().Life.IsDead(), State::DeathBlur);
}
