#pragma once

#include <cmath>
#include <cstdint>

/// Throws the same numbers in every build. Roll once in a statement, or within braces: the order of arguments isn't fixed.
class Dice {
public:
    explicit Dice(uint32_t seed = 7) : State(seed) {}

    float Roll(float from = 0, float to = 1)
    {
        State = State * 1664525 + 1013904223;
        return std::lerp(from, to, static_cast<float>(State >> 8) / (1 << 24));
    }

private:
    uint32_t State;
};
