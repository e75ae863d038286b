/*
 * Gives a program its defaults: StartGame creates both script managers, and PumpMessages answers
 * with gData.MustQuit.
 */
#include "Run/Program_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Kernel/Globals_K.h"
#include "Services/ScriptInputManager_K.h"

void Program_K::StartGame()
{
    gData.ScriptInputMgr = new ScriptInputManager_K;
    gData.ScriptMgr      = new ABC_ScriptManager;
}

bool Program_K::PumpMessages()
{
    return gData.MustQuit;
}
