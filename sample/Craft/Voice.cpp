/*
 * Builds short sounds from sums of sine waves and from filtered noise. Silence makes a zeroed
 * buffer, and Speak and Breathe add to it, so parts may overlap, and what would run past the
 * buffer's end is dropped. MakeBabble walks through a text and speaks a gliding part at some of
 * its vowels; the other makers play fixed lists of parts or breaths. The length has to be chosen
 * before the first part is added.
 */
#include "Craft/Voice.h"

#include "Base/Maths_K.h"
#include "Craft/Noise.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <initializer_list>
#include <optional>

namespace {

constexpr int Rate = 22050;

/// A part of a word: the voice glides from one tone and one vowel to others. A vowel is the two tones at which the mouth
/// resounds.
struct Voiced {
    float Start, Length;  ///< seconds
    float FromTone, ToTone;
    Vec2f FromVowel, ToVowel;
    float Loudness;
};

writer::Sound Silence(float seconds)
{
    writer::Sound sound{ .Rate = Rate };
    sound.Samples.resize(static_cast<size_t>(seconds * Rate));
    return sound;
}

// 1 where the tone meets the resonance, and half of that one width away: at 730 with a width of
// 160, a tone of 890 gives 0.5.
float Resonance(float tone, float at, float width)
{
    const float away = (tone - at) / width;
    return 1 / (1 + away * away);
}

void Speak(writer::Sound& sound, const Voiced& part)
{
    constexpr int overtones = 14;
    float         phase     = 0;
    const int     first = static_cast<int>(part.Start * Rate), count = static_cast<int>(part.Length * Rate);
    for (int i = 0; i < count && first + i < static_cast<int>(sound.Samples.size()); ++i) {
        const float u    = static_cast<float>(i) / static_cast<float>(count);
        const float tone = std::lerp(part.FromTone, part.ToTone, u) * (1 + 0.012f * std::sin(2 * K_Pi * 7 * u * part.Length));
        const Vec2f vowel{ std::lerp(part.FromVowel.x, part.ToVowel.x, u), std::lerp(part.FromVowel.y, part.ToVowel.y, u) };
        // Summed up step by step, because the tone changes on the way: a sine of tone times time
        // would bend the glide.
        phase += tone / Rate;
        float value = 0;
        // Overtones from half the rate on would fold back as false tones. At 4300 waves a second
        // two fit below 11025, and the third, 12900, ends the loop.
        for (int n = 1; n <= overtones && tone * static_cast<float>(n) < Rate / 2; ++n) {
            const float over = tone * static_cast<float>(n);
            const float loud = Resonance(over, vowel.x, 160) + 0.6f * Resonance(over, vowel.y, 220) + 0.03f;
            value += loud * std::sin(2 * K_Pi * phase * static_cast<float>(n)) / std::sqrt(static_cast<float>(n));
        }
        // Rises over 0.03 seconds and falls over 0.05, so that a part starts and ends without a
        // click. A syllable of 0.12 seconds is at full strength from 0.03 to 0.07.
        const float swell = std::min({ 1.0f, u * part.Length / 0.03f, (1 - u) * part.Length / 0.05f });
        sound.Samples[static_cast<size_t>(first + i)] += value * swell * part.Loudness;
    }
}

/// Air without voice.
void Breathe(writer::Sound& sound, float start, float length, float loudness, float softness)
{
    float     low   = 0;
    const int first = static_cast<int>(start * Rate), count = static_cast<int>(length * Rate);
    for (int i = 0; i < count && first + i < static_cast<int>(sound.Samples.size()); ++i) {
        // Moves towards fresh noise by this share of the distance: 0.9 keeps the hiss, 0.06 leaves
        // a dull rumble.
        low += (2 * Random(i, first, 91) - 1 - low) * softness;
        sound.Samples[static_cast<size_t>(first + i)] +=
            low * loudness * std::sin(K_Pi * static_cast<float>(i) / static_cast<float>(count));
    }
}

writer::Sound Say(float seconds, std::initializer_list<Voiced> parts)
{
    writer::Sound sound = Silence(seconds);
    for (const Voiced& part : parts)
        Speak(sound, part);
    return sound;
}

/// None for any other letter.
std::optional<Vec2f> FindVowel(char letter)
{
    switch (std::tolower(letter)) {
    case 'a': return Vec2f{ 730, 1150 };
    case 'e': return Vec2f{ 500, 1850 };
    case 'i':
    case 'y': return Vec2f{ 320, 2250 };
    case 'o': return Vec2f{ 520, 880 };
    case 'u': return Vec2f{ 340, 850 };
    default: return {};
    }
}

}  // namespace

