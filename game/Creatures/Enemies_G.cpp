/*
 * Turns the text settings of an enemy into data and hands its mover the first order. One table
 * maps each key to a field or a small reader, and ReadTextOrders runs it over the object's text
 * and then the node's, so the later text wins. The spawn point, found through the script manager's
 * generator, supplies the anchor and the markers, and is told when a life ends. The remaining code
 * answers questions from the state of the mover and throws projectiles along a computed arc. Reset
 * must come before the text is read again, since the readers only overwrite what the text
 * mentions.
 */
#include "Creatures/Enemies_G.h"

#include "Animation/MessageTrack.h"
#include "Creatures/EnemyDummyGen.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Sight.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MainPlayer.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/ItemMgr_G.h"
#include "Physics/ThrownMove_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

// ---- Its settings --------------------------------------------------------------------------------------------------

namespace {

using Enemy = Enemies_G;
using Line  = DefineLine;

constexpr float WideRadius   = 0.2f;  // within which an order has arrived
// For CHASE and STAY_ATTACK; THIEF keeps the wide one.
constexpr float NarrowRadius = 0.1f;
constexpr float Anywhere     = 1000;  // how far one sees who goes by a volume

// The field is a template argument, so that the table can hold a plain function pointer for each
// setting.
template <float EnemySettings::*Field>
void IfGiven(Enemy& enemy, const Line& line)
{
    line.TakeIfGiven(enemy.*Field);
}

// Size, Name and Node keep what an earlier key wrote; a reader that depends on them has to set
// them itself.
void SetOrder(CreatureOrder& order, OrderType type, float speed, float radius)
{
    order.Type   = type;
    order.Speed  = speed;
    order.Radius = radius;
}

// Size is cleared here because SetOrder leaves it alone: a ROUND in the object's text may have
// filled it before the node's text says DONTMOVE.
void SetStanding(CreatureOrder& order, OrderType type, float radius)
{
    SetOrder(order, type, 0, radius);
    order.Size = 0;
}

template <OrderType Type>
void ReadPatrol(Enemy& enemy, const Line& line)
{
    // FloatOr takes the default first and the index of the value second. So the speed is the
    // second value and Size the first: a lone 3 gives Size 3 at speed 1, and no value at all gives
    // Size 2 at speed 1.
    SetOrder(enemy.MoveOrder, Type, line.FloatOr(1, 1), WideRadius);
    enemy.MoveOrder.Size = line.FloatOr(2);
}

// SeeDistance is written even when the third value is missing, so a distance that was read earlier
// becomes 1.
void ReadChaseOnSpline(Enemy& enemy, const Line& line)
{
    enemy.MoveOrder.Type = OrderType::ChaseOnSpline;
    enemy.MoveOrder.Name = line.Name();
    enemy.MoveOrder.Size = line.FloatOr(0.8f, 1);
    enemy.SeeDistance    = line.FloatOr(1, 2);
}

// Kept apart from MoveOrder, so that both can be given; OnTextOrdersRead decides which one starts.
void ReadRespawnOnSpline(Enemy& enemy, const Line& line)
{
    enemy.RespawnOrder.Type  = OrderType::RespawnOnSpline;
    enemy.RespawnOrder.Name  = line.Name();
    enemy.RespawnOrder.Speed = line.FloatOr(1, 1);
}

void ReadHide(Enemy& enemy, const Line& line)
{
    SetStanding(enemy.MoveOrder, OrderType::Hide, 0);
    line.TakeIfGiven(enemy.SeeDistance);
    line.TakeIfGiven(enemy.AttackDistance, 1);
}

// Flag and gravity go together: UpdateGravity derives the gravity from the flag, so a zero without
// the flag would be undone by its next call. The mover isn't tested, as ReadTextOrders returns
// before the tables when there is none.
void IgnoreScenery(Enemy& enemy, const Line&)
{
    enemy.GetCreatureMover()->MoveFlags.Set(MoveFlag::IgnoresScenery);
    enemy.SetGravity(0);
}

template <OrderType Type>
void ReadPost(Enemy& enemy, const Line& line)
{
    enemy.MoveOrder.Type = Type;
    IgnoreScenery(enemy, line);
}

void ReadWandering(Enemy& enemy, const Line& line)
{
    enemy.MoveOrder.Size = line.FloatOr(1);
    enemy.MoveOrder.Node = {};
    ReadPost<OrderType::WanderingSpline>(enemy, line);
}

// A distance replaces both volume senses, even when the key has no value. In that case SeeDistance
// stays as it was, which is 1000 after a SEE_VOL.
void ReadSeeDistance(Enemy& enemy, const Line& line)
{
    if (line.Has())
        enemy.SeeDistance = static_cast<float>(line.Int());
    enemy.SeesByVolume = enemy.SeesByVolumeObject = false;
}

// Sets its own flag without clearing the other, so both volume senses can be on together.
template <bool EnemySettings::*Field>
void SeeBy(Enemy& enemy, const Line&)
{
    enemy.*Field      = true;
    enemy.SeeDistance = Anywhere;
}

// Rebuilds the whole weakness but carries Damage over, so the impact and eject keys may come in
// either order. STICK_EJECT with the single value 0.5 gives height 0.5, length 0.4 and speed 0.7.
void ReadEject(EnemyWeakness& weakness, const Line& line, float height, float length, float speed)
{
    weakness = { weakness.Damage, true, line.FloatOr(height), line.FloatOr(length, 1), line.FloatOr(speed, 2) };
}

// Replaces the anchor that ReadTextOrders has set to the spawn point's node, which is why that is
// done before the tables are read. Without a world or a name the spawn point remains the anchor.
void ReadMoveReference(Enemy& enemy, const Line& line)
{
    if (const World_K* const world = enemy.GetNode()->GetWorld(); world && line.Has())
        enemy.GetCreatureMover()->Orders->Run.AnchorNode = world->FindNodeByName(line.Name());
}

// clang-format off
constexpr DefineKey<Enemy> EnemyKeys[] = {
    // What it does when it is left alone
    { "DONTMOVE",          [](Enemy& enemy, const Line&) { SetStanding(enemy.MoveOrder, OrderType::DontMove, WideRadius); } },
    { "DONOTHING",         [](Enemy& enemy, const Line&) { SetStanding(enemy.MoveOrder, OrderType::DoNothing, WideRadius); } },
    { "ROUND",             &ReadPatrol<OrderType::GoRound> },
    { "LINE",              &ReadPatrol<OrderType::GoLine> },
    { "SQUARE",            &ReadPatrol<OrderType::GoSquare> },
    { "CHASEONSPLINE",     &ReadChaseOnSpline },
    { "HIDE",              &ReadHide },
    { "WANDERINGSPLINE",   &ReadWandering },
    { "THROWINGGUARD",     &ReadPost<OrderType::ThrowingGuard> },
    { "TAPETTE",           &ReadPost<OrderType::Tapette> },
    { "RESPAWNONSPLINE",   &ReadRespawnOnSpline },
    { "SETMOVEREF",        &ReadMoveReference },
    // ... and once it has noticed the player
    { "CHASE",             [](Enemy& enemy, const Line& line) { SetOrder(enemy.AttackOrder, OrderType::Chase, line.FloatOr(1), NarrowRadius); } },
    { "THIEF",             [](Enemy& enemy, const Line& line) { SetOrder(enemy.AttackOrder, OrderType::Thief, line.FloatOr(1), WideRadius); } },
    { "STAY_ATTACK",       [](Enemy& enemy, const Line&) { SetStanding(enemy.AttackOrder, OrderType::StayAttack, NarrowRadius); } },
    // Its body
    { "SPEED",             &IfGiven<&Enemy::MotionSpeed> },
    { "HEIGHT",            &IfGiven<&Enemy::Height> },
    { "RUN_ANIM_SPEED",    &IfGiven<&Enemy::RunAnimSpeed> },
    { "WALK_ANIM_SPEED",   &IfGiven<&Enemy::WalkAnimSpeed> },
    { "NO_DECOR",          &IgnoreScenery },
    { "DANGER_SIDE",       [](Enemy& enemy, const Line&) { enemy.GetCreatureMover()->MoveFlags.Set(MoveFlag::DangerSide); } },
    { "OPEN_SAS",          &Enemy::OpensAirlocks },
    // Its senses
    { "SEE_DIST",          &ReadSeeDistance },
    { "SEE_VOL",           &SeeBy<&Enemy::SeesByVolume> },
    { "SEE_VOL_OBJECT",    &SeeBy<&Enemy::SeesByVolumeObject> },
    { "SEE_FRONT",         &Enemy::SeesInFrontOnly },
    { "SEE_GUARD",         &Enemy::SeesAsGuard },
    { "ALARM",             &Enemy::RaisesAlarm },
    // Its attacks
    { "NEAR_ATTACK",       [](Enemy& enemy, const Line& line) { enemy.NearAttackDistance = line.FloatOr(0.5f); } },
    { "BOUNCE_ATTACK",     [](Enemy& enemy, const Line& line) { enemy.BounceAttackDistance = line.FloatOr(0.5f); } },
    { "THIEF_ATTACK",      [](Enemy& enemy, const Line& line) { enemy.ThiefAttackDistance = line.FloatOr(0.6f); } },
    { "THROW",             [](Enemy& enemy, const Line& line) { enemy.ThrowTime = line.FloatOr(4); } },
    { "CHARGE_ATTACK",     &Enemy::ChargeAttack },
    { "SLIDE_DIST",        &IfGiven<&Enemy::SlideDistance> },
    { "ATTACK_DIST",       &IfGiven<&Enemy::AttackDistance> },
    // What hurts it
    { "STICK_IMPACT",      [](Enemy& enemy, const Line& line) { line.TakeIfGiven(enemy.Stick.Damage); } },
    { "PUNCH_IMPACT",      [](Enemy& enemy, const Line& line) { line.TakeIfGiven(enemy.Punch.Damage); } },
    { "NO_STICK_IMPACT",   [](Enemy& enemy, const Line&) { enemy.Stick.Damage = -1; } },
    { "NO_PUNCH_IMPACT",   [](Enemy& enemy, const Line&) { enemy.Punch.Damage = -1; } },
    { "STICK_EJECT",       [](Enemy& enemy, const Line& line) { ReadEject(enemy.Stick, line, 0.2f, 0.4f, 0.7f); } },
    { "PUNCH_EJECT",       [](Enemy& enemy, const Line& line) { ReadEject(enemy.Punch, line, 0.15f, 0.25f, 0.6f); } },
    { "EJECT_FX",          [](Enemy& enemy, const Line& line) { enemy.EjectEffect = line.Has() ? line.Name() : enemy.EjectEffect; } },
    { "BOMB_IMPACT",       &IfGiven<&Enemy::BombDamage> },
    { "BALL_IMPACT",       &Enemy::IsHurtByBalls },
    { "NO_TAPETTE_IMPACT", &Enemy::IsSafeFromTraps },
    { "DAZED",             [](Enemy& enemy, const Line& line) { enemy.DazedTime = line.FloatOr(5); } },
    { "DAZED_IMPACT",      &Enemy::IsHurtWhileDazed },
    { "INSTA_DEFEAT",      &Enemy::FallsAtOnce },
    { "WRATH",             &Enemy::FallsToWrath },
    { "NO_WRATH",          [](Enemy& enemy, const Line&) { enemy.FallsToWrath = false; } },
};
// clang-format on

}  // namespace

