#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/CollisionMask.h"
#include "Kernel/Manipulator_K.h"
#include "Scene/Geometry/Spline_K.h"

#include <array>
#include <optional>

class Agent_K;
class Node_K;
class SeadZone_K;
class World_K;
struct Contact_K;

enum class MoverFlag : uint64_t {
    Lod               = 0x4,   ///< a character: never rides what it lands on; one hand may take it from another
    Player            = 0x8,   ///< never put to sleep by clipping
    HeldProbesFloor   = 0x10,  ///< what a carried mover does again when it is let go
    HeldTakesSurface  = 0x20,
    HeldMeetsVolumes  = 0x40,
    TurnedBySupport   = 0x80,   ///< in this step
    Resting           = 0x100,  ///< an item that came to rest
    SweepsLodShapes   = 0x400,  ///< meets the collision shapes of other characters and props, too
    SweepsWorld       = 0x800,  ///< moves its body sphere through the world
    SweepsWallCurves  = 0x1000,
    MeetsVolumes      = 0x2000,  ///< tells trigger volumes that it is there
    ProbesFloor       = 0x4000,
    PushesAnims       = 0x8000,   ///< bends the swinging parts that it brushes past
    TakesSurface      = 0x10000,  ///< its shadow depends on the floor
    TakesGroundLight  = 0x20000,
    FollowsWater      = 0x40000,
    TestsCollect      = 0x80000,  ///< hands its pick-up sphere to OnCollectShape
    PicksUp           = 0x100000,
    ClingsToSplines   = 0x200000,
    NeedsClearance    = 0x400000,   ///< clings only where there is room above
    TakesHandRotation = 0x800000,   ///< carried: turns with the hand, without keeping its heading
    SnapsDown         = 0x1000000,  ///< stands on whatever lies below
    Spins             = 0x2000000,  ///< pieces of a broken object
    Fades             = 0x4000000,
    SecondBodySphere  = 0x10000000,
    CarriedSphere     = 0x20000000,  ///< what it carries collides, too
    CurvePath         = 0x40000000,
    FacesPath         = 0x80000000,  ///< looks where the path goes

    SplinePath      = 0x1ull << 32,
    ShiftedPath     = 0x2ull << 32,  ///< the spline begins where the mover stands
    JoinsPath       = 0x4ull << 32,  ///< the mover goes over from a shifted path to the real one within a second
    PassedFirstPart = 0x8ull << 32,
    OnSupport       = 0x10ull << 32,   ///< clings to it
    Held            = 0x20ull << 32,   ///< lies in its carrier's hand
    Thrown          = 0x40ull << 32,   ///< in flight
    StepsDown       = 0x80ull << 32,   ///< follows ledges down
    InContact       = 0x100ull << 32,  ///< until nothing touches it any more: then MsgContactLost
    IgnoresSupport  = 0x200ull << 32,

    // What happened in this step. All of it is forgotten when the next one begins.
    OnGround    = 0x400ull << 32,
    Landed      = 0x4800ull << 32,
    HitCeiling  = 0x1000ull << 32,
    HitWall     = 0x2000ull << 32,  ///< walking: blocked by it
    StandsStill = 0x8000ull << 32,  ///< it doesn't go anywhere, and so turns with its support
    TouchedWall = 0x10000ull << 32,
    HitNoGround = 0x20000ull << 32,
    Frozen      = 0x80000ull << 32,  ///< the step takes no time
    Stuck       = 0x200000ull << 32,
    InWater     = 0x400000ull << 32,
    HitWater    = 0x800000ull << 32,

    // Groups of them.
    Sweeps            = 0x1C00,
    FloorShadow       = 0x14000,
    FloorAndWater     = 0x54000,
    BodyActivity      = 0x74000,
    CreatureCollision = 0x5FC00,
    AnyCollision      = 0x7FC00,
    NeedsZone         = 0x7FFC00,
    AnyFloorWork      = 0x34000,
    AnyPath           = 0xFC0000000,
    LastsBeyondStep   = 0x3FFFFFFFC7C,
};

/// Collision spheres of a mover. An object without named spheres uses its bounding sphere for all of them.
enum class MoverShape { Body = 0, SecondBody = 1, Collect = 2, Floor = 3, Strength = 4 };

