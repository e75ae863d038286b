/*
 * Gives the agent its DorvauxMove mover at Init, and activates it on registering if the game has
 * at least one player slot.
 */
#include "Creatures/DorvauxAgent.h"

#include "Creatures/DorvauxMove.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

void DorvauxAgent::Init()
{
    MovingAgent_K::Init();
    SetMover(gData.ClassMgr->New<ObjectMove_K>("DorvauxMove"));
}

void DorvauxAgent::OnRegisterInGame(HandleTo<Game_K> game)
{
    MovingAgent_K::OnRegisterInGame(game);
    if (game && game->GetPlayerSlotCount() > 0)
        Activate();
}
