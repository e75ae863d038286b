// Agents of a game: which nodes of its world get one, and how they come and go.

#include "Agents/ABC_ScriptManager.h"
#include "Agents/CameraAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Base/BitArray.h"
#include "Games/Game_K.h"
#include "Games/ObjectGame_K.h"
#include "Games/ObjectsGame_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

/// Only what has something to show, and a way to move, gets an agent unasked.
Name_K DefaultClassOfLod(const Node_K& node)
{
    const auto& lod = static_cast<const Lod_K&>(*node.Object);
    if (lod.SubObjects.IsEmpty() || !lod.Flags.HasAll({ ObjectFlag::Enabled, ObjectFlag::DefaultAgent }))
        return 0;
    // The node's flag is tested before the animation lookup, so a flagged node gets LodAgent_K
    // even when an animation entry exists for its Lod.
    if (node.Flags.Has(NodeFlag::LodAgent))
        return K_NameCrc("LodAgent_K");
    int        set        = -1;
    // Only whether an entry is found counts here; the set number is not used afterwards.
    const bool isAnimated = gData.AnimationMgr->FindEntry(lod.GetNameId(), gData.ClassMgr->GetNameId(lod.GetHandle()), set);
    return isAnimated ? K_NameCrc("AnimatedAgent_K") : 0;
}

/// The class of agents that an object of this type gets when no class is named after it; 0: none.
Name_K DefaultClassOf(const Node_K& node)
{
    switch (node.Object->Type) {
    case GeometryType::Lod: return DefaultClassOfLod(node);
    case GeometryType::CollisionVol: return K_NameCrc("VolumeAgent_K");
    case GeometryType::Particles: return K_NameCrc("ParticlesAgent_K");
    default: return 0;
    }
}

/// The class that the object itself asks for: most are named like the agents that they are made for.
Name_K OwnClassOf(const Node_K& node)
{
    // A CollisionVol names its class in a field of its own, while the other types are looked up by
    // their own name. A RotShape has no default class, so without a class named after it, or one
    // given by the caller, it stays without an agent.
    return node.Object->Type == GeometryType::CollisionVol ? static_cast<const CollisionVol_K&>(*node.Object).AgentClass
                                                           : node.Object->GetNameId();
}

// A node whose AgentHdl is set is turned down, so registering a tree again gives no second agent
// to a node that still holds one.
bool MayHaveAgent(const Node_K& node)
{
    if (!node.Object || node.Flags.Has(NodeFlag::NoAgent) || node.AgentHdl)
        return false;
    const GeometryType type = node.Object->Type;
    return type == GeometryType::RotShape || type == GeometryType::Lod || type == GeometryType::CollisionVol
        || type == GeometryType::Particles;
}

}  // namespace

// Tries the caller's class, then the object's own, then the default for its type, and keeps the
// first that yields an Agent_K. A class of 0 is skipped. The agent is only appended to Agents
// here: telling it with OnRegisterInGame is left to the caller, so that a whole tree can be built
// first.
bool Game_K::MakeAgentForNode(Node_K& node, Name_K agentClass)
{
    // This must stay ahead of the loop: OwnClassOf and DefaultClassOf both read node.Object
    // without testing it.
    if (!MayHaveAgent(node))
        return false;
    for (const Name_K candidate : { agentClass, OwnClassOf(node), DefaultClassOf(node) }) {
        auto* const agent = candidate ? dynamic_cast<Agent_K*>(gData.ScriptMgr->NewAgent(candidate).Get()) : nullptr;
        if (!agent)
            continue;
        agent->SetNode(&node);
        Agents.Add(agent);
        return true;
    }
    return false;
}

