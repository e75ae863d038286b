// The table of states: the name by which scripts call each one, what holds while it lasts, and who runs it.

#include "Movement/CreatureStates_G.h"

#include "Base/EnumTable.h"

// Ties each state to its handler, its name and its flags, so that a state is described in one row
// and nowhere else in this code. GetStateInfo reads the description and RunHandler calls the
// handler, both after passing the state through ToKnownState. The table is constant and shared by
// all creatures; whatever changes while a state lasts is kept in the creature itself. A new state
// needs a row here with a handler of the common signature. Flags that several rows share are
// gathered in named sets above the rows, so changing one of those sets changes every row built on
// it.
struct CreatureStates_G::StateTable {
    using enum State;
    using enum StateFlag;
    using Move = CreatureStates_G;

    // What a row holds beside its key. In the row of WalkRope, the state comes first and finds the
    // entry, StateWalkRope goes into Run, and "WALKROPE" with OnRope and NoLookAround goes into
    // Info. The fields are filled in the order they are declared, so they can't be swapped without
    // rewriting the rows.
    struct Entry {
        // Points to a member function and carries no object; RunHandler supplies the creature when
        // it calls. All handlers therefore take the same dt and input, even those that use
        // neither, and one with another signature won't compile here. The call is made without a
        // test for null, so a row must name a real handler.
        Handler Move::*   Run;
        // The name is written out because it can't be derived from the enumerator: RaftFrappe is
        // "RAFT_FRAPPE", but RaftExitJump is "RAFTEXITJUMP" without a break. Scripts use this
        // spelling, so a state may be renamed in the code while its text has to stay. Empty braces
        // mean that no flag holds, not that the flags are unknown.
        CreatureStateInfo Info;
    };

    // Shared by nine rows, from Impact to ImpactFall, three of which add more to it: SeenByHuman,
    // CaughtByHuman and ReleasedByDog. A few states that sound alike stand apart on purpose of
    // their flags: ImpactWater lacks CatchesNothing, Dazed has BeingHit alone, and FireRun has
    // neither Unseen nor NoLookAround. A flag added here doesn't reach those three, and they have
    // to be looked at separately.
    static constexpr FlagSet<StateFlag> Hurt{ Unseen, CatchesNothing, NoLookAround, BeingHit };
    // The base for TeleportFall, Drown and the set below. It has neither Unseen nor BeingHit, so a
    // row that needs one must add it, as Drown does with Unseen. Inactive isn't built on it and
    // has NoControl alone, so it isn't Locked.
    static constexpr FlagSet<StateFlag> OutOfPlay{ NoControl, CatchesNothing, NoLookAround, Locked };
    // Seven flags in all, the four above and three more, used by Checkpoint, DeathBlur and
    // DeathEnd. It has to stand below OutOfPlay, which it reads. The second set is named in full
    // because a bare list in braces can't stand beside the operator. TeleportFall comes to the
    // same flags without Unseen, while Drown has Unseen but still needs ground and can count as
    // stuck. DeathEnemies, in spite of its name, is built on Hurt and not on this.
    static constexpr FlagSet<StateFlag> Dying = OutOfPlay | FlagSet<StateFlag>{ NeedsNoGround, Unseen, NeverStuck };

