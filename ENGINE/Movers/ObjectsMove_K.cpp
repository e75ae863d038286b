/*
 * Keeps a fixed set of slots for small moving items, each known by its index, and moves them for
 * one agent. Spawning pairs a node and an instance from the object bank, fills a free slot and
 * tells the owner. Update ages each live item and hands it to Step; ResolveMove sweeps its body
 * and passes hits to RespondToHit, which reports the contact and removes the item. Callbacks can
 * remove an item midway, so liveness is checked again after them. Setup with the bank must come
 * before SpawnFromBank, which needs its row.
 */
#include "Movers/ObjectsMove_K.h"

#include "Agents/Agent_K.h"
#include "Agents/Messages.h"
#include "Base/Random_K.h"
#include "Games/Game_K.h"
#include "Games/ObjectBankManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/BodySweep.h"
#include "Movers/ObjectThrow_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/ObjectDatas_K.h"

#include <algorithm>

ObjectsMove_K::~ObjectsMove_K()
{
    if (!gData.ObjectBankMgr)
        return;
    // Goes straight to ReturnToBank instead of RemoveItem, so the owner isn't called while the
    // mover is being destroyed.
    for (const auto& item : Items)
        ReturnToBank(*item);
    gData.ObjectBankMgr->ReleaseSharedGameObj(Row);
}

void ObjectsMove_K::Init()
{
    ObjectMove_K::Init();
    // These are the template for items: TakeItem copies them into each new one, and later changes
    // don't reach items already live.
    Body.Flags.Set({ MoverFlag::SweepsLodShapes, MoverFlag::SweepsWorld, MoverFlag::SweepsWallCurves });
}

void ObjectsMove_K::Reset()
{
    for (int i = 0; i < Items.GetCount(); ++i)
        RemoveItem(i);
    // The group's flags outlive the base Reset, or items taken afterwards would start with other
    // ones.
    const FlagSet<MoverFlag> flags = Body.Flags;
    ObjectMove_K::Reset();
    Body.Flags = flags;
}

bool ObjectsMove_K::Setup(Name_K object, int count, bool useBank)
{
    // A negative row makes Setup fail, though the slots are still made below.
    if (useBank)
        Row = gData.ObjectBankMgr->GetSharedGameObj(object, count, ItemObject);
    SetCapacity(count);
    return !useBank || Row >= 0;
}

void ObjectsMove_K::SetCapacity(int count)
{
    // Surplus items go before their slots do, so that the owner hears of it and the bank gets its
    // nodes back. Shrinking from 8 to 5 removes items 5, 6 and 7.
    for (int i = count; i < Items.GetCount(); ++i)
        RemoveItem(i);
    const int old = Items.GetCount();
    Items.SetSize(count);
    // No slot may stay null, since IsLive and TakeItem look into each without asking.
    for (int i = old; i < count; ++i)
        Items[i] = std::make_unique<ObjectsMoveItem>();
}

void ObjectsMove_K::Release()
{
    for (int i = 0; i < Items.GetCount(); ++i)
        RemoveItem(i);
    gData.ObjectBankMgr->ReleaseSharedGameObj(Row);
    Row = -1;
}

int ObjectsMove_K::CountItems() const
{
    return static_cast<int>(std::count_if(Items.begin(), Items.end(), [](const auto& item) { return item->IsLive; }));
}

bool ObjectsMove_K::AnyItemDrawn()
{
    bool any = false;
    // No early exit once one was drawn: the flags of the others must be cleared too, or the next
    // call would report old sightings.
    for (int i = 0; i < Items.GetCount(); ++i)
        if (Node_K* node = IsLive(i) ? GetNode(i) : nullptr) {
            any = any || node->Flags.Has(NodeFlag::Drawn);
            node->Flags.Clear(NodeFlag::Drawn);
        }
    return any;
}

// ---- Items -------------------------------------------------------------------------------------------

