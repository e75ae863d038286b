#include "Agents/Agent_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

#include <algorithm>

ClassBehaviors Agent_K::ClassTable;

void Agent_K::Reset()
{
    FlushMessages(true);
    ResetBehaviorsUnlessKept(KeepEvents);
    AgentFlags.Clear(AgentFlag::Thrown);
    TriggerEvent(EventDefault);
}

void Agent_K::SetNode(HandleTo<Node_K> node)
{
    Node = node;
    if (Node_K* bound = node.Get())
        bound->AgentHdl = this;
}

void Agent_K::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    if (Node_K* node = Node.Get())
        node->AgentHdl = {};
    Node = {};
    Game = {};
    FlushMessages(true);
}

bool Agent_K::FlushMessages(bool cancelDelayed)
{
    if (cancelDelayed)
        gData.ScriptMgr->CancelDelayedMessagesTo(*this);
    return DropAllMessages();
}

void Agent_K::SendMessageToNodeTree(Node_K& node, int id, float value, uint32_t skippedTypes, bool withBrothers)
{
    for (Node_K* each = &node; each; each = withBrothers ? each->NextBrother : nullptr) {
        Agent_K* const agent = each->AgentHdl.Get();
        const bool isSkipped = each->Object && (skippedTypes >> (static_cast<int>(each->Object->Type) % 32) & 1) != 0;
        if (agent && !isSkipped)
            SendMessage(id, *agent, value);
        if (each->FirstSon)
            SendMessageToNodeTree(*each->FirstSon, id, value, skippedTypes, true);
    }
}

bool Agent_K::IsKeptEvent(int event) const
{
    return std::find(KeepEvents.begin(), KeepEvents.end(), event) != KeepEvents.end();
}

void Agent_K::AddKeepEvent(int event)
{
    if (!IsKeptEvent(event))
        KeepEvents.Add(event);
}
