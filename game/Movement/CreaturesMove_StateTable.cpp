// The table of states: the name by which scripts call each one, what holds while it lasts, and who runs it.

#include "Movement/CreaturesMove_G.h"

#include <algorithm>

// Ties each movement state to the function that runs it, its script name and its flags, all in one
// constant array. A State becomes an index into Rows, from which GetStateInfo and GetStateHandler
// read the two halves of the same row; FindStateByName goes the other way, from a name to a row
// and from its position to a State. The rows must therefore stand in the order of the State
// values. The assertion at the end checks only their number, so two swapped rows would still
// compile and give each state the other's handler and flags.
struct CreaturesMove_G::StateTable {
    using enum StateFlag;
    using Move = CreaturesMove_G;

    // One row holds all that the table knows of a state, so a new state needs one new row, at the
    // position of its State value. The flags may be written as {} for none, as a single flag, as a
    // list in braces, or as sets joined with |.
    struct Row {
        // A pointer to a member function, so it has to be called on a particular creature, with
        // the time step and the input. The same handler serves a state's whole life: it tells its
        // first and last calls from the others by StateEntered and StateLeaving, as the station
        // states do.
        StateHandler      Handler;
        // The name in here is what FindStateByName compares, so it must be unique and must not be
        // changed without the scripts that use it. It can't be derived from the handler's name:
        // StateRaftFrappe goes by RAFT_FRAPPE, with an underscore, but StateRaftExitJump by
        // RAFTEXITJUMP, without one.
        CreatureStateInfo Info;
    };

    // Shared by nine rows, so a flag added here reaches them all. Six use it as it is, while
    // SEENBYHUMAN, CAUGHTBYHUMAN and RELEASEDBYDOG add more to it. IMPACTWATER spells out its own
    // list because it leaves out CatchesNothing, and DAZED and FIRERUN also carry BeingHit without
    // the rest of the set, so a change meant for every hit state has to be made in those rows too.
    static constexpr FlagSet<StateFlag> Hurt{ Unseen, CatchesNothing, NoLookAround, BeingHit };
    // The common part of the states that take the creature out of the player's hands. TELEPORTFALL
    // and DROWN add their own flags to it, and Dying is built on it, so a change here reaches six
    // rows. INACTIVE is not among them: it has NoControl alone, and so lacks CatchesNothing,
    // NoLookAround and Locked.
    static constexpr FlagSet<StateFlag> OutOfPlay{ NoControl, CatchesNothing, NoLookAround, Locked };
    // Joins the four flags of OutOfPlay with three more, seven in all, for CHECKPOINT, DEATHBLUR
    // and DEATHEND. It must stay below OutOfPlay, whose value it needs while compiling. Two other
    // rows come close but differ on purpose of their flags: TELEPORTFALL has the same set without
    // Unseen, and DROWN has it without NeedsNoGround and NeverStuck, so neither can be replaced by
    // Dying without changing what holds in that state.
    static constexpr FlagSet<StateFlag> Dying = OutOfPlay | FlagSet<StateFlag>{ NeedsNoGround, Unseen, NeverStuck };

