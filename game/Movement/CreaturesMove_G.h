#pragma once

#include "Movement/CreatureBody_G.h"
#include "Movement/CreatureOrder.h"
#include "Movement/JumpCurve.h"
#include "Movement/JumpPoint.h"
#include "Vocabulary/Grounds.h"
#include "Vocabulary/States.h"

#include <memory>
#include <optional>
#include <span>
#include <string_view>

enum class CarryKind : uint32_t;
enum class LeniencyChannel : int;
enum class RiderAnim;
class DetectVolumeAgent_G;
class Enemies_G;
class EnemyDummyGen;
class IT_BallWalkMove_G;
class IT_BallWalk_G;
class IT_Bumper;
class IT_Carrying;
class LightVolumeAgent_G;
class OrderQueue;
class PlayerMove_G;
class V_RaftMove;
struct RopePoint;
enum class Vibration : int;
class Rope_G;

/// What the feet are doing, for the dust that they raise.
enum class GroundEffect : uint32_t { Still = 0x1, Walk = 0x2, Run = 0x4, Glide = 0x8 };

/// Moves a creature: the hero, his friends and his enemies.
///
/// Each frame it takes what the creature wants (from its orders, or from a pad), looks at the ground, and runs the
/// handler of its state, which asks for a velocity and a heading. Later in the frame the engine steps the mover through
/// the world and hands it the place that came of it (MoveSegment).
///
/// A handler is called once with StateEntered, then each frame, and a last time with StateLeaving. When it changes the
/// state, the new one is entered in the same frame. The fields that all states share are in CreatureMotion; what plays
/// the animations is CreatureBody_G.
///
/// First comes what all states use; then the families of states, each with a source of its own.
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
    void         TouchAgentsAround(SeadZone_K& zone, const Vec4f& sphere);
    IT_Carrying* GetLoad() const;  ///< null while it carries nothing
    /// Throws what it carries, if anything; with tilt upwards.
    void ThrowCarriedObject(bool tilt, bool dropOnly = false);

    /// Lets go of whatever it holds or reaches for. Who is taken from what he does begins with it; his load is thrown as above.
    void LetGo(bool tilt = false, bool dropOnly = false);
    /// Also leaves whatever carries it, the volumes that it stands in, and the eyes that are on it. Who goes for good, or
    /// begins anew elsewhere, ends all of it with this.
    virtual void TakeLeave();

    // ---- The machine of states: CreaturesMove_Machine.cpp, CreaturesMove_StateTable.cpp -----------------------------

    /// The state is entered when the machine runs next. What is no state counts as State::InvalidState.
    void SetState(State state);
    void SetStateIfUnlocked(State state);
    /// Sets a state, too; the one that the creature is in begins anew, without being left. Handlers use this one.
    void ChangeState(State state);
    /// Out of whatever it does: throws what it carries, and lets go of ropes and jump points.
    void ForceState(State state);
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

    // ---- Dust, blink and talk: CreaturesMove_Effects.cpp ------------------------------------------------------------

    void StartBlink(float seconds);
    void StopBlink();
    /// The hero may say something about it: see TalkEvent.
    void TriggerIngameDialog(Name_K event);
    void StopTalk();

    // ---- Orders: OrderQueue.h ---------------------------------------------------------------------------------------

    const std::unique_ptr<OrderQueue> Orders;
    OrderType                         GetCurrentOrderType() const;
    void                              ClearOrders();

    // ---- An enemy, and whom it is after: CreaturesMove_Attack.cpp ---------------------------------------------------

    Enemies_G*           GetEnemy() const;  ///< null for any other creature
    EnemyDummyGen*       GetSpawnPoint() const;
    DetectVolumeAgent_G* GetWatchedVolume() const;  ///< of its spawn point
    PlayerMove_G*        GetHero() const;           ///< the first player of its game; null when there is none
    void                 FaceHero();
    /// A guard leaves the list of those who see the hero, and as a rule that of those who almost do.
    void LoseSightOfHero(bool staysAlert = false);

