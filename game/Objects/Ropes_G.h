#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/Rope_G.h"
#include "Vocabulary/SceneManager_G.h"

#include <span>

/// Which rope is looked for.
struct RopeSearch {
    RopeKind      Kind;
    float         Distance;
    const Node_K* Passes  = nullptr;  ///< the rope of that node doesn't count
    bool          Nearest = false;    ///< else the first one
    const Vec3f*  Facing  = nullptr;  ///< with it, of the nearest ones, one in front before one behind
};

/// The ropes, beams and poles of the level: spline nodes whose define text says "EQUILIBRE", "CLIMB" or "POLE".
/// Finds them for the creatures, lets them sag under the first player, and draws them as tubes.
///
/// A rope that it answers is good until the next scan.
class Ropes_G : public ManipulatorSceneDraw_K, public SceneManager_G {
public:
    bool MarkUsed() override;
    void Update(float dt) override;
    void DrawScene(DrawContext_K& context) override;

    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override { Ropes = {}; }

    /// Null when the node has no rope, or has gone.
    Rope_G* FindRope(HandleTo<Node_K> node);
    Rope_G* FindRopeNear(const Vec3f& position, const RopeSearch& search);
    /// Along a way; `point` is where the rope comes nearest.
    Rope_G* FindRopeNearPoints(std::span<const Vec3f> positions, const RopeSearch& search, Vec3f& point);

private:
    DynArray_K<Rope_G, 4> Ropes;
};
