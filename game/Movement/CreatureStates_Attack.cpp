// An enemy that its orders have engaged notices the player, and attacks him from the states in which it gets about.
//
//   Notice -> Wait, Walk, Run -> NearAttack, AttackBounce ---------------------------> AttackSuccess after a hit,
//                             -> AttackCharge -> AttackChargeImpact, ...ChargeSlide -> else Wait
//                             -> AttackThrow -> Wait
//                             -> AttackThief -> CarryWait, Wait

#include "Movement/CreatureStates_G.h"

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LostLoad.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_Carrying.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Vocabulary/Names.h"
#include "Volumes/DetectVolumeAgent_G.h"

#include <limits>

namespace {

constexpr float AnyDistance = std::numeric_limits<float>::infinity();
constexpr float ChargeSpeed = 2;

// Seconds after a hit in which the end of the attack is followed by a taunt.
constexpr float UsualGloat  = 1;
constexpr float ChargeGloat = 3;

IT_Carrying* GetBroughtObject(const DetectVolumeAgent_G* volume)
{
    HandleTo<Agent_K> brought;
    return volume && volume->GetBroughtObject(brought) ? dynamic_cast<IT_Carrying*>(brought.Get()) : nullptr;
}

/// It lies about, or a player has it who isn't hitting out with it.
bool IsThereForTheTaking(const IT_Carrying& object)
{
    const Node_K* const node = object.GetNode().Get();
    if (!node || node->Flags.Has(NodeFlag::OutOfWorld) || object.IsDisposed() || object.IsDelivered())
        return false;
    const CreaturesMove_G* const carrier = object.GetCarrier();
    return carrier ? carrier->IsPlayer() && carrier->GetState() != State::CarryUseStick : node->Flags.Has(NodeFlag::InQueries);
}

bool IsLookingAt(const PlayerMove_G& hero, const Vec3f& position)
{
    constexpr float sameFloor = 0.5f, near = 2;

    const Vec3f way = position - hero.GetPosition();
    return std::abs(way.y) < sameFloor && way.GetNorm() < near && way.DotProduct(hero.GetForward()) > 0;
}

/// In a ball just in front of it: its hero, or in a match who leads. Whoever is behind and only stands in its way is spared.
PlayerMove_G* FindStruck(const CreaturesMove_G& mover, const Vec3f& direction)
{
    constexpr float reach = 0.15f;

    const auto isThere = [&](const PlayerMove_G* hero) {
        return hero && Vec3f::Distance(hero->GetPosition(), mover.Position + direction * reach) < reach;
    };
    if (const MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch())
        for (const Player_G* const player : Friends_G::GetPlayers())
            if (PlayerMove_G* const hero = player->GetPlayerMover();
                isThere(hero) && hero->EnemyGraceTime <= 0 && match->GetLead(player->GetPlayerIndex()) > 0)
                return hero;
    return isThere(mover.GetHero()) ? mover.GetHero() : nullptr;
}

/// Only its horns hurt.
bool HasRunPast(const CreaturesMove_G& mover, const PlayerMove_G& hero)
{
    constexpr float horns = 0.1f;
    return (hero.GetPosition() - mover.GetPosition()).DotProduct(mover.GetForward()) < horns;
}

/// True when it has struck him.
bool StrikeHero(CreaturesMove_G& mover, const Vec3f& direction, MoveFlag hit, float gloatTime)
{
    constexpr float peace = 12;  // in a match: not twice in a row

    PlayerMove_G* const hero    = FindStruck(mover, direction);
    const bool          charges = hit == MoveFlag::ChargeHit;
    if (!hero || (charges && (hero->GetState() == State::CarryUseStick || HasRunPast(mover, *hero))))
        return false;
    if (hit == MoveFlag::EnemyHit || !ScriptMgr().IsGameplayBlocked()) {
        hero->MoveFlags.Set(hit);
        hero->HitVector = -direction;
        hero->HitDamage = charges && mover.Orders->Run.IsHarmless ? 0 : 1;
        hero->PeaceTime = MultiGameToBePlayed::GetMatch() ? peace : 0;
    }
    mover.AttackHitTime = gloatTime;
    return true;
}

/// Of several players, to whom it happens for the first time. Who plays alone reads it when it has cost him a heart.
void TellOfHorns(const PlayerMove_G* hero)
{
    MultiGameToBePlayed* const match = hero ? MultiGameToBePlayed::GetMatch() : nullptr;
    if (match && match->IsNewTo(hero->GetPlayerIndex(), TextId::DodgeHorns))
        ScriptMgr().Hud->ShowNotice(TextId::DodgeHorns, 0, hero->GetPlayerIndex());
}

/// In a match whoever lets the horns pass him by a hair's breadth is proud of it. Elsewhere there is more to be done than that.
void CheerDodge(const CreaturesMove_G& mover)
{
    constexpr float near = 0.45f, ahead = 0.3f;

    const PlayerMove_G* const hero = MultiGameToBePlayed::GetMatch() ? mover.GetHero() : nullptr;
    if (!hero || mover.AttackHitTime > 0)
        return;
    const Vec3f              way       = Flat(hero->GetPosition() - mover.GetPosition());
    const float              onward    = way.DotProduct(mover.GetForward());
    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (particles && onward < ahead && (way - mover.GetForward() * onward).GetNorm() < near)
        particles->PlayEffect(Fx::Cheer, hero->GetCreatureNode(), true, nullptr, Bone::Head, hero->GetSkeleton());
}

/// Seen from there: among several players nobody stands still for him, so he makes for where who runs on will be.
Vec3f FindWayOfCharge(const PlayerMove_G& hero, const Vec3f& from, float untilOff)
{
    constexpr int steps = 4;

    const Vec3f toHim = Flat(hero.GetPosition() - from);
    Vec3f       way   = toHim;
    for (int i = 0; MultiGameToBePlayed::GetMatch() && i < steps; ++i)
        way = toHim + Flat(hero.Velocity) * (untilOff + way.GetNorm() / ChargeSpeed);
    return way;
}

bool ChargeBreakables(CreaturesMove_G& mover)
{
    constexpr float brow = 0.1f, reach = 0.5f, broad = 0.15f;

    // Whoever stands between them is struck first, unless it has missed him already.
    if (const PlayerMove_G* const hero = mover.Orders->Run.HasMissed ? nullptr : mover.GetHero()) {
        const Vec3f way   = Flat(hero->GetPosition() - mover.Position);
        const float ahead = way.DotProduct(mover.GetForward());
        if (ahead > 0 && ahead < reach + broad && (way - mover.GetForward() * ahead).GetNorm() < broad)
            return false;
    }
    for (int i = 0; i < IT_Break::GetCount(); ++i)
        if (IT_Break::GetAt(i).TestBreak(ActionKind::Charge, { mover.Position + K_UpAxis * brow, reach, mover.GetForward() }, &mover))
            return true;
    return false;
}

}  // namespace