writer::Sound MakeBabble(std::string_view text, const Throat& throat)
{
    constexpr float letterTime = 0.036f, syllableTime = 0.12f, commaTime = 0.1f, stopTime = 0.2f;
    constexpr float readingTime = 0.1f, noticingTime = 2;  // for each letter, and for all
    constexpr float loudness = 0.16f;

    writer::Sound babble = Silence(noticingTime + readingTime * static_cast<float>(text.size()));
    float         time = 0, silentAt = 0;
    for (size_t i = 0; i < text.size(); ++i, time += letterTime) {
        // Without a further stop the search gives npos, and the last letter ends the sentence. The
        // loop doesn't run for an empty text, so size() - 1 can't wrap round.
        const size_t stop = std::min(text.find_first_of(".!?:", i), text.size() - 1);
        if (text[i] == ',' || i == stop)
            time += i == stop ? stopTime : commaTime;
        if (text[i] == 's')
            Breathe(babble, time, 2 * letterTime, loudness / 5, 0.9f);
        const std::optional<Vec2f> vowel = FindVowel(text[i]);
        // Syllables don't overlap: at 0.036 seconds a letter, the next vowel to sound is at least
        // four letters on, or fewer when a pause lies between.
        if (!vowel || time < silentAt)
            continue;

        // A sentence sinks towards its end; a question and a cry go up there.
        const float ending = Smooth(12, 0, static_cast<float>(stop - i)) * (text[stop] == '?' || text[stop] == '!' ? 1.5f : -1);
        const float tone   = throat.Tone * (1 + throat.Singing * (ending + 2 * Random(static_cast<int>(i), text[i], 5) - 1));
        // A smaller mouth raises both resonances: size 0.5 turns 730 into 1460. The syllable
        // starts with the lower one at 0.7 of that, like a mouth that opens.
        const Vec2f open   = *vowel * (1 / throat.Size), closed{ 0.7f * open.x, open.y };
        Speak(babble, { time, syllableTime, tone, tone * (1 + throat.Singing * ending / 2), closed, open, loudness });
        silentAt = time + syllableTime;
    }
    return babble;
}

writer::Sound MakeGreeting()
{
    constexpr Vec2f e{ 780, 2500 }, l{ 450, 1500 }, o{ 700, 1200 }, u{ 480, 1000 };
    writer::Sound   hello =
        Say(0.75f,
            { { 0.06f, 0.14f, 430, 480, e, e, 0.17f }, { 0.18f, 0.09f, 480, 520, l, l, 0.12f }, { 0.25f, 0.40f, 540, 400, o, u, 0.19f } });
    Breathe(hello, 0, 0.09f, 0.16f, 0.5f);
    return hello;
}

writer::Sound MakeSqueak()
{
    constexpr Vec2f i{ 900, 3400 }, e{ 1300, 2900 };
    return Say(0.42f, { { 0, 0.12f, 760, 1050, e, i, 0.18f }, { 0.15f, 0.24f, 900, 1250, i, e, 0.2f } });
}

writer::Sound MakeBirdCall()
{
    constexpr Vec2f none{};
    // At 3300 the two resonances at zero leave a factor of about 0.035, which 7 brings up to
    // roughly a quarter.
    constexpr float pure = 7;  // nothing resounds: mostly the tone itself
    return Say(1.0f, { { 0, 0.13f, 3300, 4100, none, none, pure },
                       { 0.2f, 0.13f, 3300, 4100, none, none, pure },
                       { 0.42f, 0.35f, 4300, 2900, none, none, pure } });
}

writer::Sound MakeSoftLanding()
{
    writer::Sound landing = Silence(0.16f);
    Breathe(landing, 0, 0.05f, 0.9f, 0.25f);
    Breathe(landing, 0.02f, 0.14f, 0.9f, 0.06f);
    return landing;
}
