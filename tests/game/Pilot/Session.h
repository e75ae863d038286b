#pragma once

#include "Craft/Level.h"
#include "game/Pilot/Wishes.h"
#include "platform/Image.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

/// A small level that is written for one test. The hero begins at the origin and looks along z.
struct Course : Level {
    Course() : Level("COURSE") {}
};

/// How the program is started.
struct Setup {
    std::string Play{};   ///< the line that starts a level; empty: P_PAKO on the course, or what the sample begins with
    std::string Lines{};  ///< before it
    float       FramesPerSecond = GetWish("PILOT_RATE", 60);
    int         Seed            = 1;
    std::string CommandLine{};
    bool        AwaitsHero = true;  ///< false for a start at the title
    std::string PictureSize{};      ///< such as "320x240", for a test that looks at pictures. It needs a process of its own.
};

/// One run of the real program, frame by frame, with a fixed step and without waiting. Clock, disk and loudspeakers keep in
/// step with the frames, so the same input gives the same run to the last bit.
///
/// Nothing is drawn, though all is clipped and prepared as ever. With PILOT_PICTURES=folder in the environment the frames
/// that TakePicture asks for are drawn and written there; PILOT_SIZE=1920x1080 gives them another size than 800x600.
/// PILOT_FILM=0.5 takes one every half second besides.
/// PILOT_TRACE=file writes down what every frame shows and sounds like: see Trace.
/// PILOT_SOUND=file keeps all that was heard: floats, left and right in turn, 44,100 of each a second.
class Session {
public:
    Session(Course& course, Setup setup) : Session(&course, setup) {}
    explicit Session(const Setup& setup) : Session(nullptr, setup) {}
    virtual ~Session();

    void  RunFrame();
    bool  HasEnded() const { return Ended; }                             ///< the program wants to quit
    float GetTime() const { return static_cast<float>(Frames) * Step; }  ///< seconds
    float GetStep() const { return Step; }

    /// Takes one frame, with pictures or without.
    void TakePicture(const std::string& name);
    /// The same, and answers what is seen: four bytes for each pixel. Only with a PictureSize.
    platform::Image Look(const std::string& name);

    /// For the set-up of a test: queues a console line, and runs until it has been.
    void Command(const std::string& line);
    bool HasPrinted(std::string_view text) const;
    /// Error lines of the whole run, each once.
    std::vector<std::string> GetErrors() const;

protected:
    virtual void BeforeFrame() {}
    virtual void AfterFrame() {}

private:
    struct Program;
    Session(Course* course, const Setup& setup);

    std::unique_ptr<Program> Running;
    std::vector<std::string> OldErrors;  ///< the console forgets
    size_t                   PrintedSize = 0;
    float                    Step;
    int                      Frames     = 0;
    float                    NextOfFilm = 0;  ///< seconds
    bool                     Ended      = false;
};