// ---- Whom it is after ----------------------------------------------------------------------------------------------

void CreatureStates_G::TurnToHero()
{
    const PlayerMove_G* const hero = GetHero();
    if (Vec3f way = hero ? hero->GetPosition() - GetPosition() : Vec3f{}; way.SafeNormalizeXZ())
        TurnToward(GetPosition() + Flat(way));
}

void CreatureStates_G::RequestAttackBehavior(bool on)
{
    if (Enemies_G* const enemy = GetEnemy())
        enemy->CallBehavior(K_Behavior<&Enemies_G::EnemyBehavior>, on ? BehaviorCode::Request : BehaviorCode::Cancel);
}

// ---- Noticing him, and losing him ----------------------------------------------------------------------------------

/// After a moment that is drawn, so that several don't start as one.
bool CreatureStates_G::ShouldNotice(float dt)
{
    if (!MoveFlags.Has(MoveFlag::Engaged) || MoveFlags.Has(MoveFlag::Noticed) || !GetEnemy())
        return false;
    if (MoveFlags.Has(MoveFlag::NoticeDelayRuns))
        return (NoticeDelay -= dt) < 0;
    MoveFlags.Set(MoveFlag::NoticeDelayRuns);
    NoticeDelay = K_Rand();
    return false;
}

bool CreatureStates_G::EndEngagement()
{
    const Enemies_G* const enemy = MoveFlags.Has(MoveFlag::Noticed) && !MoveFlags.Has(MoveFlag::Engaged) ? GetEnemy() : nullptr;
    if (!enemy || GetCarried())
        return false;
    Orders->PushOrder(true, enemy->MoveOrder);
    MoveFlags.Clear({ MoveFlag::Noticed, MoveFlag::NoticeDelayRuns });
    return true;
}