    // clang-format off
    static constexpr EnumTable<State, Entry> Rows{
        { Init,               &Move::StateInit,               { "INIT",               {} } },
        { InvalidState,       &Move::StateInvalidState,       { "INVALIDSTATE",       {} } },
        { Wait,               &Move::StateWait,               { "WAIT",               FollowsSlope } },
        { Inactive,           &Move::StateInactive,           { "INACTIVE",           NoControl } },
        { TeleportFall,       &Move::StateTeleportFall,       { "TELEPORTFALL",       OutOfPlay | NeedsNoGround | NeverStuck } },
        { UTurnByCommand,     &Move::StateUTurnByCommand,     { "UTURNBYCOMMAND",     {} } },
        { WaitRtc,            &Move::StateWaitRtc,            { "WAITRTC",            { NeedsNoGround, NeverStuck, CatchesNothing, NoLookAround } } },
        { Walk,               &Move::StateWalk,               { "WALK",               FollowsSlope } },
        { Run,                &Move::StateRun,                { "RUN",                FollowsSlope } },
        { RunEnd,             &Move::StateRunEnd,             { "RUNEND",             FollowsSlope } },
        { Fall,               &Move::StateFall,               { "FALL",               {} } },
        { NearFall,           &Move::StateNearFall,           { "NEARFALL",           {} } },
        { RunUTurnStart,      &Move::StateRunUTurnStart,      { "RUNUTURNSTART",      {} } },
        { RunUTurnEnd,        &Move::StateRunUTurnEnd,        { "RUNUTURNEND",        {} } },
        { Repulsed,           &Move::StateRepulsed,           { "REPULSED",           {} } },
        { Dash,               &Move::StateDash,               { "DASH",               FollowsSlope } },
        { DashFall,           &Move::StateDashFall,           { "DASHFALL",           {} } },
        { DashBump,           &Move::StateDashBump,           { "DASHBUMP",           {} } },
        { DashUTurnStart,     &Move::StateDashUTurnStart,     { "DASHUTURNSTART",     {} } },
        { DashUTurnEnd,       &Move::StateDashUTurnEnd,       { "DASHUTURNEND",       {} } },
        { Jump,               &Move::StateJump,               { "JUMP",               Jumping } },
        { DashJump,           &Move::StateDashJump,           { "DASHJUMP",           Jumping } },
        { DegagJump,          &Move::StateDegagJump,          { "DEGAGJUMP",          { Jumping, NeverStuck } } },
        { DoubleJump,         &Move::StateDoubleJump,         { "DOUBLEJUMP",         Jumping } },
        { Impact,             &Move::StateImpact,             { "IMPACT",             Hurt } },
        { ImpactEnemies,      &Move::StateImpactEnemies,      { "IMPACTENEMIES",      Hurt } },
        { ImpactEjectEnemies, &Move::StateImpactEjectEnemies, { "IMPACTEJECTENEMIES", Hurt } },
        { ImpactHide,         &Move::StateImpactHide,         { "IMPACTHIDE",         Hurt } },
        { ImpactWater,        &Move::StateImpactWater,        { "IMPACTWATER",        { Unseen, NoLookAround, BeingHit } } },
        { DeathEnemies,       &Move::StateDeathEnemies,       { "DEATHENEMIES",       Hurt } },
        { Dazed,              &Move::StateDazed,              { "DAZED",              BeingHit } },
        { SeenByHuman,        &Move::StateSeenByHuman,        { "SEENBYHUMAN",        Hurt | NoControl | NeverStuck | Locked } },
        { CaughtByHuman,      &Move::StateCaughtByHuman,      { "CAUGHTBYHUMAN",      Hurt | NeverStuck } },
        { ReleasedByDog,      &Move::StateReleasedByDog,      { "RELEASEDBYDOG",      Hurt | NeverStuck } },
        { ImpactFall,         &Move::StateImpactFall,         { "IMPACTFALL",         Hurt } },
        { FireRun,            &Move::StateFireRun,            { "FIRERUN",            { CatchesNothing, BeingHit } } },
        { SurprisedByAnimal,  &Move::StateSurprisedByAnimal,  { "SURPRISEDBYANIMAL",  Surprised } },
        { SurprisedByAnimalTurn, &Move::StateSurprisedByAnimalTurn, { "SURPRISEDBYANIMALTURN", Surprised } },
        { SurprisedByAnimalEnd, &Move::StateSurprisedByAnimalEnd, { "SURPRISEDBYANIMALEND", {} } },
        { SurprisedByAnimalCaught, &Move::StateSurprisedByAnimalCaught, { "SURPRISEDBYANIMALCAUGHT", Surprised } },
        { SurprisedByAnimalCaughtEnd, &Move::StateSurprisedByAnimalCaughtEnd, { "SURPRISEDBYANIMALCAUGHTEND", {} } },
        { SurpriseThrowingGuard, &Move::StateSurpriseThrowingGuard, { "SURPRISETHROWINGGUARD", Throwing } },
        { PrepareThrowingGuard, &Move::StatePrepareThrowingGuard, { "PREPARETHROWINGGUARD", Throwing } },
        { ShootThrowingGuard, &Move::StateShootThrowingGuard, { "SHOOTTHROWINGGUARD", Throwing } },
        { TauntThrowingGuard, &Move::StateTauntThrowingGuard, { "TAUNTTHROWINGGUARD", Throwing } },
        { CarryStart,         &Move::StateCarryStart,         { "CARRYSTART",         CatchesNothing } },
        { CarryPickUp,        &Move::StateCarryPickUp,        { "CARRYPICKUP",        CatchesNothing } },
        { CarryEnd,           &Move::StateCarryEnd,           { "CARRYEND",           CatchesNothing } },
        { CarryEndBack,       &Move::StateCarryEndBack,       { "CARRYENDBACK",       CatchesNothing } },
        { CarryEndDrop,       &Move::StateCarryEndDrop,       { "CARRYENDDROP",       CatchesNothing } },
        { CarryWalk,          &Move::StateCarryWalk,          { "CARRYWALK",          { CatchesNothing, FollowsSlope } } },
        { CarryWait,          &Move::StateCarryWait,          { "CARRYWAIT",          { CatchesNothing, FollowsSlope } } },
        { CarryUseStick,      &Move::StateCarryUseStick,      { "CARRYUSESTICK",      { CatchesNothing, NoLookAround, UsesCarried } } },
        { CarryHide,          &Move::StateCarryHide,          { "CARRYHIDE",          { Unseen, CatchesNothing } } },
        { LandBall,           &Move::StateLandBall,           { "LANDBALL",           { NeverStuck, NoLookAround } } },
        { LandBallEnd,        &Move::StateLandBallEnd,        { "LANDBALLEND",        { NeverStuck, NoLookAround } } },
        { BallWalking,        &Move::StateBallWalking,        { "BALLWALKING",        NeverStuck } },
        { LandRope,           &Move::StateLandRope,           { "LANDROPE",           { NoLookAround, Landing } } },
        { LandRopeJumpEnd,    &Move::StateLandRopeJumpEnd,    { "LANDROPEJUMPEND",    { OnRope, NoLookAround, Landing } } },
        { LandRopeJump,       &Move::StateLandRopeJump,       { "LANDROPEJUMP",       { NoLookAround, Landing } } },
        { AggripRope,         &Move::StateAggripRope,         { "AGGRIPROPE",         { OnRope, NoLookAround } } },
        { UpAggripRope,       &Move::StateUpAggripRope,       { "UPAGGRIPROPE",       { OnRope, NoLookAround } } },
        { WaitRope,           &Move::StateWaitRope,           { "WAITROPE",           { OnRope, NoLookAround } } },
        { UTurnRope,          &Move::StateUTurnRope,          { "UTURNROPE",          { OnRope, TurnsOnRope, NoLookAround } } },
        { WalkRope,           &Move::StateWalkRope,           { "WALKROPE",           { OnRope, NoLookAround } } },
        { JumpRope,           &Move::StateJumpRope,           { "JUMPROPE",           { Jumping, NoLookAround } } },
        { FallAggripRope,     &Move::StateFallAggripRope,     { "FALLAGGRIPROPE",     { OnRope, NoLookAround } } },
        { FlyLand,            &Move::StateFlyLand,            { "FLYLAND",            {} } },
        { Fly,                &Move::StateFly,                { "FLY",                {} } },
        { LandBeamRun,        &Move::StateLandBeamRun,        { "LANDBEAMRUN",        { NoLookAround, Landing } } },
        { LandBeamRunJumpEnd, &Move::StateLandBeamRunJumpEnd, { "LANDBEAMRUNJUMPEND", { NoLookAround, Landing } } },
        { LandBeamRunJump,    &Move::StateLandBeamRunJump,    { "LANDBEAMRUNJUMP",    { NoLookAround, Landing } } },
        { WaitBeamRun,        &Move::StateWaitBeamRun,        { "WAITBEAMRUN",        { OnRope, NoLookAround, OnBeam } } },
        { WalkBeamRun,        &Move::StateWalkBeamRun,        { "WALKBEAMRUN",        { OnRope, NoLookAround, OnBeam } } },
        { JumpBeamRun,        &Move::StateJumpBeamRun,        { "JUMPBEAMRUN",        { Jumping, NoLookAround } } },
        { UTurnBeamRun,       &Move::StateUTurnBeamRun,       { "UTURNBEAMRUN",       { OnRope, TurnsOnRope, NoLookAround, OnBeam } } },
        { GlisMove,           &Move::StateGlisMove,           { "GLISMOVE",           { Gliding, NoLookAround } } },
        { GlisMoveImpact,     &Move::StateGlisMoveImpact,     { "GLISMOVEIMPACT",     { Gliding, NoLookAround } } },
        { GlisMoveOnObject,   &Move::StateGlisMoveOnObject,   { "GLISMOVEONOBJECT",   { Gliding, NoLookAround } } },
        { GlisJump,           &Move::StateGlisJump,           { "GLISJUMP",           { Jumping, Gliding, NoLookAround } } },
        { LandPointJump,      &Move::StateLandPointJump,      { "LANDPOINTJUMP",      { NoLookAround, Landing } } },
        { LandPointJumpJump,  &Move::StateLandPointJumpJump,  { "LANDPOINTJUMPJUMP",  { NoLookAround, Landing } } },
        { LandPointJumpJumpEnd, &Move::StateLandPointJumpJumpEnd, { "LANDPOINTJUMPJUMPEND", { OnJumpPoint, NoLookAround, Landing } } },
        { WaitPointJump,      &Move::StateWaitPointJump,      { "WAITPOINTJUMP",      { OnJumpPoint, NoLookAround } } },
        { JumpPointJump,      &Move::StateJumpPointJump,      { "JUMPPOINTJUMP",      { Jumping, NoLookAround } } },
        { Grab,               &Move::StateGrab,               { "GRAB",               NoLookAround } },
        { Climb,              &Move::StateClimb,              { "CLIMB",              NoLookAround } },
        { PoleGrab,           &Move::StatePoleGrab,           { "POLEGRAB",           { OnPole, NoLookAround } } },
        { PoleLoop,           &Move::StatePoleLoop,           { "POLELOOP",           { OnPole, NoLookAround } } },
        { PoleJump,           &Move::StatePoleJump,           { "POLEJUMP",           { Jumping, OnPole, NoLookAround } } },
        { PoleTurn,           &Move::StatePoleTurn,           { "POLETURN",           { OnPole, NoLookAround } } },
        { WallClimbWait,      &Move::StateWallClimbWait,      { "WALLCLIMBWAIT",      {} } },
        { WallClimbMove,      &Move::StateWallClimbMove,      { "WALLCLIMBMOVE",      {} } },
        { WallClimbGetUp,     &Move::StateWallClimbGetUp,     { "WALLCLIMBGETUP",     {} } },
        { WallClimbGetDown,   &Move::StateWallClimbGetDown,   { "WALLCLIMBGETDOWN",   {} } },
        { WallClimbLand,      &Move::StateWallClimbLand,      { "WALLCLIMBLAND",      {} } },
        { Notice,             &Move::StateNotice,             { "NOTICE",             {} } },
        { NearAttack,         &Move::StateNearAttack,         { "NEARATTACK",         {} } },
        { AttackSuccess,      &Move::StateAttackSuccess,      { "ATTACKSUCCESS",      {} } },
        { AttackThrow,        &Move::StateAttackThrow,        { "ATTACKTHROW",        {} } },
        { AttackBounce,       &Move::StateAttackBounce,       { "ATTACKBOUNCE",       {} } },
        { AttackCharge,       &Move::StateAttackCharge,       { "ATTACKCHARGE",       {} } },
        { AttackThief,        &Move::StateAttackThief,        { "ATTACKTHIEF",        {} } },
        { AttackChargeImpact, &Move::StateAttackChargeImpact, { "ATTACKCHARGEIMPACT", {} } },
        { AttackChargeSlide,  &Move::StateAttackChargeSlide,  { "ATTACKCHARGESLIDE",  {} } },
        { HideWait,           &Move::StateHideWait,           { "HIDEWAIT",           {} } },
        { HideRattle,         &Move::StateHideRattle,         { "HIDERATTLE",         {} } },
        { HideAttack,         &Move::StateHideAttack,         { "HIDEATTACK",         {} } },
        { HideAttackEnd,      &Move::StateHideAttackEnd,      { "HIDEATTACKEND",      {} } },
        { HideDeath,          &Move::StateHideDeath,          { "HIDEDEATH",          {} } },
        { HideDeathAnim,      &Move::StateHideDeathAnim,      { "HIDEDEATHANIM",      {} } },
        { TapetteAttack,      &Move::StateTapetteAttack,      { "TAPETTEATTACK",      {} } },
        { Punch,              &Move::StatePunch,              { "PUNCH",              {} } },
        { SkidWait,           &Move::StateSkidWait,           { "SKIDWAIT",           {} } },
        { SkidRun,            &Move::StateSkidRun,            { "SKIDRUN",            {} } },
        { SkidJump,           &Move::StateSkidJump,           { "SKIDJUMP",           Jumping } },
        { SkidDoubleJump,     &Move::StateSkidDoubleJump,     { "SKIDDOUBLEJUMP",     Jumping } },
        { StickyWait,         &Move::StateStickyWait,         { "STICKYWAIT",         {} } },
        { StickyRun,          &Move::StateStickyRun,          { "STICKYRUN",          {} } },
        { StickyJumpTry,      &Move::StateStickyJumpTry,      { "STICKYJUMPTRY",      {} } },
        { SemaphoreInit,      &Move::StateSemaphoreInit,      { "SEMAPHORE_INIT",     {} } },
        { SemaphoreCore,      &Move::StateSemaphoreCore,      { "SEMAPHORE_CORE",     {} } },
        { PushLiftStart,      &Move::StatePushLiftStart,      { "PUSHLIFTSTART",      {} } },
        { PushLiftEnd,        &Move::StatePushLiftEnd,        { "PUSHLIFTEND",        {} } },
        { PushLiftCurrent,    &Move::StatePushLiftCurrent,    { "PUSHLIFTCURRENT",    {} } },
        { Raft,               &Move::StateRaft,               { "RAFT",               { OnRaft, NoLookAround } } },
        { RaftFrappe,         &Move::StateRaftFrappe,         { "RAFT_FRAPPE",        { OnRaft, NoLookAround } } },
        { RaftExitJump,       &Move::StateRaftExitJump,       { "RAFTEXITJUMP",       { Jumping, OnRaft, NoLookAround } } },
        { RaftExitDoubleJump, &Move::StateRaftExitDoubleJump, { "RAFTEXITDOUBLEJUMP", { OnRaft, NoLookAround } } },
        { BumpersLink,        &Move::StateBumpersLink,        { "BUMPERSLINK",        {} } },
        { BumpersEject,       &Move::StateBumpersEject,       { "BUMPERSEJECT",       {} } },
        { BumpersJump,        &Move::StateBumpersJump,        { "BUMPERSJUMP",        Jumping } },
        { BumpersCancel,      &Move::StateBumpersCancel,      { "BUMPERSCANCEL",      {} } },
        { ShootTargetInit,    &Move::StateShootTargetInit,    { "SHOOTTARGETINIT",    {} } },
        { Drown,              &Move::StateDrown,              { "DROWN",              OutOfPlay | Unseen } },
        { ControlPanelWait,   &Move::StateControlPanelWait,   { "CONTROLPANEL_WAIT",  AtPanel } },
        { ControlPanelStrafLeft, &Move::StateControlPanelStrafLeft, { "CONTROLPANEL_STRAF_LEFT", AtPanel } },
        { ControlPanelStrafRight, &Move::StateControlPanelStrafRight, { "CONTROLPANEL_STRAF_RIGHT", AtPanel } },
        { ControlPanelActionLeft, &Move::StateControlPanelActionLeft, { "CONTROLPANEL_ACTION_LEFT", AtPanel } },
        { ControlPanelActionRight, &Move::StateControlPanelActionRight, { "CONTROLPANEL_ACTION_RIGHT", AtPanel } },
        { FishingWait,        &Move::StateFishingWait,        { "FISHING_WAIT",       {} } },
        { StaticWait,         &Move::StateStaticWait,         { "STATIC_WAIT",        {} } },
        { StaticAction,       &Move::StateStaticAction,       { "STATIC_ACTION",      {} } },
        { SmelloSearch,       &Move::StateSmelloSearch,       { "SMELLOSEARCH",       { CatchesNothing, NoLookAround } } },
        { Checkpoint,         &Move::StateCheckpoint,         { "CHECKPOINT",         Dying } },
        { DeathBlur,          &Move::StateDeathBlur,          { "DEATHBLUR",          Dying } },
        { DeathEnd,           &Move::StateDeathEnd,           { "DEATHEND",           Dying } },
    };
    // clang-format on
};

