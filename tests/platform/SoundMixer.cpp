/*
 * Plays short hand-made waves through the mixer and compares the exact output. Voices attach to a
 * mixer and share it; each call to Mix advances the playing ones and adds them into interleaved
 * left and right values. Most tests pull the frames themselves, so the results do not depend on
 * time, while the last lets a real output do the pulling.
 */
#include "platform/SoundMixer.h"

#include "platform/Clock.h"
#include "platform/SoundOutput.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

std::shared_ptr<SoundSamples> Samples(std::vector<int16_t> values, int channels = 1, int rate = SoundMixer::Rate)
{
    return std::make_shared<SoundSamples>(SoundSamples{ std::move(values), channels, rate });
}

std::vector<float> Mix(SoundMixer& mixer, size_t frames)
{
    // Each frame takes two values, left then right.
    std::vector<float> output(frames * 2);
    mixer.Mix(output);
    return output;
}

// Full scale is 32768, so these come out as 0.5 and 0.25.
constexpr int16_t Half = 16384, Quarter = 8192;

}  // namespace

TEST(SoundMixer, AddsVoicesAndStopsAtTheirEnd)
{
    SoundMixer mixer;
    SoundVoice once(mixer, Samples({ Quarter, Quarter })), stereo(mixer, Samples({ Quarter, -Quarter }, 2));
    once.Play(false);
    stereo.Play(true);
    // For two frames 0.25 + 0.25 = 0.5 on the left and 0.25 - 0.25 = 0 on the right. Then the mono
    // voice has ended and the looping one-frame stereo voice is heard alone.
    EXPECT_EQ(Mix(mixer, 3), (std::vector<float>{ 0.5f, 0, 0.5f, 0, 0.25f, -0.25f }));
    EXPECT_FALSE(once.IsPlaying());
    EXPECT_TRUE(stereo.IsPlaying());

    once.Play(false);  // from the start again
    EXPECT_EQ(Mix(mixer, 1), (std::vector<float>{ 0.5f, 0 }));
}

TEST(SoundMixer, WhatBreaksOffDiesAwayWithoutAClick)
{
    constexpr size_t milliseconds = SoundMixer::Rate / 1000;

    // The plus signs turn both lambdas into plain function pointers, so the list has a single
    // type.
    const auto breakOffs = { +[](SoundVoice& voice) { voice.Stop(); }, +[](SoundVoice& voice) { voice.Rewind(); } };
    for (const auto breakOff : breakOffs) {
        std::vector<int16_t> wave(400, Half);
        // Thus a rewind, too, jumps from 0.5 to 0 and would click if nothing smoothed it.
        std::fill_n(wave.begin(), 100, int16_t{ 0 });  // begins in silence
        SoundMixer mixer;
        SoundVoice voice(mixer, Samples(wave));
        voice.Play(false);
        float last = Mix(mixer, 200).back();
        EXPECT_EQ(last, 0.5f);

        breakOff(voice);
        const std::vector<float> output = Mix(mixer, 100);
        for (const float value : output) {
            EXPECT_LT(std::abs(value - last), 0.02f);
            last = value;
        }
        // A stopped voice must have faded to nothing. A rewound one has passed its 100 silent
        // frames and is back at 0.5.
        EXPECT_LT(Mix(mixer, 6 * milliseconds).back() - (voice.IsPlaying() ? 0.5f : 0), 0.01f);
    }
}

TEST(SoundMixer, TooMuchIsBentAndNotCutOff)
{
    SoundMixer           mixer;
    std::vector<int16_t> ramp(100);
    // The ramp ends at 99 * 320 = 31680, which still fits 16 bits; two of them add up to about
    // 1.93, well past full scale.
    for (size_t i = 0; i < ramp.size(); ++i)
        ramp[i] = static_cast<int16_t>(320 * i);
    SoundVoice one(mixer, Samples(ramp)), two(mixer, Samples(ramp));
    one.Play(false);
    two.Play(false);
    const std::vector<float> output = Mix(mixer, ramp.size());
    // Steps of two stay on the left channel. A hard cut would make neighbouring values equal.
    for (size_t i = 4; i < output.size(); i += 2)
        EXPECT_GT(output[i], output[i - 2]);
    EXPECT_LT(output.back(), SoundMixer::Loudest);
}

TEST(SoundMixer, VolumePanAndRate)
{
    SoundMixer mixer;
    SoundVoice voice(mixer, Samples({ 0, Half, 0, -Half }));
    voice.SetRate(SoundMixer::Rate / 2);
    voice.SetVolume(0.5f, 1);
    voice.Play(true);
    // At half rate every second frame lies midway between two samples: 0, 0.25, 0.5, 0.25. Half
    // volume halves these, and pan 1 leaves only the right side.
    EXPECT_EQ(Mix(mixer, 4), (std::vector<float>{ 0, 0, 0, 0.125f, 0, 0.25f, 0, 0.125f }));

    voice.SetVolume(1, -1);  // glides: no click
    const std::vector<float> output = Mix(mixer, 8);
    // The wave is at -0.5 here, so a smaller value shows that the volume is still on its way.
    EXPECT_LT(std::abs(output[4]), 0.5f);
    EXPECT_EQ(output[15], 0);
}

TEST(SoundMixer, ARingIsRefilledWhileItPlays)
{
    SoundMixer mixer;
    SoundVoice voice(mixer, Samples(std::vector<int16_t>(4)));
    voice.Play(true);
    Mix(mixer, 2);
    // The cursor counts bytes: two mono frames of 16 bits make 4.
    EXPECT_EQ(voice.GetCursor(), 4u);
    const int16_t values[] = { Half, Half, Half };
    voice.Write(4, std::as_bytes(std::span(values)));  // one more than there is room for
    // The third value was dropped and not wrapped round to the start, so the frame after the end
    // is still silent.
    EXPECT_EQ(Mix(mixer, 3), (std::vector<float>{ 0.5f, 0.5f, 0.5f, 0.5f, 0, 0 }));
    EXPECT_EQ(voice.GetCursor(), 2u);
}

TEST(SoundMixer, StoredSamples)
{
    const std::byte bytes[] = { std::byte{ 0 }, std::byte{ 128 }, std::byte{ 255 } };
    // Eight-bit samples are unsigned around 128: (255 - 128) * 256 = 32512.
    EXPECT_EQ(SoundSamples::FromPcm(bytes, 11025, 1, 8)->Values, (std::vector<int16_t>{ -32768, 0, 32512 }));
    // Three bytes hold one 16-bit sample; the odd byte is left out.
    EXPECT_EQ(SoundSamples::FromPcm(bytes, 11025, 1, 16)->Values, (std::vector<int16_t>{ -32768 }));
    // The last case fails because a 16-bit stereo frame needs four bytes and only three are there.
    for (const auto& [rate, channels, bits] : { std::tuple(0, 1, 8), { 11025, 0, 8 }, { 11025, 3, 8 }, { 11025, 1, 4 }, { 11025, 2, 16 } })
        EXPECT_FALSE(SoundSamples::FromPcm(bytes, rate, channels, bits));
}

TEST(SoundOutput, PlaysByItself)
{
    const std::unique_ptr<SoundOutput> output = SoundOutput::Open();
    ASSERT_TRUE(output);
    SoundVoice voice(output->Mixer, Samples(std::vector<int16_t>(2000)));
    voice.Play(false);
    // Waits ten seconds or a little more at most, so a dead output fails the test instead of
    // hanging it.
    for (int i = 0; i < 1000 && voice.IsPlaying(); ++i)
        SleepMilliseconds(10);
    EXPECT_FALSE(voice.IsPlaying());
}
