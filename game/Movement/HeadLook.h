#pragma once

#include "Base/Maths_K.h"

#include <optional>

class BoneNode_K;
class Node_K;
class Skel_K;

/// Where a head is turned to, from frame to frame.
struct HeadLook {
    Vec3f Direction = K_ForwardAxis;
    bool  Restarts  = false;  ///< the next look begins from the pose of the animation

    /// Turns the head of any node's skeleton to the first player of the game, or with toRest back to its pose.
    void UpdateHeadLook(float dt, Node_K& node, bool toRest);
    /// Towards a direction of the world, or without one to where the animation looks. Answers the bone's turn against its
    /// parent.
    Quat Advance(float dt, const Node_K& node, const Skel_K& skeleton, const BoneNode_K& bone, std::optional<Vec3f> target);

    /// How far a bone is turned from its rest pose, without its parent's doing.
    static Quat GetBoneRelativeRotation(const Skel_K& skeleton, const BoneNode_K& bone);
};
