/*
 * Numbers the kinds of object a node can carry, in sixteen bits; each value is written out and 8
 * is left out, so a kind's number doesn't follow from its place in the list.
 */
#pragma once

#include <cstdint>

/// What an object that a node carries is.
enum class GeometryType : uint16_t {
    None         = 0,
    Surface      = 1,
    Spline       = 2,
    Skin         = 3,
    RotShape     = 4,
    Lod          = 5,
    Mesh         = 6,
    Camera       = 7,
    SplineZone   = 9,
    Occluder     = 10,
    CameraZone   = 11,
    Light        = 12,
    HeightFog    = 13,
    CollisionVol = 14,
    Emitter      = 15,
    Omni         = 16,
    Graph        = 17,
    Particles    = 18,
    Flare        = 19,
    HeightField  = 20,
    Tree         = 21,
};
