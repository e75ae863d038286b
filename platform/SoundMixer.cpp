/*
 * Mixes playing voices into one stereo stream of floats, left and right in turn. SoundMixer::Mix
 * clears the buffer, adds the fading remainder of voices that were cut off, lets each registered
 * voice add itself, and bends what has become too loud. Voices enter and remove themselves, so the
 * mixer has to outlive them. The mixer's one lock guards its list, the remainder and the state of
 * the voices; SoundVoice::Mix and BreakOff don't take it and expect the caller to hold it.
 */
#include "platform/SoundMixer.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace platform {

// Null for a format other than 8 or 16 bits in one or two channels, and for less than one frame.
// An incomplete frame at the end is dropped: 10 bytes of 16-bit stereo give 2 frames.
std::shared_ptr<SoundSamples> SoundSamples::FromPcm(std::span<const std::byte> data, int rate, int channels, int bits)
{
    if (rate < 1 || channels < 1 || channels > 2 || (bits != 8 && bits != 16))
        return nullptr;
    const size_t frames = data.size() / static_cast<size_t>(channels * bits / 8);
    if (frames == 0)
        return nullptr;

    auto samples      = std::make_shared<SoundSamples>();
    samples->Channels = channels;
    samples->Rate     = rate;
    samples->Values.resize(frames * static_cast<size_t>(channels));
    if (bits == 16) {
        std::memcpy(samples->Values.data(), data.data(), samples->Values.size() * sizeof(int16_t));
    } else {
        // 8-bit samples are unsigned with silence at 128: 0 becomes -32768, 128 becomes 0 and 255
        // becomes 32512.
        std::transform(data.begin(), data.begin() + static_cast<ptrdiff_t>(samples->Values.size()), samples->Values.begin(),
                       [](std::byte b) { return static_cast<int16_t>((std::to_integer<int>(b) - 128) * 256); });
    }
    return samples;
}

void SoundMixer::Mix(std::span<float> output)
{
    constexpr float left = 0.978f;  // of the rest, after each sample

    std::fill(output.begin(), output.end(), 0.0f);
    const std::lock_guard guard(Lock);
    // A wave that breaks off at once is heard as a click. Its last value is carried on here and
    // shrinks instead, to about a tenth after 100 frames.
    for (size_t i = 0; i + 1 < output.size(); i += 2) {
        Rest = { Rest.Left * left, Rest.Right * left };
        output[i] += Rest.Left;
        output[i + 1] += Rest.Right;
    }
    for (SoundVoice* voice : Voices)
        voice->Mix(output);

    // Values up to Straight pass unchanged. What lies above is squeezed by tanh into the room
    // below Loudest: an excess as large as the room comes out as 0.76 of it.
    constexpr float room = Loudest - Straight;
    for (float& value : output) {
        if (const float over = std::abs(value) - Straight; over > 0)
            value = std::copysign(Straight + room * std::tanh(over / room), value);
    }
}

SoundVoice::SoundVoice(SoundMixer& mixer, std::shared_ptr<SoundSamples> samples) : Mixer(mixer), Samples(std::move(samples))
{
    // SetRate takes the lock itself, so it has to come before the guard. The samples must not be
    // null.
    SetRate(Samples->Rate);
    const std::lock_guard guard(Mixer.Lock);
    Mixer.Voices.push_back(this);
}

SoundVoice::~SoundVoice()
{
    // Waits for a mix that is under way; after the removal no later one can reach this voice.
    const std::lock_guard guard(Mixer.Lock);
    BreakOff();
    std::erase(Mixer.Voices, this);
}

// Clearing Last makes a second call add nothing.
void SoundVoice::BreakOff()
{
    Mixer.Rest.Left += Last.Left;
    Mixer.Rest.Right += Last.Right;
    Last = {};
}

void SoundVoice::Play(bool loop)
{
    const std::lock_guard guard(Mixer.Lock);
    // A voice that starts takes its volume at once; one that is playing glides to it in Mix. The
    // position isn't touched, so a stopped voice goes on where it was.
    if (!Playing)
        Now = Wanted;
    Playing = true;
    Looping = loop;
}

void SoundVoice::Stop()
{
    const std::lock_guard guard(Mixer.Lock);
    BreakOff();
    Playing = false;
}

