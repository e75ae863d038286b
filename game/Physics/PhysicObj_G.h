#pragma once

#include "Base/DynArray_K.h"
#include "Collision/QueryShapes.h"
#include "Movers/LodMove_K.h"
#include "Physics/BodySettings.h"
#include "Physics/ForceSource.h"
#include "Physics/PhysicState.h"

#include <span>

class IT_DYNBASE_G;
class PhysicIsland;
class PhysicWorld_G;
struct WorldPrimitives;

/// A sphere of a body that has no mass, and can be switched on and off: a seat, a wheel.
struct PhysicPart {
    Vec4f           LocalSphere;
    ContactMaterial Material;
    Vec3f           LocalSpin;  ///< its own
    bool            IsEnabled = false;
    bool            IsSimple  = true;  ///< else it rolls about the body's x axis, and gives way along it

    // Of this sub-step, in the world.
    Vec4f Sphere;
    Vec3f Spin;
    Vec3f Push;  ///< sum of its contacts
};

/// A ball joint between a point of a body and a point of another body, or of the world.
struct PhysicLink {
    Vec3f        Anchor;       ///< in the body that has the link
    Vec3f        OtherAnchor;  ///< in the other body, or in the world
    PhysicObj_G* Other = nullptr;
};

/// A rigid body: the mover of everything that tumbles, rolls, floats or is blown up.
///
/// The physics world moves it; the engine's step only finds its shadow, its water and its volumes. A frame of it:
///
///     PreStep, PrepareStep                       always
///     BeginBodyStep, sub-steps, UpdateBody       unless its island rests
///     UpdateActivity                             always
///
/// In each sub-step contacts are found, children add their forces (PhysicsStep), velocities follow from the forces,
/// contacts correct them, and the body moves. Its shapes are the solid spheres and boxes of its node's LOD object.
class PhysicObj_G : public LodMove_K {
public:
    ~PhysicObj_G() override;

    // ---- Life: PhysicObj_G.cpp -------------------------------------------------------------------------------------

    void Init() override;
    /// Back where it belongs and as new, but for its settings.
    void Reset() override;

    IT_DYNBASE_G* GetItem() const;

    // As after a reset, but elsewhere.
    void PlaceBody(const Vec3f& position) { PlaceAnew(position, nullptr); }
    void PlaceAtRotation(const Vec3f& position, const Quat& rotation) { PlaceAnew(position, &rotation); }

    // Out of the world. Remove also hands the item back to its pool.
    void Freeze();
    void Disable();
    void Remove();
    bool IsDisabled() const { return Status.Disabled; }

    /// Its replacement takes over, at once or fading in; without one it vanishes.
    void Expire(bool atOnce);
    bool HasExpired() const { return Status.Expired; }
    void RestoreLife() { Life = Settings.InitialLife; }

    // What the engine's step asks and tells. The "floor" is the surface of the water below or around it.
    void  MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override {}
    float GetGroundHeight() const override { return Status.FloorLevel; }
    void  SetGroundHeight(float y) override;
    void  OnNoGround() override;

    BodySettings Settings;
    PhysicState  Motion;

    // ---- Rest: PhysicObj_Rest.cpp ----------------------------------------------------------------------------------

    void WakeUp();
    void EnterRest();
    void LeaveRest();
    bool IsResting() const { return Status.Resting; }
    bool HasGround();

    float StillTime = 0;  ///< seconds; a new body has been still for ever, and stays where it is put until it is disturbed
    bool  IsSettled = false;

    // ---- Shapes and mass: PhysicObj_Shapes.cpp ---------------------------------------------------------------------

    float GetMass() const { return Mass; }
    float GetRadius() const { return Radius; }
    /// With the margin within which it may touch something during this frame.
    Vec4f GetBoundingSphere() const { return SphereAt(Motion.ToWorld(BoundsCentre), Radius + Margin); }
    bool  OverlapsSphere(const Vec4f& sphere) const;

    // ---- Links: PhysicObj_Solver.cpp -------------------------------------------------------------------------------

    /// At a point of the world; with null it hangs there. It holds only while the two share an island.
    void AddLink(PhysicObj_G* other, const Vec3f& point);
    bool HasLinks() const { return !Links.IsEmpty(); }

    // ---- Kept by the physics world ---------------------------------------------------------------------------------

    PhysicWorld_G* World  = nullptr;  ///< null while it isn't registered
    PhysicIsland*  Island = nullptr;

protected:
    // ---- What children do ------------------------------------------------------------------------------------------

    /// After Init and after each reset.
    virtual void SetUpBody() {}
    virtual void PreStep(float dt) {}
    virtual void OnBeginStep(float dt) {}
    /// Adds the forces of one sub-step.
    virtual void PhysicsStep() {}
    virtual void OnEndStep(float dt) {}

    // ---- Forces: PhysicObj_Forces.cpp, PhysicObj_Water.cpp ---------------------------------------------------------

