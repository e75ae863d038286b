// The orders of guards: one wanders from station to station, one stands at a post and throws. Both watch for the hero,
// and enter themselves in his lists: as a danger while he is in their gaze, as a watcher when nothing hides him.

#include "Movement/OrderQueue.h"

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Creatures/Sight.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"

namespace {

const Node_K* GetPostOf(const EnemyDummyGen* spawnPoint)
{
    return spawnPoint ? spawnPoint->GetNode().Get() : nullptr;
}

/// Along the ground: from its nape to its eyes, or straight ahead when it has none.
Vec3f GetGaze(const CreaturesMove_G& mover)
{
    const std::optional<Gaze> gaze = FindGaze(*mover.GetCreatureNode());
    return gaze ? gaze->Direction : mover.GetForward();
}

/// Who runs nearer than its define HEARS says, or lands there. Who walks, or keeps still, isn't heard.
bool Hears(const CreaturesMove_G& mover, const PlayerMove_G& hero)
{
    constexpr float running = 0.6f;  // units a second

    const std::optional<DefineLine> hears = GetAgentDefine(mover.GetCreatureNode(), "HEARS");
    return hears && hero.CanBeCaught() && hero.Heading.GetNormXZ() > running
        && Vec3f::Distance(hero.GetPosition(), mover.GetPosition()) < hears->Float();
}

void PushHeroAway(const CreaturesMove_G& mover, PlayerMove_G& hero)
{
    constexpr float shin = 0.1f, reach = 0.2f;

    Vec3f toGuard = mover.GetPosition() + K_UpAxis * shin - hero.GetPosition();
    if (toGuard.GetNorm() >= reach || !toGuard.SafeNormalize())
        return;
    hero.MoveFlags.Set(MoveFlag::EnemyHit);
    hero.HitVector = toGuard;
    hero.HitDamage = 1;
}

}  // namespace

// ---- Watching ------------------------------------------------------------------------------------------------------

/// True when it has him in plain sight.
bool OrderQueue::Watch(PlayerMove_G& hero, const Vec3f& eye, float range, bool needsNoRay)
{
    // Cosines: who has seen him keeps him in a wider view.
    constexpr float usualView = 0.8f, alertView = 0.75f;

    LeaveOthersAlone(&hero, Mover.GetCreature());
    const float view = Mover.MoveFlags.Has(MoveFlag::SeesPlayer) ? alertView : usualView;
    if (GuardViewCosine(hero.GetPosition(), eye, GetGaze(Mover), range) <= view) {
        Mover.LoseSightOfHero();
        return false;
    }
    Mover.MoveFlags.Set(MoveFlag::AlmostSeesPlayer);
    hero.SetSeenBy(true, Mover.GetCreature());

    Mover.HideFromQueries();
    const bool isPlain = hero.CanBeCaught() && (needsNoRay || HasLineOfSight(eye, hero));
    Mover.ShowToQueries();
    if (!isPlain)
        Mover.LoseSightOfHero(true);
    return isPlain;
}

void OrderQueue::CatchSight(PlayerMove_G& hero, State surprise, StateFlag alreadySurprised)
{
    if (!Mover.HasStateFlags(alreadySurprised))
        Mover.ForceState(surprise);
    hero.SetChasedBy(true, Mover.GetCreature());  // of several players he may be another one than before
    if (Mover.MoveFlags.Has(MoveFlag::SeesPlayer))
        return;
    Mover.MoveFlags.Set(MoveFlag::SeesPlayer);
    Run.EyeHeight = Mover.GetPosition().y;
}

// ---- Wandering. Node: the spline that it walks. Timer: seconds that it still waits before that. --------------------

bool OrderQueue::OrderWanderingSpline(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (!OrderMayAct()) {
        Mover.LoseSightOfHero();
        return false;
    }
    if (Run.Starting)
        BeginWandering(order);
    Enemies_G* const enemy = Mover.GetEnemy();
    if (enemy)
        enemy->SetGravity(0);
    if (Mover.GetState() == State::StaticWait)
        Mover.ForceState(State::Wait);

    const bool seesHero = enemy && enemy->SeesAsGuard && WatchWhileWandering();
    Mover.MoveFlags.Clear(MoveFlag::TouchedByPlayer);
    if (seesHero || (Wander.AtStation && !LeaveStation()))
        return false;

    if (!Run.Node) {
        if (!Wander.UpdateStationDirection(Mover.GetPosition()))
            return false;
        Run.Node  = Wander.GetSpline();
        Run.Param = Wander.Forward ? 0 : 1;
    }
    const bool isBusy = Mover.GetState() == State::StaticAction || Mover.GetState() == State::SurprisedByAnimalCaughtEnd
                     || Mover.GetState() == State::UTurnByCommand || Mover.HasStateFlags(StateFlag::Surprised);
    if (Mover.GetState() == State::SurprisedByAnimalCaughtEnd)
        Run.Search = {};  // it has found him, and goes on: he gets away with what he has dropped
    Run.Timer -= dt;
    const Spline_K* const spline = isBusy ? nullptr : GetSpline();
    if (spline && Run.Search.Time > 0)
        SearchHero(dt, *spline, input, order);
    else if (spline && Run.Timer < 0)
        WalkToStation(*spline, input, order);
    return false;
}

