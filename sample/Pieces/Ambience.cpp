/*
 * Computes looping background sounds sample by sample and sets up nodes that start them. Both
 * forms of PutAir end in PutSource, which finds a name and a maker in the table, has the sound
 * made the first time a level asks for it, and lets an animated node send the start message. The
 * makers write into a silent buffer through At, which wraps around its end. They close their loops
 * in different ways: by a cross-fade, by whole numbers of waves, or by a second round over the
 * first.
 */
#include "Pieces/Ambience.h"

#include "Base/EnumTable.h"
#include "Craft/Noise.h"
#include "Craft/Repertoire.h"
#include "Craft/Synth.h"
#include "Vocabulary/Sounds.h"
#include "Writer/Sound.h"

namespace {

constexpr float Rate = Synth::Rate;

// Frames count from 0 and must not be negative, as % would keep the sign. The sound must already
// have its samples: the wrap divides by the number of frames, which is 0 for an empty one.
float& At(writer::Sound& sound, int frame, int side)
{
    const int frames = static_cast<int>(sound.Samples.size()) / sound.Channels;
    return sound.Samples[static_cast<size_t>((frame % frames) * sound.Channels + side)];  // what ends late goes on at the beginning
}

writer::Sound SilenceOf(float seconds, int channels)
{
    writer::Sound sound{ .Rate = static_cast<uint32_t>(Rate), .Channels = channels, .Loops = true };
    // Cut to whole frames before the channels come in, so that the sides never get out of step.
    // The new samples are zero, which the makers that add with += rely on.
    sound.Samples.resize(static_cast<size_t>(seconds * Rate) * static_cast<size_t>(channels));
    return sound;
}

/// Noise whose high tones come and go with the gusts. The two sides blow by themselves.
writer::Sound MakeWind()
{
    constexpr float seconds = 14;

    writer::Sound sound  = SilenceOf(seconds, 2);
    const int     frames = static_cast<int>(seconds * Rate), overlap = static_cast<int>(2 * Rate);
    for (int side = 0; side < sound.Channels; ++side) {
        float low = 0, lower = 0;
        for (int i = 0; i < frames + overlap; ++i) {
            const float u    = static_cast<float>(i % frames) / static_cast<float>(frames);
            const float gust = Cloud(u, 0.3f, 5, 40 + static_cast<uint32_t>(side), 3);
            // Drawn by i and not by i % frames: the two seconds past the end are other noise than
            // the beginning they are mixed with. The gust does wrap, so both swell alike there.
            const float hiss = 2 * Random(i, side, 77) - 1;
            low += (hiss - low) * (0.015f + 0.10f * gust * gust);
            lower += (low - lower) * 0.25f;
            // Its end runs over its beginning, so that the loop has no seam.
            const float in  = std::min(1.0f, static_cast<float>(i) / static_cast<float>(overlap));
            const float out = i < frames ? 1 : 1 - static_cast<float>(i - frames) / static_cast<float>(overlap);
            // Roots, because the powers of two unlike noises add up, not their heights. Halfway
            // through the overlap both weigh 0.71, and 0.5 + 0.5 keeps the loudness even.
            At(sound, i, side) += lower * (0.15f + 1.1f * gust * gust) * std::sqrt(std::min(in, out));
        }
    }
    return sound;
}

struct Chirp {
    float Start, Length;   ///< seconds
    float From, To, Bend;  ///< tones a second; in the middle it lies higher by the last one
    float Loudness;
};

// Adds to what is there, so chirps may overlap each other and the noise below them. With one
// channel, only the share of side 0 is heard, and a pan of 0 gives it in full.
void AddChirp(writer::Sound& sound, float at, float pan, const Chirp& chirp)
{
    float     phase  = 0;
    const int frames = static_cast<int>(chirp.Length * Rate);
    for (int i = 0; i < frames; ++i) {
        const float t    = static_cast<float>(i) / static_cast<float>(frames);
        const float tone = std::lerp(chirp.From, chirp.To, t) + chirp.Bend * std::sin(K_Pi * t);
        // The phase is summed up step by step, since the tone changes on the way. From 4200 to
        // 5200 with a bend of 500, the middle lies at 4700 + 500 = 5200.
        phase += 2 * K_Pi * tone / Rate;
        const float swell = std::pow(std::sin(K_Pi * t), 0.7f) * chirp.Loudness;
        const float value = (std::sin(phase) + 0.15f * std::sin(2 * phase)) * swell;
        for (int side = 0; side < sound.Channels; ++side)
            At(sound, static_cast<int>((at + chirp.Start) * Rate) + i, side) += value * (side == 0 ? 1 - pan : pan);
    }
}

/// Some birds with a song each, who answer each other from their places.
writer::Sound MakeBirdsong()
{
    constexpr float seconds = 21;

    struct Bird {
        float              Pan;    ///< 0: left
        float              Every;  ///< seconds
        std::vector<Chirp> Song;
    };
    const Bird birds[] = {
        { 0.2f,
          5.3f,
          { { 0, 0.09f, 4200, 5200, 500, 0.13f }, { 0.13f, 0.09f, 4300, 5300, 500, 0.14f }, { 0.26f, 0.22f, 5400, 3600, 0, 0.16f } } },
        { 0.8f, 7.1f, { { 0, 0.16f, 3100, 3100, 250, 0.10f }, { 0.24f, 0.30f, 2500, 2400, 120, 0.12f } } },
        { 0.6f,
          4.4f,
          { { 0, 0.05f, 6000, 6900, 0, 0.05f },
            { 0.08f, 0.05f, 6000, 6900, 0, 0.06f },
            { 0.16f, 0.05f, 6000, 6900, 0, 0.06f },
            { 0.24f, 0.05f, 6000, 6900, 0, 0.05f },
            { 0.32f, 0.05f, 6000, 6900, 0, 0.04f } } },
    };
    writer::Sound sound  = SilenceOf(seconds, 2);
    int           number = 0;
    for (const Bird& bird : birds) {
        // A pause lasts 0.6 to 1.4 times Every, for random numbers from 0 to 1. The number counts
        // on from bird to bird, so that they don't share their pauses. A song begun just before
        // the end goes on at the start.
        for (float time = 0.7f + bird.Every * 0.3f; time < seconds; time += bird.Every * (0.6f + 0.8f * Random(++number, 0, 5)))
            for (const Chirp& chirp : bird.Song)
                AddChirp(sound, time, bird.Pan, chirp);
    }
    return sound;
}

/// Small waves: noise that swells, and a drop now and then.
writer::Sound MakeLapping()
{
    constexpr float seconds = 12;
    constexpr int   drops   = 9;

    writer::Sound water = SilenceOf(seconds, 1);
    float         low   = 0;
    for (int i = 0; i < static_cast<int>(seconds * Rate); ++i) {
        const float time = static_cast<float>(i) / Rate;
        // Both swells fit the loop in whole waves: 12 * 0.75 = 9 and 12 * 1.25 = 15. Another
        // length needs tones that still do.
        const float wave = std::pow(0.5f + 0.5f * std::sin(2 * K_Pi * time * 0.75f), 3.0f)
                         + 0.4f * std::pow(0.5f + 0.5f * std::sin(2 * K_Pi * time * 1.25f + 1), 5.0f);
        low += (2 * Random(i, 0, 31) - 1 - low) * 0.12f;
        At(water, i, 0) = low * wave * 0.55f;
    }
    for (int drop = 0; drop < drops; ++drop) {
        // Each drop has a ninth of the loop to itself and falls within the first 80 percent of it:
        // number 3 between 4 and 5.07 seconds. They come after the noise, which is assigned and
        // would wipe them out.
        const float at   = seconds * (static_cast<float>(drop) + 0.8f * Random(drop, 0, 32)) / drops;
        const float tone = 380 + 280 * Random(drop, 1, 32);
        AddChirp(water, at, 0, { 0, 0.06f, tone, 1.75f * tone, 0, 0.04f + 0.05f * Random(drop, 2, 32) });
    }
    return water;
}

/// Water that falls into water, and gurgles.
writer::Sound MakeSplashing()
{
    constexpr float seconds = 5;

    writer::Sound splash = SilenceOf(seconds, 1);
    const int     frames = static_cast<int>(seconds * Rate);
    float         low = 0, high = 0;
    for (int i = 0; i < 2 * frames; ++i) {  // the second round begins as the first one ends
        const float hiss = 2 * Random(i % frames, 0, 34) - 1;
        low += (hiss - low) * 0.45f;
        high += (low - high) * 0.08f;
        const float gurgle = Cloud(static_cast<float>(i % frames) / static_cast<float>(frames), 0.6f, 40, 35, 2);
        // The difference of a quick and a slow follower leaves the middle tones. It is assigned,
        // not added: the second round replaces the first, whose filters still started from zero.
        At(splash, i, 0)   = (low - high) * (0.04f + 0.14f * gurgle * gurgle);
    }
    return splash;
}

/// Some that fly about, each with a tone and a pace of its own. All come back to where they began.
writer::Sound MakeHum()
{
    constexpr float seconds = 6;
    constexpr int   bees    = 5;

    writer::Sound hum    = SilenceOf(seconds, 1);
    const int     frames = static_cast<int>(seconds * Rate);
    for (int bee = 0; bee < bees; ++bee) {
        // Beats and rounds are whole numbers for the loop, such as 6 * 190 = 1140 beats and 2
        // rounds for the first bee. Any fraction would be heard as a click at the seam.
        const float beats = seconds * (190 + 14 * static_cast<float>(bee)), rounds = static_cast<float>(2 + bee % 3),
                    start = Random(bee, 0, 36);
        for (int i = 0; i < frames; ++i) {
            const float u = static_cast<float>(i) / static_cast<float>(frames), turn = 2 * K_Pi * (rounds * u + start);
            // The slow sine pushes the phase to and fro, which bends the tone up and down as the
            // bee circles.
            const float phase = 2 * K_Pi * std::fmod(beats * u, 1.0f) + 9 * std::sin(turn);
            At(hum, i, 0) += (std::sin(phase) + 0.6f * std::sin(2 * phase) + 0.35f * std::sin(3 * phase)) * 0.01f * (1.2f + std::cos(turn));
        }
    }
    return hum;
}

struct AirSound {
    const char* Name;
    writer::Sound (*Make)();
};

constexpr EnumTable<Air, AirSound> Airs{
    { Air::Wind, { "AIR_WIND", MakeWind } },      { Air::Birdsong, { "AIR_BIRDS", MakeBirdsong } },
    { Air::Water, { "AIR_WATER", MakeLapping } }, { Air::Spout, { "AIR_SPOUT", MakeSplashing } },
    { Air::Bees, { "AIR_BEES", MakeHum } },
};

void PutSource(Spot in, const Vec3f& place, Air what, float loudness, FlagSet<StartFlag> flags)
{
    constexpr float round = 5;  // seconds; a loop that is heard already goes on

    const auto& [name, make] = Airs[what];
    // The maker runs only here, so a level computes no sound that it doesn't use, and further
    // sources of the kind share the stored one.
    if (in.GetLevel().IsFirst(name))
        writer::AddSound(in.GetLevel().File, name, make());
    // Each begins at its own moment: several of a kind in unison would be one that is much louder.
    writer::Message start = SoundKey(Random(static_cast<int>(place.x), static_cast<int>(place.z), 33), name, loudness);
    // The moment depends on the whole part of x and z: sources at x 3.2 and 3.9 with the same z
    // would start together.
    start.Param2          = flags.ToWord();
    in.Mark(in.GetLevel().MakeName(name), place).Animate({ .Duration = round, .Messages = { start } });
}

}  // namespace

// Here the level itself is the spot and the place is its origin.
void PutAir(Level& level, Air what, float loudness)
{
    PutSource(level, {}, what, loudness, StartFlag::Always);
}

void PutAir(Spot in, const Vec3f& place, Air what, float loudness)
{
    PutSource(in, place, what, loudness, SoundInWorld);
}
