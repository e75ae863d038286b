// The queue of orders that a creature follows while no pad steers it.

#include "Movement/CreaturesMove_G.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Movement/MoveMaths.h"
#include "Scene/World_K.h"

namespace {

constexpr float PatrolRadius = 0.2f;  // within which it has caught up with the point that leads it

}  // namespace

// ---- The queue -----------------------------------------------------------------------------------------------------

int CreaturesMove_G::PushOrder(bool clearFirst, const CreatureOrder& order)
{
    if (clearFirst)
        ClearOrders();
    // The queue had run out, so the new order is the next to run and must count as not yet begun.
    if (CurOrder == Orders.GetCount())
        StartedOrder = -1;
    return Orders.Add(order);
}

void CreaturesMove_G::ClearOrders()
{
    Orders.Clear(true);
    // The place in the queue must go back too. Left beyond the end, it would pass over orders that
    // are added later.
    RestartOrders();
}

void CreaturesMove_G::RestartOrders()
{
    CurOrder     = 0;
    // No order has the index -1, so the first one gets its starting call again even if it was the
    // last to run.
    StartedOrder = -1;
}

// None when the queue is empty or done. StepOnGround asks this to let a cut-scene walk a player by
// GotoAbsPos.
OrderType CreaturesMove_G::GetCurrentOrderType() const
{
    return CurOrder < Orders.GetCount() ? Orders[CurOrder].Type : OrderType::None;
}

// ---- Running it ----------------------------------------------------------------------------------------------------

CreaturesMove_G::OrderHandler CreaturesMove_G::*CreaturesMove_G::GetOrderHandler(OrderType type)
{
    using Move = CreaturesMove_G;

    // The order type is the index, so the rows must stand in the order of OrderType. The assertion
    // below catches a wrong number of rows but not two that are swapped.
    static constexpr OrderHandler Move::*handlers[] = {
        &Move::OrderGotoAbsPos,
        &Move::OrderGotoRelDir,
        &Move::OrderGotoNode,
        &Move::OrderWaitFor,
        &Move::OrderSay,
        &Move::OrderRestart,
        &Move::OrderAvoidNode,
        &Move::OrderFollowSpline,
        &Move::OrderFolloSplineConstraint,
        &Move::OrderGoRound,
        &Move::OrderGoLine,
        &Move::OrderGoSquare,
        &Move::OrderDontMove,
        &Move::OrderDoNothing,
        &Move::OrderStayAttack,
        &Move::OrderChase,
        &Move::OrderChaseOnSpline,
        &Move::OrderHide,
        &Move::OrderThief,
        &Move::OrderRaceRaft,
        &Move::OrderWanderingSpline,
        &Move::OrderThrowingGuard,
        &Move::OrderRespawnOnSpline,
        &Move::OrderTapette,
    };
    static_assert(std::size(handlers) == static_cast<size_t>(OrderType::Tapette) + 1);

    // The cast makes a negative value huge, so one comparison sends every type outside the table
    // to SkipOrder.
    const auto index = static_cast<size_t>(type);
    return index < std::size(handlers) ? handlers[index] : &Move::SkipOrder;
}

// True while an order holds the creature, false once the queue is done. A handler returns false to
// keep its turn until the next frame, and true when the loop should look at CurOrder again.
bool CreaturesMove_G::RunOrders(float dt, CreatureInput& input)
{
    // Once round the queue and back to the order that ran is as far as a frame gets.
    for (int calls = 0; CurOrder < Orders.GetCount(); ++calls) {
        // With two orders, three calls may run and the fourth turn gives up. Without this a queue
        // of orders that end at once, closed by a restart, would never leave the loop.
        if (calls > Orders.GetCount()) {
            Complain("only restart each other");
            return true;
        }
        // True for the first call of an order, and again after a restart or when OrderMayAct held
        // that call back.
        Order.Starting = CurOrder != StartedOrder;
        if (Order.Starting) {
            Order.Time   = 0;
            StartedOrder = CurOrder;
        }
        CreatureOrder& order = Orders[CurOrder];
        if (!(this->*GetOrderHandler(order.Type))(dt, input, order)) {
            // Counted after the call, so that the first one sees 0.
            Order.Time += dt;
            return true;
        }
    }
    return false;
}

