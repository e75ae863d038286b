#pragma once

#include "Kernel/Manipulator_K.h"

class Game_K;
class Node_K;

/// What is drawn at places of the scene. There is one of each kind for the whole program; each game starts it anew.
class SceneOverlay : public ManipulatorSceneDraw_K {
public:
    /// It draws in the game's world from now on. What it knows already stays.
    void Start(Game_K& game);
    /// A tree of nodes has come into the world, or is about to leave it.
    virtual void ScanWorld(Node_K& root, bool remove) {}
    virtual void Clear() {}
};
