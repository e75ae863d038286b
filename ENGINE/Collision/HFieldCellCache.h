#pragma once

#include "Base/Maths_K.h"
#include "Base/ObjectCache_K.h"

class HField_K;

/// Tessellated points of the height-field cells that were last collided with. Made with the first height field.
class HFieldCellCache : public EngineAllocated, public ObjectCache_K<HField_K, Vec4f> {
public:
    static constexpr int EntryCount     = 100;
    static constexpr int PointsPerEntry = 273;

    HFieldCellCache() { Init(EntryCount, PointsPerEntry); }
};
