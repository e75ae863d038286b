/*
 * Binds a manipulator to the viewport that ViewportIndex names. The world and the camera node are
 * reached through GetViewport, so the range check sits in one place.
 */
#include "Scene/CameraEngine_K.h"

#include "Agents/Game_K.h"
#include "Agents/LodMove_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"

void CameraEngine_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Cameras);
}

bool CameraEngine_K::MarkUsed()
{
    // Follow and Game are marked only once the base has answered true.
    if (!Manipulator_K::MarkUsed())
        return false;
    if (Follow)
        Follow->MarkUsed();
    if (Game)
        Game->MarkUsed();
    return true;
}

void CameraEngine_K::OnActivate()
{
    if (Viewport_K* viewport = GetViewport())
        viewport->UpdateProjection();
}

Viewport_K* CameraEngine_K::GetViewport() const
{
    // An index out of range, such as -1, gives null, which the callers here test before they go
    // on.
    return ViewportIndex >= 0 && ViewportIndex < Renderer_K::ViewportCount ? &gData.MainRdr->GetViewport(ViewportIndex) : nullptr;
}

World_K* CameraEngine_K::GetViewportWorld() const
{
    const Viewport_K* const viewport = GetViewport();
    return viewport ? viewport->World.Get() : nullptr;
}

Node_K* CameraEngine_K::GetViewportCamera() const
{
    const Viewport_K* const viewport = GetViewport();
    return viewport ? viewport->Camera.Get() : nullptr;
}