/// A few nodes; a full list gives up its last one.
class NodeList_K {
public:
    static constexpr int Capacity = 8;

    void             Add(HandleTo<Node_K> node);
    void             Remove(int index);
    void             Clear() { *this = {}; }
    int              GetCount() const { return Count; }
    HandleTo<Node_K> operator[](int index) const { return Nodes[index]; }

private:
    std::array<HandleTo<Node_K>, Capacity> Nodes;
    int                                    Count = 0;
};

/// The moving thing that a mover stands on or hangs from. Points are in the support's own space, unless said otherwise.
struct MoverSupport {
    HandleTo<Node_K> Node;
    Vec3f            WorldContact;  ///< in the world, when it was found
    Vec3f            Contact;
    Vec3f            Reference;   ///< where the mover looked to
    Vec3f            ClimbPoint;  ///< where a climber will stand
    Vec3f            Forward;     ///< of the support in the world, when it was found
    uint32_t         SurfaceFlags = 0;
    uint32_t         Kind         = 0;
    int              Index        = -1;  ///< of the primitive
    Vec2f            PatchCoords;        ///< of the contact, on a surface
    float            Distance = 0;
    float            Time     = 0;  ///< seconds since then
};

/// Last touch of a mover, for whoever asks later.
struct StoredContact {
    Vec3f    Point;
    uint32_t Flags = 0;  ///< of the surface; with both words 0 there was none
    uint32_t Kind  = 0;
    Vec3f    Velocity;
    bool     IsValid() const { return Flags != 0 || Kind != 0; }
};

/// What moves. A mover has one of them; a group mover has one for each of its items.
struct MovingBody {
    HandleTo<Node_K>   Node;
    FlagSet<MoverFlag> Flags;
    Vec3f              Velocity;  ///< metres a second
    Vec3f              Acceleration;
    float              FloorDistance = -1;  ///< below the floor sphere, when it was probed last; -1: not yet
    NodeList_K         Volumes;             ///< trigger volumes that it is in
    MoverSupport       Support;
    Quat               SupportTurn;  ///< how far the support turned since the mover came
    StoredContact      Contact;

    // Where it belongs: a reset puts it back there.
    HandleTo<Node_K> HomeParent;
    Vec3f            HomePosition;
    Quat             HomeRotation;
    float            HomeScale = 1;
};

/// Moves one node for the agent that owns it, and tells the agent what happens on the way.
///
/// The game steps its movers once a frame, always in the same order: where to (Integrate), what is in the way
/// (ResolveMove), go there (MoveTo), what lies below (ProbeFloor). Children replace single steps.
/// The last argument of many operations is the item of a group mover; others have only item 0.
class ObjectMove_K : public Manipulator_K {
public:
    ObjectMove_K() : Manipulator_K(UpdateGroup::None) {}

    void Init() override;
    /// Puts the node back where it belongs and forgets everything else.
    void Reset() override;
    void Update(float dt) override { GetBody().Velocity = {}; }

    // ---- The node ----------------------------------------------------------------------------------

    virtual void     SetNode(HandleTo<Node_K> node, int item = 0);
    HandleTo<Node_K> GetNodeHandle(int item = 0) const { return GetBody(item).Node; }
    Node_K*          GetNode(int item = 0) const;
    Agent_K*         GetOwner() const;

    virtual Vec3f GetPosition(int item = 0) const;  ///< in the world, as all of these
    virtual Quat  GetRotation(int item = 0) const;
    virtual float GetWorldScale(int item = 0) const;
    virtual void  SetPosition(const Vec3f& position, int item = 0);
    virtual void  SetPositionRotation(const Vec3f& position, const Quat& rotation, int item = 0);
    virtual void  SetPositionScale(const Vec3f& position, float scale, int item = 0);
    virtual void  SetTransform(const Vec3f& position, const Quat& rotation, float scale, int item = 0);
    virtual void  SetScale(float scale, int item = 0);
    /// At once, without a sweep through the world.
    virtual void PlaceAt(const Vec3f& position, const Quat& rotation);

