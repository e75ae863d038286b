#pragma once

#include "game/Playing.h"

/// Holds the stick for a direction of the world, however the camera swings.
inline void Push(Pilot& pilot, const Vec3f& direction, float seconds, const std::function<void()>& eachFrame = {})
{
    for (const float end = pilot.GetTime() + seconds; pilot.GetTime() < end; pilot.RunFrame()) {
        pilot.Steer(direction);
        if (eachFrame)
            eachFrame();
    }
}
