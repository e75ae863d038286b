/*
 * Carries one node through the world for an agent, in fixed stages that derived movers can
 * override one at a time. Step works out a wanted place, hides the mover and its exempt nodes from
 * queries, corrects the place, writes it to the node, probes the floor and shows everything again.
 * Nearly all state sits in the MovingBody that GetBody returns, so the stages talk to each other
 * through its flags, velocity and support. Flags that report on a step are wiped at the start of
 * the next. Support contacts are kept in the support's space, which lets a later step work out how
 * far it carried the mover.
 */
#include "Movers/ObjectMove_K.h"

#include "Agents/Agent_K.h"
#include "Agents/Messages.h"
#include "Base/Sixtieths_K.h"
#include "Collision/ContactList_K.h"
#include "Kernel/Console_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

#include <algorithm>

// One instance serves all movers. EndStep clears it, so a floor met by one mover can't reach the
// next one's probe.
CollisionHit_K ObjectMove_K::FloorHit;

namespace {

constexpr FlagSet<MoverFlag> InitialFlags{ MoverFlag::ProbesFloor, MoverFlag::PushesAnims, MoverFlag::TakesSurface,
                                           MoverFlag::TakesGroundLight };

// The cast gives null for a node without data as well as for data of another type, so callers need
// one null test.
const ObjectDatas_K* SkeletonOf(const Node_K& node)
{
    const auto* const datas = dynamic_cast<const LodData_K*>(node.ObjectDatas);
    return datas ? datas->GetSubData(0) : nullptr;
}

}  // namespace

// With 3 entries the new one goes to slot 3 and Count becomes 4. With 8, Count stays 8 and slot 7
// is overwritten.
void NodeList_K::Add(HandleTo<Node_K> node)
{
    Count            = std::min(Count + 1, Capacity);
    Nodes[Count - 1] = node;
}

// Keeps the order of the rest. With Count 4 and index 1, slots 2 and 3 move to 1 and 2, slot 3 is
// emptied and Count becomes 3. The index must be below Count; nothing checks it here.
void NodeList_K::Remove(int index)
{
    std::move(Nodes.begin() + index + 1, Nodes.begin() + Count, Nodes.begin() + index);
    Nodes[--Count] = {};
}

// ---- Lifecycle -------------------------------------------------------------------------------------

void ObjectMove_K::Init()
{
    Manipulator_K::Init();
    Body          = {};
    Body.Flags    = InitialFlags;
    Partner       = {};
    SuspendedNode = {};
    QueryExclude  = {};
    SetGroup(UpdateGroup::Movers);
}

// RestoreLink has to run first, while Body still holds the old state. The home values are then
// copied over, so that a second reset finds them again; support, volumes, contact and velocity
// fall back to their defaults.
void ObjectMove_K::Reset()
{
    RestoreLink();
    MovingBody fresh;
    fresh.Node         = Body.Node;
    fresh.HomeParent   = Body.HomeParent;
    fresh.HomePosition = Body.HomePosition;
    fresh.HomeRotation = Body.HomeRotation;
    fresh.HomeScale    = Body.HomeScale;
    // Lod and Player say what the mover is, so they outlive a reset. Other flags return to their
    // initial state, including a path or a hold that was under way.
    fresh.Flags        = (Body.Flags & FlagSet(MoverFlag::Lod, MoverFlag::Player)) | InitialFlags;
    Body               = fresh;
    CurrentPath        = {};
    Partner            = {};
    SuspendedNode      = {};
    QueryExclude       = {};
}

void ObjectMove_K::SendToOwner(int message, float value)
{
    if (Agent_K* owner = GetOwner())
        SendMessage(message, *owner, value);
}

// The owner is the sender, so without one nothing goes out. Agents below the node that lack
// HasMover are passed over.
void ObjectMove_K::SendToSubtreeAgents(const Node_K& node, int message)
{
    DynArray_K<Handle_K> nodes;
    node.CollectHandles(nodes, false);
    for (const Handle_K each : nodes) {
        Agent_K* const agent = HandleTo<Node_K>(each)->AgentHdl.Get();
        if (Owner && agent && agent->AgentFlags.Has(AgentFlag::HasMover))
            Owner->SendMessage(message, *agent);
    }
}

