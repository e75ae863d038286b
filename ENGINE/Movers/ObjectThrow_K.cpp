/*
 * Flies a mover by velocity and gravity, bounces it off what it meets and lets it settle on the
 * node that stopped it. TakeThrowParams loads the flight; Update then adds the acceleration to the
 * velocity, and ResolveMove sweeps the body along the step and hands the hits to Bounce. When a
 * bounce stops the flight, EndPath clears it, the node is reparented and a turn starts, which
 * MoveTo plays step by step. The thrower and target handles last until EndPath or Reset and decide
 * who hears of contacts in OnContact.
 */
#include "Movers/ObjectThrow_K.h"

#include "Agents/Agent_K.h"
#include "Agents/Messages.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Base/Sixtieths_K.h"
#include "Movers/BodySweep.h"
#include "Scene/ObjectDatas_K.h"

namespace {

constexpr FlagSet<MoverFlag> ThrowFlags{ MoverFlag::SweepsWorld, MoverFlag::SweepsLodShapes, MoverFlag::SweepsWallCurves,
                                         MoverFlag::MeetsVolumes, MoverFlag::TakesHandRotation };

/// Kind of a hit on the collision sphere of a character or prop: nothing comes to rest there.
constexpr uint32_t NoRest = HitKind::LodSphere;

/// Does the node let movers pass, and only its agent hears of it?
bool IsPushedAside(const Node_K& node)
{
    return node.Flags.Has(NodeFlag::LodAgent) && !node.Flags.Has(NodeFlag::MovesItself);
}

Agent_K* OwnerOf(HandleTo<ObjectMove_K> mover)
{
    return mover ? mover->GetOwner() : nullptr;
}

}  // namespace

void ObjectThrow_K::Init()
{
    ObjectMove_K::Init();
    GetBody().Flags.Set(ThrowFlags);
    // A TurnTime at TurnDuration means that no turn is under way, and MoveTo then leaves the
    // node's rotation alone.
    TurnTime     = TurnDuration;
    GroundBounce = WallBounce = 0;
    BounceCount               = 0;
}

void ObjectThrow_K::Reset()
{
    SetCarrier(nullptr);
    ObjectMove_K::Reset();
    GetBody().Flags.Set(ThrowFlags);
    LeaveSupport(true);
    if (Node_K* node = GetNode()) {
        node->Flags.Set(NodeFlag::InQueries);
        if (node->ObjectDatas)
            node->ObjectDatas->Show();
        SetLocalRotations(node->LocalRot);
    }
    ThrowerMover = TargetMover = {};
    BounceCount                = 0;
    GroundBounce = WallBounce = 0;
}

void ObjectThrow_K::SetNode(HandleTo<Node_K> node, int item)
{
    ObjectMove_K::SetNode(node, item);
    if (node)
        SetLocalRotations(node->LocalRot);
}

void ObjectThrow_K::Update(float dt)
{
    if (IsThrown() && FlightTimer > 0) {
        // With 0.01 left and a step of 0.016 the timer falls to -0.006 and the time-out is called
        // once, as a timer below 0 is no longer counted.
        FlightTimer -= dt;
        if (FlightTimer < 0)
            OnFlightTimeOut();
    }
    // Not tied to a throw: a settled mover gains no speed because EndPath has zeroed both vectors.
    GetVelocity() += GetAcceleration() * dt;
}

// ---- Flight ------------------------------------------------------------------------------------------

void ObjectThrow_K::TakeThrowParams(const ThrowParams& params)
{
    TargetMover  = params.Target;
    ThrowerMover = params.Thrower;
    GroundBounce = params.GroundBounce;
    WallBounce   = params.WallBounce;
    StopSpeed    = params.StopSpeed;
    FlightTimer  = params.FlightTime;
    BounceCount  = 0;
    SetCarrier(nullptr);
    GetVelocity() = params.Velocity;
    LimitSpeed(GetVelocity());
    GetAcceleration() = { 0, params.Gravity, 0 };
    SetFlag(MoverFlag::Thrown);
    // As long as Partner is set, Bounce reflects the mover without taking any speed from it.
    Partner = ThrowerMover;
    LeaveSupport(true);
    // Stands the node upright again, undoing a tilt left by its last landing.
    StartTurnTo(K_UpAxis);
}

void ObjectThrow_K::StartFall()
{
    ObjectMove_K::StartFall();
    // With nothing kept on ground, the first ground hit ends the fall. Walls give back a little
    // more than they get, 2.2 for a speed of 2, within what LimitSpeed allows.
    GroundBounce = 0;
    FlightTimer  = -1;
    WallBounce   = 1.1f;
    StopSpeed    = 2;
}

