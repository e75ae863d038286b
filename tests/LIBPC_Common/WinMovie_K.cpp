/*
 * Writes a short film with two sound tracks, then plays it against the real clock while the sound
 * output pulls samples from the mixer. The loop plays the part of the game's frames: it passes the
 * elapsed time and counts the new pictures.
 */
#include "Writer/Movie.h"
#include "platform/Clock.h"
#include "platform/MovieFile.h"
#include "platform/Paths.h"
#include "platform/SoundOutput.h"

#include <gtest/gtest.h>

TEST(MovieFile, IsDecodedWhileTheLoudspeakerAsksForItsSound)
{
    constexpr float     duration = 0.6f;
    // 0.6 seconds at 22050 samples per second are 13230 samples of a constant level.
    const writer::Sound tone{ .Samples = std::vector<float>(static_cast<size_t>(duration * 22050), 0.1f) };
    const std::string   path = platform::TempFolder() + "/FILM.BIK";
    ASSERT_TRUE(writer::SaveMovie(path, { 64, 36, duration, [](float, writer::Bitmap&) {}, { tone, tone } }));

    const std::unique_ptr<platform::SoundOutput> output = platform::SoundOutput::Open();
    std::string                                  error;
    const std::unique_ptr<platform::MovieFile>   movie = platform::MovieFile::Open(path, error);
    ASSERT_TRUE(output && movie) << error;

    movie->PlaySound(output->Mixer, 0, 0);
    int          pictures = 0;
    const double start    = platform::ApplicationTime();
    // Gives up after 20 times the duration, 12 seconds, so a film that never ends fails the test
    // instead of hanging it.
    for (double time = 0; !movie->HasEnded() && time < 20 * duration; time = platform::ApplicationTime() - start) {
        // Switches to the second track in the middle of playing, starting at the time the film has
        // reached.
        if (pictures == 5)
            movie->PlaySound(output->Mixer, 1, time);
        movie->SetVolume(static_cast<float>(time) / duration);
        pictures += movie->Advance(time);
        platform::SleepMilliseconds(2);
    }

    EXPECT_TRUE(movie->HasEnded());
    EXPECT_GT(pictures, 1);
    EXPECT_EQ(movie->GetError(), "");
}
