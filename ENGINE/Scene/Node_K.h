#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

#include <string_view>

class ABC_Agent;
class Agent_K;
class Object_K;
class ObjectDatas_K;
class UserDefine_K;
class World_K;
enum class GeometryType : uint16_t;

enum class NodeFlag : uint32_t {
    PendingBelow     = 0x1,  ///< a descendant has transform work to do
    InZone           = 0x2,  ///< collected by a live query zone
    InOtherZone      = 0x4,  ///< collected by the second live query zone
    InZoneBySubtree  = 0x8,
    Moved            = 0x10,  ///< world matrix to recompute
    NewEnvironment   = 0x20,  ///< on a root: light and fog of the tree must be assigned again
    NewBounds        = 0x40,
    InverseStale     = 0x80,
    InverseRotStale  = 0x100,
    WorldAnimated    = 0x200,  ///< driven by a key-frame animation of its world
    NoDynamicLights  = 0x400,
    NotInDisplayGrid = 0x800,   ///< filed for collision only when its world is loaded
    NoAgent          = 0x1000,  ///< gets no agent by itself
    LodAgent         = 0x2000,  ///< its automatic agent is a LodAgent_K
    Animated         = 0x4000,  ///< posed by its agent, which gets animation players; carries who stands on it
    Parked           = 0x8000,  ///< keeps InQueries while a step hides the node from them
    NeverCollides    = 0x10000,
    NeverDisplayed   = 0x20000,
    OutOfWorld       = 0x40000,    ///< not filed, not drawn, not found
    KeepFather       = 0x80000,    ///< its mover may not attach it elsewhere
    HiddenLayer1     = 0x100000,   ///< for the game whose layer is 1; the next three bits: 2 to 4
    SharedData       = 0x1000000,  ///< no instance of the object's data for this node
    Drawn            = 0x2000000,  ///< in this frame
    InQueries        = 0x4000000,  ///< found by collision queries, light gathering and the world draw
    LitByGround      = 0x8000000,
    MovesItself      = 0x10000000,  ///< the animations of its world leave it alone, and movers don't push it aside
    StandsOut        = 0x20000000,  ///< in a colour of its own where the scene is lit by fixed ones
};

/// What hides a node in games of one layer, 1 to 4.
constexpr NodeFlag K_HiddenInLayer(int layer)
{
    return static_cast<NodeFlag>(static_cast<uint32_t>(NodeFlag::HiddenLayer1) << (layer - 1));
}

/// Cells of a grid that a node covers, the upper ones excluded; -1 when it isn't filed.
struct CellRect {
    int16_t     MinX = -1, MinZ = -1, MaxX = -1, MaxZ = -1;
    bool        IsFiled() const { return MinX >= 0; }
    friend bool operator==(const CellRect&, const CellRect&) = default;
};

/// One transform in the tree of a world, with the object that is seen there, that object's data for this
/// node, and the agent that moves it.
///
/// Setters change local values and only mark the node; UpdateTransform computes what is marked and files
/// moved nodes in the world's two grids. The tree is linked by pointers: whoever keeps a node longer than
/// a frame keeps its handle.
class Node_K final : public ResourceObject_K {
public:
    Node_K();
    ~Node_K() override;

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override;
    bool MarkUsed() override;

    // ---- Tree --------------------------------------------------------------------------------

    /// Attaches a node without father as first son. With keepWorld it stays where it is in the world.
    void AddSon(Node_K& son, bool keepWorld, bool invalidate);
    /// Becomes a root that stays where it is; without its subtree, the sons stay with the old father.
    /// tellWorld: the node leaves the scene for good, and its world forgets it.
    void             Remove(bool withSubtree, bool tellWorld);
    HandleTo<Node_K> GetRootHandle() const;
    bool             HasAncestor(const Node_K& node) const;
    int              CountNodes(bool withBrothers) const;

    // ---- Transform ---------------------------------------------------------------------------

    // Local values; InvalidateTransform must follow.
    void SetPosition(const Vec3f& position) { LocalPos = position; }
    void SetRotation(const Quat& rotation) { LocalRot = rotation; }
    void SetScale(float scale) { LocalScale = scale; }
    void InvalidateTransform() { Invalidate(NodeFlag::Moved); }
    /// To the origin, until its own transform is computed anew.
    void ResetWorldMatrix();
    /// Marks the node, and the way down to it. The first ancestor that was marked already, or null.
    Node_K* Invalidate(FlagSet<NodeFlag> what);

    // World values; these mark the node themselves.
    void SetWorldPosition(const Vec3f& position);
    void SetWorldPositionUnder(Node_K* father, const Vec3f& position);
    void SetWorldRotation(const Quat& rotation);
    void SetWorldScale(float scale);
    void SetWorldPositionRotation(const Vec3f& position, const Quat& rotation);
    void SetWorldPositionScale(const Vec3f& position, float scale);
    void SetWorldTransform(const Vec3f& position, const Quat& rotation, const float* scale);

    /// The last matrix written: every reader uses this one.
    const Mat4x4& GetWorldMatrix() const { return *WorldMatrix; }
    Vec3f         GetWorldPosition() const { return WorldMatrix->GetTranslation(); }
    const Mat4x4& GetInvWorldMatrix();
    const Mat4x4& GetInvRotationMatrix();
    Quat          GetInvRotation() const { return WorldRot.Conjugate(); }
    /// This frame's own matrix of the node, for whoever is about to write it.
    Mat4x4&  TakeWorldMatrix();
    uint32_t GetMatrixSlot() const { return MatrixSlot; }

    /// Computes what is marked in the subtree. The ancestors must be up to date.
    void UpdateTransform();
    /// Computes matrices and bounds of the whole subtree, marked or not.
    void RecomputeSubtree(bool withBrothers);

