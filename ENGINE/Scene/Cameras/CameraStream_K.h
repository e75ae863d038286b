#pragma once

#include "Kernel/Manipulator_K.h"

/// Tells a viewport's game where its camera is, for whoever waits for the parts of the world around it.
class CameraStream_K final : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override;

    int ViewportIndex = -1;
};
