/*
 * Forces agents to run or sleep through a pair of opposite flags, and builds effects on top of
 * that which start silent and unattached.
 */
#include "Objects/Running.h"

#include "Agents/ParticlesAgent_K.h"
#include "Games/Game_K.h"

namespace {

/// Neither activation nor deactivation reaches its manipulators.
constexpr FlagSet<AgentFlag> LeftAlone{ AgentFlag::KeepsRunning, AgentFlag::StaysInactive };

}  // namespace

void SetRunning(Agent_K& agent, bool runs)
{
    agent.AgentFlags.Put(AgentFlag::KeepsRunning, runs);
    agent.AgentFlags.Put(AgentFlag::StaysInactive, !runs);
    runs ? agent.Activate() : agent.Deactivate();
}

ParticlesAgent_K* MakeIdleEffect(Game_K& game, Name_K effect)
{
    auto* const agent =
        dynamic_cast<ParticlesAgent_K*>(game.AddObject(effect, K_NameCrc("ParticlesAgent_K"), nullptr, NodeFlag::InQueries, {}).Get());
    if (!agent)
        return nullptr;
    SetRunning(*agent, false);
    // SetRunning leaves one of the two flags on and the other off, so this has to follow it to
    // have both set.
    agent->AgentFlags.Set(LeftAlone);
    agent->AttachTo(nullptr);
    agent->StopEmitting();
    return agent;
}

void WakeEffect(ParticlesAgent_K& effect)
{
    SetRunning(effect, true);
    // Puts back StaysInactive, which SetRunning has just cleared.
    effect.AgentFlags.Set(LeftAlone);
}