/// Where it was when it was last taken away, or else from its spawn point.
void OrderQueue::BeginWandering(CreatureOrder& order)
{
    const EnemyDummyGen* const spawnPoint = Mover.GetSpawnPoint();

    order.Speed      = 1;
    Wander.AtStation = false;
    if (spawnPoint && spawnPoint->Resume.Station >= 0) {
        Run.Node            = spawnPoint->Resume.Spline;
        Wander.StationIndex = spawnPoint->Resume.Station;
        Wander.Forward      = spawnPoint->Resume.Forward;
        return;
    }
    if (const Node_K* const post = GetPostOf(spawnPoint))
        Mover.Teleport(post->GetWorldPosition());
    if (!Wander.FindNearestStation(Mover.GetPosition()))
        Complain("find no spline to wander along");
    Run.Node = {};
}

/// True when it has caught sight of him.
bool OrderQueue::WatchWhileWandering()
{
    constexpr float alertRange = 0.3f;
    constexpr float startled   = 0.5f;  // seconds in which its own start can't hide him from it

    PlayerMove_G* const hero = Mover.GetHero();
    if (!hero || Mover.MoveFlags.Has(MoveFlag::InFallVolume) || hero->GetCreature()->IsHumanCook()
        || !IsDetectVolumeOn(GetPostOf(Mover.GetSpawnPoint())) || ScriptMgr().IsCutSceneRunning || ScriptMgr().IsGameplayBlocked()) {
        Mover.LoseSightOfHero();
        return false;
    }

    Vec3f eye   = Mover.GetPosition();
    float range = Mover.GetEnemy()->SeeDistance;
    if (Mover.MoveFlags.Has(MoveFlag::SeesPlayer)) {
        eye.y = Run.EyeHeight;
        range += alertRange;
    }
    const bool isTouched = Mover.MoveFlags.Has(MoveFlag::TouchedByPlayer) && hero->CanBeCaught();
    const bool isSeen    = isTouched || Watch(*hero, eye, range, Mover.SurprisedTime > 0 && Mover.SurprisedTime < startled);
    if (isSeen)
        CatchSight(*hero, State::SurprisedByAnimal, StateFlag::Surprised);
    else if (!Hears(Mover, *hero))
        return false;
    else if (Run.Search.Time <= 0 && !Mover.HasStateFlags(StateFlag::Surprised))
        Mover.ForceState(State::SurprisedByAnimal);  // it turns to him
    const std::optional<DefineLine> searches = GetAgentDefine(Mover.GetCreatureNode(), "SEARCHES");
    Run.Search                               = { hero->GetPosition(), searches ? searches->Float() : 0 };
    return isSeen;
}

/// False while a mission keeps it there.
bool OrderQueue::LeaveStation()
{
    if (!Wander.IsStationPassable())
        return false;
    if (Wander.HasStationGate())
        Mover.ForceState(State::Wait);
    Wander.AtStation = false;
    Run.Timer        = Wander.GetStationWait();
    Wander.GoToNextStation();
    Run.Node = {};
    return true;
}

/// As near as its way leads to where it saw him last: there it looks for him.
void OrderQueue::SearchHero(float dt, const Spline_K& spline, CreatureInput& input, CreatureOrder& order)
{
    constexpr int   steps = 8;
    constexpr float there = 0.2f;

    Node_K&     node     = *Run.Node.Get();
    const float at       = spline.ClosestPoint(node.GetInvWorldMatrix().TransformPoint(Run.Search.Place), 0, -1, steps, 0, 1).Fraction;
    order.Position       = spline.WorldPositionAtDistance(node, at);
    order.Radius         = there;
    Mover.HeightOverride = order.Position.y;
    if (Steer(input, order))
        return;
    Run.Search.Time -= dt;
    Mover.FaceTowards(Run.Search.Place);
}

