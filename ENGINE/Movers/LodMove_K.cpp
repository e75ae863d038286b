#include "Movers/LodMove_K.h"

#include "Agents/Agent_K.h"
#include "Agents/Messages.h"
#include "Base/Sixtieths_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

constexpr FlagSet<MoverFlag> LodFlags{ MoverFlag::Lod, MoverFlag::NeedsClearance, MoverFlag::SecondBodySphere, MoverFlag::CarriedSphere };

constexpr float Tiny = 1e-6f;

/// True when there was a direction.
bool Normalize(Vec3f& v)
{
    const float length = v.GetNorm();
    if (length <= Tiny)
        return false;
    v /= length;
    return true;
}

}  // namespace

void LodMove_K::Init()
{
    ObjectThrow_K::Init();
    SetDefaults();
}

void LodMove_K::Reset()
{
    SetCarriedObject(nullptr);
    SetHost(nullptr);
    ObjectThrow_K::Reset();
    SetDefaults();
}

void LodMove_K::SetDefaults()
{
    GetBody().Flags.Set(LodFlags);
    Camera       = {};
    DownVector   = -K_UpAxis;
    StepHeight   = 0.1f;
    LinkedHandle = {};
    PendingPush  = {};
}

// ---- Riding ------------------------------------------------------------------------------------------

void LodMove_K::SetHost(LodMove_K* host)
{
    for (const LodMove_K* next = host; next; next = next->GetHost())
        if (next == this)
            return;  // nobody rides on himself
    HostMover             = host;
    const auto saddle     = host ? host->GetBoneMatrix(SaddleBone) : std::nullopt;
    Camera.PositionOffset = saddle ? saddle->GetTranslation() : Vec3f();
}

Vec3f LodMove_K::GetPosition(int item) const
{
    const LodMove_K* const host = GetHost();
    return host ? host->GetPosition(item) : ObjectThrow_K::GetPosition(item);
}

void LodMove_K::PlaceOnHost(const Node_K& host)
{
    const auto   saddle   = GetHost()->GetBoneMatrix(SaddleBone);
    const Mat4x4 matrix   = saddle ? *saddle * host.GetWorldMatrix() : host.GetWorldMatrix();
    const Quat   rotation = host.WorldRot * GetBoneRotationOf(host, SaddleBone);
    ObjectThrow_K::SetPositionRotation(matrix.GetTranslation(), rotation);
}

void LodMove_K::SetPosition(const Vec3f& position, int item)
{
    LodMove_K* const host     = GetHost();
    Node_K* const    hostNode = host ? host->GetNode() : nullptr;
    if (hostNode) {
        host->SetPosition(position, item);
        hostNode->UpdateTransform();
        const auto saddle = host->GetBoneMatrix(SaddleBone);
        ObjectThrow_K::SetPosition(
            saddle ? hostNode->GetWorldMatrix().TransformPoint(saddle->GetTranslation()) : hostNode->GetWorldPosition(), item);
    } else {
        ObjectThrow_K::SetPosition(position, item);
    }
    FollowHand(position, GetRotation());
}

void LodMove_K::SetPositionRotation(const Vec3f& position, const Quat& rotation, int item)
{
    LodMove_K* const host     = GetHost();
    Node_K* const    hostNode = host ? host->GetNode() : nullptr;
    if (hostNode) {
        host->LeaveSupport(true);  // which would turn it back
        host->SetPositionRotation(position, rotation, item);
        hostNode->UpdateTransform();
        PlaceOnHost(*hostNode);
    } else {
        ObjectThrow_K::SetPositionRotation(position, rotation, item);
    }
    FollowHand(position, rotation);
}

// ---- The step ------------------------------------------------------------------------------------------

void LodMove_K::HideFromQueries(int item)
{
    ObjectThrow_K::HideFromQueries(item);
    HideNodeOf(GetHost());
}

bool LodMove_K::IsPassedThrough() const
{
    const Node_K* const node = GetNode();
    return node && node->Flags.Has(NodeFlag::LodAgent) && !node->Flags.Has(NodeFlag::MovesItself);
}