void ObjectMove_K::LimitSpeed(Vec3f& velocity, const char* owner)
{
    if (velocity.ClampNormMax(MaxSpeed))
        Console_K::Print("%sTotalSpeed > 100 m/s", owner);
}

// ---- The node ----------------------------------------------------------------------------------------

Node_K* ObjectMove_K::GetNode(int item) const
{
    return GetNodeHandle(item).Get();
}

Agent_K* ObjectMove_K::GetOwner() const
{
    return Owner.Get();
}

// Owner is shared by all items, so the last call decides it. An empty handle clears Owner, but
// StoreLink then returns early and the old home values stay.
void ObjectMove_K::SetNode(HandleTo<Node_K> node, int item)
{
    GetBody(item).Node = node;
    Owner              = node ? node->AgentHdl : HandleTo<Agent_K>();
    StoreLink(item);
}

void ObjectMove_K::StoreLink(int item)
{
    MovingBody&         body = GetBody(item);
    const Node_K* const node = body.Node.Get();
    if (!node)
        return;
    // Position, rotation and scale are local to the father, so they mean something only together
    // with the HomeParent taken here.
    body.HomePosition = node->LocalPos;
    body.HomeRotation = node->LocalRot;
    body.HomeScale    = node->LocalScale;
    body.HomeParent   = node->Father;
}

// Nothing is changed when the node or its home parent is gone. A node that already hangs there is
// left alone and counts as success.
bool ObjectMove_K::AttachToLinkParent(int item)
{
    MovingBody&   body   = GetBody(item);
    Node_K* const node   = body.Node.Get();
    Node_K* const parent = body.HomeParent.Get();
    if (!node || !parent)
        return false;
    if (node->Father != parent) {
        node->Remove(true, false);
        parent->AddSon(*node, true, true);
    }
    return true;
}

// The velocity is cleared even when the link can't be restored. The home values are local, so they
// are written only after the node hangs below its home parent again; under another father they
// would put it somewhere else.
void ObjectMove_K::RestoreLink(int item)
{
    MovingBody& body = GetBody(item);
    body.Velocity    = {};
    if (!AttachToLinkParent(item))
        return;
    Node_K& node = *body.Node.Get();
    node.SetPosition(body.HomePosition);
    node.SetRotation(body.HomeRotation);
    node.SetScale(body.HomeScale);
    node.InvalidateTransform();
    node.UpdateTransform();
}

void ObjectMove_K::ReparentNode(Node_K& node, Node_K& parent, bool update)
{
    // The last test keeps the tree free of loops: a node can't become the son of one of its own
    // descendants.
    if (node.Flags.Has(NodeFlag::KeepFather) || &node == &parent || parent.HasAncestor(node))
        return;
    node.Remove(true, false);
    parent.AddSon(node, true, true);
    if (update)
        node.UpdateTransform();
}

// Without a node this gives the zero vector, which a caller can't tell from a mover at the origin.
Vec3f ObjectMove_K::GetPosition(int item) const
{
    const Node_K* const node = GetNode(item);
    return node ? node->GetWorldPosition() : Vec3f{};
}

Quat ObjectMove_K::GetRotation(int item) const
{
    const Node_K* const node = GetNode(item);
    return node ? node->WorldRot : Quat{};
}

float ObjectMove_K::GetWorldScale(int item) const
{
    const Node_K* const node = GetNode(item);
    return node ? node->WorldScale : 1;
}

void ObjectMove_K::SetPosition(const Vec3f& position, int item)
{
    if (Node_K* node = GetNode(item))
        node->SetWorldPosition(position);
}

void ObjectMove_K::SetPositionRotation(const Vec3f& position, const Quat& rotation, int item)
{
    if (Node_K* node = GetNode(item))
        node->SetWorldPositionRotation(position, rotation);
}

