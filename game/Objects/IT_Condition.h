#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"
#include "Objects/ConditionObject.h"
#include "Vocabulary/SceneManager_G.h"

#include <vector>

/// Hides, shows, moves and resets the objects of a level by the rules in their defines: in each frame, and once more
/// when a mission starts or ends or the player dies.
class IT_Condition : public Manipulator_K, public SceneManager_G {
public:
    void Update(float dt) override;

    void OnGameStart(Game_K& game) override;
    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override { Objects = {}; }

    void ApplyAll(const ConditionContext& context);
    /// Missions that are won already end once more for the objects of a tree that has just come.
    void ApplyWonMissions(const Node_K& root);

    // While someone carries the node.
    void Suspend(HandleTo<Node_K> node) { SetSuspended(node, true); }
    void Resume(HandleTo<Node_K> node) { SetSuspended(node, false); }

    /// Those with that name that are in the world.
    std::vector<const Node_K*> ListShownByName(Name_K name) const;

private:
    void SetSuspended(HandleTo<Node_K> node, bool suspended);

    DynArray_K<ConditionObject, 4> Objects;
    HandleTo<Game_K>               Game;
};
