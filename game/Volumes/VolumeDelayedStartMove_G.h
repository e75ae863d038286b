#pragma once

#include "Kernel/Manipulator_K.h"

class VolumeDelayedStart_G;

/// Runs while its volume waits for a player to land.
class VolumeDelayedStartMove_G : public Manipulator_K {
public:
    void Update(float dt) override;

    HandleTo<VolumeDelayedStart_G> Owner;
};
