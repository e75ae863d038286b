// The states that all others begin from and come back to.
//
//   INIT -> WAIT <-> WALK <-> RUN -> RUNUTURNSTART -> RUNUTURNEND -> WAIT
//            ^        |
//            +---- RUNEND          at an edge: NEARFALL    over it: FALL    crowded: REPULSED
//
// The speed that a creature asks for, as a share of its base speed, takes it from one gait to the next.

#include "Movement/CreatureStates_G.h"

#include "Base/Random_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Vocabulary/Names.h"

namespace {

// Shares of the base speed. Each gait ends later than it begins, so that no speed flickers between two.
constexpr float StartsWalking = 0.05f;
// At a share of 0.03 a waiting creature stays in Wait, since that needs more than 0.05, while a
// walking one goes on walking.
constexpr float StopsWalking  = 0.025f;
constexpr float StartsRunning = 0.71f;
// A walk turns into a run only above 0.71, so a creature at 0.68 keeps whichever of the two gaits
// it has.
constexpr float StopsRunning  = 0.66f;
// Used on landing only. A share of 0.2 lands in Wait although it is above StartsWalking; Wait then
// moves on to Walk if that speed is still asked for.
constexpr float LandsWalking  = 0.305f;

constexpr float SilentFall = 0.15f;  // seconds: down a low step

constexpr float FullStick = 0.95f;

Anim::Id DrawRunVariant()
{
    // The cast relies on the run variants having consecutive values in Anim::Id.
    return static_cast<Anim::Id>(K_RandRange(Anim::RunVariant0, Anim::RunVariant3));
}

float GetWalkAnimRate(const CreaturesMove_G& mover, float speed)
{
    // Rates for each unit a second.
    constexpr float ofSmallPlayer = 5;
    constexpr float ofTallPlayer  = 0.66f;

    if (!mover.IsPlayer())
        return DivideOr(speed, mover.GetCreature()->GetWalkSpeedScale(), 1);
    // The lower bound of 1 keeps a slow player's steps from dragging. At speed 3 the tall player
    // gets 1.98 and the small one 15; at speed 0.1 both get 1.
    return K_MaxFloat(speed * (mover.GetCreature()->IsHumanCook() ? ofTallPlayer : ofSmallPlayer), 1);
}

bool WantsUTurn(const CreaturesMove_G& mover, const CreatureInput& input)
{
    constexpr float fast      = 0.75f;
    constexpr float pushed    = 0.5f;
    // This is the cosine of about 102 degrees, so a push only a little further back than sideways
    // already counts.
    constexpr float backwards = -0.2f;  // cosine

    const float length = input.Move.GetNorm();
    // The length test must stay ahead of the division, which would otherwise divide by zero when
    // the stick is at rest. Dividing makes the dot product a plain cosine, however hard the push.
    return mover.GetCreature()->IsFreeRoamingHero() && mover.SmoothedVelocity.GetNormXZ() > fast * mover.GetBaseSpeed() && length > pushed
        && (input.Move / length).DotProduct(mover.GetForwardXZ()) < backwards;
}

/// A player is being pushed off somebody that he stands on, or off what somebody carries.
bool IsRepulsed(const CreaturesMove_G& mover)
{
    const PlayerMove_G* const player = mover.AsPlayerMove();
    // Creatures that are not players, and players with no push time left, get a null agent and are
    // turned away by the next test.
    const Agent_K* const      agent  = player && player->GetPushTime() > 0 ? mover.GetContactAgent() : nullptr;
    if (!agent)
        return false;
    if (agent->Kind.Has({ AgentKind::Creature, AgentKind::Repulses }))
        return true;
    // Each cast gives null when the type does not fit, and null passes on to the last test. A
    // carriable object thus repulses only while its mover is an ObjectThrow_K that has a carrier;
    // one lying about does not.
    const auto* const object = agent->Kind.Has(AgentKind::Carriable) ? dynamic_cast<const MovingAgent_K*>(agent) : nullptr;
    const auto* const thrown = object ? dynamic_cast<const ObjectThrow_K*>(object->GetMover().Get()) : nullptr;
    return thrown && thrown->GetCarrier();
}

}  // namespace

