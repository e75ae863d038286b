/*
 * Holds what makes up a world, from its node tree and grids to zones, animations and sub-level
 * records, and runs it from loading to the end. Loading reads links, PostLoad1 resolves them, and
 * PostLoad3 files the nodes and lights them, in that order. Each frame moves the animations first
 * and then brings light and transforms up to date. Nodes that the grids can't serve are kept in
 * two lists of their own, which the drawing code goes through separately.
 */
#include "Scene/World_K.h"

#include "Animation/AnimFrame_K.h"
#include "Base/ReadCursor_K.h"
#include "Collision/CollisionHit_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Manipulator_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Navigation/Graph_K.h"
#include "Scene/Object_K.h"
#include "Scene/Warp_K.h"
#include "Scene/WorldManager_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>

using enum NodeFlag;

namespace {

// For lists of plain handles, which have no MarkUsed of their own; handles whose object is gone
// are skipped.
template <class Array>
void MarkAll(const Array& objects)
{
    for (const auto& object : objects)
        if (auto* const resolved = object.Get())
            resolved->MarkUsed();
}

/// The viewports know only so many zones of a kind.
template <class T>
void LimitZones(LinkArray<T>& zones, const char* kind, const World_K& world)
{
    // Called at the end of Load, before links are resolved, so the ones cut off are neither
    // resolved nor marked later.
    if (zones.GetCount() <= World_K::MaxZones)
        return;
    Console_K::PrintError("World %s: %d %s, only the first %d are used", world.GetName().c_str(), zones.GetCount(), kind,
                          World_K::MaxZones);
    zones.SetSize(World_K::MaxZones);
}

template <class T>
bool Drop(DynArray_K<HandleTo<T>>& list, HandleTo<T> handle)
{
    // Removes the first match. Lists filled through Exclude hold a node once at most, so that is
    // enough.
    const auto place = std::find(list.begin(), list.end(), handle);
    if (place == list.end())
        return false;
    list.Remove(static_cast<int>(place - list.begin()));
    return true;
}

/// False when the node is listed already; then it leaves, unless it is to be kept.
bool Exclude(DynArray_K<HandleTo<Node_K>>& list, Node_K& node, bool keep)
{
    // True means the node has just been listed, and the caller still has to change its flags and
    // filing. With keep false, calls take turns: the first lists the node, the next takes it out.
    // With keep true, repeated calls change nothing.
    const HandleTo<Node_K> handle(&node);
    const bool             isNew = std::find(list.begin(), list.end(), handle) == list.end();
    if (isNew)
        list.Add(handle);
    else if (!keep)
        Drop(list, handle);
    return isNew;
}

}  // namespace

World_K::~World_K()
{
    // The managers may be gone before the last world is. No handle check is asked for, as this
    // object is already being destroyed.
    if (gData.WorldMgr)
        gData.WorldMgr->RemoveWorld(*this, false);
    if (gData.SystemDatas)
        gData.SystemDatas->RemoveWorldLib(Library.GetHandle());
}

// ---- Loading -----------------------------------------------------------------------------------------

void World_K::Load(ReadCursor_K& cursor)
{
    Objects.Load(cursor);
    Root.Load(cursor);
    // The collision grid isn't read when the display grid fails. Failing the cursor makes the
    // error known to whoever reads on from it.
    if (!DisplayGrid.Load(cursor) || !CollisionGrid.Load(cursor))
        cursor.Fail();
    Anims.Load(cursor);
    CameraZones.Load(cursor);
    Graphs.Load(cursor);
    Occluders.Load(cursor);
    Extras.Load(cursor);

    // 24 + 24 + 4 * 6 = 72 bytes, the least that one record takes up in the data.
    constexpr size_t smallestRecord = 24 + 24 + 4 * 6;
    SubLevels.LoadCount(cursor, smallestRecord);
    // The full count is known before the first record is read, so each can be checked against the
    // whole table.
    for (SubLevelRecord& record : SubLevels)
        record.Load(cursor, SubLevels.GetCount());

    Warp.Load(cursor);
    Library.Load(cursor);
    HeightField.Load(cursor);
    PreDraw.Load(cursor);

    // Cut after everything was read: the surplus entries are in the data too and have to be passed
    // over first.
    LimitZones(CameraZones, "camera zones", *this);
    LimitZones(Occluders, "occluder zones", *this);
    LimitZones(Extras, "further objects", *this);
}

