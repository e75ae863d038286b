#pragma once

#include "Camera/CameraFogTracker.h"
#include "Scene/Cameras/CameraUser_K.h"

class Viewport_K;

/// The developer's free camera: flies by the first player's pad, and takes him and the fog along.
/// Its class is registered under the engine's name, "CameraUser_K".
class CameraUser_C : public CameraUser_K {
public:
    void OnActivate() override;
    void Update(float dt) override;

private:
    Viewport_K* GetViewport() const;
    void        Fly(Viewport_K& viewport, float dt);

    CameraFogTracker Fog;
};
