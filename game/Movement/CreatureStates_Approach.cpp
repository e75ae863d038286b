// Ways onto a rope, a perch, a pole, a wall or a bumper. The creature is put there frame by frame, by the time in its
// state, whatever lies in between; the target may move meanwhile.

#include "Movement/CreatureStates_G.h"

namespace {

constexpr float ArcHeight  = 0.8f;  ///< body heights, above the higher end
constexpr float NearEnough = 0.01f;

float ShareOf(float time, float duration)
{
    return duration > 0 ? K_MinFloat(time / duration, 1) : 1;
}
float TimeFor(float way, float speed)
{
    return speed > K_Epsilon ? way / speed : way;
}

}  // namespace

void CreatureStates_G::StartApproach(const Vec3f& target, bool takeSpeed)
{
    if (takeSpeed) {
        Approach.Speed = Velocity.GetNorm();
        SetVelocity({});
    }
    Approach.From = GetPosition();
    Approach.To   = target;
}

void CreatureStates_G::StepApproach(float longestTime)
{
    const float way  = Vec3f::Distance(Approach.From, Approach.To);
    const float time = Approach.Speed * longestTime > way ? way / Approach.Speed : longestTime;
    Teleport(Vec3f::Lerp(Approach.From, Approach.To, ShareOf(StateTime, time)));
}

bool CreatureStates_G::HasApproached() const
{
    return Vec3f::Distance(GetPosition(), Approach.To) < NearEnough;
}

void CreatureStates_G::StartLinearMove(const Vec3f& target)
{
    StartApproach(target, false);
    Approach.Time = TimeFor((target - Approach.From).GetNormXZ(), GetBaseSpeed());
}

void CreatureStates_G::StepLinearMove(const Vec3f& target)
{
    Approach.To = target;
    Teleport(Vec3f::Lerp(Approach.From, target, ShareOf(StateTime, Approach.Time)));
}

float CreatureStates_G::GetArcTop() const
{
    return K_MaxFloat(Approach.From.y, Approach.To.y) + ArcHeight * K_MaxFloat(GetHeight(), 0);
}

void CreatureStates_G::StartRopeArc(const Vec3f& target)
{
    StartApproach(target, false);
    const float meanClimb = GetArcTop() - (Approach.From.y + target.y) / 2;
    Approach.Time         = TimeFor(K_MaxFloat((target - Approach.From).GetNormXZ(), meanClimb), GetBaseSpeed());
}

void CreatureStates_G::StepRopeArc(const Vec3f& target)
{
    Approach.To       = target;
    const float share = ShareOf(StateTime, Approach.Time);
    const float rise  = GetArcTop() - Approach.From.y;
    Vec3f       place = Vec3f::Lerp(Approach.From, target, share);
    if (rise > K_Epsilon) {
        // The parabola y = 1 - x * x, from x = -1 to where it is as high as the target.
        const float end = std::sqrt(K_MaxFloat(1 - (target.y - Approach.From.y) / rise, 0));
        const float x   = std::lerp(-1.0f, end, share);
        place.y         = Approach.From.y + rise * (1 - x * x);
    }
    Teleport(place);
}
