/*
 * Rolls a ball that a creature can ride, driven by the rider's stick and bouncing off walls,
 * floors and other balls. The collision callbacks note in Touched what a step met; Update turns
 * that into a new velocity and then clears it, keeping only whether there was ground. MoveSegment
 * smooths the motion that really took place, turns the rolling bone and sets the rider on top.
 * Roll holds what outlasts a frame: the rider, the timers and the smoothed values. Without a rider
 * in the ball walking state the ball only falls or lies still.
 */
#include "Objects/IT_BallWalkMove_G.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Collision/ContactList_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_BallWalk_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float Smoothing   = 1.2f;
constexpr float DashPeriod  = 1.3f;  ///< seconds from one dash to the next
constexpr float DashPushEnd = 1;     ///< it pushes while more than this is left

bool IsAlone()
{
    return ScriptMgr().GetNbPlayers() <= 1;
}

}  // namespace

void IT_BallWalkMove_G::Init()
{
    LodMove_K::Init();
    StartAfresh();
}

void IT_BallWalkMove_G::Reset()
{
    LodMove_K::Reset();
    StartAfresh();
}

void IT_BallWalkMove_G::StartAfresh()
{
    // Drops the rider, the timers and the smoothed values all at once.
    Roll    = {};
    Touched = {};
    SetFlag(MoverFlag::SweepsWorld);
}

IT_BallWalk_G& IT_BallWalkMove_G::GetBall() const
{
    // Needs a living Owner that is an IT_BallWalk_G: the cast checks neither. Update tests Owner
    // before it comes here.
    return *static_cast<IT_BallWalk_G*>(Owner.Get());
}

BoneNode_K* IT_BallWalkMove_G::GetRollingBone() const
{
    const Skel_K* const skeleton = PlayAnim_K::FindSkeleton(*GetNode());
    return skeleton ? skeleton->GetBone(Bone::Tree) : nullptr;
}

// ---- The rider -----------------------------------------------------------------------------------------------------

CreaturesMove_G* IT_BallWalkMove_G::GetRider() const
{
    return Roll.Rider.Get();
}

void IT_BallWalkMove_G::Mount(CreaturesMove_G& rider)
{
    Roll.Rider   = &rider;
    Roll.WasLeft = false;
    GetBall().ShowHint(false);
    GetBall().AgentFlags.Set(AgentFlag::KeepsRunning);
    SetFlag(MoverFlag::TestsCollect);
    // A lone player's ball leaves the queries; with more players it stays in them, so that the
    // others can meet it.
    if (IsAlone())
        GetNode()->Flags.Clear(NodeFlag::InQueries);
    else
        SetFlag(MoverFlag::SweepsLodShapes);  // to meet the balls of the others
    Console_K::Print("set creature -> useTime : % 0.2f", -1.0);
    Activate();
}

void IT_BallWalkMove_G::Dismount()
{
    Roll.Rider                = {};
    // Only noted here. The next Update explodes the ball or shows its hint again.
    Roll.WasLeft              = true;
    Roll.SmoothedAcceleration = {};
    SetFlag({ MoverFlag::TestsCollect, MoverFlag::SweepsLodShapes }, false);
    GetBall().StopSound(Sound::BallRoll);
    Console_K::Print("unset creature -> useTime : % 0.2f", 5.0);
}

Vec3f IT_BallWalkMove_G::GetRiderPoint() const
{
    constexpr float leanPerSpeed = 3, leanPerAcceleration = 0.01f;

    // Half the height above the centre, shifted the way the rider pushes. The lean is full from a
    // speed of 1/3 on: a smoothed acceleration of 5 then shifts the point by 0.05.
    Vec3f up = K_UpAxis * (Height / 2) + Roll.SmoothedAcceleration * (K_Clamp(leanPerSpeed * Roll.Speed, 0, 1) * leanPerAcceleration);
    // The sideways lean makes the vector longer; this brings it back to half the height from the
    // centre.
    up.ClampNormMax(Height / 2);
    return GetCentre() + up;
}

