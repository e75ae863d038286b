#pragma once

#include "Base/Name_K.h"
#include "Collision/ColBox_K.h"
#include "Movers/ObjectMove_K.h"
#include "Vocabulary/Anims.h"

class AnimatedAgent_K;
class CreaturesMove_G;
class GroupTriggerZone_G;
class SwarmGroupTriggerZone_G;

/// What a member of a group is doing.
enum class GroupMode {
    Gone,  ///< broken, until the game is reset

    // In the air.
    Wander,
    SeekPerch,
    Perched,
    Visit,  ///< around the player

    // On the ground.
    Roam,
    Attack,
    Flee,

    // Birds.
    AtHome,
    FlyingAway,
    Away,
    FlyingHome,
};

/// Moves a member of a group, through everything: only boxes of its zone hold it back.
///
/// Its zone gives it one of five natures. Each is a way to steer, which makes the velocity of a frame, and a step,
/// which places the node and goes from mode to mode.
class CreaturesGroupMove_G : public ObjectMove_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;

    void Integrate(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt, int item = 0) override;
    void MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;
    void ProbeFloor(SeadZone_K& zone, float dt, int item = 0) override;

    /// Before it is given a nature. The index is its place in the zone's list.
    void Join(GroupTriggerZone_G& zone, int index);

    // Each for a zone of its own class.
    void BecomeHoverer();
    void BecomeClam();
    void BecomeAnt(bool carriesFood);
    void BecomeMean();
    void BecomePigeon();

    GroupMode GetMode() const { return Mode; }

private:
    using Step     = void(const Vec3f& from, const Vec3f& to, float dt);
    using Steering = Vec3f() const;

    /// No two members are quite alike.
    struct Spread {
        float Pick() const;

        float Low, High;
    };
    static constexpr Spread UsualScale{ 0.5f, 1 };

    // ---- For all natures: CreaturesGroupMove_G.cpp ------------------------------------------------------------------

    void ClearNature();
    void TakeNature(Step CreaturesGroupMove_G::*step, Steering CreaturesGroupMove_G::*steering, Spread scale);
    void SetMode(GroupMode mode);  ///< its times begin anew

    Vec3f RandomPointInBox() const;
    Vec3f RandomPointOnBoxFloor() const;

    // These place the node.
    void Place(const Vec3f& position) { SetPositionScale(position, Scale); }
    void TurnToward(const Vec3f& position, float dt);  ///< its target
    void TurnAlongMove(const Vec3f& from, const Vec3f& to, float dt);
    void PlaceTurned(const Vec3f& position, const Vec3f& forward, const Vec3f& wanted);

    Vec3f GetForward() const { return GetRotation().RotateVec3(K_ForwardAxis); }

    AnimatedAgent_K* GetMember() const;
    void             PlayAnim(Anim::Id anim);
    void             SetAnimSpeed(float speed);
    void             SetAnimSpeedFromClimb();

    CreaturesMove_G* GetPlayer() const;  ///< the first; null when there is none

    // ---- Bees, flies and birds: CreaturesGroupMove_Air.cpp ----------------------------------------------------------

    Steering SteerHovering, SteerFlying;
    Step     StepHoverer, StepPigeon;

    void  StartWander();
    void  StartSeekingPerch();
    void  StartVisit();
    void  Wander(const Vec3f& position, float dt);
    void  SeekPerch(const Vec3f& position, float dt);
    void  Visit(const Vec3f& position, float dt);
    Vec3f RandomPointNearPlayer() const;

    void Alight(GroupMode mode);
    void TakeOff(GroupMode mode);
    void Fly(const Vec3f& from, const Vec3f& to, float dt, GroupMode landed);

    // ---- Clams, ants and mean swarms: CreaturesGroupMove_Ground.cpp -------------------------------------------------

    Steering SteerDirectly, SteerApart;
    Step     StepClam, StepAnt, StepMean;

    SwarmGroupTriggerZone_G& GetSwarm() const;

    void BeginOnGround(Step CreaturesGroupMove_G::*step, Steering CreaturesGroupMove_G::*steering, float turnRate, float speed);
    void AmbleOn();  ///< each at a pace of its own
    void Roam(const Vec3f& from, const Vec3f& to, float dt);
    void CalmDownIfAlone();
    bool KnockBack(CreaturesMove_G& player, const Vec3f& position) const;
    void Break(Name_K effect);
    void StayGone(const Vec3f& position);

    void GuardAsClam(const Vec3f& position, float dt);
    void MeetAsAnt(CreaturesMove_G& player, const Vec3f& position);
    void ChaseAsAnt(const Vec3f& from, const Vec3f& to, float dt);
    void MeetAsMean(CreaturesMove_G& player, const Vec3f& position);
    void ChaseAsMean(const Vec3f& from, const Vec3f& to, float dt);
    void StartFleeing();
    void Flee(const Vec3f& from, const Vec3f& to, float dt);
    bool RunsIntoObstacle(const Vec3f& from, const Vec3f& to) const;

    // -----------------------------------------------------------------------------------------------------------------

    HandleTo<GroupTriggerZone_G> Zone;  ///< there whenever a step or a steering runs
    int                          Index = -1;

    Step CreaturesGroupMove_G::*NatureStep         = nullptr;
    Steering CreaturesGroupMove_G::*NatureSteering = nullptr;
    bool                            Steers         = true;

    GroupMode Mode = GroupMode::Gone;
    Vec3f     Target;
    float     ModeTime     = 0;  ///< seconds, as the next two
    float     ModeDuration = 0;
    float     AngryTime    = 0;  ///< left to a clam that has bitten
    float     TargetTime   = 0;  ///< since the target was chosen

    float Speed    = 0;     ///< units a second
    float TurnRate = 1.2f;  ///< a factor of damping: 1 never turns
    float Scale    = 1;

    bool  RandomTurn = false;  ///< the turn rate changes every now and then
    float TurnClock  = 0;
    float TurnPeriod = 0;

    std::optional<ColBox_K> Limit;  ///< it can get in, and not out
    bool                    CarriesFood      = false;
    bool                    AnimFollowsSpeed = false;
    bool                    LightPending     = true;
};
