#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace platform {

class SoundVoice;

/// Samples in memory: 16 bits each, left and right alternating when there are two channels.
struct SoundSamples {
    std::vector<int16_t> Values;
    int                  Channels = 1;
    int                  Rate     = 44100;  ///< samples a second

    /// From stored samples, of 16 bits or 8 (unsigned). Null when the format is none that can be played.
    static std::shared_ptr<SoundSamples> FromPcm(std::span<const std::byte> data, int rate, int channels, int bits);
};

/// Adds up what all voices play. Only it and the voices know of the thread that asks for the sum.
class SoundMixer {
public:
    static constexpr int   Rate     = 44100;
    static constexpr float Straight = 0.6f;   ///< up to here the sum is put out as it is
    static constexpr float Loudest  = 0.86f;  ///< what is louder is bent towards this, so that it doesn't crack

    /// Fills with left and right in turn.
    void Mix(std::span<float> output);

private:
    friend class SoundVoice;

    struct Sides {
        float Left = 0, Right = 0;
    };

    std::mutex               Lock;
    std::vector<SoundVoice*> Voices;
    Sides                    Rest;  ///< of voices that broke off: it dies away within some 3 ms, where a jump would click
};

/// One thing that sounds. Several may share their samples. Must not outlive its mixer.
/// Each change counts at once.
class SoundVoice {
public:
    SoundVoice(SoundMixer& mixer, std::shared_ptr<SoundSamples> samples);
    ~SoundVoice();
    SoundVoice(const SoundVoice&)            = delete;
    SoundVoice& operator=(const SoundVoice&) = delete;

    void Play(bool loop);  ///< from where it is
    void Stop();
    void Rewind();
    bool IsPlaying() const;

    void SetVolume(float volume, float pan);  ///< volume from 0 to 1; pan from -1, left, to 1, right
    void SetRate(int samplesASecond);         ///< higher and faster than the samples' own, or lower and slower

    // For sound that is made while it plays: the samples are a ring, written where they aren't being read.
    size_t GetCursor() const;  ///< byte that is heard now
    void   Write(size_t offset, std::span<const std::byte> data);

private:
    friend class SoundMixer;
    void Mix(std::span<float> output);
    void BreakOff();

    SoundMixer&                   Mixer;
    std::shared_ptr<SoundSamples> Samples;
    double                        Position = 0;  ///< in samples of one channel
    double                        Step     = 1;  ///< samples taken for each one that is put out
    SoundMixer::Sides             Wanted   = { 1, 1 };
    SoundMixer::Sides             Now      = { 1, 1 };  ///< follows within one call: a jump would click
    SoundMixer::Sides             Last;                 ///< what it put out at the end of that call
    bool                          Playing = false;
    bool                          Looping = false;
};

}  // namespace platform