void IT_BallWalkMove_G::StartDash()
{
    // Needs ground in the last frame, a rider, and the whole period of the last dash behind it.
    if (!Roll.WasOnGround || Roll.DashTime > 0 || !Roll.Rider)
        return;
    Roll.DashDirection = Roll.Rider->GetForward();
    Roll.DashTime      = DashPeriod;
}

void IT_BallWalkMove_G::StartTimer(float& timer, Tuning duration)
{
    // The durations are the rider's parameters, so without one the timer stays as it is.
    if (Roll.Rider)
        timer = Roll.Rider->GetParam(duration);
}

void IT_BallWalkMove_G::StartBrake()
{
    StartTimer(Roll.BrakeTime, Tuning::BallBrakeTime);
}

void IT_BallWalkMove_G::StartSlide()
{
    StartTimer(Roll.SlideTime, Tuning::BallSlideTime);
}

void IT_BallWalkMove_G::StartBoost()
{
    StartTimer(Roll.BoostTime, Tuning::BallBoostTime);
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void IT_BallWalkMove_G::Update(float dt)
{
    LodMove_K::Update(dt);
    if (!Owner || !GetNode())
        return;
    // They run down before they are used, and also while the gameplay is blocked.
    for (float* const timer : { &Roll.DashTime, &Roll.BrakeTime, &Roll.SlideTime, &Roll.BoostTime, &Roll.StunTime })
        *timer = K_MaxFloat(*timer - dt, 0);

    const CreaturesMove_G* const rider   = GetRider();
    // Read and cleared together, so that leaving is answered once. The ball keeps running for this
    // one frame more.
    const bool                   wasLeft = std::exchange(Roll.WasLeft, false);
    GetBall().AgentFlags.Put(AgentFlag::KeepsRunning, rider || wasLeft);
    // A single player's ball is spent when he leaves it; with several it waits for the next rider.
    if (wasLeft && IsAlone())
        GetBall().Explode();
    else if (wasLeft)
        GetBall().ShowHint(true);

    if (ScriptMgr().IsGameplayBlocked())
        GetVelocity() = {};
    else if (rider && rider->GetState() == State::BallWalking)
        Drive(*rider, dt);
    else
        Lie(dt);
    // Without sweeps the world couldn't stop it, so it mustn't move.
    if (!HasFlag(MoverFlag::SweepsWorld))
        GetVelocity() = {};

    if (Touched.Ground && GetVelocity().GetNorm2() > 0)
        RunOverEnemies();
    UpdateRollingSound(dt);
    // Last, since the driving and the run over enemies still read Touched. The callbacks of the
    // next step start from an empty one.
    Roll.WasOnGround = std::exchange(Touched, {}).Ground;
}

void IT_BallWalkMove_G::Lie(float dt)
{
    constexpr Vec3f gravity{ 0, -10, 0 };

    // Any ground stops it at once. In the air, half a second of falling adds 5 to the speed.
    GetVelocity()             = Touched.Ground ? Vec3f{} : GetVelocity() + gravity * dt;
    Roll.Down                 = -K_UpAxis;
    Roll.SmoothedAcceleration = {};
}

void IT_BallWalkMove_G::Drive(const CreaturesMove_G& rider, float dt)
{
    constexpr float dashAcceleration = 15;

    // The probe and the rebound come first: the drag below must see the velocity after the bounce.
    ProbeGround(dt);
    Rebound(rider);
    // A factor counts only while its timer runs, and is 1 otherwise.
    const auto during = [&](float timer, Tuning factor) { return timer > 0 ? rider.GetParam(factor) : 1; };

    Vec3f&      velocity = GetVelocity();
    const Vec3f wanted   = GetWantedAcceleration(rider);
    // The drag itself grows with the speed, so the braking grows faster than the speed does.
    const float drag     = (velocity.GetNorm() * rider.GetParam(Tuning::BallSpeedDrag) + rider.GetParam(Tuning::BallDrag))
                     * during(Roll.BrakeTime, Tuning::BallBrakeFactor);
    // A stunned ball can't be steered, but gravity, drag and a dash still act on it.
    const float grip =
        Roll.StunTime > 0 ? 0 : during(Roll.SlideTime, Tuning::BallSlideFactor) * during(Roll.BoostTime, Tuning::BallBoostFactor);

    // The drag is held to 1 / dt, where it takes away the whole velocity and no more. At 0.02
    // seconds that is 50, and 50 * 0.02 = 1; a larger drag would turn the ball around.
    Vec3f acceleration = -K_UpAxis * rider.GetParam(Tuning::BallGravity) - velocity * K_MinFloat(drag, K_InverseOrZero(dt)) + wanted * grip;
    // The timer starts at 1.3 and pushes above 1, so for about 0.3 seconds. At 15 that adds about
    // 4.5 to the speed, before drag.
    if (Roll.DashTime > DashPushEnd)
        acceleration += Roll.DashDirection * dashAcceleration;
    velocity += acceleration * dt;
    // Keeps the ball along the floor. A landing is left out, so that the bounce from Rebound stays
    // whole.
    if (Touched.Ground && !Touched.Landing)
        velocity = velocity.ClipAgainstPlane(Roll.SmoothedFloorNormal);
    Roll.SmoothedAcceleration = DampVec3(Roll.SmoothedAcceleration, Flat(wanted), Smoothing, dt);
}

void IT_BallWalkMove_G::ProbeGround(float dt)
{
    constexpr float above = 0.2f, length = 1, leastUpright = 0.1f, recovery = 1.05f;

    World_K* const world = GetNode()->GetWorld();
    CollisionHit_K hit;
    // Hidden during the ray, which starts close to the ball and must not find the ball itself.
    HideFromQueries();
    const bool found = world
                    && world->QueryRay({ GetPosition() - Roll.Down * above, length, Vec3f(Roll.Down).Normalize() }, hit,
                                       { SurfaceFlag::Solid, HitKind::Scenery }, {});
    ShowToQueries();
    Roll.FloorNormal = found ? hit.Normal.ToVec3() : DampVec3(Roll.FloorNormal, K_UpAxis, recovery, dt);
    // Down follows a floor only while its normal points at least a little upwards. Over steeper
    // ones, or with no floor, it eases back to straight down.
    Roll.Down        = found && hit.Normal.y >= leastUpright ? -Roll.FloorNormal : DampVec3(Roll.Down, -K_UpAxis, recovery, dt);
}

/// Off the wall and the floor that the last step met.
void IT_BallWalkMove_G::Rebound(const CreaturesMove_G& rider)
{
    constexpr float silentBumpSq = 0.1f, softLanding = -0.2f, leaning = -0.3f;

    Vec3f& velocity = GetVelocity();
    // The normal points from the wall to the ball. Moving at 2 straight into it gives -2 and
    // bounces, while a graze of -0.1 only loses its part into the wall.
    if (Touched.WallNormal && velocity.DotProduct(*Touched.WallNormal) > leaning) {
        velocity = velocity.ClipAgainstPlane(*Touched.WallNormal);  // it rolls on along a wall: a bounce in each frame would hold it there
    } else if (Touched.WallNormal) {
        if (velocity.GetNorm2XZ() > silentBumpSq)
            PlayBump(Roll.Speed / 2);
        velocity = K_ReflectVector(*Touched.WallNormal, velocity) * rider.GetParam(Tuning::BallWallBounce);
    }
    // Falls slower than 0.2 don't bounce, so the ball comes to rest.
    if (Touched.Landing && velocity.y < softLanding) {
        PlayBump(-velocity.y);
        velocity = K_ReflectVector(Roll.SmoothedFloorNormal, velocity) * rider.GetParam(Tuning::BallFloorBounce);
    }
}

/// Along the slope, but never upwards: uphill only its run-up carries it.
Vec3f IT_BallWalkMove_G::GetWantedAcceleration(const CreaturesMove_G& rider) const
{
    constexpr float leastStick = 0.2f;

    const Vec3f& stick = rider.MoveVector;
    // A small tilt of the stick is ignored, and so is pushing while it touches a wall in the air.
    if (stick.GetNorm() < leastStick || (Touched.WallNormal && !Touched.Ground))
        return {};
    const Vec3f forward = FlatDirection(GetRotation().RotateVec3(K_ForwardAxis)), side = K_UpAxis.Cross(forward);
    // The stick is split along the ball's flat axes because forward and sideways have strengths of
    // their own.
    const Vec3f level = forward * (rider.GetParam(Tuning::BallAcceleration) * stick.DotProduct(forward))
                      + side * (rider.GetParam(Tuning::BallSideAcceleration) * stick.DotProduct(side));
    const Vec3f sloped = Quat::FromTo(K_UpAxis, Roll.SmoothedFloorNormal).RotateVec3(level);
    // A push of (3, 1, 0) up a slope becomes (3, 0, 0), while (3, -1, 0) downhill stays whole.
    return { sloped.x, K_MinFloat(sloped.y, 0), sloped.z };
}

void IT_BallWalkMove_G::RunOverEnemies()
{
    constexpr float reach = 0.15f;

    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        CreaturesMove_G* const mover = creature->IsHostile() ? creature->GetCreatureMover() : nullptr;
        if (!mover || !mover->GetNode() || mover->GetNode()->Flags.Has(NodeFlag::OutOfWorld))
            continue;
        // A creature at the very same point gives no direction to be thrown in, and isn't hit.
        if (Vec3f away = mover->GetPosition() - GetPosition(); away.GetNorm() < reach && away.SafeNormalize()) {
            mover->MoveFlags.Set(MoveFlag::BallHit);
            mover->HitVector = away;
            mover->HitDamage = 1;
        }
    }
}

