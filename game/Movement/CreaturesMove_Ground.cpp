// What a creature knows of the ground, and how much of the world its next step is to meet: the farther from the
// camera and the longer at rest, the less.

#include "Movement/CreaturesMove_G.h"

#include "Base/Random_K.h"
#include "Collision/ContactList_K.h"
#include "Creatures/Creatures_G.h"
#include "Movement/MainPlayer.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"
#include "Volumes/LightVolumeAgent_G.h"

namespace {

// Looks for ground under the creature, sets the flags that decide what its next step collides
// with, and stores what that step reports back. ProbeGround drives the first half, and its answer
// tells whether the state may run. The contact callbacks fill the wall fields and the surface
// fields, and the next ProbeGround saves the latter or replaces them with older ones. Probe and
// Measure carry timers, the saved contact and the last position from frame to frame.
constexpr float CheckPeriod = 0.5f;  ///< seconds between the checks that needn't be made in each frame

/// True once a period.
bool IsDue(float& timer, float dt)
{
    timer -= dt;
    if (timer > 0)
        return false;
    // Starts a whole period afresh and drops the overshoot, so one long frame gives one check, not
    // several. A timer set to 0 from outside is due at the next call.
    timer = CheckPeriod;
    return true;
}

/// Since the step that found it.
bool HasMoved(const MoverSupport& support)
{
    // The contact is kept in the node's own space, so carrying it through the present matrix shows
    // where it has gone since. The tolerance absorbs rounding; without a node nothing can have
    // moved.
    constexpr float noticeably = 1e-4f;
    return support.Node
        && Vec3f::DistanceSq(support.Node->GetWorldMatrix().TransformPoint(support.Contact), support.WorldContact)
               > noticeably * noticeably;
}

}  // namespace

// ---- The probe -----------------------------------------------------------------------------------------------------

/// False when the state must not run: there is no ground far and wide.
bool CreaturesMove_G::ProbeGround(float dt)
{
    if (GravityRestore)
        RestoreGravity(dt);
    SetFlag({ MoverFlag::MeetsVolumes, MoverFlag::PushesAnims });
    CreatureNode->Flags.Set(NodeFlag::LitByGround);
    if (CurrentState == State::Inactive || GetCurrentOrderType() == OrderType::ChaseOnSpline) {
        SetFlag(MoverFlag::CreatureCollision, false);
        return true;
    }
    if (CurrentState != State::DeathEnemies && CurrentState != State::HideAttack && !IsOnBall())
        CreatureNode->Flags.Set(NodeFlag::InQueries);
    ChooseSweeps();

    SetFlag(MoverFlag::IgnoresSupport, CaughtFlag);
    // The exchange uses the flag up, so this branch runs for one call per catch, and
    // IgnoresSupport is cleared again by the next call that gets this far.
    if (std::exchange(CaughtFlag, false)) {
        SetFlag(MoverFlag::Sweeps, false);
        SetFlag(MoverFlag::FloorAndWater);
        GroundHeightKept  = 0;
        // Otherwise RestoreSavedContact could put back flags from before the catch.
        Probe.Saved.Flags = {};
        MeasureMotion(dt);
        return true;
    }
    // Skips the ray: the ground found by the last full probe stays valid. Motion is still
    // measured, since a skipped frame would put two frames' movement over one dt.
    if (IsResting(dt)) {
        SetFlag(MoverFlag::CreatureCollision, false);
        MeasureMotion(dt);
        return true;
    }

    UpdateCameraLod();
    Probe.GroundFound = FindGround();
    // The probe ray meets solids only, so over water it may find nothing although the creature has
    // a floor.
    if (!Probe.GroundFound && GetFloorKind() != FloorKind::Water) {
        LoseGround();
        return HasStateFlags(StateFlag::NeedsNoGround);
    }

    MeasureMotion(dt);
    // Must come before ChooseContactDetail, which either saves this normal or overwrites it with
    // the saved one.
    GroundNormal = LastContactNormal;
    ChooseContactDetail(dt);
    UpdateFooting(dt);
    const bool isWater = GetFloorKind() == FloorKind::Water;
    if (isWater)
        GroundNormal = LastContactNormal = K_UpAxis;
    GroundHeightKept = isWater ? 0 : GroundHeight;
    if (!CreatureNode->Flags.Has(NodeFlag::Drawn))
        SetFlag(MoverFlag::FloorShadow, false);
    return true;
}

// Each call closes a share of rate * dt of the gap, 0.002 of it at dt 0.02. Once the gap is
// shorter than the larger of 0.001 and that share, the vector snaps to straight down and
// GravityRestore ends the work.
void CreaturesMove_G::RestoreGravity(float dt)
{
    constexpr float rate  = 0.1f;
    constexpr float there = 0.001f;

    const Vec3f gap = -K_UpAxis - DownVector;
    GravityRestore  = gap.GetNorm() >= K_MaxFloat(there, rate * dt);
    DownVector      = GravityRestore ? (DownVector + gap * (rate * dt)).Normalize() : -K_UpAxis;
}

