/*
 * Turns a list of leaps into one animation of position keys, rotation keys and sound messages.
 * Each leap begins where the one before it ended, and a running time is carried along with that
 * place.
 */
#include "Levels/Yard/Leaps.h"

#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"

#include <numeric>

namespace {

float GetDuration(const std::vector<Leap>& leaps)
{
    return std::accumulate(leaps.begin(), leaps.end(), 0.0f, [](float time, const Leap& leap) { return time + leap.Rest + leap.Time; });
}

}  // namespace

writer::AnimFrame Hop(Vec3f from, const std::vector<Leap>& leaps)
{
    constexpr int   steps  = 16;
    constexpr float moment = 0.01f, nose = 0.5f;

    writer::AnimFrame way{ .Duration = GetDuration(leaps) + moment, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    float             time = 0;
    way.Position.push_back({ 0, from });
    for (const Leap& leap : leaps) {
        const float heading = HeadingOf(leap.To - from);
        if (leap.Rest > 0) {
            // Holds him still until just before the leap; without this key he would drift through
            // the rest.
            way.Position.push_back({ time + leap.Rest - moment, from });
            time += leap.Rest;
        }
        if (!leap.Sound.empty())
            way.Messages.push_back(SoundKey(time, leap.Sound));
        for (int step = 0; step <= steps; ++step) {
            // Starts a moment late, so that this first key doesn't share its time with the last
            // key of the leap before.
            const float share = static_cast<float>(step) / steps, now = time + moment + (leap.Time - moment) * share;
            // A parabola over the straight way: 0 at both ends, and at share 0.5 it is 4 * Height
            // * 0.25, which is Height.
            way.Position.push_back({ now, Vec3f::Lerp(from, leap.To, share) + K_UpAxis * (4 * leap.Height * share * (1 - share)) });
            const float pitch =
                leap.Somersaults > 0 ? 2 * K_Pi * static_cast<float>(leap.Somersaults) * share : -nose * std::sin(2 * K_Pi * share);
            way.Rotation.push_back({ now, TurnedTo(heading) * Quat::SetAxisAngle(pitch, { 1, 0, 0 }) });
        }
        time += leap.Time;
        if (!leap.Landing.empty())
            way.Messages.push_back(SoundKey(time - moment, leap.Landing));
        from = leap.To;
    }
    return way;
}