// ---- Standing ------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateInit(float dt, const CreatureInput& input)
{
    // A state's handler is also called with StateLeaving set, when the state is given up. The
    // setup below must not run in that call.
    if (StateLeaving)
        return;
    LetGo();
    Halt();
    ScaledVelocity = {};
    SetHeading(Velocity);
    SetFlag(MoverFlag::StepsDown);
    if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get())
        particles->StopAllEffectsOf(CreatureNode);
    PlayAnim(static_cast<Anim::Id>(Creature->GetInitialAnim()));
    // The first state is the creature's own choice and need not be Wait. The change comes last,
    // when everything above has been reset.
    ChangeState(Creature->GetInitialState());
}

void CreatureStates_G::StateInvalidState(float dt, const CreatureInput& input) {}

void CreatureStates_G::StateInactive(float dt, const CreatureInput& input)
{
    // No exit is tested here, so the creature stays inactive until something else changes its
    // state.
    if (!StateLeaving)
        StopOnGround(dt);
}

void CreatureStates_G::StateWait(float dt, const CreatureInput& input)
{
    constexpr float firstFidget = 5;
    constexpr float fadeInTime  = 0.5f;

    if (StateLeaving)
        return;
    if (StateEntered) {
        PlayAnim(Anim::Wait);
        if (IsPlayer()) {
            Descending      = false;
            // The first round lasts for one play of the Wait animation, and only after that does
            // StartIdleRound() choose what follows.
            Idle.RoundEnd   = GetAnimLength();
            Idle.NextFidget = firstFidget;
            MoveFlags.Clear(MoveFlag::HardLandingAhead);
        }
        ResetStateDefaults();
        if (Bumper.RunsOn)
            TurnToWayOn();
        Creature->SetImpactMsg(0);
        // The flag is cleared as it is read, so one teleport fall gives one fade-in and later
        // entries to Wait give none.
        if (std::exchange(TeleportFallFlag, false))
            Fade::In(*Creature, fadeInTime);
    }
    if (IsPlayer() && StateTime > Idle.RoundEnd)
        StartIdleRound();

    // The order is the priority: || stops at the first exit taken, and the tests after it are not
    // even run. Jumping stands before falling, so a jump asked for in the frame where the ground
    // is lost still counts.
    if (LeaveIf(IsHurtByContact(), State::Impact) || LeaveIf(IsHitByPlayer(), State::ImpactEnemies) || LeaveIfNoticing(dt)
        || LeaveIfAttacking() || LeaveIfPickingUp(input) || LeaveIf(TryWallClimb(input), State::WallClimbLand)
        || LeaveIf(WantsPunch(input), State::Punch) || LeaveIfSpecialGround() || LeaveIfRepulsedOrJumping(input)
        || LeaveIf(ShouldFall(true), State::Fall) || LeaveIf(StartsSmellSearch(input), State::SmelloSearch))
        return;

    // Reached only when no exit was taken, so the protection lasts until the player stands in Wait
    // near the floor.
    if (PlayerMove_G* player = AsPlayerMove(); player && IsNearFloor())
        player->HumanProtected = false;
    MoveOnGround(dt);
    if (!LeaveIf(GetWantedSpeed() > StartsWalking * GetBaseSpeed(), State::Walk))
        UpdateGroundEffects(dt);
}

void CreatureStates_G::StartIdleRound()
{
    constexpr float fidgetFrom  = 0.5f;
    constexpr float secondFrom  = 0.75f;
    constexpr float fidgetPause = 3;

    TalkWhenBored();
    // Before NextFidget the draw is 0, which always means a plain Wait. After it, a draw below 0.5
    // is still a plain Wait, one from 0.5 up to 0.75 is the first fidget, and anything higher the
    // second.
    const float draw = StateTime > Idle.NextFidget ? K_Rand() : 0;
    if (draw < fidgetFrom) {
        Idle.RoundEnd = StateTime + PlayAnimOnce(Anim::Wait);
        return;
    }
    Idle.RoundEnd   = StateTime + PlayAnimOnce(draw < secondFrom ? Anim::WaitFidget0 : Anim::WaitFidget1);
    // A fidget that starts at 6 seconds and lasts 2 sets RoundEnd to 8 and NextFidget to 11, so
    // rounds that begin between 8 and 11 are plain.
    Idle.NextFidget = Idle.RoundEnd + fidgetPause;
}

