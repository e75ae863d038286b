#pragma once

#include "Base/Maths_K.h"

class Node_K;
class Object_K;

/// The nearest point of a wall curve.
struct CurveHit_K {
    Vec3f     Point;
    float     Distance = 0;  ///< from the start of the probe
    Vec3f     Normal;
    float     Param  = 0;  ///< 0 to 1 along the curve
    Node_K*   Node   = nullptr;
    Object_K* Object = nullptr;
    int32_t   Index  = -1;  ///< of the curve in its object
    bool      Found  = false;
};
