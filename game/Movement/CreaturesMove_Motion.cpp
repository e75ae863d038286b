// From what a creature wants to its velocity: on the ground, in the air and in water.

#include "Movement/CreaturesMove_G.h"

#include "Agents/RtcAgent_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Bumper.h"
#include "Objects/IT_Carrying.h"
#include "Progress/LevelData_G.h"
#include "Scene/Node_K.h"

namespace {

constexpr float MaxFallSpeed = 4;
// At a speed of 3 he creeps below 0.99.
constexpr float DeadZone     = 0.33f;  ///< share of his speed below which a player doesn't creep

// Height plays no part, and both sides are squares, which saves the root.
bool IsCreeping(const Vec3f& velocity, float speed)
{
    return velocity.GetNorm2XZ() < DeadZone * speed * DeadZone * speed;
}

/// Along the nearest of forwards, backwards, left and right.
Vec3f SnapToAxes(const Vec3f& velocity, const Quat& rotation)
{
    constexpr float along = 0.707f;

    const Vec3f forward = rotation.RotateVec3(K_ForwardAxis);
    const Vec3f axis    = std::abs(forward.DotProduct(velocity)) > along ? forward : rotation.RotateVec3(-K_SideAxis);
    // The sign carries the direction. Moving backwards at 2 picks the forward axis with length -2,
    // which points backwards again.
    const float length  = axis.DotProduct(velocity) > 0 ? velocity.GetNorm() : -velocity.GetNorm();
    return { axis.x * length, velocity.y, axis.z * length };
}

bool CutSceneLetsPlayerAct()
{
    const Game_K* const      game  = ScriptMgr().GetFirstGame();
    const LevelData_G* const level = ScriptMgr().CurrentLevel.Get();
    // The first cut-scene found playing decides, even if others play too. Without one, or without
    // an entry for it in the level data, the answer is no.
    for (int slot = 0; game && level && slot < game->GetRtcAgentCount(); ++slot)
        if (game->IsRtcPlaying(slot)) {
            const CutSceneEntry* const entry = level->GetCutScene(level->FindCutScene(game->GetRtcAgent(slot)->GetRtcName()));
            return entry && entry->LetsPlayerAct();
        }
    return false;
}

}  // namespace

// ---- Velocity and heading ------------------------------------------------------------------------------------------

void CreaturesMove_G::SetVelocity(const Vec3f& velocity)
{
    // The inherited velocity and Velocity are written together so that they stay equal. Only the
    // fall is limited: -6 becomes -4, while a rise passes unchanged.
    GetVelocity() = Velocity = { velocity.x, K_MaxFloat(velocity.y, -MaxFallSpeed), velocity.z };
}

void CreaturesMove_G::SetHeading(const Vec3f& heading)
{
    constexpr float shortSq    = 0.001f;
    constexpr float turnTime   = 0.25f;
    constexpr float facesItsSq = 0.0001f;

    // A clear heading, above roughly 0.03 in length, is taken at once. A shorter one must wait
    // until HeadingTime has passed 0.25, so that coming to a stop doesn't break off a turn.
    if (heading.GetNorm2XZ() > shortSq || HeadingTime > turnTime) {
        SpinVector  = heading;
        // A short heading is also taken early once the body already faces the old one, as then no
        // turn is left to break off.
        HeadingTime = 0;
    } else if (Vec3f::DistanceSq(GetForwardXZ(), FlatDirection(SpinVector)) < facesItsSq) {
        SpinVector = heading;
    }
}

void CreaturesMove_G::SetSmoothVelocity(const Vec3f& velocity)
{
    SmoothedVelocity = velocity;
    SmoothedSpeed    = velocity.GetNormXZ();
}

// Stops the fall as well, unlike StopOnGround, which keeps the vertical speed.
void CreaturesMove_G::Halt()
{
    SetVelocity({});
    SetMoveVector({});
}

void CreaturesMove_G::FaceTowards(const Vec3f& point)
{
    // The last heading is dropped, which leaves the point as the one thing to turn to.
    SpinVector    = {};
    FaceTarget    = point;
    FaceTargetSet = true;
}

void CreaturesMove_G::SetUpAxis(const Vec3f& up)
{
    AlignAxis = GroundNormal = LastContactNormal = up;
}

// ---- Floor and water -----------------------------------------------------------------------------------------------