int ObjectsMove_K::TakeItem()
{
    // The lowest free slot wins, so an index is used again soon after its item went. The slot is
    // wiped, so nothing of the former item remains.
    const auto free = std::find_if(Items.begin(), Items.end(), [](const auto& item) { return !item->IsLive; });
    if (free == Items.end())
        return -1;
    **free          = {};
    (*free)->IsLive = true;
    (*free)->Flags  = Body.Flags;
    return static_cast<int>(free - Items.begin());
}

// The node stays its giver's: Instance is left empty, which tells ReturnToBank to keep its hands
// off. A null node takes no slot.
int ObjectsMove_K::AddItemForNode(HandleTo<Node_K> node)
{
    const int item = node ? TakeItem() : -1;
    if (item < 0)
        return -1;
    Items[item]->Node = node;
    StoreLink(item);
    if (Agent_K* owner = GetOwner())
        owner->OnItemAdded(item);
    return item;
}

int ObjectsMove_K::SpawnFromBank(const ThrowParams& params)
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    // Room is checked before anything leaves the bank, because the index from TakeItem below is
    // used without a test.
    if (Row < 0 || !world || !world->GetRoot() || CountItems() == Items.GetCount())
        return -1;
    HandleTo<Node_K> node = gData.ObjectBankMgr->TakeNode();
    if (!node)
        return -1;
    const HandleTo<ObjectDatas_K> instance = gData.ObjectBankMgr->TakeInstance(Row);
    if (!instance) {
        // Without an instance the node is of no use; it goes back here, as no item holds it yet.
        gData.ObjectBankMgr->ReturnNode(node);
        return -1;
    }
    instance->Show();
    instance->Flags.Set(DataFlag::Instance);
    node->Object      = ItemObject.Get();
    node->ObjectDatas = instance.Get();
    world->GetRoot()->AddSon(*node.Get(), false, true);
    node->SetWorldPositionScale(params.Position, params.Scale);
    node->UpdateTransform();
    node->AgentHdl = Owner;

    const int        index = TakeItem();
    ObjectsMoveItem& item  = *Items[index];
    item.Node              = node;
    item.Instance          = instance;
    item.Velocity          = params.Velocity;
    item.LifeTime          = params.FlightTime;
    // The thrower is also the companion, so the item doesn't hit whoever it starts from.
    item.Thrower = item.Companion = params.Thrower;
    item.Target                   = params.Target;
    StoreLink(index);
    // The owner hears last, when the item is filled in and can be looked at.
    if (Agent_K* owner = GetOwner())
        owner->OnItemAdded(index);
    return index;
}

int ObjectsMove_K::SpawnAtBone(ThrowParams params)
{
    const auto* const thrower = dynamic_cast<ObjectThrow_K*>(params.Thrower.Get());
    // Position stands when the thrower is no ObjectThrow_K, no bone is given or the bone has no
    // position.
    if (thrower && params.Bone >= 0)
        params.Position = thrower->GetBonePosition(params.Bone).value_or(params.Position);
    return SpawnFromBank(params);
}

int ObjectsMove_K::SpawnAimed(ThrowParams params)
{
    // Pitch comes before yaw, so that the tilt is about the thrower's side axis. With the
    // defaults, speed 5 and pitch -1.396 (80 degrees), that is about 0.87 forwards and 4.92
    // upwards, which yaw then turns.
    const Vec3f upwards = Quat::SetAxisAngle(params.Pitch, K_SideAxis).RotateVec3({ 0, 0, params.Speed });
    params.Velocity     = Quat::SetAxisAngle(params.Yaw, K_UpAxis).RotateVec3(upwards);
    const int index     = SpawnAtBone(params);
    if (index >= 0) {
        ObjectsMoveItem& item = *Items[index];
        // SpawnFromBank doesn't set these, so an item spawned without aiming keeps its default
        // bounces.
        item.Acceleration     = { 0, params.Gravity, 0 };
        item.FloorBounce      = params.GroundBounce;
        item.WallBounce       = params.WallBounce;
        item.StopSpeed        = params.StopSpeed;
    }
    return index;
}

