#pragma once

#include "Base/Maths_K.h"
#include "Base/ObjectCache_K.h"

class Surface_K;

/// Tessellated points of the curved patches that were last collided with.
class ColSurfaceCache_K : public EngineAllocated, public ObjectCache_K<Surface_K, Vec4f> {
public:
    static constexpr int EntryCount     = 50;
    static constexpr int PointsPerEntry = 99;
    static constexpr int Level          = 3;  ///< of the tessellation

    ColSurfaceCache_K() { Init(EntryCount, PointsPerEntry); }
};