void CreaturesMove_G::ChooseSweeps()
{
    if (MoveFlags.Has(MoveFlag::IgnoresScenery)) {
        SetFlag(MoverFlag::Sweeps, false);
        return SetFlag(MoverFlag::SweepsLodShapes);
    }
    // Decided before the orders are read, so this state sweeps even under DontMove.
    if (CurrentState == State::ImpactEjectEnemies)
        return SetFlag(MoverFlag::Sweeps);

    const OrderType order        = GetCurrentOrderType();
    const bool      isToldToStay = order == OrderType::StayAttack || order == OrderType::DontMove;
    const bool      isHidden     = IsInStates(State::HideWait, State::HideAttack) || CurrentState == State::HideDeath;
    const bool      isPlaced     = CurrentState == State::CaughtByHuman || HasStateFlags(StateFlag::AtPanel);
    if (CurrentState == State::DeathEnemies || isToldToStay || isHidden || isPlaced)
        SetFlag(MoverFlag::Sweeps, false);
    else if (!IsWallClimbing() && !IsHangingOnRope())  // these states choose for themselves
        SetFlag(MoverFlag::Sweeps);
}

/// Who has stood still for a second, on ground that doesn't move, looks at it only now and then.
bool CreaturesMove_G::IsResting(float dt)
{
    constexpr float still    = 0.1f;
    constexpr float restTime = 1;

    const bool isStill =
        Probe.GroundFound && !IsPlayer() && SmoothedSpeed < still && GetVelocity().GetNormXZ() < still && !HasMoved(GetBody().Support);
    Probe.RestTime = isStill ? Probe.RestTime + dt : 0;
    if (Probe.RestTime <= restTime + CheckPeriod)
        return Probe.RestTime > restTime;
    Probe.RestTime = restTime;
    return false;
}

void CreaturesMove_G::UpdateCameraLod()
{
    constexpr float near = 10;
    constexpr float far  = 15;

    // An undrawn creature, or a missing camera, gets exactly the far distance and so counts as
    // far. At 12 units neither IsNear nor IsFar holds.
    const auto  camera     = CreatureNode->Flags.Has(NodeFlag::Drawn) ? GetMainCameraPosition() : std::nullopt;
    const float distanceSq = camera ? Vec3f::DistanceSq(*camera, Position) : far * far;
    Probe.IsNear           = distanceSq < near * near;
    Probe.IsFar            = distanceSq >= far * far;
}

// The first ray that hits wins. It starts at the creature's height above its position, so with
// height 1.2 and a hit at 1.5 the ground lies 0.3 below. The retry for a perch empties
// SuspendedNode first, so it can recurse only once.
bool CreaturesMove_G::FindGround()
{
    constexpr float reach     = 50;
    constexpr Vec3f offsets[] = { {}, { 0.05f, 0, 0 }, { 0, 0, 0.05f } };  // one ray may pass through a crack

    // No ray is needed here; the ground counts as found at height 0 and the last normal stays.
    if (IsLanded() || !HasFlag(MoverFlag::SweepsWorld)) {
        GroundHeight = 0;
        return true;
    }
    const float height = GetHeight();
    for (const Vec3f& offset : offsets) {
        CollisionHit_K ground;
        if (!ProbeRay({ Position + offset + K_UpAxis * height, reach, -K_UpAxis }, ground))
            continue;
        GroundHeight = ground.Distance - height;
        if (!Rope.KeepsNormal)
            LastContactNormal = ground.Normal.ToVec3();
        return true;
    }
    // What he passes through on his way to a perch may be all the ground there is.
    return Perch.Point && std::exchange(SuspendedNode, {}) && FindGround();
}

// Clears the saved contact too, so that a later frame can't restore ground that is gone, and ends
// footing at once without the grace time.
void CreaturesMove_G::LoseGround()
{
    SetVelocity({});
    SetFlag({ MoverFlag::Sweeps, MoverFlag::FloorAndWater }, false);
    ForgetGround();
    Probe.Saved      = {};
    Probe.HasFooting = false;
}

void CreaturesMove_G::MeasureMotion(float dt)
{
    constexpr float damping = 1.2f;

    const Vec3f position = CreatureNode->GetWorldPosition();
    // After a restart the distance is zero, so a jump to a new place isn't read as speed.
    if (Measure.Restarts)
        Measure = { position, dt, false };
    Heading2         = Heading;
    // The movement since the last call was made with the last dt, hence the division by that one:
    // 0.1 units over 0.02 s is 5 per second.
    Heading          = (position - Measure.LastPosition) * K_InverseOrZero(Measure.LastDt);
    SmoothedVelocity = DampVec3Linear(SmoothedVelocity, Heading, damping, dt);
    // Damps the length, not the damped vector's length: one who paces to and fro has little
    // SmoothedVelocity but still a speed, and so doesn't rest.
    SmoothedSpeed    = DampFloatLinear(SmoothedSpeed, Heading.GetNorm(), damping, dt);
    Measure          = { position, dt, false };
}

