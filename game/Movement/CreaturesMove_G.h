#pragma once

#include "Movement/CreatureBody_G.h"
#include "Movement/CreatureOrder.h"
#include "Movement/JumpPoint.h"
#include "Vocabulary/Grounds.h"
#include "Vocabulary/States.h"

#include <memory>
#include <optional>
#include <string_view>

class DetectVolumeAgent_G;
class Enemies_G;
class EnemyDummyGen;
class IT_BallWalkMove_G;
class IT_BallWalk_G;
class IT_Carrying;
class LightVolumeAgent_G;
class OrderQueue;
class PlayerMove_G;
class V_RaftMove;
class Rope_G;

/// What the feet are doing, for the dust that they raise.
enum class GroundEffect : uint32_t { Still = 0x1, Walk = 0x2, Run = 0x4, Glide = 0x8 };

/// Moves a creature: the hero, his friends and his enemies.
///
/// Each frame it takes what the creature wants (from its orders, or from a pad), looks at the ground, and runs the
/// handler of its state, which asks for a velocity and a heading. Later in the frame the engine steps the mover through
/// the world and hands it the place that came of it (MoveSegment).
///
/// Below it lies the body that it moves (CreatureBody_G), above it what the creature does in each of its states
/// (CreatureStates_G).
class CreaturesMove_G : public CreatureBody_G {
public:
    CreaturesMove_G();
    ~CreaturesMove_G() override;

    // ---- The mover: CreaturesMove_G.cpp -----------------------------------------------------------------------------

    void Init() override;
    void Reset() override;
    void OnActivate() override { StopBlink(); }

    /// Null for anybody else.
    virtual PlayerMove_G* AsPlayerMove() { return nullptr; }
    const PlayerMove_G*   AsPlayerMove() const { return const_cast<CreaturesMove_G*>(this)->AsPlayerMove(); }

    float GetRunSpeed() const;  ///< of a dash

    // What the engine's step asks.
    float GetGroundProbeHeight() const override { return 0.1f; }
    float GetGroundHeight() const override { return WaterHeight; }
    void  SetGroundHeight(float y) override { WaterHeight = y; }
    void  SetGroundOffset(float height) override { Immersion = height; }
    void  OnNoGround() override { Immersion = 0; }
    float GetGroundCosine() const override { return 0.5f; }
    float GetSlopeCosine() const override { return 0.5f; }
    float GetBlockCosine() const override { return BlockCosine; }
    float GetWallCosine() const override { return 0.5f; }
    float GetClingFactorA() const override { return GetParam(Tuning::LedgeGripDistance); }
    float GetClingOffset() const override { return -0.02f; }
    float GetClingFactorB() const override { return GetParam(Tuning::LedgeReach); }
    float GetClingFactorD() const override { return GetParam(Tuning::LedgeGripStep); }

    static constexpr float UsualBlockCosine = 0.707f;
    void                   SetBlockCosine(float cosine) { BlockCosine = cosine; }

    /// Lets the collectables in the sphere know of the creature.
    void TouchAgentsAround(SeadZone_K& zone, const Vec4f& sphere);

    // ---- The machine of states: CreaturesMove_Machine.cpp -----------------------------------------------------------

    /// The state is entered when the machine runs next. What is no state counts as State::InvalidState.
    void SetState(State state);
    void SetStateIfUnlocked(State state);
    /// Sets a state, too; the one that the creature is in begins anew, without being left. Handlers use this one.
    void ChangeState(State state);
    /// Out of whatever it does: throws what it carries, and lets go of ropes and jump points.
    void ForceState(State state);
    bool TryCheer();  ///< on his feet, with empty paws, or on a raft
    /// The state that was asked for is entered afresh, and the one that ran last isn't told that it is left.
    void ForgetRunState() { RunState = State::InvalidState; }

    State GetState() const { return CurrentState; }
    State GetPrevState() const { return PrevState; }
    State GetRunState() const { return RunState; }
    float GetStateTime() const { return StateTime; }
    /// Seconds since the creature was in it; -1: it never was.
    float                       GetTimeSinceState(State state) const;
    static std::optional<State> FindStateByName(std::string_view name);