LodMove_K::Masks LodMove_K::GetMasks() const
{
    const uint32_t curves = HasFlag(MoverFlag::SweepsWallCurves) ? HitKind::WallCurve : 0;
    Masks          masks{ { SurfaceFlag::Solid, HitKind::MeshShapes },
                 { SurfaceFlag::Water, HitKind::LodShapes | HitKind::WallCurve },
                 { SurfaceFlag::Solid, CollisionMask::MergedPush | HitKind::MeshShapes | curves },
                 { SurfaceFlag::Water, HitKind::LodShapes } };
    if (HasFlag(MoverFlag::SweepsLodShapes)) {
        masks.RayInclude.Kinds = HitKind::Shapes;
        masks.RayExclude.Kinds = HitKind::WallCurve;
        masks.SphereInclude.Kinds |= HitKind::LodShapes;
        masks.SphereExclude.Kinds = 0;
    }
    for (CollisionMask* exclude : { &masks.RayExclude, &masks.SphereExclude }) {
        exclude->Surface |= QueryExclude.Surface;
        exclude->Kinds |= QueryExclude.Kinds;
    }
    return masks;
}

void LodMove_K::ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt, int item)
{
    if (IsPassedThrough() || HasFlag(MoverFlag::SnapsDown))
        return ObjectMove_K::ResolveMove(zone, from, to, facing, direction, dt, item);
    if (IsThrown())
        return ObjectThrow_K::ResolveMove(zone, from, to, facing, direction, dt, item);
    if (GetCarrier()) {
        to = from;
        return AfterMove(zone, from, from, to, dt, item);
    }
    if (!HasFlag(MoverFlag::SweepsWorld)) {
        facing = from + direction;
        return AfterMove(zone, from, from, to, dt, item);
    }

    Vec3f way = to - from;
    SetFlag(MoverFlag::StandsStill, Flatten(way).GetNorm2() < Tiny);
    if (ClingToSpline(zone, from, way, direction, facing, dt)) {
        to = from + way;
        return AfterMove(zone, from, from, to, dt, item);
    }

    const auto shape = GetHost() ? GetHost()->GetCollisionShape(MoverShape::Body) : GetCollisionShape(MoverShape::Body);
    if (!shape)
        return;
    const auto  relative = [&](const Vec4f& sphere) { return Vec4f{ sphere.x - from.x, sphere.y - from.y, sphere.z - from.z, sphere.w }; };
    const Vec4f body     = relative(*shape);

    Vec3f reference, delta;
    Vec3f push = FollowSupport(from, reference, delta, item);
    // Measured from where it stood on its support: who was shifted since must not turn round for that.
    const bool  isTurned = HasFlag(MoverFlag::TurnedBySupport);
    const Vec3f heading  = isTurned ? reference - (GetBody(item).Support.WorldContact + push) : direction;
    AdjustPush(push, dt);
    way += push + PendingPush;

    std::array<Vec4f, 3> spheres;
    size_t               count  = 0;
    float                radius = body.w;
    if (HasFlag(MoverFlag::SecondBodySphere))
        if (const auto second = GetCollisionShape(MoverShape::SecondBody)) {
            spheres[count++] = relative(*second);
            radius           = std::max(radius, second->w);
        }
    if (const ObjectThrow_K* carried = GetCarried(); carried && carried->HasFlag(MoverFlag::Held) && HasFlag(MoverFlag::CarriedSphere))
        if (const auto sphere = carried->GetCollisionShape(MoverShape::Body))
            spheres[count++] = relative(*sphere);
    spheres[count++] = body;

    // Steps shorter than half a radius can't jump over anything; a very long way takes larger ones.
    constexpr float maxSteps = 20, nearlyOne = 0.2f;
    const float     time  = dt > 0 ? K_Sixtieths(dt) : 1;
    const float     whole = time * K_Clamp(std::ceil(way.GetNorm() / time / (0.5f * radius)), 1, maxSteps);
    const float     steps = std::max(std::ceil(whole - nearlyOne), 1.0f);
    const float     share = std::min(whole / steps, 1.0f);
    FloorHit.Clear();
    to = from;
    for (float i = 0; i < steps; ++i)
        to = LodStep(zone, to, way / steps, share, { spheres.data(), count }, body);

    LeaveSupport(true, item);
    if (!HasFlag(MoverFlag::IgnoresSupport) && FloorHit.Found && FloorHit.Node && !(FloorHit.Kind & HitKind::LodSphere))
        SetSupport(FloorHit, heading, item);
    if (isTurned)
        facing = to + heading;
    else if (!HasFlag(MoverFlag::AnyPath))
        facing = to + (Flatten(way).GetNorm2() < Tiny ? direction : way);
    AfterMove(zone, from, from, to, dt, item);
}

