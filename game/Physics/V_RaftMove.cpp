#include "Physics/V_RaftMove.h"

#include "Creatures/Player_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/KeptNotice.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr float PushDuration  = 1.5f;
constexpr float BlastDuration = 1.5f;
constexpr float FallDuration  = 1.5f;

constexpr float SteepEnough = 0.5f;   // to be a wall, and not a bottom
constexpr float HeldUpFor   = 0.35f;  // seconds, until it is shoved on

bool IsRiding(const CreaturesMove_G& mover)
{
    return mover.IsInStates(State::Raft, State::RaftFrappe);
}

const Player_G* PlayerOf(const CreaturesMove_G* mover)
{
    return mover && mover->IsPlayer() ? static_cast<const Player_G*>(mover->GetCreature()) : nullptr;
}

bool IsSteeredAmiss(const CreaturesMove_G& rider)
{
    const Player_G* const player = PlayerOf(&rider);
    return player && !player->IsComputerDriven() && player->RaftBonus.Invert > 0;
}

/// Who only paddles goes ahead, or back where his steering is turned round.
Vec3f GetStickOf(const CreaturesMove_G& rider, const Vec3f& ahead)
{
    constexpr float leastStick = 0.01f;

    if (!rider.GetCreature() || rider.GetCreature()->InputLock != 0)
        return {};
    const Vec3f stick = rider.Raft.IsStroking && rider.Input.Move.GetNorm() < leastStick ? ahead : rider.Input.Move;
    return IsSteeredAmiss(rider) ? -stick : stick;
}

Vec3f DirectionOf(Vec3f way)
{
    return way.Normalize();
}

}  // namespace

void V_RaftMove::SetUpBody()
{
    constexpr float range = 15;
    constexpr Vec4f riderSphere{ 0, 0.16f, 0, 0.15f };

    Settings.DetectsWater   = true;
    Settings.Material       = { .Friction = 0 };
    Habits.KeepsAgentActive = Habits.TracksSupport = Habits.LeavesWake = true;
    Habits.FarDistance = Habits.NearDistance = range;
    IsSettled                                = true;
    Ride                                     = {};

    Parts.SetSize(1);
    Parts[0].LocalSphere = riderSphere;
    Parts[0].IsEnabled   = false;
}

Vec3f V_RaftMove::GetHeading() const
{
    return FlatDirection(Motion.Orientation.RotateVec3(K_ForwardAxis));
}

Vec3f V_RaftMove::GetCourse() const
{
    return DirectionOf(Flat(Status.Water.Flow));
}

/// On still water, of its heading.
Vec3f V_RaftMove::GetLeftOfCourse() const
{
    const Vec3f course = GetCourse();
    return K_UpAxis.Cross(course.IsEqual({}) ? GetHeading() : course);
}

void V_RaftMove::SendAlong(const Vec3f& from, const Vec3f& way)
{
    Motion.Position    = { from.x, Motion.Position.y, from.z };
    Motion.Orientation = Quat::SetAxisAngle(YawBetween(K_ForwardAxis, way), K_UpAxis);
    Motion.Velocity    = FlatDirection(way) * GetRaft().Traits.IdleSpeed;
    Motion.Spin        = {};
    Ride.Steering = Ride.Push = {};
    Ride.PushTime             = 0;
    Status.SinceExplosion     = BlastDuration;
}

void V_RaftMove::FallInto(const Vec3f& hole, int text)
{
    Ride.Hole     = { hole.x, Motion.Position.y, hole.z };
    Ride.FallText = text;
    if (CreaturesMove_G* const rider = GetRider())
        rider->PlaySound(Sound::Cry);
}

/// Also for as long as the hole that he has leapt off passes below him.
bool V_RaftMove::IsJustBoarded() const
{
    constexpr float afterLeap = 0.6f;

    return HasRider() && Ride.Aboard < afterLeap;
}

bool V_RaftMove::HasWaterBeside(float left) const
{
    CollisionHit_K hit;
    const Vec3f    place = Motion.Position + K_UpAxis.Cross(GetHeading()) * left;
    return QueryRay({ place + K_UpAxis, 2, -K_UpAxis }, hit, { SurfaceFlag::Water, HitKind::Patch });
}

