#include "Craft/Synth.h"

#include "Craft/Noise.h"

#include <cmath>

namespace {

float DiesAway(float share)
{
    return Smooth(0, 0.03f, share) * (1 - share) * (1 - share);
}

float ComesAndGoes(float share)
{
    return std::sin(K_Pi * share);
}

}  // namespace

template <class Voice>
Synth& Synth::Add(float length, Voice voice)
{
    const auto count = static_cast<size_t>(length * Rate);
    Samples.resize(std::max(Samples.size(), Start + count));
    for (size_t i = 0; i < count; ++i)
        Samples[Start + i] += voice(static_cast<float>(i) / static_cast<float>(count));
    return *this;
}

Synth& Synth::At(float time)
{
    Start = static_cast<size_t>(time * Rate);
    return *this;
}

Synth& Synth::Tone(float length, float from, float to, float loudness, float brightness)
{
    return Add(length, [=, phase = 0.0f](float share) mutable {
        phase = std::fmod(phase + 2 * K_Pi * from * std::pow(to / from, share) / Rate, 2 * K_Pi);
        return std::sin(phase + 2 * brightness * std::sin(phase)) * DiesAway(share) * loudness;
    });
}

Synth& Synth::Bell(float length, float pitch, float loudness)
{
    Tone(length, pitch, pitch, loudness * 0.7f).Tone(length * 0.6f, pitch * 2, pitch * 2, loudness * 0.2f);
    return Tone(length * 0.25f, pitch * 2.76f, pitch * 2.76f, loudness * 0.15f);
}

Synth& Synth::AddNoise(float length, float from, float to, float loudness, float (*swell)(float))
{
    return Add(length, [=, i = static_cast<int>(Start), low = 0.0f, band = 0.0f](float share) mutable {
        const float reach = std::min(2 * K_Pi * from * std::pow(to / from, share) / Rate, 1.0f);
        low += reach * band;
        band += reach * (2 * Random(++i, 0, 11) - 1 - low - 0.9f * band);
        return band / std::sqrt(reach) * 0.7f * swell(share) * loudness;
    });
}

Synth& Synth::Hiss(float length, float from, float to, float loudness)
{
    return AddNoise(length, from, to, loudness, DiesAway);
}

Synth& Synth::Whoosh(float length, float from, float to, float loudness)
{
    return AddNoise(length, from, to, loudness, ComesAndGoes);
}

writer::Sound Synth::Once() const
{
    writer::Sound sound{ .Rate = static_cast<uint32_t>(Rate), .Samples = Samples };
    for (float& sample : sound.Samples)
        sample = std::tanh(sample);  // many voices at once don't crack
    return sound;
}

writer::Sound Synth::Loop(float length) const
{
    Synth round;
    round.Samples.resize(static_cast<size_t>(length * Rate));
    for (size_t i = 0; i < Samples.size(); ++i)
        round.Samples[i % round.Samples.size()] += Samples[i];
    writer::Sound sound = round.Once();
    sound.Loops         = true;
    return sound;
}

float PitchOf(int key)
{
    return 440 * std::exp2(static_cast<float>(key - 69) / 12);
}
