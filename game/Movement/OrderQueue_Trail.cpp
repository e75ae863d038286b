// Orders that follow a spline. The creature steers for a point a little ahead of the nearest one, and so cuts corners.
//
// Param: the share of the spline that lies behind it, which never falls.

#include "Movement/OrderQueue.h"

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionPath.h"
#include "Missions/UnavailableMissions.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MainPlayer.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Node_K.h"

namespace {

// How far it looks ahead while it stands.
constexpr float LoopLookAhead     = 0.5f;
constexpr float EntranceLookAhead = 0.2f;

/// Of a point in the spline's space, among the shares from one on.
float FindProgress(const Spline_K& spline, const Vec3f& point, float from, float stretch)
{
    constexpr int coarseSteps = 5, fineSteps = 20;

    const int segment = spline.ClosestPoint(point, 0, -1, coarseSteps, from, from + stretch).Segment;
    const int next    = std::min(segment + 1, spline.Segments.GetCount() - 1);
    return spline.ClosestPoint(point, segment, next, fineSteps, from, from + stretch).Fraction;
}

}  // namespace

/// Null when the order's node has gone or shows none.
const Spline_K* OrderQueue::GetSpline() const
{
    const Spline_K* const spline = MissionPath{ Run.Node }.GetSpline();
    return spline && !spline->IsEmpty() ? spline : nullptr;
}

void OrderQueue::BeginSpline(const CreatureOrder& order)
{
    Run.JitterAmplitude = order.Radius;
    Run.Anchor = Run.JitterPrev = {};
    Run.Timer = Run.Param = 0;
    ResolveNode(order);
    if (Run.Node && !GetSpline())
        Complain("name a node that is no spline");
}

/// Farther the faster it goes.
float OrderQueue::GetLookAhead(const Spline_K& spline, float atRest) const
{
    constexpr float seconds = 0.5f, farthest = 3, largestShare = 0.2f;

    return std::min({ farthest, seconds * Mover.Velocity.GetNormXZ() + atRest, largestShare * spline.GetWorldLength(*Run.Node.Get()) });
}

/// How far it strays from the spline: on its way from one drawn offset to the next.
Vec3f OrderQueue::AdvanceJitter(float dt)
{
    constexpr float period = 3;

    if ((Run.Timer -= dt) <= 0) {
        Run.Timer      = period;
        Run.JitterPrev = Run.Anchor;
        for (float* component : { &Run.Anchor.x, &Run.Anchor.y, &Run.Anchor.z })
            *component = (2 * K_Rand() - 1) * Run.JitterAmplitude;
    }
    const float left = Run.Timer / period;
    return Run.JitterPrev * left + Run.Anchor * (1 - left);
}

/// Writes the order's position, and the radius within which it has arrived there.
void OrderQueue::AimAlongSpline(const Spline_K& spline, float lookAhead, bool loops, const Vec3f& offset, CreatureOrder& order)
{
    constexpr float plainEndRadius = 0.2f;

    Node_K&     node  = *Run.Node.Get();
    const float ahead = DivideOr(lookAhead, spline.GetWorldLength(node), 0);
    if (ahead > 0)
        Run.Param =
            std::max(Run.Param, FindProgress(spline, node.GetInvWorldMatrix().TransformPoint(Mover.GetPosition()), Run.Param, ahead));

    float target = Run.Param + ahead;
    if (loops && target > 1) {
        target -= 1;
        Run.Param -= 1;
    }
    target         = K_Clamp(target, 0, 1);
    order.Position = node.GetWorldMatrix().TransformPoint(spline.PositionAtDistance(target) + offset);

    const float endRadius = order.Type == OrderType::FollowSpline ? plainEndRadius : CreatureOrder::GetEndRadius(lookAhead);
    order.Radius          = target < 1 && ahead > 0 ? CreatureOrder::NeverArrives : endRadius;
}

// ---- The orders ----------------------------------------------------------------------------------------------------

bool OrderQueue::OrderFollowSpline(float dt, CreatureInput& input, CreatureOrder& order)
{
    constexpr float lookAhead = 5;

    if (Run.Starting)
        BeginSpline(order);
    const Spline_K* const spline = GetSpline();
    if (!spline)
        return CompleteOrder();
    AimAlongSpline(*spline, lookAhead, false, AdvanceJitter(dt), order);
    Steer(input, order);
    return false;
}