// ---- Sounds --------------------------------------------------------------------------------------------------------

void IT_BallWalkMove_G::PlayBump(float volume)
{
    // A bump that comes while another sounds is dropped, even a louder one.
    if (GetBall().IsSoundPlaying(Sound::Cry))
        return;
    GetBall().PlaySound(Sound::Cry, SoundInWorld);
    GetBall().SetSoundVolume(Sound::Cry, K_MinFloat(volume, 1));
}

void IT_BallWalkMove_G::UpdateRollingSound(float dt)
{
    IT_BallWalk_G& ball = GetBall();
    // Half the square of the flat speed: 0.5 at speed 1, and full from about 1.41. The damping
    // lets it swell and fade.
    Roll.SoundVolume    = DampFloat(Roll.SoundVolume, K_MinFloat(GetVelocity().GetNorm2XZ() / 2, 1), Smoothing, dt);
    if (!Roll.Rider)
        ball.StopSound(Sound::BallRoll);
    else if (Roll.SoundVolume > K_Epsilon && !ball.IsSoundPlaying(Sound::BallRoll))
        ball.PlaySound(Sound::BallRoll, SoundInWorld);
    ball.SetSoundVolume(Sound::BallRoll, Roll.SoundVolume);
}

// ---- The step ------------------------------------------------------------------------------------------------------