void ObjectThrow_K::EndPath()
{
    // The base sends its messages while the thrower and target are still set. Turns are cancelled
    // here too, so a turn for the landing has to be started after this call.
    ObjectMove_K::EndPath();
    TurnTime     = TurnDuration;
    ThrowerMover = TargetMover = {};
}

bool ObjectThrow_K::Bounce(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item)
{
    const Vec3f normal = hit.Normal.ToVec3();
    const float cosine = GetGroundCosine();
    // At the default cosine of 0.707 a slope of 30 degrees (normal.y 0.866) counts as landed and
    // one of 60 degrees (0.5) as a wall.
    SetFlag(normal.y < -cosine ? MoverFlag::HitCeiling : normal.y > cosine ? MoverFlag::Landed : MoverFlag::HitWall);

    // Offset leads from the mover's place to the body's centre, so taking it off gives the mover's
    // place at the hit. The 0.01 along the normal keeps the next leg from starting on the surface.
    sweep.End = hit.Point.ToVec3() - sweep.Offset + normal * 0.01f;
    // Reported before the reflection, so the velocity is still the one the mover struck with.
    OnCollisionHit(hit, sweep.End, item);
    sweep.Left -= Vec3f::Distance(sweep.Start, sweep.End);

    Vec3f& velocity = GetVelocity();
    velocity        = K_ReflectVector(normal, velocity);
    LimitSpeed(velocity);
    sweep.Direction   = K_ReflectVector(normal, sweep.Direction);
    // Taken before the loss below, so StopSpeed is compared with the speed of the impact, not with
    // what is left after it.
    const float speed = velocity.GetNorm();
    TurnTime          = TurnDuration;
    if (Partner)
        return false;  // still in the thrower's hands: nothing slows it there

    // The top of a character's sphere counts as a wall here: it takes WallBounce and neither adds
    // to BounceCount nor tests StopSpeed.
    const bool  isGround = normal.y >= 0.707f && !(hit.Kind & NoRest);
    const float kept     = isGround ? GroundBounce : WallBounce;
    velocity *= kept;
    LimitSpeed(velocity);
    // The rest of this step shrinks with the speed: 0.6 left at a factor of 0.5 becomes 0.3.
    sweep.Left *= kept;
    bool stops = kept == 0;
    if (isGround) {
        constexpr int enough = 10;  // rolling on and on
        // The eleventh ground bounce stops the flight, unless GroundBounce is 0.99 or more, where
        // almost nothing is lost and the mover may go on.
        stops                = stops || StopSpeed > speed || (++BounceCount > enough && GroundBounce < 0.99f);
    }
    const bool isFinished = sweep.Left < K_Epsilon;
    // AcceptBounce stands first so that it is asked even when the way is used up. True ends only
    // this step's way here, and the flight goes on.
    if (!stops)
        return !AcceptBounce(hit) || isFinished;

    EndPath();
    Node_K* const node = GetNode();
    // Reparented before the turn starts, because StartTurnTo works out its goal in the space of
    // the father the node has by then.
    if (node && hit.Node && !HasFlag(MoverFlag::Lod) && !(hit.Kind & NoRest))
        ReparentNode(*node, *hit.Node, false);
    StartTurnTo(normal);
    return true;
}

bool ObjectThrow_K::OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item)
{
    const bool accepted = ObjectMove_K::OnCollisionHit(hit, position, item);
    // Water goes to the base only and leaves the contact normals as they were.
    if (hit.Flags & SurfaceFlag::Water)
        return accepted;

    constexpr float cosOf20Degrees = 0.9396926f;
    const Vec3f     normal         = hit.Normal.ToVec3();
    LastContactNormal              = normal;
    SlopeNormal                    = normal;
    // The axis is up x normal, so turning up by 0.349 radians (20 degrees) leans it towards the
    // normal: (0.707, 0.707, 0) becomes (0.342, 0.940, 0). Normals that are level or point down
    // stay as they are.
    if (normal.y < cosOf20Degrees && normal.y > 0) {
        Vec3f axis{ normal.z, 0, -normal.x };
        axis.Normalize();
        SlopeNormal = Quat::SetAxisAngle(0.34906587f, axis).RotateVec3(K_UpAxis);
    }
    if (GetGroundCosine() > normal.y)
        SetFlag(MoverFlag::HitNoGround);
    return accepted;
}