// Works in two phases, so that an agent is told only when the whole tree has its agents. TreeDepth
// counts the recursion, and the outermost call notes in FirstNew where the new agents begin. With
// 5 agents present and 3 added, the pass tells indices 5, 6 and 7; if number 6 registers one more
// node meanwhile, index 8 is told as well.
void Game_K::RegisterNodeTree(Node_K* node, bool withSons, bool withBrothers)
{
    if (TreeDepth++ == 0 && !IsRegistering)
        FirstNew = Agents.GetCount();
    // Brothers are followed only when sons are wanted too; with withSons false just the given node
    // is handled.
    for (; node; node = withSons && withBrothers ? node->NextBrother : nullptr) {
        MakeAgentForNode(*node);
        if (withSons && node->FirstSon)
            RegisterNodeTree(node->FirstSon, true, true);
    }
    if (--TreeDepth != 0 || IsRegistering)
        return;

    // An agent that is told may register others: they are told by this same pass.
    IsRegistering = true;
    // The count is read again on each turn because the list can grow or shrink during the call.
    // FirstNew moves on before the agent is told, so if that agent unregisters itself,
    // UnRegisterFromGame steps FirstNew back and the next one is not skipped.
    while (FirstNew < Agents.GetCount())
        if (Agent_K* agent = Agents[FirstNew++].Get())
            agent->OnRegisterInGame(this);
    IsRegistering = false;
}

// Takes the agents out of the game but does not unhook the nodes. Unlike in RegisterNodeTree,
// brothers are followed even when withSons is false. A null node ends the recursion.
void Game_K::UnRegisterNodeTree(Node_K* node, bool withSons, bool withBrothers)
{
    for (; node; node = withBrothers ? node->NextBrother : nullptr) {
        if (node->AgentHdl)
            UnRegisterFromGame(node->AgentHdl);
        if (withSons)
            UnRegisterNodeTree(node->FirstSon, true, true);
    }
}

HandleTo<Agent_K> Game_K::AddObject(Name_K object, Name_K agentClass, Node_K* parent, FlagSet<NodeFlag> set, FlagSet<NodeFlag> clear)
{
    Node_K* const  original = gData.SystemDatas->FindGameObj(object).Get();
    World_K* const world    = GetWorld();
    // Without a parent from the caller the clone goes under SubRoot, or under the world's root if
    // there is no SubRoot.
    if (!parent)
        parent = SubRoot ? SubRoot.Get() : world ? world->GetRoot() : nullptr;
    Node_K* const node = original && parent ? original->Clone(true).Get() : nullptr;
    if (!node)
        return {};
    parent->AddSon(*node, false, true);
    node->LightEnv = parent->LightEnv;
    node->FogEnv   = parent->FogEnv;
    // Flags are added first and cleared last, so one given in both sets ends up cleared. This has
    // to precede MakeAgentForNode, which reads NoAgent and LodAgent from the node.
    node->Flags    = (node->Flags | set) & ~clear;
    node->InvalidateTransform();
    node->UpdateTransform();

    // MakeAgentForNode appends, so the count before the call is the index of the new agent: with 7
    // agents present it is found at Agents[7].
    const int index = Agents.GetCount();
    if (!MakeAgentForNode(*node, agentClass))
        return {};
    const HandleTo<Agent_K> agent = Agents[index];
    // While a registration pass runs, the new agent lies beyond FirstNew and the loop in
    // RegisterNodeTree will reach it; telling it here too would do so twice.
    if (!IsRegistering)
        agent->OnRegisterInGame(this);
    return agent;
}

// Adds an agent without telling it; one that is already listed is not added again.
void Game_K::AddAgent(HandleTo<Agent_K> agent)
{
    if (std::find(Agents.begin(), Agents.end(), agent) == Agents.end())
        Agents.Add(agent);
}

// Searches the agents, then the players' characters, then the cut-scene slots, and stops at the
// first match. An empty handle counts as done, while an unknown agent prints an error and gives
// false.
bool Game_K::UnRegisterFromGame(HandleTo<Agent_K> agent)
{
    if (!agent)
        return true;
    // The agent is told before the managers are, and both happen while its entry is still in
    // place.
    const auto leave = [&] {
        agent->OnUnRegisterFromGame(this);
        NotifyAgentRemoved(agent);
    };
    if (std::find(Agents.begin(), Agents.end(), agent) != Agents.end()) {
        leave();
        const auto entry = std::find(Agents.begin(), Agents.end(), agent);  // others may have left with it
        if (entry != Agents.end()) {
            const int index = static_cast<int>(entry - Agents.begin());
            Agents.Remove(index);
            // The comparison counts as 1 or 0. Removing an entry that the registration pass has
            // gone by shifts the rest down: with FirstNew at 6, removing index 2 makes it 5, while
            // removing index 6 leaves it.
            FirstNew -= index < FirstNew;
        }
        return true;
    }
    if (const int player = FindPlayerIndex(agent); player >= 0) {
        leave();
        Players[player].Character = {};
        return true;
    }
    for (int slot = 0; slot < RtcAgents.GetCount(); ++slot)
        if (RtcAgents[slot].Get() == agent.Get()) {
            leave();
            // The slot is emptied rather than taken out, so the other cut-scenes keep their
            // numbers.
            RtcAgents[slot] = {};
            return true;
        }
    Console_K::PrintError("Agent not found..Game_K::UnRegisterFromGame");
    return false;
}

