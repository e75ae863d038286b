#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/ConditionObject.h"

/// Hides, shows, moves and resets the objects of a level by the rules in their defines: in each frame, and once more
/// when a mission starts or ends or the player dies.
class IT_Condition : public Manipulator_K {
public:
    void Reset() override { Clear(); }
    void Update(float dt) override;

    void SetupForGame(HandleTo<Game_K> game);
    /// Takes the marked nodes below the root. The first one that is known already ends the search.
    void ScanNodes(const Node_K& root);
    void Clear() { Objects = {}; }

    void ApplyAll(const ConditionContext& context);

    // While someone carries the node.
    void Suspend(HandleTo<Node_K> node) { SetSuspended(node, true); }
    void Resume(HandleTo<Node_K> node) { SetSuspended(node, false); }

    /// The first of that name that is in the world; null when there is none.
    const ConditionObject* FindShownByName(Name_K name) const;

private:
    void SetSuspended(HandleTo<Node_K> node, bool suspended);

    DynArray_K<ConditionObject, 4> Objects;
    HandleTo<Game_K>               Game;
};
