#include "LIBPC_Common/MemoryManager_K.h"

#include "Kernel/Console_K.h"

#include <cstdlib>

bool MemoryManager_K::Init()
{
    if (!Hi_MemoryManager_K::Init()) {
        K_MessageBox("Fatal error", "Not enough memory");
        std::exit(NoMemoryExitCode);
    }
    return true;
}
