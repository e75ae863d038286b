#pragma once

#include "Base/Maths_K.h"

#include <cstdint>

// Numbers for pictures: random, but always the same. All run from 0 to 1.

float Random(int x, int y, uint32_t seed);
/// Smooth, with so many waves along each side of the picture. Continues at its edges.
float Noise(float u, float v, int wavesX, int wavesY, uint32_t seed);
/// With details: each octave has waves half as long.
float Cloud(float u, float v, int waves, uint32_t seed, int octaves = 4);
/// The same for places on the ground: about one wave in so many units.
float Patches(float x, float z, float size, uint32_t seed);

/// 0 up to one value, 1 from the other one on, without a bend.
float Smooth(float from, float to, float value);

/// From a to b.
Vec3f Mix(const Vec3f& a, const Vec3f& b, float t);
