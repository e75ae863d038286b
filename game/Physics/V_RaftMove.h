#pragma once

#include "Physics/PhysicObj_G.h"
#include "Physics/V_RAFT.h"

class CreaturesMove_G;

/// Sails a raft: takes on a player who comes near, goes where his stick says and the current lets it, and keeps him on
/// its seat. His own states only move his arms.
class V_RaftMove : public PhysicObj_G {
public:
    static constexpr Name_K Paddle = K_NameCrc("IT_SPOON");  ///< in its rider's paws

    CreaturesMove_G* GetRider() const;  ///< nobody rides one that is out of the world
    bool             HasRider() const { return GetRider() != nullptr; }
    bool             IsRider(const CreaturesMove_G& mover) const { return GetRider() == &mover; }
    /// He slides to the seat from where he is. Null lets him go.
    void SetRider(CreaturesMove_G* rider);
    /// He sits there at once.
    void Board(CreaturesMove_G& rider);

    Vec3f        GetSeatPosition() const { return Motion.Position + Motion.Orientation.RotateVec3(GetRaft().Traits.Seat) * GetSize(); }
    const Vec3f& GetSteer() const { return Ride.Steering; }
    /// Down the current: ahead for its rider, wherever he looks. Null on still water.
    Vec3f GetCourse() const;
    /// So far to its left: there is none in a bank.
    bool     HasWaterBeside(float left) const;
    Anim::Id GetRiderAnim(RiderAnim anim) const { return GetRaft().GetRiderAnim(anim); }
    bool     IsInWhirlpool() const { return Ride.Whirlpool.has_value(); }
    bool     IsCaught() const;  ///< by a whirlpool, and not for so long that its rider must have found his paddle

    /// At once it is there, and points and drifts that way, whatever has turned it.
    void SendAlong(const Vec3f& from, const Vec3f& way);

    /// With its rider, into a hole that is only painted on the water. It tips over the brink, from where he still leaps across; then both
    /// whirl and get smaller, he reads that text, and is put back to his last flag.
    void FallInto(const Vec3f& hole, int text);
    bool IsFalling() const { return Ride.Hole.has_value(); }
    bool IsLost() const { return IsFalling() && Ride.FallTime >= OnBrink; }
    bool IsJustBoarded() const;

    // Told by volumes.
    void SetHold(bool on, const Vec3f& point) { Ride.HoldPoint = on ? std::optional(point) : std::nullopt; }
    void SetWhirlpool(bool on, const Vec3f& centre) { Ride.Whirlpool = on ? std::optional(centre) : std::nullopt; }

private:
    static constexpr float OnBrink = 0.5f;  ///< seconds

    const V_RAFT& GetRaft() const { return *static_cast<const V_RAFT*>(Owner.Get()); }
    Vec3f         GetHeading() const;
    Vec3f         GetLeftOfCourse() const;
    bool          IsHeld() const { return Ride.HoldPoint && !HasRider(); }
    bool          IsHeldUp() const;
    bool          IsSpunByBlast() const;
    bool          IsSpunByWhirlpool() const;

    void  SetUpBody() override;
    void  OnBeginStep(float dt) override;
    Vec3f KeepOffAcross(const Vec3f& stick) const;
    void  EndOldTurn();
    void  PushOffWall(const Vec3f& stick, float dt);

    void  PhysicsStep() override;
    void  Fall();
    void  FallWithRider(float dt);
    void  LeaveBrink();
    float GetSize() const;
    void  ApplyThrust();
    Vec3f GetPaddleForce() const;
    void  ApplySteering();
    void  ApplyDraw();
    void  ApplyRudder();
    void  ApplyKeel();
    void  ApplyWayRound();
    void  ApplyHold();
    void  ApplyWhirlpool(const Vec3f& point, float share);

    void             OnEndStep(float dt) override;
    void             BounceOff(float dt);
    void             NoticeHold(float dt);
    Vec3f            GetWayPast() const;
    float            GetOpenSide() const;
    void             FeelBump() const;
    void             UpdateBoarding();
    CreaturesMove_G* FindNearestRider() const;
    bool             CanTakeOn(CreaturesMove_G& candidate) const;
    void             CarryRider(CreaturesMove_G& rider, float dt);
    void             TellRider(const CreaturesMove_G& rider, float dt);
    Anim::Id         ChooseForcedAnim() const;

    struct RaftRide {
        HandleTo<CreaturesMove_G> Rider;
        float                     Boarding = 0;  ///< 0 to 1
        float                     Aboard   = 0;  ///< seconds
        Vec3f                     BoardingOffset;
        Vec3f                     Stick;         ///< in the world
        Vec3f                     Steering;      ///< the same, smoothed
        float                     Paddling = 0;  ///< 0 to 1
        Vec3f                     Push;          ///< off the wall that it bounced off, or past it
        float                     PushTime = 0;  ///< seconds left; below 0 it may bounce again
        Vec3f                     HeldAt;
        float                     HeldTime = 0;      ///< seconds for which it hasn't got away from there
        Vec3f                     Velocity;          ///< before the frame's step
        Vec3f                     Wall;              ///< the way off what it touched last
        float                     WallTime     = 0;  ///< seconds for which its rider still reaches that
        bool                      IsPushingOff = false;
        std::optional<Vec3f>      HoldPoint;
        std::optional<Vec3f>      Whirlpool;
        float                     WhirlTime = 0;  ///< seconds that its rider has let it be turned
        std::optional<Vec3f>      Hole;
        float                     FallTime = 0;  ///< seconds
        int                       FallText = 0;
    } Ride;
};
