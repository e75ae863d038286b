#include "Flow/Program_G.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Services/ScriptInputManager_K.h"

void Program_G::SetProductInfo()
{
    WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor");
}

void Program_G::StartGame()
{
    gData.ScriptInputMgr = new ScriptInputManager_K;
    gData.ScriptMgr      = new ScriptManager_G;
}