protected:
    using Handler = void(float dt, const CreatureInput& input);

    // ==== What handlers build on ======================================================================================

    bool  StateEntered = false;
    bool  StateLeaving = false;
    float StateTime    = 0;  ///< seconds; 0 in the entering call

    virtual void ComputeWantedMove(float dt, CreatureInput& input);
    // What only players do: before their state runs, and when they have taken their new place.
    virtual void PlayerStep(float dt, const CreatureInput& input) {}
    virtual void PoseBody(float turn, float dt) {}

    // Ways out of a state. They answer whether it was left, so that a chain of them asks in its order:
    //     if (LeaveIf(WantsJump(input), State::Jump) || LeaveIfHit())
    //         return;
    bool LeaveIf(bool condition, State next);
    bool LeaveIfHit();           ///< hurt, knocked down, hit by the player
    bool LeaveIfFallingOrHit();  ///< off the floor, however slowly; then the same
    bool LeaveIfPickingUp(const CreatureInput& input);
    bool LeaveIfSpecialGround();     ///< slide, slide object, slippery, sticky
    bool LeaveIfNoticing(float dt);  ///< an enemy; else its engagement may end
    bool LeaveIfAttacking();
    bool LeaveIfRepulsedOrJumping(const CreatureInput& input);

    bool WantsJump(const CreatureInput& input) const;
    bool CanDash(const CreatureInput& input) const;
    bool ShouldFall(bool onlyWhenFast) const;

    // A state moves its creature by one of these.
    void MoveOnGround(float dt, float speedFactor = 1, bool snapToAxes = false);
    void DashOnGround(float dt, bool snapToAxes = false);
    void StopOnGround(float dt);
    /// With no horizontal velocity the stick steers.
    void MoveInAir(float dt, const Vec3f& horizontal = {}, bool faceBackwards = false);
    void FallWithVelocity(float dt, const Vec3f& horizontal, bool faceBackwards = false);
    /// What gravity adds to a velocity in that time.
    Vec3f GetGravityStep(float dt) const;
    /// The velocity of StateDir dies out until AnimEnd.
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
    void ResetLinks();

    // Queries that pass over the creature and what it carries.
    bool QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include);
    bool ProbeRay(const Segment& ray, CollisionHit_K& hit);  ///< anything solid
    /// Scenery and water; with a behaviour, a first hit that has another one is none.
    bool QueryRayWithFlags(const Segment& ray, CollisionHit_K& hit, std::optional<GroundBehaviour> behaviour = {});
    /// Whether its body would touch the scenery there.
    bool CastShape(const Vec3f& position, CollisionHit_K& hit);

    // ==== The families of states ======================================================================================

    // ---- Standing, walking, running, falling: CreaturesMove_Walk.cpp ------------------------------------------------

    Handler StateInit, StateInvalidState, StateWait, StateInactive, StateUTurnByCommand, StateWalk, StateRun, StateRunEnd, StateFall,
        StateNearFall, StateRunUTurnStart, StateRunUTurnEnd, StateRepulsed;
    /// Cries out once when a drop begins to hurt; StateCount must be NoFallCry from the start of the state.
    void                 CryIfFallingFar();
    static constexpr int NoFallCry = -1;

    float GetWantedSpeed() const { return SpinVector.GetNormXZ(); }
    void  StartIdleRound();
    bool  LeaveIfHalted();
    void  MoveUnlessSniffing(float dt, const CreatureInput& input);
    bool  LeaveRun(float dt, const CreatureInput& input);
    void  UpdateRunAnim();
    bool  IsNearEdge(const CreatureInput& input);
    void  LandFromFall(const CreatureInput& input);

    // ---- Jumps: CreaturesMove_Jump.cpp --------------------------------------------------------------------------

    Handler StateJump, StateDoubleJump, StateDashJump, StateDegagJump;
    /// Where the running jump will be with the stick held so, from a time on and so many seconds apart.
    void PredictJumpArc(std::span<Vec3f> positions, const Vec3f& stick, float startTime, float timeStep) const;

    static constexpr float UsualJumpLoss = 0.1f;  ///< share of its speed along the ground that a jump loses
    /// A parabola that high over the straight way to a point that far away and `rise` higher. Without a length it goes straight up.
    void LaunchJump(float height, float length, float speed, float loss = UsualJumpLoss, float rise = 0);
    void LaunchJump(Tuning height, Tuning length, Tuning speed);
    void LaunchJumpTo(const Vec3f& target, float height, float speed, float loss = UsualJumpLoss);
    /// One frame of a jump: along Jump.Dir, or wherever and as fast as the stick says.
    void StepJump(float dt, bool alongJumpDir, bool faceBackwards = false, bool capFall = false);
    /// One frame of a jump: along Jump.Dir, or on as it flies. Above 0, `brake` lets the stick slow it and `steer` bend it.
    void StepJumpSteered(float dt, bool faceMotion, bool alongJumpDir, float brake, float steer);

    // The course of a jump, for all states that fly.
    void LeaveGround();  ///< as ResetStateDefaults, but it doesn't follow ledges down
    void BeginJump();
    void EndJump();
    void FollowApex() { JumpApexY = K_MaxFloat(JumpApexY, Position.y); }
    bool HasTakenOff() const { return StateTime > 0.1f; }  ///< the ground that it touches is no longer the one that it left
    void NoticeDescent() { Descending = Descending || Heading.y < 0; }
    void ReachForLedges(Anim::Id landing);
    bool AwaitLanding(Anim::Id landing);
    void StampOnGround();  ///< breaks and switches what lies below
    bool WalksOutOfLanding() const { return MoveVector.GetNorm() > 0.3f; }
    bool IsLandingOver() const { return !IsLanded() || HasAnimPlayedOut(AnimId); }
    bool IsJumpPressedAnew(const CreatureInput& input) const { return !StateEntered && input[Button::Jump].Pressed; }
    bool HasRoomForDoubleJump(float heightAboveGround) const;
    bool WantsDoubleJump(const CreatureInput& input, float heightAboveGround) const;

    bool LeaveIfProbingSpecialGround();  ///< as LeaveIfSpecialGround, but a ray looks for the slide
    bool LeaveIfLandingBadly();          ///< from too high, or on such ground
    bool LeaveIfCatchingPoleOrWall(const CreatureInput& input);
    bool LeaveIfSomersaultEnds(const CreatureInput& input, Anim::Id landing);
    bool LeaveIfCaughtByChaser() { return LeaveIf(MoveFlags.Has(MoveFlag::CaughtByChaser), State::Impact); }

    void PlayJumpSounds();
    void RaiseJumpDust();
    void RaiseLandingDust();
    void ShowDoubleJumpTrail(bool show);

    struct JumpFlight {
        JumpCurve Curve;
        Vec3f     Dir;                 ///< unit, along the ground: of a jump that the stick doesn't steer
        bool      LandDone   = false;  ///< the landing has been heard
        bool      DustRaised = false;
    } Jump;

