#pragma once

#include "Movement/CreaturesMove_G.h"
#include "Movement/JumpCurve.h"

#include <span>

enum class CarryKind : uint32_t;
enum class LeniencyChannel : int;
enum class Vibration : int;
class IT_Bumper;
struct RopePoint;

/// Where a strike hits creatures: a ball that far in front of the feet.
struct StrikeBall {
    float Ahead, Radius;
};

/// What a creature does in each of its states.
///
/// A handler is called once with StateEntered, then each frame, and a last time with StateLeaving. When it changes the
/// state, the new one is entered in the same frame. The fields that all states share are in CreatureMotion.
///
/// Each family of states has a section here, and a source of its own. What they all build on is in CreaturesMove_G.
class CreatureStates_G : public CreaturesMove_G {
public:
    std::optional<Vec3f> GetThrowTarget() const override;

protected:
    using Handler = void(float dt, const CreatureInput& input);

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

    /// Pressed now; or a moment ago, when the state that has just ended, or the flight that lands, couldn't answer.
    bool IsAsked(const CreatureInput& input, Button button) const;
    bool WantsJump(const CreatureInput& input) const;
    bool CanDash(const CreatureInput& input) const;
    bool ShouldFall(bool onlyWhenFast) const;

    // ---- Standing, walking, running, falling: CreatureStates_Walk.cpp -----------------------------------------------

    Handler StateInit, StateInvalidState, StateWait, StateInactive, StateUTurnByCommand, StateWalk, StateRun, StateRunEnd, StateFall,
        StateNearFall, StateRunUTurnStart, StateRunUTurnEnd, StateRepulsed;
    void CryIfFallingFar();  ///< once, when the drop begins to hurt

    struct IdleRound {
        float RoundEnd   = 0;  ///< time of the state
        float NextFidget = 0;  ///< may follow from then on
    } Idle;

    struct DropCries {
        bool HasGasped = false;  ///< at the edge
        bool HasCried  = false;  ///< on the way down
    } Drop;

    float GetWantedSpeed() const { return SpinVector.GetNormXZ(); }
    void  StartIdleRound();
    bool  LeaveIfHalted();
    void  MoveUnlessSniffing(float dt, const CreatureInput& input);
    bool  LeaveRun(float dt, const CreatureInput& input);
    void  UpdateRunAnim();
    bool  IsNearEdge(const CreatureInput& input);
    void  LandFromFall(const CreatureInput& input);

    // ---- Jumps: CreatureStates_Jump.cpp -----------------------------------------------------------------------------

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

    bool LeaveIfProbingSpecialGround();                    ///< as LeaveIfSpecialGround, but a ray looks for the slide
    bool LeaveIfLandingBadly();                            ///< from too high, or on such ground
    bool LeaveLandingIfAsked(const CreatureInput& input);  ///< to jump again, to pick something up or to strike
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

    void StopAtCeiling(float dt);
    void FlyByStick(float dt, Anim::Id landing);
    bool LeaveIfDashJumpHasLanded(const CreatureInput& input);
    void LeapFree(float dt);

    // ---- Ways onto what is held or stood on: CreatureStates_Approach.cpp --------------------------------------------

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

    // ---- The dash: CreatureStates_Dash.cpp --------------------------------------------------------------------------

    Handler StateDash, StateDashFall, StateDashBump, StateDashUTurnStart, StateDashUTurnEnd;
    bool    LeaveIfDashIsStopped();
    bool    RunsIntoWall(float cosine) const;  ///< its way and the wall's normal have a smaller one
    bool    WantsDashUTurn() const;
    void    PlayDashRunAnim(const CreatureInput& input);
    void    SetDashAnimSpeed();
    void    PlayDashSounds();
    void    StopDashGroundSound();
    void    FeelImpact(Vibration pattern);

    struct DashRun {
        float                    TakeOffEnd = 0;  ///< time of the state
        float                    SinceAsked = 0;  ///< seconds since he was last asked to dash
        std::optional<Sound::Id> GroundSound;     ///< that plays
    } Dash;

