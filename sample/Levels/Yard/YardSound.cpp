/*
 * Makes the yard's sounds: a creak computed sample by sample from a struck spring, and a tune
 * written out as letters. AddYardSounds puts the creak into the file it is given, while
 * WriteYardSound saves the tune to a folder, so neither needs the other.
 */
#include "Levels/Yard/YardParts.h"

#include "Craft/Synth.h"
#include "Craft/Tune.h"

#include <cmath>

namespace {

/// Dry wood that sticks and slips: knocks that follow each other ever faster, and ring.
writer::Sound MakeCreak()
{
    constexpr float seconds = 0.9f;
    writer::Sound   creak{ .Rate = static_cast<uint32_t>(Synth::Rate) };
    creak.Samples.resize(static_cast<size_t>(seconds * Synth::Rate));
    float phase = 0, place = 0, speed = 0;
    for (float& sample : creak.Samples) {
        const float share = static_cast<float>(&sample - creak.Samples.data()) / static_cast<float>(creak.Samples.size());
        // Knocks come at 45 a second at first, about 93 midway and 24 at the end. The sum stays
        // above 20, so the phase only rises.
        phase += (45 + 70 * std::sin(K_Pi * share) + 25 * std::sin(share * 23)) / Synth::Rate;
        const bool slips = phase >= 1;
        phase -= slips ? 1 : 0;
        speed += (slips ? 0.22f : 0) - place * 0.055f - speed * 0.035f;  // a spring that rings at 800 tones a second
        // Moves by the speed just changed: with the old one, the ringing would grow instead of
        // dying away.
        place += speed;
        sample = place * std::sin(K_Pi * share) * 0.8f;
    }
    return creak;
}

}  // namespace

void AddYardSounds(writer::BigFile& file)
{
    writer::AddSound(file, "YARD_CREAK", MakeCreak());
}

bool WriteYardSound(const std::string& folder)
{
    return SaveTune(folder, "YARD",
                    PlayTune({ .Melody    = "G-A B-d | e-d B-G | A-B A-F | G-- D-- | G-A B-d | e-g e-d | c-B A-F | G-- ... |"
                                            "d-e f-e | d-B G-B | c-d e-c | d-- B-- | e-d c-B | A-B c-e | d-B A-F | G-- ... |",
                               .Chords    = "GCFG GCFG DGCG CADG",
                               .Eighth    = 0.24f,
                               .Transpose = 2 }));
}
