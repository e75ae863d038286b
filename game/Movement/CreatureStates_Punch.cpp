// The punch, whom a strike is for and whom the stick hits, and the fisherman's stand.
//
//   Wait, Walk, Run, RunEnd, NearFall --context button--> Punch --> Wait, Impact, Fall
//   CarryWait, CarryWalk, in a fight <-------------------> Punch
//   FishingWait is set and ended from outside.

#include "Movement/CreatureStates_G.h"

#include "Collision/CollisionHit_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/GangAgent_G.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/Aim.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Break.h"
#include "Objects/SceneSearch.h"
#include "Physics/PhysicWorld_G.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Names.h"

namespace {

// What the fist reaches of creatures.
constexpr StrikeBall Fist{ .Ahead = 0.15f, .Radius = 0.22f };
constexpr float      LeastFistDistance = 0.01f;

// ... and of breakables.
constexpr float SwingHeight = 0.66f;  // of the body
constexpr float SwingLength = 0.2f;

// He steps up to a foe who stands that much too far, and farther out of a run.
constexpr float StepLength = 0.3f;
constexpr float StepTime   = 0.16f;  // the blow lands then

/// The ground leads from one's feet to the other's without an edge.
bool AreOnSteps(World_K& world, const Vec3f& from, const Vec3f& to)
{
    constexpr float stride = 0.04f, step = 0.1f;

    const float length = (to - from).GetNormXZ();
    float       ground = from.y;
    for (float along = stride; along < length; along += stride) {
        const Vec3f    place = Vec3f::Lerp(from, to, along / length);
        CollisionHit_K hit;
        if (!world.QueryRay({ { place.x, ground + step, place.z }, 2 * step, -K_UpAxis }, hit, { SurfaceFlag::Solid, HitKind::Scenery },
                            {}))
            return false;
        ground += step - hit.Distance;
    }
    return std::abs(ground - to.y) < step;
}

/// A wall is between the two, or the edge of what one of them stands on. What is lower than a shoulder is in nobody's way, nor are steps.
bool IsBarred(const CreaturesMove_G& mover, const CreaturesMove_G& struck)
{
    World_K* const world = mover.GetNode()->GetWorld();
    Vec3f          from = mover.Position, to = struck.GetPosition();
    from.y = to.y = K_MinFloat(from.y, to.y) + SwingHeight * mover.GetHeight();
    return IsSceneryBetween(world, from, to) && !AreOnSteps(*world, mover.Position, struck.GetPosition());
}

bool MayStrike(const CreaturesMove_G& mover, const Creatures_G& other)
{
    const CreaturesMove_G* const struck = other.GetCreatureMover();
    const PlayerMove_G* const    player = struck ? struck->AsPlayerMove() : nullptr;
    return !player || (player != &mover && MayBeStruckByOthers(*player) && !IsBarred(mover, *player));
}

/// From there to a creature's feet. Of a player his whole body counts: he may jump, or stand on something low.
Vec3f GetWayTo(const CreaturesMove_G& struck, const Vec3f& from)
{
    Vec3f way = struck.GetPosition() - from;
    if (struck.IsPlayer())
        way.y = K_MaxFloat(std::abs(way.y) - struck.GetHeight(), 0);
    return way;
}

/// How far an enemy gets away from the blow while it comes: it is struck where he has aimed at it.
Vec3f GetFlight(const CreaturesMove_G& struck, const Vec3f& forward)
{
    constexpr float lag = 0.1f;  // seconds

    return struck.IsPlayer() ? Vec3f() : forward * (lag * K_MaxFloat(struck.Velocity.DotProduct(forward), 0));
}

/// The first blow that lands makes the thud of this strike.
void PunchCreatures(CreaturesMove_G& mover, bool& isHeard)
{
    const Vec3f forward = mover.GetForward();
    const Vec3f fist    = mover.Position + forward * Fist.Ahead;
    for (const Creatures_G* const other : Creatures_G::GetCreatures()) {
        CreaturesMove_G* const struck   = MayStrike(mover, *other) ? other->GetCreatureMover() : nullptr;
        const float            distance = struck ? (GetWayTo(*struck, fist) - GetFlight(*struck, forward)).GetNorm() : Fist.Radius;
        if (!(distance < Fist.Radius))
            continue;
        if (!std::exchange(isHeard, true))
            mover.PlaySound(Sound::Strike);
        struck->MoveFlags.Set(MoveFlag::PunchHit);
        struck->HitDamage = 1;
        struck->HitVector = (other->IsPlayer() ? -forward : forward) / K_MaxFloat(distance, LeastFistDistance);  // he looks back at it
    }
}

void PunchBreakables(CreaturesMove_G& mover)
{
    const Vec3f shoulder = mover.Position + K_UpAxis * (SwingHeight * mover.GetHeight());
    const Vec3f side     = mover.GetRotation().RotateVec3(-K_SideAxis);
    const Vec3f swings[] = { mover.GetForward(), side, -side };
    IT_Break::GetAll().ForEach([&](IT_Break& breakable) {
        for (const Vec3f& direction : swings)
            if (breakable.TestBreak(ActionKind::Punch, { shoulder, SwingLength, direction }, &mover))
                break;
    });
}

/// What has a body of its own and doesn't break rocks or rolls off: barrels, casks, balls.
void PushBodies(PhysicWorld_G& physics, const CreaturesMove_G& mover, const StrikeBall& ball)
{
    constexpr float acceleration = 25, lifetime = 0.05f;

    const Vec3f blow = mover.Position + mover.GetForward() * ball.Ahead + K_UpAxis * (SwingHeight * mover.GetHeight());
    physics.AddForceSource(mover.GetCreatureNode(), blow, mover.GetForward(), acceleration, lifetime, ball.Radius / 2,
                           { ForceFlag::Magnet, ForceFlag::OfTheGame });  // as far for a heavy one
}

/// He hits it if he faces it, after a step of that length.
bool IsInReach(const CreaturesMove_G& mover, const CreaturesMove_G& enemy, const StrikeBall& ball, float step)
{
    const Vec3f way   = GetWayTo(enemy, mover.Position);
    const float ahead = K_Clamp(way.GetNormXZ(), ball.Ahead, ball.Ahead + step);
    return Vec3f::Distance(way, FlatDirection(way) * ahead) < ball.Radius;
}

/// Not one who lies in wait under the ground: he would turn his back on what he is after.
bool IsWorthATurn(const CreaturesMove_G& enemy)
{
    return enemy.CanBeStruck() && enemy.GetCurrentOrderType() != OrderType::Hide;
}

/// Not one who doesn't feel the blow, nor one who waits for whoever comes near.
bool IsWorthAStep(const CreaturesMove_G& enemy, bool withStick)
{
    if (enemy.IsPlayer())
        return true;
    const OrderType      order    = enemy.GetCurrentOrderType();
    const EnemyWeakness& weakness = withStick ? enemy.GetEnemy()->Stick : enemy.GetEnemy()->Punch;
    return weakness.Damage >= 0 && order != OrderType::Tapette && order != OrderType::Hide;
}

/// Who is to be got away from, and not to be fought.
bool IsUnbeatable(const CreaturesMove_G& enemy)
{
    return enemy.GetEnemy()->Punch.Damage == 0;
}

/// From the blow on, and not only when it lies there dazed.
bool IsBeaten(const CreaturesMove_G& enemy)
{
    return enemy.HasStateFlags(StateFlag::BeingHit);
}

/// Null for who doesn't attack, or isn't harmed by a blow.
const CreaturesMove_G* GetAttacker(const Creatures_G& other)
{
    const CreaturesMove_G* const enemy = other.IsEnemy() ? other.GetCreatureMover() : nullptr;
    return enemy && enemy->GetEnemy()->IsAttacking() && !IsBeaten(*enemy) && !IsUnbeatable(*enemy) && IsWorthAStep(*enemy, false) ? enemy
                                                                                                                                  : nullptr;
}

/// Null for who is beaten, or isn't harmed by a blow.
const CreaturesMove_G* GetAwake(const Creatures_G& other)
{
    const CreaturesMove_G* const enemy = other.IsEnemy() ? other.GetCreatureMover() : nullptr;
    return enemy && !IsBeaten(*enemy) && !IsUnbeatable(*enemy) && enemy->CanBeStruck() && IsWorthAStep(*enemy, false) ? enemy : nullptr;
}

/// Null for who isn't, or wouldn't feel the next blow.
const CreaturesMove_G* GetBeaten(const Creatures_G& other)
{
    const CreaturesMove_G* const enemy  = other.IsEnemy() ? other.GetCreatureMover() : nullptr;
    const bool                   isOpen = enemy && IsBeaten(*enemy) && enemy->GetEnemy()->IsHurtWhileDazed;
    return isOpen && IsWorthAStep(*enemy, false) ? enemy : nullptr;
}

/// Of those that `pick` doesn't answer null for; not one whom he leaves behind.
bool IsAnyInReach(const CreaturesMove_G& mover, const Vec3f& steering, const CreaturesMove_G* (*pick)(const Creatures_G&),
                  float step = StepLength)
{
    const Aim aim(mover, steering);
    return std::ranges::any_of(Creatures_G::GetCreatures(), [&](const Creatures_G* other) {
        const CreaturesMove_G* const enemy = pick(*other);
        return enemy && aim.MayMean(enemy->GetPosition()) && IsInReach(mover, *enemy, Fist, step);
    });
}

/// The nearest one a few steps away that `pick` doesn't answer null for. Null when there is none, or he leaves it behind.
const Creatures_G* FindNear(const CreaturesMove_G& mover, const Aim& aim, const CreaturesMove_G* (*pick)(const Creatures_G&))
{
    float              nearest = 1.2f;
    const Creatures_G* found   = nullptr;
    for (const Creatures_G* const other : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const enemy    = pick(*other);
        const bool                   isMeant  = enemy && aim.MayMean(enemy->GetPosition());
        const float                  distance = isMeant ? Vec3f::Distance(enemy->GetPosition(), mover.Position) : nearest;
        if (distance < nearest) {
            nearest = distance;
            found   = other;
        }
    }
    return found;
}

/// An enemy, or in a match another player: his blows are for him, too. Null for anybody else.
const CreaturesMove_G* GetFoe(const CreaturesMove_G& mover, const Creatures_G& other)
{
    const bool isFoe = other.IsEnemy() || (other.IsPlayer() && MayStrike(mover, other));
    return isFoe ? other.GetCreatureMover() : nullptr;
}

/// Of the foes that he hits if he faces them, the one that he steers at, or else whoever is the closest to him.
const Creatures_G* FindFoe(const CreaturesMove_G& mover, const Aim& aim, const StrikeBall& ball, float step)
{
    float              best = -HUGE_VALF;
    const Creatures_G* foe  = nullptr;
    for (const Creatures_G* const other : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const enemy = GetFoe(mover, *other);
        if (!enemy || !IsWorthATurn(*enemy) || (step > 0 && !IsWorthAStep(*enemy, mover.GetCarried())))
            continue;
        const float rank = aim.Steers ? aim.GetCosine(enemy->GetPosition()) : -GetWayTo(*enemy, mover.Position).GetNorm();
        if (rank > best && aim.MayMean(enemy->GetPosition()) && IsInReach(mover, *enemy, ball, step)) {
            best = rank;
            foe  = other;
        }
    }
    return foe;
}

}  // namespace