void ObjectMove_K::SetPositionScale(const Vec3f& position, float scale, int item)
{
    if (Node_K* node = GetNode(item))
        node->SetWorldPositionScale(position, scale);
}

void ObjectMove_K::SetTransform(const Vec3f& position, const Quat& rotation, float scale, int item)
{
    if (Node_K* node = GetNode(item))
        node->SetWorldTransform(position, rotation, &scale);
}

void ObjectMove_K::SetScale(float scale, int item)
{
    if (Node_K* node = GetNode(item))
        node->SetWorldScale(scale);
}

void ObjectMove_K::PlaceAt(const Vec3f& position, const Quat& rotation)
{
    // The support goes first: its stored contact belongs to the old place, and FollowSupport would
    // otherwise still find it after the jump.
    LeaveSupport(true);
    SetPositionRotation(position, rotation);
    if (Node_K* node = GetNode())
        node->UpdateTransform();
}

// ---- The step ------------------------------------------------------------------------------------------

void ObjectMove_K::Step(World_K& world, float dt, int item)
{
    if (!GetNode(item))
        return;
    const Vec3f from = GetPosition(item);
    // Read before Integrate, whose flag mask drops Frozen, so a freeze holds for one step unless
    // it is set again. Only the integration gets zero time; the later stages still receive the
    // full dt.
    const float time = HasFlag(MoverFlag::Frozen, item) ? 0 : dt;
    Vec3f       to   = from, direction;
    Integrate(from, to, direction, time, item);
    // A point to look at, not a direction. It is kept apart from the target so that ResolveMove
    // can change either one.
    Vec3f facing = to + direction;

    // Must come before the first query, or the mover would collide with itself.
    BeginStep(world, dt, item);
    SeadZone_K zone(world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    if (HasFlag(MoverFlag::NeedsZone, item)) {
        // Widens the box around both ends of the move on each side. Going from x 2 to x 5 gives 1
        // to 6. Height plays no part, as the zone is given in x and z.
        constexpr float margin = 1;
        zone.Extend({ std::min(from.x, to.x) - margin, std::min(from.z, to.z) - margin },
                    { std::max(from.x, to.x) + margin, std::max(from.z, to.z) + margin });
    }
    // Runs before the move, so the pick-up sphere is taken where the mover stood. Further items of
    // a group don't collect.
    if (item == 0)
        TestCollectShape(zone, from);
    ResolveMove(zone, from, to, facing, direction, dt, item);
    MoveSegment(zone, from, to, facing, dt, item);
    // Brings the transform up to date before the floor probe and EndStep, which reads the body
    // sphere from the node's world position.
    if (Node_K* node = GetNode(item))
        node->UpdateTransform();
    ProbeFloor(zone, dt, item);
    EndStep(zone, item);
}

void ObjectMove_K::Integrate(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt, int item)
{
    MovingBody& body = GetBody(item);
    // Forgets the last step's events: InContact (bit 40) lies inside the mask, OnGround (bit 42)
    // outside. TurnedBySupport and Resting are dropped too. An override that skips this would
    // carry old events on.
    body.Flags       = body.Flags & FlagSet(MoverFlag::LastsBeyondStep);
    if (body.Flags.Has(MoverFlag::AnyPath)) {
        PathStep(position, to, direction, dt);
        return;
    }
    // Acceleration isn't applied here; whoever wants it has to change the velocity beforehand.
    to                       = position + body.Velocity * dt;
    const Node_K* const node = body.Node.Get();
    direction                = node ? node->WorldRotMatrix.GetRow(2) : K_ForwardAxis;
}

void ObjectMove_K::HideFromQueries(int item)
{
    HideNode(GetNode(item));
    HideNode(SuspendedNode.Get());
    HideNodeOf(Partner.Get());
}

// Notes the node in HiddenNodes once, however often it is hidden, so that ShowToQueries can find
// it after Partner or SuspendedNode has changed.
void ObjectMove_K::HideNode(Node_K* node)
{
    if (!node)
        return;
    node->HideFromQueries();
    for (int i = 0; i < HiddenNodes.GetCount(); ++i)
        if (HiddenNodes[i].Get() == node)
            return;
    HiddenNodes.Add(node);
}

// Goes by the list, not by the current links, since AfterMove may have cleared Partner meanwhile.
// Handles of nodes that are gone give null and are skipped. The mover's own node is shown even if
// it isn't listed.
void ObjectMove_K::ShowToQueries(int item)
{
    for (int i = 0; i < HiddenNodes.GetCount(); ++i)
        if (Node_K* node = HiddenNodes[i].Get())
            node->ShowToQueries();
    HiddenNodes.Clear();
    if (Node_K* node = GetNode(item))
        node->ShowToQueries();
}

void ObjectMove_K::BeginStep(World_K& world, float dt, int item)
{
    HideFromQueries(item);
}

void ObjectMove_K::EndStep(SeadZone_K& zone, int item)
{
    // These two count when it is asked whether anything still touches the mover.
    Node_K* const partner = Partner ? Partner->GetNode() : nullptr;
    for (Node_K* node : { SuspendedNode.Get(), partner })
        if (node)
            node->ShowToQueries();

    // The mover's own node is still hidden here, otherwise its body sphere would find itself and
    // contact would never end. The flag is cleared before the message, so the owner hears of the
    // loss once and sees the new state.
    if (HasFlag(MoverFlag::InContact, item))
        if (const auto body = GetCollisionShape(MoverShape::Body, item)) {
            ContactList_K contacts;
            if (!zone.GetWorld().QuerySphereInZone(zone, *body, contacts, { SurfaceFlag::Solid, HitKind::LodShapes | HitKind::WallCurve },
                                                   { SurfaceFlag::Water, 0 })) {
                SetFlag(MoverFlag::InContact, false, item);
                SendToOwner(MsgContactLost);
            }
        }
    ShowToQueries(item);
    FloorHit.Clear();
}

void ObjectMove_K::TestCollectShape(SeadZone_K& zone, const Vec3f& position)
{
    if (HasFlag(MoverFlag::TestsCollect))
        QueryCollectShape(zone, position);
}

void ObjectMove_K::QueryCollectShape(SeadZone_K& zone, const Vec3f& position)
{
    if (const auto sphere = GetCollisionShape(MoverShape::Collect))
        OnCollectShape(zone, *sphere);
}

void ObjectMove_K::ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt, int item)
{
    // Casts from the top of the body sphere and sets its underside on the hit. With the centre
    // 0.75 above the place, radius 0.5 and target height 10, the ray runs from 11.25 down to 6.25.
    // A hit at 9 gives a target of 8.75, so the centre is at 9.5 and the underside at 9. Without a
    // hit the target stays.
    if (HasFlag(MoverFlag::SnapsDown, item))
        if (const auto body = GetCollisionShape(MoverShape::Body, item)) {
            const Vec3f    offset = body->ToVec3() - from;
            const Vec3f    radius{ 0, body->w, 0 };
            CollisionHit_K hit;
            if (zone.GetWorld().QueryRayInZone(zone, { to + offset + radius, 5, -K_UpAxis, 0 }, hit,
                                               { SurfaceFlag::Solid, HitKind::MeshShapes }, { SurfaceFlag::Water, HitKind::WallCurve }))
                to = hit.Point.ToVec3() - offset + radius;
        }
    // No support carries the mover in this version of the stage, so the carried start equals the
    // real one.
    AfterMove(zone, from, from, to, dt, item);
}

