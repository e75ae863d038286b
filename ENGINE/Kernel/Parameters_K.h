#pragma once

#include "Base/Name_K.h"

// Tuning of the game: speeds, distances and times of creatures, cameras and items, by number.
// They come in sets, each a console script "PARAM\PP000.TSC" of "PutParameter" lines.

constexpr int K_ParameterCount = 16384;

/// 0 for a number that no script has set, and for one that can't be.
float  K_GetParameter(int index);
Name_K K_GetParameterName(int index);  ///< of a parameter that was set to a word

/// Clears all parameters and runs the set's script. Below 0: only closes the one that is open.
void K_ReadParameterSet(int set);
void K_CloseParameterSet();

// Nothing happens while no set is open, or when there is no such number.
void K_SetParameter(int index, float value);
void K_SetParameterName(int index, Name_K name);

/// Back to the state of a program that has just started.
void K_ResetParameters();