void CreatureStates_G::StateNotice(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return MoveFlags.Set(MoveFlag::Noticed);
    const Enemies_G* const enemy = GetEnemy();
    if (StateEntered) {
        ResetStateDefaults();
        Attack.StartEnd   = PlayAnimOnce(Anim::Notice);
        Attack.HasAlarmed = false;
        if (enemy && enemy->AttackOrder.Type != OrderType::None && enemy->AttackOrder.Type != GetCurrentOrderType())
            Orders->PushOrder(true, enemy->AttackOrder);
        if (PlayerMove_G* const hero = GetHero(); hero && IsLookingAt(*hero, Position))
            hero->TriggerIngameDialog(TalkEvent::Noticed);
    }
    if (StateTime > Attack.StartEnd) {
        if (LeaveIf(!enemy || !enemy->RaisesAlarm || std::exchange(Attack.HasAlarmed, true), State::Wait))
            return;
        Attack.StartEnd += PlayAnimOnce(Anim::Alarm);
    }
    if (LeaveIf(IsHitByPlayer(), State::ImpactEnemies))
        return;
    FaceHero();
    StopOnGround(dt);
}

// ---- When it attacks -----------------------------------------------------------------------------------------------

/// Never, without a reach.
bool CreatureStates_G::MayAttackWithin(std::optional<float> reach) const
{
    const PlayerMove_G* const hero = reach && IsAfterHero() ? GetHero() : nullptr;
    return hero && hero->EnemyGraceTime <= 0 && Vec3f::DistanceSq(hero->GetPosition(), Position) <= *reach * *reach;
}

bool CreatureStates_G::CanNearAttack() const
{
    return GetEnemy() && MayAttackWithin(GetEnemy()->NearAttackDistance);
}

bool CreatureStates_G::CanBounceAttack() const
{
    return GetEnemy() && MayAttackWithin(GetEnemy()->BounceAttackDistance);
}

bool CreatureStates_G::CanThrowAttack() const
{
    return GetEnemy() && GetEnemy()->ThrowTime && MayAttackWithin(AnyDistance);
}

/// Who runs after one of several players charges when he is near, and sees him rear up.
bool CreatureStates_G::CanChargeAttack() const
{
    constexpr float near = 1.5f;

    const bool isAfterOne = MultiGameToBePlayed::GetMatch() && GetCurrentOrderType() == OrderType::Chase;
    return GetEnemy() && GetEnemy()->ChargeAttack && !Orders->Run.NeedsRunUp && MayAttackWithin(isAfterOne ? near : AnyDistance)
        && (!isAfterOne || IsInPictureOf(*GetHero()->GetPlayer(), Position + K_UpAxis * GetHeight()));
}

bool CreatureStates_G::CanThiefAttack() const
{
    const Enemies_G* const enemy = IsAfterHero() ? GetEnemy() : nullptr;
    if (!enemy || !enemy->ThiefAttackDistance)
        return false;
    const IT_Carrying* const prize = GetBroughtObject(GetWatchedVolume());
    return prize && IsThereForTheTaking(*prize) && !Orders->IsBehindWhoWonItBack()
        && Vec3f::Distance(prize->GetNode()->GetWorldPosition(), GetPosition()) < *enemy->ThiefAttackDistance;
}

// ---- What attacks share --------------------------------------------------------------------------------------------

void CreatureStates_G::BeginAttack(Anim::Id anim)
{
    ResetStateDefaults();
    AnimEnd = PlayAnimOnce(anim);
}

bool CreatureStates_G::LeaveIfAttackIsOver()
{
    return LeaveIf(StateTime > AnimEnd, IsAfterHero() && AttackHitTime > 0 ? State::AttackSuccess : State::Wait);
}

void CreatureStates_G::StateAttackSuccess(float dt, const CreatureInput& input)
{
    constexpr float breather = 1;

    if (StateLeaving)
        return;
    if (StateEntered)
        BeginAttack(Anim::Taunt);
    if (LeaveIf(StateTime > AnimEnd + breather, State::Wait) || LeaveIfHit())
        return;
    TurnToHero();
    StopOnGround(dt);
}

// ---- A bite, a throw, a leap ---------------------------------------------------------------------------------------

void CreatureStates_G::StateNearAttack(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered)
        BeginAttack(Anim::NearAttack);
    if (LeaveIfAttackIsOver() || LeaveIfHit())
        return;
    TurnToHero();
    if (IsInStrikeWindow())
        StrikeHero(*this, GetForward(), MoveFlag::EnemyHit, UsualGloat);
    StopOnGround(dt);
}

