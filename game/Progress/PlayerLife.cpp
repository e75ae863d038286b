/*
 * Fills the hero's life, takes off the tries and then tells the missions.
 */
#include "Progress/PlayerLife.h"

#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"

bool PlayerLife::Respawn(int tries)
{
    Life = MaxLife;
    Tries -= tries;
    ScriptMgr().MissionMgr->NotifyPlayerRespawn();
    return IsDead();
}
