#pragma once

#include "Base/Maths_K.h"

#include <span>

// Real roots of polynomials. Coefficients run from the constant one to the leading one, which isn't 0.
// Each answers how many roots it wrote; roots that fall together count once or twice.

int K_SolveQuadratic(std::span<const double, 3> coefficients, std::span<double, 2> roots);
int K_SolveCubic(std::span<const double, 4> coefficients, std::span<double, 3> roots);
int K_SolveQuartic(std::span<const double, 5> coefficients, std::span<double, 4> roots);

/// When does a point that starts at `origin` and moves along a unit direction come within `tube` of a circle?
/// The circle lies around the y axis. Times of entering and leaving, in no order; answers how many.
int K_SphereTorusTimes(const Vec3f& origin, const Vec3f& direction, float circle, float tube, std::span<float, 4> times);