    // ---- Strikes, and standing by the water: CreatureStates_Punch.cpp -----------------------------------------------

    Handler StatePunch, StateFishingWait;
    bool    WantsPunch(const CreatureInput& input) const;

    // A strike with the fist or a stick is for the foe in reach, wherever he looked before: he turns to it, and follows it
    // until the strike ends. When none is, it is for one who stands a step too far, and begins with that step. To an enemy that
    // is after him he turns from farther off, too. Who steers away from all of them strikes where he steers.
    void BeginStrike(const CreatureInput& input, const StrikeBall& ball);
    bool GoForFoe(float dt);  ///< true while it moves him
    void EndStrike();
    bool HasFoeInReach() const;     ///< one who attacks him, or whom his fist reaches without a step
    bool IsAttackerNear() const;    ///< a few steps away
    bool IsAttackerAround() const;  ///< the same, also behind him
    bool IsBeatenFoeInReach() const;

    HandleTo<Creatures_G> Foe;
    float                 NearEnough   = 0;      ///< from there he takes no step towards it
    bool                  IsPunchHeard = false;  ///< the thud of this strike

    // ---- Being hurt: CreatureStates_Hurt.cpp ------------------------------------------------------------------------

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
    bool IsHeldByTrap(float dt);
    void LandAfterImpact();
    void RecoverFromImpact();
    void PayForDrop();
    void LeapOutOfWater();
    void LeapTowardsBank();

    struct HurtRun {
        bool  Burns        = false;
        float FireStartEnd = 0;      ///< of a run on fire: time of the state
        bool  IsFading     = false;  ///< the picture is
    } Hurt;

    // ---- An enemy is hit: CreatureStates_Defeat.cpp -----------------------------------------------------------------

    Handler StateImpactEnemies, StateImpactEjectEnemies, StateDazed, StateDeathEnemies;
    bool    IsHitByPlayer() const;

    struct EjectRun {
        bool  ByStick     = false;  ///< and not by a fist
        bool  AsksForMore = false;  ///< he who struck it is told what to do next; also while it is dazed
        float Vanished    = 0;      ///< 0 to 1
    } Eject;

    // ---- Drowning, dying and coming back: CreatureStates_Death.cpp --------------------------------------------------

    Handler StateDrown, StateDeathBlur, StateDeathEnd, StateCheckpoint;
    void    ComeBack();  ///< at the checkpoint, with the picture and the level around it

    struct LossRun {
        bool IsFading = false;  ///< the picture is
        bool IsBack   = false;
    } Loss;

    // ---- Carrying: CreatureStates_Carry.cpp -------------------------------------------------------------------------

    Handler StateCarryStart, StateCarryPickUp, StateCarryEnd, StateCarryEndBack, StateCarryEndDrop, StateCarryWalk, StateCarryWait,
        StateCarryUseStick, StateCarryHide;
    enum class CarryAction { PickUp, Release, Keep };
    CarryAction  CheckCarryAction(const CreatureInput& input);
    IT_Carrying* FindThingToTake() const;
    Anim::Id     GetCarryWaitAnim() const;
    State        GetCarryRestState() const;
    bool         IsPlayerCarrying(CarryKind kind) const;
    bool         WantsStickUse(const CreatureInput& input) const;
    void         ExplainLoad(const CreatureInput& input) const;
    IT_Carrying* EnterWithLoad();
    void         StandWithLoad(float dt);
    void         WalkWithLoad(float dt, const CreatureInput& input);
    void         WadeWithLoad(float dt, const CreatureInput& input);
    void         SkidWithLoad(float dt, const CreatureInput& input, bool wasSkidding);
    void         StrikeWithStick(float reach);

    bool LeaveLoadIf(bool condition, State next);  ///< throws the load when it leaves
    bool LeaveIfPuttingDown(const CreatureInput& input);
    void ThrowAtOther(const CreatureInput& input);
    bool LeaveIfLoadHasLeftWorld();
    bool LeaveIfDroppingTooFar();
    bool LeaveIfHurtWithLoad();
    bool LeaveIfHitWithLoad();  ///< hurt, or hit by the player

