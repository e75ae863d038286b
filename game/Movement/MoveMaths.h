#pragma once

#include "Base/Maths_K.h"

// Directions of creatures, which mostly live in the ground plane.

constexpr Vec3f Flat(const Vec3f& v)
{
    return { v.x, 0, v.z };
}

/// Unit; zero for a vector that points nowhere but up or down.
inline Vec3f FlatDirection(Vec3f v)
{
    return v.SafeNormalizeXZ() ? v : Vec3f{};
}

/// Radians about the up axis that turn one direction into the other, by the shorter way. Positive from +Z to +X.
inline float YawBetween(const Vec3f& from, const Vec3f& to)
{
    return std::atan2(from.z * to.x - from.x * to.z, from.x * to.x + from.z * to.z);
}

/// A direction on its way to another one, turned by at most so many radians. Unit.
inline Vec3f TurnedTowards(const Vec3f& from, const Vec3f& to, float maxAngle)
{
    // Of all the ways to the opposite direction, only the one about the up axis stays on the ground.
    const bool isOpposite = from.DotProduct(to) < 0 && from.Cross(to).GetNorm2() < 1e-4f;
    Quat       turn       = isOpposite ? Quat::SetAxisAngle(K_Pi, K_UpAxis) : Quat::FromTo(from, to);
    turn.ClampAngle(K_MaxFloat(maxAngle, 0));
    return turn.RotateVec3(from).Normalize();
}

/// For divisors that come from data, and are 0 until these are read.
constexpr float DivideOr(float value, float divisor, float otherwise)
{
    return divisor >= K_Epsilon ? value / divisor : otherwise;
}

/// A damping factor that comes from data: below 1 the gap would grow.
constexpr float ToDampingFactor(float k)
{
    return K_MaxFloat(k, 1);
}
