/*
 * Reports arrivals to the mission manager, as player, enemy or object in that order of precedence,
 * and departures for players only.
 */
#include "Volumes/EndMissionVolumeAgent_G.h"

#include "Missions/MissionManager_G.h"
#include "Volumes/Visitors.h"

void EndMissionVolumeAgent_G::DelayedStart(HandleTo<Agent_K> agent)
{
    // The kind tests below read the agent, so an empty handle is reported to nobody.
    if (!agent)
        return;
    MissionManager_G& missions = MissionManager_G::Get();
    if (agent->Kind.Has(AgentKind::Player))
        missions.NotifyVolumeEntered(*this, agent);
    else if (agent->Kind.Has(AgentKind::Enemy))
        missions.NotifyVolumeEnteredByEnemy(*this, agent);
    else
        missions.NotifyVolumeEnteredByObject(*this, agent);
}

void EndMissionVolumeAgent_G::OnLeave(HandleTo<Agent_K> agent)
{
    VolumeDelayedStart_G::OnLeave(agent);
    if (IsOfKind(agent, AgentKind::Player))
        MissionManager_G::Get().NotifyVolumeLeft(*this, agent);
}
