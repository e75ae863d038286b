// Climbing a wall whose surface allows it. The creature is held against the wall, and finds it anew with each move.
//
//   WallClimbLand -> WallClimbWait <-> WallClimbMove
//   WallClimbMove -> WallClimbGetUp, WallClimbGetDown -> Wait    over its top, or at its foot

#include "Movement/CreatureStates_G.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Movement/MoveMaths.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

constexpr float Reach        = 0.2f;   ///< of the rays that look for the wall
constexpr float HandHeight   = 0.15f;  ///< it must be there as well as at the feet
constexpr float Hop          = 0.1f;   ///< with which he gets onto it from the ground
constexpr float LandingGap   = 0.07f;  ///< between his place and the wall
constexpr float ClimbingGap  = 0.05f;
constexpr float ProbeGap     = 0.15f;  ///< farther out, where he feels for what is beside him
constexpr float FeelerLength = 0.05f;  ///< above his head and below his feet
constexpr float MoveReach    = 0.4f;   ///< more of it, from Reach farther out, while he moves
constexpr float ClimbSpeed   = 0.8f;   ///< of the base speed
constexpr float TurnDamping  = 1.75f;  ///< where the wall bends
constexpr float StickAtRest2 = 0.1f;
constexpr float FloorReach   = 0.5f;  ///< of the rays that look for a place to stand
constexpr float AnimBlend    = 0.15f;

constexpr FlagSet<MoverFlag> Sweeps{ MoverFlag::SweepsLodShapes, MoverFlag::SweepsWorld };

/// From straight down by way of the left, once around.
constexpr Anim::Id MoveAnims[] = { Anim::WallMove0, Anim::WallMove7, Anim::WallMove2, Anim::WallMove5,
                                   Anim::WallMove1, Anim::WallMove4, Anim::WallMove3, Anim::WallMove6 };

Anim::Id GetMoveAnim(const Vec3f& stick)
{
    constexpr size_t count = std::size(MoveAnims);
    const float      turn  = (std::atan2(stick.x, stick.z) + K_Pi) / (2 * K_Pi);
    return MoveAnims[static_cast<size_t>(K_Clamp(turn * count + 0.5f, 0, count)) % count];
}

Vec3f GetWayInto(const CollisionHit_K& wall)
{
    return FlatDirection(-wall.Normal.ToVec3());
}

}  // namespace

// ---- Finding the wall ------------------------------------------------------------------------------------------------

/// The hit is that of the feet. What lies flat is no wall.
bool CreatureStates_G::FindWall(const Vec3f& feet, const Vec3f& direction, float reach, CollisionHit_K& hit)
{
    CollisionHit_K atHands, atFeet;
    if (!QueryRayWithFlags({ feet + K_UpAxis * HandHeight, reach, direction }, atHands, GroundBehaviour::Climbable)
        || !QueryRayWithFlags({ feet, reach, direction }, atFeet, GroundBehaviour::Climbable) || GetWayInto(atFeet).IsEqual(K_ZeroVector))
        return false;
    hit = atFeet;
    return true;
}

/// Before him, or else beside him: who leaps at it at a slant, or runs along it, looks past it.
bool CreatureStates_G::FindWallInReach(CollisionHit_K& hit)
{
    constexpr float turns[] = { 0, 0.6f, -0.6f, 1.2f, -1.2f };  // radians

    return std::ranges::any_of(turns, [&](float turn) {
        return FindWall(GetPosition(), Quat::SetAxisAngle(turn, K_UpAxis).RotateVec3(GetForward()), Reach, hit);
    });
}

/// Where it is nearest, if that can be held too.
bool CreatureStates_G::FindWallToHold(CollisionHit_K& hit)
{
    if (!FindWallInReach(hit))
        return false;
    FindWall(GetPosition(), GetWayInto(hit), Reach, hit);
    return true;
}