void IT_BallWalkMove_G::MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    constexpr float floorSmoothing = 1.1f;

    LodMove_K::MoveSegment(zone, from, to, facing, dt, item);
    // Taken from the way really covered, so a ball held by a wall slows down here whatever its
    // velocity says. A dt of 0 counts as no motion.
    Roll.SmoothedVelocity    = DampVec3(Roll.SmoothedVelocity, (to - from) * K_InverseOrZero(dt), Smoothing, dt);
    Roll.SmoothedFloorNormal = DampVec3(Roll.SmoothedFloorNormal, Roll.FloorNormal, floorSmoothing, dt);
    GetNode()->UpdateTransform();
    // Must come before the rider is placed, since it sets the speed that GetRiderPoint leans by.
    TurnWithMotion(dt);
    if (CreaturesMove_G* const rider = GetRider(); rider && rider->GetState() == State::BallWalking && rider->IsPlayer())
        rider->TeleportAndHold(GetRiderPoint());
}

/// The node only turns to where it goes; a bone rolls within it.
void IT_BallWalkMove_G::TurnWithMotion(float dt)
{
    constexpr float leastSpeed = 0.01f;

    const float speed = Roll.SmoothedVelocity.GetNormXZ();
    Roll.Speed        = speed < leastSpeed ? 0 : speed;

    BoneNode_K* const bone = GetRollingBone();
    if (!bone)
        return;
    // The rolling is kept apart from the bone, which gives only the starting value.
    Quat rotation = Roll.Rotation.value_or(bone->Rotation);
    // Turns about the level axis across the motion. At speed 1, height 0.5 and 0.02 seconds the
    // angle is 0.04. With no flat velocity there is no axis, and the rotation stays.
    if (Vec3f axis = K_UpAxis.Cross(GetVelocity()); axis.SafeNormalize())
        rotation = Quat::SetAxisAngle(dt * Roll.Speed / Height, axis) * rotation;
    Roll.Rotation  = rotation.Normalize();
    // The node's own turn is taken out, or the rolling would swing around whenever the node
    // changes its heading.
    bone->Rotation = GetRotation().Conjugate() * rotation;
    bone->UpdateSubtree(false);
}

