#pragma once

#include "Base/Maths_K.h"

/// An endless cone, cut off near its tip.
struct Cone {
    static constexpr float Off = 10001.0f;

    Vec3f Apex;
    float Start = Off;  ///< nothing nearer is inside, measured along the axis; Off: the cone holds nothing
    Vec3f Axis;         ///< unit
    float Cosine = 0;   ///< of half the angle

    bool ContainsPoint(const Vec3f& point) const
    {
        const Vec3f offset = point - Apex;
        const float along  = Axis.DotProduct(offset);
        return Start != Off && along >= Start && along >= Cosine * offset.GetNorm();
    }
};
