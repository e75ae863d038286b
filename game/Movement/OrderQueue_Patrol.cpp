// Orders that lead to a place, away from one, or around one.
//
// On a round, a line or a square the order's position runs ahead by itself, and the creature steers after it.

#include "Movement/OrderQueue.h"

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Scene/Node_K.h"

namespace {

bool IsAgentOfKind(const Node_K& node, AgentKind kind)
{
    return node.AgentHdl && node.AgentHdl->Kind.Has(kind);
}

bool IsHighInTheAir(const Node_K& node)
{
    constexpr float high = 0.5f;

    const CreaturesMove_G* const mover =
        IsAgentOfKind(node, AgentKind::Creature) ? static_cast<Creatures_G*>(node.AgentHdl.Get())->GetCreatureMover() : nullptr;
    return mover && mover->GroundHeight > high;
}

/// Ahead of who comes, and from far off its way a little towards that; from behind it, round it and not into it.
Vec3f GetWayOfFlight(const Node_K& threat, float radius, const Vec3f& position)
{
    constexpr float pull = 0.25f;

    const Vec3f ahead  = FlatDirection(threat.WorldRot.RotateVec3(K_ForwardAxis));
    const Vec3f toEdge = Flat(threat.GetWorldPosition() + ahead * radius - position);
    const Vec3f way    = toEdge.GetNorm() < 1 ? ahead : FlatDirection(ahead * (1 - pull) + FlatDirection(toEdge) * pull);
    const Vec3f away   = FlatDirection(position - threat.GetWorldPosition());
    return FlatDirection(way + away * K_MaxFloat(-1.5f * way.DotProduct(away), 0));
}

/// From there to the middle of all who avoid something.
Vec3f GetWayToFlock(const Vec3f& position)
{
    Vec3f sum;
    int   count = 0;
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const mover = creature->GetCreatureMover();
        const Node_K* const          node  = creature->GetNode().Get();
        if (mover && node && mover->GetCurrentOrderType() == OrderType::AvoidNode && !node->Flags.Has(NodeFlag::OutOfWorld)) {
            sum += node->GetWorldPosition();
            ++count;
        }
    }
    return count > 0 ? Flat(sum / static_cast<float>(count) - position) : Vec3f{};
}

/// Who has strayed from a flock of that width is drawn back to it.
Vec3f KeepWithFlock(const Vec3f& direction, const Vec3f& position, float width)
{
    const Vec3f toFlock  = GetWayToFlock(position);
    const float distance = toFlock.GetNorm();
    return distance > width / 2 ? FlatDirection(direction + toFlock / K_MaxFloat(distance, 1)) : direction;
}

}  // namespace

// ---- To a place, and away from one ---------------------------------------------------------------------------------

bool OrderQueue::OrderGotoAbsPos(float, CreatureInput& input, CreatureOrder& order)
{
    Steer(input, order);
    return false;
}

bool OrderQueue::OrderGotoRelDir(float, CreatureInput& input, CreatureOrder& order)
{
    input.Move = Flat(order.Position) * order.GetPace();
    return false;
}

/// Answers the node, whose place is now the order's; null when there is none, or no longer.
const Node_K* OrderQueue::AimAtNode(CreatureOrder& order)
{
    if (Run.Starting)
        ResolveNode(order);
    if (Run.Node)
        order.Position = Run.Node->GetWorldPosition();
    return Run.Node.Get();
}

bool OrderQueue::OrderGotoNode(float, CreatureInput& input, CreatureOrder& order)
{
    constexpr float roomForPlayer = 1.1f;

    const Node_K* const goal = AimAtNode(order);
    if (!goal)
        return CompleteOrder();

    if (Run.Starting)
        Run.Anchor = order.Position;
    if (!IsAgentOfKind(*goal, AgentKind::Player) || Vec3f::Distance(order.Position, Mover.GetPosition()) >= roomForPlayer)
        Steer(input, order);
    return false;
}

/// Who walks on the spot, against a wall, in a corner or against somebody, tries another way for a while.
Vec3f OrderQueue::TurnAsideWhenHeld(float dt, const Vec3f& direction)
{
    constexpr float stride = 0.1f, patience = 0.5f, detour = 1.5f, turn = 0.6f * K_Pi;

    auto& held = Run.Held;
    if (Run.Starting)
        held = {};
    if (Run.Starting || direction.IsEqual({}) || (Mover.GetPosition() - held.GotTo).GetNormXZ() > stride) {
        held.GotTo = Mover.GetPosition();
        held.Since = 0;
    }
    held.Since += dt;
    held.TurnTime -= dt;
    if (held.Since > patience) {
        held.Since = 0;
        held.Turn += turn;
        held.TurnTime = detour;
    } else if (held.TurnTime <= 0)
        held.Turn = 0;
    return Quat::SetAxisAngle(held.Turn, K_UpAxis).RotateVec3(direction);
}