/// On the spot, to the anchor of its order.
void CreatureStates_G::StateUTurnByCommand(float dt, const CreatureInput& input)
{
    constexpr float slowTurn = 1.6f * K_Pi;

    // Undoes the two things that entry sets, the target to face and the slower turn. Anything else
    // that entry comes to change for good must be put back here too.
    if (StateLeaving) {
        CancelFaceTowards();
        TurnSpeed = UsualTurnSpeed;
        return;
    }
    const Game_K* const game = Creature->GetGame().Get();
    if (!game || !game->GetPlayerMover(0))
        return ChangeState(State::Wait);
    if (StateEntered) {
        ResetStateDefaults();
        FaceTowards(Orders->Run.Anchor);
        TurnSpeed       = slowTurn;
        Vec3f direction = Orders->Run.Anchor - Position;
        // With the creature already on its anchor there is no direction to turn in. The facing and
        // turn speed set just above are undone by the leaving call.
        if (!direction.SafeNormalize())
            return ChangeState(State::Wait);
        // The side axis is rotated with the creature, so the sign tells on which side the anchor
        // lies. An anchor exactly ahead or behind gives 0 and counts as plus X.
        const bool isToPlusX = direction.DotProduct(GetRotation().RotateVec3(K_SideAxis)) >= 0;
        AnimEnd              = PlayAnimOnce(isToPlusX ? Anim::TurnToPlusX : Anim::TurnToMinusX);
    }
    // The length of the animation ends the turn, whether or not the creature faces the anchor by
    // then.
    if (StateTime > AnimEnd)
        return ChangeState(State::Wait);
    UpdateGroundEffects(dt);
    StopOnGround(dt);
}

// ---- Walking and running -------------------------------------------------------------------------------------------

void CreatureStates_G::StateWalk(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        Descending = false;
        PlayAnim(Anim::Walk);
    }
    // Walk falls as soon as the footing flag is gone, where Wait and Run ask ShouldFall(true). The
    // edge test comes last, so any other exit is preferred to teetering.
    if (LeaveIfPickingUp(input) || LeaveIfHit() || LeaveIfRepulsedOrJumping(input) || LeaveIf(CanDash(input), State::Dash)
        || LeaveIf(!GetFootingFlag(), State::Fall) || LeaveIfNoticing(dt) || LeaveIfSpecialGround()
        || LeaveIf(TryWallClimb(input), State::WallClimbLand) || LeaveIf(WantsPunch(input), State::Punch) || LeaveIfAttacking()
        || LeaveIf(IsNearEdge(input), State::NearFall))
        return;

    // Done after the exits, so that a walk left in its very first frame queues nothing.
    if (StateEntered)
        QueueAnim(Anim::Run);
    if (AnimId != Anim::Walk)
        PlayAnim(Anim::Walk);
    MoveUnlessSniffing(dt, input);

    const float speed = GetWantedSpeed();
    // When LeaveIfHalted() refuses, the walk goes on at this low speed until its shortest time is
    // over.
    if (speed < StopsWalking * GetBaseSpeed() && LeaveIfHalted())
        return;
    if (speed > StartsRunning * GetBaseSpeed())
        return ChangeState(State::Run);
    SetAnimSpeed(GetWalkAnimRate(*this, speed));
    UpdateGroundEffects(dt, GroundEffect::Walk);
}

/// A mere tap of the stick still shows a step.
bool CreatureStates_G::LeaveIfHalted()
{
    constexpr float justRan      = 0.1f;
    constexpr float shortestWalk = 0.3f;
    constexpr float longUnderWay = 0.4f;

    // A run that stops passes through Walk for a moment. Within 0.1 seconds of the run it goes to
    // RunEnd, so that the stop is still shown as the end of a run; a negative time does not count.
    const float sinceRun = GetTimeSinceState(State::Run);
    // A walk straight from Wait must last more than 0.3 seconds. One that follows a longer run may
    // stop sooner: 0.15 seconds into it, Wait is already more than 0.4 seconds back.
    return LeaveIf(sinceRun >= 0 && sinceRun < justRan, State::RunEnd)
        || LeaveIf(GetTimeSinceState(State::Wait) > longUnderWay || StateTime > shortestWalk, State::Wait);
}