void OrderQueue::WalkToStation(const Spline_K& spline, CreatureInput& input, CreatureOrder& order)
{
    constexpr int steps = 8;
    // It looks ahead by a share of its height and the way of so many seconds, but by no more than a share of the spline.
    constexpr float shareOfHeight = 0.25f, seconds = 0.5f, largestShare = 0.1f;
    constexpr float nearlyThere = 0.05f;  // of its height

    Node_K&     node      = *Run.Node.Get();
    const float length    = spline.GetWorldLength(node);
    const float height    = Mover.GetHeight();
    const float lookAhead = std::min({ height, seconds * Mover.Heading.GetNormXZ() + shareOfHeight * height, largestShare * length });
    const float ahead     = DivideOr(lookAhead, length, 0);

    Run.Param =
        ahead > 0 ? spline.ClosestPoint(node.GetInvWorldMatrix().TransformPoint(Mover.GetPosition()), 0, -1, steps, 0, 1).Fraction : 0;
    const float target = K_Clamp(Run.Param + (Wander.Forward ? ahead : -ahead), 0, 1);
    const float beyond = (Wander.Forward ? 1 - target : target) * length;
    order.Position     = spline.WorldPositionAtDistance(node, target);
    order.Radius       = beyond > nearlyThere * height ? CreatureOrder::NeverArrives : CreatureOrder::GetEndRadius(lookAhead);

    if ((order.Position - Mover.GetPosition()).DotProduct(Mover.GetForward()) < 0)
        return TurnRoundTo(order.Position);
    Mover.HeightOverride = order.Position.y;
    if (Steer(input, order))
        return;
    Wander.AtStation       = true;
    Mover.StaticActionAnim = static_cast<Anim::Id>(Anim::StaticAction0 + std::max(Wander.GetStationAction(), 0));
    Mover.ForceState(State::StaticAction);
}

void OrderQueue::TurnRoundTo(const Vec3f& target)
{
    constexpr float straightBehind = -0.99f, sideStep = 0.1f;

    Run.Anchor = target;
    if (FlatDirection(target - Mover.GetPosition()).DotProduct(Mover.GetForward()) < straightBehind)
        Run.Anchor += Mover.GetRotation().RotateVec3({ K_Rand() < 0.5f ? sideStep : -sideStep, 0, 0 });
    Mover.ForceState(State::UTurnByCommand);
}

// ---- At a post -----------------------------------------------------------------------------------------------------

bool OrderQueue::OrderThrowingGuard(float, CreatureInput&, CreatureOrder&)
{
    constexpr float anyRange = 1000;

    if (!OrderMayAct()) {
        Mover.LoseSightOfHero();
        return false;
    }
    const Node_K* const post = GetPostOf(Mover.GetSpawnPoint());
    if (Run.Starting) {
        Wander.AtStation = false;
        if (post)
            Mover.Teleport(post->GetWorldPosition());
    }
    if (Enemies_G* const enemy = Mover.GetEnemy())
        enemy->SetGravity(0);

    PlayerMove_G* const hero = Mover.GetHero();
    if (!hero || hero->GetCreature()->IsHumanCook())
        return false;
    const bool isBlocked = ScriptMgr().IsGameplayBlocked();
    const bool isDying   = hero->GetState() == State::DeathBlur;
    if (isBlocked && !isDying)
        return false;
    if (!isBlocked)
        PushHeroAway(Mover, *hero);
    if (isDying || !IsDetectVolumeOn(post)) {
        Mover.LoseSightOfHero();
        ReturnToPost();
        return false;
    }

    Mover.MoveFlags.Set(MoveFlag::WatchesFromPost);
    if (Watch(*hero, Mover.GetPosition(), anyRange, false)) {
        CatchSight(*hero, State::SurpriseThrowingGuard, StateFlag::Throwing);
        Mover.FaceHero();
    }
    return false;
}

void OrderQueue::ReturnToPost()
{
    if (!Mover.MoveFlags.Has(MoveFlag::WatchesFromPost) || Mover.GetState() != State::Wait)
        return;
    Mover.MoveFlags.Clear(MoveFlag::WatchesFromPost);
    if (const Node_K* const post = GetPostOf(Mover.GetSpawnPoint()))
        Mover.FaceTowards(post->GetWorldPosition() + post->WorldRot.RotateVec3(K_ForwardAxis));
}
