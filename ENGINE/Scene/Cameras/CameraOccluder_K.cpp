/*
 * Brings the projection of one viewport up to date, then hands the world's occluders to its
 * camera.
 */
#include "Scene/Cameras/CameraOccluder_K.h"

#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"

void CameraOccluder_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::CameraOccluder);
    // Update does nothing until a viewport is chosen.
    ViewportIndex = -1;
}

void CameraOccluder_K::Update(float dt)
{
    if (ViewportIndex < 0 || ViewportIndex >= gData.MainRdr->GetSplitCount())
        return;
    Viewport_K& viewport = gData.MainRdr->GetViewport(ViewportIndex);
    viewport.UpdateProjection();
    Camera_K* const      camera = viewport.GetCamera();
    const World_K* const world  = viewport.World.Get();
    if (!camera || !world)
        return;
    // Without an occluder the camera is cleared, or those of an earlier update would stay in
    // force.
    if (const Occluder_K* zone = world->GetOccluder())
        camera->UpdateOccluders(*zone);
    else
        camera->ClearOccluders();
}
