#pragma once

#include "Agents/MovingAgent_K.h"
#include "Flow/Defines.h"
#include "Movement/CreaturesMove_G.h"
#include "Movers/ObjectMove_K.h"
#include "Scene/World_K.h"

// Who has come into a volume? Volumes tell their visitors apart by kind.

inline bool IsOfKind(HandleTo<Agent_K> agent, FlagSet<AgentKind> anyOf)
{
    return agent && agent->Kind.Has(anyOf);
}

/// The agent as the class that stands for a kind; null when it is of another kind, or has gone.
template <class T>
T* VisitorAs(HandleTo<Agent_K> agent, AgentKind kind)
{
    return IsOfKind(agent, kind) ? dynamic_cast<T*>(agent.Get()) : nullptr;
}

/// The mover of an agent of that kind, as its class; null when there is none.
template <class Mover>
Mover* MoverOfVisitor(HandleTo<Agent_K> agent, AgentKind kind)
{
    const MovingAgent_K* const visitor = VisitorAs<MovingAgent_K>(agent, kind);
    return visitor ? dynamic_cast<Mover*>(visitor->GetMover().Get()) : nullptr;
}

/// With "TEXTWHILE" and a node's name, a volume's words are only for who still has to go there.
inline bool IsStillToBeTold(const Node_K& volume)
{
    const std::optional<DefineLine> goal = GetAgentDefine(&volume, "TEXTWHILE");
    const HandleTo<Node_K>          node = goal && volume.GetWorld() ? volume.GetWorld()->FindNodeByName(goal->Name()) : HandleTo<Node_K>();
    return !node || !node->Flags.Has(NodeFlag::OutOfWorld);
}
