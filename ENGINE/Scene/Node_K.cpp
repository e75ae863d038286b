/*
 * Keeps nodes linked in a tree, places them in space and files them in the grids of a world.
 * Loading first turns ids into pointers, then ProveTree cuts links that contradict each other, so
 * that the recursive walks end. Setters change local values and leave marks on the node and its
 * ancestors; UpdateTransform later follows the marks from the top down and computes world
 * matrices, bounds and grid cells. Inverse matrices wait until somebody asks. WorldIndex is the
 * way to the world and its grids, so a node has to leave the grids before the index changes.
 */
#include "Scene/Node_K.h"

#include "Agents/Agent_K.h"
#include "Base/Assert_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Object_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"

#include <vector>

using enum NodeFlag;

namespace {

// Goes with every change of the world matrix; each inverse clears its own mark once it is
// computed.
constexpr FlagSet<NodeFlag> InversesStale{ InverseStale, InverseRotStale };

float GetScaleOf(const Mat4x4& matrix)
{
    // Scale is uniform here, so one row is enough: a first row of (0, 2, 0) gives 2, however the
    // node is turned.
    return matrix.GetRow(0).GetNorm();
}

bool IsLight(const Node_K& node)
{
    // The cast also fails for a node without data, so after a true answer ObjectDatas can be used
    // without a check.
    return node.Object && node.Object->Type == GeometryType::Light && node.Object->Flags.Has(ObjectFlag::Enabled)
        && dynamic_cast<const LightData_K*>(node.ObjectDatas);
}

bool IsFog(const Node_K& node)
{
    return node.ObjectDatas && node.ObjectDatas->IsFogEnabled();
}

}  // namespace

/// Calls visit(node) for the node, then for its sons, and with withBrothers the same for its following brothers.
/// False as soon as the visitor answers false.
template <class Visitor>
bool Node_K::VisitTree(Node_K& node, bool withBrothers, Visitor&& visit)
{
    // Links are read after the visit, so a visitor must leave the links of the node alone. Sons
    // are visited with their whole row; withBrothers matters for the top row only.
    for (Node_K* current = &node; current; current = withBrothers ? current->NextBrother : nullptr) {
        if (!visit(*current))
            return false;
        if (current->FirstSon && !VisitTree(*current->FirstSon, true, visit))
            return false;
    }
    return true;
}

Node_K::Node_K()
{
    // The slot belongs to the node until the destructor gives it back.
    MatrixSlot  = gData.MatrixBuffer->NewSlot();
    WorldMatrix = &gData.MatrixBuffer->WriteMatrix(MatrixSlot);
}

Node_K::~Node_K()
{
    // Nobody may find the node any more. Its father or its sons may live on, held by someone else.
    RemoveFromGrids();
    // Links that ProveTree hasn't confirmed may contradict each other, so they are neither
    // followed nor mended.
    if (IsProven) {
        Unlink();
        // Unlink moves FirstSon on to the next brother, which ends the loop. Each son is left as a
        // root with its own subtree.
        while (Node_K* const son = FirstSon) {
            son->Unlink();
            VisitTree(*son, false, [](Node_K& node) {
                node.LeaveWorld(false);  // which may end before they do
                return true;
            });
        }
    }
    gData.MatrixBuffer->FreeSlot(MatrixSlot);
}

// ---- Loading ---------------------------------------------------------------------------------------

