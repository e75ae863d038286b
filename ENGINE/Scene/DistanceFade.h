#pragma once

#include "Base/Maths_K.h"

/// Distances between which an object fades in and out; 0: it doesn't.
struct FadeDistances {
    float FarFade  = 0;  ///< from here on it vanishes within one unit
    float NearFade = 0;  ///< up to here it can't be seen, and it appears within one unit
    float FarCut   = 0;  ///< beyond it's gone at once
};

/// Opacity of an object at a distance. Its scale moves the two fades; `factor` is the view's own for all objects and
/// moves the far ones.
constexpr float K_DistanceFade(const FadeDistances& fade, float factor, float scale, float distance, float alpha)
{
    if (fade.FarCut != 0 && distance > fade.FarCut * factor)
        return 0;
    if (fade.FarFade != 0) {
        const float left = K_Clamp(1 - (distance - fade.FarFade * factor * scale), 0, 1);
        if (left < 1)
            return left * alpha;
    }
    return fade.NearFade == 0 ? alpha : K_Clamp(distance - fade.NearFade * scale, 0, 1) * alpha;
}
