#pragma once

#include <cstdint>

// Random numbers of the whole system. A run that draws the same way gets the same numbers, which is what
// recorded runs rely on: never draw twice in one expression, whose order the compiler may choose.

float   K_Rand();                           ///< 0 to just below 1
int32_t K_RandRange(int32_t a, int32_t b);  ///< a to b, both included; a is not above b
void    K_InitRandomSeed(int32_t seed);     ///< a number and its negative start the same sequence
void    K_ResetRandom();                    ///< back to the state of a program that has just started

/// A cheaper generator for noise, with a state of its own.
struct FastRandom {
    float Seed  = 2.0f;
    float Value = 0.5f;
};

void    K_FastRandInit(FastRandom& state, float seed);
float   K_FastRand(FastRandom& state);  ///< 0 to just below 1
float   K_FastRand();                   ///< 0 to just below 1, from the shared state
float   K_FastRandRange(FastRandom& state, float a, float b);
int32_t K_FastRandInt(FastRandom& state, int32_t a, int32_t b);  ///< a to b, both included