// ---- Whom a strike is for ------------------------------------------------------------------------------------------

void CreatureStates_G::BeginStrike(const CreatureInput& input, const StrikeBall& ball)
{
    constexpr float turnSpeed = K_Pi / 0.08f;  // he has come round before the blow lands

    const Aim                aim(*this, input.Move);
    const Creatures_G* const inReach = FindFoe(*this, aim, ball, 0);
    Foe                              = inReach ? inReach : FindFoe(*this, aim, ball, StepLength + StepTime * Heading.GetNormXZ());
    if (!Foe)
        Foe = FindNear(*this, aim, GetAttacker);
    if (!Foe)
        Foe = FindNear(*this, aim, GetBeaten);  // he keeps up with whom he has thrown back
    NearEnough       = inReach && !inReach->IsPlayer() ? HUGE_VALF : ball.Ahead + ball.Radius / 2;  // a player runs on
    TurnSpeed        = turnSpeed;
    const Vec3f blow = Position + GetForward() * ball.Ahead;
    RepulseAnimatedAgent_G::StirAround(blow, ball.Radius);
    GangAgent_G::StartleAround(blow, ball.Radius, Position);
    if (PhysicWorld_G* const physics = GetPhysicWorld())
        PushBodies(*physics, *this, ball);
}

bool CreatureStates_G::GoForFoe(float dt)
{
    constexpr float haste  = 3;  // times his usual speed
    constexpr float stride = 0.12f, knee = 0.1f, drop = 0.15f;

    const Creatures_G* const foe = Foe.Get();
    if (!foe)
        return false;
    const Vec3f place = foe->GetCreatureMover()->GetPosition();
    const Vec3f way   = FlatDirection(place - Position);
    FaceTowards(place);
    if (StateTime > StepTime || (place - Position).GetNormXZ() < NearEnough)
        return false;

    // Not over an edge, nor into water where he can't stand.
    CollisionHit_K ground;
    if (!QueryRay({ Position + way * stride + K_UpAxis * knee, knee + drop, -K_UpAxis }, ground,
                  { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Solids })
        || BehaviourOf(ground.Flags) == GroundBehaviour::DeepWater)
        return false;
    SetMoveVector(way);
    MoveOnGround(dt, haste);
    SetMoveVector({});
    return true;
}

