#pragma once

#include "Kernel/ClassManager_K.h"

#include <span>

/// A class that can be created by name. Bigfiles, scripts and agents name it as it stands in its row.
struct ClassRow {
    const char*             Name;
    const char*             Parent;  ///< serves "is a kind of", and isn't always the base in the code
    ClassManager_K::Factory Make;    ///< null for an abstract class, and for one that isn't built yet
};

/// The factory of a row.
template <class T>
BaseObject_K* K_Make()
{
    return new T;
}

void K_RegisterClasses(std::span<const ClassRow> rows);

/// Registers every class that can be created by name: the engine's, then those that gData.Program brings.
/// Once, right after the class manager exists.
void K_RegisterEngineClasses();