void Node_K::Load(ReadCursor_K& cursor)
{
    cursor.ReadInto(std::span(&LoadedIds, 1));

    // What can be computed is: the inverse and the rotation matrices, the places in the grids, the world's number.
    cursor.Skip(64 + 48 + 48);
    // The reads follow the layout of the data, so one that is added, dropped or moved shifts all
    // that come after it.
    WorldRot        = cursor.Read<Quat>();
    LocalPos        = cursor.Read<Vec3f>();
    Flags           = FlagSet<NodeFlag>::FromWord(cursor.Read<uint32_t>());
    LocalRot        = cursor.Read<Quat>();
    LocalScale      = cursor.Read<float>();
    WorldScale      = cursor.Read<float>();
    InvWorldScale   = cursor.Read<float>();
    VisibilityIndex = cursor.Read<uint32_t>();
    Color           = cursor.Read<Vec4f>();
    BSphere         = cursor.Read<Vec4f>();
    cursor.Skip(2 * sizeof(CellRect));
    TakeWorldMatrix() = cursor.Read<Mat4x4>();
    cursor.Skip(4 + 4 + 2);
    SoundNear = cursor.Read<float>();
    SoundFar  = cursor.Read<float>();

    // The rotation matrix was skipped above and comes from the quaternion instead, so WorldRot
    // must have been read by now.
    WorldRot.ToRotation3(&WorldRotMatrix);
    Flags.Clear({ InZone, InOtherZone, InZoneBySubtree });
    // The stored inverses were skipped too; without the marks the getters would hand out matrices
    // that were never computed.
    Flags.Set(InversesStale);
}

void Node_K::PostLoad1()
{
    ResourceObject_K::PostLoad1();
    // An id of 0 means no link and gives null.
    const auto resolve = [this]<class T>(T*& link, Name_K id) { link = id != 0 ? ResolveLinkTo<T>(id, *this).Get() : nullptr; };
    resolve(Father, LoadedIds.Father);
    resolve(FirstSon, LoadedIds.FirstSon);
    resolve(PrevBrother, LoadedIds.PrevBrother);
    resolve(NextBrother, LoadedIds.NextBrother);
    resolve(Object, LoadedIds.Object);
    resolve(UserDefine, LoadedIds.UserDefine);
    resolve(Link1, LoadedIds.Link1);
    resolve(Link2, LoadedIds.Link2);
    LoadedIds = {};
    // The pointers come from ids that may disagree, so they count for nothing until ProveTree has
    // walked them.
    IsProven  = false;
}

void Node_K::ProveTree()
{
    // One call settles every node that it reaches, so the calls for the others in the same tree
    // return here.
    if (IsProven)
        return;

    std::vector<std::pair<Node_K*, int>> fathers;  // with their depth
    // Takes the address of the pointer that leads to a row, so that the same code can cut
    // FirstSon, a NextBrother or the start itself. A node is accepted once, and only if its father
    // and previous brother are those it was reached by; this rules out loops and nodes with two
    // places. At the first contradiction the rest of the row is cut off.
    const auto                           proveRow = [&fathers](Node_K** link, Node_K* father, int depth) {
        Node_K* previous = nullptr;
        while (Node_K* const node = *link) {
            if (node->IsProven || node->Father != father || node->PrevBrother != previous || depth > MaxDepth) {
                Console_K::PrintError("Node %s is not where it says in its tree", node->GetName().c_str());
                *link = nullptr;
                return;
            }
            node->IsProven = true;
            // Nodes wait in a list for their sons to be proved, so the depth of the data doesn't
            // burden the call stack here. MaxDepth then bounds the walks that do recurse.
            fathers.emplace_back(node, depth);
            previous = node;
            link     = &node->NextBrother;
        }
    };
    const auto proveFrom = [&](Node_K* first) {
        // Nothing above vouches for the start of a walk, so its links upwards and backwards are
        // dropped and it becomes a root.
        first->Father = first->PrevBrother = nullptr;
        proveRow(&first, nullptr, 1);
        while (!fathers.empty()) {
            const auto [father, depth] = fathers.back();
            fathers.pop_back();
            proveRow(&father->FirstSon, father, depth + 1);
        }
    };

    Node_K* top = this;
    // Brothers come before the father, because a father points to its first son only. From C in a
    // row A, B, C below F the climb goes B, A, F. IsPassed ends it when the links run in a circle.
    while (Node_K* const next = top->PrevBrother ? top->PrevBrother : top->Father) {
        top->IsPassed = true;
        if (next->IsPassed || next->IsProven)
            break;
        top = next;
    }
    proveFrom(top);
    // The walk from the top missed this node, so its links upwards were wrong. It becomes a root
    // without brothers and keeps those sons that agree with it.
    if (!IsProven) {  // nobody above knows it
        NextBrother = nullptr;
        proveFrom(this);
    }
}

