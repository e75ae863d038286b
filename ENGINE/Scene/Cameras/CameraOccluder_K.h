#pragma once

#include "Kernel/Manipulator_K.h"

/// Once a viewport's camera stands: works out what it sees.
class CameraOccluder_K final : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override;

    int ViewportIndex = -1;
};