void CreatureStates_G::MoveUnlessSniffing(float dt, const CreatureInput& input)
{
    // Only the movement is held back. The caller still tests its speeds afterwards and may change
    // gait as usual.
    if (WantsSmellSearch(input))
        StopOnGround(dt);
    else
        MoveOnGround(dt);
}

void CreatureStates_G::StateRun(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        // Creatures without variants get their animation from UpdateRunAnim(), in the same frame
        // if no exit is taken.
        if (Creature->HasRunVariants())
            PlayAnim(DrawRunVariant());
    }
    if (LeaveIfPickingUp(input) || LeaveIfHit() || LeaveRun(dt, input))
        return;

    UpdateRunAnim();
    MoveUnlessSniffing(dt, input);
    const float speed = GetWantedSpeed();
    // Slowing down is tested first, so a creature that asks for less than 0.66 drops to Walk and
    // makes no U-turn.
    if (LeaveIf(speed < StopsRunning * GetBaseSpeed(), State::Walk) || LeaveIf(WantsUTurn(*this, input), State::RunUTurnStart))
        return;
    SetAnimSpeed(DivideOr(speed, Creature->GetRunSpeedScale(), 1));
    UpdateGroundEffects(dt, GroundEffect::Run);
}

/// What ends a run, or its last steps, when nothing has hit the creature.
bool CreatureStates_G::LeaveRun(float dt, const CreatureInput& input)
{
    // Shared by Run and RunEnd, so a new exit added here applies to both. Being hit is left to the
    // callers, which test it beforehand.
    return LeaveIfRepulsedOrJumping(input) || LeaveIf(CanDash(input), State::Dash) || LeaveIf(IsNearEdge(input), State::NearFall)
        || LeaveIf(ShouldFall(true), State::Fall) || LeaveIf(TryWallClimb(input), State::WallClimbLand)
        || LeaveIf(WantsPunch(input), State::Punch) || LeaveIfNoticing(dt) || LeaveIfAttacking() || LeaveIfSpecialGround();
}

void CreatureStates_G::UpdateRunAnim()
{
    constexpr float risingFast = 1;

    // A new variant is drawn only when the current one has played out; until then the same one is
    // passed on again.
    if (Creature->HasRunVariants())
        return PlayAnimChained(HasAnimPlayedOut(AnimId) ? DrawRunVariant() : AnimId);

    if (IsPlayer() && AnimId == Anim::RunStepUp) {
        if (!HasAnimPlayedOut(Anim::RunStepUp))
            return;
        // Goes on to the plain Run below. Another step up can begin in the next frame at the
        // earliest, as this branch shuts out the one that starts it.
        BreakAnimChain();
    } else if (IsPlayer() && Heading.y > risingFast && GetGroundBehaviour() != GroundBehaviour::Smooth) {
        ScriptMgr().Vibrate(Owner, Vibration::Tap, VibrationManager_C::TopPriority);
        BreakAnimChain();
        return PlayAnimChained(Anim::RunStepUp);
    }
    PlayAnimChained(Anim::Run);
}

void CreatureStates_G::StateRunEnd(float dt, const CreatureInput& input)
{
    constexpr float goesOn     = 0.3f;
    constexpr float sniffsFrom = 0.1f;  // seconds

    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        SetVelocity({});
        PlayAnim(Anim::RunEnd);
    }
    // A push of more than 0.3 cuts the animation short by way of Wait, which then starts the walk.
    // The smell search is not even asked for in the first 0.1 seconds, because && stops before it.
    if (LeaveIf(HasAnimPlayedOut(Anim::RunEnd) || MoveVector.GetNorm() > goesOn, State::Wait) || LeaveIfPickingUp(input)
        || LeaveIf(IsHurtByContact(), State::Impact) || LeaveIf(StateTime > sniffsFrom && StartsSmellSearch(input), State::SmelloSearch)
        || LeaveIfHit())
        return;
    // The result can be dropped, since nothing is left to do in this frame whether the state
    // changes or not.
    LeaveRun(dt, input);
}

