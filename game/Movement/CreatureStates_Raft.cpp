// On a raft. The raft sails by the rider's stick and keeps him on its seat; these states paddle, strike and jump off.
//
//   Raft <-> RaftFrappe
//   Raft -> RaftExitJump -> RaftExitDoubleJump    straight up, unless a volume lets the stick steer

#include "Movement/CreatureStates_G.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Break.h"
#include "Physics/PhysicWorld_G.h"
#include "Physics/V_RaftMove.h"
#include "Vocabulary/Names.h"

namespace {

// Each raft names its own clip for a role such as idle or strike. Without a raft the clip that
// plays is left alone.
void PlayRiderAnim(CreaturesMove_G& mover, RiderAnim anim)
{
    if (const V_RaftMove* const raft = mover.GetRiddenRaft())
        mover.PlayAnimIfNew(raft->GetRiderAnim(anim));
}

/// The raft that he sat on went with its part of the level, or was hidden by a volume.
bool HasLostRaft(const CreaturesMove_G& mover)
{
    const V_RaftMove* const raft = mover.GetRiddenRaft();
    // A handle that was never set is no loss. One that is set but yields no raft, or a disabled
    // one, is.
    return !mover.Raft.Move.IsNull() && (!raft || raft->IsDisabled());
}

/// He drifts along with the raft that he left, and so comes down on it again.
void AddNearbyRaftVelocity(CreaturesMove_G& mover)
{
    // Called at the launch and again after each StepJump, because it adds to whatever velocity
    // stands at that moment.
    constexpr float range = 1.5f;

    if (const V_RaftMove* const raft = V_RAFT::FindNearestFree(mover.GetPosition(), range))
        mover.SetVelocity(mover.Velocity + Flat(raft->Motion.Velocity));
}

}  // namespace

// ---- Paddling ------------------------------------------------------------------------------------------------------

void CreatureStates_G::SitOnRaft(float dt)
{
    CaughtFlag = true;
    UpdateGroundEffects(dt);
    // The raft carries him, so a speed or heading of his own, left from before, must not move him
    // off the seat.
    SetVelocity({});
    SetHeading({});
}

void CreatureStates_G::StateRaft(float dt, const CreatureInput& input)
{
    constexpr float strokeTime = 0.5f;

    if (StateLeaving) {
        // The strike begins by attaching a paddle again, so this holds for a change to RaftFrappe,
        // too.
        Creature->DetachObject(V_RaftMove::Paddle);
        Raft.Move = {};
        return;
    }
    if (StateEntered) {
        ResetStateDefaults();
        SetVelocity({});
        PlayRiderAnim(*this, RiderAnim::Idle);
        Raft.AnimSwitchTime = 0;
        Creature->AttachObject(Bone::Link, V_RaftMove::Paddle);
    }
    // While a gesture lasts nothing below runs: neither a button, a hit nor a lost raft ends the
    // state from here, and the stroke times stand still.
    if (Raft.GestureTime > 0) {
        Raft.GestureTime -= dt;
        SitOnRaft(dt);
        PlayAnimIfNew(Raft.Gesture);
        return;
    }
    // After the race his input no longer counts. The speed goes back to 1 because paddling leaves
    // it at 0.66 or 1.25.
    if (IsPlayer() && GetPlayer()->RaceFinished) {
        PlayRiderAnim(*this, RiderAnim::Idle);
        return SetAnimSpeed(1);
    }
    const V_RaftMove* const raft  = GetRiddenRaft();
    // Both are false without a raft, so that the test for a lost one further down still gets its
    // turn.
    const bool              falls = raft && raft->IsFalling(), isLost = raft && raft->IsLost();
    // The first that holds wins, so a jump goes before a strike, and both before a hit. A raft
    // that falls forbids the strike, a lost one the jump, and jumping off is for a single player.
    if (LeaveIf(!isLost && ScriptMgr().GetNbPlayers() <= 1 && input[Button::Jump].Pressed, State::RaftExitJump)
        || LeaveIf(!falls && input[Button::Fight].Pressed, State::RaftFrappe) || LeaveIfHit() || LeaveIf(HasLostRaft(*this), State::Fall))
        return;
    SitOnRaft(dt);

    // A press sets the time anew and doesn't add to it: with 0.1 s left it becomes 0.5 s, not 0.6
    // s.
    Raft.StrokeTime = input[Button::Context].Pressed ? strokeTime : Raft.StrokeTime - dt;
    Raft.IsStroking = Raft.StrokeTime > 0;
    if (raft)
        PlayPaddleAnim(*raft, input);
    ForgetGround();
    Raft.AnimSwitchTime += dt;
}

