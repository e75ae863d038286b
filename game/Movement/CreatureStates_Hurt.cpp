// A player is hurt.
//
//   a hit -----------> Impact --> Wait, ImpactFall, TeleportFall (caught), DeathBlur
//                        '-burning-> FireRun --> Wait, and all that ends a dash
//                      a trap holds him first
//   a long drop -----> ImpactFall --> Wait, GlisMove, DeathBlur
//   deep water ------> ImpactWater --> Wait, Drown
//   a fall volume ---> TeleportFall --> Checkpoint, DeathBlur
//   found in hiding -> ImpactHide --> Wait

#include "Movement/CreatureStates_G.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Guidance/Smell_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Bumper.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Vocabulary/Names.h"

namespace {

// The velocity while the landing animation plays: downwards, so that he stays on the ground.
constexpr Vec3f PressedDown{ 0, -3, 0 };

// Each mishap makes the game more lenient for a while.
constexpr float MishapSeconds = 180;
// The weight of the pulse that LeapOutOfWater adds to the leniency, in place of the default one.
constexpr float WetMishap     = 10;
constexpr float LeastGrace = 3, GracePerLeniency = 0.005f, GraceAfterLanding = 2.5f;  // seconds without attacks

constexpr float SplashHeight    = 0.02f;
constexpr float KnockedDownTime = 2;
constexpr float LoadLift        = 0.1f;  // of what he hid under, above where it was hit
constexpr float FallFade = 0.5f, FallTime = 1;
constexpr float CaughtTime = 0.8f;  // in which he sees who has caught him
constexpr float Startled   = 1.1f;  // the speed of his leap, then
constexpr float SunkTime   = 0.9f;  // in which he sees what he has got into
constexpr Vec3f Sinking{ 0, -0.25f, 0 };

constexpr float FireSteering   = 2;
constexpr float FireTakeOff    = 1;     // upwards, units a second
constexpr float FireBumpSpeed  = 0.2f;  // of a dash
constexpr float FireBumpCosine = -0.15f;

// These groups decide in BeginImpact which cause of death is noted and which leniency channel is
// raised. The rivals' hits matter in ThrowBack, where the direction may be changed.
constexpr FlagSet<MoveFlag> HitsOfCreatures{ MoveFlag::GroundHit, MoveFlag::AnyAttack };
constexpr FlagSet<MoveFlag> HitsOfVolumes{ MoveFlag::VolumeHit, MoveFlag::BurningHit };
constexpr FlagSet<MoveFlag> HitsOfRivals{ MoveFlag::PunchHit, MoveFlag::StickHit, MoveFlag::BombHit };
constexpr FlagSet<MoveFlag> HitsThatThrow{ MoveFlag::ThrownToPoint, MoveFlag::BombHit };

struct DifficultyRow {
    int UsualLoss;  ///< by water and by drops
    int HitExtra;
};
// Indexed by the number of the difficulty, so the rows must stay in that order. A hit with a
// damage of 1 costs 1 in the first three rows, 2 in the fourth and 5 in the last.
constexpr DifficultyRow Difficulties[DifficultyCount] = { { 1, 0 }, { 1, 0 }, { 1, 0 }, { 2, 1 }, { 4, 4 } };

const DifficultyRow& GetDifficultyRow()
{
    const auto row = static_cast<size_t>(ScriptMgr().GameMgr->GetDifficulty());
    // A value outside the table falls back to the first row. A negative one becomes huge in the
    // cast to size_t and is caught as well.
    return Difficulties[row < std::size(Difficulties) ? row : 0];
}

// The first row that matches wins, so the order of the table is a ranking: a hit that burns and
// also bites is explained by the fire. Without a match there is no text.
int FindReason(FlagSet<MoveFlag> hits)
{
    constexpr std::pair<FlagSet<MoveFlag>, TextId::Id> reasons[] = {
        { MoveFlag::BurningHit, TextId::HurtByFire },
        { MoveFlag::ChargeHit, TextId::HurtByHorns },
        { MoveFlag::BounceHit, TextId::HurtByLeap },
        { MoveFlag::PinchHit, TextId::HurtByPinch },
        { MoveFlag::EnemyHit, TextId::HurtByBite },
        { MoveFlag::ThrownHit, TextId::HurtByThrow },
        { { MoveFlag::BombHit, MoveFlag::BlastHit }, TextId::HurtByBlast },
    };
    const auto* const reason = std::ranges::find_if(reasons, [&](const auto& row) { return hits.Has(row.first); });
    return reason != std::end(reasons) ? reason->second : TextId::None;
}

float GetGraceTime()
{
    const LevelManipulator_G* const level = ScriptMgr().GetLevelManipulator();
    // The minimum applies before the landing time is added. A channel value of 200 gives 1, raised
    // to 3, so 5.5 seconds in all; 1000 gives 5, so 7.5. Without a level it is 5.5 too.
    return K_MaxFloat(level ? level->GetChannel(LeniencyChannel::Creatures) * GracePerLeniency : 0, LeastGrace) + GraceAfterLanding;
}

void LoseCover(CreaturesMove_G& mover)
{
    // Kept from before the throw, because the cover still has to be placed once he no longer
    // carries it.
    const Agent_K* const cover = mover.GetCarried() ? mover.GetCarried()->GetOwner() : nullptr;
    if (!cover)
        return;
    if (cover->Kind.Has(AgentKind::Breakable))
        return mover.ThrowCarriedObject(false, true);
    mover.ThrowCarriedObject(true);
    if (Node_K* const node = cover->GetNode().Get()) {
        // HitVector is read as a place here, not as a direction as in StateImpact.
        node->SetWorldPosition(mover.HitVector + K_UpAxis * LoadLift);
        node->UpdateTransform();
    }
}

/// In a match a blow helps nobody on his way: he is thrown aside, and not towards the find that he is led to.
Vec3f KeepOffFind(const PlayerMove_G& victim, const Vec3f& way)
{
    const std::optional<Vec3f> find = MultiGameToBePlayed::GetMatch() ? Smell_G::FindTarget(victim.GetPlayerIndex()) : std::nullopt;
    const Vec3f                goal = find ? FlatDirection(*find - victim.GetPosition()) : Vec3f{};
    // Without a match or a find the goal is zero, so the product is 0 and the way stays as it is.
    // The same goes for a throw that already leads away from the find.
    if (way.DotProduct(goal) <= 0)
        return way;
    const Vec3f side = goal.Cross(K_UpAxis);
    // He goes to the side that he was already leaning to, with the same flat speed. With the goal
    // at (0, 0, 1) the side is (-1, 0, 0); a way of (0.6, 0, 0.8) has a length of 1 and a product
    // of -0.6 with it, and becomes (1, 0, 0). Any upward part is dropped.
    return side * std::copysign(way.GetNormXZ(), way.DotProduct(side));
}

}  // namespace

