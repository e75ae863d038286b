// One frame of a creature, up to the velocity that it asks for.

#include "Movement/CreaturesMove_G.h"

#include "Creatures/AnimationDetail.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/Game_SoundMgr.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

// Runs after the states, so it judges the velocity and the state that this frame has left behind.
// Deep water alone isn't enough: Immersion must be above zero.
bool IsFallingIntoWater(const CreaturesMove_G& mover)
{
    constexpr float sinking = -0.05f;

    const bool isBlocked =
        ScriptMgr().IsGameplayBlocked() && AfterMission::Get().GetStage() != AfterMission::Stage::Cheering;  // nobody cheers at the bottom
    if (mover.GetGroundBehaviour() != GroundBehaviour::DeepWater || !(mover.Immersion > 0) || isBlocked)
        return false;
    switch (mover.GetState()) {
    case State::SeenByHuman:
    case State::CaughtByHuman:
    case State::Drown:
    case State::Raft:
    case State::RaftFrappe: return false;
    // A jump off the raft may start with the creature already immersed, so it counts only once it
    // falls faster than 0.05; on the way up it is left alone.
    case State::RaftExitJump:
    case State::RaftExitDoubleJump: return mover.Velocity.y < sinking;
    case State::ImpactWater: return mover.Descending;
    default: return !mover.HasStateFlags(StateFlag::NoControl);
    }
}

/// What the arrows on the water have given a rider. As long as one has turned his steering round, a sign is around him; then he sees and
/// hears that it is over.
void RunDownRaftBonuses(Player_G& player, CreaturesMove_G& mover, float dt)
{
    constexpr Name_K steersOther = K_NameCrc("FX_SteersOther");
    constexpr float  toRead      = 2;

    // Read before the subtraction, so that the end is seen in one frame only. With 0.01 left and a
    // dt of 0.016 the bonus falls to -0.006 and isOver is true; a frame later didSteerOther is
    // already false.
    const bool didSteerOther = player.RaftBonus.Invert > 0;
    for (float* bonus : { &player.RaftBonus.Speed, &player.RaftBonus.Magnet, &player.RaftBonus.Invert })
        *bonus -= dt;
    const bool isOver = didSteerOther && player.RaftBonus.Invert <= 0;
    // The sound and the notice come before the test for particles, since they don't depend on
    // them.
    if (isOver) {
        mover.PlaySound(Sound::JumpBonus);
        ScriptMgr().Hud->ShowNotice(TextId::SteersAgain, toRead, player.GetPlayerIndex());
    }
    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    Node_K* const            node      = mover.GetCreatureNode();
    if (!particles)
        return;
    if (player.RaftBonus.Invert > 0)
        particles->PlayEffect(steersOther, node, false);
    else
        particles->StopEffect(steersOther, node);
    if (isOver)
        particles->PlayEffect(Fx::DoubleJump, node, false);
}

}  // namespace

// UpdateMove uses CreatureNode without testing it, and so relies on ResolveOwner having succeeded
// first.
void CreaturesMove_G::Update(float dt)
{
    if (!ScriptMgr().Paused && ResolveOwner())
        UpdateMove(dt);
}

// The order matters: timers, wishes, ground, states, then the limits on the velocity. What was
// gathered for this frame is dropped only at the end, and the two early returns skip that
// clearing.
void CreaturesMove_G::UpdateMove(float dt)
{
    Position = CreatureNode->GetWorldPosition();
    AdvanceStateClock(dt);
    if (CreatureNode->Flags.Has(NodeFlag::OutOfWorld)) {
        SetFlag(MoverFlag::CreatureCollision, false);
        return Halt();
    }
    RawStick = {};
    UpdateTimers(dt);

    // A player's wishes decide what he catches hold of; the others' orders need to know the ground.
    CreatureInput   input;
    Player_G* const player = GetPlayer();
    if (player) {
        TakeInput(dt, input);
        if (ScriptMgr().Paused)
            return;  // he has opened a menu
        UpdateBlink(dt);
        PlayerStep(dt, input);
    } else {
        ThinOutAnimation(*Creature, Position);
    }
    if (Game_SoundMgr* sounds = ScriptMgr().LevelSounds.Get())
        sounds->FollowObject(Owner);

    // Without a successful probe no state runs, and a creature that is no player takes no input
    // either. The clamping and clearing below still happen.
    if (ProbeGround(dt)) {
        if (!player)
            TakeInput(dt, input);
        // Turns the input into MoveVector and FaceDir, so it has to come before the states.
        PreStep(dt, input);
        RunStates(dt, input);
        if (player && IsFallingIntoWater(*this))
            ForceState(State::ImpactWater);
    }

    ClampVelocity();
    // Flags outside Lasting end here. This must follow ClampVelocity, which still reads
    // IgnoresScenery.
    MoveFlags = MoveFlags & MoveFlag::Lasting;
    ApplyAnchorBone(dt);
    if (player)
        UpdateWaterEffects();
    Contact       = {};
    ContactNormal = {};
    WallHit       = false;
    if (player)
        RunDownRaftBonuses(*player, *this, dt);
}

