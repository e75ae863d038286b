#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/LiquidJet.h"
#include "Vocabulary/SceneManager_G.h"

class ThingMarks;

/// Something that is defined as "WASHED", and that liquid has hit.
struct WashedObject {
    /// It fades, and leaves the world for good when it has had enough.
    void Wash(float liquid);

    HandleTo<Node_K> Node;
    float            Amount   = 0;  ///< that it needs
    float            Received = 0;
};

/// The jets of the level, one for each node that is named "LIQUID_FLOW", and the dirt that they wash away.
class LiquidFlow_G : public ManipulatorSceneDraw_K, public SceneManager_G {
public:
    bool MarkUsed() override;
    void Reset() override { Washed = {}; }
    void Update(float dt) override;
    void DrawScene(DrawContext_K& context) override;

    void OnGameStart(Game_K& game) override;
    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override;

    /// What was washed away is gone: below the node, and in the whole level without one.
    void RestoreWashed(const ThingMarks& done, Node_K* root);

    /// Null for what can't be washed. The answer is good until the next question.
    WashedObject*    FindWashed(Node_K* node);
    const LiquidJet* FindJet(HandleTo<Node_K> node) const;

private:
    HandleTo<Game_K>            Game;
    DynArray_K<LiquidJet, 4>    Jets;
    DynArray_K<WashedObject, 2> Washed;
};
