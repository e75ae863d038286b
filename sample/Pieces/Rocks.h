#pragma once

#include "Craft/Level.h"

/// What they are made of, GRIT, is pale and repeats so often. Tints give it its colours.
inline constexpr Vec3f GritColor{ 0.86f, 0.8f, 0.72f }, MossColor{ 0.6f, 0.68f, 0.36f };
inline constexpr float GritRepeat = 1.1f;

/// Weathered and lumpy. Squareness leads from a pebble, 0, to a slab, 1; moss grows on top, up to 1.
void AddRock(Shape& shape, const Vec3f& centre, const Vec3f& halfSize, float squareness, uint32_t seed, float moss = 1);
/// A boulder that lies in the ground.
Spot PutRock(Spot in, const Vec3f& foot, float size);
