#include "Craft/Tune.h"

#include "Craft/Synth.h"

#include "Base/Maths_K.h"

#include <cmath>
#include <string>
#include <utility>

namespace {

constexpr int BarLength = 6, Octave = 7;

/// Counts the white keys from the middle c.
int StepOf(char letter)
{
    return static_cast<int>(std::string_view("CDEFGABcdefgab").find(letter));
}

float PitchOfStep(int step, int octaves, const Tune& tune)
{
    constexpr int middleC = 60, halfTones[Octave] = { 0, 2, 4, 5, 7, 9, 11 };
    return PitchOf(middleC + 12 * (step / Octave + octaves) + halfTones[step % Octave] + tune.Transpose);
}

std::string WithoutBars(std::string_view text)
{
    std::string letters(text);
    std::erase_if(letters, [](char letter) { return letter == ' ' || letter == '|'; });
    return letters;
}

void PlayMelody(Synth& synth, const Tune& tune, std::string_view notes, float start)
{
    for (size_t i = 0; i < notes.size(); ++i) {
        if (StepOf(notes[i]) < 0)
            continue;
        const size_t end    = std::min(notes.find_first_not_of('-', i + 1), notes.size());
        const float  length = static_cast<float>(end - i + 1) * tune.Eighth, pitch = PitchOfStep(StepOf(notes[i]), 0, tune);
        synth.At(start + static_cast<float>(i) * tune.Eighth);
        switch (tune.Lead) {
        case Tune::Voice::Whistle: synth.Tone(length * 1.3f, pitch, pitch, 0.26f, 0.12f).Hiss(0.05f, pitch * 2, pitch * 2, 0.02f); break;
        case Tune::Voice::Fiddle:
            synth.Tone(length, pitch, pitch, 0.13f, 0.7f).Tone(length, pitch * 1.004f, pitch * 1.004f, 0.1f, 0.5f);
            break;
        case Tune::Voice::Bells: synth.Bell(length + 1.2f, pitch, 0.25f); break;
        }
    }
}

void PlayBar(Synth& synth, const Tune& tune, int root, float start)
{
    constexpr int ripple[BarLength] = { 0, 4, 7, 9, 7, 4 };
    constexpr int lowest            = 5;  // the a: small loudspeakers lose what is deeper
    const float   bass              = PitchOfStep(root, root < lowest ? -1 : -2, tune);
    synth.At(start).Tone(BarLength * tune.Eighth * 1.2f, bass, bass, 0.22f, 0.35f);
    for (int i = 0; i < BarLength; ++i) {
        const float pitch = PitchOfStep(root + ripple[i], -1, tune);
        synth.At(start + static_cast<float>(i) * tune.Eighth).Tone(0.9f, pitch, pitch, i % 3 == 0 ? 0.11f : 0.075f, 0.25f);
        if (tune.Drums)
            i % 3 == 0 ? synth.Tone(0.14f, 130, 60, 0.3f) : synth.Hiss(0.04f, 2500, 1800, 0.05f);
    }
}

/// How loud it seems, in decibels of full scale: ears hardly hear what is low, and prefer what is bright (ITU-R BS.1770).
float MeasureLoudness(const writer::Sound& music)
{
    struct Filter {
        double B0, B1, B2, A1, A2;
        double X1 = 0, X2 = 0, Y1 = 0, Y2 = 0;

        double Pass(double x)
        {
            const double y = B0 * x + B1 * X1 + B2 * X2 - A1 * Y1 - A2 * Y2;
            X2             = std::exchange(X1, x);
            Y2             = std::exchange(Y1, y);
            return y;
        }
    };
    const auto slopeAt = [&](double pitch) { return std::tan(K_Pi * pitch / music.Rate); };
    // Above 1,700 tones a second it gains 4 dB, below 40 it fades.
    constexpr double sharpness = 0.7072, gain = 1.585, middleGain = 1.259, lowSharpness = 0.5003;
    const double     high = slopeAt(1682), highNorm = 1 + high / sharpness + high * high;
    const double     low = slopeAt(38.1), lowNorm = 1 + low / lowSharpness + low * low;
    const Filter     shelf{ (gain + middleGain * high / sharpness + high * high) / highNorm, 2 * (high * high - gain) / highNorm,
                        (gain - middleGain * high / sharpness + high * high) / highNorm, 2 * (high * high - 1) / highNorm,
                        (1 - high / sharpness + high * high) / highNorm };
    const Filter     pass{ 1, -2, 1, 2 * (low * low - 1) / lowNorm, (1 - low / lowSharpness + low * low) / lowNorm };

    const auto channels = static_cast<size_t>(music.Channels);
    double     power    = 0;
    for (size_t channel = 0; channel < channels; ++channel) {
        Filter ear = shelf, floor = pass;
        for (size_t i = channel; i < music.Samples.size(); i += channels) {
            const double heard = floor.Pass(ear.Pass(music.Samples[i]));
            power += heard * heard;
        }
    }
    const double sides = music.Channels == 1 ? 2 : 1;  // one channel is heard on both
    return static_cast<float>(10 * std::log10(sides * power / (static_cast<double>(music.Samples.size()) / music.Channels)) - 0.7);
}

}  // namespace

writer::Sound PlayTune(const Tune& tune)
{
    const std::string notes = WithoutBars(tune.Melody), chords = WithoutBars(tune.Chords);
    const float       bar = BarLength * tune.Eighth, round = bar * static_cast<float>(chords.size());

    Synth lead, harp;
    PlayMelody(lead, tune, notes, 0);
    PlayMelody(lead, tune, std::string_view(notes).substr(notes.size() / 2), round * 1.5f);
    for (size_t i = 0; i < 2 * chords.size(); ++i)
        PlayBar(harp, tune, StepOf(chords[i % chords.size()]), bar * static_cast<float>(i));

    // They sit a little apart, and each comes back from the other side of the room.
    const std::vector<float> left = harp.Loop(2 * round).Samples, right = lead.Loop(2 * round).Samples;
    const auto               echo = static_cast<size_t>(1.5f * tune.Eighth * Synth::Rate);
    writer::Sound            music{ .Rate = static_cast<uint32_t>(Synth::Rate), .Channels = 2, .Loops = true };
    for (size_t i = 0; i < left.size(); ++i) {
        const size_t before = (i + left.size() - echo) % left.size();
        music.Samples.push_back(0.55f * left[i] + 0.4f * right[i] + 0.14f * right[before]);
        music.Samples.push_back(0.4f * left[i] + 0.55f * right[i] + 0.14f * left[before]);
    }
    return music;
}

bool SaveTune(const std::string& folder, const std::string& name, writer::Sound music)
{
    constexpr float loudness = -22;

    const float factor = std::pow(10.0f, (loudness - MeasureLoudness(music)) / 20);
    for (float& sample : music.Samples)
        sample *= factor;
    return writer::SaveMusic(folder + "/MUSIC/" + name + ".WAV", music);
}