private:
    Vec3f WithoutCreeping(const Vec3f& velocity) const;
    void  StopAtCeiling(float dt);
    void  FlyByStick(float dt, Anim::Id landing);
    bool  LeaveIfDashJumpHasLanded(const CreatureInput& input);
    void  LeapFree(float dt);

protected:
    // ---- Ways onto what is held or stood on: CreaturesMove_Approach.cpp -----------------------------------------

    /// Straight, at the speed that it had or faster. With takeSpeed that is its present one, and it stops.
    void StartApproach(const Vec3f& target, bool takeSpeed);
    void StepApproach(float longestTime);
    bool HasApproached() const;
    // At its base speed: straight, or in a hop.
    void  StartLinearMove(const Vec3f& target);
    void  StepLinearMove(const Vec3f& target);
    void  StartRopeArc(const Vec3f& target);
    void  StepRopeArc(const Vec3f& target);
    bool  IsApproachOver() const { return StateTime > Approach.Time; }
    float GetArcTop() const;

    struct ApproachWay {
        Vec3f From, To;
        float Speed = 0;
        float Time  = 0;  ///< seconds that it takes at the base speed
    } Approach;

    // ---- The dash: CreaturesMove_Dash.cpp -----------------------------------------------------------------------

    Handler StateDash, StateDashFall, StateDashBump, StateDashUTurnStart, StateDashUTurnEnd;
    bool    LeaveIfDashIsStopped();
    bool    RunsIntoWall(float cosine) const;  ///< its way and the wall's normal have a smaller one
    bool    WantsDashUTurn() const;
    void    PlayDashRunAnim(const CreatureInput& input);
    void    SetDashAnimSpeed();
    void    PlayDashSounds();
    void    StopDashGroundSound();
    void    FeelImpact(Vibration pattern);

    // ---- The punch, and standing by the water: CreaturesMove_Punch.cpp ------------------------------------------

    Handler StatePunch, StateFishingWait;
    bool    WantsPunch(const CreatureInput& input) const;

    // ---- Being hurt: CreaturesMove_Hurt.cpp ---------------------------------------------------------------------

    Handler StateImpact, StateImpactFall, StateFireRun, StateImpactHide, StateImpactWater, StateTeleportFall;
    bool    IsHurtByContact() const;
    bool    IsHardLanding() const;
    bool    IsDeadPlayer() const;
    float   GetDrop() const { return JumpApexY - GetPosition().y; }
    void    StartFireRun() { BurnTime = GetParam(Tuning::BurnTime); }
    /// Anew: on the creature, or at a place.
    void PlayEffect(Name_K effect, const Vec3f* position = nullptr);
    /// What water and a drop take at the chosen difficulty.
    static int GetUsualEnergyLoss();
    /// The game goes easier on the player for some minutes.
    static void CountMishap(LeniencyChannel channel, float weight = 33);

    void BeginImpact();
    void ThrowBack();
    void LandAfterImpact();
    void RecoverFromImpact();
    void PayForDrop();
    void LeapOutOfWater();

    // ---- An enemy is hit: CreaturesMove_Defeat.cpp --------------------------------------------------------------

    Handler StateImpactEnemies, StateImpactEjectEnemies, StateDazed, StateDeathEnemies;
    bool    IsHitByPlayer() const;

    // ---- Drowning, dying and coming back: CreaturesMove_Death.cpp -----------------------------------------------

    Handler StateDrown, StateDeathBlur, StateDeathEnd, StateCheckpoint;
    void    ComeBack();  ///< at the checkpoint, with the picture and the level around it

    // ---- Carrying: CreaturesMove_Carry.cpp ----------------------------------------------------------------------

    Handler StateCarryStart, StateCarryPickUp, StateCarryEnd, StateCarryEndBack, StateCarryEndDrop, StateCarryWalk, StateCarryWait,
        StateCarryUseStick, StateCarryHide;
    enum class CarryAction { PickUp, Release, Keep };
    CarryAction  CheckCarryAction(const CreatureInput& input);
    Anim::Id     GetCarryWaitAnim() const;
    State        GetCarryRestState() const;
    bool         IsPlayerCarrying(CarryKind kind) const;
    bool         WantsStickUse(const CreatureInput& input) const;
    IT_Carrying* EnterWithLoad();
    void         StandWithLoad(float dt);
    void         WalkWithLoad(float dt, const CreatureInput& input);
    void         WadeWithLoad(float dt, const CreatureInput& input);
    void         SkidWithLoad(float dt, const CreatureInput& input, bool wasSkidding);
    void         StrikeWithStick(float reach);

    bool LeaveLoadIf(bool condition, State next);  ///< throws the load when it leaves
    bool LeaveIfPuttingDown(const CreatureInput& input);
    bool LeaveIfLoadHasLeftWorld();
    bool LeaveIfDroppingTooFar();
    bool LeaveIfHurtWithLoad();
    bool LeaveIfHitWithLoad();  ///< hurt, or hit by the player

    struct CarryRun {
        HandleTo<IT_Carrying> Target;            ///< that it is about to take
        float                 BackStepTime = 0;  ///< seconds that it has stepped back for room
        float                 Friction     = 0;  ///< of a skid: takes hold by and by
        bool                  IsSkidding   = false;
    } Carry;

    // ---- Flying with what is carried: CreaturesMove_Fly.cpp -----------------------------------------------------

    Handler StateFly, StateFlyLand;
    bool    CanFlyWithObject() const;
    void    StepFlight(float dt);

    // ---- Walking on a ball: CreaturesMove_Ball.cpp --------------------------------------------------------------

