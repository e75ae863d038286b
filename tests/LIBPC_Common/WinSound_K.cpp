/*
 * Plays effects, music and dialogues through the sound manager, using files that the tests build
 * byte by byte or with the writer. Loading takes place on the stream manager's worker thread and
 * its results arrive in Update, so most tests run frames until a condition holds. The mixer moves
 * on in real time meanwhile. One test does without the fixture: it owns a stream and a mixer and
 * runs the loading passes itself, which makes every sample predictable.
 */
#include "LIBPC_Common/WinSound_K.h"

#include "Kernel/File_K.h"
#include "LIBPC_Common/Adpcm.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Resources/Sound_K.h"
#include "Resources/StreamManager_K.h"
#include "TestObjects.h"
#include "Writer/Sound.h"
#include "platform/Clock.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <functional>

namespace {

constexpr int Rate = 44100;

// A failed assertion leaves only this helper, not the test that called it; the test then goes on
// without the file.
void WriteFile(std::string_view path, std::string_view text)
{
    File_K file;
    ASSERT_TRUE(file.Open(path, FileWriteNew));
    file.Write(text.data(), text.size());
}

// Appends the values as they lie in memory, so the type of each argument decides its width: 2u
// takes four bytes and uint16_t{ 2 } takes two.
template <class... T>
std::string Bytes(T... values)
{
    std::string text;
    (text.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return text;
}

/// One channel of 16 bits; each piece is as many samples long as it says, all of one value.
std::string Pieces(std::initializer_list<std::pair<int, int16_t>> pieces)
{
    std::string data;
    for (const auto& [length, value] : pieces) {
        for (int i = 0; i < length; ++i)
            data += Bytes(value);
    }
    return data;
}

// Builds a plain PCM file: one channel, 16 bits, 2 bytes per sample. The RIFF size counts
// everything after its own field, which is 36 bytes of headers plus the data.
std::string Wave(const std::string& data)
{
    const auto size = static_cast<uint32_t>(data.size());
    return "RIFF" + Bytes(size + 36) + "WAVEfmt "
         + Bytes(16u, uint16_t{ 1 }, uint16_t{ 1 }, uint32_t{ Rate }, 2u * Rate, uint16_t{ 2 }, uint16_t{ 16 }) + "data" + Bytes(size)
         + data;
}

/// A sound manager that plays into the void, in real time.
class WinSound : public testing::Test {
protected:
    // The globals are set before the thread starts and the manager is initialised, so both find
    // their paths and each other.
    WinSound()
    {
        K_BuildDir("C:\\TEMP\\User");
        gData.DbPath       = "C:\\TEMP";
        gData.UserApplPath = "C:\\TEMP\\User\\Vyr";
        gData.StreamMgr    = &Streams;
        gData.SoundMgr     = Manager.get();
        Streams.StartThread();
        Manager->PlatformInit();
        Objects.RegisterClass<Sound_K>("Sound_K", "");
    }
    // The order matters. The manager lets go of its sounds first, then the roots go, and only then
    // can the handles be checked for leftovers. The manager is destroyed while the stream manager
    // is still in place, and the thread stops last.
    ~WinSound() override
    {
        Manager->Clear();
        Objects.Roots.clear();
        Objects.CheckHandles();
        gData.SoundMgr = nullptr;
        Manager        = nullptr;
        Streams.StopThread();
        gData.StreamMgr = nullptr;
    }

    HandleTo<Sound_K> NewSound(FlagSet<SoundFormat> format, int samples)
    {
        const HandleTo<Sound_K> sound = Objects.New<Sound_K>("Sound_K");
        sound->Rate                   = Rate;
        sound->Format                 = format;
        sound->Data.SetSize(samples);
        // Being a root keeps the sound alive for the whole test, even when only the manager refers
        // to it.
        Objects.Roots.push_back(sound);
        return sound;
    }

    /// Runs frames until something holds. False when it never does.
    bool RunUntil(const std::function<bool()>& holds)
    {
        // 2000 frames of 5 milliseconds allow at least ten seconds. The sleep is needed because
        // the voices advance with real time, not with the time passed to Update.
        for (int frame = 0; frame < 2000; ++frame) {
            if (holds())
                return true;
            platform::SleepMilliseconds(5);
            Streams.Update(0.005f);
            Manager->Update(0.005f);
        }
        return false;
    }

    TestObjects                 Objects;
    StreamManager_K             Streams;
    std::unique_ptr<WinSound_K> Manager = std::make_unique<WinSound_K>();
};

}  // namespace

TEST_F(WinSound, EffectsEndAndLoopsStay)
{
    const HandleTo<Sound_K> once = NewSound({}, 2000), loop = NewSound(SoundFormat::Loops, 2000);
    const int               voice = Manager->StartVoice(nullptr, {}, once);
    ASSERT_NE(voice, SoundManager_K::NoVoice);
    // Starting the same sound again in the same frame gives the first number plus VoiceCount, so
    // the remainder by VoiceCount still names the same voice.
    EXPECT_EQ(Manager->StartVoice(nullptr, {}, once), voice + SoundManager_K::VoiceCount);
    Manager->StartVoice(nullptr, {}, loop);
    EXPECT_TRUE(RunUntil([&] { return !Manager->IsPlaying(once, nullptr); }));
    EXPECT_TRUE(Manager->IsPlaying(loop, nullptr));
    Manager->Stop(loop, nullptr, 0.02f);
    // A stop with a fade isn't immediate: the loop counts as playing until the 0.02 seconds are
    // over.
    EXPECT_TRUE(Manager->IsPlaying(loop, nullptr));
    EXPECT_TRUE(RunUntil([&] { return !Manager->IsPlaying(loop, nullptr); }));
}

// Fills every voice and then asks for one more. Voice 0 has played for about 2.2 seconds, voice 1
// for 1.2 and the others for 0.2. Voice 0 is a loop and is spared, so voice 1 gives way although
// it isn't the oldest.
TEST_F(WinSound, TheLongestPlayingEffectGivesWay)
{
    std::vector<HandleTo<Sound_K>> sounds;
    for (int i = 0; i < SoundManager_K::VoiceCount; ++i) {
        // The length is far beyond the test's duration, so no voice becomes free by ending.
        sounds.push_back(NewSound(i == 0 ? FlagSet(SoundFormat::Loops) : FlagSet<SoundFormat>(), Rate * 100));
        EXPECT_EQ(Manager->StartVoice(nullptr, {}, sounds.back()), i);
        if (i < 2)
            Manager->Update(0.5f), Manager->Update(0.5f);
    }
    Manager->Update(0.1f);
    Manager->Update(0.1f);
    EXPECT_EQ(Manager->StartVoice(nullptr, {}, NewSound({}, 100)), 1);
    EXPECT_FALSE(Manager->IsPlaying(sounds[1], nullptr));
    EXPECT_TRUE(Manager->IsPlaying(sounds[0], nullptr));
}

TEST_F(WinSound, MusicPlaysOnceOrLoops)
{
    WriteFile("C:\\TEMP\\Song.wav", Wave(Pieces({ { 4000, 100 } })));
    const auto jumpToItself = [&] { Manager->AddMusicJump(K_NameCrc("A"), K_NameCrc("A"), SoundManager_K::JumpAt::Marker, false); };
    Objects.Console.TakeOutput();
    jumpToItself();
    EXPECT_EQ(Objects.Console.TakeOutput(), "");
    // Without music the marker count is -1 and a jump is ignored silently; music without markers
    // gives 0. The file is Song.wav, so names are found whatever their case.
    EXPECT_EQ(Manager->GetMusicMarkerCount(), -1);
    Manager->PlayMusic("SONG", false);
    EXPECT_TRUE(Manager->IsMusicPlaying());
    EXPECT_EQ(Manager->GetMusicMarkerCount(), 0);
    Objects.Console.TakeOutput();
    jumpToItself();
    EXPECT_EQ(Objects.Console.TakeOutput(), "Skip Music Marker Begin==End|");
    EXPECT_TRUE(RunUntil([&] { return !Manager->IsMusicPlaying(); }));

    Objects.Console.TakeOutput();
    Manager->PlayMusic("SONG", true);
    std::string output;
    // The output is gathered over the frames, because each TakeOutput empties the console and the
    // message may come in any of them.
    EXPECT_TRUE(RunUntil([&] { return (output += Objects.Console.TakeOutput()).find("Looping") != output.npos; }));
    EXPECT_LT(Manager->GetMusicPosition(), 0.1f);
    // The missing tune still replaces the old one, which is heard until its fade of 0.02 seconds
    // ends; then there is silence.
    Manager->PlayMusic("MISSING", false, 0.02f);
    EXPECT_TRUE(Manager->IsMusicPlaying());
    EXPECT_TRUE(RunUntil([&] { return !Manager->IsMusicPlaying(); }));
}

TEST_F(WinSound, ATuneGoesOnAfterAJingleAndBeginsAnewAfterAnotherTune)
{
    // 400,000 samples last about nine seconds, so no tune reaches its end or loops while the test
    // runs.
    for (const char* const name : { "Air", "Reel", "Jingle" })
        WriteFile(std::string("C:\\TEMP\\") + name + ".wav", Wave(Pieces({ { 400'000, 100 } })));
    // Plays AIR past 0.2 seconds, interrupts it and returns the position at which it starts again.
    // An interruption that doesn't loop lets it resume; one that loops makes it begin at 0.
    const auto positionAfter = [&](const char* interruption, bool loops) {
        Manager->PlayMusic("AIR", true);
        EXPECT_TRUE(RunUntil([&] { return Manager->GetMusicPosition() > 0.2f; }));
        Manager->PlayMusic(interruption, loops);
        Manager->PlayMusic("AIR", true);
        return Manager->GetMusicPosition();
    };
    EXPECT_GT(positionAfter("JINGLE", false), 0.2f);
    EXPECT_EQ(positionAfter("REEL", true), 0);
}

TEST_F(WinSound, DialoguesComeFromTheirBank)
{
    const uint16_t blocks = 60, levels = 3;
    // The header is followed by one entry per dialogue: name, rate, level count, position and
    // size. The first has 3 level bytes and 60 blocks of 36 bytes, 2163 bytes in all, from
    // position 16384 on; the resize below pads the bank up to there.
    std::string bank = Bytes(1003u, 2u, 0u, 0u, K_NameCrc("TT 7.WAV"), uint16_t{ 22050 }, levels, 16384u, uint32_t{ levels + 36u * blocks },
                             K_NameCrc("TT 8.WAV"), uint16_t{ 22050 }, levels, 0xFFFFFF00u, 1000u);
    bank.resize(16384);
    bank += "\xFF\x80\x01" + std::string(36u * blocks, '\0');
    WriteFile("C:\\TEMP\\Talk.sdx", bank);

    Manager->OpenSoundBank("\\TALK");
    // The duration stays 0 until the worker has read the directory. Waiting here also makes sure
    // that the refusal of TT 8 isn't just a bank that hasn't loaded.
    EXPECT_TRUE(RunUntil([&] { return Manager->GetDialogDuration("TT 7") > 0; }));
    // Each block holds 64 samples, so 60 blocks are 3840 samples, about 0.17 seconds.
    EXPECT_NEAR(Manager->GetDialogDuration("TT 7"), 64.0f * blocks / 22050, 1e-5f);
    // Position plus size exceeds 32 bits: 0xFFFFFF00 + 1000 would wrap to 744, which lies inside
    // the file, so the check must not be fooled by the overflow.
    EXPECT_EQ(Manager->PlayDialog("TT 8", {}), SoundManager_K::NoVoice);  // lies outside the file
    EXPECT_NE(Manager->PlayDialog("TT 7", {}), SoundManager_K::NoVoice);
    EXPECT_TRUE(Manager->IsDialogPlaying("TT 7"));
    EXPECT_TRUE(RunUntil([&] { return !Manager->IsAnyDialogPlaying(); }));

    Manager->PlayDialog("TT 7", {});
    // Closing the bank silences the dialogue that is playing from it and forgets the durations.
    Manager->CloseSoundBank();
    EXPECT_FALSE(Manager->IsAnyDialogPlaying());
    EXPECT_EQ(Manager->GetDialogDuration("TT 7"), 0);
}

TEST_F(WinSound, MusicStepsBackWhileSomebodySpeaks)
{
    // A constant level of 8000 out of 32768 is heard as about 0.24, so any change in the output
    // comes from the volume.
    WriteFile("C:\\TEMP\\March.wav", Wave(Pieces({ { 400'000, 8000 } })));
    // The dialogue is pure silence, so what is heard while it plays is the music alone.
    ASSERT_TRUE(writer::SaveDialogues(platform::TempFolder() + "/TALK.SDX", { { 3, { .Samples = std::vector<float>(200'000) } } }));
    Manager->OpenSoundBank("\\TALK");
    Manager->PlayMusic("MARCH", true);
    // Pulls one stereo frame from the mixer and returns its left sample. That frame is used up,
    // which doesn't matter with a constant level.
    const auto heard = [] {
        std::array<float, 2> samples;
        gWin.Sound->Mixer.Mix(samples);
        return samples[0];
    };
    ASSERT_TRUE(RunUntil([&] { return heard() > 0.2f; }));

    // Tried once a frame, since the dialogue can't start before its bank has loaded.
    ASSERT_TRUE(RunUntil([&] { return Manager->PlayDialog("TT 3", {}) != SoundManager_K::NoVoice; }));
    // While the dialogue plays, the music drops to between 0.08 and 0.13, roughly half. It comes
    // back when the dialogue stops.
    EXPECT_TRUE(RunUntil([&] { return heard() < 0.13f; }));
    EXPECT_GT(heard(), 0.08f);
    Manager->StopDialog();
    EXPECT_TRUE(RunUntil([&] { return heard() > 0.2f; }));
}

TEST_F(WinSound, SpeaksWhatTheWriterWrote)
{
    constexpr uint32_t rate   = 22050;
    const auto         sample = [](size_t i) { return 0.8f * std::sin(static_cast<float>(i) * 0.05f); };
    writer::Sound      tone{ .Rate = rate };
    for (size_t i = 0; i < 2000; ++i)
        tone.Samples.push_back(i < 1000 ? 0 : sample(i));
    // The number of a dialogue becomes its name, so 12 is played as "TT 12". The one-sample
    // dialogue before it makes sure that the second entry is found at its own position.
    ASSERT_TRUE(
        writer::SaveDialogues(platform::TempFolder() + "/TONE.SDX", { { 3, { .Rate = rate, .Samples = { 0.5f } } }, { 12, tone } }));

    Manager->OpenSoundBank("\\TONE");
    EXPECT_TRUE(RunUntil([&] { return Manager->GetDialogDuration("TT 12") > 0; }));
    // The length is rounded to whole blocks, so it may be off by up to 64 samples.
    EXPECT_NEAR(Manager->GetDialogDuration("TT 12"), 2000.0f / rate, 64.0f / rate);
    EXPECT_NE(Manager->PlayDialog("TT 12", {}), SoundManager_K::NoVoice);

    File_K file;
    ASSERT_TRUE(file.Open("C:\\TEMP\\TONE.SDX", FileRead));
    std::vector<std::byte> bytes(static_cast<size_t>(file.GetSize()));
    ASSERT_TRUE(file.Read(bytes.data(), bytes.size()));
    // 2000 samples need 32 blocks, rounded up. The tone was written last, so its blocks are the
    // end of the file.
    constexpr size_t blocks  = (2000 + 63) / 64;
    const auto       samples = Adpcm::Decode(std::span(bytes).last(blocks * Adpcm::BlockSize(1)), 1);
    // Starts 100 samples after the step from silence to the tone, and allows for the loss of the
    // compression.
    for (size_t i = 1100; i < 2000; ++i)
        EXPECT_NEAR(samples[i] / 32767.0f, sample(i), 0.03f) << i;
}

TEST_F(WinSound, WithoutALoudspeakerTheGameGoesOn)
{
    // Everything that would start a sound must now report that nothing plays, and Update must cope
    // with the missing output too.
    gWin.Sound = nullptr;
    EXPECT_EQ(Manager->StartVoice(nullptr, {}, NewSound({}, 100)), SoundManager_K::NoVoice);
    EXPECT_EQ(Manager->PlayDialog("TT 7", {}), SoundManager_K::NoVoice);
    Manager->PlayMusic("SONG", true);
    EXPECT_FALSE(Manager->IsMusicPlaying());
    Manager->Update(0.1f);
}

/// A stream that is read and heard step by step.
TEST(WinSndStream, MusicJumpsBetweenItsMarkers)
{
    TestConsole     console;
    StreamManager_K streams;
    // No thread is started here; the test calls the worker's pass and the dispatch itself, so
    // loading is finished at a known point.
    gData.StreamMgr = &streams;
    K_BuildDir("C:\\TEMP");
    WriteFile("C:\\TEMP\\Song", Wave(Pieces({ { 1000, 1 }, { 1000, 2 }, { 1000, 3 } })));
    SoundFileInfo info;
    ASSERT_TRUE(ReadWavFile("C:\\TEMP\\Song", info));
    const char* const names[] = { "A", "B", "C", "D" };
    // Marker positions count bytes of the file. A section of 1000 samples takes 2000 bytes, so A,
    // B and C begin the three pieces and D marks the end of the data.
    for (uint32_t i = 0; i < 4; ++i)
        info.Markers.Add({ K_NameCrc(names[i]), info.DataPosition + i * 2000 });
    // A marker without a position isn't counted, which leaves 4, and a jump can't use it.
    info.Markers.Add({ K_NameCrc("E"), SoundMarker::Nowhere });

    platform::SoundMixer mixer;
    {
        // The block ends the stream before gData.StreamMgr is cleared.
        WinSndStream_K stream(mixer, "SONG", info);
        EXPECT_EQ(stream.GetMarkerCount(), 4);
        stream.Loops = true;
        // This jump begins and ends at the same marker and has no effect on what is heard.
        stream.AddJump(K_NameCrc("A"), K_NameCrc("A"), SoundManager_K::JumpAt::Marker, false);
        stream.AddJump(K_NameCrc("B"), K_NameCrc("E"), SoundManager_K::JumpAt::SectionEnd, false);  // no such marker
        stream.AddJump(K_NameCrc("B"), K_NameCrc("C"), SoundManager_K::JumpAt::SectionEnd, false);
        ASSERT_TRUE(stream.OpenFile("C:\\TEMP\\Song"));
        while (stream.IsLoading()) {
            streams.WorkerPass();
            streams.Dispatch();
        }
        stream.Play();
        std::vector<float> output(2 * 6000);
        mixer.Mix(output);
        std::string heard;
        // Takes one left sample from the middle of each 1000 frames, away from the joins, and
        // scales it back to the whole number that was written.
        for (size_t i = 500; i < 6000; i += 1000)
            heard += std::to_string(static_cast<int>(output[2 * i] * 32768));
        EXPECT_EQ(heard, "123222");  // to the end, then B to C for ever
        EXPECT_TRUE(stream.Update());
        // The position is the place in the file, not the time played: 6000 frames would be 0.136
        // seconds, but the stream is back near B at 0.023.
        EXPECT_NEAR(stream.GetPosition(), 1000.0f / Rate, 0.03f);
    }
    gData.StreamMgr = nullptr;
}

TEST_F(WinSound, ALoopThatIsStartedTwiceInAFrameIsHeard)
{
    const HandleTo<Sound_K> loop = NewSound(SoundFormat::Loops, 2000);
    Manager->StartVoice(nullptr, {}, loop);
    // The second start in the same frame must not end the loop; the frames below give such a
    // mistake time to show.
    Manager->StartVoice(nullptr, {}, loop);

    for (int frame = 0; frame < 3; ++frame)
        Manager->Update(0.005f);
    EXPECT_TRUE(Manager->IsPlaying(loop, nullptr));
}
