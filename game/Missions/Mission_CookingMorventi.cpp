/*
 * Runs the orders by one clock each, which TickOrders lets run down and ServeOrders sets anew. A
 * won mini-game shows as the won flag of its record; ServeOrders counts it, clears the flag and
 * chooses between pause, never again and the end. An order's Pause tells its state: 0 is waiting,
 * above 0 is coming again, NeverAgain is over. UpdateOrderOpenFlags carries that over to the
 * records, so it has to follow each change of a Pause.
 */
#include "Missions/Mission_CookingMorventi.h"

#include "Base/Random_K.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/MissionRules.h"

#include <limits>
#include <utility>

namespace {

// Seconds.
constexpr int ShortestOrder = 20, LongestOrder = 35;
constexpr int ShortestPause = 3, LongestPause = 6;

// Infinity less dt is still infinity, so TickOrders can count such a pause down without it ending.
constexpr float NeverAgain = std::numeric_limits<float>::infinity();

constexpr int ServedIcon = 1, FirstOrderIcon = 2;

}  // namespace

bool Mission_CookingMorventi::HasWhatItNeeds() const
{
    return Needs(CountSonVolumesOfClass(K_NameCrc("MissionVolumeAgent_G")) > 0, "orders");
}

void Mission_CookingMorventi::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    ReadOrders();
    // At least -19, so that even the shortest order of 20 seconds keeps 1. GetOrderProgress
    // divides by that time.
    Patience = K_MaxFloat(GetDefineNumber(GetVolumeNode(), Rule::Patience, 0), 1 - ShortestOrder);
    if (!IsStarted() || restart) {
        // After a full win all clocks are cleared and every order is back. After a loss those that
        // are over stay so and are counted again: with one of three over, Served goes to 0 and
        // then to 1.
        if (std::exchange(Served, 0) >= GetOrdersToWin())
            Clocks = {};
        for (int order = 0; order < GetOrderCount(); ++order) {
            if (IsOrderOver(order)) {  // who was late for the next one doesn't make it again
                ++Served;
                continue;
            }
            NewOrderTime(order);
            Clocks[order].Pause = 0;
        }
    }
    UpdateOrderOpenFlags();
    SetupDone = true;
}

/// Who has served one knows.
void Mission_CookingMorventi::OnStarted()
{
    if (Orders.CountWon() == 0)
        Words.Say(GetVolumeNode());
}

void Mission_CookingMorventi::ReadOrders()
{
    Orders = FindSonMissions(MaxOrders);
    for (MissionRecord* const record : Orders) {
        record->SetOpen(true);
        // What an earlier visit has noted comes back as a won flag, and ServeOrders counts it like
        // a dish just cooked.
        if (!IsStarted())
            record->SetWon(WasDone(MissionList::GetSaveKey(*record)));
    }
}

void Mission_CookingMorventi::NewOrderTime(int order)
{
    Clock& clock = Clocks[order];
    clock.Time = clock.Whole = Patience + static_cast<float>(ShortestOrder + K_RandRange(0, LongestOrder - ShortestOrder));
}

void Mission_CookingMorventi::NewOrderPause(int order)
{
    Clocks[order].Pause = static_cast<float>(K_RandRange(ShortestPause, LongestPause));
}

void Mission_CookingMorventi::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (paused || !ScriptMgr().GetPlayer() || IsWon() || IsLost())
        return;

    TickOrders(dt);
    UpdateOrderOpenFlags();
    // From RemoveOnPlayLevel until the next Setup, Update counts no dish.
    if (SetupDone)
        ServeOrders();
}

void Mission_CookingMorventi::TickOrders(float dt)
{
    if (IsOrderBeingCooked() || Words.AreBeingRead())
        return;

    for (int order = 0; order < GetOrderCount(); ++order) {
        Clock& clock = Clocks[order];
        // Runs on below 0 during a pause. A served order has Time 0 and, say, Pause 4: it comes
        // here each frame until the 4 seconds are over and gets a new time. One with Pause 0 is
        // late.
        clock.Time -= dt;
        if (clock.Time > 0)
            continue;

        // Has to be read before dt is taken off, or a pause that ends in this frame would look
        // like an order that was late.
        const bool inPause = clock.Pause > 0;
        clock.Pause -= dt;
        if (!inPause) {
            OnFailure(true);
        } else if (clock.Pause <= 0) {
            NewOrderTime(order);
            clock.Pause = 0;
        }
    }
}

