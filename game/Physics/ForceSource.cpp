/*
 * Works out the force of a push, pull or explosion on one body. The sign of Power picks the
 * falloff, and the flags shape the direction.
 */
#include "Physics/ForceSource.h"

namespace {

constexpr float Touching     = 0.001f;
constexpr float FullReach    = 1;  ///< a push is undiminished so far from a body's skin
constexpr float LeastFalloff = 0.01f;

float GetFalloff(const ForceSource& source, float distance, float bodyRadius)
{
    // A pull falls from about 1.41 at the centre through 1 at half the radius to 0 at its edge.
    if (source.Power < 0)
        return std::sqrt(2 * K_MaxFloat(1 - (distance > 0 ? distance : Touching) / source.Radius, 0));
    const float gap   = distance - bodyRadius - FullReach;
    // With a radius of 10 and a gap of 5 the push is 0.75 of its power.
    const float share = (gap < 0 ? Touching : gap) / source.Radius;
    return 1 - share * share;
}

Vec3f DirectionOf(Vec3f way)
{
    way.SafeNormalize();
    return way;
}

}  // namespace

SourceForce ForceSource::GetForceOn(const Vec4f& body, float mass) const
{
    const Vec3f away     = body.ToVec3() - Position;
    const float distance = away.GetNorm();
    // A magnet's force grows with the mass, so it speeds up light and heavy bodies alike.
    const float strength =
        Power * K_MaxFloat(GetFalloff(*this, distance, body.w), LeastFalloff) * (Flags.Has(ForceFlag::Magnet) ? mass : 1);

    const Vec3f thrown    = Flags.Has(ForceFlag::ThrowsUp) ? Vec3f{ away.x, 2 * away.y + 1, away.z } : away;
    const Vec3f direction = Flags.Has(ForceFlag::Directional) ? Force : DirectionOf(thrown);
    return { direction * strength, Position + DirectionOf(away) * (K_MinFloat(distance, Radius) / 2), std::abs(strength), Flags };
}