public:
    /// Puts a player on the nearest ball that nobody rides; null when there is none.
    IT_BallWalk_G*     PlaceOnNearestBall();
    IT_BallWalkMove_G* GetRiddenBall() const;

protected:
    Handler StateLandBall, StateLandBallEnd, StateBallWalking;
    bool    FindBallToLand();
    void    HoldOnToBall(const IT_BallWalkMove_G& ball);
    void    StandOnBall(const IT_BallWalkMove_G& ball);

    IT_BallWalkMove_G* StayOnBall();

    // ---- On a raft: CreaturesMove_Raft.cpp ----------------------------------------------------------------------

public:
    /// With bringRaft the raft comes to the creature. False when it has one already, or all are taken.
    bool        BoardNearestRaft(bool bringRaft);
    V_RaftMove* GetRiddenRaft() const;

    struct RaftLink {
        // Told by the raft.
        HandleTo<V_RaftMove> Move;
        Vec3f                Turn;  ///< its spin, as far as he steers
        Anim::Id             ForcedAnim = Anim::Default;

        float StrokeTime     = 0;  ///< seconds of hard paddling left
        bool  IsStroking     = false;
        float AnimSwitchTime = 0;      ///< seconds since he last changed sides
        bool  InJumpZone     = false;  ///< a jump off the raft can be steered here
    } Raft;