/// By something that it has run into.
bool V_RaftMove::IsHeldUp() const
{
    constexpr float slow = 0.5f;  // of the current's speed

    const Vec3f flow = Flat(Status.Water.Flow);
    return Flat(Status.SupportPoint - Motion.Position).GetNorm() < GetRadius() && Motion.Velocity.DotProduct(flow) < slow * flow.GetNorm2();
}

bool V_RaftMove::IsSpunByBlast() const
{
    return Status.SinceExplosion >= 0 && Status.SinceExplosion < BlastDuration;
}

/// In its eye, until its rider paddles.
bool V_RaftMove::IsSpunByWhirlpool() const
{
    constexpr float eye = 0.35f;

    return IsInWhirlpool() && Ride.Paddling <= 0 && Flat(*Ride.Whirlpool - Motion.Position).GetNorm() < eye;
}

// ---- The rider -----------------------------------------------------------------------------------------------------

CreaturesMove_G* V_RaftMove::GetRider() const
{
    return IsDisabled() ? nullptr : Ride.Rider.Get();
}

void V_RaftMove::SetRider(CreaturesMove_G* rider)
{
    if (const CreaturesMove_G* const before = GetRider(); before && !rider)
        before->GetCreature()->DetachObject(Paddle);
    GetNode()->SetScale(1);  // they may have fallen into a hole
    if (const CreaturesMove_G* const known = rider ? rider : GetRider())
        known->GetNode()->SetScale(1);
    if (rider && !HasRider()) {
        Ride.Boarding = Ride.Aboard = 0;
        Ride.BoardingOffset         = rider->GetPosition() - GetSeatPosition();
    }
    Ride.Rider        = rider;
    Habits.StaysAwake = rider != nullptr;
    if (rider) {
        rider->SetStateIfUnlocked(State::Raft);
        LeaveRest();
    }
}

void V_RaftMove::Board(CreaturesMove_G& rider)
{
    SetRider(&rider);
    Ride.Boarding = 1;
    if (rider.GetState() == State::Checkpoint)
        rider.SetState(State::Raft);  // who is put back paddles, and is seen from as far away, before the picture is bright
}

void V_RaftMove::UpdateBoarding()
{
    if (const CreaturesMove_G* const rider = GetRider()) {
        if (!IsRiding(*rider) && ScriptMgr().GetNbPlayers() <= 1)
            SetRider(nullptr);
        return;
    }
    CreaturesMove_G* const candidate = FindNearestRider();
    if (!candidate)
        return;
    Status.PlayerDistance = Vec3f::Distance(candidate->GetPosition(), Motion.Position);
    if (CanTakeOn(*candidate))
        SetRider(candidate);
}

CreaturesMove_G* V_RaftMove::FindNearestRider() const
{
    const auto distanceTo = [&](const CreaturesMove_G& mover) { return Vec3f::DistanceSq(mover.GetPosition(), Motion.Position); };

    CreaturesMove_G* nearest = nullptr;
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        CreaturesMove_G* const mover = player->GetPlayerMover();
        if (mover && !IsRiding(*mover) && (!nearest || distanceTo(*mover) < distanceTo(*nearest)))
            nearest = mover;
    }
    return nearest;
}

bool V_RaftMove::CanTakeOn(CreaturesMove_G& candidate) const
{
    constexpr float reach = 0.4f, highest = 0.15f, timeToGetAway = 0.5f;
    constexpr Vec3f aboveDeck{ 0, 0.05f, 0 };

    const Vec3f place   = candidate.GetPosition();
    const bool jumpsOff = candidate.IsInStates(State::RaftExitJump, State::RaftExitDoubleJump) && candidate.GetStateTime() <= timeToGetAway;
    if (Vec3f::Distance(place, Motion.Position) >= reach || place.y - Motion.Position.y >= highest || candidate.GetCarried() || jumpsOff
        || candidate.GetState() == State::Drown)
        return false;

    Segment        view;
    CollisionHit_K hit;
    view.Set(Motion.Position + aboveDeck, place + aboveDeck);
    candidate.HideFromQueries();
    const bool isBlocked = view.Length > 0 && QueryRay(view, hit, { SurfaceFlag::Solid, HitKind::Scenery });
    candidate.ShowToQueries();
    return !isBlocked;
}

