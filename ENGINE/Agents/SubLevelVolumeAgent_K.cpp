#include "Agents/SubLevelVolumeAgent_K.h"

#include "Agents/Game_K.h"

ClassBehaviors SubLevelVolumeAgent_K::ClassTable{ &VolumeAgent_K::ClassTable };

int SubLevelVolumeAgent_K::ActivateVolume(HandleTo<Agent_K> agent)
{
    return Game ? Game->FindPlayerIndex(agent) : -1;
}