    struct CarryRun {
        float BackStepTime = 0;  ///< seconds that it has stepped back for room
        Vec3f Ahead;             ///< where it looked when it began to
        float Friction     = 0;  ///< of a skid: takes hold by and by
        bool  IsSkidding   = false;
        float TurnTime     = 0;      ///< seconds left in which it turns smoothly
        float HiddenFrom   = 0;      ///< time of the state at which it has crept under its load
        bool  IsStickSpent = false;  ///< it has struck a trap
    } Carry;

    // ---- Flying with what is carried: CreatureStates_Fly.cpp --------------------------------------------------------

    Handler StateFly, StateFlyLand;
    bool    CanFlyWithObject() const;
    void    StepFlight(float dt);

    struct FlightRun {
        Vec3f Place;               ///< where it was a while ago
        float SincePlace = 0;      ///< seconds
        bool  IsLifted   = false;  ///< by rising air, and still rises
    } Flight;

    // ---- Walking on a ball: CreatureStates_Ball.cpp -----------------------------------------------------------------

    Handler StateLandBall, StateLandBallEnd, StateBallWalking;
    bool    FindBallToLand();
    void    HoldOnToBall(const IT_BallWalkMove_G& ball);
    void    StandOnBall(const IT_BallWalkMove_G& ball);

    IT_BallWalkMove_G* StayOnBall();

    // ---- On a raft: CreatureStates_Raft.cpp -------------------------------------------------------------------------

    Handler StateRaft, StateRaftFrappe, StateRaftExitJump, StateRaftExitDoubleJump;
    void    SitOnRaft(float dt);
    void    PlayPaddleAnim(const V_RaftMove& raft, const CreatureInput& input);
    void    StrikeWithPaddle();
    void    BeginRaftJump(Tuning height, Tuning length, Tuning speed, Anim::Id anim);
    void    FlyOffRaft(float dt, const CreatureInput& input, Anim::Id landing);

