#pragma once

#include "Base/FlagSet.h"
#include "Collision/CollisionMask.h"
#include "Rendering/OmniLight_K.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/Node_K.h"
#include "Scene/Occluder_K.h"
#include "Scene/SeadHandle_K.h"
#include "Scene/SubLevelRecord.h"

#include <array>
#include <span>
#include <string>

class AnimFrame_K;
class ContactList_K;
class DrawContext_K;
class GameObj_K;
class Graph_K;
class Manipulator_K;
class SeadZone_K;
class Warp_K;
struct CollisionHit_K;
struct CurveHit_K;

/// A loaded world: the tree of its nodes, filed in one grid for drawing and one for collisions, its key-frame
/// animations, and the table of the sub-levels that can complete it. A game plays it and updates it each frame.
class World_K : public ResourceObject_K {
public:
    ~World_K() override;

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad3() override;
    bool MarkUsed() override;

    void Update(float dt);
    /// Back to the beginning, with the game.
    void Reset();

    // ---- Nodes -------------------------------------------------------------------------------------

    Node_K* GetRoot() const { return Root.Get(); }
    /// The node of the height field under the whole world; null when there is none.
    Node_K* GetGroundNode() const;

    HandleTo<Node_K> FindNodeByName(Name_K name) const;
    /// These append; objects come once each.
    void CollectNodesOfType(DynArray_K<Handle_K>& nodes, GeometryType type) const;
    void CollectObjectsOfType(DynArray_K<Handle_K>& objects, GeometryType type) const;

    /// The camera zone under a position, and the keys that count there. With an index only that zone is asked.
    CameraZone_K* FindCameraZone(const Vec3f& position, CameraZone_K::Location& location, int index = -1) const;
    /// Where the zones put a camera that follows the node and looks at a point beside it. False when no zone lies there.
    bool          ComputeCameraInZone(const Node_K& node, const Vec3f& offset, CameraZone_K::Placement& placement) const;
    CameraZone_K* GetLastCameraZone() const { return CameraZones.IsEmpty() ? nullptr : CameraZones[CameraZones.GetCount() - 1].Get(); }

    /// What hides things from cameras; null when nothing does.
    Occluder_K* GetOccluder() const { return Occluders.IsEmpty() ? nullptr : Occluders[0].Get(); }

    // Nodes that are always drawn, or always tested by their bounds, because no grid holds them. Without `keep`, a
    // node that was kept out before leaves the list.
    void ExcludeFromGrids(Node_K& node, bool keep);
    void ExcludeFromDisplayGrid(Node_K& node, bool keep);
    /// Both, for every node under a root that asks for it.
    void ExcludeNodes(Node_K& root, bool keep);
    /// The node leaves the scene for good.
    void ForgetNode(Node_K& node);
    /// Files every node of the tree that is in the world.
    void FileNodes();

    /// Gives the tree its light and fog when its root asks for it. useDefault: the system's light and no fog.
    void UpdateEnvironment(bool useDefault);
    /// Lets characters and props stand in the light and the shadow of the ground below them.
    void GroundLighting();

    // ---- What is there? ------------------------------------------------------------------------------
    // Nodes that are hidden from queries, out of the world, or hidden in the game's layer answer nothing.

