/*
 * Limits how fast damped camera values move and how steeply a direction points.
 */
#include "Camera/CameraMaths.h"

float DampFloatCapped(float current, float target, float k, float dt, float maxSpeed)
{
    return K_Clamp(DampFloat(current, target, k, dt), current - maxSpeed * dt, current + maxSpeed * dt);
}

Vec3f DampVec3Capped(const Vec3f& current, const Vec3f& target, float k, float dt, float maxSpeed)
{
    // The step is shortened as a whole, so a capped move keeps its direction.
    Vec3f step = DampVec3(current, target, k, dt) - current;
    step.ClampNormMax(maxSpeed * dt);
    return current + step;
}

Vec3f ClampDirPitch(const Vec3f& direction, float maxDepression, float maxElevation)
{
    constexpr float vertical = 0.999999f;

    // Negative when looking down, so its tangent below keeps the sign: a depression of 0.5 gives
    // about -0.55.
    const float limit = direction.y > 0 ? maxElevation : -maxDepression;
    if (std::abs(direction.y) > vertical)
        return { 1, std::tan(limit), 0 };
    if (std::atan2(std::abs(direction.y), direction.GetNormXZ()) <= std::abs(limit))
        return direction;
    return Unit(FlatDirection(direction) + K_UpAxis * std::tan(limit));
}