void CreaturesMove_G::ChooseContactDetail(float dt)
{
    // Flags that last beyond a step are left out of the copy, or restoring it would bring back
    // stale ones.
    if (Probe.IsNear || HasFlag(MoverFlag::SweepsWorld))
        Probe.Saved = { GroundInfo, GroundKind, GetBody().Flags & ~FlagSet(MoverFlag::LastsBeyondStep), GroundNormal };
    else
        RestoreSavedContact();
    if (Probe.IsNear)
        return SetFlag(MoverFlag::FloorAndWater);

    SetFlag(MoverFlag::FollowsWater, IsDue(Probe.WaterTimer, dt));
    if (HasFlag(MoverFlag::InWater)) {
        SetFlag(MoverFlag::FollowsWater);
        // Makes the water check due in the first frame after leaving the water.
        Probe.WaterTimer = 0;
    }
    SetFlag(MoverFlag::FloorShadow, !Probe.IsFar);
    // The surface timer runs down only while the creature is far, because the test for distance
    // comes first.
    if (Probe.IsFar && IsDue(Probe.SurfaceTimer, dt))
        SetFlag(MoverFlag::TakesSurface);
}

/// A step that met nothing leaves the creature on the ground that it had.
void CreaturesMove_G::RestoreSavedContact()
{
    GroundInfo   = Probe.Saved.Info;
    GroundKind   = Probe.Saved.Kind;
    GroundNormal = Probe.Saved.Normal;
    SetFlag(Probe.Saved.Flags);
}

// Footing outlasts contact by 0.5 s, so a short drop doesn't interrupt walking. One on foot who
// has lost it yet hardly rises or falls for over 1 s is taken as wedged and gets footing back. The
// wedge test reads HasFooting before that grant, so the grant doesn't reset its own timer.
void CreaturesMove_G::UpdateFooting(float dt)
{
    constexpr float onTheGround = 0.25f;
    constexpr float graceTime   = 0.5f;
    constexpr float wedgedSpeed = 0.5f;
    constexpr float wedgedTime  = 1;

    const bool stands  = (GroundHeight < onTheGround && IsLanded()) || MoveFlags.Has(MoveFlag::IgnoresScenery);
    Probe.AirborneTime = stands ? 0 : Probe.AirborneTime + dt;
    Probe.HasFooting   = Probe.AirborneTime <= graceTime;

    const bool isOnFoot = CurrentState == State::Wait || IsInStates(State::Walk, State::Run) || CurrentState == State::Fall;
    const bool isWedged = isOnFoot && !Probe.HasFooting && std::abs(SmoothedVelocity.y) < wedgedSpeed;
    Probe.WedgedTime    = isWedged ? Probe.WedgedTime + dt : 0;
    if (Probe.WedgedTime > wedgedTime)
        Probe.HasFooting = true;
}

// ---- What the step tells -------------------------------------------------------------------------------------------

bool CreaturesMove_G::OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item)
{
    constexpr float landingStart = 0.1f;  // seconds into its animation

    LodMove_K::OnCollisionHit(hit, position, item);
    Contact       = hit.Node;
    GroundInfo    = hit.Flags;
    GroundKind    = hit.Kind;
    ContactNormal = hit.Normal.ToVec3();
    // The exchange plays the landing once; a hit on water leaves it waiting for firmer ground.
    if (!(hit.Flags & SurfaceFlag::Water) && LandAnim != Anim::Default)
        PlayAnimAtTimeIfNew(std::exchange(LandAnim, Anim::Default), landingStart);
    return true;
}

bool CreaturesMove_G::OnContactPoint(const Contact_K& contact, const Vec3f& position, int item)
{
    constexpr float steepCosine = 0.5f;
    constexpr float kerbHeight  = 0.07f;  // a dash runs over what is lower

    OnContact(contact.Node, contact.Point, contact.Flags, contact.Kind, item);
    // The first wall of a step is kept. Contacts that the creature moves along or away from, or
    // meets while Heading is zero, are no walls.
    if (WallHit || contact.Normal.DotProduct(Heading) >= 0)
        return true;
    // Outside a dash, a surface is a wall when tilted more than 60 degrees from level: a 45 degree
    // slope gives 0.71 and passes, an upright face gives 0.
    if (CurrentState == State::Dash)
        WallHit = BehaviourOf(contact.Flags) != GroundBehaviour::Smooth && contact.Point.y - Position.y > kerbHeight;
    else
        WallHit = std::abs(contact.Normal.DotProduct(DownVector)) < steepCosine;
    if (WallHit)
        WallNormal = contact.Normal;
    return true;
}