void ObjectsMove_K::RemoveItem(int index)
{
    if (!IsLive(index))
        return;
    // The owner is told while the item still has its node and data. The slot is emptied
    // afterwards, not freed: references to it stay valid but show a dead item.
    if (Agent_K* owner = GetOwner())
        owner->OnItemRemoved(index);
    ReturnToBank(*Items[index]);
    *Items[index] = {};
}

void ObjectsMove_K::ReturnToBank(ObjectsMoveItem& item)
{
    if (!item.Instance)
        return;  // its node is somebody else's
    gData.ObjectBankMgr->ReturnNode(item.Node);
    gData.ObjectBankMgr->ReturnInstance(Row, item.Instance);
}

bool ObjectsMove_K::PlaceInVolume(int item, Node_K& volumeNode)
{
    constexpr int maxTries = 64;

    Node_K* const  node     = GetNode(item);
    World_K* const world    = volumeNode.GetWorld();
    const bool     isVolume = volumeNode.Object && volumeNode.Object->Type == GeometryType::CollisionVol;
    if (!node || !world || !isVolume || static_cast<CollisionVol_K&>(*volumeNode.Object).GetBoxCount() == 0)
        return false;
    const auto& volume = static_cast<CollisionVol_K&>(*volumeNode.Object);

    node->UpdateTransform();
    // Hidden during the search, so that the casts can't hit the item itself. Each way out of the
    // loop must reach ShowToQueries.
    node->HideFromQueries();
    const auto body  = GetCollisionShape(MoverShape::Body, item);
    bool       found = false;
    for (int i = 0; body && !found && i < maxTries; ++i) {
        const float x     = K_Rand() - 0.45f;
        const float z     = K_Rand() - 0.45f;
        Vec3f       place = volume.BoxPointToWorld(volumeNode, { x, 0, z }, 0);
        // Tries keep the item's present height, so it must already be at a height that the volume
        // contains, or each try fails.
        place.y           = node->GetWorldPosition().y;
        CollisionHit_K hit;
        // A sphere as wide as the body falls up to 50 units. A try counts when it hits something
        // inside the volume that isn't flagged Solid.
        if (!volume.ContainsPoint(volumeNode, place)
            || !world->QuerySphereCast({ place, 50, -K_UpAxis, body->w }, hit, { 0xFFFF7FFF, ~2u }, {})
            || !volume.ContainsPoint(volumeNode, hit.Point.ToVec3()) || (hit.Flags & SurfaceFlag::Solid))
            continue;
        // Brings the body's centre to the hit point: with the centre 0.5 above the node and a hit
        // at height 2, the node goes to 1.5.
        node->SetWorldPosition(hit.Point.ToVec3() - (body->ToVec3() - node->GetWorldPosition()));
        found = true;
    }
    node->ShowToQueries();
    node->UpdateTransform();
    StoreLink(item);
    return found;
}

// ---- The step of an item -------------------------------------------------------------------------------

void ObjectsMove_K::Update(float dt)
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    for (int i = 0; i < Items.GetCount(); ++i) {
        // UpdateItem may remove the item, hence the second test.
        if (!IsLive(i) || !UpdateItem(i, dt) || !IsLive(i))
            continue;
        ObjectsMoveItem& item = *Items[i];
        item.Velocity += item.Acceleration * dt;
        // A negative time never runs out, and crossing zero fires once: 0.02 left and a step of
        // 0.03 give -0.01. An item that an override of OnItemTimeout keeps then lives on without
        // limit, and can hit its former companion.
        if (item.LifeTime >= 0) {
            item.LifeTime -= dt;
            if (item.LifeTime < 0) {
                item.Companion = {};
                OnItemTimeout(i);
            }
        }
        if (world && IsLive(i))
            Step(*world, dt, i);
    }
}

