/*
 * Adds a list of commands to the console, row by row; the console must exist by then.
 */
#pragma once

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"

#include <span>

/// One console command of a list.
struct CommandRow {
    const char*        Name;
    Console_K::Handler Run;
};

inline void K_RegisterCommands(std::span<const CommandRow> rows)
{
    for (const CommandRow& row : rows)
        gData.Cons->AddCommand(row.Name, row.Run);
}
