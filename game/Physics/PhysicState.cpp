/*
 * Moves a body on by one step of its velocity and spin, and keeps its orientation at unit length.
 */
#include "Physics/PhysicState.h"

void IntegratePosition(PhysicState& state, float dt)
{
    constexpr float leastSpeed = 0.01f, leastSpin = 0.1f;

    if (state.Velocity.GetNorm2() > leastSpeed * leastSpeed)
        state.Position += state.Velocity * dt;
    if (state.Spin.GetNorm2() > leastSpin * leastSpin)
        state.Orientation = IntegrateOrientation(state.Orientation, state.Spin, dt);
    state.Orientation.Normalize();
}

Quat IntegrateOrientation(const Quat& orientation, const Vec3f& spin, float dt)
{
    const float rate = spin.GetNorm();
    // The turn multiplies from the left because the spin is given in world axes.
    return rate > 0 ? Quat::SetAxisAngle(rate * dt, spin / rate) * orientation : orientation;
}