void CreatureStates_G::StateRunUTurnStart(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        AnimEnd      = PlayAnimOnce(Anim::RunUTurnStart);
        // Keeps the full speed but points it straight ahead, so any sideways drift of the run is
        // gone from the skid.
        SkidVelocity = GetForwardXZ() * Velocity.GetNorm();
    }
    if (LeaveIf(ShouldFall(true), State::Fall) || LeaveIfHit() || LeaveIf(StateTime > AnimEnd, State::RunUTurnEnd))
        return;
    SkidToHalt(dt);
    // The creature keeps looking along its skid although the stick points back. It turns round
    // only in RunUTurnEnd.
    TurnToward(Position + SkidVelocity);
    UpdateGroundEffects(dt, GroundEffect::Run);
}

void CreatureStates_G::StateRunUTurnEnd(float dt, const CreatureInput& input)
{
    constexpr float justBefore = 0.3f;

    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        AnimEnd = PlayAnimOnce(Anim::RunUTurnEnd);
        // The target lies behind the creature and is set once, on entry. Set every frame, it would
        // flip as the creature came round.
        TurnToward(Position - GetForwardXZ());
    }
    if (LeaveIf(ShouldFall(true), State::Fall) || LeaveIfHit())
        return;
    MoveOnGround(dt);
    const bool isOver     = StateTime > AnimEnd;
    // Accepts a press made during this state or up to 0.3 seconds before it: at a StateTime of
    // 0.5, one less than 0.8 seconds old. It is acted on only when the animation is over, ahead of
    // the exit to Wait.
    const bool wantedJump = IsPlayer() && Creature->CanJump() && input[Button::Jump].TimeSincePressed < StateTime + justBefore;
    if (!LeaveIf(isOver && wantedJump, State::Jump) && !LeaveIf(isOver, State::Wait))
        UpdateGroundEffects(dt, GroundEffect::Run);
}

// ---- Edges and falls -----------------------------------------------------------------------------------------------

/// A player stops at an edge, unless he runs at it or has only just set out.
bool CreatureStates_G::IsNearEdge(const CreatureInput& input)
{
    constexpr float justSetOut = 0.2f;
    constexpr float fast       = 0.8f;
    constexpr float knee       = 0.1f;
    constexpr float stride     = 0.05f;

    // The pause after Wait also lets a player get away from an edge at which he has just teetered.
    if (!IsPlayer() || GetTimeSinceState(State::Wait) < justSetOut)
        return false;
    // With the stick fully pushed and more than 0.8 of the base speed, he is not stopped and runs
    // over the edge.
    if (input.Stick.GetNorm() > FullStick && SmoothedSpeed > fast * GetBaseSpeed())
        return false;

    // The input is not normalised, so a gentler push probes nearer: half a push looks 0.025 ahead
    // instead of 0.05.
    const Vec3f    way    = input.Move.IsEqual({}) ? GetForwardXZ() : input.Move;
    const Vec3f    origin = Position + K_UpAxis * knee;
    const Vec3f    ahead  = origin + way * stride;
    CollisionHit_K hit;
    // An edge needs all three rays to miss. The first two start 0.1 above the feet and reach 0.1
    // below them, so a small gap or low step is no edge if either finds ground. The third looks
    // ahead at knee height, so that a wall is not taken for a drop.
    return !ProbeRay({ ahead, 2 * knee, -K_UpAxis }, hit) && !ProbeRay({ ahead + GetForward() * stride, 2 * knee, -K_UpAxis }, hit)
        && !ProbeRay({ origin, 2 * stride, Vec3f(way).Normalize() }, hit);
}

void CreatureStates_G::StateNearFall(float dt, const CreatureInput& input)
{
    constexpr float gaspTime = 0.1f;

    if (StateLeaving)
        return StopSound(Sound::Teeter);
    if (StateEntered) {
        ResetStateDefaults();
        AnimEnd        = PlayAnimOnce(Anim::Teeter);
        Drop.HasGasped = false;
    }
    if (LeaveIf(StateTime > AnimEnd, State::Wait) || LeaveIf(IsHurtByContact(), State::Impact)
        || LeaveIf(IsHitByPlayer(), State::ImpactEnemies) || LeaveIfNoticing(dt) || LeaveIfAttacking() || LeaveIfPickingUp(input)
        || LeaveIf(WantsPunch(input), State::Punch) || LeaveIfSpecialGround() || LeaveIfRepulsedOrJumping(input)
        || LeaveIf(ShouldFall(true), State::Fall) || LeaveIf(StartsSmellSearch(input), State::SmelloSearch))
        return;

    // The time is tested first, so that the flag is not used up before the sound may play. It then
    // plays once for each teeter.
    if (StateTime > gaspTime && !std::exchange(Drop.HasGasped, true))
        PlaySound(Sound::Teeter);
    // Going back to Wait restarts the time that IsNearEdge() allows for setting out, so a player
    // who keeps pushing can step over the edge.
    if (input.Stick.GetNorm() > FullStick)
        return ChangeState(State::Wait);
    StopOnGround(dt);
    UpdateGroundEffects(dt);
}