/// On the outer side of a turn, else now left and now right, but not in a bank. A stroke that has begun is finished.
void CreatureStates_G::PlayPaddleAnim(const V_RaftMove& raft, const CreatureInput& input)
{
    constexpr float turning = 0.5f, leastStick = 0.1f, strokesPerSide = 1.25f, longAgo = 1000;
    constexpr float fastPace = 1.25f, slowPace = 0.66f, reach = 0.42f;

    if (Raft.ForcedAnim != Anim::Default) {
        PlayAnimIfNew(Raft.ForcedAnim);
        // No stroke counts as unfinished after this, so once the forced clip is withdrawn the next
        // one is chosen at once.
        Raft.AnimSwitchTime = longAgo;
        return SetAnimSpeed(1);
    }
    const Anim::Id sideA = raft.GetRiderAnim(Raft.IsStroking ? RiderAnim::FastStrokeA : RiderAnim::StrokeA);
    const Anim::Id sideB = raft.GetRiderAnim(Raft.IsStroking ? RiderAnim::FastStrokeB : RiderAnim::StrokeB);

    // Stays empty when he steers without a sharp turn, and then either side will do. A turn of
    // -0.6 asks for side A, 0.6 for side B, 0.3 for neither.
    std::optional<Anim::Id> wanted;
    if (std::abs(Raft.Turn.y) > turning)
        wanted = Raft.Turn.y < 0 ? sideA : sideB;
    else if (input.Move.GetNorm() <= leastStick)
        wanted = raft.GetRiderAnim(RiderAnim::Idle);

    // A clip of 0.8 s is kept for 1 s. When the pace changes, both sides name other clips, so a
    // slow stroke doesn't hold up a fast one.
    const bool isBusy = (AnimId == sideA || AnimId == sideB) && Raft.AnimSwitchTime <= strokesPerSide * GetAnimLength();
    // Water on just one side decides, even against the turn. With water on both sides or on
    // neither, the choice above stands. Idling is left as it is.
    if (!isBusy && wanted != raft.GetRiderAnim(RiderAnim::Idle))
        if (const bool hasRoom = raft.HasWaterBeside(reach); hasRoom != raft.HasWaterBeside(-reach))
            wanted = hasRoom ? sideA : sideB;
    if (wanted != AnimId && !isBusy) {
        // An empty wish differs from every clip, so it gets here after each stroke and a side is
        // drawn. If the same side comes up, its clip goes on and only the time restarts.
        PlayAnimIfNew(wanted ? *wanted : K_RandRange(0, 1) == 1 ? sideB : sideA);
        Raft.AnimSwitchTime = 0;
    }
    SetAnimSpeed(Raft.IsStroking ? fastPace : slowPace);
}

// ---- The strike ----------------------------------------------------------------------------------------------------

void CreatureStates_G::StateRaftFrappe(float dt, const CreatureInput&)
{
    constexpr float duration = 0.5f;

    if (StateLeaving)
        return Creature->DetachObject(V_RaftMove::Paddle);
    // The blow falls once, on entry. For the rest of the half second only the clip runs, and no
    // input is read.
    if (StateEntered)
        StrikeWithPaddle();
    PlayRiderAnim(*this, RiderAnim::Strike);
    SitOnRaft(dt);
    if (!LeaveIf(StateTime > duration, State::Raft))
        ForgetGround();
}

void CreatureStates_G::StrikeWithPaddle()
{
    constexpr Vec3f blade{ 0, 0.1f, 0.3f };
    constexpr float power = 20, lifetime = 0.05f, radius = 0.075f, reach = 0.3f;

    const Vec3f side = GetRotation().RotateVec3(K_SideAxis);
    if (PhysicWorld_G* const physics = GetPhysicWorld())
        physics->AddForceSource(CreatureNode, GetPosition() + GetRotation().RotateVec3(blade), side, power, lifetime, radius,
                                { ForceFlag::Explosion, ForceFlag::OfTheGame, ForceFlag::SparesThrown });
    Creature->AttachObject(Bone::Link, V_RaftMove::Paddle);
    // The height of the swing comes from the hand, so without that bone this part is left out. The
    // other blows still happen.
    if (GetBone(Bone::Link)) {
        const Segment swing{ { Position.x, GetBoneWorldPosition(Bone::Link).y, Position.z }, reach, side };
        IT_Break::GetAll().ForEach([&](IT_Break& breakable) { breakable.TestBreak(ActionKind::Stick, swing, this); });
    }
    IT_Break::BreakAround(ActionKind::Action, GetForward() * GetHeight(), *this);
}

