// STAND-IN
#pragma once

#include "Games/ObjectGame_K.h"

class DummyGen;
class Node_K;

/// The spawn points of a level.
class EnemyGenerator_G : public ObjectGame_K {
public:
    void ScanNodes(Node_K& root) {}  ///< the node and all below it
    void ForgetNodesUnder(const Node_K& root) {}
    void RestoreKillCounts(std::span<const uint8_t> kills) {}
    void RemoveAll() {}
    bool IsSuspended = false;
    void Update(float dt) override {}

    DummyGen* GetGenerator(int index) const { return nullptr; }  ///< null for any other number
    DummyGen* GetGenerator(HandleTo<Agent_K> agent) const { return nullptr; }
    DummyGen* FindGeneratorById(HandleTo<Node_K> node) const { return nullptr; }
    int       IndexOfGenerator(const DummyGen* spawnPoint) const { return -1; }
};