    // clang-format off
    static constexpr Row Rows[] = {
        { &Move::StateInit,                 { "INIT",                       {} } },
        { &Move::StateInvalidState,         { "INVALIDSTATE",               {} } },
        { &Move::StateWait,                 { "WAIT",                       FollowsSlope } },
        { &Move::StateInactive,             { "INACTIVE",                   NoControl } },
        { &Move::StateTeleportFall,         { "TELEPORTFALL",               OutOfPlay | NeedsNoGround | NeverStuck } },
        { &Move::StateUTurnByCommand,       { "UTURNBYCOMMAND",             {} } },
        { &Move::StateWaitRtc,              { "WAITRTC",                    { NeedsNoGround, NeverStuck, CatchesNothing, NoLookAround } } },
        { &Move::StateWalk,                 { "WALK",                       FollowsSlope } },
        { &Move::StateRun,                  { "RUN",                        FollowsSlope } },
        { &Move::StateRunEnd,               { "RUNEND",                     FollowsSlope } },
        { &Move::StateFall,                 { "FALL",                       {} } },
        { &Move::StateNearFall,             { "NEARFALL",                   {} } },
        { &Move::StateRunUTurnStart,        { "RUNUTURNSTART",              {} } },
        { &Move::StateRunUTurnEnd,          { "RUNUTURNEND",                {} } },
        { &Move::StateRepulsed,             { "REPULSED",                   {} } },
        { &Move::StateDash,                 { "DASH",                       FollowsSlope } },
        { &Move::StateDashFall,             { "DASHFALL",                   {} } },
        { &Move::StateDashBump,             { "DASHBUMP",                   {} } },
        { &Move::StateDashUTurnStart,       { "DASHUTURNSTART",             {} } },
        { &Move::StateDashUTurnEnd,         { "DASHUTURNEND",               {} } },
        { &Move::StateJump,                 { "JUMP",                       Jumping } },
        { &Move::StateDashJump,             { "DASHJUMP",                   Jumping } },
        { &Move::StateDegagJump,            { "DEGAGJUMP",                  { Jumping, NeverStuck } } },
        { &Move::StateDoubleJump,           { "DOUBLEJUMP",                 Jumping } },
        { &Move::StateImpact,               { "IMPACT",                     Hurt } },
        { &Move::StateImpactEnemies,        { "IMPACTENEMIES",              Hurt } },
        { &Move::StateImpactEjectEnemies,   { "IMPACTEJECTENEMIES",         Hurt } },
        { &Move::StateImpactHide,           { "IMPACTHIDE",                 Hurt } },
        { &Move::StateImpactWater,          { "IMPACTWATER",                { Unseen, NoLookAround, BeingHit } } },
        { &Move::StateDeathEnemies,         { "DEATHENEMIES",               Hurt } },
        { &Move::StateDazed,                { "DAZED",                      BeingHit } },
        { &Move::StateSeenByHuman,          { "SEENBYHUMAN",                Hurt | NoControl | NeverStuck | Locked } },
        { &Move::StateCaughtByHuman,        { "CAUGHTBYHUMAN",              Hurt | NeverStuck } },
        { &Move::StateReleasedByDog,        { "RELEASEDBYDOG",              Hurt | NeverStuck } },
        { &Move::StateImpactFall,           { "IMPACTFALL",                 Hurt } },
        { &Move::StateFireRun,              { "FIRERUN",                    { CatchesNothing, BeingHit } } },
        { &Move::StateSurprisedByAnimal,    { "SURPRISEDBYANIMAL",          Surprised } },
        { &Move::StateSurprisedByAnimalTurn, { "SURPRISEDBYANIMALTURN",      Surprised } },
        { &Move::StateSurprisedByAnimalEnd, { "SURPRISEDBYANIMALEND",       {} } },
        { &Move::StateSurprisedByAnimalCaught, { "SURPRISEDBYANIMALCAUGHT",    Surprised } },
        { &Move::StateSurprisedByAnimalCaughtEnd, { "SURPRISEDBYANIMALCAUGHTEND", {} } },
        { &Move::StateSurpriseThrowingGuard, { "SURPRISETHROWINGGUARD",      Throwing } },
        { &Move::StatePrepareThrowingGuard, { "PREPARETHROWINGGUARD",       Throwing } },
        { &Move::StateShootThrowingGuard,   { "SHOOTTHROWINGGUARD",         Throwing } },
        { &Move::StateTauntThrowingGuard,   { "TAUNTTHROWINGGUARD",         Throwing } },
        { &Move::StateCarryStart,           { "CARRYSTART",                 CatchesNothing } },
        { &Move::StateCarryPickUp,          { "CARRYPICKUP",                CatchesNothing } },
        { &Move::StateCarryEnd,             { "CARRYEND",                   CatchesNothing } },
        { &Move::StateCarryEndBack,         { "CARRYENDBACK",               CatchesNothing } },
        { &Move::StateCarryEndDrop,         { "CARRYENDDROP",               CatchesNothing } },
        { &Move::StateCarryWalk,            { "CARRYWALK",                  { CatchesNothing, FollowsSlope } } },
        { &Move::StateCarryWait,            { "CARRYWAIT",                  { CatchesNothing, FollowsSlope } } },
        { &Move::StateCarryUseStick,        { "CARRYUSESTICK",              { CatchesNothing, NoLookAround, UsesCarried } } },
        { &Move::StateCarryHide,            { "CARRYHIDE",                  { Unseen, CatchesNothing } } },
        { &Move::StateLandBall,             { "LANDBALL",                   { NeverStuck, NoLookAround } } },
        { &Move::StateLandBallEnd,          { "LANDBALLEND",                { NeverStuck, NoLookAround } } },
        { &Move::StateBallWalking,          { "BALLWALKING",                NeverStuck } },
        { &Move::StateLandRope,             { "LANDROPE",                   { NoLookAround, Landing } } },
        { &Move::StateLandRopeJumpEnd,      { "LANDROPEJUMPEND",            { OnRope, NoLookAround, Landing } } },
        { &Move::StateLandRopeJump,         { "LANDROPEJUMP",               { NoLookAround, Landing } } },
        { &Move::StateAggripRope,           { "AGGRIPROPE",                 { OnRope, NoLookAround } } },
        { &Move::StateUpAggripRope,         { "UPAGGRIPROPE",               { OnRope, NoLookAround } } },
        { &Move::StateWaitRope,             { "WAITROPE",                   { OnRope, NoLookAround } } },
        { &Move::StateUTurnRope,            { "UTURNROPE",                  { OnRope, TurnsOnRope, NoLookAround } } },
        { &Move::StateWalkRope,             { "WALKROPE",                   { OnRope, NoLookAround } } },
        { &Move::StateJumpRope,             { "JUMPROPE",                   { Jumping, NoLookAround } } },
        { &Move::StateFallAggripRope,       { "FALLAGGRIPROPE",             { OnRope, NoLookAround } } },
        { &Move::StateFlyLand,              { "FLYLAND",                    {} } },
        { &Move::StateFly,                  { "FLY",                        {} } },
        { &Move::StateLandBeamRun,          { "LANDBEAMRUN",                { NoLookAround, Landing } } },
        { &Move::StateLandBeamRunJumpEnd,   { "LANDBEAMRUNJUMPEND",         { NoLookAround, Landing } } },
        { &Move::StateLandBeamRunJump,      { "LANDBEAMRUNJUMP",            { NoLookAround, Landing } } },
        { &Move::StateWaitBeamRun,          { "WAITBEAMRUN",                { OnRope, NoLookAround, OnBeam } } },
        { &Move::StateWalkBeamRun,          { "WALKBEAMRUN",                { OnRope, NoLookAround, OnBeam } } },
        { &Move::StateJumpBeamRun,          { "JUMPBEAMRUN",                { Jumping, NoLookAround } } },
        { &Move::StateUTurnBeamRun,         { "UTURNBEAMRUN",               { OnRope, TurnsOnRope, NoLookAround, OnBeam } } },
        { &Move::StateGlisMove,             { "GLISMOVE",                   { Gliding, NoLookAround } } },
        { &Move::StateGlisMoveImpact,       { "GLISMOVEIMPACT",             { Gliding, NoLookAround } } },
        { &Move::StateGlisMoveOnObject,     { "GLISMOVEONOBJECT",           { Gliding, NoLookAround } } },
        { &Move::StateGlisJump,             { "GLISJUMP",                   { Jumping, Gliding, NoLookAround } } },
        { &Move::StateLandPointJump,        { "LANDPOINTJUMP",              { NoLookAround, Landing } } },
        { &Move::StateLandPointJumpJump,    { "LANDPOINTJUMPJUMP",          { NoLookAround, Landing } } },
        { &Move::StateLandPointJumpJumpEnd, { "LANDPOINTJUMPJUMPEND",       { OnJumpPoint, NoLookAround, Landing } } },
        { &Move::StateWaitPointJump,        { "WAITPOINTJUMP",              { OnJumpPoint, NoLookAround } } },
        { &Move::StateJumpPointJump,        { "JUMPPOINTJUMP",              { Jumping, NoLookAround } } },
        { &Move::StateGrab,                 { "GRAB",                       NoLookAround } },
        { &Move::StateClimb,                { "CLIMB",                      NoLookAround } },
        { &Move::StatePoleGrab,             { "POLEGRAB",                   { OnPole, NoLookAround } } },
        { &Move::StatePoleLoop,             { "POLELOOP",                   { OnPole, NoLookAround } } },
        { &Move::StatePoleJump,             { "POLEJUMP",                   { Jumping, OnPole, NoLookAround } } },
        { &Move::StatePoleTurn,             { "POLETURN",                   { OnPole, NoLookAround } } },
        { &Move::StateWallClimbWait,        { "WALLCLIMBWAIT",              {} } },
        { &Move::StateWallClimbMove,        { "WALLCLIMBMOVE",              {} } },
        { &Move::StateWallClimbGetUp,       { "WALLCLIMBGETUP",             {} } },
        { &Move::StateWallClimbGetDown,     { "WALLCLIMBGETDOWN",           {} } },
        { &Move::StateWallClimbLand,        { "WALLCLIMBLAND",              {} } },
        { &Move::StateNotice,               { "NOTICE",                     {} } },
        { &Move::StateNearAttack,           { "NEARATTACK",                 {} } },
        { &Move::StateAttackSuccess,        { "ATTACKSUCCESS",              {} } },
        { &Move::StateAttackThrow,          { "ATTACKTHROW",                {} } },
        { &Move::StateAttackBounce,         { "ATTACKBOUNCE",               {} } },
        { &Move::StateAttackCharge,         { "ATTACKCHARGE",               {} } },
        { &Move::StateAttackThief,          { "ATTACKTHIEF",                {} } },
        { &Move::StateAttackChargeImpact,   { "ATTACKCHARGEIMPACT",         {} } },
        { &Move::StateAttackChargeSlide,    { "ATTACKCHARGESLIDE",          {} } },
        { &Move::StateHideWait,             { "HIDEWAIT",                   {} } },
        { &Move::StateHideRattle,           { "HIDERATTLE",                 {} } },
        { &Move::StateHideAttack,           { "HIDEATTACK",                 {} } },
        { &Move::StateHideAttackEnd,        { "HIDEATTACKEND",              {} } },
        { &Move::StateHideDeath,            { "HIDEDEATH",                  {} } },
        { &Move::StateHideDeathAnim,        { "HIDEDEATHANIM",              {} } },
        { &Move::StateTapetteAttack,        { "TAPETTEATTACK",              {} } },
        { &Move::StatePunch,                { "PUNCH",                      {} } },
        { &Move::StateSkidWait,             { "SKIDWAIT",                   {} } },
        { &Move::StateSkidRun,              { "SKIDRUN",                    {} } },
        { &Move::StateSkidJump,             { "SKIDJUMP",                   Jumping } },
        { &Move::StateSkidDoubleJump,       { "SKIDDOUBLEJUMP",             Jumping } },
        { &Move::StateStickyWait,           { "STICKYWAIT",                 {} } },
        { &Move::StateStickyRun,            { "STICKYRUN",                  {} } },
        { &Move::StateStickyJumpTry,        { "STICKYJUMPTRY",              {} } },
        { &Move::StateSemaphoreInit,        { "SEMAPHORE_INIT",             {} } },
        { &Move::StateSemaphoreCore,        { "SEMAPHORE_CORE",             {} } },
        { &Move::StatePushLiftStart,        { "PUSHLIFTSTART",              {} } },
        { &Move::StatePushLiftEnd,          { "PUSHLIFTEND",                {} } },
        { &Move::StatePushLiftCurrent,      { "PUSHLIFTCURRENT",            {} } },
        { &Move::StateRaft,                 { "RAFT",                       { OnRaft, NoLookAround } } },
        { &Move::StateRaftFrappe,           { "RAFT_FRAPPE",                { OnRaft, NoLookAround } } },
        { &Move::StateRaftExitJump,         { "RAFTEXITJUMP",               { Jumping, OnRaft, NoLookAround } } },
        { &Move::StateRaftExitDoubleJump,   { "RAFTEXITDOUBLEJUMP",         { OnRaft, NoLookAround } } },
        { &Move::StateBumpersLink,          { "BUMPERSLINK",                {} } },
        { &Move::StateBumpersEject,         { "BUMPERSEJECT",               {} } },
        { &Move::StateBumpersJump,          { "BUMPERSJUMP",                Jumping } },
        { &Move::StateBumpersCancel,        { "BUMPERSCANCEL",              {} } },
        { &Move::StateShootTargetInit,      { "SHOOTTARGETINIT",            {} } },
        { &Move::StateDrown,                { "DROWN",                      OutOfPlay | Unseen } },
        { &Move::StateControlPanelWait,     { "CONTROLPANEL_WAIT",          AtPanel } },
        { &Move::StateControlPanelStrafLeft, { "CONTROLPANEL_STRAF_LEFT",    AtPanel } },
        { &Move::StateControlPanelStrafRight, { "CONTROLPANEL_STRAF_RIGHT",   AtPanel } },
        { &Move::StateControlPanelActionLeft, { "CONTROLPANEL_ACTION_LEFT",   AtPanel } },
        { &Move::StateControlPanelActionRight, { "CONTROLPANEL_ACTION_RIGHT",  AtPanel } },
        { &Move::StateFishingWait,          { "FISHING_WAIT",               {} } },
        { &Move::StateStaticWait,           { "STATIC_WAIT",                {} } },
        { &Move::StateStaticAction,         { "STATIC_ACTION",              {} } },
        { &Move::StateSmelloSearch,         { "SMELLOSEARCH",               { CatchesNothing, NoLookAround } } },
        { &Move::StateCheckpoint,           { "CHECKPOINT",                 Dying } },
        { &Move::StateDeathBlur,            { "DEATHBLUR",                  Dying } },
        { &Move::StateDeathEnd,             { "DEATHEND",                   Dying } },
    };
    // clang-format on
    static_assert(std::size(Rows) == MovementStateCount);
};

