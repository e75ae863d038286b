#pragma once

#include "Writer/Sound.h"

/// Makes a sound of one channel out of simple voices, laid over each other. Times are seconds, pitches tones a second.
/// It is as long as its last voice.
class Synth {
public:
    static constexpr float Rate = 22050;

    /// The voices that follow begin then.
    Synth& At(float time);

    /// Slides from one pitch to another and dies away. Brightness, 0 to 1, leads from a flute to a reed.
    Synth& Tone(float length, float from, float to, float loudness = 0.5f, float brightness = 0);
    /// Something struck that rings on.
    Synth& Bell(float length, float pitch, float loudness = 0.4f);
    /// Noise around a pitch that slides: sudden and dying away, as a step or a splash is.
    Synth& Hiss(float length, float from, float to, float loudness = 0.5f);
    /// The same, coming and going softly, as wind does.
    Synth& Whoosh(float length, float from, float to, float loudness = 0.5f);

    writer::Sound Once() const;
    /// Begins again after so long; what reaches beyond goes on at the beginning.
    writer::Sound Loop(float length) const;

private:
    template <class Voice>
    Synth& Add(float length, Voice voice);
    Synth& AddNoise(float length, float from, float to, float loudness, float (*swell)(float share));

    std::vector<float> Samples;
    size_t             Start = 0;
};

/// The pitch of a key: 69 is the a of the tuning fork, 12 more are an octave.
float PitchOf(int key);
