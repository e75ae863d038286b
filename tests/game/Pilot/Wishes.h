#pragma once

#include <cstdlib>

// Tests of chance are short, and always play the same. The environment may ask more of them.

inline float GetWish(const char* variable, float usual)
{
    const char* const text = std::getenv(variable);
    return text ? std::strtof(text, nullptr) : usual;
}

/// How long random hands play.
inline float GetWishedSeconds(float usual)
{
    return 60 * GetWish("PILOT_MINUTES", usual / 60);
}

inline int GetWishedSeed(int usual)
{
    return static_cast<int>(GetWish("PILOT_SEED", static_cast<float>(usual)));
}

/// How many seeds a test of mishaps tries.
inline int GetWishedRounds()
{
    return static_cast<int>(GetWish("PILOT_ROUNDS", 1));
}
