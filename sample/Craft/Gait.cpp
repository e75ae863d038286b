/*
 * Places one foot for any phase of a round: first it stands and is carried back, then it swings
 * forward, and both halves meet in place and speed.
 */
#include "Craft/Gait.h"

#include "Craft/Repertoire.h"

#include <cmath>

Pose::Foot Gait::FootAt(float phase) const
{
    const float half = Speed * Round * Standing / 2;
    Pose::Foot  foot;
    phase = Fraction(phase);
    if (phase < Standing) {  // as fast as the ground, or it would slip
        const float u = phase / Standing;
        foot.Ball.z   = half * (1 - 2 * u);
        foot.Heel     = PushOff * Ease(0.45f, 1, u) - 0.15f * (1 - Ease(0, 0.2f, u));
        foot.Toes     = std::max(foot.Heel, 0.0f);
    } else {
        const float u     = (phase - Standing) / (1 - Standing);
        const float speed = -2 * half * (1 - Standing) / Standing;  // it leaves and meets the ground as it passes
        // A cubic from -half to half with the same speed at both ends. At u = 1 the terms add up
        // to -half + 6 * half - 4 * half = half, and those with speed cancel out.
        foot.Ball.z       = -half + u * (speed + u * (6 * half - 3 * speed + u * (2 * speed - 4 * half)));
        foot.Ball.y       = Lift * std::pow(std::sin(K_Pi * u), 1.5f);
        foot.Heel         = PushOff * (1 - Ease(0.1f, 0.7f, u)) + 0.35f * Bump(0.35f, 0.35f, u) - 0.15f * Ease(0.7f, 1, u);
        foot.Toes         = PushOff * (1 - Ease(0, 0.3f, u));
    }
    foot.Ball.z += Ahead;
    return foot;
}
