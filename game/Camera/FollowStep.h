#pragma once

#include "Camera/CameraTargetFrame.h"

#include <vector>

class SeadZone_K;
class Viewport_K;
struct CameraShot;

/// What all steps of one frame of the follow camera work with.
struct FollowStep {
    SeadZone_K&       Zone;
    const Viewport_K& Viewport;
    const CameraShot& Shot;  ///< the last frame's, until its eye and target are damped
    float             Dt;
    bool              Reset;  ///< damped values take their targets at once

    CameraTargetFrame    Frame{};
    Vec3f                Centre{};   ///< that the eye circles: offsets count from here
    std::vector<Node_K*> Entered{};  ///< small things that the eye may be in: no query finds them
};