bool CreaturesMove_G::IsNearFloor() const
{
    return IsLanded() && GroundHeight <= GetParam(Tuning::FloorTolerance);
}

float CreaturesMove_G::GetImmersion() const
{
    return GetFloorKind() == FloorKind::Water ? Immersion : 0;
}

float CreaturesMove_G::GetImmersionExcess() const
{
    // With a wading depth of 0.5, an immersion of 0.7 gives 0.2 and one of 0.4 gives 0.
    // SinkOrFloat takes 0 as not afloat.
    return GetFloorKind() == FloorKind::Water ? K_MaxFloat(Immersion - GetParam(Tuning::WadingDepth), 0) : 0;
}

// ---- On the ground -------------------------------------------------------------------------------------------------

void CreaturesMove_G::MoveOnGround(float dt, float speedFactor, bool snapToAxes)
{
    StepOnGround(dt, MoveVector, GetBaseSpeed() * speedFactor, snapToAxes);
}

void CreaturesMove_G::DashOnGround(float dt, bool snapToAxes)
{
    constexpr float noDirection = 0.1f;

    const float length = FaceDir.GetNorm();
    // A FaceDir shorter than 0.1 gives no dependable direction, and dividing by its length could
    // fail at zero, so he dashes the way he faces.
    StepOnGround(dt, length < noDirection ? GetForward() : FaceDir / length, GetRunSpeed(), snapToAxes);
}

void CreaturesMove_G::StopOnGround(float dt)
{
    // The vertical speed stays, and the step below still runs with an empty move, so slope,
    // gravity and water go on acting on him.
    SetVelocity({ 0, Velocity.y, 0 });
    MoveVector = {};
    MoveOnGround(dt);
}

// Everything that walks comes through here. The horizontal speed is set outright from the move,
// while the vertical one follows from slope, water or gravity.
void CreaturesMove_G::StepOnGround(float dt, const Vec3f& move, float speed, bool snapToAxes)
{
    Vec3f velocity = Velocity;
    Vec3f target   = snapToAxes ? SnapToAxes(move * speed, GetRotation()) : move * speed;
    // Both the present and the wanted velocity must be creeping. Otherwise a player could neither
    // start from rest nor slow down from a run.
    if (IsPlayer() && IsCreeping(velocity, speed) && IsCreeping(target, speed))
        velocity = target = {};
    // This is still the velocity of the step before; the new target is written into it afterwards.
    SetHeading(velocity);
    velocity.x = target.x;
    velocity.z = target.z;

    if (IsLanded()) {
        // Downhill it is pulled along with the slope; else it would hop down it.
        const float descent = GroundNormal.x * SmoothedVelocity.x + GroundNormal.z * SmoothedVelocity.z;
        // The sum is positive downhill. With a normal of (0.6, 0.8, 0) and a speed of 2 along x it
        // is 1.2, so he goes down at 1.2. Uphill it is negative and gives 0, as does ground beyond
        // the tolerance.
        velocity.y          = IsNearFloor() ? -K_MaxFloat(descent, 0) : 0;
    } else {
        velocity = SinkOrFloat(dt, velocity);
    }

    // A cut-scene holds him still, unless it is the one that walks him.
    if (IsPlayer() && ScriptMgr().IsCutSceneRunning && !CutSceneLetsPlayerAct() && GetCurrentOrderType() != OrderType::GotoAbsPos)
        velocity = {};
    SetVelocity(velocity);
    // The share of full speed, taken before SetVelocity's limit on falling. A speed of zero gives
    // zero rather than a division by it.
    ScaledVelocity = velocity * DivideOr(1, speed, 0);
}

/// For who walks with nothing under his feet.
Vec3f CreaturesMove_G::SinkOrFloat(float dt, Vec3f velocity) const
{
    const float depth = GetImmersionExcess();
    // A rise is never faster than Heading.y; a fall passes unchanged.
    velocity.y        = K_MinFloat(velocity.y, Heading.y);
    if (MoveFlags.Has(MoveFlag::IgnoresScenery)) {
        // Set and not added, so the sinking doesn't build up from step to step as a fall does.
        velocity.y = -dt * Creature->GetTuningValue();
    } else if (depth > 0) {
        // The lift grows with the depth beyond wading, and the drag then pulls the speed towards
        // zero, which keeps him from bobbing without end.
        velocity.y += dt * GetParam(Tuning::Buoyancy) * depth;
        velocity.y = DampFloatLinear(velocity.y, 0, ToDampingFactor(GetParam(Tuning::WaterDrag)), dt);
    } else {
        velocity += GetGravityStep(dt);
    }
    return velocity;
}