    void AddForce(const Vec3f& force) { Force += force; }
    void AddForceAtPoint(const Vec3f& point, const Vec3f& force);
    void AddWeight();
    /// The slight one that all bodies have.
    void ApplyDrag();
    // Of the air, the more the wider the body is.
    void ApplyAirDrag(float factor);
    void ApplyQuadraticDrag(float factor, float spinFactor);
    void ApplyLinearDrag(float factor, float spinFactor);
    /// The strongest of the sources around it.
    void ApplyForceSources(float mostAcceleration, FlagSet<ForceFlag> ignored = {});
    void ApplyWaterIfSubmerged();

    // ---- The node and the agent ------------------------------------------------------------------------------------

    /// It goes on from where its node is.
    void ReadNodeTransform();
    /// A query that passes over the body itself.
    bool QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include) const;

    static constexpr float NoFloor = -100000, NoWater = -5000;

    /// How a child behaves: SetUpBody finds these values and changes them.
    struct BodyHabits {
        /// What the engine's step does for it while it is seen.
        FlagSet<MoverFlag> Activity = MoverFlag::BodyActivity;

        bool  KeepsAgentActive = false;  ///< unseen, it still meets volumes
        bool  StaysAwake       = false;
        bool  NeverRests       = false;  ///< its island is looked at in every frame
        float FarDistance      = 100;    ///< from the player: beyond it, it rests whatever it does
        float NearDistance     = 0;      ///< from the player: within it, it never rests while it floats in sight
        bool  StandsOnGround   = false;  ///< no need to look
        bool  PassesBodies     = false;  ///< until it has been clear of them for a second
        bool  TracksSupport    = false;
        bool  ProbesEachCorner = false;  ///< for the water
        bool  FollowsCurrent   = true;
        bool  LeavesWake       = false;
    } Habits;

    struct WaterSurface {
        Vec3f Point{ 0, NoWater, 0 };
        Vec3f Normal = K_UpAxis;
        Vec3f Flow;
    };

    /// What has happened to it since its reset.
    struct BodyStatus {
        bool IsValid  = false;  ///< the motion has been read from the node
        bool IsBuilt  = false;
        bool Disabled = false;
        bool Resting  = false;

        Vec3f RestCheckPosition;
        Vec3f AnchorPosition;
        float SmoothedSpeed = 0;
        Vec3f SupportNormal;  ///< of its contacts, by their depth; zero without any
        Vec3f SupportPoint;   ///< the middle of its last contacts

        float                FloorLevel    = NoFloor;
        bool                 IsFloorKnown  = false;
        bool                 HasSeenGround = false;
        bool                 InWater       = false;
        WaterSurface         Water;  ///< above or below its centre
        std::optional<float> PlayerDistance;

        bool  IsAgentActive  = false;
        bool  WasEverActive  = false;
        float ActivityTimer  = 0;  ///< seconds until an unseen body gets a frame
        float Exposure       = 0;  ///< to explosions, in this frame
        float SinceExplosion = -1;
        float SinceLifeEnded = -1;
        float SinceBodyTouch = 0;
        bool  Expired        = false;
        float SoundLevel     = 0;  ///< of the last impact, dying down
    } Status;

    /// What it touched in this frame.
    struct BodyTouches {
        HandleTo<Node_K> Node;  ///< the last one of the world
        bool             Anything = false;
        bool             Body     = false;
        bool             Creature = false;
        float            Impact   = 0;  ///< highest speed at which it met something
        float            Scrape   = 0;
    } Touched;

    DynArray_K<PhysicPart, 1> Parts;

