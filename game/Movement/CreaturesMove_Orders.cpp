// The queue of orders that a creature follows while no pad steers it.

#include "Movement/CreaturesMove_G.h"

// ---- The queue -----------------------------------------------------------------------------------------------------

int CreaturesMove_G::PushOrder(bool clearFirst, const CreatureOrder& order)
{
    if (clearFirst)
        ClearOrders();
    if (CurOrder == Orders.GetCount())
        StartedOrder = -1;
    return Orders.Add(order);
}

void CreaturesMove_G::ClearOrders()
{
    Orders.Clear(true);
    RestartOrders();
}

void CreaturesMove_G::RestartOrders()
{
    CurOrder     = 0;
    StartedOrder = -1;
}

OrderType CreaturesMove_G::GetCurrentOrderType() const
{
    return CurOrder < Orders.GetCount() ? Orders[CurOrder].Type : OrderType::None;
}

// STAND-IN
bool CreaturesMove_G::RunOrders(float dt, CreatureInput& input)
{
    return false;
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

int CreaturesMove_G::PushWaitFor(bool clearFirst, float seconds)
{
    return PushOrder(clearFirst, { .Type = OrderType::WaitFor, .Speed = seconds });
}

int CreaturesMove_G::PushRestart(bool clearFirst)
{
    return PushOrder(clearFirst, { .Type = OrderType::Restart });
}

int CreaturesMove_G::PushAvoidNode(bool clearFirst, Name_K node, float speed, float radius, float groupDistance)
{
    return PushOrder(clearFirst, { .Type = OrderType::AvoidNode, .Name = node, .Speed = speed, .Radius = radius, .Size = groupDistance });
}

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
