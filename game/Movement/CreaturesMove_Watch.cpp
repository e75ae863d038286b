// The orders of guards: one wanders from station to station, one stands at a post and throws. Both watch for the hero,
// and enter themselves in his lists: as a danger while he is in their gaze, as a watcher when nothing hides him.

#include "Movement/CreaturesMove_G.h"

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Creatures/Sight.h"
#include "Creatures/WanderingPath_G.h"
#include "Flow/ScriptManager_G.h"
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

// The surprise starts whenever its flag is missing, but the hero's list is told once per sighting,
// which SeesPlayer guards.
void CatchSight(CreaturesMove_G& mover, PlayerMove_G& hero, State surprise, StateFlag alreadySurprised)
{
    if (!mover.HasStateFlags(alreadySurprised))
        mover.ForceState(surprise);
    if (mover.MoveFlags.Has(MoveFlag::SeesPlayer))
        return;
    mover.MoveFlags.Set(MoveFlag::SeesPlayer);
    hero.SetChasedBy(true, mover.GetCreature());
    // The height at the first sight is kept, and WatchWhileWandering looks from there for as long
    // as it sees him.
    mover.Order.EyeHeight = mover.GetPosition().y;
}

void TurnRoundTo(CreaturesMove_G& mover, const Vec3f& target)
{
    constexpr float straightBehind = -0.99f, sideStep = 0.1f;

    mover.Order.Anchor = target;
    // Within about 8 degrees of straight behind, neither side is clearly the shorter way round. A
    // nudge of 0.1 to a random side, in its own space, settles it.
    if (FlatDirection(target - mover.GetPosition()).DotProduct(mover.GetForward()) < straightBehind)
        mover.Order.Anchor += mover.GetRotation().RotateVec3({ K_Rand() < 0.5f ? sideStep : -sideStep, 0, 0 });
    mover.ForceState(State::UTurnByCommand);
}

