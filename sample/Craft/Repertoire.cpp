/*
 * Offers curves from which poses are composed over time, and files the recorded animations under
 * their numbers. Loop hands its function a phase, Once hands it seconds. Both return the stored
 * animation, so that keys can be added to it; that should happen before Reuse if the other numbers
 * are to have them, too.
 */
#include "Craft/Repertoire.h"

#include "Craft/Noise.h"
#include "Vocabulary/Messages.h"
#include "Vocabulary/Sounds.h"

#include <cmath>

float Wave(float phase)
{
    return std::sin(Tau * phase);
}

float Swell(float phase)
{
    return std::cos(Tau * phase);
}

float Fraction(float value)
{
    // Rounding down keeps negative values in range as well: -0.25 gives 0.75.
    return value - std::floor(value);
}

float Ease(float from, float to, float at)
{
    return Smooth(from, to, at);
}

float Bump(float middle, float halfWidth, float at)
{
    // 1 at the middle, 0 from halfWidth on: around 0.5 with 0.2, 0.6 gives 0.5. It doesn't wrap,
    // so a bump around phase 0 is missing at the end of the round.
    const float u = std::abs(at - middle) / halfWidth;
    return u < 1 ? 0.5f + 0.5f * std::cos(K_Pi * u) : 0;
}

void AddKey(writer::Animation& animation, const writer::Message& key, const std::string& bone)
{
    auto found = std::ranges::find(animation.Bones, bone, &writer::Animation::Bone::Name);
    if (found == animation.Bones.end())
        found = animation.Bones.insert(found, { .Name = bone });
    found->Messages.push_back(key);
}

writer::Message SoundKey(float time, std::string_view sound, float loudness)
{
    return { time, MsgStartSound, sound, SoundInWorld.ToWord(), loudness };
}

writer::Animation& Repertoire::Loop(uint32_t number, float duration, const std::function<Pose(float)>& pose)
{
    return Animations[number] = Player.Record(duration, true, [&](float time) { return pose(time / duration); });
}

writer::Animation& Repertoire::Once(uint32_t number, float duration, const std::function<Pose(float)>& pose)
{
    return Animations[number] = Player.Record(duration, false, pose);
}

writer::Animation& Repertoire::Once(uint32_t number, const PoseTrack& track)
{
    return Animations[number] = Player.Record(track, false);
}

void Repertoire::Reuse(uint32_t number, std::initializer_list<uint32_t> others)
{
    for (const uint32_t other : others)
        Animations[other] = Animations.at(number);
}

void AddFootfalls(writer::Animation& gait)
{
    // The phases are shares of the duration, which must be set already: 1.2 s give 0.036 and 0.636
    // s.
    for (const auto& [foot, phase] : { std::pair{ "RIGHTFOOT", 0.03f }, { "LEFTFOOT", 0.53f } })
        for (const int message : { MsgFootstep, MsgFootprint })
            AddKey(gait, { gait.Duration * phase, message }, foot);
}
