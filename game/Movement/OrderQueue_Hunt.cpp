// How an enemy senses the player, and the orders that are after him or after what he has brought.

#include "Movement/OrderQueue.h"

#include "Collision/ShapeHit_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/LostLoad.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/SceneSearch.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Sounds.h"
#include "Volumes/DetectVolumeAgent_G.h"

namespace {

bool IsUnderCover(const PlayerMove_G& hero)
{
    const IT_Carrying* const load = hero.GetState() == State::SmelloSearch ? hero.GetLoad() : nullptr;
    return hero.GetState() == State::CarryHide || (load && load->GetUses().Has(CarryKind::Hide));
}

/// Who bites doesn't care for one who is above it, or is jumping to there.
bool IsOutOfBite(const PlayerMove_G& hero, const Vec3f& position)
{
    constexpr float reach = 0.07f;

    return (hero.IsJumping() ? hero.JumpApexY : hero.GetPosition().y) > position.y + reach;
}

const CollisionVol_K* GetVolumeOf(const Node_K& node)
{
    return node.Object && node.Object->Type == GeometryType::CollisionVol ? static_cast<const CollisionVol_K*>(node.Object) : nullptr;
}

/// Where a run that way ends at the side of the node's volume.
std::optional<Vec3f> FindWayOut(const Node_K& node, const Vec3f& from, const Vec3f& direction)
{
    constexpr float lift = 0.1f, length = 10;

    const CollisionVol_K* const volume = GetVolumeOf(node);
    const Vec3f                 origin = from + K_UpAxis * lift;
    ShapeHit_K                  hit;
    if (!volume || volume->GetBoxCount() == 0 || !volume->GetBox(node, 0).IntersectRay({ origin, length, direction }, hit))
        return {};
    return hit.Point.ToVec3();
}

bool IsPrey(const Creatures_G& creature, const Vec3f& trap)
{
    constexpr float enemyReach = 0.3f, usualReach = 0.2f;

    const CreaturesMove_G* const mover = creature.GetCreatureMover();
    if (!mover || !mover->GetNode() || (!creature.IsPlayer() && mover->Velocity.IsEqual({})))
        return false;
    return Vec3f::Distance(mover->GetPosition(), trap) < (creature.IsEnemy() ? enemyReach : usualReach);
}

/// For who runs so many times as fast as he.
float GetSpeedBeside(const CreaturesMove_G& mover, const PlayerMove_G& hero, float times)
{
    const float pace = K_MaxFloat(hero.Heading.GetNormXZ(), hero.GetBaseSpeed());
    return K_MinFloat(times * pace / mover.GetBaseSpeed(), 1);
}

/// Earth flies up all along his way: who sees that knows where he comes out.
void GoUnderground(CreaturesMove_G& mover, const Vec3f& hole)
{
    constexpr float apart = 0.8f;

    const Vec3f from  = mover.GetPosition();
    const float steps = K_MaxFloat(std::ceil(Vec3f::Distance(from, hole) / apart), 1);
    for (float step = 0; step <= steps; ++step) {
        mover.TeleportAndHold(Vec3f::Lerp(from, hole, step / steps));
        mover.GetEnemy()->PlayDeathEffect();
    }
    mover.PlaySound(Sound::Cry);
}

/// To the den that is farthest from him.
void SlipAway(CreaturesMove_G& mover, const PlayerMove_G& hero, Node_K& first, CreatureOrder& order)
{
    const auto getAway = [&](const Node_K& den) { return Vec3f::Distance(den.GetWorldPosition(), hero.GetPosition()); };
    for (Node_K* den = &first; den; den = den->NextBrother)
        if (getAway(*den) > getAway(*order.Node.Get()))
            order.Node = den;
    GoUnderground(mover, order.Node->GetWorldPosition());
    TellOfBurrow();
}

/// Whoever runs home with what he has won back sees it come: it bursts out of the next hole before him, and threatens first. Once he is
/// past, it does so again.
void BurstOutBefore(CreaturesMove_G& mover, const PlayerMove_G& hero, Node_K& ground)
{
    constexpr float atHim = 0.45f, nearest = 0.8f, farthest = 2.3f;  // from him
    constexpr float inPicture = 0.7f;                                // cosine
    constexpr float headStart = 2.5f, pause = 1.5f;                  // seconds, since he has it and from its last threat

    const float threatened = mover.GetTimeSinceState(State::Notice);
    const auto  getAway    = [&](const Vec3f& place) { return Flat(place - hero.GetPosition()).GetNorm(); };
    const auto  isBefore   = [&](const Vec3f& place) {
        return FlatDirection(place - hero.GetPosition()).DotProduct(hero.GetForwardXZ()) > inPicture;
    };
    const bool isSeen = isBefore(mover.GetPosition()) && getAway(mover.GetPosition()) < farthest;
    if (isSeen || getAway(mover.GetPosition()) < atHim || (threatened >= 0 && threatened < pause)
        || hero.GetTimeSinceState(State::CarryPickUp) < headStart)
        return;
    std::optional<Vec3f> next;
    for (const Node_K* const node : GetTree(ground))
        if (const Vec3f hole = node->GetWorldPosition();
            !node->Object && isBefore(hole) && getAway(hole) > nearest && getAway(hole) < (next ? getAway(*next) : farthest))
            next = hole;
    if (!next)
        return;
    GoUnderground(mover, *next);
    mover.ForceState(State::Notice);
    TellOfWantedLoad();
}

/// With several it waits in each until the player comes near, and runs on to the next, and from the last to the first.
/// However fast he is, it keeps ahead of him at first; but it tires. Whoever gives up the chase loses it.
void RunToDen(CreaturesMove_G& mover, float dt, Node_K& first, CreatureOrder& order, float& waiting)
{
    constexpr float denRadius = 0.3f, near = 1;
    constexpr float patience = 5, untilHeIsThere = 15;            // seconds
    constexpr float fresh = 1.2f, tires = 0.03f, slowest = 0.6f;  // times his speed

    const PlayerMove_G* const hero = mover.GetHero();
    if (!order.Node)
        order.Node = &first;
    const bool isThere = Flat(order.Node->GetWorldPosition() - mover.GetPosition()).GetNorm() < denRadius;
    if (first.NextBrother && hero && isThere && Vec3f::Distance(hero->GetPosition(), mover.GetPosition()) < near) {
        order.Node = order.Node->NextBrother ? order.Node->NextBrother : &first;
        ++order.Size;  // dens
        waiting = 0;
    }
    if (first.NextBrother && hero && isThere && order.Size > 0 && (waiting += dt) > patience) {
        SlipAway(mover, *hero, first, order);
        waiting = patience - untilHeIsThere;
    }
    if (first.NextBrother && hero)
        order.Speed = GetSpeedBeside(mover, *hero, K_MaxFloat(fresh - tires * order.Size, slowest));
    order.Position = order.Node->GetWorldPosition();
    order.Radius   = denRadius;
}

/// Several dens to run to, one after the other.
bool HasBurrows(const DetectVolumeAgent_G& volume)
{
    const Node_K* const son = volume.GetNode()->FirstSon;
    return son && !son->Object && son->NextBrother;
}

bool IsBroughtBy(const PlayerMove_G& hero, const DetectVolumeAgent_G& volume)
{
    HandleTo<Agent_K> brought;
    return hero.GetLoad() && volume.GetBroughtObject(brought) && brought.Get() == hero.GetLoad();
}

/// The volume's sons may be dens to run to, or another volume to keep within.
void FleeWithLoot(CreaturesMove_G& mover, float dt, const DetectVolumeAgent_G& volume, CreatureOrder& order, float& waiting)
{
    constexpr float ladenSpeed = 0.7f;

    const Node_K& ground = *volume.GetNode().Get();
    Node_K* const son    = ground.FirstSon;
    if (son && !son->Object)
        return RunToDen(mover, dt, *son, order, waiting);
    order.Position = ground.GetWorldPosition();
    if (const PlayerMove_G* const hero = mover.GetHero(); hero && volume.IsAnimalInside()) {
        const Vec3f away = FlatDirection(mover.GetPosition() - hero->GetPosition());
        order.Position   = FindWayOut(son && GetVolumeOf(*son) ? *son : ground, mover.GetPosition(), away).value_or(order.Position);
        order.Speed      = ladenSpeed;
    }
}

}  // namespace