void V_RaftMove::CarryRider(CreaturesMove_G& rider, float dt)
{
    constexpr float paddlingRate = 5, boardingRate = 5;

    const Player_G* const player    = PlayerOf(&rider);
    const bool            isBoosted = player && player->RaftBonus.Speed > 0;
    Ride.Paddling = isBoosted ? 1 : K_Clamp(Ride.Paddling + (rider.Raft.IsStroking ? paddlingRate : -paddlingRate) * dt, 0, 1);
    Ride.Boarding = K_MinFloat(Ride.Boarding + boardingRate * dt, 1);
    Ride.Aboard += dt;

    rider.Raft.ForcedAnim = ChooseForcedAnim();
    rider.TeleportOrientedAndHold(GetSeatPosition() + Ride.BoardingOffset * (1 - Ride.Boarding), Motion.Orientation);
    if (!IsRiding(rider))
        rider.SetStateIfUnlocked(State::Raft);
    rider.Raft.Turn = Motion.Spin * Ride.Steering.GetNorm();
    rider.Raft.Move = this;
}

/// Why it turns from where he steers; and in a whirlpool, how he gets out of it.
void V_RaftMove::TellRider(const CreaturesMove_G& rider, float dt)
{
    constexpr float patience = 1;

    const Player_G* const player = PlayerOf(&rider);
    if (!IsInWhirlpool() || !player || player->IsComputerDriven())
        Ride.WhirlTime = 0;
    else if (!rider.Raft.IsStroking)
        Ride.WhirlTime += dt;
    if (player && player->RaftBonus.Invert > 0)
        KeepNotice(TextId::SteersOther, player->GetPlayerIndex());
    else if (Ride.WhirlTime > patience && Ride.Paddling < 1)
        KeepNotice(TextId::PaddleOut, player->GetPlayerIndex());
}

/// Who paddles hard is free.
bool V_RaftMove::IsCaught() const
{
    constexpr float findsPaddle = 5;

    return HasRider() && IsInWhirlpool() && Ride.Paddling < 1 && Ride.WhirlTime < findsPaddle;
}