void ObjectMove_K::AfterMove(SeadZone_K& zone, const Vec3f& from, const Vec3f& carriedFrom, const Vec3f& to, float dt, int item)
{
    if (HasFlag(MoverFlag::PushesAnims, item))
        PushDynamicAnims(zone, from, to, item);
    if (HasFlag(MoverFlag::MeetsVolumes, item))
        UpdateVolumeContacts(zone, false, item);
    if (HasFlag(MoverFlag::FollowsWater, item))
        FollowGround(zone, to, item);

    ObjectMove_K* const partner     = Partner.Get();
    Node_K* const       partnerNode = partner ? partner->GetNode() : nullptr;
    if (!partnerNode)
        return;
    const Vec3f before   = GetVelocity(item);
    Vec3f       velocity = before;
    // Parting clears the link on both sides; otherwise the other mover would go on hiding this one
    // in its own steps.
    if (HasLeftPartner(*partnerNode, from, to, velocity)) {
        partnerNode->ShowToQueries();
        partner->Partner = {};
        Partner          = {};
    } else {
        // Scales just the change made by HasLeftPartner. With 3 before, 5 after and a factor of 2,
        // the result is 7.
        velocity = before + (velocity - before) * K_Sixtieths(dt);
        LimitSpeed(velocity);
        GetVelocity(item) = velocity;
    }
}

