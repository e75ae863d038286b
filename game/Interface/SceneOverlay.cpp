/*
 * Joins the game's world, if it has one, and activates either way.
 */
#include "Interface/SceneOverlay.h"

#include "Games/Game_K.h"
#include "Scene/World_K.h"

void SceneOverlay::Start(Game_K& game)
{
    if (World_K* const world = game.GetWorld())
        world->AddManipulator(this);
    Activate();
}