protected:
    Handler StateRaft, StateRaftFrappe, StateRaftExitJump, StateRaftExitDoubleJump;
    void    SitOnRaft(float dt);
    void    PlayPaddleAnim(const V_RaftMove& raft, const CreatureInput& input);
    void    StrikeWithPaddle();
    void    BeginRaftJump(Tuning height, Tuning length, Tuning speed, Anim::Id anim);
    void    FlyOffRaft(float dt, const CreatureInput& input, Anim::Id landing);

    // ---- Seen and caught by humans: CreaturesMove_Caught.cpp ----------------------------------------------------

    Handler StateSeenByHuman, StateCaughtByHuman, StateReleasedByDog;
    void    BeginBeingSeen(PlayerMove_G& player);
    void    EndBeingSeen();
    void    BeginBeingCaught();
    void    EndBeingCaught(PlayerMove_G& player);
    void    HangInHand(float dt);
    void    CountSwings(const CreatureInput& input);
    void    EndureCatch(float dt, Death cause);
    void    FollowCatcherHand();
    void    LeaveCatcher();

    struct CatcherLink {
        HandleTo<Node_K> Node;
        Vec3f            Hand;  ///< in the world; the node's own place when it has none
        Quat             HandRotation;
    } Catcher;

    // ---- Bumpers: CreaturesMove_Bumper.cpp ----------------------------------------------------------------------

    Handler    StateBumpersLink, StateBumpersEject, StateBumpersJump, StateBumpersCancel;
    IT_Bumper* FindBumperUnder(const CreatureInput& input) const;
    bool       LeaveIfOnBumper(const CreatureInput& input);
    IT_Bumper* StayWithBumper();
    void       TrackBumperAnchor(bool takeSpeed = false);
    void       LaunchFromBumper(const IT_Bumper& bumper);

    struct BumperLink {
        HandleTo<IT_Bumper> Agent;
        float               Compression = 0;  ///< share of the loading time for which the action was held
    } Bumper;

    // ---- Gliding down slides: CreaturesMove_Glide.cpp -----------------------------------------------------------

    Handler StateGlisMove, StateGlisMoveImpact, StateGlisMoveOnObject, StateGlisJump;
    /// By the ground that was touched last, without a probe.
    bool                   IsOnSlideGround();
    bool                   IsOnSlideObject() const;
    static constexpr float NearSlideProbe = 0.1f;
    /// By a ray, so many body heights beyond the usual.
    bool FindSlideGround(float length = NearSlideProbe, Vec3f* normal = nullptr);
    bool IsTouchingAny() const;

    /// Of a glide, and of a skid.
    struct SlideRun {
        Vec3f Velocity;
        float MoveTime  = 0;      ///< seconds since it last stalled on a slope
        float BoostTime = 0;      ///< seconds since he last pushed on
        float LostTime  = 0;      ///< seconds without a slow slide below him
        bool  IsSlow    = false;  ///< the slide that was found last
    } Slide;

