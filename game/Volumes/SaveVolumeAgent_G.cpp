#include "Volumes/SaveVolumeAgent_G.h"

#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MissionRecord.h"
#include "Volumes/Visitors.h"

int SaveVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    const GameMgr_G& game = *ScriptMgr().GameMgr;
    WakesInIt             = ScriptMgr().IsGameplayBlocked();
    if (WakesInIt && (!game.HasUnsavedProgress() || PointsWhenAsked == game.Shop.GetBalance()))
        return 0;
    return VolumeDelayedStart_G::ActivateVolume(agent);
}

void SaveVolumeAgent_G::OnStay(HandleTo<Agent_K> agent)
{
    const auto* const mover = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player);
    if (!mover || !IsAskedForBy(*mover))
        return;
    OnLeave(agent);  // he isn't asked again for having stopped
    DelayedStart(agent);
}

void SaveVolumeAgent_G::DelayedStart(HandleTo<Agent_K> agent)
{
    const bool isStory = !IsReplayMode();  // nothing else goes on from a place
    if (!isStory || !IsOfKind(agent, AgentKind::Player) || ScriptMgr().IsGameplayBlocked())
        return;
    PointsWhenAsked = ScriptMgr().GameMgr->Shop.GetBalance();
    gData.Cons->InterpretLine(Lines::AskMenuSave(nullptr, "MENU_SAVE"));
}