/// Two movers that were let go of each other overlap at first: the one that moves is slowed or pushed until they don't.
bool ObjectMove_K::HasLeftPartner(const Node_K& partner, const Vec3f& from, const Vec3f& to, Vec3f& velocity) const
{
    // True also when there is nothing to test against: no body sphere, no geometry, or a partner
    // out of the world. The velocity is untouched whenever the result is true.
    const auto body = GetCollisionShape(MoverShape::Body);
    if (!body || !partner.Object || partner.Flags.Has(NodeFlag::OutOfWorld))
        return true;
    // The node still stands at the start of the move, so its sphere is shifted to where it will
    // be.
    Vec4f sphere = Vec4f::FromVec3(body->ToVec3() + to - from);
    sphere.w     = body->w;

    Node_K&       node = const_cast<Node_K&>(partner);  // queries keep their matrices in it
    ContactList_K raw, merged;
    if (!node.Object->QuerySphere(node, node.ObjectDatas, sphere, raw, { SurfaceFlag::Solid, HitKind::LodShapes }, {}))
        return true;
    K_MergeSphereContacts(sphere, raw, merged);
    if (merged.IsEmpty())
        return true;

    const Vec3f normal   = merged[0].Normal;
    const float distance = merged[0].Distance;
    if (normal.DotProduct(velocity) > 0 && velocity.GetNorm2XZ() >= K_Epsilon)
        return false;  // on its way out
    // Pushes along the first merged contact. With radius 0.5, a distance of -0.1 adds 2 * (0.5 +
    // 0.1) = 1.2 along the normal, and a distance of 0.3 adds 0.6.
    velocity += normal * (2 * (distance < 0 ? sphere.w - distance : distance));
    return false;
}

void ObjectMove_K::MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    MoveTo(from, to, facing, dt, item);
}

// Returns a copy, so the caller holds no pointer into the skeleton.
std::optional<Mat4x4> ObjectMove_K::GetBoneOf(const Node_K& node, int bone)
{
    const ObjectDatas_K* const skeleton = SkeletonOf(node);
    const Mat4x4* const        matrix   = skeleton ? skeleton->GetBoneMatrix(bone) : nullptr;
    return matrix ? std::optional(*matrix) : std::nullopt;
}

Quat ObjectMove_K::GetBoneRotationOf(const Node_K& node, int bone)
{
    const ObjectDatas_K* const skeleton = SkeletonOf(node);
    Quat                       rotation;
    return skeleton && skeleton->GetBoneWorldRotation(bone, &rotation) ? rotation : Quat();
}