// Needs no creature, so a state can be asked about before it is entered or after it has been left,
// as StateWaitRtc does with the previous one. The reference points into the constant table and
// stays valid for the whole run, so callers may keep it.
const CreatureStateInfo& GetStateInfo(State state)
{
    // The state goes through ToKnownState just as in RunHandler, so description and handler come
    // from the same row for any value. Ask for flags here and don't judge by the name:
    // RaftExitJump has Jumping, RaftExitDoubleJump doesn't. GlisJump, SkidJump and SkidDoubleJump
    // do have it, which is why FollowsJumpCurve has to rule them out one by one.
    return CreatureStates_G::StateTable::Rows[CreatureStates_G::ToKnownState(state)].Info;
}

// Entering, lasting and leaving all go through this one call, and the handler tells them apart by
// StateEntered and StateLeaving. That is why so many handlers test StateLeaving first: without it,
// a state on its way out would do a frame's work again. The state is passed in and not read here,
// so the caller decides whose handler runs.
void CreatureStates_G::RunHandler(State state, float dt, const CreatureInput& input)
{
    // Stored before the handler runs, so its leaving branch already finds the final time in
    // LastStateTime. A jump left after 0.6 seconds leaves 0.6 there for whatever follows, while
    // StateTime is free to count for the next state. In other frames LastStateTime keeps the
    // length of the state before.
    if (StateLeaving)
        LastStateTime = StateTime;
    (this->*StateTable::Rows[ToKnownState(state)].Run)(dt, input);
}
