// Down a slide, on the belly. The glide has a velocity of its own, and "down" leans into the slope meanwhile.
//
//   GlisMove <-> GlisJump          a jump, or over an edge
//   GlisMove <-> GlisMoveImpact    head on into a wall
//   GlisMove  -> GlisJump          head over heels, over a step that he should have jumped
//   GlisMoveOnObject               off something round that can't be stood on

#include "Movement/CreatureStates_G.h"

#include "Collision/CollisionHit_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/GameParticleMgr_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"
#include "Volumes/FallVolumeAgent_G.h"

#include <array>
#include <cmath>

namespace {

constexpr float GlideBlockCosine = -0.5f;  ///< no slope is too steep to glide up
constexpr float FarProbe         = 2;      ///< body heights
constexpr float LostTime         = 0.3f;   ///< seconds that a slow slide may be missing below him

constexpr float GroundDamping = 1.2f;  ///< of its velocity, towards the real one
constexpr float AirDamping    = 1.3f;
constexpr float LeanDamping   = 1.25f;  ///< of "down", towards the slope ...
constexpr float LevelDamping  = 1.05f;  ///< ... and back

constexpr float StallSpeed     = 0.2f;
constexpr float SteeringDelay  = 1;      ///< seconds after a stall on a slope
constexpr float CreepSpeed     = 0.05f;  ///< along the ground; what is slower is none
constexpr float BumpSpeed      = 1;
constexpr float BumpCosine     = -0.85f;
constexpr float HopSpeed       = 1.5f;   ///< over what has held him up
constexpr float HopPause       = 0.5f;   ///< seconds on the slide; who jumps sooner hops on ...
constexpr int   MostHops       = 1;      ///< ... which may mend a jump that came too early; whom it takes farther, no bog spares
constexpr float LeastJumpSpeed = 0.75f;  ///< slower than this he jumps as from any ground ...
constexpr float FullJumpSpeed  = 2;      ///< ... and from this on square to the slope
constexpr float FastDashSpeed  = 2.5f;
constexpr float SlowSlidePush  = 0.3f;  ///< share of the steering and the dash

constexpr float BrakeStick     = -0.8f;  ///< shows, and is heard
constexpr float LeanStick      = 0.2f;
constexpr float DashSteerStick = 0.25f;

bool IsSlide(GroundBehaviour behaviour)
{
    return behaviour == GroundBehaviour::Slide || behaviour == GroundBehaviour::SlowSlide;
}
Vec3f WithoutCreep(const Vec3f& velocity)
{
    return velocity.GetNormXZ() < CreepSpeed ? Vec3f{ 0, velocity.y, 0 } : velocity;
}

Anim::Id ChooseLean(float sideways, Anim::Id straight, Anim::Id right, Anim::Id left)
{
    return sideways > LeanStick ? right : sideways < -LeanStick ? left : straight;
}

/// No steeper than 60 degrees.
Vec3f LimitSlope(Vec3f normal)
{
    constexpr float leastCosine = 0.5f, mostSine = 0.866f;

    if (normal.y >= leastCosine)
        return normal;
    normal.SafeNormalizeXZ();
    return Vec3f{ normal.x * mostSine, leastCosine, normal.z * mostSine }.Normalize();
}

const MissionPath* FindSlideGuide()
{
    const MissionVolumeAgent_G* const mission = MissionVolumeAgent_G::FindByTypeAndIndex(MissionType::Glissade, 0);
    return mission && mission->GetSons().Path.IsUsable() ? &mission->GetSons().Path : nullptr;
}

/// Down the track, or down the slope.
Vec3f GetWayDown(const CreaturesMove_G& mover, const Vec3f& slope)
{
    const MissionPath* const guide = FindSlideGuide();
    return FlatDirection(guide ? guide->GetDirectionAt(guide->FindNearest(mover.GetPosition())) : slope);
}

/// On a race track nothing pulls him back up the way.
Vec3f KeepAlongGuide(const CreaturesMove_G& mover, const Vec3f& acceleration)
{
    const MissionPath* const guide = FindSlideGuide();
    if (!guide)
        return acceleration;
    const Vec3f way = guide->GetDirectionAt(guide->FindNearest(mover.GetPosition()));
    return acceleration - way * K_MinFloat(acceleration.DotProduct(way), 0);
}

/// There who holds a key to a side stays on that side, and who lets it go comes down from it but slowly, and not beside a bog. That turns
/// him, and takes none of his speed.
Vec3f KeepSide(const CreaturesMove_G& mover, const Vec3f& velocity, const Vec3f& slope, float sideways, bool isBesideBog, float dt)
{
    constexpr float beside = 1;              // farther away he is on another way
    constexpr float around = 1.2f;           // the guide itself winds a little from side to side
    constexpr float grip = 8, released = 3;  // a second

    const MissionPath* const guide = FindSlideGuide();
    if (!guide)
        return velocity;
    const float here = guide->FindNearest(mover.GetPosition()), share = around / guide->GetLength();
    if (Flat(mover.GetPosition() - guide->GetPointAt(here)).GetNorm() > beside)
        return velocity;
    const Vec3f way   = guide->GetPointAt(K_MinFloat(here + share, 1)) - guide->GetPointAt(K_MaxFloat(here - share, 0));
    const Vec3f left  = Vec3f(K_UpAxis.Cross(way).ProjectOnPlane(slope)).Normalize();
    const float drift = velocity.DotProduct(left);
    if (drift * sideways > 0 || drift * left.y > 0)
        return velocity;
    const bool  stays = isBesideBog || std::abs(sideways) > LeanStick;
    const Vec3f kept  = velocity - left * (drift * (1 - std::exp(-(stays ? grip : released) * dt)));
    return kept * (velocity.GetNorm() * K_InverseOrZero(kept.GetNorm()));
}

/// The slower he glides, the more he looks where he wants to go, or else down the slope: before a step he would turn with each little push.
Vec3f GetGlideFacing(const Vec3f& velocity, const Vec3f& stick, const Vec3f& slope)
{
    constexpr float firmly = 3, steepness = 4;  // the second of a slope that counts fully

    const float slowness = K_MaxFloat(1 - velocity.GetNormXZ() / BumpSpeed, 0);
    return WithoutCreep(velocity) + (stick.DotProduct(slope) > 0 ? stick : slope * steepness) * (firmly * slowness);
}

/// Mud flies up behind who pushes on.
void ShowPush(const CreaturesMove_G& mover, bool pushes)
{
    constexpr Name_K spray = K_NameCrc("FX_SlidePush");

    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (particles && pushes)
        particles->PlayEffect(spray, mover.GetCreatureNode(), false);
    else if (particles)
        particles->StopEffect(spray, mover.GetCreatureNode());
}

/// Before a wall that slants, the slope carries him aside whatever the stick says.
Vec3f SlipAlong(const Vec3f& wallNormal, const Vec3f& downhill, const Vec3f& push)
{
    constexpr float leastSlant = 0.25f;

    const Vec3f aside = downhill.ProjectOnPlane(FlatDirection(wallNormal));
    return aside.GetNorm() < leastSlant ? push : push - aside * (K_MinFloat(push.DotProduct(aside), 0) / aside.GetNorm2());
}

}  // namespace