// Most of these run on below zero, so readers should test the sign and not wait for an exact zero.
// SurprisedTime counts up instead and falls back to 0 as soon as the state lacks the flag;
// EngageTime stands still during Notice.
void CreaturesMove_G::UpdateTimers(float dt)
{
    if (IsPlayer() && !ScriptMgr().IsGameplayBlocked())
        UpdateTalk(dt);
    UpdateBurning(dt);
    SurprisedTime = HasStateFlags(StateFlag::Surprised) ? SurprisedTime + dt : 0;
    HeadingTime += dt;
    if (CurrentState != State::Notice)
        EngageTime -= dt;
    NoticeDelay -= dt;
    AttackHitTime -= dt;
}

// ---- What it wants -------------------------------------------------------------------------------------------------

void CreaturesMove_G::TakeInput(float dt, CreatureInput& input)
{
    if (!NoWantedMove)
        ComputeWantedMove(dt, input);
    MergeInput(input, dt);
}

// The orders write the input first; the other two receive what they wrote, so they can't go before
// them.
void CreaturesMove_G::ComputeWantedMove(float dt, CreatureInput& input)
{
    Orders->RunOrders(dt, input);
    Orders->KeepRoom(input);
    Orders->ShyAway(dt, input);
}

void CreaturesMove_G::MergeInput(CreatureInput& input, float dt)
{
    // Each action follows its counterpart of the last frame, which is still in Input. Storing the
    // new input first would lose that history.
    for (size_t i = 0; i < input.Actions.size(); ++i)
        input.Actions[i].Follow(Input.Actions[i], dt);
    Input = input;
}

void CreaturesMove_G::PreStep(float dt, const CreatureInput& input)
{
    constexpr float noWish       = 0.1f;
    constexpr float dashSteering = 0.15f;  // share of the usual rate

    RawStick           = input.Move;
    // RawStick keeps the small values; only the smoothed move ignores them. A stick at (0.06, 0,
    // 0.06) has a squared length of 0.0072, below 0.01, and so counts as no wish.
    const Vec3f wanted = RawStick.GetNorm2() < noWish * noWish ? Vec3f{} : RawStick;
    MoveVector         = SmoothMove(dt, wanted);
    // Outside a dash the facing simply is the move. In a dash it turns by itself, at 15% of the
    // steering rate, and with no wish it holds its line.
    if (CurrentState != State::Dash) {
        FaceDir = MoveVector;
        return;
    }
    const float length = MoveVector.GetNorm();
    const Vec3f facing = length < noWish ? GetForward() : FaceDir / length;
    const Vec3f target = wanted.GetNorm() < noWish ? facing : wanted;
    FaceDir            = TurnedTowards(facing, target, dt * GetParam(Tuning::SteeringRate) * dashSteering);
}

/// From a stand the move goes straight to what is wanted. Under way its length and its direction follow apart, so that
/// a turn costs no speed.
Vec3f CreaturesMove_G::SmoothMove(float dt, const Vec3f& wanted) const
{
    constexpr float underWay = 0.33f;
    constexpr float inTheAir = 0.01f;
    constexpr float airHaste = 2;

    const float haste  = IsPlayer() && GroundHeightKept > inTheAir ? airHaste : 1;
    const float length = MoveVector.GetNorm();
    // Haste scales only the part of the damping above 1, so a value of 1 stays 1. A damping of 5
    // becomes (5 - 1) * 2 + 1 = 9 for a player in the air.
    if (length < underWay)
        return DampVec3Linear(MoveVector, wanted, ToDampingFactor((GetParam(Tuning::StartDamping) - 1) * haste + 1), dt);

    const float wantedLength = wanted.GetNorm();
    const float change       = dt * haste * (IsPlayer() ? GetParam(Tuning::Acceleration) : 1);
    Vec3f       direction    = MoveVector / length;
    // With nothing wanted there is no direction to turn to, so it keeps the old one while it slows
    // down.
    if (wantedLength > 0)
        direction = TurnedTowards(direction, wanted / wantedLength, dt * GetParam(Tuning::SteeringRate));
    // The clamp stops it from overshooting: from 0.8 towards 0.5 with a change of 0.1 it gives
    // 0.7, and from 0.55 exactly 0.5.
    return direction * (length + K_Clamp(wantedLength - length, -change, change));
}

// ---- After the state has run ---------------------------------------------------------------------------------------

void CreaturesMove_G::ClampVelocity()
{
    constexpr float maxVerticalSpeed = 15;
    constexpr float maxSpeed         = 30;

    if (CurrentState == State::ImpactEjectEnemies)
        return;
    Vec3f& velocity = GetVelocity();
    // The vertical limit comes before the overall one, which then shortens what is left as a
    // whole. A velocity of (40, -20, 0) first gets y = -15 and then, at length 42.7, shrinks to
    // about (28.1, -10.5, 0).
    velocity.y      = K_Clamp(velocity.y, -maxVerticalSpeed, maxVerticalSpeed);
    velocity.ClampNormMax(maxSpeed);

    // Who is told to stay where he is meets the world only while something moves him.
    const OrderType order = GetCurrentOrderType();
    if ((order == OrderType::StayAttack || order == OrderType::DontMove) && velocity.GetNorm() > K_Epsilon)
        SetFlag(MoverFlag::Sweeps);

    const bool mayDrift = IsPlayer() || order == OrderType::ChaseOnSpline || MoveFlags.Has(MoveFlag::IgnoresScenery);
    // Off the ground it falls straight down, and y is kept. ChaseOnSpline is exempt because that
    // order passes through the ground and can't count on landing.
    if (!mayDrift && !IsLanded())
        velocity.x = velocity.z = 0;
}
