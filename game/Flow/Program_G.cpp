#include "Flow/Program_G.h"

#include "Agents/ABC_ScriptManager.h"
#include "Agents/AgentClasses_K.h"
#include "Creatures/Stroller_G.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Scenery/NearbyPart_G.h"
#include "Services/ScriptInputManager_K.h"

namespace {

constexpr AgentClass WalkClasses[] = {
    K_AgentClass<NearbyPart_G>("NearbyPart_G", "VolumeAgent_K"),
    K_AgentClass<Stroller_G>("HERO", "LodAgent_K"),
};

// STAND-IN
class WalkScripts : public ABC_ScriptManager {
public:
    ~WalkScripts() override { K_ReleaseAgentClasses(WalkClasses); }
    void Init() override
    {
        ABC_ScriptManager::Init();
        K_RegisterAgentClasses(WalkClasses);
    }
};

}  // namespace

void Program_G::SetProductInfo()
{
    WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor");
}

void Program_G::StartGame()
{
    gData.ScriptInputMgr = new ScriptInputManager_K;
    gData.ScriptMgr      = new WalkScripts;
}
