#pragma once

#include "Base/FlagSet.h"

#include <cstdint>
#include <string_view>

// clang-format off
/// What a creature is doing. Cut-scenes and missions pass these as numbers: the order is fixed.
enum class State : int32_t {
    Init, InvalidState, Wait, Inactive, TeleportFall, UTurnByCommand, WaitRtc, Walk, Run, RunEnd, Fall, NearFall,
    RunUTurnStart, RunUTurnEnd, Repulsed,
    Dash, DashFall, DashBump, DashUTurnStart, DashUTurnEnd,
    Jump, DashJump, DegagJump, DoubleJump,
    Impact, ImpactEnemies, ImpactEjectEnemies, ImpactHide, ImpactWater, DeathEnemies, Dazed, SeenByHuman,
    CaughtByHuman, ReleasedByDog, ImpactFall, FireRun,
    SurprisedByAnimal, SurprisedByAnimalTurn, SurprisedByAnimalEnd, SurprisedByAnimalCaught,
    SurprisedByAnimalCaughtEnd,
    SurpriseThrowingGuard, PrepareThrowingGuard, ShootThrowingGuard, TauntThrowingGuard,
    CarryStart, CarryPickUp, CarryEnd, CarryEndBack, CarryEndDrop, CarryWalk, CarryWait, CarryUseStick, CarryHide,
    LandBall, LandBallEnd, BallWalking,
    LandRope, LandRopeJumpEnd, LandRopeJump, AggripRope, UpAggripRope, WaitRope, UTurnRope, WalkRope, JumpRope,
    FallAggripRope,
    FlyLand, Fly,
    LandBeamRun, LandBeamRunJumpEnd, LandBeamRunJump, WaitBeamRun, WalkBeamRun, JumpBeamRun, UTurnBeamRun,
    GlisMove, GlisMoveImpact, GlisMoveOnObject, GlisJump,
    LandPointJump, LandPointJumpJump, LandPointJumpJumpEnd, WaitPointJump, JumpPointJump,
    Grab, Climb, PoleGrab, PoleLoop, PoleJump, PoleTurn,
    WallClimbWait, WallClimbMove, WallClimbGetUp, WallClimbGetDown, WallClimbLand,
    Notice, NearAttack, AttackSuccess, AttackThrow, AttackBounce, AttackCharge, AttackThief, AttackChargeImpact,
    AttackChargeSlide,
    HideWait, HideRattle, HideAttack, HideAttackEnd, HideDeath, HideDeathAnim, TapetteAttack,
    Punch,
    SkidWait, SkidRun, SkidJump, SkidDoubleJump, StickyWait, StickyRun, StickyJumpTry,
    SemaphoreInit, SemaphoreCore, PushLiftStart, PushLiftEnd, PushLiftCurrent,
    Raft, RaftFrappe, RaftExitJump, RaftExitDoubleJump,
    BumpersLink, BumpersEject, BumpersJump, BumpersCancel,
    ShootTargetInit, Drown,
    ControlPanelWait, ControlPanelStrafLeft, ControlPanelStrafRight, ControlPanelActionLeft,
    ControlPanelActionRight,
    FishingWait, StaticWait, StaticAction, SmelloSearch, Checkpoint, DeathBlur, DeathEnd,
    Count
};
// clang-format on

enum class StateFlag : uint32_t {
    NoControl      = 0x1,  ///< the pad is not read, and events of the level wait
    NeedsNoGround  = 0x2,  ///< runs with nothing below the creature, too
    Jumping        = 0x20,
    OnRope         = 0x40,  ///< on a rope or a beam
    OnPole         = 0x80,
    TurnsOnRope    = 0x100,
    Gliding        = 0x200,
    OnRaft         = 0x400,
    OnJumpPoint    = 0x800,
    Unseen         = 0x1000,   ///< no human spots the player
    Surprised      = 0x2000,   ///< a guard that has seen the player
    Throwing       = 0x4000,   ///< a guard that throws things at the player
    NeverStuck     = 0x8000,   ///< standing still in the air is no reason to jump free
    CatchesNothing = 0x10000,  ///< no bumper, rope or jump point takes the player
    NoLookAround   = 0x20000,
    UsesCarried    = 0x40000,
    FollowsSlope   = 0x80000,   ///< the posture does
    Landing        = 0x100000,  ///< on a rope, beam or jump point
    BeingHit       = 0x200000,
    Locked         = 0x400000,  ///< SetStateIfUnlocked does not leave it
    OnBeam         = 0x800000,
    AtPanel        = 0x1000000,
};

/// One row of the table of states, which lies with the mover.
struct CreatureStateInfo {
    std::string_view   Name;
    FlagSet<StateFlag> Flags;
};

/// What is no state counts as State::InvalidState.
const CreatureStateInfo& GetStateInfo(State state);
