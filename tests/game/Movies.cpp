/*
 * Checks how movies are opened, drawn, heard, tinted, skipped and ended. A small generated movie,
 * red then blue with one sound track for each second, gives every later measurement a known
 * answer. It is decoded step by step through the platform's movie file, or played by the running
 * program's movie manager, either within game frames or over the whole window while the game
 * stands still. For the program, a session must exist before the movie manager is used, and its
 * constructor puts FLAG.BIK into the current folder, where playing "FLAG" finds it.
 */
#include "Craft/Synth.h"
#include "Kernel/Language_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Rendering/Viewport_K.h"
#include "Services/MovieManipulator_K.h"
#include "Writer/Movie.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Pad.h"
#include "game/Pilot/Session.h"
#include "platform/Paths.h"
#include "platform/SoundMixer.h"

#include <SDL.h>
#include <epoxy/gl.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <random>

namespace {

/// Red, and blue from the first second on. Its first track sounds in the first second, the other one in the second.
std::string WriteFlag(const std::string& folder, float duration = 2)
{
    const auto paint = [](float time, writer::Bitmap& picture) {
        std::ranges::fill(picture.Pixels, time < 1 ? Vec4f{ 1, 0, 0, 1 } : Vec4f{ 0, 0, 1, 1 });
    };
    const std::string path = folder + "/FLAG.BIK";
    EXPECT_TRUE(writer::SaveMovie(
        path, { 64, 36, duration, paint, { Synth().Whoosh(1, 900, 900).Once(), Synth().At(1).Whoosh(1, 900, 900).Once() } }));
    return path;
}

/// The program, with that movie and nothing else.
struct Cinema : Session {
    explicit Cinema(float duration = 2) : Session({ .Play = "//" })
    {
        Command("PrintFreeMem");
        WriteFlag(".", duration);
    }
    // Plays FLAG to its end and returns how many seconds of game time that took. The callback runs
    // before each frame with the time since the start, so it can press keys or call the manager in
    // the middle of the film. The console has to be held by the movie in each of these frames and
    // free again afterwards.
    float Watch(
        FlagSet<MovieFlag> flags, const std::function<void(float time)>& doing = [](float) {})
    {
        const float start = GetTime();
        EXPECT_TRUE(gData.MovieMgr->Play("FLAG", flags));
        // The limit of 20 seconds turns a movie that does not end into a wrong duration instead of
        // a test that hangs.
        while (gData.MovieMgr->IsPlaying() && GetTime() < start + 20) {
            EXPECT_TRUE(gData.Cons->IsHeldBy(ConsoleHold::Movie));
            doing(GetTime() - start);
            RunFrame();
        }
        EXPECT_FALSE(gData.Cons->IsHeld());
        return GetTime() - start;
    }
};

/// No frame of the game runs meanwhile, so the test gets its turn whenever a picture is drawn. Answers how many were.
int WatchOverTheWindow(std::function<void(int picture)> doing)
{
    // Static because the replacement upload below must capture nothing: only a captureless lambda
    // converts to a plain function pointer, so it has to reach the callback some other way.
    static std::function<void()> atPicture;

    int pictures        = 0;
    atPicture           = [&] { doing(++pictures); };
    // Swaps the GL function pointer and keeps the old one. While the swap lasts nothing is really
    // uploaded; an upload in GL_RGBA counts as one picture, and other formats are ignored.
    const auto upload   = std::exchange(glTextureSubImage2D, [](GLuint, GLint, GLint, GLint, GLsizei, GLsizei, GLenum format, auto...) {
        format == GL_RGBA ? atPicture() : void();
    });
    const bool isShown  = gData.MovieMgr->PlayFullScreen("FLAG", false);
    // Restored before anything else happens, since the callback refers to locals of this function
    // and a later upload through it would use them after their end.
    glTextureSubImage2D = upload;
    EXPECT_TRUE(isShown);
    return pictures;
}

}  // namespace

