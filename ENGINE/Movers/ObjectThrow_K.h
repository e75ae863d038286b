#pragma once

#include "Movers/ObjectMove_K.h"
#include "Movers/ThrowParams.h"

struct BodySweep;

/// Throws, bounces and settles what can be thrown; and is the thing that a character carries.
///
/// In flight the mover follows its velocity through the world and answers each hit with a bounce, until it is too
/// slow: then it turns its up axis to the floor's and rides on what it landed on.
class ObjectThrow_K : public ObjectMove_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;
    void SetNode(HandleTo<Node_K> node, int item = 0) override;

    // ---- Flight ----------------------------------------------------------------------------------------

    virtual void TakeThrowParams(const ThrowParams& params);
    void         StartFall() override;
    void         EndPath() override;
    bool         IsThrown() const { return HasFlag(MoverFlag::Thrown); }

    /// Answers a hit: true ends the way of this step.
    virtual bool Bounce(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item = 0);
    /// Asked after each bounce that doesn't stop the flight; false ends the way of this step.
    virtual bool AcceptBounce(const CollisionHit_K& hit) { return true; }
    virtual void OnFlightTimeOut() {}

    // Cosines between a surface's normal and up.
    virtual float GetGroundCosine() const { return 0.707f; }  ///< above: ground; below minus it: ceiling
    virtual float GetSlopeCosine() const { return 0.173f; }
    virtual float GetBlockCosine() const { return 0.707f; }
    virtual float GetWallCosine() const { return 1; }

    /// Turns the node within a fifth of a second, until its up axis is that direction.
    void StartTurnTo(const Vec3f& up);
    /// Turns at once.
    void SetLocalRotations(const Quat& rotation);

    // Parts of the node's skeleton, whatever its animations say. False when there is no such part.
    bool HidePart(Name_K part);
    bool ShowPart(Name_K part);
    /// A bone of the node's skeleton, in the node's own space; none when it hasn't got one.
    std::optional<Mat4x4> GetBoneMatrix(int bone) const;
    std::optional<Vec3f>  GetBonePosition(int bone) const;  ///< in the world

    /// Heading from which a throw along A, held at B, meets the target.
    float AimHeading(const Vec3f& target, const Vec3f& a, const Vec3f& b) const;

    const Vec3f& GetLastContactNormal() const { return LastContactNormal; }
    /// The last normal, leaning at most 20 degrees.
    const Vec3f& GetSlopeNormal() const { return SlopeNormal; }

    // ---- Being carried -----------------------------------------------------------------------------------

    /// Null: lets go of the present one.
    void           SetCarrier(ObjectThrow_K* carrier);
    ObjectThrow_K* GetCarrier() const { return CarrierMover.Get(); }
    ObjectThrow_K* GetCarried() const { return CarriedMover.Get(); }
    /// Null: drops what is carried. Only characters carry.
    virtual void SetCarriedObject(ObjectThrow_K* mover) {}

    // ---- The step --------------------------------------------------------------------------------------------

    void BeginStep(World_K& world, float dt, int item = 0) override;
    void HideFromQueries(int item = 0) override;
    void ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt,
                     int item = 0) override;
    void AfterMove(SeadZone_K& zone, const Vec3f& from, const Vec3f& carriedFrom, const Vec3f& to, float dt, int item = 0) override;
    void MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;
    bool OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item = 0) override;
    void OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item = 0) override;
    /// Looks for something to pick up where it stands.
    virtual void PickUpProbe(SeadZone_K& zone) {}
    /// May change how far the support carries the mover.
    virtual void AdjustPush(Vec3f& push, float dt) {}

protected:
    static constexpr float TurnDuration = 0.2f;

    float GroundBounce = 0;
    float WallBounce   = 0;
    float StopSpeed    = 2;
    float FlightTimer  = -1;  ///< seconds left; not above 0: none
    int   BounceCount  = 0;   ///< on floors, since the throw

    HandleTo<ObjectMove_K> ThrowerMover;
    HandleTo<ObjectMove_K> TargetMover;

    Quat  CurrentLocalRotation;
    Quat  TargetLocalRotation;
    float TurnTime = TurnDuration;  ///< seconds into the turn

    HandleTo<ObjectThrow_K> CarriedMover;
    HandleTo<ObjectThrow_K> CarrierMover;
    float                   HoldTime = 0;  ///< seconds since it was picked up; below 0: not in the hand yet

    Vec3f LastContactNormal{ 0, 1, 0 };
    Vec3f SlopeNormal{ 0, 1, 0 };
};