// ---- Sensing him ---------------------------------------------------------------------------------------------------

void OrderQueue::OrderEngageCheck()
{
    const Enemies_G* const enemy = Mover.GetEnemy();
    if (!enemy || ScriptMgr().IsCutSceneRunning)
        return;
    if (ScriptMgr().GameMgr->Bonuses.HumanMode && !enemy->ChargeAttack && GetCurrentType() != OrderType::Hide)
        return;
    const PlayerMove_G* const hero = Mover.GetHero();
    if (!hero || hero->GetCreature()->IsHumanCook() || ScriptMgr().IsGameplayBlocked() || IsUnderCover(*hero))
        return;

    if (Mover.EngageTime <= 0) {
        const std::optional<float> memory = SenseHero(*enemy, *hero);
        if (!memory)
            return;
        Mover.EngageTime = *memory;
    }
    Mover.MoveFlags.Set(MoveFlag::Engaged);
}

/// The seconds for which it stays after him without another look; none when it doesn't sense him.
std::optional<float> OrderQueue::SenseHero(const Enemies_G& enemy, const PlayerMove_G& hero) const
{
    constexpr float memory = 1;

    const Vec3f toHero     = hero.GetPosition() - Mover.GetPosition();
    const bool  isInSector = !enemy.SeesInFrontOnly || toHero.DotProduct(Mover.GetForward()) >= 0;
    if (enemy.SeesByVolume || enemy.SeesByVolumeObject) {
        const DetectVolumeAgent_G* const volume = Mover.GetWatchedVolume();
        if (!volume)
            return {};
        const bool senses =
            enemy.SeesByVolume && volume->IsAnimalInside() ? isInSector : enemy.SeesByVolumeObject && volume->HasObjectInWorld();
        return senses ? std::optional(0.0f) : std::nullopt;
    }
    if ((enemy.NearAttackDistance && IsOutOfBite(hero, Mover.GetPosition())) || !isInSector)
        return {};
    return toHero.GetNorm2() < enemy.SeeDistance * enemy.SeeDistance ? std::optional(memory) : std::nullopt;
}