TEST(Movies, PictureAndSoundKeepInStep)
{
    const std::string path = WriteFlag(platform::TempFolder());
    for (const int track : { 0, 1 }) {
        std::string          error;
        platform::SoundMixer mixer;
        const auto           movie = platform::MovieFile::Open(path, error);
        ASSERT_TRUE(movie) << error;
        movie->PlaySound(mixer, track, 0);
        // Twenty rounds of a tenth of a second cover both seconds. Picture and sound advance by
        // the same amount in each round, so a drift between them shows up at the change from red
        // to blue.
        for (int tenth = 0; tenth < 20; ++tenth) {
            std::vector<std::byte> pixels(64 * 37 * 4);
            std::vector<float>     heard(platform::SoundMixer::Rate / 10 * 2);
            // The extra 0.01 keeps the asked time off the border between two pictures: round 10
            // asks for 1.01 s, clearly within the blue part.
            EXPECT_TRUE(movie->Advance(tenth * 0.1 + 0.01));
            movie->CopyPicture(pixels.data(), 64 * 4);
            mixer.Mix(heard);
            // Bytes 0 and 2 of the first pixel are its red and its blue.
            EXPECT_EQ(pixels[2] > pixels[0], tenth >= 10) << tenth;
            // The integer division gives 0 for rounds 0 to 9 and 1 for rounds 10 to 19, which is
            // the number of the track that sounds in that second. The other track has to be silent
            // then.
            EXPECT_EQ(std::ranges::max(heard) > 0.02f, tenth / 10 == track) << tenth;
            EXPECT_FALSE(movie->HasEnded());
        }
        movie->Advance(2.01);
        EXPECT_TRUE(movie->HasEnded());
    }
}

TEST(Movies, GetBandsWhereTheirShapeAsks)
{
    Viewport_K view;
    view.Width  = 800;
    view.Height = 600;
    // 1280 x 720 shrinks by 800 / 1280 = 0.625 to 800 x 450, which leaves 150 rows, 75 of them
    // above. 500 x 500 grows to 600 x 600 and leaves 100 columns on each side, unless the last
    // argument is true: then the picture starts at the left border.
    EXPECT_FLOAT_EQ(MovieFit::Into(view, 1280, 720).Picture.From.y, 75);
    EXPECT_FLOAT_EQ(MovieFit::Into(view, 500, 500).Picture.From.x, 100);
    EXPECT_FLOAT_EQ(MovieFit::Into(view, 500, 500, true).Picture.From.x, 0);
}

TEST(Movies, EndByThemselvesOrAtAButton)
{
    Cinema cinema(4);
    Pad    pad;
    pad.Plug();
    const auto pressAt = [&](float when) { return [&pad, when](float time) { pad.Hold(Key::A, time > when && time < when + 0.1f); }; };

    EXPECT_NEAR(cinema.Watch({}, pressAt(0.1f)), 4, 0.1f) << "too early to be meant";
    EXPECT_NEAR(cinema.Watch({}, pressAt(0.3f)), 2, 0.1f) << "fades from the first second on";
    // NoSkip does not make the press void: the film of 4 s still ends early, only half a second
    // later than without the flag.
    EXPECT_NEAR(cinema.Watch(MovieFlag::NoSkip, pressAt(0.3f)), 2.5f, 0.1f);
    EXPECT_NEAR(cinema.Watch(MovieFlag::StopsAtSkip, pressAt(0.3f)), 1, 0.1f);
    EXPECT_LT(cinema.Watch({}, [](float) { gData.MovieMgr->FadeOut(0); }), 0.1f);
    const auto interrupt = [](float) {
        EXPECT_FALSE(gData.MovieMgr->IsSuspended());
        gData.MovieMgr->SuspendAll(true);
        EXPECT_TRUE(gData.MovieMgr->IsSuspended());
        gData.MovieMgr->ResumeAll();
        EXPECT_FALSE(gData.MovieMgr->IsSuspended());
    };
    // Suspending and resuming happen within one call between two frames, so they cost no playing
    // time and the film still lasts its 4 s.
    EXPECT_NEAR(cinema.Watch({}, [&](float time) { std::abs(time - 2) < 0.005f ? interrupt(time) : void(); }), 4, 0.1f);
}

TEST(Movies, MissingAndDamagedOnesArePassedOver)
{
    Cinema cinema(0.5f);
    EXPECT_FALSE(gData.MovieMgr->Play("NOTHING"));
    EXPECT_TRUE(cinema.HasPrinted("Cannot open Bink file"));
    cinema.Command("PlayMOVie NOTHING");
    EXPECT_TRUE(cinema.HasPrinted("Play movie FAILED !"));

    std::ifstream     file("FLAG.BIK", std::ios::binary);
    const std::string whole(std::istreambuf_iterator<char>(file), {});
    // The fixed seed yields the same damage in each run, so a failing round can be repeated.
    std::mt19937      dice(1);
    for (int round = 0; round < 25; ++round) {
        std::string damaged = whole.substr(0, round % 2 ? dice() % whole.size() : whole.size());
        for (int i = 0; i < 300; ++i)
            damaged[dice() % damaged.size()] = static_cast<char>(dice());
        // The temporary stream is destroyed at the end of this statement, which writes out and
        // closes the file before Play opens it.
        std::ofstream("FLAG.BIK", std::ios::binary) << damaged;
        // The result is ignored, as a damaged film may or may not open. What counts is that the
        // program still carries out the next command.
        gData.MovieMgr->Play("FLAG");
        cinema.Command("PrintFreeMem");  // comes to its turn
    }
}

