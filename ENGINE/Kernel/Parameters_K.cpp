/*
 * A table of 32-bit words that are read either as floats or as name ids. K_ReadParameterSet opens
 * a set and runs the script that fills the table; writes count only while a set is open. Closing
 * stops the writes, but the values stay readable.
 */
#include "Kernel/Parameters_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <array>
#include <bit>
#include <cstdio>

namespace {

constexpr int NoSet = -1;

/// Words, since a name id that is moved as a float may change.
std::array<uint32_t, K_ParameterCount> Parameters;
int                                    CurrentSet = NoSet;

uint32_t Get(int index)
{
    return index >= 0 && index < K_ParameterCount ? Parameters[index] : 0;
}

void Set(int index, uint32_t word)
{
    if (CurrentSet != NoSet && index >= 0 && index < K_ParameterCount)
        Parameters[index] = word;
}

}  // namespace

float K_GetParameter(int index)
{
    return std::bit_cast<float>(Get(index));
}

Name_K K_GetParameterName(int index)
{
    return Get(index);
}

void K_ReadParameterSet(int set)
{
    if (set < 0) {
        K_CloseParameterSet();
        return;
    }
    // Numbers that the new script leaves out must not keep the old set's values.
    Parameters.fill(0);
    // Opened before the script runs, or Set would ignore its values. Set 7 runs PP007.TSC.
    CurrentSet = set;

    char line[64];
    std::snprintf(line, sizeof line, "BSOURCE PARAM\\PP%03d.TSC", set);
    gData.Cons->Execute(line);
}

void K_CloseParameterSet()
{
    CurrentSet = NoSet;
}

void K_SetParameter(int index, float value)
{
    Set(index, std::bit_cast<uint32_t>(value));
}

void K_SetParameterName(int index, Name_K name)
{
    Set(index, name);
}

void K_ResetParameters()
{
    K_CloseParameterSet();
    Parameters.fill(0);
}