void Node_K::PostLoad2()
{
    ProveTree();
    InstanceDatas(false, false);
    if (Object && BSphere.w < 0)  // the file doesn't know it, and the object has no data that would have told
        Object->ComputeBounds(*this, ObjectDatas);
}

void Node_K::InstanceDatas(bool withSons, bool withBrothers)
{
    for (Node_K* node = this; node; node = withBrothers ? node->NextBrother : nullptr) {
        // Nodes that already have data are passed over, so a repeated call makes no second copy.
        // Their sons are still visited.
        if (node->Object && !node->Flags.Has(SharedData) && !node->ObjectDatas) {
            if (ObjectDatas_K* const shared = node->Object->Datas.Get()) {
                HandleTo<ObjectDatas_K> instance;
                shared->CopyTo(instance, *node->Object);
                K_Assert(instance.IsValid(), "ObjectDatasHdl.IsValid()");
                K_Assert(gData.ClassMgr->GetClassRecord(instance) == gData.ClassMgr->GetClassRecord(shared->GetHandle()),
                         "gData.ClassMgr->GetClassNameA(ObjectDatasHdl)==gData.ClassMgr->GetClassNameA(GetObjectA()->GetNonShared())");
                // The data has to be linked and coloured before the bounds are computed from it,
                // and it is attached to the object last.
                node->ObjectDatas = instance.Get();
                node->ObjectDatas->SetColor(node->Color);
                node->Object->ComputeBounds(*node, node->ObjectDatas);
                node->ObjectDatas->Attach(*node->Object);
            }
        }
        if (withSons && node->FirstSon)
            node->FirstSon->InstanceDatas(true, true);
    }
}

HandleTo<Node_K> Node_K::Clone(bool instanceDatas)
{
    const HandleTo<Node_K> handle(gData.ClassMgr->NewObjectNamed(K_NameCrc("Node_K"), GetNameId()));
    Node_K* const          clone = handle.Get();
    if (!clone)
        return {};

    // The clone stands alone: father, brothers, sons, agent, user data and the two links are not
    // taken over.
    clone->LightEnv   = LightEnv;
    clone->FogEnv     = FogEnv;
    clone->LocalPos   = LocalPos;
    clone->LocalRot   = LocalRot;
    clone->LocalScale = LocalScale;
    // SharedData must go, or InstanceDatas would pass over the clone and leave it without data.
    clone->Flags      = Flags & ~FlagSet<NodeFlag>(SharedData, InZone, InOtherZone, InZoneBySubtree);
    clone->WorldRot   = WorldRot;
    clone->WorldRot.ToRotation3(&clone->WorldRotMatrix);
    clone->TakeWorldMatrix() = GetWorldMatrix();
    clone->Flags.Set(InversesStale);
    clone->Color  = Color;
    clone->Object = Object;
    // The copied matrix can be used at once; the clone still has to be updated to get bounds and
    // cells of its own.
    clone->InvalidateTransform();
    // Without an instance both nodes point to the same data, so a change made through one shows in
    // the other.
    if (instanceDatas)
        clone->InstanceDatas(false, false);
    else
        clone->ObjectDatas = ObjectDatas;
    return handle;
}

bool Node_K::MarkUsed()
{
    if (!ResourceObject_K::MarkUsed())
        return false;

    // The father isn't marked from here, so holding a son doesn't hold its father. That is why the
    // destructor has to cope with sons that outlive it.
    const auto mark = [](BaseObject_K* object) {
        if (object)
            K_MarkLink(object->GetHandle());
    };
    mark(Object);
    mark(ObjectDatas);
    mark(UserDefine);
    mark(LightEnv);
    mark(FogEnv);
    mark(AgentHdl.Get());
    mark(Link1);
    mark(Link2);
    for (Node_K* son = FirstSon; son; son = son->NextBrother)
        mark(son);
    // In a row of roots A, B, C it is A that marks B and C, while holding only B marks neither of
    // the others.
    if (!Father && !PrevBrother)  // the first of a row of roots holds the others
        for (Node_K* brother = NextBrother; brother; brother = brother->NextBrother)
            mark(brother);
    return true;
}