// ---- Shared ---------------------------------------------------------------------------------------------------------

bool CreatureStates_G::IsHurtByContact() const
{
    // The tests go from the general to the particular, and the first that spares him decides. A
    // human cook is open to ground hits alone, and a protected player to traps alone.
    const PlayerMove_G* const player = AsPlayerMove();
    if (!MoveFlags.Has(MoveFlag::AnyHit) || !player)
        return false;
    if (GetCreature()->IsHumanCook() && !MoveFlags.Has(MoveFlag::GroundHit))
        return false;
    if (player->HumanProtected && !MoveFlags.Has(MoveFlag::TrapHit))
        return false;
    // Grace time and the bonus keep off attacks. A hit that isn't among those still hurts him.
    const bool isSpared = player->EnemyGraceTime > 0 || ScriptMgr().GameMgr->Bonuses.AttackProtection;
    return !(isSpared && MoveFlags.Has(MoveFlag::AnyAttack));  // another may have begun its attack before he was struck
}

bool CreatureStates_G::IsHardLanding() const
{
    const PlayerMove_G* const player = AsPlayerMove();
    // Written as a negated comparison, so a drop of exactly the limit isn't hard, and neither is
    // one that isn't a number.
    if (!player || player->HumanProtected || !(GetDrop() > GetParam(Tuning::HurtingDrop)))
        return false;
    const auto* const bumper = dynamic_cast<const IT_Bumper*>(GetContactAgent());
    // A bumper that acts immediately takes the landing over. Anything else, or no contact at all,
    // leaves it hard.
    return !bumper || !bumper->IsImmediate();
}

bool CreatureStates_G::IsDeadPlayer() const
{
    return IsPlayer() && ScriptMgr().Life.IsDead();
}