void Mission_CookingMorventi::UpdateOrderOpenFlags()
{
    // Comparing with exactly 0 works because the end of a pause sets 0 instead of keeping the
    // small rest below it.
    for (int order = 0; order < GetOrderCount(); ++order)
        Orders[order]->SetOpen(Clocks[order].Pause == 0);
}

void Mission_CookingMorventi::ServeOrders()
{
    for (int order = 0; order < GetOrderCount(); ++order) {
        if (!Orders[order]->IsWon())
            continue;
        // Cleared so that the dish counts once and the order can be won again.
        Orders[order]->SetWon(false);
        if (++Served >= GetOrdersToWin()) {
            Clocks.fill({ 0, NeverAgain });
            UpdateOrderOpenFlags();
            // Enough orders for the goal without repeats, as 3 of 3: each is served once and noted
            // as done. With a goal of 5 and 3 orders they come again.
            OnSuccess();
        } else if (GetOrdersToWin() <= GetOrderCount()) {
            Clocks[order] = { 0, NeverAgain };
            LevelAdvancement_G::NoteDone(MissionList::GetSaveKey(*Orders[order]), LevelAdvancement_G::Deed::Step);
        } else {
            // What was left of its time has to go, or TickOrders would use that up before it began
            // with the pause.
            Clocks[order].Time = 0;
            NewOrderPause(order);
        }
    }
}

/// After the last dish nothing is left to see in the kitchen.
bool Mission_CookingMorventi::HandlesLevelFade() const
{
    // Adds dishes that are won but not yet counted: 4 served and 1 won make the 5 already.
    return IsStarted() && !IsWon() && Served + Orders.CountWon() >= GetOrdersToWin();
}

/// The cook is back from a dish, and the picture still dark: she finds it counted, and its mark gone.
void Mission_CookingMorventi::OnPlayerAdded(Creatures_G& player)
{
    if (!IsStarted() || IsWon())
        return;
    ServeOrders();
    UpdateOrderOpenFlags();
}

bool Mission_CookingMorventi::RemoveOnPlayLevel(const MissionRecord* cause)
{
    SetupDone = false;
    // Stays when one of its own orders is the cause, so Served and the clocks outlast the cooking.
    return !HasPart(cause);
}

int Mission_CookingMorventi::GetOrdersToWin() const
{
    return GetGoal(GetVolumeNode(), OrdersToWin);
}

float Mission_CookingMorventi::GetOrderProgress(int order) const
{
    // Below 0 during a pause, which shows as an empty share.
    return order >= 0 && order < MaxOrders && Clocks[order].Time >= 0 ? Clocks[order].Time / Clocks[order].Whole : 0;
}

bool Mission_CookingMorventi::IsOrderOver(int order) const
{
    return Clocks[order].Pause == NeverAgain;
}

Handle_K Mission_CookingMorventi::GetOrderIcon(int order) const
{
    return order >= 0 && order < MaxOrders && GetVolume() ? GetVolume()->GetIcon(FirstOrderIcon + order) : Handle_K();
}

Handle_K Mission_CookingMorventi::GetServedIcon() const
{
    return GetVolume() ? GetVolume()->GetIcon(ServedIcon) : Handle_K();
}

bool Mission_CookingMorventi::IsOrderBeingCooked() const
{
    return std::ranges::any_of(Orders,
                               [](const MissionRecord* order) { return MissionManager_G::Get().IsMissionTypeRunning(order->Type); });
}

bool Mission_CookingMorventi::IsDishDone() const
{
    for (int order = 0; order < GetOrderCount(); ++order) {
        const auto* const game = dynamic_cast<const MiniGame*>(MissionManager_G::Get().FindRunning(Orders[order]->Type));
        // Once ServeOrders has counted the dish its Pause isn't 0 any more, so GetServed doesn't
        // add it a second time.
        if (game && Clocks[order].Pause == 0 && game->IsSettled() && !game->IsLost())
            return true;
    }
    return false;
}