Agent_K* CreaturesMove_G::GetContactAgent() const
{
    const Node_K* const node = Contact.Get();
    return node ? node->AgentHdl.Get() : nullptr;
}

void CreaturesMove_G::ProbeFloor(SeadZone_K& zone, float dt, int item)
{
    // The search is made on request only; the volume found is kept and blended in at each call
    // until the next search.
    if (std::exchange(LightSearch, false)) {
        SetFlag(MoverFlag::TakesGroundLight, false);
        const auto sphere = GetCollisionShape(MoverShape::Collect);  // the one that enters and leaves volumes
        Probe.LightVolume = sphere ? FindLightVolumeAt(zone, *sphere) : nullptr;
    }
    // LightSnap is used up only when a blend takes place, so it waits for a volume and a node.
    if (Node_K* node = Probe.LightVolume ? GetNode() : nullptr)
        Probe.LightVolume->BlendLightOf(*node, std::exchange(LightSnap, false) ? LightVolumeAgent_G::AtOnce : dt);
    LodMove_K::ProbeFloor(zone, dt, item);
}

void CreaturesMove_G::UpdateVisibility(float dt)
{
    constexpr int   shownCreatures = 20;
    constexpr float tick           = 0.1f;
    constexpr int   mostExtraTicks = 10;  // so that they don't all ask in the same frame

    if (IsPlayer() || !ResolveOwner())
        return;
    Probe.VisibilityTimer -= dt;
    if (Probe.VisibilityTimer > 0)
        return;
    // A draw of 4 gives a wait of 0.5 s.
    Probe.VisibilityTimer = tick + tick * static_cast<float>(K_RandRange(0, mostExtraTicks));

    const bool isHidden = !IsCameraRankWithin(shownCreatures);
    if (ObjectDatas_K* datas = CreatureNode->ObjectDatas)
        datas->Flags.Put(DataFlag::Hidden, isHidden);
    // Coming back within the rank only lifts the two hiding marks; KeepsRunning isn't set again
    // here.
    Creature->AgentFlags.Put(AgentFlag::StaysInactive, isHidden);
    if (isHidden) {
        Creature->AgentFlags.Clear(AgentFlag::KeepsRunning);
        Creature->Deactivate();
    }
}

// ---- Queries -------------------------------------------------------------------------------------------------------

bool CreaturesMove_G::QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include)
{
    World_K* const world = CreatureNode->GetWorld();
    if (!world)
        return false;
    hit.Clear();
    // Keeps the ray from hitting the creature itself. Any exit added after this must also call
    // ShowToQueries.
    HideFromQueries();
    const bool found = world->QueryRay(ray, hit, include, {});
    ShowToQueries();
    return found;
}

bool CreaturesMove_G::ProbeRay(const Segment& ray, CollisionHit_K& hit)
{
    return QueryRay(ray, hit, { SurfaceFlag::Solid, HitKind::Solids });
}

// The behaviour is tested on the hit already found, so hit may be filled although the answer is
// false.
bool CreaturesMove_G::QueryRayWithFlags(const Segment& ray, CollisionHit_K& hit, std::optional<GroundBehaviour> behaviour)
{
    return QueryRay(ray, hit, { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::SceneryAndFences })
        && (!behaviour || BehaviourOf(hit.Flags) == *behaviour);
}

bool CreaturesMove_G::CastShape(const Vec3f& position, CollisionHit_K& hit)
{
    World_K* const world = CreatureNode->GetWorld();
    const auto     body  = GetCollisionShape(MoverShape::Body);
    if (!world || !body)
        return false;
    // Shifts the body sphere as if the creature stood at position: from x 8 to x 10 moves the
    // centre by 2. This tests overlap there, not the way between.
    const Vec3f   centre = body->ToVec3() + position - GetPosition();
    ContactList_K contacts;
    CreatureNode->HideFromQueries();
    world->QuerySphere({ centre.x, centre.y, centre.z, body->w }, contacts, { SurfaceFlag::Solid, HitKind::SceneryAndFences }, {});
    CreatureNode->ShowToQueries();
    if (contacts.IsEmpty())
        return false;

    // Only the first contact is handed on; without one, hit keeps its old contents.
    const Contact_K& contact = contacts[0];
    hit.Clear();
    hit.TakePrimitive(-1, contact.Flags, contact.Kind);
    hit.Point    = Vec4f::FromVec3(contact.Point);
    hit.Normal   = Vec4f::FromVec3(contact.Normal);
    hit.Distance = contact.Distance;
    hit.Node     = contact.Node;
    return true;
}