void CreatureStates_G::PlayEffect(Name_K effect, const Vec3f* position)
{
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(effect, CreatureNode, true, position);
}

int CreatureStates_G::GetUsualEnergyLoss()
{
    return GetDifficultyRow().UsualLoss;
}

void CreatureStates_G::CountMishap(LeniencyChannel channel, float weight)
{
    // Without a level manipulator the mishap isn't counted. Otherwise the pulse lasts for the 180
    // seconds of MishapSeconds.
    if (LevelManipulator_G* const level = ScriptMgr().GetLevelManipulator())
        level->AddChannelPulse(channel, weight, MishapSeconds);
}

// ---- A hit ----------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateImpact(float dt, const CreatureInput& input)
{
    // A survivor's trap is forgotten here, however the state ends, so that it can't hold him at
    // the next hit. A dead player keeps his.
    if (StateLeaving) {
        if (PlayerMove_G* const player = AsPlayerMove(); player && !IsDeadPlayer())
            player->Trap = {};
        return;
    }
    // The entry frame only sets things up, and may already change the state. The flight is moved
    // from the next frame on.
    if (StateEntered)
        return BeginImpact();
    // While the trap has him, neither the flight nor the landing below is run.
    if (IsHeldByTrap(dt))
        return;

    FollowApex();
    // ThrowBack normally sends him along -HitVector, so a burning player heads the way he flies,
    // and others head towards where the blow came from. After a throw to a point HitVector lies
    // along the flight instead.
    SetHeading(Hurt.Burns ? -HitVector : HitVector);
    if (AnimId == Anim::ImpactLand)
        SetVelocity(PressedDown);
    else
        StepJumpSteered(dt, Hurt.Burns, true, 0, 0);
    UpdateGroundEffects(dt);

    // HasTakenOff keeps the ground that he starts from from counting as a landing. LandAfterImpact
    // starts ImpactLand, and the block below waits for that to end from the next frame on.
    if (AnimId != Anim::ImpactLand && HasTakenOff() && IsLanded())
        return LandAfterImpact();
    if (AnimId == Anim::ImpactLand) {
        if (LeaveIf(IsDeadPlayer(), State::DeathBlur))
            return;
        if (HasAnimPlayedOut(Anim::ImpactLand))
            return RecoverFromImpact();
    }
    // Set afresh in each frame that gets this far, so the grace is still nearly whole when he gets
    // up and RecoverFromImpact reads it.
    if (PlayerMove_G* const player = AsPlayerMove())
        player->EnemyGraceTime = GetGraceTime();
}

void CreatureStates_G::BeginImpact()
{
    FeelImpact(Vibration::Rumble);
    // The old fire is put out before the new hit is looked at. Whether he burns now depends on the
    // flag of this hit, and Hurt.Burns keeps the answer for the whole flight.
    StopBurning();
    Hurt.Burns = MoveFlags.Has(MoveFlag::BurningHit);
    // Creatures that aren't players stop here: they are neither thrown nor charged energy by this
    // state.
    if (LeaveIf(!IsPlayer(), State::Wait))
        return;

    ResetStateDefaults();
    SetMoveVector({});
    // The apex starts at his present height, so an earlier, higher jump doesn't make the landing
    // after this hit a hard one.
    JumpApexY = Position.y;
    SetFlag({ MoverFlag::StepsDown, MoverFlag::OnSupport }, false);
    PlayEffect(Fx::Impact);

    if (MoveFlags.Has(HitsOfCreatures | HitsOfVolumes | HitsThatThrow)) {
        DeathCause = Death::Hurt;
        // A hit that merely throws sets the cause of death but isn't a mishap. If creatures and
        // volumes have both struck him, it is counted for the creatures.
        if (MoveFlags.Has(HitsOfCreatures | HitsOfVolumes))
            CountMishap(MoveFlags.Has(HitsOfCreatures) ? LeniencyChannel::Creatures : LeniencyChannel::Third);
    } else if (MoveFlags.Has(MoveFlag::CaughtByChaser)) {
        // Reached when none of the groups above has hit him. He pays HitDamage without the extra
        // for the difficulty, and TeleportFall reads the same flag again to show him caught.
        CountMishap(LeniencyChannel::Third);
        DeathCause = Death::Human;
        Creature->LoseEnergy(HitDamage);
        return ChangeState(State::TeleportFall);
    }

    ThrowBack();
    if (PlayerMove_G* const player = AsPlayerMove(); player && player->Trap) {
        // Takes away the speed that ThrowBack has just given him. IsHeldByTrap launches the jump
        // again when the trap lets go.
        SetVelocity({});
        if (!MoveFlags.Has(MoveFlag::TrapHit))
            player->Trap = {};  // that was another time
        else
            ScriptMgr().Hud->DropSeenHints();  // of what else bites there
    }
    // Looked at again, because the trap may have been cleared just above.
    const PlayerMove_G* const caught = AsPlayerMove();
    PlayAnim(Hurt.Burns ? Anim::ImpactBurning : caught && caught->Trap ? Anim::ImpactWater : Anim::Impact);  // the caught struggle
    // Blinking and the bonus save him the energy, but not the throw. A volume brings its own text
    // for the loss; for other hits FindReason picks one from the flags.
    if (!Blinking && !ScriptMgr().GameMgr->Bonuses.EnergyProtection) {
        const PlayerMove_G* const player = AsPlayerMove();
        const int                 reason = player && MoveFlags.Has(MoveFlag::VolumeHit) ? player->VolumeText : FindReason(MoveFlags);
        Creature->LoseEnergy(HitDamage + GetDifficultyRow().HitExtra, reason);
    }
}