// ---- Jumping off ---------------------------------------------------------------------------------------------------

void CreatureStates_G::BeginRaftJump(Tuning height, Tuning length, Tuning speed, Anim::Id anim)
{
    // The double jump starts in mid-air out of the first jump, whose marks would otherwise still
    // be standing.
    Descending      = false;
    Jump.DustRaised = false;
    LeaveGround();
    LaunchJump(height, length, speed);
    PlayAnim(anim);
}

void CreatureStates_G::FlyOffRaft(float dt, const CreatureInput& input, Anim::Id landing)
{
    // The clip itself tells that he is down, so each state must play the very clip that it passes
    // here.
    const bool hasLanded = AnimId == landing;
    if (hasLanded && (LeaveIf(input[Button::Jump].Pressed && Creature->CanJump(), State::Jump) || LeaveIf(IsLandingOver(), State::Wait)))
        return;
    StepJump(dt, !Raft.InJumpZone, false, hasLanded);
    UpdateGroundEffects(dt);
    AddNearbyRaftVelocity(*this);
}

void CreatureStates_G::StateRaftExitJump(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndJump();
    if (StateEntered) {
        PlayJumpSounds();
        BeginRaftJump(Tuning::JumpHeight, Tuning::JumpLength, Tuning::JumpSpeed, Anim::Jump);
        Jump.Dir = {};
        RaiseJumpDust();
        return AddNearbyRaftVelocity(*this);
    }
    ReachForLedges(Anim::JumpLand);
    if (LeaveIf(IsGrabRequested(), State::Grab))
        return;

    // At first he still touches what he jumps from, and that must not count as a landing.
    if (HasTakenOff()) {
        NoticeDescent();
        // The clip keeps the landing from being handled twice. The frame ends here without a step,
        // and FlyOffRaft takes over in the next.
        if (IsLanded() && AnimId != Anim::JumpLand) {
            if (LeaveIfProbingSpecialGround())
                return;
            IT_Break::BreakAround(ActionKind::Jump, -K_UpAxis, *this);
            PlayAnim(Anim::JumpLand);
            return PlayLandingSounds();
        }
    }
    // As long as a double jump is allowed, it takes the press before FlyOffRaft can turn it into
    // an ordinary jump, even during the landing clip.
    if (LeaveIf(Creature->CanDoubleJump() && input[Button::Jump].Pressed, State::RaftExitDoubleJump)
        || LeaveIf(IsHurtByContact() || MoveFlags.Has(MoveFlag::KnockedDown), State::Impact)
        || LeaveIf(IsHitByPlayer(), State::ImpactEnemies) || LeaveIfCatchingPoleOrWall(input))
        return;
    if (AnimId == Anim::JumpLand)
        RaiseLandingDust();
    FlyOffRaft(dt, input, Anim::JumpLand);
}

void CreatureStates_G::StateRaftExitDoubleJump(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        // A grab, a pole or a hit may end the jump in the air, where the landing below hasn't put
        // out the trail.
        ShowDoubleJumpTrail(false);
        return EndJump();
    }
    if (StateEntered) {
        PlaySound(Sound::DoubleJump);
        BeginRaftJump(Tuning::DoubleJumpHeight, Tuning::DoubleJumpLength, Tuning::DoubleJumpSpeed, Anim::DoubleJump);
        SetHeading(GetForward());
        ShowDoubleJumpTrail(true);
        return AddNearbyRaftVelocity(*this);
    }
    // Rolled up, he neither reaches for ledges, climbs walls nor lands. A hit, a pole or a grab
    // already asked for still ends the jump.
    const bool isRolledUp = IsInDoubleJumpWindow();
    if (!isRolledUp)
        ReachForLedges(Anim::JumpLand);
    if (LeaveIf(!isRolledUp && TryWallClimb(input), State::WallClimbLand) || LeaveIf(IsGrabRequested(), State::Grab) || LeaveIfHit())
        return;

    if (HasTakenOff() && !isRolledUp) {
        NoticeDescent();
        if (IsLanded() && AnimId != Anim::DoubleJumpLand) {
            if (LeaveIfProbingSpecialGround())
                return;
            RaiseLandingDust();
            ShowDoubleJumpTrail(false);
            StampOnGround();
            return PlayAnim(Anim::DoubleJumpLand);
        }
    }
    if (!LeaveIf(TryGrabPole(input), State::PoleGrab))
        FlyOffRaft(dt, input, Anim::DoubleJumpLand);
}