// ---- In the air ----------------------------------------------------------------------------------------------------

Vec3f CreaturesMove_G::GetGravityStep(float dt) const
{
    // A change of velocity, not a distance: callers add it to the velocity once per step.
    return DownVector * (dt * Creature->GetTuningValue());
}

Vec3f CreaturesMove_G::WithoutCreeping(const Vec3f& velocity) const
{
    return IsPlayer() && IsCreeping(velocity, GetBaseSpeed()) ? Vec3f{ 0, velocity.y, 0 } : velocity;
}

// A zero horizontal velocity means "steer by MoveVector", so it can't be used to ask for a
// straight drop. FallWithVelocity takes zero as it is.
void CreaturesMove_G::MoveInAir(float dt, const Vec3f& horizontal, bool faceBackwards)
{
    const Vec3f across   = horizontal.IsEqual({}) ? MoveVector * GetBaseSpeed() : horizontal;
    const Vec3f velocity = WithoutCreeping(Vec3f{ across.x, K_MinFloat(Velocity.y, Heading.y), across.z } + GetGravityStep(dt));
    SetVelocity(velocity);
    SetHeading(faceBackwards ? -velocity : velocity);
    // A ceiling can only come nearer while he rises.
    if (velocity.y > 0)
        KeepHeadRoom(dt);
}

void CreaturesMove_G::KeepHeadRoom(float dt)
{
    constexpr float aboveFeet = 0.05f;
    constexpr float room      = 0.45f;
    constexpr float duckSpeed = 10;

    const Vec3f    position = GetPosition();
    CollisionHit_K ceiling;
    // The ray starts just above the feet and is 0.45 long. A ceiling met at 0.3 asks for 0.15
    // downwards, but with a dt of 0.01 one step gives at most 0.1, and the rest follows in later
    // steps. That avoids a visible jerk.
    if (QueryRay({ position + K_UpAxis * aboveFeet, room, K_UpAxis }, ceiling, { SurfaceFlag::Solid, HitKind::Scenery }))
        Teleport(position - K_UpAxis * K_MinFloat(room - ceiling.Distance, duckSpeed * dt));
}

void CreaturesMove_G::FallWithVelocity(float dt, const Vec3f& horizontal, bool faceBackwards)
{
    const Vec3f velocity = Vec3f{ horizontal.x, Velocity.y, horizontal.z } + GetGravityStep(dt);
    SetVelocity(velocity);
    SetHeading(faceBackwards ? -velocity : velocity);
    ScaledVelocity = velocity * DivideOr(1, GetBaseSpeed(), 0);
    SetMoveVector({});
}

void CreaturesMove_G::SkidToHalt(float dt)
{
    // Falls from 1 to 0 as the animation runs out, and its square brakes hardest at first: halfway
    // through, a quarter of the skid is left. An animation of no length leaves the full skid
    // velocity.
    const float left = DivideOr(AnimEnd - StateTime, AnimEnd, 1);
    FallWithVelocity(dt, SkidVelocity * (left * left));
}

void CreaturesMove_G::AttractToTargets(float time)
{
    const float radius  = GetHeight() * GetParam(Tuning::AttractionRadius);
    const float minimum = GetHeight() * GetParam(Tuning::AttractionMinimum);

    // The order matters, as the first target in range ends the search: a bumper goes before a
    // load.
    const Agent_K* const targets[] = { IT_Bumper::FindNearest(Position), IT_Carrying::FindNearest(Position) };
    for (const Agent_K* target : targets) {
        const Node_K* const node = target ? target->GetNode().Get() : nullptr;
        if (!node)
            continue;
        const Vec3f way = node->GetWorldPosition() - Position;
        // The radius is measured in space but the minimum on the flat, so a target straight above
        // or below doesn't pull. With a gain of 1 and a time of 0.5, a target 2 away adds 4 to the
        // velocity.
        if (way.GetNorm2() < radius * radius && way.GetNormXZ() > minimum)
            return SetVelocity(Velocity + Flat(way) * DivideOr(GetParam(Tuning::AttractionGain), time, 0));
    }
}