// ---- Tree ------------------------------------------------------------------------------------------

void Node_K::AddSon(Node_K& son, bool keepWorld, bool invalidate)
{
    // A node below itself would make a circle, and every recursive walk would run without end.
    // HasAncestor starts at the father, hence the separate test for the node itself.
    if (&son == this || HasAncestor(son))  // sub-levels and cut-scenes name the fathers of their nodes
        return Console_K::PrintError("Node %s can't hang below itself", son.GetName().c_str());
    if (!son.Father)
        son.Unlink();  // from a row of roots
    // Has to come after Unlink: SetWorldIndex takes the following brothers of a root along, and
    // these must stay in their world.
    son.SetWorldIndex(WorldIndex, true);
    son.Father      = this;
    son.NextBrother = FirstSon;
    son.PrevBrother = nullptr;
    if (FirstSon)
        FirstSon->PrevBrother = &son;
    FirstSon = &son;

    if (keepWorld) {
        // Undoes what ComputeWorldMatrix does. With an unturned father at x = 10 of scale 2 and a
        // son at x = 14 of scale 1, the local position is (14 - 10) / 2 = 2 and the local scale
        // 0.5; multiplied out again, that gives 14 and 1.
        const Mat4x4 local = son.GetWorldMatrix() * GetInvWorldMatrix();
        son.LocalRot       = WorldRot.Conjugate() * son.WorldRot;
        son.LocalPos       = local.GetTranslation();
        son.LocalScale     = GetScaleOf(local);
        son.WorldScale     = son.LocalScale * WorldScale;
        son.InvWorldScale  = K_InverseOrZero(son.WorldScale);
    }
    if (invalidate)
        son.InvalidateTransform();
}

/// For a node that becomes a root.
void Node_K::TakeWorldAsLocal()
{
    LocalPos      = GetWorldPosition();
    LocalRot      = WorldRot;
    LocalScale    = GetScaleOf(GetWorldMatrix());
    WorldScale    = LocalScale;
    InvWorldScale = K_InverseOrZero(WorldScale);
}

void Node_K::Unlink()
{
    // Without a previous brother the node is either the first son, so the father must point to the
    // next one, or the first of a row of roots. The sons stay with the node, and neither transform
    // nor world changes.
    if (PrevBrother)
        PrevBrother->NextBrother = NextBrother;
    else if (Father)
        Father->FirstSon = NextBrother;
    if (NextBrother)
        NextBrother->PrevBrother = PrevBrother;
    Father = NextBrother = PrevBrother = nullptr;
}

void Node_K::LeaveWorld(bool tellWorld)
{
    // Grids and world are both found through WorldIndex, so it is reset last.
    RemoveFromGrids();
    if (World_K* const world = tellWorld ? GetWorld() : nullptr)
        world->ForgetNode(*this);
    WorldIndex = -1;
}

void Node_K::Remove(bool withSubtree, bool tellWorld)
{
    if (!Father)
        return;

    // Unlink clears Father, but the sons still need to know where to go.
    Node_K* const       oldFather = Father;
    DynArray_K<Node_K*> sons;
    // Each son is taken out with its own subtree and becomes a root that keeps its place in space.
    // The inner call unlinks it, so FirstSon moves on.
    if (!withSubtree)
        while (FirstSon) {
            sons.Add(FirstSon);
            FirstSon->Remove(true, tellWorld);
        }

    TakeWorldAsLocal();
    Unlink();
    InvalidateTransform();

    VisitTree(*this, false, [&](Node_K& node) {
        node.LeaveWorld(tellWorld);
        return true;
    });
    // AddSon puts a node in front of the row, so going backwards keeps the order: 3, 2, 1 are
    // added and the row reads 1, 2, 3, before the other sons of the old father. It also gives them
    // back a world index.
    for (int i = sons.GetCount() - 1; i >= 0; --i)
        oldFather->AddSon(*sons[i], true, true);
}

HandleTo<Node_K> Node_K::GetRootHandle() const
{
    const Node_K* root = this;
    while (root->Father)
        root = root->Father;
    return root;
}

