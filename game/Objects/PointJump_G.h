#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"
#include "Movement/JumpPoint.h"
#include "Vocabulary/SceneManager_G.h"

#include <span>

/// The perches of the level, which the hero hops onto out of a jump: nodes named "POINT_JUMP". When such a node shows
/// a prop with a skeleton, its bones "POINT_JUMP0" to "POINT_JUMP9" are the perches, and move with it.
class PointJump_G : public Manipulator_K, public SceneManager_G {
public:
    void Update(float dt) override {}

    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override { Points = {}; }

    /// The point that is nearest to any of the positions, when it is nearer than the distance; else an empty one.
    /// One of them is passed over.
    JumpPoint FindJump(const Vec3f& from, std::span<const Vec3f> positions, float distance, const JumpPoint& passes = {},
                       Vec3f* nodePosition = nullptr) const;

    std::span<const JumpPoint> GetPoints() const { return Points; }

    static Vec3f GetPointPosition(const JumpPoint& point);
    // The prop that carries the point gives way under a landing, and comes to rest again.
    static void PlayOwnerAnim57(const JumpPoint& point);
    static void PlayOwnerAnim1(const JumpPoint& point);

private:
    void AddPoint(Node_K& node, int bone);

    DynArray_K<JumpPoint, 4> Points;
};