Vec3f LodMove_K::GetPushOut(const ContactList_K& contacts, const Vec3f& centre, float radius, const Vec3f& position)
{
    constexpr float gentle = 0.8f;  // cosine of a slope on which everybody can stand, however low his body reaches

    const bool stands = HasFlag(MoverFlag::StandsStill) && GetSupport();
    Vec3f      push;
    for (const Contact_K& contact : contacts) {
        OnContactPoint(contact, position);
        Vec3f away   = centre - contact.Point;
        Vec3f normal = contact.Normal;
        Normalize(away);
        Normalize(normal);
        const float facing = away.DotProduct(normal);
        if (facing < 0)
            continue;
        float amount = (radius - contact.Distance) * facing;
        float up     = -away.DotProduct(DownVector);
        if (stands && up > gentle)
            continue;

        // Something round and upright pushes like a wall: sideways only.
        if ((contact.Kind & (HitKind::LodSphere | HitKind::MeshSphere)) && up > -0.34f && up < 0.342f) {
            away             = Flatten(away);
            const float left = away.GetNorm();
            if (left <= Tiny)
                continue;
            away /= left;
            amount /= left;
            up = 0;
        }
        if (up < -0.707f)
            SetFlag(MoverFlag::HitCeiling);
        else if (GetWallCosine() > up)
            SetFlag(MoverFlag::TouchedWall);
        push += away * amount;
    }
    return push;
}

Vec3f LodMove_K::LodStep(SeadZone_K& zone, const Vec3f& position, const Vec3f& step, float share, std::span<const Vec4f> spheres,
                         const Vec4f& body)
{
    World_K&    world   = zone.GetWorld();
    const Masks masks   = GetMasks();
    const float reach   = HasFlag(MoverFlag::StepsDown) ? StepHeight : 0;
    const Quat  upright = Quat::FromTo(-K_UpAxis, DownVector);
    const Vec3f centre  = upright.RotateVec3(body.ToVec3());
    const Vec3f beside  = Flatten(centre);
    const float height  = std::max(body.y, body.w);
    const Vec3f whole   = step / share;
    const float descent = whole.DotProduct(DownVector);

    const auto findGround = [&](const Vec3f& from, float length) {
        FloorHit.Clear();
        return world.QueryRayInZone(zone, { from, length, DownVector, 0 }, FloorHit, masks.RayInclude, masks.RayExclude);
    };
    // The hit point, as the place of the mover that stands there.
    const auto standOn = [&] {
        const Vec3f place = FloorHit.Point.ToVec3() - beside;
        FloorHit.Point    = Vec4f::FromVec3(place);
        return place;
    };
    const auto landAt = [&](const Vec3f& place) {
        if (HasFlag(MoverFlag::StepsDown))
            SetFlag(MoverFlag::OnGround);
        if (OnCollisionHit(FloorHit, place))
            SetFlag(MoverFlag::Landed);
    };

    // Along the ground: as far across as the step, whatever the slope.
    Vec3f out = position + step, ahead = position + whole;
    if (descent > 0 && (FloorHit.Found || findGround(position + centre, descent + height + reach))) {
        const Vec3f ground    = standOn();
        const Vec3f across    = Flatten(step);
        const Vec3f normal    = FloorHit.Normal.ToVec3();
        const float steepness = normal.DotProduct(DownVector);
        Vec3f       along     = across;
        if (std::abs(steepness) > Tiny)
            along -= DownVector * (across.DotProduct(normal) / steepness);
        along = Normalize(along) ? along * across.GetNorm() : Vec3f();
        out   = ground + along;
        ahead = ground + along / share;
        landAt(out);
    }

    // Out of what the spheres overlap, in small pushes: never down into the ground, never far at once.
    constexpr int maxPasses = 20;
    const float   maxPush   = std::max(0.5f * whole.GetNorm(), 0.1f);
    const Vec3f   unpushed  = ahead;
    bool          touched   = false;
    for (int pass = 1;; ++pass) {
        Vec3f push;
        for (const Vec4f& sphere : spheres) {
            const Vec3f   at = ahead + upright.RotateVec3(sphere.ToVec3());
            ContactList_K contacts;
            if (!world.QuerySphereInZone(zone, { at.x, at.y, at.z, sphere.w }, contacts, masks.SphereInclude, masks.SphereExclude))
                continue;
            touched = true;
            push += GetPushOut(contacts, at, sphere.w, ahead);
        }
        if (push.DotProduct(DownVector) > 0)
            push = Flatten(push);
        push.ClampNormMax(maxPush);
        ahead += push;
        if (push.GetNorm() <= 0.002f)
            break;
        if (pass == maxPasses) {
            SetFlag(MoverFlag::Stuck);
            break;
        }
    }
    out += (ahead - unpushed) * share;
    PendingPush = {};

    if (touched && HasFlag(MoverFlag::TouchedWall)) {
        Vec3f moved = out - position;
        if (Normalize(moved))
            WallDirection = moved;
        Vec3f actual = Flatten(WallDirection), wanted = Flatten(step);
        if (Normalize(actual) && Normalize(wanted) && actual.DotProduct(wanted) < -GetBlockCosine())
            SetFlag(MoverFlag::HitWall);
    }

    // Back onto the ground that the pushes lifted it from.
    if (findGround(out + centre, height + reach + 0.0001f)) {
        const Vec3f ground = standOn();
        if (Vec3f::Distance(out, ground) > 0.001f)
            out = ground;
        landAt(out);
    }
    return out;
}