    /// The nearest hit along the way.
    bool QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    bool QuerySphereCast(const Segment& cast, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    /// Straight down from the point, as far as its fourth value says.
    bool QueryVerticalRay(const Vec4f& point, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    /// The nearest wall curve within the probe's length.
    bool QueryClosestPoint(const Segment& probe, CurveHit_K& hit);
    /// Everything that the sphere touches. With CollisionMask::MergedPush: where to push the sphere instead.
    bool QuerySphere(const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask exclude);
    bool QuerySphereCastContacts(const Segment& cast, ContactList_K& contacts, CollisionMask include, CollisionMask exclude);
    /// As many hits as the span holds, in no order of distance; their number.
    int QuerySweptSphere(const Vec4f& sphere, const Vec3f& direction, float distance, std::span<CollisionHit_K> hits, CollisionMask include,
                         CollisionMask exclude);

    // Queries among the nodes that a zone takes. The zone grows as far as the query needs.
    bool QueryRayInZone(SeadZone_K& zone, const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    bool QuerySphereCastInZone(SeadZone_K& zone, const Segment& cast, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    bool QueryVerticalRayInZone(SeadZone_K& zone, const Vec4f& point, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude);
    bool QueryClosestPointInZone(SeadZone_K& zone, const Segment& probe, CurveHit_K& hit);
    bool QuerySphereInZone(SeadZone_K& zone, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask exclude);
    bool QuerySphereCastContactsInZone(SeadZone_K& zone, const Segment& cast, ContactList_K& contacts, CollisionMask include,
                                       CollisionMask exclude);
    int  QuerySweptSphereInZone(SeadZone_K& zone, const Vec4f& sphere, const Vec3f& direction, float distance,
                                std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude);

    /// The lamps whose light reaches a sphere, at most as many as a node can be lit by.
    void CollectLights(const Vec4f& sphere, DynArray_K<OmniLightRecord, 64>& lights);

    /// Flags of the nodes that the world's queries pass over.
    FlagSet<NodeFlag> GetHiddenFlags() const;
    /// A number for one search of a grid.
    uint32_t NextVisit() { return ++LastVisit; }

    OccludedSeadHandle_K DisplayGrid;
    SeadHandle_K         CollisionGrid;

    // ---- Animations ------------------------------------------------------------------------------------

    void                  AddAnim(HandleTo<AnimFrame_K> anim);
    bool                  RemoveAnim(HandleTo<AnimFrame_K> anim);  ///< false when it isn't one of the world's
    HandleTo<AnimFrame_K> FindAnim(const Node_K& node) const;
    bool                  StartAnim(const Node_K& node);
    void                  AdvanceAnims(float dt);
    void                  RewindAnims();

    // ---- Manipulators that run with the world ------------------------------------------------------------

    void AddManipulator(HandleTo<Manipulator_K> manipulator);
    void ActivateManipulators();
    void DeactivateManipulators();

    // ---- Drawing ---------------------------------------------------------------------------------------

    /// Into the context's viewport, as its camera sees it.
    void Draw(DrawContext_K& context);

    // ---- Lines and texts that any code may draw into the world, for one frame ------------------------------

    struct DebugLine {
        Vec3f From, To;
        Vec4f Color;
    };
    struct DebugTriangle {
        Vec3f Points[3];
        Vec4f Color;
    };
    struct DebugText {
        Vec3f       Position;  ///< in the world; a text on the screen uses x and y, in pixels
        Vec4f       Color;
        std::string Text;
    };
    DynArray_K<DebugLine>     DebugLines;
    DynArray_K<DebugTriangle> DebugTriangles;
    DynArray_K<DebugText>     DebugLabels;
    DynArray_K<DebugText>     DebugTexts;  ///< on the screen
    void                      ClearDrawLists();

    // ---- Data ------------------------------------------------------------------------------------------------

    bool SceneHidden   = false;  ///< only the debug shapes are drawn
    int  GameLayer     = 0;      ///< viewports of the game that plays it, 0 for none: nodes may be hidden for a number
    int  FirstViewport = -1;

    static constexpr int MaxZones = 8;  ///< of each kind

    LinkTo<Node_K>                      Root;
    LinkTo<Node_K>                      DrawRef;  ///< handed to whoever draws; nobody sets it here
    LinkTo<Warp_K>                      Warp;     ///< the background
    LinkTo<Object_K>                    HeightField;
    LinkTo<Object_K>                    PreDraw;  ///< drawn before the nodes, like the height field
    LinkTo<GameObj_K>                   Library;  ///< objects that the system data lend out while the world lives
    LinkArray<ResourceObject_K>         Objects;  ///< beside the tree
    LinkArray<AnimFrame_K>              Anims;
    LinkArray<Graph_K>                  Graphs;  ///< for navigation
    LinkArray<CameraZone_K>             CameraZones;
    LinkArray<Occluder_K>               Occluders;
    LinkArray<ResourceObject_K>         Extras;          ///< only kept with the world
    DynArray_K<HandleTo<Node_K>>        NoGridNodes;     ///< in neither grid
    DynArray_K<HandleTo<Node_K>>        NoDisplayNodes;  ///< in the collision grid only
    DynArray_K<HandleTo<Manipulator_K>> Manipulators;
    DynArray_K<SubLevelRecord>          SubLevels;

private:
    template <class Ask>
    void AskAlong(const Segment& way, const float& reach, Ask&& ask);
    template <class Ask>
    void AskOver(const Vec2f& min, const Vec2f& max, Ask&& ask);

    void GatherView(DrawContext_K& context);
    void DrawNodes(DrawContext_K& context);
    void DrawSubLevels(DrawContext_K& context);

    // Of the view being drawn.
    DynArray_K<Node_K*, 1024>       VisibleNodes;
    DynArray_K<OmniLightRecord, 64> VisibleLights;

    /// By viewport: what is drawn while the developer has locked the view (EngineFlag::LockView), wherever the camera
    /// goes. Empty until then.
    std::array<DynArray_K<HandleTo<Node_K>>, 4> LockedNodes;

    uint32_t LastVisit = 0;
};