private:
    struct GlideStick {
        float Ahead, Sideways;
    };
    bool       TakeSlide(GroundBehaviour behaviour);
    void       UpdateSlideNormal(float dt);
    void       LeanGravity(bool leans);
    void       BeginGlide();
    void       EndGlide();
    void       FollowRealGlide(float dt);
    GlideStick GetGlideStick() const;
    Vec3f      GetGlideSteering(GlideStick stick) const;
    Vec3f      PushGlideOn(GlideStick stick);
    Vec3f      GetGlideKick() const;
    void       StepGlide(float dt, GlideStick stick, bool dashes, const Vec3f& slope);
    Anim::Id   ChooseGlideAnim(GlideStick stick, bool dashes);
    void       ShowGlide(float dt, Anim::Id anim);
    void       RaiseGlideSpray(float dt);
    void       PlayGlideSound();
    void       LoseSlide(float dt, const CreatureInput& input);
    void       JumpOffSlide();
    void       LandOnSlide(float dt, const CreatureInput& input);
    void       FlyOverSlide(float dt);

    // ---- Jump points: CreaturesMove_JumpPoint.cpp ---------------------------------------------------------------

public:
    struct PerchLink {
        JumpPoint Point;
        JumpPoint Left;              ///< that he has jumped off, until he lands elsewhere
        float     RegrabDelay = -1;  ///< seconds until he may catch that one again, by coming down on it
    } Perch;

protected:
    Handler StateLandPointJump, StateLandPointJumpJump, StateLandPointJumpJumpEnd, StateWaitPointJump, StateJumpPointJump;
    Vec3f   GetPerchPosition() const;
    bool    LeavePerchIf(bool condition, State next);
    void    MarkPerchUsed(bool used);
    bool    StayWithPerch();

    // ---- Ropes: CreaturesMove_Rope.cpp --------------------------------------------------------------------------

public:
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

