#pragma once

#include "Kernel/Manipulator_K.h"

class Agent_K;
class Game_K;
class ObjectMove_K;

/// A manager that lives and runs with one game: movers, creatures, items, sounds of a level.
/// Added to its game with Game_K::AddObjectGame.
class ObjectGame_K : public Manipulator_K {
public:
    void Init() override;
    void OnActivate() override;  ///< the game's world runs its own manipulators
    void OnDeactivate() override;

    // What the game tells each of its managers.
    virtual int  AddMover(HandleTo<ObjectMove_K> mover) { return -1; }
    virtual void RemoveMover(HandleTo<ObjectMove_K> mover) {}
    virtual void OnAgentRemoved(HandleTo<Agent_K> agent) {}
    virtual void SetOwnerHandle(HandleTo<Game_K> game) { Game = game; }

    HandleTo<Game_K> GetGame() const { return Game; }

    // The game's place on the screen.
    int ViewportCount = 0;
    int FirstViewport = -1;  ///< -1: not on screen

protected:
    HandleTo<Game_K> Game;
};
