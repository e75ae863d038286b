#pragma once

#include "Camera/CameraCommand.h"
#include "Camera/CameraPad.h"

#include <optional>

/// The picture that the camera takes: what it was told, and how far it has got. Each mode takes it over from the one before.
struct CameraShot {
    CameraOrder   Mode = CameraOrder::FollowPlayer;
    CameraCommand Command;  ///< of the last mode
    CameraPadLook PadLook;
    bool          UseLookDir = false;  ///< for one frame of a chase, that of the command
    bool          FlatTarget = false;  ///< a chase doesn't even out jumps

    bool IsPlaced() const
    {
        return (Mode >= CameraOrder::Focus && Mode <= CameraOrder::Forced) || Mode == CameraOrder::EyeAt || Mode == CameraOrder::LookAt;
    }

    Vec3f Eye;  ///< damped, and without the shake
    Vec3f Target;
    Vec3f WantedEye;  ///< of the placed modes and of chases
    Vec3f WantedTarget;
    float Fov = K_Pi / 2;

    bool                 BeginsAnew = true;       ///< whom it follows is shown without a glide
    std::optional<Vec3f> FirstView;               ///< then: the direction, instead of his own
    bool                 CutOnModeChange = true;  ///< so are placed shots
    float                ProbeLift       = 0;     ///< how much a search for a free side rises, for each unit of its reach
};