void SoundVoice::Rewind()
{
    const std::lock_guard guard(Mixer.Lock);
    BreakOff();
    // A playing voice goes on from the beginning, and BreakOff has covered the jump.
    Position = 0;
}

bool SoundVoice::IsPlaying() const
{
    const std::lock_guard guard(Mixer.Lock);
    return Playing;
}

void SoundVoice::SetVolume(float volume, float pan)
{
    const float           loudness = volume > 0 ? std::min(volume, 1.0f) : 0;  // also for what is no number
    const float           side     = pan > -1 ? std::min(pan, 1.0f) : -1;
    const std::lock_guard guard(Mixer.Lock);
    // Pan lowers the far side and leaves the near one: full volume with pan 0.5 gives 0.5 on the
    // left and 1 on the right.
    Wanted = { loudness * std::min(1 - side, 1.0f), loudness * std::min(1 + side, 1.0f) };
}

void SoundVoice::SetRate(int samplesASecond)
{
    const std::lock_guard guard(Mixer.Lock);
    // Frames of the samples per frame of output: 0.5 for samples at half the mixer's rate. At
    // least 1 sample a second keeps the position moving.
    Step = static_cast<double>(std::max(samplesASecond, 1)) / SoundMixer::Rate;
}

size_t SoundVoice::GetCursor() const
{
    const std::lock_guard guard(Mixer.Lock);
    // Counts bytes of the 16-bit values kept here, whatever the source had: position 100.7 in
    // stereo is 400.
    return static_cast<size_t>(Position) * static_cast<size_t>(Samples->Channels) * sizeof(int16_t);
}

void SoundVoice::Write(size_t offset, std::span<const std::byte> data)
{
    const std::lock_guard guard(Mixer.Lock);
    const size_t          size = Samples->Values.size() * sizeof(int16_t);
    // What reaches past the end is cut off and doesn't wrap around. Other voices that share the
    // samples hear the change too.
    if (offset < size && !data.empty())
        std::memcpy(reinterpret_cast<std::byte*>(Samples->Values.data()) + offset, data.data(), std::min(data.size(), size - offset));
}

void SoundVoice::Mix(std::span<float> output)
{
    if (!Playing)
        return;
    const size_t            channels = static_cast<size_t>(Samples->Channels);
    const size_t            count    = Samples->Values.size() / channels;
    const size_t            right    = channels - 1;  // of one channel both sides take the same
    const int16_t* const    values   = Samples->Values.data();
    const size_t            frames   = output.size() / 2;
    const float             scale    = 1.0f / 32768;
    // Spreads a change of volume evenly over this buffer, since a sudden step could be heard.
    const SoundMixer::Sides change   = { (Wanted.Left - Now.Left) / static_cast<float>(frames),
                                         (Wanted.Right - Now.Right) / static_cast<float>(frames) };

    for (size_t i = 0; i < frames; ++i) {
        if (Position >= static_cast<double>(count)) {
            // A loop keeps what it has overshot, so the pitch stays even: 100.5 of 100 frames
            // becomes 0.5. Otherwise the next Play starts from the beginning.
            Position = Looping ? std::fmod(Position, static_cast<double>(count)) : 0;
            if (!Looping) {
                Playing = false;
                Last    = {};  // it has come to its end by itself
                break;
            }
        }
        const auto   at      = static_cast<size_t>(Position);
        // The last frame blends into the first when looping, else into itself, so nothing is read
        // past the end.
        const size_t next    = at + 1 < count ? at + 1 : Looping ? 0 : at;
        const auto   part    = static_cast<float>(Position - static_cast<double>(at));
        const auto   between = [&](size_t channel) {
            const float a = values[at * channels + channel], b = values[next * channels + channel];
            // Position 10.25 takes three quarters of frame 10 and one quarter of frame 11.
            return (a + (b - a) * part) * scale;
        };
        Now.Left += change.Left;
        Now.Right += change.Right;
        Last = { between(0) * Now.Left, between(right) * Now.Right };
        output[2 * i] += Last.Left;
        output[2 * i + 1] += Last.Right;
        Position += Step;
    }
    // Removes the rounding of the many small steps, and completes the change if the voice ended
    // early.
    Now = Wanted;
}

}  // namespace platform