std::optional<Vec4f> ObjectMove_K::GetCollisionShape(MoverShape shape, int item) const
{
    const Node_K* const node = GetNode(item);
    if (!node || !node->Object)
        return {};
    // Full transform: the centre follows the node's rotation and scale, and the radius its scale.
    const auto transformed = [&](const Vec3f& centre, float radius) {
        const Vec3f inWorld = node->GetWorldMatrix().TransformPoint(centre);
        return Vec4f{ inWorld.x, inWorld.y, inWorld.z, radius * node->WorldScale };
    };
    if (node->Object->Type != GeometryType::Lod)
        return transformed(node->Object->BSphere.ToVec3(), node->Object->BSphere.w);

    const auto& lod = static_cast<const Lod_K&>(*node->Object);
    // Has to be handled before the name table, whose slot for Floor is 0.
    if (shape == MoverShape::Floor) {
        Vec4f sphere;
        return lod.GetAttachedSphere(*node, sphere) ? std::optional(sphere) : std::nullopt;
    }
    // Indexed by MoverShape, so the order must match the enum's values. The search starts at 0 and
    // takes the first sphere of that name.
    constexpr Name_K         names[] = { K_NameCrc("DURL"), K_NameCrc("DUR_ADD"), K_NameCrc("COLLECT"), 0, K_NameCrc("STRENGTH") };
    int                      at      = 0;
    const ColSphere_K* const sphere  = lod.NextSphere(at, { names[static_cast<int>(shape)] });
    if (!sphere)
        return {};
    const Vec3f place = node->GetWorldPosition();
    // The shapes follow the node to different degrees. Take a node at (10, 0, 5) with scale 2 and
    // a sphere at (0.2, 0.9, 0) of radius 0.4. As Collect it ignores rotation and scale: (10.2,
    // 0.9, 5), radius 0.4. As a body it keeps only the scaled height: (10, 1.8, 5), radius 0.8.
    switch (shape) {
    case MoverShape::Strength: return transformed(sphere->Sphere.ToVec3(), sphere->Sphere.w);
    case MoverShape::Collect:
        return Vec4f{ place.x + sphere->Sphere.x, place.y + sphere->Sphere.y, place.z + sphere->Sphere.z, sphere->Sphere.w };
    default:  // a body stands upright above its place, however it leans
        return Vec4f{ place.x, place.y + sphere->Sphere.y * node->WorldScale, place.z, sphere->Sphere.w * node->WorldScale };
    }
}

// ---- Contacts --------------------------------------------------------------------------------------------

bool ObjectMove_K::OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item)
{
    OnContact(hit.Node, hit.Point.ToVec3(), hit.Flags, hit.Kind, item);
    return true;
}

// Ends in OnContact just as OnCollisionHit does, so a child can handle both kinds of touch by
// overriding that one method.
bool ObjectMove_K::OnContactPoint(const Contact_K& contact, const Vec3f& position, int item)
{
    OnContact(contact.Node, contact.Point, contact.Flags, contact.Kind, item);
    return true;
}

void ObjectMove_K::OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item)
{
    Agent_K* const owner = GetOwner();
    // The owner is both sender and receiver. Surfaces with bit 8 set are touched without a
    // message.
    if (owner && !(flags & 8))
        owner->SendMessage(MsgContact, *owner);
}

// ---- Supports ----------------------------------------------------------------------------------------------

void ObjectMove_K::ProbeSupport(SeadZone_K& zone, const Vec3f& position, const Vec3f& offset, const Vec3f& reference, int item)
{
    // Lets go first, so a probe that finds nothing leaves the mover without a support.
    LeaveSupport(true, item);
    CollisionHit_K hit;
    // Starts at the body's centre and reaches a little below the place: an offset of 0.9 straight
    // up gives a ray of 1.1, ending 0.2 under the position.
    const Segment  down{ position + offset, offset.GetNorm() + 0.2f, -K_UpAxis, 0 };
    if (!zone.GetWorld().QueryRayInZone(zone, down, hit, { SurfaceFlag::Solid, HitKind::OnPatch | HitKind::LodCylinder | HitKind::LodBox },
                                        { SurfaceFlag::Water, 0 })
        || !hit.Node)
        return;
    // Moves the contact from below the centre to below the mover's place, the point that is to be
    // carried.
    hit.Point.x -= offset.x;
    hit.Point.z -= offset.z;
    const Node_K* const node         = GetNode(item);
    // A world-animated father already moves the mover through the node tree; as a support it would
    // carry it a second time. Nodes that don't move at all are never taken.
    const bool          movesByWorld = hit.Node->Flags.Has(NodeFlag::WorldAnimated) && !(node && node->Father == hit.Node);
    if (movesByWorld || hit.Node->Flags.Has(NodeFlag::Animated))
        SetSupport(hit, reference, item);
}

