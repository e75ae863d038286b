#pragma once

#include "Base/Maths_K.h"

/// How a bone stands to its father: its local values. Animations write them, matrices are made from them.
struct NodeTRS {
    Quat  Rotation;
    Vec3f Scale{ 1, 1, 1 };
    Vec3f Position;
};