// ---- Standing, chasing, hiding -------------------------------------------------------------------------------------

bool OrderQueue::OrderStayAttack(float, CreatureInput&, CreatureOrder&)
{
    if (OrderMayAct())
        OrderEngageCheck();
    return false;
}

/// How each frame of a chase or a theft begins. Null when it stays where it is.
const Enemies_G* OrderQueue::GoOnPursuing()
{
    Enemies_G* const enemy = Mover.GetEnemy();
    if (!OrderMayAct() || !enemy)
        return nullptr;
    if (Run.Starting)
        enemy->UpdateGravity();
    OrderEngageCheck();
    return enemy;
}

bool OrderQueue::OrderChase(float, CreatureInput& input, CreatureOrder& order)
{
    if (const PlayerMove_G* const hero = GoOnPursuing() ? Mover.GetHero() : nullptr)
        RunAt(hero->GetPosition(), input, order);
    return false;
}

void OrderQueue::RunAt(const Vec3f& target, CreatureInput& input, CreatureOrder& order)
{
    constexpr float stopShort = 0.05f;

    Vec3f direction = target - Mover.GetPosition();
    order.Position  = direction.SafeNormalize() ? target - direction * stopShort : target;
    Steer(input, order);
}

bool OrderQueue::OrderHide(float, CreatureInput&, CreatureOrder&)
{
    if (!OrderMayAct())
        return false;
    if (Run.Starting) {
        Mover.ForceState(State::HideWait);
        if (Enemies_G* const enemy = Mover.GetEnemy())
            enemy->SetGravity(0);
    }
    OrderEngageCheck();
    return false;
}

// ---- Stealing ------------------------------------------------------------------------------------------------------

