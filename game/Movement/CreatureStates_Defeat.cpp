// An enemy is hit by the player. Any other creature that is put into one of these states goes back to Wait.
//
//   a hit --> ImpactEnemies ---------> Dazed --> Wait
//               |         |              ^
//               |         '--> ImpactEjectEnemies
//               v                        |
//             DeathEnemies <-------------'  no life left

#include "Movement/CreatureStates_G.h"

#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/KeptNotice.h"
#include "Interface/LostLoad.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Switch.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Carrying.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr float StandingSpeed = 0.01f;  // slower than this, a flight has met a wall
// Holds him to the ground while the landing animation plays.
constexpr Vec3f PressedDown{ 0, -3, 0 };
constexpr float DazedShelter = 0.1f;  // seconds in which the same hit doesn't count again

// A dead enemy sinks, spins and shrinks away in one second.
constexpr Vec3f Sinking{ 0, -0.1f, 0 };
constexpr float FastestSpin = 4 * K_Pi;
constexpr float Wobble = 0.5f, WobbleAngle = 1.5f * K_Pi;
constexpr float IntangibleFrom = 0.5f;

/// The share of its life that a hit takes; none when the hit throws it, and takes that on landing.
std::optional<float> GetDamage(const Enemies_G& enemy, FlagSet<MoveFlag> hit)
{
    // An empty answer is not zero damage: it sends him flying, and StateImpactEjectEnemies takes
    // the damage on landing.
    const auto damageOf = [](const EnemyWeakness& weakness) { return weakness.Ejects ? std::nullopt : std::optional(weakness.Damage); };
    // The order decides if several flags are set. A trap takes a whole life from anyone, while a
    // ball does so only to a hostile enemy and nothing to others.
    if (hit.Has(MoveFlag::TrapHit))
        return 1;
    if (hit.Has(MoveFlag::StickHit))
        return damageOf(enemy.Stick);
    if (hit.Has(MoveFlag::PunchHit))
        return damageOf(enemy.Punch);
    if (hit.Has(MoveFlag::BallHit))
        return enemy.IsHostile() ? 1 : 0;
    return hit.Has({ MoveFlag::BombHit, MoveFlag::BlastHit }) ? enemy.BombDamage : 0;
}

State GetStateAfterHit(const Enemies_G& enemy)
{
    return enemy.DazedTime > 0 ? State::Dazed : State::Wait;
}

/// He who has struck it is told so, the first times.
bool ShouldBeStruckAgain(const Enemies_G& enemy)
{
    constexpr int lessons = 2;
    // A negative punch damage marks an enemy whom punches can't hurt, so the advice to strike
    // again would be wrong for him.
    return enemy.DazedTime > 0 && enemy.IsHurtWhileDazed && enemy.Punch.Damage >= 0 && IsNewToPlayer(TextId::StrikeAgain, lessons);
}

/// What he has to bring lies beside him: the button is for that first.
bool HasSomethingToPickUp(const CreaturesMove_G& hero)
{
    constexpr float near = 2;

    // Without a running errand nothing has to be brought, and the search is skipped.
    const auto* const errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    return errand && std::ranges::any_of(IT_Carrying::GetAll(), [&](const IT_Carrying* thing) {
               // Asked first, so a thing without whereabouts is passed over before its node is
               // used.
               return thing->FindWhereabouts() && Vec3f::Distance(thing->GetNode()->GetWorldPosition(), hero.GetPosition()) < near
                   && errand->IsToBring(*thing);
           });
}

/// Unless he has taken something else meanwhile: the button would put that down.
void TellToStrikeAgain(const PlayerMove_G* hero)
{
    const IT_Carrying* const load = hero ? hero->GetLoad() : nullptr;
    // With something in his hands he is told only if it can serve as a stick. With empty hands he
    // is told unless something he has to bring lies near; a missing hero counts as nothing near.
    if (load ? load->GetUses().Has(CarryKind::Stick) : !hero || !HasSomethingToPickUp(*hero))
        KeepNotice(TextId::StrikeAgain);
}

void ShrinkAway(Node_K& node, float progress, float dt)
{
    // Falls quickly at first: halfway through, a quarter is left. The spin then runs at three
    // quarters of its fastest, and the wobble brings the scale from 0.25 down to about 0.2.
    const float rest = (1 - progress) * (1 - progress);
    node.SetRotation((node.LocalRot * Quat::SetAxisAngle(dt * (1 - rest) * FastestSpin, K_UpAxis)).Normalize());
    // The lower bound keeps the scale above zero, where the node's transform could no longer be
    // inverted.
    node.SetScale(K_MaxFloat(K_Epsilon, rest + rest * Wobble * std::sin((1 - rest) * WobbleAngle)));
    node.InvalidateTransform();
    node.UpdateTransform();
    if (node.ObjectDatas)
        node.ObjectDatas->SetAlpha(rest);
    // From the middle on he no longer turns up in queries, though he can still be seen.
    if (progress > IntangibleFrom)
        node.Flags.Clear(NodeFlag::InQueries);
}

}  // namespace