bool OrderQueue::OrderAvoidNode(float dt, CreatureInput& input, CreatureOrder& order)
{
    constexpr float underIt = 0.05f;

    const Node_K* const threat = AimAtNode(order);
    if (!threat)
        return CompleteOrder();

    const float distance = (order.Position - Mover.GetPosition()).GetNormXZ();
    if (distance < underIt)
        return false;
    if (IsHighInTheAir(*threat))
        input[Button::Jump].Down = true;

    Vec3f direction = distance < order.Radius ? GetWayOfFlight(*threat, order.Radius, Mover.GetPosition()) : Vec3f{};
    if (order.Size > 0)
        direction = KeepWithFlock(direction, Mover.GetPosition(), order.Size);
    SetOrderMove(input, TurnAsideWhenHeld(dt, direction), order.GetPace());
    return false;
}

// ---- Around an enemy's anchor --------------------------------------------------------------------------------------

/// Begins the order at the anchor: in its first call, and again while it has none. True when it has.
bool OrderQueue::TakeAnchor(CreatureOrder& order)
{
    if ((!Run.Starting && order.Node) || !Mover.GetEnemy())
        return false;
    order.Node = Run.AnchorNode;
    if (!order.Node)
        return false;
    Run.Anchor = order.Node->GetWorldPosition();
    Run.Timer  = 2 * K_Pi * K_Rand();
    if (order.Size < K_Epsilon)
        order.Size = 1;
    return true;
}

// Param: radians a second at full speed.
bool OrderQueue::OrderGoRound(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (!OrderMayAct())
        return false;
    if (TakeAnchor(order))
        Run.Param = Mover.GetBaseSpeed() / order.Size;
    if (!order.Node)
        return false;

    Run.Timer += dt;
    const float angle = Run.Param * order.Speed * Run.Timer;
    order.Position    = Run.Anchor + Vec3f{ std::cos(angle), 0, std::sin(angle) } * order.Size;
    OrderEngageCheck();
    Steer(input, order);
    return false;
}

void OrderQueue::AskForRunUp()
{
    Run.NeedsRunUp = GetCurrentType() == OrderType::GoLine || GetCurrentType() == OrderType::GoSquare;
}

/// Who charges, but can't do so now, hurries back to its place, and looks at him from there: also when it has lost sight of him after a
/// charge, so that it is ready for the next one.
bool OrderQueue::TakeRunUp(float dt, CreatureInput& input)
{
    constexpr float hurry = 2, there = 0.4f;

    const Enemies_G* const enemy = Mover.GetEnemy();
    if (!enemy || !enemy->ChargeAttack || !(Mover.MoveFlags.Has(MoveFlag::Noticed) || Run.NeedsRunUp))
        return false;
    if (const Vec3f way = Flat(Run.Anchor - Mover.GetPosition()); way.GetNorm() > there) {
        const bool  isUnderWay = Mover.IsInStates(State::Walk, State::Run);
        const Vec3f aside      = TurnAsideWhenHeld(dt, isUnderWay ? FlatDirection(way) : Vec3f{});
        SetOrderMove(input, isUnderWay ? aside : FlatDirection(way), hurry);
    } else {
        Run.NeedsRunUp = false;
        if (Mover.GetState() == State::Wait)  // once he charges, he keeps his way
            Mover.FaceHero();
    }
    return true;
}

/// Of lines and squares. Param and Param2: which way the leg runs along the anchor's forward axis and its right one.
/// False when there is no step to take.
bool OrderQueue::PrepareLegs(CreatureOrder& order)
{
    if (!OrderMayAct())
        return false;
    if (TakeAnchor(order)) {
        order.Position = Run.Anchor;
        Run.Param      = 1;
        Run.Param2     = 0;
    }
    OrderEngageCheck();
    return static_cast<bool>(order.Node);
}

bool OrderQueue::OrderGoLine(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (!PrepareLegs(order) || TakeRunUp(dt, input))
        return false;

    const Vec3f next =
        order.Position + order.Node->WorldRot.RotateVec3(K_ForwardAxis) * (dt * Run.Param * order.Speed * Mover.GetBaseSpeed());
    if (Vec3f::Distance(next, Run.Anchor) > order.Size)
        Run.Param = -Run.Param;
    else
        order.Position = next;
    Steer(input, order);
    return false;
}

bool OrderQueue::OrderGoSquare(float dt, CreatureInput& input, CreatureOrder& order)
{
    if (!PrepareLegs(order) || TakeRunUp(dt, input))
        return false;

    const Vec3f leg  = order.Node->WorldRot.RotateVec3(K_ForwardAxis * Run.Param + K_SideAxis * Run.Param2);
    const Vec3f next = order.Position + leg * (dt * order.Speed * Mover.GetBaseSpeed());
    if (std::abs((next - Run.Anchor).DotProduct(leg)) > order.Size)
        Run.Param2 = std::exchange(Run.Param, -Run.Param2);  // a quarter turn
    else
        order.Position = next;
    Steer(input, order);
    return false;
}

bool OrderQueue::OrderDontMove(float, CreatureInput&, CreatureOrder&)
{
    if (!OrderMayAct())
        return false;
    if (Enemies_G* const enemy = Mover.GetEnemy(); enemy && Run.Starting && !Mover.GetCarried())
        enemy->SetGravity(0);
    OrderEngageCheck();
    return false;
}