bool Node_K::HasAncestor(const Node_K& node) const
{
    const Node_K* ancestor = Father;
    while (ancestor && ancestor != &node)
        ancestor = ancestor->Father;
    return ancestor != nullptr;
}

int Node_K::CountNodes(bool withBrothers) const
{
    int count = 0;
    // The count is at least 1 when it is returned, so it reads as true and the walk goes on to the
    // end.
    VisitTree(const_cast<Node_K&>(*this), withBrothers, [&](Node_K&) { return ++count; });
    return count;
}

// ---- Search ----------------------------------------------------------------------------------------

HandleTo<Node_K> Node_K::FindByNameId(Name_K name)
{
    HandleTo<Node_K> found;
    VisitTree(*this, true, [&](Node_K& node) {
        // The first match in the order of the walk wins: a node, then its sons, then its next
        // brother. The following brothers of the start are searched too.
        if (node.GetNameId() == name)
            found = HandleTo<Node_K>(&node);
        return found.IsNull();
    });
    return found;
}

HandleTo<Node_K> Node_K::FindByObjectName(Name_K name)
{
    HandleTo<Node_K> found;
    VisitTree(*this, true, [&](Node_K& node) {
        if (node.Object && node.Object->GetNameId() == name)
            found = HandleTo<Node_K>(&node);
        return found.IsNull();
    });
    return found;
}

void Node_K::CollectHandles(DynArray_K<Handle_K>& nodes, bool withBrothers) const
{
    VisitTree(const_cast<Node_K&>(*this), withBrothers, [&](Node_K& node) {
        nodes.Add(node.GetHandle());
        return true;
    });
}

void Node_K::CollectByGeometryType(DynArray_K<Handle_K>& nodes, GeometryType type, bool withBrothers) const
{
    VisitTree(const_cast<Node_K&>(*this), withBrothers, [&](Node_K& node) {
        if (node.Object && node.Object->Type == type)
            nodes.Add(node.GetHandle());
        return true;
    });
}

void Node_K::CollectByFlags(DynArray_K<Handle_K>& nodes, FlagSet<NodeFlag> anyOf, FlagSet<NodeFlag> noneOf, bool withBrothers) const
{
    VisitTree(const_cast<Node_K&>(*this), withBrothers, [&](Node_K& node) {
        if (node.Flags.Has(anyOf) && !node.Flags.Has(noneOf))
            nodes.Add(node.GetHandle());
        return true;
    });
}

// ---- Transform -------------------------------------------------------------------------------------

Node_K* Node_K::Invalidate(FlagSet<NodeFlag> what)
{
    Flags.Set(what);
    Node_K* ancestor = Father;
    // The climb stops at an ancestor that is already marked, since those above it were marked
    // along with it. After D in a chain A, B, C, D has marked the other three, a brother of D
    // stops at C and gets C as the answer; null means that the climb went past the root.
    while (ancestor && !ancestor->Flags.Has(PendingBelow)) {
        ancestor->Flags.Set(PendingBelow);
        ancestor = ancestor->Father;
    }
    return ancestor;
}

Mat4x4& Node_K::TakeWorldMatrix()
{
    // The pointer is fetched anew for each write, so WorldMatrix holds the address that the buffer
    // gave last.
    WorldMatrix = &gData.MatrixBuffer->WriteMatrix(MatrixSlot);
    return *WorldMatrix;
}

void Node_K::ResetWorldMatrix()
{
    TakeWorldMatrix() = {};
    Flags.Set(InversesStale);
}

const Mat4x4& Node_K::GetInvWorldMatrix()
{
    if (Flags.Has(InverseStale)) {
        InvWorldMatrix = WorldMatrix->InvertAffine();
        Flags.Clear(InverseStale);
    }
    return InvWorldMatrix;
}

const Mat4x4& Node_K::GetInvRotationMatrix()
{
    if (Flags.Has(InverseRotStale)) {
        // WorldRotMatrix holds rotation without scale, so its transpose is its inverse.
        WorldRotMatrix.Transpose3x3(&InvWorldRotMatrix);
        Flags.Clear(InverseRotStale);
    }
    return InvWorldRotMatrix;
}