    bool HasStateFlags(FlagSet<StateFlag> allOf) const { return GetStateInfo(CurrentState).Flags.HasAll(allOf); }
    bool IsInStates(State first, State last) const { return CurrentState >= first && CurrentState <= last; }
    bool IsJumping() const { return HasStateFlags(StateFlag::Jumping); }
    bool IsHangingOnRope() const { return HasStateFlags(StateFlag::OnRope); }
    bool IsOnPole() const { return HasStateFlags(StateFlag::OnPole); }
    bool IsTurningOnRope() const { return HasStateFlags(StateFlag::TurnsOnRope); }
    bool IsGliding() const { return HasStateFlags(StateFlag::Gliding); }
    bool IsOnJumpPoint() const { return HasStateFlags(StateFlag::OnJumpPoint); }
    bool IsLandingOnHangPoint() const { return HasStateFlags(StateFlag::Landing); }
    bool IsOnBeam() const { return HasStateFlags(StateFlag::OnBeam); }
    bool IsOnBall() const { return IsInStates(State::LandBall, State::BallWalking); }
    bool IsWallClimbing() const { return IsInStates(State::WallClimbWait, State::WallClimbLand); }
    bool IsOnRaft() const { return IsInStates(State::Raft, State::RaftExitDoubleJump); }
    bool IsOnBumper() const { return IsInStates(State::BumpersLink, State::BumpersCancel); }
    /// Where a catapult throws him, from the moment when it takes him until he lands: he doesn't steer.
    virtual std::optional<Vec3f> GetThrowTarget() const { return {}; }
    bool                         IsComingToGround() const;  ///< in the air, hurt or lost: soon he stands somewhere
    bool IsDashing() const { return CurrentState == State::Dash || IsInStates(State::DashUTurnStart, State::DashUTurnEnd); }

    // ---- The frame: CreaturesMove_Update.cpp ------------------------------------------------------------------------

    void Update(float dt) override;
    void SetOrdersOff(bool off) { NoWantedMove = off; }
    /// A player who was burning is put out first.
    void SetBurnTime(float seconds);
    void StopBurning() { SetBurnTime(0); }

    // ---- Velocity and heading: CreaturesMove_Motion.cpp -------------------------------------------------------------

    /// Nothing falls faster than 4 units a second.
    void SetVelocity(const Vec3f& velocity);
    void SetMoveVector(const Vec3f& move) { MoveVector = FaceDir = move; }
    /// Where it turns to. A short vector doesn't swing it around while it stops.
    void SetHeading(const Vec3f& heading);
    void SetHeadings(const Vec3f& velocity) { Heading = Heading2 = velocity; }
    void SetSmoothVelocity(const Vec3f& velocity);
    void Halt();
    /// Turns over the next frames, until it faces the point.
    void FaceTowards(const Vec3f& point);
    void CancelFaceTowards() { FaceTargetSet = false; }

    bool  IsLanded() const { return HasFlag(MoverFlag::Landed); }  ///< the last step ended on the ground
    bool  IsNearFloor() const;
    bool  IsGrabRequested() const { return HasFlag(MoverFlag::OnSupport); }
    float GetImmersion() const;        ///< 0 out of water
    float GetImmersionExcess() const;  ///< beyond the depth that it wades in

    // ---- Ground and contacts: CreaturesMove_Ground.cpp --------------------------------------------------------------

    bool OnCollisionHit(const CollisionHit_K& hit, const Vec3f& position, int item = 0) override;
    bool OnContactPoint(const Contact_K& contact, const Vec3f& position, int item = 0) override;
    void ProbeFloor(SeadZone_K& zone, float dt, int item = 0) override;

    FloorKind       GetFloorKind() const { return FloorKindOf(GroundInfo); }
    GroundBehaviour GetGroundBehaviour() const { return BehaviourOf(GroundInfo); }
    Agent_K*        GetContactAgent() const;
    /// It stands on something, or did a moment ago, or is wedged.
    bool GetFootingFlag() const { return Probe.HasFooting; }
    void ForgetGround() { GroundInfo = GroundKind = 0; }

    /// Only the creatures nearest to the camera are shown and run. Their manager calls this each frame.
    void UpdateVisibility(float dt);
    bool IsCameraRankWithin(int rank) const { return CameraRank <= rank; }

