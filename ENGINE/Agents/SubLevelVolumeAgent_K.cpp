/*
 * Answers an entering mover with its player index, and starts no animations.
 */
#include "Agents/SubLevelVolumeAgent_K.h"

#include "Games/Game_K.h"

int SubLevelVolumeAgent_K::ActivateVolume(HandleTo<Agent_K> agent)
{
    return Game ? Game->FindPlayerIndex(agent) : -1;
}
