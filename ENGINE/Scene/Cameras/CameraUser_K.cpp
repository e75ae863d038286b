/*
 * Keeps a pad and a viewport for a free camera and lets its far plane be pulled in.
 */
#include "Scene/Cameras/CameraUser_K.h"

#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Services/InputPlatForm_K.h"

void CameraUser_K::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Cameras);
    PadIndex = ViewportIndex = 0;
}

void CameraUser_K::PullFar(float amount)
{
    constexpr float least = 10;
    if (ViewportIndex < 0 || ViewportIndex >= gData.MainRdr->GetSplitCount() || PadIndex >= gData.InputMgr->GetDeviceCount())
        return;
    Camera_K* const camera = gData.MainRdr->GetViewport(ViewportIndex).GetCamera();
    // Takes off a tenth of the amount: 100 less 50 gives 95. At 12 less 20 only 10 would remain,
    // so nothing changes.
    if (camera && camera->GetFar() - amount / 10 > least)
        camera->SetFar(camera->GetFar() - amount / 10);
}
