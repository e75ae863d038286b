/*
 * Init makes the mover that Activate asks later; without one, or without its Follow, activation
 * does nothing.
 */
#include "Camera/CameraAgent_G.h"

#include "Camera/CameraMove_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

void CameraAgent_G::Init()
{
    CameraAgent_K::Init();
    Camera = gData.ClassMgr->New<CameraMove_G>("CameraMove_G");
}

void CameraAgent_G::Activate()
{
    if (Camera && Camera->Follow)
        CameraAgent_K::Activate();
}
