#pragma once

#include "Movers/ObjectThrow_K.h"

#include <span>

class ContactList_K;

/// Moves characters and props: walks on slopes, is stopped by walls, rides on others, and carries things in its hand.
///
/// A long way is cut into short ones. In each the mover follows the ground, then is pushed out of whatever its
/// spheres overlap.
class LodMove_K : public ObjectThrow_K {
public:
    void Init() override;
    void Reset() override;

    // ---- The step --------------------------------------------------------------------------------------

    void HideFromQueries(int item = 0) override;
    void ResolveMove(SeadZone_K& zone, const Vec3f& from, Vec3f& to, Vec3f& facing, const Vec3f& direction, float dt,
                     int item = 0) override;
    void MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;
    void ProbeFloor(SeadZone_K& zone, float dt, int item = 0) override;
    bool OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item = 0) override;

    /// One short way, which lasts a share of a sixtieth of a second. The spheres lie around the position, the body sphere
    /// among them. Where it ends.
    virtual Vec3f LodStep(SeadZone_K& zone, const Vec3f& position, const Vec3f& step, float share, std::span<const Vec4f> spheres,
                          const Vec4f& body);

    /// Moves it once, with its next step.
    void AddPush(const Vec3f& push) { PendingPush += push; }

    // ---- Riding ------------------------------------------------------------------------------------------

    /// The mover's place becomes that of the host's saddle; null: it gets off.
    void       SetHost(LodMove_K* host);
    LodMove_K* GetHost() const { return HostMover.Get(); }
    Vec3f      GetPosition(int item = 0) const override;
    void       SetPosition(const Vec3f& position, int item = 0) override;
    void       SetPositionRotation(const Vec3f& position, const Quat& rotation, int item = 0) override;

    // ---- Carrying. The two agents tell each other: 61 taken, 62 let go, 63 in reach, 64 held, 65 thrown. -------

    void SetCarriedObject(ObjectThrow_K* mover) override;
    /// Puts the carried thing into the hand of a carrier at that place.
    void FollowHand(const Vec3f& position, const Quat& rotation);
    /// Speed and pitch say how; velocity and thrower are filled in.
    void ThrowCarried(ThrowParams params);
    void PickUpProbe(SeadZone_K& zone) override;

    // ---- Ledges --------------------------------------------------------------------------------------------

    /// Climbs onto the support, or with drop lets go of it. False when there is no room to stand.
    bool LeaveSupport(bool drop, int item = 0) override;
    /// True when the mover hangs on something: the displacement is then all that moves it.
    virtual bool ClingToSpline(SeadZone_K& zone, const Vec3f& position, Vec3f& displacement, const Vec3f& direction, Vec3f& facing,
                               float dt);

    virtual float GetClingFactorA() const { return 0.2f; }   ///< the grip lies that far off the edge
    virtual float GetClingOffset() const { return -0.05f; }  ///< the grip lies that much higher than the edge
    virtual float GetClingFactorB() const { return 0.25f; }  ///< reach beyond the body
    virtual float GetClingFactorC() const { return 0.2f; }   ///< clearance
    virtual float GetClingFactorD() const { return 0.2f; }   ///< step from the grip onto the edge

    // ---- For the camera that follows it ------------------------------------------------------------------------

    virtual void LodHookA(Handle_K cameraAgent) {}    ///< of its player
    virtual void LodHookB(const Vec3f& direction) {}  ///< where the camera looks
    virtual void OnCameraPlaced(const Vec3f& eye, const Vec3f& target) {}
    virtual int  GetLodQuery() const { return -1; }  ///< camera zone that counts for it; -1: any

    /// What a camera in the world's camera zones does with this mover.
    struct CameraWishes {
        Vec3f LookOffset;  ///< of the point looked at, turned with the mover
        Vec3f PositionOffset;
        Vec3f CameraOffset;
        Vec3f DecayingOffset;     ///< fades away by itself
        bool  PointKeys  = true;  ///< false: ask once to ignore them here
        bool  RadialKeys = true;
    };
    CameraWishes Camera;

    Vec3f    DownVector{ 0, -1, 0 };
    float    StepHeight = 0.1f;  ///< how deep a ledge it steps down without falling
    Handle_K LinkedHandle;

protected:
    /// Some nodes go where they want, and the world makes room.
    bool IsPassedThrough() const;

    /// Bones of the characters' skeletons.
    static constexpr int SaddleBone = 14;
    int                  CarryBone  = 17;
    int                  ClingBoneA = 5;
    int                  ClingBoneB = 6;

private:
    void SetDefaults();

    struct Masks {
        CollisionMask RayInclude, RayExclude;
        CollisionMask SphereInclude, SphereExclude;
    };
    Masks                GetMasks() const;
    Vec3f                Flatten(const Vec3f& v) const { return v.ProjectOnPlane(DownVector); }
    Vec3f                GetPushOut(const ContactList_K& contacts, const Vec3f& centre, float radius, const Vec3f& position);
    void                 PlaceOnHost(const Node_K& host);
    bool                 IsInChainOf(const ObjectThrow_K& mover) const;
    bool                 GrabLedge(SeadZone_K& zone, const Vec3f& hands, const Vec3f& direction);
    std::optional<Vec3f> FindStand(SeadZone_K& zone, const Vec3f& edge, const Vec3f& inwards, const Node_K* ground,
                                   CollisionMask include) const;

    Vec3f               WallDirection;  ///< of the motion that touched a wall last
    Vec3f               PendingPush;
    HandleTo<LodMove_K> HostMover;

    /// How the carried thing comes into the hand, in the carrier's own frame.
    struct {
        Quat  StartRotation;
        Quat  Heading;
        Vec3f Hand;
        Vec3f Start;
    } Hold;
};