// ---- Finding the slide -----------------------------------------------------------------------------------------------

bool CreatureStates_G::TakeSlide(GroundBehaviour behaviour)
{
    if (IsSlide(behaviour))
        Slide.IsSlow = behaviour == GroundBehaviour::SlowSlide;
    return IsSlide(behaviour);
}

bool CreatureStates_G::IsOnSlideGround()
{
    return TakeSlide(GetGroundBehaviour());
}

bool CreatureStates_G::FindSlideGround(float length, Vec3f* normal)
{
    constexpr float start = 0.3f, leastLength = 0.5f;  // body heights

    const Vec3f    up = GetLastContactNormal();
    CollisionHit_K hit;
    if (!QueryRayWithFlags({ Position + up * (start * GetHeight()), (leastLength + length) * GetHeight(), -up }, hit)
        || !TakeSlide(BehaviourOf(hit.Flags)))
        return false;
    if (normal)
        *normal = hit.Normal.ToVec3();
    return true;
}

bool CreatureStates_G::IsOnSlideObject() const
{
    const Agent_K* const agent = GetContactAgent();
    return agent && agent->Kind.Has(AgentKind::RidingBall) && Velocity.y <= 0;
}

bool CreatureStates_G::IsTouchingAny() const
{
    return HasFlag({ MoverFlag::Landed, MoverFlag::HitWall, MoverFlag::TouchedWall });
}