void Node_K::ComputeWorldMatrix()
{
    const Mat4x4 local = Mat4x4::FromTRUniform(LocalPos, LocalRot, LocalScale);
    // The father's world values must be up to date, which is why both callers go from the top
    // down. Matrices multiply with the local one first, quaternions with the father's first;
    // swapping either puts the node in the wrong place.
    if (Father) {
        TakeWorldMatrix() = local * Father->GetWorldMatrix();
        WorldRot          = Father->WorldRot * LocalRot;
        WorldScale        = Father->WorldScale * LocalScale;
    } else {
        TakeWorldMatrix() = local;
        WorldRot          = LocalRot;
        WorldScale        = LocalScale;
    }
    WorldRot.ToRotation3(&WorldRotMatrix);
    InvWorldScale = K_InverseOrZero(WorldScale);
    Flags.Set(InversesStale);
}

void Node_K::UpdateTransform()
{
    UpdateTransform(GetWorld());
}

void Node_K::UpdateTransform(World_K* world)
{
    // If only B has moved in a chain A, B, C, then A is merely marked PendingBelow and passes the
    // call on without computing anything, B is computed, and C receives Moved from it. A subtree
    // without marks ends at the return below, which keeps still scenes cheap.
    const bool moved = Flags.Has(Moved);
    if (!moved && !Flags.Has({ NewBounds, PendingBelow }))
        return;

    if (moved)
        ComputeWorldMatrix();
    if (Flags.Has({ Moved, NewBounds })) {
        if (Object)
            Object->ComputeBounds(*this, ObjectDatas);
        // Without a world, or while the node is out of it, transform and bounds are still kept
        // current, only the cells aren't.
        if (world && !Flags.Has(OutOfWorld))
            FileInGrids(*world, Object);
    }
    for (Node_K* son = FirstSon; son; son = son->NextBrother) {
        if (moved)
            son->Flags.Set(Moved);
        son->UpdateTransform(world);
    }
    Flags.Clear({ Moved, NewBounds, PendingBelow });
}

void Node_K::RecomputeSubtree(bool withBrothers)
{
    // Works regardless of the marks and leaves them set, so grid cells are still brought up to
    // date by the next UpdateTransform.
    VisitTree(*this, withBrothers, [](Node_K& node) {
        node.ComputeWorldMatrix();
        if (node.Object)
            node.Object->ComputeBounds(node, node.ObjectDatas);
        return true;
    });
}

void Node_K::SetWorldPositionUnder(Node_K* father, const Vec3f& position)
{
    // About 0.0001 as a distance. For less than that LocalPos stays as it is, so that the detour
    // through the inverse matrix adds no rounding error to a node that stands still.
    constexpr float samePlace = 9.999999e-9f;  // squared
    if (Vec3f::DistanceSq(position, GetWorldPosition()) > samePlace)
        LocalPos = father ? father->GetInvWorldMatrix().TransformPoint(position) : position;
    InvalidateTransform();
}

void Node_K::SetWorldPosition(const Vec3f& position)
{
    SetWorldPositionUnder(Father, position);
}

void Node_K::SetWorldRotation(const Quat& rotation)
{
    // ComputeWorldMatrix multiplies by the father's rotation, and the conjugate cancels it
    // beforehand.
    LocalRot = Father ? Father->WorldRot.Conjugate() * rotation : rotation;
    InvalidateTransform();
}

void Node_K::SetWorldScale(float scale)
{
    // Below a father of scale 2, a wanted scale of 3 is stored as 0.5 * 3 = 1.5.
    LocalScale = Father ? Father->InvWorldScale * scale : scale;
    InvalidateTransform();
}

void Node_K::SetWorldPositionRotation(const Vec3f& position, const Quat& rotation)
{
    SetWorldPosition(position);
    SetWorldRotation(rotation);
}

void Node_K::SetWorldPositionScale(const Vec3f& position, float scale)
{
    SetWorldPosition(position);
    SetWorldScale(scale);
}

