#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/Rope_G.h"
#include "Vocabulary/SceneManager_G.h"

#include <span>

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
    /// The first rope of the kind within the distance, passing over that of one node. With `best` the nearest, and one in
    /// front before one behind.
    Rope_G* FindRopeNear(const Vec3f& position, const Vec3f* facing, float distance, RopeKind kind, Vec3f* point = nullptr,
                         bool best = false, const Node_K* passes = nullptr);
    /// A rope within the distance of a way; `point` is where it comes nearest.
    Rope_G* FindRopeNearPoints(std::span<const Vec3f> positions, const Vec3f* facing, float distance, RopeKind kind, Vec3f& point,
                               bool best = false, const Node_K* passes = nullptr);

private:
    DynArray_K<Rope_G, 4> Ropes;
};
