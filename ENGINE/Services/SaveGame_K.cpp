/*
 * Remembers one agent by handle and posts the result of a save operation to it, while the caller
 * gets the same result.
 */
#include "Services/SaveGame_K.h"

#include "Agents/ABC_Agent.h"

void SaveGame_K::SetListener(ABC_Agent* agent, int message)
{
    Listener        = agent ? agent->GetHandle() : Handle_K();
    ListenerMessage = message;
}

SaveResult SaveGame_K::Notify(SaveResult result)
{
    if (auto* agent = static_cast<ABC_Agent*>(Listener.GetObject()))
        agent->PostMessage(ListenerMessage, {}, static_cast<float>(result));
    return result;
}