/// So that he is seen to be caught: on the side of the eye, and with his face towards it. Then he is swallowed. Who survives that is thrown
/// out like by any other hit.
bool CreatureStates_G::IsHeldByTrap(float dt)
{
    constexpr float holdTime = 1, pull = 12;  // seconds; of what is left of the way, in a second
    constexpr float before = 0.17f, above = 0.06f;
    constexpr float gulpAt = 0.5f, gulp = 0.7f;  // seconds; units a second

    // True means that this frame is dealt with and StateImpact has to stop. False means that no
    // trap holds him, so the usual flight goes on.
    PlayerMove_G* const player = AsPlayerMove();
    const Node_K* const trap   = player ? player->Trap.Get() : nullptr;
    if (!trap)
        return false;
    if (StateTime > holdTime) {
        if (LeaveIf(IsDeadPlayer(), State::DeathBlur))
            return true;
        // Once the trap is cleared, the next frame finds none and StateImpact carries on with this
        // jump, in the direction that ThrowBack stored.
        player->Trap = {};
        LaunchJump(Tuning::HitJumpHeight, Tuning::HitJumpLength, Tuning::HitJumpSpeed);
        return true;
    }
    Vec3f place = trap->GetWorldPosition();
    // He is pulled down through the scenery from 0.5 seconds until the hold ends at 1 second,
    // about 0.35 units at this speed, while he is still drawn to the middle of the trap.
    if (IsDeadPlayer() && StateTime > gulpAt) {
        MoveFlags.Set(MoveFlag::IgnoresScenery);
        SetVelocity(Flat(place - Position) * K_MinFloat(pull, K_InverseOrZero(dt)) - K_UpAxis * gulp);
        return true;
    }
    // The cast relies on the trap found above: only a player's mover can have given one.
    if (const CameraMove_G* const camera = static_cast<const Player_G*>(Creature)->GetCamera()) {
        player->FaceTowards(camera->GetEye());
        place += FlatDirection(camera->GetEye() - place) * before + K_UpAxis * above;
    }
    // The smaller factor keeps him from overshooting. With a dt of 0.02 the limit is 50, so 12
    // applies and he covers 24 percent of the way in that frame; with 0.1 the limit is 10 and he
    // arrives exactly. A dt of zero gives no speed.
    SetVelocity((place - Position) * K_MinFloat(pull, K_InverseOrZero(dt)));
    return true;
}

