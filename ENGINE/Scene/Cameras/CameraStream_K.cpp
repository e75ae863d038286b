/*
 * Looks up the game to which a viewport's world belongs and passes it the world position of the
 * viewport's camera.
 */
#include "Scene/Cameras/CameraStream_K.h"

#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"

void CameraStream_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::CameraStream);
    // Out of range on purpose: Update returns at once until a viewport is set.
    ViewportIndex = -1;
}

void CameraStream_K::Update(float dt)
{
    if (ViewportIndex < 0 || ViewportIndex >= gData.MainRdr->GetSplitCount())
        return;
    const Viewport_K& viewport = gData.MainRdr->GetViewport(ViewportIndex);
    Game_K* const     game     = gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(viewport.World));
    if (const Node_K* camera = viewport.Camera.Get(); camera && game)
        game->CheckEndOfStream(camera->GetWorldPosition());
}
