#pragma once

#include "Base/Maths_K.h"

/// Collision sphere of an object, a mesh or a bone.
struct ColSphere_K {
    Vec4f    Sphere;     ///< radius in w
    uint32_t Flags = 0;  ///< what it is for queries: see CollisionMask
    uint32_t Id    = 0;  ///< name of the primitive
};
