/*
 * Keeps a creature's orders as records and runs them one at a time. RunOrders calls the handler
 * for the record at CurOrder, which says through the input what the creature wants. False keeps
 * the order for the next frame; true means that the queue has moved, and the order now current
 * gets its call in the same frame. CurOrder and StartedOrder together mark a first call, so code
 * that moves the queue must mind both. Orders share one Run, of which RunOrders itself renews only
 * Starting and Time.
 */
#include "Movement/OrderQueue.h"

#include "Base/EnumTable.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Scene/World_K.h"

namespace {

constexpr float PatrolRadius = 0.2f;  // within which it has caught up with the point that leads it

}  // namespace

// ---- The queue -----------------------------------------------------------------------------------------------------

int OrderQueue::PushOrder(bool clearFirst, const CreatureOrder& order)
{
    if (clearFirst)
        ClearOrders();
    // A queue that has run out goes on with the new order: after two finished ones CurOrder is 2,
    // which is the place it gets. It must not count as started.
    if (CurOrder == Orders.GetCount())
        StartedOrder = -1;
    return Orders.Add(order);
}

void OrderQueue::ClearOrders()
{
    Orders.Clear(true);
    // Without this CurOrder could point past the orders pushed next, and they would be passed
    // over.
    RestartOrders();
}

void OrderQueue::RestartOrders()
{
    CurOrder     = 0;
    // No place is -1, so even the first order gets a first call again when it was the one running.
    StartedOrder = -1;
}

void OrderQueue::Reset()
{
    RestartOrders();
    // This also lets the creature complain again. Shyness keeps its value.
    Run    = {};
    Wander = {};
    Fright = {};
}

OrderType OrderQueue::GetCurrentType() const
{
    return CurOrder < Orders.GetCount() ? Orders[CurOrder].Type : OrderType::None;
}

// ---- Running it ----------------------------------------------------------------------------------------------------

OrderQueue::Handler OrderQueue::*OrderQueue::GetHandler(OrderType type)
{
    static constexpr EnumTable<OrderType, Handler OrderQueue::*> handlers{
        { OrderType::GotoAbsPos, &OrderQueue::OrderGotoAbsPos },
        { OrderType::GotoRelDir, &OrderQueue::OrderGotoRelDir },
        { OrderType::GotoNode, &OrderQueue::OrderGotoNode },
        { OrderType::WaitFor, &OrderQueue::OrderWaitFor },
        { OrderType::Say, &OrderQueue::OrderSay },
        { OrderType::Restart, &OrderQueue::OrderRestart },
        { OrderType::AvoidNode, &OrderQueue::OrderAvoidNode },
        { OrderType::FollowSpline, &OrderQueue::OrderFollowSpline },
        { OrderType::FolloSplineConstraint, &OrderQueue::OrderFolloSplineConstraint },
        { OrderType::GoRound, &OrderQueue::OrderGoRound },
        { OrderType::GoLine, &OrderQueue::OrderGoLine },
        { OrderType::GoSquare, &OrderQueue::OrderGoSquare },
        { OrderType::DontMove, &OrderQueue::OrderDontMove },
        { OrderType::DoNothing, &OrderQueue::OrderDoNothing },
        { OrderType::StayAttack, &OrderQueue::OrderStayAttack },
        { OrderType::Chase, &OrderQueue::OrderChase },
        { OrderType::ChaseOnSpline, &OrderQueue::OrderChaseOnSpline },
        { OrderType::Hide, &OrderQueue::OrderHide },
        { OrderType::Thief, &OrderQueue::OrderThief },
        { OrderType::RaceRaft, &OrderQueue::OrderRaceRaft },
        { OrderType::WanderingSpline, &OrderQueue::OrderWanderingSpline },
        { OrderType::ThrowingGuard, &OrderQueue::OrderThrowingGuard },
        { OrderType::RespawnOnSpline, &OrderQueue::OrderRespawnOnSpline },
        { OrderType::Tapette, &OrderQueue::OrderTapette },
    };
    // The range is tested before the table is read. A type outside it is skipped, so a bad record
    // doesn't stop the orders behind it.
    return type >= OrderType::GotoAbsPos && type < OrderType::Count ? handlers[type] : &OrderQueue::SkipOrder;
}