void ObjectThrow_K::OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item)
{
    Agent_K* const owner = GetOwner();
    if (!node || !owner)
        return;
    Agent_K* const struck  = node->AgentHdl.Get();
    Agent_K* const thrower = OwnerOf(ThrowerMover);
    Agent_K* const target  = OwnerOf(TargetMover);
    const bool     isQuiet = (flags & 8) != 0;

    if (struck) {
        // The struck agent gets the hit from the thrower, and from the thrown object's owner only
        // when there is no thrower.
        if (const auto message = owner->GetHitMsg())
            (thrower ? thrower : owner)->SendMessage(*message, *struck);
        if (const auto message = struck->GetHitByMsg())
            struck->SendMessage(*message, *owner);
        if (!isQuiet)
            struck->SendMessage(MsgContact, *owner);
        if (IsPushedAside(*node))
            owner->SendMessage(MsgStruck, *struck);
        if (struck == target) {
            target->SendMessage(MsgHitByTarget, *owner);
            if (thrower)
                target->SendMessage(MsgHitByTarget, *thrower);
        }
    } else if (!isQuiet) {
        // Nothing with an agent was hit, so the owner sends the contact to itself and still hears
        // of it.
        owner->SendMessage(MsgContact, *owner);
    }
    if (thrower && !isQuiet)
        owner->SendMessage(MsgThrownContact, *thrower);
    // struck is tested as well, because without a target both could be null and would match.
    if (struck && struck == target) {
        SendMessage(MsgTargetHit, *owner);
        if (thrower)
            SendMessage(MsgTargetHit, *thrower);
    }
}

// ---- Turning -------------------------------------------------------------------------------------------

void ObjectThrow_K::SetLocalRotations(const Quat& rotation)
{
    // Sets only the state of the turn and doesn't touch the node; the callers here pass the
    // rotation that the node already has.
    CurrentLocalRotation = TargetLocalRotation = rotation;
    TurnTime                                   = TurnDuration;
}

void ObjectThrow_K::StartTurnTo(const Vec3f& up)
{
    const Node_K* const node = GetNode();
    if (!node)
        return;
    // The shortest turn from the present up axis to the wanted one goes on top of the world
    // rotation, which keeps the heading as far as it can.
    const Quat turned   = Quat::FromTo(node->WorldRot.RotateVec3(K_UpAxis), up) * node->WorldRot;
    const Quat father   = node->Father ? node->Father->WorldRot : Quat{};
    // World rotation is father times local, so the father's conjugate in front gives the local
    // goal.
    TargetLocalRotation = father.Conjugate() * turned;
    TargetLocalRotation.Normalize();
    CurrentLocalRotation = node->LocalRot;
    TurnTime             = 0;
}

bool ObjectThrow_K::HidePart(Name_K part)
{
    Skel_K* const skeleton = GetNode() ? PlayAnim_K::FindSkeleton(*GetNode()) : nullptr;
    return skeleton && skeleton->HidePart(part, true);
}

bool ObjectThrow_K::ShowPart(Name_K part)
{
    Skel_K* const skeleton = GetNode() ? PlayAnim_K::FindSkeleton(*GetNode()) : nullptr;
    return skeleton && skeleton->ShowPart(part, true);
}

std::optional<Mat4x4> ObjectThrow_K::GetBoneMatrix(int bone) const
{
    const Node_K* const node = GetNode();
    return node ? GetBoneOf(*node, bone) : std::nullopt;
}

std::optional<Vec3f> ObjectThrow_K::GetBonePosition(int bone) const
{
    const auto matrix = GetBoneMatrix(bone);
    // A matrix exists only if there is a node, so GetNode needs no second test.
    return matrix ? std::optional(GetNode()->GetWorldMatrix().TransformPoint(matrix->GetTranslation())) : std::nullopt;
}

float ObjectThrow_K::AimHeading(const Vec3f& target, const Vec3f& a, const Vec3f& b) const
{
    const Vec3f way      = target - GetPosition();
    const float distance = std::sqrt(way.GetNorm2XZ());
    if (distance < K_Epsilon) {  // straight above: any heading is as good as the present one
        const Vec3f forward = GetRotation().RotateVec3(K_ForwardAxis);
        return std::atan2(forward.x, forward.z);
    }
    const float between = std::abs(std::atan2(b.x, b.z) - std::atan2(-a.x, -a.z));
    // The clamp keeps acos defined when the target is nearer than the level length of a: 2 over a
    // distance of 1 at a right angle would be 2, and becomes 1.
    const float side    = std::acos(K_Clamp(std::sin(between) * std::sqrt(a.GetNorm2XZ()) / distance, -1, 1));
    return std::atan2(way.x, way.z) + side + K_Pi / 2 - between - std::atan2(a.x, a.z);
}

