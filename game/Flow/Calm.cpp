#include "Flow/Calm.h"

#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"

bool IsQueueIdle()
{
    return !gData.Cons->IsHeld() && gData.Cons->GetPendingCommandCount() == 0;
}

bool IsSceneAtWork()
{
    return ScriptMgr().IsCutSceneRunning || IsCutscenePlaying() || !IsQueueIdle();
}

bool CanHeActNow()
{
    const CreaturesMove_G* const hero = GetHeroMover();
    return hero && !hero->HasStateFlags(StateFlag::NoControl) && !ScriptMgr().IsGameplayBlocked() && IsQueueIdle();
}