    // ---- Places and cut-scenes: CreaturesMove_Place.cpp -------------------------------------------------------------

    // At once. With resetMeasure the way there doesn't count as motion.
    void Teleport(const Vec3f& position, bool withAttachments = true, bool resetMeasure = true);
    void TeleportOriented(const Vec3f& position, const Quat& rotation, bool withAttachments = true, bool resetMeasure = true);
    void TurnToward(const Vec3f& point, bool withAttachments = true);
    // The next step leaves it there, whatever its velocity.
    void TeleportAndHold(const Vec3f& position, bool resetMeasure = true);
    void TeleportOrientedAndHold(const Vec3f& position, const Quat& rotation, bool resetMeasure = true);
    void PlaceAt(const Vec3f& position, const Quat& rotation) override;

    void EnterCutScene();
    void LeaveCutScene();

    Vec3f GetForward() const { return GetRotation().RotateVec3(K_ForwardAxis); }
    Vec3f GetForwardXZ() const;  ///< unit; zero when it looks straight up or down

    // ---- Turning and posture: CreaturesMove_Posture.cpp -------------------------------------------------------------

    void MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;
    /// While the game stands still for a text: who waits breathes on, and who cheers or despairs does so until it is read.
    void Breathe(float dt);

    // ---- Dust, blink and talk: CreaturesMove_Effects.cpp ------------------------------------------------------------

    void StartBlink(float seconds);
    void StopBlink();
    /// The hero may say something about it: see TalkEvent.
    void TriggerIngameDialog(Name_K event);
    void StopTalk();

    // ---- What it holds on to, rides and carries: CreaturesMove_Hold.cpp ---------------------------------------------

    /// Null: lets go. The hints of a rope count as used while somebody is on it.
    void    SetRopeObject(const Rope_G* rope);
    Rope_G* GetRopeObject() const;  ///< null when the creature is on none, or when it has gone
    void    GrabNearestRope();

    static constexpr float RegrabDelay = 0.3f;

    /// The hold on a rope, beam or pole.
    struct RopeLink {
        HandleTo<Node_K> Node;
        float            T      = 0;           ///< 0 to 1 along it
        float            Weight = 0;           ///< length that is kept clear of its ends, half at each
        float            Factor = 1;           ///< of its bend
        HandleTo<Node_K> Left;                 ///< the one that he has left, until he lands elsewhere
        float            RegrabDelay = -1;     ///< seconds until he may catch that one again, by coming down on it
        float            Balance     = 0;      ///< radians to one side
        bool             KeepsNormal = false;  ///< the balance, not the ground below, says where up is
    } Rope;

    struct PerchLink {
        JumpPoint Point;
        JumpPoint Left;              ///< that he has jumped off, until he lands elsewhere
        float     RegrabDelay = -1;  ///< seconds until he may catch that one again, by coming down on it
    } Perch;

    /// Puts a player on the nearest ball that nobody rides; null when there is none.
    IT_BallWalk_G*     PlaceOnNearestBall();
    IT_BallWalkMove_G* GetRiddenBall() const;

    /// With bringRaft the raft comes to the creature. False when it has one already, or all are taken.
    bool        BoardNearestRaft(bool bringRaft);
    V_RaftMove* GetRiddenRaft() const;
    void        GestureOnRaft(Anim::Id gesture, float seconds);  ///< in place of paddling

    struct RaftLink {
        // Told by the raft.
        HandleTo<V_RaftMove> Move;
        Vec3f                Turn;  ///< its spin, as far as he steers
        Anim::Id             ForcedAnim = Anim::Default;

        float StrokeTime     = 0;  ///< seconds of hard paddling left
        bool  IsStroking     = false;
        float AnimSwitchTime = 0;      ///< seconds since he last changed sides
        bool  InJumpZone     = false;  ///< a jump off the raft can be steered here

        Anim::Id Gesture     = Anim::Default;
        float    GestureTime = 0;  ///< seconds left
    } Raft;

    IT_Carrying* GetLoad() const;  ///< null while it carries nothing
    /// Throws what it carries, if anything; with tilt upwards.
    void ThrowCarriedObject(bool tilt, bool dropOnly = false);