void CreatureStates_G::EndStrike()
{
    Foe = {};
    CancelFaceTowards();
    TurnSpeed = UsualTurnSpeed;
}

bool CreatureStates_G::HasFoeInReach() const
{
    if (!IsPlayer() || GetCreature()->IsHumanCook())
        return false;
    const Creatures_G* const struck = FindFoe(*this, { *this, RawStick }, Fist, 0);
    return (struck && struck->IsPlayer()) || IsAnyInReach(*this, RawStick, GetAttacker) || IsAnyInReach(*this, RawStick, GetAwake, 0);
}

bool CreatureStates_G::IsBeatenFoeInReach() const
{
    return IsPlayer() && !GetCreature()->IsHumanCook() && IsAnyInReach(*this, RawStick, GetBeaten);
}

bool CreatureStates_G::IsAttackerNear() const
{
    return IsPlayer() && !GetCreature()->IsHumanCook() && FindNear(*this, { *this, RawStick }, GetAttacker);
}

bool CreatureStates_G::IsAttackerAround() const
{
    return IsPlayer() && !GetCreature()->IsHumanCook() && FindNear(*this, { *this, {} }, GetAttacker);
}

// ---- The punch -----------------------------------------------------------------------------------------------------

bool CreatureStates_G::WantsPunch(const CreatureInput& input) const
{
    return IsAsked(input, Button::Context) && IsPlayer() && !GetCreature()->IsHumanCook() && !ScriptMgr().IsGameplayBlocked();
}

