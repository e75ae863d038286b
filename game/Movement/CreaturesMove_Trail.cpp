// Orders that follow a spline. The creature steers for a point a little ahead of the nearest one, and so cuts corners.
//
// Param: the share of the spline that lies behind it, which never falls.

#include "Movement/CreaturesMove_G.h"

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionPath.h"
#include "Missions/UnavailableMissions.h"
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

/// Farther the faster it goes.
float GetSplineLookAhead(const CreaturesMove_G& mover, const Spline_K& spline, float atRest)
{
    constexpr float seconds = 0.5f, farthest = 3, largestShare = 0.2f;

    return std::min(
        { farthest, seconds * mover.Velocity.GetNormXZ() + atRest, largestShare * spline.GetWorldLength(*mover.Order.Node.Get()) });
}

}  // namespace

/// Null when the order's node has gone or shows none.
const Spline_K* CreaturesMove_G::GetOrderSpline() const
{
    const Spline_K* const spline = MissionPath{ Order.Node }.GetSpline();
    return spline && !spline->IsEmpty() ? spline : nullptr;
}

void CreaturesMove_G::BeginSpline(const CreatureOrder& order)
{
    Order.JitterAmplitude = order.Radius;
    Order.Anchor = Order.JitterPrev = {};
    Order.Timer = Order.Param = 0;
    ResolveOrderNode(order);
    if (Order.Node && !GetOrderSpline())
        Complain("name a node that is no spline");
}

/// How far it strays from the spline: on its way from one drawn offset to the next.
Vec3f CreaturesMove_G::AdvanceJitter(float dt)
{
    constexpr float period = 3;

    if ((Order.Timer -= dt) <= 0) {
        Order.Timer      = period;
        Order.JitterPrev = Order.Anchor;
        for (float* component : { &Order.Anchor.x, &Order.Anchor.y, &Order.Anchor.z })
            *component = (2 * K_Rand() - 1) * Order.JitterAmplitude;
    }
    const float left = Order.Timer / period;
    return Order.JitterPrev * left + Order.Anchor * (1 - left);
}

/// Writes the order's position, and the radius within which it has arrived there.
void CreaturesMove_G::AimAlongSpline(const Spline_K& spline, float lookAhead, bool loops, const Vec3f& offset, CreatureOrder& order)
{
    constexpr float plainEndRadius = 0.2f;

    Node_K&     node  = *Order.Node.Get();
    const float ahead = DivideOr(lookAhead, spline.GetWorldLength(node), 0);
    if (ahead > 0)
        Order.Param =
            std::max(Order.Param, FindProgress(spline, node.GetInvWorldMatrix().TransformPoint(GetPosition()), Order.Param, ahead));

    float target = Order.Param + ahead;
    if (loops && target > 1) {
        target -= 1;
        Order.Param -= 1;
    }
    target         = K_Clamp(target, 0, 1);
    order.Position = node.GetWorldMatrix().TransformPoint(spline.PositionAtDistance(target) + offset);

    const float endRadius = order.Type == OrderType::FollowSpline ? plainEndRadius : CreatureOrder::GetEndRadius(lookAhead);
    order.Radius          = target < 1 && ahead > 0 ? CreatureOrder::NeverArrives : endRadius;
}

// ---- The orders ----------------------------------------------------------------------------------------------------

bool CreaturesMove_G::OrderFollowSpline(float dt, CreatureInput& input, CreatureOrder& order)
{
    constexpr float lookAhead = 5;

    if (Order.Starting)
        BeginSpline(order);
    const Spline_K* const spline = GetOrderSpline();
    if (!spline)
        return CompleteOrder();
    AimAlongSpline(*spline, lookAhead, false, AdvanceJitter(dt), order);
    Steer(input, order);
    return false;
}

