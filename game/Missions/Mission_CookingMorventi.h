#pragma once

#include "Missions/MissionList.h"
#include "Missions/MissionTemplate_G.h"
#include "Missions/OpeningWords.h"

#include <array>

/// The rush in the kitchen: up to three orders wait at once, each a mini-game whose volume is a son of this one. A served
/// order comes again after a pause, unless as many orders as the goal are there from the start. Five served win, or the
/// volume's GOAL; one that waits too long loses, and PATIENCE lets each wait so many seconds more. Time stands still while
/// one is cooked. What is served and doesn't come again stays so in another try.
class Mission_CookingMorventi : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType     = MissionType::CookingMorventi;
    static constexpr int         MaxOrders   = 3;
    static constexpr int         OrdersToWin = 5;  ///< unless its volume says otherwise

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void OnStarted() override;
    void Update(float dt, bool paused) override;
    bool HasPart(const MissionRecord* mission) const override { return Orders.Contains(mission); }
    bool RemoveOnPlayLevel(const MissionRecord* cause) override;
    bool CanBeLeft() const override { return IsUndecided(); }
    bool HandlesLevelFade() const override;
    void OnPlayerAdded(Creatures_G& player) override;

    int      GetOrderCount() const { return Orders.GetCount(); }
    int      GetServed() const { return Served + (IsDishDone() ? 1 : 0); }
    int      GetOrdersToWin() const;
    float    GetOrderProgress(int order) const;  ///< the share of its time that is left
    bool     IsOrderOver(int order) const;       ///< served, and won't come again
    Handle_K GetOrderIcon(int order) const;
    Handle_K GetServedIcon() const;
    bool     IsOrderBeingCooked() const;
    bool     IsDishDone() const;  ///< the cook cheers, and is still at its table

private:
    /// Seconds.
    struct Clock {
        float Time  = 0;  ///< left for the order
        float Pause = 0;  ///< until it comes again; exactly 0 while it waits to be cooked
        float Whole = 1;  ///< that the order had at first
    };

    void ReadOrders();
    void NewOrderTime(int order);
    void NewOrderPause(int order);
    void TickOrders(float dt);
    void UpdateOrderOpenFlags();
    void ServeOrders();

    OpeningWords                 Words;
    MissionList                  Orders;
    std::array<Clock, MaxOrders> Clocks;
    float                        Patience  = 0;  ///< seconds
    int                          Served    = 0;
    bool                         SetupDone = false;
};