void CreatureStates_G::ThrowBack()
{
    if (MoveFlags.Has(MoveFlag::ThrownToPoint)) {
        constexpr float longest = 0.7f;  // seconds, however far away that is: he wants to go on
        constexpr float above   = 0.15f;

        const Vec3f way   = HitVector - Position;
        const float speed = GetParam(Tuning::HitJumpSpeed) * GetBaseSpeed();
        // HitVector is a target point in this branch. The speed is raised where the way is long: 7
        // units in 0.7 seconds need at least 10 units a second, and a usual speed below that gives
        // way.
        LaunchJumpTo(HitVector, K_MaxFloat(GetParam(Tuning::HitJumpLength), way.y + above), K_MaxFloat(speed, way.GetNormXZ() / longest));
        // Turned from a point into a flat unit direction once the jump is launched, because
        // StateImpact uses it as a heading.
        HitVector -= Position;
        HitVector.SafeNormalizeXZ();
        return;
    }
    if (MoveFlags.Has(MoveFlag::TrapHit))
        DeathCause = Death::Hurt;
    // HitVector points against the flight, while KeepOffFind expects and returns the flight
    // itself, hence the two signs.
    if (MoveFlags.Has(HitsOfRivals) && AsPlayerMove())
        HitVector = -KeepOffFind(*AsPlayerMove(), -HitVector);
    Jump.Dir = -HitVector;
    LaunchJump(Tuning::HitJumpHeight, Tuning::HitJumpLength, Tuning::HitJumpSpeed);
}

void CreatureStates_G::LandAfterImpact()
{
    // A hard landing goes before the fire: ImpactFall charges for the drop and puts the flames
    // out, so no FireRun follows.
    if (LeaveIf(IsHardLanding(), State::ImpactFall))
        return;
    // The state isn't left here. StateImpact sees by the animation that he is down and waits for
    // it to end.
    if (!Hurt.Burns)
        return PlayAnim(Anim::ImpactLand);
    if (IsDeadPlayer()) {
        PlayAnim(Anim::ImpactLand);
        return ChangeState(State::DeathBlur);
    }
    StartFireRun();
    ChangeState(State::FireRun);
}

// The common way out of Impact and ImpactFall for a player who has survived.
void CreatureStates_G::RecoverFromImpact()
{
    const PlayerMove_G* const player = AsPlayerMove();
    if (player && player->EnemyGraceTime > 0 && MultiGameToBePlayed::GetMatch())
        StartBlink(player->EnemyGraceTime);  // the others see that they can't strike him yet
    TriggerIngameDialog(TalkEvent::AfterImpact);
    ChangeState(State::Wait);
}

// ---- On fire --------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateFireRun(float dt, const CreatureInput& input)
{
    // Undoes what the entry has set, whichever way he leaves: the sound, the alignment and the
    // flames.
    if (StateLeaving) {
        StopSound(Sound::FireRun);
        AlignAlways = false;
        return StopBurning();
    }
    if (StateEntered) {
        ResetStateDefaults();
        PlaySound(Sound::FireRun);
        Hurt.FireStartEnd = PlayAnimOnce(Anim::FireRunStart);
        JumpApexY         = Position.y;
        AlignAlways       = true;
    }
    // All of these end the run before it is moved, and the first that holds decides where he goes.
    if (LeaveIf(IsOnSlideGround(), State::GlisMove) || LeaveIf(IsOnSlideObject(), State::GlisMoveOnObject)
        || LeaveIf(ShouldFall(true), State::Fall) || LeaveIfHit())
        return;

    EndEngagement();
    AlignAxis = GroundNormal;

    const Vec3f forward  = GetForwardXZ();
    const Vec3f side     = K_UpAxis.Cross(forward);
    // He can steer but not stop, since just the sideways part of his input is used. The push is an
    // acceleration: full input at a dt of 0.02 adds 2 * 0.02 = 0.04 units a second.
    const Vec3f push     = side * (FireSteering * MoveVector.DotProduct(side)) + DownVector * Creature->GetTuningValue();
    // The upward part is carried over from the last heading, while the speed forwards is set anew,
    // so braking by input has no effect.
    const Vec3f velocity = K_UpAxis * Heading.y + forward * GetBaseSpeed() + push * dt;
    SetHeading(velocity);
    SetVelocity(velocity);
    if (AnimId != Anim::FireRun && StateTime > Hurt.FireStartEnd)
        PlayAnim(Anim::FireRun);

    // A wall that he merely touches at under a fifth of the run speed doesn't throw him back.
    const bool bumps = WallHit && Heading.GetNormXZ() > GetRunSpeed() * FireBumpSpeed && RunsIntoWall(FireBumpCosine);
    if (LeaveIf(Heading.y > FireTakeOff, State::DashFall) || LeaveIf(bumps, State::DashBump) || LeaveIf(BurnTime < K_Epsilon, State::Wait))
        return;
    UpdateGroundEffects(dt, GroundEffect::Run);
}

// ---- Drops, water, pits ---------------------------------------------------------------------------------------------