    void StoreLink(int item = 0);           ///< the node belongs where it is now
    bool AttachToLinkParent(int item = 0);  ///< false when its parent has gone
    void RestoreLink(int item = 0);
    /// Keeps its place in the world. Nodes may refuse.
    void ReparentNode(Node_K& node, Node_K& parent, bool update);

    // ---- Flags and motion -----------------------------------------------------------------------------

    virtual MovingBody& GetBody(int item = 0) { return Body; }
    const MovingBody&   GetBody(int item = 0) const { return const_cast<ObjectMove_K*>(this)->GetBody(item); }

    bool   HasFlag(FlagSet<MoverFlag> anyOf, int item = 0) const { return GetBody(item).Flags.Has(anyOf); }
    void   SetFlag(FlagSet<MoverFlag> flags, bool on = true, int item = 0) { GetBody(item).Flags.Put(flags, on); }
    Vec3f& GetVelocity(int item = 0) { return GetBody(item).Velocity; }
    Vec3f& GetAcceleration(int item = 0) { return GetBody(item).Acceleration; }

    virtual void StartFall();

    // ---- The step ------------------------------------------------------------------------------------

    void Step(World_K& world, float dt, int item = 0);
    /// Steps by itself: its game doesn't.
    virtual bool StepsItself() const { return false; }

    /// Where the mover wants to be, and the direction it looks to.
    virtual void Integrate(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt, int item = 0);
    /// Hides the mover, and what it must not hit, from the world's queries; and shows them again.
    virtual void HideFromQueries(int item = 0);
    virtual void ShowToQueries(int item = 0);
    /// Between these two the mover is hidden.
    virtual void BeginStep(World_K& world, float dt, int item = 0);
    virtual void EndStep(SeadZone_K& zone, int item = 0);
    void         TestCollectShape(SeadZone_K& zone, const Vec3f& position);
    virtual void QueryCollectShape(SeadZone_K& zone, const Vec3f& position);
    virtual void OnCollectShape(SeadZone_K& zone, const Vec4f& sphere) {}
    /// Changes the wanted place, and the point to look at, to what the world allows.
    virtual void ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt, int item = 0);
    /// What follows a move: swinging parts, volumes, water, the mover that it was pressed against.
    virtual void AfterMove(SeadZone_K& zone, const Vec3f& from, const Vec3f& carriedFrom, const Vec3f& to, float dt, int item = 0);
    virtual void MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0);
    virtual void MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) { SetPosition(to, item); }
    virtual void ProbeFloor(SeadZone_K& zone, float dt, int item = 0);
    void         ProbeFloorInWorld(World_K& world, float dt);

    /// In the world; none when the object has no such sphere.
    virtual std::optional<Vec4f> GetCollisionShape(MoverShape shape, int item = 0) const;

    // ---- Contacts --------------------------------------------------------------------------------------

    virtual bool OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item = 0);
    virtual bool OnContactPoint(const Contact_K& contact, const Vec3f& position, int item = 0);
    virtual void OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item = 0);

    // ---- Water -------------------------------------------------------------------------------------------

    /// Looks for a water surface above and below the point.
    virtual void  FollowGround(SeadZone_K& zone, const Vec3f& position, int item = 0);
    virtual float GetGroundProbeHeight() const { return 4; }
    virtual float GetGroundHeight() const { return 1e-6f; }
    virtual void  SetGroundHeight(float y) {}
    virtual void  SetGroundOffset(float height) {}
    virtual void  OnNoGround() {}

    // ---- Trigger volumes and swinging parts -------------------------------------------------------------------------------------

    /// Bends the plants and other swinging parts that it brushes past.
    void PushDynamicAnims(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, int item = 0);
    /// With repeat, volumes that it is in already are told again.
    virtual void UpdateVolumeContacts(SeadZone_K& zone, bool repeat, int item = 0);
    void         CheckVolumes(World_K& world, bool repeat);
    /// For a mover that goes from where it is without a step: the volumes that it was in hear that it has left.
    void LeaveVolumes();

    // ---- Supports ------------------------------------------------------------------------------------------

    /// Looks for one below the body, whose centre lies at the offset; the reference is what SetSupport takes.
    virtual void ProbeSupport(SeadZone_K& zone, const Vec3f& position, const Vec3f& offset, const Vec3f& reference, int item = 0);
    /// How far it carried the mover since it was found. A mover that turns along also learns where its reference
    /// point is now, and the way there.
    virtual Vec3f FollowSupport(const Vec3f& position, Vec3f& reference, Vec3f& delta, int item = 0);
    virtual void  SetSupport(const CollisionHit_K& hit, const Vec3f& offset, int item = 0);
    /// False when the mover can't leave it now.
    virtual bool LeaveSupport(bool drop, int item = 0);
    /// Null when there is none.
    Node_K* GetSupport(int item = 0) const;

    // ---- Paths. The owner hears of their start, each step, and their end ---------------------

    /// Along a curve; the speed is above 0. Its length.
    float StartCurvePath(const Vec3f& target, const Vec3f& startTangent, const Vec3f& endTangent, const Quat& endRotation, float speed);
    /// To a bone of another node, whose agent hears the end as well.
    float CurveToBone(HandleTo<Node_K> node, int bone, const Vec3f& startTangent, const Vec3f& endTangent, float speed);
    /// How long that way would be.
    float CurveToBoneLength(const Node_K& node, int bone, const Vec3f& startTangent, const Vec3f& endTangent) const;
    /// Along a spline that a node shows; 0 when it shows none.
    float        StartSplinePath(HandleTo<Node_K> spline, float speed);
    virtual void EndPath();
    bool         IsOnPath() const { return HasFlag(MoverFlag::AnyPath); }

    // ---- Places ----------------------------------------------------------------------------------------------

    /// Puts the mover on the floor below a point: a ray from `height` above it, `length` long. True when there is one.
    bool PlaceOnGround(World_K& world, const Vec3f& position, const Quat& rotation, float height, float length);
    bool PlaceOnGroundInZone(SeadZone_K& zone, const Vec3f& position, const Quat& rotation, float height, float length);

    HandleTo<Agent_K>      Owner;          ///< of the node; hears everything
    HandleTo<ObjectMove_K> Partner;        ///< not hit while they still touch: the thrower, or what was just thrown
    HandleTo<Node_K>       SuspendedNode;  ///< not hit by this mover: what it rides, for example
    CollisionMask          QueryExclude;   ///< more that the sweep through the world passes over

    /// A bone of the skeleton that a node shows, in the node's own space; none when there is no such bone.
    static std::optional<Mat4x4> GetBoneOf(const Node_K& node, int bone);
    /// Its rotation there, whatever its scale; no turn when there is no such bone.
    static Quat GetBoneRotationOf(const Node_K& node, int bone);

