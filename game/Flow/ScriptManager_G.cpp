#include "Flow/ScriptManager_G.h"

#include "Agents/AgentClasses_K.h"
#include "Creatures/Stroller_G.h"
#include "Scenery/NearbyPart_G.h"

namespace {

constexpr AgentClass GameClasses[] = {
    K_AgentClass<NearbyPart_G>("NearbyPart_G", "VolumeAgent_K"),
    K_AgentClass<Stroller_G>("HERO", "LodAgent_K"),  // characters get the class that is named like them
};

}  // namespace

ScriptManager_G::~ScriptManager_G()
{
    K_ReleaseAgentClasses(GameClasses);
}

void ScriptManager_G::Init()
{
    ABC_ScriptManager::Init();
    K_RegisterAgentClasses(GameClasses);
}

void ScriptManager_G::ReleaseEngineClassTables()
{
    K_ReleaseAgentClasses(GameClasses);
    ABC_ScriptManager::ReleaseEngineClassTables();
}