protected:
    Handler StateLandRope, StateLandRopeJumpEnd, StateLandRopeJump, StateAggripRope, StateUpAggripRope, StateWaitRope, StateUTurnRope,
        StateWalkRope, StateJumpRope, StateFallAggripRope;
    RopePoint    GetRopePoint() const;
    Vec3f        GetRopeStand() const;  ///< where the feet belong
    void         SnapToRope() { Teleport(GetRopeStand()); }
    void         FaceAlong(const Vec3f& direction);  ///< at once
    void         FaceAlongRope(bool reverse = false);
    static Vec3f GetUpFromRope(const Vec3f& direction);
    /// Faces along it, sways and leans. True when the balance was lost, and the state with it.
    bool BalanceOnRope(float dt, bool reverse = false);
    void LeanOnRope();
    /// False when the stick doesn't ask for it. Off an open end he falls, and has no rope any more.
    bool WalkOnRope(float dt, float speed);
    bool IsStickPushedOnRope() const { return MoveVector.GetNorm() > 0.5f; }

    void StartHop(Anim::Id anim, const Vec3f& target);
    void BeginOnRope(Anim::Id anim);
    void ReachForRope(Anim::Id anim);
    void EndOnRope(bool keepSupport = false);
    void AlignBody(bool aligned) { AlignOnGround = AlignAlways = aligned; }
    void PassThroughWorld() { SetFlag(MoverFlag::SweepsWorld, false); }

    bool LeaveRopeIf(bool condition, State next);  ///< lets go of the rope when it leaves
    bool LeaveRopeIfHurt() { return LeaveRopeIf(IsHurtByContact(), State::Impact); }
    bool LeaveIfRopeIsGone() { return LeaveRopeIf(!GetRopeObject(), State::Wait); }
    bool LeaveIfSettingOff(State walk, State uTurn, float uTurnStick);

    // ---- Beams: CreaturesMove_Beam.cpp --------------------------------------------------------------------------

    Handler StateLandBeamRun, StateLandBeamRunJumpEnd, StateLandBeamRunJump, StateWaitBeamRun, StateWalkBeamRun, StateJumpBeamRun,
        StateUTurnBeamRun;
    void UpdateBeamNormal();
    void BeginOnBeam(Anim::Id anim);
    void StandOnBeam();
    bool LeaveIfJumpingOffBeam(const CreatureInput& input);

    // ---- Ledges and poles: CreaturesMove_Ledge.cpp --------------------------------------------------------------

    Handler StateGrab, StateClimb, StatePoleGrab, StatePoleLoop, StatePoleJump, StatePoleTurn;
    /// The catch action must be held, or have been pressed less than so many seconds ago.
    bool TryGrabPole(const CreatureInput& input, float limit = 0.3f);
    void HoldOnPole();

    // ---- Climbing walls: CreaturesMove_Wall.cpp -----------------------------------------------------------------

    Handler StateWallClimbWait, StateWallClimbMove, StateWallClimbGetUp, StateWallClimbGetDown, StateWallClimbLand;
    /// The catch action is held in front of a wall that can be climbed.
    bool  TryWallClimb(const CreatureInput& input);
    bool  FindWall(const Vec3f& feet, const Vec3f& direction, float reach, CollisionHit_K& hit);
    bool  FindWallInReach(CollisionHit_K& hit);
    bool  FindWallToHold(CollisionHit_K& hit);
    bool  TakeHoldOfWall();
    bool  IsBlocked(const Vec3f& from, const Vec3f& direction, float length);
    Vec3f GetWallSideStep(float way);
    void  ClimbOverWall(float dt, const Vec3f& stick);
    // These put him there when they answer true.
    bool CanGetUpWall();
    bool CanGetDownWall();
    bool StepOffWall(const Vec3f& above);

    // ---- Slippery and sticky ground: CreaturesMove_Skid.cpp -----------------------------------------------------

    Handler StateSkidWait, StateSkidRun, StateSkidJump, StateSkidDoubleJump, StateStickyWait, StateStickyRun, StateStickyJumpTry;
    bool    CanSkid() const;
    bool    CanStick() const;
    void    StepSkid(float dt, const Vec3f& push);
    void    StepSkidInAir(float dt);
    void    AwaitSkidLanding();
    bool    LeaveIfSkidJumping(const CreatureInput& input);

    // ---- Sniffing, and waiting for a cut-scene: CreaturesMove_Smell.cpp -----------------------------------------

    Handler StateSmelloSearch, StateWaitRtc;
    bool    WantsSmellSearch(const CreatureInput& input) const;
    void    ExplainNose(const CreatureInput& input) const;

    // ---- Enemies notice and attack: CreaturesMove_Attack.cpp ----------------------------------------------------

    Handler StateNotice, StateNearAttack, StateAttackSuccess, StateAttackThrow, StateAttackBounce, StateAttackCharge, StateAttackThief,
        StateAttackChargeImpact, StateAttackChargeSlide;
    bool ShouldNotice(float dt);
    bool EndEngagement();
    bool CanNearAttack() const;
    bool CanBounceAttack() const;
    bool CanThrowAttack() const;
    bool CanChargeAttack() const;
    bool CanThiefAttack() const;

    void TurnToHero();  ///< at once
    /// An enemy acts on the key of its animation while this is on: it throws, or grabs.
    void RequestAttackBehavior(bool on);
    bool IsAfterHero() const { return MoveFlags.HasAll({ MoveFlag::Engaged, MoveFlag::Noticed }); }
    bool MayAttackWithin(std::optional<float> reach) const;
    void BeginAttack(Anim::Id anim);
    bool LeaveIfAttackIsOver();
    void RunCharge(float dt);
    void StealBroughtObject();

    // ---- Surprised guards and throwers: CreaturesMove_Guard.cpp -------------------------------------------------

    Handler StateSurprisedByAnimal, StateSurprisedByAnimalTurn, StateSurprisedByAnimalEnd, StateSurprisedByAnimalCaught,
        StateSurprisedByAnimalCaughtEnd, StateSurpriseThrowingGuard, StatePrepareThrowingGuard, StateShootThrowingGuard,
        StateTauntThrowingGuard;
    /// How they all begin and end. Null when the state has nothing more to do: it is left, or there is no hero.
    PlayerMove_G* KeepHeroInMind();
    void          StandAtGuard(float dt);
    void          PlayAtPost(float dt, Anim::Id anim, State next);

    // ---- Stations of mini-games: CreaturesMove_Stations.cpp -----------------------------------------------------