void CreatureStates_G::UpdateSlideNormal(float dt)
{
    constexpr float start = 0.2f, reach = 1, wallCosine = 0.1f;

    CollisionHit_K hit;
    const bool     isOnSlide = ProbeRay({ Position - DownVector * (start * GetHeight()), reach, Vec3f(DownVector).Normalize() }, hit)
                        && IsSlide(BehaviourOf(hit.Flags));
    if (isOnSlide)
        SetUpAxis(LimitSlope(hit.Normal.ToVec3()));
    DownVector = isOnSlide && hit.Normal.y >= wallCosine ? DampVec3(DownVector, -GroundNormal, LeanDamping, dt)
                                                         : DampVec3(DownVector, -K_UpAxis, LevelDamping, dt);
}

// ---- What its states share ---------------------------------------------------------------------------------------------

void CreatureStates_G::LeanGravity(bool leans)
{
    GravityRestore = !leans;
    SetBlockCosine(leans ? GlideBlockCosine : UsualBlockCosine);
}

void CreatureStates_G::BeginGlide()
{
    constexpr float longAgo = 1000;

    if (AnimId != Anim::GlideLand)
        PlayAnim(Anim::GlideStart);
    AlignBody(true);
    LeaveGround();
    LeanGravity(true);
    Slide = { .Velocity = SmoothedVelocity, .MoveTime = longAgo, .Hops = Slide.Hops, .IsSlow = Slide.IsSlow };
}

void CreatureStates_G::EndGlide()
{
    SetFlag(MoverFlag::StepsDown);
    AlignBody(false);
    LeanGravity(false);
}

void CreatureStates_G::FollowRealGlide(float dt)
{
    constexpr float levelCosine = 0.99f;

    if (!StateEntered)
        Slide.Velocity = DampVec3(Slide.Velocity, Heading, GroundDamping, dt);
    const bool hasStalled = Heading.GetNorm() < StallSpeed && std::abs(DownVector.y) < levelCosine;
    Slide.MoveTime        = hasStalled ? 0 : Slide.MoveTime + dt;
}

CreatureStates_G::GlideStick CreatureStates_G::GetGlideStick() const
{
    const Vec3f forward = GetForwardXZ();
    return { .Ahead    = MoveVector.DotProduct(forward),
             .Sideways = Slide.MoveTime < SteeringDelay ? 0 : MoveVector.DotProduct(K_UpAxis.Cross(forward)) };
}

Vec3f CreatureStates_G::GetGlideSteering(GlideStick stick) const
{
    return K_UpAxis.Cross(GetForwardXZ()) * (GetParam(Tuning::GlideSteering) * stick.Sideways);
}

Vec3f CreatureStates_G::PushGlideOn(GlideStick stick)
{
    Slide.BoostTime  = 0;
    const Vec3f push = GetForwardXZ() * GetParam(Tuning::GlideDashPush);
    return std::abs(stick.Sideways) > DashSteerStick ? push + GetGlideSteering(stick) : push;
}

/// The start plays to its end first. Who is held up lies there quietly.
void CreatureStates_G::ShowGlide(float dt, Anim::Id anim)
{
    constexpr float breathing = 0.25f;  // of the pace

    if (AnimId != Anim::GlideStart) {
        PlayAnimIfNew(anim);
        SetAnimSpeed(Heading.GetNorm() > StallSpeed ? 1 : breathing);
    } else if (HasAnimPlayedOut(Anim::GlideStart)) {
        PlayAnim(Anim::Glide);
    }
    RaiseGlideSpray(dt);
}

void CreatureStates_G::RaiseGlideSpray(float dt)
{
    UpdateGroundEffects(dt, Heading.GetNorm() > StallSpeed ? GroundEffect::Glide : GroundEffect::Still);
}