// The true is what RunOrders needs to go on to the next order within the same frame, so a handler
// can end with this call.
bool CreaturesMove_G::CompleteOrder()
{
    ++CurOrder;
    return true;
}

void CreaturesMove_G::Complain(const char* problem)
{
    // The flag stays set, so just the first problem is printed. A faulty queue meets its problem
    // again in each frame and would flood the console.
    if (!std::exchange(Order.HasComplained, true))
        Console_K::PrintError("The orders of the creature at %.1f %.1f %.1f %s\n", Position.x, Position.y, Position.z, problem);
}

// ---- What handlers build on ----------------------------------------------------------------------------------------

/// Most orders only move the creatures nearest to the camera. One that is held back from its first call gets it later.
bool CreaturesMove_G::OrderMayAct()
{
    constexpr int actingCreatures = 12;

    if (!ScriptMgr().Debug.FreezeTheCons && IsCameraRankWithin(actingCreatures))
        return true;
    // RunOrders has already marked the order as begun. Taking that back makes the next frame
    // repeat the starting call, with the time at 0 again.
    if (Order.Starting)
        StartedOrder = -1;
    return false;
}

void CreaturesMove_G::ResolveOrderNode(const CreatureOrder& order)
{
    const World_K* const world = CreatureNode->GetWorld();
    // A handle given with the order goes before its name. An order with neither gets no node and
    // no complaint, as a name of 0 stands for none.
    Order.Node                 = order.Node || !world ? order.Node : world->FindNodeByName(order.Name);
    if (!Order.Node && order.Name != 0)
        Complain("name a node that isn't there");
}

// Move and Stick get the same value, so they can't contradict each other. The height is dropped,
// and a speed of zero or less means standing still.
void CreaturesMove_G::SetOrderMove(CreatureInput& input, const Vec3f& direction, float speed)
{
    input.Move = input.Stick = speed > 0 ? Flat(direction) * speed : Vec3f{};
}

// True while still on the way, which is the opposite sense to that of an order handler.
bool CreaturesMove_G::Steer(CreatureInput& input, const CreatureOrder& order) const
{
    Vec3f       way        = Flat(order.Position - GetPosition());
    const float distance2  = way.GetNorm2();
    // Squares are compared: at a radius of 0.5, a distance of 0.4 gives 0.16 against 0.25 and he
    // has arrived. A negative radius means that he never arrives.
    const bool  hasArrived = order.Radius >= 0 && distance2 <= order.Radius * order.Radius;
    // Standing on the point itself leaves no direction to normalize.
    if (distance2 > K_Epsilon)
        way.Normalize();
    SetOrderMove(input, way, hasArrived ? 0 : order.GetPace());
    return !hasArrived;
}

// ---- Orders that move nobody ---------------------------------------------------------------------------------------

bool CreaturesMove_G::OrderWaitFor(float, CreatureInput&, CreatureOrder& order)
{
    // Speed holds the seconds here. A wait of 2 ends in the first call that finds more than 2 on
    // the order's clock.
    return order.Speed < Order.Time && CompleteOrder();
}

bool CreaturesMove_G::OrderSay(float, CreatureInput&, CreatureOrder&)
{
    return false;
}

// Holds its turn for good and leaves the input as it came. Orders behind it are reached only if
// other code moves the queue on.
bool CreaturesMove_G::OrderDoNothing(float, CreatureInput&, CreatureOrder&)
{
    return false;
}

bool CreaturesMove_G::OrderRestart(float, CreatureInput&, CreatureOrder&)
{
    RestartOrders();
    // The first order runs within the same frame, under the limit on calls in RunOrders.
    return true;
}

/// For a record that holds no order.
bool CreaturesMove_G::SkipOrder(float, CreatureInput&, CreatureOrder&)
{
    return CompleteOrder();
}