TEST(Movies, OneWithoutSoundPlaysInSilence)
{
    Cinema cinema;
    // Has to come after the Cinema, whose constructor writes its own FLAG.BIK to the same place.
    ASSERT_TRUE(writer::SaveMovie("./FLAG.BIK", { 64, 36, 1, [](float, writer::Bitmap&) {} }));

    EXPECT_NEAR(cinema.Watch({}), 1, 0.1f);
    EXPECT_THAT(cinema.GetErrors(), testing::ElementsAre(testing::HasSubstr("no sound")));
}

TEST(Movies, OverTheWholeWindowEndByThemselvesOrAtANewPressOrWithTheWindow)
{
    constexpr int pictures = 2 * writer::Movie::Rate;

    Cinema      cinema;
    const float start = cinema.GetTime();

    EXPECT_EQ(WatchOverTheWindow([](int) {}), pictures);
    EXPECT_EQ(cinema.GetTime(), start) << "the game waits";

    HoldKey(SDL_SCANCODE_ESCAPE, true);
    EXPECT_EQ(WatchOverTheWindow([](int) {}), pictures) << "the key was down before";
    // The key is still down from the line before. Pictures 1 to 9 let it go, and picture 10
    // presses it anew, which ends the film there.
    EXPECT_EQ(WatchOverTheWindow([](int picture) { HoldKey(SDL_SCANCODE_ESCAPE, picture == 10); }), 10);

    EXPECT_EQ(WatchOverTheWindow([](int picture) { picture == 5 ? CloseWindow() : void(); }), 5);
    cinema.RunFrame();
    EXPECT_TRUE(cinema.HasEnded());
}

TEST(Movies, ClosingTheWindowDuringOneEndsTheGame)
{
    Cinema cinema;
    ASSERT_TRUE(gData.MovieMgr->Play("FLAG"));
    cinema.RunFrame();

    CloseWindow();
    cinema.RunFrame();
    EXPECT_TRUE(cinema.HasEnded());
}

TEST(Movies, AreTintedAlsoWhileTheyPlay)
{
    Cinema     cinema;
    const auto colorOf = [] { return gData.MovieMgr->FindMovie("FLAG")->Color; };
    // Set before the film starts, so it must be taken over by a movie that does not exist yet; the
    // second call must reach the one already playing.
    gData.MovieMgr->SetColor({ 0.5f, 0, 0, 1 });
    ASSERT_TRUE(gData.MovieMgr->Play("FLAG"));
    EXPECT_NEAR(gData.MovieMgr->FindMovie("FLAG")->GetDuration(), 2, 0.05f);
    EXPECT_EQ(colorOf().y, 0);
    gData.MovieMgr->SetColor({ 0.5f, 0.5f, 0.5f, 1 });
    EXPECT_EQ(colorOf().y, 0.5f);
}

TEST(Movies, AreAsLoudAsWasAskedForBeforeAndWhileTheyPlay)
{
    Cinema     cinema;
    // Returns the loudest sample of ten frames, taken straight from the mixer after each of them.
    const auto listen = [&] {
        float loudest = 0;
        for (int frame = 0; frame < 10; ++frame) {
            std::array<float, 200> heard;
            cinema.RunFrame();
            gWin.Sound->Mixer.Mix(heard);
            loudest = std::max(loudest, std::ranges::max(heard));
        }
        return loudest;
    };
    ASSERT_TRUE(gWin.Sound);
    gData.MovieMgr->SetVolume(0);
    ASSERT_TRUE(gData.MovieMgr->Play("FLAG"));
    cinema.RunFrame();
    EXPECT_EQ(listen(), 0);
    gData.MovieMgr->SetVolume(1);
    EXPECT_GT(listen(), 0.02f);
}

TEST(Movies, TheOpeningFilmPlays)
{
    Cinema cinema;
    ASSERT_TRUE(gData.MovieMgr->Play("VIDEOS\\NTSC\\INTRO"));
    // The moments have to rise, because the loop below can only move the film forward. 47, for
    // example, means the first frame at or after 4.7 s.
    for (const int tenths : { 20, 47, 54, 85, 103, 118 }) {
        while (gData.MovieMgr->FindMovie("INTRO")->GetTime() * 10 < static_cast<float>(tenths))
            cinema.RunFrame();
        cinema.TakePicture("film" + std::to_string(tenths));
    }
}
