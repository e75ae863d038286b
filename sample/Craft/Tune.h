#pragma once

#include "Writer/Sound.h"

#include <string_view>

/// A round of music in six-eight, as they play it on the moor: a melody, and a harp that follows its chords.
struct Tune {
    enum class Voice { Whistle, Fiddle, Bells };

    /// An eighth for each letter: C to B, c to b an octave higher. '-' holds a note, '.' rests; bars and blanks are for the eye.
    std::string_view Melody;
    /// The lowest note of each bar's chord, which keeps to the white keys.
    std::string_view Chords;
    float            Eighth    = 0.22f;  ///< seconds
    int              Transpose = 0;      ///< half tones
    Voice            Lead      = Voice::Whistle;
    bool             Drums     = false;
};

/// Twice through: the second time the melody rests for half of it. Two channels, and without a seam.
writer::Sound PlayTune(const Tune& tune);

/// As loud as all other music. False when it can't be written below the data folder.
bool SaveTune(const std::string& folder, const std::string& name, writer::Sound music);