bool OrderQueue::IsBehindWhoWonItBack() const
{
    constexpr float inSight = 0.2f;  // cosine

    const PlayerMove_G* const        hero   = Mover.GetHero();
    const DetectVolumeAgent_G* const volume = Mover.GetWatchedVolume();
    return hero && volume && IsBroughtBy(*hero, *volume) && HasBurrows(*volume)
        && FlatDirection(Mover.GetPosition() - hero->GetPosition()).DotProduct(hero->GetForwardXZ()) < inSight;
}

/// It runs at what the player has brought into the volume below its anchor. With that it keeps away from him; with
/// anything else it goes home.
bool OrderQueue::OrderThief(float dt, CreatureInput& input, CreatureOrder& order)
{
    constexpr float faster = 1.5f;

    const Enemies_G* const enemy = GoOnPursuing();
    const Node_K* const    home  = Run.AnchorNode.Get();
    if (!enemy || !home || enemy->LeavesHimAlone())
        return false;

    const DetectVolumeAgent_G* const volume = FindDetectVolume(home);
    if (HandleTo<Agent_K> brought; Mover.GetCarried() && enemy->SeesByVolumeObject && volume && volume->GetBroughtObject(brought)) {
        if (brought.Get() == Mover.GetCarried()->GetOwner()) {
            FleeWithLoot(Mover, dt, *volume, order, Run.Timer);
            if (!Steer(input, order))
                Mover.FaceHero();
            return false;
        }
        Mover.ThrowCarriedObject(false);
    }
    if (Vec3f prize; volume && volume->GetBroughtObjectPosition(prize)) {
        const PlayerMove_G* const hero  = HasBurrows(*volume) ? Mover.GetHero() : nullptr;
        const bool                hasIt = hero && IsBroughtBy(*hero, *volume);
        if (hero && (hasIt || order.Size > 0))
            order.Speed = GetSpeedBeside(Mover, *hero, faster);
        if (hasIt)
            BurstOutBefore(Mover, *hero, *volume->GetNode().Get());
        if (!hasIt || !IsBehindWhoWonItBack())
            RunAt(prize, input, order);
    } else if (Mover.GetCarried()) {
        order.Position = home->GetWorldPosition();
        Steer(input, order);
    }
    return false;
}

// ---- A trap --------------------------------------------------------------------------------------------------------

bool OrderQueue::OrderTapette(float, CreatureInput&, CreatureOrder&)
{
    if (!Mover.GetEnemy() || !OrderMayAct() || ScriptMgr().IsGameplayBlocked())
        return false;
    for (Creatures_G* const creature : Creatures_G::GetCreatures()) {
        if (creature != Mover.GetCreature() && IsPrey(*creature, Mover.GetPosition())) {
            SnapAt(*creature);
            break;
        }
    }
    return false;
}

/// An enemy is the end of both. A player doesn't survive it either.
void OrderQueue::SnapAt(Creatures_G& prey)
{
    constexpr int deadly = 1000;

    CreaturesMove_G& victim = *prey.GetCreatureMover();
    if (prey.IsEnemy()) {
        if (static_cast<Enemies_G&>(prey).IsSafeFromTraps)
            return;
        victim.MoveFlags.Set(MoveFlag::TrapHit);
        victim.ForceState(State::ImpactEnemies);
        Mover.MoveFlags.Set(MoveFlag::StickHit);
        return Mover.ForceState(State::ImpactEnemies);
    }

    const GameBonuses& bonuses = ScriptMgr().GameMgr->Bonuses;
    if (Mover.GetState() == State::CarryUseStick || bonuses.AttackProtection || bonuses.EnergyProtection)
        return;
    victim.MoveFlags.Set(MoveFlag::TrapHit);
    victim.HitVector = Mover.GetPosition() - victim.GetPosition();
    victim.HitVector.SafeNormalize();
    victim.HitDamage = deadly;
    if (PlayerMove_G* const player = victim.AsPlayerMove(); player && victim.GetState() != State::Impact)
        player->Trap = Mover.GetNode();
    if (Mover.GetState() != State::TapetteAttack)
        Mover.ForceState(State::TapetteAttack);
}
