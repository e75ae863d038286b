/*
 * Takes one short sound through the writer and back, in both forms it can be stored in: as a
 * resource in a big file and as a wave file on disk. Both must come out as 16-bit samples with the
 * rate and channels of the source.
 */
#include "Resources/SoundFile_K.h"
#include "Resources/Sound_K.h"
#include "TestLoading.h"
#include "Writer/Sound.h"

namespace {

const writer::Sound Beep{ .Rate = 8000, .Channels = 2, .Loops = true, .Samples = { 0, 0.5f, -2, 1 } };
// Values outside -1 to 1 are cut, so -2 gives -32767, the mirror of 32767, and not -32768.
constexpr int16_t   Stored[] = { 0, 16384, -32767, 32767 };

}  // namespace

TEST(StoredSounds, AreEffects)
{
    TestEngine engine;
    gData.ClassMgr->RegisterClass<Sound_K>("Sound_K", "ResourceObject_K");
    writer::BigFile file;
    writer::AddSound(file, "BEEP", Beep);
    LoadBigFile(engine, file);

    const auto* const sound = FindLoaded<Sound_K>("BEEP");
    ASSERT_NE(sound, nullptr);
    EXPECT_EQ(sound->Rate, 8000u);
    EXPECT_TRUE(sound->Format.HasAll({ SoundFormat::Bits16, SoundFormat::Loops, SoundFormat::Stereo }));
    ASSERT_EQ(sound->Data.GetCount(), static_cast<int>(sizeof(Stored)));
    EXPECT_EQ(std::memcmp(sound->Data.Data(), Stored, sizeof(Stored)), 0);
}

TEST(StoredSounds, AreMusic)
{
    TestEngine engine;
    platform::MakeFolder("C:\\TEMP");
    // The writer takes a path of the host, the reader the engine's own form of it.
    ASSERT_TRUE(writer::SaveMusic(platform::RealPath("C:\\TEMP\\BEEP.WAV"), Beep));
    SoundFileInfo info;
    ASSERT_TRUE(ReadWavFile("C:\\TEMP\\BEEP.WAV", info));
    EXPECT_EQ(info.Channels, 2);
    EXPECT_EQ(info.Rate, 8000u);
    EXPECT_EQ(info.BitsPerSample, 16);
    EXPECT_EQ(info.DataSize, sizeof(Stored));
}