bool CreatureStates_G::IsHitByPlayer() const
{
    const Enemies_G* const enemy = MoveFlags.Has(MoveFlag::AnyHit) ? GetEnemy() : nullptr;
    // An enemy on its wandering path can't be hit at all.
    if (!enemy || GetCurrentOrderType() == OrderType::WanderingSpline)
        return false;
    // Negative damage means immune to that kind of hit. If both flags are set, being immune to one
    // of them is enough to refuse the hit.
    return !(MoveFlags.Has(MoveFlag::PunchHit) && enemy->Punch.Damage < 0)
        && !(MoveFlags.Has(MoveFlag::StickHit) && enemy->Stick.Damage < 0);
}

void CreatureStates_G::StateImpactEnemies(float dt, const CreatureInput& input)
{
    Enemies_G* const enemy = GetEnemy();
    if (StateLeaving || LeaveIf(!enemy, State::Wait))
        return;
    if (StateEntered) {
        ResetStateDefaults();
        StopBurning();
        PlayerMove_G* const hero = GetHero();
        // The place is kept for StateDeathEnemies, which hands it to the spawn point with the
        // reward.
        if (hero)
            enemy->LastHitPosition = Position;
        if (const auto effect = GetAgentDefine(CreatureNode, "IMPACT_FX"); effect && ScriptMgr().Particles)
            ScriptMgr().Particles->PlayEffect(effect->Name(), CreatureNode, true, nullptr, Bone::Head, GetSkeleton());
        PlaySound(Sound::Cry);

        const std::optional<float> damage = GetDamage(*enemy, MoveFlags);
        // The first test has to stay first: it leaves when there is no damage value, so the second
        // never reads an empty one. Damage is applied here only if the hit doesn't throw him.
        if (LeaveIf(!damage, State::ImpactEjectEnemies) || LeaveIf(enemy->ApplyDamage(*damage) <= 0, State::DeathEnemies))
            return;
        AnimEnd = PlayAnimOnce(Anim::ImpactEnemy);
        if (hero)
            hero->TriggerIngameDialog(TalkEvent::HitEnemy);
    }
    ThrowCarriedObject(true);
    if (LeaveIf(StateTime > AnimEnd, GetStateAfterHit(*enemy)))
        return;
    UpdateGroundEffects(dt);
    StopOnGround(dt);
}

// He who struck it is told what to do next, while he can still run after it.
void CreatureStates_G::StateImpactEjectEnemies(float dt, const CreatureInput& input)
{
    Enemies_G* const         enemy   = GetEnemy();
    // Not null only if there is an enemy with an effect of its own, which is why the code below
    // may use the enemy after testing just this.
    GameParticleMgr_G* const trailer = enemy && enemy->EjectEffect ? ScriptMgr().Particles.Get() : nullptr;
    if (StateLeaving) {
        if (trailer)
            trailer->StopEffect(enemy->EjectEffect, CreatureNode);
        return;
    }
    if (LeaveIf(!enemy, State::Wait))
        return;
    // Noted before the weakness is chosen, and kept for the whole flight, so the landing is
    // reckoned with the same weakness as the launch.
    if (StateEntered)
        Eject.ByStick = MoveFlags.Has(MoveFlag::StickHit);
    const EnemyWeakness& weakness = Eject.ByStick ? enemy->Stick : enemy->Punch;
    if (StateEntered) {
        ResetStateDefaults();
        SetMoveVector({});
        PlayAnim(Anim::Eject);
        Jump.Dir = HitVector;
        LaunchJump(weakness.EjectHeight, weakness.EjectLength, weakness.EjectSpeed);
        // Asked before the damage is taken: only if his life is greater than it will he get up
        // again. With 0.5 left and a damage of 0.5 there is nothing more to strike.
        Eject.AsksForMore = enemy->LifeFactor > weakness.Damage && ShouldBeStruckAgain(*enemy);
    }

    if (Eject.AsksForMore)
        TellToStrikeAgain(GetHero());
    SetFlag(MoverFlag::StepsDown, false);
    // He flies along the hit but faces against it, towards where it came from.
    SetHeading(-HitVector);
    if (AnimId == Anim::EjectLand)
        SetVelocity(PressedDown);
    else
        StepJumpSteered(dt, false, true, 0, 0);
    if (trailer)
        trailer->PlayEffect(enemy->EjectEffect, CreatureNode, false);
    UpdateGroundEffects(dt);

    // The animation's test makes this happen once, and HasTakenOff keeps the ground he starts from
    // from counting as a landing. A flight stopped by a wall ends here as well.
    if (AnimId != Anim::EjectLand && HasTakenOff() && (IsLanded() || Heading.GetNormXZ() < StandingSpeed)) {
        PlayAnim(Anim::EjectLand);
        PlayEffect(Fx::LandDust);
        if (LeaveIf(enemy->ApplyDamage(weakness.Damage) <= 0, State::DeathEnemies))
            return;
    }
    if (AnimId == Anim::EjectLand)
        LeaveIf(HasAnimPlayedOut(Anim::EjectLand), GetStateAfterHit(*enemy));
}