void Enemies_G::Init()
{
    Friends_G::Init();
    ResetSettings();
}

// Spawn calls this before it has the text read. Without it a key from the last life, which the new
// text doesn't mention, would stay in force.
void Enemies_G::Reset()
{
    Friends_G::Reset();
    ResetSettings();
}

// The spawn point must already hold this creature as its agent, since GetSpawnPoint searches by
// agent. That is why Spawn makes the creature first and asks for its orders afterwards.
void Enemies_G::ReadTextOrders()
{
    CreaturesMove_G* const mover = GetCreatureMover();
    if (!mover)
        return;
    const EnemyDummyGen* const spawnPoint = GetSpawnPoint();
    K_Assert(spawnPoint, "dum", "Utiliser un générateur d'ennemis");
    mover->Orders->Run.AnchorNode = spawnPoint->GetNode();
    if (!Node)
        return;

    if (const Node_K* const home = spawnPoint->GetNode().Get())
        LastHitPosition = home->GetWorldPosition();
    // Values are overridden by the second pass, but some flags can only be added: when the
    // object's text says NO_DECOR, no key in the node's text takes it back.
    ReadDefines(GetObjectDefines(Node.Get()), EnemyKeys, *this);
    ReadDefines(GetNodeDefines(Node.Get()), EnemyKeys, *this);
    Gauge = GaugeTimes::ReadFrom(*Node.Get());
    OnTextOrdersRead();
}