bool OrderQueue::RunOrders(float dt, CreatureInput& input)
{
    // Once round the queue and back to the order that ran is as far as a frame gets.
    for (int calls = 0; CurOrder < Orders.GetCount(); ++calls) {
        // A queue of n orders gets up to n + 1 calls. A wait that ends before a restart needs all
        // three of its own: the wait, the restart, and the wait again, which now holds. A lone
        // restart would go round forever without this limit.
        if (calls > Orders.GetCount()) {
            Complain("only restart each other");
            return true;
        }
        Run.Starting = CurOrder != StartedOrder;
        if (Run.Starting) {
            Run.Time     = 0;
            // Marked before the call, so that OrderMayAct can take the mark back from within the
            // handler.
            StartedOrder = CurOrder;
        }
        // The handler gets the stored record itself, so what it writes there lasts into later
        // frames, and through a restart.
        CreatureOrder& order = Orders[CurOrder];
        if (!(this->*GetHandler(order.Type))(dt, input, order)) {
            Run.Time += dt;
            return true;
        }
    }
    return false;
}

// StartedOrder stays behind, which makes the next order's call a first one. The answer is always
// true, so a handler can return it directly.
bool OrderQueue::CompleteOrder()
{
    ++CurOrder;
    return true;
}

void OrderQueue::Complain(const char* problem)
{
    const Vec3f& place = Mover.Position;
    // One complaint, whatever it is about, silences the later ones until Reset; a faulty order
    // would otherwise print in every frame.
    if (!std::exchange(Run.HasComplained, true))
        Console_K::PrintError("The orders of the creature at %.1f %.1f %.1f %s\n", place.x, place.y, place.z, problem);
}

// ---- What handlers build on ----------------------------------------------------------------------------------------

/// Most orders only move the creatures nearest to the camera. One that is held back from its first call gets it later.
bool OrderQueue::OrderMayAct()
{
    constexpr int actingCreatures = 12;

    if (!ScriptMgr().Debug.FreezeTheCons && Mover.IsCameraRankWithin(actingCreatures))
        return true;
    // Taking the mark back makes the next frame's call a first one again, with Time at 0, so a
    // handler's preparations aren't lost.
    if (Run.Starting)
        StartedOrder = -1;
    return false;
}

void OrderQueue::ResolveNode(const CreatureOrder& order)
{
    const World_K* const world = Mover.GetCreatureNode()->GetWorld();
    // A node given by handle goes before the name. The name is looked up only without one, and
    // only in a world.
    Run.Node                   = order.Node || !world ? order.Node : world->FindNodeByName(order.Name);
    if (!Run.Node && order.Name != 0)
        Complain("name a node that isn't there");
}

void OrderQueue::SetOrderMove(CreatureInput& input, const Vec3f& direction, float speed)
{
    // The direction is flattened but not made unit again: a unit direction with 0.8 upwards moves
    // at 0.6 of the speed. A speed of 0 or less stands still.
    input.Move = input.Stick = speed > 0 ? Flat(direction) * speed : Vec3f{};
}

bool OrderQueue::Steer(CreatureInput& input, const CreatureOrder& order) const
{
    // Height is left out, so a goal straight overhead counts as reached.
    Vec3f       way        = Flat(order.Position - Mover.GetPosition());
    const float distance2  = way.GetNorm2();
    // Squares save the root: with radius 0.2, a distance of 0.15 has arrived, as 0.0225 <= 0.04. A
    // negative radius never arrives.
    const bool  hasArrived = order.Radius >= 0 && distance2 <= order.Radius * order.Radius;
    // On the goal itself there is no direction to make unit.
    if (distance2 > K_Epsilon)
        way.Normalize();
    SetOrderMove(input, way, hasArrived ? 0 : order.GetPace());
    return !hasArrived;
}

// ---- Orders that move nobody ---------------------------------------------------------------------------------------

bool OrderQueue::OrderWaitFor(float, CreatureInput&, CreatureOrder& order)
{
    // Speed holds the seconds here. The test is strict and Time starts at 0, so even a wait of 0
    // seconds lasts a frame.
    return order.Speed < Run.Time && CompleteOrder();
}

bool OrderQueue::OrderSay(float, CreatureInput&, CreatureOrder&)
{
    return false;
}

