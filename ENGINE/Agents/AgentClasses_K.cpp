#include "Agents/AgentClasses_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Agents/Agent_K.h"
#include "Kernel/Globals_K.h"

namespace {

// Generated names of agents depend on the order.
constexpr AgentClass EngineClasses[] = {
    { "CameraAgent_K", "Agent_K" },
    K_AgentClass<Agent_K>("Agent_K", "ABC_Agent"),
    { "StreamAgent_K", "ABC_Agent" },
    { "AnimatedMsgAgent_K", "Agent_K" },
    { "AnimatedAgent_K", "AnimatedMsgAgent_K" },
    { "LodDynAgent_K", "AnimatedAgent_K" },
    { "SkinAgent_K", "AnimatedAgent_K" },
    { "MovingAgent_K", "AnimatedAgent_K" },
    { "Throwable_K", "MovingAgent_K" },
    { "LodAgent_K", "Throwable_K" },
    { "Breakable_K", "Throwable_K" },
    { "RtcAgent_K", "AnimatedMsgAgent_K" },
    { "VolumeAgent_K", "Agent_K" },
    { "SubLevelVolumeAgent_K", "VolumeAgent_K" },
    { "ParticlesAgent_K", "Agent_K" },
};

} // namespace

std::span<const AgentClass> K_EngineAgentClasses()
{
    return EngineClasses;
}

void K_RegisterAgentClasses(std::span<const AgentClass> classes)
{
    for (const AgentClass& row : classes) {
        if (row.RegisterBehaviors)
            row.RegisterBehaviors();
        gData.ClassMgr->RegisterClass(row.Name, row.Parent, row.Make);
    }
}

void K_ReleaseAgentClasses(std::span<const AgentClass> classes)
{
    for (const AgentClass& row : classes)
        for (ClassBehaviors* behaviors = row.Behaviors; behaviors; behaviors = behaviors->Parent)
            gData.ScriptMgr->FreeEventTable(*behaviors);
}