// When the throw is over, it jeers until the next one.
void CreatureStates_G::StateAttackThrow(float dt, const CreatureInput& input)
{
    constexpr float usualTime = 3;
    constexpr float aimTime   = 0.5f;  // then it no longer follows him: who runs on is missed

    if (StateLeaving)
        return RequestAttackBehavior(false);
    if (StateEntered) {
        ResetStateDefaults();
        Attack.StartEnd = PlayAnimOnce(Anim::AttackThrow);
        AnimEnd         = GetEnemy() ? GetEnemy()->ThrowTime.value_or(usualTime) : usualTime;
        RequestAttackBehavior(true);
    }
    if (LeaveIf(CanNearAttack(), State::NearAttack) || LeaveIfHit())
        return;
    if (StateTime > Attack.StartEnd)
        PlayAnimIfNew(Anim::Taunt);
    if (LeaveIf(StateTime > AnimEnd, State::Wait))
        return;
    if (StateTime < aimTime && GetEnemy())
        GetEnemy()->TakeAim();
    if (StateTime < aimTime || StateTime > Attack.StartEnd)
        TurnToHero();
    StopOnGround(dt);
}

void CreatureStates_G::StateAttackBounce(float dt, const CreatureInput& input)
{
    constexpr float takeOff = 0.43f, touchDown = 0.6f;
    constexpr float leapSpeed = 1.9f;

    if (StateLeaving)
        return;
    if (StateEntered)
        BeginAttack(Anim::AttackBounce);
    if (LeaveIfAttackIsOver() || LeaveIfHit())
        return;

    if (StateTime >= takeOff && StateTime < touchDown) {
        FallWithVelocity(dt, Orders->KeepOff(false, Attack.Way) * leapSpeed);
        StrikeHero(*this, Attack.Way, MoveFlag::BounceHit, UsualGloat);
        return;
    }
    if (StateTime < takeOff) {
        FaceHero();
        Attack.Way = GetForward();
    }
    StopOnGround(dt);
}

// ---- A charge ------------------------------------------------------------------------------------------------------

// It paws the ground before it is off.
void CreatureStates_G::StateAttackCharge(float dt, const CreatureInput& input)
{
    constexpr float aims = 0.5f;  // of the time before it is off; then it rears up, and no longer follows him: who steps aside is missed
    constexpr float isUp = 0.7f, comesDown = 0.9f;  // likewise: meanwhile it may take its time

    if (StateLeaving) {
        Orders->Run.ChargesOnTo.reset();
        Orders->Run.ChargesAt.reset();
        Orders->Run.HasMissed = false;
        if (GetEnemy() && GetEnemy()->SeesByVolume)  // it guards a ground
            Orders->AskForRunUp();
        if (Attack.IsOff)
            CheerDodge(*this);
        return RequestAttackBehavior(false);
    }
    if (StateEntered) {
        ResetStateDefaults();
        Attack.StaysUp  = Orders->Run.RearsLonger;
        Attack.StartEnd = PlayAnimOnce(Anim::ChargeStart) + Attack.StaysUp;
        Attack.IsOff    = false;
        RequestAttackBehavior(true);
        TellOfHorns(GetHero());
    }
    if (LeaveIfHit())
        return;

    if (StateTime <= Attack.StartEnd) {
        const float usual = Attack.StartEnd - Attack.StaysUp, aimed = aims * usual;
        if (StateTime >= aimed && StateTime - dt < aimed)
            PlayEffect(Fx::LandDust);
        if (const PlayerMove_G* const hero = StateTime < aimed ? GetHero() : nullptr)
            TurnToward(Orders->Run.ChargesAt.value_or(GetPosition() + FindWayOfCharge(*hero, GetPosition(), Attack.StartEnd - StateTime)));
        if (Attack.StaysUp != 0)
            StretchAnim(StateTime, isUp * usual, comesDown * usual, Attack.StaysUp);
        return StopOnGround(dt);
    }
    if (!std::exchange(Attack.IsOff, true)) {
        PlayAnim(Anim::Charge);
        Attack.Way = GetForward();
    }
    RunCharge(dt);
}