protected:
    static constexpr float MaxSpeed = 100;
    /// Prints when there was something to limit, and whose it was.
    static void LimitSpeed(Vec3f& velocity, const char* owner = "");

    void SendToOwner(int message, float value = NoValue);
    /// From the owner, to the agents with a mover of that node and of all below it.
    void  SendToSubtreeAgents(const Node_K& node, int message);
    float PathStep(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt);
    /// Surface flags of a floor that don't change the mover's shadow.
    virtual uint32_t GetIgnoredFloorFlags() const { return 0; }
    /// Until ShowToQueries, whatever becomes of the link to it meanwhile.
    void HideNode(Node_K* node);
    void HideNodeOf(const ObjectMove_K* mover) { HideNode(mover ? mover->GetNode() : nullptr); }

    struct Path {
        CubicCurve       Curve;
        HandleTo<Node_K> Spline;  ///< followed instead of the curve
        Vec3f            Offset;  ///< of its start from where the mover stood
        Quat             StartRotation;
        Quat             EndRotation;
        float            Length   = 0;
        float            Duration = 0;  ///< seconds
        float            Time     = 0;
        bool             IsAtEnd  = false;  ///< the next step ends it
        HandleTo<Node_K> Target;            ///< its agent hears the end, too
    };

    MovingBody Body;
    Path       CurrentPath;

    /// The floor that this step's queries have met already; the floor probe takes it and forgets it.
    /// Movers step one after the other and share it.
    static CollisionHit_K FloorHit;

private:
    float BeginPath(float length, const Quat& endRotation, float speed);
    bool  HasLeftPartner(const Node_K& partner, const Vec3f& from, const Vec3f& to, Vec3f& velocity) const;

    NodeList_K HiddenNodes;
};
