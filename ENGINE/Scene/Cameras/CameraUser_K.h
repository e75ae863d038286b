#pragma once

#include "Kernel/Manipulator_K.h"

/// The free camera that a user steers over a viewport. The engine's own stands still; games bring a better one.
class CameraUser_K : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override {}

    /// Brings the end of the view nearer, as long as more than ten metres remain.
    void PullFar(float amount);

    int PadIndex      = 0;
    int ViewportIndex = 0;
};