void CreatureStates_G::RunCharge(float dt)
{
    constexpr float chargeTime = 1, longest = 3;  // seconds
    constexpr float turns = 10;                   // a second: the more sharply, the more it has to

    const std::optional<Vec3f>& goal = Orders->Run.ChargesOnTo;
    if (goal) {
        Attack.Way = (Attack.Way + FlatDirection(*goal - Position) * K_MinFloat(turns * dt, 1)).Normalize();
        TurnToward(Position + Attack.Way);
    }
    if (StateTime > Attack.StartEnd + (goal ? longest : chargeTime)) {
        if (Heading.DotProduct(Attack.Way) < ChargeSpeed / 2)
            Orders->AskForRunUp();
        return ChangeState(State::AttackChargeSlide);
    }
    FallWithVelocity(dt, Attack.Way * ChargeSpeed);
    LeaveIf((!Orders->Run.HasMissed && StrikeHero(*this, GetForward(), MoveFlag::ChargeHit, ChargeGloat)) || ChargeBreakables(*this),
            State::AttackChargeImpact);
}

void CreatureStates_G::StateAttackChargeImpact(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered)
        BeginAttack(Anim::ChargeImpact);
    if (!LeaveIfHit() && !LeaveIfAttackIsOver())
        StopOnGround(dt);
}

void CreatureStates_G::StateAttackChargeSlide(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        BeginAttack(Anim::ChargeSlide);
        Attack.Way         = GetForward();
        Attack.SlideLength = GetEnemy() ? GetEnemy()->SlideDistance : EnemySettings().SlideDistance;
        Attack.HasStopped  = false;
    }
    if (StateTime > AnimEnd && !std::exchange(Attack.HasStopped, true)) {
        AnimEnd += PlayAnimOnce(Anim::ChargeSlideEnd);
        TurnToward(Position - GetForward());
    } else if (LeaveIfAttackIsOver()) {
        return;
    }
    if (LeaveIf(IsHurtByContact() && !MoveFlags.Has(MoveFlag::EnemyHit), State::Impact)
        || LeaveIf(MoveFlags.Has(MoveFlag::KnockedDown), State::ImpactHide) || LeaveIf(IsHitByPlayer(), State::ImpactEnemies))
        return;

    if (!Attack.HasStopped && StateTime < Attack.SlideLength / ChargeSpeed)
        FallWithVelocity(dt, Attack.Way * ChargeSpeed);
    else
        StopOnGround(dt);
}

// ---- A theft -------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateAttackThief(float dt, const CreatureInput& input)
{
    constexpr float outOfSight = 5;  // from the player: he would look for whom to strike

    if (StateLeaving) {
        CancelFaceTowards();
        if (GetCarried() && GetHero() && Vec3f::Distance(GetHero()->GetPosition(), Position) < outOfSight)
            TellOfStolenLoad();  // also who has put it down and gone on: else he would only find it gone
        return RequestAttackBehavior(false);
    }
    if (StateEntered) {
        const IT_Carrying* const load = GetHero() ? GetHero()->GetLoad() : nullptr;
        BeginAttack(load && load->GetUses().Has(CarryKind::Stick) ? Anim::StealBaton : Anim::Steal);
        const IT_Carrying* const prize = GetBroughtObject(GetWatchedVolume());
        if (prize && !prize->GetCarrier())
            FaceTowards(prize->GetNode()->GetWorldPosition());
        else
            FaceHero();
        RequestAttackBehavior(true);
        ThrowCarriedObject(false);
    }
    if (LeaveIf(StateTime > AnimEnd, GetCarried() ? State::CarryWait : State::Wait) || LeaveLoadIf(IsHitByPlayer(), State::ImpactEnemies))
        return;
    if (MoveFlags.Has(MoveFlag::ActionTouches))
        StealBroughtObject();
    StopOnGround(dt);
}

/// Whoever has run on meanwhile, or past it, keeps it.
void CreatureStates_G::StealBroughtObject()
{
    constexpr float reach = 0.6f, behind = -0.1f;

    IT_Carrying* const prize = GetBroughtObject(GetWatchedVolume());
    const Vec3f        way   = prize ? prize->GetNode()->GetWorldPosition() - Position : K_ZeroVector;
    if (prize && way.GetNorm() < reach && way.DotProduct(GetForwardXZ()) > behind && !Orders->IsBehindWhoWonItBack()) {
        prize->Throw(false, false);
        prize->PickUp(*this);
    }
}
