#pragma once

#include "Craft/Puppet.h"

/// A way to go: how fast the ground passes, and what share of a round each foot stands.
struct Gait {
    float Speed;      ///< units a second
    float Round;      ///< seconds for a step with each foot
    float Standing;   ///< share of the round
    float Lift;       ///< of a foot that swings forward
    float PushOff;    ///< how far the heel comes up before the foot leaves the ground
    float Ahead = 0;  ///< where the middle of the step lies

    /// A foot that touches the ground at phase 0.
    Pose::Foot FootAt(float phase) const;
};