void Node_K::SetWorldTransform(const Vec3f& position, const Quat& rotation, const float* scale)
{
    SetWorldPositionRotation(position, rotation);
    if (scale)
        SetWorldScale(*scale);
}

Segment Node_K::RayToLocal(const Segment& ray)
{
    // The direction is only rotated and keeps its length, so the scale goes into Length: 10 in the
    // world is 5 in a node of scale 2. Distances found along the local ray need WorldScale to
    // become world distances again.
    return { GetInvWorldMatrix().TransformPoint(ray.Origin), ray.Length * InvWorldScale, GetInvRotation().RotateVec3(ray.Direction), 0 };
}

Segment Node_K::SphereCastToLocal(const Segment& cast)
{
    Segment local = RayToLocal(cast);
    local.Radius  = cast.Radius * InvWorldScale;
    return local;
}

Vec4f Node_K::SphereToLocal(const Vec4f& sphere)
{
    const Vec3f centre = GetInvWorldMatrix().TransformPoint(sphere.ToVec3());
    return { centre.x, centre.y, centre.z, sphere.w * InvWorldScale };
}

// ---- World -----------------------------------------------------------------------------------------

World_K* Node_K::GetWorld() const
{
    return WorldIndex >= 0 && gData.WorldMgr ? gData.WorldMgr->GetWorld(WorldIndex) : nullptr;
}

void Node_K::SetWorldIndex(int index, bool recursive)
{
    const auto enter = [index](Node_K& node) {
        // The old index is still needed to find the grids to leave. The new world's grids are
        // entered later, when UpdateTransform files the node.
        if (node.WorldIndex != index)
            node.RemoveFromGrids();  // of the world that it comes from
        node.WorldIndex = static_cast<int16_t>(index);
        return true;
    };
    // A root takes its following brothers along, a node with a father just its own subtree.
    recursive ? VisitTree(*this, !Father, enter) : enter(*this);
}

void Node_K::FileInGrids(World_K& world, Object_K* object)
{
    if (!object)
        return;
    // Each grid can be refused by the node or by its object, independently of the other grid.
    // OutOfWorld isn't looked at here, so callers have to see to it.
    if (!Flags.Has(NeverDisplayed) && !object->Flags.Has(ObjectFlag::NotInDisplay))
        world.DisplayGrid.Update(*this, DisplayCells);
    if (!Flags.Has(NeverCollides) && !object->Flags.Has(ObjectFlag::NotInCollision))
        world.CollisionGrid.Update(*this, CollisionCells);
}

void Node_K::RemoveFromGrids()
{
    if (World_K* const world = GetWorld()) {
        // Flags aren't consulted, because they may have changed since the node was filed.
        world->DisplayGrid.Remove(*this, DisplayCells);
        world->CollisionGrid.Remove(*this, CollisionCells);
    }
}

void Node_K::RemoveFromWorld(bool recursive)
{
    // WorldIndex stays, unlike in LeaveWorld, so InsertInWorld can find the same grids again.
    if (!Flags.Has(OutOfWorld)) {
        RemoveFromGrids();
        Flags.Set(OutOfWorld);
    }
    // Sons are reached even if this node was out already, since each one has a flag of its own.
    if (recursive)
        RemoveSonsFromWorld();
}

void Node_K::RemoveSonsFromWorld()
{
    for (Node_K* son = FirstSon; son; son = son->NextBrother)
        son->RemoveFromWorld(true);
}

void Node_K::InsertInWorld(bool recursive)
{
    if (Flags.Has(OutOfWorld)) {
        Flags.Clear(OutOfWorld);
        if (World_K* const world = GetWorld())
            FileInGrids(*world, Object);
    }
    if (recursive)
        for (Node_K* son = FirstSon; son; son = son->NextBrother)
            son->InsertInWorld(true);
}

void Node_K::HideFromQueries()
{
    if (!Flags.Has(InQueries))
        return;
    // Parked remembers that the node was in queries, so ShowToQueries can't bring in one that
    // wasn't hidden from here.
    Flags.Clear(InQueries);
    Flags.Set(Parked);
}

void Node_K::ShowToQueries()
{
    if (!Flags.Has(Parked))
        return;
    Flags.Clear(Parked);
    Flags.Set(InQueries);
}

