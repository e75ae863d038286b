#pragma once

#include "Kernel/Handle_K.h"

class Node_K;

/// A perch: a node, or a bone of what the node shows. Kept by value; it is gone when its node is.
struct JumpPoint {
    static constexpr int NoBone = -1;

    HandleTo<Node_K> Node;
    int              Bone           = NoBone;
    bool             TestCollisions = false;  ///< isn't caught through a wall

    explicit operator bool() const { return Node.IsValid(); }
    bool     operator==(const JumpPoint&) const = default;
};
