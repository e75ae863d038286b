#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"

/// An outline on the ground plane (x and z).
class ZonePolygon_K {
public:
    void Load(ReadCursor_K& cursor);
    bool Contains(float x, float z) const;

    Vec2f             Min, Max;
    DynArray_K<Vec2f> Points;
};
