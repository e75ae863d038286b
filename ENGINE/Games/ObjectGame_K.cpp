/*
 * Ties a manager to one game, and switches the manipulators of that game's world on and off
 * together with the manager.
 */
#include "Games/ObjectGame_K.h"

#include "Games/Game_K.h"
#include "Scene/World_K.h"

void ObjectGame_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::GameManagers);
    ViewportCount = 0;
    FirstViewport = -1;
    // An owner set before Init is lost here, so SetOwnerHandle has to come after it.
    Game          = {};
}

void ObjectGame_K::OnActivate()
{
    if (World_K* world = Game ? Game->GetWorld() : nullptr)
        world->ActivateManipulators();
}

void ObjectGame_K::OnDeactivate()
{
    if (World_K* world = Game ? Game->GetWorld() : nullptr)
        world->DeactivateManipulators();
}