private:
    friend class PhysicIsland;
    friend class PhysicWorld_G;

    // ---- PhysicObj_G.cpp -------------------------------------------------------------------------------------------

    void StartAfresh();
    void PlaceAnew(const Vec3f& position, const Quat* rotation);
    void SyncFromNode();
    void WriteNode();
    /// False when it is out of the world.
    bool PrepareStep();
    void BeginBodyStep(float dt);
    void UpdateBody(float dt);
    bool UpdateTouches(float dt);
    bool UpdateLife(float dt);
    void Explode();
    void UpdateImpactSounds(float dt);
    bool IsLouderThanLast(float volume);
    void PlayScrapeSound(IT_DYNBASE_G& item, float volume);
    void SetRollingSound(float volume);

    bool  NeedsNewIsland = false;
    float Life           = -1;
    float RollingVolume  = 0;  ///< of the sound that is heard now

    // ---- PhysicObj_Rest.cpp ----------------------------------------------------------------------------------------

    void SettleLift();
    bool IsStill(float dt);
    bool CanRest(float dt);
    bool HasStrayed() const;
    bool IsAboveFloor() const { return Motion.Position.y >= Status.FloorLevel + Radius; }
    bool LetsIslandRest() const { return !Habits.StaysAwake && !Habits.NeverRests && IsAboveFloor(); }
    void UpdateActivity(float dt);
    void UpdateUnseen(float dt);
    void MeasurePlayerDistance();
    void SwitchOn(FlagSet<MoverFlag> activity);
    void ActivateAgent();
    void DeactivateAgent();

    DynArray_K<uint16_t> GroundAreas;  ///< the sub-levels around it when it last saw ground

    // ---- PhysicObj_Shapes.cpp --------------------------------------------------------------------------------------

    void BuildBody();
    void SetupShapes();
    void ComputeBounds();
    void ComputeMassProperties();
    void UpdateWorldShapes();
    void UpdateWorldInertia();

    DynArray_K<Vec4f, 1>       LocalSpheres, Spheres;
    DynArray_K<OrientedBox, 1> LocalBoxes, Boxes;
    Vec3f                      BoundsMin, BoundsMax, BoundsCentre;
    Vec4f                      TightSphere;  ///< in the world, without the margin

    float  Radius = 0.2f;
    float  Margin = 0.5f;
    float  Volume = 0;
    float  Mass = 1, InverseMass = 1;
    Mat3x3 LocalInertia, LocalInverseInertia;
    Mat3x3 Inertia, InverseInertia;  ///< in the world

    // ---- PhysicObj_Contacts.cpp ------------------------------------------------------------------------------------

    void GatherWorldCandidates(const WorldPrimitives& primitives, bool hasSources);
    void GatherBodyCandidates(std::span<PhysicObj_G* const> laterBodies);
    bool MayTouch(const PhysicObj_G& other) const;

    void CollideWorld();
    template <class Take>
    void CollideSphereWithWorld(const Vec4f& sphere, Take take);
    void CollidePartWithWorld(PhysicPart& part);
    void CollideBoxWithWorld(const OrientedBox& box);
    void CollideBodies(bool mirror);
    void CollideBody(PhysicObj_G& other, bool mirror);
    template <class Take>
    void CollideSphereWithShapes(const Vec4f& sphere, Take take) const;

    void LendContactBlock(ContactBlock& block);
    void ClearContacts() { Contacts = Contacts.first(0); }
    /// A full block takes no more.
    void AddContact(const ContactPoint& touch, const ContactMaterial& material, const Vec3f& surfaceTerm, PhysicObj_G* other = nullptr);

    /// What may touch it in this frame.
    struct Neighbourhood {
        Vec4f                               Sphere;
        OrientedBox                         Box;  ///< only of a body with boxes
        DynPtrArray_K<const QueryBox, 4>    Boxes;
        DynPtrArray_K<const QuerySphere, 4> Spheres;
        DynPtrArray_K<const QueryFace, 8>   Faces;
        DynPtrArray_K<PhysicObj_G, 4>       Bodies;  ///< each pair is in one list only
        DynArray_K<int, 4>                  Sources;
    } Near;

    std::span<PhysicContact> Contacts;  ///< the start of a block that is lent for one step

    // ---- PhysicObj_Solver.cpp --------------------------------------------------------------------------------------

    void  SolveContacts();
    void  PrepareContact(PhysicContact& contact);
    float ResolveFriction(const PhysicContact& contact);
    float ResolveContact(const PhysicContact& contact);
    void  NoteImpact(PhysicObj_G* other, float speed);

    PhysicContact::Lever GetLever(const Vec3f& arm, const Vec3f& direction) const;
    /// Speed that a unit of impulse gives the end of the lever.
    float GetMobility(const PhysicContact::Lever& lever, const Vec3f& direction) const;
    void  ApplyImpulse(const PhysicContact::Lever& lever, const Vec3f& direction, float impulse);
    /// Changes the speed between the ends of two arms, along a direction.
    void PushApart(PhysicObj_G* other, const Vec3f& arm, const Vec3f& otherArm, const Vec3f& direction, float change);

    void SolveLinks();
    void SolveLink(const PhysicLink& link);
    void DropLinksTo(const PhysicObj_G& other);

    DynArray_K<PhysicLink, 2> Links;

    // ---- PhysicObj_Forces.cpp --------------------------------------------------------------------------------------

    static constexpr float LongestStep = 0.02f, FirstStep = 0.01f;

    void  ClearForces() { Force = Torque = {}; }
    void  PreparePhysicsStep();
    void  ComputeAccelerations();
    void  IntegrateVelocity(float dt);
    void  ClampSpeeds();
    float SuggestStep(bool mayCollide, float dt);
    float GetSpeedMeasure() const { return Motion.Velocity.GetNorm() + Motion.Spin.GetNorm() * Radius; }
    Vec3f GetDragOn(const Vec3f& velocity, float factor, int exponent) const;
    void  ApplySpinDrag(float factor);

    Vec3f Force, Torque;
    float LastStep = FirstStep;  ///< seconds: the sub-steps of its island

    // ---- PhysicObj_Water.cpp ---------------------------------------------------------------------------------------

    void         ApplyWaterForces();
    void         ApplyWaterAtPoint(const Vec3f& corner, float height);
    WaterSurface GetWaterAt(const Vec3f& point) const;
    WaterSurface QueryWater(const Vec3f& point) const;
    void         UpdateWaterEffects();
    void         StopWakeEffect();

    bool ShowsWake = false;
};