    // ---- Seen and caught by humans: CreatureStates_Caught.cpp -------------------------------------------------------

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
        Vec3f            Shoulder;             ///< way from his chest to where the camera stands
        Vec3f            Way{};                ///< unit, from the hand: first to his chest, then to the camera; at last where he is flung
        bool             IsHeroShown = false;  ///< the second shot has begun
        int              Swings      = 0;      ///< of the stick
        bool             SwungRight  = false;  ///< the last time
    } Catcher;

    // ---- Bumpers: CreatureStates_Bumper.cpp -------------------------------------------------------------------------

    Handler    StateBumpersLink, StateBumpersEject, StateBumpersJump, StateBumpersCancel;
    bool       StandsOnBumper() const;                          ///< or has just come down on it
    bool       IsHeldByAnother(const IT_Bumper& bumper) const;  ///< it throws one after the other
    IT_Bumper* FindBumperUnder(const CreatureInput& input) const;
    bool       LeaveIfOnBumper(const CreatureInput& input);
    IT_Bumper* StayWithBumper();
    void       TrackBumperAnchor(bool takeSpeed = false);
    void       LaunchFromBumper(const IT_Bumper& bumper);
    void       TurnToWayOn();

    struct BumperLink {
        HandleTo<IT_Bumper> Agent;
        float               Compression = 0;      ///< share of the loading time for which the action was held
        bool                RunsOn      = false;  ///< with the key that he held when it threw him
    } Bumper;

    // ---- Gliding down slides: CreatureStates_Glide.cpp --------------------------------------------------------------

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
        float KnockedAt = -1;     ///< time of the state
        float HeldTime  = 0;      ///< seconds that he has lain before something
        int   Hops      = 0;      ///< in a row, each as soon as he was down
        bool  IsSlow    = false;  ///< the slide that was found last
        bool  IsLeap    = false;  ///< he is in the air since he wanted to be
    } Slide;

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
    Vec3f      FlyOn(const Vec3f& velocity);
    bool       HasPitBelow(const Vec3f& down, const Vec3f& way) const;
    bool       HasPitNear(const Vec3f& place, float radius) const;
    void       StepGlide(float dt, GlideStick stick, bool dashes, const Vec3f& slope);
    Anim::Id   ChooseGlideAnim(GlideStick stick, bool dashes);
    void       ShowGlide(float dt, Anim::Id anim);
    void       RaiseGlideSpray(float dt);
    void       PlayGlideSound();
    void       KnockOnSlide();
    bool       IsStoppedByStep(float dt);
    bool       HasStepAhead();
    void       TumbleOverStep();
    void       LoseSlide(float dt, const CreatureInput& input);
    void       JumpOffSlide();
    void       CountHops(bool hasPaused);
    void       LandOnSlide(float dt, const CreatureInput& input);
    void       FlyOverSlide(float dt);

    // ---- Jump points: CreatureStates_JumpPoint.cpp ------------------------------------------------------------------

    Handler StateLandPointJump, StateLandPointJumpJump, StateLandPointJumpJumpEnd, StateWaitPointJump, StateJumpPointJump;
    Vec3f   GetPerchPosition() const;
    bool    LeavePerchIf(bool condition, State next);
    bool    StayWithPerch();
    void    TurnOnPerch();

    // ---- Ropes: CreatureStates_Rope.cpp -----------------------------------------------------------------------------

    Handler StateLandRope, StateLandRopeJumpEnd, StateLandRopeJump, StateAggripRope, StateUpAggripRope, StateWaitRope, StateUTurnRope,
        StateWalkRope, StateJumpRope, StateFallAggripRope;
    RopePoint    GetRopePoint() const;
    Vec3f        GetRopeStand() const;  ///< where the feet belong
    void         SnapToRope() { Teleport(GetRopeStand()); }
    void         FaceAlong(const Vec3f& direction);  ///< at once
    void         FaceAlongRope(bool reverse = false);
    void         FaceAcrossRope();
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

    // ---- Beams: CreatureStates_Beam.cpp -----------------------------------------------------------------------------

    Handler StateLandBeamRun, StateLandBeamRunJumpEnd, StateLandBeamRunJump, StateWaitBeamRun, StateWalkBeamRun, StateJumpBeamRun,
        StateUTurnBeamRun;
    void UpdateBeamNormal();
    void BeginOnBeam(Anim::Id anim);
    void StandOnBeam();
    bool LeaveIfJumpingOffBeam(const CreatureInput& input);
    bool LeaveIfHoppingOffBeam();

    // ---- Ledges and poles: CreatureStates_Ledge.cpp -----------------------------------------------------------------

    Handler StateGrab, StateClimb, StatePoleGrab, StatePoleLoop, StatePoleJump, StatePoleTurn;
    /// The catch action must be held, or have been pressed less than so many seconds ago.
    bool TryGrabPole(const CreatureInput& input, float limit = 0.3f);
    void HoldOnPole();

    struct PoleHold {
        Vec3f Place;
        bool  WantsJump = false;  ///< and will when the swing allows it
    } Pole;

    // ---- Climbing walls: CreatureStates_Wall.cpp --------------------------------------------------------------------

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

    struct WallHold {
        Vec3f Point;  ///< that he holds
        Vec3f WayIn;  ///< into the wall
    } Wall;

    // ---- Slippery and sticky ground: CreatureStates_Skid.cpp --------------------------------------------------------

    Handler StateSkidWait, StateSkidRun, StateSkidJump, StateSkidDoubleJump, StateStickyWait, StateStickyRun, StateStickyJumpTry;
    bool    CanSkid() const;
    bool    CanStick() const;
    void    StepSkid(float dt, const Vec3f& push);
    void    StepSkidInAir(float dt);
    void    AwaitSkidLanding();
    bool    LeaveIfSkidJumping(const CreatureInput& input);

    // ---- Sniffing, and waiting for a cut-scene: CreatureStates_Smell.cpp --------------------------------------------

    Handler StateSmelloSearch, StateWaitRtc;
    bool    WantsSmellSearch(const CreatureInput& input) const;
    /// Also when he was asked for it while he still ran.
    bool StartsSmellSearch(const CreatureInput& input) const;
    /// Keeps it in mind for a moment, and tells whoever asks in vain what the nose needs.
    void HearSniffWish(float dt, const CreatureInput& input);
    /// He stays as he stands there, and only his head joins in.
    void SniffOnPerch(bool wants);

    float SniffWish      = 0;  ///< seconds for which a press of the button still counts
    bool  SniffsOnPerch  = false;
    bool  SniffIsOver    = false;  ///< he steers on, though he still holds the button
    bool  FallsIntoScene = false;  ///< it took him out of a jump

    // ---- Enemies notice and attack: CreatureStates_Attack.cpp -------------------------------------------------------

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

    struct AttackRun {
        float StartEnd = 0;  ///< time of the state at which its start, or its alarm, is over
        float StaysUp  = 0;  ///< seconds, before a charge, for which it stays reared up
        Vec3f Way;           ///< unit, of a leap or a charge
        float SlideLength = 0;
        bool  HasAlarmed  = false;
        bool  IsOff       = false;
        bool  HasStopped  = false;  ///< and turned round
    } Attack;

    // ---- Surprised guards and throwers: CreatureStates_Guard.cpp ----------------------------------------------------

    Handler StateSurprisedByAnimal, StateSurprisedByAnimalTurn, StateSurprisedByAnimalEnd, StateSurprisedByAnimalCaught,
        StateSurprisedByAnimalCaughtEnd, StateSurpriseThrowingGuard, StatePrepareThrowingGuard, StateShootThrowingGuard,
        StateTauntThrowingGuard;
    /// How they all begin and end. Null when the state has nothing more to do: it is left, or there is no hero.
    PlayerMove_G* KeepHeroInMind();
    void          StandAtGuard(float dt);
    bool          RunUpToHero(float dt, const PlayerMove_G& hero);
    void          PlayAtPost(float dt, Anim::Id anim, State next);

    // ---- Stations of mini-games: CreatureStates_Stations.cpp --------------------------------------------------------

    Handler StateSemaphoreInit, StateSemaphoreCore, StateShootTargetInit, StatePushLiftStart, StatePushLiftCurrent, StatePushLiftEnd,
        StateControlPanelWait, StateControlPanelStrafLeft, StateControlPanelStrafRight, StateControlPanelActionLeft,
        StateControlPanelActionRight, StateStaticWait, StateStaticAction;
    // The side is -1 for the left, 1 for the right.
    void StepAlongPanel(float dt, int side, Anim::Id anim);
    void WorkPanelSwitch(int side, Anim::Id anim);

    float PushToLiftEnd = 0;  ///< time of the state

    // ---- Hiding enemies and traps: CreatureStates_Hiding.cpp --------------------------------------------------------

    Handler StateHideWait, StateHideRattle, StateHideAttack, StateHideAttackEnd, StateHideDeath, StateHideDeathAnim, StateTapetteAttack;
    bool    LeaveIfBombed() { return LeaveIf(MoveFlags.Has(MoveFlag::BombHit), State::HideDeathAnim); }
    bool    CanSnatch() const;
    void    StowLoot();
    void    BurstHidingPlace();
    bool    GiveLootBack();

    struct HidingRun {
        float DucksUntil   = 0;  ///< from a blow: time of the state
        float NextLoot     = 0;  ///< seconds until it flies out
        bool  HasTakenBomb = false;
    } Hiding;

private:
    // ---- The table of all of them: CreatureStates_Table.cpp ---------------------------------------------------------

    struct StateTable;
    friend const CreatureStateInfo& GetStateInfo(State state);

    void RunHandler(State state, float dt, const CreatureInput& input) override;

    float LastStateTime = 0;  ///< seconds that the state before this one ran
    void  ResetFields() override;
};