void World_K::PostLoad1()
{
    ResourceObject_K::PostLoad1();
    Objects.Resolve(*this);
    Root.Resolve(*this);
    Anims.Resolve(*this);
    CameraZones.Resolve(*this);
    Graphs.Resolve(*this);
    Occluders.Resolve(*this);
    Extras.Resolve(*this);
    Warp.Resolve(*this);
    Library.Resolve(*this);
    HeightField.Resolve(*this);
    PreDraw.Resolve(*this);
}

// The steps build on each other: AddWorld files all nodes, ExcludeNodes takes some out of the
// grids again, and GroundLighting needs filed nodes for its rays.
void World_K::PostLoad3()
{
    gData.WorldMgr->AddWorld(*this);
    if (gData.SystemDatas && Library)
        gData.SystemDatas->AddWorldLib(Library.GetHandle());
    if (Node_K* const root = GetRoot()) {
        ExcludeNodes(*root, true);
        // Without this flag UpdateEnvironment would return at once.
        root->Flags.Set(NewEnvironment);
    }
    // Begins with the default light and no fog, whatever the tree holds.
    UpdateEnvironment(true);
    GroundLighting();
}

bool World_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;
    Root.MarkUsed();
    HeightField.MarkUsed();
    PreDraw.MarkUsed();
    Warp.MarkUsed();
    Library.MarkUsed();
    Objects.MarkUsed();
    Anims.MarkUsed();
    CameraZones.MarkUsed();
    Graphs.MarkUsed();
    Occluders.MarkUsed();
    Extras.MarkUsed();
    MarkAll(NoGridNodes);
    MarkAll(Manipulators);
    // Sub-worlds are held by handle in their records, outside the world's links; without this mark
    // a loaded one could be deleted while it is in use.
    for (const SubLevelRecord& record : SubLevels)
        gData.ClassMgr->MarkUsedIfUnmarked(record.Resource);
    return true;
}

// ---- Frame -------------------------------------------------------------------------------------------

void World_K::Update(float dt)
{
    // Animations come first, as they may move nodes; the root's transforms are then updated once
    // for all of them. The background has a tree of its own, which the root's update doesn't
    // reach.
    AdvanceAnims(dt);
    UpdateEnvironment(false);
    if (Node_K* const root = GetRoot())
        root->UpdateTransform();
    if (Warp)
        Warp->Refresh();
}

CameraZone_K* World_K::FindCameraZone(const Vec3f& position, CameraZone_K::Location& location, int index) const
{
    // Goes backwards, so where zones overlap the later one wins: if zones 1 and 2 both hold the
    // position, 2 is returned. An index of 0 or more admits that zone alone; a negative one admits
    // all.
    for (int i = CameraZones.GetCount() - 1; i >= 0; --i)
        if (CameraZone_K* zone = CameraZones[i].Get(); zone && (index < 0 || i == index) && zone->Locate(position, location))
            return zone;
    return nullptr;
}

bool World_K::ComputeCameraInZone(const Node_K& node, const Vec3f& offset, CameraZone_K::Placement& placement) const
{
    const Vec3f               position = node.GetWorldPosition(), target = position + offset;
    CameraZone_K::Location    location;
    // The zone is looked up at the target, not at the node, so an offset can lead into the next
    // zone. Outside all zones the result is false and the placement isn't computed.
    const CameraZone_K* const zone = FindCameraZone(target, location, -1);
    return zone && zone->ComputeCamera(position, target, location, placement);
}