// ---- Being carried ---------------------------------------------------------------------------------------

void ObjectThrow_K::SetCarrier(ObjectThrow_K* carrier)
{
    if (ObjectThrow_K* old = CarrierMover.Get()) {
        // Emptied before the old carrier is told, so that a call back into SetCarrier finds no
        // carrier and the two can't call each other endlessly.
        CarrierMover = {};
        old->SetCarriedObject(nullptr);
    }
    if (carrier) {
        GetAcceleration() = GetVelocity() = {};
        // Cleared directly and not through EndPath, so being caught sends no MsgThrowEnded.
        SetFlag(MoverFlag::Thrown, false);
    }
    SetFlag(MoverFlag::Held, false);
    CarrierMover = carrier;
}

// ---- The step ------------------------------------------------------------------------------------------------

void ObjectThrow_K::HideFromQueries(int item)
{
    ObjectMove_K::HideFromQueries(item);
    // The carrier and the carried object are so close that they would get in the way of the
    // mover's own sweep.
    HideNodeOf(CarrierMover.Get());
    HideNodeOf(CarriedMover.Get());
}

void ObjectThrow_K::BeginStep(World_K& world, float dt, int item)
{
    ObjectMove_K::BeginStep(world, dt, item);
    if (CarriedMover)
        HoldTime += dt;
}

void ObjectThrow_K::ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt, int item)
{
    if (!HasFlag({ MoverFlag::SweepsWorld, MoverFlag::SweepsLodShapes })) {
        AfterMove(zone, from, to, to, dt, item);
        return;
    }
    const auto body = GetCollisionShape(MoverShape::Body, item);
    // Without a body shape the move stays as asked, and neither the support probe nor AfterMove
    // runs.
    if (!body)
        return;

    const Vec3f offset    = body->ToVec3() - from;
    Vec3f       reference = facing, delta = direction;
    Vec3f       carried = FollowSupport(from, reference, delta, item);
    AdjustPush(carried, dt);

    BodySweep sweep{ offset, body->w, from + carried, to + carried, (to - from) + carried, 0 };
    // Direction holds the whole way up to here; its length becomes Left and the division makes it
    // a unit vector. A way too short to divide by isn't swept.
    sweep.Left = sweep.Direction.GetNorm();
    if (sweep.Left > K_Epsilon) {
        sweep.Direction /= sweep.Left;
        CollisionMask include{ SurfaceFlag::Solid, HitKind::MeshShapes | (HasFlag(MoverFlag::SweepsWallCurves) ? HitKind::WallCurve : 0) };
        CollisionMask exclude{ SurfaceFlag::Water, HitKind::LodShapes };
        if (HasFlag(MoverFlag::SweepsLodShapes)) {
            // The LOD shapes move from one mask to the other, so that they are never both wanted
            // and refused.
            include.Kinds |= exclude.Kinds;
            exclude.Kinds = 0;
        }
        sweep.Run(zone, include, exclude, [&](const CollisionHit_K& hit, BodySweep& leg) { return Bounce(hit, leg, dt, item); });
        to = sweep.End;
    }
    // Probes from where the sweep ended, since bounces may have taken the mover far from the place
    // asked for.
    ProbeSupport(zone, to, offset, reference, item);
    AfterMove(zone, from, from + carried, to, dt, item);
}

void ObjectThrow_K::AfterMove(SeadZone_K& zone, const Vec3f& from, const Vec3f& carriedFrom, const Vec3f& to, float dt, int item)
{
    ObjectMove_K::AfterMove(zone, from, carriedFrom, to, dt, item);
    if (HasFlag(MoverFlag::PicksUp))
        PickUpProbe(zone);
}

void ObjectThrow_K::MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    SetPosition(to, item);
    Node_K* const node = GetNode(item);
    if (!node || TurnTime >= TurnDuration)
        return;
    // Each step starts from the rotation the last one left, not from the start of the turn, so the
    // share depends on how much of the turn is done. At a dt of 0.05 it takes about four steps.
    CurrentLocalRotation = Quat::Slerp(CurrentLocalRotation, TargetLocalRotation, K_ShareIn(dt, TurnTime / TurnDuration));
    CurrentLocalRotation.Normalize();
    node->SetRotation(CurrentLocalRotation);
    node->InvalidateTransform();
    TurnTime += dt;
}