void CreatureStates_G::StateFall(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return StopOverlayAnim();
    if (StateEntered) {
        PlayAnim(Anim::Fall);
        LeaveGround();
        MoveFlags.Clear(MoveFlag::HardLandingAhead);
        Drop.HasCried = false;
        // Starts from the present height, so that the apex of an earlier jump does not count
        // towards this fall.
        JumpApexY     = Position.y;
    }
    FollowApex();
    CryIfFallingFar();
    // Landing goes before the ball and hit tests, so neither is looked at in the frame of touching
    // down.
    if (!ShouldFall(false))
        return LandFromFall(input);

    if (LeaveIf(FindBallToLand(), State::LandBall) || LeaveIfHit())
        return;
    // Early in a fall a jump still counts, as if made from the edge. Being repulsed is likewise
    // tested only in this time.
    if (StateTime < GetParam(Tuning::LateJumpTime) && LeaveIfRepulsedOrJumping(input))
        return;
    MoveInAir(dt);
    UpdateGroundEffects(dt);
}

void CreatureStates_G::CryIfFallingFar()
{
    // HasCried limits the cry to one for each fall. HardLandingAhead stays set after the landing,
    // until a player enters Wait or another fall begins.
    if (Drop.HasCried || !IsHardLanding())
        return;
    MoveFlags.Set(MoveFlag::HardLandingAhead);
    Drop.HasCried = true;
    PlayOverlayAnim(Anim::FallCry);
}

/// A press in this very frame is no less a jump than one before or after it.
void CreatureStates_G::LandFromFall(const CreatureInput& input)
{
    if (GameParticleMgr_G* particles = ScriptMgr().Particles.Get(); particles && GetFloorKind() == FloorKind::Dust)
        particles->PlayEffect(Fx::LandDust, CreatureNode, true, &Position);
    // A hard landing goes first, so a jump pressed in this frame is not taken. The dust above
    // appears either way.
    if (IsHardLanding())
        return ChangeState(State::ImpactFall);
    if (StateTime > SilentFall)
        PlayLandingSounds();
    if (LeaveIf(WantsJump(input), State::Jump))
        return;
    // With a base speed of 5, a wanted speed of 4 gives 0.8 and lands in Run, 2 gives 0.4 and
    // Walk, and 1 gives 0.2 and Wait. The fallback of 0 also means Wait.
    const float share = DivideOr(GetWantedSpeed(), GetBaseSpeed(), 0);
    ChangeState(share > StartsRunning ? State::Run : share > LandsWalking ? State::Walk : State::Wait);
}

// ---- Pushed back ---------------------------------------------------------------------------------------------------

bool CreatureStates_G::LeaveIfRepulsedOrJumping(const CreatureInput& input)
{
    // Being repulsed goes before jumping, so a player cannot jump off at once from what pushes
    // him; StateRepulsed makes him wait.
    return LeaveIf(IsRepulsed(*this), State::Repulsed) || LeaveIf(WantsJump(input), State::Jump);
}

void CreatureStates_G::StateRepulsed(float dt, const CreatureInput& input)
{
    // Seconds.
    constexpr float mayJump    = 2;
    constexpr float thrownFree = 3;

    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        Descending = false;
        PlayAnim(Anim::Teeter);
    }
    // He may jump only after 2 seconds, and is thrown free after 3. Wait needs a contact that no
    // longer repulses: with no contact at all he stays here until one of the other exits applies.
    if (LeaveIfHit() || LeaveIf(StateTime > mayJump && WantsJump(input), State::Jump) || LeaveIf(Contact && !IsRepulsed(*this), State::Wait)
        || LeaveIf(StateTime > thrownFree, State::DegagJump))
        return;
    StopOnGround(dt);
    UpdateGroundEffects(dt);
}