void World_K::Reset()
{
    RewindAnims();
    // Does nothing unless a new environment was asked for since the last update.
    UpdateEnvironment(false);
    gData.MaterialMgr->ResetMaterialAnims();
    for (const auto& graph : Graphs)
        if (graph)
            graph->RestoreAllFlags();
    for (const auto& zone : CameraZones)
        if (zone)
            zone->ResetCells();
    for (const auto& zone : Occluders)
        if (zone)
            zone->ResetCells();
    for (HandleTo<Manipulator_K> handle : Manipulators)
        if (Manipulator_K* const manipulator = handle.Get())
            manipulator->Reset();
}

void World_K::UpdateEnvironment(bool useDefault)
{
    Node_K* const root = GetRoot();
    // Costs next to nothing when called every frame: the tree is searched for lights only after
    // someone has set the flag, and the flag is cleared once the result is assigned.
    if (!root || !root->Flags.Has(NewEnvironment))
        return;
    ObjectDatas_K* light = useDefault ? nullptr : root->FindFirstLight();
    ObjectDatas_K* fog   = useDefault ? nullptr : root->FindFirstFog();
    // A missing light is replaced by the default one, while missing fog stays null.
    root->AssignEnvironment(light ? light : LightData_K::GetDefault(), fog, false);
    root->Flags.Clear(NewEnvironment);
}

// Lets nodes with detailed models take light and fog from the ground below them. Each node gets up
// to two rays straight down: one from its own position for the light, and one from its attached
// sphere for the ground that is handed to its data.
void World_K::GroundLighting()
{
    constexpr CollisionMask ground{ 0x2, HitKind::LodCylinder | HitKind::LodBox | HitKind::MeshBox | HitKind::MeshCylinder };
    constexpr CollisionMask notGround{ 0x8, 0x2 };
    const auto              findGround = [&](const Vec3f& above, CollisionHit_K& hit) {
        return QueryRay({ above, 10, -K_UpAxis, 0 }, hit, ground, notGround);
    };

    DynArray_K<Handle_K> nodes;
    CollectNodesOfType(nodes, GeometryType::Lod);
    for (const Handle_K handle : nodes) {
        Node_K&     node  = *static_cast<Node_K*>(handle.GetObject());
        auto* const datas = dynamic_cast<LodData_K*>(node.ObjectDatas);
        if (!datas || !datas->Ground)
            continue;
        // Paired with ShowToQueries at the end of the loop. Nothing in between may leave the loop
        // early, or the node would stay hidden from all later queries.
        node.HideFromQueries();  // it doesn't stand on itself
        CollisionHit_K hit;
        // The ray starts 0.5 above the node, so ground at exactly the node's height still lies
        // below the start. The fog is taken over only if the light was updated from that ground.
        if (findGround(node.GetWorldPosition() + 0.5f * K_UpAxis, hit) && datas->UpdateGroundLight(node, *hit.Node, 0))
            node.FogEnv = hit.Node->FogEnv;
        Vec4f sphere;
        // The left side fills the sphere that the ray then starts from. A hit replaces the one
        // from the first ray, so the surface flags below are those of the ground under the sphere.
        if (static_cast<Lod_K*>(node.Object)->GetAttachedSphere(node, sphere) && findGround(sphere.ToVec3() + 0.1f * K_UpAxis, hit)) {
            datas->SetGround(node, sphere.ToVec3(), hit, sphere.w);
            if (hit.Flags & SurfaceFlag::NoShadow)
                node.Flags.Clear(LitByGround);
            if (hit.Flags & SurfaceFlag::ShadowClass1)
                datas->Flags.Set(DataFlag::GroundLit);
        }
        node.ShowToQueries();
    }
}

void World_K::ClearDrawLists()
{
    // Draw leaves these lists as they are, so that each viewport can show them. They grow until
    // this is called.
    DebugLines.Clear(true);
    DebugTriangles.Clear(true);
    DebugLabels.Clear(true);
    DebugTexts.Clear(true);
}