    /// Lets go of whatever it holds or reaches for. Who is taken from what he does begins with it; his load is thrown as above.
    void LetGo(bool tilt = false, bool dropOnly = false);
    /// Also leaves whatever carries it, the volumes that it stands in, and the eyes that are on it. Who goes for good, or
    /// begins anew elsewhere, ends all of it with this.
    virtual void TakeLeave();

    // ---- Orders: OrderQueue.h ---------------------------------------------------------------------------------------

    const std::unique_ptr<OrderQueue> Orders;
    OrderType                         GetCurrentOrderType() const;
    void                              ClearOrders();

    // ---- An enemy, and whom it is after: CreaturesMove_Enemy.cpp ----------------------------------------------------

    Enemies_G*           GetEnemy() const;  ///< null for any other creature
    EnemyDummyGen*       GetSpawnPoint() const;
    DetectVolumeAgent_G* GetWatchedVolume() const;  ///< of its spawn point
    PlayerMove_G*        GetHero() const;           ///< the first player of its game; null when there is none
    void                 FaceHero();
    bool                 CanBeStruck() const;  ///< it isn't in its pool, nor dying
    /// A guard leaves the list of those who see the hero, and as a rule that of those who almost do.
    void LoseSightOfHero(bool staysAlert = false);

protected:
    // ==== What its states build on ====================================================================================

    bool  StateEntered = false;
    bool  StateLeaving = false;
    float StateTime    = 0;  ///< seconds; 0 in the entering call

    virtual void ComputeWantedMove(float dt, CreatureInput& input);
    // What only players do: before their state runs, and when they have taken their new place.
    virtual void PlayerStep(float dt, const CreatureInput& input) {}
    virtual void PoseBody(float turn, float dt) {}

    static constexpr State ToKnownState(State state) { return state >= State::Init && state < State::Count ? state : State::InvalidState; }
    /// Of a state: see CreatureStates_G.
    virtual void RunHandler(State state, float dt, const CreatureInput& input) = 0;
    virtual void ResetFields();

    // A state moves its creature by one of these.
    void MoveOnGround(float dt, float speedFactor = 1, bool snapToAxes = false);
    void DashOnGround(float dt, bool snapToAxes = false);
    void StopOnGround(float dt);
    /// With no horizontal velocity the stick steers.
    void  MoveInAir(float dt, const Vec3f& horizontal = {}, bool faceBackwards = false);
    void  FallWithVelocity(float dt, const Vec3f& horizontal, bool faceBackwards = false);
    Vec3f WithoutCreeping(const Vec3f& velocity) const;
    /// What gravity adds to a velocity in that time.
    Vec3f GetGravityStep(float dt) const;
    /// SkidVelocity dies out until AnimEnd.
    void SkidToHalt(float dt);
    /// Draws a jump towards a bumper or something to carry, to be there in so many seconds.
    void AttractToTargets(float time = 1.0f / 60);

    /// Most states begin with it: the creature follows ledges down again, and no landing is pending.
    void ResetStateDefaults();
    void UpdateGroundEffects(float dt, GroundEffect effect = GroundEffect::Still);
    /// The thud, and the step sound of the ground.
    void PlayLandingSounds();
    /// A player who has been in this state for minutes says so.
    void TalkWhenBored();
    /// For the ground, the body and the engine alike.
    void SetUpAxis(const Vec3f& up);
    void RespawnAtCheckpoint();
    void MarkPerchUsed(bool used);

    HandleTo<IT_Carrying> ReachedFor;  ///< the load that it is about to take

    // Queries that pass over the creature and what it carries.
    bool QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include);
    bool ProbeRay(const Segment& ray, CollisionHit_K& hit);  ///< anything solid
    /// Scenery and water; with a behaviour, a first hit that has another one is none.
    bool QueryRayWithFlags(const Segment& ray, CollisionHit_K& hit, std::optional<GroundBehaviour> behaviour = {});
    /// Whether its body would touch the scenery there.
    bool CastShape(const Vec3f& position, CollisionHit_K& hit);

