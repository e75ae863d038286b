#pragma once

#include "Kernel/Manipulator_K.h"
#include "Services/Movie_K.h"
#include "platform/MovieFile.h"

#include <memory>
#include <string>

/// Where a picture of some shape lies in a viewport. Bands fill what is left of it.
struct MovieFit {
    struct Area {
        Vec2f From, To;
    };
    static MovieFit Into(const Viewport_K& viewport, int width, int height, bool keepsHeight = false);

    Area Picture, Bands[2];
};

/// How far a movie has come. It follows the wall's clock, as its sound does, unless the game's step is fixed.
class MovieClock {
public:
    void Start(double time);
    void Advance(float dt);

    double Time = 0;

private:
    double LastRead = 0;
};

/// One movie inside the running game: plays, fades out when it is skipped, and stops by itself. It runs in a pause, too.
/// The platform's child shows its pictures.
class MovieManipulator_K : public ManipulatorDraw_K {
public:
    void Update(float dt) override;

    virtual bool Open(std::string_view name, FlagSet<MovieFlag> flags);
    /// With keep it stays with the manager, and may be opened again.
    virtual void Stop(bool keep);
    void         Reopen();
    void         Pause(bool on);
    void         FadeOut(float duration);
    void         SetVolume(float volume);

    bool  IsPlaying() const { return File != nullptr; }
    float GetTime() const { return File ? static_cast<float>(Clock.Time) : -1; }  ///< seconds, as the next one; -1: it doesn't play
    float GetDuration() const { return File ? static_cast<float>(File->GetDuration()) : -1; }

    Vec4f Color{ 0.5f, 0.5f, 0.5f, 1 };
    bool  Reopens = false;

protected:
    virtual bool                  SkipPressed() const;
    virtual void                  CopyFrame() {}
    virtual platform::SoundMixer* GetMixer() const { return nullptr; }

    Vec4f GetFadedColor() const;

    std::unique_ptr<platform::MovieFile> File;
    FlagSet<MovieFlag>                   Flags;

private:
    std::string Name;
    MovieClock  Clock;
    float       PlayTime = 0, Volume = 1;
    float       FadeDuration = 1, FadeTime = 0;
    bool        IsFading = false, IsSkipRequested = false, IsPaused = false;
};

/// Lets the sound track of the player's language be heard, or the first one. Without any the movie plays in silence.
void K_PlayMovieSound(platform::MovieFile& file, platform::SoundMixer* mixer, double from);