    // Queries in the node's own space.
    Segment RayToLocal(const Segment& ray);  ///< without the radius
    Segment SphereCastToLocal(const Segment& cast);
    Vec4f   SphereToLocal(const Vec4f& sphere);

    // ---- World -------------------------------------------------------------------------------

    void     InsertInWorld(bool recursive);
    void     RemoveFromWorld(bool recursive);
    void     RemoveSonsFromWorld();
    void     RemoveFromGrids();
    void     FileInGrids(World_K& world, Object_K* object);
    void     SetWorldIndex(int index, bool recursive);
    World_K* GetWorld() const;

    /// Hides the node from queries, and back. Nothing else: no contact test, no refiling.
    void HideFromQueries();
    void ShowToQueries();

    // ---- Flags and visibility ------------------------------------------------------------------

    void AddFlags(FlagSet<NodeFlag> flags, bool recursive);
    void ClearFlags(FlagSet<NodeFlag> flags, bool recursive);
    void SetVisibleInViewport(int viewport, bool visible, bool recursive);

    // ---- Search: the node, its subtree, and its following brothers with theirs ------------------

    HandleTo<Node_K> FindByNameId(Name_K name);
    HandleTo<Node_K> FindByName(std::string_view name) { return FindByNameId(K_NameCrc(name)); }
    HandleTo<Node_K> FindByObjectName(Name_K name);
    // These append.
    void CollectHandles(DynArray_K<Handle_K>& nodes, bool withBrothers) const;
    void CollectByGeometryType(DynArray_K<Handle_K>& nodes, GeometryType type, bool withBrothers) const;
    void CollectByFlags(DynArray_K<Handle_K>& nodes, FlagSet<NodeFlag> anyOf, FlagSet<NodeFlag> noneOf, bool withBrothers) const;

    // ---- Light and fog ---------------------------------------------------------------------------

    void           AssignEnvironment(ObjectDatas_K* light, ObjectDatas_K* fog, bool onlyIfEmpty);
    ObjectDatas_K* GetLightEnvironment() const;
    ObjectDatas_K* GetFogEnvironment() const;
    ObjectDatas_K* FindFirstLight() const;
    ObjectDatas_K* FindFirstFog() const;
    void           InvalidateEnvironment();

    // ---- What the node carries ---------------------------------------------------------------------

    HandleTo<Node_K> Clone(bool instanceDatas);
    /// Gives each visited node its own data of its object.
    void InstanceDatas(bool withSons, bool withBrothers);

    // ---- Fields. What a search touches comes first, then what moving touches: thousands of nodes don't fit into
    // the processor's cache, their first lines do.

    alignas(64) FlagSet<NodeFlag> Flags = NodeFlag::InQueries;
    uint32_t       VisitStamp           = 0;        ///< last search of a grid that met the node
    Object_K*      Object               = nullptr;  ///< what is seen and touched here; null for a mere place
    ObjectDatas_K* ObjectDatas          = nullptr;  ///< the object's data for this node
    Vec4f          BSphere{ 0, 0, 0, -1 };          ///< in the world; radius -1: not computed yet
    float          WorldScale    = 1;
    float          InvWorldScale = 1;
    CellRect       CollisionCells;  ///< where the node is filed in the world's grids
    CellRect       DisplayCells;

private:
    Mat4x4*  WorldMatrix = nullptr;  ///< the last one written, in the matrix buffer
    uint32_t MatrixSlot  = 0;

public:
    int16_t WorldIndex = -1;  ///< in the world manager's table; -1: in no world
    Vec3f   LocalPos;
    float   LocalScale = 1;  ///< for all axes
    Quat    LocalRot;
    Quat    WorldRot;
    Mat4x4  WorldRotMatrix;

    Node_K* Father      = nullptr;
    Node_K* FirstSon    = nullptr;
    Node_K* PrevBrother = nullptr;
    Node_K* NextBrother = nullptr;

    uint32_t VisibilityIndex = 0;  ///< of the cells of the occluder that it stands in; 0 after each refiling: unknown

    ObjectDatas_K*    LightEnv = nullptr;
    ObjectDatas_K*    FogEnv   = nullptr;
    Vec4f             Color{ 1, 1, 1, 1 };
    HandleTo<Agent_K> AgentHdl;
    UserDefine_K*     UserDefine = nullptr;
    BaseObject_K*     Link1      = nullptr;  ///< loaded and kept alive with the node
    BaseObject_K*     Link2      = nullptr;
    float             SoundNear  = 0;  ///< its sounds are at their loudest up to here, in its own scale; both 0: 1 and 24
    float             SoundFar   = 0;  ///< its sounds are gone from here on

    static constexpr int MaxDepth = 256;  ///< of a loaded tree: walks through it take room on the stack for each level

    /// After loading: keeps those links of the tree that both ends know and that lead neither to a ring nor too deep,
    /// and cuts the others.
    void ProveTree();

private:
    void ComputeWorldMatrix();
    void UpdateTransform(World_K* world);
    void TakeWorldAsLocal();
    void Unlink();
    void LeaveWorld(bool tellWorld);
    template <class Visitor>
    static bool VisitTree(Node_K& node, bool withBrothers, Visitor&& visit);

    Mat4x4 InvWorldMatrix;
    Mat4x4 InvWorldRotMatrix;

    bool IsProven = true;   ///< the links of a loaded node may lead anywhere until ProveTree has seen them
    bool IsPassed = false;  ///< on the way up to the root

    /// Links by name, until they are resolved.
    struct {
        Name_K Father = 0, FirstSon = 0, PrevBrother = 0, NextBrother = 0;
        Name_K Object = 0, UserDefine = 0, Link1 = 0, Link2 = 0;
    } LoadedIds;
};