bool CreatureStates_G::TryWallClimb(const CreatureInput& input)
{
    const CreatureAction& context = input[Button::Context];
    CollisionHit_K        hit;
    return (IsJumping() ? context.IsMeant() : context.Down) && FindWallInReach(hit);
}

bool CreatureStates_G::IsBlocked(const Vec3f& from, const Vec3f& direction, float length)
{
    CollisionHit_K hit;
    return QueryRayWithFlags({ from, length, direction }, hit);
}

/// Puts him on the floor below the point, when there is one with room for his body.
bool CreatureStates_G::StepOffWall(const Vec3f& above)
{
    CollisionHit_K             floor;
    const std::optional<Vec4f> body  = GetCollisionShape(MoverShape::Body);
    World_K* const             world = CreatureNode->GetWorld();
    if (!body || !world || !QueryRayWithFlags({ above, FloorReach, -K_UpAxis }, floor))
        return false;

    const Vec3f   centre = floor.Point.ToVec3() + body->ToVec3() - GetPosition();
    ContactList_K contacts;
    HideFromQueries();
    const bool touches = world->QuerySphere({ centre.x, centre.y, centre.z, body->w }, contacts,
                                            { SurfaceFlag::Solid, HitKind::Shapes | HitKind::WallCurve }, {});
    ShowToQueries();
    if (!touches)
        TeleportAndHold(floor.Point.ToVec3());
    return !touches;
}

bool CreatureStates_G::CanGetUpWall()
{
    constexpr float clearHeight = 0.3f, lookHeight = 0.4f, step = 0.08f;
    return !IsBlocked(GetPosition() + K_UpAxis * clearHeight, Wall.WayIn, Reach)
        && StepOffWall(GetPosition() + K_UpAxis * lookHeight + Wall.WayIn * step);
}

bool CreatureStates_G::CanGetDownWall()
{
    constexpr float lookHeight = 0.1f;
    return StepOffWall(GetPosition() + K_UpAxis * lookHeight - Wall.WayIn * LandingGap);
}

// ---- Moving over it ----------------------------------------------------------------------------------------------------

Vec3f CreatureStates_G::GetWallSideStep(float way)
{
    const Vec3f step      = Wall.WayIn.Cross(K_UpAxis) * way;
    Vec3f       direction = step;
    if (!direction.SafeNormalize())
        return {};
    const Vec3f foot = GetPosition() - Wall.WayIn * ProbeGap;
    return IsBlocked(foot, direction, Reach) || IsBlocked(foot + K_UpAxis * GetHeight(), direction, Reach) ? K_ZeroVector : step;
}

void CreatureStates_G::ClimbOverWall(float dt, const Vec3f& stick)
{
    const Vec3f from = GetPosition();
    const Vec3f side = GetWallSideStep(dt * stick.x);
    float       rise = dt * stick.z;
    if (rise * rise <= K_Epsilon || (rise > 0 && IsBlocked(from + K_UpAxis * GetHeight(), K_UpAxis, FeelerLength))) {
        rise = 0;
    } else if (rise < 0 && IsBlocked(from, -K_UpAxis, FeelerLength)) {
        rise = 0;
        if (LeaveIf(CanGetDownWall(), State::WallClimbGetDown))
            return;
    }

    const Vec3f step  = (side + K_UpAxis * rise) * (ClimbSpeed * GetBaseSpeed());
    Vec3f       place = from;
    if (CollisionHit_K wall; FindWall(from + step - Wall.WayIn * Reach, GetForward(), Reach + MoveReach, wall)) {
        WallNormal = wall.Normal.ToVec3();
        Wall.Point = wall.Point.ToVec3();
        Wall.WayIn = DampVec3(Wall.WayIn, { -WallNormal.x, 0, -WallNormal.z }, TurnDamping, dt);
        place      = Wall.Point - Wall.WayIn * ClimbingGap;
    } else if (LeaveIf(rise > 0 && CanGetUpWall(), State::WallClimbGetUp)) {
        return;
    }
    TeleportAndHold(place);
    FaceAlong(Wall.WayIn);

    if (Vec3f::DistanceSq(place, from) > K_Epsilon)
        PlayAnimBlendIfNew(GetMoveAnim(stick), AnimBlend);
    else
        PlayAnimIfNew(Anim::WallWait);
    SetFlag(Sweeps, false);
}