bool OrderQueue::OrderFolloSplineConstraint(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (Run.Starting)
        BeginSpline(order);
    const Spline_K* const spline = GetSpline();
    if (!OrderMayAct() || !spline)
        return false;
    AimAlongSpline(*spline, GetLookAhead(*spline, LoopLookAhead), true, AdvanceJitter(dt), order);
    Steer(input, order);
    input.Move = TurnAsideWhenHeld(dt, input.Move);
    return false;
}

bool OrderQueue::OrderChaseOnSpline(float dt, CreatureInput& input, CreatureOrder& order)
{
    Enemies_G* const enemy = Mover.GetEnemy();
    if (enemy)
        enemy->SetGravity(0);  // this order passes through the ground
    if (Run.Starting && enemy)
        BeginSpline(order);
    const Spline_K* const spline = GetSpline();
    if (!OrderMayAct() || !spline)
        return false;

    std::ignore = AdvanceJitter(dt);  // it draws as the others do, and keeps to the line
    AimAlongSpline(*spline, GetLookAhead(*spline, LoopLookAhead), true, {}, order);
    order.Speed = GetChaseSpeed(order);
    Steer(input, order);
    return false;
}

/// An enemy keeps up with the hero, eases off on his heels, and dawdles while he is behind it.
float OrderQueue::GetChaseSpeed(const CreatureOrder& order) const
{
    constexpr float onHisHeels = 1, uponHim = 0.1f, eased = 0.6f;

    const PlayerMove_G* const hero = Mover.GetHero();
    if (!hero)
        return 0;
    const float hisSpeed = DivideOr(hero->GetBaseSpeed(), Mover.GetBaseSpeed(), 0);
    if (!Mover.GetEnemy())
        return hisSpeed * order.Size;

    const Vec3f toHero = hero->GetPosition() - Mover.GetPosition();
    if (toHero.DotProduct(Mover.GetForward()) < 0 || toHero.GetNorm() < uponHim)
        return 0;
    return toHero.GetNorm() > onHisHeels ? hisSpeed : eased * hisSpeed;
}

/// An enemy's entrance. At the end of it, it takes up its usual order.
bool OrderQueue::OrderRespawnOnSpline(float, CreatureInput& input, CreatureOrder& order)
{
    Enemies_G* const enemy = Mover.GetEnemy();
    if (!enemy)
        return false;
    if (Run.Starting)
        BeginSpline(order);
    const Spline_K* const spline = GetSpline();
    if (!OrderMayAct() || !spline)
        return false;

    enemy->SetGravity(0);
    AimAlongSpline(*spline, GetLookAhead(*spline, EntranceLookAhead), false, {}, order);
    if (!Steer(input, order))
        PushOrder(true, enemy->MoveOrder);
    return false;
}

// Timer: seconds of the race. Param: seconds since the last stroke; who leads the first player paddles more lazily.
bool OrderQueue::OrderRaceRaft(float dt, CreatureInput& input, CreatureOrder&)
{
    constexpr float startDelay = 0.1f, strokeTime = 0.6f, strokeSpread = 0.2f;

    if (Run.Starting)
        Run.Timer = Run.Param = 0;
    const auto* const race = MissionManager_G::Get().FindRunning<Mission_Multi_Race>();
    if (!race || ScriptMgr().IsGameplayBlocked()) {
        Run.Timer = 0;
        return false;
    }
    const MissionPath course{ race->RaceSpline };
    if ((Run.Timer += dt) < startDelay || !course.IsUsable())
        return false;

    const float progress = course.FindNearest(Mover.GetPosition());
    const float target   = progress + 1 / course.GetLength();
    input.Move           = course.GetPointAt(target > 1 ? target - 1 : target) - Mover.GetPosition();
    input.Move.ClampNormMax(1);

    const std::optional<Vec3f> rival = GetMainPlayerPosition();
    const float                lead  = rival ? K_Clamp((progress - course.FindNearest(*rival)) * course.GetLength(), 0, 1) : 0;
    if ((Run.Param += dt) > strokeTime + strokeSpread * (std::sin(Run.Timer / 2) + lead)) {
        input[Button::Context].Down = true;
        Run.Param                   = strokeSpread * K_Rand();
    }
    return false;
}