void CreatureStates_G::StateDazed(float dt, const CreatureInput& input)
{
    constexpr float down = 0.3f, rises = 0.7f;  // of the usual time: in between it may take longer

    const Enemies_G* const enemy = GetEnemy();
    if (StateLeaving || LeaveIf(!enemy, State::Wait))
        return;
    if (StateEntered) {
        ResetStateDefaults();
        PlayAnim(Anim::Dazed);
        // With a DazedTime of 3 and 2 seconds more he lies for 5, and the animation is stretched
        // between 0.9 and 2.1 so that it still fits.
        AnimEnd = enemy->DazedTime + Orders->Run.LiesLonger;
        // After a flight the answer given at the launch stands; it is asked anew only when he
        // comes from a hit that didn't throw him.
        if (GetPrevState() != State::ImpactEjectEnemies)
            Eject.AsksForMore = ShouldBeStruckAgain(*enemy);
        StopBurning();
    }
    // Time goes before a hit: if both fall into one frame, he gets up. The shelter keeps the hit
    // that brought him here from striking a second time.
    if (LeaveIf(StateTime > AnimEnd, State::Wait)
        || LeaveIf(enemy->IsHurtWhileDazed && StateTime > DazedShelter && IsHitByPlayer(), State::ImpactEnemies))
        return;
    if (Eject.AsksForMore)
        TellToStrikeAgain(GetHero());
    if (Orders->Run.LiesLonger > 0)
        StretchAnim(StateTime, down * enemy->DazedTime, rises * enemy->DazedTime, Orders->Run.LiesLonger);
    UpdateGroundEffects(dt);
    StopOnGround(dt);
}

void CreatureStates_G::StateDeathEnemies(float dt, const CreatureInput& input)
{
    Enemies_G* const enemy = GetEnemy();
    if (StateLeaving) {
        if (enemy)
            CreatureNode->Flags.Clear(NodeFlag::InQueries);
        return;
    }
    if (LeaveIf(!enemy, State::Wait))
        return;
    if (StateEntered) {
        ResetStateDefaults();
        AnimEnd = PlayAnimOnce(Anim::EnemyDeath);
        PlaySound(Sound::EnemyDeath);
        NoWantedMove   = true;
        Eject.Vanished = 0;
        // Only for an enemy that attacks as a thief, and only if the hero has a load or what he is
        // to bring lies near.
        if (const PlayerMove_G* const hero = enemy->ThiefAttackDistance ? GetHero() : nullptr;
            hero && (hero->GetLoad() || HasSomethingToPickUp(*hero)))
            TellOfBeatenThief(hero->GetLoad());
        SetFlag(MoverFlag::StepsDown, false);
    }

    if (StateTime <= AnimEnd) {
        SetVelocity({});
    } else {
        // Vanished is still zero only in the first frame after the animation, so reward and effect
        // come once. This has to stay ahead of the line that adds the time.
        if (Eject.Vanished == 0) {
            if (const EnemyDummyGen* const spawnPoint = GetSpawnPoint())
                spawnPoint->DropReward(Position, enemy->LastHitPosition);
            enemy->PlayDeathEffect();
            const OrderType order = GetCurrentOrderType();
            // These are done with at once, without sinking and shrinking.
            if (order == OrderType::Tapette || order == OrderType::Hide || enemy->ChargeAttack)
                return enemy->OnDeath();
        }
        Eject.Vanished += dt;
        SetVelocity(Sinking);
        ShrinkAway(*CreatureNode, Eject.Vanished, dt);
        // Vanished grows by seconds and serves as the progress too, so after one second he is gone
        // and the enemy is told.
        if (Eject.Vanished > 1)
            return enemy->OnDeath();
    }
    UpdateGroundEffects(dt);
    SetHeading({});
    SetMoveVector({});
}