bool CreaturesMove_G::OrderFolloSplineConstraint(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (Order.Starting)
        BeginSpline(order);
    const Spline_K* const spline = GetOrderSpline();
    if (!OrderMayAct() || !spline)
        return false;
    AimAlongSpline(*spline, GetSplineLookAhead(*this, *spline, LoopLookAhead), true, AdvanceJitter(dt), order);
    Steer(input, order);
    return false;
}

bool CreaturesMove_G::OrderChaseOnSpline(float dt, CreatureInput& input, CreatureOrder& order)
{
    Enemies_G* const enemy = GetEnemy();
    if (enemy)
        enemy->SetGravity(0);  // this order passes through the ground
    if (Order.Starting && enemy)
        BeginSpline(order);
    const Spline_K* const spline = GetOrderSpline();
    if (!OrderMayAct() || !spline)
        return false;

    std::ignore = AdvanceJitter(dt);  // it draws as the others do, and keeps to the line
    AimAlongSpline(*spline, GetSplineLookAhead(*this, *spline, LoopLookAhead), true, {}, order);
    order.Speed = GetChaseSpeed(order);
    Steer(input, order);
    return false;
}

/// An enemy keeps up with the hero, eases off on his heels, and dawdles while he is behind it.
float CreaturesMove_G::GetChaseSpeed(const CreatureOrder& order) const
{
    constexpr float onHisHeels = 1, uponHim = 0.1f, eased = 0.6f;

    const PlayerMove_G* const hero = GetHero();
    if (!hero)
        return 0;
    const float hisSpeed = DivideOr(hero->GetBaseSpeed(), GetBaseSpeed(), 0);
    if (!GetEnemy())
        return hisSpeed * order.Size;

    const Vec3f toHero = hero->GetPosition() - GetPosition();
    if (toHero.DotProduct(GetForward()) < 0 || toHero.GetNorm() < uponHim)
        return 0;
    return toHero.GetNorm() > onHisHeels ? hisSpeed : eased * hisSpeed;
}

/// An enemy's entrance. At the end of it, it takes up its usual order.
bool CreaturesMove_G::OrderRespawnOnSpline(float, CreatureInput& input, CreatureOrder& order)
{
    Enemies_G* const enemy = GetEnemy();
    if (!enemy)
        return false;
    if (Order.Starting)
        BeginSpline(order);
    const Spline_K* const spline = GetOrderSpline();
    if (!OrderMayAct() || !spline)
        return false;

    enemy->SetGravity(0);
    AimAlongSpline(*spline, GetSplineLookAhead(*this, *spline, EntranceLookAhead), false, {}, order);
    if (!Steer(input, order))
        PushOrder(true, enemy->MoveOrder);
    return false;
}

// Timer: seconds of the race. Param: seconds since the last stroke; who leads the first player paddles more lazily.
bool CreaturesMove_G::OrderRaceRaft(float dt, CreatureInput& input, CreatureOrder&)
{
    constexpr float startDelay = 0.1f, strokeTime = 0.6f, strokeSpread = 0.2f;

    if (Order.Starting)
        Order.Timer = Order.Param = 0;
    const auto* const race = MissionManager_G::Get().FindRunning<Mission_Multi_Race>();
    if (!race || ScriptMgr().IsGameplayBlocked()) {
        Order.Timer = 0;
        return false;
    }
    const MissionPath course{ race->RaceSpline };
    if ((Order.Timer += dt) < startDelay || !course.IsUsable())
        return false;

    const float progress = course.FindNearest(GetPosition());
    const float target   = progress + 1 / course.GetLength();
    input.Move           = course.GetPointAt(target > 1 ? target - 1 : target) - GetPosition();
    input.Move.ClampNormMax(1);

    const std::optional<Vec3f> rival = GetMainPlayerPosition();
    const float                lead  = rival ? K_Clamp((progress - course.FindNearest(*rival)) * course.GetLength(), 0, 1) : 0;
    if ((Order.Param += dt) > strokeTime + strokeSpread * (std::sin(Order.Timer / 2) + lead)) {
        input[Button::Context].Down = true;
        Order.Param                 = strokeSpread * K_Rand();
    }
    return false;
}
