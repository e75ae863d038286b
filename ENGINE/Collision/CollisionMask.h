#pragma once

#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"

/// What a query may meet, or must pass over. The low word holds surface flags: a primitive counts when it has
/// a bit of the include mask's and none of the exclude mask's. The high word names kinds of primitive and options.
struct CollisionMask {
    uint32_t Surface = 0;
    uint32_t Kinds   = 0;

    // Options in the high word of an include mask.
    static constexpr uint32_t MergedPush = HitKind::MergedPush;  ///< the world's sphere query: contacts become one push-out
    static constexpr uint32_t AnyHit     = 0x10000;              ///< the first hit is enough
};