// Needs only a State and no creature, so the flags and name of a state can be looked up before
// anyone enters it. The answer refers to the constant table itself: it stays valid as long as the
// program runs, and nobody has to free or copy it.
const CreatureStateInfo& GetStateInfo(State state)
{
    // The index must be below MovementStateCount, which is the number of rows. Counting starts at
    // 0 with INIT, then INVALIDSTATE, so index 2 is WAIT and gives the FollowsSlope flag.
    return CreaturesMove_G::StateTable::Rows[CreaturesMove_G::GetStateIndex(state)].Info;
}

// Only looks the handler up; running it is left to the caller, who must supply the creature. It
// goes through the same index as GetStateInfo, so the function that runs and the flags that hold
// during it come from one row and can't drift apart.
CreaturesMove_G::StateHandler CreaturesMove_G::GetStateHandler(State state)
{
    // The pointer is returned by value and has no creature bound to it, so one answer can be used
    // for any number of creatures in the same state. Index 0 gives StateInit, and index 2 gives
    // StateWait.
    return StateTable::Rows[GetStateIndex(state)].Handler;
}

// Turns a script's name into a State, and answers with an empty optional when no row has that
// name, so the caller must check before using it. INVALIDSTATE is a row like the others: asking
// for it by name gives a real State and not the empty answer.
std::optional<State> CreaturesMove_G::FindStateByName(std::string_view name)
{
    // Compares the whole name, letter for letter, from the first row down, and stops at the first
    // match; a second row with the same name would never be found. Case and underscores count, so
    // STATIC_WAIT is found but STATICWAIT is not. The projection hands over only the name of each
    // row, so the search needs no Row to compare with.
    const auto row = std::ranges::find(StateTable::Rows, name, [](const StateTable::Row& each) { return each.Info.Name; });
    // This has to come before the subtraction below. For an unknown name the search ends one past
    // the last row, and the cast would turn that into the value MovementStateCount, a State with
    // no row, which the two lookups above would then use to read beyond the table.
    if (row == std::end(StateTable::Rows))
        return {};
    // The distance from the first row is the State's value: RUN is the ninth row, so its name
    // gives 8. This holds only while the State values count up from 0 without gaps in the order of
    // the rows, which is why a row must not be moved on its own.
    return static_cast<State>(row - std::begin(StateTable::Rows));
}