void PushHeroAway(const CreaturesMove_G& mover, PlayerMove_G& hero)
{
    constexpr float shin = 0.1f, reach = 0.2f;

    // Measured from the hero to a point 0.1 above the guard's origin, so HitVector points at the
    // guard. At a distance of 0.15 he is hit, at 0.2 no longer; with no usable direction nothing
    // happens.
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
bool CreaturesMove_G::Watch(PlayerMove_G& hero, const Vec3f& eye, float range, bool needsNoRay)
{
    // Cosines: who has seen him keeps him in a wider view.
    constexpr float usualView = 0.8f, alertView = 0.75f;

    // The two limits keep the sight from flickering at the edge: at a cosine of 0.78 a hero
    // already seen stays in view, while a new one goes unnoticed.
    const float view = MoveFlags.Has(MoveFlag::SeesPlayer) ? alertView : usualView;
    if (GuardViewCosine(hero.GetPosition(), eye, GetGaze(*this), range) <= view) {
        LoseSightOfHero();
        return false;
    }
    // In its gaze, though perhaps still hidden. The flag makes sure that the hero is told once and
    // not in every frame.
    if (!MoveFlags.Has(MoveFlag::AlmostSeesPlayer)) {
        MoveFlags.Set(MoveFlag::AlmostSeesPlayer);
        hero.SetSeenBy(true, Creature);
    }

    // Its own body must not block the ray. ShowToQueries has to follow on every path, so don't
    // return in between.
    HideFromQueries();
    const bool isPlain = hero.CanBeCaught() && (needsNoRay || HasLineOfSight(eye, hero));
    ShowToQueries();
    if (!isPlain)
        LoseSightOfHero(true);
    return isPlain;
}

void CreaturesMove_G::LoseSightOfHero(bool staysAlert)
{
    // The flags decide whether there is anything to take back, so they are read before they are
    // cleared.
    PlayerMove_G* const hero = MoveFlags.Has({ MoveFlag::SeesPlayer, MoveFlag::AlmostSeesPlayer }) ? GetHero() : nullptr;
    MoveFlags.Clear(MoveFlag::SeesPlayer);
    if (hero)
        hero->SetChasedBy(false, GetCreature());
    if (staysAlert)
        return;
    MoveFlags.Clear(MoveFlag::AlmostSeesPlayer);
    if (hero)
        hero->SetSeenBy(false, GetCreature());
}

// ---- Wandering. Node: the spline that it walks. Timer: seconds that it still waits before that. --------------------

bool CreaturesMove_G::OrderWanderingSpline(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (!OrderMayAct()) {
        LoseSightOfHero();
        return false;
    }
    if (Order.Starting)
        BeginWandering(order);
    Enemies_G* const enemy = GetEnemy();
    if (enemy)
        enemy->SetGravity(0);
    if (CurrentState == State::StaticWait)
        ForceState(State::Wait);

    const bool seesHero = enemy && enemy->SeesAsGuard && WatchWhileWandering();
    // Cleared only after the watch has read it, so one touch counts for one pass.
    MoveFlags.Clear(MoveFlag::TouchedByPlayer);
    if (seesHero || (Wander.AtStation && !LeaveStation()))
        return false;

    if (!Order.Node) {
        // It tries the station that it has before it searches for the nearest. Success here means
        // that the index is valid, which the unchecked access below relies on.
        if (!UpdateStationDirection() && !(FindNearestStation() && UpdateStationDirection()))
            return false;
        Order.Node  = ScriptMgr().WanderingPaths->GetSteps()[static_cast<size_t>(Wander.StationIndex)].Spline;
        Order.Param = Wander.Forward ? 0 : 1;
    }
    const bool isBusy = CurrentState == State::StaticAction || CurrentState == State::SurprisedByAnimalCaughtEnd
                     || CurrentState == State::UTurnByCommand || HasStateFlags(StateFlag::Surprised);
    // The wait runs on while it is busy, so it overlaps the action at the station: with an action
    // of 3 seconds and a wait of 2, it walks after 3, not 5.
    Order.Timer -= dt;
    if (const Spline_K* const spline = GetOrderSpline(); spline && Order.Timer < 0 && !isBusy)
        WalkToStation(*spline, input, order);
    return false;
}

/// Where it was when it was last taken away, or else from its spawn point.
void CreaturesMove_G::BeginWandering(CreatureOrder& order)
{
    const EnemyDummyGen* const spawnPoint = GetSpawnPoint();

    order.Speed      = 1;
    Wander.AtStation = false;
    // Setting the node here keeps the stored direction, since the order works out a new one only
    // when the node is empty.
    if (spawnPoint && spawnPoint->Resume.Station >= 0) {
        Order.Node          = spawnPoint->Resume.Spline;
        Wander.StationIndex = spawnPoint->Resume.Station;
        Wander.Forward      = spawnPoint->Resume.Forward;
        return;
    }
    // Must come before the search, which measures from where it stands.
    if (const Node_K* const post = GetPostOf(spawnPoint))
        Teleport(post->GetWorldPosition());
    if (!FindNearestStation())
        Complain("find no spline to wander along");
    Order.Node = {};
}

/// True when it has caught sight of him.
bool CreaturesMove_G::WatchWhileWandering()
{
    constexpr float alertRange = 0.3f;
    constexpr float startled   = 0.5f;  // seconds in which its own start can't hide him from it

    PlayerMove_G* const hero = GetHero();
    // Whatever rules out watching also takes back an earlier sighting, or the hero would stay in
    // its lists.
    if (!hero || MoveFlags.Has(MoveFlag::InFallVolume) || hero->GetCreature()->IsHumanCook()
        || !IsDetectVolumeOn(GetPostOf(GetSpawnPoint())) || ScriptMgr().IsCutSceneRunning || ScriptMgr().IsGameplayBlocked()) {
        LoseSightOfHero();
        return false;
    }

    Vec3f eye   = GetPosition();
    float range = GetEnemy()->SeeDistance;
    // Once it has seen him it reaches 0.3 farther, so that he doesn't slip in and out at the limit
    // of its range.
    if (MoveFlags.Has(MoveFlag::SeesPlayer)) {
        eye.y = Order.EyeHeight;
        range += alertRange;
    }
    // A touch needs neither view nor ray, only a hero who can be caught.
    const bool isTouched = MoveFlags.Has(MoveFlag::TouchedByPlayer) && hero->CanBeCaught();
    if (!isTouched && !Watch(*hero, eye, range, SurprisedTime > 0 && SurprisedTime < startled))
        return false;
    CatchSight(*this, *hero, State::SurprisedByAnimal, StateFlag::Surprised);
    return true;
}

/// False while a mission keeps it there.
bool CreaturesMove_G::LeaveStation()
{
    if (!IsStationPassable())
        return false;
    if (HasStationGate())
        ForceState(State::Wait);
    Wander.AtStation = false;
    // The wait belongs to the end that it has just reached, so it must be read before
    // GoToNextStation changes the station.
    Order.Timer      = GetStationWait();
    GoToNextStation();
    // Makes the order choose spline and direction anew. Where no next station was found, that
    // turns it round on the same one.
    Order.Node = {};
    return true;
}

void CreaturesMove_G::WalkToStation(const Spline_K& spline, CreatureInput& input, CreatureOrder& order)
{
    constexpr int steps = 8;
    // It looks ahead by a share of its height and the way of so many seconds, but by no more than a share of the spline.
    constexpr float shareOfHeight = 0.25f, seconds = 0.5f, largestShare = 0.1f;
    constexpr float nearlyThere = 0.05f;  // of its height

    Node_K&     node      = *Order.Node.Get();
    const float length    = spline.GetWorldLength(node);
    const float height    = GetHeight();
    // With a height of 1, a heading of length 1 and a spline of 5, this is min(1, 0.75, 0.5) =
    // 0.5, and ahead becomes 0.1.
    const float lookAhead = std::min({ height, seconds * Heading.GetNormXZ() + shareOfHeight * height, largestShare * length });
    const float ahead     = DivideOr(lookAhead, length, 0);

    // The whole spline is searched each time, since the share falls when it walks backward.
    Order.Param = ahead > 0 ? spline.ClosestPoint(node.GetInvWorldMatrix().TransformPoint(GetPosition()), 0, -1, steps, 0, 1).Fraction : 0;
    const float target = K_Clamp(Order.Param + (Wander.Forward ? ahead : -ahead), 0, 1);
    // What is left behind the target. On a spline of 5, walking forward, a target of 0.98 leaves
    // 0.1, which for a height of 1 is above 0.05, so it can't arrive yet; a target clamped to 1
    // leaves 0 and gets a real end radius.
    const float beyond = (Wander.Forward ? 1 - target : target) * length;
    order.Position     = spline.WorldPositionAtDistance(node, target);
    order.Radius       = beyond > nearlyThere * height ? CreatureOrder::NeverArrives : CreatureOrder::GetEndRadius(lookAhead);

    // A target behind it is not steered for; it turns round first and walks on in a later frame.
    if ((order.Position - GetPosition()).DotProduct(GetForward()) < 0)
        return TurnRoundTo(*this, order.Position);
    HeightOverride = order.Position.y;
    // Steer gives true while it is still under way, so what follows happens on arrival.
    if (Steer(input, order))
        return;
    Wander.AtStation = true;
    // A negative action falls back to the first animation, so the id never drops below
    // StaticAction0.
    StaticActionAnim = static_cast<Anim::Id>(Anim::StaticAction0 + std::max(GetStationAction(), 0));
    ForceState(State::StaticAction);
}

// ---- At a post -----------------------------------------------------------------------------------------------------

bool CreaturesMove_G::OrderThrowingGuard(float, CreatureInput&, CreatureOrder&)
{
    constexpr float anyRange = 1000;

    if (!OrderMayAct()) {
        LoseSightOfHero();
        return false;
    }
    const Node_K* const post = GetPostOf(GetSpawnPoint());
    if (Order.Starting) {
        Wander.AtStation = false;
        if (post)
            Teleport(post->GetWorldPosition());
    }
    if (Enemies_G* const enemy = GetEnemy())
        enemy->SetGravity(0);

    PlayerMove_G* const hero = GetHero();
    if (!hero || hero->GetCreature()->IsHumanCook())
        return false;
    const bool isBlocked = ScriptMgr().IsGameplayBlocked();
    const bool isDying   = hero->GetState() == State::DeathBlur;
    // A dying hero is let through although the game is blocked, so that the guard below forgets
    // him and goes back to its post's direction.
    if (isBlocked && !isDying)
        return false;
    if (!isBlocked)
        PushHeroAway(*this, *hero);
    if (isDying || !IsDetectVolumeOn(post)) {
        LoseSightOfHero();
        ReturnToPost();
        return false;
    }

    // Remembers that it may have turned away, so that ReturnToPost has something to undo.
    MoveFlags.Set(MoveFlag::WatchesFromPost);
    if (Watch(*hero, GetPosition(), anyRange, false)) {
        CatchSight(*this, *hero, State::SurpriseThrowingGuard, StateFlag::Throwing);
        FaceHero();
    }
    return false;
}

void CreaturesMove_G::ReturnToPost()
{
    // The flag stays set until it is back in Wait, so the turn is put off during a throw or a
    // surprise, and then done once.
    if (!MoveFlags.Has(MoveFlag::WatchesFromPost) || CurrentState != State::Wait)
        return;
    MoveFlags.Clear(MoveFlag::WatchesFromPost);
    // Aims at a point ahead of the post, so that it looks where the post looks and not at the post
    // itself.
    if (const Node_K* const post = GetPostOf(GetSpawnPoint()))
        FaceTowards(post->GetWorldPosition() + post->WorldRot.RotateVec3(K_ForwardAxis));
}