void CreatureStates_G::StateImpactFall(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        // On a slide he goes on before the drop is paid for, so that landing costs him nothing
        // here.
        if (LeaveIf(IsOnSlideGround(), State::GlisMove))
            return;
        ResetStateDefaults();
        // Must come before the question whether he is dead, since this loss may be what kills him.
        // Animation, sound and vibration all depend on the answer.
        PayForDrop();
        const bool isDeadly = ScriptMgr().Life.IsDead();
        AnimEnd             = PlayAnimOnce(isDeadly ? Anim::HardLandingDead : Anim::HardLanding);
        PlaySound(isDeadly ? Sound::DeadlyLanding : Sound::HardLanding);
        ScriptMgr().Vibrate(Creature, isDeadly ? Vibration::Hit : Vibration::Tap, VibrationManager_C::TopPriority);
        MoveFlags.Clear(MoveFlag::HardLandingAhead);
        StopBurning();
        DeathCause = Death::Fall;
    }
    StopOnGround(dt);
    UpdateGroundEffects(dt);
    if (StateTime <= AnimEnd)
        return;
    if (!IsDeadPlayer())
        return RecoverFromImpact();
    // With several players a dead one goes to Wait, and the blur is kept for a player who is
    // alone.
    ChangeState(ScriptMgr().GetNbPlayers() <= 1 ? State::DeathBlur : State::Wait);
}

void CreatureStates_G::PayForDrop()
{
    const float excess = GetDrop() - GetParam(Tuning::HurtingDrop);
    if (!(excess > 0))
        return;
    // The clamp keeps the number in range for the cast below. If DropPerEnergy is zero, the depth
    // adds nothing.
    const float further = K_Clamp(excess * K_InverseOrZero(GetParam(Tuning::DropPerEnergy)), 0, PlayerLife::MostLife);
    // Fractions are cut off before the 1 is added: an excess of 2.5 with a DropPerEnergy of 1 and
    // a usual loss of 1 costs 1 + 2 + 1 = 4.
    Creature->LoseEnergy(GetUsualEnergyLoss() + static_cast<int>(further) + 1, TextId::HurtByDrop);
}

void CreatureStates_G::StateImpactWater(float dt, const CreatureInput& input)
{
    constexpr int patience = 3;  // leaps that take him nowhere, until he is put back

    if (StateLeaving) {
        Descending = false;
        return;
    }
    PlayerMove_G* const player = AsPlayerMove();
    if (StateEntered) {
        if (player)
            player->MarkWayAshore();
        LeapOutOfWater();
        // Asked after the leap has taken its energy. Death goes first, so a player who has run out
        // drowns even if he has also leapt in vain too often; that takes a count of at least 4.
        if (LeaveIf(IsDeadPlayer(), State::Drown) || LeaveIf(player && player->LeapsInVain > patience, State::TeleportFall))
            return;
        Descending = false;
    }

    // Looked for in each frame, so the jump is bent towards the bank while he flies. Without a way
    // ashore he keeps the direction that he has.
    const std::optional<Vec3f> ashore = player ? player->FindWayAshore() : std::nullopt;
    if (ashore) {
        Jump.Dir            = *ashore;
        player->IsLedAshore = true;
    }
    StepJump(dt, ashore.has_value(), false, AnimId == Anim::ImpactWaterLand);
    UpdateGroundEffects(dt);
    // As in StateImpact, a landing counts once he has left the place where he began.
    if (HasTakenOff()) {
        NoticeDescent();
        if (ashore && StandsOnBumper())
            return LeapTowardsBank();  // it would throw him anywhere
        if (IsLanded() && AnimId != Anim::ImpactWaterLand)
            return PlayAnim(Anim::ImpactWaterLand);
    }
    if (Descending)
        AttractToTargets();
    // Losing the ground during the landing animation ends the state too, so he isn't stuck in it
    // when he slips off an edge.
    if (AnimId == Anim::ImpactWaterLand && (HasAnimPlayedOut(Anim::ImpactWaterLand) || !IsLanded()))
        ChangeState(State::Wait);
}

