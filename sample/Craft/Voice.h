#pragma once

#include "Writer/Sound.h"

#include <string_view>

// What the animals say, and the hero's feet. All of it is computed.

struct Throat {
    float Tone;     ///< at rest, in waves a second
    float Size;     ///< of the mouth: 1 is a man's, and less is brighter
    float Singing;  ///< by what share the tone goes up and down
};
/// The tune and the vowels of a text, in no language. It ends in silence, when the text has been read.
writer::Sound MakeBabble(std::string_view text, const Throat& throat);

writer::Sound MakeGreeting();  ///< "Hello!", as small animals say it
writer::Sound MakeSqueak();
writer::Sound MakeBirdCall();
writer::Sound MakeSoftLanding();