public:
    bool TryCheer();  ///< on his feet, with empty paws

protected:
    Handler StateSemaphoreInit, StateSemaphoreCore, StateShootTargetInit, StatePushLiftStart, StatePushLiftCurrent, StatePushLiftEnd,
        StateControlPanelWait, StateControlPanelStrafLeft, StateControlPanelStrafRight, StateControlPanelActionLeft,
        StateControlPanelActionRight, StateStaticWait, StateStaticAction;
    /// One of a row of animations, by a progress from 0 to 1.
    void PlayAnimByProgress(Anim::Id first, Anim::Id last, float progress);
    // The side is -1 for the left, 1 for the right.
    void StepAlongPanel(float dt, int side, Anim::Id anim);
    void WorkPanelSwitch(int side, Anim::Id anim);

    // ---- Hiding enemies and traps: CreaturesMove_Hiding.cpp -----------------------------------------------------

    Handler StateHideWait, StateHideRattle, StateHideAttack, StateHideAttackEnd, StateHideDeath, StateHideDeathAnim, StateTapetteAttack;
    bool    LeaveIfBombed() { return LeaveIf(MoveFlags.Has(MoveFlag::BombHit), State::HideDeathAnim); }
    bool    CanSnatch() const;
    void    StowLoot();
    void    BurstHidingPlace();
    bool    GiveLootBack();

private:
    // ==== The inner working, by source ================================================================================

    // ---- CreaturesMove_G.cpp ----------------------------------------------------------------------------------------

    void ResetFields();

    float BlockCosine = UsualBlockCosine;

    // ---- CreaturesMove_Machine.cpp, CreaturesMove_StateTable.cpp ----------------------------------------------------

    struct StateTable;
    friend const CreatureStateInfo& GetStateInfo(State state);
    using StateHandler = Handler    CreaturesMove_G::*;

    static constexpr State ToKnownState(State state) { return state >= State::Init && state < State::Count ? state : State::InvalidState; }
    static StateHandler    GetStateHandler(State state);
    void                   ResetStates();
    void                   AdvanceStateClock(float dt);
    void                   RunStates(float dt, const CreatureInput& input);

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
