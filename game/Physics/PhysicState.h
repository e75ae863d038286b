#pragma once

#include "Base/Maths_K.h"

/// Where a rigid body is and how it moves, in the world. Metres, seconds and radians.
struct PhysicState {
    Vec3f ToWorld(const Vec3f& point) const { return Position + Orientation.RotateVec3(point); }
    Vec3f ToBody(const Vec3f& point) const { return Orientation.Conjugate().RotateVec3(point - Position); }
    Vec3f GetPointVelocity(const Vec3f& point) const { return Velocity + Spin.Cross(point - Position); }

    Quat  Orientation;
    Vec3f Position;  ///< of the centre of mass, which is the origin of the body's node
    Vec3f Velocity;
    Vec3f Spin;
    Vec3f Acceleration;
    Vec3f SpinAcceleration;
};

/// A body that hardly moves or turns stays as it is, so that what lies still doesn't drift.
void IntegratePosition(PhysicState& state, float dt);
Quat IntegrateOrientation(const Quat& orientation, const Vec3f& spin, float dt);

constexpr Vec4f SphereAt(const Vec3f& centre, float radius)
{
    return { centre.x, centre.y, centre.z, radius };
}