// ---- Nodes -------------------------------------------------------------------------------------------

Node_K* World_K::GetGroundNode() const
{
    Object_K* const field = HeightField.Get();
    return field ? field->GetOwnNode() : nullptr;
}

HandleTo<Node_K> World_K::FindNodeByName(Name_K name) const
{
    // The tree goes first; the list of objects serves for nodes that don't hang in it.
    if (Node_K* const root = GetRoot())
        if (const HandleTo<Node_K> found = root->FindByNameId(name))
            return found;
    for (const LinkTo<ResourceObject_K>& object : Objects)
        if (object && object->GetNameId() == name)
            return dynamic_cast<Node_K*>(object.Get()) ? HandleTo<Node_K>(object.GetHandle()) : HandleTo<Node_K>();
    return {};
}

void World_K::CollectNodesOfType(DynArray_K<Handle_K>& nodes, GeometryType type) const
{
    if (const Node_K* const root = GetRoot())
        root->CollectByGeometryType(nodes, type, false);
}

void World_K::CollectObjectsOfType(DynArray_K<Handle_K>& objects, GeometryType type) const
{
    DynArray_K<Handle_K> nodes;
    CollectNodesOfType(nodes, type);
    for (const Handle_K node : nodes) {
        const Handle_K object = static_cast<Node_K*>(node.GetObject())->Object->GetHandle();
        // Several nodes can share one object, which is then listed once. The caller's list isn't
        // emptied, and what it holds already counts as known.
        if (std::find(objects.begin(), objects.end(), object) == objects.end())
            objects.Add(object);
    }
}

void World_K::ExcludeFromGrids(Node_K& node, bool keep)
{
    // Past this point the node is newly listed. One that was listed before keeps its flags and
    // isn't filed again, whether it stays or leaves.
    if (!Exclude(NoGridNodes, node, keep))
        return;
    node.RemoveFromGrids();
    node.Flags.Set({ NeverCollides, NeverDisplayed });
}

void World_K::ExcludeFromDisplayGrid(Node_K& node, bool keep)
{
    if (!Exclude(NoDisplayNodes, node, keep))
        return;
    // Taken out of both grids and filed again with the flag set, so the flag must be in place
    // before FileInGrids. Nodes out of the world aren't filed.
    node.RemoveFromGrids();
    node.Flags.Set(NeverDisplayed);
    if (!node.Flags.Has(OutOfWorld))
        node.FileInGrids(*this, node.Object);
}

// Goes through a whole tree: flares leave both grids, and nodes flagged NotInDisplayGrid leave the
// display grid. Used with keep true when a tree comes in and with keep false when it goes, so that
// the lists let go of its nodes.
void World_K::ExcludeNodes(Node_K& root, bool keep)
{
    DynArray_K<Handle_K> nodes;
    root.CollectByGeometryType(nodes, GeometryType::Flare, false);
    for (const Handle_K node : nodes)
        ExcludeFromGrids(*static_cast<Node_K*>(node.GetObject()), keep);

    // Emptied in between, or the flares would go through the second treatment too.
    nodes.Clear(true);
    root.CollectByFlags(nodes, NotInDisplayGrid, {}, false);
    for (const Handle_K node : nodes)
        ExcludeFromDisplayGrid(*static_cast<Node_K*>(node.GetObject()), keep);
}

void World_K::ForgetNode(Node_K& node)
{
    // The flag spares a search through the animations for nodes that have none in the world.
    if (node.Flags.Has(WorldAnimated))
        RemoveAnim(FindAnim(node));
    Drop(NoGridNodes, HandleTo<Node_K>(&node));
    Drop(NoDisplayNodes, HandleTo<Node_K>(&node));
}