// ---- Orders by their kind ------------------------------------------------------------------------------------------

int CreaturesMove_G::PushGotoAbsPos(bool clearFirst, const Vec3f& position, float speed, float radius)
{
    return PushOrder(clearFirst, { .Type = OrderType::GotoAbsPos, .Position = position, .Speed = speed, .Radius = radius });
}

int CreaturesMove_G::PushGotoNode(bool clearFirst, Name_K node, float speed, float radius)
{
    return PushOrder(clearFirst, { .Type = OrderType::GotoNode, .Name = node, .Speed = speed, .Radius = radius });
}

// The seconds travel in Speed, where OrderWaitFor reads them.
int CreaturesMove_G::PushWaitFor(bool clearFirst, float seconds)
{
    return PushOrder(clearFirst, { .Type = OrderType::WaitFor, .Speed = seconds });
}

int CreaturesMove_G::PushRestart(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::Restart });
}

// The distance to the group travels in Size, as Radius is taken.
int CreaturesMove_G::PushAvoidNode(bool clearFirst, Name_K node, float speed, float radius, float groupDistance)
{
    return PushOrder(clearFirst, { .Type = OrderType::AvoidNode, .Name = node, .Speed = speed, .Radius = radius, .Size = groupDistance });
}

// The jitter travels in Radius.
int CreaturesMove_G::PushFollowSpline(bool clearFirst, Name_K spline, float speed, float jitter)
{
    return PushOrder(clearFirst, { .Type = OrderType::FollowSpline, .Name = spline, .Speed = speed, .Radius = jitter });
}

int CreaturesMove_G::PushFollowSplineConstraint(bool clearFirst, Name_K spline, float speed, float jitter)
{
    return PushOrder(clearFirst, { .Type = OrderType::FolloSplineConstraint, .Name = spline, .Speed = speed, .Radius = jitter });
}

int CreaturesMove_G::PushRaceRaft(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::RaceRaft });
}

// Position holds a direction here and not a place.
int CreaturesMove_G::PushGotoRelDir(bool clearFirst, const Vec3f& direction, float speed, float radius)
{
    return PushOrder(clearFirst, { .Type = OrderType::GotoRelDir, .Position = direction, .Speed = speed, .Radius = radius });
}

// Leaves the name at its default and passes the node itself, which ResolveOrderNode prefers to a
// search by name.
int CreaturesMove_G::PushGotoNodeHandle(bool clearFirst, HandleTo<Node_K> node, float speed, float radius)
{
    return PushOrder(clearFirst, { .Type = OrderType::GotoNode, .Speed = speed, .Radius = radius, .Node = node });
}

int CreaturesMove_G::PushAvoidNodeHandle(bool clearFirst, HandleTo<Node_K> node, float speed, float radius, float groupDistance)
{
    return PushOrder(clearFirst, { .Type = OrderType::AvoidNode, .Speed = speed, .Radius = radius, .Size = groupDistance, .Node = node });
}

// Size is the extent of the patrol, while Radius is the fixed distance at which the leading point
// counts as reached.
int CreaturesMove_G::PushGoRound(bool clearFirst, float size, float speed)
{
    return PushOrder(clearFirst, { .Type = OrderType::GoRound, .Speed = speed, .Radius = PatrolRadius, .Size = size });
}

int CreaturesMove_G::PushGoLine(bool clearFirst, float size, float speed)
{
    return PushOrder(clearFirst, { .Type = OrderType::GoLine, .Speed = speed, .Radius = PatrolRadius, .Size = size });
}

int CreaturesMove_G::PushGoSquare(bool clearFirst, float size, float speed)
{
    return PushOrder(clearFirst, { .Type = OrderType::GoSquare, .Speed = speed, .Radius = PatrolRadius, .Size = size });
}

int CreaturesMove_G::PushDontMove(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::DontMove });
}

int CreaturesMove_G::PushDoNothing(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::DoNothing });
}
