/*
 * Lists the engine's agent classes in one constant table and runs such tables through two passes.
 * Registering files each row's behaviours and then makes the class known to the class manager by
 * name; releasing walks from each row up the chain of parents and frees the event tables. Both
 * passes take a span, so another table of the same kind can go the same way.
 */
#include "Agents/AgentClasses_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Agents/Breakable_K.h"
#include "Agents/CameraAgent_K.h"
#include "Agents/LodAgent_K.h"
#include "Agents/LodDynAgent_K.h"
#include "Agents/ParticlesAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Agents/SkinAgent_K.h"
#include "Agents/StreamAgent_K.h"
#include "Agents/SubLevelVolumeAgent_K.h"
#include "Kernel/Globals_K.h"

namespace {

// Generated names of agents depend on the order.
constexpr AgentClass EngineClasses[] = {
    K_AgentClass<CameraAgent_K>("CameraAgent_K", "Agent_K"),
    K_AgentClass<Agent_K>("Agent_K", "ABC_Agent"),
    K_AgentClass<StreamAgent_K>("StreamAgent_K", "ABC_Agent"),
    K_AgentClass<AnimatedMsgAgent_K>("AnimatedMsgAgent_K", "Agent_K"),
    K_AgentClass<AnimatedAgent_K>("AnimatedAgent_K", "AnimatedMsgAgent_K"),
    K_AgentClass<LodDynAgent_K>("LodDynAgent_K", "AnimatedAgent_K"),
    K_AgentClass<SkinAgent_K>("SkinAgent_K", "AnimatedAgent_K"),
    K_AgentClass<MovingAgent_K>("MovingAgent_K", "AnimatedAgent_K"),
    K_AgentClass<Throwable_K>("Throwable_K", "MovingAgent_K"),
    K_AgentClass<LodAgent_K>("LodAgent_K", "Throwable_K"),
    K_AgentClass<Breakable_K>("Breakable_K", "Throwable_K"),
    K_AgentClass<RtcAgent_K>("RtcAgent_K", "AnimatedMsgAgent_K"),
    K_AgentClass<VolumeAgent_K>("VolumeAgent_K", "Agent_K"),
    K_AgentClass<SubLevelVolumeAgent_K>("SubLevelVolumeAgent_K", "VolumeAgent_K"),
    K_AgentClass<ParticlesAgent_K>("ParticlesAgent_K", "Agent_K"),
};

}  // namespace

std::span<const AgentClass> K_EngineAgentClasses()
{
    return EngineClasses;
}

void K_RegisterAgentClasses(std::span<const AgentClass> classes)
{
    for (const AgentClass& row : classes) {
        // A row without RegisterBehaviors is still registered below, so it keeps its place in the
        // order.
        if (row.RegisterBehaviors)
            row.RegisterBehaviors();
        gData.ClassMgr->RegisterClass(row.Name, row.Parent, row.Make);
    }
}

void K_ReleaseAgentClasses(std::span<const AgentClass> classes)
{
    // Rows share parents, so one table can come up several times: Breakable_K and LodAgent_K both
    // lead to Throwable_K. The Events check passes over tables that hold nothing.
    for (const AgentClass& row : classes)
        for (ClassBehaviors* behaviors = row.Behaviors; behaviors; behaviors = behaviors->Parent)
            if (behaviors->Events)
                gData.ScriptMgr->FreeEventTable(*behaviors);
}
