/*
 * Shows the inherited counter without the interest timer, for as long as the running container's
 * volume counts any icons.
 */
#include "Interface/Pages/PageContainer.h"

#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"

bool PageContainer::IsToBeDrawn() const
{
    const MissionTemplate_G* const container = MissionManager_G::Get().FindRunning(MissionType::Container);
    return container && container->GetVolume() && container->GetVolume()->CountIcons() > 0;
}