void World_K::FileNodes()
{
    if (!GetRoot())
        return;
    DynArray_K<Handle_K> nodes;
    GetRoot()->CollectHandles(nodes, true);  // a root may have brothers
    for (const Handle_K handle : nodes) {
        Node_K&        node     = *static_cast<Node_K*>(handle.GetObject());
        const uint32_t hiddenBy = node.VisibilityIndex;
        // Nodes marked as out of the world belong to the tree but must not turn up in queries or
        // be drawn.
        if (!node.Flags.Has(OutOfWorld))
            node.FileInGrids(*this, node.Object);
        node.VisibilityIndex = hiddenBy;  // it stands where it stood when that was computed
    }
}

// ---- Animations --------------------------------------------------------------------------------------

void World_K::AddAnim(HandleTo<AnimFrame_K> anim)
{
    // An animation listed twice would advance twice in each frame.
    const bool known = std::any_of(Anims.begin(), Anims.end(), [&](const auto& link) { return link.GetHandle() == anim; });
    if (!known)
        Anims.Add(anim);
}

bool World_K::RemoveAnim(HandleTo<AnimFrame_K> anim)
{
    const auto place = std::find_if(Anims.begin(), Anims.end(), [&](const auto& link) { return link.GetHandle() == anim; });
    // A null handle would match a link whose animation is gone, so it's turned away before anim is
    // used below.
    if (place == Anims.end() || !anim)
        return false;
    // Sounds that the animation started for its node would otherwise play on after it.
    if (const Node_K* const node = anim->GetNode())
        gData.SoundMgr->StopSoundsOfOwner(*node, false);
    Anims.Remove(static_cast<int>(place - Anims.begin()));
    return true;
}

HandleTo<AnimFrame_K> World_K::FindAnim(const Node_K& node) const
{
    for (const LinkTo<AnimFrame_K>& anim : Anims)
        if (anim && anim->GetNode() == &node)
            return anim.GetHandle();
    return {};
}

bool World_K::StartAnim(const Node_K& node)
{
    const HandleTo<AnimFrame_K> anim = FindAnim(node);
    if (!anim)
        return false;
    anim->Start();
    return true;
}

void World_K::AdvanceAnims(float dt)
{
    // By index: an animation's messages may remove others.
    for (int i = 0; i < Anims.GetCount(); ++i)
        if (AnimFrame_K* const anim = Anims[i].Get())
            anim->Advance(dt);
    // A second pass, so that all animations have the new time when the first is applied. Those
    // removed by a message in the first pass aren't applied any more.
    for (int i = 0; i < Anims.GetCount(); ++i)
        if (AnimFrame_K* const anim = Anims[i].Get())
            anim->Apply();
    // The background's animations aren't in this world's list, so they are moved on separately.
    if (Warp)
        Warp->Advance(dt);
}

void World_K::RewindAnims()
{
    for (int i = 0; i < Anims.GetCount(); ++i)
        if (AnimFrame_K* const anim = Anims[i].Get())
            anim->Rewind();
    if (Warp)
        Warp->Rewind();
}

// ---- Manipulators ------------------------------------------------------------------------------------

void World_K::AddManipulator(HandleTo<Manipulator_K> manipulator)
{
    // Listed once, however often it's added; a second entry would be activated and reset twice.
    if (std::find(Manipulators.begin(), Manipulators.end(), manipulator) == Manipulators.end())
        Manipulators.Add(manipulator);
}

void World_K::ActivateManipulators()
{
    // Goes by iterator, unlike the loops over animations: Activate must not add manipulators to
    // this list or take any out while it runs. The same holds for Deactivate below.
    for (HandleTo<Manipulator_K> handle : Manipulators)
        if (Manipulator_K* const manipulator = handle.Get())
            manipulator->Activate();
}

void World_K::DeactivateManipulators()
{
    for (HandleTo<Manipulator_K> handle : Manipulators)
        if (Manipulator_K* const manipulator = handle.Get())
            manipulator->Deactivate();
}