void CreatureStates_G::StatePunch(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return EndStrike();
    if (StateEntered) {
        ResetStateDefaults();
        BeginStrike(input, Fist);
        AnimEnd      = PlayAnimOnce(ScriptMgr().GameMgr->Bonuses.OtherPunch ? Anim::PunchBonus : Anim::Punch);
        IsPunchHeard = false;
        PlaySound(Sound::Punch);
        IT_Break::BreakAround(ActionKind::Action, GetForward() * GetHeight(), *this);
    }
    if (LeaveIf(StateTime > AnimEnd, GetLoad() ? State::CarryWait : State::Wait) || LeaveLoadIf(IsHurtByContact(), State::Impact)
        || (GetLoad() ? LeaveIfDroppingTooFar() : LeaveIf(ShouldFall(true), State::Fall)))
        return;

    if (IsInStrikeWindow()) {
        PunchCreatures(*this, IsPunchHeard);
        PunchBreakables(*this);
    } else {
        IsPunchHeard = false;
    }
    UpdateGroundEffects(dt);
    if (!GoForFoe(dt))
        MoveOnGround(dt);
}

// ---- The stick -----------------------------------------------------------------------------------------------------

/// From the chest through the hand.
void CreatureStates_G::StrikeWithStick(float reach)
{
    if (!GetBone(Bone::Link) || !GetBone(Bone::Spine2))
        return;
    const Vec3f hand = GetBoneWorldPosition(Bone::Link);
    Vec3f       way  = hand - GetBoneWorldPosition(Bone::Spine2);
    way.SafeNormalizeXZ();
    const StrikeBall tip   = GetStickTip(reach);
    const Vec3f      place = Position + way * tip.Ahead + K_UpAxis * (GetHeight() / 2);

    Creatures_G::GetCreatures().ForEach([&](const Creatures_G& other) {
        CreaturesMove_G* const struck = MayStrike(*this, other) ? other.GetCreatureMover() : nullptr;
        if (!struck || GetWayTo(*struck, place - K_UpAxis * (struck->GetHeight() / 2)).GetNorm() >= tip.Radius)
            return;
        if (!Creature->IsSoundPlaying(Sound::Strike))
            PlaySound(Sound::Strike);
        struck->MoveFlags.Set(MoveFlag::StickHit);
        struck->HitVector = other.IsPlayer() ? Position - struck->GetPosition() : struck->GetPosition() - Position;
        struck->HitVector.SafeNormalizeXZ();
        struck->HitDamage = 1;
        if (struck->GetCurrentOrderType() == OrderType::Tapette && struck->GetState() != State::DeathEnemies) {  // it dies once
            Carry.IsStickSpent = true;
            struck->ForceState(State::ImpactEnemies);
        }
    });
    IT_Break::GetAll().ForEach([&](IT_Break& breakable) {
        breakable.TestBreak(ActionKind::Stick, { { Position.x, hand.y, Position.z }, reach, way }, this);
    });
}

void CreatureStates_G::StateFishingWait(float dt, const CreatureInput& input)
{
    if (StateEntered && !StateLeaving && MissionManager_G::Get().IsMissionTypeRunning(MissionType::WiiFish))
        SetVelocity({});
}
