#pragma once

#include "Movers/LodMove_K.h"

class BoneNode_K;
class CreaturesMove_G;
class IT_BallWalk_G;
enum class Tuning : int;

/// Rolls a ball under its rider. What he wants becomes an acceleration along the slope; how the ball answers is told
/// by his own tuning values. Its position is where it touches the ground.
class IT_BallWalkMove_G : public LodMove_K {
public:
    static constexpr float Height = 0.265f;

    void Init() override;
    void Reset() override;
    void Update(float dt) override;

    void MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;
    void OnCollectShape(SeadZone_K& zone, const Vec4f& sphere) override;
    bool OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item = 0) override;
    bool OnContactPoint(const Contact_K& contact, const Vec3f& position, int item = 0) override;

    // ---- The rider -------------------------------------------------------------------------------------------------

    void             Mount(CreaturesMove_G& rider);
    void             Dismount();
    CreaturesMove_G* GetRider() const;
    bool             IsFree() const { return !Roll.Rider && !Roll.WasLeft; }

    Vec3f GetCentre() const { return GetPosition() + K_UpAxis * (Height / 2); }
    /// Its top, leaning a little to where he drives it.
    Vec3f GetRiderPoint() const;
    float GetRollSpeed() const { return Roll.Speed; }

    // Nothing happens without a rider.
    void StartDash();  ///< nothing happens in the air, or too soon after the last one
    void StartBrake();
    void StartSlide();
    void StartBoost();

private:
    IT_BallWalk_G& GetBall() const;
    BoneNode_K*    GetRollingBone() const;
    void           StartAfresh();
    void           StartTimer(float& timer, Tuning duration);

    void  Lie(float dt);
    void  Drive(const CreaturesMove_G& rider, float dt);
    void  ProbeGround(float dt);
    void  Rebound(const CreaturesMove_G& rider);
    Vec3f GetWantedAcceleration(const CreaturesMove_G& rider) const;
    void  PlayBump(float volume);
    void  RunOverEnemies();
    void  UpdateRollingSound(float dt);
    void  TurnWithMotion(float dt);
    void  CollideWith(IT_BallWalkMove_G& other, const Contact_K& contact);

    struct BallRoll {
        HandleTo<CreaturesMove_G> Rider;
        bool                      WasLeft = false;  ///< since the last update

        Vec3f               SmoothedVelocity;
        Vec3f               SmoothedAcceleration;  ///< along the ground
        float               Speed = 0;             ///< along the ground
        std::optional<Quat> Rotation;              ///< in the world; none: that of its bone
        Vec3f               Down                = -K_UpAxis;
        Vec3f               FloorNormal         = K_UpAxis;
        Vec3f               SmoothedFloorNormal = K_UpAxis;
        Vec3f               DashDirection;
        float               SoundVolume = 0;
        bool                WasOnGround = false;

        // Seconds left.
        float DashTime = 0, BrakeTime = 0, SlideTime = 0, BoostTime = 0, StunTime = 0;
    } Roll;

    /// What the last step met.
    struct BallTouches {
        bool                 Ground  = false;
        bool                 Landing = false;
        std::optional<Vec3f> WallNormal;
    } Touched;
};