// Only one order is pushed. With both RESPAWNONSPLINE and ROUND in the text, the respawn order
// goes to the queue and ROUND stays in MoveOrder; with neither, the queue is left as it is.
void Enemies_G::OnTextOrdersRead()
{
    const CreatureOrder& first = RespawnOrder.Type != OrderType::None ? RespawnOrder : MoveOrder;
    if (CreaturesMove_G* const mover = GetCreatureMover(); mover && first.Type != OrderType::None)
        mover->Orders->PushOrder(true, first);
}

// Goes by the flag alone, so a value given to SetGravity in the meantime is lost. Without a mover
// it gets the usual gravity.
void Enemies_G::UpdateGravity()
{
    const CreaturesMove_G* const mover = GetCreatureMover();
    SetGravity(mover && mover->MoveFlags.Has(MoveFlag::IgnoresScenery) ? 0 : UsualGravity);
}

// ---- What others ask -----------------------------------------------------------------------------------------------

bool Enemies_G::IsAttacking() const
{
    // Having noticed him isn't enough: a dazed enemy, one that can't be struck now, and a thief
    // who leaves him alone don't count, even with the Noticed flag still set.
    const CreaturesMove_G* const mover = GetCreatureMover();
    return mover && mover->MoveFlags.Has(MoveFlag::Noticed) && mover->GetState() != State::Dazed && mover->CanBeStruck()
        && !LeavesHimAlone();
}