Node_K* ObjectMove_K::GetSupport(int item) const
{
    return GetBody(item).Support.Node.Get();
}

void ObjectMove_K::SetSupport(const CollisionHit_K& hit, const Vec3f& offset, int item)
{
    if (!hit.Node)
        return;
    const Mat4x4& toNode     = hit.Node->GetInvWorldMatrix();
    const Vec3f   point      = hit.Point.ToVec3();
    MoverSupport& support    = GetBody(item).Support;
    // Saved because the whole support is reset next, and a climb point must survive a new contact.
    // Time starts again at 0.
    const Vec3f   climbPoint = support.ClimbPoint;
    support                  = {};
    support.Node             = hit.Node;
    support.WorldContact     = point;
    // Kept in the node's own space, so that FollowSupport can send it through the node's later
    // matrix and see where it has gone.
    support.Contact          = toNode.TransformPoint(point);
    support.Reference        = toNode.TransformPoint(point + offset);
    support.ClimbPoint       = climbPoint;
    support.Forward          = hit.Node->WorldRotMatrix.GetRow(2);
    support.SurfaceFlags     = hit.Flags;
    support.Kind             = hit.Kind;
    support.Index            = hit.Index;
    support.PatchCoords      = hit.PatchCoords;
    support.Distance         = hit.Distance;
}

// Only the handle is emptied, which is what GetSupport and FollowSupport test. The other fields
// stay, and SetSupport still takes over ClimbPoint from them.
bool ObjectMove_K::LeaveSupport(bool drop, int item)
{
    GetBody(item).Support.Node = {};
    return true;
}

Vec3f ObjectMove_K::FollowSupport(const Vec3f& position, Vec3f& reference, Vec3f& delta, int item)
{
    MovingBody& body         = GetBody(item);
    // Cleared before the early return, so a mover without a support keeps no turn from an earlier
    // call.
    body.SupportTurn         = {};
    const Node_K* const node = body.Support.Node.Get();
    if (!node)
        return {};

    // An animated surface changes its shape, which its matrix doesn't show. The contact is
    // therefore worked out again from the patch and the coordinates on it.
    if (node->Flags.Has(NodeFlag::Animated) && (body.Support.Kind & HitKind::OnPatch) && node->Object
        && node->Object->Type == GeometryType::Surface)
        body.Support.Contact = static_cast<Surface_K&>(*node->Object).GetPatchPoint(body.Support.Index, body.Support.PatchCoords);
    const Mat4x4& toWorld = node->GetWorldMatrix();
    const Vec3f   contact = toWorld.TransformPoint(body.Support.Contact);
    // A clinging mover is measured from where it is now, others from where the contact was found.
    // If the contact was at x 4 and is now at 4.5, others get 0.5, while a clinging mover at 4.2
    // gets 0.3.
    const Vec3f   carried = contact - (body.Flags.Has(MoverFlag::OnSupport) ? position : body.Support.WorldContact);
    // Outside this branch reference and delta keep the caller's values. The turn runs from the
    // support's forward axis at the time of the hit to the present one, and delta from the carried
    // place to the moved reference point.
    if (body.Flags.Has({ MoverFlag::OnSupport, MoverFlag::StandsStill })) {
        body.SupportTurn = Quat::FromTo(body.Support.Forward, node->WorldRotMatrix.GetRow(2));
        body.Flags.Set(MoverFlag::TurnedBySupport);
        reference = toWorld.TransformPoint(body.Support.Reference);
        delta     = reference - (position + carried);
    }
    return carried;
}
