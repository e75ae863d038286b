/*
 * Eases a direction towards its target over a fifth of a second, provided that Set is called
 * before Advance in each frame.
 */
#include "Movement/BodyDirection.h"

#include <utility>

namespace {

constexpr float BlendTime = 0.2f;

}  // namespace

void BodyDirection::Set(const Vec3f& direction)
{
    constexpr float noDirection = 0.1f;
    constexpr float same        = 0.01f;
    constexpr float smallJump   = 0.1f;  // cosine

    if (direction.GetNorm() > noDirection)
        IsSet = true;
    if (Vec3f::Distance(direction, Target) > same) {
        // A wide turn is taken at once: with Time at BlendTime, the next Advance goes to Target.
        const bool blends = direction.DotProduct(Target) > smallJump;
        Start             = blends ? Blended : direction;
        Time              = blends ? 0 : BlendTime;
    }
    Target = direction;
}

void BodyDirection::Advance(float dt)
{
    // A frame without Set forgets everything.
    if (!std::exchange(IsSet, false)) {
        *this = {};
        return;
    }
    Time += dt;
    Blended = Time > BlendTime ? Target : Vec3f::Lerp(Start, Target, Time / BlendTime).Normalize();
}