// ---- Flags -----------------------------------------------------------------------------------------

void Node_K::AddFlags(FlagSet<NodeFlag> flags, bool recursive)
{
    // Changes bits only: OutOfWorld set this way leaves the node in the grids, which
    // RemoveFromWorld would not.
    Flags.Set(flags);
    if (recursive)
        for (Node_K* son = FirstSon; son; son = son->NextBrother)
            son->AddFlags(flags, true);
}

void Node_K::ClearFlags(FlagSet<NodeFlag> flags, bool recursive)
{
    Flags.Clear(flags);
    if (recursive)
        for (Node_K* son = FirstSon; son; son = son->NextBrother)
            son->ClearFlags(flags, true);
}

void Node_K::SetVisibleInViewport(int viewport, bool visible, bool recursive)
{
    // The flag sits in the data, so nodes that share data are hidden together, and a node without
    // data can't be hidden by viewport.
    if (ObjectDatas)
        ObjectDatas->Flags.Put(K_HiddenInViewport(viewport), !visible);
    if (recursive)
        for (Node_K* son = FirstSon; son; son = son->NextBrother)
            son->SetVisibleInViewport(viewport, visible, true);
}

// ---- Light and fog ---------------------------------------------------------------------------------

void Node_K::AssignEnvironment(ObjectDatas_K* light, ObjectDatas_K* fog, bool onlyIfEmpty)
{
    for (Node_K* node = this; node; node = node->NextBrother) {
        if (!onlyIfEmpty || !node->LightEnv)
            node->LightEnv = light;
        if (!onlyIfEmpty || !node->FogEnv)
            node->FogEnv = fog;
        // With onlyIfEmpty a kept environment carries on from here. If B in an otherwise empty row
        // A, B, C holds L2 and the call brings L1, then A gets L1 and C gets L2.
        light = node->LightEnv;
        fog   = node->FogEnv;
        if (node->ObjectDatas)
            node->ObjectDatas->OnNewEnvironment();
        // What a light or fog node holds applies to those below it; the node itself and its
        // brothers stay with the environment from outside.
        if (node->FirstSon)
            node->FirstSon->AssignEnvironment(IsLight(*node) ? node->ObjectDatas : light, IsFog(*node) ? node->ObjectDatas : fog,
                                              onlyIfEmpty);
    }
}

ObjectDatas_K* Node_K::GetLightEnvironment() const
{
    // Starts at the node itself, so a light node answers with its own data, unlike the LightEnv
    // that AssignEnvironment gives it.
    for (const Node_K* node = this; node; node = node->Father)
        if (IsLight(*node))
            return node->ObjectDatas;
    return LightData_K::GetDefault();
}

ObjectDatas_K* Node_K::GetFogEnvironment() const
{
    for (const Node_K* node = this; node; node = node->Father)
        if (IsFog(*node))
            return node->ObjectDatas;
    return nullptr;
}

ObjectDatas_K* Node_K::FindFirstLight() const
{
    ObjectDatas_K* found = nullptr;
    VisitTree(const_cast<Node_K&>(*this), true, [&](Node_K& node) {
        // Looks at what nodes are lit by, not for light nodes. The cast gives null for a missing
        // environment as well as for one of another kind.
        const auto* const light = dynamic_cast<LightData_K*>(node.LightEnv);
        if (light && light != LightData_K::GetDefault() && light->LightFlags.Has(ObjectFlag::Enabled))
            found = node.LightEnv;
        return found == nullptr;
    });
    return found;
}

ObjectDatas_K* Node_K::FindFirstFog() const
{
    ObjectDatas_K* found = nullptr;
    VisitTree(const_cast<Node_K&>(*this), true, [&](Node_K& node) {
        if (node.FogEnv && node.FogEnv->IsFogEnabled())
            found = node.FogEnv;
        return found == nullptr;
    });
    return found;
}

void Node_K::InvalidateEnvironment()
{
    // Only the root is marked, so calls from anywhere in a tree end in the same single flag.
    GetRootHandle()->Flags.Set(NewEnvironment);
}
