#pragma once

#include <cstdint>

/// What a query may meet, or must pass over. The low word holds surface flags: a primitive counts when it has
/// a bit of the include mask's and none of the exclude mask's. The high word names kinds of primitive and options.
struct CollisionMask {
    uint32_t Surface = 0;
    uint32_t Kinds   = 0;

    // High word of an include mask.
    static constexpr uint32_t WallCurves = 0x2;
    static constexpr uint32_t Cylinders  = 0x20;   ///< of meshes
    static constexpr uint32_t Boxes      = 0x40;
    static constexpr uint32_t Spheres    = 0x80;   ///< a mesh answers only when one of these three is set
    static constexpr uint32_t MergedPush = 0x8000; ///< the world's sphere query: contacts become one push-out
    static constexpr uint32_t AnyHit     = 0x10000;///< the first hit is enough

    // High word of an exclude mask.
    static constexpr uint32_t Patches    = 0x1;
    static constexpr uint32_t Surfaces   = 0x3;
};
