#pragma once

#include "Base/Maths_K.h"

/// How the air scatters light: by its molecules (Rayleigh), which make the sky blue, and by its haze (Mie).
struct ScatterParams {
    // Each with the number by which GetParam knows it.
    float Asymmetry      = 0.8f;     ///< 4: how much of the light goes on forwards
    float Inscattering   = 0.3f;     ///< 2
    float Extinction     = 1;        ///< 3
    float RayleighFactor = 0.133f;   ///< 0
    float MieFactor      = 0.0005f;  ///< 1
    float Distance       = 5000;     ///< 5
    float Density        = 0.5f;     ///< 6
    float Height         = 200;      ///< 7
    float BaseHeight     = 0;        ///< 8

    // For red, green and blue: in all, and by the angle.
    Vec3f Rayleigh{ 6.971528e-4f, 1.178914e-3f, 2.444596e-3f };
    Vec3f AngularRayleigh{ 4.160824e-5f, 7.036123e-5f, 1.459010e-4f };
    Vec3f Mie{ 5.740597e-3f, 7.399686e-3f, 1.051431e-2f };
    Vec3f AngularMie{ 1.333787e-3f, 1.734457e-3f, 2.497619e-3f };

    void Reset() { *this = {}; }
    /// An unknown number gives parameter 0.
    float& GetParam(int index);
    /// An unknown number sets nothing.
    void SetParam(int index, float value);

    // Of parameters 0 to 4; the rest stays.
    ScatterParams& operator+=(const ScatterParams& other);
    ScatterParams& operator*=(float factor);
    /// The extinction isn't blended: it is that of the second.
    static ScatterParams Blend(const ScatterParams& from, const ScatterParams& to, float share);
};
