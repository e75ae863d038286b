#pragma once

#include "Creatures/Creatures_G.h"
#include "Scene/Node_K.h"

// What is behind the node of an actor. Null when it is something else, or gone.

template <class T>
T* GetAgentOf(HandleTo<Node_K> actor)
{
    return actor ? dynamic_cast<T*>(actor->AgentHdl.Get()) : nullptr;
}

inline CreaturesMove_G* GetMoverOf(HandleTo<Node_K> actor)
{
    const Creatures_G* const creature = GetAgentOf<Creatures_G>(actor);
    return creature ? creature->GetCreatureMover() : nullptr;
}