// IsEnemy is asked first because the cast relies on it. The distance must be strictly smaller, so
// a range of 0 finds nobody.
bool Enemies_G::IsAnyAttacking(const Vec3f& place, float within)
{
    return std::ranges::any_of(GetCreatures(), [&](const Creatures_G* creature) {
        return creature->IsEnemy() && static_cast<const Enemies_G*>(creature)->IsAttacking()
            && Vec3f::Distance(creature->GetNode()->GetWorldPosition(), place) < within;
    });
}

// ThiefAttackDistance also serves as the mark of a thief: at zero, whatever the creature carries
// isn't loot.
bool Enemies_G::HasLoot() const
{
    return ThiefAttackDistance && GetCreatureMover() && GetCreatureMover()->GetCarried() && !LeavesHimAlone();
}

bool Enemies_G::LeavesHimAlone() const
{
    // The mover is fetched only for a thief, so the answer for others is false whatever their
    // state or the running mission.
    const CreaturesMove_G* const mover = ThiefAttackDistance ? GetCreatureMover() : nullptr;
    return mover && (mover->GetState() == State::DeathEnemies || MissionManager_G::Get().IsMissionTypeRunning(MissionType::TimeCount));
}

// ---- Its spawn point -----------------------------------------------------------------------------------------------

EnemyDummyGen* Enemies_G::GetSpawnPoint() const
{
    // Walks the list of spawn points at each call, so keep the result where it is needed more than
    // once. The const_cast only serves to make the handle that is compared.
    const EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get();
    return enemies ? enemies->GetGenerator(const_cast<Enemies_G*>(this)) : nullptr;
}

Handle_K Enemies_G::GetGeneratorMarker(int index) const
{
    const EnemyDummyGen* const spawnPoint = GetSpawnPoint();
    return spawnPoint ? GetDetectIcon(spawnPoint->GetNode().Get(), index) : Handle_K();
}

// Call it while the creature still has its mover: the position is read from there whether or not
// an effect is defined.
void Enemies_G::PlayDeathEffect()
{
    const std::optional<DefineLine> effect   = GetAgentDefine(Node.Get(), "DEATH_FX");
    const Vec3f                     position = GetCreatureMover()->GetPosition();
    if (effect && ScriptMgr().Particles)
        ScriptMgr().Particles->PlayEffect(effect->Name(), nullptr, true, &position);
}

void Enemies_G::OnDeath()
{
    CreaturesMove_G* const mover = GetCreatureMover();
    if (!mover)
        return;
    if (PlayerMove_G* const hero = GetHeroOf(*this); hero && mover->GetCurrentOrderType() == OrderType::Tapette)
        hero->TriggerIngameDialog(TalkEvent::KillEnemy);

    // Must be set before End, which asks IsDead through this mover. Otherwise the death would pass
    // for a mere disappearance: no kill counted, no pause, and no word to the mission manager.
    mover->NoWantedMove = mover->IsDead = true;
    if (EnemyDummyGen* const spawnPoint = GetSpawnPoint())
        spawnPoint->End();
}

// ---- Throwing and grabbing -----------------------------------------------------------------------------------------

