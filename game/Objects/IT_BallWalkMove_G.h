// STAND-IN
#pragma once

/// Rolls a ball that a player walks on.
class IT_BallWalkMove_G {
public:
    // Seconds left of each bonus.
    float BrakeTime = 0, SlideTime = 0, BoostTime = 0;
};