// ---- The states --------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateWallClimbLand(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        PlayAnim(Anim::WallWait);
        ResetStateDefaults();
        CollisionHit_K wall;
        if (!FindWallToHold(wall))
            return ChangeState(State::Wait);
        Wall.WayIn = -wall.Normal.ToVec3();
        Wall.Point = wall.Point.ToVec3() - Wall.WayIn * LandingGap;
        if (CollisionHit_K higher; IsLanded() && FindWall(GetPosition() + K_UpAxis * Hop, GetWayInto(wall), Reach, higher))
            Wall.Point += K_UpAxis * Hop;  // else nobody would see that he holds it
        PlaySound(Sound::Grab);
        StartLinearMove(Wall.Point);
    }
    StepLinearMove(Wall.Point);
    if (LeaveIf(IsApproachOver(), State::WallClimbWait) || LeaveIf(IsHurtByContact(), State::Impact))
        return;
    SetVelocity({});
    UpdateGroundEffects(dt);
}

bool CreatureStates_G::TakeHoldOfWall()
{
    CollisionHit_K wall;
    if (!FindWallToHold(wall))
        return false;
    Wall.Point = wall.Point.ToVec3();
    Wall.WayIn = GetWayInto(wall);
    WallNormal = -Wall.WayIn;
    PlaySound(Sound::Grab);
    TeleportAndHold(Wall.Point - Wall.WayIn * ClimbingGap);
    FaceAlong(Wall.WayIn);
    return true;
}

void CreatureStates_G::StateWallClimbWait(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return SetFlag(Sweeps);
    if (StateEntered) {
        PlayAnim(Anim::WallWait);
        ResetStateDefaults();
        if (GetPrevState() != State::WallClimbMove && !TakeHoldOfWall())
            return ChangeState(State::Wait);
    }
    TalkWhenBored();
    if (LeaveIf(!StateEntered && WantsJump(input), State::Jump) || LeaveIf(IsHurtByContact(), State::Impact)
        || LeaveIf(!StateEntered && input.Stick.GetNorm2() > StickAtRest2, State::WallClimbMove) || LeaveIf(IsGrabRequested(), State::Grab))
        return;
    SetFlag(Sweeps, false);
    SetVelocity({});
}

void CreatureStates_G::StateWallClimbMove(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return SetFlag(Sweeps);
    if (StateEntered) {
        ResetStateDefaults();
        if (GetPrevState() != State::WallClimbWait && !TakeHoldOfWall())
            return ChangeState(State::Wait);
    }
    if (LeaveIf(!StateEntered && WantsJump(input), State::Jump) || LeaveIf(input.Stick.GetNorm2() <= StickAtRest2, State::WallClimbWait)
        || LeaveIf(IsGrabRequested(), State::Grab) || LeaveIf(IsHurtByContact(), State::Impact))
        return;
    ClimbOverWall(dt, input.Stick);
}

void CreatureStates_G::StateWallClimbGetUp(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(Anim::WallGetUp);
        PlaySound(Sound::Climb);
    }
    if (LeaveIf(IsGrabRequested(), State::Grab) || LeaveIf(StateTime > AnimEnd, State::Wait) || LeaveIf(IsHurtByContact(), State::Impact))
        return;
    UpdateGroundEffects(dt);
}

void CreatureStates_G::StateWallClimbGetDown(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered)
        AnimEnd = PlayAnimOnce(Anim::WallGetDown);
    if (LeaveIf(StateTime > AnimEnd, State::Wait) || LeaveIf(IsHurtByContact(), State::Impact))
        return;
    UpdateGroundEffects(dt);
}