void CreatureStates_G::PlayGlideSound()
{
    constexpr float loudestSpeed = 2;

    PlaySound(Sound::Glide);
    Creature->SetSoundVolume(Sound::Glide, K_MinFloat(Slide.Velocity.GetNorm() / loudestSpeed, 1));
}

/// What a jump adds to the glide: whatever went into the slope is replaced by a push out of it.
Vec3f CreatureStates_G::GetGlideKick() const
{
    return -DownVector * (Slide.Velocity.DotProduct(DownVector) + GetParam(Tuning::GlideJumpImpulse));
}

// ---- On the slide --------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateGlisMove(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        EndGlide();
        for (const Sound::Id sound : { Sound::Glide, Sound::GlideDash, Sound::GlideBrake })
            StopSound(sound);
        return ShowPush(*this, false);
    }
    if (StateEntered)
        BeginGlide();
    FollowRealGlide(dt);
    UpdateSlideNormal(dt);

    Vec3f slope;
    if (!FindSlideGround(NearSlideProbe, &slope))
        return LoseSlide(dt, input);
    // As he came: the frame in which he touches it has stopped him half way, or turned him aside. Who jumps in that very frame is over it.
    const bool jumps = IsJumpPressedAnew(input) && !Slide.IsSlow;
    if (!jumps && IsStoppedByStep(dt) && !input[Button::Dash].Down)  // a dash ends there: it takes a jump
        return TumbleOverStep();
    if (!jumps && HasFlag(MoverFlag::TouchedWall) && WallHit && SmoothedVelocity.GetNorm() > BumpSpeed) {
        if (LeaveIf(FlatDirection(SmoothedVelocity).DotProduct(FlatDirection(WallNormal)) < BumpCosine, State::GlisMoveImpact))
            return;
        ScriptMgr().Vibrate(Creature, Vibration::Tap, VibrationManager_C::TopPriority);
        KnockOnSlide();
    }
    if (jumps)
        return JumpOffSlide();

    const GlideStick stick  = GetGlideStick();
    const bool       dashes = input[Button::Dash].Down;
    const Anim::Id   anim   = ChooseGlideAnim(stick, dashes);
    StepGlide(dt, stick, dashes, slope);
    PlayGlideSound();
    ShowGlide(dt, anim);
    ShowPush(*this, dashes && anim != Anim::GlideBrake && Heading.GetNorm() > StallSpeed);
}

/// By one that he could have cleared. Who comes slowly, or at a slant, lies before it a moment; and who brakes stays there.
bool CreatureStates_G::IsStoppedByStep(float dt)
{
    constexpr float headOn = 0.6f, patience = 0.35f;

    const bool isHeld  = Heading.GetNorm() < BumpSpeed && !Slide.IsSlow && GetGlideStick().Ahead >= BrakeStick;
    Slide.HeldTime     = isHeld ? Slide.HeldTime + dt : 0;
    const bool touches = HasFlag(MoverFlag::TouchedWall) && WallHit;
    const bool hits    = touches && SmoothedVelocity.GetNorm() > BumpSpeed
                   && FlatDirection(SmoothedVelocity).DotProduct(FlatDirection(WallNormal)) < -headOn;
    return !Slide.IsSlow && (hits || Slide.HeldTime > patience) && HasStepAhead();
}

/// Low enough to be cleared.
bool CreatureStates_G::HasStepAhead()
{
    constexpr float low = 0.05f, clear = 0.16f, reach = 0.3f;  // above the slope, and before him

    const Vec3f up = -Vec3f(DownVector).Normalize(), way = Vec3f(GetWayDown(*this, -DownVector).ProjectOnPlane(up)).Normalize();
    const auto  isOpen = [&](float height) {
        CollisionHit_K wall;
        return !QueryRay({ Position + up * height, reach, way }, wall, { SurfaceFlag::Solid, HitKind::Scenery });
    };
    return !isOpen(low) && isOpen(clear);
}