void ObjectsMove_K::HideFromQueries(int item)
{
    ObjectMove_K::HideFromQueries(item);
    if (IsLive(item))
        HideNodeOf(Items[item]->Companion.Get());
}

void ObjectsMove_K::ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt, int item)
{
    if (HasFlag(MoverFlag::SnapsDown, item))
        return ObjectMove_K::ResolveMove(zone, from, to, facing, direction, dt, item);
    const auto body =
        HasFlag({ MoverFlag::SweepsWorld, MoverFlag::SweepsLodShapes }, item) ? GetCollisionShape(MoverShape::Body, item) : std::nullopt;
    // Without a body there is nothing to sweep, so the item takes the whole way unhindered.
    if (!body)
        return AfterMove(zone, from, from, to, dt, item);

    const Vec3f offset    = body->ToVec3() - from;
    Vec3f       reference = facing, delta = direction;
    // Whatever the item rests on may have moved; that shift is added to both ends of the sweep.
    const Vec3f carried = FollowSupport(from, reference, delta, item);
    BodySweep   sweep{ offset, body->w, from + carried, to + carried, (to - from) + carried, 0 };
    sweep.Left = sweep.Direction.GetNorm();
    // Also keeps the division below from a length near zero.
    if (sweep.Left < K_Epsilon)
        return;
    sweep.Direction /= sweep.Left;

    CollisionMask include, exclude{ SurfaceFlag::Water, HitKind::LodShapes };
    if (HasFlag(MoverFlag::SweepsWorld, item))
        include = { SurfaceFlag::Solid, HitKind::MeshShapes | HitKind::WallCurve };
    if (HasFlag(MoverFlag::SweepsLodShapes, item)) {
        // The LodShapes bit moves from the excluded kinds to the included ones, as it must not
        // stand in both.
        include.Kinds |= exclude.Kinds;
        exclude.Kinds = 0;
    }
    sweep.Run(zone, include, exclude, [&](const CollisionHit_K& hit, BodySweep& leg) { return RespondToHit(hit, leg, dt, item); });
    // A hit may have removed the item; its slot is then empty and must not be moved or probed.
    if (!IsLive(item))
        return;
    // Hits can change where the way ends, so the caller gets the sweep's end instead of its own
    // goal.
    to = sweep.End;
    AfterMove(zone, from, from + carried, to, dt, item);
    ProbeSupport(zone, to, offset, reference, item);
}

void ObjectsMove_K::ProbeFloor(SeadZone_K& zone, float dt, int item)
{
    if (!IsLive(item))
        return;
    ObjectMove_K::ProbeFloor(zone, dt, item);
    // An item at rest needs no more floor work until something sets the flag again.
    if (HasFlag(MoverFlag::Resting, item))
        SetFlag(MoverFlag::AnyFloorWork, false, item);
}

void ObjectsMove_K::OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item)
{
    if (!IsLive(item))
        return;
    // Keeps the velocity as it is on contact, before a response can change it.
    Items[item]->Contact = { point, flags, kind, Items[item]->Velocity };
    const auto tell      = [&](HandleTo<ObjectMove_K> mover, int message) {
        if (Agent_K* owner = mover ? mover->GetOwner() : nullptr)
            SendMessage(message, *owner);
    };
    // Copied first, because the thrower's owner may remove the item on hearing of the hit, which
    // would clear its target.
    const HandleTo<ObjectMove_K> target = Items[item]->Target;
    tell(Items[item]->Thrower, HitMessage);
    tell(target, MsgTargetHit);
    if (Agent_K* owner = GetOwner(); owner && node)
        node->SendMessage(HitMessage, *owner, static_cast<float>(item));
}

bool ObjectsMove_K::RespondToHit(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item)
{
    // Contact comes before removal, since OnContact ignores dead items and needs the thrower and
    // target.
    OnContact(hit.Node, hit.Point.ToVec3(), hit.Flags, hit.Kind, item);
    RemoveItem(item);
    return true;
}