Anim::Id V_RaftMove::ChooseForcedAnim() const
{
    if (Ride.Boarding < 1)
        return GetRiderAnim(RiderAnim::Board);
    if (IsFalling() || IsSpunByBlast() || IsSpunByWhirlpool())
        return GetRiderAnim(RiderAnim::Blast);
    if (Ride.PushTime <= 0)
        return Anim::Default;

    const Vec3f push = Motion.Orientation.Conjugate().RotateVec3(Ride.Push);
    if (push.z >= std::abs(push.x))
        return GetRiderAnim(RiderAnim::PushFront);
    if (std::abs(push.x) < -push.z)
        return GetRiderAnim(RiderAnim::PushBehind);
    return GetRiderAnim(push.x <= 0 ? RiderAnim::PushMinusX : RiderAnim::PushPlusX);
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void V_RaftMove::OnBeginStep(float dt)
{
    constexpr float smoothing = 1.5f;

    Ride.Velocity                      = Motion.Velocity;
    const CreaturesMove_G* const rider = GetRider();
    if (rider) {
        const Vec3f current = DirectionOf(Flat(Status.Water.Flow));
        Vec3f       stick   = GetStickOf(*rider, IsHeldUp() || IsInWhirlpool() ? current : GetHeading());
        if (GetRaft().Traits.KeepsToCurrent && IsSteeredAmiss(*rider))
            stick -= current * (2 * stick.DotProduct(current));
        Ride.Stick = stick = KeepOffAcross(stick);
        Ride.Steering      = DampVec3(Ride.Steering, stick, smoothing, dt);
        EndOldTurn();
        PushOffWall(stick, dt);
    }
    Parts[0].IsEnabled = rider != nullptr;
}

/// Who steers aside goes on down the current at a slant, and right before a bank nearly along that; who steers back turns round.
Vec3f V_RaftMove::KeepOffAcross(const Vec3f& stick) const
{
    constexpr float slant = 0.6f, slantAtBank = 0.2f, back = -0.5f;  // radians, and a cosine
    constexpr float nearBank = 0.36f;

    const Vec3f course = GetCourse();
    if (IsInWhirlpool() || course.IsEqual({}) || stick.DotProduct(course) <= back * stick.GetNorm())
        return stick;
    const float aside = YawBetween(course, stick), most = HasWaterBeside(std::copysign(nearBank, aside)) ? slant : slantAtBank;
    return Quat::SetAxisAngle(K_Clamp(aside, -most, most), K_UpAxis).RotateVec3(course) * stick.GetNorm();
}

/// Who lets go, or steers less aside, is answered at once.
void V_RaftMove::EndOldTurn()
{
    const Vec3f side = GetLeftOfCourse();
    const float old = Ride.Steering.DotProduct(side), meant = Ride.Stick.DotProduct(side);
    Ride.Steering += side * (K_Clamp(old, K_MinFloat(meant, 0), K_MaxFloat(meant, 0)) - old);
}

/// Who steers away from what he has touched thrusts his paddle against it until he is clear, and doesn't first end his old turn.
void V_RaftMove::PushOffWall(const Vec3f& stick, float dt)
{
    constexpr float meant = 0.4f, reach = 1.2f;

    if (Status.SupportNormal.GetNormXZ() > SteepEnough) {
        Ride.Wall     = FlatDirection(Status.SupportNormal);
        Ride.WallTime = reach;
    } else {
        Ride.WallTime -= dt;
    }
    const float away  = stick.DotProduct(Ride.Wall);
    Ride.IsPushingOff = Ride.WallTime > 0 && away > meant;
    if (Ride.IsPushingOff)
        Ride.Steering -= Ride.Wall * K_MinFloat(Ride.Steering.DotProduct(Ride.Wall), 0);
}

void V_RaftMove::OnEndStep(float dt)
{
    if (IsFalling()) {
        FallWithRider(dt);
    } else {
        BounceOff(dt);
        UpdateBoarding();
        Habits.FollowsCurrent = !IsHeld();
        if (CreaturesMove_G* const rider = GetRider()) {
            CarryRider(*rider, dt);
            TellRider(*rider, dt);
        }
    }
    GetNode()->Flags.Clear(NodeFlag::InQueries);
    Habits.ProbesEachCorner = GetRaft().Traits.ProbesEachCorner;
}

/// Until both are out of sight.
void V_RaftMove::FallWithRider(float dt)
{
    constexpr float fade = 0.4f, toRead = 4;

    CreaturesMove_G* const rider = GetRider();
    if (!rider)
        return;
    if (rider->GetState() == State::RaftExitJump)
        return LeaveBrink();
    const float before = std::exchange(Ride.FallTime, Ride.FallTime + dt), darkens = FallDuration - fade;
    if (before < OnBrink && IsLost()) {
        rider->GetCreature()->DetachObject(Paddle);
        if (Ride.FallText > 0)
            ScriptMgr().Hud->ShowNotice(Ride.FallText, toRead, rider->GetPlayerIndex());
    }
    if (before < darkens && Ride.FallTime >= darkens)
        Fade::Out(*rider->GetCreature(), fade);
    if (Ride.FallTime < FallDuration) {
        GetNode()->SetScale(GetSize());
        rider->GetNode()->SetScale(GetSize());
        return CarryRider(*rider, dt);
    }
    SetRider(nullptr);
    rider->ForceState(State::TeleportFall);
}

/// It shoots on below him.
void V_RaftMove::LeaveBrink()
{
    constexpr float speed = 1.6f;

    Ride.Hole.reset();
    Ride.FallTime = 0;
    SetRider(nullptr);
    SendAlong(Motion.Position, Status.Water.Flow);
    Motion.Velocity = GetHeading() * speed;
}

/// As far down as it has fallen.
float V_RaftMove::GetSize() const
{
    constexpr float weight = 12;

    const float time = K_MaxFloat(Ride.FallTime - OnBrink, 0);
    return 1 / (1 + weight * time * time);
}

/// Off a wall, if it is one that does. What it hits hard, an animal, which cries out, and what it can't get past shove any raft on.
void V_RaftMove::BounceOff(float dt)
{
    constexpr float hard = 0.45f, bounceSpeed = 0.25f, shoveTime = 0.35f, freeingTime = 0.6f, harder = 1.6f;  // than its rider paddles
    constexpr float bounceTime = 0.6f;  // so short that it stays on its side of the river
    constexpr float soon       = 4;     // times

    NoticeHold(dt);
    const bool isHeld = Ride.HeldTime > HeldUpFor;
    if (Ride.PushTime < 0 && (isHeld || Status.SupportNormal.GetNormXZ() > SteepEnough)) {
        const bool isHit    = -Ride.Velocity.DotProduct(Status.SupportNormal) > hard;
        const bool isShoved = RepulseAnimatedAgent_G::StirAround(Status.SupportPoint, 0) || isHit || isHeld;
        if (isHit)
            FeelBump();
        const bool bounces = GetRaft().Traits.BouncesOffWalls;
        if (isShoved || bounces) {
            Ride.Push     = isShoved ? GetWayPast() : Status.SupportNormal;
            Ride.PushTime = isHeld ? freeingTime : bounces ? bounceTime : shoveTime;
            Motion.Velocity += Ride.Push * bounceSpeed;
            if (isShoved)
                Ride.Steering = Ride.Push;
            if (isHeld)
                Ride.Push *= harder;
            return;
        }
    }
    Ride.PushTime -= dt * (Ride.IsPushingOff ? soon : 1);  // who steers away from the wall himself has the say again
    if (Ride.PushTime < 0)
        Ride.Push = {};
}

/// By what it still touches, or has touched just now: there it rocks to and fro. Who only drifts is taken along by the current.
void V_RaftMove::NoticeHold(float dt)
{
    constexpr float stride = 0.12f, leastStick = 0.1f;

    const bool isTrying = HasRider() && !IsInWhirlpool() && Ride.Stick.GetNorm() > leastStick;
    if (isTrying && Ride.WallTime > 0 && Flat(Motion.Position - Ride.HeldAt).GetNorm() < stride) {
        Ride.HeldTime += dt;
        return;
    }
    Ride.HeldAt   = Motion.Position;
    Ride.HeldTime = 0;
}

/// Off what it touches, and along that as the current goes; where that has met it head on, first to its open side.
Vec3f V_RaftMove::GetWayPast() const
{
    constexpr float headOn = 0.3f, off = 0.5f;

    const bool  touches = Status.SupportNormal.GetNormXZ() > SteepEnough;
    const Vec3f wall = touches ? FlatDirection(Status.SupportNormal) : Ride.Wall, along = K_UpAxis.Cross(wall);
    const Vec3f flow = DirectionOf(Flat(Status.Water.Flow));
    const float down = along.DotProduct(flow);
    const float way  = std::abs(down) > headOn || Ride.HeldTime > HeldUpFor ? down : along.DotProduct(flow.Cross(K_UpAxis)) * GetOpenSide();
    return DirectionOf(wall * off + along * std::copysign(1.0f, way));
}

void V_RaftMove::FeelBump() const
{
    CreaturesMove_G* const rider = GetRider();
    if (!rider)
        return;
    rider->GetCreature()->PlayImpactSounds();
    rider->PlaySound(Sound::Splash);
    if (ScriptMgr().Particles)
        ScriptMgr().Particles->PlayEffect(Fx::Plunge, rider->GetNode(), true, &Status.SupportPoint);
}

// ---- Forces --------------------------------------------------------------------------------------------------------

void V_RaftMove::PhysicsStep()
{
    constexpr float drag = 0.01f, spinDrag = 1, mostAcceleration = 150, braking = 12;
    constexpr Vec3f whirlPoints[] = { { 0, 0, 0.05f }, { 0, 0, -0.05f }, { 0.05f, 0, 0 }, { -0.05f, 0, 0 } };

    if (IsFalling())
        return Fall();
    const CreaturesMove_G* const rider = GetRider();
    if (rider && rider->Raft.GestureTime > 0) {  // at his goal, which isn't to drift away with him
        AddForce(Flat(Motion.Velocity) * (-braking * GetMass()));
    } else if (rider && rider->GetState() != State::RaftFrappe && Status.InWater) {
        ApplyThrust();
        ApplySteering();
        ApplyDraw();
        ApplyRudder();
    }
    AddWeight();
    ApplyQuadraticDrag(drag, spinDrag);
    ApplyKeel();
    ApplyDrag();
    ApplyWaterIfSubmerged();
    ApplyWayRound();
    ApplyForceSources(mostAcceleration);
    if (IsHeld())
        ApplyHold();
    if (Ride.Whirlpool) {
        for (const Vec3f& point : whirlPoints)
            ApplyWhirlpool(Motion.Position + point, 1.0f / std::size(whirlPoints));
    }
}

/// Over the edge, and towards the hole's middle. It stays above the water, which would hide it.
void V_RaftMove::Fall()
{
    constexpr float pull = 5, pullOnBrink = 2, whirl = 6, tumbling = 0.8f, clear = 0.2f;

    Motion.Velocity = (*Ride.Hole + K_UpAxis * (clear * GetSize()) - Motion.Position) * (IsLost() ? pull : pullOnBrink);
    Motion.Spin     = K_UpAxis * (IsLost() ? whirl : 0) + K_UpAxis.Cross(GetHeading()) * tumbling;
}

/// After a bounce the wall has the say, and the rider gets it back little by little.
void V_RaftMove::ApplyThrust()
{
    constexpr float pushStrength = 25, paddleStrength = 4;

    const float recovered = Ride.PushTime > 0 ? (PushDuration - Ride.PushTime) / PushDuration : 1;
    const float control   = recovered * recovered;

    Vec3f force = GetPaddleForce() * control;
    if (const float intoWall = Status.SupportNormal.DotProduct(force); intoWall < 0)
        force -= Status.SupportNormal * intoWall;
    const Vec3f& push = Ride.Push;
    force += push * (push.GetNorm() * push.DotProduct(push / 2 - Motion.Velocity) * GetMass() * pushStrength * (1 - control));
    if (Ride.IsPushingOff)
        force += Ride.Wall * (GetMass() * paddleStrength);
    AddForce(Flat(force));
}

/// Towards a speed along its heading, as far as the stick agrees; harder against the current.
Vec3f V_RaftMove::GetPaddleForce() const
{
    constexpr float gain = 10, upstreamGain = 40;

    const RaftTraits& traits  = GetRaft().Traits;
    const Vec3f       heading = GetHeading(), stick = Flat(Ride.Steering), flow = Flat(Status.Water.Flow);
    const float       speed    = std::lerp(traits.IdleSpeed, traits.PaddlingSpeed, Ride.Paddling);
    const float       drifting = (stick * speed + flow).DotProduct(heading);
    const float       upstream = K_MaxFloat(-DirectionOf(flow).DotProduct(heading), 0);
    const float       wanted   = std::lerp(drifting, K_MaxFloat(drifting, speed), upstream);

    const Vec3f correction = (heading * wanted - Motion.Velocity) * (stick.GetNorm() * (gain + upstreamGain * upstream));
    const float agreement  = K_MaxFloat(DirectionOf(stick).DotProduct(DirectionOf(correction)), 0);
    return (correction * agreement + stick) * GetMass();
}

/// A pair of forces, which turns it without moving it.
void V_RaftMove::ApplySteering()
{
    constexpr float leastStickSq = 0.001f, leastSine = 0.001f, strength = 5;

    const Vec3f stick = IsSpunByBlast() || IsSpunByWhirlpool() ? Motion.Orientation.RotateVec3(K_SideAxis) : Ride.Steering;
    const Vec3f way = DirectionOf(stick), heading = GetHeading(), axis = way.Cross(heading);
    if (stick.GetNorm2XZ() < leastStickSq || axis.GetNorm() < leastSine)
        return;
    const float urge  = (way.DotProduct(heading) < 0 ? 1 : axis.GetNorm()) * GetRaft().Traits.SteeringGain;
    const Vec3f arm   = Flat(DirectionOf(axis.Cross(way))) * GetRadius();
    const Vec3f force = stick * (GetMass() * strength * urge);
    AddForceAtPoint(Motion.Position + arm, force);
    AddForceAtPoint(Motion.Position - arm, -force);
}

/// The paddle draws it across the current before it has turned there, and holds it on its line when he lets go.
void V_RaftMove::ApplyDraw()
{
    constexpr float speed = 1.3f, strength = 12;

    if (IsSpunByBlast() || Ride.PushTime > 0 || IsHeldUp())
        return;
    const Vec3f side = GetLeftOfCourse();
    AddForce(side * ((speed * Ride.Stick.DotProduct(side) - Motion.Velocity.DotProduct(side)) * strength * GetMass()));
}

/// His paddle, held in the water: it turns to where he steers, and back along the current when he lets go, and leans into that. Along a
/// bank or a rock it would press him against that.
void V_RaftMove::ApplyRudder()
{
    constexpr float eagerness = 5, fastest = 2.2f, strength = 1.5f;  // turns a second, and radians a second

    if (IsSpunByBlast() || Ride.PushTime > 0 || IsInWhirlpool() || IsHeldUp() || Status.SupportNormal.GetNormXZ() > SteepEnough)
        return;
    const Vec3f heading = GetHeading(), side = K_UpAxis.Cross(heading), way = Ride.Stick.IsEqual({}) ? GetCourse() : Ride.Stick;
    const float turn = K_Clamp(eagerness * YawBetween(heading, way), -fastest, fastest);
    for (const float end : { -1.0f, 1.0f }) {
        const float arm = end * GetRadius(), force = end * GetMass();
        AddForceAtPoint(Motion.Position + heading * arm, side * (force * strength * (turn - Motion.Spin.y)));
        AddForceAtPoint(Motion.Position + side * arm, K_UpAxis * (-force * GetRaft().Traits.Lean * turn / fastest));
    }
}

/// A weight below it that grows as it tilts.
void V_RaftMove::ApplyKeel()
{
    constexpr float depth = 0.2f, weight = 10;

    const Vec3f down = Motion.Orientation.RotateVec3(-K_UpAxis);
    AddForceAtPoint(Motion.Position + down * depth, K_UpAxis * (-GetMass() * weight * (1 - std::abs(down.y))));
}

/// Of what holds it up, seen across the current: 1 or -1. Past the bank, if one is near, else where its rider steers.
float V_RaftMove::GetOpenSide() const
{
    constexpr float meant = 0.25f;

    const Vec3f side     = DirectionOf(Flat(Status.Water.Flow)).Cross(K_UpAxis);
    const float steers   = Ride.Steering.DotProduct(side);
    const bool  isMeant  = std::abs(steers) > meant;
    const float nearBank = isMeant ? 0.6f : 0.45f;
    const auto  isWater  = [&](float aside) {
        CollisionHit_K hit;
        return QueryRay({ Motion.Position + side * aside + K_UpAxis, 2, -K_UpAxis }, hit, { SurfaceFlag::Water, HitKind::Patch });
    };
    if (const bool isOpen = isWater(nearBank); isOpen != isWater(-nearBank))
        return isOpen ? 1.0f : -1.0f;
    return std::copysign(1.0f, isMeant ? steers : (Motion.Position - Status.SupportPoint).DotProduct(side));
}

/// The current parts before a rock, and takes along what it has carried against it. Who steers that way helps it, and also gets out of the
/// corner between rock and bank.
void V_RaftMove::ApplyWayRound()
{
    constexpr float ahead    = 0.5f;  // of its radius
    constexpr float strength = 8, steered = 16, meant = 0.25f;

    if (!HasRider() || !IsHeldUp() || Ride.PushTime > 0)
        return;

    const Vec3f way = DirectionOf(Flat(Status.Water.Flow)), open = way.Cross(K_UpAxis) * GetOpenSide();
    const bool  helps = Ride.Steering.DotProduct(open) > meant;
    if (helps || (Status.SupportPoint - Motion.Position).DotProduct(way) >= ahead * GetRadius())
        AddForce(open * (GetMass() * (helps ? steered : strength)));
}

void V_RaftMove::ApplyHold()
{
    constexpr float longestRope = 0.5f, stiffness = 20, damping = 5;

    Vec3f rope = *Ride.HoldPoint - Motion.Position;
    rope.ClampNormMax(longestRope);
    AddForce((rope * stiffness - Motion.Velocity * damping) * GetMass());
}

/// Round and inwards; who paddles hard is only slowed.
void V_RaftMove::ApplyWhirlpool(const Vec3f& point, float share)
{
    constexpr float reach = 1.5f, pullPerMetre = 10, strength = 20, damping = 10, computersPaddling = 0.75f;

    const Player_G* const player   = PlayerOf(GetRider());
    const float           paddling = player && player->IsComputerDriven() ? computersPaddling : Ride.Paddling;
    const Vec3f           inwards  = Flat(*Ride.Whirlpool - point);
    const float           distance = inwards.GetNorm();

    Vec3f pull = inwards * pullPerMetre;
    pull.ClampNormMax(1);
    const Vec3f round = DirectionOf(inwards.Cross(K_UpAxis)) * K_MinFloat(distance, 1);
    const Vec3f drive = (round + pull) * (strength * (1 - std::sqrt(paddling))) - Motion.Velocity * damping;
    AddForceAtPoint(point, drive * (GetMass() * K_Clamp(reach - distance, 0, 1) * share));
}
