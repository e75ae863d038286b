#pragma once

#include "Creatures/Creatures_G.h"

class Player_G;

/// A creature that follows orders: allies, enemies, and the players themselves.
/// A level designer writes an ally's orders into the define text of its node. "SHY 0.3", in that of its kind, lets it get out of
/// the way of a player who comes so near.
class Friends_G : public AgentClassOf<Friends_G, Creatures_G> {
public:
    Friends_G() { Kind.Set(AgentKind::Ally); }
    ~Friends_G() override;

    void Init() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    /// Appends the orders of its node's define text to its mover's queue. For the spawn point that places it.
    virtual void ReadTextOrders();

    // ---- Lists. A player is an ally too, and an ally a creature. ---------------------------------------------------

    static const InstanceList<Friends_G>& GetAllies() { return Allies; }
    void                                  AddToAllyList();
    void                                  RemoveFromAllyList();

    /// In the order in which they joined.
    static const InstanceList<Player_G>& GetPlayers() { return Players; }
    static Player_G*                     GetPlayer(int index);  ///< null when there aren't so many

protected:
    static void AddToPlayerList(Player_G& player);
    static void RemoveFromPlayerList(Player_G& player);

private:
    /// Passes the signals of an animation on to the order that runs.
    int RunOrderFlags(int code, BehaviorEntry& entry);

    static inline InstanceList<Friends_G> Allies;
    static inline InstanceList<Player_G>  Players;
};