void CreatureStates_G::LeapOutOfWater()
{
    PlaySound(Sound::Splash);
    PlaySound(Sound::WaterCry);
    if (IsPlayer())
        TriggerIngameDialog(TalkEvent::WaterImpact);
    FeelImpact(Vibration::Hit);
    StopBurning();
    LeapTowardsBank();

    const Vec3f surface = CreatureNode->GetWorldPosition() + K_UpAxis * SplashHeight;
    PlayEffect(Fx::Plunge, &surface);
    PlayEffect(Fx::Impact);
    // A creature that isn't a player always pays. A player does so when PaysForWater says so.
    if (PlayerMove_G* const player = AsPlayerMove(); !player || player->PaysForWater())
        Creature->LoseEnergy(GetUsualEnergyLoss(), TextId::HurtByWater);
    CountMishap(LeniencyChannel::Third, WetMishap);
}

// Apart from LeapOutOfWater so that StateImpactWater can repeat the leap from a bumper without a
// second splash, loss of energy or mishap.
void CreatureStates_G::LeapTowardsBank()
{
    LeaveGround();
    LaunchJump(Tuning::WaterJumpHeight, Tuning::WaterJumpLength, Tuning::WaterJumpSpeed);
    PlayAnim(Anim::ImpactWater);
}

void CreatureStates_G::StateTeleportFall(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        // Set while he sinks. Left behind, it would let him pass through the scenery after this
        // state.
        MoveFlags.Clear(MoveFlag::IgnoresScenery);
        return ThrowCarriedObject(false, true);
    }
    if (StateEntered) {
        CountMishap(LeniencyChannel::Third);
        ResetStateDefaults();
        StopBurning();
        // Three ways in: a caught player leaps up, a drowned one sinks, and both are seen for a
        // while before the fade. Any other fall fades at once. Being caught goes before drowning.
        const bool isCaught = MoveFlags.Has(MoveFlag::CaughtByChaser), sinks = !isCaught && IsPlayer() && DeathCause == Death::Drowned;
        Hurt.IsFading = !isCaught && !sinks;
        if (Hurt.IsFading)
            Fade::Out(*Creature, FallFade);
        else
            SetVelocity(isCaught ? K_UpAxis * Startled : K_ZeroVector);
        if (isCaught) {
            PlayAnim(Anim::ImpactBurning);  // with both paws on his tail
            PlaySound(Sound::Cry);
        }
        if (sinks) {
            constexpr Name_K mud = K_NameCrc("FX_Mire");

            MoveFlags.Set(MoveFlag::IgnoresScenery);
            const Vec3f surface = CreatureNode->GetWorldPosition() + K_UpAxis * SplashHeight;
            PlaySound(Sound::Splash);
            PlayEffect(mud, &surface);
            PlayAnim(Anim::ImpactWater);
        }
        SetFlag(MoverFlag::OnSupport, false);
        TeleportFallFlag = true;
        if (MoveFlags.Has(MoveFlag::HardLandingAhead))
            PlayAnim(Anim::FallOut);
        MoveFlags.Clear(MoveFlag::HardLandingAhead);
        return;
    }
    // The flag set on entry serves as the memory of which case this is, since the local there is
    // gone by now.
    const bool sinks = MoveFlags.Has(MoveFlag::IgnoresScenery);
    if (!Hurt.IsFading && StateTime > (sinks ? SunkTime : CaughtTime)) {
        Hurt.IsFading = true;
        // The clock starts again with the fade, so FallTime is counted from here: a caught player
        // stays at most about 0.8 + 1 seconds in this state.
        StateTime     = 0;
        Fade::Out(*Creature, FallFade);
    }
    if (sinks)
        SetVelocity(Sinking);
    else
        MoveInAir(dt);
    UpdateGroundEffects(dt);
    // Usually the dark screen ends it, so that he isn't seen to jump to the checkpoint. The time
    // limit makes sure that it ends even if the screen never gets dark.
    if (StateTime > FallTime || (Hurt.IsFading && Fade::IsDark(*Creature)))
        ChangeState(IsDeadPlayer() ? State::DeathBlur : State::Checkpoint);
}

// ---- Found in hiding ------------------------------------------------------------------------------------------------

void CreatureStates_G::StateImpactHide(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(Anim::Wait);
        StopBurning();
        PlaySound(Sound::Cry);
        // Done once on entry. He then stays down for the 2 seconds of KnockedDownTime, without any
        // loss of energy in this state.
        LoseCover(*this);
    }
    if (LeaveIf(StateTime > KnockedDownTime, State::Wait))
        return;
    UpdateGroundEffects(dt);
    StopOnGround(dt);
}