int Enemies_G::EnemyBehavior(int code, BehaviorEntry&)
{
    if (code == BehaviorCode::Test)
        return GetMessage(MsgActionTouches);
    if (code != BehaviorCode::Action)
        return NotHandled;

    // In the two grabbing states this only raises a flag on the mover; in other states it throws
    // from the bone that the message names. The action counts as handled even without a mover.
    CreaturesMove_G* const mover = GetCreatureMover();
    if (mover && (mover->GetState() == State::AttackThief || mover->GetState() == State::HideAttack))
        mover->MoveFlags.Set(MoveFlag::ActionTouches);
    else if (mover)
        ThrowAtPlayer(mover->GetBoneWorldPosition(GetRegMessage().Bone));
    return 1;
}

// Fixes the target ahead of the throw, which gives him time to step aside. A second call before
// the throw replaces the first.
void Enemies_G::TakeAim()
{
    Aim = GetMainPlayerPosition();
}

void Enemies_G::ThrowAtPlayer(const Vec3f& from)
{
    constexpr Vec3f head{ 0, 0.2f, 0 };
    constexpr float close = 0.5f, lobSpeed = 3, usualSpeed = 5;
    constexpr float drag = 0.2f;
    constexpr float spin = -24;

    // The aim serves once: the exchange empties it, so a later throw without TakeAim goes for his
    // place at that moment. It is used up even when the throw then fails.
    const std::optional<Vec3f> player = Aim ? std::exchange(Aim, {}) : GetMainPlayerPosition();
    ItemMgr_G* const           items  = ScriptMgr().Items.Get();
    if (!player || !items)
        return;
    const Vec3f                to       = *player + head;
    // Only the ground distance counts. A target 0.4 away gets the slow lob at 3; at exactly 0.5 it
    // is already 5.
    const float                speed    = (to - from).GetNormXZ() < close ? lobSpeed : usualSpeed;
    // Solved before the item is spawned, so that a target out of reach leaves no projectile
    // behind. At speed 5 and drag 0.2 the throw covers less than 5 / 0.2 = 25.
    const std::optional<Vec3f> velocity = ComputeBallisticVelocity(from, to, UsualGravity, drag, speed);
    if (!velocity)
        return;

    const auto* const projectile = dynamic_cast<const MovingAgent_K*>(items->SpawnItem(K_NameCrc("IT_PROJECTILE01")).Get());
    auto* const       mover      = projectile ? dynamic_cast<ThrownMove_G*>(projectile->GetMover().Get()) : nullptr;
    // The flat direction crossed with up gives a level axis across the path, so the projectile
    // tumbles along its flight; the sign of spin chooses which way round. The direction exists, as
    // a velocity was found.
    const Vec3f       turns      = FlatDirection(to - from).Cross(K_UpAxis) * spin;
    if (mover && ThrowTime)
        mover->Launch(from, *velocity, turns);  // who runs aside is missed
    else if (mover)
        mover->Throw(from, *velocity, turns);  // from a guard's eyes only a wall helps
}

// The flat part of the result has exactly the given speed, which fixes the flight time; the
// vertical part is then chosen so that the height fits at that time. Gravity is positive and pulls
// down, and the speed must be above zero.
std::optional<Vec3f> ComputeBallisticVelocity(const Vec3f& from, const Vec3f& to, float gravity, float drag, float speed)
{
    const Vec3f way      = to - from;
    const float distance = way.GetNormXZ();
    // Without ground to cover there is no direction, and the divisions by distance below would
    // fail.
    if (distance < K_Epsilon)
        return {};

    Vec3f velocity = Flat(way) * (speed / distance);
    // A case of its own, since the formulas below divide by the drag. With distance 10, speed 5,
    // gravity 10 and no rise, the time is 2 and the upward speed (10 * 4 / 2) / 2 = 10.
    if (drag == 0) {
        const float time = distance / speed;
        velocity.y       = (way.y + gravity * time * time / 2) / time;
        return velocity;
    }
    const float decayTime = 1 / drag;
    const float reach     = speed * decayTime;
    // Drag lets the ground covered approach reach but never get there, and the logarithm below
    // needs a distance under it.
    if (distance >= reach)
        return {};
    // Inverts distance = reach * (1 - exp(-time / decayTime)). With drag 0.2, speed 5 and distance
    // 10, reach is 25 and the time -5 * ln(0.6), about 2.55 instead of 2.
    const float time = -decayTime * std::log(1 - distance / reach);
    // The height equation solved for the starting speed, where gravity * decayTime is the falling
    // speed at which drag balances gravity. Carrying on with gravity 10 and no rise: 5 * 127.7 /
    // 10 - 50, about 13.9, against 10 without drag.
    velocity.y       = speed * (way.y + time * gravity * decayTime) / distance - gravity * decayTime;
    return velocity;
}
