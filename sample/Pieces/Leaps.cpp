/*
 * Turns a list of leaps into a single animation of place, turn and sound, and models a small frog.
 * Hop walks the list once with a running time and a running place, so each leap starts where the
 * one before it ended. GetDuration adds up the same rests and flights beforehand.
 */
#include "Pieces/Leaps.h"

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
    // A moment parts keys that would otherwise share one time: a flight's first key lies that much
    // after the last key of the flight before. Each leap must therefore take longer than a moment,
    // and so must a rest that isn't 0.
    constexpr int   steps  = 16;
    constexpr float moment = 0.01f, nose = 0.5f;

    writer::AnimFrame way{ .Duration = GetDuration(leaps) + moment, .AutoStart = false, .PlaysOnce = true, .NeverAgain = true };
    float             time = 0;
    way.Position.push_back({ 0, from });
    for (const Leap& leap : leaps) {
        const float heading = HeadingOf(leap.To - from);
        if (leap.Rest > 0) {
            way.Position.push_back({ time + leap.Rest - moment, from });
            time += leap.Rest;
        }
        if (!leap.Sound.empty())
            way.Messages.push_back(SoundKey(time, leap.Sound));
        for (int step = 0; step <= steps; ++step) {
            const float share = static_cast<float>(step) / steps, now = time + moment + (leap.Time - moment) * share;
            // The added height is 0 at both ends and exactly Height halfway. With a Height of 0.4,
            // a quarter of the way gives 4 * 0.4 * 0.25 * 0.75 = 0.3.
            way.Position.push_back({ now, Vec3f::Lerp(from, leap.To, share) + K_UpAxis * (4 * leap.Height * share * (1 - share)) });
            // Somersaults are whole turns, so the leaper lands upright. Without them it tips by up
            // to half a radian one way, is level at the top, then tips the other way.
            const float pitch =
                leap.Somersaults > 0 ? 2 * K_Pi * static_cast<float>(leap.Somersaults) * share : -nose * std::sin(2 * K_Pi * share);
            way.Rotation.push_back({ now, TurnedTo(heading) * Quat::SetAxisAngle(pitch, { 1, 0, 0 }) });
        }
        time += leap.Time;
        // A moment early, so that it comes before the next leap's own sound when there is no rest
        // between them.
        if (!leap.Landing.empty())
            way.Messages.push_back(SoundKey(time - moment, leap.Landing));
        from = leap.To;
    }
    return way;
}

Shape MakeLittleFrog()
{
    constexpr Vec3f blue{ 0.25f, 0.62f, 0.95f }, belly{ 0.95f, 0.95f, 0.85f }, dark{ 0.05f, 0.05f, 0.08f };

    Shape frog;
    frog.Use("PAINT").Tint(blue, 1).Ball({ 0, 0.03f, -0.004f }, { 0.028f, 0.023f, 0.037f }, 14);
    frog.Ball({ 0, 0.046f, 0.028f }, { 0.027f, 0.014f, 0.023f }, 14);
    frog.Tint(belly, 1)
        .Ball({ 0, 0.026f, 0.017f }, { 0.021f, 0.018f, 0.023f }, 12)
        .Ball({ 0, 0.041f, 0.029f }, { 0.025f, 0.009f, 0.022f }, 12);
    // Each pass ends in the dark tint, so blue has to be set again at its begin.
    for (const float side : { -1.0f, 1.0f }) {
        frog.Tint(blue, 1).Ball({ side * 0.015f, 0.058f, 0.026f }, { 0.0105f, 0.0105f, 0.0105f }, 10);
        frog.Ball({ side * 0.03f, 0.017f, -0.018f }, { 0.012f, 0.015f, 0.024f }, 10);
        frog.Ball({ side * 0.037f, 0.003f, 0.002f }, { 0.012f, 0.003f, 0.02f }, 8);
        frog.Beam({ side * 0.02f, 0.028f, 0.02f }, { side * 0.026f, 0.003f, 0.034f }, 0.005f);
        frog.Ball({ side * 0.027f, 0.003f, 0.038f }, { 0.01f, 0.003f, 0.01f }, 8);
        frog.Tint(belly, 1).Ball({ side * 0.017f, 0.06f, 0.032f }, { 0.0075f, 0.0075f, 0.0065f }, 10);
        frog.Tint(dark, 1).Ball({ side * 0.018f, 0.06f, 0.037f }, { 0.004f, 0.005f, 0.003f }, 8);
    }
    return Unsolid(frog);
}
