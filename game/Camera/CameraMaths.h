#pragma once

#include "Movement/MoveMaths.h"

// What the cameras' sources share. A vector without length has no direction and gives zero.

inline Vec3f Unit(Vec3f v)
{
    return v.Normalize();
}
/// Level, and across the vector. Turning about it lifts the vector.
inline Vec3f SideOf(const Vec3f& v)
{
    return Unit(v.Cross(K_UpAxis));
}
/// Not at all about an axis of zero.
inline Quat TurnAbout(const Vec3f& axis, float angle)
{
    return Quat::SetAxisAngle(angle, axis).Normalize();
}
inline Vec3f TurnedAboutUp(const Vec3f& v, float angle)
{
    return TurnAbout(K_UpAxis, angle).RotateVec3(v);
}

inline Segment SegmentBetween(const Vec3f& from, const Vec3f& to)
{
    Segment segment;
    segment.Set(from, to);
    return segment;
}

// As DampFloat and DampVec3, but no faster than so many units a second.
float DampFloatCapped(float current, float target, float k, float dt, float maxSpeed);
Vec3f DampVec3Capped(const Vec3f& current, const Vec3f& target, float k, float dt, float maxSpeed);

/// A unit direction, kept within so many radians below and above the level.
Vec3f ClampDirPitch(const Vec3f& direction, float maxDepression, float maxElevation);