/// That costs him his speed.
void CreatureStates_G::TumbleOverStep()
{
    constexpr float speed = 1.2f, lowness = 0.8f;

    FeelImpact(Vibration::Rumble);
    PlaySound(Sound::HardLanding);
    PlayEffect(Fx::LandDust);
    Slide.Velocity = GetWayDown(*this, -DownVector) * speed;
    Slide.Velocity.y += GetGlideKick().y * lowness;
    Slide.IsLeap = false;
    PlayAnim(Anim::GlideBump);
    ChangeState(State::GlisJump);
}

/// Against what stops him, not along what he brushes: once, it is seen and heard.
void CreatureStates_G::KnockOnSlide()
{
    constexpr float pause = 0.5f, leastCosine = -0.5f;

    if (FlatDirection(SmoothedVelocity).DotProduct(FlatDirection(WallNormal)) > leastCosine || StateTime - Slide.KnockedAt < pause)
        return;
    Slide.KnockedAt = StateTime;
    PlaySound(Sound::HardLanding);
    PlayEffect(Fx::LandDust);
}

void CreatureStates_G::LoseSlide(float dt, const CreatureInput& input)
{
    const bool isOnOtherGround = IsTouchingAny() && !IsSlide(GetGroundBehaviour()) && !FindSlideGround(FarProbe);
    if (Slide.IsSlow) {
        Slide.LostTime += dt;
        if (!LeaveIf(Slide.LostTime > LostTime, State::Wait) && isOnOtherGround)
            RaiseGlideSpray(dt);
        return;
    }
    if (LeaveIf(isOnOtherGround, State::Wait))
        return;
    Slide.IsLeap = false;
    PlayAnim(input[Button::Dash].Down ? Anim::GlideFallDash : AnimId == Anim::GlideBrake ? Anim::GlideFallBraking : Anim::GlideFall);
    ChangeState(State::GlisJump);
}

void CreatureStates_G::JumpOffSlide()
{
    const float speed    = Heading.GetNorm();
    const Vec3f downhill = FlatDirection(-DownVector);
    const bool  isHeldUp = speed < BumpSpeed && (HasFlag(MoverFlag::TouchedWall) || GetState() == State::GlisMoveImpact);
    // Straight up, or aside, who lies before something would come down where he was, for ever.
    if (isHeldUp)
        Slide.Velocity = downhill * HopSpeed;
    else if (LeaveIf(speed < LeastJumpSpeed, State::Jump))
        return;
    const float share = K_MinFloat((speed - LeastJumpSpeed) / (FullJumpSpeed - LeastJumpSpeed), 1);
    const Vec3f kick  = GetGlideKick();
    Slide.Velocity += Vec3f{ kick.x * share * share, kick.y, kick.z * share * share };
    CountHops(StateTime > HopPause);
    PlayAnim(Anim::GlideJump);
    ChangeState(State::GlisJump);
}

void CreatureStates_G::CountHops(bool hasPaused)
{
    Slide.Hops   = hasPaused ? 0 : Slide.Hops + 1;
    Slide.IsLeap = Slide.Hops <= MostHops;
}

/// Also starts and stops the sounds that go with it.
Anim::Id CreatureStates_G::ChooseGlideAnim(GlideStick stick, bool dashes)
{
    const bool brakes = stick.Ahead < BrakeStick;
    const bool rushes = !brakes && dashes && Heading.GetNorm() >= FastDashSpeed;
    brakes ? PlaySound(Sound::GlideBrake) : StopSound(Sound::GlideBrake);
    rushes ? PlaySound(Sound::GlideDash) : StopSound(Sound::GlideDash);

    if (brakes)
        return Anim::GlideBrake;
    if (rushes)
        return ChooseLean(stick.Sideways, Anim::GlideDash, Anim::GlideDashRight, Anim::GlideDashLeft);
    return dashes ? Anim::GlideDashSlow : ChooseLean(stick.Sideways, Anim::Glide, Anim::GlideRight, Anim::GlideLeft);
}

