/*
 * Shows a message and exits the process when the base class's Init fails, so this Init never
 * returns false.
 */
#include "LIBPC_Common/MemoryManager_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/ErrorLanguage_K.h"
#include "Kernel/Language_K.h"

#include <cstdlib>

bool MemoryManager_K::Init()
{
    if (!Hi_MemoryManager_K::Init()) {
        K_MessageBox("Fatal error", "%s", K_GetErrorString(Language_K::GetCurrent(true), ErrorString::OutOfMemory));
        std::exit(NoMemoryExitCode);
    }
    return true;
}
