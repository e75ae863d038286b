/*
 * Launch fits a parabola and a decaying ground speed to one flight time; Advance and PullDown then
 * play them frame by frame, so they need a Launch first.
 */
#include "Movement/JumpCurve.h"

#include "Base/Maths_K.h"

#include <utility>

namespace {

constexpr float DecayRate       = 0.1f;  ///< of the speed along the ground, in one time scale
constexpr float LeastLoss       = 0.001f;
constexpr float LeastFlightTime = 0.05f;
constexpr float StoneGravity    = 9.81f;  ///< for a jump that has no length to be timed by

}  // namespace

float JumpCurve::Launch(float height, float length, float speed, float loss, float rise)
{
    height = K_MaxFloat(height, 0);
    if (!(speed > K_Epsilon))
        length = 0;
    float time = length > 0 ? length / speed : 0;
    // Too short a flight is timed as a free rise and fall from the height, never below
    // LeastFlightTime, which keeps the divisions finite.
    if (time < LeastFlightTime)
        time = K_MaxFloat(std::sqrt(8 * height / StoneGravity), LeastFlightTime);

    // A loss of 0 would divide by zero, and 1 would take the logarithm of zero.
    loss       = K_Clamp(loss, LeastLoss, 1 - LeastLoss);
    TimeScale  = time * DecayRate / -std::log(1 - loss);
    StartSpeed = DecayRate * length / loss / TimeScale;
    // Height 2 in 1 second gives gravity 16 and 8 upwards: 8 * 8 / (2 * 16) = 2.
    Gravity    = 8 * height / (time * time);
    Time       = 0;
    HasRisen   = false;
    return (rise + 4 * height) / time;
}

float JumpCurve::GetDecayAt(float time) const
{
    return std::exp(-DecayRate * time / TimeScale);
}

float JumpCurve::Advance(float dt)
{
    const float speed = GetDecayAt(Time) * StartSpeed;
    Time += dt;
    return speed;
}

float JumpCurve::PullDown(float upwards, float dt)
{
    const float share = std::exchange(HasRisen, true) ? 1 : 0.5f;
    return upwards - Gravity * dt * share;
}

float JumpCurve::GetWay(float time) const
{
    return StartSpeed / DecayRate * (GetDecayAt(Time) - GetDecayAt(Time + time));
}