bool OrderQueue::OrderDoNothing(float, CreatureInput&, CreatureOrder&)
{
    // The input stays as it came, and orders behind this one get no turn while it runs.
    return false;
}

bool OrderQueue::OrderRestart(float, CreatureInput&, CreatureOrder&)
{
    // CompleteOrder isn't called here, as it would step past the first order.
    RestartOrders();
    return true;
}

/// For a record that holds no order.
bool OrderQueue::SkipOrder(float, CreatureInput&, CreatureOrder&)
{
    return CompleteOrder();
}

// ---- Orders by their kind ------------------------------------------------------------------------------------------

int OrderQueue::PushGotoAbsPos(bool clearFirst, const Vec3f& position, float speed, float radius)
{
    return PushOrder(clearFirst, { .Type = OrderType::GotoAbsPos, .Position = position, .Speed = speed, .Radius = radius });
}

int OrderQueue::PushGotoNode(bool clearFirst, Name_K node, float speed, float radius)
{
    return PushOrder(clearFirst, { .Type = OrderType::GotoNode, .Name = node, .Speed = speed, .Radius = radius });
}

int OrderQueue::PushWaitFor(bool clearFirst, float seconds)
{
    return PushOrder(clearFirst, { .Type = OrderType::WaitFor, .Speed = seconds });
}

int OrderQueue::PushRestart(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::Restart });
}

int OrderQueue::PushAvoidNode(bool clearFirst, Name_K node, float speed, float radius, float groupDistance)
{
    // Size carries the distance within the group; fields that a pusher doesn't name keep the
    // defaults of CreatureOrder.
    return PushOrder(clearFirst, { .Type = OrderType::AvoidNode, .Name = node, .Speed = speed, .Radius = radius, .Size = groupDistance });
}

int OrderQueue::PushFollowSpline(bool clearFirst, Name_K spline, float speed, float jitter)
{
    // Radius carries the jitter here, not a distance of arrival.
    return PushOrder(clearFirst, { .Type = OrderType::FollowSpline, .Name = spline, .Speed = speed, .Radius = jitter });
}

int OrderQueue::PushFollowSplineConstraint(bool clearFirst, Name_K spline, float speed, float jitter)
{
    return PushOrder(clearFirst, { .Type = OrderType::FolloSplineConstraint, .Name = spline, .Speed = speed, .Radius = jitter });
}

int OrderQueue::PushRaceRaft(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::RaceRaft });
}

int OrderQueue::PushGotoRelDir(bool clearFirst, const Vec3f& direction, float speed, float radius)
{
    // Position carries a direction here, not a place.
    return PushOrder(clearFirst, { .Type = OrderType::GotoRelDir, .Position = direction, .Speed = speed, .Radius = radius });
}

int OrderQueue::PushGotoNodeHandle(bool clearFirst, HandleTo<Node_K> node, float speed, float radius)
{
    // The name stays unset, so ResolveNode makes no complaint when the handle leads nowhere.
    return PushOrder(clearFirst, { .Type = OrderType::GotoNode, .Speed = speed, .Radius = radius, .Node = node });
}

int OrderQueue::PushAvoidNodeHandle(bool clearFirst, HandleTo<Node_K> node, float speed, float radius, float groupDistance)
{
    return PushOrder(clearFirst, { .Type = OrderType::AvoidNode, .Speed = speed, .Radius = radius, .Size = groupDistance, .Node = node });
}

int OrderQueue::PushGoRound(bool clearFirst, float size, float speed)
{
    // Size is the measure of the round, while the radius is fixed for this, lines and squares
    // alike.
    return PushOrder(clearFirst, { .Type = OrderType::GoRound, .Speed = speed, .Radius = PatrolRadius, .Size = size });
}

int OrderQueue::PushGoLine(bool clearFirst, float size, float speed)
{
    return PushOrder(clearFirst, { .Type = OrderType::GoLine, .Speed = speed, .Radius = PatrolRadius, .Size = size });
}

int OrderQueue::PushGoSquare(bool clearFirst, float size, float speed)
{
    return PushOrder(clearFirst, { .Type = OrderType::GoSquare, .Speed = speed, .Radius = PatrolRadius, .Size = size });
}

int OrderQueue::PushDontMove(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::DontMove });
}

int OrderQueue::PushDoNothing(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::DoNothing });
}
