/*
 * Polls its volume on each update and deactivates itself once nobody is awaited.
 */
#include "Volumes/VolumeDelayedStartMove_G.h"

#include "Volumes/VolumeDelayedStart_G.h"

void VolumeDelayedStartMove_G::Update(float dt)
{
    if (!Owner || !Owner->StartForLandingPlayers())
        Deactivate();
}
