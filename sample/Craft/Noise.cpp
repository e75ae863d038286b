/*
 * Makes repeatable random values by scrambling coordinates and a seed, with no state kept between
 * calls. Noise blends the values at the corners of a grid, Cloud adds up finer and finer layers of
 * it, and Patches lays a Cloud over the ground.
 */
#include "Craft/Noise.h"

#include <cmath>

namespace {

uint32_t Scramble(uint32_t value)
{
    value = (value ^ 61) ^ (value >> 16);
    value *= 9;
    value ^= value >> 4;
    value *= 0x27D4EB2D;
    return value ^ (value >> 15);
}

}  // namespace

float Random(int x, int y, uint32_t seed)
{
    const uint32_t mixed = Scramble(static_cast<uint32_t>(x) + 57 * static_cast<uint32_t>(y) + 131 * seed);
    return static_cast<float>(mixed & 0xFFFF) / 65535;
}

float Noise(float u, float v, int wavesX, int wavesY, uint32_t seed)
{
    const float x = u * static_cast<float>(wavesX), y = v * static_cast<float>(wavesY);
    const int   left = static_cast<int>(x), top = static_cast<int>(y);
    const auto  smooth = [](float t) { return t * t * (3 - 2 * t); };
    const float fx = smooth(x - static_cast<float>(left)), fy = smooth(y - static_cast<float>(top));
    // The last column's neighbour is column 0, which makes the edges meet. With 4 waves, u = 0.875
    // lies halfway between columns 3 and 0.
    const int   x0 = left % wavesX, x1 = x0 + 1 == wavesX ? 0 : x0 + 1, y0 = top % wavesY, y1 = y0 + 1 == wavesY ? 0 : y0 + 1;
    const auto  mix = [](float a, float b, float t) { return a + (b - a) * t; };  // std::lerp takes thrice as long
    return mix(mix(Random(x0, y0, seed), Random(x1, y0, seed), fx), mix(Random(x0, y1, seed), Random(x1, y1, seed), fx), fy);
}

float Cloud(float u, float v, int waves, uint32_t seed, int octaves)
{
    float sum = 0, weight = 0;
    for (int octave = 0; octave < octaves; ++octave) {
        const float share = 1 / static_cast<float>(1 << octave);
        sum += share * Noise(u, v, waves << octave, waves << octave, seed + static_cast<uint32_t>(octave));
        weight += share;
    }
    // Four octaves weigh 1.875 together; dividing by that keeps the result within 0 and 1.
    return sum / weight;
}

float Patches(float x, float z, float size, uint32_t seed)
{
    constexpr float round = 256;  // units, after which it repeats
    // A size of 10 gives 25 waves. It mustn't exceed 256, or no wave is left.
    return Cloud(x / round + 0.5f, z / round + 0.5f, static_cast<int>(round / size), seed, 3);
}

Vec3f Mix(const Vec3f& a, const Vec3f& b, float t)
{
    return a + (b - a) * K_Clamp(t, 0, 1);
}

float Smooth(float from, float to, float value)
{
    // With `from` above `to` the curve falls instead.
    const float t = K_Clamp((value - from) / (to - from), 0, 1);
    return t * t * (3 - 2 * t);
}