private:
    // ==== The inner working, by source ================================================================================

    // ---- CreaturesMove_G.cpp ----------------------------------------------------------------------------------------

    float BlockCosine = UsualBlockCosine;

    // ---- CreaturesMove_Machine.cpp ----------------------------------------------------------------------------------

    void ResetStates();
    void AdvanceStateClock(float dt);
    void RunStates(float dt, const CreatureInput& input);

    State CurrentState = State::Init;          ///< that was asked for last
    State RunState     = State::InvalidState;  ///< whose handler ran last
    State PrevState    = State::InvalidState;

    static constexpr double Never = -1;
    double                  Clock = 0;  ///< seconds of updates since the reset

    // ---- CreaturesMove_Update.cpp -----------------------------------------------------------------------------------

    void  UpdateMove(float dt);
    void  UpdateTimers(float dt);
    void  TakeInput(float dt, CreatureInput& input);
    void  MergeInput(CreatureInput& input, float dt);
    void  PreStep(float dt, const CreatureInput& input);
    Vec3f SmoothMove(float dt, const Vec3f& wanted) const;
    void  ClampVelocity();

    // ---- CreaturesMove_Motion.cpp -----------------------------------------------------------------------------------

    void  StepOnGround(float dt, const Vec3f& move, float speed, bool snapToAxes);
    Vec3f SinkOrFloat(float dt, Vec3f velocity) const;
    void  KeepHeadRoom(float dt);

    // ---- CreaturesMove_Ground.cpp -----------------------------------------------------------------------------------

    bool ProbeGround(float dt);
    void RestoreGravity(float dt);
    void ChooseSweeps();
    bool IsResting(float dt);
    void UpdateCameraLod();
    bool FindGround();
    void LoseGround();
    void MeasureMotion(float dt);
    void ChooseContactDetail(float dt);
    void RestoreSavedContact();
    void UpdateFooting(float dt);

    struct LastMeasure {
        Vec3f LastPosition;
        float LastDt   = 0;
        bool  Restarts = true;
    } Measure;

    struct GroundProbe {
        bool  GroundFound  = false;
        bool  HasFooting   = true;
        bool  IsNear       = false;  ///< to the camera: gets all the detail
        bool  IsFar        = false;  ///< far from the camera: raises no dust and casts no shadow
        float AirborneTime = 0;
        float WedgedTime   = 0;
        float RestTime     = 0;
        // Seconds until the next look.
        float WaterTimer      = 0;
        float SurfaceTimer    = 0;
        float VisibilityTimer = 0;

        struct SavedContact {
            uint32_t           Info = 0;
            uint32_t           Kind = 0;
            FlagSet<MoverFlag> Flags;  ///< what the step met
            Vec3f              Normal = K_UpAxis;
        } Saved;
        HandleTo<LightVolumeAgent_G> LightVolume;
    } Probe;

    // ---- CreaturesMove_Place.cpp ------------------------------------------------------------------------------------

    void FinishPlacing(bool withAttachments, bool resetMeasure);

    /// Instead of where the next step would end.
    struct HeldPlace {
        std::optional<Vec3f> Position;
        std::optional<Quat>  Rotation;
    } Placement;

    // ---- CreaturesMove_Hold.cpp -------------------------------------------------------------------------------------

    void ResetLinks();

    // ---- CreaturesMove_Posture.cpp ----------------------------------------------------------------------------------

    void  FollowPath(const Vec3f& position, const Vec3f& facing);
    float TurnAndPlace(Vec3f position, float dt);
    Vec3f GetWantedFacing(const Vec3f& position, const Vec3f& current);

    Vec3f BodyUp = K_UpAxis;

    // ---- CreaturesMove_Effects.cpp ----------------------------------------------------------------------------------

    void UpdateWaterEffects();
    void UpdateBurning(float dt);
    void UpdateBlink(float dt);
    void UpdateTalk(float dt);
    void ShowPendingTalk();

    struct EffectClocks {
        float GroundTimer = 0;
        float BlinkTime   = 0;  ///< seconds left
        float HiddenTime  = 0;
        int   SpokenText  = -1;
    } Effects;

    /// By the clock. Large and seldom read, so behind all that each frame touches.
    std::array<double, static_cast<size_t>(State::Count)> LastInState{};
};