void CreatureStates_G::StepGlide(float dt, GlideStick stick, bool dashes, const Vec3f& slope)
{
    constexpr float besideBog = 0.45f, deep = 0.3f;

    const float threshold = GetParam(Tuning::GlideBrakeThreshold);
    const bool  brakes    = stick.Ahead < -threshold;
    float       drag      = GetParam(Tuning::GlideDrag);
    Vec3f       push;
    if (brakes)
        drag = std::lerp(drag, GetParam(Tuning::GlideBrakeDrag), threshold < 1 ? (threshold + stick.Ahead) / (threshold - 1) : 1);
    if (dashes && !brakes) {
        drag = GetParam(Tuning::GlideDashDrag);
        push = PushGlideOn(stick);
    } else {  // the longer he has not pushed on, the better he steers
        const float fullTime = GetParam(Tuning::GlideBoostTime);
        Slide.BoostTime      = K_MinFloat(Slide.BoostTime + dt, fullTime);
        push =
            GetGlideSteering(stick) * std::lerp(1.0f, GetParam(Tuning::GlideSteeringGain), fullTime > 0 ? Slide.BoostTime / fullTime : 1);
    }
    if (HasFlag(MoverFlag::TouchedWall) && Heading.GetNorm() < BumpSpeed)  // he may lie before it, and face anywhere
        push = SlipAlong(WallNormal, FlatDirection(-DownVector), MoveVector * GetParam(Tuning::GlideSteering));
    push   = Quat::FromTo(K_UpAxis, slope).RotateVec3(push);
    push.y = K_MinFloat(push.y, 0);
    if (Slide.IsSlow)
        push *= SlowSlidePush;

    SetHeading(GetGlideFacing(SmoothedVelocity, MoveVector, Flat(-DownVector)));
    Slide.Velocity += (KeepAlongGuide(*this, push - K_UpAxis * GetParam(Tuning::GlideGravity)) - Slide.Velocity * drag) * dt;
    Slide.Velocity = KeepSide(*this, Slide.Velocity, slope, stick.Sideways, HasPitNear(Position - K_UpAxis * deep, besideBog), dt);
    SetVelocity(WithoutCreep(Slide.Velocity));
}

void CreatureStates_G::StateGlisMoveOnObject(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndGlide();
    if (StateEntered)
        BeginGlide();
    FollowRealGlide(dt);
    if (LeaveIf(IsHurtByContact(), State::Impact))
        return;
    UpdateSlideNormal(dt);
    if (LeaveIf(Contact && !IsOnSlideObject(), State::Wait) || LeaveIf(input[Button::Jump].Pressed, State::Jump))
        return;

    const GlideStick stick = GetGlideStick();
    const float      drag  = GetParam(Tuning::GlideDashDrag) / 2;
    SetHeading(SmoothedVelocity);
    Slide.Velocity += (PushGlideOn(stick) - K_UpAxis * GetParam(Tuning::GlideGravity) - Slide.Velocity * drag) * dt;
    SetVelocity(Slide.Velocity);
    ShowGlide(dt, stick.Ahead < BrakeStick ? Anim::Glide : ChooseLean(stick.Sideways, Anim::Glide, Anim::GlideRight, Anim::GlideLeft));
}

void CreatureStates_G::StateGlisMoveImpact(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return LeanGravity(false);
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(Anim::GlideBump);
        SetVelocity({});
        FeelImpact(Vibration::Rumble);
        PlayEffect(Fx::LandDust);
    }
    if (IsJumpPressedAnew(input) && !Slide.IsSlow)
        return JumpOffSlide();
    LeaveIf(HasAnimPlayedOut(Anim::GlideBump), State::GlisMove);
}

// ---- Above it ------------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateGlisJump(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        LeanGravity(false);
        return StopSound(Sound::Glide);
    }
    if (StateEntered) {
        LeaveGround();
        LeanGravity(true);
        JumpApexY = Position.y;
        PlayJumpSounds();
    } else {
        Slide.Velocity = DampVec3(Slide.Velocity, Heading, AirDamping, dt);
    }
    FollowApex();
    UpdateSlideNormal(dt);

    const Vec3f side  = K_UpAxis.Cross(GetForwardXZ());
    const float steer = MoveVector.GetNorm() > LeanStick ? MoveVector.DotProduct(side) * GetParam(Tuning::GlideAirSteering) : 0;
    const Vec3f pull  = side * steer - K_UpAxis * GetParam(Tuning::GlideAirGravity) - Slide.Velocity * GetParam(Tuning::GlideDrag);
    Slide.Velocity    = FlyOn(Slide.Velocity + KeepAlongGuide(*this, pull) * dt);
    SetHeading(Slide.Velocity);
    SetVelocity(Slide.Velocity);

    AnimId == Anim::GlideLand ? LandOnSlide(dt, input) : FlyOverSlide(dt);
}

