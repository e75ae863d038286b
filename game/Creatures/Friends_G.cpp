/*
 * Gives a creature its orders and keeps the static lists of allies and players. Init fits a mover
 * to those who aren't players; ReadTextOrders then runs the define text of the node through the
 * table TextOrders, whose entries push orders into that mover's queue. While orders run,
 * RunOrderFlags turns two animation messages into flags on the mover. Being registered in a game
 * puts the creature on the ally list; leaving the game or being destroyed takes it off.
 */
#include "Creatures/Friends_G.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/OrderQueue.h"
#include "Scene/World_K.h"

namespace {

// The values of an order's line: a name, then as a rule a speed in hundredths, then one more number.

constexpr float UsualSpeed   = 0.4f;
constexpr float ArriveWithin = 0.5f;
constexpr float AvoidWithin  = 3.5f;

// The text gives whole hundredths, so 25 becomes 0.25. A value of 0 means UsualSpeed: no line can
// order a speed of zero.
float SpeedOf(const DefineLine& line)
{
    return line.Int(1) != 0 ? static_cast<float>(line.Int(1)) / 100 : UsualSpeed;
}

// The place is drawn once, while the text is read, and queued as a fixed position. If the node
// moves later, the order doesn't follow it.
void GoNearNode(CreaturesMove_G& mover, const DefineLine& line)
{
    constexpr float usualSpread = 4;

    const World_K* const world = mover.GetNode()->GetWorld();
    const Node_K* const  node  = world ? world->FindNodeByName(line.Name()).Get() : nullptr;
    if (!node) {
        Console_K::PrintError("GOTONODERAND: there is no node %s\n", line.Text().c_str());
        return;
    }
    // The full side of a square around the node, not a radius: with 4, x and z each shift by -2 to
    // 2, and the height stays the node's.
    const float spread = line.FloatOr(usualSpread, 2);
    Vec3f       place  = node->GetWorldPosition();
    place.x += (K_Rand() - 0.5f) * spread;
    place.z += (K_Rand() - 0.5f) * spread;
    mover.Orders->PushGotoAbsPos(false, place, SpeedOf(line), ArriveWithin);
}

using Mover                             = CreaturesMove_G;
using Line                              = DefineLine;
// The two spline orders run at UsualSpeed whatever the line says, while those that go to a node or
// avoid one read their speed from it.
constexpr DefineKey<Mover> TextOrders[] = {
    { "GOTONODERAND", &GoNearNode },
    { "GOTONODE", [](Mover& mover, const Line& line) { mover.Orders->PushGotoNode(false, line.Name(), SpeedOf(line), ArriveWithin); } },
    { "FOLLOWSPLINE",
      [](Mover& mover, const Line& line) { mover.Orders->PushFollowSpline(false, line.Name(), UsualSpeed, line.Float(2)); } },
    { "FS_CONST", [](Mover& mover, const Line& line) { mover.Orders->PushFollowSplineConstraint(false, line.Name(), UsualSpeed, 0); } },
    { "AVOIDNODE",
      [](Mover& mover, const Line& line) { mover.Orders->PushAvoidNode(false, line.Name(), SpeedOf(line), AvoidWithin, line.Float(2)); } },
    { "WAITFOR", [](Mover& mover, const Line& line) { mover.Orders->PushWaitFor(false, line.Float()); } },
    { "RESTART", [](Mover& mover, const Line&) { mover.Orders->PushRestart(false); } },
};

}  // namespace

// The lists are static and outlive the object, so it must leave them here even if it was never
// unregistered. After an unregistration this is a second removal.
Friends_G::~Friends_G()
{
    RemoveFromAllyList();
}

void Friends_G::Init()
{
    constexpr float awakeWithin = 50;

    ClipDistanceShown = awakeWithin * awakeWithin;
    Creatures_G::Init();
    // Has to stand between the base's Init and the request below: later, it would cancel
    // RunOrderFlags as well.
    CancelAllBehaviors();
    // Kind must already say Player by now, or a player would be given this mover too.
    if (!Kind.Has(AgentKind::Player))
        SetMover(gData.ClassMgr->New<CreaturesMove_G>("FriendsMove_G"));
    TriggerEvent(EventDefault);
    RequestBehavior(K_Behavior<&Friends_G::RunOrderFlags>);
}

void Friends_G::Reset()
{
    Creatures_G::Reset();
    CancelAllBehaviors();
    TriggerEvent(EventDefault);
    // The mover is kept and only its queue is emptied. ReadTextOrders appends, so orders left over
    // would run before those read next.
    if (CreaturesMove_G* mover = GetCreatureMover())
        mover->ClearOrders();
    RequestBehavior(K_Behavior<&Friends_G::RunOrderFlags>);
}

void Friends_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    AddToAllyList();
    Creatures_G::OnRegisterInGame(game);
}

void Friends_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    RemoveFromAllyList();
    Creatures_G::OnUnRegisterFromGame(game);
}

// ---- Orders --------------------------------------------------------------------------------------------------------

void Friends_G::ReadTextOrders()
{
    CreaturesMove_G* const mover = GetCreatureMover();
    if (!mover || !Node)
        return;
    ReadDefines(GetNodeDefines(Node.Get()), TextOrders, *mover);
    // Without a SHY line the queue keeps the shyness that it had.
    if (const std::optional<DefineLine> shyness = GetAgentDefine(Node.Get(), "SHY"))
        mover->Orders->Shyness = shyness->Float();
    OnTextOrdersRead();
}

int Friends_G::RunOrderFlags(int code, BehaviorEntry&)
{
    if (code == BehaviorCode::Test)
        return GetMessage(MsgOrderSignalA) || GetMessage(MsgOrderSignalB);
    if (code != BehaviorCode::Action)
        return NotHandled;
    // When the action runs, CurrentMessageId tells which of the two signals came; whatever isn't A
    // counts as the second. The flag is only set here, not cleared.
    if (CreaturesMove_G* mover = GetCreatureMover())
        mover->MoveFlags.Set(CurrentMessageId == MsgOrderSignalA ? MoveFlag::FirstCue : MoveFlag::SecondCue);
    return 1;
}

// ---- Lists ---------------------------------------------------------------------------------------------------------

void Friends_G::AddToAllyList()
{
    Allies.Add(*this);
    AddToList();
}

void Friends_G::RemoveFromAllyList()
{
    Allies.Remove(*this);
    RemoveFromList();
}

// A player ends up on the list of players, on that of allies and, through AddToAllyList, on that
// of creatures. RemoveFromPlayerList undoes all of it.
void Friends_G::AddToPlayerList(Player_G& player)
{
    Players.Add(player);
    player.AddToAllyList();
}

void Friends_G::RemoveFromPlayerList(Player_G& player)
{
    Players.Remove(player);
    player.RemoveFromAllyList();
}

Player_G* Friends_G::GetPlayer(int index)
{
    return index >= 0 && index < Players.GetCount() ? &Players[index] : nullptr;
}
