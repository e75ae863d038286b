/*
 * Keeps the listening agent as a handle; Notify sends it the result as a float, if the handle
 * still yields an object, and passes the result through.
 */
#include "Kernel/SaveGame_K.h"

#include "Agents/ABC_Agent.h"
#include "Agents/ABC_ScriptManager.h"
#include "Kernel/Globals_K.h"

void SaveGame_K::SetListener(ABC_Agent* agent, int message)
{
    Listener        = agent ? agent->GetHandle() : Handle_K();
    ListenerMessage = message;
}

SaveResult SaveGame_K::Notify(SaveResult result)
{
    if (auto* agent = static_cast<ABC_Agent*>(Listener.GetObject()))
        gData.ScriptMgr->SendMessage(ListenerMessage, *agent, static_cast<float>(result));
    return result;
}