bool LodMove_K::OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item)
{
    const bool accepted = ObjectThrow_K::OnCollisionHit(hit, position, item);
    if (hit.Flags & SurfaceFlag::Water) {
        SetFlag(MoverFlag::HitWater);
        LastContactNormal    = K_UpAxis;
        Agent_K* const owner = GetOwner();
        if (Agent_K* water = hit.Node ? hit.Node->AgentHdl.Get() : nullptr; water && owner)
            water->SendMessage(MsgTouchedWater, *owner);
    }
    if ((hit.Flags & SurfaceFlag::StartsAnim) && hit.Node)
        if (World_K* world = hit.Node->GetWorld())
            world->StartAnim(*hit.Node);
    return accepted;
}

void LodMove_K::MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    if (IsThrown())
        return ObjectThrow_K::MoveTo(from, to, facing, dt, item);
    if (GetCarrier())
        return ObjectMove_K::SetPosition(from, item);  // whoever carries it moves it
    if (IsPassedThrough())
        return ObjectMove_K::SetPosition(to, item);
    SetPositionRotation(to, Quat::SetAxisAngle(std::atan2(facing.x - to.x, facing.z - to.z), K_UpAxis), item);
}

void LodMove_K::ProbeFloor(SeadZone_K& zone, float dt, int item)
{
    // What lies in the hand keeps its own floor, for its shadow.
    constexpr FlagSet<MoverFlag> floorWork{ MoverFlag::ProbesFloor, MoverFlag::TakesSurface };
    if (ObjectThrow_K* carried = GetCarried(); carried && carried->HasFlag({ MoverFlag::HeldProbesFloor, MoverFlag::HeldTakesSurface })) {
        carried->SetFlag(MoverFlag::ProbesFloor, carried->HasFlag(MoverFlag::HeldProbesFloor));
        carried->SetFlag(MoverFlag::TakesSurface, carried->HasFlag(MoverFlag::HeldTakesSurface));
        carried->ProbeFloor(zone, dt);
        carried->SetFlag(floorWork, false);
    }

    LodMove_K* const host = GetHost();
    if (!host)
        return ObjectThrow_K::ProbeFloor(zone, dt, item);
    host->ProbeFloor(zone, dt, item);
    Node_K* const hostNode = host->GetNode();
    Node_K* const node     = GetNode(item);
    if (!hostNode || !node)
        return;
    hostNode->ShowToQueries();
    LodData_K::CopyGroundLightTo(*hostNode, *node);
    LodData_K::CopyShadowTo(*hostNode, *node);
    node->Flags.Clear(NodeFlag::LitByGround);
}