void IT_BallWalkMove_G::OnCollectShape(SeadZone_K& zone, const Vec4f& sphere)
{
    // The ball collects on behalf of its rider, and only for a player.
    if (CreaturesMove_G* const rider = GetRider(); rider && rider->IsPlayer())
        rider->TouchAgentsAround(zone, sphere);
}

bool IT_BallWalkMove_G::OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item)
{
    constexpr float level = 0.95f;

    const bool lands = LodMove_K::OnCollisionHit(hit, position, item);
    Touched.Ground   = true;
    // Once set it stays for the whole step. It takes a frame without ground before, and a floor
    // within about 18 degrees of level.
    Touched.Landing  = Touched.Landing || (!Roll.WasOnGround && hit.Normal.y > level);
    return lands;
}

bool IT_BallWalkMove_G::OnContactPoint(const Contact_K& contact, const Vec3f& position, int item)
{
    constexpr float steep = 0.5f;

    const bool           counts  = ObjectMove_K::OnContactPoint(contact, position, item);
    const Vec3f          towards = (contact.Point - GetCentre()).Normalize();
    const Agent_K* const agent   = contact.Node ? contact.Node->AgentHdl.Get() : nullptr;
    if (agent && agent->Kind.Has(AgentKind::RidingBall)) {
        // Another ball is never taken for a wall, and only a ridden ball answers the touch.
        if (IT_BallWalkMove_G* const other = static_cast<const IT_BallWalk_G*>(agent)->GetBallMove(); other && Roll.Rider)
            CollideWith(*other, contact);
    } else if (std::abs(contact.Normal.DotProduct(Roll.Down)) <= steep && GetVelocity().DotProduct(towards) > 0) {
        // Set when the surface is at least 60 degrees off the ball's down axis and the ball moves
        // towards it. The normal runs from the touch to the centre; a later touch in the same step
        // replaces it.
        Touched.WallNormal = -towards;
    }
    return counts;
}

void IT_BallWalkMove_G::CollideWith(IT_BallWalkMove_G& other, const Contact_K& contact)
{
    constexpr float bounce = 0.9f;

    // One step reports the same touch several times: once they part, it has been answered.
    const Vec3f& normal  = contact.Normal;
    // Negative while the balls approach each other along the normal.
    const float  parting = normal.DotProduct(GetVelocity() - other.GetVelocity());
    if (parting >= 0)
        return;
    // A touch off the centre line raises the mobility and so weakens the impulse. Head on both are
    // 1: a parting of -2 gives an impulse of 1.9, and the balls part at 1.8, which is 0.9 of 2.
    const auto  mobilityOf = [&](const IT_BallWalkMove_G& ball) { return 1 + (contact.Point - ball.GetCentre()).Cross(normal).GetNorm2(); };
    const Vec3f impulse    = normal * (-(1 + bounce) * parting / (mobilityOf(*this) + mobilityOf(other)));
    GetVelocity() += impulse;
    other.GetVelocity() -= impulse;
    // Both are stunned only when both are ridden, each for the time its own rider's parameter
    // gives.
    if (other.Roll.Rider) {
        StartTimer(Roll.StunTime, Tuning::BallStunTime);
        other.StartTimer(other.Roll.StunTime, Tuning::BallStunTime);
    }
}