/// Nobody comes down right before something that he can clear, nor leaps into a bog: there he flies on along the slope.
Vec3f CreatureStates_G::FlyOn(const Vec3f& velocity)
{
    constexpr float reach = 0.9f, clearance = 0.08f, upright = 0.35f, facing = -0.6f;

    const Vec3f down = Vec3f(DownVector).Normalize(), along = velocity.ProjectOnPlane(down);
    if (velocity.DotProduct(down) <= 0 || along.GetNorm() < CreepSpeed)
        return velocity;
    if (Slide.IsLeap && AnimId != Anim::GlideLand && HasPitBelow(down, Vec3f(along).Normalize()))
        return along;
    const Vec3f    way = Vec3f(along).Normalize();
    CollisionHit_K step;
    if (!QueryRay({ Position + down * clearance, reach, way }, step, { SurfaceFlag::Solid, HitKind::Scenery }))
        return velocity;
    const Vec3f normal = step.Normal.ToVec3();
    return normal.DotProduct(way) < facing && std::abs(normal.DotProduct(down)) < upright ? along : velocity;
}

/// Or right before him. What hangs above the slide is none.
bool CreatureStates_G::HasPitBelow(const Vec3f& down, const Vec3f& way) const
{
    constexpr float radius = 0.5f, ahead = 0.35f;

    return HasPitNear(Position + down * radius + way * ahead, radius);
}

bool CreatureStates_G::HasPitNear(const Vec3f& place, float radius) const
{
    std::array<CollisionHit_K, 8> hits;
    World_K* const                world = CreatureNode->GetWorld();
    const int                     count =
        world ? world->QuerySweptSphere({ place.x, place.y, place.z, radius }, {}, 0, hits, { 0, HitKind::VolumeBox }, {}) : 0;
    return std::any_of(hits.begin(), hits.begin() + count,
                       [](const CollisionHit_K& hit) { return hit.Node && dynamic_cast<FallVolumeAgent_G*>(hit.Node->AgentHdl.Get()); });
}

void CreatureStates_G::LandOnSlide(float dt, const CreatureInput& input)
{
    if (input[Button::Jump].Pressed && FindSlideGround()) {
        if (LeaveIf(Slide.IsSlow, State::GlisMove))
            return;
        Slide.Velocity += GetGlideKick();
        CountHops(false);
        PlayAnim(Anim::GlideJump);
        return ChangeState(State::GlisJump);
    }
    PlayGlideSound();
    if (!LeaveIf(HasAnimPlayedOut(Anim::GlideLand), State::GlisMove))
        UpdateGroundEffects(dt);
}

void CreatureStates_G::FlyOverSlide(float dt)
{
    constexpr float lookAheadDelay = 0.2f, landingDelay = 0.25f;

    StopSound(Sound::Glide);
    if (AnimId != Anim::GlideBeforeLand && AnimId != Anim::GlideBump && StateTime > lookAheadDelay) {
        Segment way;
        way.Set(Position, Position + Slide.Velocity * GetParam(Tuning::GlideLookAhead));
        if (CollisionHit_K hit; ProbeRay(way, hit))
            PlayAnim(Anim::GlideBeforeLand);
    }
    if (StateTime > landingDelay && IsTouchingAny()) {
        if (LeaveIf(IsHardLanding() && !FindSlideGround(), State::ImpactFall))
            return;
        ScriptMgr().Vibrate(Creature, Vibration::Tap, VibrationManager_C::TopPriority);
        PlayAnim(Anim::GlideLand);
        PlayLandingSounds();
    }
    UpdateGroundEffects(dt);
}
