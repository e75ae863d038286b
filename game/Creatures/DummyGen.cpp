/*
 * Keeps the state of a spawn point and its one agent: ReadParams takes kind and pose from the
 * node, Spawn asks the item manager for an agent, and Release or End hands it back under the same
 * kind.
 */
#include "Creatures/DummyGen.h"

#include "Agents/Agent_K.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Objects/ItemMgr_G.h"
#include "Scene/Node_K.h"

void DummyGen::ReadParams(Node_K& node, Name_K kind)
{
    Kind   = kind;
    Node   = &node;
    Status = SpawnState::Waiting;
    Forced = GetAgentDefine(&node, "FORCED").has_value();
    TakePoseOf(&node);
}

void DummyGen::ForgetNode()
{
    Node    = {};
    SaveKey = 0;  // it is free for the spawn point that comes back in this one's place
}

void DummyGen::TakePoseOf(const Node_K* node)
{
    if (!node)
        return;
    Position = node->GetWorldPosition();
    Rotation = node->WorldRot;
}

void DummyGen::Spawn()
{
    K_Assert(!Agent, "!agentHdl.IsValid()", "Creation d'un ennemi deja generé");
    if (ItemMgr_G* const items = ScriptMgr().Items.Get())
        Agent = items->SpawnItem(Kind);
    // Status is still what it was, so a waiting point can try again later.
    if (!Agent)
        return;
    if (Node && Node->UserDefine)
        Agent->GetNode()->UserDefine = Node->UserDefine;
    Status = SpawnState::Spawned;
}

void DummyGen::Release()
{
    // Emptied before the agent is handed back, so a second Release does nothing and the next Spawn
    // passes its assertion.
    const HandleTo<Agent_K> agent = std::exchange(Agent, {});
    if (ItemMgr_G* const items = ScriptMgr().Items.Get(); items && agent)
        items->ReleaseItem(agent, Kind);
}

void DummyGen::End(std::optional<SpawnState> state)
{
    Release();
    Status = state.value_or(SpawnState::Waiting);
}

void DummyGen::Revive()
{
    // A spawned point keeps its state, as it still holds its agent.
    if (IsFinished())
        Status = SpawnState::Waiting;
}
