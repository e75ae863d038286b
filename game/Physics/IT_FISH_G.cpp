/*
 * Gives the fish a mover that meets volumes, and lists the fish in All from registration until its
 * destructor.
 */
#include "Physics/IT_FISH_G.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

void IT_FISH_G::Init()
{
    Agent_K::Init();
    SetMover(gData.ClassMgr->New<ObjectMove_K>("IT_FishMove_G"));
}

void IT_FISH_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    MovingAgent_K::OnRegisterInGame(game);
    All.Add(*this);
}

void IT_FishMove_G::Init()
{
    ObjectMove_K::Init();
    SetFlag(MoverFlag::MeetsVolumes);
}