bool Game_K::RemoveAgent(HandleTo<Agent_K> agent)
{
    if (!agent)
        return false;
    // The node is fetched through the agent, so it is taken out before the agent leaves the game.
    if (Node_K* node = agent->GetNode().Get())
        node->Remove(false, true);
    return UnRegisterFromGame(agent);
}

void Game_K::NotifyAgentRemoved(HandleTo<Agent_K> agent)
{
    for (int i = 0; i < Managers.GetCount(); ++i)
        if (ObjectGame_K* manager = Managers[i].Get())
            manager->OnAgentRemoved(agent);
}

// ---- Streaming ---------------------------------------------------------------------------------------------

int Game_K::CollectSubLevelsAt(const Vec3f& position, DynArray_K<int>& indices) const
{
    indices.Clear(true);
    const World_K* const world = GetWorld();
    if (!world || world->SubLevels.IsEmpty())
        return 0;

    const auto& records = world->SubLevels;
    BitArray    rivals(records.GetCount()), chosen(records.GetCount());
    // Whatever a requested or loaded record lists as a rival is ruled out as the match below.
    for (const SubLevelRecord& record : records)
        if (record.State.Has({ SubLevelState::Requested, SubLevelState::Loaded }))
            for (const uint32_t rival : record.Rivals)
                rivals.Set(static_cast<int>(rival));

    // The first fitting record in list order wins, and height plays no part. If record 3 is loaded
    // with rival 1, and the position lies in the outlines of 1 and 2, then 2 is taken; with
    // companions 4 and 0 the result is 0, 2, 4.
    for (int i = 0; i < records.GetCount(); ++i) {
        const SubLevelRecord& record = records[i];
        if (record.Kind != SubLevelRecord::Type::SubLevel || rivals.IsSet(i) || !record.Outline.Contains(position.x, position.z))
            continue;
        chosen.Set(i);
        for (const uint32_t companion : record.Companions)
            chosen.Set(static_cast<int>(companion));
        break;
    }
    // Reading the bits back gives ascending indices without duplicates, even if a companion is
    // listed twice.
    for (int i = chosen.FindNext(true, 0); i >= 0; i = chosen.FindNext(true, i + 1))
        indices.Add(i);
    return indices.GetCount();
}

void Game_K::CheckEndOfStream(const Vec3f& position, HandleTo<Agent_K> agent, int message)
{
    // A call with an agent replaces the current wait; a call without one only checks the wait that
    // is already stored.
    if (agent)
        Waiting = { agent, message, position };
    if (!Waiting.Agent || gData.ClassMgr->IsBigFileWrite)
        return;

    DynArray_K<int> found;
    // The position is searched only when WaitForSubLevels left no list. Either way the indices
    // just go into the printed line, and the message is sent even if there are none.
    if (PendingSubLevels.IsEmpty()) {
        Console_K::Print("> ! EndOfStream for Pos (%.02f %.02f)", Waiting.Position.x, Waiting.Position.z);
        CollectSubLevelsAt(Waiting.Position, found);
    }
    std::string line = "> ! EndOfStream SubLevel ";
    for (const int index : PendingSubLevels.IsEmpty() ? found : PendingSubLevels)
        line += std::to_string(index) + ' ';
    Console_K::Print("%s", line.c_str());
    SendMessage(Waiting.Message, *Waiting.Agent.Get());
    Waiting = {};
}
