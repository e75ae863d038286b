// STAND-IN
#pragma once

#include "Kernel/Handle_K.h"

class Agent_K;
class IT_COLLECT_G;
class Node_K;

enum class SpawnState { Waiting = 1, Spawned = 2, Finished = 3 };

/// A spawn point.
class DummyGen {
public:
    HandleTo<Node_K>  GetNode() const { return {}; }
    HandleTo<Agent_K> GetAgent() const { return {}; }
    bool              IsFinished() const { return false; }
    bool              IsNotSaved() const { return false; }
    void              End(SpawnState state) {}
    IT_COLLECT_G*     FindFreeCollectable() const { return nullptr; }
    /// A finished one waits to spawn again.
    void Revive() {}
};
